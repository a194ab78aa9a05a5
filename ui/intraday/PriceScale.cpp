/*
 * Chooses the range of a price axis, maps prices to pixel rows and back, and picks and formats the
 * labels. ReadDayBasis gives the reference and limits, from which ChooseRangeRule and
 * CalcPriceRange make a range, together with the setting and the data. CalcPriceGrid measures the
 * spacing of labels with a PriceScale, so the grid depends on the height in pixels too. Prices are
 * ints, and results computed in doubles return to them through ToPrice. Rounding units must be
 * positive, as they are divisors.
 */
#include "ui/intraday/PriceScale.h"

#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "util/ColorSet.h"

#include <algorithm>
#include <cmath>

using namespace market;

namespace {

constexpr double WidePercents[] = { 2, 5, 7, 10, 15, 25, 50, 100, 200, 300, 500 };
constexpr double FinePercents[] = { 0.5, 2, 3, 4, 5, 7, 10, 15, 25, 50, 100, 200, 300, 500, 1000, 1150, 1300, 1500,
    1650, 1800, 2000, 2300, 2500, 3000 };
constexpr int SignificantIndexDigits = 4;

// Towards zero, forgiving the error of a product of doubles.
int ToPrice(double value)
{
    // The cap at half of INT_MAX leaves headroom for ticks and units added later. The nudge
    // counters truncation: 1.15 * 100 comes out just below 115 and would become 114.
    constexpr double Largest = INT_MAX / 2;
    return static_cast<int>(std::clamp(value + std::copysign(0.0001, value), -Largest, Largest));
}

int RoundDown(int value, int unit)
{
    // The second modulo makes this a floor for negative values too: -7 in units of 5 leaves -2,
    // then 3, and gives -10.
    return value - (value % unit + unit) % unit;
}

int RoundUp(int value, int unit)
{
    return RoundDown(value + unit - 1, unit);
}

int TickAt(const CStockAttr& symbol, int price)
{
    // At least 1, because callers divide by it.
    return std::max(1, symbol.FindSpread(price));
}

int CountHiddenIndexDigits(int level)
{
    // 1234567 has seven digits, so three are hidden and IndexUnitAt gives 1000. Levels of zero or
    // below give a unit of 1.
    int digits = 0;
    for (; level > 0; level /= 10)
        ++digits;
    return std::max(0, digits - SignificantIndexDigits);
}

int IndexUnitAt(int level)
{
    return static_cast<int>(std::pow(10, CountHiddenIndexDigits(level)));
}

// ---- Ranges

RangeRule GetRuleOfSymbol(int type, bool hasLimits, ChartFamily family)
{
    if (type == TypeStock)
        return hasLimits ? RangeRule::Limits : family == ChartFamily::Main ? RangeRule::Padded : RangeRule::FineSteps;
    if (IsExchangeIndex(type))
        return RangeRule::WideSteps;
    if (IsTypeAmong(type, TypeEmergingStock, TypeGeneralIndex, TypeGeneralStock, TypeBondMarket, TypeBond))
        return RangeRule::FineSteps;
    bool isContract = IsTypeAmong(type, TypeFutures, TypeFuturesSpot, TypeOption, TypeOptionSpot, TypeEmergingIndex);
    return family == ChartFamily::Benchmark && isContract ? RangeRule::FineSteps : RangeRule::Padded;
}

PriceRange RoundForCurrency(const CStockAttr& symbol, PriceRange range)
{
    if (symbol.GetSymbolType() != TypeCurrency)
        return range;
    int unit = 10 * TickAt(symbol, range.high);
    // With a tick of 1, 1234 to 1231 becomes 1240 to 1230. That is less than two units high, so it
    // grows to 1245 to 1225.
    range = { RoundUp(range.high + 1, unit), std::max(0, RoundDown(range.low - 1, unit)) };
    if (range.high - range.low < 2 * unit)
        range = { range.high + unit / 2, std::max(0, range.low - unit / 2) };
    return range;
}

PriceRange KeepAboveZero(const CStockAttr& symbol, PriceRange range)
{
    if (!symbol.HasPrice(0))
        range.low = std::max(range.low, TickAt(symbol, 0));
    return range;
}

double FindPercent(std::span<const double> percents, int reference, int reach)
{
    // The first share whose upper end lies strictly beyond the reach, or 0 when none is large
    // enough. For a reference of 10000 and a reach of 250, 2 percent ends at 10200, so 5 is taken.
    auto found = std::ranges::find_if(
        percents, [&](double percent) { return reference + reach < ToPrice((1 + percent / 100) * reference); });
    return found == percents.end() ? 0 : *found;
}

PriceRange FollowData(const CStockAttr& symbol, int reference, RangeRule rule, PriceRange data)
{
    // The larger distance counts for both sides, which keeps the step rules symmetric around the
    // reference.
    int reach = std::max(std::abs(data.high - reference), std::abs(data.low - reference));
    if (rule == RangeRule::WideSteps) {
        double share = FindPercent(WidePercents, reference, reach + TickAt(symbol, data.high)) / 100;
        return share > 0 ? PriceRange { ToPrice((1 + share) * reference), ToPrice((1 - share) * reference) } : data;
    }
    if (rule == RangeRule::FineSteps) {
        // With a reference of 1000, a tick of 5 and a high of 1012, the reach is 12 + 5. Half a
        // percent falls short of 1017, but 2 percent gives 1020.
        int tick = TickAt(symbol, reference);
        double share = FindPercent(FinePercents, reference, reach + tick) / 100;
        if (share == 0)
            return data;
        int high = symbol.CheckUpperPrice(reference + std::max(tick, RoundUp(ToPrice(share * reference), tick)));
        return { high, 2 * reference - high };
    }
    // Flat data get a tick on either side, or the range would have no height.
    if (data.high == data.low) {
        data.high += TickAt(symbol, data.high);
        data.low -= TickAt(symbol, data.high);
    }
    return RoundForCurrency(symbol, data);
}

PriceRange WidenPriceRange(const CStockAttr& symbol, PriceRange range)
{
    constexpr double Share = 0.005;
    // The absolute value moves both ends outwards for negative prices as well.
    return { symbol.FindUpperPrice1(ToPrice(range.high + Share * std::abs(range.high))),
        symbol.FindLowerPrice1(ToPrice(range.low - Share * std::abs(range.low))) };
}

// ---- Grids

// A step in whole units that leaves at most `most` lines in the span, and no more than there are rows; 0: none fits.
int ChooseStep(int span, int unit, int rows, int most)
{
    rows = std::max(1, rows);
    // Rounded up, so that the lines fit the rows; a span shorter than one unit gives 0. A span of
    // 100 in units of 1 over 20 rows starts at 5. If `most` is 3, those 20 lines are six times too
    // many, and the step becomes 30.
    int step = unit * ((span / unit + rows - 1) / rows);
    if (step <= 0)
        return 0;
    for (int count = span / step; count > most; count = span / step)
        step = count / most < 3 ? (step / unit + 1) * unit : step * (count / most);
    return step;
}

// Collects labels by precedence: a price too close to one already added is dropped, so the first
// one wins. The symbol and the scale are held by reference and must outlive the builder.
class GridBuilder {
public:
    GridBuilder(const CStockAttr& symbol, const PriceScale& scale, int rowHeight)
        : m_symbol(symbol)
        , m_scale(scale)
        , m_rowHeight(rowHeight)
    {
    }

