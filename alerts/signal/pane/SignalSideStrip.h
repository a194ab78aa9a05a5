#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "ui/grid/ShiftArrowButton.h"
#include "ui/table/RowScrollBar.h"

class CSignalScrollGrid;

enum SignalSideCommand : UINT {
    CmdSignalColumnsLeft = 1101,
    CmdSignalColumnsRight = 1102,
    CmdNewestSignal = 9184,
};

// The strip right of the table of signals: arrows for its columns, the way back to the newest row and a scroll bar.
class SignalSideStrip {
public:
    static constexpr int Width = CFlatScrollbar::Thickness;

    bool Create(CWnd& pane);
    void ApplyColors(int colorStyle) { m_scrollBar.ColorSetChange(colorStyle); }

    struct Needs {
        bool arrows = false;
        bool scrollBar = false;
    };
    void Place(const CRect& strip, int headerHeight, Needs needs); // hides what isn't needed
    void ShowRows(const CSignalScrollGrid& table, int count);
    void ShowColumns(const CSignalScrollGrid& table, int firstColumn); // the first one that can be scrolled to

private:
    CRowScrollBar m_scrollBar;
    CShiftArrowButton m_left { false }, m_right { true };
    CQOIconButton m_newest;
    CQOToolTip m_toolTip;
};
