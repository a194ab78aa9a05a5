#include "ui/PinnedDlg.h"

#include "libs/program/Common.h"
#include "platform/base/clock.h"
#include "platform/gdi/imagelist.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/hand.h"
#include "platform/win/menu.h"
#include "shell/IMainFrame.h"

IMPLEMENT_DYNAMIC(CPinnedDlg, COwnerDrawCaptionDlg)

BEGIN_MESSAGE_MAP(CPinnedDlg, COwnerDrawCaptionDlg)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_SYSCOMMAND()
ON_WM_CONTEXTMENU()
ON_WM_NCMOUSEMOVE()
ON_WM_NCLBUTTONDOWN()
ON_WM_ACTIVATE()
END_MESSAGE_MAP()

namespace {

constexpr UINT PinPictures = 25147; // loose, under the mouse, pinned
constexpr int PinSize = 16, PinMargin = 3;
constexpr UINT PinText = 62721, UnpinText = 62722, UnansweredText = 62723, TopMostText = 63515;
constexpr UINT SysCmdTopMost = 16;

}

CPinnedDlg::CPinnedDlg(UINT templateId, bool isTopMost)
    : COwnerDrawCaptionDlg(templateId)
    , m_isTopMost(isTopMost)
{
}

BOOL CPinnedDlg::OnInitDialog()
{
    COwnerDrawCaptionDlg::OnInitDialog();
    ModifyStyleEx(0, WS_EX_KEEPSCLEAR);
    qoSetFilterHwnd({ m_hWnd }, 0);
    auto& menu = *GetSystemMenu(FALSE);
    // It is moved and sized with the mouse, and never fills the screen.
    for (UINT id : { SC_RESTORE, SC_MOVE, SC_SIZE, SC_MAXIMIZE })
        menu.DeleteMenu(id, MF_BYCOMMAND);
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, SysCmdTopMost, GetString(TopMostText));
    return FALSE;
}

bool CPinnedDlg::IsOpenIn(const CWnd* owner) const
{
    return m_hWnd && IsWindowVisible() && !IsIconic() && !IsBehind(owner)
        && GetMainFrameOf(this) == GetMainFrameOf(owner);
}

// A window that was left only by the press that asks for it isn't behind.
bool CPinnedDlg::IsBehind(const CWnd* owner) const
{
    constexpr std::int64_t OnePress = 100'000; // microseconds; either of press and activation comes first
    CXTPWindowRect place(this);
    return !m_isTopMost && m_leftAt && HasPressedSince(m_leftAt + OnePress) && (place & CXTPWindowRect(owner)) == place;
}

bool CPinnedDlg::ProvideIn(CWnd* owner, CSize percent)
{
    if (m_hWnd && GetMainFrameOf(this) == GetMainFrameOf(owner))
        return true;
    if (m_hWnd && !IsWindowEnabled()) { // it awaits the answer to a question, which would go with it
        CString caption;
        GetWindowText(caption);
        qoShowMessage(owner, UnansweredText, MB_ICONWARNING, caption);
        return false;
    }
    DestroyWindow();
    if (!CDialog::Create(GetTemplateId(), owner))
        return false;
    CRect screen = CXTPDrawHelpers::GetWorkArea(owner ? owner : this);
    screen.DeflateRect(screen.Width() * (100 - percent.cx) / 200, screen.Height() * (100 - percent.cy) / 200);
    MoveWindow(screen);
    return true;
}

void CPinnedDlg::Reveal()
{
    ShowWindow(IsIconic() ? SW_RESTORE : SW_SHOW);
    ApplyTopMost();
}

void CPinnedDlg::OnDestroy()
{
    qoRemoveFilterHwnd({ m_hWnd });
    COwnerDrawCaptionDlg::OnDestroy();
}

CRect CPinnedDlg::GetContentRect() const
{
    constexpr int Grip = 4;
    CRect client;
    GetClientRect(&client);
    return { Grip, 0, std::max<int>(Grip, client.right - Grip), std::max<int>(0, client.bottom - Grip) };
}

void CPinnedDlg::OnSize(UINT type, int width, int height)
{
    COwnerDrawCaptionDlg::OnSize(type, width, height);
    if (type == SIZE_MINIMIZED || !IsWindowVisible())
        return;
    RedrawCaption();
    SetupToolTip();
}

