#pragma once

#include "ui/intraday/ChartLayers.h"

#include <array>

// The four levels of support and resistance that the service derives from the previous day.
class CdpLines {
public:
    struct Line {
        int Price = INT_MIN;
        CString PriceText;
        CString Label; // lines at one price share their labels, one a row
    };

    CdpLines() = default;
    explicit CdpLines(CStockKey& key);

    const std::array<Line, 4>& GetLines() const { return m_lines; } // the highest first
    void ExtendRange(PriceRange& range, const CStockAttr& symbol, const DayBasis& basis) const;
    static int GetStripWidth(CFontRef& font);
    static CRect GetLabelRect(const DayPlot& plot, const Line& line); // of its mark; empty outside the range
    void Draw(ChartLayers& layers, const DayPlot& plot) const;

private:
    void JoinLabels();

    std::array<Line, 4> m_lines;
};
