#pragma once

#include "charts/engine/TABar.h"
#include "charts/engine/ValueScale.h"

#include <optional>
#include <span>
#include <vector>

struct DateRange {
    int start = 0; // yyyymmdd
    int end = 0;
    bool operator==(const DateRange&) const = default;
};

// How symbols have done since a common start: a column for each day, week or month on which any of them has a bar, and
// for each symbol a line of percentages.
class PerformanceLines {
public:
    // One symbol's, from the bar before the range, which is its base, to the last one within.
    struct Line {
        std::span<const TABar> bars;
        std::vector<double> values; // by column; TANoValue before its first bar and after its last one
        bool startsLate = false; // it is younger than the range
    };
    struct Column {
        int period = 0; // see GetPeriodOf
        int date = 0; // the last one that any symbol has in it
    };

    // Frequency is that of days, weeks or months. The bars must outlive this, or the next Build.
    void Build(int frequency, DateRange range, std::span<const std::span<const TABar>> symbols);

    int GetFrequency() const { return m_frequency; }
    int GetCount() const { return static_cast<int>(m_columns.size()); }
    const Column& GetColumn(int column) const { return m_columns[column]; }
    const std::vector<Line>& GetLines() const { return m_lines; }
    const ValueRange& GetValues() const { return m_values; } // of all lines, with zero
    std::optional<int> FindColumn(int date) const;

    // Up to that column, in percent; also while the symbol rests. TANoValue before its first bar.
    static double GetPerformance(const Line& line, int column);
    // Null when the line has no bar of that column's own.
    const TABar* FindBar(const Line& line, int column) const;

private:
    std::span<const TABar> CutToRange(std::span<const TABar> bars, DateRange range) const;
    void Compute(Line& line);

    int m_frequency = 0;
    std::vector<Column> m_columns;
    std::vector<Line> m_lines;
    ValueRange m_values;
};
