#pragma once

#include "charts/tools/ChartPointer.h"
#include "charts/tools/Shape.h"
#include "charts/tools/ToolYValueWnd.h"

// What a tool shows over a chart for the moment.
struct Tracking {
    std::optional<ChartPoint> crossHair;
    Shape shape;
};

// Inverts it into the chart's pixels, so that a move repaints nothing.
class TrackingLayer {
public:
    void Show(CToolPaneBase& host, Tracking tracking);
    void Paint(CToolPaneBase& host, CDC& dc, Tracking tracking); // over what the host has just painted
    void Clear(CToolPaneBase* host); // null: it has gone

private:
    struct Marks {
        CRect chart; // empty: no cross-hair
        CPoint cross;
        COLORREF mask = 0;
        Shape shape;
        bool operator==(const Marks&) const = default;
    };

    static Marks LayOut(const CToolPaneBase& host, const Tracking& tracking);
    void Invert(CDC& dc) const;
    void PlaceTags(CToolPaneBase& host, const std::optional<ChartPoint>& point);

    Marks m_shown;
    CToolYValueWnd m_valueTag;
    CToolYValueWnd m_timeTag;
};
