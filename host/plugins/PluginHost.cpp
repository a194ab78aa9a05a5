/*
 * Ties the add-ons to the life of the program and to the messages of the frame manager. Init
 * connects the application object, DestroyWindows ends the tasks and unloads the libraries, and
 * Term undoes the rest. Login notices go on to the libraries and to the event sinks, and the first
 * login may lead to a question about waiting smart orders. Commands run through the
 * CPluginCommands of the first main frame, which in turn uses the registry kept here.
 */
#include "host/plugins/PluginHost.h"

#include "host/plugins/PluginCommands.h"
#include "libs/alerts/AlertMgr.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Unasked.h"
#include "platform/res/module.h"
#include "services/accounts/TradeSvcAccount.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/FrameMessages.h"

// What a plug-in is told of the user.
enum UIAction { TradeLogout = 3, TradeLogin = 5 };

REGISTER_FEATURE(CPluginHost)

BEGIN_MESSAGE_MAP(CPluginHost, CFrameMgrFeature)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_FRAMEMGR_FRAMEGONE, OnWindowGone)
ON_MESSAGE(WM_PLUGIN_OPENSMARTORDER, OnOpenSmartOrder)
END_MESSAGE_MAP()

CPluginHost::CPluginHost(IFeatureFrameMgr& manager)
    : CFrameMgrFeature(manager)
    , m_app(manager)
    , m_registry(m_app, manager.GetWnd())
{
}

bool CPluginHost::Init()
{
    if (auto* alerts = GetMgrAlert())
        alerts->AddAlertHistDlg(&m_app);
    GetSymbolHub()->AddNotifyWnd(ManagerWnd()->m_hWnd);
    return m_app.Init();
}

void CPluginHost::DestroyWindows()
{
    m_app.EndTasks();
    m_registry.UnloadAll();
}

void CPluginHost::Term()
{
    // After an earlier DestroyWindows the registry is already empty, so its part does nothing the
    // second time.
    DestroyWindows();
    if (auto* alerts = GetMgrAlert())
        alerts->AddAlertHistDlg(nullptr);
    m_app.Term();
}

LRESULT CPluginHost::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind != QOS_TradeService || !payload)
        return 0;
    bool isLoggedIn = reinterpret_cast<const QosTSState*>(payload)->on;
    // The two audiences get different numbers: libraries 5 or 3, event sinks 0 or 1 for logged in
    // or out.
    m_registry.TellUIAction(isLoggedIn ? TradeLogin : TradeLogout, 0);
    m_app.NotifyLoginState(isLoggedIn);
    // The state is stored at every notice, but the check needs a change from off to on. For on,
    // on, off, on it runs at the first and the fourth.
    if (!std::exchange(m_isTrading, isLoggedIn) && isLoggedIn) // not for each further id
        CheckSmartOrderTasks();
    return 0;
}

LRESULT CPluginHost::OnWindowGone(WPARAM window, LPARAM)
{
    // The pointer is first looked up by its value, so a window that the registry doesn't hold is
    // not touched.
    if (window)
        m_registry.Release(reinterpret_cast<IExtUIWindow*>(window));
    return 0;
}

void CPluginHost::RunPluginCommand(const char* key)
{
    if (auto* commands = FindFrameFeature<CPluginCommands>(Manager().GetMainFrame(0)))
        commands->RunPluginCommand(key);
}

void CPluginHost::OpenQuickTrade()
{
    constexpr UINT TooManyText = 64145;
    // The helper is null as long as its window doesn't exist, and then there is nothing to count
    // the windows with.
    if (!m_app.GetQTHelper())
        return;
    if (m_app.GetQTHelper()->CanRegister())
        RunPluginCommand("QUICKTRADE");
    else
        Manager().ShowAppMessage(GetString(TooManyText), nullptr, MB_OK);
}

// ---- Smart orders -------------------------------------------------------------------------------------------------

LRESULT CPluginHost::OnOpenSmartOrder(WPARAM, LPARAM)
{
    RunPluginCommand("SAGELOT");
    return 1;
}

// Orders that wait are only watched while the plug-in runs.
void CPluginHost::CheckSmartOrderTasks()
{
    constexpr UINT TasksWaitText = 64144;
    // Loaded apart from the registry, just to ask, so that no window opens. The FreeLibrary below
    // gives back this one load, and a copy in the registry stays.
    auto module = LoadPlugIn(SmartOrderPlugin);
    auto* ask = module ? GetProcAddress<WVPluginCmdFunction>(module, "WVPluginCmd") : nullptr;
    auto* service = GetActiveSvcAccount();
    int waiting = 0;
    if (ask) {
        waiting = static_cast<int>(ask(0, service ? service->UID() : CString()));
        m_app.Helper().SetPluginVersion(ask(1, nullptr));
    }
    if (module)
        FreeLibrary(module);
    // The update check has to come after SetPluginVersion above. It is reached only when orders
    // wait and there is a login for stocks, and when it returns true the question is left out.
    if (!waiting || !DealMgr()->GetLogins().HasMarketGroup(GX_ACCOUNT_STOCK)
        || m_app.Helper().CheckPluginUpdate(ManagerWnd()))
        return;
    // The handler keeps the window handle instead of this object, so a late answer to a closed
    // window merely fails to be posted.
    ShowUnasked(ActiveFrameWnd(), GetString(TasksWaitText), MB_YESNO, [manager = ManagerWnd()->m_hWnd](int button) {
        if (button == IDYES)
            ::PostMessage(manager, WM_PLUGIN_OPENSMARTORDER);
    });
}
