#include "app/frame/BarsMgr.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "libs/program/Common.h"
#include "pages/XmlConfigMgr.h"
#include "platform/sys/monitor.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "services/LoginControl.h"
#include "services/QocMgr.h"
#include "shell/FrameCommands.h"
#include "ui/ToolBar.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr int QuoteTabs = 4;
constexpr int NoticeSeconds = 300;
constexpr UINT NoticeText = 43784;
constexpr UINT HelpPaneTitle = 62909;
constexpr UINT UserMenuText = 58200;
constexpr UINT KeepOneBarText = 62962;

FrameBar GetBarOfToggle(UINT command)
{
    constexpr FrameBar Bars[] = { GeneralBar, AnalysisBar, EditBar, GeneralBar, FirstOwnBar, SecondOwnBar };
    return command == ToggleCommonBar ? CommonPagesBar : Bars[command - FirstBarToggle];
}

void PrepareTips(CXTPToolTipContext& tips)
{
    constexpr int Margin = 2, Widest = 240;
    tips.ShowTitleAndDescription(FALSE, TRUE);
    tips.SetMargin({ Margin, Margin, Margin, Margin });
    tips.SetMaxTipWidth(Widest);
    tips.SetFont(XTPPaintManager()->GetIconFont());
}

}

// ---- Building -----------------------------------------------------------------------------------------------------

bool CMainFrame::InitSymbolEditComboBox()
{
    // The first frame brings the look of all bars.
    if (!dynamic_cast<CQOTheme*>(XTPPaintManager()))
        CXTPPaintManager::SetCustomTheme(new CQOTheme);
    if (!InitCommandBars(RUNTIME_CLASS(CQOBarsMgr)))
        return false;
    ApplyCommandBarFonts();
    GetCommandBars()->EnableDocking();
    PrepareTips(*GetCommandBars()->GetToolTipContext());
    LoadAccelerators();
    if (!CreateStatusBar())
        return false;
    m_panes = std::make_unique<CWVPaneManager>();
    if (!m_panes->InstallPanes(this, HelpPaneTitle))
        return false;
    m_panes->SetHelpPaneCloseable(false);
    m_panes->SetHelpPaneDisplayFlag(0);
    m_panes->SetImageManager(GetCommandBars()->GetImageManager());
    return InitCommandMaps() && CreateMenuBar() && CreateToolBars();
}

bool CMainFrame::CreateStatusBar()
{
    m_statusBar = std::make_unique<CQOStatusBar>();
    if (!m_statusBar->CreateBar(this, QuoteTabs))
        return false;
    m_statusBar->SetCommandBars(GetCommandBars());
    m_statusBar->SetNoticeInterval(NoticeSeconds);
    m_statusBar->SetNoticeText(NoticeText);
    m_statusBar->SetLoginState(IsLoggedIn() ? CQOStatusBar::LightLoggedIn : CQOStatusBar::LightLoggedOut);
    return true;
}

bool CMainFrame::CreateMenuBar()
{
    bool isVisible = !GetCommandBars()->GetMenuBar() || GetCommandBars()->GetMenuBar()->IsVisible();
    auto* menu = GetCommandBars()->SetMenu("Zolt Menu", ResourceId);
    if (!menu)
        return false;
    menu->SetVisible(isVisible);
    menu->SetCloseable(FALSE);
    menu->SetCustomizable(FALSE);
    menu->SetContextMenuPresent(FALSE);
    FixupMenuBar();
    return true;
}

// What this user and this program don't have leaves the menu bar.
void CMainFrame::FixupMenuBar()
{
    auto* controls = GetCommandBars()->GetMenuBar()->GetControls();
    auto remove = [&](UINT id) {
        if (!m_features.Ask(&CFrameFeature::OffersMenu, id))
            controls->Remove(controls->FindControl(id));
    };
    for (UINT id = TradeMenus; id <= LastTradeMenu; ++id)
        remove(id);
    remove(TradeMenuButton);
    InsertGeneralMenu();
    UpdateUserMenuCaptions(*controls);
    m_features.Tell(&CFrameFeature::OnMenuBarCreated, *controls);
}

// The configuration names these menus; those without a name go.
void CMainFrame::UpdateUserMenuCaptions(CXTPControls& controls)
{
    auto* configuration = GetXmlConfigMgr();
    auto captions = configuration ? configuration->GetUserMenuCaptions() : std::vector<CString>();
    std::size_t next = 0;
    for (auto* control : std::vector<CXTPControl*>(controls.begin(), controls.end())) {
        if (control->GetCaption().Find(GetString(UserMenuText)) < 0)
            continue;
        if (next < captions.size())
            control->SetCaption(captions[next++]);
        else
            controls.Remove(control);
    }
}

