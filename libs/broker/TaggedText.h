#pragma once

#include "platform/text/string.h"

#include <map>

// A report of the broker: header and body, each a list of numbered values.
class CTaggedText {
public:
    enum Type : int { NoReport = 0, Overseas = 2, Securities = 3, FuturesOptions = 4, Emerging = 6 };

    enum Tag {
        ReportCode = 1,
        OrderNo = 4,
        TradeTypeDigit = 5, // '2' odd lot, '3' fixed price, '4' emerging, '7' intraday odd lot
        OrderType = 6,
        PriceType = 7, // L, M, O
        Side = 8,
        Symbol = 9,
        Leg1 = 10,
        Leg2 = 11,
        ProductLetter = 12, // F or O
        Condition = 13,
        Offset = 14,
        Leg1Side = 15,
        Leg2Side = 16,
        Price = 18,
        LegPrice = 19,
        Leg2Price = 20,
        SecondPrice = 21,
        Quantity = 22, // of this event
        FilledQuantity = 23,
        Before = 24,
        Filled = 25,
        After = 26,
        Date = 30,
        Time = 31,
        Status = 32,
        OID = 37,
        Currency = 42,
        FillTime = 59,
        FillID = 60,
    };

    explicit CTaggedText(std::string_view text);

    Type GetType() const;
    bool IsPossible() const; // its prices and quantities are numbers that an order can have
    CString GetHeader(int tag) const;
    CString Get(int tag) const; // empty when missing
    int GetInt(int tag) const;
    double GetDouble(int tag) const;

private:
    std::map<int, CString> m_header;
    std::map<int, CString> m_body;
};
