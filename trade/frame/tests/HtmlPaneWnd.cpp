#include "trade/frame/HtmlPaneWnd.h"

#include "libs/orders/Order.h"

#include <gtest/gtest.h>

TEST(WebTrade, TheAddressCarriesTheWholePriceAndNoForeignParameters)
{
    COrder order;
    order.symbol = "2330.TW";
    order.side = GX_BS_BUY;
    order.price = 12.5;
    EXPECT_EQ(MakeWebTradeAddress("p", { "u&g=S", "", "1", "2", "3" }, &order),
        "p?a=u%26g%3DS&b=&c=1&d=2&e=3&f=2330&g=B&h=0&i=12.50");
    order.side = GX_BS_SELL;
    order.price = 0.125;
    EXPECT_EQ(MakeWebTradeAddress("p?x", {}, &order), "p?x&a=&b=&c=&d=&e=&f=2330&g=S&h=0&i=0.125");
}
