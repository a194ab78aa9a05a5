/*
 * Implements list boxes in two halves that meet at the window's messages. The CListBox and
 * CCheckListBox methods send LB_ messages, and ListBehaviour answers them from the rows it stores.
 * Its Handle takes window messages and passes the list's own range on to HandleListMessage, while
 * keys, typed characters and mouse input mostly end in MoveCaret, which changes the choice and
 * notifies. The caret, the anchor and the top row are indices into the same vector, so inserting
 * and deleting must adjust them and then refresh the scroll bar. Painting starts at the top row
 * and adds up row heights, the same geometry that hit testing uses.
 */
#include "platform/ctl/listbox.h"

#include "platform/ctl/button.h"
#include "platform/ctl/listbehaviour.h"
#include "platform/gdi/readable.h"
#include "platform/gdi/shade.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"
#include "platform/win/adapt.h"
#include "platform/win/scheme.h"

IMPLEMENT_DYNCREATE(CListBox, CWnd)
IMPLEMENT_DYNCREATE(CCheckListBox, CListBox)

BOOL CListBox::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("LISTBOX", "", style, rect, parent, id);
}

// Leaves the string empty both for an empty row (length 0) and for a missing one (LB_ERR, -1).
void CListBox::GetText(int index, CString& text) const
{
    text.Empty();
    int length = GetTextLen(index);
    if (length <= 0)
        return;
    ::SendMessage(m_hWnd, LB_GETTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(text.GetBuffer(length)));
    // The message wrote into the raw buffer, so the string has to take its length anew from the
    // terminator.
    text.ReleaseBuffer();
}

UINT CListBox::ItemFromPoint(CPoint point, BOOL& isOutside) const
{
    // The answer packs two values: the nearest row in the low word and, in the high word, 1 when
    // the point hits no row.
    auto answer = ::SendMessage(m_hWnd, LB_ITEMFROMPOINT, 0, MAKELPARAM(point.x, point.y));
    isOutside = HIWORD(static_cast<std::uintptr_t>(answer));
    return LOWORD(static_cast<std::uintptr_t>(answer));
}

// Receives the owner-draw requests that come back from the parent and turns them into virtual
// calls; TRUE reports them as handled.
BOOL CListBox::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message == WM_DRAWITEM)
        DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
    else if (message == WM_MEASUREITEM)
        MeasureItem(reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
    else
        return CWnd::OnChildNotify(message, wParam, lParam, result);
    return TRUE;
}

BOOL CCheckListBox::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CListBox::Create(style, rect, parent, id);
}

void CCheckListBox::PreSubclassWindow()
{
    // Item -1 addresses the whole list: it sets m_hasChecks, after which GetOwnerDraw answers None
    // whatever the style says.
    SendMessage(LB_SETCHECK, static_cast<WPARAM>(-1));
}

namespace {

// The constant exists for the side effect of its initialiser, which ties the class name to its
// behaviour and its wrapper object.
const bool isListBoxRegistered = RegisterControlClass({
    .windowClass = { .style = CS_DBLCLKS, .lpszClassName = "LISTBOX" },
    .makeBehaviour = MakeBehaviour<ListBehaviour>,
    .makeObject = MakeControlObject<CListBox>,
});

// Rows for one full wheel notch.
constexpr int WheelRows = 3;
// Added to the line height of the font to get the standard row height.
constexpr int RowGap = 4;

}

ListBehaviour::OwnerDraw ListBehaviour::GetOwnerDraw() const
{
    // A check list has the owner-draw bit and still draws itself.
    if (m_hasChecks)
        return OwnerDraw::None;
    // The fixed style wins if both bits are set.
    return Style() & LBS_OWNERDRAWFIXED   ? OwnerDraw::Fixed
        : Style() & LBS_OWNERDRAWVARIABLE ? OwnerDraw::Variable
                                          : OwnerDraw::None;
}

// Decides what the lParam of an insertion means: text when this is true, otherwise a plain value
// that goes into the row's data.
bool ListBehaviour::HasStrings() const
{
    return GetOwnerDraw() == OwnerDraw::None || Style() & LBS_HASSTRINGS;
}

bool ListBehaviour::IsSorted() const
{
    return Style() & LBS_SORT;
}

