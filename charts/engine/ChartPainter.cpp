/*
 * Paints charts in layers, limited to the part of the window that needs it. In each area the
 * background comes first, then filled figures, grid, prices and indicators; axis labels, line
 * figures and the last price follow, and the titles come on top. Places that figures or the last
 * price will write on are found before the axis labels are drawn, so that those can give way.
 * Clipping and selected fonts last until the enclosing ClipScope ends, so the order of the blocks
 * matters as much as that of the calls.
 */
#include "charts/engine/ChartPainter.h"

#include "charts/indicators/SubBase.h"
#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/quotes/PriceAge.h"
#include "pages/pane/ToolPaneBase.h"
#include "platform/gdi/clip.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT NoMinutesText = 63760, ChartNameText = 36011;
constexpr int TextGap = 2;
constexpr CSize BackMarkSize { 9, 6 };
constexpr size_t MostPieces = 24;

void SelectText(CDC& dc, const CFontRef& font, COLORREF color)
{
    dc.SelectObject(font.GetFont());
    // Transparent, for text is written over grounds that are already filled, such as the colored
    // box of the last price.
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(color);
}

// Without those that a figure's label would cut.
template <class Label, class Place>
std::vector<Label> FindFreeLabels(std::span<const Label> labels, std::span<const CRect> taken, Place place)
{
    std::vector<Label> free;
    // Labels that merely touch a taken place stay, since their intersection is empty. An empty
    // place takes nothing away.
    std::ranges::copy_if(labels, std::back_inserter(free), [&](const Label& label) {
        return std::ranges::none_of(taken, [&](const CRect& other) { return !(place(label) & other).IsRectEmpty(); });
    });
    return free;
}

// A region comes in bands; what lies one below the other is one piece again.
std::vector<CRect> JoinColumns(std::span<const CRect> bands)
{
    std::vector<CRect> pieces;
    for (auto& band : bands) {
        // Needs the upper band before the lower one, and both with the same left and right edge.
        // Bands from 0 to 5 and from 5 to 9 of equal width become one piece from 0 to 9.
        auto above = std::ranges::find_if(pieces, [&](auto& piece) {
            return piece.left == band.left && piece.right == band.right && piece.bottom == band.top;
        });
        if (above != pieces.end())
            above->bottom = band.bottom;
        else
            pieces.push_back(band);
    }
    return pieces;
}

}

void DrawScaleLabels(
    CDC& dc, const ChartLook& look, const CRect& axis, std::span<const ScaleLabel> labels, std::span<const CRect> taken)
{
    SelectText(dc, *look.digits, look.colors->GetColor(ColorPlain));
    // `free` is the first row below the last label written, so the labels must come from top to
    // bottom. With a height of 12 and an axis from 0, labels at 6, 16 and 20 have their tops at 0,
    // 10 and 14: the second would overlap the first and is left out, the third is drawn.
    int height = look.digits->GetHeight(), free = axis.top;
    auto place = [&](const ScaleLabel& label) {
        return CRect(axis.left, label.y - height / 2, axis.right, label.y - height / 2 + height);
    };
    for (auto& label : FindFreeLabels(labels, taken, place)) {
        int top = label.y - height / 2;
        if (top < free || top + height > axis.bottom)
            continue;
        dc.TextOut(axis.left + TextGap, top, label.text);
        free = top + height;
    }
}

void DrawTimeAxisLabels(CDC& dc, const ChartLook& look, const CRect& axis, std::span<const TimeLabel> labels)
{
    auto color = look.colors->GetColor(ColorChartTimeAxis);
    int mark = look.digits->GetHeight() / 3;
    for (auto& label : labels) {
        dc.FillSolidRect(label.x, axis.top, 1, mark, color);
        // Chosen anew for each label, as bold and plain ones may alternate.
        SelectText(dc, *(label.IsBold() ? look.boldDigits : look.digits), color);
        dc.TextOut(label.left, axis.top + mark + 1, label.text);
    }
}

