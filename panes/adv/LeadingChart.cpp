/*
 * Turns the records of one indicator into a chart with scales, labels, lines and bars, and finds
 * what lies under the mouse. The constructor needs only the height: it fits the scales and makes
 * the labels, whose width the caller can measure to choose left and right. Place then turns
 * records into pixel points, and both Draw and HitTest work from these. Until Place has run the
 * area has no width, so nothing is drawn or hit.
 */
#include "panes/adv/LeadingChart.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "platform/gdi/guards.h"
#include "ui/intraday/DayPlot.h"
#include "util/ColorSet.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int LabelGap = 4, Minute = 60;
// How far around its data a chart of one minute reaches at least, by LeadingValue::Unit.
constexpr double SmallestSpans[] = { 0.0003, 0.02, 0.0005, 0.1 };
constexpr BYTE Dotted = 0xAA;
constexpr UINT ChartOneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;

// Projects the point on the segment and clamps the share of the way to 0..1, so that beyond an end
// the distance to that end counts. From (0,0) to (10,0), the point (13,4) gives 1.3, clamped to 1,
// and a distance of 5. A segment without length is taken as one point, which avoids a division by
// zero.
double DistanceToSegment(CPoint point, CPoint from, CPoint to)
{
    double dx = to.x - from.x, dy = to.y - from.y;
    double length = dx * dx + dy * dy;
    double part = length == 0 ? 0 : std::clamp(((point.x - from.x) * dx + (point.y - from.y) * dy) / length, 0.0, 1.0);
    return std::hypot(from.x + part * dx - point.x, from.y + part * dy - point.y);
}

}

LeadingChart::LeadingChart(const Options& options, int top, int bottom)
    : m_options(options)
    , m_area(0, top, 0, bottom)
{
    // The scales come first, because the labels are made from their rows.
    FitScales();
    AddLabels();
}

// ---- Scales

std::vector<double> LeadingChart::Collect(LeadingValue::Shape shape) const
{
    std::vector<double> numbers;
    for (auto& record : m_options.records) {
        for (std::size_t value = 0; value < record.values.size(); ++value) {
            // Missing readings are left out, so that NoNumber cannot stretch a scale.
            if (m_options.indicator.values[value].shape == shape && record.values[value] != NoNumber)
                numbers.push_back(record.values[value]);
        }
    }
    return numbers;
}

// Beside what the auctions at both ends of the day trade, nothing else could be seen: such bars are cut.
double LeadingChart::FindTallestBar() const
{
    constexpr std::ptrdiff_t RecordsOfOpening = 12, Share = 200;
    auto bars = Collect(LeadingValue::Bars);
    // The cut comes before the sort, while the bars still stand in the order of the records. Of
    // 1012 bars it drops 12, of 20 only 10.
    if (!m_options.isMinute && m_options.indicator.HasSamples())
        bars.erase(bars.begin(), bars.begin() + std::min(RecordsOfOpening, std::ssize(bars) / 2));
    std::ranges::sort(bars);
    // Of 1000 sorted bars this takes index 994 and leaves five above it; below 200 bars it is the
    // tallest itself. Without bars, 1 gives the scale some height.
    return bars.empty() ? 1 : bars[std::ssize(bars) - 1 - std::ssize(bars) / Share];
}

void LeadingChart::FitScales()
{
    auto rows = LeadingScale::CountRows(GetLinesBottom() - m_area.top, m_options.rowHeight);
    auto reference = m_options.reference;
    auto numbers = Collect(LeadingValue::Line);
    // Without numbers both ends become NoNumber, and below low alone tells that there is no data.
    auto [low, high] = numbers.empty() ? std::ranges::minmax({ NoNumber }) : std::ranges::minmax(numbers);
    auto hasReference = reference != NoNumber && reference > 0;
    // A ratio spans 0 to 100 over the day. Within a minute it is fitted to its data and takes the
    // full range only if there is none.
    if (m_options.indicator.values[0].IsRatio() && (!m_options.isMinute || low == NoNumber))
        m_lines = { 0, 100, rows };
    else if (low == NoNumber && !hasReference)
        m_lines = LeadingScale::Fit(0, 100, rows);
    else {
        // With nothing but a reference, the day shows a band around it: 20000 gives 19600 to
        // 20400. For the minute the band has no width until the smallest span is applied.
        if (low == NoNumber) {
            constexpr double EmptyDay = 0.02;
            auto span = m_options.isMinute ? 0 : reference * EmptyDay;
            low = reference - span, high = reference + span;
        }
        if (hasReference)
            low = std::min(low, reference), high = std::max(high, reference);
        // The table is indexed by unit, so its order must match LeadingValue::Unit. Even a flat
        // minute gets room this way: 20000 points reach from 19994 to 20006.
        if (auto span = SmallestSpans[m_options.indicator.values[0].unit]; m_options.isMinute)
            low *= 1 - span, high *= 1 + span;
        m_lines = hasReference && !m_options.indicator.HasSamples()
            ? LeadingScale::FitPercents(low, high, reference, rows)
            : LeadingScale::Fit(low, high, rows);
        // A share cannot exceed 100, so a scale fitted past it slides down and keeps its height:
        // 96 to 102 becomes 94 to 100.
        if (auto excess = m_lines.maximum - 100; m_options.indicator.values[0].IsRatio() && excess > 0)
            m_lines.minimum -= excess, m_lines.maximum -= excess;
    }
    // Bars keep the lower third of the area even when they stand behind the lines; overlapping
    // only gives the lines the whole height.
    if (m_options.indicator.HasVolume())
        m_bars = LeadingScale::Fit(
            0, FindTallestBar(), LeadingScale::CountRows(m_area.bottom - GetBarsTop(), m_options.rowHeight));
}

