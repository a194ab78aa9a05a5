/*
 * Checks what the user is told about orders that wait for a price. The first test runs
 * ConfirmTouch itself, with a scripted user and quotes that it moves on by hand. The others call
 * DescribeTooMany, DescribeLeftover and DescribeRefusal directly with made-up holdings, where an
 * empty text means that there is nothing to tell.
 */
#include "host/quicktrade/TouchOrders.h"

#include "demo/testing/TestDealing.h"
#include "platform/testing/modal.h"

// The question is asked on the eve and answered with OK only once the trading date has reached the
// ex-dividend date. The price in it is then of the day before, so even an OK must end in Dropped.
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
    // Both answers are laid down before ConfirmTouch, which doesn't return while its question is
    // open. This one moves the quotes on from inside the open question, the only moment at which
    // the date can change between asking and answering.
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
    // Two contracts are held as bought: selling 2 fits and 3 is too many, and another waiting sale
    // of 2 makes it 4 against 2. Others that buy or only open don't count. Two closing orders
    // don't count against each other, but an automatic one counts against a closing one.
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
}

TEST(WaitingOrder, SaysThatItHasOutlivedThePositionThatItHadToClose)
{
    TestQuotes texts;
    CTaskRecord stop { .id = "stop" }, entry { .id = "entry" }, closing { .id = "closing" };
    for (auto* task : { &stop, &entry, &closing }) {
        task->order.market = GX_DEAL_FUTURES;
        task->order.tradeType = GX_TT_FUTURES;
        task->order.SetSide(GX_BS_SELL);
        task->order.SetQty(2);
        task->order.offsetType = task == &closing ? GX_OFFSET_CLOSE : GX_OFFSET_AUTO;
    }
    // Carries over between the calls which tasks have had a position to close. So stop with
    // nothing held gives no text at first, but does after the call with 2, and the order of the
    // checks matters. The entry task never had one and stays silent.
    std::set<CString> known;
    // The 9 sold must not show in the text: these orders sell, so only what was bought can be
    // closed.
    auto describe = [&](const CTaskRecord& task, std::int64_t bought) {
        return DescribeLeftover(task, { .bought = bought, .sold = 9 }, known);
    };
    EXPECT_EQ(describe(stop, 0), "") << "it waits to open one";
    EXPECT_EQ(describe(stop, 2), "");
    EXPECT_EQ(describe(stop, 1), "共 2 口等待賣出，未平倉 1 口，會開新倉；可改選平倉");
    EXPECT_EQ(describe(stop, 0), "共 2 口等待賣出，未平倉 0 口，會開新倉；可改選平倉");
    EXPECT_EQ(describe(entry, 0), "");
    EXPECT_EQ(describe(closing, 2), "");
    EXPECT_EQ(describe(closing, 0), "") << "it would be refused";
}

TEST(ConfirmTouch, SaysThatTheBrokerWouldRefuseItBesideWhatHeHas)
{
    TestQuotes texts;
    auto stock = [](GX_BS side, GX_OT kind, int lots, int filled = 0) {
        COrder order;
        order.symbol = "2330.TW";
        order.SetSide(side);
        order.orderType = kind;
        order.SetQty(lots * 1000);
        order.orderQty = lots * 1000;
        order.filledQty = filled * 1000;
        return order;
    };
    auto contract = [](GX_BS side, GX_OFFSET offset) {
        COrder order;
        order.market = GX_DEAL_FUTURES;
        order.tradeType = GX_TT_FUTURES;
        order.SetSide(side);
        order.offsetType = offset;
        order.SetQty(2);
        // Differs from the 2 set above on purpose: the text below has to count this 1 as being in
        // the market.
        order.orderQty = 1;
        return order;
    };
    auto cashSale = stock(GX_BS_SELL, GX_OT_CASH, 30), cover = stock(GX_BS_BUY, GX_OT_SHORT, 30);
    auto closing = contract(GX_BS_SELL, GX_OFFSET_CLOSE);
    auto waiting = stock(GX_BS_SELL, GX_OT_CASH, 1);
    // With 0 here the quantity from SetQty has to count instead, so the text still speaks of 1
    // lot.
    waiting.orderQty = 0; // it hasn't been sent
    // Of 30 lots held, 10 in another sale leave 20, too few for 30; once 4 of the 10 are filled, 6
    // still count. Only orders of the same side and kind use up a holding. Selling short or buying
    // for cash needs none, and neither does a futures order that isn't bound to close.
    struct {
        COrder order;
        std::vector<COrder> sent;
        const char* text;
    } cases[] = {
        { cashSale, {}, "" },
        { cashSale, { stock(GX_BS_SELL, GX_OT_CASH, 10) }, "現股 30 張，委託中 10 張；到價後賣出 30 張會整筆被退回" },
        { cashSale, { stock(GX_BS_SELL, GX_OT_CASH, 10, 4) }, "現股 30 張，委託中 6 張；到價後賣出 30 張會整筆被退回" },
        { cashSale, { waiting }, "現股 30 張，委託中 1 張；到價後賣出 30 張會整筆被退回" },
        { cashSale, { stock(GX_BS_SELL, GX_OT_MARGIN, 10), stock(GX_BS_BUY, GX_OT_CASH, 10) }, "" },
        { stock(GX_BS_SELL, GX_OT_MARGIN, 1), {}, "融資 0 張，委託中 0 張；到價後賣出 1 張會整筆被退回" },
        { cover, { stock(GX_BS_SELL, GX_OT_SHORT, 10) }, "" },
        { cover, { stock(GX_BS_BUY, GX_OT_SHORT, 10) }, "融券 30 張，委託中 10 張；到價後買進 30 張會整筆被退回" },
        { stock(GX_BS_SELL, GX_OT_SHORT, 40), {}, "" },
        { stock(GX_BS_SELL, GX_OT_SELLFIRST, 40), {}, "" },
        { stock(GX_BS_BUY, GX_OT_CASH, 40), {}, "" },
        { closing, {}, "" },
        { closing, { contract(GX_BS_SELL, GX_OFFSET_AUTO) }, "未平倉 2 口，委託中 1 口；到價後賣出 2 口會整筆被退回" },
        { closing, { contract(GX_BS_SELL, GX_OFFSET_NEW), contract(GX_BS_BUY, GX_OFFSET_CLOSE) }, "" },
        { contract(GX_BS_SELL, GX_OFFSET_AUTO), { closing }, "" },
    };
    for (auto& [order, sent, text] : cases)
        EXPECT_EQ(order.market == GX_DEAL_STOCK
                ? DescribeRefusal(order, StockBalances { .cash = 30, .shortSale = 30 }, sent)
                : DescribeRefusal(order, PositionSum { .bought = 2 }, sent),
            text);
}
