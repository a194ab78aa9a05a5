#pragma once

#include "libs/broker/gxrecords.h"
#include "platform/base/constants.h"
#include "platform/text/string.h"

#include <deque>
#include <functional>
#include <vector>

// The trade layer's start and end, what it knows of each service, and what the brokers tell unasked.

// ---- Start and end ----

struct GxSetup {
    CString pluginFolder; // of the services' files; empty: Plugin beside the program
    CString server; // replaces the one of the services' files: "http://127.0.0.1:8000"
    CString keyFile; // empty: the plug-in's own place
    std::function<int(const CString& code)> getLotSize; // of a domestic stock, 0 when unknown; any thread. None: 1000
};
// Finds the trade services and starts their plug-ins. A program without any is no failure.
int GxInitData(const GxSetup& setup);
void GxFiniData(); // logs out

enum GxError : int {
    GxNoError = 0,
    GxNoServer = 1,
    GxNoConfiguration = 2,
    GxConfigurationRefused = 3,
    GxStartFailed = 4,
    GxUnsafeServer = 5,
};
struct GxFailure {
    GxError error = GxNoError;
    CString service;
    CString detail;
};
std::vector<GxFailure> GxListFailures(); // of the services that could not be started

// ---- Services ----

enum GX_SERVICETYPE : DWORD { GX_SERVICE_STOCK = 0x01, GX_SERVICE_FUTOPT = 0x02, GX_SERVICE_OVERSEAS = 0x10 };
DWORD GxGetTSServiceType(const char* tsid);
void GxSetTSServiceType(const char* tsid, DWORD bits);

enum GxTradeText : int {
    GxTextLayout = 0,
    GxTextColors = 1,
    GxTextTradeBook = 2,
    GxTextViewSets = 3,
    GxTextTypeBar = 4
};
CString GxGetTradeConfig(int index, const char* tsid);
HBITMAP GxLoadBitmap(const char* tsid); // the broker's picture; the caller's

// ---- Notices: "look again" ----

constexpr UINT WM_TRADESESSION = WM_USER + 0x96; // wParam: the kind; lParam, as the manager sends it on: GXP_NOTIFY*

enum GXP_NOTIFYKIND : int {
    GXP_NOTIFY_STATE = 0,
    GXP_NOTIFY_CHANGED = 2, // too many to name: ask for all of the account
    GXP_NOTIFY_ORDERS = 4, // two to six orders
    GXP_NOTIFY_ORDER = 5,
};

enum GXP_STATECODE : int {
    GXP_STATE_RECONNECTED = 100, // reports may be missing: ask for everything
    GXP_STATE_SILENT = 200, // no reports come for now: the same, again and again
    GXP_STATE_NEWDAY = 300, // the same, for a new trading day
    GXP_STATE_SESSIONENDED = 400, // the broker no longer knows the login of `uid`
    GXP_STATE_PASSWORDREFUSED = 500, // that of `account`: only its user knows the new one
};

struct GXP_NOTIFY {
    struct Order {
        GX_TT tradeType = GX_TT_BOARD;
        CString oid;
        CString orderNo;
        CString symbol;
        CString symbol2;
        bool hasFill = false;
    };

    GXP_NOTIFYKIND kind = GXP_NOTIFY_STATE;
    CString tsid;
    CString uid;
    CString account; // empty: all
    int accountKind = 0;
    int code = 0; // GXP_STATECODE
    bool hasFill = false; // fills and holdings have changed too
    std::vector<Order> orders; // of kinds 4 and 5
    std::vector<CString> fills; // the reports of them, each once
    std::deque<GXP_ORDER_RECORD> accepted; // just now, to be shown until a list tells of them
};

// The window gets WM_TRADESESSION posted, and then takes notices until there are no more. Reports of an account that
// come before it does so share a notice.
void GxSetNotifyWnd(HWND window);
int GxGetNotify(GXP_NOTIFY* notice);

// ---- Report texts: for the user's eyes ----

constexpr UINT WM_TRADEMSG = WM_USER + 0x78;

enum TradeMsgKind {
    TradeMsgStatus = 0, // only `code` is set: 100 = reconnected
    TradeMsgReset = 1,
    TradeMsgNewLine = 2,
    TradeMsgLines = 3,
    TradeMsgReset2 = 4,
    TradeMsgFixedReport = 5,
    TradeMsgChannelState = 7, // a plain number
    TradeMsgTaggedReport = 10, // for listeners only
};
constexpr int TradeMsgChannelUp = 200;
constexpr int TradeMsgChannelDown = 205;

// The window gets WM_TRADEMSG posted: TradeMsgLines with the number of a subscription that has something to read,
// TradeMsgChannelState, TradeMsgStatus.
void GxMsgConnect(HWND window);
// `channel`: a trade-service id for the user's own accounts. The number of the subscription.
int GxMsgSubscribe(const char* channel, const char* account);
void GxMsgUnsubscribe(int subscription);
// The texts that have come since the last call; at first those since the login. Each report comes once.
std::vector<CString> GxMsgRead(int subscription);
