/*
 * Places the handles of a figure, looks up the one under a point and picks its cursor; a point on
 * the figure but on no handle gives one that moves the whole.
 */
#include "charts/tools/Handles.h"

std::vector<Handle> GetHandles(const Figure& figure)
{
    auto& pixels = figure.pixels;
    std::vector<Handle> handles;
    if (figure.kind.Has(FigureKind::IsBox)) {
        CPoint middle((pixels[0].x + pixels[1].x) / 2, (pixels[0].y + pixels[1].y) / 2);
        // Point 1 comes first, so when both points coincide it is the one that is pulled away
        // again. The last of the nine, in the middle, moves the whole box.
        for (int barOf : { 1, 0, Handle::Neither }) {
            for (int valueOf : { 1, 0, Handle::Neither }) {
                CPoint at(barOf < 0 ? middle.x : pixels[barOf].x, valueOf < 0 ? middle.y : pixels[valueOf].y);
                handles.push_back({ at, barOf, valueOf });
            }
        }
        return handles;
    }
    for (int index = std::min(figure.kind.pointCount, 2) - 1; index >= 0; --index)
        handles.push_back({ pixels[index], index, index });
    if (figure.kind.type == ToolTimeZones) {
        // These name no point, so each of them moves the whole figure.
        for (auto& zone : figure.GetShape().strokes)
            handles.push_back({ { zone.points.front().x, pixels[0].y } });
    }
    return handles;
}

std::optional<Handle> HitTestHandles(const Figure& figure, CPoint point)
{
    auto shape = figure.GetShape();
    if (!shape.clip.PtInRect(point))
        return {};
    for (auto& handle : GetHandles(figure)) {
        if (handle.GetRect().PtInRect(point))
            return handle;
    }
    return shape.IsHitBy(point) ? std::optional(Handle { point }) : std::nullopt;
}

UINT GetPartCursor(const Figure& figure, const Handle& handle)
{
    if (handle.MovesWhole())
        return IDC_SIZEALL;
    if (!figure.kind.Has(FigureKind::IsBox))
        return IDC_CROSS;
    if (handle.barOf == Handle::Neither || handle.valueOf == Handle::Neither)
        return handle.barOf == Handle::Neither ? IDC_SIZENS : IDC_SIZEWE;
    auto& pixels = figure.pixels;
    // For pixels (10, 20) and (110, 80) the line between the points falls to the right. The corner
    // (110, 80) takes bar and value from point 1, lies on that line and gets NWSE; (110, 20) mixes
    // the points and gets NESW.
    bool isFalling = (pixels[1].x < pixels[0].x) == (pixels[1].y < pixels[0].y);
    return isFalling == (handle.barOf == handle.valueOf) ? IDC_SIZENWSE : IDC_SIZENESW;
}
