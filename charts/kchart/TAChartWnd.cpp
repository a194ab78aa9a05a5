/*
 * Runs a K-line chart window with a main chart on top, indicator charts below it and a news list
 * in a child window at the bottom. Settings of the pane say what is shown. They pass through
 * GetWeights and Arrange into m_chart, whose frame then serves painting, hit tests and the placing
 * of the news. A full load builds indicators, lays out, loads bars and marks and ends with
 * ShowLoadedBars, while data notices, setting changes and the mouse redo just a part of that.
 * Areas are numbered from 0 for the main chart, even while it is hidden, and the last rectangle
 * serves as that of the news.
 */
#include "charts/kchart/TAChartWnd.h"

#include "charts/engine/ChartPainter.h"
#include "charts/engine/Periods.h"
#include "charts/indicators/SubBase.h"
#include "charts/kchart/InspectWnd.h"
#include "charts/kchart/KChartCommands.h"
#include "charts/kchart/KChartModeData.h"
#include "charts/kchart/KChartPaneWnd.h"
#include "libs/controls/DrawFunc.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"
#include "pages/Doc.h"
#include "pages/pane/DrawChild.h"
#include "util/ColorSet.h"

#include <chrono>
#include <cmath>

IMPLEMENT_DYNCREATE(CTAChartWnd, CTABaseWnd)

BEGIN_MESSAGE_MAP(CTAChartWnd, CTABaseWnd)
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_CAPTURECHANGED()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace {

constexpr double MainWeight = 3; // beside 1 for each sub chart
// In pixels, above and below the top edge of the lower area. PlaceNews also keeps the news window
// this far away.
constexpr int DividerReach = 2;
constexpr UINT NewsGridId = 9001;

// One weight for each area, the main chart first. The stored shares count only if each shown one
// is above 0 and at most 1. With stored 0.6, 0.2 and 0 for a main and two sub charts, the result
// is 3, 1, 1. A hidden main chart keeps its place with weight 0, so that the numbers of the others
// stay.
std::vector<double> GetWeights(const KChartAreas& areas)
{
    std::vector<double> stored { areas.main.YRatio }, even { MainWeight };
    for (int slot : areas.GetShownSlots()) {
        stored.push_back(areas.subs[slot].YRatio);
        even.push_back(1);
    }
    if (!areas.IsMainChartShown())
        stored[0] = even[0] = 0;
    auto isShare = [](double share) { return share > 0 && share <= 1; };
    // Skips the first entry when the main chart is hidden, as its 0 would otherwise fail the test
    // and discard good shares.
    return std::all_of(stored.begin() + !areas.IsMainChartShown(), stored.end(), isShare) ? stored : even;
}

// The news has an area but no indicator, so the frame has one rectangle more than m_chart has
// areas while it is shown. DrawMarks tells by this whether to draw its border.
std::vector<CTAIndexArgument> GetSubCharts(const KChartAreas& areas, int symbolType)
{
    std::vector<CTAIndexArgument> arguments;
    for (int slot : areas.GetShownSlots()) {
        if (slot != NewsSlot)
            arguments.push_back(areas.subs[slot].GetArgument(symbolType));
    }
    return arguments;
}

std::vector<CTAIndexArgument> GetOverlays(const KChartAreas& areas, int symbolType)
{
    return areas.IsMainChartShown() ? areas.main.GetOverlays(symbolType) : std::vector<CTAIndexArgument>();
}

// Dates are numbers such as 20240229. Going through calendar days gives 1 from there to 20240301,
// where a plain subtraction would give 72.
int CountDaysBetween(int earlier, int later)
{
    auto dayOf = [](int date) {
        return std::chrono::sys_days(std::chrono::year(date / 10000) / (date / 100 % 100) / (date % 100));
    };
    return static_cast<int>((dayOf(later) - dayOf(earlier)).count());
}

}

