#pragma once

#include "charts/engine/TABar.h"
#include "charts/indicators/IndicatorSpec.h"
#include "libs/text/Texts.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>

// The values of a data series at one bar. What the service didn't deliver is not a number, and so is whatever is
// computed from it.
using Figures = std::array<double, 4>;
constexpr double NoFigure = std::numeric_limits<double>::quiet_NaN();
constexpr Figures NoFigures = { NoFigure, NoFigure, NoFigure, NoFigure };

using Column = std::span<double>;

// The sum of the last `period` values.
class WindowSum {
public:
    explicit WindowSum(int period)
        : m_period(period)
    {
    }

    void Roll(double entering, double leaving)
    {
        m_sum += entering - leaving;
        m_zeros = entering == 0 ? m_zeros + 1 : 0;
    }

    double Get() const { return m_zeros >= m_period ? 0 : m_sum; }

private:
    int m_period;
    double m_sum = 0;
    int m_zeros = 0; // in a row: rounding must not leave a rest in a window of them
};

// What a formula gets. It fills the rows from `from` on, which hold TANoValue; those before are as it left them.
// Periods that the indicator's parameters define as positive are so.
struct Calculation {
    std::span<const TABar> bars;
    std::span<const Figures> figures; // of a data series: one for each bar
    std::span<std::vector<double>> columns;
    IndicatorParams params {};
    int from = 0;
    int end = 0; // the number of bars
    int origin = 0; // see Origin; `from` is 0 or lies behind it
    int symbolType = 0;
    double priceScale = 1; // a price of 1 as the bars hold it
    double tradingUnit = 1;

    Column operator[](int column) const { return columns[column]; }
    double Close(int row) const { return bars[row].close; }
    double Change(int row) const { return Close(row) - Close(row - 1); }
    double Volume(int row) const { return bars[row].volume; }

    // Rows from `first` on get value(row).
    template <class Value> void Fill(int column, int first, Value value) const
    {
        Column out = (*this)[column];
        for (int row = std::max(from, first); row < end; ++row) {
            double result = value(row);
            out[row] = std::isfinite(result) ? result : TANoValue;
        }
    }

    // store(row, sum of the last `period` parts, sum of as many others), for values that exist from row `first` on.
    template <class Part, class Other, class Store>
    void Sum(int first, int period, Part part, Other other, Store store) const
    {
        int start = std::max(from, first + period - 1);
        if (start >= end)
            return;
        WindowSum parts(period), others(period);
        for (int row = start - period + 1; row <= start; ++row) {
            parts.Roll(part(row), 0);
            others.Roll(other(row), 0);
        }
        store(start, parts.Get(), others.Get());
        for (int row = start + 1; row < end; ++row) {
            parts.Roll(part(row), part(row - period));
            others.Roll(other(row), other(row - period));
            store(row, parts.Get(), others.Get());
        }
    }

    // result(sum of the last `period` parts, sum of as many others).
    template <class Part, class Other, class Result>
    void CombineSums(int column, int first, int period, Part part, Other other, Result result) const
    {
        Column out = (*this)[column];
        Sum(first, period, part, other, [&](int row, double sum, double others) { out[row] = result(sum, others); });
    }

    template <class Value, class Store> void Sum(int first, int period, Value value, Store store) const
    {
        auto nothing = [](int) { return 0.0; };
        Sum(first, period, value, nothing, [&](int row, double sum, double) { store(row, sum); });
    }

    template <class Value> void Mean(int column, int first, int period, Value value) const
    {
        Sum(first, period, value, [out = (*this)[column], period](int row, double sum) { out[row] = sum / period; });
    }

    // An exponential average that is `seed` at row `first`.
    template <class Value> void Smooth(int column, int first, double seed, double weight, Value value) const
    {
        if (first >= end)
            return;
        Column out = (*this)[column];
        if (from <= first)
            out[first] = seed;
        int start = std::max(from, first + 1);
        double average = out[start - 1];
        for (int row = start; row < end; ++row)
            out[row] = average += (value(row) - average) * weight;
    }

    // One that starts as the first value.
    template <class Value> void Smooth(int column, int first, double weight, Value value) const
    {
        if (first < end)
            Smooth(column, first, value(first), weight, value);
    }

