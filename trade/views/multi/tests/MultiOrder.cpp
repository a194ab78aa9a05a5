/*
 * Exercises the pages that hold prepared orders and send several at once, by mouse, keys and
 * messages against a test broker. The usual path is that Give hands orders to a page, a click or
 * Press makes it act, and the result is read from CountOrders, SymbolsIn or the rows themselves.
 * Dialogs block the action that opens them, so their answers are queued on modal beforehand. What
 * has to happen during a send is planned with Later and a broker fault. Pages opened from one host
 * share its store, so what one step leaves there is seen by the next.
 */
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/tests/Desk.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradingHours.h"
#include "libs/tradegrid/ActionCells.h"
#include "libs/tradegrid/EditCells.h"
#include "platform/testing/clock.h"
#include "trade/views/multi/MultiOrderViews.h"
#include "trade/views/multi/OrderEdits.h"
#include "trade/views/OrdersFile.h"
#include "trade/views/tests/PageHost.h"

#include <filesystem>
#include <fstream>
#include <thread>

namespace {

using Page = MultiOrderPage;

constexpr int FileNameBox = 1152;
constexpr int AfterHours = 2; // view data

// Starts with confirmations off for four kinds of product, so that a send goes straight to the
// broker. A test about the question itself clears OptionNoConfirm first.
struct MultiOrder : Desk {
    MultiOrder()
    {
        char name[] = "/tmp/multiorderXXXXXX";
        folder = mkdtemp(name);
        host.store.Load(folder);
        setting.OrderOptions[WordStock] |= OptionNoConfirm;
        setting.OrderOptions[WordFutures] |= OptionNoConfirm;
        setting.OrderOptions[WordOption] |= OptionNoConfirm;
        setting.OrderOptions[WordOverseas] |= OptionNoConfirm;
    }
    ~MultiOrder() override
    {
        setting.Init();
        std::filesystem::remove_all(folder.Std());
    }

    // The stock option is set again after FollowClient, since the one from the constructor was set
    // before setting turned to this client. The other kinds are not covered.
    void SignInUnasked(const char* client)
    {
        trading.SignIn(client);
        DealMgr()->UpdateAccount();
        setting.FollowClient(client);
        setting.OrderOptions[WordStock] |= OptionNoConfirm;
    }
    // Returns the page's own answer, which is zero when it refuses the orders. SendMessage waits
    // for the page, so the local list outlives its use.
    static LRESULT Give(CViewTradeM& page, std::vector<COrder> orders)
    {
        COrderArray list;
        ListOrders(orders, list);
        return page.SendMessage(
            WM_TRADE_ACTION, static_cast<WPARAM>(ActionAddListToBucket), reinterpret_cast<LPARAM>(&list));
    }
    // NoteLook marks the windows as seen before the press. The pump afterwards lets posted work
    // finish, so that the caller can read the result.
    void Press(CViewTradeM& page, int button)
    {
        NoteLook();
        page.SendMessage(WM_COMMAND, static_cast<WPARAM>(button));
        app.Pump();
    }
    void TurnTo(CViewTradeM& page, const char* account)
    {
        auto& box = static_cast<CComboBox&>(*page.GetDlgItem(CViewTradeM::AccountFilter));
        // Selecting by code sends no CBN_SELCHANGE, so the page is told by hand below. The account
        // has to be known, as the result of FindAccount is used at once.
        box.SelectString(-1, DealMgr()->GetTradeService()->FindAccount(account)->dispId);
        page.SendMessage(
            WM_COMMAND, MAKEWPARAM(CViewTradeM::AccountFilter, CBN_SELCHANGE), reinterpret_cast<LPARAM>(box.m_hWnd));
        app.Pump();
    }
    // Gives the rows that are shown, so an order hidden by the account filter is missing here
    // although the store still has it.
    static std::vector<CString> SymbolsIn(CViewTradeM& page)
    {
        std::vector<CString> symbols;
        for (auto* row : page.GetGrid().GetOrderRows())
            symbols.push_back(row->Order().symbol);
        return symbols;
    }
    // Far enough from the market to stay unfilled.
    COrder Resting(const CString& symbol, double units = 1, GX_TT session = GX_TT_BOARD)
    {
        auto order = Make(symbol, GX_BS_BUY, units, session);
        // Eight price steps below what Make gave; as it is a buy, the lower price keeps it
        // resting.
        order.price = PriceSteps(order, nullptr).Step(order.price, -8);
        return order;
    }
    // Joins the first two contracts of the product into one spread id, so the product needs at
    // least two.
    COrder Spread(const char* product = "FITX00.TF", double units = 1)
    {
        auto& futures = CStockMgr2::arrFutures.LookupFromTargetID(product)->futures;
        CString id;
        COrderUtil::MakeFutureMProdID(futures[0].symbol, futures[1].symbol, id);
        return Make(id, GX_BS_BUY, units);
    }
    static CString EmergingStock()
    {
        auto table = stock_source::GetFeed()->Symbols();
        auto& emerging = table->OfExchange(2);
        auto found
            = std::ranges::find(emerging, GX_DEAL_EMERGING, [&](auto number) { return DealKindOf(table->At(number)); });
        return table->At(*found).id;
    }
    // Rows are counted as displayed, so sorting changes which order is meant. The rectangle is out
    // of date once rows move or a column changes its width; ask again after that, unless the test
    // is about a mouse that stays in one place.
    CRect CellOf(CViewTradeM& page, const Page& kind, OrderField field, int row = 0)
    {
        auto& grid = page.GetGrid();
        return grid.GetRows()->GetAt(row)->GetItemRect(grid.GetColumns()->Find(kind.FindColumn(field)));
    }
    // Leaves the editor open.
    void EnterQuantity(CViewTradeM& page, const Page& kind, const char* text)
    {
        // The middle of the cell opens the editor, while its spin parts would change the number.
        // The text goes to the focused window, which is the editor's once it is open.
        user.Click(page.GetGrid(), CellOf(page, kind, OrderField::Quantity).CenterPoint());
        ASSERT_TRUE(page.GetGrid().GetEditor()->IsOpen());
        CWnd::GetFocus()->SetWindowText(text);
    }

    CString folder;
    PageHost host { CSize(1200, 400) };
};

}

