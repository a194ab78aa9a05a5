/*
 * Ties the fill-report bar to its main frame: makes and destroys it with the frame's windows,
 * loads and saves its settings, and shows or hides it on command. m_settings is the master copy
 * and reaches the bar through ApplySettings. Whether the user wants the bar is kept in the frame's
 * settings, and Show combines that wish with the check that the feature is available.
 */
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "platform/file/path.h"
#include "shell/FrameCommands.h"
#include "shell/FrameFeature.h"
#include "trade/customers/MatchReportBar.h"
#include "trade/customers/settings/MatchReportBarDlg.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/Values.h"

namespace {

// The fill-report bar of each main frame.
class CMatchReportBars : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    void LoadSettings() override;
    bool CreateWindows() override { return m_bar.CreateBar(Frame().GetFrameWnd()); }
    // The bar is created hidden, so this is where it first appears if it is wanted.
    void OnInitialLayout() override { OnBarsRestored(); }
    void SaveSettings() override;
    void DestroyWindows() override { m_bar.DestroyWindow(); }
    void OnSystemParametersChanged() override { m_bar.ApplySettings(m_settings); }
    void OnBarsRestored() override { Show(IsWanted()); }
    // Leaves the user's wish alone, so OnBarsRestored can bring the bar back.
    void OnBarsHidden() override { Show(false); }

private:
    // A reference into the frame's settings, so OnToggle changes the stored wish itself and not a
    // copy.
    int& IsWanted() const { return Frame().GetFrameSettings().ShowMatchReporBar; }
    void Show(bool isShown);
    CString GetAccountsFile() const;
    void OnToggle();
    void OnUpdateToggle(CCmdUI* command);
    void OnSettings();
    void OnUpdateSettings(CCmdUI* command) { command->Enable(); }
    DECLARE_MESSAGE_MAP()

    CMatchReportBarData m_settings;
    CMatchReportBar m_bar;
};

}

REGISTER_FEATURE(CMatchReportBars)

BEGIN_MESSAGE_MAP(CMatchReportBars, CFrameFeature)
ON_COMMAND(AlertReportBar, OnToggle)
ON_UPDATE_COMMAND_UI(AlertReportBar, OnUpdateToggle)
ON_COMMAND(AlertReportBarSettings, OnSettings)
ON_UPDATE_COMMAND_UI(AlertReportBarSettings, OnUpdateSettings)
END_MESSAGE_MAP()

CString CMatchReportBars::GetAccountsFile() const
{
    auto* config = Services().GetConfig();
    // File numbers start one below the frame numbers: frame 1 uses Accounts0.xml. Without a config
    // the path is empty.
    return config
        ? CString(FormatText("%s\\MatchReport\\Accounts%d.xml", config->GetUserDataFolder(), Frame().FrameNumber() - 1))
        : CString();
}

void CMatchReportBars::LoadSettings()
{
    // The file goes before the registry, whose accounts would otherwise fill the list first.
    m_settings.LoadAccountsXml(GetAccountsFile());
    m_settings.LoadRegistry(*Frame().GetRegConfig());
    if (m_bar.GetSafeHwnd())
        m_bar.ApplySettings(m_settings);
}

void CMatchReportBars::SaveSettings()
{
    m_settings.SaveRegistry(*Frame().GetRegConfig());
    // The file is written only when a branch is set and CreateFolder has succeeded for its folder.
    if (auto path = GetAccountsFile(); !m_settings.GetBranch().IsEmpty() && CreateFolder(GetFolderOf(path)))
        m_settings.SaveAccountsXml(path);
}

void CMatchReportBars::Show(bool isShown)
{
    isShown = isShown && IsFeatureAvailable(AlertReportFeature);
    // The frame is asked only when the visibility really changes, which spares it a needless new
    // layout.
    if (m_bar.GetSafeHwnd() && isShown != static_cast<bool>(m_bar.IsVisible()))
        Frame().GetFrameWnd().ShowControlBar(&m_bar, isShown, FALSE);
}

void CMatchReportBars::OnToggle()
{
    if (!IsFeatureAvailable(AlertReportFeature))
        return;
    IsWanted() = !IsWanted();
    Show(IsWanted());
}

void CMatchReportBars::OnUpdateToggle(CCmdUI* command)
{
    command->Enable();
    command->SetCheck(IsWanted());
}

void CMatchReportBars::OnSettings()
{
    CSingleDBChecker checker;
    if (!checker.Check(FrameWnd()))
        return;
    // The frame window can be destroyed while the dialog runs its message loop. The guard is
    // tested after the dialog has closed and before any member is used again.
    WindowGuard alive(FrameWnd());
    CMatchReportBarDlg dialog(FrameWnd(), m_settings);
    if (qoDoModal(&dialog) != IDOK || !alive)
        return;
    m_settings = dialog.GetWorkingCopy();
    SaveSettings();
    m_bar.ApplySettings(m_settings);
}
