/*
 * Takes in the messages of the quote, login and trade services at one window and passes them on to
 * the windows registered with AddNotifyWnd. Handlers mostly bring the shared lists, rights and
 * hosts up to date first, then SendNotifyWndMsg makes a pass over the windows, which so find the
 * new state when they read it. Leaving a trade service runs the other way round. The hub can be
 * reached through s_hub from construction to destruction, but its lists exist only from Init to
 * Term.
 */
#include "services/StockMgr.h"

#include "libs/login/QOSProxy.h"
#include "libs/login/VelProxy.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/StockMgr2.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "platform/text/time.h"
#include "platform/win/modal.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrMsg.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/RecentSymbols.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"

namespace {

constexpr UINT WM_SHOWTEXT = WM_USER + 0xcb; // lParam CString*
constexpr int SlowPassMs = 200;

CStockMgr* s_hub = nullptr;
// Empty means that the next sign-in is the first one, which is when OnTradeService reloads the
// trade files.
std::set<CString> s_tradeServices; // that are signed in

// Builds a whole new table and swaps it in, so nothing of the last user's rights can remain.
// RwApplyRights comes after the swap because it has to work with the new table.
void ReloadExchAuthSet()
{
    ExchAuthTable table;
    table.SetOthers(GetExtraValue("OtherExchanges").Std());
    // An entitlement that is switched off is still entered, with an empty right, rather than left
    // out of the table.
    for (auto& entitlement : GetEntitlements(EntitlementKind::Exchange))
        table.Add(std::atoi(entitlement.id), entitlement.on ? entitlement.rtAuth : "");
    SetExchAuthTable(std::move(table));
    RwApplyRights();
}

// There may have been no room when they were edited, and there is now. What an open dialog holds isn't agreed to yet.
void SaveAtLast(CQOSymbolListMgr* lists, CQOTitleMgr* titles)
{
    if (!GetModalWindows().empty())
        return;
    if (lists && lists->HasUnsavedLists())
        lists->SaveSymbolList();
    if (titles && titles->HasUnsavedTitles())
        titles->SaveTitleList(titles->GetTitleList());
}

// Each store and each window that goes with the accounts is a host of its own.
template <class Subject, class... Parameters, class... Arguments>
void TellAll(void (Subject::*operation)(Parameters...), Arguments&... arguments)
{
    // Hosts that don't implement Subject are passed over by the cast. The arguments go on as
    // lvalues and are not moved, since several hosts may get the same ones.
    auto* manager = GetServiceHost();
    for (auto* candidate : manager ? manager->ListSubjectHosts() : std::vector<CObject*>()) {
        if (auto* host = dynamic_cast<Subject*>(candidate))
            (host->*operation)(arguments...);
    }
}

// The payload is the address of an object that belongs to the sender. Callers must rule out null
// first and may not keep the reference after the message has been handled.
template <class Type> const Type& At(LPARAM payload)
{
    return *reinterpret_cast<const Type*>(payload);
}

}

CStockMgr* GetSymbolHub()
{
    return s_hub;
}

CQOSymbolListMgr* GetSymbolLists()
{
    return s_hub ? s_hub->GetSymbolListMgr() : nullptr;
}

std::optional<int> GetSymbolType(const CString& symbol)
{
    // A failed lookup returns 0 and gives nothing, so a type that is really 0 can still be told
    // from an unknown symbol.
    int type = 0;
    return s_hub && s_hub->LookUpSymbolGetInt(market::FieldSymbolType, symbol, type) ? std::optional(type)
                                                                                     : std::nullopt;
}

BEGIN_MESSAGE_MAP(CStockMgr, CWnd)
ON_MESSAGE(WM_RW_NOTIFY, OnRwNotify)
ON_MESSAGE(WM_QOS_NOTIFY, OnQOSNotify)
ON_MESSAGE(WM_TRADEMSG, OnMsgNotify)
ON_MESSAGE(WM_VEL_NOTIFY, OnVelNotify)
ON_MESSAGE(WM_TRADEMSG2, OnMsgNotify2)
ON_MESSAGE(WM_SHOWTEXT, OnShowText)
END_MESSAGE_MAP()

