#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "ui/grid/ShiftArrowButton.h"
#include "ui/table/RowScrollBar.h"

class CColorSet;
class CQuoteModeData;
struct QuotePaging;
struct QuotePaneGeometry;
struct HiddenColumns;

// The strip at the right edge of a quote table: the arrows that shift its columns, the scroll bar, and the switches for
// paging by itself and for sorting the list as a whole.
class CQuoteSideControls {
public:
    bool Create(CWnd& pane);
    void ApplyColors(const CColorSet& colors);
    void Place(const QuotePaneGeometry& geometry);

    void ShowSettings(const CQuoteModeData& settings);
    void ShowPosition(const QuotePaging& paging, int screenStart);
    void EnableArrows(HiddenColumns hidden);
    CFlatScrollbar& GetScrollBar() { return m_scrollBar; }

private:
    CRowScrollBar m_scrollBar;
    CShiftArrowButton m_leftArrow { false };
    CShiftArrowButton m_rightArrow { true };
    CQOTwoStateBtn m_rotateButton;
    CQOTwoStateBtn m_sortModeButton;
    CQOToolTip m_toolTip;
};
