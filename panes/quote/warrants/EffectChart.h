#pragma once

#include "platform/afx.h"

#include <vector>

// What one warrant gains, in percent, at assumed prices of its underlying.
struct EffectCurve {
    struct Point {
        double price = 0;
        double gain = 0; // NoBarValue: none
    };

    double GetGainAtBase() const; // at the middle price

    CString symbol;
    CString name;
    COLORREF color = 0;
    std::vector<Point> points; // by price
    bool isHighlighted = false;
    bool isUnderlying = false; // it has a line, but no bar
};

struct EffectChartColors {
    COLORREF plot = 0;
    COLORREF border = 0;
    COLORREF names = 0;
    COLORREF axis = 0;
    COLORREF grid = 0;
};

// The drawing of a warrant analysis: the curves as lines over the prices, or one bar for the gain of each warrant. Both
// are drawn in the font that the context has selected.
class CEffectChartModel {
public:
    struct Mark {
        CRect rect;
        int curve = 0;
        int point = -1; // of a line; -1 for a bar
    };

    void Draw(CDC& dc, const CRect& area, const std::vector<EffectCurve>& curves, bool asBars, const CString& caption,
        const EffectChartColors& colors);
    void Clear() { m_marks.clear(), m_names.clear(); }

    // As last drawn: what explains itself in a tip, and the names below the bars.
    const std::vector<Mark>& GetMarks() const { return m_marks; }
    const std::vector<Mark>& GetNames() const { return m_names; }

private:
    CRect DrawCaption(CDC& dc, CRect area, const CString& caption, COLORREF color) const; // gives what it leaves
    void DrawLines(CDC& dc, const CRect& area, const std::vector<EffectCurve>& curves, const EffectChartColors& colors);
    void DrawBars(CDC& dc, const CRect& area, const std::vector<EffectCurve>& curves, const EffectChartColors& colors);

    std::vector<Mark> m_marks;
    std::vector<Mark> m_names;
};
