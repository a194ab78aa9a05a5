/*
 * Charts one point per day, buying and selling in the upper half and their difference in the
 * lower, with labels where a month begins. LoadPoints sets up a key of its own for the page's
 * symbol and loads the series through it; later ticks update today's point, and a change of series
 * or history restarts the whole. LayOut places the plot first, since the number of days that fit
 * follows from the chart's width, and then scales both halves to the days shown.
 */
#include "panes/tick/children/TickOpenBAWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/DataSets.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/TickModeData.h"
#include "util/ColorSet.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTickOpenBAWnd, CSidesChartWnd)

namespace {

constexpr UINT BuyingId = 40441, SellingId = 40442, UnitId = 40444;

}

CTickOpenBAWnd::CTickOpenBAWnd() = default;
CTickOpenBAWnd::~CTickOpenBAWnd() = default;

bool CTickOpenBAWnd::IsSupported(int symbolType) const
{
    constexpr int Types[] = { 1, 2, 3, 4, 6, 9, 11, 16, 20, 23, 24 };
    return std::ranges::count(Types, symbolType) != 0;
}

void CTickOpenBAWnd::LoadPoints(CStockKey& key)
{
    CString symbol;
    key.GetID(symbol);
    m_key = std::make_unique<CTAStockKey>();
    m_key->Setup(symbol);
    m_key->UpdateQuote();
    Subscribe(SetOrderStatistics);
    m_orders.Load(*m_key, ExcludesWarrants(key));
}

void CTickOpenBAWnd::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    // The own key takes in the notification before it is asked whether the change concerns it.
    // Such a change makes the loaded points stale, so the chart starts over and the base class is
    // not called for it.
    if (m_key && GetShownKey()) {
        m_key->OnRwSDataNotify(notify);
        if ((notify.AsSeriesChange() || notify.AsHistoryChange()) && m_key->IsNotifyForMe(notify))
            return Restart();
    }
    CSidesChartWnd::OnRwDataNotify(notify, isForPaneSymbol);
}

void CTickOpenBAWnd::TakeTick(CStockKey& key)
{
    // Only a tick for which UpdateToday returns true costs a new layout.
    if (m_key && m_orders.UpdateToday(*m_key, ExcludesWarrants(key)))
        Arrange();
}

std::vector<CSidesChartWnd::Entry> CTickOpenBAWnd::GetEntries(const CStockKey&) const
{
    constexpr int ColorDifference = 34;
    return { { BuyingId, ColorUp, &SidesPoint::buying, ColorPlotUp },
        { SellingId, ColorDown, &SidesPoint::selling, ColorPlotDown },
        { texts::BidAskDifference, ColorDifference, &SidesPoint::difference } };
}

CString CTickOpenBAWnd::GetUnitLegend() const
{
    return GetString(UnitId) + " : " + GetUnit();
}

CString CTickOpenBAWnd::FormatBarTime(const LogicPoint& point) const
{
    // The date is a number in the form yyyymmdd: 20240315 / 10000 is 2024, 20240315 / 100 % 100 is
    // 3 and 20240315 % 100 is 15, which gives 2024/03/15.
    return FormatText("%04d/%02d/%02d", point.Date / 10000, point.Date / 100 % 100, point.Date % 100);
}

int CTickOpenBAWnd::GetFrequency() const
{
    return FreqDay;
}

int CTickOpenBAWnd::GetStoredMarket(const CTickModeData& settings) const
{
    return settings.GetOpenBAMarket();
}

