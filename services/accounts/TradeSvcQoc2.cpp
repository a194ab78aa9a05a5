#include "services/accounts/TradeSvcQoc2.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradingHours.h"
#include "platform/text/mbcs.h"
#include "services/accounts/TradingDates.h"
#include "util/ProgramLog.h"

namespace {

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
        AddSymbol(symbols, position.legSymbol);
    }
    CString list;
    for (auto& symbol : symbols)
        list += (list.IsEmpty() ? "" : ",") + symbol;
    return list;
}

void ForgetAccounts(const CString& tsid, const auto& accountHoldings)
{
    for (auto& holdings : accountHoldings) {
        if (holdings.request)
            holdings.request->Cancel();
    }
    QOSClearTSAccount(tsid);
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
        ForgetAccounts(TSID(), std::exchange(m_holdings, {}));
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
    DestroyWindow();
    ForgetAccounts(TSID(), std::exchange(m_holdings, {}));
    m_dateRequest.Release();
    if (!QOSSetTSStatus(TSID(), 0))
        WriteProgramLog(LogError, "CTradeSvcQoc2::StopProcTradeData() QOSSetTSStatus fail.");
}

void CTradeSvcQoc2::PublishDates()
{
    auto now = m_service->GetServerTime();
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

void CTradeSvcQoc2::MarkHoldingsDirty(int accountKind, bool hasFill)
{
    for (auto& holdings : m_holdings) {
        if (accountKind != 0 && accountKind != holdings.account.kind)
            continue;
        holdings.isDirty = true;
        if (hasFill)
            holdings.fillEcho.Start();
    }
    AskDirtyHoldings();
}

void CTradeSvcQoc2::AskDirtyHoldings()
{
    for (auto& holdings : m_holdings) {
        if (holdings.request || !std::exchange(holdings.isDirty, false))
            continue;
        GxPRequest_QueryHoldings(m_service, &holdings.request, { .isAutomatic = 1 });
        holdings.request->SetAccountInfo(holdings.account);
        holdings.request->Call({ m_hWnd, WM_TRADEREQUEST });
    }
}

void CTradeSvcQoc2::TakeHoldings(Holdings& holdings)
{
    std::optional<UINT> nextMs;
    if (auto symbols = ListHeldSymbols(*holdings.request)) {
        if (std::exchange(holdings.symbols, symbols) != symbols)
            QOSSetAccountHolding(TSID(), holdings.account.id, holdings.account.kind, *symbols);
        holdings.retryPause.Reset();
        nextMs = holdings.fillEcho.GetNextMs();
    } else {
        WriteProgramLog(LogError, "CHoldingHandler::Update() fail.");
        nextMs = holdings.retryPause.GetNextMs();
    }
    holdings.request.Release();
    if (nextMs)
        SetTimer(FirstAgainTimer + static_cast<UINT_PTR>(&holdings - m_holdings.data()), *nextMs);
}

void CTradeSvcQoc2::OnTimer(UINT_PTR id)
{
    if (id == HoldingsTimer)
        return MarkHoldingsDirty(0);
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
    if (m_dateRequest && !m_dateRequest->IsBusy()) {
        m_dateRequest.Release();
        PublishDates();
        if (!AreDatesKnown(TSID()))
            SetTimer(DatesTimer, m_datesPause.GetNextMs());
    }
    for (auto& holdings : m_holdings) {
        if (holdings.request && !holdings.request->IsBusy())
            TakeHoldings(holdings);
    }
    AskDirtyHoldings();
    return 0;
}
