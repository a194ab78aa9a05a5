/*
 * Turns the quotes of a list into sort keys, orders rows by these keys and passes an order on as
 * text. IsTextSortField decides whether a field is compared by text or by number; SortSections
 * applies the same test to the keys that the rows already hold, so they must be filled from
 * GetSortText or GetSortNumber before it runs. Clicks lead a QuoteSort through its states.
 * ApplySavedOrder restores an order from row positions, the same numbers that SharedQuoteOrder
 * writes and reads.
 */
#include "panes/quote/QuoteSorting.h"

#include "libs/market/FieldSet.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "platform/text/mbcs.h"
#include "ui/grid/FieldRoles.h"
#include "ui/quote/QuoteDataItem.h"
#include "ui/quote/QuoteFields.h"
#include "util/TextLists.h"

using enum market::Field;
using enum market::SymbolType;

namespace {

constexpr double AmountUnit = 10000;

constexpr FieldSet AskPrices { Levels(FieldAskPrices), FieldAsk };

// An empty text or a dash must not become the 0 that atof would make of it, or symbols without a
// figure would mix with real zeros.
double ToNumber(const CString& text)
{
    return text.IsEmpty() || text == "--" ? NoNumber : std::atof(text);
}

// NoNumber has to come through unscaled, since its multiple would pass for a figure.
double Times(double number, double factor)
{
    return number == NoNumber || factor == NoNumber ? NoNumber : number * factor;
}

int GetShownField(CStockKey& key, int field)
{
    // The bar is replaced first, so that a simulated quote looks up the ratio's code and not the
    // bar's.
    field = field == FieldChangeBar ? FieldChangeRatio : field;
    return IsShowingSimQuote(&key) ? FieldCodeToFieldId(field) : field;
}

// The text, unlike the raw value, has the same scale for all symbols.
double ReadShown(CStockKey& key, int field)
{
    CString text;
    // Value and text are both needed: the value of plus or minus MarketPrice marks an order at the
    // market only if its text has no number. Such a bid sorts above every other price, such an ask
    // below.
    auto value = key.GetFieldString(GetShownField(key, field), text);
    // An order at the market outbids every price.
    if ((value == market::MarketPrice || value == -market::MarketPrice) && std::atof(text) == 0)
        return AskPrices.Has(field) ? -market::MarketPrice : market::MarketPrice;
    return ToNumber(text);
}

// For times and days, whose text atof would cut at the first separator: "09:30" would become 9.
// Only a dash counts as no figure here; an empty text still gives the value.
double ReadRaw(CStockKey& key, int field)
{
    CString text;
    auto value = key.GetFieldString(GetShownField(key, field), text);
    return text == "--" ? NoNumber : value;
}

// Formats the cell and reads the number back from its text, so that the order agrees with what a
// row displays.
double ReadCalculated(CStockKey& key, int field, CStockKey* underlying, const CQuoteCell& context)
{
    CQuoteDataItem cell;
    if (IsDerivedField(field))
        FormatDerivedField(&key, underlying, field, cell, 0, &context);
    else
        FormatQuoteField(&key, underlying, field, cell);
    return field == FieldUnderlyingChange ? cell.value : ToNumber(cell.text); // a change's text lacks its sign
}

// Brings the traded value to one scale. Types that show it as volume count in units of 10,000, so
// 25 becomes 250,000; a general index is multiplied by its own volume unit, and other types are
// left as they are.
double ReadTradedValue(CStockKey& key)
{
    auto type = key.GetSymbolType();
    if (CStockKey::IsShowStockValueFieldAsVol(type))
        return Times(key.GetStockValue(), AmountUnit);
    return Times(key.GetStockValue(), type == TypeGeneralIndex ? key.GetField(FieldVolumeUnit) : 1);
}

}

QuoteSort QuoteSort::AfterClickOn(int clicked) const
{
    // A new column starts with Descending, a second click gives Ascending and a third the default
    // QuoteSort, with field -1 and the list's own order.
    if (clicked != field || state == ListOrder)
        return { clicked, Descending };
    return state == Descending ? QuoteSort { clicked, Ascending } : QuoteSort {};
}

