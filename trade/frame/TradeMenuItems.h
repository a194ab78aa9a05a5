#pragma once

#include "platform/text/string.h"

#include <vector>

// An item of the menus that a trade service describes.
struct TradeMenuItem {
    CString text;
    CString parameter; // a sub-page, an address, or "CMD"
    int groupId = -1; // 0 with page 0: it runs something
    int page = -1;
    int footer = -1; // the command, or what the handler is told
    CString handlerClass;
    bool beginsGroup = false;
    std::vector<TradeMenuItem> children;

    bool OpensView() const { return groupId != 0 || page != 0; }
};

// The pop-ups of "TradeMenu2007", or the three of "TradeMenu".
std::vector<TradeMenuItem> ParseTradeMenu(const CString& xml);
