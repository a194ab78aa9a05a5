#include "platform/ctl/listctrl.h"

#include "platform/ctl/behaviour.h"
#include "platform/ctl/button.h"
#include "platform/ctl/tooltip.h"
#include "platform/gdi/imagelist.h"
#include "platform/text/time.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CListCtrl, CWnd)

BOOL CListCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("SysListView32", "", style, rect, parent, id);
}

int CListCtrl::InsertColumn(int index, const char* heading, int format, int width, int subItem)
{
    LVCOLUMN column { .mask = LVCF_TEXT | LVCF_FMT, .fmt = format, .cx = width, .pszText = const_cast<char*>(heading), .iSubItem = subItem };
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
        auto length = ::SendMessage(m_hWnd, LVM_GETITEMTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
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
    LVITEM item { .mask = LVIF_PARAM, .iItem = index };
    GetItem(&item);
    return static_cast<DWORD_PTR>(item.lParam);
}

BOOL CListCtrl::SetItemState(int index, UINT state, UINT mask)
{
    LVITEM item { .mask = LVIF_STATE, .state = state, .stateMask = mask };
    return Ask(LVM_SETITEMSTATE, index, reinterpret_cast<LPARAM>(&item));
}

int CListCtrl::GetNextSelectedItem(POSITION& position) const
{
    int index = static_cast<int>(reinterpret_cast<INT_PTR>(position)) - 1;
    position = reinterpret_cast<POSITION>(static_cast<INT_PTR>(GetNextItem(index, LVNI_SELECTED) + 1));
    return index;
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

namespace {

constexpr DWORD TipStyles = LVS_EX_INFOTIP | LVS_EX_LABELTIP;
constexpr UINT_PTR ColumnsInId = 1000; // a tool's id is row * this + column + 1

}

INT_PTR CListCtrl::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    LVHITTESTINFO hit { .pt = point };
    if (!(GetExtendedStyle() & TipStyles) || SubItemHitTest(&hit) < 0)
        return CWnd::OnToolHitTest(point, info);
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

namespace {

constexpr UINT Unchecked = 0x1000;
constexpr UINT Checked = 0x2000;
constexpr int CheckWidth = 18;
constexpr int TextMargin = 6;
constexpr int DragDistance = 4;
constexpr int TextSize = 1024; // of a text that the program gives on request

class ListControlBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Cell {
        CString text;
        int image = -1;
        bool isOnRequest = false;
    };
    struct Row {
        std::vector<Cell> cells;
        LPARAM data = 0;
        UINT state = 0;
        int indent = 0;
    };
    struct Column {
        CRect rect; // in the list's client area
        int format = 0;
    };

    int GetCount() const { return static_cast<int>(m_rows.size()); }
    Row* Find(int index) { return index >= 0 && index < GetCount() ? &m_rows[static_cast<std::size_t>(index)] : nullptr; }
    bool IsReport() const { return (Style() & LVS_TYPEMASK) == LVS_REPORT; }
    bool HasHeader() const { return IsReport() && !(Style() & LVS_NOCOLUMNHEADER); }
    bool IsOwnerDrawn() const { return Style() & LVS_OWNERDRAWFIXED; }
    bool IsSingle() const { return Style() & LVS_SINGLESEL; }
    bool HasChecks() const { return m_extended & LVS_EX_CHECKBOXES; }

    LRESULT HandleListMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleHeader(const NMHEADER& header);
    void AnswerTip(TOOLTIPTEXT& request);
    void MakeHeader();

    // Rows and their texts
    int Insert(const LVITEM& item);
    bool SetItem(const LVITEM& item);
    bool GetItem(LVITEM& item);
    Cell GetCell(int index, int column);
    bool Delete(int index);
    void DeleteAll();
    void SetCount(int count);
    bool ChangeState(int index, UINT state, UINT mask);
    void Sort(CListCtrl::Compare compare, LPARAM param);
    int FindRow(int after, const LVFINDINFO& info);
    int GetNext(int after, int flags);

    // Columns
    int GetColumnCount() const { return static_cast<int>(::SendMessage(m_header, HDM_GETITEMCOUNT)); }
    const std::vector<Column>& GetColumns() const;
    int GetColumnWidth(int column) const;
    bool SetColumnWidth(int column, int width);
    int MeasureColumn(int column, bool withHeading);
    int InsertColumn(int index, const LVCOLUMN& column);
    bool SetColumn(int index, const LVCOLUMN& column);
    bool GetColumn(int index, LVCOLUMN& column) const;

    // Places
    int GetHeaderHeight() const { return HasHeader() ? LineHeight() + 8 : 0; }
    int GetRowHeight() const;
    int GetPageRows() const { return std::max(1, (ClientRect().Height() - GetHeaderHeight()) / GetRowHeight()); }
    CRect GetRowRect(int index) const;
    CRect GetCellRect(int index, int column) const;
    int HitTest(LVHITTESTINFO& info, bool withColumns);
    void Scroll(int top);
    void ScrollAcross(int left);
    void EnsureVisible(int index);
    void LayOut();
    void RedrawRow(int index)
    {
        if (index >= m_top && index <= m_top + GetPageRows())
            Redraw(GetRowRect(index));
    }

    // The user
    void OnMouseDown(CPoint point, bool isRight);
    void OnMouseMove(CPoint point);
    void OnMouseUp(CPoint point, bool isRight);
    bool OnKey(int key);
    void OnCharacter(char32_t character);
    void ChooseOnly(int index, bool extends);
    void MoveTo(int index);
    LRESULT Notify(UINT code, int index = -1, int column = 0, CPoint point = {});

    // Drawing
    void Paint(CDC& dc, const CRect& clip) override;
    void PaintRow(CDC& dc, int index, const std::vector<Column>& columns, LRESULT drawing);
    void PaintCell(CDC& dc, int index, int column, const CRect& rect, int format);
    void OnHotChanged() override { }

    std::vector<Row> m_rows;
    mutable std::vector<Column> m_columns; // forgotten when a column or the client area changes
    HWND m_header = nullptr;
    CImageList* m_images[3] = {};
    DWORD m_extended = 0;
    COLORREF m_back = CLR_DEFAULT;
    COLORREF m_textColour = CLR_DEFAULT;
    COLORREF m_textBack = CLR_DEFAULT;
    int m_top = 0;
    int m_left = 0;
    int m_focused = -1;
    int m_anchor = -1;
    int m_selectedCount = 0;
    int m_ownRowHeight = 0;
    int m_pressed = -1;
    CPoint m_pressedAt;
    bool m_isLayingOut = false;
    TypeAhead m_typed;
};

const bool isRegistered = RegisterControlClass({ { .style = CS_DBLCLKS, .lpszClassName = "SysListView32" }, MakeBehaviour<ListControlBehaviour>, MakeControlObject<CListCtrl> });

void ListControlBehaviour::MakeHeader()
{
    auto* header = CreateTemplateControl(0, "SysHeader32", "", WS_CHILD | HDS_BUTTONS | (HasHeader() ? WS_VISIBLE : 0), {}, CWnd::FromHandle(m_window), 0);
    m_header = header ? header->GetSafeHwnd() : nullptr;
}

LRESULT ListControlBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_CREATE:
        MakeHeader();
        if (IsOwnerDrawn()) {
            MEASUREITEMSTRUCT measure { ODT_LISTVIEW, static_cast<UINT>(Id()), 0, 0, static_cast<UINT>(GetRowHeight()) };
            ::SendMessage(Parent(), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
            m_ownRowHeight = std::max(1, static_cast<int>(measure.itemHeight));
        }
        LayOut();
        return m_header ? 0 : -1;
    case WM_DESTROY:
        DeleteAll();
        break;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SIZE:
        m_columns.clear();
        LayOut();
        Redraw();
        return 0;
    case WM_SETFONT: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        ::SendMessage(m_header, message, wParam, lParam);
        LayOut();
        return result;
    }
    case WM_SETREDRAW: {
        auto result = StandardControl::Handle(message, wParam, lParam);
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
        int line = isVertical ? 1 : 12, page = isVertical ? GetPageRows() : ClientRect().Width() / 2;
        int position = isVertical ? m_top : m_left;
        switch (LOWORD(wParam)) {
        case SB_LINEUP: position -= line; break;
        case SB_LINEDOWN: position += line; break;
        case SB_PAGEUP: position -= page; break;
        case SB_PAGEDOWN: position += page; break;
        case SB_TOP: position = 0; break;
        case SB_BOTTOM: position = info.nMax; break;
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION: position = info.nTrackPos; break;
        }
        isVertical ? Scroll(position) : ScrollAcross(position);
        return 0;
    }
    case WM_MOUSEWHEEL:
        Scroll(m_top - static_cast<short>(HIWORD(wParam)) * 3 / WHEEL_DELTA);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
        OnMouseDown(CPoint(lParam), message == WM_RBUTTONDOWN);
        return 0;
    case WM_LBUTTONDBLCLK: {
        LVHITTESTINFO hit { .pt = CPoint(lParam) };
        HitTest(hit, true);
        if (!(hit.flags & LVHT_ONITEMSTATEICON)) {
            Notify(NM_DBLCLK, hit.iItem, hit.iSubItem, CPoint(lParam));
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
        OnMouseUp(CPoint(lParam), false);
        return 0;
    case WM_RBUTTONUP: {
        LVHITTESTINFO hit { .pt = CPoint(lParam) };
        HitTest(hit, true);
        if (Notify(NM_RCLICK, hit.iItem, hit.iSubItem, CPoint(lParam)) || !IsAlive())
            return 0;
        break;
    }
    case WM_KEYDOWN: {
        NMLVKEYDOWN key { .wVKey = static_cast<WORD>(wParam) };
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
    auto exchange = [&](COLORREF& colour) {
        colour = static_cast<COLORREF>(lParam);
        Redraw();
        return TRUE;
    };
    switch (message) {
    case LVM_GETBKCOLOR:
        return static_cast<LRESULT>(m_back == CLR_DEFAULT ? theme::Field : m_back);
    case LVM_SETBKCOLOR:
        return exchange(m_back);
    case LVM_GETTEXTCOLOR:
        return static_cast<LRESULT>(m_textColour == CLR_DEFAULT ? theme::Text : m_textColour);
    case LVM_SETTEXTCOLOR:
        return exchange(m_textColour);
    case LVM_SETTEXTBKCOLOR:
        return exchange(m_textBack);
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
        return cell.text.GetLength();
    }
    case LVM_SETITEMTEXT: {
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
    case LVM_GETSELECTIONMARK:
        return m_anchor;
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
        if (!::SendMessage(m_header, HDM_DELETEITEM, wParam))
            return FALSE;
        m_columns.clear();
        for (auto& row : m_rows) {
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
        auto part = rect.left;
        if (!Find(index))
            return FALSE;
        CRect row = GetRowRect(index);
        if (part != LVIR_BOUNDS && IsReport())
            row = GetCellRect(index, 0);
        if (auto* images = m_images[LVSIL_SMALL]; images && part != LVIR_BOUNDS) {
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
        for (int i = std::max(index, m_top), last = message == LVM_UPDATE ? index : static_cast<int>(lParam); i <= std::min(last, m_top + GetPageRows()); ++i)
            RedrawRow(i);
        return TRUE;
    case LVM_SETEXTENDEDLISTVIEWSTYLE: {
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
        if (!(Style() & LVS_NOSORTHEADER))
            Notify(LVN_COLUMNCLICK, -1, header.iItem);
        return 0;
    case HDN_ITEMCHANGED:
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
    int index = static_cast<int>((request.hdr.idFrom - 1) / ColumnsInId), column = static_cast<int>((request.hdr.idFrom - 1) % ColumnsInId);
    auto cell = GetCell(index, column).text;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    if (dc.GetTextExtent(cell).cx > GetCellRect(index, column).Width() - 2 * TextMargin)
        CopyToBuffer(cell, request.szText, sizeof request.szText);
    if (!(m_extended & LVS_EX_INFOTIP))
        return;
    NMLVGETINFOTIP tip { .pszText = request.szText, .cchTextMax = sizeof request.szText, .iItem = index, .iSubItem = column };
    NotifyParent(m_window, tip.hdr, LVN_GETINFOTIP);
}

LRESULT ListControlBehaviour::Notify(UINT code, int index, int column, CPoint point)
{
    NMLISTVIEW notification { .iItem = index, .iSubItem = column, .ptAction = point, .lParam = Find(index) ? Find(index)->data : 0 };
    return NotifyParent(m_window, notification.hdr, code);
}

// ---- Rows -------------------------------------------------------------------------------------------------------

int ListControlBehaviour::Insert(const LVITEM& item)
{
    int index = std::clamp(item.iItem, 0, GetCount());
    if (Style() & (LVS_SORTASCENDING | LVS_SORTDESCENDING) && item.mask & LVIF_TEXT && item.pszText != LPSTR_TEXTCALLBACKITEM) {
        int sign = Style() & LVS_SORTASCENDING ? 1 : -1;
        auto place = std::upper_bound(m_rows.begin(), m_rows.end(), item.pszText, [sign](const char* text, const Row& row) {
            return sign * MbCompareNoCase(text, row.cells.empty() ? std::string_view() : std::string_view(row.cells[0].text)) < 0;
        });
        index = static_cast<int>(place - m_rows.begin());
    }
    m_rows.insert(m_rows.begin() + index, Row());
    if (m_focused >= index)
        ++m_focused;
    if (m_anchor >= index)
        ++m_anchor;
    auto first = item;
    first.iItem = index;
    first.iSubItem = 0;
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
        if (item.iSubItem >= std::ssize(row->cells))
            row->cells.resize(static_cast<std::size_t>(item.iSubItem) + 1);
        auto& cell = row->cells[static_cast<std::size_t>(item.iSubItem)];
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
    return !(item.mask & LVIF_STATE) || ChangeState(item.iItem, item.state, item.stateMask);
}

ListControlBehaviour::Cell ListControlBehaviour::GetCell(int index, int column)
{
    auto* row = Find(index);
    if (!row)
        return {};
    bool isHere = column >= 0 && column < std::ssize(row->cells);
    bool asks = Style() & LVS_OWNERDATA || (isHere && row->cells[static_cast<std::size_t>(column)].isOnRequest);
    if (!asks)
        return isHere ? row->cells[static_cast<std::size_t>(column)] : Cell();

    char text[TextSize] = {};
    NMLVDISPINFO request { .item = { .mask = LVIF_TEXT | LVIF_IMAGE, .iItem = index, .iSubItem = column, .pszText = text, .cchTextMax = TextSize, .iImage = -1, .lParam = row->data } };
    NotifyParent(m_window, request.hdr, LVN_GETDISPINFO);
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
    item.lParam = row->data;
    item.iIndent = row->indent;
    item.state = item.mask & LVIF_STATE ? row->state & item.stateMask : 0;
    return true;
}

bool ListControlBehaviour::Delete(int index)
{
    if (!Find(index))
        return false;
    Notify(LVN_DELETEITEM, index);
    if (!IsAlive() || !Find(index))
        return true;
    m_selectedCount -= (Find(index)->state & LVIS_SELECTED) != 0;
    m_rows.erase(m_rows.begin() + index);
    if (m_focused == index) {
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
        for (int i = 0; IsAlive() && i < GetCount(); ++i)
            Notify(LVN_DELETEITEM, i);
    }
    m_rows.clear();
    m_top = m_selectedCount = 0;
    m_focused = m_anchor = -1;
    m_typed.Clear();
    if (!IsAlive())
        return;
    LayOut();
    Redraw();
}

void ListControlBehaviour::SetCount(int count)
{
    m_rows.resize(static_cast<std::size_t>(std::max(count, 0)));
    m_selectedCount = static_cast<int>(std::count_if(m_rows.begin(), m_rows.end(), [](auto& row) { return row.state & LVIS_SELECTED; }));
    m_focused = std::min(m_focused, GetCount() - 1);
    m_anchor = std::min(m_anchor, GetCount() - 1);
    LayOut();
    Redraw();
}

bool ListControlBehaviour::ChangeState(int index, UINT state, UINT mask)
{
    auto* row = Find(index);
    if (!row)
        return false;
    UINT old = row->state, next = (old & ~mask) | (state & mask);
    if (old == next)
        return true;
    NMLISTVIEW change { .iItem = index, .uNewState = next, .uOldState = old, .uChanged = LVIF_STATE, .lParam = row->data };
    if (NotifyParent(m_window, change.hdr, LVN_ITEMCHANGING) || !IsAlive() || !(row = Find(index)))
        return false;

    if (next & ~old & LVIS_FOCUSED) {
        if (int last = std::exchange(m_focused, index); last != index)
            ChangeState(last, 0, LVIS_FOCUSED);
    } else if (old & ~next & LVIS_FOCUSED && m_focused == index)
        m_focused = -1;
    if (next & ~old & LVIS_SELECTED) {
        for (int other = 0; IsSingle() && m_selectedCount && other < GetCount(); ++other) {
            if (other != index)
                ChangeState(other, 0, LVIS_SELECTED);
        }
    }
    if (!IsAlive() || !(row = Find(index)))
        return true;
    m_selectedCount += ((next & LVIS_SELECTED) != 0) - ((row->state & LVIS_SELECTED) != 0);
    row->state = next;
    RedrawRow(index);
    NotifyParent(m_window, change.hdr, LVN_ITEMCHANGED);
    return true;
}

void ListControlBehaviour::Sort(CListCtrl::Compare compare, LPARAM param)
{
    std::stable_sort(m_rows.begin(), m_rows.end(), [=](const Row& a, const Row& b) { return compare(a.data, b.data, param) < 0; });
    m_focused = GetNext(-1, LVNI_FOCUSED);
    m_anchor = m_focused;
    Redraw();
}

int ListControlBehaviour::GetNext(int after, int flags)
{
    UINT wanted = static_cast<UINT>(flags) & (LVNI_FOCUSED | LVNI_SELECTED);
    if (wanted == LVNI_SELECTED && m_selectedCount == 0)
        return -1;
    for (int i = after + 1; i < GetCount(); ++i) {
        if ((Find(i)->state & wanted) == wanted)
            return i;
    }
    return -1;
}

int ListControlBehaviour::FindRow(int after, const LVFINDINFO& info)
{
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
        auto text = GetCell(index, 0).text;
        if (info.flags & LVFI_PARTIAL ? HasPrefixNoCase(text, info.psz) : text.CompareNoCase(info.psz) == 0)
            return index;
    }
    return -1;
}

// ---- Columns ----------------------------------------------------------------------------------------------------

const std::vector<ListControlBehaviour::Column>& ListControlBehaviour::GetColumns() const
{
    if (!m_columns.empty())
        return m_columns;
    int count = IsReport() ? GetColumnCount() : 0;
    int left = -m_left;
    for (int i = 0; i < count; ++i) {
        HDITEM item { .mask = HDI_WIDTH | HDI_FORMAT };
        ::SendMessage(m_header, HDM_GETITEM, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(&item));
        m_columns.push_back({ { left, 0, left + item.cxy, 0 }, item.fmt });
        left += item.cxy;
    }
    if (m_columns.empty())
        m_columns.push_back({ { 0, 0, ClientRect().right, 0 }, LVCFMT_LEFT });
    return m_columns;
}

int ListControlBehaviour::InsertColumn(int index, const LVCOLUMN& column)
{
    index = std::clamp(index, 0, GetColumnCount());
    HDITEM item { .mask = HDI_WIDTH | HDI_TEXT | HDI_FORMAT,
        .cxy = column.mask & LVCF_WIDTH ? column.cx : 80,
        .pszText = column.mask & LVCF_TEXT ? column.pszText : const_cast<char*>(""),
        .fmt = column.mask & LVCF_FMT ? column.fmt : LVCFMT_LEFT };
    ::SendMessage(m_header, HDM_INSERTITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
    m_columns.clear();
    for (auto& row : m_rows) {
        if (index < std::ssize(row.cells))
            row.cells.insert(row.cells.begin() + index, Cell());
    }
    LayOut();
    Redraw();
    return index;
}

bool ListControlBehaviour::SetColumn(int index, const LVCOLUMN& column)
{
    HDITEM item { .cxy = column.cx, .pszText = column.pszText, .fmt = column.fmt, .iImage = column.iImage };
    item.mask = (column.mask & LVCF_WIDTH ? HDI_WIDTH : 0) | (column.mask & LVCF_TEXT ? HDI_TEXT : 0) | (column.mask & LVCF_FMT ? HDI_FORMAT : 0) | (column.mask & LVCF_IMAGE ? HDI_IMAGE : 0);
    return ::SendMessage(m_header, HDM_SETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
}

bool ListControlBehaviour::GetColumn(int index, LVCOLUMN& column) const
{
    HDITEM item { .mask = HDI_WIDTH | HDI_FORMAT | (column.mask & LVCF_TEXT ? HDI_TEXT : 0), .pszText = column.pszText, .cchTextMax = column.cchTextMax };
    if (!::SendMessage(m_header, HDM_GETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item)))
        return false;
    column.cx = item.cxy;
    column.fmt = item.fmt;
    column.iSubItem = index;
    return true;
}

int ListControlBehaviour::GetColumnWidth(int column) const
{
    HDITEM item { .mask = HDI_WIDTH };
    return ::SendMessage(m_header, HDM_GETITEM, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&item)) ? item.cxy : 0;
}

bool ListControlBehaviour::SetColumnWidth(int column, int width)
{
    if (width < 0)
        width = MeasureColumn(column, width == LVSCW_AUTOSIZE_USEHEADER);
    HDITEM item { .mask = HDI_WIDTH, .cxy = width };
    return ::SendMessage(m_header, HDM_SETITEM, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&item));
}

int ListControlBehaviour::MeasureColumn(int column, bool withHeading)
{
    // The widest of a long list is found among the first ones well enough.
    constexpr int MostMeasured = 2000;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    int width = 0;
    for (int i = 0; i < std::min(GetCount(), MostMeasured); ++i) {
        auto cell = GetCell(i, column);
        int own = dc.GetTextExtent(cell.text).cx;
        if (column == 0)
            own += Find(i)->indent * 16 + (HasChecks() ? CheckWidth : 0);
        if (m_images[LVSIL_SMALL] && (column == 0 || cell.image >= 0))
            own += m_images[LVSIL_SMALL]->GetImageSize().cx + 4;
        width = std::max(width, own);
    }
    if (withHeading) {
        char text[256] = {};
        LVCOLUMN heading { .mask = LVCF_TEXT, .pszText = text, .cchTextMax = sizeof text };
        GetColumn(column, heading);
        width = std::max<int>(width, dc.GetTextExtent(text).cx);
        // The last column takes the rest.
        if (column == GetColumnCount() - 1)
            width = std::max<int>(width + 2 * TextMargin, ClientRect().right - GetColumns().back().rect.left) - 2 * TextMargin;
    }
    return width + 2 * TextMargin;
}

// ---- Places -----------------------------------------------------------------------------------------------------

int ListControlBehaviour::GetRowHeight() const
{
    if (m_ownRowHeight)
        return m_ownRowHeight;
    auto* images = m_images[LVSIL_SMALL];
    return std::max<int>(LineHeight() + 5, images ? images->GetImageSize().cy + 2 : 0);
}

CRect ListControlBehaviour::GetRowRect(int index) const
{
    int top = GetHeaderHeight() + (index - m_top) * GetRowHeight();
    int right = GetColumns().back().rect.right;
    return { -m_left, top, IsReport() ? right : ClientRect().right, top + GetRowHeight() };
}

CRect ListControlBehaviour::GetCellRect(int index, int column) const
{
    auto columns = GetColumns();
    CRect row = GetRowRect(index);
    auto& cell = columns[static_cast<std::size_t>(std::clamp(column, 0, static_cast<int>(columns.size()) - 1))].rect;
    return { cell.left, row.top, cell.right, row.bottom };
}

int ListControlBehaviour::HitTest(LVHITTESTINFO& info, bool withColumns)
{
    info.flags = LVHT_NOWHERE;
    info.iItem = -1;
    info.iSubItem = 0;
    int header = GetHeaderHeight();
    if (info.pt.y < header || info.pt.y >= ClientRect().bottom || info.pt.x < 0)
        return -1;
    int index = m_top + (info.pt.y - header) / GetRowHeight();
    auto columns = GetColumns();
    auto column = std::find_if(columns.begin(), columns.end(), [&](auto& each) { return info.pt.x >= each.rect.left && info.pt.x < each.rect.right; });
    if (!Find(index) || column == columns.end())
        return -1;
    int found = static_cast<int>(column - columns.begin());
    // Without full rows only the first column counts as the item.
    if (found > 0 && !withColumns && !(m_extended & LVS_EX_FULLROWSELECT))
        return -1;
    info.iItem = index;
    info.iSubItem = withColumns ? found : 0;
    bool isOnCheck = HasChecks() && found == 0 && info.pt.x < column->rect.left + CheckWidth + Find(index)->indent * 16;
    info.flags = isOnCheck ? LVHT_ONITEMSTATEICON : LVHT_ONITEMLABEL;
    return index;
}

void ListControlBehaviour::LayOut()
{
    // A scroll bar that comes or goes changes the client area, which calls here again.
    if (m_isLayingOut || !::IsWindow(m_header))
        return;
    m_isLayingOut = true;
    for (int pass = 0; pass < 2; ++pass) {
        auto client = ClientRect();
        int width = 0;
        for (auto& column : GetColumns())
            width = std::max<int>(width, column.rect.right + m_left);
        int left = IsReport() ? std::clamp(m_left, 0, std::max(0, width - client.Width())) : 0;
        if (std::exchange(m_left, left) != left)
            m_columns.clear();
        SCROLLINFO across { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS, .nMin = 0, .nMax = IsReport() ? std::max(0, width - 1) : 0, .nPage = static_cast<UINT>(std::max(client.Width(), 1)), .nPos = m_left };
        SetScroll(SB_HORZ, across);
        m_top = std::clamp(m_top, 0, std::max(0, GetCount() - GetPageRows()));
        SCROLLINFO down { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS, .nMin = 0, .nMax = std::max(0, GetCount() - 1), .nPage = static_cast<UINT>(GetPageRows()), .nPos = m_top };
        SetScroll(SB_VERT, down);
        if (ClientRect() == client)
            break;
    }
    auto client = ClientRect();
    CWnd::FromHandle(m_header)->MoveWindow(-m_left, 0, client.Width() + m_left, GetHeaderHeight());
    m_isLayingOut = false;
}

void ListControlBehaviour::Scroll(int top)
{
    top = std::clamp(top, 0, std::max(0, GetCount() - GetPageRows()));
    if (std::exchange(m_top, top) == top)
        return;
    SCROLLINFO info { .fMask = SIF_POS, .nPos = m_top };
    SetScroll(SB_VERT, info);
    Redraw();
}

void ListControlBehaviour::ScrollAcross(int left)
{
    m_left = left;
    m_columns.clear();
    LayOut();
    Redraw();
}

void ListControlBehaviour::EnsureVisible(int index)
{
    if (!Find(index))
        return;
    if (index < m_top)
        Scroll(index);
    else if (index >= m_top + GetPageRows())
        Scroll(index - GetPageRows() + 1);
}

// ---- Mouse and keys ---------------------------------------------------------------------------------------------

void ListControlBehaviour::OnMouseDown(CPoint point, bool isRight)
{
    ::SetFocus(m_window);
    if (!IsAlive())
        return;
    LVHITTESTINFO hit { .pt = point };
    int index = HitTest(hit, false);
    m_pressed = index;
    m_pressedAt = point;
    if (!isRight)
        CWnd::FromHandle(m_window)->SetCapture();
    if (hit.flags & LVHT_ONITEMSTATEICON) {
        if (!isRight)
            ChangeState(index, Find(index)->state & Checked ? Unchecked : Checked, LVIS_STATEIMAGEMASK);
        return;
    }
    bool isControl = GetKeyState(VK_CONTROL) < 0, isShift = GetKeyState(VK_SHIFT) < 0;
    if (index < 0) {
        if (!isControl && !isShift)
            ChooseOnly(-1, false);
        return;
    }
    if (isRight && Find(index)->state & LVIS_SELECTED)
        ChangeState(index, LVIS_FOCUSED, LVIS_FOCUSED);
    else if (isControl && !IsSingle()) {
        m_anchor = index;
        ChangeState(index, (~Find(index)->state & LVIS_SELECTED) | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    } else
        ChooseOnly(index, isShift);
}

void ListControlBehaviour::OnMouseMove(CPoint point)
{
    if (m_pressed < 0 || ::GetCapture() != m_window)
        return;
    if (std::max(std::abs(point.x - m_pressedAt.x), std::abs(point.y - m_pressedAt.y)) < DragDistance)
        return;
    int dragged = std::exchange(m_pressed, -1);
    ::ReleaseCapture();
    if (IsAlive())
        Notify(LVN_BEGINDRAG, dragged, 0, m_pressedAt);
}

void ListControlBehaviour::OnMouseUp(CPoint point, bool)
{
    bool wasPressed = ::GetCapture() == m_window;
    m_pressed = -1;
    if (!wasPressed)
        return;
    ::ReleaseCapture();
    LVHITTESTINFO hit { .pt = point };
    HitTest(hit, true);
    if (IsAlive())
        Notify(NM_CLICK, hit.iItem, hit.iSubItem, point);
}

// One row, or with `extends` all from the anchor to it; the focus goes along.
void ListControlBehaviour::ChooseOnly(int index, bool extends)
{
    if (!extends || m_anchor < 0 || IsSingle())
        m_anchor = index;
    auto [first, last] = std::minmax(m_anchor, index);
    for (int i = 0; m_selectedCount && IsAlive() && i < GetCount(); ++i) {
        if ((i < first || i > last) && Find(i)->state & LVIS_SELECTED)
            ChangeState(i, 0, LVIS_SELECTED);
    }
    if (index < 0)
        return;
    for (int i = first; IsAlive() && i <= last; ++i) {
        if (i != index)
            ChangeState(i, LVIS_SELECTED, LVIS_SELECTED);
    }
    if (IsAlive())
        ChangeState(index, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

void ListControlBehaviour::MoveTo(int index)
{
    if (!GetCount())
        return;
    index = std::clamp(index, 0, GetCount() - 1);
    EnsureVisible(index);
    if (GetKeyState(VK_CONTROL) < 0 && !IsSingle())
        ChangeState(index, LVIS_FOCUSED, LVIS_FOCUSED);
    else
        ChooseOnly(index, GetKeyState(VK_SHIFT) < 0);
}

bool ListControlBehaviour::OnKey(int key)
{
    switch (key) {
    case VK_UP:
        MoveTo(m_focused - 1);
        return true;
    case VK_DOWN:
        MoveTo(m_focused + 1);
        return true;
    case VK_PRIOR:
        MoveTo(m_focused - GetPageRows());
        return true;
    case VK_NEXT:
        MoveTo(m_focused + GetPageRows());
        return true;
    case VK_HOME:
        MoveTo(0);
        return true;
    case VK_END:
        MoveTo(GetCount() - 1);
        return true;
    case VK_LEFT:
        ScrollAcross(m_left - 12);
        return true;
    case VK_RIGHT:
        ScrollAcross(m_left + 12);
        return true;
    case VK_SPACE:
        if (auto* row = Find(m_focused)) {
            if (HasChecks())
                ChangeState(m_focused, row->state & Checked ? Unchecked : Checked, LVIS_STATEIMAGEMASK);
            else
                ChangeState(m_focused, GetKeyState(VK_CONTROL) < 0 ? ~row->state : LVIS_SELECTED, LVIS_SELECTED);
        }
        return true;
    case VK_RETURN:
        Notify(NM_RETURN, m_focused);
        if (IsAlive() && m_focused >= 0)
            Notify(LVN_ITEMACTIVATE, m_focused);
        return true;
    default:
        return false;
    }
}

void ListControlBehaviour::OnCharacter(char32_t character)
{
    if (character <= ' ' || GetKeyState(VK_CONTROL) < 0)
        return;
    auto& prefix = m_typed.Add(character, GetTickCount());
    int found = FindRow(m_typed.IsRepeated() ? m_focused : m_focused - 1, { .flags = LVFI_PARTIAL | LVFI_WRAP, .psz = prefix });
    if (found >= 0)
        MoveTo(found);
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void ListControlBehaviour::Paint(CDC& dc, const CRect& clip)
{
    auto client = ClientRect();
    COLORREF back = m_back != CLR_DEFAULT ? m_back : IsEnabled() ? theme::Field : theme::DisabledField;
    if (m_back == CLR_NONE)
        FillBackground(dc, client, AskColours(dc, WM_CTLCOLORLISTBOX, theme::Field));
    else
        dc.FillSolidRect(clip, back);

    NMCUSTOMDRAW draw { .dwDrawStage = CDDS_PREPAINT, .hdc = dc.GetSafeHdc(), .rc = client };
    NMLVCUSTOMDRAW whole { .nmcd = draw, .clrText = m_textColour, .clrTextBk = back };
    auto drawing = NotifyParent(m_window, whole.nmcd.hdr, NM_CUSTOMDRAW);
    if (drawing & CDRF_SKIPDEFAULT || !IsAlive())
        return;

    auto columns = GetColumns();
    int height = GetRowHeight(), header = GetHeaderHeight();
    int first = m_top + std::max(0, clip.top - header) / height;
    int last = std::min(GetCount() - 1, m_top + std::max(0, clip.bottom - header - 1) / height);
    for (int i = first; i <= last; ++i)
        PaintRow(dc, i, columns, drawing);

    if (m_extended & LVS_EX_GRIDLINES && IsReport()) {
        for (auto& column : columns)
            dc.FillSolidRect(column.rect.right - 1, header, 1, client.Height(), theme::Grid);
        for (int y = header + height - 1; y < client.bottom; y += height)
            dc.FillSolidRect(0, y, client.Width(), 1, theme::Grid);
    }
}

void ListControlBehaviour::PaintRow(CDC& dc, int index, const std::vector<Column>& columns, LRESULT drawing)
{
    auto rect = GetRowRect(index);
    auto state = Find(index)->state;
    bool isSelected = state & LVIS_SELECTED && (HasFocus() || Style() & LVS_SHOWSELALWAYS);
    bool isFocused = state & LVIS_FOCUSED && HasFocus();
    if (IsOwnerDrawn()) {
        UINT drawState = (state & LVIS_SELECTED ? ODS_SELECTED : 0) | (isFocused ? ODS_FOCUS : 0);
        return SendDrawItem(m_window, ODT_LISTVIEW, index, drawState, ODA_DRAWENTIRE, dc, rect, static_cast<DWORD_PTR>(Find(index)->data));
    }

    COLORREF text = m_textColour != CLR_DEFAULT ? m_textColour : theme::Text, back = CLR_NONE;
    if (m_textBack != CLR_DEFAULT && m_textBack != CLR_NONE)
        back = m_textBack;
    NMLVCUSTOMDRAW custom { .nmcd = { .dwDrawStage = CDDS_ITEMPREPAINT, .hdc = dc.GetSafeHdc(), .rc = rect, .dwItemSpec = static_cast<DWORD_PTR>(index),
                                .uItemState = isSelected ? 1u : 0u, .lItemlParam = Find(index)->data }, .clrText = text, .clrTextBk = back };
    LRESULT forRow = drawing & CDRF_NOTIFYITEMDRAW ? NotifyParent(m_window, custom.nmcd.hdr, NM_CUSTOMDRAW) : CDRF_DODEFAULT;
    if (forRow & CDRF_SKIPDEFAULT || !IsAlive() || !Find(index))
        return;

    bool isFullRow = m_extended & LVS_EX_FULLROWSELECT;
    for (int i = 0; i < std::ssize(columns); ++i) {
        CRect cell(columns[static_cast<std::size_t>(i)].rect.left, rect.top, columns[static_cast<std::size_t>(i)].rect.right, rect.bottom);
        if (cell.IsRectEmpty() || !dc.RectVisible(cell))
            continue;
        auto own = custom;
        if (forRow & CDRF_NOTIFYSUBITEMDRAW) {
            own.nmcd.dwDrawStage = CDDS_ITEMPREPAINT | CDDS_SUBITEM;
            own.nmcd.rc = cell;
            own.iSubItem = i;
            if (NotifyParent(m_window, own.nmcd.hdr, NM_CUSTOMDRAW) & CDRF_SKIPDEFAULT)
                continue;
        }
        if (isSelected && (i == 0 || isFullRow)) {
            own.clrTextBk = HasFocus() ? theme::Selection : theme::InactiveSelection;
            own.clrText = HasFocus() ? theme::SelectionText : own.clrText;
        }
        if (own.clrTextBk != CLR_NONE && own.clrTextBk != CLR_DEFAULT)
            dc.FillSolidRect(cell, own.clrTextBk);
        dc.SetTextColor(IsEnabled() ? own.clrText : theme::DisabledText);
        PaintCell(dc, index, i, cell, columns[static_cast<std::size_t>(i)].format);
    }
    if (isFocused && !isSelected)
        theme::DrawFocusRing(dc, isFullRow ? rect : GetCellRect(index, 0));
}

void ListControlBehaviour::PaintCell(CDC& dc, int index, int column, const CRect& rect, int format)
{
    auto cell = GetCell(index, column);
    CRect text = rect;
    if (column == 0) {
        text.left += Find(index)->indent * 16;
        if (HasChecks()) {
            theme::DrawCheckMark(dc, { text.left + 2, text.top, text.left + CheckWidth, text.bottom }, { .isDisabled = !IsEnabled(), .check = Find(index)->state & Checked ? BST_CHECKED : BST_UNCHECKED });
            text.left += CheckWidth - 2;
        }
    }
    auto* images = m_images[LVSIL_SMALL];
    if (images && (column == 0 || m_extended & LVS_EX_SUBITEMIMAGES)) {
        auto size = images->GetImageSize();
        if (cell.image >= 0)
            images->Draw(&dc, cell.image, { text.left + 3, text.top + (text.Height() - size.cy) / 2 }, ILD_TRANSPARENT);
        if (column == 0 || cell.image >= 0)
            text.left += size.cx + 1;
    }
    text.DeflateRect(TextMargin, 0);
    int justify = format & LVCFMT_JUSTIFYMASK;
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(cell.text, &text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS | (justify == LVCFMT_RIGHT ? DT_RIGHT : justify == LVCFMT_CENTER ? DT_CENTER : DT_LEFT));
}

}
