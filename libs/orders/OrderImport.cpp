/*
 * Fills orders from the records that a broker returns about orders, fills, open positions and
 * stock holdings. The first three go through ImportDeal, which copies what they have in common and
 * finds the program's own symbols; what is special to a kind is written after it, and may replace
 * what it set. Holdings have another layout and fill their fields themselves. Each import writes
 * into an order that exists already, and what the record doesn't cover stays as it was. The result
 * is FALSE when no symbol came out.
 */
#include "libs/broker/gxrecords.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"

#include <cmath>

namespace {

int Whole(double quantity)
{
    return COrderUtil::Double2Long(quantity);
}

// Milliseconds are left out, since CTime counts whole seconds: callers store them in a field of
// their own.
CTime TimeOf(const GXP_TIME& time)
{
    return COrderUtil::ConvertTime(time.date, time.time);
}

// A listed symbol brings the program's id and name. For any other the broker's name is kept, and
// "ABC" of market "XY" becomes "ABC.XY". An empty code that isn't found stays empty, which makes
// the imports return FALSE.
void ImportSymbol(
    const CString& code, const CString& market, const CString& brokerName, GX_DEAL deal, CString& symbol, CString& name)
{
    auto known = FindBrokerSymbol(code, market, deal);
    auto unknown = code.IsEmpty() || market.IsEmpty() ? code : code + "." + market; // not the same code elsewhere
    symbol = known ? CString(known->id) : unknown;
    name = known ? CString(known->name) : brokerName;
}

// A spread leaves the market's list with its nearer contract, on whose last evening its orders are still told of.
void SplitEndedSpread(COrder& order, const GXP_DEAL_RECORD& record)
{
    auto split = [](const CString& text) { // "FITX01-02" into "FITX01" and "FITX02"
        // In "FITX01-02" the dash is at 6 and the month has 2 characters, so the far leg is the
        // first 4 characters plus "02". Without a dash, ReverseFind gives -1, the test fails, and
        // the whole text goes to the near leg.
        int dash = text.ReverseFind('-'), month = text.GetLength() - dash - 1;
        bool isSpread = dash > month;
        return isSpread ? std::pair(text.Left(dash), text.Left(dash - month) + text.Mid(dash + 1))
                        : std::pair(text, CString());
    };
    auto [near, far] = split(record.symbol);
    auto [nearName, farName] = split(record.symbolName);
    // Each leg is a single contract, so it is looked up as a future and not under the spread's own
    // kind.
    ImportSymbol(near, record.market, nearName, GX_DEAL_FUTURES, order.symbol, order.symbolName);
    ImportSymbol(far, record.market, farName, GX_DEAL_FUTURES, order.leg2.symbol, order.leg2.name);
}

void ImportDeal(COrder& order, const GXP_DEAL_RECORD& record)
{
    // A record without an account leaves the one that the caller has set.
    if (!record.account.IsEmpty())
        order.account = record.account;
    order.market = record.deal;
    order.tradeType = record.tradeType;
    order.tradeDate = COrderUtil::ConvertTime(record.tradeDate);
    order.side = order.leg1Side = ToBS(record.side);
    order.leg2.side = ToBS(record.side2);
    ImportSymbol(record.symbol, record.market, record.symbolName, record.deal, order.symbol, order.symbolName);
    ImportSymbol(record.symbol2, record.market, record.symbolName2, record.deal, order.leg2.symbol, order.leg2.name);
    // A spread may come as one symbol without a second leg. SetSymbol finds the legs from the
    // market's list; when it fails it has changed nothing, and the text of the symbol is split
    // instead. SetSide is repeated here because only SetSymbol calls it by itself.
    if (record.deal == GX_DEAL_FUTURES2 && record.symbol2.IsEmpty()) {
        if (!COrderUtil::SetSymbol(order, order.symbol))
            SplitEndedSpread(order, record);
        order.SetSide(order.side);
    }
    order.orderType = record.orderType;
    order.offsetType = record.offset;
    order.timeInForce = record.cond;
    order.priceType = record.priceType;
    order.priceMode = record.priceType == GX_PT_RANGEMARKET ? 2 : 0;
    order.price = record.price;
    order.SetQty(record.qty);
    order.SetOddFlag();
    order.tradingPeriod = record.session;
    // This has to come after SetSymbol, which writes the market code and currency from the symbol
    // list: those of the record shall win.
    order.marketCode = record.market;
    order.currencyCode = record.currency;
    order.costCurrency = record.deal == GX_DEAL_OVERSEAS ? -1 : 0;
    order.OID = record.oid;
    order.orderNo = order.brokerOrderNo = record.orderNo;
    order.CID = record.cid;
    order.sourceCode = record.source;
    if (auto symbol = FindSymbol(order.symbol)) {
        order.priceDecimals = order.avgPriceDecimals = symbol->decimals;
        // A quantity of 3 gives 0 decimals, one of 2.5 gives -1.
        order.qtyDecimals = record.qty == std::floor(record.qty) ? 0 : -1;
    }
}

// The values are listed in the order of the fields of HoldingFigures, so a change of that order
// must be made here too. Integer figures pass through Whole; those of type double keep their
// fractions.
template <class Number> HoldingFigures<Number> FiguresOf(const GXP_HOLDING_QTY& figures)
{
    auto take = [](double value) { return static_cast<Number>(std::is_integral_v<Number> ? Whole(value) : value); };
    return { take(figures.prev), take(figures.today), take(figures.buyOrdered), take(figures.buyFilled),
        take(figures.sellOrdered), take(figures.sellFilled) };
}

}

