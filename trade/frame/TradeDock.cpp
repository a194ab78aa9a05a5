/*
 * Works out whether the order bar and the reports stand around the pages, and on which side.
 * Commands, login notices and changes of page or workspace alter the user's wishes or a flag, and
 * Arrange then derives from these, the login and the workspace what is seen. The active order pane
 * also stands for the chosen trade service, so another one is chosen through ActivateService,
 * which brings the caption, the workspace and the panes along. LoadSettings has to run before the
 * first Arrange, and SaveSettings before DestroyWindows, or the sizes of the reports aren't saved.
 */
#include "trade/frame/TradeDock.h"

#include "libs/files/RegConfig.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderForm.h"
#include "pages/ChildViewWnd.h"
#include "pages/TradeLayoutMgr.h"
#include "panes/tick/split/SplitPageView.h"
#include "platform/dlg/navigation.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "shell/IFrameMgr.h"
#include "shell/TradePlaces.h"
#include "trade/frame/TradeCommands.h"
#include "trade/frame/TradeWorkspace.h"
#include "trade/reports/ReportPanel.h"
#include "trade/reports/TradeReportDlg.h"
#include "trade/reports/TradeReports.h"
#include "trade/views/QotViewWnd.h"

using namespace trade_command;

// Before the features that ask it for the layout.
REGISTER_FEATURE(CTradeDock, -1)

BEGIN_MESSAGE_MAP(CTradeDock, CFrameFeature)
ON_COMMAND(OrderBar, ToggleOrderBar)
ON_COMMAND(trade_command::ReportBar, ToggleReportPane)
ON_COMMAND(ChooseBroker, OnChooseBroker)
ON_COMMAND_RANGE(OrderBarAtTop, ReportFloating, OnPosition)
ON_UPDATE_COMMAND_UI(OrderBar, UpdateTradeCommand)
ON_UPDATE_COMMAND_UI(trade_command::ReportBar, UpdateTradeCommand)
ON_UPDATE_COMMAND_UI_RANGE(OrderBarAtTop, ReportFloating, UpdateTradeCommand)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_XTP_DOCKINGPANE, OnPaneNotify)
ON_MESSAGE(WM_LEAVEBYTAB, OnLeaveByTab)
END_MESSAGE_MAP()

namespace {

// The reports have two sections because their visibility is remembered separately for the trade
// workspace; their direction and size come from the first one.
constexpr auto OrderBarSection = "OrderBarProp";
constexpr auto ReportSection = "ReportBarProp";
constexpr auto TradeModeSection = "ReportBarTradeModeProp";
constexpr UINT ChooseBrokerText = 37007;

// Collects the panels depth first, in z-order from the top. A panel that is found isn't searched
// further, and nothing inside a hidden window is reached.
void AddShownReports(CWnd& window, std::vector<CWnd*>& reports)
{
    for (auto* child = window.GetTopWindow(); child; child = child->GetNextWindow()) {
        if (dynamic_cast<CReportPanel*>(child) && child->IsWindowVisible())
            reports.push_back(child);
        else if (child->GetStyle() & WS_VISIBLE)
            AddShownReports(*child, reports);
    }
}

}

// ---- Its life -----------------------------------------------------------------------------------------------------

void CTradeDock::LoadBarProp(const char* section, BarProp& bar)
{
    auto* config = Frame().GetRegConfig();
    // As unsigned, a negative number from the settings becomes a huge one, so the next line turns
    // both -1 and 9 into the bottom, the last of the directions.
    auto direction = static_cast<unsigned>(config->Load(section, "Direction", xtpPaneDockBottom));
    bar.direction = static_cast<XTPDockingPaneDirection>(std::min<unsigned>(direction, xtpPaneDockBottom));
    constexpr int Unknown = -1;
    // Without a stored value the member keeps its default: no choice yet for the order bar and the
    // reports, but hidden for the reports of the trade workspace.
    if (int visible = config->Load(section, "Visible", Unknown); visible != Unknown)
        bar.isVisible = visible != 0;
}

void CTradeDock::SaveBarProp(const char* section, const BarProp& bar)
{
    // A choice that the user hasn't made isn't written, so that it is still open at the next
    // start.
    if (bar.isVisible)
        Frame().GetRegConfig()->Save(section, "Visible", *bar.isVisible);
    Frame().GetRegConfig()->Save(section, "Direction", bar.direction);
}

