/*
 * Cuts the bounds of an intraday chart into its areas: first the frame that the labels leave free,
 * then the lower areas from the bottom up, then what lies around them. The price area gets the
 * rest, so its bottom is final only after these cuts.
 */
#include "ui/intraday/ChartAreas.h"

ChartAreas ChartAreas::Calc(const Request& request)
{
    constexpr int Gap = 3, NarrowestLabels = 2, OnlyLowerPercent = 33, LowerPercent = 22;
    auto [timeWidth, line] = request.timeText;
    CRect inner = request.bounds;
    inner.DeflateRect(1 + request.leftMargin, 1, 1 + request.rightStrip, 1);
    int labelsRight = inner.left + std::max(NarrowestLabels, request.labelWidth);
    CRect chart(labelsRight + Gap, inner.top + line / 2 + Gap, inner.right - Gap, inner.bottom - line - line / 2 - Gap);
    if (chart.Width() < 2 * line || chart.Height() < line)
        return {};

    ChartAreas areas;
    areas.chart = areas.price = chart;
    auto cutOffPrices = [&](int percent) {
        CRect lower = areas.price;
        // Percent of the whole chart, not of what is left: in a height of 300 the indicator and
        // the volume get 66 each and the price 168.
        areas.price.bottom = lower.top = lower.bottom - chart.Height() * percent / 100;
        return lower;
    };
    if (request.hasIndicator)
        areas.indicator = cutOffPrices(LowerPercent);
    if (request.volume == VolumeLayout::Apart)
        areas.volume = cutOffPrices(request.hasIndicator ? LowerPercent : OnlyLowerPercent);
    if (request.volume == VolumeLayout::Inside)
        areas.volume = { chart.left, areas.price.bottom - areas.price.Height() / 3, chart.right, areas.price.bottom };

    areas.labels = { inner.left, chart.top - line / 2, labelsRight, chart.bottom + (line + 1) / 2 };
    areas.timeAxis = { chart.left - timeWidth / 2, inner.bottom - line, chart.right, inner.bottom };
    if (request.rightStrip > 0)
        areas.rightStrip
            = { request.bounds.right - request.rightStrip, chart.top, request.bounds.right, areas.price.bottom };
    return areas;
}
