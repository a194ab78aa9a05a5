/*
 * Runs the alert engine as one of the program's managers. A window timer drives its idle work, and
 * its questions about settings, symbols and the history go to the shared services, while a symbol
 * to open goes to the host.
 */
#include "services/MgrAlert.h"

#include "libs/symbols/SymbolListMgr.h"
#include "services/ServiceHost.h"
#include "util/Services.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"

namespace {

constexpr UINT_PTR IdleTimer = 10;
constexpr UINT IdleMs = 200;

}

BEGIN_MESSAGE_MAP(CMgrAlert, CMgrObj)
ON_WM_TIMER()
END_MESSAGE_MAP()

int CMgrAlert::InitPos(CWnd* parent)
{
    if (!CMgrObj::InitPos(parent))
        return 0;
    SetTimer(IdleTimer, IdleMs);
    return 1;
}

int CMgrAlert::TermPre()
{
    // There may be no window, and KillTimer needs one.
    if (IsWindow(m_hWnd))
        KillTimer(IdleTimer);
    // Hits are stored before the base class ends the manager.
    StoreHits();
    RemoveAlertHistDlg();
    return CMgrObj::TermPre();
}

void CMgrAlert::OnTimer(UINT_PTR)
{
    DoIdleWork();
}

bool CMgrAlert::OpensHistory() const
{
    auto* parameters = Services().GetSysParam();
    return parameters && parameters->AlertHistDlgShow;
}

void CMgrAlert::SetOpensHistory(bool opens)
{
    if (auto* parameters = Services().GetSysParam())
        parameters->SetAlertHistDlgShow(opens);
}

bool CMgrAlert::FindSymbol(CWnd* owner, const CString& text, bool asks, CString& id) const
{
    CString shown;
    return asks ? PickSymbolIntoEdit(nullptr, owner, text, id, shown) != 0 : OpenSymbolSearch(owner, text, id);
}

void CMgrAlert::OpenSymbol(const CString& id)
{
    TellHost(&IAlertHost::OpenAlertedSymbol, id);
}

CString CMgrAlert::GetEntryCode(const CString& id) const
{
    auto* lists = GetSearchedLists();
    // Without symbol lists the id itself serves as the code.
    return lists ? lists->GetSymbolTableMgr()->HandleDefaultExchangeSymbol(id) : id;
}
