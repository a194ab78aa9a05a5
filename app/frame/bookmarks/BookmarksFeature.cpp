/*
 * Connects the bookmark bar to the frame: creates the bar, shows and hides it, opens chosen
 * bookmarks and runs the commands that change them. The bookmarks live in the user's file, which
 * is read again for each showing and each change; the frame's settings keep just the index of the
 * shown bar and its visibility. A change goes from OnBookmarkCommand through ChangeBookmarks,
 * which edits a freshly loaded copy, to Save, and then as WM_FRAME_BOOKMARKS to the main frames,
 * where OnBookmarksChanged fills the bar anew. Folders are filled only when their popups open.
 */
#include "app/frame/bars/FrameBars.h"
#include "app/frame/bookmarks/BookmarkBar.h"
#include "app/frame/bookmarks/BookmarkDialogs.h"
#include "app/frame/menus/FrameMenus.h"
#include "app/frame/menus/MenuBuilder.h"
#include "app/frame/pagefiles/PageCommands.h"
#include "libs/files/RegConfig.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/text/Texts.h"
#include "pages/dialogs/FileTree.h"
#include "pages/Doc.h"
#include "pages/XmlConfigMgr.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/IFrameMgr.h"

namespace {

constexpr const char* Section = "BMBar";
constexpr UINT SettingsMenu = 25351;
constexpr UINT OwnPagesText = 62924;
constexpr UINT SaveForBookmarkText = 62929;

CBookmarkFile LoadBookmarks()
{
    CBookmarkFile file;
    // The result is not needed here: the file object remembers a failed load, and its Save then
    // refuses.
    file.Load(GetXmlConfigMgr()->GetDeliveredBookmarks());
    return file;
}

Bookmark ListOwnPages()
{
    Bookmark root { GetString(OwnPagesText) };
    Bookmark::Path folder;
    for (auto& file : ListUserFiles(UserFolder::Pages().path, PageExtension)) {
        // Needs a folder to be listed right before its contents. `folder` is the path of the
        // previous entry, and cutting it to the depth of this one leaves the parent: after folder
        // {0}, a page of depth 1 keeps {0} and goes inside, while one of depth 0 is cut to {} and
        // goes onto the root.
        folder.resize(static_cast<std::size_t>(file.depth));
        auto& entries = root.At(folder).children;
        folder.push_back(static_cast<int>(entries.size()));
        entries.push_back({ file.title, file.isFolder ? CString() : MakePageAddress(file.path) });
    }
    return root;
}

// "自選看盤(&W) [01]" without its key and its page number.
CString GetPlainName(const CString& caption)
{
    int end = caption.GetLength();
    for (auto* mark : { " [", "(&" }) {
        // The earliest mark wins, and one at the very start is ignored, since cutting there would
        // leave no name.
        if (int at = caption.Find(mark); at > 0)
            end = std::min(end, at);
    }
    return caption.Left(end);
}

Bookmark ListMenuPages(const CString& name, const CMenu& menu, const CCmdMgr& commands, const IFeatureFrame& frame)
{
    Bookmark folder { GetPlainName(name) };
    for (int i = 0; i < static_cast<int>(menu.GetMenuItemCount()); ++i) {
        // Submenus are recognised first, as GetMenuItemID has no command number for them. A
        // submenu in which no page can be opened is left out, so no empty folders are offered.
        if (auto* popup = menu.GetSubMenu(i)) {
            CString caption;
            menu.GetMenuString(static_cast<UINT>(i), caption, MF_BYPOSITION);
            if (auto inner = ListMenuPages(caption, *popup, commands, frame); !inner.children.empty())
                folder.children.push_back(std::move(inner));
        } else if (auto* item = commands.GetCommand(menu.GetMenuItemID(i)); item && frame.CanOpenUrl(item->address))
            folder.children.push_back({ GetPlainName(item->text), item->address });
    }
    return folder;
}

// The bar of bookmarks, and the commands that change them.
class CBookmarksFeature : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool CreateToolBars() override
    {
        return Frame().GetFeatures().Find<CFrameBars>()->CreateFrameBar(BookmarkBar, RUNTIME_CLASS(CBookmarkBar));
    }
    void OnLogin() override { LoadBookmarkBar(); }
    void OnBarsRestored() override;
    // The setting stays as it is, so OnBarsRestored can bring the bar back if the user had it
    // shown.
    void OnBarsHidden() override { GetBookmarkBar()->SetVisible(FALSE); }
    bool CreateControl(XTPCREATECONTROL& request) override;
    void OnPopupOpening(CXTPPopupBar& popup, UINT controlId) override;

private:
    CRegConfig& Settings() const { return *Frame().GetRegConfig(); }
    CBookmarkBar* GetBookmarkBar() const;
    void LoadBookmarkBar();
    void ShowBookmarks(int index);
    bool ChangeBookmarks(UINT command, CBookmarkFile& file, int index);
    std::vector<Bookmark> ListBookmarkSources() const;

