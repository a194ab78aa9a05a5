/*
 * Floats one report pane in a window that is created on the first Show and afterwards only hidden
 * and shown again. Each Show that finds it hidden places it anew by the layout, with one
 * remembered size for the vertical layout and one for the others. Sizes are taken from the window
 * before it is hidden or saved, and 0 stands for none yet.
 */
#include "trade/reports/TradeReportDlg.h"

#include "libs/files/RegConfig.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"

IMPLEMENT_DYNAMIC(CTradeReportDlg, CPinnedDlg)

BEGIN_MESSAGE_MAP(CTradeReportDlg, CPinnedDlg)
ON_WM_SIZE()
END_MESSAGE_MAP()

namespace {

constexpr UINT TemplateId = 350;
constexpr auto Section = "ReportDlgProp";
constexpr int ShortSide = 240;
constexpr int LongSidePercent = 80;
constexpr int EdgeDistance = 50;

}

CTradeReportDlg::CTradeReportDlg(CTradeReportModeData& settings)
    : CPinnedDlg(TemplateId, true)
    , m_settings(settings)
    , m_pane(&settings, CTradeReportPane::Host::Floating)
{
}

BOOL CTradeReportDlg::OnInitDialog()
{
    CPinnedDlg::OnInitDialog();
    m_pane.Create(this, GetPlaceIn(GetMainFrameOf(this), "floating reports"));
    m_pane.ShowWindow(SW_SHOWNA);
    return FALSE;
}

void CTradeReportDlg::Show(CWnd* owner)
{
    // CDialog::Create runs OnInitDialog, so the pane exists by the time it gets CmdApplyLayout.
    if (IsShown() || (!m_hWnd && !CDialog::Create(TemplateId, owner)))
        return;
    PlaceByLayout(owner);
    m_pane.SendMessage(WM_COMMAND, CReportPanel::CmdApplyLayout);
    ShowWindow(SW_SHOWNA);
    ApplyTopMost();
}

void CTradeReportDlg::Hide()
{
    // Comes before the hiding, as RememberSize passes over a hidden window.
    RememberSize();
    if (m_hWnd)
        ShowWindow(SW_HIDE);
}

// ---- Size and place -----------------------------------------------------------------------------------------------

void CTradeReportDlg::PlaceByLayout(const CWnd* owner)
{
    CRect screen = CXTPDrawHelpers::GetWorkArea(owner ? owner : this);
    // In a work area of 1920 x 1040 from 0, 0, the usual vertical window is 240 x 832 at 1630,
    // 104, and the other one 1536 x 240 at 192, 750.
    CSize usual = IsVertical() ? CSize(ShortSide, screen.Height() * LongSidePercent / 100)
                               : CSize(screen.Width() * LongSidePercent / 100, ShortSide);
    CSize size = IsVertical() ? m_verticalSize : m_size;
    if (size.cx <= 0 || size.cy <= 0)
        size = usual;
    size = { std::min<int>(size.cx, screen.Width()), std::min<int>(size.cy, screen.Height()) };
    int x = IsVertical() ? screen.right - EdgeDistance - size.cx : screen.CenterPoint().x - size.cx / 2;
    int y = IsVertical() ? screen.CenterPoint().y - size.cy / 2 : screen.bottom - EdgeDistance - size.cy;
    // If the area has no room for the distance to the edge, the window starts at its left or top
    // border.
    MoveWindow(CRect(CPoint(std::max<int>(x, screen.left), std::max<int>(y, screen.top)), size));
}

void CTradeReportDlg::RememberSize()
{
    // The rectangle of a minimized window would replace the size to return to.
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
    CPinnedDlg::OnSize(type, width, height);
    // Sizes can come before OnInitDialog has made the pane.
    if (m_pane.m_hWnd && type != SIZE_MINIMIZED)
        m_pane.MoveWindow(GetContentRect());
}
