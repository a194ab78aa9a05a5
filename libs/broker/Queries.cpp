#include "libs/broker/gxlists.h"
#include "libs/broker/ReportedOrders.h"
#include "libs/broker/Request.h"

#include "platform/xml/dom.h"

#include <algorithm>

namespace gxp {

CString Result::GetInfoXML() const
{
    XmlDocument document;
    return document.LoadText(xml) ? document.SelectNode("/Result/Data/Info").GetXml() : CString();
}

bool Result::Take(const Reply& reply)
{
    code = reply.GetCode();
    codeText = reply.set.CodeText;
    message = reply.GetMessage();
    serverTime = ReadMoment(reply.set.ServerTime);
    xml = reply.xml;
    return code == GXP_OK;
}

void Result::Fail(const ITSConfig& config, int failure)
{
    code = failure;
    codeText = NumberText(failure);
    message = config.GetErrorText(failure);
}

int NewRequestID()
{
    static std::atomic<int> last = 0;
    return ++last;
}

namespace {

struct Command {
    oryx::Market market;
    int command;
    TSTexts row;
};

// Commands of the plug-in, account by account: a form that is enciphered for one user names one account.
class Query : public Request<> {
public:
    using Plan = std::function<std::vector<Command>(int accountKind)>;

    // `isList`: its answer is read from the records alone.
    Query(ITSObject* service, Plan plan, bool isList)
        : Request(service, isList ? Workers::Kind::List : Workers::Kind::Action)
        , m_plan(std::move(plan))
        , m_isList(isList)
    {
    }

protected:
    void Work(Wire& wire, Result& result) override
    {
        for (std::size_t i = 0; i < m_accounts.size(); ++i) {
            for (auto& command : m_plan(m_accounts[i].accountKind)) {
                if (!m_service->SpeakFor(wire, m_sessions[i]))
                    return result.Fail(*m_service->GetConfig(), GXP_NOT_LOGGED_IN);
                auto& reply = m_replies.emplace_back();
                reply.set.WantsRowsInXml = !m_isList;
                if (m_isList)
                    wire.RunList(reply, command.market, command.command, m_accounts[i], { command.row });
                else
                    wire.Run(reply, command.market, command.command, m_accounts[i], { command.row });
                m_service->Heed(wire, *m_sessions[i], reply);
                if (!result.Take(reply))
                    return;
                result.records.Add(reply.set, m_accounts[i].account);
            }
        }
    }

private:
    bool Prepare() override
    {
        for (auto& account : m_accounts)
            m_sessions.push_back(m_service->FindSession(account.uid));
        return !m_accounts.empty();
    }

    void CleanUp(Wire&) override { m_replies.clear(); }

    Plan m_plan;
    bool m_isList;
    std::vector<std::shared_ptr<Session>> m_sessions;
    std::deque<Reply> m_replies; // long lists take time to free
};

// Today's orders or fills, held against what the broker has reported.
template <class Record> class TodaysList : public Query {
public:
    TodaysList(ITSObject* service, const GXP_QUERY_INFO& query, Plan plan, std::deque<Record> Records::* list)
        : Query(service, std::move(plan), true)
        , m_query(query)
        , m_list(list)
    {
    }

private:
    void Work(Wire& wire, Result& result) override
    {
        Query::Work(wire, result);
        bool isComparable = m_accounts.size() == 1 && !m_query.date && m_query.orderNo.IsEmpty()
            && m_query.tradeType != GX_TT_EMERGING;
        if (result.code == GXP_OK && isComparable)
            result.isBehind = GetReportedOrders().IsBehind(
                { m_service->GetTSID(), m_accounts.front().account, m_accounts.front().accountKind }, m_query.oid,
                result.records.*m_list, result.serverTime.date);
    }

    GXP_QUERY_INFO m_query;
    std::deque<Record> Records::* m_list;
};

class PageQuery : public Request<> {
public:
    PageQuery(ITSObject* service, Workers::Kind kind, const CString& page, TSTexts row)
        : Request(service, kind)
        , m_page(page)
        , m_row(std::move(row))
    {
    }

private:
    bool Prepare() override
    {
        m_session = m_service->FindSession(m_accounts.empty() ? CString() : m_accounts.front().uid);
        if (m_accounts.empty() && m_session)
            m_accounts.push_back(IdentityOf(m_session->uid));
        return true;
    }

