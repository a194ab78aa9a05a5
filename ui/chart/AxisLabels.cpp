/*
 * Picks tick values for a chart's axes, places their labels in pixels and draws them with the grid
 * lines. The constructors do all the layout: they measure texts in the context's font, convert
 * values with ToPixels and fill m_labels, which the drawing methods only read. The same font must
 * therefore be selected for layout and drawing. ComputeAxisTicks returns ascending ticks, the
 * order that ValueAxis relies on. A ValueAxis or NumberAxis with an empty range or area stays
 * without labels.
 */
#include "ui/chart/AxisLabels.h"

#include "libs/controls/DrawFunc.h"
#include "platform/gdi/guards.h"
#include "ui/chart/BarChart.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr BYTE Dotted = 0xAA;
constexpr int ValueGap = 4;

// Halves go away from zero before the text is made: 2.5 gives 3, -2.5 gives -3.
CString FormatWhole(double value)
{
    return FormatText("%.0f", std::round(value));
}

// Rectangles that only share an edge don't overlap, as their intersection is empty.
bool Overlap(const AxisLabel& one, const AxisLabel& other)
{
    return CRect().IntersectRect(one.rect, other.rect);
}

void DrawLabels(CDC& dc, std::span<const AxisLabel> labels, COLORREF color, UINT alignment)
{
    CColorText textColor(&dc, color);
    // With an opaque background each text would paint over what lies behind it.
    int mode = dc.SetBkMode(TRANSPARENT);
    for (auto label : labels)
        dc.DrawText(label.text, label.rect, alignment | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    dc.SetBkMode(mode);
}

// The ticks between two of them, evenly and snapped down.
void SpreadTicks(std::span<double> ticks, double step)
{
    // Needs at least two ticks, whose ends stay as given. From -15 to 0 with three ticks the
    // middle is -7.5, which a step of 5 snaps to -10.
    double distance = (ticks.back() - ticks.front()) / static_cast<double>(ticks.size() - 1);
    for (size_t index = 1; index + 1 < ticks.size(); ++index)
        ticks[index] = std::max(
            SnapToStep(ticks.front() + distance * static_cast<double>(index), step, Snap::Down), ticks.front());
}

// Takes the name as UTF-8 and never splits a character: two leading ASCII bytes are kept,
// otherwise the first character with its continuation bytes. An empty name stays empty.
CString Shorten(const CString& name)
{
    auto isLetter
        = [&](int index) { return index < name.GetLength() && static_cast<unsigned char>(name[index]) < 0x80; };
    int length = isLetter(0) && isLetter(1) ? 2 : 1;
    while (length < name.GetLength() && (name[length] & 0xC0) == 0x80)
        ++length;
    return name.Left(length);
}

}

double SnapToStep(double value, double step, Snap direction)
{
    // A negative step would swap up and down. With step 5, -12 goes down to -15 and 37 goes up to
    // 40.
    step = std::abs(step);
    if (step == 0)
        return value;
    return (direction == Snap::Up ? std::ceil(value / step) : std::floor(value / step)) * step;
}

int NiceStep(double minimum, double maximum)
{
    constexpr std::pair<int, int> Steps[]
        = { { 10000, 2000 }, { 5000, 1000 }, { 1000, 500 }, { 500, 100 }, { 100, 10 }, { 21, 5 } };
    // The first threshold that the span reaches wins, so the table must stay in descending order.
    // A span of 37 gives 5, one of 20 gives 1.
    auto* found = std::ranges::find_if(Steps, [&](auto& entry) { return maximum - minimum >= entry.first; });
    return found != std::end(Steps) ? found->second : 1;
}

