#include "modules/tsOryx/engine/FormBuffer.h"
#include "modules/tsOryx/requests/Commands.h"
#include "modules/tsOryx/requests/Conversions.h"

// Securities pages whose rows go to the result as they are: money, gains, transactions, positions, offers.

namespace oryx {

namespace {

// ---- Money --------------------------------------------------------------------------------------------------------

const TablePage CXMLParser_BankBalance(Market::Stock, { 19 }, { .page = "eBankBalance.aspx" },
    { "AID", "TDate", { "CreateTime", DateOf }, { "CreateTime", TimeOf }, "Withdraw", "Deposit", "Note", "Amount",
        "Remark" });
const TablePage CXMLParser_BankBalance2(
    Market::Stock, { 41 }, { .page = "eBankBalance.aspx" }, { "AID", "Note", "Amount", "BankAccount" });
const TablePage CXMLParser_PayMoney(
    Market::Stock, { 45 }, { .page = "ePayMoney.aspx" }, { "TDate", "PayDate", "NetPay" });
const TablePage CXMLParser_TransMoney(Market::Stock, { 13 }, { .page = "eTransMoney.aspx" },
    { "T", "BAcc", "BFee", "BNet", "SAcc", "SFee", "STax", "SNet" });
const TablePage CXMLParser_TransMoney2(Market::Stock, { 36 }, { .page = "eTransMoney.aspx" },
    { "TDate", "PayDate", "TakeDate", "BAcc", "BFee", "BNet", "SAcc", "SFee", "STax", "SNet", "Gains", "T", "Net" });
const TablePage CXMLParser_TransMoney3(Market::Stock, { 44 }, { .page = "eTransMoney.aspx" },
    { "TDate", "StockID", "StockName", "OT", "TT", { "BS", SideNumber }, "OrderNo", "Qty", "Price", "Fee", "BuyAMT",
        "SellAMT", "Tax", "Interest", "DBGuarantee", "CRDBAmount", "DBFee", "Net", "DayTradeAmount" });

// ---- Gains and transactions ---------------------------------------------------------------------------------------

const TablePage CXMLParser_Gains(Market::Stock, { 26 }, { .page = "eGains.aspx" },
    { "TDate", "AID", "StockID", "StockName", "OrderNo", "TT", "OT", { "BS", SideNumber }, "Qty", "Price", "Fee", "Tax",
        "Bcost", "Scost", "Benefit", "Custname" });
const TablePage CXMLParser_UnGains(Market::Stock, { 24 }, { .page = "eUnGains.aspx" },
    { "TDate", "StockID", "StockName", "TT", "OT", { "BS", SideNumber }, "InfoQty", "Qty", "WQty", "avgCost", "Benefit",
        "CustName", "MachAcc", "Fee", "Tax", "SCost", "ModifyTime", "ModifyDate", "ModifyTime2", "ModifyCost", "Cramt",
        "Crrate", "Dnamt", "Gtamt", "Dnint", "Gtint", "Bcost", "Mrate", "Amt", "Price", "CmioAmt", "CRSelfAmt" });
const TablePage CXMLParser_UnGains_Detail(
    Market::Stock, { 25 }, { .page = "eGainlist.aspx", .content = ReplyContent::Element });

std::optional<CString> SumOfCharges(std::string_view text, const ReplyRow& row)
{
    return CXMLParser::Sum(CXMLParser::Sum(text, AttributeText(row, "F9")), AttributeText(row, "F11"));
}

const TablePage CXMLParser_Trans(Market::Stock, { 5 }, { .page = "eTrans.aspx" },
    { "TDate", nullptr, "StockID", "TT", { "BS", SideNumber }, "OT", "Qty", "Price", "F2", "F3", "F1", "Net", "F8",
        "F6", { "F7", SumOfCharges }, "F5", "F10", "F13", "StockName", "ChargeNo", "F4", "PayDate", "PayDate2", "CID",
        "EraseDate", "EraseSeqNo", "SID", "OrgTDate", "TakeDate", "DayTradeGain", "InAmt", "OutAmt", "Source", "Cost",
        "Benefit" });
const TablePage CXMLParser_RtTrans(Market::Stock, { 40 }, { .page = "eRtTrans.aspx" },
    { "TDate", "Action", "StockID", "StockName", "OT", "TT", { "BS", SideNumber }, "Price", "Qty", "Net", "F1", "F2",
        "F3", "F4", "F5", "F6", "F7", "F8", "F9", "F10", "F11", "F12", "F13", "DateTradeNet", "OrderNo", "CID", "TTime",
        "Source", "TotalNet", "F14", "F15", "F16" });

// ---- Positions and quotas -----------------------------------------------------------------------------------------

// Credit and its positions come together.
const TablePage CXMLParser_Credit(Market::Stock, { 7, 37 },
    { .page = "eCredit.aspx", .content = ReplyContent::Summary }, { "Info0", "Info1", "Info2", "Info3", "Info4" });
const TablePage CXMLParser_PositionList(Market::Stock, { 38, 39, { 7, 1 }, { 37, 1 } },
    { .page = "ePositionlist.aspx" },
    { "Type", "TDate", "StockID", "StockName", "Price", "Qty", "UnQty", "Rent", "UnRent", "fee1", "fee2", "unfee1",
        "unfee2", "Retio", "refPrice", "ExpectTax", "FuturePoint", "OrderNo", "SeqNo", "PayDate", "ExpireDate",
        "MargincallDate", "MaturityDate", "DifferAmt", "ExpectInt", "MarginInt", "AssureInt", "DepositValue" });
// The broker tells the two apart by one letter.
const TablePage CXMLParser_PositionList2(Market::Stock, { 43 }, { .page = "ePositionList.aspx" },
    { "TDate", "AID", "Type", "StockID", "StockName", "MatchQty", "Price", "Ratio", "TotalRatio", "CRAmount",
        "DBAmount", "DBGuarantee", "Qty", "CRQty", "DBQty" });
const TablePage CXMLParser_Quota(Market::Stock, { 20 }, { .page = "eQuota.aspx", .content = ReplyContent::Element });
const TablePage CXMLParser_RtQuota(Market::Stock, { 52 }, { .page = "eRtQuota.aspx" },
    { "StockID", "StockName", "Qty1", "Qcurrent1", "Marge1", "Qty2", "Qcurrent2", "Marge2", "lastDate", "TDate",
        "Stop1", "Stop2", "DateTrade", "Date1", "Date2", "Reason" });

// ---- The account --------------------------------------------------------------------------------------------------

const TablePage CXMLParser_AccountStatusHtm(
    Market::Account, { 10 }, { .page = "eAccountStatusHtm.aspx", .content = ReplyContent::Text });
const TablePage CXMLParser_QueryAccountHtm(
    Market::Account, { 11 }, { .page = "eQueryAccountHtm.aspx", .content = ReplyContent::Text });
const TablePage CXMLParser_Caveator(
    Market::Stock, { 21 }, { .page = "eCaveator.aspx", .content = ReplyContent::Element });
const TablePage CXMLParser_CaveatorGroup(
    Market::Stock, { 49 }, { .page = "eCaveatorGroup.aspx", .content = ReplyContent::Element });
const TablePage CXMLParser_ContactPerson(Market::Stock, { 51 },
    { .page = "eContactPersonal.aspx", .isAction = true, .manyRows = true }, { "BID", "AID", "Phone", "Email" });
const TablePage CXMLParser_Iavg(
    Market::Stock, { 27 }, { .page = "eIavg.aspx" }, { { "ErrCode", RowStatus }, "ErrCode", "ErrMsg" });

class CXMLParser_CASignCheck : public CXMLParser {
public:
    CXMLParser_CASignCheck()
        : CXMLParser({ .page = "eCASignCheck.aspx", .needsSignature = true, .content = ReplyContent::Element })
    {
    }

