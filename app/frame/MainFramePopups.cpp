/*
 * Creates the special controls of the bars and fills their pop-ups at the moment they open.
 * OnCreateControl decides by command id which control the toolkit gets; OnPopupOpening later uses
 * the id of the parent control to load a menu resource and adapt it to the user, the symbol and
 * the active pane. The favourites map and the common pages are refreshed on that path, and their
 * command handlers rely on the ids given there. The list boxes work across bars: a choice on one
 * is repeated on the others.
 */
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/MenuBuilder.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/Frequency.h"
#include "pages/ChildViewWnd.h"
#include "pages/dialogs/FileTree.h"
#include "pages/NavMgr.h"
#include "pages/pane/PaneCommands.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/DocumentCommands.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"
#include "ui/ToolBar.h"
#include "util/Values.h"

// The controls of the bars that are more than buttons, and what their pop-ups show when they open.

namespace {

enum MenuId : UINT {
    FavouritesMenu = 12,
    FunctionsMenu = 17,
    AnalysisMenu = 19,
    SimpleMenuMenu = 20,
    OwnPagesMenu = 22,
    ReportsMenu = 23,
    ArrangementMenu = 9660,
    // First of a run of consecutive menu resources, one for each group of drawing tools; the
    // group's offset is added to it.
    TrendLinesMenu = 25175,
};

// Pop-ups on tool bars that show one of the menus above.
struct PopupMenuOf {
    UINT control;
    UINT menu;
};
// OnCreateControl and FillPopup both search this table, so one new row gives a button its pop-up
// and also its contents.
constexpr PopupMenuOf PopupMenus[] = {
    { FavouritesButton, FavouritesMenu },
    { FunctionsButton, FunctionsMenu },
    { AnalysisButton, AnalysisMenu },
    { MenuButton, SimpleMenuMenu },
    { OwnPagesButton, OwnPagesMenu },
    { ReportsButton, ReportsMenu },
    { CmdArrangementMenu, ArrangementMenu },
};
constexpr FrameBar BarsWithTools[] = { AnalysisBar, FirstOwnBar, SecondOwnBar, FullScreenBar };
// Indexed by id - CmdFirstToolGroup, so there must be an entry for each id up to CmdLastToolGroup.
// Each number serves as the icon and as the command whose caption is shown.
constexpr UINT ToolPopupIcons[] = { 7151, 7155, 7165 };

// Every single trade of a Hong Kong stock is for those who get them in real time.
bool HasTicks(CChildViewWnd* page)
{
    CString symbol;
    int type = 0, exchange = 0;
    auto* hub = GetStockMgr();
    // Anything that can't be found out counts as having ticks: no page, no hub, no active symbol
    // or a failed lookup. False needs a general stock known to be on the Hong Kong exchange and a
    // user without real-time data for it.
    return !page || !hub || !page->GetActiveSymbol(symbol)
        || !hub->LookUpSymbolGetInt(market::FieldSymbolType, symbol, type)
        || !hub->LookUpSymbolGetInt(market::FieldExchange, symbol, exchange) || type != market::TypeGeneralStock
        || exchange != market::ExchangeHongKong || AppValues().HasRealTimeExchange(exchange);
}

CXTPControlPopup* MakePopup(const CString& caption, XTPButtonStyle style, bool isSplit = false)
{
    auto* popup = new CXTPControlPopup(isSplit ? xtpControlSplitButton : xtpControlPopup);
    popup->SetCaption(caption);
    popup->SetStyle(style);
    return popup;
}

// What this edition or this user doesn't have, and the keys that the user chose.
void UpdateMenuVisibility(CXTPControls& controls)
{
    constexpr UINT HotkeyText = 38246;
    for (UINT id : { AlertReportBar, AlertReportBarSettings }) {
        if (auto* item = controls.FindControl(id))
            item->SetVisible(IsFeatureAvailable(AlertReportFeature));
    }
    auto* mini = GetAppFrameMgr()->GetFeatures().Find<IMiniModeFeature>();
    for (UINT id : { MiniMode, HiddenMode }) {
        auto* item = mini ? controls.FindControl(id) : nullptr;
        if (!item)
            continue;
        CString shortcut;
        // The key is a virtual key code, turned into the number of a function key: F5 is 116 and
        // VK_F1 is 112, so 116 - 112 + 1 gives 5. Zero means no key, and the empty text then
        // clears a shortcut shown before.
        if (int key = mini->GetHotkey(id == HiddenMode))
            shortcut.Format(HotkeyText, key - VK_F1 + 1);
        item->SetShortcutText(shortcut);
    }
}

}

