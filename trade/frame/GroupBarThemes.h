#pragma once

#include "platform/toolkit/core/Themes.h"

// The bar of the trade views, with buttons that look like tabs.
class CGroupDocBarTabTheme : public CXTPRibbonTheme {
public:
    CRect GetCommandBarBorders(CXTPCommandBar*) override { return { 3, 3, 3, 0 }; }
    CSize DrawCommandBarGripper(CDC*, CXTPCommandBar*, BOOL) override { return {}; }
    using CXTPRibbonTheme::DrawControlEntry;
    void DrawControlEntry(CDC* dc, CXTPControl* control) override;
    CSize DrawControlToolBarParent(CDC* dc, CXTPControl* control, BOOL draw) override;
};

// The same as flat buttons.
class CGroupDocBarTheme : public CGroupDocBarTabTheme {
public:
    CRect GetCommandBarBorders(CXTPCommandBar* bar) override;
    using CGroupDocBarTabTheme::DrawControlEntry;
    void DrawControlEntry(CDC* dc, CXTPControl* control) override;
    CSize DrawControlToolBarParent(CDC* dc, CXTPControl* control, BOOL draw) override;
};

// Over the ground, in the colors of the frame; the text is the caller's.
void DrawFlatButton(CDC& dc, CRect rect, bool isHot, bool isChecked);
