/*
 * Carries out commands over two routes. RunBatchByUrl and RunByUrl hand RunUrls a function that
 * fills in a request; RunUrls builds them all, SendAll sends them, and ReadReplies lets each
 * request read its answer. RunByApi and RunByApi2 stop in PrepareApi with a packet for the caller
 * to carry, and RunByApi3 later reads the answer with a fresh request. Errors from these steps
 * gather in the writer of a Run, whose Finish gives the result and the return value.
 */
#include "modules/tsOryx/engine/Log.h"
#include "modules/tsOryx/engine/RIRObj.h"
#include "modules/tsOryx/engine/Texts.h"

#include <algorithm>

// One run: build the requests of a command, send each once, read the replies. Nothing leaves the run by exception, and
// an order without a clear answer ends as unclear.

namespace oryx {

namespace {

constexpr int SendFailed = 8000;
constexpr int BuildFailed = 8001;
constexpr int UnknownCommand = 8003;

// Starts the writer over, so callers that also mark a run unclear do it after this call.
// clientError is 1 while requests are built or sent, and 0 where a reply is being read.
void SetError(CBrenFmt& writer, int code, int clientError)
{
    writer.Reset();
    writer.SetCode(code, clientError);
}

bool IsBatch(int market, int command)
{
    return (market == 2 && (command == 10 || command == 12)) || (market == 4 && (command == 10 || command == 11))
        || (market == 6 && (command == 1 || command == 2));
}

// Market 6 is mixed: its commands 3, 4 and 6 go to the Hong Kong servers, the others to the stock
// servers.
bool IsHKCommand(int market, int command)
{
    return market == 5 || (market == 6 && (command == 3 || command == 4 || command == 6));
}

}

// Lives for one call. Each of its records points to a request that the list owns, so the requests
// must stay in the list while records are in use.
struct RIRObj::Run {
    explicit Run(CResultSet* set) { writer.AttachResultSet(set); }

    int Finish(CString& result)
    {
        result = writer.WriteXml();
        return writer.GetOutcome();
    }

