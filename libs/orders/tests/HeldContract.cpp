/*
 * Checks that contracts with different names count as one holding where they mean the same month,
 * and that a name which has passed on to a later contract is noticed. The symbols come from the
 * test quotes, so the months are looked up and not written down.
 */
#include "libs/orders/HeldContract.h"

#include "demo/testing/TestDealing.h"
#include "libs/broker/gxrecords.h"
#include "libs/market/Exchanges.h"

#include <gtest/gtest.h>

#include <set>

TEST(HeldContract, IsOneForAllThatQuoteAMonth)
{
    TestQuotes quotes;
    auto table = stock_source::GetFeed()->Symbols();
    std::map<std::pair<std::string, int>, std::set<CString>> months;
    for (auto number : table->OfExchange(market::ExchangeTaiwanFutures)) {
        auto& symbol = table->At(number);
        // FITXN and FITX both give FITX: substr ends before the last N, and without one rfind
        // gives npos and the whole name stays.
        if (DealKindOf(symbol) == GX_DEAL_FUTURES)
            months[{ symbol.product.substr(0, symbol.product.rfind('N')), symbol.expiry }].insert(GetHeldId(symbol.id));
    }
    std::set<CString> all;
    // A month has one id, and insert fails if two months share it.
    for (auto& [month, held] : months)
        EXPECT_TRUE(held.size() == 1 && all.insert(*held.begin()).second) << month.first << month.second;
    EXPECT_GT(all.size(), 20u);
    EXPECT_TRUE(IsSameHolding("FITXN*1.TF", "FITX*1.TF"));
    EXPECT_FALSE(IsSameHolding("", "") || IsSameHolding("2330.TW", "2317.TW"));
}

// On the evening of the settlement the near month and the spread are listed no more.
TEST(HeldContract, OfARollThatHasEndedBothLegsAreNamed)
{
    TestQuotes quotes;
    // The last two characters of the near month's code, which the record below puts after FITX99.
    auto month = CodeOf(CDealMgr::GetTfxNID("FITX*1.TF")).Right(2);
    GXP_ORDER_RECORD record;
    record.deal = GX_DEAL_FUTURES2;
    record.symbol = "FITX99-" + month;
    record.symbolName = "臺指99-" + month;
    record.side = GXP_SIDE_SELL;
    COrder order;
    ASSERT_TRUE(order.ImportQueryResData(record));
    EXPECT_EQ(order.FormatSymbolString(0), "臺指99/臺指" + month);
    EXPECT_TRUE(order.leg1Side == GX_BS_BUY && order.leg2.side == GX_BS_SELL);
    EXPECT_TRUE(ChangesHolding(order, "FITXN*1.TF"));
}

TEST(HeldContract, APairIsNoLongerTheOneThatWasMeantOnceAnyOfItsNamesHasPassedOn)
{
    // Days are numbers such as 20260121, so 10000 less is the same day a year before.
    constexpr int Year = 10000;
    TestQuotes quotes;
    auto near = CDealMgr::GetTfxNID("FITX*1.TF"), next = CDealMgr::GetTfxNID("FITX*2.TF");
    // The earlier of the two last days counts, in whichever leg it stands.
    for (auto& [first, second] : { std::pair(near, next), { next, near } }) { // of options either may end first
        COrder pair;
        pair.market = GX_DEAL_OPTION2;
        pair.symbol = first;
        pair.leg2.symbol = second;
        pair.lastDay = pair.FindLastDay();
        EXPECT_EQ(pair.lastDay, GetLastDay(near));
        EXPECT_TRUE(pair.IsListed()) << first;
        pair.lastDay = GetLastDay(next) - Year; // the name of the near one hasn't passed on
        EXPECT_FALSE(pair.IsListed()) << first;
    }
}
