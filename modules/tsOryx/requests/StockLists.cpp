#include "modules/tsOryx/requests/StockTables.h"

namespace oryx {

using Order = CResultOrder;
using Event = CResultStockOrderDetail;
using Fill = CResultMatch;

namespace {

// The history calls it otherwise.
std::optional<CString> FilledByEvent(std::string_view text, const ReplyRow& row)
{
    return text.empty() ? AttributeText(row, "Qmatched") : text;
}

const RecordTable<Order>::Columns OrderColumns {
    { "TDate", 0, &Order::TDate },
    { "TT", 1, &Order::TT },
    { "StockID", 2, &Order::StockID },
    { "BS", 3, &Order::BS, SideNumber },
    { "OT", 4, &Order::OT },
    { "PriceType", 5, &Order::PriceType },
    { "Price", 6, &Order::Price },
    { "Qoriginal", 7, &Order::Qoriginal, Shares },
    { "OrderNo", 8, &Order::OrderNo },
    { "IsPreOrder", 9, &Order::PreOrder, YesNumber },
    { "Qmatched", 10, &Order::Qmatched, Shares },
    { "Qoriginal", 11, &Order::Qreduced, ReducedShares },
    { "CanCancel", 12, &Order::Permissions, Permissions },
    { "CreateTime", 13, &Order::CreateDate, ExactDateOf },
    { "CreateTime", 14, &Order::CreateTime, ExactTimeOf },
    { "State", 15, &Order::StateFlag, FailureFlag },
    { "StateMsg", 16, &Order::StateMsg },
    { "OID", 17, &Order::OID },
    { "Source", 18, &Order::Source },
    { "CodeMsg", 19, &Order::CodeMsg },
    { "OID", 20 },
    { "AID", 21, &Order::AID },
    { "Qcurrent", 22, &Order::Qcurrent, Shares },
    { "PayType", 23, &Order::PayType },
    { "AvgPrice", 24, &Order::AvgPrice },
    { "UpdateTime", 25, &Order::UpdateDate, ExactDateOf },
    { "UpdateTime", 26, &Order::UpdateTime, ExactTimeOf },
    { "Code", 27, &Order::Code },
    { "PromoteBroker", 28, &Order::PromoteBroker },
    { "Amt", 29, &Order::Amt },
    { "CID", 30, &Order::CID },
    { "ConfirmTime", 31, &Order::ConfirmDate, ExactDateOf },
    { "ConfirmTime", 32, &Order::ConfirmTime, ExactTimeOf },
    { "ROID", 33, &Order::ROID },
    { "Cond", 34, &Order::Cond, ConditionNumber },
    { "CreateTime", 35, &Order::CreateTimeMs, MillisecondsOf },
    { "UpdateTime", 36, &Order::UpdateTimeMs, MillisecondsOf },
    { "ConfirmTime", 37, &Order::ConfirmTimeMs, MillisecondsOf },
    { "State", -1, &Order::State },
    { "Qcurrent", -1, &Order::Qopen, OpenShares },
};

}

RecordTable<Order>::Columns InSharesAlready(RecordTable<Order>::Columns columns)
{
    for (auto& column : columns) {
        if (column.convert == Shares)
            column.convert = nullptr;
        else if (column.convert == ReducedShares)
            column.convert = ReducedQuantity;
        else if (column.convert == OpenShares)
            column.convert = OpenQuantity;
    }
    return columns;
}

const RecordTable<Order> StockOrderRows(OrderColumns);
const RecordTable<Order> StockOrderRowsInShares(InSharesAlready(OrderColumns));

const RecordTable<Event> StockEventRows({
    { "Action", 0, &Event::Action, EventAction },
    { "CreateTime", 1, &Event::Date, DateOf },
    { "CreateTime", 2, &Event::Time, TimeOf },
    { "Qcancel", 3, &Event::Qcancel },
    { "Qcurrent", 4, &Event::Qcurrent },
    { "Price", 5, &Event::Price },
    { "QtyMatch", 6, &Event::QtyMatch, FilledByEvent },
    { "CID", 7, &Event::CID },
    { "Source", 8, &Event::Source },
    { "ConfirmTime", 9, &Event::ConfirmDate, DateOf },
    { "ConfirmTime", 10, &Event::ConfirmTime, TimeOf },
    { "MatchTime", 11, &Event::MatchTime },
    { "ODID", -1, &Event::ODID },
    { "TDate", -1, &Event::TDate },
    { "TT", -1, &Event::TT },
    { "StockID", -1, &Event::StockID },
    { "BS", -1, &Event::BS },
    { "OT", -1, &Event::OT },
    { "OrderNo", -1, &Event::OrderNo },
    { "Fee", -1, &Event::Fee },
    { "Tax", -1, &Event::Tax },
    { "OID", -1, &Event::OID },
    { "OMID", -1, &Event::OMID },
});

const RecordTable<Fill> StockFillRows({
    { "TDate", 0, &Fill::TDate },
    { "TT", 1, &Fill::TT },
    { "StockID", 2, &Fill::StockID },
    { "BS", 3, &Fill::BS, SideNumber },
    { "OT", 4, &Fill::OT },
    { "Price", 5, &Fill::Price },
    { "Qmatched", 6, &Fill::Qmatched, WholeNumber },
    { "Price", 7, &Fill::Amount, Amount },
    { "OrderNo", 8, &Fill::OrderNo },
    { "TDate", 9, &Fill::MatchDate },
    { "MatchTime", 10, &Fill::MatchTime, ClockTime },
    { "Fee", 11, &Fill::Fee },
    { "Tax", 12, &Fill::Tax },
    { "AID", 13, &Fill::AID },
    { "OID", 14, &Fill::OID },
    { "OMID", 15, &Fill::OMID },
    { "StockName", 16, &Fill::StockName },
    { "Source", 17, &Fill::Source },
    { "CID", 18, &Fill::CID },
    { "Cond", 19, &Fill::Cond, ConditionNumber },
    { "MatchTime", 20, &Fill::MatchTimeMs, ClockMilliseconds },
});

namespace {

class CXMLParser_QueryAll : public CListParser<Order, Event> {
public:
    CXMLParser_QueryAll()
        : CListParser({ .page = "eQueryAll.aspx", .manyAccounts = true }, &StockOrderRows, &StockEventRows)
    {
    }