// ---- Keys

bool IsTextSortField(int field)
{
    return IsTextQuoteField(field) || field == FieldLastTradingDate || field == FieldExtraContractTerm
        || field == FieldMessage;
}

CString GetSortText(CStockKey& key, int field)
{
    CString text;
    key.GetFieldString(field, text);
    return text;
}

double GetSortNumber(
    CStockKey& key, int field, CStockKey* underlying, const CQuoteCell& context, const QuoteKeyFinder& findKey)
{
    auto type = key.GetSymbolType();
    auto& traits = GetFieldTraits(field);
    if (traits.Is(FieldTraits::Derived))
        return ReadCalculated(key, field, underlying, context);
    if (traits.kind == FieldKind::Seconds || traits.kind == FieldKind::Day)
        return ReadRaw(key, field);
    // Only currencies have rates: FieldRate reads the bid, the other rate field the previous
    // price.
    if (traits.face == FieldFace::Rate)
        return type == TypeCurrency ? ReadShown(key, field == FieldRate ? FieldBid : FieldPreviousPrice) : NoNumber;
    // Sorts by the signed body of the candle: open 102 and close 105 give 3, the reverse gives -3,
    // so falling candles come below rising ones.
    if (traits.face == FieldFace::Candle) {
        auto close = ReadShown(key, FieldPrice), open = ReadShown(key, FieldOpen);
        return close == NoNumber || open == NoNumber ? NoNumber : close - open;
    }
    switch (traits.rule) {
    case FieldRule::Volume:
    case FieldRule::VolumeInShares:
    case FieldRule::DepthSum:
        // Volumes are shown in lots of differing size. 12 lots of 1,000 give 12,000 and so rank
        // above 50 lots of 100.
        return Times(
            ReadShown(key, field), HasFractionalLots(key) ? GetTypeDependentField(&key) : GetVolumeUnitSize(&key));
    case FieldRule::Contract:
        return ReadCalculated(key, field, underlying, context);
    case FieldRule::InnerOuterRatio:
        return HasInnerOuterRatio(key) ? ReadRaw(key, field) : NoNumber;
    case FieldRule::TradedValue:
        return ReadTradedValue(key);
    case FieldRule::Ratio: {
        // Industries have a figure of their own.
        auto shown = ReadCalculated(key, field, nullptr, {});
        return shown == NoNumber ? GetComponentVolumeRatio(key, findKey) : shown * 10000;
    }
    case FieldRule::Decimal:
    case FieldRule::ThreeDecimals: {
        CString text;
        return key.GetDoubleFieldString(field, text);
    }
    case FieldRule::NotForForeignFutures:
        return type == TypeForeignIndexFutures || type == TypeForeignIndexSpot ? NoNumber : ReadShown(key, field);
    default:
        return ReadShown(key, field);
    }
}

// Divides the symbol's traded value by the summed volume of its indexes, after bringing that sum
// to the same unit. With a value of 50, a sum of 2 and a unit of 10,000 the result is 50 / 20,000,
// or 2,500 millionths.
int GetComponentVolumeRatio(CStockKey& key, const QuoteKeyFinder& findKey)
{
    CStringArray indexes;
    GetExtAttrV1List(&key, indexes);
    double sum = 0;
    int lotSize = 0;
    for (auto& id : indexes) {
        // One index that can't be found voids the result, because a sum without it would make the
        // share too large.
        auto* index = findKey(id);
        if (!index)
            return INT_MIN;
        sum += std::max(index->GetField(FieldVolume), 0);
        lotSize = index->GetField(FieldVolumeUnit);
    }
    auto type = key.GetSymbolType();
    auto isSectorIndex = type == TypeSectorIndex || type == TypeSubIndustryIndex;
    // The lot size is that of the last index in the list; 0 is taken as 1 to keep the divisor from
    // becoming zero.
    auto unit = isSectorIndex ? 1 : type == TypeGeneralStock ? (lotSize ? lotSize : 1) : AmountUnit;
    // A symbol without indexes also ends here, as its sum is still 0.
    if (key.GetStockValue() <= 0 || sum < 1 || unit < 0)
        return INT_MIN;
    return TruncateScaled(key.GetStockValue() / (sum * unit), 1'000'000);
}

