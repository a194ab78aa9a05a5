/*
 * Turns what the user does in a tick pane into changes of its settings, symbol and children:
 * dialogs, menu commands, keys, mouse and drawing tools. A changed setting goes into the shared
 * settings object, after which the children are told or laid out again and, if the change is to
 * last, the page is notified. A pressed key is offered to the active drawing tool, then to the tab
 * switching, then to the children. Where a call may end the pane, a WindowGuard tells whether its
 * members can still be used.
 */
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/SymbolCommands.h"
#include "pages/XmlConfig.h"
#include "panes/tick/chart/ChartChoices.h"
#include "panes/tick/chart/ToolChild.h"
#include "panes/tick/settings/ModePS_Tick.h"
#include "panes/tick/TickPaneWnd.h"
#include "platform/win/menu.h"
#include "services/HongKongPage.h"
#include "services/StockList.h"
#include "shell/AppValues.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/KeyBoardMap.h"
#include "util/Services.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"

// While a menu or a dialog is open all messages flow on: the symbol may change, and the pane may end.

namespace {

constexpr UINT PageMenu = 7510;
// Positions counted from 0 in the menu resource, so a change of that menu has to be followed here.
constexpr int ChildrenPopup = 3, ScalesPopup = 4, PercentPosition = 3;
constexpr UINT FixedPercentText = 59400, NoSuchChildText = 42069;
constexpr int ProfileItem = 8, ModuleItem = 50, SymbolPageItem = 51;
// These share one range of numbers with the child types in HandleKeyText, so no child type may
// take one of them.
enum KeyCode { CodePointer = 71, CodeInspector = 79, CodeProfile = 99, CodeHongKong = 999 }; // others: child types

int GetKeyBoardType()
{
    // Without system parameters the asterisk codes apply, and IsKeypadMode is false.
    return Services().GetSysParam() ? Services().GetSysParam()->KeyBoardType : CKeyBoardMap::AsteriskCodes;
}

bool IsKeypadMode()
{
    return GetKeyBoardType() != CKeyBoardMap::AsteriskCodes;
}

bool IsControlDown()
{
    // The sign bit of GetKeyState means down, as of the message being handled and not of this
    // instant.
    return GetKeyState(VK_CONTROL) < 0;
}

bool IsGraph(int type)
{
    return IsChartLikeType(type) || type == ChildPriceChart || type == ChildMarket;
}

}

// ---- Settings -----------------------------------------------------------------------------------------------------

void CTickPaneWnd::OnSettingsCommand()
{
    CModePS_Tick sheet(this);
    if (RunModeSheet(this, sheet, Settings()))
        ApplySettings(sheet.GetWorkingCopy());
}

void CTickPaneWnd::OnModeDataChanged(CModeData* edited)
{
    // Settings of another mode are ignored.
    if (auto* settings = DYNAMIC_DOWNCAST(CTickModeData, edited))
        ApplySettings(*settings);
}

// Writes the edit into the settings first and then compares with a copy taken before, so that only
// what differs is reloaded. The symbol may be refused by SetActiveSymbol, which is why the
// comparison uses the stored one and not the edited one.
void CTickPaneWnd::ApplySettings(const CTickModeData& edited)
{
    auto& settings = Settings();
    const CTickModeData before(settings);
    // An edit ends the zoom; otherwise the layout chosen in the sheet would not show.
    settings.SetLayoutOverride(0);
    settings.TakeSheetValues(edited);
    settings.SetActiveSymbol(edited.GetSymbolID(), FALSE);
    settings.SetListID(edited.GetStoredListID());
    bool isNewSymbol = settings.GetSymbolID() != before.GetSymbolID();
    bool isNewList = settings.GetStoredListID() != before.GetStoredListID();
    NotifyPageChanged(ContentChange);
    // Before the windows exist it is enough to have stored the values; everything below works on
    // windows.
    if (!IsInitialized())
        return;

    // The list comes before the symbol, so that whatever ShowSymbol sets off already finds the new
    // one.
    if (isNewList)
        ReloadList();
    ApplyLooks();
    UpdateTimers();
    m_groupRow.BuildGroupInfo(settings.GetShowGroupInfo() ? m_stockKey : nullptr);
    isNewSymbol ? ShowSymbol(true) : ShowChildren(false);
    // Other tabs may no longer include the current child, so the type to show is worked out again
    // from the stored subchart.
    if (settings.GetRotateList() != before.GetRotateList() && m_stockKey)
        SelectChildType(m_offered.ResolveChildType(settings.GetSubchart(), settings.GetLayout(), m_stockKey));
    if (settings.m_font != before.m_font)
        m_children.ForEachShown([](CTickChildWnd& child) { child.OnFontChange(); });
    TellChildrenOfSettings();
    RefreshCellTabNames();

    // From here on the calls reach the page and other cells, which may end this pane. Each later
    // step therefore asks the guard again.
    WindowGuard alive(this);
    if (isNewList)
        ApplyListToPage();
    if (alive && isNewList)
        RefreshActiveCell();
    if (alive && isNewSymbol)
        AnnounceSymbol(false);
    if (auto* cell = alive ? GetPaneFrame() : nullptr)
        cell->GetRelay().ApplyListToPageView();
}

