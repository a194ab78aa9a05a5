/*
 * Places and updates the controls beside an option chain: scroll bar, rotation button and the
 * arrows for columns out of sight. Create has to succeed before the rest is used. The owner then
 * calls PlaceStrip, ShowPosition and one of the two PlaceArrows, depending on whether calls and
 * puts or spreads are on show. Both forms share the two call arrows.
 */
#include "panes/option/OptionSideControls.h"

#include "panes/option/OptionPane.h"
#include "panes/option/OptionPaneGeometry.h"
#include "ui/grid/Grid.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT ColumnLeftTip = 43405, ColumnRightTip = 43406;

// A column counts as cut when it is out of view or partly covered, such as 40 visible pixels of a
// width of 60. A failed query counts as not cut.
bool IsCut(const CGrid& grid, int place)
{
    GridColumn column;
    return grid.GetColumnInfo(place, column) && (!column.inView || column.rect.Width() < column.width);
}

bool IsCutRight(const CGrid& grid)
{
    return IsCut(grid, grid.GetColumnCount() - 1);
}

// Even an unscrolled grid can hide its first column. If the last one is cut as well, only the
// right arrow is offered.
bool IsCutLeft(const CGrid& grid)
{
    return grid.GetFirstScrollColumn() > 0 || (IsCut(grid, 0) && !IsCutRight(grid));
}

void PlaceArrowsInBand(const CGrid& grid, const CRect& band, CButton& left, CButton& right)
{
    constexpr int Width = OptionPaneGeometry::StripWidth;
    bool hasLeft = !band.IsRectEmpty() && IsCutLeft(grid);
    bool hasRight = !band.IsRectEmpty() && IsCutRight(grid);
    // An empty rectangle hides the arrow.
    PlaceControl(left, hasLeft ? CRect(band.left, band.top, band.left + Width, band.bottom) : CRect());
    PlaceControl(right, hasRight ? CRect(band.right - Width, band.top, band.right, band.bottom) : CRect());
}

}

bool COptionSideControls::Create(CWnd& pane)
{
    // The tool tip comes first because the buttons are created with it.
    return m_toolTip.Create(&pane, 0) && m_scrollBar.CreateIn(&pane, OptionScrollBarId, nullptr)
        && CreateRotateButton(m_rotateButton, pane, CmdRotate, m_toolTip)
        && CreateStripButton(m_callRight, pane, CmdCallRight, m_toolTip, ColumnRightTip)
        && CreateStripButton(m_putRight, pane, CmdPutRight, m_toolTip, ColumnRightTip)
        && CreateStripButton(m_callLeft, pane, CmdCallLeft, m_toolTip, ColumnLeftTip)
        && CreateStripButton(m_putLeft, pane, CmdPutLeft, m_toolTip, ColumnLeftTip);
}

void COptionSideControls::ApplyColors(const CColorSet& colors)
{
    m_scrollBar.ColorSetChange(colors.GetStyleColumn());
    m_rotateButton.SetBackColor(colors.GetColor(ColorPaneBack));
}

void COptionSideControls::PlaceStrip(CRect strip, int arrowsHeight)
{
    CRect button = strip;
    // The button takes the foot of the strip, and its top is held at the strip's top when the
    // strip is too short.
    button.top = std::max<int>(strip.bottom - OptionPaneGeometry::StripWidth, strip.top);
    strip.top += arrowsHeight;
    strip.bottom = button.top;
    PlaceControl(m_scrollBar, strip);
    PlaceControl(m_rotateButton, button);
}

void COptionSideControls::ShowPosition(int rowCount, int visibleRows, int top)
{
    // nMax is the last row, inclusive: 50 rows with 20 visible give 0 to 49 and a highest position
    // of 30.
    SCROLLINFO info { .cbSize = sizeof info,
        .fMask = SIF_ALL,
        .nMin = 0,
        .nMax = std::max(rowCount - 1, 0),
        .nPage = static_cast<UINT>(visibleRows),
        .nPos = top };
    m_scrollBar.SetScrollInfo(info);
}

void COptionSideControls::PlaceArrows(
    const CGrid& calls, const CRect& callBand, const CGrid& puts, const CRect& putBand)
{
    // The form for spreads may have disabled these two; the put arrows are not touched there.
    for (auto* button : { &m_callRight, &m_callLeft })
        button->EnableWindow(TRUE);
    PlaceArrowsInBand(calls, callBand, m_callLeft, m_callRight);
    PlaceArrowsInBand(puts, putBand, m_putLeft, m_putRight);
}

void COptionSideControls::PlaceArrows(const CGrid& spreads, CRect place)
{
    CRect upper = place, lower = place;
    // Halves are rounded down: a height of 41 gives two arrows of 20 and leaves one pixel at the
    // bottom.
    upper.bottom = lower.top = upper.top + place.Height() / 2;
    lower.bottom = lower.top + upper.Height();
    PlaceControl(m_callRight, upper);
    PlaceControl(m_callLeft, lower);
    // Here an arrow with nothing to show is disabled and keeps its place, instead of being hidden.
    m_callRight.EnableWindow(IsCutRight(spreads));
    m_callLeft.EnableWindow(IsCutLeft(spreads));
}
