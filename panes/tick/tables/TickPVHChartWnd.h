/*
 * Declares the chart form of the price and volume rows; the rows, buttons and tips come from the
 * base class, while this class adds the scales and the drawing.
 */
#pragma once

#include "panes/tick/tables/TickPVHWnd.h"

// The volume at each price as a line from the price axis.
class CTickPVHChartWnd : public CTickPVHWnd {
public:
    DECLARE_DYNCREATE(CTickPVHChartWnd)

    CTickPVHChartWnd();

protected:
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    CRect GetRowArea(int position) override;

private:
    void UpdatePriceRange(CStockKey& key);
    int PriceToY(int price) const;
    int VolumeToX(double volume) const;
    void DrawPriceAxis(CellPainter& painter, CStockKey& key) const;
    void DrawVolumeAxis(CellPainter& painter, CStockKey& key, int parts) const;
    void DrawBars(CellPainter& painter, CStockKey& key) const;
    void DrawGridLine(CDC* dc, CPoint from, CPoint to) const;

    // INT_MIN while there are no rows.
    int m_topPrice = INT_MIN, m_bottomPrice = INT_MIN;
    // Starts at 1 because VolumeToX divides by it.
    double m_axisMax = 1;
    CRect m_plot;
};
