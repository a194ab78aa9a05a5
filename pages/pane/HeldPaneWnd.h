#pragma once

#include "pages/pane/DrawnPaneWnd.h"

class CStockKey;

// A pane whose content moves by itself, and which stands still while a menu of it is open.
class CHeldPaneWnd : public CDrawnPaneWnd {
public:
    DECLARE_DYNAMIC(CHeldPaneWnd)

    void ShowPaneMenu(CPoint screen);
    // The page follows the symbol; the chosen command runs for it. The pane may end meanwhile.
    void TrackSymbolMenu(CMenu& menu, CStockKey& key, CPoint screen);

protected:
    virtual void HoldView(bool isHeld) = 0;

private:
    void OnContextMenu(CWnd* window, CPoint point);

    DECLARE_MESSAGE_MAP()
};
