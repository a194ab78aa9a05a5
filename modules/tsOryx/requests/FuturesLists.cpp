/*
 * Describes how the rows of futures and options pages become numbered result fields and record
 * members, and registers the requests that use these descriptions. A column names the attribute,
 * its field number, the record member and, where needed, a conversion; -1 marks a value for the
 * record only. The constant objects register their commands while the program starts, and each
 * dispatch then makes a new parser. Those parsers share the tables through pointers, so the tables
 * must live as long as commands can be dispatched. The last class reads four kinds of rows from
 * one reply with the same tables as the single lists, plus one for old positions.
 */
#include "modules/tsOryx/requests/RecordTable.h"

// Lists of futures and options that become records: orders, fills, positions.

namespace oryx {

namespace {

using Order = CResultTfxOrder;
using Event = CResultTfxOrderDetail;
using Fill = CResultTfxMatch;
using Position = CResultTfxPosition;
using PositionSum = CResultTfxPositionSum;
using OldPosition = CResultTfxOldPosition;

// ---- Orders -------------------------------------------------------------------------------------------------------

const RecordTable<Order> OrderRows({
    { "TDate", 0, &Order::TDate },
    { "AID", 1, &Order::AID },
    { "OID", 2, &Order::OID },
    { "OrderNo", 3, &Order::OrderNo },
    { "ProductType", 4, &Order::ProductType },
    { "CommID", 5, &Order::CommID },
    { "CommName", 6, &Order::CommName },
    { "BS", 7, &Order::BS, SideNumber },
    { "CommID2", 8, &Order::CommID2 },
    { "CommName2", 9, &Order::CommName2 },
    { "BS2", 10, &Order::BS2, SideNumber },
    { "PriceType", 11, &Order::PriceType },
    { "Price", 12, &Order::Price },
    { "CreateTime", 13, &Order::CreateDate, DateOf },
    { "CreateTime", 14, &Order::CreateTime, TimeOrText },
    { "Cond", 15, &Order::Cond, ConditionNumber },
    { "Offset", 16, &Order::Offset },
    { "Qoriginal", 17, &Order::Qoriginal },
    { "Qcurrent", 18, &Order::Qcurrent },
    { "Qmatched", 19, &Order::Qmatched },
    { "QCancel", 20, &Order::QCancel },
    { "State", 21, &Order::StateFlag, FailureFlag },
    { "StateMsg", 22, &Order::StateMsg },
    { "Source", 23, &Order::Source },
    { "AvgPrice", 24, &Order::AvgPrice },
    { "IsPreOrder", 25, &Order::Type, YesNumber },
    { "UpdateTime", 26, &Order::UpdateDate, DateOf },
    { "UpdateTime", 27, &Order::UpdateTime, TimeOrDigits },
    { "CanCancel", 28, &Order::Permissions, Permissions },
    { "OrderNo", 29 },
    { "CodeMsg", 30, &Order::CodeMsg },
    { "Code", 31, &Order::Code },
    { "Amt", 32, &Order::Amt },
    { "CID", 33, &Order::CID },
    { "ConfirmTime", 34, &Order::ConfirmDate, DateOf },
    { "ConfirmTime", 35, &Order::ConfirmTime, TimeOrDigits },
    { "OrgPrice", 36, &Order::OrgPrice },
    { "OrgPriceType", 37, &Order::OrgPriceType },
    { "OrgCond", 38, &Order::OrgCond, ConditionNumber },
    { "ROID", 39, &Order::ROID },
    { "Session", 40, &Order::Session, SessionNumber },
    { "RejectPrice", 41, &Order::RejectedPrice },
    { "Remark", 42, &Order::Remark },
    { "State", -1, &Order::State },
    { "Qcurrent", -1, &Order::Qopen, OpenQuantity },
});

// Columns 0 to 20 are fields of a detail; those from ODID on reach the record only. CreateTime is
// read twice: "20300102 093015" fills the date and the time, while a text that isn't a moment
// gives no date and goes into the time as it is. The current orders, the order history and the
// combined reply all use this table, so a changed field number shows in more than one result.
const RecordTable<Event> EventRows({
    { "Action", 0, &Event::Action, EventAction },
    { "CreateTime", 1, &Event::Date, DateOf },
    { "CreateTime", 2, &Event::Time, TimeOrText },
    { "Qcancel", 3, &Event::Qcancel },
    { "Qcurrent", 4, &Event::Qcurrent },
    { "PriceMatch", 5, &Event::PriceMatch },
    { "QtyMatch", 6, &Event::QtyMatch },
    { "PriceMatch2", 7, &Event::PriceMatch2 },
    { "QtyMatch2", 8, &Event::QtyMatch2 },
    { "Currency", 9, &Event::Currency },
    { "CID", 10, &Event::CID },
    { "Source", 11, &Event::Source },
    { "ConfirmTime", 12, &Event::ConfirmDate, DateOf },
    { "ConfirmTime", 13, &Event::ConfirmTime, TimeOrText },
    { "PriceBefore", 14, &Event::PriceBefore },
    { "PriceAfter", 15, &Event::PriceAfter },
    { "PriceType", 16, &Event::PriceType },
    { "Cond", 17, &Event::Cond, ConditionNumber },
    { "MatchTime", 18, &Event::MatchTime },
    { "Price", 19, &Event::Price },
    { "Session", 20, &Event::Session, SessionNumber },
    { "ODID", -1, &Event::ODID },
    { "TDate", -1, &Event::TDate },
    { "ProductType", -1, &Event::ProductType },
    { "CommID", -1, &Event::CommID },
    { "CommName", -1, &Event::CommName },
    { "BS", -1, &Event::BS, SideNumber },
    { "Offset", -1, &Event::Offset },
    { "CommID2", -1, &Event::CommID2 },
    { "CommName2", -1, &Event::CommName2 },
    { "BS2", -1, &Event::BS2, SideNumber },
    { "OrderNo", -1, &Event::OrderNo },
    { "Fee", -1, &Event::Fee },
    { "Tax", -1, &Event::Tax },
    { "OID", -1, &Event::OID },
    { "OMID", -1, &Event::OMID },
});

// One object registers seven commands with the same page and tables. Some attributes of OrderRows
// serve twice: State gives the flag in field 21 and its raw text in the record, and Qcurrent gives
// field 18 and, less Qmatched, the open quantity: 5 with 2 matched leaves 3. OrderNo is also
// repeated as field 29, which has no record member. The factory keeps copies of the page and of
// the two pointers, not of the tables.
const Command<CListParser<Order, Event>> CXMLParser_TfxQueryAll(Market::Futures, { 3, 15, 16, 17, 44, 45, 46 },
    RequestPage { .page = "efQueryAll.aspx", .manyAccounts = true }, &OrderRows, &EventRows);

// One command leaves out the values from CID on and the events, but nobody is kept from reading them.
const TablePage CXMLParser_TfxQueryHisOrder(Market::Futures, { 5, 36, 37 },
    { .page = "efQueryHisOrder.aspx",
        .details = &EventRows,
        .sort = RowSort::Descending,
        .compare = CompareCreateTime },
    { "TDate", "ProductType", "CommID", "CommName", { "BS", SideNumber }, "PriceType", "Price", "Qoriginal", "Offset",
        { "Cond", ConditionNumber }, "CommID2", "CommName2", { "BS2", SideNumber }, "OrderNo", "Qmatched",
        { "Qoriginal", ReducedQuantity }, "Source", { "CreateTime", DateOf }, { "CreateTime", TimeOf },
        { "State", FailureFlag }, "StateMsg", "MatchPrice", "Code", "CodeMsg", "OID", "CID", "Currency", "CommLongName",
        "CommLongName2", { "ConfirmTime", DateOf }, { "ConfirmTime", TimeOf }, "OrgPrice", "OrgPriceType",
        { "OrgCond", ConditionNumber } });

// ---- Fills --------------------------------------------------------------------------------------------------------

const RecordTable<Fill> FillRows({
    { "TDate", 0, &Fill::TDate },
    { "ProductType", 1, &Fill::ProductType },
    { "CommID", 2, &Fill::CommID },
    { "CommName", 3, &Fill::CommName },
    { "BS", 4, &Fill::BS, SideNumber },
    { "PriceMatch", 6, &Fill::PriceMatch },
    { "QtyMatch", 7, &Fill::QtyMatch },
    { "Offset", 8, &Fill::Offset },
    { "Cond", 9, &Fill::Cond, ConditionNumber },
    { "CommID2", 10, &Fill::CommID2 },
    { "CommName2", 11, &Fill::CommName2 },
    { "BS2", 12, &Fill::BS2, SideNumber },
    { "PriceMatch2", 13, &Fill::PriceMatch2 },
    { "QtyMatch2", 14, &Fill::QtyMatch2 },
    { "OrderNo", 15, &Fill::OrderNo },
    { "MatchTime", 16, &Fill::MatchTime, ClockTime },
    { "OMID", 17, &Fill::OMID },
    { "Fee", 18, &Fill::Fee },
    { "Tax", 19, &Fill::Tax },
    { "AID", 20, &Fill::AID },
    { "Currency", 21, &Fill::Currency },
    { "OID", 22, &Fill::OID },
    { "Source", 23, &Fill::Source },
    { "CID", 24, &Fill::CID },
    { "Session", 25, &Fill::Session, SessionNumber },
    { "WDate", 26, &Fill::WDate },
});

// Fills have no detail table, so only the rows are read. In FillRows no column has number 5, and
// the later ones must keep their numbers, because readers find a value by its number. MatchTime is
// cut to six digits there: "093015123" gives "093015".
const Command<CListParser<Fill>> CXMLParser_TfxMatch(
    Market::Futures, { 4, 31 }, RequestPage { .page = "efMatch.aspx", .manyAccounts = true }, &FillRows);

// Field numbers follow from the place in this list, so a value put in the middle would shift all
// that come after it. They differ from those of FillRows: PriceMatch is F5 here and F6 there.
// MatchTime is F13 and keeps its full text, as no conversion is given. The latest fills come
// first, by date and then by time.
const TablePage CXMLParser_TfxHisMatch(Market::Futures, { 6 },
    { .page = "efHisMatch.aspx", .sort = RowSort::Descending, .compare = CompareMatchTime },
    { "TDate", "ProductType", "CommID", "CommName", { "BS", SideNumber }, "PriceMatch", "QtyMatch", "CommID2",
        "CommName2", { "BS2", SideNumber }, "PriceMatch2", "QtyMatch2", "OrderNo", "MatchTime", "Fee", "Tax",
        "Currency", "OMID", "Source", "CID", "Offset", "AID", "CommLongName", "CommLongName2" });

// ---- Positions ----------------------------------------------------------------------------------------------------

template <std::size_t Size> struct Name {
    // Copies the characters of a literal, with the terminating zero, into the object. A string
    // literal itself can't be a template argument, but an object that holds its characters can;
    // this is what lets a column say Or<"RealPrice">. Size is deduced from the literal, so
    // "RealPrice" gives 10.
    constexpr Name(const char (&name)[Size]) { std::ranges::copy(name, text); }
    // Has to stay public: the language allows a class as the type of a template parameter only if
    // its members are public.
    char text[Size];
};

// Some replies tell a value of the first leg under another name.
template <Name Other> std::optional<CString> Or(std::string_view text, const ReplyRow& row)
{
    // The named attribute wins and the other one only fills a gap: an empty MarketPrice with a
    // RealPrice of "101" gives "101". When both are empty the result is empty too.
    return text.empty() ? AttributeText(row, Other.text) : text;
}

// Kept apart from a table because two tables are built from it, and it has to stand above both:
// objects of one source file are initialised from top to bottom. The attributes used as a fallback
// also have columns of their own, so one value can appear twice. Without a TDate, for example,
// MatchDate1 fills field 12 as well as field 38.
const RecordTable<Position>::Columns PositionColumns {
    { "ProductType", 0, &Position::ProductType },
    { "CommID", 1, &Position::CommID },
    { "CommName", 2, &Position::CommName },
    { "BS", 3, &Position::BS, SideNumber },
    { "CommID2", 4, &Position::CommID2 },
    { "CommName2", 5, &Position::CommName2 },
    { "BS2", 6, &Position::BS2, SideNumber },
    { "Qty", 7, &Position::Qty },
    { "Price", 8, &Position::Price },
    { "Gain", 9, &Position::Gain },
    { "MarketPrice", 10, &Position::MarketPrice, Or<"RealPrice"> },
    { "Deposit", 11, &Position::Deposit, Or<"Deposit1"> },
    { "TDate", 12, &Position::TDate, Or<"MatchDate1"> },
    { "Qty2", 13, &Position::Qty2 },
    { "Price2", 14, &Position::Price2 },
    { "Gain2", 15, &Position::Gain2 },
    { "RealPrice2", 16, &Position::RealPrice2 },
    { "Deposit2", 17, &Position::Deposit2 },
    { "PreTDate", 18, &Position::PreTDate },
    { "Cost", 19, &Position::Cost },
    { "Cost2", 20, &Position::Cost2 },
    { "Currency", 21, &Position::Currency },
    { "DayTrade", 22, &Position::DayTrade, Or<"TradeType"> },
    { "Symb2", 23, &Position::Symb2 },
    { "BQty", 24, &Position::BQty },
    { "SQty", 25, &Position::SQty },
    { "BMQty", 26, &Position::BMQty },
    { "SMQty", 27, &Position::SMQty },
    { "ChargeQty", 28, &Position::ChargeQty },
    { "MixQty", 29, &Position::MixQty },
    { "SetQty", 30, &Position::SetQty },
    { "CID", 31, &Position::CID },
    { "Source", 32, &Position::Source },
    { "RealPrice", 33, &Position::RealPrice },
    { "Offset", 34, &Position::Offset },
    { "OrderNo", 35, &Position::OrderNo },
    { "OrderNo2", 36, &Position::OrderNo2 },
    { "TradeType", 37, &Position::TradeType },
    { "MatchDate1", 38, &Position::MatchDate1 },
    { "OverPrice1", 39, &Position::OverPrice1 },
    { "MatchDate2", 40, &Position::MatchDate2 },
    { "OverPrice2", 41, &Position::OverPrice2 },
    { "MatchNo1", 42, &Position::MatchNo1 },
    { "OMID", 43, &Position::OMID },
    { "MatchNo2", 44, &Position::MatchNo2 },
    { "SeprateNo2", 45, &Position::SeprateNo2 },
};

// The full form, with all columns as fields and record members. The position commands except the
// compact one use it, and so does the combined reply.
const RecordTable<Position> PositionRows(PositionColumns);

// The same records, while the result names the contracts only.
const RecordTable<Position> CompactPositionRows(OnlyFields<Position>(PositionColumns,
    { &Position::ProductType, &Position::CommID, &Position::CommName, &Position::CommID2, &Position::CommName2 }));

// Each column here is both a field and a record member, numbered 0 to 22 without a gap. Only the
// two sides are converted; quantities, costs and gains are taken as the reply gives them. The
// second leg has its own columns, from CommID2 on.
const RecordTable<PositionSum> PositionSumRows({
    { "ProductType", 0, &PositionSum::ProductType },
    { "CommID", 1, &PositionSum::CommID },
    { "CommName", 2, &PositionSum::CommName },
    { "BS", 3, &PositionSum::BS, SideNumber },
    { "QtyPreB", 4, &PositionSum::QtyPreB },
    { "QtyPreS", 5, &PositionSum::QtyPreS },
    { "QtyOrderB", 6, &PositionSum::QtyOrderB },
    { "QtyOrderS", 7, &PositionSum::QtyOrderS },
    { "QtyMatchB", 8, &PositionSum::QtyMatchB },
    { "QtyMatchS", 9, &PositionSum::QtyMatchS },
    { "Qty", 10, &PositionSum::Qty },
    { "AvgCost", 11, &PositionSum::AvgCost },
    { "UnGain", 12, &PositionSum::UnGain },
    { "CommID2", 13, &PositionSum::CommID2 },
    { "CommName2", 14, &PositionSum::CommName2 },
    { "BS2", 15, &PositionSum::BS2, SideNumber },
    { "Qty2", 16, &PositionSum::Qty2 },
    { "AvgCost2", 17, &PositionSum::AvgCost2 },
    { "UnGain2", 18, &PositionSum::UnGain2 },
    { "CurPrice", 19, &PositionSum::CurPrice },
    { "Currency", 20, &PositionSum::Currency },
    { "MPrice1", 21, &PositionSum::MPrice1 },
    { "MPrice2", 22, &PositionSum::MPrice2 },
});

// A compile-time constant, so it's ready before the commands below are built at program start.
// Both factories that use it take a copy.
constexpr RequestPage PositionPage { .page = "efPosition.aspx" };
const Command<CListParser<Position>> CXMLParser_TfxPosition(
    Market::Futures, { 7, 47, 52, 53 }, PositionPage, &PositionRows);
// Asks the same page as command 7 and fills the same records; only the table differs. A column
// added to PositionColumns therefore reaches these records too, but becomes a field here only if
// its member is added to the list in CompactPositionRows.
const Command<CListParser<Position>> compactPositions(Market::Futures, { 26 }, PositionPage, &CompactPositionRows);
// Futures first. Its rows leave records as well, like those of every other list of positions.
const Command<CListParser<Position>> CXMLParser_TfxPosition2(Market::Futures, { 43 },
    RequestPage { .page = "efPosition.aspx", .sort = RowSort::Ascending, .compare = CompareProduct }, &PositionRows);
// Sorted like command 43: futures before options, and by CommID as text within each kind.
const Command<CListParser<PositionSum>> CXMLParser_TfxPositionSum(Market::Futures, { 51 },
    RequestPage { .page = "efPositionSum.aspx", .sort = RowSort::Ascending, .compare = CompareProduct },
    &PositionSumRows);

// ---- All at once --------------------------------------------------------------------------------------------------

const RecordTable<OldPosition> OldPositionRows({
    { "ProductType", -1, &OldPosition::ProductType },
    { "CommID", -1, &OldPosition::CommID },
    { "BS", -1, &OldPosition::BS, SideNumber },
    { "CommLongName", -1, &OldPosition::CommLongName },
    { "CommName", -1, &OldPosition::CommName },
    { "Qty", -1, &OldPosition::Qty },
    { "Price", -1, &OldPosition::Price },
    { "Gain", -1, &OldPosition::Gain },
    { "RealPrice", -1, &OldPosition::RealPrice },
    { "Deposit", -1, &OldPosition::Deposit },
    { "CommID2", -1, &OldPosition::CommID2 },
    { "BS2", -1, &OldPosition::BS2, SideNumber },
    { "CommLongName2", -1, &OldPosition::CommLongName2 },
    { "CommName2", -1, &OldPosition::CommName2 },
    { "Qty2", -1, &OldPosition::Qty2 },
    { "Price2", -1, &OldPosition::Price2 },
    { "Gain2", -1, &OldPosition::Gain2 },
    { "RealPrice2", -1, &OldPosition::RealPrice2 },
    { "Deposit2", -1, &OldPosition::Deposit2 },
    { "ChargeQty", -1, &OldPosition::ChargeQty },
    { "MixQty", -1, &OldPosition::MixQty },
    { "SetQty", -1, &OldPosition::SetQty },
    { "CID", -1, &OldPosition::CID },
    { "Source", -1, &OldPosition::Source },
    { "Currency", -1, &OldPosition::Currency },
    { "SortKey", -1, &OldPosition::SortKey },
});

// Orders, fills and positions in one reply, for the records only.
class CXMLParser_TfxQueryTrade : public CXMLParser {
public:
    // Names the comparison but no sort, because only one of the four groups is sorted;
    // ParseElement decides that for each group.
    CXMLParser_TfxQueryTrade()
        : CXMLParser({ .page = "efQueryTrade.aspx", .compare = CompareProduct })
    {
    }