void DrawTimeAxis(CDC& dc, const ChartLook& look, const ChartFrame& frame, std::span<const TimeLabel> labels,
    std::span<const CRect> taken)
{
    auto& plot = frame.plot;
    dc.FillSolidRect(plot.left, plot.bottom, plot.Width(), 1, look.colors->GetColor(ColorChartBorder));
    auto& axis = frame.timeAxis;
    // Takes the whole height of the axis, so that a label goes together with its tick mark.
    auto place = [&](const TimeLabel& label) { return CRect(label.left, axis.top, label.right, axis.bottom); };
    DrawTimeAxisLabels(dc, look, axis, FindFreeLabels(labels, taken, place));
}

// The area below, or the time axis, draws the lower edge.
void DrawAreaFrame(const Plot& plot, const CRect& rect)
{
    // Otherwise the window's background already has the right color, and the fill can be saved.
    if (plot.GetColor(ColorChartPlot) != plot.GetColor(ColorPaneBack))
        plot.dc.FillSolidRect(plot.clip, plot.GetColor(ColorChartPlot));
    // One pixel higher than the area, which pushes the lower edge out of it. The callers clip to
    // the area, so that edge is cut off.
    CDrawFunc::DrawChartBorder(
        &plot.dc, CRect(rect.TopLeft(), rect.Size() + CSize(0, 1)), plot.GetColor(ColorChartBorder));
}

void DrawGrid(const Plot& plot, std::span<const ScaleLabel> rows, std::span<const TimeLabel> columns)
{
    for (auto& label : rows)
        plot.DrawGridRow(label.y);
    for (auto& label : columns) {
        // Labels of rank 0 stand on the axis without a line through the plot.
        if (label.rank > 0)
            plot.DrawGridColumn(label.x);
    }
}

// Filled figures lie beneath the grid and the content, line figures above them. Without shown bars
// there are still the frame and the axes, but neither figures nor content.
void SingleAreaChart::Draw(
    CDC& dc, const CRect& clip, CToolPaneBase& figures, const std::function<void(const Plot&)>& draw) const
{
    auto isSeen = [&](const CRect& rect) { return !(rect & clip).IsRectEmpty(); };
    auto& rect = frame.areas.front();
    if (isSeen(rect)) {
        Plot plot { dc, *look.colors, *look.text, view, body, clip & rect, scale, lineWidth };
        ClipScope inArea(dc, rect);
        DrawAreaFrame(plot, rect);
        if (!view.GetShownBars().IsEmpty()) {
            figures.DrawFilledTools(dc, 0);
            if (showsGrid) {
                // Ends before `draw` is called, which may also write titles above the body.
                ClipScope inBody(dc, body);
                DrawGrid(plot, rows, columns);
            }
            SelectText(dc, *look.text, plot.GetColor(ColorPlain));
            draw(plot);
        }
    }
    auto taken = figures.GetAxisLabelsOfTools(0);
    if (isSeen(frame.valueAxis)) {
        ClipScope inAxis(dc, frame.valueAxis);
        DrawScaleLabels(dc, look, frame.valueAxis, rows, taken);
    }
    if (isSeen(frame.timeAxis))
        DrawTimeAxis(dc, look, frame, columns, taken);
    // A clip that ends above the plot touches only the title, where no figure needs drawing.
    if (view.GetShownBars().IsEmpty() || clip.bottom <= frame.plot.top)
        return;
    figures.DrawLineTools(dc, 0);
    figures.DrawSharedTools(dc, 0);
}

