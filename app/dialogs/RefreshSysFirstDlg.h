#pragma once

#include "libs/controls/Progress.h"
#include "platform/ctl/edit.h"
#include "platform/dlg/dialog.h"
#include "util/Refresher.h"

// Refreshes all system data after a login, shows the steps, and connects the quote service at its end. One that takes
// long may be skipped. It takes the place of its parent, which stays hidden: a login dialog ends next, and would only
// flash.
class CRefreshSysFirstDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CRefreshSysFirstDlg)

    explicit CRefreshSysFirstDlg(CWnd* parent);

    BOOL OnInitDialog() override;
    void OnOK() override { OnCancel(); }
    void OnCancel() override;

private:
    void ShowStep(int step);
    void Finish(bool isDone);

    void OnTimer(UINT_PTR id);
    LRESULT OnRefresher(WPARAM state, LPARAM step);

    CEdit m_steps;
    CProgressCtrlEx m_busyBar;
    CRefresher m_refresher;
    bool m_isFinished = false;

    DECLARE_MESSAGE_MAP()
};