TEST_F(MultiOrder, AnEditChangesWhatNoLongerGoesWithIt)
{
    // Both helpers work on a copy and return it, so hongKong still has its limit when later cases
    // and checks use it.
    auto market = [](COrder order) { return OrderTicket::EnterPrice(order, GX_PT_MARKET, 0), order; };
    auto auction = [](COrder order) { return Choose(order, OrderField::Auction, 10, Page::Overseas), order; };
    auto futures = Make("FITX*1.TF");
    auto hongKong = Make("0005.HK", GX_BS_BUY, 400);
    auto oddEmerging = Make(EmergingStock());
    oddEmerging.SetQty(500);
    oddEmerging.SetOddFlag();
    // Makes two lots the usual number, so 500 odd shares that turn into board lots become 2000
    // shares and not 500 lots.
    setting.GetTPSettingType(GX_DEAL_STOCK)->SetDefPieces(2);
    // Each case makes one choice in one field and states the whole outcome, including what must
    // not change. 400 lots are 400,000 shares before the session turns to odd and 400 afterwards,
    // while 700 lots stay 700,000 shares for the fixed price and lose only their price.
    struct {
        const char* what;
        const Page& page;
        COrder order;
        OrderField field;
        int value;
        std::tuple<double, bool, int, int, int> result; // quantity, has a price, its type, condition, offset
    } cases[] = {
        { "400 lots become 400 shares", Page::Stock, Make("2330.TW", GX_BS_BUY, 400), OrderField::Session, GX_TT_ODD,
            { 400, true, GX_PT_LIMIT, 'R', GX_OFFSET_AUTO } },
        { "500 shares become the usual number of lots", Page::Stock, Make("2330.TW", GX_BS_BUY, 500, GX_TT_ODD),
            OrderField::Session, GX_TT_BOARD, { 2000, true, GX_PT_LIMIT, 'R', GX_OFFSET_AUTO } },
        { "lots to be split stay as many", Page::Stock, Make("2330.TW", GX_BS_BUY, 700), OrderField::Session,
            GX_TT_FIXED, { 700'000, false, GX_PT_LIMIT, 'R', GX_OFFSET_AUTO } },
        { "a fixed price is none", Page::Stock, market(Make("2330.TW")), OrderField::Session, GX_TT_FIXED,
            { 1000, false, GX_PT_LIMIT, 'R', GX_OFFSET_AUTO } },
        { "emerging stocks in shares", Page::Emerging, Make(EmergingStock(), GX_BS_BUY, 3), OrderField::EmergingLots, 1,
            { 3, true, GX_PT_LIMIT, 'R', GX_OFFSET_AUTO } },
        { "and again in lots", Page::Emerging, oddEmerging, OrderField::EmergingLots, 0,
            { 2000, true, GX_PT_LIMIT, 'R', GX_OFFSET_AUTO } },
        { "a day trade", Page::VariantFutOpt, futures, OrderField::DayTrade, 1,
            { 1, true, GX_PT_LIMIT, 'R', GX_OFFSET_DAYTRADE } },
        { "an auction has no price", Page::Overseas, hongKong, OrderField::Auction, 10,
            { 400, false, GX_PT_MARKET, 'R', GX_OFFSET_AUTO } },
        { "and none on the other side", Page::Overseas, auction(hongKong), OrderField::Side, GX_BS_SELL,
            { 400, false, GX_PT_MARKET, 'R', GX_OFFSET_AUTO } },
        { "and a limit has one", Page::Overseas, auction(hongKong), OrderField::Auction, 12,
            { 400, true, GX_PT_LIMIT, 'R', GX_OFFSET_AUTO } },
    };
    for (auto& [what, page, order, field, value, result] : cases) {
        Choose(order, field, value, page);
        EXPECT_EQ(
            std::tuple(order.GetQty(), order.price > 0, order.priceType, order.timeInForce, order.offsetType), result)
            << what;
        EXPECT_EQ(order.price > 0, HasPrice(order)) << what;
    }

    // A limit that was entered is the user's.
    auto limited = Make("2330.TW", GX_BS_BUY, 500, GX_TT_ODD), abroad = hongKong;
    limited.price = abroad.price = 50;
    Choose(limited, OrderField::Session, GX_TT_BOARD, Page::Stock);
    Choose(abroad, OrderField::Auction, 12, Page::Overseas);
    EXPECT_EQ(std::pair(limited.price, abroad.price), std::pair(50., 50.));

    for (auto type : { GX_PT_LIMITUP, GX_PT_LIMITDOWN, GX_PT_REFERENCE, GX_PT_MARKET }) {
        auto picked = Make("2330.TW");
        OrderTicket::EnterPrice(picked, type, 0);
        EXPECT_EQ(picked.priceType, type);
    }
    // A market price brings IOC to a futures order by itself, so going back to a limit also takes
    // it back to ROD.
    OrderTicket::EnterPrice(futures, GX_PT_MARKET, 0);
    EXPECT_EQ(futures.timeInForce, GX_COND_IOC);
    OrderTicket::EnterPrice(futures, GX_PT_LIMIT, 22000);
    EXPECT_EQ(futures.timeInForce, GX_COND_ROD);
    // Here IOC is set by hand after the market price was chosen, so the return to a limit must not
    // undo it.
    auto immediate = market(Make("2330.TW"));
    immediate.timeInForce = GX_COND_IOC;
    OrderTicket::EnterPrice(immediate, GX_PT_LIMIT, 950);
    EXPECT_EQ(immediate.timeInForce, GX_COND_IOC); // as the user wanted
}

TEST_F(MultiOrder, ThePagesOfABrokerOfferLess)
{
    auto offers = [](const COrder& order, OrderField field, const Page& page, int value) {
        return std::ranges::count(GetChoices(order, field, page), value, &FormChoice::value) > 0;
    };
    auto stock = Make("2330.TW"), futures = Make("FITX*1.TF");
    EXPECT_TRUE(offers(stock, OrderField::Session, Page::Stock, GX_TT_ODD));
    EXPECT_FALSE(offers(stock, OrderField::Session, Page::VariantStock, GX_TT_ODD));
    EXPECT_TRUE(offers(futures, OrderField::Offset, Page::FutOpt, GX_OFFSET_DAYTRADE));
    EXPECT_FALSE(offers(futures, OrderField::Offset, Page::VariantFutOpt, GX_OFFSET_DAYTRADE));
    EXPECT_FALSE(offers(Make("AAPL.US"), OrderField::Auction, Page::Overseas, 10));
    // A copy of the page's description, because the shared one must not turn into an after-hours
    // page for other tests. The fixed price is then the sole session on offer.
    auto afterHours = Page::Stock;
    afterHours.isAfterHours = true;
    EXPECT_EQ(GetChoices(Make("2330.TW", GX_BS_BUY, 1, GX_TT_FIXED), OrderField::Session, afterHours).size(), 1u);
    auto isSideOpen = [&](const Page& page) {
        return CQNVStockTradeRec(Spread(), page).GetItem(page.FindColumn(OrderField::Side))->IsEditable();
    };
    EXPECT_TRUE(isSideOpen(Page::FutOpt));
    EXPECT_FALSE(isSideOpen(Page::VariantFutOpt));
}

TEST_F(MultiOrder, ARowTellsAlsoWhatHasNoColumn)
{
    // Overseas puts into its cells what the Variant page leaves out: the same order by amount
    // reads "500 美元" on the one and "500" on the other.
    auto captionOf = [](const COrder& order, const Page& page, OrderField field) {
        CQNVStockTradeRec row(order, page);
        return row.GetItem(page.FindColumn(field))->GetCaption(nullptr);
    };
    auto byAmount = Make("AAPL.US", GX_BS_BUY, 500);
    byAmount.amountMode = 1;
    byAmount.price = 228;
    byAmount.priceType = GX_PT_LONGVALID;
    EXPECT_EQ(captionOf(byAmount, Page::Overseas, OrderField::Quantity), "500 美元");
    EXPECT_EQ(captionOf(byAmount, Page::VariantOverseas, OrderField::Quantity), "500");
    EXPECT_EQ(captionOf(byAmount, Page::Overseas, OrderField::Price), "228 長效單");
    EXPECT_EQ(captionOf(byAmount, Page::VariantOverseas, OrderField::Price), "228");
    EXPECT_EQ(captionOf(byAmount, Page::Overseas, OrderField::Currency), "美元");
    byAmount.costCurrency = 1;
    EXPECT_EQ(captionOf(byAmount, Page::Overseas, OrderField::Currency), "美元/台幣");
}

TEST_F(MultiOrder, EveryPageSendsItsTickedRowsAndKeepsWhatIsRefused)
{
    auto combination = Resting(CStockMgr2::arrOption.LookupFromTargetID("TXO00.TF")->months[0].contracts[42].symbol);
    // One round for a kind of page. With three orders the last is added once more and that fourth
    // row unticked: three are sent, the first is refused and two arrive. What stays is the refused
    // first row and the unticked last one.
    auto check = [&](CViewTradeM& page, const Page& kind, std::vector<COrder> orders, const char* picture) {
        SCOPED_TRACE(picture);
        int before = CountOrders(), count = static_cast<int>(orders.size());
        orders.push_back(orders.back());
        ASSERT_TRUE(Give(page, orders));
        app.Pump();
        user.Click(page.GetGrid(), CellOf(page, kind, OrderField::Tick, count).CenterPoint());
        KeepPicture(host, picture);
        // Orders for emerging stocks go one by one.
        bool isBatch = &kind != &Page::Emerging;
        trading.broker.SetFault({ .kind = isBatch ? broker::FaultKind::RowError : broker::FaultKind::Error,
            .value = isBatch ? "1" : "E031",
            .page = "*order*" });
        // The dialog about reservations comes before the outcome, and only when some order's
        // market is closed. An answer queued without need would be left over.
        if (!std::ranges::all_of(orders, IsMarketOpen))
            modal.AnswerNext(IDOK); // that some will be reservations
        modal.AnswerNext(IDOK); // what went wrong
        Press(page, CViewTradeM::SendButton);
        EXPECT_EQ(CountOrders(), before + count - 1); // its books have none that it refuses so
        EXPECT_EQ(SymbolsIn(page), (std::vector { orders.front().symbol, orders.back().symbol }));
        EXPECT_EQ(page.GetGrid().GetOrderRows()[0]->Order().GetOutcome(), OrderOutcome::Refused);
        KeepPicture(host, FormatText("%s-refused", picture).c_str());
        // Changing the side clears the refusal, so the row counts as unsent again.
        user.Click(page.GetGrid(), CellOf(page, kind, OrderField::Side).BottomRight() - CSize(8, 8));
        EXPECT_EQ(page.GetGrid().GetOrderRows()[0]->Order().GetOutcome(), OrderOutcome::Unsent);
    };
    check(host.Open<CViewTradeM>(), Page::Stock,
        { Resting("2330.TW", 2), Resting("2317.TW", 50, GX_TT_ODD), Resting("2317.TW") }, "stock");
    check(host.Open<CViewTradeMEmerge>(), Page::Emerging, { Resting(EmergingStock()), Resting(EmergingStock(), 2) },
        "emerging");
    check(host.Open<CViewTradeMFutOpt>(), Page::FutOpt, { Resting("FITX*1.TF"), combination, Spread() }, "contracts");
    check(host.Open<CViewTradeMHK>(), Page::Overseas, { Resting("0700.HK", 600), Resting("AAPL.US", 2) }, "abroad");
}

TEST_F(MultiOrder, OneWrongRowKeepsAllBackAndNothingIsSentTwice)
{
    auto& page = host.Open<CViewTradeM>();
    // A limit order without a price is the wrong row. It is given second, so the focus on row 1
    // shows that the page has found it.
    auto priceless = Make("2317.TW");
    priceless.price = 0;
    Give(page, { Resting("2330.TW"), priceless });
    app.Pump();
    modal.AnswerNext(IDOK);
    Press(page, CViewTradeM::SendButton);
    EXPECT_EQ(CountOrders(), 0);
    EXPECT_EQ(page.GetGrid().GetFocusedRow()->GetIndex(), 1);

    // Without its tick the row is still checked when its own button is pressed, so a dialog is
    // expected again.
    user.Click(page.GetGrid(), CellOf(page, Page::Stock, OrderField::Tick, 1).CenterPoint());
    modal.AnswerNext(IDOK);
    user.Click(page.GetGrid(), CellOf(page, Page::Stock, OrderField::Send, 1).CenterPoint());
    EXPECT_EQ(CountOrders(), 0);

    // Nor does a click send the old number when the one that was typed is refused.
    auto* sendAll = page.GetDlgItem(CViewTradeM::SendButton);
    // 1.5 lots are refused when the click ends the editing. That same click lands on a Send
    // button, once in the row and once on the bar, and must not send the former quantity.
    for (auto [window, at] :
        { std::pair(page.GetGrid().m_hWnd, CellOf(page, Page::Stock, OrderField::Send).CenterPoint()),
            { sendAll->m_hWnd, TestUser::CenterOf(sendAll->m_hWnd) } }) {
        EnterQuantity(page, Page::Stock, "1.5");
        modal.AnswerNext(IDOK);
        user.Click(window, at);
        EXPECT_EQ(CountOrders(), 0);
    }

    // CheckDlgButton sends no notification, so the command follows to tell the page.
    page.CheckDlgButton(CViewTradeM::KeepBox, TRUE);
    Press(page, CViewTradeM::KeepBox);
    // The second click of a double click must not send the row again, although it is kept and
    // still stands under the mouse.
    user.DoubleClick(page.GetGrid(), CellOf(page, Page::Stock, OrderField::Send, 0).CenterPoint());
    EXPECT_EQ(CountOrders(), 1);
    EXPECT_EQ(SymbolsIn(page).size(), 2u);
    NoteLook();
    modal.AnswerNext(IDOK); // nothing is ticked: what was sent, no longer is
    Press(page, CViewTradeM::SendButton);
    EXPECT_EQ(CountOrders(), 1);
}

TEST_F(MultiOrder, AKeyForARefusalThatComesLateSendsNothingAgain)
{
    auto& page = host.Open<CViewTradeM>();
    setting.OrderOptions[WordStock] &= ~OptionNoConfirm;
    auto confirm = [&](CWnd&) { NoteLook(), user.Key(VK_RETURN); };
    for (int key : { VK_RETURN, VK_SPACE }) {
        int before = CountOrders();
        modal.OnNext(confirm);
        Give(page, { Resting("2330.TW"), Resting("2317.TW") });
        app.Pump();
        trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "*order*" });
        // The slow answer makes the refusal appear after the click on Send has returned, so the
        // key below meets a box that nobody was waiting for.
        trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "1300", .page = "*order*" });
        user.Click(*page.GetDlgItem(CViewTradeM::SendButton));
        ASSERT_TRUE(FindUnasked());
        user.Key(key);
        // One of the two orders arrived, and the key added none. Closing the box and pressing Send
        // again brings the refused one, which also leaves the page empty for the second key.
        EXPECT_EQ(CountOrders(), before + 1);
        user.Click(*FindUnasked()->GetDlgItem(IDOK));
        modal.OnNext(confirm);
        user.Click(*page.GetDlgItem(CViewTradeM::SendButton));
        EXPECT_EQ(CountOrders(), before + 2);
        EXPECT_TRUE(SymbolsIn(page).empty());
    }
}

