/*
 * Ties the news bar to its main frame: creation, settings, visibility and the two commands. The
 * settings live here, and the bar gets a copy through ApplySettings. Whether the user wants the
 * bar is kept in the frame's settings, apart from whether it is visible now, so bars can be hidden
 * for a while and come back as they were.
 */
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "news/bars/DockNewsBar.h"
#include "news/bars/SetNewsBarDlg.h"
#include "shell/FrameFeature.h"
#include "ui/ToolBar.h"

namespace {

enum Command : UINT { ToggleNewsBar = 6253, NewsBarSettings = 6254 };

// The news bar of each main frame.
class CNewsBars : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    void LoadSettings() override;
    bool CreateWindows() override { return m_bar.CreateBar(Frame().GetFrameWnd()); }
    void OnInitialLayout() override { OnBarsRestored(); }
    void SaveSettings() override { m_settings.SaveToConfig(*Frame().GetRegConfig()); }
    void DestroyWindows() override { m_bar.DestroyWindow(); }
    void OnSystemParametersChanged() override { m_bar.ApplySettings(m_settings); }
    void OnBarsRestored() override { Show(IsWanted()); }
    // Hides the bar but leaves the user's wish alone, so OnBarsRestored can follow it.
    void OnBarsHidden() override { Show(false); }

private:
    // A reference into the frame's settings, so OnToggle changes the stored value itself.
    int& IsWanted() const { return Frame().GetFrameSettings().ShowBottomNewsBar; }
    void Show(bool isShown);
    void OnToggle();
    void OnUpdateToggle(CCmdUI* command);
    void OnSettings();
    void OnUpdateSettings(CCmdUI* command) { command->Enable(); }
    DECLARE_MESSAGE_MAP()

    CNewsBarModeData m_settings;
    CDockNewsBar m_bar;
};

}

REGISTER_FEATURE(CNewsBars)

BEGIN_MESSAGE_MAP(CNewsBars, CFrameFeature)
ON_COMMAND(ToggleNewsBar, OnToggle)
ON_UPDATE_COMMAND_UI(ToggleNewsBar, OnUpdateToggle)
ON_COMMAND(NewsBarSettings, OnSettings)
ON_UPDATE_COMMAND_UI(NewsBarSettings, OnUpdateSettings)
END_MESSAGE_MAP()

void CNewsBars::LoadSettings()
{
    m_settings.LoadFromConfig(*Frame().GetRegConfig());
    // Settings can be loaded before the window exists. The bar then gets them by a later call.
    if (m_bar.GetSafeHwnd())
        m_bar.ApplySettings(m_settings);
}

void CNewsBars::Show(bool isShown)
{
    // Acts only on a real change, which spares the frame a needless layout. FALSE asks for the
    // change at once and not delayed.
    if (m_bar.GetSafeHwnd() && isShown != static_cast<bool>(m_bar.IsVisible()))
        Frame().GetFrameWnd().ShowControlBar(&m_bar, isShown, FALSE);
}

void CNewsBars::OnToggle()
{
    IsWanted() = !IsWanted();
    Show(IsWanted());
}

void CNewsBars::OnUpdateToggle(CCmdUI* command)
{
    command->Enable();
    command->SetCheck(IsWanted());
}

void CNewsBars::OnSettings()
{
    CSingleDBChecker checker;
    if (!checker.Check(FrameWnd()))
        return;
    // The dialog runs its own message loop, in which the frame can be destroyed. In that case this
    // object may be gone too, so no member is touched after the check.
    WindowGuard alive(FrameWnd());
    CSetNewsBarDlg dialog(FrameWnd(), m_settings);
    dialog.SetTitle(GetCommandText(NewsBarSettings, CaptionPart));
    if (qoDoModal(&dialog) != IDOK || !alive)
        return;
    m_settings = dialog.GetSettings();
    // Stored at once, so the choice does not depend on an orderly end of the program.
    SaveSettings();
    m_bar.ApplySettings(m_settings);
}