void CTickOpenBAWnd::StoreMarket(CTickModeData& settings, int market) const
{
    settings.SetOpenBAMarket(market);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

int CTickOpenBAWnd::GetFirstShownPoint() const
{
    int count = static_cast<int>(GetPoints().size());
    // One slot stays free. With 10 slots and 30 points the first shown is 30 - 9 = 21, so the
    // newest nine appear; with 5 points it is 0. Without room for a day the result equals the
    // count, which means that no point is shown.
    return count - std::clamp(GetSlotCount() - 1, 0, count);
}

int CTickOpenBAWnd::PointToX(int point) const
{
    auto& chart = m_plot.areas.chart;
    // Multiplying before dividing spreads the pixels left over by whole slots: a chart 125 wide
    // has 10 slots, so the third shown day starts at 125 * 2 / 10 = 25 and its x is 25 + 1 + 3 =
    // 29 from the left edge. The lower bound of 1 prevents a division by zero in a chart narrower
    // than one slot.
    return chart.left + chart.Width() * (point - GetFirstShownPoint()) / std::max(1, GetSlotCount()) + 1 + DayWidth / 2;
}

void CTickOpenBAWnd::LayOut(CStockKey&, const CRect& area)
{
    constexpr int Margin = 2;
    auto* font = GetFontRef(FontDigit, true);
    auto place = [&](int labelWidth) {
        auto areas = ChartAreas::Calc({ .bounds = area,
            .timeText = font->CalcTextSizeCached(nullptr, "00:00"),
            .rightStrip = labelWidth + Margin });
        areas.price.bottom = areas.chart.CenterPoint().y;
        areas.labels = { areas.chart.right + Margin, areas.chart.top, area.right - Margin, areas.chart.bottom };
        m_plot = DayPlot({ .bounds = area, .font = font, .family = ChartFamily::Module }, areas);
    };
    // How many days fit depends on the labels, and these on the days: they get room for the largest of all.
    auto widest = OpeningExtent::Of(GetPoints());
    int labelWidth = 0;
    // The difference is measured as a negative number because its axis also runs below zero, where
    // the minus sign makes the label longer.
    for (double value : { widest.high, -widest.difference })
        labelWidth = std::max<int>(labelWidth, font->CalcValueSizeCached(nullptr, FormatVolume(value, 1)).cx);
    place(labelWidth);
    if (m_plot.IsEmpty())
        return;

    auto& areas = m_plot.areas;
    // From here on only the shown days count, so an old peak that has left the chart does not
    // flatten the bars. A first index equal to the number of points is still valid and gives an
    // empty span.
    auto shown = OpeningExtent::Of(GetPoints().subspan(static_cast<std::size_t>(GetFirstShownPoint())));
    m_rects = { areas.price, { areas.chart.left, areas.price.bottom, areas.chart.right, areas.chart.bottom } };
    m_scales = {};
    if (GetPoints().empty())
        return;
    int row = font->CalcTextSizeCached(nullptr, "0").cy + 1;
    LayOutOrders(shown, row);
    LayOutDifferences(shown.difference, row);
    LayOutMonths(*font);
}

void CTickOpenBAWnd::LayOutOrders(const OpeningExtent& extent, int row)
{
    auto& rect = m_rects[SidesArea];
    auto& scale = m_scales[SidesArea] = ValueScale({ extent.low, extent.high }, rect.top, rect.bottom - 1);
    double span = extent.high - extent.low;
    int lines = CountOrderLines(rect.Height(), row, span);
    // Neither end of the scale gets a label: from 0 to 400 with four lines they stand at 100, 200
    // and 300.
    for (int line = 1; line < lines; ++line) {
        double value = extent.low + line * span / lines;
        m_valueLabels.push_back({ FormatLabel(value, span / lines), scale.ToY(value), ColorPlain });
    }
}

// The outermost lines stand a third of a step inside the area, so that their labels fit.
void CTickOpenBAWnd::LayOutDifferences(double largest, int row)
{
    constexpr double Margin = 0.33;
    auto& rect = m_rects[DifferenceArea];
    int lines = CountDifferenceLines(rect.Height(), row, 2 * largest);
    // The step divides the whole span from -largest to largest. With a largest difference of 300
    // and five lines it is 600 / 4 = 150, and the scale ends at 300 + 0.33 * 150 = 349.5.
    double step = 2 * largest / std::max(1, lines - 1), end = largest + Margin * step;
    auto& scale = m_scales[DifferenceArea] = ValueScale({ -end, end }, rect.top, rect.bottom - 1);
    // Counting from the middle keeps a line on zero. The test for lines > 0 is needed because with
    // no lines the loop would still run once, for zero.
    for (int line = -(lines / 2); line <= lines / 2 && lines > 0; ++line)
        m_valueLabels.push_back({ FormatLabel(line * step, step), scale.ToY(line * step), ColorPlain });
}

void CTickOpenBAWnd::LayOutMonths(CFontRef& font)
{
    constexpr int DaysPerMonth = 100; // in yyyymmdd
    int free = m_plot.areas.chart.left;
    // Each day is compared with the one before it, so the first shown day never gets a label, even
    // if a month begins there.
    for (int index = GetFirstShownPoint() + 1; index < std::ssize(GetPoints()); ++index) {
        int date = GetPoints()[index].date;
        if (date / DaysPerMonth == GetPoints()[index - 1].date / DaysPerMonth)
            continue;
        CString text = FormatText("%04d/%02d", date / 10000, date / 100 % 100);
        int width = font.CalcValueSizeCached(nullptr, text).cx, x = PointToX(index), left = std::max(0, x - width / 2);
        // A month whose label would run into the previous one, or start left of the chart, keeps
        // its x but loses its text. The free position then stays as it was, so the next month can
        // still use the room.
        bool fits = left >= free;
        m_timeLabels.push_back({ fits ? text : CString(), x, left });
        free = fits ? left + width : free;
    }
}
