/*
 * Sizes, places, shows and runs one menu window. Popup and PopupAt both create the window, call
 * Prepare, measure with CalcSize, let PlacePopup choose the spot, show it through ShowAt and only
 * then switch tracking on; switching tracking off hides the window and tells the parent control.
 * CalcSize and OnRecalcLayout walk the controls by the same rules and must stay in step. When the
 * content is higher than the window, m_scroll shifts the controls and strips at the edges do the
 * scrolling. Mouse, timer and key handlers turn input into selection, clicks and the opening or
 * closing of submenus.
 */
#include "platform/toolkit/popup/PopupBar.h"

#include "platform/toolkit/barcontrols/Gallery.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CXTPPopupBar, CXTPCommandBar)

BEGIN_MESSAGE_MAP(CXTPPopupBar, CXTPCommandBar)
ON_WM_TIMER()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_RBUTTONUP()
ON_WM_MOUSEWHEEL()
ON_WM_ACTIVATEAPP()
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR HoverTimer = 1;
constexpr UINT_PTR ScrollTimer = 2;
// Milliseconds from a change of selection to the OnMouseHover of the new item.
constexpr UINT HoverMs = 250;
constexpr UINT ScrollMs = 40;
constexpr int StripHeight = 14;
// Pixels for each tick of the scroll timer: at 40 ms that makes 25 ticks and 300 pixels a second.
constexpr int ScrollStep = 12;
constexpr int MoveSlack = 4;

}

// Aligns the rectangle by the flags, flips it to the other side when it would leave the area,
// clamps it, and last moves it off the excluded rectangle if some side has room.
CRect PlacePopup(CPoint at, CSize size, const CRect& area, const CRect& exclude, UINT flags, bool isBeside)
{
    // Cutting the size to the area also keeps the clamp bounds below in order, as std::clamp
    // requires: area.right - size.cx is then never less than area.left.
    size.cx = std::min<int>(size.cx, area.Width());
    size.cy = std::min<int>(size.cy, area.Height());
    CRect rect { at, size };
    if (flags & TPM_RIGHTALIGN)
        rect.OffsetRect(-size.cx, 0);
    else if (flags & TPM_CENTERALIGN)
        rect.OffsetRect(-size.cx / 2, 0);
    if (flags & TPM_BOTTOMALIGN)
        rect.OffsetRect(0, -size.cy);
    else if (flags & TPM_VCENTERALIGN)
        rect.OffsetRect(0, -size.cy / 2);

    // A flip needs room on the other side. In an area of 0 to 1000, a menu 100 wide at 950 with
    // nothing excluded would end at 1050, so it goes to 850. When neither side has room, the clamp
    // decides.
    bool hasExclude = !exclude.IsRectEmpty();
    if (isBeside && hasExclude && rect.right > area.right && exclude.left - size.cx >= area.left)
        rect.MoveToXY(exclude.left - size.cx, rect.top);
    else if (!hasExclude && rect.right > area.right && at.x - size.cx >= area.left)
        rect.MoveToXY(at.x - size.cx, rect.top);
    if (!isBeside && rect.bottom > area.bottom) {
        int upper = hasExclude ? exclude.top : at.y;
        if (upper - size.cy >= area.top)
            rect.MoveToXY(rect.left, upper - size.cy);
    }
    rect.MoveToXY(std::clamp<int>(rect.left, area.left, area.right - size.cx),
        std::clamp<int>(rect.top, area.top, area.bottom - size.cy));

    // Pushed onto the rectangle after all: to whichever side has room.
    if (!(rect & exclude).IsRectEmpty()) {
        CPoint places[] = { { exclude.right, rect.top }, { exclude.left - size.cx, rect.top },
            { rect.left, exclude.bottom }, { rect.left, exclude.top - size.cy } };
        // The first place that lies wholly inside the area wins: right, left, below, above. When
        // none does, the clamped rectangle stays and covers part of the excluded one.
        for (auto place : places) {
            CRect moved { place, size };
            if ((moved & area) == moved) {
                rect = moved;
                break;
            }
        }
    }
    return rect;
}

CXTPPopupBar::CXTPPopupBar()
{
    m_type = xtpBarTypePopup;
    m_position = xtpBarPopup;
}

// ---- Opening ----------------------------------------------------------------------------------------------------

