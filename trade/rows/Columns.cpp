/*
 * Decides what the order and fill reports of each account kind show: which columns there are, what
 * text a cell holds and by what key a row sorts. GetReportColumns picks a constant table and
 * MakeColumnTable turns it into entries for the grid control. For a cell, FormatReportCell answers
 * the plain text fields itself and hands the rest to FormatFigure, which in turn asks GetQuantity
 * about what it does not know. GetReportSortKey goes the other way: quantities first, then fields
 * with a number of their own, and last the cell text. Nothing is kept between calls.
 */
#include "trade/rows/Columns.h"

#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/text/StrUtil.h"
#include "libs/tradegrid/QotReportCtrl.h"

#include <cfloat>

using enum ReportField;

namespace {

// Fills the place of isUsual in a column entry, which MakeColumnTable passes on as Visible. The
// column stays in the table and keeps its index.
constexpr bool Hidden = false;

// A new column goes to the end of its list: views and the sortings that users have stored count by place.
constexpr ReportColumn StockOrders[] = { { Account, 51103 }, { Error, 51362 }, { BookNumber, 51001, Hidden },
    { Board, 51025, Hidden }, { Tick }, { Actions, 51002 }, { Product, 51005 }, { Kind, 51006 }, { Condition, 51190 },
    { Price, 51007 }, { FirstQty, 51011, Hidden }, { CurrentQty, 51010 }, { OpenQty, 51031 }, { FilledQty, 51012 },
    { AveragePrice, 51008 }, { Status, 51017 }, { OrderTime, 51003 }, { CancelledQty, 51016, Hidden },
    { ChangeTime, 51004, Hidden }, { TradeDate, 51029, Hidden }, { Source, 51024, Hidden }, { Broker, 51030, Hidden },
    { Detail, 51027, Hidden } };

constexpr ReportColumn FutOptOrders[] = { { Account, 51103 }, { Error, 51362 }, { Session, 51106 }, { Offset, 51139 },
    { Condition, 51132 }, { BookNumber, 51001, Hidden }, { Tick }, { Actions, 51002 }, { Product, 51005 },
    { Kind, 51006 }, { Price, 51007 }, { FirstQty, 51011, Hidden }, { CurrentQty, 51010 }, { OpenQty, 51031 },
    { FilledQty, 51012 }, { AveragePrice, 51008 }, { Status, 51017 }, { OrderTime, 51003 },
    { CancelledQty, 51016, Hidden }, { ChangeTime, 51004, Hidden }, { TradeDate, 51029, Hidden },
    { Source, 51024, Hidden }, { Detail, 51027, Hidden } };

// MakeColumnTable recognises this table by its address to size the Actions column, so a copy of it
// would get the width of the other tables.
constexpr ReportColumn OverseasOrders[]
    = { { Tick }, { Actions, 51002 }, { OrderTime, 51003 }, { BookNumber, 51001, Hidden }, { Kind, 51006 },
          { Market, 51021 }, { Product, 51005 }, { FirstQty, 51011 }, { Price, 51007 }, { Currency, 51022 },
          { CostCurrency, 51228 }, { FilledQty, 51012 }, { CancelledQty, 51016, Hidden },
          { AveragePrice, 51008, Hidden }, { Source, 51024, Hidden }, { Status, 51017 }, { LongValid, 51023, Hidden } };

constexpr ReportColumn StockFills[] = { { BookNumber, 51001, Hidden }, { Board, 51025, Hidden }, { Product, 51005 },
    { Kind, 51006 }, { Condition, 51190 }, { FillPrice, 51007 }, { FilledQty, 51013 }, { FillTime, 51003 },
    { Amount, 51127, Hidden } };

// Captions belong to the table, not to the field: FilledQty is 51372 here, 51013 for stock fills
// and 51012 for overseas ones.
constexpr ReportColumn FutOptFills[] = { { Account, 51103 }, { Session, 51106 }, { BookNumber, 51375, Hidden },
    { Product, 51137 }, { Offset, 51028, Hidden }, { Kind, 51118 }, { FillPrice, 51128 }, { FilledQty, 51372 },
    { FillTime, 51125 }, { Currency, 51022, Hidden }, { Source, 51114, Hidden } };

constexpr ReportColumn OverseasFills[] = { { BookNumber, 51001, Hidden }, { Amount, 51018, Hidden }, { Product, 51005 },
    { Kind, 51006 }, { FillPrice, 51007 }, { FilledQty, 51012 }, { FillTime, 51003 }, { Fee, 51019, Hidden },
    { Tax, 51020, Hidden }, { Market, 51021 }, { Currency, 51022 }, { CostCurrency, 51228 },
    { Source, 51024, Hidden } };

enum : UINT {
    RegularSessionText = 37430,
    AfterHoursText = 37431,
    LongValidText = 51035,
};

// Stands for an average price without fills and for a fill price of 0.
constexpr auto NoValue = "--";
constexpr int MeanDecimals = 4;
// The Actions column takes a whole number of buttons plus one: 3 * 22 + 1 = 67, or 2 * 22 + 1 = 45
// for overseas orders.
constexpr int ButtonWidth = 22;
constexpr int TickWidth = 24;
constexpr int DetailWidth = 38;

bool IsStock(const COrder& order)
{
    return AccountKindOf(order.market) == GX_ACCOUNT_STOCK;
}

bool IsOverseas(const COrder& order)
{
    return order.market == GX_DEAL_OVERSEAS;
}

bool IsFutOpt(const COrder& order)
{
    return AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT;
}

// In shares or contracts; none for a field that is no quantity.
std::optional<double> GetQuantity(const COrder& order, ReportField field)
{
    // Overseas orders carry their cancelled quantity in a member of their own; a double holds
    // either.
    double cancelled = IsOverseas(order) ? order.cancelQtyF : order.cancelQty;
    // An odd-lot order that was enlarged has a cancelled quantity below 0.
    double added = order.tradeType == GX_TT_ODD ? std::max(0., -cancelled) : 0;
    // For stocks the remainder is worked out here: 10 ordered, 3 filled and 2 cancelled leave 5. A
    // cancelled quantity below 0 raises it.
    double remaining = IsStock(order) ? order.GetQty() - order.GetFilledQty() - cancelled : order.GetOpenQty();
    switch (field) {
    case FirstQty:
        // With a GetQty of 100 and -50 cancelled on an odd-lot order, added is 50: this gives 150,
        // CurrentQty without fills is 100 + 50 = 150 as well, and CancelledQty becomes 0 instead
        // of -50.
        return order.GetQty() + added;
    case CurrentQty:
        if (IsFutOpt(order)) // of a refused one the broker tells no current quantity
            return order.GetOutcome() == OrderOutcome::Refused ? order.GetQty() - cancelled : order.orderQty;
        return remaining;
    case OpenQty:
        // A refused order has nothing left in the market, though the remainder may still hold its
        // full quantity.
        return order.GetOutcome() == OrderOutcome::Refused ? 0 : remaining;
    case FilledQty:
        return order.GetFilledQty();
    case CancelledQty:
        return cancelled + added;
    default:
        // Empty rather than 0: GetReportSortKey takes any value from here as its answer, and a 0
        // would keep it from ever reaching its own switch.
        return {};
    }
}

// Trimming comes before ConvertNumber, so it works on the digits just as FormatPrice wrote them.
CString FormatNumber(double value, int decimals, bool trims)
{
    auto text = COrderUtil::FormatPrice(value, decimals);
    return COrderUtil::ConvertNumber(trims ? CStrUtil::TrimNumberString(text) : text);
}

// Turns shares or contracts into trading units. The division is done in double, so 1500 with a
// unit of 1000 gives 1.5, not 1. Stocks with a unit of 1 get a word for shares behind the number,
// which tells 5 shares from 5 larger units.
CString FormatQuantity(const COrder& order, double quantity)
{
    int unit = order.GetVolUnit();
    auto number = FormatNumber(quantity / unit, -1, true);
    return IsStock(order) && unit == 1 ? number + GetString(trade_text::Shares) : number;
}

// True where the price column shows a word for the price type instead of a number.
// FormatOrderPrice and GetPriceKey both ask here, so that text and sorting agree on which orders
// have a price.
bool ShowsPriceType(const COrder& order)
{
    if (IsFutOpt(order))
        return order.priceType == GX_PT_MARKET || order.priceType == GX_PT_RANGEMARKET;
    // Of a reservation brokers tell today's limit, not that of its day.
    bool isPriceKnown = order.price != 0 && !(order.state & ORDER_PREORDER);
    return order.tradeType == GX_TT_FIXED || (!order.HasLimitPrice() && !isPriceKnown);
}

// The leg matters only for futures and options; the other kinds format the order as a whole.
CString FormatKind(const COrder& order, int leg)
{
    using Format = CTradeFormatUtil;
    constexpr int AllParts = Format::Session | Format::OrderType | Format::Side;
    if (IsStock(order))
        return Format::FormatStockTypeString(order, AllParts);
    if (IsFutOpt(order))
        return Format::FormatFutOptTypeString(order, GetSideOfLeg(order, leg), AllParts);
    auto kind = Format::FormatStockTypeString2(order, Format::OverseasSide | Format::OrderType);
    return order.priceType == GX_PT_LONGVALID ? kind + "(" + GetString(LongValidText) + ")" : kind;
}

// A time of 0 or less counts as not set and gives empty text. Milliseconds are added only for
// stocks, and only while IsTradeSimType is false: 5 ms after 09:00:01 reads 09:00:01.005.
CString FormatTime(const COrder& order, CTime time, int milliseconds, const char* format = "%H:%M:%S")
{
    if (time.GetTime() <= 0)
        return {};
    CString text = time.Format(format);
    return IsStock(order) && !DealMgr()->IsTradeSimType() ? CString(FormatText("%s.%03d", text, milliseconds)) : text;
}

// Fields without a value of their own for the second leg stay empty, so that its line does not
// repeat the first.
CString FormatSecondLeg(const COrder& order, ReportField field)
{
    switch (field) {
    case Product:
        return COrderUtil::FormatSymbolString(order.leg2.symbol, order.leg2.name, 0);
    case Kind:
        return FormatKind(order, 1);
    case FillPrice:
        return FormatNumber(order.leg2.price, MeanDecimals, true);
    case FilledQty:
        // Without a fill number the row is no fill, and the leg shows no filled quantity.
        return order.fillNo.IsEmpty() ? CString() : FormatQuantity(order, order.leg2.qty);
    default:
        return {};
    }
}

CString FormatOrderPrice(const COrder& order, bool trims)
{
    if (!ShowsPriceType(order))
        return FormatNumber(order.price, order.priceDecimals, trims);
    // An order at the reference price shows that price as a number once it is known. Fixed-price
    // orders and reservations skip this, and so does a symbol whose reference is missing; they end
    // with the text of CTradeFormatUtil.
    if (IsStock(order) && order.priceType == GX_PT_REFERENCE && order.tradeType != GX_TT_FIXED
        && !(order.state & ORDER_PREORDER)) {
        PooledKey key(order.symbol);
        if (auto reference = COrderUtil::GetFieldPrice(key.Get(), market::FieldReference))
            return FormatNumber(*reference, order.priceDecimals, trims);
    }
    return CTradeFormatUtil::FormatPrice(order);
}

CString FormatFigure(const COrder& order, ReportField field, bool trimsPrices)
{
    constexpr int Cents = 2;
    switch (field) {
    case Price:
        return FormatOrderPrice(order, trimsPrices);
    case AveragePrice:
        if (order.GetFilledQty() <= 0)
            return NoValue;
        // At least two decimals: 0 becomes 2, while 3 stays 3. Trimming may still shorten the
        // result.
        return FormatNumber(order.avgPrice, std::max(order.avgPriceDecimals, Cents), trimsPrices);
    case FillPrice:
        // In a fill, price holds the price of the fill, the same member that holds the limit in an
        // order.
        return order.price == 0 ? CString(NoValue) : FormatNumber(order.price, MeanDecimals, true);
    case Amount:
        return FormatNumber(order.amount, IsOverseas(order) ? Cents : 0, false);
    case Fee:
        return FormatNumber(order.fee, Cents, false);
    case Tax:
        return FormatNumber(order.tax, 0, false);
    case OrderTime:
        // Futures and options take updateTime here. The milliseconds passed along do not belong to
        // it, but FormatTime uses them for stocks only.
        return FormatTime(order, IsFutOpt(order) ? order.updateTime : order.orderTime, order.orderTimeMs);
    case ChangeTime:
        return FormatTime(
            order, order.updateTime, order.updateTimeMs, IsStock(order) ? "%Y/%m/%d %H:%M:%S" : "%H:%M:%S");
    case FillTime:
        return FormatTime(order, order.matchTime, order.matchTimeMs);
    case TradeDate:
        return order.tradeDate.GetTime() > 0 ? COrderUtil::ConvertTime(order.tradeDate) : CString();
    default:
        auto quantity = GetQuantity(order, field);
        return quantity ? FormatQuantity(order, *quantity) : CString();
    }
}

// Relies on the order of ReportField: whatever stands from Price to CancelledQty is aligned right,
// so a text field must not be put between them.
bool IsNumeric(ReportField field)
{
    return (field >= Price && field <= CancelledQty) || field == Amount || field == Fee || field == Tax;
}

double GetPriceKey(const COrder& order)
{
    constexpr double Unpriced = -1e12; // before all prices, by their type
    if (!ShowsPriceType(order))
        return order.price;
    // Market orders in futures and options sort above every price, all other unpriced ones below.
    // Adding the type keeps those grouped: type 3 gives -1e12 + 3, which a double still tells
    // apart from -1e12 + 4.
    return IsFutOpt(order) && order.priceType == GX_PT_MARKET ? DBL_MAX : Unpriced + int { order.priceType };
}

// Whole milliseconds since 1970, about 13 digits for present dates, which a double holds exactly.
double GetTimeKey(CTime time, int milliseconds)
{
    return static_cast<double>(time.GetTime()) * 1000 + milliseconds;
}

}

