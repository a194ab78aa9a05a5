/*
 * Drives quote keys, their pool and the file of stored values against a demo market, and compares
 * what a key reads with what the market itself holds. The fixture joins a market, a notice queue
 * and the stock source. A change travels from the market into the queue, from there through
 * stock_source::Apply, and then to the pool or key as a data notice. Tests that play a lost line
 * clear the queue or call Renew and look at the notices that come out. The tests of stored values
 * work on a database in a private folder instead.
 */
#include "libs/quotes/StockKeyPool.h"

#include "libs/market/Calendar.h"
#include "libs/market/demo/DemoMarket.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Payload.h"
#include "libs/market/rwtypes.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExtAttr.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockValues.h"
#include "libs/quotes/WorkerSymbols.h"
#include "platform/file/care.h"
#include "platform/file/path.h"
#include "platform/text/time.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

// A market that only the test moves, with its notices handed on as the quote service does.
class StockKeyTest : public testing::Test {
protected:
    // The queue is attached before the clock is set, so the notices that Seek causes land in it
    // and Clear has to drop them. Tests thus begin at 10:00:00 of a trading day with an empty
    // queue, and the source is opened on a market that already stands at that moment.
    StockKeyTest()
    {
        m_market->Attach(m_queue);
        m_market->Seek(market::TradingDate(market::TradingDayNumber(market::DateOf(m_market->Now()))), 100000);
        m_queue.Clear();
        stock_source::Open(m_market, m_queue);
    }
    ~StockKeyTest() override
    {
        // The source is closed while the market and queue it was opened with still exist. The
        // members go after this body, in reverse order of declaration.
        stock_source::Close();
        m_market->Detach(m_queue);
    }

    // Moves the clock and offers every notice to the pool; returns how many it took.
    int Advance(int seconds, CStockkeyPoolMgr& pool)
    {
        m_market->Advance(seconds * 1000);
        int taken = 0;
        for (market::Notice notice; m_queue.Take(notice);) {
            // The source takes the notice before the pool does, because a key that is told reads
            // its new values from the source.
            stock_source::Apply(notice);
            // Other kinds, and ticks without a symbol, still reach the source but are neither
            // offered to the pool nor counted.
            if (notice.kind != market::NoticeTick || notice.symbol == market::NoSymbol)
                continue;
            RwTick tick = {};
            CopyFixed(tick.id, stock_source::GetSymbols()->At(notice.symbol).id);
            // Turns the bit mask of the notice into the list of set numbers that a tick carries: a
            // mask with sets 1 and 50 becomes 1, 50 with a count of 2. Set 0 is not looked at, and
            // the list ends at 25 entries.
            for (int set = 1; set < 64; ++set) {
                if ((notice.sets & market::SetBit(set)) != 0 && tick.count < 25)
                    tick.sets[tick.count++] = static_cast<std::int16_t>(set);
            }
            // The pool gets a pointer to a local tick, which is valid just for the length of this
            // call.
            taken += pool.DoRwSDataNotify({ notice.kind, &tick });
        }
        return taken;
    }

    market::NoticeQueue m_queue;
    std::shared_ptr<market::DemoMarket> m_market = std::make_shared<market::DemoMarket>();
};

}

TEST_F(StockKeyTest, FollowsTheMarketNoticeByNotice)
{
    CStockkeyPoolMgr pool;
    // Added in lower case and fetched below in upper case, so the pool must treat both spellings
    // as one id.
    ASSERT_TRUE(pool.AddPoolStockKey("2330.tw"));
    EXPECT_FALSE(pool.AddPoolStockKey("NONE.TW"));
    auto* key = pool.GetPoolStockKey("2330.TW");
    ASSERT_NE(key, nullptr);
    EXPECT_TRUE(key->UpdateQuote());
    auto trades = key->UpdateTick(1);
    auto volume = key->GetField(52);
    EXPECT_GT(trades, 0);

    // Nothing moves before a notice has told so, then everything agrees.
    m_market->Advance(600 * 1000);
    // The notices of those ten minutes still wait in the queue, so the key keeps its old volume.
    // The next Advance takes them together with the ones of its own minute.
    EXPECT_EQ(key->GetField(52), volume);
    EXPECT_GT(Advance(60, pool), 0);
    EXPECT_TRUE(key->IsTickUpdated(1));
    auto count = key->UpdateTick(1);
    EXPECT_GT(count, trades);
    EXPECT_GT(key->GetField(52), volume);
    // Ticks are numbered from zero, so the newest is count - 1, and its field 48 must agree with
    // the same field of the quote.
    EXPECT_EQ(key->GetTickField(1, count - 1, 48), key->GetField(48));
    EXPECT_EQ(key->GetField(78), key->GetField(48) - key->GetField(6));
    CString text;
    EXPECT_EQ(key->GetFieldString(47, text), key->GetField(47));
    EXPECT_EQ(text.GetLength(), 8);
}