TEST_F(MultiOrder, AKeyForAnotherProgramSendsNothingOnceAWindowWasMinimised)
{
    auto& page = host.Open<CViewTradeM>();
    auto& send = *page.GetDlgItem(CViewTradeM::SendButton);
    Give(page, { Resting("2330.TW") });
    app.Pump();
    // Send needs the focus before the other window comes, so that the keyboard returns to this
    // very button when that window is minimised.
    send.SetFocus();
    CWnd other;
    other.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 100, 50), nullptr, 0);
    other.SetActiveWindow();
    app.Pump(); // or its coming would be reported only after its going
    other.ShowWindow(SW_MINIMIZE); // the display gives the keyboard to the page's
    page.GetTopLevelParent()->SetActiveWindow();
    ASSERT_EQ(CWnd::GetFocus(), &send);
    bool isTold = false;
    modal.OnNext([&](CWnd& box) {
        isTold = ShowsText(box, trade_text::Text(trade_text::CameByItself)), box.SendMessage(WM_COMMAND, IDOK);
    });
    // The focus came back without the user's doing, so the key opens a notice instead of sending.
    // The click further down is aimed at the button and goes through.
    user.Key(VK_SPACE);
    EXPECT_TRUE(isTold);
    EXPECT_EQ(CountOrders(), 0);
    user.Click(send);
    EXPECT_EQ(CountOrders(), 1);
    other.DestroyWindow();
}

TEST_F(MultiOrder, WhatAwaitsItsAnswerKeepsNoOtherOrderBack)
{
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW") });
    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
    // Runs while the first press is still waiting, so it has to be set up before that press. One
    // order must be at the broker before the fault is lifted; the other is awaited after the press
    // returns.
    Later hand(1, [&] {
        NoteLook();
        Give(page, { Resting("2330.TW") }); // its twin
        Press(page, CViewTradeM::SendButton);
        EXPECT_TRUE(app.PumpUntil([&] { return CountOrders() == 1; }));
        trading.broker.ClearFaults();
    });
    Press(page, CViewTradeM::SendButton);
    EXPECT_TRUE(app.PumpUntil([&] { return CountOrders() == 2; }));
}

TEST_F(MultiOrder, WhatIsChangedWhileAnotherOrderIsOnItsWayLeavesSo)
{
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW"), Resting("2317.TW"), Resting("2888.TW") });
    app.Pump();
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600", .page = "*order*" });
    // Waits until the first order meets the slow broker and only then unticks row 1. The row's own
    // button sends 2330 and the press what is still ticked, 2888, which makes two.
    Later hand([&] { return DealMgr()->IsSending() && trading.broker.FaultHits() > 0; },
        [&] { user.Click(page.GetGrid(), CellOf(page, Page::Stock, OrderField::Tick, 1).CenterPoint()); });
    user.Click(page.GetGrid(), CellOf(page, Page::Stock, OrderField::Send).CenterPoint());
    Press(page, CViewTradeM::SendButton);
    EXPECT_EQ(CountOrders(), 2) << "but not the one that was unticked";
}

TEST_F(MultiOrder, ASecondPressWhileTheOrdersAreOnTheirWayWarnsOfNothing)
{
    setting.OrderOptions[WordStock] &= ~OptionNoConfirm;
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW") });
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600", .page = "*order*" });
    modal.OnNext([&](CWnd& question) {
        NoteLook(); // he reads it
        // Posting queues the press and returns at once, whereas SendMessage would handle it while
        // the question is still open.
        page.PostMessage(WM_COMMAND, CViewTradeM::SendButton); // comes in the silence after his answer
        question.SendMessage(WM_COMMAND, IDOK);
    });
    Press(page, CViewTradeM::SendButton);
    EXPECT_EQ(CountOrders(), 1);
    EXPECT_TRUE(modal.IsDone());
}

