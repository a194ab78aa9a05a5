/*
 * Computes what an option or warrant is worth from its own quote and that of its underlying.
 * GetWarrantFieldString finds the underlying, gathers the pricing terms and the market prices into
 * a Contract, and FieldOf derives the wanted field from it and writes its text through Show.
 * Inside a Contract prices are per share of the underlying; the ratio brings results back to the
 * scale of the warrant. A value that can't be had travels as NoNumber and reads "--". The
 * intrinsic value by minute goes another way: InnerValueAt turns integer prices of the underlying
 * into integer prices of the contract.
 */
#include "libs/quotes/StockKey.h"

#include "libs/market/Calendar.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/market/Pricing.h"
#include "libs/market/Quote.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/MonthFutures.h"

#include <cmath>

using enum market::Field;

// Values of options and warrants, computed from the quotes of the contract and its underlying.
namespace {

constexpr double DefaultRate = 0.016;
constexpr double ShortestLife = 1e-10;
constexpr double LeastPrice = 0.005; // less reads 0.00

double RisklessRate()
{
    CStringArray* row = nullptr;
    // The rate is the second column of the row. Text that isn't a number reads as 0, not as the
    // default.
    if (!CStockKey::GetInfoStringArray(market::InfoOptionParameters, "RATE", &row) || row->GetSize() < 2)
        return DefaultRate;
    return std::atof(row->GetAt(1));
}

double ToNumber(const CStockKey& key, int price)
{
    // A price of 12345 with 2 decimals becomes 123.45.
    return key.HasPrice(price) ? price / std::pow(10.0, key.GetDecimalPt()) : market::NoNumber;
}

double Show(double value, const char* format, CString& text)
{
    // Also catches quotients by zero, so the cases of FieldOf divide without checks of their own.
    // The result keeps its full precision; only the text is rounded.
    if (value == market::NoNumber || !std::isfinite(value)) {
        text = "--";
        return market::NoNumber;
    }
    text.Format(format, value);
    return value;
}

// As quote lists show the symbol's own price and changes; the result is the raw value.
double ShowUnderlying(int field, CStockKey& spot, CString& text)
{
    if (field == FieldUnderlyingPrice)
        return spot.GetFieldString(FieldPrice, text);
    if (field == FieldUnderlyingChange)
        return spot.GetFieldString(FieldChange, text, 1);
    return spot.GetFieldString(FieldChangeRatio, text, 2);
}

bool IsCall(const market::Symbol& symbol)
{
    // 'U' is a call without time value, see hasTimeValue in GetWarrantFieldString. Other letters
    // count as puts.
    return symbol.right == 'C' || symbol.right == 'U';
}

// A contract's multiplier is money a point, not shares a warrant.
double SharesOf(const market::Symbol& symbol)
{
    // The fallback to 1 also keeps the divisions by this ratio defined.
    return CWarrantCalcEngine::IsWarrantSymbol(symbol.type, symbol.subType) && symbol.ratio > 0 ? symbol.ratio : 1;
}

// A warrant at 0.50 with a ratio of 0.1 is held here as 5.00 and multiplied by the ratio again for
// display. `price` and `lastPrice` differ only under an assumed price of the underlying, where
// `price` is the theoretical one.
struct Contract {
    market::OptionTerms terms;
    double price = market::NoNumber; // at terms.spot, per share of the underlying
    double lastPrice = market::NoNumber; // in the market
    double bid = market::NoNumber;
    double ask = market::NoNumber;
    double ratio = 1;
    bool hasTimeValue = true; // bull and bear contracts have none
};

double InnerValue(const Contract& contract)
{
    auto& terms = contract.terms;
    // With a strike of 100 and the underlying at 103, a call has 3 and a put 0.
    return std::max(terms.isCall ? terms.spot - terms.strike : terms.strike - terms.spot, 0.0);
}

// What has no time value follows its underlying share for share, and nothing else.
market::OptionValues ValuesOf(const Contract& contract)
{
    if (contract.hasTimeValue)
        return market::PriceOption(contract.terms);
    return { .delta = InnerValue(contract) == 0 ? 0.0
            : contract.terms.isCall             ? 1.0
                                                : -1.0,
        .exerciseProbability = market::NoNumber };
}

double ImpliedOf(const Contract& contract, double price)
{
    if (price == market::NoNumber || price <= 0 || !contract.hasTimeValue)
        return market::NoNumber;
    auto implied = market::ImpliedVolatility(contract.terms, price);
    // A result that isn't positive counts as no solution.
    return implied > 0 ? implied : market::NoNumber;
}

double TheoryOf(const Contract& contract)
{
    return contract.hasTimeValue ? market::OptionPrice(contract.terms) : InnerValue(contract);
}

double ScaledBy(double value, double factor)
{
    // The mark for no value must pass unscaled, or Show would no longer recognise it and print it
    // as a number.
    return value == market::NoNumber ? value : value * factor;
}

// Takes its own copy of the contract, since one case overwrites the volatility. Results come in
// the unit of the text, percentages too, except for FieldVolatility: 0.2 reads "20.00" and returns
// 0.2.
double FieldOf(int field, Contract contract, CString& text)
{
    auto& terms = contract.terms;
    auto ratio = contract.ratio;
    auto price = contract.price;
    auto lastPrice = contract.lastPrice;
    // Tested on the warrant's own scale, where the text is rounded. The mark for no value is
    // negative and fails both tests.
    auto hasPrice = price * ratio >= LeastPrice, hasLastPrice = lastPrice > 0;
    auto values = ValuesOf(contract);
    switch (field) {
    case FieldIntrinsicValue:
        return Show(InnerValue(contract) * ratio, "%.2f", text);
    case FieldTimeValue:
        // Not floored: a contract that trades below its intrinsic value shows a negative time
        // value, while FieldRemainingValue stops at 0.
        return Show(hasPrice ? (price - InnerValue(contract)) * ratio : market::NoNumber, "%.2f", text);
    case FieldDelta:
        return Show(values.delta * ratio, "%.4f", text);
    case FieldGamma:
        return Show(values.gamma * ratio, "%.6f", text);
    case FieldTheta:
        return Show(values.theta * ratio, "%.4f", text);
    case FieldVega:
        return Show(values.vega * ratio, "%.4f", text);
    case FieldRho:
        return Show(values.rho * ratio, "%.4f", text);
    case FieldVolatility:
        return Show(terms.volatility * 100, "%.2f", text) == market::NoNumber ? market::NoNumber : terms.volatility;
    case FieldImpliedVolatility:
        return Show(ScaledBy(ImpliedOf(contract, lastPrice), 100), "%.2f", text);
    case FieldBidVolatility:
        return Show(ScaledBy(ImpliedOf(contract, contract.bid), 100), "%.2f", text);
    case FieldAskVolatility:
        return Show(ScaledBy(ImpliedOf(contract, contract.ask), 100), "%.2f", text);
    case FieldTheoryPrice:
        return Show(TheoryOf(contract) * ratio, "%.2f", text);
    case FieldExerciseProbability:
        return Show(ScaledBy(values.exerciseProbability, 100), "%.2f", text);
    case FieldImpliedExerciseProbability: {
        auto implied = ImpliedOf(contract, lastPrice);
        if (implied == market::NoNumber)
            return Show(implied, "", text);
        // The probability that the market price implies: the terms are valued again with the
        // implied volatility in place of the given one.
        terms.volatility = implied;
        return Show(market::PriceOption(terms).exerciseProbability * 100, "%.2f", text);
    }
    case FieldMoneyness:
        // Signed, unlike the intrinsic value: a call with a strike of 100 and the underlying at 95
        // gives -5.00.
        return Show(
            (terms.isCall ? terms.spot - terms.strike : terms.strike - terms.spot) / terms.strike * 100, "%.2f", text);
    case FieldLeverage:
        // Both are per share: 50 against 5 gives 10.00, and with a delta of 0.6 the effective
        // leverage is 6.00.
        return Show(hasPrice ? terms.spot / price : market::NoNumber, "%.2f", text);
    case FieldEffectiveLeverage:
        return Show(hasPrice ? std::abs(values.delta) * terms.spot / price : market::NoNumber, "%.2f", text);
    case FieldPremium: {
        // How far the underlying has to move for the holder to break even. A call with strike 100
        // and price 5 breaks even at 105; with the underlying at 102 that is 3 / 102, or 2.94.
        auto breakEven = terms.isCall ? terms.strike + price : terms.strike - price;
        auto premium = (terms.isCall ? breakEven - terms.spot : terms.spot - breakEven) / terms.spot * 100;
        return Show(hasPrice ? premium : market::NoNumber, "%.2f", text);
    }
    case FieldBreakEven:
        return Show(
            hasPrice ? (terms.isCall ? terms.strike + price : terms.strike - price) : market::NoNumber, "%.2f", text);
    case FieldTheoryDifference:
        // Market less theory; FieldAssumedGain is theory less market. At a last price of 4 and a
        // theory of 5 with ratio 1 they show -1.00 and 1.00, and FieldAssumedReturn 25.00.
        return Show(hasLastPrice ? (lastPrice - TheoryOf(contract)) * ratio : market::NoNumber, "%.2f", text);
    case FieldRemainingValue:
        return Show(
            hasPrice ? std::max(price - InnerValue(contract), 0.0) / price * 100 : market::NoNumber, "%.2f", text);
    case FieldAssumedReturn:
        return Show(hasLastPrice ? (TheoryOf(contract) - lastPrice) / lastPrice * 100 : market::NoNumber, "%.2f", text);
    case FieldAssumedPrice:
        return Show(TheoryOf(contract) * ratio, "%.2f", text);
    case FieldAssumedGain:
        return Show(hasLastPrice ? (TheoryOf(contract) - lastPrice) * ratio : market::NoNumber, "%.2f", text);
    default:
        return Show(market::NoNumber, "", text);
    }
}

}

