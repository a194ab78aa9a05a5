/*
 * Computes the volume indicators and describes each one in an IndicatorSpec, which ties an id to a
 * formula, its lines, parameters and number format. A formula gets a Calculation and writes its
 * results into numbered columns. Some work bar by bar, some over a sliding window, and others
 * carry a running value forward from an origin bar. MakeVolumeSpecs hands out the whole list.
 */
#include "charts/indicators/Calculation.h"
#include "util/ColorSet.h"

// Indicators of the traded volume.
namespace {

// CalcVol and MakeVolumeSpec both count to this: parameter n is the period of the average in
// column n + 1.
constexpr int VolumeAverages = 4;

void CalcVol(const Calculation& c)
{
    c.Fill(0, 0, c.Volumes());
    for (int average = 0; average < VolumeAverages; ++average) {
        if (c.params[average] > 0)
            c.Mean(1 + average, 0, c.params[average], c.Volumes());
    }
}

// CalcVol leaves the column of an average with period 0 unfilled, so its line goes too. Column 0,
// the volume itself, has no parameter and stays.
void DropIdleAverages(const CTAIndexArgument& argument, std::vector<IndicatorLine>& lines)
{
    std::erase_if(lines, [&](auto& line) { return line.column > 0 && argument.params[line.column - 1] == 0; });
}

// Gives 1, 0 or -1; NaN gives 0, since both comparisons are false.
double SignOf(double value)
{
    return (value > 0) - (value < 0);
}

void CalcOBV(const Calculation& c)
{
    c.SumAroundOrigin([&](int row) { return SignOf(c.Change(row)) * c.Volume(row); });
}

// The part of the volume that the close's place in the bar gives to the buyers, less the sellers' part.
double NetVolume(const TABar& bar)
{
    // With low 10, high 20, close 18 and volume 100 this is 100 * (36 - 30) / 10 = 60. The 2.0
    // keeps the sum of prices out of integer arithmetic.
    return Ratio(bar.volume * (2.0 * bar.close - bar.low - bar.high), bar.high - bar.low, 0);
}

double BodyVolume(const TABar& bar)
{
    return Ratio(bar.volume * (bar.close - bar.open), bar.high - bar.low, 0);
}

void CalcVAO(const Calculation& c)
{
    c.Fill(0, 0, [&](int row) { return NetVolume(c.bars[row]); });
}

// The origin bar counts with its own part instead of starting at 0. Part is a template argument
// because a spec stores a plain function pointer, which can't carry a captured choice.
template <double (*Part)(const TABar&)> void SumParts(const Calculation& c)
{
    c.Accumulate(Part(c.bars[c.origin]), [&](double sum, int row) { return sum + Part(c.bars[row]); });
}

// The volume of an unchanged close counts half for each side.
void CalcVR(const Calculation& c)
{
    // A rise weighs 2 for the rising side and 0 for the other, an unchanged close 1 for both; the
    // doubling cancels out in the ratio. Rises of 300, falls of 100 and 50 unchanged give 650 /
    // 250, or 260%.
    constexpr double WithoutFalls = 1000;
    auto side
        = [&](int sign) { return [&c, sign](int row) { return c.Volume(row) * (1 + sign * SignOf(c.Change(row))); }; };
    c.CombineSums(0, 1, c.params[0], side(1), side(-1),
        [](double up, double down) { return Ratio(up * 100, down, WithoutFalls); });
}

void CalcTAPI(const Calculation& c)
{
    c.Fill(0, 0, [&](int row) { return c.Volume(row) / c.Close(row); });
}

void CalcTurnover(const Calculation& c)
{
    // Zero, negative and NaN figures all fail the comparison and become gaps.
    c.Fill(0, 0, [&](int row) { return c.figures[row][0] > 0 ? c.figures[row][0] : NoFigure; });
}

void CalcCVI(const Calculation& c)
{
    // A gap returns its NaN without touching the sum, so the next figure continues from the total
    // before the gap. This relies on the rows coming in ascending order.
    double sum = 0;
    c.Fill(0, 0, [&](int row) {
        double net = c.figures[row][0] - c.figures[row][1];
        return std::isnan(net) ? net : sum += net;
    });
}

void CalcCV(const Calculation& c)
{
    // Starts from the full amount at the origin, then adds only price changes times volume. A
    // close of 100 with volume 10 gives 1000; a rise of 2 on volume 5 makes it 1010.
    c.Accumulate(c.Close(c.origin) * c.Volume(c.origin),
        [&](double sum, int row) { return sum + c.Volume(row) * c.Change(row); });
}

void CalcEMV(const Calculation& c)
{
    c.Fill(0, 1, [&](int row) {
        auto &bar = c.bars[row], &before = c.bars[row - 1];
        // How far the middle of the bar moved. The cast comes first so that the chain is added as
        // doubles: two int prices of 2,000,000,000 would overflow.
        double move = (double(bar.high) + bar.low - before.high - before.low) / 2;
        return Ratio(move * (bar.high - bar.low), bar.volume, 0);
    });
    c.Mean(1, 1, c.params[0], c.ValuesOf(0));
}

// The traded amounts, negative on bars whose typical price didn't rise.
void CalcMFI(const Calculation& c)
{
    // Three times the typical price; the factor cancels out in the final ratio.
    auto tripled = [&](int row) { return c.Close(row) + c.bars[row].high + c.bars[row].low; };
    Column flows = c[1];
    // Row 0 has nothing to compare with. A calculation that starts later rebuilds `before` from
    // the row ahead of it.
    int start = std::max(c.from, 1);
    double before = tripled(start - 1);
    for (int row = start; row < c.end; ++row) {
        double price = tripled(row), flow = price * c.Volume(row);
        // The exchange hands back the previous price and stores this one for the next row. An
        // equal price counts as a fall.
        flows[row] = price > std::exchange(before, price) ? flow : -flow;
    }
    // Windows reach back before c.from, so they need the signed flows that earlier calculations
    // left in column 1. Flows of 300 and -100 give 300 * 100 / 400 = 75.
    c.CombineSums(
        0, 1, c.params[0], [&](int row) { return std::max(flows[row], 0.0); },
        [&](int row) { return std::abs(flows[row]); },
        [](double positive, double all) { return Ratio(positive * 100, all, 50); });
}

double RateOfChange(const Calculation& c, int row)
{
    return Ratio(c.Change(row), c.Close(row - 1), 0);
}

// Follows the close on the bars whose volume rose (1) or fell (-1).
template <int Side> void CalcVolumeIndex(const Calculation& c)
{
    // The index starts at 1 and grows by compounding. With Side -1, a close going from 100 to 103
    // on falling volume turns 1 into 1.03; equal volume leaves either index alone.
    c.Accumulate(1, [&](double index, int row) {
        return SignOf(c.Volume(row) - c.Volume(row - 1)) == Side ? index * (1 + RateOfChange(c, row)) : index;
    });
}

void CalcPVT(const Calculation& c)
{
    c.Accumulate(0, [&](double sum, int row) { return sum + RateOfChange(c, row) * c.Volume(row); });
}

void CalcVRC(const Calculation& c)
{
    int lag = c.params[0];
    // Starts at row `lag`, the first that has a bar that far back.
    c.Fill(0, lag, [&](int row) { return Ratio((c.Volume(row) - c.Volume(row - lag)) * 100, c.Volume(row - lag), 0); });
}

void CalcPVC(const Calculation& c)
{
    int period = c.params[0];
    // Compares the volume with the window's mean without dividing twice. For a sum of 1000 over 10
    // bars, a volume of 120 gives (1200 - 1000) * 100 / 1000 = 20%.
    c.Sum(0, period, c.Volumes(),
        [&, out = c[0]](int row, double sum) { out[row] = Ratio((c.Volume(row) * period - sum) * 100, sum, 0); });
}

IndicatorSpec MakeVolumeSpec()
{
    constexpr const char* Titles[] = { "$#0", "$#1", "$#2", "$#3" };
    constexpr int Periods[] = { 5, 10, 20, 60 }, ColorFirstAverage = 223;
    IndicatorSpec spec { .id = IndicatorVolume,
        .name = 44122,
        .formula = CalcVol,
        .lines = { { 0, "$", LineShape::VolumeBars, ColorPlain } },
        .setup = IndicatorSetup::SwitchedFields,
        .format = ValueFormat::Volume,
        .marks = TrendMarks::Exact,
        .adjustLines = DropIdleAverages };
    for (int average = 0; average < VolumeAverages; ++average) {
        spec.lines.push_back({ TextMA, Titles[average], LineShape::Line, ColorFirstAverage + average, average });
        spec.parameters.push_back({ LabelFirstVolumeAverage + static_cast<UINT>(average), Periods[average], 0, 360 });
    }
    return spec;
}

// For formulas built on Accumulate, whose starting value belongs to the origin bar, here the start
// of a year.
IndicatorSpec SinceNewYear(int id, UINT name, void (*formula)(const Calculation&), ValueFormat format)
{
    return { .id = id,
        .name = name,
        .formula = formula,
        .format = format,
        .origin = Origin::YearStart,
        .history = LongHistory };
}

}

