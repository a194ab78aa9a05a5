/*
 * Joins the quote table to the warrant analysis that can share its window: it creates the
 * analysis, divides the area between the two, and carries out what the analysis asks of the table.
 * A symbol is first turned into a screen row, and only a symbol found there moves the cursor or
 * opens a menu.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/market/Fields.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"

void CQuotePaneWnd::CreateWarrantAnalysis()
{
    if (!IsWarrantAnalysis())
        return;
    m_warrants = std::make_unique<CWarrantAnalysis>(
        static_cast<IQuoteTablePane&>(*this), static_cast<IWarrantAnalysisPane&>(*this));
    if (!m_warrants->Create(this))
        return m_warrants.reset();
    // Reached only after Create succeeded. After a failure m_warrants is empty again and the feed
    // gets no assumptions.
    m_feed.SetAssumptions(&m_warrants->GetAssumptions());
}

WarrantPlaces CQuotePaneWnd::GetWarrantPlaces(const CRect& area) const
{
    constexpr int TableRows = 12, BlockGap = 2;
    if (GetGridCount() == 0)
        return { .table = area };
    auto& grid = *GetGrid(0);
    // With a header of 20 and rows of 18, the table asks for 20 + 12 * 18 + 2 = 238 pixels.
    return ArrangeWarrantAnalysis(area, m_warrants->GetBarHeight(),
        grid.GetHeaderHeight() + TableRows * grid.GetRowHeight() + BlockGap, grid.GetRowHeight());
}

int CQuotePaneWnd::FindScreenRow(const CString& symbol) const
{
    auto rows = GetScreenRows();
    auto found = std::ranges::find(rows, symbol, &CQuoteRowEntry::code);
    return found == rows.end() ? -1 : m_grids.FindScreenRow(found->listIndex);
}

void CQuotePaneWnd::ShowWarrants(const CListID& list)
{
    GetQuoteModeData()->SetListID(list);
    DoSymbolListChange(true, false);
    MarkPageChanged(ContentChange);
}

void CQuotePaneWnd::OnAssumptionsChanged()
{
    m_liveRows.Recompute();
    MarkPageChanged(ContentChange);
}

void CQuotePaneWnd::SelectWarrant(const CString& symbol)
{
    auto row = FindScreenRow(symbol);
    if (row < 0)
        return;
    m_rows.MoveCursor(row);
    SyncGrids();
    OnCursorRowChanged(true, true);
}

void CQuotePaneWnd::ShowWarrantMenu(const CString& symbol, CPoint onScreen)
{
    if (auto row = FindScreenRow(symbol); row >= 0)
        ShowCellMenu(row, market::FieldName, onScreen);
}
