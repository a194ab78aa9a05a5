/*
 * Turns the bars of several symbols into lines of percentages over shared columns. Build cuts the
 * bars to the range, gathers one column for each period in which some symbol has a bar, and only
 * then computes the lines, since their values are indexed by column. Bars must be in ascending
 * order of date, for they are searched by halves. The lines refer to the caller's bars and do not
 * keep them alive.
 */
#include "charts/special/performance/PerformanceLines.h"

#include "charts/engine/Periods.h"
#include "libs/quotes/Frequency.h"

void PerformanceLines::Build(int frequency, DateRange range, std::span<const std::span<const TABar>> symbols)
{
    m_frequency = frequency;
    m_columns.clear();
    m_lines.clear();
    // Starting at zero keeps the base line within the range of values, even if all symbols rose or
    // all fell.
    m_values = { 0, 0 };
    for (auto& bars : symbols) {
        auto& line = m_lines.emplace_back(Line { CutToRange(bars, range) });
        // True only if no bar at or before the start was found, so the symbol is measured from a
        // later base than the others.
        line.startsLate = !line.bars.empty()
            && GetPeriodOf(frequency, line.bars.front().date) > GetPeriodOf(frequency, range.start);
        for (auto& bar : line.bars)
            m_columns.push_back({ GetPeriodOf(frequency, bar.date), bar.date });
    }
    // The latest date of each period.
    std::ranges::sort(m_columns, [](auto& a, auto& b) { return a.date > b.date; });
    // The sort put the latest date of a period first, and unique keeps the first. The reversal
    // then gives the ascending order that FindColumn searches.
    auto doubles = std::ranges::unique(m_columns, {}, &Column::period);
    m_columns.erase(doubles.begin(), doubles.end());
    std::ranges::reverse(m_columns);
    for (auto& line : m_lines)
        Compute(line);
}

std::span<const TABar> PerformanceLines::CutToRange(std::span<const TABar> bars, DateRange range) const
{
    auto periodOf = [this](const TABar& bar) { return GetPeriodOf(m_frequency, bar.date); };
    int first = GetPeriodOf(m_frequency, range.start), last = GetPeriodOf(m_frequency, range.end);
    auto begin = std::ranges::lower_bound(bars, first, {}, periodOf);
    auto end = std::ranges::upper_bound(bars, last, {}, periodOf);
    // Bars that lie only before the range give no line. The test must also come before begin is
    // read below.
    if (begin >= end)
        return {};
    // A day that is traded is its own base; weeks and months are measured from the close before them.
    bool isOwnBase = CFrequencyUtility::IsDAdjustD(m_frequency) && periodOf(*begin) == first;
    // If a daily range starts on a Saturday, the Friday before becomes the base. Without an
    // earlier bar, the first one inside must serve.
    if (!isOwnBase && begin != bars.begin())
        --begin;
    return { begin, end };
}

void PerformanceLines::Compute(Line& line)
{
    line.values.assign(m_columns.size(), TANoValue);
    auto next = line.bars.begin();
    for (size_t column = 0; column < m_columns.size() && next != line.bars.end(); ++column) {
        // next stands behind the last bar used. Closes of 50 and 55 with a foreign column between
        // them give 0, 0 and 10, as the gap repeats the last close. Columns before the first bar
        // and after the last keep TANoValue.
        if (GetPeriodOf(m_frequency, next->date) == m_columns[column].period)
            ++next;
        else if (next == line.bars.begin())
            continue;
        double base = line.bars.front().close;
        line.values[column] = (std::prev(next)->close - base) / base * 100;
        m_values.Include(line.values[column]);
    }
}

std::optional<int> PerformanceLines::FindColumn(int date) const
{
    // Any date within a week or month finds its column. A date of 0 or less becomes period 0, and
    // a period without a column gives nothing.
    int period = date > 0 ? GetPeriodOf(m_frequency, date) : 0;
    auto found = std::ranges::lower_bound(m_columns, period, {}, &Column::period);
    if (found == m_columns.end() || found->period != period)
        return {};
    return static_cast<int>(found - m_columns.begin());
}

double PerformanceLines::GetPerformance(const Line& line, int column)
{
    // Goes back to the last known value, so a line that ended early keeps its result. TANoValue
    // remains if the line had not begun yet.
    while (column > 0 && line.values[column] == TANoValue)
        --column;
    return line.values[column];
}

const TABar* PerformanceLines::FindBar(const Line& line, int column) const
{
    auto periodOf = [this](const TABar& bar) { return GetPeriodOf(m_frequency, bar.date); };
    int period = GetColumn(column).period;
    auto found = std::ranges::lower_bound(line.bars, period, {}, periodOf);
    // Null where the symbol has no bar of its own in the period, even if its line carries a value
    // there.
    return found != line.bars.end() && periodOf(*found) == period ? &*found : nullptr;
}
