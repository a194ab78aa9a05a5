#pragma once

#include "libs/broker/gxcounted.h"
#include "libs/broker/gxtypes.h"
#include "platform/text/string.h"

#include <map>
#include <optional>
#include <vector>

// What a broker's installation says of itself: the file beside its plug-in (Oryx.xml).

enum GXP_LOGINKIND : int { GXP_LOGIN_ID = 1, GXP_LOGIN_STOCK = 2, GXP_LOGIN_FUTURES = 4, GXP_LOGIN_OTHER = 8 };

struct GXP_BRANCH {
    CString code;
    CString name;
    CString kind; // "S" or "F"
};

struct GXP_MARKET {
    CString code; // symbol suffix: TW, TF, HK, US
    CString name;
    CString shortName;
    GX_DEAL deal = GX_DEAL_STOCK;
    GX_TT tradeType = GX_TT_BOARD;
    CString currency;
    int priceDecimals = 2;
    int qtyDecimals = 0;
};

struct GXP_NAMEDCODE {
    CString code;
    CString name;
};

enum GXP_REPORTFLAGS : DWORD {
    GXP_OFT_ORDER = 0x01,
    GXP_OFT_PREORDER = 0x02,
    GXP_OFT_FILL = 0x04,
    GXP_OFT_CANCEL = 0x20,
    GXP_OFT_QUANTITY = 0x40,
    GXP_OFT_FAILED = 0x80,
    GXP_OFT_QUIET = 0x800, // not shown unless failed
    GXP_OFT_PRICE = 0x1000,
};

// A code of the report channel. All markets have the same.
struct GXP_REPORTKIND {
    int code = 0;
    DWORD flags = 0;
    bool isShown = true;
    CString name;
    CString actionTemplate;
};

struct GXP_VIEWSETTING {
    int id = 0;
    int kind = 0;
    int months = 0; // how far a query may reach back
    CString text; // mostly an address
    int height = 0;
    CString param;
};

// A notice or a footer: an address or HTML.
struct GXP_PAGE {
    int id = 0;
    CString key;
    CString url;
    CString html;
    int width = 0;
    int height = 0;

    bool IsEmpty() const { return url.IsEmpty() && html.IsEmpty(); }
};

struct TradeDefaultSetting {
    GX_BS side = GX_BS_NONE;
    int allowsLongValid = 0;
    int value = 0;
    GX_OFFSET offset = GX_OFFSET_AUTO;
    int quantity = 1;
    double tick = 0.05;
};

// What the order forms of a deal kind offer.
struct TradeBarSetting {
    int barsLimitFOK = 0;
    int barsLimitIOC = 0;
};

class ITSConfig : public GxCounted {
public:
    int loginKinds = GXP_LOGIN_ID;
    GXP_BRANCH broker;
    CString server; // ends in "/"
    CString homePage;
    DWORD supportTrade = 0; // GX_SUPPORT
    int minPasswordLength = 6;
    int maxPasswordLength = 12;
    std::vector<GXP_BRANCH> branches;
    std::vector<GXP_MARKET> markets;
    std::vector<GXP_NAMEDCODE> currencies;
    std::vector<GXP_NAMEDCODE> exchanges;
    std::vector<GXP_NAMEDCODE> sources; // of orders
    std::vector<GXP_NAMEDCODE> errors; // sentences for result codes
    std::vector<GXP_REPORTKIND> reportKinds;
    std::vector<GXP_VIEWSETTING> viewSettings;
    std::vector<GXP_PAGE> notices;
    std::vector<GXP_PAGE> footers;
    std::map<CString, CString> texts; // "TradeDefault", "KVPermitCheck", "TradeBar" ...: a value or an XML element

    CString GetText(const CString& name) const;
    bool XferErrorCode(int code, CString* text) const; // false: there is no sentence
    CString GetErrorText(int code) const; // the number, when there is no sentence
    const GXP_VIEWSETTING* FindViewSetting(int id) const;
    std::optional<GXP_PAGE> GetHtmlTextMessage(int id, const CString& key) const; // the notice of either
    std::optional<GXP_PAGE> GetFooter(int id) const;
    CString GetBrokerName(const CString& brokerId) const; // the id of an unknown one
    bool HasMarket(const CString& code) const;

    // False: the broker says nothing of it. What he leaves out stays as it is.
    bool GetTradeDefaultSetting(TradeDefaultSetting& setting) const;
    bool GetTradeBarSetting(int market, TradeBarSetting& setting) const;
    int GetTradeBarType() const; // 0: our own order forms
};
