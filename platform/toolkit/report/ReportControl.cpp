/*
 * Runs the grid window: it joins records, columns, rows, page, header and editor, and turns
 * messages into selection, scrolling, editing and notifications. Populate builds the rows from the
 * records, AdjustLayout then measures the parts and fills the page, and painting and hit tests
 * read the places found there. Handlers called on the way may rebuild the rows or end the window,
 * so input methods hold a Dispatch, which keeps removed objects until the outermost one ends, and
 * check a WindowGuard and the generation number. Presses are also compared with the places that
 * were last seen, because rows can move under a mouse that stands still.
 */
#include "platform/toolkit/report/ReportControl.h"

#include "platform/ctl/scrollbar.h"
#include "platform/toolkit/core/ImageManager.h"
#include "platform/win/control.h"
#include "platform/win/hand.h"

#include <limits>

IMPLEMENT_DYNCREATE(CXTPReportControl, CWnd)

BEGIN_MESSAGE_MAP(CXTPReportControl, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_PAINT()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_RBUTTONUP()
ON_WM_RBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_CANCELMODE()
ON_WM_MOUSEWHEEL()
ON_WM_SETCURSOR()
ON_WM_VSCROLL()
ON_WM_HSCROLL()
ON_WM_KEYDOWN()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_ENABLE()
ON_WM_GETDLGCODE()
END_MESSAGE_MAP()

namespace {

// Rows per notch of the wheel.
constexpr int ReportWheelRows = 3;
constexpr int LineWidth = 24; // of a horizontal scroll step
constexpr int HandTremor = 4; // of a press; beyond it the mouse has moved
constexpr int MaximumLayouts = 3; // scroll bars come and go by the layout that they change

}

CXTPReportControl::Dispatch::~Dispatch()
{
    // Dispatches nest, and the last to end frees what was retired. The list is emptied before its
    // objects are destroyed, so a destructor that reaches it does not find itself there.
    if (--m_graveyard->depth == 0)
        std::exchange(m_graveyard->objects, {}).clear();
}

CXTPReportControl::CXTPReportControl()
    : m_paintManager(std::make_unique<CXTPReportPaintManager>())
    , m_header(std::make_unique<CXTPReportHeader>(this, &m_columns))
{
}

CXTPReportControl::~CXTPReportControl()
{
    // Done here, while the members still exist, since OnDestroy uses the editor.
    if (m_hWnd)
        DestroyWindow();
    m_records.RemoveAll(); // a handler that still runs may have old rows of theirs
    if (m_images)
        m_images->Release();
}

BOOL CXTPReportControl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create(nullptr, "", style, rect, parent, id);
}

BOOL CXTPReportControl::PreCreateWindow(CREATESTRUCT& create)
{
    // Without CS_DBLCLKS the window would get no double-click messages.
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    // Keeps the grid from painting over its child windows, such as the editor.
    create.style |= WS_CLIPCHILDREN;
    return CWnd::PreCreateWindow(create);
}

int CXTPReportControl::OnCreate(const CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    // Earlier requests for a layout were turned down for want of a window, so the first one is
    // made now.
    AdjustLayout();
    return 0;
}

void CXTPReportControl::OnDestroy()
{
    // The editor is closed while the window and the rows still exist.
    m_editor.Cancel();
    CWnd::OnDestroy();
}

void CXTPReportControl::Retire(std::unique_ptr<CObject> object)
{
    // Outside a handler nobody holds the object any more, and it is destroyed when the parameter
    // goes out of scope.
    if (m_graveyard->depth)
        m_graveyard->objects.push_back(std::move(object));
}

// ---- Rows ---------------------------------------------------------------------------------------------------------

void CXTPReportControl::Retire(CXTPReportRows::OldRows rows)
{
    for (auto& row : rows)
        Retire(std::move(row));
}

void CXTPReportControl::DropRows()
{
    // Tells a handler's caller that the rows it knew are out of date.
    ++m_generation;
    Retire(m_rows.Clear());
    // Places name rows by index, which would mean other rows after a rebuild.
    m_page.Clear();
}

void CXTPReportControl::Populate()
{
    // There are no records to build rows from, but callers further up still have to learn that
    // their rows may be stale.
    if (IsVirtualMode()) {
        ++m_generation;
        OnRowsChanged();
        return;
    }
    // Selection, focus and a press stay with their records.
    std::vector<CXTPReportRecord*> selected;
    // Rows are about to be replaced, so the selection is remembered by record. A selected row
    // without a record is not carried over.
    for (auto* row : m_selected.GetAll()) {
        if (auto* record = row ? row->GetRecord() : nullptr)
            selected.push_back(record);
    }
    auto* focusedRow = GetFocusedRow();
    auto* focused = focusedRow ? focusedRow->GetRecord() : nullptr;
    auto* pressedRow = m_rows.GetAt(m_press.row);
    auto* pressed = pressedRow ? pressedRow->GetRecord() : nullptr;

    // Everything that has to survive must have been read from the old rows by now.
    DropRows();
    m_rows.Build(m_records, m_columns);
    m_press.row = m_rows.IndexOf(m_rows.Find(pressed));

    std::vector<CXTPReportRow*> rows;
    for (auto* record : selected)
        rows.push_back(record->GetRow());
    m_selected.Replace(rows);
    // The old index is kept for a record that is no longer shown. A focus on row 9 falls to 4 when
    // five rows are left, and to -1 when there are none.
    int oldFocus = std::exchange(m_focusedRow, m_rows.IndexOf(m_rows.Find(focused)));
    // Keys go on from where the lost record stood.
    if (m_focusedRow < 0 && oldFocus >= 0)
        m_focusedRow = std::min(oldFocus, m_rows.GetCount() - 1);
    // The next range chosen with Shift starts from the focused row.
    m_selectionAnchor = m_focusedRow;
    OnRowsChanged();
}

void CXTPReportControl::OnRowsFolded()
{
    if (IsVirtualMode())
        return;
    // Folding changes which rows are shown, not the row objects, so the selection is carried over
    // by row and not by record.
    auto selected = m_selected.GetAll();
    auto* focused = GetFocusedRow();
    m_page.Clear();
    m_rows.ShowUnfolded();
    m_selected.Replace(selected);
    // The focused row may itself have been folded away; GetShownRow names the row that takes the
    // focus instead.
    m_focusedRow = m_selectionAnchor = focused ? m_rows.IndexOf(focused->GetShownRow()) : -1;
    OnRowsChanged();
}

void CXTPReportControl::OnRowsChanged()
{
    // The editor is told separately, because AdjustLayout returns at once during an update.
    m_editor.OnRowsChanged();
    AdjustLayout();
}

