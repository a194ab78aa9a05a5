/*
 * Takes an order through three outcomes and checks what two status lines still show once the user
 * has gone on, one by an entry being dropped, the other by a change of account. Word of an
 * accepted or refused order goes; an unclear one stays.
 */
#include "libs/orders/forms/OrderStatus.h"

#include "libs/orders/tests/Desk.h"

namespace {

using OrderLine = Desk;

}

TEST_F(OrderLine, OnlyWhatIsUnclearOutlastsTheNextEntryAndAnotherAccount)
{
    auto order = Make("2317.TW");
    order.CID = "sent";
    auto isShown = [](auto& status) { return !status.GetNote().text.IsEmpty(); };
    for (auto outcome : { OrderOutcome::Accepted, OrderOutcome::Refused, OrderOutcome::Unclear }) {
        bool isUnclear = outcome == OrderOutcome::Unclear;
        if (isUnclear)
            order.result.SetUnclear();
        else
            outcome == OrderOutcome::Accepted ? order.result.Accept() : order.result.Refuse("told");
        OrderStatus typedOn, turned;
        for (auto* status : { &typedOn, &turned }) {
            status->Tell(order, order.account);
            EXPECT_TRUE(isShown(*status) && status->Follows(order));
        }
        typedOn.Drop();
        turned.TurnTo("another's");
        EXPECT_EQ(std::pair(isShown(typedOn), isShown(turned)), std::pair(isUnclear, isUnclear));
        // A new warning may replace the unclear note on screen, but the line must go on following
        // that order.
        typedOn.Set("the next one has no price", Tone::Warning);
        EXPECT_EQ(typedOn.Follows(order), isUnclear) << "its answer is still to be told";
    }
}