    // Only the signature; no account, no session.
    std::string BuildForm(int, const TSAccounts&, const TSCARecord* ca, const TSRows&, CBrenFmt&) override
    {
        if (!ca)
            throw std::invalid_argument("no signature to check");
        CFormBuffer form(ClientText, "");
        form.AddParameters({ (*ca)[3], (*ca)[0], (*ca)[1], (*ca)[5] });
        return form.TakeText();
    }
    int HidesParameters() const override { return 1; }
};

class CXMLParser_CAStatusCheck : public CXMLParser {
public:
    CXMLParser_CAStatusCheck()
        : CXMLParser({ .page = "eCAStatusCheck.aspx", .needsSignature = true })
    {
    }

    int ParseElement(XmlElement result, CBrenFmt& writer) override
    {
        auto first = result.child("Data").child("CA");
        std::string certificates;
        for (auto ca = first; ca; ca = ca.next_sibling("CA")) {
            if (!AttributeText(ca, "Type").empty())
                certificates += ElementXml(ca);
        }
        if (first)
            writer.SetInfoXml("<Info><Data>" + certificates + "</Data></Info>");
        return static_cast<bool>(first);
    }
};

const Command<CXMLParser_CASignCheck> signCheck(Market::Account, { 8 });
const Command<CXMLParser_CAStatusCheck> certificateStatus(Market::Account, { 9 });

const FieldTable TradeDateRows {
    { "TT", 0 },
    { "LastTDate", 5 },
    { "TDate", 6 },
    { "State", 7 },
    { "NextState", 8 },
    { "NextTDate", 11 },
    { "Type", 12 },
};

class CXMLParser_ETDate : public CXMLParser {
public:
    CXMLParser_ETDate()
        : CXMLParser({ .page = "etdate.aspx", .rows = &TradeDateRows })
    {
    }

