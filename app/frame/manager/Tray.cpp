/*
 * Keeps up to two icons in the notification area, one for the login and one for order reports, and
 * answers clicks on them. CreateTrayIcons makes the first and, in trade login mode, the second
 * too; otherwise the second comes with EnableReportTray, at the latest at the first pulse. Login
 * states and reports then change icon, tooltip and balloon. Clicks on both icons reach OnTrayMouse
 * through the manager window, and the menu follows in a posted message. After DestroyWindows login
 * states and report balloons are ignored.
 */
#include "app/frame/manager/Tray.h"

#include "app/frame/FrameMgr.h"
#include "app/frame/manager/Connections.h"
#include "app/frame/manager/FirmPrograms.h"
#include "app/frame/StatusBar.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/text/Texts.h"
#include "platform/win/menu.h"
#include "platform/win/modal.h"
#include "services/LoginState.h"
#include "services/MgrGx2.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameFeature.h"
#include "shell/FrameMessages.h"
#include "util/Services.h"

namespace {

constexpr UINT LoggedOutIcon = 6688;
constexpr UINT LoggedInIcon = 6687;
constexpr UINT LoginAnimation[] = { 159, 160, 161, 162 };
constexpr UINT LoginAnimationMs = 200;
constexpr UINT NoReportIcon = 7020;
constexpr UINT FirstReportIcon = 7021;
constexpr UINT OtherReportIcon = 7022;
constexpr UINT ReportAnimation[] = { 7023, 7024 };

constexpr UINT TrayMenu = 2000;
constexpr UINT TradePlaceholder = 1943;
constexpr UINT FillNoticeText = 58115;
constexpr UINT BalloonSeconds = 10;

std::vector<HICON> LoadIcons(std::span<const UINT> ids)
{
    std::vector<HICON> icons;
    for (auto id : ids)
        icons.push_back(LoadIcon(id));
    return icons;
}

}
REGISTER_FEATURE(CTray, -1) // gone after the windows of the other features

BEGIN_MESSAGE_MAP(CTray, CFrameMgrFeature)
ON_MESSAGE(WM_XTP_TRAYICON, OnTrayMouse)
ON_MESSAGE(WM_FRAMEMGR_TRAYMENU, OnShowTrayMenu)
END_MESSAGE_MAP()

void CTray::DestroyWindows()
{
    m_tray.reset();
    m_reportTray.reset();
}

bool CTray::CreateTrayIcons()
{
    m_tray = std::make_unique<CQocTrayIcon>();
    if (!m_tray->Create(GetString(texts::ProgramTitle), ManagerWnd(), LoadIcon(LoggedOutIcon)))
        return false;
    m_tray->SetAnimateIcons(LoadIcons(LoginAnimation));
    return !IsTradeLoginMode() || CreateReportTrayIcon();
}

bool CTray::CreateReportTrayIcon()
{
    if (m_reportTray)
        return true;
    m_reportTray = std::make_unique<CQocTrayIcon>();
    m_reportTray->SetAnimateIcons(LoadIcons(ReportAnimation));
    return m_reportTray->Create(
        CString(FormatText("%s %s", GetString(texts::ProgramTitle), GetString(texts::ActiveReports))), ManagerWnd(),
        LoadIcon(NoReportIcon));
}

void CTray::ShowTrayIcons(bool areShown)
{
    for (auto* icon : { m_tray.get(), m_reportTray.get() }) {
        if (icon)
            areShown ? icon->ShowIcon() : icon->HideIcon();
    }
}

void CTray::EnableReportTray()
{
    // The panes are added in the same call that makes the icon, so a repeated call doesn't give a
    // status bar a second one.
    if (m_reportTray)
        return;
    CreateReportTrayIcon();
    for (auto* frame : GetFeatureFrames()) {
        if (auto* bar = DYNAMIC_DOWNCAST(CQOStatusBar, frame->GetStatusBarWnd()))
            bar->AddReportConnectionPane();
    }
}

void CTray::OnLoginState(int state)
{
    if (!m_tray)
        return;
    auto title = GetString(texts::ProgramTitle);
    auto tip = title + " - " + CConnections::GetLoginStateText(state);
    m_tray->ShowBalloonTip("", title); // hides the last
    // Three ways: these two states start the animation, StateLost leaves icon and animation as
    // they are and changes just the tooltip, and the rest stop the animation before they set a
    // still icon, so that no further step covers it.
    if (state == StateLoggingIn || state == StateConnecting) {
        m_tray->StartAnimation(LoginAnimationMs);
        m_tray->ShowBalloonTip(tip, title, NIIF_INFO, BalloonSeconds);
    } else if (state != StateLost) {
        m_tray->StopAnimation();
        m_tray->SetIcon(LoadIcon(state == StateLoggedOut ? LoggedOutIcon : LoggedInIcon));
    }
    m_tray->SetTooltipText(tip);
}

