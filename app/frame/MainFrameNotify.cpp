/*
 * Receives what services and other windows send to the frame: quote notices, login notices,
 * restore steps and requests. OnLoginNotify passes commands to OnLoginCommand, which calls
 * OnLoggedIn or OnLoggedOut when the state changes. m_isLoggedIn tells a new login from a
 * reconnect and lets a logout run once. Work that should wait until the current call has returned
 * is posted as WM_FRAME_RESTORE and comes back through OnRestore; logout writes the display mode
 * that a later login reads there.
 */
#include "app/frame/bars/FrameBars.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/manager/LoginSession.h"
#include "app/frame/menus/FrameMenus.h"
#include "app/frame/StatusBar.h"
#include "app/ShellCmd.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/DataSets.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/quotes/RwProxy.h"
#include "pages/XmlConfigMgr.h"
#include "platform/doc/print.h"
#include "services/LoginControl.h"
#include "services/LoginState.h"
#include "services/MgrMsg.h"
#include "services/StockMgr.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "ui/ToolBar.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/TextLists.h"

// Records behind these messages belong to their senders and are read during the call.

namespace {

constexpr UINT BusyText = 63000;

// The panes drop what they show of these exchanges.
void AnnounceExpiredExchanges(CLoginSession& session)
{
    auto* hub = GetSymbolHub();
    if (!hub || !session.HasExpiredProducts())
        return;
    // The flag goes down before the messages are sent, so the same list is announced once.
    // OnLoggedOut reads this flag too, so it has to stay up until the new login gets here.
    session.SetExpiredProducts(false);
    CUIntArray exchanges;
    SplitToIntArray(session.GetExpiredProductList(), exchanges);
    for (auto exchange : exchanges) {
        auto id = static_cast<int16_t>(exchange);
        // The address of a local works because SendMessage returns only after the receiver is
        // done; PostMessage would leave a dangling pointer.
        hub->SendMessage(WM_RW_NOTIFY, RWS_ExchChange, reinterpret_cast<LPARAM>(&id));
    }
}

}

// ---- Services -----------------------------------------------------------------------------------------------------

LRESULT CMainFrame::OnQuoteNotify(WPARAM kind, LPARAM payload)
{
    auto notify = DataNotify::FromMessage(kind, payload);
    if (kind == RWS_DirectoryChange || kind == RWS_NewsProviderChange) {
        if (auto* configuration = GetXmlConfigMgr())
            configuration->Reload();
        Menus().RebuildMenus();
    } else if (notify.GetInfoTable() == market::InfoSymbolKinds)
        ApplyWorkspaceColors(m_workspace);
    else if (auto* change = notify.AsGroupChange()) {
        // A group change rebuilds the menus only if they show that group, yet it reaches the tool
        // bars either way.
        if (Menus().ShowsGroup(change->kind, change->groupId))
            Menus().RebuildMenus();
    } else if (kind != RWS_GropTypeChange)
        return 0; // ticks come by the thousand, and no bar wants them
    for (auto* bar : Bars().GetToolBars())
        bar->SendMessage(WM_RW_NOTIFY, kind, payload);
    return 0;
}

LRESULT CMainFrame::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind == QOS_Command && payload)
        OnLoginCommand(*reinterpret_cast<const QosCommand*>(payload));
    else if (kind == QOS_TradeService && payload && reinterpret_cast<const QosTSState*>(payload)->on)
        Menus().ShowForUser();
    if (kind == QOS_Holding || kind == QOS_TradeService) // the holdings are offered only while there are some
        ReloadGroupBars();
    return 0;
}

void CMainFrame::OnLoginCommand(const QosCommand& command)
{
    switch (command.command) {
    case QOSC_SymbolLists:
    case QOSC_UserLists:
    case QOSC_CloudLists:
        ReloadGroupBars();
        ShowActiveList();
        break;
    case QOSC_State:
        if (int state = atoi(command.text); state == StateLoggedIn)
            OnLoggedIn();
        else if (state == StateLoggedOut)
            OnLoggedOut();
        break;
    case QOSC_Configuration:
        if (*command.text)
            Menus().RebuildMenus();
        break;
    default:
        break;
    }
}

