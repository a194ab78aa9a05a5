/*
 * Draws the closes of two symbols as lines over one time axis, each line against a price axis of
 * its own. RefreshAll opens the second symbol, lays out the window and loads bars and marks; from
 * then on FitScales turns the shown bars into closes, extremes, scales and labels, kept in
 * m_mainLine and m_comparedLine. Painting, tips and value conversions only read those two, so
 * whatever changes the bars or the view has to pass through FitScales before the next paint. Data
 * notices either reload, refit the scales or repaint a narrow strip, whichever is the least that
 * keeps the picture right.
 */
#include "charts/special/twosymbols/DuelChartWnd.h"

#include "charts/engine/BarTexts.h"
#include "charts/engine/ChartPainter.h"
#include "charts/kchart/InspectWnd.h"
#include "charts/kchart/KChartCommands.h"
#include "charts/kchart/KChartModeData.h"
#include "charts/kchart/KChartPaneWnd.h"
#include "libs/controls/FontRef.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"

// The macros name CTABaseWnd and not the ForwardedGeometry template in between, so runtime class
// and message lookup go straight on to CTABaseWnd.
IMPLEMENT_DYNCREATE(CDuelChartWnd, CTABaseWnd)

BEGIN_MESSAGE_MAP(CDuelChartWnd, CTABaseWnd)
ON_WM_CREATE()
ON_WM_MOUSEMOVE()
ON_BN_CLICKED(CDuelChartWnd::SwitchButtonId, OnSwitchSymbol)
END_MESSAGE_MAP()

namespace {

constexpr UINT SwitchPicture = 25190, SwitchText = 43681;
constexpr CSize ButtonSize { 16, 16 };
constexpr int ButtonGap = 2;
constexpr int LineReach = 2; // pixels from a line that still count as on it

CString GetNameOf(const CStockKey& key)
{
    CString name;
    key.GetName(name);
    return name;
}

CInspectItem DescribeSymbol(const CStockKey& key, COLORREF color)
{
    return { GetString(texts::SymbolName), GetNameOf(key), color };
}

}

int CDuelChartWnd::OnCreate(const CREATESTRUCT*)
{
    // Returning -1 makes MFC give up creating the window. The button starts hidden and with an
    // empty rectangle, because its place depends on the width of the compared name, which is known
    // only once that title has been drawn.
    if (!m_switchButton.Create("", WS_CHILD | BS_PUSHBUTTON | BS_CENTER, CRect(), this, SwitchButtonId))
        return -1;
    m_switchButton.SetXButtonStyle(xtpButtonFlat, FALSE);
    m_buttonTip.Create(this, 0);
    // SpanExcluding keeps what stands before the first full stop, so a text "Switch. More" would
    // give the tip "Switch".
    m_buttonTip.AddWindowTool(&m_switchButton, GetString(SwitchText).SpanExcluding("."));
    return 0;
}

// ---- Data ---------------------------------------------------------------------------------------------------------

void CDuelChartWnd::ReleaseData()
{
    // A null key stands for "no symbol" here, as it does in RefreshAll and LoadMarks.
    m_main.LoadBars(nullptr, 0);
    m_mainMarks.Load(nullptr);
    m_comparedMarks.Load(nullptr);
    m_compared.Close();
}

void CDuelChartWnd::RefreshAll()
{
    if (!GetModeData())
        return;
    ReleaseData();
    // Has to come before Arrange, which asks HasCompared whether to leave room for a second title,
    // and before LoadMarks, which needs the compared key.
    m_compared.Open(GetModeData()->GetCompareSymbol());
    Arrange();
    // Without the other symbol there is nothing to compare.
    m_main.LoadBars(CanShowData() && m_compared.GetKey() ? GetStockKey() : nullptr, GetFrequency());
    m_compared.Load(GetFrequency());
    LoadMarks();
    ShowLoadedBars();
}

// Loads the same pair again. Neither Open nor Arrange is called, so the chosen symbol and the
// layout stay as they are.
void CDuelChartWnd::ReloadKeepView()
{
    m_main.ReloadKeepView();
    m_compared.Load(GetFrequency());
    LoadMarks();
    ShowLoadedBars();
}