// The span points into the constant tables, so it stays valid for the whole run. An account kind
// that is neither futures and options nor overseas gets the stock tables.
std::span<const ReportColumn> GetReportColumns(int accountKind, ReportKind kind)
{
    using Table = std::span<const ReportColumn>;
    bool isOrders = kind == ReportKind::Orders;
    if (accountKind == GX_ACCOUNT_FUTOPT)
        return isOrders ? Table(FutOptOrders) : Table(FutOptFills);
    if (accountKind == GX_ACCOUNT_OVERSEAS)
        return isOrders ? Table(OverseasOrders) : Table(OverseasFills);
    return isOrders ? Table(StockOrders) : Table(StockFills);
}

std::vector<ZoltFieldReport> MakeColumnTable(std::span<const ReportColumn> columns)
{
    std::vector<ZoltFieldReport> table;
    for (auto& column : columns) {
        ZoltFieldReport entry { .ColumnClass = RUNTIME_CLASS(CQotReportCol),
            .ItemIndex = static_cast<int>(table.size()),
            .CaptionID = column.caption,
            .Alignment = IsNumeric(column.field) ? AlignRight : AlignCenter,
            .Visible = column.isUsual };
        // Also relies on the order of ReportField: Detail and the fields before it cannot be
        // sorted.
        entry.Sortable = entry.ExtraFlag = column.field > Detail;
        if (column.field == Tick) {
            entry.ColumnClass = RUNTIME_CLASS(CQotRepColCheck);
            entry.Width = TickWidth;
            entry.IconID = PictureTickAll;
        } else if (column.field == Actions)
            entry.Width = ButtonWidth * (columns.data() == OverseasOrders ? 2 : 3) + 1;
        else if (column.field == Detail)
            entry.Width = DetailWidth;
        table.push_back(entry);
    }
    return table;
}

