/*
 * Keeps a symbol's bars, the indicators computed from them, the view and the area scales in step.
 * New bars or parameters go through Calculate and then FitView, which loads missing history, tells
 * the indicators the shown span, finds the extremes and fits scales and time labels. Indexes count
 * from the oldest loaded bar, so loading older ones shifts the view and the inspected bar. Changes
 * in the data come back as a Repaint that names what to draw again.
 */
#include "charts/engine/TAObj.h"

#include "charts/engine/BarTexts.h"
#include "charts/engine/Periods.h"
#include "charts/indicators/SubBase.h"
#include "libs/controls/FontRef.h"
#include "libs/market/DataSets.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"
#include "util/ColorSet.h"

namespace {

constexpr char MainKey[] = "2";
constexpr int LeastLinesForTitles = 3;

}

// Both stand here because the header only declares CTASubBase, and a unique_ptr needs the whole
// type to delete it.
CTAObj::CTAObj() = default;
CTAObj::~CTAObj() = default;

// Skips sub charts without an indicator. Const methods can use it too, as a const unique_ptr
// doesn't make its target const.
template <class Visitor> void CTAObj::ForEachIndicator(Visitor visit) const
{
    for (auto* list : { &m_overlays, &m_subCharts }) {
        for (auto& indicator : *list) {
            if (indicator)
                visit(*indicator);
        }
    }
}

// ---- Set-up -------------------------------------------------------------------------------------------------------

bool CTAObj::LoadBars(CStockKey* key, int frequency)
{
    // Beyond one screen, enough bars are asked for that the indicators have their history at the
    // left edge.
    if (key)
        m_series.Load(*key, frequency, m_view.GetCapacity() + GetMaxHistoryBars());
    else
        m_series.Clear();
    m_inspected.reset();
    m_view.Reset(m_series.GetCount());
    Calculate();
    FitView();
    return m_series.GetCount() > 0;
}

void CTAObj::ReloadKeepView()
{
    auto* key = m_series.GetKey();
    if (!key)
        return;
    // Taken before Load replaces the bars. With 500 bars and 100 slots, 3 of them blank, the
    // greatest first is 403, so a view at 300 is 103 from it; if its first bar isn't found among
    // 510 reloaded ones, it goes to 413 - 103 = 310.
    int count = m_series.GetCount(), fromEnd = m_view.GetMaxFirst() - m_view.GetFirst();
    // A view of the newest bar keeps its distance from the end instead of its first bar, so it
    // goes on showing the newest.
    auto first = m_view.ShowsNewest() ? std::nullopt : GetBar(m_view.GetFirst());
    m_series.Load(*key, m_series.GetFrequency(), count);
    m_inspected.reset();
    m_view.Reset(m_series.GetCount());
    auto place = first ? FindBar(first->Date, first->Time) : std::nullopt;
    m_view.ScrollTo(place.value_or(m_view.GetFirst() - fromEnd));
    Calculate();
    FitView();
}

void CTAObj::BuildIndicators(std::span<const CTAIndexArgument> overlays, std::span<const CTAIndexArgument> subCharts)
{
    m_overlays.clear();
    m_subCharts.clear();
    for (auto& argument : overlays) {
        // Overlays are used without a null check elsewhere, so an argument that yields no
        // indicator leaves no entry.
        if (auto overlay = CreateIndicator(argument))
            m_overlays.push_back(std::move(overlay));
    }
    // A null entry stays, because area n belongs to entry n - 1 of this list.
    for (auto& argument : subCharts)
        m_subCharts.push_back(CreateIndicator(argument));
    Calculate();
    LayOutAreas();
}

void CTAObj::Arrange(const ChartLook& look, const ChartOptions& options, const ChartFrame& frame)
{
    m_look = look;
    m_options = options;
    m_frame = frame;
    LayOutAreas();
}

// With firstChanged above 0, earlier results stay and only the rest is computed; 0 means
// everything anew.
void CTAObj::Calculate(int firstChanged)
{
    IndicatorInput input { m_series.GetKey(), m_series.GetFrequency(), m_series.GetVolumeUnit(), m_series.GetBars() };
    ForEachIndicator([&](CTASubBase& indicator) {
        firstChanged > 0 ? indicator.CalculateFrom(input, firstChanged) : indicator.Calculate(input);
    });
}

int CTAObj::GetMaxHistoryBars() const
{
    int most = 0;
    ForEachIndicator([&](CTASubBase& indicator) { most = std::max(most, indicator.GetHistoryBars()); });
    return most;
}

