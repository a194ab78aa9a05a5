/*
 * Spreads one table of rows over several grids and keeps their first rows, cursor, columns and
 * places in step. The first row on screen, the first scrolled column and the alignment live in the
 * pane's settings, while the number of rows per grid comes from Fit. So Create comes first, then
 * Fit, then Arrange, which places the windows and ends in Sync. Scrolling and cursor moves write
 * the new first row through MoveScreen, subscribe if it changed, and let Sync hand the result to
 * the grids and the scroll bar.
 */
#include "panes/quote/QuoteGridBlock.h"

#include "panes/quote/QuoteColumns.h"
#include "panes/quote/QuoteCommands.h"
#include "panes/quote/QuoteCursorKeys.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteTablePane.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"
#include "util/Services.h"
#include "util/SysParam.h"

#include <numeric>

CQuoteGridBlock::CQuoteGridBlock(
    CWnd& window, IQuoteTablePane& pane, CQuoteRowTable& rows, const CQuoteColumns& columns)
    : m_window(window)
    , m_pane(pane)
    , m_rows(rows)
    , m_columns(columns)
{
}

CQuoteGridBlock::~CQuoteGridBlock() = default;

// ---- The grids

void CQuoteGridBlock::Create(const std::unique_ptr<CStockList>* list)
{
    // The old windows go first, as the new ones take the same ids. Without settings the loop does
    // not run and the block stays empty.
    Destroy();
    auto* settings = m_pane.GetQuoteModeData();
    for (int index = 0; settings && index < settings->GetRow() * settings->GetColumn(); ++index) {
        auto grid = std::make_unique<CQuoteGrid>(m_pane);
        // One window that fails takes the others with it, so the block has either the full number
        // of grids or none.
        if (!grid->Create(&m_window, ID_QUOTE_FIRSTGRID + static_cast<UINT>(index)))
            return Destroy();
        grid->SetListHolder(list);
        m_grids.push_back(std::move(grid));
    }
}

void CQuoteGridBlock::Destroy()
{
    // The member is emptied before the first window goes, so whatever calls back in meanwhile
    // finds a count of 0. The grids themselves live until the loop ends.
    for (auto& grid : std::exchange(m_grids, {}))
        grid->DestroyWindow();
}

CQuoteGrid* CQuoteGridBlock::GetGrid(int index) const
{
    // Callers count on null here: RepaintFields passes the index on without a check, even when the
    // row is on no grid.
    return index >= 0 && index < GetCount() ? m_grids[index].get() : nullptr;
}

void CQuoteGridBlock::SetRowTextHeight(int height)
{
    for (auto& grid : m_grids)
        grid->SetRowTextHeight(height);
}

void CQuoteGridBlock::ApplyColors(CColorSet* colors)
{
    for (auto& grid : m_grids)
        grid->SetColorSet(colors);
    // The grids take null as well, but the controls need a real color set and keep what they have.
    if (colors)
        m_controls.ApplyColors(*colors);
}

void CQuoteGridBlock::EnableServerTime(bool isEnabled)
{
    for (auto& grid : m_grids)
        grid->EnableServerTime(isEnabled);
}

void CQuoteGridBlock::SetResizing(bool isResizing)
{
    m_isResizing = isResizing;
    for (auto& grid : m_grids)
        grid->SetResizeActive(isResizing);
}

void CQuoteGridBlock::Redraw()
{
    for (auto& grid : m_grids)
        grid->Invalidate(FALSE);
}

// ---- Which rows are on screen

QuotePaging CQuoteGridBlock::GetPaging() const
{
    auto* settings = m_pane.GetQuoteModeData();
    // Hidden headings stand behind all symbols.
    auto rowCount = settings && settings->GetShowSubTitle() ? m_rows.GetCount() : m_rows.GetSymbolRowCount();
    // With 40 symbols and 3 headings this is 43 while headings are shown and 40 while they are
    // hidden.
    return { m_rowsPerGrid, GetCount(), rowCount };
}

int CQuoteGridBlock::GetScreenStart() const
{
    auto* settings = m_pane.GetQuoteModeData();
    return settings ? settings->GetScreenStart() : 0;
}