bool ListBehaviour::IsMultiple() const
{
    return Style() & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL);
}

void ListBehaviour::Notify(int code)
{
    // Check changes go out even without LBS_NOTIFY; the other codes need the style.
    if (Style() & LBS_NOTIFY || code == CLBN_CHKCHANGE)
        NotifyCommand(m_window, static_cast<UINT>(code));
}

void ListBehaviour::SendDraw(CDC& dc, const CRect& rect, int index, UINT state)
{
    SendDrawItem(
        m_window, ODT_LISTBOX, index, state, ODA_DRAWENTIRE, dc, rect, FindItem(index) ? FindItem(index)->data : 0);
}

// Asks the parent first, with the standard height already filled in. If that height comes back
// unchanged, the parent is taken to have left the matter open and the control's own MeasureItem
// gets its turn. The result is at least 1, because GetPageRows and HitTest divide by the row
// height.
int ListBehaviour::MeasureRow(int index, int standard)
{
    MEASUREITEMSTRUCT measure { ODT_LISTBOX, static_cast<UINT>(Id()), static_cast<UINT>(index), 0,
        static_cast<UINT>(standard), FindItem(index) ? FindItem(index)->data : 0 };
    ::SendMessage(Parent(), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
    if (static_cast<int>(measure.itemHeight) == standard) {
        if (auto* list = DYNAMIC_DOWNCAST(CListBox, CWnd::FromHandle(m_window)))
            list->MeasureItem(&measure);
    }
    return std::max(1, static_cast<int>(measure.itemHeight));
}

LRESULT ListBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_NCCREATE:
        // The bar itself comes and goes with the rows.
        m_hasScrollBar = Style() & WS_VSCROLL;
        break;
    case WM_CREATE:
        // Fixed rows are measured once, before there are any rows, so the request goes out for
        // index 0 with item data 0.
        if (GetOwnerDraw() == OwnerDraw::Fixed)
            m_rowHeight = MeasureRow(0, LineHeight() + RowGap);
        UpdateScrollBar();
        return 0;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SIZE:
        UpdateScrollBar();
        Redraw();
        return 0;
    case WM_SETFONT: {
        // The base class goes first: the standard row height follows the font, and the page size
        // for the scroll bar follows the row height.
        auto result = StandardControl::Handle(message, wParam, lParam);
        UpdateScrollBar();
        return result;
    }
    case WM_SETREDRAW: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        // Rows may have changed while drawing was off, so the bar and the picture catch up once
        // the base class has turned it on again.
        if (wParam)
            UpdateScrollBar(), Redraw();
        return result;
    }
    case WM_SETFOCUS:
    case WM_KILLFOCUS: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        Notify(message == WM_SETFOCUS ? LBN_SETFOCUS : LBN_KILLFOCUS);
        return result;
    }
    case WM_KEYDOWN:
        OnKey(static_cast<int>(wParam));
        return 0;
    case WM_CHAR:
        OnCharacter(static_cast<char32_t>(wParam));
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        OnMouseDown(CPoint(lParam), message == WM_LBUTTONDBLCLK);
        return 0;
    case WM_MOUSEMOVE:
        OnMouseMove(CPoint(lParam));
        // Leaves the switch instead of returning, so that StandardControl sees the move too.
        break;
    case WM_LBUTTONUP:
        m_isDragging = false;
        if (::GetCapture() == m_window)
            ::ReleaseCapture();
        return 0;
    case WM_MOUSEWHEEL:
        // The high word is signed, and a positive value scrolls up. From top row 10, a delta of
        // 120 gives 10 - 120 * 3 / 120 = 7. Multiplying first lets a fine wheel count: a delta of
        // 40 still moves one row.
        Scroll(m_top - static_cast<short>(HIWORD(wParam)) * WheelRows / WHEEL_DELTA);
        return 0;
    case WM_VSCROLL:
        OnScroll(LOWORD(wParam));
        return 0;
    }
    // The range also takes in the check list messages, so a new list message needs a number inside
    // it. Unknown numbers within it answer LB_ERR.
    if (message >= LB_ADDSTRING && message <= LB_SETITEMCOLOR)
        return HandleListMessage(message, wParam, lParam);
    return StandardControl::Handle(message, wParam, lParam);
}