CStockMgr::CStockMgr()
{
    s_hub = this;
}

CStockMgr::~CStockMgr()
{
    // Term may have been called before. A second run does no harm: the pointers are null by then
    // and IsWindow guards the window. s_hub is cleared last, so code that runs during Term still
    // finds the hub.
    Term();
    s_hub = nullptr;
}

BOOL CStockMgr::Create(CWnd* parent, UINT id)
{
    // Without WS_VISIBLE and with an empty rectangle the window never shows; it is there to
    // receive messages.
    return CWnd::Create(nullptr, "", WS_CHILD, {}, parent, id);
}

// Unsaved lists and titles are written first, while they still exist. The cloud service and the
// symbol search were given a plain pointer to the lists, so both let go of it before m_symbolLists
// is destroyed.
void CStockMgr::Term()
{
    SaveAtLast(m_symbolLists.get(), m_titles.get());
    m_newsCage.reset();
    qoStockFini();
    CStockKey::FreeInfoData();
    CStockAttr::FreeSpreadInfo();
    // If a pass is running, its loop compares the index with the size each time and so ends here.
    m_notifyWnds.clear();
    m_autoPlayList.reset();
    m_cloudLists.reset();
    SetSearchedLists(nullptr);
    m_symbolLists.reset();
    m_titles.reset();
    m_entitlements.clear();
    s_tradeServices.clear();
    if (IsWindow(m_hWnd))
        DestroyWindow();
}

int CStockMgr::AddNotifyWnd(HWND window)
{
    // A window that left during the running pass still has its entry. Adding it again clears the
    // mark, returns 1 and keeps its old place; for one that never left, the old mark is false and
    // the result 0.
    auto found = std::ranges::find(m_notifyWnds, window, &NotifyWnd::window);
    if (found != m_notifyWnds.end())
        return std::exchange(found->hasLeft, false);
    m_notifyWnds.push_back({ window });
    return 1;
}

int CStockMgr::RemoveNotifyWnd(HWND window)
{
    // Unknown windows and those already marked as gone give 0. During a pass the entry is only
    // marked, because erasing it would shift the next window into a position that the loop has
    // already passed.
    auto found = std::ranges::find(m_notifyWnds, window, &NotifyWnd::window);
    if (found == m_notifyWnds.end() || std::exchange(found->hasLeft, true))
        return 0;
    if (m_runningPasses == 0)
        m_notifyWnds.erase(found);
    return 1;
}

// SendMessage waits for each window, so a payload that points to the sender's data stays valid
// throughout the pass. A window may add or remove others, or start another pass, while it handles
// the message.
int CStockMgr::SendNotifyWndMsg(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto start = GetSteadyTime();
    // Passes can be nested, so this counts them rather than setting a flag. When an inner pass
    // ends, the count goes from 2 to 1 and the outer one still finds its entries in place.
    ++m_runningPasses;
    // An index is used because push_back during a pass may move the storage, which would break
    // iterators.
    for (std::size_t i = 0; i < m_notifyWnds.size(); ++i) { // who comes in meanwhile is told, too
        // The entry is copied just before sending, so a window removed earlier in the same pass
        // gets nothing. IsWindow leaves out those destroyed without having been removed.
        if (auto [window, hasLeft] = m_notifyWnds[i]; !hasLeft && IsWindow(window))
            ::SendMessage(window, message, wParam, lParam);
    }
    if (--m_runningPasses == 0)
        std::erase_if(m_notifyWnds, [](auto& entry) { return entry.hasLeft; });
    if (message == WM_RW_NOTIFY) {
        auto notify = DataNotify::FromMessage(wParam, lParam);
        if (auto exchange = notify.GetExchange(); exchange && notify.GetKind() == RWS_TradeInfoChange)
            WriteProgramLog(LogInformation, "$RWS_TradeInfoChange: ExchID = %d", *exchange);
        qoStockRwSDataNotify(notify);
    }
    // Whole milliseconds are compared: a difference of 200900 gives 200 and is not logged, 201000
    // gives 201 and is. The time includes nested passes and, for quotes, the call of
    // qoStockRwSDataNotify.
    if (auto elapsed = static_cast<int>((GetSteadyTime() - start) / 1000); elapsed > SlowPassMs) {
        WriteProgramLog(LogInformation,
            "CStockMgr::SendNotifyWndMsg over elapse error ! elapse = [%d]millisecs message=[%d:%d]", elapsed,
            static_cast<int>(message), static_cast<int>(wParam));
    }
    return 1;
}

