#pragma once

#include "libs/broker/gxtypes.h"
#include "platform/text/string.h"

#include <compare>
#include <cstdint>
#include <map>
#include <vector>

// What queries ask and answer. The three markets share their records; a member that a market lacks stays as it is here.
// Symbols are the broker's codes, without market suffix. Quantities are shares or contracts, never lots, and whole
// except overseas.

// On the broker's clock.
struct GXP_TIME {
    int date = 0; // yyyymmdd; 0: none
    int time = 0; // hhmmss
    int ms = 0;

    std::int64_t ToTime() const; // seconds since 1970; 0 for none
    std::int64_t ToKey() const { return (date * 1000000LL + time) * 1000 + ms; } // grows with the time
    auto operator<=>(const GXP_TIME&) const = default;
};

enum GXP_SIDE : int { GXP_SIDE_NONE = 0, GXP_SIDE_BUY = 1, GXP_SIDE_SELL = 2 };
constexpr GX_BS ToBS(GXP_SIDE side)
{
    return side == GXP_SIDE_BUY ? GX_BS_BUY : side == GXP_SIDE_SELL ? GX_BS_SELL : GX_BS_NONE;
}

enum GXP_OrderStatus : int { GXP_STATUS_UNKNOWN = 0, GXP_STATUS_ACCEPTED = 1, GXP_STATUS_FAILED = -7 };

enum GXP_ACTIONS : DWORD { GXP_CAN_CANCEL = 1, GXP_CAN_REDUCE = 2, GXP_CAN_REPRICE = 4 };

enum GXP_SESSION : int { GXP_SESSION_REGULAR = 0, GXP_SESSION_AFTERHOURS = 1, GXP_SESSION_UNKNOWN = 999 };

// ---- Questions ----

// With `oid` or `orderNo` only that order, or its fills.
struct GXP_QUERY_INFO {
    int date = 0; // yyyymmdd; 0: the trading date
    int tradeType = GX_TT_ALLSTOCK; // GX_TT_EMERGING: those alone
    int isAutomatic = 0; // a refresh that the user did not ask for
    CString oid;
    CString orderNo;
};
using GXP_TFX_QUERY_INFO = GXP_QUERY_INFO;

struct GXP_QUERY_INFO2 {
    int date = 0;
    int isAutomatic = 0;
};

struct GXP_TFX_QUERYOI_INFO {
    int date = 0;
    int tradeType = GX_TT_ALLFUTOPT;
    int isAutomatic = 0;
};

struct GXP_FILTER_INFO {
    CString symbol; // of either leg
};

// ---- Answers ----

// What orders, fills and positions have in common.
struct GXP_DEAL_RECORD {
    CString account;
    GX_DEAL deal = GX_DEAL_STOCK;
    GX_TT tradeType = GX_TT_BOARD;
    int tradeDate = 0;
    CString symbol;
    CString symbolName; // where the broker tells it
    GXP_SIDE side = GXP_SIDE_NONE;
    GX_OT orderType = GX_OT_CASH;
    GX_OFFSET offset = GX_OFFSET_AUTO;
    GX_COND cond = GX_COND_NONE;
    GX_PT priceType = GX_PT_LIMIT;
    double price = 0;
    double qty = 0;
    CString symbol2; // second leg
    CString symbolName2;
    GXP_SIDE side2 = GXP_SIDE_NONE;
    int session = GXP_SESSION_REGULAR;
    CString market; // overseas: HK, US ...
    CString currency;
    CString oid; // names the order for ever
    CString orderNo; // book number; empty for a refused order
    CString cid; // what the sender called the order
    CString source;

    bool operator==(const GXP_DEAL_RECORD&) const = default;
};

// Something that happened to an order.
struct GXP_ORDER_EVENT {
    int action = 0; // 1 new, 3 reduced, 4 cancelled, 5 filled, 6 repriced, 9 pre-order; 11, 31, 41, 61 the same refused
    GXP_TIME time;
    double price = 0;
    double price2 = 0;
    double current = 0;
    double cancelled = 0;
    double filled = 0;
    CString omid;
    CString source;

    bool operator==(const GXP_ORDER_EVENT&) const = default;
};

