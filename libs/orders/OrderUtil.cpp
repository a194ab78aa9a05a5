/*
 * Answers what the rest of the program asks about an order: its symbols, prices, units, times and
 * charges. Most symbol questions start at the symbol list; SetSymbol uses it to fill an order, and
 * takes a futures spread apart with FutureMID2TwoID. MakeFutureMProdID goes the other way and
 * checks itself with the same method. Prices come from quote fields and are empty, or 0 in the
 * fitting prices, when there is none. EstimateCharges relies on the shared fee and tax tables, so
 * SetFeeSpec and SetTaxSpec have to run first.
 */
#include "libs/orders/OrderUtil.h"

#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/FeeSpec.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/OpeningTrial.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockSource.h"
#include "libs/text/StrUtil.h"

#include <cmath>

namespace {

constexpr int UsualLot = 1000;
constexpr int SpreadLegsAttribute = 22;
constexpr double DayTradeTax = 0.0015; // in cash; funds and warrants pay less anyway

CFeeSpec g_fees, g_taxes;

bool IsOdd(int tradeType)
{
    return tradeType == GX_TT_ODD || tradeType == GX_TT_INTRADAYODD;
}

CString DigitsOf(const CString& text)
{
    std::string digits;
    std::ranges::copy_if(text.Std(), std::back_inserter(digits), [](char c) { return c >= '0' && c <= '9'; });
    return digits;
}

// Of a continuous contract the one it stands for.
std::shared_ptr<const market::Symbol> RealContract(const CString& id)
{
    auto symbol = FindSymbol(id);
    // A contract that stands for itself has no readId and is returned as it is. The result is null
    // if either lookup fails.
    return symbol && !symbol->readId.empty() ? FindSymbol(symbol->readId) : symbol;
}

// The part of a cash sale whose shares are bought on the same day.
double FindDayTradedPart(const COrder& sale)
{
    if (sale.orderType == GX_OT_SELLFIRST)
        return 1;
    auto* center = DealMgr()->GetTradeCenter();
    if (!center || sale.market != GX_DEAL_STOCK || sale.IsOddLot())
        return 0;
    double left = 0; // of the day's purchases
    for (auto& fill : center->GetQueryData(GX_DEAL_STOCK, CTradeCenter::Fills, sale.symbol, sale.account)) {
        // Sales that are already filled use up purchases, so they are subtracted. Odd lots and
        // trades on credit don't count.
        if (!fill.IsOddLot() && (fill.orderType == GX_OT_CASH || fill.orderType == GX_OT_SELLFIRST))
            left += fill.IsBuy() ? fill.GetFilledQty() : -fill.GetFilledQty();
    }
    // With 3 bought and 1 sold, 2 are left, and a sale of 4 is day-traded by half. The clamp gives
    // 0 when more was sold than bought, and 1 when the purchases exceed the sale.
    return std::clamp(left / sale.GetQty(), 0., 1.);
}

}

CString COrderUtil::OrderCheckErrorString(int code, const CString& symbol)
{
    auto id = trade_text::TextOf(static_cast<ORDER_CHECK_ERROR>(code));
    if (!id)
        return {};
    auto text = trade_text::Text(id);
    text.Replace("%s", symbol.IsEmpty() ? CString() : " (" + symbol + ")");
    return text;
}

CString COrderUtil::OrderCheckErrorString(int code, const COrder& order)
{
    auto unit = FormatText("%d %s", GetTradedUnit(order), CTradeFormatUtil::GetUnitName(order));
    // The text for a broken unit has its placeholder filled with the size and name of the unit
    // instead of the symbol.
    return OrderCheckErrorString(code, code == ORDER_BROKEN_UNIT ? unit : order.symbol);
}

static std::optional<double> ToPrice(CStockKey& key, int value)
{
    // Quote fields are integers in which some values stand for no price at all. They must be
    // caught before the division, or they would pass for huge prices.
    if (value == market::NoValue || value == INT_MAX || COrderUtil::IsMarketPrice(value) || !key.HasPrice(value))
        return {};
    return value / CStockMgr2::GetDecimalBase(&key);
}

std::optional<double> COrderUtil::GetFieldPrice(CStockKey* key, int field)
{
    return key ? ToPrice(*key, key->GetField(field)) : std::nullopt;
}

