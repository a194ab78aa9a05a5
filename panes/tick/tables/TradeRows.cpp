/*
 * Maps row numbers to records without storing the rows themselves. TimedRows notes the records
 * that have no time, and MergedTrades lays special trades over such a list, as inserted rows or as
 * marks on trades. Both take new records from where they stopped, and both find rows by binary
 * search, so their vectors must stay in order.
 */
#include "panes/tick/tables/TradeRows.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "util/Values.h"

#include <ranges>

using enum market::Field;
using enum market::DataSet;

void TimedRows::TakeNew(CStockKey& key)
{
    int count = std::max(key.GetTickCurrentIndex(m_set), 0);
    // What was noted no longer holds when the set has become shorter, so it is read again from
    // record 0.
    if (count < m_records)
        *this = TimedRows(m_set);
    while (m_records < count)
        Add(IsValidTimeSeconds(key.GetTickField(m_set, m_records, FieldTime)));
}

void TimedRows::Add(bool hasTime)
{
    // GetCount must be read before m_records goes up. With record 0 timed, 1 untimed and 2 timed
    // it stores 1, so At(1) skips one record and gives 2.
    if (!hasTime)
        m_skipped.push_back(GetCount());
    ++m_records;
}

RecordRef TimedRows::At(int row) const
{
    return { m_set, row + static_cast<int>(std::ranges::upper_bound(m_skipped, row) - m_skipped.begin()) };
}

int TimedRows::RowOf(int record) const
{
    auto rows = std::views::iota(0, GetCount());
    return static_cast<int>(
        std::ranges::partition_point(rows, [&](int row) { return At(row).index < record; }) - rows.begin());
}

bool MergedTrades::TakeNew(CStockKey& key, bool withSpecialTrades)
{
    int known = m_trades.GetRecordCount();
    // A special trade placed beyond the known trades has stood at the end, and trades that now
    // come in before it push it on.
    bool isAppended = m_inserted.empty() || m_inserted.back().position <= known;
    m_trades.TakeNew(key);
    for (int end = withSpecialTrades ? key.GetTickCurrentIndex(SetSpecialTrades) : 0; m_nextSpecial < end;
        ++m_nextSpecial) {
        auto mark = GetRecordMark(key, { SetSpecialTrades, m_nextSpecial });
        int position = key.GetTickField(SetSpecialTrades, m_nextSpecial, FieldPosition);
        // One that the trades hold themselves must not be listed twice.
        bool isTrade = !mark.IsEmpty() && GetRecordMark(key, { SetTrades, position }) == mark;
        // A star replaces the mark that a trade has, while emplace leaves an earlier mark alone.
        if (mark == "*")
            m_marks[position] = mark;
        else if (mark == "U" || isTrade)
            m_marks.emplace(position, mark);
        else if (key.GetTickField(SetSpecialTrades, m_nextSpecial, FieldTime) > 0)
            Insert(m_nextSpecial, position);
        isAppended = isAppended && position >= known;
    }
    return isAppended;
}

void MergedTrades::Insert(int special, int position)
{
    Inserted inserted { position, special };
    m_inserted.insert(std::ranges::upper_bound(m_inserted, inserted), inserted);
}

int MergedTrades::RowOfInserted(int place) const
{
    // Rises strictly with place, which the search in At relies on. Two insertions at position 2
    // among timed trades get rows 2 and 3, and trade 2 moves to row 4.
    return m_trades.RowOf(m_inserted[place].position) + place;
}

RecordRef MergedTrades::At(int row) const
{
    auto places = std::views::iota(0, static_cast<int>(m_inserted.size()));
    auto before = static_cast<int>(
        std::ranges::partition_point(places, [&](int place) { return RowOfInserted(place) < row; }) - places.begin());
    if (before < std::ssize(m_inserted) && RowOfInserted(before) == row)
        return { SetSpecialTrades, m_inserted[before].special };
    return m_trades.At(row - before);
}

int MergedTrades::RowOfTrade(int trade) const
{
    if (trade < 0 || trade >= m_trades.GetRecordCount())
        return -1;
    // Insertions at the trade's own position stand before it, so they count too.
    auto after = std::ranges::upper_bound(m_inserted, trade, {}, &Inserted::position);
    return m_trades.RowOf(trade) + static_cast<int>(after - m_inserted.begin());
}

CString MergedTrades::GetMark(CStockKey& key, int row) const
{
    auto record = At(row);
    if (record.set == SetSpecialTrades)
        return GetRecordMark(key, record);
    auto found = m_marks.find(record.index);
    return found == m_marks.end() ? CString() : found->second;
}

CString GetRecordText(CStockKey& key, RecordRef record, int field)
{
    CString text;
    key.GetTickFieldString(record.set, record.index, field, text);
    return text;
}

double GetRecordVolume(CStockKey& key, RecordRef record, int field)
{
    int lots = key.GetTickField(record.set, record.index, field);
    // INT_MIN is passed on without parsing a text, so that it stays below 0.
    bool hasParts = lots != INT_MIN && key.GetSymbolType() == market::TypeEmergingStock;
    return hasParts ? std::atof(GetRecordText(key, record, field)) : lots;
}

CString GetRecordMark(CStockKey& key, RecordRef record)
{
    auto mark = GetRecordText(key, record, FieldMark);
    return mark == "--" ? CString() : mark;
}

int FindFullTrade(CStockKey& key, int trade)
{
    int time = key.GetTickField(SetTrades, trade, FieldTime),
        count = std::max(key.GetTickCurrentIndex(SetFullTrades), 0);
    auto timeOf = [&](int record) { return key.GetTickField(SetFullTrades, record, FieldTime); };
    auto records = std::views::iota(0, count);
    // The search needs the full trades in rising order of time. Those of the same time are told
    // apart by FieldTradeNumber, which is one above the index: trade 7 has number 8.
    auto first = static_cast<int>(std::ranges::lower_bound(records, time, {}, timeOf) - records.begin());
    for (int record = first; record < count && timeOf(record) == time; ++record) {
        if (key.GetTickField(SetFullTrades, record, FieldTradeNumber) == trade + 1)
            return record;
    }
    return -1;
}
