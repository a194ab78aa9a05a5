/*
 * Makes the tool bars of a frame, shows and hides them, and keeps their layout by frame number and
 * user. CreateFirstBars has to run before CreateToolBars, which docks and hides bars that must
 * exist by then. RestoreBarLayout loads the saved layout or falls back on the default one, then
 * corrects what a saved state may have left visible or hidden. HideBars sets m_areHidden, which
 * stops SaveBarLayout from storing the hidden state until the next restore. The commands that show
 * or hide bars and menus save the layout at once.
 */
#include "app/frame/bars/FrameBars.h"

#include "app/frame/OldFrameKey.h"
#include "libs/files/RegConfig.h"
#include "libs/program/Common.h"
#include "platform/sys/monitor.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "shell/FrameCommands.h"
#include "ui/ToolBar.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr UINT KeepOneBarText = 62962;
constexpr const char* SharedSection = "Setting";
constexpr FrameBar UnusualBars[] = { CommandBar, FullScreenBar, ReportBar, WebMenuBar }; // shown while they are needed

// Offsets 0 and 3 from FirstBarToggle both mean GeneralBar. The command must be ToggleCommonBar or
// lie in the range of the message map, since the offset indexes the table unchecked.
FrameBar GetBarOfToggle(UINT command)
{
    constexpr FrameBar Bars[] = { GeneralBar, AnalysisBar, EditBar, GeneralBar, FirstOwnBar, SecondOwnBar };
    return command == ToggleCommonBar ? CommonPagesBar : Bars[command - FirstBarToggle];
}

}

REGISTER_FEATURE(CFrameBars, 1) // its last rows follow those of the other features

BEGIN_MESSAGE_MAP(CFrameBars, CFrameFeature)
ON_COMMAND(ToggleStatusBar, OnStatusBarToggle)
ON_UPDATE_COMMAND_UI(ToggleStatusBar, OnUpdateStatusBarToggle)
ON_COMMAND_RANGE(FirstBarToggle, LastBarToggle, OnBarToggle)
ON_UPDATE_COMMAND_UI_RANGE(FirstBarToggle, LastBarToggle, OnUpdateBarToggle)
ON_COMMAND_RANGE(ToggleCommonBar, ToggleCommonBar, OnBarToggle)
ON_UPDATE_COMMAND_UI(ToggleCommonBar, OnUpdateBarToggle)
ON_COMMAND_RANGE(StandardMenu, SimpleMenu, OnMenuStyle)
ON_UPDATE_COMMAND_UI_RANGE(StandardMenu, SimpleMenu, OnUpdateMenuStyle)
ON_COMMAND(ToggleSimpleBar, OnSimpleBarToggle)
ON_UPDATE_COMMAND_UI(ToggleSimpleBar, OnUpdateSimpleBarToggle)
END_MESSAGE_MAP()

CXTPMenuBar& CFrameBars::GetMenuBar() const
{
    return *Frame().GetBars().GetMenuBar();
}

// ---- Building -----------------------------------------------------------------------------------------------------

// Larger on screens of more than 1024 lines.
CSize CFrameBars::GetIconSize() const
{
    constexpr int Lines = 1024, Usual = 16, Scaled = 14;
    auto* monitors = Services().GetMonitor();
    if (!monitors)
        return { Usual, Usual };
    CRect rect;
    FrameWnd()->GetWindowRect(&rect);
    auto area = monitors->GetWorkArea(rect);
    // Whole division: a work area of 1920 x 1040 gives 1040 / 1024 = 1 and icons of 16, one of
    // 3840 x 2080 gives 2 and icons of 28. The lower bound of 1 catches areas with a side below
    // 1024, where the division yields 0.
    int factor = std::max(1, std::min(area.Width(), area.Height()) / Lines);
    int size = factor == 1 ? Usual : Scaled * factor;
    return { size, size };
}

