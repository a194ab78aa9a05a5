#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/MultiDocTabCtrl.h"
#include "libs/controls/ToolTip.h"
#include "util/FontSize.h"

// Gives a strip of tabs, of a cell or of the pages, the colors of its main frame.
void ApplyTabStripColors(CBaseMultiDocTabCtrl& strip);

// The line above the panes of a cell: their tabs, and the button that zooms the cell.
class CellHeader {
public:
    bool Create(CWnd& cell);
    void Destroy();
    CBaseMultiDocTabCtrl& GetTabs() { return m_tabs; }

    void ApplyColors();
    void ApplyFont();
    void SetZoomed(bool isZoomed);

    int GetHeight() const;
    void Place(CRect line, bool hasZoomButton); // an empty line hides it
    void Print(CDC& dc, int scale);

private:
    CBaseMultiDocTabCtrl m_tabs;
    CQOTwoStateBtn m_zoomButton;
    CQOToolTip m_toolTip;
    CFontSize m_font;
};
