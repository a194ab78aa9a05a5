/*
 * Puts together the menu commands for a symbol and opens the dialog that adds symbols to the
 * user's lists. MakeSymbolMenu starts from the menu that the main frame supplies and lets
 * AppendSymbolCommands add to its end.
 */
#include "pages/pane/SymbolCommands.h"

#include "libs/login/QOSProxy.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/pane/PaneWnd.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"

void AppendSymbolCommands(CMenu& menu, CStockKey& key, UINT addCommand)
{
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, addCommand, GetString(texts::AddToList));
    CPaneWnd::AppendAlertMenu(&menu);
    if (CPaneWnd::OffersCompanionCharts(key))
        CPaneWnd::AppendUSChartMenu(&menu);
}

std::unique_ptr<CMenu> MakeSymbolMenu(const CPaneWnd& pane, CStockKey& key, UINT addCommand)
{
    auto menu = pane.GetSymbolMenu(&key);
    // Without a popup handle the appended commands would have nothing to go into.
    if (!menu) {
        menu = std::make_unique<CMenu>();
        menu->CreatePopupMenu();
    }
    AppendSymbolCommands(*menu, key, addCommand);
    return menu;
}

void AddToUserLists(CWnd& pane, const CString& symbols, const CString& currentList)
{
    CSingleDBChecker checker;
    auto* lists = GetSymbolLists();
    // The tests run from left to right, so the dialog opens last, and QOSCall follows only when it
    // reports success.
    if (lists && !symbols.IsEmpty() && checker.Check(&pane)
        && CQOSymbolListMgr::DoSymbolAddUI(
            lists, lists->GetSymbolTableMgr(), &pane, CString(symbols), CString(currentList)))
        QOSCall("", -1, QOSC_UserLists);
}