// ---- Orders

void SortSections(std::span<CQuoteRowEntry> rows, QuoteSort sort)
{
    if (sort.state == QuoteSort::ListOrder)
        return;
    auto comesFirst = [isText = IsTextSortField(sort.field), isDescending = sort.state == QuoteSort::Descending](
                          auto& first, auto& second) {
        // Descending swaps the operands instead of negating the result. Negated, equal rows would
        // each come before the other, which std::stable_sort does not allow, and they would lose
        // their order.
        auto &low = isDescending ? second : first, &high = isDescending ? first : second;
        return isText ? MbCompareNoCase(low.text, high.text) < 0 : low.sortKey < high.sortKey;
    };
    // Each run ends before a heading and the next starts behind it, so headings never move.
    // Ascending, the keys 3, 1, heading, 2 become 1, 3, heading, 2.
    for (auto start = rows.begin(); start != rows.end();) {
        auto end = std::find_if(start, rows.end(), std::mem_fn(&CQuoteRowEntry::IsSection));
        std::stable_sort(start, end, comesFirst);
        start = end == rows.end() ? end : end + 1;
    }
}

std::vector<UINT> GetRowPositions(std::span<const CQuoteRowEntry> rows)
{
    std::vector<UINT> positions(rows.size());
    std::ranges::transform(rows, positions.begin(), &CQuoteRowEntry::position);
    return positions;
}

std::vector<UINT> GetRowListIndexes(std::span<const CQuoteRowEntry> rows)
{
    std::vector<UINT> indexes(rows.size());
    std::ranges::transform(rows, indexes.begin(), &CQuoteRowEntry::listIndex);
    return indexes;
}

bool ApplySavedOrder(std::vector<CQuoteRowEntry>& rows, const std::vector<UINT>& positions)
{
    auto byPosition = rows;
    std::ranges::sort(byPosition, {}, &CQuoteRowEntry::position);
    auto named = positions;
    std::ranges::sort(named);
    // Comparing both sorted lists finds missing, foreign and repeated positions at once, before
    // any row is touched.
    if (named != GetRowPositions(byPosition))
        return false;
    // The position serves as index into the sorted copy, so the rows' positions have to run from 0
    // without gaps. Positions 2, 0, 1 put the last row first.
    std::ranges::transform(positions, rows.begin(), [&](UINT position) { return byPosition.at(position); });
    return true;
}

CString SharedQuoteOrder::Write(const CString& ids) const
{
    CString order;
    for (auto position : positions)
        order.AppendFormat(order.IsEmpty() ? "%d" : ",%d", position);
    return FormatText(
        "SortColumn:sort:%s,%d,%d,%d;Idxs:%s-IDs:%s", activeSymbol, screenStart, sort.field, sort.state, order, ids);
}

// Expects a text like "sort:A,0,49,1;Idxs:2,0,1": four values before the semicolon, and the
// positions after the first colon behind it.
std::optional<SharedQuoteOrder> SharedQuoteOrder::Read(const CString& text)
{
    auto head = text.SpanExcluding(";");
    auto tail = text.Mid(head.GetLength());
    head.Replace("sort:", "");
    CStringArray values;
    SplitToArray(head, &values, ',', FALSE);
    CUIntArray positions;
    SplitToUIntArray(tail.Mid(tail.Find(':') + 1).Trim(), positions);
    // A wrong number of values becomes state -1, which the range check below turns away together
    // with unknown states.
    auto state = values.GetSize() == 4 ? std::atoi(values[3]) : -1;
    if (state < QuoteSort::ListOrder || state > QuoteSort::Ascending || positions.IsEmpty())
        return {};
    return SharedQuoteOrder { values[0], std::atoi(values[1]), { std::atoi(values[2]), state },
        { positions.begin(), positions.end() } };
}
