/*
 * Logs in and out through one manager, GetMgrGx2 in trade login mode and GetMgrQos otherwise,
 * which also holds the login state. Logging out has two steps: LogoutOf ends the connections, and
 * TellLoggedOut then changes the state and clears the password and the cookies. ToggleLogin lets
 * the host clean up between them.
 */
#include "services/LoginControl.h"

#include "libs/login/QOSProxy.h"
#include "platform/net/cookies.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrGx2.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/StockMgr.h"

CMgrObj* GetLoginManager()
{
    if (IsTradeLoginMode())
        return GetMgrGx2();
    return GetMgrQos();
}

int GetLoginState()
{
    auto* manager = GetLoginManager();
    return manager ? manager->GetConnState() : 0;
}

bool IsLoggedIn()
{
    return GetLoginState() != StateLoggedOut;
}

bool SetLoginConnState(int state)
{
    auto* manager = GetLoginManager();
    if (manager)
        manager->SetConnState(state);
    // True means that there was a manager to take the state.
    return manager;
}

int GetLoginServer(CString& name, CString& path)
{
    if (!GetMgrQos())
        return 0;
    return IsTradeLoginMode() ? GetMgrGx2()->GetLoginServer(name, path, 0) : GetMgrQos()->GetLoginServer(name, path);
}

bool IsTradeConnected(int index)
{
    auto* trade = GetMgrGx2();
    return trade && trade->TradeConnState(index) != 0;
}

int GetVelMode()
{
    // Without a branch the result is 0 whatever the mode. Otherwise 0 stays 0, 1 becomes 4, 3
    // becomes 2, and all other modes become 1.
    auto info = QOSGetVelInfo();
    if (info.branch.empty())
        return 0;
    switch (info.mode) {
    case 0:
        return 0;
    case 1:
        return 4;
    case 3:
        return 2;
    default:
        return 1;
    }
}

static bool LogoutOf(CMgrObj& manager, int reason)
{
    // The manager is asked first: if it refuses, the other connections and the settings stay as
    // they are.
    if (!manager.Connect(0, reason))
        return false;
    GetMgrRw()->Connect(0, RwBothServers);
    GetLoginSetting()->Clear(LoginText::AutoLogoutTime);
    return true;
}

// After the frames have put this user's pages away, whoever comes next.
static void TellLoggedOut(CMgrObj& manager)
{
    manager.SetConnState(StateLoggedOut);
    GetLoginSetting()->Clear(LoginText::Password);
    GetLoginSetting()->LaunchedBy = {};
    ClearCookies();
}

void ToggleLogin(int reason)
{
    auto* manager = GetLoginManager();
    auto* host = GetHost<IConnectionHost>();
    if (!manager || !host)
        return;
    if (!IsLoggedIn()) {
        if (auto* hub = GetSymbolHub())
            hub->ReloadNewsProviders();
        GetMgrRw()->Connect(0, RwBothServers);
        manager->Connect(1, reason);
        constexpr int KeepsTradePasswordItem = 18;
        QOSSetUserInfo(KeepsTradePasswordItem, "0");
        return;
    }
    if (!LogoutOf(*manager, reason))
        return;
    auto isReconnecting = host->EndLoginExtras();
    // Only reason 0 outside trade login mode turns the automatic login off; other reasons leave
    // that setting alone.
    if (reason == 0 && !IsTradeLoginMode())
        GetLoginSetting()->AutoPro = AutoLoginOff;
    TellLoggedOut(*manager);
    if (!isReconnecting)
        return;
    GetMgrRw()->Connect(0, RwBothServers);
    manager->Connect(1, reason);
}

// Unlike ToggleLogin, this never logs in again and doesn't call the host.
void Logout(int reason)
{
    if (auto* manager = GetLoginManager(); manager && LogoutOf(*manager, reason))
        TellLoggedOut(*manager);
}