    void Add(int price)
    {
        if (std::ranges::all_of(m_prices, [&](int other) { return AreApart(price, other); }))
            m_prices.push_back(price);
    }

    // From a price that has its label to an end of the axis, which gets one too.
    void AddSteps(int from, int end, int unit, int most)
    {
        int step = ChooseStep(std::abs(end - from), unit, CountRows(from, end), most);
        for (int distance = step; step > 0 && distance < std::abs(end - from); distance += step) {
            int price
                = end > from ? m_symbol.CheckUpperPrice(from + distance) : m_symbol.CheckLowerPrice(from - distance);
            // Steps give way to the end, which is added last and would otherwise lose to them.
            if (AreApart(price, end))
                Add(price);
        }
        Add(end);
    }

    void AddCurrencySteps(PriceRange range)
    {
        constexpr int MostSteps = 9, FinestUnit = 10;
        // This gives 10 for up to four decimals and 100 for five.
        int unit = std::max(FinestUnit, static_cast<int>(std::pow(10, m_symbol.GetDecimalPt() - 3)));
        int step = ChooseStep(range.high - range.low, unit, CountRows(range.low, range.high), MostSteps);
        for (int price = RoundUp(range.low, FinestUnit); step > 0 && price <= range.high; price += step)
            Add(price);
    }

    std::vector<int> Take() { return std::move(m_prices); }

private:
    int Distance(int one, int other) const { return std::abs(m_scale.PriceToY(one) - m_scale.PriceToY(other)); }
    bool AreApart(int one, int other) const { return Distance(one, other) > m_rowHeight + 1; }
    int CountRows(int from, int to) const { return (Distance(from, to) - m_rowHeight / 2) / (m_rowHeight + 1); }

