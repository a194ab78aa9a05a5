/*
 * Runs the list control behind the window class: it receives the window messages, keeps the rows
 * with their cells and states, and reports to the parent by notifications. Handle takes the
 * system's messages and passes the list-view range to HandleListMessage, which leads to the row
 * methods further down. Columns belong to a child header control, whose notices come back through
 * HandleHeader. Selection count, focus and anchor are stored beside the rows and must be kept in
 * step with them, mainly by ChangeState. A notification can run program code that alters the list
 * or destroys the window, which is why IsAlive and Find are asked again after many of them.
 */
#include "platform/ctl/listview.h"

#include "platform/gdi/imagelist.h"
#include "platform/text/mbcs.h"

namespace {

// The initialiser runs when the program is loaded and ties the class name used by
// CListCtrl::Create to this behaviour. CS_DBLCLKS is needed for WM_LBUTTONDBLCLK to arrive at all.
const bool isListViewRegistered = RegisterControlClass({ { .style = CS_DBLCLKS, .lpszClassName = "SysListView32" },
    MakeBehaviour<ListControlBehaviour>, MakeControlObject<CListCtrl> });

}

// The header window is made even when it is not to be seen, because it also holds the columns;
// visibility is a matter of its style alone.
void ListControlBehaviour::MakeHeader()
{
    auto* header = CreateTemplateControl(0, "SysHeader32", "", WS_CHILD | HDS_BUTTONS | (HasHeader() ? WS_VISIBLE : 0),
        {}, CWnd::FromHandle(m_window), 0);
    m_header = header ? header->GetSafeHwnd() : nullptr;
}