// Kind 0 takes a notice back: it sets icon and tooltip without a balloon. Kind 1 has an icon of
// its own, and other values, such as 2, share OtherReportIcon.
void CTray::ShowReportBalloon(int kind, const CString& text)
{
    if (!m_reportTray)
        return;
    m_reportTray->StopAnimation();
    m_reportTray->SetIcon(LoadIcon(kind == 0 ? NoReportIcon : kind == 1 ? FirstReportIcon : OtherReportIcon));
    m_reportTray->SetTooltipText(text);
    if (kind != 0)
        m_reportTray->ShowBalloonTip(text, GetString(texts::ProgramTitle), NIIF_INFO, BalloonSeconds);
}

void CTray::PulseReportIcon(const CString& time, const CString& symbol, UINT periodMs)
{
    EnableReportTray(); // the user may have asked for it since the login
    // The pointer is set by now, because CreateReportTrayIcon stores it before it tries to create
    // the icon. Whether the icon really stands in the area is asked here.
    if (!m_reportTray->IsInArea()) // the report has a notice of its own
        return;
    // The pulse goes on until a click in OnTrayMouse or the next ShowReportBalloon stops it.
    m_reportTray->StartAnimation(periodMs);
    CString text;
    text.Format(FillNoticeText, time, symbol);
    m_reportTray->ShowBalloonTip(text, GetString(texts::ProgramTitle), NIIF_INFO, BalloonSeconds);
}

// ---- Clicks -------------------------------------------------------------------------------------------------------

LRESULT CTray::OnTrayMouse(WPARAM, LPARAM message)
{
    if (message != WM_LBUTTONUP && message != WM_RBUTTONUP)
        return message == WM_LBUTTONDBLCLK;
    if (auto* dialog = GetAppFrameMgr()->GetModalDialog()) {
        BringWindowToFront(dialog);
        if (!GetModalWindows().empty()) // a box that it has opened
            CWnd::FromHandle(GetModalWindows().back())->SetForegroundWindow();
        return 1;
    }
    // The first click while the report icon pulses just stops the pulse; the next one gets to the
    // menu. The sender isn't looked at, so a click on the login icon does the same.
    if (m_reportTray && m_reportTray->IsAnimating()) {
        m_reportTray->StopAnimation();
        return 1;
    }
    auto* login = GetMgrQos();
    bool isDisabled
        = std::ranges::any_of(GetFeatureFrames(), [](auto* frame) { return !frame->GetWnd()->IsWindowEnabled(); });
    // The menu stays shut while a frame window is disabled, as under a modal window, while a login
    // is busy or while the checker's count isn't zero.
    if (isDisabled || (login && login->IsBusy()) || CSingleDBChecker::RefCount() != 0)
        return 1;
    // In mini mode the click brings the normal windows back instead of the menu. Otherwise the
    // menu is posted, so that it opens after this handler has returned.
    if (auto* mini = FindFrameMgrFeature<IMiniModeFeature>(); mini && mini->IsMiniMode())
        mini->ReturnToNormal();
    else
        ManagerWnd()->PostMessage(WM_FRAMEMGR_TRAYMENU);
    return 1;
}

void CTray::AddTradeMenuItems(CMenu& menu)
{
    CMenu trade;
    auto* services = GetMgrGx2();
    if (!IsTradeLoginMode() && services && trade.CreatePopupMenu() && services->FillTradeMenu(trade)) {
        for (int i = 0, count = static_cast<int>(trade.GetMenuItemCount()); i < count; ++i) {
            CString text;
            trade.GetMenuString(static_cast<UINT>(i), text, MF_BYPOSITION);
            if (auto* part = trade.GetSubMenu(i))
                menu.InsertMenu(
                    TradePlaceholder, MF_BYCOMMAND | MF_POPUP, reinterpret_cast<UINT_PTR>(part->m_hMenu), text);
        }
    }
    // The placeholder leaves the menu in every case, also when there was nothing to put in its
    // place.
    menu.DeleteMenu(TradePlaceholder, MF_BYCOMMAND);
}

LRESULT CTray::OnShowTrayMenu(WPARAM, LPARAM)
{
    CMenu bar;
    // Loaded afresh for each call, so what the features add needs no removal afterwards. The
    // pop-up belongs to bar, which has to live as long as it is used.
    if (!m_tray || !bar.LoadMenu(TrayMenu))
        return 0;
    auto& menu = *bar.GetSubMenu(0);
    Manager().GetFeatures().Find<CFirmPrograms>()->AddToTrayMenu(menu);
    AddTradeMenuItems(menu);
    AllFeatures().Tell(&CFrameMgrFeature::ExtendTrayMenu, menu);
    CRect icon;
    CPoint at;
    if (m_tray->GetIconRect(icon))
        at = icon.TopLeft();
    else
        GetCursorPos(&at);
    CXTPCommandBars::TrackPopupMenu(&menu, 0, at.x, at.y, ManagerWnd());
    return 0;
}
