/*
 * Answers the drawing tools and the inspector from a chart's plot and its list of the day's
 * records, so that derived charts need to supply just these two. Records, times and values are
 * converted to pixels and back through the plot's scales. The plot is laid out by record or by
 * time, and the conversions of bars follow whichever its request names. While there is nothing to
 * show, the methods return an empty result or 0.
 */
#include "panes/tick/chart/ChartChild.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"

using namespace market;

IMPLEMENT_DYNAMIC(CChartChild, CToolChild)

void CChartChild::OnBarChosen(int bar)
{
    if (GetTickHost())
        GetTickHost()->ScrollChildren(bar);
}

// ---- Geometry -----------------------------------------------------------------------------------------------------

int CChartChild::GetAreaCount() const
{
    auto* plot = GetPlot();
    if (!plot)
        return 0;
    // An indicator makes it 3 even without volumes, because its area number is fixed at 2.
    // GetAreaInfo then returns nothing for an area whose rectangle is empty.
    return plot->GetRequest().hasIndicator ? 3 : plot->GetRequest().volume != VolumeLayout::None ? 2 : 1;
}

std::optional<AreaInfo> CChartChild::GetAreaInfo(int area) const
{
    auto* plot = GetPlot();
    if (!plot || area < PriceArea || area > IndicatorArea || (area == PriceArea && !plot->price))
        return {};
    auto& areas = plot->areas;
    CRect rect = area == PriceArea ? areas.price : area == VolumeArea ? areas.volume : areas.indicator;
    if (rect.IsRectEmpty())
        return {};
    return AreaInfo { rect, areas.labels, areas.timeAxis, FreqTick };
}

CString CChartChild::GetToolKey(int area) const
{
    return area >= PriceArea && area <= IndicatorArea ? CString(FormatText("%d", area + 1)) : CString();
}

BarSpan CChartChild::GetShownBars() const
{
    auto ticks = GetTickList();
    return ticks ? BarSpan { GetPlot()->ticks.first, ticks->GetTickCount() - 1 } : BarSpan();
}

// A record without a price stands on the last one before it.
std::optional<LogicPoint> CChartChild::GetBar(int bar) const
{
    auto ticks = GetTickList();
    if (!ticks || bar >= ticks->GetTickCount())
        return {};
    // If records 6 and 7 have no price and record 5 has 101, bar 7 gets its own index and time
    // with the price 101. A negative bar skips the loop, and so do records with no price before
    // them end here without a point.
    for (int priced = bar; priced >= 0; --priced) {
        if (double price = ticks->GetPrice(priced); price != INT_MIN)
            return LogicPoint { bar, price, ticks->GetKey().GetTradingDate(), ticks->GetTime(bar), price, price, price,
                price };
    }
    return {};
}

std::optional<int> CChartChild::FindBar(int date, int time) const
{
    auto ticks = GetTickList();
    // The list covers a single trading date, so a point from another day has no bar here, even if
    // its time would match.
    return ticks && date == ticks->GetKey().GetTradingDate() ? ticks->FindLastAtOrBefore(time) : std::nullopt;
}

int CChartChild::BarToX(int bar) const
{
    auto ticks = GetTickList();
    if (!ticks)
        return 0;
    auto& request = GetPlot()->GetRequest();
    // The lower bound is applied last, so that an empty list, with -1 as its last index, gives 0
    // and not -1.
    bar = std::max(0, std::min(bar, ticks->GetTickCount() - 1));
    // On a tick axis the record's index is its position; on a time axis the position is the offset
    // of its time, and records of the same time share an x.
    return GetPlot()->PositionToX(request.hasTickAxis ? bar : request.time.OffsetOf(ticks->GetTime(bar)));
}

int CChartChild::XToBar(int x) const
{
    auto* plot = GetPlot();
    if (!plot)
        return 0;
    if (plot->GetRequest().hasTickAxis)
        return plot->ticks.XToSlot(plot->areas.chart, x);
    // On a time axis pixels and records do not match one to one, so the nearest record is
    // searched; with none found the answer is 0.
    return GetTickList()->FindNearestToX(plot->GetDataRect(), x).value_or(0);
}

int CChartChild::ValueToY(int area, double value) const
{
    auto* plot = GetPlot();
    // YToValue has to pick its scale by the same test, or a point dragged in the volume area would
    // not return to its place.
    if (plot && area == VolumeArea)
        return plot->volume.VolumeToY(value);
    return plot && plot->price ? plot->price->PriceToY(value) : 0;
}

double CChartChild::YToValue(int area, int y) const
{
    auto* plot = GetPlot();
    if (plot && area == VolumeArea)
        return plot->volume.YToVolume(y);
    return plot && plot->price ? plot->price->YToPrice(y) : 0;
}

std::optional<double> CChartChild::GetLineValue(int area, int bar) const
{
    auto ticks = GetTickList();
    // A missing volume is a negative number, INT_MIN, and would pull a line far below the axis; it
    // counts as 0.
    if (ticks && area == VolumeArea)
        return std::max(0, ticks->GetVolume(bar));
    return CToolChild::GetLineValue(area, bar);
}

// ---- Texts --------------------------------------------------------------------------------------------------------

CString CChartChild::FormatAxisValue(int area, double value) const
{
    auto ticks = GetTickList();
    if (!ticks)
        return {};
    return area == VolumeArea ? FormatChartVolume(ticks->GetKey(), value)
                              : GetPlot()->FormatPriceLabel(ticks->GetKey(), value, true);
}

CString CChartChild::GetSymbolInfoText(int, const LogicPoint& point) const
{
    auto ticks = GetTickList();
    return ticks ? ticks->DescribeTrade(point.BarIndex) : CString();
}
