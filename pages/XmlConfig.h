#pragma once

#include "platform/text/string.h"

// The address of that type in the main configuration, with its markers; empty when there is none.
CString GetConfigUrl(int type);
enum class SymbolPage { Trend, Chart };
// The user's own page for symbols, else that of the symbol's class, with the symbol in it; empty when there is none.
CString GetSymbolPageUrl(SymbolPage page, const CString& symbol);

// The description of the menu item with that address.
bool LookupMenuTitle(const CString& address, CString& title);

// Does the main configuration itself have this "Action://" address? Actions hand out the login and run commands, so
// that no other may come from a page, a bookmark or a file.
bool IsDeliveredAction(const CString& address);
