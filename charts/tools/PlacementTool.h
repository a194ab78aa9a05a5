#pragma once

#include "charts/tools/Figure.h"
#include "charts/tools/Tool.h"

class IBrokersPageFeature;

// Places a figure of any kind. One point: press and release. Two: press at the first, release at the second. The third
// is one more press. Enter and Space stand for the button, one stroke a point.
class CPlacementTool : public CTool {
public:
    CPlacementTool(const FigureKind& kind, IBrokersPageFeature* brokersPage)
        : m_kind(kind)
        , m_brokersPage(brokersPage)
    {
    }

    ToolResult OnMouse(CToolPaneBase& host, UINT message, UINT flags, CPoint point) override;
    ToolResult OnKey(CToolPaneBase& host, UINT message, UINT key) override;
    void CancelOperation(CToolPaneBase*) override { m_moving = None; }
    Tracking GetTracking(const CToolPaneBase& host) const override;

private:
    static constexpr int None = -1, Spacing = 2;

    int GetArea() const { return m_moving == None ? ChartPointer::AnyArea : m_area; }
    bool MayStartAt(const CToolPaneBase& host, const std::optional<ChartPoint>& point) const;
    ToolResult Start(CToolPaneBase& host, const std::optional<ChartPoint>& point);
    void MoveTo(const std::optional<ChartPoint>& point);
    ToolResult FixPoint(CToolPaneBase& host, bool isAsShown = false); // a family without spacing, too
    void Finish(CToolPaneBase& host, const Figure& figure);
    void ShowBrokersOfPeriod(const CToolPaneBase& host) const;

    const FigureKind& m_kind;
    IBrokersPageFeature* m_brokersPage;
    ChartPointer m_pointer;
    ToolData m_record;
    int m_area = 0;
    int m_moving = None; // the point that follows the pointer
};
