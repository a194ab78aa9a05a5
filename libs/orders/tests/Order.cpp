/*
 * Checks how an order is written to XML and read back, and what becomes of a holding when its side
 * is turned. The stored text is compared as a whole, so the names, the order and the spelling of
 * its attributes count as well as their values.
 */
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
    // ORDER_READY doesn't come back from the XML, while ORDER_STRATEGYLEG and the unclear outcome
    // do.
    order.state = ORDER_STRATEGYLEG | ORDER_READY;
    order.result.SetUnclear();
    order.CID = "C7";
    order.tradeDate = CTime(2026, 1, 5, 0, 0, 0);

    // The ampersand, the quote and the less-than sign of the symbol have to be escaped, or the
    // attribute would end too early.
    constexpr const char* Stored
        = R"(<Order ID="A&amp;&quot;&lt;B.US" BS="S" DealType="4" Vol="0.125" Price="1234.5678" OT="0" PT="0" TT="0")"
          R"( BS1="N" BS2="N" Cond=" " Offset="2" AmountMode="0" CostCurrency="0" AID="9800-1" Flags="5120" CID="C7")"
          R"( TDate="20260105"/>)";
    EXPECT_EQ(order.GetXML(), Stored);
    COrder read;
    ASSERT_TRUE(read.ReadXML(Stored));
    EXPECT_EQ(read.GetXML(), Stored);
    EXPECT_EQ(read.symbol, order.symbol);
    EXPECT_EQ(read.GetQty(), 0.125);
    EXPECT_EQ(read.price, 1234.5678);
    EXPECT_EQ(read.timeInForce, GX_COND_NONE);
    EXPECT_EQ(std::pair(read.state, read.GetOutcome()), std::pair(DWORD(ORDER_STRATEGYLEG), OrderOutcome::Unclear));
    EXPECT_EQ(read.CID, "C7");
    EXPECT_EQ(read.tradeDate, order.tradeDate);

    COrder plain;
    // An unknown attribute is passed over, and a missing condition becomes GX_COND_ROD. That
    // differs from a stored blank, which is read as no condition.
    ASSERT_TRUE(plain.ReadXML(R"(<Order ID="2330.TW" BS="B" Vol="2000" Other="1"/>)"));
    EXPECT_EQ(plain.origQty, 2000);
    EXPECT_EQ(plain.timeInForce, GX_COND_ROD);
    EXPECT_FALSE(plain.ReadXML("<Order"));
}

TEST(OrderXml, KeepsBothLegs)
{
    // The price of a pair may lie below zero, and both legs keep sides of their own besides that
    // of the pair.
    constexpr const char* Stored = R"(<Order ID="NEAR" BS="S" DealType="6" Vol="3" Price="-12.5" OT="0" PT="0" TT="12")"
                                   R"( ID2="FAR" Name="near" Name2="far" BS1="B" BS2="S" Cond="R" Offset="2")"
                                   R"( AmountMode="0" CostCurrency="0" Flags="0"/>)";
    COrder pair;
    ASSERT_TRUE(pair.ReadXML(Stored));
    EXPECT_EQ(pair.GetXML(), Stored);
    EXPECT_EQ(std::tuple(pair.leg1Side, pair.leg2.symbol, pair.leg2.side), std::tuple(GX_BS_BUY, "FAR", GX_BS_SELL));
}

TEST(OrderSide, TurnsAPositionToWhatClosesItAndKeepsAnOffsetOfTheUsers)
{
    // Turning the side of a holding makes the order close it, so an automatic offset becomes a
    // closing one, and turning back restores it. An offset that the user has set survives both
    // turns.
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
