#pragma once

#include "libs/broker/gxtypes.h"
#include "platform/text/string.h"

// What the broker holds back for an order of contracts. Its own table tells the deposits; it is asked once for each
// contract of a login, with the windows alive. 0: unknown, or nothing is held back. User-interface thread.

double CalcGuaranteeMoneyFutures(const CString& symbol, double quantity);
// A spread ties up the larger of its two deposits.
double CalcGuaranteeMoneyFuturesM(const CString& leg1, const CString& leg2, double quantity);

struct OptionLeg {
    CString symbol;
    GX_BS side = GX_BS_NONE;
};
// A purchase costs its premium, a sale the deposit. `price` is in points.
double CalcGuaranteeMoneyOption(const OptionLeg& leg, GX_OFFSET offset, double price, double quantity);
// `price` is that of the whole. Two sales tie up the larger deposit and the premium; a sale that a purchase covers
// until its end the distance of their strikes, or no more than the premium where the purchase is the better one.
double CalcGuaranteeMoneyOptionM(const OptionLeg& first, const OptionLeg& second, double price, double quantity);
