/*
 * A modeless dialog that lives as long as its C++ object: the constructor creates and shows it,
 * the destructor destroys it.
 */
#pragma once

#include "platform/dlg/dialog.h"

// Stands over its owner while many alerts are sorted.
class CRTMonitorProgressDlg : public CDialog {
public:
    explicit CRTMonitorProgressDlg(CWnd& owner)
        : m_owner(owner)
    {
        if (Create(Template, &owner)) {
            ShowWindow(SW_SHOWNA);
            // Paints now, as a busy thread wouldn't get to WM_PAINT.
            UpdateWindow();
        }
    }
    ~CRTMonitorProgressDlg() override { DestroyWindow(); }

    BOOL OnInitDialog() override
    {
        CDialog::OnInitDialog();
        CenterWindow(&m_owner);
        return FALSE;
    }

private:
    static constexpr UINT Template = 26081;

    CWnd& m_owner;
};
