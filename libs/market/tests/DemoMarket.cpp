/*
 * Runs the simulated market and checks that its views of one day agree: quotes, trades, minutes,
 * bars, rankings, notices and payloads. Tests that only read share one market, whose clock is
 * never moved, and pass the moment they want to see. Tests that need a clock, other options or
 * another start date build their own DemoMarket, attach a NoticeQueue where they look at notices,
 * and advance it. Many compare two ways to the same figure, such as a market run in one go and in
 * steps, or two markets that start on different dates, because the market must follow from its
 * options alone.
 */
#include "libs/market/demo/DemoMarket.h"
#include "libs/market/Calendar.h"
#include "libs/market/demo/Strategies.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Payload.h"
#include "libs/market/Pricing.h"
#include "libs/market/rwtypes.h"
#include "libs/market/SymbolTypes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

using namespace market;

namespace {

// A Monday. Adding to it works as plain arithmetic on yyyymmdd, so it holds only within the month:
// Date + 2 is 20240925.
constexpr int Date = 20240923;

MarketOptions Small(int time = 90000)
{
    return { .date = Date, .time = time, .isSmall = true };
}

// One market for all tests that only read.
DemoMarket& Shared()
{
    // Built on first use and kept until the program ends. A test that advanced, sought or
    // subscribed here would change what later tests find, so those make their own.
    static DemoMarket market(Small());
    return market;
}

Moment At(int hhmm, int date = Date)
{
    // Moments count milliseconds: 930 is 34,200 seconds after midnight, multiplied by Second.
    return MidnightOf(date) + SecondsOfClock(hhmm) * Second;
}
SymbolNo Find(const char* id)
{
    return Shared().Symbols()->Find(id);
}

Records ReadAt(const char* id, int set, Moment moment)
{
    Records records;
    // Reports a set that can't be read under its symbol and number, but goes on, so the caller
    // gets whatever the records hold then.
    EXPECT_TRUE(Shared().Read(Find(id), set, moment, records)) << id << " set " << set;
    return records;
}

Quote QuoteAt(const char* id, Moment moment)
{
    Quote quote;
    // The result of the read is dropped; a test that depends on the symbol being there has to
    // check its fields.
    Shared().Read(Find(id), moment, quote);
    return quote;
}

// Everything that a reader sees from a morning of the market, as one number.
uint64_t Checksum(const std::function<void(DemoMarket&)>& run)
{
    // Starts a minute before the stock market opens, so that the run covers the opening.
    DemoMarket market(Small(85900));
    NoticeQueue queue;
    market.Attach(queue);
    for (auto id : { "2330.TW", "TSE.TW", "FITX*1.TF", "0700.HK", "TWD.FX", "2609.TW" })
        market.Subscribe(queue, market.Symbols()->Find(id));
    run(market);
    uint64_t sum = 0;
    for (Notice notice; queue.Take(notice);) {
        Quote quote;
        // A notice must tell the same volume as a reading at the notice's own moment, even though
        // the clock has gone on since.
        if (notice.kind == NoticeTick && market.Read(notice.symbol, notice.moment, quote)) {
            EXPECT_EQ(quote.Get(FieldVolume), notice.volume);
        }
    }
    // AAPL.US takes the place of 0700.HK here, so a symbol that nobody subscribed to enters the
    // sum as well.
    for (auto id : { "2330.TW", "TSE.TW", "FITX*1.TF", "AAPL.US", "TWD.FX", "2609.TW" }) {
        Quote quote;
        Records trades;
        auto symbol = market.Symbols()->Find(id);
        market.Read(symbol, market.Now(), quote);
        market.Read(symbol, 1, market.Now(), trades);
        // Each hash takes in the sum before it, so the order of symbols and trades counts. The
        // readings are taken at Now, so runs can be compared only if they end at the same moment.
        sum = Hash(sum, quote.Get(FieldPrice), quote.Get(FieldVolume), quote.Get(FieldBidVolumes), trades.Size());
        for (int i = 0; i < trades.Size(); ++i)
            sum = Hash(sum, trades.Get(i, FieldPrice), trades.Get(i, FieldLastVolume), trades.Get(i, FieldTime));
    }
    return sum;
}

}

TEST(DemoMarket, GivesTheSameMarketAtEverySpeed)
{
    auto inOneGo = Checksum([](DemoMarket& market) { market.AdvanceTo(At(930)); });
    EXPECT_NE(inOneGo, 0u);
    // From 8:59 to 9:30 are 1,860,000 ms, which 1550 divides into 1200 advances without a rest, so
    // this run ends at the same moment as the others.
    EXPECT_EQ(inOneGo, Checksum([](DemoMarket& market) {
        while (market.Now() < At(930))
            market.Advance(1550);
    }));
    // Jumps far ahead, back to one second before the end, and then runs on: a seek must leave
    // nothing behind that changes what is read later.
    EXPECT_EQ(inOneGo, Checksum([](DemoMarket& market) {
        market.Seek(Date, 131500);
        market.Seek(Date, 92959);
        market.AdvanceTo(At(930));
    }));
    // The value of the seed that the program starts with, on every machine.
    EXPECT_EQ(Shared().TheWorld().prices.BarOn(Find("2330.TW"), Shared().TheWorld().firstDay).reference, 96800);
}

TEST(DemoMarket, FallsToItsLimits)
{
    auto options = Small();
    options.isFalling = true;
    DemoMarket market(options);
    // Reads the falling market; QuoteAt, with the capital letter, reads the ordinary one that is
    // shared.
    auto quoteAt = [&](const char* id, Moment moment) {
        Quote quote;
        EXPECT_TRUE(market.Read(market.Symbols()->Find(id), moment, quote));
        return quote;
    };
    for (auto id : { "2330.TW", "2317.TW", "FITX*1.TF", "FITX01.TF" }) {
        SCOPED_TRACE(id);
        auto quote = quoteAt(id, At(1130));
        int32_t limit = quote.Get(FieldDownLimit);
        EXPECT_EQ(quote.Get(FieldPrice), limit);
        // At the limit nobody bids any more, while the sellers wait at the limit price itself.
        EXPECT_EQ(quote.Get(FieldBid), NoValue);
        EXPECT_EQ(quote.Get(FieldAsk), limit);
        // At half past nine the fall is still under way, so the limit must be reached later than
        // that.
        EXPECT_GT(quoteAt(id, At(930)).Get(FieldPrice), limit);
        // Both markets have the same day before, so the price that the fall is measured from must
        // be equal.
        EXPECT_EQ(quote.Get(FieldReference), QuoteAt(id, At(1130)).Get(FieldReference)) << "the past stays";
        // The next day starts from the limit, so the price must still have stood there at the
        // close.
        EXPECT_EQ(quoteAt(id, At(1000, 20240924)).Get(FieldReference), limit);
    }
    // Ratios count hundredths of a percent: -1000 is a fall of 10%, with 0.1% to spare for the
    // index.
    EXPECT_NEAR(quoteAt("TSE.TW", At(1130)).Get(FieldChangeRatio), -1000, 10);
}