void CTickPaneWnd::TellChildrenOfSettings()
{
    // An unfinished drawing relates to the chart as it was, so it is cancelled before the children
    // take the new settings.
    EndToolModeOfTarget();
    m_children.ForEachShown([](CTickChildWnd& child) { child.OnModeDataChanged(); });
}

void CTickPaneWnd::OnFontSizeCommand(UINT id)
{
    auto& settings = Settings();
    if (settings.ChangeFontSize(id))
        Refresh();
}

void CTickPaneWnd::ToggleShowTitle()
{
    Settings().SetShowTitle(!Settings().GetShowTitle());
    LayoutChildren();
    NotifyPageChanged(ContentChange);
}

void CTickPaneWnd::OnScaleCommand(UINT id)
{
    // The ids follow CmdTickScale in the order of the scales: CmdTickScale + 3 is ScaleAutomatic.
    int scale = static_cast<int>(id - CmdTickScale);
    if (scale == Settings().GetYScale())
        return;
    Settings().SetYScale(scale);
    TellChildrenOfSettings();
    NotifyPageChanged(ViewChange);
}

void CTickPaneWnd::OnChartDialogCommand(UINT id)
{
    // One handler serves both dialogs, which have the same signature. Without a symbol, or when
    // the dialog returns false, nothing is refreshed.
    if (!m_stockKey || !(id == CmdTickIndicator ? ChooseIndicator : ChooseBenchmarks)(*this, Settings()))
        return;
    TellChildrenOfSettings();
    NotifyPageChanged(ContentChange);
}

void CTickPaneWnd::OnTabRotation()
{
    Settings().SetRotate(!Settings().GetRotate());
    UpdateTimers();
    NotifyPageChanged(ViewChange);
}

// Switches the override between LayoutSingle and none. The stored layout stays as it is, so the
// page is not notified. A page whose own layout is single has nothing to zoom.
void CTickPaneWnd::ToggleZoom()
{
    auto& settings = Settings();
    if (settings.GetLayout() == LayoutSingle)
        return;
    settings.SetLayoutOverride(settings.GetLayoutOverride() ? 0 : LayoutSingle);
    ShowChildren(false);
}

// ---- Commands and menus -------------------------------------------------------------------------------------------

void CTickPaneWnd::OnStepCommand(UINT id)
{
    StepSymbol(id == CmdNextSymbol ? 1 : -1, true);
}

void CTickPaneWnd::OnChooseSymbol()
{
    WindowGuard alive(this);
    CString symbol;
    // The checker lives until the end of this statement and is gone before the symbol is set. The
    // guard is asked last, because the pane may end while the search is open.
    if (CSingleDBChecker checker; !checker.Check(this) || !OpenSymbolSearch(this, {}, symbol) || !alive)
        return;
    if (SetSymbol(symbol))
        AnnounceSymbol(false);
}

void CTickPaneWnd::OnAddToList()
{
    // m_menuSymbol is set while a command from a menu runs; otherwise the symbol of the page is
    // meant.
    if (m_stockKey)
        AddToUserLists(*this, m_menuSymbol.IsEmpty() ? Settings().GetSymbolID() : m_menuSymbol,
            Settings().GetStoredListID().GetID());
}

