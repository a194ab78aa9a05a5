#pragma once

#include "panes/tick/chart/IndValue.h"

struct IndicatorRange {
    double top = 0;
    double bottom = 0;
    bool operator==(const IndicatorRange&) const = default;
};

// Of the values that are drawn; none without any.
std::optional<IndicatorRange> FindIndicatorRange(
    std::span<const IndValueItem> items, IntradayIndicator::LineStyle style);

// An indicator's values along the height of its area.
struct IndValueScale {
    // Round ends around `values`, for an area with room for so many labels. `priceTick` is the symbol's tick at the low
    // end.
    static IndValueScale Calc(
        const IntradayIndicator& indicator, std::optional<IndicatorRange> values, int rows, int priceTick);
    bool operator==(const IndValueScale&) const = default;

    int IndValueToY(const CRect& area, double value) const;
    double YToIndValue(const CRect& area, int y) const;

    IndicatorRange range;
    std::vector<double> grid;
};

// The texts of an indicator's values for one symbol.
class IndicatorTexts {
public:
    IndicatorTexts(const IntradayIndicator& indicator, CStockKey& key);

    CString FormatLabel(double value) const; // on the axis
    double RoundToLabel(double value) const; // what its label says
    CString FormatCursor(double value, bool hasUnit) const;
    CString FormatItem(double value) const; // in the inspector, with its unit

private:
    // The value is shown divided by the divisor; without one it is a volume.
    struct Format {
        double divisor = 1;
        int decimals = 0;
        int cursorDecimals = 0;
    };

    Format ChooseFormat() const;
    CString GetUnit() const;

    const IntradayIndicator& m_indicator;
    CStockKey& m_key;
    int m_type;
    Format m_format;
};
