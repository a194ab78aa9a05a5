/*
 * Implements the tab control: thin message-sending methods for the program, and a behaviour that
 * keeps the tabs, lays them out, paints them and answers input. Messages that change tabs, font,
 * images or measurements end in one layout pass, which computes the rectangle of each tab and asks
 * for a repaint. Hit testing and painting then only read those rectangles. Choices by mouse or
 * keyboard ask the parent first and tell it afterwards, whereas a selection set by message changes
 * without notification.
 */
#include "platform/ctl/tab.h"

#include "platform/ctl/behaviour.h"
#include "platform/gdi/imagelist.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CTabCtrl, CWnd)

BOOL CTabCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("SysTabControl32", "", style, rect, parent, id);
}

int CTabCtrl::InsertItem(int index, const char* text, int image)
{
    // The cast is needed because the structure also serves for reading text out; inserting only
    // reads from the pointer.
    TCITEM item { .mask = TCIF_TEXT | TCIF_IMAGE, .pszText = const_cast<char*>(text), .iImage = image };
    return InsertItem(index, &item);
}

CString CTabCtrl::GetItemText(int index) const
{
    // The control copies the text into a buffer of the caller, here 512 bytes. For an index that
    // does not exist the buffer stays unwritten and is not read.
    char text[512];
    TCITEM item { .mask = TCIF_TEXT, .pszText = text, .cchTextMax = sizeof text };
    return GetItem(index, &item) ? CString(text) : CString();
}

CSize CTabCtrl::SetItemSize(CSize size)
{
    // Both sizes travel packed, width in the low word and height in the high one: 80 by 24 becomes
    // 1572944. Each side therefore has 16 bits.
    auto old = static_cast<std::uintptr_t>(SendMessage(TCM_SETITEMSIZE, 0, MAKELPARAM(size.cx, size.cy)));
    return { LOWORD(old), HIWORD(old) };
}

namespace {

class TabBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Item {
        CString text;
        int image = -1;
        LPARAM data = 0;
        // In client coordinates, and current only after LayOut.
        CRect rect;
    };

    void Paint(CDC& dc, const CRect& clip) override;
    void PaintItem(CDC& dc, int index);
    void OnHotChanged() override
    {
        // Forgets the tab under the mouse; the next mouse move looks it up again.
        m_hot = -1;
        Redraw();
    }
    // Null for an index outside the list, including the -1 that stands for no selection. The
    // pointer holds only until the list changes.
    Item* Find(int index) { return index >= 0 && index < std::ssize(m_items) ? &m_items[index] : nullptr; }
    bool IsBelow() const { return Style() & TCS_BOTTOM; }
    int GetTabHeight() const
    {
        // A height set by message wins. Otherwise a 16 pixel line with the default padding gives
        // 16 + 6 + 3 = 25.
        return m_itemSize.cy ? static_cast<int>(m_itemSize.cy) : LineHeight() + 2 * m_padding.cy + 3;
    }
    int GetBandHeight() const { return m_rows * GetTabHeight() + 2; }
    void LayOut();
    int HitTest(CPoint point) const;
    void SetItem(int index, const TCITEM& change);
    // By the user: asks and tells the parent.
    void Choose(int index);

    std::vector<Item> m_items;
    // Not deleted here, so the list must stay alive for as long as it is set.
    CImageList* m_images = nullptr;
    CSize m_itemSize;
    CSize m_padding { 8, 3 };
    int m_selected = -1;
    int m_hot = -1;
    int m_rows = 1;
};

const bool isTabRegistered
    = RegisterControlClass({ { .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, .lpszClassName = "SysTabControl32" },
        MakeBehaviour<TabBehaviour>, MakeControlObject<CTabCtrl> });

