#include "modules/tsOryx/requests/RecordTable.h"

// Hong Kong and overseas: lists and account pages. Quantities may be fractions.

namespace oryx {

namespace {

using Order = CResultHKOrder;
using Fill = CResultHKMatch;
using Holding = CResultHKHolding;

std::optional<CString> NetQuantity(std::string_view previous, const ReplyRow& row)
{
    return CXMLParser::Net3Float(previous, AttributeText(row, "QtyInfo4"), AttributeText(row, "QtyInfo5"));
}

std::optional<CString> Cancelled(std::string_view original, const ReplyRow& row)
{
    return CXMLParser::DifferenceFloat(original, AttributeText(row, "Qnext"));
}

std::optional<CString> CancelledByState(std::string_view original, const ReplyRow& row)
{
    return CXMLParser::SubtractByStatusFloat(
        original, AttributeText(row, "Qnext"), AttributeText(row, "Qcurrent"), AttributeText(row, "State"));
}

std::optional<CString> MatchedUnlessWaiting(std::string_view matched, const ReplyRow& row)
{
    return *YesNumber(AttributeText(row, "IsPreOrder"), row) == "1" ? "0" : matched;
}

// It may come with its date in front, or with milliseconds behind it.
std::optional<CString> TimeOfFill(std::string_view text, const ReplyRow& row)
{
    constexpr std::size_t dateAndTime = 14;
    return text.size() < dateAndTime ? ClockTime(text, row) : CString(text).Right(6);
}

// ---- Orders and fills ---------------------------------------------------------------------------------------------

const RecordTable<Order> OrderRows({
    { "TDate", 0, &Order::TDate },
    { "TT", 1, &Order::TT },
    { "StockID", 2, &Order::StockID },
    { "BS", 3, &Order::BS, SideNumber },
    { "OT", 4, &Order::OT },
    { "PriceType", 5, &Order::PriceType },
    { "Price", 6, &Order::Price },
    { "Qoriginal", 7, &Order::Qoriginal },
    { "OrderNo", 8, &Order::OrderNo },
    { "Qmatched", 9, &Order::Qmatched },
    { "Qoriginal", 10, &Order::Qcancel, Cancelled },
    { "CanCancel", 11, &Order::Permissions, Permissions },
    { "CreateTime", 12, &Order::CreateDate, DateOf },
    { "CreateTime", 13, &Order::CreateTime, TimeOf },
    { "State", 14, &Order::StateFlag, FailureFlag },
    { "StateMsg", 15, &Order::StateMsg },
    { "OID", 16, &Order::OID },
    { "Source", 17, &Order::Source },
    { "OID", 18 },
    { "Session", 19, &Order::Session },
    { "CodeMsg", 20, &Order::CodeMsg },
    { "Currency", 21, &Order::Currency },
    { "AvgPrice", 23, &Order::AvgPrice },
    { "IsPreOrder", 24, &Order::IsPreOrder, YesNumber },
    { "AID", 25, &Order::AID },
    { "StopPrice", 26, &Order::StopPrice },
    { "Fee", 27, &Order::Fee },
    { "Qcurrent", 28, &Order::Qcurrent },
    { "Code", 29, &Order::Code },
    { "StockName", 30, &Order::StockName },
    { "CID", 31, &Order::CID },
    { "kind", 32, &Order::Kind },
    { "State", -1, &Order::State },
});

const RecordTable<Fill> FillRows({
    { "TDate", 0, &Fill::TDate },
    { "TT", 1, &Fill::TT },
    { "StockID", 2, &Fill::StockID },
    { "BS", 3, &Fill::BS, SideNumber },
    { "OT", 4, &Fill::OT },
    { "Price", 5, &Fill::Price },
    { "Qmatched", 6, &Fill::Qmatched },
    { "Price", 7, &Fill::Amount, Amount },
    { "OrderNo", 8, &Fill::OrderNo },
    { "TDate", 9, &Fill::MatchDate },
    { "MatchTime", 10, &Fill::MatchTime, TimeOfFill },
    { "CID", 11, &Fill::CID },
    { "Fee", 12, &Fill::Fee },
    { "OID", 13, &Fill::OID },
    { "Session", 14, &Fill::Session },
    { "Currency", 15, &Fill::Currency },
    { "Source", 16, &Fill::Source },
    { "PriceType", 17, &Fill::PriceType },
    { "UpdateTime", 18, &Fill::UpdateDate, DateOf },
    { "UpdateTime", 19, &Fill::UpdateTime, TimeOf },
    { "OMID", 20, &Fill::OMID },
    { "UBID", 21, &Fill::UBID },
    { "AID", 22, &Fill::AID },
    { "kind", 23, &Fill::Kind },
});

const Command<CListParser<Order>> CHKQueryMergeOrder(Market::HongKong, { 24 },
    RequestPage {
        .page = "eHKQueryAll.aspx", .manyAccounts = true, .sort = RowSort::Descending, .compare = CompareCreateTime },
    &OrderRows);
const Command<CListParser<Fill>> CHKMatch(Market::HongKong, { 5 },
    RequestPage {
        .page = "eHKMatch.aspx", .manyAccounts = true, .sort = RowSort::Descending, .compare = CompareMatchTime },
    &FillRows);

// The history pages want their dates behind a zero.
class HistoryPage : public CXMLParser {
public:
    using CXMLParser::CXMLParser;
    void MapParameterRow(TSTexts& row, const TSAccounts&, CBrenFmt&) override
    {
        row.at(2) = row.at(1);
        row[1] = row[0];
        row[0] = "0";
    }
};

const FieldTable OldOrderRows {
    { "TDate", 0 },
    { "TT", 1 },
    { "StockID", 2 },
    { "BS", 3, SideNumber },
    { "OT", 4 },
    { "PriceType", 5 },
    { "Price", 6 },
    { "Qoriginal", 7 },
    { "OrderNo", 8 },
    { "Qmatched", 9, MatchedUnlessWaiting },
    { "Qoriginal", 10, CancelledByState },
    { "Source", 11 },
    { "CreateTime", 12, DateOf },
    { "CreateTime", 13, TimeOf },
    { "State", 14, FailureFlag },
    { "OID", 15 },
    { "Session", 16 },
    { "CodeMsg", 17 },
    { "Source", 18 },
    { "Currency", 19 },
    { "StateMsg", 20 },
    { "Code", 21 },
    { "kind", 22 },
};
const FieldTable OldFillRows {
    { "TDate", 0 },
    { "TT", 1 },
    { "StockID", 2 },
    { "BS", 3, SideNumber },
    { "OT", 4 },
    { "Price", 5 },
    { "Qmatched", 6 },
    { "Price", 7, Amount },
    { "MatchTime", 8, TimeOfFill },
    { "Session", 9 },
    { "Currency", 10 },
    { "Source", 11 },
    { "CreateTime", 12, DateOf },
    { "CreateTime", 13, TimeOf },
    { "PriceType", 14 },
    { "OMID", 15 },
    { "OID", 16 },
    { "OrderNo", 17 },
    { "kind", 18 },
};
const Command<HistoryPage> CHKQueryHisOrder(
    Market::HongKong, { 8 }, RequestPage { .page = "eHKQueryHisOrder.aspx", .rows = &OldOrderRows });
const Command<HistoryPage> CHKHisMatch(Market::HongKong, { 9 },
    RequestPage {
        .page = "eHKHisMatch.aspx", .rows = &OldFillRows, .sort = RowSort::Descending, .compare = CompareMatchTime });

// ---- Holdings -----------------------------------------------------------------------------------------------------

const RecordTable<Holding>::Columns HoldingColumns {
    { "StockID", 0, &Holding::StockID },
    { "QtyInfo1", 1, &Holding::QtyInfo1 },
    { "QtyInfo1", 2, &Holding::NetQty, NetQuantity },
    { "QtyInfo2", 3, &Holding::QtyInfo2 },
    { "QtyInfo4", 4, &Holding::QtyInfo4 },
    { "QtyInfo3", 5, &Holding::QtyInfo3 },
    { "QtyInfo5", 6, &Holding::QtyInfo5 },
    { "Currency", 8, &Holding::Currency },
    { "StockName", 9, &Holding::StockName },
    { "TT", 10, &Holding::TT },
    { "StopQty", 11, &Holding::StopQty },
    { "QtyNow", 12, &Holding::QtyNow },
    { "QtyReal", 13, &Holding::QtyReal },
    { "QtyCost", 14, &Holding::QtyCost },
    { "AvgPrice", 15, &Holding::AvgPrice },
    { "Gain", 16, &Holding::Gain },
    { "PointRate", 17, &Holding::PointRate },
    { "TWDCost", 18, &Holding::TWDCost },
    { "kind", 19, &Holding::Kind },
    { "", -1, &Holding::Further1, AlwaysZero },
    { "", -1, &Holding::Further2, AlwaysZero },
    { "", -1, &Holding::Further3, AlwaysZero },
};
const RecordTable<Holding> HoldingRows(HoldingColumns);
const RecordTable<Holding> CompactHoldingRows(
    OnlyFields<Holding>(HoldingColumns, { &Holding::TT, &Holding::StockID, &Holding::StockName }));

constexpr RequestPage HoldingPage {
    .page = "eHKRtPosition.aspx", .sort = RowSort::Ascending, .compare = CompareStockId
};
const Command<CListParser<Holding>> CHKRtPosition(Market::HongKong, { 7 }, HoldingPage, &HoldingRows);
const Command<CListParser<Holding>> compactHoldings(Market::HongKong, { 25 }, HoldingPage, &CompactHoldingRows);

// ---- Statements ---------------------------------------------------------------------------------------------------

const TablePage CHKTrans(Market::HongKong, { 6 }, { .page = "eHKTrans.aspx" },
    { "AID", "UBID", "ExchangeID", "TDate", "AccDate", "StockID", { "BS", SideNumber }, "Qty", "Amount", "Price",
        "Currency", "Fee1", "OtherFee", "Net", "Fee2", "Fee3", "Fee4", "Fee5", "Fee6", "Fee7", "Source", "TT", "Fee",
        "StockName", "OrderNo", "Fee8", "Fee9", "TWDNet", "kind" });
const TablePage CHKPayMoney(
    Market::HongKong, { 27 }, { .page = "eHKPayMoney.aspx" }, { "TDate", "NetPay", "Currency" });
const TablePage CHKQueryCurrencyRate(Market::HongKong, { 26 }, { .page = "eHKCurrencyRate.aspx" },
    { "MTDate", "BankNo", "Currency", "MTime", "BankBuyRate", "BankSellRate" });
const TablePage CHKTransHolding(Market::HongKong, { 28 }, { .page = "eHKTrans.aspx" },
    { "ComID", "ComName", "Currency", "ExchID", "Qty", "Price", "MarketPrice", "Cost", "Net", "Net2", "custodian",
        "Rate", "Cost2", "Cost3", "Currency2", { "Type", ProductNumber } });
const TablePage CHKTransMatch(Market::HongKong, { 29 }, { .page = "eHKTrans2.aspx" },
    { "TDate", "TDate2", "ComID", "ComName", "Currency", { "ProdType", ProductNumber }, "TradeType", "Qty", "Price",
        "Amount", "Fee", "Fee2", "net_amt_base", "net_amt_base2", "Rate", { "ProdType", ProductNumber } });
const TablePage CHKPositionDetail(Market::HongKong, { 30 }, { .page = "eHKPositionDetail.aspx" },
    { "TT", "StockID", "StockName", "TDate", "OrderNo", { "BS", SideNumber }, "MatchQty", "MatchAmt", "Net",
        "OffSetQty", "OffSetNet", "Qty", "Currency", "kind" });
const TablePage CHKTransMoney(Market::HongKong, { 31 }, { .page = "eHKTransMoney.aspx" },
    { "TT", "ExchID", "TDate", "AccDate", "Amount", "Currency", "TWDNet", "Net", "rate" });
const TablePage CHKBankBalance2(Market::HongKong, { 32 }, { .page = "eHKBankBalance.aspx" },
    { "Currency", "CurrencyRate", "BankNo", "BranchNo", "BankAcc", "BuyingPower", "TotalAmt", "Balance", "OnAmt",
        "BuyAmt", "SellAmt", "WithdrawAmt", "PayCurrency", "kind" });

const FieldTable IncomeRows {
    { "TT", 0 },
    { "StockID", 1 },
    { "StockName", 2 },
    { "Market", 3 },
    { "ExchID", 4 },
    { "TDate", 5 },
    { "Type", 6 },
    { "TradeCurrency", 7 },
    { "PayCurrency", 8 },
    { "Cost", 9 },
    { "InNet", 10 },
    { "SellQty", 11 },
    { "SellPrice", 12 },
    { "PayNet", 13 },
    { "Gains", 14 },
    { "Rate", 15 },
    { "kind", 16 },
};
class CHKOverSeasIncome : public CXMLParser {
public:
    CHKOverSeasIncome()
        : CXMLParser({ .page = "eHKOverSeasIncome.aspx", .rows = &IncomeRows })
    {
    }
    void MapParameterRow(TSTexts& row, const TSAccounts&, CBrenFmt&) override
    {
        std::ignore = row.at(1); // not without its dates
    }
};
const Command<CHKOverSeasIncome> overseasIncome(Market::HongKong, { 33 });

// ---- Money transfers ----------------------------------------------------------------------------------------------

const TablePage CHKBankID(Market::HongKong, { 14 }, { .page = "eHKBankID.aspx" },
    { "BrokerBankID", "BrokerBankName", "BrokerBankAcc", "InvestBankID", "InvestBankName", "InvestBankAcc" });
const TablePage CHKWithdraw(
    Market::HongKong, { 15 }, { .page = "eHKWithdraw.aspx", .isAction = true }, { "OID", "Amount", "Code" });
const TablePage CHKWithdrawCancel(
    Market::HongKong, { 16 }, { .page = "eHKWithdrawCancel.aspx", .isAction = true }, { "OID", "Amount", "Code" });
const TablePage CHKQueryHisWithdraw(Market::HongKong, { 17 }, { .page = "eHKQueryHisWithdraw.aspx" },
    { "AID", "OID", "FuncID", "TDate", "TTime", "Currency", "Amount", "Status", "CodeMsg", "ApplyDate", "Source" });

const FieldTable WithdrawalRows {
    { "AID", 0 },
    { "OID", 1 },
    { "FuncID", 2 },
    { "TDate", 3 },
    { "TTime", 4 },
    { "Currency", 5 },
    { "Amount", 6 },
    { "ConfirmDate", 7 },
    { "Status", 8 },
    { "ConfirmTime", 9 },
    { "CodeMsg", 10 },
    { "Action", 11 },
    { "WebID", 12 },
    { "Source", 13 },
};
// Only a list, but the order server keeps it.
class CHKQueryWithdraw : public CXMLParser {
public:
    CHKQueryWithdraw()
        : CXMLParser({ .page = "eHKQueryWithdraw.aspx", .rows = &WithdrawalRows })
    {
    }
    int IsOrderRequest() const override { return 1; }
    int IsAction() const override { return 0; }
    int NeedsReplyRow() const override { return 0; }
};
const Command<CHKQueryWithdraw> withdrawals(Market::HongKong, { 18 });

}

}
