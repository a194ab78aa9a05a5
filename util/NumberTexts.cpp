#include "util/NumberTexts.h"

#include "libs/market/FieldSet.h"
#include "libs/market/SymbolTypes.h"
#include "libs/program/Common.h"
#include "libs/quotes/FieldTraits.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradeVolume.h"
#include "util/Values.h"

#include <charconv>
#include <cmath>

using enum market::Field;
using enum market::SymbolType;

namespace {

constexpr double TenThousand = 1e4;
constexpr double HundredMillion = 1e8;

bool IsForeignType(int type)
{
    return type >= TypeGeneralIndex && type <= TypeCurrency;
}

bool IsCountedAbroad(int type, int subType)
{
    return (type == TypeGeneralIndex && subType != 1 && subType != 2 && subType != 101 && subType != 201)
        || (type == TypeGeneralStock && subType != 1);
}

const char* TenThousandSign()
{
    return IsTraditionChinese() ? "萬" : "万";
}
const char* HundredMillionSign()
{
    return IsTraditionChinese() ? "億" : "亿";
}

// The factor that the text leaves out.
double FormatAmount(double value, CString& text)
{
    // Values of index types count units of 10,000.
    if (std::abs(value) < TenThousand) {
        text.Format("%.0f%s", value, value == 0 ? "" : TenThousandSign());
        return 1;
    }
    text.Format("%.2f%s", value / TenThousand, HundredMillionSign());
    return TenThousand;
}

double FormatInSteps(double value, CString& text)
{
    if (std::abs(value) >= HundredMillion) {
        text.Format("%.2f%s", value / HundredMillion, HundredMillionSign());
        return HundredMillion;
    }
    if (std::abs(value) >= TenThousand) {
        text.Format("%.2f%s", value / TenThousand, TenThousandSign());
        return TenThousand;
    }
    text.Format("%.0f", value);
    return 1;
}

}

double FormatVolumeTextEx(const CString&, int type, int subType, CString& text, double value, int field, int, int unit,
    double* shown, BOOL indexThousands)
{
    auto report = [shown](double result) {
        if (shown)
            *shown = result;
        return result;
    };
    if (value == NoNumber || std::isnan(value)) {
        text = "--";
        return report(NoNumber);
    }
    auto quantity = value * (unit > 0 ? unit : 1);
    auto factor = 1.0;
    if (type == TypeEmergingStock) {
        auto format = GetFractionalVolumeFormat(type, subType, field, quantity);
        text.Format(format.IsEmpty() ? "%.0f" : format.GetString(), quantity);
    } else if (CountsMoney(type, subType) && indexThousands && std::abs(quantity) >= 10) {
        factor = TenThousand;
        text.Format("%.2f", quantity / factor);
    } else if (CountsMoney(type, subType))
        factor = FormatAmount(quantity, text);
    else if (IsForeignType(type))
        factor = FormatInSteps(quantity, text);
    else {
        // The everyday case: a whole number of shares or lots.
        quantity = std::nearbyint(quantity);
        char buffer[32];
        auto [end, error] = std::to_chars(buffer, std::end(buffer), quantity, std::chars_format::fixed, 0);
        text = std::string_view(buffer, static_cast<std::size_t>(end - buffer));
        return report(quantity / (unit > 0 ? unit : 1));
    }
    return report(std::atof(text) * factor / (unit > 0 ? unit : 1));
}

void FormatFieldVolumeText(CStockKey* key, CString& text, double value, int field, bool isPlain)
{
    if (!key)
        return;
    auto type = GetFieldTraits(field).rule == FieldRule::Counted ? 0 : key->GetSymbolType();
    auto unit = IsForeignType(type) ? key->GetField(FieldVolumeUnit) : 1;
    auto subType = key->GetSubType();
    if (isPlain && value != NoNumber && type != TypeEmergingStock)
        text.Format("%.0f", value * std::max(unit, 1) * (CountsMoney(type, subType) ? TenThousand : 1));
    else
        FormatVolumeText({}, type, subType, text, value, field, 0, unit);
}