std::span<const CQuoteRowEntry> CQuoteGridBlock::GetScreenRows() const
{
    auto start = GetScreenStart();
    auto paging = GetPaging();
    // The last screen may be short: with 43 rows, 20 to a screen and a start of 30, min(20, 13)
    // gives 13.
    return m_rows.GetRange(start, std::min(paging.GetRowsPerScreen(), paging.rowCount - start));
}

int CQuoteGridBlock::FindScreenRow(int listIndex) const
{
    auto rows = GetScreenRows();
    auto found = std::ranges::find(rows, listIndex, &CQuoteRowEntry::listIndex);
    // The distance is taken from the start of the whole table, not of the screen: a match on the
    // fourth line of a screen that starts at 30 gives 33. This needs the span to point into the
    // entries themselves.
    return found == rows.end() ? -1 : static_cast<int>(&*found - m_rows.GetEntries().data());
}

int CQuoteGridBlock::GetActiveGridForCursor() const
{
    return GetPaging().GetGridOfRow(m_rows.GetCursorRow(), GetScreenStart());
}

// ---- Scrolling

bool CQuoteGridBlock::MoveScreen(int start)
{
    // Needs settings, which callers check. The old start has to be compared before the new one is
    // stored, or no move would be noticed.
    start = GetPaging().ClampScreenStart(start);
    auto hasMoved = start != GetScreenStart();
    m_pane.GetQuoteModeData()->SetScreenStart(start);
    return hasMoved;
}

void CQuoteGridBlock::ScrollTo(int start)
{
    if (!m_pane.GetQuoteModeData())
        return;
    if (MoveScreen(start))
        m_pane.SubscribeVisibleRows();
    // Runs even if the start stayed the same, for the cursor may have moved within the screen.
    Sync();
}

void CQuoteGridBlock::Scroll(UINT code, int thumb)
{
    auto* settings = m_pane.GetQuoteModeData();
    // While a column border is dragged, scroll requests are dropped.
    if (!settings || m_isResizing)
        return;
    if (auto start = GetPaging().Scroll(GetScreenStart(), code, thumb, settings->GetCycleMode()))
        ScrollTo(*start);
}

void CQuoteGridBlock::ShowPageOfCursor()
{
    ScrollTo(GetPaging().GetScreenStartFor(m_rows.GetCursorRow(), GetScreenStart()));
}

void CQuoteGridBlock::StartAtPageOfCursor()
{
    // Only stores the start: nothing is subscribed, and the grids keep their old first rows until
    // the next Sync.
    m_pane.GetQuoteModeData()->SetScreenStart(GetPaging().GetScreenStartFor(m_rows.GetCursorRow(), GetScreenStart()));
}

void CQuoteGridBlock::ShowCursor()
{
    if (m_rows.GetCursorRow() == GetScreenStart() + GetPaging().GetRowsPerScreen())
        ScrollTo(GetScreenStart() + 1);
    else if (GetActiveGridForCursor() < 0)
        ShowPageOfCursor();
    Sync();
}

void CQuoteGridBlock::MoveCursor(UINT key)
{
    auto paging = GetPaging();
    auto start = GetScreenStart();
    // Has to be read before the cursor moves, as it decides below between following it line by
    // line and jumping to its page.
    auto wasOnScreen = GetActiveGridForCursor() >= 0;
    auto target = QuoteCursorKeys(paging, GetGeometry(), start).GetRowAfter(key, m_rows.GetCursorRow());
    auto row = target;
    // Headings cannot hold the cursor, so the search goes on upwards for the up key and downwards
    // for others. It may run off either end, to -1 or the row count; the table then settles the
    // row, which is why it is read back.
    for (auto step = key == VK_UP ? -1 : 1; row >= 0 && row < m_rows.GetCount() && !m_rows.GetSymbolRow(row);)
        row += step;
    m_rows.MoveCursor(row);
    row = m_rows.GetCursorRow();
    if (key == VK_PRIOR || (key == VK_NEXT && m_rows.HasCursorMoved()))
        ScrollTo(std::min(row, target)); // with a heading that stands above it
    else if (wasOnScreen)
        ScrollTo(std::max(std::min({ start, row, target }), row - paging.GetRowsPerScreen() + 1));
    else
        ShowPageOfCursor();
}