// ---- Layout and scales --------------------------------------------------------------------------------------------

// The averages share a line, every other indicator has its own.
int CTAObj::CountTitleLines(int area) const
{
    if (!m_options.showsTitles)
        return 0;
    if (area > 0)
        return 1;
    // Three averages and one other overlay need 4 - 3 + 1 = 2 lines, or 1 with the average titles
    // off.
    auto averages
        = std::ranges::count_if(m_overlays, [](auto& overlay) { return overlay->GetID() < IndicatorAlligator; });
    return static_cast<int>(std::ssize(m_overlays) - averages) + (averages > 0 && m_options.showsAverageTitles);
}

void CTAObj::LayOutAreas()
{
    m_areas.assign(m_subCharts.size() + 1, {});
    int lineHeight = m_look.IsUsable() ? m_look.GetLineHeight() : 0;
    for (int index = 0; lineHeight > 0 && index < std::min(std::ssize(m_areas), std::ssize(m_frame.areas)); ++index) {
        auto& area = m_areas[index];
        area.rect = m_frame.areas[index];
        if (area.rect.IsRectEmpty())
            continue;
        int height = area.rect.Height(), room = std::max(height - 1 - CTASubBase::LowestArea, 0);
        // Titles take at most a third of the height and leave the body its least height: 120
        // pixels with lines of 14 give 120 / 14 / 3 = 2 lines at most, and 40 pixels give none.
        int lines = std::min({ CountTitleLines(index), height / lineHeight / LeastLinesForTitles, room / lineHeight });
        area.body = area.rect;
        area.body.DeflateRect(1, 1 + lines * lineHeight, 1, 0);
    }

    // The blank count and, below, showedNewest are read before SetBand, which may change the
    // capacity and with it both.
    int forward = 0, blank = m_view.GetBlankSlots();
    ForEachIndicator([&](CTASubBase& indicator) { forward = std::max(forward, indicator.GetForwardBars()); });
    bool showedNewest = m_view.ShowsNewest();
    m_view.SetBand(m_frame.plot.left, m_frame.plot.right, m_options.barWidth);
    // Indicators that reach past the newest bar get blank slots for it, up to a third of the view:
    // 26 bars ahead get 26 of 120 slots, but 20 of 60. A greater number in the options wins.
    m_view.SetBlankSlots(std::max(m_options.blankSlots, std::min(forward, m_view.GetCapacity() / 3)));
    if (m_view.GetBlankSlots() != blank)
        m_view.ScrollTo(showedNewest ? m_view.GetMaxFirst() : m_view.GetFirst());
    FitView();
}

// When this returns more than 0, the caller has to see to FitView: the bars have new indexes, and
// neither scales nor indicator views follow here.
int CTAObj::LoadOlder(int leastCount)
{
    int added = m_series.HasOlder() ? m_series.LoadOlder(leastCount) : 0;
    if (added == 0)
        return 0;
    // Asked before Prepend, which raises the bar count.
    bool fitted = m_view.ShowsAll();
    m_view.Prepend(added);
    if (fitted)
        m_view.ScrollTo(m_view.GetMaxFirst());
    if (m_inspected)
        *m_inspected += added;
    // All is computed anew, since the added bars shift every index and give the oldest values more
    // history.
    Calculate();
    return added;
}

void CTAObj::FitView()
{
    // The bar just left of the view shall have its full history too, hence the 1. With 50 bars of
    // history, 100 slots and a view from bar 10, 41 are lacking and 141 are asked for, a screen in
    // reserve.
    if (int lacking = GetMaxHistoryBars() + 1 - m_view.GetFirst(); lacking > 0)
        LoadOlder(lacking + m_view.GetCapacity());
    // Only now, as loading older bars has moved the first index.
    ForEachIndicator([&](CTASubBase& indicator) { indicator.SetView(m_view.GetFirst(), m_view.GetLast()); });
    m_extremes = FindExtremes();
    m_timeLabels.clear();
    if (!m_look.IsUsable())
        return;
    FitMainScale(false);
    for (int area = 1; area < GetAreaCount(); ++area)
        FitSubScale(area);
    m_timeLabels = LayOutTimeLabels(m_series.GetBars(), m_view, m_series.GetFrequency(), m_frame, m_look);
}

