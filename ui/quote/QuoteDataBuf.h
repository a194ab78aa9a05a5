#pragma once

#include "platform/coll/arrays.h"
#include "ui/quote/QuoteDataItem.h"
#include "ui/quote/QuoteFields.h"

#include <limits>
#include <memory>
#include <unordered_map>

class CQuoteDataBuf;
class CQuoteSortState;
class CStockList;
class CStockkeyPoolMgr;
class CTitleList;

// The cells of one symbol, in the order of the buffer's fields.
class CQuoteDataArray {
public:
    CQuoteDataItem* GetItem(int index) { return &items[index]; } // throws for a bad index
    int GetItemCount() const { return items.GetSize(); }
    void SetRelatedIds(CStockKey* key) { GetExtAttrV1List(key, relatedSymbolIds); }
    void ClearItems() { items.RemoveAll(); }
    // Of changes up to that second. Gives the fields whose cells look different now.
    std::vector<int> EndChangeMarks(std::int64_t until);

    int rowKey = 0;
    CStringArray relatedSymbolIds; // their notifications concern this row too
    int lotSize = 1; // shares of a trading unit
    CArray<CQuoteDataItem> items;
};

// The formatted cells of a quote table, between the symbols' data and the grids that paint them. The owner chooses the
// row keys; a quote pane takes the indexes of its symbol list.
class CQuoteDataBuf {
public:
    static constexpr double NoRow = std::numeric_limits<double>::min();

    // ---- Building

    // Row keys are indexes into `ids`. The underlying is the key's associated object.
    void SetSymbols(CStockkeyPoolMgr* pool, const std::vector<CString>& ids, const int* fieldIds, int fieldCount,
        const CUIntArray& rowKeys);
    // Row keys are indexes into `list`. `visibleTexts`, when given, gets each field's longest text among the visible
    // rows.
    void BuildRows(CStockkeyPoolMgr* pool, CStockkeyPoolMgr* relatedPool, CStockList* list, const CTitleList* columns,
        const CUIntArray& rowKeys, std::map<int, CString>* visibleTexts, const CQuoteCell& context);
    // Adds rows for new ids and builds those of known ids anew; `rowKeys` runs parallel to `ids`.
    void BuildRowsFromIds(CStockkeyPoolMgr* pool, CStockkeyPoolMgr* relatedPool, const CStringArray& ids,
        const CUIntArray& fieldIds, const CUIntArray& rowKeys, const CQuoteCell* context, bool reset);

    void BuildFieldMap(const CTitleList* columns);
    void BuildFieldMap(const CUIntArray& fieldIds);
    void BuildFieldMap(const int* fieldIds, int count);
    void BuildRowMap(const CUIntArray& rowKeys);

    void ClearRows() { m_rows.clear(); }
    void RemoveAll();
    void ResetVolatileItems(); // a new trading day

    // ---- Updating. Non-zero: a cell changed. `onlyField` below 1 means all. `force` marks the price as changed even
    // when it is the same: a trade at the last price. `context` and `textState` may be null.

    int UpdateRow(CStockKey* key, CStockKey* relatedKey, const CQuoteCell* context, int rowKey,
        CQuoteSortState* textState, int force, int onlyField = 0);
    // All that a tick needs, in one pass: odd-lot fields by the rules of their market, the others as UpdateRow. The
    // fields whose cells need painting are appended to `changedFields`. Leaves the flag of `textState` set, and the bar
    // ranges to TrackField79 and TrackField160.
    int UpdateRowForTick(CStockKey* key, CStockKey* relatedKey, const CQuoteCell* context, int rowKey,
        CQuoteSortState* textState, bool isTrade, bool isOddLotTrade, std::vector<int>* changedFields = nullptr);

    // ---- Reading

    CQuoteDataArray* FindRow(int rowKey) const;
    CQuoteDataItem* FindCell(int rowKey, int fieldId) const; // null without the row or the field
    int GetFieldIndex(int fieldId) const; // of its cell in every row; -1 none
    int GetRowCount() const { return static_cast<int>(m_rows.size()); }
    int GetRowKeyAt(int index) const { return GetRowAt(index).rowKey; }
    CQuoteDataArray& GetRowAt(int index) const; // throws for a bad index
    bool HasRowForId(const CString& id) const { return m_idMap.contains(id); }

    // Without the row: INT_MIN (NoRow) and the text untouched. Without the field: 0 (no value) and no text.
    int GetCellText(int rowKey, int fieldId, CString& text) const;
    double GetCellNumber(int rowKey, int fieldId, int multiplier, CString& text) const; // volumes times the multiplier
    int GetCellAttr(int rowKey, int fieldId) const; // the cell's changed flag
    void SetRowChanged(int rowKey, int value);

    // ---- What the bar columns are scaled by: 161 the change in percent, 160 a ratio of volumes

    void RecalcRange161();
    void RecalcRange160();
    bool TrackField79(CStockKey* key); // true: the range grew
    bool TrackField160(CStockKey* key);

    int range161Max = 0;
    int range161Min = 0;
    int range160Max = 0;
    int range160Min = 0;

private:
    CQuoteDataArray& AddRow(int rowKey, CStockKey* key);
    void BuildItems(CQuoteDataArray& row, CStockKey* key, CStockKey* relatedKey, const CQuoteCell* context) const;
    struct Update;
    int UpdateCells(CQuoteDataArray& row, const Update& update) const;
    std::pair<int, int> GetRange(int fieldId) const;

    std::vector<std::unique_ptr<CQuoteDataArray>> m_rows;
    std::vector<int> m_fields; // of each cell of a row; 0 where a field was named twice
    std::unordered_map<int, int> m_fieldMap;
    std::unordered_map<int, int> m_rowMap;
    std::map<CString, int> m_idMap; // to row keys, for BuildRowsFromIds
};
