#pragma once

#include "panes/adv/LeadingIndicator.h"
#include "panes/adv/LeadingScale.h"
#include "ui/intraday/TimeAxis.h"

#include <span>

class CColorSet;
class CFontRef;

// One chart of an indicator: the running minute, or the day since the open. First its height decides the scales, then
// the width that all labels leave decides its place.
class LeadingChart {
public:
    struct Options {
        const LeadingIndicator& indicator;
        std::span<const LeadingRecord> records; // needed until it is drawn
        bool isMinute = false;
        double reference = NoNumber; // a line that prices are measured against
        bool overlaps = false; // the bars stand behind the lines, not below them
        int lineWidth = 1;
        int rowHeight = 0;
    };
    struct Hit {
        int record;
        int value;
    };

    LeadingChart(const Options& options, int top, int bottom);
    int MeasureLabels(CFontRef& font) const;
    void Place(int left, int right, const TimeAxis& axis); // the axis is that of the day

    const CRect& GetArea() const { return m_area; }
    void Draw(CDC& dc, const CColorSet& colors, CFontRef& font) const;
    // What lies under the mouse: the last of it, or both lines of prices.
    std::vector<Hit> HitTest(CPoint point) const;

private:
    struct Label {
        CString text;
        CString percent; // at the other side
        int y = 0;
        int color = 0;
        bool hasLine = true;
    };
    struct Curve {
        struct Point {
            CPoint place;
            int record;
        };
        int value = 0;
        std::vector<Point> points;
    };

    const LeadingValue& ValueOf(const Curve& curve) const;
    bool HasBarsBelow() const { return m_options.indicator.HasVolume() && !m_options.overlaps; }
    int GetLinesBottom() const { return HasBarsBelow() ? m_area.top + m_area.Height() * 2 / 3 : m_area.bottom; }
    int GetBarsTop() const { return m_area.top + m_area.Height() * 2 / 3; }
    std::vector<double> Collect(LeadingValue::Shape shape) const;
    double FindTallestBar() const;
    void FitScales();
    void AddLabels();
    CString FormatLabel(double value, const LeadingScale& scale, const LeadingValue& of) const;
    void DrawCurve(CDC& dc, const CColorSet& colors, const Curve& curve) const;
    void DrawChanges(CDC& dc, const CColorSet& colors) const;
    void DrawLabels(CDC& dc, const CColorSet& colors, CFontRef& font) const;
    void DrawHours(CDC& dc, const CColorSet& colors, CFontRef& font) const;

    Options m_options;
    CRect m_area;
    TimeAxis m_axis;
    LeadingScale m_lines, m_bars;
    std::vector<Label> m_labels;
    std::vector<Curve> m_curves;
};