bool CQuoteGridBlock::SelectRow(UINT gridId, int row)
{
    // An id below the first one turns negative in the cast, and GetGrid answers it with null.
    auto* grid = GetGrid(static_cast<int>(gridId - ID_QUOTE_FIRSTGRID));
    // The row counts from the top of its grid. Blank lines below the table are refused, and so are
    // hidden headings, which lie past this count.
    if (!grid || row < 0 || grid->GetTopRow() + row >= GetPaging().rowCount)
        return false;
    m_rows.MoveCursor(grid->GetTopRow() + row);
    Sync();
    return true;
}

bool CQuoteGridBlock::SyncSelectionToActiveSymbol()
{
    auto* settings = m_pane.GetQuoteModeData();
    CString symbol;
    // Also false when there are no settings or they have no active symbol; the cursor is then left
    // alone.
    return settings && settings->GetActiveSymbol(symbol) && m_rows.PlaceCursorOn(symbol);
}

bool CQuoteGridBlock::GoToSeenCursor()
{
    auto& seen = m_cursorSymbol.GetSeen();
    // Symbols are compared, not row numbers, so the cursor moves only if it stands on something
    // other than what was seen.
    return seen == m_rows.GetCursorSymbol() || m_rows.PlaceCursorOn(seen);
}

void CQuoteGridBlock::Sync()
{
    m_cursorSymbol.Show(m_rows.GetCursorSymbol());
    if (IsLedByUser())
        m_cursorSymbol.Settle();
    auto gridOfCursor = GetActiveGridForCursor();
    // Tops follow one another by the rows per grid: a start of 40 with 20 rows gives 40, 60 and
    // 80. Setters for top and cursor row are called only on a change.
    for (int index = 0, top = GetScreenStart(); auto& grid : m_grids) {
        if (grid->GetTopRow() != top)
            grid->SetTopRow(top);
        auto hasCursor = index++ == gridOfCursor;
        grid->SetCursorShown(hasCursor);
        if (auto row = hasCursor ? m_rows.GetCursorRow() - top : -1; row != grid->GetCursorRow())
            grid->SetCursorRow(row);
        top += m_rowsPerGrid;
    }
    m_controls.ShowPosition(GetPaging(), GetScreenStart());
}

// ---- What the grids take over

void CQuoteGridBlock::Configure()
{
    // Titles come after the columns they belong to.
    BuildColumns();
    ShowTitleLevel();
    ShowRows();
}

void CQuoteGridBlock::ShowRows()
{
    auto count = GetPaging().rowCount;
    for (auto& grid : m_grids) {
        // The grids share the same entries and count; the part that one shows follows from the top
        // row that Sync gives it.
        grid->SetRows(m_rows.GetEntries(), count);
        grid->SetRowCount(count);
        grid->SetShowSubTitleRows(m_pane.GetQuoteModeData()->GetShowSubTitle() != 0);
    }
    Redraw();
}

void CQuoteGridBlock::BuildColumns()
{
    auto& settings = *m_pane.GetQuoteModeData();
    // A rebuild drops the alignment that a shift to the right has left behind, but keeps the first
    // scrolled column from the settings.
    settings.SetGridAlign(CQuoteModeData::AlignFromFirst);
    CUIntArray widths;
    for (auto width : settings.GetColumnWidths())
        widths.Add(width);
    for (auto& grid : m_grids) {
        grid->ShowHeader(settings.GetShowHeader() != 0);
        grid->BuildColumns(widths);
        grid->SetFixedColumnCount(m_columns.GetFrozenCount());
        grid->SetAlign(settings.GetGridAlign());
        grid->SetFirstScrollColumn(settings.GetFirstCol());
    }
}

void CQuoteGridBlock::ShowColumnWidths()
{
    // Unlike BuildColumns, this keeps the columns and the current alignment, and only resends
    // widths and position.
    auto& settings = *m_pane.GetQuoteModeData();
    for (auto& grid : m_grids) {
        for (int column = 0; auto width : settings.GetColumnWidths())
            grid->SetColumnWidth(column++, static_cast<int>(width));
        grid->SetAlign(settings.GetGridAlign());
        grid->SetFirstScrollColumn(settings.GetFirstCol());
    }
}

