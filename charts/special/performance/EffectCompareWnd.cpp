/*
 * Draws the performance of several symbols as percentage lines over common date columns, with a
 * legend above, values on the right and dates below. RecalcLayout turns the data into the plot
 * rectangle, the axes and the column count, which drawing, the mouse and the inspector then read,
 * so it has to run after each change of data or size. A mere quote renews the legend alone unless
 * that moves the plot. Columns serve as bar indexes for the tools, and there is just one area, 0.
 */
#include "charts/special/performance/EffectCompareWnd.h"

#include "charts/engine/ChartPainter.h"
#include "charts/engine/Periods.h"
#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Calendar.h"
#include "libs/market/Fields.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/OpeningTrial.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "pages/pane/InspectorCommand.h"
#include "pages/pane/PaneWnd.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"
#include "util/DatePeriods.h"
#include "util/Values.h"

#include <cmath>

IMPLEMENT_DYNAMIC(CEffectCompareWnd, CToolPaneBase)

BEGIN_MESSAGE_MAP(CEffectCompareWnd, CToolPaneBase)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace {

enum : UINT {
    TextRangeChange = 40571,
    TextChangeRatio = 41065,
    TextPointInfo = 43766,
    TextWeek = 60076,
};
constexpr int ColorMainLine = 371; // the others follow
constexpr BYTE GridPattern = 0xAA;
constexpr int Margin = 2, LongestEmptyRange = 36600; // days
constexpr const char* NoPrice = "--";

// The week that holds January 1 is week 1, and a new one begins on the day that WeekDay numbers 0.
// If January 1 has the number 3, January 4 gives (3 + 3) / 7 + 1 = 1 and January 5 gives (4 + 3) /
// 7 + 1 = 2.
int GetWeekOfYear(int date)
{
    int newYear = date / 10000 * 10000 + 101;
    return (market::DaysSince1970(date) - market::DaysSince1970(newYear) + market::WeekDay(newYear)) / 7 + 1;
}

CString FormatChange(double percent)
{
    // Negative numbers bring their own sign, and zero gets none.
    return FormatText("%s%.2f%%", percent > 0 ? "+" : "", percent);
}

}

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CEffectCompareWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Without CS_DBLCLKS Windows sends no double clicks, and OnLButtonDblClk would never run.
    create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    return CToolPaneBase::PreCreateWindow(create);
}

int CEffectCompareWnd::OnCreate(const CREATESTRUCT*)
{
    // A result of -1 makes the creation of the window fail.
    return m_toolTip.Create(this, 0) ? 0 : -1;
}

void CEffectCompareWnd::OnDestroy()
{
    m_alerts.Remove();
    CToolPaneBase::OnDestroy();
}

// Null without a pane or without performance settings.
const CEffectModeData* CEffectCompareWnd::GetModeData() const
{
    auto* pane = GetHostWnd();
    return pane ? dynamic_cast<CEffectModeData*>(pane->GetModeData(ModePerformance)) : nullptr;
}

// Layout and drawing test IsUsable first and then use GetModeData without a check of their own. A
// look made without settings must therefore stay unusable.
ChartLook CEffectCompareWnd::GetLook() const
{
    auto* settings = GetModeData();
    return settings ? ChartLook::Of(*this, *settings) : ChartLook();
}

COLORREF CEffectCompareWnd::GetLineColor(size_t place) const
{
    // Colours go by place: the main symbol has 371, the second of the others 373. Without a colour
    // set the line is black.
    auto* colors = GetColorSetOf(this);
    return colors ? colors->GetColor(ColorMainLine + static_cast<int>(place)) : 0;
}

// ---- Changes ------------------------------------------------------------------------------------------------------

void CEffectCompareWnd::OnReloaded()
{
    // Must come before OnDataChanged, which then moves the tool to the newest column instead of
    // leaving it at an old one.
    SetToolTracking(true);
    OnDataChanged();
}

void CEffectCompareWnd::OnDataChanged()
{
    RecalcLayout();
    Invalidate(FALSE);
    // A tracking tool follows the newest column. Otherwise it stays where the user put it and is
    // only told of the change.
    if (IsToolTracking())
        AnchorToolToNewest();
    else
        NotifyTool(true);
}

void CEffectCompareWnd::OnQuoteChanged()
{
    if (auto look = GetLook(); look.IsUsable()) {
        // New prices can change the height of the legend. Only then do the plot and its axis have
        // to be laid out again; otherwise the lines stay as they are.
        int top = m_plot.top;
        LayOutLegend(look);
        if (m_plot.top != top)
            RecalcLayout();
        Invalidate(FALSE);
    }
}

