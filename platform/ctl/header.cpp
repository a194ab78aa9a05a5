/*
 * Draws a row of column headings and lets the user click them or drag their dividers. Items lie
 * side by side from the left, and their positions are summed from the widths whenever needed.
 * Mouse handlers turn a point into an item or divider with HitTest, remember it in m_pressed or
 * m_sized while the mouse is captured, and tell the parent through Notify. A drag changes the
 * width through HDM_SETITEM, so the parent can refuse it just as it can a program's change. Losing
 * the capture ends a drag.
 */
#include "platform/ctl/header.h"

#include "platform/ctl/behaviour.h"
#include "platform/gdi/imagelist.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CHeaderCtrl, CWnd)

BOOL CHeaderCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("SysHeader32", "", style, rect, parent, id);
}

BOOL CHeaderCtrl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != WM_DRAWITEM)
        return CWnd::OnChildNotify(message, wParam, lParam, result);
    // The parent hands the drawing request back to the control, so a derived class can paint its
    // items in DrawItem.
    DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
    return TRUE;
}

namespace {

constexpr int GripWidth = 4; // on both sides of a divider
// Holds for dragging only; a program may set a width of 0 to hide a column.
constexpr int LeastWidth = 4;

class HeaderBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Item {
        CString text;
        // These defaults stand for whatever an insertion's mask leaves out.
        int width = 100;
        int format = HDF_LEFT;
        int image = -1;
        LPARAM data = 0;
    };

    void Paint(CDC& dc, const CRect& clip) override;
    void PaintItem(CDC& dc, int index, const CRect& rect);
    void OnHotChanged() override
    {
        // The next mouse move finds the item again.
        m_hot = -1;
        Redraw();
    }
    Item* Find(int index) { return index >= 0 && index < std::ssize(m_items) ? &m_items[index] : nullptr; }
    CRect GetRect(int index) const;
    int HitTest(CPoint point, UINT& flags) const;
    bool Notify(UINT code, int index, HDITEM* item = nullptr);
    bool SetItem(int index, const HDITEM& change);
    bool GetItem(int index, HDITEM& item);
    void SetWidth(int index, int width);
    void OnMouseDown(CPoint point);
    void OnMouseMove(CPoint point);
    void OnMouseUp(CPoint point);

    std::vector<Item> m_items;
    // Belongs to the caller; HDM_SETIMAGELIST hands the former list back.
    CImageList* m_images = nullptr;
    int m_hot = -1;
    int m_pressed = -1;
    int m_sized = -1;
    // Distance from the divider to the point where it was seized, negative to its left.
    int m_grip = 0;
};

const bool isHeaderRegistered
    = RegisterControlClass({ { .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, .lpszClassName = "SysHeader32" },
        MakeBehaviour<HeaderBehaviour>, MakeControlObject<CHeaderCtrl> });