    const CStockAttr& m_symbol;
    const PriceScale& m_scale;
    int m_rowHeight;
    std::vector<int> m_prices;
};

int Interpolate(double price, int low, int high, int bottom, int top)
{
    // Rows count downwards, so the low price lies at the bottom, and prices outside the range land
    // on the edge rows. The clamp needs bottom >= top, which PriceScale's constructor ensures.
    if (high == low)
        return top;
    return bottom
        - static_cast<int>(std::clamp((price - low) * (bottom - top) / (high - low), 0.0, 1.0 * (bottom - top)));
}

double Extrapolate(int y, int low, int high, int bottom, int top)
{
    // The inverse of Interpolate. A part that is one row high stands for its high price, which
    // avoids a division by zero.
    return bottom == top ? high : low + 1.0 * (high - low) * (bottom - y) / (bottom - top);
}

}

std::optional<DayBasis> ReadDayBasis(CStockKey& key, int set)
{
    bool isOfOddLots = set == SetOddLotTrades;
    DayBasis basis { key.GetField(isOfOddLots ? FieldOddLotReference : FieldReference) };
    // Without a reference, the first record that has a price supplies it; there is no basis once
    // the records run out.
    for (int i = 0; !key.HasPrice(basis.reference); ++i) {
        if (i >= key.GetTickCurrentIndex(set))
            return {};
        basis.reference = key.GetTickField(set, i, FieldPrice);
    }
    PriceRange limits { key.GetField(FieldUpLimit), key.GetField(FieldDownLimit) };
    if (key.HasPrice(limits.low) && limits.high > limits.low)
        basis.limits = limits;
    PriceRange oddLimits { key.GetField(FieldOddLotUpLimit), key.GetField(FieldOddLotDownLimit) };
    if (isOfOddLots && basis.limits && key.HasPrice(oddLimits.low) && oddLimits.high > oddLimits.low)
        basis.limits->Include(oddLimits);
    return basis;
}

RangeRule ChooseRangeRule(const CStockAttr& symbol, const DayBasis& basis, int mode, ChartFamily family)
{
    bool isBenchmark = family == ChartFamily::Benchmark;
    // Checked before the reference, which this rule doesn't need. Without limits, the mode ends at
    // FineSteps below, unless the reference is zero or negative.
    if (mode == ScaleOfLimits && basis.limits)
        return RangeRule::Limits;
    // No share can be taken of a spread that stands at or below zero.
    if (mode == ScaleOfData || basis.reference <= 0)
        return RangeRule::Padded;
    if (mode == ScaleOfPercent)
        return RangeRule::Percent;
    auto own = GetRuleOfSymbol(symbol.GetSymbolType(), basis.limits.has_value(), family);
    if (mode == ScaleOfEqualHalves && isBenchmark && own != RangeRule::Limits)
        return own;
    if (mode == ScaleOfLimits || mode == ScaleOfEqualHalves)
        return RangeRule::FineSteps;
    return isBenchmark && symbol.GetSymbolType() == TypeGeneralIndex ? RangeRule::Padded : own;
}

PriceRange CalcExactPercentRange(int reference, int percent)
{
    return { ToPrice(reference * (1 + percent / 100.0)), ToPrice(reference * (1 - percent / 100.0)) };
}

PriceRange CalcPriceRange(const CStockAttr& symbol, const DayBasis& basis, RangeRule rule, int percent, PriceRange data)
{
    // Without limits, this rule falls through and is treated like Padded.
    if (rule == RangeRule::Limits && basis.limits)
        return *basis.limits;
    if (rule == RangeRule::Percent) {
        auto exact = CalcExactPercentRange(basis.reference, percent);
        PriceRange snapped { symbol.CheckLowerPrice(exact.high), symbol.CheckUpperPrice(exact.low) };
        return RoundForCurrency(symbol, KeepAboveZero(symbol, snapped));
    }
    auto range = WidenPriceRange(symbol, FollowData(symbol, basis.reference, rule, data));
    // Cutting to limits that the range doesn't overlap would turn it upside down: 950 to 900
    // against limits of 1200 to 1000 would give a low of 1000 under a high of 950.
    if (auto limits = basis.limits; limits && range.high > limits->low && range.low < limits->high)
        range = { std::min(range.high, limits->high), std::max(range.low, limits->low) };
    range = KeepAboveZero(symbol, range);
    if (IsIndexLike(symbol)) {
        // Rounded outwards, and last, so that the cut above leaves no uneven ends: 1250100 to
        // 1234567 becomes 1251000 to 1234000.
        int unit = IndexUnitAt(range.low);
        range = { RoundUp(range.high, unit), RoundDown(range.low, unit) };
    }
    return range;
}

