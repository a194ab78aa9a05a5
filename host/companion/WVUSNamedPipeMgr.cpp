#include "host/companion/WVUSNamedPipeMgr.h"

#include "host/companion/CompanionProgram.h"
#include "host/companion/SetupStatus.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/Exchanges.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/web/QocUtil.h"
#include "services/accounts/TradeSvcAccount.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "trade/frame/TradeWorkspace.h"
#include "util/ProgramLog.h"
#include "util/TextLists.h"

#include <future>
#include <set>

namespace {

constexpr const char* CompanionPipe = "DataPipeZoltUS_WVUS";
constexpr const char* AllUSList = "ALLUSLIST";
constexpr int TradeWorkspaceNo = 5;
constexpr std::size_t MostWaiting = 1000;
constexpr int SendMs = 5000;
enum : UINT {
    LoggingInText = 35093,
    InstallingText = 51468,
    AskInstallText = 51470,
    OtherUserText = 51471,
    WatchListText = 51474,
};

CString GetKey()
{
    return GetLoginSetting() ? GetLoginSetting()->RwKey() : CString();
}

bool IsUSSymbol(const CString& symbol)
{
    return symbol.Mid(symbol.ReverseFind('.') + 1).CompareNoCase("US") == 0;
}

}

REGISTER_FEATURE(CWVUSNamedPipeMgr)

BEGIN_MESSAGE_MAP(CWVUSNamedPipeMgr, CFrameMgrFeature)
ON_MESSAGE(WM_COMPANION_MESSAGE, OnMessage)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

// ---- Start and end ------------------------------------------------------------------------------------------------

bool CWVUSNamedPipeMgr::Init()
{
    ForgetOldSetup();
    m_sender.Start();
    GetSymbolHub()->AddNotifyWnd(ManagerWnd()->m_hWnd);
    auto receive = [this, window = ManagerWnd()->m_hWnd](CString message) {
        std::lock_guard lock(m_lock);
        if (m_received.size() < MostWaiting) {
            m_received.push_back(std::move(message));
            PostMessage(window, WM_COMPANION_MESSAGE, 0, 0);
        }
    };
    if (!m_pipe.Open("DataPipe" + GetApplicationId().Std() + "_KV", receive))
        WriteProgramLog(LogWarning, "CWVUSNamedPipeMgr: another program has the pipe");
    return true;
}

void CWVUSNamedPipeMgr::DestroyWindows()
{
    constexpr auto LastWords = std::chrono::seconds(2);
    closewvus();
    auto sent = std::make_shared<std::promise<void>>();
    m_sender.Push([sent] { sent->set_value(); });
    sent->get_future().wait_for(LastWords);
    m_sender.Stop(false);
    if (m_setup.GetSafeHwnd())
        m_setup.DestroyWindow();
}

void CWVUSNamedPipeMgr::OnLoginState(int state)
{
    if (state == StateLoggedOut)
        closewvus();
}

LRESULT CWVUSNamedPipeMgr::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind == QOS_TradeService && payload) {
        bool hasLoggedIn = reinterpret_cast<const QosTSState*>(payload)->on;
        bool isFirst = hasLoggedIn && !m_isEnabled; // a further id asks nothing again
        SetEnable(hasLoggedIn || DealMgr()->IsConnected()); // one service may end while the user trades with another
        if (isFirst && GetCompanionBridge() && !CheckInstaller() && !CheckEOD(market::ExchangeUnitedStates))
            ShowUnasked(ActiveFrameWnd(), GetString(AskInstallText), MB_OKCANCEL, [](int button) {
                if (auto* companion = FindFrameMgrFeature<CWVUSNamedPipeMgr>(); companion && button == IDOK)
                    companion->ShowCompanionDownload();
            });
    } else if (kind == QOS_Holding && payload && GetSymbolLists()) {
        auto& holding = *reinterpret_cast<const QosHolding*>(payload);
        CString id = FormatText("%d%s", holding.kind, holding.account), name, symbols;
        if (holding.kind == GX_ACCOUNT_OVERSEAS && GetSymbolLists()->GetSymoblIDList(id, symbols, ListHolding)) {
            GetSymbolLists()->GetSymbolListName(id, name, ListHolding);
            SyncSymbolList(ListHolding, id, name, symbols);
        }
    }
    return 0;
}

