#include "modules/tsOryx/requests/Commands.h"

#include <array>

// The broker collects the bank balance of an overseas account in a job of its own. The first request starts it; while
// the answer is only the job's cookie, the run's result is the request to ask next.

namespace oryx {

namespace {

constexpr int BalanceReplyFailed = 8200;

constexpr const char* Banks[] = { "BrokerBankID", "BrokerBankName", "BrokerBankAcc", "InvestBankID", "InvestBankName",
    "InvestBankAcc", "BankUrl" };

// As the result lists them. A row without the needed ones is still being collected.
struct BalanceValue {
    const char* name;
    bool isNeeded = false;
};
constexpr BalanceValue Values[] = { { "AID", true }, { "Market" }, { "Currency", true }, { "T2" }, { "T1" },
    { "Balance", true }, { "BuyingPower", true }, { "ConfirmDate", true }, { "ConfirmTime", true }, { "Type" },
    { "TDate" }, { "T3" }, { "T4" }, { "T5" }, { "T6" }, { "T7" }, { "T8" }, { "T9" }, { "T10" }, { "Amount2" },
    { "Amount3" }, { "T-1", true }, { "T-2", true }, { "BankAccount" } };

class CHKBankBalance : public CXMLParser {
public:
    // These forms are short and carry no session. The values are digits and letters.
    void BuildRequest(
        int, const CString& server, const TSAccounts& accounts, const TSCARecord*, const TSRows&, CBrenFmt&) override
    {
        Url = server + "eHKBankBalance.aspx";
        if (!accounts.empty())
            Body = "u0=" + accounts.front()->AccountId.Std();
    }

    int IsXmlReply() const override { return 0; }

    void ResetReplyState() override
    {
        CXMLParser::ResetReplyState();
        m_rows.clear();
        m_cookie.Empty();
    }

    int ParseTextReply(const CString& reply) override
    {
        pugi::xml_document document;
        if (!LoadDocumentText(reply, document))
            return 0;
        auto result = document.child("Result");
        if (ReadError(result))
            return 1;
        ReadServerTime(result);
        for (auto data : result.children("Data")) {
            for (auto row : data.children("Row")) {
                // A refused row refuses the whole balance: a part of it would pass for all.
                if (ReadErrCodeAttributes(row, ErrorCode, ErrorMessage))
                    return 1;
                if (!ReadRow(row))
                    return 1;
            }
        }
        auto bank = result.child("Account").child("Row");
        for (std::size_t i = 0; i < std::size(Banks); ++i)
            m_banks[i] = ReadAttribute(bank, Banks[i]);
        return 1;
    }

    int WriteTextResult(CBrenFmt& writer) override
    {
        writer.SetServerTime(ServerTime);
        if (!m_cookie.IsEmpty()) {
            writer.SetEcho(CBrenFmt::Again, { "5", "20", "0", m_cookie });
            return 1;
        }
        for (auto& row : m_rows)
            writer.AddRow(row);
        writer.SetSummaryFields({ m_banks.begin(), m_banks.end() });
        return 1;
    }

private:
    // False at the row that is a cookie only.
    bool ReadRow(XmlElement row)
    {
        TSTexts values;
        for (auto& value : Values) {
            if (value.isNeeded && !row.attribute(value.name))
                m_cookie = ReadAttribute(row, "Cookie");
            values.push_back(ReadAttribute(row, value.name));
        }
        m_rows.push_back(std::move(values));
        return m_cookie.IsEmpty();
    }

    std::vector<TSTexts> m_rows;
    CString m_cookie;
    std::array<CString, std::size(Banks)> m_banks;
};

class CHKBankBalanceGetData : public CHKBankBalance {
public:
    void BuildRequest(
        int, const CString& server, const TSAccounts&, const TSCARecord*, const TSRows& rows, CBrenFmt&) override
    {
        Url = server + "eHKBankBalance2.aspx";
        if (rows.size() == 1)
            Body = "p0=" + rows[0].at(0).Std() + "&p1=" + rows[0].at(1).Std();
    }
    int HidesParameters() const override { return 1; } // whoever has the cookie gets the balance
};

class CHKGetDataCancel : public CHKBankBalanceGetData {
public:
    int WriteTextResult(CBrenFmt&) override { return 1; }
};

class CHKGetDataForceCancel : public CHKBankBalanceGetData {
public:
    int WriteTextResult(CBrenFmt& writer) override
    {
        writer.SetCode(BalanceReplyFailed);
        writer.SetDescription("Time Out");
        return 1;
    }
};

const Command<CHKBankBalance> start(Market::HongKong, { 19 });
const Command<CHKBankBalanceGetData> ask(Market::HongKong, { 20 });
const Command<CHKGetDataCancel> cancel(Market::HongKong, { 21 });
const Command<CHKGetDataForceCancel> giveUp(Market::HongKong, { 22 });

}

}
