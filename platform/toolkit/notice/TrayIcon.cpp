/*
 * Keeps an icon in the notification area through a backend, and makes do without one. Create comes
 * first: it makes an unseen window that takes the backend's reports and the animation timer. A
 * mouse message goes from the backend's callback through the message queue to OnTrayNotification,
 * where the owner may handle it before the menu or the default command gets its turn. Balloons go
 * to the backend while the icon is shown, and otherwise to a pop-up control that this object owns.
 */
#include "platform/toolkit/notice/TrayIcon.h"

#include "platform/gdi/icon.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupControl.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/menu.h"

IMPLEMENT_DYNCREATE(CXTTrayIcon, CWnd)

BEGIN_MESSAGE_MAP(CXTTrayIcon, CWnd)
ON_MESSAGE(WM_XTP_TRAYICON, OnTrayNotification)
ON_WM_TIMER()
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR AnimationTimer = 1;
constexpr int IconPixels = 32;

}

CXTTrayIcon::CXTTrayIcon() = default;

CXTTrayIcon::~CXTTrayIcon()
{
    // While the object is still of this class and its members still exist, so that messages sent
    // on the way out find both.
    if (m_hWnd)
        DestroyWindow();
}

BOOL CXTTrayIcon::Create(const CString& tip, CWnd* owner, HICON icon, UINT menuId, UINT defaultCommand, BOOL isHidden)
{
    if (m_hWnd || !CreateEx(WS_EX_TOOLWINDOW, AfxRegisterWndClass(0), "", WS_POPUP, 0, 0, 0, 0, nullptr, nullptr))
        return FALSE;
    m_ownerWindow = HandleOf(owner);
    m_menuId = menuId;
    m_defaultCommand = defaultCommand;
    // The report comes straight from the display: it waits for its turn like any input.
    m_backend = CreateTrayIconBackend(
        [window = m_hWnd](UINT message) { ::PostMessage(window, WM_XTP_TRAYICON, 0, message); });
    // Only now, with m_backend set: before that the text would be lost and the icon not drawn.
    SetTooltipText(tip);
    SetIcon(icon);
    return isHidden || ShowIcon();
}

void CXTTrayIcon::Draw(HICON icon)
{
    // A null icon leaves the last picture as it is.
    if (m_backend && icon)
        m_backend->SetIcon(icon->ForWidth(IconPixels));
}

BOOL CXTTrayIcon::ShowIcon()
{
    m_isVisible = TRUE;
    if (m_backend)
        m_backend->SetVisible(true);
    return TRUE;
}

BOOL CXTTrayIcon::HideIcon()
{
    m_isVisible = FALSE;
    if (m_backend)
        m_backend->SetVisible(false);
    return TRUE;
}

BOOL CXTTrayIcon::SetIcon(HICON icon)
{
    // The frames of an animation go through Draw alone and leave this untouched, so StopAnimation
    // can return to it.
    m_icon = icon;
    Draw(icon);
    return TRUE;
}

BOOL CXTTrayIcon::SetTooltipText(const CString& text)
{
    if (m_backend)
        m_backend->SetToolTip(text);
    return TRUE;
}

BOOL CXTTrayIcon::GetIconRect(CRect& onScreen) const
{
    if (m_backend && m_isVisible)
        onScreen = m_backend->GetRect();
    if (m_backend && m_isVisible && !onScreen.IsRectEmpty())
        return TRUE;
    // The place is filled in even when the answer is FALSE: a work area that ends at (1920, 1040)
    // gives (1880, 1020)-(1920, 1040).
    constexpr CSize Usual { 40, 20 };
    CPoint corner = CXTPDrawHelpers::GetWorkArea(CPoint()).BottomRight();
    onScreen = { CPoint(corner.x - Usual.cx, corner.y - Usual.cy), Usual };
    return FALSE;
}

BOOL CXTTrayIcon::StartAnimation(UINT delayMs)
{
    if (m_frames.empty() || !m_hWnd)
        return FALSE;
    m_frame = 0;
    Draw(m_frames.front());
    return SetTimer(AnimationTimer, delayMs) != 0;
}

BOOL CXTTrayIcon::StopAnimation()
{
    if (!m_hWnd)
        return FALSE;
    KillTimer(AnimationTimer);
    Draw(m_icon);
    return TRUE;
}

void CXTTrayIcon::OnTimer(UINT_PTR id)
{
    // The counter itself isn't wrapped, only the index. With two frames it runs 1, 2, 3 and draws
    // 1, 0, 1, after StartAnimation has drawn 0.
    if (id == AnimationTimer && !m_frames.empty())
        Draw(m_frames[++m_frame % m_frames.size()]);
}

BOOL CXTTrayIcon::ShowBalloonTip(const CString& text, const CString& title, int kind, UINT seconds)
{
    if (!m_hWnd)
        return FALSE;
    m_notice.reset();
    if (text.IsEmpty())
        return TRUE;
    constexpr int MsPerSecond = 1000;
    if (m_backend && m_isVisible) {
        m_backend->ShowBalloon(title, text, kind, static_cast<int>(seconds) * MsPerSecond);
        return TRUE;
    }
    constexpr int Width = 260, Margin = 12, Top = 16;
    m_notice = std::make_unique<CXTPPopupControl>();
    // Both items start without height and are measured afterwards, each before the next needs its
    // bottom. A heading that ends at 36 puts the text at 40; if that ends at 60, the pop-up is 260
    // by 72.
    auto* heading = m_notice->AddItem(new CXTPPopupItem(CRect(Margin, Top, Width - Margin, Top), title));
    heading->SetBold(TRUE);
    heading->CalculateHeight();
    int below = heading->GetRect().bottom + 4;
    auto* body = m_notice->AddItem(new CXTPPopupItem(CRect(Margin, below, Width - Margin, below), text));
    body->CalculateHeight();
    CSize size(Width, body->GetRect().bottom + Margin);
    m_notice->SetPopupSize(size);
    m_notice->SetShowDelay(seconds * MsPerSecond);
    return m_notice->Show(this);
}

LRESULT CXTTrayIcon::OnTrayNotification(WPARAM wParam, LPARAM lParam)
{
    auto* owner = ::IsWindow(m_ownerWindow) ? CWnd::FromHandle(m_ownerWindow) : nullptr;
    // A result other than 0 from the owner means that it has dealt with the message, and neither
    // menu nor command follows.
    if (!owner || owner->SendMessage(WM_XTP_TRAYICON, wParam, lParam))
        return 1;
    CMenu menu;
    if (lParam == WM_RBUTTONUP && m_menuId && menu.LoadMenu(m_menuId)) {
        POINT point;
        ::GetCursorPos(&point);
        // Without this the menu would stay open when the user clicks elsewhere.
        owner->SetForegroundWindow();
        CXTPCommandBars::TrackPopupMenu(menu.GetSubMenu(0), TPM_RIGHTBUTTON, point.x, point.y, owner);
        return 1;
    }
    if (lParam == WM_LBUTTONDBLCLK && m_defaultCommand) {
        owner->SendMessage(WM_COMMAND, m_defaultCommand);
        return 1;
    }
    return 0;
}
