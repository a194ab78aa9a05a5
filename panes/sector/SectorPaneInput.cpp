/*
 * Turns commands, menus, keys, the wheel and mouse drags into changes of a sector pane. Edited
 * settings go through ApplySettings, which compares old and new and refreshes what differs; quick
 * toggles take a shorter way. A mouse press decides which side part has the focus, and later keys
 * and wheel turns go to that part or else to the table. Divider drags change fractions that
 * LayoutParts turns into places, and the result is stored when the drag ends.
 */
#include "pages/pane/PaneCommands.h"
#include "pages/pane/SymbolCommands.h"
#include "panes/sector/SectorCommands.h"
#include "panes/sector/SectorModeData.h"
#include "panes/sector/SectorPaneWnd.h"
#include "panes/sector/settings/ModePS_Sector.h"
#include "platform/win/menu.h"
#include "shell/IMainFrame.h"

// While a menu or a dialog is open all messages flow on: the groups may change, and the pane may end.

namespace {

constexpr UINT PaneMenu = 8422;
// What a dragged divider leaves free on either side of it.
constexpr int LeastPart = 50; // pixels

// Member pointers let one handler serve all the toggles: it finds the row by its command and calls
// the getter and the setter from there.
struct Toggle {
    UINT command;
    int (CSectorModeData::*get)() const;
    void (CSectorModeData::*set)(int);
};
constexpr Toggle Toggles[] = {
    { CmdShowTitle, &CSectorModeData::GetShowTitle, &CSectorModeData::SetShowTitle },
    { CmdSectorShowHeader, &CSectorModeData::GetShowHeader, &CSectorModeData::SetShowHeader },
    { CmdSectorShowUpDownSymbol, &CSectorModeData::GetShowUpDownSymbol, &CSectorModeData::SetShowUpDownSymbol },
    { CmdSectorShowSuttle, &CSectorModeData::GetShowSuttle, &CSectorModeData::SetShowSuttle },
};

// Null for a command that isn't in the table; both callers test for it.
const Toggle* FindToggle(UINT command)
{
    auto* found = std::ranges::find(Toggles, command, &Toggle::command);
    return found == std::end(Toggles) ? nullptr : found;
}

}

// ---- Settings -----------------------------------------------------------------------------------------------------

void CSectorPaneWnd::OnSettingsCommand()
{
    CModePS_Sector sheet(this);
    // The sheet edits a copy, so the pane's settings stay untouched unless the sheet is confirmed.
    if (RunModeSheet(this, sheet, *GetSettings()))
        ApplySettings(sheet.GetWorkingCopy());
}

void CSectorPaneWnd::OnModeDataChanged(CModeData* edited)
{
    // Settings of another class give null and are ignored.
    if (auto* settings = DYNAMIC_DOWNCAST(CSectorModeData, edited))
        ApplySettings(*settings);
}