    void Work(Wire& wire, Result& result) override
    {
        if (!m_service->SpeakFor(wire, m_session))
            return result.Fail(*m_service->GetConfig(), GXP_NOT_LOGGED_IN);
        Reply reply;
        wire.RunPage(reply, m_page, m_accounts, m_row);
        m_service->Heed(wire, *m_session, reply);
        result.Take(reply);
    }

    CString m_page;
    TSTexts m_row;
    std::shared_ptr<Session> m_session;
};

class DateQuery : public Request<> {
public:
    explicit DateQuery(ITSObject* service)
        : Request(service, Workers::Kind::List)
    {
    }

private:
    void Work(Wire& wire, Result& result) override
    {
        auto session = m_service->FindSession();
        if (!m_service->SpeakFor(wire, session))
            return result.Fail(*m_service->GetConfig(), GXP_NOT_LOGGED_IN);
        Reply reply;
        m_service->QueryDates(wire, reply, result.records, *session);
        m_service->Heed(wire, *session, reply);
        result.Take(reply);
    }
};

// The commands of the three markets.
struct Lists {
    oryx::Market market;
    int orders;
    int fills;
    int holdings;
    int everything; // 0: one after the other
};
Lists ListsOf(int accountKind)
{
    return accountKind == GX_ACCOUNT_FUTOPT  ? Lists { oryx::Market::Futures, 3, 4, 7, 30 }
        : accountKind == GX_ACCOUNT_OVERSEAS ? Lists { oryx::Market::HongKong, 24, 5, 25, 0 }
                                             : Lists { oryx::Market::Stock, 3, 4, 6, 22 };
}

CString DateText(int date)
{
    return date ? NumberText(date) : CString();
}

// The plug-in turns the trade type of a securities order list into the page's mark; other lists take the mark itself.
TSTexts ListRow(const GXP_QUERY_INFO& query, int accountKind, const char* emergingMark)
{
    CString isAutomatic = query.isAutomatic ? "1" : "";
    auto [oid, orderNo] = NumbersOf(query.oid, query.orderNo);
    if (accountKind == GX_ACCOUNT_FUTOPT)
        return { "1", "", oid, orderNo, isAutomatic };
    CString mark = query.tradeType == GX_TT_EMERGING ? emergingMark : "";
    return { mark, DateText(query.date), oid, orderNo, isAutomatic };
}

int Ask(ITSObject* service, ITSRequest** request, Query::Plan plan)
{
    return service && HandOut(request, new Query(service, std::move(plan), true));
}

int AskPositions(ITSObject* service, ITSRequest** request, const char* onlyTwoLegs)
{
    auto lists = ListsOf(GX_ACCOUNT_FUTOPT);
    return Ask(service, request,
        [=](int) { return std::vector<Command> { { lists.market, lists.holdings, { onlyTwoLegs } } }; });
}

// The whole list changes hands, so that the window's thread copies none of it; a result is asked for each list once.
template <class Record>
int Pick(
    ITSResult* result, std::deque<Record> Records::* list, ITSRecords<Record>** picked, const GXP_FILTER_INFO* filter)
{
    if (!result || result->GetResultCode() != GXP_OK)
        return 0;
    HandOut(picked, new ITSRecords<Record>);
    auto& records = static_cast<Result*>(result)->records.*list;
    if (!filter || filter->symbol.IsEmpty()) {
        (*picked)->records = std::move(records);
        return 1;
    }
    std::ranges::copy_if(records, std::back_inserter((*picked)->records), [&](auto& record) {
        bool fits = false;
        if constexpr (requires { record.symbol; })
            fits = filter->symbol.CompareNoCase(record.symbol) == 0;
        if constexpr (requires { record.symbol2; })
            fits |= filter->symbol.CompareNoCase(record.symbol2) == 0;
        return fits;
    });
    return 1;
}

}

}

int GxPRequest_QueryOrders(ITSObject* service, ITSRequest** request, const GXP_QUERY_INFO& query)
{
    auto plan = [query](int kind) {
        return std::vector<gxp::Command> { { gxp::ListsOf(kind).market, gxp::ListsOf(kind).orders,
            gxp::ListRow(query, kind, "5") } };
    };
    return service && gxp::HandOut(request, new gxp::TodaysList(service, query, plan, &gxp::Records::orders));
}

