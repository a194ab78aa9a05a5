/*
 * Answers the web pages of the futures market: new orders, changes, cancels, and lists of orders,
 * fills and positions. The table near the end ties each page name to its checks and to a function
 * that writes the XML below the root. Order pages turn the request's numbered values into an Order
 * or OrderChange and pass it to PlaceOrder or ChangeOrder, which report back through a row writer
 * given along with it. List pages gather orders, fills, stakes or closings from the request's
 * accounts and books, narrow them down and write one Row for each. Values are read by position, so
 * the index numbers in the readers are the request format itself.
 */
#include "demo/broker/Pages.h"

#include <algorithm>

namespace broker {

namespace {

// The same codes serve as an order's tradeType: CloseAppointed puts this result straight into its
// new order, and ReadOrder falls back to "0" when the field is empty.
const char* ProductType(const Instrument& instrument)
{
    return instrument.isOption ? "1" : "0";
}

// The attributes that order rows, their event subrows and fill rows begin with. A single-leg order
// has an empty symbol2, and its second name is then left empty without a lookup. The product type
// is what the order carries, not what its instrument says.
Attributes Legs(PageRequest& request, const Order& order)
{
    return { { "ProductType", order.tradeType }, { "CommID", order.symbol },
        { "CommName", NameOf(request, Market::Futures, order.symbol) }, { "BS", order.side },
        { "CommID2", order.symbol2 },
        { "CommName2", order.symbol2.empty() ? "" : NameOf(request, Market::Futures, order.symbol2) },
        { "BS2", order.side2 } };
}

// The refusal comes from the caller because it differs by use: an answer tells the outcome of the
// request just made, a list tells the code stored with the order.
Attributes OrderRow(PageRequest& request, const Order& order, RowPlace place, const Refusal& refusal)
{
    // One flag feeds both CanCancel and CanModify, and Closed is its opposite, so the three cannot
    // contradict each other within a row.
    bool canChange = order.IsOpen();
    Attributes row = Legs(request, order);
    // QCancel is derived: an order for 5 that now stands at 3 reports 2. A refused order reports
    // zero whatever its current quantity is, since nothing of it was cancelled by anyone.
    Append(row,
        {
            { "Type", order.state == State::PreOrder ? 1 : 0 },
            { "Mode", place == RowPlace::BatchAnswer ? 0 : 1 },
            { "IsPreOrder", order.state == State::PreOrder },
            { "UpdateTime", order.updated },
            { "PriceType", order.priceType },
            { "Price", order.price },
            { "CreateTime", order.created },
            { "Cond", order.condition },
            { "Offset", order.offset },
            { "Qoriginal", order.original },
            { "Qcurrent", order.current },
            { "Qmatched", order.filled },
            { "ConfirmTime", order.confirmed },
            { "Code", refusal.code },
            { "CodeMsg", Demo(refusal.text) },
            { "CanCancel", canChange },
            { "CanModify", canChange },
            { "Source", order.source },
            { "OrgID", "" },
            { "AvgPrice", order.AveragePrice() },
            { "State", int(order.state) },
            { "StateMsg", StateText(order) },
            { "CID", order.clientId },
            { "Session", order.session },
            { "OrderNo", order.number },
            { "TDate", order.tradeDate },
            { "OID", order.id },
            { "ROID", "" },
            { "AID", order.account },
            { "QCancel", order.IsRefused() ? Decimal() : order.original - order.current },
            { "Amt", order.filledAmount },
            { "Closed", !order.IsOpen() },
            { "OrgPrice", order.price },
            { "OrgPriceType", order.priceType },
            { "OrgCond", order.condition },
            { "RejectPrice", "" },
            { "Remark", "" },
        });
    return row;
}

void WriteAnswer(PageRequest& request, const Order& order, RowPlace place, const Refusal& refusal, XmlWriter& xml)
{
    auto row = OrderRow(request, order, place, refusal);
    // Batch rows have extra error fields, which stay empty here. A refusal by the market is still
    // told in Code and CodeMsg, as in a single answer.
    if (place == RowPlace::BatchAnswer)
        Append(row, { { "ErrCode", "" }, { "ErrMsg", "" }, { "ODID", order.id } });
    xml.Element("Row", row);
}

// Each order becomes a Row with a Detail of one Subrow per event, in the order in which the events
// are stored. An order without events still gets an empty Detail.
void WriteOrders(PageRequest& request, const std::vector<const Order*>& orders, RowPlace place, XmlWriter& xml)
{
    for (auto* order : orders) {
        xml.Open("Row", OrderRow(request, *order, place, { order->code, order->codeText }));
        // This has to come before Detail is opened, while Row is still the element that takes
        // attributes.
        if (place == RowPlace::History)
            xml.AddAttributes({ { "MatchPrice", order->AveragePrice() } });
        xml.Open("Detail");
        for (auto& event : order->events) {
            // A fill id is what tells a fill from other events. It decides what event.price means:
            // for a fill it is the matched price, and Price shows the order's own; for other
            // events PriceMatch is zero and Price shows the event's.
            bool isFill = !event.fillId.empty();
            Attributes row = Legs(request, *order);
            // Quantities of the second leg repeat those of the first, so a spread event that
            // filled 2 reports 2 and 2, and a single-leg order 2 and zero.
            Append(row,
                { { "Action", event.action }, { "CreateTime", event.time }, { "ODID", order->id },
                    { "TDate", order->tradeDate }, { "Offset", order->offset }, { "OrderNo", order->number },
                    { "MatchTime", isFill ? event.time.ClockTextMs() : "" }, { "Fee", event.fee }, { "Tax", event.tax },
                    { "OID", order->id }, { "OMID", event.fillId }, { "ConfirmTime", event.time },
                    { "Cond", order->condition }, { "Session", order->session }, { "Qcancel", event.cancelled },
                    { "Qcurrent", event.current }, { "PriceMatch", isFill ? event.price : Decimal() },
                    { "QtyMatch", event.filled }, { "PriceMatch2", event.price2 },
                    { "QtyMatch2", order->symbol2.empty() ? Decimal() : event.filled }, { "Currency", order->currency },
                    { "CID", event.clientId }, { "Source", event.source }, { "PriceBefore", event.priceBefore },
                    { "PriceAfter", event.action == 6 ? event.price : Decimal() }, { "PriceType", order->priceType },
                    { "Price", isFill ? order->price : event.price } });
            xml.Element("Subrow", row);
        }
        xml.Close();
        xml.Close();
    }
}

// The day's list tells the price of each leg of a spread, the history that of the spread.
void WriteFills(PageRequest& request, const std::vector<FillOfOrder>& fills, RowPlace place, XmlWriter& xml)
{
    for (auto [fill, order] : fills) {
        bool isOld = place == RowPlace::History;
        // The second price also decides QtyMatch2: a fill of 3 reports 3 for the second leg when
        // price2 is not zero, and zero otherwise.
        Decimal price = isOld ? fill->price : fill->legPrices[0], price2 = isOld ? fill->price2 : fill->legPrices[1];
        Attributes row = Legs(request, *order);
        std::string name = NameOf(request, Market::Futures, order->symbol);
        Append(row,
            { { "TDate", fill->tradeDate }, { "PriceMatch", price }, { "QtyMatch", fill->quantity },
                { "Offset", order->offset }, { "PriceMatch2", price2 },
                { "QtyMatch2", price2 != 0 ? fill->quantity : Decimal() }, { "OrderNo", order->number },
                { "OMID", fill->id }, { "Fee", fill->fee }, { "Tax", fill->tax }, { "AID", fill->account },
                { "Currency", order->currency }, { "OID", order->id }, { "Source", order->source },
                { "CID", order->clientId }, { "Session", order->session }, { "WDate", fill->time.DateText() },
                { "MatchTime", fill->time.ClockTextMs() }, { "Cond", order->condition }, { "CommLongName", name },
                { "CommLongName2", order->symbol2.empty() ? "" : NameOf(request, Market::Futures, order->symbol2) } });
        xml.Element("Row", row);
    }
}

// `first` is where the order's fields begin: 0 for a single request, 1 for a batch row, which has
// the account in front. The field at `first` itself is not read, so the trade type is value 1 of a
// single request and value 2 of a batch row.
Order ReadOrder(const Account& account, const std::vector<std::string>& p, std::size_t first)
{
    // Returns a copy of the value. Reading goes through ValueAt instead of a plain subscript
    // because a single request is checked for nine values, indexes 0 to 8, while the second leg,
    // source and client id lie at 9 to 12.
    auto at = [&](std::size_t index) { return PageRequest::ValueAt(p, first + index); };
    Order order;
    order.market = Market::Futures;
    order.account = account.Id();
    // Empty fields get defaults here, before the order reaches the books: "0" for the trade type
    // and price type, "2" for the offset, and R for the condition.
    order.tradeType = at(1).empty() ? "0" : at(1);
    order.symbol = at(2);
    order.side = at(3);
    order.priceType = at(4).empty() ? "0" : at(4);
    order.price = Decimal::Parse(at(5));
    order.original = Decimal::Parse(at(6));
    order.offset = at(7).empty() ? "2" : at(7);
    order.condition = ConditionLetter(at(8));
    order.symbol2 = at(9);
    order.side2 = at(10);
    order.source = at(11);
    order.clientId = at(12);
    return order;
}

// The fields lie apart because the request has others between them that are not used here. Nine
// values are enough for a single change, so one may end before the quantity at 9, the price type
// at 11 and the price at 12.
OrderChange ReadChange(const std::vector<std::string>& p, std::size_t first)
{
    auto at = [&](std::size_t index) { return PageRequest::ValueAt(p, first + index); };
    // The condition is set in every case, since an empty field reads as R. Source and client id
    // keep their defaults.
    return { .code = at(0),
        .id = at(2),
        .number = at(3),
        .quantity = Decimal::Parse(at(9)),
        .price = Decimal::Parse(at(12)),
        .priceType = at(11),
        .condition = ConditionLetter(at(13)) };
}

// Skips the account at the head of a batch row; the account it names has already been looked up
// and comes as the first argument.
Order ReadNew(const Account& account, const std::vector<std::string>& row)
{
    return ReadOrder(account, row, 1);
}

// Code "0" makes the change a cancel, so quantity, price and condition are left unset. The row
// holds the account at 0, the order's id at 2, its number at 3 and the source at 4.
OrderChange ReadCancel(const std::vector<std::string>& row)
{
    return { .code = "0",
        .id = PageRequest::ValueAt(row, 2),
        .number = PageRequest::ValueAt(row, 3),
        .source = PageRequest::ValueAt(row, 4) };
}

// Has the parameters of a RowWriter so that PlaceOrder can call it, but needs neither the request
// nor the place. Used by the two pages that build an order themselves instead of reading one.
void WriteShortAnswer(PageRequest&, const Order& order, RowPlace, const Refusal& refusal, XmlWriter& xml)
{
    xml.Element("Row",
        { { "OID", order.id }, { "OrderNo", order.number }, { "CreateTime", order.created }, { "Code", refusal.code },
            { "CodeMsg", Demo(refusal.text) } });
}

// What is left of the order in p0 ends, and begins again as a new one.
void Rebuild(PageRequest& request, XmlWriter& xml)
{
    Ledger& books = request.Books();
    // The order is looked up by id alone, with an empty number. The books hold several markets,
    // hence the check of the market before anything is copied.
    auto* entry = books.Find(request.Single().Id(), request.P(0), "");
    if (!entry || entry->order.market != Market::Futures)
        throw PageError { "E133", "查無此委託" };
    Order order;
    order.market = Market::Futures;
    order.account = entry->order.account;
    order.tradeType = entry->order.tradeType;
    order.symbol = entry->order.symbol;
    order.side = entry->order.side;
    order.symbol2 = entry->order.symbol2;
    order.side2 = entry->order.side2;
    order.priceType = entry->order.priceType;
    order.price = entry->order.price;
    order.offset = entry->order.offset;
    order.condition = entry->order.condition;
    // Must be read before Cancel, which ends the old order and with it what remains. Taking the
    // original quantity instead would order again what has already been filled.
    order.original = entry->order.Remaining();
    // A Refusal counts as true when there is one. Throwing here, before Data is opened, makes the
    // whole reply an error and places no new order. Once the cancel has passed, the old order is
    // gone, and a refusal of the new one is told in the Code of its row.
    if (Refusal refusal = books.Cancel(*entry, order))
        throw PageError { refusal.code, refusal.text };
    xml.Open("Data");
    PlaceOrder(request, order, RowPlace::Answer, WriteShortAnswer, xml);
    xml.Close();
}

// Gives up p1 contracts of the position in p0 at the market's price.
void CloseAppointed(PageRequest& request, XmlWriter& xml)
{
    Account& account = request.Single();
    const Stake* stake = account.FindStake(request.P(0), StakeKind::Position);
    // A stake can stay in the account with nothing left in it, so finding one is not enough.
    if (!stake || stake->quantity == 0)
        throw PageError { "E135", "查無此部位" };
    Order order;
    order.market = Market::Futures;
    order.account = account.Id();
    order.tradeType = ProductType(stake->instrument);
    order.symbol = stake->instrument.code;
    // The order goes against the position: a short one is bought back, a long one is sold.
    order.side = stake->isShort ? "B" : "S";
    order.priceType = "4";
    order.offset = "1";
    order.condition = 'I';
    // The price is left unset, since the price type chosen above does without one.
    order.original = Decimal::Parse(request.P(1));
    xml.Open("Data");
    PlaceOrder(request, order, RowPlace::Answer, WriteShortAnswer, xml);
    xml.Close();
}

void QueryOrders(PageRequest& request, XmlWriter& xml)
{
    auto orders = OrdersOf(request, Market::Futures);
    // Drops what does not match. An empty p2 or p3 filters nothing; when both are given, an order
    // must match the id and the number.
    std::erase_if(orders, [&](auto* order) {
        return (!request.P(2).empty() && request.P(2) != order->id)
            || (!request.P(3).empty() && request.P(3) != order->number);
    });
    xml.Open("Data");
    WriteOrders(request, orders, RowPlace::List, xml);
    xml.Close();
}

void QueryFills(PageRequest& request, XmlWriter& xml)
{
    auto fills = FillsOf(request, Market::Futures);
    // The same filter as for orders, applied to the order behind each fill, so one id can leave
    // several fills.
    std::erase_if(fills, [&](auto& fill) {
        return (!request.P(2).empty() && request.P(2) != fill.order->id)
            || (!request.P(3).empty() && request.P(3) != fill.order->number);
    });
    xml.Open("Data");
    WriteFills(request, fills, RowPlace::List, xml);
    xml.Close();
}

void QueryOldFills(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    WriteFills(request, OldFillsOf(request, Market::Futures, request.P(0), request.P(1)), RowPlace::History, xml);
    xml.Close();
}

void QueryOldOrders(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    WriteOrders(request, OldOrdersOf(request, Market::Futures, request.P(0), request.P(1)), RowPlace::History, xml);
    xml.Close();
}

// In price points, without the contract's multiplier; callers that need money multiply by it
// themselves.
Decimal AveragePrice(const Stake& stake)
{
    return stake.Cost() / stake.quantity;
}

// Gain of the whole stake in money. Two contracts at an average of 100, a price of 110 and a
// multiplier of 50 give (110 - 100) * 2 * 50 = 1000 when long and -1000 when short.
Decimal OpenGain(const Stake& stake, Decimal price)
{
    Decimal difference = (price - AveragePrice(stake)) * stake.quantity * stake.instrument.multiplier;
    return stake.isShort ? -difference : difference;
}

// Calls `each` with the account, the stake and the instrument's current worth. Stakes of zero
// quantity are passed on too, so a caller that must not see them has to drop them.
template <class Each> void ForEachPosition(PageRequest& request, Each each)
{
    for (Account* account : request.accounts)
        for (auto& stake : account->stakes)
            if (stake->instrument.market == Market::Futures)
                each(*account, *stake, request.Books().WorthOf(stake->instrument));
}

// As many as both legs still have.
Decimal HeldOf(const Account& account, const AccountSetup::Pair& pair)
{
    // The sold leg counts as negative, so its sign is turned before comparing. A pair of 5 with 3
    // still long and 4 still short holds 3. If a leg is missing or has changed sides, the result
    // is zero, never negative.
    auto* bought = account.FindStake(pair.bought, StakeKind::Position);
    auto* sold = account.FindStake(pair.sold, StakeKind::Position);
    return bought && sold ? std::max(Decimal(), std::min({ pair.quantity, bought->Signed(), -sold->Signed() }))
                          : Decimal();
}

// Describes `quantity` contracts out of a stake, which may hold more. The quantity must be above
// zero and the stake must have at least one lot; WritePositions and WritePairs see to the first by
// skipping what is empty.
Attributes PositionRow(const Stake& stake, const char* productType, Decimal quantity, Decimal price)
{
    // The first lot stands for the whole position in the dates, order number, fill id and source,
    // while the price and cost come from the average over the stake.
    const Lot& first = stake.lots.front();
    Decimal deposit = DepositOf(stake.instrument, stake.isShort, quantity, price);
    // Gain is the stake's gain cut to the share shown: 1000 on 4 contracts becomes 250 for 1. Cost
    // and deposit follow the shown quantity too, but BMQty, SMQty and ChargeQty are those of the
    // whole stake. ChargeQty takes the side that reduces the position, buying for a short one and
    // selling for a long one.
    return { { "ProductType", productType }, { "CommID", stake.instrument.code }, { "CommName", stake.instrument.name },
        { "BS", stake.isShort ? "S" : "B" }, { "Qty", quantity }, { "Price", AveragePrice(stake) },
        { "Gain", OpenGain(stake, price) * quantity / stake.quantity }, { "MarketPrice", price },
        { "RealPrice", price }, { "Deposit", deposit }, { "Deposit1", deposit }, { "TDate", first.tradeDate },
        { "PreTDate", NextTradeDate(first.tradeDate, -1) },
        { "Cost", AveragePrice(stake) * quantity * stake.instrument.multiplier },
        { "Currency", stake.instrument.currency }, { "DayTrade", "N" },
        { "BQty", stake.isShort ? Decimal() : quantity }, { "SQty", stake.isShort ? quantity : Decimal() },
        { "BMQty", stake.whole.bought }, { "SMQty", stake.whole.sold },
        { "ChargeQty", stake.isShort ? stake.whole.buying : stake.whole.selling }, { "MixQty", 0 }, { "SetQty", 0 },
        { "CID", first.clientId }, { "Source", first.source }, { "Offset", "0" }, { "OrderNo", first.orderNumber },
        { "TradeType", productType }, { "MatchDate1", first.tradeDate }, { "OverPrice1", first.price },
        { "MatchNo1", first.fillId }, { "OMID", first.fillId } };
}

// Writes one row for each pair that still holds something. The bought leg fills the usual fields
// and the sold leg those ending in 2, each with its own average price and gain.
void WritePairs(PageRequest& request, XmlWriter& xml)
{
    for (Account* account : request.accounts) {
        for (auto& pair : account->setup.pairs) {
            Decimal quantity = HeldOf(*account, pair);
            if (quantity == 0)
                continue;
            // Neither pointer can be null here, because HeldOf gives zero when a leg is missing.
            auto& bought = *account->FindStake(pair.bought, StakeKind::Position);
            auto& sold = *account->FindStake(pair.sold, StakeKind::Position);
            Decimal price = request.Books().WorthOf(sold.instrument);
            auto row
                = PositionRow(bought, pair.productType.c_str(), quantity, request.Books().WorthOf(bought.instrument));
            Append(row,
                { { "CommID2", sold.instrument.code }, { "CommName2", sold.instrument.name }, { "BS2", "S" },
                    { "Qty2", quantity }, { "Price2", AveragePrice(sold) },
                    { "Gain2", OpenGain(sold, price) * quantity / sold.quantity }, { "RealPrice2", price } });
            xml.Element("Row", row);
        }
    }
}

// Two-leg orders leave two single positions; only the set-up makes pairs.
void WritePositions(PageRequest& request, XmlWriter& xml)
{
    ForEachPosition(request, [&](Account& account, const Stake& stake, Decimal price) {
        // What pairs hold is taken off first, so that no contract is listed twice: 5 long with 3
        // of them in a pair give a single row of 2 here and a pair row of 3 from WritePairs.
        Decimal single = stake.quantity;
        for (auto& pair : account.setup.pairs) {
            if (pair.bought == stake.instrument.code || pair.sold == stake.instrument.code)
                single -= HeldOf(account, pair);
        }
        // Leaves out a position that is wholly in pairs, and also an empty stake, which
        // PositionRow could not divide by. The return ends this position alone; the loop goes on.
        if (single <= 0)
            return;
        auto row = PositionRow(stake, ProductType(stake.instrument), single, price);
        Append(row, { { "CommID2", "" }, { "CommName2", "" }, { "BS2", "" } });
        xml.Element("Row", row);
    });
    WritePairs(request, xml);
}

void QueryPositions(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    // With "1" in p0 the reply has pairs alone; any other value, empty included, gives single
    // positions followed by pairs.
    request.P(0) == "1" ? WritePairs(request, xml) : WritePositions(request, xml);
    xml.Close();
}

// One row per stake with its full quantity: unlike the position list, nothing is taken off for
// pairs.
void QueryPositionSums(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    ForEachPosition(request, [&](Account&, const Stake& stake, Decimal price) {
        // Signed, so it is split in two columns: -2 gives QtyPreB 0 and QtyPreS 2.
        Decimal before = stake.previous;
        xml.Element("Row",
            { { "ProductType", ProductType(stake.instrument) }, { "CommID", stake.instrument.code },
                { "CommName", stake.instrument.name }, { "BS", stake.isShort ? "S" : "B" },
                { "QtyPreB", std::max(before, Decimal()) }, { "QtyPreS", std::max(-before, Decimal()) },
                { "QtyOrderB", stake.whole.buying }, { "QtyOrderS", stake.whole.selling },
                { "QtyMatchB", stake.whole.bought }, { "QtyMatchS", stake.whole.sold }, { "Qty", stake.quantity },
                { "AvgCost", AveragePrice(stake) },
                { "UnGain", stake.quantity > 0 ? OpenGain(stake, price) : Decimal() }, { "CurPrice", price },
                { "Currency", stake.instrument.currency }, { "MPrice1", price }, { "MPrice2", "" } });
    });
    xml.Close();
}

// Three Data elements told apart by Type: orders, fills, positions. It calls the writers directly
// because the single query pages open a Data of their own without a Type, and filter by p2 and p3.
void QueryTrade(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data", { { "Type", "0" } });
    WriteOrders(request, OrdersOf(request, Market::Futures), RowPlace::List, xml);
    xml.Close();
    xml.Open("Data", { { "Type", "1" } });
    WriteFills(request, FillsOf(request, Market::Futures), RowPlace::List, xml);
    xml.Close();
    xml.Open("Data", { { "Type", "2" } });
    WritePositions(request, xml);
    xml.Close();
}

// Positions that were given up, each with the opening trade that it closed.
void QueryClosed(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    // The books list closings of every account and market, so each is checked for both. The dates
    // in p0 and p1 apply to the day of closing, not of opening, and an empty one leaves that end
    // open.
    for (auto& closing : request.Books().Closings()) {
        if (!IsAsked(request, closing.account) || closing.instrument.market != Market::Futures
            || !IsBetween(closing.closed.tradeDate, request.P(0), request.P(1)))
            continue;
        // Binds the lot's members by position, not by name. A member added, removed or moved in
        // Lot has to be followed here, and two of the same type could change places without a
        // compile error.
        auto& [date, time, number, id, fillId, source, clientId, quantity, price, fee, tax] = closing.closed;
        const Lot& opened = closing.opened;
        // BS is the side of the closing trade, so a short position shows B here and S in the
        // Subrow. Fee and Tax add both trades: 20 at opening and 20 at closing give 40, while the
        // Subrow shows the opening 20 alone.
        xml.Open("Row",
            { { "ProductType", ProductType(closing.instrument) }, { "CommID", closing.instrument.code },
                { "CommName", closing.instrument.name }, { "CommLongName", closing.instrument.name },
                { "BS", closing.wasShort ? "B" : "S" }, { "Qty", quantity }, { "AvgPrice", price },
                { "Currency", closing.instrument.currency }, { "RefPrice", opened.price }, { "Fee", opened.fee + fee },
                { "Tax", opened.tax + tax }, { "Gain", closing.gain }, { "BillPrice", price }, { "OrderNo", number },
                { "OID", id }, { "TDate", date }, { "OffsetGain", closing.gain }, { "OffsetType", "0" },
                { "TransNo", fillId }, { "CID", clientId }, { "Source", source }, { "Offset", "1" },
                { "MatchTime", time } });
        xml.Open("Detail");
        xml.Element("Subrow",
            { { "OrgTDate", opened.tradeDate }, { "OrgTransNo", opened.fillId }, { "OrgOrderNo", opened.orderNumber },
                { "OrgQty", opened.quantity }, { "OrgPrice", opened.price }, { "OrgCID", opened.clientId },
                { "OrgSource", opened.source }, { "OrgBS", closing.wasShort ? "S" : "B" }, { "OrgBS2", "" },
                { "OrgCurrency", closing.instrument.currency }, { "OrgFee", opened.fee }, { "OrgTax", opened.tax } });
        xml.Close();
        xml.Close();
    }
    xml.Close();
}

// Pages that make or change orders carry Signed and OrderPage; the queries carry neither.
// OneAccount is zero, so a page without ManyAccounts takes exactly one and can call Single().
// Batch pages need ManyAccounts as well, since each row names its account.
constexpr Page FuturesPageTable[] = {
    { "efOrder", Signed | OrderPage, AnswerNewOrder<ReadOrder, WriteAnswer, 9> },
    { "efModifyOrder", Signed | OrderPage, AnswerChange<ReadChange, WriteAnswer, 9> },
    { "efMultiOrder", ManyAccounts | Batch | Signed | OrderPage, AnswerNewOrders<ReadNew, WriteAnswer> },
    { "efMultiCancelOrder", ManyAccounts | Batch | Signed | OrderPage, AnswerCancels<ReadCancel, WriteAnswer> },
    { "efReBuildOrder", Signed | OrderPage, Rebuild },
    { "efAppointClosedPosition", Signed | OrderPage, CloseAppointed },
    { "efQueryAll", ManyAccounts, QueryOrders },
    { "efQueryHisOrder", ManyAccounts, QueryOldOrders },
    { "efMatch", ManyAccounts, QueryFills },
    { "efHisMatch", ManyAccounts, QueryOldFills },
    { "efPosition", ManyAccounts, QueryPositions },
    { "efPositionSum", ManyAccounts, QueryPositionSums },
    { "efClosedPosition", ManyAccounts, QueryClosed },
    { "efQueryTrade", ManyAccounts, QueryTrade },
};

}

// Lets the mixed pages use this market's readers, which are otherwise private to this namespace.
// The lambda captures nothing and so converts to a plain function pointer; its 1 skips the account
// before the change fields.
const MarketRows FuturesRows
    = { ReadNew, [](const std::vector<std::string>& row) { return ReadChange(row, 1); }, WriteAnswer };

// The span points into a table with static lifetime, so it and pointers to its pages stay valid
// while the program runs.
std::span<const Page> FuturesPages()
{
    return FuturesPageTable;
}

}