void CSectorPaneWnd::ApplySettings(const CSectorModeData& edited)
{
    auto& settings = *GetSettings();
    // The copy has to be taken before CopyFrom overwrites the settings, since the comparisons
    // below need the old values.
    const CSectorModeData before(settings);
    settings.CopyFrom(edited);
    MarkDocModified(ContentChange);
    // Before initialization storing the values is enough, as there are no parts to refresh yet.
    if (!IsInitialized())
        return;
    bool isNewMarket = settings.GetGroupIdx() != before.GetGroupIdx();
    // A new market counts as a new group even if the sub-index has the same name. Sub-indexes that
    // differ only in case are the same group.
    bool isNewGroup = isNewMarket || settings.GetGroupSubIdx().CompareNoCase(before.GetGroupSubIdx()) != 0;
    if (isNewGroup) {
        // Sorting, selection and scroll position belong to the old group's rows, so they are
        // cleared along with it.
        settings.SetSortType(CSectorModeData::SortNone);
        settings.SetSortColumn(-1);
        settings.SetActiveSymbolID(CSectorModeData::PartTable, {});
        LoadGroup();
        m_table.SetTopRow(0);
    }
    // What the stored pairs mean depends on which parts show: beside a scatter chart the upper
    // fraction is scaled. They have to be converted again when that set changes.
    if (settings.GetShowIdxInfo() != before.GetShowIdxInfo() || settings.GetShowScatter() != before.GetShowScatter()) {
        m_dividers = SectorDividers::FromPairs(
            settings.GetSeparateRate(), settings.GetShowIdxInfo(), settings.GetShowScatter());
    }
    ApplyLooks();
    ShowKind(settings.GetType());
    UpdateTimer();
    for (auto kind : { FundFlow, IndexInfo, Scatter }) {
        auto& part = m_side[kind];
        // The two panels share one setting, and the scatter chart has its own.
        bool wasShown = kind == Scatter ? before.GetShowScatter() : before.GetShowIdxInfo();
        // A part that exists but is hidden is told as well, so that it has the right font when it
        // shows again.
        if (part && settings.m_font != before.m_font)
            part->OnFontChange();
        // A part that stays visible gets the new settings, one that has just become visible is
        // started, and one that has just been hidden is told so below.
        if (GetSide(kind))
            wasShown ? part->OnSettingsChanged() : part->Start();
        else if (part && wasShown)
            part->OnPaneActivate(false);
    }
    if (isNewMarket)
        ForEachSide([](SectorSidePart& part) { part.OnMarketChanged(); });
    if (isNewGroup)
        TellSourceChanged();
    // The layout comes after the looks and the dividers, which it depends on.
    LayoutParts();
    RefreshCellTabNames();
}

void CSectorPaneWnd::OnFontSizeCommand(UINT id)
{
    auto& settings = *GetSettings();
    if (settings.ChangeFontSize(id))
        Refresh();
}

void CSectorPaneWnd::OnToggleCommand(UINT id)
{
    auto* toggle = FindToggle(id);
    if (!toggle)
        return;
    // Flips between 0 and 1; any other stored number counts as on and becomes 0.
    auto& settings = *GetSettings();
    (settings.*toggle->set)(!(settings.*toggle->get)());
    m_table.ApplySettings();
    ForEachSide([](SectorSidePart& part) { part.OnSettingsChanged(); });
    LayoutParts();
    MarkDocModified(ContentChange);
}

void CSectorPaneWnd::OnUpdateToggle(CCmdUI* command)
{
    auto* toggle = FindToggle(command->m_nID);
    // Commands without a row in the table are disabled.
    command->Enable(toggle != nullptr);
    if (toggle)
        command->SetCheck((GetSettings()->*toggle->get)() != 0);
}

void CSectorPaneWnd::OnTabSelected()
{
    ShowKind(m_tabs.GetKind());
    MarkDocModified(ViewChange);
}

void CSectorPaneWnd::OnTabRotation()
{
    auto& settings = *GetSettings();
    settings.SetChartRotate(!settings.GetChartRotate());
    m_tabs.SetTabRotate(settings.GetChartRotate());
    UpdateTimer();
    MarkDocModified(ViewChange);
}

BOOL CSectorPaneWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // Notifications from the table's grid end here even if they aren't header clicks; those from
    // other grids go to the base class.
    if (auto* notify = AsGridNotify(wParam, lParam); notify && notify->grid == m_table.GetSafeHwnd()) {
        if (wParam == GridHeaderClicked)
            SortBy(notify->second);
        return TRUE;
    }
    return CPaneWnd::OnNotify(wParam, lParam, result);
}

// ---- Menus --------------------------------------------------------------------------------------------------------

void CSectorPaneWnd::OnContextMenu(CWnd*, CPoint onScreen)
{
    CMenu menus;
    // LoadMenu stands last, so the resource is loaded only if the menu can be shown. The submenu
    // belongs to menus, which therefore has to live until tracking ends.
    if (IsInitialized() && GetMainFrame() && !IsRotating() && menus.LoadMenu(PaneMenu))
        TrackContextMenu(*menus.GetSubMenu(0), onScreen);
}