void CTickPaneWnd::OnUpdateCommand(CCmdUI* command)
{
    auto& settings = Settings();
    auto show = [&](bool isEnabled, bool isChecked) {
        command->Enable(isEnabled);
        command->SetCheck(isChecked);
    };
    switch (command->m_nID) {
    case CmdShowTitle:
        return show(true, settings.GetShowTitle());
    case CmdTickChooseSymbol:
        return command->Enable(!settings.GetLockSymbol());
    case CmdReferenceSymbols: {
        // Both kinds lie within the array of lists, so GetBenchmarkList does not return null here.
        auto isOffered = [&](int kind) { return m_stockKey && settings.GetBenchmarkList(kind)->GetCount() > 0; };
        bool hasList = isOffered(CBenchList::Relative) || isOffered(CBenchList::Absolute);
        return show(hasList, hasList && settings.GetShowBenchmark());
    }
    case CmdTickIndicator: {
        bool isSupported = m_stockKey && SupportsIndicator(*m_stockKey);
        return show(isSupported, isSupported && settings.GetShowInd());
    }
    case CmdPreviousSymbol:
    case CmdNextSymbol:
        return command->Enable(!settings.GetLockSymbol() && m_stockList && m_stockList->GetCount() > 0);
    }
    // Works only while the ids of the child commands lie below those of the scales.
    if (command->m_nID > CmdTickScale)
        return show(true, command->m_nID - CmdTickScale == static_cast<UINT>(settings.GetYScale()));
    int type = static_cast<int>(command->m_nID - CmdTickChild);
    // A child that belongs to the layout is there anyway: its entry is checked and cannot be
    // chosen.
    bool isFixed = IsFixedLayoutType(type, settings.GetCurLayout());
    show(!isFixed, isFixed || type == m_tabCtrl.GetCurType());
}

void CTickPaneWnd::OpenAddress(const CString& address)
{
    if (auto* frame = GetMainFrame(); frame && !address.IsEmpty())
        frame->OpenUrl(address);
}

void CTickPaneWnd::OpenSymbolPage(const CString& symbol)
{
    // In a page with a single cell the symbol is linked within the page. With several cells the
    // page item is opened instead, with the symbol and its list.
    if (!HasMultipleCells())
        return LinkSymbolToPage(symbol, true, true);
    CString list;
    GetSymbolListText(list);
    OpenUrlItem(SymbolPageItem, JoinSyncText(symbol, list));
}

void CTickPaneWnd::OnContextMenu(CWnd*, CPoint point)
{
    if (!IsInitialized() || !GetMainFrame() || IsRotating())
        return;
    point = GetMenuPlace(point);
    auto inside = point;
    ScreenToClient(&inside);
    // The group row has no menu of its own here, and the name goes before the page. TrackNameMenu
    // returns true only after its menu has closed, when the pane may be gone, so nothing may
    // follow.
    if (!m_groupRow.Holds(inside) && !TrackNameMenu(point))
        ShowPageMenu(point);
}

void CTickPaneWnd::ShowPageMenu(CPoint onScreen)
{
    CMenu menus;
    if (!menus.LoadMenu(PageMenu))
        return;
    // A context menu in a resource is the first popup of a menu bar.
    auto& menu = *menus.GetSubMenu(0);
    for (int type = ChildChart; type <= LastChildType; ++type) {
        // Entries stay for children that are offered or fixed in the current layout. They are
        // removed by command id, as positions shift with each deletion.
        if (!m_offered.Has(type) && !IsFixedLayoutType(type, Settings().GetCurLayout()))
            menu.GetSubMenu(ChildrenPopup)->DeleteMenu(CmdTickChild + static_cast<UINT>(type), MF_BYCOMMAND);
    }
    // The popup is found by its position in the resource, so this has to come before anything that
    // may remove entries from the menu.
    menu.GetSubMenu(ScalesPopup)
        ->InsertMenu(PercentPosition, MF_BYPOSITION | MF_STRING, CmdTickPercentScale,
            CString(FormatText(GetString(FixedPercentText), Settings().GetPercent())));
    TrimContextMenu(&menu);
    if (auto* frame = GetMainFrame())
        frame->SetMenuSymbol(GetSyncText());
    TrackMenu(menu, onScreen, Settings().GetSymbolID());
}

bool CTickPaneWnd::TrackNameMenu(CPoint onScreen)
{
    auto name = m_infoBar.GetNameRect();
    // The mouse position is in screen coordinates, so the rectangle is converted to match; its
    // lower left corner is then where the menu opens.
    ClientToScreen(name);
    if (!m_stockKey || !name.PtInRect(onScreen))
        return false;
    m_symbolEntry.Hide();
    TrackSymbolMenu(Settings().GetSymbolID(), { name.left, name.bottom });
    return true;
}

