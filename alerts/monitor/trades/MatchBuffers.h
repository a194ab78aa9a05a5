#pragma once

#include "libs/market/rwtypes.h"
#include "platform/text/string.h"

#include <deque>
#include <mutex>
#include <vector>

struct MatchGridItem {
    CString symbol;
    RwTradeTS::Trade trade;
};

// Trades on their way from the service's thread to the window. Of more than it holds, the newest stay.
class CMatchGridNotifyBuffer {
public:
    static constexpr std::size_t Capacity = 400;

    void Add(MatchGridItem item);
    std::vector<MatchGridItem> TakeAll(); // in the order in which they came

private:
    std::mutex m_lock;
    std::deque<MatchGridItem> m_items;
};

// The latest trades in the rows of a page that is filled from top to bottom, again and again. The row below the newest
// one stays empty, so that the eye finds where the page goes on.
class CMatchGridShowBuffer {
public:
    // Those that are there stay, the newest of them at the bottom.
    void SetRowCount(int rows, bool hasGap);
    int GetRowCount() const { return m_rowCount; }
    void Put(MatchGridItem item);
    void Clear();

    const MatchGridItem* GetAt(int row) const; // null for an empty row
    int GetNewestRow() const { return m_items.empty() ? -1 : m_newestRow; }
    const std::deque<MatchGridItem>& GetItems() const { return m_items; } // the oldest first

private:
    // More than one page, for a window that grows.
    static constexpr int Least = 100;
    int GetCapacity() const { return (m_rowCount / Least + 1) * Least; }
    int GetFilledRowCount() const { return m_rowCount - (m_hasGap ? 1 : 0); }

    std::deque<MatchGridItem> m_items;
    int m_rowCount = 0;
    int m_newestRow = -1;
    bool m_hasGap = false;
};

// The latest trade of each symbol for a ticker: new ones first, the newest before all, and those of before again while
// none come.
class CMarqMatchNoiftyBuffer2 {
public:
    static constexpr std::size_t Capacity = 400;

    void Add(const MatchGridItem& item);
    std::optional<MatchGridItem> Take(); // none before the first trade
    std::vector<CString> GetSymbols() const;
    std::vector<MatchGridItem> GetTrades() const; // the oldest first

private:
    mutable std::mutex m_lock;
    std::deque<MatchGridItem> m_pending;
    std::deque<MatchGridItem> m_history;
};
