/*
 * Implements what an order can tell and change about itself: its quantities, its sides, its texts,
 * its validity and its stored form. Small checks return one verdict each; CheckComplete runs those
 * that need no quotes, and IsValid adds terms, price and size. DoPropExchange both writes and
 * reads the stored form, so a property is named once for both directions. Quantities and sides are
 * handled differently from market to market, so `market` must be set before SetQty and SetSide are
 * called.
 */
#include "libs/orders/Order.h"

#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradingHours.h"
#include "platform/toolkit/xml/PropExchange.h"

#include <cmath>

namespace {

// The most one order may have, counted in the units of GetVolUnit and not always in shares.
constexpr int MaxLots = 499, MaxOddShares = 999, MaxFutures = 100, MaxOptions = 200, MaxOverseasShares = 1'000'000;
constexpr DWORD StoredStates = ORDER_STRATEGYLEG | PositionStates | ORDER_ENDSSTRATEGY | ORDER_TURNEDROUND;
// Lives only in the stored flags, where it stands for an unclear result. It shares a number with
// StoredStates, so it mustn't coincide with a bit of those.
constexpr DWORD StoredUnclear = 0x1000;

bool IsBuyOrSell(GX_BS side)
{
    return side == GX_BS_BUY || side == GX_BS_SELL;
}

ORDER_CHECK_ERROR CheckSymbols(const COrder& order)
{
    auto symbol = FindSymbol(order.symbol);
    if (!symbol)
        return ORDER_NO_SYMBOL;
    if (!order.HasTwoLegs())
        return DealKindOf(*symbol) == order.market ? ORDER_VALID : ORDER_WRONG_MARKET;
    auto second = FindSymbol(order.leg2.symbol);
    if (!second)
        return ORDER_NO_SYMBOL;
    // Whether two futures can be dealt as one is decided by their quote symbol: if none can be
    // made, the legs don't fit.
    if (order.market == GX_DEAL_FUTURES2)
        return COrderUtil::GetQuoteSymbol(order).IsEmpty() ? ORDER_WRONG_LEGS : ORDER_VALID;
    bool areOptions = DealKindOf(*symbol) == GX_DEAL_OPTION && DealKindOf(*second) == GX_DEAL_OPTION;
    return areOptions && symbol->number != second->number && symbol->spotId == second->spotId ? ORDER_VALID
                                                                                              : ORDER_WRONG_LEGS;
}

ORDER_CHECK_ERROR CheckSides(const COrder& order)
{
    if (!IsBuyOrSell(order.side))
        return ORDER_NO_SIDE;
    if (order.market != GX_DEAL_OPTION2)
        return ORDER_VALID;
    // The order's side must be that of at least one leg: two sales can't be sent as a purchase.
    bool hasOwnSide = order.leg1Side == order.side || order.leg2.side == order.side;
    return IsBuyOrSell(order.leg1Side) && IsBuyOrSell(order.leg2.side) && hasOwnSide ? ORDER_VALID : ORDER_WRONG_LEGS;
}

ORDER_CHECK_ERROR CheckUnits(const COrder& order)
{
    auto quantity = order.GetQty();
    // Written as a negation so that "not a number" fails too, as each comparison with it is false;
    // isfinite then stops infinity.
    if (!(quantity > 0) || !std::isfinite(quantity))
        return order.amountMode && order.IsBuy() ? ORDER_NO_AMOUNT : ORDER_NO_QUANTITY;
    return IsInWholeUnits(order, quantity) ? ORDER_VALID : ORDER_BROKEN_UNIT;
}

ORDER_CHECK_ERROR CheckSize(const COrder& order)
{
    // With a unit of 1000 shares, 499000 make 499 lots and pass, while 500000 make 500 and are too
    // large.
    return order.GetQty() / order.GetVolUnit() > order.GetMaxVol() ? ORDER_TOO_LARGE : ORDER_VALID;
}

ORDER_CHECK_ERROR CheckTerms(const COrder& order)
{
    bool isContract = AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT;
    bool isCash = order.orderType == GX_OT_CASH || order.orderType == GX_OT_NONE;
    if (AccountKindOf(order.market) == GX_ACCOUNT_STOCK && !isCash) {
        // Buying on margin and selling short need whole lots outside the emerging market, and
        // selling first can only be a sale.
        if (order.IsOddLot() || order.market == GX_DEAL_EMERGING
            || (order.orderType == GX_OT_SELLFIRST && !order.IsSell()))
            return ORDER_WRONG_ORDERTYPE;
    }
    if ((order.priceType == GX_PT_RANGEMARKET && !isContract)
        || (order.priceType == GX_PT_LONGVALID && order.market != GX_DEAL_OVERSEAS)
        || (order.priceType == GX_PT_MARKET && (order.IsOddLot() || order.market == GX_DEAL_EMERGING)))
        return ORDER_WRONG_PRICETYPE;
    bool isAtMarket = order.priceType == GX_PT_MARKET || order.priceType == GX_PT_RANGEMARKET;
    bool isForTheDay = order.timeInForce == GX_COND_ROD || order.timeInForce == GX_COND_NONE;
    // Futures and options at the market can't stand for the day. No condition counts as the whole
    // day, so it is refused as well.
    return isContract && isAtMarket && isForTheDay ? ORDER_WRONG_CONDITION : ORDER_VALID;
}

bool NeedsPrice(const COrder& order)
{
    return order.HasLimitPrice() && order.tradeType != GX_TT_FIXED;
}

ORDER_CHECK_ERROR CheckPriceGiven(const COrder& order)
{
    if (!NeedsPrice(order))
        return ORDER_VALID;
    // The marks of "no value" and of a market order are no prices.
    bool isNumber = std::abs(order.price) < market::MarketPrice / 1000;
    // Only the difference between two legs may be 0 or below.
    return isNumber && (order.price > 0 || order.IsDifference()) ? ORDER_VALID : ORDER_NO_PRICE;
}

ORDER_CHECK_ERROR CheckPrice(const COrder& order, CStockKey* key)
{
    if (!NeedsPrice(order))
        return ORDER_VALID;
    PriceSteps steps(order, key);
    // Where a limit is unknown the price is compared with itself, so neither test fails.
    if (order.price > steps.GetUpperLimit().value_or(order.price))
        return ORDER_ABOVE_LIMIT;
    if (order.price < steps.GetLowerLimit().value_or(order.price))
        return ORDER_BELOW_LIMIT;
    return steps.IsOnTick(order.price) ? ORDER_VALID : ORDER_OFF_TICK;
}

// What is shown is what is sent, whatever a file from elsewhere calls it.
void TakeMarketName(const CString& symbol, CString& name)
{
    if (auto known = FindSymbol(symbol))
        name = known->name;
}

template <class Enum> void ExchangeNumber(CXTPPropExchange* exchange, const char* name, Enum& value)
{
    int number = static_cast<int>(value);
    PX_Int(exchange, name, number, number);
    value = static_cast<Enum>(number);
}

template <class Enum> void ExchangeLetter(CXTPPropExchange* exchange, const char* name, Enum& value)
{
    CString text(static_cast<char>(value));
    PX_String(exchange, name, text, CString(text));
    // More than one character is read as a number, so "66" and "B" give the same value. A single
    // digit is still taken as a letter: "4" becomes 52. An empty text gives a blank.
    value = static_cast<Enum>(text.GetLength() > 1 ? atoi(text) : text.IsEmpty() ? ' ' : text[0]);
}

}

