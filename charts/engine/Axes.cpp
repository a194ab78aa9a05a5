/*
 * Lays out the labels of a chart's price axis and time axis. LayOutPriceAxis takes the tick at the
 * lowest price, widens the range by it, builds the scale and places labels from the top down. For
 * time, each shown bar after the first is described by what changed since the bar before it, and
 * where labels collide their ranks decide which one stays. Prices stay in the symbol's integers
 * until FormatPrice divides them by a power of ten.
 */
#include "charts/engine/Axes.h"

#include "charts/engine/ChartFrame.h"
#include "charts/engine/Periods.h"
#include "libs/controls/FontRef.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockAttr.h"

#include <climits>

namespace {

// With longer bars new hours get no label, and a new day has rank 1 instead of 2, so it isn't
// bold.
constexpr int LongestMinutesWithHours = 45;
// DescribeFirst leaves the rank at this default, by which the collision loop knows the label that
// it must not remove.
constexpr int FirstLabelRank = 0;

// The smallest of 1, 2 or 5 times a power of ten that is a multiple of the tick and at least `least`.
double RoundStep(double least, int tick)
{
    // For a least step of 12 and a tick of 5, the steps 1 to 10 are too small and 20 is taken.
    // With a tick of 50, 20 is no multiple and 50 is taken.
    for (double power = 1; power < 1e12; power *= 10) {
        for (double step : { power, 2 * power, 5 * power }) {
            if (step >= least && std::fmod(step, tick) == 0)
                return step;
        }
    }
    return std::ceil(least / tick) * tick; // a tick such as 3 divides none of them
}

int CountDecimals(PriceUnits units)
{
    int decimals = units.decimals;
    // Each factor of ten in the tick makes one more decimal always zero: a tick of 50 with 2
    // decimals needs only 1.
    for (int tick = units.tick; decimals > 0 && tick % 10 == 0; tick /= 10)
        --decimals;
    return decimals;
}

TimeLabel DescribeFirst(const TABar& bar, int frequency)
{
    auto text = FormatBarDate(frequency, bar.date, bar.time);
    return { IsIntraday(frequency) ? text.Mid(5, 11) : text };
}

// An empty text where no unit begins.
TimeLabel DescribeChange(const TABar& before, const TABar& bar, int frequency)
{
    // Dates are read as yyyymmdd and times as hhmmss: 20240315 gives 2024 and 3, and 93000 gives
    // hour 9.
    int year = bar.date / 10000, month = bar.date / 100 % 100;
    bool isShort = IsIntraday(frequency) || CFrequencyUtility::IsDAdjustD(frequency);
    // Larger units are tested first, so a bar that begins a year, a month and a day gets one
    // label, that of the year.
    if (year != before.date / 10000) {
        return isShort ? TimeLabel { .text = FormatText("%04d/%02d", year, month), .rank = 3 }
                       : TimeLabel { .text = FormatText("%04d", year), .rank = 1 };
    }
    if (!IsIntraday(frequency)) {
        bool isNewMonth = isShort && bar.date / 100 != before.date / 100;
        return isNewMonth ? TimeLabel { .text = FormatText("%02d", month), .rank = 1 } : TimeLabel();
    }
    bool hasHours = CFrequencyUtility::GetMinutes(frequency) <= LongestMinutesWithHours;
    if (bar.date != before.date)
        return { .text = FormatText("%02d/%02d", month, bar.date % 100), .rank = hasHours ? 2 : 1 };
    bool isNewHour = hasHours && bar.time / 10000 != before.time / 10000;
    return isNewHour ? TimeLabel { .text = FormatText("%02d", bar.time / 10000), .rank = 1 } : TimeLabel();
}

}

PriceUnits GetPriceUnits(const CStockAttr& symbol, double price)
{
    // Clamping comes before the cast, since casting a double beyond the range of int is undefined.
    int tick = symbol.FindSpread(static_cast<int>(std::clamp<double>(price, 1, INT_MAX)));
    // Others divide by the tick, so it must not be 0.
    return { std::max(tick, 1), symbol.GetDecimalPt() };
}

CString FormatPrice(double price, PriceUnits units)
{
    return FormatText("%.*f", CountDecimals(units), price / std::pow(10.0, units.decimals));
}

CString FormatPrice(const CStockAttr& symbol, double price)
{
    auto units = GetPriceUnits(symbol, price);
    return FormatPrice(price, std::fmod(price, units.tick) == 0 ? units : PriceUnits { 1, units.decimals });
}

