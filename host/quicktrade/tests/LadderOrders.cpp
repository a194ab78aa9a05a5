/*
 * Feeds lists, news and answers into a ladder's orders, and checks which of them a cancellation
 * takes and whether it is known to have missed some. The ladder is turned to one account and
 * symbol before each test begins. Taking changes the state that HasMissed reports, so the order of
 * the calls within a test matters.
 */
#include "host/quicktrade/LadderOrders.h"

#include <gtest/gtest.h>

namespace {

constexpr auto Account = "A", Symbol = "2330.TW";

COrder Make(const char* id, GX_BS side = GX_BS_BUY, double price = 100, int quantity = 1000)
{
    COrder made;
    made.CID = made.OID = id;
    made.account = Account;
    made.symbol = Symbol;
    made.SetQty(quantity);
    made.orderQty = quantity;
    made.SetSide(side);
    made.price = price;
    return made;
}

struct Ladder : LadderOrders {
    Ladder() { TurnTo(Account, Symbol); }
    // The ids are joined without a gap, in the order in which they are taken: "123" stands for
    // three orders.
    std::string Take(GX_BS side = GX_BS_NONE, std::optional<double> price = {})
    {
        std::string ids;
        for (auto& open : TakeOpen(side, price))
            ids += open.OID;
        return ids;
    }
};

}

TEST(LadderOrders, CancelOnlyWhatTheLadderShows)
{
    auto odd = Make("4"), lateOdd = Make("6"), combination = Make("7");
    odd.tradeType = GX_TT_ODD;
    lateOdd.tradeType = GX_TT_INTRADAYODD;
    combination.market = GX_DEAL_OPTION2;
    combination.tradeType = GX_TT_OPTION2;
    Ladder ladder;
    // One odd lot comes with the list and the other two orders as news, since both ways have to
    // keep them out.
    ladder.Set({ Make("1"), Make("2", GX_BS_BUY, 99.5), Make("3", GX_BS_SELL), odd });
    ladder.Update(lateOdd);
    ladder.Update(combination);
    EXPECT_EQ(ladder.Take(), "123");
    EXPECT_EQ(ladder.Take(GX_BS_BUY), "12");
    EXPECT_EQ(ladder.Take(GX_BS_BUY, 100), "1");
    EXPECT_FALSE(ladder.HasMissed());
}

TEST(LadderOrders, AreCancelledOnceUntilAListTells)
{
    auto taken = Make("1"), refused = Make("2");
    Ladder ladder;
    ladder.Set({ taken, refused });
    // The cancellation of "1" is accepted and that of "2" refused, so "2" can be taken again.
    taken.result.Accept();
    refused.result.Refuse("");
    ladder.NoteCancelled({ taken, refused });
    ladder.Update(Make("1")); // news that are older than its cancellation
    EXPECT_EQ(ladder.Take(), "2");
    // A whole list clears what was noted as cancelled, and "1" can be taken once more.
    ladder.Set({ Make("1") });
    EXPECT_EQ(ladder.Take(), "1") << "the exchange hasn't cancelled it";
}

TEST(LadderOrders, SayThatACancellationHasMissedSomeUntilNoneIsLeft)
{
    auto sent = Make("1", GX_BS_SELL, 100, 600'000), first = Make("1_1", GX_BS_SELL, 100, 499'000),
         second = Make("1_2", GX_BS_SELL, 100, 101'000);
    Ladder ladder;
    EXPECT_EQ(ladder.Take(), "");
    EXPECT_TRUE(ladder.HasMissed()) << "no list has come";
    ladder.Set({});
    EXPECT_FALSE(ladder.HasMissed());

    // The sale of 600'000 comes back as 499'000 and 101'000. While the second piece is unknown,
    // taking the sales misses it, but taking the buys misses nothing.
    ladder.NoteLeaving(sent);
    ladder.Update(first);
    EXPECT_EQ(ladder.Take(GX_BS_BUY), "");
    EXPECT_FALSE(ladder.HasMissed());
    EXPECT_EQ(ladder.Take(GX_BS_SELL), "1_1");
    EXPECT_TRUE(ladder.HasMissed());
    // A take of the other side mustn't clear what was missed among the sales.
    ladder.Take(GX_BS_BUY);
    EXPECT_TRUE(ladder.HasMissed()) << "of the sales";
    ladder.NoteAnswered(sent);
    ladder.Set({ first, second });
    EXPECT_TRUE(ladder.HasMissed()) << "they are still there";
    // "1_1" and "1_2" in one string.
    EXPECT_EQ(ladder.Take(), "1_11_2");
    EXPECT_FALSE(ladder.HasMissed());
}