TEST_F(MultiOrder, WhatIsTickedWhileOthersAreOnTheirWayLeavesByTheNextPress)
{
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW"), Resting("2317.TW") });
    app.Pump();
    // The click toggles: the first call unticks 2317, and the second, made while 2330 is on its
    // way, ticks it again.
    auto tickOther = [&] { user.Click(page.GetGrid(), CellOf(page, Page::Stock, OrderField::Tick, 1).CenterPoint()); };
    tickOther(); // off
    user.isHurried = true;
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600", .page = "*order*" });
    Later hand([&] { return DealMgr()->IsSending() && trading.broker.FaultHits() > 0; }, tickOther);
    // The first press must leave 2317 behind even though it gets its tick meanwhile. The second
    // sends it, so the count equals the number of presses.
    for (int press : { 1, 2 }) {
        user.Click(*page.GetDlgItem(CViewTradeM::SendButton));
        EXPECT_EQ(CountOrders(), press);
    }
}

TEST_F(MultiOrder, WhatIsKeptLeavesAgainAsItIsShown)
{
    using Spin = CQotRecItemComboSpin;
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW") });
    page.CheckDlgButton(CViewTradeM::KeepBox, TRUE);
    Press(page, CViewTradeM::KeepBox);
    auto plus = Spin::GetPartRect(CellOf(page, Page::Stock, OrderField::Quantity), Spin::Up).CenterPoint();
    auto button = CellOf(page, Page::Stock, OrderField::Send).CenterPoint();
    auto more = [&] { user.Click(page.GetGrid(), plus); };
    auto send = [&] { user.Click(page.GetGrid(), button); };
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600", .page = "*order*", .hits = -1 });
    NoteLook();
    user.isHurried = true;
    send();
    more();
    // The second hit belongs to the second order, whose row shows two lots by then. One more step
    // and an unticking are tried while it is on its way.
    Later tooLate([&] { return DealMgr()->IsSending() && trading.broker.FaultHits() == 2; },
        [&] {
            more();
            Press(page, CViewTradeM::UntickAllButton);
        });
    send();
    EXPECT_EQ(CountOrders(), 2);
    // The broker's number is in lots and the row's in shares, so 2 and 2000 mean the same. 3000 in
    // the row would show something that was never sent.
    EXPECT_EQ(LastOrder().original, 2);
    EXPECT_EQ(page.GetGrid().GetOrderRows()[0]->Order().GetQty(), 2000) << "what came too late isn't shown either";
}

TEST_F(MultiOrder, WhoeverWaitsSendsOneAfterTheOtherAtOnePlaceAndAnImpatientPressSendsNone)
{
    auto& page = host.Open<CViewTradeM>();
    auto& grid = page.GetGrid();
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600", .page = "*order*", .hits = -1 });
    // Without Keep a sent row makes room for the next one under the same point; with it the same
    // row stays there. The counts must be alike in both rounds.
    for (bool keeps : { false, true }) {
        SCOPED_TRACE(keeps);
        page.CheckDlgButton(CViewTradeM::KeepBox, keeps);
        Press(page, CViewTradeM::KeepBox);
        Give(page, { Resting("2330.TW"), Resting("2317.TW"), Resting("2888.TW"), Resting("1101.TW") });
        app.Pump();
        auto button = CellOf(page, Page::Stock, OrderField::Send).CenterPoint();
        int before = CountOrders();
        auto press = [&] {
            NoteLook();
            user.Click(grid, button);
            return CountOrders() - before;
        };
        user.isHurried = true; // the mouse rests where it is
        user.Move(grid, {});
        user.Move(grid, button);
        EXPECT_EQ(press(), 1);
        EXPECT_EQ(press(), 2);
        // Set up after two presses, so it strikes during the third. The press made inside it must
        // not count, which leaves the sum at 3.
        Later impatience(Later::InSilence(trading.broker, host), [&] {
            auto& row = *grid.GetOrderRows()[0];
            EXPECT_GE(row.GetItem(Page::Stock.FindColumn(OrderField::Product))->GetCaption().Find("傳送中"), 0);
            EXPECT_FALSE(row.GetItem(Page::Stock.FindColumn(OrderField::Price))->IsEditable());
            press();
        });
        EXPECT_EQ(press(), 3);
        // After the impatient press the mouse has to leave the button once before a press counts
        // again: 3, still 3, then 4.
        EXPECT_EQ(press(), 3) << "another one stands there now";
        user.Move(grid, {});
        EXPECT_EQ(press(), 4);
    }
}

TEST_F(MultiOrder, TheHeaderUnticksAllButWhatAwaitsItsAnswer)
{
    // A pointer, because the page is opened anew during the send. Press still refers to the first
    // page and must not use it after its message has returned.
    auto* page = &host.Open<CViewTradeM>();
    Give(*page, { Resting("2330.TW") });
    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
    Later hand(Later::InSilence(trading.broker, host), [&] {
        page = &host.Open<CViewTradeM>(); // after a look at another page
        Give(*page, { Resting("2317.TW") });
        app.Pump();
        auto& grid = page->GetGrid();
        auto* tick = grid.GetColumns()->Find(Page::Stock.FindColumn(OrderField::Tick));
        // The first click unticks and the second ticks. Two orders are in the bucket, but the one
        // that awaits its answer is not counted, so the numbers are 0 and 1.
        for (std::size_t ticked : { 0, 1 }) {
            user.Click(grid, tick->GetRect().CenterPoint());
            EXPECT_EQ(grid.GetTickedOrders().size(), ticked);
        }
        trading.broker.ClearFaults();
    });
    Press(*page, CViewTradeM::SendButton);
}

// The bar above it would send what the user means to add to them.
TEST_F(MultiOrder, ThePageStaysWhileItHasOrdersLeftAndThenOpensTheListOfNobodyElse)
{
    // A frame that claims to show the trade page and counts the requests to open the list. The
    // account is copied at once from the order behind the pointer, which need not live any longer.
    struct Host : PageHost {
        using PageHost::PageHost;
        int IsTradePageActive() override { return TRUE; }
        ViewLocation GetViewLocation(int) override { return { FirstGroupId, 0 }; }
        BOOL PostToMainFrame(WPARAM, LPARAM order) override
        {
            account = reinterpret_cast<const COrder*>(order)->account;
            return ++openings, FALSE;
        }
        int openings = 0;
        CString account;
    } frame { CSize(1200, 400) };
    frame.store.Load(folder);
    auto& page = frame.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW"), Resting("2317.TW") });
    app.Pump();
    // One row is left after this click, so no list is opened yet; the press that empties the page
    // opens it. The later pair belongs to two accounts, and then none is named.
    user.Click(page.GetGrid(), CellOf(page, Page::Stock, OrderField::Send).CenterPoint());
    EXPECT_EQ(std::tuple(CountOrders(), frame.openings), std::tuple(1, 0));
    Press(page, CViewTradeM::SendButton);
    EXPECT_EQ(std::tuple(CountOrders(), frame.openings), std::tuple(2, 1));
    EXPECT_EQ(frame.account, TestTrading::StockAccount);
    auto other = Resting("2317.TW");
    other.SetAccount(*DealMgr()->GetTradeService()->FindAccount(TestTrading::SecondStockAccount));
    Give(page, { Resting("2454.TW"), other });
    Press(page, CViewTradeM::SendButton);
    EXPECT_EQ(std::tuple(CountOrders(), frame.openings), std::tuple(4, 2));
    EXPECT_EQ(frame.account, "") << "they are of several";
}

