/*
 * Turns one signal and a field number into the text and colors of a cell. FormatSignalCell chooses
 * a helper by the field; the helpers take prices and volumes from the signal itself and ask the
 * symbol hub for the day's limits, the symbol's type and its trading unit. If the hub has no
 * answer, a price keeps its plain trend color and a volume stays empty. Nothing is remembered
 * between calls.
 */
#include "alerts/signal/pane/SignalCells.h"

#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockAttr.h"
#include "services/StockMgr.h"
#include "ui/grid/GridColors.h"
#include "util/NumberTexts.h"
#include "util/Values.h"

namespace {

struct PriceLimits {
    // 0 means that no limit is known.
    long up = 0, down = 0;
};

// Only those of the signal's own day.
PriceLimits ReadLimits(const CSignalItem& item)
{
    PriceLimits limits;
    auto* hub = GetSymbolHub();
    long date = 0;
    if (!hub || !hub->LookUpSymbolGetValue(market::FieldTableLimitDate, item.symbol, date)
        || date != static_cast<long>(item.tradeDate))
        return limits;
    hub->LookUpSymbolGetValue(market::FieldTableUpLimit, item.symbol, limits.up);
    hub->LookUpSymbolGetValue(market::FieldTableDownLimit, item.symbol, limits.down);
    return limits;
}

int GetTrend(const CSignalItem& item)
{
    // Without a price or a reference there is no trend: a price of 0 against a reference of 5000
    // would otherwise look like a fall of 5000.
    return item.price == 0 || item.reference == 0 ? 0 : item.price - item.reference;
}

int GetTrendColor(int trend)
{
    return trend > 0 ? ColorUp : trend < 0 ? ColorDown : ColorValue;
}

SignalCell FormatPrice(const CSignalItem& item)
{
    SignalCell cell { .color = GetTrendColor(GetTrend(item)) };
    CStockAttr(item.symbol).GetPriceString(item.price, cell.text);
    // Has to come before the limits are compared: unknown limits are 0 too, and a missing price
    // would pass for the upper limit.
    if (item.price == 0)
        return cell;
    auto limits = ReadLimits(item);
    if (item.price == limits.up)
        return { .text = cell.text, .color = ColorUpperLimit, .backColor = ColorUpperLimitBack };
    if (item.price == limits.down)
        return { .text = cell.text, .color = ColorLowerLimit, .backColor = ColorLowerLimitBack };
    return cell;
}

SignalCell FormatChange(const CSignalItem& item, bool isRatio)
{
    auto trend = GetTrend(item);
    // The ratio keeps the color of the trend but gets no triangle. The dashes stay when there is
    // no reference to compare with.
    SignalCell cell { .text = "--", .color = GetTrendColor(trend), .trend = isRatio ? 0 : trend };
    if (item.reference == 0)
        return cell;
    constexpr int WithoutPercent = 2, TickDecimals = 1;
    CStockAttr stock(item.symbol);
    if (isRatio)
        stock.GetPriceChangeRatioString(item.price, item.reference, cell.text, WithoutPercent);
    else
        stock.GetPriceChangeString(item.price, item.reference, cell.text, TickDecimals);
    return cell;
}

CString FormatVolume(const CSignalItem& item, int volume, int field)
{
    constexpr int Unknown = -1;
    int type = 0, subType = 0;
    auto* hub = GetSymbolHub();
    // A volume of -1 gives an empty text, while 0 is formatted like any other number.
    if (volume == Unknown || !hub || !hub->LookUpSymbolGetInt(market::FieldSymbolType, item.symbol, type))
        return {};
    hub->LookUpSymbolGetInt(market::FieldSubType, item.symbol, subType);
    int unit = 1;
    if (item.market == market::ExchangeShanghai) // the others come as they are shown
        hub->LookUpSymbolGetInt(market::FieldTradingUnit, item.symbol, unit);
    CString text;
    FormatVolumeText(item.symbol, type, subType, text, volume, field, 0, unit);
    return text;
}

}

CString GetSignalSymbolTitle(const CSignalItem& item)
{
    return FormatSymbolTitle(item.symbol, {}, TRUE);
}

SignalCell FormatSignalCell(const CSignalItem& item, int field)
{
    constexpr char SoldAtBid = '1', BoughtAtAsk = '2';
    switch (field) {
    case SignalTime:
        return { .text = item.timeText };
    case SignalSymbol:
        return { .text = GetSignalSymbolTitle(item) };
    case SignalPrice:
        return FormatPrice(item);
    case SignalChange:
    case SignalChangeRatio:
        return FormatChange(item, field == SignalChangeRatio);
    case SignalVolume:
        // A side that is neither of the two leaves the volume in the neutral color.
        return { .text = FormatVolume(item, item.volume, market::FieldLastVolume),
            .color = item.side == SoldAtBid ? ColorDown
                : item.side == BoughtAtAsk  ? ColorUp
                                            : ColorValue };
    case SignalTotalVolume:
        return { .text = FormatVolume(item, item.totalVolume, market::FieldVolume) };
    // The message ends here as well and comes back empty, so the caller has to supply its text.
    default:
        return {};
    }
}
