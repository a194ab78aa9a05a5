/*
 * Builds the inspector's rows for one tick, as far as the chart's options ask for them. An
 * ItemBuilder appends them to one list, so the order of its calls in BuildInspectorItems is the
 * order shown. The tick's time links the parts: minutes, benchmark trades and indicator items are
 * looked up by it. Without a valid time the lookups are skipped, so that values show as missing
 * and the indicator's rows are left out.
 */
#include "panes/tick/chart/TickChartItems.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/chart/ChartChild.h"
#include "panes/tick/chart/DayChart.h"
#include "util/ColorSet.h"

#include <cmath>

using namespace market;

namespace {

constexpr UINT ChangeId = 40001, LastVolumeId = 39005, MinuteTimeId = 39135, MinuteVolumeId = 39136, SpreadId = 63030,
               AverageId = 40006, IndicatorTimeId = 39133;
constexpr int Minute = 60;

// Made for one tick and used once. It keeps references to the chart and the colors, so both must
// outlive it. Members are initialized in the order of their declaration: m_time reads m_ticks and
// m_reference reads m_key, so these two have to stay ahead of them.
class ItemBuilder {
public:
    ItemBuilder(const DayChart& chart, const CColorSet& colors, int tick)
        : m_chart(chart)
        , m_colors(colors)
        , m_key(chart.GetKey())
        , m_ticks(chart.GetTicks())
        , m_tick(tick)
        , m_time(m_ticks.GetTime(tick))
        , m_reference(m_key.GetField(FieldReference))
        , m_isModule(chart.GetOptions().family == ChartFamily::Module)
    {
    }

    void AddTrade()
    {
        Add(texts::SymbolName, GetName(m_key));
        Add(texts::TradeTime, FormatClock(m_time));
        AddPrice(m_ticks, m_tick);
        int color = ChoosePriceColor(m_ticks.GetTickField(m_tick, FieldChange), 0);
        Add(ChangeId, OrMissing(m_ticks.GetTickFieldText(m_tick, FieldChange)), color);
        Add(texts::ChangeRatio, OrMissing(m_ticks.GetTickFieldText(m_tick, FieldChangeRatio)), color);
    }

    void AddVolumes()
    {
        auto volume = [this](int value, int field) { return FormatChartVolumeWithUnit(m_key, value, field); };
        // When trades are withheld, the last volume becomes dashes in the plain color, so that
        // neither its amount nor its side shows; the total below is still given.
        bool isWithheld = AreTradesWithheld(m_key);
        Add(LastVolumeId, OrMissing(isWithheld ? CString("--") : volume(m_ticks.GetVolume(m_tick), FieldLastVolume)),
            isWithheld ? ColorValue : ChooseVolumeColor());
        Add(texts::TotalVolume, OrMissing(volume(m_ticks.GetTickField(m_tick, FieldVolume), FieldVolume)));
        if (m_chart.GetOptions().hasTickAxis)
            return;
        // Rounds down to the minute: 32465, or 09:01:05, gives 32460. The lower limit of 1 keeps a
        // trade in the day's first minute apart from the 0 that is passed for no tick.
        Add(MinuteTimeId, FormatClock(HasTick() ? std::max(1, m_time / Minute * Minute) : 0));
        auto* minute = FindMinute(m_chart.GetSeries().GetMinutes());
        Add(MinuteVolumeId,
            minute ? (minute->volume > 0 && !m_isModule ? "+" : "")
                    + FormatChartVolumeWithUnit(m_key, static_cast<double>(minute->volume))
                   : GetMissing());
    }

    void AddDifferences()
    {
        auto& options = m_chart.GetOptions();
        auto& series = m_chart.GetSeries();
        // Slots hold whole numbers scaled by the key's decimals: with 2 of them a close of 125
        // reads 1.25, or -1.25 for the spread, whose sign is turned.
        auto difference = [this](const DaySlot* slot, int sign) {
            int decimals = m_key.GetDecimalPt();
            return slot ? CString(FormatText("%.*f", decimals, sign * slot->close / std::pow(10.0, decimals)))
                        : GetString(texts::NotAvailable);
        };
        if (options.showsSpread)
            Add(SpreadId, difference(FindMinute(series.GetDifferences()), -1));
        // The option alone decides whether the row appears; a minute without an odd-lot price
        // still gets one, marked as not available.
        if (auto* odd = FindOddMinute(series.GetOtherPrices()); options.otherPriceSet) {
            Add(texts::OddLotPrice, odd ? FormatPriceText(m_key, odd->close) : GetString(texts::NotAvailable),
                odd ? ChoosePriceColor(odd->close, m_key.GetField(FieldOddLotReference)) : ColorValue);
        }
        if (options.showsOddDifference)
            Add(texts::OddLotDifference, difference(FindOddMinute(series.GetDifferences()), 1));
    }

