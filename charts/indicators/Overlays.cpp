/*
 * Computes averages, bands, stops, shifted lines and turning points in the units of the prices,
 * and builds the table that describes them. As with the oscillators, drawn columns come first and
 * carried values behind them. The number of band lines depends on a parameter, so the formulas and
 * MakeBandLines both take it from CountBands; otherwise titles and columns would drift apart.
 * CalcMeanAndDeviation stands outside the unnamed namespace because CalcBandB uses it too.
 */
#include "charts/indicators/Calculation.h"
#include "util/ColorSet.h"

// What is drawn over the prices.

// The distances are taken from a close nearby: the squares of large prices would lose their last digits.
void CalcMeanAndDeviation(const Calculation& c, int mean, int period)
{
    c.Mean(mean, 0, period, c.Closes());
    Column means = c[mean], deviations = c[mean + 1];
    // The rows are handled in parts of at most one period, each with a base of its own, so the
    // base never lies far from the closes in the window. The copy has its own from and end and
    // leaves c as it is.
    for (Calculation part = c; part.from < c.end; part.from = part.end) {
        part.end = std::min(part.from + period, c.end);
        double base = c.Close(part.from);
        auto square = [&](int row) { return (c.Close(row) - base) * (c.Close(row) - base); };
        part.Sum(0, period, square, [&](int row, double squares) {
            double distance = means[row] - base;
            // The mean square less the square of the mean, both seen from the base: closes of 100,
            // 102 and 104 with base 100 give 20 / 3 - 4 = 2.67 and a deviation of 1.63. Rounding
            // can push a variance of zero slightly below it, where the root would not be a number.
            deviations[row] = std::sqrt(std::max(squares / period - distance * distance, 0.0));
        });
    }
}

