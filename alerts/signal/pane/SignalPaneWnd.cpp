/*
 * Shows the signals of the chosen alerts in a pane, either as a table with tabs or as a ticker.
 * The adapter posts a message when signals change, and OnSignalsChanged then lets the visible form
 * read them. LoadData hands the settings to the data and the controls, and Layout decides which
 * controls get room. Settings, tab and columns belong together: the tab picks the entry of
 * ColumnWidth and StartColumn, so the tabs must be up to date before columns are built. User
 * changes are written to the settings at once and the document is marked as modified.
 */
#include "alerts/signal/pane/SignalPaneWnd.h"

#include "alerts/signal/pane/settings/ModePS_Signal.h"
#include "alerts/signal/pane/SignalCells.h"
#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/SymbolCommands.h"
#include "pages/settings/ListHelpers.h"
#include "platform/win/adapt.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "ui/grid/GridLook.h"
#include "ui/table/StripControls.h"

namespace {

constexpr UINT WM_SIGNALS_CHANGED = WM_USER + 0x25d;

// CmdFast to CmdSlow is used as a range of three, so 9167 between them is taken too, as the middle
// speed.
enum SignalCommand : UINT {
    CmdFast = 9166,
    CmdSlow = 9168,
    CmdAutoWidth = 9174,
    TableId = 9180,
    TickerId = 9181,
    TabsId = 9182,
};

constexpr UINT PaneMenu = 9165;
constexpr UINT RotationTimer = 4;
constexpr int TabsHeight = 18;

}

// Only the call that finds the flag unset posts a message, so a burst of signals costs the pane
// one message instead of one for each. Posting also returns without waiting for the window.
void CSigalUIEventAdapter::Notify()
{
    if (!m_isPending.exchange(true))
        ::PostMessage(m_pane, WM_SIGNALS_CHANGED, 0, 0);
}

IMPLEMENT_DYNCREATE(CSignalPaneWnd, CHeldPaneWnd)

BEGIN_MESSAGE_MAP(CSignalPaneWnd, CHeldPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_KEYDOWN()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_MESSAGE(WM_SIGNALS_CHANGED, OnSignalsChanged)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_CONTROL(QOTCN_SELCHANGE, TabsId, OnTabSelected)
ON_CONTROL(QOTCN_ROTATE, TabsId, OnRotateButton)
ON_COMMAND_RANGE(CmdSignalColumnsLeft, CmdSignalColumnsRight, OnShiftColumns)
ON_COMMAND(CmdNewestSignal, OnNewest)
ON_COMMAND(CmdAutoWidth, OnAutoWidth)
ON_UPDATE_COMMAND_UI(CmdAutoWidth, OnUpdateAutoWidth)
ON_COMMAND_RANGE(CmdFast, CmdSlow, OnSpeed)
ON_UPDATE_COMMAND_UI_RANGE(CmdFast, CmdSlow, OnUpdateSpeed)
ON_UPDATE_COMMAND_UI(CmdShowTitle, OnUpdateShowTitle)
ON_COMMAND(CmdAddMenuSymbol, OnAddSymbol)
END_MESSAGE_MAP()

// ---- Settings ---------------------------------------------------------------------------------------------------

CSignalModeData* CSignalPaneWnd::GetSettings() const
{
    // Gives null when the pane has no such settings; the cast keeps the null, and callers have to
    // test for it.
    return static_cast<CSignalModeData*>(GetModeData(ModeSignal));
}

std::unique_ptr<CModePropertySheet> CSignalPaneWnd::CreateSettingsSheet()
{
    return std::make_unique<CModePS_Signal>(this);
}

bool CSignalPaneWnd::CanEditSettings(bool hasModeData)
{
    return hasModeData && GetSettings() && GetSettings()->ShowDB;
}

bool CSignalPaneWnd::IsTable() const
{
    auto* settings = GetSettings();
    return settings && settings->Type == SignalLook::Table;
}

// Needs settings. No selection counts as tab 0, and a selection beyond the last tab is cut back,
// as when the settings have lost an alert but the control isn't filled again yet: selection 3 with
// three tabs gives 2.
std::size_t CSignalPaneWnd::GetTab() const
{
    auto tab = static_cast<std::size_t>(std::max(m_tabs.GetCurSel(), 0));
    return std::min(tab, GetSettings()->GetTabCount() - 1);
}

// The number of alerts is tested as well, because a single alert has one tab only and that one
// isn't a combination.
bool CSignalPaneWnd::IsCombinedTab() const
{
    return GetSettings() && GetSettings()->AlertID.size() > 1 && GetTab() == CSignalUIDataManager::AllAlerts;
}

// Colors are looked up once per alert and kept until LoadData finds other settings and clears the
// map.
int CSignalPaneWnd::GetColorOfAlert(const CString& alertId)
{
    auto found = m_alertColors.find(alertId);
    return found != m_alertColors.end() ? found->second
                                        : m_alertColors.emplace(alertId, GetAlertColor(alertId)).first->second;
}

// ---- Life -------------------------------------------------------------------------------------------------------

int CSignalPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CHeldPaneWnd::OnCreate(create) == -1 || !CreateControls())
        return -1;
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    // The adapter posts to this window, so it can be made only once the handle exists.
    m_adapter = std::make_shared<CSigalUIEventAdapter>(m_hWnd);
    m_data.SetSignalUI(m_adapter);
    ApplyColors();
    return 0;
}