void CTickPaneWnd::TrackSymbolMenu(const CString& chosen, CPoint onScreen)
{
    // A copy, because the argument may be a reference to the symbol in the settings, which can
    // change during the calls below.
    auto symbol = chosen;
    CStockAttr attributes(symbol);
    auto menu = GetSymbolMenu(&attributes);
    // A symbol without a menu of its own still gets one with the list and alert entries.
    if (!menu) {
        menu = std::make_unique<CMenu>();
        menu->CreatePopupMenu();
    }
    TrimContextMenu(menu.get());
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, CmdAddToList, GetString(texts::AddToList));
    AppendAlertMenu(menu.get());

    WindowGuard alive(this);
    // Only the symbol of this page is synchronised with the other cells; any other is merely
    // passed to the frame as text.
    if (symbol == Settings().GetSymbolID())
        SyncSymbolToPage(&attributes, m_stockList.get());
    else if (auto* frame = GetMainFrame())
        frame->SetCurrentSymbolText(symbol);
    if (alive)
        TrackMenu(*menu, onScreen, symbol);
}

void CTickPaneWnd::TrackMenu(CMenu& menu, CPoint onScreen, CString symbol)
{
    CStockKey key; // the page's own may end meanwhile
    bool isKnown = key.Setup(symbol);
    if (isKnown && OffersCompanionCharts(key))
        AppendUSChartMenu(&menu);
    TrimSystemPageMenu(&menu);
    AppendSystemPageMenu(&menu);

    WindowGuard alive(this);
    // With TPM_RETURNCMD the chosen id comes back here and is not sent as a command. It is 0 if
    // the menu was closed without a choice.
    auto command = CPaneWnd::TrackMenu(menu, onScreen, TPM_RETURNCMD);
    if (!command)
        return;
    // Tells the command handlers, such as OnAddToList, which symbol the menu was for; it must not
    // outlast the command.
    m_menuSymbol = symbol;
    OnMenuCommand(command, isKnown ? &key : nullptr);
    if (alive)
        m_menuSymbol.Empty();
}

// ---- Keys ---------------------------------------------------------------------------------------------------------

bool CTickPaneWnd::IsPaneHotKey(const MSG* message)
{
    // The character that steps through the tabs: an asterisk in keypad mode, otherwise a space.
    return message->message == WM_CHAR && message->wParam == static_cast<WPARAM>(IsKeypadMode() ? '*' : ' ');
}

// True if the tool has used the key, in which case it goes no further.
bool CTickPaneWnd::OfferKeyToTool(UINT message, UINT key, UINT repeats, UINT flags)
{
    auto* target = GetToolTarget();
    return target && target->DispatchToolKey(message, key, repeats, flags);
}

void CTickPaneWnd::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    if (!IsInitialized() || OfferKeyToTool(WM_KEYDOWN, key, repeats, flags) || OnChildKey(key))
        return;
    WindowGuard alive(this);
    ForwardToChildren(WM_KEYDOWN, key, 0);
    if (alive)
        Default();
}

// Ctrl+Up zooms in both modes. In keypad mode only the multiply key steps, always forwards;
// otherwise space goes forwards and backspace backwards.
bool CTickPaneWnd::OnChildKey(UINT key)
{
    if (key == VK_UP && IsControlDown())
        return ToggleZoom(), true;
    bool stepsTabs = IsKeypadMode() ? key == VK_MULTIPLY : key == VK_SPACE || key == VK_BACK;
    if (stepsTabs) {
        EndToolModeOfTarget();
        SelectChildType(m_tabCtrl.GetNeighbourType(key == VK_BACK ? -1 : 1));
    }
    return stepsTabs;
}

void CTickPaneWnd::OnKeyUp(UINT key, UINT repeats, UINT flags)
{
    if (!OfferKeyToTool(WM_KEYUP, key, repeats, flags))
        Default();
}

void CTickPaneWnd::OnChar(UINT character, UINT repeats, UINT flags)
{
    auto* target = GetToolTarget();
    if (!target || OfferKeyToTool(WM_CHAR, character, repeats, flags) || target->GetCurrentToolId() == ToolPointer)
        Default();
}

