#pragma once

#include "app/frame/bookmarks/Bookmarks.h"
#include "ui/ToolBar.h"

#include <map>

enum BookmarkCommand : UINT {
    ToggleBookmarkBar = 6217,
    FirstBookmarkButton = 25311,
    LastBookmarkButton = 25340,
    BookmarkSettingsButton = 25342,
    AddBookmark = 25343,
    EditBookmarksFromBars = 25350,
    NewBookmarkBar = 25352,
    RenameBookmarkBar = 25353,
    DeleteBookmarkBar = 25354,
    OrderBookmarkBars = 25355,
    EditBookmarks = 25356,
    FirstBookmarkItem = 25360, // of the open folders
    LastBookmarkItem = 25510,
};

// Shows one of the user's bars of bookmarks, behind the box that chooses it.
class CBookmarkBar : public CQOToolBar {
public:
    DECLARE_DYNCREATE(CBookmarkBar)

    void ShowBar(const Bookmark& root, int index); // the first one for an index outside
    int GetShownIndex() const { return GetBookmarkBox()->GetCurSel(); } // -1: there is no bar
    CString GetShownName() const;

    const Bookmark* Find(UINT command) const; // of a button, or of an item of an open folder
    void FillFolder(CXTPPopupBar& popup, UINT command); // as it opens

private:
    void AddEntries(CXTPControls& controls, const Bookmark& folder, UINT firstCommand);

    std::map<UINT, Bookmark> m_entries;
};
