#pragma once

#include "charts/engine/BarSeries.h"
#include "pages/pane/ChartGeometry.h"

class CColorSet;

CString GetPriceUnitText(const CStockKey& key); // empty: prices stand alone

// The bars of a loaded series in words.
class BarTexts {
public:
    explicit BarTexts(const BarSeries& series)
        : m_series(series)
    {
    }

    CString FormatVolume(double volume) const; // with its unit
    // Time, open, high, low, close, change, volume. Without a reference (0), nothing is up or down.
    std::vector<CInspectItem> GetItems(const TABar& bar, int reference, const CColorSet& colors) const;
    CString GetTip(const TABar& bar) const; // for the status bar

private:
    const BarSeries& m_series;
};
