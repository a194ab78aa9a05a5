#pragma once

#include "charts/engine/ValueScale.h"
#include "charts/indicators/IndicatorSpec.h"

#include <vector>

struct ValueNotation;

// What an indicator has in view.
struct ShownRanges {
    ValueRange axis;
    ValueRange side; // of the lines or bars that the axis says nothing about
    bool hasSideBars = false;
};

// The vertical scales of a sub chart.
struct IndicatorScale {
    ValueScale axis;
    ValueScale side;
    double step = 0; // between labels
    std::vector<ScaleLabel> labels; // from the top, without the ends of the axis
    bool operator==(const IndicatorScale&) const = default;
};

IndicatorScale LayOutScale(
    ScaleRule rule, const ShownRanges& shown, const ValueNotation& notation, const CRect& area, int fontHeight);
