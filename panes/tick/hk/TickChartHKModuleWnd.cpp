/*
 * Picks what the chart of the Hong Kong page draws: it starts from the prices-only options, turns
 * the tick axis off and copies back just the direction, volume and benchmark settings from the
 * full set.
 */
#include "panes/tick/hk/TickChartHKModuleWnd.h"

#include "panes/tick/TickModeData.h"

IMPLEMENT_DYNCREATE(CTickChartHKModuleWnd, CTickChartWnd)

TickChartOptions CTickChartHKModuleWnd::GetChartOptions(CTickModeData& settings, CStockKey& key) const
{
    auto all = TickChartOptions::Read(settings, key);
    auto options = TickChartOptions::ReadPricesOnly(settings, key);
    options.family = ChartFamily::Module;
    options.hasTickAxis = false;
    options.showsDirection = all.showsDirection;
    options.volume = all.volume;
    options.isVolumeLogarithmic = all.isVolumeLogarithmic;
    options.benchmarks = all.benchmarks; // of either list, by their change
    return options;
}