TEST_F(MultiOrder, WhatIsClickedStaysUnderTheMouse)
{
    using Spin = CQotRecItemComboSpin;
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW"), Resting("2317.TW"), Resting("2888.TW") });
    app.Pump();
    auto& grid = page.GetGrid();
    auto* tick = grid.GetColumns()->Find(Page::Stock.FindColumn(OrderField::Tick));
    auto* quantity = grid.GetColumns()->Find(Page::Stock.FindColumn(OrderField::Quantity));
    user.Click(grid, quantity->GetRect().CenterPoint()); // sorts by it
    // Kept for the twelve clicks. If the grid sorted again after each step, the row would move
    // away and others would get some of them; instead it goes from 1 to 13 lots.
    auto plus = Spin::GetPartRect(CellOf(page, Page::Stock, OrderField::Quantity), Spin::Up).CenterPoint();
    for (int click = 0; click < 12; ++click)
        user.Click(grid, plus);
    auto lots = [&](int row) {
        return static_cast<CQNVStockTradeRec*>(grid.GetRows()->GetAt(row)->GetRecord())->Order().GetQty() / 1000;
    };
    EXPECT_EQ(std::tuple(lots(0), lots(1), lots(2)), std::tuple(13, 1, 1));
    KeepPicture(host, "multi-clicked");

    grid.GetColumns()->SetSortColumn(tick);
    grid.Populate();
    auto* first = grid.GetRows()->GetAt(0)->GetRecord();
    // The tick is the sort key now, yet the row that loses its tick must keep its place under the
    // mouse.
    user.Click(grid, CellOf(page, Page::Stock, OrderField::Tick).CenterPoint());
    EXPECT_EQ(grid.GetRows()->GetAt(0)->GetRecord(), first);
    EXPECT_EQ(grid.GetTickedOrders().size(), 2u);

    setting.OrderOptions[WordStock] |= OptionNoConfirm;
    TestClock clock(GetWallTime() / 1'000'000);
    user.isHurried = true;
    // The first click sends a row and the next row takes its place. The quick clicks that follow
    // were not aimed at that one, so the count stays at 1.
    for (int click = 0; click < 3; ++click) // which leaves, and the next one comes up
        user.Click(grid, CellOf(page, Page::Stock, OrderField::Send).CenterPoint());
    EXPECT_EQ(CountOrders(), 1);

    page.CheckDlgButton(CViewTradeM::KeepBox, TRUE);
    Press(page, CViewTradeM::KeepBox);
    // Lets time pass so that the clicks below are not taken as part of the former ones. Three
    // quick clicks on a kept row again send one, for a total of 2.
    clock.Advance(app, 1000);
    for (int click = 0; click < 3; ++click) { // which stays
        MoveClock(1);
        user.Click(grid, CellOf(page, Page::Stock, OrderField::Send).CenterPoint());
    }
    EXPECT_EQ(CountOrders(), 2);
    user.Click(grid, CellOf(page, Page::Stock, OrderField::Send, 1).CenterPoint()); // which is another
    EXPECT_EQ(CountOrders(), 3);

    page.CheckDlgButton(CViewTradeM::KeepBox, FALSE);
    Press(page, CViewTradeM::KeepBox);
    clock.Advance(app, 1000);
    // When row 1 leaves, row 0 stays where it is. The other way round the second row would come up
    // under the mouse and its click might be ignored; so both count, and 3 becomes 5.
    for (int row : { 1, 0 }) // one after the other leaves, and none comes up under the mouse
        user.Click(grid, CellOf(page, Page::Stock, OrderField::Send, row).CenterPoint());
    EXPECT_EQ(CountOrders(), 5);
}

TEST_F(MultiOrder, TakesAQuantityThatLeavesInPieces)
{
    // 1200 lots are more than the 499 set here, so the page has to accept a quantity that is split
    // later. One step up makes 1201 lots, or 1,201,000 shares.
    setting.SetSplit(TRUE);
    setting.SetSplitVol(499);
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2888.TW") });
    app.Pump();
    auto& grid = page.GetGrid();
    EnterQuantity(page, Page::Stock, "1200");
    ASSERT_TRUE(grid.GetEditor()->Commit());
    app.Pump(); // its column is wider now
    using Spin = CQotRecItemComboSpin;
    user.Click(grid, Spin::GetPartRect(CellOf(page, Page::Stock, OrderField::Quantity), Spin::Up).CenterPoint());
    EXPECT_EQ(grid.GetOrderRows()[0]->Order().GetQty(), 1'201'000);
}

TEST_F(MultiOrder, AnotherProductHasNoPriceYetButASpreadHasTheCurrentOne)
{
    auto& page = host.Open<CViewTradeMFutOpt>();
    Give(page, { Make("FITX*1.TF"), Spread() });
    app.Pump();
    for (auto [row, isPriced] : { std::pair(0, false), { 1, true } }) {
        modal.AnswerNext(IDOK);
        user.Click(page.GetGrid(), CellOf(page, Page::FutOpt, OrderField::ChangeProduct, row).CenterPoint());
        auto& order = page.GetGrid().GetOrderRows()[row]->Order();
        EXPECT_EQ(order.price != 0, isPriced) << order.symbol;
    }
}

TEST_F(MultiOrder, SmallContractsDontBecomeAsManyLargeOnes)
{
    setting.GetTPSettingType(GX_DEAL_FUTURES)->SetDefPieces(2);
    setting.GetTPSettingType(GX_DEAL_FUTURES2)->SetDefPieces(2);
    // Puts another symbol into a finished order. From a symbol like FIMTX99.TF alone the change
    // has to see that the row held small contracts.
    auto ended = [](COrder order, const char* symbol) { return order.symbol = symbol, order; };
    // 20 small contracts turned into large ones fall to the usual 2, while a single one stays 1.
    // Between two months of the same product 20 stay 20.
    struct {
        COrder chosen, row;
        double quantity;
    } cases[] = { { Make("FITX*1.TF"), Make("FIMTX*1.TF", GX_BS_BUY, 20), 2 },
        { Make("FITX*1.TF"), Make("FIMTX*1.TF", GX_BS_BUY, 1), 1 },
        { Make("FITX*1.TF"), Make("FITX*2.TF", GX_BS_BUY, 20), 20 }, { Spread(), Spread("FIMTX00.TF", 20), 2 },
        { Make("FITX*1.TF"), ended(Make("FITX*1.TF", GX_BS_BUY, 20), "FIMTX99.TF"), 2 },
        { Make("FITX*1.TF"), ended(Make("FITX*1.TF", GX_BS_BUY, 20), "FITX99.TF"), 20 } };
    for (auto& [chosen, row, quantity] : cases) {
        modal.AnswerNext(IDOK);
        auto last = row.symbol;
        ChooseProduct(window, chosen)(row);
        EXPECT_EQ(std::pair(row.symbol, row.GetQty()), std::pair(chosen.symbol, quantity)) << last;
    }
}

TEST_F(MultiOrder, PagesOfOneBucketShowTheSameOrdersAndEachEditIsStored)
{
    auto& page = host.Open<CViewQNVTradeM>();
    auto mine = Resting("2330.TW"), others = Resting("2317.TW");
    AccountChoice bar("", page.GetPlace(), { GX_ACCOUNT_STOCK });
    ASSERT_TRUE(bar.Choose(TestTrading::SecondStockAccount)); // whoever gives no account means that one
    // Without an account of its own the order falls to the one chosen on the bar, and the filter
    // below relies on that.
    others.account.Empty();
    Give(page, { mine, others });
    app.Pump();
    auto& grid = page.GetGrid();
    using Spin = CQotRecItemComboSpin;
    EnterQuantity(page, Page::VariantStock, "3");
    EXPECT_TRUE(grid.GetEditor()->Commit());
    user.Click(grid, Spin::GetPartRect(CellOf(page, Page::VariantStock, OrderField::Quantity), Spin::Up).CenterPoint());
    auto stored = [&] {
        COrderArray orders;
        host.store.GetGroupTabs("View-0", BucketStock).front()->GetOrders(&orders);
        return orders;
    };
    // Typing 3 and one step up make 4 lots, and the store has them without any further command.
    EXPECT_EQ(stored()[0]->GetQty(), 4000);

    auto* filter = static_cast<CComboBox*>(page.GetDlgItem(CViewTradeM::AccountFilter));
    // The filter hides a row without taking it from the store: one is shown, two are stored.
    // Removing the shown one from the store then empties the view, although the hidden one is
    // still there.
    filter->SetCurSel(2);
    page.SendMessage(
        WM_COMMAND, MAKEWPARAM(CViewTradeM::AccountFilter, CBN_SELCHANGE), reinterpret_cast<LPARAM>(filter->m_hWnd));
    EXPECT_EQ(SymbolsIn(page), (std::vector { others.symbol }));
    EXPECT_EQ(stored().GetSize(), 2);

    host.store.RemoveOrder(nullptr, host.store.GetGroupTabs("View-0", BucketStock).front()->Key, *stored()[1]);
    EXPECT_TRUE(SymbolsIn(page).empty());
}

