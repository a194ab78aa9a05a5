#pragma once

#include "panes/tick/chart/IndValueScale.h"
#include "ui/intraday/ChartLayers.h"

// The lowest area of the intraday chart: an indicator's values, their scale and their picture.
class IndicatorLayer {
public:
    IndicatorLayer(const IntradayIndicator& indicator, CStockKey& key, const TimeAxis& axis, bool hasTickAxis);

    // Takes new records; on a tick axis it shows the values at `tickSlots`. The first position that has changed, if
    // any.
    std::optional<int> Update(DaySlots tickSlots);
    // True when the scale is another one now. On a time axis it only widens.
    bool Rescale(const PlotRequest& request);
    int GetLabelWidth() const { return m_labelWidth; }
    CRect GetChangedStrip(const DayPlot& plot, int position, int lineWidth) const;

    void DrawAxis(ChartLayers& layers, const DayPlot& plot) const;
    void Draw(ChartLayers& layers, const DayPlot& plot, int lineWidth, CFontRef& legendFont) const;

    const CIndValue& GetValues() const { return m_values; }
    const IndValueScale& GetScale() const { return m_scale; }
    const IndicatorTexts& GetTexts() const { return m_texts; }
    int GetLineColor(std::size_t value) const; // a color id

private:
    std::span<const IndValueItem> GetShownItems() const { return m_hasTickAxis ? m_samples : m_values.GetItems(); }
    void DrawLine(ChartLayers& layers, const DayPlot& plot, std::size_t value, int width) const;
    void DrawBars(ChartLayers& layers, const DayPlot& plot) const;

    CStockKey& m_key;
    CIndValue m_values;
    IndicatorTexts m_texts;
    CString m_name;
    bool m_hasTickAxis;
    std::vector<IndValueItem> m_samples;
    std::optional<IndicatorRange> m_seen;
    IndValueScale m_scale;
    CRect m_scaledArea;
    CFontRef* m_scaledFont = nullptr;
    std::vector<PlotLabel> m_labels;
    int m_labelWidth = 0;
};