void CTradeDock::LoadSettings()
{
    LoadBarProp(OrderBarSection, m_orderBar);
    LoadBarProp(ReportSection, m_reports);
    LoadBarProp(TradeModeSection, m_reportsWhileTrading);
    // The order bar is as wide as the frame allows only at the top or bottom, so a stored left or
    // right becomes the bottom.
    if (m_orderBar.direction != xtpPaneDockTop)
        m_orderBar.direction = xtpPaneDockBottom;
}

void CTradeDock::SaveSettings()
{
    SaveBarProp(OrderBarSection, m_orderBar);
    SaveBarProp(ReportSection, m_reports);
    SaveBarProp(TradeModeSection, m_reportsWhileTrading);
    if (m_panes) {
        Frame().GetRegConfig()->Save(ReportSection, "Width", m_panes->GetReportExtent(true));
        Frame().GetRegConfig()->Save(ReportSection, "Height", m_panes->GetReportExtent(false));
    }
}

bool CTradeDock::CreateWindows()
{
    auto* config = Frame().GetRegConfig();
    m_panes = std::make_unique<CTradePaneManager>();
    m_panes->onFloatingMenu = [this](CPoint screen) { ChoosePane(screen); };
    m_panes->SetImageManager(Frame().GetBars().GetImageManager());
    // The extents have to be known before panes are made; 0 stands for a size that was never
    // stored.
    m_panes->SetReportExtents({ config->Load(ReportSection, "Width", 0), config->Load(ReportSection, "Height", 0) });
    CreatePanes();
    for (auto* pane : m_panes->GetOrderPanes())
        AccountChoice(pane->GetServiceId(), GetOrderBarPlace(&Frame()), {}).Open();
    return true;
}

// Runs again at logins and trade service notices, so it has to bear repetition: the buttons are
// made once, with the first order pane, and get a chooser only if there is more than one service
// by then.
void CTradeDock::CreatePanes()
{
    m_panes->CreatePanes(*FrameWnd());
    auto count = m_panes->GetOrderPanes().size();
    auto* status = dynamic_cast<CXTPStatusBar*>(Frame().GetStatusBarWnd());
    if (count > 0 && status && !m_buttons.m_hWnd && m_buttons.CreateTradeSection(*status, count > 1))
        m_buttons.UpdateChooserCaption(m_panes->GetActivePane()->GetServiceName());
}

void CTradeDock::DestroyWindows()
{
    m_buttons.DestroyWindow();
    m_panes.reset();
}

void CTradeDock::OnLogin()
{
    CreatePanes();
    Arrange();
}

// ---- The service --------------------------------------------------------------------------------------------------

CString CTradeDock::GetActiveServiceId() const
{
    auto* pane = m_panes ? m_panes->GetActivePane() : nullptr;
    return pane ? pane->GetServiceId() : CString();
}

bool CTradeDock::IsConnected() const
{
    return !GetActiveServiceId().IsEmpty() && DealMgr()->IsConnected(GetActiveServiceId());
}

CQotAppProp* CTradeDock::GetAppProp()
{
    auto* pane = m_panes ? m_panes->GetActivePane() : nullptr;
    return pane ? pane->GetAppProp() : nullptr;
}

// Of the layout's kinds only the overseas one depends on the accounts; the others pass unchanged.
DWORD CTradeDock::GetUsableTrade()
{
    auto* layout = GetAppProp();
    DWORD support = layout ? layout->GetSupportTrade() : 0;
    bool hasOverseas = DealMgr()->GetAccountSupportTrade(GetActiveServiceId()) & GX_SUPPORT_OVERSEAS;
    return hasOverseas ? support : support & ~DWORD { GX_SUPPORT_OVERSEAS };
}

// Needs the panes to exist. An empty id means the pane that is shown, and succeeds if there is
// one; an id without a pane gives false and changes nothing. The shown pane is still activated
// again if another frame has meanwhile made its own service the active one.
bool CTradeDock::ActivateService(const CString& serviceId)
{
    auto* shown = m_panes->GetActivePane();
    auto* pane = serviceId.IsEmpty() ? shown : m_panes->FindPaneByService(serviceId);
    bool isActive
        = pane && DealMgr()->GetActServiceTSID() == pane->GetServiceId(); // whichever frame has chosen it last
    if (!pane || (pane == shown && (isActive || serviceId.IsEmpty())))
        return pane != nullptr;
    GetTradeLayoutMgr().GetViewSets().Reset();
    m_panes->ActivatePane(pane->GetID());
    if (pane == shown) // its lists follow by themselves, and what is begun in its forms goes on
        return true;
    if (isActive)
        DealMgr()->UpdateAccount(pane->GetServiceId()); // the windows of this one hear of it, too
    m_buttons.UpdateChooserCaption(pane->GetServiceName());
    FindFrameFeature<CTradeWorkspace>(&Frame())->OnServiceChanged();
    Arrange();
    return true;
}

