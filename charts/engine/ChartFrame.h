#pragma once

#include "platform/afx.h"

#include <span>
#include <vector>

class CColorSet;
class CFontRef;
class CModeData;

// The colors and fonts of a chart's areas and axes.
struct ChartLook {
    const CColorSet* colors = nullptr;
    CFontRef* text = nullptr;
    CFontRef* digits = nullptr;
    CFontRef* boldDigits = nullptr;

    static ChartLook Of(const CWnd& window, const CModeData& settings);
    bool IsUsable() const { return colors && text && digits && boldDigits; }
    int GetLineHeight() const;
    int GetValueAxisWidth() const;
};

// Where the parts of a chart lie.
struct ChartFrame {
    CRect title;
    CRect plot;
    CRect valueAxis;
    CRect timeAxis;
    std::vector<CRect> areas; // the main one first; empty where it is hidden

    // A weight of 0 hides an area. The others share the plot, each with at least one line of text.
    static ChartFrame LayOut(
        CRect client, int titleHeight, int axisWidth, int lineHeight, std::span<const double> weights);
};
