/*
 * Makes the controls on the bars that are more than plain buttons, and fills their pop-ups when
 * they open, so that the contents suit the active pane and document of that moment. The toolkit
 * asks for a control by message; the other features may answer first, and OnCreateControl deals
 * with what they leave. When a pop-up opens, OnPopup fills it by the id of the control that owns
 * it, adjusts single items and then lets the other features change it. The rest keeps the symbol
 * list boxes of several bars in step and lets the button of a tool group show the tool used last.
 */
#include "app/frame/bars/FrameBars.h"
#include "app/frame/menus/FrameMenus.h"
#include "app/frame/menus/MenuBuilder.h"
#include "app/frame/pagefiles/PagesAtHand.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/Frequency.h"
#include "pages/ChildViewWnd.h"
#include "pages/Doc.h"
#include "pages/NavMgr.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneWnd.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/DocumentCommands.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameCommands.h"
#include "shell/FrameMgrFeature.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"
#include "ui/ToolBar.h"
#include "util/Values.h"

namespace {

enum MenuId : UINT {
    FavouritesMenu = 12,
    FunctionsMenu = 17,
    AnalysisMenu = 19,
    SimpleMenuMenu = 20,
    OwnPagesMenu = 22,
    ReportsMenu = 23,
    ArrangementMenu = 9660,
    // The first of a run of menus, one for each tool group. The group at offset 2 from
    // CmdFirstToolGroup loads menu 25175 + 2 = 25177.
    TrendLinesMenu = 25175,
};

// Pop-ups on tool bars that show one of the menus above.
struct PopupMenuOf {
    UINT control;
    UINT menu;
};
// OnCreateControl makes a pop-up for a control listed here and FillPopup loads its menu, so both
// follow from one entry. CmdFrequencyMenu is missing because its menu depends on the active pane.
constexpr PopupMenuOf PopupMenus[] = {
    { FavouritesButton, FavouritesMenu },
    { FunctionsButton, FunctionsMenu },
    { AnalysisButton, AnalysisMenu },
    { MenuButton, SimpleMenuMenu },
    { OwnPagesButton, OwnPagesMenu },
    { ReportsButton, ReportsMenu },
    { CmdArrangementMenu, ArrangementMenu },
};
// The order counts in GetToolBarIconCommand, which answers from the first of these bars that has
// the control.
constexpr FrameBar BarsWithTools[] = { AnalysisBar, FirstOwnBar, SecondOwnBar, FullScreenBar };
// Indexed by the offset of a tool group from CmdFirstToolGroup, so each group up to
// CmdLastToolGroup needs an entry. The number serves both as the icon and as the command whose
// caption the pop-up gets.
constexpr UINT ToolPopupIcons[] = { 7151, 7155, 7165 };

// Every single trade of a Hong Kong stock is for those who get them in real time.
bool HasTicks(CChildViewWnd* page)
{
    CString symbol;
    int type = 0, exchange = 0;
    auto* hub = GetSymbolHub();
    // The order of these terms matters: the look-ups fill type and exchange before the last terms
    // compare them. Whatever can't be found out counts as yes, so the result is false just for a
    // general stock of Hong Kong whose exchange the user doesn't have in real time.
    return !page || !hub || !page->GetActiveSymbol(symbol)
        || !hub->LookUpSymbolGetInt(market::FieldSymbolType, symbol, type)
        || !hub->LookUpSymbolGetInt(market::FieldExchange, symbol, exchange) || type != market::TypeGeneralStock
        || exchange != market::ExchangeHongKong || AppValues().HasRealTimeExchange(exchange);
}

// The caller gets a new control and hands it on in its request. A split button has a part that
// runs its own command beside the arrow that opens the pop-up.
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
    // Without this feature both items stay as they are.
    auto* mini = FindFrameMgrFeature<IMiniModeFeature>();
    for (UINT id : { MiniMode, HiddenMode }) {
        auto* item = mini ? controls.FindControl(id) : nullptr;
        if (!item)
            continue;
        CString shortcut;
        // The text shows the number of the function key: VK_F5 is 116 and VK_F1 is 112, which
        // gives 5. A key of zero leaves the text empty, and setting that clears a shortcut shown
        // before.
        if (int key = mini->GetHotkey(id == HiddenMode))
            shortcut.Format(HotkeyText, key - VK_F1 + 1);
        item->SetShortcutText(shortcut);
    }
}

