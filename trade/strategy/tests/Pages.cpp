/*
 * Tests of the page that orders the legs of a strategy, of the page that tracks what was sent, and
 * of the functions behind both. Legs are given to the order page and sent to a simulated broker;
 * his answers make records in a history, and the progress of his orders then turns them into held
 * legs or drops them. The track page hands a strategy back, turned round, to be closed. Some tests
 * keep a history in the fixture, those with a CManagerWnd use the program's own. Answers to
 * questions have to be queued before the press that raises them.
 */
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/MissedMarket.h"
#include "libs/orders/tests/Desk.h"
#include "libs/orders/TradeUtility.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "libs/tradegrid/ActionCells.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/hand.h"
#include "services/LoginState.h"
#include "trade/strategy/SentStrategies.h"
#include "trade/strategy/StrategyLegs.h"
#include "trade/strategy/StrategyRecordEditSetting.h"
#include "trade/strategy/TrackedStrategy.h"
#include "trade/strategy/ViewStrategyDeal.h"
#include "trade/strategy/ViewStrategyTrack.h"
#include "trade/views/OrdersFile.h"
#include "trade/views/tests/ManagerWnd.h"
#include "trade/views/tests/PageHost.h"

#include <cmath>
#include <filesystem>

namespace {

// The host makes the page from its type alone, so a test can't pass it a history; it is read from
// this static pointer instead. The pointer has to be set before the page is opened, and as nobody
// clears it, a test that opens the page must set its own.
class TrackPage : public CViewStrategyTrack {
public:
    static inline CStrategyMgr* history = nullptr;

private:
    CStrategyMgr* GetHistory() const override { return history; }
};

class StrategyHost : public PageHost {
public:
    using PageHost::PageHost;

    std::vector<COrder> handed; // to the order page

private:
    // Receives what the track page hands over. The orders come as the address of a COrderArray and
    // are copied, so that a test can look at them, change them and give them to the order page
    // after the call has returned.
    int ShowOrderBucketPage(int, LPARAM orders) override
    {
        handed = CopyOrders(*reinterpret_cast<const COrderArray*>(orders));
        return 1;
    }
};

struct StrategyPages : Desk {
    StrategyPages()
    {
        RwConnect(RwRealTime);
        // mkdtemp writes over the six X in place, so the name has to be an array that can be
        // changed. Each test gets a folder of its own and finds no legs or strategies of another.
        char name[] = "/tmp/strategyXXXXXX";
        folder = mkdtemp(name);
        host.store.Load(folder);
        // Without this an order would raise a confirmation that most of the tests have queued no
        // answer for. The bit is added with |=, which leaves the other options as they are; tests
        // about the confirmation take it away again.
        setting.OrderOptions[WordFutures] |= OptionNoConfirm;
        setting.OrderOptions[WordOption] |= OptionNoConfirm;
    }
    ~StrategyPages() override
    {
        setting.Init();
        std::filesystem::remove_all(folder.Std());
    }

    // Of the nearest month, that many strikes above the middle one.
    static CString Call(int steps)
    {
        auto& month = CStockMgr2::arrOption.LookupFromTargetID("TXO00.TF")->months.front();
        // Dividing by 4 before multiplying by 2 gives an even index near the middle: 42 contracts
        // give 20, where 42 / 2 would give 21. The calls are taken to stand at the even places,
        // two entries to a strike. FindStrike then goes the given number of strikes up, or down if
        // it is below 0.
        return FindStrike(month.contracts[month.contracts.size() / 4 * 2].symbol, steps)->symbol;
    }
    static std::vector<COrder> Spread()
    {
        // One call is bought and the next strike sold, one lot each. The common tag makes them one
        // strategy; legs with another tag are another one, even on the same page.
        return { *MakeLeg(Call(0), GX_BS_BUY, 1, "spread"), *MakeLeg(Call(1), GX_BS_SELL, 1, "spread") };
    }
    void Give(CViewStrategyDeal& page, std::vector<COrder> legs)
    {
        COrderArray list;
        ListOrders(legs, list);
        // The array is a local, so the message is sent and not posted: the page has taken the legs
        // when SendMessage returns. The pump afterwards lets it finish what it has put off.
        page.SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(ActionAddListToBucket), reinterpret_cast<LPARAM>(&list));
        app.Pump();
    }
    CString AddTab() // for legs that are prepared elsewhere
    {
        // The section has to be named after the group of the page, or the page wouldn't find the
        // tab when it is opened.
        return host.store.AddTab(host, CString(FormatText("View-%d", GroupStrategy)), BucketFutOpt, 0, "legs")->Key;
    }
    void Press(CWnd& page, int button)
    {
        NoteLook(); // at what the last one did
        page.SendMessage(WM_COMMAND, static_cast<WPARAM>(button));
        app.Pump();
    }

    static void PressInFirstRow(CViewStrategyTrack& page, UINT action)
    {
        auto& grid = page.GetGrid();
        // Tells the page of a button in a row as the grid would, without a click on the screen.
        // There has to be a row. SendMessage returns when the page has dealt with it, so a dialog
        // that this opens is over by then, and its answer has to be queued before.
        QOT_NM_REPORTBUTTON notice {};
        notice.hdr = { grid.m_hWnd, static_cast<UINT_PTR>(grid.GetDlgCtrlID()), QOT_NM_REPORT_BUTTON };
        notice.row = grid.GetRows()->GetAt(0);
        notice.action = action;
        page.SendMessage(WM_NOTIFY, notice.hdr.idFrom, reinterpret_cast<LPARAM>(&notice));
    }

    static void TurnTo(CWnd& page, const AccInfo& account)
    {
        auto& box = static_cast<CComboBox&>(*page.GetDlgItem(CViewTradeM::AccountFilter));
        // The account is found by the text that the box shows for it. SelectString sends no
        // CBN_SELCHANGE, so the page has to be told separately; without that the box would show
        // one account and the page would work with the other.
        box.SelectString(-1, account.dispId);
        page.SendMessage(
            WM_COMMAND, MAKEWPARAM(CViewTradeM::AccountFilter, CBN_SELCHANGE), reinterpret_cast<LPARAM>(box.m_hWnd));
    }

    void ClickCell(CViewStrategyDeal& page, int column, int row, int fromMiddle = 0)
    {
        auto& grid = page.GetGrid();
        // The column is given by its id and the row by its place among those shown. The click goes
        // to the middle of the cell, or that many pixels to the right of it; a negative number
        // goes to the left.
        auto cell = grid.GetRows()->GetAt(row)->GetItemRect(grid.GetColumns()->Find(column));
        user.Click(grid, cell.CenterPoint() + CSize(fromMiddle, 0));
        app.Pump();
    }
    void ChooseSide(CViewStrategyDeal& page, GX_BS side, int row)
    {
        constexpr int SideColumn = 2;
        // The cell has two halves, buy on the left and sell on the right. Ten pixels from the
        // middle are enough to hit the one that is meant.
        ClickCell(page, SideColumn, row, side == GX_BS_SELL ? 10 : -10);
    }

    void FollowAnswers() // as the program's history does
    {
        // Each notice of the window puts the answers gathered so far into the history. They are
        // cleared afterwards, so that the next notice brings only new ones. A test that doesn't
        // call this has a history that knows nothing of what it sends.
        window.onNotice = [this] {
            COrderArray answered;
            ListOrders(window.notices, answered);
            sent.Add(history, answered);
            window.notices.clear();
        };
    }

    SentStrategies::Changes Follow()
    {
        // The progress comes from the broker's list of orders, so the list is asked for first. In
        // the result, any tells whether the history has changed, and uneven holds a text for each
        // strategy whose legs were not filled alike.
        List();
        return SentStrategies::Update(history, DealMgr()->GetTradeCenter()->GetProgress());
    }
    SentStrategies::Changes FillOrders()
    {
        trading.broker.Advance(2000);
        return Follow();
    }

    CString folder;
    StrategyHost host { CSize(1400, 900), GroupStrategy };
    CStrategyMgr history;
    SentStrategies sent;
};

// With a second client signed in.
struct StrategiesOfClients : StrategyPages {
    StrategiesOfClients() { other = SignIn("K200000004", "9801-0000074"); }

    AccInfo SignIn(const char* client, const char* account)
    {
        trading.SignIn(client);
        DealMgr()->UpdateAccount();
        // The settings turn to the client who has just come, so the confirmation is switched off
        // for him after this line; set before it, the option would belong to whoever was there
        // until then.
        setting.FollowClient(client);
        setting.OrderOptions[WordOption] |= OptionNoConfirm;
        return trading.Account(account);
    }
    static std::size_t CountLegsOf(CViewStrategyDeal& page, const AccInfo& account)
    {
        // Counting turns the page, and it stays with this account afterwards. The tests rely on
        // that when they go on without another turn.
        TurnTo(page, account);
        return page.GetGrid().GetOrderRows().size();
    }

    // The own account is looked up before the body of the constructor signs in the second client;
    // the other one gets its value there.
    AccInfo own = trading.Account(TestTrading::FuturesAccount), other;
};

}

TEST_F(StrategyPages, ShowsWhatTheLegsGainAndLose)
{
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, Spread());
    KeepPicture(host, "deal");
    auto& data = page.GetAnalysis();
    ASSERT_EQ(data.GetLegs().size(), 2u);
    // Above both strikes their distance is won, less what was paid; below them that is lost.
    double paid = data.GetLegs()[0].order.price - data.GetLegs()[1].order.price;
    double distance = atof(CStockMgr2::arrOption.GetFutOptSymbolInfo(Call(1))->strike)
        - atof(CStockMgr2::arrOption.GetFutOptSymbolInfo(Call(0))->strike);
    // The first point is the lowest index and the last one the highest, and a point of the option
    // is worth 50. With strikes 100 apart and 40 paid, the curve begins at -40 * 50 = -2000 and
    // ends at (100 - 40) * 50 = 3000.
    EXPECT_NEAR(data.GetValue(data.GetWhole(), CurveProfit, 0), -paid * 50, 0.01);
    EXPECT_NEAR(data.GetValue(data.GetWhole(), CurveProfit, data.GetPointCount() - 1), (distance - paid) * 50, 0.01);
}

TEST_F(StrategyPages, PromiseNothingWhileALegHasNoPrice)
{
    constexpr int FigureList = 1225, Index = 1, Figure = 1, Greek = 3;
    CStrategySummary summary;
    ASSERT_TRUE(summary.CreatePanel(&host));
    auto& list = static_cast<CListCtrl&>(*summary.GetDlgItem(FigureList));
    CAnaList data;
    auto legs = Spread();
    auto show = [&](double price) {
        legs[0].price = price;
        data.SetLegs(legs);
        data.Calculate(summary.GetRangeCount());
        summary.ShowFigures(data);
    };
    // A price of 0 means that none is known. Nothing is calculated then, and the figures show "--"
    // instead of a sum in which one leg would count as free. The row of the index is the
    // exception, since it doesn't depend on the legs.
    show(0);
    EXPECT_EQ(data.GetPointCount(), 0);
    for (int row = 0; row < list.GetItemCount(); ++row)
        EXPECT_EQ(list.GetItemText(row, Figure) == "--", row != Index) << row;
    EXPECT_EQ(list.GetItemText(0, Greek), "--");
    // The bought leg now costs one point more than the sold one brings, so 1 * 50 is paid and the
    // first row shows -50.00.
    show(legs[1].price + 1);
    EXPECT_GT(data.GetPointCount(), 0);
    EXPECT_EQ(list.GetItemText(0, Figure), "-50.00");
}

TEST_F(StrategyPages, ShowTheirRowsAndButtonsInHalfAScreen)
{
    StrategyHost narrow { CSize(640, 600), GroupStrategy };
    auto isInView = [](CWnd& page, CWnd& window) {
        // The right and bottom edges of a rectangle lie just outside it, so the last corner is
        // taken one pixel further in. WindowFromPoint shows besides that no other window covers
        // the middle.
        CRect all = CXTPWindowRect(&page), rect = CXTPWindowRect(&window);
        return !rect.IsRectEmpty() && all.PtInRect(rect.TopLeft()) && all.PtInRect(rect.BottomRight() - CSize(1, 1))
            && CWnd::WindowFromPoint(rect.CenterPoint()) == &window;
    };
    auto& deal = narrow.Open<CViewStrategyDeal>();
    KeepPicture(narrow, "deal-narrow");
    EXPECT_TRUE(isInView(deal, deal.GetGrid()));
    EXPECT_TRUE(isInView(deal, *deal.GetDlgItem(CViewStrategyDeal::SendTickedButton)));
    TrackPage::history = &history;
    // The order page was opened in the narrow window; the track page is opened in a wide one that
    // shrinks afterwards. So both the first layout and the one after a change of size are tried.
    narrow.MoveWindow(0, 0, 1400, 1000);
    auto& track = narrow.Open<TrackPage>();
    narrow.MoveWindow(0, 0, 640, 600);
    KeepPicture(narrow, "track-narrow");
    EXPECT_TRUE(isInView(track, track.GetGrid()));
    EXPECT_TRUE(isInView(track, *track.GetDlgItem(CViewStrategyTrack::SendOppositeButton)));
}

