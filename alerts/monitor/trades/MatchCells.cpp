/*
 * Formats one field of a trade as text with its colors, for the tables and the ticker alike.
 * MatchSymbol looks up what is known of a symbol once, in its constructor, so that formatting many
 * trades needs few further look-ups. FormatMatchCell picks the way for a field: prices, changes
 * and volumes get colors of their own, and fields that the trade doesn't have come from the
 * symbol's labels. Values that can't be shown become "--".
 */
#include "alerts/monitor/trades/MatchCells.h"

#include "libs/market/Exchanges.h"
#include "libs/market/Feed.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockSource.h"
#include "libs/symbols/SymbolTable.h"
#include "services/SpreadRuleTable.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "ui/grid/GridColors.h"
#include "ui/intraday/TimeAxis.h"
#include "util/NumberTexts.h"
#include "util/PriceTexts.h"

using namespace market;

namespace {

constexpr int MarketOrderPrice = 999999999;
constexpr UINT MarketOrderText = 64900;
const CString NoneText = "--";

// The order of the cases matters. Market orders carry a special number that must not be formatted
// as a price, and limits go before the comparison with the reference. With a reference of 100000
// and an upper limit of 110000, a price of 100500 is colored as up, while 110000 gets the limit's
// color and background.
MatchCell FormatPriceCell(const MatchSymbol& symbol, const RwTradeTS::Trade& trade, int price)
{
    if (price == MarketOrderPrice)
        return { .text = GetString(MarketOrderText), .color = ColorValue };
    if (price == -MarketOrderPrice || !symbol.IsValid(price))
        return { .text = NoneText };
    MatchCell cell { .text = symbol.FormatPrice(price), .color = ColorValue };
    // A limit of 0 must not mark a price of 0, hence the second condition.
    if (price == trade.upLimit && price >= 1)
        return { .text = cell.text, .color = ColorUpperLimit, .backColor = ColorUpperLimitBack };
    if (price == trade.downLimit && price >= 1)
        return { .text = cell.text, .color = ColorLowerLimit, .backColor = ColorLowerLimitBack };
    if (symbol.IsValid(trade.reference) && price != trade.reference)
        cell.color = price > trade.reference ? ColorUp : ColorDown;
    return cell;
}

int ColorOfTrend(int trend)
{
    return trend > 0 ? ColorUp : trend < 0 ? ColorDown : ColorPlain;
}

MatchCell FormatChangeCell(const MatchSymbol& symbol, const RwTradeTS::Trade& trade, bool isRatio)
{
    auto price = GetTradePrice(symbol, trade);
    // Either value being invalid leaves nothing to subtract. The cell then has trend 0, so no
    // triangle is drawn beside it.
    if (!symbol.IsValid(price) || !symbol.IsValid(trade.reference))
        return { .text = NoneText };
    auto change = price - trade.reference;
    // The trend is the whole difference, not just its sign. Callers should compare it with 0.
    MatchCell cell { .color = ColorOfTrend(change), .trend = change };
    if (!isRatio)
        cell.text = (change < 0 ? "-" : "") + symbol.FormatPrice(std::abs(change));
    else if (trade.reference != 0)
        cell.text = FormatText(change > 0 ? "+%.2f" : "%.2f", change * 100.0 / std::abs(trade.reference));
    else
        cell.text = NoneText;
    return cell;
}

// Volumes of indexes take the color from the price before, those of others from the side that traded.
int GetVolumeColor(const MatchSymbol& symbol, const RwTradeTS::Trade& trade)
{
    if (IsExchangeIndex(symbol.GetType()) || symbol.GetType() == TypeEmergingIndex) {
        // Without two positive prices there is no direction to tell, and the volume keeps the
        // neutral color.
        auto isKnown = trade.price > 0 && trade.previousPrice > 0;
        return !isKnown || trade.price == trade.previousPrice ? ColorValue
            : trade.price > trade.previousPrice               ? ColorUp
                                                              : ColorDown;
    }
    return trade.side == SideOuter ? ColorUp : trade.side == SideInner ? ColorDown : ColorValue;
}

}

MatchSymbol::MatchSymbol(const CString& id)
    : m_id(id)
    , m_code(CSymbolTableMgr::GetSymbolAndExchID(id).first)
{
    auto* hub = GetSymbolHub();
    // Without a hub the defaults stay: type 0, no decimals and a lot size of 1. The labels then
    // fall back to the code.
    if (!hub)
        return;
    // The type has to be read first, since it decides which field tells the shares per unit.
    hub->LookUpSymbolGetInt(FieldSymbolType, id, m_type);
    hub->LookUpSymbolGetInt(FieldSubType, id, m_subType);
    hub->LookUpSymbolGetInt(FieldExchange, id, m_exchange);
    hub->LookUpSymbolGetInt(FieldTableDecimals, id, m_decimals);
    hub->LookUpSymbolGetInt(FieldTableSpreadRule, id, m_spreadRule);
    auto unitField = m_type == TypeEmergingStock ? FieldEmergingUnit : FieldVolumeUnit;
    hub->LookUpSymbolGetValue(unitField, id, m_sharesPerUnit);
    // A unit of 0 or less is ignored, so that the lot size stays at least 1.
    if (long unit = 0; hub->LookUpSymbolGetValue(FieldTradingUnit, id, unit) && unit > 0)
        m_lotSize = static_cast<int>(unit);

    if (!stock_source::GetFeed())
        return;
    auto& exchanges = stock_source::GetFeed()->Exchanges();
    // An exchange that the feed doesn't list leaves the market empty, which is shown as "--".
    if (auto found = std::ranges::find(exchanges, m_exchange, &Exchange::id); found != exchanges.end())
        m_market = found->name;
}

