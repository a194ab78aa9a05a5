#include "panes/quote/QuoteSideControls.h"

#include "libs/text/Texts.h"
#include "panes/quote/QuoteCommands.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuotePaging.h"
#include "panes/quote/QuotePaneGeometry.h"
#include "ui/table/RowScrollBar.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT SortWholeTip = 40130;
constexpr UINT SortSectionsTip = 40131;
constexpr UINT RotateStrip = 57;
constexpr UINT SortModeStrip = 100;
constexpr CSize QuoteButtonSize { 16, 16 };

}

bool CQuoteSideControls::Create(CWnd& pane)
{
    constexpr DWORD Style = WS_CHILD | WS_CLIPSIBLINGS; // the layout shows those that are needed
    auto createButton = [&](CButton& button, UINT id, UINT tip) {
        return button.Create("", Style | BS_CENTER | BS_OWNERDRAW, CRect(), &pane, id)
            && m_toolTip.AddWindowTool(&button, GetString(tip));
    };
    if (!m_toolTip.Create(&pane, 0)
        || !m_scrollBar.Create(nullptr, "", Style, CRect(), &pane, ID_QUOTE_SCROLLBAR, FALSE, 0)
        || !createButton(m_leftArrow, ID_COLUMNS_LEFT, texts::ColumnLeft)
        || !createButton(m_rightArrow, ID_COLUMNS_RIGHT, texts::ColumnRight)
        || !createButton(m_rotateButton, ID_QUOTE_ROTATE, texts::Rotate)
        || !createButton(m_sortModeButton, ID_QUOTE_SORTMODE, SortSectionsTip))
        return false;
    m_rotateButton.InitBitmap(RotateStrip, QuoteButtonSize, 0);
    m_sortModeButton.InitBitmap(SortModeStrip, QuoteButtonSize, 0);
    return true;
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
    m_sortModeButton.SetCheck(!settings.GetPartialSort());
    m_toolTip.AddWindowTool(&m_sortModeButton, GetString(settings.GetPartialSort() ? SortSectionsTip : SortWholeTip));
}

void CQuoteSideControls::ShowPosition(const QuotePaging& paging, int screenStart)
{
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