LRESULT ListControlBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_CREATE:
        MakeHeader();
        if (IsOwnerDrawn()) {
            // The parent may change the proposed height. This happens while the list is still
            // being created, so the parent must be ready to answer by then. A height of 0 or less
            // is raised to 1.
            MEASUREITEMSTRUCT measure { ODT_LISTVIEW, static_cast<UINT>(Id()), 0, 0,
                static_cast<UINT>(GetRowHeight()) };
            ::SendMessage(Parent(), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
            m_ownRowHeight = std::max(1, static_cast<int>(measure.itemHeight));
        }
        LayOut();
        // Without a header there are no columns; -1 makes the creation of the window fail.
        return m_header ? 0 : -1;
    case WM_DESTROY:
        // The parent still gets its delete notifications here, its last chance to free what it
        // keeps in the item data.
        DeleteAll();
        break;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_STYLECHANGED:
    case WM_SIZE:
        m_columns.clear();
        LayOut();
        Redraw();
        return 0;
    case WM_SETFONT: {
        // The base takes the font first, then the header gets the same one, and the layout comes
        // last because it depends on the font.
        auto result = StandardControl::Handle(message, wParam, lParam);
        ::SendMessage(m_header, message, wParam, lParam);
        LayOut();
        return result;
    }
    case WM_SETREDRAW: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        // Turning redraw on again brings layout and picture up to date with what changed in
        // between.
        if (wParam)
            LayOut(), Redraw();
        return result;
    }
    case WM_SETFOCUS:
    case WM_KILLFOCUS: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        Notify(message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS);
        return result;
    }
    // The header and the tooltip are answered here and in the end by the list, so the program
    // deals with list notifications and not with those of the inner windows.
    case WM_NOTIFY:
        if (reinterpret_cast<const NMHDR*>(lParam)->hwndFrom == m_header)
            return HandleHeader(*reinterpret_cast<const NMHEADER*>(lParam));
        if (reinterpret_cast<const NMHDR*>(lParam)->code == TTN_NEEDTEXT)
            AnswerTip(*reinterpret_cast<TOOLTIPTEXT*>(lParam));
        break;
    case WM_VSCROLL:
    case WM_HSCROLL: {
        bool isVertical = message == WM_VSCROLL;
        SCROLLINFO info;
        CWnd::FromHandle(m_window)->GetScrollInfo(isVertical ? SB_VERT : SB_HORZ, &info);
        // Vertical positions count rows, horizontal ones pixels: a line is one row or 12 pixels, a
        // page the visible rows or half the width.
        int line = isVertical ? 1 : 12, page = isVertical ? GetPageRows() : ClientRect().Width() / 2;
        int position = isVertical ? m_top : m_left;
        switch (LOWORD(wParam)) {
        case SB_LINEUP:
            position -= line;
            break;
        case SB_LINEDOWN:
            position += line;
            break;
        case SB_PAGEUP:
            position -= page;
            break;
        case SB_PAGEDOWN:
            position += page;
            break;
        case SB_TOP:
            position = 0;
            break;
        case SB_BOTTOM:
            position = info.nMax;
            break;
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION:
            // Taken from the scroll info because the position inside wParam has just 16 bits, too
            // few for lists beyond 65535 rows.
            position = info.nTrackPos;
            break;
        }
        isVertical ? Scroll(position) : ScrollAcross(position);
        return 0;
    }
    case WM_MOUSEWHEEL:
        // Three rows for each notch. The cast to short keeps the sign: a delta of 120 gives m_top
        // - 3, and -120 gives m_top + 3.
        Scroll(m_top - static_cast<short>(HIWORD(wParam)) * 3 / WHEEL_DELTA);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
        OnMouseDown(CPoint(lParam), message == WM_RBUTTONDOWN);
        return 0;
    case WM_LBUTTONDBLCLK: {
        LVHITTESTINFO hit { .pt = CPoint(lParam) };
        HitTest(hit, true);
        // On a check box the second click of a quick pair is treated as another press, not as a
        // double click.
        if (!(hit.flags & LVHT_ONITEMSTATEICON)) {
            Notify(NM_DBLCLK, hit.iItem, hit.iSubItem, CPoint(lParam));
            // The handler of NM_DBLCLK may have closed the window, so activation is reported just
            // for a living list and a real row.
            if (IsAlive() && hit.iItem >= 0)
                Notify(LVN_ITEMACTIVATE, hit.iItem, hit.iSubItem, CPoint(lParam));
        } else
            OnMouseDown(CPoint(lParam), false);
        return 0;
    }
    case WM_MOUSEMOVE:
        OnMouseMove(CPoint(lParam));
        break;
    case WM_LBUTTONUP:
        OnMouseUp(CPoint(lParam));
        return 0;
    case WM_RBUTTONUP: {
        LVHITTESTINFO hit { .pt = CPoint(lParam) };
        HitTest(hit, true);
        // An answer other than 0 means that the program dealt with the click, and the default
        // handling is left out.
        if (Notify(NM_RCLICK, hit.iItem, hit.iSubItem, CPoint(lParam)) || !IsAlive())
            return 0;
        break;
    }
    case WM_KEYDOWN: {
        NMLVKEYDOWN key { .wVKey = static_cast<WORD>(wParam), .flags = HIWORD(lParam) };
        // The program hears of the key before the list acts on it. Its answer is not used; a key
        // that OnKey does not take goes on to the base class.
        NotifyParent(m_window, key.hdr, LVN_KEYDOWN);
        if (!IsAlive() || OnKey(static_cast<int>(wParam)))
            return 0;
        break;
    }
    case WM_CHAR:
        OnCharacter(static_cast<char32_t>(wParam));
        return 0;
    }
    if (message >= LVM_GETBKCOLOR && message <= LVM_SETSELECTIONMARK)
        return HandleListMessage(message, wParam, lParam);
    return StandardControl::Handle(message, wParam, lParam);
}

