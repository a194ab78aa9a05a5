/*
 * Runs the monitor pane: it picks a view for the settings, feeds it with symbols and trades, and
 * passes input on to it. LoadData is the centre; it tears down the symbols, view and subscription
 * and builds them again in a fixed order. Events that make the content stale go through
 * ReloadWhenShown, which puts the work off while the pane is hidden, and Activate catches up.
 * Input for the grid of alerts is handed to the alert panel, which borrows the view and must be
 * detached before the view ends. The settings object is shared with the views, so it is read
 * afresh instead of being cached.
 */
#include "alerts/monitor/RIRPaneWnd.h"

#include "alerts/monitor/alertgrid/AlertGrid.h"
#include "alerts/monitor/RIRModeData.h"
#include "alerts/monitor/settings/ModePS_TS.h"
#include "alerts/monitor/trades/MarqueeMatch.h"
#include "alerts/monitor/trades/RIRMatchGrids.h"
#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeMessages.h"
#include "libs/quotes/RwProxy.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/SymbolCommands.h"
#include "pages/settings/ListHelpers.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"

namespace {

// The handlers compute with the distance from the first command of a range, so the ids of a range
// must stay consecutive: 9005 - 9003 + 1 means three tables.
enum MonitorCommand : UINT {
    CmdOneTable = 9003,
    CmdFiveTables = 9007,
    CmdFast = 9008,
    CmdSlow = 9010,
    CmdAddShownSymbols = 9294,
};

// The two positions count from 0 within the pane menu. An entry inserted ahead of them in the menu
// resource shifts them.
constexpr UINT PaneMenu = 9001, TablesPosition = 1, SpeedPosition = 2;
// The speed commands take their level as a multiple of this step, starting from 0, so the levels
// must be evenly spaced.
constexpr int RIRSpeedStep = CMarqueeData::Medium - CMarqueeData::Fast;

UINT GreyedUnless(bool isEnabled)
{
    return isEnabled ? MF_ENABLED : MF_GRAYED;
}

}

IMPLEMENT_DYNCREATE(RIRPaneWnd, CHeldPaneWnd)

BEGIN_MESSAGE_MAP(RIRPaneWnd, CHeldPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_SETCURSOR()
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_ALERTS_RESET, OnAlertsReset)
ON_COMMAND_RANGE(CmdOneTable, CmdFiveTables, OnTableCount)
ON_UPDATE_COMMAND_UI_RANGE(CmdOneTable, CmdFiveTables, OnUpdateTableCount)
ON_COMMAND_RANGE(CmdFast, CmdSlow, OnSpeed)
ON_UPDATE_COMMAND_UI_RANGE(CmdFast, CmdSlow, OnUpdateSpeed)
ON_UPDATE_COMMAND_UI(CmdShowTitle, OnUpdateShowTitle)
ON_COMMAND(CmdAddMenuSymbol, OnAddSymbol)
ON_COMMAND(CmdAddShownSymbols, OnAddShownSymbols)
ON_COMMAND_RANGE(ID_COLUMNS_LEFT, ID_COLUMNS_RIGHT, OnShiftColumns)
ON_COMMAND_RANGE(AlertsByTime, AlertsBySymbol, OnOrder)
ON_CONTROL(1, AlertTabStrip, OnTabChange)
END_MESSAGE_MAP()

RIRPaneWnd::RIRPaneWnd() = default;
RIRPaneWnd::~RIRPaneWnd() = default;

// ---- Settings

RIRModeData* RIRPaneWnd::GetSettings() const
{
    // The cast is unchecked and rests on ModeMonitor standing for an RIRModeData, whose
    // constructor sets that mode.
    return static_cast<RIRModeData*>(GetModeData(ModeMonitor));
}

std::unique_ptr<CModePropertySheet> RIRPaneWnd::CreateSettingsSheet()
{
    auto sheet = std::make_unique<CModePS_TS>(this);
    // CopyFrom leaves this flag out, so it is handed over by itself; otherwise the sheet could
    // work with the initial true for an account without trades.
    sheet->GetWorkingCopy().m_canShowTrades = GetSettings()->m_canShowTrades;
    return sheet;
}

int RIRPaneWnd::GetShowTitle() const
{
    return GetSettings()->ShowTitle;
}

void RIRPaneWnd::SetShowTitle(int isShown)
{
    GetSettings()->ShowTitle = isShown;
}

