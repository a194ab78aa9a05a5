/*
 * Makes up the figures that accompany the bars of a symbol, up to four numbers a record.
 * ReadSeries asks HasSeries whether the kind suits the symbol and frequency, finds its row in
 * Kinds, reads the bars, lets Choose cut them to the query and hands them one by one, as Periods,
 * to the row's function. The figures come from the bar, the world's prices and hashes of an owner,
 * a stream number and the day. Kinds that must agree therefore need the same owner, through their
 * family, and the same stream numbers.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/World.h"
#include "libs/market/Pricing.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <climits>

// Figures beside the prices, one record for each bar. Where another window shows the same figure from the quote, both
// use one source and unit; the others follow the bar's volume and change, with the habits of their kind.
namespace market {
namespace {

using Values = std::array<double, 4>;

// One bar of a symbol, as a series sees it.
struct Period {
    const World& world;
    const Symbol& symbol;
    const Bar& bar;
    int kind;
    uint64_t owner; // whose random numbers the series uses
    int firstDay, lastDay;
    double change; // of the close, a fraction

    const Instrument& GetInstrument() const { return world.InstrumentAt(symbol.number); }
    // At least 100, so that the functions below can divide by it.
    double Usual() const { return std::max(100., world.prices.UsualVolumeOn(symbol.number, lastDay)); }
    double Price(double scaled) const { return scaled / std::pow(10., symbol.decimals); }
    bool IsIndex() const { return GetInstrument().model == Model::Index; }
    // Indexes count money, in units of 10,000.
    double Lots() const { return IsIndex() ? bar.volume * LotsPerMoney : bar.volume; }

    double Random(int stream) const { return Unit(Hash(owner, stream, lastDay, bar.time)); }
    double Around(double middle, double spread, int stream) const
    {
        // With a middle of 100, a spread of 0.2 and a Random of 0.75 this is 100 * (1 + 0.2 * 0.5)
        // = 110.
        return middle * (1 + spread * (2 * Random(stream) - 1));
    }
    // About 1, changing slowly.
    double Drift(int stream, int day) const
    {
        // The seed leaves the day out, so that the slow parts run on from one day to the next.
        // Only the last part, the smallest, is drawn for each day by itself.
        uint64_t seed = Hash(owner, stream);
        return 1 + SlowNoise(seed, day, 60) * 0.12 + SlowNoise(seed + 1, day, 7) * 0.015
            + Normal(Hash(seed, day)) * 0.003;
    }
    // What stands at the end of the bar. The 1 keeps a small size from giving zero, as Margin
    // divides by a level.
    double Level(double size, int stream) const { return std::floor(size * Drift(stream, lastDay)) + 1; }
    double LevelChange(double size, int stream) const
    {
        // Measured from the day before the bar, so that the changes of successive bars add up. A
        // size of 1000 whose drift goes from 1.02 to 1.05 has levels of 1021 and 1051 and a change
        // of 30.
        return std::floor(size * Drift(stream, lastDay)) - std::floor(size * Drift(stream, firstDay - 1));
    }
    double Flow(double share, int stream) const { return std::floor(Around(bar.volume * share, 0.25, stream)); }
    // The buyers' part of whatever is shared: more when the price rose.
    double Mood(double reach, int stream) const
    {
        // Lies between -1 and 1, and is 0 without a change; the second term keeps the divisor
        // above zero. A rise of 0.8% in one day gives 0.008 / 0.016 = 0.5, but over four days
        // 0.008 / 0.024, a third.
        double lean = change / (std::abs(change) + 0.008 * std::sqrt(lastDay - firstDay + 1.));
        return 0.5 + reach * (lean + 0.3 * (Random(stream) - 0.5));
    }
    Values Split(double whole, double reach, int stream) const
    {
        // The second part is what remains, so the two add up exactly: 1000.7 at a mood of 0.6
        // gives 600 and 400. A negative reach favours the second part when the price rises. With
        // Random between 0 and 1, a reach up to 0.43 keeps both parts from going below zero.
        double bought = std::floor(whole * Mood(reach, stream));
        return { bought, std::floor(whole) - bought };
    }

    static constexpr double LotsPerMoney = 0.1;
};

double Hundredths(double value)
{
    return std::round(value * 100) / 100;
}

// ---- Who holds and trades a stock

Values Margin(const Period& p)
{
    double bought = p.Level(p.Usual(), 0), sold = p.Level(p.Usual() * 0.06, 1);
    return { bought, sold, Hundredths(100 * sold / bought), std::floor(p.Around(p.Lots() * 0.3, 0.25, 2)) };
}

// Foreigners, trusts, dealers, and the three together. Of the whole market there is only the net buying.
Values Holdings(const Period& p)
{
    constexpr double Sizes[] = { 9, 2, 1.5 }, Issued = 30; // in usual days' volumes
    double held = 0, net = 0;
    // Kinds 2, 3 and 4 take one group each, and kind 5 takes all three. As the four share a family
    // and the stream is the group's number, the amounts of kind 5 are the sums of the others'.
    for (int group = 0; group < 3; ++group) {
        if (p.kind != 2 + group && p.kind != 5)
            continue;
        held += p.Level(p.Usual() * Sizes[group], group);
        net += p.LevelChange(p.Usual() * Sizes[group], group);
    }
    return { p.symbol.type == TypeMarketIndex ? net : held, net, Hundredths(100 * held / (p.Usual() * Issued)) };
}

template <int Size> Values NetAndTotal(const Period& p)
{
    // Taking off the size without its drift leaves a running total around zero, which can be
    // negative and moves by the net from bar to bar.
    return { p.LevelChange(p.Usual() * Size, 0), p.Level(p.Usual() * Size, 0) - std::floor(p.Usual() * Size) };
}

Values MajorPlayers(const Period& p)
{
    double net = p.LevelChange(p.Usual() * 6, 0), both = p.Flow(0.3, 1);
    // The larger side gets the net on top, so that the two differ by exactly the net: -30 with 300
    // in common gives 300 and 330.
    return { net, both + std::max(net, 0.), both + std::max(-net, 0.), p.Level(p.Usual() * 6, 0) };
}

Values ThreeGroups(const Period& p)
{
    double retail = p.Flow(0.45, 0), real = p.Flow(0.2, 1);
    // The last group takes the rest, so the three add up to the volume. The first two reach at
    // most 0.5625 and 0.25 of it, which keeps the rest from going negative.
    return { retail, real, std::floor(p.bar.volume) - retail - real };
}

Values Filings(const Period& p)
{
    double companies = std::floor(p.Around(6, 0.9, 0)) * (p.lastDay - p.firstDay + 1) + 1;
    return { companies, std::floor(companies * p.Around(1.6, 0.3, 1)), std::floor(companies * p.Around(4000, 0.7, 2)) };
}

// It is reported once a month, in units of 10,000.
Values Revenue(const Period& p)
{
    // The division drops the day from the date and the 1 puts the first of the month in its place,
    // so the drift is the same for all bars that end in one month.
    int month = TradingDayNumber(TradingDate(p.lastDay) / 100 * 100 + 1);
    return { std::floor(p.Usual() * p.Price(p.GetInstrument().basePrice) * 0.8 * p.Drift(0, month)) };
}

// ---- Orders and trades

Values InOutVolume(const Period& p)
{
    auto sides = p.Split(p.bar.volume, 0.2, 0);
    // Split gives the buyers' part first; here it comes second.
    return { sides[1], sides[0] };
}

double TradeSize(const Period& p, int stream)
{
    return Hundredths(p.Around(p.IsIndex() ? 3.2 : std::max(1., std::sqrt(p.Usual()) / 40), 0.15, stream));
}

Values Orders(const Period& p)
{
    auto sides = p.Split(p.Lots() * 4.1, 0.1, 0);
    return { sides[0], sides[1], std::floor(p.Lots()) };
}

Values Turnover(const Period& p)
{
    bool hasMultiplier = p.symbol.type != TypeStock && p.symbol.type != TypeGeneralStock && p.symbol.ratio > 0;
    double size = hasMultiplier ? p.symbol.ratio : std::max(1, p.symbol.unitShares);
    // An index's volume is money already, so no price enters. Otherwise the middle of high and low
    // stands for the average price, summed as doubles so that it can't overflow.
    return { p.IsIndex() ? p.bar.volume * 10000 : p.bar.volume * p.Price((double(p.bar.high) + p.bar.low) / 2) * size };
}

// ---- The issues of an index

double CountIssues(const Period& p)
{
    constexpr double OfMarket = 900, OfIndustry = 40;
    return p.symbol.type == TypeMarketIndex ? OfMarket : OfIndustry;
}

// Those that rose and fell, then their money.
Values Issues(const Period& p)
{
    // The counts and the money have separate splits that follow the same price change. Kinds 17,
    // 19 and 60 share a family and so get the same ones.
    auto issues = p.Split(CountIssues(p) * p.Around(0.88, 0.05, 0), 0.36, 1),
         money = p.Split(p.bar.volume * 0.92, 0.4, 2);
    return { issues[0], issues[1], money[0], money[1] };
}

Values IssuesMoney(const Period& p)
{
    auto values = Issues(p);
    return { values[2], values[3] };
}

Values ShareOfMarket(const Period& p)
{
    double usual = p.Usual() / p.world.InstrumentAt(p.world.universe.marketIndex).volume;
    return { p.symbol.type == TypeMarketIndex ? 1 : std::min(p.Around(usual, 0.08, 0) * p.Drift(0, p.lastDay), 0.9) };
}

Values Strength(const Period& p)
{
    auto& prices = p.world.prices;
    auto market = p.world.universe.marketIndex;
    double marketChange
        = prices.BarOn(market, p.lastDay).LastPrice() / double(prices.BarOn(market, p.firstDay).reference) - 1;
    return { Hundredths(100 * (p.change - marketChange)), Hundredths(100 * p.change) };
}

// ---- Contracts

double UnderlyingPrice(const Period& p)
{
    // The divisor is fixed and suits prices with two decimals. The contract must have an
    // underlying; kind 23 checks that before it calls this.
    return p.world.prices.BarOn(p.GetInstrument().underlying, p.lastDay).LastPrice() / 100.;
}

Values Volatility(const Period& p)
{
    return { p.world.prices.VolatilityOf(p.symbol.number, p.lastDay) };
}

// Volatilities and probabilities are fractions.
Values OptionValue(const Period& p)
{
    OptionTerms terms { UnderlyingPrice(p), p.Price(p.symbol.strike),
        p.world.prices.YearsToExpiry(p.symbol.number, p.lastDay), Volatility(p)[0], Prices::InterestRate,
        p.symbol.right == 'C' };
    double price = p.Price(p.bar.close);
    // What exercising would bring now, never below zero. Kind 24 shows it and kind 28 the
    // remainder of the price: with a close of 12 and an inner value of 10, that is 2.
    double inner = std::max(0., terms.isCall ? terms.spot - terms.strike : terms.strike - terms.spot);
    if (p.kind == 24 || p.kind == 28)
        return { p.kind == 24 ? inner : price - inner };
    // Kinds 37 and 38 solve for the volatility from the close instead of taking the world's. A
    // result of zero or less is handed back for either kind and isn't priced.
    if (p.kind >= 37) {
        terms.volatility = ImpliedVolatility(terms, price);
        return { p.kind == 37 || terms.volatility <= 0 ? terms.volatility : PriceOption(terms).exerciseProbability };
    }
    // Kinds 30 to 36 pick from this list by position, so its order is tied to the kind numbers: 33
    // takes index 3, vega.
    auto values = PriceOption(terms);
    return { std::array { values.delta, values.gamma, values.theta, values.vega, values.rho, values.price,
        values.exerciseProbability }[p.kind - 30] };
}

// Of the option's strike.
Values PutCallRatio(const Period& p)
{
    auto [call, put] = p.world.CallAndPutOf(p.symbol);
    // There is no ratio without a put, nor, below, when the calls count zero. Both counts are
    // those of the last day, even for a bar of several days.
    if (put == NoSymbol)
        return { NoNumber };
    auto count = [&](SymbolNo number) {
        return double(
            p.kind == 39 ? p.world.prices.BarOn(number, p.lastDay).volume : OpenInterestOf(p.world, number, p.lastDay));
    };
    return { count(call) > 0 ? count(put) / count(call) : NoNumber };
}

// Bought and sold by foreigners (1), trusts (2) and dealers (4): traded, or left open.
template <int Groups, bool IsOpen> Values Positions(const Period& p)
{
    constexpr double Shares[] = { 0.25, 0.05, 0.12 };
    Values values {};
    // Streams 0 and 1 are the first group's two sides, 2 and 3 the second's, 4 and 5 the third's;
    // with Groups 4, only the last pair counts. Streams keep their numbers whatever is chosen, so
    // the single groups of a family add up to the kind with all three.
    for (int stream = 0; stream < 6; ++stream) {
        double share = Shares[stream / 2];
        if (Groups >> stream / 2 & 1)
            values[stream % 2] += IsOpen ? p.Level(p.Usual() * share, stream) : p.Flow(share, stream);
    }
    return values;
}

// Bought and sold by the ten largest traders, then by the five largest.
template <int Percent> Values LargestTraders(const Period& p)
{
    // The ten are the five plus a further part, so they can't come out below them.
    double size = p.Usual() * Percent / 100, bought = p.Level(size * 0.7, 0), sold = p.Level(size * 0.7, 1);
    return { bought + p.Level(size * 0.3, 2), sold + p.Level(size * 0.3, 3), bought, sold };
}

// ---- What doesn't depend on the symbol

// Economic figures are mostly rates, the futures those of indexes.
Values ItemValue(const Period& p)
{
    double size = p.kind == 41 ? 1.5 : p.kind == 58 ? 8000 : 40;
    return { Hundredths(size * (1 + 4 * Unit(p.owner)) * p.Drift(0, p.lastDay)) };
}

Values BarPrices(const Period& p)
{
    return { p.Price(p.bar.close), p.Price(p.bar.open), p.Price(p.bar.high), p.Price(p.bar.low) };
}

enum Types : uint16_t {
    Stocks = 1,
    Indexes = 2,
    Futures = 4,
    Options = 8,
    General = 16,
    Contracts = Futures | Options,
    Everything = 0xffff
};
enum Source : uint8_t {
    Report, // comes after the close, and is missing now and then
    Days,
    Minutes, // too, the running one among them
};

struct SeriesKind {
    int kind;
    uint16_t types;
    Source source;
    Values (*read)(const Period&);
    int family = kind; // kinds that share their random numbers, so that they add up
};

using P = const Period&;
constexpr int ComparedSymbol = 27;

// The readers above test some of these kind numbers, so the two must change together. A family in
// the last column repeats another row's random numbers: 61 calls Margin under family 1 and so
// starts from the same bought amount as kind 1.
constexpr SeriesKind Kinds[] = {
    { 1, Stocks | Indexes, Report, Margin },
    { 2, Stocks | Indexes, Report, Holdings },
    { 3, Stocks | Indexes, Report, Holdings, 2 },
    { 4, Stocks | Indexes, Report, Holdings, 2 },
    { 5, Stocks | Indexes, Report, Holdings, 2 },
    { 6, Stocks | Indexes, Report, [](P p) { return Values { p.Mood(0.15, 0) * 0.7, (1 - p.Mood(0.15, 1)) * 0.7 }; } },
    { 7, Stocks | Indexes, Report, Filings },
    { 8, Indexes, Days,
        [](P p) {
            return Values { p.Price(p.bar.close) * 30, 200000. + 20 * (p.lastDay - p.world.prices.OriginDay()) };
        } },
    { 9, Stocks, Report, MajorPlayers },
    { 10, Stocks, Days, Revenue },
    { 11, Stocks | Indexes | Contracts, Minutes, InOutVolume },
    { 12, Stocks | Contracts, Minutes, [](P p) { return Values { TradeSize(p, 0), TradeSize(p, 1) }; } },
    { 13, Indexes | Futures, Days,
        [](P p) {
            return p.Split(p.IsIndex() ? p.Lots() / (p.lastDay - p.firstDay + 1) * 0.1 : p.Around(84, 0.2, 1), 0.1, 0);
        } },
    { 14, Indexes | Contracts, Days, Orders },
    { 15, Indexes | Contracts, Days, [](P p) { return Values { TradeSize(p, 0) * 0.75, TradeSize(p, 1) * 0.75 }; } },
    { 16, Indexes | Contracts, Days, [](P p) { return Values { TradeSize(p, 0) }; } },
    { 17, Indexes, Days, Issues },
    { 18, Indexes, Days, [](P p) { return p.Split(CountIssues(p) * p.Around(0.025, 0.6, 0), 0.4, 1); } },
    { 19, Indexes, Days, IssuesMoney, 17 },
    { 20, Indexes, Days, ShareOfMarket },
    { 21, Stocks | Indexes, Report,
        [](P p) { return Values { Hundredths(p.Mood(0.2, 0) * 120), Hundredths((1 - p.Mood(0.2, 1)) * 120) }; } },
    { 22, Contracts, Days, [](P p) { return Values { double(OpenInterestOf(p.world, p.symbol.number, p.lastDay)) }; } },
    { 23, Futures, Days,
        [](P p) {
            return Values { p.GetInstrument().underlying == NoSymbol ? NoNumber
                                                                     : UnderlyingPrice(p) - p.Price(p.bar.close) };
        } },
    { 24, Options, Days, OptionValue },
    { 25, Indexes, Report,
        [](P p) {
            return Values { Hundredths(p.Around(28, 0.1, 0) * p.Drift(0, p.lastDay)),
                Hundredths(p.Around(28, 0.1, 1) * p.Drift(1, p.lastDay)) };
        } },
    { 26, Stocks | Indexes, Days, Strength },
    { ComparedSymbol, Everything, Minutes, BarPrices },
    { 28, Options, Days, OptionValue },
    { 29, Contracts | Indexes, Days, Volatility },
    { 30, Options, Days, OptionValue },
    { 31, Options, Days, OptionValue },
    { 32, Options, Days, OptionValue },
    { 33, Options, Days, OptionValue },
    { 34, Options, Days, OptionValue },
    { 35, Options, Days, OptionValue },
    { 36, Options, Days, OptionValue },
    { 37, Options, Days, OptionValue },
    { 38, Options, Days, OptionValue },
    { 39, Options, Days, PutCallRatio },
    { 40, Options, Days, PutCallRatio },
    { 41, Everything, Days, ItemValue },
    { 57, Everything, Days, ItemValue },
    { 58, Everything, Days, ItemValue },
    { 59, Everything, Minutes, Turnover },
    { 60, Indexes, Days, Issues, 17 },
    { 61, Stocks, Report, [](P p) { return Values { Hundredths(Margin(p)[0] / p.Usual() * 18) }; }, 1 },
    { 62, Stocks, Report, [](P p) { return p.Split(p.Around(std::sqrt(p.Usual()) * 6, 0.2, 0), -0.2, 1); } },
    { 63, Everything, Days, ItemValue },
    { 64, Contracts, Report, LargestTraders<45> },
    { 65, Contracts, Report, Positions<7, false> },
    { 66, Contracts, Report, Positions<7, true> },
    { 67, Stocks, Report,
        [](P p) {
            return Values { Hundredths(p.Mood(0.3, 0) * 50), Hundredths((1 - p.Mood(0.3, 1)) * 50),
                Hundredths(p.Around(45, 0.2, 2)) };
        } },
    { 68, Stocks, Report, [](P p) { return p.Split(p.Around(std::sqrt(p.Usual()) * 6, 0.2, 0), -0.2, 1); }, 62 },
    { 69, Stocks, Report, NetAndTotal<5> },
    { 70, Stocks, Report, NetAndTotal<2> },
    { 71, Stocks, Report, NetAndTotal<4> },
    { 72, Stocks, Report, ThreeGroups },
    { 73, Stocks, Report, ThreeGroups },
    { 74, Stocks, Report,
        [](P p) {
            return Values { p.Price(p.bar.close) * (0.97 + 0.2 * (p.Drift(0, p.lastDay) - 1))
                / std::max(1, p.symbol.unitShares) };
        } },
    { 75, Everything, Days,
        [](P p) { return Values { 100 * p.world.prices.VolatilityOf(p.world.universe.marketIndex, p.lastDay) }; } },
    { 76, Contracts, Report, Positions<1, false>, 65 },
    { 77, Contracts, Report, Positions<1, true>, 66 },
    { 78, Contracts, Report, LargestTraders<36>, 64 },
    { 79, Contracts, Report, Positions<2, false>, 65 },
    { 80, Contracts, Report, Positions<2, true>, 66 },
    { 81, Contracts, Report, Positions<4, false>, 65 },
    { 82, Contracts, Report, Positions<4, true>, 66 },
};

// Types without a case, the series and spots of options among them, fall under General and get
// only the rows open to Everything.
uint16_t GroupOf(const Symbol& symbol)
{
    switch (symbol.type) {
    case TypeStock:
    case TypeEmergingStock:
        return Stocks;
    case TypeMarketIndex:
    case TypeSectorIndex:
    case TypeSubIndustryIndex:
    case TypeEmergingIndex:
        return Indexes;
    case TypeFutures:
    case TypeForeignIndexFutures:
    case TypeGeneralFutures:
        return Futures;
    case TypeOption:
        return Options;
    default:
        return General;
    }
}

const SeriesKind* FindKind(int kind)
{
    auto found = std::ranges::find(Kinds, kind, &SeriesKind::kind);
    return found == std::end(Kinds) ? nullptr : &*found;
}

bool IsDaily(int frequency)
{
    return frequency >= 8 && frequency <= 16;
}

// Items belong to their code, not to the symbol; positions to a product.
uint64_t OwnerOf(const World& world, const Symbol& symbol, int family, std::string_view parameter)
{
    if (parameter.empty())
        return world.Seed(600, family, symbol.number);
    uint64_t hash = world.Seed(601, family);
    for (char c : parameter)
        hash = Hash(hash, c);
    return hash;
}

int LastDateOf(const Bar& bar)
{
    return bar.lastDate ? bar.lastDate : bar.date;
}

// The part of the bars that the query asks for.
std::span<const Bar> Choose(std::span<const Bar> bars, const SeriesQuery& query)
{
    // Without a date the newest bars are taken, whatever the direction. The searches need the bars
    // in order of their last dates. Reading forward from a midweek date includes that week's bar;
    // reading backward leaves it out.
    bool isForward = !query.isBackward && query.date > 0;
    if (isForward)
        bars = { std::ranges::lower_bound(bars, query.date, {}, LastDateOf), bars.end() };
    else if (query.date > 0)
        bars = { bars.begin(), std::ranges::upper_bound(bars, query.date, {}, LastDateOf) };
    // A negative count becomes 0 before the cast, which would otherwise turn it into a huge
    // number.
    size_t count = std::min(bars.size(), size_t(std::max(query.count, 0)));
    return isForward ? bars.first(count) : bars.last(count);
}

}

bool HasSeries(const Symbol& symbol, int kind, int frequency)
{
    constexpr int Ticks = 1;
    auto* found = FindKind(kind);
    // Daily and longer frequencies are open to all kinds, shorter ones only to those marked
    // Minutes, and ticks to none.
    return found && symbol.type > 0 && (found->types & GroupOf(symbol))
        && (IsDaily(frequency) || (found->source == Minutes && frequency != Ticks));
}

std::vector<SeriesRecord> ReadSeries(const World& world, SymbolNo number, const SeriesQuery& query, Moment moment)
{
    if (!HasSeries(world.SymbolAt(number), query.kind, query.frequency))
        return {};
    auto& kind = *FindKind(query.kind);
    // The parameter names the symbol to compare with, up to the first comma or its end. HasSeries
    // has judged the symbol asked for; from here on the other one is read.
    if (kind.kind == ComparedSymbol)
        number = world.universe.Find(std::string_view(query.parameter).substr(0, query.parameter.find(',')));
    if (number == NoSymbol || (kind.read == ItemValue && query.parameter.empty()))
        return {};
    // Daily bars are read in full and cut by Choose afterwards, so that the bar before the first
    // chosen one is there to measure the change from.
    BarQuery barQuery {
        .frequency = query.frequency, .count = INT_MAX - 1, .hasRunningPeriod = kind.kind == ComparedSymbol
    };
    if (!IsDaily(query.frequency))
        barQuery = { query.frequency, query.date, query.isBackward ? 240000 : 0, 0, query.count, query.isBackward, true,
            true };
    auto bars = ReadBars(world, number, barQuery, moment);

    auto& symbol = world.SymbolAt(number);
    uint64_t owner = OwnerOf(world, symbol, kind.family, query.parameter);
    std::vector<SeriesRecord> records;
    for (auto& bar : Choose(bars, query)) {
        int lastDay = TradingDayNumber(LastDateOf(bar));
        // About one day in 61 is missing, the same one for all kinds with this owner, so there can
        // be fewer records than the count. Bars with a last date are never left out.
        if (kind.source == Report && !bar.lastDate && Hash(owner, 9, lastDay) % 61 == 0)
            continue;
        // Choose returns a view into bars, so the bar before a chosen one can be reached even when
        // it wasn't chosen. The first bar read and bars with a time are measured from their own
        // open. A price of 0 before gives a change of 0.
        double before = bar.time || &bar == bars.data() ? bar.open : (&bar - 1)->close;
        Period period { world, symbol, bar, kind.kind, owner, TradingDayNumber(bar.date), lastDay,
            before > 0 ? bar.close / before - 1 : 0 };
        records.push_back({ LastDateOf(bar), kind.read(period), bar.time });
    }
    return records;
}

}
