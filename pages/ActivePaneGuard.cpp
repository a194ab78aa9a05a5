/*
 * Marks a pane and its page view as having a menu open while the guard lives, and has the view
 * show that pane.
 */
#include "pages/ActivePaneGuard.h"

#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"

CActivePaneGuard::CActivePaneGuard(CPaneWnd* pane)
{
    if (!pane || !pane->GetSafeHwnd())
        return;
    m_pane = pane->GetSafeHwnd();
    // Counted rather than flagged, so that guards may nest.
    ++pane->m_openMenus;
    auto* view = pane->GetPageView();
    if (!view)
        return;
    m_view = view->GetSafeHwnd();
    ++view->m_openPaneMenus;
    view->ShowPaneOfWnd(pane);
}

CActivePaneGuard::~CActivePaneGuard()
{
    if (auto* pane = static_cast<CPaneWnd*>(CWnd::FromHandle(m_pane)))
        --pane->m_openMenus;
    if (auto* view = static_cast<CPageViewWnd*>(CWnd::FromHandle(m_view)))
        --view->m_openPaneMenus;
}
