#include "panes/quote/QuotePaneWnd.h"

#include "libs/quotes/RwProxy.h"
#include "pages/pane/PaneFrame.h"
#include "panes/quote/QuoteModeData.h"
#include "platform/text/time.h"
#include "shell/AppValues.h"
#include "util/ProgramLog.h"

namespace {

constexpr int SlowNotifyMs = 10;

}

// ---- Notifications ----------------------------------------------------------------------------------------------

int CQuotePaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized() || !m_list || !notify.HasPayload())
        return 0;
    if (notify.AsJobStatus())
        return CPaneWnd::OnRwDataNotify(notify);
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
    if (m_warrants) {
        bool hadPrice = m_warrants->GetAssumptions().price != NoNumber;
        m_warrants->OnQuote(notify.GetSymbolID());
        if (!hadPrice && m_warrants->GetAssumptions().price != NoNumber) // the underlying's first quote came late
            m_liveRows.Recompute();
    }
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
        auto isMeant = cell && cell->OnListGroupChanged(change->kind, change->groupId);
        if (putsOff() || !(result || isMeant))
            break;
        if (change && !isMeant && dynamic_cast<CSpecialList*>(m_list))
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
    OnCursorRowChanged(false, true);
}

LRESULT CQuotePaneWnd::OnReloadData(WPARAM, LPARAM)
{
    if (!IsInitialized())
        return 0;
    m_feed.ReloadData();
    if (GetQuoteModeData()->GetShowMessageField())
        m_signals.Reload();
    RebuildRowBuffer();
    return 0;
}

// ---- The rows around the screen ---------------------------------------------------------------------------------

void CQuotePaneWnd::SubscribeVisibleRows()
{
    FollowServerSort();
    if (!m_isShown)
        return m_feed.Suspend();
    auto paging = GetPaging();
    m_feed.Subscribe(m_rows.GetRange(paging.GetSubscriptionStart(GetScreenStart()), paging.GetSubscriptionLength()));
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
    m_liveRows.Build(*m_list, m_columns, m_widths.FitsRebuiltRows() ? &longestTexts : nullptr);
    if (!longestTexts.empty())
        m_widths.FitTexts(longestTexts);
}
