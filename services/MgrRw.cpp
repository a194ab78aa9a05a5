#include "services/MgrRw.h"

#include "libs/alerts/SymbolAlertData.h"
#include "libs/orders/StockMgr2.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "libs/text/Texts.h"
#include "platform/file/path.h"
#include "platform/xml/dom.h"
#include "services/LoginControl.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrAlert.h"
#include "services/MgrQos.h"
#include "services/push/PushMsgData.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/SmallMgrs.h"
#include "services/SpreadRuleTable.h"
#include "services/StockMgr.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT WM_SYSTEMMESSAGE = WM_USER + 0x79; // lParam CString*
constexpr UINT WM_ALERTHITS = WM_USER + 0x7a;
constexpr UINT WM_CLOUDFILE = WM_USER + 0x7b; // lParam CloudUserDataItem*
constexpr UINT WM_DIFFERENTSESSION = WM_USER + 0x7c;

template <class Type> void DeletePayload(LPARAM payload)
{
    delete reinterpret_cast<Type*>(payload);
}

CString Describe(const RwSInfo& servers)
{
    return FormatText(
        "Html[%s] DB[%s] RT[%s:%d] Pull[%s]", servers.web, servers.db, servers.rt, servers.rtPort, servers.pull);
}

}

BEGIN_MESSAGE_MAP(CMgrRw, CMgrObj)
ON_MESSAGE(WM_RW_NOTIFY, OnNotify)
ON_MESSAGE(WM_SYSTEMMESSAGE, OnSystemMessage)
ON_MESSAGE(WM_ALERTHITS, OnAlertHits)
ON_MESSAGE(WM_CLOUDFILE, OnCloudFile)
ON_MESSAGE(WM_DIFFERENTSESSION, OnDifferentSession)
END_MESSAGE_MAP()

CMgrRw::CMgrRw()
    : CMgrObj("Rw")
{
}

int CMgrRw::InitPre(int*)
{
    m_pushQueue.Start();
    return RwInitData("");
}

int CMgrRw::InitPos(CWnd* parent)
{
    if (!CMgrObj::InitPos(parent))
        return 0;
    RwSetNotifyWnd(m_hWnd);
    RwAddMsgEvent([](int kind, const char* bytes, int length) {
        if (auto* manager = GetMgrRw())
            manager->OnPushMessage(kind, bytes, length);
    });
    return 1;
}

int CMgrRw::TermPre()
{
    if (IsWindow(m_hWnd)) {
        RwRemoveMsgEvent(nullptr);
        Connect(0, RwBothServers);
    }
    RwSetNotifyWnd(nullptr);
    m_pushQueue.Stop(true); // its jobs post to the window
    return CMgrObj::TermPre();
}

int CMgrRw::TermPos()
{
    m_pushQueue.Stop(true);
    RwFiniData();
    return CMgrObj::TermPos();
}

int CMgrRw::LoadServers()
{
    m_servers.emplace();
    if (!GetMgrQos()->GetRwSInfo(&*m_servers))
        m_servers.reset();
    return m_servers.has_value();
}

int CMgrRw::Connect(int on, int flags)
{
    if (!on) {
        m_state = StateLoggedOut;
        RwDisconnect(flags);
        if ((flags & RwDatabase) != 0)
            TellHost(&IRssHost::ConnectNews, false);
        return 1;
    }
    if (!LoadServers()) {
        WriteProgramLog(LogError, "CMgrRw::Connect: no quote server");
        SetConnState(StateLost);
        return 0;
    }
    SetConnState(StateConnecting);
    auto* setting = GetLoginSetting();
    RwSetAuth(setting->RwKey(), setting->ExchID());
    RwSetHttpMode(setting->ManualRT != 0);
    if (!RwConnect(flags)) {
        SetConnState(StateLost);
        return 0;
    }
    if ((flags & RwDatabase) != 0)
        TellHost(&IRssHost::ConnectNews, true);
    return 1;
}

void CMgrRw::ConnectAfterLogin()
{
    GetLoginSetting()->UpdateManualRT();
    SetStateFlag(0);
    Connect(1, RwBothServers);
}

void CMgrRw::SetConnState(int state)
{
    m_state = state;
    if (state >= StateConnected)
        TellHost(&IConnectionHost::SetLoginState, state, "");
}

