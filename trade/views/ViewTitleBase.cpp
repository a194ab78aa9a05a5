/*
 * Gives a trade page its title row, its account box and the cycle of its queries. StartQuery has
 * MakeRequest send the requests, RunRequest records them in m_requests, and each answer returns as
 * WM_REQUEST_ENDED to end in OnRequestResult or ShowFailure. StopQuery empties m_requests, so a
 * late answer finds no entry and is dropped. One timer limits the wait for answers and another
 * starts the next query. A query that falls due while the page is hidden is kept in m_isDue until
 * the page is painted.
 */
#include "trade/views/ViewTitleBase.h"

#include "libs/broker/GxObj.h"
#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Unasked.h"
#include "libs/text/Texts.h"
#include "libs/text/TimeUtil.h"
#include "platform/ctl/datetime.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT WM_REQUEST_ENDED = WM_USER + 0x139;
constexpr UINT_PTR QueryTimer = 1, AgainTimer = 2;
constexpr UINT QueryTimeoutMs = 60'000;

constexpr auto StripTopColor = ColorIndexQot { 6 }, TitleColor = ColorIndexQot { 7 };

CString DescribeFailure(const ITSResult& result)
{
    CString text;
    // The configuration may have its own text for a code; otherwise the code and the message of
    // the result are shown.
    if (!DealMgr()->GetConfigObject().XferErrorCode(result.GetResultCode(), &text))
        text.Format("%s:%s\n%s:%s", GetString(trade_text::Code), result.GetCodeText(), GetString(trade_text::Message),
            result.GetMsgText());
    return text;
}

}

IMPLEMENT_DYNCREATE(CViewStrategyTitleBase, CViewStrategyBaseFooter)

BEGIN_MESSAGE_MAP(CViewStrategyTitleBase, CViewStrategyBaseFooter)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_WM_SHOWWINDOW()
ON_WM_PAINT()
ON_WM_CTLCOLOR()
ON_CONTROL(CBN_SELCHANGE, AccountBox, OnAccountChosen)
ON_NOTIFY_RANGE(DTN_DROPDOWN, FromDate, ToDate, OnDateDropDown)
ON_MESSAGE(WM_REQUEST_ENDED, OnRequestEnded)
ON_MESSAGE(WM_TRADE_REQUERY, OnRequery)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

int CViewStrategyTitleBase::OnCreate(CREATESTRUCT* create)
{
    constexpr int TitleHeight = 20;
    if (CViewStrategyBaseFooter::OnCreate(create) == -1)
        return -1;
    // Not every template has an account box, so other methods test m_accountBox.m_hWnd before they
    // use it.
    if (GetDlgItem(AccountBox))
        m_accountBox.SubclassDlgItem(AccountBox, this);
    if (LOGFONT font {}; GetDlgItem(TitleText) && GetFont() && GetFont()->GetLogFont(&font)) {
        font.lfHeight = TitleHeight;
        font.lfWeight = FW_BOLD;
        // The control only borrows the font, which is why it is kept in a member.
        m_titleFont.CreateFontIndirect(&font);
        GetDlgItem(TitleText)->SetFont(&m_titleFont);
    }
    if (!IsIndicatorEnabled())
        HideTitleRow();
    return 0;
}

void CViewStrategyTitleBase::OnDestroy()
{
    // This needs the window to be still there: it kills timers, enables controls and cancels
    // requests that report to this window.
    StopQuery();
    CViewStrategyBaseFooter::OnDestroy();
}

void CViewStrategyTitleBase::OnInitialUpdate()
{
    if (auto* title = GetDlgItem(TitleText))
        title->SetWindowText(m_title);
    ApplyQueryDateRange();
    CViewStrategyBaseFooter::OnInitialUpdate();
}

// ---- The title row ------------------------------------------------------------------------------------------------

