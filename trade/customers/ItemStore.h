#pragma once

#include "trade/customers/ShowItem.h"

struct CMsgSymbol;

// The rows of a fill report, newest first.
class CMatchReportItemStore {
public:
    void AddMessageLines(const CMsgSymbol& message); // what it marks as new, in place of what it marks as replaced
    void InsertItem(const CMatchReportShowItem& item); // a report that is there already changes nothing
    void RemoveItems(const CString& channel, const CString& account);
    void Clear() { m_items.clear(); }

    int GetCount() const { return static_cast<int>(m_items.size()); }
    const CMatchReportShowItem* GetItem(int index) const; // null past the end
    int Find(const CMatchReportShowItem& item) const; // its index, or -1

private:
    static constexpr std::size_t MostItems = 300;

    std::vector<CMatchReportShowItem> m_items;
};

// What a ticker shows in turn: the newest reports, over and over.
class CMatchReportTickerLists {
public:
    void AddMessageLines(const CMsgSymbol& message);
    void Clear();
    bool IsEmpty() const { return m_history.empty(); }
    CMatchReportShowItem PopNext(); // a word that there are none yet when the lists are empty

private:
    static constexpr std::size_t MostItems = 10;

    std::vector<CMatchReportShowItem> m_history; // newest first
    std::vector<CMatchReportShowItem> m_queue; // not yet shown in this turn
};
