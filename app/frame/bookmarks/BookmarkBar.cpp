/*
 * Fills a toolbar with the entries of one bar of bookmarks and remembers, by command number, which
 * entry a control stands for. ShowBar starts afresh with the box and the top row; FillFolder adds
 * a folder's entries when its popup opens. Both go through AddEntries, which copies the entries
 * into m_entries. Find answers from these copies, so the tree passed in need not outlive the call.
 */
#include "app/frame/bookmarks/BookmarkBar.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/win/menu.h"

#include <ranges>

IMPLEMENT_DYNCREATE(CBookmarkBar, CQOToolBar)

namespace {

constexpr UINT BookmarkIcon = 25357;
constexpr UINT FolderIcon = 25358;
constexpr UINT EntriesPerLevel = Bookmark::MostEntries;

}

void CBookmarkBar::ShowBar(const Bookmark& root, int index)
{
    auto* images = GetCommandBars()->GetImageManager();
    for (UINT icon : { BookmarkIcon, FolderIcon }) {
        if (!images->GetImage(icon))
            images->SetIcon(LoadIcon(icon, GetIconSize().cx, GetIconSize().cy), icon);
    }
    for (UINT id = FirstBookmarkButton; id <= LastBookmarkButton; ++id)
        RemoveControl(id);
    m_entries.clear();
    auto& box = *GetBookmarkBox();
    box.ResetContent();
    for (auto& bar : root.children)
        box.AddString(bar.name);
    if (root.children.empty())
        return;
    if (index < 0 || index >= std::ssize(root.children))
        index = 0;
    box.SetCurSel(index);
    AddEntries(*GetControls(), root.children[index], FirstBookmarkButton);
    if (auto* first = GetControls()->FindControl(FirstBookmarkButton))
        first->SetBeginGroup(TRUE);
}

CString CBookmarkBar::GetShownName() const
{
    return GetShownIndex() < 0 ? CString() : GetBookmarkBox()->GetText(GetShownIndex());
}

const Bookmark* CBookmarkBar::Find(UINT command) const
{
    auto found = m_entries.find(command);
    return found == m_entries.end() ? nullptr : &found->second;
}

// One folder is open at each level, so each level has commands of its own.
void CBookmarkBar::FillFolder(CXTPPopupBar& popup, UINT command)
{
    auto* folder = Find(command);
    // A button's folder fills level 0, an item's folder the level after its own. Item 25395 lies
    // in level 1, since 35 / 30 is 1, so its folder gets level 2, from 25420. Level 4 ends at
    // 25509 and is the last that fits; a deeper folder opens empty.
    UINT level = command < FirstBookmarkItem ? 0 : (command - FirstBookmarkItem) / EntriesPerLevel + 1;
    UINT first = FirstBookmarkItem + level * EntriesPerLevel;
    popup.GetControls()->RemoveAll();
    // The map keeps `folder` valid while AddEntries inserts, and the numbers written are those of
    // another level.
    if (folder && first + EntriesPerLevel <= LastBookmarkItem)
        AddEntries(*popup.GetControls(), *folder, first);
}

void CBookmarkBar::AddEntries(CXTPControls& controls, const Bookmark& folder, UINT firstCommand)
{
    UINT id = firstCommand;
    for (auto& entry : folder.children | std::views::take(EntriesPerLevel)) {
        auto* control = entry.IsFolder() ? static_cast<CXTPControl*>(new CXTPControlPopup) : new CXTPControlButton;
        controls.Add(control, id);
        control->SetCaption(EscapeMenuText(ShortenBookmarkName(entry.name)));
        control->SetTooltip(entry.name);
        control->SetDescription(entry.name);
        control->SetIconId(entry.IsFolder() ? FolderIcon : BookmarkIcon);
        control->SetStyle(xtpButtonIconAndCaption);
        m_entries[id++] = entry;
    }
}
