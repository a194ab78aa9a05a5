/*
 * Places, paints and hit-tests the column captions and turns mouse input on them into sorting,
 * resizing or reordering. AdjustLayout has to run before painting or hit testing, because both
 * read the rectangles it stores in the columns. A press chooses a tracking state, movement may
 * turn that press into a drag, and the release clears the state before acting on it. Widths, order
 * and sort keys stay in the columns object that the grid shares.
 */
#include "platform/toolkit/report/Header.h"

#include "platform/toolkit/report/ReportControl.h"

IMPLEMENT_DYNAMIC(CXTPReportHeader, CObject)

namespace {

constexpr int BorderReach = 4; // pixels beside a border where it can be taken
constexpr int HeaderDragStart = 4;

}

int CXTPReportHeader::GetHeight(CDC* dc, int width)
{
    return m_control->GetPaintManager()->GetHeaderHeight(m_control, dc, width);
}

void CXTPReportHeader::AdjustLayout(const CRect& rect)
{
    m_rect = rect;
    int x = rect.left;
    // Hidden columns get an empty rectangle at the running position. From -10 with widths 50,
    // hidden, 80: -10..40, 40..40, 40..120.
    for (int i = 0; i < m_columns->GetCount(); ++i) {
        auto* column = m_columns->GetAt(i);
        int width = column->IsVisible() ? column->GetWidth() : 0;
        column->SetRect({ x, rect.top, x + width, rect.bottom });
        x += width;
    }
}

void CXTPReportHeader::Draw(CDC* dc, const CRect& rect)
{
    auto* look = m_control->GetPaintManager();
    look->FillHeader(dc, rect);
    for (int i = 0; i < m_columns->GetCount(); ++i) {
        auto* column = m_columns->GetAt(i);
        if (column->IsVisible() && column->GetWidth() > 0)
            look->DrawColumn(dc, column, this, column->GetRect());
    }
    if (m_track != Track::Move || m_dropPosition < 0)
        return;
    // A drop position equal to the visible count has no next column, so the marker goes to the
    // right edge of the last one.
    auto* next = m_columns->GetVisibleAt(m_dropPosition);
    auto* last = m_columns->GetVisibleAt(m_columns->GetVisibleColumnsCount() - 1);
    look->DrawDropMarker(dc, next ? next->GetRect().left : last->GetRect().right, rect.top, rect.bottom);
}

CXTPReportColumn* CXTPReportHeader::HitTest(CPoint point) const
{
    if (point.y < m_rect.top || point.y >= m_rect.bottom)
        return nullptr;
    for (int i = 0; i < m_columns->GetCount(); ++i) {
        auto* column = m_columns->GetAt(i);
        if (column->IsVisible() && column->GetRect().PtInRect(point))
            return column;
    }
    return nullptr;
}

// The last one of those that end there, so that a column of no width can be pulled open again.
CXTPReportColumn* CXTPReportHeader::HitTestBorder(CPoint point) const
{
    if (!m_allowsResize || point.y < m_rect.top || point.y >= m_rect.bottom)
        return nullptr;
    for (int i = m_columns->GetCount() - 1; i >= 0; --i) {
        auto* column = m_columns->GetAt(i);
        // right - 1 is the last pixel inside: with right at 100, x from 95 to 103 takes the
        // border.
        if (column->IsVisible() && column->IsResizable()
            && std::abs(column->GetRect().right - 1 - point.x) <= BorderReach)
            return column;
    }
    return nullptr;
}

void CXTPReportHeader::SetHotColumn(CXTPReportColumn* column)
{
    if (std::exchange(m_hot, column) != column)
        m_control->InvalidateRect(m_control->GetHeaderRectangle());
}

void CXTPReportHeader::OnClickColumn(CXTPReportColumn* column)
{
    if (!m_allowsSort || !column->IsSortable())
        return;
    // Unsorted (0) and descending (-1) become ascending, ascending (1) becomes descending.
    m_columns->SetSortColumn(column, column->GetSortOrder() <= 0);
    m_control->ApplySortOrder(column);
}

void CXTPReportHeader::OnLButtonDown(CPoint point)
{
    m_start = point;
    // Borders come first, because their reach overlaps the captions and a resize would otherwise
    // start as a click.
    if ((m_tracked = HitTestBorder(point))) {
        m_track = Track::Resize;
        m_startWidth = m_tracked->GetWidth();
    } else if ((m_tracked = HitTest(point)))
        m_track = Track::Press;
    if (m_track == Track::None)
        return;
    m_control->SetCapture();
    m_control->InvalidateRect(m_control->GetHeaderRectangle());
}

int CXTPReportHeader::GetDropPosition(CPoint point) const
{
    int count = m_columns->GetVisibleColumnsCount();
    // Changes at the middle of each column: with 0..100 and 100..200, x = 49 gives 0, 50 gives 1
    // and 150 gives 2.
    for (int i = 0; i < count; ++i) {
        if (point.x < m_columns->GetVisibleAt(i)->GetRect().CenterPoint().x)
            return i;
    }
    return count;
}

void CXTPReportHeader::OnMouseMove(CPoint point)
{
    // Looked up before it is used, as the column may have been removed since the press.
    if (m_columns->IndexOf(m_tracked) < 0)
        m_track = Track::None;
    if (m_track == Track::Resize) {
        // From now on the user decides about this one.
        m_tracked->SetAutoSize(FALSE);
        // Measured from the press, not from the last move: 100 wide, pressed at 200, now at 170
        // gives 70.
        m_tracked->SetWidth(std::max(m_tracked->GetMinWidth(), m_startWidth + point.x - m_start.x));
        return;
    }
    if (m_track == Track::Press && m_allowsReorder && m_tracked->IsDraggable()
        && std::abs(point.x - m_start.x) > HeaderDragStart)
        m_track = Track::Move;
    if (m_track == Track::Move) {
        m_dropPosition = GetDropPosition(point);
        m_control->InvalidateRect(m_control->GetHeaderRectangle());
    }
}

void CXTPReportHeader::OnLButtonUp(CPoint point)
{
    // Taken out before the capture is released, since that sends messages which must find no
    // tracking in progress.
    auto track = std::exchange(m_track, Track::None);
    auto* column = std::exchange(m_tracked, nullptr);
    int position = std::exchange(m_dropPosition, -1);
    if (track == Track::None)
        return;
    if (::GetCapture() == m_control->m_hWnd)
        ::ReleaseCapture();
    m_control->InvalidateRect(m_control->GetHeaderRectangle());
    if (m_columns->IndexOf(column) < 0)
        return;

    if (track == Track::Move && position >= 0) {
        auto* before = m_columns->GetVisibleAt(position);
        int target = before ? before->GetIndex() : m_columns->GetCount();
        // Drop positions count visible columns, the target counts all. A column before its target
        // leaves a gap when taken out, hence the minus one: A moved before C in A B C D has target
        // 2 and goes to 1.
        m_columns->ChangeColumnOrder(target - (column->GetIndex() < target), column->GetItemIndex());
    } else if (track == Track::Press && HitTest(point) == column)
        OnClickColumn(column);
}

void CXTPReportHeader::OnCancelMode()
{
    // A width already dragged stays; just the gesture ends.
    if (std::exchange(m_track, Track::None) == Track::None)
        return;
    m_tracked = nullptr;
    m_dropPosition = -1;
    m_control->InvalidateRect(m_control->GetHeaderRectangle());
}
