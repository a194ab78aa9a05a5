/*
 * Stacks caption buttons at the bottom of the bar and gives the room above them to the window of
 * the selected item. Place computes all rectangles and shows or hides the windows, and it runs
 * after each change of items, selection, height or size; painting, hit testing and tooltips only
 * read its results. A click runs from OnLButtonDown, which asks the parent first, to OnLButtonUp
 * and on to SelectItem, which places and then notifies.
 */
#include "platform/toolkit/side/ShortcutBar.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CXTPShortcutBar, CWnd)

BEGIN_MESSAGE_MAP(CXTPShortcutBar, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

namespace {

constexpr WPARAM MousePressed = 2;
constexpr WPARAM SelectionChanged = 3;

}

// Captions do not affect the layout, so a repaint is enough and Place is not called.
void CXTPShortcutBarItem::SetCaption(const CString& caption)
{
    m_caption = caption;
    if (m_bar->m_hWnd)
        m_bar->Invalidate(FALSE);
}

BOOL CXTPShortcutBar::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    // WS_CLIPCHILDREN keeps the bar from painting over the window it shows.
    return CWnd::Create(AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), "", style | WS_CLIPCHILDREN, rect, parent, id);
}

CXTPShortcutBarItem* CXTPShortcutBar::AddItem(int id, CWnd* window)
{
    auto item = std::make_unique<CXTPShortcutBarItem>();
    item->m_bar = this;
    item->m_id = id;
    item->m_window = HandleOf(window);
    // The window must be a child of the bar, since Place moves it in the bar's client coordinates.
    if (item->m_window && window->GetParent() != this)
        window->SetParent(this);
    m_items.push_back(std::move(item));
    // The first item becomes the selection without a message to the parent.
    if (!m_selected)
        m_selected = m_items.back().get();
    Place();
    return m_items.back().get();
}

void CXTPShortcutBar::RemoveAll()
{
    // These point into m_items and must be reset before the items are destroyed.
    m_selected = m_hot = m_pressed = nullptr;
    for (auto& item : m_items) {
        // The windows are hidden but not destroyed, and remain children of the bar. A handle may
        // have outlived its window, hence the check.
        if (::IsWindow(item->m_window))
            ::ShowWindow(item->m_window, SW_HIDE);
    }
    m_items.clear();
    Place();
}

CXTPShortcutBarItem* CXTPShortcutBar::GetItem(int index) const
{
    return index >= 0 && index < GetItemCount() ? m_items[index].get() : nullptr;
}

// Ids are not checked for duplicates; the first item with the id wins.
CXTPShortcutBarItem* CXTPShortcutBar::FindItem(int id) const
{
    auto found = std::find_if(m_items.begin(), m_items.end(), [id](auto& item) { return item->m_id == id; });
    return found == m_items.end() ? nullptr : found->get();
}

void CXTPShortcutBar::SelectItem(CXTPShortcutBarItem* item)
{
    if (!item || item == m_selected)
        return;
    m_selected = item;
    // Placed first, so the parent's handler already finds the new window in view. Null and the
    // current item were turned away above and send nothing.
    Place();
    if (auto* parent = GetParent())
        parent->SendMessage(WM_XTP_SHORTCUTBAR, SelectionChanged, reinterpret_cast<LPARAM>(item));
}

CXTPShortcutBarItem* CXTPShortcutBar::HitTest(CPoint point) const
{
    auto found
        = std::find_if(m_items.begin(), m_items.end(), [point](auto& item) { return item->m_rect.PtInRect(point); });
    return found == m_items.end() ? nullptr : found->get();
}

void CXTPShortcutBar::SetItemHeight(int height)
{
    m_itemHeight = height;
    Place();
}

void CXTPShortcutBar::Place()
{
    if (!m_hWnd)
        return;
    CXTPClientRect client(this);
    // With a client height of 300 and four items of 26, the captions start at 196 and the window
    // gets 0 to 196. If they need more than the height, they start at the top, the room is empty
    // and the last ones are cut off.
    int top = std::max<int>(client.top, client.bottom - GetItemCount() * m_itemHeight);
    CRect room { client.left, client.top, client.right, top };
    for (auto& item : m_items) {
        item->m_rect = { client.left, top, client.right, top + m_itemHeight };
        top += m_itemHeight;
        // Compares windows rather than items, because an unselected item may share the window that
        // has to stay visible.
        if (item->m_window != (m_selected ? m_selected->m_window : nullptr) && ::IsWindow(item->m_window))
            ::ShowWindow(item->m_window, SW_HIDE);
    }
    if (m_selected && ::IsWindow(m_selected->m_window)) {
        auto* window = CWnd::FromHandle(m_selected->m_window);
        window->MoveWindow(room);
        // Shows the window without activating it.
        window->ShowWindow(SW_SHOWNA);
    }
    Invalidate(FALSE);
}

void CXTPShortcutBar::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    Place();
}

void CXTPShortcutBar::OnPaint()
{
    CPaintDC dc(this);
    auto* look = XTPPaintManager();
    CXTPClientRect client(this);
    // A live client window covers the room above the captions, so the background is filled only
    // when there is none.
    if (!m_selected || !::IsWindow(m_selected->m_window))
        dc.FillSolidRect(client, look->GetColor(xtpColorSite));
    CContextObjHandler font(&dc, look->GetRegularBoldFont());
    dc.SetBkMode(TRANSPARENT);
    for (auto& item : m_items) {
        CRect rect = item->m_rect;
        bool isHot = item.get() == m_hot, isSelected = item.get() == m_selected;
        dc.FillSolidRect(rect,
            look->GetColor(isSelected ? xtpColorCheckedFill
                    : isHot           ? xtpColorHot
                                      : xtpColorCaption));
        dc.FillSolidRect(rect.left, rect.top, rect.Width(), 1, look->GetColor(xtpColorSeparator));
        rect.DeflateRect(10, 0, 6, 0);
        CColorText color(&dc, look->GetColor(xtpColorBarText));
        dc.DrawText(item->m_caption, rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
}

void CXTPShortcutBar::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    ::TrackMouseEvent(&track);
    auto* hit = HitTest(point);
    if (std::exchange(m_hot, hit) != hit)
        Invalidate(FALSE);
}

void CXTPShortcutBar::OnMouseLeave()
{
    if (std::exchange(m_hot, nullptr))
        Invalidate(FALSE);
}

void CXTPShortcutBar::OnLButtonDown(UINT, CPoint point)
{
    WindowGuard alive(this);
    // The parent sees the press before the bar acts on it, with the point in the bar's client
    // coordinates. A nonzero answer drops the press. The handler may also destroy the bar, so
    // alive is tested before any member is touched.
    if (GetParent()->SendMessage(WM_XTP_SHORTCUTBAR, MousePressed, reinterpret_cast<LPARAM>(&point)) || !alive)
        return;
    m_pressed = HitTest(point);
    SetCapture();
}

void CXTPShortcutBar::OnLButtonUp(UINT, CPoint point)
{
    auto* pressed = std::exchange(m_pressed, nullptr);
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    // Releasing over another caption, or outside, selects nothing.
    if (pressed && HitTest(point) == pressed)
        SelectItem(pressed);
}

INT_PTR CXTPShortcutBar::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto* item = HitTest(point);
    // -1 tells the framework that there is no tool here.
    if (!item || item->m_tooltip.IsEmpty())
        return -1;
    CXTPToolTipContext::FillInToolInfo(info, this, item->m_rect, item->m_id, item->m_tooltip);
    return item->m_id;
}