BOOL COrder::ImportQueryResData(const GXP_ORDER_RECORD& record)
{
    ImportDeal(*this, record);
    // The inner assignment keeps the exact quantity in the field with F, the outer one its whole
    // number.
    orderQty = Whole(orderQtyF = record.current);
    filledQty = Whole(filledQtyF = record.filled);
    cancelQty = Whole(cancelQtyF = record.cancelled);
    avgPrice = record.avgPrice;
    amount = record.amount;
    actions = record.actions;
    // Only this one bit is taken from the record; the others in `state` belong to the program and
    // survive a new query.
    state = (state & ~ORDER_PREORDER) | (record.isPreOrder ? ORDER_PREORDER : 0u);
    // A pre-order that was accepted without a status text would otherwise read like an order
    // accepted in the usual way.
    bool isNameless = record.isPreOrder && record.stateText.IsEmpty();
    if (record.status == GXP_STATUS_ACCEPTED)
        result.Accept(isNameless ? trade_text::Text(trade_text::PreOrderAccepted) : record.stateText);
    else
        result.Refuse(record.errorText, record.errorCode, record.stateText);
    brokerId = record.brokerId;

    // An update time before the creation, as when there was no update, must not be shown as the
    // latest. The key below is still made from `updated` alone.
    auto& latest = std::max(record.created, record.updated);
    orderTime = TimeOf(record.created);
    orderTimeMs = record.created.ms;
    updateTime = TimeOf(latest);
    updateTimeMs = latest.ms;
    orderKey = record.updated.ToKey();
    return !symbol.IsEmpty();
}

// A fill uses the fields of a filled order: its price goes to avgPrice and its quantity to
// filledQty, where sums over fills look for it.
BOOL COrder::ImportMatchResData(const GXP_MATCH_RECORD& record)
{
    ImportDeal(*this, record);
    filledQty = Whole(filledQtyF = record.qty);
    avgPrice = record.price;
    leg2.price = record.price2;
    leg2.qty = Whole(record.qty2);
    fillNo = record.omid;
    amount = record.amount;
    fee = record.fee;
    tax = Whole(record.tax);
    matchTime = TimeOf(record.matched);
    matchTimeMs = record.matched.ms;
    return !symbol.IsEmpty();
}

BOOL COrder::ImportFutOptQueryOIData(const GXP_TFX_QUERYOI_REC& record)
{
    ImportDeal(*this, record);
    avgPrice = record.price;
    leg2.price = record.price2;
    leg2.qty = Whole(record.qty2);
    RTPrice = record.marketPrice;
    leg2.RTPrice = record.marketPrice2;
    gain = record.gain;
    leg2.gain = record.gain2;
    amount = record.deposit;
    // This follows ImportDeal, which has set the offset type from the record and would overwrite
    // it.
    if (record.isDayTrade)
        offsetType = GX_OFFSET_DAYTRADE;
    return !symbol.IsEmpty();
}

BOOL COrder::ImportStockHoldingRec(const GXP_HOLDING& record)
{
    if (!record.account.IsEmpty())
        account = record.account;
    tradeType = record.tradeType;
    // A holding names no market kind, so it is derived from the trade type. The symbol lookup
    // below needs it.
    market = tradeType >= GX_TT_OVERSEAS ? GX_DEAL_OVERSEAS
        : tradeType == GX_TT_EMERGING    ? GX_DEAL_EMERGING
                                         : GX_DEAL_STOCK;
    ImportSymbol(record.symbol, record.market, record.symbolName, market, symbol, symbolName);
    // The depository figures are taken twice, as whole numbers and as doubles, so that fractions
    // of a share aren't lost.
    holding = { FiguresOf<int>(record.depository), FiguresOf<int>(record.margin), FiguresOf<int>(record.shortSale),
        FiguresOf<int>(record.odd), FiguresOf<double>(record.depository) };
    RTPrice = record.marketPrice;
    marketCode = record.market;
    currencyCode = record.currency;
    avgPrice = record.avgPrice;
    amount = record.cost;
    gain = record.gain;
    return !symbol.IsEmpty();
}
