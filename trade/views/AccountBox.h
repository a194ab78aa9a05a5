#pragma once

#include "libs/broker/gxtypes.h"
#include "platform/ctl/combobox.h"

#include <optional>

// A choice of accounts, perhaps with "all of them" before the others.
class CAccountBox : public CComboBox {
public:
    // What was chosen stays chosen if it is listed, else the first is. False: it wasn't one of these accounts.
    bool Fill(const std::vector<AccInfo>& accounts, bool offersAll);
    // To order from: it begins with the one last traded with.
    void FillToOrder(const std::vector<AccInfo>& accounts, GX_DEAL market);
    bool IsEmpty() const { return m_accounts.empty(); }
    const AccInfo* GetAccount() const; // null also for "all accounts"
    const AccInfo* Find(const CString& id) const;
    bool Select(const CString& id);

private:
    std::vector<std::optional<AccInfo>> m_accounts; // as the box lists them
};
