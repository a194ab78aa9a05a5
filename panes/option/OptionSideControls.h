#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "ui/grid/ShiftArrowButton.h"
#include "ui/table/RowScrollBar.h"

class CColorSet;
class CGrid;

// The scroll bar of an option chain above the switch for paging by itself, and an arrow wherever columns are out of
// sight.
class COptionSideControls {
public:
    bool Create(CWnd& pane);
    void ApplyColors(const CColorSet& colors);

    void PlaceStrip(CRect strip, int arrowsHeight); // empty: hidden
    void ShowPosition(int rowCount, int visibleRows, int top);
    void ShowRotation(bool isOn) { m_rotateButton.SetCheck(isOn); }
    CFlatScrollbar& GetScrollBar() { return m_scrollBar; }

    // At the ends of the bands above calls and puts; none in an empty one.
    void PlaceArrows(const CGrid& calls, const CRect& callBand, const CGrid& puts, const CRect& putBand);
    // One above the other, for the grid of spreads that is cut.
    void PlaceArrows(const CGrid& spreads, CRect place);

private:
    CRowScrollBar m_scrollBar;
    CQOTwoStateBtn m_rotateButton;
    CShiftArrowButton m_callRight { true }, m_putRight { true }, m_callLeft { false }, m_putLeft { false };
    CQOToolTip m_toolTip;
};
