/*
 * Applies what the user does in a cell to the order of its row and keeps the other terms in step.
 * GetChoices lists what a cell offers, GetChoice tells what is set, and Choose stores a value and
 * then corrects the terms, quantity or price that depend on it. FindObstacle looks for a reason
 * not to send an order. ChooseProduct asks for another product and returns the change as a
 * function, for the caller to apply to a row.
 */
#include "trade/views/multi/OrderEdits.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/forms/SymbolDialogs.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/quotes/PriceAge.h"

#include <cmath>

namespace {

constexpr UINT LimitText = 59582, LotsText = 37145, OddText = 37146;

// Only fields that match a term of the ticket one to one are listed. The others are handled by
// their own cases in GetChoices, GetChoice and Choose, or have no choice at all.
std::optional<OrderTicket::Term> TermOf(OrderField field)
{
    switch (field) {
    case OrderField::Session:
        return OrderTicket::Session;
    case OrderField::OrderType:
        return OrderTicket::OrderType;
    case OrderField::Side:
        return OrderTicket::Side;
    case OrderField::Offset:
        return OrderTicket::Offset;
    case OrderField::Condition:
        return OrderTicket::Condition;
    default:
        return {};
    }
}

bool IsOdd(int session)
{
    return session == GX_TT_ODD || session == GX_TT_INTRADAYODD;
}

void KeepTermsOffered(COrder& order, const MultiOrderPage& page)
{
    if (order.market != GX_DEAL_OVERSEAS) // where it says whether the order is for an auction
        OrderTicket::KeepOffered(order, page.barType, OrderTicket::OrderType);
    for (auto term : { OrderTicket::PriceType, OrderTicket::Condition })
        OrderTicket::KeepOffered(order, page.barType, term);
    // This comes after the order type has been corrected, as MaySellFirst reads it. An order
    // turned from sale to purchase, for example, falls back to cash here.
    if (order.orderType == GX_OT_SELLFIRST && !MaySellFirst(order))
        order.orderType = GX_OT_CASH;
}

// The first test that fits decides. An order that takes no price or no limit gets 0, and a
// difference whose quote can't fill orders is left without a number. Two legs are priced each for
// its own side, then combined and rounded; anything else gets the fitting price for its side and
// session.
void FillPrice(COrder& order)
{
    PooledKey key(COrderUtil::GetQuoteSymbol(order)), second(order.leg2.symbol);
    if (!HasPrice(order) || !order.HasLimitPrice())
        order.price = 0;
    else if (order.IsDifference() && !FillsOrders(key.Get()))
        order.price = market::NoNumber; // for the user to enter: 0 may be one
    else if (order.market == GX_DEAL_OPTION2)
        order.price = RoundToFill(order,
            COrderUtil::GetTwoLegPrice(order, COrderUtil::GetFitPrice(key.Get(), order.leg1Side),
                COrderUtil::GetFitPrice(second.Get(), order.leg2.side)));
    else
        order.price = COrderUtil::GetFitPrice(key.Get(), order.side, order.tradeType);
}

// A number of lots stays as that of shares; from shares to lots it is the usual one.
template <class Change> void ChangeUnit(COrder& order, Change change)
{
    bool wasInShares = order.IsInShares();
    // The units are counted before the change, while the old unit still holds. With a unit of 1000
    // before and 1 after, 3000 / 1000 gives 3 units, which become 3 shares and not 3000. The cap
    // is the largest volume that the changed order allows.
    double units = order.GetQty() / order.GetVolUnit();
    change();
    if (order.IsInShares() != wasInShares)
        EnterUnits(
            order, wasInShares ? OrderTicket::GetDefaultUnits(order) : std::min<double>(units, order.GetMaxVol()));
}

void ChooseAuction(COrder& order, bool isAuction)
{
    // Choosing what is already set does nothing, so a price that was entered survives.
    if (isAuction == (order.orderType == GX_OT_AUCTION))
        return;
    order.orderType = isAuction ? GX_OT_AUCTION : GX_OT_LIMITORDER;
    order.priceType = isAuction ? GX_PT_MARKET : GX_PT_LIMIT;
    order.price = isAuction ? 0 : COrderUtil::GetFitPrice(PooledKey(order.symbol).Get(), GX_BS_NONE);
}

}

