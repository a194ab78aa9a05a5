#pragma once

#include "libs/orders/AccountChoice.h"
#include "platform/ctl/combobox.h"

#include <optional>

// For whom a page works: it shows and changes its AccountChoice. "All accounts" may stand before the others.
class CAccountBox : public CComboBox {
public:
    void Show(const AccountChoice& choice, bool offersAll = false); // also when there are other accounts now
    void Clear(); // nobody is signed in
    bool IsEmpty() const { return m_accounts.empty(); }
    bool ShowsAll() const;
    const AccInfo* GetAccount() const; // null for all accounts, and for none
    const AccInfo* Find(const CString& id) const;

    // The user has selected another entry, or sends for the one that is shown.
    void OnChosen(AccountChoice::Turn turn = AccountChoice::Choice);
    void Select(const CString& id); // without a choice
    void TurnTo(const CString& id); // or to all accounts, where it offers them: the other orders stay in sight
    bool ShowChoice(); // true: it is another one now

private:
    std::optional<AccountChoice> m_choice;
    std::vector<std::optional<AccInfo>> m_accounts; // as the box lists them
};