TEST_F(StrategyPages, KeepsItsLegsWhenThePositionsDontFit)
{
    constexpr int MostOrders = 500;
    auto tab = AddTab();
    auto legs = Spread();
    for (auto& leg : legs)
        leg.SetAccount(*DealMgr()->GetDefaultAccount(GX_DEAL_OPTION));
    legs[1].result.SetUnclear(); // these stay in any case
    // One leg that may be replaced and 499 unclear ones fill the tab. The positions can win only
    // one place, which isn't enough for them. The page has to find that out before it removes
    // anything, or the one leg would be lost for nothing.
    for (int i = 0; i < MostOrders; ++i)
        host.store.AddOrder(host, tab, legs[i > 0], nullptr);
    auto& page = host.Open<CViewStrategyDeal>();
    ASSERT_EQ(page.GetGrid().GetRecords()->GetCount(), MostOrders);
    // The first answer allows the legs to be replaced, the second closes the message that there is
    // no room. That message comes only after the broker has answered, hence the wait for
    // modal.IsDone below.
    modal.AnswerNext(IDYES);
    modal.AnswerNext(IDOK);
    Press(page, CViewStrategyDeal::PositionsButton);
    app.PumpUntil([&] { return modal.IsDone(); }, 60'000);
    EXPECT_EQ(page.GetGrid().GetRecords()->GetCount(), MostOrders);
}

TEST_F(StrategyPages, PositionsHaveTheContractsThatAreHeld)
{
    auto position = [](int steps, double quantity) {
        GXP_TFX_QUERYOI_REC record;
        std::tie(record.deal, record.side, record.qty) = std::tuple(GX_DEAL_OPTION, GXP_SIDE_BUY, quantity);
        record.symbol = CodeOf(Call(steps));
        return record;
    };
    // The two records of the same contract become one leg of 1500 + 2 = 1502 lots, and a quantity
    // of 0 becomes no leg at all.
    auto legs = MakeLegs({ position(0, 1500), position(1, 0), position(0, 2) }); // the second one was closed today
    ASSERT_EQ(legs.size(), 1u);
    EXPECT_EQ(legs[0].GetQty(), 1502);
}

TEST_F(StrategyPages, SendsTheTickedLegsOnceAndTracksWhatWasAccepted)
{
    FollowAnswers();
    auto& page = host.Open<CViewStrategyDeal>();
    auto legs = Spread();
    // The old price is kept as the ask and the order goes five steps above it, so that it is
    // filled. The unit must later show what the fill cost, at most the ask, and not the higher
    // price that was ordered.
    double ask = std::exchange(legs[0].price, PriceSteps(legs[0], nullptr).Step(legs[0].price, 5));
    Give(page, legs);
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), 2);
    EXPECT_TRUE(page.GetGrid().GetOrderRows().empty());
    EXPECT_TRUE(page.GetAnalysis().GetLegs().empty());
    ASSERT_EQ(history.GetCount(), 1);
    // This refers into the history, so the checks below see each update without asking again. It
    // holds as long as the strategy stays in the history and nothing is loaded anew.
    auto& units = history.GetStrategy(0)->Units;
    ASSERT_EQ(units.size(), 2u);
    EXPECT_TRUE(units[0].Vol == 0 && units[1].Vol == 0) << "accepted isn't filled";
    EXPECT_TRUE(FillOrders().uneven.empty());
    // Vol has a sign: what is bought counts up and what is sold counts down. It stood at 0 until
    // the broker told of fills.
    EXPECT_EQ(units[0].Vol, 1);
    EXPECT_EQ(units[1].Vol, -1);
    EXPECT_LE(units[0].Price, ask) << "not what was ordered";
    EXPECT_FALSE(Follow().any) << "once";
    modal.AnswerNext(IDOK);
    Press(page, CViewStrategyDeal::SendTickedButton); // nothing is left
    EXPECT_EQ(CountOrders(), 2);

    TrackPage::history = &history;
    history.GetStrategy(0)->Profit = 1;
    auto& track = host.Open<TrackPage>();
    app.Pump();
    KeepPicture(host, "track");
    EXPECT_EQ(track.GetGrid().GetRecords()->GetCount(), 1);
}

TEST_F(StrategiesOfClients, OrdersForTheAccountThatWasChosenInItsWindow)
{
    auto send = [&](const AccInfo& account) {
        auto order = Make("FITX*1.TF");
        order.SetAccount(account);
        EXPECT_TRUE(window.Send(order));
    };
    auto getAccount = [](CWnd& page) {
        CString shown;
        page.GetDlgItem(CViewTradeM::AccountFilter)->GetWindowText(shown);
        return shown;
    };
    // The order page keeps the account that was chosen in it, though an order goes out elsewhere
    // for the own one and the account of its place is merely looked at. Even a page that is opened
    // anew starts with the other client, and the legs are sent for him.
    send(own);
    TurnTo(host.Open<CViewStrategyDeal>(), other);
    auto* page = &host.Open<CViewStrategyDeal>();
    Give(*page, Spread());
    AccountChoice("", page->GetPlace(), { GX_ACCOUNT_FUTOPT }).Choose(own.id, AccountChoice::Look); // at a list
    send(own);
    EXPECT_EQ(getAccount(*page), other.dispId);
    page = &host.Open<CViewStrategyDeal>(); // after a look at another group of pages
    EXPECT_EQ(getAccount(*page), other.dispId);
    Press(*page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(LastOrder().account, other.id);
}

// As when a client who had prepared them logs in again beside one who has a strategy of his own there.
TEST_F(StrategiesOfClients, LegsOfAnotherClientAreNotOrderedAlong)
{
    auto& page = host.Open<CViewStrategyDeal>();
    TurnTo(page, other);
    Give(page, Spread());
    auto legs = Spread();
    for (auto& leg : legs)
        leg.SetAccount(own);
    Give(page, legs); // as a tracked strategy of his comes, and the page turns to him
    for (auto& account : { own, other, own }) {
        EXPECT_EQ(page.GetGrid().GetOrderRows().size(), 2u);
        for (auto* row : page.GetGrid().GetOrderRows())
            EXPECT_EQ(row->Order().account, account.id);
        // Each round turns the page to the account that the next one expects. The last round
        // leaves it with the other client, from whom the legs given below bring it back: then
        // there are four rows, and only the two that have just come are ticked.
        TurnTo(page, CString(account.id) == own.id ? other : own);
    }
    Give(page, legs);
    EXPECT_EQ(page.GetGrid().GetOrderRows().size(), 4u);
    EXPECT_EQ(page.GetGrid().GetTickedOrders().size(), 2u) << "what comes is sent alone";
}

TEST_F(StrategiesOfClients, OnlyAnAccountThatIsChosenBesideThemShowsTheLegsOfAnother)
{
    auto* page = &host.Open<CViewStrategyDeal>();
    for (auto& account : { other, own }) { // as their tracked strategies come, to be closed
        auto legs = Spread();
        for (auto& leg : legs)
            leg.SetAccount(account);
        Give(*page, legs);
    }
    // The own legs came last, so the page shows those. None of these events may turn it to the
    // other client, whose legs wait there too. The last one puts a new page into the pointer,
    // which is why the lambdas take it by reference and the checks read it afterwards.
    std::pair<const char*, std::function<void()>> events[] = {
        { "a turn", [&] { AccountChoice("", page->GetPlace(), { GX_ACCOUNT_FUTOPT }).Choose(other.id); } },
        { "settings", [] { DealMgr()->SaveTradeSetting(); } },
        { "a login", [&] { SignIn("K200000002", "9800-0000058"); } },
        { "another page", [&] { page = &host.Open<CViewStrategyDeal>(); } },
    };
    for (auto& [what, happens] : events) {
        happens();
        ASSERT_EQ(page->GetGrid().GetOrderRows().size(), 2u) << what;
        EXPECT_EQ(page->GetGrid().GetOrders().front().account, own.id) << what;
    }
    // The choice in the page's own box does turn it, and saved settings don't turn it back.
    EXPECT_EQ(CountLegsOf(*page, other), 2u);
    DealMgr()->SaveTradeSetting();
    EXPECT_EQ(page->GetGrid().GetOrders().front().account, other.id);
}

TEST_F(StrategiesOfClients, PositionsNeverBecomeLegsOfAnotherAccount)
{
    auto& page = host.Open<CViewStrategyDeal>();
    page.EnableDeal(DealMgr()->GetActServiceTSID(), TRUE);
    auto hasLegs = [&] { return !page.GetGrid().GetOrderRows().empty(); };
    auto ask = [&] {
        TurnTo(page, own);
        // Sent without a pump, unlike in Press, so that the broker's answer is still outstanding
        // when the caller goes on. That leaves the time to turn to another account in between.
        page.SendMessage(WM_COMMAND, CViewStrategyDeal::PositionsButton);
    };
    ask();
    ASSERT_TRUE(app.PumpUntil(hasLegs, 60'000));
    TurnTo(page, other);
    EXPECT_FALSE(hasLegs());
    ask();
    TurnTo(page, other); // before the answer
    // The button is off while a request runs. That it is on again shows that the answer has been
    // dealt with, so the check below doesn't merely come too early.
    EXPECT_TRUE(
        app.PumpUntil([&] { return page.GetDlgItem(CViewStrategyDeal::PositionsButton)->IsWindowEnabled(); }, 60'000));
    EXPECT_FALSE(hasLegs());
}

TEST_F(StrategiesOfClients, LegsFollowTheAccountBesideThemWholeOrNotAtAll)
{
    auto* page = &host.Open<CViewStrategyDeal>();
    TurnTo(*page, own);
    Give(*page, Spread());
    // Legs that were given without an account go along with whatever account is chosen beside
    // them, and still do so after the store has been read again.
    EXPECT_EQ(CountLegsOf(*page, other), 2u);
    host.store.Load(folder); // the next start
    page = &host.Open<CViewStrategyDeal>();
    EXPECT_EQ(CountLegsOf(*page, own), 2u);

    // This leg closes something that the own account holds, so it can't go along to another. As
    // the legs of a strategy stay together, it keeps the two others back: 2 + 1 = 3 for the own
    // account and none for the other. The leg that is given to the other client further down
    // doesn't mix with them.
    auto closing = *MakeLeg(Call(2), GX_BS_SELL, 1, "");
    closing.account = own.id;
    closing.state |= ORDER_ENDSSTRATEGY;
    Give(*page, { closing }); // which stays, and the others with it
    EXPECT_EQ(CountLegsOf(*page, other), 0u);
    page = &host.Open<CViewStrategyDeal>();
    EXPECT_TRUE(page->GetGrid().GetOrderRows().empty()) << "the next strategy is for whom he has chosen there";
    EXPECT_EQ(CountLegsOf(*page, own), 3u);
    TurnTo(*page, other);
    Give(*page, { *MakeLeg(Call(3), GX_BS_BUY, 1, "") });
    EXPECT_EQ(CountLegsOf(*page, own), 3u) << "they join no others";
    EXPECT_EQ(CountLegsOf(*page, other), 1u);
}

TEST_F(StrategyPages, KeepsARefusedLegAndTracksOnlyTheOther)
{
    FollowAnswers();
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, Spread());
    // The fault lets one order pass and refuses the next, once. So the first leg is accepted and
    // leaves the page, the second stays, and a second press gets it through.
    trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "*order*", .skip = 1 });
    modal.AnswerNext(IDOK);
    Press(page, CViewStrategyDeal::SendTickedButton);
    ASSERT_EQ(page.GetGrid().GetOrderRows().size(), 1u);
    ASSERT_EQ(history.GetCount(), 1);
    EXPECT_EQ(history.GetStrategy(0)->Units.size(), 1u);
    Press(page, CViewStrategyDeal::SendTickedButton); // the rest of the same strategy
    EXPECT_EQ(history.GetCount(), 1);
    // The leg that was left still has the tag of its strategy, so it joins the record that is
    // there instead of making a second one.
    EXPECT_EQ(history.GetStrategy(0)->Units.size(), 2u);
}

TEST_F(StrategiesOfClients, WhatIsLeftOfAStrategyJoinsItAfterARestartUnlessItGoesToAnotherAccount)
{
    history.Load(folder);
    FollowAnswers();
    auto& page = host.Open<CViewStrategyDeal>();
    for (bool isSame : { true, false }) {
        auto& account = isSame ? own : other;
        auto legs = Spread();
        // Each round has a tag of its own; with the same one, the second round would be taken for
        // the rest of the first.
        for (auto& leg : legs)
            leg.tag = account.id;
        TurnTo(page, own);
        Give(page, legs);
        trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "*order*", .skip = 1 });
        modal.AnswerNext(IDOK);
        Press(page, CViewStrategyDeal::SendTickedButton);
        FillOrders();
        // Reading the history from its file and emptying the fixture's memory of what was sent is
        // what a restart amounts to. What ties the remaining leg to its strategy has to come from
        // the file and from the leg itself.
        history.Load(folder);
        sent = {};
        TurnTo(page, account); // the refused leg goes along
        Press(page, CViewStrategyDeal::SendTickedButton);
        EXPECT_EQ(LastOrder().account, account.id);
        auto* last = history.GetStrategy(history.GetCount() - 1);
        ASSERT_TRUE(last && last->Account == account.id);
        // The last order is told as cancelled to see where it belongs. If it has joined the
        // strategy, the leg that was filled before now stands alone: one uneven. If it went to
        // another account, it is a strategy by itself of which nothing was filled, and there is
        // nothing to tell.
        auto changes = SentStrategies::Update(history, { { last->Units.back().Order, { .cancelled = 1 } } });
        EXPECT_EQ(changes.uneven.size(), isSame ? 1u : 0u) << "whether the first leg stands alone";
    }
}