std::vector<FormChoice> GetChoices(const COrder& order, OrderField field, const MultiOrderPage& page)
{
    if (field == OrderField::EmergingLots)
        return { { 0, GetString(LotsText) }, { 1, GetString(OddText) } };
    if (field == OrderField::Auction) {
        std::vector<FormChoice> kinds { { GX_OT_LIMITORDER, GetString(LimitText) } };
        // A symbol ending in .HK can go to the auction; the others have the limit order as their
        // one choice.
        if (order.symbol.Right(3) == ".HK")
            kinds.push_back({ GX_OT_AUCTION, trade_text::Text(trade_text::Auction) });
        return kinds;
    }
    auto term = TermOf(field);
    auto choices = term ? OrderTicket::GetChoices(order, page.barType, *term) : std::vector<FormChoice>();
    // After hours the list shrinks to the session that the order already has.
    if (field == OrderField::Session && page.isAfterHours)
        std::erase_if(choices, [&](auto& one) { return one.value != order.tradeType; });
    // Without odd lots, an odd order keeps just its own session, so it can't be turned into lots,
    // and any other order loses the two odd sessions.
    if (field == OrderField::Session && !page.offersOddLots)
        std::erase_if(
            choices, [&](auto& one) { return order.IsOddLot() ? one.value != order.tradeType : IsOdd(one.value); });
    if (field == OrderField::Offset && page.Has(OrderField::DayTrade) && order.market == GX_DEAL_FUTURES)
        std::erase_if(choices, [](auto& one) { return one.value == GX_OFFSET_DAYTRADE; });
    return choices;
}

int GetChoice(const COrder& order, OrderField field, const MultiOrderPage& page)
{
    switch (field) {
    case OrderField::EmergingLots:
        return order.oddFlag;
    case OrderField::Auction:
        return order.orderType == GX_OT_AUCTION ? GX_OT_AUCTION : GX_OT_LIMITORDER;
    case OrderField::Offset:
        // The day trade shows in its own column, so this cell needs a value that is still in its
        // list.
        return order.offsetType == GX_OFFSET_DAYTRADE && page.Has(OrderField::DayTrade) ? GX_OFFSET_AUTO
                                                                                        : order.offsetType;
    default:
        // A field without a term must not get here, as value() throws on an empty optional. The
        // tick fields SellFirst, DayTrade and LongValid are among these.
        return OrderTicket::Get(order, TermOf(field).value());
    }
}

void Choose(COrder& order, OrderField field, int value, const MultiOrderPage& page)
{
    switch (field) {
    case OrderField::Session:
        // The session goes in first, because the terms on offer and the need for a price depend on
        // it.
        ChangeUnit(order, [&] { OrderTicket::Store(order, OrderTicket::Session, value); });
        KeepTermsOffered(order, page);
        if (order.price == 0 || !HasPrice(order) || !order.HasLimitPrice()) // a limit that was entered stays
            FillPrice(order);
        return;
    case OrderField::EmergingLots:
        return ChangeUnit(order, [&] { order.oddFlag = value; });
    case OrderField::Auction:
        return ChooseAuction(order, value == GX_OT_AUCTION);
    case OrderField::SellFirst:
        // A tick that MaySellFirst refuses ends as a plain cash order, the same as clearing it.
        order.orderType = value && MaySellFirst(order) ? GX_OT_SELLFIRST : GX_OT_CASH;
        return;
    case OrderField::DayTrade:
        return OrderTicket::Store(order, OrderTicket::Offset, value ? GX_OFFSET_DAYTRADE : GX_OFFSET_AUTO);
    case OrderField::LongValid:
        // A market order isn't changed by the tick. Any other price type gives way, so clearing
        // the tick on GX_PT_LIMITUP leaves GX_PT_LIMIT.
        if (order.priceType != GX_PT_MARKET)
            order.priceType = value ? GX_PT_LONGVALID : GX_PT_LIMIT;
        return;
    default:
        OrderTicket::Store(order, TermOf(field).value(), value);
        KeepTermsOffered(order, page);
    }
}

