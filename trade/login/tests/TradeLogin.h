#pragma once

#include "services/tests/World.h"

#include "demo/testing/TestTrading.h"
#include "libs/login/QOSProxy.h"
#include "platform/file/file.h"
#include "platform/testing/modal.h"
#include "services/accounts/AccountMgr.h"
#include "services/LoginSetting.h"
#include "services/MgrGx2.h"
#include "services/MgrMsg.h"
#include "trade/login/LoginDialogs.h"

enum Control { RememberAccount = 1198, RememberPassword = 1200, IDBox = 6523, Password = 6534, Progress = 6535 };
constexpr int Patience = 20'000;

inline CString TextOf(CWnd& dialog, int id)
{
    CString text;
    dialog.GetDlgItemText(id, text);
    return text;
}

inline void Enter(CWnd& dialog, const char* id, const char* password)
{
    dialog.SetDlgItemText(IDBox, id);
    dialog.SetDlgItemText(Password, password);
    dialog.SendMessage(WM_COMMAND, IDOK);
}

inline void ChangePassword(CWnd& dialog, const char* old, const char* fresh)
{
    constexpr int Old = 6511, New = 6512, Confirm = 6513;
    dialog.SetDlgItemText(Old, old);
    dialog.SetDlgItemText(New, fresh);
    dialog.SetDlgItemText(Confirm, fresh);
    dialog.SendMessage(WM_COMMAND, IDOK);
}

// Without the two dialogs that follow every login.
class QuickLoginDialogs : public CLoginDialogs {
    void ShowLoginAlert() override { }
    void RunLoginIDUpdate(const CString&) override { }
};

class TradeLogin : public testing::Test, public ITradeDataUpdateEvent {
protected:
    TradeLogin()
    {
        world.owner->SetLoginDialogs(&dialogs);
        world.Start();
        DealMgr()->Init(world.host.GetWnd());
        DealMgr()->SetAccMgrIF(&store);
        GetMgrMsg()->AddDataUpdateListener(this);
    }
    ~TradeLogin() override
    {
        GetMgrMsg()->RemoveDataUpdateListener(this);
        manager().LogoutAll();
        DealMgr()->SetAccMgrIF(nullptr);
        DealMgr()->Term();
        world.owner->SetLoginDialogs(nullptr);
    }

    static CMgrGx2& manager() { return *GetMgrGx2(); }
    void OnTradeDataUpdate(int, CMsgSymbol*) override { ++reports; }

    bool LogIn(const char* id = "K200000001", const char* password = "demo0001")
    {
        user.OnNext([=](CWnd& dialog) { Enter(dialog, id, password); });
        return manager().SwitchTradeLogin(0, true, false);
    }

    std::size_t AccountCount() const { return trading.service->GetAccounts().size(); }

    TestTrading trading { TestTrading::Nobody };
    World world;
    QuickLoginDialogs dialogs;
    CAccountMgr store;
    ModalUser user;
    std::atomic<int> reports = 0;
};
