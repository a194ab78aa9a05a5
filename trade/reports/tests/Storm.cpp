/*
 * Plays a random session of orders, changes and fills, then checks that the broker's books, the
 * program's lists, the grids and the answers given to the user agree. Each step draws one kind of
 * work, and every hundredth step is followed by a new login. Answers are counted as they come,
 * because an unclear one leaves open what the broker did, so the books are held against a range
 * and not one number. CalmDown has to run before the comparisons, as requests may still be on
 * their way until then.
 */
#include "libs/orders/TradeCenter.h"
#include "libs/orders/UnclearOrders.h"
#include "platform/testing/clock.h"
#include "platform/win/modal.h"
#include "trade/reports/tests/ReportDesk.h"

#include <random>

// Orders, changes and cancellations of all markets, against a broker whose network, answers, lists and reports fail at
// random. STORM_ORDERS=10000 STORM_SEED=5 in the environment make a long one.
namespace {

using broker::FaultKind;

// A variable that is set but holds no number gives 0, not the usual value.
int NumberFromEnvironment(const char* name, int usual)
{
    auto* text = getenv(name);
    return text ? atoi(text) : usual;
}

// How often the user was told what became of his changes of one kind to one order.
struct ToldChanges {
    int accepted = 0, unclear = 0;
    int nameless = 0; // refusals that name no order: a lost one may come for the next request, which was done
};

// Closes dialogs while the clock stands, when no timer of the test's user runs.
class DialogCloser : public CWnd {
public:
    DialogCloser()
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        // Starts a chain: the handler posts the same message again each time, until the window is
        // destroyed.
        PostMessage(WM_USER);
    }
    ~DialogCloser() override { DestroyWindow(); }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_USER)
            return CWnd::WindowProc(message, wParam, lParam);
        // The last dialog in the list goes first, since one dialog may have opened another.
        if (!GetModalWindows().empty())
            EndModal(GetModalWindows().back(), IDCANCEL);
        // Without a pause the chain would keep a processor busy.
        usleep(1000);
        return PostMessage(WM_USER);
    }
};

struct OrderStorm : testing::Test, ReportDesk {
    // The storm buys without looking at what is left, so the accounts get a thousand times the
    // usual cash.
    OrderStorm()
        : ReportDesk(1000)
    {
    }

    void Rage()
    {
        // Given as the number of hits, it sets no limit, so these faults last until ClearFaults.
        // The last value of each fault is its chance: 0.02 is one in fifty.
        constexpr auto Always = -1;
        auto& broker = trading.broker;
        for (auto kind : { FaultKind::Lost, FaultKind::Refuse, FaultKind::Cut, FaultKind::BadXml, FaultKind::Status,
                 FaultKind::RowError, FaultKind::Repeat, FaultKind::Busy, FaultKind::Mute, FaultKind::WrongKey,
                 FaultKind::Separators })
            broker.SetFault({ kind, kind == FaultKind::Status ? "502" : "1", "e*order", "", 0, Always, 0.02 });
        broker.SetFault({ FaultKind::Repeat, "0", "e*order", "", 0, Always, 0.02 });
        // Together they make an answer that nobody can tell from the right one.
        broker.SetFault({ FaultKind::NoIds, "", "e*order", TestTrading::StockAccount, 0, Always, 0.02 });
        // These accounts are the ones that NoIds above leaves out. A new fault that mixes up
        // answers must keep to this division.
        for (auto* account : { TestTrading::FuturesAccount, TestTrading::OverseasAccount }) {
            broker.SetFault({ FaultKind::Swap, "", "e*order", account, 0, Always, 0.05 });
            for (auto* isRefused : { "0", "1" })
                broker.SetFault({ FaultKind::Foreign, isRefused, "e*order", account, 0, Always, 0.02 });
        }
        for (auto kind : { FaultKind::Late, FaultKind::Slow })
            broker.SetFault({ kind, "300", "e*order", "", 0, Always, 0.01 });
        // Lists fail more often than orders do, at 0.05 against 0.02.
        for (auto kind : { FaultKind::NoRows, FaultKind::NoIds, FaultKind::Stale, FaultKind::Lost, FaultKind::BadXml })
            broker.SetFault({ kind, "500", "e*Query*", "", 0, Always, 0.05 });
        for (auto kind :
            { FaultKind::LostLine, FaultKind::DupFill, FaultKind::Reorder, FaultKind::CutReport, FaultKind::OddReport })
            broker.SetFault({ kind, "", "*", "", 0, Always, 0.03 });
    }

