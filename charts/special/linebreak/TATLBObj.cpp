/*
 * Turns the bars of one symbol into line-break boxes and lays them out, draws them and describes
 * them. Data runs one way: m_series holds the bars, m_boxes is built from their closes, m_view
 * chooses the boxes in sight, and FitView derives the price axis and the time labels from those.
 * Whatever changes the bars or the rule has to renew the boxes, then the view, then the fit. Boxes
 * refer to bars by index, and loading older bars shifts these indices as well as the box numbers,
 * so places are carried over by bar or by time.
 */
#include "charts/special/linebreak/TATLBObj.h"

#include "charts/engine/BarTexts.h"
#include "charts/engine/ChartPainter.h"
#include "charts/engine/Periods.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"

namespace {

constexpr int ScreensOfBoxes = 3; // that are loaded at first
constexpr int LeastBoxesBefore = 18; // the view; with fewer, older ones are loaded
constexpr int LeastLinesForTitle = 3, TitleIndent = 2;
constexpr int InsidePercent = 50;

enum Text : UINT {
    TextFirstDay = 41230,
    TextLastDay,
    TextHighest = 44094,
    TextLowest,
    TextLineBreak = 47375,
};

}

// ---- Data ---------------------------------------------------------------------------------------------------------

bool CTATLBObj::LoadBars(CStockKey* key, int frequency)
{
    // Without a key the same steps run on an empty series and the result is false.
    if (key)
        m_series.Load(*key, frequency, 0);
    else
        m_series.Clear();
    // An index into the old series would point at an unrelated bar.
    m_inspectedBar.reset();
    m_boxes.Build(m_series.GetBars(), m_options.linesToBreak);
    // Has to come before LoadEnough, which moves the view by what it finds there.
    m_view.Reset(m_boxes.GetCount());
    LoadEnough();
    FitView();
    return m_boxes.GetCount() > 0;
}

// Keeps the place by the time of the first shown box. If no box ends at that time any more, or the
// newest was shown, the distance from the end counts instead: 30 boxes from the end before, 30
// after.
void CTATLBObj::ReloadKeepView()
{
    auto* key = m_series.GetKey();
    if (!key)
        return;
    int fromEnd = m_view.GetMaxFirst() - m_view.GetFirst();
    // Taken before the load, which replaces the bars it is read from.
    auto first = m_view.ShowsNewest() ? std::nullopt : GetBar(m_view.GetFirst());
    // Asks for as many bars as it holds now, so that the history already loaded isn't lost.
    m_series.Load(*key, m_series.GetFrequency(), m_series.GetCount());
    m_inspectedBar.reset();
    m_boxes.Build(m_series.GetBars(), m_options.linesToBreak);
    m_view.Reset(m_boxes.GetCount());
    auto place = first ? FindBar(first->Date, first->Time) : std::nullopt;
    m_view.ScrollTo(place.value_or(m_view.GetFirst() - fromEnd));
    FitView();
}

// Counts boxes, not bars, because many bars make no box. With room for 100 boxes it goes on until
// there are 300 or no older bars are left.
void CTATLBObj::LoadEnough()
{
    while (m_series.HasOlder() && m_boxes.GetCount() < ScreensOfBoxes * m_view.GetCapacity())
        LoadOlder();
}

int CTATLBObj::LoadOlder()
{
    int added = m_series.LoadOlder(0);
    // The older bars go in front, so the inspected one moves along: with 40 added, bar 100 becomes
    // 140.
    if (m_inspectedBar)
        *m_inspectedBar += added;
    return RebuildKeepView(added);
}

