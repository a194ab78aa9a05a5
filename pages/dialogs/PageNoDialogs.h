#pragma once

#include "pages/PageNoFile.h"
#include "pages/UserFiles.h"
#include "platform/ctl/listctrl.h"
#include "platform/dlg/dialog.h"

// Gives the user's pages their numbers, beginning with the shown one. IDOK: they are saved.
class CPageNoDlg : public CDialog {
public:
    CPageNoDlg(CWnd* parent, CPageNoFile& numbers, const CString& shownPage);
    BOOL OnInitDialog() override;

private:
    struct Row {
        CPageNoFile::Entry page;
        CString place; // as the list shows it
        int number = 0; // 0: none
    };

    void OnOK() override;
    Row* GetSelected();
    bool TakeTypedNumber();
    void ShowNumbers();
    void OnSet() { TakeTypedNumber(); }
    void OnDelete();
    void OnSelected(NMHDR*, LRESULT*);

    CPageNoFile& m_numbers;
    std::vector<Row> m_rows;
    int m_firstSelected = 0;
    CListCtrl m_list;

    DECLARE_MESSAGE_MAP()
};

// All numbers with their pages. IDOK: the user wants one opened.
class CPageNoListDlg : public CDialog {
public:
    CPageNoListDlg(CWnd* parent, const CPageNoFile& numbers);
    int GetNumber() const { return m_number; }
    BOOL OnInitDialog() override;

private:
    void OnOK() override;
    void OnChosen(NMHDR*, LRESULT*) { OnOK(); }

    const CPageNoFile& m_numbers;
    int m_number = -1;
    CListCtrl m_list;

    DECLARE_MESSAGE_MAP()
};