LRESULT ListBehaviour::HandleListMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    // These three views of the parameters are prepared for all cases but do not fit each of them:
    // LB_SETSEL, for one, has its flag in wParam and the row in lParam. The cast to int brings an
    // index of -1 back, and item is null for a row that does not exist.
    auto index = static_cast<int>(wParam);
    auto* item = const_cast<Item*>(FindItem(index));
    auto* text = reinterpret_cast<const char*>(lParam);
    switch (message) {
    case LB_ADDSTRING:
        return IsSorted() ? InsertSorted(lParam) : Insert(GetCount(), lParam);
    case LB_INSERTSTRING:
        // Goes to the given place even in a sorted list; a negative index appends.
        return Insert(index < 0 ? GetCount() : index, lParam);
    case LB_DELETESTRING:
        return Delete(index) ? GetCount() : LB_ERR;
    case LB_RESETCONTENT:
        Clear();
        return LB_OKAY;
    case LB_GETCOUNT:
        return GetCount();
    case LB_GETTEXT:
        if (!item)
            return LB_ERR;
        // Copies the terminator as well, so the caller's buffer needs room for the text length
        // plus 1.
        std::copy_n(item->text.GetString(), item->text.GetLength() + 1, reinterpret_cast<char*>(lParam));
        return item->text.GetLength();
    case LB_GETTEXTLEN:
        return item ? item->text.GetLength() : LB_ERR;
    case LB_GETCURSEL:
        // In a multiple list this is the caret's row, which need not be chosen.
        return IsMultiple() ? m_caret : GetSelected();
    case LB_SETCURSEL:
        if (IsMultiple())
            return LB_ERR;
        // An index without a row, such as -1, clears the choice, and the answer is then LB_ERR
        // although the call took effect.
        Select(item ? index : -1);
        return item ? index : LB_ERR;
    case LB_GETSEL:
        return item ? item->isSelected : LB_ERR;
    case LB_SETSEL: {
        auto which = static_cast<int>(lParam);
        if (!IsMultiple() || (which >= 0 && !FindItem(which)))
            return LB_ERR;
        // A negative row means the whole list: -1 runs from 0 to the last row, while 2 runs over
        // row 2 alone. Only a single row moves the caret and the anchor.
        for (int i = which < 0 ? 0 : which; i < (which < 0 ? GetCount() : which + 1); ++i)
            m_items[i].isSelected = wParam != 0;
        if (which >= 0)
            m_caret = m_anchor = which;
        Redraw();
        return LB_OKAY;
    }
    case LB_SELITEMRANGE:
        // Both ends belong to the range: a low word of 2 and a high word of 5 cover rows 2 to 5,
        // cut off at the last row.
        for (int i = LOWORD(static_cast<std::uintptr_t>(lParam));
            i <= HIWORD(static_cast<std::uintptr_t>(lParam)) && i < GetCount(); ++i)
            m_items[i].isSelected = wParam != 0;
        Redraw();
        return LB_OKAY;
    case LB_GETSELCOUNT:
        return IsMultiple() ? GetSelectedItems(GetCount(), nullptr) : LB_ERR;
    case LB_GETITEMDATA:
        return item ? static_cast<LRESULT>(item->data) : LB_ERR;
    case LB_SETITEMDATA:
        if (item)
            item->data = static_cast<DWORD_PTR>(lParam);
        return item ? LB_OKAY : LB_ERR;
    case LB_FINDSTRING:
        return FindPrefix(index, text);
    case LB_FINDSTRINGEXACT:
        return FindExact(index, text);
    case LB_SELECTSTRING: {
        int found = FindPrefix(index, text);
        if (found >= 0)
            Select(found);
        return found;
    }
    case LB_GETTOPINDEX:
        return m_top;
    case LB_SETTOPINDEX:
        Scroll(index);
        return LB_OKAY;
    // The rectangle is written even when the row is missing; only the result tells the difference.
    case LB_GETITEMRECT:
        *reinterpret_cast<RECT*>(lParam) = GetItemRect(index);
        return item ? LB_OKAY : LB_ERR;
    case LB_GETITEMHEIGHT:
        return GetRowHeight(index);
    case LB_SETITEMHEIGHT:
        // In a variable list the height belongs to the one row. Otherwise it becomes the common
        // height, where 0 goes back to that of the font.
        if (GetOwnerDraw() == OwnerDraw::Variable && item)
            item->height = static_cast<int>(lParam);
        else
            m_rowHeight = static_cast<int>(lParam);
        UpdateScrollBar();
        Redraw();
        return LB_OKAY;
    case LB_ITEMFROMPOINT: {
        CPoint point(lParam);
        int hit = HitTest(point);
        // A point above the list counts as the top row, any other miss as the last one. With 5
        // rows, a point below them answers row 4 with the flag 1; in an empty list -1 is raised to
        // 0.
        int nearest = hit >= 0 ? hit : point.y < 0 ? m_top : GetCount() - 1;
        return MAKELONG(std::max(nearest, 0), hit < 0);
    }
    case LB_SETCHECK:
        // Any negative item turns the boxes on, whatever lParam holds. For a row the value is
        // limited to 0 to 2.
        if (index < 0)
            m_hasChecks = true;
        else if (item)
            item->check = static_cast<std::uint8_t>(std::clamp<LPARAM>(lParam, 0, 2));
        Redraw();
        return 0;
    case LB_GETCHECK:
        return item ? item->check : 0;
    case LB_SETITEMENABLED:
        if (item)
            item->isEnabled = lParam != 0;
        Redraw();
        return 0;
    case LB_ISITEMENABLED:
        return item && item->isEnabled;
    case LB_SETITEMCOLOR:
        if (item)
            item->color = static_cast<COLORREF>(lParam);
        Redraw();
        return 0;
    default:
        return LB_ERR;
    }
}