// Of the option's month, or of the next one where that has ended; as it trades by day and by night.
static CString FindFutures(const CString& near, int expiry)
{
    constexpr int Month = 100, December = 12, Year = 10000;
    // An expiry of 20241218 gives month 202412 and next 202501; 20240315 gives 202403 and 202404.
    int month = expiry / Month, next = month % 100 == December ? (expiry / Year + 1) * 100 + 1 : month + 1;
    auto futures = GetFuturesOfMonth(near, month);
    if (futures.IsEmpty())
        futures = GetFuturesOfMonth(near, next);
    if (futures.IsEmpty())
        return {};
    auto& allDay = stock_source::GetSymbols()->At(stock_source::Find(futures.Std())).twinId;
    return allDay.empty() ? futures : CString(allDay);
}

// Warrants and closed options keep their spot, and so does an option whose spot has a price and
// isn't closed. Otherwise the spot's attribute names a near contract, from which the future of the
// option's month is found. If a step finds nothing, the spot is the answer.
CStockKey* CStockKey::GetLiveSpot(CStockKey* spot)
{
    constexpr int FuturesAttribute = 17;
    spot = spot ? spot : Spot();
    if (!spot || Info().type != market::TypeOption || GetField(FieldState) == market::StateClosed)
        return spot;
    bool trades = spot->HasPrice(spot->GetField(FieldPrice)) && spot->GetField(FieldState) != market::StateClosed;
    CString near;
    if (trades || !spot->GetExtAttrField(FuturesAttribute, "V1", near))
        return spot;
    auto futures = FindFutures(near, Info().expiry);
    if (futures.IsEmpty())
        return spot;
    // Made anew only when the wanted future changes. The key owns it, so a pointer returned
    // earlier ends with that change.
    if (!m_futures || !m_futures->IsMyID(futures)) {
        m_futures = std::make_unique<CStockKey>();
        m_futures->Setup(futures);
    }
    m_futures->UpdateQuote();
    return m_futures.get();
}

