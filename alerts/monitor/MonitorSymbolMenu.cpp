#include "alerts/monitor/MonitorSymbolMenu.h"

#include "alerts/monitor/RIRPaneWnd.h"
#include "libs/QOSProxy/QOSProxy.h"
#include "libs/qoStock/StockKey.h"
#include "libs/qoSymbol/SymbolListMgr.h"
#include "pages/ActivePaneGuard.h"
#include "pages/pane/PaneCommands.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"

namespace {

constexpr UINT AddToListText = 40031;

CQOSymbolListMgr* GetLists()
{
    return GetStockMgr() ? GetStockMgr()->GetSymbolListMgr() : nullptr;
}

}

std::unique_ptr<CMenu> MonitorSymbolMenu::Build(CStockKey& key) const
{
    auto menu = m_pane.GetSymbolMenu(&key);
    if (!menu)
        return nullptr;
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, CmdAddToList, GetString(AddToListText));
    CPaneWnd::AppendAlertMenu(menu.get());
    if (CPaneWnd::OffersCompanionCharts(key))
        CPaneWnd::AppendUSChartMenu(menu.get());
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
    auto* lists = GetLists();
    if (lists && !m_symbol.IsEmpty()
        && CQOSymbolListMgr::DoSymbolAddUI(lists, lists->GetSymbolTableMgr(), &m_pane, CString(m_symbol), {}))
        QOSCall("", -1, QOSC_UserLists);
}

void MonitorSymbolMenu::AddAllToLists(const std::vector<CString>& symbols)
{
    CString text;
    for (auto& symbol : symbols)
        text += (text.IsEmpty() ? "" : ",") + symbol;
    auto* lists = GetLists();
    if (lists && !text.IsEmpty()
        && CQOSymbolListMgr::DoGroupSymbolAdd(lists, lists->GetSymbolTableMgr(), &m_pane, text))
        QOSCall("", -1, QOSC_UserLists);
}