bool COrder::ClosesStrategy() const
{
    // An order that was to end the strategy no longer does once SetSide has turned it round. That
    // matters only with the automatic offset, as an explicit close holds either way.
    bool endsIt = (state & (ORDER_ENDSSTRATEGY | ORDER_TURNEDROUND)) == ORDER_ENDSSTRATEGY;
    return offsetType == GX_OFFSET_CLOSE || (offsetType == GX_OFFSET_AUTO && endsIt);
}

double COrder::GetQty() const
{
    // Overseas, the fraction counts when there is one, and the whole number steps in where only
    // that was filled in. Other markets ignore qtyF.
    return market == GX_DEAL_OVERSEAS && qtyF != 0 ? qtyF : origQty;
}

double COrder::GetFilledQty() const
{
    return market == GX_DEAL_OVERSEAS && filledQtyF != 0 ? filledQtyF : filledQty;
}

double COrder::GetOpenQty() const
{
    constexpr double Parts = 1e6; // of a share: 0.3 less 0.1 isn't quite 0.2
    auto open = (market == GX_DEAL_OVERSEAS && orderQtyF != 0 ? orderQtyF : orderQty) - GetFilledQty();
    // If more was filled than ordered, nothing is open: 5 less 7 gives 0, not -2.
    return std::max(0., std::round(open * Parts) / Parts);
}

