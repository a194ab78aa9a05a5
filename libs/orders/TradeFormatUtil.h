#pragma once

#include "libs/orders/Order.h"

// Kinds of overseas orders that only Hong Kong has.
constexpr auto GX_OT_AUCTION = static_cast<GX_OT>(10), GX_OT_LIMITORDER = static_cast<GX_OT>(12);

class CTradeFormatUtil {
public:
    // Parts of a type text.
    enum Part { Session = 1, OrderType = 2, Side = 4, Condition = 8, OverseasSide = 16, OverseasKind = 32 };

    static CString FormatStockTypeString(const COrder& order, int parts);
    static CString FormatStockTypeString2(const COrder& order, int parts); // overseas
    // Parts: 1 futures or option, 2 side, 4 position effect.
    static CString FormatFutOptTypeString(const COrder& order, int side, int parts);
    static CString FormatFutOpt2FootToOne(const COrder& order);
    static CString FormatBSString(int side);
    static CString GetOffserString(int offset);
    static CString GetCondString(int condition);
    static CString GetTradeTypeString(int tradeType);
    static CString GetPriceTypeString(int priceType);
    static CString GetProcessString(int actionId);
    static CString ConvertPurchaseType(char code);

    static CString FormatPrice(const COrder& order); // the number, or the word of its price type
    static CString GetUnitName(const COrder& order); // of a shown quantity
    static CString FormatQty(const COrder& order, double quantity); // "3 張" for 3000 shares
    static CString FormatOrder(const COrder& order); // in one line
    static CString FormatOrder(const COrder& order, const CString& quantity, const CString& price);

    // Opens the page that tells what became of a sent order, or of a change.
    static CString FormatQueryCommand(const COrder& order);

    // Shares of a holding as the views show them: odd shares, and whole units.
    static int GetTT1(int shares) { return shares; }
    static int GetTT3(const COrder& holding, int shares);
};
