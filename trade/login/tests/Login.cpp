/*
 * Drives the login dialog the way a user does, with clicks and keys, and checks login state,
 * stored settings and shown texts afterwards. Run opens the dialog through ToggleLogin, which
 * comes back only after the dialog is done, so the user's part has to be handed over beforehand. A
 * Visit takes that part: its timer notices that the top modal window has changed and then does the
 * work from inside the dialog's own message loop. Item and TextOf look at whatever modal window is
 * on top at the moment of the call, so they speak of another window once a box opens.
 */
#include "services/tests/World.h"

#include "libs/login/QOSProxy.h"
#include "platform/ctl/button.h"
#include "platform/net/cookies.h"
#include "platform/testing/clock.h"
#include "platform/testing/inject.h"
#include "platform/win/hand.h"
#include "platform/win/modal.h"
#include "services/LoginControl.h"
#include "services/LoginSetting.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "trade/login/LoginDialogs.h"

#include <fstream>

namespace {

enum Control {
    HttpsRadio = 1181,
    Account = 6510,
    QuotePassword = 6511,
    Servers = 6514,
    AutoLogin = 6515,
    Messages = 6516,
    TypedAddress = 6517,
    NetworkSettings = 6900,
};

HWND Top()
{
    // The last entry counts as the dialog on top. Without a modal window the result is null, which
    // is also a valid starting value for a Visit.
    return GetModalWindows().empty() ? nullptr : GetModalWindows().back();
}
HWND Item(int id)
{
    return ::GetDlgItem(Top(), id);
}

CString TextOf(int id)
{
    CString text;
    // A missing control reads as empty text, so a polled condition can go on running while dialogs
    // come and go.
    if (auto window = Item(id))
        CWnd::FromHandle(window)->GetWindowText(text);
    return text;
}

CString LastMessage()
{
    auto text = TextOf(Messages);
    // Without a line break ReverseFind gives -1, and Mid(0) is the whole text. With "a\nb" it
    // gives 1, and Mid(2) is "b".
    return text.Mid(text.ReverseFind('\n') + 1);
}

// What a user does once the next dialog is open.
class Visit : public CWnd {
public:
    explicit Visit(std::function<void()> work)
        : m_work(std::move(work))
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        // The window is hidden and exists for this timer, whose ticks are delivered by whichever
        // message loop is running, also that of a modal dialog.
        SetTimer(1, 1);
    }
    // The timer ends with its window, so work whose dialog didn't come can't run later with
    // captures that are gone.
    ~Visit() override { DestroyWindow(); }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // A closed dialog changes the top window as well as an opened one, so a Visit made inside
        // a dialog also fires when that dialog goes.
        if (message != WM_TIMER || Top() == m_before)
            return CWnd::WindowProc(message, wParam, lParam);
        // Has to come before the work, which may pump messages itself: a further tick would start
        // the same work a second time inside the first.
        KillTimer(1);
        m_work();
        return 0;
    }
    std::function<void()> m_work;
    // Taken before the body of the constructor starts the timer, so the comparison is with the
    // window that was on top when the Visit was made.
    HWND m_before = Top();
};

class LoginDialogTest : public testing::Test {
protected:
    LoginDialogTest() { world.owner->SetLoginDialogs(&dialogs); }
    // Runs while the members still exist, so the logout finds its world and dialogs.
    ~LoginDialogTest() override { Logout(1); }

    // Opens the dialog as the menu does, and leaves it when `work` hasn't.
    void Run(std::function<void()> work)
    {
        Visit visit([&] {
            auto dialog = Top();
            work();
            // Without this the modal loop would go on after a test that ends without a login. The
            // command is posted, so the work returns before the dialog closes.
            if (::IsWindow(dialog) && !IsLoggedIn())
                ::PostMessage(dialog, WM_COMMAND, IDCANCEL, 0);
        });
        ToggleLogin(0);
        world.app.Pump();
    }
    void Enter(const char* account, const char* password = "demo")
    {
        user.Click(Item(Account));
        // Selects what an earlier attempt has left, so typing replaces it. The password needs no
        // such step, as tabbing into an edit of a dialog selects its text.
        user.Key('A', { VK_CONTROL });
        user.Type(account);
        user.Key(VK_TAB);
        user.Type(password);
        user.Key(VK_RETURN);
    }
    bool Wait(std::function<bool()> condition) { return world.app.PumpUntil(condition); }
    bool WaitIdle()
    {
        // The button carries the state: it reads 登入 when idle and 放棄 while a login runs.
        return Wait([] { return TextOf(IDOK) == "登入"; });
    }