void FormatNumberWithUnit(double value, CString& text, BOOL trim)
{
    struct {
        double from, divisor;
        const char* format;
    } constexpr steps[] = { { 1e10, 1e8, "%.0f%s" }, { 1e9, 1e8, "%.1f%s" }, { 1e8, 1e8, "%.2f%s" },
        { 1e6, 1e4, "%.0f%s" }, { 1e5, 1e4, "%.1f%s" }, { 1e4, 1e4, "%.2f%s" } };
    for (auto& step : steps) {
        if (std::abs(value) >= step.from) {
            text.Format(step.format, value / step.divisor,
                step.divisor == TenThousand ? TenThousandSign() : HundredMillionSign());
            return;
        }
    }
    text.Format(trim ? "%.2f" : "%.0f", value);
    if (trim)
        TrimTrailingZeros(text);
}

void FormatAbbrevNumber(double value, CString& text)
{
    struct {
        double from;
        const char* suffix;
    } constexpr steps[] = { { 1e12, "T" }, { 1e9, "B" }, { 1e6, "M" }, { 1e4, "K" } };
    for (auto& step : steps) {
        if (std::abs(value) < step.from)
            continue;
        auto divisor = step.suffix[0] == 'K' ? 1e3 : step.from;
        auto mantissa = value / divisor;
        text.Format("%.*f%s", std::abs(mantissa) < 10 ? 2 : std::abs(mantissa) < 100 ? 1 : 0, mantissa, step.suffix);
        return;
    }
    text.Format("%.0f", value);
}

double ParseAbbrevNumber(const CString& text)
{
    auto factor = text.Find('K') >= 0 ? 1e3 : text.Find('M') >= 0 ? 1e6 : 1;
    return std::atof(text) * factor;
}

void FormatLargeNumber(double value, CString& text, int mode, BOOL twoDecimals)
{
    if (std::abs(value) < 1e10)
        return FormatAbbrevNumber(value, text);
    auto isTrillion = std::abs(value) >= 1e12;
    text.Format(twoDecimals ? "%.2f" : "%.0f", value / (isTrillion ? 1e12 : 1e10));
    text += mode == 1 ? (isTrillion ? "兆" : HundredMillionSign()) : (isTrillion ? "MM" : "HM");
}

void GetEmergingValueFormat(CString& format, CStockKey* key, int field, double value)
{
    format.Empty();
    if (key && key->GetSymbolType() == TypeEmergingStock)
        key->GetEMGStockFormat(field, value, format);
}

CString FormatEmergingStockPrice(CStockKey* key, int field, double value)
{
    CString format, text;
    GetEmergingValueFormat(format, key, field, value);
    if (!format.IsEmpty())
        text.Format(format.GetString(), value);
    return text;
}

CString GetFractionalVolumeFormat(int type, int subType, int field, double value)
{
    static constexpr FieldSet Volumes { FieldPreviousVolume, Levels(FieldBidVolumes), Levels(FieldAskVolumes),
        FieldLastVolume, FieldVolume, FieldDepthBidVolume, FieldDepthAskVolume, FieldBestBidVolume, FieldBestAskVolume,
        FieldBidVolumeSum, FieldAskVolumeSum, FieldAverageDailyVolume, Levels(FieldEmergingBidLots),
        Levels(FieldEmergingAskLots) };
    if (type != TypeEmergingStock)
        return {};
    if (subType == market::SubTypeGoldSpot)
        return "%.0f";
    if (field == FieldExtraDecimal1 || field == FieldExtraDecimal2)
        return "%.2f";
    if (!Volumes.Has(field))
        return {};
    auto thousandths = std::llround(value * 1000) % 1000;
    return thousandths != 0 ? "%.3f" : "%.0f";
}

