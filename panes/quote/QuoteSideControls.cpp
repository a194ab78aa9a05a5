/*
 * Creates the controls beside a quote table and brings them in line with the colors, geometry,
 * settings and position handed in. Create has to succeed before the other methods are used, since
 * they act on the windows it makes. The paging and sort modes are read from the settings on each
 * update and not kept here.
 */
#include "panes/quote/QuoteSideControls.h"

#include "libs/text/Texts.h"
#include "panes/quote/QuoteCommands.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuotePaging.h"
#include "panes/quote/QuotePaneGeometry.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT SortWholeTip = 40130;
constexpr UINT SortSectionsTip = 40131;
constexpr UINT SortModeStrip = 100;
constexpr CSize SortModeSize { 16, 16 };

}

bool CQuoteSideControls::Create(CWnd& pane)
{
    m_sortModeButton.InitBitmap(SortModeStrip, SortModeSize, 0);
    // The tool tip comes first because the buttons after it are given it. The first failure ends
    // the chain, and the controls behind it are not created.
    return m_toolTip.Create(&pane, 0) && m_scrollBar.CreateIn(&pane, ID_QUOTE_SCROLLBAR, nullptr)
        && CreateStripButton(m_leftArrow, pane, ID_COLUMNS_LEFT, m_toolTip, texts::ColumnLeft)
        && CreateStripButton(m_rightArrow, pane, ID_COLUMNS_RIGHT, m_toolTip, texts::ColumnRight)
        && CreateRotateButton(m_rotateButton, pane, ID_QUOTE_ROTATE, m_toolTip)
        && CreateStripButton(m_sortModeButton, pane, ID_QUOTE_SORTMODE, m_toolTip, SortSectionsTip);
}

void CQuoteSideControls::ApplyColors(const CColorSet& colors)
{
    m_scrollBar.ColorSetChange(colors.GetStyleColumn());
    m_rotateButton.SetBackColor(colors.GetColor(ColorPaneBack));
    m_sortModeButton.SetBackColor(colors.GetColor(ColorPaneBack));
}

void CQuoteSideControls::Place(const QuotePaneGeometry& geometry)
{
    PlaceControl(m_leftArrow, geometry.GetLeftArrowRect());
    PlaceControl(m_rightArrow, geometry.GetRightArrowRect());
    PlaceControl(m_scrollBar, geometry.GetScrollBarRect());
    PlaceControl(m_sortModeButton, geometry.GetSortButtonRect());
    PlaceControl(m_rotateButton, geometry.GetRotateButtonRect());
}

void CQuoteSideControls::ShowSettings(const CQuoteModeData& settings)
{
    m_rotateButton.SetCheck(settings.GetCycleMode());
    // The button is pressed while the list is sorted as a whole, the opposite of the partial sort
    // setting.
    m_sortModeButton.SetCheck(!settings.GetPartialSort());
    m_toolTip.AddWindowTool(&m_sortModeButton, GetString(settings.GetPartialSort() ? SortSectionsTip : SortWholeTip));
}

void CQuoteSideControls::ShowPosition(const QuotePaging& paging, int screenStart)
{
    // nMax is the last row, not the count: 45 rows give 44, and by the Windows rule a page of 20
    // then allows positions up to 25. SIF_DISABLENOSCROLL keeps the bar visible but disabled when
    // all rows fit.
    m_scrollBar.SetScrollInfo({
        .fMask = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL,
        .nMax = std::max(paging.rowCount - 1, 0),
        .nPage = static_cast<UINT>(paging.GetRowsPerScreen()),
        .nPos = screenStart,
    });
}

void CQuoteSideControls::EnableArrows(HiddenColumns hidden)
{
    m_leftArrow.EnableWindow(hidden.isAnyBefore);
    m_rightArrow.EnableWindow(hidden.isAnyBehind);
}
