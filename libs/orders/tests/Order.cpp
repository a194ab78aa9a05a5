#include "libs/orders/Order.h"

#include <gtest/gtest.h>

TEST(OrderXml, KeepsWhatTheUserEnteredAndThatItIsUnclear)
{
    COrder order;
    order.market = GX_DEAL_OVERSEAS;
    order.symbol = "A&\"<B.US";
    order.side = GX_BS_SELL;
    order.timeInForce = GX_COND_NONE;
    order.price = 1234.5678;
    order.SetQty(0.125);
    order.account = "9800-1";
    order.state = ORDER_UNCLEAR | ORDER_ACCEPTED | ORDER_READY;
    order.CID = "C7";
    order.tradeDate = CTime(2026, 1, 5, 0, 0, 0);

    COrder read;
    ASSERT_TRUE(read.ReadXML(order.GetXML()));
    EXPECT_EQ(read.GetXML(), order.GetXML());
    EXPECT_EQ(read.symbol, order.symbol);
    EXPECT_EQ(read.GetQty(), 0.125);
    EXPECT_EQ(read.price, 1234.5678);
    EXPECT_EQ(read.timeInForce, GX_COND_NONE);
    EXPECT_EQ(read.state, ORDER_UNCLEAR);
    EXPECT_EQ(read.CID, "C7");
    EXPECT_EQ(read.tradeDate, order.tradeDate);

    COrder plain;
    ASSERT_TRUE(plain.ReadXML(R"(<Order ID="2330.TW" BS="B" Vol="2000" Other="1"/>)"));
    EXPECT_EQ(plain.origQty, 2000);
    EXPECT_EQ(plain.timeInForce, GX_COND_ROD);
    EXPECT_FALSE(plain.ReadXML("<Order"));
}

TEST(OrderSide, TurnsAPositionToWhatClosesItAndKeepsAnOffsetOfTheUsers)
{
    for (auto [offset, closing] :
        { std::pair(GX_OFFSET_AUTO, GX_OFFSET_CLOSE), std::pair(GX_OFFSET_NEW, GX_OFFSET_NEW) }) {
        COrder held;
        held.side = GX_BS_BUY;
        held.state = ORDER_HELD;
        held.offsetType = offset;
        held.SetSide(GX_BS_SELL);
        EXPECT_EQ(std::pair(held.state, held.offsetType), std::pair(DWORD(ORDER_CLOSESHELD), closing));
        held.SetSide(GX_BS_BUY);
        EXPECT_EQ(std::pair(held.state, held.offsetType), std::pair(DWORD(ORDER_HELD), offset));
    }
}
