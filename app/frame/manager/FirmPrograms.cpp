#include "app/frame/manager/FirmPrograms.h"

#include "app/App.h"
#include "app/frame/LoginWindows.h"
#include "app/frame/manager/Connections.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "libs/web/QocUtil.h"
#include "platform/file/path.h"
#include "platform/sys/process.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "platform/win/menu.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/ManagerCommands.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "shell/LinkUrl.h"
#include "util/Installer.h"
#include "util/ProgramLog.h"
#include "util/Values.h"

#include <unistd.h>

namespace {

enum : UINT {
    NewestVersionText = 37028,
    NoRightText = 37035,
    RestartText = 37036,
    FirstUpdateLink = 37039, // plus the state of the download
    AskInstallText = 37043,
    VersionErrorText = 37068,
};
constexpr UINT FirstUpdateIcon = 6546; // plus the state of the download

// What the login service says of them, a line each.
CString TakeOffers(CAppMenuMap& programs)
{
    CString descriptions;
    for (auto& program : programs.GetPrograms()) {
        auto update = GetMgrQos()->GetUpdateInfo(program.id);
        if (!update)
            continue;
        program.OfferUpdate(update->version, update->language, update->address);
        if (program.HasUpdate() && !update->description.IsEmpty())
            descriptions += (descriptions.IsEmpty() ? "" : "\r\n") + update->description;
    }
    return descriptions;
}

// The one whose download has come furthest; null without any offer.
CAppMenuItem* FindUpdate(CAppMenuMap& programs)
{
    CAppMenuItem* found = nullptr;
    for (auto& program : programs.GetPrograms()) {
        if (program.HasUpdate() && (!found || program.upgrade.state > found->upgrade.state))
            found = &program;
    }
    return found;
}

constexpr UINT FirstAppHelp = CAppMenuMap::FirstCommand - CAppMenuMap::HelpOffset;
constexpr UINT LastAppHelp = CAppMenuMap::LastCommand - CAppMenuMap::HelpOffset;
constexpr UINT ProgramsPlaceholder = CAppMenuMap::FirstCommand;

// A program of its own, which an installation may bring.
CString GetLogCourier()
{
    return FindInstalledFile("LogCourier");
}

bool HasHelp(const CString& applicationId)
{
    return IsLoggedIn() && !GetUserItem(UserItem::HelpAddress, applicationId).IsEmpty();
}
}

REGISTER_FEATURE(CFirmPrograms)

BEGIN_MESSAGE_MAP(CFirmPrograms, CFrameMgrFeature)
ON_COMMAND_RANGE(CAppMenuMap::FirstCommand, CAppMenuMap::LastCommand, LaunchApplication)
ON_UPDATE_COMMAND_UI_RANGE(CAppMenuMap::FirstCommand, CAppMenuMap::LastCommand, OnUpdateProgram)
ON_COMMAND_RANGE(FirstAppHelp, LastAppHelp, ShowHelpOfCommand)
ON_UPDATE_COMMAND_UI_RANGE(FirstAppHelp, LastAppHelp, OnUpdateHelp)
ON_COMMAND_RANGE(manager_command::Help, manager_command::Help, ShowHelpOfCommand)
ON_UPDATE_COMMAND_UI(manager_command::Help, OnUpdateHelp)
ON_COMMAND(manager_command::SendUsageLog, SendUsageLog)
ON_UPDATE_COMMAND_UI(manager_command::SendUsageLog, OnUpdateUsageLog)
END_MESSAGE_MAP()

CConnections& CFirmPrograms::Connections() const
{
    return *Manager().GetFeatures().Find<CConnections>();
}

LoginWindows* CFirmPrograms::Windows() const
{
    return Connections().GetWindows();
}

// The firm's other programs can be started from here, and each has its own help.
void CFirmPrograms::AddToTrayMenu(CMenu& menu)
{
    CString caption, help;
    menu.GetMenuString(ProgramsPlaceholder, caption, MF_BYCOMMAND);
    menu.GetMenuString(manager_command::Help, help, MF_BYCOMMAND);
    menu.DeleteMenu(ProgramsPlaceholder, MF_BYCOMMAND);
    auto& programs = m_programs.GetPrograms();
    if (std::ranges::none_of(programs, &CAppMenuItem::command))
        return;
    CMenu starts;
    starts.CreatePopupMenu();
    auto getHelpCaption = [&](const CString& name) { return help + " " + EscapeMenuText(name); };
    for (auto& program : programs) {
        if (!program.command)
            continue;
        starts.AppendMenu(MF_STRING, program.command, EscapeMenuText(program.name));
        menu.InsertMenu(manager_command::Help, MF_BYCOMMAND, program.command - CAppMenuMap::HelpOffset,
            getHelpCaption(program.name));
    }
    menu.ModifyMenu(
        manager_command::Help, MF_BYCOMMAND, manager_command::Help, getHelpCaption(AppValues().Identity().name));
    menu.InsertMenu(0, MF_BYPOSITION | MF_POPUP, reinterpret_cast<UINT_PTR>(starts.Detach()), caption);
}

// ---- Starting them, and their help --------------------------------------------------------------------------------

void CFirmPrograms::LaunchApplication(UINT id)
{
    auto* item = m_programs.Find(id);
    bool isStarted = false;
    if (item && item->executable.IsEmpty())
        Manager().ShowAppMessage(FormatText("Error Command %s(%d)!", item->name, id), nullptr, MB_OK);
    else if (item)
        isStarted = QOSWinExec(AppValues().Identity().id, item->executable, "") != 0;
    if (isStarted)
        return;
    CString text;
    text.Format(texts::LaunchFailed, item ? item->name : CString());
    Manager().ShowAppMessage(text, nullptr, MB_OK);
}

