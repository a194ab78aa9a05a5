#pragma once

#include "platform/afx.h"

#include <vector>

constexpr double NoBarValue = -2147483648.0;

// The bars of a chart, in the order of their keys.
class CBarSeries {
public:
    struct Keys {
        double low = 0;
        double high = 0;
    };
    struct Bar {
        Keys keys; // its place and thickness
        double value = 0;
        COLORREF fillColor = 0;
        COLORREF edgeColor = 0;
        CString text;
        COLORREF textColor = 0;
    };

    void AddBar(Keys keys, double value, COLORREF fill = 0, COLORREF edge = 0, const CString& text = {},
        COLORREF textColor = 0);
    void AddIndexedBar(
        double value, COLORREF fill, COLORREF edge, const CString& text, COLORREF textColor); // n to n + 1
    void Clear() { m_bars.clear(); }

    const std::vector<Bar>& GetBars() const { return m_bars; }
    int GetCount() const { return static_cast<int>(m_bars.size()); }
    Keys GetKeyRange() const;
    // Of the bars with a value; 0 without any.
    double MaxValue() const;
    double MinValue() const;

private:
    std::vector<Bar> m_bars;
};

// Bars that grow from the left edge, stacked by their keys from the bottom up, with their texts behind them.
class CBarLeftOdr {
public:
    explicit CBarLeftOdr(const CRect& plot)
        : m_plot(plot)
    {
    }

    // Texts are in the selected face, as large as the bars allow. Nothing is drawn when they leave no room.
    void Draw(CDC& dc, const CBarSeries& series, bool drawsTexts) const;

private:
    CRect m_plot;
};

// Bars that stand on the value 0 or hang from it, placed by their keys from the left, with their texts above them.
class CBarBottomUp {
public:
    explicit CBarBottomUp(const CRect& plot)
        : m_plot(plot)
    {
    }

    void SetValueRange(double minimum, double maximum) { m_minimum = minimum, m_maximum = maximum; } // at least
    CRect GetBarRect(const CBarSeries& series, CBarSeries::Keys keys, double value) const;
    // A bar that would touch the top or the bottom of the plot is left out.
    void Draw(CDC& dc, const CBarSeries& series, bool drawsTexts) const;

private:
    CRect m_plot;
    double m_minimum = 0;
    double m_maximum = 0;
};