void CXTPReportControl::SetVirtualMode(CXTPReportRecord* record, int count)
{
    bool wasVirtual = IsVirtualMode();
    // The control owns the record from here on. The old one is retired and not just deleted, as a
    // running handler may still use it.
    if (record != m_virtualRecord.get()) {
        m_editor.Cancel();
        DropRows();
        m_press.row = -1;
        if (m_virtualRecord)
            Retire(std::move(m_virtualRecord));
        m_virtualRecord.reset(record);
    }
    // -1 turns the mode off, while 0 is a virtual list without rows.
    Retire(m_rows.SetVirtualCount(record ? std::max(0, count) : -1));
    if (!record || !wasVirtual) {
        m_selected.m_indices.Clear();
        m_focusedRow = m_selectionAnchor = -1;
    } else {
        // The list keeps its mode and changes its length, so what still exists stays selected.
        // From 100 rows to 40, indexes from 40 up are dropped and a focus on 70 becomes 39.
        m_selected.m_indices.Remove(count, std::numeric_limits<int>::max() - 1);
        m_focusedRow = std::min(m_focusedRow, count - 1);
    }
    // Back to real records: Populate builds their rows and does the layout as well.
    if (!record) {
        Populate();
        return;
    }
    AdjustLayout();
}

// A scroll through a long list would leave a row behind for each that was seen.
void CXTPReportControl::ForgetUnseenVirtualRows()
{
    auto& seen = m_page.GetPlaces();
    // Rows are kept during a handler, which may hold pointers to them. With 20 rows in sight,
    // cleaning starts once 144 have been made, so it does not run at every step.
    if (m_graveyard->depth || m_rows.GetVirtualRowsMade() < 4 * seen.size() + 64)
        return;
    // The arguments are the rows in sight; 0 to -1 is an empty range, for a page without rows.
    m_rows.ForgetVirtualRows(seen.empty() ? 0 : seen.front().row, seen.empty() ? -1 : seen.back().row);
}

void CXTPReportControl::ExpandAll()
{
    m_rows.SetAllExpanded(TRUE);
    OnRowsFolded();
}

void CXTPReportControl::ApplySortOrder(CXTPReportColumn* column)
{
    // In virtual mode the control has no records to sort. It repaints and leaves the order to the
    // receiver of the notification.
    if (IsVirtualMode())
        RedrawControl();
    else
        Populate();
    NoteRowsSeen(true);
    NotifyItem(XTP_NM_REPORT_SORTORDERCHANGED, nullptr, nullptr, column);
}

// ---- Layout -----------------------------------------------------------------------------------------------------

void CXTPReportControl::EndUpdate()
{
    // Updates nest, and the outermost end does one layout for all of them. An end without a
    // beginning is ignored.
    if (m_updateDepth == 0 || --m_updateDepth > 0)
        return;
    AdjustLayout();
}

void CXTPReportControl::RedrawControl()
{
    // FALSE leaves the background alone, which avoids flicker, since the parts fill their own
    // areas.
    if (m_hWnd && !m_updateDepth)
        Invalidate(FALSE);
}

void CXTPReportControl::RedrawRow(int index)
{
    // A row out of sight has an empty rectangle and costs nothing.
    if (CRect rect = m_page.GetRect(index); !rect.IsRectEmpty() && !m_updateDepth)
        InvalidateRect(rect, FALSE);
}

void CXTPReportControl::AdjustLayout()
{
    // A request during an update is dropped, because EndUpdate makes one of its own.
    if (!m_hWnd || m_updateDepth)
        return;
    m_needsLayout = true;
    // Showing or hiding a scroll bar resizes the client area and leads back here through OnSize.
    // The inner call leaves its mark, and the loop of the outer one does the work.
    if (m_isLayingOut)
        return;
    m_isLayingOut = true;
    // The number of rounds is limited, since a bar that takes room can change the very layout that
    // called for it, and the two could alternate without end.
    for (int i = 0; i < MaximumLayouts && std::exchange(m_needsLayout, false); ++i)
        LayOutOnce();
    m_isLayingOut = false;
    RedrawControl(); // the places of its parts count as seen once anything is painted
    // The cell being edited may have moved, so the editor follows after the last round.
    m_editor.Place();
    ForgetUnseenVirtualRows();
    if (m_graveyard->depth && IsLedByUser())
        m_seenRows.ShowOutcome(ListRowPlaces());
}

// The order matters: the header and footer leave the area for the rows, the width of that area is
// needed to measure row heights, and the heights decide the last top row and the scroll bars.
void CXTPReportControl::LayOutOnce()
{
    CRect client;
    GetClientRect(client);
    CClientDC dc(nullptr);
    int headerHeight = m_showsHeader ? m_header->GetHeight(&dc, client.Width()) : 0;
    int footerHeight = m_showsFooter ? m_paintManager->GetFooterHeight(this, &dc, client.Width()) : 0;
    m_headerRect = { client.left, client.top, client.right, client.top + headerHeight };
    // The footer begins no higher than the header ends. In a window 100 high with a header of 30
    // and a footer of 80, it starts at 30 and not at 20.
    m_footerRect = { client.left, std::max<int>(m_headerRect.bottom, client.bottom - footerHeight), client.right,
        client.bottom };
    m_page.SetArea({ client.left, m_headerRect.bottom, client.right, m_footerRect.top });

    m_columnsWidth = m_columns.Layout(client.Width(), !m_hasHorizontalScroll);
    // Columns 500 wide in a window of 300 scroll by 200 at most. When they all fit, the limit is 0
    // and an old offset is taken back.
    m_scrollX = std::clamp(m_scrollX, 0, std::max(0, m_columnsWidth - client.Width()));
    // The header moves left with the columns, but reaches at least to the right edge, so no gap is
    // left beside the last column.
    m_header->AdjustLayout({ client.left - m_scrollX, m_headerRect.top,
        std::max<int>(client.right, client.left - m_scrollX + m_columnsWidth), m_headerRect.bottom });

    int lastTop = FindLastTopRow(dc);
    // When rows have gone or the window has grown, the top row is pulled back, so that the last
    // page is filled.
    m_page.SetTopRow(std::min(m_page.GetTopRow(), lastTop));
    m_page.Fill(m_rows.GetCount(), HeightOfRows(dc));
    UpdateScrollBars(lastTop);
}

CXTPReportPage::HeightOf CXTPReportControl::HeightOfRows(CDC& dc)
{
    // The function refers to the caller's dc and must not outlive it. The rows it is asked for
    // have to exist, as the index is not checked here.
    return [this, &dc](int row) { return m_rows.GetAt(row)->GetHeight(&dc, m_page.GetArea().Width()); };
}

// The top row with which the last page is full.
int CXTPReportControl::FindLastTopRow(CDC& dc)
{
    // An empty list has no last row to measure.
    return m_rows.GetCount() ? m_page.FindTopRowFor(m_rows.GetCount() - 1, HeightOfRows(dc)) : 0;
}

void CXTPReportControl::UpdateScrollBars(int lastTopRow)
{
    int page = GetPageRows();
    // A scroll bar goes no further than its maximum less the page plus 1. With last top row 90 and
    // pages of 10 the maximum is 99, and the thumb stops at 90. Counting rows alone would miss
    // this, as their heights differ.
    SCROLLINFO rows { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
        .nMin = 0,
        .nMax = lastTopRow + page - 1,
        .nPage = static_cast<UINT>(page),
        .nPos = m_page.GetTopRow() };
    // Everything fits, and a page that covers the whole range hides the bar.
    if (lastTopRow == 0)
        rows.nMax = 0, rows.nPage = 1;
    SetScrollInfo(SB_VERT, &rows);
    // Setting the vertical bar may have resized the window. A new round is due then, and the
    // widths used below are out of date.
    if (!m_hWnd || m_needsLayout)
        return;
    int width = m_page.GetArea().Width();
    bool isScrollable = m_hasHorizontalScroll && m_columnsWidth > width && width > 0;
    // This bar counts pixels: columns of 500 in an area of 300 give a maximum of 499 and a last
    // position of 200, the same limit that m_scrollX has.
    SCROLLINFO columns { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
        .nMin = 0,
        .nMax = isScrollable ? m_columnsWidth - 1 : 0,
        .nPage = isScrollable ? static_cast<UINT>(width) : 1,
        .nPos = m_scrollX };
    SetScrollInfo(SB_HORZ, &columns);
}

