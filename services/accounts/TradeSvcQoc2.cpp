/*
 * Passes one trade service's accounts, trading dates and held symbols on to the login service
 * through the QOS calls. StartProcTradeData creates a hidden window, and that window's timers and
 * WM_TRADEREQUEST messages drive the rest. Holdings go round in a loop: MarkHoldingsDirty sets
 * flags, AskDirtyHoldings sends one request for the next flagged account, and OnRequestEnd gives
 * the answer to TakeHoldings before asking again. Dates have their own request and timer. m_asked
 * is the index of the account that the running request is for, so m_holdings may only be rebuilt
 * once that request is gone.
 */
#include "services/accounts/TradeSvcQoc2.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradingHours.h"
#include "platform/text/mbcs.h"
#include "services/accounts/TradingDates.h"
#include "util/ProgramLog.h"

namespace {

// An account's timer id is FirstAgainTimer plus its index in m_holdings, so index 2 has id 5; a
// new timer must go before this last one.
enum Timer : UINT_PTR { HoldingsTimer = 1, DatesTimer, FirstAgainTimer }; // the last for each account
constexpr UINT HoldingsPeriodMs = 30 * 60 * 1000;

void AddSymbol(std::vector<CString>& symbols, const CString& id)
{
    if (FindSymbol(id) && std::ranges::count(symbols, id) == 0)
        symbols.push_back(id);
}

// Null when the broker didn't tell.
std::optional<CString> ListHeldSymbols(ITSRequest& request)
{
    CComPtr<ITSResult> result;
    CComPtr<ITSResultHolding> stocks;
    CComPtr<ITSResultTFXQueryOI> positions;
    // Both parts must be there, or half a list would pass for the whole. An empty string, on the
    // other hand, is a proper answer: nothing is held.
    if (!request.GetResult(&result) || !GxPResult_Holdings(result, &stocks)
        || !GxPResult_TFXQueryOI(result, &positions))
        return {};
    std::vector<CString> symbols;
    for (auto& record : stocks->records) {
        COrder holding;
        holding.ImportStockHoldingRec(record);
        AddSymbol(symbols, holding.symbol);
    }
    for (auto& record : positions->records) {
        COrder position;
        position.ImportFutOptQueryOIData(record);
        AddSymbol(symbols, position.symbol);
        AddSymbol(symbols, position.leg2.symbol);
    }
    CString list;
    for (auto& symbol : symbols)
        list += (list.IsEmpty() ? "" : ",") + symbol;
    return list;
}

bool IsConcerned(const AccInfo& account, const GXP_NOTIFY& change)
{
    return (change.accountKind == 0 || change.accountKind == account.kind)
        && (change.account.IsEmpty() || change.account == account.id)
        && (change.uid.IsEmpty() || change.uid == account.uid);
}

}

BEGIN_MESSAGE_MAP(CTradeSvcQoc2, CWnd)
ON_WM_TIMER()
ON_MESSAGE(WM_TRADEREQUEST, OnRequestEnd)
END_MESSAGE_MAP()

CTradeSvcQoc2::CTradeSvcQoc2(ITSObject* service)
    : m_service(service)
{
    TSID(service->GetTSID());
    ServiceName(service->GetName());
}

CTradeSvcQoc2::~CTradeSvcQoc2()
{
    if (IsStarted())
        DestroyWindow();
}

// While others stay signed in, it is only told once more that the service is on: whoever hears of a logout forgets what
// its user has begun.
void CTradeSvcQoc2::StartProcTradeData()
{
    if (IsStarted())
        ForgetAccounts();
    else
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    for (auto& account : m_service->GetAccounts()) {
        QOS_ACCOUNTINFO info { .kind = account.kind };
        CopyFixed(info.accountId, account.id);
        CopyFixed(info.display, account.dispId);
        if (!QOSAddTSAccount(TSID(), &info))
            WriteProgramLog(LogError, "CTradeSvcQoc2::StartProcTradeData() QOSAddTSAccount fails.");
        if (DealMgr()->GetConfigObject().GetTradeBarType() == 0 && account.kind <= GX_ACCOUNT_OVERSEAS)
            m_holdings.push_back({ account });
    }
    PublishDates();
    if (!QOSSetTSStatus(TSID(), 1))
        WriteProgramLog(LogError, "CTradeSvcQoc2::StartProcTradeData() QOSSetTSStatus fail.");
    SetTimer(HoldingsTimer, HoldingsPeriodMs);
    AskDirtyHoldings();
    m_datesPause.Reset();
    if (!AreDatesKnown(TSID())) // those of the login were lost
        RequestDates();
}

void CTradeSvcQoc2::StopProcTradeData()
{
    if (!IsStarted())
        return;
    // The window goes first and takes its timers with it. m_dateRequest must be emptied too, as
    // RequestDates sends nothing while it is filled.
    DestroyWindow();
    ForgetAccounts();
    m_dateRequest.Release();
    if (!QOSSetTSStatus(TSID(), 0))
        WriteProgramLog(LogError, "CTradeSvcQoc2::StopProcTradeData() QOSSetTSStatus fail.");
}

void CTradeSvcQoc2::ForgetAccounts()
{
    if (m_holdingsRequest)
        m_holdingsRequest->Cancel();
    m_holdingsRequest.Release();
    m_holdings.clear();
    // A shorter list may follow, and AskDirtyHoldings takes m_next as an index just as it stands.
    m_next = 0;
    QOSClearTSAccount(TSID());
}