TEST_F(StrategyPages, APieceThatWasRefusedIsNeitherWaitedForNorCountedTwice)
{
    history.Load(folder);
    FollowAnswers();
    setting.SetSplit(TRUE);
    setting.SetSplitVol(2);
    auto& page = host.Open<CViewStrategyDeal>();
    auto legs = Spread();
    // With pieces of at most 2, three lots leave as 2 and 1. The bought leg is filled whole; of
    // the sold one a piece of 1 is refused, so the units end at 3 and -2.
    for (auto& leg : legs)
        leg.SetQty(3);
    Give(page, legs);
    trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "2", .page = "*order*", .skip = 1 });
    for (int box = 0; box < 2; ++box) // what leaves in pieces is asked about, then its refusal is told
        modal.AnswerNext(IDOK);
    Press(page, CViewStrategyDeal::SendTickedButton);
    ASSERT_EQ(history.GetCount(), 1);
    auto& units = history.GetStrategy(0)->Units;
    // The answer for the accepted piece is told a second time under the same order number. It must
    // not be added again: the unit stays at -2 and doesn't become -4.
    auto sold = legs[1]; // told again
    sold.CID = units[1].Order;
    sold.result.Accept();
    sold.orderQty = 2;
    COrderArray again;
    again.Add(&sold);
    sent.Add(history, again);
    EXPECT_EQ(FillOrders().uneven.size(), 1u);
    ASSERT_EQ(units.size(), 2u);
    EXPECT_EQ(std::pair(units[0].Vol, units[1].Vol), std::pair(3, -2));
    // An empty order number means that nothing more is expected of the unit, although it got 2 of
    // its 3 lots. If the refused piece were still waited for, the strategy could never be told as
    // uneven.
    EXPECT_TRUE(units[1].Order.IsEmpty());

    history.Load(folder); // the next start
    Press(page, CViewStrategyDeal::SendTickedButton); // what is left
    // The lot that was left goes out as a unit of its own in the same strategy. With it 3 are
    // bought and 2 + 1 sold, so nothing is uneven any more.
    ASSERT_EQ(history.GetStrategy(0)->Units.size(), 3u);
    auto uneven = FillOrders().uneven;
    EXPECT_TRUE(uneven.empty()) << uneven[0].text;
}

TEST_F(StrategyPages, LegsStayWithTheirClientWhenHisLoginEnds)
{
    trading.SignIn("K200000004");
    DealMgr()->UpdateAccount();
    auto holder = *DealMgr()->GetTradeService()->FindAccount(TestTrading::FuturesAccount);
    auto& page = host.Open<CViewStrategyDeal>();
    page.EnableDeal(DealMgr()->GetActServiceTSID(), TRUE);
    TurnTo(page, holder);
    auto legs = Spread();
    legs[0].state |= ORDER_HELD;
    Give(page, legs);
    // The mark for a held leg raises a question, and while it is open the client's login ends. The
    // Yes that follows must not order for whoever is still signed in: both presses end with a
    // message and without an order.
    modal.OnNext([&](CWnd& question) {
        GxPLogout(trading.service, holder.uid);
        DealMgr()->UpdateAccount();
        for (BOOL isOn : { FALSE, TRUE }) // as the program tells of others
            page.EnableDeal(DealMgr()->GetActServiceTSID(), isOn);
        question.SendMessage(WM_COMMAND, IDYES);
    });
    for (int press = 0; press < 2; ++press) {
        Answer(IDOK, press ? "choose-account" : "unknown-account");
        Press(page, CViewStrategyDeal::SendTickedButton);
        EXPECT_EQ(CountOrders(), 0);
    }
    // The other client doesn't see these legs, as they were given to an account that is not his.
    TurnTo(page, *DealMgr()->GetTradeService()->FindAccount("9801-0000074"));
    EXPECT_TRUE(page.GetGrid().GetOrderRows().empty());
}