// Larger on screens of more than 1024 lines.
CSize CMainFrame::GetIconSize() const
{
    constexpr int Lines = 1024, Usual = 16, Scaled = 14;
    auto* monitors = Services().GetMonitor();
    if (!monitors)
        return { Usual, Usual };
    CRect rect;
    GetWindowRect(&rect);
    auto area = monitors->GetWorkArea(rect);
    int factor = std::max(1, std::min(area.Width(), area.Height()) / Lines);
    int size = factor == 1 ? Usual : Scaled * factor;
    return { size, size };
}

CQOToolBar* CMainFrame::GetFrameBar(FrameBar id) const
{
    return GetCommandBars() ? DYNAMIC_DOWNCAST(CQOToolBar, GetCommandBars()->GetToolBar(id)) : nullptr;
}

void CMainFrame::SizeBarButtons(CQOToolBar& bar) const
{
    constexpr int ButtonRoom = 6;
    auto icon = GetIconSize();
    bar.SetIconSize(icon);
    bar.SetButtonSize({ icon.cx + ButtonRoom, icon.cy + ButtonRoom });
}

CQOToolBar* CMainFrame::CreateFrameBar(FrameBar id, CRuntimeClass* barClass)
{
    auto* bars = GetCommandBars();
    if (auto* old = GetFrameBar(id))
        bars->Remove(old);
    auto* bar = DYNAMIC_DOWNCAST(CQOToolBar, bars->Add(GetString(id), xtpBarTop, barClass, id));
    if (!bar)
        return nullptr;
    SizeBarButtons(*bar);
    bar->SetCustomizable(FALSE);
    bar->LoadToolBar(id);
    bar->FinishLayout();
    bars->DockCommandBar(bar, xtpBarTop); // a row of its own
    return bar;
}

bool CMainFrame::CreateToolBars()
{
    // Their rows follow this order.
    bool areMade = CreateFrameBar(SimpleBar, RUNTIME_CLASS(CEazyToolBar))
        && std::ranges::all_of(std::array { GeneralBar, AnalysisBar, EditBar, CommonPagesBar },
            [this](FrameBar id) { return CreateFrameBar(id, RUNTIME_CLASS(CQOToolBar)) != nullptr; })

        && m_features.RunStep(&CFrameFeature::CreateToolBars) && CreateFrameBar(CommandBar, RUNTIME_CLASS(CQOToolBar))
        && CreateFrameBar(ReportBar, RUNTIME_CLASS(CMatchReportToolBar))
        && CreateFrameBar(WebMenuBar, RUNTIME_CLASS(CHtmlToolBar))
        && CreateFrameBar(FullScreenBar, RUNTIME_CLASS(CFullScreenToolBar));
    if (!areMade)
        return false;
    auto* bars = GetCommandBars();
    bars->DockCommandBar(GetFrameBar(EditBar), xtpBarTop, GetFrameBar(AnalysisBar));
    FillCommonPagesBar(*GetFrameBar(CommonPagesBar));
    CRect frame;
    GetWindowRect(&frame);
    bars->FloatCommandBar(GetFrameBar(CommandBar), CRect(frame.TopLeft() + CPoint(100, 100), CSize(400, 60)));
    LoadCustomBars();
    for (auto id : { CommandBar, FullScreenBar, ReportBar, WebMenuBar })
        SetBarVisible(id, false);
    AttachTopMenus();
    return true;
}

void CMainFrame::LoadAccelerators()
{
    constexpr UINT AsteriskKeys = 15, SlashKeys = 16;
    auto* parameters = Services().GetSysParam();
    GetCommandBars()->GetShortcutManager()->SetAccelerators(
        parameters && parameters->KeyBoardType == 1 ? SlashKeys : AsteriskKeys);
}

// ---- Showing ------------------------------------------------------------------------------------------------------

std::vector<CQOToolBar*> CMainFrame::GetToolBars() const
{
    std::vector<CQOToolBar*> bars;
    for (auto id : { GeneralBar, AnalysisBar, EditBar, FirstOwnBar, SecondOwnBar, CommandBar, CommonPagesBar }) {
        if (auto* bar = GetFrameBar(id))
            bars.push_back(bar);
    }
    return bars;
}

void CMainFrame::SetBarVisible(FrameBar id, bool isVisible)
{
    if (auto* bar = GetFrameBar(id))
        bar->SetVisible(isVisible);
}