CWnd* CXTPPopupBar::GetOwnerWindow() const
{
    // The parent bar's window comes before the owner site, so a submenu is owned by the menu that
    // it opened from.
    auto* parent = GetParentCommandBar();
    auto* near = parent && parent->GetSafeHwnd() ? static_cast<CWnd*>(parent) : GetOwnerSite();
    return near ? near->GetTopLevelParent() : nullptr;
}

BOOL CXTPPopupBar::CreatePopupWindow()
{
    if (m_hWnd)
        return TRUE;
    // Without CS_DBLCLKS in the class, a quick second press arrives as another WM_LBUTTONDOWN and
    // is handled like the first.
    auto* name = AfxRegisterWndClass(CS_DROPSHADOW | CS_SAVEBITS, LoadCursor(IDC_ARROW));
    return CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, name, GetTitle(), WS_POPUP, 0, 0, 0, 0,
        HandleOf(GetOwnerWindow()), nullptr);
}

BOOL CXTPPopupBar::Popup(CXTPControlPopup* control, BOOL selectFirst)
{
    if (!control || !control->GetParent() || !CreatePopupWindow())
        return FALSE;
    // Prepare may change or destroy things, so the remembered handle and the control's parent are
    // checked again before anything else is used.
    auto window = m_hWnd;
    Prepare();
    if (!::IsWindow(window) || !control->GetParent())
        return FALSE;
    auto* bar = control->GetParent();
    CRect item = control->GetRect();
    bar->ClientToScreen(&item);
    bool isBeside = control->IsOnPopup() || bar->IsVertical();
    CPoint at = control->IsOnPopup() ? CPoint(item.right - 2, item.top - 2)
        : isBeside                   ? CPoint(item.right - 1, item.top)
                                     : CPoint(item.left, item.bottom - 1);
    // A height of 0 means that no control is visible; nothing is shown then and tracking stays
    // off.
    auto size = CalcSize();
    if (!size.cy)
        return FALSE;
    auto area = CXTPDrawHelpers::GetWorkArea(item);
    // One pixel of overlap lets the open button and its menu grow together.
    CRect exclude = item;
    // The cut matches the point chosen above. For an item from 100 to 200 on a pop-up, the
    // excluded part is 102 to 198 and the menu starts at 198: they touch without intersecting, so
    // PlacePopup leaves it there.
    if (isBeside)
        exclude.DeflateRect(2, 0);
    else
        exclude.DeflateRect(0, 1);
    ShowAt(PlacePopup(at, size, area, exclude, 0, isBeside));
    SetTrackingMode(TRUE);
    if (selectFirst)
        SelectNext(1);
    return TRUE;
}

BOOL CXTPPopupBar::PopupAt(CPoint screen, const CRect& exclude, UINT flags)
{
    if (!CreatePopupWindow())
        return FALSE;
    auto window = m_hWnd;
    Prepare();
    if (!::IsWindow(window))
        return FALSE;
    auto size = CalcSize();
    if (!size.cy)
        return FALSE;
    // With TPM_VERTICAL the menu keeps its height on the screen and moves to the left or right of
    // the rectangle; without it, it flips above.
    ShowAt(PlacePopup(screen, size, CXTPDrawHelpers::GetWorkArea(screen), exclude, flags, flags & TPM_VERTICAL));
    SetTrackingMode(TRUE);
    return TRUE;
}

// The size is set before the layout, which reads the client area. Tracking is still off at this
// point, so OnRecalcLayout does not try to place the window a second time.
void CXTPPopupBar::ShowAt(const CRect& rect)
{
    m_scroll = 0;
    m_hasMouseActed = false;
    GetCursorPos(&m_openedAt);
    m_lastMouse = m_openedAt;
    SetWindowPos(&wndTopMost, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOACTIVATE);
    OnRecalcLayout();
    ShowWindow(SW_SHOWNA);
}

void CXTPPopupBar::SetTrackingMode(BOOL on)
{
    // Ends the recursion when closing comes back here, and keeps the parent control from being
    // told twice.
    if (on == IsTrackingMode())
        return;
    CXTPCommandBar::SetTrackingMode(on);
    if (on)
        return;
    if (m_hWnd) {
        KillTimer(HoverTimer);
        KillTimer(ScrollTimer);
        ShowWindow(SW_HIDE);
    }
    if (auto* control = GetParentControl()) {
        CXTPControlCall call(control);
        control->Redraw();
        // Only for a control on a bar. An item on a parent menu stays selected when its submenu
        // closes, so the keys go on from there.
        if (auto* bar = GetParentCommandBar(); bar && !control->IsOnPopup() && bar->GetSelected() == control)
            bar->SetSelected(nullptr); // until the mouse moves over it again
        control->OnSetPopup(FALSE);
    }
}

