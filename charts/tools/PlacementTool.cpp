/*
 * Turns presses, moves and key strokes into one figure record, point by point. The handlers share
 * m_moving: None while idle, else the index of the point that follows the pointer. Start fills the
 * record and asks for the capture, MoveTo writes the pointer's place into it, and FixPoint either
 * goes on to the next point or ends the placement and hands a sound figure to Finish. GetTracking
 * resolves the same record to show it meanwhile.
 */
#include "charts/tools/PlacementTool.h"

#include "charts/tools/BrokersPage.h"
#include "charts/tools/CommentToolDlg.h"
#include "charts/tools/ToolRecords.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"

// Besides the area, the host must have a key to keep the figure under. The point is tested first,
// since the rest reads its area.
bool CPlacementTool::MayStartAt(const CToolPaneBase& host, const std::optional<ChartPoint>& point) const
{
    return point && (point->area == 0 || !m_kind.Has(FigureKind::OnMainAreaOnly))
        && !host.GetToolKey(point->area).IsEmpty();
}

ToolResult CPlacementTool::Start(CToolPaneBase& host, const std::optional<ChartPoint>& point)
{
    if (!MayStartAt(host, point))
        return ToolResult::Ignored;
    m_area = point->area;
    m_record = { .Type = m_kind.type,
        .Key = host.GetToolKey(m_area),
        .Frequency = host.GetAreaInfo(m_area)->Frequency,
        .AllAreas = m_kind.Has(FigureKind::OnAllAreas) };
    // With 0 here MoveTo writes the press into every point of the kind, so none is left unset.
    // After that point 1 follows the pointer, or point 0 if there is just one.
    m_moving = 0;
    MoveTo(point);
    m_moving = m_kind.pointCount > 1;
    return ToolResult::Capture;
}

// The points that are still to come go along.
void CPlacementTool::MoveTo(const std::optional<ChartPoint>& point)
{
    for (int index = m_moving; point && index < m_kind.pointCount; ++index)
        m_record.Points[index] = ToToolPoint(point->logic);
}

// With three points, the release at the second turns 1 into 2 and answers Handled; at the next
// press 2 + 1 < 3 fails and the placement ends. If the first two points share a pixel there is no
// extent, so a mere click drops the figure.
ToolResult CPlacementTool::FixPoint(CToolPaneBase& host, bool isAsShown)
{
    auto figure = Figure::Resolve(host, m_record);
    bool hasExtent = figure && (m_kind.pointCount == 1 || figure->pixels[0] != figure->pixels[1]);
    if (hasExtent && m_moving + 1 < m_kind.pointCount) {
        ++m_moving;
        return ToolResult::Handled;
    }
    bool isSound = hasExtent && (m_moving != Spacing || isAsShown || GetParallelStep(figure->pixels));
    // Idle before Finish, which may open a message: input that arrives meanwhile must not meet a
    // half-placed figure.
    m_moving = None;
    if (isSound)
        Finish(host, *figure);
    return ToolResult::Release;
}

void CPlacementTool::Finish(CToolPaneBase& host, const Figure& figure)
{
    auto record = m_record;
    record.Key = host.NormalizeToolKey(record.Key);
    if (m_kind.type == ToolPeriodBrokers)
        return ShowBrokersOfPeriod(host);
    bool isComment = m_kind.type == ToolComment;
    // What can't be seen can't be erased.
    bool isWanted = isComment || (!figure.GetShape().strokes.empty() && !IsDuplicate(host, record));
    // The room is asked for last, because a full pane makes that call show a message.
    if (isWanted && HasRoomForRecord(host))
        isComment ? AddComment(host, record) : CommitRecord(host, record);
}

void CPlacementTool::ShowBrokersOfPeriod(const CToolPaneBase& host) const
{
    // The period may be dragged backwards, so the dates are sorted. 20240307 becomes 2024-03-07.
    // Two points on one day open no page.
    auto [start, end] = std::minmax(m_record.Points[0].Date, m_record.Points[1].Date);
    auto format = [](int date) { return FormatText("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100); };
    auto* settings = host.GetHostWnd() ? host.GetHostWnd()->GetCurrentModeData() : nullptr;
    if (CString symbol; m_brokersPage && start != end && settings && settings->GetActiveSymbol(symbol))
        m_brokersPage->ShowBrokersPage(symbol, format(start), format(end));
}

ToolResult CPlacementTool::OnMouse(CToolPaneBase& host, UINT message, UINT, CPoint point)
{
    if (m_moving == None) {
        if (IsPress(message))
            return Start(host, m_pointer.LocateClick(host, point));
        return host.IsToolMode() ? ToolResult::Release : ToolResult::Ignored;
    }
    // Whoever presses elsewhere, on the next tool say, leaves the family as the pointer left it.
    auto info = host.GetAreaInfo(m_area);
    bool isElsewhere = m_moving == Spacing && info && !info->Rect.PtInRect(point);
    if (message == WM_MOUSEMOVE && !isElsewhere)
        MoveTo(m_pointer.Locate(host, point, m_area));
    // A release fixes a dragged point but not the spacing, which waits for a press.
    if (!IsPress(message) && (message != WM_LBUTTONUP || m_moving == Spacing))
        return ToolResult::Handled;
    if (!isElsewhere)
        MoveTo(m_pointer.LocateClick(host, point, m_area));
    return FixPoint(host, isElsewhere);
}

ToolResult CPlacementTool::OnKey(CToolPaneBase& host, UINT message, UINT key)
{
    auto point = m_pointer.Locate(host, GetPointerIn(host), GetArea());
    if (!MayStartAt(host, point))
        return ToolResult::Ignored;
    if (message == WM_KEYDOWN && IsButtonKey(key)) {
        // The first stroke starts a figure of several points and waits for the next; a figure of
        // one point is started and fixed by the same stroke.
        if (m_moving == None && Start(host, point) == ToolResult::Capture && m_kind.pointCount > 1)
            return ToolResult::Capture;
        MoveTo(point);
        return FixPoint(host);
    }
    auto moved = m_pointer.MoveByKey(host, *point, message, key, ChartPointer::Step::AtTheSameValue);
    if (!moved)
        return ToolResult::Ignored;
    if (m_moving == None)
        return ToolResult::Handled;
    // Until the figure has left its first bar, the keys still choose the price that it starts at.
    auto& points = m_record.Points;
    // MoveTo then puts point 1 there as well, so the two stay equal and the next key on this bar
    // can shift them again.
    if (m_moving == 1 && points[0] == points[1] && moved->logic.BarIndex == points[0].BarIndex)
        points[0] = ToToolPoint(moved->logic);
    MoveTo(moved);
    return ToolResult::Handled;
}

Tracking CPlacementTool::GetTracking(const CToolPaneBase& host) const
{
    auto figure = m_moving == None ? std::nullopt : Figure::Resolve(host, m_record);
    if (!figure)
        return {};
    Tracking tracking { .shape = figure->GetTrackedShape() };
    if (m_kind.type != ToolUpArrow && m_kind.type != ToolDownArrow)
        tracking.crossHair = ChartPoint { m_area, figure->points[m_moving] };
    return tracking;
}
