#pragma once

#include "platform/dlg/dialog.h"

#include <functional>

// Asks for the new name of a tab or a page. Refuses an empty name and, once it is told which are, a used one.
class CTabReNameDlg : public CDialog {
public:
    CTabReNameDlg(const CString& name, CWnd* parent, std::function<bool(const CString&)> isUsed = {});

    const CString& GetName() const { return m_name; } // after IDOK

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    CString m_name;
    std::function<bool(const CString&)> m_isUsed;
};
