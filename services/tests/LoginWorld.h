#pragma once

#include "services/LoginControl.h"
#include "services/LoginDialogs.h"
#include "services/LoginSetting.h"
#include "services/MgrQos.h"
#include "services/tests/World.h"

// Logs in without asking anybody.
class FakeDialogs : public ILoginDialogs {
public:
    explicit FakeDialogs(World& world)
        : m_world(world)
    {
    }
    int RunServerLogin(const CString& userId, const CString&) override
    {
        Receiver dialog;
        int answer = -1;
        dialog.onNotify = [&](UINT, int, LPARAM code) { answer = static_cast<int>(code); };
        auto* login = GetMgrQos();
        if (!login->HandleConn(userId, "demo", dialog, ""))
            return -1;
        m_world.app.PumpUntil([&] { return answer != -1; });
        if (answer == market::LoginAccepted)
            login->CompleteLogin(&dialog);
        return answer;
    }

private:
    World& m_world;
};

class LoginTest : public testing::Test {
protected:
    LoginTest()
        : dialogs(world)
    {
        world.owner->SetLoginDialogs(&dialogs);
    }
    void LogIn(const char* user)
    {
        GetLoginSetting()->UserID(user);
        ToggleLogin(0);
        world.app.Pump();
    }
    World world;
    FakeDialogs dialogs;
};