// Adds up the trades and the minute bars separately and holds both against the quote. An error in
// one of the three ways of reading a day shows as a difference between them.
TEST(DemoMarket, FiguresOfADayAgree)
{
    for (auto id : { "2330.TW", "1819.TW", "0050.TW", "TSE.TW", "TSE13.TW", "FITX*1.TF", "FITXN*1.TF", "0700.HK",
             "600000.SH", "AAPL.US", "HSI.HK" })
        for (int hhmm : { 905, 1047, 1215, 1400 }) {
            SCOPED_TRACE(std::string(id) + " " + std::to_string(hhmm));
            auto quote = QuoteAt(id, At(hhmm));
            auto trades = ReadAt(id, 1, At(hhmm)), minutes = ReadAt(id, 50, At(hhmm)),
                 prices = ReadAt(id, 54, At(hhmm)), totals = ReadAt(id, 55, At(hhmm));
            int last = trades.Size() - 1;
            // There is one price record for each trade and one record of totals for each minute
            // bar.
            ASSERT_EQ(prices.Size(), trades.Size());
            ASSERT_EQ(totals.Size(), minutes.Size());
            // A symbol may have no trades yet, as before its market opens. Then it must have no
            // price either, and the loops below, which start from trade 0, are skipped.
            if (last < 0) {
                EXPECT_EQ(quote.Get(FieldPrice), NoValue);
                continue;
            }
            // The sums are 64 bits wide, as the volumes of an index add up over many trades.
            int64_t volume = 0, barVolume = 0;
            int32_t high = trades.Get(0, FieldPrice), low = high, barHigh = 0,
                    barLow = std::numeric_limits<int32_t>::max();
            for (int i = 0; i <= last; ++i) {
                // Hong Kong reports some trades in shares.
                bool isInShares = trades.Get(i, FieldMark) != NoValue && id == std::string_view("0700.HK");
                // Such a trade is divided by the unit before it is added, and the rest is dropped:
                // 250 shares at a unit of 100 would count as 2.
                volume += trades.Get(i, FieldLastVolume) / (isInShares ? quote.Get(FieldVolumeUnit) : 1);
                high = std::max(high, trades.Get(i, FieldPrice));
                low = std::min(low, trades.Get(i, FieldPrice));
            }
            for (int i = 0; i < minutes.Size(); ++i) {
                // In the minute set, field 515 is added up as volume, 512 and 513 bound the high
                // and low, and 511 and 514 are held against the open and the last price of the
                // quote.
                barVolume += minutes.Get(i, 515);
                barHigh = std::max(barHigh, minutes.Get(i, 512));
                barLow = std::min(barLow, minutes.Get(i, 513));
                EXPECT_EQ(minutes.Get(i, FieldTime), totals.Get(i, FieldTime));
            }
            EXPECT_EQ(quote.Get(FieldVolume), volume);
            EXPECT_EQ(barVolume, volume);
            EXPECT_EQ(quote.Get(FieldHigh), high);
            EXPECT_EQ(barHigh, high);
            EXPECT_EQ(quote.Get(FieldLow), low);
            EXPECT_EQ(barLow, low);
            EXPECT_EQ(quote.Get(FieldPrice), trades.Get(last, FieldPrice));
            EXPECT_EQ(quote.Get(FieldOpen), minutes.Get(0, 511));
            EXPECT_EQ(minutes.Get(minutes.Size() - 1, 514), quote.Get(FieldPrice));
            // Not an equality: a trade may count for neither side.
            EXPECT_LE(quote.Get(FieldInnerVolume) + quote.Get(FieldOuterVolume), quote.Get(FieldVolume));
            if (quote.Get(FieldBidVolumes) != NoValue) {
                int32_t sum = 0;
                for (int i = 0; i < 5; ++i)
                    sum += std::max(0, quote.Get(FieldBidVolumes + i));
                EXPECT_EQ(quote.Get(106), sum);
                // Bid and ask must not meet or cross, unless there is no ask at all.
                EXPECT_TRUE(quote.Get(FieldAsk) == NoValue || quote.Get(FieldBid) < quote.Get(FieldAsk));
            }
        }
}

TEST(DemoMarket, OrdersRestAfterTheClose)
{
    // FITX*1.TF stands here and not FITXN*1.TF, because the latter trades on through the evening
    // and its book keeps moving.
    for (auto id : { "2330.TW", "FITX*1.TF", "6700.TE" })
        EXPECT_EQ(QuoteAt(id, At(1520)).Get(FieldBidVolumeSum), QuoteAt(id, At(2200)).Get(FieldBidVolumeSum)) << id;
}

// Reading again into the same Records continues from what they hold. This must end with the same
// records as one reading from nothing, including the minute that was unfinished at an earlier
// reading and has to be revised.
TEST(DemoMarket, SetsGrowToWhatOneReadingGives)
{
    auto& market = Shared();
    for (auto id : { "2330.TW", "TSE.TW", "FITXN*1.TF", "0700.HK", "TXO00.TF" }) {
        auto symbol = Find(id);
        auto sets = SetsOf(market.TheWorld(), symbol);
        // The mask has a bit for each set; a symbol is asked only for the sets it has.
        for (int set = 1; set < 64; ++set) {
            if (!(sets & SetBit(set)))
                continue;
            Records grown, whole;
            // Steps of 7 minutes 17 seconds drift across the minute, so the twelve readings stop
            // at different points within a bar. The last one at 10:10 then matches the moment of
            // the whole reading.
            for (Moment moment = At(845); moment < At(1010); moment += 437 * Second)
                ASSERT_TRUE(market.Read(symbol, set, moment, grown));
            market.Read(symbol, set, At(1010), grown);
            market.Read(symbol, set, At(1010), whole);
            ASSERT_EQ(grown.Size(), whole.Size()) << id << " set " << set;
            // Sizes were asserted first, so both can be indexed alike. The fields come from the
            // layout, which makes the check cover every column of the set.
            for (int i = 0; i < whole.Size(); ++i)
                for (int column = 0; column < whole.Layout()->FieldCount(); ++column) {
                    int field = whole.Layout()->FieldAt(column);
                    ASSERT_EQ(grown.Get(i, field), whole.Get(i, field))
                        << id << " set " << set << " record " << i << " field " << field;
                }
        }
    }
}

TEST(DemoMarket, ClassesOfIssuesAddUpToTheMarket)
{
    auto market = ReadAt("TSE.TW", 33, At(1130));
    // From 9:00 to 11:30 are 150 minutes; with both ends counted that makes 151 records.
    ASSERT_EQ(market.Size(), 151);
    std::vector<Records> parts;
    // Set 33 is the whole, and these five are the classes it must split into without overlap or
    // remainder.
    for (int set : { 34, 35, 36, 37, 63 })
        parts.push_back(ReadAt("TSE.TW", set, At(1130)));
    for (int i = 0; i < market.Size(); ++i)
        for (int column = 1; column < market.Layout()->FieldCount(); ++column) {
            int field = market.Layout()->FieldAt(column);
            int64_t sum = 0;
            for (auto& part : parts)
                sum += part.Get(i, field);
            ASSERT_EQ(market.Get(i, field), sum) << "field " << field;
        }
    auto quote = QuoteAt("TSE.TW", At(1130));
    EXPECT_GT(quote.Get(56), 0);
    EXPECT_GE(quote.Get(59), 1);
    // These three fields split the volume of the index among them, so no trade may be missing or
    // counted twice.
    EXPECT_EQ(quote.Get(61) + quote.Get(62) + quote.Get(65), quote.Get(FieldVolume));
}

// At five in the morning the index still shows the trading day before. That day lies before the
// market's first day, for which World makes the index without asking for the breadth, so its sets
// need a check of their own.
TEST(DemoMarket, BeforeTheOpeningAnIndexHasTheIssuesOfTheDayBefore)
{
    auto quote = QuoteAt("TSE.TW", At(500));
    auto issues = ReadAt("TSE.TW", SetUpDownIssues, At(500)), depths = ReadAt("TSE.TW", SetDepth, At(500));
    // The last record of the set and the quote describe the same moment and must tell the same
    // count.
    EXPECT_EQ(issues.Get(issues.Size() - 1, FieldUpIssues), quote.Get(FieldUpIssues));
    for (int i = 0; i < depths.Size(); ++i)
        ASSERT_LT(depths.Get(i, FieldDepthBidValue), 10'000'000) << "the book of one issue with all money";
}

// Walks from the daily bars to the minutes: the last finished day must lead to today's reference,
// the adjusted bars must meet the plain ones at the end, and the minutes of a day must reach its
// high and low.
TEST(DemoMarket, HistoryLeadsUpToToday)
{
    auto& market = Shared();
    for (auto id : { "2330.TW", "2317.TW", "TSE.TW", "FITX*1.TF", "AAPL.US" }) {
        SCOPED_TRACE(id);
        auto symbol = Find(id);
        auto days = market.Bars(symbol, { .count = 3000 }, At(1000));
        ASSERT_GT(days.size(), 2300u);
        EXPECT_EQ(days.back().date, market.HistoryDate(symbol, 8, At(1000)));
        // The running day isn't among the bars unless it is asked for, so at ten o'clock the last
        // close is yesterday's, which is today's reference.
        EXPECT_EQ(days.back().close, QuoteAt(id, At(1000)).Get(FieldReference));
        auto adjusted = market.Bars(symbol, { .frequency = 11, .count = 3000 }, At(1000));
        EXPECT_EQ(adjusted.back().close, days.back().close);
        // Adjusting moves the past down or leaves it, while the newest bar, compared above, stays
        // as it is.
        EXPECT_LE(adjusted.front().close, days.front().close);

        auto minutes = market.Bars(symbol, { .frequency = 2, .count = 3000 }, At(1000));
        ASSERT_FALSE(minutes.empty());
        std::map<int, std::array<int32_t, 2>> ranges;
        for (auto& bar : minutes)
            if (bar.time > 84500 && bar.time <= 134500) {
                // The first minute of a date enters its own high and low; for the others
                // try_emplace changes nothing and the next line widens the range.
                auto [range, isNew] = ranges.try_emplace(bar.date, std::array { bar.high, bar.low });
                range->second = { std::max(range->second[0], bar.high), std::min(range->second[1], bar.low) };
            }
        // The 3000 minutes hold today's 75 of the future and nine whole sessions of 300, 2775 in
        // all. A tenth day would be cut off at its start and could lack its high or low.
        for (auto day = days.end() - 9; day != days.end(); ++day)
            if (ranges.contains(day->date)) {
                EXPECT_EQ(ranges[day->date][0], day->high) << day->date;
                EXPECT_EQ(ranges[day->date][1], day->low) << day->date;
            }
    }
    // Asking for more bars than there are gives those that exist: thirty here, and none on the
    // next line.
    EXPECT_EQ(market.Bars(Find(ScriptSymbols::Young), { .count = 100 }, At(1000)).size(), 30u);
    EXPECT_TRUE(market.Bars(Find(ScriptSymbols::WithoutHistory), { .count = 100 }, At(1000)).empty());
}

