#include "trade/reports/TradeReportDlg.h"

#include "libs/qoCommon/Common.h"
#include "libs/qoUtil/RegConfig.h"
#include "platform/gdi/imagelist.h"
#include "platform/toolkit/core/DrawHelpers.h"

IMPLEMENT_DYNAMIC(CTradeReportDlg, COwnerDrawCaptionDlg)

BEGIN_MESSAGE_MAP(CTradeReportDlg, COwnerDrawCaptionDlg)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_SYSCOMMAND()
ON_WM_NCMOUSEMOVE()
ON_WM_NCLBUTTONDOWN()
END_MESSAGE_MAP()

namespace {

constexpr UINT TemplateId = 350;
constexpr auto Section = "ReportDlgProp";
constexpr int ShortSide = 240;
constexpr int LongSidePercent = 80;
constexpr int EdgeDistance = 50;
constexpr UINT PinPictures = 25147; // loose, under the mouse, pinned
constexpr int PinSize = 16, PinMargin = 3;
constexpr UINT PinText = 62721, UnpinText = 62722;

}

CTradeReportDlg::CTradeReportDlg(CTradeReportModeData& settings)
    : COwnerDrawCaptionDlg(TemplateId)
    , m_settings(settings)
    , m_pane(&settings, CTradeReportPane::Host::Floating)
{
}

BOOL CTradeReportDlg::OnInitDialog()
{
    COwnerDrawCaptionDlg::OnInitDialog();
    m_pane.Create(this);
    m_pane.ShowWindow(SW_SHOWNA);
    qoSetFilterHwnd({ m_hWnd }, 0);
    return FALSE;
}

void CTradeReportDlg::OnDestroy()
{
    qoRemoveFilterHwnd({ m_hWnd });
    COwnerDrawCaptionDlg::OnDestroy();
}

void CTradeReportDlg::Show(CWnd* owner)
{
    if (IsShown() || (!m_hWnd && !CDialog::Create(TemplateId, owner)))
        return;
    PlaceByLayout(owner);
    m_pane.SendMessage(WM_COMMAND, CReportPanel::CmdApplyLayout);
    ShowWindow(SW_SHOWNA);
    ApplyTopMost();
}

void CTradeReportDlg::Hide()
{
    RememberSize();
    if (m_hWnd)
        ShowWindow(SW_HIDE);
}

// ---- Size and place -----------------------------------------------------------------------------------------------

void CTradeReportDlg::PlaceByLayout(const CWnd* owner)
{
    CRect screen = CXTPDrawHelpers::GetWorkArea(owner ? owner : this);
    CSize usual = IsVertical() ? CSize(ShortSide, screen.Height() * LongSidePercent / 100)
                               : CSize(screen.Width() * LongSidePercent / 100, ShortSide);
    CSize size = IsVertical() ? m_verticalSize : m_size;
    if (size.cx <= 0 || size.cy <= 0)
        size = usual;
    size = { std::min<int>(size.cx, screen.Width()), std::min<int>(size.cy, screen.Height()) };
    int x = IsVertical() ? screen.right - EdgeDistance - size.cx : screen.CenterPoint().x - size.cx / 2;
    int y = IsVertical() ? screen.CenterPoint().y - size.cy / 2 : screen.bottom - EdgeDistance - size.cy;
    MoveWindow(CRect(CPoint(std::max<int>(x, screen.left), std::max<int>(y, screen.top)), size));
}

void CTradeReportDlg::RememberSize()
{
    if (!IsShown() || IsIconic())
        return;
    CRect window;
    GetWindowRect(window);
    (IsVertical() ? m_verticalSize : m_size) = window.Size();
}

bool CTradeReportDlg::LoadDlgProp(const CRegConfig& config)
{
    m_size = { config.Load(Section, "Width", 0), config.Load(Section, "Height", 0) };
    m_verticalSize = { config.Load(Section, "VWidth", 0), config.Load(Section, "VHeight", 0) };
    return config.Load(Section, "Visible", 0) != 0;
}

void CTradeReportDlg::SaveDlgProp(CRegConfig& config, bool isShown)
{
    RememberSize();
    config.Save(Section, "Width", m_size.cx);
    config.Save(Section, "Height", m_size.cy);
    config.Save(Section, "VWidth", m_verticalSize.cx);
    config.Save(Section, "VHeight", m_verticalSize.cy);
    config.Save(Section, "Visible", isShown);
}

void CTradeReportDlg::OnSize(UINT type, int width, int height)
{
    COwnerDrawCaptionDlg::OnSize(type, width, height);
    if (!m_pane.m_hWnd || type == SIZE_MINIMIZED)
        return;
    constexpr int Grip = 4; // stays the frame's, to size it by
    m_pane.MoveWindow(Grip, 0, std::max(0, width - 2 * Grip), std::max(0, height - Grip));
    RedrawCaption();
    SetupToolTip();
}

void CTradeReportDlg::OnSysCommand(UINT id, LPARAM lParam)
{
    if (id == SC_MINIMIZE)
        Hide();
    else
        COwnerDrawCaptionDlg::OnSysCommand(id, lParam);
}

// ---- The pin ------------------------------------------------------------------------------------------------------

CRect CTradeReportDlg::GetPinRect() const
{
    auto caption = GetCaptionRect();
    return { CPoint(caption.right - PinMargin - PinSize, caption.CenterPoint().y - PinSize / 2),
        CSize(PinSize, PinSize) };
}

bool CTradeReportDlg::IsOnPin(CPoint screen) const
{
    CRect window;
    GetWindowRect(window);
    return GetPinRect().PtInRect(CPoint(screen.x - window.left, screen.y - window.top));
}

void CTradeReportDlg::ApplyTopMost()
{
    SetWindowPos(m_isTopMost ? &wndTopMost : &wndNoTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    RedrawCaption();
    SetupToolTip();
}

void CTradeReportDlg::SetupToolTip()
{
    CRect window, pin = GetPinRect();
    GetWindowRect(window);
    pin.OffsetRect(window.TopLeft());
    ScreenToClient(pin);
    m_toolTip.ClearAllToolTip(this);
    m_toolTip.AddRectTool(this, GetString(m_isTopMost ? UnpinText : PinText), &pin, PinPictures);
}

void CTradeReportDlg::DrawTitleBarDetail(CDC* dc, const CCaptionRect&)
{
    CImageList pins;
    if (pins.Create(PinPictures, PinSize, 0, RGB(192, 192, 192)))
        pins.Draw(dc, m_isTopMost ? 2 : m_isPinHot, GetPinRect().TopLeft(), ILD_NORMAL);
}

void CTradeReportDlg::OnNcMouseMove(UINT hitTest, CPoint screen)
{
    if (std::exchange(m_isPinHot, IsOnPin(screen)) != m_isPinHot)
        RedrawCaption();
    COwnerDrawCaptionDlg::OnNcMouseMove(hitTest, screen);
}

void CTradeReportDlg::OnNcLButtonDown(UINT hitTest, CPoint screen)
{
    if (!IsOnPin(screen))
        return COwnerDrawCaptionDlg::OnNcLButtonDown(hitTest, screen);
    m_isTopMost = !m_isTopMost;
    ApplyTopMost();
}
