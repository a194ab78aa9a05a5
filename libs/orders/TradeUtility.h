#pragma once

#include "libs/orders/Order.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/text/time.h"

class CListCtrl;
class CTradeBar;
class CWnd;
struct TradePlace;

// What an order form does about the price of an order that it is given.
enum PriceRule : int {
    PriceAsGiven = 0,
    PriceFromQuote = 1, // it has none: the current one is filled in
};

class CTradeUtility {
public:
    static CTime GetBrokerTime(const char* tsid = ""); // the machine's before the broker has told it
    static int TransTTToTradeType(int tradeType); // a TradeBarType
    // The one that takes the order. Odd shares that are held, or stand in the form already, are ordered on the page
    // where their user orders stocks.
    static int PageOf(const COrder& order, const COrder* shown, int stockPage);
    static int PageOf(const market::Symbol& symbol); // likewise
    static int GetPriceRuleOpt(const COrder* order);
    static void AdjustListColWidth(CListCtrl& list);
    // Sets the bar up and creates it. `barType` is a view set's: 3 futures, 4 emerging, 5 overseas, 6 odd lots.
    static BOOL SetupTradeBar(const char* tsid, CTradeBar* bar, CWnd* parent, const TradePlace& place, int mode,
        BOOL showsQuote, const char* layoutClass = "CTradeBarLayout", int barType = 0);

    // What the broker's web pages take as proof of who comes. The key is the service's setting "WebKey".
    static BOOL EncryptMessage(const CString& source, CString& time, CString& password);
    static std::string EncryptData(const CString& body, CString& headers);
    static BOOL EncryptWebMessage(
        const CString& userId, const CString& value, const CString& token, CString& out1, CString& out2, CString& out3);
};

class CUrlReplace {
public:
    // [UID], [AID], [BID], [ACCOUNT] and [KIND], each encoded for an address.
    static BOOL UrlReplace(const AccInfo& account, const CString& address, CString& out);
    static CString EncryptMD5(const CString& text); // lower-case hexadecimal
};
