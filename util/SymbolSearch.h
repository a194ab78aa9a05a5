#pragma once

#include "platform/text/string.h"

#include <vector>

class CQOSymbolListMgr;
class CWnd;

// Ways to let the user find a symbol or an indicator. Without the symbol lists all answer false.

void SetSearchedLists(CQOSymbolListMgr* lists); // by the symbol hub, which owns them
CQOSymbolListMgr* GetSearchedLists();

// The order of the user's parameters; the exchanges that he chose, else those that the login suggests; then all others
// that he may see.
std::vector<int> GetUserExchangeOrder();
bool LookupSymbolName(const CString& symbol); // whether it has one

// The symbol that the text names ("2330", "2330 name"); when it isn't exactly one, the user picks it in the search
// dialog. False when cancelled, `id` is then untouched.
bool OpenSymbolSearch(CWnd* owner, const CString& text, CString& id);
// The same, with the code and the name apart.
bool PickSymbol(HWND owner, const CString& text, CString& code, CString& name);
// Always asks, beginning with the text or else with that of the edit, and writes the choice back into the edit.
int PickSymbolIntoEdit(CWnd* edit, CWnd* owner, const CString& text, CString& id, CString& shown);
// The same for a row of a table of the service: the window gets its text, `value` its code.
int PickValueToWindow(CWnd* window, int infoTable, const CString& text, CString& value);

// Rows of a table of the service. True whenever there are lists: an empty code says that the user cancelled.
bool SearchSymbolsUI(CWnd* owner, const CString& current, CString& name, CString& code, const CString& title,
    const CString& nameHeading, int infoTable);
bool SearchFinancialIndicator(CWnd* owner, const CString& current, CString& name, CString& code);
bool SearchOptionIndicator(CWnd* owner, const CString& current, CString& name, CString& code, CString& number);

// What the tables 8 (economic indicators), 10, 11 and 24 (goods and futures abroad, raw materials) hold.
CString GetStockInfoFirstText(int infoTable); // the first code; empty for another or an empty table
CString GetStockInfoEntryText(const CString& code, int infoTable); // as users see it; "Undefined" for an unknown code
inline CString GetStockInfoFirstText8()
{
    return GetStockInfoFirstText(8);
}
inline CString GetStockInfoEntryText8(const CString& code)
{
    return GetStockInfoEntryText(code, 8);
}