// Older bars, or another rule, may give other boxes. The view stays on the same time.
int CTATLBObj::RebuildKeepView(int addedBefore)
{
    bool showedNewest = m_view.ShowsNewest();
    // The bar that made the first shown box identifies it, since the box number doesn't survive
    // the rebuilding.
    int first = m_view.GetFirst(), firstBar = HasBox(first) ? m_boxes[first].lastBar : 0;
    m_boxes.Build(m_series.GetBars(), m_options.linesToBreak);
    // If box 20 was made by bar 90 and 50 bars came in front, the search is for bar 140. Should
    // that now be box 33, the view goes there and 13 is returned. If the bar makes no box any
    // more, the next later box is taken.
    int now = m_boxes.FindFrom(firstBar + addedBefore);
    m_view.Reset(m_boxes.GetCount());
    // A view of the newest stays at the newest, where Reset has put it. The axis and labels are
    // left to the callers, which call FitView after their last change.
    if (!showedNewest)
        m_view.ScrollTo(now);
    return now - first;
}

CTATLBObj::Change CTATLBObj::AppendNewBars()
{
    auto change = m_series.Update();
    if (!change)
        return Change::None;
    // Bars that were taken back leave no reliable place to go on from, so everything is loaded
    // again.
    if (change->isWithdrawn) {
        ReloadKeepView();
        return Change::Boxes;
    }
    // Boxes made before the first changed bar can't change, so the comparison starts behind them.
    int unchanged = m_boxes.FindFrom(change->firstChanged), count = m_boxes.GetCount();
    // A copy, because Update removes these boxes before it makes them anew.
    std::vector<TLBBox> before(m_boxes.GetAll().begin() + unchanged, m_boxes.GetAll().end());
    m_boxes.Update(m_series.GetBars(), change->firstChanged);
    // The trade made, moved or removed no box, so view and axis stay as they are.
    if (std::ranges::equal(before, std::span(m_boxes.GetAll()).subspan(unchanged)))
        return Change::Prices;
    if (count == 0)
        m_view.Reset(m_boxes.GetCount());
    else
        m_view.Append(m_boxes.GetCount() - count, IsIntraday(m_series.GetFrequency()));
    m_view.ScrollBy(0); // a price that comes back takes its box along
    // While the number of boxes is the same, the scale is kept as long as the prices fit it.
    FitView(m_boxes.GetCount() == count);
    return Change::Boxes;
}

CTATLBObj::Change CTATLBObj::OnDataNotify(const DataNotify& notify)
{
    auto* key = m_series.GetKey();
    if (!key || !key->IsNotifyForMe(notify))
        return Change::None;
    // New trades can be added at the end. The other kinds may concern bars further back, so they
    // load all again and report changed boxes without comparing.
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
        return Change::Boxes;
    default:
        return Change::None;
    }
}

// ---- Layout and view ----------------------------------------------------------------------------------------------

void CTATLBObj::Arrange(const ChartLook& look, const TLBOptions& options, const ChartFrame& frame)
{
    // Has to be compared before the options are overwritten, while the rebuilding below has to
    // wait until they are, since it reads the rule from them.
    bool hasOtherRule = options.linesToBreak != m_options.linesToBreak;
    m_look = look;
    m_options = options;
    m_frame = frame;
    if (hasOtherRule)
        RebuildKeepView();

    m_body = m_frame.plot;
    if (look.IsUsable() && !m_body.IsRectEmpty()) {
        bool hasTitle = m_body.Height() >= LeastLinesForTitle * look.GetLineHeight();
        m_body.DeflateRect(1, 1 + hasTitle * look.GetLineHeight(), 1, 0);
    }
    // Asked before the new width and blanks, which can change what counts as showing the newest.
    bool showedNewest = m_view.ShowsNewest();
    m_view.SetBand(m_frame.plot.left, m_frame.plot.right, options.barWidth);
    m_view.SetBlankSlots(options.blankSlots);
    // A wider plot or narrower boxes hold more, so the number loaded before may no longer do.
    LoadEnough();
    m_view.ScrollTo(showedNewest ? m_view.GetMaxFirst() : m_view.GetFirst());
    FitView();
}

