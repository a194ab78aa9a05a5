#include "demo/broker/Pages.h"

#include <algorithm>

// Conditional and time-sliced orders: taken, kept and listed, never carried out.
namespace broker {

namespace {

using Kind = StandingOrder::Kind;

const std::string& At(const StandingOrder& order, std::size_t index)
{
    return PageRequest::ValueAt(order.parameters, index);
}

// Lists count shares, orders the units of their trade type.
std::string SharesOf(
    PageRequest& request, const StandingOrder& order, std::size_t tradeType, std::size_t stock, std::size_t quantity)
{
    bool isInLots = At(order, tradeType) == "0" || At(order, tradeType) == "2";
    auto instrument = request.Books().Prices().Find(Market::Stocks, At(order, stock));
    return (Decimal::Parse(At(order, quantity)) * (isInLots && instrument ? instrument->lot : Decimal(1))).ToText();
}

const char* StateCode(const StandingOrder& order)
{
    return order.isCancelled ? "60" : order.isSuspended ? "10" : "30";
}
std::string StateMessage(const StandingOrder& order)
{
    return Demo(order.isCancelled ? "已取消" : order.isSuspended ? "已暫停" : "等待觸發");
}

void Set(PageRequest& request, Kind kind, std::size_t quantityIndex, XmlWriter& xml)
{
    if (Decimal::Parse(request.P(quantityIndex)) <= 0)
        throw PageError { "E105", "委託數量錯誤" };
    Time now = request.Books().Now();
    auto& order
        = request.core.standing.emplace_back(StandingOrder { kind, request.core.NewId(kind == Kind::Sliced ? "T" : "C"),
            request.Single().Id(), request.Books().TradeDate(), request.values, now, now });
    xml.Open("Data");
    if (kind == Kind::Sliced)
        xml.Element(
            "Row", { { "SAOID", order.id }, { "TDate", order.tradeDate }, { "Date", order.tradeDate }, { "Mode", 1 } });
    else
        xml.Element("Row", { { "IOID", order.id }, { "Date", order.tradeDate }, { "Mode", 1 } });
    xml.Close();
}

void SetConditional(PageRequest& request, XmlWriter& xml)
{
    Set(request, Kind::Stock, 6, xml);
}
void SetFutures(PageRequest& request, XmlWriter& xml)
{
    Set(request, Kind::Futures, 7, xml);
}
void SetSliced(PageRequest& request, XmlWriter& xml)
{
    Set(request, Kind::Sliced, 5, xml);
}

// The waiting order that one of the values names.
StandingOrder& Find(PageRequest& request, const std::vector<std::string>& values)
{
    for (auto& order : request.core.standing) {
        bool isOwn = std::any_of(request.accounts.begin(), request.accounts.end(),
            [&](auto* account) { return account->Id() == order.account; });
        if (!isOwn || std::find(values.begin(), values.end(), order.id) == values.end())
            continue;
        if (order.isCancelled)
            throw PageError { "E130", "委託已取消" };
        return order;
    }
    throw PageError { "E133", "查無此委託" };
}

void WriteChanged(const StandingOrder& order, XmlWriter& xml)
{
    xml.Element("Row",
        { { order.kind == Kind::Sliced ? "SAOID" : "IOID", order.id }, { "Date", order.tradeDate },
            { "TDate", order.tradeDate }, { "Mode", 1 }, { "ErrCode", "" }, { "ErrMsg", "" } });
}

void Execute(PageRequest& request, XmlWriter& xml)
{
    StandingOrder& order = Find(request, request.values);
    order.isSuspended = !order.isSuspended;
    order.updated = request.Books().Now();
    xml.Open("Data");
    WriteChanged(order, xml);
    xml.Close();
}

void Cancel(PageRequest& request, XmlWriter& xml)
{
    StandingOrder& order = Find(request, request.values);
    order.isCancelled = true;
    order.updated = request.Books().Now();
    xml.Open("Data");
    WriteChanged(order, xml);
    xml.Close();
}

void CancelMany(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    for (auto& row : request.rows) {
        try {
            StandingOrder& order = Find(request, row);
            order.isCancelled = true;
            order.updated = request.Books().Now();
            WriteChanged(order, xml);
        } catch (const PageError& error) {
            xml.Element("Row", { { "ErrCode", error.code }, { "ErrMsg", Demo(error.text) } });
        }
    }
    xml.Close();
}

template <class Write> void ForEachStanding(PageRequest& request, Kind kind, bool isToday, Write write)
{
    for (auto& order : request.core.standing) {
        bool isOwn = std::any_of(request.accounts.begin(), request.accounts.end(),
            [&](auto* account) { return account->Id() == order.account; });
        if (isOwn && order.kind == kind && (order.tradeDate == request.Books().TradeDate()) == isToday)
            write(order);
    }
}

Attributes Common(const StandingOrder& order)
{
    bool canChange = !order.isCancelled;
    return { { "AID", order.account }, { "Qnext", "" }, { "Qmatched", 0 }, { "AvgPrice", 0 },
        { "State", StateCode(order) }, { "StateMsg", StateMessage(order) }, { "Code", "" }, { "CodeMsg", "" },
        { "Source", "5" }, { "CreateTime", order.created }, { "UpdateDate", order.updated.DateText() },
        { "UpdateTime", order.updated }, { "CanCancel", canChange }, { "CanExecute", canChange },
        { "CanSuspend", canChange && !order.isSuspended } };
}

void QueryConditional(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    ForEachStanding(request, Kind::Stock, true, [&](const StandingOrder& order) {
        Attributes row = Common(order);
        std::string shares = SharesOf(request, order, 2, 5, 6);
        Append(row,
            { { "Date", order.tradeDate }, { "FromDate", At(order, 0) }, { "EndDate", At(order, 1) },
                { "IOID", order.id }, { "TT", At(order, 2) }, { "StockID", At(order, 5) }, { "BS", At(order, 4) },
                { "OT", At(order, 3) }, { "PriceType", At(order, 7) }, { "Price", At(order, 8) },
                { "Qoriginal", shares }, { "Qcurrent", order.isCancelled ? "0" : shares },
                { "Qcancel", order.isCancelled ? shares : "0" }, { "Qfail", 0 }, { "PayType", At(order, 11) },
                { "PromoteBroker", At(order, 10) }, { "TTime", At(order, 12) }, { "TQty", At(order, 16) },
                { "TSec", At(order, 17) }, { "Exch", At(order, 18) }, { "ReachType", At(order, 13) },
                { "ComparePrice", At(order, 14) }, { "CompareQty", At(order, 15) }, { "TargetTime", "" } });
        xml.Element("Row", row);
    });
    xml.Close();
}

void QueryFutures(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    ForEachStanding(request, Kind::Futures, true, [&](const StandingOrder& order) {
        Attributes row = Common(order);
        Append(row,
            { { "Date", order.tradeDate }, { "FromDate", At(order, 0) }, { "EndDate", At(order, 1) },
                { "IOID", order.id }, { "ProductType", At(order, 2) }, { "CommID", At(order, 3) },
                { "CommName", NameOf(request, Market::Futures, At(order, 3)) }, { "BS", At(order, 4) },
                { "CommID2", At(order, 18) },
                { "CommName2", At(order, 18).empty() ? "" : NameOf(request, Market::Futures, At(order, 18)) },
                { "BS2", At(order, 19) }, { "PriceType", At(order, 5) }, { "Price", At(order, 6) },
                { "Qoriginal", At(order, 7) }, { "Qcurrent", order.isCancelled ? "0" : At(order, 7) },
                { "Qcancel", order.isCancelled ? At(order, 7) : "0" }, { "Qfail", 0 }, { "Offset", At(order, 8) },
                { "Cond", At(order, 9) }, { "IsPreOrder", "N" }, { "TTime", At(order, 11) },
                { "ReachType", At(order, 12) }, { "ComparePrice", At(order, 13) }, { "CompareQty", At(order, 14) },
                { "TQty", At(order, 15) }, { "TSec", At(order, 16) }, { "Exch", At(order, 17) },
                { "TargetTime", "" } });
        xml.Element("Row", row);
    });
    xml.Close();
}

void WriteSliced(PageRequest& request, bool isToday, XmlWriter& xml)
{
    xml.Open("Data");
    ForEachStanding(request, Kind::Sliced, isToday, [&](const StandingOrder& order) {
        Attributes row = Common(order);
        Append(row,
            { { "TDate", order.tradeDate }, { "SAOID", order.id }, { "TT", At(order, 1) }, { "OT", At(order, 2) },
                { "BS", At(order, 3) }, { "StockID", At(order, 4) }, { "Qtotal", SharesOf(request, order, 1, 4, 5) },
                { "Price", At(order, 7) }, { "PriceType", At(order, 6) }, { "Qexec", 0 }, { "PayType", At(order, 11) },
                { "PromoteBroker", At(order, 10) }, { "TTime", At(order, 12) }, { "TQty", At(order, 13) },
                { "TSec", At(order, 14) }, { "ServerID", "1" }, { "PID", "1" }, { "ExecTime", "" } });
        xml.Open("Row", row);
        xml.Open("Detail");
        xml.Element("Subrow",
            { { "Action", 1 }, { "CreateTime", order.created }, { "UpdateTime", order.updated }, { "Qexec", 0 },
                { "OrderNo", "" }, { "Code", "" }, { "CodeMsg", "" } });
        xml.Close();
        xml.Close();
    });
    xml.Close();
}

void QuerySliced(PageRequest& request, XmlWriter& xml)
{
    WriteSliced(request, true, xml);
}
void QueryOldSliced(PageRequest& request, XmlWriter& xml)
{
    WriteSliced(request, false, xml);
}

constexpr Page StandingPageTable[] = {
    { "eIOrderSet", Signed, SetConditional },
    { "eIExecute", Signed, Execute },
    { "eIOrderCancel", Signed, Cancel },
    { "eIOrderMultiCancel", ManyAccounts | Batch | Signed, CancelMany },
    { "eIQuery", ManyAccounts, QueryConditional },
    { "eSAOrderSet", Signed, SetSliced },
    { "eSAOrderCancel", Signed, Cancel },
    { "eSAOrderMultiCancel", ManyAccounts | Batch | Signed, CancelMany },
    { "eSAQuery", ManyAccounts, QuerySliced },
    { "eSAHisQuery", ManyAccounts, QueryOldSliced },
    { "efIOrderSet", Signed, SetFutures },
    { "efIQuery", ManyAccounts, QueryFutures },
};

}

std::span<const Page> StandingPages()
{
    return StandingPageTable;
}

}
