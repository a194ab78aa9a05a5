#include "app/dialogs/RefreshSysFirstDlg.h"

#include "app/SystemRefresh.h"
#include "libs/web/QocUtil.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"

IMPLEMENT_DYNAMIC(CRefreshSysFirstDlg, CDialog)

namespace {

constexpr UINT TemplateId = 389;
constexpr int StepsEdit = 1121;
constexpr int BusyBarPlace = 1152;
constexpr int SkipButton = 6679;
constexpr UINT SymbolsText = 37123;
constexpr UINT ExchangesText = 38983;

constexpr UINT_PTR SkipTimer = 2;
constexpr UINT SkipAfterMs = 15'000;

}

BEGIN_MESSAGE_MAP(CRefreshSysFirstDlg, CDialog)
ON_WM_TIMER()
ON_BN_CLICKED(SkipButton, OnCancel)
ON_MESSAGE(WM_REFRESHER, OnRefresher)
END_MESSAGE_MAP()

CRefreshSysFirstDlg::CRefreshSysFirstDlg(CWnd* parent)
    : CDialog(TemplateId, parent)
{
}

BOOL CRefreshSysFirstDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (m_pParentWnd)
        m_pParentWnd->ShowWindow(SW_HIDE);
    m_steps.SubclassDlgItem(StepsEdit, this);
    GetDlgItem(SkipButton)->EnableWindow(FALSE);
    GetDlgItem(SkipButton)->ShowWindow(SW_HIDE);
    if (m_busyBar.AttachTo(this, BusyBarPlace))
        m_busyBar.Start();
    SetTimer(SkipTimer, SkipAfterMs);
    if (!m_refresher.Start(this, std::make_shared<CSysUpdateRefresher>()))
        PostMessage(WM_REFRESHER, RefresherStopped);
    else if (!GetLoginSetting()->IsInitStateTold)
        GetMgrQos()->SetAppInitState(InitRefreshing);
    return TRUE;
}

void CRefreshSysFirstDlg::OnTimer(UINT_PTR id)
{
    KillTimer(id);
    GetDlgItem(SkipButton)->EnableWindow();
    GetDlgItem(SkipButton)->ShowWindow(SW_SHOW);
}

// The refresher's last message ends the dialog.
void CRefreshSysFirstDlg::OnCancel()
{
    if (GetDlgItem(SkipButton)->IsWindowEnabled())
        m_refresher.Stop();
}

LRESULT CRefreshSysFirstDlg::OnRefresher(WPARAM state, LPARAM step)
{
    if (state == RefresherProgress)
        ShowStep(static_cast<int>(step));
    else if (!std::exchange(m_isFinished, true))
        Finish(state == RefresherFinished);
    return 1;
}

void CRefreshSysFirstDlg::ShowStep(int step)
{
    auto name = step == RefreshExchanges ? GetString(ExchangesText) : GetRefreshItemName(step);
    CQocUtil::Report(&m_steps, step & RefreshSymbols ? GetString(SymbolsText) + " : " + name : name);
}

void CRefreshSysFirstDlg::Finish(bool isDone)
{
    m_busyBar.End();
    if (isDone)
        GetLoginSetting()->IsRefreshedInSession = true;
    GetMgrQos()->SetAppInitState(isDone ? InitRefreshed : InitCancelled);
    GetMgrRw()->ConnectAfterLogin();
    EndDialog(IDOK);
}
