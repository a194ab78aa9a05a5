#include "ui/PrintProgressDlg.h"

#include "libs/quotes/RwProxy.h"
#include "services/StockMgr.h"

BEGIN_MESSAGE_MAP(CPrintProgressDlg, CProgressDlg)
ON_WM_DESTROY()
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotify)
END_MESSAGE_MAP()

bool CPrintProgressDlg::StartBackProc(const CString& ids)
{
    return RwBackProcAllItems(ids, &m_jobId) != 0;
}

BOOL CPrintProgressDlg::OnInitDialog()
{
    CProgressDlg::OnInitDialog();
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    else
        OnCancel();
    return TRUE;
}

void CPrintProgressDlg::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    CProgressDlg::OnDestroy();
}

void CPrintProgressDlg::OnCancel()
{
    RwBackProcAbort(m_jobId);
    CProgressDlg::OnCancel();
}

LRESULT CPrintProgressDlg::OnQuoteNotify(WPARAM kind, LPARAM payload)
{
    auto* status = DataNotify::FromMessage(kind, payload).AsJobStatus();
    if (status && status->jobId == m_jobId) {
        total = status->total;
        status->finished ? EndIf(true) : SetProgress(status->done);
    }
    return status != nullptr;
}