LRESULT HeaderBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto index = static_cast<int>(wParam);
    switch (message) {
    case WM_SETCURSOR: {
        // WM_SETCURSOR carries no position, so the pointer is asked for.
        CPoint point;
        ::GetCursorPos(&point);
        CWnd::FromHandle(m_window)->ScreenToClient(&point);
        UINT flags = 0;
        HitTest(point, flags);
        if (!(flags & HHT_ONDIVIDER))
            break;
        ::SetCursor(LoadCursor(IDC_SIZEWE));
        return TRUE;
    }
    case WM_LBUTTONDOWN:
        OnMouseDown(CPoint(lParam));
        return 0;
    case WM_LBUTTONDBLCLK: {
        UINT flags = 0;
        int hit = HitTest(CPoint(lParam), flags);
        if (hit >= 0)
            Notify(flags & HHT_ONDIVIDER ? HDN_DIVIDERDBLCLICK : HDN_ITEMDBLCLICK, hit);
        return 0;
    }
    case WM_MOUSEMOVE:
        OnMouseMove(CPoint(lParam));
        break;
    case WM_LBUTTONUP:
        OnMouseUp(CPoint(lParam));
        return 0;
    case WM_CAPTURECHANGED:
    case WM_CANCELMODE:
        // Cleared before the notification, so a drag is reported as ended only once. Releasing the
        // button also comes through here, by way of ReleaseCapture.
        if (int sized = std::exchange(m_sized, -1); sized >= 0)
            Notify(HDN_ENDTRACK, sized);
        if (IsAlive())
            m_pressed = -1, Redraw();
        return 0;
    case HDM_GETITEMCOUNT:
        return std::ssize(m_items);
    case HDM_INSERTITEM:
        // An index out of range is moved to the nearest end: with 3 items, -1 inserts at 0 and 99
        // appends at 3.
        index = std::clamp(index, 0, static_cast<int>(m_items.size()));
        m_items.insert(m_items.begin() + index, Item());
        SetItem(index, *reinterpret_cast<const HDITEM*>(lParam));
        return index;
    case HDM_DELETEITEM:
        if (!Find(index))
            return FALSE;
        m_items.erase(m_items.begin() + index);
        Redraw();
        return TRUE;
    case HDM_GETITEM:
        return GetItem(index, *reinterpret_cast<HDITEM*>(lParam));
    case HDM_SETITEM: {
        auto* change = reinterpret_cast<HDITEM*>(lParam);
        // A nonzero answer from the parent refuses the change. It gets the caller's own structure,
        // so it can also adjust the values before they are applied.
        if (!Find(index) || Notify(HDN_ITEMCHANGING, index, change))
            return FALSE;
        SetItem(index, *change);
        Notify(HDN_ITEMCHANGED, index, change);
        return TRUE;
    }
    case HDM_GETITEMRECT:
        if (!Find(index))
            return FALSE;
        *reinterpret_cast<RECT*>(lParam) = GetRect(index);
        return TRUE;
    case HDM_HITTEST: {
        auto* info = reinterpret_cast<HDHITTESTINFO*>(lParam);
        return info->iItem = HitTest(info->pt, info->flags);
    }
    case HDM_SETIMAGELIST:
        Redraw();
        return reinterpret_cast<LRESULT>(std::exchange(m_images, reinterpret_cast<CImageList*>(lParam)));
    }
    return StandardControl::Handle(message, wParam, lParam);
}

bool HeaderBehaviour::Notify(UINT code, int index, HDITEM* item)
{
    NMHEADER header { .iItem = index, .pitem = item };
    return NotifyParent(m_window, header.hdr, code) != 0;
}

// Applies only the fields named in the mask. The index must be valid; callers check it or have
// just inserted the item.
bool HeaderBehaviour::SetItem(int index, const HDITEM& change)
{
    auto* item = Find(index);
    if (change.mask & HDI_WIDTH)
        item->width = std::max(0, change.cxy);
    if (change.mask & HDI_TEXT)
        item->text = change.pszText;
    if (change.mask & HDI_FORMAT)
        item->format = change.fmt;
    if (change.mask & HDI_IMAGE)
        item->image = change.iImage;
    if (change.mask & HDI_LPARAM)
        item->data = change.lParam;
    Redraw();
    return true;
}

bool HeaderBehaviour::GetItem(int index, HDITEM& answer)
{
    auto* item = Find(index);
    if (!item)
        return false;
    answer.cxy = item->width;
    answer.fmt = item->format;
    answer.iImage = item->image;
    answer.lParam = item->data;
    // The other fields are filled whatever the mask says; the text needs a buffer, so it is copied
    // only on request.
    if (answer.mask & HDI_TEXT)
        CopyToBuffer(item->text, answer.pszText, answer.cchTextMax);
    return true;
}

// The index must exist. Widths of 100, 50 and 80 put item 2 at 150 to 230.
CRect HeaderBehaviour::GetRect(int index) const
{
    int left = 0;
    for (int i = 0; i < index; ++i)
        left += m_items[i].width;
    return { left, 0, left + m_items[index].width, ClientRect().bottom };
}

int HeaderBehaviour::HitTest(CPoint point, UINT& flags) const
{
    flags = HHT_NOWHERE;
    if (point.y < 0 || point.y >= ClientRect().bottom)
        return -1;
    // With widths of 100, 0 and 50, items 0 and 1 share the divider at 100: x = 98 finds item 0, x
    // = 102 the hidden item 1. Once a divider is found, the body of the next item cannot replace
    // it.
    int right = 0, found = -1;
    for (int i = 0; i < std::ssize(m_items); ++i) {
        int left = right;
        right += m_items[i].width;
        // The last of several hidden columns at one divider can be pulled open.
        if (std::abs(point.x - right) <= GripWidth && (found < 0 || point.x >= right)) {
            flags = HHT_ONDIVIDER;
            found = i;
        } else if (point.x >= left && point.x < right && flags != HHT_ONDIVIDER) {
            flags = HHT_ONHEADER;
            found = i;
        }
    }
    return found;
}

