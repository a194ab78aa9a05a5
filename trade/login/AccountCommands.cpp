/*
 * Fills the account menu of a frame and carries out its commands: choosing a login id, setting up
 * ids and accounts, logging in again and updating trade data. Most handlers first ask for the
 * active trade service, and without one they do nothing or start a login instead. Menu items are
 * tied to user ids by position, through a list that is rebuilt whenever the menu opens. Logins are
 * started by messages posted to the manager window, so they begin after the current handler has
 * returned.
 */
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/text/Texts.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/toolkit/popup/PopupBar.h"
#include "services/accounts/AccountMgr.h"
#include "services/ManagerCommands.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/WaitingOrders.h"
#include "shell/FrameCommands.h"
#include "shell/FrameFeature.h"
#include "shell/IFrameMgr.h"
#include "shell/TradePlaces.h"
#include "trade/login/BusyDialogs.h"
#include "trade/login/IDSetupDlg.h"
#include "trade/login/MultiAccount.h"
#include "trade/login/ReloginDialogs.h"

namespace {

enum Command : UINT {
    AccountSetup = 1935,
    UpdateTradeData = 6295,
    Relogin = 6422,
    MultiAccountSettings = 11075,
};

enum : UINT { LoggedOutText = 37374, NoFuturesText = 65154 };

// Null while nobody is logged in to it.
CTradeSvcAccount* GetService()
{
    return DealMgr()->IsConnected() ? GetActiveSvcAccount() : nullptr;
}

bool MayManageIds()
{
    return GetService() && GetService()->MultiUID() != 0;
}

// The quotes stay, unless their login is the trade login.
void LogInAgain(const CString& tsid)
{
    // Where the trade login is the main login, the whole program logs out, and the host must know
    // beforehand that it shall log in again. Otherwise just the trade service is switched and
    // reconnected, and a refused switch ends it there.
    auto* manager = GetFrameMgr();
    if (IsTradeLoginMode()) {
        TellHost(&IConnectionHost::SetReloginAfterLogout);
        manager->GetWnd()->PostMessage(WM_COMMAND, manager_command::Logout);
        return;
    }
    int index = GetMgrGx2()->FindTradeServiceIndex(tsid);
    bool isSilent = !AreOrdersWaiting(); // else it asks, and what he has set may hold from his next login on
    if (!GetMgrGx2()->SwitchTradeLogin(index, false, isSilent))
        return;
    manager->GetWnd()->PostMessage(WM_COMMAND, manager_command::FirstConnect + static_cast<UINT>(index));
}

// The commands with which a user who is logged in to trading manages his accounts and user ids.
class CAccountCommands : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    // Serves two menus. In the parent, the entry leading to the id settings is shown or hidden;
    // when the menu with the settings itself opens, the users are added to it.
    void OnPopupOpening(CXTPPopupBar& popup, UINT) override
    {
        auto& items = *popup.GetControls();
        for (auto* item : items) {
            auto* below = DYNAMIC_DOWNCAST(CXTPControlPopup, item);
            if (below && below->GetCommandBar() && below->GetCommandBar()->GetControls()->FindControl(IdNumberSettings))
                item->SetVisible(MayManageIds());
        }
        if (items.FindControl(IdNumberSettings))
            AddTradeAccountItems(items);
    }

private:
    void AddTradeAccountItems(CXTPControls& items)
    {
        // The ids of the last opening run without a gap from FirstAccount, so the first one not
        // found ends the removal. Without this the users would be listed twice.
        for (UINT id = FirstAccount; auto* old = items.FindControl(id); ++id)
            items.Remove(old);
        m_menuUids.clear();
        auto* service = GetService();
        // Without a service nothing is added, and the list stays empty as well. Item and list
        // entry are added together, so the third user has FirstAccount + 2 and entry 2.
        for (int i = 0; service && i < service->GetUserCount(); ++i) {
            auto& user = *service->GetUserAt(i);
            CString caption = FormatText("%s (%s)", user.GetDispUID().IsEmpty() ? user.GetUID() : user.GetDispUID(),
                GetString(user.IsLoggedIn() ? texts::LoggedIn : LoggedOutText));
            items.Add(xtpControlButton, FirstAccount + static_cast<UINT>(i), -1, caption)->SetBeginGroup(i == 0);
            m_menuUids.push_back(user.GetUID());
        }
    }

    CString GetMenuUID(UINT id) const
    {
        // The subtraction is unsigned: an id below FirstAccount wraps to a huge number and fails
        // the test, just like one past the end. Both give an empty text.
        return id - FirstAccount < m_menuUids.size() ? m_menuUids[id - FirstAccount] : CString();
    }

    void OnLoginId(UINT id)
    {
        // The checker is declared in the condition, so it lives until the switch is done and not
        // just for the check.
        if (CSingleDBChecker checker; GetService() && checker.Check(FrameWnd()))
            SwitchLoginId(*GetService(), GetMenuUID(id), FrameWnd());
    }

