/*
 * Decides when a page document is written, where and in which form, and keeps open documents of
 * one page from overwriting each other. DoFileSave and DoSave end in OnSaveDocument for page
 * files, while SaveSystemPage handles system pages; both report success to NoteSaved, which resets
 * the change level. Documents of one path share a version counter: when it differs from
 * m_fileVersion, another one has saved, and JoinNewerPage tries to merge both changes.
 * SaveModified may ask the user, whereas SaveUnasked and KeepChanges must get along without an
 * answer.
 */
#include "libs/files/AttrSet.h"
#include "libs/files/CheckFileName.h"
#include "libs/files/RcFile.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/Layout.h"
#include "pages/PageChanges.h"
#include "pages/PageData.h"
#include "pages/PageFiles.h"
#include "pages/pane/PaneData.h"
#include "pages/settings/AddressedSettings.h"
#include "pages/settings/ModeData.h"
#include "pages/StoredPages.h"
#include "pages/SystemPages.h"
#include "pages/TempFileStore.h"
#include "pages/UserFiles.h"
#include "platform/doc/mdi.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/win/waitcursor.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/IMainFrame.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"
#include "util/SysParam.h"

using namespace page_error;

namespace {

constexpr UINT SaveLayoutFailedText = 35045;
constexpr UINT SaveQuestion = 35116;
constexpr UINT SaveBesideQuestion = 35118;
constexpr UINT KeepAsOwnPageQuestion = 35119;

// Changes the settings in place, so calls come in pairs: WriteStoredXml swaps, writes and swaps
// back. Tabs whose current settings don't have the interface are passed over.
void SwapAddressed(CMultiPageData& pages)
{
    for (int i = 0; i < pages.GetPageCount(); ++i) {
        for (auto* tab : pages.GetPage(i)->GetTabs()) {
            if (auto* settings = dynamic_cast<IAddressedSettings*>(tab->GetCurrentModeData()))
                settings->SwapAddressed();
        }
    }
}

// The reason comes from the library's error state, so DoSave and OnSaveLayout reset that state
// before they try; otherwise an older error could be told.
void TellFailure(IMainFrame* frame, UINT textId, const CString& path)
{
    char reason[1024] = {};
    qoGetErrString(reason, sizeof reason);
    CString message;
    message.Format(textId, CString(ToNativePath(path)), CString(reason));
    ShowMessageBox(frame ? frame->GetWnd() : nullptr, message);
}

int AskAboutSaving(const CqoDoc& document, UINT question, UINT buttons)
{
    auto* frame = document.GetMainFrame();
    return qoShowMessage(frame ? frame->GetWnd() : nullptr, question, buttons | MB_ICONQUESTION,
        document.GetUrl().IsEmpty() || document.IsSystemPage() ? document.GetTitle()
                                                               : CString(ToNativePath(document.GetUrl())));
}

// For a new file of the page.
CString MakeFileTitle(const CqoDoc& document)
{
    return document.IsUntitledPage() || document.IsSystemPage() ? CCheckFileName::MakeFileName(document.GetTitle())
                                                                : GetFileTitle(document.GetUrl());
}

// With the bars that belong to it.
void BringWorkspaceToFront(const CqoDoc& document)
{
    auto* frame = document.GetMainFrame();
    for (int workspace = 0; frame && workspace < PageWorkspaces; ++workspace) {
        if (frame->GetWorkspaceDoc(workspace) == &document)
            frame->ActivateWorkspace(workspace);
    }
}

// A view that was changed elsewhere since is the one that counts. One's own page keeps its stocks while it is open for
// another one.
bool KeepsStoredView(const CqoDoc& document, std::int64_t change)
{
    // By time, a document last changed at 100 gives way to a stored view of 120, but may write its
    // own over one of 100 or 90.
    bool isForStock = !document.IsSystemPage() && !document.GetLinkUrl().GetQuery().IsEmpty();
    return isForStock || change < GetStoredPage(document.GetUrl()).lastChange;
}

}

// A reference into the shared record of that path, so what is written through it counts for every
// document of the page.
std::int64_t& CqoDoc::VersionOf(const CString& path)
{
    return GetStoredPage(path).version;
}

bool CqoDoc::WasSavedElsewhere() const
{
    return GetKind() == LinkPage && !IsUntitledPage() && m_fileVersion != VersionOf(GetUrl());
}

// A three-way merge: the stored page and this content are both compared with m_savedContent, the
// state they started from. An empty result means either that nobody else has saved or that no
// merge came about, so callers also ask WasSavedElsewhere.
std::string CqoDoc::JoinNewerPage(const std::string& content) const
{
    if (!WasSavedElsewhere())
        return {};
    auto stored = IsSystemPage() ? ReadOwnSystemFile(GetSystemFileName(m_link)) : ReadWholeFile(GetUrl());
    return stored ? JoinPages(*stored, m_savedContent, content) : std::string();
}

