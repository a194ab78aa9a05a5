/*
 * Checks which orders SymbolOrders counts as open, cancelled or lacking. Set hands it a whole
 * list, Update a single order and NoteCancelled the results of cancelling; GetOpen, IsCancelled
 * and Lacks then answer from that state. Each test fills a SymbolOrders of its own, so none
 * depends on another.
 */
#include "host/quicktrade/SymbolOrders.h"

#include <gtest/gtest.h>

TEST(SymbolOrders, CancelOnlyWhatTheLadderShows)
{
    auto order = [](const char* id, GX_BS side, double price, GX_TT kind = GX_TT_BOARD) {
        COrder made;
        made.OID = id;
        made.market = GX_DEAL_STOCK;
        made.tradeType = kind;
        made.SetSide(side);
        made.price = price;
        made.orderQty = 1000;
        return made;
    };
    SymbolOrders orders;
    // Orders 4 to 6 share side and price with order 1 and differ in trade type, yet none of them
    // may be listed below, nor may the option combination.
    orders.Set({ order("1", GX_BS_BUY, 100), order("2", GX_BS_BUY, 99.5), order("3", GX_BS_SELL, 100),
        order("4", GX_BS_BUY, 100, GX_TT_INTRADAYODD), order("5", GX_BS_BUY, 100, GX_TT_ODD) });
    orders.Update(order("6", GX_BS_BUY, 100, GX_TT_INTRADAYODD));
    auto combination = order("7", GX_BS_BUY, 100, GX_TT_OPTION2);
    combination.market = GX_DEAL_OPTION2;
    orders.Update(combination);

    // Without a price every price counts: buying gives 1 and 2, but at 100 only 1, since 2 stands
    // at 99.5.
    auto getIds = [&](GX_BS side, std::optional<double> price = {}) {
        std::string ids;
        for (auto& open : orders.GetOpen(side, price))
            ids += open.OID;
        return ids;
    };
    EXPECT_EQ(getIds(GX_BS_NONE), "123");
    EXPECT_EQ(getIds(GX_BS_BUY), "12");
    EXPECT_EQ(getIds(GX_BS_BUY, 100), "1");
}

TEST(SymbolOrders, AreCancelledOnceUntilAListTells)
{
    COrder taken, refused;
    taken.OID = "1";
    taken.state = ORDER_ACCEPTED;
    refused.OID = "2";
    refused.statusCode = ORDER_STATUS_FAILED;
    SymbolOrders orders;
    orders.NoteCancelled({ taken, refused });
    orders.Update(taken); // news that are older than its cancellation
    EXPECT_TRUE(orders.IsCancelled(taken));
    EXPECT_FALSE(orders.IsCancelled(refused));
    orders.Set({ taken });
    EXPECT_FALSE(orders.IsCancelled(taken)) << "the exchange hasn't cancelled it";
}

TEST(SymbolOrders, LackWhatMayBeOpenUnseen)
{
    auto order = [](const char* name, double quantity) {
        COrder made;
        made.CID = name;
        made.SetQty(quantity);
        return made;
    };
    auto listed = order("1", 1000), sent = order("2", 1000), refused = order("3", 1000), split = order("4", 600'000);
    refused.statusCode = ORDER_STATUS_FAILED;
    SymbolOrders orders;
    orders.Set({ listed, order("4_1", 499'000) });
    EXPECT_FALSE(orders.Lacks(listed));
    EXPECT_TRUE(orders.Lacks(sent));
    // A refused order can't be open, so its absence from the list is no lack.
    EXPECT_FALSE(orders.Lacks(refused));
    // Parts are added up: 499,000 of 600,000 leaves 101,000 unseen, until the next list brings 4_2
    // with just that.
    EXPECT_TRUE(orders.Lacks(split));
    orders.Set({ order("4_1", 499'000), order("4_2", 101'000) });
    EXPECT_FALSE(orders.Lacks(split));
}
