#pragma once

#include "alerts/monitor/alertgrid/RTMonitorFilterWnd.h"
#include "libs/alerts/SymbolAlertData.h"

#include <deque>
#include <functional>
#include <map>
#include <set>
#include <vector>

enum AlertTab : int { AlertsAll = 0, AlertsBull = AlertBull, AlertsBear = AlertBear, AlertTabCount };

struct AlertFilter {
    int kind = FilterBySymbol;
    CString text;
};

// What a column is sorted by. Rows without a value come last in either direction.
struct AlertSortKey {
    bool hasValue = false;
    double number = 0;
    CString text;
};

// The alerts of a monitor as rows: each one, the newest first; or the last one of each symbol.
class AlertStore {
public:
    // The names by which the user may look for a symbol.
    using Namer = std::function<CString(const CString& symbol)>;
    using KeyMaker = std::function<AlertSortKey(const AlertHit& hit)>;

    explicit AlertStore(Namer getName)
        : m_getName(std::move(getName))
    {
    }

    void Clear();
    void Add(const AlertHit& hit); // newer than all before
    void SetFilter(AlertFilter filter);
    // Of the rows by symbol. Without a maker they stand in the order of their ids.
    void SetSorting(KeyMaker makeKey, bool isAscending);

    int GetCount() const { return static_cast<int>(m_hits.size()); }
    int GetRowCount(bool isBySymbol, int tab);
    int GetArrivedCount(int tab) const { return m_arrivedCount[tab]; } // only grows; of the rows by time
    AlertHit GetRow(bool isBySymbol, int tab, int row); // null: there is none

private:
    struct SymbolAlerts {
        AlertHit latest[AlertTabCount];
        std::set<CString> names;
    };
    using Rows = std::deque<AlertHit>;

    bool Passes(const WVSymbolAlertCenterDataItem& hit) const;
    bool Passes(const CString& symbol, const SymbolAlerts& alerts) const;
    bool PassesByName(const CString& symbol) const;
    void AddTimeRow(const AlertHit& hit);
    void DropOldest();
    const Rows& GetSymbolRows(int tab);

    Namer m_getName;
    AlertFilter m_filter; // in upper case
    KeyMaker m_makeKey;
    bool m_isAscending = false;

    Rows m_hits; // the newest of the day, the oldest first
    Rows m_timeRows[AlertTabCount]; // the same way
    int m_arrivedCount[AlertTabCount] = {};
    std::map<CString, SymbolAlerts> m_symbols;
    Rows m_symbolRows[AlertTabCount];
    bool m_areSymbolRowsCurrent[AlertTabCount] = {};
};
