#pragma once

#include "pages/pane/PaneCommands.h"
#include "platform/afx.h"

class CMenu;
class CPaneWnd;
class CStockKey;

// To the user's lists, by panes that show several symbols: the one of their last menu. Unlike CmdAddToList it is never
// grey.
constexpr UINT CmdAddMenuSymbol = 6120;

// What panes add to the menu of a symbol: into one's lists, an alert, and the companion's charts where it has them.
void AppendSymbolCommands(CMenu& menu, CStockKey& key, UINT addCommand = CmdAddToList);
// A symbol's own menu with them; where the configuration has none for it, they stand alone.
std::unique_ptr<CMenu> MakeSymbolMenu(const CPaneWnd& pane, CStockKey& key, UINT addCommand = CmdAddToList);

// The dialog that adds symbols, with commas between them, to the user's lists. Nothing while another dialog is open.
void AddToUserLists(CWnd& pane, const CString& symbols, const CString& currentList = {});