namespace {

constexpr UINT TextUpperBand = 41129, TextLowerBand = 41130, TextBBand = 41179, TextFirstAverageKind = 44090;
constexpr int ColorFirstMA = 215, ColorChannel = 229, ColorBBands = 240;
// Different widths above and below can need ten colors after a base color: 230 to 239 for the
// channel and 241 to 250 for the bands. The next one, 251, belongs to the SAR, so a larger number
// here would run into colors in use.
constexpr int MostBands = 5;

template <class Price> void CalcWMA(const Calculation& c, int period, Price price)
{
    Column out = c[0];
    // The weights run from 1 for the oldest price to period for the newest and add up to the
    // divisor, 6 for a period of 3.
    double divisor = period * (period + 1.0) / 2, weighted = 0, previousSum = 0;
    int start = std::max(c.from, period - 1);
    c.Sum(0, period, price, [&](int row, double sum) {
        if (row > start) {
            // Moving on by one bar lowers each old weight by one, which takes off the previous
            // plain sum. Prices 1, 2, 3 weigh 14; a 4 after them gives 14 + 3 * 4 - 6 = 20. The
            // first row has no previous sum and is added up in full.
            weighted += period * price(row) - previousSum;
        } else {
            for (int weight = 1; weight <= period; ++weight)
                weighted += weight * price(row - period + weight);
        }
        previousSum = sum;
        out[row] = weighted / divisor;
    });
}

void CalcMA(const Calculation& c)
{
    int period = c.params[0], kind = c.params[1], basis = c.params[2];
    auto average = [&](auto price) {
        if (kind == AverageSimple)
            c.Mean(0, 0, period, price);
        else if (kind == AverageExponential)
            c.SmoothFromMean(0, 0, period, price);
        else if (kind == AverageWeighted)
            CalcWMA(c, period, price);
    };
    // Pricing an empty bar tests the basis: if no number comes back, the column stays unfilled, as
    // it does for an unknown kind.
    if (basis == BasisClose)
        average(c.Closes());
    else if (!std::isnan(GetPrice({}, basis)))
        average([&](int row) { return GetPrice(c.bars[row], basis); });
}

void TitleMA(const CTAIndexArgument& argument, std::vector<IndicatorLine>& lines)
{
    int kind = argument.params[1];
    // The names must be numbered in the order of the kinds. A kind beyond AverageWeighted gets a
    // title with only the period.
    auto name = kind <= AverageWeighted ? GetString(TextFirstAverageKind + kind) : CString();
    lines[0].title.Format("%s%d", name, argument.params[0]);
}

void CalcAlligator(const Calculation& c)
{
    constexpr struct {
        int period, shift;
    } Lines[] = { { 13, 8 }, { 8, 5 }, { 5, 3 } };
    for (int line = 0; line < 3; ++line) {
        auto [period, shift] = Lines[line];
        c.Smooth(3 + line, 0, 1.0 / period, [&](int row) { return (double(c.bars[row].high) + c.bars[row].low) / 2; });
        // Each line shows its average from shift bars earlier; the first one begins at row 8 + 13
        // - 1 = 20.
        c.Fill(line, shift + period - 1, [&, smooth = c[3 + line]](int row) { return smooth[row - shift]; });
    }
}

// ---- Bands: the upper ones from the outermost, the average, the lower ones from the innermost.

int CountBands(const IndicatorParams& params)
{
    return std::clamp(params[3], 1, MostBands);
}

// How far a line stands from the average, in the parameters' unit; below it negative.
int WidthOf(const IndicatorParams& params, int line)
{
    int steps = CountBands(params) - line;
    // With 2 bands and widths of 200 and 150 the five lines get 400, 200, 0, -150 and -300.
    return steps * (steps > 0 ? params[1] : params[2]);
}

// A width of 100 is as far from the average as the column `measure` says.
void FillBands(const Calculation& c, int measure)
{
    int lines = 2 * CountBands(c.params) + 1;
    // The mean lies right behind the drawn lines. It and the measure must be filled before this is
    // called.
    Column means = c[lines], measures = c[measure];
    for (int line = 0; line < lines; ++line) {
        double width = WidthOf(c.params, line);
        c.Fill(line, c.params[0] - 1, [&](int row) { return means[row] + width * measures[row] / 100; });
    }
}

void CalcMAChannel(const Calculation& c)
{
    int mean = 2 * CountBands(c.params) + 1;
    c.Mean(mean, 0, c.params[0], c.Closes());
    // The mean is its own measure, which makes the widths percentages: 3 at a mean of 200 puts the
    // band at 206.
    FillBands(c, mean);
}

void CalcBBands(const Calculation& c)
{
    int mean = 2 * CountBands(c.params) + 1;
    CalcMeanAndDeviation(c, mean, c.params[0]);
    // The deviation lies one column behind the mean, so a width of 200 is two deviations.
    FillBands(c, mean + 1);
}

// Bands of equal width share a color.
void MakeBandLines(const CTAIndexArgument& argument, std::vector<IndicatorLine>& lines)
{
    bool isChannel = argument.id == IndicatorMAChannel;
    int bands = CountBands(argument.params);
    std::vector<int> widths;
    lines.assign(2 * bands + 1, { .color = isChannel ? ColorChannel : ColorBBands });
    for (int column = 0; column <= 2 * bands; ++column) {
        auto& line = lines[column];
        line.column = column;
        if (column == bands) {
            line.title.Format(
                "%s%s%d", isChannel ? CString() : GetString(TextBBand), GetString(TextMA), argument.params[0]);
            continue;
        }
        int width = std::abs(WidthOf(argument.params, column));
        if (std::ranges::count(widths, width) == 0)
            widths.push_back(width);
        // The position among the distinct widths picks the color. With two bands of 200 on both
        // sides the outer pair, 400, gets the first color after the base and the inner pair the
        // second; the average keeps the base color.
        line.color += 1 + static_cast<int>(std::ranges::find(widths, width) - widths.begin());
        line.title = GetString(column < bands ? TextUpperBand : TextLowerBand)
            + (isChannel ? FormatText("_%d%%", width) : FormatText("%.2f", width / 100.0));
    }
}

// ---- Others

void CalcSAR(const Calculation& c)
{
    if (c.end < 2)
        return;
    Column shown = c[0], carried = c[1], factors = c[2], extremes = c[3], trends = c[4];
    // The limit counts in tenths, the other two in hundredths, so 2, 2 and 2 mean 0.02, 0.02 and
    // 0.2. TitleSAR has to use the same divisors.
    double firstFactor = c.params[0] / 100.0, step = c.params[1] / 100.0, limit = c.params[2] / 10.0;
    // The first direction comes from comparing bars 0 and 1, so the start is made anew whenever
    // bar 1 is among the rows to calculate.
    if (c.from <= 1) {
        bool isRising = c.bars[1].high > c.bars[0].high;
        shown[0] = carried[0] = isRising ? c.bars[0].low : c.bars[0].high;
        extremes[0] = isRising ? c.bars[0].high : c.bars[0].low;
        factors[0] = firstFactor;
        trends[0] = isRising ? 1 : -1;
    }
    int start = std::max(c.from, 1);
    double sar = carried[start - 1], factor = factors[start - 1], extreme = extremes[start - 1];
    bool isRising = trends[start - 1] > 0;
    for (int row = start; row < c.end; ++row) {
        auto& bar = c.bars[row];
        // The drawn point is the stop before this bar is tested against it, while the carried one
        // includes a reversal, hence two columns. From 100, with an extreme of 110 and a factor of
        // 0.02, the stop moves to 100.2.
        shown[row] = sar += (extreme - sar) * factor;
        double ahead = isRising ? bar.high : bar.low, behind = isRising ? bar.low : bar.high;
        if (isRising ? behind <= sar : behind >= sar) {
            // Touching the stop is enough to turn. The new stop is the furthest price of the trend
            // that ended, this bar included.
            sar = isRising ? std::max(extreme, ahead) : std::min(extreme, ahead);
            extreme = behind;
            factor = firstFactor;
            isRising = !isRising;
        } else if (isRising ? ahead > extreme : ahead < extreme) {
            extreme = ahead;
            // Each new extreme makes the stop follow faster, up to the limit.
            factor = std::min(factor + step, limit);
        }
        carried[row] = sar;
        extremes[row] = extreme;
        factors[row] = factor;
        trends[row] = isRising ? 1 : -1;
    }
}

void TitleSAR(const CTAIndexArgument& argument, std::vector<IndicatorLine>& lines)
{
    auto& params = argument.params;
    lines[0].title.AppendFormat("(%.3f, %.3f, %.3f)", params[0] / 100.0, params[1] / 100.0, params[2] / 10.0);
}

void CalcCDP(const Calculation& c)
{
    for (int row = std::max(c.from, 1); row < c.end; ++row) {
        auto& before = c.bars[row - 1];
        double pivot = GetPrice(before, BasisWeighted), range = before.high - before.low;
        // For a high of 110, a low of 100 and a pivot of 106 the levels are 116, 112, 106, 102 and
        // 96. Their order must match the lines in the table.
        double levels[] = { pivot + range, 2 * pivot - before.low, pivot, 2 * pivot - before.high, pivot - range };
        for (int line = 0; line < 5; ++line)
            c[line][row] = levels[line];
    }
}

// The columns are longer than the bars by the base period.
void CalcIKH(const Calculation& c)
{
    int conversion = c.params[0], shift = c.params[1], longest = c.params[2];
    auto fillMiddle = [&](int column, int period) {
        c.Extremes(period, [out = c[column]](int row, double high, double low) { out[row] = (high + low) / 2; });
    };
    fillMiddle(0, conversion);
    fillMiddle(1, shift);
    fillMiddle(5, longest);
    // The close is drawn shift bars back, so new bars change rows before c.from: with 26, the
    // close of row 100 lands in row 74. Starting at shift keeps the target from going below 0.
    for (int row = std::max(c.from, shift); row < c.end; ++row)
        c[2][row - shift] = c.Close(row);
    // These two are drawn ahead, row 100 going to row 126. Stepping back by shift lets the targets
    // begin at c.from, and the last ones lie beyond the bars.
    for (int row = std::max(c.from - shift, 0); row < c.end; ++row) {
        if (row >= std::max(conversion, shift) - 1)
            c[3][row + shift] = (c[0][row] + c[1][row]) / 2;
        c[4][row + shift] = c[5][row];
    }
}

// Column 0 has a value at each turn. The last leg ends at the origin.
void CalcZigZag(const Calculation& c)
{
    if (c.from > c.origin)
        return;
    constexpr int TABar::* Bases[] = { &TABar::open, &TABar::high, &TABar::low, &TABar::close };
    auto price = [&, basis = Bases[std::min(c.params[2], 3)]](int row) { return double(c.bars[row].*basis); };
    Column turns = c[0];
    int lastTurn = -1, side = 0; // 1 after a peak, -1 after a trough
    double level = price(0);
    auto turnAt = [&](int row, int newSide) {
        // A further turn on the same side replaces the last one, so peaks and troughs alternate.
        // Before the first turn side is 0 and matches neither, so lastTurn is not used while it is
        // -1.
        if (newSide == side)
            turns[lastTurn] = TANoValue;
        turns[lastTurn = row] = level = price(row);
        side = newSide;
    };
    // Stops short of the origin because each bar is compared with the next one.
    for (int row = 1; row < c.origin; ++row) {
        // The smallest move that makes a turn, either in prices or in percent of the last turn: 5
        // percent of 1230 is 61.5, cut to 61.
        double threshold = std::trunc(c.params[1] ? c.params[0] * c.priceScale : level * c.params[0] / 100);
        for (int tried : { 1, -1 }) {
            auto beyond = [&](double other) { return (price(row) - other) * tried; };
            bool isExtreme = beyond(price(row - 1)) >= 0 && beyond(price(row + 1)) >= 0;
            // On the side of the last turn, a price at least as far out moves that turn on. On the
            // other side it must be the whole threshold away: after a peak of 1000 at 5 percent, a
            // trough counts from 950 down.
            if (isExtreme && beyond(level) >= (side == tried ? 0 : threshold)) {
                turnAt(row, tried);
                break;
            }
        }
    }
    // If the price at the origin went beyond the last turn, that turn moves there; otherwise the
    // origin ends a new leg the other way.
    if (side != 0)
        turnAt(c.origin, (price(c.origin) - level) * side > 0 ? side : -side);
}

void TitleZigZag(const CTAIndexArgument& argument, std::vector<IndicatorLine>& lines)
{
    lines[0].title.AppendFormat(argument.params[1] ? "%d" : "_%d%%", argument.params[0]);
}

// The service gives the cost divided by the trading unit.
void CalcControlCost(const Calculation& c)
{
    c.Fill(0, 0, [&](int row) {
        // A cost of 0 means there is no figure and must not be drawn as a price.
        double cost = c.figures[row][0];
        return cost != 0 ? cost * c.tradingUnit * c.priceScale : NoFigure;
    });
}

int FirstPeriod(const IndicatorParams& params)
{
    return params[0];
}

}

