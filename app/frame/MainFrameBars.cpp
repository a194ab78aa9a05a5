#include "app/frame/BarsMgr.h"
#include "app/frame/FrameCommands.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "pages/NavMgr.h"
#include "pages/XmlConfigMgr.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/sys/monitor.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "services/LoginControl.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "ui/SymbolBox.h"
#include "ui/ToolBar.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "pages/UserFiles.h"
#include "app/frame/MenuBuilder.h"

namespace {

constexpr int QuoteTabs = 4;
constexpr int NoticeSeconds = 300;
constexpr UINT NoticeText = 43784;
constexpr UINT HelpPaneTitle = 62909;
constexpr UINT GeneralText = 63759;
constexpr UINT UserMenuText = 58200;
constexpr int GeneralMap = 1877;
constexpr int CommonPagesMap = 1104;

enum MenuId : UINT {
    FavouritesMenu = 12,
    FunctionsMenu = 17,
    AnalysisMenu = 19,
    SimpleMenuMenu = 20,
    OwnPagesMenu = 22,
    ReportsMenu = 23,
    TrendLinesMenu = 25175,
};

// Pop-ups on tool bars that show one of the menus above.
struct PopupMenuOf {
    UINT control;
    UINT menu;
};
constexpr PopupMenuOf PopupMenus[] = {
    { FavouritesButton, FavouritesMenu },
    { FunctionsButton, FunctionsMenu },
    { AnalysisButton, AnalysisMenu },
    { MenuButton, SimpleMenuMenu },
    { OwnPagesButton, OwnPagesMenu },
    { ReportsButton, ReportsMenu },
    { ChartArrangement, 9660 },
};
constexpr UINT FirstToolPopup = 6227, LastToolPopup = 6229; // drawing tools, analysis, notes
constexpr UINT ToolPopupIcons[] = { 7151, 7155, 7165 };

CXTPControlPopup* MakePopup(const CString& caption, XTPButtonStyle style, bool isSplit = false)
{
    auto* popup = new CXTPControlPopup(isSplit ? xtpControlSplitButton : xtpControlPopup);
    popup->SetCaption(caption);
    popup->SetStyle(style);
    return popup;
}

}

// ---- Building -----------------------------------------------------------------------------------------------------

bool CMainFrame::InitBars()
{
    // The first frame brings the look of all bars.
    if (!dynamic_cast<CQOTheme*>(XTPPaintManager()))
        CXTPPaintManager::SetCustomTheme(new CQOTheme);
    if (!InitCommandBars(RUNTIME_CLASS(CQOBarsMgr)))
        return false;
    GetCommandBars()->EnableDocking();
    LoadAccelerators();
    if (!CreateStatusBar())
        return false;
    m_panes = std::make_unique<CWVPaneManager>();
    if (!m_panes->InstallPanes(this, HelpPaneTitle))
        return false;
    m_panes->SetHelpPaneCloseable(false);
    m_panes->SetHelpPaneDisplayFlag(0);
    m_panes->SetImageManager(GetCommandBars()->GetImageManager());

    Map(MenuMap).Reset(FirstMenuAddress, LastMenuAddress);
    Map(FavouriteMap).Reset(FirstFavourite, LastFavourite);
    Map(SymbolMap).Reset(FirstSymbolItem, LastSymbolItem);
    Map(AccountMap).Reset(FirstAccount, LastAccount);
    Map(PopupMap).Reset(FirstPopupAddress + 1, LastPopupAddress);
    if (!RebuildTopMenus()) {
        WriteProgramLog(LogError, "The main menus can't be read");
        return false;
    }
    return CreateMenuBar() && CreateToolBars();
}

bool CMainFrame::CreateStatusBar()
{
    m_statusBar = std::make_unique<CQOStatusBar>();
    if (!m_statusBar->CreateBar(this, QuoteTabs))
        return false;
    m_statusBar->SetCommandBars(GetCommandBars());
    m_statusBar->SetNoticeInterval(NoticeSeconds);
    m_statusBar->SetNoticeText(NoticeText);
    m_statusBar->SetLoginState(IsLoggedIn() ? 1 : 2);
    return true;
}

