/*
 * Checks that two pooled keys for one stock, taken under its old and its new symbol, come to share
 * one quote, which leaves the pool once both are released.
 */
#include "libs/orders/StockMgr2.h"

#include "demo/testing/TestDealing.h"
#include "libs/market/Exchanges.h"

#include <gtest/gtest.h>

TEST(PooledKey, KeepsTheQuoteOfAStockWhoseOldBoardAPageStillHeld)
{
    using market::ScriptSymbols;
    constexpr int UntilItIsListed = 41 * 60 * 1000;
    TestQuotes quotes;
    GetTradeHub()->Create();
    PooledKey page(ScriptSymbols::EmergingBefore);
    ASSERT_TRUE(page.Get());
    quotes.Advance(UntilItIsListed);
    auto exchange = static_cast<std::int16_t>(market::ExchangeTaiwan);
    GetTradeHub()->Notify({ RWS_ExchChange, &exchange });
    PooledKey order(ScriptSymbols::ListedLate);
    ASSERT_TRUE(order.Get());
    EXPECT_EQ(page.Get(), order.Get()); // it has followed
    // The order's key has to keep the quote valid by itself when the page's goes first.
    page = {};
    ASSERT_TRUE(order.Get());
    EXPECT_TRUE(order.Get()->IsQuoteValid());
    order = {};
    EXPECT_FALSE(GetTradeHub()->GetPoolStockKey(CString(ScriptSymbols::ListedLate)));
    GetTradeHub()->Fini();
}