// The connect commands run parallel to the order panes: the third pane gives the first command
// plus 2. Callers check beforehand that there is an active pane.
UINT CTradeDock::GetLoginCommand() const
{
    return manager_command::FirstConnect
        + static_cast<UINT>(m_panes->GetActivePane()->GetID() - CTradePaneManager::FirstOrderPane);
}

// The command is posted, so true means only that the login was asked for; its outcome arrives in
// OnLoginNotify.
bool CTradeDock::AskForLogin()
{
    if (!m_panes->GetActivePane() || IsConnected())
        return false;
    GetFrameMgr()->GetWnd()->PostMessage(WM_COMMAND, GetLoginCommand());
    return true;
}

bool CTradeDock::LogIn()
{
    if (!m_panes->GetActivePane() || IsConnected())
        return true;
    // Taken before the login, which runs inside SendMessage: the user may choose another service
    // there, or close the frame. Afterwards no member is touched.
    auto serviceId = GetActiveServiceId();
    GetFrameMgr()->GetWnd()->SendMessage(WM_COMMAND, GetLoginCommand());
    return DealMgr()->IsConnected(serviceId);
}

LRESULT CTradeDock::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind != QOS_TradeService || !payload || !m_panes)
        return 0;
    // A broker's own page that was trading is told when its service is no longer connected; the
    // other panes need nothing here.
    for (auto* pane : m_panes->GetOrderPanes()) {
        if (auto* page = pane->GetWebBar(); page && page->IsTrading() && !DealMgr()->IsConnected(pane->GetServiceId()))
            page->ShowLoggedOut();
    }
    // ActivateService searches the existing panes, so new ones have to be made before it.
    CreatePanes();
    // Who signs in to another broker wants to trade there, unless he trades already.
    if (auto& state = *reinterpret_cast<const QosTSState*>(payload); state.on && !IsConnected())
        ActivateService(state.tsid);
    Arrange();
    return 0;
}

// ---- What is seen -------------------------------------------------------------------------------------------------

bool CTradeDock::IsInTradeWorkspace() const
{
    return Frame().GetCurrentWorkspace() == TradeWorkspace;
}

bool CTradeDock::HasOtherOrderBar() const
{
    auto* content = Frame().GetActiveContent();
    auto* views = content ? dynamic_cast<CQotViewWnd*>(content->GetWindow(GW_CHILD)) : nullptr;
    return IsInTradeWorkspace() || (views && views->GetTradeBar());
}

// Wider than HasOtherOrderBar: on a nine-grid page Arrange hides the bar, yet its command stays
// enabled and can bring it back.
bool CTradeDock::IsOrderBarSpare() const
{
    auto* page = dynamic_cast<CSplitPageView*>(Frame().GetActivePageView());
    return HasOtherOrderBar() || (page && page->IsNineGridPage());
}

bool CTradeDock::AreReportsFloating() const
{
    return Frame().GetFrameSettings().Floaging != 0;
}

bool CTradeDock::AreReportsShown()
{
    return AreReportsFloating() ? FindFrameFeature<CTradeReports>(&Frame())->IsShown()
                                : m_panes->IsPaneShown(m_panes->FindPane(CTradePaneManager::ReportPane));
}

// Can be called at any time and repeatedly, as it starts from the stored wishes and not from what
// is shown. Without panes it does nothing.
void CTradeDock::Arrange()
{
    if (!m_panes)
        return;
    // Hiding the frame's bars takes these along, except in the trade workspace, where the reports
    // belong to the work. The order bar stays away there too, being spare.
    bool hasRoom = IsConnected() && (!m_areBarsHidden || IsInTradeWorkspace());
    // A missing choice counts as yes here, so that the reports are laid out and LeaveRoomForPages
    // can measure what remains.
    if (hasRoom && WantsReports().value_or(true) && !AreReportsFloating())
        m_panes->ShowReports(m_reports.direction);
    else
        m_panes->HideReports();
    // Kept for OnActivePaneChanged, which compares with it.
    m_wasOrderBarSpare = IsOrderBarSpare();
    if (hasRoom && m_orderBar.isVisible.value_or(true) && !m_wasOrderBarSpare)
        m_panes->ShowOrderBar(m_orderBar.direction);
    else
        m_panes->HideOrderBar();
    auto* reports = m_panes->FindPane(CTradePaneManager::ReportPane);
    if (!WantsReports().has_value() && CTradePaneManager::IsPaneShown(reports))
        LeaveRoomForPages();
    m_buttons.UpdateButtons();
}