TEST_F(StrategyPages, PositionsLeaveWhatIsOnItsWayWithoutAWord)
{
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, Spread());
    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "e*order*" });
    // The timer runs inside the press below, which waits for the late broker, so it has to be set
    // before. It asks for the positions while the two legs are being sent. They arrive beside
    // these, without a question for which no answer is queued, and with the fault gone the orders
    // come through.
    Later hand(1, [&] {
        page.SendMessage(WM_COMMAND, CViewStrategyDeal::PositionsButton);
        EXPECT_TRUE(app.PumpUntil([&] { return page.GetGrid().GetOrderRows().size() > 2; }, 60'000));
        trading.broker.ClearFaults();
    });
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_TRUE(app.PumpUntil([&] { return CountOrders() == 2; }));
}

TEST_F(StrategyPages, PositionsReplaceOnlyWhatStoodThereAtThePress)
{
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, { *MakeLeg(Call(0), GX_BS_BUY, 1, "") });
    Answer(IDNO, "replaced-by-positions");
    Press(page, CViewStrategyDeal::PositionsButton);
    EXPECT_TRUE(page.GetDlgItem(CViewStrategyDeal::PositionsButton)->IsWindowEnabled()) << "nothing is asked for";
    modal.AnswerNext(IDYES);
    // Again without a pump, so that the next leg arrives between the request and its answer.
    page.SendMessage(WM_COMMAND, CViewStrategyDeal::PositionsButton);
    Give(page, { *MakeLeg(Call(3), GX_BS_SELL, 7, "") }); // while the broker answers
    ASSERT_TRUE(
        app.PumpUntil([&] { return page.GetDlgItem(CViewStrategyDeal::PositionsButton)->IsWindowEnabled(); }, 60'000));
    auto rows = page.GetGrid().GetOrderRows();
    // One row is not a position: the leg of 7 that came after the press. The one that stood there
    // before has made way, as the user had agreed to that and to no more.
    EXPECT_EQ(std::ranges::count_if(rows, [](auto* row) { return !(row->Order().state & ORDER_HELD); }), 1);
    EXPECT_EQ(rows.front()->Order().GetQty(), 7);
}

TEST_F(StrategyPages, HoldsOnlyWhatWasFilledAndTellsOfALegAlone)
{
    FollowAnswers();
    auto& page = host.Open<CViewStrategyDeal>();
    auto legs = Spread();
    legs[0].SetQty(3);
    Give(page, legs);
    Press(page, CViewStrategyDeal::SendTickedButton);
    ASSERT_EQ(history.GetCount(), 1);
    auto& units = history.GetStrategy(0)->Units;
    auto change = [&](GX_BS side, AUTH_OPTION action, double newQuantity = 0) {
        auto orders = List();
        // Looks for the order in a fresh list, since one that was filled or cancelled can't be
        // changed. The open quantity picks the one that still waits.
        auto order = std::ranges::find_if(orders,
            [&](auto& one) { return one.side == side && one.market == GX_DEAL_OPTION && one.GetOpenQty() > 0; });
        ASSERT_NE(order, orders.end());
        order->newQty = newQuantity;
        EXPECT_TRUE(window.Send(*order, action));
    };
    EXPECT_FALSE(Follow().any);
    change(GX_BS_SELL, AUTH_CANCEL);
    // The sold order is cancelled whole and the bought one goes from 3 lots to 2. The texts below
    // therefore say "3 ordered, 2 filled" and "1 ordered, 0 filled", and the strategy keeps a
    // single unit of 2.
    change(GX_BS_BUY, AUTH_CHANGEQTY, 2);
    Follow();
    EXPECT_EQ(units[0].Vol, 0);
    // Saved before the fills are known. The history that is loaded from it at the end has to catch
    // up from the broker's list alone, and arrives at the same 2 lots.
    ASSERT_TRUE(history.Save(folder + "\\StrategyHistory.xml"));
    auto uneven = FillOrders().uneven;
    ASSERT_EQ(uneven.size(), 1u);
    EXPECT_GT(uneven[0].text.Find("委託 3 口，成交 2 口"), 0) << uneven[0].text;
    EXPECT_GT(uneven[0].text.Find("委託 1 口，成交 0 口"), 0) << uneven[0].text;
    ASSERT_EQ(units.size(), 1u);
    EXPECT_EQ(units[0].Vol, 2);

    CStrategyMgr afterRestart;
    ASSERT_TRUE(afterRestart.Load(folder));
    EXPECT_TRUE(SentStrategies::Update(afterRestart, DealMgr()->GetTradeCenter()->GetProgress()).any);
    ASSERT_EQ(afterRestart.GetCount(), 1);
    EXPECT_EQ(afterRestart.GetStrategy(0)->Units[0].Vol, 2);
}

TEST_F(StrategyPages, ALegAloneIsToldAtEveryLoginUntilTheUserHasReadOfIt)
{
    for (auto& account : { CString("another client's"), CString("") /* stored before it was known */,
             CString(DealMgr()->GetDefaultAccount(GX_DEAL_OPTION)->id) }) {
        CStrategyMgr sentBefore;
        sentBefore.Load(folder);
        // Of the opening, 2 are bought but only 1 is sold; of the closing, 1 is sold but nothing
        // is bought back. That makes two texts for this strategy, one for each pair. Ordered has a
        // sign as Vol has: below 0 it is a sale.
        sentBefore.AddStrategy({ .Account = account,
            .Units = { { .ProdID = Call(0), .Order = "bought", .Ordered = 2 },
                { .ProdID = Call(1), .Order = "sold", .Ordered = -2 },
                { .ProdID = Call(0), .Order = "sold again", .Ordered = -1, .Closes = true },
                { .ProdID = Call(1), .Order = "bought again", .Ordered = 1, .Closes = true } } });
        auto told = SentStrategies::Update(sentBefore,
            { { "bought", { .filled = 2 } }, { "sold", { .filled = 1, .cancelled = 1 } },
                { "sold again", { .filled = 1 } }, { "bought again", { .cancelled = 1 } } });
        ASSERT_EQ(told.uneven.size(), 2u);
        EXPECT_GT(told.uneven[0].text.Find(CTradeUtility::GetBrokerTime().Format("（%m/%d ")), 0);
        ASSERT_TRUE(sentBefore.Save());
    }
    for (int start = 1; start <= 3; ++start) {
        CManagerWnd manager;
        StrategyMgr()->Load(folder);
        // The list comes twice, but a text has to be told once.
        for (int list = 1; list <= 2; ++list)
            manager.SendMessage(WM_TRADE_ORDERS_CHANGED);
        for (int told = 0; told < 4; ++told) { // two openings and closings
            // Four texts come up: two of the strategy without an account and two of the one of
            // this account. Those of another client are held back. A box that is destroyed unread
            // comes again at the second start; one that was closed with OK doesn't come at the
            // third.
            auto* box = FindUnasked();
            ASSERT_EQ(box != nullptr, start < 3);
            if (start == 1)
                box->DestroyWindow(); // as the end of the program does
            else if (start == 2)
                box->SendMessage(WM_COMMAND, IDOK);
        }
        EXPECT_FALSE(FindUnasked());
        manager.End();
    }
}

TEST_F(StrategyPages, OthersDontSeeThatAClientHasALegAlone)
{
    constexpr auto Guest = "K200000004";
    trading.SignIn(Guest);
    DealMgr()->UpdateAccount();
    CManagerWnd manager;
    StrategyMgr()->AddStrategy(
        { .Account = "9801-0000074", .Unread = { "a leg alone" }, .Units = { { Call(0), 1, 100 } } });
    // The text is stored as unread with the client's strategy. It is shown while he is signed in,
    // goes from the screen with his login and is there again when he comes back, as nobody has
    // confirmed it meanwhile.
    for (bool isThere : { true, false, true }) {
        if (isThere)
            trading.SignIn(Guest);
        else
            GxPLogout(trading.service, Guest);
        DealMgr()->UpdateAccount();
        manager.SendMessage(WM_TRADE_ORDERS_CHANGED);
        EXPECT_EQ(FindUnasked() != nullptr, isThere);
    }
}

// As in a night in standby.
TEST_F(StrategyPages, WhatBecameOfLegsWhileNobodyListenedIsAskedForTheNextDay)
{
    CManagerWnd manager;
    auto& page = host.Open<CViewStrategyDeal>();
    auto waits = *MakeLeg(Call(2), GX_BS_BUY, 1, "waits");
    // Eight steps below the price, this order isn't filled and is still waiting when the day ends.
    waits.price = PriceSteps(waits, nullptr).Step(waits.price, -8);
    for (auto& legs : { std::vector { waits }, Spread() }) {
        Give(page, legs);
        Press(page, CViewStrategyDeal::SendTickedButton);
    }
    List();
    ASSERT_EQ(StrategyMgr()->GetCount(), 2);
    trading.broker.Advance(2000);
    // The evening session of the Taiwan futures exchange begins at 15:00 and belongs to the next
    // trading day. The request below lets the program learn of the new date.
    trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " 150100"));
    CComPtr<ITSRequest> dates;
    ASSERT_TRUE(GxPRequest_TDate(trading.service, &dates) && DealMgr()->HandleRequest(dates, 10));
    manager.SendMessage(WM_TRADE_ORDERS_CHANGED);
    // The notice comes before the orders have been asked for again. What is known is from before
    // the fills, so no strategy may be dropped on the strength of it.
    EXPECT_EQ(StrategyMgr()->GetCount(), 2) << "nobody knows yet";
    List();
    manager.SendMessage(WM_TRADE_ORDERS_CHANGED);
    // The order that waited has lapsed with its day, and its strategy goes. The spread was filled
    // while nobody listened and now has its volumes.
    EXPECT_TRUE(app.PumpUntil([] { return StrategyMgr()->GetCount() == 1; }, 60'000));
    auto& held = StrategyMgr()->GetStrategy(0)->Units;
    EXPECT_TRUE(held.size() == 2 && held[0].Vol == 1 && held[1].Vol == -1);
    manager.End();
}

TEST_F(StrategyPages, ANewDayHasAnotherIndexAndADayLess)
{
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, Spread());
    auto& data = page.GetAnalysis();
    int days = data.GetHoldingDays();
    auto index = data.GetPrice(data.GetPointNow());
    Advance(24 * 3600'000);
    const RwSunrise sunrise { "TXO00.TF" };
    // The page has to count again at this notice by itself: nothing else is sent to it, and the
    // same analysis object shows one day less and a new index.
    GetTradeHub()->Notify({ RWS_Sunrise, &sunrise });
    EXPECT_EQ(data.GetHoldingDays(), days - 1);
    EXPECT_NE(data.GetPrice(data.GetPointNow()), index);
}

TEST_F(StrategyPages, ALegHasEndedWhenAnotherContractHasItsName)
{
    auto future = CDealMgr::GetTfxNID("FITX*1.TF");
    CStrategyRecord record { .Units = { { .ProdID = future, .Vol = 1, .LastDay = GetLastDay(future) } } };
    EXPECT_TRUE(MakeTrackedStrategy(record) && !HaveAllLegsEnded(record));
    // The name still finds a contract, but its last day is no longer the one that was noted with
    // the leg. So the leg is taken for another contract that had this name before, and has ended.
    record.Units[0].LastDay -= 10000;
    EXPECT_TRUE(!MakeTrackedStrategy(record) && HaveAllLegsEnded(record));
}

TEST_F(StrategyPages, ALegThatHasEndedCountsAtItsSettlementPrice)
{
    constexpr int Hour = 60 * 60'000, PointValue = 50;
    auto deep = Call(-10); // its last trade is old
    history.Load(folder);
    auto& record = *history.FindStrategy(history.AddStrategy({ .Units = { { deep, 1, 100 } } }));
    PooledKey pooled(deep);
    auto& quote = *pooled.Get();
    // One lot that cost 100, at 50 a point: a price of 120 would give (120 - 100) * 50 = 1000.
    auto getGain = [&](int field) { return (*COrderUtil::GetFieldPrice(&quote, field) - 100) * PointValue; };
    EXPECT_EQ(MakeTrackedStrategy(record)->lastGain, getGain(market::FieldPrice));
    // An hour at a time, until it is the contract's last trading day and the market has closed.
    // Both are needed, as the last trade counts up to then.
    while (quote.GetTradingDate() != quote.GetField(market::FieldLastTradingDate)
        || quote.GetField(market::FieldState) != market::StateClosed)
        Advance(Hour);
    // If the two prices were the same, the check below would hold whichever of them was used.
    EXPECT_NE(getGain(market::FieldSettlement), getGain(market::FieldPrice));
    EXPECT_EQ(MakeTrackedStrategy(record)->lastGain, getGain(market::FieldSettlement));
    // Writes the price into the record, so that the gain can still be counted when the contract
    // has no quote any more.
    NoteLastPrices(history);
    EXPECT_EQ(CountGain(1, 100, record.Units[0].LastPrice, PointValue), getGain(market::FieldSettlement));
}

TEST_F(StrategyPages, AStrategyThatIsTurnedRoundIsClosed)
{
    FollowAnswers();
    Give(host.Open<CViewStrategyDeal>(), Spread());
    auto send = [&](std::vector<COrder> legs) {
        auto& page = host.Open<CViewStrategyDeal>();
        if (!legs.empty())
            Give(page, std::move(legs));
        Press(page, CViewStrategyDeal::SendTickedButton);
    };
    send({});
    TrackPage::history = &history;
    // The orders have been accepted but not filled. There is nothing to turn round, so the page
    // gives a message and hands over nothing.
    modal.AnswerNext(IDOK); // nothing is filled
    Press(host.Open<TrackPage>(), CViewStrategyTrack::SendOppositeButton);
    EXPECT_TRUE(host.handed.empty());
    FillOrders();
    Press(host.Open<TrackPage>(), CViewStrategyTrack::SendOppositeButton);
    auto closing = host.handed;
    ASSERT_EQ(closing.size(), 2u);
    EXPECT_TRUE(closing[0].IsSell() && closing[1].IsBuy());
    EXPECT_EQ(closing[0].offsetType, GX_OFFSET_CLOSE);
    EXPECT_TRUE(closing[0].state & ORDER_ENDSSTRATEGY);
    send(closing);
    // The sale stands first in the list but reaches the broker last: the leg that was sold is
    // bought back before the one that covers it is given up.
    EXPECT_EQ(trading.broker.Orders().back().side, "S") << "bought first";
    EXPECT_TRUE(FillOrders().uneven.empty());
    EXPECT_EQ(history.GetCount(), 0);
    modal.AnswerNext(IDOK); // the broker has nothing left to close
    send(closing);
    EXPECT_EQ(history.GetCount(), 0);

    for (bool isTurnedBack : { true, false }) {
        send(Spread());
        FillOrders();
        Press(host.Open<TrackPage>(), CViewStrategyTrack::SendOppositeButton);
        for (auto& leg : host.handed) {
            auto side = leg.side;
            leg.offsetType = GX_OFFSET_AUTO; // as the user may choose
            leg.SetSide(leg.IsBuy() ? GX_BS_SELL : GX_BS_BUY);
            // Turned twice, the side is as it was handed over and the strategy is closed, though
            // the offset was left to the broker: 0 remain. Turned once, the legs buy and sell as
            // at the opening, so a second strategy joins the first: 2.
            leg.SetSide(isTurnedBack ? side : leg.side);
            leg.price = GetPriceToOrder(leg);
        }
        send(host.handed);
        FillOrders();
        EXPECT_EQ(history.GetCount(), isTurnedBack ? 0 : 2);
    }
}

// As when a spread is rolled by one strike: the broker sets the new leg off against the old one.
TEST_F(StrategyPages, ClosesAStrategyWhoseLegAnotherOneHoldsTheOtherWayRound)
{
    CManagerWnd manager; // with the program's own history
    StrategyMgr()->Load(folder);
    auto spread = [](int strike) {
        auto tag = NewStrategyKey();
        return std::vector { *MakeLeg(Call(strike), GX_BS_BUY, 1, tag),
            *MakeLeg(Call(strike + 1), GX_BS_SELL, 1, tag) };
    };
    auto give = [&](std::vector<COrder> legs) {
        // At the market's price, so that the orders fill as soon as the broker's clock moves and
        // the test doesn't depend on how the quotes go.
        for (auto& leg : legs)
            OrderTicket::EnterPrice(leg, GX_PT_MARKET, 0);
        Give(host.Open<CViewStrategyDeal>(), std::move(legs));
    };
    auto sendAll = [&] {
        auto& page = host.Open<CViewStrategyDeal>();
        Press(page, CViewStrategyDeal::TickAllButton);
        Press(page, CViewStrategyDeal::SendTickedButton);
        // Fills need time at the broker and reach the history through his list and the notice to
        // the manager, in that order.
        trading.broker.Advance(2000);
        List();
        manager.SendMessage(WM_TRADE_ORDERS_CHANGED);
    };
    auto turnFirst = [&] {
        PressInFirstRow(host.Open<CViewStrategyTrack>(), RowSend);
        give(host.handed);
    };
    // The first spread sells Call(1) and the second one buys it, so the account holds none of it
    // although both strategies do. To close the first, Call(1) has to be bought again, which for
    // the broker is an opening. In the first round the second spread was sent before, and the page
    // asks; in the second round both go out with one press. Either way the second spread is what
    // remains.
    for (bool isSentBefore : { true, false }) {
        give(spread(0));
        sendAll();
        give(spread(1));
        if (isSentBefore)
            sendAll();
        turnFirst();
        if (isSentBefore)
            Answer(IDYES, "opens-again");
        sendAll();
        ASSERT_EQ(StrategyMgr()->GetCount(), 1) << isSentBefore;
        EXPECT_EQ(StrategyMgr()->GetStrategy(0)->Units[0].ProdID, Call(1));
        turnFirst();
        sendAll();
        EXPECT_EQ(trading.broker.Orders().back().offset, "1") << "with nothing set off";
        ASSERT_EQ(StrategyMgr()->GetCount(), 0) << "and the broker held what it showed";
    }

    for (int strike : { 0, 1 }) {
        auto legs = spread(strike);
        // Two lots of the first spread and one of the second. Of Call(1), 2 are sold and 1 is
        // bought, so the account is left with 1 sold, while closing both strategies means to buy 2
        // and sell 1 of it.
        for (auto& leg : legs)
            leg.SetQty(2 - strike);
        give(legs);
        sendAll();
    }
    Press(host.Open<CViewStrategyTrack>(), CViewStrategyTrack::SendOppositeButton);
    give(host.handed);
    modal.AnswerNext(IDYES);
    sendAll();
    EXPECT_TRUE(std::ranges::none_of(trading.broker.Orders(), &broker::Order::IsRefused)) << "both at once";
    EXPECT_EQ(StrategyMgr()->GetCount(), 0);
    EXPECT_TRUE(host.Open<CViewStrategyDeal>().GetGrid().GetOrderRows().empty());
}

TEST_F(StrategyPages, ALegThatTheAccountNoLongerHoldsIsNamedAndTheOthersAreClosed)
{
    FollowAnswers();
    auto& page = host.Open<CViewStrategyDeal>();
    std::vector<COrder> condor;
    // The remainder by 3 is 0 for the steps 0 and 3, which are bought, and 1 and 2 for the two
    // between them, which are sold.
    for (int steps = 0; steps < 4; ++steps)
        condor.push_back(*MakeLeg(Call(steps), steps % 3 ? GX_BS_SELL : GX_BS_BUY, 2, "condor"));
    Give(page, condor);
    Press(page, CViewStrategyDeal::SendTickedButton);
    FillOrders();
    // Two lots of Call(1) and one of Call(2) are bought outside the strategy. The account then
    // holds no Call(1) at all and one sold Call(2), while the history still has two of each.
    for (int steps : { 1, 1, 2 }) { // in the order bar
        auto bought = Make(Call(steps));
        bought.price = PriceSteps(bought, nullptr).Step(bought.price, 8); // so that it fills
        ASSERT_TRUE(window.Send(bought));
    }
    FillOrders();
    TrackPage::history = &history;
    Press(host.Open<TrackPage>(), CViewStrategyTrack::SendOppositeButton);
    auto& closing = host.Open<CViewStrategyDeal>();
    Give(closing, host.handed);
    int before = CountOrders();
    Answer(IDCANCEL, "not-held");
    Press(closing, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), before);
    // Cancel has sent nothing. No leaves out the leg that isn't held and closes the other three;
    // the leg of Call(1) stays on the page, where another No orders nothing more.
    modal.AnswerNext(IDNO);
    Press(closing, CViewStrategyDeal::SendTickedButton);
    auto orders = trading.broker.Orders();
    ASSERT_EQ(CountOrders(), before + 3);
    for (auto order = orders.end() - 3; order != orders.end(); ++order)
        EXPECT_TRUE(order->offset == "1" && !order->IsRefused()) << order->symbol;
    ASSERT_EQ(closing.GetGrid().GetOrderRows().size(), 1u);
    EXPECT_EQ(closing.GetGrid().GetOrderRows()[0]->Order().symbol, Call(1));
    modal.AnswerNext(IDNO);
    Press(closing, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), before + 3) << "nothing is left to close";
}

