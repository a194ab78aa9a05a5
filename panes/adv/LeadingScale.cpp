/*
 * Finds the lowest and highest value of a chart, so that its rows fall on round numbers or its
 * edges lie whole percents from a reference, and turns values into heights in pixels.
 */
#include "panes/adv/LeadingScale.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int FewestRows = 3;

// 1, 2 or 5 times a power of ten.
double RoundUpStep(double step)
{
    auto power = std::pow(10.0, std::floor(std::log10(step)));
    for (double factor : { 1, 2, 5 }) {
        if (factor * power >= step * (1 - 1e-9))
            return factor * power;
    }
    return 10 * power;
}

}

int LeadingScale::CountRows(int height, int rowHeight)
{
    auto room = height / (rowHeight + 2);
    for (int rows : { 11, 5, 3 }) {
        if (room >= rows)
            return rows;
    }
    return 0;
}

LeadingScale LeadingScale::Fit(double lowest, double highest, int rows)
{
    constexpr double SmallestStep = 0.01;
    auto steps = std::max(rows, FewestRows) - 1;
    auto step = RoundUpStep(std::max((highest - lowest) / steps, SmallestStep));
    // Rounding the minimum down can leave the highest value above the top: 90 to 290 in 3 rows
    // starts with step 100, which ends at 200, so the step grows to 200.
    while (std::floor(lowest / step) * step + steps * step < highest - step * 1e-9)
        step = RoundUpStep(step * 1.5);
    auto minimum = std::floor(lowest / step) * step;
    return { minimum, minimum + steps * step, rows };
}

LeadingScale LeadingScale::FitPercents(double lowest, double highest, double reference, int rows)
{
    auto farthest = std::max(highest - reference, reference - lowest) / reference * 100;
    auto half = reference * std::max(std::ceil(farthest - 1e-6), 1.0) / 100;
    return { reference - half, reference + half, rows };
}

int LeadingScale::ToY(double value, int top, int bottom) const
{
    // Without a range the division below would be by zero, and without height the clamp would have
    // its limits reversed.
    if (maximum <= minimum || bottom - top < 2)
        return bottom - 1;
    auto y = bottom - (bottom - top) * (value - minimum) / (maximum - minimum);
    return static_cast<int>(std::clamp<double>(y, top + 1, bottom - 1));
}