ICompanionBridge* CWVUSNamedPipeMgr::GetCompanionBridge()
{
    return DealMgr()->GetConfigObject().GetText("USCompanion") == "0" ? nullptr : this;
}

// ---- The program itself -------------------------------------------------------------------------------------------

bool CWVUSNamedPipeMgr::CheckEOD(int exchange)
{
    auto entitlements = GetEntitlements(EntitlementKind::Exchange);
    auto found = std::ranges::find_if(entitlements, [&](auto& one) { return atoi(one.id) == exchange; });
    return found == entitlements.end() || !*found->rtAuth;
}

bool CWVUSNamedPipeMgr::CheckInstaller()
{
    if (!CompanionProgram::GetPath().IsEmpty())
        return true;
    m_status = Status::NotInstalled;
    return false;
}

bool CWVUSNamedPipeMgr::AskInstall()
{
    if (Manager().ShowAppMessage(GetString(AskInstallText), nullptr, MB_OKCANCEL) != IDOK)
        return false;
    ShowCompanionDownload();
    return true;
}

void CWVUSNamedPipeMgr::ShowCompanionDownload()
{
    if (Manager().ShowModelessDialog(&m_setup, CUserWVUSDlg::TemplateId))
        m_setup.PostMessage(WM_COMMAND, CUserWVUSDlg::Start);
}

bool CWVUSNamedPipeMgr::CheckReady(const CString& launchAction)
{
    auto tell = [&](UINT text) { return Manager().ShowAppMessage(GetString(text), nullptr, MB_OK), false; };
    if (!m_isEnabled)
        return false;
    auto progress = ReadSetupProgress();
    if (!CheckInstaller() && (progress == SetupProgress::NoFile || progress == SetupProgress::End)) {
        WriteSetupProgress(SetupProgress::Begin); // which the download, once it starts, goes on from
        if (!AskInstall())
            WriteSetupProgress(SetupProgress::NoFile);
        return false;
    }
    if (progress == SetupProgress::Begin)
        return false;
    if (progress == SetupProgress::Download)
        return ShowCompanionDownload(), false;
    if (progress == SetupProgress::Setup)
        return tell(InstallingText);
    if (!CompanionProgram::IsRunning())
        return Launch(launchAction), false;
    if (CompanionProgram::GetUserKey().CompareNoCase(GetKey()) != 0)
        return tell(OtherUserText);
    return m_status == Status::LoggedIn || tell(LoggingInText);
}

void CWVUSNamedPipeMgr::Launch(const CString& action)
{
    auto* account = GetActiveSvcAccount();
    auto entitlements = GetEntitlements(EntitlementKind::Exchange);
    if (!account || entitlements.empty()) {
        WriteProgramLog(LogError, "CWVUSNamedPipeMgr: no account or entitlements to start the companion with");
        return;
    }
    CString rights;
    for (auto& one : entitlements)
        rights += (rights.IsEmpty() ? "" : ",") + CString(FormatText("%s:%s", one.id, one.rtAuth));
    auto& start = Services().GetQocMgr()->GetStart();
    auto parameters = FormatLaunchText({ { "Ver", "1.0" }, { "ID", account->UID() },
        { "APPID", GetLoginSetting()->AppID() }, { "TSID", DealMgr()->GetActServiceTSID() }, { "RealAuth", rights },
        { "QOCVER", start.version + "," + start.languageCode + "," + GetApplicationId() }, { "Action", action } });
    m_status = Status::Launched;
    bool isStarted = CompanionProgram::Launch(parameters, GetKey());
    WriteProgramLog(LogInformation, "CWVUSNamedPipeMgr: started the companion: %d %s", int(isStarted), parameters);
}

// ---- To the companion ---------------------------------------------------------------------------------------------

void CWVUSNamedPipeMgr::Open(const char* action, const char* launchAction, const char* name, const CString& value)
{
    if (CheckReady(launchAction + ("?" + value)))
        SendData({ action, { { name, value } } });
}

