#include "panes/quote/QuoteSorter.h"

#include "panes/quote/QuoteFeed.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteTablePane.h"
#include "ui/grid/FieldRoles.h"
#include "ui/ProgressDlg.h"

CQuoteSorter::CQuoteSorter(CWnd& window, IQuoteTablePane& pane, CQuoteRowTable& rows, CQuoteFeed& feed)
    : m_window(window)
    , m_pane(pane)
    , m_rows(rows)
    , m_feed(feed)
    , m_load(window)
{
}

void CQuoteSorter::SetSort(QuoteSort sort)
{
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
    AbortLoad();
    SetSort({});
}

// ---- From a click to the data of all rows

void CQuoteSorter::ToggleSort(int field)
{
    if (!m_pane.GetQuoteModeData() || !m_pane.HasListAndColumns())
        return;
    auto sort = (m_load.IsRunning() ? m_nextSort : m_sort).AfterClickOn(field);
    AbortLoad();
    auto& rows = m_rows.GetEntries();
    auto ids = JoinCodes(rows);
    if (auto related = m_feed.GetRelatedIds(rows); !related.IsEmpty())
        ids += "," + related;
    m_nextSort = sort;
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
    auto wasRunning = m_load.IsRunning();
    AbortLoad();
    if (wasRunning && reason == ProgressDone)
        TakeNextSort();
}

void CQuoteSorter::TakeNextSort()
{
    SetSort(m_nextSort);
    SortRows();
}

// ---- Orders

void CQuoteSorter::SortRows()
{
    if (!m_pane.GetQuoteModeData() || !m_pane.HasListAndColumns())
        return;
    OrderRows();
    m_pane.OnRowsSorted();
}

void CQuoteSorter::FollowServer(const CString& ids)
{
    m_autoSort.Follow(m_window.GetSafeHwnd(), ids, m_sort.field, m_sort.state == QuoteSort::Ascending);
}

bool CQuoteSorter::TakeServerOrder(WPARAM request)
{
    auto order = m_autoSort.ReadOrder(request);
    if (order.empty() || m_load.IsRunning() || !m_pane.GetQuoteModeData())
        return false;
    std::unordered_map<CString, double> keys;
    for (double place = 0; auto& id : order)
        keys.emplace(id, m_sort.state == QuoteSort::Ascending ? ++place : --place);
    auto before = GetRowPositions(m_rows.GetEntries());
    OrderRowsBy([&](auto& row) { row.sortKey = keys.contains(row.code) ? keys[row.code] : NoNumber; });
    return GetRowPositions(m_rows.GetEntries()) != before;
}

void CQuoteSorter::OrderRows()
{
    if (m_sort.state != QuoteSort::ListOrder)
        m_feed.Subscribe(m_rows.GetEntries());
    OrderRowsBy([this](auto& row) { ComputeSortKey(row); });
}

void CQuoteSorter::OrderRowsBy(const std::function<void(CQuoteRowEntry&)>& setKey)
{
    auto& rows = m_rows.GetEntries();
    auto* cursor = m_rows.GetSymbolRow(m_rows.GetCursorRow());
    auto cursorPosition = cursor ? cursor->position : -1;
    RestoreListOrder();
    if (m_sort.state != QuoteSort::ListOrder) {
        std::ranges::for_each(rows, setKey);
        SortSections(rows, m_sort);
    }
    StoreRowOrder();
    if (auto found = std::ranges::find(rows, cursorPosition, &CQuoteRowEntry::position); found != rows.end())
        m_rows.PlaceCursor(static_cast<int>(found - rows.begin()));
}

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
    if (auto* settings = m_pane.GetQuoteModeData())
        m_rows.RestoreListOrder(settings->GetShowSubTitle() && settings->GetPartialSort());
}

bool CQuoteSorter::RestoreSavedOrder()
{
    auto* settings = m_pane.GetQuoteModeData();
    auto& rows = m_rows.GetEntries();
    return ApplySavedOrder(rows, settings->GetSortIdxInList()) && GetRowListIndexes(rows) == settings->GetSortIdx();
}

void CQuoteSorter::StoreRowOrder()
{
    m_pane.GetQuoteModeData()->SetSortIdxInList(GetRowPositions(m_rows.GetEntries()));
    m_pane.GetQuoteModeData()->SetSortIdx(GetRowListIndexes(m_rows.GetEntries()));
}
