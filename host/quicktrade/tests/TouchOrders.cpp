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

TEST(ConfirmTouch, SaysWhatAWaitingOrderWouldNotFindHeld)
{
    TestQuotes texts;
    auto make = [](GX_BS side, int quantity, GX_OFFSET offset = GX_OFFSET_AUTO) {
        COrder order;
        order.market = GX_DEAL_FUTURES;
        order.tradeType = GX_TT_FUTURES;
        order.SetSide(side);
        order.SetQty(quantity);
        order.offsetType = offset;
        return order;
    };
    struct {
        COrder order;
        std::vector<COrder> others;
        bool isTold;
    } contracts[] = { { make(GX_BS_SELL, 2), {}, false }, { make(GX_BS_SELL, 3), {}, true },
        { make(GX_BS_SELL, 2), { make(GX_BS_SELL, 2) }, true }, { make(GX_BS_SELL, 2), { make(GX_BS_BUY, 2) }, false },
        { make(GX_BS_SELL, 2, GX_OFFSET_CLOSE), { make(GX_BS_SELL, 2, GX_OFFSET_CLOSE) }, false },
        { make(GX_BS_SELL, 2, GX_OFFSET_CLOSE), { make(GX_BS_SELL, 2) }, true },
        { make(GX_BS_SELL, 2), { make(GX_BS_SELL, 2, GX_OFFSET_NEW) }, false },
        { make(GX_BS_BUY, 2), { make(GX_BS_BUY, 2) }, false } }; // nothing to close: it is to open
    for (auto& [order, others, isTold] : contracts)
        EXPECT_EQ(DescribeTooMany(order, { .bought = 2 }, others).IsEmpty(), !isTold) << others.size();

    COrder stock;
    stock.SetSide(GX_BS_SELL);
    StockBalances held { .margin = 20 };
    EXPECT_EQ(DescribeNothingHeld(stock, held), "目前沒有現股庫存，到價後賣單會被退回");
    for (auto kind : { GX_OT_MARGIN, GX_OT_SHORT, GX_OT_SELLFIRST }) {
        stock.orderType = kind;
        EXPECT_EQ(DescribeNothingHeld(stock, held), "") << kind;
    }
}
