#pragma once

#include "charts/engine/TABar.h"
#include "charts/engine/ValueScale.h"
#include "charts/engine/Viewport.h"

#include <functional>
#include <span>

class CStockAttr;
struct ChartFrame;
struct ChartLook;

// ---- Prices, in the symbol's integers

struct PriceUnits {
    int tick = 1;
    int decimals = 0;
};
PriceUnits GetPriceUnits(const CStockAttr& symbol, double price);
CString FormatPrice(double price, PriceUnits units); // with the decimals of the tick
CString FormatPrice(const CStockAttr& symbol, double price); // with all of them where it lies between two ticks

// With room above and below, in whole ticks; never below zero.
ValueRange WidenPriceRange(ValueRange prices, int tick);
// From the top, at round multiples of the tick, and no closer than the font allows.
std::vector<ScaleLabel> LayOutPriceLabels(const ValueScale& scale, PriceUnits units, int fontHeight);

struct PriceAxis {
    ValueScale scale;
    std::vector<ScaleLabel> labels;
};
// For prices that lie between these rows, with room around them. A logarithmic one needs prices above 0.
PriceAxis LayOutPriceAxis(
    const CStockAttr& symbol, ValueRange prices, const CRect& body, bool isLogarithmic, int fontHeight);

// ---- Time

struct TimeLabel {
    CString text;
    int x = 0; // of its bar
    int left = 0;
    int right = 0;
    int rank = 0; // of the unit that begins here; above 1 it is bold
    bool IsBold() const { return rank > 1; }
    bool operator==(const TimeLabel&) const = default;
};

using MeasureLabel = std::function<int(const CString& text, bool isBold)>;

// One for the first shown bar, then where an hour, day, month or year begins. They never overlap or leave left..right.
std::vector<TimeLabel> LayOutTimeLabels(
    std::span<const TABar> bars, const Viewport& view, int frequency, int left, int right, const MeasureLabel& measure);
std::vector<TimeLabel> LayOutTimeLabels(
    std::span<const TABar> bars, const Viewport& view, int frequency, const ChartFrame& frame, const ChartLook& look);
