#pragma once

#include "libs/quotes/StockKey.h"

#include <unordered_map>

// The symbol objects of one pane. The pool owns its handles; the data behind them are shared by the whole program.
class CStockkeyPoolMgr {
public:
    CStockkeyPoolMgr() = default;
    CStockkeyPoolMgr(const CStockkeyPoolMgr&) = delete;
    CStockkeyPoolMgr& operator=(const CStockkeyPoolMgr&) = delete;

    void Init(const char* appId) { m_appId = appId; }

    // Null when the symbol is not held. Of a stock that has gone to another board since, the quote of that one.
    CStockKey* GetPoolStockKey(const char* id) const;
    CStockKey* GetPoolStockKey(market::SymbolNo taken) const;
    // FALSE for an unknown symbol; a second add counts a reference.
    BOOL AddPoolStockKey(const char* id, bool loads = true, bool notifies = true);
    // TRUE also when it was not held.
    BOOL DelPoolStockKey(const char* id);
    BOOL DelPoolStockKey(const CStockKey* key);
    BOOL DelPoolStockKey(market::SymbolNo taken);
    void ClearPoolStockKey();

    // Quote lists: comma-joined ids. A replacement adds and removes only what differs; with `keep` objects that left
    // the list stay in the pool. 0 is never a handle.
    unsigned long AddQuoteListWithData(const char* ids, bool loads, bool keep);
    BOOL UpdateQuoteListWithData(unsigned long list, const char* ids, bool loads, bool keep);
    BOOL RemoveQuoteListWithData(unsigned long list);

    void UpdateStocksData(int mask, const char* ids);
    int DoRwSDataNotify(const DataNotify& notify);

    template <class Visitor> void ForEach(Visitor visit) const
    {
        for (auto& [symbol, held] : m_keys)
            visit(*held.key);
    }

private:
    struct Held {
        std::unique_ptr<CStockKey> key;
        int users = 0;
        bool notifies = true;
        market::SymbolNo successor = market::NoSymbol; // on the board where its stock is now: held as long
    };

    std::vector<market::SymbolNo> FindAll(const char* ids) const;
    CStockKey* Hold(market::SymbolNo symbol, const char* id, bool loads, bool notifies);
    void Release(market::SymbolNo symbol);
    void FollowMoves();
    bool Notify(market::SymbolNo symbol, const DataNotify& notify);

    CString m_appId;
    std::unordered_map<market::SymbolNo, Held> m_keys;
    // By spot or real contract: the held symbols that also show its quote.
    std::unordered_multimap<market::SymbolNo, market::SymbolNo> m_followers;
    std::unordered_map<unsigned long, std::vector<market::SymbolNo>> m_lists;
    std::vector<market::SymbolNo> m_kept; // left a list, still in the pool
    unsigned long m_lastList = 0;
};