TEST(DemoMarket, RanksAllCompanies)
{
    // Not a small market: the lists are checked against all companies.
    DemoMarket market({ .date = 20260105, .time = 110000 });
    // Ranks the companies by their quotes, independently of the groups, and looks for the largest
    // 45 in the list of the market. Only membership is checked, not the order.
    auto expectLargest = [&](int kind, std::string_view list, auto field) {
        std::vector<std::pair<double, std::string>> values;
        for (auto& symbol : market.TheWorld().universe.symbols) {
            Quote quote;
            // Warrants are of TypeStock as well; subType 0 leaves them out.
            if (symbol.type == TypeStock && symbol.subType == 0 && market.Read(symbol.number, market.Now(), quote))
                values.emplace_back(quote.GetNumber(field), symbol.id);
        }
        std::ranges::sort(values, std::greater());
        auto groups = market.Groups(kind);
        std::vector<std::string> ranked;
        for (auto& group : *groups) {
            // The list may stand in any group of the kind. If it is missing, ranked stays empty
            // and every company is reported.
            for (auto& inner : group.groups)
                ranked = inner.id == list ? inner.symbols : ranked;
        }
        for (auto& [value, id] : std::span(values).first(45))
            EXPECT_TRUE(std::ranges::count(ranked, id)) << list << " lacks " << id;
    };
    expectLargest(3, "L0101", FieldValue);
    expectLargest(2, "G15010010", FieldMarketValue);
}

// The volume at 14:00 stands for the whole day. The estimate must lie within 35% of it already
// five minutes after the opening, when few trades are known to judge from.
TEST(DemoMarket, EstimatesTheVolumeOfTheDayFromItsStartOn)
{
    for (auto id : { "TSE.TW", "OTC.TW", "2330.TW", "FITX*1.TF", "FITXN*1.TF" }) {
        double whole = QuoteAt(id, At(1400)).Get(FieldVolume);
        for (int time : { 905, 930, 1000, 1200, 1400 })
            EXPECT_NEAR(QuoteAt(id, At(time)).Get(FieldEstimatedVolume) / whole, 1, 0.35) << id << " at " << time;
    }
}

// Those of an index come from two thousand stocks.
TEST(DemoMarket, HistoryMakesNoTradesAnew)
{
    DemoMarket market({ .date = 20260105, .time = 100000, .isSmall = true });
    // Moves past the first date, so that the history contains days from firstDay on. Making such a
    // day for an index would need the trades of its stocks.
    for (int day = 0; day < 4; ++day)
        market.NextDay();
    auto before = market.TheWorld().GetCachedBytes();
    EXPECT_EQ(market.Bars(market.Symbols()->Find("TSE.TW"), { .count = 300 }, market.Now()).size(), 300u);
    // An unchanged number of bytes shows that the 300 bars came without a single new trading day
    // in the cache.
    EXPECT_EQ(market.TheWorld().GetCachedBytes(), before);
}

// The weeks before the end of 2025 must look alike to markets that start one week or a whole year
// after them. A past that was counted from the start date would differ between them.
TEST(DemoMarket, HasOnePastWheneverItStarts)
{
    constexpr int Starts[] = { 20260105, 20260119, 20260211, 20261228 };
    constexpr int First = 20251120, Last = 20251231;
    std::map<std::string, std::vector<std::tuple<int, int, int, int>>> known;
    for (int start : Starts) {
        DemoMarket market({ .date = start, .time = 100000, .isSmall = true });
        for (std::string id : { "2330.TW", "1101.TW", "TSE.TW", "FITX*1.TF", "FITXN*1.TF", "FITX*2.TF", "HSIF*1.HK",
                 "0700.HK", "AAPL.US", "SPX.US", "TWD.FX" }) {
            SCOPED_TRACE(id + " " + std::to_string(start));
            std::vector<std::tuple<int, int, int, int>> past;
            auto symbol = market.Symbols()->Find(id);
            // Goes forward from First and asks for more bars than the range has; the condition
            // below cuts off what lies beyond Last.
            for (auto& bar : market.Bars(symbol, { .date = First, .count = 1000, .isBackward = false }, market.Now()))
                if (bar.date >= First && bar.date <= Last)
                    past.emplace_back(bar.date, bar.high, bar.low, bar.close);
            // Guards the comparison, which would also hold if every past were empty.
            EXPECT_GT(past.size(), 25u);
            // The first market enters its past; for later ones try_emplace keeps the stored one
            // and returns it, so each is compared with the first.
            EXPECT_EQ(known.try_emplace(id, past).first->second, past);
            auto last = market.Bars(symbol, { .count = 1 }, market.Now());
            // Called on the spot: the close of the last bar must be the reference that the quote
            // starts from.
            EXPECT_EQ(last.back().close, [&] {
                Quote quote;
                market.Read(symbol, market.Now(), quote);
                return quote.Get(FieldReference);
            }());
        }
        // The strikes stand around the index, and warrants live on.
        auto index
            = market.TheWorld().prices.ReferenceOn(market.TheWorld().universe.marketIndex, TradingDayNumber(start));
        int below = 0, above = 0;
        for (auto& symbol : market.TheWorld().universe.symbols) {
            // Counts calls only, as each strike would otherwise count twice.
            if (symbol.product == "TXO" && symbol.right == 'C')
                ++(symbol.strike < index ? below : above);
            if (symbol.type == TypeStock && symbol.subType == SubTypeWarrant)
                EXPECT_GT(symbol.expiry, start) << symbol.id;
        }
        // Four months with twenty strikes on each side make 80, so more than 70 leaves a little
        // room for strikes that stand unevenly around the index.
        EXPECT_GT(std::min(below, above), 70) << "twenty in each of four months";
    }
}

// The three days from Friday the 16th are days to come for the first market and history for the
// second. World makes them differently, depending on whether they lie before firstDay, yet both
// must give the same bars.
TEST(DemoMarket, ADayToComeIsTheSameOnceItIsPast)
{
    constexpr int First = 20260116, Days = 3, Later = 20260123; // a settlement lies between
    DemoMarket before({ .date = First, .time = 100000, .isSmall = true }),
        after({ .date = Later, .time = 100000, .isSmall = true });
    for (auto id : { "2330.TW", "FITX02.TF", "FITXN03.TF", "FITX*1.TF", "FITXN*2.TF", "FITX02-03.TF", "HSIF02.HK",
             "TSE.TW", "TSE13.TW", ScriptSymbols::LimitUp, ScriptSymbols::LimitDown }) {
        SCOPED_TRACE(id);
        auto bars = [&](DemoMarket& market) {
            BarQuery query { .date = First, .count = Days, .isBackward = false };
            // Both are asked at the same moment, which lies ahead of the clock of one of them; a
            // reading depends on its moment and not on how far the market has run.
            return market.Bars(market.Symbols()->Find(id), query, At(1100, Later));
        };
        auto future = bars(before), past = bars(after);
        ASSERT_EQ(future.size(), size_t(Days));
        ASSERT_EQ(past.size(), size_t(Days));
        for (int i = 0; i < Days; ++i) {
            EXPECT_EQ(std::tuple(future[i].date, future[i].high, future[i].low, future[i].close),
                std::tuple(past[i].date, past[i].high, past[i].low, past[i].close));
            // Prices must agree exactly, but the volume only to 2%.
            EXPECT_NEAR(past[i].volume / future[i].volume, 1, 0.02) << future[i].date;
        }
        Quote quotes[2];
        before.Read(before.Symbols()->Find(id), At(1100, Later), quotes[0]);
        after.Read(after.Symbols()->Find(id), At(1100, Later), quotes[1]);
        // Open interest is compared on the later date, after the settlement.
        EXPECT_EQ(quotes[0].Get(FieldOpenInterest), quotes[1].Get(FieldOpenInterest));
    }
}