LRESULT CStockMgr::OnRwNotify(WPARAM kind, LPARAM payload)
{
    if (!PrepareQuoteNotify(DataNotify::FromMessage(kind, payload)))
        return 0;
    return SendNotifyWndMsg(WM_RW_NOTIFY, kind, payload);
}

// Runs before the windows are told. Only the news kinds can return false; kinds without a case go
// to the windows unprepared.
bool CStockMgr::PrepareQuoteNotify(const DataNotify& notify)
{
    switch (notify.GetKind()) {
    case RWS_SystemStatus:
        OnSystemStatus(*notify.GetConnCode());
        break;
    case RWS_ExchChange:
        if (notify.HasPayload() && m_symbolLists)
            m_symbolLists->UpdateQOSymbolList();
        break;
    case RWS_ExchSymbolChage:
        if (auto* change = notify.AsExchSymbolChange(); change && m_symbolLists)
            m_symbolLists->UpdateExchSymbolChange(change->count, change->ids[0], change->exch, change->update);
        break;
    case RWS_InfoDataChange:
        OnInfoDataChange(*notify.GetInfoTable());
        break;
    case RWS_GropTypeChange:
        if (m_symbolLists)
            m_symbolLists->UpdateGroupType(*notify.GetGroupKind());
        break;
    case RWS_GroupChange:
        if (m_symbolLists)
            m_symbolLists->UpdateGroup(*notify.GetGroupKind(), notify.AsGroupChange()->groupId);
        break;
    case RWS_SpreadChange:
        CStockAttr::SetSpreadInfo();
        break;
    case RWS_DirectoryChange:
    case RWS_NewsProviderChange:
    case RWS_NewsSunrise:
    case RWS_NewsTick:
    case RWS_NewsTickList:
    case RWS_NewsCategoryChange:
        // The news cage decides whether the windows hear of it. Without a cage they don't.
        return m_newsCage && m_newsCage->OnNotify(notify) != 0;
    case RWS_ProductTradeInfoChange:
    case RWS_ProductExtendedDataChange:
        // The trade hub gets these in addition to the registered windows, not in their place.
        GetTradeHub()->Notify(notify);
        break;
    case RWS_ServerTime:
        OnServerTime();
        break;
    case RWS_MsgData:
        if (auto* data = notify.AsMsgData())
            TellHost(&IAlertHost::OnMsgData, data->type);
        break;
    default:
        break;
    }
    return true;
}

void CStockMgr::OnSystemStatus(int code)
{
    TellHost(&IConnectionHost::SetConnStatus, code);
    // Codes that mean neither connected nor lost reach SetConnStatus only; m_bQuoteConnected keeps
    // its last value.
    if (!IsConnectedCode(code) && !IsLostCode(code))
        return;
    m_bQuoteConnected = IsConnectedCode(code);
    // After a logout the frames show that, not a lost connection.
    if (m_bQuoteConnected || !GetMgrRw() || GetMgrRw()->GetConnState() != StateLoggedOut)
        TellHost(&IConnectionHost::UpdateCommStatusState, m_bQuoteConnected ? StateConnected : StateLost);
    TellHost(&IPluginHost::SetQuoteConnected, m_bQuoteConnected);
}

void CStockMgr::OnInfoDataChange(int info)
{
    CStockKey::SetInfoData(info);
    auto* parameters = Services().GetSysParam();
    // Only the table of symbol kinds can affect the colour sections, and settings are saved only
    // if CheckColorSections reports something.
    if (info != market::InfoSymbolKinds || !parameters || !parameters->CheckColorSections())
        return;
    parameters->SaveAndNotify();
    TellHost(&IUserFilesHost::RefreshColors);
    QOSCall("", -1, QOSC_Colors);
}

