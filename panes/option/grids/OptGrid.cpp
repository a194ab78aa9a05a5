/*
 * Shows the calls or the puts of an option chain as a grid and turns clicks on its cells into
 * orders. The pane holds the rows, fields, scroll position and quotes; GetContent combines them
 * into what one cell shows, and painting, presses and trades start from that. A row is painted as
 * a background and lines first, then its cells, each one a quote, a computed value or a gap. A
 * trade takes two steps: the first click notes the content under it, and the double click goes on
 * only if the same content is still there.
 */
#include "panes/option/grids/OptGrid.h"

#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/orders/TradeMessages.h"
#include "libs/quotes/StockKeyPool.h"
#include "panes/option/grids/OptionOrders.h"
#include "panes/option/OptionModeData.h"
#include "panes/option/OptionValues.h"
#include "shell/IMainFrame.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/GridLook.h"
#include "ui/grid/QuoteCellDraw.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/quote/QuoteFields.h"
#include "util/SysParam.h"
#include "util/Values.h"

// A cell keeps within its own rectangle and leaves the grid lines alone, so that any one can be painted by itself.

IMPLEMENT_DYNAMIC(COptGrid, CGrid)

BEGIN_MESSAGE_MAP(COptGrid, CGrid)
ON_WM_SIZE()
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
END_MESSAGE_MAP()

namespace {

// Counts on the fields of the underlying having consecutive numbers: whatever lies between these
// two bounds is taken for one of them.
bool IsOfUnderlying(int field)
{
    return field >= market::FieldUnderlyingPrice && field <= market::FieldUnderlyingChangeRatio;
}

}

COptGrid::COptGrid(IOptionPane& pane, OptionControlId id)
    : m_pane(pane)
    , m_id(id)
{
    ResetScroll();
}

// The window is destroyed here, while the object is still a COptGrid, because messages sent during
// destruction would no longer reach its handlers from the base destructor. The pane must still
// exist at this point, as m_pane is a reference.
COptGrid::~COptGrid()
{
    if (GetSafeHwnd())
        DestroyWindow();
}

BOOL COptGrid::Create()
{
    // The same id names the child window and tells IsCallSide which side this is. The rectangle is
    // empty, so nothing shows until the grid is given a place.
    return CGrid::Create(CRect(), &m_pane.GetWnd(), m_id);
}

// ---- Columns

void COptGrid::SetColumns(const std::vector<CString>& titles, const std::vector<UINT>& widths)
{
    RemoveAllColumns();
    // The old index may not exist among the new columns.
    m_hotHeader = -1;
    // Stops at the shorter list: 12 titles with 10 widths give 10 columns. A width below
    // MinimumWidth is raised to it.
    for (std::size_t column = 0; column < std::min(titles.size(), widths.size()); ++column)
        AddColumn(titles[column], std::max(static_cast<int>(widths[column]), GridColumns::MinimumWidth));
    RecalcLayout();
    Invalidate();
}

std::vector<UINT> COptGrid::GetWidths() const
{
    std::vector<UINT> widths;
    for (auto& column : m_columns.all)
        widths.push_back(static_cast<UINT>(column.width));
    return widths;
}

void COptGrid::ResizeColumn(int column, int width)
{
    // A width that SetColumnWidth turns down is neither laid out nor saved.
    if (!SetColumnWidth(column, width))
        return;
    RecalcLayout();
    Invalidate();
    m_pane.SaveColumnWidths();
}

void COptGrid::ResetScroll()
{
    // Sets the counts alone. The column rectangles follow with the next RecalcLayout.
    m_columns.fixedCount = m_columns.firstScrolled = 0;
}

void COptGrid::ShiftColumns(bool isRight)
{
    SetLayoutMode(isRight ? GridFromRight : GridFromLeft);
    ScrollColumns(isRight ? GridPageRight : GridColumnLeft);
}

void COptGrid::SetLeftAligned(bool isLeftAligned)
{
    m_isLeftAligned = isLeftAligned;
    RecalcLayout();
}

void COptGrid::RecalcLayout()
{
    CGrid::RecalcLayout();
    // The test for no columns has to stand before back() below. Scrolled columns are left where
    // the base class put them.
    if (m_isLeftAligned || m_columns.all.empty() || m_columns.firstScrolled > 0)
        return;
    // Measured once, before anything moves. With the client ending at 500 and the last column at
    // 420, the room is 80 and all columns move right by 80, so the last one ends at the edge.
    auto room = GetClient().right - m_columns.all.back().rect.right;
    for (auto& column : m_columns.all) {
        if (room > 0 && m_columns.all.back().inView)
            column.rect.OffsetRect(room, 0);
    }
}

int COptGrid::GetTextHeight() const
{
    auto* font = GetFontOf(FontText);
    return font ? font->GetHeight() : 0;
}

