#pragma once

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/Themes.h"

// The bars of a main frame.
class CQOBarsMgr : public CXTPCommandBars {
public:
    DECLARE_DYNCREATE(CQOBarsMgr)

    void ShowContextMenu(CXTPToolBar* bar, CPoint screen) override;
    void FillOverflowPopup(CXTPToolBar* bar, CXTPPopupBar* popup) override;
};

// Of all bars and menus.
class CQOTheme : public CXTPRibbonTheme {
public:
    CSize DrawControlToolBarParent(CDC* dc, CXTPControl* control, BOOL draw) override
    {
        return CXTPPaintManager::DrawControlToolBarParent(dc, control, draw);
    }
};
