/*
 * Makes, opens, copies and saves pages, and opens those that the configuration or the user has put
 * within reach. Buttons and menu items carry consecutive ids, and the handlers subtract the first
 * id to get an index into a list such as m_systemPages or m_commonPages. The common pages are read
 * from their file before each use, so an index refers to the file as it is now. Addresses pass
 * through a macro or menu expansion where they may hold placeholders, and then go to
 * OpenDocumentUrl or OpenMenuAddress.
 */
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "libs/files/RcFile.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "pages/dialogs/FileDialogs.h"
#include "pages/dialogs/PageListDialogs.h"
#include "pages/dialogs/PageNewDlg.h"
#include "pages/dialogs/PageNoDialogs.h"
#include "pages/PageCommands.h"
#include "pages/PageData.h"
#include "pages/XmlConfigMgr.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "ui/ToolBar.h"
#include "util/Config.h"
#include "util/Services.h"

// The commands that make, find and remember pages.

namespace {

constexpr int SystemPagesMap = 1104;
constexpr int QuickPageMap = 1950;
constexpr int FavouritesMap = 2000;
constexpr UINT LinkFailedText = 35044;
constexpr UINT SaveForFavouriteText = 43510;
constexpr UINT RestoreAllPagesText = 43536;
constexpr UINT CommonPagesFailedText = 62960;

// Empty when there is no configuration; loading and saving both take the path from here, so they
// always mean the same file.
CString GetCommonPagesFile()
{
    auto* folders = Services().GetConfig();
    return folders ? folders->GetUserDataFolder() + "\\CommonPage.xml" : CString();
}

}

// ---- New, open, save ----------------------------------------------------------------------------------------------

// Reports and trade views have no room for a page.
bool CMainFrame::IsPageCommandAllowed(UINT id) const
{
    // The kind of work comes from the status bar's item for the current workspace. Ids other than
    // NewPage and OpenPage pass in any workspace.
    int kind = m_statusBar->GetItemState(m_workspace);
    return (id != NewPage && id != OpenPage) || (kind != WorkReports && kind != WorkTrade);
}

void CMainFrame::OnNewPage()
{
    CPageNewDlg dialog(this);
    // The permission is tested again here, and first, so the dialog doesn't appear where a page
    // has no room.
    if (!IsPageCommandAllowed(NewPage) || !RunModal(dialog))
        return;
    // A choice with a mode asks for a new pane of that mode; mode zero means a whole new page
    // built from the chosen layout.
    if (auto& choice = dialog.GetChoice(); choice.mode)
        SendMessage(WM_FRAME_NEWPANE, static_cast<WPARAM>(choice.mode));
    else
        NewPageDocument(choice.layout, choice.isSystemLayout);
}

void CMainFrame::OnOpenPage()
{
    CPageOpenDlg dialog(this);
    if (IsPageCommandAllowed(OpenPage) && RunModal(dialog))
        OpenDocumentUrl(dialog.GetPath(), 0);
}

void CMainFrame::OnCopyPage()
{
    auto* document = GetActiveDoc();
    if (!document || !document->GetPageSet())
        return;
    // The template gets a temporary copy of the page set, so the active document keeps its own
    // data. Success returns here, and what follows runs after a failure.
    if (m_pageTemplate->CopyPageInto(m_workspace, CMultiPageData(*document->GetPageSet())))
        return;
    qoShowMessage(this, texts::NewPageFailed, MB_ICONEXCLAMATION);
    document->EnsureNavRecord();
}

