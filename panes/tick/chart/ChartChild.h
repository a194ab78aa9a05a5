#pragma once

#include "panes/tick/chart/ToolChild.h"
#include "ui/intraday/DayPlot.h"
#include "ui/intraday/TickList.h"

// A tick child that is a chart over a day's records. It answers the tools and the inspector from its plot: a "bar" is a
// record of its list, area 0 has the prices and area 1 the volumes. A kind of chart adds the rows of the inspector.
class CChartChild : public CToolChild {
public:
    DECLARE_DYNAMIC(CChartChild)

    enum Area { PriceArea, VolumeArea, IndicatorArea };

    int GetAreaCount() const override;
    std::optional<AreaInfo> GetAreaInfo(int area) const override;
    CString GetToolKey(int area) const override;
    int GetDefaultArea() const override { return PriceArea; }
    BarSpan GetShownBars() const override;
    std::optional<LogicPoint> GetBar(int bar) const override;
    std::optional<int> FindBar(int date, int time) const override;
    int BarToX(int bar) const override;
    int XToBar(int x) const override;
    int ValueToY(int area, double value) const override;
    double YToValue(int area, int y) const override;
    std::optional<double> GetLineValue(int area, int bar) const override;
    CString FormatAxisValue(int area, double value) const override;
    CString FormatBarTime(const LogicPoint& point) const override { return FormatClock(point.Time); }
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override;

protected:
    // Both or neither; none while there is nothing to show.
    virtual const DayPlot* GetPlot() const = 0;
    virtual std::optional<TickList> GetTickList() const = 0;

    void OnBarChosen(int bar) override;
};