// ---- Rows -------------------------------------------------------------------------------------------------------

int ListBehaviour::Insert(int index, LPARAM textOrData)
{
    // An index equal to the count appends; a larger one is refused.
    if (index > GetCount())
        return LB_ERR;
    Item item;
    if (HasStrings())
        item.text = reinterpret_cast<const char*>(textOrData);
    else
        item.data = static_cast<DWORD_PTR>(textOrData);
    m_items.insert(m_items.begin() + index, std::move(item));
    // Marks at or behind the new row move along, so they stay on the same item: with the caret on
    // 3, inserting at 1 makes it 4.
    if (m_caret >= index)
        ++m_caret;
    if (m_anchor >= index)
        ++m_anchor;
    // Measured after the row is stored, because MeasureRow looks up the item data by index.
    if (GetOwnerDraw() == OwnerDraw::Variable)
        m_items[index].height = MeasureRow(index, LineHeight() + RowGap);
    UpdateScrollBar();
    Redraw();
    return index;
}

// Relies on the rows being in order already. Rows without text cannot be compared and are
// appended.
int ListBehaviour::InsertSorted(LPARAM textOrData)
{
    if (!HasStrings())
        return Insert(GetCount(), textOrData);
    std::string_view text = reinterpret_cast<const char*>(textOrData);
    // The upper bound puts equal texts behind those already there, ignoring case: "B" added to a,
    // b, c lands at index 2.
    auto place = std::upper_bound(m_items.begin(), m_items.end(), text,
        [](std::string_view value, const Item& item) { return MbCompareNoCase(value, item.text) < 0; });
    return Insert(static_cast<int>(place - m_items.begin()), textOrData);
}

bool ListBehaviour::Delete(int index)
{
    if (!FindItem(index))
        return false;
    m_items.erase(m_items.begin() + index);
    // The count is already the new one. A mark behind the deleted row moves up with its item. A
    // mark on the deleted row stays and so names the next item, unless it was the last: caret 4 of
    // 5 rows becomes 3, and the caret of a sole row becomes -1.
    for (auto* mark : { &m_caret, &m_anchor }) {
        if (*mark > index || *mark >= GetCount())
            --*mark;
    }
    UpdateScrollBar();
    Redraw();
    return true;
}

void ListBehaviour::Clear()
{
    m_items.clear();
    m_top = 0;
    m_caret = m_anchor = -1;
    m_typed.Clear();
    UpdateScrollBar();
    Redraw();
}

