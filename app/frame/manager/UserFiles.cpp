/*
 * Looks after the files that hold a user's settings: it opens the editors for lists, has files and
 * colors reloaded, and copies or moves whole settings folders. The largest part is
 * MoveUserSettings, which switches the running program between shared settings and those of one
 * user. It copies the files first, then changes folder name and parameters, then lets the services
 * reload, and last has the frames copy and save their registry settings.
 */
#include "app/frame/manager/UserFiles.h"

#include "app/frame/bars/FrameBars.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "libs/files/SettingsFile.h"
#include "libs/program/Common.h"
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
#include "services/WaitingOrders.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"
#include "util/SysParam.h"

#include <filesystem>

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
    auto* hub = GetSymbolHub();
    // The leading :: takes the command id; inside this class the plain name would mean the method.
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
    auto* lists = GetSymbolHub()->GetSymbolListMgr();
    auto edit = listType == ListCloud ? CQOSymbolListMgr::DoCloudSymbolListUI : CQOSymbolListMgr::DoSymbolListUI;
    return edit(lists, lists->GetSymbolTableMgr(), CWnd::FromHandle(owner));
}

int CUserFiles::EditTitles(HWND owner)
{
    return GetSymbolHub()->GetTitleMgr()->DoTitleListUI(CWnd::FromHandle(owner));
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

namespace {

enum : UINT { NotSavedText = 62130, NotCopiedText, AskOthersText = 62135 };

// More than what each start of the program writes.
bool HoldsSettings(const CString& folder)
{
    constexpr const char* FilesOfStart[]
        = { "SysParam.xml", "SysColor.xml", "FontSetting.xml", "SymbolList.xml", "FirstSymbolList.xml" };
    // A folder with SysColor.xml alone counts as unused; one regular file of another name, at
    // whatever depth, makes it used.
    auto isOfUser = [&](auto& entry) {
        auto name = entry.path().filename().string();
        return entry.is_regular_file() && std::ranges::find(FilesOfStart, name) == std::end(FilesOfStart);
    };
    return std::ranges::any_of(SettingsFolders, [&](auto* name) {
        std::error_code error;
        // A folder that can't be opened, as when it doesn't exist, gives an error code and an
        // empty range, so it counts as holding nothing.
        std::filesystem::recursive_directory_iterator files(ToNativePath(folder + "\\" + name), error);
        return std::ranges::any_of(files, isOfUser);
    });
}

// All of them, or none.
bool CopySettings(const CString& source, const CString& target)
{
    // The new folders are built inside target, beside the old ones, so that MoveFile later has
    // just to rename them on the same drive.
    auto beside = target + "\\Copy.new";
    auto copy = [&](const char* name) {
        auto from = source + "\\" + name, to = target + "\\" + name, copied = beside + "\\" + name;
        return (!PathIsDirectory(to) || CopyFolder(to, copied)) && (!PathIsDirectory(from) || CopyFolder(from, copied));
    };
    auto take = [&](const char* name) {
        auto to = target + "\\" + name, copied = beside + "\\" + name;
        // MoveFile doesn't replace a folder that exists, so the old one is deleted first. A name
        // that neither side has was not copied and counts as done.
        return !PathIsDirectory(copied) || ((!PathIsDirectory(to) || DeleteFolder(to)) && MoveFile(copied, to));
    };
    // No folder of target is replaced until the copies of all have succeeded, since all_of and &&
    // stop at the first failure.
    bool isWhole = std::ranges::all_of(SettingsFolders, copy) && std::ranges::all_of(SettingsFolders, take);
    DeleteFolder(beside);
    return isWhole;
}

// Where the settings of a frame lie among those of other users.
struct FramePlaces {
    // Reads the places that hold at this moment. MoveUserSettings makes one for each frame before
    // SaveSettingByAcc changes, CopyFrameSettings another one afterwards, and the two tell from
    // where to where to copy.
    explicit FramePlaces(IFeatureFrame& frame)
        : section(frame.GetSection())
        , bars(frame.GetFeatures().Find<CFrameBars>()->GetPlaceOfUser(CFrameBars::LayoutPlace))
    {
    }

    CString section;
    CString bars;
};

// What the frame doesn't hold itself. Nothing is replaced.
void CopyFrameSettings(IFeatureFrame& frame, const FramePlaces& before)
{
    FramePlaces now(frame);
    auto base = frame.GetRegConfig()->GetPath() + "\\";
    RegCopyTree(HKEY_CURRENT_USER, base + before.bars, HKEY_CURRENT_USER, base + now.bars);
    CRegKey source, target;
    if (!source.Open(HKEY_CURRENT_USER, base + before.section) || !target.Create(HKEY_CURRENT_USER, base + now.section))
        return;
    for (auto& name : source.ListValues()) {
        // A value that target has already wins. If the section is still the same key, each value
        // is found there and nothing is written.
        if (auto value = source.Query(name); value && !target.Query(name))
            target.Set(name, *value);
    }
}

}

void CUserFiles::MoveUserSettings(CWnd* parent, bool toPerUser)
{
    auto& folders = *Services().GetConfig();
    auto& parameters = *Services().GetSysParam();
    auto refuse = [&](UINT text) { qoShowMessage(parent, text, MB_ICONEXCLAMATION); };
    auto user = toPerUser ? GetSymbolHub()->GetUserId() : CString();
    auto before = folders.GetUserFolder(), after = folders.GetUserFolder(user);
    auto sharedData = folders.GetUserRootFolder() + "\\Data";
    // Two cases end without copying: the program already runs in the wanted mode, or the new
    // folder holds settings of its own. Both just store the choice through SetByAccountNext, the
    // second after a question whose default answer is No. The folders in use stay as they are.
    if (toPerUser == parameters.SaveSettingByAcc || HoldsSettings(after)) {
        bool isWanted = toPerUser == parameters.SaveSettingByAcc // he has thought better of it
            || qoShowMessage(parent, AskOthersText, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
        if (isWanted && !parameters.SetByAccountNext(toPerUser, sharedData))
            refuse(NotSavedText);
        return;
    }
    // Has to come before CopySettings, so that the trade files are copied as they stand now.
    GetSymbolHub()->SaveTradeFiles();
    auto former = folders.GetUserSubFolder(FALSE);
    folders.SetUserFolderName(user);
    // SaveSettingByAcc, the services and the frames are still untouched here, so on failure the
    // former folder name is put back and they go on as before.
    if (!CopySettings(before, after) || !parameters.SetByAccountNext(toPerUser, sharedData)) {
        folders.SetUserFolderName(former);
        return refuse(NotCopiedText);
    }
    std::map<IFeatureFrame*, FramePlaces> places;
    for (auto* frame : GetFeatureFrames())
        places.emplace(frame, *frame);
    parameters.SaveSettingByAcc = toPerUser;
    // The order matters from here on: the folders have to exist and the parameters be loaded
    // before the services read their files there, and the frames come last.
    folders.CreateUserFolders();
    parameters.Load(folders.GetUserDataFolder());
    GetSymbolHub()->ReloadUserFiles();
    GetSymbolHub()->ReloadTradeFiles();
    TellHost(&IWaitingOrdersHost::OnUserFolderMoved);
    FollowMovedPages(before + "\\Page", folders.GetUserPageFolder());
    for (auto& [frame, place] : places) {
        // What the new places lack is filled in first; then the frame saves its own present
        // settings there.
        CopyFrameSettings(*frame, place);
        static_cast<CMainFrame*>(frame)->SaveFrameSettings();
        static_cast<CMainFrame*>(frame)->KeepChanges();
    }
}

bool CUserFiles::CopyUserFolder(const CString& source, const CString& target)
{
    if (source == target)
        return true;
    // The time is taken once, so all folders replaced by one call lie together under one name.
    auto replaced = target + "\\Replaced\\" + CTime::GetCurrentTime().Format("%Y%m%d-%H%M%S\\");
    bool isWhole = true;
    for (auto* name : SettingsFolders) {
        auto from = source + "\\" + name, to = target + "\\" + name;
        if (!PathIsDirectory(from))
            continue;
        // Somebody else may have used what lies there.
        bool isKept = !PathIsDirectory(to) || CopyFolder(to, replaced + name);
        // isWhole stands last in the condition, so a failure with one folder doesn't keep the next
        // from being copied. A folder whose old content couldn't be kept is not copied over.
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
    // Both lists are reloaded before the message goes out, so panes that react to it find the new
    // colors. The manager window is no descendant of a frame and gets the message by itself.
    ReloadColorList1();
    ReloadColorList2();
    for (auto* frame : GetFeatureFrames())
        frame->GetWnd()->SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    ManagerWnd()->SendMessage(WM_PANE_COLORSCHANGED);
}
