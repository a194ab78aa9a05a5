#include "app/frame/MainFrame.h"

#include "app/App.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/StatusBar.h"
#include "platform/sys/monitor.h"
#include "util/Services.h"

IMPLEMENT_DYNCREATE(CMainFrame, CXTPMDIFrameWnd)

namespace {

constexpr const char* FrameClass = "ZoltOryxHKWnd";
constexpr int QuoteTabs = 4;
constexpr int NoticeSeconds = 300;
constexpr UINT NoticeText = 43784;
constexpr UINT VersionText = 59401;
constexpr UINT NotLoggedInText = 60110;

}

BEGIN_MESSAGE_MAP(CMainFrame, CXTPMDIFrameWnd)
    ON_WM_CREATE()
    ON_WM_CLOSE()
    ON_WM_DESTROY()
END_MESSAGE_MAP()

CMainFrame::CMainFrame() = default;
CMainFrame::~CMainFrame() = default;

void CMainFrame::SetFrameNumber(int number)
{
    m_number = number;
    m_settings.Init(HKEY_CURRENT_USER, GetApplicationKeyPath() + CString(FormatText("\\%d", number)));
}

BOOL CMainFrame::PreCreateWindow(CREATESTRUCT& create)
{
    create.style = (create.style & ~FWS_ADDTOTITLE) | WS_CLIPCHILDREN;
    if (!CXTPMDIFrameWnd::PreCreateWindow(create))
        return FALSE;
    WNDCLASS ours;
    GetClassInfo(create.lpszClass, &ours);
    ours.lpszClassName = FrameClass;
    ours.cbWndExtra = 4;
    ours.hIcon = LoadIcon(ResourceId);
    AfxRegisterClass(ours);
    create.lpszClass = FrameClass;
    return TRUE;
}

int CMainFrame::OnCreate(CREATESTRUCT* create)
{
    if (CXTPMDIFrameWnd::OnCreate(create) == -1 || !m_colors.LoadColorSets())
        return -1;
    m_colors.ApplyStyle(0);
    if (!InitCommandBars())
        return -1;
    GetCommandBars()->SetMenu("Zolt Menu", ResourceId);
    m_statusBar = std::make_unique<CQOStatusBar>();
    if (!m_statusBar->CreateBar(this, QuoteTabs))
        return -1;
    m_statusBar->SetCommandBars(GetCommandBars());
    m_statusBar->SetNoticeInterval(NoticeSeconds);
    m_statusBar->SetNoticeText(NoticeText);
    return 0;
}

void CMainFrame::ShowInitialLayout(FrameRequest, CMainFrame* over)
{
    auto* monitors = Services().GetMonitor();
    if (over) {
        CRect rect;
        over->GetWindowRect(&rect);
        MoveWindow(rect);
    } else if (monitors)
        MoveWindow(monitors->GetAt((m_number - 1) % monitors->GetCount()).workArea);
    OnUpdateFrameTitle(TRUE);
    ShowWindow(SW_SHOWMAXIMIZED);
    UpdateWindow();
}

void CMainFrame::OnUpdateFrameTitle(BOOL)
{
    CString version, user;
    version.LoadString(VersionText);
    user.LoadString(NotLoggedInText);
    SetWindowText(CString(FormatText("%s [%s %s][%s]", GetTitle(), version, AppValues().Identity().version, user)));
}

CWnd* CMainFrame::GetStatusBarWnd() { return m_statusBar.get(); }

void CMainFrame::ShowClock(long long time)
{
    if (m_statusBar && m_statusBar->GetSafeHwnd())
        m_statusBar->SetClock(time);
}

void CMainFrame::OnLoginStateChanged(int)
{
    OnUpdateFrameTitle(TRUE);
}

void CMainFrame::RefreshCommandState(int) { GetCommandBars()->UpdateCommandBars(); }

void CMainFrame::OnClose()
{
    auto* frameMgr = GetAppFrameMgr();
    if (frameMgr && !frameMgr->IsExiting() && frameMgr->GetMainFrameCount() == 1) {
        frameMgr->ExitApplication();
        return;
    }
    if (frameMgr)
        frameMgr->PostMessage(WM_FRAMEMGR_FRAMECLOSED);
    CXTPMDIFrameWnd::OnClose();
}

void CMainFrame::OnDestroy()
{
    CXTPMDIFrameWnd::OnDestroy();
    if (auto* frameMgr = GetAppFrameMgr())
        frameMgr->RemoveMainFrame(this);
}
