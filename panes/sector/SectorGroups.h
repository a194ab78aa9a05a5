#pragma once

#include "libs/qoStock/StockKeyPool.h"
#include "panes/sector/SectorCatalog.h"

class CSectorModeData;
class CStockList;

// The industries of the chosen group, in the order in which the pane shows them, and the indexes of their market. A
// "position" counts in that order.
class SectorGroups {
public:
    SectorGroups();
    ~SectorGroups();
    SectorGroups(const SectorGroups&) = delete;
    SectorGroups& operator=(const SectorGroups&) = delete;

    void ReadCatalog();
    const SectorCatalog& GetCatalog() const { return m_catalog; }
    // Completes the settings: the first group of a market, the codes of old pages. False: there is no such group.
    bool Load(CSectorModeData& settings);
    void Unload(); // stops the subscriptions

    int GetCount() const { return static_cast<int>(m_order.size()); }
    CStockKey* GetKey(int position) const; // null for none
    const CString& GetName(int position) const;
    const CString& GetSymbol(int position) const;
    int FindPosition(const CString& symbol) const; // -1 for none
    CStockKey* GetMarketKey(int index) const; // null for none
    const CString& GetMarketCode() const { return m_marketCode; } // "T" listed, "O" over the counter
    const CString& GetCaption() const { return m_caption; } // market and group
    CStockList* GetList() const { return m_list; }
    // The market's turnover is known, so that shares of it make sense.
    bool HasMarketQuote() const;
    bool IsWorldMarket() const { return m_isWorldMarket; } // which has no index

    // By the value of each position; equal ones keep the order of the group.
    void SortByValue(const std::vector<double>& values, bool isDescending);
    void SortByName(bool isDescending);
    void ResetOrder();

    void RefreshNames();
    void ReloadData();
    int OnDataNotify(const DataNotify& notify);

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
    std::vector<int> m_order; // positions to members
    std::vector<CStockKey*> m_marketKeys;
    CStockList* m_list = nullptr;
    CString m_marketCode;
    CString m_caption;
    bool m_isWorldMarket = false;
};
