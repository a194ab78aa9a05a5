/*
 * Fills menus and a bar with pages and opens the one that is picked. Commands are tied to entries
 * by id: for the bar, the common pages and the recent files a handler subtracts the first id of a
 * range to get an index, while favourites are looked up in m_favourites. Filling and handling must
 * therefore agree on the order. Common pages are read from their file again before each use,
 * whereas the bar's addresses and the favourites hold until they are next filled.
 */
#include "app/frame/pagefiles/PagesAtHand.h"

#include "app/frame/menus/FrameMenus.h"
#include "app/frame/pagefiles/FileError.h"
#include "app/frame/pagefiles/PageCommands.h"
#include "app/frame/PageMove.h"
#include "libs/files/RegConfig.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "pages/dialogs/FileDialogs.h"
#include "pages/dialogs/FileTree.h"
#include "pages/dialogs/PageListDialogs.h"
#include "pages/dialogs/PageNoDialogs.h"
#include "pages/Doc.h"
#include "pages/PageNoFile.h"
#include "pages/XmlConfigMgr.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/popup/PopupBar.h"
#include "shell/AppValues.h"
#include "ui/ToolBar.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/Values.h"

namespace {

constexpr int RecentFileCount = 8;
constexpr int SystemPagesMap = 1104;
constexpr int QuickPageMap = 1950;
constexpr int FavouritesMap = 2000;
constexpr UINT LinkFailedText = 35044;
constexpr UINT SaveForFavouriteText = 43510;
constexpr UINT CommonPagesFailedText = 62960;

CString GetCommonPagesFile()
{
    auto* folders = Services().GetConfig();
    // Without a configuration the path is empty.
    return folders ? folders->GetUserDataFolder() + "\\CommonPage.xml" : CString();
}

}

// Works on its own copy of the file and not on the member of a frame; frames read the file again
// before they use it.
void FollowInCommonPages(const PageMove& move)
{
    CCommonPages pages;
    pages.Load(GetCommonPagesFile());
    bool isChanged = false;
    // The operator doesn't short-circuit, so later slots are followed too once one has changed.
    for (int i = 0; i < CCommonPages::Count; ++i)
        isChanged |= move.Follow(pages.At(i));
    if (isChanged)
        pages.Save(GetCommonPagesFile());
}

REGISTER_FEATURE(CPagesAtHand, 4)

BEGIN_MESSAGE_MAP(CPagesAtHand, CFrameFeature)
ON_COMMAND_RANGE(FirstSystemPage, LastSystemPage, OnSystemPage)
ON_UPDATE_COMMAND_UI_RANGE(FirstSystemPage, LastSystemPage, OnUpdateSystemPage)
ON_COMMAND_RANGE(QuickPage, QuickPage, OnMapPage)
ON_COMMAND_RANGE(ShowFavourites, ShowFavourites, OnMapPage)
ON_COMMAND_RANGE(FirstCommonPage, LastCommonPage, OnCommonPage)
ON_COMMAND(EditCommonPages, OnEditCommonPages)
ON_COMMAND(AddFavourite, OnAddFavourite)
ON_COMMAND(EditFavourites, OnEditFavourites)
ON_COMMAND(PageNumbers, OnPageNumbers)
ON_COMMAND(ListPageNumbers, OnListPageNumbers)
ON_COMMAND_RANGE(FirstRecentFile, LastRecentFile, OnRecentFile)
ON_COMMAND_RANGE(FirstFavourite, LastFavourite, OnFavourite)
END_MESSAGE_MAP()

CPagesAtHand::CPagesAtHand(IFeatureFrame& frame)
    : CFrameFeature(frame)
{
    // Ids for favourites are handed out from this range, which the message map routes to
    // OnFavourite.
    m_favourites.Reset(FirstFavourite, LastFavourite);
}

CFrameMenus& CPagesAtHand::Menus() const
{
    return *Frame().GetFeatures().Find<CFrameMenus>();
}

void CPagesAtHand::OpenAddress(const CString& address)
{
    // An empty address does nothing, so callers can pass on what they found without testing it.
    if (!address.IsEmpty())
        Frame().OpenUrl(address);
}

bool CPagesAtHand::DescribeCommand(UINT id, CString& text) const
{
    // For an id that isn't a favourite's the text stays untouched and the result is false.
    auto* command = m_favourites.GetCommand(id);
    if (command)
        text = command->description;
    return command != nullptr;
}

void CPagesAtHand::OnPopupOpening(CXTPPopupBar& popup, UINT)
{
    // Only a popup that holds the anchor of the recent files is changed, and its entries are built
    // anew at each opening.
    if (auto* anchor = popup.GetControls()->FindControl(FirstRecentFile))
        m_recentFiles.BuildMenu(*anchor);
}

// ---- Pages of the configuration -----------------------------------------------------------------------------------