void RIRPaneWnd::MarkChanged()
{
    MarkDocModified(ContentChange);
}

int RIRPaneWnd::GetColumnParam(int column) const
{
    // INT_MIN marks a missing column because small negative numbers such as -1 are real column
    // codes.
    return column >= 0 && column < std::ssize(m_columns) ? m_columns[column].code : INT_MIN;
}

int RIRPaneWnd::GetColumnField(int column) const
{
    return column >= 0 && column < std::ssize(m_columns) ? m_columns[column].field : INT_MIN;
}

CString RIRPaneWnd::GetListName() const
{
    CString name;
    auto* list = GetSettings()->GetListID(TRUE);
    GetListDisplayName(list->GetType(), list->GetID(), name);
    return name;
}

CString RIRPaneWnd::GetDefaultTitle(bool)
{
    auto* settings = GetSettings();
    if (!settings)
        return GetModeName();
    if (settings->ShowsAlerts())
        return GetModeName() + "-" + GetString(texts::AlertRecords);
    auto name = GetListName();
    return name.IsEmpty() ? GetModeName() : name + " " + GetModeName() + "-" + GetString(texts::TradeTicker);
}

// ---- Its view

int RIRPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    DealMgr()->GetForms().Add(m_hWnd);
    // The panel is created only after the base class has succeeded; -1 from either makes the
    // creation of the window fail.
    return CHeldPaneWnd::OnCreate(create) == -1 || !m_alertPanel.Create() ? -1 : 0;
}

void RIRPaneWnd::OnDestroy()
{
    // Done while the window still exists, so that the subscription and the view end before it
    // does.
    ReleaseData();
    DealMgr()->GetForms().Remove(m_hWnd);
    CHeldPaneWnd::OnDestroy();
}

// Only accounts for overseas markets have the tape.
bool RIRPaneWnd::CanShowTrades() const
{
    return DealMgr()->GetAccountSupportTrade(DealMgr()->GetActServiceTSID()) & GX_SUPPORT_OVERSEAS;
}

std::unique_ptr<IWVRTMonitortUI> RIRPaneWnd::CreateView() const
{
    // ShowsAlerts is also true for an account without trades, whatever UIType says, so
    // m_canShowTrades must be up to date before this is called.
    if (GetSettings()->ShowsAlerts())
        return std::make_unique<CAlertGrid>();
    if (GetSettings()->Type == MonitorTables)
        return std::make_unique<RIRMatchGrids>();
    return std::make_unique<CMarqueeMatch>();
}

void RIRPaneWnd::SetColumns(std::vector<MonitorColumn> columns)
{
    // Widths are kept by position, but a column is known by its code. When codes 2,3,4 with widths
    // 50,60,70 become 4,2,6, the widths become 70,50,0, where 0 has the new column measured. Both
    // arrays hold MostColumns entries, so there may not be more columns than that.
    auto& widths = GetSettings()->ColumnWidth;
    widths.resize(RIRModeData::MostColumns);
    auto before = std::exchange(m_columns, std::move(columns));
    if (before.empty())
        return; // the stored widths are those of these columns
    auto old = std::exchange(widths, std::vector<UINT>(RIRModeData::MostColumns));
    for (std::size_t column = 0; column < m_columns.size(); ++column) {
        auto place = std::ranges::find(before, m_columns[column].code, &MonitorColumn::code) - before.begin();
        widths[column] = place < std::ssize(before) ? old[place] : 0;
    }
}

void RIRPaneWnd::LoadData()
{
    auto& settings = *GetSettings();
    // Taken out before ReleaseData destroys the view that holds them.
    auto trades = m_view ? m_view->TakeTrades() : std::vector<MatchGridItem>();
    ReleaseData();
    // Set before the columns, the symbols and the view are chosen, since these depend on it
    // through ShowsAlerts.
    settings.m_canShowTrades = CanShowTrades();
    SetColumns(GetMonitorColumns(settings));
    LoadSymbols();
    // A view that needs a list is not built without one, but the panes that follow still learn
    // which list is set.
    if (!m_symbols && settings.NeedsSymbolList())
        return PassShownListOn(ModeQuote, settings.ListID);
    FitFont();
    m_view = CreateView();
    if (m_view && !m_view->Create(*this))
        m_view.reset();
    // The cast gives null for a view that is no IAlertView, which leaves the panel without one.
    m_alertPanel.SetView(dynamic_cast<IAlertView*>(m_view.get()));
    if (auto* colors = GetColorSetOf(this))
        m_alertPanel.ApplyColors(colors->GetStyleColumn());
    RecalcLayout();
    // The view is created and laid out by now, and so can take the old trades before new ones are
    // subscribed to.
    KeepTrades(std::move(trades));
    Subscribe(true);
    PassShownListOn(ModeQuote, settings.ListID);
}

