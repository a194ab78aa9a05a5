#pragma once

#include "platform/dlg/dialog.h"
#include "util/ColorListCtrl.h"

// Edits a list of the user's colors: for each row one in every color style.
class CColorTableDlg : public CDialog {
public:
    CString GetColors() const; // as the system parameters keep them
    BOOL OnInitDialog() override;

protected:
    struct Row {
        CString name;
        int place = 0; // in the list, which may have rows that aren't shown
    };

    CColorTableDlg(CWnd* parent, UINT titleId, std::vector<Row> rows, const CString& colors);

    CColorListCtrl m_list;

private:
    int& ColorAt(const Row& row, int style);
    void ShowColors();
    void OnDefaults();
    void OnOK() override;

    UINT m_titleId;
    std::vector<Row> m_rows;
    std::vector<int> m_colors;

    DECLARE_MESSAGE_MAP()
};

// The names of symbols, by their kind.
class CSelectSymbolColorDlg : public CColorTableDlg {
public:
    CSelectSymbolColorDlg(CWnd* parent, const CString& colors);

private:
    static std::vector<Row> ListKinds();
};

class CSelectFieldColorDlg : public CColorTableDlg {
public:
    CSelectFieldColorDlg(CWnd* parent, const CString& colors);

private:
    static std::vector<Row> ListFields();
};
