/*
 * Turns stored tool records into shapes to draw. Resolve finds the kind of a record in a table,
 * then its area, and gives each of its points a bar and a pixel; a record that cannot be placed
 * gives no figure. GetShape sets the clip and hands the figure to the build function of its kind,
 * which fills in strokes, labels, a body, a band or a text box. A figure that follows the mouse
 * takes the same path with a flag that some builders read to draw a guide instead of, or beside,
 * the final form.
 */
#include "charts/tools/Figure.h"

#include "charts/engine/Periods.h"
#include "charts/kchart/KChartModeData.h"
#include "pages/pane/PaneWnd.h"
#include "pages/pane/ToolKey.h"
#include "pages/pane/ToolPaneBase.h"

#include <cmath>
#include <numbers>

namespace {

using Pen = Shape::Pen;
using Place = Shape::Place;

constexpr int FarAway = 1 << 24; // pixels; sums and differences of them still fit an int
constexpr double FibonacciRatios[] = { 0.382, 0.5, 0.618 };
constexpr double HalfTurn = std::numbers::pi;

int RoundToPixel(double place)
{
    // The clamp comes first because lround has no defined result for a value that does not fit its
    // type, and steep rays or extreme prices can lie far outside the screen.
    return static_cast<int>(std::lround(std::clamp<double>(place, -FarAway, FarAway)));
}

const CKChartModeData* GetChartSettings(const Figure& figure)
{
    auto* pane = figure.host.GetHostWnd();
    return pane ? dynamic_cast<const CKChartModeData*>(pane->GetCurrentModeData()) : nullptr;
}

Segment GetDiagonal(const Figure& figure)
{
    return { figure.pixels[0], figure.pixels[1] };
}

Segment GetDiagonalFromLeft(const Figure& figure)
{
    auto [one, other] = GetDiagonal(figure);
    return one.x <= other.x ? Segment { one, other } : Segment { other, one };
}

CRect GetBox(const Figure& figure)
{
    CRect box(figure.pixels[0], figure.pixels[1]);
    box.NormalizeRect();
    return box;
}

std::vector<CPoint> GetCorners(const CRect& box)
{
    return { { box.left, box.top }, { box.right, box.top }, { box.right, box.bottom }, { box.left, box.bottom } };
}

// Angles run clockwise from the right.
std::vector<CPoint> TraceArc(double x, double y, double radiusX, double radiusY, double start, double sweep)
{
    // Longer arcs get more steps: half a circle of radius 100 takes 3.14 * 10, so 31 steps. Both
    // ends are included, which makes 32 points, and a full turn ends where it began.
    int steps = std::clamp(static_cast<int>(sweep * std::sqrt(std::max(radiusX, radiusY))), 8, 256);
    std::vector<CPoint> points;
    for (int step = 0; step <= steps; ++step) {
        double angle = start + sweep * step / steps;
        points.emplace_back(RoundToPixel(x + radiusX * std::cos(angle)), RoundToPixel(y + radiusY * std::sin(angle)));
    }
    return points;
}

void AddRow(Shape& shape, int y, Pen pen = Pen::Own)
{
    // The two points give only the row and the direction; the clipping finds the ends.
    shape.Add(ClipEndlessLine({ { 0, y }, { 1, y } }, shape.clip), pen);
}

void AddColumn(Shape& shape, int x, Pen pen = Pen::Own)
{
    shape.Add(ClipEndlessLine({ { x, 0 }, { x, 1 } }, shape.clip), pen);
}

// From the diagonal's start, past its end at that share of the way back to the start's row.
void AddFanRay(Shape& shape, Segment diagonal, double share)
{
    auto [from, to] = diagonal;
    // From (0, 0) to (100, -200), a share of 0.382 gives dy = -123.6, so the ray passes the end's
    // column 38.2% of the way back. The stretch makes the ray so long that rounding to pixels
    // hardly turns it. The points must differ in x, or a share of 1 would leave a length of zero
    // to divide by.
    double dx = to.x - from.x, dy = (to.y - from.y) * (1 - share), stretch = FarAway / 4 / std::hypot(dx, dy);
    shape.Add(ClipRay({ from, from + CSize(RoundToPixel(dx * stretch), RoundToPixel(dy * stretch)) }, shape.clip));
}

// ---- Lines --------------------------------------------------------------------------------------------------------

void BuildSegment(const Figure& figure, Shape& shape)
{
    shape.Add(ClipSegment(GetDiagonal(figure), shape.clip));
}

void BuildTrendLine(const Figure& figure, Shape& shape)
{
    shape.Add(ClipEndlessLine(GetDiagonal(figure), shape.clip));
}

void BuildHorizontalLine(const Figure& figure, Shape& shape)
{
    int y = figure.pixels[0].y;
    AddRow(shape, y);
    // A line outside the clip leaves no stroke, and then its label must not appear on the axis
    // either.
    if (!shape.strokes.empty() && !figure.info.ValueAxis.IsRectEmpty()) {
        shape.labels.push_back({ figure.host.FormatAxisValue(figure.area, figure.points[0].Value),
            { shape.clip.right + 1, y }, Place::OnValueAxis });
    }
}

// Dates are read as yyyymmdd and times as hhmmss: 93005 gives 09:30:05 for ticks and 09:30 for
// other intraday bars, while 20240315 gives 2024/03 for quarters and 03/15 by default.
CString FormatLineTime(int frequency, int date, int time)
{
    constexpr int Quarter = 14, HalfYear = 15, Year = 16;
    if (frequency == FreqTick)
        return FormatText("%02d:%02d:%02d", time / 10000, time / 100 % 100, time % 100);
    if (IsIntraday(frequency))
        return FormatText("%02d:%02d", time / 10000, time / 100 % 100);
    if (frequency == Quarter || frequency == HalfYear)
        return FormatText("%d/%02d", date / 10000, date / 100 % 100);
    if (frequency == Year)
        return FormatText("%d", date / 10000);
    return FormatText("%02d/%02d", date / 100 % 100, date % 100);
}

void BuildVerticalLine(const Figure& figure, Shape& shape)
{
    int x = figure.pixels[0].x;
    AddColumn(shape, x);
    if (!shape.strokes.empty() && !figure.info.TimeAxis.IsRectEmpty()) {
        shape.labels.push_back({ FormatLineTime(figure.info.Frequency, figure.points[0].Date, figure.points[0].Time),
            { x, figure.info.TimeAxis.top + 1 }, Place::OnTimeAxis });
    }
}

// How far a point lies from the line: along y from a flat one, along x from a steep one.
double GetOffset(Segment line, CPoint point)
{
    double dx = line.to.x - line.from.x, dy = line.to.y - line.from.y;
    double x = point.x - line.from.x, y = point.y - line.from.y;
    // For the line (0, 0) to (10, 5), the point (4, 6) gives 6 - 4 * 5 / 10 = 4. Dividing by the
    // longer side keeps the divisor from zero as long as the two points of the line differ.
    return std::abs(dy) < std::abs(dx) ? y - x * dy / dx : x - y * dx / dy;
}

void BuildParallels(const Figure& figure, Shape& shape)
{
    auto base = GetDiagonal(figure);
    auto step = GetParallelStep(figure.pixels);
    if (!step)
        return BuildTrendLine(figure, shape);
    std::vector<double> places;
    // Measures the corners of the clip in steps from the base line. The extremes bound the
    // parallels that can cross it: -2.4 to 3.7 gives members -2 to 3, where 0 is the base itself.
    // One part of the step is zero, so the sum of both is its length.
    for (auto corner : GetCorners(shape.clip))
        places.push_back(GetOffset(base, corner) / (step->cx + step->cy));
    auto [first, last] = std::ranges::minmax(places);
    for (int member = static_cast<int>(std::ceil(first)); member <= last; ++member) {
        CSize shift(step->cx * member, step->cy * member);
        shape.Add(ClipEndlessLine({ base.from + shift, base.to + shift }, shape.clip));
    }
}

// ---- Fans and proportions -----------------------------------------------------------------------------------------

void BuildSpeedLines(const Figure& figure, Shape& shape)
{
    auto diagonal = GetDiagonalFromLeft(figure);
    if (diagonal.from.x == diagonal.to.x)
        return;
    AddFanRay(shape, diagonal, 0);
    // On a flat diagonal the rays would fall on one another, so the one already added is enough.
    if (diagonal.from.y == diagonal.to.y)
        return;
    for (double share : { 0.333, 0.666 })
        AddFanRay(shape, diagonal, share);
}

void BuildFibonacciFan(const Figure& figure, Shape& shape)
{
    auto diagonal = GetDiagonalFromLeft(figure);
    if (diagonal.from.x == diagonal.to.x)
        return;
    shape.Add(ClipSegment(diagonal, shape.clip), Pen::DottedInDefaultColor);
    if (diagonal.from.y == diagonal.to.y)
        return;
    for (double ratio : FibonacciRatios)
        AddFanRay(shape, diagonal, ratio);
}

void BuildFibonacciArcs(const Figure& figure, Shape& shape)
{
    auto [left, right] = GetDiagonalFromLeft(figure);
    if (left.x == right.x)
        return;
    // The half circle around the right point is the one that faces the left point: its left half
    // when both are level, its upper half when the left point is higher, and its lower half
    // otherwise.
    double start = left.y == right.y ? HalfTurn / 2 : left.y < right.y ? HalfTurn : 0;
    for (double ratio : FibonacciRatios) {
        double radius = ratio * std::hypot(right.x - left.x, right.y - left.y);
        shape.strokes.push_back({ TraceArc(right.x, right.y, radius, radius, start, HalfTurn) });
    }
    shape.Add(ClipSegment({ left, right }, shape.clip), Pen::Dotted);
}

void BuildGannFan(const Figure& figure, Shape& shape)
{
    auto [origin, end] = GetDiagonal(figure);
    int dx = end.x - origin.x, dy = end.y - origin.y;
    std::vector<CSize> directions { { dx, dy } };
    // Divides one side at a time: 80 by 40 gives (10, 40) and (80, 5) for 8, and so on, nine rays
    // with the diagonal. In a small box the integer division can give the same direction twice, as
    // 3 / 8 and 3 / 4 are both 0, and the repeat is dropped. A flat or upright diagonal stays the
    // single ray.
    for (int divisor : { 8, 4, 3, 2 }) {
        for (CSize direction : { CSize(dx / divisor, dy), CSize(dx, dy / divisor) }) {
            if (dx != 0 && dy != 0 && std::ranges::find(directions, direction) == directions.end())
                directions.push_back(direction);
        }
    }
    shape.AddOutline(GetCorners(GetBox(figure)), Pen::Dotted);
    for (auto direction : directions)
        shape.Add(ClipRay({ origin, origin + direction }, shape.clip));
}

void BuildTimeZones(const Figure& figure, Shape& shape)
{
    int top = std::max<int>(figure.host.GetTitlesBottom(), shape.clip.top);
    int anchor = figure.points[0].BarIndex, last = figure.host.GetShownBars().last;
    // The exchange hands over the old previous while it stores count, so count runs 1, 2, 3, 5, 8,
    // 13 and the lines stand 0, 1, 2, 4, 7 and 12 bars after the anchor. The loop ends at the last
    // shown bar.
    for (int previous = 1, count = 1; anchor + count - 1 <= last; count += std::exchange(previous, count)) {
        int x = figure.host.BarToX(anchor + count - 1);
        AddColumn(shape, x, count == 1 ? Pen::Dotted : Pen::Own);
        // The even counts, 2, 8, 34 and so on, are every third line, which leaves room between the
        // labels.
        if (count % 2 == 0 && x >= shape.clip.left)
            shape.labels.push_back({ FormatText("%d", count), { x, top } });
    }
}

void BuildRetracement(const Figure& figure, Shape& shape)
{
    constexpr int Levels[] = { 0, 236, 382, 500, 618, 764, 1000, 1618, 2618, 4236 }, Middle = 500, Whole = 1000;
    double start = figure.points[0].Value, distance = figure.points[1].Value - start;
    if (figure.isTracked)
        BuildSegment(figure, shape);
    if (distance == 0)
        return;
    for (int level : Levels) {
        // Levels are in thousandths of the way from the first value to the second: from 10 to 20,
        // level 382 lies at 13.82 and level 1618, beyond the second point, at 26.18.
        double value = start + level * distance / Whole;
        int y = figure.host.ValueToY(figure.area, value);
        // Leaves out lines at or beyond the edges of the area, and a level that falls on the same
        // pixel row as the one added before it.
        if (y <= shape.clip.top + 1 || y >= shape.clip.bottom - 1
            || (!shape.labels.empty() && shape.labels.back().at.y == y))
            continue;
        AddRow(shape, y, level == Middle ? Pen::Dotted : Pen::Own);
        CString ratio = level == 0 ? CString("0") : CString(FormatText("%d.%03d", level / Whole, level % Whole));
        shape.labels.push_back({ figure.host.FormatAxisValue(figure.area, value) + " ( " + ratio + ")",
            { shape.clip.left + 1, y }, Place::AboveLine, shape.clip.top });
    }
    // The levels run up or down the screen depending on which value is higher. Sorted from the
    // top, each label gets the line above it as its ceiling, and the first keeps the top of the
    // clip.
    std::ranges::sort(shape.labels, {}, [](auto& label) { return label.at.y; });
    for (size_t index = 1; index < shape.labels.size(); ++index)
        shape.labels[index].ceiling = shape.labels[index - 1].at.y;
}

// ---- Periods ------------------------------------------------------------------------------------------------------

void BuildBand(const Figure& figure, Shape& shape)
{
    auto box = GetBox(figure);
    // Without the mouse the shape stays empty, so a period shows its band just while it is being
    // dragged.
    if (figure.isTracked)
        shape.band = CRect(box.left, shape.clip.top, box.right, shape.clip.bottom);
}

struct FittedLine {
    double slope = 0;
    double intercept = 0;
};

// By least squares.
std::optional<FittedLine> FitLine(const std::vector<CPoint>& points)
{
    double count = static_cast<double>(points.size()), meanX = 0, meanY = 0, covariance = 0, variance = 0;
    // The points must come in order of x: then equal ends mean that all x are equal, and the
    // variance to divide by would be zero.
    if (points.empty() || points.front().x == points.back().x)
        return {};
    for (auto point : points) {
        meanX += point.x / count;
        meanY += point.y / count;
    }
    for (auto point : points) {
        covariance += (point.x - meanX) * (point.y - meanY);
        variance += (point.x - meanX) * (point.x - meanX);
    }
    return FittedLine { covariance / variance, meanY - covariance / variance * meanX };
}

void BuildRegression(const Figure& figure, Shape& shape)
{
    auto box = GetBox(figure);
    // Bars beyond the clip would give a line for a period that is not fully in view, so then
    // nothing is drawn, or the band while the mouse is tracked.
    if (figure.isTracked || box.left < shape.clip.left || box.right > shape.clip.right)
        return BuildBand(figure, shape);
    auto& host = figure.host;
    auto bars = host.GetBarRange(figure.points[0].BarIndex, figure.points[1].BarIndex);
    std::vector<CPoint> closes;
    for (auto& bar : bars)
        closes.emplace_back(host.BarToX(bar.BarIndex), host.ValueToY(figure.area, bar.Close));
    auto line = FitLine(closes);
    if (!line)
        return;
    auto* settings = GetChartSettings(figure);
    bool isCloseLine = settings && settings->GetMainChartType() == ChartCloseLine;
    double upper = line->intercept, lower = line->intercept;
    for (auto& bar : bars) {
        // Taking slope * x from a y leaves the intercept of the parallel through that point: with
        // a slope of 0.5, a high at (100, 40) gives -10. As y grows downwards, the smallest
        // intercept is the upper edge of the channel and the largest the lower one. On a close
        // line the closes stand in for highs and lows.
        double rise = line->slope * host.BarToX(bar.BarIndex);
        upper = std::min(upper, host.ValueToY(figure.area, isCloseLine ? bar.Close : bar.High) - rise);
        lower = std::max(lower, host.ValueToY(figure.area, isCloseLine ? bar.Close : bar.Low) - rise);
    }
    for (double intercept : { line->intercept, upper, lower }) {
        auto at = [&](int x) { return CPoint(x, RoundToPixel(line->slope * x + intercept)); };
        shape.Add(ClipSegment({ at(shape.clip.left), at(shape.clip.right) }, shape.clip));
    }
    AddColumn(shape, box.left, Pen::Dotted);
    AddColumn(shape, box.right, Pen::Dotted);
}

// ---- Marks --------------------------------------------------------------------------------------------------------

void BuildArrow(const Figure& figure, Shape& shape)
{
    constexpr int DefaultSize = 2;
    auto* settings = GetChartSettings(figure);
    int wing = settings && settings->GetBarWidth() > 0 ? settings->GetBarWidth() : DefaultSize, shaft = wing / 2;
    // As y grows downwards, an up arrow has a negative length ahead. With a wing of 4 at (50, 100)
    // its tip is at y 92, its head is widest at 96 and its shaft ends at 104. The wing follows the
    // bar width, so arrows scale with the bars.
    int ahead = figure.kind.type == ToolUpArrow ? -wing : wing;
    auto [x, y] = figure.pixels[0];
    shape.body = { { x, y + 2 * ahead }, { x - wing, y + ahead }, { x - shaft, y + ahead }, { x - shaft, y - ahead },
        { x + shaft, y - ahead }, { x + shaft, y + ahead }, { x + wing, y + ahead } };
    shape.AddOutline(shape.body);
}

void BuildRectangle(const Figure& figure, Shape& shape)
{
    if (GetBox(figure).IsRectEmpty())
        return;
    shape.body = GetCorners(GetBox(figure));
    shape.AddOutline(shape.body);
}

void BuildEllipse(const Figure& figure, Shape& shape)
{
    auto box = GetBox(figure);
    // Unlike a rectangle, a box without width or height still gives a stroke here, a flat line;
    // just two equal points give nothing.
    if (figure.pixels[0] == figure.pixels[1])
        return;
    double radiusX = box.Width() / 2.0, radiusY = box.Height() / 2.0;
    shape.body = TraceArc(box.left + radiusX, box.top + radiusY, radiusX, radiusY, 0, 2 * HalfTurn);
    shape.strokes.push_back({ shape.body });
}

void BuildComment(const Figure& figure, Shape& shape)
{
    // While it is dragged a comment shows its frame; once placed it has a text box, cut to the
    // clip, and no stroke.
    if (figure.isTracked)
        shape.AddOutline(GetCorners(GetBox(figure)));
    else
        shape.textBox = GetBox(figure) & shape.clip;
}

using enum FigureKind::Trait;

// Each row holds the type, the number of points, the builder, the line color id, the traits and
// the fill color id. A builder may read no more points than its row counts, as Resolve fills in
// just those, and Figure has room for three. Types must differ, because Find takes the first
// match.
constexpr FigureKind Kinds[] = {
    { ToolTrendLine, 2, BuildTrendLine, 269 },
    { ToolVerticalLine, 1, BuildVerticalLine, 270, OnAllAreas | LabelsAxis },
    { ToolHorizontalLine, 1, BuildHorizontalLine, 271, LabelsAxis },
    { ToolParallels, 3, BuildParallels, 272 },
    { ToolRetracement, 2, BuildRetracement, 273 },
    { ToolGannFan, 2, BuildGannFan, 274 },
    { ToolFibonacciArcs, 2, BuildFibonacciArcs, 275 },
    { ToolFibonacciFan, 2, BuildFibonacciFan, 276 },
    { ToolTimeZones, 1, BuildTimeZones, 277, OnAllAreas },
    { ToolSpeedLines, 2, BuildSpeedLines, 278 },
    { ToolRegression, 2, BuildRegression, 279, OnMainAreaOnly },
    { ToolSegment, 2, BuildSegment, 280 },
    { ToolUpArrow, 1, BuildArrow, 286, HasFixedStyle },
    { ToolDownArrow, 1, BuildArrow, 287, HasFixedStyle },
    { ToolRectangle, 2, BuildRectangle, 288, IsBox, 292 },
    { ToolEllipse, 2, BuildEllipse, 289, IsBox, 291 },
    { ToolComment, 2, BuildComment, 290, IsBox | HasFixedStyle },
    { ToolPeriodBrokers, 2, BuildBand, 279, OnMainAreaOnly | HasFixedStyle },
};

}