    // A row whose times can't be read says nothing reliable.
    int OnRowEnd(XmlElement row, int, int, IParserContext& engine) override
    {
        return Split(row, "TradeTime", '-', engine, 1) && Split(row, "HaltTime", '-', engine, 3)
            && Split(row, "NextChangTime", ' ', engine, 9);
    }

private:
    static bool Split(XmlElement row, const char* name, char separator, IParserContext& engine, int field)
    {
        auto text = AttributeText(row, name);
        auto place = text.find(separator);
        if (text.empty() || place == text.npos)
            return text.empty();
        engine.SetField(field, text.substr(0, place));
        engine.SetField(field + 1, text.substr(place + 1));
        return true;
    }
};
const Command<CXMLParser_ETDate> tradeDates(Market::Stock, { 61 });

// ---- Public offers ------------------------------------------------------------------------------------------------

const TablePage CXMLParser_QueryUnderwriting(Market::Subscription, { 1 }, { .page = "eQueryUnderwriting.aspx" },
    { "StockID", "StockName", "StockType", "TDate", "OID", "Status", "Msg", "Memo", "CanOrder", "CanCancel", "Price",
        "Price2", "Qty1", "Qty2", "Qty3", "Date1", "Date2", "Date3", "Date4", "Date5", "Date6", "Date7", "Broker",
        "CancelQty" });
const TablePage CXMLParser_ListUnderwriting(Market::Subscription, { 4 }, { .page = "eListUnderwriting.aspx" },
    { "StockID", "StockName", "StockType", "Price", "Price2", "Qty1", "Qty2", "Qty3", "Date1", "Date2", "Date3",
        "Date4", "Date5", "Date6", "Broker", "CancelQty" });
const TablePage CXMLParser_CancelUnderwriting(Market::Subscription, { 2 },
    { .page = "eCancelUnderwriting.aspx",
        .api = "eCancelUnderwriting",
        .isOrder = true,
        .needsSignature = true,
        .content = ReplyContent::Text });
const TablePage CXMLParser_OrderUnderwriting(Market::Subscription, { 3 },
    { .page = "eOrderUnderwriting.aspx",
        .api = "eOrderUnderwriting",
        .isOrder = true,
        .needsSignature = true,
        .content = ReplyContent::Text });

}

}