LRESULT ListControlBehaviour::HandleListMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto index = static_cast<int>(wParam);
    // Stores the new colour and answers TRUE, not the colour that was there before.
    auto exchange = [&](COLORREF& color) {
        color = static_cast<COLORREF>(lParam);
        Redraw();
        return TRUE;
    };
    switch (message) {
    case LVM_GETBKCOLOR:
        // CLR_DEFAULT is resolved to the theme colour in the answer. Setting a colour read this
        // way therefore fixes it, and the list no longer counts as using the default.
        return static_cast<LRESULT>(m_back == CLR_DEFAULT ? theme::Field : m_back);
    case LVM_SETBKCOLOR:
        return exchange(m_back);
    case LVM_GETTEXTCOLOR:
        return static_cast<LRESULT>(m_textColor == CLR_DEFAULT ? theme::Text : m_textColor);
    case LVM_SETTEXTCOLOR:
        return exchange(m_textColor);
    case LVM_GETIMAGELIST:
        return index >= 0 && index < 3 ? reinterpret_cast<LRESULT>(m_images[index]) : 0;
    case LVM_SETIMAGELIST:
        if (index < 0 || index >= 3)
            return 0;
        LayOut();
        Redraw();
        return reinterpret_cast<LRESULT>(std::exchange(m_images[index], reinterpret_cast<CImageList*>(lParam)));
    case LVM_GETITEMCOUNT:
        return GetCount();
    case LVM_SETITEMCOUNT:
        if (Style() & LVS_OWNERDATA)
            SetCount(index);
        else
            m_rows.reserve(wParam);
        return TRUE;
    case LVM_GETITEM:
        return GetItem(*reinterpret_cast<LVITEM*>(lParam));
    case LVM_SETITEM:
        return SetItem(*reinterpret_cast<const LVITEM*>(lParam));
    case LVM_INSERTITEM:
        return Insert(*reinterpret_cast<const LVITEM*>(lParam));
    case LVM_DELETEITEM:
        return Delete(index);
    case LVM_DELETEALLITEMS:
        DeleteAll();
        return TRUE;
    case LVM_GETITEMTEXT: {
        auto& item = *reinterpret_cast<LVITEM*>(lParam);
        auto cell = GetCell(index, item.iSubItem);
        CopyToBuffer(cell.text, item.pszText, item.cchTextMax);
        // The full length, even if the buffer took less; CListCtrl::GetItemText relies on it to
        // notice a cut text.
        return cell.text.GetLength();
    }
    case LVM_SETITEMTEXT: {
        // A copy, since the row comes from wParam and the mask of the caller need not be set for
        // this message.
        auto item = *reinterpret_cast<const LVITEM*>(lParam);
        item.mask = LVIF_TEXT;
        item.iItem = index;
        return SetItem(item);
    }
    case LVM_GETITEMSTATE:
        return Find(index) ? Find(index)->state & static_cast<UINT>(lParam) : 0;
    case LVM_SETITEMSTATE: {
        auto& item = *reinterpret_cast<const LVITEM*>(lParam);
        if (index >= 0)
            return ChangeState(index, item.state, item.stateMask);
        // A negative index means all rows. Count and window are checked on every round because
        // each change can call the program.
        for (int i = 0; IsAlive() && i < GetCount(); ++i)
            ChangeState(i, item.state, item.stateMask);
        return TRUE;
    }
    case LVM_GETNEXTITEM:
        return GetNext(index, static_cast<int>(lParam));
    case LVM_FINDITEM:
        return FindRow(index, *reinterpret_cast<const LVFINDINFO*>(lParam));
    case LVM_GETSELECTEDCOUNT:
        return m_selectedCount;
    case LVM_SETSELECTIONMARK:
        return std::exchange(m_anchor, static_cast<int>(lParam));
    case LVM_SORTITEMS:
        Sort(reinterpret_cast<CListCtrl::Compare>(lParam), static_cast<LPARAM>(wParam));
        return TRUE;

    case LVM_GETCOLUMN:
        return GetColumn(index, *reinterpret_cast<LVCOLUMN*>(lParam));
    case LVM_SETCOLUMN:
        return SetColumn(index, *reinterpret_cast<const LVCOLUMN*>(lParam));
    case LVM_INSERTCOLUMN:
        return InsertColumn(index, *reinterpret_cast<const LVCOLUMN*>(lParam));
    case LVM_DELETECOLUMN:
        // The header decides whether the column exists; if it refuses, the rows stay untouched.
        if (!::SendMessage(m_header, HDM_DELETEITEM, wParam))
            return FALSE;
        m_columns.clear();
        for (auto& row : m_rows) {
            // Rows hold cells just up to the last column ever set, so a row may be shorter than
            // the number of columns.
            if (index < std::ssize(row.cells))
                row.cells.erase(row.cells.begin() + index);
        }
        LayOut();
        Redraw();
        return TRUE;
    case LVM_GETCOLUMNWIDTH:
        return GetColumnWidth(index);
    case LVM_SETCOLUMNWIDTH:
        return SetColumnWidth(index, static_cast<std::int32_t>(lParam));
    case LVM_GETHEADER:
        return reinterpret_cast<LRESULT>(m_header);

    case LVM_GETITEMRECT: {
        auto& rect = *reinterpret_cast<RECT*>(lParam);
        // The part must be read before the answer overwrites the same field.
        auto part = rect.left;
        if (!Find(index))
            return FALSE;
        CRect row = GetRowRect(index);
        if (part != LVIR_BOUNDS && IsReport())
            row = GetCellRect(index, 0);
        if (auto* images = m_images[LVSIL_SMALL]; images && part != LVIR_BOUNDS) {
            // The image and a gap of 4 divide the cell: with left 0 and images 16 wide the icon
            // part ends at 20 and the label starts there. Without a small image list both parts
            // are the whole cell.
            int edge = row.left + images->GetImageSize().cx + 4;
            (part == LVIR_ICON ? row.right : row.left) = edge;
        }
        rect = row;
        return TRUE;
    }
    case LVM_GETSUBITEMRECT: {
        auto& rect = *reinterpret_cast<RECT*>(lParam);
        int column = rect.top;
        if (!Find(index) || column < 0 || column >= GetColumnCount())
            return FALSE;
        // Column 0 with LVIR_BOUNDS stands for the whole row; to get the first cell itself another
        // part must be asked for.
        rect = column == 0 && rect.left == LVIR_BOUNDS ? GetRowRect(index) : GetCellRect(index, column);
        return TRUE;
    }
    case LVM_HITTEST:
    case LVM_SUBITEMHITTEST:
        return HitTest(*reinterpret_cast<LVHITTESTINFO*>(lParam), message == LVM_SUBITEMHITTEST);
    case LVM_ENSUREVISIBLE:
        EnsureVisible(index);
        return Find(index) != nullptr;
    case LVM_GETTOPINDEX:
        return m_top;
    case LVM_GETCOUNTPERPAGE:
        return GetPageRows();
    case LVM_REDRAWITEMS:
    case LVM_UPDATE:
        // The range is cut to what can be seen. With m_top 50 and 20 rows on a page, a call for 0
        // to 99999 touches rows 50 to 70, the last one perhaps partly visible. LVM_UPDATE has a
        // single row, so lParam is not read as an end.
        for (int i = std::max(index, m_top), last = message == LVM_UPDATE ? index : static_cast<int>(lParam);
            i <= std::min(last, m_top + GetPageRows()); ++i)
            RedrawRow(i);
        return TRUE;
    case LVM_SETEXTENDEDLISTVIEWSTYLE: {
        // The mask picks the bits that may change, and 0 stands for all. From 0x21, mask 0x20 with
        // style 0 leaves 0x01.
        auto mask = wParam ? static_cast<DWORD>(wParam) : ~0u;
        auto old = std::exchange(m_extended, (m_extended & ~mask) | (static_cast<DWORD>(lParam) & mask));
        CWnd::FromHandle(m_window)->EnableToolTips((m_extended & TipStyles) != 0);
        Redraw();
        return static_cast<LRESULT>(old);
    }
    case LVM_GETEXTENDEDLISTVIEWSTYLE:
        return static_cast<LRESULT>(m_extended);
    default:
        return 0;
    }
}