bool CSignalPaneWnd::CreateControls()
{
    if (!m_grid.Create(TableId) || !m_marquee.Create(this, TickerId)
        || !m_tabs.Create(WS_CHILD | WS_CLIPSIBLINGS, CRect(), this, TabsId) || !m_sideStrip.Create(*this))
        return false;
    // The ticker starts suspended; Layout lets it run when it is the visible form.
    m_marquee.Suspend(true);
    m_marquee.SetScrollState(true);
    return true;
}

void CSignalPaneWnd::OnDestroy()
{
    // Comes while the child windows still exist, as Windows destroys them after this message.
    m_data.Shutdown();
    CHeldPaneWnd::OnDestroy();
}

// Needs settings. The data are filled again only if the alerts or filters differ from the last
// ones loaded; the font, speed, columns and places are applied on each call.
void CSignalPaneWnd::LoadData()
{
    auto& settings = *GetSettings();
    settings.UpdateTabs();
    const SignalSettings& wanted = settings;
    // Compares the SignalSettings part alone, so a change of speed or columns keeps the signals
    // and the scroll position. An empty m_loaded differs from any settings, which is how other
    // methods force a reload.
    if (m_loaded != wanted) {
        m_loaded = wanted;
        m_alertColors.clear();
        m_data.SetModeData(wanted);
        // The tabs are filled before GetTab is asked, since it reads the selection of the control.
        m_tabs.FillTabs(settings.GetTabCount());
        m_data.SelectTab(static_cast<int>(GetTab()));
        m_marquee.ResetItems();
        m_grid.ScrollTo(0);
    }
    m_data.SetActive(true);
    if (auto* font = settings.GetFontRef(FontText))
        m_tabs.SetTabFont(font->GetFont(), FALSE);
    m_marquee.SetStoredSpeed(settings.Speed);
    m_marquee.RemeasureAndRedraw();
    // Layout measures the columns, so they have to be built before it.
    m_grid.BuildColumns();
    StartRotation();
    Layout();
    // An empty list is passed on when the pane isn't limited to a watch list.
    PassShownListOn(ModeSignal, settings.SymbolList ? settings.WatchListID : CListID());
}

// The counterpart of LoadData, which activates the data again, restarts the timer through
// StartRotation and the ticker through Layout.
void CSignalPaneWnd::ReleaseData()
{
    m_data.SetActive(false);
    m_marquee.Suspend(true);
    KillTimer(RotationTimer);
}

void CSignalPaneWnd::OnExchangeChanged(int exchange)
{
    // The settings are the same as before, so without this the next LoadData would see no reason
    // to pass them on again.
    m_loaded.reset();
    CHeldPaneWnd::OnExchangeChanged(exchange);
}

