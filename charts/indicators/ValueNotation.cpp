/*
 * Decides how an indicator's numbers are written, and writes them. MakeNotation turns a format,
 * the symbol and the largest value in view into a style, factor, decimals and unit; the three
 * format methods then apply these to a value, an axis label or the cursor's place on the axis.
 * Some units depend on the largest value, so a notation has to be made anew when that changes.
 */
#include "charts/indicators/ValueNotation.h"

#include "charts/indicators/Calculation.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockAttr.h"
#include "libs/text/Texts.h"
#include "util/NumberTexts.h"

using enum market::SymbolType;

namespace {

using Style = ValueNotation::Style;

constexpr double TenThousandth = 1e-4;

CString FormatFixed(double value, int decimals)
{
    // Keeps a minus sign off zero: -0.004 at two decimals would print as -0.00.
    bool roundsToZero = std::abs(value) * std::pow(10.0, decimals) <= 0.5;
    return FormatText("%.*f", decimals, roundsToZero ? 0.0 : value);
}

int CountDecimals(double step)
{
    // A step of 0.25 prints as 0.25000000, is trimmed to 0.25 and counts two.
    CString text = FormatText("%.8f", step);
    TrimTrailingZeros(text);
    return CountDecimalPlaces(text);
}

CString Word(UINT id)
{
    return id ? GetString(id) : CString();
}

ValueNotation Counted(UINT unit, double factor = 1)
{
    return { .style = Style::Trimmed, .factor = factor, .unit = Word(unit), .isCounted = true };
}

ValueNotation InTenThousands(UINT unit)
{
    // The factor and the word go together: 250000 reads 25, with the word for ten thousand before
    // the unit.
    auto notation = Counted(unit, TenThousandth);
    notation.unit = Word(UnitTenThousand) + notation.unit;
    return notation;
}

bool IsChineseStock(const CStockAttr& symbol)
{
    int subType = symbol.GetSubType();
    return symbol.GetSymbolType() == TypeGeneralStock
        && (subType == 1 || (subType >= 101 && subType <= 103) || subType == 107);
}

// Lots of a stock, contracts, or the lots of a whole index.
ValueNotation MakeLots(const CStockAttr& symbol, UINT chineseUnit)
{
    int type = symbol.GetSymbolType();
    if (IsChineseStock(symbol))
        return { .style = Style::Abbreviated, .unit = Word(chineseUnit), .isCounted = true };
    if (market::IsExchangeIndex(type))
        return InTenThousands(UnitLots);
    if (type == TypeFutures || type == TypeOption)
        return Counted(UnitContracts);
    // Other types are counted without a unit.
    return Counted(type == TypeStock || type == TypeEmergingIndex || type == TypeEmergingStock ? UnitLots : 0);
}

// Money comes in units of 10,000.
ValueNotation MakeMoney(double largest)
{
    constexpr double Much = 1000;
    // Above 1000 the unit grows ten-thousandfold: 25000 reads as 2.5, while 1000 stays 1000. The
    // largest value in view decides, so the labels share one unit.
    return largest > Much ? Counted(UnitHundredMillion, TenThousandth) : Counted(UnitTenThousand);
}

ValueNotation MakePrice(const CStockAttr& symbol, bool isFine)
{
    int decimals = 0;
    symbol.FindSpread(1, &decimals);
    // A fine price takes an even count of decimals, at least two: 0 and 1 become 2, 3 becomes 4.
    // Other futures prices just get at least two.
    if (isFine || symbol.GetSymbolType() == TypeFutures)
        decimals = std::max(decimals + (isFine ? decimals % 2 : 0), 2);
    // Prices arrive scaled up: with a decimal point of 2, 10050 stands for 100.50.
    return { .factor = std::pow(10.0, -symbol.GetDecimalPt()), .decimals = decimals, .isPrice = true };
}

ValueNotation Choose(ValueFormat format, const CStockAttr& symbol, const NotationContext& context)
{
    int type = symbol.GetSymbolType();
    double priceScale = std::pow(10.0, symbol.GetDecimalPt());
    switch (format) {
    case ValueFormat::Whole:
        return { .decimals = 0, .isCounted = true };
    case ValueFormat::TwoDecimals:
        return {};
    case ValueFormat::FourDecimals:
        return { .decimals = 4 };
    case ValueFormat::Fraction:
    case ValueFormat::ImpliedFraction:
        // A value of 0.125 becomes 12.5. Only ImpliedFraction shows zero as no value.
        return { .factor = 100, .unit = Word(UnitPercent), .hidesZero = format == ValueFormat::ImpliedFraction };
    case ValueFormat::Price:
    case ValueFormat::FinePrice:
        return MakePrice(symbol, format == ValueFormat::FinePrice);
    case ValueFormat::BlockStatus: {
        auto notation = MakePrice(symbol, false);
        // Format takes the value as the id of a text, while labels and cursor go on as prices.
        notation.style = Style::Text;
        return notation;
    }
    case ValueFormat::Abbreviated:
        return { .style = Style::Abbreviated, .isCounted = true };
    case ValueFormat::Volume: {
        ValueNotation notation { .style = Style::Volume, .factor = context.volumeUnit, .isCounted = true };
        GetAmountUnitText(&symbol, context.largest * context.volumeUnit, notation.unit);
        return notation;
    }
    case ValueFormat::VolumePerPrice:
        // Scaled prices are priceScale times too large, so a quotient by them is multiplied and,
        // in the next case, a product is divided.
        return { .factor = priceScale * context.volumeUnit };
    case ValueFormat::VolumeTimesPrice:
        return { .style = Style::Abbreviated,
            .factor = (market::IsExchangeIndex(type) ? 1 / TenThousandth : 1) / priceScale };
    case ValueFormat::Holdings:
        return type == TypeMarketIndex ? Counted(UnitHundredMillion, TenThousandth) : MakeLots(symbol, UnitDollars);
    case ValueFormat::Lots:
        return MakeLots(symbol, UnitShares);
    case ValueFormat::Traded:
        return market::IsExchangeIndex(type) ? Counted(UnitHundredMillion, TenThousandth)
                                             : MakeLots(symbol, UnitShares);
    case ValueFormat::Orders:
        return market::IsExchangeIndex(type) && type != TypeMarketIndex ? Counted(UnitLots)
                                                                        : MakeLots(symbol, UnitShares);
    case ValueFormat::Money:
        return MakeMoney(context.largest);
    case ValueFormat::Filings:
        // Column 0 counts companies, column 1 persons, and column 2 is money.
        return context.column == 2 ? MakeMoney(context.largest) : Counted(context.column ? UnitPersons : UnitCompanies);
    }
    return {};
}

}

