#pragma once

#include "platform/coll/arrays.h"

#include <cstdint>
#include <map>
#include <span>
#include <vector>

class CQuoteDataItem;
class CStockKey;

// What the warrant and option calculators are given beside the quotes. The maps belong to the caller and go by symbol
// id.
struct CQuoteCell {
    using Inputs = std::map<CString, double>;

    std::map<int, int> visibleRows; // row key to screen row
    const Inputs* firstInputs = nullptr; // volatilities, of the underlying or else of the symbol
    CString referenceId; // the symbol or underlying that the second and third inputs are meant for
    const Inputs* secondInputs = nullptr; // assumed prices of underlyings
    bool useSecond = false;
    const Inputs* thirdInputs = nullptr; // years left
    bool useThird = false;
    bool useInputs = false; // look up underlyings and all three inputs
    bool useRelated = false; // look up underlyings and the first input
    std::vector<double> inputs; // as the calculators take them
};

bool IsVolatileField(int field); // its value belongs to one trading day
bool IsDerivedField(int field); // computed by the warrant and option calculators
bool IsHighlightField(int field); // a change may be marked
bool IsIdentityField(int field); // shows the trading state too
bool IsOddLotField(int field); // follows the odd-lot market
bool IsOptionType(int symbolType);
bool HasFractionalLots(const CStockKey& key); // the texts of its volumes have decimals
bool HasInnerOuterRatio(CStockKey& key);
// The whole part of the product; INT_MIN when it doesn't fit.
int TruncateScaled(double number, int scale);

// Fill a fresh cell. `relatedKey` is the underlying; both keys and the context may be null.
void FormatQuoteField(
    CStockKey* key, CStockKey* relatedKey, int fieldId, CQuoteDataItem& cell, std::int64_t changeStamp = 0);
void FormatDerivedField(CStockKey* key, CStockKey* relatedKey, int fieldId, CQuoteDataItem& cell,
    std::int64_t changeStamp, const CQuoteCell* context);
// In hundredths; Greeks in ten-thousandths, the underlying's price and change as its quote has them. INT_MIN: none.
int GetDerivedFieldValue(CStockKey* key, CStockKey* relatedKey, int fieldId, CString& text, const CQuoteCell* context);

std::span<const int> GetUnderlyingFields(); // columns that need the underlying beside the symbol
// What CQuoteCell::inputs begins with: the volatility of the underlying, else the symbol's own.
double GetVolatilityInput(CStockKey* key, CStockKey* underlying);

// May the warrant's values be computed from this underlying? Asks only when it trades in another market.
bool CanUseUnderlying(CStockKey* warrant, CStockKey* underlying);
void GetUnderlyingId(CStockKey* key, CString& id, bool marketOnly = false);
constexpr int WarrantsOfStock = 16; // the extended attribute with their ids
// Appends the ids of the indexes that the symbol counts in, each once.
void GetExtAttrV1List(CStockKey* key, CStringArray& ids);
