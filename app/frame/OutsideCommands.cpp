#include "app/App.h"
#include "app/dialogs/AboutDlg.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/menus/FrameMenus.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/RwProxy.h"
#include "libs/spreadsheet/ExcelLink.h"
#include "libs/text/QoJSON.h"
#include "libs/text/Texts.h"
#include "libs/web/HtmlCtrl.h"
#include "libs/web/WebRequest.h"
#include "pages/pane/PaneCommands.h"
#include "pages/XmlConfig.h"
#include "services/ManagerCommands.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "shell/DesktopBrowser.h"
#include "shell/FrameCommands.h"
#include "shell/MenuHandler.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"

namespace {

constexpr UINT FuturesPassword = 6425, ReinstallCompanion = 6448; // offered by the firm's configuration alone
constexpr UINT MakerSiteText = 39999;
constexpr UINT BrokerSiteText = 39451;
constexpr UINT ReinstallQuestion = 64628;

// The login service hands each of them to the frame manager of the program that has its window.
struct ServiceWindow {
    UINT command;
    int call;
    UINT managerCommand;
};
constexpr ServiceWindow ServiceWindows[] = {
    { AlertSettings, QOSC_AlertSettings, manager_command::AlertSettings },
    { AlertHistory, QOSC_AlertHistory, manager_command::AlertHistory },
    { SystemNotices, QOSC_Notices, manager_command::Notices },
    { ConnectionStatus, QOSC_ConnectionStatus, manager_command::ConnectionStatus },
    { UserDetails, QOSC_UserDetails, manager_command::UserDetails },
    { ChangePassword, QOSC_ChangePassword, manager_command::ChangePassword },
};

CString GetJsonText(const CString& json, const char* name)
{
    auto root = ParseJson(json).value_or(Json::Value());
    return root.isObject() && root[name].isString() ? CString(root[name].asString()) : CString();
}

// The commands that lead out of the frame: to the login service's windows, to a browser, to a spreadsheet.
class COutsideCommands : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

private:
    void OnServiceWindow(UINT id);
    void OnUpdateServiceWindow(CCmdUI* command);
    void OnUpdateSymbolAlert(CCmdUI* command);
    void OnUpdateHongKong();
    void OnUpdateProgram();
    void OnFuturesPassword();
    void OnUpdateFuturesPassword(CCmdUI* command);
    void OnReinstallCompanion();
    void OnHelpContents();
    void OnUpdateHelpContents(CCmdUI* command);
    void OnAbout(UINT id);
    void OnWebSite(UINT id);
    void OnEmbeddedNews();
    void OnExportToSheet(UINT id);
    LRESULT OnOpenAddress(WPARAM address, LPARAM);
    LRESULT OnOpenInBrowser(WPARAM address, LPARAM);

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(COutsideCommands, 1)

BEGIN_MESSAGE_MAP(COutsideCommands, CFrameFeature)
ON_MESSAGE(WM_FRAME_OPENADDRESS, OnOpenAddress)
ON_MESSAGE(WM_HTML_OPENOUTSIDE, OnOpenInBrowser)
ON_COMMAND_RANGE(AlertSettings, ChangePassword, OnServiceWindow)
ON_UPDATE_COMMAND_UI_RANGE(AlertSettings, ChangePassword, OnUpdateServiceWindow)
ON_UPDATE_COMMAND_UI(CmdSymbolAlert, OnUpdateSymbolAlert)
ON_COMMAND(UpdateHongKong, OnUpdateHongKong)
ON_COMMAND(UpdateProgram, OnUpdateProgram)
ON_COMMAND(FuturesPassword, OnFuturesPassword)
ON_UPDATE_COMMAND_UI(FuturesPassword, OnUpdateFuturesPassword)
ON_COMMAND(ReinstallCompanion, OnReinstallCompanion)
ON_COMMAND(HelpContents, OnHelpContents)
ON_UPDATE_COMMAND_UI(HelpContents, OnUpdateHelpContents)
ON_COMMAND_RANGE(Agreement, Agreement, OnAbout)
ON_COMMAND_RANGE(AboutCommand, AboutCommand, OnAbout)
ON_COMMAND_RANGE(MakerSite, BrokerSite, OnWebSite)
ON_COMMAND(EmbeddedNews, OnEmbeddedNews)
ON_COMMAND_RANGE(QuotesToSheet, HistoryToSheet, OnExportToSheet)
ON_COMMAND_RANGE(IndustryToSheet, IndustryToSheet, OnExportToSheet)
END_MESSAGE_MAP()

void COutsideCommands::OnServiceWindow(UINT id)
{
    QOSCall("", -1, ServiceWindows[id - AlertSettings].call);
}

void COutsideCommands::OnUpdateServiceWindow(CCmdUI* command)
{
    auto* manager = GetAppFrameMgr();
    command->Enable(
        manager && IsCommandEnabled(*manager, ServiceWindows[command->m_nID - AlertSettings].managerCommand));
}

void COutsideCommands::OnUpdateSymbolAlert(CCmdUI* command)
{
    command->Enable(GetAppFrameMgr() && IsCommandEnabled(*GetAppFrameMgr(), manager_command::AlertSettings));
}

void COutsideCommands::OnUpdateHongKong()
{
    if (auto* quotes = GetMgrRw())
        quotes->SendUpdateList();
}

void COutsideCommands::OnUpdateProgram()
{
    QOSCall("", -1, QOSC_Update);
}

void COutsideCommands::OnFuturesPassword()
{
    GetAppFrameMgr()->SendMessage(WM_COMMAND, manager_command::FuturesPassword);
}

void COutsideCommands::OnUpdateFuturesPassword(CCmdUI* command)
{
    command->Enable(IsCommandEnabled(*GetAppFrameMgr(), manager_command::FuturesPassword));
}

void COutsideCommands::OnReinstallCompanion()
{
    if (ShowMessageBoxById(FrameWnd(), ReinstallQuestion, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES)
        QOSCall("", -1, QOSC_Companion);
}

void COutsideCommands::OnUpdateHelpContents(CCmdUI* command)
{
    command->Enable(IsCommandEnabled(*GetAppFrameMgr(), manager_command::Help));
}

void COutsideCommands::OnHelpContents()
{
    RwSymbolInfoToLog();
    GetApp().WinHelp(0);
}

// With Ctrl held, for those who edit the configuration: its menus are read again.
void COutsideCommands::OnAbout(UINT id)
{
    if (GetKeyState(VK_CONTROL) < 0) {
        TellHost(&IUserFilesHost::ReloadMainConfiguration);
        Frame().GetFeatures().Find<CFrameMenus>()->RebuildMenus();
    } else if (id == Agreement) {
        CAgreementDlg dialog(FrameWnd());
        Frame().RunModal(dialog);
    } else {
        CAboutDlg dialog(FrameWnd());
        Frame().RunModal(dialog);
    }
}

void COutsideCommands::OnWebSite(UINT id)
{
    ShowInDesktopBrowser(FrameWnd(), GetString(id == MakerSite ? MakerSiteText : BrokerSiteText));
}

// The news site lets the user in with a token that it gives for his session.
void COutsideCommands::OnEmbeddedNews()
{
    auto settings = AppValues().GetUserMacroValue("NewsEmbedAPI");
    auto getAddress = [&](const char* name) {
        auto address = GetJsonText(settings, name).MakeLower();
        address.Replace("[zolt.newsembed]", GetJsonText(settings, "NewsEmbed"));
        return address;
    };
    auto tokenAddress = getAddress("TokenAPI"), page = getAddress("TranferWeb");
    if (tokenAddress.IsEmpty() || page.IsEmpty())
        return;
    CString error;
    auto reply = CURLRespStrUtil::GetRespStr(
        FillAddress(tokenAddress, { AppValues().GetAppInfo("APPID") }), error, AppValues().GetUserMacroValue("RWKEY"));
    if (auto token = GetJsonText(reply, "data"); !token.IsEmpty())
        ShowTokenInDesktopBrowser(FrameWnd(), FillAddress(page, { token }));
    else
        WriteProgramLog(LogError, "The news site gave no token: %s", error);
}

void COutsideCommands::OnExportToSheet(UINT id)
{
    auto application = GetString(texts::SheetApplication), server = GetString(texts::SheetServer);
    if (id == QuotesToSheet)
        DDEQuote(application, server, Services().GetConfig()->GetUserDataFolder());
    else if (id == BarsToSheet)
        DDEKLine(application, server);
    else if (id == HistoryToSheet)
        DDEHist(application, server);
    else
        DDEMacroIndustry(application, server);
}

// ---- Web pages ----------------------------------------------------------------------------------------------------

LRESULT COutsideCommands::OnOpenAddress(WPARAM address, LPARAM)
{
    if (CString text = address ? reinterpret_cast<const char*>(address) : ""; !text.IsEmpty())
        Frame().OpenUrl(text);
    return 1;
}

// Not by its address opener, which would find commands inside a stranger's address.
LRESULT COutsideCommands::OnOpenInBrowser(WPARAM parameter, LPARAM)
{
    if (CString address = parameter ? reinterpret_cast<const char*>(parameter) : ""; !address.IsEmpty())
        ShowInDesktopBrowser(FrameWnd(), address.Find("://") < 0 ? "http://" + address : address);
    return 0;
}
