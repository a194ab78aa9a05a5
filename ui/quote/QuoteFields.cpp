/*
 * Sorts fields and symbols into kinds and works out the derived fields, whose values are
 * calculated and not simply read from the key. FormatDerivedField fills a cell along one of three
 * paths: moneyness from price and strike, issue volumes from the key, and the rest through
 * GetDerivedFieldValue, which asks the warrant or the option calculation. The related key is the
 * underlying, and GetUnderlyingId finds its id. CanUseUnderlying decides whether a warrant may be
 * calculated with an underlying from another exchange.
 */
#include "ui/quote/QuoteFields.h"

#include "libs/market/Exchanges.h"
#include "libs/market/FieldSet.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/FieldTraits.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolTable.h"
#include "libs/text/StrUtil.h"
#include "platform/text/mbcs.h"
#include "services/StockMgr.h"
#include "ui/quote/QuoteFormatter.h"
#include "util/Values.h"

#include <cmath>

using enum market::Field;
using enum market::SymbolType;

namespace {

constexpr int IndexesAttribute = 12, WarrantKindAttribute = 101, NoMoneynessAttribute = 102;

// Asked of the warrant calculation whatever the type of the symbol.
constexpr FieldSet WarrantEngineFields { FieldVolatility, FieldLeverage, FieldEffectiveLeverage, FieldPremium,
    FieldBreakEven };
constexpr FieldSet ImpliedByMarket { FieldImpliedVolatility, FieldBidVolatility, FieldAskVolatility,
    FieldImpliedExerciseProbability };
constexpr FieldSet Greeks { FieldDelta, FieldGamma, FieldTheta, FieldVega, FieldRho };
// Their cells take the state marks from the underlying, not from the symbol of the row.
constexpr FieldSet UnderlyingQuoteFields { FieldUnderlyingPrice, FieldUnderlyingChange, FieldUnderlyingChangeRatio };
constexpr FieldSet IssueFields { FieldOutstandingShare, FieldIssuedVolume };

double ReadVolatility(CStockKey* key, bool usesUnderlying)
{
    CString text;
    return key->GetWarrantFieldString(FieldVolatility, nullptr, {}, text, usesUnderlying);
}

bool IsWarrant(const CStockKey& key)
{
    return CWarrantCalcEngine::IsWarrantSymbol(key.GetSymbolType(), key.GetSubType());
}

CString GetId(const CStockKey& key)
{
    CString id;
    key.GetID(id);
    return id;
}

CString GetMarket(const CString& id)
{
    return CSymbolTableMgr::GetSymbolAndExchID(id).second;
}

// Text that isn't a number, such as "--", gives 0, so callers test for a positive result.
double ReadNumber(CStockKey& key, int field)
{
    CString text;
    key.GetFieldString(field, text);
    return std::atof(text);
}

// How far the underlying stands in the money, in percent of the strike.
void FormatMoneyness(CStockKey* key, CStockKey* underlying, CQuoteDataItem& cell)
{
    cell.text = "--";
    CString hidden, kind;
    if (!key || !underlying || (key->GetExtAttrField(NoMoneynessAttribute, "V1", hidden) && !hidden.IsEmpty()))
        return;
    // Without a last price the reference price stands in.
    auto price = ReadNumber(*underlying, FieldPrice);
    if (price <= 0)
        price = ReadNumber(*underlying, FieldReference);
    auto strike = ReadNumber(*key, FieldStrike);
    if (price <= 0 || strike <= 0)
        return;
    if (!key->GetExtAttrField(WarrantKindAttribute, "V4", kind))
        key->GetFieldString(FieldWarrantKind, kind); // options lack the attribute
    // MakeUpper changes `kind` itself, so the second comparison sees capitals as well and must
    // come second. With a price of 110 and a strike of 100, kinds C and U give 10.00 and any other
    // -10.00.
    auto gainsWithPrice = kind.MakeUpper() == "C" || kind == "U";
    cell.text.Format("%.2f", (gainsWithPrice ? price - strike : strike - price) * 100 / strike);
    cell.value = MbLen(cell.text);
}

}

