/*
 * Erases the figures at the point of a mouse press, and lets keys stand in for the mouse: arrows
 * move the pointer within the chart, and a button key passes a press to the mouse handler.
 */
#include "charts/tools/EraserTool.h"

ToolResult CEraserTool::OnMouse(CToolPaneBase& host, UINT message, UINT, CPoint point)
{
    int area = IsPress(message) ? host.HitTestArea(point) : -1;
    if (area < 0)
        return ToolResult::Ignored;
    host.EraseTools(area, point);
    return ToolResult::Handled;
}

ToolResult CEraserTool::OnKey(CToolPaneBase& host, UINT message, UINT key)
{
    auto direction = GetArrowDirection(key);
    if (message == WM_KEYUP || (!IsButtonKey(key) && direction == CSize(0, 0)))
        return ToolResult::Ignored;
    auto chart = host.GetChartRect();
    auto point = GetPointerIn(host);
    if (message == WM_CHAR || !chart.PtInRect(point))
        return ToolResult::Handled;
    if (IsButtonKey(key)) {
        OnMouse(host, WM_LBUTTONDOWN, 0, point);
        return ToolResult::Handled;
    }
    int length = GetKeyState(VK_CONTROL) < 0 ? 3 : 1;
    // The right and bottom edges of a CRect lie outside it, so the pointer stops a pixel before
    // them and stays on the chart for the next key.
    MovePointerTo(host,
        { std::clamp<int>(point.x + direction.cx * length, chart.left, chart.right - 1),
            std::clamp<int>(point.y + direction.cy * length, chart.top, chart.bottom - 1) });
    return ToolResult::Handled;
}
