#pragma once

#include "charts/engine/Plot.h"
#include "charts/engine/TAObj.h"

class CToolPaneBase;

// ---- For every kind of chart. They leave another font selected.

void DrawScaleLabels(CDC& dc, const ChartLook& look, const CRect& axis, std::span<const ScaleLabel> labels);
void DrawTimeAxisLabels(CDC& dc, const ChartLook& look, const CRect& axis, std::span<const TimeLabel> labels);
// In place of a chart of ticks or minutes, for a symbol that the user sees only after the close.
void DrawNoDataNotice(CDC& dc, const ChartLook& look, const CRect& place);

// Calls `draw` for each piece of what the window has to paint, clipped to it: a trade changes a few small places that
// lie far apart. `finish` draws over all of them.
void PaintInPieces(
    CWnd& window, const std::function<void(CDC&, const CRect& clip)>& draw, const std::function<void(CDC&)>& finish);

// Draws what of a chart lies in the clip, over the window's background.
class ChartPainter {
public:
    ChartPainter(const CTAObj& chart, CDC& dc, const CRect& clip);

    void Draw(CToolPaneBase* figures = nullptr) const; // with those of that window

private:
    void DrawArea(int index, CToolPaneBase* figures) const;
    void DrawGrid(const Plot& plot, const CTAObj::Area& area) const;
    void DrawMainChart(const Plot& plot) const;
    void DrawCloseLine(const Plot& plot) const;
    void DrawBackMarks(const Plot& plot) const;
    void DrawExtreme(const Plot& plot, int bar, double price) const;
    void DrawTitles(const Plot& plot, int index) const;
    void DrawLastPrice(const CRect& axis) const;
    bool IsSeen(const CRect& rect) const { return !(rect & m_clip).IsRectEmpty(); }

    const CTAObj& m_chart;
    const ChartLook& m_look;
    CDC& m_dc;
    CRect m_clip;
};
