/*
 * Runs one row of the indicator table over a chart's bars and turns the result into drawing, scale
 * and texts. Construction cleans the parameters and expands the lines; calculation stores the
 * input, fetches a data series if the row wants one, and lets the row's formula fill m_columns. A
 * change of view recalculates only when it moves the origin handed to the formula. Laying out the
 * scale then sets m_scale and m_largest, which drawing and number formats read. TANoValue marks a
 * place without a value, and the ranges pass over it.
 */
#include "charts/indicators/SubBase.h"

#include "charts/indicators/IndicatorPainter.h"
#include "charts/indicators/SeriesData.h"
#include "charts/indicators/TitleStrip.h"
#include "charts/indicators/ValueNotation.h"
#include "util/ColorSet.h"

namespace {

constexpr int LargestParameter = 9999; // a damaged page must not overflow a sum of periods
constexpr int RsvColumn = 3; // of KDJ

// With parameters 5 and 10, the pattern "$(#0,#1)" gives the name followed by (5,10). Numbers go
// in before the name, so a # within the name stays.
CString ExpandTitle(const IndicatorLine& line, const IndicatorSpec& spec, const IndicatorParams& params)
{
    CString title = line.pattern;
    for (int index = 0; index < std::ssize(params); ++index)
        title.Replace(FormatText("#%d", index), FormatText("%d", params[index]));
    UINT name = line.name ? line.name : spec.name;
    title.Replace("$", name ? GetString(name) : CString());
    return title;
}

ValueRange FindRange(std::span<const double> values, BarSpan rows)
{
    ValueRange range;
    // The view may reach past the bars into blank slots, so both ends are cut to the rows that
    // exist.
    int last = std::min(rows.last, static_cast<int>(values.size()) - 1);
    for (int row = std::max(rows.first, 0); row <= last; ++row) {
        if (values[row] != TANoValue)
            range.Include(values[row]);
    }
    return range;
}

ValueRange FindStackedRange(const CTASubBase& indicator, int topColumn, BarSpan rows)
{
    ValueRange range;
    for (int row = rows.first; row <= rows.last; ++row) {
        if (indicator.GetValue(row, topColumn) == TANoValue)
            continue;
        double sum = 0;
        // Negative parts count as nothing: 3, -2 and 4 stack up to 7.
        for (int column = 0; column <= topColumn; ++column)
            sum += std::max(indicator.GetValue(row, column), 0.0);
        range.Include({ 0, sum });
    }
    return range;
}

// What the line covers on its scale.
ValueRange FindLineRange(const CTASubBase& indicator, const IndicatorLine& line, BarSpan rows)
{
    auto range = FindRange(indicator.GetValues(line.shape == LineShape::Blocks ? 0 : line.column), rows);
    if (range.IsEmpty())
        return range;
    switch (line.shape) {
    case LineShape::Blocks:
        // A block spans columns 0 and 1, so both count. Column 2 is its trend: if all edges in
        // view are 50 and there is a trend, the range becomes 50 to 51.
        range.Include(FindRange(indicator.GetValues(1), rows));
        // At a standing price a tower keeps its trend, and so its scale. A line break without blocks has neither.
        if (range.min == range.max && FindRange(indicator.GetValues(2), rows) != ValueRange { 0, 0 })
            range.Include(range.max + 1);
        return range;
    case LineShape::StackedBars:
        return FindStackedRange(indicator, line.column, rows);
    case LineShape::DownBars:
        // These bars hang from zero, so values up to 80 take the range -80 to 0.
        return { -range.max, 0 };
    case LineShape::Bars:
    case LineShape::NetBars:
    case LineShape::UpBars:
    case LineShape::VolumeBars:
        range.Include(0);
        return range;
    default:
        return range;
    }
}

}

std::unique_ptr<CTASubBase> CreateIndicator(const CTAIndexArgument& argument)
{
    auto* spec = FindIndicatorSpec(argument.id);
    return spec ? std::make_unique<CTASubBase>(*spec, argument) : nullptr;
}

