/*
 * Puts the rows of a quote table in the chosen order and records it in the settings. A click on a
 * header loads the data of all rows first; the sort waits in m_nextSort and becomes m_sort when
 * the load ends. Sorting starts from the list's order, sets a key on each row, sorts, stores the
 * result and puts the cursor back on its symbol. Orders from the server, from an edit or from
 * another pane enter by their own methods and skip the load.
 */
#include "panes/quote/QuoteSorter.h"

#include "libs/program/SingleDBChecker.h"
#include "pages/Doc.h"
#include "pages/PageData.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"
#include "panes/quote/QuoteColumns.h"
#include "panes/quote/QuoteFeed.h"
#include "panes/quote/QuoteGridBlock.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteTablePane.h"
#include "ui/grid/FieldRoles.h"
#include "ui/ProgressDlg.h"
#include "util/ProgramLog.h"
#include "util/SysParam.h"

namespace {

bool KeepsScreenOnSort()
{
    // All three parameters must be on; otherwise ShowSortedRows turns to the page of the cursor.
    auto* parameters = Services().GetSysParam();
    return parameters && parameters->IsAutoSortAvailable() && parameters->FieldAutoSort
        && parameters->FixCursorCommodity;
}

}

CQuoteSorter::CQuoteSorter(CPaneWnd& window, IQuoteTablePane& pane, CQuoteRowTable& rows, CQuoteFeed& feed,
    const CQuoteColumns& columns, CQuoteGridBlock& grids)
    : m_window(window)
    , m_pane(pane)
    , m_rows(rows)
    , m_feed(feed)
    , m_columns(columns)
    , m_grids(grids)
    , m_load(window)
{
}

void CQuoteSorter::SetSort(QuoteSort sort)
{
    // List order has no field, so whatever came with it is dropped before it reaches the settings.
    m_sort.field = sort.state == QuoteSort::ListOrder ? CQuoteModeData::NoSortColumn : sort.field;
    m_sort.state = sort.state;
    if (auto* settings = m_pane.GetQuoteModeData())
        settings->SetSort(m_sort.field, m_sort.state);
}

void CQuoteSorter::ReadSettings()
{
    if (auto* settings = m_pane.GetQuoteModeData())
        m_sort = { settings->GetSortColumn(), settings->GetAscending() };
}

void CQuoteSorter::Reset()
{
    // Ends a load under way, so that its waiting sort doesn't replace the reset one.
    m_load.Abort();
    SetSort({});
}

bool CQuoteSorter::CheckField()
{
    if (m_columns.Contains(m_sort.field))
        return true;
    WriteProgramLog(LogInformation, "CQuotePaneWnd::IsFieldValid(%d) reset sort!", m_sort.field);
    Reset();
    return false;
}

void CQuoteSorter::Stop()
{
    m_load.Abort();
    m_autoSort.Release();
}

// ---- From a click to the data of all rows

void CQuoteSorter::OnHeaderClicked(int column)
{
    auto field = m_columns.GetField(column);
    if (field <= 0 || !CSingleDBChecker().Check(&m_window))
        return;
    WriteProgramLog(LogInformation, "CQuotePaneWnd::OnNotify ui sort state(%d)!", m_sort.state);
    if (!m_pane.GetQuoteModeData() || !m_pane.HasListAndColumns())
        return;
    // During a load the click counts from the waiting sort, not from the one on screen, so a quick
    // second click builds on the first. This must be read before Abort ends the load.
    auto sort = (m_load.IsRunning() ? m_nextSort : m_sort).AfterClickOn(field);
    m_load.Abort();
    auto& rows = m_rows.GetEntries();
    auto ids = JoinCodes(rows);
    // Keys can depend on other symbols, such as an underlying, so their data are loaded too.
    if (auto related = m_feed.GetRelatedIds(rows); !related.IsEmpty())
        ids += "," + related;
    m_nextSort = sort;
    // List order needs no data. If no load starts, the rows are sorted at once with what is there.
    if (sort.state == QuoteSort::ListOrder || !m_load.Start(ids))
        TakeNextSort();
}

void CQuoteSorter::OnJobStatus(const RwJobStatus& status)
{
    if (m_load.OnJobStatus(status))
        TakeNextSort();
}

void CQuoteSorter::OnProgressEnd(WPARAM reason)
{
    // Must be read before Abort. With a reason other than ProgressDone the waiting sort is
    // dropped, and rows and settings stay as they were.
    auto wasRunning = m_load.IsRunning();
    m_load.Abort();
    if (wasRunning && reason == ProgressDone)
        TakeNextSort();
}

void CQuoteSorter::TakeNextSort()
{
    // The sort is set first because OrderRows reads it from m_sort.
    SetSort(m_nextSort);
    SortRows();
}

// ---- Orders