int ListBehaviour::GetSelected() const
{
    // A single choice is always the caret's row.
    if (!IsMultiple())
        return FindItem(m_caret) && FindItem(m_caret)->isSelected ? m_caret : -1;
    // A multiple list answers its first chosen row.
    auto found = std::find_if(m_items.begin(), m_items.end(), [](auto& item) { return item.isSelected; });
    return found == m_items.end() ? -1 : static_cast<int>(found - m_items.begin());
}

// With a null array it just counts, up to the maximum.
int ListBehaviour::GetSelectedItems(int maximum, int* indices) const
{
    int count = 0;
    for (int i = 0; i < GetCount() && count < maximum; ++i) {
        if (!m_items[i].isSelected)
            continue;
        if (indices)
            indices[count] = i;
        ++count;
    }
    return count;
}

// Moves caret and anchor together; -1 leaves a single list without a choice. Clearing the old
// caret row is enough there, since no other row can be chosen, while a multiple list keeps its
// other rows.
void ListBehaviour::Select(int index)
{
    if (auto* old = const_cast<Item*>(FindItem(m_caret)); old && !IsMultiple())
        old->isSelected = false;
    m_caret = m_anchor = index;
    if (auto* item = const_cast<Item*>(FindItem(index))) {
        item->isSelected = true;
        EnsureVisible(index);
    }
    Redraw();
}

// Looks at each row once, beginning behind the given one and ending on it: with 5 rows and a start
// of 3 the order is 4, 0, 1, 2, 3. A start of -1 or less begins at row 0. In an empty list the
// loop never runs, so there is no division by zero.
int ListBehaviour::FindPrefix(int after, std::string_view prefix) const
{
    for (int step = 1; step <= GetCount(); ++step) {
        int index = (std::max(after, -1) + step) % GetCount();
        if (HasPrefixNoCase(m_items[index].text, prefix))
            return index;
    }
    return LB_ERR;
}

// Goes round in the same order as FindPrefix but compares the whole text, without case.
int ListBehaviour::FindExact(int after, std::string_view text) const
{
    for (int step = 1; step <= GetCount(); ++step) {
        int index = (std::max(after, -1) + step) % GetCount();
        if (m_items[index].text.CompareNoCase(text) == 0)
            return index;
    }
    return LB_ERR;
}

// ---- Places -----------------------------------------------------------------------------------------------------

int ListBehaviour::GetRowHeight(int index) const
{
    // A row's own height comes first, then the common one, then that of the font; 0 means not set
    // in both fields.
    if (auto* item = FindItem(index); item && item->height)
        return item->height;
    return m_rowHeight ? m_rowHeight : LineHeight() + RowGap;
}

// The row at the end index is not included. Rows of equal height need no loop.
int ListBehaviour::GetTotalHeight(int from, int to) const
{
    if (GetOwnerDraw() != OwnerDraw::Variable)
        return (to - from) * GetRowHeight(0);
    int height = 0;
    for (int i = from; i < to; ++i)
        height += GetRowHeight(i);
    return height;
}

// Counts whole rows, and at least one, so that paging always advances. With variable rows the
// answer depends on the top row: 100 pixels and heights of 40 leave 60, 20, then -20, which makes
// 2 rows.
int ListBehaviour::GetPageRows() const
{
    int room = ClientRect().Height();
    if (GetOwnerDraw() != OwnerDraw::Variable)
        return std::max(1, room / GetRowHeight(0));
    int rows = 0;
    for (int i = m_top; i < GetCount() && (room -= GetRowHeight(i)) >= 0; ++i)
        ++rows;
    return std::max(1, rows);
}

CRect ListBehaviour::GetItemRect(int index) const
{
    auto client = ClientRect();
    // Rows above the top get negative places: with height 20 and top row 3, row 1 starts at -40.
    int top = index >= m_top ? GetTotalHeight(m_top, index) : -GetTotalHeight(index, m_top);
    return { client.left, top, client.right, top + GetRowHeight(index) };
}

int ListBehaviour::HitTest(CPoint point) const
{
    // A captured mouse also reports points outside. Without this test, a y of -5 divided by 20
    // would give 0 and name the top row.
    if (!ClientRect().PtInRect(point))
        return -1;
    if (GetOwnerDraw() != OwnerDraw::Variable) {
        int index = m_top + point.y / GetRowHeight(0);
        return index < GetCount() ? index : -1;
    }
    for (int i = m_top, bottom = 0; i < GetCount(); ++i) {
        bottom += GetRowHeight(i);
        if (point.y < bottom)
            return i;
    }
    return -1;
}