bool CMainFrame::CreateMenuBar()
{
    auto* menu = GetCommandBars()->SetMenu("Zolt Menu", ResourceId);
    if (!menu)
        return false;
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
    auto remove = [&](UINT id) { controls->Remove(controls->FindControl(id)); };
    for (UINT id = TradeMenus; id <= LastTradeMenu; ++id)
        remove(id);
    remove(TradeMenuButton);

    auto* settings = GetLoginSetting();
    if (settings && !settings->ServiceCatalog().IsEmpty()) {
        if (auto* general = controls->FindControl(GeneralMenu)) {
            CMenu menu;
            menu.CreatePopupMenu();
            FillMapMenu(menu, GeneralMap);
            auto* popup = MakePopup(GetString(GeneralText), xtpButtonCaption);
            int position = general->GetIndex();
            controls->Remove(general);
            controls->Add(popup, FirstPopupAddress, position);
            popup->SetMenu(&menu);
        }
    } else
        remove(GeneralMenu);

    NameUserMenus(*controls);
}

// The configuration names these menus; those without a name go.
void CMainFrame::NameUserMenus(CXTPControls& controls)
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

CQOToolBar* CMainFrame::CreateFrameBar(FrameBar id, CRuntimeClass* barClass)
{
    constexpr int ButtonRoom = 6;
    auto* bars = GetCommandBars();
    if (auto* old = GetFrameBar(id))
        bars->Remove(old);
    auto* bar = DYNAMIC_DOWNCAST(CQOToolBar, bars->Add(GetString(id), xtpBarTop, barClass, id));
    if (!bar)
        return nullptr;
    auto icon = GetIconSize();
    bar->SetIconSize(icon);
    bar->SetButtonSize({ icon.cx + ButtonRoom, icon.cy + ButtonRoom });
    bar->SetCustomizable(FALSE);
    bar->LoadToolBar(id);
    bar->FinishLayout();
    bars->DockCommandBar(bar, xtpBarTop); // a row of its own
    return bar;
}

bool CMainFrame::CreateToolBars()
{
    for (auto id : { SimpleBar, GeneralBar, AnalysisBar, EditBar, CommonPagesBar, CommandBar, ReportBar, WebMenuBar }) {
        if (!CreateFrameBar(id, RUNTIME_CLASS(CQOToolBar)))
            return false;
    }
    if (!CreateFrameBar(FullScreenBar, RUNTIME_CLASS(CFullScreenToolBar)))
        return false;
    auto* bars = GetCommandBars();
    bars->DockCommandBar(GetFrameBar(EditBar), xtpBarTop, GetFrameBar(AnalysisBar));
    FillCommonPagesBar(*GetFrameBar(CommonPagesBar));
    CRect frame;
    GetWindowRect(&frame);
    bars->FloatCommandBar(GetFrameBar(CommandBar), CRect(frame.TopLeft() + CPoint(100, 100), CSize(400, 60)));
    for (int i = 0; i < 2; ++i)
        BuildOwnBar(i);
    for (auto id : { CommandBar, FullScreenBar, ReportBar, WebMenuBar })
        SetBarVisible(id, false);
    AttachTopMenus();
    return true;
}

void CMainFrame::FillCommonPagesBar(CQOToolBar& bar)
{
    auto* configuration = GetXmlConfigMgr();
    bar.GetControls()->RemoveAll();
    UINT id = FirstSystemPage;
    for (auto& page : configuration ? configuration->GetModuleMap(CommonPagesMap) : std::vector<CQOMapNode>()) {
        auto* button = new CQOControlButton;
        button->SetCaption(page.name);
        button->SetTooltip(page.description);
        button->SetStyle(xtpButtonCaption);
        bar.GetControls()->Add(button, id++);
    }
}

// The user's own two bars exist while there is something on them.
void CMainFrame::BuildOwnBar(int index)
{
    constexpr int TextBelowIcons = 2;
    auto section = CString(FormatText("CustomBar%d", index));
    auto id = static_cast<FrameBar>(FirstOwnBar + index);
    std::vector<UINT> commands;
    auto list = m_settings.Load(section, "Data", "");
    int at = 0;
    for (auto item = list.Tokenize(",", at); at != -1; item = list.Tokenize(",", at))
        commands.push_back(static_cast<UINT>(atoi(item)));
    auto* bar = GetFrameBar(id);
    if (commands.empty()) {
        if (bar)
            GetCommandBars()->Remove(bar);
        return;
    }
    if (!bar)
        bar = DYNAMIC_DOWNCAST(CQOToolBar, GetCommandBars()->Add(GetString(id), xtpBarTop, RUNTIME_CLASS(CQOToolBar), id));
    if (!bar)
        return;
    bar->RemoveControlGroups();
    bar->ShowTextBelowIcons(m_settings.Load(section, "TextOpt", 0) == TextBelowIcons);
    bar->SetButtons(commands.data(), static_cast<int>(commands.size()));
    bar->FinishLayout();
}