void CEffectCompareWnd::OnSize(UINT type, int width, int height)
{
    // A minimized or empty window keeps its last layout.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0) {
        RecalcLayout();
        Invalidate(FALSE);
    }
}

// ---- Layout -------------------------------------------------------------------------------------------------------

std::vector<PerformanceLegend::Entry> CEffectCompareWnd::MakeLegend(const ChartLook& look) const
{
    auto& settings = *GetModeData();
    std::vector<PerformanceLegend::Entry> entries;
    for (size_t place = 0; auto& symbol : m_data.GetSymbols()) {
        // Counted for unknown symbols too, because colours and lines go by place and not by legend
        // entry.
        size_t line = place++;
        if (!symbol.key)
            continue;
        auto& entry = entries.emplace_back();
        entry.symbol = symbol.id;
        entry.name = FormatSymbolTitle(symbol.id, {}, settings.ShowSymbolID);
        entry.color = GetLineColor(line);
        int state = symbol.key->GetField(market::FieldState), deferral = symbol.key->GetField(market::FieldDeferral);
        entry.badge = GetStateBadge(state, deferral, look.colors);
        entry.badgeTip = GetHaltStateText(state, deferral);
        if (entry.badgeTip.IsEmpty())
            entry.badgeTip = GetHKSessionName(state);
        if (settings.HidePrice)
            continue;
        auto& data = m_data.GetLines().GetLines()[line];
        auto bars = symbol.bars.GetBars();
        // When the range ends before the symbol's newest bar, the present price doesn't belong to
        // it, and the last close within the range is shown.
        bool hasEnded = !data.bars.empty() && data.bars.back().date < bars.back().date;
        int price = symbol.key->GetField(market::FieldPrice);
        bool isLast = !hasEnded && symbol.key->HasPrice(price) && !IsOpeningTrial(*symbol.key);
        // Falls back to the last close of the range or of the loaded bars. Zero stands for no
        // price and shows as NoPrice.
        if (!isLast)
            price = hasEnded ? data.bars.back().close : bars.empty() ? 0 : bars.back().close;
        entry.price = NoPrice;
        if (price > 0)
            entry.price = FormatPriceOf(*symbol.key, price);
        // Only a live price gets an age mark; a close taken from the bars has none.
        if (price > 0 && isLast)
            entry.price += GetPriceAgeMark(*symbol.key);
        // The change counts from the first close of the range: from 50 to 55 it is (55 / 50 - 1) *
        // 100, shown as "(+10.00%)". A symbol that starts late has no price at the start of the
        // range, so it shows none.
        if (price <= 0 || data.startsLate || data.bars.empty())
            entry.change = NoPrice;
        else
            entry.change = "(" + FormatChange((price * 1.0 / data.bars.front().close - 1) * 100) + ")";
    }
    return entries;
}

void CEffectCompareWnd::LayOutLegend(const ChartLook& look)
{
    CRect client;
    GetClientRect(client);
    // In a client area 300 pixels high the legend may take 200.
    CSize room(client.Width(), client.Height() * 2 / 3); // the rest is the chart's
    int height = m_legend.LayOut(look, room, MakeLegend(look), m_alerts.AreShown());
    // The extra pixel is for the border, which DrawChart puts just outside the plot. A legend of
    // 20 pixels gives a top of 23.
    m_plot.top = height + Margin + 1;

    SymbolAlertMarks marks;
    // Ids start again from 1 at each layout, so the old tips and their rectangles have to go
    // first.
    m_toolTip.ClearAllToolTip(this);
    for (UINT id = 1; auto& entry : m_legend.GetEntries()) {
        if (!entry.alertRect.IsRectEmpty())
            marks.push_back({ entry.symbol, entry.alertRect });
        if (!entry.badgeRect.IsRectEmpty())
            m_toolTip.AddRectTool(this, entry.badgeTip, entry.badgeRect, id++);
    }
    m_alerts.Place(std::move(marks));
}

// Without data the days of the range, so that the chart says what it would show.
std::vector<int> CEffectCompareWnd::GetAxisDates() const
{
    std::vector<int> dates;
    auto& lines = m_data.GetLines();
    for (int column = 0; column < lines.GetCount(); ++column)
        dates.push_back(lines.GetColumn(column).date);
    if (!dates.empty())
        return dates;
    auto range = GetModeData()->GetRange(GetMarketToday());
    int first = market::DaysSince1970(range.start), last = market::DaysSince1970(range.end);
    // The last day itself is left out. A range of LongestEmptyRange days or more gives no dates at
    // all, which bounds the list.
    for (int day = first; day < last && last - first < LongestEmptyRange; ++day)
        dates.push_back(market::DateOfDays(day));
    return dates;
}