void CQuoteGridBlock::ShowTitleLevel()
{
    for (auto& grid : m_grids) {
        grid->SetTitleLevel(m_columns.GetLevel());
        grid->RefreshColumnTitles(m_columns.GetLevel());
    }
    Redraw();
}

void CQuoteGridBlock::RepaintFields(int row, std::span<const int> fields)
{
    // Takes a row of the table. Off screen there is no grid and the loop ends at once; otherwise
    // it runs through all columns, as a field may stand in more than one.
    auto* grid = GetGrid(GetPaging().GetGridOfRow(row, GetScreenStart()));
    for (int column = 0; grid && column < m_columns.GetCount(); ++column) {
        if (std::ranges::find(fields, m_columns.GetField(column)) != fields.end())
            grid->RepaintCell(row - grid->GetTopRow(), column);
    }
}

void CQuoteGridBlock::RepaintColumns(int field)
{
    for (int column = 0; column < m_columns.GetCount(); ++column) {
        if (m_columns.GetField(column) != field)
            continue;
        for (auto& grid : m_grids)
            grid->InvalidateColumnRows(column);
    }
}

void CQuoteGridBlock::RepaintField(int field, const std::function<bool(const CString& symbol)>& isChanged)
{
    for (int row = GetScreenStart(), end = row + GetPaging().GetRowsPerScreen(); row < end; ++row) {
        // The predicate is asked only about symbols on screen. The span of one covers the
        // parameter itself, which outlives the call.
        if (auto* entry = m_rows.GetSymbolRow(row); entry && isChanged(entry->code))
            RepaintFields(row, { &field, 1 });
    }
}

// ---- Places

bool CQuoteGridBlock::Fit(const CRect& area)
{
    m_area = area;
    auto gridHeight = QuotePaneGeometry::GetGridHeight(area.Height(), m_pane.GetQuoteModeData()->GetRow());
    // The first grid measures for the rest, so Create must have succeeded. An area without height
    // gives 0 rows.
    auto rowsPerGrid = gridHeight > 0 ? m_grids.front()->GetVisibleRowCount(gridHeight) : 0;
    auto hasOtherHeight = std::exchange(m_rowsPerGrid, rowsPerGrid) != rowsPerGrid;
    // MoveScreen stands first so that it is not skipped: the start must be clamped to the new
    // number of rows even if that alone already makes the answer true.
    return MoveScreen(GetScreenStart()) || hasOtherHeight;
}

QuotePaneGeometry CQuoteGridBlock::GetGeometry() const
{
    auto* settings = m_pane.GetQuoteModeData();
    if (!settings || m_grids.empty())
        return {};
    return {
        .area = m_area,
        .blockRows = settings->GetRow(),
        .blockColumns = settings->GetColumn(),
        .isRowMajor = settings->GetBlockOrder() != 0,
        .headerHeight = m_grids.front()->GetHeaderHeight(),
        .isCompact = IsMainFrameDispMode2(&m_window),
        .hasScrollBar = GetPaging().NeedsVScroll(),
        .hasArrows = AreColumnsCut(),
        .hasSortButton = settings->GetShowSubTitle() && m_rows.GetSectionCount() > 0,
    };
}

void CQuoteGridBlock::Arrange()
{
    auto geometry = GetGeometry();
    // Columns that were shifted out of view come back once all fit: no arrow would bring them.
    if (auto& settings = *m_pane.GetQuoteModeData();
        !geometry.hasArrows && settings.GetFirstCol() > m_columns.GetFrozenCount()) {
        // The geometry taken above still holds, because it does not depend on the first column.
        settings.SetFirstCol(m_columns.GetFrozenCount());
        Configure();
    }
    m_controls.Place(geometry);
    for (int blockRow = 0; blockRow < geometry.blockRows; ++blockRow) {
        for (int blockColumn = 0; blockColumn < geometry.blockColumns; ++blockColumn) {
            if (auto* grid = GetGrid(geometry.GetGridIndex(blockRow, blockColumn))) {
                grid->MoveWindow(geometry.GetGridRect(blockRow, blockColumn));
                grid->Layout();
            }
        }
    }
    Redraw();
    Sync();
    // Comes last, since it reads the column places and header width that the layout has just set.
    m_controls.EnableArrows(FindHiddenColumns());
}

