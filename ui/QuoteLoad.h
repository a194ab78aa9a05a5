#pragma once

#include "platform/afx.h"

class CProgressDlg;
struct RwJobStatus;

// Fetches the quotes of many symbols, as a sort by their values needs them, and shows a long wait in a dialog. Its
// window hands on the status of jobs.
class CQuoteLoad {
public:
    explicit CQuoteLoad(CWnd& window)
        : m_window(window)
    {
    }

    bool Start(const CString& ids); // ends the one before; false: the quotes are there already
    bool IsRunning() const { return m_jobId != 0; }
    bool OnJobStatus(const RwJobStatus& status); // true: the quotes are there now
    void Abort();

private:
    void RunProgressDialog(const RwJobStatus& status);

    CWnd& m_window;
    int m_jobId = 0;
    CProgressDlg* m_progressDlg = nullptr; // while it runs
    bool m_isProgressClosed = false; // by the user: this load doesn't show it again
};