// A field is volatile unless its traits say otherwise, so ResetVolatileItems blanks a field
// without the Lasting trait.
bool IsVolatileField(int field)
{
    return !GetFieldTraits(field).Is(FieldTraits::Lasting);
}
bool IsDerivedField(int field)
{
    return GetFieldTraits(field).Is(FieldTraits::Derived);
}
bool IsHighlightField(int field)
{
    return !GetFieldTraits(field).Is(FieldTraits::Quiet);
}
bool IsIdentityField(int field)
{
    return IsSymbolLabelField(field) || field == FieldTime;
}
bool IsOddLotField(int field)
{
    return GetFieldTraits(field).Is(FieldTraits::OddLot);
}

// Wider than options: futures and the spot types count too, and GetDerivedFieldValue sends them
// all to the option calculation.
bool IsOptionType(int symbolType)
{
    constexpr int types[] = { TypeFutures, TypeFuturesSpot, TypeOption, TypeOptionSpot, TypeForeignIndexFutures,
        TypeForeignIndexSpot, TypeGeneralFutures, TypeGeneralFuturesSpot };
    return std::ranges::find(types, symbolType) != std::end(types);
}

bool HasFractionalLots(const CStockKey& key)
{
    return key.GetSymbolType() == TypeEmergingStock
        || (key.GetSymbolType() == TypeGeneralStock && key.GetExchID() == market::ExchangeUnitedStates);
}

bool HasInnerOuterRatio(CStockKey& key)
{
    auto type = key.GetSymbolType();
    return (type != TypeGeneralIndex || key.GetSubType() == market::SubTypeChineseIndex)
        && type != TypeForeignIndexFutures && type != TypeForeignIndexSpot && type != TypeGeneralFutures
        && key.GetField(FieldTime) > 0;
}

// Cuts off and doesn't round: 1.239 at scale 100 gives 123. The small addition follows the sign,
// so -0.29 gives -29. What doesn't fit an int, or isn't a number, becomes INT_MIN instead of an
// undefined conversion.
int TruncateScaled(double number, int scale)
{
    auto scaled = number * scale;
    scaled += std::copysign(1e-6, scaled); // 0.29 * 100 falls just short of 29
    return std::abs(scaled) < INT_MAX ? static_cast<int>(scaled) : INT_MIN;
}

void FormatQuoteField(
    CStockKey* key, CStockKey* relatedKey, int fieldId, CQuoteDataItem& cell, std::int64_t changeStamp)
{
    cell = QuoteFormatter(key, relatedKey).Format(fieldId, changeStamp);
}

void FormatDerivedField(CStockKey* key, CStockKey* relatedKey, int fieldId, CQuoteDataItem& cell,
    std::int64_t changeStamp, const CQuoteCell* context)
{
    // For a field that isn't derived the cell stays untouched.
    if (!IsDerivedField(fieldId))
        return;
    if (fieldId == FieldMoneyness) {
        FormatMoneyness(key, relatedKey, cell);
    } else if (IssueFields.Has(fieldId)) {
        cell.text = "--";
        auto number = key ? key->GetDoubleFieldString(fieldId, cell.text) : NoNumber;
        cell.value = number == NoNumber ? INT_MIN : CDataTypeConvert::DoubleToLong(number);
    } else {
        cell.value = GetDerivedFieldValue(key, relatedKey, fieldId, cell.text, context);
    }
    cell.fieldId = fieldId;
    cell.changed = 0;
    cell.changeStamp = changeStamp;
    if (auto* shown = UnderlyingQuoteFields.Has(fieldId) ? relatedKey : key) {
        cell.quoteField12 = shown->GetField(FieldDeferral);
        cell.statusCode = shown->GetField(FieldState);
    }
}

