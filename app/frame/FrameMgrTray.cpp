/*
 * Puts up to two icons into the notification area, one for the login and one for reports, and
 * reacts to clicks on them. Each of the methods that show a state returns at once while its icon
 * object is missing, so callers need not know which icons exist. A click does not open the menu
 * directly: OnTrayMouse first rules out running dialogs and a busy login, then posts a message to
 * the frame manager. OnShowTrayMenu loads the menu from a resource and lets the two Add methods
 * and the features fill it in before it is shown.
 */
#include "app/frame/AppMenu.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "libs/program/SingleDBChecker.h"
#include "platform/win/menu.h"
#include "platform/win/modal.h"
#include "services/LoginState.h"
#include "services/ManagerCommands.h"
#include "services/MgrGx2.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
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
constexpr UINT ProgramsPlaceholder = CAppMenuMap::FirstCommand;
constexpr UINT TradePlaceholder = 1943;
constexpr UINT TitleText = 0xE000;
constexpr UINT ReportsText = 37237;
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

BOOL CFrameMgr::CreateTrayIcons()
{
    m_tray = std::make_unique<CQocTrayIcon>();
    if (!m_tray->Create(GetString(TitleText), this, LoadIcon(LoggedOutIcon)))
        return FALSE;
    m_tray->SetAnimateIcons(LoadIcons(LoginAnimation));
    // Outside trade login mode the first icon is enough; EnableReportTray can add the second one
    // later.
    return !IsTradeLoginMode() || CreateReportTrayIcon();
}

BOOL CFrameMgr::CreateReportTrayIcon()
{
    // An icon that exists already counts as success, so a repeated call does not replace it.
    if (m_reportTray)
        return TRUE;
    m_reportTray = std::make_unique<CQocTrayIcon>();
    m_reportTray->SetAnimateIcons(LoadIcons(ReportAnimation));
    return m_reportTray->Create(
        CString(FormatText("%s %s", GetString(TitleText), GetString(ReportsText))), this, LoadIcon(NoReportIcon));
}

void CFrameMgr::ShowTrayIcons(bool areShown)
{
    for (auto* icon : { m_tray.get(), m_reportTray.get() }) {
        if (icon)
            areShown ? icon->ShowIcon() : icon->HideIcon();
    }
}

void CFrameMgr::EnableReportTray()
{
    // A second call ends here, so the status bars do not get another pane.
    if (m_reportTray)
        return;
    CreateReportTrayIcon();
    for (auto* frame : m_frames) {
        if (auto* bar = DYNAMIC_DOWNCAST(CQOStatusBar, frame->GetStatusBarWnd()))
            bar->AddReportConnectionPane();
    }
}

void CFrameMgr::ShowLoginInTray(int state)
{
    if (!m_tray)
        return;
    auto title = GetString(TitleText);
    auto tip = title + " - " + GetLoginStateText(state);
    m_tray->ShowBalloonTip("", title); // hides the last
    // Logging in and connecting animate the icon. StateLost keeps the icon and any running
    // animation and changes only the tooltip below. The remaining states stop the animation and
    // get a fixed icon, which is the logged-in one for all but StateLoggedOut.
    if (state == StateLoggingIn || state == StateConnecting) {
        m_tray->StartAnimation(LoginAnimationMs);
        m_tray->ShowBalloonTip(tip, title, NIIF_INFO, BalloonSeconds);
    } else if (state != StateLost) {
        m_tray->StopAnimation();
        m_tray->SetIcon(LoadIcon(state == StateLoggedOut ? LoggedOutIcon : LoggedInIcon));
    }
    m_tray->SetTooltipText(tip);
}

void CFrameMgr::ShowReportBalloon(int kind, const CString& text)
{
    if (!m_reportTray)
        return;
    m_reportTray->StopAnimation();
    // Kind 0 resets the icon and gives no balloon, 1 has an icon of its own, and all other values
    // share the third.
    m_reportTray->SetIcon(LoadIcon(kind == 0 ? NoReportIcon : kind == 1 ? FirstReportIcon : OtherReportIcon));
    m_reportTray->SetTooltipText(text);
    if (kind != 0)
        m_reportTray->ShowBalloonTip(text, GetString(TitleText), NIIF_INFO, BalloonSeconds);
}

void CFrameMgr::PulseReportIcon(const CString& time, const CString& symbol, UINT periodMs)
{
    if (!m_reportTray || !m_reportTray->IsInArea()) // the report has a notice of its own
        return;
    // Nothing here ends the pulsing: that is left to a click in OnTrayMouse or to the next
    // ShowReportBalloon.
    m_reportTray->StartAnimation(periodMs);
    CString text;
    text.Format(FillNoticeText, time, symbol);
    m_reportTray->ShowBalloonTip(text, GetString(TitleText), NIIF_INFO, BalloonSeconds);
}

// ---- Clicks -------------------------------------------------------------------------------------------------------

