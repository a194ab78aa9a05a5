#pragma once

#include "libs/controls/NamedListDlg.h"
#include "libs/controls/SpinBox.h"
#include "libs/symbols/Title.h"
#include "platform/ctl/listbox.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

// Chooses the columns of a set, up to three fields above each other in one.
class CTitleEditDlg : public CXTResizeDialog {
public:
    // `isNameTaken` speaks for the other sets.
    CTitleEditDlg(
        const CQOTitleMgr& titles, CQOTitle title, std::function<bool(const CString&)> isNameTaken, CWnd* parent);
    const CQOTitle& GetTitle() const { return m_title; }

    BOOL OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;

protected:
    void OnSearchChanged() { ShowFields(); }
    void OnAdd();
    void OnStack();
    void OnUp() { MoveSelected(-1); }
    void OnDown() { MoveSelected(1); }
    void OnDelete();
    void OnColumnKey(NMHDR* header, LRESULT* result);
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    void ShowFields();
    void ShowColumns(int selected);
    void MoveSelected(int by);
    int GetChosenField() const;

    const CQOTitleMgr& m_titles;
    CQOTitle m_title;
    std::function<bool(const CString&)> m_isNameTaken;
    std::vector<QOTitleField> m_columns;
    CString m_name;
    int m_cycleSeconds = 0;
    CQOSpinBox m_cycle;
    CListBox m_fields;
    CListCtrl m_list;
    RowButtons m_rowButtons;
};

// All column sets. Those of the system can be changed, not renamed or deleted.
class CTitleListDlg : public CNamedListDlg {
public:
    CTitleListDlg(CQOTitleMgr& titles, CWnd* parent);

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    void ShowTitles(int selected);
    void EnableButtons(int row) override;
    void Create() override;
    void Edit() override;
    void Rename() override;
    void Delete() override;
    void Move(int by) override;
    bool IsNameTaken(const CString& name, int except) const;

    CQOTitleMgr& m_titles;
    std::vector<CQOTitle> m_sets;
};