TEST_F(MultiOrder, TwoWindowsOfOneBucketAgreeOnWhatStaysThere)
{
    // A second window with a host of its own that hands out the first one's bucket manager, so
    // both pages work on the same orders.
    struct Beside : PageHost {
        explicit Beside(CBucketOrderMgr& buckets)
            : PageHost(CSize(1200, 400))
            , shared(buckets)
        {
        }
        CBucketOrderMgr* GetBucketOrderMgr() override { return &shared; }
        CBucketOrderMgr& shared;
    } frame(host.store);
    auto &here = host.Open<CViewTradeM>(), &there = frame.Open<CViewTradeM>();
    Give(here, { Resting("2330.TW") });
    Give(there, { Resting("2317.TW") });
    app.Pump();
    here.CheckDlgButton(CViewTradeM::KeepBox, TRUE);
    Press(here, CViewTradeM::KeepBox);
    EXPECT_TRUE(there.IsDlgButtonChecked(CViewTradeM::KeepBox));

    setting.OrderOptions[WordStock] &= ~OptionNoConfirm;
    // One window asks for its confirmation while the other tries to delete. The deletion is
    // answered with Yes, but a notice follows and both rows stay, since the send already includes
    // them.
    modal.OnNext([&](CWnd& confirmation) {
        modal.AnswerNext(IDYES);
        Answer(IDOK, "being-sent");
        Press(here, CViewTradeM::DeleteButton);
        EXPECT_EQ(SymbolsIn(here).size(), 2u) << "they would be sent all the same";
        confirmation.SendMessage(WM_COMMAND, IDOK);
    });
    Press(there, CViewTradeM::SendButton);
    EXPECT_EQ(std::pair(CountOrders(), SymbolsIn(here).size()), std::pair(2, std::size_t { 2 }));
}

