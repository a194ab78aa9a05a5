#pragma once

#include "platform/base/types.h"
#include "platform/text/string.h"

#include <optional>
#include <set>

class FollowedAccounts;
struct CMsgSymbol;

// The accounts whose reports a window asks for, each at the channel of its kind of reports.
class FillSubscription {
public:
    FillSubscription() = default;
    FillSubscription(const FillSubscription&) = delete;
    FillSubscription& operator=(const FillSubscription&) = delete;
    ~FillSubscription() { End(); }

    // In place of those before. What is known of the new ones arrives during the call.
    void Follow(const FollowedAccounts& accounts);
    void End();
    void Refresh() const; // everything once more
    // What a WM_TRADEMSG tells of them; null: nothing.
    const CMsgSymbol* GetMessage(WPARAM kind, LPARAM payload) const;
    static bool IsReset(WPARAM kind); // all lines of the message are void

private:
    using Followed = std::set<std::pair<CString, CString>>; // channel, account
    void Replace(Followed followed);

    Followed m_followed;
};

// A LoginState, when a WM_QOS_NOTIFY tells that it has changed.
std::optional<int> GetToldLoginState(WPARAM kind, LPARAM payload);
