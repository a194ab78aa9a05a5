/*
 * Turns an indicator's values into a vertical scale with round ends, and into the texts shown
 * beside it. FindIndicatorRange collects the extremes of the drawn values, IndValueScale::Calc
 * widens them into a range with grid values, and two mapping methods convert between values and
 * pixels with that range. IndicatorTexts chooses a divisor and decimals once, in its constructor,
 * and formats from that choice. It keeps references to the indicator and the key, so both have to
 * outlive it.
 */
#include "panes/tick/chart/IndValueScale.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "ui/intraday/DayPlot.h"
#include "util/NumberTexts.h"

#include <cmath>

using namespace market;

namespace {

constexpr int FewestLabels = 2, MostLabels = 5;

double ChooseBaseUnit(double span)
{
    // The limits have to stay in ascending order, as the first one above the span wins: a span of
    // 84 gives 10, and one of exactly 100 gives 40.
    constexpr std::pair<double, double> UnitsBelow[]
        = { { 20, 1 }, { 50, 5 }, { 100, 10 }, { 1000, 40 }, { 20000, 100 }, { 40000, 200 }, { 80000, 400 },
              { 100000, 800 }, { 400000, 1000 }, { 1000000, 2000 }, { 2000000, 100000 } };
    for (auto [limit, unit] : UnitsBelow) {
        if (span < limit)
            return unit;
    }
    return 200000;
}

double FloorTo(double value, double unit)
{
    return std::floor(value / unit) * unit;
}

// At least a whole unit more than the distance.
double AddHeadroom(double distance, double unit)
{
    distance = std::trunc(distance);
    return std::fmod(distance, unit) == 0 ? distance + unit : FloorTo(distance, unit) + 2 * unit;
}

IndicatorRange RoundRange(const IntradayIndicator& indicator, IndicatorRange values, int labels, int priceTick)
{
    bool isOptionValue = indicator.id == IndicatorIntrinsicValue || indicator.id == IndicatorTimeValue;
    double spread = values.top - values.bottom, span = spread * 100 / 95;
    // Nearly flat values still get a range with some height: 10.2 to 11.5 with 4 labels gives 10
    // to 14. The ceiling matters for 10.9 to 14.8, where floor(14.9) alone would cut off the top
    // value.
    if (spread < labels && !isOptionValue)
        return { std::max(std::floor(values.bottom + labels), std::ceil(values.top)), std::floor(values.bottom) };

    int parts = std::min(labels, 4);
    double unit = ChooseBaseUnit(span) * parts;
    IndicatorRange range;
    if (values.bottom >= 0) {
        range.bottom = FloorTo(values.bottom, unit);
        double height = AddHeadroom(values.top - range.bottom, unit);
        bool countsIssues = indicator.unit == IntradayIndicator::Issues;
        // Values from 0 to 1500 with 4 labels have a unit of 400 and a height of 2000, so a step
        // of 500 is no multiple of the unit. As 5/3 of the span, 2632, exceeds the height, it
        // grows to 3200, with steps of 800. For 200 to 1300 it stays at 2000.
        if (!countsIssues && std::fmod(height / parts, unit) != 0 && span * 5 / 3 > height)
            height = (FloorTo(height / parts, unit) + unit) * parts;
        range.top = range.bottom + height;
    } else {
        // With negative values the top is fixed first and the bottom measured down from it, so
        // that both are multiples of the unit: -50 to 30 with 4 labels has a unit of 40 and gives
        // -120 to 40.
        range.top = std::trunc(values.top) + unit - std::fmod(std::trunc(values.top), unit);
        range.bottom = range.top - AddHeadroom(range.top - values.bottom, unit);
    }
    if (isOptionValue)
        range.top = std::max(range.top, range.bottom + (parts + 1.0) * priceTick);
    return range;
}

IndValueScale CalcBorrowableScale(IndicatorRange values, int labels)
{
    double spread = values.top - values.bottom, margin = std::max(spread / 3, ChooseBaseUnit(spread * 100 / 95));
    double top = std::ceil(values.top + margin), bottom = std::max(0.0, std::floor(values.bottom - margin));
    double step = std::floor((top - bottom) / labels);
    IndValueScale scale;
    // Depends on the step before the next statement rounds it up. Values of 40 to 100 with 4
    // labels get a margin of 20 and a step of 25, then a range of 20 to 125 and grid steps of 30.
    scale.range = step < 3 ? IndicatorRange { FloorTo(top, 2) + 2, FloorTo(bottom, 2) }
                           : IndicatorRange { FloorTo(top, 5) + 5, FloorTo(bottom, 10) };
    step = step < 3 ? 2 : FloorTo(step, 5) + 5;
    for (int i = 0; i < labels && scale.range.bottom + i * step < scale.range.top; ++i)
        scale.grid.push_back(scale.range.bottom + i * step);
    return scale;
}

}

std::optional<IndicatorRange> FindIndicatorRange(
    std::span<const IndValueItem> items, IntradayIndicator::LineStyle style)
{
    bool hasLines = style == IntradayIndicator::TwoLines || style == IntradayIndicator::ThreeLines;
    std::optional<IndicatorRange> range;
    for (auto& item : items) {
        // For two or three lines the style's own number is the count of leading values to read;
        // for the other styles just the third value counts.
        for (double value : std::span(item.Value).subspan(hasLines ? 0 : 2, hasLines ? style : 1)) {
            if (value != ::NoNumber)
                range = { std::max(value, range ? range->top : value), std::min(value, range ? range->bottom : value) };
        }
    }
    return range;
}

