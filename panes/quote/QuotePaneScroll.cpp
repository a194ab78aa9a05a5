/*
 * Moves the screen and the cursor through the list and keeps grids, scroll bar and settings in
 * step. Scrolling ends in ScrollTo, which subscribes the rows that came into view and then calls
 * SyncGrids. A cursor move is written to the settings as the active symbol by OnCursorRowChanged;
 * SyncSelectionToActiveSymbol goes the other way and finds the row for the stored symbol.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"

void CQuotePaneWnd::SyncGrids()
{
    m_grids.ShowPosition(m_sorter.GetSort().state);
    m_sideControls.ShowPosition(GetPaging(), GetScreenStart());
}

// ---- Scrolling --------------------------------------------------------------------------------------------------

void CQuotePaneWnd::ScrollTo(int screenStart)
{
    if (!GetQuoteModeData())
        return;
    // Rows are subscribed again only if the screen moved, but the grids and the scroll bar are
    // brought in line either way.
    if (m_grids.MoveScreen(screenStart))
        SubscribeVisibleRows();
    SyncGrids();
}

void CQuotePaneWnd::KeepCursorVisible()
{
    ScrollTo(GetPaging().GetScreenStartFor(m_rows.GetCursorRow(), GetScreenStart()));
}

void CQuotePaneWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    auto* settings = GetQuoteModeData();
    if (!settings || m_grids.IsResizing())
        return;
    if (auto start = GetPaging().Scroll(GetScreenStart(), code, static_cast<int>(position), settings->GetCycleMode()))
        ScrollTo(*start);
}

BOOL CQuotePaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // Turns that are no whole multiple of WHEEL_DELTA (120) are refused: 40 does nothing, and 240
    // scrolls one page, not two.
    if (!NeedsVScroll() || delta == 0 || delta % WHEEL_DELTA != 0)
        return FALSE;
    SendMessage(WM_VSCROLL, delta < 0 ? SB_PAGEDOWN : SB_PAGEUP,
        reinterpret_cast<LPARAM>(m_sideControls.GetScrollBar().GetSafeHwnd()));
    return TRUE;
}

// ---- The cursor -------------------------------------------------------------------------------------------------

bool CQuotePaneWnd::SelectRowInGrid(int row, UINT gridId)
{
    auto* grid = GetGrid(static_cast<int>(gridId - ID_QUOTE_FIRSTGRID));
    // The row counts from the grid's own top: row 3 in a grid whose top row is 20 means list row
    // 23, which is refused if the list has 23 rows.
    if (!grid || row < 0 || grid->GetTopRow() + row >= GetPaging().rowCount)
        return false;
    m_rows.MoveCursor(grid->GetTopRow() + row);
    SyncGrids();
    return true;
}

void CQuotePaneWnd::OnCursorRowChanged(bool announces, bool tellsPageRule)
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    // This can move the cursor, so it comes before the symbol is read. A cursor that stayed in
    // place counts as moving down.
    m_rows.SkipSectionRows(m_rows.GetCursorRow() >= m_rows.GetPreviousCursorRow());
    auto symbol = m_rows.GetCursorSymbol();
    // A row without a symbol leaves the stored one alone, except in an explicit list, where the
    // empty symbol is stored too.
    if (!symbol.IsEmpty() || settings->GetStoredListID().GetType() == ListExplicit)
        settings->SetActiveSymbol(symbol, TRUE, FALSE);
    if (announces)
        MarkPageChanged(ViewChange);
    if (tellsPageRule && !settings->ShowCursor)
        SetPageRuleSymbol();
}

bool CQuotePaneWnd::SyncSelectionToActiveSymbol()
{
    auto* settings = GetQuoteModeData();
    CString symbol;
    auto row = settings && settings->GetActiveSymbol(symbol) ? m_rows.FindSymbolRow(symbol) : -1;
    if (row >= 0)
        m_rows.PlaceCursor(row);
    return row >= 0;
}

void CQuotePaneWnd::RestoreActiveSymbol()
{
    auto* settings = GetQuoteModeData();
    if (!settings || SyncSelectionToActiveSymbol())
        return;
    // The stored symbol is not in the list, so cursor, symbol and screen start all go back to the
    // top together.
    m_rows.PlaceCursor(0);
    settings->SetActiveSymbol(m_rows.GetCursorSymbol(), TRUE, FALSE);
    settings->SetScreenStart(0);
}

LRESULT CQuotePaneWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    auto* settings = GetQuoteModeData();
    if (!symbol || !settings || settings->GetLockSymbol() || settings->GetStoredListID().GetType() == ListExplicit)
        return 0;
    // Anything from the first "|" on is cut off before the search: "ABC|1" looks for "ABC".
    auto row = m_rows.FindSymbolRow(CString(reinterpret_cast<const char*>(symbol)).SpanExcluding("|"));
    if (row < 0)
        return 0;
    m_rows.PlaceCursor(row);
    if (GetActiveGridForCursor() < 0)
        KeepCursorVisible();
    SyncGrids();
    OnCursorRowChanged(true, false);
    return 0;
}