void CEffectCompareWnd::RecalcLayout()
{
    auto look = GetLook();
    if (!look.IsUsable())
        return;
    CRect client;
    GetClientRect(client);
    // Comes first because it sets m_plot.top, from which the value axis is laid out.
    LayOutLegend(look);
    CClientDC dc(this);
    auto measure = [&](const CString& text) { return look.digits->CalcTextSizeCached(&dc, text).cx; };

    int lineHeight = look.digits->GetHeight();
    // Leaves one and a half text lines and two margins for the dates: with a line height of 12 and
    // a bottom of 300 the plot ends at 300 - 18 - 4 = 278.
    m_plot.bottom = client.bottom - lineHeight * 3 / 2 - 2 * Margin;
    // Laid out before the right edge is known, since the widest label decides how much room the
    // plot has to give up there.
    m_axis = LayOutPercentAxis(m_data.GetLines().GetValues(), m_plot.top, m_plot.bottom - 1, lineHeight);
    int axisWidth = 0;
    for (auto& label : m_axis.labels)
        axisWidth = std::max<int>(axisWidth, measure(label.text) + 3 * Margin);
    m_plot.left = Margin + 1;
    m_plot.right = client.right - axisWidth - Margin;
    m_valueAxis = { m_plot.right + Margin, m_plot.top, client.right, m_plot.bottom };
    m_dateAxis = { m_plot.left, m_plot.bottom + 1, client.right, client.bottom };

    auto dates = GetAxisDates();
    // BarToX divides by this count and reads the left and right edges, so all three must be set
    // before the date labels are placed.
    m_columnCount = static_cast<int>(dates.size());
    bool hasMonths = CFrequencyUtility::IsDAdjustD(GetModeData()->GetFrequency());
    m_dateLabels
        = LayOutDateLabels(dates, hasMonths, [this](int column) { return BarToX(column); }, m_plot.right, measure);
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CEffectCompareWnd::OnPaint()
{
    CPaintDC dc(this);
    DrawTo(dc);
    // Kept out of DrawTo, which gives the chart without the tool's marks.
    DrawToolTracking(dc);
}

void CEffectCompareWnd::DrawTo(CDC& dc)
{
    auto look = GetLook();
    if (!look.IsUsable())
        return;
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, look.colors->GetColor(ColorPaneBack));
    m_legend.Draw(dc, look);
    m_alerts.Draw(dc);
    // A window too small for a plot still shows its background, legend and alerts.
    if (m_plot.IsRectEmpty())
        return;
    DrawChart(dc, look);
    DrawTimeAxisLabels(dc, look, m_dateAxis, m_dateLabels);
    // Without data there are no percentages to label, but the dates of the range are still shown.
    if (m_data.GetLines().GetCount() > 0)
        DrawScaleLabels(dc, look, m_valueAxis, m_axis.labels);
}

// The lines are drawn from the last place down to 0. The main one is a pixel wider than the
// others, so a LineWidth of 1 gives it 2.
void CEffectCompareWnd::DrawChart(CDC& dc, const ChartLook& look) const
{
    auto frame = m_plot;
    frame.InflateRect(1, 1);
    dc.FillSolidRect(frame, look.colors->GetColor(ColorChartPlot));
    CDrawFunc::DrawChartBorder(&dc, frame, look.colors->GetColor(ColorChartBorder));
    // The saved state brings back the old clipping afterwards; otherwise the axis labels outside
    // the plot would be cut off.
    int state = dc.SaveDC();
    dc.IntersectClipRect(m_plot);
    if (GetModeData()->DrawGrid)
        DrawGrid(dc, look);
    // The first ones lie on top.
    for (size_t place = m_data.GetLines().GetLines().size(); place-- > 0;)
        DrawLine(dc, place, GetModeData()->LineWidth + (place == 0));
    dc.RestoreDC(state);
}

void CEffectCompareWnd::DrawGrid(CDC& dc, const ChartLook& look) const
{
    auto color = look.colors->GetColor(ColorChartGrid), back = look.colors->GetColor(ColorPaneBack);
    for (auto& label : m_dateLabels)
        CDrawFunc::DrawArtLine(&dc, { label.x, m_plot.top }, { label.x, m_plot.bottom }, GridPattern, color, back);
    for (auto& label : m_axis.labels)
        CDrawFunc::DrawArtLine(&dc, { m_plot.left, label.y }, { m_plot.right, label.y }, GridPattern, color, back);
}

