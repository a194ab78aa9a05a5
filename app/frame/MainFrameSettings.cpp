/*
 * Loads and stores what a frame remembers between runs: its flags, the last page of each workspace
 * and the monitor it was on. Everything goes into the section named by GetSection, which may
 * differ from user to user, so the name is worked out anew for each use. One table of names and
 * members drives both the reading and the writing of the flags. Loading applies colours before the
 * features are told, and FollowInLastPages keeps the stored addresses right when a page moves.
 */
#include "app/frame/bars/BarsMgr.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/OldFrameKey.h"
#include "app/frame/PageMove.h"
#include "app/frame/StatusBar.h"
#include "pages/NavMgr.h"
#include "platform/sys/monitor.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "ui/BarControls.h"
#include "util/ColorScheme.h"
#include "util/Config.h"
#include "util/FontMgr2.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

// The workspace number is part of the value names, as in LastUrl2 and LastUrlTitle2. LoadLastPage
// builds the same names, so the two must change together.
void SaveLastPage(IFeatureFrame& frame, int workspace, const PageEntry& page)
{
    auto& settings = *frame.GetRegConfig();
    settings.Save(frame.GetSection(), CString(FormatText("LastUrl%d", workspace)), page.address.GetString());
    settings.Save(frame.GetSection(), CString(FormatText("LastUrlTitle%d", workspace)), page.name.GetString());
}

// Who has looked up a company on the web begins the next time with the page from which he went there.
PageEntry FindLastPage(CqoDoc& document)
{
    auto isWeb = [](const CLinkUrl& link) {
        return link.GetKind() == LinkProfile || link.GetKind() == LinkHttp || link.GetKind() == LinkHttp2;
    };
    auto link = document.GetLinkUrl();
    auto title = document.GetTitle();
    // Steps back through the history until a page is not a web page. With quotes, then site A,
    // then site B in view, B and A are passed over at offsets 0 and -1, and the quotes at -2 are
    // kept. If the history runs out first, an empty entry is returned.
    for (int offset = -1; isWeb(link); --offset) {
        auto* record = document.GetNavMgr()->GetRecord(offset);
        if (!record)
            return {};
        link = record->link;
        title = record->title;
    }
    return { AppValues().MakeUrlPortable(link.GetAddress()), title };
}

struct FlagValue {
    const char* name;
    int FrameSettings::* member;
};
// The texts are the names under which the values are stored, odd spellings included; changing one
// would lose what users have saved under it.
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
    { "ShowStatusBar", &FrameSettings::ShowStatusBar },
};

}

// Settings are kept per user only if the system parameter asks for it and a user id is known:
// "ABC" gives "ABC-Setting". In all other cases the shared "Setting" is used.
CString CMainFrame::GetSection() const
{
    auto* parameters = Services().GetSysParam();
    auto* hub = GetSymbolHub();
    auto user = parameters && parameters->SaveSettingByAcc && hub ? hub->GetUserId() : CString();
    return user.IsEmpty() ? CString("Setting") : user + "-Setting";
}

void CMainFrame::LoadFrameSettings()
{
    auto section = GetSection();
    FrameSettings standard;
    if (auto frames = GetFeatureFrames(); !frames.empty() && frames.front() != this)
        standard.ColorSet = frames.front()->GetFrameSettings().ColorSet; // until this one has a style of its own
    // A flag that was never stored takes its value from the standard settings, including the
    // colour style just borrowed from the first frame.
    for (auto& value : FlagValues)
        m_flags.*value.member = m_settings.Load(section, value.name, standard.*value.member);
    // The style comes first because the window scheme is derived from m_colors, and the features
    // come last so that they load with flags and colours in place.
    m_colors.ApplyStyle(m_flags.ColorSet);
    SetWindowScheme(*this, GetSchemeOf(m_colors));
    m_features.Tell(&CFrameFeature::LoadSettings);
}

void CMainFrame::ApplyUserSystemParameters()
{
    auto* parameters = Services().GetSysParam();
    // The new faces are set before the bars and panes are refreshed below, so that these don't
    // pick up the old ones.
    if (auto* fonts = Services().GetFontMgr(); fonts && parameters)
        fonts->SetFaces(parameters->TextFont, parameters->DigitFont);
    ApplyCommandBarFonts();
    m_panes->RefreshHelpPaneFonts();
    ApplyWorkspaceColors(m_workspace);
    m_features.Tell(&CFrameFeature::OnSystemParametersChanged);
    SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    SendMessageToDescendants(WM_PANE_AFTERLOGIN, 0, 0, TRUE, TRUE);
}

void CMainFrame::SaveFlags()
{
    for (auto& value : FlagValues)
        m_settings.Save(GetSection(), value.name, m_flags.*value.member);
}

void CMainFrame::SaveFrameSettings()
{
    // Lives until the method returns, so the saves of the flags, the help pane and the features
    // all fall within it.
    CRegBatch batch;
    SaveFlags();
    m_settings.Save(GetSection(), "WVHelpDock", m_panes && m_panes->IsHelpPaneOpen() ? 1 : 0);
    m_features.Tell(&CFrameFeature::SaveSettings);
}

void CMainFrame::SaveLastAddresses()
{
    for (int i = 0; i < PageWorkspaces; ++i) {
        auto* document = GetWorkspaceDoc(i);
        if (!document || !m_userOfWorkspace.contains(i)) // one that was not looked at keeps its last page
            continue;
        // An untitled page has no address to come back to, so an empty entry replaces the one
        // stored before.
        SaveLastPage(*this, i, document->IsUntitledPage() ? PageEntry() : FindLastPage(*document));
    }
    auto* monitors = Services().GetMonitor();
    // With a single monitor nothing is written, so the choice made on a larger desk is kept.
    if (monitors && monitors->GetCount() > 1) {
        CRect rect;
        GetWindowRect(&rect);
        m_settings.Save(GetSection(), NameOnThisDesk("LastMonitor"), monitors->FindNearest(rect));
    }
}

bool CMainFrame::GetLastMonitorRect(CRect& rect) const
{
    auto* monitors = Services().GetMonitor();
    int last = m_settings.Load(GetSection(), NameOnThisDesk("LastMonitor"), -1);
    // The stored number may be missing, read as -1, or too high because a monitor has been
    // removed: 1 is out of range when just one is left. The rectangle is then left untouched.
    if (!monitors || last < 0 || last >= monitors->GetCount())
        return false;
    rect = monitors->GetAt(last).workArea;
    return true;
}

PageEntry LoadLastPage(const CRegConfig& settings, const CString& section, int workspace)
{
    return { settings.Load(section, CString(FormatText("LastUrl%d", workspace)), ""),
        settings.Load(section, CString(FormatText("LastUrlTitle%d", workspace)), "") };
}

void CMainFrame::FollowInLastPages(const PageMove& move)
{
    for (int i = 0; i < PageWorkspaces; ++i) {
        // An entry is written back only if Follow reports that the move concerned it; the other
        // workspaces keep theirs as stored.
        if (auto page = LoadLastPage(m_settings, GetSection(), i); move.Follow(page))
            SaveLastPage(*this, i, page);
    }
}
