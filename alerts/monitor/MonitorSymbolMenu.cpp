#include "alerts/monitor/MonitorSymbolMenu.h"

#include "alerts/monitor/RIRPaneWnd.h"
#include "libs/qoStock/StockKey.h"
#include "pages/ActivePaneGuard.h"
#include "pages/pane/SymbolCommands.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "shell/IMainFrame.h"

std::unique_ptr<CMenu> MonitorSymbolMenu::Build(CStockKey& key) const
{
    auto menu = m_pane.GetSymbolMenu(&key);
    if (!menu)
        return nullptr;
    AppendSymbolCommands(*menu, key);
    return menu;
}

// All messages flow on while a menu is open, and the pane may end.
bool MonitorSymbolMenu::Show(const CString& symbol, CPoint screen)
{
    CStockKey key;
    auto menu = key.Setup(symbol) ? Build(key) : nullptr;
    if (!menu || !m_pane.GetMainFrame())
        return false;
    WindowGuard alive(&m_pane);
    m_symbol = symbol;
    m_pane.SyncSymbolToPage(&key, nullptr);
    if (!alive)
        return true;
    CActivePaneGuard guard(&m_pane);
    m_pane.HoldView(true);
    auto command = CXTPCommandBars::TrackPopupMenu(
        menu.get(), TPM_RETURNCMD | TPM_RIGHTBUTTON, screen.x, screen.y, m_pane.GetMainFrame()->GetWnd());
    if (alive)
        m_pane.HoldView(false);
    if (alive && command)
        m_pane.OnMenuCommand(command, &key);
    return true;
}

void MonitorSymbolMenu::AddToLists()
{
    AddToUserLists(m_pane, m_symbol);
}

void MonitorSymbolMenu::AddAllToLists(const std::vector<CString>& symbols)
{
    CString text;
    for (auto& symbol : symbols)
        text += (text.IsEmpty() ? "" : ",") + symbol;
    AddToUserLists(m_pane, text);
}
