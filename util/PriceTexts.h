#pragma once

#include "platform/text/string.h"

// value / 10^decimals with at most four places. Prices whose type isn't 10 count in fractions: "*" is their point.
CString FormatNumberText(int value, int priceType, int decimals, int precision);
// Of more than two places, up to two zeros at the end go: "12.3400" is "12.34", "12.3000" "12.30".
void TrimPriceZeros(CString& text);
