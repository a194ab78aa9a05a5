/*
 * Sets out in tables how standing orders are given, executed, cancelled and listed. A form says
 * which parameter of a request goes into which member of the record, and an answer table does the
 * same for the attributes of the reply; a command ties both to a market, its numbers and a page.
 * For lists, CListParser fills a record from a row through one table and hangs the row's events
 * under it through another. Conditional and sliced orders of securities share a record type, so
 * differently named attributes meet in one member, as IOID and SAOID do in IOID.
 */
#include "modules/tsOryx/requests/OrderRowForm.h"

// Orders that the broker keeps and gives by itself: conditional ones, of securities and of futures, and time-sliced
// ones.

namespace oryx {

namespace {

using StockOrder = CResultIOrder;
using StockEvent = CResultIOrderDetail;
using FuturesOrder = CResultTfxIOrder;
using FuturesEvent = CResultTfxIOrderDetail;
constexpr auto Condition = CXMLParser::ConditionToCode;

// ---- Given, executed, cancelled -----------------------------------------------------------------------------------

const OrderRowForm<StockOrder> NewConditional {
    .act = OrderAct::New,
    .fewest = 19,
    .parameters = {
        { 0, &StockOrder::FromDate },
        { 1, &StockOrder::EndDate },
        { 2, &StockOrder::TT },
        { 3, &StockOrder::OT },
        { 4, &StockOrder::BS, Side },
        { 5, &StockOrder::StockID },
        { 6, &StockOrder::Qoriginal },
        { 11, &StockOrder::PayType },
        { 12, &StockOrder::TTime },
        { 13, &StockOrder::ReachFlag },
        { 14, &StockOrder::ComparePrice },
        { 15, &StockOrder::CompareQty },
        { 16, &StockOrder::TQty },
        { 17, &StockOrder::TSec },
        { 18, &StockOrder::Exch },
    },
};

// Places 0, 1, 5, 6 and 10 of the request are not named, so this form brings nothing from them
// into the record. In the forms here that set it, fewest is one more than the highest place, 19 +
// 1 = 20 in this one; a parameter added behind the last has to raise it.
const OrderRowForm<FuturesOrder> NewFuturesConditional {
    .act = OrderAct::New,
    .fewest = 20,
    .parameters = {
        { 2, &FuturesOrder::ProductType },
        { 3, &FuturesOrder::CommID },
        { 4, &FuturesOrder::BS, Side },
        { 7, &FuturesOrder::Qoriginal },
        { 8, &FuturesOrder::Offset },
        { 9, &FuturesOrder::Cond, Condition },
        { 11, &FuturesOrder::TTime },
        { 12, &FuturesOrder::ReachFlag },
        { 13, &FuturesOrder::ComparePrice },
        { 14, &FuturesOrder::CompareQty },
        { 15, &FuturesOrder::TQty },
        { 16, &FuturesOrder::TSec },
        { 17, &FuturesOrder::Exch },
        { 18, &FuturesOrder::CommID2 },
        { 19, &FuturesOrder::BS2, SecondSide },
    },
};

// A single TDate stands where NewConditional has FromDate and EndDate, so TT to Qoriginal come one
// place earlier: 1 to 5 instead of 2 to 6. PayType and TTime are at 11 and 12 in both. Place 8 is
// not named.
const OrderRowForm<StockOrder> NewSliced {
    .act = OrderAct::New,
    .fewest = 15,
    .parameters = {
        { 0, &StockOrder::TDate },
        { 1, &StockOrder::TT },
        { 2, &StockOrder::OT },
        { 3, &StockOrder::BS, Side },
        { 4, &StockOrder::StockID },
        { 5, &StockOrder::Qoriginal },
        { 6, &StockOrder::PriceType },
        { 7, &StockOrder::Price },
        { 9, &StockOrder::Extra },
        { 10, &StockOrder::PromoteBroker },
        { 11, &StockOrder::PayType },
        { 12, &StockOrder::TTime },
        { 13, &StockOrder::TQty },
        { 14, &StockOrder::TSec },
    },
};

// Both markets share the pages that execute and cancel; a letter tells them apart. A futures order never passes for a
// security's because its number is missing.
template <class Record> CString Kind(const CString& number)
{
    // Only an empty futures number is stopped here and gives empty text. An empty number of a
    // security still goes to KindToCode, which decides what comes of it.
    bool isFutures = std::is_same_v<Record, FuturesOrder>;
    return isFutures && number.IsEmpty() ? CString() : CXMLParser::KindToCode(number);
}
// The kind at place 2 has a conversion but no member, so the record has nowhere to keep it. Date
// and IOID do go into the record.
template <class Record>
const OrderRowForm<Record> Execution { .fewest = 4,
    .parameters = { { 1, &Record::Date }, { 2, nullptr, Kind<Record> }, { 3, &Record::IOID } } };
// Names neither a date nor an IOID, so for these the record depends on the answer table.
template <class Record>
const OrderRowForm<Record> Cancellation { .fewest = 2, .parameters = { { 1, nullptr, Kind<Record> } } };
// The same three values as in Execution, each one place earlier, since startsWithAccount is off:
// date 0, kind 1 and IOID 2 instead of 1, 2 and 3.
template <class Record>
const OrderRowForm<Record> Cancellations { .fewest = 3,
    .parameters = { { 0, &Record::Date }, { 1, nullptr, Kind<Record> }, { 2, &Record::IOID } },
    .startsWithAccount = false };
// Names no parameters at all, so IOID and Date can come only from the answer tables. The single
// and the multiple cancellation of sliced orders share it.
const OrderRowForm<StockOrder> SlicedCancellation { .startsWithAccount = false };

// The engine converts a missing attribute as empty text, so ZeroWhenEmpty is asked about Mode in
// either case. An empty IOID or Date leaves the member as it was, because Fill skips empty values.
template <class Record>
const RecordTable<Record> Answer(
    { { "Mode", 0, &Record::Mode, ZeroWhenEmpty }, { "IOID", 1, &Record::IOID }, { "Date", 2, &Record::Date } });
// One attribute may feed several fields: ErrCode goes through RowStatus into field 0 and as it
// stands into field 1. The first three fields have no member, so they are in the result but not in
// the record. The fields of Answer follow, moved by three: Mode from 0 to 3, IOID from 1 to 4,
// Date from 2 to 5.
template <class Record>
const RecordTable<Record> BatchAnswer({
    { "ErrCode", 0, nullptr, RowStatus },
    { "ErrCode", 1 },
    { "ErrMsg", 2 },
    { "Mode", 3, &Record::Mode, ZeroWhenEmpty },
    { "IOID", 4, &Record::IOID },
    { "Date", 5, &Record::Date },
});
// Has the field numbers and members of Answer under other attribute names, so a sliced order's
// result has the same layout as a conditional one's.
const RecordTable<StockOrder> SlicedAnswer({ { "Mode", 0, &StockOrder::Mode, ZeroWhenEmpty },
    { "SAOID", 1, &StockOrder::IOID }, { "TDate", 2, &StockOrder::Date } });
// Laid out like BatchAnswer. The day is read from Date here and from TDate in SlicedAnswer; both
// end in StockOrder::Date.
const RecordTable<StockOrder> SlicedBatchAnswer({
    { "ErrCode", 0, nullptr, RowStatus },
    { "ErrCode", 1 },
    { "ErrMsg", 2 },
    { "Mode", 3, &StockOrder::Mode, ZeroWhenEmpty },
    { "SAOID", 4, &StockOrder::IOID },
    { "Date", 5, &StockOrder::Date },
});

// The commands of both markets use this page, so a change here reaches securities and futures
// alike.
constexpr RequestPage ExecutionPage { .page = "eIExecute.aspx", .api = "eIExecute" };
constexpr RequestPage CancellationPage { .page = "eIOrderCancel.aspx", .api = "eIOrderCancel" };
// Pages with manyRows go together with the batch tables, which have an error code and message for
// each row.
constexpr RequestPage CancellationsPage {
    .page = "eIOrderMultiCancel.aspx", .api = "eIOrderMultiCancel", .manyRows = true
};

using StockCommand = Command<COrderParser<StockOrder>>;
// The unnamed namespace hides these objects and nothing in it calls them by name, so their
// constructors alone put them to work. A number counts only together with its market: 32 cancels a
// conditional order of securities, while for futures it gives a new one.
const StockCommand CXMLParser_IOrder(Market::Stock, { 28 },
    RequestPage { .page = "eIOrderSet.aspx", .api = "eIOrderSet" }, &NewConditional, &Answer<StockOrder>);
const StockCommand CXMLParser_IExe(Market::Stock, { 31 }, ExecutionPage, &Execution<StockOrder>, &Answer<StockOrder>);
const StockCommand CXMLParser_IOrderCancel(
    Market::Stock, { 32 }, CancellationPage, &Cancellation<StockOrder>, &Answer<StockOrder>);
const StockCommand CXMLParser_IMultiCancelOrderAll(
    Market::Stock, { 35 }, CancellationsPage, &Cancellations<StockOrder>, &BatchAnswer<StockOrder>);
const StockCommand CXMLParser_SAOrderSet(
    Market::Stock, { 54 }, RequestPage { .page = "eSAOrderSet.aspx", .api = "eSAOrderSet" }, &NewSliced, &SlicedAnswer);
const StockCommand CXMLParser_SAOrderCancel(Market::Stock, { 55 },
    RequestPage { .page = "eSAOrderCancel.aspx", .api = "eSAOrderCancel" }, &SlicedCancellation, &SlicedAnswer);
const StockCommand CXMLParser_SAMultiCancelOrder(Market::Stock, { 56 },
    RequestPage { .page = "eSAOrderMultiCancel.aspx", .api = "eSAOrderMultiCancel", .manyRows = true },
    &SlicedCancellation, &SlicedBatchAnswer);

using FuturesCommand = Command<COrderParser<FuturesOrder>>;
const FuturesCommand CXMLParser_TfxIOrder(Market::Futures, { 32 },
    RequestPage { .page = "efIOrderSet.aspx", .api = "efIOrderSet.aspx" }, &NewFuturesConditional,
    &Answer<FuturesOrder>);
const FuturesCommand CXMLParser_TfxIExe(
    Market::Futures, { 38 }, ExecutionPage, &Execution<FuturesOrder>, &Answer<FuturesOrder>);
const FuturesCommand CXMLParser_TfxIOrderCancel(
    Market::Futures, { 39 }, CancellationPage, &Cancellation<FuturesOrder>, &Answer<FuturesOrder>);
const FuturesCommand CXMLParser_TfxIMultiCancelOrderAll(
    Market::Futures, { 40 }, CancellationsPage, &Cancellations<FuturesOrder>, &BatchAnswer<FuturesOrder>);

// ---- Lists --------------------------------------------------------------------------------------------------------

const RecordTable<StockOrder> ConditionalRows({
    { "EndDate", 0, &StockOrder::EndDate },
    { "TT", 1, &StockOrder::TT },
    { "StockID", 2, &StockOrder::StockID },
    { "BS", 3, &StockOrder::BS, SideNumber },
    { "OT", 4, &StockOrder::OT },
    { "PriceType", 5, &StockOrder::PriceType },
    { "Price", 6, &StockOrder::Price },
    { "Qoriginal", 7, &StockOrder::Qoriginal },
    { "IOID", 8, &StockOrder::IOID },
    { "FromDate", 9, &StockOrder::FromDate },
    { "Qmatched", 10, &StockOrder::Qmatched },
    { "Qcancel", 11, &StockOrder::Qcancel },
    { "CanCancel", 12, &StockOrder::Permissions, StandingPermissions },
    { "CreateTime", 13, &StockOrder::CreateDate, DateOf },
    { "CreateTime", 14, &StockOrder::CreateTime, TimeOf },
    { "State", 15, &StockOrder::StateFlag, ConditionalFlag },
    { "StateMsg", 16, &StockOrder::StateMsg },
    { "IOID", 17, &StockOrder::IOID2 },
    { "Source", 18, &StockOrder::Source },
    { "CodeMsg", 19, &StockOrder::CodeMsg },
    { "IOID", 20 },
    { "AID", 21, &StockOrder::AID },
    { "Qcurrent", 22, &StockOrder::Qcurrent },
    { "PayType", 23, &StockOrder::PayType },
    { "AvgPrice", 24, &StockOrder::AvgPrice },
    { "UpdateDate", 25, &StockOrder::UpdateDate },
    { "UpdateTime", 26, &StockOrder::UpdateTime },
    { "Code", 27, &StockOrder::Code },
    { "PromoteBroker", 28, &StockOrder::PromoteBroker },
    { "TTime", 29, &StockOrder::TTime },
    { "ReachType", 30, &StockOrder::ReachFlag, ReachFlag },
    { "ComparePrice", 31, &StockOrder::ComparePrice },
    { "CompareQty", 32, &StockOrder::CompareQty },
    { "TQty", 33, &StockOrder::TQty },
    { "TSec", 34, &StockOrder::TSec },
    { "Exch", 35, &StockOrder::Exch },
    { "Date", 36, &StockOrder::Date },
    { "Qfail", 37, &StockOrder::Qfail },
    { "State", 38, &StockOrder::State2 },
    { "TargetTime", 39, &StockOrder::TargetTime },
    { "State", -1, &StockOrder::State },
    { "Qcurrent", -1, &StockOrder::Qopen, OpenQuantity },
});

// BS has no conversion here, unlike in ConditionalRows, so an event keeps it as the reply writes
// it. CreateTime stays whole as well. FillDetail also assigns empty values, which Fill would skip.
const RecordTable<StockEvent> ConditionalEvents({
    { "AID", 0, &StockEvent::AID },
    { "CreateTime", 1, &StockEvent::CreateTime },
    { "TDate", 2, &StockEvent::TDate },
    { "TT", 3, &StockEvent::TT },
    { "OT", 4, &StockEvent::OT },
    { "Closed", 5, &StockEvent::Closed },
    { "BS", 6, &StockEvent::BS },
    { "StockID", 7, &StockEvent::StockID },
    { "Qoriginal", 8, &StockEvent::Qoriginal },
    { "Price", 9, &StockEvent::Price },
    { "PriceType", 10, &StockEvent::PriceType },
    { "OrderNo", 11, &StockEvent::OrderNo },
    { "Qcurrent", 12, &StockEvent::Qcurrent },
    { "Qnext", 13, &StockEvent::Qnext },
    { "Qmatched", 14, &StockEvent::Qmatched },
    { "ConfirmTime", 15, &StockEvent::ConfirmTime },
    { "Code", 16, &StockEvent::Code },
    { "CodeMsg", 17, &StockEvent::CodeMsg },
    { "Source", 18, &StockEvent::Source },
    { "PayType", 19, &StockEvent::PayType },
    { "PromoteBroker", 20, &StockEvent::PromoteBroker },
    { "AvgPrice", 21, &StockEvent::AvgPrice },
    { "UpdateTime", 22, &StockEvent::UpdateTime },
    { "State", 23, &StockEvent::State },
    { "LastStatus", 24, &StockEvent::LastStatus },
    { "StateMsg", 25, &StockEvent::StateMsg },
});

// The field numbers become the names F0, F1 and so on in the result, so renumbering changes what
// its readers find. They don't match those of ConditionalRows: Date is 0 here and 36 there.
// FromDate appears twice, in field 3 for the record and in 29 for the result alone. The last two
// columns have no result field; Keep numbers them 0 and 1 among the raw values, from which Fill
// takes them.
const RecordTable<FuturesOrder> FuturesConditionalRows({
    { "Date", 0, &FuturesOrder::Date },
    { "AID", 1, &FuturesOrder::AID },
    { "IOID", 2, &FuturesOrder::IOID },
    { "FromDate", 3, &FuturesOrder::FromDate },
    { "ProductType", 4, &FuturesOrder::ProductType },
    { "CommID", 5, &FuturesOrder::CommID },
    { "CommName", 6, &FuturesOrder::CommName },
    { "BS", 7, &FuturesOrder::BS, SideNumber },
    { "CommID2", 8, &FuturesOrder::CommID2 },
    { "CommName2", 9, &FuturesOrder::CommName2 },
    { "BS2", 10, &FuturesOrder::BS2, SideNumber },
    { "PriceType", 11, &FuturesOrder::PriceType },
    { "Price", 12, &FuturesOrder::Price },
    { "CreateTime", 13, &FuturesOrder::CreateDate, DateOf },
    { "CreateTime", 14, &FuturesOrder::CreateTime, TimeOf },
    { "Cond", 15, &FuturesOrder::Cond, ConditionNumber },
    { "Offset", 16, &FuturesOrder::Offset },
    { "Qoriginal", 17, &FuturesOrder::Qoriginal },
    { "Qcurrent", 18, &FuturesOrder::Qcurrent },
    { "Qmatched", 19, &FuturesOrder::Qmatched },
    { "Qcancel", 20, &FuturesOrder::Qcancel },
    { "State", 21, &FuturesOrder::StateFlag, ConditionalFlag },
    { "StateMsg", 22, &FuturesOrder::StateMsg },
    { "Source", 23, &FuturesOrder::Source },
    { "AvgPrice", 24, &FuturesOrder::AvgPrice },
    { "IsPreOrder", 25, &FuturesOrder::IsPreOrder, YesNumber },
    { "UpdateDate", 26, &FuturesOrder::UpdateDate },
    { "UpdateTime", 27, &FuturesOrder::UpdateTime },
    { "CanCancel", 28, &FuturesOrder::Permissions, StandingPermissions },
    { "FromDate", 29 },
    { "CodeMsg", 30, &FuturesOrder::CodeMsg },
    { "Code", 31, &FuturesOrder::Code },
    { "EndDate", 32, &FuturesOrder::EndDate },
    { "TTime", 33, &FuturesOrder::TTime },
    { "ReachType", 34, &FuturesOrder::ReachFlag, ReachFlag },
    { "ComparePrice", 35, &FuturesOrder::ComparePrice },
    { "CompareQty", 36, &FuturesOrder::CompareQty },
    { "TQty", 37, &FuturesOrder::TQty },
    { "TSec", 38, &FuturesOrder::TSec },
    { "Exch", 39, &FuturesOrder::Exch },
    { "Qfail", 40, &FuturesOrder::Qfail },
    { "State", 41, &FuturesOrder::State2 },
    { "TargetTime", 42, &FuturesOrder::TargetTime },
    { "State", -1, &FuturesOrder::State },
    { "Qcurrent", -1, &FuturesOrder::Qopen, OpenQuantity },
});

// BS, BS2, Cond and State are taken as they come, while FuturesConditionalRows converts them for
// the order itself. Code that compares an event with its order has to allow for that.
const RecordTable<FuturesEvent> FuturesConditionalEvents({
    { "AID", 0, &FuturesEvent::AID },
    { "TDate", 1, &FuturesEvent::TDate },
    { "OrderNo", 2, &FuturesEvent::OrderNo },
    { "TT", 3, &FuturesEvent::TT },
    { "ProductType", 4, &FuturesEvent::ProductType },
    { "CommID", 5, &FuturesEvent::CommID },
    { "CommName", 6, &FuturesEvent::CommName },
    { "BS", 7, &FuturesEvent::BS },
    { "CommID2", 8, &FuturesEvent::CommID2 },
    { "CommName2", 9, &FuturesEvent::CommName2 },
    { "BS2", 10, &FuturesEvent::BS2 },
    { "PriceType", 11, &FuturesEvent::PriceType },
    { "Price", 12, &FuturesEvent::Price },
    { "CreateTime", 13, &FuturesEvent::CreateTime },
    { "Cond", 14, &FuturesEvent::Cond },
    { "Offset", 15, &FuturesEvent::Offset },
    { "Qoriginal", 16, &FuturesEvent::Qoriginal },
    { "Qcurrent", 17, &FuturesEvent::Qcurrent },
    { "Qmatched", 18, &FuturesEvent::Qmatched },
    { "ConfirmTime", 19, &FuturesEvent::ConfirmTime },
    { "Code", 20, &FuturesEvent::Code },
    { "CodeMsg", 21, &FuturesEvent::CodeMsg },
    { "Source", 22, &FuturesEvent::Source },
    { "OrgID", 23, &FuturesEvent::OrgID },
    { "UpdateTime", 24, &FuturesEvent::UpdateTime },
    { "State", 25, &FuturesEvent::State },
    { "StateMsg", 26, &FuturesEvent::StateMsg },
    { "LastStatus", 27, &FuturesEvent::LastStatus },
});

// SAOID and Qtotal go into IOID and Qoriginal, the members that conditional orders use too.
// UpdateTime holds both day and time here and is split into fields 23 and 24, whereas
// ConditionalRows reads two attributes. AID, State and Qexec come again at the end because a
// column has only one member; with -1 they fill SAAID, StateFlag and Qopen without adding fields
// to the result.
const RecordTable<StockOrder> SlicedRows({
    { "AID", 0, &StockOrder::AID },
    { "TDate", 1, &StockOrder::TDate },
    { "SAOID", 2, &StockOrder::IOID },
    { "CreateTime", 3, &StockOrder::CreateDate, DateOf },
    { "CreateTime", 4, &StockOrder::CreateTime, TimeOf },
    { "ExecTime", 5, &StockOrder::ExecDate, DateOf },
    { "ExecTime", 6, &StockOrder::ExecTime, TimeOf },
    { "TT", 7, &StockOrder::TT },
    { "OT", 8, &StockOrder::OT },
    { "BS", 9, &StockOrder::BS, SideNumber },
    { "StockID", 10, &StockOrder::StockID },
    { "Qtotal", 11, &StockOrder::Qoriginal },
    { "Price", 12, &StockOrder::Price },
    { "PriceType", 13, &StockOrder::PriceType },
    { "Qexec", 14, &StockOrder::Qexec },
    { "Qmatched", 15, &StockOrder::Qmatched },
    { "AvgPrice", 16, &StockOrder::AvgPrice },
    { "Code", 17, &StockOrder::Code },
    { "CodeMsg", 18, &StockOrder::CodeMsg },
    { "CanCancel", 19, &StockOrder::Permissions, YesNumber },
    { "Source", 20, &StockOrder::Source },
    { "PayType", 21, &StockOrder::PayType },
    { "PromoteBroker", 22, &StockOrder::PromoteBroker },
    { "UpdateTime", 23, &StockOrder::UpdateDate, DateOf },
    { "UpdateTime", 24, &StockOrder::UpdateTime, TimeOf },
    { "State", 25, &StockOrder::State },
    { "StateMsg", 26, &StockOrder::StateMsg },
    { "TTime", 27, &StockOrder::TTime },
    { "TQty", 28, &StockOrder::TQty },
    { "TSec", 29, &StockOrder::TSec },
    { "ServerID", 30, &StockOrder::ServerID },
    { "PID", 31, &StockOrder::PID },
    { "AID", -1, &StockOrder::SAAID },
    { "State", -1, &StockOrder::StateFlag, SlicedFlag },
    { "Qexec", -1, &StockOrder::Qopen, OpenQuantity },
});

// The day of UpdateTime goes into field 3 only: without a member, Keep records no place for it and
// FillDetail passes it by. The history page below uses this table too.
const RecordTable<StockEvent> SlicedEvents({
    { "Action", 0, &StockEvent::Action, SlicedAction },
    { "CreateTime", 1, &StockEvent::Date, DateOf },
    { "CreateTime", 2, &StockEvent::CreateTime, TimeOf },
    { "UpdateTime", 3, nullptr, DateOf },
    { "UpdateTime", 4, &StockEvent::UpdateTime, TimeOf },
    { "Qexec", 5, &StockEvent::Qexec },
    { "OrderNo", 6, &StockEvent::OrderNo },
    { "Code", 7, &StockEvent::Code },
    { "CodeMsg", 8, &StockEvent::CodeMsg },
});

// Derived only to change the request; the rows are read by CListParser. That class declares its
// rows independent, so threads may share this object, and a member added here must not be written
// while rows are read.
class CXMLParser_QuerySAAll : public CListParser<StockOrder, StockEvent> {
public:
    // The base constructor puts both tables into the page before passing it on, so they needn't be
    // named in it. Orders that CompareCreateTime finds equal keep the reply's order, even though
    // the sort is descending.
    CXMLParser_QuerySAAll()
        : CListParser({ .page = "eSAQuery.aspx",
                          .manyAccounts = true,
                          .sort = RowSort::Descending,
                          .compare = CompareCreateTime },
              &SlicedRows, &SlicedEvents)
    {
    }
    // Replaces whatever the caller gave as the first parameter. With at, an empty row throws
    // instead of being written past its end.
    void MapParameterRow(TSTexts& row, const TSAccounts&, CBrenFmt&) override { row.at(0) = "1"; }
};
const Command<CXMLParser_QuerySAAll> slicedOrders(Market::Stock, { 57, 58 });

// ConditionalRows names some attributes several times because a column has one member: IOID fills
// IOID from field 8 and IOID2 from 17, and goes into 20 for the result alone. State gives
// StateFlag in field 15, State2 in 38, and State without a field. The Qcurrent at the end likewise
// adds only Qopen to the record.
const Command<CListParser<StockOrder, StockEvent>> CXMLParser_QueryIAll(Market::Stock, { 29, 30 },
    RequestPage {
        .page = "eIQuery.aspx", .manyAccounts = true, .sort = RowSort::Descending, .compare = CompareCreateTime },
    &ConditionalRows, &ConditionalEvents);
const Command<CListParser<FuturesOrder, FuturesEvent>> CXMLParser_TfxQueryIAll(Market::Futures, { 33, 34 },
    RequestPage {
        .page = "efIQuery.aspx", .manyAccounts = true, .sort = RowSort::Descending, .compare = CompareCreateTime },
    &FuturesConditionalRows, &FuturesConditionalEvents);

// Names attributes and conversions but no members of a record. The columns run like SlicedRows up
// to Qexec, the one at 14 counted from 0. Qmatched, AvgPrice and CanCancel are left out, so the
// later ones move up: Code is at 15 here and in field 17 there, Source at 17 and in field 20.
const TablePage CXMLParser_QuerySAHisOrder(Market::Stock, { 59, 60 },
    { .page = "eSAHisQuery.aspx", .details = &SlicedEvents, .sort = RowSort::Descending, .compare = CompareCreateTime },
    { "AID", "TDate", "SAOID", { "CreateTime", DateOf }, { "CreateTime", TimeOf }, { "ExecTime", DateOf },
        { "ExecTime", TimeOf }, "TT", "OT", { "BS", SideNumber }, "StockID", "Qtotal", "Price", "PriceType", "Qexec",
        "Code", "CodeMsg", "Source", "PayType", "PromoteBroker", { "UpdateTime", DateOf }, { "UpdateTime", TimeOf },
        "State", "StateMsg", "TTime", "TQty", "TSec", "ServerID", "PID" });

}

}
