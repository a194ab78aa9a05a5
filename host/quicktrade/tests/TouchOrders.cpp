#include "host/quicktrade/TouchOrders.h"

#include "demo/testing/TestDealing.h"
#include "platform/testing/modal.h"

TEST(ConfirmTouch, TakesNoPriceOfYesterdayOnAnExDividendDay)
{
    TestQuotes quotes;
    int exDate = quotes.GoToEveOfExDate("2330.TW");
    TestDealing dealing;
    ModalUser user;
    CWnd owner;
    owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(), nullptr, 0);
    auto order = TestDealing::MakeOrder("2330.TW");
    PooledKey key(order.symbol);
    user.OnNext([&](CWnd& question) {
        while (key.Get()->GetTradingDate() < exDate)
            quotes.Advance(3'600'000);
        question.SendMessage(WM_COMMAND, IDOK);
    });
    user.AnswerNext(IDOK);
    EXPECT_EQ(ConfirmTouch(order, order.price * 2, ITradeTask::UpToPrice, ConfirmAlways, owner), TouchAnswer::Dropped);
    EXPECT_TRUE(user.IsDone());
    owner.DestroyWindow();
}