// Outdated only if someone else has saved and the changes can't be joined. This writes out the
// whole page and reads the stored one, but only when the versions differ.
bool CqoDoc::IsOutdated() const
{
    return WasSavedElsewhere() && JoinNewerPage(WriteStoredXml()).empty();
}

void CqoDoc::NoteSaved(const std::string& content, bool isNewContent, bool isJoined)
{
    NoteSavedPage(GetUrl(), m_lastChange, isNewContent);
    // After a merge the file holds more than this document shows. Leaving m_fileVersion behind
    // makes the next save join again instead of dropping what the others wrote.
    if (!isJoined) // else the others' changes aren't here yet
        m_fileVersion = VersionOf(GetUrl());
    // The document's own content, not the merged text: it is the base from which the next merge
    // tells own changes from others'.
    m_savedContent = content;
    m_changeLevel = Unchanged;
    m_unsavedCopy.Delete();
}

bool CqoDoc::IsFileProtected() const
{
    return m_isFileProtected || IsOutdated();
}

std::string CqoDoc::WritePageXml() const
{
    return m_pages ? WritePages(*m_pages) : std::string();
}

// System pages are stored with their addressed settings swapped. The pages are changed for a
// moment although the method is const, and the second swap must follow on every way out.
std::string CqoDoc::WriteStoredXml() const
{
    if (!IsSystemPage())
        return WritePageXml();
    SwapAddressed(*m_pages);
    auto text = WritePageXml();
    SwapAddressed(*m_pages);
    return text;
}

// Only changes of the content are worth a question, or a message when they can't be saved.
BOOL CqoDoc::SaveModified()
{
    if (GetKind() != LinkPage || !GetActivePage())
        return TRUE;
    if (m_changeLevel == ViewChange && (WasSavedElsewhere() || KeepsStoredView(*this, m_lastChange)))
        m_changeLevel = Unchanged; // who comes back finds what is newer
    // Where the page saves by itself, a failed save doesn't keep the user from leaving;
    // SaveSystemPage tells of the loss. The question is left for content that has no automatic
    // way.
    if (IsSystemPage())
        return AutoSave() || m_changeLevel < ContentChange || SavesByItself() || AskToSave();
    if (IsUntitledPage())
        return m_pages->IsEmpty() || AskToSave();
    // A mere view change is written even with automatic saving switched off, and its failure is
    // ignored. A file that was deleted isn't created again for it.
    if (m_changeLevel == ViewChange && !IsFileProtected() && PathFileExists(GetUrl()))
        OnSaveDocument(GetUrl());
    return m_changeLevel < ContentChange || AutoSave() || AskToSave();
}

// TRUE means the page may be left: after No, or after Yes with a successful save. Cancel, a closed
// file dialog or a failed write keep it open.
BOOL CqoDoc::AskToSave()
{
    BringWorkspaceToFront(*this);
    if (auto* child = GetChildFrame())
        child->ActivateFrame();
    UINT question = IsOutdated() ? SaveBesideQuestion : IsSystemPage() ? KeepAsOwnPageQuestion : SaveQuestion;
    int answer = AskAboutSaving(*this, question, MB_YESNOCANCEL);
    return answer == IDNO || (answer == IDYES && DoFileSave());
}

bool CqoDoc::SavesByItself() const
{
    auto* parameters = Services().GetSysParam();
    if (!parameters || !parameters->AutoSavePage || GetKind() != LinkPage || IsUntitledPage() || IsFileProtected())
        return false;
    if (IsSystemPage()) // some lie in files, which stay as they came
        return !GetSystemFileName(m_link).IsEmpty();
    return PathFileExists(GetUrl()); // what the user has deleted doesn't come back by itself
}

// An unchanged page file counts as saved, but an unchanged system page gives false, so callers
// have to look at the change level as well.
bool CqoDoc::AutoSave()
{
    if (!SavesByItself())
        return false;
    if (IsSystemPage())
        return SaveSystemPage();
    if (m_changeLevel == ViewChange)
        return KeepsStoredView(*this, m_lastChange) || OnSaveDocument(GetUrl());
    return m_changeLevel == Unchanged || DoFileSave();
}