void CMainFrame::LoadAccelerators()
{
    constexpr UINT AsteriskKeys = 15, SlashKeys = 16;
    auto* parameters = Services().GetSysParam();
    GetCommandBars()->GetShortcutManager()->SetAccelerators(parameters && parameters->KeyBoardType == 1 ? SlashKeys : AsteriskKeys);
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

void CMainFrame::ShowCommandBars(bool show)
{
    if (show) {
        LoadBarLayout();
    } else {
        SaveBarLayout();
        GetCommandBars()->GetMenuBar()->SetVisible(FALSE);
        for (auto* bar : GetToolBars())
            bar->SetVisible(FALSE);
        SetBarVisible(SimpleBar, false);
    }
    m_statusBar->ShowWindow(show && m_isStatusBarShown ? SW_SHOW : SW_HIDE);
    RecalcLayout();
}

void CMainFrame::OnBarToggle(UINT id)
{
    constexpr FrameBar Bars[] = { GeneralBar, AnalysisBar, EditBar, GeneralBar, FirstOwnBar, SecondOwnBar };
    auto bar = id == ToggleCommonBar ? CommonPagesBar : Bars[id - FirstBarToggle];
    if (auto* toolBar = GetFrameBar(bar))
        toolBar->SetVisible(!toolBar->IsVisible());
}

void CMainFrame::OnUpdateBarToggle(CCmdUI* command)
{
    constexpr FrameBar Bars[] = { GeneralBar, AnalysisBar, EditBar, GeneralBar, FirstOwnBar, SecondOwnBar };
    auto* bar = GetFrameBar(command->m_nID == ToggleCommonBar ? CommonPagesBar : Bars[command->m_nID - FirstBarToggle]);
    command->Enable(bar != nullptr);
    command->SetCheck(bar && bar->IsVisible());
}

void CMainFrame::OnMenuStyle(UINT id)
{
    m_flags.ShowEasyBar = id == SimpleMenu;
    SetBarVisible(SimpleBar, id == SimpleMenu);
    GetCommandBars()->GetMenuBar()->SetVisible(id == StandardMenu);
}

void CMainFrame::OnUpdateMenuStyle(CCmdUI* command)
{
    auto* simple = GetFrameBar(SimpleBar);
    command->Enable(simple != nullptr);
    command->SetCheck((command->m_nID == SimpleMenu) == (simple && simple->IsVisible()));
}

void CMainFrame::OnSimpleBarToggle()
{
    auto* simple = GetFrameBar(SimpleBar);
    OnMenuStyle(simple && simple->IsVisible() ? StandardMenu : SimpleMenu);
}

void CMainFrame::OnUpdateSimpleBarToggle(CCmdUI* command)
{
    auto* simple = GetFrameBar(SimpleBar);
    command->Enable(simple != nullptr);
    command->SetCheck(simple && simple->IsVisible());
}

void CMainFrame::OnStatusBarToggle()
{
    m_isStatusBarShown = !m_isStatusBarShown;
    m_statusBar->ShowWindow(m_isStatusBarShown ? SW_SHOW : SW_HIDE);
    RecalcLayout();
}

void CMainFrame::OnUpdateStatusBarToggle(CCmdUI* command)
{
    command->Enable();
    command->SetCheck(m_isStatusBarShown);
}

// ---- Controls that are more than buttons --------------------------------------------------------------------------

LRESULT CMainFrame::OnCreateControl(WPARAM, LPARAM parameter)
{
    auto& request = *reinterpret_cast<XTPCREATECONTROL*>(parameter);
    auto id = request.id;
    if (id >= FirstTopMenu && id <= LastTopMenu) {
        request.control = MakePopup(request.caption, xtpButtonCaption);
        return 1;
    }
    if (!request.isForToolBar)
        return 0;
    if (auto* bar = DYNAMIC_DOWNCAST(CQOToolBar, request.bar); bar && bar->CreateGroupControl(request))
        return 0;
    if (id >= FirstTopMenuButton && id <= LastTopMenuButton) {
        request.control = MakePopup(GetCommandCaption(id), xtpButtonCaption);
    } else if (id >= FirstToolPopup && id <= LastToolPopup) {
        auto icon = ToolPopupIcons[id - FirstToolPopup];
        request.control = MakePopup(GetCommandCaption(icon), xtpButtonIcon);
        request.control->SetIconId(icon);
        CMenu menu;
        if (menu.LoadMenu(TrendLinesMenu + id - FirstToolPopup) && menu.GetSubMenu(0))
            static_cast<CXTPControlPopup*>(request.control)->SetMenu(menu.GetSubMenu(0));
    } else if (id == GoBack || id == GoForward || id == ChartFrequency)
        request.control = MakePopup(GetCommandCaption(id), xtpButtonAutomatic, true);
    else if (std::ranges::find(PopupMenus, id, &PopupMenuOf::control) != std::end(PopupMenus) || id == ColourButton)
        request.control = MakePopup(GetCommandCaption(id), xtpButtonAutomatic);
    else if (id == PaneContent) {
        auto* popup = MakePopup(GetCommandCaption(id), xtpButtonCaption);
        CMenu menu;
        menu.CreatePopupMenu();
        for (int kind = 1; kind <= PaneKindCount; ++kind) {
            if (!IsPaneKindHidden(kind))
                menu.AppendMenu(MF_STRING, PaneContent + static_cast<UINT>(kind), GetPaneKindName(kind));
        }
        popup->SetMenu(&menu);
        request.control = popup;
    }
    return request.control != nullptr;
}

void CMainFrame::AttachTopMenus()
{
    auto attach = [this](CXTPCommandBar* bar, UINT first) {
        for (int i = 0; bar && i < TopMenuCount; ++i) {
            if (auto* popup = DYNAMIC_DOWNCAST(CXTPControlPopup, bar->GetControls()->FindControl(first + static_cast<UINT>(i))))
                popup->SetMenu(&m_topMenus[static_cast<std::size_t>(i)]);
        }
    };
    attach(GetCommandBars()->GetMenuBar(), FirstTopMenu);
    attach(GetFrameBar(SimpleBar), FirstTopMenuButton);
    attach(GetFrameBar(FullScreenBar), FirstTopMenuButton);
}

LRESULT CMainFrame::OnPopupOpening(WPARAM parameter, LPARAM)
{
    auto* popup = DYNAMIC_DOWNCAST(CXTPPopupBar, reinterpret_cast<CXTPCommandBar*>(parameter));
    if (!popup || !popup->GetParentControl() || dynamic_cast<CXTPControlComboBoxList*>(popup))
        return 0;
    FillPopup(*popup, popup->GetParentControl()->GetID());
    FillRecentFiles(*popup->GetControls());
    return 0;
}

void CMainFrame::FillPopup(CXTPPopupBar& popup, UINT id)
{
    if (id == GoBack || id == GoForward) {
        FillHistory(popup, id == GoBack);
        return;
    }
    CMenu menu;
    if (id == ColourButton) {
        menu.CreatePopupMenu();
        for (UINT style = FirstColourStyle; style <= LastColourStyle; ++style)
            menu.AppendMenu(MF_STRING, style, GetCommandCaption(style));
        popup.LoadMenu(&menu);
        return;
    }
    auto known = std::ranges::find(PopupMenus, id, &PopupMenuOf::control);
    auto* items = known != std::end(PopupMenus) && menu.LoadMenu(known->menu) ? menu.GetSubMenu(0) : nullptr;
    if (!items)
        return;
    if (id == FavouritesButton) {
        Map(FavouriteMap).Clear();
        if (auto* folders = Services().GetConfig())
            AppendFavourites(*items, folders->GetUserFavoriteFolder());
    } else if (id == OwnPagesButton)
        FillCommonPages(*items);
    popup.LoadMenu(items);
    NameUserMenus(*popup.GetControls());
}

// In place of the item that stands for them all.
void CMainFrame::FillRecentFiles(CXTPControls& controls)
{
    auto* first = controls.FindControl(FirstRecentFile);
    if (!first || m_recentFiles.empty())
        return;
    int position = first->GetIndex();
    for (UINT id = FirstRecentFile; id <= LastRecentFile; ++id)
        controls.Remove(controls.FindControl(id));
    for (std::size_t i = 0; i < m_recentFiles.size(); ++i) {
        CLinkUrl link;
        auto name = link.Parse(m_recentFiles[i]) ? GetFileTitle(link.GetPath()) : m_recentFiles[i];
        auto* item = controls.Add(xtpControlButton, FirstRecentFile + static_cast<UINT>(i), position + static_cast<int>(i));
        item->SetCaption(CString(FormatText("&%d %s", i + 1, EscapeMenuText(name))));
    }
}

void CMainFrame::FillHistory(CXTPPopupBar& popup, bool isBack)
{
    constexpr UINT FirstBack = 6301, FirstForward = 6351;
    constexpr int Most = 48;
    auto* document = GetActiveDoc();
    auto* history = document ? document->GetNavMgr() : nullptr;
    CMenu menu;
    menu.CreatePopupMenu();
    for (int i = 0; history && i < Most; ++i) {
        auto* record = history->GetRecord(isBack ? -(i + 1) : i + 1);
        if (!record)
            break;
        auto title = record->title.IsEmpty() ? record->link.GetAddress() : record->title;
        menu.AppendMenu(MF_STRING, (isBack ? FirstBack : FirstForward) + static_cast<UINT>(i), EscapeMenuText(title));
    }
    popup.LoadMenu(&menu);
}

// Folders become sub-menus, link files items.
void CMainFrame::AppendFavourites(CMenu& menu, const CString& folder)
{
    for (auto& file : ListUserFiles(folder, LinkExtension)) {
        if (file.depth > 0)
            continue;
        if (file.isFolder) {
            CMenu popup;
            popup.CreatePopupMenu();
            AppendFavourites(popup, file.path);
            if (popup.GetMenuItemCount())
                menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(popup.Detach()), EscapeMenuText(file.title));
        } else if (auto id = Map(FavouriteMap).AddCommand(file.path, file.title, file.title))
            menu.AppendMenu(MF_STRING, id, EscapeMenuText(file.title));
    }
}

