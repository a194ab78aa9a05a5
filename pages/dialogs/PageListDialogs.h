/*
 * Declares a base dialog that moves pages from a tree into a list, and two dialogs built on it.
 * The base class does the editing and asks the derived one, through virtual methods, where the
 * pages are kept and whether one may occur twice. A derived OnInitDialog calls the base one,
 * prepares the columns and then calls ShowPages.
 */
#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/SpinBox.h"
#include "pages/AutoPlay.h"
#include "pages/dialogs/FileTree.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/listctrl.h"
#include "platform/dlg/dialog.h"

// Puts pages from a tree into a list, in an order of the user's.
class CPageListDlg : public CDialog {
public:
    BOOL OnInitDialog() override;

protected:
    CPageListDlg(UINT templateId, CWnd* parent, std::size_t mostPages);

    // Must keep returning the vector that the rows show; after a change to it or a switch to
    // another, ShowPages has to follow.
    virtual std::vector<PageEntry>& Pages() = 0;
    // If false, OnAdd selects the row that already has the address instead of adding a second one.
    virtual bool AllowsRepeats() const { return false; }
    virtual void OnSelected();
    void ShowPages(int selected);
    // Null without a selected row.
    PageEntry* GetSelectedPage();

    CFileTree m_tree;
    CListCtrl m_list;

    DECLARE_MESSAGE_MAP()

private:
    void OnAdd();
    void OnRemove();
    void OnUp() { Move(-1); }
    void OnDown() { Move(1); }
    void Move(int by);
    void OnSelectionChanged(NMHDR*, LRESULT*) { OnSelected(); }
    void OnTreeDoubleClick(NMHDR*, LRESULT*) { OnAdd(); }

    std::size_t m_mostPages;
    CQOIconButton m_up, m_down;
};

class CPageCommonDlg : public CPageListDlg {
public:
    CPageCommonDlg(CWnd* parent, std::vector<PageEntry> pages, std::size_t mostPages);
    const std::vector<PageEntry>& GetPages() const { return m_pages; }
    BOOL OnInitDialog() override;

private:
    std::vector<PageEntry>& Pages() override { return m_pages; }

    // The dialog's own vector; the caller fetches the result with GetPages.
    std::vector<PageEntry> m_pages;
};

// Edits the lists and chooses the one that a frame plays. IDOK: they are saved, and that one is to be played.
class CAutoPlayDlg : public CPageListDlg {
public:
    CAutoPlayDlg(CAutoPlayStore& store, int frameIndex, CWnd* parent);
    BOOL OnInitDialog() override;

private:
    std::vector<PageEntry>& Pages() override { return m_edited.GetList(m_edited.GetListIndex(m_frameIndex)); }
    bool AllowsRepeats() const override { return true; }
    void OnSelected() override;
    void OnOK() override;
    // IDCANCEL tells the caller not to play, although the lists are saved and m_store is updated.
    void OnSave() { SaveAndEnd(IDCANCEL); }
    void SaveAndEnd(int result);
    void OnListChosen();
    void OnSecondsChanged();

    // Belongs to the caller, has to outlive the dialog and is assigned only after a successful
    // save.
    CAutoPlayStore& m_store;
    // Takes all edits, so cancelling leaves m_store as it was.
    CAutoPlayStore m_edited;
    int m_frameIndex;
    CComboBox m_listBox;
    CQOSpinBox m_seconds;

    DECLARE_MESSAGE_MAP()
};
