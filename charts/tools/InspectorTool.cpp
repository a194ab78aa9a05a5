/*
 * Keeps one inspected point of the chart and shows the values at it, following mouse and keys. The
 * point is stored as a tool point and looked up in the chart at each use, so it may no longer be
 * found when the data or the areas have changed. When the chart itself moves, SetInspectValue with
 * null notes the pixel beforehand, and EndOperation then inspects what has come to lie there.
 */
#include "charts/tools/InspectorTool.h"

#include "charts/kchart/Inspector.h"
#include "charts/kchart/InspectWnd.h"
#include "charts/kchart/KChartPaneWnd.h"
#include "charts/tools/Figure.h"
#include "pages/PageData.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"

namespace {

bool AlwaysFollowsMouse(const CToolPaneBase& host)
{
    auto* view = host.SupportsInspector() && host.GetHostWnd() ? host.GetHostWnd()->GetPageView() : nullptr;
    return view && view->GetPageData() && view->GetPageData()->ShowCrossLine;
}

// The floating one would repeat it, and cover it.
bool HasInspectorBeside(const CToolPaneBase& host)
{
    auto* pane = dynamic_cast<CKChartPaneWnd*>(host.GetHostWnd());
    return pane && pane->GetInspectWnd()->IsWindowVisible();
}

}

std::optional<ChartPoint> CInspectorTool::FindInspected(const CToolPaneBase& host) const
{
    auto logic = m_inspected && host.GetAreaInfo(m_area) ? FindToolPoint(host, *m_inspected) : std::nullopt;
    return logic ? std::optional(ChartPoint { m_area, *logic }) : std::nullopt;
}

bool CInspectorTool::Inspect(CToolPaneBase& host, const std::optional<ChartPoint>& point)
{
    // A miss keeps the former point, so the cross-hair stays when the mouse finds nothing.
    if (!point)
        return false;
    m_area = point->area;
    m_inspected = ToToolPoint(point->logic);
    ShowInspectorValues(host);
    return true;
}

void CInspectorTool::ShowInspectorValues(CToolPaneBase& host) const
{
    auto point = FindInspected(host);
    if (!point)
        return;
    auto& [area, logic] = *point;
    host.OnPointInspected(area, &logic);
    if (auto* bar = CInspector::Of(host))
        bar->UpdateItems(
            host, host.LogicToPixel(area, logic), host.GetInspectItems(area, logic), true, !HasInspectorBeside(host));
}

ToolResult CInspectorTool::OnMouse(CToolPaneBase& host, UINT message, UINT flags, CPoint point)
{
    if (message == WM_LBUTTONDOWN)
        return Inspect(host, m_pointer.LocateClick(host, point)) ? ToolResult::Capture : ToolResult::Ignored;
    if (host.IsToolMode() && (message == WM_MOUSEMOVE || message == WM_LBUTTONUP)) {
        int area = host.HitTestArea(point, true);
        // Outside every area the last one is used, so a drag past the edge goes on.
        Inspect(host, m_pointer.Locate(host, point, area < 0 ? m_area : area));
        return message == WM_MOUSEMOVE ? ToolResult::Handled : ToolResult::Release;
    }
    // Follows without a pressed button, yet reports Ignored so that the host can still handle the
    // move.
    if (message == WM_MOUSEMOVE && (flags & MK_SHIFT || AlwaysFollowsMouse(host)))
        Inspect(host, m_pointer.Locate(host, point));
    return ToolResult::Ignored;
}

ToolResult CInspectorTool::OnKey(CToolPaneBase& host, UINT message, UINT key)
{
    auto from = FindInspected(host);
    bool hasMoved
        = from && Inspect(host, m_pointer.MoveByKey(host, *from, message, key, ChartPointer::Step::AlongTheLine));
    return hasMoved ? ToolResult::Handled : ToolResult::Ignored;
}

void CInspectorTool::CancelOperation(CToolPaneBase* host)
{
    // Noted before the reset clears it. The reset precedes the calls to the host, which would find
    // nothing inspected if it asked back.
    bool wasInspecting = m_inspected.has_value();
    *this = {};
    if (!host || !wasInspecting)
        return;
    host->OnPointInspected(0, nullptr);
    if (auto* bar = CInspector::Of(*host))
        bar->Hide();
}

void CInspectorTool::SetInspectValue(CToolPaneBase& host, const LogicPoint* point)
{
    m_pendingPixel.reset();
    if (!point) {
        if (auto now = FindInspected(host))
            m_pendingPixel = host.LogicToPixel(now->area, now->logic);
    } else if (!host.IsToolMode()) {
        m_area = host.GetAreaInfo(m_area) ? m_area : -1;
        m_area = host.GetToolArea();
        m_inspected = ToToolPoint(*point);
    }
}

void CInspectorTool::EndOperation(CToolPaneBase& host)
{
    auto pixel = std::exchange(m_pendingPixel, {});
    auto now = FindInspected(host);
    // Nothing was noted, or the point still lies where it was: just refresh. Otherwise, if the bar
    // from x = 200 went to 190, the one now at 200 is taken, and where none is found the
    // inspection ends.
    if (!pixel || (now && host.LogicToPixel(now->area, now->logic) == *pixel))
        return ShowInspectorValues(host);
    if (int area = host.GetAreaInfo(m_area) ? m_area : host.HitTestArea(*pixel, true);
        !Inspect(host, m_pointer.Locate(host, *pixel, area)))
        CancelOperation(&host);
}