std::vector<double> ComputeAxisTicks(std::span<const double> values, double step, int count)
{
    std::vector<double> present(values.begin(), values.end());
    // NoBarValue marks a missing value and would otherwise become the minimum.
    std::erase(present, NoBarValue);
    if (present.empty() || count < 2)
        return {};
    double low = SnapToStep(std::ranges::min(present), step, Snap::Down);
    double high = SnapToStep(std::ranges::max(present), step, Snap::Up);
    // All values are equal and need no snapping. Three ticks come back whatever the count, 5%
    // apart: -100 gives -105, -100, -95.
    if (low >= high) {
        double margin = low != 0 ? std::abs(low) * 0.05 : 1;
        return { low - margin, low, low + margin };
    }
    std::vector<double> ticks(count, low);
    ticks.back() = high;
    SpreadTicks(ticks, step);
    if (low < 0 && high > 0 && count > 2) {
        // The first inner tick at or above 0 becomes 0, or the last inner one if there is none, so
        // neither end is overwritten. Values -12 and 37 with step 5 and five ticks start as -15,
        // -5, 10, 25, 40; then 10 becomes 0, and spreading both sides again gives -15, -10, 0, 20,
        // 40.
        auto zero = std::lower_bound(ticks.begin() + 1, ticks.end() - 2, 0.0);
        *zero = 0;
        SpreadTicks({ ticks.begin(), zero + 1 }, step);
        SpreadTicks({ zero, ticks.end() }, step);
    }
    return ticks;
}

int LabelAxis::ToPixels(double value, int length) const
{
    // An empty range would divide by zero. Values outside the range land outside the length.
    return m_maximum > m_minimum ? static_cast<int>((value - m_minimum) / (m_maximum - m_minimum) * length) : 0;
}

// ---- ValueAxis

int ValueAxis::MeasureWidth(CDC& dc, std::span<const double> ticks)
{
    int width = ticks.empty() ? dc.GetTextExtent("NA").cx : 0;
    for (double tick : ticks)
        width = std::max<int>(width, dc.GetTextExtent(FormatWhole(tick)).cx);
    // The constructor takes the same gap off the right side, so an area of this width holds the
    // widest label and Draw drops none.
    return width + ValueGap;
}

ValueAxis::ValueAxis(CDC& dc, std::span<const double> ticks, const CRect& area)
    : LabelAxis(area, ticks.empty() ? 0 : ticks.front(), ticks.empty() ? 0 : ticks.back())
{
    if (m_maximum <= m_minimum || area.IsRectEmpty())
        return;
    int height = dc.GetTextExtent("9").cy;
    // By reference, because the last tick is recognised by its address.
    for (auto& tick : ticks) {
        int y = ValueToPixel(tick);
        AxisLabel label { FormatWhole(tick),
            { area.left, y - height / 2, area.right - ValueGap, y - height / 2 + height }, y };
        // Ticks ascend, so a new label is compared with the last kept one only. 0 and the last
        // tick may replace it; the last tick needs two labels for that, or it would push out the
        // first.
        if (m_labels.empty() || !Overlap(label, m_labels.back()))
            m_labels.push_back(label);
        else if (tick == 0 || (&tick == &ticks.back() && m_labels.size() >= 2))
            m_labels.back() = label;
    }
}

int ValueAxis::ValueToPixel(double value) const
{
    return m_area.bottom - ToPixels(value, m_area.Height());
}

// A number that is cut would be another one.
void ValueAxis::Draw(CDC& dc, COLORREF color) const
{
    auto labels = m_labels;
    std::erase_if(labels, [&](auto& label) { return dc.GetTextExtent(label.text).cx > label.rect.Width(); });
    DrawLabels(dc, labels, color, DT_RIGHT);
}

void ValueAxis::DrawGrid(CDC& dc, const CRect& plot, COLORREF color) const
{
    auto drawRow = [&](int y) { CDrawFunc::DrawArtLine(&dc, { plot.left, y }, { plot.right, y }, Dotted, color, 0); };
    for (auto& label : m_labels)
        drawRow(label.position);
    if (m_labels.empty())
        drawRow(plot.CenterPoint().y);
}

// ---- NumberAxis

