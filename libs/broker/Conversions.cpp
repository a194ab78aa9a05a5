/*
 * Translates between the broker's rows of texts and the program's records. Records::Add turns a
 * result set into orders, fills, holdings and positions, with templates for what the markets' rows
 * share and an own Read for the rest. In the other direction CheckOrder tests an order, and
 * MakeOrderCall chooses the command and writes the row that its market expects. ReadAnswer and
 * ReadWholeOrder read what comes back. CheckOrder and CanBatch belong before MakeOrderCall, which
 * doesn't test its orders again.
 */
#include "libs/broker/Conversions.h"

#include "libs/market/Calendar.h"
#include "libs/program/Script.h"
#include "platform/sync/parallel.h"
#include "platform/text/number.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"

#include <algorithm>
#include <cmath>
#include <functional>

std::int64_t GXP_TIME::ToTime() const
{
    if (date <= 0)
        return 0;
    // The digits are taken apart by division: 20240305 is the year 2024, month 3, day 5, and 93005
    // is 9:30:05. CTime takes them as local time.
    return CTime(date / 10000, date / 100 % 100, date % 100, time / 10000, time / 100 % 100, time % 100).GetTime();
}

namespace gxp {

namespace {

constexpr auto Failed = "1"; // an order's StateFlag

int Int(const CString& text, int otherwise = 0)
{
    // A text that is no number or doesn't fit an int gives the fallback instead of overflowing; a
    // fraction is cut off.
    auto number = ReadNumber(text);
    return number && std::abs(*number) <= INT_MAX ? static_cast<int>(*number) : otherwise;
}

double Real(const CString& text)
{
    return ReadNumber(text).value_or(0);
}

// The time is "hhmmss" or "hhmmss.mmm".
GXP_TIME Moment(const CString& date, const CString& time)
{
    // "093005.123" gives the time 93005 and 123 ms. The leading zero is lost in the number, so
    // times before ten have five digits or fewer.
    return { Int(date), Int(time.Left(6)), Int(time.Mid(7, 3)) };
}

// Overseas a fill has the date of its trading day, to which the morning belongs that ends New York's night. The order
// may have changed again days later.
GXP_TIME OnItsNight(GXP_TIME matched, const GXP_TIME& updated)
{
    constexpr int FirstOpening = 80000; // of the markets that trade by day
    // A fill dated 20240131 at 33000, in an order updated on 20240201, moves to 20240201. If the
    // order was last updated on 20240131 itself, the date stays. Counting in days carries the step
    // over the end of a month.
    if (matched.date > 0 && matched.time < FirstOpening && updated.date > matched.date)
        matched.date = market::DateOfDays(market::DaysSince1970(matched.date) + 1);
    return matched;
}

GXP_SIDE Side(const CString& number)
{
    int side = Int(number);
    // Odd numbers from 1 to 6 buy and even ones sell, so 3 is a purchase and 4 a sale. Anything
    // else, unreadable text included, has no side.
    return side < 1 || side > 6 ? GXP_SIDE_NONE : side % 2 ? GXP_SIDE_BUY : GXP_SIDE_SELL;
}

// The place in this array is the number on the wire: 0 is ROD, 1 is FOK and 2 is IOC. OrderTexts
// writes the same numbers, so the order mustn't change.
constexpr GX_COND Conditions[] = { GX_COND_ROD, GX_COND_FOK, GX_COND_IOC };

GX_COND Condition(const CString& number)
{
    // The fallback is -1, since with 0 an empty text would pass for ROD.
    int place = Int(number, -1);
    return place >= 0 && place < std::ssize(Conditions) ? Conditions[place] : GX_COND_NONE;
}

// Ties the type on the wire to the program's own. The same text means different things for
// different accounts: "1" is an odd lot for stocks and an option for futures accounts.
struct WireType {
    int accountKind;
    const char* text;
    GX_TT tradeType;
    GX_DEAL deal;
};
// The order matters where a trade type occurs twice: TypeText takes the first, so an emerging
// stock is sent as "5", while "5" and "6" are both understood.
constexpr WireType WireTypes[] = {
    { GX_ACCOUNT_STOCK, "0", GX_TT_BOARD, GX_DEAL_STOCK },
    { GX_ACCOUNT_STOCK, "1", GX_TT_ODD, GX_DEAL_STOCK },
    { GX_ACCOUNT_STOCK, "2", GX_TT_FIXED, GX_DEAL_STOCK },
    { GX_ACCOUNT_STOCK, "3", GX_TT_INTRADAYODD, GX_DEAL_STOCK },
    { GX_ACCOUNT_STOCK, "5", GX_TT_EMERGING, GX_DEAL_EMERGING },
    { GX_ACCOUNT_STOCK, "6", GX_TT_EMERGING, GX_DEAL_EMERGING }, // in lists only
    { GX_ACCOUNT_FUTOPT, "0", GX_TT_FUTURES, GX_DEAL_FUTURES },
    { GX_ACCOUNT_FUTOPT, "1", GX_TT_OPTION, GX_DEAL_OPTION },
    { GX_ACCOUNT_FUTOPT, "2", GX_TT_OPTION2, GX_DEAL_OPTION2 },
    { GX_ACCOUNT_FUTOPT, "3", GX_TT_FUTURES2, GX_DEAL_FUTURES2 },
};

const WireType* FindType(int accountKind, const CString& text)
{
    auto found = std::ranges::find_if(
        WireTypes, [&](auto& type) { return type.accountKind == accountKind && text == type.text; });
    // Null for an unknown text and also for overseas accounts, which have no rows in the table.
    return found == std::end(WireTypes) ? nullptr : found;
}

void ReadType(GXP_DEAL_RECORD& record, int accountKind, const CString& text)
{
    bool isStock = accountKind == GX_ACCOUNT_STOCK;
    auto* type = FindType(accountKind, text);
    // An unknown type counts as the plainest of its account: a board trade for stocks, a future
    // for the others.
    record.tradeType = type ? type->tradeType : isStock ? GX_TT_BOARD : GX_TT_FUTURES;
    record.deal = type ? type->deal : isStock ? GX_DEAL_STOCK : GX_DEAL_FUTURES;
}

// Null when the account can't trade it.
const char* TypeText(const GXP_ORDER& order, int accountKind)
{
    // An overseas account trades overseas deals and nothing else, and no other account trades
    // them.
    if ((accountKind == GX_ACCOUNT_OVERSEAS) != (order.deal == GX_DEAL_OVERSEAS))
        return nullptr;
    if (accountKind == GX_ACCOUNT_OVERSEAS)
        return "99";
    auto found = std::ranges::find(WireTypes, order.tradeType, &WireType::tradeType);
    // The account is compared too, so an option on a stock account gives null and not the text
    // "1".
    return found != std::end(WireTypes) && found->accountKind == accountKind ? found->text : nullptr;
}

// ---- What rows of all kinds have; each market has its own of the rest ----

constexpr char BookNumberMark = '#';

// Some brokers know an order by its book number alone.
template <class Row> CString NameOf(const Row& row)
{
    // An order number 12 without an OID becomes the name "#12". NumbersOf takes it apart again
    // when the order is sent.
    return row.OID.IsEmpty() && !row.OrderNo.IsEmpty() ? CString(BookNumberMark) + row.OrderNo : row.OID;
}

// Fills in what orders, fills and positions share. Each requires asks at compile time whether the
// row has the field; where it hasn't, the record keeps its default.
template <class Row> void ReadDeal(GXP_DEAL_RECORD& record, const Row& row)
{
    record.account = row.AID;
    record.tradeDate = Int(row.TDate);
    record.side = Side(row.BS);
    record.orderNo = row.OrderNo;
    record.cid = row.CID;
    record.source = row.Source;
    if constexpr (requires { row.OID; })
        record.oid = NameOf(row);
    if constexpr (requires { row.Cond; })
        record.cond = Condition(row.Cond);
    if constexpr (requires { row.PriceType; })
        record.priceType = static_cast<GX_PT>(Int(row.PriceType));
    if constexpr (requires { row.Price; })
        record.price = Real(row.Price);
    if constexpr (requires { row.Currency; })
        record.currency = row.Currency;
    if constexpr (requires { row.Session; })
        record.session = Int(row.Session);

    // CommID is the sign of a futures row, which may have a second leg. Among the others Kind
    // marks an overseas row, whose type is fixed and not read from the text.
    if constexpr (requires { row.CommID; }) {
        ReadType(record, GX_ACCOUNT_FUTOPT, row.ProductType);
        record.symbol = row.CommID;
        record.symbolName = InUsersScript(row.CommName);
        record.symbol2 = row.CommID2;
        record.symbolName2 = InUsersScript(row.CommName2);
        record.side2 = Side(row.BS2);
        record.offset = static_cast<GX_OFFSET>(Int(row.Offset, GX_OFFSET_AUTO));
    } else {
        record.symbol = row.StockID;
        record.orderType = static_cast<GX_OT>(Int(row.OT));
        if constexpr (requires { row.StockName; })
            record.symbolName = InUsersScript(row.StockName);
        if constexpr (requires { row.Kind; }) {
            record.deal = GX_DEAL_OVERSEAS;
            record.tradeType = GX_TT_OVERSEAS;
            record.market = row.Kind;
        } else {
            ReadType(record, GX_ACCOUNT_STOCK, row.TT);
        }
    }
}

template <class Row> GXP_ORDER_RECORD ReadOrderRow(const Row& row)
{
    GXP_ORDER_RECORD order;
    ReadDeal(order, row);
    order.qty = Real(row.Qoriginal);
    order.current = Real(row.Qcurrent);
    order.filled = Real(row.Qmatched);
    order.avgPrice = Real(row.AvgPrice);
    // Bits other than these three are dropped, so an unknown permission doesn't reach the callers.
    order.actions = static_cast<DWORD>(Int(row.Permissions)) & (GXP_CAN_CANCEL | GXP_CAN_REDUCE | GXP_CAN_REPRICE);
    if (!std::is_same_v<Row, CResultOrder> && order.actions & GXP_CAN_REDUCE)
        order.actions |= GXP_CAN_REPRICE; // only securities tell the two changes apart
    // Only the flag for failure is looked at; each other value counts as accepted.
    order.status = row.StateFlag == Failed ? GXP_STATUS_FAILED : GXP_STATUS_ACCEPTED;
    order.state = Int(row.State);
    order.stateText = InUsersScript(row.StateMsg);
    order.errorCode = row.Code;
    order.errorText = InUsersScript(row.CodeMsg);
    // A failed order should not stand there without a reason, so the text of its state steps in.
    if (order.status == GXP_STATUS_FAILED && order.errorText.IsEmpty())
        order.errorText = order.stateText;
    // Both times begin alike. The Read functions whose rows tell of an update set the later one
    // afterwards.
    order.created = order.updated = Moment(row.CreateDate, row.CreateTime);
    return order;
}

template <class Row> GXP_ORDER_EVENT ReadEvent(const Row& row)
{
    return { .action = Int(row.Action),
        .time = Moment(row.Date, row.Time),
        .price = Real(row.Price),
        .current = Real(row.Qcurrent),
        .cancelled = Real(row.Qcancel),
        .filled = Real(row.QtyMatch),
        .omid = row.OMID,
        .source = row.Source };
}

GXP_ORDER_RECORD Read(const CResultOrder& row)
{
    auto order = ReadOrderRow(row);
    order.cancelled = Real(row.Qreduced);
    order.amount = Real(row.Amt);
    order.isPreOrder = row.PreOrder == "1";
    order.brokerId = row.PromoteBroker;
    // These rows also have the time with its milliseconds, which replaces what ReadOrderRow took
    // from the shorter field.
    order.created = Moment(row.CreateDate, row.CreateTimeMs);
    // An order that was never changed may have no time of update, which reads as 0; the maximum
    // then keeps the time of creation.
    order.updated = std::max(order.created, Moment(row.UpdateDate, row.UpdateTimeMs));
    // The cast isn't checked: it relies on a securities order listing details of this class alone.
    // The same goes for futures orders below.
    for (auto& detail : row.Details)
        order.events.push_back(ReadEvent(static_cast<const CResultStockOrderDetail&>(*detail)));
    return order;
}

GXP_ORDER_RECORD Read(const CResultTfxOrder& row)
{
    auto order = ReadOrderRow(row);
    order.cancelled = Real(row.QCancel);
    order.amount = Real(row.Amt);
    order.isPreOrder = row.Type == "1";
    order.updated = std::max(order.created, Moment(row.UpdateDate, row.UpdateTime));
    for (auto& detail : row.Details) {
        auto& listed = static_cast<const CResultTfxOrderDetail&>(*detail);
        auto& event = order.events.emplace_back(ReadEvent(listed));
        if (event.filled > 0) // else it's the price of the order
            event.price = Real(listed.PriceMatch);
        event.price2 = Real(listed.PriceMatch2);
    }
    return order;
}

GXP_ORDER_RECORD Read(const CResultHKOrder& row)
{
    auto order = ReadOrderRow(row);
    // A failed order counts as having nothing cancelled, whatever the row says.
    order.cancelled = order.status == GXP_STATUS_FAILED ? 0 : Real(row.Qcancel);
    // The amount is worked out here: 200 filled at an average of 10.5 make 2100.
    order.amount = order.avgPrice * order.filled;
    order.isPreOrder = row.IsPreOrder == "1";
    return order;
}

// Reads the fills of all markets, which are the rows with an OMID. Orders, positions and holdings
// have overloads of their own.
template <class Row>
    requires requires(Row row) { row.OMID; }
GXP_MATCH_RECORD Read(const Row& row)
{
    GXP_MATCH_RECORD fill;
    ReadDeal(fill, row);
    fill.omid = row.OMID;
    fill.fee = Real(row.Fee);
    if constexpr (requires { row.Tax; })
        fill.tax = Real(row.Tax);
    // PriceMatch marks the futures rows, where a fill has a price and quantity for each leg. The
    // amount is that of the first leg: 2 at 150 make 300.
    if constexpr (requires { row.PriceMatch; }) {
        fill.price = Real(row.PriceMatch);
        fill.qty = Real(row.QtyMatch);
        fill.price2 = Real(row.PriceMatch2);
        fill.qty2 = Real(row.QtyMatch2);
        fill.amount = fill.price * fill.qty;
        // The date comes from WDate if there is one, else from the trading day.
        fill.matched = Moment(row.WDate.IsEmpty() ? row.TDate : row.WDate, row.MatchTime);
    } else {
        fill.qty = Real(row.Qmatched);
        fill.amount = Real(row.Amount);
        fill.matched = Moment(row.MatchDate, row.MatchTime);
        // Only the milliseconds are taken from the longer text; date and time are those read just
        // before.
        if constexpr (requires { row.MatchTimeMs; })
            fill.matched.ms = Moment({}, row.MatchTimeMs).ms;
        // Rows without a time of update give nothing to judge the night by and keep their date.
        if constexpr (requires { row.UpdateDate; })
            fill.matched = OnItsNight(fill.matched, Moment(row.UpdateDate, row.UpdateTime));
    }
    return fill;
}

GXP_TFX_QUERYOI_REC Read(const CResultTfxPosition& row)
{
    GXP_TFX_QUERYOI_REC position;
    ReadDeal(position, row);
    position.qty = Real(row.Qty);
    position.qty2 = Real(row.Qty2);
    position.price2 = Real(row.Price2);
    position.marketPrice = Real(row.MarketPrice);
    position.marketPrice2 = Real(row.RealPrice2);
    position.gain = Real(row.Gain);
    position.gain2 = Real(row.Gain2);
    position.deposit = Real(row.Deposit);
    position.isDayTrade = row.DayTrade == "Y";
    return position;
}

// The result is filled by position, and Info4 goes before Info3; the order must follow the members
// of GXP_HOLDING_QTY.
GXP_HOLDING_QTY Read(const HoldingQtyGroup& group)
{
    return { Real(group.Info1), Real(group.NetQty), Real(group.Info2), Real(group.Info4), Real(group.Info3),
        Real(group.Info5) };
}

GXP_HOLDING Read(const CResultHolding& row)
{
    // Type "5" alone is told apart; a holding of another type is listed under the board.
    return { .tradeType = row.TT == "5" ? GX_TT_EMERGING : GX_TT_BOARD,
        .symbol = row.StockID,
        .symbolName = InUsersScript(row.StockName),
        .depository = Read(row.Qty0),
        .margin = Read(row.Qty1),
        .shortSale = Read(row.Qty2),
        .odd = Read(row.Qty3),
        .marketPrice = Real(row.MarketPrice) };
}

GXP_HOLDING Read(const CResultHKHolding& row)
{
    // An overseas row has a single group of quantities, which goes under depository; the groups
    // for margin, short sale and odd lots keep their defaults.
    return { .tradeType = GX_TT_OVERSEAS,
        .symbol = row.StockID,
        .symbolName = InUsersScript(row.StockName),
        .depository
        = Read(HoldingQtyGroup { row.QtyInfo1, row.NetQty, row.QtyInfo2, row.QtyInfo4, row.QtyInfo3, row.QtyInfo5 }),
        .market = row.Kind,
        .currency = row.Currency,
        .avgPrice = Real(row.AvgPrice),
        .cost = Real(row.QtyCost),
        .gain = Real(row.Gain) };
}

// ---- Orders ----

bool IsInLots(const GXP_ORDER& order)
{
    // Board and fixed-price trades go to the broker in lots, though the order counts shares. Other
    // types are sent as they are counted.
    return order.deal != GX_DEAL_OVERSEAS && (order.tradeType == GX_TT_BOARD || order.tradeType == GX_TT_FIXED);
}

bool IsCountable(const GXP_ORDER& order, double quantity)
{
    // Written as a negation so that a NaN, which fails each comparison, is refused too. The unit
    // must be above 0 because it divides in the next step.
    if (!(quantity >= 0 && quantity < 1e12) || (IsInLots(order) && order.unit <= 0))
        return false;
    // With a unit of 1000, 3000 shares pass and 2500 leave a remainder of 500 and don't. Outside
    // lots the number must be whole, except overseas, where fractions pass. Zero passes as well.
    return order.deal == GX_DEAL_OVERSEAS || std::fmod(quantity, IsInLots(order) ? order.unit : 1) == 0;
}

bool HasPrice(const GXP_ORDER& order)
{
    bool isLimit = (order.priceType == GX_PT_LIMIT || order.priceType == GX_PT_LONGVALID)
        && order.tradeType != GX_TT_FIXED; // which trades at the closing price
    bool isDifference = order.tradeType == GX_TT_OPTION2 || order.tradeType == GX_TT_FUTURES2;
    // A limit order needs a price above 0. Combinations are priced by the difference of their
    // legs, which may be 0 or negative. The bound of 1e9 holds for all, even where the price isn't
    // used.
    return std::abs(order.price) < 1e9 && (!isLimit || isDifference || order.price > 0);
}

// An order's values as texts.
struct OrderTexts {
    // CheckOrder should have passed the order, since TypeText gives null for a type that the
    // account can't trade. The first value says what a change is about: "2" the price, "1" the
    // quantity and "0" a cancellation. An order type below cash is raised to cash, and a missing
    // source becomes "5".
    OrderTexts(AUTH_OPTION action, const GXP_ORDER& order, int accountKind)
        : change(action == AUTH_CHANGEPRICE  ? "2"
                  : action == AUTH_CHANGEQTY ? "1"
                                             : "0")
        , date(NumberText(order.tradeDate))
        , type(TypeText(order, accountKind))
        , orderType(NumberText(std::max<int>(order.orderType, GX_OT_CASH)))
        , side(NumberText(order.side))
        , side2(order.symbol2.IsEmpty() ? CString() : NumberText(order.side2))
        , priceType(NumberText(order.priceType))
        , price(NumberText(order.price))
        , condition(order.cond == GX_COND_FOK ? "1"
                  : order.cond == GX_COND_IOC ? "2"
                                              : "0")
        , oid(NumbersOf(order.oid, order.orderNo).first)
        , source(order.source.IsEmpty() ? CString("5") : order.source)
        , isPreOrder(NumberText(order.isPreOrder))
    {
        // Turns shares into lots: 3000 with a unit of 1000 is sent as "3". A cancellation is let
        // through without a look at its unit, so the maximum keeps a 0 from dividing.
        double unit = IsInLots(order) ? std::max(order.unit, 1) : 1;
        qty = NumberText(order.qty / unit);
        current = NumberText(order.current / unit);
        filled = NumberText(order.filled / unit);
        // Stays empty unless the quantity changes, so that a change of price or a cancellation
        // doesn't name a new one.
        newQty = action == AUTH_CHANGEQTY ? NumberText(order.newQty / unit) : CString();
    }