void CXTPReportControl::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // A minimized window reports no size, and the layout is kept as it was.
    if (!width || !height)
        return;
    AdjustLayout();
}

CXTPReportColumn* CXTPReportControl::GetTreeColumn() const
{
    // The tree marks stand in the first visible column, and without child records there is no such
    // column.
    for (int i = 0; m_rows.HasChildRecords() && i < m_columns.GetCount(); ++i) {
        if (auto* column = m_columns.GetAt(i); column->IsVisible())
            return column;
    }
    return nullptr;
}

CXTPReportRow* CXTPReportControl::HitTest(CPoint point)
{
    auto* row = m_page.GetArea().PtInRect(point) ? m_rows.GetAt(m_page.HitTest(point.y)) : nullptr;
    // Its record may have gone since the last Populate.
    return row && (row->IsGroupRow() || row->GetRecord()) ? row : nullptr;
}

// ---- Scrolling --------------------------------------------------------------------------------------------------

void CXTPReportControl::SetTopRow(int index)
{
    // The row is just remembered. The next layout brings it into range.
    if (!m_hWnd || m_updateDepth) {
        m_page.SetTopRow(index);
        return;
    }
    CClientDC dc(nullptr);
    int lastTop = FindLastTopRow(dc);
    index = std::clamp(index, 0, lastTop);
    if (index == m_page.GetTopRow())
        return;
    // A change of the top row moves the cells, so the text typed so far is taken over first.
    m_editor.Commit();
    // A copy of the old places, to find out below how far the rows have moved.
    auto before = m_page;
    m_page.SetTopRow(index);
    m_page.Fill(m_rows.GetCount(), HeightOfRows(dc));
    UpdateScrollBars(lastTop);
    ForgetUnseenVirtualRows();

    // What stays in sight is copied, so that a step costs no more than the rows that came.
    int common = std::max(before.GetTopRow(), index);
    // From top row 10 to 13 with rows of 20, row 13 goes from 60 to 0 below the area's top, so the
    // picture moves up by 60. A jump that leaves no row in common repaints the whole area.
    CRect from = before.GetRect(common), to = m_page.GetRect(common);
    if (!from.IsRectEmpty() && !to.IsRectEmpty())
        ScrollWindow(0, to.top - from.top, m_page.GetArea(), m_page.GetArea());
    else
        InvalidateRect(m_page.GetArea(), FALSE);
}

void CXTPReportControl::EnsureVisible(CXTPReportRow* row)
{
    if (row)
        EnsureVisible(row->GetIndex());
}

void CXTPReportControl::EnsureVisible(int index)
{
    // An empty page means that nothing has been laid out yet.
    if (index < 0 || index >= m_rows.GetCount() || m_page.GetPlaces().empty())
        return;
    CRect rect = m_page.GetRect(index);
    // A row above becomes the top row. One below, or cut off, moves up just far enough to be the
    // last full one. The top row stays where it is even if it is taller than the area, since no
    // scrolling would show more of it.
    if (index < m_page.GetTopRow())
        SetTopRow(index);
    else if (index > m_page.GetTopRow() && (rect.IsRectEmpty() || rect.bottom > m_page.GetArea().bottom)) {
        CClientDC dc(nullptr);
        SetTopRow(m_page.FindTopRowFor(index, HeightOfRows(dc)));
    }
}

void CXTPReportControl::ScrollColumnsTo(int x)
{
    // The same limits as in LayOutOnce.
    x = std::clamp(x, 0, std::max(0, m_columnsWidth - m_page.GetArea().Width()));
    if (x == m_scrollX)
        return;
    m_editor.Commit();
    m_scrollX = x;
    // The header and the cells hang on m_scrollX, so a sideways step needs a whole layout and not
    // just a shifted picture.
    AdjustLayout();
    NoteColumnsSeen(true);
}

void CXTPReportControl::OnVScroll(UINT code, UINT position, CScrollBar* bar)
{
    SCROLLINFO info;
    switch (code) {
    case SB_LINEUP:
        // Steps beyond either end need no check here, since SetTopRow limits the index.
        SetTopRow(m_page.GetTopRow() - 1);
        break;
    case SB_LINEDOWN:
        SetTopRow(m_page.GetTopRow() + 1);
        break;
    case SB_PAGEUP:
        SetTopRow(m_page.GetTopRow() - GetPageRows());
        break;
    case SB_PAGEDOWN:
        SetTopRow(m_page.GetTopRow() + GetPageRows());
        break;
    case SB_TOP:
        SetTopRow(0);
        break;
    case SB_BOTTOM:
        // The last row is more than the top row can be; SetTopRow makes it the top of the last
        // full page.
        SetTopRow(m_rows.GetCount() - 1);
        break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        // The message has only 16 bits for it.
        SetTopRow(GetScrollInfo(SB_VERT, &info, SIF_TRACKPOS) ? info.nTrackPos : static_cast<int>(position));
        break;
    }
    NoteRowsSeen(true);
}

void CXTPReportControl::OnHScroll(UINT code, UINT position, CScrollBar* bar)
{
    SCROLLINFO info;
    switch (code) {
    case SB_LINELEFT:
        ScrollColumnsTo(m_scrollX - LineWidth);
        break;
    case SB_LINERIGHT:
        ScrollColumnsTo(m_scrollX + LineWidth);
        break;
    case SB_PAGELEFT:
        ScrollColumnsTo(m_scrollX - m_page.GetArea().Width());
        break;
    case SB_PAGERIGHT:
        ScrollColumnsTo(m_scrollX + m_page.GetArea().Width());
        break;
    case SB_LEFT:
        ScrollColumnsTo(0);
        break;
    case SB_RIGHT:
        // More than the limit on purpose, and cut down by ScrollColumnsTo.
        ScrollColumnsTo(m_columnsWidth);
        break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        // As with the rows, the full tracking position is asked for, and the 16-bit one serves if
        // that fails.
        ScrollColumnsTo(GetScrollInfo(SB_HORZ, &info, SIF_TRACKPOS) ? info.nTrackPos : static_cast<int>(position));
        break;
    }
}

BOOL CXTPReportControl::OnMouseWheel(UINT flags, short delta, CPoint point)
{
    // With all rows in sight the message goes on, so that a window around the grid can scroll.
    if (m_rows.GetCount() <= m_page.GetFullRows())
        return CWnd::OnMouseWheel(flags, delta, point);
    // A notch is 120, and away from the user is positive: 240 at top row 20 leads to row 14.
    SetTopRow(m_page.GetTopRow() - delta / 120 * ReportWheelRows);
    NoteRowsSeen(true);
    return TRUE;
}

// ---- Selection --------------------------------------------------------------------------------------------------

