#include "panes/quote/QuotePaneWnd.h"

#include "libs/qoUtil/SingleDBChecker.h"
#include "libs/RwProxy/RwProxy.h"
#include "pages/PageData.h"
#include "pages/PageViewWnd.h"
#include "panes/quote/QuoteModeData.h"
#include "ui/grid/FieldRoles.h"
#include "ui/ProgressDlg.h"
#include "util/ProgramLog.h"
#include "util/SysParam.h"

namespace {

constexpr int LongLoadItems = 100; // from here on a load shows its progress

bool KeepsScreenOnSort()
{
    auto* parameters = Services().GetSysParam();
    return parameters && parameters->IsAutoSortAvailable() && parameters->FieldAutoSort
        && parameters->FixCursorCommodity;
}

}

// ---- From a click to the data of all rows

void CQuotePaneWnd::OnHeaderClicked(int column)
{
    auto field = GetColumnField(column);
    if (field <= 0 || !CSingleDBChecker().Check(this))
        return;
    WriteProgramLog(LogInformation, "CQuotePaneWnd::OnNotify ui sort state(%d)!", m_sortState);
    SortByField(field, true);
}

void CQuotePaneWnd::SortByField(int field, bool toggles)
{
    if (!GetQuoteModeData() || !m_titles || !m_list)
        return;
    auto before = m_sortLoad ? m_sortLoad->sort : GetSort();
    auto sort = toggles ? before.AfterClickOn(field) : QuoteSort { field, before.state };
    AbortSortLoad();
    auto& rows = m_rows.GetEntries();
    auto ids = JoinCodes(rows);
    if (auto related = m_feed.GetRelatedIds(rows); !related.IsEmpty())
        ids += "," + related;
    if (int jobId = 0; sort.state != QuoteSort::ListOrder && RwBackProcAllItems(ids, &jobId)) {
        m_sortLoad = { sort, jobId };
        return;
    }
    SetSort(sort);
    SortRows();
}

void CQuotePaneWnd::OnJobStatus(const RwJobStatus& status)
{
    if (!m_sortLoad || status.jobId != m_sortLoad->jobId)
        return;
    if (status.finished) {
        OnLoadProgressEnd(ProgressDone, 0);
    } else if (m_progressDlg) {
        m_progressDlg->total = status.total;
        m_progressDlg->SetProgress(status.done);
    } else if (status.total >= LongLoadItems) {
        RunProgressDialog(status);
    }
}

// Further notifications, the last one too, arrive while it runs.
void CQuotePaneWnd::RunProgressDialog(const RwJobStatus& status)
{
    CSingleDBChecker checker;
    if (!checker.Check(this))
        return;
    WindowGuard alive(this);
    CProgressDlg dialog(this);
    dialog.total = status.total;
    dialog.SetProgress(status.done);
    m_progressDlg = &dialog;
    dialog.DoModal();
    if (alive)
        m_progressDlg = nullptr;
}

LRESULT CQuotePaneWnd::OnLoadProgressEnd(WPARAM reason, LPARAM)
{
    auto load = m_sortLoad;
    if (reason == ProgressCancelled)
        m_progressDlg = nullptr; // closes itself
    AbortSortLoad();
    if (load && reason == ProgressDone) {
        SetSort(load->sort);
        SortRows();
    }
    return 0;
}

void CQuotePaneWnd::AbortSortLoad()
{
    if (auto load = std::exchange(m_sortLoad, {}))
        RwBackProcAbort(load->jobId);
    if (auto* dialog = std::exchange(m_progressDlg, nullptr))
        dialog->EndIf(true);
}

// ---- Sorting

void CQuotePaneWnd::SetSort(QuoteSort sort)
{
    m_sortField = sort.state == QuoteSort::ListOrder ? CQuoteModeData::NoSortColumn : sort.field;
    m_sortState = sort.state;
    if (auto* settings = GetQuoteModeData())
        settings->SetSort(m_sortField, m_sortState);
}

void CQuotePaneWnd::SortRows()
{
    auto* settings = GetQuoteModeData();
    if (!settings || !m_titles || !m_list)
        return;
    OrderRows();
    if (!KeepsScreenOnSort())
        settings->SetScreenStart(GetPaging().GetScreenStartFor(m_rows.GetCursorRow(), GetScreenStart()));
    ShowRowOrder();
    MarkPageChanged(ContentChange);
    ShareSortedOrder();
}

