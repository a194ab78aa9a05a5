/*
 * Shows groups of link items under captions that can fold, in one column that scrolls. Changes to
 * groups and items end in Reposition, which computes every rectangle with the scroll position
 * already taken off, so painting, hit testing and tooltips work in plain client coordinates. Mouse
 * and keyboard choose through SetFocusedItem and NotifyOwner, which send the parent code 2 when
 * the focus moves and code 1 when an item is chosen. The panel's focused, hot and pressed pointers
 * refer to items owned by the groups and are cleared before items are removed.
 */
#include "platform/toolkit/side/TaskPanel.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CXTPTaskPanel, CWnd)

BEGIN_MESSAGE_MAP(CXTPTaskPanel, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_KEYDOWN()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_GETDLGCODE()
END_MESSAGE_MAP()

namespace {

constexpr int GroupCaptionHeight = 24;
constexpr int Indent = 10;
constexpr int WheelPixels = 48;

// Measured anew at each call with the current font on a screen DC, so it works without the panel's
// window.
int LineHeight()
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, XTPPaintManager()->GetRegularFont());
    TEXTMETRIC metrics;
    dc.GetTextMetrics(&metrics);
    return metrics.tmHeight + 2;
}

}

// ---- Items and groups -------------------------------------------------------------------------------------------

void CXTPTaskPanelGroupItem::SetCaption(const CString& caption)
{
    m_caption = caption;
    m_group->m_panel->Reposition();
}

// At most one item of a group is selected through this; other groups keep their own selection.
// Deselecting touches this item alone.
void CXTPTaskPanelGroupItem::SetItemSelected(BOOL isSelected)
{
    if (isSelected) {
        for (auto& other : m_group->m_items)
            other->m_isSelected = FALSE;
    }
    m_isSelected = isSelected;
    m_group->m_panel->Reposition();
}

void CXTPTaskPanelGroup::SetCaption(const CString& caption)
{
    m_caption = caption;
    m_panel->Reposition();
}

void CXTPTaskPanelGroup::ShowCaption(BOOL show)
{
    m_showsCaption = show;
    m_panel->Reposition();
}

// Works for groups that are not expandable too: that flag only governs the arrow and the click on
// the caption.
void CXTPTaskPanelGroup::SetExpanded(BOOL on)
{
    m_isExpanded = on;
    m_panel->Reposition();
}

CXTPTaskPanelGroupItem* CXTPTaskPanelGroup::AddLinkItem(int id)
{
    auto item = std::make_unique<CXTPTaskPanelGroupItem>();
    item->m_group = this;
    item->m_id = id;
    m_items.push_back(std::move(item));
    m_panel->Reposition();
    return m_items.back().get();
}

CXTPTaskPanelGroupItem* CXTPTaskPanelGroup::GetAt(int index) const
{
    return index >= 0 && index < GetItemCount() ? m_items[index].get() : nullptr;
}

CXTPTaskPanelGroupItem* CXTPTaskPanelGroup::FindItem(int id) const
{
    auto found = std::find_if(m_items.begin(), m_items.end(), [id](auto& item) { return item->m_id == id; });
    return found == m_items.end() ? nullptr : found->get();
}

void CXTPTaskPanelGroup::Clear()
{
    // Cleared without asking which group they point into, so clearing one group also drops the
    // focus held in another. The parent is not told.
    m_panel->m_focused = m_panel->m_hot = m_panel->m_pressed = nullptr;
    m_items.clear();
    m_panel->Reposition();
}

// ---- The panel --------------------------------------------------------------------------------------------------

BOOL CXTPTaskPanel::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create(AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), "", style, rect, parent, id);
}

CXTPTaskPanelGroup* CXTPTaskPanel::AddGroup(int id)
{
    m_groups.push_back(std::make_unique<CXTPTaskPanelGroup>(this, id));
    Reposition();
    return m_groups.back().get();
}

CXTPTaskPanelGroup* CXTPTaskPanel::GetAt(int index) const
{
    return index >= 0 && index < GetGroupCount() ? m_groups[index].get() : nullptr;
}

CXTPTaskPanelGroup* CXTPTaskPanel::FindGroup(int id) const
{
    auto found = std::find_if(m_groups.begin(), m_groups.end(), [id](auto& group) { return group->m_id == id; });
    return found == m_groups.end() ? nullptr : found->get();
}

void CXTPTaskPanel::RemoveAll()
{
    m_focused = m_hot = m_pressed = nullptr;
    m_groups.clear();
    Reposition();
}

void CXTPTaskPanel::SetMargins(const CRect& outer, int itemGap)
{
    m_margins = outer;
    m_itemGap = itemGap;
    Reposition();
}

