/*
 * Keeps the hub's subscriptions in line with a set of channel and account pairs, and picks from
 * the trade messages those that belong to the set. Follow builds the wanted pairs, Replace tells
 * the hub the differences alone, and Refresh asks again for what is in the set.
 */
#include "trade/customers/FillSubscription.h"

#include "libs/login/QOSProxy.h"
#include "services/MgrMsg.h"
#include "services/StockMgr.h"
#include "shell/FrameCommands.h"
#include "trade/customers/FollowedAccounts.h"
#include "util/Values.h"

void FillSubscription::Follow(const FollowedAccounts& accounts)
{
    // Stays empty without the feature or the hub, so that Replace then empties the set.
    Followed wanted;
    auto* hub = IsFeatureAvailable(AlertReportFeature) ? GetSymbolHub() : nullptr;
    for (int type : hub ? accounts.GetDisTypes() : std::vector<int>()) {
        CString channel, second;
        if (!hub->GetVelInfoText(channel, second, type, TRUE) || channel.IsEmpty())
            continue;
        for (auto& account : accounts.GetAccounts()) {
            if (hub->IsSalesAccountAllowed(account))
                wanted.emplace(channel, account);
        }
    }
    Replace(std::move(wanted));
}

void FillSubscription::End()
{
    Replace({});
}

// The old ones are dropped with their own channels: a logout has forgotten these.
void FillSubscription::Replace(Followed followed)
{
    // The member changes before the hub is called, because GetMessage checks messages that arrive
    // during the calls against it.
    auto before = std::exchange(m_followed, followed);
    auto* hub = GetSymbolHub();
    if (!hub)
        return;
    for (auto& entry : before) {
        if (!followed.contains(entry))
            hub->SetSalesMessageSubscription(entry.first, entry.second, false);
    }
    for (auto& entry : followed) {
        if (!before.contains(entry))
            hub->SetSalesMessageSubscription(entry.first, entry.second, true);
    }
}

void FillSubscription::Refresh() const
{
    // Runs over a copy, as a message handled during a call may change m_followed.
    for (auto& [channel, account] : Followed(m_followed)) {
        if (auto* hub = GetSymbolHub())
            hub->RefreshSalesMessage(channel, account);
    }
}

bool FillSubscription::IsReset(WPARAM kind)
{
    return kind == TradeMsgReset || kind == TradeMsgReset2;
}

const CMsgSymbol* FillSubscription::GetMessage(WPARAM kind, LPARAM payload) const
{
    if (!IsReset(kind) && kind != TradeMsgNewLine && kind != TradeMsgLines)
        return nullptr;
    auto* message = reinterpret_cast<const CMsgSymbol*>(payload);
    return message && m_followed.contains({ message->id, message->key }) ? message : nullptr;
}

std::optional<int> GetToldLoginState(WPARAM kind, LPARAM payload)
{
    auto* command = kind == QOS_Command ? reinterpret_cast<const QosCommand*>(payload) : nullptr;
    if (!command || command->command != QOSC_State || !command->text[0])
        return {};
    // Text that doesn't begin with a number gives 0, which is not the same as no result.
    return std::atoi(command->text);
}
