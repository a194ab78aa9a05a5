/*
 * Keeps a hosted child window in step with its control on a bar. The bar measures the control with
 * GetSize and hands it a rectangle through SetRect; Place then moves, shows or hides the window
 * according to that rectangle and the hide flags. OnAdded and OnRemoved change the window's parent
 * as the control joins or leaves a bar.
 */
#include "platform/toolkit/bars/ControlCustom.h"

#include "platform/toolkit/bars/CommandBar.h"

IMPLEMENT_DYNCREATE(CXTPControlCustom, CXTPControl)

CXTPControlCustom::~CXTPControlCustom() = default;

void CXTPControlCustom::SetControl(CWnd* window)
{
    m_window = HandleOf(window);
    CRect rect;
    // When the call fails the earlier size stays.
    if (::GetWindowRect(m_window, &rect))
        m_size = rect.Size();
    // A control that is already on a bar gives the new window its parent here; without a bar
    // OnAdded does nothing.
    OnAdded();
}

void CXTPControlCustom::SetSize(CSize size)
{
    m_size = size;
    RequestLayout();
}

CSize CXTPControlCustom::GetSize(CDC*)
{
    // A window of 100 by 20 with borders of 2 on each side asks for 104 by 24; Place takes the
    // same borders off again.
    return { m_size.cx + m_borders.left + m_borders.right, m_size.cy + m_borders.top + m_borders.bottom };
}

void CXTPControlCustom::SetRect(CRect rect)
{
    CXTPControl::SetRect(rect);
    Place();
}

void CXTPControlCustom::Place()
{
    if (!::IsWindow(m_window))
        return;
    auto* window = CWnd::FromHandle(m_window);
    CRect place = GetRect();
    place.DeflateRect(m_borders);
    bool isShown = IsVisible() && !place.IsRectEmpty();
    if (isShown)
        window->MoveWindow(place);
    // True only when the present state differs from the wanted one, so a layout that changes
    // nothing does not call ShowWindow.
    if (!window->IsWindowVisible() == isShown)
        window->ShowWindow(isShown ? SW_SHOWNA : SW_HIDE);
}

void CXTPControlCustom::SetHideFlags(DWORD flags)
{
    CXTPControl::SetHideFlags(flags);
    Place();
}

void CXTPControlCustom::SetEnabled(BOOL enabled)
{
    CXTPControl::SetEnabled(enabled);
    ::EnableWindow(m_window, enabled);
}

void CXTPControlCustom::OnAdded()
{
    auto* bar = GetParent();
    if (bar && bar->GetSafeHwnd() && ::IsWindow(m_window) && ::GetParent(m_window) != bar->GetSafeHwnd())
        CWnd::FromHandle(m_window)->SetParent(bar);
}

// The window outlives the bar: it goes back to the bar's owner, hidden.
void CXTPControlCustom::OnRemoved()
{
    if (!::IsWindow(m_window))
        return;
    auto* window = CWnd::FromHandle(m_window);
    window->ShowWindow(SW_HIDE);
    if (auto* site = GetParent() ? GetParent()->GetOwnerSite() : nullptr)
        window->SetParent(site);
}

void CXTPControlCustom::Copy(const CXTPControl* source, BOOL isRecursive)
{
    CXTPControl::Copy(source, isRecursive);
    auto* other = static_cast<const CXTPControlCustom*>(source);
    // The one window stays where it is.
    m_size = other->m_size;
    m_borders = other->m_borders;
}