    // Gives 0 to count - 1. The count must not be 0, so whoever draws from the working orders
    // needs at least one.
    int Draw(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }

    COrder MakeAny()
    {
        // Ten equal chances, of which 9 falls to the default. The quantities begin at 1 + 0, so
        // none is empty: the Hong Kong order, for example, has 200, 400, 600 or 800.
        switch (Draw(10)) {
        case 0:
            return Resting("2317.TW", 1 + Draw(5));
        case 1:
            return Resting(TestDealing::EmergingStock(), 1 + Draw(3));
        case 2:
            return Resting("FIMTX*1.TF", 1 + Draw(4));
        case 3:
            return Resting(TestDealing::Call(18), 1 + Draw(4));
        case 4:
            return TestDealing::MakeCombination(Draw(6));
        case 5:
            return TestDealing::MakeSpread(Draw(2) ? GX_BS_BUY : GX_BS_SELL);
        case 6:
            return Resting("0700.HK", 200 * (1 + Draw(4)));
        case 7:
            return Resting("AAPL.US", 0.01 * (1 + Draw(9)));
        case 8: {
            auto order = Resting("2317.TW", 1 + Draw(3));
            order.orderType = GX_OT_MARGIN;
            return order;
        }
        default:
            return Resting("2888.TW", 1 + Draw(30), GX_BS_BUY, GX_TT_INTRADAYODD);
        }
    }

    void SendSome()
    {
        // One batch in three is a single order, the others have 1 to 20.
        std::vector<COrder> batch(Draw(3) ? 1 + static_cast<std::size_t>(Draw(20)) : 1);
        for (auto& order : batch) {
            order = MakeAny();
            // The counter also rises with each change, so no two orders get the same tag.
            order.tag = std::to_string(++count);
        }
        window.Send(batch);
        for (auto& order : batch) {
            // An order with an unclear outcome stays out, as a change has to name an order that
            // the broker knows.
            if (order.GetOutcome() == OrderOutcome::Accepted && !order.OID.IsEmpty())
                working.push_back(order);
        }
    }

    void ChangeOne()
    {
        // A reference, because an accepted reduction is written back below. Cancelled orders stay
        // in the list and may be drawn again, so the broker also gets changes that come too late.
        auto& order = working[static_cast<std::size_t>(Draw(static_cast<int>(working.size())))];
        auto action = std::array { AUTH_CANCEL, AUTH_CHANGEQTY, AUTH_CHANGEPRICE }[static_cast<std::size_t>(Draw(3))];
        auto change = order;
        // One unit less: 3000 shares in units of 1000 become 2000. A single unit would become 0,
        // and is cancelled instead.
        change.newQty = order.GetQty() - order.GetVolUnit();
        if (action == AUTH_CHANGEPRICE)
            change.price = PriceSteps(order, nullptr).Step(order.price, -1);
        // The action is settled before the counts are looked up, so that an answer is counted
        // under what was really sent.
        if (order.market == GX_DEAL_OVERSEAS || (action == AUTH_CHANGEQTY && change.newQty <= 0))
            action = AUTH_CANCEL;
        ++count;
        window.Send(change, action);
        auto& told = changes[{ order.OID.Std(), action }];
        told.accepted += change.GetOutcome() == OrderOutcome::Accepted;
        told.unclear += change.GetOutcome() == OrderOutcome::Unclear;
        told.nameless += change.GetOutcome() == OrderOutcome::Refused && change.result.GetErrorCode() == "E031";
        // Keeps the next reduction going down from here. The price is not written back, so
        // repeated price changes of an order ask for the same price.
        if (change.GetOutcome() == OrderOutcome::Accepted && action == AUTH_CHANGEQTY)
            order.SetQty(change.newQty);
    }

