#pragma once

#include "pages/UserFiles.h"
#include "platform/ctl/treectrl.h"
#include "platform/gdi/imagelist.h"

// The folders in which the user keeps files of one kind.
struct UserFolder {
    CString path;
    CString extension;
    UINT titleId = 0;

    static UserFolder Pages();
    static UserFolder Favourites();
    static UserFolder Layouts();
};

// The pictures of trees of pages and bookmarks.
enum TreeImage { TreeItemImage = 2, TreeFolderImage = 3, TreeOpenFolderImage = 4 };
void SetTreeImages(CTreeCtrl& tree, CImageList& images);

// Shows such folders with all that is below them.
class CFileTree : public CTreeCtrl {
public:
    enum Content { FoldersAndFiles, FoldersOnly };
    static constexpr int ControlId = 1315;

    void Attach(CWnd* dialog);
    void Clear();
    void AddFolder(const UserFolder& folder, Content content = FoldersAndFiles);
    // A root of entries that aren't files: their paths are addresses.
    void AddGroup(const CString& title, const std::vector<UserFile>& entries);

    const UserFile* GetSelectedFile() const; // or folder; null without a selection
    CString GetSelectedFolder() const; // for a file the one that holds it
    bool IsRootSelected() const { return GetSelectedItem() && !GetParentItem(GetSelectedItem()); }
    void SelectPath(const CString& path);

private:
    void AddRoot(const UserFile& root, const std::vector<UserFile>& entries);
    HTREEITEM AddEntry(const UserFile& file, HTREEITEM parent);

    CImageList m_images;
    std::vector<std::pair<HTREEITEM, UserFile>> m_entries;
};
