/*
 * Draws the lines of one bid and ask statistic over the trading day, with a strip of tabs below,
 * and answers the inspector's questions about them. Settings, rows and stock key belong to the
 * pane and are fetched again at each use. Recompute lays them out into m_plot, which painting, hit
 * tests and the inspector all read, so a change has to pass through Recompute before the window is
 * invalidated. Tabs and timer don't change the statistic themselves but ask the pane to select it.
 */
#include "panes/bidask/BidAskChart.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "pages/pane/DrawChild.h"
#include "pages/pane/InspectorCommand.h"
#include "panes/bidask/BidAskPaneWnd.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/intraday/DayPlot.h"
#include "util/Values.h"

IMPLEMENT_DYNCREATE(CBidAskTabCtrl, CZuvaroTabCtrl)
IMPLEMENT_DYNCREATE(CBidAskChart, CToolPaneBase)

BEGIN_MESSAGE_MAP(CBidAskChart, CToolPaneBase)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_SETCURSOR()
ON_CONTROL(QOTCN_SELCHANGE, TabsId, OnTabSelected)
ON_CONTROL(QOTCN_ROTATE, TabsId, OnTabRotation)
END_MESSAGE_MAP()

namespace {

enum Text : UINT {
    TextBidLots = 40203, // then offers and trades; the same with orders and averages
    TextBidOrders = 40206,
    TextBidAverage = 40209,
    TextTenThousandLots = 40222,
    TextTenThousandOrders = 40223,
    TextLotsPerOrder = 40224,
    TextLots = 40225,
    TextOrders = 40226,
    // The side is added to this number and to the one for the totals, which leaves room for just
    // two sides each.
    TextUnfilled = 40244,
    TextTotalUnfilled = 40246,
    TextDifference = 40248,
    TextTotalDifference = 40249,
    TextHundredLots = 40250,
    TextHundredOrders = 40251,
    TextPoint = 43758,
    TextPointInUnits = 43759,
};

constexpr int StripHeight = 18;
constexpr BYTE GridPattern = 0xAA;

bool IsAverage(UINT statistic)
{
    return statistic == StatAverages || statistic == StatTotalAverages;
}

bool CountsOrders(UINT statistic)
{
    return statistic == StatOrders || statistic == StatTotalOrders;
}

// Averages are lots per order whatever the unit of the settings is, so they are settled first; the
// other texts depend on both the scale and on whether orders are counted.
UINT GetUnitText(const CBidAskModeData& settings)
{
    auto statistic = settings.GetStatistic();
    if (IsAverage(statistic))
        return TextLotsPerOrder;
    bool countsOrders = CountsOrders(statistic);
    if (settings.IsUnscaled())
        return countsOrders ? TextOrders : TextLots;
    if (settings.UsesHundredUnits())
        return countsOrders ? TextHundredOrders : TextHundredLots;
    return countsOrders ? TextTenThousandOrders : TextTenThousandLots;
}

// The texts of the sides follow each other, so bids, offers and trades are reached by adding the
// side; a difference has a single text for its one line.
UINT GetLineText(UINT statistic, int side)
{
    auto ofSide = static_cast<UINT>(side);
    switch (statistic) {
    case StatUnfilled:
        return TextUnfilled + ofSide;
    case StatTotalUnfilled:
        return TextTotalUnfilled + ofSide;
    case StatDifference:
        return TextDifference;
    case StatTotalDifference:
        return TextTotalDifference;
    default:
        return (IsAverage(statistic) ? TextBidAverage : CountsOrders(statistic) ? TextBidOrders : TextBidLots) + ofSide;
    }
}

}

// The tabs stand in the order of the effective chart ids, which OnTabSelected relies on to turn a
// tab back into a statistic. When the current statistic isn't among them, the first tab is
// selected.
void CBidAskTabCtrl::BuildTabs(const CBidAskModeData& settings)
{
    auto& offered = settings.GetEffectiveChartIDs();
    RemoveAllTabs();
    for (auto statistic : offered)
        InsertTab(GetTabCount(), GetStatisticTabName(statistic, settings));
    auto place = std::ranges::find(offered, settings.GetStatistic()) - offered.begin();
    SetCurSel(place == std::ssize(offered) ? 0 : static_cast<int>(place));
    SetTabRotate(settings.Rotate);
}

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CBidAskChart::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the painting of the chart from running over the tabs, which are a child window.
    create.style |= WS_CLIPCHILDREN;
    // Without CS_DBLCLKS Windows would send no double clicks, and the inspector couldn't be
    // toggled by them.
    create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    return CToolPaneBase::PreCreateWindow(create);
}

