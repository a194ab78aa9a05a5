/*
 * Makes up to four numbers for each trading day, computed from seeds, price history and option
 * terms rather than stored. HasSeries looks the kind up in a table and checks it against the
 * symbol's type and the frequency; ReadSeries relies on that check and then walks the days forward
 * or backward. For each day it either works out a special kind from bars, volatility or option
 * values, or fills the columns through ValueOf. An owner hash ties the noise to a symbol or a
 * parameter, so a repeated request finds the same numbers.
 */
#include "libs/market/Calendar.h"
#include "libs/market/Pricing.h"
#include "libs/market/World.h"

#include <algorithm>

// Daily figures beside the prices. Where another window shows the same figure from the quote, both use one source; the
// others follow the day's volume, with the habits of their kind.
namespace market {
namespace {

enum class Column : uint8_t {
    None,
    Level, // a holding that changes slowly, in parts of the usual volume
    Flow, // a part of the day's volume
    Net, // bought less sold
    Percent,
    Fraction,
    Running, // sum of what was bought less sold
};

// One bit each, so that a kind can name several groups. A symbol in General matches only the kinds
// marked Everything.
enum Types : uint16_t { Stocks = 1, Indexes = 2, Futures = 4, Options = 8, General = 16, Everything = 0xffff };

// The columns become values 0 to 3 of a record in this order; those left out are None and come out
// as NoNumber. One scale serves all columns of the kind, but Net and Running do not use it.
struct SeriesKind {
    int kind;
    uint16_t types;
    std::array<Column, 4> columns;
    double scale = 1;
};

using enum Column;

// Kinds with None as their only column are worked out in the switch of ReadSeries. They still need
// a row here, because HasSeries refuses a kind that is not in the table.
constexpr SeriesKind Kinds[] = {
    { 1, Stocks | Indexes, { Level, Level, Percent, Flow } },
    { 2, Stocks | Indexes, { Level, Net, Percent }, 9 },
    { 3, Stocks | Indexes, { Level, Net, Percent }, 2 },
    { 4, Stocks | Indexes, { Level, Net, Percent }, 1.5 },
    { 5, Stocks | Indexes, { Level, Net, Percent }, 12 },
    { 6, Stocks, { Fraction, Fraction, Fraction } },
    { 7, Stocks, { Flow, Flow, Flow }, 0.02 },
    { 8, Indexes, { Percent, Percent } },
    { 9, Stocks, { Level, Net, Percent, Net }, 6 },
    { 10, Stocks, { Level }, 30 },
    { 11, Stocks | Indexes | Futures | Options, { Flow, Flow }, 0.5 },
    { 12, Stocks | Indexes | Futures, { Flow, Flow }, 0.01 },
    { 13, Stocks, { Flow, Flow }, 0.05 },
    { 14, Indexes | Futures | Options, { Flow, Flow, Flow }, 1.6 },
    { 15, Indexes | Futures, { Flow, Flow }, 0.002 },
    { 16, Indexes | Futures, { Flow }, 0.001 },
    { 17, Indexes, { Fraction, Fraction }, 900 },
    { 18, Indexes, { Fraction, Fraction }, 20 },
    { 19, Indexes, { Flow, Flow }, 0.5 },
    { 20, Indexes, { Fraction } },
    { 21, Indexes | Stocks, { Percent, Percent } },
    { 22, Futures | Options, { None } },
    { 23, Futures, { None } },
    { 24, Indexes, { Percent } },
    { 25, Indexes | Futures, { Flow, Flow }, 0.3 },
    { 26, Stocks | Indexes, { Percent, Percent } },
    { 27, Everything, { None } },
    { 28, Options, { None } },
    { 29, Options | Futures | Indexes, { None } },
    { 30, Options, { None } },
    { 31, Options, { None } },
    { 32, Options, { None } },
    { 33, Options, { None } },
    { 34, Options, { None } },
    { 35, Options, { None } },
    { 36, Options, { None } },
    { 37, Options, { None } },
    { 38, Options, { None } },
    { 39, Options | Futures, { Percent }, 2 },
    { 40, Options | Futures, { Percent }, 2 },
    { 41, Everything, { Level } },
    { 57, Everything, { Level } },
    { 58, Everything, { Level } },
    { 59, Everything, { None } },
    { 60, Indexes, { Fraction, Fraction, Flow, Flow }, 1 },
    { 61, Stocks, { Percent } },
    { 62, Stocks, { Flow, Flow }, 0.4 },
    { 63, Everything, { Level } },
    { 64, Futures | Options, { Flow, Flow, Flow, Flow }, 0.4 },
    { 65, Futures | Options, { Flow, Flow }, 0.4 },
    { 66, Futures | Options, { Level, Level }, 0.5 },
    { 67, Stocks, { Flow, Flow, Percent }, 0.3 },
    { 68, Stocks, { Percent, Percent } },
    { 69, Stocks, { Net, Running } },
    { 70, Stocks, { Net, Running } },
    { 71, Stocks, { Net, Running } },
    { 72, Stocks, { Flow, Flow }, 0.5 },
    { 73, Stocks, { Flow, Flow }, 0.4 },
    { 74, Stocks, { None } },
    { 75, Everything, { None } },
    { 76, Futures | Options, { Flow, Flow }, 0.25 },
    { 77, Futures | Options, { Level, Level }, 0.3 },
    { 78, Futures | Options, { Flow, Flow, Flow, Flow }, 0.25 },
    { 79, Futures | Options, { Flow, Flow }, 0.05 },
    { 80, Futures | Options, { Level, Level }, 0.05 },
    { 81, Futures | Options, { Flow, Flow }, 0.2 },
    { 82, Futures | Options, { Level, Level }, 0.2 },
};

uint16_t GroupOf(const Symbol& symbol)
{
    switch (symbol.type) {
    case 1:
    case 12:
        return Stocks;
    case 2:
    case 3:
    case 4:
    case 11:
        return Indexes;
    case 6:
    case 13:
    case 18:
        return Futures;
    case 9:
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

// Kinds 41, 57, 58 and 63 belong to an item, not to the symbol; those of positions to a product.
uint64_t OwnerOf(const World& world, const Symbol& symbol, const SeriesQuery& query)
{
    if (query.parameter.empty())
        return world.Seed(600, query.kind, symbol.number);
    // The symbol's number stays out of this hash, so two symbols that ask with the same parameter
    // share one owner.
    uint64_t hash = world.Seed(601, query.kind);
    for (char c : query.parameter)
        hash = Hash(hash, c);
    return hash;
}

// Index gives each column noise of its own, and day is an input of the noise, so one day can be
// computed without those before it. Running too is drawn directly for the day and needs no earlier
// records.
double ValueOf(Column column, double scale, double usual, double volume, uint64_t owner, int day, int index)
{
    uint64_t seed = Hash(owner, index);
    // Stays within about 0.62 either way: a wave of 40 days with a smaller one of 7 days on top.
    double slow = SlowNoise(seed, day, 40) * 0.3 + SlowNoise(seed + 1, day, 7) * 0.06;
    switch (column) {
    case Level:
        // With usual 1000, scale 0.5 and slow 0.2 this gives 601. The added 1 keeps a small
        // holding from being rounded down to zero.
        return std::floor(usual * scale * (1 + slow) + 1);
    case Flow:
        // Between 0.7 and 1.2 of the scaled volume: volume 1000, scale 0.5 and a unit of 0.4 give
        // 450.
        return std::floor(volume * scale * (0.7 + 0.5 * Unit(Hash(seed, day))));
    case Net:
        return std::floor(volume * 0.12 * (SlowNoise(seed, day, 6) + 0.6 * Normal(Hash(seed, day))));
    case Running:
        return std::floor(usual * 4 * SlowNoise(seed, day, 50) + usual * SlowNoise(seed + 1, day, 9));
    case Percent:
        return std::floor(std::clamp(35 + 60 * slow + 2 * Normal(Hash(seed, day)), 0., 100.) * 100) / 100 * scale;
    case Fraction:
        // A scale above 1 turns the fraction into a whole count out of that many, 405 of 900 at
        // 0.45; otherwise the fraction itself is returned.
        return scale > 1 ? std::floor(scale * std::clamp(0.45 + slow + 0.08 * Normal(Hash(seed, day)), 0.02, 0.95))
                         : std::clamp(0.45 + slow + 0.08 * Normal(Hash(seed, day)), 0.02, 0.95);
    default:
        return NoNumber;
    }
}

double OptionValue(const World& world, const Symbol& symbol, const SeriesQuery& query, int day, const DayBar& bar)
{
    auto underlying = world.InstrumentAt(symbol.number).underlying;
    double volatility = world.prices.VolatilityOf(underlying == NoSymbol ? symbol.number : underlying, day);
    // Kind 29 is open to futures and indexes as well, so it returns before the terms of an option
    // are read.
    if (query.kind == 29)
        return volatility * 100;
    // Prices are stored in hundredths, while the pricing functions get whole units, as does the
    // strike below.
    double spot = world.prices.BarOn(underlying, day).LastPrice() / 100., price = bar.LastPrice() / 100.;
    OptionTerms terms { spot, symbol.strike / 100., world.prices.YearsToExpiry(symbol.number, day), volatility,
        Prices::InterestRate, symbol.right == 'C' };
    auto values = PriceOption(terms);
    switch (query.kind) {
    case 28:
        // Time value: the price less what exercise would bring now, not below 0. A call at 7 with
        // spot 105 and strike 100 leaves 2.
        return std::max(0., price - std::max(0., terms.isCall ? spot - terms.strike : terms.strike - spot));
    case 30:
        return values.delta;
    case 31:
        return values.gamma;
    case 32:
        return values.theta;
    case 33:
        return values.vega;
    case 34:
        return values.rho;
    case 35:
        return values.price;
    case 36:
        return values.exerciseProbability * 100;
    case 37:
        return ImpliedVolatility(terms, price) * 100;
    default:
        // Kind 38 differs from 36 in its volatility: it takes the one implied by the option's
        // closing price instead of the underlying's. When there is none, ImpliedVolatility gives 0
        // and so does this.
        terms.volatility = ImpliedVolatility(terms, price);
        return terms.volatility > 0 ? PriceOption(terms).exerciseProbability * 100 : 0;
    }
}

}

// Frequencies 8 to 16 count as daily. Kinds 11 and 12 are accepted at any frequency, provided the
// symbol's group fits.
bool HasSeries(const Symbol& symbol, int kind, int frequency)
{
    auto* found = FindKind(kind);
    bool isDaily = frequency >= 8 && frequency <= 16;
    bool isMinuteToo = kind == 11 || kind == 12;
    return found && symbol.type > 0 && (found->types & GroupOf(symbol)) && (isDaily || isMinuteToo);
}

// Returns records in ascending order of date, at most query.count of them, and none for the day of
// the moment itself. The result is empty when HasSeries refuses the request or kind 27 names an
// unknown symbol.
std::vector<SeriesRecord> ReadSeries(const World& world, SymbolNo number, const SeriesQuery& query, Moment moment)
{
    auto& symbol = world.SymbolAt(number);
    if (!HasSeries(symbol, query.kind, query.frequency))
        return {};
    // FindKind cannot return null here, since HasSeries has already found the kind.
    auto& kind = *FindKind(query.kind);
    int today = world.DayAt(number, moment);
    SymbolNo other = number;
    if (query.kind == 27) {
        // The parameter may carry more after a comma; without a comma the whole text is the
        // symbol.
        other = world.universe.Find(std::string_view(query.parameter).substr(0, query.parameter.find(',')));
        if (other == NoSymbol)
            return {};
    }
    auto history = world.prices.HistoryBefore(other, today);
    uint64_t owner = OwnerOf(world, symbol, query);
    // The floor of 100 keeps holdings of a thinly traded symbol from shrinking to almost nothing.
    double usual = std::max(100.f, world.InstrumentAt(number).volume);
    auto record = [&](int day) {
        auto& bar = history->bars[day - history->firstDay];
        SeriesRecord made { TradingDate(day), { NoNumber, NoNumber, NoNumber, NoNumber } };
        auto& values = made.values;
        switch (query.kind) {
        case 22: {
            // Seeded by source rather than by symbol, so instruments with the same source have the
            // same share on a day.
            double share = 0.6 + 0.25 * SlowNoise(world.Seed(330, world.InstrumentAt(number).source), day, 8);
            values[0] = double(int32_t(world.InstrumentAt(number).volume * share) + 1);
            break;
        }
        case 23:
            values[0]
                = (bar.LastPrice() - world.prices.BarOn(world.InstrumentAt(number).underlying, day).LastPrice()) / 100.;
            break;
        case 27:
            values = { double(bar.close), double(bar.open), double(bar.high), double(bar.low) };
            break;
        case 59:
            // For types 2 and 3 the volume is taken as it is. For others it is multiplied by the
            // middle of high and low: the 200 both halves the sum and turns hundredths into units,
            // so volume 10 with 5100 and 4900 gives 500 before unitShares.
            values[0] = symbol.type == 2 || symbol.type == 3
                ? bar.volume
                : double(bar.volume) * (bar.high + bar.low) / 200 * symbol.unitShares;
            break;
        case 74:
            values[0] = bar.LastPrice() * (0.97 + 0.04 * SlowNoise(owner, day, 50)) / 100;
            break;
        case 75:
            values[0] = world.prices.VolatilityOf(world.universe.marketIndex, day) * 100;
            break;
        default:
            if (query.kind >= 28 && query.kind <= 38)
                values[0] = OptionValue(world, symbol, query, day, bar);
            else
                for (int i = 0; i < 4; ++i)
                    values[i] = ValueOf(kind.columns[i], kind.scale, usual, bar.volume, owner, day, i);
        }
        return made;
    };
    std::vector<SeriesRecord> records;
    // Ends at the day before today or at the last bar, whichever is earlier: 50 bars from day 100
    // with today at 130 end at 129, with today at 200 at 149.
    int oldest = history->firstDay, newest = std::min(today, oldest + int(history->bars.size())) - 1;
    int start = query.date > 0 ? TradingDayNumber(query.date) : newest;
    bool isBackward = query.isBackward || query.date <= 0;
    // A date without trading can yield a day before it; a forward read must not start earlier than
    // asked.
    if (!isBackward && TradingDate(start) < query.date)
        ++start;
    // Skipped days do not count towards query.count, so the walk goes on past them. The gaps
    // depend on owner and day alone and are therefore the same at every read.
    for (int day = isBackward ? std::min(start, newest) : std::max(start, oldest);
        day >= oldest && day <= newest && std::ssize(records) < query.count; day += isBackward ? -1 : 1)
        // Now and then a day's report is missing.
        if (history->bars[day - oldest].close && Hash(owner, 9, day) % 61 != 0)
            records.push_back(record(day));
    // A backward walk collects the newest day first.
    if (isBackward)
        std::ranges::reverse(records);
    return records;
}

}
