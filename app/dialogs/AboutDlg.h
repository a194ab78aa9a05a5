#pragma once

#include "platform/dlg/dialog.h"

// The program's name and version above a legal text.
class CVersionTextDlg : public CDialog {
public:
    BOOL OnInitDialog() override;

protected:
    CVersionTextDlg(UINT templateId, UINT textId, CWnd* parent);

private:
    UINT m_textId;
};

class CAboutDlg : public CVersionTextDlg {
public:
    explicit CAboutDlg(CWnd* parent = nullptr);
};

class CAgreementDlg : public CVersionTextDlg {
public:
    explicit CAgreementDlg(CWnd* parent = nullptr);
};