// The cursor stays on its symbol. Leaves all rows subscribed.
void CQuotePaneWnd::OrderRows()
{
    auto& rows = m_rows.GetEntries();
    auto* cursor = m_rows.GetSymbolRow(m_rows.GetCursorRow());
    auto cursorPosition = cursor ? cursor->position : -1;
    RestoreListOrder();
    if (m_sortState != QuoteSort::ListOrder) {
        m_feed.Subscribe(rows);
        for (auto& row : rows)
            ComputeSortKey(row);
        SortSections(rows, GetSort());
    }
    StoreRowOrder();
    if (auto found = std::ranges::find(rows, cursorPosition, &CQuoteRowEntry::position); found != rows.end())
        m_rows.PlaceCursor(static_cast<int>(found - rows.begin()));
}

void CQuotePaneWnd::ComputeSortKey(CQuoteRowEntry& row)
{
    if (!row.IsSymbol())
        return;
    row.sortKey = NoNumber;
    row.text = "--";
    auto* key = m_feed.FindKey(row.code);
    if (!key)
        return;
    if (m_sortField == FieldMessage) {
        CString message;
        if (int colorId = 0; GetSignalMessage(row.code, message, colorId) && !message.IsEmpty())
            row.text = message;
    } else if (IsTextSortField(m_sortField)) {
        row.text = GetSortText(*key, m_sortField);
    } else {
        auto inputs = m_feed.GetRowInputs(key);
        row.sortKey = GetSortNumber(
            *key, m_sortField, inputs.underlying, inputs.context, [this](auto& id) { return m_feed.FindKey(id); });
    }
}

void CQuotePaneWnd::StoreRowOrder()
{
    GetQuoteModeData()->SetSortIdxInList(GetRowPositions(m_rows.GetEntries()));
    GetQuoteModeData()->SetSortIdx(GetRowListIndexes(m_rows.GetEntries()));
}

void CQuotePaneWnd::ShowRowOrder()
{
    SubscribeVisibleRows();
    PushRowsToGrids();
    SyncGrids();
}

// After the rows were built anew, in the list's order.
void CQuotePaneWnd::RestoreSortState(bool keepsSavedOrder)
{
    auto* settings = GetQuoteModeData();
    if (m_sortState == QuoteSort::ListOrder || !m_list || !m_titles)
        return;
    auto* view = GetPageView();
    auto* page = view ? view->GetPageData() : nullptr;
    // These pages share an order among panes with different columns.
    if (!IsWarrantRule(page) && !IsPreferredRule(page) && !IsFieldValid(m_sortField, true))
        return;
    if (!keepsSavedOrder)
        return SortRows();
    auto& rows = m_rows.GetEntries();
    if (ApplySavedOrder(rows, settings->GetSortIdxInList()) && GetRowListIndexes(rows) == settings->GetSortIdx()) {
        SyncSelectionToActiveSymbol();
        return;
    }
    // The list has changed since, and the header must not claim an order that the rows lack.
    SyncSelectionToActiveSymbol();
    OrderRows();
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
    if (!settings || settings->GetPartialSort() == isPartial)
        return;
    settings->SetPartialSort(isPartial);
    RefreshSortModeButton();
}

void CQuotePaneWnd::RefreshSortModeButton()
{
    UpdateButtonStates();
    SortRows();
}

// ---- One order for all panes of a warrant page

void CQuotePaneWnd::ShareSortedOrder()
{
    auto* settings = GetQuoteModeData();
    auto* view = GetPageView();
    if (!view || !IsWarrantRule(view->GetPageData()) || IsPreferredRule(view->GetPageData())
        || settings->GetListID(TRUE)->GetType() != ListExplicit || settings->GetSortIdxInList().empty())
        return;
    SharedQuoteOrder order { {}, GetScreenStart(), GetSort(), settings->GetSortIdxInList() };
    settings->GetActiveSymbol(order.activeSymbol);
    view->ShareSortedOrder(order.Write(JoinCodes(m_rows.GetEntries())));
}

void CQuotePaneWnd::HandleSpecialSymbolListChange(const CString& text)
{
    auto* settings = GetQuoteModeData();
    auto order = SharedQuoteOrder::Read(text);
    if (!settings || !order || (order->sort == GetSort() && order->positions == settings->GetSortIdxInList()))
        return;
    // A tab that was never shown has no rows yet; it finds the order in its settings.
    if (IsInitialized() && !ApplySavedOrder(m_rows.GetEntries(), order->positions))
        return;
    WriteProgramLog(
        LogInformation, "CQuotePaneWnd::HandleSpecialSymbolListChange(%s) update sort(%d)!", text, order->sort.state);
    SetSort(order->sort);
    settings->SetSortIdxInList(order->positions);
    settings->SetSortIdx(order->positions); // such a list has no headings
    settings->SetActiveSymbol(order->activeSymbol, TRUE, FALSE);
    settings->SetScreenStart(
        IsInitialized() ? GetPaging().ClampScreenStart(order->screenStart) : std::max(order->screenStart, 0));
    if (!IsInitialized())
        return;
    SyncSelectionToActiveSymbol();
    ShowRowOrder();
}