void CPinnedDlg::OnSysCommand(UINT id, LPARAM lParam)
{
    CRect caption = GetCaptionRect();
    if (id == SC_MINIMIZE)
        Hide();
    else if (id == SC_KEYMENU)
        ShowMenu(CXTPWindowRect(this).TopLeft() + CPoint(caption.left, caption.bottom));
    else if (id == SysCmdTopMost)
        ToggleTopMost();
    else
        COwnerDrawCaptionDlg::OnSysCommand(id, lParam);
}

void CPinnedDlg::OnContextMenu(CWnd*, CPoint screen)
{
    if (OnNcHitTest(screen) == HTCAPTION && screen != CPoint(-1, -1))
        ShowMenu(screen);
}

void CPinnedDlg::ShowMenu(CPoint screen)
{
    auto* menu = GetSystemMenu(FALSE);
    menu->CheckMenuItem(SysCmdTopMost, m_isTopMost ? MF_CHECKED : MF_UNCHECKED);
    WindowGuard alive(this);
    UINT id = CXTPCommandBars::TrackPopupMenu(
        menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, screen.x, screen.y, this);
    if (id && alive)
        SendMessage(WM_SYSCOMMAND, id);
}

void CPinnedDlg::OnActivate(UINT state, CWnd* other, BOOL minimized)
{
    static std::int64_t last = 0;
    // Where a window has closed, the next one counts once the user goes on there: several may close together.
    bool isLeftOver = other && !other->IsWindowVisible();
    if (state == WA_INACTIVE ? HasPressedSince(m_activeSince) : !isLeftOver)
        m_activation = last = std::max(last + 1, GetWallTime());
    if (state != WA_INACTIVE)
        m_activeSince = GetSteadyTime();
    m_leftAt = state == WA_INACTIVE ? GetSteadyTime() : 0;
    COwnerDrawCaptionDlg::OnActivate(state, other, minimized);
}

// ---- The pin ------------------------------------------------------------------------------------------------------

CRect CPinnedDlg::GetPinRect() const
{
    auto caption = GetCaptionRect();
    return { CPoint(caption.right - PinMargin - PinSize, caption.CenterPoint().y - PinSize / 2),
        CSize(PinSize, PinSize) };
}

bool CPinnedDlg::IsOnPin(CPoint screen) const
{
    CRect window;
    GetWindowRect(window);
    return GetPinRect().PtInRect(CPoint(screen.x - window.left, screen.y - window.top));
}

void CPinnedDlg::ApplyTopMost()
{
    SetWindowPos(m_isTopMost ? &wndTopMost : &wndNoTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    RedrawCaption();
    SetupToolTip();
}

void CPinnedDlg::ToggleTopMost()
{
    m_isTopMost = !m_isTopMost;
    ApplyTopMost();
}

void CPinnedDlg::SetupToolTip()
{
    CRect window, pin = GetPinRect();
    GetWindowRect(window);
    pin.OffsetRect(window.TopLeft());
    ScreenToClient(pin);
    m_toolTip.ClearAllToolTip(this);
    m_toolTip.AddRectTool(this, GetString(m_isTopMost ? UnpinText : PinText), &pin, PinPictures);
}

void CPinnedDlg::DrawTitleBarDetail(CDC* dc, const CCaptionRect&)
{
    CImageList pins;
    if (pins.Create(PinPictures, PinSize, 0, RGB(192, 192, 192)))
        pins.Draw(dc, m_isTopMost ? 2 : m_isPinHot, GetPinRect().TopLeft(), ILD_TRANSPARENT);
}

void CPinnedDlg::OnNcMouseMove(UINT hitTest, CPoint screen)
{
    if (std::exchange(m_isPinHot, IsOnPin(screen)) != m_isPinHot)
        RedrawCaption();
    COwnerDrawCaptionDlg::OnNcMouseMove(hitTest, screen);
}

void CPinnedDlg::OnNcLButtonDown(UINT hitTest, CPoint screen)
{
    if (!IsOnPin(screen))
        return COwnerDrawCaptionDlg::OnNcLButtonDown(hitTest, screen);
    ToggleTopMost();
}
