/*
 * Moves pages, symbol lists and whole sets of settings out of the program and back in. Exports
 * first save what is open where it matters, then let the user choose and write; imports ask for a
 * file, read it and report through Tell. m_lastFolders keeps one folder for each of the page and
 * list commands. Importing settings takes the longest path: all frames save their documents, the
 * files come in, ReloadUserSettings reads them into the running program, and each frame then opens
 * its pages again. That order matters, because a later save would overwrite the imported files and
 * an earlier reopening would show old settings.
 */
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "libs/QoAlert/AlertMgr.h"
#include "libs/qoCommon/Common.h"
#include "libs/qoRcFile/RcFile.h"
#include "libs/QOSProxy/QOSProxy.h"
#include "libs/qoSymbol/SymbolListMgr.h"
#include "libs/qoTitle/Title.h"
#include "libs/qoUI/SettingsFile.h"
#include "libs/qoUtil/SingleDBChecker.h"
#include "pages/Bundles.h"
#include "pages/dialogs/ExportDlg.h"
#include "pages/dialogs/FileTree.h"
#include "platform/file/path.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"

// Pages, symbol lists and all settings, exported and imported.

namespace {

enum Text : UINT {
    ReadFailed = 35042,
    WriteFailed = 35043,
    Exported = 47402,
    NotExported = 47403,
    Imported = 47404,
    NotImported = 47405,
};

// Hands isDone back, so that a caller can report the outcome and return it in one statement.
bool Tell(CWnd* parent, bool isDone, Text success, Text failure)
{
    qoShowMessage(parent, isDone ? success : failure, isDone ? MB_ICONINFORMATION : MB_ICONEXCLAMATION);
    return isDone;
}

BundleFolders GetBundleFolders()
{
    return { UserFolder::Pages().path, UserFolder::Favourites().path };
}

CQOSymbolListMgr* GetSymbolLists()
{
    auto* hub = GetStockMgr();
    return hub ? hub->GetSymbolListMgr() : nullptr;
}

// Empty when the user cancels. The folder that he chooses is offered the next time.
CString AskForBundle(CWnd* parent, const BundleKind& kind, CString& lastFolder, const CString& usualFolder)
{
    CSingleDBChecker checker;
    if (!checker.Check(parent))
        return {};
    auto path = AskForBundleToImport(parent, kind, lastFolder.IsEmpty() ? usualFolder : lastFolder);
    // A cancelled dialog leaves lastFolder alone, so the earlier choice is still offered next
    // time.
    if (!path.IsEmpty())
        lastFolder = GetFolderOf(path);
    return path;
}

}

// ---- Pages --------------------------------------------------------------------------------------------------------

void CMainFrame::OnExportPages()
{
    // Documents of all frames are saved first, because the export works from the page folders on
    // disk and would miss changes that exist just in memory.
    for (auto* document : GetDocumentsOfAllFrames())
        document->AutoSave();
    CPageExportDlg dialog(this, m_lastFolders[ExportPages]);
    if (!RunModal(dialog))
        return;
    m_lastFolders[ExportPages] = GetFolderOf(dialog.GetBundlePath());
    auto result = ExportPageBundle(dialog.GetBundlePath(), dialog.GetChosen(), GetBundleFolders());
    // A file that couldn't be written is named in a message of its own, before the general outcome
    // below.
    if (!result.badFile.IsEmpty())
        qoShowMessage(this, WriteFailed, MB_ICONEXCLAMATION, result.badFile, "");
    Tell(this, result.isDone, Exported, NotExported);
}

void CMainFrame::OnImportPages()
{
    auto path = AskForBundle(this, BundleKind::Pages(), m_lastFolders[ImportPages], UserFolder::Pages().path);
    if (!path.IsEmpty())
        ImportPackageFile(path);
}

// Takes a path without asking, so it serves callers that already have the file. As in the export,
// a bad file is named first and the overall outcome follows.
bool CMainFrame::ImportPackageFile(const CString& path)
{
    auto result = ImportPageBundle(path, GetBundleFolders());
    if (!result.badFile.IsEmpty())
        qoShowMessage(this, ReadFailed, MB_ICONEXCLAMATION, result.badFile, "");
    return Tell(this, result.isDone, Imported, NotImported);
}

// ---- Symbol lists -------------------------------------------------------------------------------------------------

void CMainFrame::OnExportLists()
{
    auto* lists = GetSymbolLists();
    if (!lists)
        return;
    std::vector<CString> names;
    CString id, name, symbols;
    // The lists are numbered from 0 without gaps as far as this loop goes: the first index that
    // gives no information ends it. The id and the symbols are fetched along with the name but not
    // used.
    for (int i = 0; lists->GetSymbolListInfo(i, id, name, symbols); ++i)
        names.push_back(name);
    CSymbolExportDlg dialog(this, names, m_lastFolders[ExportLists]);
    if (!RunModal(dialog))
        return;
    m_lastFolders[ExportLists] = GetFolderOf(dialog.GetBundlePath());
    Tell(this, ExportSymbolListBundle(dialog.GetBundlePath(), dialog.GetChosen(), *lists), Exported, NotExported);
}