bool HasPrice(const COrder& order)
{
    return order.tradeType != GX_TT_FIXED && !(order.market == GX_DEAL_OVERSEAS && order.orderType == GX_OT_AUCTION);
}

std::vector<GX_PT> GetPriceTypes(const COrder& order)
{
    std::vector<GX_PT> types;
    for (auto& choice : OrderTicket::GetChoices(order, BarDefault, OrderTicket::PriceType)) {
        if (choice.value != GX_PT_LIMIT && choice.value != GX_PT_LONGVALID) // which has a tick of its own
            types.push_back(static_cast<GX_PT>(choice.value));
    }
    return types;
}

void EnterUnits(COrder& order, double units)
{
    // The order holds the full quantity: 2 units of 1000 are stored as 2000.
    order.SetQty(units * order.GetVolUnit());
}

void FitUnits(COrder& order, const COrder& last)
{
    double size = 0;
    // The first call notes the size of the old contract in the variable, and the second compares
    // the new one with it. If they differ, a quantity of 5 with a usual number of 1 falls to 1,
    // while one below the usual number isn't raised.
    OrderTicket::NoteContractSize(last, size);
    if (OrderTicket::NoteContractSize(order, size)) // of another size: the usual number, or fewer
        EnterUnits(order, std::min<double>(order.GetQty(), OrderTicket::GetDefaultUnits(order)));
}

void SetToMarket(COrder& order)
{
    if (!HasPrice(order))
        return;
    bool isContract = AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT;
    // Contracts get a true market order. Others get the limit price that is the most willing for
    // their side: the upper one to buy, the lower one to sell.
    OrderTicket::EnterPrice(order, isContract ? GX_PT_MARKET : order.IsBuy() ? GX_PT_LIMITUP : GX_PT_LIMITDOWN, 0);
}

bool MaySellFirst(const COrder& order)
{
    auto* account = DealMgr()->FindAccountOf(order);
    // An order that already sells first has to count as cash too; otherwise KeepTermsOffered would
    // take the setting away again at the next edit.
    bool isCash = order.orderType == GX_OT_CASH || order.orderType == GX_OT_SELLFIRST;
    return account && account->canSellFirst && isCash && order.IsSell() && order.market == GX_DEAL_STOCK
        && order.tradeType == GX_TT_BOARD;
}

double GetLastPrice(const COrder& order, CStockKey* key, CStockKey* secondKey, CString& text)
{
    auto price = CStockMgr2::GetPriceNow(key);
    text = CStockMgr2::FormatPriceNow(key);
    // The text "--" means that there is no price. With two legs, a missing one on either side
    // leaves this text, as half a pair gives no price.
    if (order.market != GX_DEAL_OPTION2 || text == "--")
        return price;
    auto second = CStockMgr2::GetPriceNow(secondKey, &text);
    if (text == "--")
        return 0;
    price = COrderUtil::GetTwoLegPrice(order, price, second);
    // The mark for the age comes from the first leg's quote alone.
    text = COrderUtil::FormatPrice(price) + GetPriceAgeMark(*key);
    return price;
}

