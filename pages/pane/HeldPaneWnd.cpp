#include "pages/pane/HeldPaneWnd.h"

#include "libs/quotes/StockKey.h"
#include "platform/win/menu.h"
#include "shell/IMainFrame.h"

IMPLEMENT_DYNAMIC(CHeldPaneWnd, CDrawnPaneWnd)

BEGIN_MESSAGE_MAP(CHeldPaneWnd, CDrawnPaneWnd)
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

void CHeldPaneWnd::ShowPaneMenu(CPoint screen)
{
    SendMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(m_hWnd), MAKELPARAM(screen.x, screen.y));
}

void CHeldPaneWnd::OnContextMenu(CWnd* window, CPoint point)
{
    WindowGuard alive(this);
    HoldView(true);
    CDrawnPaneWnd::OnContextMenu(window, point);
    if (alive)
        HoldView(false);
}

void CHeldPaneWnd::PassShownListOn(int mode, const CListID& list)
{
    if (std::exchange(m_passedList, list).value_or(list) != list && list != CListID())
        PassListOn(mode, CListID(list));
}

void CHeldPaneWnd::TrackSymbolMenu(CMenu& menu, CStockKey& key, CPoint screen)
{
    WindowGuard alive(this);
    SyncSymbolToPage(&key, nullptr);
    if (!alive)
        return;
    HoldView(true);
    auto command = TrackMenu(menu, screen, TPM_RETURNCMD);
    if (!alive)
        return;
    HoldView(false);
    if (command)
        OnMenuCommand(command, &key);
}