LRESULT CSignalPaneWnd::OnSignalsChanged(WPARAM, LPARAM)
{
    // Done before the test for a hidden pane, so that the message counts as read there too.
    m_adapter->OnRead();
    m_data.SetNewData(false);
    if (!IsInitialized() || !m_isShown)
        return 0;
    if (!IsTable()) {
        m_marquee.ReadNewSignals();
        return 0;
    }
    m_grid.ReadNewSignals();
    // New rows can bring the scroll bar in, which narrows the table.
    Layout();
    return 0;
}

void CSignalPaneWnd::OnOptionChanged(int isLive)
{
    // The ticker runs only if all three hold: the display is live, the ticker is the chosen form
    // and the pane is shown.
    m_marquee.Suspend(!isLive || IsTable() || !m_isShown);
}

void CSignalPaneWnd::OnSplitterTracking(bool isTracking)
{
    m_marquee.SetHold(isTracking);
    CHeldPaneWnd::OnSplitterTracking(isTracking);
}

LRESULT CSignalPaneWnd::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    auto* settings = GetSettings();
    if (!settings || !settings->SymbolList || !ChangesLists(settings->WatchListID.GetType(), kind, payload)
        || (kind != QOS_Command && m_data.HasPresentSymbols())) // they are asked for again and again
        return 0;
    // Makes LoadData hand the settings over although they haven't changed. A hidden pane just
    // forgets them and is filled at its next LoadData.
    m_loaded.reset();
    if (IsInitialized() && m_isShown)
        LoadData();
    return 0;
}

// ---- Tabs -------------------------------------------------------------------------------------------------------

void CSignalPaneWnd::OnTabSelected()
{
    if (!GetSettings())
        return;
    // The data change tabs first, then the columns are built from the widths of the new tab, and
    // Layout measures the result.
    m_data.SelectTab(static_cast<int>(GetTab()));
    m_grid.ScrollTo(0);
    m_grid.BuildColumns();
    Layout();
}

void CSignalPaneWnd::StartRotation()
{
    auto& settings = *GetSettings();
    m_tabs.SetTabRotate(settings.Rotate);
    // A cycle of 3 seconds sets the timer to 3000. Setting a timer that already runs replaces it,
    // so each call begins a full period.
    if (settings.Rotate && IsTable())
        SetTimer(RotationTimer, static_cast<UINT>(settings.CycleTime) * 1000, nullptr);
    else
        KillTimer(RotationTimer);
}

void CSignalPaneWnd::OnRotateButton()
{
    auto* settings = GetSettings();
    if (!settings)
        return;
    settings->Rotate = !settings->Rotate;
    StartRotation();
    MarkDocModified(ContentChange);
}

// From alert to alert; all of them together have no turn.
void CSignalPaneWnd::OnTimer(UINT_PTR id)
{
    // The main window is disabled while a modal dialog is open. A turn missed for this reason
    // isn't made up; the timer goes on and the next tick tries again.
    auto isBusy = IsBusy() || !GetMainFrame() || !GetMainFrame()->GetWnd()->IsWindowEnabled();
    if (id != RotationTimer || !GetSettings() || !m_isShown || isBusy)
        return;
    m_tabs.SelectNext(1, 1);
}

bool CSignalPaneWnd::IsPaneHotKey(const MSG* message)
{
    return message->message == WM_CHAR && (message->wParam == VK_BACK || message->wParam == VK_SPACE);
}

void CSignalPaneWnd::OnKeyDown(UINT key, UINT, UINT)
{
    constexpr std::pair<UINT, UINT> Scrolling[] = { { VK_UP, SB_LINEUP }, { VK_DOWN, SB_LINEDOWN },
        { VK_PRIOR, SB_PAGEUP }, { VK_NEXT, SB_PAGEDOWN }, { VK_HOME, SB_TOP }, { VK_END, SB_BOTTOM } };
    // Backspace goes one tab back, space one tab on. Neither is in the scrolling list, so the
    // search below finds nothing for them.
    if (key == VK_BACK || key == VK_SPACE)
        m_tabs.SelectNext(key == VK_BACK ? -1 : 1);
    auto* found = std::ranges::find(Scrolling, key, &std::pair<UINT, UINT>::first);
    if (found != std::end(Scrolling))
        ScrollTable(found->second, 0);
    Default();
}

