#pragma once

#include "pages/pane/ChartGeometry.h"

class CToolPaneBase;

struct ChartPoint {
    int area = 0;
    LogicPoint logic;
};

CPoint GetPointerIn(const CWnd& window);
void MovePointerTo(const CWnd& window, CPoint point);
CSize GetArrowDirection(UINT key); // (0, 0) for any other key

// Where the mouse, or the keys in its place, point on a chart.
class ChartPointer {
public:
    static constexpr int AnyArea = -1;
    enum class Step { AlongTheLine, AtTheSameValue };

    // Within an area that is given, also from outside it.
    std::optional<ChartPoint> Locate(const CToolPaneBase& host, CPoint mouse, int area = AnyArea);
    // A key that is held with the button pulls the point to a price of its bar, or spoils the click.
    std::optional<ChartPoint> LocateClick(const CToolPaneBase& host, CPoint mouse, int area = AnyArea);
    // An arrow key steps, a price key snaps, and the mouse goes along. None: the key does neither.
    std::optional<ChartPoint> MoveByKey(CToolPaneBase& host, const ChartPoint& from, UINT message, UINT key, Step step);
    void Reset() { m_steered.reset(); }

private:
    // A pixel is coarser than a price or a tick: the point that the keys chose holds until the mouse leaves it.
    std::optional<ChartPoint> m_steered;
    CPoint m_steeredPixel;
};