// Any leg but 0 means the second. The first leg has a side of its own only in an order with two
// legs; otherwise the side of the order counts.
int GetSideOfLeg(const COrder& order, int leg)
{
    return leg ? order.leg2.side : order.HasTwoLegs() ? order.leg1Side : order.side;
}

// The second leg takes its own path, where trimsPrices has no effect because its price is always
// trimmed. Fields without text, such as Tick and Actions, fall through FormatFigure and come back
// empty.
CString FormatReportCell(const COrder& order, ReportField field, int leg, bool trimsPrices)
{
    if (leg)
        return FormatSecondLeg(order, field);
    switch (field) {
    case Account:
        return order.account;
    case Error:
        return order.result.GetErrorText();
    case BookNumber:
        // Our own order number fills in as long as the broker's is empty.
        return order.brokerOrderNo.IsEmpty() ? order.orderNo : order.brokerOrderNo;
    case Board:
        return CTradeFormatUtil::GetTradeTypeString(order.tradeType);
    case Session:
        // Period 0 gives the regular session, 1 the after-hours one, and anything above 1 no text.
        return order.tradingPeriod > 1 ? CString()
                                       : GetString(order.tradingPeriod ? AfterHoursText : RegularSessionText);
    case Product:
        return COrderUtil::FormatSymbolString(order.symbol, order.symbolName, !IsFutOpt(order));
    case Kind:
        return FormatKind(order, 0);
    case Condition:
        // No condition reads as ROD for futures and options and for fills; a stock or overseas
        // order without a fill number keeps the text for no condition.
        if (order.timeInForce == GX_COND_NONE && (IsFutOpt(order) || !order.fillNo.IsEmpty()))
            return CTradeFormatUtil::GetCondString(GX_COND_ROD);
        return CTradeFormatUtil::GetCondString(order.timeInForce);
    case Offset:
        return CTradeFormatUtil::GetOffserString(order.offsetType);
    case Status:
        return order.result.GetStatusText();
    case Source:
        return order.sourceText;
    case Broker:
        return order.market == GX_DEAL_EMERGING ? DealMgr()->GetConfigObject().GetBrokerName(order.brokerId)
                                                : CString();
    case Market:
        return order.marketText;
    case Currency:
        return order.currency;
    case CostCurrency:
        // Three states: below 0 is not set, 0 is foreign currency, anything else local.
        return order.costCurrency < 0
            ? CString()
            : GetString(order.costCurrency ? trade_text::LocalCurrency : trade_text::ForeignCurrency);
    case LongValid:
        return order.priceType == GX_PT_LONGVALID ? GetString(LongValidText) : CString();
    default:
        return FormatFigure(order, field, trimsPrices);
    }
}

