/*
 * Pins down how an order becomes the query of a web trading page, and which orders that page may
 * be given at all.
 */
#include "trade/frame/HtmlPaneWnd.h"

#include "libs/orders/Order.h"

#include <gtest/gtest.h>

TEST(WebTrade, TheAddressCarriesTheWholePriceAndNoForeignParameters)
{
    COrder order;
    order.symbol = "2330.TW";
    order.side = GX_BS_BUY;
    order.price = 12.5;
    // The five texts fill a to e, escaped so that & and = inside one cannot begin another
    // parameter; f is the symbol without .TW.
    EXPECT_EQ(MakeWebTradeAddress("p", { "u&g=S", "", "1", "2", "3" }, &order),
        "p?a=u%26g%3DS&b=&c=1&d=2&e=3&f=2330&g=B&h=0&i=12.50");
    order.side = GX_BS_SELL;
    // A price keeps its third decimal where it has one, and an address that already holds a ? goes
    // on with &.
    order.price = 0.125;
    EXPECT_EQ(MakeWebTradeAddress("p?x", {}, &order), "p?x&a=&b=&c=&d=&e=&f=2330&g=S&h=0&i=0.125");
}

TEST(WebTrade, ThePageGetsNoOrderThatItWouldTakeForAnother)
{
    auto fits = [](auto change) {
        COrder order;
        order.userId = "K200000001";
        change(order);
        return FitsWebTrade(order, "K200000001");
    };
    EXPECT_TRUE(fits([](COrder&) { }));
    EXPECT_TRUE(fits([](COrder& order) { order.userId = ""; })); // from a quote
    EXPECT_FALSE(fits([](COrder& order) { order.userId = "K200000002"; }));
    EXPECT_FALSE(fits([](COrder& order) { order.market = GX_DEAL_OVERSEAS; }));
    EXPECT_FALSE(fits([](COrder& order) { order.market = GX_DEAL_OPTION2; }));
    EXPECT_FALSE(fits([](COrder& order) { order.tradeType = GX_TT_INTRADAYODD; }));
    EXPECT_FALSE(fits([](COrder& order) { order.orderType = GX_OT_SHORT; })); // what a click on a short sale covers
}