// Trades come once. A new view begins with those of before that are its list's.
void RIRPaneWnd::KeepTrades(std::vector<MatchGridItem> trades)
{
    // FindSymbol wants a place for the index; only its result counts here. Without a symbol list
    // each trade is dropped, as when the pane changes to unfiltered alerts.
    int index = 0;
    std::erase_if(trades, [&](auto& item) { return !m_symbols || !m_symbols->FindSymbol(item.symbol, index); });
    if (m_view && !trades.empty())
        m_view->ShowTrades(trades);
}

void RIRPaneWnd::ReleaseData()
{
    // The order matters: first no more trades are asked for, then the panel lets go of its plain
    // pointer, then the view ends, and last the symbols that it reads. Calling this again on an
    // empty pane is fine, and OnExchangeChanged followed by LoadData does so.
    Subscribe(false);
    m_alertPanel.SetView(nullptr);
    m_view.reset();
    m_symbols.reset();
}

void RIRPaneWnd::LoadSymbols()
{
    auto& settings = *GetSettings();
    // Unfiltered alerts need no list. m_symbols then stays null, which the rest of the class reads
    // as "not limited".
    bool isLimited = settings.NeedsSymbolList() && GetSymbolHub();
    if (auto list = isLimited ? GetSymbolHub()->CreateStockList(settings.GetListID(TRUE)) : nullptr)
        m_symbols = std::make_unique<CSharedSymbolList>(std::move(list));
    LoadListIDSymbols(settings.ListID);
}

void RIRPaneWnd::Subscribe(bool isOn)
{
    // The text is kept so that exactly what was added is removed, even if the list has changed
    // since. The exchange empties it, so a second call does not remove it twice. Calling with true
    // while subscribed replaces the old subscription.
    if (!m_subscribedSymbols.IsEmpty())
        RwRemoveAlertTS(std::exchange(m_subscribedSymbols, {}));
    if (!isOn || !m_symbols || GetSettings()->ShowsAlerts())
        return;
    m_subscribedSymbols = m_symbols->GetSymbolsText();
    RwAddAlertTS(m_subscribedSymbols);
}

void RIRPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    // Before initialization the exchange is not reached, so m_isShown keeps its value. Afterwards
    // a call that repeats the present state ends here.
    if (!IsInitialized() || std::exchange(m_isShown, isShown) == isShown)
        return;
    // LoadData builds a new view and subscribes itself, so the steps below are needed only when
    // nothing was put off.
    if (isShown && std::exchange(m_isDataPending, false))
        return LoadData();
    if (m_view)
        m_view->SetShown(isShown);
    Subscribe(isShown);
}

void RIRPaneWnd::ReloadWhenShown()
{
    // Several changes while hidden lead to a single load when the pane is shown again. Until then
    // the old view stays, unless the caller has released it.
    m_isDataPending = !m_isShown;
    if (m_isShown)
        LoadData();
}

void RIRPaneWnd::Refresh()
{
    if (m_view)
        m_view->ApplyFieldSettings();
    RecalcLayout();
    CHeldPaneWnd::Refresh();
}

// ---- Places and painting

CRect RIRPaneWnd::GetTitleRect() const
{
    CRect title;
    GetClientRect(title);
    auto& settings = *GetSettings();
    auto* font = settings.GetLargerFontRef(FontText);
    // The ticker has no title, even with ShowTitle set. The height is that of the font plus 4, so
    // 16 gives 20; a bottom of 0 makes the rectangle empty, which Draw takes as no title.
    auto hasTitle = settings.ShowTitle && (settings.ShowsAlerts() || settings.Type == MonitorTables);
    title.bottom = hasTitle && font ? font->GetHeight() + 4 : 0;
    return title;
}

