#include "app/frame/help/HelpDialog.h"
#include "app/frame/MainFrame.h"
#include "app/frame/PaneMgr.h"
#include "libs/files/RegConfig.h"
#include "shell/FrameCommands.h"
#include "shell/FrameMessages.h"
#include "web/HtmlViewWnd.h"

// Joins the side panel to its frame's settings and to the web page in view.
class CHelpPanelFeature : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    void OnInitialLayout() override { GetPanes().GetHelpDialog().LoadState(*Frame().GetRegConfig()); }
    void SaveSettings() override;

private:
    CWVPaneManager& GetPanes() const { return *static_cast<CMainFrame&>(Frame().GetFrameWnd()).GetPaneManager(); }
    LRESULT OnNavigate(WPARAM address, LPARAM);
    void OnHelpPane(UINT id);
    void OnUpdateHelpPane(CCmdUI* command);

    DECLARE_MESSAGE_MAP()
};

REGISTER_FEATURE(CHelpPanelFeature)

BEGIN_MESSAGE_MAP(CHelpPanelFeature, CFrameFeature)
ON_MESSAGE(WM_FRAME_NAVIGATE, OnNavigate)
ON_COMMAND_RANGE(FloatHelpPane, DockHelpPane, OnHelpPane)
ON_UPDATE_COMMAND_UI_RANGE(FloatHelpPane, DockHelpPane, OnUpdateHelpPane)
END_MESSAGE_MAP()

void CHelpPanelFeature::SaveSettings()
{
    if (auto* panes = static_cast<CMainFrame&>(Frame().GetFrameWnd()).GetPaneManager())
        panes->GetHelpDialog().SaveState(*Frame().GetRegConfig());
}

// The address is a web page's word, so it leads to the web; anything else is a command of the page in view.
LRESULT CHelpPanelFeature::OnNavigate(WPARAM parameter, LPARAM)
{
    CString address = parameter ? reinterpret_cast<const char*>(parameter) : "";
    auto* page = dynamic_cast<CHtmlViewWnd*>(Frame().GetActiveContent());
    if (!page)
        return 0;
    if (address.Left(7).CompareNoCase("http://") == 0 || address.Left(8).CompareNoCase("https://") == 0)
        page->Navigate(address, { .addsToHistory = true, .allowsRedirect = true });
    else
        page->ExecMenuCommand(address);
    return 1;
}

void CHelpPanelFeature::OnHelpPane(UINT id)
{
    bool isOpen = GetPanes().IsHelpPaneOpen();
    if (isOpen)
        GetPanes().HideHelpPane();
    else
        GetPanes().ShowHelpPane(id == FloatHelpPane);
    GetPanes().SetHelpPaneDisplayFlag(1); // who asks for the panel gets all its trees
    GetPanes().SetHelpPaneVisible(!isOpen);
}

void CHelpPanelFeature::OnUpdateHelpPane(CCmdUI* command)
{
    command->Enable(GetPanes().FindPane(CWVPaneManager::HelpPane) != nullptr);
    command->SetCheck(GetPanes().IsHelpPaneOpen());
}