void CViewStrategyTitleBase::HideTitleRow()
{
    auto* title = GetDlgItem(TitleText);
    if (!title)
        return;
    title->ShowWindow(SW_HIDE);
    // All children move up by the height of the title: with a title 24 high, a control at 30 goes
    // to 6.
    int shift = CXTPWindowRect(title).Height();
    for (auto* child = GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT)) {
        CRect place = CXTPWindowRect(child);
        ScreenToClient(&place);
        child->SetWindowPos(nullptr, place.left, place.top - shift, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
}

void CViewStrategyTitleBase::PaintTitleStrip(CDC& dc, const CRect& strip)
{
    CXTPDrawHelpers::GradientFill(&dc, strip, GetColor(StripTopColor), GetColor(QotColorNeither), FALSE);
}

HBRUSH CViewStrategyTitleBase::OnCtlColor(CDC* dc, CWnd* control, UINT kind)
{
    if (!control || control->GetDlgCtrlID() != TitleText)
        return CViewStrategyBaseFooter::OnCtlColor(dc, control, kind);
    dc->SetTextColor(GetColor(TitleColor));
    dc->SetBkMode(TRANSPARENT);
    // The hollow brush leaves the background unpainted, so the strip shows behind the title text.
    return static_cast<HBRUSH>(GetStockObject(NULL_BRUSH));
}

void CViewStrategyTitleBase::ApplyQueryDateRange()
{
    auto* config = GetActiveConfigFace();
    // A missing configuration gives -1, which like 0 leaves the pickers without a new range.
    int months = config ? config->GetViewSettingValue(GetFooterID(), IActReportConfig::ViewMonths) : -1;
    if (months <= 0)
        return;
    SYSTEMTIME today {};
    GetLocalTime(&today);
    auto first = today;
    CTimeUtil::CalcMonthAgo(months, first);
    for (int id : { FromDate, ToDate }) {
        if (auto* picker = dynamic_cast<CDateTimeCtrl*>(GetDlgItem(id)))
            picker->SetRange({ first.wYear, first.wMonth, first.wDay }, { today.wYear, today.wMonth, today.wDay });
    }
}

void CViewStrategyTitleBase::OnDateDropDown(UINT, NMHDR*, LRESULT*)
{
    // The range ends today, so it is worked out afresh at each opening; a page left open past
    // midnight then offers the new day.
    ApplyQueryDateRange();
}

// ---- Accounts -----------------------------------------------------------------------------------------------------

void CViewStrategyTitleBase::EnableDeal(const char* tsid, BOOL enable)
{
    // This comes before the test for the account box, since a page without one can have requests
    // running too.
    if (!enable)
        StopQuery();
    if (!m_accountBox.m_hWnd)
        return;
    if (!enable) {
        m_accountBox.Clear();
        return ResetView();
    }
    m_accountBox.Show({ tsid, GetPlace().As(TradePlace::List), GetAccountKinds() });
    if (m_accountBox.IsEmpty())
        return;
    OnAccountSelected();
    // The query is posted, not called, so it starts after the present call has returned. While the
    // frame is opening the view, none is posted.
    if (m_queriesByItself && !(GetQotViewFace() && GetQotViewFace()->IsOpeningFromFrame()))
        PostMessage(WM_TRADE_REQUERY);
}

void CViewStrategyTitleBase::OnAccountChosen()
{
    StopQuery(); // its answer would be that of another account
    m_accountBox.OnChosen();
    OnAccountSelected();
}

LRESULT CViewStrategyTitleBase::OnTradeAction(WPARAM action, LPARAM)
{
    // The query is stopped only if the box really took over another choice.
    if (static_cast<int>(action) == ActionAccountChanged && m_accountBox.ShowChoice()) {
        StopQuery();
        OnAccountSelected();
    }
    return 0;
}

BOOL CViewStrategyTitleBase::SelectAccount(const CString& accountId)
{
    // An unknown account changes nothing, and a running query goes on.
    if (!m_accountBox.Find(accountId))
        return FALSE;
    m_accountBox.Select(accountId);
    OnAccountChosen();
    return TRUE;
}

void CViewStrategyTitleBase::SetQueryData(const CString& accountId, int queries)
{
    SelectAccount(accountId);
    if (queries)
        PostMessage(WM_TRADE_REQUERY);
}

void CViewStrategyTitleBase::SetQueryData(COrder* order)
{
    if (order)
        SetQueryData(order->account, TRUE);
}

// ---- The query ----------------------------------------------------------------------------------------------------

BOOL CViewStrategyTitleBase::StartQuery()
{
    // At most one batch of requests runs at a time.
    StopQuery();
    // Cleared before the attempt, so a query that can't start isn't tried again at every paint.
    m_isDue = false;
    // MakeRequest can fail after some requests have gone out; StopQuery cancels those and enables
    // the controls again.
    if (!MakeRequest() || m_requests.empty()) {
        StopQuery();
        return FALSE;
    }
    EnableQueryControls(FALSE);
    SetTimer(QueryTimer, QueryTimeoutMs);
    return TRUE;
}

BOOL CViewStrategyTitleBase::StartQueryForUser()
{
    // A failure that was already told may be told once more, because this time the user asked.
    m_hasToldFailure = false;
    return StartQuery();
}

void CViewStrategyTitleBase::StopQuery()
{
    // The member is emptied before the first Cancel, so an answer that arrives during the loop
    // finds nothing to handle.
    for (auto& [id, request] : std::exchange(m_requests, {}))
        request->Cancel();
    KillTimer(QueryTimer);
    // The planned repeat goes too, so whoever wants one must call AskAgainIn after StopQuery.
    KillTimer(AgainTimer);
    EnableQueryControls(TRUE);
}

bool CViewStrategyTitleBase::RunRequest(ITSRequest* request)
{
    auto* account = GetSelectedAccount();
    auto service = DealMgr()->GetTSObject();
    GXP_ACCOUNT_INFO info;
    // The steps depend on each other and the call goes out last. A failure at any of them records
    // nothing, so m_requests holds only requests that were really sent.
    if (!request || !account || !service
        || !DealMgr()->BuildRequestAccInfo(service, info, account->id, "5", account->kind)
        || request->SetAccountInfo(info) < 0
        || request->Call({ m_hWnd, WM_REQUEST_ENDED, static_cast<WPARAM>(request->GetID()), {} }) < 0)
        return false;
    m_requests[request->GetID()] = request;
    return true;
}

LRESULT CViewStrategyTitleBase::OnRequestEnded(WPARAM, LPARAM id)
{
    auto ended = m_requests.extract(static_cast<int>(id));
    if (!ended)
        return 1;
    // After the last answer this ends the time limit and enables the controls. It must stand
    // before the branches below, because it would kill the repeat timer they set.
    if (m_requests.empty())
        StopQuery();
    CComPtr<ITSResult> result;
    if (!ended.mapped()->GetResult(&result) || !result)
        ShowFailure(GetString(texts::NoResult), GetString(texts::NoResult));
    else if (result->GetResultCode() != 0)
        ShowFailure(DescribeFailure(*result), result->GetMsgText());
    else {
        m_retryPause.Reset();
        m_hasToldFailure = false;
        // Only the last answer of a batch plans a repeat, and only if the echo of a fill still has
        // a pause to give.
        if (m_requests.empty())
            AskAgainIn(m_fillEcho.GetNextMs());
        OnRequestResult(*result);
    }
    return 1;
}

void CViewStrategyTitleBase::ShowFailure(const CString& text, const CString& reason)
{
    WriteProgramLog(LogError, "CViewStrategyTitleBase CHECK_RESULT %s", text);
    AskAgainIn(m_retryPause.GetNextMs());
    OnRequestFailed(reason);
    // A run of failures is told once, until a query succeeds or the user starts one. While the top
    // window is disabled, as under a modal dialog, nothing is shown and the flag stays clear, so a
    // later failure can still be told.
    if (!m_hasToldFailure && GetTopLevelParent()->IsWindowEnabled()) {
        m_hasToldFailure = true;
        ShowUnasked(this, text, MB_ICONERROR);
    }
}

void CViewStrategyTitleBase::AskAgainIn(std::optional<UINT> pauseMs)
{
    // No pause means no repeat. Setting the timer again replaces the one that is running.
    if (pauseMs)
        SetTimer(AgainTimer, *pauseMs);
}

void CViewStrategyTitleBase::AskWhenSeen()
{
    // A visible page gets its query by message; for a hidden one the flag waits for OnPaint.
    m_isDue = true;
    if (IsWindowVisible())
        PostMessage(WM_TRADE_REQUERY);
}

void CViewStrategyTitleBase::OnTimer(UINT_PTR id)
{
    if (id == AgainTimer) {
        // Windows timers go on firing, so this one is killed to fire once.
        KillTimer(id);
        return AskWhenSeen();
    }
    if (id != QueryTimer)
        return CViewStrategyBaseFooter::OnTimer(id);
    // Stopping comes first, since ShowFailure sets the repeat timer that StopQuery would kill.
    StopQuery();
    ShowFailure(GetString(texts::TimedOut), GetString(texts::TimedOut));
}

// What it waits for is asked for again once it is seen.
void CViewStrategyTitleBase::OnShowWindow(BOOL isShown, UINT status)
{
    // A status other than 0 means that the message comes from a change of the parent or another
    // window, not from hiding this page.
    if (isShown || status != 0)
        return;
    // KillTimer tells whether a repeat was planned. Both signs must be read before StopQuery,
    // which wipes them out.
    m_isDue |= KillTimer(AgainTimer) || !m_requests.empty();
    StopQuery();
}

// Also the only sign that a window around it has been shown.
void CViewStrategyTitleBase::OnPaint()
{
    CViewStrategyBaseFooter::OnPaint();
    // StartQuery clears m_isDue, so the paints that follow don't start it again.
    if (m_isDue && IsWindowVisible())
        StartQuery();
}

LRESULT CViewStrategyTitleBase::OnRequery(WPARAM, LPARAM)
{
    return StartQuery();
}

void CViewStrategyTitleBase::ProcessTradeNotice(const GXP_NOTIFY* notice)
{
    auto isConcerned = [&](const AccInfo* account) { return account && notice->account == account->id; };
    // An account box without accounts leaves nothing to query, and a notice from another service
    // than the active one is ignored.
    if ((m_accountBox.m_hWnd && m_accountBox.IsEmpty()) || (notice && notice->tsid != DealMgr()->GetActServiceTSID()))
        return;
    // No notice, or one without an account, concerns every page. Otherwise it must name the
    // selected account or, when none is selected, one that the box knows.
    if (!notice || notice->account.IsEmpty() || isConcerned(GetSelectedAccount())
        || (!GetSelectedAccount() && m_accountBox.Find(notice->account))) {
        // The echo must start before the query, because OnRequestEnded takes from it the pause
        // until the next one.
        if (notice && notice->hasFill)
            m_fillEcho.Start();
        AskWhenSeen();
    }
}