    // The text is "0", "1" or "2", so the index stays within Conditions. The letter is the value
    // of the enumerator itself.
    CString GetConditionLetter() const { return CString(char(Conditions[Int(condition)])); }

    CString change, date, type, orderType, side, side2, priceType, price, condition, oid, source, isPreOrder;
    CString qty, current, filled, newQty;
};

enum class RowKind { New, Change, Cancellation }; // the last: within a batch

TSTexts StockRow(RowKind kind, const GXP_ORDER& o, const OrderTexts& t, bool isBatch)
{
    // The values have no names on the wire; their places alone tell what they are. Therefore
    // nothing may be left out or moved, and the empty texts further down hold places.
    if (kind == RowKind::Cancellation)
        return { t.date, t.type, t.orderType, t.oid, o.orderNo, o.symbol, t.side, t.isPreOrder };
    if (kind == RowKind::Change)
        return { t.change, t.date, t.type, t.orderType, t.oid, o.orderNo, o.symbol, t.side, t.qty, t.current, t.filled,
            t.isPreOrder, t.newQty, t.price, t.priceType, t.condition };
    // The plug-in puts the letter of the last value into a single order only.
    return { t.date, t.type, t.orderType, t.side, o.symbol, t.qty, t.priceType, t.price, t.source, o.cid, "", "",
        t.condition, "", isBatch ? t.GetConditionLetter() : t.condition };
}

TSTexts FuturesRow(RowKind kind, const GXP_ORDER& o, const OrderTexts& t)
{
    // Has its own order of values, different from the one for stocks: here the type comes last and
    // the source is included. The same care with places applies.
    if (kind == RowKind::Cancellation)
        return { t.date, t.oid, o.orderNo, t.source, t.isPreOrder, t.type };
    if (kind == RowKind::Change)
        return { t.change, t.date, t.oid, o.orderNo, t.qty, t.type, t.current, t.filled, t.isPreOrder, t.newQty, "",
            t.priceType, t.price, t.condition, o.symbol, t.side, o.symbol2, t.side2 };
    return { t.date, t.type, o.symbol, t.side, t.priceType, t.price, t.qty, NumberText(o.offset), t.condition,
        o.symbol2, t.side2, t.source, o.cid };
}

TSTexts OverseasRow(RowKind kind, const GXP_ORDER& o, const OrderTexts& t)
{
    if (kind == RowKind::Cancellation)
        return { t.date, t.type, o.symbol, t.oid, o.orderNo, t.side, t.isPreOrder };
    // A change overseas sends the new quantity only, not the original, current and filled ones
    // that the other two markets ask for.
    if (kind == RowKind::Change)
        return { t.change, t.date, t.type, o.symbol, t.oid, o.orderNo, t.side, t.newQty, t.priceType, t.price,
            t.isPreOrder };
    return { t.date, t.type, o.symbol, t.side, t.orderType, t.qty, t.priceType, t.price, o.currency,
        NumberText(o.costCurrency), NumberText(o.isByAmount), o.cid, t.GetConditionLetter() };
}

template <class Row> GXP_ORDER_ANSWER AnswerOf(const Row& row, const CString& isPreOrder)
{
    GXP_ORDER_ANSWER answer { GXP_OUTCOME::Accepted, NameOf(row), row.OrderNo, Int(row.TDate), isPreOrder == "1" };
    bool hasRowError = !row.ErrCode.IsEmpty() || !row.ErrMsg.IsEmpty();
    // A code that is empty or all zeros, such as "0000", is a success; "0012" isn't. An error in
    // the row or the flag for failure makes a refusal even then.
    if (hasRowError || row.Code.SpanIncluding("0") != row.Code || row.StateFlag == Failed) {
        answer.outcome = GXP_OUTCOME::Refused;
        // The row's own error goes before the general code, and number and text are taken from the
        // same source. If that source has no text, the text of the state is used.
        answer.errorCode = hasRowError ? row.ErrCode : row.Code;
        auto& reason = hasRowError ? row.ErrMsg : row.CodeMsg;
        answer.errorText = InUsersScript(reason.IsEmpty() ? row.StateMsg : reason);
    }
    return answer;
}

}

void Records::Add(const CResultSet& set, const CString& account)
{
    // The work has two steps: the loop over the rows makes an empty record for each in turn, which
    // fixes the order, and the readings collected here fill them later, several at a time. They
    // hold references into the lists while these still grow, so the lists have to be of a kind
    // that leaves its elements in place.
    std::vector<std::function<void()>> readings;
    auto keep = [&](auto& list, auto& row) {
        auto& record = list.emplace_back();
        record.account = account;
        readings.push_back([&record, &row] {
            // Read replaces the whole record, so the account of the query is put aside first. It
            // comes back only if the row names none itself.
            auto owner = std::move(record.account);
            record = Read(row);
            if (record.account.IsEmpty())
                record.account = std::move(owner);
        });
    };
    // The class of a row decides which list it goes to. A row of another class is skipped.
    for (auto& row : set.Records) {
        if (auto* order = dynamic_cast<const CResultOrder*>(row.get()))
            keep(orders, *order);
        else if (auto* fill = dynamic_cast<const CResultMatch*>(row.get()))
            keep(fills, *fill);
        else if (auto* holding = dynamic_cast<const CResultHolding*>(row.get()))
            keep(holdings, *holding);
        else if (auto* futuresOrder = dynamic_cast<const CResultTfxOrder*>(row.get()))
            keep(orders, *futuresOrder);
        else if (auto* futuresFill = dynamic_cast<const CResultTfxMatch*>(row.get()))
            keep(fills, *futuresFill);
        else if (auto* position = dynamic_cast<const CResultTfxPosition*>(row.get()))
            keep(positions, *position);
        else if (auto* overseasOrder = dynamic_cast<const CResultHKOrder*>(row.get()))
            keep(orders, *overseasOrder);
        else if (auto* overseasFill = dynamic_cast<const CResultHKMatch*>(row.get()))
            keep(fills, *overseasFill);
        else if (auto* overseasHolding = dynamic_cast<const CResultHKHolding*>(row.get()))
            keep(holdings, *overseasHolding);
    }
    constexpr std::size_t RowsOfAPart = 1000; // fewer aren't worth a thread
    // 2500 rows make 2 parts, and up to 1999 stay in one; the maximum keeps an empty set from
    // dividing by 0.
    auto parts = std::max<std::size_t>(readings.size() / RowsOfAPart, 1);
    RunParallel(parts, [&](std::size_t part) {
        // A part ends where the next begins: 2500 rows in 2 parts are 0 to 1249 and 1250 to 2499.
        // So each reading runs once and writes to its own record, and no lock is needed.
        for (auto i = readings.size() * part / parts; i < readings.size() * (part + 1) / parts; ++i)
            readings[i]();
    });
    // Two fills of an order may differ in nothing but their places.
    std::map<CString, int> nameless;
    // Numbers the nameless fills within their order: two fills of one order become "#1" and "#2".
    // This needs the names that the readings fill in, so it can't be done earlier.
    for (auto& fill : fills) {
        if (fill.omid.IsEmpty())
            fill.omid = FormatText("#%d", ++nameless[fill.oid]);
    }
}

// The first row of each kind of account decides.
void Records::AddDates(const XmlNode& result)
{
    for (auto& row : result.SelectNodes("Data/Records/Record")) {
        int kind = row.GetAttributeInt("F12");
        int type = DateTypeOfAccount(kind);
        auto known = std::ranges::find(dates, type, &GXP_TDATE::dateType);
        // The dates are taken when a type is first met; later rows of that type add only their
        // hours. The iterator is set anew because the insertion may have moved the list.
        if (known == dates.end())
            known = dates.insert(known,
                { .dateType = type,
                    .accountKind = kind,
                    .date = row.GetAttributeInt("F6"),
                    .nextDate = row.GetAttributeInt("F11"),
                    .lastDate = row.GetAttributeInt("F5"),
                    .changeTime = Moment(row.GetAttribute("F9"), row.GetAttribute("F10")).ToTime(),
                    .isHalted = row.GetAttribute("F7") == "H",
                    .haltFrom = Int(row.GetAttribute("F3")),
                    .haltUntil = Int(row.GetAttribute("F4")) });
        // Each type of trade has hours of its own. A type that the table doesn't know, as with
        // overseas accounts, adds none.
        if (auto* session = FindType(kind, row.GetAttribute("F0")))
            known->hours[session->tradeType] = { Int(row.GetAttribute("F1")), Int(row.GetAttribute("F2")) };
    }
}

GXP_TIME ReadMoment(const CString& dateAndTime)
{
    // Expects eight digits, one separator and six digits: "20240305 093005" gives 20240305 and
    // 93005. Whatever follows, milliseconds included, is ignored.
    return Moment(dateAndTime.Left(8), dateAndTime.Mid(9, 6));
}

std::pair<CString, CString> NumbersOf(const CString& name, const CString& orderNo)
{
    // Undoes NameOf: "#12" gives no OID and the order number 12, whatever orderNo says. Other
    // names are passed on with the order number given.
    return name[0] == BookNumberMark ? std::pair(CString(), name.Mid(1)) : std::pair(name, orderNo);
}

CString NumberText(double number)
{
    CString text = FormatText("%.6f", number);
    // 12.5 is first "12.500000" and then "12.5". For 100 the zeros go up to the point and then the
    // point itself, so those of the 100 remain. More than six decimals are rounded.
    return text.TrimRight('0').TrimRight('.');
}

// Returns the first fault it finds, from the market over the sides to the values that the action
// uses. Quantity and price are tested only where they are about to be set.
OrderFault CheckOrder(AUTH_OPTION action, const GXP_ORDER& order, int accountKind)
{
    auto isSide = [](GXP_SIDE side) { return side == GXP_SIDE_BUY || side == GXP_SIDE_SELL; };
    if (!TypeText(order, accountKind) || order.symbol.IsEmpty())
        return WrongMarket;
    if (!isSide(order.side) || (!order.symbol2.IsEmpty() && !isSide(order.side2)))
        return NoSide;
    // A change or cancellation must name its order; one of the two numbers is enough.
    if (action != AUTH_NEWORDER && order.oid.IsEmpty() && order.orderNo.IsEmpty())
        return NoOrderNamed;
    switch (action) {
    case AUTH_NEWORDER:
        // A new order for 0 is refused here because IsCountable lets 0 pass. A change of quantity
        // to 0 is accepted below.
        return order.qty == 0 || !IsCountable(order, order.qty) ? BadQuantity
            : HasPrice(order)                                   ? NoOrderFault
                                                                : BadPrice;
    case AUTH_CHANGEQTY:
        return IsCountable(order, order.newQty) ? NoOrderFault : BadQuantity;
    case AUTH_CHANGEPRICE:
        return HasPrice(order) ? NoOrderFault : BadPrice;
    case AUTH_CANCEL:
    case AUTH_CANCELPREORDER:
        return NoOrderFault;
    case AUTH_OVERSEASCANCEL2:
        return accountKind == GX_ACCOUNT_OVERSEAS ? NoOrderFault : UnknownAction;
    default:
        return UnknownAction;
    }
}

bool CanBatch(AUTH_OPTION action, const GXP_ORDER& order)
{
    if (action == AUTH_NEWORDER)
        return order.deal != GX_DEAL_EMERGING; // its page for batches may count them in lots
    // Changes of price or quantity go one by one: MakeOrderCall writes a batch of anything but new
    // orders as cancellations.
    return action == AUTH_CANCEL || action == AUTH_CANCELPREORDER;
}

OrderCall MakeOrderCall(AUTH_OPTION action, const std::vector<const GXP_ORDER*>& orders, int accountKind)
{
    enum Command { New = 1, Change = 2, NewBatch = 10, CancelBatch = 11, StockCancelBatch = 12, DeleteOverseas = 23 };
    bool isBatch = orders.size() > 1;
    // One order alone is no batch, and its cancellation is sent as a change whose first value is
    // "0". With several orders the action isn't looked at beyond new or not, so CanBatch has to be
    // asked first.
    auto kind = action == AUTH_NEWORDER ? RowKind::New : isBatch ? RowKind::Cancellation : RowKind::Change;
    OrderCall call;
    call.market = accountKind == GX_ACCOUNT_STOCK ? oryx::Market::Stock
        : accountKind == GX_ACCOUNT_FUTOPT        ? oryx::Market::Futures
                                                  : oryx::Market::HongKong;
    // The numbers depend on the market as well: a batch of cancellations has 12 for stocks and 11
    // elsewhere, and 23 takes the place of 2 for one overseas action.
    if (kind == RowKind::New)
        call.command = isBatch ? NewBatch : New;
    else if (kind == RowKind::Change)
        call.command = action == AUTH_OVERSEASCANCEL2 ? DeleteOverseas : Change;
    else
        call.command = call.market == oryx::Market::Stock ? StockCancelBatch : CancelBatch;
    for (auto* order : orders) {
        OrderTexts texts(action, *order, accountKind);
        auto row = call.market == oryx::Market::Stock ? StockRow(kind, *order, texts, isBatch)
            : call.market == oryx::Market::Futures    ? FuturesRow(kind, *order, texts)
                                                      : OverseasRow(kind, *order, texts);
        // In a batch each row begins with its account, which the rows of a single order don't
        // contain.
        if (isBatch)
            row.insert(row.begin(), order->account);
        call.rows.push_back(std::move(row));
    }
    return call;
}

CString MakeSignedText(const std::vector<const GXP_ORDER*>& orders, const CString& time)
{
    CString text;
    // Writes seven values for each order, each closed by a bar, and the time once at the very end.
    // The quantity is in shares, not in lots as in the row that is sent, and a missing source
    // becomes "5" as it does there.
    for (auto* order : orders)
        text.AppendFormat("%s|%d|%s|%c|%s|%s|%s|", order->account, order->tradeDate, order->symbol, ToBS(order->side),
            NumberText(order->qty), NumberText(order->price), order->source.IsEmpty() ? CString("5") : order->source);
    return text + time;
}

GXP_ORDER_ANSWER ReadAnswer(const CResultCache& record)
{
    // The three classes keep the mark of a pre-order in fields of different names, so it is handed
    // over separately.
    if (auto* order = dynamic_cast<const CResultOrder*>(&record))
        return AnswerOf(*order, order->PreOrder);
    if (auto* order = dynamic_cast<const CResultTfxOrder*>(&record))
        return AnswerOf(*order, order->Type);
    if (auto* order = dynamic_cast<const CResultHKOrder*>(&record))
        return AnswerOf(*order, order->IsPreOrder);
    // A record of another class says neither yes nor no, so the outcome stays open instead of
    // passing for a refusal.
    return { .outcome = GXP_OUTCOME::Unclear };
}

std::optional<GXP_ORDER_RECORD> ReadWholeOrder(const CResultCache& record)
{
    constexpr auto Whole = "1";
    // Only an answer in this mode is read as a full order; with others the caller gets nothing and
    // has to rely on ReadAnswer.
    if (auto* order = dynamic_cast<const CResultOrder*>(&record); order && order->Mode == Whole)
        return Read(*order);
    if (auto* order = dynamic_cast<const CResultTfxOrder*>(&record); order && order->Mode == Whole)
        return Read(*order);
    return {}; // overseas no answer does
}

}
