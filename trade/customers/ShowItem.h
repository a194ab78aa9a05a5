#pragma once

#include "platform/text/string.h"

#include <climits>
#include <vector>

// One row of a fill report: what happened to an order of a customer.
struct CMatchReportShowItem {
    enum Kind { NoKind = 0, Order = 1, Fill = 4, Cancel = 32, Change = 64 };
    enum Side { NoSide = 0, FillBuy = 1, FillSell = 2, OrderBuy = 3, OrderSell = 4 };
    static constexpr int NoPrice = INT_MIN;

    int kind = NoKind;
    int side = NoSide;
    int market = -1; // securities 1, 2, 3 and 9, futures 5, options 6
    bool isSecondLeg = false; // the row above has what both share
    int tradeDate = 0;
    int time = 0; // hhmmss
    int account = 0;
    int quantity = 0;
    int sequence = 0;

    // In the symbol's decimals
    int price = NoPrice;
    int upLimit = NoPrice;
    int downLimit = NoPrice;

    CString timeText;
    CString orderNumber;
    CString accountText; // seven digits
    CString kindText;
    CString sideText;
    CString symbol;
    CString symbolName;
    CString priceText;
    CString quantityText;
    CString remark; // in place of all others

    // Where it came from
    CString channel;
    int line = 0;

    bool operator==(const CMatchReportShowItem&) const = default;
    CString GetKey() const; // the same for the same report that comes twice
    bool IsAtUpLimit() const { return price != NoPrice && price != 0 && price == upLimit; }
    bool IsAtDownLimit() const { return price != NoPrice && price != 0 && price == downLimit; }
};

enum class ReportLegs {
    Apart, // an item for each leg
    Together, // the strategy as one item
};

// The items of a line of the report channel: a record of fixed columns. None for lines that report nothing.
std::vector<CMatchReportShowItem> ReadReportLine(const CString& line, ReportLegs legs);