CString MatchSymbol::GetLabel(int field) const
{
    CString name;
    if (field != FieldId && GetSymbolHub())
        GetSymbolHub()->LookUpSymbolGetString(field, m_id, name);
    // A name that is empty or "--" counts as no name, so that a row can still be recognized by its
    // code.
    return name.IsEmpty() || name == NoneText ? m_code : name;
}

int MatchSymbol::GetLotSize() const
{
    constexpr int RoundLot = 100;
    // American stocks trade in round lots of 100, whatever unit was looked up.
    return m_type == TypeGeneralStock && m_exchange == ExchangeUnitedStates ? RoundLot : m_lotSize;
}

CString MatchSymbol::FormatPrice(int price) const
{
    // The number of decimals shown can depend on the price itself through the spread rule, so it
    // is asked for anew with each price.
    auto shown
        = CSpreadRuleTable::GetInstance().GetShownDecimals(price, m_decimals, static_cast<int16_t>(m_spreadRule));
    return FormatNumberText(price, 10, m_decimals, shown);
}

CString MatchSymbol::FormatVolume(int volume, int oddVolume, int field) const
{
    constexpr int VolumeFormat = 30000;
    // Spot values have no volume of their own, so they show "--" even if the trade has a number.
    if (volume == NoValue || volume < 0
        || IsTypeAmong(m_type, TypeFuturesSpot, TypeOptionSpot, TypeForeignIndexSpot, TypeGeneralFuturesSpot))
        return NoneText;
    // Hong Kong stocks show no last volume unless the account has that exchange in real time. The
    // total volume isn't held back.
    if (field == FieldLastVolume && m_type == TypeGeneralStock && m_exchange == ExchangeHongKong
        && !AppValues().HasRealTimeExchange(ExchangeHongKong))
        return NoneText;
    if (m_type == TypeEmergingStock && m_sharesPerUnit > 0) {
        // With 1000 shares per unit, 3 units and 500 odd shares make 3.5. A negative odd volume
        // counts as 0, and the check above keeps the division from having a divisor of 0.
        auto units = volume + static_cast<double>(std::max(oddVolume, 0)) / static_cast<double>(m_sharesPerUnit);
        return FormatText(GetFractionalVolumeFormat(m_type, m_subType, FieldVolume, units), units);
    }
    CString text;
    // Stocks of TypeStock are passed on with a unit of 1 and the others with the looked-up lot
    // size. GetLotSize and its round lots aren't used here.
    auto unit = m_type == TypeStock ? 1 : m_lotSize;
    FormatVolumeText(m_id, m_type, m_subType, text, volume, field, VolumeFormat, unit);
    return text;
}

int GetTradePrice(const MatchSymbol& symbol, const RwTradeTS::Trade& trade)
{
    return symbol.GetType() == TypeCurrency ? trade.bid : trade.price;
}

MatchCell FormatMatchCell(const MatchSymbol& symbol, const RwTradeTS::Trade& trade, int field)
{
    switch (field) {
    case FieldTime:
        // The time is in seconds of the day, so 32400 is nine o'clock. A time of 0 counts as
        // unknown.
        return { .text = trade.time > 0 ? FormatClock(trade.time) : NoneText, .color = ColorValue };
    case FieldPrice:
        return FormatPriceCell(symbol, trade, GetTradePrice(symbol, trade));
    case FieldBid:
        return FormatPriceCell(symbol, trade, trade.bid);
    case FieldAsk:
        return FormatPriceCell(symbol, trade, trade.ask);
    case FieldChange:
    case FieldChangeRatio:
        // Both fields share the sum and the color and differ in the text alone.
        return FormatChangeCell(symbol, trade, field == FieldChangeRatio);
    case FieldLastVolume:
        return { .text = symbol.FormatVolume(trade.volume, trade.oddVolume, field),
            .color = GetVolumeColor(symbol, trade) };
    case FieldVolume:
        return { .text = symbol.FormatVolume(trade.totalVolume, trade.totalOddVolume, field), .color = ColorValue };
    case FieldExchange:
        return { .text = symbol.GetMarket().IsEmpty() ? NoneText : symbol.GetMarket() };
    // A field that isn't handled above is taken for a label, so an unknown one ends up as the
    // symbol's code.
    default:
        return { .text = symbol.GetLabel(field) };
    }
}
