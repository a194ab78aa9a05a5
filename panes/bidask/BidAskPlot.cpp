/*
 * Turns a series and the bounds of a window into pixel positions for lines and labels. Layout
 * first sets aside room for the labels, then splits off a strip at the top if the series has an
 * opening, and places the labels last, since their positions are computed from the finished
 * rectangles. ValueToY and YToValue undo each other up to the rounding to whole pixels, and both
 * clamp to the range of their area.
 */
#include "panes/bidask/BidAskPlot.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "util/NumberTexts.h"

#include <cmath>

namespace {

constexpr int RightMargin = 18, TextMargin = 3, LeastSize = 10, MostSteps = 3, OpeningShare = 10, Hour = 3600;

CString FormatLabel(double value)
{
    return value == std::trunc(value) ? FormatText("%.0f", value) : FormatText("%.1f", value);
}

}

int BidAskPlot::TimeToX(int time) const
{
    return CDrawFunc::MapMinuteX(whole, time, m_openTime, m_closeTime);
}

int BidAskPlot::ValueToY(int area, double value) const
{
    auto& rect = GetRect(area);
    auto range = GetRange(area);
    // In a rectangle from 0 to 100 with values from 0 to 50, 25 lies 50 pixels up, at y 49. The
    // highest value comes out one pixel above the rectangle, at -1, and the max below brings it
    // back to the top.
    int up = static_cast<int>((std::clamp(value, range.low, range.high) - range.low) * rect.Height() / range.GetSize());
    return std::max<int>(rect.bottom - 1 - up, rect.top);
}

double BidAskPlot::YToValue(int area, int y) const
{
    auto& rect = GetRect(area);
    auto range = GetRange(area);
    // With the same numbers y 49 gives 50 * 50 / 100 = 25. The max keeps a rectangle without
    // height from dividing by zero.
    double value = (rect.bottom - 1 - y) * range.GetSize() / std::max(rect.Height(), 1) + range.low;
    return std::clamp(value, range.low, range.high);
}

CPoint BidAskPlot::ToPixel(int side, int row, int time) const
{
    double value = series.lines[side][row];
    return { TimeToX(time), ValueToY(series.IsAtOpening(side, row) ? Opening : Main, value) };
}

BidAskPlot BidAskPlot::Layout(BidAskSeries series, const Request& request)
{
    BidAskPlot plot;
    plot.series = std::move(series);
    plot.m_openTime = request.openTime;
    plot.m_closeTime = request.closeTime;
    int lineHeight = request.font->GetHeight(), widest = 0;
    auto highest = plot.series.opening.value_or(plot.series.range).high;
    // Half less than a whole number forces a decimal into the text, so the margin also fits labels
    // between the edges: for 1200 it measures "1199.5".
    for (double value : { plot.series.range.low - 0.5, highest - 0.5 })
        widest = std::max<int>(widest, request.font->CalcValueSizeCached(nullptr, FormatLabel(value)).cx);

    auto& bounds = request.bounds;
    CRect whole(bounds.left + widest + 2 * TextMargin, bounds.top + request.titleHeight, bounds.right - RightMargin,
        bounds.bottom - lineHeight * 3 / 2);
    // Too small a window leaves whole empty and the label lists unfilled, which is what IsEmpty
    // reports.
    if (whole.Width() < LeastSize || whole.Height() < std::max(lineHeight, LeastSize))
        return plot;
    plot.whole = plot.main = whole;
    plot.timeAxis = { bounds.left, whole.bottom, bounds.right, bounds.bottom };
    if (plot.series.opening) {
        plot.opening = whole;
        plot.main.top = plot.opening.bottom = whole.top + whole.Height() / OpeningShare;
    }
    plot.PlaceValueLabels(lineHeight);
    plot.PlaceHourLabels(request);
    return plot;
}

void BidAskPlot::PlaceValueLabels(int lineHeight)
{
    auto range = series.range;
    int steps = std::clamp<int>(main.Height() / (2 * lineHeight), 1, MostSteps);
    // A height of 200 with lines of 16 gives 6, cut to 3 steps; as 200 is more than 192, they are
    // doubled to 6.
    if (main.Height() > 2 * MostSteps * 2 * lineHeight)
        steps *= 2;
    for (int step = 0; step <= steps; ++step) {
        double value = range.low + range.GetSize() * step / steps;
        values.push_back({ ValueToY(Main, value), FormatLabel(value) });
    }
    if (!series.opening)
        return;
    // The top label of the main area would run into the one of the opening, so only its line
    // stays.
    if (opening.Height() < lineHeight)
        values.back().text.Empty();
    values.push_back({ static_cast<int>(opening.top), FormatLabel(series.opening->high) });
}

void BidAskPlot::PlaceHourLabels(const Request& request)
{
    int free = request.bounds.left;
    // Rounds up to the next full hour: 8:45 is 31500 and starts at 32400, or 9:00. An opening time
    // of 0 gives no labels at all.
    for (int time = (m_openTime + Hour - 1) / Hour * Hour; time <= m_closeTime && time > 0; time += Hour) {
        HourLabel label { .x = TimeToX(time), .text = FormatText("%d:00", time / Hour) };
        int width = request.font->CalcValueSizeCached(nullptr, label.text).cx;
        label.left
            = std::max<int>(std::min<int>(label.x - width / 2, request.bounds.right - width), request.bounds.left);
        if (label.left < free)
            label.text.Empty();
        else
            free = label.left + width + TextMargin;
        hours.push_back(label);
    }
}