IndValueScale IndValueScale::Calc(
    const IntradayIndicator& indicator, std::optional<IndicatorRange> values, int rows, int priceTick)
{
    using Grid = std::vector<double>;
    // Comes before the check for missing values, so a ratio keeps its scale of 0 to 100 even when
    // there is nothing to draw.
    if (indicator.IsRatio())
        return { { 100, 0 },
            rows >= 5       ? Grid { 0, 25, 50, 75, 100 }
                : rows >= 3 ? Grid { 0, 50, 100 }
                : rows == 2 ? Grid { 50 }
                            : Grid {} };
    if (!values)
        return {};
    int labels = std::clamp(rows, FewestLabels, MostLabels);
    if (indicator.id == IndicatorBorrowable)
        return CalcBorrowableScale(*values, labels);
    IndValueScale scale { RoundRange(indicator, *values, labels, priceTick) };
    for (int i = 0; i < labels; ++i)
        scale.grid.push_back(scale.range.bottom + (scale.range.top - scale.range.bottom) / labels * i);
    return scale;
}

int IndValueScale::IndValueToY(const CRect& area, double value) const
{
    if (range.top == range.bottom)
        return area.top;
    // area.bottom lies just outside the area, hence the 1 taken off: in an area from 10 to 110 the
    // range's bottom maps to 109 and its top to 10. Values beyond the range stick to these edges.
    double share = std::clamp((value - range.bottom) / (range.top - range.bottom), 0.0, 1.0);
    return area.bottom - 1 - static_cast<int>((area.Height() - 1) * share);
}

double IndValueScale::YToIndValue(const CRect& area, int y) const
{
    return range.bottom + (area.bottom - 1 - y) * (range.top - range.bottom) / std::max(1, area.Height() - 1);
}

// ---- Texts --------------------------------------------------------------------------------------------------------

IndicatorTexts::IndicatorTexts(const IntradayIndicator& indicator, CStockKey& key)
    : m_indicator(indicator)
    , m_key(key)
    , m_type(key.GetSymbolType())
    , m_format(ChooseFormat())
{
}

// Runs in the constructor's initializer list and reads m_indicator, m_key and m_type, so m_format
// has to stay declared after them. A divisor of 0 marks a volume, which the other methods test for
// before they divide.
IndicatorTexts::Format IndicatorTexts::ChooseFormat() const
{
    constexpr int Gamma = 52;
    constexpr Format TenThousands { 10000, 2, 3 }, Whole { 1, 0, 1 };
    switch (m_indicator.kind) {
    case IntradayIndicator::Volume:
        return { 0 };
    case IntradayIndicator::Average:
        return { 1, 2, m_indicator.id == IndicatorVix ? 2 : 3 };
    case IntradayIndicator::Orders:
        return IsExchangeIndex(m_type) ? TenThousands : Whole;
    case IntradayIndicator::Amount:
        return m_type == TypeEmergingIndex ? Whole : TenThousands;
    case IntradayIndicator::Price:
        return { std::pow(10.0, m_key.GetDecimalPt()), 2, 2 };
    case IntradayIndicator::Greek:
        return m_indicator.id == Gamma ? Format { 1e6, 6, 6 } : Format { 1e6, 4, 4 };
    case IntradayIndicator::Ratio:
        return { 10000, 2, 4 };
    case IntradayIndicator::Volatility:
        return { 100, 2, 2 };
    case IntradayIndicator::Percent:
    case IntradayIndicator::Count:
        break;
    }
    return m_indicator.id == IndicatorBorrowable ? Format { 1, 0, 0 } : Whole;
}

CString IndicatorTexts::GetUnit() const
{
    // Has to agree with the Amount case of ChooseFormat: a raw 12345 is labelled 1.23 in hundred
    // millions, but for an emerging index it stays undivided, in ten thousands.
    if (m_indicator.kind == IntradayIndicator::Amount)
        return GetString(m_type == TypeEmergingIndex ? texts::TenThousand : texts::HundredMillion);
    return m_indicator.GetUnitText(m_type);
}

CString IndicatorTexts::FormatLabel(double value) const
{
    if (m_format.divisor != 0)
        return FormatText("%.*f", m_format.decimals, RoundToLabel(value) / m_format.divisor);
    if (!IsTypeAmong(
            m_type, TypeStock, TypeFutures, TypeOption, TypeEmergingIndex, TypeEmergingStock, TypeForeignIndexFutures))
        return FormatChartVolume(m_key, value);
    CString text;
    FormatAbbrevNumber(RoundToLabel(value), text);
    return text;
}

double IndicatorTexts::RoundToLabel(double value) const
{
    // The value of one step in the last decimal shown: a divisor of 10000 with 2 decimals gives
    // 100, so 12345 becomes 12300, which is what its label 1.23 says.
    double resolution = m_format.divisor == 0 ? 1 : m_format.divisor / std::pow(10.0, m_format.decimals);
    return std::round(value / resolution) * resolution + 0.0; // never a negative zero
}

CString IndicatorTexts::FormatCursor(double value, bool hasUnit) const
{
    if (m_format.divisor == 0)
        return hasUnit ? FormatChartVolumeWithUnit(m_key, value) : FormatLabel(value);
    int decimals = m_indicator.IsRatio() && hasUnit ? 2 : m_format.cursorDecimals;
    return CString(FormatText("%.*f", decimals, value / m_format.divisor)) + (hasUnit ? GetUnit() : CString());
}

CString IndicatorTexts::FormatItem(double value) const
{
    if (m_format.divisor == 0)
        return FormatChartVolumeWithUnit(m_key, value);
    int decimals = !m_indicator.IsRatio() ? m_format.decimals : m_indicator.id == IndicatorMoneyFlow ? 4 : 2;
    return CString(FormatText("%.*f", decimals, value / m_format.divisor)) + GetUnit();
}
