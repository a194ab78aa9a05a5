#pragma once

#include "platform/text/string.h"

class CStockAttr;
class CStockKey;

// Numbers as users read them.

// A quantity as text in the symbol's own unit. The result, and `shown`, is the number read back from the text, divided
// by the unit: an axis that uses it agrees with its labels.
double FormatVolumeTextEx(const CString& symbol, int type, int subType, CString& text, double value, int field,
    int field13, int unit, double* shown = nullptr, BOOL indexThousands = FALSE);
inline void FormatVolumeText(
    const CString& symbol, int type, int subType, CString& text, double value, int field, int field13, int unit)
{
    FormatVolumeTextEx(symbol, type, subType, text, value, field, field13, unit);
}
// A volume field as quote lists show it: lots at home, shares abroad, amounts for indexes. Nothing without a key.
// Plain figures have all their digits and no unit word.
void FormatFieldVolumeText(CStockKey* key, CString& text, double value, int field, bool isPlain = false);

void FormatNumberWithUnit(double value, CString& text, BOOL trim = FALSE); // 萬, 億
void FormatAbbrevNumber(double value, CString& text); // K, M, B, T
double ParseAbbrevNumber(const CString& text);
inline void ParseAbbrevNumber(const CString& text, double& value)
{
    value = ParseAbbrevNumber(text);
}
void FormatLargeNumber(double value, CString& text, int mode, BOOL twoDecimals);

CString FormatEmergingStockPrice(CStockKey* key, int field, double value);
void GetEmergingValueFormat(CString& format, CStockKey* key, int field, double value);
CString GetFractionalVolumeFormat(int type, int subType, int field, double value);

// ---- For charts. Without a symbol the text stays as it is.

// A volume without its unit word, as it reads beside the largest one of the chart; both in steps of `unit`.
void FormatUnitVolumeText(const CStockAttr* symbol, double volume, double largest, double unit, CString& text);
inline void FormatVolumeValue(const CStockAttr* symbol, double value, double axisMaximum, double unit, CString& text)
{
    FormatUnitVolumeText(symbol, value, axisMaximum, unit, text);
}
inline void FormatScaledVolume(const CStockAttr* symbol, double value, double factor, CString& text)
{
    FormatUnitVolumeText(symbol, value, value, factor, text);
}
// The word that belongs behind a volume which was formatted beside that largest one.
void GetAmountUnitText(const CStockAttr* symbol, double largest, CString& text);
// Labels of axes: all have the decimals of the step, and those of long numbers the suffix M or K.
void FormatVolumeAxisValue(
    const CStockAttr* symbol, double value, double maximum, double minimum, double step, CString& text);
void FormatDividedValue(double value, double divisor, double step, double maximum, double minimum, CString& text);
void FormatCompactAxisValue(double value, double step, CString& text, int decimals, double maximum, double minimum,
    BOOL hasExtraDecimal = FALSE, BOOL noSuffix = FALSE);

void TrimTrailingZeros(CString& text); // keeps one digit
int CountDecimalPlaces(const CString& text);
void TruncateDecimals(CString& text, int decimals); // leaves texts with K or M alone