// Looked up by name among the registered runtime classes, so nothing here depends on the grid's
// own type. Null if no such class is registered.
CRuntimeClass* IChartNews::FindClass()
{
    return CRuntimeClass::FromName("CTANewsGrid");
}

// ---- Data ---------------------------------------------------------------------------------------------------------

void CTAChartWnd::ReleaseData()
{
    m_chart.LoadBars(nullptr, 0);
    m_marks.Load(nullptr);
}

void CTAChartWnd::RefreshAll()
{
    if (!GetModeData())
        return;
    // Bars and marks of the former symbol go first, so that none of them meets the indicators and
    // layout of the new one.
    ReleaseData();
    BuildIndicators();
    Arrange();
    m_chart.LoadBars(CanShowData() ? GetStockKey() : nullptr, GetFrequency());
    LoadMarks();
    ShowLoadedBars();
}

// Indicators and layout stay as they are, unlike in RefreshAll, so this does not suit a change of
// symbol or frequency.
void CTAChartWnd::ReloadKeepView()
{
    m_chart.ReloadKeepView();
    LoadMarks();
    ShowLoadedBars();
}

void CTAChartWnd::BuildIndicators()
{
    auto& areas = GetModeData()->GetAreas();
    int symbolType = GetStockKey() ? GetStockKey()->GetSymbolType() : 0;
    m_chart.BuildIndicators(GetOverlays(areas, symbolType), GetSubCharts(areas, symbolType));
}

void CTAChartWnd::LoadMarks()
{
    m_marks.Load(GetModeData()->GetShowDR() ? GetStockKey() : nullptr);
}

void CTAChartWnd::OnModeDataChanged(const CKChartModeData& old)
{
    auto& before = old.GetAreas();
    auto& now = GetModeData()->GetAreas();
    // Both sides are asked for symbol type 0, so that only a difference in the settings counts.
    // BuildIndicators then takes the real type.
    if (GetOverlays(before, 0) != GetOverlays(now, 0) || GetSubCharts(before, 0) != GetSubCharts(now, 0))
        BuildIndicators();
    if (old.ShowDR != GetModeData()->ShowDR)
        LoadMarks();
    // Line width, grid, titles and the like reach the chart in Arrange, so the layout is redone
    // whichever setting changed.
    RecalcLayout();
}