std::optional<double> COrderUtil::GetTradedPrice(CStockKey* key)
{
    return key ? ToPrice(*key, ::GetTradedPrice(*key)) : std::nullopt;
}

bool COrderUtil::IsMarketPrice(double fieldValue)
{
    // The mark for a market price counts with either sign.
    return std::abs(fieldValue) == market::MarketPrice;
}

double COrderUtil::GetFitPrice(CStockKey* key, int side, int tradeType)
{
    // Here 0 means that there is no price to trade at now; GetLastFitPrice leaves out this test.
    return FillsOrders(key) ? GetLastFitPrice(key, side, tradeType) : 0;
}

double COrderUtil::GetLastFitPrice(CStockKey* key, int side, int tradeType)
{
    using namespace market;
    bool isOdd = IsOdd(tradeType);
    int last = isOdd ? FieldOddLotPrice : FieldPrice;
    // A buyer meets the ask and a seller the bid. Without a side the last price is used.
    int best = side == GX_BS_BUY ? (isOdd ? FieldOddLotAsk : FieldAsk)
        : side == GX_BS_SELL     ? (isOdd ? FieldOddLotBid : FieldBid)
                                 : last;
    // The first field with a price wins. An odd-lot purchase tries the odd-lot ask, the last
    // odd-lot price, the last regular price and then the reference. A null key has none of them
    // and ends at 0.
    for (int field : { best, last, int(FieldPrice), int(FieldReference) }) {
        if (auto price = GetFieldPrice(key, field))
            return *price;
    }
    return 0;
}

std::optional<double> COrderUtil::GetTypePrice(const COrder& order, CStockKey* key)
{
    switch (order.priceType) {
    case GX_PT_LIMIT:
    case GX_PT_LONGVALID:
        // Fixed-price trading goes by the last price, whatever the order itself says.
        return order.tradeType == GX_TT_FIXED ? GetFieldPrice(key, market::FieldPrice) : order.price;
    case GX_PT_LIMITUP:
        return PriceSteps::GetDayLimit(order, key, market::FieldUpLimit);
    case GX_PT_LIMITDOWN:
        return PriceSteps::GetDayLimit(order, key, market::FieldDownLimit);
    case GX_PT_REFERENCE:
        return GetReferencePrice(order, key);
    default:
        return {};
    }
}

double COrderUtil::GetTwoLegPrice(const COrder& order, double price1, double price2)
{
    // A leg on the order's side adds its price, the other one subtracts it. Buying a spread that
    // sells leg 1 at 100 and buys leg 2 at 130.5 gives 30.5. An order without a side takes that of
    // leg 1.
    auto side = order.side == GX_BS_NONE ? order.leg1Side : order.side;
    auto total = (order.leg1Side == side ? price1 : -price1) + (order.leg2.side == side ? price2 : -price2);
    // Sums of doubles leave tiny remainders, which would spoil comparisons and display.
    return std::round(total * 10000) / 10000;
}

CString COrderUtil::ConvertNumber(const CString& text, int decimals)
{
    return CNumberUtil::ConvertNumber(text, decimals);
}

CString COrderUtil::FormatPrice(double price, int decimals)
{
    // A negative count means as many decimals as the price needs, up to six.
    if (decimals >= 0)
        return FormatText("%.*f", decimals, price);
    return CStrUtil::TrimNumberString(FormatText("%.6f", price));
}

LONG COrderUtil::Double2Long(double value)
{
    return CDataTypeConvert::DoubleToLong(value);
}

BOOL COrderUtil::MakeFutureMProdID(const CString& leg1, const CString& leg2, CString& id)
{
    auto nearLeg = RealContract(leg1), farLeg = RealContract(leg2);
    if (!nearLeg || !farLeg)
        return FALSE;
    // An expiry of 20250115 gives month 01: divided by 100 it is 202501, of which the last two
    // digits are kept.
    CString combined
        = FormatText("%s%02d-%02d.TF", nearLeg->product, nearLeg->expiry / 100 % 100, farLeg->expiry / 100 % 100);
    CString first, second;
    // The combined name has months but no years, so it could belong to other contracts. It counts
    // only if the listed spread has exactly these legs in this order; otherwise `id` stays
    // untouched.
    if (!FutureMID2TwoID(combined, first, second) || first != nearLeg->id || second != farLeg->id)
        return FALSE;
    id = combined;
    return TRUE;
}

