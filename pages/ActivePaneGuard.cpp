#include "pages/ActivePaneGuard.h"

#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"

CActivePaneGuard::CActivePaneGuard(CPaneWnd* pane)
{
    auto* view = pane ? pane->GetPageView() : nullptr;
    if (!view)
        return;
    m_view = view->GetSafeHwnd();
    ++view->m_openPaneMenus;
    view->ShowPaneOfWnd(pane);
}

CActivePaneGuard::~CActivePaneGuard()
{
    if (auto* view = static_cast<CPageViewWnd*>(CWnd::FromHandle(m_view)))
        --view->m_openPaneMenus;
}