void ListBehaviour::Scroll(int top)
{
    // The furthest top row still fills the page: 10 rows with 4 to a page stop at 6. Callers may
    // therefore pass any number.
    int last = std::max(0, GetCount() - GetPageRows());
    top = std::clamp(top, 0, last);
    if (std::exchange(m_top, top) == top)
        return;
    UpdateScrollBar();
    Redraw();
}

void ListBehaviour::EnsureVisible(int index)
{
    if (index < 0)
        return;
    // Scrolls no further than needed. A row above becomes the top one; a row below becomes the
    // last of the page: row 6 with 4 to a page gives top row 3.
    if (index < m_top)
        Scroll(index);
    else if (index >= m_top + GetPageRows())
        Scroll(index - GetPageRows() + 1);
}

void ListBehaviour::UpdateScrollBar()
{
    // Needed even without a bar, since fewer rows or a taller window can leave the top row too far
    // down.
    m_top = std::clamp(m_top, 0, std::max(0, GetCount() - GetPageRows()));
    if (m_hasScrollBar) {
        UINT always = Style() & LBS_DISABLENOSCROLL ? SIF_DISABLENOSCROLL : 0;
        // The range holds row numbers, and a scroll bar stops at maximum - page + 1: for 10 rows
        // and a page of 4 that is 9 - 4 + 1 = 6, the same limit as in Scroll.
        SCROLLINFO info { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS | always,
            .nMin = 0,
            .nMax = std::max(0, GetCount() - 1),
            .nPage = static_cast<UINT>(GetPageRows()),
            .nPos = m_top };
        SetScroll(SB_VERT, info);
    }
}

void ListBehaviour::OnScroll(int code)
{
    switch (code) {
    case SB_LINEUP:
        return Scroll(m_top - 1);
    case SB_LINEDOWN:
        return Scroll(m_top + 1);
    case SB_PAGEUP:
        return Scroll(m_top - GetPageRows());
    case SB_PAGEDOWN:
        return Scroll(m_top + GetPageRows());
    case SB_TOP:
        return Scroll(0);
    case SB_BOTTOM:
        // One row too far, which Scroll cuts back to the last page.
        return Scroll(GetCount());
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: {
        // The position in the message has just 16 bits, so the full one is fetched from the bar.
        SCROLLINFO info { .fMask = SIF_TRACKPOS };
        CWnd::FromHandle(m_window)->GetScrollInfo(SB_VERT, &info, SIF_TRACKPOS);
        return Scroll(info.nTrackPos);
    }
    }
}

// ---- Keys and mouse ---------------------------------------------------------------------------------------------

int ListBehaviour::MoveBy(int from, int rows) const
{
    if (m_items.empty())
        return -1;
    int direction = rows < 0 ? -1 : 1;
    // Stops at the ends, then walks on in the same direction past disabled rows. If row 3 of 5 is
    // disabled, one step down from 2 reaches 4; if the walk runs off the list, the starting row
    // comes back. From -1, one step down gives row 0.
    int index = std::clamp(from + rows, 0, GetCount() - 1);
    while (FindItem(index) && !FindItem(index)->isEnabled)
        index += direction;
    return FindItem(index) ? index : from;
}

void ListBehaviour::OnKey(int key)
{
    int target = m_caret;
    switch (key) {
    case VK_UP:
    case VK_LEFT:
        target = MoveBy(m_caret, -1);
        break;
    case VK_DOWN:
    case VK_RIGHT:
        target = MoveBy(m_caret, 1);
        break;
    case VK_PRIOR:
        target = MoveBy(m_caret, -GetPageRows());
        break;
    case VK_NEXT:
        target = MoveBy(m_caret, GetPageRows());
        break;
    case VK_HOME:
        // Zero steps count as downward, so Home finds the first enabled row, if there is one.
        target = MoveBy(0, 0);
        break;
    case VK_END:
        target = MoveBy(GetCount() - 1, 0);
        break;
    case VK_SPACE:
        if (m_hasChecks)
            ToggleCheck(m_caret);
        else if (IsMultiple() && FindItem(m_caret)) {
            m_items[m_caret].isSelected ^= true;
            Redraw();
            Notify(LBN_SELCHANGE);
        }
        return;
    default:
        return;
    }
    // An empty list gives -1 here and nothing moves.
    if (FindItem(target))
        MoveCaret(target, GetKeyState(VK_SHIFT) < 0, GetKeyState(VK_CONTROL) < 0);
}