LRESULT TabBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto index = static_cast<int>(wParam);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SIZE:
    case WM_SETFONT: {
        // The base goes first, because LayOut measures with the font and client size now in force.
        auto result = StandardControl::Handle(message, wParam, lParam);
        LayOut();
        return result;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
        int hit = HitTest(CPoint(lParam));
        if (hit < 0)
            return 0;
        // A press on the chosen tab moves the focus to the control; a press on another tab only
        // switches. Under TCS_FOCUSNEVER the chosen tab goes to Choose, which ignores it.
        if (hit == m_selected && !(Style() & TCS_FOCUSNEVER))
            ::SetFocus(m_window);
        else
            Choose(hit);
        return 0;
    }
    case WM_LBUTTONUP: {
        NMHDR header;
        NotifyParent(m_window, header, NM_CLICK);
        return 0;
    }
    case WM_RBUTTONUP: {
        NMHDR header;
        // The parent may destroy the window while it handles the notification, so IsAlive is asked
        // before the message goes on to the base.
        if (NotifyParent(m_window, header, NM_RCLICK) || !IsAlive())
            return 0;
        break;
    }
    case WM_MOUSEMOVE:
        if (std::exchange(m_hot, HitTest(CPoint(lParam))) != m_hot)
            Redraw();
        break;
    case WM_KEYDOWN: {
        NMKEY key { .nVKey = static_cast<UINT>(wParam) };
        NotifyParent(m_window, key.hdr, TCN_KEYDOWN);
        if (!IsAlive())
            return 0;
        // There is no wrapping: a step past either end yields an index that Choose ignores. With
        // nothing chosen, right or down goes from -1 to the first tab.
        if (wParam == VK_LEFT || wParam == VK_UP)
            Choose(m_selected - 1);
        else if (wParam == VK_RIGHT || wParam == VK_DOWN)
            Choose(m_selected + 1);
        return 0;
    }
    case TCM_GETIMAGELIST:
        return reinterpret_cast<LRESULT>(m_images);
    case TCM_SETIMAGELIST: {
        auto old = std::exchange(m_images, reinterpret_cast<CImageList*>(lParam));
        LayOut();
        return reinterpret_cast<LRESULT>(old);
    }
    case TCM_GETITEMCOUNT:
        return std::ssize(m_items);
    case TCM_GETITEM: {
        auto* item = Find(index);
        auto* answer = reinterpret_cast<TCITEM*>(lParam);
        if (!item)
            return FALSE;
        // The mask governs only the text, which needs a buffer; image and data are filled in
        // regardless.
        if (answer->mask & TCIF_TEXT)
            CopyToBuffer(item->text, answer->pszText, answer->cchTextMax);
        answer->iImage = item->image;
        answer->lParam = item->data;
        return TRUE;
    }
    case TCM_SETITEM:
        if (!Find(index))
            return FALSE;
        SetItem(index, *reinterpret_cast<const TCITEM*>(lParam));
        return TRUE;
    case TCM_INSERTITEM:
        // An index out of range is brought into it: 99 among three tabs appends at 3, and a
        // negative one inserts at 0. The index actually used is returned.
        index = std::clamp(index, 0, static_cast<int>(m_items.size()));
        m_items.insert(m_items.begin() + index, Item());
        // With nothing chosen, the first tab becomes the chosen one. Otherwise the selection
        // follows its tab: inserting at 1 while 2 is chosen makes it 3.
        if (m_selected < 0)
            m_selected = 0;
        else if (index <= m_selected)
            ++m_selected;
        SetItem(index, *reinterpret_cast<const TCITEM*>(lParam));
        return index;
    case TCM_DELETEITEM:
        if (!Find(index))
            return FALSE;
        m_items.erase(m_items.begin() + index);
        // Deleting the chosen tab leaves none chosen and sends no notification. Deleting an
        // earlier one shifts the index, so that removing 0 while 2 is chosen makes it 1.
        if (index == m_selected)
            m_selected = -1;
        else if (index < m_selected)
            --m_selected;
        LayOut();
        return TRUE;
    case TCM_DELETEALLITEMS:
        m_items.clear();
        m_selected = -1;
        LayOut();
        return TRUE;
    case TCM_GETITEMRECT:
        if (!Find(index))
            return FALSE;
        *reinterpret_cast<RECT*>(lParam) = Find(index)->rect;
        return TRUE;
    case TCM_GETCURSEL:
        return m_selected;
    case TCM_SETCURSEL: {
        int old = m_selected;
        // An index out of range clears the selection. A full layout follows, not just a repaint,
        // because the row of the chosen tab changes place.
        m_selected = Find(index) ? index : -1;
        LayOut();
        return old;
    }
    case TCM_HITTEST:
        return HitTest(reinterpret_cast<const TCHITTESTINFO*>(lParam)->pt);
    case TCM_ADJUSTRECT: {
        auto& rect = *reinterpret_cast<RECT*>(lParam);
        // A nonzero wParam reverses the calculation, from page rectangle to outer one. With one
        // row of 25 pixel tabs on top the band is 27, so an outer rectangle of 0, 0, 200, 100
        // becomes 3, 28, 197, 97. The result depends on the current number of rows.
        int sign = wParam ? -1 : 1;
        constexpr int Edge = 3;
        rect.left += sign * Edge;
        rect.right -= sign * Edge;
        rect.top += sign * (IsBelow() ? Edge : GetBandHeight() + 1);
        rect.bottom -= sign * (IsBelow() ? GetBandHeight() + 1 : Edge);
        return 0;
    }
    case TCM_SETITEMSIZE: {
        CSize old = m_itemSize;
        // Zero on either side returns that side to the measured size.
        m_itemSize = { GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) };
        LayOut();
        return MAKELONG(old.cx, old.cy);
    }
    case TCM_SETPADDING:
        m_padding = { GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) };
        LayOut();
        return 0;
    case TCM_GETROWCOUNT:
        return m_rows;
    }
    return StandardControl::Handle(message, wParam, lParam);
}

void TabBehaviour::SetItem(int index, const TCITEM& change)
{
    // The index must exist, as both callers ensure. Fields that the mask leaves out keep their
    // values.
    auto* item = Find(index);
    if (change.mask & TCIF_TEXT)
        item->text = change.pszText;
    if (change.mask & TCIF_IMAGE)
        item->image = change.iImage;
    if (change.mask & TCIF_PARAM)
        item->data = change.lParam;
    LayOut();
}