void CFrameBars::SizeBarButtons(CQOToolBar& bar) const
{
    constexpr int ButtonRoom = 6;
    auto icon = GetIconSize();
    bar.SetIconSize(icon);
    // Icons of 16 get buttons of 22, icons of 28 get buttons of 34.
    bar.SetButtonSize({ icon.cx + ButtonRoom, icon.cy + ButtonRoom });
}

CQOToolBar* CFrameBars::CreateFrameBar(FrameBar id, CRuntimeClass* barClass)
{
    auto& bars = Frame().GetBars();
    // A bar made earlier goes first, so that looking up this id finds the new one.
    if (auto* old = Frame().GetFrameBar(id))
        bars.Remove(old);
    auto* bar = DYNAMIC_DOWNCAST(CQOToolBar, bars.Add(GetString(id), xtpBarTop, barClass, id));
    if (!bar)
        return nullptr;
    SizeBarButtons(*bar);
    bar->SetCustomizable(FALSE);
    bar->LoadToolBar(id);
    bar->FinishLayout();
    bars.DockCommandBar(bar, xtpBarTop); // a row of its own
    return bar;
}

bool CFrameBars::CreateFirstBars()
{
    // Stops at the first bar that fails; those after it aren't made. As each bar docks in a row of
    // its own, the order here is also that of the rows.
    return CreateFrameBar(SimpleBar, RUNTIME_CLASS(CEazyToolBar))
        && std::ranges::all_of(std::array { GeneralBar, AnalysisBar, EditBar, CommonPagesBar },
            [this](FrameBar id) { return CreateFrameBar(id, RUNTIME_CLASS(CQOToolBar)) != nullptr; });
}

bool CFrameBars::CreateToolBars()
{
    bool areMade = CreateFrameBar(CommandBar, RUNTIME_CLASS(CQOToolBar))
        && CreateFrameBar(ReportBar, RUNTIME_CLASS(CMatchReportToolBar))
        && CreateFrameBar(WebMenuBar, RUNTIME_CLASS(CHtmlToolBar))
        && CreateFrameBar(FullScreenBar, RUNTIME_CLASS(CFullScreenToolBar));
    if (!areMade)
        return false;
    auto& bars = Frame().GetBars();
    // Moves EditBar from its own row to AnalysisBar. Both come from CreateFirstBars.
    bars.DockCommandBar(Frame().GetFrameBar(EditBar), xtpBarTop, Frame().GetFrameBar(AnalysisBar));
    for (auto id : UnusualBars)
        SetBarVisible(id, false);
    CRect frame;
    FrameWnd()->GetWindowRect(&frame);
    // Floats at an offset from the corner of the frame: with the frame at (200, 50) the bar covers
    // (300, 150) to (700, 210).
    bars.FloatCommandBar(Frame().GetFrameBar(CommandBar), CRect(frame.TopLeft() + CPoint(100, 100), CSize(400, 60)));
    return true;
}

void CFrameBars::LoadAccelerators()
{
    constexpr UINT AsteriskKeys = 15, SlashKeys = 16;
    auto* parameters = Services().GetSysParam();
    // Without system parameters the asterisk keys apply. This runs after each load of a layout and
    // again when the parameters change.
    Frame().GetBars().GetShortcutManager()->SetAccelerators(
        parameters && parameters->KeyBoardType == 1 ? SlashKeys : AsteriskKeys);
}

// ---- Showing ------------------------------------------------------------------------------------------------------

std::vector<CQOToolBar*> CFrameBars::GetToolBars() const
{
    std::vector<CQOToolBar*> bars;
    // Bars that don't exist are left out, as the user's own ones are while they are empty.
    // SimpleBar isn't among them, so HideBars and ShowDefaultBars treat it separately.
    for (auto id : { GeneralBar, AnalysisBar, EditBar, FirstOwnBar, SecondOwnBar, CommandBar, CommonPagesBar }) {
        if (auto* bar = Frame().GetFrameBar(id))
            bars.push_back(bar);
    }
    return bars;
}