void CEffectCompareWnd::DrawLine(CDC& dc, size_t place, int width) const
{
    // Columns without a value are skipped, so the line runs straight from the point before a gap
    // to the one after it.
    auto& values = m_data.GetLines().GetLines()[place].values;
    std::vector<POINT> points;
    for (int column = 0; column < std::ssize(values); ++column) {
        if (values[column] != TANoValue)
            points.push_back({ BarToX(column), m_axis.scale.ToY(values[column]) });
    }
    CPen pen(PS_SOLID | PS_ENDCAP_SQUARE, width, GetLineColor(place));
    // Declared after the pen and so destroyed before it: the pen is out of the DC by the time it
    // is deleted.
    CContextObjHandler<CPen> selected(&dc, &pen);
    // A line needs two points. A single one becomes a square around it, 3 by 3 pixels for a width
    // of 1.
    if (points.size() > 1)
        dc.Polyline(points.data(), static_cast<int>(points.size()));
    else if (points.size() == 1)
        dc.FillSolidRect(points[0].x - width, points[0].y - width, 2 * width + 1, 2 * width + 1, GetLineColor(place));
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

void CEffectCompareWnd::OnMouseMove(UINT flags, CPoint point)
{
    // Windows reports the leaving mouse once per request, so each move asks again.
    TRACKMOUSEEVENT leave { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&leave);
    m_alerts.OnMouse(point, false);
    DispatchMouseMove(flags, point);
}

// The keyboard belongs to the pane.
void CEffectCompareWnd::OnLButtonDown(UINT flags, CPoint point)
{
    if (auto* pane = GetHostWnd())
        pane->SetFocus();
    m_alerts.OnMouse(point, true);
    CToolPaneBase::OnLButtonDown(flags, point);
}

void CEffectCompareWnd::OnLButtonDblClk(UINT, CPoint point)
{
    // Double clicks on the legend or the axes do nothing.
    if (auto* pane = m_plot.PtInRect(point) ? GetHostWnd() : nullptr)
        ToggleInspectorTool(*pane);
}

BOOL CEffectCompareWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    HCURSOR cursor = LoadCursor(IDC_ARROW);
    // The page's cursor goes first, then the one of the base class, and the arrow is left for when
    // neither applies. The result TRUE keeps Windows from setting another one.
    bool isOfPage = GetHostWnd() && GetHostWnd()->GetPageCursor(&cursor);
    if (isOfPage || !CToolPaneBase::OnSetCursor(window, hitTest, message))
        ::SetCursor(cursor);
    return TRUE;
}

// ---- For the inspector --------------------------------------------------------------------------------------------

void CEffectCompareWnd::OnPointInspected(int, const LogicPoint* point)
{
    // Tracking stays on only while the last shown column is inspected; any other column, or no
    // point, ends it. OnDataChanged goes by this when new data arrives.
    SetToolTracking(point && point->BarIndex == GetShownBars().last);
}

std::optional<AreaInfo> CEffectCompareWnd::GetAreaInfo(int area) const
{
    // Without data there is no area for the tools, even though the empty plot is drawn.
    if (area != 0 || m_plot.IsRectEmpty() || m_data.GetLines().GetCount() == 0)
        return {};
    return AreaInfo { m_plot, m_valueAxis, m_dateAxis, m_data.GetLines().GetFrequency() };
}

// Gives the middle of a column. With the left edge at 3, a width of 100 and 10 columns, bar 0 is
// at 3 + 100 / 20 = 8 and bar 1 at 3 + 300 / 20 = 18. The product is taken in 64 bits so that it
// can't overflow, and no columns count as one.
int CEffectCompareWnd::BarToX(int bar) const
{
    return m_plot.left
        + static_cast<int>((2 * std::int64_t { bar } + 1) * m_plot.Width() / (2 * std::max(m_columnCount, 1)));
}

// The reverse of BarToX: in its example x = 18 gives 15.5 * 10 / 100 = 1.55, so bar 1. Rounding
// down and not towards zero matters left of the plot, where x = 0 gives -0.25 and so -1 instead of
// bar 0. The result may lie outside the data, which GetBar checks.
int CEffectCompareWnd::XToBar(int x) const
{
    return static_cast<int>(
        std::floor((x - m_plot.left + 0.5) * std::max(m_columnCount, 1) / std::max<int>(m_plot.Width(), 1)));
}

int CEffectCompareWnd::GetBarWidth() const
{
    // At least 1, also when there are more columns than pixels.
    return std::max(static_cast<int>(m_plot.Width()) / std::max(m_columnCount, 1), 1);
}