int CBidAskChart::OnCreate(const CREATESTRUCT*)
{
    // Returning -1 makes the creation of the window fail. The tabs start with an empty rectangle
    // and get their place in OnLooksChanged.
    return GetPane() && m_tabs.Create(WS_VISIBLE, CRect(), this, TabsId) ? 0 : -1;
}

void CBidAskChart::OnDestroy()
{
    KillTimer(RotationTimer);
    CToolPaneBase::OnDestroy();
}

CBidAskPaneWnd* CBidAskChart::GetPane() const
{
    // The cast is unchecked: the host window has to be a CBidAskPaneWnd, or null.
    return static_cast<CBidAskPaneWnd*>(GetHostWnd());
}

const CBidAskModeData* CBidAskChart::GetSettings() const
{
    return GetPane() ? GetPane()->GetBidAskModeData() : nullptr;
}

std::span<const BidAskRow> CBidAskChart::GetRows() const
{
    return GetPane() ? GetPane()->GetRows() : std::span<const BidAskRow>();
}

CFontSize CBidAskChart::GetToolFontSize() const
{
    return GetSettings() ? GetSettings()->m_font : CToolPaneBase::GetToolFontSize();
}

// ---- Changes ------------------------------------------------------------------------------------------------------

void CBidAskChart::OnReloaded()
{
    auto* settings = GetSettings();
    if (!settings)
        return;
    m_tabs.BuildTabs(*settings);
    // Setting a timer that already runs replaces it, so after a reload the current statistic gets
    // a full interval, CycleTime being in seconds.
    if (settings->Rotate)
        SetTimer(RotationTimer, static_cast<UINT>(settings->CycleTime) * 1000);
    else
        KillTimer(RotationTimer);
    OnLooksChanged();
    if (GetCurrentToolId() == ToolInspector)
        AnchorToolToNewest();
}

void CBidAskChart::OnLooksChanged()
{
    auto* settings = GetSettings();
    auto* colors = GetColorSetOf(this);
    if (!settings || !colors)
        return;
    if (auto* font = settings->GetFontRef(FontText))
        m_tabs.SetTabFont(font->GetFont(), FALSE);
    m_tabs.SetBKColor(colors->GetStyleColumn(), colors->GetColor(ColorPaneBack));
    // A height of 0 hides the tabs. Recompute takes the same height off the plot, so both have to
    // be brought up to date together.
    int height = GetTabsHeight();
    CRect client;
    GetClientRect(client);
    m_tabs.MoveWindow(0, client.bottom - height, client.Width(), height);
    m_tabs.ShowWindow(height > 0 ? SW_SHOWNA : SW_HIDE);
    Recompute();
    Invalidate(FALSE);
}

// Only the end of the lines, unless the scale has changed.
void CBidAskChart::OnRowsChanged()
{
    // Copied because Recompute replaces the plot, and the old scale is needed for the comparison.
    auto before = m_plot.series;
    Recompute();
    // With the same range and opening the older pixels are still right and the newest strip is
    // enough. While the inspector is on, the whole chart is redrawn.
    bool isSameScale = before.range == m_plot.series.range && before.opening == m_plot.series.opening;
    if (isSameScale && GetCurrentToolId() != ToolInspector)
        InvalidateRect(GetNewestStrip(), FALSE);
    else
        Invalidate(FALSE);
    if (GetCurrentToolId() == ToolInspector && IsToolTracking())
        AnchorToolToNewest();
}

CRect CBidAskChart::GetNewestStrip() const
{
    auto rows = GetRows();
    auto strip = m_plot.whole;
    // The strip starts at the third row from the end and so covers the last two segments, which
    // change when the newest row is updated or another follows. With 31 rows it begins at row 28.
    // With two rows or fewer the whole plot is redrawn.
    if (rows.size() > 2) {
        int width = GetSettings()->LineWidth;
        // A pen of this width reaches beyond the points themselves, so the strip is widened on
        // both sides, within the plot.
        strip.left = std::max<int>(strip.left, m_plot.TimeToX(rows[rows.size() - 3].time) - width);
        strip.right = std::min<int>(strip.right, m_plot.TimeToX(rows.back().time) + width) + 1;
    }
    return strip;
}