void FormatUnitVolumeText(const CStockAttr* symbol, double volume, double largest, double unit, CString& text)
{
    if (!symbol)
        return;
    auto type = symbol->GetSymbolType(), subType = symbol->GetSubType();
    auto quantity = volume * unit;
    if (volume == NoNumber || std::isnan(volume))
        text = "--";
    else if (IsCountedAbroad(type, subType))
        FormatAbbrevNumber(quantity, text);
    else if (type == TypeEmergingStock)
        FormatVolumeText({}, type, subType, text, quantity, FieldLastVolume, 0, 1);
    else if (CountsMoney(type, subType) && std::abs(largest * unit) >= TenThousand)
        text.Format("%.2f", quantity / TenThousand);
    else
        text.Format("%.0f", quantity);
}

void GetAmountUnitText(const CStockAttr* symbol, double largest, CString& text)
{
    text.Empty();
    if (!symbol || IsCountedAbroad(symbol->GetSymbolType(), symbol->GetSubType()))
        return;
    if (CountsMoney(symbol->GetSymbolType(), symbol->GetSubType()))
        text.LoadString(std::abs(largest) < TenThousand ? 41167 : 41062);
    else
        GetVolumeUnitText(symbol, largest, text);
}

void FormatVolumeAxisValue(
    const CStockAttr* symbol, double value, double maximum, double minimum, double step, CString& text)
{
    if (!symbol)
        return;
    auto largest = std::max(std::abs(maximum), std::abs(minimum));
    if (IsCountedAbroad(symbol->GetSymbolType(), symbol->GetSubType()))
        FormatAbbrevNumber(value, text);
    else
        FormatDividedValue(value,
            CountsMoney(symbol->GetSymbolType(), symbol->GetSubType()) && largest >= TenThousand ? TenThousand : 1,
            step, maximum, minimum, text);
}

void FormatDividedValue(double value, double divisor, double step, double maximum, double minimum, CString& text)
{
    if (divisor <= 0)
        divisor = 1;
    if (step > 0) {
        CString stepText = FormatText("%f", step / divisor);
        TrimTrailingZeros(stepText);
        auto decimals = CountDecimalPlaces(stepText);
        if (divisor <= 1)
            FormatCompactAxisValue(value, step, text, decimals, maximum, minimum);
        else
            text.Format("%.*f", decimals, value / divisor);
        return;
    }
    text.Format("%f", value / divisor);
    TrimTrailingZeros(text);
    if (text.Find('.') >= 0)
        text.Format("%.2f", value / divisor);
}

void FormatCompactAxisValue(double value, double step, CString& text, int decimals, double maximum, double minimum,
    BOOL hasExtraDecimal, BOOL noSuffix)
{
    constexpr double SevenDigits = 1e6, FiveDigits = 1e4;
    auto largest = std::max(std::abs(maximum), std::abs(minimum));
    auto divisor = 1.0;
    auto* suffix = "";
    if (value == 0) {
        text = "0";
        return;
    }
    if (!noSuffix && largest >= SevenDigits && step / 1e6 >= 1) {
        divisor = 1e6;
        suffix = "M";
    } else if (!noSuffix && largest >= FiveDigits && step / 1e3 >= 1) {
        divisor = 1e3;
        suffix = "K";
    }
    text.Format("%.*f%s", decimals + (hasExtraDecimal ? 1 : 0), value / divisor, suffix);
}

void TrimTrailingZeros(CString& text)
{
    if (text.Find('.') < 0)
        return;
    text.TrimRight('0');
    text.TrimRight('.');
    if (text.IsEmpty())
        text = "0";
}

int CountDecimalPlaces(const CString& text)
{
    auto point = text.Find('.');
    return point < 0 ? 0 : text.Mid(point + 1).SpanIncluding("0123456789").GetLength();
}

void TruncateDecimals(CString& text, int decimals)
{
    auto point = text.Find('.');
    if (point < 0 || text.FindOneOf("KM") >= 0)
        return;
    text = text.Left(decimals > 0 ? point + 1 + decimals : point);
}