// The simple bar has the menus, too. Without either there would be no way to most commands.
void CFrameBars::KeepMenu()
{
    if (!Frame().GetFrameBar(SimpleBar)->IsVisible())
        GetMenuBar().SetVisible(TRUE);
}

void CFrameBars::SetBarVisible(FrameBar id, bool isVisible)
{
    if (auto* bar = Frame().GetFrameBar(id))
        bar->SetVisible(isVisible);
}

// A new user finds the menus as buttons, and below them the bar with the symbol box.
void CFrameBars::ShowDefaultBars()
{
    for (auto* bar : GetToolBars())
        bar->SetVisible(bar->GetBarID() == GeneralBar);
    GetMenuBar().SetVisible(FALSE);
    SetBarVisible(SimpleBar, true);
    SetBarVisible(WebMenuBar, false);
}

CString CFrameBars::GetPlaceOfUser(const CString& name) const
{
    auto section = Frame().GetSection();
    // In the shared section "BarState" stays as it is; in a section "abc" it becomes
    // "abc\BarState".
    return section == SharedSection ? name : section + "\\" + name;
}

CString CFrameBars::GetProfile(const CString& place) const
{
    // For frame 2 the place "abc\BarState" becomes "2\abc\BarState".
    return CString(FormatText("%d\\%s", Frame().FrameNumber(), place));
}

bool CFrameBars::LoadBarLayout()
{
    MigrateOldFrameKey(Frame().FrameNumber());
    auto& bars = Frame().GetBars();
    // The user's own layout comes first, then the shared one. False means that neither could be
    // loaded, and RestoreBarLayout then shows the default bars.
    bool isSaved = bars.LoadState(GetProfile(GetPlaceOfUser(LayoutPlace))) || bars.LoadState(GetProfile(LayoutPlace));
    LoadAccelerators();
    return isSaved;
}

// Only what stands around pages: reports and trade views have bars of their own. A full screen and a print preview
// change nothing either.
void CFrameBars::SaveBarLayout()
{
    if (m_areHidden || Frame().GetDisplayMode() != IFeatureFrame::Normal
        || Frame().GetWorkspaceKind(Frame().GetCurrentWorkspace()) != WorkQuotes)
        return;
    // Goes to the user's place even if the layout came from the shared one, so from then on he has
    // his own.
    Frame().GetBars().SaveState(GetProfile(GetPlaceOfUser(LayoutPlace)));
    Frame().GetRegConfig()->Save(Frame().GetSection(), "BarSaved", 1);
}

void CFrameBars::RestoreBarLayout()
{
    m_areHidden = false;
    if (!LoadBarLayout())
        ShowDefaultBars();
    // These corrections must follow the loading, as a saved state may have both menus hidden or
    // show a bar that isn't needed now. The other features are told after that, and the frame is
    // laid out last, when all bars are settled.
    KeepMenu();
    for (auto id : UnusualBars)
        SetBarVisible(id, false);
    AllFeatures().Tell(&CFrameFeature::OnBarsRestored);
    ShowStatusBar(Frame().GetDisplayMode() == IFeatureFrame::Normal);
    Frame().GetFrameWnd().RecalcLayout();
}

void CFrameBars::HideBars()
{
    // Set before anything is hidden, so that no save on the way can store a frame without bars.
    // KeepMenu isn't called, as here the menus are meant to go as well.
    m_areHidden = true;
    GetMenuBar().SetVisible(FALSE);
    for (auto* bar : GetToolBars())
        bar->SetVisible(FALSE);
    SetBarVisible(SimpleBar, false);
    AllFeatures().Tell(&CFrameFeature::OnBarsHidden);
}

void CFrameBars::ShowStatusBar(bool show)
{
    // The wish of the caller isn't enough: a user who has switched the status bar off doesn't get
    // it back when the layout is restored.
    Frame().GetStatusBarWnd()->ShowWindow(show && Frame().GetFrameSettings().ShowStatusBar ? SW_SHOW : SW_HIDE);
}