void CWVUSNamedPipeMgr::SyncSymbolList(int type, const CString& id, const CString& name, const CString& symbols)
{
    if (!CheckEOD(market::ExchangeUnitedStates))
        SendData({ "syncSymbollist",
            { { "type", CString(FormatText("%d", type)) }, { "listid", id }, { "listname", name },
                { "symbols", symbols } } });
}

void CWVUSNamedPipeMgr::SendData(const CompanionMessage& message)
{
    if (!CompanionProgram::IsRunning())
        return;
    m_sender.Push([text = FormatMessage(message, GetKey()), description = message.Describe()] {
        bool isSent = SendToPipe(CompanionPipe, text.Std(), SendMs);
        WriteProgramLog(isSent ? LogInformation : LogError, "CWVUSNamedPipeMgr: %s %s",
            isSent ? "sent" : "could not send", description);
    });
}

// ---- From the companion -------------------------------------------------------------------------------------------

LRESULT CWVUSNamedPipeMgr::OnMessage(WPARAM, LPARAM)
{
    CString text;
    {
        std::lock_guard lock(m_lock);
        if (m_received.empty())
            return 0;
        text = std::move(m_received.front());
        m_received.pop_front();
    }
    auto message = ReadMessage(text, GetKey());
    bool isHandled = message && HandleAction(*message);
    WriteProgramLog(LogInformation, "CWVUSNamedPipeMgr: got %s, handled %d",
        message ? message->Describe() : CString("a message of another user"), int(isHandled));
    return 1;
}

bool CWVUSNamedPipeMgr::HandleAction(const CompanionMessage& message)
{
    if (message.action == "quote2trade")
        return QuoteToTrade(message);
    if (message.action == "refreshallholding")
        return RefreshAllHoldings();
    if (message.action == "loginstate") {
        if (!message.texts.empty())
            m_status = message.Get("state") == "1" ? Status::LoggedIn : Status::LoggedOut;
        return !message.texts.empty();
    }
    return message.action == "getlist" && message.Get("listid").CompareNoCase(AllUSList) == 0 && SyncAllUSList();
}

// Fills an order form, which the user then sends or not.
bool CWVUSNamedPipeMgr::QuoteToTrade(const CompanionMessage& message)
{
    auto get = [&](const char* name, const char* otherName) {
        auto value = message.Get(name);
        return value.IsEmpty() ? message.Get(otherName) : value;
    };
    auto side = static_cast<GX_BS>(atoi(get("bs", "BS")));
    auto symbol = get("symbolid", "SymboID");
    auto price = atof(message.Get("price"));
    auto* frame = Manager().GetMainFrame(0);
    COrder order;
    if (!frame || (side != GX_BS_BUY && side != GX_BS_SELL) || !COrderUtil::SetSymbol(order, symbol))
        return false;
    CQocUtil::BringWnd2Top(frame->GetWnd());
    auto* trading = FindFrameFeature<CTradeWorkspace>(frame);
    if (frame->GetCurrentWorkspace() == TradeWorkspaceNo && trading)
        return trading->QuoteToTrade(symbol, static_cast<char>(side), price);
    order.SetSide(side);
    order.orderType = GX_OT_NONE;
    order.price = price;
    frame->OpenOrderDialog(&order);
    return true;
}

bool CWVUSNamedPipeMgr::RefreshAllHoldings()
{
    auto* lists = GetSymbolLists();
    for (int i = 0; lists && i < lists->GetSymbolListCount(ListHolding); ++i) {
        CString id, name, symbols;
        if (lists->GetSymbolListInfo(i, id, name, symbols, ListHolding))
            SyncSymbolList(ListHolding, id, name, symbols);
    }
    return lists != nullptr;
}

// Each symbol once, however many lists have it.
bool CWVUSNamedPipeMgr::SyncAllUSList()
{
    auto* lists = GetSymbolLists();
    std::set<CString> symbols;
    for (int i = 0; lists && i < lists->GetSymbolListCount(); ++i) {
        CString id, name, text;
        lists->GetSymbolListInfo(i, id, name, text);
        for (auto& symbol : SplitText(text, ',')) {
            if (IsUSSymbol(symbol))
                symbols.insert(symbol);
        }
    }
    if (lists)
        SyncSymbolList(ListUser, AllUSList, GetString(WatchListText), JoinText({ symbols.begin(), symbols.end() }));
    return lists != nullptr;
}
