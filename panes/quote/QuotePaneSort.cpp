/*
 * Puts the rows in order after a header click, from the server, or from the saved settings, and
 * shares that order among the panes of a warrant page. m_sorter does the ordering; the code here
 * then sets the screen start and has ShowRowOrder subscribe and show the rows. ShareSortedOrder
 * sends sort, positions, active symbol and screen start as text, and HandleSpecialSymbolListChange
 * takes them over in another pane.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/program/SingleDBChecker.h"
#include "pages/PageData.h"
#include "pages/PageViewWnd.h"
#include "panes/quote/QuoteModeData.h"
#include "util/ProgramLog.h"
#include "util/SysParam.h"

namespace {

// All three parameters must be on. Otherwise, and without parameters, the screen follows the
// cursor after a sort.
bool KeepsScreenOnSort()
{
    auto* parameters = Services().GetSysParam();
    return parameters && parameters->IsAutoSortAvailable() && parameters->FieldAutoSort
        && parameters->FixCursorCommodity;
}

}

void CQuotePaneWnd::OnHeaderClicked(int column)
{
    // The database check comes second, so a column without a field to sort by never gets that far.
    auto field = GetColumnField(column);
    if (field <= 0 || !CSingleDBChecker().Check(this))
        return;
    WriteProgramLog(LogInformation, "CQuotePaneWnd::OnNotify ui sort state(%d)!", m_sorter.GetSort().state);
    m_sorter.ToggleSort(field);
}

LRESULT CQuotePaneWnd::OnLoadProgressEnd(WPARAM reason, LPARAM)
{
    m_sorter.OnProgressEnd(reason);
    return 0;
}

void CQuotePaneWnd::OnRowsSorted()
{
    // The screen start must be right before ShowRowOrder, which subscribes the rows visible from
    // there, and before ShareSortedOrder, which sends it to the other panes.
    if (!KeepsScreenOnSort())
        GetQuoteModeData()->SetScreenStart(GetPaging().GetScreenStartFor(m_rows.GetCursorRow(), GetScreenStart()));
    ShowRowOrder();
    MarkPageChanged(ContentChange);
    ShareSortedOrder();
}

void CQuotePaneWnd::FollowServerSort()
{
    // A hidden pane, a missing list or a field that may not be sorted automatically all lead to an
    // empty list text.
    bool isWanted = m_isShown && m_list && CAutoSort::IsAllowed(m_sorter.GetSort().field);
    m_sorter.FollowServer(isWanted ? m_list->GetIDsText() : CString());
}

// Rows don't move under the user's hands. It is no change of his, so the page needn't be saved for it.
LRESULT CQuotePaneWnd::OnServerOrder(WPARAM request, LPARAM)
{
    // TakeServerOrder stands last on purpose: while a menu, the edit dialog or a resize is under
    // way, the order is not taken at all. The result is 1 only when an order was shown.
    if (m_isMenuOpen || m_editDlg || m_grids.IsResizing() || !m_sorter.TakeServerOrder(request))
        return 0;
    if (!KeepsScreenOnSort())
        GetQuoteModeData()->SetScreenStart(GetPaging().GetScreenStartFor(m_rows.GetCursorRow(), GetScreenStart()));
    ShowRowOrder();
    return 1;
}

void CQuotePaneWnd::ShowRowOrder()
{
    SubscribeVisibleRows();
    m_grids.ShowRows();
    SyncGrids();
}

// After the rows were built anew, in the list's order.
void CQuotePaneWnd::RestoreSortState(bool keepsSavedOrder)
{
    // Newly built rows are already in the list's order, so that state needs no work.
    if (m_sorter.GetSort().state == QuoteSort::ListOrder || !HasListAndColumns())
        return;
    auto* view = GetPageView();
    auto* page = view ? view->GetPageData() : nullptr;
    // These pages share an order among panes with different columns.
    if (!IsWarrantRule(page) && !IsPreferredRule(page) && !IsSortShown())
        return;
    if (!keepsSavedOrder)
        return m_sorter.SortRows();
    // The rows have been rebuilt, so the cursor must find its symbol again whether or not the
    // saved order could be used.
    auto isRestored = m_sorter.RestoreSavedOrder();
    SyncSelectionToActiveSymbol();
    if (isRestored)
        return;
    // The header must not claim an order that the rows lack.
    m_sorter.OrderRows();
    // Other rows may be on the screen after the ordering.
    SubscribeVisibleRows();
}

// ---- As a whole, or section by section

void CQuotePaneWnd::OnSortMode(UINT command)
{
    SetPartialSort(command == ID_QUOTE_SORTSECTIONS);
}

void CQuotePaneWnd::OnUpdateSortMode(CCmdUI* command)
{
    auto* settings = GetQuoteModeData();
    command->Enable(settings != nullptr);
    // Comparing the two truth values marks one of the two commands: sorting by sections is checked
    // when partial sort is on, the other command when it is off.
    command->SetCheck(settings && settings->GetPartialSort() == (command->m_nID == ID_QUOTE_SORTSECTIONS));
}

void CQuotePaneWnd::OnSortModeButton()
{
    if (auto* settings = GetQuoteModeData())
        SetPartialSort(!settings->GetPartialSort());
    GetParent()->SetFocus();
}

void CQuotePaneWnd::SetPartialSort(bool isPartial)
{
    auto* settings = GetQuoteModeData();
    // Choosing the mode already set doesn't sort the rows again.
    if (!settings || settings->GetPartialSort() == isPartial)
        return;
    settings->SetPartialSort(isPartial);
    m_sideControls.ShowSettings(*settings);
    m_sorter.SortRows();
}

// ---- One order for all panes of a warrant page

void CQuotePaneWnd::ShareSortedOrder()
{
    auto* settings = GetQuoteModeData();
    auto* view = GetPageView();
    // An order goes out only from an explicit list on a warrant page that is not also a preferred
    // one, and only once there are sorted positions to send.
    if (!view || !IsWarrantRule(view->GetPageData()) || IsPreferredRule(view->GetPageData())
        || settings->GetListID(TRUE)->GetType() != ListExplicit || settings->GetSortIdxInList().empty())
        return;
    SharedQuoteOrder order { {}, GetScreenStart(), m_sorter.GetSort(), settings->GetSortIdxInList() };
    settings->GetActiveSymbol(order.activeSymbol);
    view->ShareSortedOrder(order.Write(JoinCodes(m_rows.GetEntries())));
}

void CQuotePaneWnd::HandleSpecialSymbolListChange(const CString& text)
{
    auto* settings = GetQuoteModeData();
    auto order = SharedQuoteOrder::Read(text);
    // An order this pane already has ends here, so a pane that receives its own order back does
    // nothing.
    if (!settings || !order || (order->sort == m_sorter.GetSort() && order->positions == settings->GetSortIdxInList()))
        return;
    // A tab that was never shown has no rows yet; it finds the order in its settings.
    if (IsInitialized() && !ApplySavedOrder(m_rows.GetEntries(), order->positions))
        return;
    // From here on the order is accepted. Positions that didn't fit the rows have returned above,
    // with sort and settings still unchanged.
    WriteProgramLog(
        LogInformation, "CQuotePaneWnd::HandleSpecialSymbolListChange(%s) update sort(%d)!", text, order->sort.state);
    m_sorter.SetSort(order->sort);
    settings->SetSortIdxInList(order->positions);
    settings->SetSortIdx(order->positions); // such a list has no headings
    settings->SetActiveSymbol(order->activeSymbol, TRUE, FALSE);
    // Clamping to the list needs rows. Without them only a negative start is corrected, so -3
    // becomes 0.
    settings->SetScreenStart(
        IsInitialized() ? GetPaging().ClampScreenStart(order->screenStart) : std::max(order->screenStart, 0));
    if (!IsInitialized())
        return;
    // The cursor row is found from the active symbol stored above, so this can't come earlier.
    SyncSelectionToActiveSymbol();
    ShowRowOrder();
}
