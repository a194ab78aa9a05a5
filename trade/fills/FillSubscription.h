#pragma once

#include "platform/text/string.h"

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
    bool Has(const CMsgSymbol& message) const;

private:
    using Followed = std::set<std::pair<CString, CString>>; // channel, account
    void Replace(Followed followed);

    Followed m_followed;
};