    void AddCursor(int area, double value)
    {
        // The cursor can stand between two prices or far outside them; clamping before the
        // rounding keeps the result within an int.
        int price = static_cast<int>(std::lround(std::clamp<double>(value, INT_MIN, INT_MAX)));
        if (area == CChartChild::VolumeArea)
            Add(texts::Cursor, FormatChartVolumeWithUnit(m_key, value));
        else if (m_chart.GetOptions().labelsPercents)
            Add(texts::Cursor, FormatChangeRatio(m_key, price, m_reference), ChoosePriceColor(price, m_reference));
        else
            Add(texts::Cursor, FormatPriceText(m_key, price), ChoosePriceColor(price, m_reference));
    }

    void AddAverage()
    {
        auto* average = FindMinute(m_chart.GetSeries().GetAverages());
        if (!average)
            return Add(AverageId, GetString(texts::NotAvailable));
        int decimals = 0;
        // FindSpread sets how many decimals are shown, while the key's own decimals set the
        // divisor. With a divisor of 100 and one decimal shown, 12346 reads 123.5.
        m_key.FindSpread(average->close, &decimals);
        Add(AverageId, FormatText("%.*f", decimals, average->close / std::pow(10.0, m_key.GetDecimalPt())),
            ChoosePriceColor(average->close, m_reference));
    }

    void AddBenchmark(const CTickChartBenchmark& benchmark)
    {
        TickList ticks(benchmark.GetKey(), m_chart.GetSeries().GetAxis());
        // A benchmark trades at times of its own, so its last trade up to the tick's time is
        // taken; without one, -1 stands for no tick.
        int tick = HasTick() ? ticks.FindLastAtOrBefore(m_time).value_or(-1) : -1;
        m_items.push_back({ GetString(texts::SymbolName), GetName(benchmark.GetKey()),
            m_colors.GetLevelColor(benchmark.GetNumber()) });
        AddPrice(ticks, tick);
        Add(texts::ChangeRatio, ticks.GetTickFieldText(tick, FieldChangeRatio),
            ChoosePriceColor(ticks.GetTickField(tick, FieldChange), 0));
    }

    void AddIndicator(const IndicatorLayer& layer, std::optional<double> cursor)
    {
        auto& indicator = layer.GetValues().GetIndicator();
        auto* item = HasTick() ? layer.GetValues().FindItemOfTrade(m_time) : nullptr;
        if (!item || indicator.lineStyle == IntradayIndicator::NoLine)
            return;
        Add(IndicatorTimeId, FormatClock(item->Time), ColorPlotEven);
        // Of a ratio, values 0 and 1 are named and formatted by its companion, and value 2 by the
        // ratio itself. The companion has to be in the catalog, because the pointer is used
        // without a test for null.
        auto& parts = indicator.IsRatio() ? *FindIntradayIndicator(indicator.companion) : indicator;
        for (std::size_t index = 0; index < item->Value.size(); ++index) {
            auto& owner = index < 2 ? parts : indicator;
            auto name = owner.GetLegendNames(m_key.GetSymbolType())[index];
            if (!name.IsEmpty())
                AddIndicatorValue(name, owner, index, item->Value[index], layer.GetLineColor(index));
        }
        if (cursor)
            Add(texts::Cursor, layer.GetTexts().FormatCursor(*cursor, true));
    }

    // Moves the list out, so the builder isn't to be used again afterwards.
    std::vector<CInspectItem> Take() { return std::move(m_items); }

private:
    static CString GetName(const CStockAttr& symbol)
    {
        CString name;
        symbol.GetName(name);
        return name;
    }

