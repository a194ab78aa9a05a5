#pragma once

#include "charts/kchart/KChartGraSetMgr.h"
#include "platform/ctl/edit.h"
#include "platform/ctl/listbox.h"
#include "platform/ctl/tooltip.h"
#include "platform/dlg/dialog.h"

// Asks for the name of a new style set.
class CAddGraSetDlg : public CDialog {
public:
    CAddGraSetDlg(const CKChartGraSetMgr& store, CWnd* parent);
    const CString& GetName() const { return m_name; }

private:
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnNameChanged();

    const CKChartGraSetMgr& m_store;
    CString m_name;

    DECLARE_MESSAGE_MAP()
};

// A dialog around a list of sets, whose tip tells a name that may be too long for it.
class CGraSetListDlg : public CDialog {
protected:
    using CDialog::CDialog;

    void CreateTip(CListBox& list);
    BOOL PreTranslateMessage(MSG* message) override;

private:
    CListBox* m_tippedList = nullptr;
    CToolTipCtrl m_tip;
    CString m_tipText;
};

// Lets the user pick the set to apply.
class CKChartSelGraDlg : public CGraSetListDlg {
public:
    CKChartSelGraDlg(const CKChartGraSetMgr& store, CWnd* parent);
    int GetSelIndex() const { return m_selection; } // -1: none

private:
    BOOL OnInitDialog() override;
    void OnOK() override;

    const CKChartGraSetMgr& m_store;
    CListBox m_list;
    int m_selection = -1;

    DECLARE_MESSAGE_MAP()
};

// Renames, deletes, orders and marks the sets. OK saves them, and stays open when that fails.
class CKChartGraSetDlg : public CGraSetListDlg {
public:
    CKChartGraSetDlg(CKChartGraSetMgr& store, CWnd* parent);

private:
    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;
    void OnOK() override;
    void OnRename();
    void OnDelete();
    void OnMove(UINT button);
    void UpdateButtons();
    void TakeChecks();
    void FillList(int selection);
    bool CommitEdit(); // false: the name is refused, and the edit stays
    void CancelEdit();
    bool IsNameUsed(const CString& name, int exceptItem) const;

    CKChartGraSetMgr& m_store;
    CKChartGraSetMgr m_edited;
    CCheckListBox m_list;
    CEdit m_edit;
    int m_renamed = -1; // the item under the edit

    DECLARE_MESSAGE_MAP()
};

// Tells the user when it fails.
bool SaveStyleSets(const CKChartGraSetMgr& store, CWnd* parent);