// The broker may keep it for an order that waits, or miss the money for it.
TEST_F(StrategyPages, ASoldLegStaysWhereTheBoughtOneIsRefused)
{
    FollowAnswers();
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, Spread());
    Give(page, { *MakeLeg(Call(2), GX_BS_BUY, 1, "other"), *MakeLeg(Call(3), GX_BS_SELL, 1, "other") });
    page.SendMessage(WM_COMMAND, CViewStrategyDeal::TickAllButton);
    Press(page, CViewStrategyDeal::SendTickedButton);
    FillOrders();
    ASSERT_EQ(history.GetCount(), 2);
    // An order to buy Call(1) back at ten steps below its price, which waits. The one sold lot is
    // taken up by it, so the purchase that closes the strategy is refused, and the sale that
    // belongs to it must stay on the page too.
    auto takesProfit = *MakeLeg(Call(1), GX_BS_BUY, 1, "");
    takesProfit.SetAccount(*DealMgr()->GetDefaultAccount(GX_DEAL_OPTION));
    takesProfit.timeInForce = GX_COND_ROD;
    takesProfit.price = PriceSteps(takesProfit, nullptr).Step(takesProfit.price, -10);
    ASSERT_TRUE(window.Send(takesProfit));
    TrackPage::history = &history;
    Press(host.Open<TrackPage>(), CViewStrategyTrack::SendOppositeButton);
    auto& closing = host.Open<CViewStrategyDeal>();
    Give(closing, host.handed);
    Answer(IDOK, "sold-stays");
    Press(closing, CViewStrategyDeal::SendTickedButton);
    // The two legs of the first strategy. Those of the other one have gone out, its sale last: a
    // refusal holds back its own strategy and no other.
    EXPECT_EQ(closing.GetGrid().GetOrderRows().size(), 2u);
    EXPECT_EQ(LastOrder().side, "S") << "of the other strategy";
    EXPECT_FALSE(LastOrder().IsRefused());
}

TEST_F(StrategyPages, ASoldLegIsNotSentAloneWhileNothingIsKnownOfTheBoughtOne)
{
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, Spread());
    // The bought leg goes first and gets no answer. The sold one is held back, and neither stays
    // ticked, so that another press doesn't send again what the broker may have.
    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "*order*" });
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(page.GetGrid().GetOrderRows().size(), 2u);
    EXPECT_TRUE(page.GetGrid().GetTickedOrders().empty());

    Give(page, Spread());
    trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "*order*" });
    modal.AnswerNext(IDOK);
    Press(page, CViewStrategyDeal::SendTickedButton);
    // The first pair still stands there unticked, so the two ticked legs are those of the second
    // strategy. Its bought leg was refused for certain, and it may be sent again as it is.
    EXPECT_EQ(page.GetGrid().GetTickedOrders().size(), 2u) << "another strategy stays whole";
    trading.broker.ClearFaults();
}

TEST_F(StrategyPages, AtNightWhatIsHeldIsOrderedInItsAllDayContract)
{
    auto day = GetHeldId("FITXN*1.TF"), allDay = FindAllDayTwin(day);
    history.AddStrategy({ .Units = { { day, 2, 100 }, { Call(0), -1, 100 } } });
    TrackPage::history = &history;
    GXP_TFX_QUERYOI_REC position;
    std::tie(position.deal, position.side, position.qty) = std::tuple(GX_DEAL_FUTURES, GXP_SIDE_BUY, 2);
    position.symbol = CodeOf(day);
    for (auto [hours, symbol] : { std::pair(0, day), { 11, allDay }, { 10, day } }) { // at 10:00, 21:00 and 07:00
        // The quotes and the broker have a clock each, which have to be moved by the same hours.
        // The hours add up from round to round: 0, 11 and 21 after the start.
        Advance(hours * 3'600'000);
        trading.broker.SetTime(trading.broker.Now() + hours * 3'600'000);
        trading.SignOut();
        trading.SignIn(TestTrading::User);
        Press(host.Open<TrackPage>(), CViewStrategyTrack::SendOppositeButton);
        ASSERT_EQ(host.handed.size(), 2u);
        EXPECT_EQ(std::pair(host.handed[0].symbol, host.handed[1].symbol), std::pair(symbol, Call(0)));
        // The price is taken from the contract that is held, whichever of the two is ordered.
        EXPECT_EQ(host.handed[0].price, COrderUtil::GetFitPrice(HeldQuote(day).Get(), GX_BS_SELL)) << "as it counts";
        // Two records of 2 lots in the day contract become one leg of 4 in the contract that can
        // be traded at the time.
        auto legs = MakeLegs({ position, position });
        ASSERT_EQ(legs.size(), 1u);
        EXPECT_EQ(std::pair(legs[0].symbol, legs[0].GetQty()), std::pair(symbol, 4.));
    }
}

TEST_F(StrategyPages, ALegCostsWhatItsFillsDidUnlessTheUserKnowsBetter)
{
    auto add = [&](bool hasOwnPrice) {
        return history.AddStrategy(
            { .Units = {
                  { .ProdID = Call(0), .Price = 283, .Order = "opening", .Ordered = 10, .HasOwnPrice = hasOwnPrice },
                  { .ProdID = Call(1), .Price = 100, .Order = "waiting", .Ordered = -10 },
              } });
    };
    auto key = add(false), edited = add(true);
    // The amount is the sum of price times lots over all the fills so far, so the cost is amount /
    // filled: 1052 / 4 = 263 here and 2112 / 8 = 264 below. An order without fills keeps the price
    // that it was entered with, and a price of the user's own isn't touched.
    SentStrategies::Update(history, { { "opening", { .filled = 4, .amount = 4 * 263 } }, { "waiting", {} } });
    auto& units = history.FindStrategy(key)->Units;
    EXPECT_EQ(std::pair(units[0].Price, units[1].Price), std::pair(263., 100.));
    SentStrategies::Update(history, { { "opening", { .filled = 8, .amount = 8 * 264 } }, { "waiting", {} } });
    EXPECT_EQ(units[0].Price, 264);
    EXPECT_EQ(history.FindStrategy(edited)->Units[0].Price, 283);
}

TEST_F(StrategyPages, ComparesWhatIsHeldWithTheStrategiesOfItsAccount)
{
    auto held = TestDealing::MakeOrder("FITX*1.TF", GX_BS_BUY, 3);
    history.AddStrategy({ .Account = "A", .Units = { { CDealMgr::GetTfxNID("FITXN*1.TF"), 2, 100 } } });
    history.AddStrategy({ .Account = "B", .Units = { { Call(0), 1, 100 } } });
    auto positions = ComparePositions({ held }, "A", history);
    ASSERT_EQ(positions.size(), 1u);
    // The account holds 3 and its strategy has 2. The two names are of one held contract and share
    // a row; the leg of account B is left out.
    EXPECT_EQ(std::pair(positions[0].held, positions[0].tracked), std::pair(3, 2));
    // What a strategy has but the account doesn't hold gets a row as well.
    EXPECT_EQ(ComparePositions({}, "A", history)[0].order.symbol, GetHeldId(held.symbol));
}

TEST_F(StrategyPages, APieceOfOneOfTwoEqualLegsThatWasRefusedIsMissed)
{
    history.AddStrategy({ .Units = {
                              { .ProdID = Call(0), .Order = "first", .Ordered = 3, .Refused = 1 },
                              { .ProdID = Call(0), .Order = "twin", .Ordered = 3 },
                              { .ProdID = Call(1), .Order = "other", .Ordered = -3 },
                          } });
    // The first leg got 2 of its 3 lots, as one was refused; its twin and the sold leg got all 3.
    // It has to be judged by itself, although another leg of the same contract is full.
    auto changes
        = SentStrategies::Update(history, { { "first", { .filled = 2 } }, { "twin", { 3 } }, { "other", { 3 } } });
    EXPECT_EQ(changes.uneven.size(), 1u);
}

TEST_F(StrategyPages, AListThatLagsClosesNothingTwice)
{
    history.AddStrategy(
        { .Units = { { Call(0), 4, 100 }, { .ProdID = Call(0), .Order = "closing", .Ordered = -3, .Closes = true } } });
    // 4 - 2 leaves 2. The list that then says 0 is older and changes nothing, and the 2 that
    // follows isn't taken off a second time, which would leave 0.
    for (int filled : { 2, 0, 2 })
        SentStrategies::Update(history, { { "closing", { .filled = filled } } });
    EXPECT_EQ(history.GetStrategy(0)->Units[0].Vol, 2);
}

TEST_F(StrategyPages, WhatWasClosedOrHasEndedCountsUntilTheStrategyLeaves)
{
    constexpr auto Ended = "TXO18000A0.TF";
    history.Load(folder);
    auto key
        = history.AddStrategy({ .Units = {
                                    { Call(0), 4, 100 },
                                    { .ProdID = Call(0), .Price = 90, .Order = "sold", .Ordered = -3, .Closes = true },
                                    { .ProdID = Ended, .Vol = -2, .Price = 70, .PointValue = 50, .LastPrice = 60 },
                                } });
    auto getGain = [&] {
        // Each look goes through the file, so that it also shows that the numbers are stored.
        // Loading makes the records anew, which is why the strategy is looked up by its key every
        // time.
        EXPECT_TRUE(history.Save() && history.Load(folder));
        return MakeTrackedStrategy(*history.FindStrategy(key))->lastGain;
    };
    double held = (CStockMgr2::GetPriceNow(HeldQuote(Call(0)).Get()) - 100) * 50;
    // The leg that has ended brings (60 - 70) * -2 * 50 = 1000, from the last price that was noted
    // for it.
    EXPECT_EQ(getGain(), 4 * held + 1000);
    SentStrategies::Update(history, { { "sold", { .filled = 1, .amount = 120 } } });
    // One lot was sold at 120 after costing 100: (120 - 100) * 50 = 1000 is settled, and 3 lots
    // are still held.
    EXPECT_EQ(getGain(), 3 * held + 1000 + 1000);
    SentStrategies::Update(history, { { "sold", { .filled = 3, .amount = 120 + 2 * 95 } } });
    // The amount has grown by 2 * 95, so two more lots were sold at 95: (95 - 100) * 2 * 50 =
    // -500. One lot is left.
    EXPECT_EQ(getGain(), held + 1000 + 1000 - 500);
    // Without a last price the gain of the ended leg isn't known, and then neither is the sum. It
    // has to be shown as "--" and must not set off the alerts, although both are set to 1 below.
    history.FindStrategy(key)->Units.back().LastPrice = 0; // as in a file of before
    EXPECT_TRUE(std::isnan(getGain()));

    TrackPage::history = &history;
    history.FindStrategy(key)->Profit = history.FindStrategy(key)->Loss = 1;
    auto& track = host.Open<TrackPage>();
    KeepPicture(host, "unknown-profit");
    auto& row = *track.GetGrid().GetRecords()->GetAt(0);
    EXPECT_EQ(row.GetItem(CTrackDetailRec::Profit)->GetCaption(nullptr), "--");
    EXPECT_EQ(row.GetItem(CTrackDetailRec::Status)->GetCaption(nullptr), "");
    CString total;
    track.GetDlgItemText(CViewStrategyTrack::TotalText, total);
    EXPECT_EQ(total.Right(2), "--");
}