TEST_F(StockKeyTest, CopyForAWorkerStaysAsItWas)
{
    CStockkeyPoolMgr pool;
    pool.AddPoolStockKey("2330.TW");
    auto* key = pool.GetPoolStockKey("2330.TW");
    key->UpdateTick(1);
    // Copied after UpdateTick, so there is a trade count to keep. Half an hour of notices then
    // reaches the original through the pool, which must find more trades while the copy keeps both
    // its count and its price.
    auto copy = key->fnDupCopy();
    auto count = copy->GetTickCurrentIndex(1);
    auto price = copy->GetField(48);
    Advance(1800, pool);
    EXPECT_EQ(copy->GetTickCurrentIndex(1), count);
    EXPECT_EQ(copy->GetField(48), price);
    EXPECT_GT(key->UpdateTick(1), count);
}

TEST_F(StockKeyTest, AWorkerReadsOnWhileTheServiceReplacesItsSymbols)
{
    // Answers At with a reference to its own member, whatever number is asked for. Such a
    // reference dies with the table, so a reader that does not keep its table alive would read
    // freed memory.
    struct Table : market::SymbolTable {
        explicit Table(std::shared_ptr<const SymbolTable> all)
            : all(std::move(all))
        {
        }
        market::SymbolNo Find(std::string_view id) const override { return all->Find(id); }
        const market::Symbol& At(market::SymbolNo) const override { return stock; }
        const std::vector<market::SymbolNo>& OfExchange(int exchange) const override
        {
            return all->OfExchange(exchange);
        }
        market::SymbolNo FindTradeId(int, std::string_view) const override { return market::NoSymbol; }
        int Size() const override { return all->Size(); }
        // Must stay declared before stock, whose initialiser reads from it.
        std::shared_ptr<const SymbolTable> all;
        market::Symbol stock = all->At(all->Find("2330.TW"));
    };
    // Hands out a new table on each call, so a table lives no longer than somebody holds it.
    struct ChangingMarket : market::DemoMarket {
        std::shared_ptr<const market::SymbolTable> Symbols() const override
        {
            return std::make_shared<Table>(DemoMarket::Symbols());
        }
    };
    stock_source::Open(std::make_shared<ChangingMarket>(), m_queue);
    CStockKey key;
    ASSERT_TRUE(key.Setup("2330.TW"));
    auto copy = key.fnDupCopy();
    // Declared before the worker, as is the copy. The thread's destructor asks it to stop and
    // joins it, so both outlive the reading.
    WorkerSymbols symbols;
    std::jthread worker([&](std::stop_token stop) {
        // Called on the worker's own thread, before its first read.
        symbols.UseHere();
        CString id;
        while (!stop.stop_requested()) {
            copy->GetID(id);
            EXPECT_EQ(id, "2330.TW");
        }
    });
    // Each Renew lets the source fetch symbols again while the worker keeps asking for the id,
    // which gives a reader many chances to meet a table being replaced.
    for (int i = 0; i < 2000; ++i)
        stock_source::Renew();
}

TEST(OptionSeries, IsNamedByBothParts)
{
    // A name needs a letter in V5 and a fitting number in V6. W with 1 gives W1, but W with 6
    // gives nothing, as does a part that is empty or absent.
    struct {
        const char *attributes, *series;
    } cases[] = { { R"(V5="W" V6="1")", "W1" }, { R"(V5="F" V6="1")", "F1" }, { R"(V5="W" V6="6")", "" },
        { R"(V5="" V6="6")", "" }, { R"(V5="W")", "" } };
    for (auto& each : cases)
        EXPECT_EQ(ParseOptionSeries(each.attributes), each.series) << each.attributes;
}

TEST(StockAttr, AveragesAreRounded)
{
    // The average is in hundredths: 20 / 3 = 6.666..., which rounds to 667 where cutting off would
    // give 666. A divisor of zero gives INT_MIN instead of dividing.
    EXPECT_EQ(CStockAttr::CalcVolumeAverage(20, 3), 667);
    EXPECT_EQ(CStockAttr::CalcVolumeAverage(5, 0), INT_MIN);
}

TEST_F(StockKeyTest, WritesPricesWithTheDecimalsOfTheirTick)
{
    // Prices are whole hundredths. Mode 0 drops trailing zeros, so 5010 becomes 50.1 and 108500
    // becomes 1085, while mode 2 keeps both decimals. Zero and INT_MIN are written as dashes, and
    // 999999999 as the word for a market order.
    CStockAttr stock("2330.TW");
    ASSERT_EQ(stock.GetDecimalPt(), 2);
    struct {
        int price;
        int mode;
        const char* text;
    } cases[] = {
        { 998, 0, "9.98" },
        { 4955, 0, "49.55" },
        { 5010, 0, "50.1" },
        { 5010, 2, "50.10" },
        { 108500, 0, "1085" },
        { 108533, 0, "1085.33" },
        { 0, 0, "--" },
        { INT_MIN, 0, "--" },
        { 999999999, 0, "市價" },
    };
    CString text;
    for (auto& c : cases) {
        stock.GetPriceString(c.price, text, c.mode);
        EXPECT_EQ(text, c.text) << c.price;
    }
    stock.GetPriceChangeRatioString(10100, 10000, text);
    EXPECT_EQ(text, "+1.00%");
    // The change is (9900 - 10000) / 10000 = -1%. The last argument, 1, leaves the sign out.
    stock.GetPriceChangeRatioString(9900, 10000, text, 1);
    EXPECT_EQ(text, "1.00%");
    // The price step changes at 50.00: it is 0.10 above and 0.05 below, so the neighbours of 5000
    // are 5010 and 4995. A price between steps, such as 5003, goes up to 5010.
    EXPECT_EQ(stock.FindUpperPrice(5000), 5010);
    EXPECT_EQ(stock.FindLowerPrice(5000), 4995);
    EXPECT_EQ(stock.FindUpperPrice1(5003), 5010);
}

