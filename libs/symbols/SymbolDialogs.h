#pragma once

#include "libs/controls/NamedListDlg.h"
#include "libs/controls/RowsEditDlg.h"
#include "libs/symbols/CodesEdit.h"
#include "libs/symbols/SymbolFinder.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/ctl/listbox.h"
#include "platform/ctl/treectrl.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

// Tells the user when that fails.
bool SaveEditedLists(CQOSymbolListMgr& lists, CWnd* parent);
// A stock may have gone to another board since its id was stored; here it has the one by which it is found today.
std::vector<CString> GetPresentEntries(const CQOSymbolListMgr& lists, std::vector<CString> entries);

// Finds a symbol while the user types.
class CSymbolSearchDlg : public CXTResizeDialog {
public:
    CSymbolSearchDlg(const CSymbolTableMgr& table, const CString& text, CWnd* parent);
    const CString& GetSymbol() const { return m_symbol; }

    BOOL OnInitDialog() override;
    void OnOK() override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void OnSearchChanged();
    void OnSize(UINT type, int width, int height);
    void OnActivated(NMHDR* header, LRESULT* result) { OnOK(); }
    DECLARE_MESSAGE_MAP()

private:
    const CSymbolTableMgr& m_table;
    CString m_text;
    CString m_symbol;
    SymbolFinder m_finder;
};

// Chooses one of all lists: the user's, holdings, groups of the service, cloud lists.
class CListChooserDlg : public CXTResizeDialog {
public:
    CListChooserDlg(CQOSymbolListMgr& lists, const CListID& chosen, CWnd* parent);
    const CListID& GetChosen() const { return m_chosen; }

    BOOL OnInitDialog() override;
    void OnOK() override;

protected:
    void OnSearchChanged() { Fill(); }
    void OnTreeChanged(NMHDR* header, LRESULT* result);
    void OnTreeActivated(NMHDR* header, LRESULT* result);
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    struct Entry {
        CListID list;
        CString name;
        CString branch; // the names above it, from the top: "a\tb"
    };
    void Collect();
    void CollectGroups(int listType, int groupKind);
    void Fill();
    void ShowSymbols();
    const Entry* GetSelected() const;

    CQOSymbolListMgr& m_lists;
    CListID m_chosen;
    std::vector<Entry> m_entries;
    CTreeCtrl m_tree;
    CListCtrl m_symbols;
    bool m_isFilling = false;
};

// Ticks the user's lists that hold the symbols.
class CSymbolAddDlg : public CDialog {
public:
    CSymbolAddDlg(CQOSymbolListMgr& lists, std::vector<CString> symbols, const CString& currentList, CWnd* parent);
    bool HasChanged() const { return m_hasChanged; }

    BOOL OnInitDialog() override;
    void OnOK() override;

protected:
    bool AddNewList(); // false: the name can't be
    void OnNewList() { AddNewList(); }
    DECLARE_MESSAGE_MAP()

private:
    int AddRow(const CString& name, bool isTicked);

    CQOSymbolListMgr& m_lists;
    std::vector<CString> m_symbols;
    CString m_currentList;
    CCheckListBox m_list;
    bool m_hasChanged = false;
};

// Edits the name and the symbols of one list.
class CListEditDlg : public CRowsEditDlg {
public:
    // An empty name: a new list. Names of cloud lists are the service's.
    CListEditDlg(CQOSymbolListMgr& lists, const CString& name, int type, CWnd* parent);
    bool HasChanged() const { return m_hasChanged; }
    const CString& GetName() const { return m_name; }
    const CString& GetFormerText() const { return m_former; } // of the list that has changed

    BOOL OnInitDialog() override;
    void OnOK() override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void OnSearchChanged() { m_finder.Update(); }
    void OnAdd() { Add(); }
    void OnAddHeading();
    void OnFinderActivated(NMHDR* header, LRESULT* result) { OnAdd(); }
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    int GetRowCount() const override { return static_cast<int>(m_entries.size()); }
    void ShowRows(int selected) override;
    void SwapRows(int one, int other) override { std::swap(m_entries[one], m_entries[other]); }
    void RemoveRow(int row) override { m_entries.erase(m_entries.begin() + row); }
    bool Add();
    bool AddTypedCodes(); // false: the user has been told that some are unknown
    void TakeChangesOfOthers();

    CQOSymbolListMgr& m_lists;
    CString m_name;
    int m_type;
    std::vector<CString> m_entries, m_opened; // as edited, as they were at first
    CString m_former;
    CCodesEdit m_search;
    SymbolFinder m_finder;
    CString m_addedText; // what the search field held when something was added last
    bool m_hasChanged = false;
};

// All lists of the user, or all cloud lists.
class CAllListsDlg : public CNamedListDlg {
public:
    CAllListsDlg(CQOSymbolListMgr& lists, int type, CWnd* parent);
    void TakeBack(); // all changes, after a cancel

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    // No file has the cloud's lists as they were.
    struct CloudEdit {
        CString name, before, after;
    };
    CString GetTextOf(const CString& name) const;
    void ShowLists(int selected);
    CString GetSelectedName() const;
    void EnableButtons(int row) override;
    void Create() override;
    void Edit() override;
    void Rename() override;
    void Delete() override;
    void MakeDefault() override;
    void Move(int by) override;

    CQOSymbolListMgr& m_lists;
    int m_type;
    std::vector<CString> m_names; // of the rows: the lists themselves may come anew
    std::vector<CloudEdit> m_cloudEdits;
};

// Picks one row of a table of the service.
class CRowPickerDlg : public CXTResizeDialog {
public:
    struct Row {
        CString code;
        CString name;
    };
    CRowPickerDlg(
        std::vector<Row> rows, const CString& current, const CString& title, const CString& nameHeading, CWnd* parent);
    const Row* GetChosen() const { return m_chosen; }

    BOOL OnInitDialog() override;
    void OnOK() override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void OnSearchChanged();
    void OnActivated(NMHDR* header, LRESULT* result) { OnOK(); }
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    std::vector<Row> m_rows;
    CString m_current;
    CString m_title;
    CString m_nameHeading;
    std::vector<std::size_t> m_shown;
    const Row* m_chosen = nullptr;
    CListCtrl m_list;
};