CTASubBase::CTASubBase(const IndicatorSpec& spec, const CTAIndexArgument& argument)
    : m_spec(spec)
    , m_argument(argument)
{
    // Both 10000 and -5 become 0, which HasUsableParameters then refuses for a number whose
    // minimum is above 0.
    for (int& param : m_argument.params)
        param = param > LargestParameter ? 0 : std::max(param, 0);
    MakeLines();
}

// Stands here because the header only declares SeriesData, and the unique_ptr needs the full type
// to delete it.
CTASubBase::~CTASubBase() = default;

void CTASubBase::MakeLines()
{
    m_lines = m_spec.lines;
    int columns = 0;
    for (auto& line : m_lines) {
        line.column = columns++;
        line.color = line.color ? line.color : ColorChartFirstLine + line.column;
        line.title = ExpandTitle(line, m_spec, m_argument.params);
    }
    // May move lines to other columns, so the columns are counted again afterwards: three lines
    // with one moved to column 4 need five, and the work columns are added to that.
    if (m_spec.adjustLines)
        m_spec.adjustLines(m_argument, m_lines);
    for (auto& line : m_lines)
        columns = std::max(columns, line.column + 1);
    m_columns.resize(columns + m_spec.workColumns);
    // Hidden lines go last, after numbering and sizing, so their columns are still calculated and
    // the default colors of the others don't shift.
    std::erase_if(m_lines, [&](auto& line) { return line.showFlag >= 0 && !m_argument.showLines[line.showFlag]; });
}

int CTASubBase::GetHistoryBars() const
{
    return m_spec.history ? m_spec.history(m_argument.params) : std::ranges::max(m_argument.params);
}

int CTASubBase::GetForwardBars() const
{
    return GetID() == IndicatorIKH ? m_argument.params[1] : 0;
}

bool CTASubBase::RedrawsOnlyLastBar() const
{
    // With the origin on the newest bar, Run starts from 0 at each tick, so the whole plot may
    // change.
    return GetID() != IndicatorIKH && GetID() != IndicatorVolumeProfile && GetID() != IndicatorZigZag
        && m_origin < std::ssize(m_input.bars) - 1;
}

// ---- Values

void CTASubBase::Calculate(const IndicatorInput& input)
{
    m_input = input;
    m_series.reset();
    if (m_spec.seriesKind && input.key) {
        m_series = std::make_unique<SeriesData>(m_spec, m_argument, *input.key, input.frequency);
        m_series->Load(input.bars);
    }
    Run(0);
}

void CTASubBase::CalculateFrom(const IndicatorInput& input, int firstChanged)
{
    int known = static_cast<int>(m_input.bars.size());
    if (known == 0 || std::ssize(input.bars) < known || input.key != m_input.key
        || input.frequency != m_input.frequency)
        return Calculate(input);
    // Bars beyond the known ones are new whatever the caller says: with 100 known, 103 becomes
    // 100.
    int from = std::clamp(firstChanged, 0, known);
    m_input = input;
    if (m_series)
        m_series->Update(input.bars, from);
    Run(m_series ? 0 : from);
}

void CTASubBase::SetView(int first, int last)
{
    m_view = { first, last };
    if (FindOrigin() != m_origin)
        Run(0);
}

