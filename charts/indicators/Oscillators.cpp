/*
 * Fills the columns of a Calculation with oscillator values, one row per bar, and ends with the
 * table that gives each formula its titles, parameters and extra columns. The drawn lines take the
 * first columns; running averages and other intermediate steps are kept in the columns behind
 * them. Rows are worked from c.from up to but not including c.end. Several formulas resume from
 * the values in row c.from - 1, so drawn and hidden columns must keep their earlier rows between
 * runs. Helpers such as FillKD and SmoothMovements rely on column numbers that the table has to
 * match.
 */
#include "charts/indicators/Calculation.h"

// Sub-chart indicators that are computed from the prices alone.
namespace {

// ---- Where the close stands in the range of the last bars

void FillRSV(const Calculation& c, int column, double whenFlat)
{
    c.Extremes(c.params[0], [&, out = c[column]](int row, double high, double low) {
        // With a low of 100, a high of 110 and a close of 105 this gives 500 / 10 = 50. A range
        // without width cannot divide, so whenFlat steps in: FillKD passes the middle to keep its
        // averages going, CalcRSV leaves a gap.
        out[row] = Ratio((c.Close(row) - low) * 100, high - low, whenFlat);
    });
}

// Also the flat value in CalcWil, negated, and a factor in CalcADO, so it cannot be changed for K
// and D alone.
constexpr double Middle = 50;

// The row before the first RSV has K and D in the middle.
void FillKD(const Calculation& c, int rsvColumn, int kPeriod, int dPeriod)
{
    FillRSV(c, rsvColumn, Middle);
    Column ks = c[0], ds = c[1], rsvs = c[rsvColumn];
    // The first RSV stands at row period - 1. With a period of 9 the seed goes into row 7, and K
    // and D proper begin at row 8.
    int seed = c.params[0] - 2;
    if (seed >= c.from && seed < c.end)
        ks[seed] = ds[seed] = Middle;
    int start = std::max(c.from, seed + 1);
    if (start >= c.end)
        return;
    // Row start - 1 holds either the seed just written or the K and D of an earlier run, from
    // which the smoothing goes on.
    double k = start > 0 ? ks[start - 1] : Middle, d = start > 0 ? ds[start - 1] : Middle;
    double kWeight = 1.0 / kPeriod, dWeight = 1.0 / dPeriod;
    for (int row = start; row < c.end; ++row) {
        // Each average moves towards its new value by its weight. From K and D at 50, an RSV of 80
        // with both periods 3 gives K = 60 and D = 50 + 10 / 3 = 53.33. D follows the K of the
        // same row, so K has to be updated first.
        ks[row] = k += (rsvs[row] - k) * kWeight;
        ds[row] = d += (k - d) * dWeight;
    }
}

void CalcKD(const Calculation& c)
{
    FillKD(c, 2, c.params[1], c.params[2]);
}

void CalcFastKD(const Calculation& c)
{
    // A K period of 1 means a weight of 1, which makes K equal to the RSV; only D is smoothed, by
    // the second parameter.
    FillKD(c, 2, 1, c.params[1]);
}

void CalcKDJ(const Calculation& c)
{
    FillKD(c, 3, c.params[1], c.params[2]);
    // Form 1 gives 3K - 2D and form 2 gives 3D - 2K, because the indices form - 1 and 2 - form
    // swap the two columns. K = 60 and D = 50 give 80 or 30. Another form leaves column 2
    // unfilled.
    int form = c.params[3];
    if (form == 1 || form == 2)
        c.Fill(2, c.params[0] - 2, [&](int row) { return 3 * c[form - 1][row] - 2 * c[2 - form][row]; });
}

void CalcRSV(const Calculation& c)
{
    FillRSV(c, 0, TANoValue);
}

void CalcWil(const Calculation& c)
{
    for (int line = 0; line < 3; ++line) {
        c.Extremes(c.params[line], [&, out = c[line]](int row, double high, double low) {
            // Measured down from the high, so a close at the high gives 0 and one at the low -100.
            // A close of 105 between 100 and 110 gives -50.
            out[row] = Ratio((c.Close(row) - high) * 100, high - low, -Middle);
        });
    }
}

// ---- The price against its averages

void CalcMACD(const Calculation& c)
{
    // The averages are stored for rows that are not drawn yet as well, so that a later run can
    // resume from them. This is why the signal has two columns, one drawn and one carried.
    Column difs = c[0], shownSignals = c[1], oscs = c[2], fasts = c[3], slows = c[4], signals = c[5];
    double fastWeight = c.WeightOf(c.params[0]), slowWeight = c.WeightOf(c.params[1]);
    double signalWeight = c.WeightOf(c.params[2]);
    double fast = c.from ? fasts[c.from - 1] : GetPrice(c.bars[0], BasisWeighted);
    double slow = c.from ? slows[c.from - 1] : fast, signal = c.from ? signals[c.from - 1] : 0;
    int firstShown = std::max(c.params[0], c.params[1]);
    for (int row = c.from; row < c.end; ++row) {
        double price = GetPrice(c.bars[row], BasisWeighted);
        fasts[row] = fast += (price - fast) * fastWeight;
        slows[row] = slow += (price - slow) * slowWeight;
        signals[row] = signal += (fast - slow - signal) * signalWeight;
        // With periods of 12 and 26 the lines begin at row 26; the rows before only advance the
        // averages.
        if (row < firstShown)
            continue;
        difs[row] = fast - slow;
        shownSignals[row] = signal;
        oscs[row] = fast - slow - signal;
    }
}

// Column 0 is column 1 less column 2, times the factor.
void FillDifference(const Calculation& c, double factor)
{
    // An average over n bars first exists at row n - 1, so the longer period decides where the
    // difference can begin.
    c.Fill(0, std::max(c.params[0], c.params[1]) - 1, [&](int row) { return (c[1][row] - c[2][row]) * factor; });
}

void CalcMAOsc(const Calculation& c)
{
    c.Mean(1, 0, c.params[0], c.Closes());
    c.Mean(2, 0, c.params[1], c.Closes());
    FillDifference(c, 1 / c.priceScale);
}

void FillBias(const Calculation& c, int column, int period)
{
    // Multiplying the close by the period, rather than dividing the sum, leaves a single division.
    // Five closes that sum to 500, the last one 110, give (550 - 500) * 100 / 500 = 10 percent
    // above the average.
    c.Sum(0, period, c.Closes(),
        [&, out = c[column]](int row, double sum) { out[row] = Ratio((c.Close(row) * period - sum) * 100, sum, 0); });
}

void CalcBias(const Calculation& c)
{
    for (int line = 0; line < 3; ++line)
        FillBias(c, line, c.params[line]);
}

void CalcBiasDiff(const Calculation& c)
{
    // Both deviations go behind the drawn line, into the columns that FillDifference subtracts.
    FillBias(c, 1, c.params[0]);
    FillBias(c, 2, c.params[1]);
    FillDifference(c, 1);
}

void WidenDigits(const CTAIndexArgument&, std::vector<IndicatorLine>& lines)
{
    constexpr const char* Wide[] = { "０", "１", "２", "３", "４", "５", "６", "７", "８", "９" };
    // The wide digits contain no plain digit, so a later pass cannot change what an earlier one
    // put in.
    for (int digit = 0; digit < 10; ++digit)
        lines[0].title.Replace(FormatText("%d", digit), Wide[digit]);
}

void CalcMTM(const Calculation& c)
{
    int period = c.params[0];
    c.Fill(0, period, [&](int row) { return c.Close(row) - c.Close(row - period); });
    // Column 0 has its first value at row period, so the average must not read anything before it.
    c.Mean(1, period, period, c.ValuesOf(0));
}

void CalcACC(const Calculation& c)
{
    int period = c.params[0];
    // This is the change over the last period less the change over the one before. Closes of 100,
    // 104 and 110, one period apart, give 110 + 100 - 208 = 2, which is 6 - 4.
    c.Fill(
        0, 2 * period, [&](int row) { return c.Close(row) + c.Close(row - 2 * period) - 2 * c.Close(row - period); });
}

void CalcDPO(const Calculation& c)
{
    // With a period of 10 the close is compared with the average of 6 bars earlier. That average
    // first exists at row 9, so the line begins at row 15.
    int period = c.params[0], shift = period / 2 + 1;
    c.Mean(1, 0, period, c.Closes());
    c.Fill(0, shift + period - 1, [&](int row) { return c.Close(row) - c[1][row - shift]; });
}

void CalcMAM(const Calculation& c)
{
    int period = c.params[0], shift = c.params[1];
    c.Mean(1, 0, period, c.Closes());
    // The older of the two averages sets the start: with both parameters 10 it first exists at row
    // 9 and is used at row 19.
    c.Fill(0, shift + period - 1, [&](int row) { return c[1][row] - c[1][row - shift]; });
}

void CalcMO(const Calculation& c)
{
    c.Fill(0, c.params[0], [&](int row) { return Ratio(c.Close(row) * 100, c.Close(row - c.params[0]), 1); });
}

void CalcRC(const Calculation& c)
{
    int lag = c.params[0];
    // The function that feeds the smoothing also stores each rate in column 0, the first line.
    // Rates are fractions: a rise from 100 to 105 is 0.05.
    c.Smooth(2, lag, c.WeightOf(c.params[1]), [&, rates = c[0]](int row) {
        return rates[row] = Ratio(c.Close(row) - c.Close(row - lag), c.Close(row - lag), 0);
    });
    // The smoothed rate builds up unseen in column 2 and is drawn later than the rate itself: with
    // 12 and 12 the rate starts at row 12, its average at row 24.
    c.Fill(1, lag + c.params[1], c.ValuesOf(2));
}

// An average of an average of an average, and how much it changes.
void CalcTRIX(const Calculation& c)
{
    for (int line = 0; line < 2; ++line) {
        // Each step needs the row before it, so row 0 only receives the seeds and the loop starts
        // at row 1 or later.
        int period = c.params[line], start = std::max(c.from, 1);
        double weight = c.WeightOf(period);
        // The first line keeps its three averages in columns 2 to 4, the second in columns 5 to 7.
        Column out = c[line], firsts = c[2 + 3 * line], seconds = c[3 + 3 * line], thirds = c[4 + 3 * line];
        if (c.from == 0)
            firsts[0] = seconds[0] = thirds[0] = c.Close(0);
        double first = firsts[start - 1], second = seconds[start - 1], third = thirds[start - 1];
        for (int row = start; row < c.end; ++row) {
            // The line shows the change of the third average in percent of its previous value:
            // from 200 to 201 is 0.5.
            double before = third;
            firsts[row] = first += (c.Close(row) - first) * weight;
            seconds[row] = second += (first - second) * weight;
            thirds[row] = third += (second - third) * weight;
            if (row >= period)
                out[row] = Ratio((third - before) * 100, before, TANoValue);
        }
    }
}

// Each typical price is measured against the average at its own bar. The columns behind the lines hold these distances
// times three periods, which keeps them whole numbers.
void CalcCCI(const Calculation& c)
{
    auto tripled = [&](int row) { return c.Close(row) + c.bars[row].high + c.bars[row].low; };
    for (int line = 0; line < 3; ++line) {
        int period = c.params[line];
        Column out = c[line], distances = c[3 + line];
        c.Sum(0, period, tripled, [&](int row, double sum) { distances[row] = period * tripled(row) - sum; });
        // Distances exist from row period - 1, so the second window starts there. The mean
        // distance is sum / period, which is why the period appears in the numerator. The factor
        // of three periods is in both parts and cancels.
        c.Sum(
            period - 1, period, [&](int row) { return std::abs(distances[row]); },
            [&](int row, double sum) { out[row] = Ratio(distances[row] * period, 0.015 * sum, 0); });
    }
}

void CalcBandB(const Calculation& c)
{
    int first = c.params[0] - 1;
    // Upper and lower width together span the whole band. With 200 and 200, a deviation of 2 and a
    // mean of 100, the result is 400 * 2 / 100 = 8, the span in percent of the mean.
    double width = c.params[1] + c.params[2]; // in hundredths of a deviation
    // Writes the mean to column 2 and the deviation to column 3, which the next step reads.
    CalcMeanAndDeviation(c, 2, c.params[0]);
    c.Fill(0, first, [&](int row) { return Ratio(width * c[3][row], c[2][row], 0); });
    c.SmoothFromMean(1, first, c.params[3], c.ValuesOf(0));
}

// ---- Rises against falls

void CalcPsy(const Calculation& c)
{
    // The mean of 100 for a rise and 0 for anything else is the share of rising bars: 9 rises in
    // 12 bars give 75. An unchanged close is no rise. Row 0 has no earlier close, so the windows
    // begin at row 1.
    for (int line = 0; line < 2; ++line)
        c.Mean(line, 1, c.params[line], [&](int row) { return c.Change(row) > 0 ? 100.0 : 0.0; });
}

// Gains and losses start equal, at a part of the close that ends the first period.
void CalcRSI(const Calculation& c)
{
    constexpr double SeedShare = 400;
    int longest = std::max(c.params[0], c.params[1]);
    // Each seed reads the close that ends its period, so nothing is stored until the longer period
    // is complete.
    if (c.end < longest)
        return;
    // A run that returned above left no averages behind. While c.from lies within the longer
    // period, the smoothing therefore starts over from the seeds in row 0.
    int start = c.from < longest ? 1 : c.from;
    for (int line = 0; line < 2; ++line) {
        int period = c.params[line];
        Column out = c[line], gains = c[2 + line], losses = c[4 + line];
        // Equal seeds hold the index at 50 until the closes move it. A close of 4000 gives 10 for
        // each.
        gains[0] = losses[0] = c.Close(period - 1) / SeedShare;
        double gain = gains[start - 1], loss = losses[start - 1], weight = 1.0 / period, rest = 1 - weight;
        for (int row = start; row < c.end; ++row) {
            int change = c.bars[row].close - c.bars[row - 1].close, rise = std::max(change, 0);
            gains[row] = gain = gain * rest + rise * weight;
            // Here rise - change is the size of the fall: a change of -3 has a rise of 0 and gives
            // 3, a change of 3 gives 0.
            losses[row] = loss = loss * rest + (rise - change) * weight;
            if (row >= period)
                out[row] = Ratio(gain, gain + loss, 0) * 100;
        }
    }
}

double TrueRange(const Calculation& c, int row)
{
    auto& bar = c.bars[row];
    int before = row > 0 ? c.bars[row - 1].close : bar.close;
    // The previous close widens the range when the price jumps between bars: a high of 110 and a
    // low of 106 after a close of 100 give 10, not 4. Row 0 uses its own close instead.
    return std::max(bar.high, before) - std::min(bar.low, before);
}

// Columns 3 to 6: the averages of the movements up and down, of the true range, and the ADX. The indices start at 20.
void SmoothMovements(const Calculation& c)
{
    constexpr double FirstIndex = 20;
    double weight = 1.0 / c.params[0], seed = c.Close(0) / 10000;
    auto movement = [&](int row, int side) {
        if (row == 0)
            return seed;
        double up = c.bars[row].high - c.bars[row - 1].high, down = c.bars[row - 1].low - c.bars[row].low;
        // Only the larger movement counts, and only if it is positive. Up 5 and down 2 give 5 for
        // side 1 and 0 for side -1; equal movements count for neither.
        return (up - down) * side > 0 ? std::max(side > 0 ? up : down, 0.0) : 0.0;
    };
    c.Smooth(3, 0, weight, [&](int row) { return movement(row, 1); });
    c.Smooth(4, 0, weight, [&](int row) { return movement(row, -1); });
    // The first true range is five times the seed of the movements, so that seed / range comes to
    // 20 percent, the same start as the ADX.
    c.Smooth(5, 0, weight, [&](int row) { return row ? TrueRange(c, row) : seed * 100 / FirstIndex; });
    // Reads the averages in columns 3 and 4, which must be filled first. The true range would
    // divide both of them alike and cancel out, so it does not appear.
    c.Smooth(6, 0, weight, [&, ups = c[3], downs = c[4]](int row) {
        return row ? Ratio(std::abs(ups[row] - downs[row]), ups[row] + downs[row], 0) * 100 : FirstIndex;
    });
}

void CalcDMI(const Calculation& c)
{
    SmoothMovements(c);
    for (int line = 0; line < 2; ++line)
        c.Fill(line, c.params[0] - 1, [&](int row) { return Ratio(c[3 + line][row], c[5][row], 0) * 100; });
    c.Fill(2, c.params[0] - 1, c.ValuesOf(6));
}

void CalcDMIOsc(const Calculation& c)
{
    SmoothMovements(c);
    c.Fill(0, c.params[0] - 1, [&](int row) { return Ratio(c[3][row] - c[4][row], c[5][row], 0) * 100; });
}

// How far the prices rose above base(row), against how far they fell below it.
template <class Base> void FillSentiment(const Calculation& c, Base base)
{
    constexpr double WithoutFalls = 1000;
    // A base of zero takes the bar out of both sums. Rises of 30 against falls of 20 give 150; if
    // the falls sum to zero, the fixed value stands in.
    c.CombineSums(
        0, 0, c.params[0], [&](int row) { return base(row) ? c.bars[row].high - base(row) : 0; },
        [&](int row) { return base(row) ? base(row) - c.bars[row].low : 0; },
        [](double up, double down) { return Ratio(up * 100, down, WithoutFalls); });
}

void CalcAR(const Calculation& c)
{
    FillSentiment(c, [&](int row) { return double(c.bars[row].open); });
}

void CalcBR(const Calculation& c)
{
    // Row 0 has no previous close; the zero makes FillSentiment pass over it.
    FillSentiment(c, [&](int row) { return row ? c.Close(row - 1) : 0; });
}

void CalcHLO(const Calculation& c)
{
    // The previous close is needed, so row 1 is the earliest start. A high of 110, a low of 98 and
    // a previous close of 100 give 1000 / 12 = 83.3; a high below the previous close gives a
    // negative value.
    c.Fill(0, std::max(c.params[0] - 1, 1),
        [&](int row) { return Ratio((c.bars[row].high - c.Close(row - 1)) * 100, TrueRange(c, row), 0); });
}

void CalcADO(const Calculation& c)
{
    Column out = c[0];
    for (int row = c.from; row < c.end; ++row) { // always finite, which Fill would ask at every bar
        auto& bar = c.bars[row];
        // Opening at the low and closing at the high gives 100, the reverse gives 0. With a range
        // of 10 the first case is (10 + 10) * 50 / 10.
        out[row] = Ratio((bar.high - bar.open + c.Close(row) - bar.low) * Middle, bar.high - bar.low, Middle);
    }
}

double AccumulationStep(const Calculation& c, int row)
{
    // Reads the bar before, so row must be at least 1.
    int close = c.bars[row].close, before = c.bars[row - 1].close;
    if (close == before)
        return 0;
    // A rise is measured from the lower of low and previous close, a fall from the higher of high
    // and previous close. After a close of 100, a close of 103 with a low of 98 adds 5, and a
    // close of 97 with a high of 101 takes off 4.
    return close - (close > before ? std::min(c.bars[row].low, before) : std::max(c.bars[row].high, before));
}

void CalcADI(const Calculation& c)
{
    c.SumAroundOrigin([&](int row) { return AccumulationStep(c, row) / c.priceScale; });
}

void CalcWAD(const Calculation& c)
{
    c.Accumulate(0, [&](double sum, int row) { return sum + AccumulationStep(c, row); });
}

// ---- Ranges

void CalcATR(const Calculation& c)
{
    c.Mean(0, 0, c.params[0], [&](int row) { return TrueRange(c, row); });
}

void CalcMI(const Calculation& c)
{
    double weight = c.WeightOf(c.params[0]);
    c.Smooth(1, 0, weight, [&](int row) { return double(c.bars[row].high - c.bars[row].low); });
    // Smooths the column filled just before, so the order is fixed. When the range stays constant
    // each ratio below is 1, and the sum equals the second period, 25 by default.
    c.Smooth(2, 0, weight, c.ValuesOf(1));
    c.Sum(
        c.params[0], c.params[1], [&](int row) { return Ratio(c[1][row], c[2][row], 0); },
        [out = c[0]](int row, double sum) { out[row] = sum; });
}

void CalcVHF(const Calculation& c)
{
    Column out = c[0], ranges = c[1];
    // Both extremes come from the closes here, to match the changes of the close summed below.
    // This has to run first because the sum reads the ranges.
    c.Extremes(
        c.params[0], [&](int row, double high, double low) { ranges[row] = high - low; }, &TABar::close, &TABar::close);
    c.Sum(
        1, c.params[0], [&](int row) { return std::abs(c.Change(row)); },
        [&](int row, double way) { out[row] = way == 0   ? 1
                                       : ranges[row] > 0 ? ranges[row] / way
                                                         : TANoValue; });
}

std::vector<IndicatorLine> Titles(std::initializer_list<const char*> patterns)
{
    std::vector<IndicatorLine> lines;
    for (auto* pattern : patterns)
        lines.push_back({ .pattern = pattern });
    return lines;
}

std::vector<TAParamDef> Periods(std::initializer_list<int> defaults, int minimum, int maximum)
{
    std::vector<TAParamDef> periods;
    // Several periods take labels counted up from LabelFirstPeriod, so those labels must have
    // consecutive numbers.
    UINT label = defaults.size() == 1 ? LabelPeriod : LabelFirstPeriod;
    for (int value : defaults)
        periods.push_back({ label++, value, minimum, maximum });
    return periods;
}

}