LRESULT CMainFrame::OnCreateControl(WPARAM, LPARAM parameter)
{
    auto& request = *reinterpret_cast<XTPCREATECONTROL*>(parameter);
    // The features are asked first, so one of them can supply a control for any id before the
    // frame's own rules apply.
    if (m_features.Ask(&CFrameFeature::CreateControl, request))
        return 1;
    auto id = request.id;
    // Handled before the tool bar test below, since these pop-ups belong to the menu bar. They are
    // made empty here and get their menus in AttachTopMenus.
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
    } else if (id >= CmdFirstToolGroup && id <= CmdLastToolGroup) {
        auto icon = ToolPopupIcons[id - CmdFirstToolGroup];
        request.control = MakePopup(GetCommandCaption(icon), xtpButtonIcon);
        request.control->SetIconId(icon);
        CMenu menu;
        // The group's offset picks both icon and menu: the third group has offset 2, so it gets
        // icon 7165 and menu 25177. If the menu can't be loaded, the button stays without one.
        if (menu.LoadMenu(TrendLinesMenu + id - CmdFirstToolGroup) && menu.GetSubMenu(0))
            static_cast<CXTPControlPopup*>(request.control)->SetMenu(menu.GetSubMenu(0));
    } else if (id == document_command::GoBack || id == document_command::GoForward)
        request.control = MakePopup(GetCommandCaption(id), xtpButtonAutomatic, true);
    else if (std::ranges::find(PopupMenus, id, &PopupMenuOf::control) != std::end(PopupMenus) || id == ColorButton
        || id == CmdFrequencyMenu)
        request.control = MakePopup(GetCommandCaption(id), xtpButtonAutomatic);
    else if (id == CmdSwitchMode) {
        auto* popup = MakePopup(GetCommandCaption(id), xtpButtonCaption);
        CMenu menu;
        menu.CreatePopupMenu();
        // Starts at 1 because kind 0 would give an item the id CmdSwitchMode, which is the
        // pop-up's own. Kind 3 gets CmdSwitchMode + 3, the same sum that OnPaneKindChosen posts.
        for (int kind = 1; kind < PaneModeCount; ++kind) {
            if (IsPaneModeOffered(kind))
                menu.AppendMenu(MF_STRING, CmdSwitchMode + static_cast<UINT>(kind), GetModeName(kind));
        }
        popup->SetMenu(&menu);
        request.control = popup;
    }
    return request.control != nullptr;
}

void CMainFrame::AttachTopMenus()
{
    AttachTopMenus(GetCommandBars()->GetMenuBar(), FirstTopMenu);
    for (auto id : { SimpleBar, FullScreenBar, FirstOwnBar, SecondOwnBar })
        AttachTopMenus(GetFrameBar(id), FirstTopMenuButton);
}

// Menu i belongs to the control with id firstCommand + i. A bar that doesn't exist ends the loop
// at once, and a control the bar doesn't have is skipped.
void CMainFrame::AttachTopMenus(CXTPCommandBar* bar, UINT firstCommand)
{
    for (UINT i = 0; bar && i < m_topMenus.size(); ++i) {
        if (auto* popup = DYNAMIC_DOWNCAST(CXTPControlPopup, bar->GetControls()->FindControl(firstCommand + i)))
            popup->SetMenu(&m_topMenus[i]);
    }
}

LRESULT CMainFrame::OnPopupOpening(WPARAM parameter, LPARAM)
{
    auto* popup = DYNAMIC_DOWNCAST(CXTPPopupBar, reinterpret_cast<CXTPCommandBar*>(parameter));
    if (!popup || !popup->GetParentControl())
        return 0;
    // The drop-down of a combo box arrives here as a pop-up too. It has no menu to fill, so at
    // most its width is adjusted.
    if (auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, popup->GetParentControl())) {
        if (box->GetID() == ListCategoryBox || box->GetID() == ListMemberBox)
            FitDropDownWidth(box, 0, false);
        return 0;
    }
    FillPopup(*popup, popup->GetParentControl()->GetID());
    if (auto* anchor = popup->GetControls()->FindControl(FirstRecentFile))
        m_recentFiles.BuildMenu(*anchor);
    UpdateMenuVisibility(*popup->GetControls());
    // The features come last, so they find the pop-up with its items, recent files and visibility
    // already settled.
    m_features.Tell(&CFrameFeature::OnPopupOpening, *popup, popup->GetParentControl()->GetID());
    return 0;
}