void CXTPReportControl::SelectRows(int first, int last, bool isSelected)
{
    // Ranges are cut to the rows that exist, and empty ones end here. Callers rely on it when they
    // ask for the rows before the first, 0 to -1.
    first = std::max(first, 0);
    last = std::min(last, m_rows.GetCount() - 1);
    if (first > last)
        return;
    // Kept for comparison, so that just those rows in sight whose mark has changed are redrawn.
    auto old = m_selected.m_indices;
    if (isSelected && m_isSingleSelection) {
        // With single selection a range shrinks to its first row.
        m_selected.m_indices.Clear();
        last = first;
    }
    if (isSelected)
        m_selected.m_indices.Add(first, last);
    else
        m_selected.m_indices.Remove(first, last);
    if (m_selected.m_indices == old)
        return;
    for (auto& place : m_page.GetPlaces()) {
        if (old.Contains(place.row) != m_selected.Contains(place.row))
            RedrawRow(place.row);
    }
}

void CXTPReportControl::SetFocusedRow(int index, bool selects)
{
    if (index >= m_rows.GetCount())
        return;
    // An index below 0 takes the focus away, while one past the end was ignored above.
    int old = std::exchange(m_focusedRow, std::max(index, -1));
    m_selectionAnchor = m_focusedRow;
    RedrawRow(old);
    RedrawRow(m_focusedRow);
    if (!selects)
        return;
    if (m_focusedRow < 0) {
        m_selected.Clear();
        return;
    }
    // The others are deselected on both sides of the focused row, so a row that was selected
    // already does not lose its mark and regain it.
    SelectRows(0, m_focusedRow - 1, false);
    SelectRows(m_focusedRow + 1, m_rows.GetCount() - 1, false);
    SelectRows(m_focusedRow, m_focusedRow);
    EnsureVisible(m_focusedRow);
}

void CXTPReportControl::SelectByClick(int index, UINT flags)
{
    // Ctrl goes before Shift when both are held. With single selection neither counts, and the
    // click is a plain one.
    bool isToggle = (flags & MK_CONTROL) && !m_isSingleSelection;
    bool isRange = (flags & MK_SHIFT) && !m_isSingleSelection && m_selectionAnchor >= 0;
    if (!isToggle && !isRange) {
        SetFocusedRow(index);
        return;
    }
    // SetFocusedRow moves the anchor, so it is saved here and put back for a range. With anchor 3,
    // Shift and row 8 select 3 to 8, and a following Shift and row 5 select 3 to 5.
    int anchor = m_selectionAnchor;
    SetFocusedRow(index, false);
    if (isToggle)
        SelectRows(index, index, !m_selected.Contains(index));
    else {
        m_selectionAnchor = anchor;
        auto [first, last] = std::minmax(anchor, index);
        SelectRows(0, first - 1, false);
        SelectRows(last + 1, m_rows.GetCount() - 1, false);
        SelectRows(first, last);
    }
    EnsureVisible(index);
}

void CXTPReportControl::MoveFocus(int index, bool extends)
{
    // Keys take the same way as clicks, with Shift in the flags. The index is limited first, so
    // Page Up from row 2 leads to row 0. An empty list has nowhere to go.
    if (int last = m_rows.GetCount() - 1; last >= 0)
        SelectByClick(std::clamp(index, 0, last), extends ? MK_SHIFT : 0);
    NoteRowsSeen(true);
}

// ---- Notifications ----------------------------------------------------------------------------------------------

LRESULT CXTPReportControl::NotifyItem(UINT code, XTP_NM_REPORTRECORDITEM& notification)
{
    if (!m_hWnd)
        return 0;
    // The receiver may call Populate or delete records. What the notification points to stays
    // alive until it returns.
    Dispatch dispatch(*this);
    return NotifyParent(m_hWnd, notification.hdr, code);
}

LRESULT CXTPReportControl::NotifyItem(
    UINT code, CXTPReportRow* row, CXTPReportRecordItem* item, CXTPReportColumn* column, CPoint point, int hyperlink)
{
    XTP_NM_REPORTRECORDITEM notification {
        .row = row, .item = item, .column = column, .hyperlink = hyperlink, .pt = point
    };
    return NotifyItem(code, notification);
}

void CXTPReportControl::NotifyItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS& args, XTP_REPORTRECORDITEM_METRICS& metrics)
{
    // The receiver gets the addresses and changes the metrics in place, before the cell is drawn.
    XTP_NM_REPORTITEMMETRICS notification { .args = &args, .metrics = &metrics };
    NotifyParent(m_hWnd, notification.hdr, XTP_NM_REPORT_GETITEMMETRICS);
}

// ---- The mouse --------------------------------------------------------------------------------------------------

CXTPReportControl::Cell CXTPReportControl::FindCell(CPoint point)
{
    Cell cell;
    cell.row = HitTest(point);
    // Without a row the other members keep their defaults. With one the item can still be null, so
    // callers test the two separately.
    if (!cell.row)
        return cell;
    cell.item = cell.row->HitTest(point, &cell.rect, &cell.column);
    if (cell.item)
        cell.hyperlink = cell.item->HitTestHyperlink(point);
    return cell;
}

bool CXTPReportControl::ToggleExpansion(const Cell& cell, CPoint point)
{
    if (!cell.row->HasChildren())
        return false;
    CRect box;
    if (cell.row->IsGroupRow()) {
        CRect row = cell.row->GetRect();
        // A group row folds at a click anywhere in its indent: at level 1 with an indent of 16
        // that is the first 34 pixels.
        box = { row.left, row.top, row.left + (cell.row->GetLevel() + 1) * m_paintManager->m_treeIndent + 2,
            row.bottom };
    } else if (cell.row->GetIndent(cell.column))
        box = cell.row->GetExpandBoxRect(cell.rect);
    // In a column without tree marks the box has stayed empty and contains no point.
    if (!box.PtInRect(point))
        return false;
    cell.row->SetExpanded(!cell.row->IsExpanded());
    return true;
}

bool CXTPReportControl::ToggleCheck(const Cell& cell, CPoint point)
{
    if (!cell.item || !cell.item->IsCheckboxShown() || !cell.item->IsEditable())
        return false;
    CRect place = cell.rect;
    // GetCheckBoxRect expects the cell without the place of the tree marks.
    place.left += cell.row->GetIndent(cell.column);
    // A box alone in its cell is hit anywhere.
    if (!cell.item->GetCaption(cell.column).IsEmpty()
        && !cell.item->GetCheckBoxRect(place, cell.column).PtInRect(point))
        return false;
    // The state changes and the redraw is asked for before the notification, whose handler should
    // read the new state and may remove the row.
    cell.item->SetChecked(!cell.item->IsChecked());
    RedrawRow(cell.row->GetIndex());
    NotifyItem(XTP_NM_REPORT_CHECKED, cell.row, cell.item, cell.column, point);
    return true;
}

