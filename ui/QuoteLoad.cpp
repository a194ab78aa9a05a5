#include "ui/QuoteLoad.h"

#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/RwProxy.h"
#include "ui/ProgressDlg.h"

namespace {

constexpr int LongLoadItems = 100; // from here on a load shows its progress

}

bool CQuoteLoad::Start(const CString& ids)
{
    Abort();
    return RwBackProcAllItems(ids, &m_jobId) != 0;
}

bool CQuoteLoad::OnJobStatus(const RwJobStatus& status)
{
    if (!IsRunning() || status.jobId != m_jobId)
        return false;
    if (status.finished) {
        Abort();
        return true;
    }
    if (m_progressDlg) {
        m_progressDlg->total = status.total;
        m_progressDlg->SetProgress(status.done);
    } else if (status.total >= LongLoadItems && !m_isProgressClosed) {
        RunProgressDialog(status);
    }
    return false;
}

// Further notifications, the last one too, arrive while it runs.
void CQuoteLoad::RunProgressDialog(const RwJobStatus& status)
{
    CSingleDBChecker checker;
    if (!checker.Check(&m_window))
        return;
    WindowGuard alive(&m_window);
    CProgressDlg dialog(&m_window);
    dialog.total = status.total;
    dialog.SetProgress(status.done);
    m_progressDlg = &dialog;
    dialog.DoModal();
    if (!alive || m_progressDlg != &dialog)
        return;
    m_progressDlg = nullptr;
    m_isProgressClosed = true;
}

void CQuoteLoad::Abort()
{
    if (auto jobId = std::exchange(m_jobId, 0))
        RwBackProcAbort(jobId);
    if (auto* dialog = std::exchange(m_progressDlg, nullptr))
        dialog->EndIf(true);
    m_isProgressClosed = false;
}
