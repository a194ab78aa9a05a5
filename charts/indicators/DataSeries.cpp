/*
 * Computes indicators from up to four delivered figures for each bar and lists the specifications
 * that offer them. Figures are functions passed as template arguments, so differences, changes and
 * multiples combine into new figures, and Show writes each into its own column. A missing figure
 * is NaN, passes through the arithmetic and ends as TANoValue in Fill. Formulas over a period sum
 * with zeros for missing bars and then blank the affected rows themselves. Small builders make the
 * specifications, and MakeSeriesSpecs joins the four groups.
 */
#include "charts/engine/Plot.h"
#include "charts/indicators/Calculation.h"
#include "libs/market/DataSets.h"
#include "libs/market/SymbolTypes.h"
#include "libs/text/Texts.h"
#include "util/ColorSet.h"
#include "util/SymbolSearch.h"
#include "util/Values.h"

// Figures that the data service delivers for each bar: A to D. These formulas always start from the first row.
namespace {

using Formula = void (*)(const Calculation&);
using Figure = double (*)(const Calculation&, int row);
using enum LineShape;
using enum ValueFormat;

constexpr UINT TextDifference = 41152, TextNetBuying = 41154;

template <int Index> double Delivered(const Calculation& c, int row)
{
    return c.figures[row][Index];
}
constexpr Figure A = Delivered<0>, B = Delivered<1>, C = Delivered<2>, D = Delivered<3>;

// NaN on either side gives NaN, so a difference exists only where both figures do.
template <Figure Left, Figure Right> double Less(const Calculation& c, int row)
{
    return Left(c, row) - Right(c, row);
}

template <Figure Of> double Change(const Calculation& c, int row)
{
    // Row 0 has nothing before it. A gap costs two changes: the one at the gap and the one at the
    // next bar.
    return row > 0 ? Of(c, row) - Of(c, row - 1) : NoFigure;
}

template <Figure Of, int Factor> double Times(const Calculation& c, int row)
{
    return Of(c, row) * Factor;
}

template <Figure Of> double NotZero(const Calculation& c, int row)
{
    // NaN compares unequal to 0 and so passes through unchanged; only a real zero is turned into a
    // missing figure.
    return Of(c, row) != 0 ? Of(c, row) : NoFigure;
}

template <Figure Of> double OrZero(const Calculation& c, int row)
{
    // Needed before summing: once NaN has entered a WindowSum, subtracting it again leaves NaN,
    // and the later sums of the run would be lost.
    return std::isnan(Of(c, row)) ? 0 : Of(c, row);
}

template <Figure Of> auto Bind(const Calculation& c)
{
    // The calculation is captured by reference, so the result must not outlive it.
    return [&c](int row) { return Of(c, row); };
}

// One line for each figure.
template <Figure... Lines> void Show(const Calculation& c)
{
    // The comma fold runs from left to right, so the first figure goes to column 0, the next to 1.
    // The lines of a specification must be listed in the same order.
    int column = 0;
    (c.Fill(column++, 0, Bind<Lines>(c)), ...);
}

// Column 2 gets left minus right.
template <Figure Left, Figure Right> constexpr Formula ShowBalance = Show<Left, Right, Less<Left, Right>>;
template <Figure Of> constexpr Formula ShowChange = Show<Of, Change<Of>>;

// From the origin on; it goes on behind a bar without figures.
template <Figure Of> void RunningSum(const Calculation& c)
{
    double sum = 0;
    // The sum is only touched where there is a figure: 5, missing, 3 gives 5, no value, 8. It
    // begins at zero on each run, so the run has to start no later than the origin.
    c.Fill(0, c.origin, [&](int row) { return std::isnan(Of(c, row)) ? NoFigure : sum += Of(c, row); });
}

bool HasFigures(const Calculation& c, int row)
{
    // A stands for the whole delivery: a bar that lacks A counts as having no figures, whatever
    // the others hold.
    return !std::isnan(A(c, row));
}

int FindFirstFigures(const Calculation& c)
{
    int row = 0;
    while (row < c.end && !HasFigures(c, row))
        ++row;
    // This is c.end when no bar has figures; the sums and fills that start there then write
    // nothing.
    return row;
}

// Column `column + n` gets the sums of figure n over the period; a bar without figures adds nothing. Gives the first
// row that has sums.
template <Figure... Summed> int SumFigures(const Calculation& c, int column, int period)
{
    // Leading bars without figures are kept out of the windows, but later gaps count as zeros.
    // With the first figures at row 3 and a period of 10, the first sum covers rows 3 to 12 and
    // the result is 12.
    int first = FindFirstFigures(c);
    (c.Sum(first, period, Bind<OrZero<Summed>>(c), [out = c[column++]](int row, double sum) { out[row] = sum; }), ...);
    return first + period - 1;
}

// ---- Breadth: A issues rose, B fell; C and D are their volumes.

void CalcADR(const Calculation& c)
{
    // SumFigures is an argument, so it has filled columns 1 and 2 before Fill reads them. Sums of
    // 600 and 400 give 1.5; where nothing fell, the quotient isn't finite and Fill stores
    // TANoValue.
    c.Fill(0, SumFigures<A, B>(c, 1, c.params[0]),
        [&](int row) { return HasFigures(c, row) ? c[1][row] / c[2][row] : NoFigure; });
}

void CalcOBOS(const Calculation& c)
{
    // The sum exists at a gap too, as the missing bar adds zero, but the row is left without a
    // value.
    c.Fill(0, SumFigures<Less<A, B>>(c, 1, c.params[0]),
        [&](int row) { return HasFigures(c, row) ? c[1][row] : NoFigure; });
}

// Also the history that the specification asks for, so both change together.
constexpr int OTIPeriod = 10;

void CalcOTI(const Calculation& c)
{
    c.Fill(0, SumFigures<A, B, C, D>(c, 1, OTIPeriod), [&](int row) {
        if (!HasFigures(c, row))
            return NoFigure;
        // Columns 1 to 4 hold the sums of A to D. Sums of 600, 300, 400 and 100 give 60,000 /
        // 120,000 = 0.5. Without falling volume the quotient would be 0 or undefined; it is set to
        // the neutral 1 instead, as it is when the divisor is zero.
        return c[4][row] == 0 ? 1 : Ratio(c[1][row] * c[4][row], c[2][row] * c[3][row], 1);
    });
}

double ARMS(const Calculation& c, int row)
{
    // The same quotient for a single bar. A missing figure makes the divisor NaN, which isn't
    // equal to 0, so the result is NaN and not the neutral 1.
    return Ratio(A(c, row) * D(c, row), B(c, row) * C(c, row), 1);
}

double ABI(const Calculation& c, int row)
{
    return std::abs(Less<A, B>(c, row));
}

double RisingShare(const Calculation& c, int row)
{
    // 300 up and 100 down give 75. If neither rose nor fell, the share is an even 50.
    return Ratio(100 * A(c, row), A(c, row) + B(c, row), 50);
}

void CalcBBRatio(const Calculation& c)
{
    int period = c.params[0];
    Show<RisingShare>(c);
    // The second sum counts the bars without figures in the window, and one is enough to leave the
    // row empty. CombineSums stores results as they are, without Fill's check, so TANoValue has to
    // be returned here. Shares of 60, 45 and 75 over three bars give 180 / 3 = 60.
    c.CombineSums(
        1, 0, period, Bind<OrZero<RisingShare>>(c), [&](int row) { return HasFigures(c, row) ? 0.0 : 1.0; },
        [&](double sum, double missing) { return missing > 0 || sum == 0 ? TANoValue : sum / period; });
}

// A period behind a bar without figures the average starts anew.
void CalcSTIX(const Calculation& c)
{
    // The seed is the row where the average starts. It is at least 1, so row 0 is not used.
    int period = c.params[0], first = FindFirstFigures(c), seed = std::max(first, 1);
    double average = 0;
    c.Fill(0, first, [&](int row) {
        // This must come before the comparison with the seed, as it may move the seed ahead of the
        // current row. With a period of 10, a gap at row 20 moves it to 30: rows 21 to 29 stay
        // empty, and row 30 starts with its own share. In a longer gap the last missing bar
        // decides.
        if (!HasFigures(c, row))
            seed = row + period;
        if (row < seed)
            return NoFigure;
        average = row == seed ? RisingShare(c, row) : average + (RisingShare(c, row) - average) * c.WeightOf(period);
        // The average runs unseen until it has settled: with the first figures at row 3 and a
        // period of 10, row 13 is the first to show it.
        return row < first + period ? NoFigure : average;
    });
}

// ---- Others

double PercentOfGDP(const Calculation& c, int row)
{
    // A zero in A is taken as missing, and a zero in B gives no finite result, so both leave the
    // row empty.
    return 100 * NotZero<A>(c, row) / B(c, row);
}

double TradedShare(const Calculation& c, int row)
{
    // The mean of two fractions as a percentage: 0.25 and 0.35 give 30.
    return (A(c, row) + B(c, row)) / 2 * 100;
}

double OuterShare(const Calculation& c, int row)
{
    // B's part of both: 30 and 70 give 70. If both are 0, the result is NaN and the row stays
    // empty.
    return 100 * B(c, row) / (A(c, row) + B(c, row));
}

// Of the whole market there is only each day's net buying.
void CalcHoldings(const Calculation& c)
{
    // TitleHoldings makes the same distinction, so that the title fits what column 0 holds.
    if (c.symbolType != market::TypeMarketIndex)
        return Show<A, B>(c);
    // Daily values of 5, -2 and 4 become 5, 3 and 7 in column 0, while column 1 keeps the daily
    // values. Both begin at the origin.
    RunningSum<A>(c);
    c.Fill(1, c.origin, Bind<A>(c));
}

void TitleHoldings(const CTAIndexArgument& argument, std::vector<IndicatorLine>& lines)
{
    constexpr UINT TextHoldings = 41153, TextTotalNetBuying = 41155;
    lines[0].shortTitle = GetString(argument.symbolType == market::TypeMarketIndex ? TextTotalNetBuying : TextHoldings);
    // The name is appended, so whatever the title already holds stays in front of it.
    lines[0].title += lines[0].shortTitle;
}

void CalcDistriIndex(const Calculation& c)
{
    // Columns 0 and 1 are the averages, 2 is the daily difference, and 3 and 4 are work columns
    // for the sums.
    c.Fill(2, 0, Bind<Less<B, A>>(c));
    for (int line = 0; line < 2; ++line) {
        int period = c.params[line];
        // Period 0 switches a line off: its column keeps TANoValue.
        if (period == 0)
            continue;
        c.Fill(line, SumFigures<Less<B, A>>(c, 3 + line, period), [&](int row) {
            // Only the ends of the window are tested. With a period of 5, row 12 needs figures at
            // rows 8 and 12, while a gap between them counts as zero. The earlier row exists,
            // because Fill starts at the first full window.
            return HasFigures(c, row) && HasFigures(c, row - period + 1) ? c[3 + line][row] / period : NoFigure;
        });
    }
}

void MakeSymbolLines(const CTAIndexArgument& argument, std::vector<IndicatorLine>& lines)
{
    constexpr int AsCandles = 2;
    constexpr UINT TextOpen = texts::Open; // then high, low, close
    // The symbol is the part of the parameter before the first comma, or all of it if there is
    // none.
    auto symbol = argument.param.SpanExcluding(",");
    if (argument.params[0] != AsCandles) {
        lines[0].title = FormatSymbolTitle(symbol, {}, TRUE);
        return;
    }
    lines[0].shape = Candles;
    lines[0].title = GetString(texts::SymbolName);
    lines[0].fixedText = FormatSymbolTitle(symbol);
    // These lines draw nothing themselves and carry the four prices. The figures arrive with the
    // close first, so open, high, low and close are read from columns 1, 2, 3 and 0. Column 0 is
    // thus the close, which also serves when a single line is drawn.
    for (UINT price = 0; price < 4; ++price)
        lines.push_back({ .shape = None,
            .color = lines[0].color,
            .column = static_cast<int>(price + 1) % 4,
            .title = GetString(TextOpen + price) });
}

void TitleSource(const CTAIndexArgument& argument, std::vector<IndicatorLine>& lines)
{
    constexpr UINT TextItemValue = 62901;
    // The table is looked up through the indicator's own specification, so the id has to be one
    // that FindIndicatorSpec knows.
    lines[0].title = GetStockInfoEntryText(argument.param, FindIndicatorSpec(argument.id)->infoTable);
    lines[0].shortTitle = GetString(TextItemValue);
}

int YearOfHistory(const IndicatorParams&)
{
    // Goes with Origin::YearStart: 365 daily bars reach back beyond the first trading day of the
    // year. The parameters make no difference.
    return 365;
}

// ---- Kinds of rows

IndicatorSpec Single(int id, UINT name, int kind, Formula formula, ValueFormat format = TwoDecimals, UINT unit = 0)
{
    return { .id = id, .name = name, .formula = formula, .format = format, .unit = unit, .seriesKind = kind };
}

// The last line is drawn as bars.
IndicatorSpec WithBars(IndicatorSpec spec, std::initializer_list<UINT> names, LineShape bars = SideBars)
{
    // Replaces the default lines. The list of names must not be empty, since the last line is
    // changed below, and it should have one name for each column of the formula.
    spec.lines.clear();
    for (UINT name : names)
        spec.lines.push_back({ name });
    spec.lines.back().shape = bars;
    return spec;
}

IndicatorSpec Margin(int id, UINT name, Formula formula, ValueFormat format)
{
    // Two lines for the two columns of ShowChange: the balance under the indicator's own name,
    // then its change as bars.
    auto spec = WithBars(Single(id, name, 1, formula, format), { name, 41151 });
    spec.marks = TrendMarks::Exact;
    return spec;
}

IndicatorSpec Investors(int id, UINT name, int kind, Formula formula = CalcHoldings)
{
    auto spec = WithBars(Single(id, name, kind, formula, Holdings), { name, TextNetBuying });
    // CalcHoldings may sum from the origin, so the sum starts anew each year and the history has
    // to reach back that far.
    spec.origin = Origin::YearStart;
    spec.history = YearOfHistory;
    spec.adjustLines = TitleHoldings;
    return spec;
}

IndicatorSpec IssueCounts(int id, UINT name, int kind, UINT up, UINT down)
{
    constexpr int ColorBalance = 264;
    // The three lines follow the columns of ShowBalance: A, B, and A minus B.
    return { .id = id,
        .name = name,
        .formula = ShowBalance<A, B>,
        .lines = { { up, "$", UpBars, ColorChartRise }, { down, "$", DownBars, ColorChartFall },
            { TextDifference, "$", Line, ColorBalance } },
        .scale = ScaleRule::Symmetric,
        .format = Whole,
        .unit = UnitCompanies,
        .seriesKind = kind };
}

IndicatorSpec AdvanceDecline(int id, UINT name, UINT unit)
{
    // Adds up A minus B since the start of the year: differences of 200, -50 and 100 show as 200,
    // 150 and 250.
    return { .id = id,
        .name = name,
        .formula = RunningSum<Less<A, B>>,
        .format = Whole,
        .unit = unit,
        .origin = Origin::YearStart,
        .seriesKind = 17,
        .history = YearOfHistory };
}

IndicatorSpec Item(int id, UINT name, int kind, int infoTable)
{
    // Zeros are left out of the line. The information table is stored here because TitleSource
    // reads it back for the title.
    return { .id = id,
        .name = name,
        .formula = Show<NotZero<A>>,
        .setup = IndicatorSetup::Item,
        .seriesKind = kind,
        .infoTable = infoTable,
        .adjustLines = TitleSource };
}

IndicatorSpec GroupOrders(int id, UINT name, int kind, UINT firstLine)
{
    // B comes first, so `firstLine` names B, and the text after it names A, which is drawn as
    // bars.
    return WithBars(Single(id, name, kind, Show<B, A>, Traded), { firstLine, firstLine + 1 });
}

IndicatorSpec ThreeGroups(int id, UINT name, int kind, UINT firstLine)
{
    auto spec = Single(id, name, kind, Show<A, B, C>, Traded);
    // The three texts must have consecutive ids, in the order of A, B and C.
    spec.lines
        = { { firstLine, "$", StackedBars }, { firstLine + 1, "$", StackedBars }, { firstLine + 2, "$", StackedBars } };
    return spec;
}

// The titles of the lines follow each other: bought, sold, net.
IndicatorSpec Positions(int id, UINT name, int kind, UINT firstLine, UINT unit = UnitContracts)
{
    // A first line of 44264 also uses 44265 and 44266, so the next indicator's texts can start at
    // 44267.
    return WithBars(
        Single(id, name, kind, ShowBalance<A, B>, Whole, unit), { firstLine, firstLine + 1, firstLine + 2 }, NetBars);
}

// Kind 64 has all traders, 78 the specific ones: bought and sold by the ten largest, then by the five largest.
IndicatorSpec Largest(int id, UINT name, int kind, Formula formula)
{
    return Single(id, name, kind, formula, Whole, UnitContracts);
}

std::vector<IndicatorSpec> MakeSymbolSpecs()
{
    // Names and formulas have to agree in number and order. Where A and B come with B minus A, as
    // in indicator 14, the difference is spelled out, because ShowBalance would give the opposite
    // sign.
    return {
        Margin(1, 44129, ShowChange<A>, Holdings),
        Margin(2, 44130, ShowChange<B>, Lots),
        Single(3, 44131, 1, Show<C>, TwoDecimals, UnitPercent),
        Single(4, 44132, 1, Show<D>, Lots),
        Investors(5, 44133, 2),
        Investors(6, 44134, 3),
        Investors(7, 44135, 4),
        Investors(8, 44136, 5),
        { .id = 9,
            .name = 44137,
            .formula = Show<TradedShare, Times<A, 100>, Times<B, 100>>,
            .lines = { { 41144 }, { 41145 }, { 41146 } },
            .unit = UnitPercent,
            .seriesKind = 6 },
        Investors(12, 44140, 9, Show<D, A>),
        Single(13, 44141, 10, Show<A>, Money),
        WithBars(Single(14, 44142, 11, Show<A, B, Less<B, A>>, Traded), { 40012, 40014, TextDifference }),
        { .id = 15,
            .name = 44143,
            .formula = Show<OuterShare>,
            .scale = ScaleRule::Quarters,
            .unit = UnitPercent,
            .seriesKind = 11 },
        WithBars(Single(16, 44144, 12, Show<A, B, Less<B, A>>, Whole, UnitLots), { 41160, 41161, TextDifference }),
        WithBars(Single(17, 44145, 13, ShowChange<A>, Lots), { 0, TextDifference }),
        WithBars(Single(18, 44146, 13, ShowChange<B>, Lots), { 0, TextDifference }),
        WithBars(Single(19, 44147, 14, ShowBalance<A, B>, Orders), { 39011, 39012, TextDifference }),
        WithBars(Single(20, 44148, 15, ShowBalance<A, B>, TwoDecimals, UnitLots), { 40209, 40210, TextDifference }),
        Single(21, 44149, 16, Show<A>, TwoDecimals, UnitLots),
        WithBars(Single(27, 44155, 19, ShowBalance<A, B>, Traded), { 40018, 40020, TextDifference }),
        Single(28, 44156, 20, Show<Times<A, 100>>, FourDecimals, UnitPercent),
        Single(29, 44157, 21, Show<A>, TwoDecimals, UnitPercent),
        Single(30, 44158, 21, Show<B>, TwoDecimals, UnitPercent),
        Single(36, 44164, 26, Show<A>),
        { .id = IndicatorComparedSymbol,
            .name = 44165,
            .formula = Show<NotZero<A>, NotZero<B>, NotZero<C>, NotZero<D>>,
            .workColumns = 3,
            .parameters = { { 0, 1, 1, 2 } },
            .setup = IndicatorSetup::Symbol,
            .seriesKind = 27,
            .adjustLines = MakeSymbolLines },
        Item(38, 44166, 41, market::InfoEconomy),
        Item(39, 44167, 57, market::InfoCommodities),
        Item(40, 44168, 58, market::InfoForeignFutures),
        Single(41, 44218, 2, Show<NotZero<C>>, TwoDecimals, UnitPercent),
        Single(42, 44219, 3, Show<NotZero<C>>, TwoDecimals, UnitPercent),
        Single(43, 44220, 4, Show<NotZero<C>>, TwoDecimals, UnitPercent),
        Single(44, 44222, 61, Show<A>, TwoDecimals, UnitPercent),
        WithBars(Single(45, 44223, 62, ShowBalance<A, B>, Whole, UnitCompanies), { 37143, 37144, TextNetBuying }, Bars),
        Item(46, 44225, 63, market::InfoRawMaterials),
    };
}

std::vector<IndicatorSpec> MakeOrderFlowSpecs()
{
    // CalcDistriIndex needs two work columns behind its three lines, and its periods may be 0,
    // which hides an average.
    return {
        { .id = 47,
            .name = 44236,
            .formula = Show<A, B, C>,
            .lines = { { 43379 }, { 43380 }, { 43381 } },
            .seriesKind = 67 },
        { .id = IndicatorDistribution,
            .name = 44237,
            .formula = CalcDistriIndex,
            .lines = { { TextMA, "$#0" }, { TextMA, "$#1" }, { 43382, "$", NetBars } },
            .workColumns = 2,
            .parameters = { { LabelFirstPeriod, 5, 0, 360 }, { LabelSecondPeriod, 20, 0, 360 } },
            .format = Volume,
            .unit = UnitCompanies,
            .seriesKind = 68 },
        GroupOrders(49, 44238, 69, 43383),
        GroupOrders(50, 44239, 70, 43385),
        GroupOrders(51, 44240, 71, 43387),
        ThreeGroups(52, 44241, 72, 43389),
        ThreeGroups(53, 44242, 73, 43392),
        { .id = 54,
            .name = 63724,
            .formula = Show<Less<A, C>, Less<B, C>>,
            .lines = { { 63725, "$", UpBars, ColorChartRise }, { 63726, "$", UpBars, ColorChartFall } },
            .format = Whole,
            .seriesKind = 14 },
    };
}

std::vector<IndicatorSpec> MakeMarketSpecs()
{
    // The two differ only in the longest period they allow.
    constexpr TAParamDef ShortPeriod { LabelPeriod, 10, 1, 90 }, LongPeriod { LabelPeriod, 10, 1, 360 };
    // Work columns match what the formulas sum: two for CalcADR, one for CalcOBOS, four for
    // CalcOTI. CalcBBRatio needs none, since its second column is itself a line.
    return {
        { .id = 10,
            .name = 44138,
            .formula = Show<A, B, C>,
            .lines = { { 41156, "$", SideLine }, { 41157, "$", SideLine }, { 41158 } },
            .format = Filings,
            .seriesKind = 7 },
        Single(11, 44139, 8, Show<PercentOfGDP>, TwoDecimals, UnitPercent),
        IssueCounts(22, 44150, 17, 41163, 41164),
        AdvanceDecline(23, 44151, 0),
        { .id = 24,
            .name = 44152,
            .formula = CalcADR,
            .workColumns = 2,
            .parameters = { ShortPeriod },
            .scale = ScaleRule::Logarithmic,
            .seriesKind = 17 },
        { .id = 25,
            .name = 44153,
            .formula = CalcOBOS,
            .workColumns = 1,
            .parameters = { ShortPeriod },
            .format = Whole,
            .seriesKind = 17 },
        IssueCounts(26, 44154, 18, 39257, 39258),
        Single(34, 44162, 25, Show<A>, TwoDecimals, UnitPercent),
        Single(35, 44163, 25, Show<B>, TwoDecimals, UnitPercent),
        Single(101, 44183, 17, Show<ABI>, Whole, UnitCompanies),
        AdvanceDecline(102, 44184, UnitCompanies),
        Single(103, 44185, 60, Show<ARMS>),
        { .id = 105,
            .name = 44187,
            .formula = CalcBBRatio,
            .lines = { {}, { 44217, "$#0" } },
            .parameters = { LongPeriod },
            .seriesKind = 17 },
        { .id = 106,
            .name = 44188,
            .formula = CalcOTI,
            .workColumns = 4,
            .seriesKind = 60,
            .history = [](const IndicatorParams&) { return OTIPeriod; } },
        { .id = 107,
            .name = 44189,
            .formula = CalcSTIX,
            .lines = { { 0, "$#0" } },
            .parameters = { LongPeriod },
            .seriesKind = 17 },
    };
}

std::vector<IndicatorSpec> MakeContractSpecs()
{
    // Indicator 214 is 32 with its sign turned. From 225 on, kinds 64 and 78 share formulas: A and
    // B belong to the ten largest, C and D to the five largest. The balances from 233 on reuse the
    // names of the single indicators as line titles.
    return {
        WithBars(Single(31, 44159, 22, ShowChange<A>, Whole, UnitContracts), { 0, 41166 }),
        Single(32, 44160, 23, Show<A>),
        Single(33, 44161, 24, Show<A>),
        Single(201, 44169, 28, Show<A>),
        Single(202, 44170, 29, Show<A>, Fraction),
        Single(203, 44171, 30, Show<A>, FourDecimals),
        Single(204, 44172, 31, Show<A>, FourDecimals),
        Single(205, 44173, 32, Show<A>, FourDecimals),
        Single(206, 44174, 33, Show<A>, FourDecimals),
        Single(207, 44175, 34, Show<A>, FourDecimals),
        Single(208, 44176, 35, Show<A>),
        Single(209, 44177, 36, Show<A>, Fraction),
        Single(210, 44178, 37, Show<A>, ImpliedFraction),
        Single(211, 44179, 38, Show<A>, ImpliedFraction),
        Single(212, 44180, 39, Show<A>, FourDecimals),
        Single(213, 44181, 40, Show<A>, FourDecimals),
        Single(214, 44232, 23, Show<Times<A, -1>>),
        Positions(215, 44233, 64, 43370, 0),
        Positions(216, 44234, 65, 43373, 0),
        Positions(217, 44235, 66, 43376, 0),
        Single(218, 44243, 75, Show<A>),
        Positions(219, 44244, 76, 44264),
        Positions(220, 44245, 79, 44267),
        Positions(221, 44246, 81, 44270),
        Positions(222, 44247, 77, 44273),
        Positions(223, 44248, 80, 44276),
        Positions(224, 44249, 82, 44279),
        Largest(225, 44250, 64, Show<A>),
        Largest(226, 44252, 64, Show<B>),
        Largest(227, 44251, 78, Show<A>),
        Largest(228, 44253, 78, Show<B>),
        Largest(229, 44254, 64, Show<C>),
        Largest(230, 44256, 64, Show<D>),
        Largest(231, 44255, 78, Show<C>),
        Largest(232, 44257, 78, Show<D>),
        WithBars(Largest(233, 44258, 64, ShowBalance<C, D>), { 44254, 44256, 43395 }, NetBars),
        WithBars(Largest(234, 44259, 78, ShowBalance<C, D>), { 44255, 44257, 43396 }, NetBars),
        WithBars(Largest(235, 44260, 64, ShowBalance<A, B>), { 44250, 44252, 43397 }, NetBars),
        WithBars(Largest(236, 44261, 78, ShowBalance<A, B>), { 44251, 44253, 43398 }, NetBars),
    };
}

}

std::vector<IndicatorSpec> MakeSeriesSpecs()
{
    std::vector<IndicatorSpec> specs;
    // The groups are joined in this order, which is also the order of the resulting table. Each
    // call returns a temporary list, so its specifications can be moved instead of copied.
    for (auto make : { MakeSymbolSpecs, MakeOrderFlowSpecs, MakeMarketSpecs, MakeContractSpecs })
        std::ranges::move(make(), std::back_inserter(specs));
    return specs;
}