void CQuoteSorter::SortRows()
{
    if (!m_pane.GetQuoteModeData() || !m_pane.HasListAndColumns())
        return;
    // Ordering also stores the positions, which ShareSortedOrder reads back from the settings, so
    // it has to come first.
    OrderRows();
    m_window.MarkDocModified(ContentChange, true);
    ShowSortedRows();
    ShareSortedOrder();
}

void CQuoteSorter::SetPartialSort(bool isPartial)
{
    auto* settings = m_pane.GetQuoteModeData();
    // Leaving when nothing changes also keeps the page from being marked as modified.
    if (!settings || settings->GetPartialSort() == isPartial)
        return;
    settings->SetPartialSort(isPartial);
    m_grids.GetControls().ShowSettings(*settings);
    SortRows();
}

void CQuoteSorter::FollowServer()
{
    // For a hidden pane or a field that IsAllowed refuses, Follow is still called, but with an
    // empty list of ids.
    auto* list = m_window.IsShown() && CAutoSort::IsAllowed(m_sort.field) ? m_window.GetListHolder() : nullptr;
    m_autoSort.Follow(m_window.GetSafeHwnd(), list ? list->GetIDsText() : CString(), m_sort.field,
        m_sort.state == QuoteSort::Ascending);
}

// It is no change of the user's, so the page needn't be saved for it.
bool CQuoteSorter::TakeServerOrder(WPARAM request)
{
    auto order = m_autoSort.ReadOrder(request);
    if (order.empty() || m_load.IsRunning() || !m_pane.GetQuoteModeData())
        return false;
    // Places become keys that survive the sort by m_sort: ascending they are 1, 2, 3, descending
    // -1, -2, -3, so the server's first symbol comes first either way. Symbols it didn't name get
    // NoNumber.
    std::unordered_map<CString, double> keys;
    for (double place = 0; auto& id : order)
        keys.emplace(id, m_sort.state == QuoteSort::Ascending ? ++place : --place);
    // Comparing positions before and after shows whether a row moved; if none did, nothing is
    // redrawn.
    auto before = GetRowPositions(m_rows.GetEntries());
    OrderRowsBy([&](auto& row) { row.sortKey = keys.contains(row.code) ? keys[row.code] : NoNumber; });
    if (GetRowPositions(m_rows.GetEntries()) == before)
        return false;
    ShowSortedRows();
    return true;
}

void CQuoteSorter::OrderRows()
{
    if (m_sort.state != QuoteSort::ListOrder)
        m_feed.Subscribe(m_rows.GetEntries());
    OrderRowsBy([this](auto& row) { ComputeSortKey(row); });
}

// The common path of the user's and the server's sorts; they differ only in how `setKey` fills a
// row. Needs the quote mode data, since the order is stored there.
void CQuoteSorter::OrderRowsBy(const std::function<void(CQuoteRowEntry&)>& setKey)
{
    auto& rows = m_rows.GetEntries();
    auto* cursor = m_rows.GetSymbolRow(m_rows.GetCursorRow());
    // The position is kept rather than the pointer, because sorting moves entries within the
    // vector. Built rows have positions from 0, so -1 matches none and the cursor stays at its row
    // number.
    auto cursorPosition = cursor ? cursor->position : -1;
    // Starting from the list's order makes the outcome independent of the previous sort. For
    // ListOrder it is already the result.
    RestoreListOrder();
    if (m_sort.state != QuoteSort::ListOrder) {
        std::ranges::for_each(rows, setKey);
        SortSections(rows, m_sort);
    }
    StoreRowOrder();
    if (auto found = std::ranges::find(rows, cursorPosition, &CQuoteRowEntry::position); found != rows.end())
        m_rows.PlaceCursor(static_cast<int>(found - rows.begin()));
}

// Fills the text or the number, depending on the field. Rows without data keep "--" and NoNumber,
// and a section row is left alone because its text is the heading.
void CQuoteSorter::ComputeSortKey(CQuoteRowEntry& row)
{
    if (!row.IsSymbol())
        return;
    row.sortKey = NoNumber;
    row.text = "--";
    auto* key = m_feed.FindKey(row.code);
    if (!key)
        return;
    if (m_sort.field == FieldMessage) {
        CString message;
        if (int colorId = 0; m_pane.GetSignalMessage(row.code, message, colorId) && !message.IsEmpty())
            row.text = message;
    } else if (IsTextSortField(m_sort.field)) {
        row.text = GetSortText(*key, m_sort.field);
    } else {
        auto inputs = m_feed.GetRowInputs(key);
        row.sortKey = GetSortNumber(
            *key, m_sort.field, inputs.underlying, inputs.context, [this](auto& id) { return m_feed.FindKey(id); });
    }
}

void CQuoteSorter::RestoreListOrder()
{
    // Headings stay with their symbols only if they are shown and sections are sorted apart;
    // otherwise they go to the end.
    if (auto* settings = m_pane.GetQuoteModeData())
        m_rows.RestoreListOrder(settings->GetShowSubTitle() && settings->GetPartialSort());
}