TEST_F(StockKeyTest, ReplacedListsKeepWhatTheyShare)
{
    CStockkeyPoolMgr pool;
    auto list = pool.AddQuoteListWithData("2330.TW,2317.TW,", true, false);
    auto* shared = pool.GetPoolStockKey("2317.TW");
    pool.UpdateQuoteListWithData(list, "2317.TW,1101.TW", true, false);
    // The same object has to remain, not just the same id, so that a pointer taken before the
    // update stays good. 2317.TW is in both lists; 2330.TW was held by the old one alone and goes.
    EXPECT_EQ(pool.GetPoolStockKey("2317.TW"), shared);
    EXPECT_EQ(pool.GetPoolStockKey("2330.TW"), nullptr);
    EXPECT_NE(pool.GetPoolStockKey("1101.TW"), nullptr);
    pool.RemoveQuoteListWithData(list);
    EXPECT_EQ(pool.GetPoolStockKey("2317.TW"), nullptr);
    // Deleting an id that the pool no longer holds still returns true.
    EXPECT_TRUE(pool.DelPoolStockKey("2317.TW"));
}

TEST_F(StockKeyTest, OptionValuesFollowTheirSpot)
{
    for (market::SymbolNo no = 0; no < stock_source::GetSymbols()->Size(); ++no) {
        auto& symbol = stock_source::GetSymbols()->At(no);
        if (symbol.type != market::TypeOption || symbol.right != 'C')
            continue;
        CStockKey option;
        ASSERT_TRUE(option.Setup(symbol.id.c_str()));
        // Setup has linked the key of the option's spot as next, and the option's values are
        // reckoned from it.
        ASSERT_NE(option.next, nullptr) << symbol.id;
        CString text;
        auto delta = option.GetOptFieldString(137, option.next.get(), { 0.2 }, text, 0, true);
        EXPECT_GE(delta, 0) << symbol.id;
        EXPECT_LE(delta, 1) << symbol.id;
        EXPECT_NE(text, "--");
        // With false as the last argument the same call gives INT_MIN as a double. That lies far
        // outside the 0 to 1 of a call's delta, so a caller can tell the two apart.
        EXPECT_EQ(option.GetOptFieldString(137, option.next.get(), { 0.2 }, text, 0, false), -2147483648.0);
        return;
    }
    FAIL() << "no call option";
}

TEST_F(StockKeyTest, AnIntrinsicValueFollowsASpotThatNobodyElseWatches)
{
    constexpr int ThreeHours = 3 * 3600;
    auto& symbols = *stock_source::GetSymbols();
    auto isCall
        = [&](auto number) { return symbols.At(number).type == market::TypeOption && symbols.At(number).right == 'C'; };
    auto& contracts = symbols.OfExchange(market::ExchangeTaiwanFutures);
    // The strike must lie below the spot, since only then is the intrinsic value simply spot less
    // strike; above it the value would stop at zero. The search result is used unchecked, so the
    // demo market must list at least one call.
    market::Symbol call = symbols.At(*std::ranges::find_if(contracts, isCall)); // of the lowest strike
    CStockkeyPoolMgr pool;
    // Only the option joins the pool; its spot is not added there, yet its moves must show in the
    // option's value.
    ASSERT_TRUE(pool.AddPoolStockKey(call.id.c_str()));
    auto& option = *pool.GetPoolStockKey(call.id.c_str());
    auto read = [&] {
        CString text;
        return option.GetOptFieldString(market::FieldIntrinsicValue, option.next.get(), {}, text, 0, true);
    };
    auto before = read();
    EXPECT_GT(Advance(ThreeHours, pool), 0);
    market::Quote spot;
    // Read straight from the market, past the keys, so the expected value does not depend on the
    // code under test. Price and strike are hundredths: 2300000 less 2200000 is 1000 points.
    m_market->Read(option.next->GetSymbolNo(), m_market->Now(), spot);
    EXPECT_NEAR(read(), (spot.Get(market::FieldPrice) - call.strike) / 100.0, 0.01);
    EXPECT_NE(read(), before);
}