// Hidden marks are unloaded by passing null. If both sides name the same symbol, HasCompared is
// false and its marks are loaded for the main line only.
void CDuelChartWnd::LoadMarks()
{
    bool isShown = GetModeData()->GetShowDR();
    m_mainMarks.Load(isShown ? GetStockKey() : nullptr);
    m_comparedMarks.Load(isShown && HasCompared() ? m_compared.GetKey() : nullptr);
}

void CDuelChartWnd::OnModeDataChanged(const CKChartModeData& old)
{
    // Case is ignored, so going from "2317.tw" to "2317.TW" loads nothing anew. A real change
    // returns at once, since RefreshAll loads the marks and arranges the window as well.
    if (old.GetCompareSymbol().CompareNoCase(GetModeData()->GetCompareSymbol()) != 0)
        return RefreshAll();
    if (old.ShowDR != GetModeData()->ShowDR)
        LoadMarks();
    RecalcLayout();
}

bool CDuelChartWnd::HasCompared() const
{
    // Both keys must exist and differ. With 2330.TW set against itself the compared key exists, so
    // RefreshAll still loads the main bars, but this is false and the window shows one line
    // without a second title.
    return m_compared.GetKey() && GetStockKey() && !GetStockKey()->IsMyID(m_compared.GetSymbol());
}

void CDuelChartWnd::OnDataNotify(const DataNotify& notify)
{
    auto* key = GetStockKey();
    auto* compared = m_compared.GetKey();
    if (!key || !compared || !CanShowData())
        return;
    // The compared key takes in the notice first; the questions below and m_compared.Update come
    // after it.
    compared->OnRwSDataNotify(notify);
    bool concernsMain = key->IsNotifyForMe(notify), concernsCompared = compared->IsNotifyForMe(notify);
    if (!concernsMain && !concernsCompared)
        return;
    // Symbol changes and ticks go on to the code below. Of the other kinds, an item change needs
    // new marks only, the listed ones need the bars loaded again, and the rest are ignored.
    if (notify.GetKind() != RWS_SymbolChange && notify.GetKind() != RWS_SymbolTick) {
        if (notify.AsItemChange())
            return LoadMarks(), Invalidate(FALSE);
        bool isNewData = notify.AsSunrise() || notify.GetKind() == RWS_ExchChange
            || notify.GetKind() == RWS_ExchSymbolChage || notify.GetKind() == RWS_SymbolTickListChange
            || notify.GetKind() == RWS_HistoryChange;
        return isNewData ? ReloadKeepView() : void();
    }
    // A default Repaint stands for nothing to paint when the notice is for the compared symbol
    // alone.
    auto repaint = concernsMain ? m_main.OnDataNotify(notify) : CTAObj::Repaint();
    // Update stands to the left of the || so that it runs even if the main symbol already asks for
    // a repaint. The other way round, short-circuiting would leave the compared series behind
    // whenever one notice concerns both.
    bool hasChanged = (concernsCompared && m_compared.Update()) || repaint.IsNeeded();
    // Remembered before FitScales to learn whether older parts of the picture move. If the newest
    // close goes from 100 to 101 while the shown closes span 95 to 110, the scales stay equal and
    // a strip is enough; at 111 the range grows, and every point of both lines gets a new height.
    auto scales = std::pair(m_mainLine.scale, m_comparedLine.scale);
    auto extremes = std::pair(m_mainLine.extremes, m_comparedLine.extremes);
    if (hasChanged)
        FitScales();
    // The extremes count only while their prices are written into the chart, for then a mark may
    // have to move even though the scales have not.
    bool isSamePicture = scales == std::pair(m_mainLine.scale, m_comparedLine.scale)
        && (!GetModeData()->ShowHighLowPrice || extremes == std::pair(m_mainLine.extremes, m_comparedLine.extremes));
    if (repaint.isAll || !isSamePicture || (hasChanged && HasFiguresOnNewestClose()))
        OnViewChanged();
    else if (hasChanged)
        InvalidateNewestBar();
    // The titles lie above the plot, outside the strip that InvalidateNewestBar covers, so they
    // are invalidated separately.
    InvalidateTitle();
    InvalidateRect(m_comparedTitle.rect, FALSE);
    // Tracking was switched on by OnPointInspected when the tool stood on the newest bar.
    if (repaint.IsNeeded() && IsToolTracking() && m_main.GetView().ShowsNewest())
        AnchorToolToNewest();
}