CTAObj::Extremes CTAObj::FindExtremes() const
{
    Extremes found;
    auto shown = m_view.GetShownBars();
    bool isLine = m_options.mainType == ChartCloseLine;
    // Of equal highs or lows the first bar is kept. Without bars, last is -1, the loop doesn't run
    // and the range stays empty.
    for (int index = shown.first; index <= shown.last; ++index) {
        auto& bar = m_series[index];
        if (int high = isLine ? bar.close : bar.high; high > found.prices.max)
            found.prices.max = high, found.highBar = index;
        if (int low = isLine ? bar.close : bar.low; low < found.prices.min)
            found.prices.min = low, found.lowBar = index;
    }
    return found;
}

// Whether the scale has changed. It stays while new prices fit, so that the chart doesn't breathe with every trade.
bool CTAObj::FitMainScale(bool keepsRange)
{
    auto& area = m_areas[0];
    auto range = m_extremes.prices;
    if (range.IsEmpty() || area.body.IsRectEmpty()) {
        area.scale = {};
        area.labels.clear();
        return false;
    }
    for (auto& overlay : m_overlays)
        range.Include(overlay->GetRange());
    // With a scale from 100 to 120, prices from 104 to 119 leave it alone, and one at 121 makes a
    // new one.
    if (keepsRange && range.min >= area.scale.GetRange().min && range.max <= area.scale.GetRange().max)
        return false;
    // A logarithm needs a positive minimum, or ValueScale would turn linear; half the lowest shown
    // price stands in, such as 40 for 80.
    if (m_options.isLogarithmic && range.min <= 0) // a band may reach below zero
        range.min = m_extremes.prices.min / 2;
    auto axis
        = LayOutPriceAxis(*m_series.GetKey(), range, area.body, m_options.isLogarithmic, m_look.digits->GetHeight());
    area.scale = axis.scale;
    area.labels = std::move(axis.labels);
    return true;
}

bool CTAObj::FitSubScale(int index)
{
    auto& area = m_areas[index];
    auto& indicator = m_subCharts[index - 1];
    if (!indicator || area.body.IsRectEmpty())
        return false;
    bool hasMoved = indicator->CalcScale(area.body, m_look.digits->GetHeight());
    area.scale = indicator->GetScale();
    area.labels = indicator->GetScaleLabels();
    return hasMoved;
}

// ---- Changes ------------------------------------------------------------------------------------------------------

CTAObj::Repaint CTAObj::AppendNewBars()
{
    auto change = m_series.Update();
    if (!change)
        return {};
    if (change->isWithdrawn) {
        ReloadKeepView();
        return { .isAll = true };
    }
    if (m_view.GetBarCount() == 0)
        m_view.Reset(m_series.GetCount());
    else
        m_view.Append(change->added, IsIntraday(m_series.GetFrequency()));
    Calculate(change->firstChanged);
    if (change->added == 0 && m_look.IsUsable())
        return FitLastBar();
    FitView();
    return { .isAll = true };
}

CTAObj::Repaint CTAObj::FitLastBar()
{
    ForEachIndicator([&](CTASubBase& indicator) { indicator.SetView(m_view.GetFirst(), m_view.GetLast()); });
    auto extremes = std::exchange(m_extremes, FindExtremes());
    auto redrawsLittle = [](auto& indicator) { return !indicator || indicator->RedrawsOnlyLastBar(); };
    // A line reaches back to the bar before.
    int newest = m_series.GetCount() - 1;
    // From the middle of the bar before to the end of the newest slot, widened by the line: with
    // 8-pixel slots at x 100 and 108 and a line of 1, that is 104 - 1 = 103 to 116 + 1 = 117.
    int left = m_view.BarToX(newest - 1) - m_options.lineWidth,
        right = m_view.SlotLeft(newest + 1) + m_options.lineWidth;

    Repaint repaint;
    for (int index = 0; index < GetAreaCount(); ++index) {
        // The fits stand first in their conditions because they also set the scale; behind an ||
        // they could be skipped.
        bool isWhole = index == 0 ? FitMainScale(true) || !std::ranges::all_of(m_overlays, redrawsLittle)
                || (m_options.showsHighLow && extremes != m_extremes)
                                  : FitSubScale(index) || !redrawsLittle(m_subCharts[index - 1]);
        auto& area = m_areas[index];
        auto add = [&](CRect rect) {
            if (!area.rect.IsRectEmpty() && !rect.IsRectEmpty())
                repaint.rects.push_back(rect);
        };
        CRect axis(m_frame.valueAxis.left, area.rect.top, m_frame.valueAxis.right, area.rect.bottom);
        if (isWhole) {
            add({ area.rect.left, area.rect.top, std::max(area.rect.right, axis.right), area.rect.bottom });
        } else if (m_view.ShowsNewest()) {
            add({ area.body.left, area.rect.top + 1, area.body.right, area.body.top });
            add(CRect(left, area.body.top, right, area.body.bottom) & area.body);
            add(index == 0 ? axis : CRect());
        }
    }
    return repaint;
}