    void FillOne()
    {
        auto& order = working[static_cast<std::size_t>(Draw(static_cast<int>(working.size())))];
        // The fill below takes one symbol and one price, which does not describe an order with two
        // legs.
        if (order.HasTwoLegs())
            return;
        trading.Fill(CodeOf(order.symbol).Std(), order.price);
        trading.broker.ClearPrices();
    }

    void LogInAgain()
    {
        trading.SignOut();
        // A login can fail under the faults, so it is repeated until one succeeds.
        while (!trading.SignIn(TestTrading::User)) { }
        DealMgr()->UpdateAccount();
    }

    // Until the broker can't get any of the requests that are still on their way, and the user has been told all.
    void CalmDown()
    {
        // The faults go first, or the requests made below could be lost as well.
        trading.broker.ClearFaults();
        TestClock clock(CTime::GetCurrentTime().GetTime());
        clock.Advance(app, UnclearOrders::LongestTravelMs + 1000, 30'000);
        // A stock, a future and an overseas order show that normal orders are accepted again.
        for (auto witness : { Resting("2317.TW"), Resting("FIMTX*1.TF"), Resting("AAPL.US", 0.01) }) {
            DialogCloser closer;
            window.Send(witness);
            EXPECT_EQ(witness.GetOutcome(), OrderOutcome::Accepted)
                << witness.symbol << " " << witness.result.GetText();
        }
        auto isUnclear = [](auto& one) { return one.second.GetOutcome() == OrderOutcome::Unclear; };
        // Waits for at most 120 seconds. TakeWords runs on each turn, because a late notice may
        // replace an unclear word by a final one.
        for (auto start = time(nullptr);
            time(nullptr) - start < PatienceMs / 1000 && std::ranges::any_of(TakeWords(), isUnclear);) {
            clock.Advance(app, 200, 200);
            usleep(1000);
        }
        EXPECT_EQ(std::ranges::count_if(told, isUnclear), 0);
    }

    const std::map<std::string, COrder>& TakeWords()
    {
        // Taking the notices out keeps them from being read twice. They are stored in the order of
        // their arrival, so a later word about an order replaces an earlier one.
        for (auto& notice : std::exchange(window.notices, {}))
            told[notice.CID.Std()] = notice;
        return told;
    }

    void CompareWords()
    {
        std::map<std::string, const broker::Order*> books;
        // Kept in a variable because the map points into it.
        auto all = trading.broker.Orders();
        for (auto& order : all) {
            // An order that was sent again after a lost answer must not be booked a second time
            // under the same name.
            EXPECT_TRUE(order.clientId.empty() || books.emplace(order.clientId, &order).second)
                << "twice: " << order.clientId;
            // With two quantity changes accepted and one unclear, the books may show two or three.
            // With two cancellations accepted they need show only one.
            auto count = [&](AUTH_OPTION action, int event) {
                auto happened = std::ranges::count(order.events, event, &broker::Event::action);
                // An order that was never changed gets a new entry of zeros, so a change in the
                // books that nobody asked for is noticed.
                auto& word = changes[{ order.id, action }];
                // An earlier answer that comes again tells the truth when nothing can have changed since.
                int least = action == AUTH_CHANGEQTY ? word.accepted : std::min(word.accepted, 1);
                int byExchange = action == AUTH_CANCEL && order.condition != 'R'; // unless it was filled at once
                EXPECT_TRUE(least <= happened && happened <= word.accepted + word.unclear + word.nameless + byExchange)
                    << order.id << " " << order.symbol << " was changed " << happened << " times by " << action
                    << ", told " << word.accepted << " and " << word.unclear;
            };
            count(AUTH_CANCEL, 4);
            count(AUTH_CHANGEQTY, 3);
            count(AUTH_CHANGEPRICE, 6);
        }
        // The loop above began with the books; this one begins with what the user was told. An
        // order that is missing and one that was refused count alike: neither may have been called
        // accepted.
        for (auto& [cid, order] : told) {
            auto found = books.find(cid);
            bool isTaken = found != books.end() && !found->second->IsRefused();
            EXPECT_EQ(order.GetOutcome() == OrderOutcome::Accepted, isTaken)
                << cid << " " << order.symbol << ": " << order.result.GetStatusText() << " " << order.result.GetText();
            if (isTaken && order.GetOutcome() == OrderOutcome::Accepted) {
                EXPECT_EQ(order.orderNo, found->second->number) << cid;
                EXPECT_EQ(order.OID, found->second->id) << cid;
            }
        }
    }

    // Looks at the trade centre's own data, which spans the accounts, while the grids show one
    // account at a time. Gives the first difference, or an empty text.
    std::string CompareLists()
    {
        std::map<std::string, COrder> listed;
        for (auto& order : DealMgr()->GetTradeCenter()->GetQueryData(GX_DEAL_NONE, CTradeCenter::Orders, "", ""))
            listed[order.OID.Std()] = order;
        for (auto& order : trading.broker.Orders()) {
            if (!listed.contains(order.id))
                return order.id + " is missing";
            if (auto difference = Compare(order, listed[order.id]); !difference.empty())
                return difference;
        }
        return {};
    }

    // The sender of the storm's orders; TakeWords empties its notices.
    DeskWnd window;
    ModalUser modal;
    std::mt19937 random { static_cast<unsigned>(NumberFromEnvironment("STORM_SEED", 33)) };
    int count = 0;
    // Accepted orders with their last accepted quantity, to draw changes and fills from.
    std::vector<COrder> working;
    std::map<std::string, COrder> told; // the last word about each order, by the name that we gave it
    std::map<std::pair<std::string, AUTH_OPTION>, ToldChanges> changes;
};

}

