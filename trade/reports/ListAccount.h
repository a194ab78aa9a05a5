#pragma once

#include "libs/orders/AccountChoice.h"

// The text that says why a list shows nobody's rows, though it may offer accounts to choose from.
UINT GetAbsenceText(bool offersAccounts);

// Whose account a list shows, where it offers those of several kinds: one of its kind, as `AccountChoice` says.
class ListAccount {
public:
    explicit ListAccount(const TradePlace& place)
        : m_place(place.As(TradePlace::List))
    {
    }

    // True: it is another service, or its next user, who begins anew. So it is at first.
    bool TakeUser(const CString& tsid);
    int GetKind() const { return m_kind; }
    void SetKind(int kind) { m_kind = kind; } // GX_ACCOUNT_NONE: any

    // Its index; -1: none is shown. While its client has none of that kind, the list shows another of his.
    int Find(const std::vector<AccInfo>& offered) const;
    void Choose(const AccInfo& account); // by the user, who looks at it: find it then
    // To the market, too, of an account that was chosen in an order form. True: find it anew.
    bool OnWindowTurned(const TradeAccountChange& change, const std::vector<AccInfo>& offered);

    // What else the list stood on. Empty: nothing yet.
    CString Recall(const CString& what) const;
    void Remember(const CString& what, const CString& value) const;

private:
    AccountChoice GetChoice(int kind) const { return { m_tsid, m_place, { kind } }; }

    TradePlace m_place;
    CString m_tsid;
    std::optional<CString> m_user;
    int m_kind = GX_ACCOUNT_NONE;
};