// ---- Places -----------------------------------------------------------------------------------------------------

int CSignalPaneWnd::GetTitleHeight() const
{
    // Only a table of a single alert has a title, one and a half times as high as the font: 20
    // gives 30. IsTable is false without settings, which keeps the calls after it from a null
    // pointer.
    auto* font = IsTable() && !IsCombinedTab() ? GetSettings()->GetLargerFontRef(FontText) : nullptr;
    return font ? font->GetHeight() * 3 / 2 : 0;
}

// Works from the outside in: tabs at the bottom, title at the top, then the strip at the right,
// and the table gets the rest. Each step uses the sizes left by the one before.
void CSignalPaneWnd::Layout()
{
    CRect client;
    GetClientRect(client);
    if (!GetSettings() || client.IsRectEmpty())
        return;
    if (GetSettings()->FitFontToTable(client.Size()))
        m_grid.BuildColumns();
    Invalidate();
    m_marquee.Suspend(IsTable() || !m_isShown);
    // The form that isn't in use gets an empty rectangle.
    PlaceControl(m_marquee, IsTable() ? CRect() : client);
    auto isCompact = IsMainFrameDispMode2(this);
    auto hasTabs = IsTable() && GetSettings()->ShowTab && m_tabs.GetTabCount() > 1 && !isCompact;
    auto tabs = hasTabs ? CRect(0, client.bottom - TabsHeight, client.right, client.bottom) : CRect();
    PlaceControl(m_tabs, tabs);
    if (!IsTable()) {
        PlaceControl(m_grid, {});
        return m_sideStrip.Place({}, 0, {});
    }
    CRect table(0, GetTitleHeight(), client.right, client.bottom - tabs.Height());
    // In a very low pane the height can be negative: 40 high with a title of 30 and tabs of 18
    // leaves -8, which is raised to 1 for the count of rows.
    auto hasScrollBar = m_data.GetShownCount() > m_grid.GetVisibleRowCount(std::max(table.Height(), 1));
    // The scroll bar is decided first because it takes width away, and that alone can make the
    // arrows necessary.
    auto hasArrows = m_grid.NeedsColumnShift(table.Width() - (hasScrollBar ? SignalSideStrip::Width : 0));
    // Arrows and scroll bar share one strip, so its width is taken off once even if both are
    // needed.
    if ((hasScrollBar || hasArrows) && !isCompact)
        table.right -= SignalSideStrip::Width;
    PlaceControl(m_grid, table);
    // When all columns fit, the grid goes back to the first shown one. The stored StartColumn is
    // left alone.
    if (!hasArrows && m_grid.GetFirstScrollColumn() != GetSettings()->GetFirstColumn()) {
        m_grid.SetLayoutMode(GridFromLeft);
        m_grid.SetFirstScrollColumn(GetSettings()->GetFirstColumn());
    }
    m_grid.Layout();
    // If the table wasn't narrowed, this lies outside the client area, and both parts are switched
    // off.
    CRect strip(table.right, table.top, table.right + SignalSideStrip::Width, table.bottom);
    m_sideStrip.Place(strip, m_grid.GetHeaderHeight(),
        { .arrows = hasArrows && !isCompact, .scrollBar = hasScrollBar && !isCompact });
    UpdateSideStrip();
}

void CSignalPaneWnd::UpdateSideStrip()
{
    m_sideStrip.ShowRows(m_grid, m_data.GetShownCount());
    m_sideStrip.ShowColumns(m_grid, GetSettings()->GetFirstColumn());
}

void CSignalPaneWnd::OnSize(UINT type, int width, int height)
{
    if (type != SIZE_MINIMIZED && width > 0 && height > 0 && IsInitialized())
        Layout();
}

// ---- Scrolling and columns --------------------------------------------------------------------------------------

void CSignalPaneWnd::ScrollTable(UINT code, int position)
{
    if (!IsTable())
        return;
    m_grid.Scroll(code, position);
    UpdateSideStrip();
}

void CSignalPaneWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    ScrollTable(code, static_cast<int>(position));
}