LRESULT ListControlBehaviour::HandleHeader(const NMHEADER& header)
{
    switch (header.hdr.code) {
    case HDN_ITEMCLICK:
        // The click is passed on with row -1 and the column in iSubItem. Sorting itself is left to
        // the program.
        if (!(Style() & LVS_NOSORTHEADER))
            Notify(LVN_COLUMNCLICK, -1, header.iItem);
        return 0;
    case HDN_ITEMCHANGED:
        // The header has changed, so what m_columns holds is dropped before the layout is worked
        // out anew.
        m_columns.clear();
        LayOut();
        Redraw();
        return 0;
    case HDN_DIVIDERDBLCLICK:
        SetColumnWidth(header.iItem, LVSCW_AUTOSIZE);
        return 0;
    default:
        return 0;
    }
}

// The whole text of a cell that is too narrow for it, unless the program has more to say.
void ListControlBehaviour::AnswerTip(TOOLTIPTEXT& request)
{
    // Undoes the id made in CListCtrl::OnToolHitTest: for row 2, column 3 it is 2 * ColumnsInId +
    // 4, and less 1 the division gives 2 with 3 left over.
    int index = static_cast<int>((request.hdr.idFrom - 1) / ColumnsInId),
        column = static_cast<int>((request.hdr.idFrom - 1) % ColumnsInId);
    auto cell = GetCell(index, column).text;
    CClientDC dc(nullptr);
    // The text has to be measured in the list's own font, otherwise the comparison with the cell
    // width means nothing.
    CContextObjHandler font(&dc, Font());
    if (dc.GetTextExtent(cell).cx > GetCellRect(index, column).Width() - 2 * TextMargin)
        CopyToBuffer(cell, request.szText, sizeof request.szText);
    if (!(m_extended & LVS_EX_INFOTIP))
        return;
    // The program gets the tooltip's own buffer and edits it in place. A changed pointer would
    // have no effect, because it is not read back.
    NMLVGETINFOTIP tip {
        .pszText = request.szText, .cchTextMax = sizeof request.szText, .iItem = index, .iSubItem = column
    };
    NotifyParent(m_window, tip.hdr, LVN_GETINFOTIP);
}