TEST_F(OrderStorm, LeavesTheBooksTheListsAndWhatTheUserWasToldTheSame)
{
    Rage();
    // Orders and changes count towards the wanted number, fills don't. The last batch may go
    // beyond it.
    for (int step = 0, wanted = NumberFromEnvironment("STORM_ORDERS", 300); count < wanted; ++step) {
        // Of twenty draws six send, thirteen change and one fills. While nothing is working, any
        // draw sends.
        int what = Draw(20);
        if (what < 6 || working.empty())
            SendSome();
        else if (what < 19)
            ChangeOne();
        else
            FillOne();
        if (step % 100 == 99)
            LogInAgain();
        TakeWords();
    }
    // These three guard the storm itself: a run with hardly any faults, accepted orders or fills
    // would pass without proving much. With a count of 300, more than 100 orders must have been
    // taken.
    EXPECT_GT(trading.broker.FaultHits(), 50);
    EXPECT_GT(
        std::ranges::count_if(trading.broker.Orders(), [](auto& order) { return !order.IsRefused(); }), count / 3);
    EXPECT_GT(trading.broker.Fills().size(), 0u);
    CalmDown();
    CompareWords();
    // The lists may still be catching up, so they get time to agree. The text is built anew when
    // the wait has failed.
    EXPECT_TRUE(Await([&] { return CompareLists().empty(); })) << CompareLists();
    // The pane shows one account at a time, so each is selected and compared for itself.
    for (auto* account : { TestTrading::StockAccount, TestTrading::FuturesAccount, TestTrading::OverseasAccount }) {
        auto info = trading.Account(account);
        EXPECT_TRUE(pane.SelectAccount(info.id, info.kind));
        EXPECT_TRUE(Await([&] { return CompareWithBooks().empty(); })) << account << ": " << CompareWithBooks();
    }
}
