/*
 * Works out the vertical axis, the side scale and the labels of a sub chart from the values in
 * view. LayOutScale deals with empty ranges and prices itself and leaves the other rules to
 * MakeAxis, which picks a fixed axis or fits one to the data. Fitted axes get margins first, then
 * a round step, and then end on whole steps. Only at the end are values turned into pixel
 * positions and texts.
 */
#include "charts/indicators/IndicatorScale.h"

#include "charts/engine/Axes.h"
#include "charts/indicators/ValueNotation.h"

namespace {

constexpr int FewestLabels = 3, MostLabels = 5; // with the ends of the axis
constexpr double SideRoom = 1.1;

struct Axis {
    ValueRange range;
    double step = 0;
    std::vector<double> labels; // from the top
};

double MagnitudeOf(const ValueRange& range)
{
    return std::max(std::abs(range.min), std::abs(range.max));
}

// 1, 2 or 5 times a power of ten, as users read it.
double CalcNiceStep(double length, int labelCount, const ValueNotation& notation)
{
    // Labels include both ends, so n labels make n - 1 steps. The rounding is done on the number
    // as shown, hence the factor, which is divided out again. A length of 100 with 5 labels gives
    // 25, digit 2.5, and so a step of 50. Counted values never get a step below 1 before that
    // factor. The length must be above zero for the logarithm.
    double raw = length / (labelCount - 1);
    raw = (notation.isCounted ? std::max(raw, 1.0) : raw) * notation.factor;
    double power = std::pow(10.0, std::floor(std::log10(raw)));
    // The small deduction keeps a digit that should be exactly 2 from being pushed to 5 by a
    // rounding error.
    double digit = raw / power - 1e-9;
    return (digit <= 1 ? 1 : digit <= 2 ? 2 : digit <= 5 ? 5 : 10) * power / notation.factor;
}

// From `bottom` steps to `top` steps. A low area has only the label in the middle.
Axis MakeSteps(double bottom, double top, double step, int labelCount)
{
    Axis axis { { bottom * step, top * step }, step };
    if (labelCount <= FewestLabels || top - bottom < 2) {
        axis.step = (top - bottom) * step / 2;
        axis.labels = { (top + bottom) * step / 2 };
        return axis;
    }
    // The ends get no labels: from 0 to 3 steps of 50, the labels are 100 and 50.
    for (int below = 1; below < top - bottom; ++below)
        axis.labels.push_back((top - below) * step);
    return axis;
}

ValueRange AddMargins(ValueRange range)
{
    constexpr double Narrow = 10;
    // A flat range is stretched to zero, so 5 to 5 becomes 0 to 5; one that is flat at zero
    // becomes -1 to 1. The callers thus always get a length to divide.
    if (range.max - range.min <= MagnitudeOf(range) * 1e-9)
        range.Include(0);
    if (range.min == range.max)
        return { -1, 1 };
    double share = range.max - range.min < Narrow ? 0.1 : 0.01;
    // The margin below is dropped if it would take a range without negative values to zero or
    // under. 0 to 5 becomes 0 to 5.5, so the axis still starts at zero.
    if (double lowered = range.min - (range.max - range.min) * share; lowered > 0 || range.min < 0)
        range.min = lowered;
    range.max += (range.max - range.min) * share;
    return range;
}

// Bars with a scale of their own start in the middle, so a line of the grid must lie there.
Axis FitAxis(const ShownRanges& shown, int labelCount, const ValueNotation& notation)
{
    auto range = AddMargins(shown.axis);
    double step = CalcNiceStep(range.max - range.min, labelCount, notation);
    // The top is always the next step above the maximum, even if that lies on a step itself. A
    // range of 0 to 5.5 with a step of 2 ends at 6.
    double top = std::floor(range.max / step) + 1, bottom = std::floor(range.min / step);
    // An odd number of steps has no grid line in the middle, so one more is added on the side with
    // less room, though a bottom of zero stays. 0 to 6 in steps of 2 becomes 0 to 8, with the line
    // at 4.
    if (shown.hasSideBars && std::fmod(top - bottom, 2) != 0) {
        bool hasMoreRoomAbove = top * step - range.max > range.min - bottom * step;
        if (hasMoreRoomAbove && bottom != 0)
            --bottom;
        else
            ++top;
    }
    return MakeSteps(bottom, top, step, labelCount);
}

Axis FitSymmetricAxis(ValueRange values, int labelCount, const ValueNotation& notation)
{
    // Uses the larger distance from zero on both sides, so zero stays in the middle however
    // lopsided the values are.
    double reach = AddMargins({ -MagnitudeOf(values), MagnitudeOf(values) }).max;
    double step = CalcNiceStep(2 * reach, labelCount, notation), steps = std::ceil(reach / step);
    return MakeSteps(-steps, steps, step, labelCount);
}

Axis FitLogarithmicAxis(ValueRange values)
{
    constexpr double Smallest = 0.01;
    // The ends are reciprocals, which puts 1 in the middle of a logarithmic scale. Values from
    // 0.25 to 3 give an inverse of 4, a top of 5 and an axis from 0.2 to 5. The lower limit keeps
    // a minimum of zero or less from breaking the division.
    double inverse = 1 / std::max(values.min, Smallest);
    double top = std::ceil(values.max > inverse ? values.max : inverse + 0.5);
    return { { 1 / top, top }, 0.1, { 1 } };
}

// Of 100 from `bottom` on, with labels that far from the ends where there is room for them.
Axis MakeFixedAxis(double bottom, double inset, int height, int fontHeight)
{
    Axis axis { { bottom, bottom + 100 }, 25, { bottom + 50 } };
    if (height / 2 - fontHeight / 2 >= 2 * fontHeight)
        axis.labels = { bottom + 100 - inset, bottom + 50, bottom + inset };
    return axis;
}

Axis MakeAxis(ScaleRule rule, const ShownRanges& shown, const ValueNotation& notation, int height, int fontHeight)
{
    int labelCount = std::clamp(height / fontHeight, FewestLabels, MostLabels);
    switch (rule) {
    case ScaleRule::Fifths:
        return MakeFixedAxis(0, 20, height, fontHeight);
    case ScaleRule::Quarters:
        return MakeFixedAxis(0, 25, height, fontHeight);
    case ScaleRule::NegativeFifths:
        return MakeFixedAxis(-100, 20, height, fontHeight);
    case ScaleRule::Signed100:
        return MakeSteps(-2, 2, 50, labelCount);
    case ScaleRule::Symmetric:
        return FitSymmetricAxis(shown.axis, labelCount, notation);
    case ScaleRule::Logarithmic:
        return FitLogarithmicAxis(shown.axis);
    default:
        return FitAxis(shown, labelCount, notation);
    }
}

ValueRange FitSideRange(const ShownRanges& shown)
{
    if (shown.side.IsEmpty())
        return {};
    // Side bars get the same reach both ways, so their zero lies at mid-height: -2 to 5 becomes
    // -5.5 to 5.5. Side lines alone keep their minimum.
    double reach = MagnitudeOf(shown.side) * SideRoom;
    return { shown.hasSideBars ? -reach : shown.side.min, reach };
}

}

