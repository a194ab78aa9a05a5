/*
 * Collects offers of newer program versions and leads the user from the notice to the download and
 * the installation. Offers come from an XML text or from the login service and are stored in the
 * entries of m_appMenu; both ways end in AnswerVersionCheck, which answers a waiting check.
 * FindUpdate then picks one program, whose state decides whether the notice leads to the version
 * page or to UpgradeInstall. The installation itself only hands over a path and makes the program
 * exit.
 */
#include "app/App.h"
#include "app/frame/AppMenu.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/LoginWindows.h"
#include "app/frame/MainFrame.h"
#include "libs/program/Common.h"
#include "platform/file/path.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "services/LoginControl.h"
#include "services/ManagerCommands.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "util/Installer.h"
#include "util/ProgramLog.h"

// Newer versions of the firm's programs.

namespace {

enum Text : UINT {
    NewestVersionText = 37028,
    PressButtonText = 37033,
    RestartText = 37036,
    FirstUpdateLink = 37039, // plus the state of the download
    AskInstallText = 37043,
    BadInstallerText = 37044,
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
        // Each offer is passed on, but its description counts only if the program then reports an
        // update.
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
        // A tie keeps the earlier program: with states 1, 2 and 2 the second one is found.
        if (program.HasUpdate() && (!found || program.upgrade.state > found->upgrade.state))
            found = &program;
    }
    return found;
}

}

void CFrameMgr::CheckAddOnVersionsXml(const CString& versions)
{
    CXTPPropExchangeXMLNode root(TRUE, nullptr, "Data");
    if (!root.LoadFromString(versions))
        return;
    for (auto& program : m_appMenu->GetPrograms()) {
        auto offer = root.GetSection(program.id).GetSection("Version");
        CString language, version, address;
        // An offer needs all three attributes; a program that lacks one of them is left as it was.
        if (PX_String(&offer, "Lang", language) && PX_String(&offer, "Ver", version)
            && PX_String(&offer, "Url", address))
            program.OfferUpdate(version, language, address);
    }
    AnswerVersionCheck();
}

void CFrameMgr::AnswerVersionCheck()
{
    if (!m_loginWindows || !GetMgrQos()->IsCheckPending())
        return;
    // Cleared before the dialog is told, so that a call arriving here meanwhile does not answer
    // twice.
    GetMgrQos()->ClearCheckPending();
    m_loginWindows->userInfo.OnVersionNotify(FindUpdate(*m_appMenu) != nullptr);
}

void CFrameMgr::CheckAddOnUpdates()
{
    // Has to come before FindUpdate, which looks at the offers stored here.
    auto descriptions = TakeOffers(*m_appMenu);
    auto* program = FindUpdate(*m_appMenu);
    if (program && MayShowPopup() && !m_loginWindows->userInfo.IsWindowVisible()) {
        auto state = program->upgrade.state;
        // The state is read again when the user clicks, as the download may have moved on since
        // the notice appeared. The captured pointer requires that the program's entry stays in
        // place until then.
        auto goOn = [this, program] {
            if (program->upgrade.state != UpgradeComplete)
                UpgradeContinue(UpgradeDownload);
            else if (!UpgradeInstall(*program, true, nullptr))
                program->DropDownload();
        };
        auto text
            = descriptions.IsEmpty() ? GetString(PressButtonText) + "\r\n" + GetString(RestartText) : descriptions;
        auto caption = GetString(NewestVersionText) + "：" + program->upgrade.version;
        // The state is added to both first ids: state 2 gives text 37041 and icon 6548.
        m_loginWindows->notice.ShowNotice(
            { caption, text, GetString(FirstUpdateLink + state), FirstUpdateIcon + state, goOn }, this);
    }
    AnswerVersionCheck();
}

void CFrameMgr::UpgradeContinue(int option)
{
    WriteProgramLog(LogInformation, "CFrameMgr::UpgradeContinue(nOpt = %d)", option);
    if (ShowLoginWindow(manager_command::UserDetails))
        m_loginWindows->userInfo.OpenVersionPage(option);
}

bool CFrameMgr::UpgradeInstall(const CAppMenuItem& program, bool asks, CWnd* owner)
{
    WriteProgramLog(LogInformation, "CFrameMgr::UpgradeInstall() - Begin");
    // A refusal returns true, because false makes the notice's handler drop the finished download.
    if (asks && ShowAppMessage(GetString(AskInstallText), owner, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
        return true;
    CString path = program.upgrade.address;
    bool isTrusted = ReadTrustedInstaller(path, program.id).has_value();
    if (isTrusted) {
        // Nothing is started here. The path is noted, the dialog is cancelled and the exit is
        // posted, so this method still returns normally.
        GetApp().SetUpgradeInstaller(path);
        m_loginWindows->userInfo.PostMessage(WM_COMMAND, IDCANCEL);
        PostMessage(WM_COMMAND, manager_command::Exit);
    } else if (!path.IsEmpty()) {
        // An empty path fails without a message; only a file that was refused is named to the
        // user.
        CString text;
        text.Format(BadInstallerText, CString(ToNativePath(path)));
        ShowAppMessage(text, owner, MB_OK | MB_ICONWARNING);
    }
    WriteProgramLog(LogInformation, "CFrameMgr::UpgradeInstall() - End");
    return isTrusted;
}

void CFrameMgr::ShowForceVersionPrompt(const CString& reason)
{
    CUserVerForceDlg dialog(reason.IsEmpty() ? GetString(VersionErrorText) : reason, GetActiveFrameOfUser());
    // The logout happens whatever the user answers; only OK goes on to the download.
    Logout(1);
    if (RunModal(&dialog) != IDOK)
        return;
    TakeOffers(*m_appMenu);
    UpgradeContinue(UpgradeDownload);
}
