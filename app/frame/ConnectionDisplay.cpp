#include "app/frame/ConnectionDisplay.h"

#include "app/frame/manager/Connections.h"
#include "app/frame/manager/ProgramClock.h"
#include "app/frame/manager/Tray.h"
#include "app/frame/StatusBar.h"
#include "platform/text/time.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "services/LoginControl.h"
#include "services/LoginState.h"
#include "services/MgrMsg.h"
#include "services/QocMgr.h"

namespace {

constexpr UINT NoReportServerText = 38986;

int GetQuoteLight(int loginState)
{
    return loginState == StateConnected ? CQOStatusBar::LightConnected
        : loginState == StateConnecting ? CQOStatusBar::LightConnecting
                                        : CQOStatusBar::LightLost;
}

}

REGISTER_FEATURE(CConnectionDisplay, 1)

BEGIN_MESSAGE_MAP(CConnectionDisplay, CFrameFeature)
ON_MESSAGE(WM_TRADEMSG, OnReportChannel)
END_MESSAGE_MAP()

CQOStatusBar* CConnectionDisplay::GetStatusBar() const
{
    auto* status = dynamic_cast<CQOStatusBar*>(Frame().GetStatusBarWnd());
    return status && status->GetSafeHwnd() ? status : nullptr;
}

// A frame that is opened later finds the connections as they are.
void CConnectionDisplay::OnInitialLayout()
{
    if (FindFrameMgrFeature<CTray>()->HasReportIcon()) {
        GetStatusBar()->AddReportConnectionPane();
        GetStatusBar()->UpdateReportConnectionPane(&m_reportChannelState.emplace());
    }
    int quotes = IsLoggedIn() ? FindFrameMgrFeature<CConnections>()->GetQuoteStateShown() : -1;
    if (quotes >= 0)
        GetStatusBar()->SetConnectState(GetQuoteLight(quotes));
}

CString CConnectionDisplay::GetTitlePart() const
{
    enum : UINT { ReportsLabel = 37173, Off = 38991, Starting = 38992, On = 38993, QuotesLabel = 47393 };
    constexpr UINT TextOfLoginState[] = { Off, Starting, On, On, Starting, Off };
    auto describe = [](UINT label, UINT state) { return " [" + GetString(label) + " : " + GetString(state) + "]"; };
    auto* connections = FindFrameMgrFeature<CConnections>();
    auto state = static_cast<std::size_t>(connections ? connections->GetLoginStateShown() : 0);
    auto text = describe(QuotesLabel, state < std::size(TextOfLoginState) ? TextOfLoginState[state] : Off);
    auto reports = m_reportChannelState.value_or(0);
    return text + describe(ReportsLabel, reports == 0 ? Off : reports == 1 ? On : Starting);
}

void CConnectionDisplay::ShowClock(long long time)
{
    constexpr UINT DateText = 43777;
    auto* status = GetStatusBar();
    auto* pane = status ? status->FindPane(CQOStatusBar::ClockPane) : nullptr;
    if (!pane || !time)
        return;
    status->SetClock(time);
    CTime now(time);
    CString date;
    date.Format(DateText, now.GetYear(), now.GetMonth(), now.GetDay(), now.GetHour(), now.GetMinute(), now.GetSecond());
    pane->SetTooltip(date);
}

void CConnectionDisplay::OnLoginStateChanged(int state)
{
    using Bar = CQOStatusBar;
    Frame().GetFrameWnd().OnUpdateFrameTitle(TRUE);
    auto* connections = FindFrameMgrFeature<CConnections>();
    auto* status = GetStatusBar();
    if (!connections || !status)
        return;
    if (state == StateLoggedOut) {
        status->SetLoginState(Bar::LightLoggedOut);
        status->SetConnectState(Bar::LightCleared);
    } else if (state == StateLoggingIn) {
        status->SetLoginState(Bar::LightLoggingIn);
    } else if (state == StateLoggedIn) {
        status->SetLoginState(Bar::LightLoggedIn);
        FindFrameMgrFeature<CProgramClock>()->ServerTimeTick();
    } else {
        connections->SetConnectLogText(state, status->SetConnectState(GetQuoteLight(state)));
    }
}

LRESULT CConnectionDisplay::OnReportChannel(WPARAM kind, LPARAM state)
{
    constexpr LPARAM NoAnswer = 205;
    constexpr int ReportLog = 1;
    auto* manager = GetFrameMgr();
    if (kind != TradeMsgChannelState || !manager)
        return 0;
    auto text = GetStatusBar()->UpdateReportConnectionPane(&m_reportChannelState.emplace());
    Frame().GetFrameWnd().OnUpdateFrameTitle(TRUE);
    // Without a channel nobody is expected to answer.
    bool isSilent = state == NoAnswer && m_reportChannelState != 0;
    if (isSilent)
        text = GetString(NoReportServerText);
    if (manager->GetMainFrame(0) != &Frame()) // every frame hears of it
        return 0;
    if (!isSilent)
        FindFrameMgrFeature<CTray>()->ShowReportBalloon(*m_reportChannelState, text);
    FindFrameMgrFeature<CConnections>()->QueueNotice(ReportLog, text);
    return 0;
}
