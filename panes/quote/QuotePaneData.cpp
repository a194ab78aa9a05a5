#include "panes/quote/QuotePaneWnd.h"

#include "libs/market/Fields.h"
#include "libs/quotes/RwProxy.h"
#include "pages/pane/PaneFrame.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "platform/text/time.h"
#include "services/TitleList.h"
#include "shell/AppValues.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColors.h"
#include "util/ProgramLog.h"

using enum market::Field;

namespace {

constexpr int LabelFields[]
    = { FieldName, FieldShortName, FieldFullName, FieldShortEnglishName, FieldFullEnglishName, FieldId };
constexpr int PriceFields[] = { FieldPrice };
constexpr int KBarFields[] = { FieldKBar };

constexpr int SlowNotifyMs = 10;

std::int64_t Now()
{
    return CTime::GetCurrentTime().GetTime();
}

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
            RecomputeVisibleRows();
    }
    CArray<int> own, dependent;
    auto result = m_list->FilterNotify(notify, &own, &m_feed.GetWindowTable());
    if (result && own.IsEmpty()) { // a ranking has new members
        ShowNewRanking();
        return result;
    }
    if (!m_feed.GetRelatedTable().IsEmpty())
        m_feed.GetRelatedTable().Lookup(notify.GetSymbolID(), &dependent);
    if (own.IsEmpty() && dependent.IsEmpty())
        return 0;

    m_feed.OnNotify(notify);
    Trades trades;
    if (notify.GetKind() == RWS_SymbolTick)
        trades = { notify.ListsSet(market::SetTrades), notify.ListsSet(market::SetOddLotTrades) };
    for (auto listIndex : own) {
        auto row = m_grids.FindScreenRow(listIndex);
        UpdateRow(row, trades);
        UpdateRowCues(row, trades.isRegular);
    }
    for (auto listIndex : dependent)
        UpdateRow(m_grids.FindScreenRow(listIndex), {});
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
        RecomputeVisibleRows();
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
    m_textState.Reset();
    RebuildRowBuffer();
}

void CQuotePaneWnd::RebuildRowBuffer()
{
    m_buffer.RemoveAll();
    m_priceCues.Clear();
    m_fieldCues.Clear();
    m_kBars.clear();
    m_grids.Redraw();
    if (!m_list || !m_columns.GetTitles())
        return;
    FieldTexts longestTexts;
    m_feed.BuildRows(m_buffer, *m_list, *m_columns.GetTitles(), GetScreenRows(),
        m_widths.FitsRebuiltRows() ? &longestTexts : nullptr);
    if (!longestTexts.empty())
        m_widths.FitTexts(longestTexts);
    for (auto& entry : GetScreenRows()) {
        if (auto* key = m_showsKBars ? m_feed.GetRowKey(entry.listIndex) : nullptr)
            HasKBarChanged(entry.listIndex, *key);
    }
}

void CQuotePaneWnd::RecomputeVisibleRows()
{
    for (int row = GetScreenStart(), end = row + GetRowsPerScreen(); row < end; ++row)
        UpdateRow(row, {});
}

void CQuotePaneWnd::UpdateRow(int row, Trades trades)
{
    auto* entry = m_rows.GetSymbolRow(row);
    auto* key = entry ? m_feed.GetRowKey(entry->listIndex) : nullptr;
    if (!key)
        return;
    auto inputs = m_feed.GetRowInputs(key);
    m_changedFields.clear();
    m_buffer.UpdateRowForTick(key, inputs.underlying, &inputs.context, entry->listIndex, &m_textState, trades.isRegular,
        trades.isOddLot, &m_changedFields);
    m_grids.RepaintFields(row, m_changedFields);
    if (m_showsKBars && HasKBarChanged(entry->listIndex, *key))
        m_grids.RepaintFields(row, KBarFields);
    auto isShown = [this](int field) { return m_buffer.GetFieldIndex(field) >= 0; };
    // All bars of a column are scaled by the longest one.
    if (isShown(FieldChangeBar) && m_buffer.TrackField79(key))
        m_grids.RepaintColumns(FieldChangeBar);
    if (isShown(FieldVolumeRatio) && m_buffer.TrackField160(key))
        m_grids.RepaintColumns(FieldVolumeRatio);
}

// ---- Cues and candles -------------------------------------------------------------------------------------------

void CQuotePaneWnd::UpdateRowCues(int row, bool isTrade)
{
    auto* entry = m_rows.GetSymbolRow(row);
    auto* key = entry ? m_feed.GetRowKey(entry->listIndex) : nullptr;
    auto* settings = key ? GetQuoteModeData() : nullptr;
    if (!settings)
        return;
    auto listIndex = entry->listIndex;
    if (settings->GetBkCue() && isTrade
        && m_priceCues.SetByPrice(listIndex, key->GetField(FieldPrice), key->GetField(FieldOpen), Now()))
        m_grids.RepaintFields(row, LabelFields);
    if (settings->GetSignalCue() && m_fieldCues.Set(listIndex, ColorChangedBack, Now()))
        m_grids.RepaintFields(row, PriceFields);
}

void CQuotePaneWnd::ExpirePriceCues()
{
    for (auto listIndex : m_priceCues.Expire(Now()))
        m_grids.RepaintFields(m_grids.FindScreenRow(listIndex), LabelFields);
}

void CQuotePaneWnd::ExpireFieldCues()
{
    for (auto listIndex : m_fieldCues.Expire(Now()))
        m_grids.RepaintFields(m_grids.FindScreenRow(listIndex), PriceFields);
}

int CQuotePaneWnd::GetCueColorId(int listIndex, int field)
{
    if (field == FieldName)
        return m_priceCues.GetColorId(listIndex);
    return field == FieldPrice ? m_fieldCues.GetColorId(listIndex) : NoCue;
}

bool CQuotePaneWnd::HasKBarChanged(int listIndex, CStockKey& key)
{
    QuoteKBar bar { key.GetField(FieldOpen), key.GetField(FieldHigh), key.GetField(FieldLow),
        key.GetField(FieldPrice) };
    auto [known, isNew] = m_kBars.try_emplace(listIndex, bar);
    return std::exchange(known->second, bar) != bar || isNew;
}

std::optional<QuoteKBar> CQuotePaneWnd::GetKBar(int listIndex)
{
    auto found = m_kBars.find(listIndex);
    return found == m_kBars.end() ? std::nullopt : std::optional(found->second);
}
