/*
 * Scrolls the grid of alerts for its pane and hands the pane's commands on to the current view.
 * Layout does the main work: it takes the new row count, corrects the first row, and places the
 * scroll bar and the arrows around the grid where it stands at that moment. Public calls that need
 * a view do nothing without one, while the private helpers count on it being set. Changes of order
 * or tab go back to the first row before the pane is laid out again.
 */
#include "alerts/monitor/AlertPanel.h"

#include "alerts/monitor/MonitorView.h"
#include "alerts/monitor/RIRModeData.h"
#include "alerts/monitor/RIRPaneWnd.h"
#include "libs/controls/FontRef.h"
#include "ui/table/StripControls.h"

namespace {

constexpr UINT ScrollBarId = 9291, LinkText = 47052;

}

bool AlertPanel::Create()
{
    constexpr DWORD Style = WS_CHILD | WS_CLIPSIBLINGS; // the layout shows those that are needed
    return m_scrollBar.Create(nullptr, "", Style, CRect(), &m_pane, ScrollBarId, FALSE, 0)
        && m_left.Create("", Style | BS_OWNERDRAW, CRect(), &m_pane, ID_COLUMNS_LEFT)
        && m_right.Create("", Style | BS_OWNERDRAW, CRect(), &m_pane, ID_COLUMNS_RIGHT);
}

void AlertPanel::SetView(IAlertView* view)
{
    m_view = view;
    m_link = {};
    m_firstRow = m_rowCount = 0;
    if (m_view)
        return;
    // Layout returns at once without a view, so the controls have to be hidden here.
    for (CWnd* window : { static_cast<CWnd*>(&m_scrollBar), static_cast<CWnd*>(&m_left), static_cast<CWnd*>(&m_right) })
        window->ShowWindow(SW_HIDE);
}

void AlertPanel::ApplyColors(int colorStyle)
{
    m_scrollBar.ColorSetChange(colorStyle);
    m_left.Invalidate();
    m_right.Invalidate();
}

// ---- Rows

int AlertPanel::GetVisibleRows() const
{
    return m_view->GetGrid().GetVisibleRowCount();
}

int AlertPanel::GetOverflow() const
{
    // Also the highest first row: 50 rows with 20 visible give 30, and the last page is then full.
    return std::max(m_view->GetRowCount() - GetVisibleRows(), 0);
}

void AlertPanel::Layout(const CRect& client, const CRect& title)
{
    if (!m_view)
        return;
    auto* font = m_pane.GetSettings()->GetLargerFontRef(FontText);
    m_link = title;
    // The link takes the right end of the title, as wide as its text; without a font it keeps the
    // whole title.
    if (font)
        m_link.left = title.right - static_cast<int>(font->CalcTextSizeCached(nullptr, GetString(LinkText)).cx);

    m_rowCount = m_view->GetRowCount();
    auto added = m_view->GetArrivedCount() - std::exchange(m_arrivedCount, m_view->GetArrivedCount());
    // If the arrived count goes from 100 to 103, first row 10 becomes 13 and the same alert stays
    // on top. At row 0 nothing shifts, so the newest stay in view. In other orders new rows need
    // not come in above.
    if (m_firstRow > 0 && added > 0 && m_pane.GetSettings()->SortField == MonitorByTime)
        m_firstRow += added;
    m_firstRow = std::clamp(m_firstRow, 0, GetOverflow());

    auto& grid = m_view->GetGrid();
    CRect place;
    // The grid's place comes in screen coordinates, but the controls are children of the pane.
    grid.GetWindowRect(place);
    m_pane.ScreenToClient(place);
    auto header = grid.GetHeaderRect() + place.TopLeft();
    auto hasArrows = NeedsColumnScroll();
    CRect bar(client.right - CFlatScrollbar::Thickness, place.top, client.right, place.bottom);
    // The arrows take the header's height in the same strip, and the scroll bar begins below them.
    if (hasArrows)
        bar.top = header.bottom;
    PlaceScrollBar(GetOverflow() > 0 ? bar : CRect());
    // All columns fit, so any earlier sideways scrolling is undone: the first column after the
    // fixed ones leads again.
    if (!hasArrows)
        grid.SetFirstScrollColumn(GetFixedColumnCount(*m_pane.GetSettings()));
    header.left = client.right - CFlatScrollbar::Thickness;
    header.right = client.right;
    PlaceArrows(hasArrows ? header : CRect());
    m_view->SetFirstRow(m_firstRow);
}

void AlertPanel::PlaceScrollBar(CRect bar)
{
    PlaceControl(m_scrollBar, bar);
    SCROLLINFO info {};
    info.cbSize = sizeof info;
    info.fMask = SIF_ALL | SIF_DISABLENOSCROLL;
    // The last row, not the count; together with nPage it lets the thumb end at GetOverflow().
    info.nMax = std::max(m_rowCount - 1, 0);
    info.nPage = static_cast<UINT>(GetVisibleRows());
    info.nPos = m_firstRow;
    m_scrollBar.SetScrollInfo(info);
}

void AlertPanel::ResetRows()
{
    m_firstRow = m_rowCount = 0;
    if (m_view)
        m_view->SetFirstRow(0);
}

void AlertPanel::ScrollTo(int row)
{
    // Callers may pass rows out of range, such as -1 from a line up at the top.
    m_firstRow = std::clamp(row, 0, GetOverflow());
    m_scrollBar.SetScrollPos(m_firstRow);
    m_view->SetFirstRow(m_firstRow);
}

