#pragma once

#include "libs/orders/Order.h"

#include <optional>

class COrderUtil {
public:
    static CString OrderCheckErrorString(int code, const CString& symbol = {});
    static CString OrderCheckErrorString(int code, const COrder& order); // names its symbol, or the broken unit

    // What a new order starts with: the best ask to buy, the best bid to sell, else the last, else the reference price.
    // 0 without any, and while quotes are old.
    static double GetFitPrice(CStockKey* key, int side, int tradeType = GX_TT_BOARD);
    static double GetLastFitPrice(CStockKey* key, int side, int tradeType = GX_TT_BOARD); // however old: to show
    // Of a quote field; none for "no value" and for the mark of market orders.
    static std::optional<double> GetFieldPrice(CStockKey* key, int field);
    // Of the last trade. The price field has that of a trial before the opening.
    static std::optional<double> GetTradedPrice(CStockKey* key);
    static bool IsMarketPrice(double fieldValue); // the mark of market orders in the book, on either side
    // What the order's price type stands for today; none for market orders.
    static std::optional<double> GetTypePrice(const COrder& order, CStockKey* key);
    // Of an option combination, as its side pays or gets it.
    static double GetTwoLegPrice(const COrder& order, double price1, double price2);

    static CString ConvertNumber(const CString& text, int decimals = -1);
    static CString FormatPrice(double price, int decimals = -1);
    static LONG Double2Long(double value);

    static BOOL MakeFutureMProdID(const CString& leg1, const CString& leg2, CString& id);
    static BOOL FutureMID2TwoID(const CString& id, CString& leg1, CString& leg2);
    // The broker's code as the program's symbol and its name; an unknown one stays as it is.
    static BOOL ConvertSymbol(const CString& code, int market, CString& symbol, CString& name);
    static BOOL IsValidSymbol(const CString& id);
    static CString FormatSymbolString(const CString& symbol, const CString& name, int form);
    // Symbol, legs, names, deal kind and trade type; a continuous contract becomes the real one. FALSE: not traded.
    static BOOL SetSymbol(COrder& order, const CString& id);
    // The symbol whose quote is the order's: of a futures spread the combined one.
    static CString GetQuoteSymbol(const COrder& order);
    // Whether its price is one of the symbol, or of another that is held as the same contract. That of two legs is none
    // of either leg.
    static bool IsOrderOf(const COrder& order, const CString& symbol);

    static int GetVolUnit(int market, int tradeType, const CString& symbol);
    static CString GetVolUnitTypeString(int market, int tradeType, const CString& symbol);

    static GX_OT ConvertGXP_OT_ForActRep(int number);

    // yyyymmdd and hhmmss, which may have separators and milliseconds; 0 for no date.
    static CTime ConvertTime(const CString& date, const CString& time);
    static CTime ConvertTime(int date, int time = 0);
    static CString ConvertTime(CTime time); // "2026/01/05"

    // The side that the user wants for a click on a bid ('B') or an ask ('S').
    static GX_BS GetTradeSetBS(int market, int side);

    static void SetFeeSpec(const CString& specification);
    static void SetTaxSpec(const CString& specification);
    // Fee and tax of a securities order of that amount that is paid in cash, in whole dollars.
    static double EstimateCharges(const COrder& order, double amount);
};