void COrder::SetQty(double quantity)
{
    // Cleared for the other markets, so that no fraction of an earlier value is left behind.
    qtyF = market == GX_DEAL_OVERSEAS ? quantity : 0;
    origQty = COrderUtil::Double2Long(quantity);
}

void COrder::SetOddFlag()
{
    oddFlag = market == GX_DEAL_EMERGING && origQty % COrderUtil::GetVolUnit(market, tradeType, symbol) != 0;
}

void COrder::SetAccount(const AccInfo& info)
{
    account = info.id;
    accountText = info.dispId;
    account2 = info.tradeKey;
    userId = info.uid;
}

void COrder::SetSide(GX_BS newSide)
{
    if (market == GX_DEAL_FUTURES2) {
        // In a futures spread the second leg goes the way of the order and the first against it,
        // whatever they were before.
        leg1Side = Opposite(newSide);
        leg2.side = newSide;
    } else if (market == GX_DEAL_OPTION2 && IsBuyOrSell(side) && newSide == Opposite(side)) {
        // For a pair of options both legs turn, so two purchases become two sales and a mixed pair
        // stays mixed. An order that had no side yet keeps its legs as given.
        leg1Side = Opposite(leg1Side);
        leg2.side = Opposite(leg2.side);
    }
    if ((state & ORDER_ENDSSTRATEGY) && newSide != side)
        state ^= ORDER_TURNEDROUND;
    if (newSide != side && (state & PositionStates)) {
        // Must precede the choice of the offset, which reads the state as it is after the turn.
        state ^= PositionStates;
        if (offsetType == GX_OFFSET_AUTO || offsetType == GX_OFFSET_CLOSE) // another one was the user's choice
            offsetType = state & ORDER_CLOSESHELD ? GX_OFFSET_CLOSE : GX_OFFSET_AUTO;
    }
    // Comes last, because the tests above compare the old side with the new one.
    side = newSide;
}

CString COrder::FormatSymbolString(int form) const
{
    auto text = COrderUtil::FormatSymbolString(symbol, symbolName, form);
    if (HasTwoLegs() && !leg2.symbol.IsEmpty())
        text += "/" + COrderUtil::FormatSymbolString(leg2.symbol, leg2.name, form);
    return text;
}

CString COrder::FormatOTString(int withCash, int isShort) const
{
    using namespace trade_text;
    struct Names {
        GX_OT type;
        Id whole, brief;
    };
    constexpr Names names[] = { { GX_OT_CASH, Cash, ShortCash }, { GX_OT_AGENTMARGIN, AgentMargin, ShortMargin },
        { GX_OT_AGENTSHORT, AgentShort, ShortShort }, { GX_OT_OWNMARGIN, OwnMargin, ShortMargin },
        { GX_OT_OWNSHORT, OwnShort, ShortShort }, { GX_OT_MARGIN, MarginPurchase, ShortMargin },
        { GX_OT_SHORT, ShortSale, ShortShort }, { GX_OT_SELLFIRST, SellFirst, SellFirst } };
    auto found = std::ranges::find(names, orderType, &Names::type);
    // Cash is left out unless the caller wants it named, and an unknown type gives an empty text
    // as well.
    if (found == std::end(names) || (orderType == GX_OT_CASH && !withCash))
        return {};
    // `isShort` asks for the brief wording; it has nothing to do with selling short.
    return Text(isShort ? found->brief : found->whole);
}