void CSectorPaneWnd::ShowGroupMenu(int position, CPoint onScreen)
{
    ShowSymbolMenu(GetGroupSymbol(position), onScreen);
}

void CSectorPaneWnd::ShowSymbolMenu(const CString& symbol, CPoint onScreen)
{
    CStockKey key; // the pane's own may end meanwhile
    // Without a usable symbol the pane's general menu opens instead.
    if (symbol.IsEmpty() || !key.Setup(symbol) || !GetMainFrame())
        return OnContextMenu(this, onScreen);
    auto menu = MakeSymbolMenu(*this, key, CmdAddMenuSymbol);
    // Passing the symbol to the page can end this window, so the guard is asked before a member is
    // used again.
    WindowGuard alive(this);
    SyncSymbolToPage(&key, nullptr);
    if (!alive)
        return;
    // Kept for OnAddToList, which runs as a command and gets no symbol.
    m_menuSymbol = symbol;
    // TPM_RETURNCMD makes the chosen command the return value. It is 0 if the menu is dismissed,
    // and then nothing happens.
    if (auto command = TrackMenu(*menu, onScreen, TPM_RETURNCMD))
        OnMenuCommand(command, &key);
}

void CSectorPaneWnd::OnAddToList()
{
    AddToUserLists(*this, m_menuSymbol);
}

// ---- Keys ---------------------------------------------------------------------------------------------------------

bool CSectorPaneWnd::IsPaneHotKey(const MSG* message)
{
    return (message->message == WM_CHAR && message->wParam == VK_SPACE) || CPaneWnd::IsPaneHotKey(message);
}

BOOL CSectorPaneWnd::PreTranslateMessage(MSG* message)
{
    if (CPaneWnd::PreTranslateMessage(message))
        return TRUE;
    constexpr UINT Presses[] = { WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, WM_RBUTTONDOWN, WM_RBUTTONDBLCLK };
    if (IsInitialized() && std::ranges::count(Presses, message->message)) {
        // SideKindCount stands for no side part, so a press outside the side parts gives the keys
        // back to the table.
        m_focus = SideKindCount;
        for (auto kind : { FundFlow, IndexInfo, Scatter }) {
            auto* part = GetSide(kind);
            auto* pressed = part ? FromHandle(message->hwnd) : nullptr;
            if (pressed && (pressed == &part->GetWindow() || part->GetWindow().IsChild(pressed)))
                m_focus = kind;
        }
    }
    // The press is only noted here; FALSE lets it go on to the window that was hit.
    return FALSE;
}

void CSectorPaneWnd::OnKeyDown(UINT key, UINT, UINT)
{
    if (!IsInitialized())
        return;
    if (auto* part = m_focus == SideKindCount ? nullptr : GetSide(m_focus)) {
        part->GetWindow().SendMessage(WM_KEYDOWN, key);
    } else if (key == VK_SPACE || key == VK_BACK) {
        // Stepping back is done by adding count - 1, because a negative left side would make %
        // negative. With three tabs, backspace on kind 1 gives (0 + 2) % 3 + 1 = 3, and space on
        // kind 3 gives 1.
        int count = m_tabs.GetTabCount(), step = key == VK_SPACE ? 1 : count - 1;
        if (count > 0)
            ShowKind((GetSettings()->GetType() - 1 + step) % count + 1);
        MarkDocModified(ViewChange);
    } else if (WindowGuard alive(this); !m_table.HandleKey(key) && alive) {
        // Runs only if the table didn't use the key and the window still exists, since handling a
        // key can end the pane.
        Default();
    }
}

BOOL CSectorPaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    if (delta == 0 || !IsInitialized())
        return FALSE;
    // With the focus on the scatter chart the wheel scrolls the table. The size of delta doesn't
    // matter: each message moves one page.
    auto* part = m_focus == SideKindCount || m_focus == Scatter ? nullptr : GetSide(m_focus);
    if (part)
        part->GetWindow().SendMessage(WM_VSCROLL, delta > 0 ? SB_PAGEUP : SB_PAGEDOWN);
    else
        m_table.ScrollPages(delta > 0 ? -1 : 1);
    return TRUE;
}

