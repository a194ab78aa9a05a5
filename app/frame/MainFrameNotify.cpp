#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "app/ShellCmd.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/DataSets.h"
#include "libs/program/Common.h"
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

constexpr UINT NoReportServerText = 38986;
constexpr UINT BusyText = 63000;

// The panes drop what they show of these exchanges.
void AnnounceExpiredExchanges(CFrameMgr& manager)
{
    auto* hub = GetStockMgr();
    if (!hub || !manager.HasExpiredProducts())
        return;
    manager.SetExpiredProducts(false);
    CUIntArray exchanges;
    SplitToIntArray(manager.GetExpiredProductList(), exchanges);
    for (auto exchange : exchanges) {
        auto id = static_cast<int16_t>(exchange);
        hub->SendMessage(WM_RW_NOTIFY, RWS_ExchChange, reinterpret_cast<LPARAM>(&id));
    }
}

}

// ---- Web pages ----------------------------------------------------------------------------------------------------

LRESULT CMainFrame::OnOpenAddress(WPARAM address, LPARAM)
{
    if (address)
        OpenMenuAddress(reinterpret_cast<const char*>(address));
    return 1;
}

LRESULT CMainFrame::OnOpenInBrowser(WPARAM parameter, LPARAM)
{
    CString address = parameter ? reinterpret_cast<const char*>(parameter) : "";
    if (address.IsEmpty())
        return 0;
    bool isSecure = address.Left(8).CompareNoCase("https://") == 0;
    int scheme = address.Find("://");
    OpenUrl((isSecure ? "ohttps://" : "ohttp://") + (scheme < 0 ? address : address.Mid(scheme + 3)));
    return 0;
}

// ---- Services -----------------------------------------------------------------------------------------------------

LRESULT CMainFrame::OnQuoteNotify(WPARAM kind, LPARAM payload)
{
    auto notify = DataNotify::FromMessage(kind, payload);
    if (kind == RWS_DirectoryChange || kind == RWS_NewsProviderChange) {
        if (auto* configuration = GetXmlConfigMgr())
            configuration->Reload();
        RebuildMenus();
    } else if (notify.GetInfoTable() == market::InfoSymbolKinds)
        ApplyWorkspaceColors(m_workspace);
    else if (auto* change = notify.AsGroupChange()) {
        if (m_expandedGroups.contains(CString(FormatText("%d,%s", change->kind, change->groupId))))
            RebuildMenus();
    } else if (kind != RWS_GropTypeChange)
        return 0; // ticks come by the thousand, and no bar wants them
    for (auto* bar : GetToolBars())
        bar->SendMessage(WM_RW_NOTIFY, kind, payload);
    return 0;
}

LRESULT CMainFrame::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind == QOS_Command && payload)
        OnLoginCommand(*reinterpret_cast<const QosCommand*>(payload));
    else if (kind == QOS_TradeService && payload && reinterpret_cast<const QosTSState*>(payload)->on)
        OnTradeServiceConnected();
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
        FollowActivePane();
        break;
    case QOSC_State:
        if (int state = atoi(command.text); state == StateLoggedIn)
            OnLoggedIn();
        else if (state == StateLoggedOut)
            OnLoggedOut();
        break;
    case QOSC_Configuration:
        if (*command.text)
            RebuildMenus();
        break;
    case QOSC_TabFont:
        OnTabFontNotice(atoi(command.text));
        break;
    case QOSC_Colors:
        SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
        break;
    default:
        break;
    }
}

LRESULT CMainFrame::OnReportChannel(WPARAM kind, LPARAM state)
{
    constexpr LPARAM NoAnswer = 205;
    constexpr int ReportLog = 1;
    auto* manager = GetAppFrameMgr();
    if (kind != TradeMsgChannelState || !manager)
        return 0;
    auto text = m_statusBar->UpdateReportConnectionPane(&m_reportChannelState.emplace());
    OnUpdateFrameTitle(TRUE);
    // Without a channel nobody is expected to answer.
    bool isSilent = state == NoAnswer && m_reportChannelState != 0;
    if (isSilent)
        text = GetString(NoReportServerText);
    if (manager->GetFrame(0) != this) // every frame hears of it
        return 0;
    if (!isSilent)
        manager->ShowReportBalloon(*m_reportChannelState, text);
    manager->QueueNotice(ReportLog, text);
    return 0;
}

