#pragma once

#include "libs/orders/Order.h"
#include "libs/orders/TradeSetting.h"
#include "libs/orders/Verdict.h"

#include <map>
#include <optional>

class ITSObject;
class ITSRequest;
template <class Interface> class CComPtr;

// What the broker says of a stock today.
struct StockStanding {
    int marginQuota = 0, shortQuota = 0; // lots
    int marginRate = 0, shortRate = 0; // percent
    bool isMarginStopped = false, isShortStopped = false;
    bool mayShortBelowClose = true, mayDayTrade = true;
    bool isDisposition = false, isSingleRestricted = false, isMultipleRestricted = false;

    static CComPtr<ITSRequest> MakeRequest(ITSObject& service, const CString& symbol);
    static std::optional<StockStanding> Read(const CString& infoXml);
    // Of the orders' stocks, by symbol, as far as the broker tells within the time. The windows stay alive.
    static std::map<CString, StockStanding> Ask(ITSObject& service, const std::vector<COrder>& orders, int seconds);
};

// What the limits must know beside the order. A limit whose figure is missing stops the order.
struct OrderFacts {
    std::optional<double> price; // the worst that the order may trade at
    std::optional<double> reference, upperLimit, lowerLimit;
    std::optional<StockStanding> standing;

    static OrderFacts FromQuote(const COrder& order);
};

bool IsShortSale(const COrder& order); // of stocks
bool NeedsStanding(const COrder& order, const CTradeSafeSetting& limits);
// The reason is the first limit that the order breaks.
Verdict CheckSafetyLimits(const COrder& order, const OrderFacts& facts, const CTradeSafeSetting& limits);
Verdict CheckPriceLimits(const COrder& order, const OrderFacts& facts, const CTradeSafeSetting& limits); // them alone
std::vector<CString> FindWarnings(const COrder& order, const OrderFacts& facts, const CTradeSafeSetting& limits);

constexpr int MostPieces = 100;
// The quantities in which the order goes out: one, unless the user has it split. More than MostPieces: too many.
std::vector<double> SplitQuantity(const COrder& order, const CTradePriceSetting& setting);
int GetMostUnits(const COrder& order, const CTradePriceSetting& setting); // that an order may have, in pieces or not