void HeaderBehaviour::SetWidth(int index, int width)
{
    // Sent as a message instead of set directly, so the parent gets its HDN_ITEMCHANGING and
    // HDN_ITEMCHANGED.
    HDITEM change { .mask = HDI_WIDTH, .cxy = std::max(width, LeastWidth) };
    ::SendMessage(m_window, HDM_SETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&change));
}

void HeaderBehaviour::OnMouseDown(CPoint point)
{
    UINT flags = 0;
    int index = HitTest(point, flags);
    if (index < 0)
        return;
    if (flags & HHT_ONDIVIDER) {
        if (Notify(HDN_BEGINTRACK, index) || !IsAlive())
            return;
        m_sized = index;
        // Keeps the divider from jumping to the pointer. Seized at 98 with the divider at 100, the
        // grip is -2; at x = 120 a column starting at 0 becomes 122 wide, moved by the same 22.
        m_grip = point.x - GetRect(index).right;
    } else
        m_pressed = index;
    CWnd::FromHandle(m_window)->SetCapture();
    Redraw();
}

void HeaderBehaviour::OnMouseMove(CPoint point)
{
    if (m_sized >= 0) {
        SetWidth(m_sized, point.x - m_grip - GetRect(m_sized).left);
        // The width change notifies the parent, whose handler may close the window.
        if (IsAlive())
            Notify(HDN_TRACK, m_sized);
        return;
    }
    UINT flags = 0;
    int hot = HitTest(point, flags);
    if (std::exchange(m_hot, flags & HHT_ONHEADER ? hot : -1) != m_hot)
        Redraw();
}

void HeaderBehaviour::OnMouseUp(CPoint point)
{
    // Must be taken before the capture is released, since WM_CAPTURECHANGED resets m_pressed.
    int pressed = std::exchange(m_pressed, -1);
    if (::GetCapture() == m_window)
        ::ReleaseCapture();
    UINT flags = 0;
    // It is a click only if the button comes up over the item it went down on.
    if (IsAlive() && pressed >= 0 && HitTest(point, flags) == pressed)
        Notify(HDN_ITEMCLICK, pressed);
}

void HeaderBehaviour::Paint(CDC& dc, const CRect&)
{
    auto client = ClientRect();
    int right = 0;
    for (int i = 0; i < std::ssize(m_items); ++i) {
        auto rect = GetRect(i);
        right = rect.right;
        if (!rect.IsRectEmpty())
            PaintItem(dc, i, rect);
    }
    // The rest of the row is drawn as one more empty item, a pixel too wide so that its right edge
    // falls outside.
    if (right < client.right)
        theme::DrawHeaderItem(dc, { right, 0, client.right + 1, client.bottom }, {});
}

void HeaderBehaviour::PaintItem(CDC& dc, int index, const CRect& rect)
{
    auto& item = m_items[index];
    bool isPressed = m_pressed == index;
    theme::DrawHeaderItem(dc, rect, { .isHot = IsHot() && m_hot == index, .isPressed = isPressed });
    // The owner draws over the themed ground, which is already there.
    if (item.format & HDF_OWNERDRAW)
        return SendDrawItem(m_window, ODT_HEADER, index, isPressed ? ODS_SELECTED : 0, ODA_DRAWENTIRE, dc, rect,
            static_cast<DWORD_PTR>(item.data));
    // Sort mark and image each take their part, and the text gets the rest. An item from 0 to 100
    // leaves 6 to 94; a sort mark cuts that to 82, and an image 16 wide moves the left side to 25.
    CRect text = rect;
    text.DeflateRect(6, 0, 6, 1);
    if (item.format & (HDF_SORTUP | HDF_SORTDOWN)) {
        theme::DrawSortMark(dc, { text.right - 4, text.CenterPoint().y }, item.format & HDF_SORTUP);
        text.right -= 12;
    }
    if (m_images && item.image >= 0 && item.format & HDF_IMAGE) {
        auto size = m_images->GetImageSize();
        m_images->Draw(&dc, item.image, { text.left, text.top + (text.Height() - size.cy) / 2 }, ILD_TRANSPARENT);
        text.left += size.cx + 3;
    }
    int justify = item.format & HDF_JUSTIFYMASK;
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme::Adapt(theme::Text));
    dc.DrawText(item.text, &text,
        DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS
            | (justify == HDF_RIGHT         ? DT_RIGHT
                    : justify == HDF_CENTER ? DT_CENTER
                                            : DT_LEFT));
}

}
