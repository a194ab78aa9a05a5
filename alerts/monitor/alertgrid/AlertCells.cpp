/*
 * Turns one alert hit and its symbol into the text, colour and trend of a grid cell, and into a
 * key to sort by. Format() picks the cell by column code: some columns are formatted here, the
 * others go to FormatMatchCell() once GetTrade() has recast the hit as a trade. MakeSortKey()
 * starts from the same formatted cell, so whatever shows as empty or as a dash gets the default
 * key.
 */
#include "alerts/monitor/alertgrid/AlertCells.h"

#include "alerts/monitor/MonitorColumns.h"
#include "libs/market/Fields.h"
#include "libs/market/FieldSet.h"
#include "libs/market/SymbolTypes.h"
#include "shell/AppValues.h"
#include "util/NumberTexts.h"

#include <cmath>

using namespace market;

namespace {

constexpr int AsDelivered = 4; // a kind of volume: in trading units already
constexpr double MarketOrder = 999999999;
const CString None = "--";

// Splits the digits: 93005 gives 9, 30 and 5, shown as 09:30:05. Zero counts as no time, so
// midnight shows the dash too.
MatchCell FormatClockCell(int hhmmss)
{
    if (hhmmss <= 0)
        return { .text = None };
    return { .text = FormatText("%02d:%02d:%02d", hhmmss / 10000, hhmmss / 100 % 100, hhmmss % 100),
        .color = ColorValue };
}

int ColorOf(double change)
{
    return change > 0 ? ColorUp : change < 0 ? ColorDown : ColorPlain;
}

int SecondsOf(int hhmmss)
{
    return hhmmss / 10000 * 3600 + hhmmss / 100 % 100 * 60 + hhmmss % 100;
}

MatchCell TextCell(const CString& text, int color = ColorPlain)
{
    return { .text = text, .color = color };
}

}

bool IsAlertTextColumn(int field)
{
    return IsSymbolLabelField(field) || field == FieldExchange || field == ColumnAlertName || field == ColumnDirection
        || field == ColumnMessage || field == ColumnSource;
}

// The hit in the units of a trade, for the columns that both have.
RwTradeTS::Trade AlertCellMaker::GetTrade() const
{
    // Prices become whole numbers: with 2 decimals, 0.29 becomes 29. Rounding is needed because
    // 0.29 * 100 lies just below 29, and a cast alone would give 28.
    auto toPrice = [scale = std::pow(10.0, symbol.GetDecimals())](double value) {
        // Kept unscaled and with its sign: times 100 it would exceed INT_MAX and end up as
        // INT_MIN, like a missing number.
        if (std::abs(value) == MarketOrder)
            return static_cast<int>(value);
        auto price = std::round(value * scale);
        return value != NoNumber && std::abs(price) < INT_MAX ? static_cast<int>(price) : INT_MIN;
    };
    return { .reference = toPrice(hit.preClose),
        .price = toPrice(hit.price),
        .bid = toPrice(hit.bid),
        .ask = toPrice(hit.ask),
        .upLimit = toPrice(hit.upLimit),
        .downLimit = toPrice(hit.downLimit),
        .time = SecondsOf(hit.triggerTime) };
}

MatchCell AlertCellMaker::FormatChange(double change) const
{
    if (change == NoNumber)
        return { .text = None };
    auto decimals = symbol.GetType() != TypeEmergingStock ? symbol.GetDecimals()
        : symbol.GetSubType() == SubTypeGoldSpot          ? 0
                                                          : 2;
    // Colour and trend follow the unrounded change, so 0.004 shown as 0.00 still counts as up.
    return { .text = FormatText("%.*f", decimals, change),
        .color = ColorOf(change),
        .trend = ColorOf(change) == ColorPlain ? 0
            : change > 0                       ? 1
                                               : -1 };
}

CString AlertCellMaker::FormatVolume(double volume) const
{
    constexpr double Thousand = 1000, Million = 1'000'000, LeastShortened = 10'000;
    if (volume < 0)
        return None;
    if (symbol.GetType() == TypeEmergingStock)
        return FormatText(
            GetFractionalVolumeFormat(TypeEmergingStock, symbol.GetSubType(), FieldVolume, volume), volume);
    if (volume >= Million)
        return FormatText("%.0fM", volume / Million);
    // 12000 gives 12K and 12500 gives 12.5K, while 9999 is still written in full.
    if (volume >= LeastShortened)
        return FormatText(std::fmod(volume, Thousand) == 0 ? "%.0fK" : "%.1fK", volume / Thousand);
    return FormatText("%.0f", volume);
}

