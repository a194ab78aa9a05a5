/*
 * Holds the title, options, size limits and content window of one pane. The setters store their
 * value first and then repaint the container or redo the layout if the pane has one; without a
 * container the value waits. The content is kept as a plain handle and tested with IsWindow before
 * use, since it may be destroyed elsewhere.
 */
#include "platform/toolkit/docking/Pane.h"

#include "platform/toolkit/docking/PaneManager.h"

IMPLEMENT_DYNCREATE(CXTPDockingPane, CCmdTarget)

CSize CXTPDockingPaneBase::GetMaxSize() const
{
    return { 32000, 32000 };
}

void CXTPDockingPane::SetTitle(const CString& title)
{
    m_title = title;
    if (m_container)
        m_container->InvalidatePane();
}

void CXTPDockingPane::SetOptions(DWORD options)
{
    // The new options are stored even without a container; the same options again cause no layout.
    if (std::exchange(m_options, options) == options || !m_container)
        return;
    m_container->InvalidatePane();
    m_manager->RecalcLayout();
}

void CXTPDockingPane::SetMinTrackSize(CSize size)
{
    m_minimumSize = size;
    if (m_container)
        m_manager->RecalcLayout();
}

void CXTPDockingPane::SetMaxTrackSize(CSize size)
{
    m_maximumSize = size;
    if (m_container)
        m_manager->RecalcLayout();
}

void CXTPDockingPane::Attach(CWnd* window)
{
    HWND next = HandleOf(window);
    if (next == m_window)
        return;
    auto* site = m_manager ? m_manager->GetSite() : nullptr;
    if (auto* old = ::IsWindow(m_window) ? CWnd::FromHandle(m_window) : nullptr) {
        old->ShowWindow(SW_HIDE);
        // A child window dies with its parent, so the old content moves to the site and outlives
        // the container. One that already has another parent stays there.
        if (site && old->GetParent() == m_container)
            old->SetParent(site);
    }
    // The new window is neither moved nor shown here; OnSizeParent does both.
    m_window = next;
    if (m_container)
        m_container->InvalidatePane();
}

void CXTPDockingPane::Hide()
{
    m_manager->HidePane(this);
}

void CXTPDockingPane::Close()
{
    m_manager->ClosePane(this);
}

BOOL CXTPDockingPane::IsFloating() const
{
    return m_container && m_container->IsFloating();
}

BOOL CXTPDockingPane::IsSelected() const
{
    return m_container && m_container->GetSelectedPane() == this;
}

void CXTPDockingPane::OnSizeParent(CWnd* parent, CRect rect, void*)
{
    auto* window = ::IsWindow(m_window) ? CWnd::FromHandle(m_window) : nullptr;
    if (!window)
        return;
    // The parent must be right before the move, because MoveWindow takes the rectangle in the
    // parent's coordinates.
    if (window->GetParent() != parent)
        window->SetParent(parent);
    window->MoveWindow(rect);
    window->ShowWindow(SW_SHOWNA);
}
