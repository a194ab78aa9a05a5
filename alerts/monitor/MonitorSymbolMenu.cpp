/*
 * Opens the menu for a symbol and keeps that symbol, because the command to add it to the user's
 * lists comes separately and names none. Adding several symbols does not touch the kept one.
 */
#include "alerts/monitor/MonitorSymbolMenu.h"

#include "alerts/monitor/RIRPaneWnd.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/SymbolCommands.h"
#include "platform/win/menu.h"
#include "shell/IMainFrame.h"
#include "util/TextLists.h"

std::unique_ptr<CMenu> MonitorSymbolMenu::Build(CStockKey& key) const
{
    auto menu = m_pane.GetSymbolMenu(&key);
    if (menu)
        AppendSymbolCommands(*menu, key, CmdAddMenuSymbol);
    return menu;
}

bool MonitorSymbolMenu::Show(const CString& symbol, CPoint screen)
{
    CStockKey key;
    // A symbol that Setup refuses gets no menu.
    auto menu = key.Setup(symbol) ? Build(key) : nullptr;
    if (!menu || !m_pane.GetMainFrame())
        return false;
    // Set before the menu opens, so that a command chosen from it finds the right symbol.
    m_symbol = symbol;
    m_pane.TrackSymbolMenu(*menu, key, screen);
    return true;
}

void MonitorSymbolMenu::AddToLists()
{
    AddToUserLists(m_pane, m_symbol);
}

void MonitorSymbolMenu::AddAllToLists(const std::vector<CString>& symbols)
{
    AddToUserLists(m_pane, JoinText(symbols));
}