double CStockKey::PriceNow()
{
    auto price = ToNumber(*this, GetField(FieldPrice));
    // Before the first trade the reference price stands in.
    return price != market::NoNumber ? price : ToNumber(*this, GetField(FieldReference));
}

CStockKey* CStockKey::Spot()
{
    if (!next && !m_warrantSpot && !Info().spotId.empty()) {
        m_warrantSpot = std::make_unique<CStockKey>();
        m_warrantSpot->Setup(Info().spotId.c_str());
    }
    auto* spot = next ? next.get() : m_warrantSpot.get();
    if (spot)
        spot->UpdateQuote(); // nobody else may follow it
    return spot;
}

// An input that is absent or not positive gives way to the live value: volatility to that of the
// underlying, the assumed price to the present one, years to the days until expiry. The volatility
// is a fraction, not a percentage.
double CStockKey::GetWarrantFieldString(
    int field, CStockKey* underlying, const std::vector<double>& inputs, CString& text, bool useUnderlying)
{
    // Set first, so that the early returns leave a valid text.
    text = "--";
    if (!useUnderlying || !m_data)
        return market::NoNumber;
    auto& symbol = Info();
    auto isOfUnderlying = field >= FieldUnderlyingPrice && field <= FieldUnderlyingChangeRatio;
    if (symbol.strike == 0 && !isOfUnderlying) { // an underlying itself
        auto volatility
            = field == FieldVolatility ? m_data->GetQuote().GetNumber(FieldSpotVolatility) : market::NoNumber;
        return Show(ScaledBy(volatility, 100), "%.2f", text) == market::NoNumber ? market::NoNumber : volatility;
    }
    auto* spot = underlying ? underlying : Spot();
    if (!spot || !spot->GetData())
        return market::NoNumber;
    spot->UpdateQuote();
    // Answered before the terms are gathered: these fields need neither volatility nor expiry.
    if (isOfUnderlying)
        return ShowUnderlying(field, *spot, text);

    Contract contract;
    auto& terms = contract.terms;
    auto isAssumed = inputs.size() > 1 && inputs[1] > 0;
    auto* live = GetLiveSpot(spot);
    terms.spot = isAssumed ? inputs[1] : live->PriceNow();
    // The strike is kept as an integer: 12050 with 2 decimals is 120.50.
    terms.strike = symbol.strike / std::pow(10.0, symbol.decimals);
    terms.isCall = IsCall(symbol);
    terms.rate = RisklessRate();
    terms.volatility
        = !inputs.empty() && inputs[0] > 0 ? inputs[0] : spot->GetData()->GetQuote().GetNumber(FieldSpotVolatility);
    constexpr int LastDay = 1; // counts whole: the contract trades on it
    int days = 0;
    auto hasLife = CWarrantCalcEngine::GetRemDay(this, days);
    // 73 days left make 0.2 years; on the last day 0 is raised to 1, about 0.0027 years. The lower
    // bound holds for a given number of years too.
    terms.years = std::max(
        inputs.size() > 2 && inputs[2] > 0 ? inputs[2] : COptCalcEngine::CalcYearPeriod(std::max(days, LastDay)),
        ShortestLife);
    // The test of the volatility also covers the mark for no value, which is negative.
    if (terms.spot == market::NoNumber || terms.volatility <= 0 || !hasLife)
        return market::NoNumber;

    contract.hasTimeValue = symbol.right == 'C' || symbol.right == 'P';
    contract.ratio = SharesOf(symbol);
    // Yesterday's price tells nothing beside today's underlying.
    bool isOfToday = HasPrice(GetField(FieldPrice)) || !live->HasPrice(live->GetField(FieldPrice));
    // PriceNow would fall back to the reference price. So a contract without a trade, whose
    // underlying has one, gets no last price, and the fields that need it read "--".
    contract.lastPrice = isOfToday ? ScaledBy(PriceNow(), 1 / contract.ratio) : market::NoNumber;
    // The market price belongs to the present underlying; at an assumed one the theoretical price
    // takes its place, so that leverage, premium and the like fit together.
    contract.price = isAssumed ? TheoryOf(contract) : contract.lastPrice;
    contract.bid = ScaledBy(ToNumber(*this, GetField(FieldBid)), 1 / contract.ratio);
    contract.ask = ScaledBy(ToNumber(*this, GetField(FieldAsk)), 1 / contract.ratio);
    return FieldOf(field, contract, text);
}

