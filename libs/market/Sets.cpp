#include "libs/market/Calendar.h"
#include "libs/market/Pricing.h"
#include "libs/market/Random.h"
#include "libs/market/World.h"

#include <algorithm>

// The data sets of a symbol. Most grow with the trades, the minutes or a beat of five seconds; the others are filled
// anew at every reading.
namespace market {
namespace {

const SetLayout TradeLayout { 47, 48, 49, 50, 51, 52, 53, 78, 79, 99, 197 };
const SetLayout FullTradeLayout { 47, 48, 49, 50, 51, 52, 53, 78, 79, 99, 197, 874 };
const SetLayout MinuteLayout { 47, 511, 512, 513, 514, 515, 517 };
const SetLayout RunningLayout { 47, 14, 15, 722, 723, 61, 62, 40, 42, 77, 122, 123, 644, 794, 795, 796, 797, 798, 799,
    800, 801, 976 };
const SetLayout PriceVolumeLayout { 47, 48, 51 };
const SetLayout SpecialLayout { 47, 48, 51, 197, 198 };
const SetLayout PriceListLayout { 47, 48, 51, 71 };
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
const SetLayout TrialLayout { 47, 48, 49, 50, 51, 52 };
const SetLayout OddTradeLayout { 47, 48, 49, 50, 51, 52, 53, 66, 78, 79, 734, 863, 864 };
const SetLayout OddBarLayout { 47, 514, 515, 517 };
const SetLayout OddDifferenceLayout { 47, 66 };
const SetLayout MakersLayout { 47, 68, 69, 229, 48, 71 };
const SetLayout FlatLayout { 47, 48 };
const SetLayout SingleOrderLayout { 47, 48, 51, 198 };
const SetLayout BlockTradeLayout { 47, 48, 49, 50, 51, 52, 53, 99 };
const SetLayout BlockOrderLayout { 47, 40, 41, 42, 43 };
const SetLayout CombinationLayout { 47, 1, 417, 49, 50, 51, 53, 71, 101, 102, 197 };
const SetLayout RankLayout { 47, 1, 48, 51, 255, 150, 149, 258, 256 };
const SetLayout BillLayout { 47, 48, 51, 220, 221, 222, 223, 224 };

constexpr int OddSpecialBit = 1 << 6;

int32_t ClockOf(int32_t millis)
{
    return std::max(1, ((millis / 1000) % 86400 + 86400) % 86400);
}
int32_t Ratio(int64_t part, int64_t whole)
{
    return whole ? int32_t(part * 10000 / whole) : NoValue;
}
int32_t MarkText(char mark)
{
    return mark == '*' || (mark >= 'B' && mark <= 'Z') ? Records::TextNumber({ &mark, 1 }) : NoValue;
}

// One reading of one set.
struct Reading {
    const World& world;
    const Symbol& symbol;
    const TradingDay& day;
    int32_t millis;
    int set;
    Records& records;

    const SpreadRule& Ladder() const { return world.prices.LadderOf(day.symbol); }
    int Trades() const { return day.CountAt(millis); }
    bool IsTaiwanIndex() const
    {
        return symbol.exchange == 1 && (symbol.type == 2 || symbol.type == 3) && day.day >= world.firstDay;
    }