// Both markets start after the 2nd of January, one and a half and three and a half weeks before
// the options of February would be settled at the earliest by their month; the minutes of that day
// must not depend on the start.
TEST(DemoMarket, MinutesOfAnOptionStayAsTheyWere)
{
    constexpr int Starts[] = { 20260105, 20260119 }, Day = 20260102, OneMinute = 2;
    std::map<std::string, std::vector<std::tuple<int, int, int, int>>> known;
    int compared = 0;
    for (int start : Starts) {
        DemoMarket market({ .date = start, .time = 100000, .isSmall = true });
        for (auto& option : market.TheWorld().universe.symbols) {
            // Dividing yyyymmdd by 100 leaves the month, so this takes all expiries of February
            // 2026.
            if (option.product != "TXO" || option.type != TypeOption || option.expiry / 100 != 202602)
                continue;
            std::vector<std::tuple<int, int, int, int>> minutes;
            BarQuery query { .frequency = OneMinute, .date = Day, .count = 300, .isBackward = false };
            for (auto& bar : market.Bars(option.number, query, market.Now()))
                if (bar.date == Day && bar.time <= 134500) // the night behind it is the next day's
                    minutes.emplace_back(bar.time, bar.high, bar.low, bar.volume);
            auto [place, isNew] = known.try_emplace(option.id, minutes);
            EXPECT_EQ(place->second, minutes) << option.id;
            // Counts only options that both markets have and that traded, so that empty lists
            // can't make the test succeed.
            compared += !isNew && !minutes.empty();
        }
    }
    EXPECT_GT(compared, 20);
}

// A call and a put of one strike are together worth as much as the future, by day and by night.
TEST(DemoMarket, OptionsAndFuturesFollowTheIndexThroughTheNight)
{
    constexpr int Today = 20260105, Tomorrow = 20260106;
    DemoMarket market({ .date = Today, .isSmall = true });
    auto& world = market.TheWorld();
    auto priceAt = [&](std::string_view id, Moment moment) {
        Quote quote;
        market.Read(world.universe.Find(id), moment, quote);
        return quote.Get(FieldPrice);
    };
    for (auto moment : { At(1000, Today), At(1501, Today), At(2200, Today), At(459, Tomorrow), At(1000, Tomorrow) }) {
        // Rounds to the nearest strike of 100 points: a future at 2,765,300 hundredths, or 27,653
        // points, gives 2,770,000.
        int future = priceAt("FITXN01.TF", moment), strike = (future + 5000) / 10000 * 10000;
        // Ids carry the strike in whole points, as 27700 in the example.
        auto code = std::to_string(strike / 100);
        // A6 is the call of January 2026 and M6 its put, twelve letters further on.
        int call = priceAt("TXO" + code + "A6.TF", moment), put = priceAt("TXO" + code + "M6.TF", moment);
        // Buying the call and selling the put is worth the future less the strike, so strike +
        // call - put must give the future back, here to 0.3%.
        EXPECT_NEAR(strike + call - put, future, 0.003 * future) << moment;
    }
    // This option trades only by day, so its price in the evening is still that of the afternoon.
    EXPECT_EQ(priceAt("TEO01180A6.TF", At(2200, Today)), priceAt("TEO01180A6.TF", At(1400, Today))) << "has no night";
}

// Each spot symbol must repeat the volatility of its own index, TXO00.TF that of TSE.TW and
// TEO00.TF that of TSE23.TW, or a window would show a figure that doesn't explain the prices.
TEST(DemoMarket, TheSpotOfOptionsTellsTheVolatilityByWhichTheyArePriced)
{
    for (auto [spot, index] : { std::pair("TXO00.TF", "TSE.TW"), std::pair("TEO00.TF", "TSE23.TW") })
        EXPECT_EQ(QuoteAt(spot, At(1000)).GetNumber(FieldSpotVolatility),
            QuoteAt(index, At(1000)).GetNumber(FieldSpotVolatility))
            << spot;
}

// On the last day, an option is worth more than its inner value in the morning and exactly that at
// the close. Time value is judged over all options together, since one far from the index may have
// next to none.
TEST(DemoMarket, AnOptionHasTimeValueUntilItsLastClose)
{
    constexpr int LastDay = 20260121;
    DemoMarket market({ .date = LastDay, .isSmall = true });
    auto index = market.TheWorld().universe.marketIndex;
    Quote spot, quote;
    double timeValue = 0; // of all together, in the morning
    for (auto& option : market.TheWorld().universe.symbols) {
        if (option.product != "TXO" || option.type != TypeOption || option.expiry != LastDay)
            continue;
        // Fills spot and quote for the given time and returns the inner value. It has to run
        // before quote is read, as both variables are shared by the two readings.
        auto read = [&](int hhmm) {
            market.Read(index, At(hhmm, LastDay), spot);
            market.Read(option.number, At(hhmm, LastDay), quote);
            int above = spot.Get(FieldPrice) - option.strike;
            // With the index at 2,185,600 and a strike of 2,180,000, the call is worth 5,600 and
            // the put, at -5,600, is cut to 0.
            return std::max(option.right == 'C' ? above : -above, 0);
        };
        int inner = read(910);
        // An option that hasn't traded yet has no price and adds nothing.
        timeValue += quote.Get(FieldPrice) != NoValue ? quote.Get(FieldPrice) - inner : 0;
        inner = read(1330);
        // By 13:30 the contract has ended, and its settlement may differ from the inner value by
        // one hundredth of a point at most.
        EXPECT_NEAR(quote.Get(FieldSettlement), inner, 1) << option.id;
    }
    // 10,000 hundredths are 100 points over all strikes.
    EXPECT_GT(timeValue, 10000);
}

// Collects the options listed in each market and looks for them in the markets that start later.
// Whoever holds one must still find it there as long as it hasn't expired.
TEST(DemoMarket, WhatCouldBeBoughtTradesToItsEnd)
{
    constexpr int Starts[] = { 20260105, 20260302, 20260310, 20260401 };
    std::vector<Symbol> options;
    for (int start : Starts) {
        DemoMarket market({ .date = start, .isSmall = true });
        for (auto& option : options) {
            // The expiry date itself counts, as the option trades on its last day.
            if (option.expiry >= start)
                EXPECT_NE(market.Symbols()->Find(option.id), NoSymbol) << option.id << " " << start;
        }
        // The universe also holds options that aren't listed at the start; only those that Symbols
        // finds could have been bought.
        for (auto& symbol : market.TheWorld().universe.symbols)
            if (symbol.type == TypeOption && market.Symbols()->Find(symbol.id) != NoSymbol)
                options.push_back(symbol);
    }
}

TEST(DemoMarket, ContractsStepAsTheirRulesSay)
{
    // Ticks are in hundredths of a point: 100 is a whole point, 20 is 0.2 and 5 is 0.05.
    constexpr std::pair<const char*, int> ticks[]
        = { { "FITX*1.TF", 100 }, { "FITE*1.TF", 5 }, { "FITF*1.TF", 20 }, { "FIGT*1.TF", 5 } };
    for (auto [id, tick] : ticks) {
        auto quote = QuoteAt(id, At(1000));
        // Neighbouring levels of the book lie one tick apart.
        EXPECT_EQ(quote.Get(FieldAskPrices + 1) - quote.Get(FieldAskPrices), tick) << id;
    }
}

// FITX*1.TF, FITX10.TF and the two with an N are names of one contract in October, so price and
// open interest must be identical during the day session and after it.
TEST(DemoMarket, OneContractHasOnePrice)
{
    for (int hhmm : { 846, 905, 1047, 1215, 1344, 1400 }) {
        auto price = QuoteAt("FITX*1.TF", At(hhmm)).Get(FieldPrice);
        auto interest = QuoteAt("FITX*1.TF", At(hhmm)).Get(FieldOpenInterest);
        for (auto id : { "FITX10.TF", "FITXN10.TF", "FITXN*1.TF" }) {
            EXPECT_EQ(QuoteAt(id, At(hhmm)).Get(FieldPrice), price) << id << " " << hhmm;
            EXPECT_EQ(QuoteAt(id, At(hhmm)).Get(FieldOpenInterest), interest) << id;
        }
        constexpr int Points = 100;
        // These are contracts of their own on the same index and may stand up to three points
        // away.
        for (auto id : { "FIMTX*1.TF", "FIMTXN*1.TF", "FITMF*1.TF" })
            EXPECT_NEAR(QuoteAt(id, At(hhmm)).Get(FieldPrice), price, 3 * Points) << id << " " << hhmm;
    }
}