    LRESULT OnRestore(WPARAM stage, LPARAM);
    LRESULT OnBookmarksChanged(WPARAM, LPARAM);
    void OnBookmarkBarToggle();
    void OnBookmarkBarChosen(NMHDR* header, LRESULT* result);
    void OnBookmark(UINT id);
    void OnUpdateBookmark(CCmdUI* command);
    void OnBookmarkCommand(UINT id);
    void OnUpdateBookmarkCommand(CCmdUI* command);
    void OnUpdateAlways(CCmdUI* command) { command->Enable(); }

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CBookmarksFeature, -1) // its row follows those of the frame's own bars

BEGIN_MESSAGE_MAP(CBookmarksFeature, CFrameFeature)
ON_MESSAGE(WM_FRAME_RESTORE, OnRestore)
ON_MESSAGE(WM_FRAME_BOOKMARKS, OnBookmarksChanged)
ON_COMMAND(ToggleBookmarkBar, OnBookmarkBarToggle)
ON_UPDATE_COMMAND_UI(ToggleBookmarkBar, OnUpdateBookmarkCommand)
ON_NOTIFY(XTP_NOTIFY_EXECUTE, BookmarkBox, OnBookmarkBarChosen)
ON_UPDATE_COMMAND_UI(BookmarkBox, OnUpdateAlways)
ON_UPDATE_COMMAND_UI(BookmarkSettingsButton, OnUpdateAlways)
ON_COMMAND_RANGE(FirstBookmarkButton, LastBookmarkButton, OnBookmark)
ON_UPDATE_COMMAND_UI_RANGE(FirstBookmarkButton, LastBookmarkButton, OnUpdateBookmark)
ON_COMMAND_RANGE(FirstBookmarkItem, LastBookmarkItem, OnBookmark)
ON_UPDATE_COMMAND_UI_RANGE(FirstBookmarkItem, LastBookmarkItem, OnUpdateBookmark)
ON_COMMAND_RANGE(AddBookmark, AddBookmark, OnBookmarkCommand)
ON_UPDATE_COMMAND_UI(AddBookmark, OnUpdateBookmarkCommand)
ON_COMMAND_RANGE(EditBookmarksFromBars, EditBookmarks, OnBookmarkCommand)
ON_UPDATE_COMMAND_UI_RANGE(EditBookmarksFromBars, EditBookmarks, OnUpdateBookmarkCommand)
END_MESSAGE_MAP()

CBookmarkBar* CBookmarksFeature::GetBookmarkBar() const
{
    // The handlers rely on CreateToolBars having made this bar before they run.
    return DYNAMIC_DOWNCAST(CBookmarkBar, Frame().GetFrameBar(BookmarkBar));
}

