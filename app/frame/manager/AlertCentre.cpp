/*
 * Ties the alert data and the alert windows to the user's session. InitAlertCentre sets up the
 * data and then its manager, OnMsgData passes on what arrives in between, and LogoutAlertCentre
 * ends the data and closes the history window. Settings and history open for commands, and the
 * settings also for WM_ALERT_SETUP with a symbol.
 */
#include "libs/alerts/AlertMgr.h"
#include "libs/alerts/SymbolAlertData.h"
#include "libs/alerts/SymbolAlertMgr.h"
#include "platform/file/path.h"
#include "services/LoginControl.h"
#include "services/ManagerCommands.h"
#include "services/push/StrategyHits.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"
#include "shell/Messages.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

// Starts the alerts with the login, and shows their windows.
class CAlertCentre : public CFrameMgrFeature, public IAlertHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    void InitAlertCentre() override;
    void LogoutAlertCentre() override;
    void OnMsgData(int16_t type) override;
    void OpenAlertedSymbol(const CString& symbol) override;

private:
    void ShowAlertSettings(const CString& symbol);
    void ShowAlertHistory();
    void OnAlertSettings() { ShowAlertSettings({}); }
    void OnUpdateForUser(CCmdUI* command) { command->Enable(IsLoggedIn()); }
    LRESULT OnAlertSetup(WPARAM, LPARAM setup);

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CAlertCentre)

BEGIN_MESSAGE_MAP(CAlertCentre, CFrameMgrFeature)
ON_MESSAGE(WM_ALERT_SETUP, OnAlertSetup)
ON_COMMAND(manager_command::AlertSettings, OnAlertSettings)
ON_COMMAND(manager_command::AlertHistory, ShowAlertHistory)
ON_UPDATE_COMMAND_UI_RANGE(manager_command::AlertSettings, manager_command::AlertHistory, OnUpdateForUser)
END_MESSAGE_MAP()

void CAlertCentre::InitAlertCentre()
{
    // Must come before the manager's setup below, which is given the data interface.
    if (auto* services = Services().GetQocMgr())
        InitWVSymbolAlertData(services->GetAlertMgrInterface(), ReadTodaysStrategyHits());
    InitWVSymbolAlertMgr(GetIWVSymbolAlertData());
}

void CAlertCentre::LogoutAlertCentre()
{
    LogoutWVSymbolAlertData();
    // The manager may not exist, for instance when no login has got that far.
    if (auto* alerts = GetMgrAlert())
        alerts->CloseHistory();
}

void CAlertCentre::OnMsgData(int16_t type)
{
    // Messages that come while there is no alert data are dropped.
    if (auto* alerts = GetIWVSymbolAlertData())
        alerts->OnMsgData(type);
}

void CAlertCentre::OpenAlertedSymbol(const CString& symbol)
{
    constexpr int TrendPage = 1;
    // Without an active main frame there is nowhere to open the chart, and the request lapses.
    if (auto* frame = Manager().GetActiveMainFrame())
        frame->OpenSymbolChartPage(symbol, TrendPage);
}

LRESULT CAlertCentre::OnAlertSetup(WPARAM, LPARAM setup)
{
    // The setup is a pointer that must stay valid until this returns. Without a user it is
    // ignored.
    if (setup && IsLoggedIn())
        ShowAlertSettings(reinterpret_cast<const AlertSetup*>(setup)->symbol);
    return 0;
}

// The symbol is empty when the menu command asks, as no particular one is meant then.
void CAlertCentre::ShowAlertSettings(const CString& symbol)
{
    CQoAlertMgr::SetupAlert(GetMgrAlert(), symbol, ActiveFrameWnd());
}

void CAlertCentre::ShowAlertHistory()
{
    if (IsLoggedIn())
        CQoAlertMgr::AlertHistory(GetSettingsFolder(), GetMgrAlert(), ActiveFrameWnd());
}