void CMainFrame::FillPopup(CXTPPopupBar& popup, UINT id)
{
    if (id == document_command::GoBack || id == document_command::GoForward) {
        FillHistory(popup, id == document_command::GoBack);
        return;
    }
    CMenu menu;
    if (id == ColorButton) {
        menu.CreatePopupMenu();
        // Relies on the colour styles having consecutive ids, with the last one included.
        for (UINT style = FirstColorStyle; style <= LastColorStyle; ++style)
            menu.AppendMenu(MF_STRING, style, GetCommandCaption(style));
        popup.LoadMenu(&menu);
        return;
    }
    auto known = std::ranges::find(PopupMenus, id, &PopupMenuOf::control);
    // The frequency menu depends on the mode of the active pane, the others on the table. Zero
    // stands for no menu, and the pop-up then keeps what it has.
    UINT menuId = id == CmdFrequencyMenu ? GetFrequencyMenu() : known != std::end(PopupMenus) ? known->menu : 0;
    auto* items = menuId && menu.LoadMenu(menuId) ? menu.GetSubMenu(0) : nullptr;
    if (!items)
        return;
    if (id == FavouritesButton) {
        // Cleared before the folder is read again, or the map would grow with each opening.
        // OnFavourite looks up ids in this map, so they hold until the next time the menu is
        // filled.
        Map(FavouriteMap).Clear();
        AppendFavourites(*items, UserFolder::Favourites().path);
    } else if (id == OwnPagesButton)
        FillCommonPages(*items);
    else if (id == CmdFrequencyMenu && !HasTicks(GetActiveContent()))
        items->DeleteMenu(CFrequencyUtility::FirstCommand, MF_BYCOMMAND);
    // The changes above are made to the menu resource's copy in memory, so they have to be
    // finished before the pop-up takes over its items.
    popup.LoadMenu(items);
    UpdateUserMenuCaptions(*popup.GetControls());
}

UINT CMainFrame::GetFrequencyMenu()
{
    return GetPaneTraits(GetActivePaneMode()).frequencyMenu;
}

// Records are addressed relative to the current page, back with negative offsets. The third item,
// i = 2, is record -3 with command FirstBack + 2, or record 3 with FirstForward + 2. The first
// missing record ends the list.
void CMainFrame::FillHistory(CXTPPopupBar& popup, bool isBack)
{
    int most = isBack ? 49 : 48; // there are no more commands
    auto* document = GetActiveDoc();
    auto* history = document ? document->GetNavMgr() : nullptr;
    CMenu menu;
    menu.CreatePopupMenu();
    for (int i = 0; history && i < most; ++i) {
        auto* record = history->GetRecord(isBack ? -(i + 1) : i + 1);
        if (!record)
            break;
        auto title = record->title.IsEmpty() ? record->link.GetAddress() : record->title;
        menu.AppendMenu(MF_STRING,
            (isBack ? document_command::FirstBack : document_command::FirstForward) + static_cast<UINT>(i),
            EscapeMenuText(title));
    }
    popup.LoadMenu(&menu);
}

// Folders become sub-menus, link files items.
void CMainFrame::AppendFavourites(CMenu& menu, const CString& folder)
{
    // Entries deeper than the folder itself are skipped, as the call for their own sub-folder adds
    // them; otherwise they would appear twice. A link for which the map gives no id gets no item.
    for (auto& file : ListUserFiles(folder, LinkExtension)) {
        if (file.depth > 0)
            continue;
        if (file.isFolder) {
            CMenu popup;
            popup.CreatePopupMenu();
            AppendFavourites(popup, file.path);
            // Detach leaves the handle to the parent menu, so the local object doesn't destroy it
            // on leaving the block. A folder without links is not attached, and its menu is
            // destroyed right there.
            if (popup.GetMenuItemCount())
                menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(popup.Detach()), EscapeMenuText(file.title));
        } else if (auto id = Map(FavouriteMap).AddCommand(file.path, file.title, file.title))
            menu.AppendMenu(MF_STRING, id, EscapeMenuText(file.title));
    }
}