CString LeadingChart::FormatLabel(double value, const LeadingScale& scale, const LeadingValue& of) const
{
    // The distance between two rows picks the decimals: five rows over 0 to 2 are 0.5 apart and
    // get one.
    auto step = (scale.maximum - scale.minimum) / (scale.rows - 1);
    auto text = CString(FormatText(step < 0.1 ? "%.2f" : step < 1 ? "%.1f" : "%.0f", value));
    return of.unit == LeadingValue::Percent ? text + "%" : text;
}

void LeadingChart::AddLabels()
{
    auto& values = m_options.indicator.values;
    auto reference = m_options.reference;
    // Labels made earlier win: the reference, then the rows of the lines from the bottom up, then
    // those of the bars. With a row height of 14, a row 10 pixels from the reference is dropped
    // together with its grid line, and one 14 away stays.
    auto isFree = [&](int y) {
        return std::ranges::none_of(m_labels, [&](auto& label) { return std::abs(label.y - y) < m_options.rowHeight; });
    };
    // The distance has no sign: 3060 and 2940 against 3000 both give 2.00%.
    auto percentOf = [&](double value) {
        return m_options.indicator.HasSamples() || reference <= 0
            ? CString()
            : CString(FormatText("%.2f%%", std::abs(value - reference) / reference * 100));
    };
    // The closing false clears hasLine, by which DrawLabels draws a solid line here instead of a
    // dotted one.
    if (m_lines.rows && reference > 0)
        m_labels.push_back({ CString(FormatText(m_options.isMinute ? "%.1f" : "%.0f", reference)), percentOf(reference),
            m_lines.ToY(reference, m_area.top, GetLinesBottom()), ColorPlain, false });
    for (int row = 0; row < m_lines.rows; ++row) {
        auto value = m_lines.ValueAt(row);
        // Row 0 lies at the bottom and the last row at the top, so a scale with rows needs at
        // least two. With five rows from 200 up to 0, row 1 lies at 150.
        auto y = GetLinesBottom() - (GetLinesBottom() - m_area.top) * row / (m_lines.rows - 1);
        if (isFree(y))
            m_labels.push_back({ FormatLabel(value, m_lines, values[0]), percentOf(value), y,
                reference > 0 ? ChoosePriceColor(static_cast<int>(value), static_cast<int>(reference)) : ColorPlain });
    }
    for (int row = 0; HasBarsBelow() && row < m_bars.rows; ++row) {
        auto y = m_area.bottom - (m_area.bottom - GetBarsTop()) * row / (m_bars.rows - 1);
        if (isFree(y))
            m_labels.push_back({ FormatLabel(m_bars.ValueAt(row), m_bars, values[1]), {}, y, ColorPlain });
    }
}

// Works before Place, since the labels exist from the constructor on. The percentages at the other
// side are not measured.
int LeadingChart::MeasureLabels(CFontRef& font) const
{
    int width = 0;
    for (auto& label : m_labels)
        width = std::max<int>(width, font.CalcTextSizeCached(nullptr, label.text).cx);
    return width + 2 * LabelGap;
}

// ---- Places

