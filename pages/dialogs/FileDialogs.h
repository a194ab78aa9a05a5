#pragma once

#include "pages/dialogs/FileTree.h"
#include "platform/dlg/dialog.h"

// What leads to the user's files from elsewhere. A feature of the frame manager has it.
class IPageLinks {
public:
    virtual void OnPageMoved(const CString& from, const CString& to) = 0; // or a folder of pages

protected:
    ~IPageLinks() = default;
};
// A page or a folder of them is elsewhere now: open pages go on there, and so does what leads to them.
void FollowMovedPages(const CString& from, const CString& to);

// Shows one of the user's folders as a tree. Answers those of the buttons for a new folder, renaming, deleting and
// moving that its template has.
class CFileTreeDlg : public CDialog {
public:
    BOOL OnInitDialog() override;

protected:
    CFileTreeDlg(UINT templateId, CWnd* parent, UserFolder folder, CFileTree::Content = CFileTree::FoldersAndFiles);

    virtual void OnSelected();
    virtual void OnFileChosen() { } // by a double click
    void EnableItem(int id, bool isEnabled);

    const UserFolder m_folder;
    CFileTree m_tree;

    DECLARE_MESSAGE_MAP()

private:
    void Show(const CString& selected);
    void Move(const UserFile& file, const CString& target);
    void OnNewFolder();
    void OnRename();
    void OnDelete();
    void OnMove();
    void OnSelectionChanged(NMHDR*, LRESULT*) { OnSelected(); }
    void OnDoubleClick(NMHDR*, LRESULT*);

    CFileTree::Content m_content;
};

class CPageOpenDlg : public CFileTreeDlg {
public:
    explicit CPageOpenDlg(CWnd* parent);
    const CString& GetPath() const { return m_path; }

private:
    void OnSelected() override;
    void OnFileChosen() override { OnOK(); }
    void OnOK() override;

    CString m_path;
};

// Asks for the name and the folder of a file to be written. Before it ends, the user has agreed to replace an existing
// one.
class CFileNameDlg : public CFileTreeDlg {
public:
    const CString& GetPath() const { return m_path; }
    BOOL OnInitDialog() override;

protected:
    // `name` is offered at first; as a path below the folder it also chooses where.
    CFileNameDlg(UINT templateId, CWnd* parent, UserFolder folder, const CString& name);
    void OnOK() override;

private:
    void OnSelected() override;
    void OnFileChosen() override { OnOK(); }

    CString m_path;
};

class CPageSaveDlg : public CFileNameDlg {
public:
    CPageSaveDlg(CWnd* parent, const CString& name);
    bool IsSystemPage() const { return m_isSystemPage; } // offered only to those who edit them
    BOOL OnInitDialog() override;

private:
    void OnOK() override;

    bool m_isSystemPage = false;
};

class CLayoutSaveDlg : public CFileNameDlg {
public:
    explicit CLayoutSaveDlg(CWnd* parent);
};

class CAddFavDlg : public CFileNameDlg {
public:
    CAddFavDlg(const CString& name, CWnd* parent);
};

// Its changes take effect at once.
class CEditFavDlg : public CFileTreeDlg {
public:
    explicit CEditFavDlg(CWnd* parent);
};