void ListBehaviour::OnCharacter(char32_t character)
{
    // The space belongs to OnKey, which toggles with it.
    if (character <= ' ' || GetKeyState(VK_CONTROL) < 0)
        return;
    auto& prefix = m_typed.Add(character, GetTickCount());
    // FindPrefix begins behind the row it is given. A repeated character starts after the caret
    // and steps on to the next match; otherwise the caret's own row is tried first, so it stays
    // while it still fits.
    int found = FindPrefix(m_typed.IsRepeated() ? m_caret : m_caret - 1, prefix);
    if (found >= 0 && found != m_caret)
        MoveCaret(found, false, false);
}

// What the arrow keys do: the choice follows the caret, but for a multiple list, where Ctrl or LBS_MULTIPLESEL only
// move it.
void ListBehaviour::MoveCaret(int index, bool extends, bool keeps)
{
    // Choosing the same row again sends nothing, unless the caret stood there without a choice.
    if (!IsMultiple()) {
        if (index == m_caret && GetSelected() == index)
            return;
        Select(index);
        return Notify(LBN_SELCHANGE);
    }
    m_caret = index;
    EnsureVisible(index);
    Redraw();
    if (!(Style() & LBS_EXTENDEDSEL) || keeps)
        return;
    // Without Shift the anchor comes along and the range is one row. With Shift it stays: from
    // anchor 2, moving to 5 chooses 2 to 5, and going back to 4 shrinks that to 2 to 4.
    if (!extends)
        m_anchor = index;
    SelectRange(m_anchor, index);
    Notify(LBN_SELCHANGE);
}

void ListBehaviour::SelectRange(int from, int to)
{
    // Without an anchor the range is the target row alone.
    if (from < 0)
        from = to;
    if (from > to)
        std::swap(from, to);
    for (int i = 0; i < GetCount(); ++i)
        m_items[i].isSelected = i >= from && i <= to;
    Redraw();
}

void ListBehaviour::ToggleCheck(int index)
{
    auto* item = const_cast<Item*>(FindItem(index));
    if (!item || !item->isEnabled)
        return;
    // The user switches between two states: a check of 1 or 2 is cleared, and only 0 becomes
    // checked.
    item->check = item->check ? BST_UNCHECKED : BST_CHECKED;
    Redraw(GetItemRect(index));
    Notify(CLBN_CHKCHANGE);
}

void ListBehaviour::OnMouseDown(CPoint point, bool isDouble)
{
    ::SetFocus(m_window);
    // Taking the focus notifies the parent, whose handler may destroy this window. The row is
    // looked up after that, because the handler may also change the list.
    if (!IsAlive())
        return;
    int index = HitTest(point);
    auto* item = const_cast<Item*>(FindItem(index));
    if (!item || !item->isEnabled || Style() & LBS_NOSEL)
        return;
    // A double click on the box counts as a second click, so quick clicks toggle each time.
    if (isDouble && !IsOnCheck(point)) {
        Notify(LBN_DBLCLK);
        return;
    }
    // With the capture, moves and the release of the button arrive from outside the window too.
    CWnd::FromHandle(m_window)->SetCapture();
    m_isDragging = true;
    bool isControl = GetKeyState(VK_CONTROL) < 0;
    if (IsMultiple() && (Style() & LBS_MULTIPLESEL || isControl)) {
        item->isSelected = !item->isSelected;
        m_caret = m_anchor = index;
        // A drag would replace the rows toggled so far by a range, so it ends here. The anchor is
        // set for a later Shift click.
        m_isDragging = false;
        Redraw();
        Notify(LBN_SELCHANGE);
    } else
        MoveCaret(index, GetKeyState(VK_SHIFT) < 0, false);
    // The notification before this may have destroyed the window. ToggleCheck gets the index and
    // finds the row anew, as the item pointer may no longer hold.
    if (IsAlive() && IsOnCheck(point))
        ToggleCheck(index);
}

