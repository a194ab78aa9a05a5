#pragma once

#include "platform/toolkit/core/PaintManager.h"

// The calm blue office look.
class CXTPOfficeTheme : public CXTPPaintManager {
public:
    DECLARE_DYNCREATE(CXTPOfficeTheme)

    int GetCurrentTheme() const override { return 5; }
    void FillCommandBarEntry(CDC* dc, CXTPCommandBar* bar) override;

    // Fills the edge where an open pop-up touches the control that it dropped from.
    void FillIntersectRect(CDC* dc, CXTPCommandBar* bar, int colourIndex = xtpColorBar);
};

// The same with the two bands of a ribbon on tool bars.
class CXTPRibbonTheme : public CXTPOfficeTheme {
public:
    DECLARE_DYNCREATE(CXTPRibbonTheme)

    int GetCurrentTheme() const override { return 6; }
    void FillCommandBarEntry(CDC* dc, CXTPCommandBar* bar) override;
};
