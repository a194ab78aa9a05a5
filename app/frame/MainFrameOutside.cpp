/*
 * Handles commands whose result appears outside the frame's pages: windows of the login service,
 * help and about dialogs, web pages and spreadsheet links. The service commands share one table,
 * indexed by the distance of the command id from AlertSettings, so running a command and enabling
 * it read the same row. Site addresses come from string resources, while those for news come from
 * JSON in a user macro value, and a token has to be fetched before the news page can open.
 */
#include "app/App.h"
#include "app/dialogs/AboutDlg.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/MenuBuilder.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/RwProxy.h"
#include "libs/spreadsheet/ExcelLink.h"
#include "libs/text/QoJSON.h"
#include "libs/web/WebRequest.h"
#include "services/ManagerCommands.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "shell/DesktopBrowser.h"
#include "shell/FrameCommands.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"

// The commands that lead out of the frame: to the login service's windows, to a browser, to a spreadsheet.

namespace {

constexpr UINT MakerSiteText = 39999;
constexpr UINT BrokerSiteText = 39451;
constexpr UINT SheetApplicationText = 47300;
constexpr UINT SheetServerText = 10022;

// The login service hands each of them to the frame manager of the program that has its window.
struct ServiceWindow {
    UINT command;
    int call;
    UINT managerCommand;
};
// A row is found by id - AlertSettings, and the command column isn't searched. The rows must
// therefore follow the ids in unbroken order: the id one above AlertSettings reads index 1, which
// is the AlertHistory row.
constexpr ServiceWindow ServiceWindows[] = {
    { AlertSettings, QOSC_AlertSettings, manager_command::AlertSettings },
    { AlertHistory, QOSC_AlertHistory, manager_command::AlertHistory },
    { SystemNotices, QOSC_Notices, manager_command::Notices },
    { ConnectionStatus, QOSC_ConnectionStatus, manager_command::ConnectionStatus },
    { UserDetails, QOSC_UserDetails, manager_command::UserDetails },
    { ChangePassword, QOSC_ChangePassword, manager_command::ChangePassword },
};

// Returns an empty string for text that can't be parsed, a root that isn't an object and a value
// that is absent or not a string, so callers need just one test.
CString GetJsonText(const CString& json, const char* name)
{
    auto root = ParseJson(json).value_or(Json::Value());
    return root.isObject() && root[name].isString() ? CString(root[name].asString()) : CString();
}

}

void CMainFrame::OnServiceWindow(UINT id)
{
    QOSCall("", -1, ServiceWindows[id - AlertSettings].call);
}

void CMainFrame::OnUpdateServiceWindow(CCmdUI* command)
{
    // Without a frame manager the command is greyed.
    auto* manager = GetAppFrameMgr();
    command->Enable(
        manager && manager->IsCommandEnabled(ServiceWindows[command->m_nID - AlertSettings].managerCommand));
}

void CMainFrame::OnUpdateSymbolAlert(CCmdUI* command)
{
    // Asks for the same permission as the alert settings window, so the two commands are enabled
    // together.
    command->Enable(GetAppFrameMgr() && GetAppFrameMgr()->IsCommandEnabled(manager_command::AlertSettings));
}

void CMainFrame::OnUpdateHongKong()
{
    if (auto* quotes = GetMgrRw())
        quotes->SendUpdateList();
}

void CMainFrame::OnUpdateProgram()
{
    QOSCall("", -1, QOSC_Update);
}

void CMainFrame::OnUpdateHelpContents(CCmdUI* command)
{
    command->Enable(GetAppFrameMgr()->IsCommandEnabled(manager_command::Help));
}

void CMainFrame::OnHelpContents()
{
    RwSymbolInfoToLog(0);
    GetApp().WinHelp(0);
}

// With Ctrl held, for those who edit the configuration: its menus are read again.
void CMainFrame::OnAbout(UINT id)
{
    // GetKeyState returns a negative value while the key is down. Ctrl is tested before the id, so
    // it takes precedence for the agreement command too.
    if (GetKeyState(VK_CONTROL) < 0) {
        GetAppFrameMgr()->ReloadMainConfiguration();
        RebuildMenus();
    } else if (id == Agreement) {
        CAgreementDlg dialog(this);
        RunModal(dialog);
    } else {
        CAboutDlg dialog(this);
        RunModal(dialog);
    }
}

void CMainFrame::OnWebSite(UINT id)
{
    ShowInDesktopBrowser(this, GetString(id == MakerSite ? MakerSiteText : BrokerSiteText));
}

// The news site lets the user in with a token that it gives for his session.
void CMainFrame::OnEmbeddedNews()
{
    auto settings = AppValues().GetUserMacroValue("NewsEmbedAPI");
    auto getAddress = [&](const char* name) {
        // Lower-casing comes before the replacement, so the placeholder matches however it was
        // typed, and the inserted NewsEmbed text keeps its own case. With NewsEmbed "Host",
        // "[Zolt.NewsEmbed]/Token" becomes "Host/token".
        auto address = GetJsonText(settings, name).MakeLower();
        address.Replace("[zolt.newsembed]", GetJsonText(settings, "NewsEmbed"));
        return address;
    };
    auto tokenAddress = getAddress("TokenAPI"), page = getAddress("TranferWeb");
    // Without a page to show, a token would be of no use, so neither address may be empty.
    if (tokenAddress.IsEmpty() || page.IsEmpty())
        return;
    CString error;
    auto reply = CURLRespStrUtil::GetRespStr(
        FillAddress(tokenAddress, AppValues().GetAppInfo("APPID")), error, AppValues().GetUserMacroValue("RWKEY"));
    // A reply that isn't a JSON object with a string under "data" counts as no token and ends in
    // the log.
    if (auto token = GetJsonText(reply, "data"); !token.IsEmpty())
        ShowTokenInDesktopBrowser(this, FillAddress(page, token));
    else
        WriteProgramLog(LogError, "The news site gave no token: %s", error);
}

void CMainFrame::OnExportToSheet(UINT id)
{
    auto application = GetString(SheetApplicationText), server = GetString(SheetServerText);
    if (id == QuotesToSheet)
        DDEQuote(application, server, Services().GetConfig()->GetUserDataFolder());
    else if (id == BarsToSheet)
        DDEKLine(application, server);
    else if (id == HistoryToSheet)
        DDEHist(application, server);
    else
        DDEMacroIndustry(application, server);
}