CTAObj::Repaint CTAObj::OnDataNotify(const DataNotify& notify)
{
    auto* key = m_series.GetKey();
    if (!key || !key->IsNotifyForMe(notify))
        return {};
    switch (notify.GetKind()) {
    case RWS_SymbolChange:
    case RWS_SymbolTick:
        return AppendNewBars();
    case RWS_ExchChange:
    case RWS_ExchSymbolChage:
    case RWS_Sunrise:
    case RWS_SymbolTickListChange:
    case RWS_HistoryChange:
        ReloadKeepView();
        return { .isAll = true };
    case RWS_TechnicalDataChange:
        Calculate();
        FitView();
        return { .isAll = true };
    default:
        return {};
    }
}

bool CTAObj::ScrollTo(int first)
{
    // Only a move to older bars loads more. The wanted index moves along with them: with 50 bars
    // of history, 20 lacks 31, and if 80 arrive the same bar is then 100.
    if (int lacking = GetMaxHistoryBars() + 1 - first; lacking > 0 && first < m_view.GetFirst())
        first += LoadOlder(lacking);
    if (!m_view.ScrollTo(first))
        return false;
    FitView();
    return true;
}

bool CTAObj::ScrollBy(int bars)
{
    return ScrollTo(m_view.GetFirst() + bars);
}

void CTAObj::LoadBackTo(int date)
{
    int count = m_series.GetCount();
    // A round that brings no bars ends the loop as well, so a series that promises more but yields
    // nothing can't hold it forever.
    while (m_series.CanReachBackTo(date) && LoadOlder(0) > 0) { }
    if (m_series.GetCount() > count)
        FitView();
}

bool CTAObj::ScrollToBar(int bar)
{
    // A bar to the left becomes the first shown, one to the right the last: with 100 to 199 in
    // view, bar 210 scrolls by 11, to 111 to 210.
    bar = std::min(bar, m_series.GetCount() - 1);
    if (bar < m_view.GetFirst())
        return ScrollTo(bar);
    return bar > m_view.GetLast() && ScrollBy(bar - m_view.GetLast());
}

bool CTAObj::SetInspectedBar(std::optional<int> bar)
{
    // Compared by the bar in effect, not by the argument: bars out of view all stand for the last
    // shown, so moving between them is no change.
    int before = GetCurrentBar();
    m_inspected = bar;
    return GetCurrentBar() != before;
}

// ---- Texts --------------------------------------------------------------------------------------------------------

const CTASubBase* CTAObj::GetSubChart(int area) const
{
    return area >= 1 && area <= std::ssize(m_subCharts) ? m_subCharts[area - 1].get() : nullptr;
}

int CTAObj::GetCurrentBar() const
{
    auto shown = m_view.GetShownBars();
    return m_inspected && shown.Contains(*m_inspected) ? *m_inspected : shown.last;
}

std::vector<CRect> CTAObj::GetTitleRects() const
{
    std::vector<CRect> rects;
    for (auto& area : m_areas)
        rects.emplace_back(area.rect.left, area.rect.top, area.rect.right, area.body.top);
    return rects;
}

CString CTAObj::FormatPrice(double price) const
{
    auto* key = m_series.GetKey();
    return key ? ::FormatPrice(*key, price) : CString();
}

CString CTAObj::FormatVolume(double volume) const
{
    return BarTexts(m_series).FormatVolume(volume);
}

std::vector<CInspectItem> CTAObj::GetBarItems(int index) const
{
    if (index < 0 || index >= m_series.GetCount() || !m_look.colors)
        return {};
    return BarTexts(m_series).GetItems(m_series[index], m_series.GetReference(index), *m_look.colors);
}

std::vector<CInspectItem> CTAObj::GetIndicatorItems(int area, int bar) const
{
    std::vector<CInspectItem> items;
    if (bar < 0 || bar >= m_series.GetCount() || !m_look.colors)
        return items;
    auto append = [&](const std::vector<CInspectItem>& more) { items.insert(items.end(), more.begin(), more.end()); };
    if (auto* indicator = GetSubChart(area)) {
        append(indicator->GetTitleEntries(*m_look.colors));
        append(indicator->GetValueEntries(*m_look.colors, bar));
    } else if (area == 0) {
        for (auto& overlay : m_overlays)
            append(overlay->GetValueEntries(*m_look.colors, bar));
    }
    return items;
}

