/*
 * Fills the data sets for market breadth, order totals, depth and option values. Each reader
 * chooses a layout of fields and gives ReadBeats a callback that fills a Quote for one time of
 * day. Taiwan indexes take their counts from the Breadth of the day; other symbols get figures
 * derived from their own trades or depth. ReadOrderStatistics passes Taiwan indexes and one symbol
 * type on to ReadBreadth, which guesses when there is no Breadth to read.
 */
#include "libs/market/Pricing.h"
#include "libs/market/SetReading.h"

namespace market {
namespace {

const SetLayout OrdersLayout { 47, 40, 41, 42, 43, 97, 98, 117, 118, 119, 351, 352, 353, 354 };
const SetLayout SidesLayout { 47, 54, 55 };
const SetLayout SideValuesLayout { 47, 14, 15 };
const SetLayout IssuesLayout { 47, 56, 57, 58, 59, 60 };
const SetLayout IssueValuesLayout { 47, 61, 62, 63, 64, 65 };
const SetLayout DepthLayout { 47, 72, 73, 74, 75 };
const SetLayout RecordsLayout { 47, 165, 166 };
const SetLayout GreeksLayout { 47, 137, 138, 139, 140, 142, 143, 144, 147, 148, 151 };
const SetLayout VolatilityLayout { 47, 141, 145 };
const SetLayout VolatilityIndexLayout { 47, 357 };

}

static const SetLayout& BreadthLayout(int set)
{
    switch (set) {
    case 4:
        return SidesLayout;
    case 5:
        return SideValuesLayout;
    case 6:
        return IssuesLayout;
    case 7:
        return IssueValuesLayout;
    case 26:
        return RecordsLayout;
    default:
        return OrdersLayout;
    }
}

// Markets whose issues we don't hold one by one: most of them go where the index goes.
static void FillGuessedBreadth(const Reading& r, int32_t millis, Quote& quote)
{
    // Before the first trade there is no price to guess from, and the quote stays as it came.
    int count = r.day.CountAt(millis);
    if (!count)
        return;
    double change = double(r.day.trades[count - 1].price) / r.day.bar.reference - 1;
    // An index up 1 percent gets 0.47 + 0.22 = 0.69 of its issues rising. The limits keep the
    // shares of rising and falling issues above zero even on extreme days.
    double up = std::clamp(0.47 + change * 22, 0.05, 0.9);
    int issues = 400 + 1600 * (r.symbol.type == 15), money = r.day.TotalOf(count);
    FillCounts(
        [&](Count what) -> int64_t {
            switch (what) {
            case Count::Up:
                return int64_t(issues * up);
            // The shares for up, down and unchanged add up to 1, so a change to one of them must
            // be balanced in the others. Truncation may still lose an issue or two.
            case Count::Down:
                return int64_t(issues * (0.94 - up));
            case Count::Unchanged:
                return int64_t(issues * 0.06);
            case Count::AtAsk:
                return int64_t(issues * (0.25 + up / 2));
            case Count::AtBid:
                // Taken as the remainder of the truncated number at the ask, so that both sides
                // together give exactly the number of issues.
                return issues - int64_t(issues * (0.25 + up / 2));
            case Count::UpValue:
            case Count::OuterValue:
                return int64_t(money * (0.1 + up * 0.8));
            case Count::DownValue:
            case Count::InnerValue:
                // This share and the one for rising issues add up to 0.96. With up at its limits
                // of 0.05 and 0.9 they run from 0.14 to 0.82, so neither turns negative.
                return int64_t(money * (0.86 - up * 0.8));
            case Count::Lots:
            case Count::BidVolume:
            case Count::AskVolume:
                return money / 3;
            case Count::Trades:
            case Count::BidOrders:
            case Count::AskOrders:
                return money / 60;
            default:
                return 0;
            }
        },
        quote);
}

void ReadBreadth(Reading& r)
{
    // 44 to 47 leave the warrants out: 46 as 4, 44 as 5, 45 as 6, 47 as 7.
    constexpr int plain[] = { 5, 6, 4, 7 };
    bool hasWarrants = r.set < 44;
    // From 44 on the set is used directly as an index, so only 44 to 47 may come here: 46 reads
    // plain[2] and is laid out as set 4.
    auto& layout = BreadthLayout(hasWarrants ? r.set : plain[r.set - 44]);
    if (!r.IsTaiwanIndex())
        return ReadBeats(r, layout, 5, [&](int32_t millis, Quote& quote) { FillGuessedBreadth(r, millis, quote); });
    auto breadth = r.world.BreadthOn(r.day.day);
    // The callback refers to local variables, so it must not be kept beyond this call. hasWarrants
    // makes the only difference between a set and its twin without warrants, since both share a
    // layout.
    ReadBeats(r, layout, 5, [&](int32_t millis, Quote& quote) {
        int bin = Breadth::BinAt(millis);
        FillCounts([&](Count count) { return breadth->Index(r.symbol, count, bin, hasWarrants); }, quote);
    });
}

void ReadMarketOrders(Reading& r)
{
    // Sector indexes and symbols other than Taiwan indexes get no beats at all.
    if (!r.IsTaiwanIndex() || r.symbol.sector)
        return;
    auto breadth = r.world.BreadthOn(r.day.day);
    ReadBeats(r, OrdersLayout, 60, [&](int32_t millis, Quote& quote) {
        int bin = Breadth::BinAt(millis);
        constexpr std::pair<int, IssueClass> classes[] = { { 34, IssueClass::Funds }, { 35, IssueClass::Stocks },
            { 36, IssueClass::CallWarrants }, { 37, IssueClass::PutWarrants }, { 63, IssueClass::Innovation } };
        // Set 33 is the whole market: its counts come ready from Market, but its three averages
        // are rebuilt below as sums over the classes. They must be zero first, or the market's own
        // values would be added in.
        if (r.set == 33) {
            FillCounts([&](Count count) { return breadth->Market(r.symbol.board, count, bin); }, quote);
            // Averages are sums as well here, so that readers may subtract one class from the market.
            for (int field : { 117, 118, 119 })
                quote.Set(field, 0);
        }
        for (auto [set, issueClass] : classes) {
            // Set 33 passes through all the classes, any other set only through its own: 35 reads
            // just the stocks.
            if (r.set != 33 && r.set != set)
                continue;
            Quote part;
            FillCounts(
                [&](Count count) { return breadth->At(Breadth::GroupOf(r.symbol.board, issueClass), count, bin); },
                part);
            // This replaces the whole quote, so it has to come before the averages are set below.
            if (r.set == set)
                quote = part;
            for (int field : { 117, 118, 119 }) {
                // A negative value counts as zero, so that a class without an average can't lower
                // the sum. Classes with 10 and 12 make 22, and a reader who subtracts 12 gets 10
                // back.
                int32_t value = std::max(0, part.Get(field));
                quote.Set(field, r.set == 33 ? quote.Get(field) + value : value);
            }
        }
    });
}

void ReadOrderStatistics(Reading& r)
{
    if (r.IsTaiwanIndex() || r.symbol.type == 11)
        return ReadBreadth(r);
    ReadBeats(r, OrdersLayout, 5, [&](int32_t millis, Quote& quote) {
        int count = r.day.CountAt(millis), volume = r.day.TotalOf(count);
        FillCounts(
            [&](Count what) -> int64_t {
                switch (what) {
                case Count::BidVolume:
                    // The seed depends on symbol and day alone and is the same for both sides. The
                    // factors therefore hold all day and always add up to 4.1: if Unit gives 0.3,
                    // bids get 1.9 times the volume and asks 2.2 times.
                    return int64_t(volume * (1.6 + Unit(r.world.Seed(331, r.symbol.number, r.day.day)))) + 40;
                case Count::AskVolume:
                    return int64_t(volume * (2.5 - Unit(r.world.Seed(331, r.symbol.number, r.day.day)))) + 44;
                case Count::BidOrders:
                    // The added constants keep the order counts above zero before the first trade.
                    return int64_t(count * 1.9) + 12;
                case Count::AskOrders:
                    return count * 2 + 13;
                case Count::Lots:
                    return volume;
                case Count::Trades:
                    return count;
                default:
                    return 0;
                }
            },
            quote);
    });
}

void ReadDepths(Reading& r)
{
    // Stays null for anything but a Taiwan index, which sends the callback to the symbol's own
    // five price levels.
    auto breadth = r.IsTaiwanIndex() ? r.world.BreadthOn(r.day.day) : nullptr;
    ReadBeats(r, DepthLayout, 5, [&](int32_t millis, Quote& quote) {
        // 19 counts orders near the price, 20 the heavyweights.
        double share = r.set == 8 ? 1 : r.set == 19 ? 0.62 : 0.37;
        if (breadth) {
            int bin = Breadth::BinAt(millis);
            // Most of the traded lots are taken off the ordered ones to estimate what still waits:
            // 1000 ordered and 600 traded leave 460.
            double bids
                = breadth->Index(r.symbol, Count::BidVolume, bin) - breadth->Index(r.symbol, Count::Lots, bin) * 0.9;
            double asks
                = breadth->Index(r.symbol, Count::AskVolume, bin) - breadth->Index(r.symbol, Count::Lots, bin) * 0.9;
            // The wave is added to the share of the bids and taken from that of the asks, so one
            // side swells while the other shrinks. With the set in the seed, sets 8, 19 and 20
            // move apart from each other.
            double wave = 0.05 * SlowNoise(r.world.Seed(410, r.symbol.number, r.day.day, r.set), bin, 60);
            quote.Set(72, int32_t(bids * share * (0.22 + wave)));
            quote.Set(73, int32_t(bids * share * (0.22 + wave) * 5.2));
            quote.Set(74, int32_t(asks * share * (0.22 - wave)));
            quote.Set(75, int32_t(asks * share * (0.22 - wave) * 5.4));
            return;
        }
        auto depth = ReadDepth(r.world, r.day, r.day.CountAt(millis), millis);
        // Price times volume is summed in 64 bits, since a single product can exceed 32.
        int64_t volumes[2] = {}, values[2] = {};
        for (int i = 0; i < 5; ++i) {
            volumes[0] += std::max(0, depth.bidVolume[i]);
            volumes[1] += std::max(0, depth.askVolume[i]);
            // NoValue and MarketPrice are markers, not prices, so a level that has one adds volume
            // but no value.
            values[0] += depth.bid[i] == NoValue || depth.bid[i] == MarketPrice
                ? 0
                : int64_t(depth.bid[i]) * depth.bidVolume[i];
            values[1] += depth.ask[i] == NoValue ? 0 : int64_t(depth.ask[i]) * depth.askVolume[i];
        }
        quote.Set(72, int32_t(volumes[0] * share));
        quote.Set(73, int32_t(values[0] * share / 1000));
        quote.Set(74, int32_t(volumes[1] * share));
        quote.Set(75, int32_t(values[1] * share / 1000));
    });
}

// Greeks in millionths of their unit, volatilities and probabilities in hundredths of a percent, prices in price units.
void ReadOptionValues(Reading& r)
{
    auto underlying = r.world.InstrumentAt(r.symbol.number).underlying;
    auto spot = r.world.TradingOn(underlying, r.day.day);
    // Volatility and time to expiry are fixed for the day; only the two prices change from beat to
    // beat.
    double volatility = r.world.prices.VolatilityOf(underlying, r.day.day),
           years = r.world.prices.YearsToExpiry(r.symbol.number, r.day.day);
    ReadBeats(
        r, r.set == 21 ? GreeksLayout : VolatilityLayout, r.set == 21 ? 60 : 5, [&](int32_t millis, Quote& quote) {
            int spotCount = spot->CountAt(millis), count = r.day.CountAt(millis);
            // Until the first trade the reference price stands in, both here and for the option
            // itself.
            double level = (spotCount ? spot->trades[spotCount - 1].price : spot->bar.reference) / 100.;
            double price = (count ? r.day.trades[count - 1].price : r.day.bar.reference) / 100.;
            if (r.set == 22) {
                quote.Set(141, int32_t(volatility * 10000));
                quote.Set(145, int32_t(9000 + 2500 * SlowNoise(r.world.Seed(420, r.day.day), millis / 5000, 400)));
                return;
            }
            OptionTerms terms { level, r.symbol.strike / 100., years, volatility, Prices::InterestRate,
                r.symbol.right == 'C' };
            // Must run before the volatility in terms is replaced by the implied one: the Greeks
            // and the theoretical price rest on the model's volatility, field 148 on the implied
            // one.
            auto values = PriceOption(terms);
            double implied = ImpliedVolatility(terms, price);
            terms.volatility = implied;
            // What exercising now would bring. A call with strike 100 at level 103 has 3; at a
            // price of 5 the other 2 are time value, stored as 200 in field 151.
            double inner = std::max(0., terms.isCall ? level - terms.strike : terms.strike - level);
            // Converting a double that doesn't fit into an int32_t is undefined, so the value is
            // limited first.
            auto scaled = [](double value, double scale) { return int32_t(std::clamp(value * scale, -2e9, 2e9)); };
            quote.Set(137, scaled(values.delta, 1e6));
            quote.Set(138, scaled(values.gamma, 1e6));
            quote.Set(139, scaled(values.theta, 1e6));
            quote.Set(140, scaled(values.vega, 1e6));
            quote.Set(142, scaled(implied, 1e4));
            quote.Set(143, scaled(values.price, 100));
            quote.Set(144, scaled(values.rho, 1e6));
            quote.Set(147, scaled(values.exerciseProbability, 1e4));
            // Zero means that no volatility explains the price, and then there is no probability
            // to give either.
            quote.Set(148, implied > 0 ? scaled(PriceOption(terms).exerciseProbability, 1e4) : NoValue);
            quote.Set(151, scaled(std::max(0., price - inner), 100));
        });
}

void ReadVolatilityIndex(Reading& r)
{
    auto underlying = r.world.InstrumentAt(r.symbol.number).underlying;
    double volatility = r.world.prices.VolatilityOf(underlying, r.day.day) * 10000;
    ReadBeats(r, VolatilityIndexLayout, 5, [&](int32_t millis, Quote& quote) {
        // The noise moves on every 5 seconds and sways the day's volatility: 2000 with noise at
        // 0.5 becomes 2020.
        quote.Set(357, int32_t(volatility * (1 + 0.02 * SlowNoise(r.world.Seed(430, r.day.day), millis / 5000, 90))));
    });
}

}
