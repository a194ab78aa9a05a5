#pragma once

#include "charts/engine/BarSeries.h"
#include "charts/engine/ValueScale.h"
#include "pages/pane/ChartGeometry.h"

#include <memory>

// Two ranges around the given ones whose highest price is the same multiple of the lowest, so that equal changes in
// percent are equally tall. A little room stays above and below. Prices are above 0.
std::pair<ValueRange, ValueRange> EqualiseRatio(ValueRange one, ValueRange other);

// The closes of `other` on the periods of `bars`; TANoValue where it has none.
std::vector<double> AlignCloses(std::span<const TABar> bars, std::span<const TABar> other, int frequency);

struct CloseExtremes {
    int highBar = -1;
    int lowBar = -1;
    ValueRange closes;
    bool operator==(const CloseExtremes&) const = default;
};
CloseExtremes FindExtremes(std::span<const double> closes, BarSpan shown);

// The second symbol of a chart.
class ComparedSymbol {
public:
    void Open(const CString& symbol); // "": none
    void Close();
    void Load(int frequency); // or the nearest that it has
    std::vector<double> AlignWith(std::span<const TABar> bars); // its closes; loads older bars as they are needed
    bool Update(); // with the trades since; false: nothing has changed

    CStockKey* GetKey() const { return m_key.get(); }
    const CString& GetSymbol() const { return m_symbol; }
    const BarSeries& GetSeries() const { return m_series; }

private:
    CString m_symbol;
    std::unique_ptr<CStockKey> m_key;
    BarSeries m_series;
};