std::optional<OrderObstacle> FindObstacle(COrder order)
{
    static const std::map<int, const char*> codes { { ORDER_NO_SIDE, "CHECK_BS" }, { ORDER_NO_PRICE, "CHECK_PRICE" },
        { ORDER_NO_QUANTITY, "CHECK_VOL" }, { ORDER_NO_AMOUNT, "CHECK_VOL" }, { ORDER_TOO_LARGE, "CHECK_VOL" },
        { ORDER_BROKEN_UNIT, "CHECK_ZERO" } };
    // The order was passed by value, so the trade date goes into a copy and the caller's order
    // stays as it was.
    DealMgr()->GetOrderTDate(&order);
    if (order.state & ORDER_SUSPENDED)
        return OrderObstacle { "CHECK_STOP", GetString(trade_text::Suspended), false };
    auto fault = order.CheckComplete();
    // A quantity of 1.5 differs from its floor of 1 and is refused unless the order takes
    // fractions.
    if (fault == ORDER_VALID && !TakesFractions(order) && std::floor(order.GetQty()) != order.GetQty()) // a turned sale
        fault = ORDER_BROKEN_UNIT;
    // Too large a volume is no obstacle when the settings split it into two or more orders.
    if (fault == ORDER_VALID && !order.CheckVolValid()
        && SplitQuantity(order, *DealMgr()->GetTradeSetting()).size() < 2)
        fault = ORDER_TOO_LARGE;
    if (fault == ORDER_VALID)
        return {};
    // Faults without a code of their own are reported as CHECK_ORDER.
    return OrderObstacle { codes.contains(fault) ? codes.at(fault) : "CHECK_ORDER",
        COrderUtil::OrderCheckErrorString(fault, order) };
}

void TellWrongMarket(CWnd& owner, const CString& symbol)
{
    auto text = COrderUtil::OrderCheckErrorString(ORDER_WRONG_MARKET, symbol);
    qoShowMessageStr(&owner, text, MB_OK | MB_ICONWARNING);
}

// The result is empty when the user cancels or picks a product of the wrong kind, so it must be
// tested before it is called. It holds its values as copies and can run after this function has
// returned, on the row as it is by then.
std::function<void(COrder&)> ChooseProduct(CWnd& owner, const COrder& order)
{
    auto finish = [](COrder& changed, const COrder& last) {
        // The new symbol has to be in place by now, since the size, the offsets and the price are
        // all worked out from it.
        FitUnits(changed, last);
        OrderTicket::KeepOffered(changed, BarDefault, OrderTicket::Offset); // options have no day trades
        changed.price = 0; // for the user to enter
        if (changed.IsDifference()) // whose price may be 0
            FillPrice(changed);
    };
    if (!order.HasTwoLegs()) {
        CString symbol = order.symbol, name;
        auto changed = order;
        if (!CallSymbolDlgSearch(&owner, order.market, symbol, name))
            return {};
        // The symbol is tried on a copy first. It may move the order to another market, but only
        // to one that uses the same kind of account.
        if (!COrderUtil::SetSymbol(changed, symbol) || AccountKindOf(changed.market) != AccountKindOf(order.market)) {
            TellWrongMarket(owner, symbol);
            return {};
        }
        return [=](COrder& row) {
            // The row is copied before its symbol changes, so that FitUnits can compare the two
            // sizes.
            auto last = row;
            COrderUtil::SetSymbol(row, symbol);
            finish(row, last);
        };
    }
    const int boughtFirst = order.leg1Side != GX_BS_SELL, boughtSecond = order.leg2.side == GX_BS_BUY;
    int buysFirst = boughtFirst, buysSecond = boughtSecond;
    auto side = order.side;
    CSymbolInfoFutOpt first { order.symbol }, second { order.leg2.symbol };
    if (!CallSymbolDlgSearchM(&owner, order.market, buysFirst, buysSecond, side, first, second))
        return {};
    // The sides are written back only if the user changed them. A first leg without a side counts
    // as bought for the dialog and would otherwise become GX_BS_BUY unasked.
    bool isTurned = std::tuple(buysFirst, buysSecond, side) != std::tuple(boughtFirst, boughtSecond, order.side);
    return [=, market = order.market, firstId = first.symbol, secondId = second.symbol](COrder& row) {
        auto last = row;
        COrderUtil::ConvertSymbol(firstId, market, row.symbol, row.symbolName);
        COrderUtil::ConvertSymbol(secondId, market, row.leg2.symbol, row.leg2.name);
        // The last day belongs to the products, so it is found again once both symbols are set.
        row.lastDay = row.FindLastDay();
        if (isTurned) {
            row.side = side;
            row.leg1Side = buysFirst ? GX_BS_BUY : GX_BS_SELL;
            row.leg2.side = buysSecond ? GX_BS_BUY : GX_BS_SELL;
        }
        finish(row, last);
    };
}