void AlertPanel::Scroll(UINT code, int position)
{
    if (!m_view)
        return;
    switch (code) {
    case SB_LINEUP:
        return ScrollTo(m_firstRow - 1);
    case SB_LINEDOWN:
        return ScrollTo(m_firstRow + 1);
    case SB_PAGEUP:
        return ScrollTo(m_firstRow - GetVisibleRows());
    case SB_PAGEDOWN:
        return ScrollTo(m_firstRow + GetVisibleRows());
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        return ScrollTo(position);
    }
}

bool AlertPanel::ScrollByWheel(int delta)
{
    // False tells the caller that the wheel was not used here.
    if (!m_view || GetOverflow() == 0 || delta == 0)
        return false;
    // Each message moves a whole page, whatever the size of delta.
    Scroll(delta < 0 ? SB_PAGEDOWN : SB_PAGEUP, 0);
    return true;
}

// ---- Columns

bool AlertPanel::NeedsColumnScroll() const
{
    auto& grid = m_view->GetGrid();
    CRect client;
    grid.GetClientRect(client);
    int width = 0;
    for (int column = 0; column < grid.GetColumnCount(); ++column) {
        // Adds the set widths, not the visible parts, so the answer does not depend on how far the
        // grid is scrolled.
        if (GridColumn info; grid.GetColumnInfo(column, info) && info.shown)
            width += info.width;
    }
    return width > client.Width();
}

void AlertPanel::PlaceArrows(const CRect& header)
{
    auto left = header, right = header;
    // The arrows share the header's height: from 20 to 44, the left one takes 20 to 32 and the
    // right one 32 to 44.
    left.bottom = right.top = (header.top + header.bottom) / 2;
    PlaceControl(m_left, left);
    PlaceControl(m_right, right);
    if (!header.IsRectEmpty())
        UpdateArrows();
}

void AlertPanel::UpdateArrows()
{
    auto& grid = m_view->GetGrid();
    auto first = grid.GetFirstScrollColumn();
    GridColumn info;
    // rect is the part of the column in view, width its set width; where they differ, the column
    // is cut off.
    auto isFirstWhole = grid.GetColumnInfo(first, info) && info.rect.Width() == info.width;
    // There is more at the left if the first scrolling column is not the one after the fixed
    // columns, or is itself cut off.
    m_left.EnableWindow(first > GetFixedColumnCount(*m_pane.GetSettings()) || !isFirstWhole);
    auto last = grid.GetColumnCount() - 1;
    auto isLastWhole = grid.GetColumnInfo(last, info) && info.inView && info.rect.Width() == info.width;
    m_right.EnableWindow(first < last && !isLastWhole);
}

void AlertPanel::ShiftColumns(UINT command)
{
    if (!m_view)
        return;
    auto& grid = m_view->GetGrid();
    auto isForward = command == ID_COLUMNS_RIGHT;
    grid.SetLayoutMode(isForward ? GridFromRight : GridFromLeft);
    // The steps differ: a page to the right, but a single column to the left.
    grid.ScrollColumns(isForward ? GridPageRight : GridColumnLeft);
    m_pane.GetSettings()->FirstCol = grid.GetFirstScrollColumn();
    UpdateArrows();
    m_pane.MarkChanged();
}

void AlertPanel::OnGridNotify(const GridNotify& notify, WPARAM code)
{
    if (!m_view)
        return;
    auto& grid = m_view->GetGrid();
    // The column for most codes, but for GridResizing an on or off flag.
    auto column = notify.second;
    if (code == GridResizing)
        grid.SetResizeActive(notify.second != 0);
    else if (code == GridColumnResized) {
        auto width = static_cast<int>(notify.first);
        // The right arrow may have left the grid in the other layout mode.
        grid.SetLayoutMode(GridFromLeft);
        grid.SetColumnWidth(column, width, true);
        auto& widths = m_pane.GetSettings()->ColumnWidth;
        // Columns beyond the stored list are resized without being remembered.
        if (column >= 0 && column < std::ssize(widths))
            widths[column] = static_cast<UINT>(width);
        m_pane.RecalcLayout();
        m_pane.MarkChanged();
    } else if (code == GridHeaderClicked) {
        m_view->SortBy(column);
    } else if (code == GridBorderDoubleClicked) {
        m_view->FitColumn(column);
        // The total width has changed, so the arrows may be needed now, or no longer.
        m_pane.RecalcLayout();
    }
}

// ---- Its buttons and the link

void AlertPanel::SetOrder(int order)
{
    auto& settings = *m_pane.GetSettings();
    if (!m_view || settings.SortField == order)
        return;
    settings.SortField = order;
    // A position in the old order means nothing in the new one.
    ResetRows();
    m_view->SetOrder(order);
    m_pane.RecalcLayout();
    m_pane.MarkChanged();
}

void AlertPanel::OnTabChange()
{
    if (!m_view)
        return;
    ResetRows();
    m_view->OnTabChange();
    m_pane.RecalcLayout();
}

void AlertPanel::DrawLink(CDC& dc)
{
    auto* font = m_pane.GetSettings()->GetLargerFontRef(FontText);
    if (m_view && font && !m_link.IsRectEmpty())
        m_view->DrawSourceLabel(dc, m_link, *font, m_isLinkHot);
}

bool AlertPanel::TrackLink(CPoint point)
{
    auto isHot = m_view && m_link.PtInRect(point);
    // exchange gives the former state, so the link is repainted only when the pointer enters or
    // leaves it.
    if (std::exchange(m_isLinkHot, isHot) != isHot)
        m_pane.InvalidateRect(m_link);
    return isHot;
}

void AlertPanel::ClickLink()
{
    WindowGuard alive(&m_pane);
    // The pane may be destroyed while the user chooses, so alive is tested last, right before the
    // pane is used again.
    if (m_view && m_view->ChooseSources() && alive)
        m_pane.SendMessage(WM_ALERTS_RESET);
}