    // Goes through the Data elements of the reply and picks the table by their Type: 0 for orders,
    // 1 for fills, 2 for positions, 3 for old positions. Other types are passed over. ParseRows
    // comes back to OnRowEnd and OnDetailEnd below, where the records are kept. A reply without a
    // Data element counts as read.
    int ParseElement(XmlElement result, CBrenFmt& writer) override
    {
        CParserEngine engine(writer, false);
        bool isRead = true;
        for (auto data : result.children("Data")) {
            auto type = AttributeText(data, "Type");
            // The engine serves all groups, so the sort is set anew each time. Otherwise old
            // positions that follow positions would be sorted as well.
            engine.SetSort(this, type == "2" ? RowSort::Ascending : RowSort::None);
            // Orders are the only group with a detail table. The call stands to the right of &=,
            // so it runs even after an earlier group has failed, and the later groups are still
            // read.
            if (type == "0")
                isRead &= engine.ParseRows(data, OrderRows, this, Orders, RowMode::Records, &EventRows) != 0;
            else if (type == "1")
                isRead &= engine.ParseRows(data, FillRows, this, Fills) != 0;
            else if (type == "2")
                isRead &= engine.ParseRows(data, PositionRows, this, Positions) != 0;
            else if (type == "3")
                isRead &= engine.ParseRows(data, OldPositionRows, this, OldPositions) != 0;
        }
        // 1 when all groups were read, 0 as soon as one of them failed.
        return isRead;
    }

