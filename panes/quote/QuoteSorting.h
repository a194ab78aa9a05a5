#pragma once

#include "panes/quote/QuoteRowEntry.h"

#include <functional>
#include <optional>
#include <span>
#include <vector>

class CStockKey;
struct CQuoteCell;

struct QuoteSort {
    enum State { ListOrder, Descending, Ascending }; // in the order of the clicks, and as the settings store them

    QuoteSort AfterClickOn(int clicked) const;
    bool operator==(const QuoteSort&) const = default;

    int field = -1;
    int state = ListOrder;
};

// ---- Keys

using QuoteKeyFinder = std::function<CStockKey*(const CString& symbol)>;

bool IsTextSortField(int field);
CString GetSortText(CStockKey& key, int field);
// Comparable between symbols: prices in currency, volumes in shares or money. NoNumber: none.
double GetSortNumber(
    CStockKey& key, int field, CStockKey* underlying, const CQuoteCell& context, const QuoteKeyFinder& findKey);
// The symbol's part in the traded value of the indexes that it counts in, in millionths. INT_MIN: none.
int GetComponentVolumeRatio(CStockKey& key, const QuoteKeyFinder& findKey);

// ---- Orders

// Sorts the symbols between the headings by their keys; equal ones keep their order.
void SortSections(std::span<CQuoteRowEntry> rows, QuoteSort sort);

// Of each row in turn.
std::vector<UINT> GetRowPositions(std::span<const CQuoteRowEntry> rows);
std::vector<UINT> GetRowListIndexes(std::span<const CQuoteRowEntry> rows);
// Puts the rows into the order of these positions. False, and nothing moves, unless they name every row once.
bool ApplySavedOrder(std::vector<CQuoteRowEntry>& rows, const std::vector<UINT>& positions);

// What the panes of a warrant page tell each other after a sort.
struct SharedQuoteOrder {
    CString Write(const CString& ids) const; // for SymbolRelay::ShareSortedOrder
    static std::optional<SharedQuoteOrder> Read(const CString& text); // as that hands it on

    CString activeSymbol;
    int screenStart = 0;
    QuoteSort sort;
    std::vector<UINT> positions;
};