void CQuoteGridBlock::DrawSeparators(CDC& dc, const CColorSet& colors) const
{
    constexpr int SeparatorColor = 0, CompactSeparatorColor = 2;
    // Grids with lines of their own need none.
    if (auto* parameters = Services().GetSysParam(); parameters && parameters->GetGridLineType() != 0)
        return;
    auto geometry = GetGeometry();
    auto area = geometry.GetGridArea();
    auto color = colors.GetColor(geometry.isCompact ? CompactSeparatorColor : SeparatorColor);
    // Lines stand only between blocks: two block rows get one line, a single one gets none.
    for (int blockRow = 0; blockRow < geometry.blockRows - 1; ++blockRow)
        dc.FillSolidRect(area.left, geometry.GetGridRect(blockRow, 0).bottom + 1, area.Width(), 1, color);
    for (int blockColumn = 0; blockColumn < geometry.blockColumns - 1; ++blockColumn)
        dc.FillSolidRect(geometry.GetGridRect(0, blockColumn).right + 1, area.top, 1, area.Height(), color);
}

bool CQuoteGridBlock::AreColumnsCut() const
{
    constexpr int GridGap = 2;
    auto& settings = *m_pane.GetQuoteModeData();
    auto& widths = settings.GetColumnWidths();
    // A width of 1000 for two block columns leaves 498 each, less the strip of a scroll bar if
    // there is one. Both callers rule out an empty block first, as this divides by the number of
    // block columns.
    auto room = m_area.Width() / settings.GetColumn() - GridGap;
    if (GetPaging().NeedsVScroll())
        room -= QuotePaneGeometry::StripWidth;
    return std::accumulate(widths.begin(), widths.end(), std::int64_t()) > room;
}

bool CQuoteGridBlock::ShiftColumns(bool isForward)
{
    if (m_grids.empty() || !AreColumnsCut())
        return false;
    auto& settings = *m_pane.GetQuoteModeData();
    // The alignment must reach a grid before it scrolls. Forward goes by a page and lines up the
    // last column; backward goes by one column.
    settings.SetGridAlign(isForward ? CQuoteModeData::AlignFromLast : CQuoteModeData::AlignFromFirst);
    for (auto& grid : m_grids) {
        grid->SetAlign(settings.GetGridAlign());
        grid->ScrollColumns(isForward ? GridPageRight : GridColumnLeft);
    }
    // The grids scroll alike, so the first one speaks for them. Stored here, the position outlasts
    // a rebuild of the columns.
    settings.SetFirstCol(m_grids.front()->GetFirstScrollColumn());
    m_controls.EnableArrows(FindHiddenColumns());
    return true;
}

HiddenColumns CQuoteGridBlock::FindHiddenColumns() const
{
    auto* grid = GetGrid(0);
    auto frozen = m_columns.GetFrozenCount(), first = grid ? grid->GetFirstScrollColumn() : 0;
    GridColumn column;
    if (!grid || grid->GetColumnCount() <= frozen + 1 || !grid->GetColumnInfo(first, column))
        return {};
    CUIntArray widths;
    grid->GetColumnWidths(widths);
    auto frozenWidth = std::accumulate(widths.begin(), widths.begin() + frozen, 0);
    auto laterWidth = std::accumulate(widths.begin() + first + 1, widths.end(), 0);
    auto room = grid->GetHeaderRect().Width();
    // With 80 frozen, a column of width 60 whose right edge is at 130 begins at 70 and is partly
    // covered. That counts only if it could be shown whole: 80 + 60 must be less than the room.
    auto isPartlyCovered = column.rect.right - column.width < frozenWidth && frozenWidth + column.width < room;
    // The first scrolled column is already within its right edge, so only later widths are added:
    // 130 + 60 in a room of 190 hides nothing on the right.
    return { first > frozen || isPartlyCovered, column.rect.right + laterWidth > room };
}