    // First the caller's trade type, of which the broker knows only the emerging stocks; fifth whether nobody asked by
    // hand.
    void MapParameterRow(TSTexts& row, const TSAccounts&, CBrenFmt&) override
    {
        row.at(0) = row[0] == "5" || row[0] == "6" ? "1" : "";
        if (row.size() > 4 && std::strtol(row[4], nullptr, 10) == 0)
            row[4].Empty();
    }
};

const Command<CXMLParser_QueryAll> queryAll(Market::Stock, { 3, 11, 14, 15, 46, 47, 48 });
const Command<CListParser<Fill>> CXMLParser_Match(
    Market::Stock, { 4, 23 }, RequestPage { .page = "eMatch.aspx", .manyAccounts = true }, &StockFillRows);

std::optional<CString> NoLongerInForce(std::string_view original, const ReplyRow& row)
{
    return CXMLParser::DifferenceByStatus(original, AttributeText(row, "Qcurrent"), AttributeText(row, "State"));
}

const TablePage CXMLParser_QueryHisOrder(Market::Stock, { 8 },
    { .page = "eQueryHisOrder.aspx", .sort = RowSort::Descending, .compare = CompareCreateTime },
    { "TDate", "TT", "StockID", { "BS", SideNumber }, "OT", "PriceType", "Price", "Qoriginal", "OrderNo", "Qmatched",
        { "Qoriginal", NoLongerInForce }, "Source", { "CreateTime", DateOf }, { "CreateTime", TimeOf },
        { "State", FailureFlag }, "StateMsg", "MatchPrice", "CodeMsg", "Code", "PayType" });

const TablePage CXMLParser_QueryHisOrder2(Market::Stock, { 33, 34 },
    { .page = "eQueryHisOrder.aspx",
        .details = &StockEventRows,
        .sort = RowSort::Descending,
        .compare = CompareCreateTime },
    { "OID", "AID", "TDate", { "CreateTime", ExactDateOf }, { "CreateTime", ExactTimeOf }, "TT", "OT",
        { "BS", SideNumber }, "StockID", "Qoriginal", "Price", "PriceType", "OrderNo", { "Qoriginal", NoLongerInForce },
        "Qmatched", "MatchPrice", { "ConfirmTime", ExactDateOf }, { "ConfirmTime", ExactTimeOf }, "Code", "CodeMsg",
        { "State", FailureFlag }, "StateMsg", "Source", "PayType", "StockName", { "UpdateTime", ExactDateOf },
        { "UpdateTime", ExactTimeOf }, "CID", "COND", { "CreateTime", MillisecondsOf },
        { "UpdateTime", MillisecondsOf }, { "ConfirmTime", MillisecondsOf } });

const TablePage CXMLParser_MatchSum(Market::Stock, { 53 },
    { .page = "eMatchSum.aspx", .manyAccounts = true, .sort = RowSort::Descending, .compare = CompareCreateTime },
    { "OMID", "OID", "OrderNo", "AID", { "CreateTime", DateOf }, { "CreateTime", TimeOf }, "TT", "OT",
        { "BS", SideNumber }, "StockID", "StockName", "Price", "Qty", "MatchPrice", "Qmatched", "TDate", "MatchTime",
        "CID", "Source", "Amount" });

// One command leaves out the last two, but nobody is kept from reading them.
const TablePage CXMLParser_QueryHisMatch(Market::Stock, { 9, 42 },
    { .page = "eHisMatch.aspx", .sort = RowSort::Descending, .compare = CompareMatchTime },
    { "TDate", "TT", "StockID", { "BS", SideNumber }, "OT", "Price", "Qmatched", { "Price", Amount },
        { "MatchTime", ClockTime }, "Source", "CID", "OMID", "OID", "OrderNo", "AID", nullptr, nullptr, nullptr,
        nullptr, { "Cond", ConditionNumber }, { "MatchTime", ClockMilliseconds } });

}

}
