#pragma once

#include "panes/bidask/BidAskModeData.h"

#include <climits>
#include <span>

class CStockKey;

enum BidAskSide { Bids, Offers, Trades, SideCount };
using BidAskValues = std::array<int, SideCount>; // INT_MIN: none

// What a market had ordered and traded by a time of the day, or what it did since the row before.
struct BidAskRow {
    int time = 0; // seconds of the day
    BidAskValues lots {};
    BidAskValues orders {};

    double GetAverage(int side) const; // lots per order, 0 without orders
    BidAskRow operator-(const BidAskRow& before) const;
    bool operator==(const BidAskRow&) const = default;
};

// The day's running totals at the times of a frequency, and the newest ones.
class BidAskRows {
public:
    void Load(CStockKey* key, const CBidAskModeData& settings); // null: none
    bool Update(CStockKey& key, const CBidAskModeData& settings); // whether anything has changed
    void Add(const BidAskRow& row, int frequency);
    void Clear();

    std::span<const BidAskRow> Get() const { return m_rows; }
    int GetCount() const { return static_cast<int>(m_rows.size()); }

private:
    std::vector<int> ChooseSets(CStockKey& key, const CBidAskModeData& settings) const;

    std::vector<BidAskRow> m_rows;
    std::vector<int> m_sets; // that they were read from
    int m_recordCount = 0;
};

// What the table shows of it: the whole day so far, or the period of that row alone.
BidAskRow GetShownRow(std::span<const BidAskRow> rows, int index, bool byPeriod);

// By side; ids of the color set.
constexpr int BidAskColors[SideCount] = { 28, 29, 78 };
CString FormatBidAskNumber(double value, int decimals = 2);
