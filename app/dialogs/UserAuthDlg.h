#pragma once

#include "app/dialogs/UserForm.h"
#include "platform/toolkit/side/MenuListBox.h"
#include "services/LoginItems.h"
#include "ui/SizedListCtrl.h"

// The exchanges and news providers, with the user's rights to them.
class CUserAuthDlg : public CUserForm {
public:
    CUserAuthDlg();

    void Refresh() override;
    BOOL OnInitDialog() override;

private:
    void AddRow(const CString& name, const QosAuth* entitlement);

    LRESULT OnCategory(WPARAM index, LPARAM);
    void OnItemChanging(NMHDR* header, LRESULT* result);

    CSizedListCtrl m_list;
    CXTMenuListBox m_categories;
    CString m_captionFormat;
    EntitlementKind m_kind = EntitlementKind::Exchange;
    bool m_isFilling = false;

    DECLARE_MESSAGE_MAP()
};