void DrawNoDataNotice(CDC& dc, const ChartLook& look, const CRect& place)
{
    dc.FillSolidRect(place, look.colors->GetColor(ColorPaneBack));
    SelectText(dc, *look.text, look.colors->GetColor(ColorPlain));
    CRect centred = place;
    // DT_VCENTER works only together with DT_SINGLELINE; DT_NOPREFIX keeps an ampersand in the
    // text from becoming an underline.
    dc.DrawText(FormatText(GetString(NoMinutesText), GetString(ChartNameText)), centred,
        DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}

void PaintInPieces(
    CWnd& window, const std::function<void(CDC&, const CRect& clip)>& draw, const std::function<void(CDC&)>& finish)
{
    CPaintDC dc(&window);
    auto pieces = JoinColumns(GetClipRects(dc));
    // Each piece costs a full run of `draw`, so beyond this number one run for the bounding
    // rectangle takes their place. The paint DC still keeps everything outside the update region
    // untouched.
    if (pieces.size() > MostPieces)
        pieces = { dc.m_ps.rcPaint };
    for (auto& piece : pieces) {
        ClipScope clip(dc, piece);
        draw(dc, piece);
    }
    // Runs once, after the clips of the pieces are gone, and even when there were no pieces.
    finish(dc);
}

// The chart and the DC are held by reference and must outlive the painter; the clip is a copy.
ChartPainter::ChartPainter(const CTAObj& chart, CDC& dc, const CRect& clip)
    : m_chart(chart)
    , m_look(chart.GetLook())
    , m_dc(dc)
    , m_clip(clip)
{
}

void ChartPainter::Draw(CToolPaneBase* figures) const
{
    DrawGround(figures);
    DrawTitles();
}

void ChartPainter::DrawGround(CToolPaneBase* figures) const
{
    if (!m_look.IsUsable())
        return;
    // Gives the DC back its clip, font and colors at the end, whatever the steps below select.
    ClipScope state(m_dc, m_clip);
    // Placed before anything is drawn, since the labels of the main value axis and of the time
    // axis must leave room for it, though it is drawn last.
    auto lastPrice = PlaceLastPrice();
    auto findTaken = [&](int area) {
        auto taken = figures ? figures->GetAxisLabelsOfTools(area) : std::vector<CRect>();
        if (area == 0)
            taken.push_back(lastPrice);
        return taken;
    };
    for (int index = 0; index < m_chart.GetAreaCount(); ++index) {
        auto info = m_chart.GetAreaInfo(index);
        // The area and its value axis are tested apart, so that a clip that touches only the axis
        // redraws just its labels.
        if (info && IsSeen(info->Rect))
            DrawArea(index, figures);
        if (!info || !IsSeen(info->ValueAxis))
            continue;
        ClipScope axis(m_dc, info->ValueAxis);
        DrawScaleLabels(m_dc, m_look, info->ValueAxis, m_chart.GetArea(index).labels, findTaken(index));
    }
    auto& frame = m_chart.GetFrame();
    if (IsSeen(frame.timeAxis))
        DrawTimeAxis(m_dc, m_look, frame, m_chart.GetTimeLabels(), findTaken(0));
    // Lines have labels on the axes, and vertical ones run through all areas.
    bool showsFigures = figures && !m_chart.GetShownBars().IsEmpty() && m_clip.bottom > frame.plot.top;
    for (int index = 0; showsFigures && index < m_chart.GetAreaCount(); ++index) {
        if (auto info = m_chart.GetAreaInfo(index); info && (IsSeen(info->Rect) || IsSeen(info->ValueAxis)))
            figures->DrawLineTools(m_dc, index);
        figures->DrawSharedTools(m_dc, index);
    }
    // A label that the last price would cut in half goes altogether.
    for (auto& label : findTaken(0)) {
        // The figures have already written their labels here, so a label in conflict is painted
        // over whole. The list also holds the last price's own place, which is cleared too and
        // then filled by DrawLastPrice.
        if (!(label & lastPrice).IsRectEmpty())
            m_dc.FillSolidRect(label, m_look.colors->GetColor(ColorPaneBack));
    }
    DrawLastPrice(lastPrice);
}

void ChartPainter::DrawArea(int index, CToolPaneBase* figures) const
{
    auto& area = m_chart.GetArea(index);
    Plot plot { m_dc, *m_look.colors, *m_look.text, m_chart.GetView(), area.body, m_clip & area.rect, area.scale,
        m_chart.GetOptions().lineWidth };
    ClipScope inArea(m_dc, area.rect);
    DrawAreaFrame(plot, area.rect);
    SelectText(m_dc, *m_look.text, plot.GetColor(ColorPlain));
    // An area without bars keeps its background and frame.
    if (m_chart.GetShownBars().IsEmpty())
        return;
    if (figures)
        figures->DrawFilledTools(m_dc, index);
    // Prices, indicators and grid must not run into the title strip, so they are clipped to the
    // body. The filled figures above are clipped to the whole area only.
    if (IsSeen(area.body)) {
        ClipScope inBody(m_dc, area.body);
        if (m_chart.GetOptions().showsGrid)
            DrawGrid(plot, area.labels, m_chart.GetTimeLabels());
        if (index == 0)
            DrawMainChart(plot);
        else if (auto* indicator = m_chart.GetSubChart(index))
            indicator->Draw(plot);
    }
}

void ChartPainter::DrawTitles() const
{
    for (int index = 0; m_look.IsUsable() && index < m_chart.GetAreaCount(); ++index) {
        auto& area = m_chart.GetArea(index);
        // The strip between the top of the area and its body; a title that is too long or too low
        // is cut off there.
        CRect strip(area.rect.left, area.rect.top, area.rect.right, area.body.top);
        if (!IsSeen(strip) || m_chart.GetShownBars().IsEmpty())
            continue;
        ClipScope inStrip(m_dc, m_clip & strip);
        SelectText(m_dc, *m_look.text, m_look.colors->GetColor(ColorPlain));
        DrawTitles({ m_dc, *m_look.colors, *m_look.text, m_chart.GetView(), area.body, m_clip & strip, area.scale,
                       m_chart.GetOptions().lineWidth },
            index);
    }
}

void ChartPainter::DrawMainChart(const Plot& plot) const
{
    auto& options = m_chart.GetOptions();
    auto bars = plot.GetBars();
    // Overlays are asked twice: here for what belongs under the prices, and after the prices for
    // the rest.
    for (auto& overlay : m_chart.GetOverlays())
        overlay->DrawBeneathPrices(plot);
    if (options.mainType == ChartCloseLine)
        DrawCloseLine(plot);
    // Any type other than bars gets candles, but the loop doesn't run for the close line, which is
    // already drawn.
    auto draw = options.mainType == ChartBars ? &Plot::DrawOhlcBar : &Plot::DrawCandle;
    for (int index = bars.first; index <= bars.last && options.mainType != ChartCloseLine; ++index) {
        auto& bar = m_chart.GetSeries()[index];
        (plot.*draw)(index, bar.open, bar.high, bar.low, bar.close);
    }
    for (auto& overlay : m_chart.GetOverlays())
        overlay->Draw(plot);
    if (options.showsBackMarks)
        DrawBackMarks(plot);
    if (auto& extremes = m_chart.GetExtremes(); options.showsHighLow) {
        m_dc.SelectObject(m_look.digits->GetFont());
        auto color = plot.GetColor(ColorPlain);
        // Both marks go through the same list, the high first.
        std::vector<CRect> taken;
        for (auto [bar, price] :
            { std::pair(extremes.highBar, extremes.prices.max), { extremes.lowBar, extremes.prices.min } })
            plot.DrawPriceMark(plot.PlacePriceMark(bar, price, m_chart.FormatPrice(price)), color, taken);
    }
}

void ChartPainter::DrawCloseLine(const Plot& plot) const
{
    auto shown = m_chart.GetShownBars();
    // Indexed by the bar's number in the series, not by its place on the screen. With bars 100 to
    // 159 shown there are 160 entries, and the first 100 have no value.
    std::vector<double> closes(static_cast<size_t>(shown.last + 1), TANoValue);
    for (int bar = shown.first; bar <= shown.last; ++bar)
        closes[bar] = m_chart.GetSeries()[bar].close;
    plot.DrawLine(closes, plot.GetColor(ColorPlain)); // the colors of lines are taken by the averages
}

// Under the bar that leaves each average with the next one.
void ChartPainter::DrawBackMarks(const Plot& plot) const
{
    auto shown = m_chart.GetShownBars();
    for (auto& overlay : m_chart.GetOverlays()) {
        int period = overlay->GetArgument().params[0];
        // Only averages have IDs below IndicatorAlligator. A period longer than the shown bars
        // would put the mark before the first of them.
        if (overlay->GetID() >= IndicatorAlligator || period < 1 || period > shown.last - shown.first + 1)
            continue;
        // With bar 159 the last shown and a period of 20, the average covers 140 to 159. Bar 160
        // will push out 140, which is 159 - 20 + 1, so the mark goes there.
        CRect mark(CPoint(plot.view.BarToX(shown.last - period + 1) - BackMarkSize.cx / 2,
                       plot.area.bottom - BackMarkSize.cy - 1),
            BackMarkSize);
        // The entries are wanted just for the color of the average, so they are not computed for a
        // mark outside the clip.
        auto entries = IsSeen(mark) ? overlay->GetValueEntries(plot.colors, shown.last) : std::vector<CInspectItem>();
        if (entries.empty())
            continue;
        CColorText color(&m_dc, entries.front().color);
        CDrawFunc::DrawTriangle(&m_dc, mark, TRUE);
    }
}

void ChartPainter::DrawTitles(const Plot& plot, int index) const
{
    auto& area = m_chart.GetArea(index);
    int lineHeight = m_look.GetLineHeight(), bar = m_chart.GetCurrentBar();
    // Centers the text in the line, which is higher than the text when the digits have the larger
    // font.
    CPoint start(area.body.left + TextGap, area.rect.top + 1 + (lineHeight - m_look.text->GetHeight()) / 2), at = start;
    auto draw = [&](const CTASubBase& indicator) {
        // A title that would reach into the body is left out. DrawTitle returns where the next one
        // may start, so titles follow each other on a line.
        if (at.y + m_look.text->GetHeight() <= area.body.top)
            at.x = indicator.DrawTitle(plot, at, area.body.right - TextGap, bar);
    };
    if (auto* indicator = m_chart.GetSubChart(index))
        draw(*indicator);
    // Overlays lie over the prices, so their titles belong to the main area alone.
    if (index > 0)
        return;
    bool isLineUsed = false;
    for (auto& overlay : m_chart.GetOverlays()) {
        bool isAverage = overlay->GetID() < IndicatorAlligator;
        if (isAverage && !m_chart.GetOptions().showsAverageTitles)
            continue;
        // Averages share a line, and each other overlay starts a new one unless nothing is written
        // yet. The exchange must stand first: behind the test for averages it would be skipped for
        // them, and the next overlay would land on their line.
        if (std::exchange(isLineUsed, true) && !isAverage)
            at = { start.x, at.y + lineHeight };
        draw(*overlay);
    }
}

// Empty while the newest bar is out of view.
CRect ChartPainter::PlaceLastPrice() const
{
    auto info = m_chart.GetAreaInfo(0);
    int newest = m_chart.GetSeries().GetCount() - 1, height = m_look.digits->GetHeight();
    // Also empty without bars, and on an axis lower than one line, where the limits of the clamp
    // below would cross.
    if (!info || newest < 0 || !m_chart.GetView().ShowsNewest() || info->ValueAxis.Height() < height)
        return {};
    auto& axis = info->ValueAxis;
    int y = m_chart.ValueToY(0, m_chart.GetSeries()[newest].close);
    // Keeps the whole label on the axis. On an axis from 0 to 200 with a height of 14, a price at
    // y 3 gets the top 0 instead of -4, and one at 198 gets 186 instead of 191.
    int top = std::clamp<int>(y - height / 2, axis.top, axis.bottom - height);
    return { axis.left, top, axis.right, top + height };
}

void ChartPainter::DrawLastPrice(const CRect& place) const
{
    // An empty place is never seen, so a series without bars doesn't get as far as the indexing
    // below.
    if (!IsSeen(place))
        return;
    auto& series = m_chart.GetSeries();
    int newest = series.GetCount() - 1, close = series[newest].close;
    // The color compares with the close of the bar before, whatever the frequency, and not with
    // the quote's reference. A lone bar is compared with itself and is plain.
    int before = newest > 0 ? series[newest - 1].close : close;
    ClipScope inPlace(m_dc, place);
    m_dc.FillSolidRect(place,
        m_look.colors->GetColor(close == before ? ColorPlain
                : close > before                ? ColorUp
                                                : ColorDown));
    SelectText(m_dc, *m_look.digits, m_look.colors->GetColor(ColorPaneBack));
    m_dc.TextOut(place.left + TextGap, place.top, m_chart.FormatPrice(close) + GetPriceAgeMark(*series.GetKey()));
}
