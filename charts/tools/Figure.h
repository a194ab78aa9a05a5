#pragma once

#include "charts/tools/Shape.h"
#include "pages/pane/ChartGeometry.h"
#include "pages/pane/ToolData.h"

class CToolPaneBase;
struct Figure;

// The types that only this folder tells apart; the others are in ToolType.
enum FigureType {
    ToolTrendLine = 1,
    ToolVerticalLine = 2,
    ToolHorizontalLine = 3,
    ToolParallels = 4,
    ToolRetracement = 5,
    ToolGannFan = 6,
    ToolFibonacciArcs = 7,
    ToolFibonacciFan = 8,
    ToolTimeZones = 9,
    ToolSpeedLines = 10,
    ToolSegment = 12,
    ToolPeriodBrokers = 20,
};

struct FigureKind {
    enum Trait { OnAllAreas = 1, OnMainAreaOnly = 2, IsBox = 4, HasFixedStyle = 8, LabelsAxis = 16 };

    int type = 0;
    int pointCount = 0;
    void (*build)(const Figure&, Shape&) = nullptr;
    int lineColorId = 0;
    int traits = 0;
    int fillColorId = 0; // 0: it has no fill to choose

    static const FigureKind* Find(int type);
    bool Has(Trait trait) const { return traits & trait; }
};

// A record as it stands on a chart now.
struct Figure {
    const CToolPaneBase& host;
    const FigureKind& kind;
    int area = 0;
    AreaInfo info;
    std::array<LogicPoint, 3> points;
    std::array<CPoint, 3> pixels;
    bool isTracked = false; // it follows the mouse

    // None: its type is unknown, or the chart lacks its area, its frequency or one of its bars.
    static std::optional<Figure> Resolve(const CToolPaneBase& host, const ToolData& record);
    Shape GetShape() const;
    Shape GetTrackedShape() const;
};

ToolPoint ToToolPoint(const LogicPoint& point);
std::optional<LogicPoint> FindToolPoint(const IChartGeometry& chart, const ToolPoint& point);
int FindAreaOfKey(const IChartGeometry& chart, const CString& key); // -1: none

// From one parallel to the next: along y for flat lines, along x for steep ones. None when they would merge.
std::optional<CSize> GetParallelStep(const std::array<CPoint, 3>& pixels);