BOOL CSignalPaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // The size of the movement doesn't matter: a delta of 120 and one of 240 both scroll one page
    // up.
    if (delta != 0)
        ScrollTable(delta < 0 ? SB_PAGEDOWN : SB_PAGEUP, 0);
    return TRUE;
}

void CSignalPaneWnd::OnNewest()
{
    ScrollTable(SB_TOP, 0);
}

// Needs settings, and a StartColumn with an entry for the current tab.
void CSignalPaneWnd::StoreFirstColumn()
{
    GetSettings()->StartColumn[GetTab()] = m_grid.GetFirstScrollColumn();
    UpdateSideStrip();
    MarkDocModified(ViewChange);
}

void CSignalPaneWnd::OnShiftColumns(UINT command)
{
    auto* settings = GetSettings();
    if (!settings)
        return;
    if (command == CmdSignalColumnsRight) {
        m_grid.SetLayoutMode(GridFromRight);
        m_grid.ScrollColumns(GridPageRight);
        return StoreFirstColumn();
    }
    m_grid.SetLayoutMode(GridFromLeft);
    // Steps at least once and goes on while it lands on a column that isn't shown: with positions
    // 2 and 5 shown, landing on 4 isn't the end. The first shown column stops the loop at the
    // latest.
    do
        m_grid.ScrollColumns(GridColumnLeft);
    while (m_grid.GetFirstScrollColumn() > settings->GetFirstColumn()
        && !m_grid.IsColumnShown(m_grid.GetFirstScrollColumn()));
    StoreFirstColumn();
}

BOOL CSignalPaneWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* notify = AsGridNotify(wParam, lParam);
    auto* settings = GetSettings();
    if (!notify || !settings)
        return CHeldPaneWnd::OnNotify(wParam, lParam, result);
    *result = 0;
    if (wParam == GridResizing)
        m_grid.SetResizeActive(notify->second != 0);
    if (wParam != GridColumnResized && wParam != GridBorderDoubleClicked)
        return TRUE;
    // For a resize, first is the new width and second the column; a double click on the border
    // uses the column alone.
    if (wParam == GridColumnResized)
        m_grid.SetColumnWidth(notify->second, static_cast<int>(notify->first), true);
    else
        m_grid.FitColumn(notify->second);
    m_grid.SetLayoutMode(GridFromLeft);
    // The widths of the whole table are stored, not just the changed one, as Normalize accepts
    // only complete lists.
    settings->ColumnWidth[GetTab()] = m_grid.GetWidths();
    MarkDocModified(ContentChange);
    Layout();
    return TRUE;
}

void CSignalPaneWnd::OnAutoWidth()
{
    auto* settings = GetSettings();
    if (!settings)
        return;
    // An empty list means as wide as needed, so it has to be cleared before the columns are built.
    settings->ColumnWidth[GetTab()].clear();
    m_grid.BuildColumns();
    Layout();
    MarkDocModified(ContentChange);
}

void CSignalPaneWnd::OnUpdateAutoWidth(CCmdUI* command)
{
    command->Enable(IsTable());
}

void CSignalPaneWnd::Refresh()
{
    auto* settings = GetSettings();
    if (!settings || !IsInitialized())
        return;
    // This also takes the first scrolled column of each tab back to the start.
    settings->ResetColumns(settings->GetTabCount()); // another font needs other widths
    if (m_isShown)
        LoadData();
    CHeldPaneWnd::Refresh();
}

// ---- Painting ---------------------------------------------------------------------------------------------------

void CSignalPaneWnd::Draw(CDC* dc)
{
    constexpr int TitleMargin = 2;
    auto* colors = DrawGround(*dc);
    if (!colors)
        return;
    auto* settings = GetSettings();
    auto* font = settings ? settings->GetLargerFontRef(FontText) : nullptr;
    auto height = settings ? GetTitleHeight() : 0;
    if (!font || height == 0 || settings->AlertID.empty())
        return;
    // A single alert sits on tab 0, but titles of alerts are asked for from 1 on, hence the lower
    // bound.
    auto title = m_data.GetTabTitle(std::max(static_cast<int>(GetTab()), 1));
    CRect client;
    GetClientRect(client);
    DrawGridLabel(dc, font->GetFont(), colors->GetColor(ColorPlain), title, { TitleMargin, 0, client.right, height });
}

