#pragma once

#include "platform/afx.h"

#include <climits>
#include <optional>

class CStockAttr;
class CStockKey;

// All prices here are in the symbol's own units.

struct PriceRange {
    int high = 0;
    int low = 0;
    bool operator==(const PriceRange&) const = default;

    void Include(int price) { high = std::max(high, price), low = std::min(low, price); }
    void Include(const PriceRange& other) { Include(other.high), Include(other.low); }
    bool Contains(int price) const { return price >= low && price <= high; }
};

// What a day's prices are measured against.
struct DayBasis {
    int reference = 0;
    std::optional<PriceRange> limits;
    bool operator==(const DayBasis&) const = default;
};

// The previous close, else the first price in that data set; none without both.
std::optional<DayBasis> ReadDayBasis(CStockKey& key, int set);

// The charts that differ in their rules: the tick page's own, those of modules and other panes, the small one of the
// benchmark.
enum class ChartFamily { Main, Module, Benchmark };

// The setting "YScale".
enum PriceScaleMode : int { ScaleOfSymbol = 1, ScaleOfLimits, ScaleOfData, ScaleOfPercent, ScaleOfEqualHalves };

enum class RangeRule {
    Limits,
    Percent, // a fixed share around the reference
    WideSteps, // the next of 2, 5, 7, 10 ... percent around the reference
    FineSteps, // from half a percent on, in whole ticks
    Padded, // the data themselves
};

RangeRule ChooseRangeRule(const CStockAttr& symbol, const DayBasis& basis, int mode, ChartFamily family);
// What the axis labels. `data` is what has to be seen; rules that don't follow the data ignore it.
PriceRange CalcPriceRange(
    const CStockAttr& symbol, const DayBasis& basis, RangeRule rule, int percent, PriceRange data);
// What the area spans under RangeRule::Percent, between the ticks.
PriceRange CalcExactPercentRange(int reference, int percent);

// Prices along the height of an area. With the reference inside the range, the parts above and below it are two scales.
class PriceScale {
public:
    struct Options {
        int margin = 0; // kept free above and below both parts
        bool capsUpperPart = false; // an option may rise many times as far as it can fall
        bool operator==(const Options&) const = default;
    };

    PriceScale(const CRect& area, PriceRange range, int reference, Options options);

    const PriceRange& GetRange() const { return m_range; }
    int GetReference() const { return m_reference; }
    bool IsSplit() const { return m_range.low < m_reference && m_reference < m_range.high; }
    int PriceToY(double price) const; // held within the area
    double YToPrice(int y) const;

private:
    PriceRange m_range;
    int m_reference;
    int m_top;
    int m_bottom; // the last row
    int m_splitY = 0;
};

bool IsIndexLike(const CStockAttr& symbol);

// The prices within `range` that get a label, more than a row apart.
std::vector<int> CalcPriceGrid(
    const CStockAttr& symbol, const PriceScale& scale, PriceRange range, int rowHeight, ChartFamily family);

// Four significant digits of an index at that level.
CString FormatIndexLabel(const CStockAttr& symbol, double price, int level, bool hasExtraDecimal = false);
// With the decimals of its tick, or all of them when it lies between two ticks.
CString FormatPriceText(const CStockAttr& symbol, int price);
CString FormatChangeRatio(const CStockAttr& symbol, int price, int reference);
int ChoosePriceColor(int price, int reference); // a ColorId