TEST_F(StrategyPages, WhatMayBeClosedAlreadyOpensNothing)
{
    CManagerWnd manager; // with the program's own history
    // One strategy has sold the contract and the other has bought it, so they cancel out in the
    // account. The order that closes the first one may find nothing there to close.
    auto key = StrategyMgr()->AddStrategy({ .Units = { { Call(0), -1, 100 } } });
    StrategyMgr()->AddStrategy({ .Units = { { Call(0), 1, 100 } } });
    auto closing = *MakeLeg(Call(0), GX_BS_BUY, 1, key);
    closing.offsetType = GX_OFFSET_CLOSE;
    closing.state |= ORDER_ENDSSTRATEGY;
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, { closing });
    setting.OrderOptions[WordOption] &= ~OptionNoConfirm;
    modal.AnswerNext(IDYES);
    // The first question is answered with Yes, but the order is then dropped at its confirmation.
    // The row must still be one that closes; what was agreed to holds for the order that goes out,
    // not for the leg.
    Answer(IDCANCEL, "closes-set-off");
    Press(page, CViewStrategyDeal::SendTickedButton);
    ASSERT_EQ(page.GetGrid().GetOrderRows().size(), 1u);
    EXPECT_EQ(page.GetGrid().GetOrderRows()[0]->Order().offsetType, GX_OFFSET_CLOSE);

    setting.OrderOptions[WordOption] |= OptionNoConfirm;
    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "*order*" });
    modal.AnswerNext(IDYES);
    Press(page, CViewStrategyDeal::SendTickedButton); // the broker may have got it
    EXPECT_EQ(page.GetGrid().GetOrderRows()[0]->Order().GetOutcome(), OrderOutcome::Unclear);
    EXPECT_EQ(page.GetGrid().GetOrderRows()[0]->Order().offsetType, GX_OFFSET_CLOSE) << "for when it hasn't";
    Give(page, { closing });
    modal.AnswerNext(IDNO);
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), 0);
    trading.broker.ClearFaults();
}

TEST_F(StrategyPages, AsksBeforeItClosesWhatStillOpens)
{
    CManagerWnd manager; // with the program's own history
    auto waiting = *MakeLeg(Call(1), GX_BS_SELL, 3, "waiting");
    waiting.SetAccount(*DealMgr()->GetDefaultAccount(GX_DEAL_OPTION));
    waiting.CID = GxPNewClientOrderID();
    waiting.timeInForce = GX_COND_ROD;
    // Five steps above its price this sale isn't filled. Its order number stands in the strategy
    // below, so that one leg is held while the other is still to come.
    waiting.price = PriceSteps(waiting, nullptr).Step(waiting.price, 5);
    ASSERT_TRUE(window.Send(waiting));
    List();
    auto key = StrategyMgr()->AddStrategy(
        { .Units = { { Call(0), 2, 100 }, { .ProdID = Call(1), .Order = waiting.CID, .Ordered = -3 } } });
    auto closing = *MakeLeg(Call(0), GX_BS_SELL, 2, key);
    closing.offsetType = GX_OFFSET_CLOSE;
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, { closing });
    Answer(IDNO, "still-opening");
    // Closing the held leg now could leave the sold one alone when it fills. The No sends nothing,
    // so the order that waits is the only one at the broker.
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), 1);
}

TEST_F(StrategyPages, OrdersTheLegsInAFileAndTellsOfThoseThatHaveEnded)
{
    constexpr int FileNameBox = 1152;
    auto legs = Spread();
    // The file holds a bought leg, one whose contract has ended and a sold one. The message tells
    // of the second; the two others are sent here although another broker's id was stored with
    // them.
    legs.push_back(legs[1]);
    legs[1].symbol = "TXO18000A0.TF";
    for (auto& leg : legs)
        leg.TSID = "another broker";
    auto path = folder + "/legs.xml";
    ASSERT_TRUE(SaveOrdersFile(path, StrategyOrders, legs));
    modal.OnNext([&](CWnd& dialog) {
        dialog.SetDlgItemText(FileNameBox, path);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    modal.AnswerNext(IDOK);
    auto& page = host.Open<CViewStrategyDeal>();
    Press(page, CViewTradeM::ImportButton);
    EXPECT_EQ(page.GetGrid().GetOrderRows().size(), 2u);
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), 2);
}

TEST_F(StrategyPages, AsksBeforeItOrdersPositionsAgain)
{
    auto& page = host.Open<CViewStrategyDeal>();
    auto legs = Spread();
    legs[0].state |= ORDER_HELD;
    Give(page, legs);
    modal.OnNext([](CWnd& question) {
        KeepPicture(question, "held");
        // Enter must not confirm this question. It is sent first, and the No that follows counts
        // only if the question is still open.
        question.SendMessage(WM_KEYDOWN, VK_RETURN);
        question.SendMessage(WM_COMMAND, IDNO);
    });
    Press(page, CViewStrategyDeal::SendTickedButton);
    ASSERT_EQ(CountOrders(), 1);
    EXPECT_EQ(LastOrder().side, "S");
    // Turned and turned back, the leg is the same position as before, so it has to be asked about
    // again. The same goes for a contract dialog that is confirmed without a change, and for doing
    // nothing.
    auto turnTwice = [&] {
        ChooseSide(page, GX_BS_SELL, 0);
        ChooseSide(page, GX_BS_BUY, 0);
    };
    auto confirmContract = [&] {
        constexpr int ChangeProductColumn = 4;
        modal.AnswerNext(IDOK); // unchanged
        ClickCell(page, ChangeProductColumn, 0);
    };
    for (auto& look : std::initializer_list<std::function<void()>> { [] { }, turnTwice, confirmContract }) {
        look();
        modal.AnswerNext(IDNO);
        Press(page, CViewStrategyDeal::SendTickedButton);
        ASSERT_EQ(CountOrders(), 1);
    }
    modal.AnswerNext(IDYES);
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), 2);
}

TEST_F(StrategyPages, SmallContractsDontBecomeAsManyLargeOnes)
{
    constexpr int ChangeProductColumn = 4, ProductId = 100, TableId = 102;
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, { *MakeLeg(CDealMgr::GetTfxNID("FIMTX*1.TF"), GX_BS_BUY, 20, "") });
    modal.OnNext([](CWnd& dialog) {
        // Takes the first product and the first contract in the table, as a user would by
        // clicking. The 20 lots of the small contract are not carried over: the leg starts with 1
        // of the large one.
        dynamic_cast<CChoiceBox&>(*dialog.GetDlgItem(ProductId)).onChoice(0);
        dynamic_cast<CFormTable&>(*dialog.GetDlgItem(TableId)).onPick(0, 0, false);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ClickCell(page, ChangeProductColumn, 0);
    auto& leg = page.GetGrid().GetOrderRows()[0]->Order();
    EXPECT_EQ(std::pair(leg.symbol, leg.GetQty()), std::pair(CDealMgr::GetTfxNID("FITX*1.TF"), 1.));
}

TEST_F(StrategyPages, APositionThatIsTurnedRoundIsClosedAndOpensNothing)
{
    FollowAnswers();
    auto& page = host.Open<CViewStrategyDeal>();
    page.EnableDeal(DealMgr()->GetActServiceTSID(), TRUE);
    // CheckDlgButton changes the box without telling the page; the command on the next line does
    // that. With the box ticked, the leg stays on the page after it was sent, which the second
    // half needs.
    page.CheckDlgButton(CViewTradeM::KeepBox, BST_CHECKED);
    Press(page, CViewTradeM::KeepBox);
    Press(page, CViewStrategyDeal::PositionsButton);
    ASSERT_TRUE(app.PumpUntil([&] { return page.GetGrid().GetOrderRows().size() == 2; }, 60'000));
    ClickCell(page, 0, 0); // the futures aren't meant
    // The option was sold, so buying it closes the position. The order has the offset for closing,
    // and as nothing is opened, the history gets no strategy.
    ChooseSide(page, GX_BS_BUY, 1);
    Press(page, CViewStrategyDeal::SendTickedButton);
    ASSERT_EQ(CountOrders(), 1);
    EXPECT_EQ(LastOrder().offset, "1");
    EXPECT_EQ(history.GetCount(), 0);
    ClickCell(page, 0, 1);
    modal.AnswerNext(IDOK); // that nothing is left to close
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(LastOrder().state, broker::State::RefusedByBroker);
}

TEST_F(StrategyPages, WhatIsConfirmedAfterThePageHasGoneIsDone)
{
    auto openWith = [&](std::vector<COrder> legs) -> CViewStrategyDeal& {
        auto& page = host.Open<CViewStrategyDeal>();
        Give(page, std::move(legs));
        // The callback runs after this lambda has returned, so it takes a copy of the pointer and
        // not the local reference. The page is gone before the question is answered.
        modal.OnNext([page = &page](CWnd& question) {
            page->DestroyWindow();
            question.SendMessage(WM_COMMAND, IDYES);
        });
        return page;
    };
    auto legs = Spread();
    legs[0].state |= ORDER_HELD;
    legs[1].price = PriceSteps(legs[1], nullptr).Step(legs[1].price, 5);
    auto& page = openWith(legs);
    // The sold leg asks for five steps more than the market gives, which raises a second question.
    // Its answer has to be used as well, though the window has been destroyed at the first.
    modal.AnswerNext(IDYES); // at the market's price
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), 2);
    Press(openWith(Spread()), CViewStrategyDeal::DeleteTickedButton);
    EXPECT_TRUE(host.Open<CViewStrategyDeal>().GetGrid().GetOrderRows().empty());
    EXPECT_TRUE(modal.IsDone());
}

TEST_F(StrategyPages, MarksAPriceThatTheMarketHasLeft)
{
    auto& page = host.Open<CViewStrategyDeal>();
    auto legs = Spread();
    double ask = legs[0].price;
    legs[0].price = PriceSteps(legs[0], nullptr).Step(ask, -5);
    Give(page, legs);
    KeepPicture(host, "missed");
    modal.OnNext([](CWnd& question) {
        KeepPicture(question, "missed-question");
        question.SendMessage(WM_COMMAND, IDCANCEL);
    });
    Press(page, CViewStrategyDeal::SendTickedButton);
    modal.AnswerNext(IDNO); // at these prices
    Answer(IDCANCEL, "missed-confirmation");
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), 0);
    modal.OnNext([&](CWnd& question) {
        // The market falls while the question is open. The Yes belongs to the price that was
        // shown, so the bought leg is ordered at the old ask and not at the newer, lower one. It
        // is the last order but one, because the sale follows it.
        while (GetPriceToOrder(legs[0]) >= ask)
            Advance(1000);
        question.SendMessage(WM_COMMAND, IDYES);
    });
    Press(page, CViewStrategyDeal::SendTickedButton);
    ASSERT_EQ(CountOrders(), 2);
    EXPECT_EQ(trading.broker.Orders()[trading.broker.Orders().size() - 2].price, broker::Decimal(ask)) << "as shown";
}