PriceScale::PriceScale(const CRect& area, PriceRange range, int reference, Options options)
    : m_range(range)
    , m_reference(reference)
    , m_top(area.top)
    , m_bottom(std::max<int>(area.top, area.bottom - 1))
{
    constexpr double LargestRatio = 5;
    if (!IsSplit())
        return;
    // IsSplit guarantees a divisor above zero. A range of 130 to 90 around 100 gives 3, so the
    // upper part gets three quarters of the height. The cap leaves the lower part about a sixth.
    double ratio = 1.0 * (range.high - reference) / (reference - range.low);
    if (options.capsUpperPart)
        ratio = std::min(ratio, LargestRatio);
    if (m_bottom - m_top > 3 * options.margin) {
        m_top += options.margin;
        m_bottom -= options.margin;
    }
    m_splitY = m_top + static_cast<int>((m_bottom - m_top) * ratio / (ratio + 1));
}

int PriceScale::PriceToY(double price) const
{
    if (!IsSplit())
        return Interpolate(price, m_range.low, m_range.high, m_bottom, m_top);
    return price >= m_reference ? Interpolate(price, m_reference, m_range.high, m_splitY, m_top)
                                : Interpolate(price, m_range.low, m_reference, m_bottom, m_splitY);
}

double PriceScale::YToPrice(int y) const
{
    // Rows in the margins give the ends of the range.
    y = std::clamp(y, m_top, m_bottom);
    if (!IsSplit())
        return Extrapolate(y, m_range.low, m_range.high, m_bottom, m_top);
    return y <= m_splitY ? Extrapolate(y, m_reference, m_range.high, m_splitY, m_top)
                         : Extrapolate(y, m_range.low, m_reference, m_bottom, m_splitY);
}

bool IsIndexLike(const CStockAttr& symbol)
{
    return IsExchangeIndex(symbol.GetSymbolType()) || symbol.GetSymbolType() == TypeGeneralIndex;
}

std::vector<int> CalcPriceGrid(
    const CStockAttr& symbol, const PriceScale& scale, PriceRange range, int rowHeight, ChartFamily family)
{
    constexpr int MostOfPart = 3, MostOfWhole = 8;
    bool stepsInTicks = family == ChartFamily::Module, isIndex = IsIndexLike(symbol) && !stepsInTicks;
    GridBuilder grid(symbol, scale, isIndex && family == ChartFamily::Benchmark ? 2 * rowHeight : rowHeight);
    int reference = scale.GetReference();
    // An index uses one unit for the whole axis, while the tick of other symbols is looked up by
    // price.
    auto unitAt
        = [&](int price) { return isIndex ? IndexUnitAt(std::min(reference, range.high)) : TickAt(symbol, price); };

    if (symbol.GetSymbolType() == TypeCurrency && !stepsInTicks)
        grid.AddCurrencySteps(range);
    else if (!scale.IsSplit()) {
        grid.Add(range.low);
        grid.AddSteps(range.low, range.high, unitAt(range.high), MostOfWhole);
    } else {
        // An index goes to the nearest unit: 1234567 in units of 1000 gives 1235000. The base is
        // added first, so that no step can crowd out its label.
        int base = isIndex ? RoundDown(reference + unitAt(reference) / 2, unitAt(reference)) : reference;
        grid.Add(base);
        grid.AddSteps(base, range.high, unitAt(range.high), MostOfPart);
        grid.AddSteps(base, range.low, unitAt(reference), MostOfPart);
    }
    return grid.Take();
}

CString FormatIndexLabel(const CStockAttr& symbol, double price, int level, bool hasExtraDecimal)
{
    // Hidden digits use up the decimals first: at a level of 1234567 with two decimals, three
    // hidden digits leave none, and the text is 12346. Passing the same level for several prices
    // gives them equal decimals.
    int decimals = std::max(0, symbol.GetDecimalPt() - CountHiddenIndexDigits(level)) + hasExtraDecimal;
    return FormatText("%.*f", decimals, price / std::pow(10.0, symbol.GetDecimalPt()));
}

CString FormatPriceText(const CStockAttr& symbol, int price)
{
    CString text;
    symbol.GetPriceString(price, text);
    return text;
}

CString FormatChangeRatio(const CStockAttr& symbol, int price, int reference)
{
    CString text;
    symbol.GetPriceChangeRatioString(price, reference, text);
    return text;
}

int ChoosePriceColor(int price, int reference)
{
    // INT_MIN marks a missing price, which must not compare as a fall.
    if (price == INT_MIN || reference == INT_MIN || price == reference)
        return ColorValue;
    return price > reference ? ColorUp : ColorDown;
}
