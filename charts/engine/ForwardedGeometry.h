/*
 * Answers a tool host's questions about its chart by handing them, arguments and results
 * unchanged, to the object that GetGeometry returns. As the base class is the template parameter,
 * the same layer fits on any host that declares these virtual functions, and `override` stops the
 * build where a signature differs. The object is asked for again at every call and nothing is
 * stored here, so a derived class may switch to another chart between calls.
 */
#pragma once

#include "pages/pane/ToolPaneBase.h"

// A tool host (CToolPaneBase or a class derived from it) whose chart is an object of its own, such as a CTAObj.
template <class Host> class ForwardedGeometry : public Host {
public:
    UINT GetToolPaneKind() const override { return GetGeometry().GetToolPaneKind(); }
    int GetAreaCount() const override { return GetGeometry().GetAreaCount(); }
    std::optional<AreaInfo> GetAreaInfo(int area) const override { return GetGeometry().GetAreaInfo(area); }
    CString GetToolKey(int area) const override { return GetGeometry().GetToolKey(area); }
    int ParseToolKey(const CString& key) const override { return GetGeometry().ParseToolKey(key); }
    CString NormalizeToolKey(const CString& key) const override { return GetGeometry().NormalizeToolKey(key); }
    BarSpan GetShownBars() const override { return GetGeometry().GetShownBars(); }
    std::optional<LogicPoint> GetBar(int bar) const override { return GetGeometry().GetBar(bar); }
    std::optional<int> FindBar(int date, int time) const override { return GetGeometry().FindBar(date, time); }
    std::optional<double> GetRestoration(int date) const override { return GetGeometry().GetRestoration(date); }
    int BarToX(int bar) const override { return GetGeometry().BarToX(bar); }
    int XToBar(int x) const override { return GetGeometry().XToBar(x); }
    int GetBarWidth() const override { return GetGeometry().GetBarWidth(); }
    int ValueToY(int area, double value) const override { return GetGeometry().ValueToY(area, value); }
    double YToValue(int area, int y) const override { return GetGeometry().YToValue(area, y); }
    std::optional<double> GetLineValue(int area, int bar) const override
    {
        return GetGeometry().GetLineValue(area, bar);
    }
    CString FormatAxisValue(int area, double value) const override
    {
        return GetGeometry().FormatAxisValue(area, value);
    }
    CString FormatBarTime(const LogicPoint& point) const override { return GetGeometry().FormatBarTime(point); }
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override
    {
        return GetGeometry().GetSymbolInfoText(area, point);
    }
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override
    {
        return GetGeometry().GetInspectItems(area, point);
    }
    // Answered here without asking the geometry, so it holds for whatever chart GetGeometry gives.
    bool SupportsInspector() const override { return true; }

protected:
    // A reference has no "none", so the chart object must exist whenever one of the functions
    // above can be called. It must not be this host itself, or an object that forwards back to it:
    // the calls would then recurse without end.
    virtual const IChartGeometry& GetGeometry() const = 0;
};