// Options and warrants take the same path; SharesOf and the contract's right make the difference
// there.
double CStockKey::GetOptFieldString(
    int field, CStockKey* underlying, const std::vector<double>& inputs, CString& text, int mode, bool useUnderlying)
{
    return GetWarrantFieldString(field, underlying, inputs, text, useUnderlying);
}

int CStockKey::InnerValueAt(int spotPrice)
{
    auto& symbol = Info();
    auto spot = symbol.strike != 0 && Spot() ? ToNumber(*Spot(), spotPrice) : market::NoNumber;
    if (spot == market::NoNumber)
        return INT_MIN;
    // Underlying and contract may have different decimals, so the price goes through a plain
    // number into the contract's units. A price of 10350 with 2 decimals is 103.5; against a
    // strike of 10000 with 2 decimals a call is 350 above, and a warrant ratio of 0.1 makes that
    // 35.
    auto above = spot * std::pow(10.0, symbol.decimals) - symbol.strike;
    return static_cast<int>(std::lround(std::max(IsCall(symbol) ? above : -above, 0.0) * SharesOf(symbol)));
}

int CStockKey::GetInnerValueCurrentIndex()
{
    // The records are those of the underlying's minutes, so an index here is an index there.
    return Info().strike != 0 && Spot() ? Spot()->UpdateTick(market::SetMinutes) : 0;
}

