/*
 * Handles the commands that export and import pages, symbol lists and the whole settings of a
 * user. Each lets the user choose in a dialog, leaves the files to the bundle and settings
 * functions and tells him how it went. Pages and lists can also be imported from a given path.
 * Importing settings takes the most care: what is open is saved first, and afterwards services,
 * frames and workspaces load anew, so that no old content in memory is written over the new files.
 */
#include "app/frame/transfer/TransferFeature.h"
#include "app/frame/bars/FrameBars.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/transfer/FrameValues.h"
#include "libs/cloud/QOCloud.h"
#include "libs/files/ImportJudge.h"
#include "libs/files/RcFile.h"
#include "libs/files/SettingsFile.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "pages/Bundles.h"
#include "pages/dialogs/ExportDlg.h"
#include "pages/dialogs/FileTree.h"
#include "pages/Doc.h"
#include "pages/SystemPages.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "trade/settings/LostProtections.h"
#include "trade/views/BucketOrderMgr.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/TextLists.h"

namespace {

enum : UINT {
    Imported = 47404,
    NotImported = 47405,
    AskReplaceOrders = 47439,
    LeftOut = 62133,
    AskReplaceLists = 62134,
};

// Hands isDone back, so that an import can report its result and return it in one step.
bool Tell(CWnd* parent, bool isDone, UINT success, UINT failure)
{
    qoShowMessage(parent, isDone ? success : failure, isDone ? MB_ICONINFORMATION : MB_ICONEXCLAMATION);
    return isDone;
}

BundleFolders GetBundleFolders()
{
    return { UserFolder::Pages().path, UserFolder::Favourites().path };
}

// Empty when the user cancels. The folder that he chooses is offered the next time.
CString AskForBundle(CWnd* parent, const BundleKind& kind, CString& lastFolder, const CString& usualFolder)
{
    CSingleDBChecker checker;
    if (!checker.Check(parent))
        return {};
    // The usual folder is offered only until the user has chosen a file once. Cancelling leaves
    // the remembered folder as it was.
    auto path = AskForBundleToImport(parent, kind, lastFolder.IsEmpty() ? usualFolder : lastFolder);
    if (!path.IsEmpty())
        lastFolder = GetFolderOf(path);
    return path;
}

// Whatever kept its old content would write that over the new file one day.
void ReloadUserSettings(IFeatureFrameMgr& manager)
{
    Services().GetSysParam()->Load(Services().GetConfig()->GetUserDataFolder());
    qoRcDoInitOtherMap();
    if (auto* lists = GetSymbolLists())
        lists->RevertSymbolLists();
    GetSymbolHub()->ReloadUserFiles();
    GetSymbolHub()->ReloadTradeFiles();
    QOSCall("", -1, QOSC_SymbolLists, "ListCntChange");
    // These notices go out after the reloads above, so whoever answers them by asking again meets
    // the new content.
    for (int notice : { QOSC_Titles, QOSC_PageNumbers, QOSC_AlertParameters })
        QOSCall("", -1, notice);
    // Brings the imported frame values into the registry and the open frames before the
    // announcement goes to all.
    ReadFrameValues();
    manager.AnnounceSystemParameters();
}

// Prepared orders are replaced only if the user agrees.
bool MayReplaceOrders(CWnd* parent, const CString& name)
{
    // Only the file of prepared orders needs a question; any other name passes.
    if (name.CompareNoCase(CBucketOrderMgr::FileName) != 0)
        return true;
    // What counts are the orders that would be lost, not those that come in. A file that can't be
    // read is treated like an empty one, and with no orders nobody is asked.
    auto present = ReadWholeFile(Services().GetConfig()->GetUserDataFolder() + "/" + CBucketOrderMgr::FileName);
    int count = CBucketOrderMgr::CountOrders(present.value_or(""));
    // No is the default button, so pressing Enter by habit keeps the orders.
    return count == 0
        || qoShowMessage(parent, AskReplaceOrders, MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2, count) == IDYES;
}

void SavePagesByThemselves()
{
    for (auto* document : GetDocumentsOfAllFrames())
        document->AutoSave();
}

// Brings the files up to date with what is open: the pages, and the frame values, which otherwise
// stay in the registry. Import and export both rely on it, as they work with the files.
void SaveOpenSettings()
{
    SavePagesByThemselves();
    WriteFrameValues();
}

// Each with its last change.
using UnsavedPages = std::map<CqoDoc*, std::int64_t>;

// The time belongs to each entry so that two such lists can be compared: a page that was changed
// again in between has another time and no longer equals its earlier entry.
UnsavedPages FindUnsavedPages()
{
    UnsavedPages pages;
    for (auto* document : GetDocumentsOfAllFrames()) {
        // Changes below this level don't make a page count as unsaved.
        if (document->GetChangeLevel() >= ContentChange)
            pages[document] = document->GetLastContentChange();
    }
    return pages;
}

void ReopenWorkspaces(IFeatureFrame& frame, const UnsavedPages& kept)
{
    // Opening pages may switch the workspace, so the one shown now is remembered and activated at
    // the end.
    int shown = frame.GetCurrentWorkspace();
    for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
        auto* document = frame.GetWorkspaceDoc(workspace);
        // Left alone are empty workspaces, pages that have no file yet and those whose changes
        // must be kept.
        if (!document || document->IsUntitledPage() || kept.contains(document))
            continue;
        // The old content is given up here: the document must no longer count as changed when its
        // address is opened in its place.
        document->SetChangeLevel(0);
        auto address = document->GetLinkUrl().GetAddress() + CqoDoc::ReplaceMark;
        // The current workspace is asked for in every round and not taken from above, as an
        // earlier round may have changed it.
        if (workspace == frame.GetCurrentWorkspace())
            frame.OpenUrl(address);
        else
            frame.OpenUrlInWorkspace(address, workspace, 0);
    }
    frame.ActivateWorkspace(shown);
}

}