void CPagesAtHand::FillCommonPagesBar()
{
    auto* bar = Frame().GetFrameBar(CommonPagesBar);
    if (!bar)
        return;
    auto* configuration = GetXmlConfigMgr();
    // The buttons and their addresses are cleared together, since a button's id is derived from
    // the place of its address. This runs again whenever the menus are rebuilt.
    bar->GetControls()->RemoveAll();
    m_systemPages.clear();
    for (auto& page : configuration ? configuration->GetModuleMapArray(SystemPagesMap) : std::vector<CQOMapNode>()) {
        auto* button = new CQOControlButton;
        button->SetCaption(page.name);
        button->SetTooltip(page.description);
        button->SetStyle(xtpButtonCaption);
        // The size is read before the address is added, so the first button gets FirstSystemPage
        // itself and index 0, the second the next id and index 1.
        bar->GetControls()->Add(button, FirstSystemPage + static_cast<UINT>(m_systemPages.size()));
        // A page that can't be opened here still takes a place, with an empty address. Leaving it
        // out would shift the addresses behind it against their buttons; OnUpdateSystemPage greys
        // it instead.
        m_systemPages.push_back(Frame().CanOpenUrl(page.address) ? page.address : CString());
    }
}

void CPagesAtHand::OnSystemPage(UINT id)
{
    // The range of ids may be longer than the list, so the index is checked.
    if (id - FirstSystemPage < m_systemPages.size())
        OpenAddress(Menus().ExpandMenuAddress(m_systemPages[id - FirstSystemPage]));
}

void CPagesAtHand::OnUpdateSystemPage(CCmdUI* command)
{
    std::size_t index = command->m_nID - FirstSystemPage;
    command->Enable(index < m_systemPages.size() && !m_systemPages[index].IsEmpty());
}

void CPagesAtHand::OnMapPage(UINT id)
{
    auto* configuration = GetXmlConfigMgr();
    auto nodes = configuration ? configuration->GetModuleMapArray(id == QuickPage ? QuickPageMap : FavouritesMap)
                               : std::vector<CQOMapNode>();
    // Only the first entry of the map counts; without one the command does nothing.
    if (!nodes.empty())
        OpenAddress(AppValues().ReplaceUrlMacros(nodes.front().address));
}

// ---- Pages that the user keeps at hand ----------------------------------------------------------------------------

void CPagesAtHand::LoadSettings()
{
    // Init comes first, because it sets the capacity and the account that Load goes by.
    m_recentFiles.Init(RecentFileCount);
    m_recentFiles.Load(*Frame().GetRegConfig());
}

void CPagesAtHand::AddRecentFile(CqoDoc* document)
{
    if (document)
        m_recentFiles.AddDocument(*document);
}

void CPagesAtHand::OnRecentFile(UINT id)
{
    // GetEntry gives an empty path for a number beyond the list, and then nothing is opened.
    if (auto path = m_recentFiles.GetEntry(static_cast<int>(id - FirstRecentFile)); !path.IsEmpty())
        Frame().OpenDocumentUrl(path, 0);
}

// Another frame may have changed them, or another user has logged in.
void CPagesAtHand::LoadCommonPages()
{
    // Emptied first, because Load leaves alone the slots that the file doesn't mention.
    m_commonPages = {};
    m_commonPages.Load(GetCommonPagesFile());
    // Drops them from memory only; the file keeps them until the pages are saved after editing.
    m_commonPages.DropMissingFiles();
}

void CPagesAtHand::OnCommonPage(UINT id)
{
    // A page whose file has vanished since the menu was filled is dropped here, and its command
    // then opens nothing.
    LoadCommonPages();
    auto address = AppValues().ReplaceUrlMacros(m_commonPages.At(static_cast<int>(id - FirstCommonPage)).address);
    if (!address.IsEmpty())
        Frame().OpenDocumentUrl(address, 0);
}

void CPagesAtHand::OnEditCommonPages()
{
    LoadCommonPages();
    // The dialog gets the pages without gaps, so confirming it closes them: pages in slots 0 and 3
    // end up in 0 and 1.
    CPageCommonDlg dialog(FrameWnd(), m_commonPages.GetPages(), CCommonPages::Count);
    if (!Frame().RunModal(dialog))
        return;
    m_commonPages.SetPages(dialog.GetPages());
    SaveCommonPages();
}

void CPagesAtHand::SaveCommonPages()
{
    if (!m_commonPages.Save(GetCommonPagesFile()))
        qoShowMessage(FrameWnd(), CommonPagesFailedText, MB_ICONEXCLAMATION);
}

void CPagesAtHand::OnFavourite(UINT id)
{
    if (auto* command = m_favourites.GetCommand(id))
        Frame().OpenUrl(CString(command->address));
}