// A missing key, a symbol that is neither warrant nor option, and a failed calculation give
// INT_MIN.
int GetDerivedFieldValue(CStockKey* key, CStockKey* relatedKey, int fieldId, CString& text, const CQuoteCell* context)
{
    text = "--";
    if (!key)
        return INT_MIN;
    // Static, so that `inputs` below can refer to it or to the context without copying a vector.
    static const std::vector<double> none;
    // What the price of a warrant implies now has nothing to do with an assumed price of its underlying.
    auto isAssumed = context && !(ImpliedByMarket.Has(fieldId) && IsWarrant(*key));
    auto& inputs = isAssumed ? context->inputs : none;
    auto number = NoNumber;
    if (WarrantEngineFields.Has(fieldId) || IsWarrant(*key))
        number = key->GetWarrantFieldString(fieldId, relatedKey, inputs, text, CanUseUnderlying(key, relatedKey));
    else if (IsOptionType(key->GetSymbolType()))
        number = key->GetOptFieldString(fieldId, relatedKey, inputs, text, 0, true);
    if (number == NoNumber || text == "--")
        return INT_MIN;
    // These two are cut to whole units from the number itself. The others go by the text, so the
    // value agrees with what is shown: "12.35" gives 1235, and a Greek of "0.5123" gives 5123.
    if (fieldId == FieldUnderlyingPrice || fieldId == FieldUnderlyingChange)
        return TruncateScaled(number, 1);
    return TruncateScaled(std::atof(text), Greeks.Has(fieldId) ? 10000 : 100);
}

bool CanUseUnderlying(CStockKey* warrant, CStockKey* underlying)
{
    auto* hub = GetSymbolHub();
    // With the same exchange, or too little to judge by, nothing speaks against the underlying.
    // The same holds below for an unknown market.
    if (!warrant || !underlying || !hub || warrant->GetExchID() == underlying->GetExchID())
        return true;
    auto id = GetId(*underlying);
    auto ownMarket = GetMarket(GetId(*warrant)), market = GetMarket(id);
    if (ownMarket.IsEmpty() || market.IsEmpty() || ownMarket == market)
        return true;
    CString text;
    int number = 0;
    // Across markets the underlying needs a name in the symbol table, and a nonzero answer to the
    // login query rules it out.
    if (!hub->LookUpSymbolGetString(FieldName, id, text) || text.IsEmpty()
        || QueryLoginInfoNumber(std::to_string(underlying->GetExchID()).c_str(), number))
        return false;
    // The last test is a trial: the underlying is usable if it leads to a positive volatility. It
    // passes true directly, since asking this function again would never end.
    return warrant->GetWarrantFieldString(FieldVolatility, underlying, {}, text, true) > 0;
}

std::span<const int> GetUnderlyingFields()
{
    // Collected on the first call and kept, so the span stays valid.
    static const auto fields = [] {
        std::vector<int> found;
        for (int field = 0; field < market::FieldLimit; ++field)
            if (GetFieldTraits(field).Is(FieldTraits::OfUnderlying))
                found.push_back(field);
        return found;
    }();
    return fields;
}

double GetVolatilityInput(CStockKey* key, CStockKey* underlying)
{
    // The underlying's own volatility goes first, and the warrant's is the fallback. Zero and
    // negative results count as none.
    if (auto volatility = underlying ? ReadVolatility(underlying, true) : NoNumber; volatility > 0)
        return volatility;
    auto volatility = ReadVolatility(key, CanUseUnderlying(key, underlying));
    return volatility > 0 ? volatility : NoNumber;
}

void GetUnderlyingId(CStockKey* key, CString& id, bool marketOnly)
{
    id.Empty();
    if (!key)
        return;
    // A spot id is returned whole, whatever `marketOnly` says. Only a warrant without one goes on
    // to its underlying field.
    key->GetSpotID(id);
    if (!id.IsEmpty() || !IsWarrant(*key))
        return;
    key->GetFieldString(FieldUnderlying, id);
    if (id == "--")
        id.Empty();
    if (auto market = GetMarket(id); marketOnly && !market.IsEmpty())
        id = market;
}

// Appends to `ids` and drops repeats within the new part only: "A,B,A" adds A and B, even if A was
// there before. Callers that want a fresh list empty it first.
void GetExtAttrV1List(CStockKey* key, CStringArray& ids)
{
    CString list;
    if (!key || !key->GetExtAttrField(IndexesAttribute, "V1", list))
        return;
    auto first = ids.GetSize();
    // Tokenize makes `place` negative when nothing is left and then returns an empty text, which
    // is why empty ids are skipped.
    for (int place = 0; place >= 0;) {
        auto id = list.Tokenize(",", place);
        if (!id.IsEmpty() && std::find(ids.begin() + first, ids.end(), id) == ids.end())
            ids.Add(id);
    }
}