double AlertCellMaker::GetTickVolume() const
{
    // Without a period the volume counts shares, unless its kind says otherwise: 5000 with a lot
    // size of 1000 gives 5. A negative volume passes unchanged, and FormatVolume() makes it a
    // dash.
    auto isInShares = hit.periodText.IsEmpty() && hit.volKind != AsDelivered && hit.vol >= 0;
    return isInShares ? hit.vol / symbol.GetLotSize() : hit.vol;
}

MatchCell AlertCellMaker::Format(int field) const
{
    auto hasPeriod = !hit.periodText.IsEmpty();
    auto directionColor = hit.direction == AlertBull ? ColorUp : hit.direction == AlertBear ? ColorDown : ColorValue;
    switch (field) {
    case FieldTime:
        return FormatClockCell(hit.triggerTime);
    case ColumnDataTime:
        return FormatClockCell(hit.time);
    case FieldChange: {
        auto trade = GetTrade();
        if (!symbol.IsValid(trade.price) || !symbol.IsValid(trade.reference))
            return { .text = None };
        // The difference is taken between whole numbers and then scaled back: 1050 less 1000 at 2
        // decimals is 0.50.
        return FormatChange((trade.price - trade.reference) / std::pow(10.0, symbol.GetDecimals()));
    }
    case FieldLastVolume:
        return TextCell(FormatVolume(GetTickVolume()));
    case FieldVolume:
        return TextCell(FormatVolume(hit.totalVol));
    case ColumnAlertName:
        return TextCell(hit.alertName, directionColor);
    case ColumnAlertCount:
        return TextCell(FormatText("%d", triggerCount));
    case ColumnDirection:
        return TextCell(hit.bsType, directionColor);
    case ColumnPeriodVolume: {
        bool isWhole = symbol.GetType() == TypeEmergingStock;
        if (!hasPeriod || hit.periodVol < 0)
            return TextCell(None);
        return TextCell(
            isWhole ? FormatText("%.0f", hit.periodVol) : FormatVolume(hit.periodVol / symbol.GetLotSize()));
    }
    case ColumnPeriodChange:
        return hasPeriod ? FormatChange(hit.periodChange) : TextCell(None);
    case ColumnPeriodChangeRatio:
        // The ratio is a fraction shown in percent: 0.0125 gives 1.25.
        return hasPeriod && hit.periodRatio != NoNumber
            ? TextCell(FormatText("%.2f", hit.periodRatio * 100), ColorOf(hit.periodRatio))
            : TextCell(None);
    case ColumnMessage:
        return TextCell(hit.message);
    case ColumnSource:
        return TextCell(hit.source);
    case FieldPrice: {
        auto cell = FormatMatchCell(symbol, GetTrade(), field);
        // The dash must stay bare, since MakeSortKey() recognises an absent price by comparing
        // with it.
        if (cell.text != None)
            cell.text += hit.priceMark;
        return cell;
    }
    default:
        return FormatMatchCell(symbol, GetTrade(), field);
    }
}

AlertSortKey AlertCellMaker::MakeSortKey(int field) const
{
    // Placing the date above the six digits of the time orders hits across days. As a double it
    // also keeps the product out of int, which an eight-digit date would overflow.
    constexpr double OneDay = 1'000'000; // of hhmmss
    auto number = [](double value, bool hasValue = true) { return AlertSortKey { hasValue, value }; };
    auto cell = Format(field);
    if (cell.text.IsEmpty() || cell.text == None)
        return {};
    switch (field) {
    case FieldTime:
        return number(hit.triggerDate * OneDay + hit.triggerTime);
    case ColumnDataTime:
        return number(hit.date * OneDay + hit.time);
    // The volume itself, not its text: 12.5K would be read as 12.5 and sort below 9999.
    case FieldLastVolume:
        return number(GetTickVolume());
    case FieldVolume:
        return number(hit.totalVol);
    case ColumnPeriodVolume:
        return number(hit.periodVol);
    case FieldBid:
    case FieldAsk: // a market order has no price
        return number(std::atof(cell.text), std::abs(field == FieldBid ? hit.bid : hit.ask) != MarketOrder);
    default:
        // atof() stops where the number ends, so a mark behind a price is ignored unless it
        // continues the digits.
        return IsAlertTextColumn(field) ? AlertSortKey { true, 0, cell.text } : number(std::atof(cell.text));
    }
}
