#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "panes/quote/QuoteRowEntry.h"
#include "services/StockList.h"
#include "ui/quote/QuoteFields.h"

#include <functional>
#include <span>

class CQuoteDataBuf;
class CTitleList;
struct WarrantAssumptions;

// The live symbols behind some rows of a quote pane: the rows' own, and the related ones that their columns are
// computed from (underlyings, references, components).
class CQuoteFeed {
public:
    CQuoteFeed();

    // Decides which related symbols the next subscription takes along.
    void SetShownFields(const std::function<bool(int field)>& isShown);
    // The columns of its warrants are computed with them. Null: with live values.
    void SetAssumptions(const WarrantAssumptions* assumptions) { m_assumptions = assumptions; }
    // Quotes flow for these rows and for no others. Symbols that stay keep their objects.
    void Subscribe(std::span<const CQuoteRowEntry> rows);
    void Suspend() { Subscribe({}); }
    void ReloadData();
    void OnNotify(const DataNotify& notify);

    CStockKey* FindKey(const CString& symbol) const; // own or related; null when not subscribed
    CStockKey* GetRowKey(int listIndex) const; // the same for a row, without a search
    CStockKey* GetUnderlyingKey(CStockKey* key) const;
    CString GetReferenceId(CStockKey* key) const;
    CString GetRelatedIds(std::span<const CQuoteRowEntry> rows) const; // comma-joined, of subscribed rows or not

    // Ids to list indexes: of the rows that show the symbol, and of those computed from it.
    CStockTable& GetWindowTable() { return m_windowTable; }
    const CStockTable& GetRelatedTable() const { return m_relatedTable; }

    // What the calculators need for the row of that key.
    struct RowInputs {
        CStockKey* underlying = nullptr;
        CQuoteCell context;
    };
    RowInputs GetRowInputs(CStockKey* key) const;
    // Of the subscribed rows. `visibleTexts` gets each field's longest text among `screenRows`.
    void BuildRows(CQuoteDataBuf& buffer, CStockList& list, const CTitleList& columns,
        std::span<const CQuoteRowEntry> screenRows, std::map<int, CString>* visibleTexts = nullptr);

private:
    std::vector<CString> GetRelatedIdsOf(CStockKey* key) const;
    double GetVolatility(CStockKey* key, CStockKey* underlying) const;
    bool IsAssumedOf(CStockKey* underlying) const;

    CStockkeyPoolMgr m_pool;
    CStockkeyPoolMgr m_relatedPool;
    unsigned long m_quoteList = 0;
    unsigned long m_relatedQuoteList = 0;
    CString m_ids;
    CString m_relatedIds;
    CUIntArray m_listIndexes;
    std::vector<CStockKey*> m_rowKeys; // by list index
    CStockTable m_windowTable;
    CStockTable m_relatedTable;
    const WarrantAssumptions* m_assumptions = nullptr;
    bool m_showsUnderlyingFields = false;
    bool m_showsReferenceFields = false;
    bool m_showsComponentFields = false;
};