void CMainFrame::OnRestoreSystemPages()
{
    // No is the default button, so pressing Enter by reflex doesn't discard the user's changes to
    // the system pages.
    if (qoShowMessage(this, RestoreAllPagesText, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
        return;
    // One that stays open as it is would be stored again when it is left.
    for (auto* document : GetDocumentsOfAllFrames()) {
        if (document->IsSystemPage())
            document->RestoreSystemPage();
    }
    // The files are reset after the open documents of every frame, not just this one, have been
    // restored.
    qoRcDoResetSysFileAll();
}

void CMainFrame::OnUpdatePageCommand(CCmdUI* command)
{
    auto* document = GetActiveDoc();
    if (command->m_nID == page_command::CopyAsNewPage)
        command->Enable(document && document->GetPageSet());
    else if (command->m_nID == page_command::RestoreSystemPage)
        command->Enable(document && document->IsSystemPage());
    else
        command->Enable(IsPageCommandAllowed(command->m_nID));
}

// The path is both input and output: a non-empty one is what the dialog suggests. After a cancel
// neither argument has been changed.
bool CMainFrame::ShowPageSaveDialog(CString& path, bool& isSystemPage)
{
    auto* document = GetActiveDoc();
    bool isOwnFile = document && !GetPathBelow(UserFolder::Pages().path, document->GetUrl()).IsEmpty();
    // The suggestion is the caller's path if there is one, then the address of a page below the
    // user's page folder, then the title for pages from elsewhere. Testing for a missing document
    // in the first branch keeps the later ones from using a null pointer.
    CPageSaveDlg dialog(this,
        !path.IsEmpty() || !document ? path
            : isOwnFile              ? document->GetUrl()
                                     : document->GetTitle());
    if (!RunModal(dialog))
        return false;
    path = dialog.GetPath();
    isSystemPage = dialog.IsSystemPage();
    return true;
}

bool CMainFrame::ShowLayoutSaveDialog(CString& path)
{
    CLayoutSaveDlg dialog(this);
    if (!RunModal(dialog))
        return false;
    path = dialog.GetPath();
    return true;
}

// True means that there is an active document and that it needs no further saving. An untitled
// page takes both a Yes and a successful save; a titled one is saved without a question, and only
// if it has changes and isn't a system page.
bool CMainFrame::SaveActivePageFor(UINT questionId, UINT buttons)
{
    auto* document = GetActiveDoc();
    if (!document)
        return false;
    if (document->IsUntitledPage())
        return qoShowMessage(this, questionId, buttons | MB_ICONQUESTION) == IDYES && document->DoFileSave();
    return document->GetChangeLevel() == 0 || document->IsSystemPage() || document->DoFileSave();
}

// ---- Pages of the configuration -----------------------------------------------------------------------------------

void CMainFrame::FillCommonPagesBar(CQOToolBar& bar)
{
    auto* configuration = GetXmlConfigMgr();
    bar.GetControls()->RemoveAll();
    // Cleared together with the buttons, because a button's id is its index in this list.
    m_systemPages.clear();
    for (auto& page : configuration ? configuration->GetModuleMapArray(SystemPagesMap) : std::vector<CQOMapNode>()) {
        auto* button = new CQOControlButton;
        button->SetCaption(page.name);
        button->SetTooltip(page.description);
        button->SetStyle(xtpButtonCaption);
        // The size is read before the push below, so it is the index this page is about to get:
        // the third button gets FirstSystemPage + 2.
        bar.GetControls()->Add(button, FirstSystemPage + static_cast<UINT>(m_systemPages.size()));
        // An address that can't be opened is kept as an empty entry. Leaving it out would shift
        // the later indexes against their buttons; this way OnUpdateSystemPage just greys the one
        // button.
        m_systemPages.push_back(CanOpenUrl(page.address) ? page.address : CString());
    }
}

void CMainFrame::OnSystemPage(UINT id)
{
    // The subtraction is unsigned, so an id below FirstSystemPage wraps to a huge number and fails
    // the same comparison as one past the end.
    if (id - FirstSystemPage < m_systemPages.size())
        OpenMenuAddress(ExpandMenuAddress(m_systemPages[id - FirstSystemPage]));
}

void CMainFrame::OnUpdateSystemPage(CCmdUI* command)
{
    std::size_t index = command->m_nID - FirstSystemPage;
    command->Enable(index < m_systemPages.size() && !m_systemPages[index].IsEmpty());
}

// Of the nodes in the map only the first is opened; an empty map does nothing.
void CMainFrame::OnMapPage(UINT id)
{
    auto* configuration = GetXmlConfigMgr();
    auto nodes = configuration ? configuration->GetModuleMapArray(id == QuickPage ? QuickPageMap : FavouritesMap)
                               : std::vector<CQOMapNode>();
    if (!nodes.empty())
        OpenMenuAddress(AppValues().ReplaceUrlMacros(nodes.front().address));
}

// ---- Pages that the user keeps at hand ----------------------------------------------------------------------------

void CMainFrame::OnRecentFile(UINT id)
{
    if (auto path = m_recentFiles.GetEntry(static_cast<int>(id - FirstRecentFile)); !path.IsEmpty())
        OpenDocumentUrl(path, 0);
}

// Another frame may have changed them, or another user has logged in.
void CMainFrame::LoadCommonPages()
{
    // Emptied first, so that nothing from an earlier load or another user stays behind.
    m_commonPages = {};
    m_commonPages.Load(GetCommonPagesFile());
    m_commonPages.DropMissingFiles();
}

void CMainFrame::OnCommonPage(UINT id)
{
    LoadCommonPages();
    // The id gives the slot and not the number shown in the menu, as FillCommonPages numbers the
    // named slots without gaps.
    auto address = AppValues().ReplaceUrlMacros(m_commonPages.At(static_cast<int>(id - FirstCommonPage)).address);
    if (!address.IsEmpty())
        OpenDocumentUrl(address, 0);
}

void CMainFrame::OnEditCommonPages()
{
    // Pages whose files are gone have been dropped by the time the dialog opens, so confirming it
    // also removes them from the stored file.
    LoadCommonPages();
    CPageCommonDlg dialog(this, m_commonPages.GetPages(), CCommonPages::Count);
    if (!RunModal(dialog))
        return;
    m_commonPages.SetPages(dialog.GetPages());
    SaveCommonPages();
}

void CMainFrame::SaveCommonPages()
{
    if (!m_commonPages.Save(GetCommonPagesFile()))
        qoShowMessage(this, CommonPagesFailedText, MB_ICONEXCLAMATION);
}

void CMainFrame::OnFavourite(UINT id)
{
    // The ids are handed out when the favourites pop-up is filled; one that the map doesn't know
    // is ignored.
    if (auto* command = Map(FavouriteMap).GetCommand(id))
        OpenUrl(CString(command->address));
}

void CMainFrame::OnAddFavourite()
{
    // Success here also guarantees an active document, which the lines below use without a test of
    // their own.
    if (!SaveActivePageFor(SaveForFavouriteText, MB_YESNO))
        return;
    CAddFavDlg dialog(GetActiveDoc()->GetTitle(), this);
    if (!RunModal(dialog))
        return;
    qoResetErrCode();
    if (!GetActiveDoc()->SaveLinkFile(dialog.GetPath()))
        ShowFileError(LinkFailedText, dialog.GetPath());
}

void CMainFrame::OnEditFavourites()
{
    CEditFavDlg dialog(this);
    RunModal(dialog);
}

// ---- Page numbers -------------------------------------------------------------------------------------------------

void CMainFrame::OnPageNumbers()
{
    auto* numbers = Services().GetPageNoFile();
    if (!numbers)
        return;
    CPageNoDlg dialog(this, *numbers);
    if (RunModal(dialog))
        QOSCall("", -1, QOSC_PageNumbers);
}

void CMainFrame::OnListPageNumbers()
{
    auto* numbers = Services().GetPageNoFile();
    if (!numbers)
        return;
    CPageNoListDlg dialog(this, *numbers);
    if (RunModal(dialog))
        OpenPageNumber(dialog.GetNumber());
}

// Returns false, with nothing opened, for an unknown number, an address that can't be opened or a
// workspace that shows neither quotes nor reports.
bool CMainFrame::OpenPageNumber(int number)
{
    auto* numbers = Services().GetPageNoFile();
    auto* entry = numbers ? numbers->Find(number) : nullptr;
    int kind = m_statusBar->GetItemState(m_workspace);
    if (!entry || !CanOpenUrl(entry->address) || (kind != WorkQuotes && kind != WorkReports))
        return false;
    auto address = ExpandMenuAddress(entry->address);
    // Reports have no room for a page, so the frame moves to the first workspace before it opens
    // one. The address has already been expanded, while the reports were still in view.
    if (kind == WorkReports)
        SwitchWorkspace(0);
    // Numbers of the user's own open as documents, the others take the same way as menu addresses.
    if (CPageNoFile::IsUserNumber(number))
        OpenDocumentUrl(address, 0);
    else
        OpenMenuAddress(address);
    return true;
}
