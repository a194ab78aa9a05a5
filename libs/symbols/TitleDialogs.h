/*
 * Two dialogs over the column sets of CQOTitleMgr: one edits the columns of a single set, the
 * other handles the list of sets. The first works on its own copy and leaves the manager's sets
 * alone; after OK its caller takes the result from GetTitle. Its private overrides give the base
 * class access to the rows, each of which is one entry of m_columns.
 */
#pragma once

#include "libs/controls/NamedListDlg.h"
#include "libs/controls/RowsEditDlg.h"
#include "libs/controls/SpinBox.h"
#include "libs/symbols/Title.h"
#include "platform/ctl/listbox.h"

// Chooses the columns of a set, up to three fields above each other in one.
class CTitleEditDlg : public CRowsEditDlg {
public:
    // `isNameTaken` speaks for the other sets.
    CTitleEditDlg(
        const CQOTitleMgr& titles, CQOTitle title, std::function<bool(const CString&)> isNameTaken, CWnd* parent);
    const CQOTitle& GetTitle() const { return m_title; }

    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;

protected:
    void OnSearchChanged() { ShowFields(); }
    void OnAdd();
    void OnStack();
    DECLARE_MESSAGE_MAP()

private:
    int GetRowCount() const override { return static_cast<int>(m_columns.size()); }
    void ShowRows(int selected) override;
    void SwapRows(int one, int other) override { std::swap(m_columns[one], m_columns[other]); }
    void RemoveRow(int row) override { m_columns.erase(m_columns.begin() + row); }
    void ShowFields();
    int GetChosenField() const;

    // Held by reference, so the manager must outlive the dialog.
    const CQOTitleMgr& m_titles;
    CQOTitle m_title;
    std::function<bool(const CString&)> m_isNameTaken;
    // The columns as edited so far. m_title keeps its old fields until OnOK has passed its checks,
    // so after a cancel GetTitle still gives the set as it came in.
    std::vector<QOTitleField> m_columns;
    CString m_name;
    int m_cycleSeconds = 0;
    CQOSpinBox m_cycle;
    CListBox m_fields;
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
    const std::vector<CQOTitle> m_opened;
    std::vector<CQOTitle> m_sets;
};