    CBrenFmt writer;
    RequestList requests;
    std::vector<TSRequestRecord> records;
    bool hasFailed = false;
};

int RIRObj::PasswordMode(int market) const
{
    return market == 4 ? m_settings.FuturePwdLevel : market == 5 ? m_settings.HKPwdLevel : m_settings.StockPwdLevel;
}

RIRObj::Servers RIRObj::StockServers() const
{
    auto& s = m_settings;
    return m_isSimulation ? Servers { s.StockServerSim, s.StockServerSimForTrade }
                          : Servers { s.StockServer, s.StockServerForTrade };
}

// Over HTTP an order for market 2 waits MultiTradeHttpTimeout with command 10, but
// TradeHttpTimeout with command 11, which is no batch there. A query waits HttpTimeout whatever
// its command.
int RIRObj::SelectTimeout(bool isOrder, int market, int command, bool isSocket) const
{
    auto& s = m_settings;
    if (!isOrder)
        return isSocket ? s.SocketTimeout : s.HttpTimeout;
    if (IsBatch(market, command))
        return isSocket ? s.MultiTradeSocketTimeout : s.MultiTradeHttpTimeout;
    return isSocket ? s.TradeSocketTimeout : s.TradeHttpTimeout;
}

// Has to run before the form is built, so that these values can go into it. An empty client text
// leaves the request's own in place.
void RIRObj::Prepare(CXMLParser& request) const
{
    if (!m_clientText.IsEmpty())
        request.ClientText = m_clientText;
    request.SetSessionLists(m_userIds, m_accountIds, m_loginInfo);
}

// Moves the reply text out of the record when it logs the content, so nothing may read that text
// afterwards. With hasFailed set, the content is logged whatever the log level.
void RIRObj::LogRun(const char* kind, const CXMLParser& request, TSRequestRecord& record, const CString& target,
    const CBrenFmt& writer, bool hasFailed) const
{
    CString line;
    line.Format("Dur=[%6d] %s=[%s?%s] Err=[%d] Code=[%s] Msg=[%s]", record.Duration, kind, target, record.BodyForLog,
        writer.GetCode(), writer.GetErrCode(), writer.GetDescription());
    if (hasFailed || request.ShouldLogContent(m_settings.LogLevel))
        theTradeLog(hasFailed ? LogError : LogInformation)
            .Content(std::move(record.ReplyText), line,
                { "AuthKey", "LoginInfo", "Seed", "ChkKey", "TradeKey", "KeyPrefix", "SignerKey", "Cookie" });
    else
        theTradeLog(LogInformation).Write("%s", line);
}

// ---- Requests that the module sends -------------------------------------------------------------------------------

void RIRObj::SendAll(int market, Run& run)
{
    // The first failure ends the sending, and the requests after it are not sent.
    for (auto& record : run.records) {
        auto& request = *record.Request;
        bool isSent = false;
        try {
            isSent = m_requests->Send(record);
            if (isSent)
                request.OnReplyReceived(record);
        } catch (...) {
            record.ErrorCode = BuildFailed;
            // An exception from OnReplyReceived comes after a complete trip, so isSent still marks
            // the record as sent before it is cleared to take the failure path.
            record.WasSent |= isSent;
            isSent = false;
        }
        // Counts as activity even without a good answer, which puts off the next connection check.
        if (record.WasSent && request.IsOrderRequest())
            MarkTradeActivity(market);
        if (isSent)
            continue;
        if (!record.ErrorCode)
            record.ErrorCode = SendFailed;
        run.writer.SetCode(record.ErrorCode, 1);
        run.writer.SetErrCodeNumber(record.ErrorCode);
        run.writer.SetDescription(record.ErrorText);
        // A failed query can be asked again, but an action that left may have taken effect.
        if (record.WasSent && request.IsAction())
            run.writer.SetUnclear();
        run.hasFailed = true;
        return;
    }
}

// Reads the answers in sending order and stops at the first that fails. After a failed SendAll it
// processes no reply, but still logs.
void RIRObj::ReadReplies(Run& run)
{
    for (auto& record : run.records) {
        auto* set = record.Request->IsAction() ? run.writer.GetResultSet() : nullptr;
        // Taken before LogRun may move the text away. Such marks compare only within one execution
        // of the program, as std::hash promises no more.
        if (set && !record.ReplyText.IsEmpty())
            set->ReplyMark = std::hash<std::string_view>()(record.ReplyText);
        if (!run.hasFailed) {
            try {
                run.hasFailed = !record.Request->ProcessReply(record, run.writer);
                if (run.hasFailed && !run.writer.GetCode())
                    SetError(run.writer, SendFailed, 0);
            } catch (...) {
                SetError(run.writer, BuildFailed, 0);
                run.hasFailed = true;
                // The reply came, so the action reached the broker, but its outcome was not read
                // to the end.
                if (record.Request->IsAction())
                    run.writer.SetUnclear();
            }
        }
        LogRun("Url", *record.Request, record, record.Url, run.writer, run.hasFailed);
        if (run.hasFailed)
            return;
    }
}

// `build` writes the address and form of one request.
template <class Build>
int RIRObj::RunUrls(
    int market, int command, const TSAccounts* identities, CString& result, CResultSet* set, Build build)
{
    // There is no manager until Init has succeeded with a user and an account; result stays as it
    // was.
    if (!m_requests)
        return TSRUN_FAILURE;
    Run run(set);
    if (!DispatchCommand(m_supportFlags, market, command, run.requests)) {
        SetError(run.writer, UnknownCommand, 1);
        return run.Finish(result);
    }
    // All requests are built before the first is sent, so an exception while building leaves
    // nothing half done at the broker.
    try {
        for (auto& request : run.requests) {
            Prepare(*request);
            // Has to come before the getters below, which read what it wrote.
            build(*request, run.writer);
            TSRequestRecord record;
            record.Url = request->GetUrlText();
            record.Body = request->GetBodyText();
            record.BodyForLog = ReadableForm(record.Body, request->HidesParameters());
            record.Timeout = SelectTimeout(request->IsOrderRequest(), market, command, false);
            record.Patience = m_patience;
            record.AllowEncryption = request->AllowsEncryption();
            record.Request = request.get();
            // The first account's user selects the AES key. RunByUrl passes null, so its records
            // name no user and EncryptBody normally falls back on M1.
            if (identities && !identities->empty()) {
                record.UserIdText = identities->front()->UserId;
                for (auto* account : *identities)
                    record.AccountIdsText += account->AccountId;
            }
            run.records.push_back(std::move(record));
        }
    } catch (...) {
        SetError(run.writer, BuildFailed, 1);
        return run.Finish(result);
    }
    SendAll(market, run);
    ReadReplies(run);
    return run.Finish(result);
}

int RIRObj::RunBatchByUrl(int market, int command, const TSAccounts& accounts, const TSCARecord* ca, const TSRows& rows,
    const TSRowObjects* rowObjects, CString& result, CResultSet* set)
{
    auto servers = market == 5 ? HKServers() : StockServers();
    return RunUrls(market, command, &accounts, result, set, [&](CXMLParser& request, CBrenFmt& writer) {
        request.SetRowObjects(rowObjects);
        request.BuildRequest(
            PasswordMode(market), request.IsOrderRequest() ? servers.order : servers.query, accounts, ca, rows, writer);
    });
}

int RIRObj::RunByUrl(int market, int command, const CString& callerText, const TSAccounts& accounts, const TSRows& rows,
    const TSBlockMap* blocks, CString& result, CResultSet* set)
{
    bool isHK = IsHKCommand(market, command);
    auto servers = isHK ? HKServers() : StockServers();
    return RunUrls(market, command, nullptr, result, set, [&](CXMLParser& request, CBrenFmt& writer) {
        request.CallerText = callerText;
        // PasswordMode gives the stock level for market 6, so its Hong Kong commands take their
        // level directly.
        request.BuildMixedBody(isHK ? m_settings.HKPwdLevel : PasswordMode(market),
            request.IsOrderRequest() ? servers.order : servers.query, accounts, rows, blocks, writer, market, command);
    });
}

// ---- Requests that the caller carries -----------------------------------------------------------------------------

template <class Build>
int RIRObj::PrepareApi(int market, int command, TSApiPacket& packet, CString& result, CResultSet* set, Build build)
{
    if (!m_requests)
        return TSRUN_FAILURE;
    Run run(set);
    TSRequestRecord record;
    if (!DispatchCommand(m_supportFlags, market, command, run.requests)) {
        SetError(run.writer, UnknownCommand, 1);
    } else if (run.requests.size() != 1 || !run.requests.front()->IsOrderRequest()) {
        // A packet holds one body and RunByApi3 reads one answer, so several requests, or one that
        // is no order, cannot go this way.
        SetError(run.writer, BuildFailed, 1);
    } else {
        auto& request = *run.requests.front();
        try {
            packet.ApiName = request.GetApiName();
            Prepare(request);
            packet.Body = build(request, run.writer);
            // Read after the build; the packet brings the count to RunByApi3, whose new request
            // has not seen the rows.
            packet.RowCount = request.RowsSent;
            packet.Timeout = SelectTimeout(true, market, command, true);
            packet.BodyForLog = ReadableForm(packet.Body, request.HidesParameters());
            record.Body = packet.Body;
            record.BodyForLog = packet.BodyForLog;
            record.AllowEncryption = request.AllowsEncryption();
            if (!m_requests->BuildSocketRequest(record, packet.Headers, packet.Data)) {
                run.writer.SetCode(record.ErrorCode, 1);
                run.writer.SetErrCodeNumber(record.ErrorCode);
                run.writer.SetDescription(record.ErrorText);
            }
        } catch (...) {
            SetError(run.writer, BuildFailed, 1);
        }
    }
    // A code set by the build step counts as a failure too. On success result stays untouched,
    // since the outcome is known only after RunByApi3.
    if (!run.writer.GetCode())
        return TSRUN_SUCCESS;
    if (!run.requests.empty())
        LogRun("API", *run.requests.front(), record, packet.ApiName, run.writer, false);
    return run.Finish(result);
}

int RIRObj::RunByApi(int market, int command, const TSAccounts& accounts, const TSCARecord* ca, const TSRows& rows,
    const TSRowObjects* rowObjects, TSApiPacket& packet, CString& result, CResultSet* set)
{
    return PrepareApi(market, command, packet, result, set, [&](CXMLParser& request, CBrenFmt& writer) {
        request.SetRowObjects(rowObjects);
        return request.BuildForm(PasswordMode(market), accounts, ca, rows, writer);
    });
}

int RIRObj::RunByApi2(int market, int command, const CString& callerText, const TSAccounts& accounts,
    const TSRows& rows, const TSBlockMap* blocks, TSApiPacket& packet, CString& result, CResultSet* set)
{
    return PrepareApi(market, command, packet, result, set, [&](CXMLParser& request, CBrenFmt& writer) {
        request.CallerText = callerText;
        // There is no server address, because the caller does the sending; only the body is taken
        // from the request.
        request.BuildMixedBody(PasswordMode(market), "", accounts, rows, blocks, writer, market, command);
        return request.GetBodyText();
    });
}

int RIRObj::RunByApi3(int market, int command, TSApiPacket& packet, CString& result, CResultSet* set)
{
    if (!m_requests)
        return TSRUN_FAILURE;
    Run run(set);
    if (!DispatchCommand(m_supportFlags, market, command, run.requests)) {
        SetError(run.writer, UnknownCommand, 0);
        return run.Finish(result);
    }
    if (run.requests.size() != 1 || !run.requests.front()->IsOrderRequest()) {
        SetError(run.writer, BuildFailed, 0);
        return run.Finish(result);
    }
    auto& request = *run.requests.front();
    request.RowsSent = packet.RowCount;
    TSRequestRecord record;
    record.BodyForLog = packet.BodyForLog;
    record.Duration = packet.Duration;
    try {
        // By now the caller has to have put the reply's headers and bytes where the request's
        // were.
        if (!m_requests->DecodeReply(record, packet.Headers, packet.Data)) {
            run.hasFailed = true;
            run.writer.SetCode(record.ErrorCode);
            run.writer.SetErrCodeNumber(record.ErrorCode);
            run.writer.SetDescription(record.ErrorText);
            // The caller has already carried the order, so its fate is open. IsAction is not asked
            // here or in the handler below, because only order requests get this far.
            run.writer.SetUnclear();
        } else {
            run.hasFailed = !request.ProcessReply(record, run.writer);
        }
        if (run.hasFailed && !run.writer.GetCode())
            SetError(run.writer, SendFailed, 0);
    } catch (...) {
        SetError(run.writer, BuildFailed, 0);
        run.writer.SetUnclear();
        run.hasFailed = true;
    }
    LogRun("API", request, record, packet.ApiName, run.writer, run.hasFailed);
    return run.Finish(result);
}

}