// Lays out everything from the top. It also repaints, so callers need no Invalidate of their own.
// Before the window exists it does nothing, and the values set so far wait for a later call.
void CXTPTaskPanel::Reposition()
{
    if (!m_hWnd)
        return;
    CXTPClientRect client(this);
    int line = LineHeight();
    int y = m_margins.top - m_scroll;
    for (auto& group : m_groups) {
        int right = client.right - m_margins.right;
        // Without a caption the rectangle has no height: it is not painted and cannot be clicked,
        // though the item gap still follows it.
        group->m_captionRect = { m_margins.left, y, right, y + (group->m_showsCaption ? GroupCaptionHeight : 0) };
        y = group->m_captionRect.bottom + m_itemGap;
        for (auto& item : group->m_items) {
            // An empty rectangle marks an item of a folded group; HitTest, OnPaint and OnKeyDown
            // rely on it.
            item->m_rect.SetRectEmpty();
            if (!group->m_isExpanded)
                continue;
            item->m_rect = { m_margins.left + Indent, y, right, y + line };
            y += line + m_itemGap;
        }
    }
    // Adding the scroll position back makes the height independent of it. With margins of 10, a
    // gap of 5, one caption of 24 and two lines of 15, y ends at 79 unscrolled and at 49 when
    // scrolled by 30; both give 89.
    m_height = y + m_scroll + m_margins.bottom;
    int furthest = std::max(0, m_height - client.Height());
    // Happens when the content shrinks or the window grows. The second pass finds the same height
    // and a position that now fits, so it goes no deeper.
    if (m_scroll > furthest) {
        m_scroll = furthest;
        Reposition();
        return;
    }
    // nMax is inclusive, hence the -1. Windows lets the thumb go to nMax - nPage + 1: a height of
    // 89 in a client of 60 gives 88 - 60 + 1 = 29, the same as furthest.
    SCROLLINFO info { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
        .nMax = std::max(0, m_height - 1),
        .nPage = static_cast<UINT>(std::max(1, client.Height())),
        .nPos = m_scroll };
    // This can show or hide the scroll bar, which changes the client width and comes back through
    // OnSize.
    SetScrollInfo(SB_VERT, &info);
    Invalidate(FALSE);
}

void CXTPTaskPanel::ScrollTo(int position)
{
    // Only the lower end is limited here; Reposition pulls back a position that is too far down.
    m_scroll = std::max(0, position);
    Reposition();
}

void CXTPTaskPanel::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    Reposition();
}

void CXTPTaskPanel::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    int page = CXTPClientRect(this).Height();
    switch (code) {
    case SB_LINEUP:
        ScrollTo(m_scroll - LineHeight());
        break;
    case SB_LINEDOWN:
        ScrollTo(m_scroll + LineHeight());
        break;
    case SB_PAGEUP:
        ScrollTo(m_scroll - page);
        break;
    case SB_PAGEDOWN:
        ScrollTo(m_scroll + page);
        break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        ScrollTo(static_cast<int>(position));
        break;
    }
}

BOOL CXTPTaskPanel::OnMouseWheel(UINT flags, short delta, CPoint point)
{
    // When everything fits there is nothing to scroll, and the default handling may pass the wheel
    // on to the parent.
    if (m_height <= CXTPClientRect(this).Height())
        return CWnd::OnMouseWheel(flags, delta, point);
    // A delta of -240 is two notches down and adds 96 to the position.
    ScrollTo(m_scroll - delta / 120 * WheelPixels);
    return TRUE;
}

