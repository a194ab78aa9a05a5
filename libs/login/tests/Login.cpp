#include "libs/connect/Connect.h"
#include "libs/login/QOSObj.h"
#include "libs/login/QOSProxy.h"

#include "platform/base/clock.h"
#include "platform/sync/waitable.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <semaphore>

namespace {

std::binary_semaphore asked { 0 }, answers { 0 }, hasLeft { 0 };
std::string left; // the key of another's login

// The delivered users, and one whose login is answered when the test wants it.
class SlowDirectory : public market::Directory {
public:
    market::LoginAnswer Login(std::string_view user, std::string_view password) override
    {
        if (user != "slow")
            return m_delivered->Login(user, password);
        asked.release();
        answers.acquire();
        return { market::LoginAccepted, {}, {}, "slow" };
    }
    void Logout(std::string_view serviceKey) override
    {
        if (serviceKey == "slow")
            hasLeft.release();
        else
            left = serviceKey;
    }
    market::Account GetGuest() override { return m_delivered->GetGuest(); }

private:
    std::shared_ptr<market::Directory> m_delivered
        = reinterpret_cast<decltype(&ConnectDirectory)>(dlsym(RTLD_NEXT, "_Z16ConnectDirectoryv"))();
};

// What the login dialog and the login manager are to the service.
class Receiver : public CWnd {
public:
    Receiver() { CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0); }
    ~Receiver() override { DestroyWindow(); }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_QOS_NOTIFY)
            return CWnd::WindowProc(message, wParam, lParam);
        if (wParam != QOSDataWaiting) {
            answer = static_cast<int>(lParam);
            return 0;
        }
        alignas(8) char buffer[8192];
        for (int kind = 0; QOSGetNotify(&kind, buffer, sizeof buffer) > 0;) {
            if (kind == QOS_Command)
                commands.push_back(reinterpret_cast<QosCommand*>(buffer)->command);
            else if (kind == QOS_LoginAnswer)
                answer = *reinterpret_cast<std::int32_t*>(buffer);
        }
        return 0;
    }

    template <class Condition> bool WaitUntil(Condition condition)
    {
        for (auto end = GetSteadyTime() + 5'000'000; GetSteadyTime() < end;) {
            MSG message;
            while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
                DispatchMessage(&message);
            if (condition())
                return true;
            WaitForSingleObject(m_pause, 5);
        }
        return false;
    }

    int answer = -1;
    std::vector<int> commands;

private:
    CEvent m_pause;
};

CString ItemText(int item)
{
    char text[256];
    QOSGetUserInfo(item, text, 255);
    return text;
}

}

std::shared_ptr<market::Directory> ConnectDirectory()
{
    return std::make_shared<SlowDirectory>();
}

TEST(QOSLogin, AnswersWithEachCodeOfItsUsers)
{
    QOSInitData2("", "", 0, "");
    EXPECT_EQ(ItemText(0), "");
    EXPECT_EQ(ItemText(9), "demo"); // known before any login

    Receiver dialog;
    struct {
        const char* user;
        int code;
    } cases[]
        = { { "test01", 1 }, { "test10", 10 }, { "test17", 17 }, { "test99", 99 }, { "nobody", 1 }, { "demo", 0 } };
    for (auto& c : cases) {
        dialog.answer = -1;
        QOSLogin(dialog, c.user, "demo", "", "", "", "", "");
        EXPECT_TRUE(QOSIsLogin());
        EXPECT_TRUE(dialog.WaitUntil([&] { return dialog.answer != -1; })) << c.user;
        EXPECT_EQ(dialog.answer, c.code) << c.user;
        EXPECT_EQ(QOSIsLogin() != 0, c.code == 0) << c.user;
    }
    EXPECT_EQ(ItemText(0), "1,2,3,7,8,9,20");
    char features[64];
    EXPECT_TRUE(QOSGetUserExtraValue("", "features", features, 63));
    QosLoginRecord record;
    EXPECT_TRUE(QOSGetLoginRecord(record));
    ASSERT_FALSE(record.RwKey.IsEmpty());

    Receiver manager;
    QOSSetNotifyWnd(manager);
    QOSCall("", -1, QOSC_SymbolLists, "ListUpdate");
    QOSCall("", -1, QOSC_Colors);
    EXPECT_TRUE(manager.commands.empty()); // never within the call
    EXPECT_TRUE(manager.WaitUntil([&] { return manager.commands.size() == 2; }));
    EXPECT_EQ(manager.commands, (std::vector { 4, 25 }));
    QOSLogout();
    EXPECT_EQ(left, record.RwKey.Std());
    EXPECT_TRUE(manager.WaitUntil([&] { return manager.answer == market::LoggedOut; }));
    EXPECT_EQ(ItemText(0), "");
    QOSFiniData();
}

TEST(QOSLogin, AnAbortedAttemptNeverAnswers)
{
    Receiver dialog;
    QOSLogin(dialog, "demo", "demo", "", "", "", "", "");
    QOSAbort();
    EXPECT_FALSE(QOSIsLogin());
    QOSLogin(dialog, "test01", "demo", "", "", "", "", "");
    EXPECT_TRUE(dialog.WaitUntil([&] { return dialog.answer != -1; }));
    EXPECT_EQ(dialog.answer, 1);
}

TEST(QOSLogin, ThatNobodyAwaitsHoldsUpNoEndOfTheProgramAndIsLeft)
{
    Receiver dialog;
    QOSLogin(dialog, "slow", "demo", "", "", "", "", "");
    asked.acquire();
    QOSAbort();
    QOSFiniData();
    answers.release();
    hasLeft.acquire();
}