// A new user finds the menus as buttons, and below them the bar with the symbol box.
void CMainFrame::ShowDefaultBars()
{
    for (auto* bar : GetToolBars())
        bar->SetVisible(bar->GetBarID() == GeneralBar);
    GetCommandBars()->GetMenuBar()->SetVisible(FALSE);
    SetBarVisible(SimpleBar, true);
    SetBarVisible(WebMenuBar, false);
}

void CMainFrame::RestoreBarLayout()
{
    if (!LoadBarLayout())
        ShowDefaultBars();
    for (auto id : { CommandBar, FullScreenBar, ReportBar, WebMenuBar })
        SetBarVisible(id, false);
    m_features.Tell(&CFrameFeature::OnBarsRestored);
    ShowStatusBar(m_displayMode == Normal);
    RecalcLayout();
}

void CMainFrame::HideBars()
{
    GetCommandBars()->GetMenuBar()->SetVisible(FALSE);
    for (auto* bar : GetToolBars())
        bar->SetVisible(FALSE);
    SetBarVisible(SimpleBar, false);
    m_features.Tell(&CFrameFeature::OnBarsHidden);
}

void CMainFrame::ShowStatusBar(bool show)
{
    m_statusBar->ShowWindow(show && m_flags.ShowStatusBar ? SW_SHOW : SW_HIDE);
}

// A print preview takes the whole frame.
void CMainFrame::ShowCommandBars(bool show)
{
    if (m_displayMode != Normal)
        SetBarVisible(FullScreenBar, show && m_displayMode == FullScreen);
    else if (show)
        RestoreBarLayout();
    else {
        SaveBarLayout();
        HideBars();
    }
    ShowStatusBar(show && m_displayMode == Normal);
    RecalcLayout();
}

void CMainFrame::ShowHKUpdateButton(bool show)
{
    auto& controls = *GetFrameBar(SimpleBar)->GetControls();
    auto* update = controls.FindControl(UpdateHongKong);
    auto* quickTrade = controls.FindControl(QuickTrade);
    if (!show)
        controls.Remove(update);
    else if (!update && quickTrade)
        controls.Add(xtpControlButton, UpdateHongKong, quickTrade->GetIndex());
}

void CMainFrame::OnBarToggle(UINT id)
{
    if (auto* bar = GetFrameBar(GetBarOfToggle(id)))
        bar->SetVisible(!bar->IsVisible());
    SaveBarLayout();
}

void CMainFrame::OnUpdateBarToggle(CCmdUI* command)
{
    auto* bar = GetFrameBar(GetBarOfToggle(command->m_nID));
    command->Enable(bar != nullptr);
    command->SetCheck(bar && bar->IsVisible());
}

void CMainFrame::OnMenuStyle(UINT id)
{
    m_flags.ShowEasyBar = id == SimpleMenu;
    SetBarVisible(SimpleBar, id == SimpleMenu);
    GetCommandBars()->GetMenuBar()->SetVisible(id == StandardMenu);
    SaveBarLayout();
}

void CMainFrame::OnUpdateMenuStyle(CCmdUI* command)
{
    auto* simple = GetFrameBar(SimpleBar);
    command->Enable(simple != nullptr);
    command->SetCheck((command->m_nID == SimpleMenu) == (simple && simple->IsVisible()));
}

// A frame without any of these three would have no way to its pages.
bool CMainFrame::MayHideBar(FrameBar id)
{
    auto* other = GetFrameBar(id == SimpleBar ? BookmarkBar : SimpleBar);
    if (other->IsVisible() || GetCommandBars()->GetMenuBar()->IsVisible())
        return true;
    qoShowMessage(this, KeepOneBarText, MB_ICONEXCLAMATION);
    return false;
}

void CMainFrame::OnSimpleBarToggle()
{
    bool show = !GetFrameBar(SimpleBar)->IsVisible();
    if (!show && !MayHideBar(SimpleBar))
        return;
    m_flags.ShowEasyBar = show;
    SetBarVisible(SimpleBar, show);
    SaveBarLayout();
}

void CMainFrame::OnUpdateSimpleBarToggle(CCmdUI* command)
{
    auto* simple = GetFrameBar(SimpleBar);
    command->Enable(simple != nullptr);
    command->SetCheck(simple && simple->IsVisible());
}

void CMainFrame::OnStatusBarToggle()
{
    m_flags.ShowStatusBar = !m_flags.ShowStatusBar;
    ShowStatusBar(m_displayMode == Normal);
    RecalcLayout();
}

void CMainFrame::OnUpdateStatusBarToggle(CCmdUI* command)
{
    command->Enable();
    command->SetCheck(m_flags.ShowStatusBar);
}
