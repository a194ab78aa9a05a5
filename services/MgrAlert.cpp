#include "services/MgrAlert.h"

namespace {

constexpr UINT_PTR IdleTimer = 10;
constexpr UINT IdleMs = 500;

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
    if (IsWindow(m_hWnd))
        KillTimer(IdleTimer);
    StoreHits();
    return CMgrObj::TermPre();
}

void CMgrAlert::OnTimer(UINT_PTR) { StoreHits(); }
