/*
 * Declares the tool that inspects one point at a time; its tracking is a cross-hair at that point
 * and is empty once the point can no longer be found.
 */
#pragma once

#include "charts/tools/Tool.h"

// The cross-hair, and the values of the bar under it.
class CInspectorTool : public CTool {
public:
    ToolResult OnMouse(CToolPaneBase& host, UINT message, UINT flags, CPoint point) override;
    ToolResult OnKey(CToolPaneBase& host, UINT message, UINT key) override;
    void CancelOperation(CToolPaneBase* host) override;
    Tracking GetTracking(const CToolPaneBase& host) const override { return { FindInspected(host) }; }

    int GetArea() const { return m_area; }
    void SetInspectValue(CToolPaneBase& host, const LogicPoint* point);
    void EndOperation(CToolPaneBase& host);
    void ShowInspectorValues(CToolPaneBase& host) const;

private:
    std::optional<ChartPoint> FindInspected(const CToolPaneBase& host) const;
    bool Inspect(CToolPaneBase& host, const std::optional<ChartPoint>& point);

    ChartPointer m_pointer;
    // -1 stands for no area; FindInspected needs both this and m_inspected.
    int m_area = -1;
    std::optional<ToolPoint> m_inspected;
    std::optional<CPoint> m_pendingPixel; // where it stays while the chart moves
};
