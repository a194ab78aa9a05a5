#include "charts/tools/Figure.h"
#include "charts/tools/tests/ToolWorld.h"
#include "pages/pane/PaneData.h"

// The figures on a chart as its page stores them, at any of its bars and with any values.

namespace {

struct Chart : ToolWorld { Chart() { if (!ShowChart("2330.TW")) abort();
}
}
*chart;

// Else hardly any would find its bars.
void PutOnChart(ToolData& record)
{
    auto& window = chart->ChartWnd();
    record.Key = window.GetToolKey(0);
    record.Frequency = window.GetAreaInfo(0)->Frequency;
    for (auto& point : record.Points) {
        if (auto bar = window.GetBar(point.BarIndex)) {
            point.Date = bar->Date;
            point.Time = bar->Time;
        }
    }
}
}

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    chart = new Chart;
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    auto record = ParseToolRecord(CString(reinterpret_cast<const char*>(data), static_cast<int>(size)));
    PutOnChart(record);
    auto stored = FormatToolRecord(record);
    if (FormatToolRecord(ParseToolRecord(stored)) != stored)
        abort();
    auto figure = Figure::Resolve(chart->ChartWnd(), record);
    if (!figure)
        return -1;
    figure->GetTrackedShape().IsHitBy({ 100, 100 });

    auto& pane = *chart->ChartWnd().GetPaneData();
    pane.RemoveAllTools();
    pane.AddTool(stored);
    chart->ChartWnd().Invalidate();
    chart->app.Pump();
    return 0;
}