void CTATLBObj::FitView(bool keepsScale)
{
    // Cleared first, so the early return leaves no labels of an earlier view.
    m_timeLabels.clear();
    auto range = FindRange();
    if (range.IsEmpty() || m_body.IsRectEmpty() || !m_look.IsUsable()) {
        m_axis = {};
        return;
    }
    // Otherwise the chart would breathe with every trade.
    auto& before = m_axis.scale.GetRange();
    // A kept scale only gives way when a price leaves it: with an axis from 100 to 120, boxes from
    // 102 to 118 change nothing, while a top of 121 lays it out again.
    if (!keepsScale || range.min < before.min || range.max > before.max) {
        m_axis
            = LayOutPriceAxis(*m_series.GetKey(), range, m_body, m_options.isLogarithmic, m_look.digits->GetHeight());
    }
    // The labels are laid out by slot, so each box is represented by the bar that made it, shown
    // or not.
    std::vector<TABar> bars(m_boxes.GetAll().size());
    std::ranges::transform(m_boxes.GetAll(), bars.begin(), [this](auto& box) { return m_series[box.lastBar]; });
    m_timeLabels = LayOutTimeLabels(bars, m_view, m_series.GetFrequency(), m_frame, m_look);
}

// Of the shown boxes. Where the day can still add one, there is room for it up to the limits.
ValueRange CTATLBObj::FindRange() const
{
    ValueRange range;
    auto shown = GetShownBars();
    for (int box = shown.first; box <= shown.last; ++box)
        range.Include({ 1.0 * m_boxes[box].GetBottom(), 1.0 * m_boxes[box].GetTop() });
    auto* key = m_series.GetKey();
    if (range.IsEmpty() || !m_view.ShowsNewest() || IsIntraday(m_series.GetFrequency())
        || key->GetSymbolType() != market::TypeStock)
        return range;
    int highest = key->GetField(market::FieldUpLimit), lowest = key->GetField(market::FieldDownLimit);
    // Both limits must be known, as a 0 would stretch the axis down to nothing. Boxes from 95 to
    // 104 with limits of 90 and 110 give a range from 90 to 110.
    if (highest > 0 && lowest > 0)
        range.Include({ 1.0 * lowest, 1.0 * highest });
    return range;
}

// Only a move to the left loads older bars. Each load shifts the box numbers, so the wanted one is
// shifted as well: box 10, asked for while the view starts at 25, becomes 22 if 12 boxes come in
// front, and as 22 isn't below 18 the loading ends.
bool CTATLBObj::ScrollTo(int first)
{
    int before = m_view.GetFirst(), shift = 0;
    while (first + shift < m_view.GetFirst() && first + shift < LeastBoxesBefore && m_series.HasOlder())
        shift += LoadOlder();
    m_view.ScrollTo(first + shift);
    // After a load the box numbers are others, so that counts as a change even if the same boxes
    // are shown.
    if (shift == 0 && m_view.GetFirst() == before)
        return false;
    FitView();
    return true;
}

void CTATLBObj::LoadBackTo(int date)
{
    if (!m_series.CanReachBackTo(date))
        return;
    while (m_series.CanReachBackTo(date))
        LoadOlder();
    // Needed even though the view shows the same time, since the labels were laid out for the old
    // box numbers.
    FitView();
}

bool CTATLBObj::ScrollToBar(int box)
{
    // Moves no further than needed: a box on the left becomes the first shown, one on the right
    // the last. With boxes 40 to 59 in view, box 70 scrolls by 11, and box 50 changes nothing.
    box = std::min(box, m_boxes.GetCount() - 1);
    if (box < m_view.GetFirst())
        return ScrollTo(box);
    return box > m_view.GetLast() && ScrollBy(box - m_view.GetLast());
}

// Remembers the bar instead of the box number, which changes when older bars are loaded. A box
// that doesn't exist ends the inspection.
bool CTATLBObj::SetInspectedBox(std::optional<int> box)
{
    // The result compares the bars that the texts are taken from. So going from no inspection to
    // the last box counts as a change if newer bars have made no box.
    auto before = std::pair(GetCurrentBar(), GetReferenceBar());
    m_inspectedBar = box && HasBox(*box) ? std::optional(m_boxes[*box].lastBar) : std::nullopt;
    return before != std::pair(GetCurrentBar(), GetReferenceBar());
}