// A table alone scrolls by the page keys and leaves the arrows to step through the list; otherwise the other way round.
int CTickPaneWnd::OnFunctionKey(int key, bool& isHandled)
{
    // Set before the early return, so plus and minus are the only keys reported as not handled,
    // even where the result is 0.
    isHandled = key != VK_ADD && key != VK_SUBTRACT;
    if (!IsKeypadMode() || !IsInitialized() || IsControlDown())
        return 0;
    auto* alone = m_children.GetShownCount() == 1 ? m_children.At(0) : nullptr;
    bool isTableAlone = alone && !IsGraph(alone->GetChildType());
    switch (key) {
    case VK_PRIOR:
    case VK_NEXT:
        if (!isTableAlone)
            StepSymbol(key == VK_NEXT ? 1 : -1, true);
        return !isTableAlone;
    case VK_UP:
    case VK_DOWN:
        if (isTableAlone)
            StepSymbol(key == VK_DOWN ? 1 : -1, true);
        // With one graph alone the arrows count as used although nothing steps; with several
        // children they return 0.
        return alone != nullptr;
    case VK_END:
    case VK_HOME:
        // Both keys go through the same table as typed codes, so the key map decides what they do.
        return HandleKeyText(key == VK_END ? "/98" : "/99");
    case VK_INSERT:
        SendMessage(WM_COMMAND, CmdSymbolChartPage);
        return 1;
    case VK_MULTIPLY:
        return OnChildKey(VK_MULTIPLY);
    default:
        return 0;
    }
}

// False only if there is no frame or the map does not know the code. A known code counts as used
// even when it leads nowhere, for example without a valid quote.
bool CTickPaneWnd::HandleKeyText(const CString& code)
{
    int index = 0;
    if (!GetMainFrame() || !CKeyBoardMap(CKeyBoardMap::TickPane, GetKeyBoardType()).Lookup(code, index))
        return false;
    bool hasQuote = m_stockKey && m_stockKey->IsQuoteValid();
    if (index == CodePointer || index == CodeInspector) {
        GetMainFrame()->GetWnd()->SendMessage(
            WM_COMMAND, CmdSelectTool + UINT(index == CodePointer ? ToolPointer : ToolInspector));
    } else if (index == CodeProfile) {
        if (hasQuote) {
            OpenAddress(FillConfigUrl(ProfileItem,
                { GetSyncText() + ";SetSymbolToDoc", std::to_string(m_stockKey->GetSymbolType()),
                    std::to_string(m_stockKey->GetSubType()) }));
        }
    } else if (index == CodeHongKong) {
        if (hasQuote)
            OpenHongKongPage();
    } else if (m_offered.Has(index)) {
        // What is neither a special code nor an offered child is either visible already, as part
        // of the layout, or answered with a message.
        SelectChildType(index);
    } else if (!IsFixedLayoutType(index, Settings().GetCurLayout())) {
        ShowMessageBoxById(this, NoSuchChildText);
    }
    return true;
}

void CTickPaneWnd::OpenHongKongPage()
{
    // The caller has checked m_stockKey, which must not be null here.
    if (HasHongKongPage(*m_stockKey))
        OpenUrlItem(ModuleItem, FormatText("module://%d?%s;SetSymbolToDoc", HongKongPageModule, GetSyncText()));
    else
        ShowMessageBoxById(this, texts::NoHongKongPage);
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

void CTickPaneWnd::OnLButtonDown(UINT, CPoint point)
{
    Default();
    m_infoBar.OnLButtonDown(point);
    bool isOnName = m_stockKey && m_infoBar.GetNameRect().PtInRect(point);
    // Remembered for a double click: the first click links the symbol to the page, and by the
    // second the pane may show another one.
    m_pressedSymbol = isOnName ? Settings().GetSymbolID() : CString();
    if (isOnName)
        return LinkSymbolToPage(m_pressedSymbol, false, true);
    // The click may end the pane, so the address is opened only if the pane is still there.
    WindowGuard alive(this);
    if (auto address = m_groupRow.OnClick(point); alive)
        OpenAddress(address);
}

void CTickPaneWnd::OnLButtonDblClk(UINT flags, CPoint point)
{
    // Taking the symbol out makes each press on the name count for one double click at most.
    auto symbol = std::exchange(m_pressedSymbol, {});
    if (symbol.IsEmpty())
        return CPaneWnd::OnLButtonDblClk(flags, point);
    WindowGuard alive(this);
    LinkSymbolToPage(symbol, true, true);
    // With a single cell OpenSymbolPage would only repeat the link just made.
    if (alive && HasMultipleCells())
        OpenSymbolPage(symbol);
}

void CTickPaneWnd::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT tracking { .cbSize = sizeof tracking, .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    // Windows stops the tracking once it has reported that the mouse has left, so it is requested
    // again with each move.
    TrackMouseEvent(&tracking);
    m_infoBar.TrackHover(point);
    m_groupRow.TrackHover(point);
    m_symbolEntry.TrackHover(m_stockKey && !IsBusy() && m_infoBar.GetNameRect().PtInRect(point));
    Default();
}

void CTickPaneWnd::OnMouseLeave()
{
    m_infoBar.TrackHover({});
    m_groupRow.TrackHover({});
    m_symbolEntry.TrackHover(false);
}

BOOL CTickPaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // Only whole notches are taken: a delta of 60 is refused. Several at once, such as 240, still
    // scroll one page.
    if (delta == 0 || delta % WHEEL_DELTA != 0)
        return FALSE;
    ForwardToChildren(WM_VSCROLL, delta > 0 ? SB_PAGEUP : SB_PAGEDOWN, 0);
    return TRUE;
}