CFontRef* COptGrid::GetFontOf(int kind) const
{
    auto* settings = m_pane.GetOptionData();
    return settings ? settings->GetFontRef(kind) : nullptr;
}

// The point is a copy, so converting it to client coordinates does not change the caller's.
std::optional<int> COptGrid::HitTestColumn(CPoint onScreen) const
{
    ScreenToClient(&onScreen);
    return HeaderHitTest(onScreen);
}

// Once all columns fit, none stays scrolled away.
void COptGrid::OnSize(UINT type, int width, int height)
{
    int sum = 0;
    for (auto& column : m_columns.all)
        sum += column.width;
    // A width of 0 tells nothing about the room, so it leaves the scroll position alone. Columns
    // of 60, 60 and 80 in a width of 240 all fit, and the first one comes back into view.
    if (width > 0 && sum <= width && m_columns.firstScrolled > 0) {
        m_columns.firstScrolled = 0;
        m_columns.mode = GridFromLeft;
        m_pane.SetFirstColumn(0);
    }
    CGrid::OnSize(type, width, height);
}

// ---- What stands where

const std::vector<OptionRow*>* COptGrid::GetPageRows() const
{
    // The result points into the pane's page, so it is fetched anew for each use and not kept.
    auto* page = m_pane.GetPage();
    return page ? &page->GetSide(IsCallSide()) : nullptr;
}

bool COptGrid::HasRow(int row) const
{
    auto top = m_pane.GetScrollTop();
    return top >= 0 && row >= 0 && top + row < m_pane.GetRowCount();
}

std::optional<COptGrid::Content> COptGrid::GetContent(int row, int column) const
{
    auto* rows = HasRow(row) ? GetPageRows() : nullptr;
    if (!rows)
        return {};
    auto line = m_pane.GetScrollTop() + row;
    auto pageRow = m_pane.IsTransposed() ? column : line;
    auto place = m_pane.IsTransposed() ? line : column;
    auto& fields = m_pane.GetColumnIDs();
    // HasRow has checked the line against the pane's row count only, so both indices are checked
    // against the lists they go into.
    if (place < 0 || place >= std::ssize(fields) || pageRow < 0 || pageRow >= std::ssize(*rows))
        return {};
    Content content { (*rows)[pageRow], pageRow, fields[place] };
    // Computed columns have content on the put side alone, so on the call side they are gaps.
    // OfferArbitrage builds on this when it takes the content's key for the put.
    if (!content.row || !content.row->HasContract() || (IsComputedColumn(content.field) && IsCallSide()))
        return {};
    content.key = m_pane.GetContractPool().GetPoolStockKey(content.row->symbol);
    return content;
}

void COptGrid::RepaintField(int row, int field)
{
    auto& fields = m_pane.GetColumnIDs();
    for (int place = 0; place < std::ssize(fields); ++place) {
        if (fields[place] != field)
            continue;
        auto top = m_pane.GetScrollTop();
        if (m_pane.IsTransposed())
            InvalidateCell(place - top, row);
        else
            InvalidateCell(row - top, place);
    }
}

// ---- Painting

COLORREF COptGrid::GetRowColor(int row) const
{
    // The row is a line on the screen and not of the page, so the stripes stay in place while the
    // contents scroll.
    return m_colorSet->GetColor(row % 2 == 0 ? ColorEvenRow : ColorGridBackground);
}

void COptGrid::DrawBackground(CDC* dc, const CRect& clip)
{
    if (m_colorSet)
        dc->FillSolidRect(&clip, m_colorSet->GetColor(ColorGridBackground));
}

void COptGrid::DrawHeaderCell(int column, const CRect& cell, CDC* dc)
{
    auto* font = GetFontOf(FontText);
    if (!font || !m_colorSet)
        return;
    GridHeading heading { .title = m_columns[column].title,
        .font = font,
        .isHot = column == m_hotHeader,
        .isPressed = m_columns[column].pressed };
    // Transposed, the columns are contracts and none can carry the sort mark. Otherwise it goes to
    // the heading whose side and field are those of the pane's sort.
    auto sort = m_pane.GetSort();
    auto& fields = m_pane.GetColumnIDs();
    if (!m_pane.IsTransposed() && sort.isCall == IsCallSide() && column < std::ssize(fields)
        && fields[column] == sort.field && sort.state != OptionSort::Unsorted)
        heading.sortMark = sort.state == OptionSort::Ascending ? SortMarkAscending : SortMarkDescending;
    DrawGridHeading(dc, *m_colorSet, cell, heading);
}

void COptGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    if (!m_colorSet || !HasRow(row))
        return;
    // The fill has to come first, since it would cover the lines and the cells.
    dc->FillSolidRect(&rowRect, GetRowColor(row));
    DrawGridLines(dc, m_columns, rowRect, row);
    CGrid::DrawGridRow(row, rowRect, dc);
}

void COptGrid::RedrawCells(std::span<const GridCell> cells, CDC* dc)
{
    auto* font = GetFontOf(FontDigit);
    // At least one cell is needed, since front() is undefined on an empty span.
    if (!m_colorSet || !font || !HasRow(cells.front().row))
        return;
    CContextObjHandler<CFont> ofMostCells(dc, font->GetFont());
    for (auto& cell : cells)
        DrawGridCell(cell.row, cell.column, cell.rect, dc);
}

void COptGrid::DrawGridCell(int row, int column, const CRect& rect, CDC* dc)
{
    GridCell cell { row, column, rect };
    // A gap is filled as well: RedrawCells comes here without DrawGridRow, so old content would
    // otherwise remain.
    auto content = GetContent(row, column);
    if (!content)
        DrawRowBackground(dc, cell);
    else if (IsComputedColumn(content->field))
        DrawComputed(dc, *content, cell);
    else
        DrawQuote(dc, *content, cell);
}

void COptGrid::DrawQuote(CDC* dc, const Content& content, const GridCell& cell)
{
    auto* buffer = m_pane.GetRowBuffer(IsCallSide());
    CString underlying;
    // Fields of the underlying are read from its own key in the spot pool. If there is no
    // underlying or no key for it, the contract's key serves instead.
    if (IsOfUnderlying(content.field))
        GetUnderlyingId(content.key, underlying);
    auto* spot = underlying.IsEmpty() ? nullptr : m_pane.GetSpotPool().GetPoolStockKey(underlying);
    // The buffer is addressed by the row's own index and not by its position on the page. Without
    // a buffer the item is null.
    DrawContent(dc, cell,
        { content.field, content.row->symbol.Std(), spot ? spot : content.key, buffer,
            buffer ? buffer->FindCell(content.row->index, content.field) : nullptr });
}

void COptGrid::DrawComputed(CDC* dc, const Content& content, const GridCell& cell)
{
    auto computed = m_pane.GetComputedValue(content.pageRow, content.field);
    // Two kinds of nothing are kept apart: no computed entry leaves the cell blank, while an entry
    // without a value shows "--". A value of 12.34 shows as "12.3".
    if (!computed)
        return DrawRowBackground(dc, cell);
    CQuoteDataItem item;
    item.text = computed->value ? CString(FormatText("%.1f", *computed->value)) : CString("--");
    item.changed = item.highlight = computed->isChanged;
    DrawContent(dc, cell, { .key = content.key, .item = &item }, ColorPlain);
}

void COptGrid::DrawRowBackground(CDC* dc, const GridCell& cell)
{
    dc->FillSolidRect(GetInsideOfCell(cell, GetClient().right), GetRowColor(cell.row));
}

void COptGrid::DrawContent(CDC* dc, const GridCell& cell, const QuoteCellSource& source, int colorId)
{
    QuoteCellStyle style { .font = GetFontOf(FontDigit),
        .changeMark = GridParameters().GetShowDataUpdateBkClr(),
        .textColorId = colorId,
        .showsPriceMarker = true,
        .showsTriangle = true,
        .showsTrial = IsShowingSimQuote(source.key) };
    auto inside = GetInsideOfCell(cell, GetClient().right);
    // One fill for a cell is most of what it costs.
    if (style.changeMark == ChangeMarkFill && IsMarkedAsChanged(source.item)) {
        FillCellBackground(dc, m_colorSet, inside);
        // The mark is on the screen already, so DrawQuoteCell is told not to draw it again.
        style.changeMark = ChangeMarkNone;
    } else
        DrawRowBackground(dc, cell);
    // For a cell from 20 to 40 the text gets 21 to 38. Sideways it keeps to the inside of the
    // cell, less the margin at the right.
    CRect text(inside.left, cell.rect.top + 1, inside.right - GridTextMargin, cell.rect.bottom - 2);
    DrawQuoteCell(dc, *m_colorSet, inside, text, source, style);
}

// ---- Orders

bool COptGrid::OfferToTrade(const GridCell& cell, bool onlyAsks)
{
    auto content = GetContent(cell.row, cell.column);
    auto* frame = GetMainFrameOf(this);
    if (!content || !content->key || !frame)
        return false;
    if (IsComputedColumn(content->field))
        return OfferArbitrage(*content, onlyAsks);
    // Copied, because the row belongs to the page, which may be replaced during the call to the
    // frame.
    auto symbol = content->row->symbol;
    // The quote kept since the first click is used for a trade, and the current key when only
    // asking or when none was kept. The local holds it until the call is over, even if the grid
    // goes away.
    auto pressed = onlyAsks ? nullptr : m_pressed.Take();
    // The frame may run code that destroys this window, so m_pane is touched afterwards only if
    // the guard still says it is alive.
    WindowGuard alive(this);
    if (!frame->FillTradePaneFromQuote(pressed ? pressed.get() : content->key, content->field, onlyAsks))
        return false;
    if (alive && !onlyAsks)
        m_pane.PassSymbol(symbol);
    return true;
}

