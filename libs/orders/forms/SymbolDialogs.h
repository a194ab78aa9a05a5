#pragma once

#include "libs/orders/FutOptChains.h"

class CWnd;

// Modal choosers of what to trade; 1 when something was chosen. They open on what they are given.

int CallSymbolDlgSearch(CWnd* parent, int market, CString& symbol, CString& name);
// Two legs, GX_DEAL_OPTION2 or GX_DEAL_FUTURES2; `side` is that of the whole.
int CallSymbolDlgSearchM(CWnd* parent, int market, int& buysFirst, int& buysSecond, GX_BS& side,
    CSymbolInfoFutOpt& first, CSymbolInfoFutOpt& second);
// One contract with its side.
int StrategyGetSymbol(int market, CWnd* parent, CString& symbol, CString& name, GX_BS& side);
