/*
 * Keeps the day's alerts and serves them as two kinds of rows, by time and by symbol, for each
 * tab. Add puts a hit into m_hits, into the record of its symbol and, if the filter lets it in,
 * into the rows by time. Those rows are kept up to date at once, while the rows by symbol are only
 * marked stale and built again by GetSymbolRows when next asked for. Hits must be added in the
 * order of their age, as nothing here sorts by time.
 */
#include "alerts/monitor/alertgrid/AlertStore.h"

#include "libs/symbols/SymbolSearch.h"
#include "libs/symbols/SymbolTable.h"
#include "libs/text/Search.h"

#include <algorithm>

namespace {

bool IsInTab(const WVSymbolAlertCenterDataItem& hit, int tab)
{
    return tab == AlertsAll || hit.direction == tab;
}

}

void AlertStore::Clear()
{
    m_hits.clear();
    m_symbols.clear();
    for (int tab = 0; tab < AlertTabCount; ++tab) {
        m_timeRows[tab].clear();
        m_areSymbolRowsCurrent[tab] = false;
    }
}

void AlertStore::Add(const AlertHit& hit)
{
    m_hits.push_back(hit);
    auto& symbol = m_symbols[hit->symbol];
    symbol.names.insert(hit->alertName);
    for (int tab = 0; tab < AlertTabCount; ++tab) {
        if (IsInTab(*hit, tab))
            symbol.latest[tab] = hit;
        m_areSymbolRowsCurrent[tab] = false;
    }
    AddTimeRow(hit);
    if (m_hits.size() > MostAlertHits)
        DropOldest();
}

void AlertStore::DropOldest()
{
    // The rows by time are a part of m_hits in the same order, so the oldest hit can only stand at
    // their front. Comparing the pointers tells whether the tab and the filter had let it in. The
    // records in m_symbols stay, so a symbol keeps its row even when its last hit leaves m_hits.
    for (auto& rows : m_timeRows) {
        if (!rows.empty() && rows.front() == m_hits.front())
            rows.pop_front();
    }
    m_hits.pop_front();
}

void AlertStore::AddTimeRow(const AlertHit& hit)
{
    if (!Passes(*hit))
        return;
    for (int tab = 0; tab < AlertTabCount; ++tab) {
        if (!IsInTab(*hit, tab))
            continue;
        m_timeRows[tab].push_back(hit);
        // SetFilter sends the kept hits through here again, so this also counts rows that are
        // merely refilled. It is no row count: neither Clear nor DropOldest lowers it.
        ++m_arrivedCount[tab];
    }
}

// ---- Filter

void AlertStore::SetFilter(AlertFilter filter)
{
    m_filter = std::move(filter);
    for (int tab = 0; tab < AlertTabCount; ++tab) {
        m_timeRows[tab].clear();
        m_areSymbolRowsCurrent[tab] = false;
    }
    for (auto& hit : m_hits)
        AddTimeRow(hit);
}

bool AlertStore::Passes(const WVSymbolAlertCenterDataItem& hit) const
{
    if (m_filter.text.IsEmpty())
        return true;
    return m_filter.kind == FilterByAlertName ? Finds(m_filter.text, hit.alertName) : PassesByName(hit.symbol);
}

bool AlertStore::Passes(const CString& symbol, const SymbolAlerts& alerts) const
{
    if (m_filter.text.IsEmpty())
        return true;
    // One matching name among those the symbol has had since Clear is enough, so the row may show
    // a later alert of another name.
    return m_filter.kind == FilterByAlertName
        ? std::ranges::any_of(alerts.names, [this](auto& name) { return Finds(m_filter.text, name); })
        : PassesByName(symbol);
}

// A text with a point is a whole id; the market behind the point is none of a code's.
bool AlertStore::PassesByName(const CString& symbol) const
{
    auto [code, exchange] = CSymbolTableMgr::GetSymbolAndExchID(symbol);
    return code.CompareNoCase(ToCodeOf(exchange, m_filter.text)) == 0 || Finds(m_filter.text, code)
        || Finds(m_filter.text, m_getName(symbol));
}

// ---- Rows

void AlertStore::SetSorting(KeyMaker makeKey, bool isAscending)
{
    m_makeKey = std::move(makeKey);
    m_isAscending = isAscending;
    std::ranges::fill(m_areSymbolRowsCurrent, false);
}

const AlertStore::Rows& AlertStore::GetSymbolRows(int tab)
{
    auto& rows = m_symbolRows[tab];
    // Marks the rows as current and learns in the same step whether they already were.
    if (std::exchange(m_areSymbolRowsCurrent[tab], true))
        return rows;
    rows.clear();
    for (auto& [id, symbol] : m_symbols) {
        if (symbol.latest[tab] && Passes(id, symbol))
            rows.push_back(symbol.latest[tab]);
    }
    if (!m_makeKey)
        return rows;

    // Each key is made once per row here, not again at every comparison.
    std::vector<std::pair<AlertSortKey, AlertHit>> sorted;
    for (auto& hit : rows)
        sorted.emplace_back(m_makeKey(hit), hit);
    std::ranges::stable_sort(sorted, [this](const auto& left, const auto& right) {
        auto &one = left.first, &other = right.first;
        // Tested before the direction is looked at, so that rows without a value stay last. Keys
        // 3, none, 1 become 1, 3, none when ascending and 3, 1, none when descending. Equal keys
        // keep the order of their ids, as the sort is stable.
        if (!one.hasValue || !other.hasValue)
            return one.hasValue && !other.hasValue;
        auto &lower = m_isAscending ? one : other, &upper = m_isAscending ? other : one;
        return std::tie(lower.number, lower.text) < std::tie(upper.number, upper.text);
    });
    std::ranges::transform(sorted, rows.begin(), &std::pair<AlertSortKey, AlertHit>::second);
    return rows;
}

int AlertStore::GetRowCount(bool isBySymbol, int tab)
{
    return static_cast<int>((isBySymbol ? GetSymbolRows(tab) : m_timeRows[tab]).size());
}

AlertHit AlertStore::GetRow(bool isBySymbol, int tab, int row)
{
    auto& rows = isBySymbol ? GetSymbolRows(tab) : m_timeRows[tab];
    if (row < 0 || row >= std::ssize(rows))
        return nullptr;
    // The rows by time are stored oldest first but numbered newest first: of five, row 0 is index
    // 4 and row 4 is index 0.
    return rows[isBySymbol ? row : std::ssize(rows) - 1 - row];
}
