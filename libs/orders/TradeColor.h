#pragma once

#include "platform/base/types.h"
#include "platform/text/string.h"

#include <array>

// The colors that code names; the others go by their number.
enum ColorIndexQot : int {
    QotColorBuy = 0,
    QotColorSell = 1,
    QotColorNeither = 4,
    QotColorOther = 5,
    QotColorQuickTradeRow = 14,
    QotColorHoldingRow = 29,
    QotColorBuyBase = 39,
    QotColorSellBase = 40,
    QotColorCount = 67,
};

// The color set of the trade service.
class CTradeColor {
public:
    CTradeColor();
    BOOL SetColor(const CString& xml); // colors that it lacks stay
    COLORREF GetColor(int index) const; // white for an unknown one

private:
    std::array<COLORREF, QotColorCount> m_colors;
};

COLORREF GetColor(ColorIndexQot index);