REGISTER_FEATURE(CTransferFeature)

BEGIN_MESSAGE_MAP(CTransferFeature, CFrameFeature)
ON_COMMAND(ExportPages, OnExportPages)
ON_COMMAND(ImportPages, OnImportPages)
ON_COMMAND(ExportLists, OnExportLists)
ON_COMMAND(ImportLists, OnImportLists)
ON_COMMAND(ExportUserSettings, OnExportSettings)
ON_COMMAND(ImportUserSettings, OnImportSettings)
END_MESSAGE_MAP()

// ---- Pages --------------------------------------------------------------------------------------------------------

void CTransferFeature::OnExportPages()
{
    // The bundle is made from files, so open pages are saved before the user chooses among them.
    SavePagesByThemselves();
    CPageExportDlg dialog(FrameWnd(), m_lastFolders[ExportPages]);
    if (!Frame().RunModal(dialog))
        return;
    // Kept under the export command, and the import looks there too, so both start in the same
    // folder.
    m_lastFolders[ExportPages] = GetFolderOf(dialog.GetBundlePath());
    auto result = ExportPageBundle(dialog.GetBundlePath(), dialog.GetChosen(), GetBundleFolders());
    // Files that could not go in are listed by title. That alone doesn't make the export a
    // failure; the message after it goes by isDone.
    if (!result.badFiles.empty()) {
        for (auto& file : result.badFiles)
            file = GetFileTitle(file);
        qoShowMessage(FrameWnd(), LeftOut, MB_ICONEXCLAMATION, JoinText(result.badFiles, '\n'));
    }
    Tell(FrameWnd(), result.isDone, texts::Exported, texts::NotExported);
}

void CTransferFeature::OnImportPages()
{
    auto path = AskForBundle(FrameWnd(), BundleKind::Pages(), m_lastFolders[ExportPages], UserFolder::Pages().path);
    if (!path.IsEmpty())
        ImportPackageFile(path);
}

// Serves the menu command and callers that have a path already. The files left out are shown
// before the result, which is also returned.
bool CTransferFeature::ImportPackageFile(const CString& path)
{
    auto result = ImportPageBundle(path, GetBundleFolders());
    ShowLeftOut(FrameWnd(), result.badFiles);
    return Tell(FrameWnd(), result.isDone, Imported, NotImported);
}

// ---- Symbol lists -------------------------------------------------------------------------------------------------

void CTransferFeature::OnExportLists()
{
    auto* lists = GetSymbolLists();
    if (!lists)
        return;
    std::vector<CString> names;
    CString id, name, symbols;
    // There is no count to go by: the loop ends when the call finds no list at the index.
    for (int i = 0; lists->GetSymbolListInfo(i, id, name, symbols); ++i)
        names.push_back(name);
    CSymbolExportDlg dialog(FrameWnd(), names, m_lastFolders[ExportLists]);
    if (!Frame().RunModal(dialog))
        return;
    m_lastFolders[ExportLists] = GetFolderOf(dialog.GetBundlePath());
    Tell(FrameWnd(), ExportSymbolListBundle(dialog.GetBundlePath(), dialog.GetChosen(), *lists), texts::Exported,
        texts::NotExported);
}

void CTransferFeature::OnImportLists()
{
    auto path = AskForBundle(FrameWnd(), BundleKind::SymbolLists(), m_lastFolders[ExportLists], GetSettingsFolder());
    if (!path.IsEmpty())
        ImportSymbolListFile(path);
}