void CTradeSvcQoc2::PublishDates()
{
    auto now = m_service->GetServerTime();
    // 0 means no wait yet, which works because GetSecondsUntilDateCheck gives at least 1. The
    // shortest wait wins: of 3600, 42 and 900 seconds the timer gets 42.
    int wait = 0;
    for (int type : { GXP_DATE_STOCK, GXP_DATE_FUTOPT, GXP_DATE_OVERSEAS }) {
        auto known = m_service->GetTDate(type);
        if (!known || known->date <= 0)
            continue;
        int inForce = GetDateInForce(*known, now);
        if (!inForce) {
            WriteProgramLog(LogError,
                "CTradeSvcQoc2::SetTDate() date/dateNext/dateLast is invalid.date=%d dateNext=%d dateLast=%d",
                known->date, known->nextDate, known->lastDate);
            continue;
        }
        int seconds = GetSecondsUntilDateCheck(*known, now);
        wait = wait ? std::min(wait, seconds) : seconds;
        QOS_TDATE date { .date = GXP_TIME { inForce }.ToTime(), .last = GXP_TIME { known->lastDate }.ToTime() };
        if (!QOSSetTDate(TSID(), type, &date))
            WriteProgramLog(LogError, "CTradeSvcQoc2::SetTDate() QOSSetTDate fail.");
    }
    if (wait && IsStarted())
        SetTimer(DatesTimer, static_cast<UINT>(wait) * 1000);
}

void CTradeSvcQoc2::RequestDates()
{
    if (IsStarted() && !m_dateRequest && GxPRequest_TDate(m_service, &m_dateRequest))
        m_dateRequest->Call({ m_hWnd, WM_TRADEREQUEST });
}

void CTradeSvcQoc2::MarkHoldingsDirty(const GXP_NOTIFY& change)
{
    for (auto& holdings : m_holdings) {
        if (!IsConcerned(holdings.account, change))
            continue;
        holdings.isDirty = true;
        if (change.hasFill)
            holdings.fillEcho.Start();
    }
    AskDirtyHoldings();
}

// One account after the other: what the user is looking at needn't wait for those of all his customers.
void CTradeSvcQoc2::AskDirtyHoldings()
{
    // Starts where the last round stopped, so that an account which changes often can't hold up
    // the others: with three accounts and m_next at 2 it looks at 2, 0, 1. The loop ends once a
    // request is under way.
    for (std::size_t i = 0; i < m_holdings.size() && !m_holdingsRequest; ++i) {
        m_asked = m_next;
        m_next = (m_next + 1) % m_holdings.size();
        // The flag is cleared before the request is sent, so a change that comes in meanwhile sets
        // it again and leads to another request.
        if (!std::exchange(m_holdings[m_asked].isDirty, false))
            continue;
        GxPRequest_QueryHoldings(m_service, &m_holdingsRequest, { .isAutomatic = 1 });
        m_holdingsRequest->SetAccountInfo(m_holdings[m_asked].account);
        // After a negative result the request is finished here at once; TakeHoldings releases it,
        // which lets the loop go on to the next account.
        if (m_holdingsRequest->Call({ m_hWnd, WM_TRADEREQUEST }) < 0)
            TakeHoldings();
    }
}

void CTradeSvcQoc2::TakeHoldings()
{
    auto& holdings = m_holdings[m_asked];
    std::optional<UINT> nextMs;
    if (auto symbols = ListHeldSymbols(*m_holdingsRequest)) {
        // The exchange gives back the former symbols, so only a change is passed on. Before the
        // first answer they are nullopt, which differs even from an empty list, so that one is
        // told too.
        if (std::exchange(holdings.symbols, symbols) != symbols)
            QOSSetAccountHolding(TSID(), holdings.account.id, holdings.account.kind, *symbols);
        holdings.retryPause.Reset();
        nextMs = holdings.fillEcho.GetNextMs();
    } else {
        WriteProgramLog(LogError, "CHoldingHandler::Update() fail.");
        nextMs = holdings.retryPause.GetNextMs();
    }
    m_holdingsRequest.Release();
    if (nextMs)
        SetTimer(FirstAgainTimer + m_asked, *nextMs);
}

void CTradeSvcQoc2::OnTimer(UINT_PTR id)
{
    if (id == HoldingsTimer)
        return MarkHoldingsDirty({});
    // Timers other than HoldingsTimer fire once. The index is checked below because such a timer
    // may outlive the list it was set for when the accounts are read anew.
    KillTimer(id);
    if (id >= FirstAgainTimer) {
        if (auto index = id - FirstAgainTimer; index < m_holdings.size())
            m_holdings[index].isDirty = true;
        return AskDirtyHoldings();
    }
    PublishDates(); // a date changes on time even while the broker is silent
    RequestDates();
}

LRESULT CTradeSvcQoc2::OnRequestEnd(WPARAM, LPARAM)
{
    // Both requests send the same message, so IsBusy tells which has ended.
    if (m_dateRequest && !m_dateRequest->IsBusy()) {
        m_dateRequest.Release();
        PublishDates();
        // This replaces the time that PublishDates may just have set for DatesTimer.
        if (!AreDatesKnown(TSID()))
            SetTimer(DatesTimer, m_datesPause.GetNextMs());
    }
    if (m_holdingsRequest && !m_holdingsRequest->IsBusy())
        TakeHoldings();
    AskDirtyHoldings();
    return 0;
}