// Who sells by Delta before nine must not reckon with yesterday's index.
TEST_F(StockKeyTest, AnOptionFollowsTheFuturesWhileItsIndexRests)
{
    auto date = market::DateOf(m_market->Now()), next = market::TradingDate(market::TradingDayNumber(date) + 1);
    auto& symbols = *stock_source::GetSymbols();
    auto futures = symbols.Find("FITXN10.TF"), index = symbols.Find("TXO00.TF");
    auto contracts = symbols.OfExchange(market::ExchangeTaiwanFutures);
    // The contract must not expire before the next trading day, or it could not be set up for the
    // last two moments below.
    auto call = std::ranges::find_if(
        contracts, [&](auto number) { return symbols.At(number).right == 'C' && symbols.At(number).expiry >= next; });
    auto id = symbols.At(*call).id;
    double strike = symbols.At(*call).strike / 100.;
    // Pairs each moment with the symbol that must serve as spot: the index at 11:30 and 9:05, the
    // futures at 22:00 and at 8:50 the next morning, when the index stands still.
    for (auto [day, time, followed] : { std::tuple(date, 113000, index), { date, 220000, futures },
             { next, 85000, futures }, { next, 90500, index } }) {
        m_market->Seek(day, time);
        stock_source::Renew();
        // A new key for each moment, set up after Renew, so nothing read at an earlier moment can
        // linger in it.
        CStockKey option;
        ASSERT_TRUE(option.Setup(id.c_str()));
        market::Quote quote;
        m_market->Read(followed, m_market->Now(), quote);
        CString text;
        EXPECT_NEAR(option.GetOptFieldString(market::FieldIntrinsicValue, nullptr, {}, text, 0, true),
            quote.Get(market::FieldPrice) / 100. - strike, 0.01)
            << time;
    }
}

TEST_F(StockKeyTest, YesterdaysPriceOfAWarrantPromisesNothingToday)
{
    // One second after the opening, so that both kinds are found; the counts at the end fail the
    // test if they are not.
    m_market->Seek(market::DateOf(m_market->Now()), 90001); // some have traded, others have not
    int untraded = 0, bulls = 0;
    for (market::SymbolNo no = 0; no < stock_source::GetSymbols()->Size(); ++no) {
        auto& symbol = stock_source::GetSymbols()->At(no);
        CStockKey key, spot;
        if (symbol.strike == 0 || symbol.exchange > market::ExchangeTaiwanFutures || !key.Setup(symbol.id.c_str())
            || !spot.Setup(symbol.spotId.c_str()) || !spot.HasPrice(spot.GetField(market::FieldPrice)))
            continue;
        CString text;
        auto read = [&](int field) { return key.GetWarrantFieldString(field, nullptr, {}, text, true); };
        // Without a trade today the warrant has no price to reckon a return from, so that field
        // must be empty. The theory price does not need one and must still be there.
        if (!key.HasPrice(key.GetField(market::FieldPrice))) {
            ++untraded;
            EXPECT_EQ(read(market::FieldAssumedReturn), market::NoNumber) << symbol.id;
            EXPECT_NE(read(market::FieldTheoryPrice), market::NoNumber) << symbol.id;
        }
        if (symbol.right != 'C' && symbol.right != 'P' && read(market::FieldIntrinsicValue) > 0) {
            ++bulls; // or bears, which have no time value
            // Such a paper moves in step with its spot: each unit of the spot moves it by the
            // ratio, so delta is the ratio and gamma is zero. The absolute value is taken because
            // a bear loses when the spot rises.
            EXPECT_NEAR(std::abs(read(market::FieldDelta)), symbol.ratio, 1e-4) << symbol.id;
            EXPECT_EQ(read(market::FieldGamma), 0) << symbol.id;
        }
    }
    EXPECT_GT(untraded, 0);
    EXPECT_GT(bulls, 0);
}

TEST_F(StockKeyTest, AtAnAssumedPriceOfItsStockAWarrantCostsWhatItIsWorthThere)
{
    constexpr double Volatility = 0.3, Years = 0.5, Step = 0.001;
    CStockKey warrant;
    ASSERT_TRUE(warrant.Setup("030000.TW"));
    auto ratio = stock_source::GetSymbols()->At(warrant.GetSymbolNo()).ratio;
    auto read = [&](int field, double stockPrice) {
        CString text;
        // The braces hold the assumed volatility, stock price and years to run, so the results do
        // not depend on the quotes of the moment.
        return warrant.GetWarrantFieldString(field, nullptr, { Volatility, stockPrice, Years }, text, true);
    };
    for (double price : { 700., 1100. }) {
        auto worth = read(market::FieldAssumedPrice, price),
             gain = read(market::FieldAssumedPrice, price * (1 + Step)) - worth;
        // Checks the leverage by a small move: if a rise of 0.1% in the stock lifts a worth of
        // 2.00 by 0.01, then 0.01 / 2.00 / 0.001 = 5.
        EXPECT_NEAR(read(market::FieldEffectiveLeverage, price), gain / worth / Step, 0.1) << price;
        EXPECT_NEAR(read(market::FieldLeverage, price), price * ratio / worth, 0.01) << price;
        EXPECT_NEAR(read(market::FieldTimeValue, price), worth - read(market::FieldIntrinsicValue, price), 0.01);
        EXPECT_GT(read(market::FieldPremium, price), 0) << price;
    }
}

