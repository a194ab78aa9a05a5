#pragma once

#include "libs/broker/gxtypes.h"
#include "platform/base/constants.h"
#include "platform/text/string.h"

class CWnd;

// From the deal manager to its windows; wParam is an OrderNotice.
constexpr UINT WM_ORDER_NOTICE = WM_USER + 0x136;
// Between order bars, pages and frames; wParam is a TradeAction. Sent, never posted, unless the receiver owns the
// payload. A window that doesn't know the code passes it to its main frame.
constexpr UINT WM_TRADE_ACTION = WM_USER + 0x137;
// Posted by the trade center: the user's orders or fills have changed.
constexpr UINT WM_TRADE_ORDERS_CHANGED = WM_USER + 0x138;
// Posted to GetTradeHub(), which passes it on: query again. wParam the window that asks, lParam an account kind or 0.
constexpr UINT WM_TRADE_REQUERY = WM_USER + 0x163;

enum OrderNotice : int {
    NoticeGenApi = 6, // CGenAPIResult*, the receiver's
    // COrderArray*, the sender's. An order that was unclear comes again, with its keys, when it is settled.
    NoticeReport = 100,
    NoticeOrderAnswered = 101,
    NoticeBatchAnswered = 102,
};

// Payloads are the sender's unless they are said to be given.
enum TradeAction : int {
    ActionSendOrder = -1, // COrder*, which gets the outcome; non-zero when it reached the broker
    ActionAddToBucket = -2, // COrder*
    ActionSymbolShown = -3, // COrder*
    ActionTradeChanged = -4, // the bar's HWND
    ActionConnectionChanged = -5,
    ActionReloadFooter = -7, // TradeBarContext*
    ActionHidePane = -8, // its id
    ActionQuickTrade = -9,
    ActionOpenMarketPage = -10, // TradeMarketPage*, given
    ActionFillOrder = -11, // COrder*, given
    ActionCloseMini = -12,
    ActionSendOrders = -13, // COrderArray*
    ActionAddListToBucket = -14, // COrderArray*
    ActionAccountDialog = -15, // const char*, the client who has no futures account yet; null: he isn't known
    ActionAccountChanged = -16, // TradeAccountChange*
    ActionTakeSymbol = -18, // COrder*, given
    ActionOpenSettings = -19, // TradeSettingsRequest*
    ActionHandToTradePage = -22, // COrder*, given
    ActionQuotaDetail = -24, // COrder*
    ActionOpenViewLocation = -26, // view index << 16 | deal kind
    ActionPruneMiniWindows = -28,
    ActionShowReportOf = -29, // COrder*, which has just gone to the broker
};

struct TradeBarContext {
    int footerOffset = 0;
};

struct TradeMarketPage {
    GX_DEAL market = GX_DEAL_STOCK;
    int selector = 0; // 0 orders, 1 fills, 2 the book
};

// A trade window has turned to another client or account: whatever belongs to it reads its AccountChoice anew.
struct TradeAccountChange {
    CString window = {}; // a TradePlace; empty: any of them
    bool takesOrders = false; // those that are begun, too
    int market = GX_ACCOUNT_NONE; // of an account chosen in an order form, or ordered for: the lists turn to it
};

// From an order form, whose user sets there what holds for the client of its window.
struct TradeSettingsRequest {
    CWnd* window = nullptr; // above which they open
    CString client = {}; // empty: he is signed out
    bool isForLimits = false; // of the safety sheet, else the trade settings
};

struct CGenAPIResult {
    int code = 0; // 0: success
    int requestId = 0;
    CString name;
    CString data; // the reply, or why there is none
};