void CFrameBars::ShowHKUpdateButton(bool show)
{
    auto& controls = *Frame().GetFrameBar(SimpleBar)->GetControls();
    auto* update = controls.FindControl(UpdateHongKong);
    // The new button takes the index of QuickTrade and so stands in its place; without that button
    // none is added. A repeated call adds no second one, because the first is found.
    auto* quickTrade = controls.FindControl(QuickTrade);
    if (!show)
        controls.Remove(update);
    else if (!update && quickTrade)
        controls.Add(xtpControlButton, UpdateHongKong, quickTrade->GetIndex());
}

void CFrameBars::OnBarToggle(UINT id)
{
    if (auto* bar = Frame().GetFrameBar(GetBarOfToggle(id)))
        bar->SetVisible(!bar->IsVisible());
    SaveBarLayout();
}

void CFrameBars::OnUpdateBarToggle(CCmdUI* command)
{
    auto* bar = Frame().GetFrameBar(GetBarOfToggle(command->m_nID));
    // One of the user's own bars doesn't exist while it is empty; its item is then greyed and
    // unchecked.
    command->Enable(bar != nullptr);
    command->SetCheck(bar && bar->IsVisible());
}

void CFrameBars::OnMenuStyle(UINT id)
{
    Frame().GetFrameSettings().ShowEasyBar = id == SimpleMenu;
    SetBarVisible(SimpleBar, id == SimpleMenu);
    // One menu appears as the other goes, so no call of KeepMenu is needed.
    GetMenuBar().SetVisible(id == StandardMenu);
    SaveBarLayout();
}

void CFrameBars::OnUpdateMenuStyle(CCmdUI* command)
{
    auto* simple = Frame().GetFrameBar(SimpleBar);
    command->Enable(simple != nullptr);
    // SimpleMenu is checked while the simple bar is visible, StandardMenu while it is hidden or
    // missing.
    command->SetCheck((command->m_nID == SimpleMenu) == (simple && simple->IsVisible()));
}

// A frame without any of these three would have no way to its pages.
bool CFrameBars::MayHideBar(FrameBar id)
{
    // For any bar but the simple one, the simple one is what must remain. The bar in question
    // isn't hidden here; the caller does that after a true result.
    auto* other = Frame().GetFrameBar(id == SimpleBar ? BookmarkBar : SimpleBar);
    if (other->IsVisible() || GetMenuBar().IsVisible())
        return true;
    qoShowMessage(FrameWnd(), KeepOneBarText, MB_ICONEXCLAMATION);
    return false;
}

void CFrameBars::OnSimpleBarToggle()
{
    bool show = !Frame().GetFrameBar(SimpleBar)->IsVisible();
    // Asked just before hiding, since showing the bar can't leave the frame without menus.
    if (!show && !MayHideBar(SimpleBar))
        return;
    Frame().GetFrameSettings().ShowEasyBar = show;
    SetBarVisible(SimpleBar, show);
    // After the simple bar was hidden this brings the menu bar back, even if the bookmarks alone
    // had allowed the hiding.
    KeepMenu();
    SaveBarLayout();
}

void CFrameBars::OnUpdateSimpleBarToggle(CCmdUI* command)
{
    auto* simple = Frame().GetFrameBar(SimpleBar);
    command->Enable(simple != nullptr);
    command->SetCheck(simple && simple->IsVisible());
}

void CFrameBars::OnStatusBarToggle()
{
    Frame().GetFrameSettings().ShowStatusBar = !Frame().GetFrameSettings().ShowStatusBar;
    // Outside the normal display mode the setting changes but the bar stays hidden.
    // RestoreBarLayout applies the setting later. It belongs to the frame settings, so the bar
    // layout isn't saved.
    ShowStatusBar(Frame().GetDisplayMode() == IFeatureFrame::Normal);
    Frame().GetFrameWnd().RecalcLayout();
}

void CFrameBars::OnUpdateStatusBarToggle(CCmdUI* command)
{
    command->Enable();
    command->SetCheck(Frame().GetFrameSettings().ShowStatusBar);
}