ValueNotation MakeNotation(ValueFormat format, const NotationContext& context)
{
    // Static, as the notation keeps a pointer to it. A given symbol must outlive the notation for
    // the same reason.
    static const CStockAttr Unknown;
    auto& symbol = context.symbol ? *context.symbol : Unknown;
    auto notation = Choose(format, symbol, context);
    notation.symbol = &symbol;
    notation.largest = context.largest;
    return notation;
}

CString ValueNotation::Format(double value) const
{
    if (value == TANoValue)
        return GetString(TextNoValue);
    if (hidesZero && value == 0)
        return GetString(texts::NoValue);
    CString text;
    switch (style) {
    case Style::Fixed:
        return FormatFixed(value * factor, decimals);
    case Style::Trimmed:
        // The function wants a divisor, so a factor of 0.0001 goes in as 10000.
        FormatDividedValue(value, 1 / factor, 0, 0, 0, text);
        break;
    case Style::Abbreviated:
        FormatAbbrevNumber(value * factor, text);
        break;
    case Style::Volume:
        FormatVolumeValue(symbol, value, largest, factor, text);
        break;
    case Style::Text:
        return GetString(static_cast<UINT>(value));
    }
    return text;
}

CString ValueNotation::FormatLabel(double value, double step) const
{
    CString text;
    if (style == Style::Abbreviated)
        return Format(value);
    if (style == Style::Volume)
        FormatVolumeAxisValue(symbol, value * factor, largest * factor, 0, step * factor, text);
    else
        FormatCompactAxisValue(
            value * factor, step * factor, text, CountDecimals(step * factor), largest * factor, 0, FALSE, isPrice);
    return text;
}

CString ValueNotation::FormatCursor(double value, double step) const
{
    if (style == Style::Abbreviated || style == Style::Volume)
        return Format(value);
    int labelDecimals = CountDecimals(step * factor);
    // A price never shows fewer decimals than the step between the labels needs.
    if (isPrice)
        return FormatFixed(value * factor, std::max(decimals, labelDecimals));
    // Plain counts are whole. Others get one decimal more than the labels: a scaled step of 0.5
    // gives two.
    return FormatFixed(value * factor, isCounted && factor == 1 ? 0 : labelDecimals + 1);
}