void CSignalPaneWnd::Paint(CDC* dc, int)
{
    Print(dc, PRF_CLIENT | PRF_CHILDREN);
}

void CSignalPaneWnd::ApplyColors()
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    m_sideStrip.ApplyColors(colors->GetStyleColumn());
    m_tabs.SetBKColor(colors->GetStyleColumn(), colors->GetColor(ColorPaneBack));
}

LRESULT CSignalPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    ApplyColors();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

// ---- Menus ------------------------------------------------------------------------------------------------------

UINT CSignalPaneWnd::GetMenuId() const
{
    return PaneMenu;
}

// Remembers whether the ticker was held already, so that the end of a menu doesn't release a hold
// set by someone else. Calls have to come in pairs: a second hold in a row would overwrite the
// remembered state.
void CSignalPaneWnd::HoldView(bool isHeld)
{
    if (isHeld)
        m_wasHeld = m_marquee.SetHold(true);
    else
        m_marquee.SetHold(m_wasHeld);
}

void CSignalPaneWnd::ShowSignalSymbolMenu(const CString& symbol, CPoint screen)
{
    CStockKey key;
    // Kept in a member because OnAddSymbol needs the symbol when the command arrives. A symbol
    // without a key or menu leads to the menu of the pane instead.
    m_menuSymbol = symbol;
    auto menu = key.Setup(m_menuSymbol) ? GetSymbolMenu(&key) : nullptr;
    if (!menu || !GetMainFrame())
        return ShowPaneMenu(screen);
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, CmdAddMenuSymbol, GetString(texts::AddToList));
    if (OffersCompanionCharts(key))
        AppendUSChartMenu(menu.get());
    TrackSymbolMenu(*menu, key, screen);
}

void CSignalPaneWnd::OnAddSymbol()
{
    if (GetSettings())
        AddToUserLists(*this, m_menuSymbol, GetSettings()->WatchListID.GetID());
}

void CSignalPaneWnd::OnSpeed(UINT command)
{
    // The commands count up from CmdFast, so 9166 gives 1 and 9168 gives 3, the range that
    // Normalize allows.
    auto speed = static_cast<int>(command - CmdFast) + 1;
    auto* settings = GetSettings();
    // Stores the new speed and compares the old one in one step; choosing the present speed again
    // doesn't mark the document.
    if (!settings || std::exchange(settings->Speed, speed) == speed)
        return;
    m_marquee.SetStoredSpeed(speed);
    MarkDocModified(ContentChange);
}

void CSignalPaneWnd::OnUpdateSpeed(CCmdUI* command)
{
    auto isTicker = GetSettings() && !IsTable();
    command->Enable(isTicker);
    command->SetCheck(isTicker && GetSettings()->Speed == static_cast<int>(command->m_nID - CmdFast) + 1);
}

void CSignalPaneWnd::OnUpdateShowTitle(CCmdUI* command)
{
    command->Enable(FALSE);
}

// ---- The other panes --------------------------------------------------------------------------------------------

void CSignalPaneWnd::FollowSymbol(const CString& symbol, bool opens)
{
    constexpr int SymbolPageItem = 51;
    CString copy = symbol; // the signal may end meanwhile
    if (opens)
        OpenUrlItem(SymbolPageItem, copy);
    else
        BroadcastSymbol(copy, false, true);
}

LRESULT CSignalPaneWnd::OnListChanged(WPARAM list, LPARAM)
{
    auto* settings = GetSettings();
    auto* offered = reinterpret_cast<const CListID*>(list);
    // The list is taken over only if the pane is limited to a watch list. Special lists are passed
    // over, and the list already in use would only mark the document for nothing.
    if (!settings || !offered || !settings->SymbolList || offered->GetType() == ListSpecial
        || settings->WatchListID == *offered)
        return 0;
    // Copies the list into the settings, so the sender's pointer isn't needed after the message.
    settings->SetListID(*offered);
    LoadListIDSymbols(settings->WatchListID);
    SetPassedList(settings->WatchListID);
    MarkDocModified(ViewChange);
    if (IsInitialized() && m_isShown)
        LoadData();
    return 0;
}