TEST(DemoMarket, ASpreadIsTheFutureLessItsIndex)
{
    constexpr int DailyBasis = 23;
    auto future = QuoteAt("FITX*1.TF", At(1500)), index = QuoteAt("TSE.TW", At(1500));
    // Dividing by a floating-point 100 keeps the fraction: a future at 21,856.50 over an index of
    // 21,830.00 has a spread of 26.5 and a basis of -26.5.
    auto spread = (future.Get(FieldPrice) - index.Get(FieldPrice)) / 100.;
    EXPECT_NE(spread, 0);
    EXPECT_EQ(future.GetNumber(FieldSpread), spread);
    EXPECT_EQ(future.GetNumber(FieldBasis), -spread);
    EXPECT_EQ(index.GetNumber(FieldSpread), spread);
    auto minutes = ReadAt("FITX*1.TF", SetRunningTotals, At(1500));
    // The minute set holds the basis in hundredths, hence the factor.
    EXPECT_EQ(minutes.Get(minutes.Size() - 1, FieldMinuteBasis), -spread * 100);
    // Asked on the next morning, when the series of days has come to include the day just read.
    auto days = Shared().Series(Find("FITX*1.TF"), { .kind = DailyBasis }, At(900, 20240924));
    EXPECT_EQ(days.back().date, Date);
    EXPECT_NEAR(days.back().values[0], -spread, 0.001);
}

// Until its session ends at 13:45 a contract shows the reference as its settlement. A minute later
// it shows the last price, which then is the reference of the next day.
TEST(DemoMarket, AContractIsSettledWhenItsSessionEnds)
{
    for (auto id : { "FITX*1.TF", "FITXN*1.TF", "FIMTX11.TF" }) {
        auto open = QuoteAt(id, At(1340)), closed = QuoteAt(id, At(1346));
        EXPECT_EQ(open.Get(FieldSettlement), open.Get(FieldReference)) << id;
        EXPECT_EQ(closed.Get(FieldSettlement), closed.Get(FieldPrice)) << id;
        EXPECT_EQ(closed.Get(FieldSettlement), QuoteAt(id, At(900, 20240924)).Get(FieldReference)) << id;
    }
}

TEST(DemoMarket, ACalendarSpreadCostsWhatItsLegsTell)
{
    for (int hhmm : { 850, 915, 1003, 1118, 1231, 1344 }) {
        // The division leaves whole points, so rounding of the three prices uses up part of the
        // tolerance of 8 points.
        auto price = [&](const char* id) { return QuoteAt(id, At(hhmm)).Get(FieldPrice) / 100; };
        // The spread is the later month less the nearer one.
        EXPECT_NEAR(price("FITX10-11.TF"), price("FITX11.TF") - price("FITX10.TF"), 8) << hhmm;
    }
}

// Takes one market through a settlement. The cases must stand in order of time, because the clock
// only runs forward from one to the next.
TEST(DemoMarket, ContractsEndAtHalfPastOneAndTheEveningHasTheNext)
{
    constexpr int Settlement = 20260121; // a third Wednesday
    DemoMarket market({ .date = 20260120, .time = 140000, .isSmall = true });
    NoticeQueue queue;
    market.Attach(queue);
    // What each moment must show: the contracts behind the first and second continuous symbol, the
    // close of the day session, and whether the January contracts and the week's options are still
    // listed.
    struct {
        int date, hhmm;
        const char *near, *nextNear;
        int close;
        bool isListed, isWeekListed;
    } cases[] = {
        { 20260120, 1400, "FITXN01.TF", "FITXN02.TF", 1345, true, true },
        { 20260120, 1501, "FITXN01.TF", "FITXN02.TF", 1330, true, true },
        { Settlement, 1340, "FITXN01.TF", "FITXN02.TF", 1330, true, true },
        { Settlement, 1501, "FITXN02.TF", "FITXN03.TF", 1345, false, true },
        { 20260129, 900, "FITXN02.TF", "FITXN03.TF", 1345, false, false },
    };
    for (auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.date << " " << c.hhmm);
        // Drops the notices of the previous case, so that isTold speaks of this step alone.
        queue.Clear();
        market.AdvanceTo(At(c.hhmm, c.date));
        auto symbols = market.Symbols();
        auto& near = symbols->At(symbols->Find("FITXN*1.TF"));
        // On the evening of the 20th the trading day is already the 21st: January is still the
        // near month, but it closes at 13:30. On the evening of the 21st February has taken its
        // place and closes at 13:45 again.
        EXPECT_EQ(near.readId, c.near);
        EXPECT_EQ(near.tradeId, symbols->At(symbols->Find(c.near)).tradeId);
        EXPECT_EQ(symbols->At(symbols->Find("FITXN*2.TF")).readId, c.nextNear);
        // A session holds opening and closing time as one number, the closing time in its last
        // four digits.
        EXPECT_EQ(near.sessions[2] % 10000, c.close);
        for (auto id : { "FITX01.TF", "FITXN01.TF", "FITX01-02.TF" })
            EXPECT_EQ(symbols->Find(id) != NoSymbol, c.isListed) << id;
        // A week ends, and the month behind the others is listed when the first has ended.
        for (auto [expiry, isListed] : { std::pair(20260128, c.isWeekListed), { 20260415, !c.isListed } }) {
            auto option = std::ranges::find_if(market.TheWorld().universe.symbols,
                [&](auto& symbol) { return symbol.type == TypeOption && symbol.expiry == expiry; });
            // An option that is missing from the universe would be a fault of another kind than
            // one that isn't listed, and its id couldn't be read.
            ASSERT_NE(option, market.TheWorld().universe.symbols.end());
            EXPECT_EQ(symbols->Find(option->id) != NoSymbol, isListed) << expiry;
        }
        bool isTold = false;
        for (Notice notice; queue.Take(notice);)
            isTold |= notice.kind == NoticeExchangeEnd && notice.value == ExchangeTaiwanFutures;
        // The first case stands at the moment where the market starts, so no day has changed yet;
        // each later step crosses a change of the exchange's day.
        EXPECT_EQ(isTold, &c != cases);
    }
    EXPECT_EQ(market.Symbols()->Find("HSIF01.HK"), NoSymbol);
    EXPECT_EQ(market.Symbols()->At(market.Symbols()->Find("HSIF*1.HK")).readId, "HSIF02.HK");
    Quote last;
    // Looks back from the 29th to the settlement day. At 13:40 the continuous symbol must show the
    // contract of that time, which had closed ten minutes before.
    market.Read(market.Symbols()->Find("FITXN*1.TF"), At(1340, Settlement), last);
    EXPECT_EQ(last.Get(FieldState), StateClosed);
    EXPECT_EQ(last.Get(FieldLastTradingDate), Settlement);
}

TEST(DemoMarket, AnAmericanDayIsDatedByItsEvening)
{
    auto& market = Shared();
    for (auto id : { "SPX.US", "AAPL.US" }) {
        auto symbol = Find(id);
        auto night = At(2200, 20240924);
        auto minutes = market.Bars(symbol, { .frequency = 2, .count = 1 }, night);
        ASSERT_EQ(minutes.size(), 1u);
        EXPECT_EQ(minutes[0].date, 20240924);
        // The running period is included, as that night is still going on at 22:00.
        EXPECT_EQ(market.Bars(symbol, { .count = 1, .hasRunningPeriod = true }, night).back().date, 20240924) << id;
        // In the morning it still shows that night.
        EXPECT_EQ(QuoteAt(id, At(1000, 20240925)).date, 20240924) << id;
    }
}

// New York changes its clocks between the two dates in March and again between those around the
// end of October, while Taiwan keeps its own. The opening at 9:30 there is 22:30 here in winter
// and 21:30 in summer.
TEST(DemoMarket, NewYorkOpensAnHourLaterInWinter)
{
    struct {
        int date, opening;
    } cases[] = { { 20260306, 2230 }, { 20260309, 2130 }, { 20261030, 2130 }, { 20261102, 2230 } };
    for (auto& [date, opening] : cases) {
        DemoMarket market({ .date = date, .time = 90000, .isSmall = true });
        auto symbols = market.Symbols();
        // The first four digits of a session are its opening.
        EXPECT_EQ(symbols->At(symbols->Find("AAPL.US")).sessions[0] / 10000, opening) << date;
    }

    // Also of a market that was running when the clock changed.
    DemoMarket market({ .date = 20260306, .time = 120000, .isSmall = true });
    auto symbol = market.Symbols()->Find("AAPL.US");
    // Moves the clock, so the calls below must be in order of time. The date is compared too,
    // because before its sunrise the symbol still shows the last night, which has a volume.
    auto hasOpened = [&](int date, int hhmm) {
        market.AdvanceTo(MidnightOf(date) + SecondsOfClock(hhmm) * Second);
        Quote quote;
        return market.Read(symbol, market.Now(), quote) && quote.Get(FieldVolume) > 0 && quote.date == date;
    };
    EXPECT_FALSE(hasOpened(20260306, 2225));
    EXPECT_TRUE(hasOpened(20260306, 2235));
    EXPECT_FALSE(hasOpened(20260309, 2125));
    EXPECT_TRUE(hasOpened(20260309, 2135));
    EXPECT_EQ(market.Symbols()->At(symbol).sessions[0] / 10000, 2130);
}