void CBidAskChart::Recompute()
{
    // Emptied first, so that an early return leaves a plot that DrawChart recognises as empty, not
    // one of older rows.
    m_plot = {};
    auto* settings = GetSettings();
    auto* key = GetPane() ? GetPane()->GetStockKey() : nullptr;
    auto* digits = settings ? settings->GetSmallerFontRef(FontDigit) : nullptr;
    // This covers missing settings too, as the font is null without them; below here they can be
    // used unchecked.
    if (!digits)
        return;
    std::vector<TradeSection> sections;
    if (key)
        GetTradeSections(key, sections);
    BidAskPlot::Request request { .font = digits, .titleHeight = digits->GetHeight() / 2 + 2 };
    // The time axis runs from the start of the first section to the end of the last, with any
    // breaks between them inside. Without sections the request keeps its own default times.
    if (!sections.empty()) {
        request.openTime = sections.front().start;
        request.closeTime = sections.back().end;
    }
    GetClientRect(request.bounds);
    request.bounds.bottom -= GetTabsHeight();
    auto unit = settings->GetUnit();
    m_plot = BidAskPlot::Layout(BidAskSeries::Make(GetRows(), settings->GetStatistic(), unit), request);
}

int CBidAskChart::GetTabsHeight() const
{
    CRect client;
    GetClientRect(client);
    // The strip is given up when the window isn't taller than it, since nothing would be left for
    // the chart.
    bool isShown = GetSettings() && GetSettings()->ShowTab && client.Height() > StripHeight;
    return isShown && !IsMainFrameDispMode2(this) ? StripHeight : 0;
}

void CBidAskChart::OnSize(UINT type, int width, int height)
{
    // A minimised or empty window keeps its last layout.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0)
        OnLooksChanged();
}

void CBidAskChart::OnTimer(UINT_PTR id)
{
    auto* pane = GetPane();
    // The timer goes on running while the pane is hidden or busy or a tool is in use; its ticks
    // are just passed over, so rotation resumes by itself.
    if (id == RotationTimer && pane && pane->IsShown() && !pane->IsBusy() && !IsToolMode())
        pane->SelectStatistic(GetSettings()->GetNextStatistic(1));
}

void CBidAskChart::OnTabSelected()
{
    auto& offered = GetSettings()->GetEffectiveChartIDs();
    // A selection of -1 becomes a huge unsigned number and fails the comparison, like a tab beyond
    // the offered statistics.
    if (auto tab = static_cast<std::size_t>(m_tabs.GetCurSel()); tab < offered.size())
        GetPane()->SelectStatistic(offered[tab]);
}

