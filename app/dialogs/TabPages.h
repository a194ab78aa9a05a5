#pragma once

#include "platform/dlg/dialog.h"
#include "platform/toolkit/tabs/TabControl.h"

// A dialog's tabs, each with a child dialog that shows while it is chosen.
class CTabPages : public CXTTabCtrl {
public:
    // Makes the page's window; the object stays the caller's.
    bool AddPage(CDialog& page, UINT titleId, int image = -1);
    bool SelectPage(int index);

private:
    void OnSelChange(NMHDR*, LRESULT*) { SelectPage(GetCurSel()); }
    void OnDestroy();

    std::vector<CDialog*> m_pages;

    DECLARE_MESSAGE_MAP()
};