// Saves without any dialog. What can't go back to its own place, such as an untitled page, a
// protected file or a failed write, becomes a new file in the user's page folder.
void CqoDoc::SaveUnasked()
{
    auto* folders = Services().GetConfig();
    if (GetKind() != LinkPage || !GetActivePage() || !folders)
        return;
    if (IsSystemPage() && SavesByItself()) {
        // SaveSystemPage shows its message only while this is false.
        m_hasToldLoss = true; // nobody answers a message now
        AutoSave();
        return;
    }
    if (IsUntitledPage() ? m_pages->IsEmpty() : m_changeLevel < ContentChange)
        return;
    bool hasOwnFile = !IsUntitledPage() && !IsSystemPage();
    if (hasOwnFile && !IsFileProtected() && OnSaveDocument(GetUrl()))
        return;
    auto stem = folders->GetUserPageFolder() + "\\" + MakeFileTitle(*this);
    MakeOwnPage(*m_pages);
    auto path = stem + PageExtension;
    // Finds a free name, so that no existing file is replaced: with "Chart" and "Chart (2)" taken,
    // the page becomes "Chart (3)".
    for (int number = 2; PathFileExists(path); ++number)
        path = stem + CString(FormatText(" (%d)", number)) + PageExtension;
    CreateFolder(folders->GetUserPageFolder());
    if (OnSaveDocument(path))
        SetPathName(path);
}

// Nobody has asked for it: a failure is told when the page is left.
void CqoDoc::KeepChanges()
{
    if (m_isKept || !GetActivePage() || (IsUntitledPage() ? m_pages->IsEmpty() : m_changeLevel < ContentChange))
        return;
    // Silences SaveSystemPage for this attempt. The old value is put back afterwards, even though
    // a success has cleared the flag meanwhile, so the message stays due when the page is left.
    bool hadToldLoss = std::exchange(m_hasToldLoss, true);
    bool isSaved = SavesByItself() && (IsSystemPage() ? SaveSystemPage() : OnSaveDocument(GetUrl()));
    m_hasToldLoss = hadToldLoss;
    // If the page can't be saved in its place, a separate unsaved copy holds the changes;
    // NoteSaved deletes it after the next real save. Once m_isKept is set, further calls do
    // nothing.
    m_isKept = isSaved || m_unsavedCopy.Write(MakeFileTitle(*this), WriteAsOwnPage(*m_pages));
    UpdateFrameCounts();
}

// An empty path makes DoSave ask for a name, so a system page or a protected file is never
// overwritten from here.
BOOL CqoDoc::DoFileSave()
{
    return DoSave(IsSystemPage() || IsFileProtected() ? CString() : GetUrl(), TRUE);
}

BOOL CqoDoc::DoSave(const char* text, BOOL replace)
{
    auto* frame = GetMainFrame();
    CString path = text;
    bool asksForName = path.IsEmpty(), isSystem = false;
    // The pages are checked again after the dialog, since they may have gone while it was open.
    // Without a frame there is nobody to ask, and the save fails.
    if (!m_pages || (asksForName && !(frame && frame->ShowPageSaveDialog(path, isSystem))) || !m_pages)
        return FALSE;
    // std::tie holds references: assigning to marks changes the pages themselves, while
    // marksBefore keeps plain copies for a failed save.
    auto marks = std::tie(m_pages->System, m_pages->SystemForm, m_pages->Lock);
    const std::tuple<int, int, int> marksBefore = marks;
    // Must be set before writing, as the marks go into the file. For an own page all three become
    // 0; a system page keeps its lock.
    if (asksForName)
        marks = std::tuple(isSystem, isSystem, isSystem && m_pages->Lock);
    CWaitCursor wait;
    qoResetErrCode();
    if (!OnSaveDocument(path)) {
        marks = marksBefore;
        TellFailure(frame, texts::SaveFailed, path);
        return FALSE;
    }
    if (replace)
        SetPathName(path);
    UpdateFrameCounts();
    return TRUE;
}

// Merges only when writing to the document's own path; under another name the content goes out as
// it is. The link changes only after the file is written, so a failure leaves the document where
// it was.
BOOL CqoDoc::OnSaveDocument(const char* text)
{
    CString path = text;
    auto content = GetKind() == LinkPage ? WritePageXml() : std::string();
    auto joined = path == GetUrl() ? JoinNewerPage(content) : std::string();
    // The file's former content is lost to others: it is another file, or a newer page that
    // couldn't be joined. NoteSaved then reports new content even if only the view has changed
    // here.
    bool replacesOther = path != GetUrl() || (WasSavedElsewhere() && joined.empty());
    if (content.empty() || !WriteWholeFile(path, joined.empty() ? content : joined))
        return Fail(PageNotWritten);
    if (path != GetUrl())
        m_link.Set(LinkPage, path);
    m_isFileProtected = false;
    NoteSaved(content, m_changeLevel >= ContentChange || replacesOther, !joined.empty());
    return TRUE;
}

