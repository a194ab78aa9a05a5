#pragma once

#include "platform/text/string.h"

#include <vector>

// The address of that type in the main configuration, with its markers; empty when there is none.
CString GetConfigUrl(int type);
// Ready to be opened: with the values in the place of its markers, the symbol, and what else the program knows.
CString FillConfigUrl(int type, const std::vector<CString>& values, const char* symbol = nullptr);
// With the values in the place of its "%s" and "%d", one after another.
CString FillAddress(const CString& address, const std::vector<CString>& values);

enum class SymbolPage { Trend, Chart };
// The user's own page for symbols, else that of the symbol's class, with the symbol in it; empty when there is none.
CString GetSymbolPageUrl(SymbolPage page, const CString& symbol);

// The description of the menu item with that address.
bool LookupMenuTitle(const CString& address, CString& title);

// Does the main configuration itself have this "Action://" address? Actions hand out the login and run commands, so
// that no other may come from a page, a bookmark or a file.
bool IsDeliveredAction(const CString& address);
