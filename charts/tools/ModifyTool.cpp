/*
 * Lets the pointer select, drag, restyle, edit and delete the figures of a chart. A press selects
 * the topmost figure under it, by index and by a copy of its record; a left press also starts a
 * drag. While dragging, each move works out a new record from the untouched copy and shows it as
 * tracking only, and the chart's own record is replaced when the drag ends. The list can change in
 * between, so the copy is compared with it before anything is stored or removed.
 */
#include "charts/tools/ModifyTool.h"

#include "charts/tools/CommentToolDlg.h"
#include "charts/tools/ToolRecords.h"
#include "charts/tools/ToolStyleDialogs.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT PropertyMenuId = 25152, CmdToolColor = 25153, CmdToolLine = 25154;
constexpr int Tremor = 2; // pixels that a click may slip without moving anything

// All points by the same number of bars, as far as the chart has bars for them.
void MoveWhole(const Figure& figure, int bars, int rows, ToolData& record)
{
    auto& host = figure.host;
    auto points = std::span(figure.points).first(static_cast<size_t>(figure.kind.pointCount));
    auto hasBar = [&](const LogicPoint& point) { return host.GetBar(point.BarIndex + bars).has_value(); };
    // Shortens the move one bar at a time until every point lands on a bar, so the points keep
    // their distance: -5 with the first point on bar 3 becomes -3 where bars start at 0. It ends
    // at 0 at the latest.
    while (bars != 0 && !std::ranges::all_of(points, hasBar))
        bars += bars < 0 ? 1 : -1;
    for (size_t index = 0; index < points.size(); ++index) {
        auto moved = host.GetBar(points[index].BarIndex + bars).value_or(points[index]);
        int y = figure.pixels[index].y; // coarser than the value, and far outside no measure of it
        // Only the difference between two pixels is added, so the part of a value finer than a
        // pixel survives: 10.03 at a pixel worth 10.00, moved to one worth 10.50, gives 10.53.
        moved.Value = points[index].Value + (host.YToValue(figure.area, y + rows) - host.YToValue(figure.area, y));
        record.Points[index] = ToToolPoint(moved);
    }
}

void MoveHandle(const Handle& handle, const LogicPoint& to, ToolData& record)
{
    // Bar and value may belong to different points: the corner with the bar of 1 and the value of
    // 0 changes one part of each and leaves the rest alone.
    if (handle.barOf != Handle::Neither) {
        auto& point = record.Points[handle.barOf];
        point = { to.Date, to.Time, point.Value, to.BarIndex };
    }
    if (handle.valueOf != Handle::Neither)
        record.Points[handle.valueOf].Value = to.Value;
}

bool IsVisible(const std::optional<Figure>& figure)
{
    if (!figure)
        return false;
    auto shape = figure->GetShape();
    return !shape.strokes.empty() || !shape.textBox.IsRectEmpty();
}

}

bool CModifyTool::HasSelection(const CToolPaneBase& host) const
{
    // The index alone could name another record after the list has changed, so the copy must match
    // too.
    return m_selected >= 0 && m_selected < std::ssize(host.GetTools())
        && host.GetTools()[m_selected] == m_selectedRecord;
}

std::optional<Figure> CModifyTool::GetSelectedFigure(const CToolPaneBase& host) const
{
    return HasSelection(host) ? Figure::Resolve(host, m_selectedRecord) : std::nullopt;
}

void CModifyTool::Select(CToolPaneBase& host, int index)
{
    // Repaints when a selection goes or comes, but not when there was and is none.
    if (std::exchange(m_selected, index) >= 0 || index >= 0)
        host.Invalidate(FALSE);
    if (index >= 0 && index < std::ssize(host.GetTools()))
        m_selectedRecord = host.GetTools()[index];
}

// The figure that was drawn last lies on top.
std::optional<Handle> CModifyTool::SelectAt(CToolPaneBase& host, CPoint point)
{
    auto records = host.GetTools();
    for (int index = static_cast<int>(records.size()) - 1; index >= 0; --index) {
        auto figure = Figure::Resolve(host, records[index]);
        if (auto handle = figure ? HitTestHandles(*figure, point) : std::nullopt) {
            Select(host, index);
            return handle;
        }
    }
    Select(host, -1);
    return {};
}

void CModifyTool::CancelOperation(CToolPaneBase* host)
{
    // Before the reset, as Select needs the old index to know whether to repaint.
    if (host)
        Select(*host, -1);
    *this = {};
}

void CModifyTool::Store(CToolPaneBase& host, const ToolData& record)
{
    if (!HasSelection(host))
        return;
    ReplaceRecord(host, m_selected, record);
    // Takes the new record as the copy, or HasSelection would no longer match.
    Select(host, m_selected);
}

// ---- Dragging -----------------------------------------------------------------------------------------------------

void CModifyTool::ApplyDrag(const CToolPaneBase& host, CPoint point)
{
    auto& [handle, start, record, hasMoved] = *m_drag;
    // Stays true once set, so the figure can be brought back to where it started. A slip of 2
    // pixels is ignored, one of 3 moves.
    hasMoved = hasMoved || std::abs(point.x - start.x) > Tremor || std::abs(point.y - start.y) > Tremor;
    auto figure = hasMoved ? GetSelectedFigure(host) : std::nullopt;
    auto to = figure ? host.PixelToLogic(figure->area, point) : std::nullopt;
    if (!to)
        return;
    auto moved = m_selectedRecord;
    if (handle.MovesWhole()) {
        auto& rect = figure->info.Rect;
        // Held within the area: with a top of 100, a bottom of 300, a start at 250 and the mouse
        // at 340, the move is 49. A figure of all areas moves sideways only.
        int rows = moved.AllAreas ? 0 : std::clamp<int>(point.y, rect.top, rect.bottom - 1) - start.y;
        MoveWhole(*figure, host.XToBar(point.x) - host.XToBar(start.x), rows, moved);
    } else {
        MoveHandle(handle, *to, moved);
    }
    // A figure that has shrunk to nothing could never be taken again.
    if (IsVisible(Figure::Resolve(host, moved)))
        record = moved;
}

