/*
 * Keeps order or fill records under their keys and turns them into numbered grid rows. m_lines
 * owns the lines, while m_sorted, m_rows, m_unplaced and m_told point into it, which works because
 * an unordered_map doesn't move its elements when it grows. A change goes through Put, which
 * stores and marks lines, then perhaps DropUntold, and ends in Arrange, which sorts the marked
 * lines in and numbers the rows afresh. Records become COrder objects only when a row or a sort
 * key needs one.
 */
#include "trade/reports/Report.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/TradeSymbols.h"

#include <cstring>

const GXP_DEAL_RECORD& Report::Line::GetDeal() const
{
    return std::visit([](const GXP_DEAL_RECORD& deal) -> auto& { return deal; }, record);
}

void Report::Reset(const CString& tsid, const AccInfo& account)
{
    m_tsid = tsid;
    m_account = account;
    m_rows.clear();
    m_sorted.clear();
    m_lines.clear();
    m_sortDirection = 0;
    m_newestStamp = 0;
    Touch();
}

void Report::ShowOnly(std::vector<int> tradeTypes)
{
    m_tradeTypes = std::move(tradeTypes);
    Touch();
    Arrange();
}

bool Report::IsOfShownType(const Line& line) const
{
    auto& deal = line.GetDeal();
    // The filter binds stock accounts alone; rows of other account kinds pass whatever their trade
    // type.
    return m_tradeTypes.empty() || AccountKindOf(deal.deal) != GX_ACCOUNT_STOCK
        || std::ranges::count(m_tradeTypes, deal.tradeType) > 0;
}

void Report::Sort(ReportField field, int direction)
{
    m_sortField = field;
    m_sortDirection = direction;
    // With no line placed, Arrange rebuilds the whole order and, if a direction is set, computes
    // the sort keys for the new field.
    for (auto* line : m_sorted)
        line->isPlaced = false;
    m_unplaced = m_sorted;
    Touch();
    Arrange();
}

Report::RowState Report::GetRowState(int row) const
{
    if (row < 0 || row >= GetRowCount())
        return {};
    auto [line, leg] = m_rows[row];
    return { line->key, leg, line->version, line->stamp == m_newestStamp };
}

int Report::FindRow(const CString& key) const
{
    auto found = m_lines.find(key);
    return found == m_lines.end() ? -1 : found->second.row;
}

Report::Line* Report::FindLine(const CString& key)
{
    auto found = m_lines.find(key);
    return found == m_lines.end() ? nullptr : &found->second;
}

void Report::Put(const CString& key, Record record, LONGLONG rank, LONGLONG stamp)
{
    auto [place, isNew] = m_lines.try_emplace(key);
    auto& line = place->second;
    // Marked before the early return below, so that an unchanged record still counts as reported
    // and survives DropUntold.
    if (!std::exchange(line.isTold, true))
        m_told.push_back(&line);
    if (!isNew && (line.record == record || stamp < line.stamp)) // a list may lag behind what is known
        return;
    line.key = key;
    line.record = std::move(record);
    line.rank = rank;
    line.stamp = stamp;
    line.order.reset();
    m_newestStamp = std::max(m_newestStamp, stamp);
    Touch(line);
    // A line put twice before Arrange is queued once: the first Put leaves isPlaced false, so the
    // second finds neither condition true.
    if (std::exchange(line.isPlaced, false) || isNew)
        m_unplaced.push_back(&line);
}

void Report::DropUntold()
{
    if (!std::erase_if(m_sorted, [](auto* line) { return !line->isTold; }))
        return;
    // Rows may point to lines that are erased next; Arrange fills them again.
    m_rows.clear();
    std::erase_if(m_lines, [](auto& entry) { return !entry.second.isTold; });
    Touch();
}

bool Report::ComesBefore(const Line& a, const Line& b) const
{
    // Sort keys are filled in only under a direction. Descending, 5 against 3 gives false ==
    // false, so 5 comes first; equal keys fall through to the unsorted order.
    if (m_sortDirection && a.sortKey != b.sortKey)
        return (a.sortKey < b.sortKey) == (m_sortDirection > 0);
    if (a.rank != b.rank)
        return a.rank > b.rank;
    if (!a.rank)
        return strverscmp(a.key, b.key) > 0;
    // Keys end in running numbers: 100 is newer than 99.
    return a.key.GetLength() != b.key.GetLength() ? a.key.GetLength() > b.key.GetLength() : b.key < a.key;
}

void Report::Arrange()
{
    for (auto* line : std::exchange(m_told, {}))
        line->isTold = false;

    // Changed lines leave the sorted part, which stays in order without them. Only the new tail is
    // sorted and then merged: one change among 1000 lines merges a single line into 999.
    std::erase_if(m_sorted, [](auto* line) { return !line->isPlaced; });
    auto placed = std::ssize(m_sorted);
    for (auto* line : std::exchange(m_unplaced, {})) {
        if (m_sortDirection)
            line->sortKey = GetReportSortKey(Import(*line), m_sortField);
        line->isPlaced = true;
        m_sorted.push_back(line);
    }
    auto isBefore = [this](auto* a, auto* b) { return ComesBefore(*a, *b); };
    std::sort(m_sorted.begin() + placed, m_sorted.end(), isBefore);
    std::inplace_merge(m_sorted.begin(), m_sorted.begin() + placed, m_sorted.end(), isBefore);

    m_rows.clear();
    for (auto* line : m_sorted) {
        // The current row count is the index of the next row. If the first line has two legs, it
        // takes rows 0 and 1, and the next shown line gets 2.
        line->row = IsShown(*line) && IsOfShownType(*line) ? GetRowCount() : -1;
        if (line->row < 0)
            continue;
        m_rows.push_back({ line, 0 });
        if (auto deal = line->GetDeal().deal; deal == GX_DEAL_OPTION2 || deal == GX_DEAL_FUTURES2)
            m_rows.push_back({ line, 1 });
    }
}

const COrder& Report::GetOrder(const Line& line) const
{
    if (line.order)
        return *line.order;
    line.order = std::make_unique<COrder>(Import(line));
    // While a cancellation is noted, its result replaces the listed one and the order offers no
    // actions.
    if (line.cancellation) {
        line.order->result = *line.cancellation;
        line.order->actions = 0;
    }
    return *line.order;
}

COrder Report::Import(const Line& line) const
{
    COrder order;
    if (auto* record = std::get_if<GXP_ORDER_RECORD>(&line.record))
        order.ImportQueryResData(*record);
    else
        order.ImportMatchResData(std::get<GXP_MATCH_RECORD>(line.record));
    order.TSID = m_tsid;
    order.SetAccount(m_account);
    // Without a config the bare code stays as the text.
    order.sourceText = order.sourceCode;
    if (auto* config = GetActReportConfig(m_tsid)) {
        if (order.market == GX_DEAL_OVERSEAS) {
            config->FillMarketInfo(&order, false);
            config->FillExchangeName(&order);
        }
        config->FillCurrencyName(&order);
        config->LookupSource(order.sourceCode, order.sourceText);
    }
    return order;
}