    // Stands before the user, who is built from world.app.
    World world;
    CLoginDialogs dialogs;
    TestUser user { world.app };
};

}

TEST_F(LoginDialogTest, AChangedPasswordIsStoredBeforeTheUserHearsOfIt)
{
    enum { Old = 6511, New = 6512, Confirm = 6513 };
    ASSERT_TRUE(world.Start());
    Run([&] {
        Enter("demo");
        EXPECT_TRUE(Wait([] { return GetLoginState() == 2; }));
    });
    // Two visits are nested because two windows follow each other: this one waits for the password
    // dialog, and the one inside it for the box that its OK brings up.
    Visit visit([&] {
        auto& dialog = *CWnd::FromHandle(Top());
        Visit told([] {
            // Checked while the box is still open, which is what proves the order of storing and
            // telling.
            EXPECT_EQ(GetLoginSetting()->Password(), "q7w9e");
            ::PostMessage(Top(), WM_COMMAND, IDOK, 0);
        });
        // The first element gives the type of the list; the braced ones after it have none of
        // their own.
        for (auto [edit, text] : { std::pair(Old, "demo"), { New, "q7w9e" }, { Confirm, "q7w9e" } })
            dialog.SetDlgItemText(edit, text);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(GetMgrQos()->DoChangePassword());
    EXPECT_TRUE(GetMgrQos()->ChangePassword("demo")); // for the other tests
}

TEST_F(LoginDialogTest, LeavesTheKeysWhereTheUserHasGoneMeanwhile)
{
    CWnd frame, ladder;
    for (auto* window : { &frame, &ladder })
        window->CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 100, 100), nullptr, 0);
    ASSERT_TRUE(world.Start());
    // This is where the focus would go back to if the dialog simply restored what it found.
    frame.SetFocus();
    Run([&] {
        Enter("demo");
        // Enter comes back while the login is still running, so the user moves away before the
        // dialog closes.
        ladder.SetFocus();
        EXPECT_TRUE(Wait([] { return GetLoginState() == 2; }));
    });
    EXPECT_EQ(CWnd::GetFocus(), &ladder);
}

TEST_F(LoginDialogTest, LogsInRemembersAndThenNeedsNoInput)
{
    ASSERT_TRUE(world.Start());
    Run([&] {
        EXPECT_EQ(::GetFocus(), Item(Account));
        EXPECT_TRUE(dialogs.IsLoginDialogOpen(true));
        user.Click(Item(AutoLogin), { 8, 8 });
        Enter("demo");
        // Has to be read before the wait below, since the dialog is gone once the login has
        // succeeded.
        EXPECT_EQ(TextOf(IDOK), "放棄");
        EXPECT_FALSE(::IsWindowEnabled(Item(IDCANCEL)));
        EXPECT_TRUE(Wait([] { return GetLoginState() == 2; }));
    });
    EXPECT_FALSE(dialogs.IsLoginDialogOpen(false));
    EXPECT_EQ(GetLoginState(), 2);
    EXPECT_EQ(GetMgrRw()->GetConnState(), 3);
    EXPECT_EQ(GetLoginSetting()->UserID(), "demo");
    EXPECT_EQ(GetLoginSetting()->ExchID(), "1,2,3,7,8,9,20");

    // Nothing that opens anything stays in memory, and yet the next login needs no input.
    SetCookie("http://site.test/", "RW_COOKIE", "key");
    ToggleLogin(1);
    EXPECT_EQ(GetLoginSetting()->Password(), "");
    EXPECT_TRUE(ListCookies().empty());
    // Nothing is typed here and the password in memory is empty, so it has to come from what was
    // stored.
    Run([&] { EXPECT_TRUE(Wait([] { return GetLoginState() == 2; })); });

    ToggleLogin(1);
    GetLoginSetting()->LoadSave(false);
    auto stored = world.registry.Load("Settings", "Password", "");
    EXPECT_FALSE(stored.IsEmpty());
    EXPECT_NE(stored, "demo");
    EXPECT_NE(stored, "ZGVtbw=="); // merely encoded
    *GetLoginSetting() = {};
    // The settings in memory have just been emptied, so whatever the next login uses was read back
    // from storage.
    GetLoginSetting()->LoadSave(true);
    Run([&] { EXPECT_TRUE(Wait([] { return GetLoginState() == 2; })); });
    EXPECT_TRUE(IsLoggedIn());
}