// The controls of the bars that are more than buttons, and what their pop-ups show when they open.
class CBarControls : public CFrameFeature, public IBarControlsFeature {
public:
    using CFrameFeature::CFrameFeature;

    void SyncGroupBars(int mode, const CListID& list) override;
    void ReloadGroupBars() override;
    int GetToolBarIconCommand(UINT command) override;
    void ShowLastTool(UINT command) override;

private:
    CPagesAtHand& Pages() const { return *Frame().GetFeatures().Find<CPagesAtHand>(); }
    const PaneTraits& GetTraits() const;
    void FillPopup(CXTPPopupBar& popup, UINT id);
    void FillHistory(CXTPPopupBar& popup, bool isBack);
    void UpdateToolbarPrompt(UINT command, UINT popupId);

    LRESULT OnCreateControl(WPARAM, LPARAM request);
    LRESULT OnPopup(WPARAM popup, LPARAM);
    void OnListBoxChosen(UINT id, NMHDR* header, LRESULT* result);
    void OnPaneKindChosen(NMHDR* header, LRESULT* result);
    void OnButtonOnly(UINT id, NMHDR* header, LRESULT* result) { *result = 1; } // it only opens its pop-up
    // MFC greys an item for which it finds no command handler. These controls open a pop-up
    // instead of running a command, so they are enabled here.
    void OnUpdateAlways(CCmdUI* command) { command->Enable(); }

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CBarControls, 1)

BEGIN_MESSAGE_MAP(CBarControls, CFrameFeature)
ON_MESSAGE(WM_XTP_CREATECONTROL, OnCreateControl)
ON_MESSAGE(WM_XTP_POPUPOPENING, OnPopup)
ON_NOTIFY_RANGE(XTP_NOTIFY_EXECUTE, ListCategoryBox, ApplyListButton, OnListBoxChosen)
ON_NOTIFY(XTP_NOTIFY_EXECUTE, PaneKindBox, OnPaneKindChosen)
ON_NOTIFY_RANGE(XTP_NOTIFY_EXECUTE, FirstTopMenuButton, LastTopMenuButton, OnButtonOnly)
ON_NOTIFY_RANGE(XTP_NOTIFY_EXECUTE, FavouritesButton, MenuButton, OnButtonOnly)
ON_UPDATE_COMMAND_UI(CmdSwitchMode, OnUpdateAlways)
ON_UPDATE_COMMAND_UI(ColorButton, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(FavouritesButton, MenuButton, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(OwnPagesButton, ReportsButton, OnUpdateAlways)
END_MESSAGE_MAP()

const PaneTraits& CBarControls::GetTraits() const
{
    // Without an active pane the traits are those of ModeUnassigned, so FillPopup can ask for a
    // frequency menu in either case.
    auto* pane = Frame().GetActivePane();
    return GetPaneTraits(pane ? pane->GetCurrentModeNo() : ModeUnassigned);
}

LRESULT CBarControls::OnCreateControl(WPARAM, LPARAM parameter)
{
    auto& request = *reinterpret_cast<XTPCREATECONTROL*>(parameter);
    if (AllFeatures().Ask(&CFrameFeature::CreateControl, request))
        return 1;
    auto id = request.id;
    // Handled before the test for tool bars, so that other kinds of bars get these pop-ups as
    // well. The caption is the one in the request, while the buttons further down take that of
    // their command.
    if (id >= FirstTopMenu && id <= LastTopMenu) {
        request.control = MakePopup(request.caption, xtpButtonCaption);
        return 1;
    }
    // The same ids can stand in a menu. There they remain ordinary items; without this test GoBack
    // would become a split button inside a menu.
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
        // Filled now and not on opening: FillPopup has no menu for these ids, and
        // UpdateToolbarPrompt searches the controls of the pop-up for the tool.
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
        // Starts at 1 because the command for kind 0 would be CmdSwitchMode itself, which is the
        // id of this button. Kind 3 becomes CmdSwitchMode + 3, the same command that
        // OnPaneKindChosen posts.
        for (int kind = 1; kind < PaneModeCount; ++kind) {
            if (IsPaneModeOffered(kind))
                menu.AppendMenu(MF_STRING, CmdSwitchMode + static_cast<UINT>(kind), GetModeName(kind));
        }
        popup->SetMenu(&menu);
        request.control = popup;
    }
    return request.control != nullptr;
}

LRESULT CBarControls::OnPopup(WPARAM parameter, LPARAM)
{
    auto* popup = DYNAMIC_DOWNCAST(CXTPPopupBar, reinterpret_cast<CXTPCommandBar*>(parameter));
    // The contents are chosen by the id of the owning control, so a pop-up without one, such as a
    // context menu, is left alone.
    if (!popup || !popup->GetParentControl())
        return 0;
    // The list of a combo box is a pop-up, too. It has no menu to load and at most gets a fitting
    // width.
    if (auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, popup->GetParentControl())) {
        if (box->GetID() == ListCategoryBox || box->GetID() == ListMemberBox)
            FitDropDownWidth(box, 0, false);
        return 0;
    }
    // The order matters: the items must be there before their visibility is set, and the other
    // features come last so that they find the pop-up complete.
    FillPopup(*popup, popup->GetParentControl()->GetID());
    UpdateMenuVisibility(*popup->GetControls());
    AllFeatures().Tell(&CFrameFeature::OnPopupOpening, *popup, popup->GetParentControl()->GetID());
    return 0;
}

