#pragma once

#include "ui/intraday/PriceLine.h"

class CColorSet;

// Draws the layers of an intraday chart, each only as far as it reaches into the context's clip box, and with the same
// pixels whatever that box is. Lives for one paint.
class ChartLayers {
public:
    ChartLayers(CDC& dc, const CColorSet& colors, const DayPlot& plot);
    ~ChartLayers();

    COLORREF GetColor(int id) const;
    bool IsVisible(const CRect& rect) const { return !(rect & m_clip).IsRectEmpty(); }

    // ---- The frame
    void DrawChartBack();
    void DrawWatermark(const CString& text, int color, CFontRef& font);
    void DrawTimeAxis(DaySlots tickSlots = {}); // a tick axis takes its times from the slots
    void DrawTimeLabels(std::span<const AxisTime> labels);
    void DrawPriceAxis(); // with the line of the reference price
    void DrawVolumeAxis();
    void DrawValueAxis(std::span<const PlotLabel> labels, int labelsRight);
    void DrawAreaBorders();

    // ---- Data
    void DrawPriceLine(const PriceLine& line, COLORREF color, bool showsDirection = false);
    void DrawVolumeBars(DaySlots slots);
    // The closes as bars above and below the reference price, or the foot of the price area where volumes follow.
    void DrawDifferenceBars(DaySlots slots, bool isNegated);
    std::optional<int> DrawPriceLevelLine(int price, COLORREF color); // its y; none outside the range
    void DrawPriceTag(int y, const CString& text, COLORREF color);
    void DrawMark(const ChartMark& mark, int color);

    // ---- For layers of a chart's own
    void DrawSegment(CPoint from, CPoint to, int width, COLORREF color);
    void DrawLabel(const CString& text, CPoint place, COLORREF color, CFontRef* font = nullptr);
    void DrawHaloLabel(const CString& text, CPoint place, COLORREF color, CFontRef& font);
    void Fill(const CRect& rect, COLORREF color);
    // The indexes [first, end) of those that may reach `reach` pixels into the clip box.
    template <class Item> std::pair<std::size_t, std::size_t> FindVisible(std::span<const Item> items, int reach) const
    {
        return m_plot.FindBetween(items, m_clip.left - reach, m_clip.right + reach);
    }

private:
    void DrawHorizontalDots(int y, BYTE pattern, int color);
    std::vector<AxisTime> PlaceTickTimes(DaySlots slots) const;

    CDC& m_dc;
    const CColorSet& m_colors;
    const DayPlot& m_plot;
    CFontRef& m_font;
    CRect m_clip;
    int m_savedState;
    std::unique_ptr<CPen> m_pen;
    COLORREF m_penColor = CLR_NONE;
};
