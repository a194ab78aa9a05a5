/*
 * Chooses the scale and the labels for a chart of percentages over dates. For the percentages, the
 * span of the values gives a margin, the widened range gives the scale, and the height gives how
 * many labels fit and so their step. For the dates, years are placed first and months then fill
 * what is free.
 */
#include "charts/special/performance/PerformanceAxes.h"

#include <cmath>

namespace {

constexpr int MostLabels = 12;

// Small spans get relatively more room, so that nearly flat lines do not fill the height: 8 gets
// 4, 20 gets 2 and 200 gets 6. A span of 0 gets 1, which keeps the range from being empty.
double GetMargin(double span)
{
    return span <= 0 ? 1 : span < 10 ? span / 2 : span < 40 ? span / 10 : span * 3 / 100;
}

// Each label stands for at least `least`: tenths up to one percent, then whole numbers and multiples of five.
double ChooseStep(double least, double span)
{
    if (least <= 1)
        return std::floor(least * 10) / 10 + 0.1;
    if (least <= 5)
        return span > 100 || least > 4 ? 5 : std::floor(least + 1);
    return std::ceil(least / 5) * 5;
}

}

CString FormatPercent(double percent, bool hasDecimal)
{
    return FormatText("%.*f%%", hasDecimal ? 1 : 0, percent);
}

PercentAxis LayOutPercentAxis(const ValueRange& values, int top, int bottom, int lineHeight)
{
    PercentAxis axis;
    double span = values.max - values.min, margin = GetMargin(span);
    if (bottom > top) {
        // Half a label and its border, turned from pixels into percent. For values from 0 to 20, a
        // height of 200 and lines of 16, that is 10 * 24 / 200 = 1.2.
        double halfLabel = (lineHeight + 4) / 2.0 * (span + 2 * margin) / (bottom - top);
        // Keeps half a label free above and below zero, given values that include it. The example
        // keeps its margin of 2, and the 1 added makes the range -3 to 23.
        margin = std::max({ margin, halfLabel - values.max, halfLabel + values.min }) + 1;
    }
    ValueRange range { std::floor(values.min - margin), std::ceil(values.max + margin) };
    axis.scale = ValueScale(range, top, bottom);
    int count = std::min((bottom - top) / std::max(lineHeight, 1), MostLabels);
    if (count <= 0)
        return axis;
    double step = ChooseStep((range.max - range.min) / count, range.max - range.min);
    // Labels are multiples of the step, so zero gets one whenever it is in range. With a step of
    // 3, the example runs from 21 down to -3.
    for (int line = static_cast<int>(range.max / step); line * step >= range.min; --line)
        axis.labels.push_back({ FormatPercent(line * step, step < 2), axis.scale.ToY(line * step) });
    return axis;
}

std::vector<TimeLabel> LayOutDateLabels(std::span<const int> dates, bool hasMonths, const std::function<int(int)>& toX,
    int right, const std::function<int(const CString&)>& measure)
{
    constexpr int YearRank = 2, MonthRank = 1;
    std::vector<TimeLabel> labels;
    int gap = measure("99");
    auto place = [&](int unit, int rank) {
        for (int column = 0, last = 0; column < std::ssize(dates); ++column) {
            int date = dates[column];
            if (date / unit == last)
                continue;
            // Dates are yyyymmdd: 20240115 reads 2024/01 as a year's label and 01/15 as a month's.
            auto text = rank == YearRank ? FormatText("%04d/%02d", date / 10000, date / 100 % 100)
                                         : FormatText("%02d/%02d", date / 100 % 100, date % 100);
            int x = toX(column), end = x + measure(text) + gap;
            if (end > right)
                continue;
            // Set even if the label then finds no room, so a covered beginning is not made up for
            // by a later day of the same month.
            last = date / unit;
            // The first date gives way to a new year right behind it.
            if (rank == YearRank && labels.size() == 1 && labels[0].x == toX(0) && x < labels[0].right)
                labels.clear();
            if (std::ranges::none_of(labels, [&](auto& other) { return x < other.right && end > other.left; }))
                labels.push_back({ text, x, x, end, rank });
        }
    };
    // Years go first because a label gives way to those already placed. The sort afterwards
    // restores the order from left to right.
    place(10000, YearRank);
    if (hasMonths)
        place(100, MonthRank);
    std::ranges::sort(labels, {}, &TimeLabel::x);
    return labels;
}