TEST_F(StockKeyTest, ADividendIsNoLossOfTheWeek)
{
    constexpr int Week = market::FieldFirstExtraRatio, DaysOfWeek = 5, MostDays = 400;
    for (int day = 0; day < MostDays; ++day) {
        // Goes on day by day, to 13:35, until a dividend falls within the last five bars, which
        // shows as a difference between the plain and the adjusted close.
        m_market->Seek(market::TradingDate(market::TradingDayNumber(market::DateOf(m_market->Now())) + 1), 133500);
        CStockKey key;
        ASSERT_TRUE(key.Setup("2330.TW"));
        auto readClose = [&](int frequency) {
            auto bars = key.GetNewHistData(frequency, -1, 0, DaysOfWeek, 0, true, true);
            // Bars come oldest first, so bars[0] is the start of the week. With fewer than five
            // bars both closes count as 0, are equal, and the search goes on.
            return bars.size() == DaysOfWeek ? bars[0].Close : 0;
        };
        int plain = readClose(FreqDay), restored = readClose(FreqAdjustedDay), price = key.GetField(market::FieldPrice);
        if (plain == restored)
            continue;
        // The week's change starts from the adjusted close. With a plain close of 1000, an
        // adjusted one of 990 and a price of 990 it is 0, where the plain close would show a loss
        // of 1%.
        EXPECT_EQ(key.GetField(Week), std::lround(CStockAttr::CalcPriceRatio(price - restored, restored)));
        return;
    }
    FAIL() << "no dividend";
}

TEST_F(StockKeyTest, AnOptionHasAnImpliedVolatilityOnItsLastDay)
{
    auto today = market::DateOf(m_market->Now());
    auto& options = m_market->TheWorld().universe.symbols;
    auto last = std::ranges::find_if(
        options, [&](auto& symbol) { return symbol.type == market::TypeOption && symbol.expiry > today; });
    ASSERT_NE(last, options.end());
    // Moves to the morning of the day the option expires. Only hours are left by then; time
    // counted in whole days would be zero, and no volatility could explain a price.
    m_market->Seek(last->expiry, 100000);
    stock_source::Renew();
    int known = 0;
    for (auto& option : options) {
        CStockKey key;
        CString text;
        if (option.type != market::TypeOption || option.expiry != last->expiry || !key.Setup(option.id.c_str()))
            continue;
        // Nothing notifies these keys, so the option and its spot are both brought up to date by
        // hand before the volatility is sought.
        key.UpdateQuote();
        key.next->UpdateQuote();
        known += key.GetOptFieldString(market::FieldImpliedVolatility, key.next.get(), {}, text, 0, true)
            != market::NoNumber;
    }
    EXPECT_GT(known, 10);
}

TEST_F(StockKeyTest, AfterALostLineWhatWasReadCountsAsCorrected)
{
    CStockKey key;
    ASSERT_TRUE(key.Setup("2330.TW") && key.UpdateQuote());
    key.UpdateTick(market::SetTrades);
    int trades = key.GetTickCurrentIndex(market::SetTrades);
    auto takeLists = [&] {
        std::vector<std::pair<int, int>> lists;
        stock_source::Renew();
        // Apply stands in the loop's last part, so each notice is looked at before the source
        // takes it.
        for (market::Notice notice; m_queue.Take(notice); stock_source::Apply(notice)) {
            if (notice.kind == market::NoticeTickList)
                lists.emplace_back(notice.value, notice.count);
        }
        return lists;
    };
    // Renew names the one list that was read, with the number of trades read from it, so that its
    // readers fetch them again.
    EXPECT_EQ(takeLists(), (std::vector { std::pair<int, int>(market::SetTrades, trades) }));
    m_market->Seek(market::TradingDate(market::TradingDayNumber(market::DateOf(m_market->Now())) + 1), 100000);
    // Drops what the change of day has queued, so the notices looked at next come from Renew
    // alone.
    m_queue.Clear();
    EXPECT_TRUE(takeLists().empty()) << "the new day begins without them";
}

TEST_F(StockKeyTest, AfterALostLineItemsAndTablesThatWereReadAreToldAnew)
{
    // The tables are static and shared by all keys, so they are freed before and after, or other
    // tests would meet the altered name.
    CStockKey::FreeInfoData();
    for (int table : { market::InfoMakers, market::InfoEconomy })
        ASSERT_TRUE(CStockKey::GetInfoArray(table));
    // Changes the cached table, so that it differs from the market's when Renew compares them. The
    // economy table stays as read and must cause no notice.
    CStockKey::GetInfoArray(market::InfoMakers)->GetAt(0)->SetAt(1, "its name before the line was lost");
    CStockKey quoted, unquoted;
    ASSERT_TRUE(quoted.Setup("2330.TW") && quoted.UpdateQuote() && unquoted.Setup("2317.TW"));
    for (auto* key : { &quoted, &unquoted })
        ASSERT_GT(key->GetDBItemCount(market::ItemSupportLevels), 0);

    stock_source::Renew();
    std::vector<std::pair<int, int>> told;
    std::vector<market::SymbolNo> symbolsWithItems;
    for (market::Notice notice; m_queue.Take(notice); stock_source::Apply(notice)) {
        told.emplace_back(notice.kind, notice.value);
        if (notice.kind == market::NoticeItem && notice.value == market::ItemSupportLevels)
            symbolsWithItems.push_back(notice.symbol);
    }
    EXPECT_EQ(std::ranges::count(told, std::pair(int { market::NoticeInfo }, int { market::InfoMakers })), 1);
    EXPECT_EQ(std::ranges::count(told, int { market::NoticeInfo }, &std::pair<int, int>::first), 1) << "one changed";
    // Both symbols have read the support levels, so both are told, whether or not a quote was read
    // for them.
    EXPECT_EQ(symbolsWithItems.size(), 2u);
    EXPECT_EQ(std::ranges::count(told, int { market::NoticeHistory }, &std::pair<int, int>::first), 1);
    CStockKey::FreeInfoData();
}

