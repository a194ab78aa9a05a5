#pragma once

#include "libs/orders/FutOptChains.h"
#include "libs/orders/NotifyWindows.h"
#include "libs/quotes/StockKeyPool.h"

#include <map>

class CQOSymbolListMgr;
class CSymbolTableMgr;
class DataNotify;

// Keeps a symbol in the pool of GetTradeHub().
class PooledKey {
public:
    PooledKey() = default;
    explicit PooledKey(const CString& symbol);
    PooledKey(PooledKey&& other) noexcept { Swap(other); }
    PooledKey& operator=(PooledKey other) noexcept { return Swap(other), *this; }
    ~PooledKey();

    CStockKey* Get() const; // null for an unknown symbol
    const CString& GetSymbol() const { return m_symbol; }

private:
    void Swap(PooledKey& other)
    {
        std::swap(m_symbol, other.m_symbol);
        std::swap(m_taken, other.m_taken);
    }

    CString m_symbol;
    market::SymbolNo m_taken = market::NoSymbol; // its number then: the stock may go to another board
};

// The quotes of the trade windows. Its hidden window passes quote notifications, trade notices, trade actions and
// WM_TRADE_REQUERY on to them.
class CStockMgr2 : public CWnd {
public:
    static inline CFutOptSymbolArray arrFutures, arrOption;

    using CWnd::Create;
    BOOL Create();
    BOOL Init(const char* appId, CQOSymbolListMgr* lists = nullptr);
    void Fini();
    static void FillChains();

    void Notify(const DataNotify& notify); // of the quote service; nothing before Create
    void AddNotifyWnd(HWND window) { m_windows.Add(window); }
    void RemoveNotifyWnd(HWND window) { m_windows.Remove(window); }

    // Counted: what it gives is held until its delete. NoSymbol for an unknown one.
    market::SymbolNo AddPoolStockKey(const CString& symbol);
    void DelPoolStockKey(market::SymbolNo taken) { m_pool.DelPoolStockKey(taken); }
    CStockKey* GetPoolStockKey(market::SymbolNo taken) const { return m_pool.GetPoolStockKey(taken); }
    CStockKey* GetPoolStockKey(const CString& symbol) const; // null: not held
    void SetStcokkeykeep(const CString& symbol, bool keep);

    // The last price, before the first trade the reference price; 0 and "--" without either.
    static double GetPriceNow(CStockKey* key, CString* text = nullptr);
    double GetPriceNow(const CString& symbol, CString* text = nullptr);
    static CString FormatPriceNow(CStockKey* key); // with the mark of an old one
    static double GetDecimalBase(CStockKey* key);
    static double Str2Dbl(const CString& text);
    static int RemainDay(CStockKey* key); // to the last trading day, today included
    static BOOL GetRelationIDs(CStockKey* key, int kind, CStringArray& ids);
    static double GetRisklessRData(); // a year, as a fraction
    // Points of dividend until that month. The quote service names none, and prices its options without.
    static double GetOptionDPS(const CString& /*product*/, int /*month1*/, const CString& /*series*/) { return 0; }

    CQOSymbolListMgr* GetQOSymbolListMgr() const { return m_lists; }
    CSymbolTableMgr* GetSymbolTableMgr() const;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void OnQuoteNotice(WPARAM kind, LPARAM payload);

    CStockkeyPoolMgr m_pool;
    std::map<CString, PooledKey> m_kept;
    NotifyWindows m_windows;
    CQOSymbolListMgr* m_lists = nullptr;
};

CStockMgr2* GetTradeHub();
