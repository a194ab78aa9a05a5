/*
 * A bar at the bottom of the frame with a table of the followed customers' reports. The hub's
 * messages come to the bar, m_subscription picks those of the followed accounts, and m_grid shows
 * them. A change of the followed accounts and a login both go through Follow; a logout ends the
 * subscription and clears the table.
 */
#include "trade/customers/MatchReportBar.h"

#include "libs/broker/GxObj.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/DataNotify.h"
#include "libs/text/Texts.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/menu.h"
#include "services/LoginState.h"
#include "services/MgrMsg.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "trade/customers/CustomerPage.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT BarId = 9232, TableId = 9231, BarMenu = 9420;
constexpr int Border = 2;

}

IMPLEMENT_DYNAMIC(CMatchReportBar, CControlBar)

BEGIN_MESSAGE_MAP(CMatchReportBar, CControlBar)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_CONTEXTMENU()
ON_WM_KEYDOWN()
ON_MESSAGE(WM_RW_NOTIFY, OnDataNotify)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_TRADEMSG, OnTradeMessage)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

bool CMatchReportBar::CreateBar(CFrameWnd& frame)
{
    m_dwStyle = CBRS_ALIGN_BOTTOM;
    if (!CreateEx(WS_EX_KEEPSCLEAR, AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), GetString(texts::AlertReports),
            WS_CHILD | WS_CLIPCHILDREN, CRect(), &frame, BarId)
        || !m_grid.CreateGrid(this, TableId))
        return false;
    // Comes last, since the messages that follow need the table.
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    return true;
}

void CMatchReportBar::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    m_subscription.End();
    CControlBar::OnDestroy();
}

void CMatchReportBar::ApplySettings(const CMatchReportBarData& settings)
{
    const FollowedAccounts &before = m_settings, &now = settings;
    // Compared before the assignment, because `before` refers to m_settings itself and would show
    // the new values afterwards. A change of the look or the number of rows alone leaves the
    // reports as they are.
    bool followsOthers = before != now;
    m_settings = settings;
    m_grid.UpdateLook();
    if (followsOthers)
        Follow();
    if (IsVisible())
        GetDockingFrame()->RecalcLayout();
}

CSize CMatchReportBar::CalcDynamicLayout(int, DWORD mode)
{
    // With a header of 20, 5 rows of 18 and borders of 2, the bar is 20 + 90 + 4 = 114 high.
    return { CControlBar::CalcFixedLayout((mode & LM_STRETCH) != 0, TRUE).cx,
        m_grid.GetHeaderHeight() + m_settings.Rows * m_grid.GetRowHeight() + 2 * Border };
}

// ---- The reports --------------------------------------------------------------------------------------------------

void CMatchReportBar::Follow()
{
    // Subscribes the new pairs only, so after Clear the accounts that were followed before need
    // Refresh to come back. Clear takes out the rows of those no longer followed.
    m_subscription.Follow(m_settings);
    m_grid.Clear();
    m_subscription.Refresh();
}

LRESULT CMatchReportBar::OnDataNotify(WPARAM kind, LPARAM payload)
{
    if (DataNotify::FromMessage(kind, payload).GetKind() == RWS_ExchChange) {
        m_grid.Clear();
        m_subscription.Refresh();
    }
    return 0;
}

LRESULT CMatchReportBar::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    // The accounts given out depend on the signed-in branch, so the pairs are built anew at each
    // login. A message that tells no state matches neither case.
    if (auto state = GetToldLoginState(kind, payload); state == StateLoggedIn)
        Follow();
    else if (state == StateLoggedOut) {
        m_subscription.End();
        m_grid.Clear();
    }
    return 0;
}

LRESULT CMatchReportBar::OnTradeMessage(WPARAM kind, LPARAM payload)
{
    auto* message = m_subscription.GetMessage(kind, payload);
    if (!message)
        return 0;
    // A reset voids the lines of one account at one channel; the other rows stay.
    if (FillSubscription::IsReset(kind))
        m_grid.RemoveItems(message->id, message->key);
    else
        m_grid.AddMessageLines(*message);
    return 1;
}

void CMatchReportBar::QueryAccount(const CMatchReportShowItem& item)
{
    OpenCustomerPage(*this, item);
}

// ---- Looks --------------------------------------------------------------------------------------------------------

void CMatchReportBar::OnSize(UINT type, int width, int height)
{
    CControlBar::OnSize(type, width, height);
    // A size can arrive before the table exists. A bar height of 114 gives the table 110, which is
    // what CalcDynamicLayout counted for header and rows.
    if (m_grid.GetSafeHwnd() && type != SIZE_MINIMIZED && width > 0 && height > 0)
        m_grid.MoveWindow(0, Border, width, height - 2 * Border);
}

void CMatchReportBar::OnPaint()
{
    // Needed even when there are no colors: it validates the window, else WM_PAINT would come
    // again and again.
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    if (auto* colors = GetColorSetOf(this))
        dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
}

LRESULT CMatchReportBar::OnColorsChanged(WPARAM, LPARAM)
{
    m_grid.UpdateLook();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

// ---- The user -----------------------------------------------------------------------------------------------------

BOOL CMatchReportBar::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (!AsGridNotify(wParam, lParam))
        return CControlBar::OnNotify(wParam, lParam, result);
    // Keys go to the window with the focus, and OnKeyDown here passes them to the table.
    SetFocus(); // for the keys
    return TRUE;
}

void CMatchReportBar::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    if (!m_grid.HandleKey(key))
        CControlBar::OnKeyDown(key, repeats, flags);
}

void CMatchReportBar::OnContextMenu(CWnd*, CPoint screen)
{
    CMenu menus;
    // The frame is the menu's owner, so the chosen command goes there and not to the bar.
    if (menus.LoadMenu(BarMenu))
        CXTPCommandBars::TrackPopupMenu(menus.GetSubMenu(0), TPM_RIGHTBUTTON, screen.x, screen.y, GetDockingFrame());
}
