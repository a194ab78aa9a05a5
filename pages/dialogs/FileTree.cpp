/*
 * Fills a tree control with the user's files of one kind and tells dialogs what is selected in it.
 * Each inserted item is also kept with its UserFile in m_entries, and the lookups by selection and
 * by path search that vector, so the two have to change together. Attach comes first, as the items
 * go into the dialog's control; then AddFolder and AddGroup add one root per call, both by way of
 * AddRoot.
 */
#include "pages/dialogs/FileTree.h"

#include "libs/controls/Pictures.h"
#include "pages/dialogs/Texts.h"
#include "platform/file/path.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

UserFolder MakeFolder(CString (CConfig::*get)() const, const char* extension, UINT titleId)
{
    // Without a configuration the path stays empty, while the extension and the title are still
    // set.
    auto* folders = Services().GetConfig();
    return { folders ? (folders->*get)() : CString(), extension, titleId };
}

}

UserFolder UserFolder::Pages()
{
    return MakeFolder(&CConfig::GetUserPageFolder, PageExtension, page_text::OwnPages);
}

UserFolder UserFolder::Favourites()
{
    return MakeFolder(&CConfig::GetUserFavoriteFolder, LinkExtension, page_text::Favourites);
}

UserFolder UserFolder::Layouts()
{
    return MakeFolder(&CConfig::GetUserLayoutFolder, LayoutExtension, page_text::OwnLayouts);
}

void SetTreeImages(CTreeCtrl& tree, CImageList& images)
{
    constexpr UINT TreeStrip = 25349;
    constexpr int ImageWidth = 16;
    // The control keeps just a handle, so `images` has to live as long as the tree shows them.
    images.Create(TreeStrip, ImageWidth, 0, StripMask);
    tree.SetImageList(&images, TVSIL_NORMAL);
}

void CFileTree::Attach(CWnd* dialog)
{
    SubclassDlgItem(ControlId, dialog);
    SetTreeImages(*this, m_images);
}

void CFileTree::Clear()
{
    // Deleting items can report a change of selection; with the entries gone first, a handler that
    // asks for the selected file gets null.
    m_entries.clear();
    DeleteAllItems();
}

void CFileTree::AddFolder(const UserFolder& folder, Content content)
{
    // FoldersOnly drops the files afterwards. Nothing lies below a file, so the depths of the
    // remaining folders still fit together.
    auto files = ListUserFiles(folder.path, folder.extension);
    if (content == FoldersOnly)
        std::erase_if(files, [](auto& file) { return !file.isFolder; });
    AddRoot({ folder.path, GetString(folder.titleId), 0, true }, files);
}

void CFileTree::AddGroup(const CString& title, const std::vector<UserFile>& entries)
{
    AddRoot({ {}, title, 0, true }, entries);
}

void CFileTree::AddRoot(const UserFile& root, const std::vector<UserFile>& entries)
{
    // parents[n] is the item that an entry of depth n goes under, so a folder must come right
    // before its contents. Folder A at depth 0 makes this {root, A}; B at depth 1 goes under A; C
    // at depth 0 first cuts it back to {root}.
    std::vector<HTREEITEM> parents { AddEntry(root, TVI_ROOT) };
    for (auto& entry : entries) {
        parents.resize(static_cast<std::size_t>(entry.depth) + 1);
        parents.push_back(AddEntry(entry, parents.back()));
    }
    // Has to follow the insertions, as an item without children doesn't expand. A selection made
    // under an earlier root is kept.
    Expand(parents.front(), TVE_EXPAND);
    if (!GetSelectedItem())
        SelectItem(parents.front());
}

HTREEITEM CFileTree::AddEntry(const UserFile& file, HTREEITEM parent)
{
    auto item = file.isFolder ? InsertItem(file.title, TreeFolderImage, TreeOpenFolderImage, parent)
                              : InsertItem(file.title, TreeItemImage, TreeItemImage, parent);
    m_entries.emplace_back(item, file);
    return item;
}

const UserFile* CFileTree::GetSelectedFile() const
{
    // The result points into m_entries, so adding entries or clearing the tree makes it invalid.
    auto found = std::ranges::find(m_entries, GetSelectedItem(), &std::pair<HTREEITEM, UserFile>::first);
    return found == m_entries.end() ? nullptr : &found->second;
}

CString CFileTree::GetSelectedFolder() const
{
    auto* file = GetSelectedFile();
    return !file ? CString() : file->isFolder ? file->path : GetFolderOf(file->path);
}

void CFileTree::SelectPath(const CString& path)
{
    // Both paths are converted before they are compared. The first match in order of insertion
    // wins, and without one the selection stays as it was.
    auto wanted = ToNativePath(path);
    for (auto& [item, file] : m_entries) {
        if (ToNativePath(file.path) != wanted)
            continue;
        SelectItem(item);
        EnsureVisible(item);
        return;
    }
}