bool CFirmPrograms::ShowAppHelp(const CString& applicationId)
{
    CLinkUrl link;
    auto* frame = Manager().GetActiveMainFrame();
    return frame && link.Parse(AppValues().ReplaceUrlMacros(GetUserItem(UserItem::HelpAddress, applicationId)))
        && frame->OpenUrl(MakeHelpAddress(link.GetPath(), link.GetQuery()));
}

void CFirmPrograms::ShowHelpOfCommand(UINT id)
{
    auto* program = m_programs.Find(id + CAppMenuMap::HelpOffset);
    ShowAppHelp(program ? program->id : AppValues().Identity().id);
}

void CFirmPrograms::OnUpdateProgram(CCmdUI* command)
{
    command->Enable(m_programs.Find(command->m_nID) != nullptr);
}

void CFirmPrograms::OnUpdateHelp(CCmdUI* command)
{
    auto* program = m_programs.Find(command->m_nID + CAppMenuMap::HelpOffset);
    command->Enable(HasHelp(program ? program->id : AppValues().Identity().id));
}

void CFirmPrograms::SendUsageLog()
{
    if (auto courier = StartProcess(GetLogCourier(), { "/UserID=" + GetLoginSetting()->UserID() }))
        CloseHandle(courier);
}

void CFirmPrograms::OnUpdateUsageLog(CCmdUI* command)
{
    command->Enable(IsLoggedIn() && PathFileExists(GetLogCourier()));
}

// ---- Newer versions -----------------------------------------------------------------------------------------------

void CFirmPrograms::CheckAddOnVersionsXml(const CString& versions)
{
    CXTPPropExchangeXMLNode root(TRUE, nullptr, "Data");
    if (!root.LoadFromString(versions))
        return;
    for (auto& program : m_programs.GetPrograms()) {
        auto offer = root.GetSection(program.id).GetSection("Version");
        CString language, version, address;
        if (PX_String(&offer, "Lang", language) && PX_String(&offer, "Ver", version)
            && PX_String(&offer, "Url", address))
            program.OfferUpdate(version, language, address);
    }
    AnswerVersionCheck();
}

void CFirmPrograms::AnswerVersionCheck()
{
    if (!Windows() || !GetMgrQos()->IsCheckPending())
        return;
    GetMgrQos()->ClearCheckPending();
    Windows()->userInfo.OnVersionNotify(FindUpdate(m_programs) != nullptr);
}

void CFirmPrograms::CheckAddOnUpdates()
{
    auto descriptions = TakeOffers(m_programs);
    auto* program = FindUpdate(m_programs);
    if (program && Connections().MayShowPopup() && !Windows()->userInfo.IsWindowVisible()) {
        auto state = program->upgrade.state;
        auto goOn = [this, program] {
            if (program->upgrade.state != UpgradeComplete)
                UpgradeContinue(UpgradeDownload);
            else if (!UpgradeInstall(*program, true, nullptr))
                program->DropDownload();
        };
        auto text
            = descriptions.IsEmpty() ? GetString(texts::PressToUpdate) + "\r\n" + GetString(RestartText) : descriptions;
        auto caption = GetString(NewestVersionText) + "：" + program->offeredVersion;
        Windows()->notice.ShowNotice(
            { caption, text, GetString(FirstUpdateLink + state), FirstUpdateIcon + state, goOn }, ManagerWnd());
    }
    AnswerVersionCheck();
}

void CFirmPrograms::UpgradeContinue(int option)
{
    WriteProgramLog(LogInformation, "CFirmPrograms::UpgradeContinue(nOpt = %d)", option);
    if (Connections().ShowLoginWindow(manager_command::UserDetails))
        Windows()->userInfo.OpenVersionPage(option);
}

bool CFirmPrograms::UpgradeInstall(const CAppMenuItem& program, bool asks, CWnd* owner)
{
    WriteProgramLog(LogInformation, "CFirmPrograms::UpgradeInstall() - Begin");
    CString path = program.upgrade.address;
    if (CQocUtil::IsInstallExe(path) && access(GetInstalledFolder(), W_OK) != 0) {
        auto text = FormatText(GetString(NoRightText), GetInstalledFolder());
        Manager().ShowAppMessage(text, owner, MB_OK | MB_ICONWARNING);
        return true;
    }
    if (asks
        && Manager().ShowAppMessage(GetString(AskInstallText), owner, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2)
            != IDYES)
        return true;
    bool isTrusted = ReadTrustedInstaller(path, program.id).has_value();
    if (isTrusted) {
        GetApp().SetUpgradeInstaller(path);
        Windows()->userInfo.PostMessage(WM_COMMAND, IDCANCEL);
        ManagerWnd()->PostMessage(WM_COMMAND, manager_command::Exit);
    } else if (!path.IsEmpty()) {
        CString text;
        text.Format(texts::BadInstaller, CString(ToNativePath(path)));
        Manager().ShowAppMessage(text, owner, MB_OK | MB_ICONWARNING);
    }
    WriteProgramLog(LogInformation, "CFirmPrograms::UpgradeInstall() - End");
    return isTrusted;
}

void CFirmPrograms::ShowForceVersionPrompt(const CString& reason)
{
    CUserVerForceDlg dialog(reason.IsEmpty() ? GetString(VersionErrorText) : reason, ActiveFrameWnd());
    Logout(1);
    if (Manager().RunModal(&dialog) != IDOK)
        return;
    TakeOffers(m_programs);
    UpgradeContinue(UpgradeDownload);
}
