#include "ui/PinnedDlg.h"

#include "libs/qoCommon/Common.h"
#include "platform/gdi/imagelist.h"

IMPLEMENT_DYNAMIC(CPinnedDlg, COwnerDrawCaptionDlg)

BEGIN_MESSAGE_MAP(CPinnedDlg, COwnerDrawCaptionDlg)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_SYSCOMMAND()
ON_WM_NCMOUSEMOVE()
ON_WM_NCLBUTTONDOWN()
END_MESSAGE_MAP()

namespace {

constexpr UINT PinPictures = 25147; // loose, under the mouse, pinned
constexpr int PinSize = 16, PinMargin = 3;
constexpr UINT PinText = 62721, UnpinText = 62722;

}

CPinnedDlg::CPinnedDlg(UINT templateId, bool isTopMost)
    : COwnerDrawCaptionDlg(templateId)
    , m_isTopMost(isTopMost)
{
}

BOOL CPinnedDlg::OnInitDialog()
{
    COwnerDrawCaptionDlg::OnInitDialog();
    qoSetFilterHwnd({ m_hWnd }, 0);
    return FALSE;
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
    if (id == SC_MINIMIZE)
        Hide();
    else
        COwnerDrawCaptionDlg::OnSysCommand(id, lParam);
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
        pins.Draw(dc, m_isTopMost ? 2 : m_isPinHot, GetPinRect().TopLeft(), ILD_NORMAL);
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
    m_isTopMost = !m_isTopMost;
    ApplyTopMost();
}