BOOL COrderUtil::FutureMID2TwoID(const CString& id, CString& leg1, CString& leg2)
{
    auto symbol = FindSymbol(id);
    if (!symbol || DealKindOf(*symbol) != GX_DEAL_FUTURES2)
        return FALSE;
    CString legs = stock_source::GetFeed()->ExtendedAttribute(symbol->number, SpreadLegsAttribute), first, second;
    if (!CStockKey::ParseExtAttr(legs, "V1", first) || !CStockKey::ParseExtAttr(legs, "V2", second))
        return FALSE;
    // The feed names the legs without the market's suffix, so they get that of the spread. Both
    // were read before either is written: a failure leaves the caller's strings alone.
    CString suffix = symbol->id.substr(symbol->id.rfind('.'));
    leg1 = first + suffix;
    leg2 = second + suffix;
    return TRUE;
}

BOOL COrderUtil::ConvertSymbol(const CString& code, int market, CString& symbol, CString& name)
{
    auto found = FindTradedSymbol(code, static_cast<GX_DEAL>(market));
    // An unknown code is handed back as the symbol, with an empty name, so the caller has
    // something to show even on FALSE.
    symbol = found ? CString(found->id) : code;
    name = found ? CString(found->name) : CString();
    return found != nullptr;
}

BOOL COrderUtil::IsValidSymbol(const CString& id)
{
    return FindSymbol(id) != nullptr;
}

CString COrderUtil::FormatSymbolString(const CString& symbol, const CString& name, int form)
{
    CString shown = name;
    // The list is asked only when the caller has no name. If that gives none either, the bare code
    // is shown.
    if (auto known = name.IsEmpty() ? FindSymbol(symbol) : nullptr)
        shown = known->name;
    if (shown.IsEmpty())
        return CodeOf(symbol);
    return form ? shown + "(" + CodeOf(symbol) + ")" : shown;
}

// All refusals come before the first write, so FALSE leaves the order as it was. ImportDeal needs
// this for its fallback.
BOOL COrderUtil::SetSymbol(COrder& order, const CString& id)
{
    auto symbol = RealContract(id);
    auto market = symbol ? DealKindOf(*symbol) : GX_DEAL_NONE;
    if (market == GX_DEAL_NONE)
        return FALSE;
    CString first = symbol->id, second;
    if (market == GX_DEAL_FUTURES2 && !FutureMID2TwoID(symbol->id, first, second))
        return FALSE;
    auto exchange = market == GX_DEAL_OVERSEAS ? first.Mid(first.ReverseFind('.') + 1) : CString();
    if (!exchange.IsEmpty() && !DealMgr()->GetConfigObject(order.TSID).HasMarket(exchange))
        return FALSE; // quotes come from more of them than its broker trades on
    // The symbol can't tell that a stock order is for odd lots or at the fixed price, so this
    // choice is kept. Otherwise the trade type follows from the symbol.
    bool keepsSession = market == GX_DEAL_STOCK && (order.IsOddLot() || order.tradeType == GX_TT_FIXED);
    if (!keepsSession)
        order.tradeType = SymbolTypeToTradeType(symbol->type, symbol->subType);
    order.market = market;
    order.currencyCode = symbol->currency.data();
    order.marketCode = exchange;
    ConvertSymbol(first, market, order.symbol, order.symbolName);
    // For anything but a spread `second` is empty here, so that no leg of an earlier symbol
    // remains.
    ConvertSymbol(second, market, order.leg2.symbol, order.leg2.name);
    order.lastDay = order.FindLastDay();
    order.SetSide(order.side);
    return TRUE;
}

CString COrderUtil::GetQuoteSymbol(const COrder& order)
{
    if (order.market != GX_DEAL_FUTURES2)
        return order.symbol;
    CString id;
    // When the legs form no listed spread, the id stays empty.
    MakeFutureMProdID(order.symbol, order.leg2.symbol, id);
    return id;
}

bool COrderUtil::IsOrderOf(const COrder& order, const CString& symbol)
{
    // For an option with two legs GetQuoteSymbol gives the first leg alone, which would match
    // orders that are more than that.
    return order.market != GX_DEAL_OPTION2 && IsSameHolding(symbol, GetQuoteSymbol(order));
}