void ListBehaviour::OnMouseMove(CPoint point)
{
    if (!m_isDragging || IsOnCheck(point))
        return;
    int index = HitTest(point);
    if (index < 0)
        index = point.y < 0                  ? MoveBy(m_top, -1)
            : point.y >= ClientRect().bottom ? MoveBy(m_top + GetPageRows() - 1, 1)
                                             : m_caret;
    if (FindItem(index) && FindItem(index)->isEnabled && index != m_caret)
        MoveCaret(index, true, false);
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void ListBehaviour::Paint(CDC& dc, const CRect& clip)
{
    auto client = ClientRect();
    auto colors = AskColors(dc, WM_CTLCOLORLISTBOX, IsEnabled() ? theme::Field : theme::DisabledField);
    int bottom = 0;
    for (int i = m_top; i < GetCount() && bottom < clip.bottom; ++i) {
        CRect row(client.left, bottom, client.right, bottom + GetRowHeight(i));
        bottom = row.bottom;
        // Rows above the clip are not drawn, but their height has to count for the places below.
        if (row.bottom <= clip.top)
            continue;
        FillBackground(dc, row, colors);
        // Set anew for every row, because DrawItem changes the colours of the context.
        dc.SetTextColor(colors.text);
        dc.SetBkColor(colors.back);
        // In a single list the caret's row shows the focus only while it is marked; a multiple
        // list shows it on an unchosen row as well.
        UINT state = (IsMarked(i) ? ODS_SELECTED : 0)
            | (ShowsFocus() && i == m_caret && (IsMultiple() || IsMarked(i)) ? ODS_FOCUS : 0)
            | (IsEnabled() ? 0 : ODS_DISABLED);
        DrawItem(dc, row, i, state);
    }
    if (bottom < client.bottom)
        FillBackground(dc, { client.left, bottom, client.right, client.bottom }, colors);
}

void ListBehaviour::DrawItem(CDC& dc, const CRect& rect, int index, UINT state)
{
    if (GetOwnerDraw() != OwnerDraw::None) {
        // The owner finds the selection colours already set in the context; filling the background
        // is left to it.
        if (state & ODS_SELECTED) {
            dc.SetTextColor(theme::SelectionText);
            dc.SetBkColor(theme::Selection);
        }
        return SendDraw(dc, rect, index, state);
    }
    auto* item = FindItem(index);
    if (!item)
        return;
    CRect row = rect;
    bool isEnabled = !(state & ODS_DISABLED) && item->isEnabled;
    auto ground = dc.GetBkColor(); // a check mark changes it
    bool isOnDark = IsDark(ground);
    if (m_hasChecks) {
        theme::DrawCheckMark(dc, { row.left, row.top, row.left + CheckWidth, row.bottom },
            { .isDisabled = !isEnabled, .check = item->check });
        row.left += CheckWidth;
    }
    bool isSelected = state & ODS_SELECTED;
    bool isActive = isSelected && ShowsFocus();
    // The ground follows what is really painted, since the row's own colour is adjusted to it
    // below. A disabled row gets no selection fill.
    if (isSelected && isEnabled) {
        ground = isActive ? theme::Selection
            : isOnDark    ? GetSchemeColor(ColorScheme::Dark, xtpColorHot)
                          : theme::Adapt(theme::InactiveSelection);
        dc.FillSolidRect(row, ground);
    }
    // The order decides: disabled text first, then the active selection, then the row's own
    // colour. If none applies, the colour that the caller set stays.
    if (!isEnabled)
        dc.SetTextColor(theme::Adapt(theme::DisabledText));
    else if (isActive)
        dc.SetTextColor(theme::SelectionText);
    else if (item->color)
        dc.SetTextColor(MakeReadable(*item->color, ground));
    CRect text = row;
    text.left += 4;
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(item->text, &text,
        DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS | (Style() & LBS_USETABSTOPS ? DT_EXPANDTABS : 0));
    // Needed where the caret stands on an unchosen row; a chosen one already stands out by its
    // fill.
    if (state & ODS_FOCUS && !isSelected)
        theme::DrawFocusRing(dc, row);
}