    void OnUpdateLoginId(CCmdUI* command)
    {
        command->Enable(GetService() != nullptr);
        // The mark shows whose client this frame works with. Whether a user is logged in is told
        // by the caption instead.
        command->SetCheck(GetService() && FindClientOf(&Frame()) == GetMenuUID(command->m_nID));
    }

    void OpenLoginIdSetup()
    {
        // Two commands lead here, and one may arrive without its menu item having been disabled
        // first, so the right is checked again.
        if (!MayManageIds())
            return;
        CIDSetupDlg dialog(*GetService(), FrameWnd());
        Frame().RunModal(dialog);
    }

    void OnMultiAccountSettings()
    {
        if (!GetService() || !GetAccountMgr())
            return;
        // Taken before the dialog runs, so that the new login goes to the service whose settings
        // were changed.
        auto tsid = GetService()->TSID();
        CMultiAccount dialog(*GetAccountMgr(), *GetService(), FrameWnd());
        if (Frame().RunModal(dialog) && dialog.NeedsNewLogin())
            LogInAgain(tsid);
    }

    // FirstConnect without an index added is the command of the first trade service.
    void LogInToTrading() { GetFrameMgr()->GetWnd()->PostMessage(WM_COMMAND, manager_command::FirstConnect); }

    void LookAt(const CString& account, int kind)
    {
        AccountChoice("", GetOrderBarPlace(&Frame()), { kind }).Choose(account, AccountChoice::Look);
    }

    void ReloginTradeService()
    {
        if (!GetService())
            return;
        auto tsid = GetService()->TSID();
        RIRReLoginDlg dialog(FrameWnd());
        dialog.SetContext(&DealMgr()->GetConfigObject(), tsid);
        if (Frame().RunModal(dialog))
            LookAt(dialog.GetAccountId(), dialog.GetAccountKind());
    }

    void LoginOtherAccount(const CString& client)
    {
        auto* service = GetService();
        if (!service)
            return;
        // The id is the one asked for, else the frame's own client, else the service's. With "B"
        // asked for in a frame of "A", it is "B"; with nothing asked for, "A".
        auto own = FindClientOf(&Frame()), uid = !client.IsEmpty() ? client : own.IsEmpty() ? service->UID() : own;
        CLoginfutureDlg dialog(FrameWnd());
        dialog.SetLoginId(uid);
        dialog.SetTradeServiceId(service->TSID());
        if (!Frame().RunModal(dialog))
            return;
        // The login may succeed without bringing a futures or options account for this id. The
        // list is therefore searched afterwards, and the message appears when none is found.
        for (auto& account : service->ListAccounts()) {
            if (account.kind == GX_ACCOUNT_FUTOPT && uid == account.uid)
                return client.IsEmpty() ? LookAt(account.id, account.kind)
                                        : void(); // else a form has asked for its own
        }
        qoShowMessage(nullptr, NoFuturesText, MB_OK | MB_ICONINFORMATION, uid);
    }

    LRESULT OnTradeAction(WPARAM action, LPARAM client)
    {
        // The client comes as a pointer to text, so the message has to be sent and not posted, or
        // the text may be gone. A null pointer becomes an empty CString, which stands for the
        // frame's own client.
        if (static_cast<int>(action) == ActionAccountDialog)
            GetService() ? LoginOtherAccount(reinterpret_cast<const char*>(client)) : LogInToTrading();
        return 0;
    }

    void OnUpdateTradeData()
    {
        if (!GetService())
            return LogInToTrading(); // which updates them by itself
        CLoginIDUpdateDlg dialog(FrameWnd());
        Frame().RunModal(dialog);
    }

    void EnableWithLogin(CCmdUI* command) { command->Enable(GetService() != nullptr); }
    void EnableWithFurtherIds(CCmdUI* command) { command->Enable(MayManageIds()); }

    // User ids in the order of the menu items. A command is resolved through this list and not
    // through the service, whose users may have changed since the menu opened.
    std::vector<CString> m_menuUids;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CAccountCommands, CFrameFeature)
ON_COMMAND_RANGE(FirstAccount, LastAccount, OnLoginId)
ON_UPDATE_COMMAND_UI_RANGE(FirstAccount, LastAccount, OnUpdateLoginId)
ON_COMMAND(IdNumberSettings, OpenLoginIdSetup)
ON_UPDATE_COMMAND_UI(IdNumberSettings, EnableWithFurtherIds)
ON_COMMAND(AccountSetup, OpenLoginIdSetup)
ON_UPDATE_COMMAND_UI(AccountSetup, EnableWithFurtherIds)
ON_COMMAND(MultiAccountSettings, OnMultiAccountSettings)
ON_UPDATE_COMMAND_UI(MultiAccountSettings, EnableWithLogin)
ON_COMMAND(Relogin, ReloginTradeService)
ON_UPDATE_COMMAND_UI(Relogin, EnableWithLogin)
ON_COMMAND(UpdateTradeData, OnUpdateTradeData)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

}

REGISTER_FEATURE(CAccountCommands)