std::vector<IndicatorSpec> MakeOverlaySpecs()
{
    using enum LineShape;
    constexpr TAParamDef BandCount { 0, 1, 1, MostBands }, BandWidth { 0, 200, 1, 1000, 2 };
    std::vector<IndicatorSpec> specs = {
        { .id = IndicatorAlligator,
            .formula = CalcAlligator,
            .lines = { { 41175, "$", Line, 226 }, { 41176, "$", Line, 227 }, { 41177, "$", Line, 228 } },
            .workColumns = 3,
            .history = LongHistory },
        { .id = IndicatorMAChannel,
            .formula = CalcMAChannel,
            .workColumns = 1,
            .parameters = { { 0, 10, 1, 360 }, { 0, 3, 1, 50 }, { 0, 3, 1, 50 }, BandCount },
            .history = FirstPeriod,
            .adjustLines = MakeBandLines },
        { .id = IndicatorBBands,
            .name = TextBBand,
            .formula = CalcBBands,
            .workColumns = 2,
            .parameters = { { 0, 20, 1, 720 }, BandWidth, BandWidth, BandCount },
            .history = FirstPeriod,
            .adjustLines = MakeBandLines },
        { .id = IndicatorSAR,
            .name = 41180,
            .formula = CalcSAR,
            .lines = { { 0, "$", Crosses, 251 } },
            .workColumns = 4,
            .parameters = { { 0, 2, 0, 10, 2 }, { 0, 2, 1, 10, 2 }, { 0, 2, 1, 10, 1 } },
            .history = LongHistory,
            .adjustLines = TitleSAR },
        { .id = IndicatorCDP,
            .name = 41183,
            .formula = CalcCDP,
            .lines = { { 41181, "$", Line, 252 }, { 41182, "$", Line, 253 }, { 41183, "$", Line, 254 },
                { 41184, "$", Line, 255 }, { 41185, "$", Line, 256 } },
            .scale = ScaleRule::MainChartUnranged,
            .history = [](const IndicatorParams&) { return 1; } },
        { .id = IndicatorIKH,
            .formula = CalcIKH,
            .lines = { { 41186, "$#0", Line, 257 }, { 41187, "$#1", Line, 258 }, { 41188, "$#1", Line, 259 },
                { 41189, "$#1", Line, 260 }, { 41190, "$#2", CloudEdge, 261 } },
            .workColumns = 1,
            .parameters = { { 0, 9, 1, 360 }, { 0, 26, 1, 360 }, { 0, 52, 1, 360 } },
            .history = [](const IndicatorParams& params) { return params[1] + std::ranges::max(params); } },
        { .id = IndicatorVolumeProfile,
            .name = 41191,
            .lines = { { 0, "$", VolumeProfile, ColorPlain } },
            .parameters = { { 0, 10, 1, 99 } },
            .scale = ScaleRule::MainChartUnranged,
            .history = [](const IndicatorParams&) { return 0; },
            .adjustLines = [](auto& argument, auto& lines) { lines[0].fixedText.Format("%d", argument.params[0]); } },
        { .id = IndicatorZigZag,
            .name = 41192,
            .formula = CalcZigZag,
            .lines = { { 0, "$", ZigZag, ColorPlain } },
            .parameters = { { 0, 5, 1, 99 } },
            .marks = TrendMarks::None,
            .origin = Origin::LastInView,
            .history = LongHistory,
            .adjustLines = TitleZigZag },
        { .id = IndicatorControlCost,
            .name = 41193,
            .formula = CalcControlCost,
            .lines = { { 0, "$", BrokenLine } },
            .scale = ScaleRule::MainChartUnranged,
            .seriesKind = 74 },
    };
    // The position in this list is added to the first id and the first color, so a new order would
    // change which average an id stands for.
    constexpr int Periods[MovingAverageCount] = { 5, 10, 20, 30, 60, 240, 300, 360 };
    for (int line = 0; line < MovingAverageCount; ++line) {
        specs.push_back({ .id = IndicatorFirstMA + line,
            .name = TextMA,
            .formula = CalcMA,
            .lines = { { .color = ColorFirstMA + line } },
            .parameters = { { 0, Periods[line], 1, 2160 } },
            .history
            = [](const IndicatorParams& params) { return params[0] * (params[1] == AverageExponential ? 2 : 1); },
            .adjustLines = TitleMA });
    }
    // Overlays share the price format. A spec that already counts as an overlay keeps the scale it
    // was given above.
    for (auto& spec : specs) {
        spec.format = ValueFormat::Price;
        if (!spec.IsOverlay())
            spec.scale = ScaleRule::MainChart;
    }
    return specs;
}
