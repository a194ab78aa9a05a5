#pragma once

#include "platform/afx.h"

#include <span>
#include <vector>

// The texts and grid lines around the plot of a small chart. Each axis is laid out for one painting, in the font that
// the context has selected.

enum class Snap { Up, Down };
double SnapToStep(double value, double step, Snap direction); // a step of 0 leaves it
int NiceStep(double minimum, double maximum);
// Ascending multiples of the step around all values, with 0 among them where it lies within. None without values.
std::vector<double> ComputeAxisTicks(std::span<const double> values, double step, int count);

struct AxisLabel {
    CString text;
    CRect rect;
    int position = 0; // the pixel along the axis that it names
};

class LabelAxis {
public:
    const std::vector<AxisLabel>& GetLabels() const { return m_labels; }

protected:
    LabelAxis(const CRect& area, double minimum, double maximum)
        : m_area(area)
        , m_minimum(minimum)
        , m_maximum(maximum)
    {
    }

    int ToPixels(double value, int length) const; // from the minimum

    CRect m_area;
    double m_minimum;
    double m_maximum;
    std::vector<AxisLabel> m_labels;
};

// Left of the plot, from the first tick at the bottom to the last at the top. Of labels that would overlap, the ends
// and 0 stay.
class ValueAxis : public LabelAxis {
public:
    static int MeasureWidth(CDC& dc, std::span<const double> ticks); // with the gap to the plot
    ValueAxis(CDC& dc, std::span<const double> ticks, const CRect& area);

    int ValueToPixel(double value) const;
    void Draw(CDC& dc, COLORREF color) const;
    void DrawGrid(CDC& dc, const CRect& plot, COLORREF color) const;
};

// Below the plot: the minimum, then round numbers, as many as have room.
class NumberAxis : public LabelAxis {
public:
    NumberAxis(CDC& dc, double minimum, double maximum, const CRect& area);

    int ValueToPixel(double value) const;
    void Draw(CDC& dc, COLORREF color) const;
    void DrawGrid(CDC& dc, const CRect& plot, COLORREF color) const;
};

// Below bars, of which number n has the keys 2n + 1 to 2n + 2 of 2 * count + 1. Crowded names take two rows, then are
// cut to one ideograph or two letters, then are left out.
class NameAxis : public LabelAxis {
public:
    // Two rows move the top of the area: the plot ends at GetTop().
    NameAxis(CDC& dc, std::span<const CString> names, const CRect& area);

    int GetTop() const { return m_area.top; }
    void Draw(CDC& dc, COLORREF color) const;

private:
    bool Place(CDC& dc, std::span<const CString> names, int rows, int padding);
};