// That of the first symbol that has a bar there.
std::optional<LogicPoint> CEffectCompareWnd::GetBar(int bar) const
{
    auto& lines = m_data.GetLines();
    // Checked against the data and not m_columnCount, which also counts the dates of an empty
    // chart.
    if (bar < 0 || bar >= lines.GetCount())
        return {};
    LogicPoint point { .BarIndex = bar, .Date = lines.GetColumn(bar).date };
    for (auto& line : lines.GetLines()) {
        if (auto* own = lines.FindBar(line, bar)) {
            // Measured from that symbol's own first close in the range, so that the point fits the
            // percentage axis. If no symbol has a bar in the column, only its index and date are
            // set.
            auto toPercent = [&](int price) { return (price * 1.0 / line.bars.front().close - 1) * 100; };
            point.Open = toPercent(own->open);
            point.High = toPercent(own->high);
            point.Low = toPercent(own->low);
            point.Value = point.Close = toPercent(own->close);
            break;
        }
    }
    return point;
}

CString CEffectCompareWnd::FormatBarTime(const LogicPoint& point) const
{
    int frequency = m_data.GetLines().GetFrequency();
    // A weekly bar is named by its month and the number of its week in the year.
    if (!CFrequencyUtility::IsWAdjustW(frequency))
        return FormatBarDate(frequency, point.Date, 0);
    return FormatBarDate(FreqMonth, point.Date, 0) + " " + FormatText(GetString(TextWeek), GetWeekOfYear(point.Date));
}

CString CEffectCompareWnd::GetSymbolInfoText(int, const LogicPoint& point) const
{
    auto& lines = m_data.GetLines();
    auto* key = m_data.GetMainKey();
    // The point may come from earlier data that had more columns, so its index is checked again.
    if (!key || point.BarIndex < 0 || point.BarIndex >= lines.GetCount())
        return {};
    auto* bar = lines.FindBar(lines.GetLines().front(), point.BarIndex);
    auto own = bar ? *bar : TABar();
    double performance = lines.GetPerformance(lines.GetLines().front(), point.BarIndex);
    // Prices are integers: with two decimals 12345 becomes 123.45.
    auto toPrice = [scale = std::pow(10.0, key->GetDecimalPt())](int price) { return price / scale; };
    return FormatText(GetString(TextPointInfo), FormatSymbolTitle(m_data.GetSymbols().front().id), FormatBarTime(point),
        toPrice(own.open), toPrice(own.high), toPrice(own.low), toPrice(own.close),
        performance == TANoValue ? 0 : performance);
}

std::vector<CInspectItem> CEffectCompareWnd::GetInspectItems(int, const LogicPoint& point) const
{
    auto* colors = GetColorSetOf(this);
    if (!colors || point.BarIndex < 0 || point.BarIndex >= m_data.GetLines().GetCount())
        return {};
    std::vector<CInspectItem> items { { GetString(texts::Time), FormatBarTime(point), colors->GetColor(ColorPlain) } };
    // The time stands once at the top, followed by four rows for each symbol with data, in the
    // order of their places.
    for (size_t place = 0; place < m_data.GetSymbols().size(); ++place)
        AddInspectItems(place, point.BarIndex, items);
    return items;
}

void CEffectCompareWnd::AddInspectItems(size_t place, int column, std::vector<CInspectItem>& items) const
{
    auto& symbol = m_data.GetSymbols()[place];
    auto& line = m_data.GetLines().GetLines()[place];
    // An unknown symbol, or one without bars in the range, gets no rows at all.
    if (!symbol.key || line.bars.empty())
        return;
    auto none = GetString(texts::NoFigure);
    CString close = none, change = none;
    if (auto* bar = m_data.GetLines().FindBar(line, column)) {
        close = FormatPriceOf(*symbol.key, bar->close);
        // Compares with the symbol's own bar before, which may lie several columns back. The first
        // bar of the range has none before it there, so it shows no change.
        if (bar != line.bars.data())
            change = FormatChange((bar->close * 1.0 / bar[-1].close - 1) * 100);
    }
    auto color = GetLineColor(place);
    // The change since the start of the range, unlike the one from bar to bar above. It can be
    // missing while the close is known, and the other way round, so each has its own placeholder.
    double value = PerformanceLines::GetPerformance(line, column);
    items.push_back({ GetString(texts::SymbolName), FormatSymbolTitle(symbol.id), color });
    items.push_back({ GetString(texts::Close), close, color });
    items.push_back({ GetString(TextChangeRatio), change, color });
    items.push_back({ GetString(TextRangeChange), value == TANoValue ? none : FormatText("%.2f%%", value), color });
}