LRESULT CFrameMgr::OnTrayMouse(WPARAM, LPARAM message)
{
    // Only the release of a button acts. A double click is answered with 1, other messages with 0.
    if (message != WM_LBUTTONUP && message != WM_RBUTTONUP)
        return message == WM_LBUTTONDBLCLK;
    // While a dialog runs, a click brings it to the front instead of opening the menu. The dialog
    // comes first and its own box second, so that the box ends up on top.
    if (m_modal && m_modal->GetSafeHwnd()) {
        BringWindowToFront(m_modal);
        if (!GetModalWindows().empty()) // a box that it has opened
            CWnd::FromHandle(GetModalWindows().back())->SetForegroundWindow();
        return 1;
    }
    // The first click on a pulsing icon only acknowledges it; the menu needs another click.
    if (m_reportTray && m_reportTray->IsAnimating()) {
        m_reportTray->StopAnimation();
        return 1;
    }
    auto* login = GetMgrQos();
    // One disabled frame is enough to suppress the menu, since its commands must not start while a
    // dialog holds a frame.
    bool isDisabled = std::ranges::any_of(m_frames, [](auto* frame) { return !frame->IsWindowEnabled(); });
    if (isDisabled || (login && login->IsBusy()) || CSingleDBChecker::RefCount() != 0)
        return 1;
    if (IsMiniMode())
        LeaveMiniMode();
    else
        PostMessage(WM_FRAMEMGR_TRAYMENU);
    return 1;
}

void CFrameMgr::AddTradeMenuItems(CMenu& menu)
{
    CMenu trade;
    auto* services = GetMgrGx2();
    if (!IsTradeLoginMode() && services && trade.CreatePopupMenu() && services->FillTradeMenu(trade)) {
        for (int i = 0, count = static_cast<int>(trade.GetMenuItemCount()); i < count; ++i) {
            CString text;
            trade.GetMenuString(static_cast<UINT>(i), text, MF_BYPOSITION);
            // Inserting before the placeholder keeps the order of the parts. Entries without a
            // submenu are skipped.
            if (auto* part = trade.GetSubMenu(i))
                menu.InsertMenu(
                    TradePlaceholder, MF_BYCOMMAND | MF_POPUP, reinterpret_cast<UINT_PTR>(part->m_hMenu), text);
        }
    }
    // Goes last because the insertions above are positioned by it, and goes even if nothing was
    // inserted.
    menu.DeleteMenu(TradePlaceholder, MF_BYCOMMAND);
}

// The firm's other programs can be started from here, and each has its own help.
void CFrameMgr::AddApplicationMenuItems(CMenu& menu)
{
    CString caption, help;
    menu.GetMenuString(ProgramsPlaceholder, caption, MF_BYCOMMAND);
    menu.GetMenuString(manager_command::Help, help, MF_BYCOMMAND);
    // Removed before the early return, so that the placeholder does not show when there is no
    // program to start.
    menu.DeleteMenu(ProgramsPlaceholder, MF_BYCOMMAND);
    auto& programs = m_appMenu->GetPrograms();
    if (std::ranges::none_of(programs, &CAppMenuItem::command))
        return;
    CMenu starts;
    starts.CreatePopupMenu();
    auto getHelpCaption = [&](const CString& name) { return help + " " + EscapeMenuText(name); };
    for (auto& program : programs) {
        if (!program.command)
            continue;
        starts.AppendMenu(MF_STRING, program.command, EscapeMenuText(program.name));
        // The help entry's id is derived from the start command by subtracting HelpOffset, so both
        // ranges must stay in step.
        menu.InsertMenu(manager_command::Help, MF_BYCOMMAND, program.command - CAppMenuMap::HelpOffset,
            getHelpCaption(program.name));
    }
    menu.ModifyMenu(
        manager_command::Help, MF_BYCOMMAND, manager_command::Help, getHelpCaption(AppValues().Identity().name));
    // Detach gives the popup to the menu; otherwise the destructor of starts would destroy it
    // before it is shown.
    menu.InsertMenu(0, MF_BYPOSITION | MF_POPUP, reinterpret_cast<UINT_PTR>(starts.Detach()), caption);
}

LRESULT CFrameMgr::OnShowTrayMenu(WPARAM, LPARAM)
{
    CMenu bar;
    if (!m_tray || !bar.LoadMenu(TrayMenu))
        return 0;
    // The popup belongs to bar, which therefore has to live until the tracking below has ended.
    auto& menu = *bar.GetSubMenu(0);
    AddApplicationMenuItems(menu);
    AddTradeMenuItems(menu);
    m_features.Tell(&CFrameMgrFeature::ExtendTrayMenu, menu);
    CRect icon;
    CPoint at;
    if (m_tray->GetIconRect(icon))
        at = icon.TopLeft();
    else
        GetCursorPos(&at);
    CXTPCommandBars::TrackPopupMenu(&menu, 0, at.x, at.y, this);
    return 0;
}