// The menu resource has an item for each slot; unnamed slots lose theirs and the rest are numbered
// without gaps. With slots 0 and 2 named, the items read 1 and 2 but keep the ids FirstCommonPage
// and FirstCommonPage + 2, from which OnCommonPage finds the slot.
void CMainFrame::FillCommonPages(CMenu& menu)
{
    LoadCommonPages();
    int number = 0;
    for (int i = 0; i < CCommonPages::Count; ++i) {
        auto id = FirstCommonPage + static_cast<UINT>(i);
        auto& page = m_commonPages.At(i);
        if (page.name.IsEmpty())
            menu.DeleteMenu(id, MF_BYCOMMAND);
        else
            menu.ModifyMenu(
                id, MF_BYCOMMAND | MF_STRING, id, CString(FormatText("(&%d)%s", ++number, EscapeMenuText(page.name))));
    }
}

// ---- Symbol lists and kinds of panes on the bars ------------------------------------------------------------------

// All bars with the two boxes show the same.
void CMainFrame::OnListBoxChosen(UINT id, NMHDR* header, LRESULT* result)
{
    *result = 1;
    auto* control = reinterpret_cast<const NMXTPCONTROL*>(header)->control;
    auto* source = DYNAMIC_DOWNCAST(CQOToolBar, control->GetParent());
    if (!source || !source->GetListSelector())
        return;
    if (id == ApplyListButton) {
        auto list = source->GetListSelector()->GetSelectedListID();
        // The message carries a pointer to a local variable. SendMessage returns after the message
        // has been handled, so the list is still alive then; a posted message would arrive too
        // late.
        SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list));
        return;
    }
    auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, control);
    // The position is applied to every bar with a selector, the source included, which works
    // because their boxes hold the same entries. It is -1 if nothing is selected.
    int index = box ? box->GetCurSel() : -1;
    for (auto* bar : GetToolBars()) {
        if (!bar->GetListSelector())
            continue;
        if (id == ListCategoryBox)
            bar->GetListSelector()->SelectGroup(index);
        else
            bar->GetListSelector()->SelectList(index);
    }
}

void CMainFrame::OnPaneKindChosen(NMHDR* header, LRESULT* result)
{
    *result = 1;
    auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, reinterpret_cast<const NMXTPCONTROL*>(header)->control);
    // The item data holds the kind, as the position in the box needn't match it.
    if (box && box->GetCurSel() >= 0)
        PostCommandToSelf(CmdSwitchMode + static_cast<UINT>(box->GetItemData(box->GetCurSel())));
}

// A pop-up of drawing tools shows the one that was used last.
void CMainFrame::UpdateToolbarPrompt(UINT command, UINT popupId)
{
    for (auto id : BarsWithTools) {
        auto* bar = GetFrameBar(id);
        auto* popup = bar ? DYNAMIC_DOWNCAST(CXTPControlPopup, bar->GetControls()->FindControl(popupId)) : nullptr;
        // A pop-up that doesn't contain the command is left alone, so a tool changes only the
        // button of its own group.
        if (!popup || !popup->GetCommandBar() || !popup->GetCommandBar()->GetControls()->FindControl(command))
            continue;
        popup->SetIconId(command);
        popup->SetCaption(GetCommandCaption(command));
        popup->SetTooltip(popup->GetCaption());
    }
}

// Reads back what UpdateToolbarPrompt stored: the icon id of such a pop-up is the tool last used.
// The first bar that has the control decides, and -1 means that none has it.
int CMainFrame::GetToolBarIconCommand(UINT command) const
{
    for (auto id : BarsWithTools) {
        auto* bar = GetFrameBar(id);
        if (auto* control = bar ? bar->GetControls()->FindControl(command) : nullptr)
            return static_cast<int>(control->GetIconId());
    }
    return -1;
}

void CMainFrame::SyncGroupBars(int mode, const CListID& list)
{
    for (auto* bar : GetToolBars()) {
        if (bar->GetListSelector())
            bar->GetListSelector()->SelectByListID(mode, &list);
    }
}

void CMainFrame::ReloadGroupBars()
{
    for (auto* bar : GetToolBars())
        bar->ReloadGroupCombos();
}