void CPagesAtHand::OnAddFavourite()
{
    // A favourite is a link, so the page must be stored before it can be linked to. This also
    // fails without an active document, whose title is needed next.
    if (!Frame().GetFeatures().Find<CPageCommands>()->SaveActivePageFor(SaveForFavouriteText, MB_YESNO))
        return;
    CAddFavDlg dialog(Frame().GetActiveDoc()->GetTitle(), FrameWnd());
    if (!Frame().RunModal(dialog))
        return;
    // Clears the noted error, so that ShowFileError doesn't give a reason left from something
    // earlier.
    qoResetErrCode();
    if (!Frame().GetActiveDoc()->SaveLinkFile(dialog.GetPath()))
        ShowFileError(FrameWnd(), LinkFailedText, dialog.GetPath());
}

void CPagesAtHand::OnEditFavourites()
{
    CEditFavDlg dialog(FrameWnd());
    Frame().RunModal(dialog);
}

void CPagesAtHand::FillFavourites(CMenu& menu)
{
    // Done here and not in AppendFavourites, which calls itself for sub-folders and would wipe the
    // commands already added.
    m_favourites.Clear();
    AppendFavourites(menu, UserFolder::Favourites().path);
}

// Folders become sub-menus, link files items.
void CPagesAtHand::AppendFavourites(CMenu& menu, const CString& folder)
{
    for (auto& file : ListUserFiles(folder, LinkExtension)) {
        // The list also holds what lies in sub-folders; those files are left to the call for their
        // own folder.
        if (file.depth > 0)
            continue;
        if (file.isFolder) {
            CMenu popup;
            // The handle belongs to the local CMenu until it is detached below.
            popup.CreatePopupMenu();
            // Filled before it is attached, since only then is it known whether the folder holds
            // anything. An empty one is not attached, and its CMenu destroys it.
            AppendFavourites(popup, file.path);
            // Detach hands the handle to the parent menu; otherwise the destructor of the local
            // CMenu would destroy the sub-menu just added.
            if (popup.GetMenuItemCount())
                menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(popup.Detach()), EscapeMenuText(file.title));
        } else if (auto id = m_favourites.AddCommand(file.path, file.title, file.title))
            menu.AppendMenu(MF_STRING, id, EscapeMenuText(file.title));
    }
}

void CPagesAtHand::FillCommonPages(CMenu& menu)
{
    LoadCommonPages();
    // Counts the shown pages apart from the slots: with only slots 0 and 3 filled the captions
    // start with (1) and (2), but the second keeps the id FirstCommonPage + 3, which OnCommonPage
    // needs.
    int number = 0;
    for (int i = 0; i < CCommonPages::Count; ++i) {
        auto id = FirstCommonPage + static_cast<UINT>(i);
        auto& page = m_commonPages.At(i);
        // The menu must already hold an item for each slot, as items are only renamed or deleted
        // here. Going by id rather than position keeps deletions from disturbing the rest.
        if (page.name.IsEmpty())
            menu.DeleteMenu(id, MF_BYCOMMAND);
        else
            menu.ModifyMenu(
                id, MF_BYCOMMAND | MF_STRING, id, CString(FormatText("(&%d)%s", ++number, EscapeMenuText(page.name))));
    }
}

// ---- Page numbers -------------------------------------------------------------------------------------------------

void CPagesAtHand::OnPageNumbers()
{
    auto* numbers = Services().GetPageNoFile();
    if (!numbers)
        return;
    auto* page = Frame().GetActiveDoc();
    // Without an active document the dialog starts with an empty address.
    CPageNoDlg dialog(FrameWnd(), *numbers, page ? page->GetUrl() : CString());
    if (Frame().RunModal(dialog))
        QOSCall("", -1, QOSC_PageNumbers);
}

void CPagesAtHand::OnListPageNumbers()
{
    auto* numbers = Services().GetPageNoFile();
    if (!numbers)
        return;
    CPageNoListDlg dialog(FrameWnd(), *numbers);
    if (Frame().RunModal(dialog))
        OpenPageNumber(dialog.GetNumber());
}

bool CPagesAtHand::OpenPageNumber(int number)
{
    auto* numbers = Services().GetPageNoFile();
    auto* entry = numbers ? numbers->Find(number) : nullptr;
    int kind = Frame().GetWorkspaceKind(Frame().GetCurrentWorkspace());
    // All reasons to refuse are checked before the workspace is switched, so a refused number
    // leaves the user where he is.
    if (!entry || !Frame().CanOpenUrl(entry->address) || (kind != WorkQuotes && kind != WorkReports))
        return false;
    auto address = Menus().ExpandMenuAddress(entry->address);
    // Reports have no room for a page, so the first workspace is brought up before opening.
    if (kind == WorkReports)
        Frame().SwitchWorkspace(0);
    // Numbers of the user's own open as documents, the others through the general way for
    // addresses.
    if (CPageNoFile::IsUserNumber(number))
        Frame().OpenDocumentUrl(address, 0);
    else
        OpenAddress(address);
    return true;
}