void CXTPTaskPanel::OnPaint()
{
    CPaintDC dc(this);
    auto* look = XTPPaintManager();
    dc.FillSolidRect(CXTPClientRect(this), look->GetColor(xtpColorWindow));
    dc.SetBkMode(TRANSPARENT);
    for (auto& group : m_groups) {
        if (CRect rect = group->m_captionRect; !rect.IsRectEmpty()) {
            dc.FillSolidRect(rect, look->GetColor(xtpColorCaption));
            CContextObjHandler font(&dc, look->GetRegularBoldFont());
            CColorText color(&dc, look->GetColor(xtpColorBarText));
            rect.DeflateRect(8, 0);
            dc.DrawText(group->m_caption, rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
            if (group->m_isExpandable)
                theme::DrawArrow(dc, { rect.right - 10, rect.top, rect.right, rect.bottom },
                    group->m_isExpanded ? theme::Arrow::Up : theme::Arrow::Down, look->GetColor(xtpColorBarText));
        }
        CContextObjHandler font(&dc, look->GetRegularFont());
        for (auto& item : group->m_items) {
            if (item->m_rect.IsRectEmpty())
                continue;
            CRect rect = item->m_rect;
            // The face reaches 6 to the left of the text, which stays within the indent of 10.
            if (item->m_isSelected)
                look->DrawRectangle(&dc, { rect.left - 6, rect.top - 1, rect.right, rect.bottom + 1 }, 0, 0, TRUE, 1,
                    FALSE, xtpBarTypeOther, xtpBarTop);
            CColorText color(&dc, look->GetColor(xtpColorAccent));
            dc.DrawText(item->m_caption, rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
            // The underline is as long as the text, but no longer than the line when the caption
            // is cut off.
            if (item.get() == m_hot)
                dc.FillSolidRect(rect.left, rect.bottom - 2,
                    std::min<int>(rect.Width(), dc.GetTextExtent(item->m_caption).cx), 1,
                    look->GetColor(xtpColorAccent));
        }
    }
}

// ---- Choosing ---------------------------------------------------------------------------------------------------

CXTPTaskPanelGroupItem* CXTPTaskPanel::HitTest(CPoint point) const
{
    for (auto& group : m_groups) {
        for (auto& item : group->m_items) {
            if (item->m_rect.PtInRect(point))
                return item.get();
        }
    }
    return nullptr;
}

// Sent synchronously: the parent may change or destroy items, or the panel, before this returns.
// No item, no message.
void CXTPTaskPanel::NotifyOwner(int code, CXTPTaskPanelGroupItem* item)
{
    if (auto* parent = GetParent(); parent && item)
        parent->SendMessage(WM_XTP_TASKPANEL, static_cast<WPARAM>(code), reinterpret_cast<LPARAM>(item));
}

// Setting the focused item again sends nothing, and neither does clearing it. The focus itself is
// not painted; what shows is the selection set by SetItemSelected.
void CXTPTaskPanel::SetFocusedItem(CXTPTaskPanelGroupItem* item)
{
    if (std::exchange(m_focused, item) != item)
        NotifyOwner(2, item);
}

void CXTPTaskPanel::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    ::TrackMouseEvent(&track);
    auto* hit = HitTest(point);
    // Moves within one item change neither cursor nor picture.
    if (std::exchange(m_hot, hit) == hit)
        return;
    ::SetCursor(LoadCursor(hit ? IDC_HAND : IDC_ARROW));
    Invalidate(FALSE);
}

void CXTPTaskPanel::OnMouseLeave()
{
    if (std::exchange(m_hot, nullptr))
        Invalidate(FALSE);
}

void CXTPTaskPanel::OnLButtonDown(UINT, CPoint point)
{
    WindowGuard alive(this);
    SetFocus();
    // Taking the focus runs other windows' handlers, which may destroy the panel.
    if (!alive)
        return;
    for (auto& group : m_groups) {
        // A caption folds or unfolds on the press already. It returns without capture or pressed
        // item, so the release that follows does nothing.
        if (group->m_isExpandable && group->m_captionRect.PtInRect(point)) {
            group->SetExpanded(!group->m_isExpanded);
            return;
        }
    }
    m_pressed = HitTest(point);
    SetCapture();
}

void CXTPTaskPanel::OnLButtonUp(UINT, CPoint point)
{
    auto* pressed = std::exchange(m_pressed, nullptr);
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    // m_pressed may have been cleared by a removal since the press; then the click is lost.
    if (!pressed || HitTest(point) != pressed)
        return;
    WindowGuard alive(this);
    // The parent hears of the focus (2) before the choice (1); for an item that already has the
    // focus, only of the choice.
    SetFocusedItem(pressed);
    // The handler for the focus may have destroyed the panel or replaced its items. HitTest
    // compares addresses without reading through the old pointer, so the choice is sent only if
    // the item still lies there.
    if (alive && HitTest(point) == pressed)
        NotifyOwner(1, pressed);
}

// Up and Down move through the items in view across group borders, and Return chooses the focused
// item, even one whose group is folded. Other keys get the default handling, as does Up on the
// first item.
void CXTPTaskPanel::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    std::vector<CXTPTaskPanelGroupItem*> shown;
    for (auto& group : m_groups) {
        for (auto& item : group->m_items) {
            if (!item->m_rect.IsRectEmpty())
                shown.push_back(item.get());
        }
    }
    // Gives the end when nothing is focused or the focused item is folded away.
    auto place = std::find(shown.begin(), shown.end(), m_focused);
    // Without a place Down starts at the first item. On the last one it stays there, and
    // SetFocusedItem then sends nothing.
    if (key == VK_DOWN && !shown.empty())
        SetFocusedItem(place == shown.end() ? shown.front() : place + 1 == shown.end() ? shown.back() : place[1]);
    else if (key == VK_UP && place != shown.begin() && place != shown.end())
        SetFocusedItem(place[-1]);
    else if (key == VK_RETURN && m_focused)
        NotifyOwner(1, m_focused);
    else
        CWnd::OnKeyDown(key, repeat, flags);
}

INT_PTR CXTPTaskPanel::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto* item = HitTest(point);
    if (!item || item->m_tooltip.IsEmpty())
        return -1;
    // The tool's number is the item's id plus 1, here and in the return value, so id 0 gives 1.
    CXTPToolTipContext::FillInToolInfo(info, this, item->m_rect, item->m_id + 1, item->m_tooltip);
    return item->m_id + 1;
}