void CBidAskChart::OnTabRotation()
{
    GetPane()->ToggleRotation();
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CBidAskChart::OnPaint()
{
    CPaintDC dc(this);
    DrawChart(dc);
    // Comes last, so that the marks of the tool lie on top of the chart.
    DrawToolTracking(dc);
}

void CBidAskChart::PrintTo(CDC& dc)
{
    DrawChart(dc);
    // The tabs are a window of their own and not part of DrawChart, so they are printed
    // separately, and only when they are shown.
    if (GetTabsHeight() > 0)
        DrawChildAt(dc, *this, m_tabs, [&] { m_tabs.PrintToDC(&dc); });
}

void CBidAskChart::DrawChart(CDC& dc) const
{
    auto* settings = GetSettings();
    auto* colors = GetColorSetOf(this);
    auto* digits = settings ? settings->GetSmallerFontRef(FontDigit) : nullptr;
    if (!digits || !colors)
        return;
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    if (m_plot.IsEmpty())
        return;
    auto frame = m_plot.whole;
    // One pixel larger on each side, so the border lies around the plot and not on its lines.
    frame.InflateRect(1, 1);
    dc.FillSolidRect(frame, colors->GetColor(ColorPlotBack));
    DrawGrid(dc, *colors, *digits);
    CDrawFunc::DrawChartBorder(&dc, frame, colors->GetColor(ColorPlotBorder));

    int state = dc.SaveDC();
    // Keeps thick lines within the plot. RestoreDC lifts the clipping again, otherwise what is
    // drawn later on this context would be cut off too.
    dc.IntersectClipRect(m_plot.whole);
    for (int side = Bids; side < SideCount; ++side)
        DrawLine(dc, side, colors->GetColor(BidAskColors[side]));
    dc.RestoreDC(state);
}

void CBidAskChart::DrawGrid(CDC& dc, const CColorSet& colors, CFontRef& font) const
{
    constexpr int TextGap = 3;
    auto& plot = m_plot.whole;
    auto grid = colors.GetColor(ColorPlotGrid), back = colors.GetColor(ColorPlotBack);
    CContextObjHandler selected(&dc, font.GetFont());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(colors.GetColor(ColorPlain));
    for (auto& label : m_plot.values) {
        // A grid line at the edge would fall on the border, so it is left out; its label is still
        // drawn.
        if (label.y > plot.top && label.y < plot.bottom - 1)
            CDrawFunc::DrawArtLine(&dc, { plot.left, label.y }, { plot.right, label.y }, GridPattern, grid, back);
        // The text is centred on its line and ends 3 pixels left of the plot: with a font 16 high
        // and a line at 100 it starts at 92.
        CRect place(0, label.y - font.GetHeight() / 2, plot.left - TextGap, label.y + font.GetHeight());
        dc.DrawText(label.text, place, DT_RIGHT | DT_TOP | DT_SINGLELINE | DT_NOCLIP);
    }
    if (!m_plot.opening.IsRectEmpty()) // the scale is broken here
        dc.FillSolidRect(plot.left, m_plot.opening.bottom, plot.Width(), 1, colors.GetColor(ColorPlotBorder));

    dc.SetTextColor(colors.GetColor(ColorPlotTime));
    for (auto& label : m_plot.hours) {
        if (label.x > plot.left && label.x < plot.right)
            CDrawFunc::DrawArtLine(&dc, { label.x, plot.top }, { label.x, plot.bottom }, GridPattern, grid, back);
        dc.TextOut(label.left, plot.bottom + font.GetHeight() / 4, label.text);
    }
}

void CBidAskChart::DrawLine(CDC& dc, int side, COLORREF color) const
{
    auto rows = GetRows();
    std::vector<POINT> points;
    // A side without a line has no values at all, and the count is then 0.
    int count = std::min(static_cast<int>(rows.size()), static_cast<int>(m_plot.series.lines[side].size()));
    for (int row = 0, last = 0; row < count; ++row) {
        int time = rows[row].time;
        // Only a time later than all before it gives a point, so the line doesn't run back. Times
        // of 0, 32400, 32400 and 32460 give two points, from the second and the fourth row.
        if (time > last)
            points.push_back(m_plot.ToPixel(side, row, time));
        last = std::max(last, time);
    }
    int width = GetSettings()->LineWidth;
    // A polyline needs two points, so a single one is drawn as a small block: 4 by 3 pixels for a
    // width of 3.
    if (points.size() == 1)
        dc.FillSolidRect(points[0].x, points[0].y - width / 2, width + 1, width, color);
    CPen pen(PS_SOLID, width, color);
    CContextObjHandler selected(&dc, &pen);
    if (points.size() > 1)
        dc.Polyline(points.data(), static_cast<int>(points.size()));
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

// The keyboard belongs to the pane.
void CBidAskChart::OnLButtonDown(UINT flags, CPoint point)
{
    if (GetPane())
        GetPane()->SetFocus();
    CToolPaneBase::OnLButtonDown(flags, point);
}

void CBidAskChart::OnLButtonDblClk(UINT, CPoint point)
{
    if (GetPane() && m_plot.whole.PtInRect(point))
        ToggleInspectorTool(*GetPane());
}

BOOL CBidAskChart::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    HCURSOR cursor = LoadCursor(IDC_ARROW);
    bool isOfPage = GetPane() && GetPane()->GetPageCursor(&cursor);
    // The cursor of the page goes first, and the base class isn't asked then. Otherwise the base
    // class may set one of its own, and the arrow is used only when it doesn't.
    if (isOfPage || !CToolPaneBase::OnSetCursor(window, hitTest, message))
        ::SetCursor(cursor);
    return TRUE;
}

// ---- For the inspector --------------------------------------------------------------------------------------------

void CBidAskChart::OnPointInspected(int, const LogicPoint* point)
{
    // Tracking holds only while the newest bar is inspected; OnRowsChanged then moves the tool
    // along to each new row. Pointing at an older bar, or at none, ends that.
    SetToolTracking(point && point->BarIndex == GetShownBars().last);
}

std::optional<AreaInfo> CBidAskChart::GetAreaInfo(int area) const
{
    if (area < 0 || area >= GetAreaCount() || m_plot.GetRect(area).IsRectEmpty() || GetRows().empty())
        return {};
    auto& rect = m_plot.GetRect(area);
    // The second rectangle is the axis with the values, from the window's left edge to just beside
    // the plot.
    return AreaInfo { rect, CRect(0, rect.top, rect.left - 1, rect.bottom), m_plot.timeAxis, GetSettings()->Freq };
}

BarSpan CBidAskChart::GetShownBars() const
{
    // Without rows the last bar is -1, so callers have to look at the rows before they use it as a
    // bound.
    return { 0, static_cast<int>(GetRows().size()) - 1 };
}

std::optional<LogicPoint> CBidAskChart::GetBar(int bar) const
{
    auto rows = GetRows();
    auto* key = GetPane() ? GetPane()->GetStockKey() : nullptr;
    if (!key || bar < 0 || bar >= std::ssize(rows))
        return {};
    auto place = static_cast<std::size_t>(bar);
    auto value = [&](int side) {
        auto& line = m_plot.series.lines[side];
        // A side that has no line in this statistic reads as 0.
        return place < line.size() ? line[place] : 0;
    };
    double main = value(m_plot.series.GetMainSide());
    // The point has the form of a price bar: bids, offers and trades travel in its Open, High and
    // Low, from where GetInspectItems and GetSymbolInfoText take them again.
    return LogicPoint { bar, main, key->GetTradingDate(), rows[place].time, value(Bids), value(Offers), value(Trades),
        main };
}

std::optional<int> CBidAskChart::FindBar(int date, int time) const
{
    auto rows = GetRows();
    auto* key = GetPane() ? GetPane()->GetStockKey() : nullptr;
    // Finds the last row that isn't later than the time, for which the rows must be in ascending
    // order: with rows at 9:00, 9:01 and 9:03, a time of 9:02 gives bar 1. A time before the first
    // row gives none.
    auto after = std::ranges::upper_bound(rows, time, {}, &BidAskRow::time);
    if (!key || date != key->GetTradingDate() || after == rows.begin())
        return {};
    return static_cast<int>(after - rows.begin()) - 1;
}

int CBidAskChart::BarToX(int bar) const
{
    auto rows = GetRows();
    // Checked before the clamp, whose upper bound would be -1 and below its lower one.
    if (rows.empty())
        return 0;
    return m_plot.TimeToX(rows[std::clamp<int>(bar, 0, GetShownBars().last)].time);
}

int CBidAskChart::XToBar(int x) const
{
    auto rows = GetRows();
    // Distances are measured in pixels; when two rows are equally near, the earlier one wins.
    auto nearest
        = std::ranges::min_element(rows, {}, [&](auto& row) { return std::abs(m_plot.TimeToX(row.time) - x); });
    return nearest == rows.end() ? 0 : static_cast<int>(nearest - rows.begin());
}

bool CBidAskChart::CountsWholes() const
{
    // An average is a quotient and needs its decimals even when the numbers aren't scaled.
    return GetSettings()->IsUnscaled() && !IsAverage(GetSettings()->GetStatistic());
}

CString CBidAskChart::FormatValue(double value) const
{
    return FormatBidAskNumber(value, CountsWholes() ? 0 : 2);
}

CString CBidAskChart::FormatAxisValue(int, double value) const
{
    // The axis makes do with one decimal where FormatValue shows two.
    return FormatBidAskNumber(value, CountsWholes() ? 0 : 1);
}

CString CBidAskChart::FormatBarTime(const LogicPoint& point) const
{
    return FormatClock(point.Time);
}

CString CBidAskChart::GetSymbolInfoText(int, const LogicPoint& point) const
{
    auto* key = GetPane() ? GetPane()->GetStockKey() : nullptr;
    if (!key)
        return {};
    CString name;
    key->GetName(name);
    return FormatText(GetString(CountsWholes() ? TextPointInUnits : TextPoint), name, FormatClock(point.Time),
        point.Open, point.High, point.Low);
}

std::vector<CInspectItem> CBidAskChart::GetInspectItems(int area, const LogicPoint& point) const
{
    auto* key = GetPane() ? GetPane()->GetStockKey() : nullptr;
    auto* colors = GetColorSetOf(this);
    if (!key || !colors)
        return {};
    CString name;
    key->GetName(name);
    auto plain = colors->GetColor(ColorPlain);
    std::vector<CInspectItem> items { { GetString(texts::MinuteTime), FormatClock(point.Time), plain },
        { GetString(texts::SymbolName), name, plain }, { GetString(GetUnitText(*GetSettings())), {}, plain } };
    // The side advances after an empty line as well, otherwise the values behind it would get the
    // name and colour of the wrong side.
    for (int side = Bids; double value : { point.Open, point.High, point.Low }) {
        if (!m_plot.series.lines[side].empty()) {
            items.push_back({ GetString(GetLineText(GetSettings()->GetStatistic(), side)), FormatValue(value),
                colors->GetColor(BidAskColors[side]) });
        }
        ++side;
    }
    items.push_back({ GetString(texts::Cursor), FormatAxisValue(area, point.Value), plain });
    return items;
}