int CStockKey::GetInnerValueTickField(int index, int field)
{
    if (!Spot())
        return INT_MIN;
    if (field == FieldPrice)
        return InnerValueAt(Spot()->GetTickField(market::SetMinutes, index, FieldBarClose));
    return field == FieldTime ? Spot()->GetTickField(market::SetMinutes, index, field) : INT_MIN;
}

double CStockKey::GetInnerValueByPreClose()
{
    // Also in integer price units. INT_MIN becomes -2147483648.0, which marks a missing double.
    return Spot() ? InnerValueAt(Spot()->GetField(FieldReference)) : market::NoNumber;
}

// Calendar days from the symbol's trading date, or from the feed's clock when it has none. False
// when no expiry is known; `days` is then 0. From 20240310 to 20240315 it counts 5, and after
// expiry 0.
bool CWarrantCalcEngine::GetRemDay(CStockKey* key, int& days)
{
    constexpr int LastTradingDate = 211;
    days = 0;
    auto* feed = stock_source::GetFeed();
    if (!key || !feed || key->GetSymbolNo() == market::NoSymbol)
        return false;
    auto expiry = stock_source::GetSymbols()->At(key->GetSymbolNo()).expiry;
    // The symbol table may lack the date; the quote is asked then. A missing field is INT_MIN and
    // fails the test below.
    if (expiry <= 0)
        expiry = key->GetField(LastTradingDate);
    auto today = key->GetTradingDate();
    if (today == INT_MIN)
        today = market::DateOf(feed->Now());
    if (expiry <= 0)
        return false;
    days = std::max(market::DaysSince1970(expiry) - market::DaysSince1970(today), 0);
    return true;
}

CString GetOPTVolatilityString(double value)
{
    CString text;
    // 12.3 reads "12.30"; a missing value reads "--".
    Show(value, "%.2f", text);
    return text;
}

CString GetBaseDifString(double value, int mode)
{
    return GetOPTVolatilityString(value);
}
CString GetInnerValueString(double value, int mode)
{
    return GetOPTVolatilityString(value);
}
CString GetTheoryPriceString(double value, int mode)
{
    return GetOPTVolatilityString(value);
}