    // Whether values count as missing hinges on the tick's time, not on its index.
    bool HasTick() const { return IsValidTimeSeconds(m_time); }
    CString GetMissing() const { return m_isModule ? CString("--") : GetString(texts::NotAvailable); }
    CString OrMissing(const CString& text) const { return HasTick() ? text : GetMissing(); }
    void Add(UINT nameId, const CString& value, int color = ColorValue)
    {
        m_items.push_back({ GetString(nameId), value, m_colors.GetColor(color) });
    }

    void AddPrice(const TickList& ticks, int tick)
    {
        int price = ticks.GetPrice(tick);
        Add(texts::Traded, price == INT_MIN ? GetString(texts::NotAvailable) : FormatPriceText(ticks.GetKey(), price),
            ChoosePriceColor(price, ticks.GetKey().GetField(FieldReference)));
    }

    void AddIndicatorValue(
        const CString& name, const IntradayIndicator& owner, std::size_t index, double value, int color)
    {
        // For bars the color carries the sign: -350 shows as 350 in the down color. NoNumber has
        // to pass unchanged, because the value is compared with it again below.
        if (value != ::NoNumber && owner.lineStyle == IntradayIndicator::Bars) {
            color = value > 0 ? ColorPlotUp : value < 0 ? ColorPlotDown : ColorPlotEven;
            value = std::abs(value);
        }
        bool isTradedValue = owner.id == IndicatorMoneyFlow && index < 2;
        auto text
            = isTradedValue ? FormatChartVolumeWithUnit(m_key, value) : IndicatorTexts(owner, m_key).FormatItem(value);
        m_items.push_back(
            { name, value == ::NoNumber ? GetString(texts::NotAvailable) : text, m_colors.GetColor(color) });
    }

    int ChooseVolumeColor() const
    {
        // For these indexes the color compares the price with that of the tick before; for other
        // symbols it follows the side of the trade.
        if (IsExchangeIndex(m_key.GetSymbolType()) || m_key.GetSymbolType() == TypeEmergingIndex)
            return ChoosePriceColor(m_ticks.GetPrice(m_tick), m_ticks.GetPrice(m_tick - 1));
        int side = m_ticks.GetTickField(m_tick, FieldSide);
        return side == SideInner ? ColorDown : side == SideOuter ? ColorUp : ColorValue;
    }

    const DaySlot* FindMinute(DaySlots slots) const
    {
        return HasTick() ? FindMinuteOfTrade(slots, m_chart.GetSeries().GetAxis(), m_time) : nullptr;
    }

    // Odd lots come one by one, and are gathered at the start of their minute.
    const DaySlot* FindOddMinute(DaySlots slots) const
    {
        // Rounds the offset on the axis down to a full minute, so 125 seconds looks up the slot at
        // 120. A slot without a price counts as none.
        auto* slot
            = HasTick() ? FindSlot(slots, m_chart.GetSeries().GetAxis().OffsetOf(m_time) / Minute * Minute) : nullptr;
        return slot && slot->HasPrice() ? slot : nullptr;
    }

    const DayChart& m_chart;
    const CColorSet& m_colors;
    CStockKey& m_key;
    TickList m_ticks;
    int m_tick;
    int m_time;
    int m_reference;
    bool m_isModule;
    std::vector<CInspectItem> m_items;
};

}

std::vector<CInspectItem> BuildInspectorItems(
    const DayChart& chart, const CColorSet& colors, int tick, int area, double value)
{
    ItemBuilder builder(chart, colors, tick);
    builder.AddTrade();
    if (chart.GetOptions().volume != VolumeLayout::None)
        builder.AddVolumes();
    builder.AddDifferences();
    // In the indicator's area the value is on the indicator's scale, not that of prices or
    // volumes, so AddIndicator shows it instead.
    if (area != CChartChild::IndicatorArea)
        builder.AddCursor(area, value);
    if (chart.GetOptions().showsAverage)
        builder.AddAverage();
    for (auto& benchmark : chart.GetSeries().GetBenchmarks()) {
        if (benchmark.IsDrawn())
            builder.AddBenchmark(benchmark);
    }
    if (auto* indicator = chart.GetIndicator())
        builder.AddIndicator(*indicator, area == CChartChild::IndicatorArea ? std::optional(value) : std::nullopt);
    return builder.Take();
}
