#pragma once

#include "libs/market/DataSets.h"
#include "platform/text/string.h"

#include <map>
#include <vector>

class CStockKey;

struct RecordRef {
    int set = market::SetTrades;
    int index = 0;

    bool operator==(const RecordRef&) const = default;
};

// The records of a data set that have a time, as rows. It keeps only those that have none.
class TimedRows {
public:
    explicit TimedRows(int set = market::SetTrades)
        : m_set(set)
    {
    }

    void TakeNew(CStockKey& key);
    void Add(bool hasTime);

    int GetRecordCount() const { return m_records; }
    int GetCount() const { return m_records - static_cast<int>(m_skipped.size()); }
    RecordRef At(int row) const;
    int RowOf(int record) const; // of the next one when it has none

private:
    int m_set;
    int m_records = 0;
    std::vector<int> m_skipped; // how many rows stand before each
};

// The trades with the special trades among them. It keeps only what it has put in.
class MergedTrades {
public:
    // False when rows that were there have moved or got a mark.
    bool TakeNew(CStockKey& key, bool withSpecialTrades);

    void AddTrade(bool hasTime) { m_trades.Add(hasTime); }
    void Insert(int special, int position); // before that trade; at the end until it comes

    int GetCount() const { return m_trades.GetCount() + static_cast<int>(m_inserted.size()); }
    RecordRef At(int row) const;
    int RowOfTrade(int trade) const;
    CString GetMark(CStockKey& key, int row) const;

private:
    struct Inserted {
        int position;
        int special;
        auto operator<=>(const Inserted&) const = default;
    };

    int RowOfInserted(int place) const;

    TimedRows m_trades;
    std::vector<Inserted> m_inserted; // in order
    std::map<int, CString> m_marks; // by trade
    int m_nextSpecial = 0;
};

CString GetRecordText(CStockKey& key, RecordRef record, int field); // as the symbol formats it
// An emerging stock's has its odd shares as decimals. Below 0: none.
double GetRecordVolume(CStockKey& key, RecordRef record, int field);
CString GetRecordMark(CStockKey& key, RecordRef record); // empty: none
// The record of market::SetFullTrades that is that one of market::SetTrades; -1: none.
int FindFullTrade(CStockKey& key, int trade);