// On a small screen the reports would take the page's place.
void CTradeDock::LeaveRoomForPages()
{
    // The reports stay if at least half of the frame's height is left: of 1000 pixels, 500 are
    // enough and 450 are not. The result is stored as the user's choice, so this is measured once
    // per kind of workspace and not at each Arrange.
    WantsReports() = 2 * m_panes->GetClientRect().Height() >= CXTPWindowRect(FrameWnd()).Height();
    if (!*WantsReports())
        m_panes->HideReports();
}

bool CTradeDock::IsOrderBarShown() const
{
    return m_panes && CTradePaneManager::IsPaneShown(m_panes->GetActivePane());
}

// Null also when the broker's own page takes the place of the form.
CTradeBar* CTradeDock::GetShownOrderBar()
{
    return IsOrderBarShown() && !GetShownWebBar() ? &m_panes->GetActivePane()->GetTradeBar() : nullptr;
}

CHtmlPaneWnd* CTradeDock::GetShownWebBar()
{
    return IsOrderBarShown() ? m_panes->GetActivePane()->GetWebBar() : nullptr;
}

CTradeBar* CTradeDock::RevealOrderBar()
{
    // The wish is noted even if the bar can't be shown yet, so that Arrange shows it after the
    // login.
    m_orderBar.isVisible = true;
    if (m_panes && IsConnected())
        m_panes->ShowOrderBar(m_orderBar.direction);
    return GetShownOrderBar();
}

// Any id but that of the reports means the order bar, whichever service its pane belongs to.
void CTradeDock::HidePane(int id)
{
    (id == CTradePaneManager::ReportPane ? WantsReports() : m_orderBar.isVisible) = false;
    Arrange();
}

void CTradeDock::OnBarsRestored()
{
    m_areBarsHidden = false;
    Arrange();
}

void CTradeDock::OnBarsHidden()
{
    m_areBarsHidden = true;
    Arrange();
}

void CTradeDock::OnWorkspaceChanged(int, int)
{
    Arrange();
}

void CTradeDock::OnActivePaneChanged()
{
    // Arranging at each change would close a bar that the user has opened on a nine-grid page as
    // soon as he goes to another of its panes.
    if (IsOrderBarSpare() != m_wasOrderBarSpare)
        Arrange();
}

LRESULT CTradeDock::OnPaneNotify(WPARAM kind, LPARAM payload)
{
    constexpr WPARAM UserAction = 4;
    auto* event = reinterpret_cast<XTPDOCKINGPANEACTION*>(payload);
    // Only the active order pane is handled here; for the others 0 leaves the action as it is.
    if (kind != UserAction || !m_panes || !event || event->pane != m_panes->GetActivePane())
        return 0;
    if (event->action == xtpPaneActionClosing) {
        event->isCancelled = TRUE; // hidden, it remembers whether it floated
        HidePane(event->pane->GetID());
    } else if (event->action == xtpPaneActionDocked && !event->pane->IsFloating())
        m_orderBar.direction = event->pane->GetDirection();
    return 1;
}

