#include "trade/views/multi/OrderEdits.h"

#include "libs/orders/tests/Desk.h"

TEST_F(Desk, APreparedOrderTellsWhenItCannotTakeTheChosenProduct)
{
    SearchNext("2317");
    EXPECT_TRUE(ChooseProduct(window, Make("2330.TW")));
    SearchNext("0700.HK");
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(ChooseProduct(window, Make("2330.TW")));
}