TEST(DemoMarket, EveryCompanyHasNews)
{
    auto& market = Shared();
    constexpr int Month = 30;
    for (auto& symbol : market.TheWorld().universe.symbols)
        if (symbol.type == TypeStock && symbol.subType == 0)
            EXPECT_FALSE(market.SymbolHeadlines(symbol.number, Date, Month, At(2000)).empty()) << symbol.id;
}

// Fetches the bars once as a whole and once page by page, each page ending before the first bar of
// the one after it. Joined, they must be the same list.
TEST(DemoMarket, PagesOfBarsJoinWithoutGapsInBothDirections)
{
    auto& market = Shared();
    auto symbol = Find("2330.TW");
    for (int frequency : { 1, 2, 5, 8, 9, 10, 13, 14, 16 }) {
        SCOPED_TRACE(frequency);
        BarQuery query { .frequency = frequency, .count = 200000 };
        auto all = market.Bars(symbol, query, At(1000));
        // More bars to a page for frequency 1, or its long list would take many more queries.
        query.count = frequency == 1 ? 3001 : 201;
        std::vector<Bar> joined;
        for (;;) {
            auto page = market.Bars(symbol, query, At(1000));
            joined.insert(joined.begin(), page.begin(), page.end());
            // A page that isn't full is the last. If the bars fill the pages exactly, an empty one
            // follows and leaves here, before its first bar is touched below.
            if (std::ssize(page) < query.count)
                break;
            // Date, time and stamp together name the oldest bar so far; not being inclusive keeps
            // it from coming twice.
            query.date = page[0].date, query.time = page[0].time, query.stamp = page[0].stamp,
            query.isInclusive = false;
        }
        ASSERT_EQ(joined.size(), all.size());
        for (size_t i = 1; i < all.size(); ++i) {
            ASSERT_EQ(joined[i].close, all[i].close);
            // The three must rise strictly. Two bars with the same key would make the place to
            // continue from ambiguous, and one could be lost between pages.
            ASSERT_LT(std::tuple(all[i - 1].date, all[i - 1].time, all[i - 1].stamp),
                std::tuple(all[i].date, all[i].time, all[i].stamp));
        }
        auto& middle = all[all.size() / 2];
        // Goes forward and includes the bar it starts from, so the first of the five is the middle
        // one itself.
        auto forward
            = market.Bars(symbol, { frequency, middle.date, middle.time, middle.stamp, 5, false, true }, At(1000));
        ASSERT_FALSE(forward.empty());
        EXPECT_EQ(forward[0].close, middle.close);
    }
}

// Builds the longer bars from the one-minute bars and compares them with those the market gives.
TEST(DemoMarket, LongerBarsAreMadeOfTheMinutesInThem)
{
    struct {
        const char* id;
        int open, minutes; // of the session
    } const symbols[] = { { "2330.TW", 540, 270 }, { "FITX*1.TF", 525, 300 } };
    // Frequency code and length in minutes; the codes don't rise with the length.
    const std::pair<int, int> lengths[] = { { 23, 2 }, { 18, 3 }, { 3, 5 }, { 4, 10 }, { 5, 15 }, { 17, 20 }, { 6, 30 },
        { 19, 45 }, { 7, 60 }, { 20, 90 } };
    for (auto& symbol : symbols) {
        auto bars = [&](int frequency) {
            BarQuery query { .frequency = frequency, .date = Date, .count = 2000, .isBackward = false };
            // Read at 13:37, when the future is still trading, so its last bar is unfinished. Both
            // lengths must include the same part of it.
            query.hasRunningPeriod = true;
            // Turns minutes since midnight into hhmmss: 525 is 8 hours and 45 minutes and gives
            // 84500.
            query.time = symbol.open / 60 * 10000 + symbol.open % 60 * 100;
            auto found = Shared().Bars(Find(symbol.id), query, At(1337));
            std::erase_if(found, [](auto& bar) { return bar.date != Date || bar.time > 134500; });
            return found;
        };
        for (auto [frequency, length] : lengths) {
            SCOPED_TRACE(testing::Message() << symbol.id << ", " << length << " minutes");
            std::map<int, Bar> expected; // by the end of the bar
            for (auto& minute : bars(2)) {
                // Counts from 0 and subtracts one because a bar is named by its end: the bar of
                // 9:01 is minute 0 of a session that opens at 540.
                int number = minute.time / 10000 * 60 + minute.time / 100 % 100 - symbol.open - 1;
                // The last bar may be short. For the stock in hours, the minute ending at 13:30
                // has number 269, which falls into the fifth bar; this would end after 300 minutes
                // but is cut to 270, so at 13:30.
                int end = symbol.open + std::min((number / length + 1) * length, symbol.minutes);
                auto& bar = expected.try_emplace(end / 60 * 10000 + end % 60 * 100, minute).first->second;
                // The first minute of a bar was copied in whole, and bar.time still names it.
                // Adding its volume again would count it twice.
                if (bar.time != minute.time)
                    bar.volume += minute.volume;
                bar.close = minute.close;
                bar.high = std::max(bar.high, minute.high);
                bar.low = std::min(bar.low, minute.low);
            }
            auto longer = bars(frequency);
            ASSERT_EQ(longer.size(), expected.size());
            for (auto& bar : longer) {
                // A bar with an unexpected time gets an empty Bar here, so the comparison fails
                // instead of being skipped.
                auto& sum = expected[bar.time];
                EXPECT_EQ(std::tuple(bar.open, bar.high, bar.low, bar.close, bar.volume),
                    std::tuple(sum.open, sum.high, sum.low, sum.close, sum.volume))
                    << bar.time;
            }
        }
    }
}

