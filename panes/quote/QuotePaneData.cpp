/*
 * Brings data into the pane: quotes, changes of lists and exchanges, server sort orders, signals
 * and warrant analysis. OnRwDataNotify splits notifications into quotes, which update the live
 * rows, and structure changes, which may reload the rows and lay the pane out again.
 * SubscribeVisibleRows tells the feed which rows need quotes and then rebuilds the row buffer. A
 * hidden pane puts reloads off by setting m_isDataPending, and its subscription is suspended.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/market/Fields.h"
#include "libs/quotes/RwProxy.h"
#include "pages/pane/PaneFrame.h"
#include "panes/quote/QuoteModeData.h"
#include "platform/text/time.h"
#include "shell/AppValues.h"
#include "ui/grid/FieldRoles.h"
#include "util/ProgramLog.h"

namespace {

constexpr int SlowNotifyMs = 10;

}

// ---- Notifications -----------------------------------------------------------------------------------------------

int CQuotePaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized() || !m_list || !notify.HasPayload())
        return 0;
    if (notify.AsJobStatus())
        return CPaneWnd::OnRwDataNotify(notify);
    // The clock is read only when performance is logged; otherwise start stays empty and the
    // elapsed time counts as 0, which is below the limit.
    auto start = AppValues().IsLogPerformance() ? std::optional(GetSteadyTime()) : std::nullopt;
    auto result = notify.IsQuote() ? OnSymbolNotify(notify) : OnStructureNotify(notify);
    if (auto elapsedMs = start ? static_cast<int>((GetSteadyTime() - *start) / 1000) : 0; elapsedMs > SlowNotifyMs) {
        WriteProgramLog(LogInformation, "[%s]QuotePaneWnd OnRwDataNotify over elapse([%d]millisecs, message=[%d])!",
            notify.IsQuote() ? notify.GetSymbolID() : "", elapsedMs, static_cast<int>(notify.GetKind()));
    }
    return result;
}

int CQuotePaneWnd::OnSymbolNotify(const DataNotify& notify)
{
    // Runs ahead of the filter, so a quote that concerns the analysis recomputes the rows even if
    // it matches none of the list.
    if (m_warrants && m_warrants->OnQuote(notify.GetSymbolID()))
        m_liveRows.Recompute();
    CArray<int> listIndexes;
    auto result = m_list->FilterNotify(notify, &listIndexes, &m_feed.GetWindowTable());
    if (result && listIndexes.IsEmpty()) // a ranking has new members
        ShowNewRanking();
    else
        m_liveRows.OnQuote(notify, listIndexes);
    return result;
}

int CQuotePaneWnd::OnStructureNotify(const DataNotify& notify)
{
    auto result = m_list->FilterNotify(notify, nullptr, &m_feed.GetWindowTable());
    // Assigns as well as tests: a hidden pane notes that data is pending and gets true, a shown
    // one clears the note and gets false. It stands first in the conditions below, so the note is
    // taken even when the filter finds nothing.
    auto putsOff = [this] { return m_isDataPending = !m_isShown; };
    switch (notify.GetKind()) {
    case RWS_ExchChange:
    case RWS_ExchSymbolChage:
        if (!putsOff() && (result || notify.GetKind() == RWS_ExchChange))
            RelayoutAfterExchangeChange();
        break;
    case RWS_GroupChange:
    case RWS_GropTypeChange: {
        auto* change = notify.AsGroupChange();
        auto* cell = change ? GetPaneFrame() : nullptr;
        // Asked before putsOff, so the relay hears of the change while the pane is hidden too.
        auto isMeant = cell && cell->GetRelay().OnListGroupChanged(change->kind, change->groupId);
        if (putsOff() || !(result || isMeant))
            break;
        if (change && !isMeant && dynamic_cast<CSpecialList*>(m_list.get()))
            ShowNewRanking();
        else
            ReloadChangedList();
        break;
    }
    case RWS_InfoDataChange:
        m_feed.OnNotify(notify);
        break;
    default:
        break;
    }
    // Each break above leads here, so notifications that were put off or handled are dispatched as
    // well.
    Dispatch(notify);
    return result;
}

// Interest rates and volatilities, which the calculators use.
void CQuotePaneWnd::OnInfoTableChanged(int table)
{
    if (table == market::InfoOptionParameters || table == market::InfoWarrantParameters)
        m_liveRows.Recompute();
}

void CQuotePaneWnd::RelayoutAfterExchangeChange()
{
    // Asked before the new list data is fetched, since the answer is about the list as it stands
    // now.
    auto isSameList = m_list->IsCurrent();
    m_feed.Suspend(); // an id may name another contract now
    GetNewStockListData();
    ReloadRows(isSameList);
    Layout(true);
}

void CQuotePaneWnd::ShowNewRanking()
{
    ReloadRows(false);
    Layout(true);
    Invalidate(FALSE); // its time stands in the caption
    OnCursorRowChanged(false, false); // the page stays with the symbol that the user has there
}

LRESULT CQuotePaneWnd::OnReloadData(WPARAM, LPARAM)
{
    if (!IsInitialized())
        return 0;
    // The feed comes first and the row buffer last, so the rows are built from reloaded data.
    m_feed.ReloadData();
    if (GetQuoteModeData()->GetShowMessageField())
        m_signals.Reload();
    RebuildRowBuffer();
    return 0;
}

void CQuotePaneWnd::SubscribeVisibleRows()
{
    m_sorter.FollowServer();
    if (!m_isShown)
        return m_feed.Suspend();
    auto paging = m_grids.GetPaging();
    // With 200 rows, 20 on a screen and row 40 on top, this asks for 60 rows from row 20: one
    // screen on either side of the visible one.
    m_feed.Subscribe(
        m_rows.GetRange(paging.GetSubscriptionStart(m_grids.GetScreenStart()), paging.GetSubscriptionLength()));
    if (m_warrants)
        m_warrants->OnRowsSubscribed();
    m_liveRows.GetLongestTexts().Reset();
    RebuildRowBuffer();
}

void CQuotePaneWnd::RebuildRowBuffer()
{
    if (!HasListAndColumns())
        return m_liveRows.Clear();
    FieldTexts longestTexts;
    // Without the pointer no texts are gathered, longestTexts stays empty and the widths are left
    // alone.
    m_liveRows.Build(*m_list, m_columns, m_widths.FitsRebuiltRows() ? &longestTexts : nullptr);
    if (!longestTexts.empty())
        m_widths.FitTexts(longestTexts);
}

// Rows don't move under the user's hands.
LRESULT CQuotePaneWnd::OnServerOrder(WPARAM request, LPARAM)
{
    // The sorter is asked last, so a refused order leaves it untouched.
    return !IsBusy() && !m_editor.IsRunning() && !m_grids.IsResizing() && m_sorter.TakeServerOrder(request);
}

// ---- The column of signals ---------------------------------------------------------------------------------------

void CQuotePaneWnd::OnMsgData(const RwMsgData& data)
{
    if (data.type != QuoteSignalData)
        return;
    // A text other than SignalsCame is handled as expiry: the expired symbols are taken once, and
    // just their cells are repainted.
    if (CString(data.text) != SignalsCame) {
        auto expired = m_signals.TakeExpiredSymbols();
        return m_grids.RepaintField(FieldMessage, [&](auto& symbol) { return expired.contains(symbol); });
    }
    if (!m_signals.TakeNewSignals())
        return;
    m_grids.RepaintField(FieldMessage, [this](auto& symbol) { return m_signals.HasSignal(symbol); });
    m_liveRows.GetLongestTexts().SetState(1); // they may need a wider column
    m_liveRows.GetLongestTexts().SetChanged(1);
}

LRESULT CQuotePaneWnd::OnSignalReset(WPARAM, LPARAM)
{
    m_grids.RepaintField(FieldMessage, [](auto&) { return true; });
    return 0;
}

// ---- Warrant analysis --------------------------------------------------------------------------------------------

void CQuotePaneWnd::CreateWarrantAnalysis()
{
    if (!IsWarrantAnalysis())
        return;
    m_warrants = std::make_unique<CWarrantAnalysis>(
        static_cast<IQuoteTablePane&>(*this), static_cast<IWarrantAnalysisPane&>(*this), m_grids);
    // A failed Create drops the object, so a set m_warrants means a working analysis. The feed
    // gets the address of the assumptions only after success.
    if (!m_warrants->Create(this))
        return m_warrants.reset();
    m_feed.SetAssumptions(&m_warrants->GetAssumptions());
}

void CQuotePaneWnd::ShowWarrants(const CListID& list)
{
    // The settings must name the new list before DoSymbolListChange runs.
    GetQuoteModeData()->SetListID(list);
    DoSymbolListChange(true, false);
    MarkPageChanged(ContentChange);
    BroadcastSymbol(GetQuoteModeData()->GetBaseSymbol(), false, true);
}

void CQuotePaneWnd::OnAssumptionsChanged()
{
    m_liveRows.Recompute();
    MarkPageChanged(ContentChange);
}

void CQuotePaneWnd::SelectWarrant(int row)
{
    // The cursor moves first, because ShowCursorSymbol scrolls to and announces whatever row it is
    // on.
    m_rows.MoveCursor(row);
    ShowCursorSymbol();
}