TEST_F(StrategyPages, WhoeverHasReadThatALegMissesTheMarketIsNotAskedAgainWhenAnotherFollows)
{
    auto& page = host.Open<CViewStrategyDeal>();
    std::vector legs { *MakeLeg(Call(0), GX_BS_BUY, 1, "a"), *MakeLeg(Call(1), GX_BS_BUY, 1, "a"),
        *MakeLeg(Call(2), GX_BS_SELL, 1, "a") };
    legs[0].price = PriceSteps(legs[0], nullptr).Step(legs[0].price, -5);
    OrderTicket::Store(legs[2], OrderTicket::PriceType, GX_PT_MARKET);
    Give(page, legs);
    modal.AnswerNext(IDNO); // at these prices
    modal.OnNext([&](CWnd& question) {
        KeepPicture(question, "missed-leg");
        auto& table = *question.GetDlgItem(CTableDialog::TableId);
        // Find returns 0 where the text begins with the words for the ask. One such text means
        // that one bought leg is marked as missing the market.
        EXPECT_EQ(std::ranges::count_if(
                      DrawnTexts(table), [](auto& drawn) { return CString(drawn.text).Find("賣價 ") == 0; }),
            1);
        // Meanwhile the market leaves the second leg too. The user has already chosen to send at
        // these prices, so all three legs go out; another question would find no answer here.
        while (DescribeMissedMarket(legs[1]).IsEmpty())
            Advance(1000);
        question.SendMessage(WM_COMMAND, IDOK);
    });
    Press(page, CViewStrategyDeal::SendTickedButton);
    EXPECT_EQ(CountOrders(), 3);
}

TEST_F(StrategyPages, ComparesLegsWithNoPriceOfYesterday)
{
    auto& page = host.Open<CViewStrategyDeal>();
    auto legs = Spread();
    legs[0].price = PriceSteps(legs[0], nullptr).Step(legs[0].price, -5);
    ExchAuthTable late;
    late.SetOthers("C");
    SetExchAuthTable(late);
    // With late quotes a price can't be compared with the market. The question has to say that and
    // warn of a leg alone, instead of judging by an old price.
    Give(page, legs);
    modal.OnNext([](CWnd& question) {
        KeepPicture(question, "unseen-legs");
        EXPECT_TRUE(ShowsText(question, "行情並非即時，無法確認各腳能否都成交，可能留下單腳部位"));
        question.SendMessage(WM_COMMAND, IDCANCEL);
    });
    Press(page, CViewStrategyDeal::SendTickedButton);
    // The table is shared by the whole program, so it is emptied again for the tests that follow.
    SetExchAuthTable({});
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(StrategyPages, TellsThatLegsMayPartAtTheOpening)
{
    std::vector atMarket { *MakeLeg(Call(0), GX_BS_BUY, 1, "a"),
        *MakeLeg(CDealMgr::GetTfxNID("FITX*1.TF"), GX_BS_SELL, 1, "a") }; // which has no night
    for (auto& leg : atMarket)
        OrderTicket::Store(leg, OrderTicket::PriceType, GX_PT_MARKET);
    // At 14:30 the day session is over and the evening one hasn't begun, so all the legs wait for
    // an opening. At 21:00 only the future does, while the option is being traded. In each case
    // the legs can be filled at different times, and the dialog has to say so.
    for (auto& [time, legs] : { std::pair(" 143000", Spread()), { " 143000", atMarket }, { " 210000", atMarket } }) {
        trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + time));
        List(); // two answers of the broker tell the time
        List();
        auto& page = host.Open<CViewStrategyDeal>();
        Give(page, legs);
        modal.OnNext([](CWnd& dialog) {
            EXPECT_TRUE(ShowsText(dialog, "預約的策略於開盤時各腳分別成交，可能留下單腳部位"));
            dialog.SendMessage(WM_COMMAND, IDCANCEL);
        });
        Press(page, CViewStrategyDeal::SendTickedButton);
        EXPECT_EQ(CountOrders(), 0) << time;
    }
}

TEST_F(StrategyPages, TakesOrdersAsTheyWereMade)
{
    auto& page = host.Open<CViewStrategyDeal>();
    Give(page, {}); // a strategy whose contracts have ended meanwhile
    auto order = Make(Call(0));
    order.price = 0;
    order.timeInForce = GX_COND_FOK;
    for (auto type : { GX_PT_MARKET, GX_PT_RANGEMARKET }) {
        order.priceType = type;
        Give(page, { order });
        auto taken = page.GetGrid().GetOrderRows().back()->Order();
        EXPECT_TRUE(taken.priceType == type && taken.timeInForce == GX_COND_FOK);
        // The order has the price 0 because its type stands for the market's price. The analysis
        // has to put in what the option costs, or it would count as a gift.
        EXPECT_NE(page.GetAnalysis().GetResult().stat.premium, 0) << "it isn't free";
    }
    modal.AnswerNext(IDOK);
    Give(page, { TestDealing::MakeCombination(5) });
    // The two rows are those of the two rounds above. The combination has added none, and the
    // message was answered.
    EXPECT_EQ(page.GetGrid().GetOrderRows().size(), 2u) << "never a leg without the other";
}

TEST_F(StrategyPages, TracksOwnStrategiesUntilTheirLastLegEnds)
{
    history.AddStrategy({ .Units = { { "TXO18000A0.TF", 1, 100 }, { Call(0), -1, 50 } } });
    history.AddStrategy({ .Units = { { "TXO18000A0.TF", 1, 100 } } });
    auto other = history.AddStrategy({ .Account = "other", .Units = { { Call(0), 1, 50 } } });
    TrackPage::history = &history;
    auto& track = host.Open<TrackPage>();
    // The first strategy still has a living leg and is shown. The second has none and is removed
    // from the history. The one of the other account isn't shown, but it isn't removed either.
    ASSERT_EQ(track.GetGrid().GetRecords()->GetCount(), 1);
    EXPECT_EQ(history.GetCount(), 2);
    EXPECT_TRUE(history.FindStrategy(other));
    track.EnableDeal("", FALSE);
    EXPECT_EQ(track.GetGrid().GetRecords()->GetCount(), 0);
}

TEST_F(StrategyPages, ProfitsAreMarkedAsOldWhileTheQuotesAreCutOff)
{
    history.AddStrategy({ .Units = { { Call(0), 1, 50 } } });
    TrackPage::history = &history;
    auto& track = host.Open<TrackPage>();
    auto& row = *track.GetGrid().GetRecords()->GetAt(0);
    for (bool areLive : { false, true }) {
        SetQuotesLive(areLive);
        int code = areLive ? ConnPush : ConnPushLost;
        // The notice carries the address of the code. The row found above is changed in place, so
        // the same reference shows the mark come and go with the connection.
        track.SendMessage(WM_RW_NOTIFY, RWS_SystemStatus, reinterpret_cast<LPARAM>(&code));
        CString total;
        track.GetDlgItemText(CViewStrategyTrack::TotalText, total);
        for (auto& text : { row.GetItem(CTrackDetailRec::Price)->GetCaption(),
                 row.GetItem(CTrackDetailRec::Profit)->GetCaption(nullptr), total })
            EXPECT_EQ(text.Right(1) == "?", !areLive) << text;
    }
}

TEST_F(StrategyPages, AProfitThatGrowsLongerHasAWiderColumn)
{
    // So many lots that one point is worth 100,000 * 50 = 5,000,000. The first move of the price
    // makes the text grow from one character to at least seven.
    constexpr int Volume = 100'000;
    auto price = CStockMgr2::GetPriceNow(HeldQuote(Call(0)).Get());
    history.AddStrategy({ .Units = { { Call(0), Volume, price } } });
    TrackPage::history = &history;
    auto& track = host.Open<TrackPage>();
    auto& profit = *track.GetGrid().GetRecords()->GetAt(0)->GetItem(CTrackDetailRec::Profit);
    auto& column = *track.GetGrid().GetColumns()->Find(CTrackDetailRec::Profit);
    ASSERT_EQ(profit.GetCaption(nullptr), "0");
    int before = column.GetWidth();
    for (int second = 0; second < 600 && profit.GetCaption(nullptr) == "0"; ++second) {
        Advance(1000);
        RwTick trade { .sets = { market::SetTrades } };
        // One character less than the array, which leaves room for the zero at the end.
        Call(0).Std().copy(trade.id, sizeof trade.id - 1);
        GetTradeHub()->Notify({ RWS_SymbolTick, &trade });
    }
    EXPECT_GE(profit.GetCaption(nullptr).GetLength(), 7);
    EXPECT_GT(column.GetWidth(), before);
}

TEST_F(StrategyPages, WhatIsNotTickedStaysSoWhileClientsComeAndGo)
{
    constexpr auto Guest = "K200000004";
    trading.SignIn(Guest);
    DealMgr()->UpdateAccount();
    for (auto* account : { TestTrading::FuturesAccount, "9801-0000074" })
        history.AddStrategy({ .Account = account, .Units = { { Call(0), 1, 50 } } });
    TrackPage::history = &history;
    auto& track = host.Open<TrackPage>();
    auto isTicked
        = [&](int row) { return static_cast<CTrackDetailRec*>(track.GetGrid().GetRecords()->GetAt(row))->IsTicked(); };
    ASSERT_EQ(track.GetGrid().GetRecords()->GetCount(), 2);
    // The guest's row leaves the grid with his login and is made anew when he returns. That it was
    // not ticked has to be remembered while there is no row for it, or it would be sent along
    // unnoticed the next time.
    track.GetGrid().CheckAllItems(FALSE, CTrackDetailRec::Tick);
    for (int shown : { 1, 2 }) {
        if (shown == 1)
            GxPLogout(trading.service, Guest);
        else
            trading.SignIn(Guest);
        DealMgr()->UpdateAccount();
        track.EnableDeal(DealMgr()->GetActServiceTSID(), TRUE);
        ASSERT_EQ(track.GetGrid().GetRecords()->GetCount(), shown);
        for (int row = 0; row < shown; ++row)
            EXPECT_FALSE(isTicked(row)) << row;
    }
}

