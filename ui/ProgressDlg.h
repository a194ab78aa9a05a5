#pragma once

#include "platform/afx.h"
#include "platform/ctl/progress.h"
#include "platform/dlg/dialog.h"

// Sent to the dialog's parent before it closes; wParam: ProgressDone or ProgressCancelled.
constexpr UINT WM_PROGRESS_END = WM_USER + 0x1aa;
constexpr WPARAM ProgressDone = 1, ProgressCancelled = 2;

// Shows how far the data for a sort have been loaded. Its owner runs it modally and goes on feeding it from the
// notifications that arrive meanwhile.
class CProgressDlg : public CDialog {
public:
    explicit CProgressDlg(CWnd* parent);

    void SetProgress(int count); // closes it at the total
    void EndIf(bool isDone);

    int total = 0;

protected:
    BOOL OnInitDialog() override;
    void OnOK() override { OnCancel(); } // Enter: Cancel is the only button
    void OnCancel() override;
    void DoDataExchange(CDataExchange* exchange) override;

private:
    void ShowProgress();

    CWnd* m_owner;
    CProgressCtrl m_bar;
    int m_count = 0;
};