TEST_F(MultiOrder, OnlyWhatIsShownIsSentDeletedOrReplaced)
{
    constexpr auto Guest = "K200000002", GuestAccount = "9800-0000058";
    SignInUnasked(Guest);
    auto of = [&](const char* account, const char* symbol) {
        auto order = Resting(symbol);
        order.SetAccount(*DealMgr()->GetTradeService()->FindAccount(account));
        return order;
    };
    auto own = [&](const char* symbol) { return of(TestTrading::StockAccount, symbol); };
    auto guests = [&](const char* symbol) { return of(GuestAccount, symbol); };
    auto& first = host.Open<CViewQNVTradeM>();
    Give(first, { own("2330.TW"), guests("2317.TW"), guests("2888.TW") });
    TurnTo(first, GuestAccount);
    auto& page = host.Open<CViewQNVTradeM>(); // after a look at another group of pages
    using Symbols = std::vector<CString>;
    EXPECT_EQ(SymbolsIn(page), (Symbols { "2317.TW", "2888.TW" }));
    auto path = folder + "/orders.xml";
    // One order in this file is for the account that is not shown. It is left out with a notice,
    // and the guest's other two replace just the rows in view.
    EXPECT_TRUE(SaveOrdersFile(path, BucketOrders, { own("2412.TW"), guests("1101.TW"), guests("2412.TW") }));
    modal.OnNext([&](CWnd& dialog) {
        dialog.SetDlgItemText(FileNameBox, path);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    Answer(IDYES, "replaced");
    Answer(IDOK, "not-shown");
    Press(page, CViewTradeM::ImportButton);
    EXPECT_EQ(SymbolsIn(page), (Symbols { "1101.TW", "2412.TW" }));

    modal.OnNext([](CWnd& question) {
        // The question must count the two rows shown, not the order of the other account that is
        // stored beside them.
        EXPECT_TRUE(ShowsText(question, "確定刪除 2 筆委託?"));
        question.SendMessage(WM_COMMAND, IDNO);
    });
    Press(page, CViewTradeM::DeleteButton);
    Press(page, CViewTradeM::TickAllButton);
    Press(page, CViewTradeM::SendButton);
    EXPECT_EQ(CountOrders(), 2);
    EXPECT_EQ(LastOrder().account, GuestAccount);

    // The page shows the guest's account while it gets orders for another one. It has to give up
    // the filter, and then the 2330 that was hidden since the start appears too.
    for (auto* next : { "2412.TW", "1101.TW" }) {
        EXPECT_TRUE(Give(page, { own(next) }));
        app.Pump();
    }
    EXPECT_EQ(SymbolsIn(page), (Symbols { "2330.TW", "2412.TW", "1101.TW" })) << "none drops out of sight";
    // One of two clients signs out. The rows of that client's account disappear, yet the page
    // still takes orders for the one who stays.
    GxPLogout(trading.service, TestTrading::User);
    DealMgr()->UpdateAccount();
    page.EnableDeal("", TRUE);
    EXPECT_TRUE(SymbolsIn(page).empty());
    EXPECT_TRUE(Give(page, { guests("2317.TW"), guests("2888.TW") }));
    app.Pump();
    EXPECT_EQ(SymbolsIn(page).size(), 2u);
}

TEST_F(MultiOrder, PreparedOrdersStayInSightWhateverAccountIsLookedAtOrOrderedFor)
{
    auto& page = host.Open<CViewQNVTradeM>();
    auto order = Resting("2330.TW"), second = Resting("2317.TW");
    second.SetAccount(*DealMgr()->GetTradeService()->FindAccount(TestTrading::SecondStockAccount));
    AccountChoice("", page.GetPlace(), { GX_ACCOUNT_STOCK }).Choose(second.account, AccountChoice::Look);
    Give(page, { second });
    Give(page, { order });
    EXPECT_EQ(SymbolsIn(page).size(), 2u);
    TurnTo(page, TestTrading::SecondStockAccount);
    EXPECT_EQ(SymbolsIn(page).size(), 1u);
    // A filter that was set by hand gives way as well: the view goes from one row to three,
    // because the order just given would otherwise be hidden.
    Give(page, { order });
    EXPECT_EQ(SymbolsIn(page).size(), 3u);
}

TEST_F(MultiOrder, ItsWindowTurnsToTheirAccountOnceTheFirstLeaves)
{
    auto& page = host.Open<CViewTradeM>();
    auto prepared = Resting("2330.TW");
    prepared.SetAccount(*DealMgr()->GetTradeService()->FindAccount(TestTrading::SecondStockAccount));
    Give(page, { prepared, prepared });
    AccountChoice form("", page.GetPlace(), { GX_ACCOUNT_STOCK });
    ASSERT_TRUE(form.Choose(TestTrading::StockAccount));
    setting.OrderOptions[WordStock] &= ~OptionNoConfirm;
    // Cancelled, the window keeps its account; confirmed, it turns to that of the orders. In both
    // rounds the old account must still stand while the question is open.
    for (auto [answer, account] :
        { std::pair(IDCANCEL, TestTrading::StockAccount), { IDOK, TestTrading::SecondStockAccount } }) {
        modal.OnNext([&](CWnd& confirmation) {
            EXPECT_STREQ(form.Get().account->id, TestTrading::StockAccount);
            confirmation.SendMessage(WM_COMMAND, static_cast<WPARAM>(answer));
        });
        Press(page, CViewTradeM::SendButton);
        EXPECT_STREQ(form.Get().account->id, account);
    }
    EXPECT_TRUE(form.AsksFor(TestTrading::SecondStockAccount)) << "an order that is typed next";
    EXPECT_EQ(CountOrders(), 2);
}

TEST_F(MultiOrder, AnOrderWithoutAnAccountIsSentForNobodyUnasked)
{
    SignInUnasked("K200000002");
    auto nobodys = Resting("2330.TW");
    nobodys.account.Empty();
    // The order goes straight into the store, because one given to the page would get the chosen
    // account.
    auto tab = host.store.AddTab(window, "View-0", BucketStock, 0, "one")->Key;
    host.store.AddOrder(window, tab, nobodys, nullptr);
    auto& page = host.Open<CViewQNVTradeM>();
    TurnTo(page, "9800-0000058");
    ASSERT_EQ(SymbolsIn(page).size(), 1u);
    // No leaves the row for the next round, and Yes sends it for the account the page is turned
    // to.
    for (auto [answer, sent] : { std::pair(IDNO, 0), { IDYES, 1 } }) {
        Answer(static_cast<UINT>(answer), "without-account");
        user.Click(page.GetGrid(), CellOf(page, Page::VariantStock, OrderField::Send).CenterPoint());
        EXPECT_EQ(CountOrders(), sent);
    }
    EXPECT_EQ(LastOrder().account, "9800-0000058");
}

TEST_F(MultiOrder, APressIsNotForTheButtonThatMovesThereWhenSomebodyElseSignsIn)
{
    auto& page = host.Open<CViewQNVTradeM>();
    Give(page, { Resting("2330.TW") });
    page.GetDlgItem(CViewTradeM::AccountFilter)->SetWindowPos(nullptr, 0, 0, 20, 20, SWP_NOMOVE | SWP_NOZORDER);
    page.MoveWindow(0, 0, 1100, 400); // as for accounts with short names
    app.Pump();
    HoldClock(GetWallTime());
    user.isHurried = true;
    for (auto [client, sent] : { std::pair("K200000002", 0), { "K200000004", 1 } }) {
        // The held clock moves before the sign-in and then stands still, so the click comes at the
        // very moment of the change. Nothing is sent after the first client, and one order after
        // the second.
        MoveClock(HandDelay);
        ASSERT_TRUE(trading.SignIn(client));
        DealMgr()->UpdateAccount();
        page.EnableDeal("", TRUE);
        user.Click(*page.GetDlgItem(CViewTradeM::SendButton));
        EXPECT_EQ(CountOrders(), sent) << client;
    }
    ReleaseClock();
}

TEST_F(MultiOrder, APriceOfAnotherTradingDayIsToldBesideTheMarketsBeforeItLeaves)
{
    setting.Safe.StockWarnFlags = CTradeSafeSetting::WarnDisposition;
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW"), Resting("2317.TW"), Resting("1218.TW") });
    // Sets the broker to 09:05 of the following day: today's date with that time, plus 24 hours in
    // milliseconds. The trading dates are requested again below, so that DealMgr learns of the new
    // day as well.
    trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " 090500") + 24 * 3600'000);
    CComPtr<ITSRequest> dates;
    ASSERT_TRUE(GxPRequest_TDate(trading.service, &dates) && DealMgr()->HandleRequest(dates, 10));
    Press(page, CViewTradeM::UntickAllButton);
    Press(page, CViewTradeM::TickAllButton);
    auto order = page.GetGrid().GetOrders()[0];
    // Only the first order gets a new price, so its row must stay unmarked while the other two are
    // marked.
    order.price = PriceSteps(order, nullptr).Step(order.price, -1); // entered today
    host.store.UpdateOrder(window, host.store.GetGroupTabs("View-0", BucketStock).front()->Key, order);
    modal.OnNext([&](CWnd& question) {
        KeepPicture(question, "old-price");
        auto texts = DrawnTexts(*question.GetDlgItem(CTableDialog::TableId));
        // The table gives drawn texts and no rows, so a mark belongs to a name when both are drawn
        // at the same height. The name itself has to be among the texts.
        auto isMarked = [&](const char* name) {
            auto row = std::ranges::find_if(texts, [=](auto& drawn) { return drawn.text.Find(name) == 0; });
            return std::ranges::any_of(texts, [=](auto& drawn) {
                return drawn.text.Find("市價 ") >= 0 && drawn.rect.CenterPoint().y == row->rect.CenterPoint().y;
            });
        };
        EXPECT_TRUE(isMarked("電子代工") && isMarked("勤豐") && !isMarked("晶圓代工"));
        EXPECT_TRUE(std::ranges::any_of(DrawnTexts(question), [](auto& drawn) { return drawn.text.Find("處置") > 0; }));
        question.SendMessage(WM_COMMAND, IDCANCEL);
    });
    Press(page, CViewTradeM::SendButton);
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(MultiOrder, AllPricesBecomeTheMarketsOnlyWhenTheUserSaysSo)
{
    auto& page = host.Open<CViewTradeM>();
    Press(page, CViewTradeM::ToMarketButton); // there are none
    auto countAtLimit = [&] {
        // The prepared orders are buys, for which the change shows as a price at the upper limit.
        return std::ranges::count_if(
            page.GetGrid().GetOrderRows(), [](auto* row) { return row->Order().priceType == GX_PT_LIMITUP; });
    };
    Give(page, { Resting("2330.TW"), Resting("2317.TW") });
    for (auto [answer, changed] : { std::pair(IDNO, 0), { IDYES, 2 } }) {
        Answer(static_cast<UINT>(answer), "all-to-market");
        Press(page, CViewTradeM::ToMarketButton);
        EXPECT_EQ(countAtLimit(), changed);
    }
}

TEST_F(MultiOrder, PartsOfAShareAreSoldOrBoughtByAmount)
{
    auto& page = host.Open<CViewQNVHKTradeM>();
    auto byAmount = Resting("AAPL.US", 100);
    byAmount.amountMode = 1;
    auto sale = Make("AAPL.US", GX_BS_SELL, 2);
    Give(page, { Resting("AAPL.US", 2), sale, byAmount });
    app.Pump();
    // Types 1.5 into a row's quantity and tells whether it was taken. The result is noted before
    // Cancel, which closes an editor that a refusal has left open.
    auto enter = [&](int row) {
        auto& grid = page.GetGrid();
        EXPECT_TRUE(grid.EditItem(grid.GetRows()->GetAt(row),
            grid.GetColumns()->Find(Page::VariantOverseas.FindColumn(OrderField::Quantity))));
        grid.GetEditor()->GetWindow()->SetWindowText("1.5");
        bool isTaken = grid.GetEditor()->Commit();
        grid.GetEditor()->Cancel();
        return isTaken;
    };
    modal.OnNext([](CWnd& refusal) {
        EXPECT_TRUE(ShowsText(refusal, COrderUtil::OrderCheckErrorString(ORDER_BROKEN_UNIT, "1 股")));
        refusal.SendMessage(WM_COMMAND, IDOK);
    });
    // A buy in shares cannot hold a part of one, so its 2 stay. The sale and the buy by amount
    // both take 1.5.
    EXPECT_FALSE(enter(0));
    EXPECT_EQ(page.GetGrid().GetOrderRows()[0]->Order().GetQty(), 2);
    EXPECT_TRUE(enter(1) && enter(2));
    // Turned into a buy, the 1.5 shares of the sale become wrong without being typed again. The
    // send therefore has to check too, and it keeps the other two orders back as well.
    user.Click(page.GetGrid(), CellOf(page, Page::VariantOverseas, OrderField::Side, 1).TopLeft() + CSize(8, 8));
    ASSERT_TRUE(page.GetGrid().GetOrderRows()[1]->Order().IsBuy());
    modal.OnNext([](CWnd& refusal) {
        EXPECT_TRUE(ShowsText(refusal, COrderUtil::OrderCheckErrorString(ORDER_BROKEN_UNIT, "1 股")));
        refusal.SendMessage(WM_COMMAND, IDOK);
    });
    Press(page, CViewTradeM::SendButton);
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(MultiOrder, AnotherContractLeavesTheRestOfTheRowAsItIsByThen)
{
    auto& page = host.Open<CViewTradeMFutOpt>();
    Give(page, { Make("FITX*1.TF"), Spread() });
    app.Pump();
    for (int row : { 0, 1 }) {
        // While the dialog is open the stored order becomes a sale of 3. OK must then change the
        // contract alone, and not write back the quantity and side from when the dialog opened.
        modal.OnNext([&](CWnd& dialog) {
            auto order = page.GetGrid().GetOrderRows()[row]->Order(); // in another frame
            order.SetQty(3);
            order.SetSide(GX_BS_SELL);
            host.store.UpdateOrder(window, host.store.GetGroupTabs("View-0", BucketFutOpt).front()->Key, order);
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        user.Click(page.GetGrid(), CellOf(page, Page::FutOpt, OrderField::ChangeProduct, row).CenterPoint());
        auto& order = page.GetGrid().GetOrderRows()[row]->Order();
        EXPECT_EQ(std::pair(order.GetQty(), order.side), std::pair(3., GX_BS_SELL)) << row;
    }
}

TEST_F(MultiOrder, ASaleStaysOneWhoeverDeclinesToSellFirst)
{
    auto& page = host.Open<CViewQNVTradeM>();
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    auto sale = Make("2330.TW", GX_BS_SELL), barred = sale;
    // Picks an account by whether it may sell first; the client needs one of each kind.
    auto has = [](bool may) { return [may](auto* account) { return (account->canSellFirst != 0) == may; }; };
    sale.SetAccount(**std::ranges::find_if(accounts, has(true)));
    barred.SetAccount(**std::ranges::find_if(accounts, has(false)));
    barred.orderType = GX_OT_SELLFIRST;
    auto first = [&]() -> COrder& { return page.GetGrid().GetOrderRows()[0]->Order(); };

    modal.AnswerNext(IDOK);
    // An order that already sells first is refused for an account that may not do so. For one that
    // may, a plain sale brings a question, and No leaves it a cash sale.
    EXPECT_FALSE(Give(page, { barred }));
    modal.AnswerNext(IDNO);
    EXPECT_TRUE(Give(page, { sale }));
    app.Pump();
    EXPECT_EQ(std::pair(first().side, first().orderType), std::pair(GX_BS_SELL, GX_OT_CASH));

    auto side = CellOf(page, Page::VariantStock, OrderField::Side);
    // The question comes when a row turns into a sale, so each round goes to buy first and back
    // again. Both answers end in a sale; they differ only in the order type.
    for (auto [answer, result] : { std::pair(IDNO, std::pair(GX_BS_SELL, GX_OT_CASH)),
             std::pair(IDYES, std::pair(GX_BS_SELL, GX_OT_SELLFIRST)) }) {
        user.Click(page.GetGrid(), side.TopLeft() + CSize(8, 8));
        EXPECT_EQ(first().side, GX_BS_BUY);
        modal.AnswerNext(static_cast<UINT>(answer));
        user.Click(page.GetGrid(), side.BottomRight() - CSize(8, 8));
        EXPECT_EQ(std::pair(first().side, first().orderType), result);
    }

    user.Click(page.GetGrid(), side.TopLeft() + CSize(8, 8));
    modal.OnNext([&](CWnd& question) { // another window has the same order
        auto other = first();
        // The quantity changes in the store while the question waits. The answer has to be applied
        // to the order as it is by then, so the 2000 shares stay and the side still becomes a
        // sale.
        for (auto* tab : host.store.GetGroupTabs("View-0", BucketStock)) {
            COrderArray stored;
            tab->GetOrders(&stored);
            other = *stored[0];
            other.SetQty(2000);
            host.store.UpdateOrder(window, tab->Key, other);
        }
        question.SendMessage(WM_COMMAND, IDNO);
    });
    user.Click(page.GetGrid(), side.BottomRight() - CSize(8, 8));
    EXPECT_EQ(std::pair(first().side, first().GetQty()), std::pair(GX_BS_SELL, 2000.));
}

TEST_F(MultiOrder, OnlyACashSaleTurnsIntoOneThatSellsFirst)
{
    auto& page = host.Open<CViewQNVTradeM>();
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    auto sale = Make("2330.TW", GX_BS_SELL);
    sale.SetAccount(**std::ranges::find_if(accounts, [](auto* account) { return account->canSellFirst != 0; }));
    // Each order given takes the next row. The first loses and regains its type with two clicks,
    // while margin and short are left alone by both.
    for (int row = 0; auto [held, clicked] :
        { std::pair(GX_OT_SELLFIRST, GX_OT_CASH), { GX_OT_MARGIN, GX_OT_MARGIN }, { GX_OT_SHORT, GX_OT_SHORT } }) {
        sale.orderType = held;
        EXPECT_TRUE(Give(page, { sale }));
        app.Pump();
        auto box = CellOf(page, Page::VariantStock, OrderField::SellFirst, row).TopLeft() + CSize(8, 8);
        user.Click(page.GetGrid(), box);
        EXPECT_EQ(page.GetGrid().GetOrderRows()[row]->Order().orderType, clicked);
        user.Click(page.GetGrid(), box);
        EXPECT_EQ(page.GetGrid().GetOrderRows()[row++]->Order().orderType, held);
    }
}

TEST_F(MultiOrder, OddSharesStayOffThePageOfTheFixedPrice)
{
    auto& page = host.Open<CViewTradeM>();
    page.SetViewData(AfterHours);
    // The page works on the order behind the pointer, so this copy shows what became of it: 3 lots
    // turn into 3000 shares at the fixed price, while 500 odd shares come back unchanged and are
    // not listed.
    auto add = [&](COrder order) {
        page.SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(ActionAddToBucket), reinterpret_cast<LPARAM>(&order));
        app.Pump();
        return std::pair(order.tradeType, order.GetQty());
    };
    modal.AnswerNext(IDOK);
    EXPECT_EQ(add(Make("2317.TW", GX_BS_SELL, 500, GX_TT_ODD)), std::pair(GX_TT_ODD, 500.));
    EXPECT_EQ(add(Make("2330.TW", GX_BS_SELL, 3)), std::pair(GX_TT_FIXED, 3000.));
    EXPECT_EQ(SymbolsIn(page), (std::vector<CString> { "2330.TW" }));
}

TEST_F(MultiOrder, OnlyAFileWithOrdersForThePageReplacesItsRows)
{
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW") });
    // The copies are taken before stranger gets its unknown account, so each of the three has just
    // one thing wrong.
    auto stranger = Resting("2317.TW"), unclear = stranger, buysFirst = stranger;
    stranger.accountText = "nobody";
    buysFirst.orderType = GX_OT_SELLFIRST;
    unclear.result.SetUnclear();
    auto path = folder + "/orders.xml";
    // Writes a file and imports it over the page's rows. The answers are for the dialogs after the
    // one that asks for the file, in the order in which they come.
    auto import = [&](const std::vector<COrder>& orders, std::initializer_list<int> answers) {
        EXPECT_TRUE(SaveOrdersFile(path, BucketOrders, orders));
        modal.OnNext([&](CWnd& dialog) {
            dialog.SetDlgItemText(FileNameBox, path);
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        for (int answer : answers)
            modal.AnswerNext(answer);
        Press(page, CViewTradeM::ImportButton);
        return SymbolsIn(page);
    };
    std::vector<CString> before { "2330.TW" };
    // None of these fits the page, so a notice comes and no question about replacing. When some
    // orders fit, the question comes first and the notice about the others after it.
    EXPECT_EQ(import({ stranger, unclear, buysFirst, Make("FITX*1.TF") }, { IDOK }), before);
    EXPECT_EQ(import({ Resting("2317.TW") }, { IDNO }), before) << "the user has prepared it";
    EXPECT_EQ(import({ Resting("2317.TW"), stranger, Resting("2888.TW") }, { IDYES, IDOK }),
        (std::vector<CString> { "2317.TW", "2888.TW" }));
    page.SetViewData(AfterHours);
    EXPECT_EQ(import({ Resting("2317.TW", 500, GX_TT_ODD), Resting("2888.TW", 2) }, { IDYES, IDOK }),
        (std::vector<CString> { "2888.TW" }));
    EXPECT_FALSE(LoadOrdersFile(folder + "/OrderBucket.xml", BucketOrders));

    std::string file; // as a spreadsheet writes it
    // Commas between thousands are read, as in 1,228.20. A price of 50,5 or a quantity of "2 lots"
    // is not guessed at: such orders are still returned, but do not count as listed.
    for (auto [quantity, price] : { std::pair("2,000", "1,228.20"), { "2000", "50,5" }, { "2 lots", "900" } })
        file += FormatText("<Order ID='2330.TW' BS='B' Vol='%s' Price='%s'/>", quantity, price);
    // The stream is a temporary and closes at the end of this statement, so the load below reads a
    // complete file.
    std::ofstream(path.GetString()) << "<QamOrdersFile><Orders>" << file << "</Orders></QamOrdersFile>";
    auto orders = LoadOrdersFile(path, BucketOrders).value();
    ASSERT_EQ(orders.size(), 3u);
    EXPECT_EQ(std::pair(orders[0].GetQty(), orders[0].price), std::pair(2000., 1228.2));
    EXPECT_FALSE(orders[1].IsListed() || orders[2].IsListed());
}

TEST_F(MultiOrder, AnExportHoldsWhatStoodOnThePageBeforeALogout)
{
    auto& page = host.Open<CViewTradeM>();
    Give(page, { Resting("2330.TW") });
    auto path = folder + "/orders.xml";
    modal.OnNext([&](CWnd& dialog) {
        // The sign-out empties the page while the file dialog is open. The file must hold the
        // order even so, which means the rows have to be gathered before the dialog is shown.
        trading.SignOut();
        page.EnableDeal("", FALSE);
        EXPECT_TRUE(SymbolsIn(page).empty());
        dialog.SetDlgItemText(FileNameBox, path);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    Press(page, CViewTradeM::ExportButton);
    EXPECT_EQ(LoadOrdersFile(path, BucketOrders).value_or(std::vector<COrder>()).size(), 1u);
}