std::vector<IndicatorSpec> MakeVolumeSpecs()
{
    using enum ValueFormat;
    // Shared by the specs that draw one line with one period. In the list below, formulas that
    // read c.figures have a seriesKind, and CalcMFI needs its work column for the flows.
    const std::vector<IndicatorLine> WithPeriod = { { 0, "$#0" } };
    return {
        MakeVolumeSpec(),
        { .id = 2002,
            .name = 44123,
            .formula = CalcOBV,
            .format = Whole,
            .origin = Origin::Every300Bars,
            .history = LongHistory },
        { .id = 2003, .name = 44124, .formula = CalcVAO },
        SinceNewYear(2004, 44125, SumParts<NetVolume>, Abbreviated),
        { .id = 2005,
            .name = 44126,
            .formula = CalcVR,
            .lines = WithPeriod,
            .parameters = { { LabelPeriod, 26, 2, 90 } },
            .unit = UnitPercent,
            .history = LongHistory },
        { .id = 2006, .name = 44127, .formula = CalcTAPI, .format = VolumePerPrice },
        { .id = 2007,
            .name = 44192,
            .formula = CalcTurnover,
            .lines = { { 0, "$", LineShape::VolumeBars } },
            .format = Abbreviated,
            .seriesKind = 59 },
        { .id = 2008, .name = 44205, .formula = CalcCVI, .format = Traded, .seriesKind = 19, .history = LongHistory },
        SinceNewYear(2009, 44206, CalcCV, VolumeTimesPrice),
        { .id = 2010,
            .name = 44207,
            .formula = CalcEMV,
            .lines = { {}, { 44208, "$#0" } },
            .parameters = { { LabelPeriod, 14, 1, 360 } },
            .format = FourDecimals },
        { .id = 2011,
            .name = 44209,
            .formula = CalcMFI,
            .lines = WithPeriod,
            .workColumns = 1,
            .parameters = { { LabelPeriod, 6, 1, 360 } } },
        SinceNewYear(2012, 44210, CalcVolumeIndex<-1>, TwoDecimals),
        SinceNewYear(2013, 44211, CalcVolumeIndex<1>, TwoDecimals),
        SinceNewYear(2014, 44212, CalcPVT, Whole),
        SinceNewYear(2015, 44213, SumParts<BodyVolume>, Whole),
        { .id = 2016,
            .name = 44214,
            .formula = CalcVRC,
            .lines = WithPeriod,
            .parameters = { { LabelPeriod, 12, 1, 360 } },
            .unit = UnitPercent },
        { .id = 2017,
            .name = 44215,
            .formula = CalcPVC,
            .lines = WithPeriod,
            .parameters = { { LabelPeriod, 10, 1, 360 } },
            .unit = UnitPercent },
    };
}
