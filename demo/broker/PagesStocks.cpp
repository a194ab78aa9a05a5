#include "demo/broker/Pages.h"

#include <algorithm>

namespace broker {

namespace {

bool CanReprice(const Order& order) // odd lots can't
{
    return order.tradeType == "0" || order.tradeType == "2" || order.tradeType == "5";
}

void OpenOrderRow(PageRequest& request, const Order& order, RowPlace place, const Refusal& refusal, XmlWriter& xml)
{
    // A single order and the day's list count board lots; all else counts shares, as fills and events do.
    Decimal unit = place == RowPlace::Answer || place == RowPlace::List ? Decimal(1) : order.unit;
    bool canChange = order.IsOpen();
    xml.Open("Row",
        {
            { "Mode", place == RowPlace::BatchAnswer ? 0 : 1 },
            { "Type", order.state == State::PreOrder ? 1 : 0 },
            { "IsPreOrder", order.state == State::PreOrder },
            { "OrderNo", order.number },
            { "TDate", order.tradeDate },
            { "OID", order.id },
            { "ROID", "" },
            { "AID", order.account },
            { "CreateTime", order.created },
            { "UpdateTime", order.updated },
            { "ConfirmTime", order.confirmed },
            { "TT", order.tradeType },
            { "OT", order.orderType },
            { "Closed", !order.IsOpen() },
            { "BS", order.side },
            { "StockID", order.symbol },
            { "Qoriginal", order.original * unit },
            { "Price", order.price },
            { "PriceType", order.priceType },
            { "Qcurrent", order.current * unit },
            { "Qnext", order.current * unit },
            { "Qmatched", order.filled * unit },
            { "Code", refusal.code },
            { "CodeMsg", Demo(refusal.text) },
            { "CanCancel", canChange },
            { "CanModify", canChange && order.current > 1 },
            { "CanHigh", canChange && CanReprice(order) },
            { "Source", order.source },
            { "PayType", order.payType },
            { "AvgPrice", order.AveragePrice() },
            { "State", int(order.state) },
            { "StateMsg", StateText(order) },
            { "PromoteBroker", order.promoter },
            { "CID", order.clientId },
            { "Cond", order.condition },
            { "Amt", order.filledAmount * order.unit },
        });
}

void WriteAnswer(PageRequest& request, const Order& order, RowPlace place, const Refusal& refusal, XmlWriter& xml)
{
    OpenOrderRow(request, order, place, refusal, xml);
    if (place == RowPlace::BatchAnswer)
        xml.AddAttributes({ { "ErrCode", "" }, { "ErrMsg", "" } });
    xml.Close();
}

void WriteEvents(const Order& order, XmlWriter& xml)
{
    xml.Open("Detail");
    for (auto& event : order.events) {
        Decimal shares = event.filled * order.unit;
        xml.Element("Subrow",
            { { "Action", event.action }, { "CreateTime", event.time }, { "Qcancel", event.cancelled * order.unit },
                { "Qcurrent", event.current * order.unit }, { "ODID", order.id }, { "TDate", order.tradeDate },
                { "TT", order.tradeType }, { "StockID", order.symbol }, { "BS", order.side }, { "OT", order.orderType },
                { "Price", event.price }, { "QtyMatch", shares }, { "Qmatched", shares }, { "OrderNo", order.number },
                { "MatchTime", event.fillId.empty() ? "" : event.time.ClockTextMs() }, { "Fee", event.fee },
                { "Tax", event.tax }, { "OID", order.id }, { "OMID", event.fillId }, { "CID", event.clientId },
                { "Source", event.source }, { "ConfirmTime", event.time } });
    }
    xml.Close();
}

void WriteOrders(PageRequest& request, const std::vector<const Order*>& orders, RowPlace place, XmlWriter& xml)
{
    constexpr std::size_t UsualRow = 1000;
    xml.Reserve(orders.size() * UsualRow);
    for (auto* order : orders) {
        OpenOrderRow(request, *order, place, { order->code, order->codeText }, xml);
        if (place == RowPlace::History)
            xml.AddAttributes({ { "MatchPrice", order->AveragePrice() },
                { "StockName", NameOf(request, Market::Stocks, order->symbol) }, { "COND", order->condition } });
        WriteEvents(*order, xml);
        xml.Close();
    }
}

void WriteFill(PageRequest& request, const Fill& fill, const Order& order, Decimal amount, XmlWriter& xml)
{
    xml.Element("Row",
        { { "TDate", fill.tradeDate }, { "TT", order.tradeType }, { "StockID", order.symbol },
            { "StockName", NameOf(request, Market::Stocks, order.symbol) }, { "OT", order.orderType },
            { "Price", fill.price }, { "MatchPrice", fill.price }, { "OrderNo", order.number }, { "Fee", fill.fee },
            { "Tax", fill.tax }, { "AID", fill.account }, { "OID", order.id }, { "OMID", fill.id },
            { "Source", order.source }, { "CID", order.clientId }, { "BS", order.side },
            { "MatchTime", fill.time.ClockTextMs() }, { "CreateTime", fill.time },
            { "Qty", order.original * order.unit }, { "Qmatched", fill.quantity * order.unit }, { "Amount", amount },
            { "Cond", order.condition } });
}

Decimal AmountOf(const FillOfOrder& fill)
{
    return fill.fill->price * fill.fill->quantity * fill.order->unit;
}

void WriteFills(PageRequest& request, const std::vector<FillOfOrder>& fills, XmlWriter& xml)
{
    for (auto& each : fills)
        WriteFill(request, *each.fill, *each.order, AmountOf(each), xml);
}

Order ReadOrder(const Account& account, const std::vector<std::string>& p, std::size_t first, bool isBatch)
{
    auto at = [&](std::size_t index) { return PageRequest::ValueAt(p, first + index); };
    Order order;
    order.market = Market::Stocks;
    order.account = account.Id();
    order.tradeType = at(1);
    order.orderType = at(2).empty() ? "0" : at(2);
    order.side = at(3);
    order.symbol = at(4);
    order.original = Decimal::Parse(at(5));
    order.priceType = at(6).empty() ? "0" : at(6);
    order.price = Decimal::Parse(at(7));
    order.source = at(8);
    order.clientId = at(9);
    order.promoter = order.tradeType == "5" && at(10).empty() ? "9800" : at(10);
    order.payType = at(11);
    order.condition = ConditionLetter(at(isBatch ? 12 : 14));
    return order;
}

Order ReadNew(const Account& account, const std::vector<std::string>& row)
{
    return ReadOrder(account, row, 1, true);
}

OrderChange ReadChange(const std::vector<std::string>& p, std::size_t first)
{
    auto at = [&](std::size_t index) { return PageRequest::ValueAt(p, first + index); };
    return { .code = at(0),
        .id = at(4),
        .number = at(5),
        .quantity = Decimal::Parse(at(12)),
        .price = Decimal::Parse(at(13)),
        .priceType = at(14) };
}

Order ReadSingle(const Account& account, const std::vector<std::string>& p, std::size_t first)
{
    return ReadOrder(account, p, first, false);
}

std::vector<const Order*> AskedOrders(PageRequest& request)
{
    auto orders = OrdersOf(request, Market::Stocks);
    std::erase_if(orders, [&](auto* order) {
        return (request.P(0) == "1" && order->tradeType != "5") || (!request.P(2).empty() && request.P(2) != order->id)
            || (!request.P(3).empty() && request.P(3) != order->number);
    });
    return orders;
}

std::vector<FillOfOrder> AskedFills(PageRequest& request)
{
    auto fills = FillsOf(request, Market::Stocks);
    std::erase_if(fills, [&](auto& fill) {
        return (request.P(0) == "1" && fill.order->tradeType != "5")
            || (!request.P(2).empty() && request.P(2) != fill.order->id)
            || (!request.P(3).empty() && request.P(3) != fill.order->number);
    });
    return fills;
}

void QueryOrders(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    WriteOrders(request, AskedOrders(request), RowPlace::List, xml);
    xml.Close();
}

void QueryFills(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    WriteFills(request, AskedFills(request), xml);
    xml.Close();
}

void QueryOldOrders(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    WriteOrders(request, OldOrdersOf(request, Market::Stocks, request.P(0), request.P(1)), RowPlace::History, xml);
    xml.Close();
}

void QueryOldFills(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    WriteFills(request, OldFillsOf(request, Market::Stocks, request.P(0), request.P(1)), xml);
    xml.Close();
}

void QueryFillSums(PageRequest& request, XmlWriter& xml)
{
    auto today = FillsOf(request, Market::Stocks);
    std::erase_if(today, [&](auto& fill) {
        return fill.fill->tradeDate < request.P(0) || (!request.P(1).empty() && fill.fill->tradeDate > request.P(1));
    });
    auto fills = OldFillsOf(request, Market::Stocks, request.P(0), request.P(1));
    fills.insert(fills.end(), today.begin(), today.end());
    // One row for each order, at its average price.
    struct Sum {
        Fill fill;
        const Order* order = nullptr;
        Decimal amount;
    };
    std::vector<Sum> sums;
    for (auto& each : fills) {
        auto [fill, order] = each;
        auto sum = std::ranges::find(sums, order, &Sum::order);
        if (sum == sums.end()) {
            sums.push_back({ *fill, order, AmountOf(each) });
            continue;
        }
        sum->amount += AmountOf(each);
        sum->fill.quantity += fill->quantity;
        sum->fill.fee += fill->fee;
        sum->fill.tax += fill->tax;
        sum->fill.id = fill->id;
        sum->fill.time = fill->time;
    }
    xml.Open("Data");
    for (auto& [fill, order, amount] : sums) {
        fill.price = amount / (fill.quantity * order->unit);
        WriteFill(request, fill, *order, amount, xml);
    }
    xml.Close();
}

// One row for each stock: all ways of holding it side by side.
void WriteHoldings(PageRequest& request, XmlWriter& xml)
{
    struct Group {
        Decimal previous, buying, selling, bought, sold;
        // What was ordered counts with its fills.
        void Write(Attributes& row, const char* const (&names)[6]) const
        {
            Append(row,
                { { names[0], previous }, { names[1], buying + bought }, { names[2], selling + sold },
                    { names[3], bought }, { names[4], sold }, { names[5], "" } });
        }
    };
    static constexpr const char* Names[4][6] = {
        { "Qty0Info1", "Qty0Info2", "Qty0Info3", "Qty0Info4", "Qty0Info5", "Qty0Info6" },
        { "Qty1Info1", "Qty1Info2", "Qty1Info3", "Qty1Info4", "Qty1Info5", "Qty1Info6" },
        { "Qty2Info1", "Qty2Info2", "Qty2Info3", "Qty2Info4", "Qty2Info5", "Qty2Info6" },
        { "Qty3Info1", "Qty3Info2", "Qty3Info3", "Qty3Info4", "Qty3Info5", "Qty3Info6" },
    };
    auto fill = [](Group& group, const Stake::Flow& flow) {
        group.buying += flow.buying;
        group.selling += flow.selling;
        group.bought += flow.bought;
        group.sold += flow.sold;
    };
    struct Stock {
        Instrument instrument;
        Group groups[4];
    };
    std::vector<Stock> stocks;
    for (Account* account : request.accounts) {
        for (auto& stake : account->stakes) {
            if (stake->instrument.market != Market::Stocks)
                continue;
            auto known = std::find_if(stocks.begin(), stocks.end(),
                [&](auto& stock) { return stock.instrument.code == stake->instrument.code; });
            Stock& stock = known == stocks.end()
                ? stocks.emplace_back(Stock { TradedNow(request, stake->instrument), {} })
                : *known;
            if (!IsOnCredit(stake->kind)) {
                Decimal held = stake->previous;
                Decimal odd = Decimal::FromRaw(held.Raw() % stake->instrument.lot.Raw());
                stock.groups[0].previous += held - odd;
                stock.groups[3].previous += odd;
                fill(stock.groups[0], stake->whole);
                fill(stock.groups[3], stake->odd);
            } else {
                Group& group = stock.groups[stake->kind == StakeKind::Margin ? 1 : 2];
                group.previous += stake->isShort ? -stake->previous : stake->previous;
                fill(group, stake->whole);
                fill(group, stake->odd);
            }
        }
    }
    for (auto& stock : stocks) {
        Attributes row
            = { { "Market", stock.instrument.isEmerging ? "R" : "" }, { "TT", stock.instrument.isEmerging ? "5" : "0" },
                  { "StockID", stock.instrument.code }, { "StockName", stock.instrument.name }, { "Type", "0" },
                  { "MarketPrice", request.Books().QuoteOf(stock.instrument).last } };
        for (int i = 0; i < 4; ++i)
            stock.groups[i].Write(row, Names[i]);
        Decimal bought = stock.groups[0].bought + stock.groups[3].bought;
        Decimal sold = stock.groups[0].sold + stock.groups[3].sold;
        Decimal held = stock.groups[0].previous + stock.groups[3].previous + bought - sold;
        Append(row,
            { { "DayTradeQty", std::min(bought, sold) }, { "DayTradeOrder", stock.groups[0].selling },
                { "DayTradeMatch", std::min(bought, sold) }, { "QtyToday", held },
                { "QtyUnlimit", held - stock.groups[0].selling - stock.groups[3].selling } });
        xml.Element("Row", row);
    }
}

void QueryHoldings(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    WriteHoldings(request, xml);
    xml.Close();
}

template <RowPlace Place> void QueryTrade(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data", { { "Type", "0" } });
    WriteOrders(request, OrdersOf(request, Market::Stocks), Place, xml);
    xml.Close();
    xml.Open("Data", { { "Type", "1" } });
    WriteFills(request, FillsOf(request, Market::Stocks), xml);
    xml.Close();
    xml.Open("Data", { { "Type", "2" } });
    WriteHoldings(request, xml);
    xml.Close();
}

constexpr Page Pages[] = {
    { "eOrder", Signed | OrderPage, AnswerNewOrder<ReadSingle, WriteAnswer, 10> },
    { "eModifyOrder", Signed | OrderPage, AnswerChange<ReadChange, WriteAnswer, 12> },
    { "eMultiOrder", ManyAccounts | Batch | Signed | OrderPage, AnswerNewOrders<ReadNew, WriteAnswer> },
    { "eMultiCancelOrder", ManyAccounts | Batch | Signed | OrderPage, AnswerCancels<ReadStockCancel, WriteAnswer> },
    { "eQueryAll", ManyAccounts, QueryOrders },
    { "eMatch", ManyAccounts, QueryFills },
    { "eRtPosition", ManyAccounts, QueryHoldings },
    { "eQueryTrade", OneAccount, QueryTrade<RowPlace::List> },
    { "eQueryTrade2", ManyAccounts, QueryTrade<RowPlace::History> },
    { "eQueryHisOrder", ManyAccounts, QueryOldOrders },
    { "eHisMatch", ManyAccounts, QueryOldFills },
    { "eMatchSum", ManyAccounts, QueryFillSums },
};

}

OrderChange ReadStockCancel(const std::vector<std::string>& row)
{
    return { .code = "0", .id = PageRequest::ValueAt(row, 4), .number = PageRequest::ValueAt(row, 5) };
}

const MarketRows StockRows
    = { ReadNew, [](const std::vector<std::string>& row) { return ReadChange(row, 1); }, WriteAnswer };

std::span<const Page> StockPages()
{
    return Pages;
}

}
