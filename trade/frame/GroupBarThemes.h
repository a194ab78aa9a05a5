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

// The same as buttons on a striped ground.
class CGroupDocBarTheme : public CGroupDocBarTabTheme {
public:
    CRect GetCommandBarBorders(CXTPCommandBar* bar) override;
    void FillCommandBarEntry(CDC* dc, CXTPCommandBar* bar) override;
    using CGroupDocBarTabTheme::DrawControlEntry;
    void DrawControlEntry(CDC* dc, CXTPControl* control) override;
    CSize DrawControlToolBarParent(CDC* dc, CXTPControl* control, BOOL draw) override;
};