const FigureKind* FigureKind::Find(int type)
{
    auto* found = std::ranges::find(Kinds, type, &FigureKind::type);
    return found == std::end(Kinds) ? nullptr : found;
}

ToolPoint ToToolPoint(const LogicPoint& point)
{
    return { point.Date, point.Time, point.Value, point.BarIndex };
}

// Trades of one second have the same time: among those the index decides.
std::optional<LogicPoint> FindToolPoint(const IChartGeometry& chart, const ToolPoint& point)
{
    auto bar = chart.GetBar(point.BarIndex);
    // The stored index counts only while its bar still has the stored date and time; when bars
    // have shifted, the search by time takes over.
    if (!bar || bar->Date != point.Date || bar->Time != point.Time)
        return chart.FindBarOfTime(point.Date, point.Time, point.Value);
    bar->Value = point.Value;
    return bar;
}

int FindAreaOfKey(const IChartGeometry& chart, const CString& key)
{
    // A key that the chart cannot parse is compared with the key of each area, and the first match
    // wins. An empty key skips that search.
    if (int area = chart.ParseToolKey(key); area >= 0)
        return area;
    for (int area = 0; area < chart.GetAreaCount() && !key.IsEmpty(); ++area) {
        if (IsSameAreaKey(key, chart.GetToolKey(area)))
            return area;
    }
    return -1;
}