ReportSortKey GetReportSortKey(const COrder& order, ReportField field)
{
    // Compared in shares or contracts, before the division by the unit that the cell shows. So 2
    // units of 1000 count as 2000 and rank above 500 single shares, though the cell reads 2.
    if (auto quantity = GetQuantity(order, field))
        return { *quantity, {} };
    switch (field) {
    case Board:
        return { static_cast<double>(order.tradeType), {} };
    case Product:
        return { 0, IsFutOpt(order) ? order.FormatSymbolString(0) : order.symbol };
    case Kind:
        // Carries the side as a number beside the text. Only the first leg counts, so the second
        // has no say in where the order sorts.
        return { GetSideOfLeg(order, 0), FormatKind(order, 0) };
    case Offset:
        return { static_cast<double>(order.offsetType), {} };
    case Price:
        return { GetPriceKey(order), {} };
    case AveragePrice:
        return { order.avgPrice, {} };
    case FillPrice:
        return { order.price, {} };
    case Amount:
        return { order.amount, {} };
    case Fee:
        return { order.fee, {} };
    case Tax:
        return { static_cast<double>(order.tax), {} };
    case OrderTime:
        // Milliseconds are 0 for futures and options, since orderTimeMs does not belong to the
        // updateTime used here.
        return { IsFutOpt(order) ? GetTimeKey(order.updateTime, 0) : GetTimeKey(order.orderTime, order.orderTimeMs),
            {} };
    case FillTime:
        return { GetTimeKey(order.matchTime, order.matchTimeMs), {} };
    default:
        // The number is the same for all these rows, so only the text tells them apart. ChangeTime
        // ends here too: its stock format puts the year first, which makes text order the order of
        // time.
        return { 0, FormatReportCell(order, field) };
    }
}
