/*
 * Checks what a trade login asks of the client and tells him: changes of password, certificates,
 * updates of accounts, the declaration page, settlements and permits. The dialogs are modal, so
 * their answers are queued with user.OnNext and user.AnswerNext in the order in which the windows
 * come, before the call that opens them. Inside a handler a test may send the dialog the messages
 * that a service would send. The fixture is TradeLogin under another name, which gives these tests
 * a suite of their own.
 */
#include "trade/login/tests/TradeLogin.h"

#include "demo/testing/TestSite.h"
#include "platform/net/cookies.h"
#include "platform/testing/drawn.h"
#include "platform/win/modal.h"
#include "services/accounts/LoginNotices.h"
#include "services/CloudListHost.h"
#include "trade/login/BusyDialogs.h"
#include "trade/login/ChannelPermits.h"
#include "trade/login/KycWebDlg.h"
#include "trade/login/LoginAlertDlg.h"

namespace {

using LoginNotices = TradeLogin;

TEST_F(LoginNotices, AFirstPasswordMustBeChanged)
{
    EXPECT_FALSE(LogIn("K200000010", "demo0010")); // cancelled
    EXPECT_EQ(AccountCount(), 0u);

    // Three windows follow: the login, the change of password that it leads to, and a box that is
    // confirmed.
    user.OnNext([](CWnd& dialog) { Enter(dialog, "K200000010", "demo0010"); });
    user.OnNext([](CWnd& dialog) { ChangePassword(dialog, "demo0010", "q7w8e9r"); });
    user.AnswerNext(IDOK);
    ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
    EXPECT_EQ(trading.broker.Password("K200000010"), "q7w8e9r");
    // The copy held with the account has to change too, not just the password at the broker.
    EXPECT_STREQ(trading.service->GetAccounts().front().password, "q7w8e9r");
}

TEST_F(LoginNotices, WhoIsRefusedForHisPasswordChangesItAndIsIn)
{
    EXPECT_FALSE(LogIn("K200000015", "demo0015")); // cancelled
    // With skip = 1 the first eLogin is answered normally, with the refusal that leads to the
    // change. The second, made with the new password, meets the error, so the login dialog stays
    // open.
    trading.broker.SetFault({ .kind = broker::FaultKind::Error, .page = "eLogin", .skip = 1 }); // busy after the change
    user.OnNext([](CWnd& dialog) {
        Enter(dialog, "K200000015", "demo0015");
        // Enter returns after the windows queued below have been dealt with. The box then holds
        // the new password, and a plain OK is enough.
        EXPECT_EQ(TextOf(dialog, Password), "q7w8e9r");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    user.OnNext([](CWnd& dialog) { ChangePassword(dialog, "demo0015", "q7w8e9r"); });
    user.AnswerNext(IDOK);
    user.AnswerNext(IDOK);
    ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
    EXPECT_EQ(AccountCount(), 1u);
    EXPECT_EQ(trading.broker.Password("K200000015"), "q7w8e9r");
}

TEST_F(LoginNotices, TheBrokerHearsThatAnOldPasswordIsKept)
{
    user.OnNext([](CWnd& dialog) { Enter(dialog, "K200000006", "demo0006"); });
    user.AnswerNext(KeepsOldPassword);
    ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
    // The message may reach the broker after the login has returned, hence the wait. A count of
    // exactly 1 also rules out that it is sent twice at once.
    EXPECT_TRUE(world.app.PumpUntil(
        [&] { return std::ranges::count(trading.broker.Arrivals(), "epwdchangalert", &broker::Arrival::page) == 1; },
        Patience));
}

TEST_F(LoginNotices, ACertificateThatCannotSignIsNamedAtOnce)
{
    ASSERT_TRUE(LogIn());
    auto tsid = manager().GetTSID(0);
    // The same check is reached in two ways: through the login of a further client who signs, and
    // by opening it directly.
    for (bool signsInLater : { true, false }) {
        CString status;
        user.OnNext([&](CWnd& dialog) {
            // The button reads 離開 once the check has ended; the status read earlier might still be
            // one of progress.
            world.app.PumpUntil([&] { return TextOf(dialog, IDCANCEL) == "離開"; }, Patience);
            status = TextOf(dialog, 1151);
        });
        if (signsInLater)
            EXPECT_TRUE(manager().LoginFurtherUID(tsid, TestTrading::SigningUser, "demo0003"));
        else
            EXPECT_EQ(dialogs.RunSignCheck(0, ""), IDCANCEL);
        EXPECT_NE(status.Find(GetString(37214)), -1) << signsInLater; // it isn't installed here
    }
    // No handler is queued for this login, so it has to pass without a window of its own.
    EXPECT_TRUE(manager().LoginFurtherUID(tsid, "K200000002", "demo0002")); // who signs nothing
    EXPECT_TRUE(user.IsDone());
}

TEST_F(LoginNotices, TheUpdateTellsARefusalAndGoesOn)
{
    ASSERT_TRUE(LogIn());
    ASSERT_TRUE(manager().LoginFurtherUID(manager().GetTSID(0), "K200000002", "demo0002"));
    // Logs the client out at the service itself, so that the update meets an account that is no
    // longer logged in.
    GxPLogout(trading.service, "K200000002");
    manager().RefreshAccounts(0);
    CLoginIDUpdateDlg update(nullptr);
    // Written in lower case on purpose: the filter has to find K200000002 all the same.
    update.SetUIDFilter("k200000002");
    user.OnNext([&](CWnd& dialog) {
        EXPECT_TRUE(world.app.PumpUntil([&] { return TextOf(dialog, 1151) == "交易帳號未登入"; }, Patience));
        // The refusal is shown for a while, then the dialog closes without a key being pressed and
        // still reports IDOK.
        world.app.PumpUntil([&] { return !dialog.IsWindowVisible(); }, Patience);
    });
    EXPECT_EQ(update.DoModal(), IDOK);
}

TEST_F(LoginNotices, TheCloudHearsOfTheLoginAlsoWhenTheUpdateIsSkipped)
{
    ASSERT_TRUE(LogIn());
    // The first round lets the update run to its end, the second leaves it at once with OK. The
    // host counts one login for either, so the total goes 1, 2.
    for (int skipped = 0; skipped < 2; ++skipped) {
        user.OnNext([&](CWnd& dialog) {
            if (skipped)
                dialog.SendMessage(WM_COMMAND, IDOK);
            else
                world.app.PumpUntil([&] { return !dialog.IsWindowVisible(); }, Patience);
        });
        CLoginIDUpdateDlg(nullptr).DoModal();
        EXPECT_EQ(world.host.tradeLogins, skipped + 1);
    }
}

TEST_F(LoginNotices, TheUpdateTellsWhyTheListsOfTheBrokerDidNotCome)
{
    user.OnNext([&](CWnd& dialog) {
        auto before = TextOf(dialog, 1151);
        CString hasNone = "E [311003]", failure = "[311004] busy";
        // The message carries the address of a local string, which is valid because SendMessage
        // returns only after the dialog has handled it.
        dialog.SendMessage(WM_CLOUD_LISTS_END, 1, reinterpret_cast<LPARAM>(&hasNone));
        // A list that doesn't exist, code 311003, is no news for the user and leaves the text
        // alone; the failure after it is shown as it came.
        EXPECT_EQ(TextOf(dialog, 1151), before);
        dialog.SendMessage(WM_CLOUD_LISTS_END, 1, reinterpret_cast<LPARAM>(&failure));
        EXPECT_EQ(TextOf(dialog, 1151), failure);
    });
    CLoginIDUpdateDlg(nullptr).DoModal();
}

TEST_F(LoginNotices, AFurtherLoginLimitsTheNextUpdateToItsAccounts)
{
    struct Owner : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // Notes the start of a wait as "(" and its end as ")", then passes the message on.
            // Overlapping waits would read "(())" and fail the comparison.
            if (message == WM_TRADE_DATA_WAIT)
                waits += wParam ? '(' : ')';
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::string waits;
    } owner;
    owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    ASSERT_TRUE(LogIn("K200000009", "demo0009"));
    ASSERT_TRUE(manager().LoginFurtherUID(manager().GetTSID(0), "K200000012", "demo0012"));
    // The first update after the further login waits for one set of data, the next one for two, so
    // the limit holds for a single update.
    for (auto* expected : { "()", "()()" }) {
        user.OnNext([&](CWnd& dialog) { world.app.PumpUntil([&] { return !dialog.IsWindowVisible(); }, Patience); });
        CLoginIDUpdateDlg(&owner).DoModal();
        EXPECT_EQ(std::exchange(owner.waits, {}), expected);
    }
    owner.DestroyWindow();
}

TEST_F(LoginNotices, OnlyThePageSignsTheDeclaration)
{
    CKycWebDlg declaration({}, nullptr);
    user.OnNext([&](CWnd& dialog) {
        auto& page = *static_cast<CKycWebWnd*>(dialog.GetDlgItem(1));
        // Broken JSON is turned down, while well-formed JSON without usable parameters is accepted
        // and has no effect.
        EXPECT_FALSE(page.OnActionNavigate("{", ""));
        for (auto* odd : { "[]", "{}", R"({"Params":3})", R"({"Params":[{}]})" })
            EXPECT_TRUE(page.OnActionNavigate(odd, "")) << odd;
        // Neither another action number nor OK may end the dialog as signed. Cancel is what closes
        // it, and DoModal gives that back.
        dialog.SendMessage(WM_KYC_ACTION, KycSubmitted - 1);
        dialog.SendMessage(WM_COMMAND, IDOK);
        dialog.SendMessage(WM_COMMAND, IDCANCEL);
    });
    EXPECT_EQ(declaration.DoModal(), IDCANCEL);
}

TEST_F(LoginNotices, ADeclarationIsTrustedOnlyWhileItIsOpen)
{
    user.OnNext([&](CWnd& dialog) {
        EXPECT_TRUE(ShowsText(dialog, "聲明書網站的連線未加密，無法開啟，請洽您的營業員。"));
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    // An address without encryption is refused with a message, and its host gets no place among
    // the session hosts.
    EXPECT_EQ(dialogs.RunTrustPage("http://evil.tw/", "", ""), IDCANCEL);
    EXPECT_FALSE(IsSessionHost("http://evil.tw/"));

    TestSite site;
    user.OnNext([&](CWnd& dialog) {
        EXPECT_TRUE(IsSessionHost(site.Address()));
        // Set while the page is open, to see that closing it removes the cookie along with the
        // host's standing.
        SetCookie(site.Address(), "RW_COOKIE", "secret");
        dialog.SendMessage(WM_COMMAND, IDCANCEL);
    });
    EXPECT_EQ(dialogs.RunTrustPage(site.Address("/"), "", ""), IDCANCEL);
    EXPECT_FALSE(IsSessionHost(site.Address()));
    EXPECT_EQ(GetCookies(site.Address()), "");
}

// What counts is the difference of the two sums: 100 against 3000000350 leaves 3,000,000,250 to
// pay, which a signed 32-bit number can't hold, and 350 against 100 leaves 250 to receive. Equal
// sums give the sentence that nothing is due, and a missing date stays blank.
TEST_F(LoginNotices, SettlementsReadAsOneLineEach)
{
    struct {
        const char *rows, *text;
    } cases[] = {
        { "<R Type='1' PayDate='20260107' Net='100' Net2='3000000350'/>",
            "證券 交割日期：2026/01/07 應收付交割款：應付 3,000,000,250 元" },
        { "<R Type='2' PayDate='20260107' Net='350' Net2='100'/>",
            "興櫃 交割日期：2026/01/07 應收付交割款：應收 250 元" },
        { "<R Type='1' Net='5' Net2='5'/>", "證券 交割日期： 您今日沒有應收付交割款" },
        { "", "查無資料" },
    };
    for (auto& c : cases)
        EXPECT_EQ(FormatAccountBlock("A", FormatText("<Info><Data>%s</Data></Info>", c.rows)),
            CString("帳號：A\r\n") + c.text + "\r\n");
    // Without a Data element there is no block at all, unlike an empty Data, which reads 查無資料.
    EXPECT_EQ(FormatAccountBlock("A", "<Info/>"), "");
}

TEST_F(LoginNotices, ThePermitServerDecidesOnlyOnWhatIsConfigured)
{
    ASSERT_TRUE(LogIn());
    auto mayUseApi = [&](const char* account, int kind) {
        return store.GetAccountPermission(TestTrading::User, TestTrading::User, account, kind, ChannelAPI);
    };
    EXPECT_EQ(mayUseApi(TestTrading::StockAccount, GX_ACCOUNT_STOCK), 1);
    EXPECT_EQ(mayUseApi(TestTrading::OverseasAccount, GX_ACCOUNT_OVERSEAS), 0);

    // The id is in lower case, yet it has to match the client K200000001.
    auto* row = "<Result><Data><R ID='k200000001' AID='9800-0000017' Type='s'/></Data></Result>";
    // Without a configuration the permit is 1, and a server without PermitCheck isn't asked and
    // gives -1. The same row gives 1 when MIT is checked and 0 when KVAPI is checked too. An
    // answer that can't be read gives -1. An address without a scheme gets https, while a given
    // http stays.
    struct {
        const char *configuration, *answer, *address;
        int permission;
    } cases[] = {
        { "", "", "", 1 },
        { "<K PermitServer='h/p'/>", row, "", -1 },
        { "<K PermitCheck='MIT' PermitServer='http://tp/p'/>", row, "http://tp/p?p0=0,K200000001", 1 },
        { "<K PermitCheck='MIT,KVAPI' PermitServer='tp/p'/>", row, "https://tp/p?p0=0,K200000001", 0 },
        { "<K PermitCheck='MIT' PermitServer='tp/p'/>", "<html>", "https://tp/p?p0=0,K200000001", -1 },
    };
    for (auto& c : cases) {
        // Removes the permits that the case before has recorded, so that they can't pass for the
        // result of this one.
        store.FindUIDItem(TestTrading::User)->ClearAccounts();
        ChannelPermits permits(c.configuration);
        EXPECT_EQ(permits.GetAddress({ trading.Account() }), c.address);
        permits.Record({ trading.Account() }, c.answer, store);
        EXPECT_EQ(mayUseApi(TestTrading::StockAccount, GX_ACCOUNT_STOCK), c.permission) << c.configuration;
    }
}

}