// First reads the script of the shared market at given moments, then runs a market of its own
// through the listings and checks which notices it sends in which order.
TEST(DemoMarket, PlaysTheScriptOfTheDay)
{
    // Each row is one field at one moment. Most states are characters, so '1' is the code of the
    // character and not 1; the cooling-off state is the plain number 11.
    struct {
        const char* id;
        int hhmm, field, value;
    } cases[] = {
        { "2330.TW", 845, FieldState, '4' },
        { "2330.TW", 905, FieldState, '0' },
        { "2330.TW", 1327, FieldState, '6' },
        { "2330.TW", 1331, FieldState, '1' },
        { "FITX*1.TF", 840, FieldState, '4' },
        { "FITX*1.TF", 846, FieldState, '0' },
        { ScriptSymbols::OpenDelayed, 901, FieldState, '7' },
        { ScriptSymbols::OpenDelayed, 901, FieldPrice, NoValue },
        { ScriptSymbols::Suspended, 1015, FieldState, '2' },
        { ScriptSymbols::Suspended, 1031, FieldState, '0' },
        { ScriptSymbols::CloseDelayed, 1331, FieldState, '3' },
        { ScriptSymbols::CloseDelayed, 1333, FieldState, '1' },
        { ScriptSymbols::DeferredFalling, 1101, FieldDeferral, '1' },
        { ScriptSymbols::DeferredRising, 1101, FieldDeferral, '2' },
        { ScriptSymbols::DeferredRising, 1103, FieldDeferral, '0' },
        { ScriptSymbols::WithoutTrade, 1330, FieldPrice, NoValue },
        { ScriptSymbols::MarketOrder, 932, FieldBid, MarketPrice },
        { ScriptSymbols::MarketOrder, 937, FieldAsk, -MarketPrice },
        { ScriptSymbols::LimitUp, 1200, FieldAsk, NoValue },
        { ScriptSymbols::LimitDown, 1200, FieldBid, NoValue },
        { ScriptSymbols::CoolingOff, 1052, FieldState, 11 },
    };
    for (auto& c : cases)
        EXPECT_EQ(QuoteAt(c.id, At(c.hhmm)).Get(c.field), c.value) << c.id << " at " << c.hhmm << " field " << c.field;
    // While the stock is suspended, no odd lot may trade either, so the last one is no later than
    // ten o'clock.
    EXPECT_LE(QuoteAt(ScriptSymbols::Suspended, At(1029)).Get(FieldOddLotTime), SecondsOfClock(1000));
    auto limitUp = QuoteAt(ScriptSymbols::LimitUp, At(1200));
    EXPECT_EQ(limitUp.Get(FieldPrice), limitUp.Get(FieldUpLimit));
    // Field 468 has a value in the trial before the opening and loses it once trading starts.
    EXPECT_NE(QuoteAt("2330.TW", At(845)).Get(468), NoValue);
    EXPECT_EQ(QuoteAt("2330.TW", At(905)).Get(468), NoValue);
    // Both show five levels of orders before the opening, but only the contract uses its ordinary
    // price, bid and ask for that.
    for (auto* id : { "2330.TW", "FITX*1.TF" }) {
        auto waiting = QuoteAt(id, At(840));
        EXPECT_NE(waiting.Get(FieldBidPrices + 4), NoValue) << id;
        bool isContract = std::string_view(id) != "2330.TW"; // which has no other fields for its trial
        for (int field : { FieldPrice, FieldBid, FieldAsk })
            EXPECT_EQ(waiting.Get(field) != NoValue, isContract) << id;
    }

    DemoMarket market(Small(103000));
    NoticeQueue queue;
    market.Attach(queue);
    EXPECT_EQ(market.Symbols()->Find(ScriptSymbols::ListedLate), NoSymbol);
    EXPECT_NE(market.Symbols()->Find(ScriptSymbols::Delisted), NoSymbol);
    auto emerging = market.Symbols()->Find(ScriptSymbols::EmergingBefore);
    EXPECT_NE(emerging, NoSymbol);
    // Until 10:40 the stock is known under its emerging symbol. FindPresent leads from either name
    // to the one listed at the time, and below, after the change, it leads the other way.
    EXPECT_EQ(market.Symbols()->FindPresent(ScriptSymbols::ListedLate), emerging);
    // Passes 10:40 and 10:45, when the one listing changes and the other ends.
    market.AdvanceTo(At(1121));
    EXPECT_NE(market.Symbols()->Find(ScriptSymbols::ListedLate), NoSymbol);
    EXPECT_EQ(market.Symbols()->Find(ScriptSymbols::Delisted), NoSymbol);
    EXPECT_EQ(market.Symbols()->FindPresent(ScriptSymbols::EmergingBefore),
        market.Symbols()->Find(ScriptSymbols::ListedLate));
    std::vector<int> kinds;
    std::vector<std::string> strategyHits;
    // Strategy messages are kept apart with their text. Notices of groups and news are left out,
    // so that the list below depends only on the script.
    for (Notice notice; queue.Take(notice);)
        if (notice.kind == NoticeMessage && notice.text.starts_with("<XSMsg"))
            strategyHits.push_back(notice.text);
        else if (notice.kind != NoticeGroup
            && (notice.kind < NoticeNewsProviders || notice.kind > NoticeNewsCategories))
            kinds.push_back(notice.kind);
    EXPECT_GT(strategyHits.size(), 6u);
    EXPECT_EQ(market.StrategyHits(market.Now()), strategyHits); // none is lost to who comes late
    // Compares the order as well as the number: a reader relies on the order in which the notices
    // of a change arrive.
    EXPECT_EQ(kinds, (std::vector { 99, 99, 35, 2, 36, 1, 35, 2, 36, 1, 35, 2, 36, 1, 11, 99, 43, 0, 0, 43 }));
}

TEST(DemoMarket, StartsANewDayWithASunrise)
{
    DemoMarket market(Small(132900));
    NoticeQueue queue;
    market.Attach(queue);
    auto symbol = market.Symbols()->Find("2330.TW");
    market.Subscribe(queue, symbol);
    market.AdvanceTo(At(1500));
    Quote today, tomorrow;
    market.Read(symbol, market.Now(), today);
    // Empties the queue, so that the kinds collected below belong to the new day.
    for (Notice notice; queue.Take(notice);) { }
    market.NextDay();
    market.AdvanceTo(At(905, 20240924));
    std::vector<int> kinds;
    for (Notice notice; queue.Take(notice);)
        if (notice.symbol == symbol && notice.kind <= NoticeTick)
            kinds.push_back(notice.kind);
    ASSERT_GE(kinds.size(), 2u);
    EXPECT_EQ(kinds[0], NoticeSunrise);
    // One sunrise for the day, ahead of the first tick: a reader clears its figures on it, and a
    // second one would wipe out trades already shown.
    EXPECT_EQ(std::ranges::count(kinds, int(NoticeSunrise)), 1);
    market.Read(symbol, market.Now(), tomorrow);
    EXPECT_EQ(tomorrow.date, 20240924);
    // The close and volume of one day must return as reference and previous volume of the next.
    EXPECT_EQ(tomorrow.Get(FieldReference), today.Get(FieldPrice));
    EXPECT_EQ(tomorrow.Get(FieldPreviousVolume), today.Get(FieldVolume));
    EXPECT_EQ(market.Bars(symbol, {}, market.Now()).back().close, today.Get(FieldPrice));

    // Nothing reaches a reader that has left.
    market.Detach(queue);
    // Drops what was queued before the reader left, so that anything found a minute later was sent
    // after it.
    queue.Clear();
    market.Advance(Minute);
    EXPECT_EQ(queue.Size(), 0u);
}

// Runs the same stretch twice, once awake and once asleep, up to a moment in the session, after
// the close and two days later. Events must arrive alike, while the ticks of the symbol may be
// condensed.
TEST(DemoMarket, TellsAfterASleepWhatWasMissed)
{
    for (Moment end : { At(1313), At(1400), At(905, Date + 2) }) {
        std::vector<std::tuple<int, int, int, std::string>> events[2];
        for (bool sleeps : { false, true }) {
            DemoMarket market(Small(130000));
            NoticeQueue queue;
            market.Attach(queue);
            auto symbol = market.Symbols()->Find("2330.TW");
            market.Subscribe(queue, symbol);
            // Sleep takes a length of time and AdvanceTo a moment; both end at the same point.
            sleeps ? market.Sleep(end - market.Now()) : market.AdvanceTo(end);
            Notice last;
            for (Notice notice; queue.Take(notice);) {
                if (notice.symbol != symbol) {
                    events[sleeps].emplace_back(notice.kind, notice.value, notice.first, notice.text);
                    continue;
                }
                // After a sleep, the symbol's notices carry the moment of waking, not the moments
                // slept through.
                EXPECT_TRUE(!sleeps || notice.moment == end) << notice.kind;
                last = notice;
            }
            // The last one names all sets, so the reader fetches everything again and needs no
            // list of what changed.
            EXPECT_TRUE(!sleeps || last.sets == AllSets);
        }
        EXPECT_EQ(events[0], events[1]);
    }
}

// Covers the closing auction and the time after it. A reader that reads only when notified must
// end up with the same fields as one that reads now, so no field may change without a notice.
TEST(DemoMarket, TellsOfEveryFieldHowTheDayEnded)
{
    DemoMarket market(Small(132500));
    NoticeQueue queue;
    market.Attach(queue);
    std::vector<std::string> ids { "2330.TW", "TSE.TW", "OTC.TW", "TSE01.TW", "FITX*1.TF", "TXO00.TF", "6700.TE" };
    std::map<SymbolNo, Moment> told;
    for (auto& id : ids)
        market.Subscribe(queue, market.Symbols()->Find(id));
    market.AdvanceTo(At(1455));
    for (Notice notice; queue.Take(notice);) {
        // Later notices overwrite earlier ones, which leaves the moment of the last for each
        // symbol.
        if (notice.kind == NoticeSymbol || notice.kind == NoticeTick)
            told[notice.symbol] = notice.moment;
    }
    for (auto& id : ids) {
        Quote last, now;
        auto symbol = market.Symbols()->Find(id);
        market.Read(symbol, told[symbol], last);
        market.Read(symbol, market.Now(), now);
        for (int field = 1; field < FieldLimit; ++field) {
            EXPECT_EQ(last.Get(field), now.Get(field)) << id << " " << field;
            // Fields that hold fractions are read by GetNumber, so each field is compared in both
            // ways.
            EXPECT_EQ(last.GetNumber(field), now.GetNumber(field)) << id << " " << field;
        }
    }
}