// Each step may end in a handler that builds the rows anew or ends the window.
void CXTPReportControl::ClickCell(const Cell& cell, CPoint point, UINT flags)
{
    Dispatch dispatch(*this);
    WindowGuard alive(this);
    int generation = m_generation;
    // Once this is false, the row and the item are kept in memory by the Dispatch but are no
    // longer what the grid shows, so the remaining steps are skipped. The window is tested first,
    // because without it m_generation must not be read.
    auto isCurrent = [&] { return alive && generation == m_generation; };

    // A click on a tree mark ends here, without NM_CLICK and without editing.
    if (ToggleExpansion(cell, point))
        return;
    BOOL isTaken = FALSE;
    // The item is asked first, then its checkbox, then its link, until one of them takes the
    // click. NM_CLICK is sent whoever took it, but an editor opens just for a click that nobody
    // took and that was not meant for the selection.
    if (cell.item) {
        XTP_REPORTRECORDITEM_CLICKARGS args { { this, cell.row, cell.column, cell.item, cell.rect }, point,
            cell.hyperlink, m_press.point };
        isTaken = cell.item->OnClick(&args);
        if (isCurrent() && !isTaken)
            isTaken = ToggleCheck(cell, point);
        if (isCurrent() && !isTaken && cell.hyperlink >= 0) {
            NotifyItem(XTP_NM_REPORT_HYPERLINK, cell.row, cell.item, cell.column, point, cell.hyperlink);
            isTaken = true;
        }
    }
    if (isCurrent())
        NotifyItem(NM_CLICK, cell.row, cell.item, cell.column, point, cell.hyperlink);
    if (isCurrent() && !isTaken && !(flags & (MK_CONTROL | MK_SHIFT)))
        EditItem(cell.row, cell.column);
}

void CXTPReportControl::OnLButtonDown(UINT flags, CPoint point)
{
    WindowGuard alive(this);
    // Moving the focus runs handlers of the window that loses it, and they may end this one.
    if (::GetFocus() != m_hWnd)
        SetFocus();
    if (!alive)
        return;
    // What is left of an earlier press must not be finished by the release of this one.
    m_press = {};
    m_narrowsOnRelease = false;
    if (m_headerRect.PtInRect(point)) {
        m_header->OnLButtonDown(point);
        return;
    }
    UpdateWindow(); // links lie where they were painted, and the rows may have just been filled anew
    // The press is refused when something else has come to this place since the user last saw it.
    if (!IsMeant(point))
        return TellGone(*this, point);
    auto cell = FindCell(point);
    if (!cell.row) {
        // A click on the empty part below the rows clears the selection, unless Ctrl or Shift
        // shows that it is being extended.
        if (m_page.GetArea().PtInRect(point) && !(flags & (MK_CONTROL | MK_SHIFT)))
            m_selected.Clear();
        return;
    }
    // Noted before the selection changes, since that can scroll the row away. The name allows the
    // row to be found again if the list is rebuilt before the button goes up.
    m_press = { cell.row->GetIndex(), cell.column, cell.rect, point, cell.hyperlink, true,
        GetRowName(cell.row->GetIndex()), point };
    m_focusedColumn = cell.column;
    // This press may begin a drag of all selected rows, so the selection is kept and is narrowed
    // to the one row on release.
    if (m_allowsRowDrag && m_selected.Contains(m_press.row) && m_selected.GetCount() > 1
        && !(flags & (MK_CONTROL | MK_SHIFT)))
        m_narrowsOnRelease = true;
    else
        SelectByClick(m_press.row, flags);
    // The release has to arrive even when the mouse has left the window.
    if (alive)
        SetCapture();
}

int CXTPReportControl::FindNamedRow(const CString& name, int last) const
{
    // The last known place is tried first. It saves the search and, among rows of the same name,
    // prefers the one that was meant.
    if (last >= 0 && last < m_rows.GetCount() && GetRowName(last) == name)
        return last;
    for (int row = 0; row < m_rows.GetCount(); ++row) {
        if (GetRowName(row) == name)
            return row;
    }
    return -1;
}

SeenPlaces::Places CXTPReportControl::ListRowPlaces() const
{
    SeenPlaces::Places places;
    for (auto& place : m_page.GetPlaces()) {
        // Rows without a name cannot be recognized later and are left out.
        if (auto name = GetRowName(place.row); !name.IsEmpty())
            places.push_back({ name, place.top, place.top + place.height });
    }
    return places;
}

SeenPlaces::Places CXTPReportControl::ListColumnPlaces() const
{
    SeenPlaces::Places places;
    for (int i = 0; i < m_columns.GetCount(); ++i) {
        auto& column = *m_columns.GetAt(i);
        // Named by item index and not by position, which changes when columns are moved.
        if (column.IsVisible())
            places.push_back({ std::to_string(column.GetItemIndex()), column.GetRect().left, column.GetRect().right });
    }
    return places;
}

bool CXTPReportControl::IsMeant(CPoint point)
{
    // A press during a handler is let through to the next tests, and the count of mouse moves is
    // noted. Later presses are refused as long as that count stays the same.
    if (m_graveyard->depth)
        m_hastyAt = CountMouseMoves();
    else if (m_hastyAt == CountMouseMoves()) // he still means what was there
        return false;
    // Both directions have to be unchanged: the column at x and the row at y.
    if (!m_seenColumns.IsStill(point.x, ListColumnPlaces()) || !m_seenRows.IsStill(point.y, ListRowPlaces()))
        return false;
    auto* row = HitTest(point);
    return !row || GetRowName(row->GetIndex()).IsEmpty() || !HasJustCome(*this); // another page had been there
}

// What was pressed may have moved under a mouse that stood still. Its parts are those that the user saw.
CXTPReportControl::Cell CXTPReportControl::FindPressedCell(CPoint& point)
{
    // The rows may have been rebuilt between press and release, so the index is looked up again by
    // name.
    if (!m_press.name.IsEmpty())
        m_press.row = FindNamedRow(m_press.name, m_press.row);
    auto moved = point - m_press.pointer;
    // Up to 4 pixels in either direction count as standing still.
    bool isStill = std::max(std::abs(moved.cx), std::abs(moved.cy)) <= HandTremor;
    auto cell = FindCell(point);
    auto* row = m_rows.GetAt(m_press.row);
    // Another cell lies under the mouse although it did not move. The pressed row is brought into
    // sight and its cell is used, provided that its column still exists.
    if (isStill && row && !IsPressed(cell) && m_columns.IndexOf(m_press.column) >= 0) {
        EnsureVisible(row);
        cell = FindCell(row->GetItemRect(m_press.column).CenterPoint());
    }
    // The mouse was moved to another cell before the release, so nothing was clicked.
    if (!IsPressed(cell))
        return {};
    if (isStill) {
        // The press follows its cell: if the top went from 100 to 140, a point at 105 becomes 145.
        // The point comes first, because the next line changes the old top that both are measured
        // against.
        m_press.point.y += cell.rect.top - m_press.cell.top;
        m_press.cell.OffsetRect(0, cell.rect.top - m_press.cell.top);
        // Also changes the caller's point, so that the click counts at the spot that was pressed.
        point = m_press.point;
        cell.rect = m_press.cell;
        cell.hyperlink = m_press.hyperlink;
    }
    return cell;
}

