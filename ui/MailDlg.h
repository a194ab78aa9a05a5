#pragma once

#include "platform/afx.h"
#include "platform/dlg/dialog.h"

// Says that the mail program is coming, for the moment before it is called.
class CMailDlg : public CDialog {
public:
    explicit CMailDlg(CWnd* parent)
        : CDialog(TemplateId, parent)
    {
    }

private:
    static constexpr UINT TemplateId = 245;

    BOOL OnInitDialog() override;
    void OnTimer(UINT_PTR) { PostMessage(WM_CLOSE); }

    DECLARE_MESSAGE_MAP()
};