void LeadingChart::Place(int left, int right, const TimeAxis& axis)
{
    m_area.left = left;
    m_area.right = right;
    m_axis = axis;
    // Clearing the curves lets a chart be placed again with another width or axis.
    m_curves.clear();
    // The area loses a pixel at each side to the border. In an area from 0 to 122, second 30 of a
    // minute lands on 1 + 119 * 30 / 60 = 60.
    auto xOf = [&](int time) {
        auto inside = m_area;
        inside.DeflateRect(1, 0);
        return m_options.isMinute ? inside.left + (inside.Width() - 1) * (time % Minute) / Minute
                                  : m_axis.TimeToX(inside, time);
    };
    // A value without a shape still gets an empty curve, so that curves keep the order of the
    // values. DrawChanges relies on this for the first curve and HitTest for the order of its
    // hits.
    for (int value = 0; value < std::ssize(m_options.indicator.values); ++value) {
        Curve curve { value };
        auto shape = ValueOf(curve).shape;
        for (int index = 0; shape != LeadingValue::None && index < std::ssize(m_options.records); ++index) {
            auto& record = m_options.records[index];
            auto number = record.values[value];
            // Skipped records shift the positions, which is why a point carries the index of its
            // record.
            if (number == NoNumber || record.time <= 0)
                continue;
            auto y = shape == LeadingValue::Bars ? m_bars.ToY(number, GetBarsTop(), m_area.bottom)
                                                 : m_lines.ToY(number, m_area.top, GetLinesBottom());
            curve.points.push_back({ { xOf(record.time), y }, index });
        }
        m_curves.push_back(std::move(curve));
    }
}

const LeadingValue& LeadingChart::ValueOf(const Curve& curve) const
{
    return m_options.indicator.values[curve.value];
}

std::vector<LeadingChart::Hit> LeadingChart::HitTest(CPoint point) const
{
    constexpr int Reach = 2;
    std::vector<Hit> hits;
    if (!m_area.PtInRect(point))
        return hits;
    for (auto& curve : m_curves) {
        auto isBars = ValueOf(curve).shape == LeadingValue::Bars;
        // The search needs points sorted by x, so the records must come in order of time.
        auto& points = curve.points;
        // Only what stands beside the mouse is near enough.
        auto next = std::ranges::lower_bound(points, point.x - Reach, {}, [](auto& each) { return each.place.x; });
        for (; next != points.end(); ++next) {
            // The first point has nothing before it and is tested as a segment without length.
            auto from = next == points.begin() ? next->place : std::prev(next)->place;
            auto isHit = isBars ? std::abs(next->place.x - point.x) <= 1 && point.y >= next->place.y
                                : DistanceToSegment(point, from, next->place) <= Reach;
            if (isHit) {
                hits.push_back({ next->record, curve.value });
                break;
            }
            // The stop follows the test, because a segment that ends far to the right can still
            // pass under the mouse. With points at x 10 and 50 and the mouse at 30, the search
            // starts at 50 and tests the segment back to 10.
            if (next->place.x > point.x + Reach)
                break;
        }
    }
    // Only First and Third stay together. If the bar between them is hit as well, there are three
    // hits and just Third remains.
    auto isPair = hits.size() == 2 && hits[0].value == LeadingRecord::First && hits[1].value == LeadingRecord::Third;
    if (!isPair && hits.size() > 1)
        hits.erase(hits.begin(), hits.end() - 1);
    return hits;
}

// ---- Drawing

void LeadingChart::Draw(CDC& dc, const CColorSet& colors, CFontRef& font) const
{
    if (m_area.Width() <= LabelGap || m_area.Height() <= LabelGap)
        return;
    dc.FillSolidRect(m_area, colors.GetColor(ColorPlotBack));
    // Labels and hours reach outside the area, so they are drawn before the clipping starts.
    DrawLabels(dc, colors, font);
    if (!m_options.isMinute)
        DrawHours(dc, colors, font);
    auto state = dc.SaveDC();
    dc.IntersectClipRect(m_area);
    // Lines follow the bars, so that they stay visible where both overlap.
    for (auto shape : { LeadingValue::Bars, LeadingValue::Line }) {
        for (auto& curve : m_curves) {
            if (ValueOf(curve).shape == shape)
                DrawCurve(dc, colors, curve);
        }
    }
    if (!m_options.indicator.HasSamples())
        DrawChanges(dc, colors);
    dc.RestoreDC(state);
    CDrawFunc::DrawChartBorder(&dc, m_area, colors.GetColor(ColorPlotBorder));
}