// The frame stays on the bar of the same name, wherever that has moved.
LRESULT CBookmarksFeature::OnBookmarksChanged(WPARAM, LPARAM)
{
    auto file = LoadBookmarks();
    int index = file.Root().FindChild(GetBookmarkBar()->GetShownName(), true);
    // After a renaming the old name is no longer found, and the same index leads to the renamed
    // bar. If the shown bar was deleted, its index means the bar that moved up, or, when it was
    // the last, the first one by ShowBar's rule.
    ShowBookmarks(index >= 0 ? index : GetBookmarkBar()->GetShownIndex());
    return 1;
}

void CBookmarksFeature::LoadBookmarkBar()
{
    ShowBookmarks(Settings().Load(Section, "LastGroup", 0));
}

void CBookmarksFeature::ShowBookmarks(int index)
{
    GetBookmarkBar()->ShowBar(LoadBookmarks().Root(), index);
    // The box is asked instead of saving `index`, which ShowBar may have replaced by 0; with no
    // bars this saves -1.
    Settings().Save(Section, "LastGroup", GetBookmarkBar()->GetShownIndex());
    Frame().GetFrameWnd().RecalcLayout();
}

LRESULT CBookmarksFeature::OnRestore(WPARAM stage, LPARAM)
{
    if (stage == RestoreBookmarks)
        LoadBookmarkBar();
    return 1;
}

void CBookmarksFeature::OnBarsRestored()
{
    GetBookmarkBar()->SetVisible(Settings().Load(Section, "Visible", 0) != 0);
}

bool CBookmarksFeature::CreateControl(XTPCREATECONTROL& request)
{
    if (request.id != BookmarkSettingsButton || !request.isForToolBar)
        return false;
    request.control = new CXTPControlPopup(xtpControlPopup);
    request.control->SetCaption(GetCommandCaption(request.id));
    request.control->SetStyle(xtpButtonAutomatic);
    return true;
}

void CBookmarksFeature::OnPopupOpening(CXTPPopupBar& popup, UINT controlId)
{
    // Numbers known to the bar are tried first; a popup that belongs neither to a bookmark folder
    // nor to the settings button is left untouched.
    if (GetBookmarkBar()->Find(controlId))
        GetBookmarkBar()->FillFolder(popup, controlId);
    else if (CMenu menu; controlId == BookmarkSettingsButton && menu.LoadMenu(SettingsMenu))
        popup.LoadMenu(menu.GetSubMenu(0));
}

void CBookmarksFeature::OnBookmarkBarToggle()
{
    bool show = !GetBookmarkBar()->IsVisible();
    if (!show && !Frame().GetFeatures().Find<CFrameBars>()->MayHideBar(BookmarkBar))
        return;
    GetBookmarkBar()->SetVisible(show);
    Settings().Save(Section, "Visible", show);
}

void CBookmarksFeature::OnBookmarkBarChosen(NMHDR*, LRESULT* result)
{
    *result = 1;
    // The box already has the new choice, so its own index is what to show; going through
    // ShowBookmarks also rereads the file and saves the choice.
    ShowBookmarks(GetBookmarkBar()->GetShownIndex());
}

void CBookmarksFeature::OnBookmark(UINT id)
{
    if (auto* bookmark = GetBookmarkBar()->Find(id); bookmark && !bookmark->IsFolder())
        Frame().GetFeatures().Find<CFrameMenus>()->OpenForChosen(bookmark->address);
}

void CBookmarksFeature::OnUpdateBookmark(CCmdUI* command)
{
    auto* bookmark = GetBookmarkBar()->Find(command->m_nID);
    command->Enable(bookmark && (bookmark->IsFolder() || Frame().CanOpenUrl(bookmark->address)));
}

// ---- Changes ------------------------------------------------------------------------------------------------------

void CBookmarksFeature::OnUpdateBookmarkCommand(CCmdUI* command)
{
    auto& bar = *GetBookmarkBar();
    if (command->m_nID == ToggleBookmarkBar) {
        command->Enable(Frame().GetDisplayMode() == IFeatureFrame::Normal);
        command->SetCheck(bar.IsVisible());
    } else
        command->Enable(command->m_nID == NewBookmarkBar || (bar.IsVisible() && bar.GetShownIndex() >= 0));
}