void CMainFrame::OnImportLists()
{
    auto path = AskForBundle(this, BundleKind::SymbolLists(), m_lastFolders[ImportLists], GetSettingsFolder());
    if (!path.IsEmpty())
        ImportSymbolListFile(path);
}

// Without a symbol list manager nothing is imported and the user is told of the failure.
bool CMainFrame::ImportSymbolListFile(const CString& path)
{
    auto* lists = GetSymbolLists();
    int before = lists ? lists->GetSymbolListCount() : 0;
    bool isDone = lists && ImportSymbolListBundle(path, *lists);
    // The notice says more when the number of lists has changed. Going from 5 lists to 7 sends
    // "ListCntChange"; an import that leaves 5 sends an empty text, although the contents may
    // differ.
    if (isDone)
        QOSCall("", -1, QOSC_UserLists, lists->GetSymbolListCount() != before ? "ListCntChange" : "");
    return Tell(this, isDone, Imported, NotImported);
}

// ---- All settings -------------------------------------------------------------------------------------------------

void CMainFrame::OnExportSettings()
{
    CSingleDBChecker checker;
    auto* hub = GetStockMgr();
    if (!hub || !checker.Check(this))
        return;
    // The bar layout and the open documents are written out before the export dialog appears, so
    // that the exported files match what is on the screen.
    SaveBarLayout();
    for (auto* document : GetDocumentsOfAllFrames())
        document->AutoSave();
    auto folder = Services().GetConfig()->GetUserFolder();
    // The proposed file is named after the hub's user id. A false result brings no message.
    if (ShowExportFiles(this, folder, hub->GetUserId() + ".qsf", AppValues().GetAppInfo("APPID")))
        Tell(this, true, Exported, NotExported);
}

void CMainFrame::OnImportSettings()
{
    auto* manager = GetAppFrameMgr();
    // What is saved later would replace what comes in.
    for (int i = 0; auto* frame = manager->GetFrame(i); ++i) {
        // One frame that doesn't complete its saving stops the whole import, before any file has
        // been touched.
        if (!frame->m_documents.SaveAllModified())
            return;
    }
    CSingleDBChecker checker;
    CString file, folder, names;
    SetSettingsFolder(Services().GetConfig()->GetUserFolder());
    // The settings folder has been set just before, so it is in place when the import dialog
    // opens.
    if (!checker.Check(this) || !ShowImportDlg(this, file, folder))
        return;
    bool isWhole = ShowImportFiles(this, file, names, AppValues().GetAppInfo("APPID"));
    // No names means that nothing came in, so there is nothing to reload. A partial import goes
    // on: settings and pages are read again, but the success message at the end is left out.
    if (names.IsEmpty())
        return;
    ReloadUserSettings();
    manager->SendToAllMainFrames(WM_FRAME_BOOKMARKS);
    // Follows the reload, so that the pages open with the new settings. GetFrame returns null
    // behind the last frame, which ends the loop.
    for (int i = 0; auto* frame = manager->GetFrame(i); ++i)
        frame->ReopenWorkspaces();
    if (isWhole)
        Tell(this, true, Imported, NotImported);
}

// The hub reads lists, column sets and page numbers again when it hears of them, before the windows do.
void CMainFrame::ReloadUserSettings()
{
    auto folder = Services().GetConfig()->GetUserDataFolder();
    // The parameters are read first; the alert update and the notices further down are to find the
    // new values in place.
    Services().GetSysParam()->Load(folder);
    // The title map is cleared before it is filled again, so that old entries don't stay beside
    // the imported ones.
    qoResetSysTitleMap();
    qoInitSysTitleMap();
    qoRcDoInitOtherMap();
    if (auto* alerts = GetMgrAlert())
        alerts->AlertParamUpdate();
    if (auto* playLists = GetStockMgr()->GetAutoPlayList())
        playLists->Load(folder);
    QOSCall("", -1, QOSC_SymbolLists, "ListCntChange");
    for (int notice : { QOSC_Titles, QOSC_PageNumbers, QOSC_AlertParameters })
        QOSCall("", -1, notice);
    // Comes last, when the hub has already heard all notices.
    GetAppFrameMgr()->AnnounceSystemParameters();
}

void CMainFrame::ReopenWorkspaces()
{
    // Opening pages may change m_workspace, so the one in view is noted here and brought back at
    // the end.
    int shown = m_workspace;
    for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
        auto* document = GetWorkspaceDoc(workspace);
        // An untitled page has no stored address from which it could be opened again, so it stays
        // as it is.
        if (!document || document->IsUntitledPage())
            continue;
        // The change level is cleared and ReplaceMark is added to the address, so that the page is
        // opened over its own old state.
        document->SetChangeLevel(0);
        auto address = document->GetLinkUrl().GetAddress() + CqoDoc::ReplaceMark;
        // The comparison uses the live m_workspace, not shown: the current workspace goes through
        // OpenUrl, the others are addressed by their number.
        if (workspace == m_workspace)
            OpenUrl(address);
        else
            OpenUrlInWorkspace(address, workspace, 0);
    }
    ActivateWorkspace(shown);
}