void CBarControls::FillPopup(CXTPPopupBar& popup, UINT id)
{
    if (id == document_command::GoBack || id == document_command::GoForward) {
        FillHistory(popup, id == document_command::GoBack);
        return;
    }
    CMenu menu;
    if (id == ColorButton) {
        menu.CreatePopupMenu();
        for (UINT style = FirstColorStyle; style <= LastColorStyle; ++style)
            menu.AppendMenu(MF_STRING, style, GetCommandCaption(style));
        popup.LoadMenu(&menu);
        return;
    }
    auto known = std::ranges::find(PopupMenus, id, &PopupMenuOf::control);
    // An id that is neither the frequency menu nor in the table gives 0. Then nothing is loaded
    // and the pop-up keeps what it has, as with the tool groups.
    UINT menuId = id == CmdFrequencyMenu ? GetTraits().frequencyMenu : known != std::end(PopupMenus) ? known->menu : 0;
    auto* items = menuId && menu.LoadMenu(menuId) ? menu.GetSubMenu(0) : nullptr;
    if (!items)
        return;
    if (id == FavouritesButton)
        Pages().FillFavourites(*items);
    else if (id == OwnPagesButton)
        Pages().FillCommonPages(*items);
    else if (id == CmdFrequencyMenu && !HasTicks(Frame().GetActiveContent()))
        items->DeleteMenu(CFrequencyUtility::FirstCommand, MF_BYCOMMAND);
    // The changes above are made to the plain menu before the pop-up loads it. The captions are
    // set on its controls, which exist after loading.
    popup.LoadMenu(items);
    UpdateUserMenuCaptions(*popup.GetControls());
}

void CBarControls::FillHistory(CXTPPopupBar& popup, bool isBack)
{
    int most = isBack ? 49 : 48; // there are no more commands
    auto* document = Frame().GetActiveDoc();
    auto* history = document ? document->GetNavMgr() : nullptr;
    CMenu menu;
    menu.CreatePopupMenu();
    for (int i = 0; history && i < most; ++i) {
        // Records are counted from the current page: going back, i = 0 asks for -1 and i = 2 for
        // -3, while going forward they are 1 and 3. The command carries i, so FirstBack + 2 stands
        // for record -3. The first missing record ends the list.
        auto* record = history->GetRecord(isBack ? -(i + 1) : i + 1);
        if (!record)
            break;
        // A page without a title appears by its address. Either text may contain an ampersand,
        // which a menu would take as the mark of an access key, hence the escaping below.
        auto title = record->title.IsEmpty() ? record->link.GetAddress() : record->title;
        menu.AppendMenu(MF_STRING,
            (isBack ? document_command::FirstBack : document_command::FirstForward) + static_cast<UINT>(i),
            EscapeMenuText(title));
    }
    popup.LoadMenu(&menu);
}