void CTASubBase::Run(int from)
{
    int origin = FindOrigin();
    // Results hang on the origin, so a moved origin, or a change at or before it, has the columns
    // calculated from the start.
    if (std::exchange(m_origin, origin) != origin || from <= origin)
        from = 0;
    for (auto& column : m_columns) {
        column.resize(m_input.bars.size() + GetForwardBars());
        // Clears before the checks below, so an early return leaves blanks from here on. The
        // forward slots are cleared each time too.
        std::fill(column.begin() + from, column.end(), TANoValue);
    }
    if (!m_spec.formula || m_input.bars.empty() || !HasUsableParameters() || (m_spec.seriesKind && !m_series))
        return;
    // A price with 2 decimals gets a priceScale of 100. IndicatorControlCost reads its trading
    // unit from m_series untested, so its row must name a series kind.
    m_spec.formula({ .bars = m_input.bars,
        .figures = m_series ? m_series->GetFigures() : std::span<const Figures>(),
        .columns = m_columns,
        .params = m_argument.params,
        .from = from,
        .end = static_cast<int>(m_input.bars.size()),
        .origin = origin,
        .symbolType = m_argument.symbolType,
        .priceScale = m_input.key ? std::pow(10.0, m_input.key->GetDecimalPt()) : 1,
        .tradingUnit = GetID() == IndicatorControlCost ? m_series->GetTradingUnit() : 1 });
}

// No formula divides by a choice between radio buttons.
bool CTASubBase::HasUsableParameters() const
{
    for (size_t index = 0; index < m_spec.parameters.size(); ++index) {
        auto& definition = m_spec.parameters[index];
        // An unlabelled parameter of a sub chart is a radio choice, where 0 is a proper value.
        bool isChoice = !definition.label && !m_spec.IsOverlay();
        if (!isChoice && definition.minimum > 0 && m_argument.params[index] == 0)
            return false;
    }
    return true;
}

int CTASubBase::FindOrigin() const
{
    auto& bars = m_input.bars;
    if (m_spec.origin == Origin::None || bars.empty())
        return 0;
    int newest = static_cast<int>(bars.size()) - 1;
    int last = m_view.IsEmpty() ? newest : std::clamp(m_view.last, 0, newest);
    if (m_spec.origin == Origin::LastInView)
        return last;
    if (m_spec.origin == Origin::YearStart) {
        // 20240315 becomes 20240000, which is below each date of that year, so the search finds
        // the year's first bar. It needs the bars in order of date.
        int newYear = bars[std::clamp(m_view.first, 0, newest)].date / 10000 * 10000;
        return static_cast<int>(std::ranges::lower_bound(bars, newYear, {}, &TABar::date) - bars.begin());
    }
    int period = m_spec.origin == Origin::Every300Bars ? 300 : 420;
    return newest - last % period;
}

std::span<const double> CTASubBase::GetValues(int column) const
{
    // The span points into the column and holds until the next run resizes it. An unknown column
    // gives an empty one.
    return column >= 0 && column < std::ssize(m_columns) ? m_columns[column] : std::span<const double>();
}

double CTASubBase::GetValue(int row, int column) const
{
    auto values = GetValues(column);
    return row >= 0 && row < std::ssize(values) ? values[row] : TANoValue;
}

// ---- Scale and drawing

ShownRanges CTASubBase::FindShownRanges() const
{
    ShownRanges shown;
    for (auto& line : m_lines) {
        (line.IsOnSideScale() ? shown.side : shown.axis).Include(FindLineRange(*this, line, m_view));
        shown.hasSideBars |= line.shape == LineShape::SideBars;
    }
    if (GetID() == IndicatorKDJ) // its RSV has its room while hidden too, so that the switch doesn't move the others
        shown.axis.Include(FindRange(GetValues(RsvColumn), m_view));
    return shown;
}

ValueRange CTASubBase::GetRange() const
{
    // An empty range keeps such an overlay from stretching the scale of the prices.
    return m_spec.scale == ScaleRule::MainChartUnranged ? ValueRange() : FindShownRanges().axis;
}

bool CTASubBase::CalcScale(const CRect& area, int fontHeight)
{
    auto shown = FindShownRanges();
    // Has to be set before GetNotation, which hands it on for the choice of unit. A range of -500
    // to 200 gives 500.
    m_largest = shown.axis.IsEmpty() ? 0 : std::max(shown.axis.max, -shown.axis.min);
    auto scale = LayOutScale(m_spec.scale, shown, GetNotation(m_lines.back().column), area, fontHeight);
    return std::exchange(m_scale, scale) != scale;
}