// Its three orders wait together for the user to send them.
bool COptGrid::OfferArbitrage(const Content& content, bool onlyAsks)
{
    auto computed = m_pane.GetComputedValue(content.pageRow, content.field);
    auto& calls = m_pane.GetPage()->calls;
    if ((content.field != ColumnLongSpread && content.field != ColumnShortSpread) || !computed || !computed->value
        || content.pageRow >= std::ssize(calls))
        return false;
    auto* frame = GetMainFrameOf(this);
    // The frame is first asked about the put alone. Its answer is final for a mere question, and a
    // refusal ends the trade too.
    if (bool isOffered = frame->FillTradePaneFromQuote(content.key, market::FieldPrice, true); onlyAsks || !isOffered)
        return isOffered;
    // The content's key is the put, so the call is taken from the same row of the page, and the
    // futures from the same month.
    auto* call = m_pane.GetContractPool().GetPoolStockKey(calls[content.pageRow]->symbol);
    CStockKey futures;
    if (!call || !futures.Setup(GetFuturesOfMonth(m_pane.GetFuturesSymbol(), content.row->month)))
        return false;
    auto legs = MakeArbitrageOrders(content.field, *call, *content.key, futures);
    COrderArray orders;
    for (auto& leg : legs)
        orders.Add(&leg);
    // SendMessage returns only once the message is handled, so the address of a local array can be
    // passed. Without legs nothing is sent.
    return !legs.empty()
        && frame->GetWnd()->SendMessage(
            WM_TRADE_ACTION, static_cast<WPARAM>(ActionAddListToBucket), reinterpret_cast<LPARAM>(&orders));
}

// ---- Mouse

BOOL COptGrid::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    // This runs with the mouse movements, so it only asks and never trades. TRUE ends the
    // handling, which keeps the base class from setting its own cursor.
    auto cell = HitTest(GetMousePoint());
    return (cell && OfferToTrade(*cell, true)) || CGrid::OnSetCursor(window, hitTest, message);
}

void COptGrid::SetHotHeader(int column)
{
    if (column == m_hotHeader)
        return;
    // exchange stores the new index and yields the old one: going from 2 to 5 repaints headings 2
    // and 5.
    for (auto each : { std::exchange(m_hotHeader, column), column })
        InvalidateRect(GetColumnRect(each));
}

void COptGrid::OnMouseMove(UINT flags, CPoint point)
{
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = GetSafeHwnd() };
    TrackMouseEvent(&track);
    // While a column is being resized the hot heading stays as it is, even if the mouse crosses
    // others.
    if (!IsResizeActive())
        SetHotHeader(HeaderHitTest(point).value_or(-1));
    CGrid::OnMouseMove(flags, point);
}

void COptGrid::OnMouseLeave()
{
    SetHotHeader(-1);
}

void COptGrid::NotePressed(const std::optional<GridCell>& cell)
{
    auto content = cell ? GetContent(cell->row, cell->column) : std::nullopt;
    // A press on a gap or outside the cells clears what was noted before, so an older press cannot
    // be traded.
    m_pressed = content ? PressedQuote(content->row->symbol, content->field, content->key) : PressedQuote();
}

bool COptGrid::IsPressed(const GridCell& cell) const
{
    auto content = GetContent(cell.row, cell.column);
    return content && m_pressed.Is(content->row->symbol, content->field);
}

void COptGrid::OnLButtonDown(UINT flags, CPoint point)
{
    // Noted before the focus moves, since the handlers of that may change the contents or even
    // destroy this window, which the guard below is for.
    NotePressed(HitTest(point));
    WindowGuard alive(this);
    GetParent()->SetFocus();
    if (alive)
        CGrid::OnLButtonDown(flags, point);
}

void COptGrid::OnLButtonUp(UINT flags, CPoint point)
{
    WindowGuard alive(this);
    CGrid::OnLButtonUp(flags, point);
    if (alive)
        ReleaseHeaderPress();
}

void COptGrid::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (auto cell = HitTest(point)) {
        // Windows sends this in place of a second button-down message, so m_pressed still holds
        // the first click. If rows have moved in between and another contract is under the mouse,
        // nothing is offered.
        if (IsPressed(*cell))
            OfferToTrade(*cell, false);
    } else
        CGrid::OnLButtonDblClk(flags, point);
}