// Adds the data of the row to the notification, or 0 when there is no such row as with index -1,
// and returns the parent's answer.
LRESULT ListControlBehaviour::Notify(UINT code, int index, int column, CPoint point)
{
    NMLISTVIEW notification {
        .iItem = index, .iSubItem = column, .ptAction = point, .lParam = Find(index) ? Find(index)->data : 0
    };
    return NotifyParent(m_window, notification.hdr, code);
}

// ---- Rows -----------------------------------------------------------------------------------------------------------

int ListControlBehaviour::Insert(const LVITEM& item)
{
    // An index past the end appends, a negative one inserts at the front.
    int index = std::clamp(item.iItem, 0, GetCount());
    if (Style() & (LVS_SORTASCENDING | LVS_SORTDESCENDING) && item.mask & LVIF_TEXT
        && item.pszText != LPSTR_TEXTCALLBACKITEM) {
        int sign = Style() & LVS_SORTASCENDING ? 1 : -1;
        // Finds the first row that sorts after the new text, so equal texts keep their order of
        // insertion. With "a" and "c" in an ascending list, "b" gets index 1. The rows must
        // already be in this order. A text on request takes no part, as there is nothing to
        // compare yet.
        auto place
            = std::upper_bound(m_rows.begin(), m_rows.end(), item.pszText, [sign](const char* text, const Row& row) {
                  return sign
                      * MbCompareNoCase(
                          text, row.cells.empty() ? std::string_view() : std::string_view(row.cells[0].text))
                      < 0;
              });
        index = static_cast<int>(place - m_rows.begin());
    }
    m_rows.insert(m_rows.begin() + index, Row());
    // Rows from the new place on move down by one, and the remembered indexes go with them; -1
    // stays as it is.
    if (m_focused >= index)
        ++m_focused;
    if (m_anchor >= index)
        ++m_anchor;
    auto first = item;
    first.iItem = index;
    first.iSubItem = 0;
    // The state is held back and applied below by ChangeState, once the row has its contents and
    // its check box, so that counting and notifications work as usual.
    first.mask &= ~LVIF_STATE;
    SetItem(first);
    if (HasChecks() && !(Find(index)->state & LVIS_STATEIMAGEMASK))
        Find(index)->state |= Unchecked;
    if (item.mask & LVIF_STATE)
        ChangeState(index, item.state, item.stateMask);
    LayOut();
    Redraw();
    Notify(LVN_INSERTITEM, index);
    return index;
}

bool ListControlBehaviour::SetItem(const LVITEM& item)
{
    auto* row = Find(item.iItem);
    if (!row || item.iSubItem < 0)
        return false;
    if (item.mask & (LVIF_TEXT | LVIF_IMAGE)) {
        // Cells are made on demand: setting column 3 of a row with one cell gives it four, the new
        // ones empty.
        if (item.iSubItem >= std::ssize(row->cells))
            row->cells.resize(static_cast<std::size_t>(item.iSubItem) + 1);
        auto& cell = row->cells[item.iSubItem];
        if (item.mask & LVIF_TEXT) {
            cell.isOnRequest = item.pszText == LPSTR_TEXTCALLBACKITEM;
            cell.text = cell.isOnRequest ? CString() : CString(item.pszText);
        }
        if (item.mask & LVIF_IMAGE)
            cell.image = item.iImage;
    }
    if (item.mask & LVIF_PARAM)
        row->data = item.lParam;
    if (item.mask & LVIF_INDENT)
        row->indent = item.iIndent;
    RedrawRow(item.iItem);
    // The state comes last and its result is returned. If the parent refuses it, the answer is
    // false although text, image and data have been stored.
    return !(item.mask & LVIF_STATE) || ChangeState(item.iItem, item.state, item.stateMask);
}