CString COrder::MergeOptFutID() const
{
    return HasTwoLegs() ? CTradeFormatUtil::FormatFutOpt2FootToOne(*this) : FormatSymbolString(0);
}

bool COrder::IsValidSymbol() const
{
    return COrderUtil::IsValidSymbol(symbol);
}

int COrder::FindLastDay() const
{
    int first = GetLastDay(symbol), second = HasTwoLegs() ? GetLastDay(leg2.symbol) : 0;
    // A pair lasts until its first leg to end. 0 means unknown: an unknown second day leaves the
    // first one standing, but an unknown first day makes the whole unknown.
    return first && second ? std::min(first, second) : first;
}

bool COrder::HasNamePassedOn() const
{
    // The leading colons are needed: without them the member would be found instead of the
    // function for a single symbol.
    return ::HasNamePassedOn(symbol, lastDay) || (HasTwoLegs() && ::HasNamePassedOn(leg2.symbol, lastDay));
}

bool COrder::IsListed() const
{
    return FindSymbol(symbol) && (!HasTwoLegs() || FindSymbol(leg2.symbol)) && !HasNamePassedOn();
}

int COrder::GetVolUnit() const
{
    return IsInShares() ? 1 : COrderUtil::GetVolUnit(market, tradeType, symbol);
}

int COrder::GetVolUnitType() const
{
    // 1 when the quantity is counted in single shares. Futures and options give 0 even if their
    // unit is 1.
    return AccountKindOf(market) != GX_ACCOUNT_FUTOPT && GetVolUnit() == 1;
}

int COrder::GetMaxVol() const
{
    if (market == GX_DEAL_OVERSEAS)
        return MaxOverseasShares;
    // Asked before the kind of account, so that options don't fall under the limit for futures.
    if (market == GX_DEAL_OPTION || market == GX_DEAL_OPTION2)
        return MaxOptions;
    if (AccountKindOf(market) == GX_ACCOUNT_FUTOPT)
        return MaxFutures;
    return IsInShares() ? MaxOddShares : MaxLots;
}

BOOL COrder::CheckVolValid() const
{
    return CheckUnits(*this) == ORDER_VALID && CheckSize(*this) == ORDER_VALID;
}

BOOL COrder::CheckHKUSStatus() const
{
    return market == GX_DEAL_OVERSEAS && symbol.Right(3) == ".US";
}

double COrder::CalcPricePT4HK(CStockKey* key, double otherwise, BOOL isBuy) const
{
    // Without a usable price of that side in the quote, the caller's own is returned.
    auto best = COrderUtil::GetFitPrice(key, isBuy ? GX_BS_BUY : GX_BS_SELL);
    return best > 0 ? best : otherwise;
}

ORDER_CHECK_ERROR COrder::CheckComplete() const
{
    // The list holds functions, so a later check runs only when those before it have passed.
    for (auto check : { CheckSymbols, CheckSides, CheckPriceGiven, CheckUnits }) {
        if (auto verdict = check(*this); verdict != ORDER_VALID)
            return verdict;
    }
    return ORDER_VALID;
}

ORDER_CHECK_ERROR COrder::IsValid(CStockKey* key1) const
{
    if (HasContractEnded(*this, key1))
        return ORDER_CONTRACT_ENDED;
    // Here the list holds results: all four checks have run before the first is looked at, so each
    // must cope with an incomplete order. Their order only decides which verdict is reported.
    for (auto verdict : { CheckComplete(), CheckTerms(*this), CheckPrice(*this, key1), CheckSize(*this) }) {
        if (verdict != ORDER_VALID)
            return verdict;
    }
    return ORDER_VALID;
}