// ---- For the tools ------------------------------------------------------------------------------------------------

std::optional<AreaInfo> CTAObj::GetAreaInfo(int area) const
{
    if (area < 0 || area >= GetAreaCount() || GetArea(area).rect.IsRectEmpty())
        return {};
    auto& rect = GetArea(area).rect;
    CRect axis(m_frame.valueAxis.left, rect.top, m_frame.valueAxis.right, rect.bottom);
    return AreaInfo { rect, axis, m_frame.timeAxis, m_series.GetFrequency() };
}

CString CTAObj::GetToolKey(int area) const
{
    auto* indicator = GetSubChart(area);
    if (!indicator)
        return area == 0 ? MainKey : "";
    auto& [id, symbolType, text, params, showLines] = indicator->GetArgument();
    auto setup = indicator->GetSpec().setup;
    bool isToldByText = setup == IndicatorSetup::Symbol || setup == IndicatorSetup::Item;
    // The text is cut at its first comma, because NormalizeToolKey tells a full key by exactly
    // four commas.
    CString first = isToldByText ? text.SpanExcluding(",") : CString(FormatText("%d", params[0]));
    return FormatText("%d,%s,%d,%d,%d", id, first, params[1], params[2], area);
}

// A stored key has no area number, so that a figure follows its indicator.
int CTAObj::ParseToolKey(const CString& key) const
{
    if (int area = IChartGeometry::ParseToolKey(key); area >= 0)
        return area;
    // An empty key must not match a sub chart without indicator, whose own key is empty. Of two
    // sub charts with the same key the first is taken.
    for (int area = 1; area < GetAreaCount() && !key.IsEmpty(); ++area) {
        if (NormalizeToolKey(GetToolKey(area)).CompareNoCase(NormalizeToolKey(key)) == 0)
            return area;
    }
    return -1;
}

CString CTAObj::NormalizeToolKey(const CString& key) const
{
    // 5,9,3,3,2 becomes 5,9,3,3; a key with fewer commas passes unchanged, so a second pass does
    // no harm.
    return std::ranges::count(key.Std(), ',') == 4 ? key.Left(key.ReverseFind(',')) : key;
}

std::optional<LogicPoint> CTAObj::GetBar(int index) const
{
    if (index < 0 || index >= m_series.GetCount())
        return {};
    auto& bar = m_series[index];
    double close = bar.close;
    return LogicPoint { index, close, bar.date, bar.time, 1.0 * bar.open, 1.0 * bar.high, 1.0 * bar.low, close };
}

int CTAObj::ValueToY(int area, double value) const
{
    return area >= 0 && area < GetAreaCount() ? GetArea(area).scale.ToY(value) : 0;
}

double CTAObj::YToValue(int area, int y) const
{
    return area >= 0 && area < GetAreaCount() ? GetArea(area).scale.ToValue(y) : 0;
}

std::optional<double> CTAObj::GetLineValue(int area, int bar) const
{
    auto* indicator = GetSubChart(area);
    if (!indicator || indicator->GetLines().empty())
        return IChartGeometry::GetLineValue(area, bar);
    // The first line speaks for the indicator. Its marker for a missing value becomes nullopt, so
    // that callers don't reckon with it.
    double value = indicator->GetValue(bar, indicator->GetLines().front().column);
    return value == TANoValue ? std::nullopt : std::optional(value);
}

CString CTAObj::FormatAxisValue(int area, double value) const
{
    auto* indicator = GetSubChart(area);
    return indicator ? indicator->FormatCursorValue(value) : area == 0 ? FormatPrice(value) : CString();
}

CString CTAObj::FormatBarTime(const LogicPoint& point) const
{
    return FormatBarDate(m_series.GetFrequency(), point.Date, point.Time);
}

CString CTAObj::GetSymbolInfoText(int, const LogicPoint& point) const
{
    if (point.BarIndex < 0 || point.BarIndex >= m_series.GetCount())
        return {};
    return BarTexts(m_series).GetTip(m_series[point.BarIndex]);
}

std::vector<CInspectItem> CTAObj::GetInspectItems(int area, const LogicPoint& point) const
{
    auto items = GetBarItems(point.BarIndex);
    std::ranges::copy(GetIndicatorItems(area, point.BarIndex), std::back_inserter(items));
    return items;
}