    // One that starts as the mean of the first `period` values.
    template <class Value> void SmoothFromMean(int column, int first, int period, Value value) const
    {
        int seed = first + period - 1;
        double sum = 0;
        for (int row = first; row <= seed && seed < end; ++row)
            sum += value(row);
        Smooth(column, seed, sum / period, WeightOf(period), value);
    }

    // `start` at the origin, then next(value before, row).
    template <class Next> void Accumulate(double start, Next next) const
    {
        double value = from > origin ? (*this)[0][from - 1] : start;
        Fill(0, origin, [&](int row) { return row == origin ? start : value = next(value, row); });
    }

    // A sum of step(row) over all bars, zero at the origin.
    template <class Step> void SumAroundOrigin(Step step) const
    {
        Accumulate(0, [&](double sum, int row) { return sum + step(row); });
        Column out = (*this)[0];
        for (int row = origin; row > from; --row)
            out[row - 1] = out[row] - step(row);
    }

    // store(row, highest, lowest) of the last `period` bars. The cost for a bar doesn't grow with the period.
    template <class Store>
    void Extremes(int period, Store store, int TABar::* high = &TABar::high, int TABar::* low = &TABar::low) const
    {
        int start = std::max(from, period - 1);
        std::vector<std::pair<int, int>> tails(start < end ? period : 0); // from each bar of a window to its end
        for (int first = start; first < end; first += period) {
            int highest = INT_MIN, lowest = INT_MAX;
            for (int place = period - 1, row = first; place >= 0; --place, --row) {
                highest = std::max(highest, bars[row].*high);
                lowest = std::min(lowest, bars[row].*low);
                tails[place] = { highest, lowest };
            }
            highest = INT_MIN, lowest = INT_MAX;
            for (int place = 0, row = first; place < period && row < end; ++place, ++row) {
                highest = std::max(highest, bars[row].*high);
                lowest = std::min(lowest, bars[row].*low);
                store(
                    row, double(std::max(highest, tails[place].first)), double(std::min(lowest, tails[place].second)));
            }
        }
    }

    auto Closes() const
    {
        return [bars = bars](int row) { return double(bars[row].close); };
    }
    auto Volumes() const
    {
        return [bars = bars](int row) { return bars[row].volume; };
    }
    auto ValuesOf(int column) const
    {
        return [values = (*this)[column]](int row) { return values[row]; };
    }

    static double WeightOf(int period) { return 2.0 / (period + 1); }
};

inline double GetPrice(const TABar& bar, int basis)
{
    double high = bar.high, low = bar.low, close = bar.close;
    switch (basis) {
    case BasisClose:
        return close;
    case BasisHigh:
        return high;
    case BasisLow:
        return low;
    case BasisTypical:
        return (high + low + close) / 3;
    case BasisWeighted:
        return (high + low + 2 * close) / 4;
    case BasisAverage:
        return (bar.open + high + low + close) / 4;
    case BasisVolume:
        return bar.volume;
    default:
        return NoFigure;
    }
}

// part / whole, or what stands for it when there is no whole.
inline double Ratio(double part, double whole, double otherwise)
{
    return whole != 0 ? part / whole : otherwise;
}

// Columns `mean` and `mean + 1`: the average of the closes and their standard deviation.
void CalcMeanAndDeviation(const Calculation& c, int mean, int period);

// ---- The table, by family

enum UnitTextId : UINT {
    UnitDollars = texts::Dollars,
    UnitLots = 41059,
    UnitContracts = 41061,
    UnitHundredMillion = 41062,
    UnitPercent = 41063,
    UnitShares = texts::Shares,
    UnitCompanies = texts::Companies,
    UnitTenThousand = 41167,
    UnitPersons = 41168,
};

constexpr UINT TextMA = 41173;

// Averages that never forget need this many bars to settle.
inline int LongHistory(const IndicatorParams& params)
{
    return std::max(420, std::ranges::max(params));
}

inline int DoubleHistory(const IndicatorParams& params)
{
    return 2 * std::ranges::max(params) + 1;
}

std::vector<IndicatorSpec> MakeOverlaySpecs();
std::vector<IndicatorSpec> MakeOscillatorSpecs();
std::vector<IndicatorSpec> MakeBlockSpecs();
std::vector<IndicatorSpec> MakeVolumeSpecs();
std::vector<IndicatorSpec> MakeSeriesSpecs();
