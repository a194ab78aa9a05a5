#pragma once

#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "services/ServerGroups.h"

#include <memory>

class CChangeServerGroupMsgDlg;

// The connection to the quote service: since when, how much came, from which servers. Modeless; the object follows the
// connection also while it has no window.
class CCommStatusDlg : public CXTResizeDialog {
public:
    DECLARE_DYNAMIC(CCommStatusDlg)

    CCommStatusDlg();
    ~CCommStatusDlg() override;

    void SetConnStatus(int state, const CString& text); // a LoginState of the quote service; others are ignored
    void RefreshState(); // also when only the mode has changed

    BOOL OnInitDialog() override;

private:
    void RefreshServerInfo();
    void RefreshTraffic();
    void ShowSwitchNotice(const CString& groupId);

    void OnShowWindow(BOOL isShown, UINT status);
    void OnTimer(UINT_PTR id);
    void OnDestroy();
    void OnSwitchServerGroup();
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);

    CString m_stateText;
    CString m_connectedSince;
    std::shared_ptr<IServerGroupChangeSvc> m_groups = std::make_shared<CServerGroupChangeSvcImpl>();
    std::unique_ptr<CChangeServerGroupMsgDlg> m_notice;

    DECLARE_MESSAGE_MAP()
};