// Lines are listed in the order of their columns, with the work columns after them, and both must
// fit the numbers used in the formula. CalcDMIOsc draws one line yet asks for six work columns,
// because SmoothMovements writes to columns 3 to 6.
std::vector<IndicatorSpec> MakeOscillatorSpecs()
{
    using enum ValueFormat;
    // The minimum of 2 keeps the seed row of FillKD, period - 2, from falling before the first
    // bar.
    constexpr TAParamDef RsvPeriod { LabelPeriod, 9, 2, 720 }, RsvWeight { LabelRsvWeight, 3, 2, 720 },
        KWeight { LabelKWeight, 3, 2, 720 };
    // K and D have to come first, and RSV at the position that is passed to FillKD: 2 in CalcKD
    // and 3 in CalcKDJ, where J stands between.
    const IndicatorLine K { 0, "K(#0,#1)" }, D { 0, "D(#0,#2)" }, RSV { .pattern = "RSV#0", .showFlag = 3 };
    const auto One = Titles({ "$#0" }), Two = Titles({ "$#0", "$#1" }), Three = Titles({ "$#0", "$#1", "$#2" });
    const auto Both = Titles({ "#0-#1$" });
    return {
        { .id = IndicatorRSI,
            .name = 44101,
            .formula = CalcRSI,
            .lines = Titles({ "$ #0", "$ #1" }),
            .workColumns = 4,
            .parameters = Periods({ 6, 12 }, 1, 360),
            .scale = ScaleRule::Fifths,
            .unit = UnitPercent,
            .history = LongHistory },
        { .id = IndicatorKD,
            .name = 44102,
            .formula = CalcKD,
            .lines = { K, D, RSV },
            .parameters = { RsvPeriod, RsvWeight, KWeight },
            .setup = IndicatorSetup::RsvSwitch,
            .scale = ScaleRule::Fifths,
            .unit = UnitPercent,
            .history = LongHistory },
        { .id = IndicatorFastKD,
            .name = 44103,
            .formula = CalcFastKD,
            .lines = Titles({ "fK#0", "fD(#0,#1)" }),
            .workColumns = 1,
            .parameters = { RsvPeriod, RsvWeight },
            .scale = ScaleRule::Fifths,
            .unit = UnitPercent,
            .history = LongHistory },
        { .id = IndicatorMACD,
            .name = 44104,
            .formula = CalcMACD,
            .lines = { { 0, "DIF#0-#1" }, { 0, "$#2" }, { 0, "OSC", LineShape::SideBars } },
            .workColumns = 3,
            .parameters
            = { { LabelFastPeriod, 12, 1, 360 }, { LabelSlowPeriod, 26, 1, 360 }, { LabelSignalPeriod, 9, 1, 360 } },
            .setup = IndicatorSetup::AscendingFields,
            .scale = ScaleRule::Symmetric,
            .format = FinePrice,
            .history = LongHistory },
        { .id = 1005,
            .name = 44105,
            .formula = CalcAR,
            .lines = One,
            .parameters = Periods({ 26 }, 2, 90),
            .unit = UnitPercent,
            .history = LongHistory },
        { .id = 1006,
            .name = 44106,
            .formula = CalcBR,
            .lines = One,
            .parameters = Periods({ 26 }, 2, 90),
            .unit = UnitPercent,
            .history = LongHistory },
        { .id = 1007,
            .name = 44107,
            .formula = CalcBias,
            .lines = Three,
            .parameters = Periods({ 5, 10, 20 }, 2, 180),
            .unit = UnitPercent },
        { .id = 1008,
            .name = 44108,
            .formula = CalcBiasDiff,
            .lines = { { 44107, "#0-#1$" } },
            .workColumns = 2,
            .parameters = { { LabelFirstPeriod, 3, 2, 45 }, { LabelSecondPeriod, 6, 1, 90 } },
            .unit = UnitPercent,
            .adjustLines = WidenDigits },
        { .id = 1009,
            .name = 44109,
            .formula = CalcMAOsc,
            .lines = Both,
            .workColumns = 2,
            .parameters = { { LabelFirstPeriod, 5, 2, 45 }, { LabelSecondPeriod, 10, 1, 90 } },
            .setup = IndicatorSetup::AscendingFields },
        { .id = 1010,
            .name = 44110,
            .formula = CalcMTM,
            .lines = { { 0, "$#0" }, { TextMA, "$#0" } },
            .parameters = Periods({ 10 }, 1, 90),
            .format = FinePrice,
            .history = DoubleHistory },
        { .id = 1011,
            .name = 44111,
            .formula = CalcACC,
            .lines = One,
            .parameters = Periods({ 10 }, 1, 90),
            .format = FinePrice,
            .history = DoubleHistory },
        { .id = 1012,
            .name = 44112,
            .formula = CalcWil,
            .lines = Three,
            .parameters = Periods({ 14, 28, 42 }, 1, 90),
            .scale = ScaleRule::NegativeFifths,
            .unit = UnitPercent },
        { .id = 1013,
            .name = 44113,
            .formula = CalcDMI,
            .lines = Titles({ "+DI#0", "-DI#0", "ADX#0" }),
            .workColumns = 4,
            .parameters = Periods({ 14 }, 2, 90),
            .history = LongHistory },
        { .id = 1014,
            .name = 44114,
            .formula = CalcDMIOsc,
            .lines = One,
            .workColumns = 6,
            .parameters = Periods({ 14 }, 2, 90),
            .history = LongHistory },
        { .id = 1015,
            .name = 44115,
            .formula = CalcPsy,
            .lines = Two,
            .parameters = Periods({ 12, 24 }, 2, 90),
            .scale = ScaleRule::Quarters,
            .unit = UnitPercent,
            .history = DoubleHistory },
        { .id = IndicatorCCI,
            .name = 44116,
            .formula = CalcCCI,
            .lines = Three,
            .workColumns = 3,
            .parameters = Periods({ 14, 28, 42 }, 2, 90),
            .history = DoubleHistory },
        { .id = 1017, .name = 44117, .formula = CalcADO, .scale = ScaleRule::Quarters },
        { .id = 1018, .name = 44118, .formula = CalcADI, .origin = Origin::Every420Bars, .history = LongHistory },
        { .id = 1019, .name = 44119, .formula = CalcHLO, .scale = ScaleRule::Signed100 },
        { .id = 1021,
            .name = 44195,
            .formula = CalcATR,
            .lines = One,
            .parameters = Periods({ 14 }, 1, 360),
            .format = FinePrice },
        { .id = 1022,
            .name = 44196,
            .formula = CalcDPO,
            .lines = One,
            .workColumns = 1,
            .parameters = Periods({ 10 }, 1, 360),
            .format = FinePrice,
            .history = DoubleHistory },
        { .id = 1023,
            .name = 44197,
            .formula = CalcMI,
            .lines = Both,
            .workColumns = 2,
            .parameters = Periods({ 9, 25 }, 1, 360),
            .history = DoubleHistory },
        { .id = 1024,
            .name = 44198,
            .formula = CalcMO,
            .lines = One,
            .parameters = Periods({ 10 }, 1, 360),
            .unit = UnitPercent },
        { .id = 1025,
            .name = 44199,
            .formula = CalcRC,
            .lines = { { 0, "$#0" }, { 44200, "$(#0, #1)" } },
            .workColumns = 1,
            .parameters = { { LabelPeriod, 12, 1, 360 }, { LabelSmoothingPeriod, 12, 1, 360 } },
            .history = DoubleHistory },
        { .id = 1026,
            .name = 44201,
            .formula = CalcTRIX,
            .lines = Two,
            .workColumns = 6,
            .parameters = { { LabelPeriod, 9, 1, 360 }, { LabelSecondPeriod, 15, 1, 360 } },
            .history = LongHistory },
        { .id = 1027,
            .name = 44202,
            .formula = CalcVHF,
            .lines = One,
            .workColumns = 1,
            .parameters = Periods({ 42 }, 1, 360),
            .history = LongHistory },
        { .id = 1028,
            .name = 44203,
            .formula = CalcWAD,
            .format = Price,
            .origin = Origin::YearStart,
            .history = LongHistory },
        { .id = 1029,
            .name = 44204,
            .formula = CalcMAM,
            .lines = Both,
            .workColumns = 1,
            .parameters = Periods({ 10, 10 }, 1, 360),
            .format = Price,
            .history = DoubleHistory },
        { .id = IndicatorKDJ,
            .name = 44230,
            .formula = CalcKDJ,
            .lines = { K, D, { 0, "J" }, RSV },
            .parameters = { RsvPeriod, RsvWeight, KWeight, { 0, 1, 1, 2 } },
            .setup = IndicatorSetup::RsvSwitchAndJForm,
            .unit = UnitPercent,
            .history = LongHistory },
        { .id = 1032,
            .name = 44262,
            .formula = CalcRSV,
            .lines = One,
            .parameters = Periods({ 9 }, 1, 720),
            .unit = UnitPercent,
            .history = LongHistory },
        { .id = 1033,
            .name = 44263,
            .formula = CalcBandB,
            .lines = Titles({ "$", "Band%EMA#3" }),
            .workColumns = 2,
            .parameters = { { LabelPeriod, 20, 1, 720 }, { LabelUpperWidth, 200, 1, 1000, 2 },
                { LabelLowerWidth, 200, 1, 1000, 2 }, { LabelAveragePeriod, 3, 1, 720 } },
            .unit = UnitPercent,
            .history = LongHistory },
    };
}