void CXTPReportControl::OnLButtonUp(UINT flags, CPoint point)
{
    // Cleared at once, so that no way out of this method leaves a press behind.
    bool wasHeld = std::exchange(m_press.isHeld, false);
    if (m_header->IsTracking()) {
        // Read before the header handles the release, which ends the tracking.
        auto* column = m_header->GetPressedColumn();
        WindowGuard alive(this);
        m_header->OnLButtonUp(point);
        // A handler may have removed the column, and a release over another one is no click.
        if (alive && column && m_columns.IndexOf(column) >= 0 && m_header->HitTest(point) == column)
            NotifyItem(NM_CLICK, nullptr, nullptr, column, point);
        return;
    }
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    if (std::exchange(m_isDraggingRows, false)) {
        DropDraggedRows();
        return;
    }
    if (!wasHeld)
        return;
    // Comes before the narrowing below, which may scroll, and also brings m_press.row up to date
    // for it.
    auto cell = FindPressedCell(point);
    if (std::exchange(m_narrowsOnRelease, false) && m_press.row >= 0)
        SetFocusedRow(m_press.row);
    if (cell.row)
        ClickCell(cell, point, flags);
}

void CXTPReportControl::OnLButtonDblClk(UINT, CPoint point)
{
    if (m_headerRect.PtInRect(point)) {
        // The border of a column: as wide as what stands in it.
        if (auto* column = m_header->HitTestBorder(point)) {
            // Starts from the minimum width and grows with the rows in sight. Wider cells
            // elsewhere do not count, so a long list takes no longer than a short one.
            int width = column->GetMinWidth();
            for (auto& place : m_page.GetPlaces())
                CalcMaxItemWidth(column, m_rows.GetAt(place.row)->GetRecord(), width);
            column->SetAutoSize(FALSE);
            column->SetWidth(width);
            return;
        }
        // In the header the second click counts as another press, so quick clicks are not lost.
        m_header->OnLButtonDown(point);
        return;
    }
    // Neither click hit a row, and the receiver learns of it by a notification without row and
    // column.
    if (m_press.row < 0 && !HitTest(point)) {
        NotifyItem(NM_DBLCLK, nullptr, nullptr, nullptr, point);
        return;
    }
    auto cell = FindPressedCell(point); // as its first click
    if (!cell.row)
        return;
    Dispatch dispatch(*this);
    WindowGuard alive(this);
    int generation = m_generation;
    // A group row just folds or unfolds and sends no NM_DBLCLK.
    if (cell.row->IsGroupRow()) {
        cell.row->SetExpanded(!cell.row->IsExpanded());
        return;
    }
    if (cell.item) {
        XTP_REPORTRECORDITEM_CLICKARGS args { { this, cell.row, cell.column, cell.item, cell.rect }, point,
            cell.hyperlink, point };
        if (!cell.item->OnDblClick(&args) && alive && generation == m_generation)
            ToggleCheck(cell, point); // the second click on a box counts as well
    }
    if (alive && generation == m_generation)
        NotifyItem(NM_DBLCLK, cell.row, cell.item, cell.column, point, cell.hyperlink);
}

void CXTPReportControl::OnRButtonDown(UINT, CPoint point)
{
    WindowGuard alive(this);
    if (::GetFocus() != m_hWnd)
        SetFocus();
    if (!alive)
        return;
    auto cell = FindCell(point);
    // A row outside the selection becomes the selected one. Inside it the selection stays, so that
    // a menu can apply to all of its rows.
    if (cell.row && !cell.row->IsSelected())
        SetFocusedRow(cell.row->GetIndex());
    if (cell.row)
        m_focusedColumn = cell.column;
}

void CXTPReportControl::OnRButtonUp(UINT flags, CPoint point)
{
    WindowGuard alive(this);
    auto cell = FindCell(point);
    // Over the header the cell is empty, and the header supplies the column.
    auto* column = m_headerRect.PtInRect(point) ? m_header->HitTest(point) : cell.column;
    // Answered: the receiver showed its menu.
    if (!NotifyItem(NM_RCLICK, cell.row, cell.item, column, point, cell.hyperlink) && alive)
        CWnd::OnRButtonUp(flags, point);
}

void CXTPReportControl::OnRButtonDblClk(UINT, CPoint point)
{
    auto cell = FindCell(point);
    NotifyItem(NM_RDBLCLK, cell.row, cell.item, cell.column, point, cell.hyperlink);
}

void CXTPReportControl::OnMouseMove(UINT flags, CPoint point)
{
    // Windows sends one leave message per request, so OnMouseLeave clears the flag and the next
    // move asks again.
    if (!std::exchange(m_isTrackingMouse, true)) {
        TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
        ::TrackMouseEvent(&track);
    }
    // While a column is being dragged or sized, the header gets the moves alone.
    if (m_header->IsTracking()) {
        m_header->OnMouseMove(point);
        return;
    }
    m_header->SetHotColumn(
        m_headerRect.PtInRect(point) && ::GetCapture() != m_hWnd ? m_header->HitTest(point) : nullptr);
    // A drag starts after more than 4 pixels up or down; sideways movement cannot change the order
    // of rows. Virtual rows have no records to move.
    if (m_isDraggingRows
        || (m_press.isHeld && m_press.row >= 0 && m_allowsRowDrag && !IsVirtualMode()
            && std::abs(point.y - m_press.pointer.y) > HandTremor)) {
        TrackRowDrag(point);
        return;
    }
    if (auto cell = FindCell(point); cell.item) {
        Dispatch dispatch(*this);
        XTP_REPORTRECORDITEM_CLICKARGS args { { this, cell.row, cell.column, cell.item, cell.rect }, point,
            cell.hyperlink, point };
        cell.item->OnMouseMove(flags, point, &args);
    }
}

void CXTPReportControl::OnMouseLeave()
{
    m_isTrackingMouse = false;
    m_header->SetHotColumn(nullptr);
}

void CXTPReportControl::OnCancelMode()
{
    m_header->OnCancelMode();
    m_press.isHeld = false;
    // The drag is given up without moving anything, and the redraw removes the drop mark.
    if (std::exchange(m_isDraggingRows, false))
        RedrawControl();
    CWnd::OnCancelMode();
}

BOOL CXTPReportControl::OnSetCursor(CWnd* window, UINT hit, UINT message)
{
    if (window == this && hit == HTCLIENT) {
        CPoint point;
        ::GetCursorPos(&point);
        ScreenToClient(&point);
        UINT cursor = 0;
        if (m_headerRect.PtInRect(point))
            cursor = m_header->HitTestBorder(point) ? IDC_SIZEWE : 0;
        else if (FindCell(point).hyperlink >= 0)
            cursor = IDC_HAND;
        // TRUE ends the handling; otherwise the default would set the arrow of the window class
        // again.
        if (cursor) {
            ::SetCursor(LoadCursor(cursor));
            return TRUE;
        }
    }
    return CWnd::OnSetCursor(window, hit, message);
}

// ---- Dragging rows ----------------------------------------------------------------------------------------------

void CXTPReportControl::TrackRowDrag(CPoint point)
{
    m_isDraggingRows = true;
    // Beyond the area, each mouse move scrolls by one row toward the pointer.
    if (point.y < m_page.GetArea().top)
        SetTopRow(m_page.GetTopRow() - 1);
    else if (point.y >= m_page.GetArea().bottom)
        SetTopRow(m_page.GetTopRow() + 1);
    // Looked up after the scrolling, so that it fits the rows now in sight.
    int drop = m_page.FindGap(point.y, m_rows.GetCount());
    if (std::exchange(m_dropRow, drop) != drop)
        RedrawControl();
}

