#include "modules/tsOryx/requests/OrderRowForm.h"

namespace oryx {

using Order = CResultHKOrder;

const OrderRowForm<Order> NewHKOrder {
    .act = OrderAct::New,
    .fewest = 4,
    .parameters = {
        { 0, &Order::TDate },
        { 1, &Order::TT },
        { 2, &Order::StockID },
        { 3, &Order::BS, Side },
        { 4, &Order::OT },
        { 5, &Order::Qoriginal },
        { 6, &Order::PriceType },
        { 7, &Order::Price },
        { 8, &Order::Currency },
        { 11, &Order::CID },
    },
};

const OrderRowForm<Order> HKChange {
    .act = OrderAct::Change,
    .fewest = 7,
    .fewestForPrice = 10,
    .parameters = {
        { 1, &Order::TDate },
        { 2, &Order::TT },
        { 3, &Order::StockID },
        { 4, &Order::OID },
        { 5, &Order::OrderNo },
        { 6, &Order::BS, Side },
        { 8, &Order::PriceType },
        { 9, &Order::Price },
        { 10, &Order::IsPreOrder },
    },
};

const RecordTable<Order> HKBatchAnswer({
    { "ErrCode", 0, nullptr, RowStatus },
    { "ErrCode", 1 },
    { "ErrMsg", 2 },
    { "Type", 3, &Order::IsPreOrder },
    { "OrderNo", 4, &Order::OrderNo },
    { "OID", 5, &Order::OID },
    { "TDate", 6, &Order::TDate },
    { "Mode", 7, nullptr, ZeroWhenEmpty },
});

namespace {

const OrderRowForm<Order> HKCancellation {
    .fewest = 6,
    .parameters = {
        { 0, &Order::TDate },
        { 1, &Order::TT },
        { 2, &Order::StockID },
        { 3, &Order::OID },
        { 4, &Order::OrderNo },
        { 5, &Order::BS, Side },
        { 6, &Order::IsPreOrder },
    },
};

const RecordTable<Order> OrderAnswer({
    { "TDate", 0, &Order::TDate },
    { "OID", 1, &Order::OID },
    { "OrderNo", 2, &Order::OrderNo },
    { "Type", 3, &Order::IsPreOrder },
    { "Mode", 4, nullptr, ZeroWhenEmpty },
});
const RecordTable<Order> ChangeAnswer({
    { "TDate", 0, &Order::TDate },
    { "OID", 1, &Order::OID },
    { "ODID", 2 },
    { "OrderNo", 3, &Order::OrderNo },
    { "Mode", 4, nullptr, ZeroWhenEmpty },
});
const RecordTable<Order> DeletionAnswer({
    { "TDate", 0, &Order::TDate },
    { "OID", 1, &Order::OID },
    { "OrderNo", 2, &Order::OrderNo },
    { "Mode", 4, nullptr, ZeroWhenEmpty },
});
const RecordTable<Order> CancellationAnswer({
    { "ErrCode", 0, nullptr, RowStatus },
    { "ErrCode", 1 },
    { "ErrMsg", 2 },
    { "Mode", 3, nullptr, AlwaysZero },
    { "OrderNo", 4, &Order::OrderNo },
    { "OID", 5, &Order::OID },
    { "TDate", 6, &Order::TDate },
    { "ODID", 7 },
    { "Mode", 8, nullptr, ZeroWhenEmpty },
});

using OrderCommand = Command<COrderParser<Order>>;
const OrderCommand CHKOrder(
    Market::HongKong, { 1 }, RequestPage { .page = "eHKOrder.aspx" }, &NewHKOrder, &OrderAnswer);
const OrderCommand CHKModifyOrder(
    Market::HongKong, { 2 }, RequestPage { .page = "eHKModifyOrder.aspx" }, &HKChange, &ChangeAnswer);
const OrderCommand CHKMultiOrder(Market::HongKong, { 10 },
    RequestPage { .page = "eHKMultiOrder.aspx", .manyRows = true }, &NewHKOrder, &HKBatchAnswer);
const OrderCommand CHKMultiCancelOrder(Market::HongKong, { 11 },
    RequestPage { .page = "eHKMultiCancelOrder.aspx", .manyRows = true }, &HKCancellation, &CancellationAnswer);
const OrderCommand CHKCancelPreOrderDel(
    Market::HongKong, { 23 }, RequestPage { .page = "eHKCancelPreDelete.aspx" }, &HKChange, &DeletionAnswer);

}

}
