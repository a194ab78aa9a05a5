#pragma once

#include "panes/bidask/BidAskSeries.h"

class CFontRef;

// Where the series of a statistic lie in the chart's window.
struct BidAskPlot {
    enum Area { Main, Opening, AreaCount }; // the opening has the top tenth, and values of its own

    struct Request {
        CRect bounds; // without the tabs
        int openTime = 0; // seconds of the day
        int closeTime = 0;
        CFontRef* font = nullptr; // of the labels
        int titleHeight = 0; // room for the upper half of the first label
    };
    struct ValueLabel {
        int y = 0;
        CString text; // empty: the line alone
    };
    struct HourLabel {
        int x = 0; // of the line
        int left = 0; // of the text
        CString text; // empty: it would lie over the one before
    };

    static BidAskPlot Layout(BidAskSeries series, const Request& request);

    bool IsEmpty() const { return whole.IsRectEmpty(); }
    const CRect& GetRect(int area) const { return area == Opening ? opening : main; }
    ValueRange GetRange(int area) const { return area == Opening ? *series.opening : series.range; }
    int TimeToX(int time) const;
    int ValueToY(int area, double value) const;
    double YToValue(int area, int y) const;
    CPoint ToPixel(int side, int row, int time) const;

    BidAskSeries series;
    CRect whole;
    CRect main;
    CRect opening; // empty: the first row is like the others
    CRect timeAxis;
    std::vector<ValueLabel> values; // the first and the last at the edges
    std::vector<HourLabel> hours;

private:
    void PlaceValueLabels(int lineHeight);
    void PlaceHourLabels(const Request& request);

    int m_openTime = 0;
    int m_closeTime = 0;
};