TEST_F(StockKeyTest, ATableThatComesDuringALostLineIsTold)
{
    struct LateMarket : market::DemoMarket {
        bool hasTables = false;
        std::shared_ptr<const market::Table> InfoTable(int table) const override
        {
            return hasTables ? DemoMarket::InfoTable(table) : nullptr;
        }
    };
    auto late = std::make_shared<LateMarket>();
    stock_source::Open(late, m_queue);
    CStockKey::FreeInfoData();
    // This failed request matters: it marks the table as wanted, which is why Renew can announce
    // it once the market has it.
    EXPECT_FALSE(CStockKey::GetInfoArray(market::InfoMoneyFlow));
    stock_source::Renew();
    market::Notice notice;
    // While the market still has no table there is nothing to tell.
    EXPECT_FALSE(m_queue.Take(notice));
    late->hasTables = true;
    stock_source::Renew();
    ASSERT_TRUE(m_queue.Take(notice));
    EXPECT_EQ(notice.kind, market::NoticeInfo);
    EXPECT_EQ(notice.value, market::InfoMoneyFlow);
    CStockKey::FreeInfoData();
}

TEST_F(StockKeyTest, ADayThatBeganWithoutALineIsToldThoughAnotherWindowHasReadItsTrades)
{
    CStockKey key, later;
    ASSERT_TRUE(key.Setup("2330.TW") && key.UpdateQuote() && later.Setup("2330.TW"));
    m_market->Seek(market::TradingDate(market::TradingDayNumber(market::DateOf(m_market->Now())) + 1), 100000);
    m_queue.Clear();
    // The second key reads trades of the new day before the first has heard of that day. This must
    // not make the source count the day as told: the first notice from Renew has to be the
    // sunrise.
    later.UpdateTick(market::SetTrades);
    stock_source::Renew();
    market::Notice notice;
    ASSERT_TRUE(m_queue.Take(notice));
    EXPECT_EQ(notice.kind, market::NoticeSunrise);
}

TEST_F(StockKeyTest, ANewDayAndALineThatIsBackReplaceThePagesThatWereRead)
{
    constexpr int QuotePage = 1, Fields = 6;
    auto read = [](CStockKey& key) {
        const char* text = nullptr;
        int length = key.ReadFixPageField(QuotePage, 0, Fields, text);
        // Copies the text, so the result can be compared after later reads of the same key.
        return std::string(text, static_cast<std::size_t>(length));
    };
    CStockKey key;
    ASSERT_TRUE(key.Setup("0700.HK") && key.UpdateQuote());
    // The notices in the loop hold pointers to these two, which therefore must outlive it. The
    // tick lists no sets: its count stays 0.
    RwSunrise sunrise {};
    RwTick everything {};
    CopyFixed(sunrise.id, "0700.HK");
    CopyFixed(everything.id, "0700.HK");
    for (auto& notify : { DataNotify(RWS_Sunrise, &sunrise), DataNotify(RWS_SymbolChange, &everything) }) {
        auto before = read(key);
        m_market->Seek(market::TradingDate(market::TradingDayNumber(market::DateOf(m_market->Now())) + 1), 110000);
        for (market::Notice notice; m_queue.Take(notice);)
            stock_source::Apply(notice);
        // The source already knows the new day, but a key keeps its page until it is told itself.
        EXPECT_EQ(read(key), before) << "nobody told this key";
        key.OnRwSDataNotify(notify);
        // A key set up just now has nothing cached, so its page shows what the notified key must
        // read.
        CStockKey fresh;
        ASSERT_TRUE(fresh.Setup("0700.HK"));
        EXPECT_NE(read(key), before);
        EXPECT_EQ(read(key), read(fresh));
    }
}

TEST_F(StockKeyTest, TheTradingDayIsThatOfTaiwanEverywhere)
{
    CStockKey key;
    ASSERT_TRUE(key.Setup("2330.TW") && key.UpdateQuote());
    auto date = key.GetTradingDate();
    // The zone of the process must not shift the day. Asia/Taipei comes last, so it is the zone
    // left set for the tests that follow.
    for (auto* zone : { "America/Los_Angeles", "Pacific/Auckland", "Asia/Taipei" }) {
        SetTimeZone(zone);
        CString text;
        key.GetFieldString(market::FieldTradingDay, text);
        // Splits the date by digits: 20241016 gives 2024, then 10, then 16.
        EXPECT_EQ(text, FormatText("%04d/%02d/%02d", date / 10000, date / 100 % 100, date % 100)) << zone;
    }
}