bool RIRPaneWnd::FitFont()
{
    CRect client;
    GetClientRect(client);
    // An empty client area has no size to fit a font to, so the font is left alone and false is
    // returned.
    return !client.IsRectEmpty() && GetSettings()->FitFontToTable(client.Size());
}

void RIRPaneWnd::RecalcLayout()
{
    CRect client;
    GetClientRect(client);
    if (!m_view || client.IsRectEmpty())
        return;
    // The font depends on the size of the window. If it changes, the view must take it over before
    // its places are computed from it.
    if (FitFont())
        m_view->ApplyFieldSettings();
    m_view->Layout(client, GetTitleRect());
    m_alertPanel.Layout(client, GetTitleRect());
    Invalidate();
}

void RIRPaneWnd::ResetRowScroll()
{
    m_alertPanel.ResetRows();
    RecalcLayout();
}

void RIRPaneWnd::OnSize(UINT, int, int)
{
    RecalcLayout();
}

void RIRPaneWnd::Draw(CDC* dc)
{
    auto* colors = DrawGround(*dc);
    if (!colors)
        return;
    // Drawing may happen while there are no settings, and GetTitleRect would dereference them.
    auto* font = GetSettings() ? GetSettings()->GetLargerFontRef(FontText) : nullptr;
    auto title = GetSettings() ? GetTitleRect() : CRect();
    if (!m_view || !font || title.IsRectEmpty())
        return;
    title.left += 2;
    m_view->DrawTitle(*dc, title, *font);
    m_alertPanel.DrawLink(*dc);
}

void RIRPaneWnd::Paint(CDC* dc, int)
{
    // The grids may be child windows, so the pane prints itself with its children instead of
    // calling Draw alone.
    Print(dc, PRF_CLIENT | PRF_CHILDREN);
}

LRESULT RIRPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    if (auto* colors = GetColorSetOf(this))
        m_alertPanel.ApplyColors(colors->GetStyleColumn());
    if (m_view)
        m_view->OnColorChange();
    Invalidate();
    return 0;
}

// ---- Menus

UINT RIRPaneWnd::GetMenuId() const
{
    return PaneMenu;
}

void RIRPaneWnd::ExtendMenu(CMenu& menu)
{
    auto& settings = *GetSettings();
    auto hasTables = !settings.ShowsAlerts() && settings.Type == MonitorTables;
    // Any form other than tables counts as the ticker, just as in CreateView.
    auto hasTicker = !settings.ShowsAlerts() && settings.Type != MonitorTables;
    menu.EnableMenuItem(TablesPosition, MF_BYPOSITION | GreyedUnless(hasTables));
    menu.EnableMenuItem(SpeedPosition, MF_BYPOSITION | GreyedUnless(hasTicker));
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(
        GreyedUnless(m_view && !m_view->GetSymbols().empty()), CmdAddShownSymbols, GetString(texts::AddToList));
}

void RIRPaneWnd::HoldView(bool isHeld)
{
    if (m_view)
        m_view->SetHold(isHeld);
}

void RIRPaneWnd::ShowSymbolMenu(const CString& symbol, CPoint screen)
{
    // Commands run from the menu can destroy this window, so the guard is asked before the pane is
    // touched again. The pane's own menu is the fallback when there is none for the symbol.
    WindowGuard alive(this);
    if (!m_symbolMenu.Show(symbol, screen) && alive)
        ShowPaneMenu(screen);
}

void RIRPaneWnd::FollowSymbol(const CString& symbol, bool opens)
{
    // Setting the symbol of the page may end this pane, hence the check before broadcasting.
    WindowGuard alive(this);
    auto copy = symbol; // the list that it stands in may end
    SetPageRuleSymbol();
    if (alive)
        BroadcastSymbol(copy, opens, !opens);
}

void RIRPaneWnd::OnAddSymbol()
{
    m_symbolMenu.AddToLists();
}

void RIRPaneWnd::OnAddShownSymbols()
{
    if (m_view)
        m_symbolMenu.AddAllToLists(m_view->GetSymbols());
}

// ---- Commands

void RIRPaneWnd::OnTableCount(UINT id)
{
    auto count = static_cast<int>(id - CmdOneTable) + 1;
    // Compared with the clamped count, so choosing what is already shown does not reload the pane.
    if (GetSettings()->GetColumn() == count)
        return;
    GetSettings()->SetColumn(count);
    ChangeSettings();
}