int GxPRequest_QueryMatches(ITSObject* service, ITSRequest** request, const GXP_QUERY_INFO& query)
{
    auto plan = [query](int kind) {
        return std::vector<gxp::Command> { { gxp::ListsOf(kind).market, gxp::ListsOf(kind).fills,
            gxp::ListRow(query, kind, "1") } };
    };
    return service && gxp::HandOut(request, new gxp::TodaysList(service, query, plan, &gxp::Records::fills));
}

int GxPRequest_QueryHoldings(ITSObject* service, ITSRequest** request, const GXP_QUERY_INFO2&)
{
    return gxp::Ask(service, request, [](int kind) {
        return std::vector<gxp::Command> { { gxp::ListsOf(kind).market, gxp::ListsOf(kind).holdings, {} } };
    });
}

int GxPRequest_TFXQueryOI(ITSObject* service, ITSRequest** request, const GXP_TFX_QUERYOI_INFO&)
{
    return gxp::AskPositions(service, request, "0");
}

int GxPRequest_TFXQueryOI2(ITSObject* service, ITSRequest** request, const GXP_TFX_QUERYOI_INFO&)
{
    return gxp::AskPositions(service, request, "1");
}

int GxPRequest_QueryTrade(ITSObject* service, ITSRequest** request)
{
    return gxp::Ask(service, request, [](int kind) -> std::vector<gxp::Command> {
        auto lists = gxp::ListsOf(kind);
        if (lists.everything)
            return { { lists.market, lists.everything, {} } };
        return { { lists.market, lists.orders, {} }, { lists.market, lists.fills, {} },
            { lists.market, lists.holdings, {} } };
    });
}

int GxPRequest_TDate(ITSObject* service, ITSRequest** request)
{
    return service && gxp::HandOut(request, new gxp::DateQuery(service));
}

int GxPRequest_MIXQueryData(ITSObject* service, ITSRequest** request, const CString& page, const ITSParam* parameters)
{
    bool isName = !page.IsEmpty()
        && std::ranges::all_of(page.Std(), [](unsigned char c) { return std::isalnum(c) || c == '_'; });
    return service && isName
        && gxp::HandOut(request,
            new gxp::PageQuery(service, gxp::Workers::Kind::Action, page, parameters ? parameters->values : TSTexts()));
}

int GxPRequest_Quota(ITSObject* service, ITSRequest** request, const CString& code)
{
    return service
        && gxp::HandOut(request, new gxp::PageQuery(service, gxp::Workers::Kind::Check, "eQuota2", { code }));
}

int GxPRequest_Command(
    ITSObject* service, ITSRequest** request, oryx::Market market, int command, const ITSParam* parameters)
{
    std::vector<gxp::Command> commands { { market, command, parameters ? parameters->values : TSTexts() } };
    return service && gxp::HandOut(request, new gxp::Query(service, [commands](int) { return commands; }, false));
}

int GxPResult_Orders(ITSResult* result, ITSResultQueryOrder** orders, const GXP_FILTER_INFO* filter)
{
    return gxp::Pick(result, &gxp::Records::orders, orders, filter);
}

int GxPResult_Matches(ITSResult* result, ITSResultQueryMatch** fills, const GXP_FILTER_INFO* filter)
{
    return gxp::Pick(result, &gxp::Records::fills, fills, filter);
}

int GxPResult_Holdings(ITSResult* result, ITSResultHolding** holdings, const GXP_FILTER_INFO* filter)
{
    return gxp::Pick(result, &gxp::Records::holdings, holdings, filter);
}

int GxPResult_TFXQueryOI(ITSResult* result, ITSResultTFXQueryOI** positions, const GXP_FILTER_INFO* filter)
{
    return gxp::Pick(result, &gxp::Records::positions, positions, filter);
}

int GxPResult_TDate(ITSResult* result, ITSResultTDate** dates)
{
    return gxp::Pick(result, &gxp::Records::dates, dates, nullptr);
}

bool GxPResult_IsBehind(const ITSResult& result)
{
    return static_cast<const gxp::Result&>(result).isBehind;
}

int GxPCreateTSParam(ITSParam** parameters)
{
    return gxp::HandOut(parameters, new ITSParam);
}