// The lines reach back to the bar before.
void CDuelChartWnd::InvalidateNewestBar()
{
    auto& view = m_main.GetView();
    // The stroke spreads to both sides of its path, so the strip is widened by the line width and
    // one pixel: a LineWidth of 3 adds 4 pixels at each end. The intersection with the body then
    // keeps it off the axes.
    int newest = view.GetBarCount() - 1, width = GetModeData()->LineWidth + 1;
    auto& body = m_main.GetArea(0).body;
    InvalidateRect(
        CRect(view.BarToX(newest - 1) - width, body.top, view.SlotLeft(newest + 1) + width, body.bottom) & body, FALSE);
    ShowValues();
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CDuelChartWnd::Arrange()
{
    auto& settings = *GetModeData();
    auto frame = LayOutFrame(std::array { 1.0 });
    // Both are filled only under the conditions below. Emptying them first keeps rectangles of an
    // earlier layout from being painted or hit.
    m_comparedTitle.rect.SetRectEmpty();
    m_comparedAxis.SetRectEmpty();
    if (HasCompared() && !frame.title.IsRectEmpty() && !frame.plot.IsRectEmpty()) {
        // The second title has the height of the first and lies right below it: a title from 0 to
        // 20 puts this one at 20 to 40, and plot and price axis then begin at 40.
        m_comparedTitle.rect = frame.title;
        m_comparedTitle.rect.OffsetRect(0, frame.title.Height());
        frame.plot.top = frame.valueAxis.top = m_comparedTitle.rect.bottom;
    }
    if (!frame.plot.IsRectEmpty() && !frame.valueAxis.IsRectEmpty()) {
        // The left axis gets the width of the right one and the same gap to the plot. With a plot
        // from 0 to 900 and an axis from 905 to 965, step is 65: the left axis takes 0 to 60 and
        // the plot shrinks to 65 to 900.
        int step = frame.valueAxis.right - frame.plot.right;
        m_comparedAxis = frame.plot;
        m_comparedAxis.right = m_comparedAxis.left + frame.valueAxis.Width();
        frame.plot.left += step;
    }
    // Set again because the plot has been narrowed and perhaps lowered since LayOutFrame.
    frame.areas = { frame.plot };
    ChartOptions options { .mainType = ChartCloseLine,
        .barWidth = settings.GetBarWidth(),
        .blankSlots = settings.GetNullSize(GetFrequency()),
        .lineWidth = settings.LineWidth,
        .showsTitles = false };
    m_main.Arrange(GetLook(), options, frame);
    // Without a second title DrawComparedTitle is not called, so nothing else would take the
    // button away.
    if (m_comparedTitle.rect.IsRectEmpty())
        PlaceSwitchButton({});
    m_switchButton.SetBitmap(SwitchPicture, ButtonSize.cx, ButtonSize.cy, GetSwitchIcon());
    auto* inspector = GetPane()->GetInspectWnd();
    inspector->SetHasMainChart(true);
    inspector->SetChartRects({ frame.plot });
}

void CDuelChartWnd::OnViewChanged()
{
    auto& view = m_main.GetView();
    // The marks move with the bars, so an open tip would be left standing beside the wrong place.
    m_mainMarks.CloseTip();
    m_comparedMarks.CloseTip();
    GetPane()->SetScrollRange(SB_HORZ, view.GetMaxFirst(), view.GetCapacity(), view.GetFirst());
    FitScales();
    ShowValues();
    Invalidate(FALSE);
}

// Rebuilds both lines from the shown bars. It reads the view and the body of m_main, so that chart
// must be arranged and loaded before.
void CDuelChartWnd::FitScales()
{
    auto shown = m_main.GetView().GetShownBars();
    auto first = static_cast<size_t>(std::max(shown.first, 0));
    // subspan may not start behind the end, hence the limit to the number of bars; with no bars
    // the span is simply empty.
    auto bars = m_main.GetSeries().GetBars().subspan(std::min(first, m_main.GetSeries().GetBars().size()));
    // The padding keeps index and bar number equal: if bar 200 of 260 is the first shown, 200
    // entries without a value come before 60 closes.
    m_mainLine.closes.assign(first, TANoValue); // one for each bar, but only the shown ones count
    std::ranges::transform(bars, std::back_inserter(m_mainLine.closes), &TABar::close);
    m_comparedLine.closes.assign(first, TANoValue);
    // AlignWith answers per main bar, so both vectors share one index and one x. Main bars without
    // a counterpart get TANoValue.
    std::ranges::copy(
        HasCompared() ? m_compared.AlignWith(bars) : std::vector<double>(), std::back_inserter(m_comparedLine.closes));
    m_mainLine.extremes = FindExtremes(m_mainLine.closes, shown);
    m_comparedLine.extremes = FindExtremes(m_comparedLine.closes, shown);
    // Widens the ranges until max divided by min is the same for both, which makes equal changes
    // in percent equally tall. With closes of 100 to 110 beside 1000 to 2000, both ranges end up
    // with a ratio above 2, and the first line looks flat, as it should.
    auto [main, compared] = EqualiseRatio(m_mainLine.extremes.closes, m_comparedLine.extremes.closes);
    LayOutAxis(m_mainLine, GetStockKey(), main);
    LayOutAxis(m_comparedLine, m_compared.GetKey(), compared);
}

void CDuelChartWnd::LayOutAxis(Line& line, const CStockKey* key, ValueRange range) const
{
    // Cleared before the checks, so an early return leaves an empty axis and not that of the
    // previous symbol or size.
    line.scale = {};
    line.labels.clear();
    auto& body = m_main.GetArea(0).body;
    if (!key || range.IsEmpty() || body.IsRectEmpty() || !m_main.GetLook().IsUsable())
        return;
    bool isLogarithmic = GetModeData()->GetAreas().main.Coord == CoordLogarithmic;
    // The bottom of a CRect lies one below its last row: a body from 40 to 440 is scaled onto 40
    // to 439.
    line.scale = { range, body.top, body.bottom - 1, isLogarithmic };
    line.labels = LayOutPriceLabels(line.scale, GetPriceUnits(*key, range.min), m_main.GetLook().digits->GetHeight());
}

// ---- The view -----------------------------------------------------------------------------------------------------

void CDuelChartWnd::OnZoomCommand(UINT command)
{
    // The second argument is true only if all loaded bars are in view and no older ones can be
    // had, when narrower bars would bring nothing new into view.
    if (ChangeBarWidth(command, m_main.GetView().ShowsAll() && !m_main.GetSeries().HasOlder()))
        RecalcLayout();
}

void CDuelChartWnd::OnPointInspected(int, const LogicPoint* point)
{
    // Set ahead of the early return, because the answer can change while the bar does not: bar 59
    // is the newest of 60, but no longer when there are 61. A null point ends the tracking.
    SetToolTracking(point && point->BarIndex + 1 == m_main.GetSeries().GetCount());
    if (!m_main.SetInspectedBar(point ? std::optional(point->BarIndex) : std::nullopt))
        return;
    InvalidateTitle();
    InvalidateRect(m_comparedTitle.rect, FALSE);
    ShowValues();
}

int CDuelChartWnd::FindComparedBar(int mainBar) const
{
    // A negative number means no bar and must not reach the index below.
    if (mainBar < 0 || !HasCompared())
        return -1;
    auto& series = m_compared.GetSeries();
    auto* beside = FindBarBeside(m_main.GetSeries()[mainBar], series.GetBars(), series.GetFrequency());
    // FindBarBeside points into the series' own bars, so the distance from their start is the
    // bar's number.
    return beside ? static_cast<int>(beside - series.GetBars().data()) : -1;
}

// Gives the name alone if the compared symbol has no bar beside this one, and nothing at all
// without a compared symbol.
std::vector<CInspectItem> CDuelChartWnd::DescribeComparedBar(int mainBar) const
{
    auto* colors = m_main.GetLook().colors;
    if (!colors || !HasCompared())
        return {};
    std::vector items { DescribeSymbol(*m_compared.GetKey(), colors->GetColor(m_comparedLine.colorId)) };
    if (int bar = FindComparedBar(mainBar); bar >= 0) {
        auto& series = m_compared.GetSeries();
        auto values = BarTexts(series).GetItems(series[bar], series.GetReference(bar), *colors);
        bool isSameTime = series[bar].time == m_main.GetSeries()[mainBar].time;
        // The bool counts as 0 or 1. If both times are equal, as in daily bars where both are 0,
        // the first item is skipped; with 94500 beside 100000 it is kept.
        items.insert(items.end(), values.begin() + isSameTime, values.end());
    }
    return items;
}

std::vector<CInspectItem> CDuelChartWnd::GetInspectItems(int, const LogicPoint& point) const
{
    auto items = m_main.GetBarItems(point.BarIndex);
    // Must return here, since the insertion at begin() + 1 needs at least one item.
    if (items.empty())
        return items;
    items.insert(
        items.begin() + 1, DescribeSymbol(*GetStockKey(), m_main.GetLook().colors->GetColor(m_mainLine.colorId)));
    std::ranges::copy(DescribeComparedBar(point.BarIndex), std::back_inserter(items));
    return items;
}

void CDuelChartWnd::ShowValues()
{
    auto* inspector = GetPane()->GetInspectWnd();
    // Building the texts is spared while the inspector is hidden. Its own style bit is tested,
    // which unlike IsWindowVisible does not depend on the windows above it.
    if (int bar = m_main.GetCurrentBar(); inspector->GetStyle() & WS_VISIBLE)
        inspector->SetItems({ m_main.GetBarItems(bar), DescribeComparedBar(bar) });
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CDuelChartWnd::FillInfoHeader(TAInfoLine::Content& content) const
{
    content.TellOf(m_main.GetSeries(), m_main.GetCurrentBar());
    content.nameColor = m_main.GetLook().colors->GetColor(m_mainLine.colorId);
}

void CDuelChartWnd::DrawComparedTitle(CDC& dc)
{
    TAInfoLine::Content content { m_compared.GetKey(), m_compared.GetSymbol() };
    // The other one may trade at other times: beside the newest bar stands its own newest.
    int bar = m_main.GetCurrentBar();
    // The newest main bar goes with the newest compared bar even if their dates differ; all older
    // ones are matched by period.
    bool isNewest = bar + 1 == m_main.GetSeries().GetCount();
    content.TellOf(m_compared.GetSeries(), isNewest ? m_compared.GetSeries().GetCount() - 1 : FindComparedBar(bar));
    content.nameColor = m_main.GetLook().colors->GetColor(m_comparedLine.colorId);
    // Keeps 18 pixels free behind the name, 2 for the gap and 16 for the button.
    content.roomBehindName = ButtonGap + ButtonSize.cx;
    DrawTitleLine(dc, m_comparedTitle, content, m_isComparedHot);
    auto& name = m_comparedTitle.line.GetNameRect();
    // The name's rectangle is known only after DrawTitleLine, which is why painting places the
    // button. It is centred on the name: a middle at y 30 puts its top at 22.
    PlaceSwitchButton({ { name.right + ButtonGap, name.CenterPoint().y - ButtonSize.cy / 2 }, ButtonSize });
}

// The strip has one for each color style.
int CDuelChartWnd::GetSwitchIcon() const
{
    constexpr int StyleCount = 6;
    int style = m_main.GetLook().colors ? m_main.GetLook().colors->GetStyleColumn() : 0;
    // Without colors, or with a style outside 0 to 5, the first picture serves.
    return style >= 0 && style < StyleCount ? style : 0;
}

void CDuelChartWnd::PlaceSwitchButton(const CRect& place)
{
    // Remembered for DrawTo, which takes an empty place as "no button to draw".
    m_switchPlace = place;
    PlaceControl(m_switchButton, place);
}

void CDuelChartWnd::DrawTo(CDC& dc)
{
    CTABaseWnd::DrawTo(dc);
    if (m_switchPlace.IsRectEmpty())
        return;
    CPoint origin = dc.GetWindowOrg();
    // The button paints itself from (0, 0). Shifting the window origin from (0, 0) to (-120, -22)
    // makes that point land at (120, 22), its place in the window. The caller's origin is put back
    // afterwards.
    dc.SetWindowOrg(origin.x - m_switchPlace.left, origin.y - m_switchPlace.top);
    m_switchButton.Printing(&dc, SwitchPicture, ButtonSize.cx, ButtonSize.cy, GetSwitchIcon());
    dc.SetWindowOrg(origin.x, origin.y);
}

void CDuelChartWnd::DrawChart(CDC& dc, const CRect& clip)
{
    auto& look = m_main.GetLook();
    auto& frame = m_main.GetFrame();
    if (!look.IsUsable() || frame.areas.empty())
        return;
    if (!(clip & m_comparedTitle.rect).IsRectEmpty())
        DrawComparedTitle(dc);
    SingleAreaChart { look, frame, m_main.GetView(), m_main.GetArea(0).body, m_mainLine.scale, m_mainLine.labels,
        m_main.GetTimeLabels(), GetModeData()->ShowGrid, GetModeData()->LineWidth }
        .Draw(dc, clip, *this, [this](const Plot& plot) { DrawLines(plot); });
    if ((clip & m_comparedAxis).IsRectEmpty())
        return;
    ClipScope inAxis(dc, m_comparedAxis);
    // When one symbol stands alone, the left axis repeats the main labels and does not stay blank.
    DrawScaleLabels(dc, look, m_comparedAxis, HasCompared() ? m_comparedLine.labels : m_mainLine.labels);
}

void CDuelChartWnd::DrawLines(const Plot& plot)
{
    ClipScope inBody(plot.dc, plot.area);
    // A copy that differs in scale and width only, so both lines share their x positions.
    auto compared = plot;
    compared.scale = m_comparedLine.scale;
    // One pixel thinner than the main line, but at least 1: a width of 3 gives 2, a width of 1
    // stays 1.
    compared.lineWidth = std::max(plot.lineWidth - 1, 1);
    auto shown = GetShownBars();
    auto& series = m_main.GetSeries();
    m_comparedMarks.Draw(plot.dc, plot.colors, plot.area, m_compared.GetSeries().GetBars(), series.GetFrequency(),
        [&](int bar) -> std::optional<CPoint> {
            auto& source = m_compared.GetSeries()[bar];
            // The number counts bars of the compared series. Its date and time have to be looked
            // up among the main bars to get an x, and a mark without such a bar in view is left
            // out.
            auto place = series.Find(source.date, source.time);
            if (!place || !shown.Contains(*place))
                return {};
            return CPoint(BarToX(*place), compared.scale.ToY(source.close));
        });
    m_mainMarks.Draw(plot.dc, plot.colors, plot.area, series.GetBars(), series.GetFrequency(),
        [&](int bar) -> std::optional<CPoint> {
            if (!shown.Contains(bar))
                return {};
            return CPoint(BarToX(bar), plot.scale.ToY(series[bar].close));
        });
    if (HasCompared())
        compared.DrawLine(m_comparedLine.closes, plot.GetColor(m_comparedLine.colorId), Plot::Gaps::Break);
    // Drawn after the compared line, so the main one lies on top where they cross.
    plot.DrawLine(m_mainLine.closes, plot.GetColor(m_mainLine.colorId));
    if (GetModeData()->ShowHighLowPrice)
        DrawPriceMarks(plot, compared);
}

void CDuelChartWnd::DrawPriceMarks(const Plot& main, const Plot& compared) const
{
    main.dc.SelectObject(m_main.GetLook().digits->GetFont());
    // One list serves both lines, and the main symbol goes first, so its marks are entered before
    // those of the compared one.
    std::vector<CRect> taken;
    auto draw = [&](const Plot& plot, const Line& line, const CStockKey* key) {
        auto& [highBar, lowBar, closes] = line.extremes;
        for (auto [bar, price] : { std::pair(highBar, closes.max), { lowBar, closes.min } }) {
            // A negative bar means there is no such extreme, and without a key the price cannot be
            // formatted.
            if (bar >= 0 && key)
                plot.DrawPriceMark(
                    plot.PlacePriceMark(bar, price, FormatPrice(*key, price)), plot.GetColor(line.colorId), taken);
        }
    };
    draw(main, m_mainLine, GetStockKey());
    draw(compared, m_comparedLine, m_compared.GetKey());
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

CStockKey* CDuelChartWnd::FindNamedSymbol(CPoint point) const
{
    bool isOverCompared = HasCompared() && m_comparedTitle.line.GetNameRect().PtInRect(point);
    return isOverCompared ? m_compared.GetKey() : CTABaseWnd::FindNamedSymbol(point);
}

bool CDuelChartWnd::IsNearLine(const Line& line, CPoint point) const
{
    auto shown = GetShownBars();
    int left = XToBar(point.x);
    // The nearest bar may lie to the right of the point. One step back makes left and left + 1 the
    // ends of the piece of line the point is over.
    if (BarToX(left) > point.x)
        --left;
    // Both ends must be in view and have a value; the indices are checked before closes is read.
    if (left < shown.first || left + 1 > shown.last || left + 1 >= std::ssize(line.closes)
        || line.closes[left] == TANoValue || line.closes[left + 1] == TANoValue)
        return false;
    int from = line.scale.ToY(line.closes[left]), to = line.scale.ToY(line.closes[left + 1]);
    // The height between the two ends at the point's x. With bars 10 pixels apart, ends at y 200
    // and 230 and the point 4 pixels along, it is 200 + 30 * 4 / 10 = 212.
    int y = from + (to - from) * (point.x - BarToX(left)) / GetBarWidth();
    // A steep line crosses several rows within one pixel of x, so the reach grows with the slope:
    // in that example 3 rows count, on a flat line the usual 2.
    return std::abs(point.y - y) <= std::max(LineReach, std::abs(to - from) / GetBarWidth());
}

CTABaseWnd::Tip CDuelChartWnd::FindTip(CPoint point) const
{
    // Names are told only if there are two lines to tell apart. Where they cross, the main symbol
    // answers, as its line lies on top.
    if (HasCompared()) {
        if (auto tip = GetBadgeTip(m_comparedTitle, m_compared.GetKey()); tip.area.PtInRect(point))
            return tip;
        CRect around(point, point);
        around.InflateRect(LineReach, LineReach);
        if (IsNearLine(m_mainLine, point))
            return { GetNameOf(*GetStockKey()), around };
        if (IsNearLine(m_comparedLine, point))
            return { GetNameOf(*m_compared.GetKey()), around };
    }
    return CTABaseWnd::FindTip(point);
}

void CDuelChartWnd::OnMouseMove(UINT flags, CPoint point)
{
    if (!IsToolMode()) {
        m_mainMarks.UpdateTip(point);
        m_comparedMarks.UpdateTip(point);
    }
    bool isOverName = !IsToolMode() && HasCompared() && m_comparedTitle.line.GetNameRect().PtInRect(point);
    // exchange stores the new state and returns the old one, so the title is repainted only when
    // the mouse enters or leaves the name.
    if (std::exchange(m_isComparedHot, isOverName) != isOverName)
        InvalidateRect(m_comparedTitle.rect, FALSE);
    CTABaseWnd::OnMouseMove(flags, point);
}

void CDuelChartWnd::HideTips()
{
    m_mainMarks.CloseTip();
    m_comparedMarks.CloseTip();
    CTABaseWnd::HideTips();
}

void CDuelChartWnd::OnSwitchSymbol()
{
    // The pane holds the setting. SendMessage returns only after the command has been handled; a
    // new symbol arrives through OnModeDataChanged.
    GetPane()->SendMessage(WM_COMMAND, CmdCompareSymbol);
}
