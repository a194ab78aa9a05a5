#include "modules/tsOryx/requests/Commands.h"
#include "modules/tsOryx/requests/Conversions.h"

// Futures and options pages whose rows go to the result as they are: equity, statements, transfers.

namespace oryx {

namespace {

const TablePage CXMLParser_TfxEquity(
    Market::Futures, { 8 }, { .page = "efEquity.aspx", .content = ReplyContent::Text });
const TablePage CXMLParser_TfxQueryReport(
    Market::Futures, { 12 }, { .page = "efmergeTrans.aspx", .content = ReplyContent::Text });
const TablePage CXMLParser_TfxQueryReport2(
    Market::Futures, { 42 }, { .page = "efTrans.aspx", .content = ReplyContent::Text });
const TablePage CXMLParser_TfxHisEquity(Market::Futures, { 22 }, { .page = "efHisEquity.aspx" },
    { "Date", "Currency", "F1", "F2", "F3", "F4", "F5", "F6", "F7", "F8", "F9", "F10", "F11" });
const TablePage CXMLParser_TfxMarginpress(Market::Futures, { 23 }, { .page = "efMarginpress.aspx" },
    { "AID", "TDate", "F1", "F2", "F3", "F4", "F5", "F6", "F7", "Amount", "Currency" });
const TablePage CXMLParser_TfxDeposit(Market::Futures, { 49 }, { .page = "efDeposit.aspx" },
    { "ClearDate", "BrokerID", "IB", "ForeignNo", "ForeignAgent", "StockID", "StockName", "DepositAMT1", "DepositAMT2",
        "MarketValue", "RefPrice" });
const TablePage CXMLParser_TfxCoverCall(Market::Futures, { 24 }, { .page = "efCoverCall.aspx" },
    { "StockID", "StockName", "Qty", "CommID", "SellCall", "Cost" });
const TablePage CXMLParser_TfxQueryMargin(
    Market::Futures, { 41 }, { .page = "efQueryMargin.aspx" }, { "CommID", "CommName", "Deposit", "KeepDeposit" });
const TablePage CXMLParser_TfxQueryTrans(Market::Futures, { 27 }, { .page = "efTrans.aspx" },
    { "TDate", "F1", "F2", { "F3", SideNumber }, "F4", "F5", "F6", "F7", "F8", "Currency", "BillPrice", "OrderNo" });

const FieldTable OpeningTrades {
    { "OrgTDate", 0 },
    { "OrgTransNo", 1 },
    { "OrgOrderNo", 2 },
    { "OrgQty", 3 },
    { "OrgPrice", 4 },
    { "OrgCID", 5 },
    { "OrgSource", 6 },
    { "OrgBS", 7, SideNumber },
    { "OrgBS2", 8, SideNumber },
    { "OrgCurrency", 9 },
    { "OrgFee", 10 },
    { "OrgTax", 11 },
};
const TablePage CXMLParser_TfxClosedPosition(Market::Futures, { 20, 21 },
    { .page = "efClosedPosition.aspx", .details = &OpeningTrades },
    { "ProductType", { "MatchTime", DateOf }, { "MatchTime", TimeOf }, "CommID", { "BS", SideNumber }, "Qty",
        "AvgPrice", "Currency", "RefPrice", "Fee", "Tax", "Gain", "BillPrice", "CommName", "OrderNo", "OID", "TDate",
        "OffsetGain", "OffsetType", "CommID2", "CommName2", { "BS2", SideNumber }, "CommLongName", "CommLongName2",
        "TransNo", "CID", "Source", "Offset" });

// ---- Money transfers ----------------------------------------------------------------------------------------------

const TablePage CXMLParser_TfxPayBankAccount(Market::Futures, { 35 }, { .page = "efPayBankAccount.aspx" },
    { "BankNo", "BankAccount", "Currency", "BankName", "Amount" });
const TablePage CXMLParser_TfxWithdrawBankAccount(Market::Futures, { 29 }, { .page = "efWithdrawBankAccount.aspx" },
    { "BankNo", "BankAccount", "Currency", "BankName", "AID", "Amount" });
const TablePage CXMLParser_TfxWithdrawAmount(
    Market::Futures, { 25 }, { .page = "efWithdrawAmount.aspx" }, { "AID", "Amount", "Currency" });
const TablePage CXMLParser_TfxWithdraw(Market::Futures, { 13 },
    { .page = "efWithdrawApply.aspx", .isAction = true, .needsSignature = true, .needsPassword = true },
    { "Code", "Msg" });
const TablePage CXMLParser_TfxWithdrawCancel(Market::Futures, { 14 },
    { .page = "efWithdrawCancel.aspx", .isAction = true, .needsSignature = true, .needsPassword = true },
    { "Code", "Msg" });

std::optional<CString> IsSettled(std::string_view state, const ReplyRow&)
{
    return std::strtol(CString(state), nullptr, 10) == 4 ? "0" : "1";
}

const TablePage CXMLParser_TfxQueryWithdraw(Market::Futures, { 9 }, { .page = "efQueryWithdraw.aspx" },
    { "AID", "TDate", { "CreateTime", DateOf }, { "CreateTime", TimeOf }, "OID", "WD", "Amount", "Currency", "BankNo",
        "BankAccount", "Status", "Type", "TTime", { "CanModify", YesNumber }, "CID", "Source", "Action",
        { "State", IsSettled }, "Code", "CodeMsg" });
const TablePage CXMLParser_TfxQueryHisWithdraw(Market::Futures, { 28 }, { .page = "efQueryHisWithdraw.aspx" },
    { "AID", "TDate", { "CreateTime", DateOf }, { "CreateTime", TimeOf }, "OID", "WD", "Amount", "Currency", "BankNo",
        "BankAccount", "Status", "Type", "TTime", { "CanModify", YesNumber }, "BankName", "Action", "CID", "Source",
        { "State", IsSettled }, "Code", "CodeMsg" });

}

}