    // The context is the number that ParseElement gave to ParseRows, and it must lead to the same
    // table here, since the record is built from that table. The text passed along repeats the
    // group's Type, so the caller can tell the kinds of records apart.
    int OnRowEnd(XmlElement, int context, int, IParserContext& engine) override
    {
        // The order is remembered because its events come in separate calls. For the other groups
        // the returned record isn't needed.
        if (context == Orders)
            m_order = KeepOfGroup("0", OrderRows, engine);
        else if (context == Fills)
            KeepOfGroup("1", FillRows, engine);
        else if (context == Positions)
            KeepOfGroup("2", PositionRows, engine);
        else
            KeepOfGroup("3", OldPositionRows, engine);
        return 1;
    }

    int OnDetailEnd(XmlElement, int, int, int, IParserContext& engine) override
    {
        // Adds the event to the order kept last. This relies on OnRowEnd being called for an order
        // before its details; otherwise they would go to the order before it. The context needn't
        // be checked, because only orders are parsed with a detail table.
        AddDetail(m_order, EventRows, engine);
        return 1;
    }

private:
    // The last branch of OnRowEnd takes whatever isn't one of the first three, so a new context
    // needs a branch of its own there.
    enum Context { Orders, Fills, Positions, OldPositions };

    // The latest order, null until the first one has been kept. It's only pointed to and not owned
    // here.
    Order* m_order = nullptr;
};
// Registered without arguments, as the class brings its page along and picks its tables itself.
const Command<CXMLParser_TfxQueryTrade> queryTrade(Market::Futures, { 30 });

}

}