// ---- Dividers -----------------------------------------------------------------------------------------------------

namespace {

// The lower one keeps its place.
std::optional<SectorPlaces::Divider> FindDivider(const SectorPlaces& places, CPoint point)
{
    for (auto divider : { SectorPlaces::LeftDivider, SectorPlaces::UpperDivider }) {
        // A divider that doesn't show is an empty rectangle, which contains no point, so it can't
        // be grabbed.
        if (places.dividers[divider].PtInRect(point))
            return divider;
    }
    return {};
}

}

BOOL CSectorPaneWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    // Over a child window the base class decides about the cursor.
    auto divider = window == this ? FindDivider(m_places, point) : std::nullopt;
    if (!divider)
        return CPaneWnd::OnSetCursor(window, hitTest, message);
    SetCursor(LoadCursor(*divider == SectorPlaces::LeftDivider ? IDC_SIZEWE : IDC_SIZENS));
    return TRUE;
}

void CSectorPaneWnd::OnLButtonDown(UINT, CPoint point)
{
    Default();
    m_dragged = FindDivider(m_places, point);
    // The capture keeps mouse moves coming here while the pointer is over a child or outside the
    // pane.
    if (m_dragged)
        SetCapture();
}

void CSectorPaneWnd::OnMouseMove(UINT, CPoint point)
{
    if (!m_dragged) {
        Default();
        return;
    }
    CRect client;
    GetClientRect(client);
    int top = m_places.fundFlow.top;
    // The width test keeps the clamp's lower bound below its upper one. In a pane 800 wide, a
    // pointer at 20 is held at 50 and gives 0.0625.
    if (*m_dragged == SectorPlaces::LeftDivider) {
        if (client.Width() > 2 * LeastPart)
            m_dividers.left = double(std::clamp<int>(point.x, LeastPart, client.right - LeastPart)) / client.Width();
    } else {
        auto& lower = m_places.dividers[SectorPlaces::LowerDivider];
        // The limit is the lower divider, or the pane's bottom if there is none. With a top of 20
        // and a bottom of 620 the divider stays between 70 and 570, and a pointer at 320 gives 300
        // / 600 = 0.5.
        int lowest = (lower.IsRectEmpty() ? client.bottom : lower.top) - LeastPart;
        if (lowest > top + LeastPart)
            m_dividers.upper = double(std::clamp<int>(point.y, top + LeastPart, lowest) - top) / (client.bottom - top);
    }
    LayoutParts();
}

void CSectorPaneWnd::OnLButtonUp(UINT, CPoint)
{
    if (!m_dragged) {
        Default();
        return;
    }
    ReleaseCapture();
    m_dragged.reset();
    // Stored once at the end, so the moves in between change only the layout and not the document.
    StoreDividers();
}

void CSectorPaneWnd::OnCancelMode()
{
    // Windows cancels modes when, for example, a dialog opens. The drag then ends where it stands,
    // as if the button had been released.
    if (m_dragged) {
        ReleaseCapture();
        m_dragged.reset();
        StoreDividers();
    }
    CPaneWnd::OnCancelMode();
}

void CSectorPaneWnd::StoreDividers()
{
    CRect client;
    GetClientRect(client);
    std::vector<int> pairs = { m_places.dividers[SectorPlaces::LeftDivider].CenterPoint().x, client.Width() };
    if (!m_places.fundFlow.IsRectEmpty()) {
        // The panels' heights leave out the divider between them, so half of it is added above and
        // all of it to the extent. Two panels of 298 give 300 of 600, which FromPairs reads as
        // 0.5.
        int upper = m_places.fundFlow.Height(), lower = m_places.indexInfo.Height();
        constexpr int Half = SectorPlaces::HalfDivider;
        pairs.insert(pairs.end(), { upper + Half, upper + lower + 2 * Half });
    }
    GetSettings()->SetSeparateRate({ pairs.begin(), pairs.end() });
    MarkDocModified(ViewChange);
}
