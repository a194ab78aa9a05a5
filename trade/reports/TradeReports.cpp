/*
 * Joins the floating report window to its main frame: loads its settings, shows it at login if it
 * was stored as shown, and saves both again. The dialog holds a reference to m_settings, so that
 * member has to be declared before m_dialog, to be built first and destroyed last.
 */
#include "trade/reports/TradeReports.h"

#include "shell/FrameCommands.h"
#include "shell/IFeatureFrame.h"
#include "trade/reports/TradeReportDlg.h"

REGISTER_FEATURE(CTradeReports)

CTradeReports::CTradeReports(IFeatureFrame& frame)
    : CFrameFeature(frame)
    , m_dialog(std::make_unique<CTradeReportDlg>(m_settings))
{
}

// Defined here because unique_ptr needs the complete CTradeReportDlg to delete it.
CTradeReports::~CTradeReports() = default;

bool CTradeReports::IsShown() const
{
    return m_dialog->IsShown();
}

void CTradeReports::Show(bool isShown)
{
    // An explicit Show or Hide settles the matter, so a later login does not bring back a window
    // that was hidden.
    m_showsAtLogin = false;
    if (isShown)
        m_dialog->Show(FrameWnd());
    else
        m_dialog->Hide();
}

void CTradeReports::LoadSettings()
{
    auto* config = Frame().GetRegConfig();
    if (m_settings.LoadSetting(config))
        m_showsAtLogin = m_dialog->LoadDlgProp(*config);
}

void CTradeReports::OnLogin()
{
    if (m_showsAtLogin)
        Show(true);
}

void CTradeReports::SaveSettings()
{
    auto* config = Frame().GetRegConfig();
    // With m_showsAtLogin counted in, saving before the login does not forget a window that was
    // still to be shown.
    if (m_settings.SaveSetting(config))
        m_dialog->SaveDlgProp(*config, IsShown() || m_showsAtLogin);
}

void CTradeReports::DestroyWindows()
{
    m_dialog->DestroyWindow();
}
