#pragma once

#include "libs/controls/IconButton.h"
#include "platform/ctl/listbox.h"
#include "platform/dlg/dialog.h"

// Asks for the name of a bucket.
class CCaptionDlg : public CDialog {
public:
    CCaptionDlg(CWnd* parent, const CString& title, const CString& prompt);

    void SetInitialText(const CString& text) { m_name = text; }
    const CString& GetText() const { return m_name; }
    BOOL OnInitDialog() override;
    void OnOK() override;

    bool m_isFileName = false; // it must do as one

private:
    CString m_title;
    CString m_prompt;
    CString m_name;
};

// Lets the user put the buckets of a group in order.
class CChangeTabOrderDlg : public CDialog {
public:
    struct Bucket {
        CString key;
        CString name;
    };

    CChangeTabOrderDlg(std::vector<Bucket>& buckets, CWnd* owner); // in their new order after IDOK

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    void Move(int by);
    void OnUp() { Move(-1); }
    void OnDown() { Move(1); }
    void OnSelected();

    std::vector<Bucket>& m_buckets;
    std::vector<Bucket> m_shown;
    CListBox m_list;
    CQOIconButton m_up;
    CQOIconButton m_down;

    DECLARE_MESSAGE_MAP()
};