void CXTPPopupBar::OnActivateApp(BOOL active, UINT)
{
    if (!active && IsTrackingMode())
        menu_tracker::CloseAll();
}

// ---- Layout -----------------------------------------------------------------------------------------------------

CSize CXTPPopupBar::CalcSize()
{
    CClientDC dc(this);
    auto* painter = GetPaintManager();
    auto borders = painter->GetCommandBarBorders(this);
    CSize size { m_minimumWidth, 0 };
    CXTPControl* previous = nullptr;
    for (auto* control : *GetControls()) {
        // Called ahead of the visibility test, so that a control which changes itself here is
        // judged by its new state.
        control->OnCalcDynamicSize(0);
        if (!control->IsVisible())
            continue;
        auto own = control->GetSize(&dc);
        size.cx = std::max(size.cx, own.cx);
        // A separator counts only between visible controls; a group that begins with the first
        // visible one gets none.
        size.cy += own.cy
            + (previous && control->GetBeginGroup() ? painter->DrawCommandBarSeparator(&dc, this, control, FALSE).cy
                                                    : 0);
        previous = control;
    }
    if (!previous)
        return {};
    return { size.cx + borders.left + borders.right, size.cy + borders.top + borders.bottom };
}

void CXTPPopupBar::OnRecalcLayout()
{
    if (!m_hWnd)
        return;
    auto wanted = CalcSize();
    CXTPWindowRect window(this);
    // Only a menu without a parent control is resized while open, starting from its present
    // corner. One that belongs to a control keeps its window, and what no longer fits is scrolled.
    if (IsTrackingMode() && wanted.cy && !GetParentControl() && wanted != window.Size()) {
        // Its content changed while it is open.
        auto rect = PlacePopup(window.TopLeft(), wanted, CXTPDrawHelpers::GetWorkArea(this), {}, 0, false);
        SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOACTIVATE | SWP_NOZORDER);
    }
    CClientDC dc(this);
    auto* painter = GetPaintManager();
    auto borders = painter->GetCommandBarBorders(this);
    CXTPClientRect client(this);
    m_fullHeight = wanted.cy;
    int y = borders.top - m_scroll;
    bool isFirst = true;
    for (auto* control : *GetControls()) {
        if (!control->IsVisible()) {
            // An empty rectangle, so that a hidden control cannot be hit at its former place.
            control->SetRect({});
            continue;
        }
        if (!isFirst && control->GetBeginGroup())
            y += painter->DrawCommandBarSeparator(&dc, this, control, FALSE).cy;
        control->m_isFirstInRow = isFirst;
        isFirst = false;
        int height = control->GetSize(&dc).cy;
        control->SetRect({ client.left + borders.left, y, client.right - borders.right, y + height });
        y += height;
    }
    Invalidate(FALSE);
}

// With content of 500 in a client height of 300, the lower strip is there while m_scroll is below
// 200 and the upper one from 1 on.
CRect CXTPPopupBar::GetScrollStrip(bool isLower) const
{
    CXTPClientRect client(this);
    bool isNeeded
        = m_fullHeight > client.Height() && (isLower ? m_scroll < m_fullHeight - client.Height() : m_scroll > 0);
    if (!isNeeded)
        return {};
    return { client.left + 1, isLower ? client.bottom - 1 - StripHeight : client.top + 1, client.right - 1,
        isLower ? client.bottom - 1 : client.top + 1 + StripHeight };
}

// The offset stays between 0 and the hidden height, 0 to 200 for content of 500 in a window of
// 300. The layout runs again only when the offset really changes.
void CXTPPopupBar::ScrollTo(int offset)
{
    offset = std::clamp(offset, 0, std::max(0, m_fullHeight - CXTPClientRect(this).Height()));
    if (std::exchange(m_scroll, offset) != offset)
        OnRecalcLayout();
}

void CXTPPopupBar::EnsureVisible(const CXTPControl* control)
{
    if (!control || m_fullHeight <= CXTPClientRect(this).Height())
        return;
    CRect rect = control->GetRect();
    // The strips cover the edges, so an item must clear them: 2 + 14 = 16 pixels from the top. An
    // item at 4 with m_scroll at 60 leads to 60 + 4 - 16 = 48, which brings it down to 16.
    int upper = 2 + StripHeight, lower = CXTPClientRect(this).bottom - 2 - StripHeight;
    if (rect.top < upper)
        ScrollTo(m_scroll + rect.top - upper);
    else if (rect.bottom > lower)
        ScrollTo(m_scroll + rect.bottom - lower);
}

