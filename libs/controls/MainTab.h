#pragma once

#include "platform/toolkit/tabs/TabControl.h"

// Views behind tabs.
class CQotMainTab : public CXTPTabControl {
public:
    DECLARE_DYNCREATE(CQotMainTab)

    // The view may be null. It shows with its tab.
    CXTPTabManagerItem* InsertView(int index, const char* caption, CWnd* view, int icon = -1)
    {
        return InsertItem(index, caption, view ? view->GetSafeHwnd() : nullptr, icon);
    }
};
