#pragma once

#include "charts/kchart/tests/KChartWorld.h"
#include "charts/tools/FrameToolMgr.h"
#include "pages/pane/PaneCommands.h"

// A chart pane in a frame that has the tools.
class ToolWorld : public KChartWorld {
public:
    ToolWorld() { frame.tools = &tools; }
    ~ToolWorld()
    {
        if (auto* view = frame.GetActiveView())
            view->DestroyWindow();
        frame.tools = nullptr;
    }

    void Take(int tool)
    {
        if (tools.GetCurrentToolId() != tool)
            Command(CmdSelectTool + static_cast<UINT>(tool));
    }
    // On a bar, that many hundredths across and down the area.
    CPoint At(int across, int down, int area = 0)
    {
        auto& chart = *ChartPane().GetChartWnd(); // of any kind
        auto rect = chart.GetAreaInfo(area)->Rect;
        return { chart.BarToX(chart.XToBar(rect.left + rect.Width() * across / 100)),
            rect.top + rect.Height() * down / 100 };
    }
    const std::vector<ToolData>& Figures() { return ChartPane().GetChartWnd()->GetTools(); }

    CFrameToolMgr tools { frame };
};
