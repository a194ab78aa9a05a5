#include "services/MgrGx2.h"

#include "libs/QOSProxy/QOSProxy.h"
#include "platform/win/menu.h"
#include "services/LoginDialogs.h"
#include "services/ManagerCommands.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/TradeSide.h"
#include "util/Config.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT AskLogoutText = 59391;
constexpr UINT NoConfigurationText = 37060;
constexpr UINT ConnectText = 65189;
constexpr UINT DisconnectText = 65190;

}

BEGIN_MESSAGE_MAP(CMgrGx2, CMgrObj)
ON_MESSAGE(WM_TRADESESSION, OnNotify)
END_MESSAGE_MAP()

CMgrGx2::CMgrGx2()
    : CMgrObj("Gx")
{
}

int CMgrGx2::InitPre(int*)
{
    return GxInitData(Services().GetQocMgr()->GetTradeRegistryPath());
}

int CMgrGx2::InitPos(CWnd* parent)
{
    if (!CMgrObj::InitPos(parent))
        return 0;
    m_tracker.Init(this);
    m_services.clear();
    for (int i = 0; i < GxPGetTSCount(); ++i) {
        GxTSInfo info {};
        if (!GxPGetTSInfo(i, &info)) {
            WriteProgramLog(LogError, "CMgrGx::InitPos() create CTradeSvcQoc2 fail.");
            continue;
        }
        m_services.push_back({ info.id, info.name });
        QOSAddTS(info.id, info.name);
    }
    return 1;
}

int CMgrGx2::TermPre()
{
    m_tracker.Fini();
    return CMgrObj::TermPre();
}

int CMgrGx2::TermPos()
{
    GxFiniData();
    return CMgrObj::TermPos();
}

const CMgrGx2::Service* CMgrGx2::At(int index) const
{
    return index >= 0 && index < GetTradeServiceCount() ? &m_services[static_cast<std::size_t>(index)] : nullptr;
}

CString CMgrGx2::GetTSID(int index) const
{
    auto* service = At(index);
    return service ? service->id : CString();
}

CString CMgrGx2::GetTradeServiceName(int index) const
{
    auto* service = At(index);
    return service ? service->name : CString();
}

int CMgrGx2::FindTradeServiceIndex(const CString& id) const
{
    auto found = std::ranges::find(m_services, id, &Service::id);
    return found == m_services.end() ? -1 : static_cast<int>(found - m_services.begin());
}

CString CMgrGx2::GetTradeServiceText(int index, const CString& name) const
{
    auto* service = At(index);
    if (!service)
        return {};
    auto found = service->texts.find(name);
    return found == service->texts.end() ? CString() : found->second;
}

int CMgrGx2::GetLoginServer(CString& name, CString& path, int index, int) const
{
    name = GetTradeServiceText(index, "LoginServer").Left(32);
    path = GetTradeServiceText(index, "LoginPath").Left(32);
    return !name.IsEmpty() && !path.IsEmpty();
}

int CMgrGx2::GetConnState() const
{
    auto active = DealMgr() ? FindTradeServiceIndex(DealMgr()->GetActServiceTSID()) : -1;
    return TradeConnState(std::max(active, 0));
}

int CMgrGx2::TradeConnState(int index) const
{
    auto* service = At(index);
    return service ? service->state : Idle;
}

void CMgrGx2::SetTradeConnState(int index, int state, int isForced)
{
    if (!At(index)) {
        WriteProgramLog(LogError, "TradeConnState() SetState fail.");
        return;
    }
    auto& service = m_services[static_cast<std::size_t>(index)];
    if (service.state == state && !isForced)
        return;
    service.state = state;
    auto* deals = DealMgr();
    if (deals)
        deals->SetTradeConnState(service.id, state);
    if (index == 0 && IsTradeLoginMode())
        GetMgrQos()->SetConnState(std::min<int>(state, LoggedIn));
    if (state != LoggedIn)
        return;
    if (deals && deals->GetActServiceTSID().IsEmpty())
        deals->SetActService(service.id);
    if (deals && Services().GetConfig())
        deals->LoadSetting(Services().GetConfig()->GetUserDataFolder());
    QOSSetTSStatus(service.id, 1);
    GetLoginDialogs().ShowLoginAlert(); // last, for it is modal
}

int CMgrGx2::SwitchTradeLogin(int index, int on, int isSilent)
{
    auto* host = GetServiceHost();
    if (on) {
        m_lastErrorMsg.Empty();
        m_lastErrorCode = m_lastLoginResult = 0;
        auto isLoggedIn = At(index) && host && TradeConnState(index) == Idle
            && !GetLoginDialogs().IsLoginDialogOpen(true) && GetLoginDialogs().RunTradeLogin(index, nullptr) == IDOK;
        if (!At(index))
            m_lastErrorMsg.LoadString(NoConfigurationText);
        if (isLoggedIn)
            GetLoginDialogs().RunLoginIDUpdate(GetTSID(index));
        CDealMgr::bDelayQuery = 0; // the dialog sets it; also after a cancelled login the views ask again
        return isLoggedIn;
    }
    if (TradeConnState(index) == Idle)
        return 1;
    if (!isSilent && host) {
        CString question;
        question.LoadString(AskLogoutText);
        if (host->ShowAppMessage(question, nullptr, MB_YESNO | MB_ICONQUESTION) != IDYES)
            return 0;
    }
    m_tracker.Abort(CRequestTracker::Cancelled);
    QOSSetTSStatus(GetTSID(index), 0);
    SetTradeConnState(index, Idle, 0);
    m_services[static_cast<std::size_t>(index)].texts.clear();
    return 1;
}

void CMgrGx2::LogoutAll()
{
    for (int i = 0; i < GetTradeServiceCount(); ++i)
        SwitchTradeLogin(i, 0, 1);
}

int CMgrGx2::Connect(int on, int reason)
{
    if (on)
        return SwitchTradeLogin(0, 1, 0);
    if (GetTradeServiceCount() > 0 && !SwitchTradeLogin(0, 0, reason != 0))
        return 0;
    LogoutAll();
    return GetMgrQos()->Connect(0, 1);
}

BOOL CMgrGx2::FillTradeMenu(CMenu& menu)
{
    CString connect, disconnect;
    connect.LoadString(ConnectText);
    disconnect.LoadString(DisconnectText);
    for (int i = 0; i < GetTradeServiceCount(); ++i) {
        CMenu service;
        service.CreatePopupMenu();
        auto isOn = TradeConnState(i) != Idle;
        service.AppendMenu(
            MF_STRING | (isOn ? MF_GRAYED : 0u), manager_command::FirstConnect + static_cast<UINT>(i), connect);
        service.AppendMenu(
            MF_STRING | (isOn ? 0u : MF_GRAYED), manager_command::FirstDisconnect + static_cast<UINT>(i), disconnect);
        menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(service.Detach()), GetTradeServiceName(i));
    }
    return GetTradeServiceCount() > 0;
}

void CMgrGx2::AddNotifyWnd(int message, HWND window)
{
    if (message == WM_TRADESESSION && std::ranges::find(m_notifyWnds, window) == m_notifyWnds.end())
        m_notifyWnds.push_back(window);
}

LRESULT CMgrGx2::OnNotify(WPARAM kind, LPARAM record)
{
    for (std::size_t i = 0; i < m_notifyWnds.size(); ++i) {
        if (IsWindow(m_notifyWnds[i]))
            ::SendMessage(m_notifyWnds[i], WM_TRADESESSION, kind, record);
    }
    return 0;
}
