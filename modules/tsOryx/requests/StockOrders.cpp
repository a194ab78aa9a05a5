#include "modules/tsOryx/requests/OrderRowForm.h"
#include "modules/tsOryx/requests/StockTables.h"

namespace oryx {

using Order = CResultOrder;
constexpr auto Condition = CXMLParser::ConditionToCode;

const OrderRowForm<Order> NewStockOrder {
    .act = OrderAct::New,
    .fewest = 10,
    .parameters = {
        { 1, &Order::TT },
        { 2, &Order::OT },
        { 3, &Order::BS, Side },
        { 4, &Order::StockID },
        { 5, &Order::Qoriginal },
        { 6, &Order::PriceType },
        { 7, &Order::Price },
        { 9, &Order::CID },
        { 10, &Order::PromoteBroker },
        { 11, &Order::PayType },
        { 12, &Order::Cond },
        { 14, nullptr, Condition, true },
    },
};

const OrderRowForm<Order> StockChange {
    .act = OrderAct::Change,
    .fewest = 12,
    .fewestForPrice = 14,
    .parameters = {
        { 1, &Order::TDate },
        { 2, &Order::TT },
        { 3, &Order::OT },
        { 4, &Order::OID },
        { 5, &Order::OrderNo },
        { 6, &Order::StockID },
        { 7, &Order::BS, Side },
        { 8, &Order::Qoriginal },
        { 9, &Order::Qcurrent },
        { 10, &Order::Qmatched },
        { 11, &Order::PreOrder },
        { 13, &Order::Price },
        { 14, &Order::PriceType },
        { 15, &Order::Cond, Condition },
    },
};

namespace {

const OrderRowForm<Order> StockCancellation {
    .fewest = 8,
    .parameters = {
        { 0, &Order::TDate },
        { 1, &Order::TT },
        { 2, &Order::OT },
        { 3, &Order::OID },
        { 4, &Order::OrderNo },
        { 5, &Order::StockID },
        { 6, &Order::BS, Side },
        { 7, &Order::PreOrder },
    },
};

const RecordTable<Order>::Columns WholeOrder {
    { "CreateTime", -1, &Order::CreateTimeMs, MillisecondsOf },
    { "UpdateTime", -1, &Order::UpdateTimeMs, MillisecondsOf },
    { "Qcurrent", -1, &Order::Qcurrent, Shares },
    { "Qmatched", -1, &Order::Qmatched, Shares },
    { "Qcurrent", -1, &Order::Qopen, OpenShares },
    { "Qoriginal", -1, &Order::Qreduced, ReducedShares },
    { "CanCancel", -1, &Order::Permissions, Permissions },
    { "State", -1, &Order::State },
    { "State", -1, &Order::StateFlag, FailureFlag },
    { "StateMsg", -1, &Order::StateMsg },
    { "Source", -1, &Order::Source },
    { "PayType", -1, &Order::PayType },
    { "AvgPrice", -1, &Order::AvgPrice },
    { "PriceType", -1, &Order::PriceType },
    { "Price", -1, &Order::Price },
    { "CID", -1, &Order::CID },
};

const RecordTable<Order> StockAnswer(AnswerColumns(false, &Order::PreOrder), WholeOrder);

}

const RecordTable<Order> StockBatchAnswer(AnswerColumns(true, &Order::PreOrder), InSharesAlready(WholeOrder));

namespace {

using OrderCommand = Command<COrderParser<Order>>;

const OrderCommand CXMLParser_Order(
    Market::Stock, { 1 }, RequestPage { .page = "eOrder.aspx", .api = "eOrder" }, &NewStockOrder, &StockAnswer);
const OrderCommand CXMLParser_ModifyOrder(Market::Stock, { 2, 63 },
    RequestPage { .page = "eModifyOrder.aspx", .api = "eModifyOrder" }, &StockChange, &StockAnswer);
const OrderCommand CXMLParser_MultiOrder(Market::Stock, { 10 },
    RequestPage { .page = "eMultiOrder.aspx", .api = "eMultiOrder", .manyRows = true }, &NewStockOrder,
    &StockBatchAnswer);
const OrderCommand CXMLParser_MultiCancelOrderAll(Market::Stock, { 12 },
    RequestPage { .page = "eMultiCancelOrder.aspx", .api = "eMultiCancelOrder", .manyRows = true }, &StockCancellation,
    &StockBatchAnswer);

}

}
