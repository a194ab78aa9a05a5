/*
 * Builds the texts that describe one trade of the odd-lot chart. BuildOddLotItems looks the trade
 * up by index in the chart's ticks and ends with the value under the cursor, AddBoardLotItems
 * appends the board lots' trade for a given time to such a list, and DescribeOddLot puts a trade
 * into a single text. Missing trades keep their rows and show a placeholder, so the number of rows
 * does not depend on them.
 */
#include "panes/tick/children/OddLotItems.h"

#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/chart/ChartChild.h"
#include "panes/tick/chart/DayChart.h"
#include "util/ColorSet.h"

#include <cmath>

using namespace market;

namespace {

constexpr UINT OddChangeId = 65144, OddRatioId = 65143, OddVolumeId = 65141, OddTotalId = 65142;
constexpr UINT DescriptionId = 65145;

CString GetName(const CStockAttr& symbol)
{
    CString name;
    symbol.GetName(name);
    return name;
}

CString FormatPriceOrDashes(const TickList& trades, int trade)
{
    int price = trades.GetPrice(trade);
    // INT_MIN marks a missing price and must not reach the formatter as a number.
    return price == INT_MIN ? CString("--") : FormatPriceText(trades.GetKey(), price);
}

int ChooseSideColor(int side)
{
    return side == SideInner ? ColorDown : side == SideOuter ? ColorUp : ColorValue;
}

CString FormatDifference(const CStockAttr& symbol, int difference)
{
    int decimals = symbol.GetDecimalPt();
    // The difference is an integer scaled by the symbol's decimals: -25 with two decimals becomes
    // -0.25.
    return difference == INT_MIN ? CString("--")
                                 : CString(FormatText("%.*f", decimals, difference / std::pow(10.0, decimals)));
}

}

CString FormatOddLots(CStockKey& key, double shares, int field)
{
    auto text = FormatChartVolume(key, shares, field);
    // An empty volume stays empty, so the unit never stands alone.
    return text.IsEmpty() ? text : text + GetString(texts::Shares);
}

std::vector<CInspectItem> BuildOddLotItems(
    const DayChart& chart, const CColorSet& colors, int trade, int area, double value)
{
    auto& key = chart.GetKey();
    auto trades = chart.GetTicks();
    bool exists = trade >= 0 && trade < trades.GetTickCount();
    std::vector<CInspectItem> items;
    // The text is formed before this is called, so the trade's fields are also asked for when
    // exists is false; only then is the result replaced.
    auto add = [&](UINT nameId, const CString& text, int color = ColorValue) {
        items.push_back({ GetString(nameId), exists ? text : GetString(texts::NotAvailable), colors.GetColor(color) });
    };
    auto volume = [&](int field) { return FormatOddLots(key, trades.GetTickField(trade, field), field); };

    items.push_back({ GetString(texts::SymbolName), GetName(key), colors.GetColor(ColorValue) });
    items.push_back({ GetString(texts::TradeTime), FormatClock(trades.GetTime(trade)), colors.GetColor(ColorValue) });
    add(texts::OddLotPrice, FormatPriceOrDashes(trades, trade));
    int changeColor = ChoosePriceColor(trades.GetTickField(trade, FieldOddLotChange), 0);
    add(OddChangeId, trades.GetTickFieldText(trade, FieldOddLotChange), changeColor);
    add(OddRatioId, trades.GetTickFieldText(trade, FieldOddLotChangeRatio), changeColor);
    add(OddVolumeId, volume(FieldLastVolume), ChooseSideColor(trades.GetTickField(trade, FieldSide)));
    add(OddTotalId, volume(FieldVolume));
    if (chart.GetOptions().showsOddDifference) {
        TickList differences(key, chart.GetSeries().GetAxis(), SetOddLotDifferences);
        // The count up to the trade's time, less one, is the index of the last difference known by
        // then: a count of 4 gives 3.
        int index = differences.CountUpTo(trades.GetTime(trade)) - 1;
        add(texts::OddLotDifference, FormatDifference(key, differences.GetTickField(index, FieldBasis)));
    }
    if (area == CChartChild::VolumeArea)
        add(texts::Cursor, FormatOddLots(key, value, FieldLastVolume));
    else {
        // Clamping comes before rounding, because a cursor value outside the int range could not
        // be converted.
        int price = static_cast<int>(std::lround(std::clamp<double>(value, INT_MIN, INT_MAX)));
        int reference = key.GetField(FieldReference);
        add(texts::Cursor,
            chart.GetOptions().labelsPercents ? FormatChangeRatio(key, price, reference) : FormatPriceText(key, price),
            ChoosePriceColor(price, reference));
    }
    return items;
}

void AddBoardLotItems(std::vector<CInspectItem>& items, const TickList& boardLots, const CColorSet& colors, int time)
{
    // Without a trade by that time, last becomes -1 and the three rows show dashes instead of
    // their texts.
    auto tick = boardLots.FindLastAtOrBefore(time);
    auto add = [&](UINT nameId, const CString& text, int color = ColorValue) {
        items.push_back({ GetString(nameId), tick ? text : CString("--"), colors.GetColor(color) });
    };
    int last = tick.value_or(-1), reference = boardLots.GetKey().GetField(FieldReference);
    add(texts::Time, FormatClock(boardLots.GetTime(last)));
    add(texts::Traded, FormatPriceOrDashes(boardLots, last), ChoosePriceColor(boardLots.GetPrice(last), reference));
    add(texts::ChangeRatio, boardLots.GetTickFieldText(last, FieldChangeRatio),
        ChoosePriceColor(boardLots.GetTickField(last, FieldChange), 0));
}

CString DescribeOddLot(const TickList& trades, int trade)
{
    auto& key = trades.GetKey();
    auto quote = [&](int field) { return FormatPriceText(key, key.GetField(field)); };
    // Negative readings count as 0. Unlike FormatOddLots, this adds no unit.
    auto volume
        = [&](int field) { return FormatChartVolume(key, std::max(0, trades.GetTickField(trade, field)), field); };
    CString text;
    // The order of the arguments has to match the placeholders of the format string. Open, high,
    // low and reference are the symbol's present values, not those at the time of the trade.
    text.Format(DescriptionId, GetName(key), FormatClock(trades.GetTime(trade)), FormatPriceOrDashes(trades, trade),
        volume(FieldLastVolume), quote(FieldOpen), quote(FieldHigh), quote(FieldLow), quote(FieldReference),
        volume(FieldVolume));
    return text;
}
