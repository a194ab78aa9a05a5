#pragma once

#include "charts/engine/Axes.h"

// The axes of percentages and of dates.

struct PercentAxis {
    ValueScale scale;
    std::vector<ScaleLabel> labels;
};

// With room around the lines, so that the label of zero is whole. No labels where not even one fits.
PercentAxis LayOutPercentAxis(const ValueRange& values, int top, int bottom, int lineHeight);
CString FormatPercent(double percent, bool hasDecimal);

// The first of the dates, then where a year begins and, with `hasMonths`, a month. They stand behind their column and
// never overlap or pass `right`.
std::vector<TimeLabel> LayOutDateLabels(std::span<const int> dates, bool hasMonths, const std::function<int(int)>& toX,
    int right, const std::function<int(const CString&)>& measure);
