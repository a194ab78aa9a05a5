#pragma once

#include "libs/orders/forms/QotViewInterface.h"
#include "libs/orders/TradeSymbols.h"

#include <optional>

// The groups of trade pages, by their index. A group's id in the layout, and its command, are FirstGroupId more.
enum TradeGroup : int {
    GroupStock = 0,
    GroupFutOpt = 1,
    GroupStrategy = 2,
    GroupSubscription = 3,
    GroupAfterHours = 4,
    GroupOddLot = 5,
    GroupStockAccount = 6,
    GroupFutOptAccount = 7,
    GroupHome = 8,
    GroupOverseas = 9,
    GroupOverseasAccount = 10,
    GroupEmerging = 11,
    GroupPlain = 12,
    GroupNone = 13,
};

constexpr int FirstGroupId = 500;
constexpr int LastGroupId = 514;

// To a main frame. wParam: MakeViewAddress; lParam: COrder*, given, or none.
constexpr UINT WM_TRADEVIEW_OPEN = WM_USER + 0x15f;

constexpr WPARAM MakeViewAddress(int group, int page)
{
    return static_cast<WPARAM>(page < 0 ? 0 : page) << 16 | static_cast<WPARAM>(group & 0xFFFF);
}

DWORD GetTradeBarButtonMask(int group); // an account needs one of these kinds for it; 0: none
bool IsGroupSupported(int group, DWORD support);
int DealKindToViewPage(int market);
int GroupOfOrder(int market, int tradeType); // odd lots and the time after hours have their own
int GroupOfBar(int barType);
// The page of the order bar above a group; none: it has no bar. The others are the last ones used for contracts and for
// stocks: a look at an account changes nothing there.
std::optional<int> BarKindForGroup(int group, int futOptBar, int stockBar = BarStock);

// "letter:service:deal kind:trade type:symbol:order flags", or "M:service:group id,page".
struct TradeCommand {
    enum Kind { Nothing, View, Query, Form };

    Kind kind = Nothing;
    CString service;
    int group = GroupStock;
    int page = 0; // of a View
    ViewLocationKind location = LocationOrder; // of the others
    int market = 0, tradeType = 0;
    CString account;
};
std::optional<TradeCommand> ParseTradeCommand(const CString& text);