NumberAxis::NumberAxis(CDC& dc, double minimum, double maximum, const CRect& area)
    : LabelAxis(area, minimum, maximum)
{
    if (maximum <= minimum || area.IsRectEmpty())
        return;
    int digit = dc.GetTextExtent("9").cx;
    double step = NiceStep(minimum, maximum);
    // A span of 100000 with step 2000 has 50 candidates; on 20 pixels the step is tripled to 6000.
    step *= std::ceil((maximum - minimum) / step / area.Width()); // no more candidates than pixels
    // The minimum, rounded up to a whole number, comes first, then multiples of the step: 3, 5, 10
    // for a minimum of 3 and step 5.
    for (double value = std::ceil(minimum); value <= maximum; value = SnapToStep(value, step, Snap::Down) + step) {
        auto text = FormatWhole(value);
        int x = ValueToPixel(value), left = x - digit / 2, width = dc.GetTextExtent(text).cx;
        if (left + width > area.right)
            break;
        // The first digit is centred on the position. Two digits of extra width keep the next
        // label at a distance, but don't count against the right edge.
        AxisLabel label { text, { left, area.top, left + width + 2 * digit, area.bottom }, x };
        if (m_labels.empty() || !Overlap(label, m_labels.back()))
            m_labels.push_back(label);
        else if (value == maximum && m_labels.size() >= 2)
            m_labels.back() = label;
    }
}

int NumberAxis::ValueToPixel(double value) const
{
    return m_area.left + ToPixels(value, m_area.Width());
}

void NumberAxis::Draw(CDC& dc, COLORREF color) const
{
    int length = dc.GetTextExtent("9").cy / 2;
    for (auto& label : m_labels)
        dc.FillSolidRect(label.position, m_area.top, 1, length, color);
    DrawLabels(dc, m_labels, color, DT_LEFT);
}

void NumberAxis::DrawGrid(CDC& dc, const CRect& plot, COLORREF color) const
{
    for (auto& label : m_labels)
        CDrawFunc::DrawArtLine(&dc, { label.position, plot.top }, { label.position, plot.bottom }, Dotted, color, 0);
}

// ---- NameAxis

NameAxis::NameAxis(CDC& dc, std::span<const CString> names, const CRect& area)
    : LabelAxis(area, 0, 2.0 * static_cast<double>(names.size()) + 1)
{
    auto ideograph = dc.GetTextExtent("國");
    // Each try is tighter: one row, two rows, then cut names without padding. A failed Place
    // leaves a partial list, which the next call or the final clear() removes.
    if (Place(dc, names, 1, ideograph.cx / 2))
        return;
    // The bottom stays fixed and the area grows upwards, one and a half text heights for each row.
    m_area.top = m_area.bottom - 2 * (ideograph.cy + ideograph.cy / 2);
    if (Place(dc, names, 2, ideograph.cx / 2))
        return;
    std::vector<CString> shortened;
    std::ranges::transform(names, std::back_inserter(shortened), Shorten);
    if (!Place(dc, shortened, 2, 0))
        m_labels.clear();
}

// Whether they have room so.
bool NameAxis::Place(CDC& dc, std::span<const CString> names, int rows, int padding)
{
    int height = dc.GetTextExtent("國").cy, gap = rows == 1 ? height / 2 : height / 4;
    int count = static_cast<int>(names.size());
    m_labels.clear();
    for (int index = 0; index < count; ++index) {
        // The middle of the bar's keys: with six names the first lies at 1.5 of 13.
        int x = m_area.left + ToPixels(2 * index + 1.5, m_area.Width());
        CSize size(dc.GetTextExtent(names[index]).cx + padding, height);
        m_labels.push_back({ names[index],
            CRect(CPoint(x - size.cx / 2, m_area.top + gap + (gap + height) * (index % rows)), size), x });
        // Names alternate between the rows, so the neighbour in the same row is `rows` places
        // back.
        if (index >= rows && Overlap(m_labels[index], m_labels[index - rows]))
            return false;
    }
    // Testing the count first also keeps an empty list from being indexed. A single name is
    // accepted at any width.
    return count < 2 || m_labels[0].rect.left >= m_area.left;
}

void NameAxis::Draw(CDC& dc, COLORREF color) const
{
    DrawLabels(dc, m_labels, color, DT_CENTER);
}
