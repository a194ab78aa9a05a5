#include "app/frame/bookmarks/BookmarkBar.h"
#include "app/frame/bookmarks/BookmarkDialogs.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/MenuBuilder.h"
#include "app/frame/StatusBar.h"
#include "libs/qoCommon/Common.h"
#include "pages/dialogs/FileTree.h"
#include "pages/XmlConfigMgr.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"

namespace {

constexpr const char* Section = "BMBar";
constexpr UINT AskDeleteText = 37463;
constexpr UINT OwnPagesText = 62924;
constexpr UINT SaveForBookmarkText = 62929;
constexpr UINT KeepOneBarText = 62962;

CBookmarkFile LoadBookmarks()
{
    CBookmarkFile file;
    file.Load(GetXmlConfigMgr()->GetDeliveredBookmarks());
    return file;
}

Bookmark ListOwnPages()
{
    Bookmark root { GetString(OwnPagesText) };
    Bookmark::Path folder;
    for (auto& file : ListUserFiles(UserFolder::Pages().path, PageExtension)) {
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
        if (int at = caption.Find(mark); at > 0)
            end = std::min(end, at);
    }
    return caption.Left(end);
}

Bookmark ListMenuPages(const CString& name, const CMenu& menu, const CCmdMgr& commands, const CMainFrame& frame)
{
    Bookmark folder { GetPlainName(name) };
    for (int i = 0; i < static_cast<int>(menu.GetMenuItemCount()); ++i) {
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

}

CBookmarkBar* CMainFrame::GetBookmarkBar() const
{
    return DYNAMIC_DOWNCAST(CBookmarkBar, GetFrameBar(BookmarkBar));
}

// The frame stays on the bar of the same name, wherever that has moved.
LRESULT CMainFrame::OnBookmarksChanged(WPARAM, LPARAM)
{
    auto file = LoadBookmarks();
    int index = file.Root().FindChild(GetBookmarkBar()->GetShownName(), true);
    ShowBookmarks(index >= 0 ? index : GetBookmarkBar()->GetShownIndex());
    return 1;
}

void CMainFrame::LoadBookmarkBar()
{
    ShowBookmarks(m_settings.Load(Section, "LastGroup", 0));
}

void CMainFrame::ShowBookmarks(int index)
{
    GetBookmarkBar()->ShowBar(LoadBookmarks().Root(), index);
    m_settings.Save(Section, "LastGroup", GetBookmarkBar()->GetShownIndex());
    RecalcLayout();
}

bool CMainFrame::IsBookmarkBarWanted() const
{
    return m_settings.Load(Section, "Visible", 0) != 0;
}

// A frame without any of these three would have no way to its pages.
bool CMainFrame::MayHideBar(FrameBar id)
{
    auto* other = GetFrameBar(id == SimpleBar ? BookmarkBar : SimpleBar);
    if (other->IsVisible() || GetCommandBars()->GetMenuBar()->IsVisible())
        return true;
    qoShowMessage(this, KeepOneBarText, MB_ICONEXCLAMATION);
    return false;
}

void CMainFrame::OnBookmarkBarToggle()
{
    bool show = !GetBookmarkBar()->IsVisible();
    if (!show && !MayHideBar(BookmarkBar))
        return;
    SetBarVisible(BookmarkBar, show);
    m_settings.Save(Section, "Visible", show);
}

void CMainFrame::OnBookmarkBarChosen(NMHDR*, LRESULT* result)
{
    *result = 1;
    ShowBookmarks(GetBookmarkBar()->GetShownIndex());
}

void CMainFrame::OnBookmark(UINT id)
{
    if (auto* bookmark = GetBookmarkBar()->Find(id); bookmark && !bookmark->IsFolder())
        OpenUrl(ExpandMenuAddress(bookmark->address));
}

void CMainFrame::OnUpdateBookmark(CCmdUI* command)
{
    auto* bookmark = GetBookmarkBar()->Find(command->m_nID);
    command->Enable(bookmark && (bookmark->IsFolder() || CanOpenUrl(bookmark->address)));
}

// ---- Changes ------------------------------------------------------------------------------------------------------

void CMainFrame::OnUpdateBookmarkCommand(CCmdUI* command)
{
    auto& bar = *GetBookmarkBar();
    if (command->m_nID == ToggleBookmarkBar) {
        command->Enable(m_displayMode == Normal);
        command->SetCheck(bar.IsVisible());
    } else
        command->Enable(command->m_nID == NewBookmarkBar || (bar.IsVisible() && bar.GetShownIndex() >= 0));
}

void CMainFrame::OnBookmarkCommand(UINT id)
{
    auto file = LoadBookmarks();
    int index = GetBookmarkBar()->GetShownIndex();
    if ((id != NewBookmarkBar && !file.GetBar(index)) || !ChangeBookmarks(id, file, index)
        || !CheckBookmarkResult(this, file.Save()))
        return;
    if (id == NewBookmarkBar)
        ShowBookmarks(file.GetBarCount() - 1);
    GetAppFrameMgr()->SendToAllMainFrames(WM_FRAME_BOOKMARKS);
}

bool CMainFrame::ChangeBookmarks(UINT command, CBookmarkFile& file, int index)
{
    switch (command) {
    case AddBookmark: {
        if (!SaveActivePageFor(SaveForBookmarkText, MB_YESNOCANCEL))
            return false;
        auto* document = GetActiveDoc();
        Bookmark page { document->GetTitle(), AppValues().MakeUrlPortable(document->GetLinkUrl().GetAddress()) };
        CBookMarkAddPageDlg dialog(*file.GetBar(index), page, this);
        return RunModal(dialog);
    }
    case NewBookmarkBar: {
        CBookMarkAdd dialog(this, "", CBookMarkAdd::AddBar);
        return RunModal(dialog) && CheckBookmarkResult(this, file.AddBar(dialog.GetName()));
    }
    case RenameBookmarkBar: {
        CBookMarkAdd dialog(this, file.GetBar(index)->name, CBookMarkAdd::RenameBar);
        return RunModal(dialog) && CheckBookmarkResult(this, file.Root().Rename({ index }, dialog.GetName()));
    }
    case DeleteBookmarkBar:
        if (qoShowMessage(this, AskDeleteText, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
            return false;
        file.Root().Remove({ index });
        return true;
    case OrderBookmarkBars: {
        CBookMarkSetSequ dialog(this, file.Root(), index);
        return RunModal(dialog);
    }
    default: {
        CBookMarkSetCur dialog(this, *file.GetBar(index), ListBookmarkSources());
        return RunModal(dialog);
    }
    }
}

std::vector<Bookmark> CMainFrame::ListBookmarkSources() const
{
    std::vector<Bookmark> sources { ListOwnPages() };
    for (UINT button = FirstTopMenuButton; auto& menu : m_topMenus) {
        if (auto pages = ListMenuPages(GetCommandCaption(button++), menu, Map(MenuMap), *this); !pages.children.empty())
            sources.push_back(std::move(pages));
    }
    return sources;
}
