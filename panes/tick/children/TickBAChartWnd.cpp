/*
 * The chart of buying against selling over one trading day, built on CSidesChartWnd. LoadPoints
 * picks and subscribes the data sets and starts a new BuySellSeries, which TakeTick then updates.
 * m_extent holds what the last layout was scaled to: as long as it still fits, a tick repaints a
 * strip, otherwise everything is laid out again. Points are placed by their time on the day's
 * axis, not by their index.
 */
#include "panes/tick/children/TickBAChartWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/quotes/QuoteSheetWnd.h"
#include "panes/tick/TickModeData.h"
#include "util/ColorSet.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTickBAChartWnd, CSidesChartWnd)

namespace {

constexpr int ColorDifferenceUp = 132, ColorDifferenceDown = 133;
constexpr int Parts = 5, DifferenceShare = 6; // of the chart's height, above and below the zero line

int ReadFirstClose(const CStockAttr& symbol, int tailMinutes)
{
    constexpr int Minute = 60;
    std::vector<TradeSection> sessions;
    GetTradeSections(&symbol, sessions);
    // The tail is added to the first close just where that is also the last one. A single session
    // ending at 48600 with a tail of 5 minutes gives 48600 + 300 = 48900; without sessions the
    // result is 0.
    return sessions.empty() ? 0 : sessions.front().end + (sessions.size() == 1 ? tailMinutes * Minute : 0);
}

// The closing trades need more room in an index.
int GetTailMinutes(const CStockAttr& symbol)
{
    return IsTypeAmong(symbol.GetSymbolType(), TypeMarketIndex, TypeSectorIndex, TypeEmergingIndex) ? 10 : 5;
}

}

void CTickBAChartWnd::OnDraw(CDC* dc)
{
    // Declared outside the condition so that it lives until the drawing is done; without a key
    // nothing is timed.
    std::optional<SlowStep> step;
    if (auto* key = GetStockKey())
        step.emplace(*key, "[%s]TickBAChartWnd OnDraw over elapse([%d]millisecs)!");
    CSidesChartWnd::OnDraw(dc);
}

void CTickBAChartWnd::LoadPoints(CStockKey& key)
{
    // The sets depend on the warrant choice, so a change of it has to come through here. IsFedBy
    // later checks corrections against the same sets.
    m_sets = BuySellSeries::ChooseSets(key.GetSymbolType(), ExcludesWarrants(key));
    for (int set : m_sets)
        Subscribe(set);
    m_series = BuySellSeries(m_sets, TimeAxis(key, GetTailMinutes(key)));
    m_series.Update(key);
}

void CTickBAChartWnd::TakeTick(CStockKey& key)
{
    SlowStep step(key, "[%s]TickBAChartWnd OnRwDataNotify over elapse([%d]millisecs)!");
    auto changed = m_series.Update(key);
    if (!changed)
        return;
    // A new top, a larger difference or a change of the last difference's sign alters scales,
    // labels or the legend's color, so a strip would not do.
    if (m_plot.IsEmpty() || CalcExtent() != m_extent)
        return Arrange();
    int reach = 2 * GetModeData()->GetLineWidth() + 1;
    CRect strip = m_plot.areas.chart;
    // Starts one point early because the segment leading to the changed point moves as well. With
    // a change at 40 and a line width of 2, the strip runs from point 39 less 5 pixels to the last
    // point plus 5.
    strip.left = PointToX(std::max(0, *changed - 1)) - reach;
    strip.right = PointToX(static_cast<int>(GetPoints().size()) - 1) + reach;
    strip.InflateRect(0, reach);
    Repaint(&strip);
}

bool CTickBAChartWnd::IsFedBy(const DataNotify& notify) const
{
    return notify.AsTickListChange()
        && std::ranges::any_of(m_sets, [&](int set) { return notify.ChangesAnySet({ set }); });
}

CTickBAChartWnd::Extent CTickBAChartWnd::CalcExtent() const
{
    // A last difference of zero, or no points at all, counts as not rising.
    return { CalcBuySellTop(m_series.GetLargestValue()), m_series.GetLargestDifference(),
        !GetPoints().empty() && GetPoints().back().difference > 0 };
}