int CTATLBObj::GetCurrentBox() const
{
    // After a change of the rule this bar may have made no box, and the next later one stands in
    // for it. An inspected box that is scrolled out of view gives way to the last shown.
    int inspected = m_inspectedBar ? m_boxes.FindFrom(*m_inspectedBar) : -1;
    auto shown = GetShownBars();
    return shown.Contains(inspected) ? inspected : shown.last;
}

int CTATLBObj::GetCurrentBar() const
{
    int box = GetCurrentBox();
    // The newest bar often makes no box. With 500 bars and the last box made by bar 496, this
    // gives 499, so the current price is shown and not that of the box.
    if (m_view.ShowsNewest() && !m_inspectedBar)
        return m_series.GetCount() - 1;
    return HasBox(box) ? m_boxes[box].lastBar : -1;
}

int CTATLBObj::GetReferenceBar() const
{
    int bar = GetCurrentBar(), box = GetCurrentBox();
    // Below 0 when there is no earlier bar, which callers have to check.
    if (m_view.ShowsNewest() && !m_inspectedBar)
        return bar - 1;
    return HasBox(box - 1) ? m_boxes[box - 1].lastBar : -1;
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CTATLBObj::Draw(CDC& dc, const CRect& clip, CToolPaneBase& figures) const
{
    if (!m_look.IsUsable() || m_frame.areas.empty())
        return;
    SingleAreaChart chart { m_look, m_frame, m_view, m_body, m_axis.scale, m_axis.labels, m_timeLabels,
        m_options.showsGrid, m_options.lineWidth };
    // The title comes last, so that it covers figures drawn in its place.
    chart.Draw(dc, clip, figures, [this](const Plot& plot) { DrawBoxes(plot); });
    DrawTitle(dc);
}

void CTATLBObj::DrawBoxes(const Plot& plot) const
{
    auto shown = plot.GetBars();
    for (int box = shown.first; box <= shown.last; ++box)
        plot.DrawColumn(box, m_boxes[box].GetTop(), m_boxes[box].GetBottom(), GetBoxColor(box), InsidePercent);
}

void CTATLBObj::DrawTitle(CDC& dc) const
{
    int box = GetCurrentBox();
    CRect title = GetTitleRect();
    title.left += TitleIndent;
    // A body that starts right below the top of the plot means Arrange left no line for the title.
    if (!HasBox(box) || m_body.top <= m_frame.plot.top + 1 || !dc.RectVisible(title))
        return;
    ClipScope inTitle(dc, title);
    dc.SelectObject(m_look.text->GetFont());
    dc.SetTextColor(GetBoxColor(box));
    dc.SetBkMode(OPAQUE); // over what the user has drawn there
    dc.SetBkColor(m_look.colors->GetColor(ColorChartPlot));
    dc.DrawText(FormatText("%s%d %s", GetString(TextLineBreak), m_options.linesToBreak, GetBoxStateText(box)), title,
        DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

// The box must exist; the callers check that or go through shown ones.
COLORREF CTATLBObj::GetBoxColor(int box) const
{
    return m_look.colors->GetColor(m_boxes[box].block.IsRising() ? ColorUp : ColorDown);
}

// ---- Texts --------------------------------------------------------------------------------------------------------

CString CTATLBObj::GetBoxStateText(int box) const
{
    return HasBox(box) ? GetString(GetTrendText(m_boxes[box].block.IsRising(), m_boxes.HasTurned(box))) : CString();
}

std::vector<CInspectItem> CTATLBObj::GetBarItems(int box) const
{
    if (!HasBox(box) || !m_look.colors)
        return {};
    // The first box has none before it, so 0 is given as the close to compare with.
    return BarTexts(m_series).GetItems(GetBarOf(box), box > 0 ? GetBarOf(box - 1).close : 0, *m_look.colors);
}

std::vector<CInspectItem> CTATLBObj::GetBoxItems(int box) const
{
    if (!HasBox(box) || !m_look.colors)
        return {};
    auto plain = m_look.colors->GetColor(ColorPlain);
    std::vector<CInspectItem> items { { FormatText("%s%d", GetString(TextLineBreak), m_options.linesToBreak),
        GetBoxStateText(box), GetBoxColor(box) } };
    auto addTime = [&](Text name, int bar) { // the clock has a line of its own
        auto text = FormatBarDate(m_series.GetFrequency(), m_series[bar].date, m_series[bar].time);
        // A text with a blank is split into a named line for the date and an unnamed one for the
        // clock. Without a blank it stays one line.
        int space = text.Find(' ');
        items.push_back({ GetString(name), space < 0 ? text : text.Left(space), plain });
        if (space >= 0)
            items.push_back({ "", text.Mid(space + 1), plain });
    };
    addTime(TextFirstDay, m_boxes[box].firstBar);
    addTime(TextLastDay, m_boxes[box].lastBar);
    items.push_back({ GetString(TextHighest), FormatAxisValue(0, m_boxes[box].GetTop()), plain });
    items.push_back({ GetString(TextLowest), FormatAxisValue(0, m_boxes[box].GetBottom()), plain });
    return items;
}

// ---- For the tools ------------------------------------------------------------------------------------------------

std::optional<AreaInfo> CTATLBObj::GetAreaInfo(int area) const
{
    // There is a single area, and before the first layout it has no size to tell of.
    if (area != 0 || m_frame.plot.IsRectEmpty())
        return {};
    return AreaInfo { m_frame.plot, m_frame.valueAxis, m_frame.timeAxis, m_series.GetFrequency() };
}

std::optional<LogicPoint> CTATLBObj::GetBar(int box) const
{
    if (!HasBox(box))
        return {};
    auto& bar = GetBarOf(box);
    // Highest and lowest are the edges of the box, not those of its bar, so tools that snap to
    // them meet what is drawn.
    return LogicPoint { box, 1.0 * bar.close, bar.date, bar.time, 1.0 * bar.open, 1.0 * m_boxes[box].GetTop(),
        1.0 * m_boxes[box].GetBottom(), 1.0 * bar.close };
}

// Only the exact bar that made a box is found. A bar between two boxes gives nothing, and
// ReloadKeepView relies on that to fall back on the distance from the end.
std::optional<int> CTATLBObj::FindBar(int date, int time) const
{
    auto bar = m_series.Find(date, time);
    int box = bar ? m_boxes.FindFrom(*bar) : -1;
    return HasBox(box) && m_boxes[box].lastBar == bar ? std::optional(box) : std::nullopt;
}

CString CTATLBObj::FormatAxisValue(int area, double value) const
{
    return area == 0 && m_series.GetKey() ? FormatPrice(*m_series.GetKey(), value) : CString();
}

CString CTATLBObj::FormatBarTime(const LogicPoint& point) const
{
    return FormatBarDate(m_series.GetFrequency(), point.Date, point.Time);
}

CString CTATLBObj::GetSymbolInfoText(int, const LogicPoint& point) const
{
    return HasBox(point.BarIndex) ? BarTexts(m_series).GetTip(GetBarOf(point.BarIndex)) : CString();
}

std::vector<CInspectItem> CTATLBObj::GetInspectItems(int, const LogicPoint& point) const
{
    auto items = GetBarItems(point.BarIndex);
    // Items exist only for a box, and a box only with a loaded symbol, so behind this line the key
    // can be used and there is a first item to insert after.
    if (items.empty())
        return items;
    auto plain = m_look.colors->GetColor(ColorPlain);
    CString name;
    m_series.GetKey()->GetName(name);
    items.insert(items.begin() + 1, { GetString(texts::SymbolName), name, plain });
    items.push_back({ GetString(texts::Cursor), FormatAxisValue(0, point.Value), plain });
    std::ranges::copy(GetBoxItems(point.BarIndex), std::back_inserter(items));
    return items;
}
