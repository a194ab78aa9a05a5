/*
 * Sends subscriptions for shares through the deal manager to a simulated broker and checks that
 * the outcome is told once, to the right client. Sending goes on after the call has returned: the
 * window that asked is gone by then, and the answer arrives while messages are pumped, as a box of
 * its own. Faults of the broker slow or lose the answer, which leaves time to log out, to send
 * another one or to change the client in between.
 */
#include "libs/orders/BrokerActions.h"

#include "libs/orders/tests/Desk.h"

namespace {

using broker::FaultKind;

constexpr const char *Page = "eOrderUnderwriting", *Other = "K200000002";

// Looks at what the box has drawn, so the part has to lie within one drawn piece of text.
bool Says(CWnd& box, const char* part)
{
    return std::ranges::any_of(DrawnTexts(box), [=](auto& drawn) { return drawn.text.Find(part) >= 0; });
}

struct Actions : Desk {
    // Applies for a share on offer in a window that goes while the user is asked.
    void Apply(const char* share, const std::function<void()>& behindTheQuestion = {})
    {
        CWnd page;
        page.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 100, 100), &window, 0);
        auto confirm = [&] {
            // Counted because an action that is held back must not ask its question.
            ++questions;
            // The window goes before SendAction continues, so the outcome can't depend on it.
            page.DestroyWindow();
            if (behindTheQuestion)
                behindTheQuestion();
            return true;
        };
        DealMgr()->SendAction(
            { trading.service->GetTSID(), trading.Account(), "申購", oryx::Market::Subscription, 3, { share } },
            confirm, &page);
    }

    // The broker notes its pages in small letters, unlike the constant Page that its faults take.
    int CountSent() const
    {
        return static_cast<int>(
            std::ranges::count(trading.broker.Arrivals(), "eorderunderwriting", &broker::Arrival::page));
    }

    // Reads the box; whether it says this, and of whom.
    bool IsTold(const char* text)
    {
        app.PumpUntil([] { return FindUnasked(); }, 60'000);
        auto* box = FindUnasked();
        if (box)
            KeepPicture(*box, text);
        bool isThere = box && Says(*box, TestTrading::StockAccount) && Says(*box, text);
        // The box is closed here, or the next search would find it again.
        if (box)
            box->SendMessage(WM_COMMAND, IDOK);
        return isThere;
    }

    int questions = 0;
};

}

TEST_F(Actions, AreToldOnceWhateverHasBecomeOfTheirWindowAndLogin)
{
    struct {
        const char* share;
        std::optional<broker::Fault> fault;
        bool logsOut;
        const char* told;
    } cases[] = {
        { "6901", {}, false, "申購委託已受理" },
        { "6901", {}, false, "已申購過此標的" },
        { "6902", broker::Fault { .kind = FaultKind::Slow, .value = "600000", .page = Page }, true, "申購委託已受理" },
        { "6903", broker::Fault { .kind = FaultKind::Lost, .page = Page }, false, "切勿重送" },
    };
    // sent counts the arrivals so far. The second request for 6901 reaches the broker as well, and
    // it is the answer that differs.
    for (int sent = 0; auto& [share, fault, logsOut, told] : cases) {
        if (fault)
            trading.broker.SetFault(*fault);
        Apply(share);
        EXPECT_TRUE(DealMgr()->IsSending());
        if (logsOut) {
            // The logout has to come after the request has arrived and before its answer, which
            // the fault holds back.
            app.PumpUntil([&] { return CountSent() > sent; }, 60'000);
            trading.SignOut();
            DealMgr()->UpdateAccount();
            trading.broker.ClearFaults();
        }
        EXPECT_TRUE(IsTold(told)) << told;
        EXPECT_FALSE(DealMgr()->IsSending() || DealMgr()->IsAnyOutcomeUnread() || FindUnasked());
        EXPECT_EQ(CountSent(), ++sent);
        if (logsOut) {
            trading.SignIn(TestTrading::User);
            DealMgr()->UpdateAccount();
        }
    }
}

TEST_F(Actions, OnlyTheLogoutOfTheirOwnClientStopsThem)
{
    trading.SignIn(Other);
    Apply("6901", [&] { GxPLogout(trading.service, Other); });
    EXPECT_TRUE(IsTold("申購委託已受理"));
    Answer(IDOK, "login-ended");
    // He signs in again before the question is answered, yet the action stays stopped: it belonged
    // to the login that has ended.
    Apply("6902", [&] {
        GxPLogout(trading.service, TestTrading::User);
        trading.SignIn(TestTrading::User);
    });
    EXPECT_EQ(CountSent(), 1);
}

TEST_F(Actions, TheNextOneOfAnAccountWaitsForTheAnswer)
{
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = Page });
    Apply("6901");
    // Registered before the second Apply, which opens this notice instead of its question.
    modal.OnNext([](CWnd& box) {
        EXPECT_TRUE(Says(box, "尚未收到回覆"));
        box.SendMessage(WM_COMMAND, IDOK);
    });
    Apply("6902");
    EXPECT_EQ(questions, 1);
    trading.broker.ClearFaults();
    EXPECT_TRUE(IsTold("申購委託已受理"));
    Apply("6902");
    EXPECT_TRUE(IsTold("申購委託已受理"));
    EXPECT_EQ(CountSent(), 2);
}

TEST_F(Actions, AFailureThatNobodyHasReadIsHiddenFromOthersAndToldLater)
{
    trading.broker.SetFault({ .kind = FaultKind::Lost, .page = Page });
    Apply("6901");
    app.PumpUntil([] { return FindUnasked(); }, 60'000);
    EXPECT_TRUE(DealMgr()->IsAnyOutcomeUnread());
    trading.LeaveNamesake();
    DealMgr()->UpdateAccount();
    // The box is hidden from the new client, but the result can still be taken, with its account
    // and its text.
    EXPECT_FALSE(FindUnasked());
    auto unread = DealMgr()->TakeUnreadResults();
    ASSERT_EQ(unread.size(), 1u);
    EXPECT_EQ(unread[0].account, TestTrading::StockAccount);
    EXPECT_TRUE(unread[0].text.Find("申購：") == 0 && unread[0].text.Find("切勿重送") > 0) << unread[0].text;
}

TEST_F(Actions, AnOutcomeThatComesAfterItsClientHasLeftWaitsForHim)
{
    trading.SignIn(Other);
    DealMgr()->UpdateAccount();
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = Page });
    Apply("6901");
    app.PumpUntil([&] { return CountSent() == 1; }, 60'000);
    // Another client stays signed in, so the answer arrives in a running program whose user it
    // doesn't concern.
    GxPLogout(trading.service, TestTrading::User);
    DealMgr()->UpdateAccount();
    trading.broker.ClearFaults();
    app.PumpUntil([] { return !DealMgr()->IsSending(); }, 60'000);
    EXPECT_FALSE(FindUnasked());
    trading.SignIn(TestTrading::User);
    DealMgr()->UpdateAccount();
    EXPECT_TRUE(IsTold("申購委託已受理"));
}
