/*
 * Ties the pane to a symbol list and a column set, and keeps both in step with the page, the login
 * service and edited settings. A change of list is first stored in the settings;
 * DoSymbolListChange() then makes the list from them, rebuilds the rows, lays out and tells the
 * others. ReloadColumnSet() does the like for columns. ApplySettingsChange() compares old and new
 * settings and redoes only what differs. m_list is null where no list could be made, and the pane
 * then has no rows.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/symbols/SymbolListMgr.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/PaneFrame.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/settings/ModePS_Quote.h"
#include "services/StockMgr.h"
#include "services/TitleList.h"
#include "shell/Messages.h"
#include "util/ProgramLog.h"
#include "util/TextLists.h"

namespace {

bool ContainsAll(const CStockList& list, const CString& ids)
{
    CStringArray symbols;
    SplitToArray(ids, &symbols, ',', FALSE);
    // Works one way only: "A,B" is contained in a list of A, B and C, though that has more
    // symbols.
    return std::ranges::all_of(symbols, [&list](auto& symbol) { return list.Contains(symbol); });
}

bool GroupSelectionDiffers(const CQuoteModeData& a, const CQuoteModeData& b)
{
    // Types too: the user's lists and the holdings both have an empty id.
    return a.GetGroupIDs() != b.GetGroupIDs() || a.GetGroupTypes() != b.GetGroupTypes()
        || a.GetSelectedGroups() != b.GetSelectedGroups();
}

// Where the pane stands in its list. No sheet edits that, and it moves on while one is open.
void CopyPosition(CQuoteModeData& from, CQuoteModeData& to)
{
    CString symbol;
    from.GetActiveSymbol(symbol);
    to.SetActiveSymbol(symbol, TRUE, FALSE);
    to.SetScreenStart(from.GetScreenStart());
    to.SetFirstCol(from.GetFirstCol());
    to.SetSubTitleCnt(from.GetSubTitleCnt());
    to.SetSort(from.GetSortColumn(), from.GetAscending());
    to.SetSortIdxInList(from.GetSortIdxInList());
    to.SetSortIdx(from.GetSortIdx());
}

}

// ---- The bound list ----------------------------------------------------------------------------------------------

bool CQuotePaneWnd::ContainsSymbol(const CString& symbol) const
{
    return m_list && m_list->Contains(symbol);
}

bool CQuotePaneWnd::GetNewStockListData()
{
    auto* settings = GetQuoteModeData();
    auto* hub = GetSymbolHub();
    // Without settings or hub the old m_list stays. Past this point it is replaced even if the new
    // one is null.
    if (!settings || !hub)
        return false;
    auto& id = settings->GetBoundListID();
    m_list = hub->CreateStockList(&id);
    WriteProgramLog(LogInformation, "CQuotePaneWnd::GetNewStockListData Ret:%d, ListID=%s IDs=%s", m_list != nullptr,
        id.ToString(), m_list ? m_list->GetIDsText() : CString());
    return m_list != nullptr;
}

void CQuotePaneWnd::ReloadRows(bool keepsSavedOrder)
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    if (m_list)
        m_rows.Build(*m_list);
    else
        m_rows.Clear();
    settings->SetSubTitleCnt(m_rows.GetSectionCount());
    // The cursor is set while the rows are in list order, and only then are they sorted. The grids
    // come last, so they show the final order.
    m_sorter.RestoreListOrder();
    // An active symbol that can't be selected, such as one the new list lacks, leaves the cursor
    // on the first row.
    if (!m_grids.SyncSelectionToActiveSymbol())
        m_rows.PlaceCursor(0);
    m_sorter.OrderBuiltRows(keepsSavedOrder);
    m_grids.ShowRows();
}

void CQuotePaneWnd::DoSymbolListChange(bool resetsSort, bool announces)
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    // The result isn't needed: where no list could be made, ReloadRows() clears the rows.
    GetNewStockListData();
    if (resetsSort) {
        WriteProgramLog(LogInformation, "CQuotePaneWnd::DoSymbolListChange reset sort!");
        // Before the rows are built, or they would be ordered by the column of the old sort.
        m_sorter.Reset();
    }
    ReloadRows(false);
    if (resetsSort) {
        // After ReloadRows(), which puts the cursor back on the active symbol.
        m_rows.PlaceCursor(0);
        settings->SetScreenStart(0);
    }
    settings->LoadListSymbols();
    FillListSelector();
    // Other rows may fill grids of unchanged size, so the subscription is asked for outright.
    Layout(true);
    StartRefreshTimers();
    RefreshCellTabNames();
    // Left to the end, when rows, selector and layout fit the new list. While a tool cursor of the
    // page is in use, the change isn't announced.
    OnCursorRowChanged(true, announces && !GetPageToolCursor());
}

bool CQuotePaneWnd::FillListSelector()
{
    auto* settings = GetQuoteModeData();
    return settings && m_listChooser.FillLists(*settings);
}

// The page hands the choice back, to this pane and to those that follow it.
void CQuotePaneWnd::ChooseList(std::optional<CListID> list)
{
    if (!list)
        return;
    WindowGuard alive(this);
    ActivatePaneFrame();
    SetFocus();
    // Without a page view the pane sends the message to itself. The pointer to the local list is
    // good because SendMessage waits for the handler, which may end the pane.
    CWnd* receiver = GetPageView();
    (receiver ? receiver : this)->SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&*list));
    if (alive)
        ApplyListToPageID(ModeQuote, *list);
}

// ---- Its columns -------------------------------------------------------------------------------------------------

bool CQuotePaneWnd::ReloadTitleList()
{
    if (!GetQuoteModeData())
        return false;
    auto isLoaded = m_columns.Load();
    // The feed asks m_columns through this function, which is set even when loading failed.
    m_feed.SetShownFields([this](int field) { return m_columns.Contains(field); });
    return isLoaded;
}

void CQuotePaneWnd::ReloadColumnSet(bool resets)
{
    auto* settings = GetQuoteModeData();
    if (!settings || !ReloadTitleList())
        return;
    settings->SetFirstCol(-1);
    m_columns.Freeze();
    if (resets)
        m_columns.ShowLevel(0);
    // Rows don't stay in the order of a column that is gone.
    if (auto field = m_sorter.GetSort().field;
        resets || (field != CQuoteModeData::NoSortColumn && !m_columns.Contains(field))) {
        // With `resets` the sort goes even if the new set has its column. Otherwise it goes only
        // with the column itself: sorted by a field just removed, the rows return to list order.
        m_sorter.Reset();
        ReloadRows(false);
    }
    m_grids.Configure();
    Layout(true);
    if (resets)
        m_grids.ShowPageOfCursor();
    // Fitted after Layout() has put the rows and columns in place, as the widths depend on the
    // texts shown.
    m_widths.FitAll(true);
    StartTitleLevelTimer();
}

// ---- Following the page ------------------------------------------------------------------------------------------

LRESULT CQuotePaneWnd::OnQOActiveSymbolListChange(WPARAM list, LPARAM text)
{
    auto* settings = GetQuoteModeData();
    auto* offered = reinterpret_cast<const CListID*>(list);
    if (!offered || !settings)
        return FALSE;
    // One message has two meanings. With a text it brings a new order for symbols the pane already
    // has, and the answer is TRUE even if that order isn't used. Without a text it offers a list.
    if (auto* order = reinterpret_cast<const char*>(text); order && *order) {
        // The order of other symbols means nothing here, even where they are as many.
        if (m_list ? ContainsAll(*m_list, offered->GetID()) : !settings->GetLockSymbol())
            m_sorter.HandleSpecialSymbolListChange(order);
        return TRUE;
    }
    // The lock holds the list but not its order: a locked pane with a list has taken a fitting
    // order above.
    if (settings->GetLockSymbol())
        return FALSE;
    if (!m_listChooser.Offers(*settings, *offered))
        return FALSE;
    // The answer is TRUE even when the offered list is no change, and FALSE only for a pane that
    // can't or may not follow.
    if (IsListChange(settings->GetBoundListID(), *offered, settings->GetLockGroup()))
        SwitchToList(*offered, "OnQOActiveSymbolListChange");
    return TRUE;
}

LRESULT CQuotePaneWnd::OnQOInitialParam(WPARAM text, LPARAM)
{
    // The locks and the chooser's offers aren't consulted here; a text that can be read as a list
    // id is enough.
    if (CListID list; text && list.FromString(reinterpret_cast<const char*>(text)))
        SwitchToList(list, "OnQOInitialParam");
    return 0;
}

void CQuotePaneWnd::SwitchToList(const CListID& list, const char* caller)
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    WriteProgramLog(LogInformation, "CQuotePaneWnd::%s(%d, %s) DoSymbolListChange reset sort!", caller, list.GetType(),
        list.GetID());
    // Must come before DoSymbolListChange(), which makes its list from the id in the settings.
    settings->SetListID(list);
    // Before the pane is set up, storing the id and dropping the sort is all there is to do.
    if (!IsInitialized())
        return m_sorter.Reset();
    m_listChooser.FillCategories(*settings);
    DoSymbolListChange(true, true);
}

// ---- Following the login service ---------------------------------------------------------------------------------

LRESULT CQuotePaneWnd::OnQOSDataNotify(WPARAM kind, LPARAM payload)
{
    if (!IsInitialized() || !payload || !GetQuoteModeData())
        return 0;
    // `kind` decides what the payload points to, so each cast may stand only behind the test of
    // its own kind.
    if (kind == QOS_Command) {
        OnServiceCommand(*reinterpret_cast<const QosCommand*>(payload));
        return 0;
    }
    // The trade service matters only when it goes on; its going off leaves the rows as they are.
    auto changesHoldings
        = kind == QOS_Holding || (kind == QOS_TradeService && reinterpret_cast<const QosTSState*>(payload)->on);
    if (changesHoldings)
        OnHoldingsChanged();
    return 0;
}

void CQuotePaneWnd::OnHoldingsChanged()
{
    if (m_list && m_list->GetListID().GetType() == ListHolding) {
        auto shown = GetSymbolLists()->GetShownList(m_list->GetListID());
        // While the list to be shown doesn't exist yet the present rows stay, as a reload would
        // have nothing to show.
        bool isAwaited = !GetSymbolLists()->CheckSymbolListExist(shown.GetID(), ListHolding);
        return isAwaited ? void() : ReloadChangedList();
    }
    // With other lists shown, the holdings matter only to a pane that has their category among its
    // selected ones.
    if (std::ranges::count(GetSelectedCategories(*GetQuoteModeData()), ListHolding, &QuoteCategory::type) == 0)
        return;
    // Kept for comparison, because filling the categories may put another list in place of the
    // stored one. Only then is the list rebuilt, with its sort reset and nothing announced.
    auto shown = GetQuoteModeData()->GetStoredListID();
    m_listChooser.FillCategories(*GetQuoteModeData()); // the holdings are offered only while there are some
    if (GetQuoteModeData()->GetStoredListID() != shown)
        return DoSymbolListChange(true, false);
    Layout(false);
}

void CQuotePaneWnd::OnServiceCommand(const QosCommand& command)
{
    // Read before FillCategories(), which may change the stored list.
    auto type = GetQuoteModeData()->GetStoredListID().GetType();
    switch (command.command) {
    case QOSC_SymbolLists:
    case QOSC_UserLists:
        m_listChooser.FillCategories(*GetQuoteModeData());
        // An up-to-date list that is still the stored one keeps its rows; only the selector and
        // the layout are renewed.
        if (m_list && m_list->IsCurrent() && m_list->GetListID() == GetQuoteModeData()->GetStoredListID()) {
            WriteProgramLog(LogInformation, " Pane4 $Symbol_DataRequest List Content is Same!!");
            FillListSelector();
            return Layout(false);
        }
        WriteProgramLog(LogInformation, "CQuotePaneWnd::OnQOSDataNotify ListType(%d) %s!", type,
            command.command == QOSC_UserLists ? "$Symbol_CloudSync" : "$Symbol_DataRequest");
        return ReloadChangedList();
    case QOSC_CloudLists:
        if (type == ListCloud)
            ReloadChangedList();
        return;
    case QOSC_Titles:
        return OnTitleSetsChanged();
    case QOSC_State:
        // The text holds a number: "1" switches on, while "0" or a text without a leading number
        // switches off. The refresh timers are only started here, not stopped.
        m_widths.EnableTimer(std::atoi(command.text) != 0);
        if (std::atoi(command.text) != 0)
            StartRefreshTimers();
        return;
    case QOSC_SystemParameters:
        m_sorter.FollowServer();
        return m_grids.Redraw();
    case QOSC_QuoteRows:
        m_liveRows.Recompute();
        [[fallthrough]];
    case QOSC_QuoteGrids:
    case QOSC_QuoteGridLines:
    case QOSC_ServerSortReleased:
        Invalidate(FALSE);
        return m_grids.Redraw();
    }
}

// Sort, cursor and first row stay.
void CQuotePaneWnd::ReloadChangedList()
{
    // Both are taken before the reload, which replaces m_list and may move the cursor.
    auto shownList = m_list ? m_list->GetShownID() : CListID();
    auto shownSymbol = m_rows.GetCursorSymbol();
    m_listChooser.FillCategories(*GetQuoteModeData());
    DoSymbolListChange(false, false);
    // Another list stands for one that is gone: cells of the same group follow to its symbol.
    WindowGuard alive(this);
    // DoSymbolListChange() was told not to announce. That is made up for only if both list and
    // symbol are others, so a plain refresh doesn't move the other panes.
    if (m_list && m_list->GetShownID() != shownList && m_rows.GetCursorSymbol() != shownSymbol)
        OnCursorRowChanged(false, true);
    if (alive && m_listChooser.LacksCategory() && m_list)
        ApplyListToPageID(ModeQuote, m_list->GetListID());
}

void CQuotePaneWnd::OnTitleSetsChanged()
{
    int isCycleTimeChanged = 0, areFieldsChanged = 0;
    auto* titles = m_columns.GetTitles();
    if (!titles || titles->IsUpToDate(isCycleTimeChanged, areFieldsChanged))
        return;
    // Out of date with neither flag set means that the set itself is gone. ReloadColumnSet() then
    // also drops the sort and goes back to level 0; with a flag set, a sort whose column is still
    // there stays.
    auto isGone = !isCycleTimeChanged && !areFieldsChanged;
    ReloadColumnSet(isGone);
    // Loading may have ended with another set, whose id must replace the stored one.
    if (m_columns.GetTitles())
        GetQuoteModeData()->SetTitleListID(m_columns.GetTitles()->GetID());
    MarkPageChanged(ViewChange); // it may have been edited in another frame
}

// ---- Edited settings ---------------------------------------------------------------------------------------------

void CQuotePaneWnd::OnSettings()
{
    if (!GetQuoteModeData() || !m_columns.GetTitles())
        return;
    WindowGuard alive(this);
    CModePS_Quote sheet(this);
    // Stopped so that the columns don't cycle behind the open sheet, and started again on cancel
    // too.
    KillTimer(CycleTimer);
    auto isConfirmed = RunModeSheet(this, sheet, *GetQuoteModeData());
    if (alive)
        StartCycleTimer();
    if (!isConfirmed)
        return;
    // The sheet only ever drops the widths; else they are the pane's, which may have grown meanwhile.
    auto& edited = sheet.GetWorkingCopy();
    // A count of 0 is passed on. Where the pane had widths, ApplyTableChange() sees the differing
    // count as new columns and fits them afresh.
    if (edited.GetColumnWidthCount() > 0)
        edited.GetColumnWidths() = GetQuoteModeData()->GetColumnWidths();
    if (ApplySettingsChange(edited))
        QOSCall("", -1, QOSC_SymbolLists, "ListCntChange");
}

void CQuotePaneWnd::OnModeDataChanged(CModeData* edited)
{
    // Settings of another kind of pane, or null, give a null cast and are ignored.
    if (auto* settings = dynamic_cast<CQuoteModeData*>(edited))
        ApplySettingsChange(*settings);
}

bool CQuotePaneWnd::ApplySettingsChange(const CQuoteModeData& edited)
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return false;
    auto oldList = settings->GetBoundListID();
    // The copy must be made before the values are overwritten. It gives CopyPosition() the live
    // position to put back, and it is what the comparisons below are made against.
    CQuoteModeData old(*settings);
    settings->CopyValuesFrom(edited);
    CopyPosition(old, *settings);
    settings->RebuildCheckedAlertIDs();
    MarkPageChanged(ContentChange);
    // A pane not yet set up only stores the values, which counts as applied.
    if (!IsInitialized())
        return true;

    // Grids, fonts and columns come first, so that the rows rebuilt below go into the new table.
    ApplyTableChange(old);
    StartCycleTimer();
    StartRefreshTimers();
    m_grids.GetControls().ShowSettings(*settings);
    m_listChooser.FillCategories(*settings);
    if (settings->GetBoundListID() != oldList) {
        WindowGuard alive(this);
        // Compared before ShowChosenList(), while a difference still tells that ApplyTableChange()
        // has changed the widths.
        auto wereColumnsFitted = old.GetColumnWidths() != settings->GetColumnWidths();
        ShowChosenList();
        if (alive && wereColumnsFitted)
            m_widths.FitAll(true); // to these rows, not to those that went
        return true;
    }
    // The list is the same, but its groups, headings or sort within sections changed, so the rows
    // are rebuilt without making a new list.
    if (GroupSelectionDiffers(old, *settings) || old.GetShowSubTitle() != settings->GetShowSubTitle()
        || old.GetPartialSort() != settings->GetPartialSort())
        ReloadRows(false);
    FillListSelector();
    Layout(true);
    return true;
}

// Grids, fonts and columns. Sort and widths stay unless the columns are others.
void CQuotePaneWnd::ApplyTableChange(const CQuoteModeData& old)
{
    auto& settings = *GetQuoteModeData();
    auto hasNewGrids = old.GetRow() != settings.GetRow() || old.GetColumn() != settings.GetColumn();
    auto hasNewFont = old.m_font != settings.m_font;
    auto hasNewColumns = old.GetTitleListID() != settings.GetTitleListID()
        || old.GetColumnWidthCount() != settings.GetColumnWidthCount();

    // The grids get the address of m_list and not the list itself, so later replacements can be
    // seen through it.
    if (hasNewGrids)
        m_grids.Create(&m_list);
    // New grids need their fonts even when the font setting is the same.
    if (hasNewGrids || hasNewFont)
        CreateFonts();
    if (hasNewGrids) {
        m_columns.ShowLevel(0);
        m_grids.Configure();
        Layout(true);
    }
    // ReloadColumnSet() configures, lays out and fits by itself, hence the return. Switching the
    // message field alone passes false, which keeps a sort whose column remains.
    if (hasNewColumns || old.GetShowMessageField() != settings.GetShowMessageField())
        return ReloadColumnSet(hasNewColumns);
    // The comparisons with < below hold only when a sign is switched on, false being less than
    // true. Switched off, the texts get shorter and the widths still suffice.
    m_grids.Configure();
    Layout(true);
    // Signs make texts longer.
    if (hasNewFont || old.GetShowUpDownSymbol() < settings.GetShowUpDownSymbol()
        || old.GetShowSuttle() < settings.GetShowSuttle())
        m_widths.FitAll(hasNewFont);
}

// Telling the page may lead to the end of the pane.
void CQuotePaneWnd::ShowChosenList()
{
    WindowGuard alive(this);
    // A copy, so that sync group and page are told of the same list even if the settings change
    // during the calls.
    auto list = GetQuoteModeData()->GetStoredListID();
    DoSymbolListChange(true, true);
    if (alive && GetPaneData())
        NotifySyncGroup(GetPaneData()->SyncID, list);
    if (!alive)
        return;
    ApplyListToPageID(ModeQuote, list);
    RefreshActiveCell();
    // RefreshActiveCell() may end the pane as well, so the guard is asked once more before the
    // frame is fetched.
    if (auto* cell = alive ? GetPaneFrame() : nullptr)
        cell->GetRelay().ApplyListToPageView();
}