void CTAChartWnd::OnDataNotify(const DataNotify& notify)
{
    auto* key = GetStockKey();
    if (!key || !key->IsNotifyForMe(notify))
        return;
    auto repaint = m_chart.OnDataNotify(notify);
    // These notices can change the marks too, whose places the chart's own repaint rectangles do
    // not cover.
    if (notify.AsSunrise() || notify.AsItemChange()) {
        LoadMarks();
        repaint.isAll = true;
    }
    if (repaint.isAll) // the bars may have been loaded anew
        LoadBarsOfFigures();
    // Figures that hang on the newest close can reach beyond the rectangles that the chart
    // reports, so with them the whole view is drawn. Otherwise the rectangles do, and the values
    // are refreshed here because OnViewChanged is not called.
    if (repaint.isAll || (repaint.IsNeeded() && HasFiguresOnNewestClose())) {
        OnViewChanged();
    } else if (repaint.IsNeeded()) {
        for (auto& rect : repaint.rects)
            InvalidateRect(rect, FALSE);
        ShowValues();
    }
    if (repaint.IsNeeded() || notify.GetKind() == RWS_SymbolChange) // the badge may be another
        InvalidateTitle();
    // While the inspected point is on the newest bar and that bar is in view, the tool moves along
    // with it. Otherwise it is told only when everything changed.
    if (repaint.IsNeeded() && IsToolTracking() && m_chart.GetView().ShowsNewest())
        AnchorToolToNewest();
    else if (repaint.isAll)
        NotifyTool(false);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CTAChartWnd::Arrange()
{
    Arrange(GetWeights(GetModeData()->GetAreas()));
}

// The weights count only in proportion to each other: stored shares, the default 3 to 1 and,
// during a divider drag, heights in pixels all come in here.
void CTAChartWnd::Arrange(std::span<const double> weights)
{
    auto& settings = *GetModeData();
    auto& areas = settings.GetAreas();
    // A tick has one price: as a candle it could hardly be seen.
    ChartOptions options { .mainType = GetFrequency() == FreqTick ? ChartCloseLine : areas.GetMainChartType(),
        .barWidth = settings.GetBarWidth(),
        .blankSlots = settings.GetNullSize(GetFrequency()),
        .lineWidth = settings.LineWidth,
        .isLogarithmic = areas.main.Coord == CoordLogarithmic,
        .showsGrid = settings.ShowGrid,
        .showsHighLow = settings.ShowHighLowPrice,
        .showsTitles = settings.ShowAllTAIndexTitle,
        .showsAverageTitles = settings.ShowMATitle,
        .showsBackMarks = settings.ShowMABackMark };
    m_chart.Arrange(GetLook(), options, LayOutFrame(weights));

    auto shown = GetShownAreas();
    // Keeps the selection on a visible area. With the main chart hidden, a selected area 0 becomes
    // 1. If no area has room, the selection waits unchanged.
    if (!shown.empty())
        settings.SelChartIndex = std::clamp(settings.SelChartIndex, shown.front(), shown.back());
    std::vector<CRect> rects;
    for (int area : shown)
        rects.push_back(m_chart.GetFrame().areas[area]);
    auto* inspector = GetPane()->GetInspectWnd();
    // The rectangles below leave out empty areas, so they alone would not tell whether the first
    // is the main chart.
    inspector->SetHasMainChart(areas.IsMainChartShown());
    inspector->SetChartRects(std::move(rects));
    PlaceNews();
}

void CTAChartWnd::PlaceNews()
{
    auto& rects = m_chart.GetFrame().areas;
    if (!GetModeData()->GetAreas().subs[NewsSlot].IsShown() || rects.empty()) {
        // The member is null before the window is destroyed, so whatever runs during the
        // destruction finds no news window.
        if (m_news)
            std::exchange(m_news, nullptr)->DestroyWindow();
        return;
    }
    // The class is looked up only while there is no window. Without the class the area stays
    // empty, and each later layout tries again.
    if (auto* newsClass = m_news ? nullptr : IChartNews::FindClass()) {
        m_news.reset(static_cast<CWnd*>(newsClass->CreateObject()));
        m_news->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), this, NewsGridId);
    }
    CRect place = rects.back();
    // A child window takes the mouse from this one, so the rows at the divider must stay free.
    // With an area top of 300 the divider is caught from 298 to 302 and the news starts at 303.
    place.DeflateRect(1, DividerReach + 1, 1, 0);
    if (m_news)
        m_news->MoveWindow(place);
}

// Numbers of the areas that have room, in ascending order, on which the clamping in Arrange and
// the search for neighbors at a divider rely. Empty areas are skipped but still counted.
std::vector<int> CTAChartWnd::GetShownAreas() const
{
    std::vector<int> shown;
    for (int area = 0; auto& rect : m_chart.GetFrame().areas) {
        if (!rect.IsRectEmpty())
            shown.push_back(area);
        ++area;
    }
    return shown;
}

void CTAChartWnd::OnViewChanged()
{
    auto& view = m_chart.GetView();
    // The mark that the tip tells of may lie elsewhere in the new view, or outside it.
    m_marks.CloseTip();
    GetPane()->SetScrollRange(SB_HORZ, view.GetMaxFirst(), view.GetCapacity(), view.GetFirst());
    ShowValues();
    Invalidate(FALSE);
}

