/*
 * Ties the hidden report window to the life and messages of the main frame. Init creates the
 * window under the manager's window, and either teardown call destroys it. In between, the
 * settings command and the toggle message decide which of its two displays, the pop-ups or the
 * message centre, stays on the screen.
 */
#include "libs/orders/DealMgr.h"
#include "libs/program/SingleDBChecker.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"
#include "trade/frame/TradeCommands.h"
#include "trade/notices/ActReportSettings.h"
#include "trade/notices/ActReportWnd.h"

namespace {

constexpr UINT CmdReportSettings = 1911;

// Gives the program its notices of orders and fills.
class CActReports : public CFrameMgrFeature, public IReportNoticesFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override { return m_window.Create(ManagerWnd()); }
    // Both teardown calls may come: DestroyWindow does nothing once the handle is gone.
    void DestroyWindows() override { m_window.DestroyWindow(); }
    void Term() override { m_window.DestroyWindow(); }
    void HideReportNotices() override;
    void ShowMissedReports() override { m_window.ShowMissed(); }

private:
    void OnSettings();
    void OnUpdateSettings(CCmdUI* command) { command->Enable(DealMgr()->IsConnected()); }
    LRESULT ToggleActReportDlg(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    CActReportWnd m_window;
};

}

REGISTER_FEATURE(CActReports)

BEGIN_MESSAGE_MAP(CActReports, CFrameMgrFeature)
ON_COMMAND(CmdReportSettings, OnSettings)
ON_UPDATE_COMMAND_UI(CmdReportSettings, OnUpdateSettings)
ON_MESSAGE(WM_FRAMEMGR_TRADEMESSAGES, ToggleActReportDlg)
END_MESSAGE_MAP()

void CActReports::HideReportNotices()
{
    m_window.GetPopup().CloseThose(std::not_fn(IsUnexpected)); // the others go on beside the small window
    m_window.GetCentre().Hide();
}

void CActReports::OnSettings()
{
    CSingleDBChecker single;
    if (!single.Check(ManagerWnd()))
        return;
    CActReportSettingDlg dialog;
    Manager().RunModal(&dialog);
    // Loaded anew after the dialog, so that a changed choice takes effect at once and the display
    // not chosen goes away.
    if (ActReportSettings::Load().usesCentre)
        m_window.GetPopup().CloseAll(); // they would cover it
    else
        m_window.GetCentre().Hide();
}

LRESULT CActReports::ToggleActReportDlg(WPARAM, LPARAM)
{
    // A centre that has no window yet isn't made here; the message is answered with 1 all the
    // same.
    auto& centre = m_window.GetCentre();
    if (centre.IsWindowVisible())
        centre.Hide();
    else if (centre.m_hWnd)
        centre.Show();
    return 1;
}
