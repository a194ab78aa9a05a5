#pragma once

#include "app/frame/AppMenu.h"
#include "services/ServiceHost.h"
#include "shell/FrameMgrFeature.h"

class CConnections;
struct LoginWindows;

// The firm's programs on this machine: starting them, their help, and their newer versions.
class CFirmPrograms : public CFrameMgrFeature, public IUpdateHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    CAppMenuMap& GetPrograms() { return m_programs; }
    void AddToTrayMenu(CMenu& menu);
    bool ShowAppHelp(const CString& applicationId); // false: the login service names none
    // Ends the program, after which the installer runs. False: it is not the publisher's; true also when the user
    // declines.
    bool UpgradeInstall(const CAppMenuItem& program, bool asks, CWnd* owner);

    void CheckAddOnUpdates() override;
    void CheckAddOnVersionsXml(const CString& versions) override;
    void UpgradeContinue(int option) override;
    void ShowForceVersionPrompt(const CString& reason) override;

private:
    CConnections& Connections() const;
    LoginWindows* Windows() const; // null after their end
    void AnswerVersionCheck();

    void LaunchApplication(UINT id);
    void OnUpdateProgram(CCmdUI* command);
    void ShowHelpOfCommand(UINT id);
    void OnUpdateHelp(CCmdUI* command);
    void SendUsageLog();
    void OnUpdateUsageLog(CCmdUI* command);

    CAppMenuMap m_programs;

    DECLARE_MESSAGE_MAP()
};