void CXTPReportControl::DropDraggedRows()
{
    // Reset first, so that the redraw and a later drag find no old mark.
    int drop = std::exchange(m_dropRow, -1);
    RedrawControl();
    std::vector<CXTPReportRecord*> moved;
    // Records are collected because the rows are replaced by the Populate below.
    for (auto* row : m_selected.GetAll()) {
        if (auto* record = row ? row->GetRecord() : nullptr)
            moved.push_back(record);
    }
    if (moved.empty() || drop < 0)
        return;
    // The list of the first record counts. Move skips records that belong to another one.
    auto* records = moved.front()->GetRecords();
    auto* rowThere = m_rows.GetAt(drop);
    auto* before = rowThere ? rowThere->GetRecord() : nullptr;
    // Below the last row of the same list, when there is none of it at that place.
    int position = before && before->GetRecords() == records ? before->GetIndex() : drop ? records->GetCount() : 0;
    // The position may count dragged records above it, and Move allows for them. The rows keep the
    // old order until they are built again.
    records->Move(position, moved);
    Populate();
    NoteRowsSeen(true);
}

// ---- Keys and focus ---------------------------------------------------------------------------------------------

void CXTPReportControl::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    WindowGuard alive(this);
    auto* row = GetFocusedRow();
    auto* column = GetFocusedColumn();
    auto* record = row ? row->GetRecord() : nullptr;
    XTP_NM_REPORTRECORDITEM notification {
        .row = row, .item = record ? record->GetItem(column) : nullptr, .column = column, .key = key
    };
    // The parent sees the key first. It can set it to 0 to swallow it or to another key, which is
    // then handled below.
    NotifyItem(NM_KEYDOWN, notification);
    if (!alive || !notification.key)
        return;
    // The handler may have built the rows anew, so the pointer is fetched again.
    row = GetFocusedRow();
    bool extends = ::GetKeyState(VK_SHIFT) < 0;
    bool hasControl = ::GetKeyState(VK_CONTROL) < 0;
    switch (notification.key) {
    case VK_UP:
        MoveFocus(m_focusedRow - 1, extends);
        break;
    case VK_DOWN:
        MoveFocus(m_focusedRow + 1, extends);
        break;
    case VK_PRIOR:
        MoveFocus(m_focusedRow - GetPageRows(), extends);
        break;
    case VK_NEXT:
        MoveFocus(m_focusedRow + GetPageRows(), extends);
        break;
    case VK_HOME:
        MoveFocus(0, extends);
        break;
    case VK_END:
        MoveFocus(m_rows.GetCount() - 1, extends);
        break;
    case VK_LEFT:
    case VK_RIGHT:
        // Right unfolds and Left folds. When the row has nothing to change that way, the same keys
        // scroll the columns.
        if (row && row->HasChildren() && row->IsExpanded() != (notification.key == VK_RIGHT))
            row->SetExpanded(notification.key == VK_RIGHT);
        else
            ScrollColumnsTo(m_scrollX + (notification.key == VK_RIGHT ? LineWidth : -LineWidth));
        break;
    case VK_SPACE:
        // Space toggles the first visible checkbox of the row, and the search ends there even if
        // that item refuses the change.
        if (row && row->GetRecord() && !row->IsGroupRow()) {
            for (int i = 0; i < m_columns.GetCount(); ++i) {
                auto* item = row->GetRecord()->GetItem(m_columns.GetAt(i));
                if (!item || !m_columns.GetAt(i)->IsVisible() || !item->IsCheckboxShown())
                    continue;
                Cell cell {
                    .row = row, .item = item, .column = m_columns.GetAt(i), .rect = row->GetItemRect(m_columns.GetAt(i))
                };
                CRect place = cell.rect;
                place.left += row->GetIndent(cell.column);
                // The center of the box is passed as the point, so the hit test in ToggleCheck
                // succeeds as for a click.
                ToggleCheck(cell, item->GetCheckBoxRect(place, cell.column).CenterPoint());
                break;
            }
        }
        break;
    case VK_F2:
        EditItem(row, column);
        break;
    case 'A':
        if (hasControl && !m_isSingleSelection)
            SelectRows(0, m_rows.GetCount() - 1);
        break;
    default:
        CWnd::OnKeyDown(key, repeat, flags);
    }
}

UINT CXTPReportControl::OnGetDlgCode()
{
    // In a dialog the arrow keys would otherwise move the focus to another control.
    return DLGC_WANTARROWS;
}

void CXTPReportControl::OnSetFocus(CWnd* old)
{
    CWnd::OnSetFocus(old);
    if (m_focusedRow < 0 && ::GetKeyState(VK_TAB) < 0) // the Tab key leads to a row
        SetFocusedRow(GetTopRowIndex());
    RedrawRow(m_focusedRow);
}

void CXTPReportControl::OnKillFocus(CWnd* next)
{
    CWnd::OnKillFocus(next);
    // The focused row is drawn again, since its look may depend on who has the focus.
    RedrawRow(m_focusedRow);
}

void CXTPReportControl::OnEnable(BOOL isEnabled)
{
    CWnd::OnEnable(isEnabled);
    RedrawControl();
}

BOOL CXTPReportControl::PreTranslateMessage(MSG* message)
{
    // The editor comes first, before a dialog can take keys such as Enter or Tab for itself.
    return m_editor.OnKey(*message) || CWnd::PreTranslateMessage(message);
}

// ---- Editing ----------------------------------------------------------------------------------------------------

BOOL CXTPReportControl::EditItem(CXTPReportRow* row, CXTPReportColumn* column)
{
    auto* record = row ? row->GetRecord() : nullptr;
    // The control, column and record must all allow editing; the item is asked below.
    if (!m_allowsEdit || !record || !column || !column->IsEditable() || !record->IsEditable())
        return FALSE;
    // A row out of sight has no rectangle for the editor, so it is scrolled in before the
    // rectangle is taken.
    EnsureVisible(row);
    XTP_REPORTRECORDITEM_ARGS args { this, row, column, record->GetItem(column), row->GetItemRect(column) };
    if (!args.item || !args.item->IsEditable() || args.item->IsCheckboxShown() || args.rect.IsRectEmpty())
        return FALSE;
    Dispatch dispatch(*this);
    args.item->OnBeginEdit(&args);
    // The item opens the editor itself and may decline, so the answer comes from the editor.
    return m_editor.IsOpen();
}

BOOL CXTPReportControl::OnCommand(WPARAM wParam, LPARAM lParam)
{
    auto* editor = m_editor.GetWindow();
    // A menu or accelerator command has no window in lParam. From the editor, the high word of
    // wParam is the notification code.
    if (lParam && editor && editor->m_hWnd == reinterpret_cast<HWND>(lParam)) {
        m_editor.OnNotification(HIWORD(wParam));
        return TRUE;
    }
    return CWnd::OnCommand(wParam, lParam);
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void CXTPReportControl::OnPaint()
{
    // Made even during an update, because it marks the window as painted; otherwise WM_PAINT would
    // come again at once. EndUpdate draws what was left out.
    CPaintDC dc(this);
    if (!m_updateDepth)
        OnDraw(&dc);
}

LRESULT CXTPReportControl::OnPrintClient(WPARAM wParam, LPARAM)
{
    // Draws into the sender's dc, whatever part of it is asked for.
    if (auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam)); dc)
        OnDraw(dc);
    return 0;
}

