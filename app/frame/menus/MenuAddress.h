#pragma once

#include "platform/text/string.h"

// What becomes of a menu item's address before it is opened.

constexpr const char* MenuSymbolMacro = "[ZOLT.MENUSYMBOL]";

enum class MenuSource { TopMenu, ModuleMap };

// The address without that macro; other macros stay. `symbol` is empty when the user has no right to its exchange.
CString FillMenuSymbol(CString address, const CString& symbol, const CString& exchange, MenuSource source);

// The companion program knows its pages by keys: that of an item as configured, and that of an address being opened.
CString MakeCompanionKeyOfItem(const CString& address);
CString MakeCompanionKey(const CString& address);
