#include "util/PriceTexts.h"

#include <algorithm>
#include <cmath>

CString FormatNumberText(int value, int priceType, int decimals, int precision)
{
    constexpr int DecimalType = 10, MostDecimals = 9, MostPlaces = 4;
    auto divisor = decimals >= 0 && decimals <= MostDecimals ? std::pow(10.0, decimals) : 1;
    CString text(FormatText("%.*f", std::clamp(precision, 0, MostPlaces), value / divisor));
    if (priceType != DecimalType)
        text.Replace('.', '*');
    return text;
}

void TrimPriceZeros(CString& text)
{
    auto point = text.Find('.');
    if (point < 0 || text.GetLength() - point - 1 <= 2)
        return;
    std::string_view digits(text);
    text = text.Left(text.GetLength() - (digits.ends_with("00") ? 2 : digits.ends_with('0') ? 1 : 0));
}
