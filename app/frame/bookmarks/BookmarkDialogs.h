#pragma once

#include "app/frame/bookmarks/Bookmarks.h"
#include "libs/controls/IconButton.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/listbox.h"
#include "platform/ctl/tooltip.h"
#include "platform/ctl/treectrl.h"
#include "platform/dlg/dialog.h"
#include "platform/gdi/imagelist.h"

// The dialogs change the bookmarks that they are given; the caller saves those after IDOK.

// True when there is nothing to tell the user.
bool CheckBookmarkResult(CWnd* parent, BookmarkResult result);

// Shows the entries of a folder, and knows their paths.
class CBookmarkTree : public CTreeCtrl {
public:
    void Attach(int id, CWnd* dialog);
    void ShowEntries(const Bookmark& folder, bool isExpanded);
    void ShowFolders(const Bookmark& root); // the root too
    Bookmark::Path GetPath(HTREEITEM item) const; // empty for none
    Bookmark::Path GetSelectedPath() const { return GetPath(GetSelectedItem()); }
    void SelectPath(const Bookmark::Path& path);

private:
    void Clear();
    HTREEITEM Add(const Bookmark& entry, const Bookmark::Path& path, HTREEITEM parent);
    void AddChildren(const Bookmark& folder, Bookmark::Path path, HTREEITEM parent, bool withBookmarks);
    void ExpandAll();

    CImageList m_images;
    std::vector<std::pair<HTREEITEM, Bookmark::Path>> m_paths;
};

// Asks for the name of a bar or a folder.
class CBookMarkAdd : public CDialog {
public:
    enum Purpose { AddBar, RenameBar, AddFolder };

    CBookMarkAdd(CWnd* parent, const CString& name, Purpose purpose);
    const CString& GetName() const { return m_name; }
    BOOL OnInitDialog() override;

private:
    void OnOK() override;

    CString m_name;
    Purpose m_purpose;
};

// Adds a page to a bar, or to a folder in it.
class CBookMarkAddPageDlg : public CDialog {
public:
    CBookMarkAddPageDlg(Bookmark& bar, Bookmark page, CWnd* parent);
    BOOL OnInitDialog() override;

private:
    void OnOK() override;

    Bookmark& m_bar;
    Bookmark m_page;
    CBookmarkTree m_folders;
};

// Edits a bar. `sources`: folders of what may go onto it.
class CBookMarkSetCur : public CDialog {
public:
    CBookMarkSetCur(CWnd* parent, Bookmark& bar, std::vector<Bookmark> sources);
    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    void PrepareButtons();
    Bookmark& GetSource() { return m_sources.at(m_sourceBox.GetCurSel()); }
    void Show(const Bookmark::Path& selected);
    void Insert(Bookmark entry);
    void Move(int by);
    void EnableButtons();
    void OnSourceChosen();
    void OnAdd();
    void OnNewFolder();
    void OnRename();
    void OnDelete();
    void OnUp() { Move(-1); }
    void OnDown() { Move(1); }
    void OnSelected(NMHDR*, LRESULT*) { EnableButtons(); }
    void OnSourceDoubleClick(NMHDR*, LRESULT*) { OnAdd(); }
    void OnBarClick(NMHDR*, LRESULT*);
    void OnRenamed(NMHDR* header, LRESULT* result);

    Bookmark& m_bar;
    std::vector<Bookmark> m_sources;
    CComboBox m_sourceBox;
    CBookmarkTree m_sourceTree, m_barTree;
    std::array<CQOIconButton, 5> m_buttons;
    CToolTipCtrl m_tips;

    DECLARE_MESSAGE_MAP()
};

// Orders the bars.
class CBookMarkSetSequ : public CDialog {
public:
    CBookMarkSetSequ(CWnd* parent, Bookmark& root, int selected);
    BOOL OnInitDialog() override;

private:
    void Show();
    void Move(int by);
    void OnUp() { Move(-1); }
    void OnDown() { Move(1); }
    void OnSelected();

    Bookmark& m_root;
    int m_selected;
    CListBox m_list;

    DECLARE_MESSAGE_MAP()
};
