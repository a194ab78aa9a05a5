#pragma once

#include "ui/ProgressDlg.h"

// Has the quotes of a list loaded before it is printed, and follows that by itself. Cancel ends the loading.
class CPrintProgressDlg : public CProgressDlg {
public:
    CPrintProgressDlg()
        : CProgressDlg(nullptr)
    {
    }

    bool StartBackProc(const CString& ids); // false: all is at hand, and there is nothing to show

protected:
    BOOL OnInitDialog() override;
    void OnCancel() override;

private:
    void OnDestroy();
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);

    int m_jobId = 0;

    DECLARE_MESSAGE_MAP()
};
