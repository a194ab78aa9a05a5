/*
 * Turns the stored settings into the options of one chart, limited to what the symbol supports.
 * ReadPricesOnly fills in what the axis, the price line and its scale need; Read starts from that
 * and adds volume, indicator, benchmarks and marks. Options that the symbol or a tick axis rules
 * out are left or set to off.
 */
#include "panes/tick/chart/TickChartOptions.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/chart/ChartChoices.h"
#include "panes/tick/chart/IndicatorCatalog.h"
#include "panes/tick/TickModeData.h"

using namespace market;

namespace {

constexpr int WidestLine = 10, LinearVolume = 1;

bool HasVolume(const CStockAttr& symbol)
{
    return !IsTypeAmong(symbol.GetSymbolType(), TypeCurrency, TypeFuturesSpot, TypeOptionSpot, TypeForeignIndexSpot,
        TypeGeneralFuturesSpot);
}

VolumeLayout DecideVolumeLayout(const CTickModeData& settings, const CStockAttr& symbol)
{
    if (settings.GetVolume() == CTickModeData::VolumeNone || !HasVolume(symbol))
        return VolumeLayout::None;
    return settings.GetVolume() == CTickModeData::VolumeApart ? VolumeLayout::Apart : VolumeLayout::Inside;
}

PriceLine::Shape ChooseShape(int style)
{
    if (style == CTickModeData::StyleCloses || style == CTickModeData::StyleTicks)
        return PriceLine::Closes;
    // Styles that aren't named here, StyleSeconds among them, become a band.
    return style == CTickModeData::StyleStrokes ? PriceLine::Strokes : PriceLine::Band;
}

}

bool HasOddLotSession(const CStockAttr* symbol)
{
    constexpr int MostSessions = 4;
    // One session with an odd-lot time above 0 is enough; a null symbol skips the loop and gives
    // false.
    for (int session = 0; symbol && session < MostSessions; ++session) {
        if (symbol->GetOddTradeTime(session) > 0)
            return true;
    }
    return false;
}

TickChartOptions TickChartOptions::ReadPricesOnly(const CTickModeData& settings, CStockKey& key)
{
    TickChartOptions options;
    key.GetID(options.symbol);
    options.sessions = TimeAxis(key, TimeAxis::GetTailMinutes(key, settings.GetShowBenchmark()));
    options.minutes = SeriesSource::OfBars(key);
    options.hasTickAxis = settings.GetChart() == CTickModeData::StyleTicks;
    options.prefersSeconds = settings.GetChart() == CTickModeData::StyleSeconds;
    options.shape = ChooseShape(settings.GetChart());
    // Keeps the width from 1 to 10: a setting of 0 gives 1, and 15 gives 10.
    options.lineWidth = std::clamp(settings.GetLineWidth(), 1, WidestLine);
    options.scaleMode = settings.GetYScale();
    options.percent = std::max(1, settings.GetPercent());
    options.labelsPercents = settings.GetYLabel() == CTickModeData::LabelPercents;
    return options;
}

TickChartOptions TickChartOptions::Read(CTickModeData& settings, CStockKey& key)
{
    auto options = ReadPricesOnly(settings, key);
    options.showsDirection = settings.GetLineColor() == CTickModeData::LineByDirection;
    options.volume = DecideVolumeLayout(settings, key);
    options.isVolumeLogarithmic = settings.GetVolumeScale() != LinearVolume;
    // The lookup also accepts ids other than a record's own, so the record's id is stored instead
    // of the setting.
    if (auto* indicator = FindIntradayIndicator(settings.GetInd());
        indicator && settings.GetShowInd() && SupportsIndicator(key))
        options.indicator = indicator->id;
    if (auto* list = settings.GetBenchmarkList(settings.GetBenchmarkListIndex()); list && settings.GetShowBenchmark()) {
        options.benchmarks = list->GetCheckedSymbols();
        options.areBenchmarksAbsolute = list->GetKind() == CBenchList::Absolute;
    }
    options.showsStatus = true;
    options.showsCdp = settings.GetShowCDP() != 0;
    options.marksPrices = settings.GetShowMaxMinPrice() != 0;
    options.marksVolume = settings.GetShowMaxMinuteVol() && !options.hasTickAxis;
    // The average, the spread and the odd-lot values belong to minutes, so on a tick axis they
    // keep their defaults.
    if (options.hasTickAxis)
        return options;
    options.showsAverage = settings.GetShowAvgLine() != 0;
    options.showsSpread
        = settings.GetShowPriceDiff() && key.GetSymbolType() == TypeFutures && key.GetSubType() != SubTypeSpread;
    // 0 stands for no second price; the set is named only if the setting is on and the symbol has
    // an odd-lot session.
    options.otherPriceSet = settings.GetOddPrice() && HasOddLotSession(&key) ? SetOddLotBars : 0;
    options.showsOddDifference = settings.GetOddPriceDif() && HasOddLotSession(&key);
    return options;
}