void CTASubBase::Draw(const Plot& plot) const
{
    if (plot.area.Height() < LowestArea)
        return;
    Plot own = plot;
    // An overlay's areas are left to DrawBeneathPrices. Here areas come before strokes, so that
    // lines stay on top.
    if (!m_spec.IsOverlay()) {
        own.scale = m_scale.axis;
        PaintAreas(*this, own, m_scale.side);
    }
    PaintStrokes(*this, own, m_scale.side);
}

void CTASubBase::DrawBeneathPrices(const Plot& plot) const
{
    if (m_spec.IsOverlay() && plot.area.Height() >= LowestArea)
        PaintAreas(*this, plot, {});
}

// ---- Texts

ValueNotation CTASubBase::GetNotation(int column) const
{
    auto notation = MakeNotation(m_spec.format, { m_input.key, m_input.volumeUnit, m_largest, column });
    if (m_spec.unit)
        notation.unit = GetString(m_spec.unit);
    return notation;
}

CString CTASubBase::FormatValue(double value, int column) const
{
    return GetNotation(column).Format(value);
}

CString CTASubBase::FormatCursorValue(double value) const
{
    if (m_scale.step == 0 && !m_spec.IsOverlay())
        return GetString(TextNoValue);
    return GetNotation(m_lines.back().column).FormatCursor(value, m_scale.step);
}

std::vector<TitleItem> CTASubBase::GetTitleItems(int row) const
{
    std::vector<TitleItem> items;
    for (auto& line : m_lines) {
        auto notation = GetNotation(line.column);
        double value = GetValue(row, line.column), before = GetValue(row - 1, line.column);
        bool isFixed = !line.fixedText.IsEmpty();
        auto& item
            = items.emplace_back(TitleItem { line.title, line.shortTitle.IsEmpty() ? line.title : line.shortTitle,
                isFixed ? line.fixedText : notation.Format(value) });
        item.color = line.shape == LineShape::Blocks ? GetBlockColor(GetValue(row, 2)) : line.color;
        // Blank, fixed and hidden zero values stop here, with no unit and an unknown trend.
        if (isFixed || value == TANoValue || (notation.hidesZero && value == 0))
            continue;
        item.unit = notation.unit;
        if (before == TANoValue || m_spec.marks == TrendMarks::None || line.shape == LineShape::None)
            continue;
        // Unless marks are exact, the shown texts decide: at two decimals 10.001 and 10.004 both
        // read 10.00 and count as even.
        bool isEven = m_spec.marks == TrendMarks::Exact ? value == before : item.value == notation.Format(before);
        item.trend = isEven ? Trend::Even : value > before ? Trend::Up : Trend::Down;
    }
    return items;
}

int CTASubBase::DrawTitle(const Plot& plot, CPoint at, int right, int row, bool isHighlighted) const
{
    return DrawTitleStrip(plot, GetTitleItems(row), at, right, isHighlighted);
}

std::vector<CInspectItem> CTASubBase::GetTitleEntries(const CColorSet& colors) const
{
    if (m_spec.IsOverlay())
        return {};
    return { { GetString(m_spec.name), {}, colors.GetColor(ColorPlain) } };
}

std::vector<CInspectItem> CTASubBase::GetValueEntries(const CColorSet& colors, int row) const
{
    // Indexed by Trend, so the order must follow its members.
    constexpr const char* Marks[] = { "", "U", "D", "N" };
    std::vector<CInspectItem> entries;
    for (auto& item : GetTitleItems(row)) {
        entries.push_back({ item.shortTitle, GetID() == IndicatorVolume ? item.value : item.value + item.unit,
            colors.GetColor(item.color), Marks[static_cast<int>(item.trend)] });
    }
    return entries;
}
