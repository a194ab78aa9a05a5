#include "app/frame/FrameCommands.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "app/ShellCmd.h"
#include "libs/QOSProxy/QOSProxy.h"
#include "libs/RwProxy/RwProxy.h"
#include "libs/qoCommon/Common.h"
#include "pages/ChildViewWnd.h"
#include "pages/View.h"
#include "pages/XmlConfigMgr.h"
#include "services/LoginControl.h"
#include "shell/Messages.h"
#include "ui/ToolBar.h"
#include "util/Services.h"
#include "util/SysParam.h"

// Records behind these messages belong to their senders and are read during the call.

namespace {

constexpr UINT BusyText = 63000;

}

// ---- Panes --------------------------------------------------------------------------------------------------------

LRESULT CMainFrame::OnSetSymbol(WPARAM symbol, LPARAM)
{
    if (auto* view = GetActiveDocView())
        view->SendMessage(WM_PANE_SETSYMBOL, symbol);
    return 1;
}

LRESULT CMainFrame::OnListChanged(WPARAM parameter, LPARAM)
{
    auto* list = reinterpret_cast<const CListID*>(parameter);
    auto* view = GetActiveDocView();
    if (!list || !view)
        return 0;
    PassListToBars(0, *list);
    view->SendMessage(WM_PANE_LISTCHANGED, parameter);
    return 1;
}

LRESULT CMainFrame::OnShowTool(WPARAM tool, LPARAM flags)
{
    auto* view = GetActiveDocView();
    if (view && view->GetDocument()->GetKind() == LinkPage && view->GetContentWnd())
        view->GetContentWnd()->SendMessage(WM_PANE_SHOWTOOL, tool, flags);
    return 0;
}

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
    bool isGroupChange = kind == RWS_GroupChange && payload;
    if (kind == RWS_DirectoryChange || kind == RWS_NewsProviderChange)
        RebuildMenus();
    else if (isGroupChange) {
        auto& change = *reinterpret_cast<const RwGroupChange*>(payload);
        if (m_expandedGroups.contains(CString(FormatText("%d,%s", change.kind, change.groupId))))
            RebuildMenus();
    }
    for (auto* bar : GetToolBars())
        bar->SendMessage(WM_QUOTE_NOTIFY, kind, payload);
    return 0;
}

LRESULT CMainFrame::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind != QOS_Command || !payload)
        return 0;
    auto& command = *reinterpret_cast<const QosCommand*>(payload);
    enum State { LoggedOut = 0, LoggedIn = 2 };
    switch (command.command) {
    case QOSC_SymbolLists:
    case QOSC_UserLists:
    case QOSC_CloudLists:
        ResetListSelectors();
        break;
    case QOSC_State:
        if (int state = atoi(command.text); state == LoggedIn)
            OnLoggedIn();
        else if (state == LoggedOut)
            OnLoggedOut();
        break;
    case QOSC_Configuration:
        if (*command.text)
            RebuildMenus();
        break;
    case QOSC_TabFont:
        SendMessageToDescendants(WM_PANE_AFTERLOGIN, 0, 0, TRUE, TRUE);
        break;
    case QOSC_Colours:
        SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
        break;
    default:
        break;
    }
    return 0;
}

void CMainFrame::OnLoggedIn()
{
    m_isLoggedIn = true;
    if (auto* configuration = GetXmlConfigMgr())
        configuration->Reload();
    LoadFrameSettings();
    bool hasMenuBar = GetCommandBars()->GetMenuBar()->IsVisible();
    CreateMenuBar();
    GetCommandBars()->GetMenuBar()->SetVisible(hasMenuBar);
    RebuildMenus();
    ResetListSelectors();
    LoadBarLayout(); // the user's own
    RefreshWorkspaceTitles();
    LoadWorkspaceContent(true);
    OnUpdateFrameTitle(TRUE);
    RefreshCommandState();
    PostMessage(WM_FRAME_RESTORE, 3);
}

void CMainFrame::OnLoggedOut()
{
    if (!std::exchange(m_isLoggedIn, false))
        return;
    SaveBarLayout();
    SaveFrameSettings();
    m_documents.SaveAllModified();
    OnUpdateFrameTitle(TRUE);
    RefreshCommandState();
}

// Steps of coming back to what the user left.
LRESULT CMainFrame::OnRestore(WPARAM stage, LPARAM)
{
    enum Stage { HelpPane = 1, Bars = 2, Display = 3 };
    auto* parameters = Services().GetSysParam();
    if (stage == HelpPane) {
        if (auto* document = GetActiveDoc())
            m_panes->UpdateHelpPane(document->GetLinkUrl().GetAddress());
    } else if (stage == Bars && m_statusBar->GetItemState(m_workspace) == WorkQuotes) {
        SetFrameNumber(m_number);
        LoadFrameSettings();
        if (!LoadBarLayout())
            ShowDefaultBars();
        RecalcLayout();
    } else if (stage == Display)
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
        bool isBusy = manager && std::ranges::any_of(manager->GetFrames(), [](auto* frame) { return !frame->IsWindowEnabled(); });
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
        OpenUrlItem(request == ShowChart ? ChartItem : TrendItem, text);
        return 1;
    default:
        return 1;
    }
}
