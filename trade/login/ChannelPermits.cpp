#include "trade/login/ChannelPermits.h"

#include "platform/sync/waitable.h"
#include "platform/win/thread.h"
#include "platform/xml/dom.h"
#include "services/accounts/AccountMgr.h"
#include "services/accounts/TradeSvcAccount.h"
#include "shell/AppValues.h"
#include "util/TextLists.h"

#include <thread>

namespace {

constexpr std::pair<TradeChannel, const char*> Channels[]
    = { { ChannelWeb, "YTrade" }, { ChannelMIT, "MIT" }, { ChannelCompanion, "WVTrade" }, { ChannelAPI, "KVAPI" } };
constexpr int ChannelPermitsPatienceMs = 20'000;

HttpHeaders GetWebHeaders(const CString& address)
{
    CString text;
    CStringArray lines;
    AppValues().BuildWebRequestHeaders(address, text);
    SplitToArray(text, &lines, '\n', TRUE);
    HttpHeaders headers;
    for (auto& line : lines) {
        if (int colon = line.Find(':'); colon > 0)
            headers.emplace_back(line.Left(colon), line.Mid(colon + 1).Trim());
    }
    return headers;
}

XmlNode FindRow(const XmlNode& data, const AccInfo& account)
{
    for (auto& row : data.GetChildren()) {
        auto has
            = [&](const char* name, const CString& value) { return row.GetAttribute(name).CompareNoCase(value) == 0; };
        if (has("ID", account.uid) && has("AID", account.id) && has("Type", GetPermissionLetter(account.kind)))
            return row;
    }
    return {};
}

}

ChannelPermits::ChannelPermits(const CString& configuration)
{
    XmlDocument document;
    if (!document.LoadText(configuration))
        return;
    auto names = document.GetRoot().GetAttribute("PermitCheck", "NULL");
    m_server = document.GetRoot().GetAttribute("PermitServer", "NULL");
    m_isUsable = names.CompareNoCase("NULL") != 0 && m_server.CompareNoCase("NULL") != 0;
    CStringArray list;
    SplitToArray(names, &list, ',', TRUE);
    m_decided.assign(list.begin(), list.end());
}

void ChannelPermits::Query(CAccountMgr& store)
{
    auto* users = GetActiveSvcAccount();
    if (!users)
        return;
    auto accounts = users->ListAccounts();
    std::erase_if(accounts, [&](auto& account) { return !store.FindUIDItem(account.uid); });
    auto address = GetAddress(accounts);
    Record(accounts, address.IsEmpty() ? CString() : Fetch(address), store);
}

CString ChannelPermits::GetAddress(const std::vector<AccInfo>& accounts) const
{
    if (!m_isUsable || m_decided.empty() || m_server.IsEmpty() || accounts.empty())
        return {};
    auto address = (m_server.Find("://") < 0 ? "https://" : "") + m_server + "?p0=0";
    for (auto& account : accounts)
        address += "," + CString(account.uid).SpanExcluding(",&#?");
    return address;
}

CString ChannelPermits::Fetch(const CString& address)
{
    HttpRequest request { .address = address,
        .headers = GetWebHeaders(address),
        .connectTimeoutMs = ChannelPermitsPatienceMs,
        .totalTimeoutMs = 2 * ChannelPermitsPatienceMs,
        .connectRetries = 1 };
    HttpReply reply;
    CEvent ended;
    {
        std::jthread worker([&] {
            reply = m_session.Send(request);
            ended.SetEvent();
        });
        WaitWithMessages(ended, INFINITE);
        Cancel(); // when the program's end has broken the wait
    }
    return reply ? CString(reply.body) : CString();
}

void ChannelPermits::Record(const std::vector<AccInfo>& accounts, const CString& answer, CAccountMgr& store) const
{
    XmlDocument document;
    document.LoadText(answer);
    auto data = document.SelectNode("/Result/Data");
    for (auto& account : accounts) {
        auto* item = store.FindUIDItem(account.uid);
        auto row = FindRow(data, account);
        if (!m_isUsable || !item || (!m_decided.empty() && !row))
            continue;
        for (auto [channel, name] : Channels)
            item->SetPermission(CUIDItem::MakePermissionKey(account.uid, account.id, account.kind, channel),
                std::ranges::count(m_decided, CString(name)) > 0 ? row.GetAttributeInt(name) : 1);
    }
}