std::optional<CSize> GetParallelStep(const std::array<CPoint, 3>& pixels)
{
    constexpr int LeastStep = 3;
    auto [from, to, spacing] = pixels;
    // Equal points are caught before GetOffset, which would divide by zero. The line (0, 0) to
    // (100, 50) with its third point at (40, 60) gives a step of 40 along y. The sign is dropped,
    // as the parallels spread to both sides anyway.
    int step = from == to ? 0 : std::abs(RoundToPixel(GetOffset({ from, to }, spacing)));
    if (step < LeastStep)
        return {};
    // This test for flat or steep must stay the same as the one in GetOffset, or the step would be
    // applied along the wrong axis.
    return std::abs(to.y - from.y) < std::abs(to.x - from.x) ? CSize(0, step) : CSize(step, 0);
}

std::optional<Figure> Figure::Resolve(const CToolPaneBase& host, const ToolData& record)
{
    auto* kind = FigureKind::Find(record.Type);
    int area = FindAreaOfKey(host, record.Key);
    // A record meant for all areas whose own area is not on this chart can still stand on the
    // first one, if its key is reached from there.
    if (area < 0 && record.AllAreas && IsReachedFromArea(host.GetToolKey(0), record.Key))
        area = 0;
    auto info = kind ? host.GetAreaInfo(area) : std::nullopt;
    if (!info || info->Frequency != record.Frequency)
        return {};
    Figure figure { host, *kind, area, *info };
    for (int index = 0; index < kind->pointCount; ++index) {
        auto& stored = record.Points[index];
        auto point = FindToolPoint(host, stored);
        if (!point && record.Type == ToolHorizontalLine && stored.Date > 0) // its price is all that it needs
            point = host.GetBar(0);
        // The last resort for a point whose bar was not found: a place worked out from its date
        // and time. One point that fails here too drops the whole figure.
        if (auto bar = point ? std::nullopt : host.PlaceOlderBar(stored.Date, stored.Time))
            point = LogicPoint { .BarIndex = *bar, .Date = stored.Date, .Time = stored.Time };
        if (!point)
            return {};
        // A bar taken as a substitute brings another value or none, so the stored one is set again
        // before the pixel is worked out.
        point->Value = stored.Value;
        auto pixel = host.LogicToPixel(area, *point);
        figure.points[index] = *point;
        // Bounds the pixels at FarAway, so that the builders can add and subtract them as int.
        figure.pixels[index] = { RoundToPixel(1.0 * pixel.x), RoundToPixel(1.0 * pixel.y) };
    }
    return figure;
}

Shape Figure::GetShape() const
{
    // Figures on all areas are cut at the whole chart, so that a vertical line crosses every area;
    // others stay within their own.
    Shape shape { .clip = kind.Has(OnAllAreas) ? host.GetChartRect() : info.Rect };
    kind.build(*this, shape);
    return shape;
}

Shape Figure::GetTrackedShape() const
{
    // The flag is set on a copy, so the figure itself keeps its final form.
    auto tracked = *this;
    tracked.isTracked = true;
    return tracked.GetShape();
}