    // Brings the records to the layout and day; false when they were filled anew.
    bool Prepare(const SetLayout& layout)
    {
        if (records.IsOf(layout, symbol.number, day.day) && records.revision <= millis)
            return true;
        records.Reset(layout, symbol.number, day.day);
        return false;
    }
};

// --- with the trades

void ReadTrades(Reading& r, const SetLayout& layout)
{
    r.Prepare(layout);
    bool isCurrency = r.symbol.type == 17, hasQuote = r.symbol.type != 2 && r.symbol.type != 3 && r.symbol.type != 15;
    int reference = r.day.bar.reference;
    // The exchange takes back the size of one trade, see ScriptSymbols::Corrected.
    bool isCorrected = r.symbol.id == ScriptSymbols::Corrected && r.day.day == r.world.firstDay
        && r.millis >= SecondsOfClock(1015) * 1000;
    if (isCorrected && !(r.records.cursor & 1))
        r.records.Reset(layout, r.symbol.number, r.day.day);
    for (int i = r.records.Size(), end = r.Trades(); i < end; ++i) {
        auto& trade = r.day.trades[i];
        int32_t bid = NoValue, ask = NoValue;
        if (hasQuote && !isCurrency) {
            bid = trade.side == '2' ? NextDown(r.Ladder(), trade.price) : trade.price;
            ask = trade.side == '2' ? trade.price : NextUp(r.Ladder(), trade.price);
            if (r.day.upLimit && trade.price >= r.day.upLimit)
                bid = trade.price, ask = NoValue;
            if (r.day.downLimit && trade.price <= r.day.downLimit)
                ask = trade.price, bid = NoValue;
        }
        int32_t bank = isCurrency
            ? Records::TextNumber(ReadQuoteText(r.world, r.symbol.number, r.day.midnight + trade.millis, 99))
            : NoValue;
        char mark = isCorrected && i == 9 ? '*' : trade.mark == 'A' ? char(0) : trade.mark;
        r.records.Append({ ClockOf(trade.millis), trade.price, isCurrency ? trade.price : bid, ask, r.day.VolumeOf(i),
            trade.total, trade.side ? trade.side : NoValue, trade.price - reference,
            Ratio(trade.price - reference, reference), bank, MarkText(mark), i + 1 });
    }
    r.records.cursor = isCorrected;
}

void ReadPriceVolumes(Reading& r)
{
    r.Prepare(PriceVolumeLayout);
    for (int i = r.records.Size(), end = r.Trades(); i < end; ++i)
        r.records.Append({ ClockOf(r.day.trades[i].millis), r.day.trades[i].price, r.day.VolumeOf(i) });
}

void ReadSpecialTrades(Reading& r)
{
    r.Prepare(SpecialLayout);
    int end = r.Trades();
    for (int i = int(r.records.cursor); i < end; ++i)
        if (auto& trade = r.day.trades[i]; trade.mark && trade.mark != 'A')
            r.records.Append({ ClockOf(trade.millis), trade.price, r.day.VolumeOf(i), MarkText(trade.mark), i });
    r.records.cursor = end;
}

// --- by the minute; the running minute is written again until it has passed

template <typename Fill> void ReadMinutes(Reading& r, const SetLayout& layout, Fill fill)
{
    r.Prepare(layout);
    // The cursor is the first trade of the last record, which may have grown.
    int first = int(r.records.cursor), end = r.Trades();
    if (r.records.Size())
        r.records.Truncate(r.records.Size() - 1);
    while (first < end) {
        int minute = std::min(r.day.trades[first].millis, r.day.hours.CloseMillis() - 1) / 60000;
        if (r.day.trades[first].millis < 0)
            minute = (r.day.trades[first].millis + 1) / 60000 - 1;
        int next = first + 1;
        while (next < end) {
            int32_t millis = std::min(r.day.trades[next].millis, r.day.hours.CloseMillis() - 1);
            if ((millis < 0 ? (millis + 1) / 60000 - 1 : millis / 60000) != minute)
                break;
            ++next;
        }
        fill(ClockOf((minute + 1) * 60000), first, next);
        r.records.cursor = first;
        first = next;
    }
}

void ReadMinuteBars(Reading& r)
{
    ReadMinutes(r, MinuteLayout, [&](int32_t time, int first, int end) {
        auto& trades = r.day.trades;
        int32_t high = trades[first].price, low = high;
        for (int i = first; i < end; ++i) {
            high = std::max(high, trades[i].price);
            low = std::min(low, trades[i].price);
        }
        r.records.Append({ time, trades[first].price, high, low, trades[end - 1].price,
            r.day.TotalOf(end) - r.day.TotalOf(first), trades[end - 1].total });
    });
}

void ReadRunningTotals(Reading& r)
{
    std::shared_ptr<const TradingDay> spot;
    if (r.symbol.type == 6 && r.symbol.subType != 1)
        spot = r.world.TradingOn(r.world.InstrumentAt(r.symbol.number).underlying, r.day.day);
    auto breadth = r.IsTaiwanIndex() ? r.world.BreadthOn(r.day.day) : nullptr;
    double large = 0.3 + 0.3 * Unit(r.world.Seed(400, r.symbol.number));
    r.Prepare(RunningLayout);
    Totals totals = r.day.TotalsAt(int(r.records.cursor));
    ReadMinutes(r, RunningLayout, [&](int32_t time, int first, int end) {
        for (int i = first; i < end; ++i)
            totals.Add(r.day.trades[i], r.day.VolumeOf(i));
        int32_t difference = NoValue, volume = r.day.TotalOf(end);
        if (spot && !spot->trades.empty()) {
            int count = spot->CountAt(r.day.trades[end - 1].millis);
            difference = r.day.trades[end - 1].price - (count ? spot->trades[count - 1].price : spot->bar.reference);
        }
        int32_t inner = totals.inner, outer = totals.outer, up = NoValue, down = NoValue;
        int32_t bids = int32_t(volume * 1.9), asks = int32_t(volume * 2.1), filledBids = totals.outerCount,
                filledAsks = totals.innerCount;
        if (breadth) {
            auto value = [&](Count count) {
                return int32_t(breadth->Index(r.symbol, count, Breadth::BinAt(r.day.trades[end - 1].millis)));
            };
            inner = value(Count::InnerValue), outer = value(Count::OuterValue);
            up = value(Count::UpValue), down = value(Count::DownValue);
            bids = value(Count::BidVolume), asks = value(Count::AskVolume);
            filledBids = value(Count::FilledBids), filledAsks = value(Count::FilledAsks);
        }
        int32_t average = volume ? int32_t((totals.value + volume / 2) / volume) : r.day.trades[end - 1].price;
        auto part = [&](int32_t all, double share) { return int32_t(all * share); };
        r.records.Append({ time, inner, outer, totals.innerCount, totals.outerCount, up, down, bids, asks, average,
            filledBids, filledAsks, difference, part(outer, large), part(inner, large), part(outer, large * 0.7),
            part(inner, large * 0.7), part(outer, 0.8 - large), part(inner, 0.8 - large),
            part(outer, 0.5 - large * 0.6), part(inner, 0.5 - large * 0.6), NoValue });
    });
}

// --- every five seconds or minute: fields of a quote that is made for the moment

template <typename Fill> void ReadBeats(Reading& r, const SetLayout& layout, int seconds, Fill fill)
{
    r.Prepare(layout);
    int step = seconds * 1000, open = r.day.hours.OpenMillis();
    int last = std::min(r.millis, r.day.hours.CloseMillis());
    Quote quote;
    for (int64_t millis = open + r.records.cursor * step; millis <= last; millis += step, ++r.records.cursor) {
        if (r.day.hours.count > 1
            && r.day.hours.MinuteAt(int32_t(millis)) == r.day.hours.MinuteAt(int32_t(millis) - 60000) && millis != open)
            continue; // between two sessions
        quote.Clear();
        fill(int32_t(millis), quote);
        int32_t values[SetLayout::MaxFields] = { ClockOf(int32_t(millis)) };
        for (int i = 1; i < layout.FieldCount(); ++i)
            values[i] = quote.Get(layout.FieldAt(i));
        r.records.Append(values);
    }
}

const SetLayout& BreadthLayout(int set)
{
    switch (set) {
    case 4:
    case 44:
    case 46:
        return SidesLayout;
    case 5:
        return SideValuesLayout;
    case 6:
        return IssuesLayout;
    case 7:
    case 47:
        return IssueValuesLayout;
    case 26:
        return RecordsLayout;
    default:
        return OrdersLayout;
    }
}

// Markets whose issues we don't hold one by one: most of them go where the index goes.
void FillGuessedBreadth(const Reading& r, int32_t millis, Quote& quote)
{
    int count = r.day.CountAt(millis);
    if (!count)
        return;
    double change = double(r.day.trades[count - 1].price) / r.day.bar.reference - 1;
    double up = std::clamp(0.47 + change * 22, 0.05, 0.9);
    int issues = 400 + 1600 * (r.symbol.type == 15), money = r.day.TotalOf(count);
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
                return issues - int64_t(issues * (0.25 + up / 2));
            case Count::UpValue:
            case Count::OuterValue:
                return int64_t(money * (0.1 + up * 0.8));
            case Count::DownValue:
            case Count::InnerValue:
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
    auto& layout = BreadthLayout(hasWarrants ? r.set : plain[r.set - 44]);
    if (!r.IsTaiwanIndex())
        return ReadBeats(r, layout, 5, [&](int32_t millis, Quote& quote) { FillGuessedBreadth(r, millis, quote); });
    auto breadth = r.world.BreadthOn(r.day.day);
    ReadBeats(r, layout, 5, [&](int32_t millis, Quote& quote) {
        int bin = Breadth::BinAt(millis);
        FillCounts([&](Count count) { return breadth->Index(r.symbol, count, bin, hasWarrants); }, quote);
    });
}

void ReadMarketOrders(Reading& r)
{
    if (!r.IsTaiwanIndex() || r.symbol.sector)
        return;
    auto breadth = r.world.BreadthOn(r.day.day);
    ReadBeats(r, OrdersLayout, 60, [&](int32_t millis, Quote& quote) {
        int bin = Breadth::BinAt(millis);
        constexpr std::pair<int, IssueClass> classes[] = { { 34, IssueClass::Funds }, { 35, IssueClass::Stocks },
            { 36, IssueClass::CallWarrants }, { 37, IssueClass::PutWarrants }, { 63, IssueClass::Innovation } };
        if (r.set == 33) {
            FillCounts([&](Count count) { return breadth->Market(r.symbol.board, count, bin); }, quote);
            // Averages are sums as well here, so that readers may subtract one class from the market.
            for (int field : { 117, 118, 119 })
                quote.Set(field, 0);
        }
        for (auto [set, issueClass] : classes) {
            if (r.set != 33 && r.set != set)
                continue;
            Quote part;
            FillCounts(
                [&](Count count) { return breadth->At(Breadth::GroupOf(r.symbol.board, issueClass), count, bin); },
                part);
            if (r.set == set)
                quote = part;
            for (int field : { 117, 118, 119 }) {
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

void ReadDepths(Reading& r)
{
    auto breadth = r.IsTaiwanIndex() ? r.world.BreadthOn(r.day.day) : nullptr;
    ReadBeats(r, DepthLayout, 5, [&](int32_t millis, Quote& quote) {
        // 19 counts orders near the price, 20 the heavyweights.
        double share = r.set == 8 ? 1 : r.set == 19 ? 0.62 : 0.37;
        if (breadth) {
            int bin = Breadth::BinAt(millis);
            double bids
                = breadth->Index(r.symbol, Count::BidVolume, bin) - breadth->Index(r.symbol, Count::Lots, bin) * 0.9;
            double asks
                = breadth->Index(r.symbol, Count::AskVolume, bin) - breadth->Index(r.symbol, Count::Lots, bin) * 0.9;
            double wave = 0.05 * SlowNoise(r.world.Seed(410, r.symbol.number, r.day.day, r.set), bin, 60);
            quote.Set(72, int32_t(bids * share * (0.22 + wave)));
            quote.Set(73, int32_t(bids * share * (0.22 + wave) * 5.2));
            quote.Set(74, int32_t(asks * share * (0.22 - wave)));
            quote.Set(75, int32_t(asks * share * (0.22 - wave) * 5.4));
            return;
        }
        auto depth = ReadDepth(r.world, r.day, r.day.CountAt(millis), millis);
        int64_t volumes[2] = {}, values[2] = {};
        for (int i = 0; i < 5; ++i) {
            volumes[0] += std::max(0, depth.bidVolume[i]);
            volumes[1] += std::max(0, depth.askVolume[i]);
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
    double volatility = r.world.prices.VolatilityOf(underlying, r.day.day),
           years = r.world.prices.YearsToExpiry(r.symbol.number, r.day.day);
    ReadBeats(
        r, r.set == 21 ? GreeksLayout : VolatilityLayout, r.set == 21 ? 60 : 5, [&](int32_t millis, Quote& quote) {
            int spotCount = spot->CountAt(millis), count = r.day.CountAt(millis);
            double level = (spotCount ? spot->trades[spotCount - 1].price : spot->bar.reference) / 100.;
            double price = (count ? r.day.trades[count - 1].price : r.day.bar.reference) / 100.;
            if (r.set == 22) {
                quote.Set(141, int32_t(volatility * 10000));
                quote.Set(145, int32_t(9000 + 2500 * SlowNoise(r.world.Seed(420, r.day.day), millis / 5000, 400)));
                return;
            }
            OptionTerms terms { level, r.symbol.strike / 100., years, volatility, Prices::InterestRate,
                r.symbol.right == 'C' };
            auto values = PriceOption(terms);
            double implied = ImpliedVolatility(terms, price);
            terms.volatility = implied;
            double inner = std::max(0., terms.isCall ? level - terms.strike : terms.strike - level);
            auto scaled = [](double value, double scale) { return int32_t(std::clamp(value * scale, -2e9, 2e9)); };
            quote.Set(137, scaled(values.delta, 1e6));
            quote.Set(138, scaled(values.gamma, 1e6));
            quote.Set(139, scaled(values.theta, 1e6));
            quote.Set(140, scaled(values.vega, 1e6));
            quote.Set(142, scaled(implied, 1e4));
            quote.Set(143, scaled(values.price, 100));
            quote.Set(144, scaled(values.rho, 1e6));
            quote.Set(147, scaled(values.exerciseProbability, 1e4));
            quote.Set(148, implied > 0 ? scaled(PriceOption(terms).exerciseProbability, 1e4) : NoValue);
            quote.Set(151, scaled(std::max(0., price - inner), 100));
        });
}

void ReadVolatilityIndex(Reading& r)
{
    auto underlying = r.world.InstrumentAt(r.symbol.number).underlying;
    double volatility = r.world.prices.VolatilityOf(underlying, r.day.day) * 10000;
    ReadBeats(r, VolatilityIndexLayout, 5, [&](int32_t millis, Quote& quote) {
        quote.Set(357, int32_t(volatility * (1 + 0.02 * SlowNoise(r.world.Seed(430, r.day.day), millis / 5000, 90))));
    });
}

// --- around the open and in odd lots

void ReadTrials(Reading& r, int minutesBefore)
{
    r.Prepare(TrialLayout);
    if (r.day.trades.empty())
        return;
    int32_t open = r.day.hours.OpenMillis(), from = open - minutesBefore * 60000;
    for (int i = r.records.Size(); from + i * 5000 < open && from + i * 5000 <= r.millis; ++i) {
        double part = double(i) / (minutesBefore * 12);
        int32_t reference = r.day.bar.reference,
                price = SnapNear(r.Ladder(),
                    reference + (r.day.bar.open - reference) * part
                        + (1 - part) * 0.004 * reference * Normal(r.world.Seed(300, r.symbol.number, r.day.day, i)));
        if (r.day.upLimit)
            price = std::clamp(price, r.day.downLimit, r.day.upLimit);
        int32_t volume = std::max(1, int32_t(r.day.trades[0].total * part));
        r.records.Append({ ClockOf(from + i * 5000), price, price, NextUp(r.Ladder(), price), volume, volume });
    }
}

void ReadOddLots(Reading& r)
{
    auto& odd = r.day.OddTrades();
    r.Prepare(r.set == 58 ? OddTradeLayout : r.set == 60 ? OddDifferenceLayout : OddBarLayout);
    int end = int(std::ranges::upper_bound(odd, r.millis, {}, &Trade::millis) - odd.begin()),
        reference = r.day.bar.reference;
    for (int i = r.records.Size(); i < end; ++i) {
        auto& trade = odd[i];
        int32_t volume = trade.total - (i ? odd[i - 1].total : 0), time = ClockOf(trade.millis);
        int boardLots = r.day.CountAt(trade.millis);
        int32_t difference = boardLots ? r.day.trades[boardLots - 1].price - trade.price : 0;
        int32_t change = trade.price - reference, ratio = Ratio(change, reference);
        if (r.set == 60)
            r.records.Append({ time, difference });
        else if (r.set == 62)
            r.records.Append({ time, trade.price, volume, trade.total });
        else
            r.records.Append({ time, trade.price, NextDown(r.Ladder(), trade.price), NextUp(r.Ladder(), trade.price),
                volume, trade.total, trade.side, difference, change, ratio, i % 97 == 96 ? OddSpecialBit : 0, change,
                ratio });
    }
}

// --- replaced as a whole

void ReadPriceList(Reading& r)
{
    r.records.Reset(PriceListLayout, r.symbol.number, r.day.day);
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis, 10);
    int32_t time = ClockOf(r.millis);
    for (int i = 9; i >= 0; --i)
        if (depth.bid[i] != NoValue && depth.bid[i] != MarketPrice)
            r.records.Append({ time, depth.bid[i], depth.bidVolume[i], '0' });
    for (int i = 0; i < 10; ++i)
        if (depth.ask[i] != NoValue)
            r.records.Append({ time, depth.ask[i], depth.askVolume[i], '1' });
}

void ReadMakers(Reading& r)
{
    r.records.Reset(MakersLayout, r.symbol.number, r.day.day);
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis, 10);
    constexpr const char* makers[]
        = { "6010", "6160", "7000", "8440", "9200", "9600", "5850", "7790", "8880", "5380", "9100", "8150" };
    // One stock is so much in demand that a side fills the page.
    int each = r.symbol.number % 50 == 7 ? 3 : 1;
    for (bool isBid : { true, false })
        for (int i = 0; i < 10; ++i) {
            int32_t price = isBid ? depth.bid[i] : depth.ask[i],
                    volume = isBid ? depth.bidVolume[i] : depth.askVolume[i];
            for (int j = 0; price != NoValue && j < each; ++j) {
                uint64_t hash = r.world.Seed(440, r.symbol.number, price, j);
                r.records.Append({ ClockOf(r.millis), Records::TextNumber(makers[hash % 12]),
                    std::max(1, volume / (j + 1)), Below(hash, 10) * 100, price, isBid ? '0' : '1' });
            }
        }
}

void ReadFlat(Reading& r, const std::vector<int32_t>& values)
{
    r.records.Reset(FlatLayout, r.symbol.number, r.day.day);
    for (int32_t value : values)
        r.records.Append({ ClockOf(r.millis), value });
}

int BrokerAt(const World& world, SymbolNo symbol, int32_t price, int place)
{
    return 1 + Below(world.Seed(450, symbol, price, place), 9998);
}

// Queue layout: (price, volume, brokers) of each level, then all broker numbers, then the order counts.
void ReadBrokerQueue(Reading& r)
{
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis);
    std::vector<int32_t> values(2), brokers, orders;
    for (bool isBid : { true, false }) {
        auto& prices = isBid ? depth.bid : depth.ask;
        auto& volumes = isBid ? depth.bidVolume : depth.askVolume;
        for (int i = 0; i < 5; ++i) {
            if (prices[i] == NoValue) {
                orders.push_back(0);
                continue;
            }
            int count = 1 + Below(r.world.Seed(451, r.symbol.number, prices[i], volumes[i]), i ? 5 : 12);
            ++values[isBid ? 0 : 1];
            values.insert(values.end(), { prices[i], volumes[i], count });
            for (int j = 0; j < count; ++j)
                brokers.push_back(BrokerAt(r.world, r.symbol.number, prices[i], j));
            orders.push_back(count * 2 + volumes[i] % 7);
        }
    }
    values.insert(values.end(), brokers.begin(), brokers.end());
    values.insert(values.end(), orders.begin(), orders.end());
    ReadFlat(r, values);
}

void ReadBrokerLevels(Reading& r)
{
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis);
    std::vector<int32_t> values { 0, 0, 0, depth.bid[0], depth.ask[0] }, counts, brokers;
    for (bool isBid : { true, false }) {
        auto& prices = isBid ? depth.bid : depth.ask;
        auto& volumes = isBid ? depth.bidVolume : depth.askVolume;
        for (int i = 0; i < 5 && prices[i] != NoValue; ++i) {
            int count = 1 + Below(r.world.Seed(451, r.symbol.number, prices[i], volumes[i]), i ? 5 : 12);
            ++values[isBid ? 1 : 2];
            values.insert(values.end(), { volumes[i], count * 2 + volumes[i] % 7 });
            counts.push_back(count);
            for (int j = 0; j < count; ++j)
                brokers.push_back(BrokerAt(r.world, r.symbol.number, prices[i], j));
        }
    }
    values.insert(values.end(), counts.begin(), counts.end());
    values.insert(values.end(), brokers.begin(), brokers.end());
    ReadFlat(r, values);
}

// Orders waiting at the best price, those in front first.
void ReadOrderQueue(Reading& r)
{
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis);
    int32_t price = r.set == 30 ? depth.bid[0] : depth.ask[0],
            left = r.set == 30 ? depth.bidVolume[0] : depth.askVolume[0];
    if (price == NoValue)
        return ReadFlat(r, { 0, 0, 0 });
    std::vector<int32_t> orders;
    for (int i = 0; left > 0 && i < 50; ++i) {
        int32_t size = i == 49
            ? left
            : std::min(left, 1 + int32_t(left * 0.4 * Unit(r.world.Seed(460, r.symbol.number, price, i))));
        orders.push_back(size);
        left -= size;
    }
    auto count = int32_t(orders.size());
    std::vector<int32_t> values { price, count, count };
    values.insert(values.end(), orders.begin(), orders.end());
    values.insert(values.end(), { 5, count });
    ReadFlat(r, values);
}

void ReadSingleOrders(Reading& r)
{
    r.Prepare(SingleOrderLayout);
    for (int i = r.records.Size(), end = r.Trades(); i < end; ++i) {
        auto& trade = r.day.trades[i];
        r.records.Append(
            { ClockOf(trade.millis), trade.price, int32_t(r.day.VolumeOf(i) * (1 + Unit(r.world.Seed(461, i)))), i });
    }
}

void ReadBlocks(Reading& r)
{
    auto& layout = r.set == 40 ? BlockOrderLayout : r.set == 39 ? BlockTradeLayout : CombinationLayout;
    r.records.Reset(layout, r.symbol.number, r.day.day);
    int32_t total = 0, open = r.day.hours.OpenMillis();
    for (int i = 0; i < 8 && !r.day.trades.empty(); ++i) {
        uint64_t hash = r.world.Seed(470, r.symbol.number, r.day.day, r.set / 2, i);
        int32_t millis = open + (i + 1) * r.day.hours.minutes / 9 * 60000 + int32_t(hash % 40000);
        if (millis > r.millis)
            break;
        int count = std::max(1, r.day.CountAt(millis));
        int32_t price = StepBy(r.Ladder(), r.day.trades[count - 1].price, Below(hash, 3) - 1),
                volume = 200 + Below(Mix(hash), 900);
        total += volume;
        char side = hash & 1 ? '1' : '2';
        if (r.set == 39)
            r.records.Append({ ClockOf(millis), price, NextDown(r.Ladder(), price), NextUp(r.Ladder(), price), volume,
                total, side, Records::TextNumber("鉅額") });
        else if (r.set == 40)
            r.records.Append({ ClockOf(millis), total * 3 / 2, (i + 1) * 2, total * 4 / 3, (i + 1) * 2 - 1 });
        else
            r.records.Append({ ClockOf(millis), Records::TextNumber(r.symbol.id), Records::TextNumber("跨月價差"),
                price, NextUp(r.Ladder(), price), volume, side, hash & 1 ? '0' : '1', volume / 2, volume - volume / 2,
                MarkText('*') });
    }
}

// --- special symbols

void ReadSample(const World& world, const Symbol& symbol, int day, int32_t millis, int set, Records& records)
{
    auto breadth = world.BreadthOn(day);
    auto& index = world.SymbolAt(world.universe.marketIndex);
    int bin = Breadth::BinAt(millis);
    if (bin < 0)
        return;
    Quote quote;
    FillCounts([&](Count count) { return breadth->Index(index, count, bin); }, quote);
    int32_t time = ClockOf(std::min(millis, SecondsOfClock(1330) * 1000) / 2000 * 2000);
    static const SetLayout ups { 47, 56, 57 }, values { 47, 61, 62 };
    auto add = [&](const SetLayout& layout, std::initializer_list<int> fields) {
        records.Reset(layout, symbol.number, day);
        int32_t row[SetLayout::MaxFields] = { time };
        int i = 0;
        for (int field : fields)
            row[++i] = quote.Get(field);
        records.Append(row);
    };
    switch (set) {
    case 11: {
        auto trading = world.TradingOn(index.number, day);
        int count = trading->CountAt(millis);
        records.Reset(PriceVolumeLayout, symbol.number, day);
        if (count)
            records.Append({ time, trading->trades[count - 1].price, trading->VolumeOf(count - 1) });
        return;
    }
    case 12:
        return add(SidesLayout, { 54, 55 });
    case 13:
        return add(SideValuesLayout, { 14, 15 });
    case 14:
    case 15:
    case 16: {
        double share = set == 14 ? 0.22 : set == 15 ? 0.14 : 0.08;
        quote.Set(72, int32_t(quote.Get(40) * share));
        quote.Set(73, int32_t(quote.Get(40) * share * 5));
        quote.Set(74, int32_t(quote.Get(42) * share));
        quote.Set(75, int32_t(quote.Get(42) * share * 5));
        return add(DepthLayout, { 72, 73, 74, 75 });
    }
    case 17:
        return add(ups, { 56, 57 });
    case 18:
        return add(values, { 61, 62 });
    case 23:
        return add(RecordsLayout, { 165, 166 });
    }
}

void ReadRanking(const World& world, const Symbol& symbol, int day, int32_t millis, int set, Records& records)
{
    auto& all = world.universe.symbols;
    std::vector<std::pair<uint64_t, const Symbol*>> rows;
    char board = symbol.id[2];
    bool isIndustry = symbol.id.starts_with("02");
    int minute = std::clamp(millis, SecondsOfClock(930) * 1000, SecondsOfClock(1500) * 1000) / 60000;
    for (auto& other : all)
        if (other.exchange == 8 && other.type == 16 && other.board == board)
            rows.emplace_back(world.Seed(480, symbol.number, other.number, minute / 5), &other);
    std::ranges::sort(rows, std::greater {});
    rows.resize(std::min<size_t>(rows.size(), set == 28 ? 30 : 10));
    records.Reset(RankLayout, symbol.number, day);
    int32_t volume = 90000;
    for (auto& [hash, stock] : rows) {
        volume = int32_t(volume * (0.75 + 0.2 * Unit(hash)));
        auto code = isIndustry && set == 1 ? Industries()[1 + hash % 22].name : stock->id.substr(0, 6);
        int32_t price = world.InstrumentAt(stock->number).basePrice;
        records.Append({ minute * 60, Records::TextNumber(code), price, volume / 3, volume,
            int32_t(int64_t(volume) * price / 10000), 10000,
            Records::TextNumber(std::to_string(minute / 60) + ":" + std::to_string(100 + minute % 60).substr(1)),
            isIndustry ? 3 : NoValue });
    }
}

void ReadBills(const World& world, const Symbol& symbol, int day, int32_t millis, Records& records)
{
    records.Reset(BillLayout, symbol.number, day);
    constexpr int tenors[] = { 10, 20, 30, 60, 90, 120, 180 };
    for (int i = 0; i < 160; ++i) {
        int32_t time = SecondsOfClock(900) + i * 100;
        if (time > millis / 1000)
            break;
        // Every fortieth entry corrects the one before it, every seventieth cancels it.
        int remark = i % 40 == 39 ? 1 : i % 70 == 69 ? 2 : 0;
        uint64_t hash = world.Seed(490, day, remark ? i - 1 : i);
        int tenor = tenors[hash % 7];
        records.Append({ time, 120 + tenor / 5 + Below(hash, 9) + (remark == 1), (1 + Below(Mix(hash), 40)) * 1000,
            remark ? i : i + 1, 1 + int(hash / 7 % 5), 1 + int(hash / 35 % 2), tenor, remark });
    }
}

constexpr uint64_t Mask(std::initializer_list<int> sets)
{
    uint64_t mask = 0;
    for (int set : sets)
        mask |= SetBit(set);
    return mask;
}

}

uint64_t SetsOf(const World& world, SymbolNo number)
{
    auto& symbol = world.SymbolAt(number);
    auto model = world.InstrumentAt(number).model;
    if (model == Model::Samples)
        return Mask({ 11, 12, 13, 14, 15, 16, 17, 18, 23 });
    switch (symbol.type) {
    case 1:
        return Mask({ 1, 3, 8, 28, 49, 50, 51, 54, 55 }) | (symbol.oddSessions[0] ? Mask({ 58, 59, 60, 62 }) : 0);
    case 2:
        return Mask({ 1, 2, 4, 5, 6, 7, 8, 19, 20, 26, 33, 34, 35, 36, 37, 44, 45, 46, 47, 50, 51, 54, 55, 63 });
    case 3:
        return Mask({ 1, 4, 5, 6, 7, 8, 19, 20, 50, 51, 54, 55 });
    case 4:
    case 15:
        return Mask({ 1, 4, 5, 6, 7, 50, 51, 54, 55 })
            | (symbol.id == "000001.SH" || symbol.id == "399001.SZ" ? SetBit(11) : 0);
    case 6:
        return Mask({ 1, 2, 8, 39, 40, 42, 43, 48, 50, 51, 53, 54, 55 });
    case 9:
        return Mask({ 1, 2, 8, 21, 22, 39, 40, 42, 43, 48, 50, 51, 53, 54, 55 });
    case 7:
    case 10:
        return Mask({ 1, 38, 50 });
    case 14:
    case 19:
        return Mask({ 1, 50 });
    case 11:
        return Mask({ 1, 2, 5, 6, 7, 50, 51, 54, 55 });
    case 12:
        return Mask({ 1, 9, 50, 51, 54, 55 });
    case 13:
        return Mask({ 1, 50, 51, 54, 55 });
    case 16:
        return Mask({ 1, 28, 50, 51, 52, 54, 55 })
            | (symbol.exchange == 7        ? Mask({ 9, 29 })
                    : symbol.exchange < 10 ? Mask({ 30, 31, 32 })
                                           : 0);
    case 17:
    case 18:
        return Mask({ 1, 50, 51, 54 });
    case 20:
        return Mask({ 1, 28 });
    case 27:
        return Mask({ 1, 9 });
    case 32:
        return SetBit(1);
    default:
        return 0;
    }
}

bool ReadSet(const World& world, SymbolNo number, int set, Moment moment, Records& records)
{
    if (set < 1 || set > 63 || !(SetsOf(world, number) & SetBit(set)))
        return false;
    auto& symbol = world.SymbolAt(number);
    int day = world.DayAt(number, moment);
    int32_t millis = MillisOn(day, moment);
    if (world.InstrumentAt(number).model == Model::Samples)
        return ReadSample(world, symbol, day, millis, set, records), true;
    if (symbol.type == 20)
        return ReadRanking(world, symbol, day, millis, set, records), true;
    if (symbol.type == 32)
        return ReadBills(world, symbol, day, millis, records), true;
    auto trading = world.TradingOn(number, day);
    if (!trading)
        return false;
    Reading reading { world, symbol, *trading, millis, set, records };
    switch (set) {
    case 1:
        ReadTrades(reading, TradeLayout);
        break;
    case 52:
        ReadTrades(reading, FullTradeLayout);
        break;
    case 2:
        ReadOrderStatistics(reading);
        break;
    case 3:
        ReadPriceList(reading);
        break;
    case 4:
    case 5:
    case 6:
    case 7:
    case 26:
    case 44:
    case 45:
    case 46:
    case 47:
        ReadBreadth(reading);
        break;
    case 8:
    case 19:
    case 20:
        ReadDepths(reading);
        break;
    case 9:
        symbol.exchange == 7 ? ReadBrokerQueue(reading) : ReadMakers(reading);
        break;
    case 11: // the leading index of a Chinese market
    case 50:
    case 51:
        ReadMinuteBars(reading);
        break;
    case 21:
    case 22:
        ReadOptionValues(reading);
        break;
    case 28:
        ReadSpecialTrades(reading);
        break;
    case 29:
        ReadBrokerLevels(reading);
        break;
    case 30:
    case 31:
        ReadOrderQueue(reading);
        break;
    case 32:
        ReadSingleOrders(reading);
        break;
    case 33:
    case 34:
    case 35:
    case 36:
    case 37:
    case 63:
        ReadMarketOrders(reading);
        break;
    case 38:
        ReadVolatilityIndex(reading);
        break;
    case 39:
    case 40:
    case 42:
    case 43:
    case 53:
        ReadBlocks(reading);
        break;
    case 48:
        ReadTrials(reading, 15);
        break;
    case 49:
    case 59:
        ReadTrials(reading, 30);
        break;
    case 54:
        ReadPriceVolumes(reading);
        break;
    case 55:
        ReadRunningTotals(reading);
        break;
    case 58:
    case 60:
    case 62:
        ReadOddLots(reading);
        break;
    }
    records.revision = millis;
    return true;
}

}