void CBookmarksFeature::OnBookmarkCommand(UINT id)
{
    // Another frame may add one while this is asked.
    if (id == AddBookmark
        && !Frame().GetFeatures().Find<CPageCommands>()->SaveActivePageFor(SaveForBookmarkText, MB_YESNOCANCEL))
        return;
    auto file = LoadBookmarks();
    int index = GetBookmarkBar()->GetShownIndex();
    // ChangeBookmarks dereferences the bar, so it must exist in the file just read, except when a
    // new one is made. A false result means cancelled or refused: `file` is then thrown away with
    // whatever the dialog had changed in it.
    if ((id != NewBookmarkBar && !file.GetBar(index)) || !ChangeBookmarks(id, file, index)
        || !CheckBookmarkResult(FrameWnd(), file.Save()))
        return;
    // AddBar appends, so the new bar has the last index. It is shown before the message goes out,
    // because OnBookmarksChanged goes by the name shown at that time.
    if (id == NewBookmarkBar)
        ShowBookmarks(file.GetBarCount() - 1);
    GetFrameMgr()->SendToAllMainFrames(WM_FRAME_BOOKMARKS);
}

bool CBookmarksFeature::ChangeBookmarks(UINT command, CBookmarkFile& file, int index)
{
    switch (command) {
    case AddBookmark: {
        auto* document = Frame().GetActiveDoc();
        Bookmark page { document->GetTitle(), AppValues().MakeUrlPortable(document->GetLinkUrl().GetAddress()) };
        CBookMarkAddPageDlg dialog(*file.GetBar(index), page, FrameWnd());
        return Frame().RunModal(dialog);
    }
    case NewBookmarkBar: {
        CBookMarkAdd dialog(FrameWnd(), "", CBookMarkAdd::AddBar);
        // AddBar runs after the dialog has closed, so a taken name ends the command with its
        // message.
        return Frame().RunModal(dialog) && CheckBookmarkResult(FrameWnd(), file.AddBar(dialog.GetName()));
    }
    case RenameBookmarkBar: {
        CBookMarkAdd dialog(FrameWnd(), file.GetBar(index)->name, CBookMarkAdd::RenameBar);
        return Frame().RunModal(dialog)
            && CheckBookmarkResult(FrameWnd(), file.Root().Rename({ index }, dialog.GetName()));
    }
    case DeleteBookmarkBar: {
        CSingleDBChecker checker; // another frame's changes would be written over
        if (!checker.Check(FrameWnd())
            || qoShowMessage(FrameWnd(), texts::AskDelete, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
            return false;
        file.Root().Remove({ index });
        return true;
    }
    case OrderBookmarkBars: {
        CBookMarkSetSequ dialog(FrameWnd(), file.Root(), index);
        return Frame().RunModal(dialog);
    }
    default: {
        // EditBookmarks and EditBookmarksFromBars both end up here.
        CBookMarkSetCur dialog(FrameWnd(), *file.GetBar(index), ListBookmarkSources());
        return Frame().RunModal(dialog);
    }
    }
}

std::vector<Bookmark> CBookmarksFeature::ListBookmarkSources() const
{
    auto& menus = *Frame().GetFeatures().Find<CFrameMenus>();
    // The user's own pages are listed even when there are none, so the dialog's source box has a
    // first entry to select.
    std::vector<Bookmark> sources { ListOwnPages() };
    for (UINT button = FirstTopMenuButton; auto& menu : menus.GetTopMenus()) {
        // The button number advances for menus that are left out too; otherwise the captions would
        // slip out of step with the menus.
        if (auto pages = ListMenuPages(GetCommandCaption(button++), menu, menus.GetMenuCommands(), Frame());
            !pages.children.empty())
            sources.push_back(std::move(pages));
    }
    return sources;
}