void CMainFrame::OnTradeServiceConnected()
{
    CreateMenuBar();
    RebuildMenus();
}

void CMainFrame::OnLoggedIn()
{
    if (auto* configuration = GetXmlConfigMgr())
        configuration->Reload();
    // The login that follows a lost connection finds everything in its place.
    bool isNew = !std::exchange(m_isLoggedIn, true);
    if (isNew)
        LoadFrameSettings();
    CreateMenuBar();
    RebuildMenus();
    ReloadGroupBars();
    if (isNew) {
        m_viewTabs.clear();
        if (m_displayMode == Normal)
            RestoreBarLayout();
        m_features.Tell(&CFrameFeature::OnLogin);
        OpenWorkspaces();
        PostMessage(WM_FRAME_RESTORE, RestoreDisplayMode);
    }
    FollowActivePane();
    OnUpdateFrameTitle(TRUE);
    RefreshCommandUI();
    if (auto* manager = GetAppFrameMgr())
        AnnounceExpiredExchanges(*manager);
    RunPendingShellCmd(*this);
    if (!Services().GetSysParam()->LastPage)
        PostMessage(WM_FRAME_RESTORE, RestoreHelpPane);
}

void CMainFrame::OnLoggedOut()
{
    auto* manager = GetAppFrameMgr();
    // With expired products the user is logged in again at once.
    if (!m_isLoggedIn || (manager && manager->HasExpiredProducts()))
        return;
    m_isLoggedIn = false;
    CPreviewView::CloseIn(this); // it hides the bars, which would be saved so
    ClearPendingShellCmd();
    m_features.Tell(&CFrameFeature::OnLogout);
    StopCountdownTimer();
    m_settings.Save(GetSection(), "DispMode", m_displayMode);
    m_settings.Save(GetSection(), "LastWS", m_workspace);
    SetDisplayMode(Normal); // the way to the next login is in the menus
    SaveBarLayout();
    SaveFrameSettings();
    // Nothing stops a logout: "Cancel" for one page must not leave the others unsaved.
    for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
        if (auto* document = GetWorkspaceDoc(workspace))
            document->SaveModified();
    }
    SaveLastAddresses();
    OnUpdateFrameTitle(TRUE);
    RefreshCommandUI();
}

// Steps of coming back to what the user left.
LRESULT CMainFrame::OnRestore(WPARAM stage, LPARAM)
{
    auto* parameters = Services().GetSysParam();
    if (stage == RestoreHelpPane) {
        if (auto* document = GetActiveDoc())
            m_panes->UpdateHelpPane(document->GetLinkUrl().GetAddress());
    } else if (stage == RestoreBars && m_statusBar->GetItemState(m_workspace) == WorkQuotes) {
        SetFrameNumber(m_number);
        LoadFrameSettings();
        LoadCustomBars();
        RestoreBarLayout();
        RecalcLayout();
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
        bool isBusy = manager
            && std::ranges::any_of(manager->GetFrames(), [](auto* frame) { return !frame->IsWindowEnabled(); });
        if (isBusy)
            qoShowMessage(this, BusyText, MB_ICONEXCLAMATION);
        else
            SendMessage(WM_CLOSE);
        return 1;
    }
    case ShowTrend:
    case ShowTrendFromOutside:
    case ShowChart:
        if (!text)
            return 0;
        GetAppFrameMgr()->LeaveMiniMode();
        OpenUrlItem(request == ShowChart ? ChartItem : TrendItem, text);
        return 1;
    default:
        return 1;
    }
}