ListControlBehaviour::Cell ListControlBehaviour::GetCell(int index, int column)
{
    auto* row = Find(index);
    if (!row)
        return {};
    // A column that was never set is an empty cell, not an error. With LVS_OWNERDATA nothing is
    // looked up in the row and the program is asked every time.
    bool isHere = column >= 0 && column < std::ssize(row->cells);
    bool asks = Style() & LVS_OWNERDATA || (isHere && row->cells[column].isOnRequest);
    if (!asks)
        return isHere ? row->cells[column] : Cell();

    char text[TextSize] = {};
    NMLVDISPINFO request { .item = { .mask = LVIF_TEXT | LVIF_IMAGE,
                               .iItem = index,
                               .iSubItem = column,
                               .pszText = text,
                               .cchTextMax = TextSize,
                               .iImage = -1,
                               .lParam = row->data } };
    NotifyParent(m_window, request.hdr, LVN_GETDISPINFO);
    // The pointer is read back since the program may have replaced it. The text goes into the
    // returned cell, so the local buffer can end here. An image that was not answered stays -1.
    return { request.item.pszText, request.item.iImage, true };
}

bool ListControlBehaviour::GetItem(LVITEM& item)
{
    auto* row = Find(item.iItem);
    if (!row)
        return false;
    if (item.mask & (LVIF_TEXT | LVIF_IMAGE)) {
        auto cell = GetCell(item.iItem, item.iSubItem);
        if (item.mask & LVIF_TEXT)
            CopyToBuffer(cell.text, item.pszText, item.cchTextMax);
        item.iImage = cell.image;
    }
    // Data and indent are filled in whatever the mask says; GetItem callers must ask for text and
    // state explicitly.
    item.lParam = row->data;
    item.iIndent = row->indent;
    item.state = item.mask & LVIF_STATE ? row->state & item.stateMask : 0;
    return true;
}

bool ListControlBehaviour::Delete(int index)
{
    if (!Find(index))
        return false;
    // Sent while the row still exists, so that its data can be delivered. The handler may itself
    // remove rows or close the window, hence the second look.
    Notify(LVN_DELETEITEM, index);
    if (!IsAlive() || !Find(index))
        return true;
    m_selectedCount -= (Find(index)->state & LVIS_SELECTED) != 0;
    m_rows.erase(m_rows.begin() + index);
    if (m_focused == index) {
        // The row that moved up takes the focus, or the last row if the end was deleted: of five
        // rows, deleting the focused row 1 focuses the new row 1, deleting row 4 focuses row 3.
        m_focused = -1;
        // The focus stays at its place, without a choice.
        if (int next = std::min(index, GetCount() - 1); next >= 0)
            ChangeState(next, LVIS_FOCUSED, LVIS_FOCUSED);
    } else if (m_focused > index)
        --m_focused;
    if (m_anchor >= index)
        --m_anchor;
    LayOut();
    Redraw();
    return true;
}

void ListControlBehaviour::DeleteAll()
{
    if (m_rows.empty())
        return;
    // The answer TRUE means: no word of the single rows.
    if (!Notify(LVN_DELETEALLITEMS)) {
        // All rows remain in place during these calls, so each index is still valid when the
        // program hears it.
        for (int i = 0; IsAlive() && i < GetCount(); ++i)
            Notify(LVN_DELETEITEM, i);
    }
    m_rows.clear();
    m_top = m_selectedCount = 0;
    m_focused = m_anchor = -1;
    m_typed.Clear();
    // The rows are cleared in any case; layout and drawing need a window that still exists.
    if (!IsAlive())
        return;
    LayOut();
    Redraw();
}

void ListControlBehaviour::SetCount(int count)
{
    m_rows.resize(static_cast<std::size_t>(std::max(count, 0)));
    // Shrinking can drop selected rows without going through ChangeState, so the number is counted
    // afresh.
    m_selectedCount = static_cast<int>(
        std::count_if(m_rows.begin(), m_rows.end(), [](auto& row) { return row.state & LVIS_SELECTED; }));
    m_focused = std::min(m_focused, GetCount() - 1);
    m_anchor = std::min(m_anchor, GetCount() - 1);
    LayOut();
    Redraw();
}