void CMainFrame::FillCommonPages(CMenu& menu)
{
    ReloadCommonPages();
    int number = 0;
    for (int i = 0; i < CCommonPages::Count; ++i) {
        auto id = FirstCommonPage + static_cast<UINT>(i);
        auto& page = m_commonPages.At(i);
        if (page.name.IsEmpty())
            menu.DeleteMenu(id, MF_BYCOMMAND);
        else
            menu.ModifyMenu(id, MF_BYCOMMAND | MF_STRING, id, CString(FormatText("(&%d)%s", ++number, EscapeMenuText(page.name))));
    }
}

// ---- Symbol lists and kinds of panes on the bars ------------------------------------------------------------------

// All bars with the two boxes show the same.
void CMainFrame::OnListBoxChosen(UINT id, NMHDR* header, LRESULT* result)
{
    *result = 1;
    auto* control = reinterpret_cast<const NMXTPCONTROL*>(header)->control;
    auto* source = DYNAMIC_DOWNCAST(CQOToolBar, control->GetParent());
    if (!source || !source->GetBinder())
        return;
    if (id == ApplyListButton) {
        auto list = source->GetBinder()->GetListID();
        SendMessage(WM_USER + 0x202, reinterpret_cast<WPARAM>(&list));
        return;
    }
    auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, control);
    int index = box ? box->GetCurSel() : -1;
    for (auto* bar : GetToolBars()) {
        if (!bar->GetBinder())
            continue;
        if (id == ListCategoryBox)
            bar->GetBinder()->SelectCategory(index);
        else
            bar->GetBinder()->SelectMember(index);
    }
}

void CMainFrame::OnPaneKindChosen(NMHDR* header, LRESULT* result)
{
    *result = 1;
    auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, reinterpret_cast<const NMXTPCONTROL*>(header)->control);
    if (box && box->GetCurSel() >= 0)
        PostCommandToSelf(PaneContent + static_cast<UINT>(box->GetItemData(box->GetCurSel())));
}

void CMainFrame::PassListToBars(int, const CListID& list)
{
    for (auto* bar : GetToolBars()) {
        if (bar->GetBinder())
            bar->GetBinder()->SetListID(list);
    }
}

void CMainFrame::ResetListSelectors()
{
    for (auto* bar : GetToolBars())
        bar->ReloadGroupCombos();
}
