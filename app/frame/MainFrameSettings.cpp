#include "app/frame/BarsMgr.h"
#include "app/frame/FrameCommands.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "pages/XmlConfigMgr.h"
#include "platform/sys/monitor.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "shell/Messages.h"
#include "util/FontMgr2.h"

namespace {


struct FlagValue {
    const char* name;
    int FrameSettings::*member;
};
constexpr FlagValue FlagValues[] = {
    { "ShowSync", &FrameSettings::ShowSync },
    { "ColorSet", &FrameSettings::ColorSet },
    { "ShowTickPane", &FrameSettings::ShowTickPane },
    { "MatchPage", &FrameSettings::MatchPage },
    { "FXOIPage", &FrameSettings::FXOIPage },
    { "MatchColorSet", &FrameSettings::MatchColorSet },
    { "ShowBottomNewsBar", &FrameSettings::ShowBottomNewsBar },
    { "ShowMatchReporBar", &FrameSettings::ShowMatchReporBar },
    { "Floaging", &FrameSettings::Floaging },
    { "ShowEasyBar", &FrameSettings::ShowEasyBar },
};

}

// The user's own when he wants that, else those of the machine.
CString CMainFrame::GetSection() const
{
    auto* parameters = Services().GetSysParam();
    auto* hub = GetStockMgr();
    auto user = parameters && parameters->SaveSettingByAcc && hub ? hub->GetUserId() : CString();
    return user.IsEmpty() ? CString("Setting") : user + "-Setting";
}

CString CMainFrame::GetBarProfile() const { return CString(FormatText("%d\\BarState", m_number)); }

void CMainFrame::LoadFrameSettings()
{
    auto section = GetSection();
    FrameSettings standard;
    for (auto& value : FlagValues)
        m_flags.*value.member = m_settings.Load(section, value.name, standard.*value.member);
    m_colors.ApplyStyle(m_flags.ColorSet);
    m_recentFiles.clear();
    constexpr int MostFiles = 8;
    for (int i = 0; i < MostFiles; ++i) {
        auto file = m_settings.Load("Recent File List", CString(FormatText("File%d", i + 1)), "");
        if (!file.IsEmpty())
            m_recentFiles.push_back(file);
    }
}

void CMainFrame::ApplyUserSystemParameters()
{
    auto* parameters = Services().GetSysParam();
    if (auto* fonts = Services().GetFontMgr(); fonts && parameters)
        fonts->SetFaces(parameters->TextFont, parameters->DigitFont);
    m_panes->RefreshHelpPaneFonts();
    LoadAccelerators();
    ApplyWorkspaceColours(m_workspace);
    SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    SendMessageToDescendants(WM_PANE_AFTERLOGIN, 0, 0, TRUE, TRUE);
}

void CMainFrame::SaveFrameSettings()
{
    auto section = GetSection();
    for (auto& value : FlagValues)
        m_settings.Save(section, value.name, m_flags.*value.member);
    m_settings.Save(section, "WVHelpDock", m_panes && m_panes->IsHelpPaneOpen() ? 1 : 0);
    constexpr int MostFiles = 8;
    for (int i = 0; i < MostFiles; ++i) {
        auto name = CString(FormatText("File%d", i + 1));
        if (i < std::ssize(m_recentFiles))
            m_settings.Save("Recent File List", name, m_recentFiles[static_cast<std::size_t>(i)]);
        else
            m_settings.Delete("Recent File List", name);
    }
}

bool CMainFrame::LoadBarLayout()
{
    bool isSaved = m_settings.Load(GetSection(), "BarSaved", 0) != 0;
    if (isSaved)
        GetCommandBars()->LoadState(GetBarProfile());
    LoadAccelerators();
    return isSaved;
}

// Only what stands around pages: reports and trade views have bars of their own. A full screen changes nothing either.
void CMainFrame::SaveBarLayout()
{
    if (m_displayMode != Normal || m_statusBar->GetItemState(m_workspace) != WorkQuotes)
        return;
    GetCommandBars()->SaveState(GetBarProfile());
    m_settings.Save(GetSection(), "BarSaved", 1);
}

void CMainFrame::SaveLastAddresses()
{
    auto* configuration = GetXmlConfigMgr();
    auto standard = configuration ? configuration->GetDefaultPageUrl() : CString();
    bool isDefaultMet = false;
    for (int i = 0; i < PageWorkspaces; ++i) {
        auto* document = GetWorkspaceDoc(i);
        if (!document)
            continue;
        CString title, address;
        if (!document->IsUntitledPage()) {
            address = document->GetLinkUrl().GetAddress();
            title = document->GetTitle();
            if (AppValues().MakeUrlPortable(address).CompareNoCase(standard) == 0) {
                isDefaultMet = true;
                address.Empty();
                title.Empty();
            }
        }
        if (auto remembered = m_rememberedPages.find(i); address.IsEmpty() && !isDefaultMet && remembered != m_rememberedPages.end())
            std::tie(title, address) = remembered->second;
        m_settings.Save(GetSection(), CString(FormatText("LastUrl%d", i)), address.GetString());
        m_settings.Save(GetSection(), CString(FormatText("LastUrlTitle%d", i)), title.GetString());
    }
    auto* monitors = Services().GetMonitor();
    if (monitors && monitors->GetCount() > 1) {
        CRect rect;
        GetWindowRect(&rect);
        m_settings.Save(GetSection(), "LastMonitor", monitors->FindNearest(rect));
    }
}

void CMainFrame::AddRecentFile(CqoDoc* document)
{
    constexpr std::size_t MostFiles = 8;
    auto address = document ? document->GetLinkUrl().GetAddress() : CString();
    if (address.IsEmpty() || document->IsUntitledPage())
        return;
    std::erase(m_recentFiles, address);
    m_recentFiles.insert(m_recentFiles.begin(), address);
    if (m_recentFiles.size() > MostFiles)
        m_recentFiles.resize(MostFiles);
}