int CMgrRw::SwapServerGroup(const CString& group)
{
    if (m_servers)
        WriteProgramLog(LogInformation, "Old Server: %s", Describe(*m_servers));
    if (!GetMgrQos()->SelectServerGroup(false, group) || !m_servers) {
        WriteProgramLog(LogInformation, "New Server: No Server Group to swap");
        return 0;
    }
    WriteProgramLog(LogInformation, "New Server: %s", Describe(*m_servers));
    if (auto* hub = GetSymbolHub())
        hub->SetHtmlServer(m_servers->web);
    SetConnState(StateLost);
    Connect(0, RwBothServers);
    if (m_stateFlag == 0)
        GetLoginSetting()->ManualRT = 0;
    Connect(1, RwBothServers);
    return 1;
}

CString CMgrRw::GetDefaultExchanges(CString& exchanges) const
{
    XmlDocument document;
    auto file = FindInstalledFile("DefExch.xml");
    exchanges = PathFileExists(file) && document.LoadFile(file) ? document.GetRoot().GetText().Trim() : CString();
    return exchanges;
}

void CMgrRw::RefreshSystem(CWnd* owner)
{
    TellHost(&ISessionHost::RunRefreshDialog, owner);
}

void CMgrRw::SendUpdateList()
{
    CString ids;
    for (auto& symbol : m_updates)
        ids += (ids.IsEmpty() ? "" : ",") + symbol;
    if (!ids.IsEmpty())
        RwUpdateData(ids, 1, "");
    m_updates.clear();
}

LRESULT CMgrRw::OnNotify(WPARAM kind, LPARAM)
{
    if (kind == RwDataWaiting)
        TakeWaiting();
    return 0;
}

int CMgrRw::CountWaiting() const
{
    return RwGetNotifyCount();
}

bool CMgrRw::TakeNotify()
{
    // On the stack: a receiver may open a dialog, whose loop brings the next notification in here.
    alignas(8) char payload[RwMaxPayload] = {};
    int kind = 0;
    if (!RwGetNotify(&kind, payload, sizeof payload))
        return false;
    Handle({ kind, payload });
    return true;
}

void CMgrRw::Handle(const DataNotify& notify)
{
    NotifyDataLibraries(notify);
    switch (notify.GetKind()) {
    case RWS_SystemStatus:
        OnSystemStatus(*notify.GetConnCode());
        break;
    case RWS_SpreadChange:
        CSpreadRuleTable::GetInstance().Reload();
        break;
    case RWS_Relogin:
        Connect(0, RwBothServers);
        Connect(1, RwBothServers);
        return;
    case RWS_DifferentSession:
        PostMessage(WM_DIFFERENTSESSION);
        return;
    case RWS_Warning:
        OnWarning(*notify.AsWarning());
        return;
    case RWS_InvalidFollow:
        WriteProgramLog(LogInformation, "RWS_InvalidFollow");
        return;
    default:
        break;
    }
    ForwardValue(WM_RW_NOTIFY, notify.GetWParam(), notify.GetLParam());
    if (!notify.GetProduct()) // the hub has passed these on
        GetTradeHub()->Notify(notify);
}

void CMgrRw::OnSystemStatus(int code)
{
    if (m_state == StateLoggedOut)
        return; // the frames show it already
    if (IsConnectedCode(code))
        SetConnState(StateConnected);
    else if (IsLostCode(code))
        SetConnState(StateLost);
}

void CMgrRw::OnWarning(const RwWarning& warning)
{
    auto* host = GetHost<IDelayHost>();
    if (!host)
        return;
    if (warning.kind >= 1 && warning.kind <= 3)
        host->SetWarning(warning.kind, warning.show != 0);
    host->ShowDelayWarning(warning.kind, warning.seconds, warning.show != 0);
}

LRESULT CMgrRw::OnDifferentSession(WPARAM, LPARAM)
{
    Connect(0, RwBothServers);
    Logout(1);
    CString text;
    text.LoadString(texts::RepeatedLogin);
    TellHost(&IConnectionHost::ShowLogoutNotice, text);
    return 0;
}