void RIRPaneWnd::OnUpdateTableCount(CCmdUI* command)
{
    auto& settings = *GetSettings();
    auto hasTables = !settings.ShowsAlerts() && settings.Type == MonitorTables;
    command->Enable(hasTables);
    command->SetCheck(hasTables && settings.GetColumn() == static_cast<int>(command->m_nID - CmdOneTable) + 1);
}

void RIRPaneWnd::OnSpeed(UINT id)
{
    // SetMarqueeSpeed returns the old level. If that is the level asked for, nothing has changed
    // and the document is not marked. A new speed goes straight to the running view, without a
    // reload.
    auto level = static_cast<int>(id - CmdFast) * RIRSpeedStep;
    if (GetSettings()->SetMarqueeSpeed(level) == level)
        return;
    if (m_view)
        m_view->SetSpeed(level);
    MarkChanged();
}

void RIRPaneWnd::OnUpdateSpeed(CCmdUI* command)
{
    auto& settings = *GetSettings();
    auto hasTicker = !settings.ShowsAlerts() && settings.Type != MonitorTables;
    command->Enable(hasTicker);
    command->SetCheck(
        hasTicker && settings.GetMarqueeSpeed() == static_cast<int>(command->m_nID - CmdFast) * RIRSpeedStep);
}

void RIRPaneWnd::OnUpdateShowTitle(CCmdUI* command)
{
    auto& settings = *GetSettings();
    auto hasTitle = settings.ShowsAlerts() || settings.Type == MonitorTables;
    command->Enable(hasTitle);
    command->SetCheck(hasTitle && settings.ShowTitle);
}

// ---- Following the page and the services

LRESULT RIRPaneWnd::OnListChanged(WPARAM list, LPARAM)
{
    auto* settings = GetSettings();
    auto* offered = reinterpret_cast<const CListID*>(list);
    // A locked pane keeps its list, as does one that cannot show a list of the offered type.
    if (!settings || !offered || !settings->AcceptsListType(offered->GetType()) || settings->LockSymbol)
        return 0;
    if (!(settings->ListID == *offered)) {
        settings->SetListID(*offered);
        LoadListIDSymbols(settings->ListID);
        SetPassedList(settings->ListID);
        MarkDocModified(ViewChange);
        // Unfiltered alerts do not depend on the list, so for them it is only remembered and
        // passed on.
        if (IsInitialized() && settings->NeedsSymbolList())
            ReloadWhenShown();
    }
    RefreshCellTabNames();
    return 0;
}

void RIRPaneWnd::OnExchangeChanged(int)
{
    // With the view gone, the next LoadData finds no trades to carry over; ReloadWhenShown alone
    // would keep them through KeepTrades.
    ReleaseData(); // the trades may be those of yesterday
    ReloadWhenShown();
}

int RIRPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized() || notify.AsTick()) // trades come on a way of their own
        return 0;
    // Handling in the base class may destroy this window, so members are used only after asking
    // the guard.
    WindowGuard alive(this);
    CHeldPaneWnd::OnRwDataNotify(notify);
    if (alive && m_view)
        m_view->OnQuoteNotify(notify);
    if (!alive || !m_symbols)
        return 0;
    if (auto* change = notify.AsGroupChange(); change && GetPaneFrame())
        GetPaneFrame()->GetRelay().OnListGroupChanged(change->kind, change->groupId);
    auto result = m_symbols->ForwardNotify(notify);
    // EndsChangeOfSymbols stands first because it also collects the changed ids and has to see
    // each notification that gets this far; behind the other condition it would be skipped at
    // times. A reload covers the subscription too, so the texts are compared only without one.
    if (EndsChangeOfSymbols(notify) || (result && !m_symbols->IsCurrent()))
        ReloadWhenShown();
    else if (result && !m_subscribedSymbols.IsEmpty() && m_subscribedSymbols != m_symbols->GetSymbolsText())
        Subscribe(true); // a ranking has new members
    return result;
}