void CXTPPopupBar::DrawCommandBar(CDC* dc, const CRect& clip)
{
    CXTPCommandBar::DrawCommandBar(dc, clip);
    auto* painter = GetPaintManager();
    // Drawn after the controls, since the strips lie over them.
    for (bool isLower : { false, true }) {
        auto strip = GetScrollStrip(isLower);
        if (strip.IsRectEmpty())
            continue;
        dc->FillSolidRect(strip, painter->GetColor(xtpColorListStrip));
        theme::DrawArrow(
            *dc, strip, isLower ? theme::Arrow::Down : theme::Arrow::Up, painter->GetColor(xtpColorBarText));
    }
}

// ---- The mouse --------------------------------------------------------------------------------------------------

void CXTPPopupBar::OnMouseMove(UINT flags, CPoint point)
{
    CPoint screen = point;
    ClientToScreen(&screen);
    if (screen == m_lastMouse)
        return; // the menu moved, not the mouse
    m_lastMouse = screen;
    // Once set it stays set. With a slack of 4, a pointer that opened the menu at x = 100 counts
    // as moved at 105, not at 104, so a trembling hand chooses nothing.
    m_hasMouseActed |= std::abs(screen.x - m_openedAt.x) > MoveSlack || std::abs(screen.y - m_openedAt.y) > MoveSlack;
    if (GetScrollStrip(false).PtInRect(point) || GetScrollStrip(true).PtInRect(point)) {
        // The timer does the scrolling, and the return keeps the items beneath the strip from
        // being selected.
        SetTimer(ScrollTimer, ScrollMs);
        return;
    }
    // The way here may have led over other items of the parent.
    if (auto* control = GetParentControl(); control && control->IsOnPopup()) {
        // Otherwise the parent's pending hover would find another item selected and close this
        // submenu just as the pointer arrives.
        control->GetParent()->KillTimer(HoverTimer);
        control->GetParent()->SetSelected(control);
    }
    auto* before = GetSelected();
    if (auto* gallery = DYNAMIC_DOWNCAST(CXTPControlGallery, HitTest(point)))
        gallery->OnMouse(WM_MOUSEMOVE, point, 0);
    CXTPCommandBar::OnMouseMove(flags, point);
    // Setting the timer again under the same id restarts it, so items that are merely crossed do
    // not open.
    if (GetSelected() != before)
        SetTimer(HoverTimer, HoverMs);
}

void CXTPPopupBar::OnTimer(UINT_PTR id)
{
    if (id == ScrollTimer) {
        CPoint point;
        GetCursorPos(&point);
        ScreenToClient(&point);
        // Tested at every tick, because no mouse message comes while the pointer rests. At the end
        // of the content the strip is empty, which stops the timer as well.
        bool isUpper = GetScrollStrip(false).PtInRect(point), isLower = GetScrollStrip(true).PtInRect(point);
        if (isUpper || isLower)
            ScrollTo(m_scroll + (isLower ? ScrollStep : -ScrollStep));
        else
            KillTimer(ScrollTimer);
        return;
    }
    // Hovering fires once for each change of selection, while a window timer would repeat.
    KillTimer(id);
    if (id != HoverTimer || !IsTrackingMode())
        return;
    auto* selected = GetSelected();
    if (auto* open = DYNAMIC_DOWNCAST(CXTPControlPopup, GetPoppedUp()); open && open != selected)
        open->ClosePopup();
    // Closing the other submenu may have changed the selection, so the item is compared again
    // before it is used.
    if (selected && selected == GetSelected()) {
        CXTPControlCall call(selected);
        selected->OnMouseHover();
    }
}

void CXTPPopupBar::OnLButtonDown(UINT, CPoint point)
{
    m_hasMouseActed = true;
    auto* control = HitTest(point);
    if (!control || !control->GetEnabled() || !control->IsSelectable())
        return;
    CXTPControlCall call(control);
    if (auto* gallery = DYNAMIC_DOWNCAST(CXTPControlGallery, control);
        gallery && gallery->OnMouse(WM_LBUTTONDOWN, point, 0)) {
        // The gallery wants what follows the press, also when the pointer leaves the window;
        // OnLButtonUp releases the capture.
        SetCapture();
        return;
    }
    if (control->ActsOnPress(point))
        control->OnClick(FALSE, point);
}