std::vector<CSidesChartWnd::Entry> CTickBAChartWnd::GetEntries(const CStockKey& key) const
{
    constexpr UINT IndexNames = 40430, TradeNames = 40434, ContractNames = 40437;
    // The names of a group have consecutive ids in the order of the entries. For a market index
    // the difference is 40430 + 3, as the traded volume takes the third place; for futures it is
    // 40437 + 2.
    int type = key.GetSymbolType();
    UINT name = type == TypeMarketIndex              ? IndexNames
        : IsTypeAmong(type, TypeFutures, TypeOption) ? ContractNames
                                                     : TradeNames;
    std::vector<Entry> entries { { name, ColorUp, &SidesPoint::buying, ColorPlotUp },
        { name + 1, ColorDown, &SidesPoint::selling, ColorPlotDown } };
    if (type == TypeMarketIndex)
        entries.push_back({ name + 2, ColorPlotEven, &SidesPoint::traded, ColorPlotEven });
    int color = m_extent.isRising ? ColorDifferenceUp : ColorDifferenceDown;
    // Leaves lineColor at -1, so the base draws bars for it instead of a line.
    entries.push_back({ name + static_cast<UINT>(entries.size()), color, &SidesPoint::difference });
    return entries;
}

CSidesChartWnd::BarLook CTickBAChartWnd::GetBarLook() const
{
    return { 1, ColorDifferenceUp, ColorDifferenceDown };
}

int CTickBAChartWnd::GetFrequency() const
{
    return FreqTick;
}

bool CTickBAChartWnd::HasWarrants(int symbolType) const
{
    // Narrower than the base: sector and other indices get no buttons here, and their warrants are
    // not excluded.
    return symbolType == TypeMarketIndex;
}

int CTickBAChartWnd::GetStoredMarket(const CTickModeData& settings) const
{
    return settings.GetSubMarket();
}

void CTickBAChartWnd::StoreMarket(CTickModeData& settings, int market) const
{
    settings.SetSubMarket(market);
}

void CTickBAChartWnd::LayOut(CStockKey& key, const CRect& area)
{
    auto* font = GetFontRef(FontDigit, true);
    m_extent = CalcExtent();
    m_firstClose = ReadFirstClose(key, GetTailMinutes(key));
    int labelWidth = 0;
    std::vector<CString> texts;
    // The texts come before the areas, since the widest one sets the width of the label column.
    // With a top of 0 there is a single label.
    for (int part = 0; part <= (m_extent.top > 0 ? Parts : 0); ++part) {
        texts.push_back(FormatLabel(m_extent.top * part / Parts, m_extent.top / Parts));
        labelWidth = std::max<int>(labelWidth, font->CalcValueSizeCached(nullptr, texts.back()).cx);
    }
    auto areas = ChartAreas::Calc(
        { .bounds = area, .timeText = font->CalcTextSizeCached(nullptr, "00:00"), .labelWidth = labelWidth });
    if (areas.chart.IsRectEmpty())
        return;
    auto& chart = areas.chart;
    // A chart from 0 to 300 gives a half of 50, so the upper area ends at 250 and zero lies at
    // 249. The differences then span 199 to 299: rising bars overlap the upper area, falling ones
    // have the lower to themselves.
    int half = chart.Height() / DifferenceShare;
    areas.price.bottom = chart.bottom - half;
    int zero = areas.price.bottom - 1;
    // At least 1, here and for the top below, so that a scale never has an empty range before the
    // first trades.
    double difference = std::max(m_extent.difference, 1.0);
    m_rects = { areas.price, { chart.left, areas.price.bottom, chart.right, chart.bottom } };
    m_scales = { ValueScale({ 0, std::max(m_extent.top, 1.0) }, chart.top, zero),
        ValueScale({ -difference, difference }, zero - half, zero + half) };
    m_plot = DayPlot(
        { .bounds = area, .font = font, .family = ChartFamily::Module, .time = TimeAxis(key, GetTailMinutes(key)) },
        areas);
    m_timeLabels = m_plot.timeLabels;

    // Labels are placed from the bottom up, and one that comes closer than a text row to the last
    // placed is skipped. Starting a row below the area makes sure that the zero label gets its
    // place.
    int row = font->CalcTextSizeCached(nullptr, "0").cy + 1, free = areas.price.bottom + row;
    for (int part = 0; part < std::ssize(texts); ++part) {
        int y = m_scales[SidesArea].ToY(m_extent.top * part / Parts);
        if (free - y < row)
            continue;
        m_valueLabels.push_back({ texts[part], y, ColorPlain, -1, part > 0 && part < Parts && y > chart.top });
        free = y;
    }
}

int CTickBAChartWnd::PointToX(int point) const
{
    if (GetPoints().empty())
        return m_plot.areas.chart.left;
    // Indices outside the points are held to the first or last one, so callers may pass a neighbor
    // that does not exist.
    auto index = std::clamp<std::size_t>(static_cast<std::size_t>(std::max(point, 0)), 0, GetPoints().size() - 1);
    return m_plot.GetRequest().time.TimeToX(m_plot.areas.chart, GetPoints()[index].time);
}
