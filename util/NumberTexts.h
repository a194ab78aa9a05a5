#pragma once

#include "platform/text/string.h"

class CStockAttr;
class CStockKey;

// Numbers as users read them.

// A quantity as text in the symbol's own unit. The result, and `shown`, is the number read back from the text, divided by the
// unit: an axis that uses it agrees with its labels.
double FormatVolumeTextEx(const CString& symbol, int type, int subType, CString& text, double value, int field, int field13, int unit,
    double* shown = nullptr, BOOL indexThousands = FALSE);
inline void FormatVolumeText(const CString& symbol, int type, int subType, CString& text, double value, int field, int field13, int unit)
{
    FormatVolumeTextEx(symbol, type, subType, text, value, field, field13, unit);
}

void FormatNumberWithUnit(double value, CString& text, BOOL trim = FALSE); // 萬, 億
void FormatAbbrevNumber(double value, CString& text, BOOL = FALSE); // K, M, B, T
double ParseAbbrevNumber(const CString& text);
inline void ParseAbbrevNumber(const CString& text, double& value) { value = ParseAbbrevNumber(text); }
void FormatLargeNumber(double value, CString& text, int mode, BOOL twoDecimals);

CString FormatEmergingStockPrice(CStockKey* key, int field, double value);
void GetEmergingValueFormat(CString& format, CStockKey* key, int field, double value);
CString GetFractionalVolumeFormat(int type, int subType, int field, double value);

// An axis value with suffix M or K where it is long.
CString FormatCompactAxisValue(double value, double step, int decimals, BOOL noSuffix = FALSE);

void TrimTrailingZeros(CString& text); // keeps one digit
int CountDecimalPlaces(const CString& text);
void TruncateDecimals(CString& text, int decimals); // leaves texts with K or M alone
