#pragma once

#include "platform/afx.h"

#include <optional>
#include <vector>

// One line of an inspector, or one entry of a chart's title.
struct CInspectItem {
    CString name;
    CString value;
    COLORREF color = 0;
    CString mark; // "U" an up arrow, "D" a down arrow, "N" an equals sign
    bool operator==(const CInspectItem&) const = default;
};

// A place on a chart: a bar (or tick, minute, box, column) and a value of the area's scale. Prices are in the units of
// the main area's scale.
struct LogicPoint {
    int BarIndex = 0; // over all the chart's data, not only what is shown
    double Value = 0;
    int Date = 0; // yyyymmdd
    int Time = 0; // as the chart stamps its bars
    double Open = 0;
    double High = 0;
    double Low = 0;
    double Close = 0;
    bool operator==(const LogicPoint&) const = default;
};

struct AreaInfo {
    CRect Rect;
    CRect ValueAxis; // where the value under the cross-hair is shown; empty: nowhere
    CRect TimeAxis; // and its time
    int Frequency = 0; // a figure shows only on the frequency it was drawn on
};

struct BarSpan {
    int first = 0;
    int last = -1;
    bool IsEmpty() const { return last < first; }
    bool Contains(int bar) const { return bar >= first && bar <= last; }
    bool operator==(const BarSpan&) const = default;
};

// What kind of chart a window is. A tool states in the same bits what it works on.
enum ToolPaneKind : UINT {
    PaneKindNone = 0,
    PaneKindTickChild = 0x1008,
    PaneKindTickChart = 0x1001,
    PaneKindKChart = 0x3002,
    PaneKindPointAndFigure = 0x1006,
    PaneKindMultiChart = 0x410,
};

// All that a chart has to tell so that the cross-hair, the inspector and the drawing tools work on it. Areas are
// numbered from 0, the main one; pixels are the window's client pixels. The answers here are those of a window without
// a chart.
class IChartGeometry {
public:
    virtual UINT GetToolPaneKind() const { return PaneKindNone; }

    // ---- Areas
    virtual int GetAreaCount() const { return 0; }
    virtual std::optional<AreaInfo> GetAreaInfo(int area) const { return {}; } // none: missing, or without extent
    // What a figure remembers its area by; empty: the area takes no figures.
    virtual CString GetToolKey(int area) const { return {}; }
    virtual int ParseToolKey(const CString& key) const; // -1: no such area. Here the area that has this key
    virtual CString NormalizeToolKey(const CString& key) const { return key; } // as figures store it
    virtual int GetDefaultArea() const { return -1; } // for a key that names none

    // ---- Along the time axis
    virtual BarSpan GetShownBars() const { return {}; } // those with data
    virtual std::optional<LogicPoint> GetBar(int bar) const { return {}; } // Value is the close
    virtual std::optional<int> FindBar(int date, int time) const { return {}; }
    // Below 0: where a bar before the loaded ones would lie. None when the chart can't tell.
    virtual std::optional<int> PlaceOlderBar(int date, int time) const { return {}; }
    virtual int BarToX(int bar) const { return 0; } // also for bars outside the view
    virtual int XToBar(int x) const { return 0; } // the nearest; need not have data
    virtual int GetBarWidth() const { return 1; }
    virtual bool ScrollToBar(int bar) { return false; } // just far enough to show it

    // What the main area's prices of that day are of those that were paid. None on a chart of plain prices.
    virtual std::optional<double> GetRestoration(int date) const { return {}; }

    // ---- Along an area's scale
    virtual int ValueToY(int area, double value) const { return 0; }
    virtual double YToValue(int area, int y) const { return 0; }
    // The value of the area's first line, on which the keyboard's cursor runs. Here the close.
    virtual std::optional<double> GetLineValue(int area, int bar) const;

    // ---- Texts
    virtual CString FormatAxisValue(int area, double value) const { return {}; }
    virtual CString FormatBarTime(const LogicPoint& point) const { return {}; }
    virtual CString GetSymbolInfoText(int area, const LogicPoint& point) const { return {}; } // for the status bar
    virtual std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const { return {}; }

    // ---- What follows from the above
    CRect GetChartRect() const; // around all areas
    int HitTestArea(CPoint point, bool isByRowOnly = false) const; // -1: none
    // On the nearest shown bar, within the area's range; a pixel on the close's row gives the close itself.
    virtual std::optional<LogicPoint> PixelToLogic(int area, CPoint point) const;
    CPoint LogicToPixel(int area, const LogicPoint& point) const;
    std::optional<LogicPoint> FindBarOfTime(int date, int time, double value) const;
    // A keyboard step of so many bars, which may scroll, or pixel rows. A step along the bars lands on the area's line.
    virtual std::optional<LogicPoint> SnapPoint(int area, const LogicPoint& from, int bars, int rows);
    std::vector<LogicPoint> GetBarRange(int firstBar, int lastBar) const; // in either order, both included

protected:
    ~IChartGeometry() = default;
};