// Asks before anything is changed, and names the lists that would be replaced. A No returns false
// without a message, since nothing has failed. Without symbol lists the import doesn't run and is
// reported by way of an empty result.
bool CTransferFeature::ImportSymbolListFile(const CString& path)
{
    auto* lists = GetSymbolLists();
    auto replaced = lists ? FindReplacedLists(path, *lists) : std::vector<CString>();
    if (!replaced.empty()
        && qoShowMessage(
               FrameWnd(), AskReplaceLists, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, JoinText(replaced, '\n'))
            != IDYES)
        return false;
    // The count tells listeners what kind of change it was: from 5 lists to 7 sends
    // "ListCntChange", while 5 before and after, where lists were only replaced, sends an empty
    // text.
    int before = lists ? lists->GetSymbolListCount() : 0;
    auto result = lists ? ImportSymbolListBundle(path, *lists) : BundleResult();
    if (result)
        QOSCall("", -1, QOSC_UserLists, lists->GetSymbolListCount() != before ? "ListCntChange" : "");
    ShowLeftOut(FrameWnd(), result.badFiles);
    return Tell(FrameWnd(), result.isDone, Imported, NotImported);
}

// ---- All settings -------------------------------------------------------------------------------------------------

void CTransferFeature::OnExportSettings()
{
    CSingleDBChecker checker;
    auto* hub = GetSymbolHub();
    if (!hub || !checker.Check(FrameWnd()))
        return;
    // The layout of the bars and the open settings are written before the folder is exported, so
    // that the file holds what the user sees now.
    Frame().GetFeatures().Find<CFrameBars>()->SaveBarLayout();
    SaveOpenSettings();
    auto folder = Services().GetConfig()->GetUserFolder();
    // Prepared orders leave without their accounts, because the exported file may go to someone
    // else. The content of other files is moved through unchanged.
    auto removeAccounts = [](auto& name, std::string content) {
        return name.CompareNoCase(CBucketOrderMgr::FileName) == 0 ? CBucketOrderMgr::RemoveAccounts(content)
                                                                  : std::optional(std::move(content));
    };
    // The message comes only on success; when this returns false, nothing more is said here.
    if (ShowExportFiles(FrameWnd(), folder, hub->GetUserId() + ".qsf", AppValues().GetAppInfo("APPID"), removeAccounts))
        Tell(FrameWnd(), true, texts::Exported, texts::NotExported);
}

void CTransferFeature::OnImportSettings()
{
    auto* manager = GetAppFrameMgr();
    // What is saved later would replace what comes in.
    for (auto* frame : GetFeatureFrames()) {
        // If one frame doesn't agree, the import ends before any file is replaced.
        if (!frame->SaveModifiedPages())
            return;
    }
    GetSymbolHub()->SaveTradeFiles();
    // The user was just asked about saving, so pages that are still unsaved are the ones whose
    // changes he gave up. The list is compared with a later one below.
    auto givenUp = FindUnsavedPages();
    CSingleDBChecker checker;
    CString file, folder, names;
    auto userFolder = Services().GetConfig()->GetUserFolder();
    SetSettingsFolder(userFolder);
    if (!checker.Check(FrameWnd()) || !ShowImportDlg(FrameWnd(), file, folder))
        return;
    SaveOpenSettings(); // the user may have gone on in another frame, and is asked before that is replaced
    // Settings are saved once more when the user has agreed, since they may change while the
    // dialog is open. The names of what came in are returned in names, and the return value tells
    // whether all of it did.
    bool isWhole = ShowImportFiles(FrameWnd(), file, names, AppValues().GetAppInfo("APPID"),
        {
            .getPageTitle = GetSystemPageTitle,
            .allows =
                [this](auto& name, auto content) {
                    // Lost protections are asked about first; if the user refuses there, the
                    // question about orders is spared.
                    return AllowLostProtections(FrameWnd(), name, content) && MayReplaceOrders(FrameWnd(), name);
                },
            .onAgreed = SaveOpenSettings,
            .onChange = [&] { CQOCloud::ForgetLastSync(userFolder); },
        });
    // Nothing came in, so services and open pages stay as they are.
    if (names.IsEmpty())
        return;
    auto changedSince = FindUnsavedPages();
    // A page given up before, with the same time of change, drops out and will be reopened from
    // its file. One that was changed since, or only now became unsaved, stays in the list and is
    // left open with its changes.
    std::erase_if(changedSince, [&](auto& page) { return std::ranges::count(givenUp, page) > 0; });
    // Settings are loaded before the workspaces open again, so the pages come up with the new
    // ones.
    ReloadUserSettings(*manager);
    manager->SendToAllMainFrames(WM_FRAME_BOOKMARKS);
    for (auto* frame : GetFeatureFrames())
        ReopenWorkspaces(*frame, changedSince);
    FrameWnd()->BringWindowToTop(); // each has come to the front
    // After a partial import there is no message of success, though what did come in has been
    // loaded.
    if (isWhole)
        Tell(FrameWnd(), true, Imported, NotImported);
}
