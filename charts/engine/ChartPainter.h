#pragma once

#include "charts/engine/Plot.h"
#include "charts/engine/TAObj.h"

class CToolPaneBase;

// ---- For every kind of chart. They leave another font selected.

// Clips to a rectangle until the end of the block.
class ClipScope {
public:
    ClipScope(CDC& dc, const CRect& rect)
        : m_dc(dc)
        , m_state(dc.SaveDC())
    {
        dc.IntersectClipRect(rect);
    }
    ~ClipScope() { m_dc.RestoreDC(m_state); }

private:
    CDC& m_dc;
    int m_state;
};

// Labels of an axis give way to those that figures write there (`taken`).
void DrawScaleLabels(CDC& dc, const ChartLook& look, const CRect& axis, std::span<const ScaleLabel> labels,
    std::span<const CRect> taken = {});
void DrawTimeAxisLabels(CDC& dc, const ChartLook& look, const CRect& axis, std::span<const TimeLabel> labels);
void DrawTimeAxis(CDC& dc, const ChartLook& look, const ChartFrame& frame, std::span<const TimeLabel> labels,
    std::span<const CRect> taken = {});
void DrawAreaFrame(const Plot& plot, const CRect& rect); // and its background
void DrawGrid(const Plot& plot, std::span<const ScaleLabel> rows, std::span<const TimeLabel> columns);
// In place of a chart of ticks or minutes, for a symbol that the user sees only after the close.
void DrawNoDataNotice(CDC& dc, const ChartLook& look, const CRect& place);

// Calls `draw` for each piece of what the window has to paint, clipped to it: a trade changes a few small places that
// lie far apart. `finish` draws over all of them.
void PaintInPieces(
    CWnd& window, const std::function<void(CDC&, const CRect& clip)>& draw, const std::function<void(CDC&)>& finish);

// A chart that has one area and no indicators, laid out and ready to be drawn with the figures of its window.
struct SingleAreaChart {
    const ChartLook& look;
    const ChartFrame& frame;
    const Viewport& view;
    CRect body; // below the titles
    ValueScale scale;
    std::span<const ScaleLabel> rows;
    std::span<const TimeLabel> columns;
    bool showsGrid = true;
    int lineWidth = 1;

    // `draw` adds titles and content, clipped to the area; only when there is data.
    void Draw(CDC& dc, const CRect& clip, CToolPaneBase& figures, const std::function<void(const Plot&)>& draw) const;
};

// Draws what of a chart lies in the clip, over the window's background.
class ChartPainter {
public:
    ChartPainter(const CTAObj& chart, CDC& dc, const CRect& clip);

    void Draw(CToolPaneBase* figures = nullptr) const; // with those of that window
    // The same in two steps: the titles lie over all else.
    void DrawGround(CToolPaneBase* figures) const;
    void DrawTitles() const;

private:
    void DrawArea(int index, CToolPaneBase* figures) const;
    void DrawMainChart(const Plot& plot) const;
    void DrawCloseLine(const Plot& plot) const;
    void DrawBackMarks(const Plot& plot) const;
    void DrawTitles(const Plot& plot, int index) const;
    CRect PlaceLastPrice() const;
    void DrawLastPrice(const CRect& place) const;
    bool IsSeen(const CRect& rect) const { return !(rect & m_clip).IsRectEmpty(); }

    const CTAObj& m_chart;
    const ChartLook& m_look;
    CDC& m_dc;
    CRect m_clip;
};