// Stores a copy under the key and leaves link, change level and version alone, so the document
// still counts as unsaved. A store error is only logged.
bool CqoDoc::SavePageDocumentToSQLite(const CString& key)
{
    auto text = GetKind() == LinkPage ? WritePageXml() : std::string();
    if (text.empty())
        return Fail(PageNotWritten);
    auto& store = CTempFileStore::Instance();
    CMemFile file, old;
    CString error;
    file.Write(text.data(), static_cast<UINT>(text.size()));
    // An entry that is found and not empty is updated, and otherwise one is inserted.
    bool exists = store.LoadFile(key, old, error) && old.GetLength() > 0;
    if (exists ? store.UpdateFile(key, file, error) : store.InsertFile(key, file, error))
        return true;
    WriteProgramLog(LogError, "CqoDoc::SavePageDocumentToSQLite() --> %s Fail!!, ErrMsg = %s",
        exists ? "UpdateFile" : "InsertFile", error);
    return false;
}

// False also means that there was nothing to save. A view change that is older than the stored
// view is dropped and counts as done.
bool CqoDoc::SaveSystemPage()
{
    auto* folders = Services().GetConfig();
    auto name = GetSystemFileName(m_link);
    if (m_changeLevel == Unchanged || name.IsEmpty() || !folders)
        return false;
    if (m_changeLevel == ViewChange && KeepsStoredView(*this, m_lastChange)) {
        m_changeLevel = Unchanged;
        return true;
    }
    auto content = WriteStoredXml();
    auto joined = JoinNewerPage(content);
    CString text = joined.empty() ? content : joined;
    text.Replace(" Zoom=\"1\"", "");
    // The save call below gets a name without a folder, so the folder has to be set first.
    qoRCSetPath(folders->GetUserDataFolder());
    CString error;
    if (text.IsEmpty() || !qoRcSaveSysFile(name, text, text.GetLength(), error)) {
        WriteProgramLog(LogError, "CqoDoc::SaveSystemPage() --> %s", error);
        // A lost content change is told once; further failures stay silent until a save succeeds
        // and clears the flag. Lost view changes are only logged.
        if (m_changeLevel >= ContentChange && !std::exchange(m_hasToldLoss, true)) {
            Fail(PageNotWritten);
            TellFailure(GetMainFrame(), texts::SaveFailed, GetTitle());
        }
        return false;
    }
    NoteSaved(content, m_changeLevel >= ContentChange, !joined.empty());
    m_hasToldLoss = false;
    return true;
}

void CqoDoc::RestoreSystemPage()
{
    auto name = GetSystemFileName(m_link);
    // Other workspaces may still show what goes now, and must not bring it back.
    if (ReadOwnSystemFile(name))
        NoteSavedPage(GetUrl(), m_lastChange, true);
    if (RestoreDeliveredPage(name) && OnOpenDocument(m_link.GetAddress() + ReplaceMark))
        ShowAnew();
}

// Writes where the page is found, not the page itself. An untitled page has no such place, and
// false comes back without an error being set.
bool CqoDoc::SaveLinkFile(const CString& path)
{
    if (GetKind() == LinkNone || IsUntitledPage())
        return false;
    XmlDocument document;
    document.CreateRoot("Link");
    auto root = CXmlAttrSet::Create(document, TRUE);
    return (m_link.Save(root.get()) && WriteWholeFile(path, ToFileText(document))) || Fail(LinkNotWritten);
}

bool CqoDoc::SaveLayoutFile(const CString& path)
{
    auto* page = GetActivePage();
    if (!page)
        return false;
    CLayout layout;
    layout.CopyFromPage(*page);
    XmlDocument document;
    document.CreateRoot("Layout");
    auto root = CXmlAttrSet::Create(document, TRUE);
    return (layout.Save(root.get()) && WriteWholeFile(path, ToFileText(document))) || Fail(LayoutNotWritten);
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CqoDoc::OnSavePage()
{
    // After Yes on an outdated page, DoFileSave sees it as protected and asks for another name, so
    // the newer file stays.
    if (!IsOutdated() || AskAboutSaving(*this, SaveBesideQuestion, MB_YESNO) == IDYES)
        DoFileSave();
}
void CqoDoc::OnSavePageAs()
{
    DoSave("", TRUE);
}

void CqoDoc::OnSaveLayout()
{
    auto* frame = GetMainFrame();
    CString path;
    if (!frame || !frame->ShowLayoutSaveDialog(path))
        return;
    qoResetErrCode();
    if (!SaveLayoutFile(path))
        TellFailure(frame, SaveLayoutFailedText, path);
}

void CqoDoc::OnUpdateSavePage(CCmdUI* command)
{
    command->Enable(CanSavePage());
}
void CqoDoc::OnUpdateSaveLayout(CCmdUI* command)
{
    // SaveLayoutFile copies the cells of the active page and fails without one.
    command->Enable(GetActivePage() != nullptr);
}
