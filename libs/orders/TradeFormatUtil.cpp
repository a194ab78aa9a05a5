/*
 * Turns orders and their codes into the words that users see. The type formatters pick their parts
 * by bit flags, get the words from code lookups and hand the list to Join, which closes the gaps
 * that unwanted or unknown parts leave. FormatOrder joins the results of the quantity and price
 * formatters in the same way.
 */
#include "libs/orders/TradeFormatUtil.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"

namespace text = trade_text;
using text::Text;

namespace {

CString Join(std::initializer_list<CString> words)
{
    CString joined;
    for (auto& word : words) {
        if (!word.IsEmpty())
            joined += joined.IsEmpty() ? word : " " + word;
    }
    return joined;
}

// A value that isn't in the list gives an empty text, which Join then leaves out, so an unknown
// code costs a word but leaves no stray space.
CString Lookup(int value, std::initializer_list<std::pair<int, text::Id>> names)
{
    auto found = std::ranges::find(names, value, &std::pair<int, text::Id>::first);
    return found == names.end() ? CString() : Text(found->second);
}

}

CString CTradeFormatUtil::FormatStockTypeString(const COrder& order, int parts)
{
    bool hasOrderTypes = order.market == GX_DEAL_STOCK && !order.IsOddLot();
    // The board session goes unsaid once the order type is asked for: parts 3 on a board order
    // give only the type, parts 1 the session.
    bool isUsualSession = order.tradeType == GX_TT_BOARD && (parts & OrderType);
    return Join({ parts & Session && !isUsualSession ? GetTradeTypeString(order.tradeType) : "",
        parts & OrderType && hasOrderTypes ? order.FormatOTString() : "",
        parts & (Side | OverseasSide) ? FormatBSString(order.side) : "",
        parts & Condition ? GetCondString(order.timeInForce) : "" });
}

CString CTradeFormatUtil::FormatStockTypeString2(const COrder& order, int parts)
{
    auto kind = order.orderType == GX_OT_AUCTION ? text::Auction : order.amountMode ? text::ByAmount : text::Cash;
    return Join(
        { parts & OverseasKind ? Text(kind) : "", parts & OrderType && order.amountMode ? Text(text::ByAmount) : "",
            parts & (Side | OverseasSide) ? FormatBSString(order.side) : "" });
}

CString CTradeFormatUtil::FormatFutOptTypeString(const COrder& order, int side, int parts)
{
    // These bits differ from those of Part: 4 asks here for the offset but there for the side, so
    // the two sets must not be mixed.
    enum { Product = 1, ItsSide = 2, Offset = 4 };
    return Join({ parts & Product ? GetTradeTypeString(order.tradeType) : "",
        parts & ItsSide ? FormatBSString(side) : "", parts & Offset ? GetOffserString(order.offsetType) : "" });
}

CString CTradeFormatUtil::FormatFutOpt2FootToOne(const COrder& order)
{
    return Join({ FormatBSString(order.leg1Side), COrderUtil::FormatSymbolString(order.symbol, order.symbolName, 0),
        "/", FormatBSString(order.leg2.side), COrderUtil::FormatSymbolString(order.leg2.symbol, order.leg2.name, 0) });
}

CString CTradeFormatUtil::FormatBSString(int side)
{
    return Lookup(side,
        { { GX_BS_BUY, text::Buy }, { GX_BS_OPENBUY, text::Buy }, { GX_BS_SELL, text::Sell },
            { GX_BS_LONGSELL, text::Sell } });
}

CString CTradeFormatUtil::GetOffserString(int offset)
{
    return Lookup(offset,
        { { GX_OFFSET_NEW, text::OffsetNew }, { GX_OFFSET_CLOSE, text::OffsetClose },
            { GX_OFFSET_AUTO, text::OffsetAuto }, { GX_OFFSET_DAYTRADE, text::DayTrade } });
}

CString CTradeFormatUtil::GetCondString(int condition)
{
    return condition == GX_COND_ROD ? "ROD" : condition == GX_COND_IOC ? "IOC" : condition == GX_COND_FOK ? "FOK" : "";
}

