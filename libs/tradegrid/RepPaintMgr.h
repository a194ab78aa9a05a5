#pragma once

#include "platform/toolkit/report/ReportPaintManager.h"

// What a grid takes from the color style of its page.
struct ReportColors {
    COLORREF background = RGB(255, 255, 255);
    COLORREF text = RGB(0, 0, 0);
    COLORREF title = RGB(28, 48, 84);
};

class CQotRepPaintMgr : public CXTPReportPaintManager {
public:
    DECLARE_DYNCREATE(CQotRepPaintMgr)

    void SetColorSet(const ReportColors& colors);
    bool IsDark() const;
    // The trade colors are made for white paper; this one can be read on the grid's background.
    COLORREF MakeReadable(COLORREF color) const;
    COLORREF GetStripeColor() const; // of every second row
};
