#pragma once

#include "platform/base/types.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <type_traits>
#include <vector>

// The values of orders and accounts that every trade library speaks. The numbers are stored and sent.

enum GX_DEAL : int {
    GX_DEAL_STOCK = 0,
    GX_DEAL_FUTURES = 1,
    GX_DEAL_OPTION = 2,
    GX_DEAL_OPTION2 = 3, // two legs
    GX_DEAL_OVERSEAS = 4, // sub-brokerage: Hong Kong and others
    GX_DEAL_EMERGING = 5,
    GX_DEAL_FUTURES2 = 6, // two legs
    GX_DEAL_NONE = 99,
};

enum GX_TT : int {
    GX_TT_BOARD = 0,
    GX_TT_ODD = 1,
    GX_TT_FIXED = 2, // after the close, at the closing price
    GX_TT_ALLSTOCK = 4, // queries
    GX_TT_FUTURES = 5,
    GX_TT_OPTION = 6,
    GX_TT_ALLFUTOPT = 7, // queries
    GX_TT_OPTION2 = 8,
    GX_TT_EMERGING = 9,
    GX_TT_FUTURES2 = 10, // a spread with one combined id
    GX_TT_INTRADAYODD = 11,
    GX_TT_OVERSEAS = 99,
    GX_TT_OVERSEASREPORT = 100,
    GX_TT_OVERSEASREPORT2 = 199,
    GX_TT_NONE = 999,
};

enum GX_BS : int {
    GX_BS_BUY = 'B',
    GX_BS_SELL = 'S',
    GX_BS_NONE = 'N',
    GX_BS_OPENBUY = 'O', // position rows: a buy
    GX_BS_LONGSELL = 'L', // position rows: a sell
};

enum GX_OT : int {
    GX_OT_NONE = -1,
    GX_OT_CASH = 0,
    GX_OT_AGENTMARGIN = 1,
    GX_OT_AGENTSHORT = 2,
    GX_OT_OWNMARGIN = 3,
    GX_OT_OWNSHORT = 4,
    GX_OT_MARGIN = 5,
    GX_OT_SHORT = 6,
    GX_OT_SELLFIRST = 16,
};

enum GX_PT : int {
    GX_PT_LIMIT = 0,
    GX_PT_LIMITUP = 1,
    GX_PT_LIMITDOWN = 2,
    GX_PT_REFERENCE = 3,
    GX_PT_MARKET = 4,
    GX_PT_LONGVALID = 5,
    GX_PT_RANGEMARKET = 24,
};

enum GX_COND : int {
    GX_COND_NONE = ' ',
    GX_COND_ROD = 'R',
    GX_COND_IOC = 'I',
    GX_COND_FOK = 'F',
};

enum GX_OFFSET : int {
    GX_OFFSET_NEW = 0,
    GX_OFFSET_CLOSE = 1,
    GX_OFFSET_AUTO = 2,
    GX_OFFSET_DAYTRADE = 3,
};

// What a send does with an order; any other action id is passed as it is.
enum AUTH_OPTION : int {
    AUTH_NEWORDER = 0,
    AUTH_CANCEL = 1,
    AUTH_CHANGEQTY = 2,
    AUTH_SUBSCRIBE = 3,
    AUTH_CANCELPREORDER = 5,
    AUTH_OVERSEASCANCEL2 = 6,
    AUTH_CHANGEPRICE = 13,
};

// Trade kinds of an installation, a market group or an account.
enum GX_SUPPORT : DWORD {
    GX_SUPPORT_STOCK = 0x01,
    GX_SUPPORT_FUTURES = 0x02,
    GX_SUPPORT_OPTION = 0x04,
    GX_SUPPORT_OPTION2 = 0x08,
    GX_SUPPORT_OVERSEAS = 0x10,
    GX_SUPPORT_EMERGING = 0x20,
    GX_SUPPORT_ODD = 0x80,
};

enum GX_ACCOUNT : int {
    GX_ACCOUNT_NONE = -1,
    GX_ACCOUNT_STOCK = 1,
    GX_ACCOUNT_FUTOPT = 2,
    GX_ACCOUNT_OVERSEAS = 3,
    GX_ACCOUNT_FUND = 4, // overseas funds
};

// By which the broker's plug-in groups its commands.
namespace oryx {

enum class Market { Account = 1, Stock, Subscription, Futures, HongKong, Mix };

}

// An account of the login, copied as a block. The password is wiped with the record.
struct AccInfo {
    int kind = GX_ACCOUNT_NONE;
    char id[32] = {}; // "branch-account"
    char tradeKey[512] = {}; // also called second id or branch id
    char dispId[288] = {}; // as lists show it
    char uid[256] = {}; // the login that owns the account
    char dispUid[512] = {};
    char password[1300] = {};
    char creator[260] = {};
    char keyPrefix[1300] = {};
    int signFlag = 0; // 1: signed for add-on orders
    int canStock = 0;
    int canFutOpt = 0;
    int canSellFirst = 0; // may sell today what it buys back later

    AccInfo() = default;
    AccInfo(const AccInfo&) = default;
    AccInfo& operator=(const AccInfo&) = default;
    ~AccInfo() { explicit_bzero(password, sizeof password); }
};

// Accounts of several markets may have one number.
inline bool HasAccount(const std::vector<AccInfo>& accounts, std::string_view id, int kind)
{
    return std::ranges::any_of(accounts, [=](auto& account) { return id == account.id && kind == account.kind; });
}
