/*
 * Turns calls on the list object into list-view window messages, packing the arguments into
 * LVITEM, LVCOLUMN or LVHITTESTINFO structures whose mask tells the control which fields count.
 * Rows and columns live with the control, so nothing is cached here and a call needs a created
 * window. Two overrides run the other way: a draw request handed back by the parent goes on to
 * DrawItem, and a tooltip lookup turns a mouse position into the id of a cell.
 */
#include "platform/ctl/listctrl.h"

#include "platform/ctl/listview.h"

IMPLEMENT_DYNCREATE(CListCtrl, CWnd)

BOOL CListCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("SysListView32", "", style, rect, parent, id);
}

int CListCtrl::InsertColumn(int index, const char* heading, int format, int width, int subItem)
{
    LVCOLUMN column { .mask = LVCF_TEXT | LVCF_FMT,
        .fmt = format,
        .cx = width,
        .pszText = const_cast<char*>(heading),
        .iSubItem = subItem };
    // Here -1 means that no width was given, although LVSCW_AUTOSIZE has the same value; the field
    // is then left out of the mask.
    if (width != -1)
        column.mask |= LVCF_WIDTH;
    if (subItem != -1)
        column.mask |= LVCF_SUBITEM;
    return InsertColumn(index, &column);
}

CHeaderCtrl* CListCtrl::GetHeaderCtrl() const
{
    return static_cast<CHeaderCtrl*>(CWnd::FromHandle(reinterpret_cast<HWND>(::SendMessage(m_hWnd, LVM_GETHEADER))));
}

int CListCtrl::InsertItem(int index, const char* text, int image)
{
    LVITEM item { .mask = LVIF_TEXT | LVIF_IMAGE, .iItem = index, .pszText = const_cast<char*>(text), .iImage = image };
    return InsertItem(&item);
}

BOOL CListCtrl::SetItemText(int index, int subItem, const char* text)
{
    LVITEM item { .mask = LVIF_TEXT, .iItem = index, .iSubItem = subItem, .pszText = const_cast<char*>(text) };
    return SetItem(&item);
}

CString CListCtrl::GetItemText(int index, int subItem) const
{
    std::vector<char> buffer(260);
    for (;;) {
        LVITEM item { .iSubItem = subItem, .pszText = buffer.data(), .cchTextMax = static_cast<int>(buffer.size()) };
        auto length
            = ::SendMessage(m_hWnd, LVM_GETITEMTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
        // The control answers with the full text length even when it had to cut the copy, so a
        // long text shows itself here. With 260 bytes a length of 255 is accepted (259 < 260),
        // while 256 grows the buffer to 1040 and asks again.
        if (length + 4 < std::ssize(buffer))
            return item.pszText;
        buffer.resize(buffer.size() * 4);
    }
}

BOOL CListCtrl::SetItemData(int index, DWORD_PTR data)
{
    LVITEM item { .mask = LVIF_PARAM, .iItem = index, .lParam = static_cast<LPARAM>(data) };
    return SetItem(&item);
}

DWORD_PTR CListCtrl::GetItemData(int index) const
{
    // For an unknown row GetItem fills nothing in, so the result is 0, the same as for a row whose
    // data is 0.
    LVITEM item { .mask = LVIF_PARAM, .iItem = index };
    GetItem(&item);
    return static_cast<DWORD_PTR>(item.lParam);
}

BOOL CListCtrl::SetItemState(int index, UINT state, UINT mask)
{
    LVITEM item { .mask = LVIF_STATE, .state = state, .stateMask = mask };
    return Ask(LVM_SETITEMSTATE, index, reinterpret_cast<LPARAM>(&item));
}

int CListCtrl::HitTest(CPoint point, UINT* flags) const
{
    LVHITTESTINFO info { .pt = point };
    int index = HitTest(&info);
    if (flags)
        *flags = info.flags;
    return index;
}

BOOL CListCtrl::GetItemRect(int index, RECT* rect, UINT part) const
{
    rect->left = static_cast<LONG>(part);
    return Ask(LVM_GETITEMRECT, index, reinterpret_cast<LPARAM>(rect));
}

BOOL CListCtrl::GetSubItemRect(int index, int subItem, int part, CRect& rect) const
{
    rect.top = subItem;
    rect.left = part;
    return Ask(LVM_GETSUBITEMRECT, index, reinterpret_cast<LPARAM>(&rect));
}

BOOL CListCtrl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != WM_DRAWITEM)
        return CWnd::OnChildNotify(message, wParam, lParam, result);
    DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
    return TRUE;
}

INT_PTR CListCtrl::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    LVHITTESTINFO hit { .pt = point };
    if (!(GetExtendedStyle() & TipStyles) || SubItemHitTest(&hit) < 0)
        return CWnd::OnToolHitTest(point, info);
    // The 1 keeps row 0, column 0 from getting id 0. AnswerTip takes it off again and splits the
    // rest by ColumnsInId, so both places must change together.
    auto id = static_cast<UINT_PTR>(hit.iItem) * ColumnsInId + static_cast<UINT_PTR>(hit.iSubItem) + 1;
    if (info) {
        CRect cell;
        GetSubItemRect(hit.iItem, hit.iSubItem, LVIR_LABEL, cell);
        info->uId = id;
        info->rect = cell;
        info->lpszText = LPSTR_TEXTCALLBACK;
    }
    return static_cast<INT_PTR>(id);
}