void LeadingChart::DrawCurve(CDC& dc, const CColorSet& colors, const Curve& curve) const
{
    auto color = colors.GetColor(ValueOf(curve).color);
    if (ValueOf(curve).shape == LeadingValue::Bars) {
        for (auto& [place, record] : curve.points)
            dc.FillSolidRect(place.x, place.y, 1, m_area.bottom - place.y, color);
        return;
    }
    std::vector<POINT> line;
    for (auto& point : curve.points)
        line.push_back(point.place);
    // Declared before its guard, so that the pen outlives it.
    CPen pen(PS_SOLID, m_options.lineWidth, color);
    CContextObjHandler<CPen> usesPen(&dc, &pen);
    // Polyline needs two points, so a lone one becomes a small block.
    if (line.size() == 1)
        dc.FillSolidRect(line[0].x, line[0].y - 1, 4, 3, color);
    else if (!line.empty())
        dc.Polyline(line.data(), static_cast<int>(line.size()));
}

// From the reference line, how far each minute has moved a Chinese index.
void LeadingChart::DrawChanges(CDC& dc, const CColorSet& colors) const
{
    constexpr int Magnification = 5;
    auto reference = m_options.reference;
    if (reference <= 0 || m_curves.empty())
        return;
    auto base = m_lines.ToY(reference, m_area.top, GetLinesBottom());
    // The first point is measured against the reference, each later one against the point before
    // it. With a reference of 3000, prices of 3010 and 3008 change by 10 and -2, and their bars
    // run from 3000 to 3050 and to 2990.
    auto before = reference;
    for (auto& [place, record] : m_curves.front().points) {
        auto price = m_options.records[record].values[LeadingRecord::First];
        auto change = price - std::exchange(before, price);
        auto end = m_lines.ToY(reference + change * Magnification, m_area.top, GetLinesBottom());
        if (end != base)
            dc.FillSolidRect(place.x, std::min(base, end), 1, std::abs(end - base),
                colors.GetColor(change > 0 ? ColorPlotUp : ColorPlotDown));
    }
}

void LeadingChart::DrawLabels(CDC& dc, const CColorSet& colors, CFontRef& font) const
{
    CContextObjHandler<CFont> usesFont(&dc, font.GetFont());
    auto mode = dc.SetBkMode(TRANSPARENT);
    auto half = m_options.rowHeight / 2 + 1;
    for (auto& label : m_labels) {
        CColorText usesColor(&dc, colors.GetColor(label.color));
        // Values stand left of a day and right of a minute. Percentages go right too, but
        // AddLabels gives them only to indicators without samples.
        CRect left(0, label.y - half, m_area.left - LabelGap, label.y + half);
        CRect right(m_area.right + LabelGap, label.y - half, m_area.right + 1000, label.y + half);
        dc.DrawText(
            label.text, m_options.isMinute ? &right : &left, ChartOneLine | (m_options.isMinute ? DT_LEFT : DT_RIGHT));
        if (!label.percent.IsEmpty())
            dc.DrawText(label.percent, &right, ChartOneLine | DT_LEFT);
        if (!label.hasLine)
            dc.FillSolidRect(m_area.left, label.y, m_area.Width(), 1, colors.GetColor(ColorPlain));
        else if (label.y > m_area.top && label.y < m_area.bottom)
            CDrawFunc::DrawArtLine(&dc, { m_area.left + 1, label.y }, { m_area.right - 1, label.y }, Dotted,
                colors.GetColor(ColorPlotGrid), colors.GetColor(ColorPlotBack));
    }
    dc.SetBkMode(mode);
}

void LeadingChart::DrawHours(CDC& dc, const CColorSet& colors, CFontRef& font) const
{
    CContextObjHandler<CFont> usesFont(&dc, font.GetFont());
    CColorText usesColor(&dc, colors.GetColor(ColorPlotTime));
    auto mode = dc.SetBkMode(TRANSPARENT);
    // Where the next label may start. After one 30 wide at x 100 this is 119, so another of that
    // width at 130 would start at 115 and is skipped, though its grid line stays.
    auto free = m_area.left;
    for (auto& label : m_axis.GetHourLabels()) {
        auto x = m_axis.OffsetToX(m_area, label.offset);
        if (x > m_area.left + 1 && x < m_area.right - 1)
            CDrawFunc::DrawArtLine(&dc, { x, m_area.top + 1 }, { x, m_area.bottom - 1 }, Dotted,
                colors.GetColor(ColorPlotGrid), colors.GetColor(ColorPlotBack));
        auto half = font.CalcTextSizeCached(&dc, label.text).cx / 2;
        if (x - half < free || x + half > m_area.right)
            continue;
        // The hours stand below the area, so the caller must leave a row's height free there.
        CRect rect(x - half, m_area.bottom + 1, x + half + 1, m_area.bottom + 1 + m_options.rowHeight);
        dc.DrawText(label.text, &rect, ChartOneLine | DT_CENTER | DT_NOCLIP);
        free = x + half + LabelGap;
    }
    dc.SetBkMode(mode);
}