// Tab goes round through the order form and the lists of orders.
LRESULT CTradeDock::OnLeaveByTab(WPARAM isBackwards, LPARAM part)
{
    auto* left = CWnd::FromHandle(reinterpret_cast<HWND>(part));
    if (dynamic_cast<COrderForm*>(left))
        m_leftForm = left->m_hWnd;
    // The form comes first and the lists after it. The form is kept as a handle and looked up
    // among the permanent windows, so one that has been destroyed isn't found, and the shown order
    // bar takes its place.
    std::vector<CWnd*> parts;
    if (auto* form = dynamic_cast<COrderForm*>(CWnd::FromHandlePermanent(m_leftForm)); form && form->IsWindowVisible())
        parts.push_back(form);
    else if (auto* bar = GetShownOrderBar())
        parts.push_back(bar);
    // Those of the window in which he orders come first.
    CWnd& floating = FindFrameFeature<CTradeReports>(&Frame())->GetWindow();
    // A further window is searched only while there are fewer than two parts, so lists beside the
    // form keep Tab from jumping to another window.
    for (auto* window : { left->GetTopLevelParent(), FrameWnd(), &floating }) {
        if (parts.size() < 2 && window->GetSafeHwnd())
            AddShownReports(*window, parts);
    }
    auto here = std::ranges::find_if(parts, [=](auto* each) { return each == left || left->IsChild(each); });
    if (here == parts.end() || parts.size() == 1)
        return FALSE;
    // With the part that is left in front, the next one is second and the previous one last. From
    // form, A, B, leaving A gives A, B, form: Tab leads to B, backwards to the form.
    std::ranges::rotate(parts, here);
    auto* next = GetNextDlgTabItem(isBackwards ? parts.back() : parts[1], nullptr);
    if (next)
        FocusDialogControl(next);
    return next != nullptr;
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CTradeDock::ToggleOrderBar()
{
    if (IsOrderBarShown())
        return HidePane(CTradePaneManager::FirstOrderPane);
    AskForLogin();
    // Null while the login is still pending, so the focus is set only on a bar that is there.
    if (auto* bar = RevealOrderBar())
        bar->SetFocus();
}

void CTradeDock::ToggleReportPane()
{
    bool shows = !AreReportsShown();
    if (shows)
        AskForLogin();
    // Floating reports keep their own state; the wish below is that of the docked ones in the
    // present workspace.
    if (AreReportsFloating())
        return FindFrameFeature<CTradeReports>(&Frame())->Show(shows);
    WantsReports() = shows;
    Arrange();
}

void CTradeDock::OnChooseBroker()
{
    ChoosePane(m_buttons.GetChooserCorner(), TPM_BOTTOMALIGN);
}

void CTradeDock::ChoosePane(CPoint screen, UINT alignment)
{
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING | MF_GRAYED, 0, GetString(ChooseBrokerText));
    // The pane's id is the id of its item, so the choice leads straight back to the pane. The menu
    // runs a message loop of its own, during which panes may go, hence the new search afterwards.
    for (auto* pane : m_panes->GetOrderPanes())
        menu.AppendMenu(MF_STRING | (pane == m_panes->GetActivePane() ? MF_CHECKED : 0),
            static_cast<UINT>(pane->GetID()), pane->GetServiceName());
    auto id = CXTPCommandBars::TrackPopupMenu(
        &menu, TPM_RETURNCMD | TPM_NONOTIFY | alignment, screen.x, screen.y, FrameWnd());
    if (auto* pane = id && m_panes ? dynamic_cast<CTradePane*>(m_panes->FindPane(static_cast<int>(id))) : nullptr) {
        m_orderBar.isVisible = true;
        ActivateService(pane->GetServiceId());
        AskForLogin();
        // ActivateService arranges only when it changes the pane; choosing the shown one again
        // still has to bring back a hidden bar.
        Arrange();
    }
}

void CTradeDock::OnPosition(UINT id)
{
    if (id == OrderBarAtTop || id == OrderBarAtBottom) {
        m_orderBar = { true, id == OrderBarAtTop ? xtpPaneDockTop : xtpPaneDockBottom };
        return m_panes->ShowOrderBar(m_orderBar.direction, true);
    }
    Frame().GetFrameSettings().Floaging = id == ReportFloating;
    FindFrameFeature<CTradeReports>(&Frame())->Show(id == ReportFloating);
    if (id != ReportFloating) {
        WantsReports() = true;
        // The commands stand in the order of the directions: 5090 - 5087 = 3 is the bottom.
        m_reports.direction = static_cast<XTPDockingPaneDirection>(id - ReportAtLeft);
    }
    Arrange();
}

void CTradeDock::UpdateTradeCommand(CCmdUI* command)
{
    auto id = command->m_nID;
    bool isOfOrderBar = id == OrderBar || id == OrderBarAtTop || id == OrderBarAtBottom;
    bool isToggle = id == OrderBar || id == trade_command::ReportBar;
    // The two toggles work without a login because they ask for it; the positions need one. The
    // order bar's commands are off where the frame shows another.
    command->Enable(
        !GetActiveServiceId().IsEmpty() && (isToggle || IsConnected()) && !(isOfOrderBar && HasOtherOrderBar()));
    if (isToggle)
        command->SetCheck(m_panes && (id == OrderBar ? IsOrderBarShown() : AreReportsShown()));
    else if (isOfOrderBar)
        command->SetRadio((id == OrderBarAtTop) == (m_orderBar.direction == xtpPaneDockTop));
    else
        command->SetRadio(id == (AreReportsFloating() ? ReportFloating : ReportAtLeft + UINT(m_reports.direction)));
}