// The common way for focus, selection and check marks to change, keeping m_focused and
// m_selectedCount right. It asks the parent, takes focus or a single selection away from other
// rows, stores the new state and reports it last. An unchanged state succeeds without any
// notification; false means no such row or a refusal.
bool ListControlBehaviour::ChangeState(int index, UINT state, UINT mask)
{
    auto* row = Find(index);
    if (!row)
        return false;
    UINT old = row->state, next = (old & ~mask) | (state & mask);
    if (old == next)
        return true;
    NMLISTVIEW change {
        .iItem = index, .uNewState = next, .uOldState = old, .uChanged = LVIF_STATE, .lParam = row->data
    };
    // The row is looked up again because the handler may have inserted or deleted rows, which
    // moves them in memory.
    if (NotifyParent(m_window, change.hdr, LVN_ITEMCHANGING) || !IsAlive() || !(row = Find(index)))
        return false;

    if (next & ~old & LVIS_FOCUSED) {
        // The new index is stored before the old row loses its focus. Otherwise the nested call
        // would find its own row in m_focused and set it to -1.
        if (int last = std::exchange(m_focused, index); last != index)
            ChangeState(last, 0, LVIS_FOCUSED);
    } else if (old & ~next & LVIS_FOCUSED && m_focused == index)
        m_focused = -1;
    if (next & ~old & LVIS_SELECTED) {
        // In a single-selection list the others are cleared first. The loop ends as soon as
        // nothing is selected, so it seldom runs to the end of a long list.
        for (int other = 0; IsSingle() && m_selectedCount && other < GetCount(); ++other) {
            if (other != index)
                ChangeState(other, 0, LVIS_SELECTED);
        }
    }
    if (!IsAlive() || !(row = Find(index)))
        return true;
    // Compared with the state the row has now and not with the old copy, since the nested calls
    // and their handlers may have changed it. The difference is -1, 0 or 1.
    m_selectedCount += ((next & LVIS_SELECTED) != 0) - ((row->state & LVIS_SELECTED) != 0);
    row->state = next;
    RedrawRow(index);
    NotifyParent(m_window, change.hdr, LVN_ITEMCHANGED);
    return true;
}

void ListControlBehaviour::Sort(CListCtrl::Compare compare, LPARAM param)
{
    // Compares item data, never texts, and leaves rows that compare equal in their order. The
    // function must be consistent, as std::stable_sort requires.
    std::stable_sort(
        m_rows.begin(), m_rows.end(), [=](const Row& a, const Row& b) { return compare(a.data, b.data, param) < 0; });
    // The states move with their rows but the stored index does not, so the focus is found again
    // by its flag.
    m_focused = GetNext(-1, LVNI_FOCUSED);
    m_anchor = m_focused;
    Redraw();
}

int ListControlBehaviour::GetNext(int after, int flags)
{
    UINT wanted = static_cast<UINT>(flags) & (LVNI_FOCUSED | LVNI_SELECTED);
    // Spares a walk through the whole list when nothing is selected.
    if (wanted == LVNI_SELECTED && m_selectedCount == 0)
        return -1;
    for (int i = after + 1; i < GetCount(); ++i) {
        // Every wanted flag must be set: 3 finds a row that is both focused and selected, and
        // LVNI_ALL (0) accepts any row.
        if ((Find(i)->state & wanted) == wanted)
            return i;
    }
    return -1;
}

int ListControlBehaviour::FindRow(int after, const LVFINDINFO& info)
{
    // At most one full round. With five rows, after = 3 and LVFI_WRAP the order is 4, 0, 1, 2, 3,
    // so the starting row comes last; without the flag the search ends after row 4.
    for (int step = 1; step <= GetCount(); ++step) {
        int index = after + step;
        if (index >= GetCount()) {
            if (!(info.flags & LVFI_WRAP))
                return -1;
            index -= GetCount();
        }
        if (info.flags & LVFI_PARAM) {
            if (Find(index)->data == info.lParam)
                return index;
            continue;
        }
        // Goes through GetCell, so texts that stay with the program are requested row by row; a
        // search in a long LVS_OWNERDATA list can mean as many notifications as rows.
        auto text = GetCell(index, 0).text;
        if (info.flags & LVFI_PARTIAL ? HasPrefixNoCase(text, info.psz) : text.CompareNoCase(info.psz) == 0)
            return index;
    }
    return -1;
}
