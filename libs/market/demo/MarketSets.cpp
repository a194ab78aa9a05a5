/*
 * Produces the records of market statistics through a trading day: breadth, order totals, depth,
 * option values and volatility. Each reader takes a Reading, chooses the layout for its set and
 * gives ReadBeats a callback that fills one quote for a given time. Taiwan indexes get their
 * counts from the day's shared Breadth, looked up by time bin. For other symbols the numbers are
 * estimated from the trades up to that time, so they follow the price and volume of the day.
 */
#include "libs/market/demo/SetReading.h"
#include "libs/market/Pricing.h"
#include "libs/market/SymbolTypes.h"

namespace market {
namespace {

const SetLayout OrdersLayout { FieldTime, FieldTotalBidVolume, FieldTotalBidOrders, FieldTotalAskVolume,
    FieldTotalAskOrders, FieldTradedLots, FieldTradeCount, FieldAverageBidSize, FieldAverageAskSize,
    FieldAverageTradeSize, FieldLimitBidVolume, FieldLimitBidOrders, FieldLimitAskVolume, FieldLimitAskOrders };
const SetLayout SidesLayout { FieldTime, FieldInnerIssues, FieldOuterIssues };
const SetLayout SideValuesLayout { FieldTime, FieldInnerVolume, FieldOuterVolume };
const SetLayout IssuesLayout { FieldTime, FieldUpIssues, FieldDownIssues, FieldUnchangedIssues, FieldUpLimitIssues,
    FieldDownLimitIssues };
// The unchanged issues come last here but third among the numbers in IssuesLayout, so the two
// can't share one order.
const SetLayout IssueValuesLayout { FieldTime, FieldUpVolume, FieldDownVolume, FieldUpLimitVolume, FieldDownLimitVolume,
    FieldUnchangedVolume };
const SetLayout DepthLayout { FieldTime, FieldDepthBidVolume, FieldDepthBidValue, FieldDepthAskVolume,
    FieldDepthAskValue };
const SetLayout RecordsLayout { FieldTime, FieldNewHighIssues, FieldNewLowIssues };
const SetLayout GreeksLayout { FieldTime, FieldDelta, FieldGamma, FieldTheta, FieldVega, FieldImpliedVolatility,
    FieldTheoryPrice, FieldRho, FieldExerciseProbability, FieldImpliedExerciseProbability, FieldTimeValue };
const SetLayout VolatilityLayout { FieldTime, FieldVolatility, FieldPutCallVolume };
const SetLayout VolatilityIndexLayout { FieldTime, FieldVolatilityIndex };

}

// Sets not named here fall back to the order layout. ReadOrderStatistics counts on this when it
// hands an index over to ReadBreadth.
static const SetLayout& BreadthLayout(int set)
{
    switch (set) {
    case SetSideIssues:
        return SidesLayout;
    case SetSideValues:
        return SideValuesLayout;
    case SetUpDownIssues:
        return IssuesLayout;
    case SetUpDownValues:
        return IssueValuesLayout;
    case SetNewHighsLows:
        return RecordsLayout;
    default:
        return OrdersLayout;
    }
}

void FillGuessedBreadth(const Symbol& symbol, const TradingDay& day, int32_t millis, Quote& quote)
{
    // Before the first trade the quote stays as it is, and there would be no last trade to read
    // below.
    int count = day.CountAt(millis);
    if (!count)
        return;
    double change = double(day.trades[count - 1].price) / day.bar.reference - 1;
    // The share of rising issues follows the price. A gain of 1% gives 0.47 + 0.22 = 0.69, which
    // of 400 issues makes about 276 up, 100 down and 24 unchanged. The upper bound of 0.9 keeps
    // the falling share, 0.94 less this, above zero.
    double up = std::clamp(0.47 + change * 22, 0.05, 0.9);
    int issues = 400 + 1600 * (symbol.type == TypeGeneralIndex), money = day.TotalOf(count);
    FillCounts(
        [&](Count what) -> int64_t {
            switch (what) {
            case Count::Up:
                return int64_t(issues * up);
            case Count::Down:
                return int64_t(issues * (0.94 - up));
            case Count::Unchanged:
                return int64_t(issues * 0.06);
            case Count::AtAsk:
                return int64_t(issues * (0.25 + up / 2));
            case Count::AtBid:
                // Taken as the remainder, so that both sides add up to all issues in spite of
                // rounding.
                return issues - int64_t(issues * (0.25 + up / 2));
            case Count::UpValue:
            case Count::OuterValue:
                return int64_t(money * (0.1 + up * 0.8));
            case Count::DownValue:
            case Count::InnerValue:
                return int64_t(money * (0.86 - up * 0.8));
            case Count::Lots:
                return money / 3;
            case Count::BidVolume:
                return int64_t(money * 0.61);
            case Count::AskVolume:
                return int64_t(money * 0.64);
            case Count::Trades:
                return money / 60;
            case Count::BidOrders:
                return money / 38;
            case Count::AskOrders:
                return money / 35;
            default:
                return 0;
            }
        },
        quote);
}

void ReadBreadth(Reading& r)
{
    // The four sets without warrants, in their order, have the layouts of these.
    constexpr int plain[] = { SetSideValues, SetUpDownIssues, SetSideIssues, SetUpDownValues };
    // Relies on the sets without warrants being numbered after the others and without gaps, as the
    // difference is the position in the list above.
    bool hasWarrants = r.set < SetSideValuesNoWarrants;
    auto& layout = BreadthLayout(hasWarrants ? r.set : plain[r.set - SetSideValuesNoWarrants]);
    if (!r.IsTaiwanIndex())
        return ReadBeats(
            r, layout, 5, [&](int32_t millis, Quote& quote) { FillGuessedBreadth(r.symbol, r.day, millis, quote); });
    // Fetched once for the whole day. The callback only looks up the bin of its time.
    auto breadth = r.world.BreadthOn(r.day.day);
    ReadBeats(r, layout, 5, [&](int32_t millis, Quote& quote) {
        int bin = Breadth::BinAt(millis);
        FillCounts([&](Count count) { return breadth->Index(r.symbol, count, bin, hasWarrants); }, quote);
    });
}

// Serves only the indexes of a whole market. For sector indexes and other symbols it returns
// without a record.
void ReadMarketOrders(Reading& r)
{
    if (!r.IsTaiwanIndex() || r.symbol.sector)
        return;
    auto breadth = r.world.BreadthOn(r.day.day);
    ReadBeats(r, OrdersLayout, 60, [&](int32_t millis, Quote& quote) {
        int bin = std::max(Breadth::BinAt(millis), 1); // the first record holds the opening auctions
        constexpr std::pair<int, IssueClass> classes[] = { { SetFundOrders, IssueClass::Funds },
            { SetStockOrders, IssueClass::Stocks }, { SetCallWarrantOrders, IssueClass::CallWarrants },
            { SetPutWarrantOrders, IssueClass::PutWarrants }, { SetInnovationOrders, IssueClass::Innovation } };
        if (r.set == SetMarketOrders) {
            // The totals come from the whole market, but its averages are set to zero and then
            // built up in the loop below. Class averages of 3, 5, 2, 0 and 1 make 11.
            FillCounts([&](Count count) { return breadth->Market(r.symbol.board, count, bin); }, quote);
            // Averages are sums as well here, so that readers may subtract one class from the market.
            for (int field : { FieldAverageBidSize, FieldAverageAskSize, FieldAverageTradeSize })
                quote.Set(field, 0);
        }
        for (auto [set, issueClass] : classes) {
            if (r.set != SetMarketOrders && r.set != set)
                continue;
            Quote part;
            FillCounts(
                [&](Count count) { return breadth->At(Breadth::GroupOf(r.symbol.board, issueClass), count, bin); },
                part);
            // For a single class its own numbers replace the quote, and the averages are then
            // written again with negative ones raised to zero.
            if (r.set == set)
                quote = part;
            for (int field : { FieldAverageBidSize, FieldAverageAskSize, FieldAverageTradeSize }) {
                int32_t value = std::max(0, part.Get(field));
                quote.Set(field, r.set == SetMarketOrders ? quote.Get(field) + value : value);
            }
        }
    });
}

// For a single symbol, orders are derived from its trades. The constants added at the end make
// sure that there are some orders before the first trade.
void ReadOrderStatistics(Reading& r)
{
    if (r.IsTaiwanIndex() || r.symbol.type == TypeEmergingIndex)
        return ReadBreadth(r);
    ReadBeats(r, OrdersLayout, 5, [&](int32_t millis, Quote& quote) {
        int count = r.day.CountAt(millis), volume = r.day.TotalOf(count);
        FillCounts(
            [&](Count what) -> int64_t {
                switch (what) {
                case Count::BidVolume:
                    // The seed has no time in it, so the factor holds all day and the total only
                    // grows with the volume. Bids and asks use the same draw in opposite
                    // directions: with 0.4 and a volume of 1000, bids are 2040 and asks 2144.
                    return int64_t(volume * (1.6 + Unit(r.world.Seed(331, r.symbol.number, r.day.day)))) + 40;
                case Count::AskVolume:
                    return int64_t(volume * (2.5 - Unit(r.world.Seed(331, r.symbol.number, r.day.day)))) + 44;
                case Count::BidOrders:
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

// Estimates the orders still waiting as those placed less nine tenths of the lots traded, and
// shows a part of them that depends on the set.
void FillMarketDepth(
    const World& world, const Breadth& breadth, const Symbol& index, int day, int set, int bin, Quote& quote)
{
    double share = set == SetDepth ? 1 : set == SetEffectiveDepth ? 0.62 : 0.37;
    double filled = breadth.Index(index, Count::Lots, bin) * 0.9;
    double bids = breadth.Index(index, Count::BidVolume, bin) - filled;
    double asks = breadth.Index(index, Count::AskVolume, bin) - filled;
    // The wave is added for bids and taken off for asks, so one side thickens as the other thins.
    // With 10000 waiting on each side, a share of 0.62 and a wave of 0.01, about 1426 are bid and
    // 1302 asked. The set is part of the seed, so each set moves in its own way.
    double wave = 0.02 * SlowNoise(world.Seed(410, index.number, day, set), bin, 120);
    // Whether the expensive issues are wanted more than the others.
    double price = 5.3, tilt = 0.4 * SlowNoise(world.Seed(412, index.number, day, set), bin, 300);
    quote.Set(FieldDepthBidVolume, int32_t(bids * share * (0.22 + wave)));
    quote.Set(FieldDepthBidValue, int32_t(bids * share * (0.22 + wave) * (price + tilt)));
    quote.Set(FieldDepthAskVolume, int32_t(asks * share * (0.22 - wave)));
    quote.Set(FieldDepthAskValue, int32_t(asks * share * (0.22 - wave) * (price - tilt)));
}

void ReadDepths(Reading& r)
{
    // Null means that the symbol has no breadth, and the callback then reads the depth of the
    // symbol itself.
    auto breadth = r.IsTaiwanIndex() ? r.world.BreadthOn(r.day.day) : nullptr;
    ReadBeats(r, DepthLayout, 5, [&](int32_t millis, Quote& quote) {
        if (breadth)
            FillMarketDepth(r.world, *breadth, r.symbol, r.day.day, r.set, Breadth::BinAt(millis), quote);
        else
            FillDepthValues(ReadDepth(r.world, r.day, r.day.CountAt(millis), millis), quote);
    });
}

// Greeks in millionths of their unit, volatilities and probabilities in hundredths of a percent, prices in price units.
void ReadOptionValues(Reading& r)
{
    auto underlying = r.world.InstrumentAt(r.symbol.number).underlying;
    auto spot = r.world.TradingOn(underlying, r.day.day);
    // Both hold for the whole day, so within it the theoretical values move only with the
    // underlying.
    double volatility = r.world.prices.VolatilityOf(underlying, r.day.day),
           years = r.world.prices.YearsToExpiry(r.symbol.number, r.day.day);
    ReadBeats(r, r.set == SetOptionValues ? GreeksLayout : VolatilityLayout, r.set == SetOptionValues ? 60 : 5,
        [&](int32_t millis, Quote& quote) {
            int spotCount = spot->CountAt(millis), count = r.day.CountAt(millis);
            // Until something has traded, the reference price stands in, for the underlying and
            // the option alike.
            double level = (spotCount ? spot->trades[spotCount - 1].price : spot->bar.reference) / 100.;
            double price = (count ? r.day.trades[count - 1].price : r.day.bar.reference) / 100.;
            if (r.set == SetOptionVolatility) {
                quote.Set(FieldVolatility, int32_t(volatility * 10000));
                // Seeded by the day alone, so all symbols show the same number at the same time.
                quote.Set(FieldPutCallVolume,
                    int32_t(9000 + 2500 * SlowNoise(r.world.Seed(420, r.day.day), millis / 5000, 400)));
                return;
            }
            OptionTerms terms { level, r.symbol.strike / 100., years, volatility, Prices::InterestRate,
                r.symbol.right == 'C' };
            // These values need the model's volatility, so they are worked out before the terms
            // get the implied one. After that the terms serve only for the implied probability.
            auto values = PriceOption(terms);
            double implied = ImpliedVolatility(terms, price);
            terms.volatility = implied;
            // What exercising would bring now, never below zero. A call with strike 180 at a level
            // of 185 has 5, so a price of 6.5 leaves a time value of 1.5, stored as 150.
            double inner = std::max(0., terms.isCall ? level - terms.strike : terms.strike - level);
            // The bounds lie within 32 bits, as converting a larger double to int32_t would be
            // undefined.
            auto scaled = [](double value, double scale) { return int32_t(std::clamp(value * scale, -2e9, 2e9)); };
            quote.Set(FieldDelta, scaled(values.delta, 1e6));
            quote.Set(FieldGamma, scaled(values.gamma, 1e6));
            quote.Set(FieldTheta, scaled(values.theta, 1e6));
            quote.Set(FieldVega, scaled(values.vega, 1e6));
            quote.Set(FieldImpliedVolatility, scaled(implied, 1e4));
            quote.Set(FieldTheoryPrice, scaled(values.price, 100));
            quote.Set(FieldRho, scaled(values.rho, 1e6));
            quote.Set(FieldExerciseProbability, scaled(values.exerciseProbability, 1e4));
            // Without a positive implied volatility there is nothing to price with, so the field
            // is marked as having no value.
            quote.Set(FieldImpliedExerciseProbability,
                implied > 0 ? scaled(PriceOption(terms).exerciseProbability, 1e4) : NoValue);
            quote.Set(FieldTimeValue, scaled(std::max(0., price - inner), 100));
        });
}

void ReadVolatilityIndex(Reading& r)
{
    // One volatility for the day, in hundredths of a percent: 0.2 is 2000. Noise of 0.5 lifts that
    // by 1% to about 2020.
    double volatility = r.world.prices.VolatilityOf(r.symbol.number, r.day.day) * 10000;
    ReadBeats(r, VolatilityIndexLayout, 5, [&](int32_t millis, Quote& quote) {
        quote.Set(FieldVolatilityIndex,
            int32_t(volatility * (1 + 0.02 * SlowNoise(r.world.Seed(430, r.day.day), millis / 5000, 90))));
    });
}

}