TEST_F(StrategyPages, ShowsNoPositionsOfAnotherAccountWhenTheBrokerFails)
{
    trading.SignIn("K200000004");
    DealMgr()->UpdateAccount("");
    TrackPage::history = &history;
    auto& track = host.Open<TrackPage>();
    auto& rows = *track.GetTotals().GetGrid().GetRecords();
    ASSERT_TRUE(track.SelectAccount(TestTrading::FuturesAccount));
    ASSERT_TRUE(app.PumpUntil([&] { return rows.GetCount() > 0; }, 60'000));
    // With -1 the fault stays for all the requests that follow. The rows of the first account have
    // to go as soon as the other is selected, and must not come back with the error.
    trading.broker.SetFault({ .kind = broker::FaultKind::Error, .value = "9999", .page = "ef*", .hits = -1 });
    ASSERT_TRUE(track.SelectAccount("9801-0000074"));
    EXPECT_EQ(rows.GetCount(), 0);
    ASSERT_TRUE(app.PumpUntil([] { return FindUnasked(); }, 60'000));
    EXPECT_EQ(rows.GetCount(), 0);
}

TEST_F(StrategyPages, TheComparisonSaysWhenItIsOldAndAsksUntilItIsNot)
{
    TrackPage::history = &history;
    auto& track = host.Open<TrackPage>();
    auto& held = track.GetTotals().GetGrid();
    // Buys one lot and returns how many rows the comparison should have then. That holds only for
    // a contract that isn't held yet, which is why each call takes another strike. Without isTold
    // the page gets no notice of the fill.
    auto buy = [&](const CString& symbol, bool isTold = true) {
        int before = held.GetRecords()->GetCount();
        auto order = Make(symbol);
        order.price = PriceSteps(order, nullptr).Step(order.price, 8); // so that it fills
        EXPECT_TRUE(window.Send(order));
        trading.broker.Advance(2000);
        GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDER, .tsid = DealMgr()->GetActServiceTSID() };
        notice.hasFill = true;
        if (isTold)
            track.SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
        return before + 1;
    };
    ASSERT_TRUE(app.PumpUntil([&] { return held.GetRecords()->GetCount() > 0; }, 60'000));
    trading.broker.SetFault({ .kind = broker::FaultKind::Error, .value = "9999", .page = "efPosition", .hits = 2 });
    int count = buy(Call(3));
    ASSERT_TRUE(app.PumpUntil([&] { return !held.GetTrouble().IsEmpty(); }, 60'000));
    KeepPicture(host, "old");
    // The request has failed. The rows from before stay, marked as old, and the new contract isn't
    // among them yet. After two failures the page gets its answer without anyone pressing a
    // button.
    EXPECT_EQ(held.GetRecords()->GetCount(), count - 1);
    ASSERT_TRUE(app.PumpUntil([&] { return held.GetTrouble().IsEmpty(); }, 60'000));
    EXPECT_EQ(held.GetRecords()->GetCount(), count);

    host.ShowWindow(SW_HIDE); // as another workspace does
    count = buy(Call(5));
    // Told while it is hidden, the page has to make up for it when it is shown again.
    app.Pump();
    host.ShowWindow(SW_SHOW);
    ASSERT_TRUE(app.PumpUntil([&] { return held.GetRecords()->GetCount() == count; }, 60'000));

    count = buy(Call(4), false);
    track.SendMessage(WM_COMMAND, CViewStrategyTrack::RefreshButton);
    // This time the request is already on its way when the page is hidden, and nothing else tells
    // of the fill. The answer must not be lost.
    track.ShowWindow(SW_HIDE); // before the answer
    app.Pump();
    track.ShowWindow(SW_SHOW);
    EXPECT_TRUE(app.PumpUntil([&] { return held.GetRecords()->GetCount() == count; }, 60'000));
}

TEST_F(StrategiesOfClients, LegsOfSeveralClientsStayTheirsAndTheOnesNotShownAreTold)
{
    auto& page = host.Open<CViewStrategyDeal>();
    std::vector<COrder> closing;
    for (auto& account : { own, other }) { // as all tracked strategies come, turned round
        for (auto& leg : Spread()) {
            leg.account = account.id;
            leg.state |= ORDER_ENDSSTRATEGY;
            closing.push_back(leg);
        }
    }
    modal.AnswerNext(IDOK);
    Give(page, closing);
    for (auto& account : { own, other, own }) {
        TurnTo(page, account);
        EXPECT_EQ(page.GetGrid().GetOrderRows().size(), 2u);
        for (auto* row : page.GetGrid().GetOrderRows())
            EXPECT_EQ(row->Order().account, account.id);
    }
    modal.AnswerNext(IDYES);
    Press(page, CViewStrategyDeal::DeleteTickedButton);
    // The legs of the other client are still there, but each of them closes something in his
    // account. Turning back and forth must not bring them to the own one, which is empty now.
    TurnTo(page, other);
    TurnTo(page, own);
    EXPECT_TRUE(page.GetGrid().GetOrderRows().empty()) << "they end what the other client holds";
}

TEST_F(StrategyPages, ALegThatIsKeptAndSentAgainIsAnotherStrategy)
{
    FollowAnswers();
    auto* page = &host.Open<CViewStrategyDeal>();
    page->CheckDlgButton(CViewTradeM::KeepBox, BST_CHECKED);
    Press(*page, CViewTradeM::KeepBox);
    Give(*page, Spread());
    for (int time = 1; time <= 3; ++time) {
        Press(*page, CViewStrategyDeal::TickAllButton);
        trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "e*order*" });
        // While the broker keeps the orders waiting, the page is replaced by a new one. The
        // pointer is set to it, so the next round presses there. The kept legs must count as a new
        // strategy each time: three records with two units each, and 3 * 2 = 6 orders.
        Later turn(1, [&] { // to another page and back
            trading.broker.ClearFaults();
            page = &host.Open<CViewStrategyDeal>();
        });
        Press(*page, CViewStrategyDeal::SendTickedButton);
        ASSERT_EQ(history.GetCount(), time);
    }
    EXPECT_EQ(CountOrders(), 6);
    EXPECT_EQ(history.GetStrategy(2)->Units.size(), 2u);
}

TEST_F(StrategyPages, MovesAllStrikesOrNone)
{
    auto& page = host.Open<CViewStrategyDeal>();
    auto symbols = [&] {
        std::vector<CString> shown;
        for (auto* row : page.GetGrid().GetOrderRows())
            shown.push_back(row->Order().symbol);
        return shown;
    };
    auto& month = CStockMgr2::arrOption.LookupFromTargetID("TXO00.TF")->months.front();
    // The last but one entry is the call of the highest strike, from which no step up is possible.
    CString last = month.contracts[month.contracts.size() - 2].symbol;
    auto legs = Spread();
    legs.push_back(legs[0]);
    legs[2].state |= ORDER_HELD;
    legs.push_back(legs[1]);
    legs[3].state |= ORDER_ENDSSTRATEGY;
    legs.push_back(legs[2]);
    Give(page, legs);
    ChooseSide(page, GX_BS_SELL, 4); // to close it
    Press(page, CViewStrategyDeal::StrikeUpButton);
    // Two of the five legs move: those that open something. The three that are held or that end a
    // strategy stay at their strikes, since another contract couldn't close what is there.
    EXPECT_EQ(symbols(), std::vector({ Call(1), Call(2), Call(0), Call(1), Call(0) }));
    Give(page, { *MakeLeg(last, GX_BS_BUY, 1, "") });
    Press(page, CViewStrategyDeal::StrikeUpButton);
    // The leg at the highest strike can't move and stands alone, so nothing changes.
    EXPECT_EQ(symbols(), std::vector({ Call(1), Call(2), Call(0), Call(1), Call(0), last }));
    EXPECT_EQ(page.GetAnalysis().GetLegs().size(), 1u); // what comes from elsewhere stands alone
}

TEST_F(StrategyPages, EditsWhatAStrategyHasCost)
{
    CStrategyUnit closing { .ProdID = Call(0), .Order = "waits", .Ordered = -2, .Closes = true };
    CStrategyRecord record { .Units = { { Call(0), 2, 100 }, closing, { Call(1), -2, 50 } } };
    CStrategyRecordEditSetting dialog(record, &window);
    modal.OnNext([&](CWnd& shown) {
        auto& grid = dialog.GetGrid();
        auto enter = [&](int column, const char* text) {
            // Row 1 of the grid is Units[2]: the closing order between the two legs isn't listed.
            // So the price 60 and the volume 1 have to come back in Units[2], with Units[1] left
            // as it was. A price below 0 isn't taken.
            grid.EditItem(grid.GetRows()->GetAt(1), grid.GetColumns()->Find(column));
            grid.GetEditor()->GetWindow()->SetWindowText(text);
            return grid.GetEditor()->Commit();
        };
        EXPECT_FALSE(enter(1, "-60"));
        EXPECT_TRUE(enter(1, "60") && enter(2, "1"));
        shown.SetDlgItemText(1121, "5000");
        KeepPicture(shown, "edit");
        shown.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.GetRecord().Profit, 5000);
    EXPECT_EQ(dialog.GetRecord().Units[1].Vol, 0) << "which is no leg";
    EXPECT_EQ(dialog.GetRecord().Units[2].Vol, 1);
    EXPECT_EQ(dialog.GetRecord().Units[2].Price, 60);
    EXPECT_EQ(dialog.GetRecord().Units[0].Vol, 2);
}

TEST_F(StrategyPages, AnAlertIsSetThoughAnOrderJoinsTheStrategyOrThePageGoesMeanwhile)
{
    auto key = history.AddStrategy({ .Units = { { Call(0), 2, 100 } } });
    TrackPage::history = &history;
    for (int loss : { 3000, 4000 }) {
        auto& page = host.Open<TrackPage>();
        ASSERT_GT(page.GetGrid().GetRows()->GetCount(), 0);
        modal.OnNext([&](CWnd& dialog) {
            // The dialog works on what it was given at its start. The first time an order joins
            // the strategy meanwhile, the second time the page is destroyed. Both times the alert
            // has to reach the record in the history, and the unit that joined has to be there
            // still: 1 + 1 = 2.
            if (loss == 3000)
                history.FindStrategy(key)->Units.push_back({ .ProdID = Call(0), .Order = "closing", .Closes = true });
            else
                page.DestroyWindow();
            dialog.SetDlgItemText(1122, CString(FormatText("%d", loss)));
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        PressInFirstRow(page, RowEdit);
        EXPECT_EQ(history.FindStrategy(key)->Loss, loss);
    }
    EXPECT_EQ(history.FindStrategy(key)->Units.size(), 2u);
}

TEST_F(StrategyPages, WhatIsEnteredForALegIsNotForTheOneThatTakesItsPlaceMeanwhile)
{
    auto key = history.AddStrategy({ .Units = { { Call(0), 2, 100 }, { Call(1), -3, 50 } } });
    TrackPage::history = &history;
    auto& page = host.Open<TrackPage>();
    modal.OnNext([&](CWnd& shown) {
        auto& grid = dynamic_cast<CStrategyRecordEditSetting&>(shown).GetGrid();
        grid.EditItem(grid.GetRows()->GetAt(0), grid.GetColumns()->Find(2));
        grid.GetEditor()->GetWindow()->SetWindowText("1");
        auto& units = history.FindStrategy(key)->Units;
        // The user has set the first leg, Call(0), to 1. When he confirms, Call(1) stands in its
        // place. Stored by place, the 1 would go to the wrong leg; it has to stay at -3.
        units.erase(units.begin()); // it is closed, and the order for the other one is accepted
        units.push_back({ .ProdID = Call(1), .Order = "closing", .Ordered = 3, .Closes = true });
        shown.SendMessage(WM_COMMAND, IDOK);
    });
    PressInFirstRow(page, RowEdit);
    EXPECT_EQ(history.FindStrategy(key)->Units.front().Vol, -3);
}

TEST_F(StrategyPages, JudgesAProfitByItsAlerts)
{
    // A colour begins at 80% of an alert: 800 of 1000 has one, 799 has none. At the full amount it
    // becomes strong and the alert counts as reached. An alert of 0 is none, losses are compared
    // by their size, and an unknown profit reaches nothing.
    struct {
        double profit, profitPoint, lossPoint;
        COLORREF back;
        bool isReached;
    } cases[] = {
        { 800, 1000, 0, RGB(254, 194, 194), false },
        { 1000, 1000, 0, RGB(255, 0, 0), true },
        { 799, 1000, 0, CLR_DEFAULT, false },
        { -450, 0, 500, RGB(187, 255, 187), false },
        { -500, 1000, 500, RGB(0, 128, 0), true }, // the other alert doesn't hide it
        { -500, 0, 0, CLR_DEFAULT, false },
        { NAN, 1000, 500, CLR_DEFAULT, false },
    };
    for (auto& c : cases) {
        auto alert = JudgeProfit(c.profit, c.profitPoint, c.lossPoint);
        EXPECT_EQ(alert.back, c.back) << c.profit;
        EXPECT_EQ(alert.isReached, c.isReached) << c.profit;
    }
}

TEST(CurvePlot, FindsWhatItHasDrawn)
{
    CurvePlot plot { { 100, 10, 500, 210 }, 2000, 50 };
    // The area is 200 pixels high and holds 50 to -50, so 0 lies in the middle at 10 + 100 = 110
    // and a unit takes 2 pixels: -25 is at 110 + 50 = 160.
    EXPECT_EQ(plot.GetZeroY(), 110);
    EXPECT_EQ(plot.YOf(50), 10);
    EXPECT_EQ(plot.YOf(-25), 160);
    EXPECT_EQ(plot.ValueAt(160), -25);
    EXPECT_EQ(plot.PointAt(plot.XOf(1500)), 1500);
    EXPECT_EQ(plot.GetValueLines(12).size(), 6u); // twelve steps, half of them below 0
    // The plot ends at 8930 + 2000 = 10930, so 10600 is the last line; the next would be 11000.
    EXPECT_EQ(plot.GetPriceLines(8930, 50), (std::vector { 9000, 9400, 9800, 10200, 10600 }));
}

TEST_F(StrategyPages, TracksAnUnclearLegOnceItIsSettled)
{
    auto legs = Spread();
    COrderArray answered;
    // The list refers to the legs and doesn't copy them, so the order numbers and results that are
    // set below are seen by each Add.
    ListOrders(legs, answered);
    legs[0].CID = "first";
    legs[1].CID = "second";
    legs[0].result.Accept();
    legs[1].result.SetUnclear();
    ASSERT_TRUE(sent.Add(history, answered));
    EXPECT_EQ(history.GetStrategy(0)->Units.size(), 1u);
    answered.RemoveAt(0);
    // Still unclear, the second leg adds nothing. Once it is accepted it joins the first one's
    // strategy through their common tag, and told again it changes nothing.
    EXPECT_FALSE(sent.Add(history, answered));
    legs[1].result.Accept();
    EXPECT_TRUE(sent.Add(history, answered));
    EXPECT_FALSE(sent.Add(history, answered)); // when a refused part of it turns up after all
    ASSERT_EQ(history.GetCount(), 1);
    EXPECT_EQ(history.GetStrategy(0)->Units.size(), 2u);
}