int COrderUtil::GetVolUnit(int market, int tradeType, const CString& symbol)
{
    if (AccountKindOf(static_cast<GX_DEAL>(market)) != GX_ACCOUNT_STOCK || IsOdd(tradeType))
        return 1;
    auto known = FindSymbol(symbol);
    // A stock that isn't listed, or has no unit, counts in lots of 1000.
    return known && known->unitShares > 0 ? known->unitShares : UsualLot;
}

CString COrderUtil::GetVolUnitTypeString(int market, int tradeType, const CString& symbol)
{
    using namespace trade_text;
    if (AccountKindOf(static_cast<GX_DEAL>(market)) == GX_ACCOUNT_FUTOPT)
        return Text(Contracts);
    // A stock traded in units of one share is counted in shares as well, even if it is no odd lot.
    return Text(GetVolUnit(market, tradeType, symbol) == 1 ? Shares : Lots);
}

GX_OT COrderUtil::ConvertGXP_OT_ForActRep(int number)
{
    // A number outside the known kinds must not be cast to the enumeration, so it becomes
    // GX_OT_NONE.
    bool isKnown = (number >= GX_OT_CASH && number <= GX_OT_SHORT) || number == GX_OT_SELLFIRST;
    return isKnown ? static_cast<GX_OT>(number) : GX_OT_NONE;
}

CTime COrderUtil::ConvertTime(const CString& date, const CString& time)
{
    // Separators are dropped and missing seconds filled with zeros: "13:45" becomes 134500. An
    // empty date becomes 0, which gives an empty time.
    return ConvertTime(atoi(DigitsOf(date).Left(8)), atoi((DigitsOf(time) + "000000").Left(6)));
}

CTime COrderUtil::ConvertTime(int date, int time)
{
    if (date < 19000000)
        return {};
    // Lists have thousands of times on a few dates, and the calendar is slow.
    thread_local int knownDate = 0;
    // Both are kept per thread, so no lock is needed.
    thread_local CTime midnight;
    // The exchange stores the new date and compares the old one, so midnight is made anew only
    // when the date changes. The initial 0 can't match, as such dates have returned above.
    if (std::exchange(knownDate, date) != date)
        midnight = CTime(date / 10000, date / 100 % 100, date % 100, 0, 0, 0);
    // A time of 93015 is split into 9 hours, 30 minutes and 15 seconds.
    return midnight + CTimeSpan(0, time / 10000, time / 100 % 100, time % 100);
}

CString COrderUtil::ConvertTime(CTime time)
{
    return time.GetTime() ? time.Format("%Y/%m/%d") : CString();
}

GX_BS COrderUtil::GetTradeSetBS(int market, int side)
{
    enum { Same, Reversed, None };
    auto* setting = DealMgr()->GetTradeSetting()->GetTPSettingType(market);
    int mapping = setting ? setting->GetRTBSType() : Same;
    if (mapping == None || (side != GX_BS_BUY && side != GX_BS_SELL))
        return GX_BS_NONE;
    // Sides stay as they are under Same and are swapped under Reversed: a sale is then no purchase
    // and the mapping isn't Same, so both tests are false and the result is a purchase.
    return (side == GX_BS_BUY) == (mapping == Same) ? GX_BS_BUY : GX_BS_SELL;
}

void COrderUtil::SetFeeSpec(const CString& specification)
{
    g_fees.Setup(specification, "FeeRate");
}

void COrderUtil::SetTaxSpec(const CString& specification)
{
    g_taxes.Setup(specification, "TaxRate");
}

double COrderUtil::EstimateCharges(const COrder& order, double amount)
{
    auto side = static_cast<char>(order.side);
    auto fee = std::floor(g_fees.Calculate(amount, order.market, side, order.symbol));
    if (!order.IsSell())
        return fee;
    auto tax = g_taxes.Calculate(amount, order.market, side, order.symbol);
    // If the tax is 3000 on an amount of 1,000,000, day trading lowers it to 1500. With half of
    // the sale day-traded, 750 are saved and 2250 remain. Where the normal tax is already below
    // the day-trade rate, the maximum keeps the saving from turning negative.
    auto saved = std::max(0., tax - amount * DayTradeTax) * FindDayTradedPart(order);
    return fee + std::floor(tax - saved);
}
