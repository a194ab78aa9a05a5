#pragma once

#include "platform/ctl/combobox.h"
#include "platform/dlg/dialog.h"
#include "services/ServerGroups.h"

#include <memory>

// Offers the other data centres, asks, and starts the move.
class CChangeServerGroupDlg : public CDialog {
public:
    CChangeServerGroupDlg(std::shared_ptr<IServerGroupChangeSvc> service, CWnd* parent);

    const CString& GetChosenGroupID() const { return m_chosenId; } // empty when no move has begun

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    std::shared_ptr<IServerGroupChangeSvc> m_service;
    std::vector<CString> m_ids; // in the order of the list
    CString m_chosenId;
    CComboBox m_list;
};

// Says that the move is under way, then that it is done. Modeless.
class CChangeServerGroupMsgDlg : public CDialog {
public:
    explicit CChangeServerGroupMsgDlg(CString groupId);

    bool Show(CWnd* parent);
    void ShowDone(); // and goes a second later

private:
    void ShowText(UINT textId);
    void OnTimer(UINT_PTR) { DestroyWindow(); }

    CString m_groupId;

    DECLARE_MESSAGE_MAP()
};