void CMgrRw::OnPushMessage(int kind, const char* bytes, int length)
{
    enum { SystemNoticeMessage = 0, UrgentAlert = 1, QueuedXml = 2 };
    if (IsTerminated() || length < 0)
        return;
    CString text(bytes, length);
    if (kind == SystemNoticeMessage) {
        PostMessageOwned(
            m_hWnd, WM_SYSTEMMESSAGE, 0, reinterpret_cast<LPARAM>(new CString(text)), DeletePayload<CString>);
    } else if (kind == UrgentAlert) {
        auto separator = text.Find('\n');
        if (separator < 0)
            return;
        auto hit = ReadAlertTriggerRecord(text.Mid(separator + 1).Std());
        hit->periodText = text.Left(separator);
        QueueHit(std::move(hit));
    } else if (kind == QueuedXml)
        m_pushQueue.Push([this, text] { ReadQueuedMessage(text); });
}

// On the queue's thread: posts, never sends, for at shutdown the user interface waits for this queue.
void CMgrRw::ReadQueuedMessage(const CString& text)
{
    auto message = ReadPushMsg(text);
    if (auto* file = std::get_if<CloudUserDataItem>(&message)) {
        if (file->IsSymbolList())
            PostMessageOwned(m_hWnd, WM_CLOUDFILE, 0, reinterpret_cast<LPARAM>(new CloudUserDataItem(*file)),
                DeletePayload<CloudUserDataItem>);
        else
            WriteProgramLog(LogInformation, "不做手機自選股同步!!(傳回的不是 SymbolList.xml)");
    } else if (auto* strategy = std::get_if<StrategyStoreData>(&message)) {
        if (strategy->hit)
            QueueHit(strategy->hit);
    } else if (auto* market = std::get_if<XSMarketData>(&message))
        WriteProgramLog(LogInformation, "XSMarketMsg: Type = %d", market->type);
}

void CMgrRw::QueueHit(std::shared_ptr<WVSymbolAlertCenterDataItem> hit)
{
    RwSymbolInfo known {};
    if (!RwGetSymbolInfo(hit->symbol, &known))
        return;
    {
        std::lock_guard lock(m_hitLock);
        m_hits.push_back(std::move(hit));
    }
    PostMessage(WM_ALERTHITS);
}

LRESULT CMgrRw::OnAlertHits(WPARAM, LPARAM)
{
    std::vector<AlertHit> hits;
    {
        std::lock_guard lock(m_hitLock);
        hits.swap(m_hits);
    }
    for (auto& hit : hits)
        AddPushedAlertHit(hit);
    return 0;
}

LRESULT CMgrRw::OnSystemMessage(WPARAM, LPARAM payload)
{
    std::unique_ptr<CString> text(reinterpret_cast<CString*>(payload));
    auto message = ReadSystemMessage(*text);
    if (!message || (!message->applicationId.IsEmpty() && message->applicationId != GetApplicationId()))
        return 0;
    auto* setting = GetLoginSetting();
    std::list<CString> read;
    setting->RTMsgReadList(read, true);
    if (std::ranges::find(read, message->id) != read.end())
        return 0;
    auto* board = GetHost<IMessageBoardHost>();
    auto* notices = GetHost<INoticeHost>();
    if (board)
        board->AddSystemMessage(*message);
    bool isShown
        = notices && notices->ShowSystemNotice({ message->content, message->title, message->date, message->address });
    if ((board || isShown) && !message->id.IsEmpty()) {
        read.push_back(message->id);
        setting->RTMsgReadList(read, false);
    }
    return 0;
}

LRESULT CMgrRw::OnCloudFile(WPARAM, LPARAM payload)
{
    std::unique_ptr<CloudUserDataItem> file(reinterpret_cast<CloudUserDataItem*>(payload));
    auto* host = GetHost<ICloudHost>();
    auto* hub = GetSymbolHub();
    if (!host || !hub)
        return 0;
    if (host->GetCloudListUpdate().CompareNoCase(file->LastUpdate) == 0)
        WriteProgramLog(LogInformation, "不做手機自選股同步!!(Last Update 相同)");
    else if (file->AppID.CompareNoCase(GetApplicationId()) != 0 || file->UserID.CompareNoCase(hub->GetUserId()) != 0)
        WriteProgramLog(LogInformation, "不做手機自選股同步!!(AppID or UserID 不同)");
    else if (constexpr int SymbolListFile = 1; host->SyncCloudFile(SymbolListFile, 0))
        WriteProgramLog(LogInformation, "手機自選股同步開始"); // how it ended is the host's to tell
    else
        WriteProgramLog(LogWarning, "手機自選股同步失敗!!");
    return 0;
}
