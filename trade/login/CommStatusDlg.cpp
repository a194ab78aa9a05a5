#include "trade/login/CommStatusDlg.h"

#include "libs/program/Common.h"
#include "libs/quotes/RwObj.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/LoginState.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/StockMgr.h"
#include "trade/login/ChangeServerGroupDlg.h"
#include "util/DialogParts.h"
#include "util/Services.h"

IMPLEMENT_DYNAMIC(CCommStatusDlg, CXTResizeDialog)

namespace {

constexpr UINT CommStatusTemplateId = 374;
constexpr UINT_PTR TrafficTimer = 430;
constexpr UINT TrafficMs = 500;

enum : int {
    ConnectedSince = 7030,
    State = 7031,
    LastData = 7032,
    Frames = 7033,
    Bytes = 7034,
    Errors = 7035,
    LocalAddress = 7036,
    LoginServer = 7041,
    RealTimeServer = 7042,
    PullServer = 7043,
    DatabaseServer = 7044,
    WebServer = 7045,
    ServerGroup = 7046,
    Mode = 7047,
    SwitchButton = 26136,
};

int GetConnCode()
{
    auto* host = GetHost<IConnectionHost>();
    return host ? host->GetConnStatus() : ConnNone;
}

CString GetConnModeText(int code, const CString& stateText)
{
    constexpr std::pair<int, UINT> Texts[] = {
        { ConnPush, 63727 },
        { ConnPushLost, 63728 },
        { ConnNetworkDown, 63729 },
        { ConnNetworkAbsent, 63729 },
        { ConnNetworkBroken, 63730 },
        { ConnServerCheck, 63732 },
        { ConnPolling, 63733 },
        { ConnPollingLost, 63734 },
        { ConnHttp, 63735 },
        { ConnHttpLost, 63736 },
    };
    constexpr int CodesWithoutMode[] = { 201, 202, 203, 299 };
    if (code == ConnNone)
        return stateText;
    if (auto known = std::ranges::find(Texts, code, [](auto& entry) { return entry.first; }); known != std::end(Texts))
        return GetString(known->second);
    return std::ranges::count(CodesWithoutMode, code) ? "" : "Auto";
}

}

BEGIN_MESSAGE_MAP(CCommStatusDlg, CXTResizeDialog)
ON_WM_SHOWWINDOW()
ON_WM_TIMER()
ON_WM_DESTROY()
ON_BN_CLICKED(SwitchButton, OnSwitchServerGroup)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

CCommStatusDlg::CCommStatusDlg()
    : CXTResizeDialog(CommStatusTemplateId)
{
}

CCommStatusDlg::~CCommStatusDlg()
{
    DestroyWindow();
}

BOOL CCommStatusDlg::OnInitDialog()
{
    CXTResizeDialog::OnInitDialog();
    SetProgramIcon(*this);
    for (int field = ConnectedSince; field <= Mode; ++field) {
        if (GetDlgItem(field))
            SetResize(field, { 0, 0 }, { 1, 0 });
    }
    SetResize(SwitchButton, { 1, 1 }, { 1, 1 });
    SetResize(IDOK, { 1, 1 }, { 1, 1 });
    auto address = Services().GetQocMgr()->GetLocalAddress();
    SetDlgItemText(LocalAddress, address.IsEmpty() ? CString("Undefined") : address);
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    GotoDlgCtrl(GetDlgItem(IDOK));
    return FALSE;
}

void CCommStatusDlg::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    CXTResizeDialog::OnDestroy();
}

void CCommStatusDlg::OnShowWindow(BOOL isShown, UINT status)
{
    CXTResizeDialog::OnShowWindow(isShown, status);
    KillTimer(TrafficTimer);
    if (!isShown)
        return;
    RefreshServerInfo();
    RefreshState();
    RefreshTraffic();
    SetTimer(TrafficTimer, TrafficMs);
}

void CCommStatusDlg::OnTimer(UINT_PTR id)
{
    if (id == TrafficTimer)
        RefreshTraffic();
    else
        CXTResizeDialog::OnTimer(id);
}

void CCommStatusDlg::SetConnStatus(int state, const CString& text)
{
    if (state < StateConnected)
        return;
    m_stateText = text;
    if (state == StateConnected) {
        m_stateText += RwRTGetPullState() ? "(HTTP)" : "";
        m_connectedSince = CTime::GetCurrentTime().Format("%Y/%m/%d %H:%M:%S");
    }
    if (!GetSafeHwnd())
        return;
    RefreshServerInfo();
    RefreshState();
}

void CCommStatusDlg::RefreshServerInfo()
{
    CString address, path;
    GetLoginServer(address, path);
    SetDlgItemText(LoginServer, address + " - " + path);
    RwSInfo servers {};
    GetMgrQos()->GetRwSInfo(&servers);
    SetDlgItemText(RealTimeServer, servers.rt);
    SetDlgItemText(PullServer, servers.pull);
    SetDlgItemText(DatabaseServer, servers.db);
    SetDlgItemText(WebServer, servers.web);
    auto id = GetLoginItem(LoginItem::ServerGroupId), name = GetLoginItem(LoginItem::ServerGroupName);
    SetDlgItemText(ServerGroup, name.IsEmpty() ? id : id + "[" + name + "]");
}

void CCommStatusDlg::RefreshState()
{
    SetDlgItemText(State, m_stateText);
    SetDlgItemText(ConnectedSince, m_connectedSince);
    SetDlgItemText(Mode, GetConnModeText(GetConnCode(), m_stateText));
}

void CCommStatusDlg::RefreshTraffic()
{
    RwFrameSummary traffic;
    if (!RwGetFrameSummary(&traffic))
        return;
    if (traffic.lastTime != 0)
        SetDlgItemText(LastData, CTime(traffic.lastTime).Format("%H:%M:%S"));
    SetDlgItemText(Frames, std::to_string(traffic.frames).c_str());
    SetDlgItemText(Bytes, std::to_string(traffic.bytes).c_str());
    SetDlgItemText(Errors, std::to_string(traffic.errors).c_str());
}

void CCommStatusDlg::OnSwitchServerGroup()
{
    CChangeServerGroupDlg dialog(m_groups, this);
    if (qoDoModal(&dialog) == IDOK && GetSafeHwnd() && !dialog.GetChosenGroupID().IsEmpty())
        ShowSwitchNotice(dialog.GetChosenGroupID());
}

void CCommStatusDlg::ShowSwitchNotice(const CString& groupId)
{
    m_notice = std::make_unique<CChangeServerGroupMsgDlg>(groupId);
    // A near server may have answered before the dialog has gone.
    if (m_notice->Show(this) && GetMgrRw()->GetConnState() == StateConnected)
        m_notice->ShowDone();
}

LRESULT CCommStatusDlg::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    auto* command = kind == QOS_Command ? reinterpret_cast<const QosCommand*>(payload) : nullptr;
    if (command && command->command == QOSC_State && std::atoi(command->text) == StateConnected && m_notice)
        m_notice->ShowDone();
    return 0;
}
