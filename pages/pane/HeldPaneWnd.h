#pragma once

#include "libs/symbols/ListID.h"
#include "pages/pane/DrawnPaneWnd.h"

class CStockKey;

// A pane of a symbol list whose content moves by itself, and which stands still while a menu of it is open.
class CHeldPaneWnd : public CDrawnPaneWnd {
public:
    DECLARE_DYNAMIC(CHeldPaneWnd)

    void ShowPaneMenu(CPoint screen);
    // The page follows the symbol; the chosen command runs for it. The pane may end meanwhile.
    void TrackSymbolMenu(CMenu& menu, CStockKey& key, CPoint screen);

protected:
    virtual void HoldView(bool isHeld) = 0;
    void PassShownListOn(int mode, const CListID& list); // once; the pane may end meanwhile
    void SetPassedList(const CListID& list) { m_passedList = list; } // it came from the others

private:
    void OnContextMenu(CWnd* window, CPoint point);

    std::optional<CListID> m_passedList; // none before the first one

    DECLARE_MESSAGE_MAP()
};
