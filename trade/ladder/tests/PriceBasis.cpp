/*
 * The tests check that a PriceBasis taken at one moment reports a change when a stock, or the spot
 * of a future, has gone ex since, or when a suspended stock returns at another reference price,
 * but not when the first quotes merely arrive. SummerMarket bends the demonstration market to make
 * these situations. The fixture joins it to a notice queue, the stock source and the trade hub. A
 * test builds a basis after one Move and asks it after the next.
 */
#include "trade/ladder/PriceBasis.h"

#include "libs/market/Calendar.h"
#include "libs/market/demo/DemoMarket.h"
#include "libs/market/SymbolTypes.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/StockSource.h"

#include <gtest/gtest.h>

namespace {

struct SummerMarket : market::DemoMarket {
    SummerMarket()
        : DemoMarket({ .date = 20250616, .isSmall = true })
    {
    }
    std::shared_ptr<const market::Table> DatabaseItem(
        market::SymbolNo symbol, int item, market::Moment moment) const override
    {
        // Hides the ex-dates alone; other items still come from the demonstration market.
        bool isHidden = hidesExDates && item == market::ItemExDates;
        return isHidden ? nullptr : DemoMarket::DatabaseItem(symbol, item, moment);
    }
    bool Read(market::SymbolNo symbol, market::Moment moment, market::Quote& quote) const override
    {
        // While the market is silent the base is not asked, so the quote keeps what the caller put
        // in.
        bool isThere = !isSilent && DemoMarket::Read(symbol, moment, quote);
        // Has to follow the base's Read, which fills in the date that is compared here.
        if (symbol == resting && quote.date < returnDate) {
            quote.Set(market::FieldState, market::StateSuspended);
            quote.Set(market::FieldPrice, market::NoValue);
        }
        // The jump from 5000 to 8000 comes without an ex-date, so the reference price alone can
        // tell of it.
        if (symbol == resting)
            quote.Set(market::FieldReference, quote.date < returnDate ? 5000 : 8000);
        return isThere;
    }
    std::vector<market::Bar> Bars(
        market::SymbolNo symbol, const market::BarQuery& query, market::Moment moment) const override
    {
        return symbol == resting ? std::vector<market::Bar>() : DemoMarket::Bars(symbol, query, moment);
    }
    bool HasExDate(const market::Symbol& stock, int after) const
    {
        // Goes past the override, so the expected result is known even while hidesExDates keeps
        // the dates from the code under test.
        auto dates = DemoMarket::DatabaseItem(stock.number, market::ItemExDates, Now());
        return dates && !dates->rows.empty() && std::stoi(dates->rows.back()[0]) > after;
    }

    bool hidesExDates = false, isSilent = false;
    market::SymbolNo resting = market::NoSymbol; // until its capital has been reduced
    int returnDate = 0;
};

class PriceBasisTest : public testing::Test {
protected:
    PriceBasisTest()
    {
        m_market->Attach(m_queue);
        stock_source::Open(m_market, m_queue);
        GetTradeHub()->Init("test");
    }
    ~PriceBasisTest() override
    {
        GetTradeHub()->Fini();
        stock_source::Close();
        m_market->Detach(m_queue);
    }
    void Move(int day, int time)
    {
        m_market->Seek(market::TradingDate(day), time);
        stock_source::Renew();
        // Empties the queue before returning, so a basis that is built or asked next sees the
        // quotes of the new moment.
        for (market::Notice notice; m_queue.Take(notice);)
            stock_source::Apply(notice);
    }

    market::NoticeQueue m_queue;
    std::shared_ptr<SummerMarket> m_market = std::make_shared<SummerMarket>();
};

}

TEST_F(PriceBasisTest, ChangesOnExDaysAlone)
{
    struct {
        int lastLook, days;
        bool hidesExDates;
    } cases[] = { { 101000, 1, false } /* while a stock is suspended */, { 140000, 1, false }, { 140000, 1, true },
        { 100000, 1, false }, { 140000, 2, false } };
    // The day runs on through the cases, so each starts where the last one ended, and the five
    // cover six trading days.
    int day = market::TradingDayNumber(20250616), changes = 0, followers = 0;
    for (auto& c : cases) {
        m_market->hidesExDates = c.hidesExDates;
        Move(day, c.lastLook);
        std::vector<std::pair<const market::Symbol*, PriceBasis>> bases;
        for (auto& symbol : m_market->TheWorld().universe.symbols)
            bases.emplace_back(&symbol, PriceBasis(symbol.id));
        int lastDate = market::TradingDate(day);
        Move(day += c.days, 83000);
        for (auto& [symbol, basis] : bases) {
            bool isFuture = symbol->type == market::TypeFutures;
            // A future is expected to change with its spot; without a known spot it counts as
            // unchanged.
            auto stock = FindSymbol(isFuture ? symbol->spotId : symbol->id);
            bool isExDay = stock && stock->type == market::TypeStock && m_market->HasExDate(*stock, lastDate);
            EXPECT_EQ(basis.HasChanged(), isExDay) << symbol->id << " " << c.lastLook << " " << c.days;
            changes += isExDay;
            followers += isExDay && isFuture;
        }
    }
    // Without an ex-day in the range the comparisons above would prove nothing. At least one
    // future and one stock must have changed.
    EXPECT_GT(followers, 0);
    EXPECT_GT(changes, followers);
}

TEST_F(PriceBasisTest, ChangesWhenAStockReturnsWithLessCapital)
{
    int day = market::TradingDayNumber(20250922); // when the dividends are paid
    m_market->resting = m_market->Symbols()->Find("2330.TW");
    // Both the first look and the next day lie before the return, at a reference of 5000. Two days
    // on it is 8000, and the basis has changed.
    m_market->returnDate = market::TradingDate(day + 2);
    Move(day, 140000);
    PriceBasis basis("2330.TW");
    Move(day + 1, 83000);
    EXPECT_FALSE(basis.HasChanged());
    Move(day + 2, 83000);
    EXPECT_TRUE(basis.HasChanged());
}

TEST_F(PriceBasisTest, BeginsWithTheFirstQuotes)
{
    int day = market::TradingDayNumber(20250922);
    m_market->isSilent = true;
    Move(day, 100000);
    // Built without quotes. Those that arrive later on the same day are its beginning and no
    // change.
    PriceBasis basis("2330.TW");
    m_market->isSilent = false;
    Move(day, 110000);
    EXPECT_FALSE(basis.HasChanged());
}