TEST_F(StockKeyTest, AStockIsFollowedToItsNewBoardAndReleasedByWhoHeldIt)
{
    constexpr auto Before = market::ScriptSymbols::EmergingBefore, After = market::ScriptSymbols::ListedLate;
    CStockkeyPoolMgr pool;
    ASSERT_TRUE(pool.AddPoolStockKey(Before));
    // The number is kept from before the move, since whoever asked under it must still find the
    // stock afterwards.
    auto page = pool.GetPoolStockKey(Before)->GetSymbolNo();
    // Moves to 10:41, reckoned as 641 minutes after midnight.
    m_market->AdvanceTo(market::MidnightOf(market::DateOf(m_market->Now())) + (10 * 60 + 41) * market::Minute);
    stock_source::Renew();
    auto exchange = static_cast<std::int16_t>(market::ExchangeTaiwan);
    pool.DoRwSDataNotify({ RWS_ExchChange, &exchange });
    auto idOf = [](CStockKey* key) {
        CString id;
        if (key)
            key->GetID(id);
        return id;
    };
    // The old number and the old id must both lead to the key under its new id.
    EXPECT_EQ(idOf(pool.GetPoolStockKey(page)), After);
    EXPECT_EQ(idOf(pool.GetPoolStockKey(Before)), After);
    ASSERT_TRUE(pool.AddPoolStockKey(After)); // an order waits for its price
    // Releases once by the old id and once by the old number. Neither may use up the hold taken
    // under the new id, so the key stays until that one is given back too.
    for (bool byId : { true, false }) {
        byId ? pool.DelPoolStockKey(Before) : pool.DelPoolStockKey(page);
        EXPECT_EQ(idOf(pool.GetPoolStockKey(After)), After) << byId;
    }
    pool.DelPoolStockKey(After);
    EXPECT_EQ(pool.GetPoolStockKey(After), nullptr);
}

TEST_F(StockKeyTest, AContinuousContractFollowsTheMonthThatIsNear)
{
    constexpr auto Near = "FITXN*1.TF", Ended = "FITXN10.TF", Next = "FITXN11.TF";
    CStockkeyPoolMgr pool;
    for (auto* id : { Near, Ended })
        ASSERT_TRUE(pool.AddPoolStockKey(id));
    auto tell = [&](const char* id) {
        RwTick tick = {};
        CopyFixed(tick.id, id);
        return pool.DoRwSDataNotify({ RWS_SymbolTick, &tick });
    };
    // Next is not in the pool, and the continuous contract does not stand for it yet, so nobody
    // takes its tick.
    EXPECT_FALSE(tell(Next));
    m_market->Seek(20241016, 200000);
    stock_source::Renew();
    auto exchange = static_cast<std::int16_t>(market::ExchangeTaiwanFutures);
    // The pool looks up the contracts of that exchange again when told. From then on a tick of
    // Next is taken on behalf of the continuous contract.
    pool.DoRwSDataNotify({ RWS_ExchChange, &exchange });
    EXPECT_TRUE(tell(Next));
    EXPECT_NE(pool.GetPoolStockKey(Ended), nullptr) << "whoever holds it still does";
    EXPECT_TRUE(pool.DelPoolStockKey(Ended));
    EXPECT_EQ(pool.GetPoolStockKey(Ended), nullptr);
}