void TabBehaviour::Choose(int index)
{
    if (!Find(index) || index == m_selected)
        return;
    NMHDR header;
    // While being asked, the parent may refuse, destroy the window or delete tabs, so the index is
    // looked up again before it is used.
    if (NotifyParent(m_window, header, TCN_SELCHANGING) || !IsAlive() || !Find(index))
        return;
    m_selected = index;
    LayOut();
    // Sent after the selection and layout are in place, so the parent already reads the new tab.
    // Nothing touches the control afterwards, since the handler may destroy it.
    NotifyParent(m_window, header, TCN_SELCHANGE);
}

// Works in two passes: the first flows the tabs into rows counted from 0, the second moves those
// rows to their places on screen.
void TabBehaviour::LayOut()
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    int height = GetTabHeight(), available = ClientRect().Width() - 4;
    int left = 2, row = 0;
    for (auto& item : m_items) {
        int width = dc.GetTextExtent(item.text).cx + 2 * m_padding.cx;
        if (m_images && item.image >= 0)
            width += m_images->GetImageSize().cx + 4;
        // Replaces the measured width, but only once a width has been set.
        if (Style() & TCS_FIXEDWIDTH && m_itemSize.cx)
            width = m_itemSize.cx;
        // The test for left keeps a tab wider than the control from leaving an empty row before
        // it. In a 200 pixel client area 196 are available: tabs of 80 start at 2 and 83, and the
        // third would reach 244, so it opens a new row.
        if (Style() & TCS_MULTILINE && left > 2 && left + width > available)
            left = 2, ++row;
        // The top is an exact multiple of the height, which lets the second pass recover the row
        // by division.
        item.rect = { left, row * height, left + width, (row + 1) * height };
        left += width + 1;
    }
    m_rows = row + 1;
    // The row of the chosen tab stands next to the pages.
    int chosen = Find(m_selected) ? Find(m_selected)->rect.top / height : row;
    int bottom = ClientRect().bottom;
    for (auto& item : m_items) {
        int own = item.rect.top / height;
        // The chosen row gets the last place and the rows after it close the gap. With three rows
        // and the chosen tab in row 0, rows 0, 1 and 2 go to places 2, 0 and 1. Without a chosen
        // tab, or with it already in the last row, the order stays.
        int place = own == chosen ? row : own > chosen ? own - 1 : own;
        item.rect.MoveToXY(item.rect.left, IsBelow() ? bottom - 2 - (m_rows - place) * height : 2 + place * height);
    }
    Redraw();
}

int TabBehaviour::HitTest(CPoint point) const
{
    for (int i = 0; i < std::ssize(m_items); ++i) {
        if (m_items[i].rect.PtInRect(point))
            return i;
    }
    // Also the answer for the one pixel gap between neighbouring tabs.
    return -1;
}

void TabBehaviour::Paint(CDC& dc, const CRect&)
{
    auto rect = ClientRect();
    FillBackground(dc, rect, AskColors(dc, WM_CTLCOLORSTATIC, theme::Face));
    (IsBelow() ? rect.bottom : rect.top) += IsBelow() ? 1 - GetBandHeight() : GetBandHeight() - 1;
    theme::DrawTabPane(dc, rect);
    // The chosen tab is painted last, because its enlarged shape has to cover the edges of its
    // neighbours and of the pane.
    for (int i = 0; i < std::ssize(m_items); ++i) {
        if (i != m_selected)
            PaintItem(dc, i);
    }
    if (Find(m_selected))
        PaintItem(dc, m_selected);
}

void TabBehaviour::PaintItem(CDC& dc, int index)
{
    auto& item = m_items[index];
    bool isSelected = index == m_selected;
    // A copy, so the enlargement stays out of the rectangle used for hit testing.
    CRect rect = item.rect;
    if (isSelected) {
        // In front: a little larger, and open towards its page.
        rect.InflateRect(2, IsBelow() ? 1 : 2, 2, IsBelow() ? 2 : 1);
    }
    theme::DrawTab(dc, rect, isSelected, IsBelow(), { .isHot = IsHot() && m_hot == index && !isSelected });
    // Starts from the plain rectangle, so the label does not jump when its tab is chosen.
    CRect text = item.rect;
    if (m_images && item.image >= 0) {
        auto size = m_images->GetImageSize();
        m_images->Draw(
            &dc, item.image, { text.left + m_padding.cx, text.top + (text.Height() - size.cy) / 2 }, ILD_TRANSPARENT);
        // The same gap of 4 that LayOut adds to the width; the text is centred in what remains.
        text.left += size.cx + 4;
    }
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme::Adapt(IsEnabled() ? theme::Text : theme::DisabledText));
    dc.DrawText(item.text, &text, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    if (isSelected && HasFocus()) {
        CRect ring = item.rect;
        ring.DeflateRect(3, 3, 3, 2);
        theme::DrawFocusRing(dc, ring);
    }
}

}
