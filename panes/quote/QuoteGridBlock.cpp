#include "panes/quote/QuoteGridBlock.h"

#include "panes/quote/QuoteColumns.h"
#include "panes/quote/QuoteCommands.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteTablePane.h"
#include "shell/IMainFrame.h"

#include <numeric>

CQuoteGridBlock::CQuoteGridBlock(
    CWnd& window, IQuoteTablePane& pane, const CQuoteRowTable& rows, const CQuoteColumns& columns)
    : m_window(window)
    , m_pane(pane)
    , m_rows(rows)
    , m_columns(columns)
{
}

CQuoteGridBlock::~CQuoteGridBlock() = default;

// ---- The grids

void CQuoteGridBlock::Create(CStockList* const* list)
{
    Destroy();
    auto* settings = m_pane.GetQuoteModeData();
    for (int index = 0; settings && index < settings->GetRow() * settings->GetColumn(); ++index) {
        auto grid = std::make_unique<CQuoteGrid>(m_pane);
        if (!grid->Create(&m_window, ID_QUOTE_FIRSTGRID + static_cast<UINT>(index)))
            return Destroy();
        grid->SetListHolder(list);
        m_grids.push_back(std::move(grid));
    }
}

void CQuoteGridBlock::Destroy()
{
    for (auto& grid : std::exchange(m_grids, {}))
        grid->DestroyWindow();
}

CQuoteGrid* CQuoteGridBlock::GetGrid(int index) const
{
    return index >= 0 && index < GetCount() ? m_grids[index].get() : nullptr;
}

void CQuoteGridBlock::SetRowTextHeight(int height)
{
    for (auto& grid : m_grids)
        grid->SetRowTextHeight(height);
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
    return m_rows.GetRange(start, std::min(paging.GetRowsPerScreen(), paging.rowCount - start));
}

int CQuoteGridBlock::FindScreenRow(int listIndex) const
{
    auto rows = GetScreenRows();
    auto found = std::ranges::find(rows, listIndex, &CQuoteRowEntry::listIndex);
    return found == rows.end() ? -1 : static_cast<int>(&*found - m_rows.GetEntries().data());
}

int CQuoteGridBlock::GetGridOfCursor() const
{
    return GetPaging().GetGridOfRow(m_rows.GetCursorRow(), GetScreenStart());
}

bool CQuoteGridBlock::FitRows(const CRect& area)
{
    auto& settings = *m_pane.GetQuoteModeData();
    auto gridHeight = QuotePaneGeometry::GetGridHeight(area.Height(), settings.GetRow());
    auto rowsPerGrid = gridHeight > 0 ? m_grids.front()->GetVisibleRowCount(gridHeight) : 0;
    auto hasOtherHeight = std::exchange(m_rowsPerGrid, rowsPerGrid) != rowsPerGrid;
    return MoveScreen(settings.GetScreenStart()) || hasOtherHeight;
}

bool CQuoteGridBlock::MoveScreen(int start)
{
    start = GetPaging().ClampScreenStart(start);
    auto hasMoved = start != GetScreenStart();
    m_pane.GetQuoteModeData()->SetScreenStart(start);
    return hasMoved;
}

// ---- What the grids take over

void CQuoteGridBlock::ShowRows()
{
    auto count = GetPaging().rowCount;
    for (auto& grid : m_grids) {
        grid->SetRows(m_rows.GetEntries(), count);
        grid->SetRowCount(count);
        grid->SetShowSubTitleRows(m_pane.GetQuoteModeData()->GetShowSubTitle() != 0);
    }
    Redraw();
}

void CQuoteGridBlock::ShowPosition(int sortMark)
{
    auto gridOfCursor = GetGridOfCursor();
    for (int index = 0, top = GetScreenStart(); auto& grid : m_grids) {
        if (grid->GetTopRow() != top)
            grid->SetTopRow(top);
        grid->SetSortMark(sortMark);
        auto hasCursor = index++ == gridOfCursor;
        grid->SetCursorShown(hasCursor);
        if (auto row = hasCursor ? m_rows.GetCursorRow() - top : -1; row != grid->GetCursorRow())
            grid->SetCursorRow(row);
        top += m_rowsPerGrid;
    }
}

void CQuoteGridBlock::ShowColumns()
{
    auto& settings = *m_pane.GetQuoteModeData();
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
    auto& settings = *m_pane.GetQuoteModeData();
    for (auto& grid : m_grids) {
        for (int column = 0; auto width : settings.GetColumnWidths())
            grid->SetColumnWidth(column++, static_cast<int>(width));
        grid->SetAlign(CQuoteModeData::AlignFromFirst);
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

// ---- Places

QuotePaneGeometry CQuoteGridBlock::GetGeometry(const CRect& area) const
{
    auto* settings = m_pane.GetQuoteModeData();
    if (!settings || m_grids.empty())
        return {};
    return {
        .area = area,
        .blockRows = settings->GetRow(),
        .blockColumns = settings->GetColumn(),
        .isRowMajor = settings->GetBlockOrder() != 0,
        .headerHeight = m_grids.front()->GetHeaderHeight(),
        .isCompact = IsMainFrameDispMode2(&m_window),
        .hasScrollBar = GetPaging().NeedsVScroll(),
        .hasArrows = NeedsColumnArrows(area),
        .hasSortButton = settings->GetShowSubTitle() && m_rows.GetSectionCount() > 0,
    };
}

void CQuoteGridBlock::Arrange(const QuotePaneGeometry& geometry)
{
    for (int blockRow = 0; blockRow < geometry.blockRows; ++blockRow) {
        for (int blockColumn = 0; blockColumn < geometry.blockColumns; ++blockColumn) {
            if (auto* grid = GetGrid(geometry.GetGridIndex(blockRow, blockColumn))) {
                grid->MoveWindow(geometry.GetGridRect(blockRow, blockColumn));
                grid->Layout();
            }
        }
    }
    Redraw();
}

bool CQuoteGridBlock::NeedsColumnArrows(const CRect& area) const
{
    constexpr int GridGap = 2;
    auto& settings = *m_pane.GetQuoteModeData();
    auto& widths = settings.GetColumnWidths();
    auto room = area.Width() / settings.GetColumn() - GridGap;
    if (GetPaging().NeedsVScroll())
        room -= QuotePaneGeometry::StripWidth;
    return std::accumulate(widths.begin(), widths.end(), std::int64_t()) > room;
}

void CQuoteGridBlock::ShiftColumns(bool isForward)
{
    auto& settings = *m_pane.GetQuoteModeData();
    settings.SetGridAlign(isForward ? CQuoteModeData::AlignFromLast : CQuoteModeData::AlignFromFirst);
    if (isForward)
        settings.SetAutoColumnWidth(0);
    for (auto& grid : m_grids) {
        grid->SetAlign(settings.GetGridAlign());
        grid->ScrollColumns(isForward ? GridPageRight : GridColumnLeft);
    }
    settings.SetFirstCol(m_grids.front()->GetFirstScrollColumn());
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
    auto isPartlyCovered = column.rect.right - column.width < frozenWidth && frozenWidth + column.width < room;
    return { first > frozen || isPartlyCovered, column.rect.right + laterWidth > room };
}