TEST(DemoMarket, KnowsWhatWindowsAskFor)
{
    auto& market = Shared();
    auto& world = market.TheWorld();
    // Some ids are in small letters, as 2330.tw; the lookup must find them all the same.
    for (auto id : { "2330.tw", "2317.TW", "2888.TW", "TSE.TW", "OTC.TW", "TPFI.TW", "TSE23.TW", "TSE28.TW", "TW50.TW",
             "FqEI.TE", "TSEADV.TW", "TY.TF", "000001.SH", "399001.sz", "399106.SZ", "HSI.HK", "TXO00.TF", "FITX*1.TF",
             "FITXN*1.TF", "FITX*2.TF", "FITE*1.TF", "FITF*1.TF", "FIMTXN*1.TF", "FITEN*1.TF", "FIMTX00.TF", "TWD.FX",
             "NZD.FX", "0001.HK", "AA.US", "AL000134.TW", "AL000057.HK", "AL000064.SH", "01AB.SH", "BILL.TW" })
        EXPECT_NE(Find(id), NoSymbol) << id;
    for (int table : { 1, 2, 5, 6, 7, 8, 10, 11, 12, 14, 15, 17, 18, 21, 22, 24, 25, 26, 28 }) {
        ASSERT_TRUE(market.InfoTable(table)) << table;
        EXPECT_FALSE(market.InfoTable(table)->rows.empty()) << table;
    }
    for (int kind : { 1, 3, 4, 5, 12, 21, 101, 102, 201 })
        for (auto& group : *market.Groups(kind)) {
            EXPECT_FALSE(group.groups.empty()) << group.id;
            for (auto& part : group.groups) {
                EXPECT_FALSE(part.symbols.empty()) << part.id;
                // A group must not offer a symbol that can't be looked up.
                for (auto& symbol : part.symbols)
                    EXPECT_NE(Find(symbol.c_str()), NoSymbol) << symbol;
            }
        }
    for (auto& row : market.InfoTable(17)->rows) {
        auto contracts = market.Relations(Find(row[4].c_str()), 4);
        EXPECT_GE(contracts.size(), 79u) << row[4];
    }
    EXPECT_EQ(market.Relations(Find("2330.TW"), 5).size(), 1u) << "a company's news is its own";
    EXPECT_EQ(market.Relations(Find("030000.TW"), 5).size(), 2u) << "a warrant's is that of its stock, too";
    // A series prices its contracts in one world: calls fall and puts rise with the strike.
    int32_t lastCall = std::numeric_limits<int32_t>::max();
    // Relies on the calls of one month standing in the universe by rising strike: each reference
    // may be at most that of the strike before, and the first is compared with the largest
    // int32_t.
    for (auto& symbol : world.universe.symbols)
        if (symbol.product == "TXO" && symbol.right == 'C'
            && symbol.expiry == world.universe.symbols[Find("FITX*1.TF")].expiry) {
            int32_t reference = world.prices.ReferenceOn(symbol.number, world.firstDay);
            EXPECT_LE(reference, lastCall) << symbol.id;
            lastCall = reference;
        }
    EXPECT_EQ(market.Symbols()->FindTradeId(1, "2330"), Find("2330.TW"));
    for (auto id : { "2330.TW", "0001.HK", "AA.US" })
        EXPECT_TRUE(market.DatabaseItem(Find(id), ItemHtmlBlock, At(1200))) << id;
    auto news = market.Headlines("CNW", Date, 1, 100, At(1200));
    ASSERT_FALSE(news.empty());
    // At noon no headline of the afternoon may be visible.
    EXPECT_LE(news.back().time, 120000);
    EXPECT_FALSE(market.NewsText("CNW", Date, news.back().sequence).empty());
    EXPECT_FALSE(market.Signals(Find("AL000134.TW"), Date, At(1200)).empty());
}

TEST(DemoMarket, RunsFlatOutWithoutLosingAStep)
{
    DemoMarket market(Small());
    NoticeQueue queue;
    market.Attach(queue);
    auto symbol = market.Symbols()->Find("2330.TW");
    market.Subscribe(queue, symbol);
    // From here the market runs in a thread of its own, so the queue is the way to follow it.
    market.Run(DemoMarket::FlatOut);
    Moment last = 0;
    int ticks = 0;
    // Waits for notices and empties the queue each time. The loop ends after 9:05 or when a wait
    // brings nothing, so a market that stands still doesn't hang the test.
    for (Notice notice; last < At(905) && queue.Wait(5000);)
        while (queue.Take(notice))
            if (notice.kind == NoticeTick) {
                // Strictly later each time, so a step gives one tick however many trades it holds.
                EXPECT_GT(notice.moment, last);
                last = notice.moment;
                ++ticks;
            }
    // A running clock takes up from where it is set, also backwards.
    market.Seek(Date, 90000);
    EXPECT_LT(market.Now(), At(905));
    market.Stop();
    auto trades = ReadAt("2330.TW", 1, last);
    // Gathers the steps in which trades fell, counting each once; their number must be that of the
    // ticks received.
    std::set<int64_t> steps;
    for (auto& trade : market.TheWorld().TradingOn(symbol, market.TheWorld().firstDay)->trades)
        if (At(0) + trade.millis <= last)
            steps.insert((trade.millis + DemoMarket::StepMillis - 1) / DemoMarket::StepMillis);
    EXPECT_EQ(ticks, int(steps.size()));
}

TEST(DemoMarket, SpeaksTheScriptOfItsReader)
{
    // The translator puts a star before each text, which shows where texts pass through it. Ids
    // must come out unchanged, since symbols are looked up by them.
    DemoMarket market({ .isSmall = true, .translator = [](std::string_view text) { return "*" + std::string(text); } });
    auto symbols = market.Symbols();
    auto stock = symbols->Find("2330.TW");
    EXPECT_EQ(symbols->At(stock).name.front(), '*');
    EXPECT_EQ(symbols->At(stock).id, "2330.TW");
    EXPECT_EQ(market.Exchanges().front().name.front(), '*');
    EXPECT_EQ(market.Groups(1)->front().name.front(), '*');
    EXPECT_EQ(market.NewsProviders().front().name.front(), '*');
}

// Prices an option with a known volatility and asks for the volatility of that price. The strikes
// lie below, near and above the spot of 21856, for calls and puts.
TEST(Pricing, ImpliedVolatilityFindsItsWayBack)
{
    for (bool isCall : { true, false })
        for (double strike : { 19000., 21800., 24000. }) {
            OptionTerms terms { 21856, strike, 0.08, 0.21, 0.016, isCall };
            double price = OptionPrice(terms);
            EXPECT_NEAR(ImpliedVolatility(terms, price), 0.21, 1e-4);
        }
    // The call is worth at least 100 - 80 = 20, so no volatility explains a price of 5, and 0 is
    // the answer.
    EXPECT_EQ(ImpliedVolatility({ 100, 80, 0.1, 0, 0, true }, 5), 0); // below its intrinsic value
    // Call and put of one strike differ by the forward's distance from it.
    OptionTerms terms { 100, 95, 0.5, 0.3, 0.02, true };
    double call = OptionPrice(terms);
    terms.isCall = false;
    // The strike is discounted for half a year at 2%, hence the exponent -0.01: 95 becomes 94.055,
    // and the difference is about 5.945.
    EXPECT_NEAR(call - OptionPrice(terms), 100 - 95 * Exp(-0.01), 1e-5);
}

TEST(Payload, HoldsWhatWindowsRead)
{
    auto& market = Shared();
    alignas(8) std::byte buffer[MaxPayload];
    auto symbol = Find("2330.TW");
    // Two bits are set, for the sets 1 and 50, so the record must list two sets in rising order
    // and leave the rest at 0.
    Notice tick { .kind = NoticeTick,
        .symbol = symbol,
        .moment = At(1000),
        .sets = SetBit(1) | SetBit(50),
        .price = 97000,
        .lastVolume = 3,
        .volume = 1200 };
    ASSERT_EQ(WritePayload(market, tick, buffer), sizeof(RwTick));
    // Copies the bytes into a record of its own instead of reading the buffer through a pointer to
    // RwTick.
    auto record = std::bit_cast<RwTick>(*reinterpret_cast<std::array<std::byte, sizeof(RwTick)>*>(buffer));
    EXPECT_STREQ(record.id, "2330.TW");
    EXPECT_EQ(record.count, 2);
    EXPECT_EQ(record.sets[1], 50);
    EXPECT_EQ(record.sets[2], 0);
    EXPECT_EQ(record.values[0], 97000);
    // All 64 bits are set, but a record has room for 25 sets.
    tick.sets = ~uint64_t(0);
    WritePayload(market, tick, buffer);
    record = std::bit_cast<RwTick>(*reinterpret_cast<std::array<std::byte, sizeof(RwTick)>*>(buffer));
    EXPECT_EQ(record.count, 0); // more than a record holds: everything may have changed

    ASSERT_NE(WritePayload(
                  market, { .kind = NoticeExchangeSymbols, .value = 1, .first = 1, .text = "1101.TW,2330.TW" }, buffer),
        0u);
    auto change = std::bit_cast<RwExchSymbolChange>(
        *reinterpret_cast<std::array<std::byte, sizeof(RwExchSymbolChange)>*>(buffer));
    EXPECT_EQ(change.count, 2);
    // Reads on from the first id into the second. Each takes 19 characters, so the seven of
    // 1101.TW are followed by twelve blanks, and with the seven of 2330.TW that makes 26.
    EXPECT_EQ(std::string(change.ids[0], 26), "1101.TW            2330.TW");
}