// Of the current bar, in the windows beside and below the chart.
void CTAChartWnd::ShowValues()
{
    int bar = m_chart.GetCurrentBar();
    // The items are gathered only for a visible inspector, which spares the work on each move of
    // the current bar.
    if (auto* inspector = GetPane()->GetInspectWnd(); inspector->GetStyle() & WS_VISIBLE) {
        std::vector<CInspectWnd::Section> sections { m_chart.GetBarItems(bar) };
        for (int area = 0; area < m_chart.GetAreaCount(); ++area)
            sections.push_back(m_chart.GetIndicatorItems(area, bar));
        inspector->SetItems(std::move(sections));
    }
    auto* news = dynamic_cast<IChartNews*>(m_news.get());
    if (!news || bar < 0)
        return;
    // A Monday's bar has the weekend's news too, and the newest one all that came since.
    auto& series = m_chart.GetSeries();
    int end
        = bar + 1 == series.GetCount() ? std::max(series[bar].date, GetStockKey()->GetTradingDate()) : series[bar].date;
    // Counts back from `end`, which is included. A daily bar of Monday 20240304 after one of
    // Friday 20240301 gets 3 days: Saturday, Sunday and Monday. An intraday bar, or the first one,
    // has no earlier day to start after, so its own date counts and 1 is added.
    int days = IsIntraday(GetFrequency()) || bar == 0 ? CountDaysBetween(series[bar].date, end) + 1
                                                      : CountDaysBetween(series[bar - 1].date, end);
    news->ShowPeriod(GetModeData()->SymbolID, end, days);
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CTAChartWnd::DrawChart(CDC& dc, const CRect& clip)
{
    auto& look = m_chart.GetLook();
    if (!look.IsUsable())
        return;
    ChartPainter painter(m_chart, dc, clip);
    m_ground.Draw(dc, clip, m_chart.GetTitleRects(), [&] {
        painter.DrawGround(this);
        DrawMarks(dc);
    });
    // Titles come last, on top of the ground and the marks. They change with the current bar, for
    // which OnCurrentBarChanged invalidates just their rectangles.
    painter.DrawTitles();
}

void CTAChartWnd::DrawTo(CDC& dc)
{
    CTABaseWnd::DrawTo(dc);
    // The news is a window of its own, so the drawing of this one does not include it.
    if (auto* news = dynamic_cast<IChartNews*>(m_news.get()))
        DrawChildAt(dc, *this, *m_news, [&] { news->DrawTo(dc); });
}

void CTAChartWnd::DrawMarks(CDC& dc)
{
    auto& look = m_chart.GetLook();
    auto& series = m_chart.GetSeries();
    bool isLine = m_chart.GetOptions().mainType == ChartCloseLine;
    m_marks.Draw(dc, *look.colors, m_chart.GetArea(0).body, series.GetBars(), series.GetFrequency(),
        [&](int bar) -> std::optional<CPoint> {
            if (!GetShownBars().Contains(bar))
                return {};
            // A mark sits on what is drawn: the close for a line, the top of the bar otherwise.
            // Bars outside the view get no point.
            return CPoint(BarToX(bar), ValueToY(0, isLine ? series[bar].close : series[bar].high));
        });
    auto& rects = m_chart.GetFrame().areas;
    if (std::ssize(rects) > m_chart.GetAreaCount())
        CDrawFunc::DrawChartBorder(&dc, rects.back(), look.colors->GetColor(ColorChartBorder));
    // The selection frame is for the screen only, and a single area needs none.
    if (int selected = GetModeData()->SelChartIndex;
        GetShownAreas().size() > 1 && selected < std::ssize(rects) && !dc.IsPrinting()) {
        CRect frame = rects[selected];
        ++frame.bottom;
        CDrawFunc::DrawChartBorder(&dc, frame, look.colors->GetColor(ColorChartSelection));
    }
}

void CTAChartWnd::FillInfoHeader(TAInfoLine::Content& content) const
{
    content.TellOf(m_chart.GetSeries(), m_chart.GetCurrentBar());
}

// ---- The view -----------------------------------------------------------------------------------------------------

void CTAChartWnd::OnZoomCommand(UINT command)
{
    // Everything counts as shown only if no older bars are left to load, not merely when all
    // loaded ones fit.
    if (ChangeBarWidth(command, m_chart.GetView().ShowsAll() && !m_chart.GetSeries().HasOlder()))
        RecalcLayout();
}

void CTAChartWnd::ToggleMagnify()
{
    GetPane()->Edit([](CKChartModeData& settings) {
        auto& areas = settings.GetAreas();
        auto slot = areas.GetSlotOfArea(settings.SelChartIndex);
        if (areas.IsLayoutChanged()) {
            areas.ResetLayoutChanged();
            auto slots = areas.GetShownSlots();
            // The number of an area depends on which slots are shown, so it is found anew from the
            // slot after the reset. With slots 0, 1 and 2 shown, slot 2 is area 3, as area 0 is
            // the main chart. No slot means the main chart.
            settings.SelChartIndex = slot ? static_cast<int>(std::ranges::find(slots, *slot) - slots.begin()) + 1 : 0;
        } else if (slot != NewsSlot) {
            areas.SetLayoutFocus(slot);
        }
    });
}

void CTAChartWnd::SwitchFocusArea(bool isForward)
{
    auto shown = GetShownAreas();
    if (shown.empty())
        return;
    auto count = std::ssize(shown), place = std::ranges::find(shown, GetModeData()->SelChartIndex) - shown.begin();
    // Goes round at both ends. Adding count - 1 steps back without a negative remainder: from
    // place 0 of 3 it gives 2.
    SelectArea(shown[(place + (isForward ? 1 : count - 1)) % count]);
}

void CTAChartWnd::SelectArea(int area)
{
    // A click outside all areas gives -1 and leaves the selection alone.
    if (area >= 0 && std::exchange(GetModeData()->SelChartIndex, area) != area)
        Invalidate(FALSE);
}

void CTAChartWnd::OnPointInspected(int, const LogicPoint* point)
{
    // On the newest bar, such as index 99 of 100, the tool begins to follow new data in
    // OnDataNotify. On any other bar, or without a point, it stops.
    SetToolTracking(point && point->BarIndex + 1 == m_chart.GetSeries().GetCount());
    if (m_chart.SetInspectedBar(point ? std::optional(point->BarIndex) : std::nullopt))
        OnCurrentBarChanged();
}

// Titles and values depend on the current bar but the bars do not, so the chart body is not
// painted again.
void CTAChartWnd::OnCurrentBarChanged()
{
    InvalidateTitle();
    for (auto& rect : m_chart.GetTitleRects())
        InvalidateRect(rect, FALSE);
    ShowValues();
}

void CTAChartWnd::HideTips()
{
    m_marks.CloseTip();
    CTABaseWnd::HideTips();
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

int CTAChartWnd::HitTestAnyArea(CPoint point) const
{
    auto& rects = m_chart.GetFrame().areas;
    // Only the height counts, so the value axis beside an area belongs to it, and so does the
    // news. An area without height is never found.
    auto found = std::ranges::find_if(rects, [&](auto& rect) { return point.y >= rect.top && point.y < rect.bottom; });
    return found == rects.end() ? -1 : static_cast<int>(found - rects.begin());
}

int CTAChartWnd::HitTestDivider(CPoint point) const
{
    auto shown = GetShownAreas();
    // The first shown area has no divider above it. In tool mode none is found, which leaves the
    // mouse to the tool.
    for (size_t place = 1; place < shown.size() && !IsToolMode(); ++place) {
        if (std::abs(point.y - m_chart.GetFrame().areas[shown[place]].top) <= DividerReach)
            return shown[place];
    }
    return -1;
}

// The two areas at the divider share their height anew.
void CTAChartWnd::DragDivider(int y)
{
    auto shown = GetShownAreas();
    auto lower = std::ranges::find(shown, m_draggedDivider);
    if (lower == shown.begin() || lower == shown.end()) // one of them has vanished meanwhile
        return EndDividerDrag(false);
    auto& rects = m_chart.GetFrame().areas;
    std::vector<double> heights;
    // Current heights serve as weights. The two changed below keep their sum, so the other areas
    // keep their size. The settings stay untouched until the button is released.
    std::ranges::transform(rects, std::back_inserter(heights), &CRect::Height);
    int upper = *std::prev(lower), top = rects[upper].top, bottom = rects[*lower].bottom;
    // One text line and 2 pixels, but no more than half of both areas, or the limits of the clamp
    // would cross. With a line of 20 it is 22, yet 15 if both together have only 30.
    int least = std::min(m_chart.GetLook().GetLineHeight() + 2, (bottom - top) / 2);
    y = std::clamp(y, top + least, bottom - least);
    heights[upper] = y - top;
    heights[*lower] = bottom - y;
    Arrange(heights);
    OnViewChanged();
}

void CTAChartWnd::EndDividerDrag(bool keepsHeights)
{
    // Must come before ReleaseCapture, which sends WM_CAPTURECHANGED and so calls this again with
    // false. That inner call finds -1 and returns, where it would otherwise drop the new heights.
    if (std::exchange(m_draggedDivider, -1) < 0)
        return;
    ReleaseCapture();
    if (!keepsHeights)
        return RecalcLayout();
    GetPane()->Edit([&, frame = m_chart.GetFrame()](CKChartModeData& settings) {
        auto& areas = settings.GetAreas();
        for (int area : GetShownAreas()) {
            // Stores shares between 0 and 1, as GetWeights expects them: 300 of 500 pixels become
            // 0.6. Hidden areas keep their former share.
            auto slot = areas.GetSlotOfArea(area);
            (slot ? areas.subs[*slot].YRatio : areas.main.YRatio)
                = 1.0 * frame.areas[area].Height() / frame.plot.Height();
        }
    });
}

void CTAChartWnd::OnMouseMove(UINT flags, CPoint point)
{
    if (m_draggedDivider >= 0)
        return DragDivider(point.y);
    if (!IsToolMode())
        m_marks.UpdateTip(point);
    CTABaseWnd::OnMouseMove(flags, point);
}

void CTAChartWnd::OnLButtonDown(UINT flags, CPoint point)
{
    m_draggedDivider = HitTestDivider(point);
    if (m_draggedDivider >= 0) {
        // Lets the drag go on when the mouse leaves the window. The selection stays as it was.
        SetCapture();
        return;
    }
    SelectArea(HitTestAnyArea(point));
    CTABaseWnd::OnLButtonDown(flags, point);
}

void CTAChartWnd::OnLButtonUp(UINT flags, CPoint point)
{
    if (m_draggedDivider >= 0)
        EndDividerDrag(true);
    else
        CTABaseWnd::OnLButtonUp(flags, point);
}

void CTAChartWnd::OnCaptureChanged(CWnd*)
{
    // Another window took the mouse in mid-drag, so the stored heights come back. After a normal
    // release the drag has ended already and this does nothing.
    EndDividerDrag(false);
}

void CTAChartWnd::OnLButtonDblClk(UINT flags, CPoint point)
{
    int area = HitTestArea(point);
    // The strip above the body holds the indicator titles. With a drawing tool chosen, the double
    // click goes to the base class instead.
    if (area >= 0 && point.y < m_chart.GetArea(area).body.top && GetCurrentToolId() == ToolPointer)
        kb_command::TAIndexSetting(*GetPane());
    else
        CTABaseWnd::OnLButtonDblClk(flags, point);
}

// The menu that follows is about the area under the mouse.
void CTAChartWnd::OnRButtonDown(UINT flags, CPoint point)
{
    if (!IsToolMode())
        SelectArea(HitTestAnyArea(point));
    CTABaseWnd::OnRButtonDown(flags, point);
}

BOOL CTAChartWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    // The message also comes up from child windows such as the news, which keep their own cursor.
    if (window != this || HitTestDivider(point) < 0)
        return CTABaseWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(IDC_SIZENS));
    return TRUE;
}