TEST_F(StockKeyTest, ATradesValuesStandWhereTheKeySays)
{
    CStockKey key;
    ASSERT_TRUE(key.Setup("2330.TW") && key.UpdateQuote());
    m_market->Advance(60'000);
    market::Notice notice;
    // Notices before the first tick are passed over without being applied. If the queue runs dry
    // the loop ends as well, so the kind is checked after it.
    while (m_queue.Take(notice) && notice.kind != market::NoticeTick) { }
    ASSERT_EQ(notice.kind, market::NoticeTick);
    stock_source::Apply(notice);
    // Aligned to 8 because the bytes are read in place as a tick.
    alignas(8) char payload[market::MaxPayload];
    market::WritePayload(*m_market, notice, payload);
    auto& values = reinterpret_cast<RwTick*>(payload)->values;
    // The index for a set and one of its columns points into the values of a tick. Pairs without a
    // place give -1, so callers must check before they use it as an index.
    EXPECT_EQ(values[CStockKey::GetTickIndexInBaseAttr(1, 1)], key.GetField(48));
    EXPECT_EQ(values[CStockKey::GetTickIndexInBaseAttr(1, 3)], key.GetField(52));
    EXPECT_EQ(CStockKey::GetTickIndexInBaseAttr(1, 5), -1);
    EXPECT_EQ(CStockKey::GetTickIndexInBaseAttr(50, 1), -1);
}

TEST_F(StockKeyTest, InnerValuesOfTheDayLeadToThatOfTheQuote)
{
    int inTheMoney[2] = {}; // options, warrants
    // Every seventh symbol is enough of a sample; the counts at the end make sure that it held
    // options and warrants in the money.
    for (market::SymbolNo no = 0; no < stock_source::GetSymbols()->Size(); no += 7) {
        auto& symbol = stock_source::GetSymbols()->At(no);
        CStockKey key;
        if (symbol.strike == 0 || symbol.exchange > market::ExchangeTaiwanFutures || !key.Setup(symbol.id.c_str()))
            continue;
        auto count = key.GetInnerValueCurrentIndex();
        CString text;
        auto now = key.GetOptFieldString(114, nullptr, {}, text, 0, true);
        // Out of the money the value is zero, and without ticks there is nothing to compare.
        if (count == 0 || now <= 0)
            continue;
        ++inTheMoney[symbol.type != market::TypeOption];
        // The last value of the day may differ from the quote's by half a percent of the strike:
        // 110 points for a strike of 22000.
        EXPECT_NEAR(key.GetInnerValueTickField(count - 1, 48) / 100.0, now, symbol.strike / 100.0 * 0.005) << symbol.id;
        // Times are seconds since midnight, so the last must lie after 32400, nine o'clock.
        EXPECT_GT(key.GetInnerValueTickField(count - 1, 47), 9 * 3600) << symbol.id;
        EXPECT_EQ(key.GetInnerValueTickField(count, 48), INT_MIN);
        EXPECT_GE(key.GetInnerValueByPreClose(), 0);
    }
    EXPECT_GT(inTheMoney[0], 0);
    EXPECT_GT(inTheMoney[1], 0);
}

TEST_F(StockKeyTest, ASectorsFlowIsAShareOfItsMarkets)
{
    CStockKey sector;
    ASSERT_TRUE(sector.Setup("TSE23.TW"));
    auto count = sector.UpdateTick(51);
    // At least two ticks are needed, since the loop compares each with the one before it.
    ASSERT_GT(count, 1);
    for (int index = 1; index < count; ++index) {
        EXPECT_GE(sector.GetFundFlowTickField(index), sector.GetFundFlowTickField(index - 1));
        EXPECT_GT(sector.GetFundFlowTickField(index), sector.GetTickField(51, index, 517));
    }
    EXPECT_EQ(sector.GetFundFlowTickField(count), market::NoNumber);
}

TEST_F(StockKeyTest, HistoryPagesJoinWithoutGapOrOverlap)
{
    CStockKey key;
    ASSERT_TRUE(key.Setup("2330.TW"));
    // A date of -1 starts from the newest bar. Bars come oldest first, so newest[0] is where the
    // older page has to join.
    auto newest = key.GetNewHistData(8, -1, 0, 201, 0, true, true);
    ASSERT_EQ(newest.size(), 201U);
    auto older = key.GetNewHistData(8, newest[0].Date, newest[0].Time, 201, newest[0].Stamp, true, true);
    ASSERT_EQ(older.size(), 201U);
    // Pages share one bar: the last of the older page is the first of the newer. Two pages of 201
    // thus cover 401 dates, and whoever joins them must drop one copy.
    EXPECT_EQ(older[200].Date, newest[0].Date);
    EXPECT_LT(older[199].Date, newest[0].Date);
    EXPECT_EQ(newest[200].Date, key.GetHistAckDate(8));
}

TEST(StockValues, SurviveTheProgram)
{
    auto folder = CreatePrivateFolder(), path = folder + "/values.db";
    qoStockSetValueFile(path);
    CStockKey::fnSymbolTypeSetInt(1, "Ind", 7);
    CStockKey key;
    key.fnStockDataArrayAddString("Benchmark", "TSE.TW");
    // Strings and numbers under one name are counted apart, so both this 3 and the string before
    // it are read back at index 0.
    key.fnStockDataArrayAddInt("Benchmark", 3);
    EXPECT_TRUE(CStockKey::fnUpdateStockFile());

    // Naming the file again plays a second start of the program, whose values have to come from
    // what was saved.
    qoStockSetValueFile(path);
    int value = 0;
    EXPECT_TRUE(CStockKey::fnSymbolTypeGetInt(1, "Ind", value));
    EXPECT_EQ(value, 7);
    EXPECT_EQ(key.fnStockDataGetStringFromArray("Benchmark", 0), "TSE.TW");
    EXPECT_EQ(key.fnStockDataGetIntFromArray("Benchmark", 0), 3);
    // An index past the end gives 0.
    EXPECT_EQ(key.fnStockDataGetIntFromArray("Benchmark", 1), 0);
    DeleteFolder(folder);
}

TEST(StockValues, TwoProgramsLoseNothingOfEachOther)
{
    auto folder = CreatePrivateFolder(), path = folder + "/values.db";
    // Three objects on one path stand for separate programs, each with its own values in memory.
    StockValues first, second, later;
    for (auto* values : { &first, &second, &later })
        values->SetFile(path);
    // The apostrophe shows that a name with a quote mark survives being stored.
    first.Get("2330.TW", "it's").numbers = { 1 };
    first.Get("2330.TW", "gone").numbers = { 3 };
    second.Get("2317.TW", "it's").numbers = { 2 };
    // The second saves without having seen the first one's values, so a save must add to the file
    // rather than replace it.
    EXPECT_TRUE(first.Save() && second.Save());
    // A removal has to reach the file with the next Save, or the value would come back for the
    // next reader.
    first.Remove("2330.TW", "gone");
    EXPECT_TRUE(first.Save());
    EXPECT_TRUE(later.Find("2330.TW", "it's") && later.Find("2317.TW", "it's"));
    EXPECT_FALSE(later.Find("2330.TW", "gone"));
    DeleteFolder(folder);
}
