#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "panes/sector/SectorCatalog.h"

class CSectorModeData;

// The industries of the chosen group, in the order in which the pane shows them, and the indexes of their market. A
// "position" counts in that order.
class SectorGroups {
public:
    SectorGroups();

    void ReadCatalog();
    // Corrects the settings: the codes of old pages, a market or group that is gone. False: there are no markets.
    bool Load(CSectorModeData& settings);
    void Unload(); // ends the subscriptions

    int GetCount() const { return static_cast<int>(m_order.size()); }
    CStockKey* GetKey(int position) const; // null for none
    CString GetName(int position) const;
    CString GetSymbol(int position) const;
    int FindPosition(const CString& symbol) const; // -1 for none
    CStockKey* GetMarketKey(int index) const; // null for none
    const CString& GetMarketCode() const { return m_marketCode; } // "T" listed, "O" over the counter
    const CString& GetCaption() const { return m_caption; } // market and group
    bool HasMarketQuote() const; // without it, shares of the turnover make no sense

    // Equal ones keep their order.
    void SortByName(bool isDescending);
    void SortByValue(const std::vector<double>& values, bool isDescending); // one for each position
    void ResetOrder();

    void ReloadData();
    void OnDataNotify(const DataNotify& notify);

private:
    struct Member {
        CString symbol;
        CString name;
        CStockKey* key = nullptr;
    };

    void LoadMembers(const SectorGroup& group);
    void LoadMarketKeys(const CString& market);
    const Member* At(int position) const;

    SectorCatalog m_catalog;
    CStockkeyPoolMgr m_memberPool, m_marketPool;
    unsigned long m_quoteList = 0;
    std::vector<Member> m_members;
    std::vector<int> m_order; // the member at each position
    std::vector<CStockKey*> m_marketKeys;
    CString m_marketCode;
    CString m_caption;
};