// `qty` is the quantity as first ordered.
struct GXP_ORDER_RECORD : GXP_DEAL_RECORD {
    double current = 0; // still in force, fills included
    double filled = 0;
    double cancelled = 0;
    double avgPrice = 0;
    double amount = 0;
    DWORD actions = 0; // GXP_ACTIONS
    GXP_OrderStatus status = GXP_STATUS_UNKNOWN;
    bool isPreOrder = false;
    CString brokerId; // emerging stocks: the dealer that was recommended
    int state = 0; // the broker's number
    CString stateText;
    CString errorCode;
    CString errorText;
    GXP_TIME created;
    GXP_TIME updated; // none: no list has told of it yet
    std::vector<GXP_ORDER_EVENT> events;

    const CString& Key() const { return oid; }
    bool operator==(const GXP_ORDER_RECORD&) const = default;
};
using GXP_QUERYORDER_RECORD = GXP_ORDER_RECORD;
using GXP_TFX_QUERYORDER_RECORD = GXP_ORDER_RECORD;
using GXP_QUERYORDER_RECORD_HK = GXP_ORDER_RECORD;

struct GXP_MATCH_RECORD : GXP_DEAL_RECORD {
    CString omid; // names the fill
    double price2 = 0;
    double qty2 = 0;
    double amount = 0;
    double fee = 0;
    double tax = 0;
    GXP_TIME matched;

    CString Key() const { return oid + "_" + omid; }
    bool operator==(const GXP_MATCH_RECORD&) const = default;
};
using GXP_QUERYMATCH_RECORD = GXP_MATCH_RECORD;
using GXP_TFX_QUERYMATCH_RECORD = GXP_MATCH_RECORD;
using GXP_QUERYMATCH_RECORD_HK = GXP_MATCH_RECORD;

// An open position; `price` is what it cost.
struct GXP_TFX_QUERYOI_REC : GXP_DEAL_RECORD {
    double price2 = 0;
    double qty2 = 0;
    double marketPrice = 0;
    double marketPrice2 = 0;
    double gain = 0;
    double gain2 = 0;
    double deposit = 0;
    bool isDayTrade = false;
};

struct GXP_HOLDING_QTY {
    double prev = 0;
    double today = 0;
    double buyOrdered = 0;
    double buyFilled = 0;
    double sellOrdered = 0;
    double sellFilled = 0;
};

struct GXP_HOLDING {
    CString account;
    GX_TT tradeType = GX_TT_BOARD; // or GX_TT_EMERGING, GX_TT_OVERSEAS
    CString symbol;
    CString symbolName;
    GXP_HOLDING_QTY depository; // whole lots; overseas everything
    GXP_HOLDING_QTY margin;
    GXP_HOLDING_QTY shortSale;
    GXP_HOLDING_QTY odd;
    double marketPrice = 0;
    CString market; // from here on overseas only
    CString currency;
    double avgPrice = 0;
    double cost = 0;
    double gain = 0;
};

// Keys of trading dates.
enum GXP_DATETYPE : int { GXP_DATE_STOCK = 4, GXP_DATE_FUTOPT = 7, GXP_DATE_OVERSEAS = 100 };

constexpr GXP_DATETYPE DateTypeOfAccount(int kind)
{
    return kind == GX_ACCOUNT_STOCK ? GXP_DATE_STOCK : kind == GX_ACCOUNT_FUTOPT ? GXP_DATE_FUTOPT : GXP_DATE_OVERSEAS;
}

struct GXP_TDATE {
    int dateType = GXP_DATE_STOCK;
    int accountKind = GX_ACCOUNT_STOCK;
    int date = 0; // yyyymmdd, as the next two
    int nextDate = 0;
    int lastDate = 0;
    std::int64_t changeTime = 0; // when to ask again, on the broker's clock
    bool isHalted = false;
    int haltFrom = 0; // hhmm: trading pauses from, until
    int haltUntil = 0;
    std::map<GX_TT, std::pair<int, int>> hours; // hhmm: its orders are traded from, until

    // A day that was cancelled, as for a typhoon, goes on in the next one with its open orders.
    bool HasPassed(int day) const { return day < date && (!lastDate || day <= lastDate); }
};

// How a login's orders for one kind of account are signed.
struct GXP_CAINFO {
    int type = GX_ACCOUNT_STOCK;
    int required = 0;
    CString uid;
    CString plugin;
    CString signer;
    CString signerKey;
    CString params;
    int checkMode = 0; // 0 and 1: try the certificate at the login

    bool operator==(const GXP_CAINFO&) const = default;
};
