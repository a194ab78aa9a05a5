#include "modules/tsOryx/requests/OrderRowForm.h"

namespace oryx {

using Order = CResultTfxOrder;
constexpr auto Condition = CXMLParser::ConditionToCode;

const OrderRowForm<Order> NewFuturesOrder {
    .act = OrderAct::New,
    .fewest = 11,
    .parameters = {
        { 1, &Order::ProductType },
        { 2, &Order::CommID },
        { 3, &Order::BS, Side },
        { 4, &Order::PriceType },
        { 5, &Order::Price },
        { 6, &Order::Qoriginal },
        { 7, &Order::Offset },
        { 8, &Order::Cond, Condition },
        { 9, &Order::CommID2 },
        { 10, &Order::BS2, SecondSide },
        { 12, &Order::CID },
    },
};

const OrderRowForm<Order> FuturesChange {
    .act = OrderAct::Change,
    .fewest = 18,
    .fewestForPrice = 18,
    .parameters = {
        { 1, &Order::TDate },
        { 2, &Order::OID },
        { 3, &Order::OrderNo },
        { 4, &Order::Qoriginal },
        { 5, &Order::ProductType },
        { 6, &Order::Qcurrent },
        { 7, &Order::Qmatched },
        { 8, &Order::Type },
        { 11, &Order::PriceType },
        { 12, &Order::Price },
        { 13, &Order::Cond, Condition },
        { 14, &Order::CommID },
        { 15, &Order::BS, Side },
        { 16, &Order::CommID2 },
        { 17, &Order::BS2, SecondSide },
    },
};

namespace {

const OrderRowForm<Order> FuturesCancellation {
    .fewest = 6,
    .parameters = {
        { 0, &Order::TDate },
        { 1, &Order::OID },
        { 2, &Order::OrderNo },
        { 4, &Order::Type },
        { 5, &Order::ProductType },
    },
};

const OrderRowForm<Order> AsGiven;

const RecordTable<Order>::Columns WholeOrder {
    { "CommID", -1, &Order::CommID },
    { "CommName", -1, &Order::CommName },
    { "CommID2", -1, &Order::CommID2 },
    { "CommName2", -1, &Order::CommName2 },
    { "Qcurrent", -1, &Order::Qcurrent },
    { "Qmatched", -1, &Order::Qmatched },
    { "Qcurrent", -1, &Order::Qopen, OpenQuantity },
    { "Qoriginal", -1, &Order::QCancel, ReducedQuantity },
    { "CanCancel", -1, &Order::Permissions, Permissions },
    { "State", -1, &Order::State },
    { "State", -1, &Order::StateFlag, FailureFlag },
    { "StateMsg", -1, &Order::StateMsg },
    { "Source", -1, &Order::Source },
    { "AvgPrice", -1, &Order::AvgPrice },
    { "Offset", -1, &Order::Offset },
    { "PriceType", -1, &Order::PriceType },
    { "Price", -1, &Order::Price },
    { "OrgPrice", -1, &Order::OrgPrice },
    { "CID", -1, &Order::CID },
};

RecordTable<Order>::Columns AnswerWithSession(bool isBatch)
{
    auto columns = AnswerColumns(isBatch, &Order::Type);
    columns.push_back({ "Session", -1, &Order::Session, SessionNumber });
    return columns;
}

const RecordTable<Order> FuturesAnswer(AnswerWithSession(false), WholeOrder);

const RecordTable<Order> ShortAnswer({
    { "OID", 0, &Order::OID },
    { "OrderNo", 1, &Order::OrderNo },
    { "CreateTime", 2, &Order::CreateDate, DateOf },
    { "CreateTime", 3, &Order::CreateTime, TimeOf },
    { "Code", 4, nullptr, SuccessFlag },
    { "Code", 5, &Order::Code },
    { "CodeMsg", 6, &Order::CodeMsg },
});

}

const RecordTable<Order> FuturesBatchAnswer(AnswerWithSession(true), WholeOrder);

namespace {

class CXMLParser_TfxModifyOrder : public COrderParser<Order> {
public:
    CXMLParser_TfxModifyOrder()
        : COrderParser({ .page = "efModifyOrder.aspx", .api = "efModifyOrder" }, &FuturesChange, &FuturesAnswer)
    {
    }

    // The caller may name the contracts beside the row.
    void MapParameterRow(TSTexts& row, const TSAccounts& accounts, CBrenFmt& writer) override
    {
        COrderParser::MapParameterRow(row, accounts, writer);
        auto* names = GetRowObject();
        auto* set = writer.GetResultSet();
        if (!names || names->size() < 2 || !set)
            return;
        auto& order = static_cast<Order&>(*set->Records.back());
        order.CommID = (*names)[0];
        order.CommID2 = (*names)[1];
    }
};
const Command<CXMLParser_TfxModifyOrder> modifyOrder(Market::Futures, { 2, 48 });

using OrderCommand = Command<COrderParser<Order>>;
const OrderCommand CXMLParser_TfxOrder(
    Market::Futures, { 1 }, RequestPage { .page = "efOrder.aspx", .api = "efOrder" }, &NewFuturesOrder, &FuturesAnswer);
const OrderCommand CXMLParser_TfxMultiOrder(Market::Futures, { 10 },
    RequestPage { .page = "efMultiOrder.aspx", .api = "efMultiOrder", .manyRows = true }, &NewFuturesOrder,
    &FuturesBatchAnswer);
const OrderCommand CXMLParser_TfxMultiCancelOrder(Market::Futures, { 11 },
    RequestPage { .page = "efMultiCancelOrder.aspx", .api = "efMultiCancelOrder", .manyRows = true },
    &FuturesCancellation, &FuturesBatchAnswer);
const OrderCommand CXMLParser_TfxComOrder(Market::Futures, { 50 },
    RequestPage { .page = "efReBuildOrder.aspx", .api = "efReBuildOrder" }, &AsGiven, &ShortAnswer);
const OrderCommand CXMLParser_TfxClosedPos(Market::Futures, { 54 },
    RequestPage { .page = "efAppointClosedPosition.aspx", .api = "efAppointClosedPosition" }, &AsGiven, &ShortAnswer);

}

}
