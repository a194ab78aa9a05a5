#pragma once

#include "platform/toolkit/core/PaintManager.h"

// Flat and quiet, so that the prices are the only color on the screen.
class CXTPOfficeTheme : public CXTPPaintManager {
public:
    DECLARE_DYNCREATE(CXTPOfficeTheme)

    int GetCurrentTheme() const override { return 5; }
};

class CXTPRibbonTheme : public CXTPOfficeTheme {
public:
    DECLARE_DYNCREATE(CXTPRibbonTheme)

    int GetCurrentTheme() const override { return 6; }
};