TEST_F(LoginDialogTest, SaysWhyALoginIsRefused)
{
    ASSERT_TRUE(world.Start());
    struct {
        const char* user;
        const char* password;
        const char* text;
    } cases[] = {
        { "demo", "wrong", "帳號ID或是密碼錯誤" },
        { "test01", "demo", "帳號ID或是密碼錯誤" },
        { "test03", "demo", "帳號重複登入" },
        { "test10", "demo", "系統維護中，請於上午七時後再登入" },
        { "test50", "demo", "系統自動登出" },
    };
    // The refusals share one dialog, which shows that it is ready for another attempt after each
    // of them.
    Run([&] {
        for (auto& c : cases) {
            Enter(c.user, c.password);
            EXPECT_TRUE(WaitIdle());
            EXPECT_EQ(LastMessage(), c.text) << c.user;
        }
        // The password of the first case must not turn up in the messages.
        EXPECT_LT(TextOf(Messages).Find("wrong"), 0);
        user.Click(Item(Account));
        user.Key('A', { VK_CONTROL });
        user.Key(VK_DELETE);
        auto isAsked = false;
        // Made before the key is pressed: the box opens and closes within that press, and isAsked
        // is looked at straight afterwards without a wait.
        Visit box([&] {
            isAsked = true;
            user.Key(VK_RETURN);
        });
        user.Key(VK_RETURN);
        EXPECT_TRUE(isAsked);
        EXPECT_EQ(::GetFocus(), Item(Account));
    });
    EXPECT_EQ(GetLoginState(), 0);

    Run([&] {
        Enter("test17");
        EXPECT_TRUE(Wait([&] { return !dialogs.IsLoginDialogOpen(false) || !::IsWindowVisible(Top()); }));
    });
    EXPECT_EQ(world.host.questions, 1); // told that the program is too old
    EXPECT_EQ(GetLoginState(), 0);
}

// It was changed elsewhere.
TEST_F(LoginDialogTest, ARefusedPasswordOfAnAutomaticLoginIsTypedAnew)
{
    world.registry.Save("Qos", "UserAuto", "demo");
    ASSERT_TRUE(world.Start());
    GetLoginSetting()->AutoPro = AutoLoginOn;
    GetLoginSetting()->Password("outdated");
    GetLoginSetting()->LoadSave(false);
    // Stands for a new start of the program: memory is emptied and loaded again, and AutoLoginOn
    // has to come back as AutoLoginForced.
    auto startAnew = [] {
        *GetLoginSetting() = {};
        GetLoginSetting()->LoadSave(true);
        EXPECT_EQ(GetLoginSetting()->AutoPro, int(AutoLoginForced));
    };
    startAnew();
    Run([&] {
        EXPECT_TRUE(Wait([] { return LastMessage() == "帳號ID或是密碼錯誤"; }));
        EXPECT_TRUE(::IsWindowEnabled(Item(QuotePassword)));
    });
    startAnew();
    EXPECT_EQ(GetLoginSetting()->Password(), "") << "it isn't tried at the next start";
    // Only the password is typed, so the account must still be filled in.
    Run([&] {
        user.Click(Item(QuotePassword));
        user.Type("demo");
        user.Key(VK_RETURN);
        EXPECT_TRUE(Wait([] { return GetLoginState() == 2; }));
    });
    Logout(1);
    startAnew();
    // The password typed by hand has replaced the outdated one in storage, so this login goes
    // through without input.
    Run([&] { EXPECT_TRUE(Wait([] { return GetLoginState() == 2; })); });
}

TEST_F(LoginDialogTest, OffersTheBackupServerOnce)
{
    ASSERT_TRUE(world.Start());
    Run([&] {
        // A Visit works once, so a second offer would stay without an answer.
        Visit question([&] { user.Type("y"); });
        Enter("test99");
        EXPECT_TRUE(
            Wait([] { return TextOf(IDOK) == "登入" && TextOf(Messages).Find("伺服器位址: 127.0.0.1:4002") >= 0; }));
        EXPECT_EQ(LastMessage(), "伺服器忙線中，請稍後再試");
    });
}