// ---- Drawing tools ------------------------------------------------------------------------------------------------

CTickChildWnd* CTickPaneWnd::GetToolTarget()
{
    // The remembered child counts only while it is shown; it is not touched before that is known.
    if (m_children.IsShown(m_toolChild))
        return m_toolChild->GetToolTargetChild();
    CTickChildWnd* target = nullptr;
    m_children.ForEachShown([&](CTickChildWnd& child) {
        // Each chart replaces the one before unless that one is under the mouse. With charts A, B
        // and C and the mouse over B the result is B; with the mouse elsewhere it is C, the last.
        if (IsChartLikeType(child.GetChildType()) && !(target && target->IsMouseOver()))
            target = &child;
    });
    return target ? target->GetToolTargetChild() : nullptr;
}

void CTickPaneWnd::SetActiveToolChild(CTickChildWnd* child)
{
    // A call may come from a pane nested in a child, so this climbs to the ancestor that is shown;
    // if there is none, nothing changes.
    while (child && !m_children.IsShown(child))
        child = dynamic_cast<CTickChildWnd*>(child->GetParentPane());
    if (!child || child == m_toolChild)
        return;
    // The old target must be found before m_toolChild changes, as GetToolTarget depends on it. It
    // loses its tools only if the new child leads to another target.
    if (auto* previous = GetToolTarget(); previous && previous != child->GetToolTargetChild()) {
        previous->SendMessage(WM_CANCELMODE);
        previous->OnToolStateChanged(false);
    }
    m_toolChild = child;
    child->OnToolStateChanged(true);
}

void CTickPaneWnd::OnChildShowWindow(CTickChildWnd* child, bool isShown)
{
    auto* tools = GetToolMgr();
    // Other children have no hold on the tools, so their coming and going does not matter here.
    if (!tools || !IsInitialized() || (child != m_toolChild && child != GetToolTarget()))
        return;
    if (isShown)
        return TakeFrameTools(*child, *tools);
    tools->SetToolHost(child, false);
    HideFrameInspector();
}

void CTickPaneWnd::EndToolModeOfTarget()
{
    if (auto* target = GetToolMgr() ? GetToolTarget() : nullptr) {
        target->CancelToolOperation();
        target->Invalidate(FALSE);
    }
}

LRESULT CTickPaneWnd::OnShowTool(WPARAM, LPARAM shows)
{
    m_children.ForEachShown([&](CTickChildWnd& child) {
        // Once a child has been set the first condition fails, so the first chart in the order of
        // the children gets the tools.
        if (shows && !m_children.IsShown(m_toolChild) && IsChartLikeType(child.GetChildType()))
            SetActiveToolChild(&child);
    });
    if (auto* target = GetToolTarget())
        target->OnToolStateChanged(shows != 0);
    return 0;
}

void CTickPaneWnd::ShowInspector(bool isActive)
{
    CPaneWnd::ShowInspector(isActive);
    // The base class has switched the inspector by now, so the repaint shows the new state.
    if (auto* tools = GetToolMgr(); tools && tools->GetCurrentToolId() == ToolInspector)
        m_children.ForEachShown([](CTickChildWnd& child) { child.Repaint(); });
    m_symbolEntry.Hide();
}

// It shows a point of what was there before.
void CTickPaneWnd::HideFrameInspector()
{
    // The inspector belongs to the frame and serves all panes, so only the active one may hide it.
    if (auto* frame = GetMainFrame(); frame && GetActivePaneOfPage() == this)
        frame->HideInspector();
}