void CXTPPopupBar::OnLButtonUp(UINT, CPoint point)
{
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
    auto* control = HitTest(point);
    // A button still held from opening the menu may be released over an item, which must not
    // choose it. Controls that act on the press have had their click and must not get a second
    // one.
    if (!m_hasMouseActed || !control || !control->GetEnabled() || !control->IsSelectable()
        || control->ActsOnPress(point))
        return;
    CXTPControlCall call(control);
    if (auto* gallery = DYNAMIC_DOWNCAST(CXTPControlGallery, control);
        gallery && gallery->OnMouse(WM_LBUTTONUP, point, 0))
        return;
    control->OnClick(FALSE, point);
}

void CXTPPopupBar::OnRButtonUp(UINT flags, CPoint point)
{
    // The right button chooses only when the running session was started with TPM_RIGHTBUTTON.
    if (menu_tracker::IsRightButtonChoosing())
        OnLButtonUp(flags, point);
}

BOOL CXTPPopupBar::OnMouseWheel(UINT, short delta, CPoint point)
{
    // Wheel messages carry screen coordinates, unlike the other mouse messages here.
    ScreenToClient(&point);
    auto* gallery = DYNAMIC_DOWNCAST(CXTPControlGallery, HitTest(point));
    // One notch of 120 moves by 3 * 12 = 36 pixels, upwards for a positive delta.
    if (!gallery || !gallery->OnMouse(WM_MOUSEWHEEL, point, delta / WHEEL_DELTA))
        ScrollTo(m_scroll - delta / WHEEL_DELTA * 3 * ScrollStep);
    return TRUE;
}

// ---- Keys -------------------------------------------------------------------------------------------------------

void CXTPPopupBar::SwitchMenu(int step)
{
    auto* root = static_cast<CXTPCommandBar*>(this);
    while (root->GetParentCommandBar())
        root = root->GetParentCommandBar();
    auto* menuBar = DYNAMIC_DOWNCAST(CXTPMenuBar, root);
    auto* open = menuBar ? menuBar->GetPoppedUp() : nullptr;
    if (!open)
        return;
    // The open control is fetched beforehand because closing clears it and its selection. It is
    // selected again so that SelectNext steps from it to the neighbour.
    menu_tracker::CloseAll();
    menuBar->SetSelected(open, TRUE);
    menuBar->SelectNext(step);
    if (auto* next = DYNAMIC_DOWNCAST(CXTPControlPopup, menuBar->GetSelected()))
        next->OpenPopup(TRUE);
}

int CXTPPopupBar::ProcessSpecialKey(XTPSpecialKey key)
{
    auto* selected = GetSelected();
    auto* popup = DYNAMIC_DOWNCAST(CXTPControlPopup, selected);
    auto* parent = GetParentCommandBar();
    switch (key) {
    case xtpKeyUp:
    case xtpKeyDown:
        SelectNext(key == xtpKeyDown ? 1 : -1);
        EnsureVisible(GetSelected());
        break;
    case xtpKeyRight:
        if (popup && popup->GetEnabled())
            popup->OpenPopup(TRUE);
        else
            SwitchMenu(1);
        break;
    case xtpKeyLeft:
        // In a submenu Left closes only the way back to the parent menu; in a menu of the first
        // level it goes to the previous one.
        if (parent && parent->GetType() == xtpBarTypePopup)
            SetTrackingMode(FALSE);
        else
            SwitchMenu(-1);
        break;
    case xtpKeyEscape:
        SetTrackingMode(FALSE);
        break;
    case xtpKeyReturn:
        if (selected) {
            CXTPControlCall call(selected);
            selected->OnClick(TRUE);
        }
        break;
    }
    return xtpKeyTaken;
}

int CXTPPopupBar::OnHookKeyDown(UINT key, LPARAM lParam)
{
    if (int result = CXTPCommandBar::OnHookKeyDown(key, lParam))
        return result;
    if (key == VK_HOME || key == VK_END) {
        // With nothing selected the step starts from the edge: 1 leads to the first item, -1 to
        // the last.
        SetSelected(nullptr);
        SelectNext(key == VK_HOME ? 1 : -1);
        EnsureVisible(GetSelected());
    } else if (auto* control = FindMnemonic(GetMnemonicOf(key))) {
        SetSelected(control, TRUE);
        CXTPControlCall call(control);
        control->OnClick(TRUE);
    }
    // Keys that match nothing are taken too, so they do not reach the window behind the menu.
    return xtpKeyTaken;
}