void CStockMgr::OnServerTime()
{
    auto* host = GetHost<IClockHost>();
    if (!host)
        return;
    CTime now(static_cast<time_type>(host->GetServerTime()));
    // Date and time are packed as decimal digits: 5 March 2024, 09:07:30 becomes 20240305 and
    // 90730.
    auto date = (now.GetYear() * 100L + now.GetMonth()) * 100 + now.GetDay();
    auto time = (now.GetHour() * 100L + now.GetMinute()) * 100 + now.GetSecond();
    if (IsVelServiceOn())
        VelSetServerTime(date, time);
}

LRESULT CStockMgr::OnQOSNotify(WPARAM kind, LPARAM payload)
{
    // Without a payload there is nothing to read, so the message goes to the windows as it is. The
    // cases below can rely on a valid pointer.
    if (!payload)
        return SendNotifyWndMsg(WM_QOS_NOTIFY, kind, payload);
    switch (kind) {
    case QOS_LoginAnswer:
        if (At<int>(payload) == market::LoginAccepted) {
            ReloadExchAuthSet(); // no price is shown by the rights of whoever was here before
            OnLoggedIn();
        } else if (At<int>(payload) == market::LoggedOut)
            OnLoggedOut();
        break;
    case QOS_Command:
        OnCommand(At<QosCommand>(payload));
        break;
    case QOS_TradeService:
        OnTradeService(At<QosTSState>(payload));
        // OnTradeService makes the pass itself, at a different moment for signing in and out. A
        // break here would tell the windows twice.
        return 1;
    case QOS_Holding:
        OnHolding(At<QosHolding>(payload));
        break;
    default:
        break;
    }
    return SendNotifyWndMsg(WM_QOS_NOTIFY, kind, payload);
}

// m_strUserId is kept on purpose: OnLoggedIn compares it with the next user to see whether
// somebody else has come.
void CStockMgr::OnLoggedOut()
{
    SaveAtLast(m_symbolLists.get(), m_titles.get());
    if (auto* setting = GetLoginSetting())
        setting->UserIDFull2(m_strUserId);
    TellHost(&ICloudHost::OnCloudLogout);
    TellHost(&IPluginHost::ConnectCommandService, false);
    ClearExchAuthMap();
    if (!m_features.IsEmpty() && m_symbolLists)
        m_symbolLists->RemoveExtraQOInfo();
    // Emptied so that another logout doesn't remove the extra lists again; the next login fills it
    // anew.
    m_features.Empty();
    TellHost(&IAlertHost::LogoutAlertCentre);
}

void CStockMgr::OnCommand(const QosCommand& command)
{
    if (command.command == QOSC_State)
        OnStateCommand(std::atoi(command.text));
    // Called for state commands too; they have no case there and change nothing more.
    OnLoginCommand(command);
}

void CStockMgr::OnStateCommand(int state)
{
    auto* host = GetHost<IConnectionHost>();
    if (state == StateLoggedOut && host) {
        // The present status code is turned into its lost counterpart, not replaced by a fixed
        // one.
        host->SetConnStatus(ToLostCode(host->GetConnStatus()));
        host->UpdateCommStatusState(StateLost);
    } else if (state == StateLoggedIn) {
        ReloadExchAuthSet();
        if (auto* recent = Services().GetRecentSymbolMgr())
            recent->Reload();
    }
}