TEST_F(LoginDialogTest, GivesUpARunningLogin)
{
    ASSERT_TRUE(world.Start());
    Run([&] {
        user.Click(Item(Account));
        user.isHurried = true;
        {
            // Time is under the test's control only in this block. The second Return comes after
            // half of RepeatDelay and is ignored, so the login goes on; the click after the block
            // is a real wish to stop.
            TestClock clock;
            Enter("demo");
            MoveClock(RepeatDelay / 2);
            user.Key(VK_RETURN);
            EXPECT_EQ(TextOf(IDOK), "放棄") << "the second of two presses that are one";
        }
        user.isHurried = false;
        user.Click(Item(IDOK));
        EXPECT_EQ(TextOf(IDOK), "登入");
        // The acceptance sent next arrives after the user has given up, and must not log him in.
        EXPECT_EQ(LastMessage(), "取消登入");
        ::SendMessage(Top(), WM_QOS_NOTIFY, QOS_LoginAnswer, market::LoginAccepted); // was under way
        EXPECT_FALSE(IsLoggedIn());
        Enter("demo");
        ::PostMessage(Top(), WM_CLOSE, 0, 0);
        world.app.Pump();
    });
    EXPECT_EQ(GetLoginState(), 0);
    EXPECT_EQ(world.host.states.back(), 0);
}

TEST_F(LoginDialogTest, ComesBackWhenTheServiceLogsOutBeforeItsEnd)
{
    ASSERT_TRUE(world.Start());
    world.host.duringRefresh = [] { Logout(1); };
    Run([&] {
        Enter("demo");
        EXPECT_TRUE(WaitIdle());
        EXPECT_TRUE(::IsWindowVisible(Top()));
        EXPECT_FALSE(IsLoggedIn());
        // Cleared before the second attempt, which would otherwise be logged out in the middle as
        // well.
        world.host.duringRefresh = nullptr;
        Enter("demo");
        EXPECT_TRUE(Wait([] { return GetLoginState() == 2; }));
    });
    EXPECT_TRUE(IsLoggedIn());
}

TEST_F(LoginDialogTest, TakesATypedAddressWithoutServers)
{
    // The stream is a temporary, so the file is closed at the end of the statement and complete
    // before the world starts.
    std::ofstream(ToNativePath(GetProgramFolder() + "/Qos.cfg").c_str())
        << "<Config><Server><Qos Name='x'/></Server></Config>";
    ASSERT_TRUE(world.Start());
    Run([&] {
        EXPECT_FALSE(::IsWindowVisible(Item(Servers)));
        user.Click(Item(TypedAddress));
        user.Type("1.2.3");
        Visit box([&] { user.Key(VK_RETURN); });
        Enter("demo");
        EXPECT_EQ(::GetFocus(), Item(TypedAddress));
        user.Type("1.2.3.4");
        user.Key(VK_RETURN);
        EXPECT_TRUE(Wait([] { return GetLoginState() == 2; }));
    });
    CString address, path;
    GetLoginServer(address, path);
    EXPECT_EQ(address + "/" + path, "1.2.3.4/qossvr");
}

TEST_F(LoginDialogTest, StoresTheWayOfTheRealTimeConnection)
{
    ASSERT_TRUE(world.Start());
    CNetConfig config;
    config.AutoProxy = 0;
    config.ProxyIP = "10.0.0.1";
    config.ProxyPort = 3128;
    GetLoginSetting()->SetNetConfig(config);
    Run([&] {
        // Cancel goes first: it has to leave AutoRT at 1, and the same click followed by OK then
        // turns it to 0 and ManualRT to 1.
        for (auto answer : { IDCANCEL, IDOK }) {
            Visit visit([&] {
                user.Click(Item(HttpsRadio), { 8, 8 });
                user.Click(Item(static_cast<int>(answer)));
            });
            user.Click(Item(NetworkSettings));
            EXPECT_EQ(GetLoginSetting()->GetNetConfig().AutoRT, answer == IDCANCEL);
            EXPECT_EQ(GetLoginSetting()->ManualRT, answer == IDOK);
        }
    });
    // A fresh object that is loaded from storage shows that the choice was saved and that the
    // proxy entered before survived it.
    CNetConfig stored;
    stored.LoadSave(true);
    EXPECT_EQ(stored.AutoRT, 0);
    EXPECT_EQ(stored.AutoProxy, 0);
    EXPECT_EQ(stored.ProxyIP + ":" + FormatText("%d", stored.ProxyPort), "10.0.0.1:3128");
}