// ---- Symbol lists and kinds of panes on the bars ------------------------------------------------------------------

// All bars with the two boxes show the same.
void CBarControls::OnListBoxChosen(UINT id, NMHDR* header, LRESULT* result)
{
    *result = 1;
    auto* control = reinterpret_cast<const NMXTPCONTROL*>(header)->control;
    auto* source = DYNAMIC_DOWNCAST(CQOToolBar, control->GetParent());
    if (!source || !source->GetListSelector())
        return;
    if (id == ApplyListButton) {
        auto list = source->GetListSelector()->GetSelectedListID();
        // This has to be sent and not posted: the message carries the address of a local variable,
        // which is gone once this method returns.
        FrameWnd()->SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list));
        return;
    }
    auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, control);
    // Stays -1 when the control is no combo box. The loop below passes the index to the selectors
    // of all bars, the source included.
    int index = box ? box->GetCurSel() : -1;
    for (auto* bar : Frame().GetFeatures().Find<CFrameBars>()->GetToolBars()) {
        if (!bar->GetListSelector())
            continue;
        if (id == ListCategoryBox)
            bar->GetListSelector()->SelectGroup(index);
        else
            bar->GetListSelector()->SelectList(index);
    }
}

void CBarControls::OnPaneKindChosen(NMHDR* header, LRESULT* result)
{
    *result = 1;
    auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, reinterpret_cast<const NMXTPCONTROL*>(header)->control);
    // The item data, not the position in the box, gives the kind. The command is posted, so the
    // pane switches after the box has finished with this notification.
    if (box && box->GetCurSel() >= 0)
        FrameWnd()->PostMessage(WM_COMMAND, CmdSwitchMode + static_cast<UINT>(box->GetItemData(box->GetCurSel())));
}

void CBarControls::ShowLastTool(UINT command)
{
    // The caller needn't know the group of the tool: groups whose pop-up lacks the command are
    // skipped.
    for (UINT popup = CmdFirstToolGroup; popup <= CmdLastToolGroup; ++popup)
        UpdateToolbarPrompt(command, popup);
}

void CBarControls::UpdateToolbarPrompt(UINT command, UINT popupId)
{
    for (auto id : BarsWithTools) {
        auto* bar = Frame().GetFrameBar(id);
        auto* popup = bar ? DYNAMIC_DOWNCAST(CXTPControlPopup, bar->GetControls()->FindControl(popupId)) : nullptr;
        if (!popup || !popup->GetCommandBar() || !popup->GetCommandBar()->GetControls()->FindControl(command))
            continue;
        // The control keeps popupId as its id, so the next call finds it again.
        // GetToolBarIconCommand later reads the tool back from this icon: after tool 7155 was
        // shown, it returns 7155 for the group.
        popup->SetIconId(command);
        popup->SetCaption(GetCommandCaption(command));
        popup->SetTooltip(popup->GetCaption());
    }
}

int CBarControls::GetToolBarIconCommand(UINT command)
{
    for (auto id : BarsWithTools) {
        auto* bar = Frame().GetFrameBar(id);
        if (auto* control = bar ? bar->GetControls()->FindControl(command) : nullptr)
            return static_cast<int>(control->GetIconId());
    }
    // None of these bars has the control.
    return -1;
}

void CBarControls::SyncGroupBars(int mode, const CListID& list)
{
    for (auto* bar : Frame().GetFeatures().Find<CFrameBars>()->GetToolBars()) {
        // The choice goes by list id and not by index as in OnListBoxChosen, so it doesn't depend
        // on what the boxes show now.
        if (bar->GetListSelector())
            bar->GetListSelector()->SelectByListID(mode, &list);
    }
}

void CBarControls::ReloadGroupBars()
{
    for (auto* bar : Frame().GetFeatures().Find<CFrameBars>()->GetToolBars())
        bar->ReloadGroupCombos();
}