// An exchange tells its changes one by one; the list is read again once it is through.
bool RIRPaneWnd::EndsChangeOfSymbols(const DataNotify& notify)
{
    // Ids are gathered per exchange as text, each after a space, until that exchange reports its
    // end.
    if (auto* change = notify.AsExchSymbolChange())
        m_changedSymbols[change->exch] += CString(" ") + change->ids[0];
    if (notify.GetKind() != RWS_ExchChangeEnd || !notify.GetExchange())
        return false;
    // Emptied for the next round. An end without collected changes gives an empty text, in which
    // no id is found, so nothing is reloaded.
    auto changed = std::exchange(m_changedSymbols[*notify.GetExchange()], {});
    CStringArray ids;
    m_symbols->GetSymbolsText(&ids);
    // Empty ids are passed over, as an empty string is found in any text.
    return std::ranges::any_of(ids, [&](auto& id) { return !id.IsEmpty() && changed.Find(id) >= 0; });
}

LRESULT RIRPaneWnd::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (!IsInitialized() || !GetSettings())
        return 0;
    if (m_view)
        m_view->OnLoginNotify(kind, payload);
    // A pane without a symbol list has nothing to read again, and one whose list is still current
    // is spared the reload.
    if (ChangesLists(GetSettings()->ListID.GetType(), kind, payload) && m_symbols && !m_symbols->IsCurrent())
        ReloadWhenShown();
    return 0;
}

// The user has signed in to trading, or out of it.
LRESULT RIRPaneWnd::OnTradeAction(WPARAM action, LPARAM)
{
    // The stored flag is what the present view was built with. Comparing it with the account
    // ignores connection messages that make no difference; the checks before it keep a missing
    // settings object from being read.
    auto isNew = static_cast<int>(action) == ActionConnectionChanged && IsInitialized() && GetSettings()
        && GetSettings()->m_canShowTrades != CanShowTrades();
    if (!isNew)
        return 0;
    ReloadWhenShown();
    RefreshCellTabNames();
    return 0;
}

// ---- The grid of alerts

LRESULT RIRPaneWnd::OnAlertsReset(WPARAM, LPARAM)
{
    // The settings are marked as changed first, then the grid is built anew from them.
    MarkChanged();
    ReloadWhenShown();
    return 1;
}

BOOL RIRPaneWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // The panel sees notifications of the grid first; the base class gets them as well and decides
    // the result.
    if (auto* notify = AsGridNotify(wParam, lParam))
        m_alertPanel.OnGridNotify(*notify, wParam);
    return CHeldPaneWnd::OnNotify(wParam, lParam, result);
}

void RIRPaneWnd::OnShiftColumns(UINT command)
{
    m_alertPanel.ShiftColumns(command);
}

void RIRPaneWnd::OnOrder(UINT command)
{
    // The range holds two commands, so whatever is not by symbol is by time.
    m_alertPanel.SetOrder(command == AlertsBySymbol ? MonitorBySymbol : MonitorByTime);
}

void RIRPaneWnd::OnTabChange()
{
    m_alertPanel.OnTabChange();
}

void RIRPaneWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    m_alertPanel.Scroll(code, static_cast<int>(position));
}

BOOL RIRPaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    return m_alertPanel.ScrollByWheel(delta);
}

void RIRPaneWnd::OnMouseMove(UINT flags, CPoint point)
{
    m_alertPanel.TrackLink(point);
    // Windows reports the mouse leaving only once per request, so the request is renewed with each
    // move. Without it OnMouseLeave would not be called and the link would stay tracked.
    TRACKMOUSEEVENT track { sizeof track, TME_LEAVE, m_hWnd, 0 };
    TrackMouseEvent(&track);
    CHeldPaneWnd::OnMouseMove(flags, point);
}

void RIRPaneWnd::OnMouseLeave()
{
    // A point outside the client area, so that it cannot lie on the link.
    m_alertPanel.TrackLink({ -1, -1 });
}

void RIRPaneWnd::OnLButtonDown(UINT flags, CPoint point)
{
    // TrackLink tells whether the point is on the link. Such a click is used up here and does not
    // reach the base class.
    if (m_alertPanel.TrackLink(point))
        m_alertPanel.ClickLink();
    else
        CHeldPaneWnd::OnLButtonDown(flags, point);
}

BOOL RIRPaneWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    // The message carries no position, so the cursor is asked for its own, in screen coordinates.
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    // Child windows choose their own cursor. TRUE below ends the handling, so that the hand is not
    // replaced.
    if (window != this || !m_alertPanel.TrackLink(point))
        return CHeldPaneWnd::OnSetCursor(window, hitTest, message);
    SetCursor(LoadCursor(IDC_HAND));
    return TRUE;
}
