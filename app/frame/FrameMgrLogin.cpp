#include "app/App.h"
#include "app/dialogs/CheckComponentDlg.h"
#include "app/dialogs/RefreshDlg.h"
#include "app/dialogs/RefreshSysFirstDlg.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/LoginWindows.h"
#include "app/frame/MainFrame.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/RwProxy.h"
#include "pages/XmlConfigMgr.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/ManagerCommands.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "util/DialogParts.h"
#include "util/DimmedColors.h"

// What the frame manager shows of the login and its connections, and what it does after a login.

namespace {

constexpr UINT LogoutCaption = 37030;
constexpr UINT LoginLink = 37067;
constexpr UINT ExpiryCaption = 63756;
constexpr UINT LinkIcon = 6546;

}

// ---- Windows ------------------------------------------------------------------------------------------------------

bool CFrameMgr::ShowLoginWindow(UINT command)
{
    auto show = [this](CDialog& dialog) { return ShowModelessDialog(&dialog, dialog.GetTemplateId()); };
    if (!m_loginWindows)
        return false;
    switch (command) {
    case manager_command::ConnectionStatus:
        show(m_loginWindows->status);
        RwSymbolInfoToLog(0);
        return true;
    case manager_command::UserDetails:
        if (show(m_loginWindows->userInfo))
            m_loginWindows->userInfo.Refresh();
        return true;
    case manager_command::ShowQuoteLog:
    case manager_command::ShowReportLog:
        show(m_loginWindows->logs[command == manager_command::ShowQuoteLog ? QuoteLog : ReportLog]);
        return true;
    case manager_command::HistorySchedule:
        show(m_loginWindows->schedule);
        return true;
    default:
        return false;
    }
}

bool CFrameMgr::CanShowLoginWindow(UINT command) const
{
    if (command == manager_command::UserDetails || command == manager_command::HistorySchedule)
        return GetLoginStateShown() != StateLoggedOut;
    return command == manager_command::ConnectionStatus || command == manager_command::ShowQuoteLog
        || command == manager_command::ShowReportLog;
}

void CFrameMgr::ShowStateInLoginWindows(int state)
{
    if (!m_loginWindows)
        return;
    UpdateCommStatusState(state);
    auto& schedule = m_loginWindows->schedule;
    if (state == StateLoggingIn) {
        m_loginWindows->notice.Close(); // of the last logout
    } else if (state == StateLoggedIn) {
        schedule.SetJobs(ReadHistJobs(GetXmlConfigMgr()->GetSchedules()));
    } else if (state == StateConnected) {
        schedule.StartScheduler();
    } else if (state == StateLoggedOut) {
        schedule.StopScheduler();
        schedule.PostMessage(WM_COMMAND, IDCANCEL);
    }
}

void CFrameMgr::SetConnStatus(int code)
{
    m_connStatus = code;
    bool isLive = !IsLostCode(code) && (IsConnectedCode(code) || m_hasLiveQuotes);
    if (std::exchange(m_hasLiveQuotes, isLive) == isLive)
        return;
    DimColors(!isLive);
    for (auto* frame : m_frames)
        frame->ApplyWorkspaceColors(frame->GetCurrentWorkspace());
    RefreshColors();
}

void CFrameMgr::UpdateCommStatusState(int state)
{
    if (m_loginWindows)
        m_loginWindows->status.SetConnStatus(state, GetLoginStateText(state));
}

void CFrameMgr::QueueNotice(int log, const CString& text, int)
{
    CommLogItem item { log ? ReportLog : QuoteLog, COleDateTime::GetCurrentTime(), text };
    AppendCommLog(item);
    if (m_loginWindows)
        m_loginWindows->logs[item.kind].AddItems({ &item, 1 });
}

// ---- Notices ------------------------------------------------------------------------------------------------------

bool CFrameMgr::MayShowPopup() const
{
    return m_loginWindows && GetLoginSetting()->ShowPopup
        && std::ranges::none_of(m_frames, [](auto* frame) { return frame->IsDispMode2(); });
}

void CFrameMgr::ShowLogoutNotice(const CString& text)
{
    QueueNotice(QuoteLog, text);
    if (!MayShowPopup())
        return;
    auto logIn = [this] {
        if (GetLoginStateShown() == StateLoggedOut)
            PostMessage(WM_COMMAND, manager_command::Login);
    };
    m_loginWindows->notice.ShowNotice({ GetString(LogoutCaption), text, GetString(LoginLink), LinkIcon, logIn }, this);
}

// ---- After a login ------------------------------------------------------------------------------------------------

bool CFrameMgr::RunFirstRefresh(CWnd* owner)
{
    CRefreshSysFirstDlg dialog(owner);
    if (RunModal(&dialog) != IDOK)
        return false;
    CCheckComponentDlg components(owner);
    RunModal(&components);
    return true;
}

void CFrameMgr::RunRefreshDialog(CWnd* owner)
{
    CSingleDBChecker checker;
    if (!checker.Check(owner))
        return;
    auto* frame = GetMainFrameOf(owner);
    CRefreshDlg dialog(frame ? frame->GetWnd() : nullptr);
    RunModal(&dialog);
}

void CFrameMgr::UpdateAppInitState()
{
    GetApp().UpdateAppInitState();
}
void CFrameMgr::LoadServerSettings()
{
    AppValues().LoadServerSetting("UIFUNC");
}

void CFrameMgr::LoadProductCatalogue()
{
    auto text = GetLoginSetting()->ServiceCatalog();
    m_catalogue.Load(text);
    if (text.IsEmpty())
        return;
    RemindExpiringProducts();
    CheckExpiredProducts();
}

void CFrameMgr::RemindExpiringProducts()
{
    auto entitlements = GetEntitlements(EntitlementKind::Exchange);
    std::ranges::copy(GetEntitlements(EntitlementKind::News), std::back_inserter(entitlements));
    auto lines = DescribeExpiring(m_catalogue.FindExpiring(entitlements, CTime(GetServerTime(TRUE))));
    if (!lines.IsEmpty() && MayShowPopup())
        m_loginWindows->expiry.ShowNotice({ GetString(ExpiryCaption), lines }, this);
}

// The login service takes back what has run out only with a new login.
void CFrameMgr::CheckExpiredProducts()
{
    CTime now(GetServerTime(TRUE));
    auto exchanges = FindExpired(GetEntitlements(EntitlementKind::Exchange), now);
    if (exchanges.empty() && FindExpired(GetEntitlements(EntitlementKind::News), now).empty())
        return;
    m_hasExpiredProducts = true;
    m_expiredProducts.Empty();
    for (auto& id : exchanges)
        m_expiredProducts += (m_expiredProducts.IsEmpty() ? "" : ",") + id;
    GetMgrQos()->ReLogin();
}
