#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "panes/option/OptionPane.h"
#include "panes/option/OptionSeries.h"
#include "panes/option/OptionValues.h"
#include "services/StockList.h"
#include "ui/quote/QuoteDataBuf.h"

#include <span>

// The live symbols of an option chain: the product with its spot and futures, the contracts on show and what they are
// computed from.
class COptionFeed {
public:
    COptionFeed();

    // ---- The product
    bool Open(const CString& product); // false: there is no such symbol
    void CloseProduct();
    std::vector<OptionContract> ReadContracts() const;
    const CString& GetProduct() const { return m_product; }
    const CString& GetSpot() const { return m_spot; }
    const CString& GetFutures() const { return m_futures; } // FITX*1.TF
    void SetFutures(const CString& futures, const std::vector<OptionRow*>& rows); // each row has those of its month
    CString GetMonthFutures() const; // of the first row: FITX01.TF
    bool IsMonthFutures(const char* symbol) const; // of any row
    std::vector<CString> GetFuturesChoices() const;
    CStockKey* FindProductKey(const CString& symbol) const { return m_productPool.GetPoolStockKey(symbol); }
    bool ConcernsProduct(const char* symbol) const { return m_productTable.Lookup(symbol) >= 0; }
    // Of the future while only contracts trade; the reference price before the first trade; NoNumber: none.
    double GetSpotPrice() const;
    bool StandsForSpot(const char* symbol) const; // now

    // ---- The contracts. Quotes flow for these and for no others.
    void SetColumns(const std::vector<int>& columns);
    void Show(const std::vector<CString>& contracts);
    void Suspend() { Show({}); }
    void Reload();
    void OnNotify(const DataNotify& notify);
    bool ConcernsContract(const char* symbol) const { return m_contractTable.Lookup(symbol) >= 0; }
    bool ConcernsUnderlying(const char* symbol) const { return m_underlyingTable.Lookup(symbol) >= 0; }
    CStockkeyPoolMgr& GetContractPool() { return m_contractPool; }
    CStockkeyPoolMgr& GetSpotPool() { return m_spotPool; }
    CStockKey* GetKey(const OptionRow& row) const;
    bool IsOnTrial(const OptionRow& row) const; // nothing trades yet

    // ---- The formatted cells
    CQuoteDataBuf& GetBuffer(bool isCall) { return m_buffers[isCall]; }
    void BuildRows(std::span<OptionRow* const> rows, bool isCall); // of those that are shown
    void UpdateRow(const OptionRow& row, bool isTrade, std::vector<int>& changedFields);

    // ---- The columns of OptionColumn
    OptionPrices GetPrices(const OptionRow& row) const;
    OptionPrices GetFuturesPrices(const OptionRow& row) const; // of its month

private:
    void AddProductSymbol(const CString& symbol);

    CString m_product, m_spot, m_futures;
    std::vector<CString> m_monthFutures; // without doubles, in the order of the rows, each before its all-day twin
    CString m_firstContract; // of the rows
    CStockkeyPoolMgr m_productPool, m_contractPool, m_spotPool;
    CStockTable m_productTable, m_contractTable, m_underlyingTable;
    std::vector<CString> m_productSymbols;
    unsigned long m_quoteList = 0;
    CString m_contracts; // comma-joined
    CUIntArray m_fields;
    bool m_showsUnderlyingFields = false;
    CQuoteDataBuf m_buffers[2];
};