void COrder::ResetNewOrderResData()
{
    // What was asked for stays; only what came of the earlier sending is wiped, so that the order
    // can go out as a new one without the old numbers and times.
    state &= ~ORDER_PREORDER;
    result = {};
    for (auto* text : { &orderNo, &brokerOrderNo, &OID, &CID })
        text->Empty();
    orderTime = updateTime = {};
    orderTimeMs = updateTimeMs = 0;
}

void COrder::DoPropExchange(CXTPPropExchange* exchange)
{
    auto text = [&](const char* name, CString& value) {
        // Empty texts aren't written, but when loading each one is asked for.
        if (exchange->IsLoading() || !value.IsEmpty())
            PX_String(exchange, name, value, CString(value));
    };
    text("ID", symbol);
    ExchangeLetter(exchange, "BS", side);
    ExchangeNumber(exchange, "DealType", market);
    auto quantity = GetQty();
    PX_Double(exchange, "Vol", quantity, quantity);
    // Splits the quantity by market, which is why "DealType" has to be exchanged before "Vol".
    SetQty(quantity);
    PX_Double(exchange, "Price", price, price);
    ExchangeNumber(exchange, "OT", orderType);
    ExchangeNumber(exchange, "PT", priceType);
    ExchangeNumber(exchange, "TT", tradeType);
    text("ID2", leg2.symbol);
    text("Name", symbolName);
    text("Name2", leg2.name);
    ExchangeLetter(exchange, "BS1", leg1Side);
    ExchangeLetter(exchange, "BS2", leg2.side);
    ExchangeLetter(exchange, "Cond", timeInForce);
    ExchangeNumber(exchange, "Offset", offsetType);
    ExchangeNumber(exchange, "AmountMode", amountMode);
    ExchangeNumber(exchange, "CostCurrency", costCurrency);
    text("AID", account);
    text("AName", accountText);
    text("TSID", TSID);
    text("Broker", brokerId);
    text("Tag", tag);
    // When saving, a missing last day is looked up now, while the symbol still names this
    // contract. When loading, the default is 0, so a file without the day doesn't borrow that of a
    // later contract of the same name.
    int day = lastDay ? lastDay : FindLastDay();
    if (exchange->IsLoading() || day)
        PX_Int(exchange, "LastDay", day, 0);
    lastDay = day;

    DWORD flags = (state & StoredStates) | (GetOutcome() == OrderOutcome::Unclear ? StoredUnclear : 0u);
    PX_DWord(exchange, "Flags", flags, flags);
    // States that aren't stored keep their value, while the stored ones are replaced as a whole.
    state = (state & ~StoredStates) | (flags & StoredStates);
    if (flags & StoredUnclear) {
        result.SetUnclear();
        // Kept only for an unclear order, as it is the key by which the broker's lists can still
        // be searched for it.
        text("CID", CID);
    }
    CString date = tradeDate.GetTime() ? tradeDate.Format("%Y%m%d") : "";
    text("TDate", date);
    tradeDate = COrderUtil::ConvertTime(date, "");
    if (!exchange->IsLoading())
        return;
    // The odd flag isn't stored but derived from the quantity, market, trade type and symbol, so
    // this has to wait until all of them are read.
    SetOddFlag();
    TakeMarketName(symbol, symbolName);
    TakeMarketName(leg2.symbol, leg2.name);
}

CString COrder::GetXML() const
{
    CXTPPropExchangeXMLNode node(FALSE, nullptr, "Order");
    node.SetCompactMode();
    node.OnBeforeExchange();
    // Works on a copy, because the exchange assigns to members even when it saves, such as the
    // last day, and this method is const.
    COrder(*this).DoPropExchange(&node);
    return node.GetXml();
}

BOOL COrder::ReadXML(const CString& text)
{
    CXTPPropExchangeXMLNode node(TRUE, nullptr, "Order");
    // On text that can't be read the order is left as it was.
    if (!node.LoadFromString(text) || !node.OnBeforeExchange())
        return FALSE;
    DoPropExchange(&node);
    return TRUE;
}
