/*
 * Opens the account reports as module pages, switches the colors of the report panes, and shows or
 * hides the report workspace of a salesperson. The command feature belongs to one frame and is
 * driven by its message map. The sales feature belongs to the manager and acts when a main frame
 * is created and when the sales tab is turned on or off.
 */
#include "app/frame/MainFrame.h"
#include "libs/login/QOSProxy.h"
#include "services/LoginControl.h"
#include "services/ServiceHost.h"
#include "shell/FrameCommands.h"
#include "shell/FrameMgrFeature.h"
#include "shell/Messages.h"
#include "util/Values.h"

// The reports of the user's accounts: for most a page like any other, for a salesperson a workspace of its own.

namespace {

enum : UINT {
    FirstReport = 6275,
    LastReport = 6280,
    ChangeClientPassword = 6281,
    DarkReports = 6287,
    LightReports = 6288,
};

constexpr int FirstReportModule = 8;

// The cast is unchecked, so the frame passed in has to be a CMainFrame.
CMainFrame& Of(IFeatureFrame& frame)
{
    return static_cast<CMainFrame&>(frame);
}

class CReportCommands : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

private:
    void OnReport(UINT id)
    {
        // Switched before the page is opened, so that the page lands in the report workspace where
        // the frame has one.
        if (Frame().GetWorkspaceKind(ReportWorkspace) == WorkReports)
            Frame().SwitchWorkspace(ReportWorkspace);
        // The command's offset picks the module: 6275 gives 8, 6277 gives 10 and 6280 gives 13.
        int module = FirstReportModule + static_cast<int>(id - FirstReport);
        Frame().OpenUrl(CLinkUrl::BuildUrl(LinkModule, CString(FormatText("%d", module))));
    }

    void OnClientPassword() { FrameWnd()->PostMessage(WM_COMMAND, ChangePassword); }
    void OnUpdateClientPassword(CCmdUI* command) { command->Enable(GetVersionType() != 0); }

    void OnColors(UINT id)
    {
        Frame().GetFrameSettings().MatchColorSet = id == LightReports;
        Of(Frame()).ApplyWorkspaceColors(Frame().GetCurrentWorkspace());
        FrameWnd()->SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
        FrameWnd()->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    }

    void OnUpdateColors(CCmdUI* command)
    {
        command->Enable();
        // Both sides are reduced to bool, so one of the two items is checked: with a setting of 0
        // it is DarkReports.
        command->SetCheck((Frame().GetFrameSettings().MatchColorSet != 0) == (command->m_nID == LightReports));
    }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CReportCommands, CFrameFeature)
ON_COMMAND_RANGE(FirstReport, LastReport, OnReport)
ON_COMMAND(ChangeClientPassword, OnClientPassword)
ON_UPDATE_COMMAND_UI(ChangeClientPassword, OnUpdateClientPassword)
ON_COMMAND_RANGE(DarkReports, LightReports, OnColors)
ON_UPDATE_COMMAND_UI_RANGE(DarkReports, LightReports, OnUpdateColors)
END_MESSAGE_MAP()

class CSalesWorkspace : public CFrameMgrFeature, public ISalesHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    void OnMainFrameCreated(IMainFrame& frame) override
    {
        // ShowSalesTab reaches only frames that exist already; one created after the login gets
        // its workspace here.
        if (QOSIsLogin() && IsVelServiceOn())
            static_cast<CMainFrame&>(frame).ShowReportWorkspace(true);
    }

    void ShowSalesTab(bool isOn, int mode) override
    {
        // Mode 0 hides the workspace even when isOn is true.
        for (auto* frame : GetFeatureFrames())
            Of(*frame).ShowReportWorkspace(isOn && mode != 0);
    }
};

}

REGISTER_FEATURE(CReportCommands)
REGISTER_FEATURE(CSalesWorkspace)