void CQuoteSorter::OrderBuiltRows(bool keepsSavedOrder)
{
    // Rows were just built in the list's order, so that case is already done.
    if (m_sort.state == QuoteSort::ListOrder || !m_pane.HasListAndColumns())
        return;
    auto* view = m_window.GetPageView();
    auto* page = view ? view->GetPageData() : nullptr;
    // These pages share an order among panes with different columns.
    if (!IsWarrantRule(page) && !IsPreferredRule(page) && !CheckField())
        return;
    if (!keepsSavedOrder) { // no change of the user's: the same list may stand in several frames
        OrderRows();
        ShowSortedRows();
        return ShareSortedOrder();
    }
    auto isRestored = RestoreSavedOrder();
    m_grids.SyncSelectionToActiveSymbol();
    if (isRestored)
        return;
    // The header must not claim an order that the rows lack.
    OrderRows();
    m_pane.SubscribeVisibleRows();
}

void CQuoteSorter::TakeEditedOrder(const std::vector<UINT>& positions)
{
    m_load.Abort();
    // Positions that don't fit the rows give way to the list's order, and whichever results is
    // stored.
    if (!ApplySavedOrder(m_rows.GetEntries(), positions))
        RestoreListOrder();
    StoreRowOrder();
}

bool CQuoteSorter::RestoreSavedOrder()
{
    auto* settings = m_pane.GetQuoteModeData();
    auto& rows = m_rows.GetEntries();
    // The positions rebuild the order, then the list indexes are compared to see that the list is
    // still the same. A failure of the second test leaves the rows rearranged, which OrderRows
    // undoes by starting from the list's order.
    return ApplySavedOrder(rows, settings->GetSortIdxInList()) && GetRowListIndexes(rows) == settings->GetSortIdx();
}

void CQuoteSorter::StoreRowOrder()
{
    m_pane.GetQuoteModeData()->SetSortIdxInList(GetRowPositions(m_rows.GetEntries()));
    m_pane.GetQuoteModeData()->SetSortIdx(GetRowListIndexes(m_rows.GetEntries()));
}

// ---- On the screen

void CQuoteSorter::ShowSortedRows()
{
    if (!KeepsScreenOnSort())
        m_grids.StartAtPageOfCursor();
    ShowRowOrder();
}

void CQuoteSorter::ShowRowOrder()
{
    m_pane.SubscribeVisibleRows();
    m_grids.ShowRows();
    m_grids.Sync();
}

// ---- One order for all panes of a warrant page

void CQuoteSorter::ShareSortedOrder()
{
    auto* settings = m_pane.GetQuoteModeData();
    auto* view = m_window.GetPageView();
    // Only explicit lists on warrant pages that are not also preferred ones share an order, and
    // only once there is one.
    if (!view || !IsWarrantRule(view->GetPageData()) || IsPreferredRule(view->GetPageData())
        || settings->GetListID(TRUE)->GetType() != ListExplicit || settings->GetSortIdxInList().empty())
        return;
    SharedQuoteOrder order { {}, m_grids.GetScreenStart(), m_sort, settings->GetSortIdxInList() };
    settings->GetActiveSymbol(order.activeSymbol);
    view->GetRelay().ShareSortedOrder(order.Write(JoinCodes(m_rows.GetEntries())));
}

void CQuoteSorter::HandleSpecialSymbolListChange(const CString& text)
{
    auto* settings = m_pane.GetQuoteModeData();
    auto order = SharedQuoteOrder::Read(text);
    // An order equal to the present one is dropped. Nothing below shares it again, so panes don't
    // answer each other.
    if (!settings || !order || (order->sort == m_sort && order->positions == settings->GetSortIdxInList()))
        return;
    // A tab that was never shown has no rows yet; it finds the order in its settings.
    auto hasRows = m_window.IsInitialized();
    // Applied before any setting is written, so an order that doesn't fit these rows changes no
    // setting.
    if (hasRows && !ApplySavedOrder(m_rows.GetEntries(), order->positions))
        return;
    WriteProgramLog(
        LogInformation, "CQuotePaneWnd::HandleSpecialSymbolListChange(%s) update sort(%d)!", text, order->sort.state);
    SetSort(order->sort);
    settings->SetSortIdxInList(order->positions);
    settings->SetSortIdx(order->positions); // such a list has no headings
    settings->SetActiveSymbol(order->activeSymbol, TRUE, FALSE);
    // Without rows there is no upper limit to clamp to, so only a negative start is corrected.
    settings->SetScreenStart(
        hasRows ? m_grids.GetPaging().ClampScreenStart(order->screenStart) : std::max(order->screenStart, 0));
    if (!hasRows)
        return;
    m_grids.SyncSelectionToActiveSymbol();
    ShowRowOrder();
}