ValueRange WidenPriceRange(ValueRange prices, int tick)
{
    if (prices.IsEmpty())
        return prices;
    double ticks = (prices.max - prices.min) / tick;
    // In ticks: a range of 6 gets 3 on each side, one of 20 gets 2, one of 100 gets 3. At least 1
    // keeps the range of a price that never moved from being empty.
    double margin = std::max(ticks * (ticks < 10 ? 0.5 : ticks < 40 ? 0.1 : 0.03), 1.0);
    double lowest = std::floor(prices.min / tick - margin) * tick;
    // Positive prices keep a positive lower end, which a logarithmic scale needs: if the margin
    // would reach 0, half the lowest price is used.
    return { prices.min > 0 && lowest <= 0 ? prices.min / 2 : lowest, std::ceil(prices.max / tick + margin) * tick };
}

std::vector<ScaleLabel> LayOutPriceLabels(const ValueScale& scale, PriceUnits units, int fontHeight)
{
    std::vector<ScaleLabel> labels;
    auto range = scale.GetRange();
    int distance = 2 * fontHeight;
    if (range.max <= range.min || fontHeight <= 0 || scale.GetBottom() - scale.GetTop() < fontHeight)
        return labels;
    // The least step is what two font heights cover at the top of the scale.
    double evenStep = RoundStep(range.max - scale.ToValue(scale.GetTop() + distance), units.tick);
    // A logarithmic scale takes smaller steps further down.
    auto findNext = [&](double above) {
        // The next multiple strictly below: with steps of 20, both 100 and 95 lead to 80. The top
        // value itself thus gets no label.
        if (!scale.IsLogarithmic())
            return (std::ceil(above / evenStep) - 1) * evenStep;
        double highest = scale.ToValue(scale.ToY(above) + distance);
        // Half the distance lets the label land close below the nearest allowed row: from 100 with
        // 90 as the highest, the step is 5 and the label 90.
        double step = RoundStep(std::min(above - highest, highest) / 2, units.tick);
        return std::floor(highest / step) * step;
    };
    // The count limits the loop as well: 100 rows at a distance of 20 take at most 6 labels,
    // whatever values findNext returns.
    for (double above = range.max; std::ssize(labels) * distance <= scale.GetBottom() - scale.GetTop();) {
        double value = findNext(above);
        if (value <= range.min)
            break;
        labels.push_back({ FormatPrice(value, units), scale.ToY(value) });
        above = value;
    }
    return labels;
}

PriceAxis LayOutPriceAxis(
    const CStockAttr& symbol, ValueRange prices, const CRect& body, bool isLogarithmic, int fontHeight)
{
    auto units = GetPriceUnits(symbol, prices.min);
    auto widened = WidenPriceRange(prices, units.tick);
    // The room below is at most 5% of the lowest price, since a logarithmic scale spends many rows
    // on small values.
    if (isLogarithmic)
        widened.min = std::max(widened.min, prices.min * 0.95);
    ValueScale scale(widened, body.top, body.bottom - 1, isLogarithmic);
    return { scale, LayOutPriceLabels(scale, units, fontHeight) };
}

std::vector<TimeLabel> LayOutTimeLabels(
    std::span<const TABar> bars, const Viewport& view, int frequency, int left, int right, const MeasureLabel& measure)
{
    std::vector<TimeLabel> labels;
    auto shown = view.GetShownBars();
    int gap = measure("9", false);
    for (int bar = shown.first; bar <= shown.last; ++bar) {
        auto label = bar == shown.first ? DescribeFirst(bars[bar], frequency)
                                        : DescribeChange(bars[bar - 1], bars[bar], frequency);
        int width = label.text.IsEmpty() ? 0 : measure(label.text, label.IsBold());
        // A label wider than the axis is skipped; std::clamp below also needs its lower bound not
        // to exceed the upper one.
        if (width == 0 || width > right - left)
            continue;
        label.x = view.BarToX(bar);
        label.left = std::clamp(label.x - width / 2, left, right - width);
        label.right = label.left + width;
        auto collides = [&] { return !labels.empty() && label.left < labels.back().right + gap; };
        // A label removes weaker ones that it would touch, even several. Among equal ranks the
        // earlier one stays and the new one is dropped.
        while (collides() && labels.back().rank != FirstLabelRank && labels.back().rank < label.rank)
            labels.pop_back();
        if (!collides())
            labels.push_back(std::move(label));
    }
    return labels;
}

std::vector<TimeLabel> LayOutTimeLabels(
    std::span<const TABar> bars, const Viewport& view, int frequency, const ChartFrame& frame, const ChartLook& look)
{
    CClientDC dc(nullptr);
    return LayOutTimeLabels(
        bars, view, frequency, frame.plot.left, frame.plot.right, [&](const CString& text, bool isBold) {
            return (isBold ? look.boldDigits : look.digits)->CalcValueSizeCached(&dc, text).cx;
        });
}
