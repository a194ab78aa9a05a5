#include "app/frame/manager/UserFiles.h"

#include "app/frame/bars/FrameBars.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "libs/files/SettingsFile.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "pages/AutoPlay.h"
#include "pages/dialogs/FileDialogs.h"
#include "pages/PageNoFile.h"
#include "pages/pane/ModeTemplate.h"
#include "pages/XmlConfigMgr.h"
#include "platform/file/path.h"
#include "platform/text/time.h"
#include "services/LoginControl.h"
#include "services/ManagerCommands.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"
#include "util/SysParam.h"

REGISTER_FEATURE(CUserFiles)

BEGIN_MESSAGE_MAP(CUserFiles, CFrameMgrFeature)
ON_COMMAND_RANGE(manager_command::SymbolLists, manager_command::ColumnSets, OnEditLists)
ON_COMMAND(manager_command::UpdateSystem, OnUpdateSystem)
ON_UPDATE_COMMAND_UI_RANGE(manager_command::SymbolLists, manager_command::ColumnSets, OnUpdateForUser)
ON_UPDATE_COMMAND_UI(manager_command::UpdateSystem, OnUpdateForUser)
END_MESSAGE_MAP()

// In a main frame, if one is in sight.
void CUserFiles::OnEditLists(UINT id)
{
    bool editsLists = id == manager_command::SymbolLists;
    auto* hub = GetStockMgr();
    auto command = editsLists ? ::EditSymbolLists : EditColumnSets;
    if (GetAppFrameMgr()->SendToFirstRestoredMainFrame(WM_COMMAND, command) || !hub)
        return;
    if (editsLists)
        hub->ShowSymbolListUI(ManagerWnd()->GetSafeHwnd());
    else
        hub->ShowTitleListUI(ManagerWnd()->GetSafeHwnd());
}

void CUserFiles::OnUpdateSystem()
{
    GetMgrRw()->RefreshSystem(ActiveFrameWnd());
}

std::unique_ptr<IAutoPlayList> CUserFiles::CreateAutoPlayList()
{
    return std::make_unique<CAutoPlayStore>();
}

void CUserFiles::ReloadDefaults()
{
    if (!LoadUserDefaults())
        WriteProgramLog(LogError, "def.xml can't be read");
}

void CUserFiles::LoadPageNumbers(const CString& folder)
{
    if (auto* numbers = Services().GetPageNoFile())
        numbers->LoadPageNoFile(folder);
}

void CUserFiles::ReloadMainConfiguration()
{
    if (auto* configuration = GetXmlConfigMgr())
        configuration->Reload();
}

int CUserFiles::EditSymbolLists(HWND owner, int listType)
{
    auto* lists = GetStockMgr()->GetSymbolListMgr();
    auto edit = listType == ListCloud ? CQOSymbolListMgr::DoCloudSymbolListUI : CQOSymbolListMgr::DoSymbolListUI;
    return edit(lists, lists->GetSymbolTableMgr(), CWnd::FromHandle(owner));
}

int CUserFiles::EditTitles(HWND owner)
{
    return GetStockMgr()->GetTitleMgr()->DoTitleListUI(CWnd::FromHandle(owner));
}

void CUserFiles::RebuildCommandBars()
{
    for (auto* frame : GetFeatureFrames())
        static_cast<CMainFrame*>(frame)->ApplyUserSystemParameters();
    AllFeatures().Tell(&CFrameMgrFeature::OnSystemParametersChanged);
}

void CUserFiles::ShowHKUpdateCommand(bool isOn)
{
    for (auto* frame : GetFeatureFrames())
        frame->GetFeatures().Find<CFrameBars>()->ShowHKUpdateButton(isOn);
}

// ---- For all users, or for each -----------------------------------------------------------------------------------

bool CUserFiles::MoveUserSettings(bool toPerUser)
{
    auto* folders = Services().GetConfig();
    auto before = folders->GetUserFolder();
    if (!folders->SetUserFolderName(toPerUser ? GetStockMgr()->GetUserId() : CString()))
        return false;
    bool isWhole = CopyUserFolder(before, folders->GetUserFolder());
    folders->CreateUserFolders();
    CopyFrameSettings(toPerUser);
    isWhole = Services().GetSysParam()->Load(folders->GetUserDataFolder()) && isWhole;
    GetStockMgr()->ReloadUserFiles();
    GetStockMgr()->ReloadTradeFiles();
    FollowMovedPages(before + "\\Page", folders->GetUserPageFolder());
    return isWhole;
}

void CUserFiles::CopyFrameSettings(bool toPerUser)
{
    auto user = GetStockMgr() ? GetStockMgr()->GetUserId() : CString();
    if (user.IsEmpty())
        return;
    for (auto* frame : GetFeatureFrames()) {
        auto base = frame->GetRegConfig()->GetPath();
        auto shared = base + "\\Setting", own = base + "\\" + user + "-Setting";
        CRegKey target;
        if (target.Open(HKEY_CURRENT_USER, toPerUser ? own : shared))
            continue;
        if (RegCopyTree(HKEY_CURRENT_USER, toPerUser ? shared : own, HKEY_CURRENT_USER, toPerUser ? own : shared)
            && toPerUser)
            RegDeleteTree(HKEY_CURRENT_USER, shared);
    }
}

bool CUserFiles::CopyUserFolder(const CString& source, const CString& target)
{
    if (source == target)
        return true;
    auto replaced = target + "\\Replaced\\" + CTime::GetCurrentTime().Format("%Y%m%d-%H%M%S\\");
    bool isWhole = true;
    for (auto* name : SettingsFolders) {
        auto from = source + "\\" + name, to = target + "\\" + name;
        if (!PathIsDirectory(from))
            continue;
        // Somebody else may have used what lies there.
        bool isKept = !PathIsDirectory(to) || CopyFolder(to, replaced + name);
        isWhole = isKept && CopyFolder(from, to) && isWhole;
    }
    return isWhole;
}

// ---- Colors -------------------------------------------------------------------------------------------------------

void CUserFiles::ReloadColorList1()
{
    for (auto* frame : GetFeatureFrames())
        frame->GetColorSet()->ReloadList1(Services().GetSysParam()->SymbolColor);
}

void CUserFiles::ReloadColorList2()
{
    for (auto* frame : GetFeatureFrames())
        frame->GetColorSet()->ReloadList2(Services().GetSysParam()->FieldColor);
}

void CUserFiles::RefreshColors()
{
    ReloadColorList1();
    ReloadColorList2();
    for (auto* frame : GetFeatureFrames())
        frame->GetWnd()->SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    ManagerWnd()->SendMessage(WM_PANE_COLORSCHANGED);
}