IndicatorScale LayOutScale(
    ScaleRule rule, const ShownRanges& shown, const ValueNotation& notation, const CRect& area, int fontHeight)
{
    int top = area.top, bottom = area.bottom - 1;
    // MakeAxis divides by the font height, so it must not be zero.
    fontHeight = std::max(fontHeight, 1);
    bool isPrice = rule == ScaleRule::Price;
    IndicatorScale scale { .side = { FitSideRange(shown), top, bottom } };
    if (shown.axis.IsEmpty() || (isPrice && shown.axis.min == shown.axis.max)) {
        scale.axis = { isPrice ? shown.axis : ValueRange { -1, 1 }, top, bottom };
        scale.labels = { { isPrice ? GetString(TextNoValue) : CString("0"), (top + bottom) / 2 } };
    } else if (isPrice) {
        auto units = notation.symbol ? GetPriceUnits(*notation.symbol, shown.axis.max) : PriceUnits {};
        scale.axis = { WidenPriceRange(shown.axis, units.tick), top, bottom };
        scale.step = units.tick;
        scale.labels = LayOutPriceLabels(scale.axis, units, fontHeight);
    } else {
        auto axis = MakeAxis(rule, shown, notation, bottom - top, fontHeight);
        scale.axis = { axis.range, top, bottom, rule == ScaleRule::Logarithmic };
        scale.step = axis.step;
        for (double value : axis.labels) {
            // A lone label passes its own size in place of the step, which for a single label is
            // half the axis.
            double step = axis.labels.size() == 1 ? std::abs(value) : axis.step;
            scale.labels.push_back({ notation.FormatLabel(value, step), scale.axis.ToY(value) });
        }
    }
    // An area no taller than a line of text keeps its scales but loses the labels.
    if (bottom - top <= fontHeight)
        scale.labels.clear();
    return scale;
}