CString CTradeFormatUtil::GetTradeTypeString(int tradeType)
{
    // Covers the codes from GX_TT_OVERSEAS up without listing them; GX_TT_NONE is excepted and
    // gets an empty text from the lookup.
    if (tradeType >= GX_TT_OVERSEAS && tradeType != GX_TT_NONE)
        return Text(text::Overseas);
    return Lookup(tradeType,
        { { GX_TT_BOARD, text::BoardLot }, { GX_TT_ODD, text::OddLot }, { GX_TT_FIXED, text::FixedPrice },
            { GX_TT_INTRADAYODD, text::IntradayOdd }, { GX_TT_EMERGING, text::Emerging },
            { GX_TT_FUTURES, text::Futures }, { GX_TT_OPTION, text::Option }, { GX_TT_FUTURES2, text::Futures2 },
            { GX_TT_OPTION2, text::Option2 } });
}

CString CTradeFormatUtil::GetPriceTypeString(int priceType)
{
    return Lookup(priceType,
        { { GX_PT_LIMIT, text::Limit }, { GX_PT_LIMITUP, text::LimitUp }, { GX_PT_LIMITDOWN, text::LimitDown },
            { GX_PT_REFERENCE, text::Reference }, { GX_PT_MARKET, text::Market }, { GX_PT_LONGVALID, text::LongValid },
            { GX_PT_RANGEMARKET, text::RangeMarket } });
}

CString CTradeFormatUtil::GetProcessString(int actionId)
{
    // The enum counts on from its first value, so 6902 is the change of quantity and 6903 that of
    // price; a name put between would shift them.
    enum { CancelId = 6901, QuantityId, PriceId };
    auto known = Lookup(
        actionId, { { CancelId, text::CancelOrder }, { QuantityId, text::ChangeQty }, { PriceId, text::ChangePrice } });
    return known.IsEmpty() ? GetString(static_cast<UINT>(actionId)) : known;
}

CString CTradeFormatUtil::ConvertPurchaseType(char code)
{
    return code == '1' ? Text(text::Subscribe) : code ? CString(code) : CString();
}

CString CTradeFormatUtil::FormatPrice(const COrder& order)
{
    // The order of the tests matters: fixed price and auction name themselves before the price is
    // looked at, and the number appears only for an order that has a limit price.
    if (order.tradeType == GX_TT_FIXED)
        return Text(text::FixedPrice);
    if (order.market == GX_DEAL_OVERSEAS && order.orderType == GX_OT_AUCTION)
        return Text(text::Auction);
    if (!order.HasLimitPrice())
        return GetPriceTypeString(order.priceType);
    return COrderUtil::FormatPrice(order.price);
}

CString CTradeFormatUtil::GetUnitName(const COrder& order)
{
    return order.IsInShares() ? Text(text::Shares)
                              : COrderUtil::GetVolUnitTypeString(order.market, order.tradeType, order.symbol);
}

CString CTradeFormatUtil::FormatQty(const COrder& order, double quantity)
{
    // The quantity is a double, so 1500 at a unit of 1000 becomes 1.5 and isn't cut to 1.
    auto number = COrderUtil::ConvertNumber(COrderUtil::FormatPrice(quantity / order.GetVolUnit()));
    // A buy by amount counts money, so the currency takes the place of the unit; a sell by amount
    // still shows a unit.
    if (order.amountMode && order.IsBuy())
        return Join({ number, order.currencyCode });
    return Join({ number, GetUnitName(order) });
}

CString CTradeFormatUtil::FormatOrder(const COrder& order)
{
    return FormatOrder(order, FormatQty(order, order.GetQty()), FormatPrice(order));
}

CString CTradeFormatUtil::FormatOrder(const COrder& order, const CString& quantity, const CString& price)
{
    return Join(
        { FormatBSString(order.side), order.FormatSymbolString(order.HasTwoLegs() ? 0 : 1), quantity, "@", price });
}

CString CTradeFormatUtil::FormatQueryCommand(const COrder& order)
{
    int page = order.state & ORDER_PREORDER ? OFT_PREORDER : OFT_ORDER;
    // An order that names no service of its own is looked up at the active one.
    return FormatText("Q:%s:%d:%d:%s:%d", order.TSID.IsEmpty() ? DealMgr()->GetActServiceTSID() : order.TSID,
        static_cast<int>(order.market), static_cast<int>(order.tradeType), order.account, page);
}

int CTradeFormatUtil::GetTT3(const COrder& holding, int shares)
{
    // Whole board units only: 2500 shares at a unit of 1000 give 2, and the rest is dropped.
    return shares / COrderUtil::GetVolUnit(holding.market, GX_TT_BOARD, holding.symbol);
}
