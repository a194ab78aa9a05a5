#pragma once

#include "util/PageDialogs.h"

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

// Lets the user put the buckets of a group in order. They keep their names.
class CChangeTabOrderDlg : public CChangeColOrderDlg {
public:
    using CChangeColOrderDlg::CChangeColOrderDlg;

private:
    bool CanRename() const override { return false; }
};