ToolResult CModifyTool::EndDrag(CToolPaneBase& host)
{
    // The drag is cleared before the record is stored, and Store drops it if the selection was
    // lost meanwhile.
    Store(host, std::exchange(m_drag, {})->record);
    return ToolResult::Release;
}

Tracking CModifyTool::GetTracking(const CToolPaneBase& host) const
{
    auto figure = m_drag && m_drag->record != m_selectedRecord ? Figure::Resolve(host, m_drag->record) : std::nullopt;
    if (!figure)
        return {};
    Tracking tracking { .shape = figure->GetTrackedShape() };
    if (auto& handle = m_drag->handle; !handle.MovesWhole() || figure->kind.pointCount == 1) {
        // Neither counts as point 0 here, so a handle that moves only the bar of point 1 shows the
        // value of point 0.
        auto point = figure->points[std::max(handle.barOf, 0)];
        point.Value = figure->points[std::max(handle.valueOf, 0)].Value;
        tracking.crossHair = ChartPoint { figure->area, point };
    }
    return tracking;
}

// ---- Mouse and keys -----------------------------------------------------------------------------------------------

ToolResult CModifyTool::OnMouse(CToolPaneBase& host, UINT message, UINT, CPoint point)
{
    if (m_drag) {
        ApplyDrag(host, point);
        // Any message but a move ends the drag, and so does a selection that is gone.
        return message == WM_MOUSEMOVE && HasSelection(host) ? ToolResult::Handled : EndDrag(host);
    }
    if (host.IsToolMode())
        return ToolResult::Release;
    auto handle = IsPress(message) || message == WM_RBUTTONUP ? SelectAt(host, point) : std::nullopt;
    if (!handle)
        return ToolResult::Ignored;
    if (message == WM_LBUTTONDOWN) {
        m_drag = Drag { *handle, point, m_selectedRecord };
        return ToolResult::Capture;
    }
    if (message == WM_RBUTTONUP)
        ShowMenu(host, point);
    else if (m_selectedRecord.Type == ToolComment)
        EditComment(host, m_selected);
    else
        return ToolResult::Ignored;
    // The host is not used any more, as it may have gone while the menu or dialog was open.
    return ToolResult::Handled;
}

ToolResult CModifyTool::OnKey(CToolPaneBase& host, UINT message, UINT key)
{
    // Delete needs a selection; any other key message ends a running drag and stores it.
    if (message != WM_KEYDOWN || key != VK_DELETE || !HasSelection(host))
        return m_drag ? EndDrag(host) : ToolResult::Ignored;
    RemoveRecord(host, m_selected);
    CancelOperation(&host);
    return ToolResult::Release;
}

void CModifyTool::ShowMenu(CToolPaneBase& host, CPoint point)
{
    CMenu menu;
    // The copies of record and index outlast a reset of this tool while a dialog is open;
    // afterwards they tell whether the same record is still in place.
    auto record = m_selectedRecord;
    if (FigureKind::Find(record.Type)->Has(FigureKind::HasFixedStyle) || !menu.LoadMenu(PropertyMenuId))
        return;
    int index = m_selected;
    WindowGuard alive(&host);
    host.ClientToScreen(&point);
    auto command = CXTPCommandBars::TrackPopupMenu(menu.GetSubMenu(0) ? menu.GetSubMenu(0) : &menu,
        TPM_RIGHTBUTTON | TPM_NONOTIFY | TPM_RETURNCMD, point.x, point.y, &host);
    auto styled = record;
    bool isChanged = alive
        && ((command == CmdToolColor && AskForColors(host, styled))
            || (command == CmdToolLine && AskForLineStyle(host, styled)));
    // A dialog cancels what its owner was doing, and with that the selection.
    if (!isChanged || index >= std::ssize(host.GetTools()) || host.GetTools()[index] != record)
        return;
    ReplaceRecord(host, index, styled);
    Select(host, index);
}

// ---- What the user sees of the selection --------------------------------------------------------------------------

UINT CModifyTool::GetCursor(const CToolPaneBase& host, CPoint point) const
{
    auto figure = GetSelectedFigure(host);
    // A drag keeps its own cursor even when the mouse has left the handle.
    auto handle = !figure ? std::nullopt : m_drag ? m_drag->handle : HitTestHandles(*figure, point);
    return handle ? GetPartCursor(*figure, *handle) : IDC_ARROW;
}

void CModifyTool::DrawSelection(const CToolPaneBase& host, CDC& dc, const CRect& area) const
{
    auto figure = dc.IsPrinting() ? std::nullopt : GetSelectedFigure(host);
    auto* colors = figure ? GetColorSetOf(&host) : nullptr;
    // Only the call for the figure's own area draws its handles.
    if (!colors || figure->info.Rect != area)
        return;
    int state = dc.SaveDC();
    dc.IntersectClipRect(area);
    auto frame = [&](const CRect& rect, int id) { dc.Draw3dRect(rect, colors->GetColor(id), colors->GetColor(id)); };
    if (figure->kind.type == ToolComment)
        frame(figure->GetShape().textBox, figure->kind.lineColorId);
    for (auto& handle : GetHandles(*figure))
        frame(handle.GetRect(), ColorPlain);
    dc.RestoreDC(state);
}
