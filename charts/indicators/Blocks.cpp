/*
 * Draws closes as blocks under two rules and describes both as indicators. CalcTWR compares a
 * close with the blocks of a period and can resume from earlier rows, while CalcTLB replays a
 * LineBreak from the first bar. Both write their rows through SetBlock, which also derives the
 * trend text from the direction and the one before.
 */
#include "charts/indicators/Calculation.h"
#include "charts/indicators/LineBreak.h"

// The closes as blocks, one for each bar. Columns: start, end, direction (1, -1 or 0), the text of the trend.
namespace {

void SetBlock(const Calculation& c, int row, double start, double end, double direction, double directionBefore)
{
    c[0][row] = start;
    c[1][row] = end;
    c[2][row] = direction;
    // Direction 0 means no trend yet or no new block, so there is no text.
    c[3][row] = direction == 0 ? TANoValue : GetTrendText(direction > 0, direction != directionBefore);
}

void CalcTWR(const Calculation& c)
{
    int period = c.params[0];
    for (int row = c.from; row < c.end; ++row) {
        double close = c.Close(row);
        if (row < period) {
            SetBlock(c, row, close, close, 0, 0);
            continue;
        }
        auto [lowest, highest] = std::ranges::minmax(c[1].subspan(row - period, period));
        double start = c[0][row - period], before = c[2][row - 1];
        // A close inside the range keeps the direction. With period 3 and closes 10, 11, 12, a
        // close of 13 gives 1, while 11 leaves it at 0.
        double direction = close > std::max(highest, start) ? 1 : close < std::min(lowest, start) ? -1 : before;
        SetBlock(c, row, c.Close(row - 1), close, direction, before);
    }
}

void CalcTLB(const Calculation& c)
{
    LineBreak rule(c.params[0]);
    double level = c.Close(0), trend = 0;
    // It starts at row 0 whatever `from` is, because the columns don't hold the state of the rule.
    for (int row = 0; row < c.end; ++row) {
        if (!rule.Add(c.bars[row].close)) {
            SetBlock(c, row, level, level, 0, 0);
            continue;
        }
        auto& block = rule.GetBlocks().back();
        // The trend is kept apart from column 2, where rows without a new block hold 0 and would
        // hide a reversal.
        double before = std::exchange(trend, block.IsRising() ? 1 : -1);
        SetBlock(c, row, block.start, level = block.end, trend, before);
    }
}

IndicatorSpec MakeSpec(int id, UINT name, void (*formula)(const Calculation&), int longestPeriod)
{
    // The smallest period is 1, which keeps row - 1 in CalcTWR within the bars.
    return { .id = id,
        .name = name,
        .formula = formula,
        .lines = { { 0, "$#0", LineShape::Blocks } },
        .parameters = { { LabelPeriod, 3, 1, longestPeriod } },
        .scale = ScaleRule::Price,
        .format = ValueFormat::BlockStatus,
        .marks = TrendMarks::None,
        .history = LongHistory,
        .adjustLines = [](auto&, auto& lines) { lines[0].column = 3; } };
}

}

std::vector<IndicatorSpec> MakeBlockSpecs()
{
    return { MakeSpec(1020, 44120, CalcTWR, 10), MakeSpec(1031, 44231, CalcTLB, 1000) };
}