// Signing in loads the files before the windows are told, so that they find them. Signing out
// tells the windows first, then updates the accounts, saves the files and, if no connection is
// left, reports the trade logout.
void CStockMgr::OnTradeService(const QosTSState& state)
{
    auto notify = [&] { SendNotifyWndMsg(WM_QOS_NOTIFY, QOS_TradeService, reinterpret_cast<LPARAM>(&state)); };
    if (m_symbolLists)
        m_symbolLists->UpdateTSLogin(state.tsid);
    if (!state.on) {
        s_tradeServices.erase(state.tsid);
        notify(); // the windows still have the accounts
        DealMgr()->UpdateAccount(state.tsid);
        // Saved whenever a service is left, even if others stay signed in.
        TellAll(&ITradeFilesHost::SaveUserTradeFiles);
        if (!DealMgr()->IsConnected())
            TellAll(&ITradeHost::OnTradeLogout);
        return;
    }
    auto folder = Services().GetConfig() ? Services().GetConfig()->GetUserDataFolder() : CString();
    // If A signs in, then B, only A causes a reload. Once both have left, the next one does so
    // again.
    if (s_tradeServices.empty()) // else somebody is working with what they hold
        TellAll(&ITradeFilesHost::ReloadUserTradeFiles, folder);
    s_tradeServices.insert(state.tsid);
    notify();
}

void CStockMgr::SaveTradeFiles()
{
    TellAll(&ITradeFilesHost::SaveUserTradeFiles);
}

void CStockMgr::ReloadTradeFiles()
{
    // Needs a config; OnLoggedIn calls this only when there is one. DealMgr reads its settings
    // before the hosts load their files from the same folder.
    auto folder = Services().GetConfig()->GetUserDataFolder();
    DealMgr()->LoadSetting(folder);
    TellAll(&ITradeFilesHost::ReloadUserTradeFiles, folder);
}

void CStockMgr::OnHolding(const QosHolding& holding)
{
    if (m_symbolLists)
        m_symbolLists->UpDataTSAccHodling(holding.tsid, holding.account, holding.kind);
    // Sent, not posted, because the holding belongs to the caller and its address is good only
    // during the call. The registered windows get it afterwards from OnQOSNotify.
    GetTradeHub()->SendMessage(WM_QOS_NOTIFY, QOS_Holding, reinterpret_cast<LPARAM>(&holding)); // to the trade windows
}

LRESULT CStockMgr::OnMsgNotify(WPARAM kind, LPARAM payload)
{
    constexpr const char* SalesLine = "12";
    constexpr int SalesIdLength = 16;
    if (payload && kind == TradeMsgNewLine) {
        auto& symbol = At<CMsgSymbol>(payload);
        auto end = std::min(symbol.firstNew + symbol.newCount, symbol.lines.GetSize());
        for (int i = std::max(symbol.firstNew, 0); i < end; ++i) {
            auto& line = symbol.lines[i];
            // After the two characters of the mark come up to 16 of the id. If VelAsyncTDFReady
            // accepts it, the message ends here and the windows don't get it.
            if (line.Left(2) == SalesLine && VelAsyncTDFReady(line.Mid(2, SalesIdLength)))
                return 1;
        }
    }
    return SendNotifyWndMsg(WM_TRADEMSG, kind, payload);
}

LRESULT CStockMgr::OnVelNotify(WPARAM kind, LPARAM payload)
{
    return SendNotifyWndMsg(WM_VEL_NOTIFY, kind, payload);
}
LRESULT CStockMgr::OnMsgNotify2(WPARAM kind, LPARAM payload)
{
    return SendNotifyWndMsg(WM_TRADEMSG2, kind, payload);
}

// From the cloud's synchronisation and the frames: lists or alerts were exchanged as a whole.
void CStockMgr::ShowInMainFrames(const CString& text)
{
    // The text is copied to the heap because the caller's may be gone when the message arrives.
    // Posting also moves the work to the thread of this window, where OnShowText takes over the
    // copy.
    PostMessageOwned(m_hWnd, WM_SHOWTEXT, 0, reinterpret_cast<LPARAM>(new CString(text)),
        [](LPARAM payload) { delete reinterpret_cast<CString*>(payload); });
}

LRESULT CStockMgr::OnShowText(WPARAM, LPARAM payload)
{
    // Taken over before the host is looked up, so the text is freed even when there is none.
    std::unique_ptr<CString> text(reinterpret_cast<CString*>(payload));
    if (auto* host = GetServiceHost())
        host->ShowInMainFrames(*text);
    return 0;
}