void CXTPReportControl::DrawRows(CDC* dc, const CRect& clip)
{
    auto& area = m_page.GetArea();
    auto saved = dc->SaveDC();
    // A last row that is cut off must not paint into the footer.
    dc->IntersectClipRect(area);
    int bottom = area.top;
    for (auto& place : m_page.GetPlaces()) {
        CRect rect { area.left, place.top, area.right, place.top + place.height };
        // Noted for rows outside the clip as well, since the filling below begins under the last
        // row.
        bottom = rect.bottom;
        if (rect.bottom <= clip.top || rect.top >= clip.bottom)
            continue;
        auto* row = m_rows.GetAt(place.row);
        // A row whose record was removed after the last Populate stays as a blank strip.
        if (row && (row->IsGroupRow() || row->GetRecord()))
            row->Draw(dc, rect);
        else
            dc->FillSolidRect(rect, m_paintManager->GetControlBackColor(this));
    }
    if (bottom < area.bottom)
        dc->FillSolidRect(
            area.left, bottom, area.Width(), area.bottom - bottom, m_paintManager->GetControlBackColor(this));
    if (m_rows.GetCount() == 0)
        m_paintManager->DrawNoItems(dc, area);
    if (m_isDraggingRows) {
        // The mark is two pixels high across the border: 99 to 101 for a row that begins at 100.
        // After the last row it lies under that row, or at the end of the area if the row is cut
        // off.
        CRect next = m_page.GetRect(m_dropRow);
        dc->FillSolidRect(area.left, (next.IsRectEmpty() ? std::min<int>(bottom, area.bottom) : next.top) - 1,
            area.Width(), 2, m_paintManager->m_highlightColor);
    }
    dc->RestoreDC(saved);
}

void CXTPReportControl::OnDraw(CDC* dc)
{
    // What has been painted is what the user can aim at, so the places are noted with the drawing.
    NoteRowsSeen(false);
    NoteColumnsSeen(false);
    CRect clip;
    dc->GetClipBox(clip);
    CRect part;
    // Parts that the clip does not touch are skipped.
    if (part.IntersectRect(clip, m_headerRect))
        m_header->Draw(dc, m_headerRect);
    if (part.IntersectRect(clip, m_page.GetArea()))
        DrawRows(dc, clip);
    if (part.IntersectRect(clip, m_footerRect))
        m_paintManager->FillFooter(dc, m_footerRect);
}

void CXTPReportControl::CalcMaxItemWidth(CXTPReportColumn* column, CXTPReportRecord* record, int& width)
{
    auto* item = record && column ? record->GetItem(column) : nullptr;
    if (!item)
        return;
    constexpr int Margins = 10;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, m_paintManager->GetTextFont());
    // The width is raised and never lowered, so one variable can go through many rows: a text of
    // 80 raises 60 to 90 and leaves 120 alone.
    width = std::max<int>(width, dc.GetTextExtent(item->GetCaption(column)).cx + Margins);
}

INT_PTR CXTPReportControl::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    // The signature is const but FindCell is not, hence the cast.
    auto& self = const_cast<CXTPReportControl&>(*this);
    constexpr int ColumnsPerRow = 1000; // tool ids
    if (m_headerRect.PtInRect(point)) {
        auto* column = m_header->HitTest(point);
        if (!column)
            return -1;
        CString text = column->GetTooltip();
        // Without a tooltip of its own, a column shows its caption, but just when that does not
        // fit into its width less 8 pixels.
        if (text.IsEmpty()) {
            CClientDC dc(nullptr);
            CContextObjHandler font(&dc, m_paintManager->GetCaptionFont());
            if (dc.GetTextExtent(column->GetCaption()).cx > column->GetWidth() - 8)
                text = column->GetCaption();
        }
        if (text.IsEmpty())
            return -1;
        CXTPToolTipContext::FillInToolInfo(info, this, column->GetRect(), column->GetIndex() + 1, text);
        return column->GetIndex() + 1;
    }
    auto cell = self.FindCell(point);
    if (!cell.item)
        return -1;
    CString text = cell.item->GetTooltip();
    if (text.IsEmpty()) {
        // Starts at 0, so the result is the width of this cell's text alone. The caption is shown
        // when it is wider than the cell.
        int width = 0;
        self.CalcMaxItemWidth(cell.column, cell.row->GetRecord(), width);
        if (width > cell.rect.Width())
            text = cell.item->GetCaption(cell.column);
    }
    if (text.IsEmpty())
        return -1;
    // Row 2 and column 3 give 3003. Adding 1 to the row makes the ids of cells start at 1000,
    // above the small numbers that the header columns use.
    INT_PTR id = static_cast<INT_PTR>(cell.row->GetIndex() + 1) * ColumnsPerRow + cell.column->GetIndex();
    CXTPToolTipContext::FillInToolInfo(info, this, cell.rect, id, text);
    return id;
}

// ---- Parts and settings -----------------------------------------------------------------------------------------

void CXTPReportControl::SetPaintManager(CXTPReportPaintManager* manager)
{
    // Setting the same manager again must not delete it.
    if (manager == m_paintManager.get())
        return;
    // The control owns the manager from now on, and null brings a default one back.
    m_paintManager.reset(manager ? manager : new CXTPReportPaintManager);
    AdjustLayout();
}

void CXTPReportControl::SetReportHeader(CXTPReportHeader* header)
{
    if (header == m_header.get())
        return;
    // Owned like the paint manager; null makes a new header over the same columns.
    if (header)
        m_header.reset(header);
    else
        m_header = std::make_unique<CXTPReportHeader>(this, &m_columns);
    AdjustLayout();
}

CXTPImageManager* CXTPReportControl::GetImageManager() const
{
    // Without images of its own the grid uses the common manager.
    return m_images ? m_images : XTPImageManager();
}

void CXTPReportControl::SetImageManager(CXTPImageManager* images)
{
    // The new reference is taken before the old one is given back, so setting the same manager
    // again cannot bring its count to 0 in between.
    if (images)
        images->AddRef();
    if (auto* old = std::exchange(m_images, images))
        old->Release();
    RedrawControl();
}

void CXTPReportControl::ShowHeader(BOOL show)
{
    m_showsHeader = show;
    AdjustLayout();
}

void CXTPReportControl::ShowFooter(BOOL show)
{
    m_showsFooter = show;
    AdjustLayout();
}

void CXTPReportControl::SetGridStyle(BOOL isVertical, int style)
{
    (isVertical ? m_verticalGrid : m_horizontalGrid) = style;
    RedrawControl();
}

void CXTPReportControl::EnablePreviewMode(BOOL on, int maximumLines)
{
    m_isPreviewMode = on;
    // The limit is kept in the paint manager, so one that is set later brings its own.
    m_paintManager->m_maximumPreviewLines = maximumLines;
    AdjustLayout();
}

void CXTPReportControl::ShowHorizontalScrollBar(BOOL on)
{
    m_hasHorizontalScroll = on;
    AdjustLayout();
}