void CMainFrame::OnLoggedIn()
{
    if (auto* configuration = GetXmlConfigMgr())
        configuration->Reload();
    // The login that follows a lost connection finds everything in its place.
    bool isNew = !std::exchange(m_isLoggedIn, true);
    // The exchange above sets m_isLoggedIn and yields its old value: after a reconnect isNew is
    // false, and settings, bar layout and workspaces stay as they are.
    if (isNew)
        LoadFrameSettings();
    Menus().ShowForUser();
    ReloadGroupBars();
    if (isNew) {
        if (m_displayMode == Normal)
            Bars().RestoreBarLayout();
        m_features.Tell(&CFrameFeature::OnLogin);
        OpenWorkspaces();
        // Posted, so the display mode changes after the rest of the login is finished.
        PostMessage(WM_FRAME_RESTORE, RestoreDisplayMode);
    }
    FollowActivePane();
    OnUpdateFrameTitle(TRUE);
    RefreshCommandUI();
    if (auto* session = FindFrameMgrFeature<CLoginSession>())
        AnnounceExpiredExchanges(*session);
    RunPendingShellCmd(*this);
    if (!Services().GetSysParam()->LastPage)
        PostMessage(WM_FRAME_RESTORE, RestoreHelpPane);
}

void CMainFrame::OnLoggedOut()
{
    auto* session = FindFrameMgrFeature<CLoginSession>();
    // With expired products the user is logged in again at once.
    if (!m_isLoggedIn || (session && session->HasExpiredProducts()))
        return;
    m_isLoggedIn = false;
    CPreviewView::CloseIn(this); // it hides the bars, which would be saved so
    ClearPendingShellCmd();
    m_features.Tell(&CFrameFeature::OnLogout);
    StopCountdownTimer();
    // Mode and workspace are written before SetDisplayMode changes the mode; afterwards Normal
    // would be stored every time. The bar layout is saved after that change, because OnLoggedIn
    // restores it in Normal mode only.
    m_settings.Save(GetSection(), "DispMode", m_displayMode);
    m_settings.Save(GetSection(), "LastWS", m_workspace);
    SetDisplayMode(Normal); // the way to the next login is in the menus
    Bars().SaveBarLayout();
    SaveFrameSettings();
    // Nothing stops a logout: a page for which the user cancels is saved, since the next one may be somebody else.
    for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
        if (auto* document = GetWorkspaceDoc(workspace); document && !document->SaveModified())
            document->SaveUnasked();
    }
    SaveLastAddresses();
    OnUpdateFrameTitle(TRUE);
    RefreshCommandUI();
}

// Steps of coming back to what the user left.
LRESULT CMainFrame::OnRestore(WPARAM stage, LPARAM)
{
    auto* parameters = Services().GetSysParam();
    // The stored display mode is used only if LastTVMode is set; otherwise mode 0 is chosen. A
    // stage that fits no branch does nothing and still returns 1.
    if (stage == RestoreHelpPane)
        FollowDocument();
    else if (stage == RestoreBars && m_statusBar->GetItemState(m_workspace) == WorkQuotes) {
        SetFrameNumber(m_number);
        LoadFrameSettings();
        Bars().RestoreBarLayout();
    } else if (stage == RestoreDisplayMode)
        SetDisplayMode(parameters && parameters->LastTVMode ? m_settings.Load(GetSection(), "DispMode", 0) : 0);
    return 1;
}

LRESULT CMainFrame::OnFrameRequest(WPARAM request, LPARAM parameter)
{
    enum Request { Close = 0, ShowTrend = 4, ShowChart = 7, ShowTrendFromOutside = 10 };
    constexpr int TrendItem = 51, ChartItem = 52;
    auto* text = reinterpret_cast<const char*>(parameter);
    switch (request) {
    case Close: {
        auto* manager = GetAppFrameMgr();
        // A modal dialog disables its owner, so a disabled frame means that one is still open.
        // Closing would pull the window away beneath it, and a message is shown instead.
        bool isBusy = manager
            && std::ranges::any_of(manager->GetFrames(), [](auto* frame) { return !frame->IsWindowEnabled(); });
        if (isBusy)
            ShowUnasked(this, GetString(BusyText), MB_ICONEXCLAMATION);
        else
            SendMessage(WM_CLOSE);
        return 1;
    }
    case ShowTrend:
    case ShowTrendFromOutside:
    case ShowChart:
        if (!text)
            return 0;
        GetAppFrameMgr()->LeaveMiniMode(this);
        // OpenUrlItem copies the text and posts the command, so the sender's buffer is needed only
        // during this call. Items 51 and 52 match the codes of its table for TrendPage and
        // ChartPage.
        OpenUrlItem(request == ShowChart ? ChartItem : TrendItem, text);
        return 1;
    default:
        return 1;
    }
}
