/*
 * Keeps the cells, cues and candles of the rows on screen in step with the feed. Build fills them
 * for the subscribed rows; after that OnQuote passes each notice to the feed and updates the rows
 * it concerns, while Recompute goes over the whole screen. Both end in UpdateRow, which lets the
 * buffer report the fields that changed and repaints just those. Cues and candles are stored by
 * list index, so Clear has to drop them before other rows are built.
 */
#include "panes/quote/QuoteLiveRows.h"

#include "libs/market/Fields.h"
#include "panes/quote/QuoteColumns.h"
#include "panes/quote/QuoteFeed.h"
#include "panes/quote/QuoteGridBlock.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteTablePane.h"
#include "platform/text/time.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColors.h"

using enum market::Field;

namespace {

constexpr int LabelFields[]
    = { FieldName, FieldShortName, FieldFullName, FieldShortEnglishName, FieldFullEnglishName, FieldId };
constexpr int PriceFields[] = { FieldPrice };
constexpr int KBarFields[] = { FieldKBar };

std::int64_t GetCueTime()
{
    return CTime::GetCurrentTime().GetTime();
}

}

CQuoteLiveRows::CQuoteLiveRows(
    const IQuoteTablePane& pane, const CQuoteRowTable& rows, CQuoteFeed& feed, CQuoteGridBlock& grids)
    : m_pane(pane)
    , m_rows(rows)
    , m_feed(feed)
    , m_grids(grids)
{
}

// ---- Cells

void CQuoteLiveRows::Clear()
{
    m_buffer.RemoveAll();
    for (auto& cues : m_cues)
        cues.Clear();
    m_kBars.clear();
    m_grids.Redraw();
}

void CQuoteLiveRows::Build(CStockList& list, const CQuoteColumns& columns, FieldTexts* longestTexts)
{
    Clear();
    auto screen = m_grids.GetScreenRows();
    m_feed.BuildRows(m_buffer, list, *columns.GetTitles(), screen, longestTexts);
    m_showsKBars = columns.Contains(FieldKBar);
    // The candles are stored now and the result is ignored, so that the grid has something to draw
    // and the first quote repaints a candle only if it differs.
    for (auto& entry : screen) {
        if (auto* key = m_showsKBars ? m_feed.GetRowKey(entry.listIndex) : nullptr)
            HasKBarChanged(entry.listIndex, *key);
    }
}

void CQuoteLiveRows::OnQuote(const DataNotify& notify, const CArray<int>& listIndexes)
{
    CArray<int> dependent;
    // Rows of other symbols that are computed from this one, as the feed's related table has them.
    if (!m_feed.GetRelatedTable().IsEmpty())
        m_feed.GetRelatedTable().Lookup(notify.GetSymbolID(), &dependent);
    if (listIndexes.IsEmpty() && dependent.IsEmpty())
        return;

    // Before any row is updated, since the rows read their values through the feed.
    m_feed.OnNotify(notify);
    Trades trades;
    // Other kinds of notice leave both flags false and so set no trade cue.
    if (notify.GetKind() == RWS_SymbolTick)
        trades = { notify.ListsSet(market::SetTrades), notify.ListsSet(market::SetOddLotTrades) };
    for (auto listIndex : listIndexes) {
        auto row = m_grids.FindScreenRow(listIndex);
        UpdateRow(row, trades);
        UpdateCues(row, trades.isRegular);
    }
    // The trade was not in these rows' own symbol, so they get no trade flags and no cues.
    for (auto listIndex : dependent)
        UpdateRow(m_grids.FindScreenRow(listIndex), {});
}

void CQuoteLiveRows::Recompute()
{
    for (int row = m_grids.GetScreenStart(), end = row + m_grids.GetPaging().GetRowsPerScreen(); row < end; ++row)
        UpdateRow(row, {});
}

// A row without a symbol, or whose key the feed does not have, is left alone; callers need not
// check.
void CQuoteLiveRows::UpdateRow(int row, Trades trades)
{
    auto* entry = m_rows.GetSymbolRow(row);
    auto* key = entry ? m_feed.GetRowKey(entry->listIndex) : nullptr;
    if (!key)
        return;
    auto inputs = m_feed.GetRowInputs(key);
    // The buffer is handed the same vector for each row, so the fields of the row before must go
    // first.
    m_changedFields.clear();
    m_buffer.UpdateRowForTick(key, inputs.underlying, &inputs.context, entry->listIndex, &m_longestTexts,
        trades.isRegular, trades.isOddLot, &m_changedFields);
    m_grids.RepaintFields(row, m_changedFields);
    // Without a candle column the comparison is skipped, and no candles are stored.
    if (m_showsKBars && HasKBarChanged(entry->listIndex, *key))
        m_grids.RepaintFields(row, KBarFields);
    auto isShown = [this](int field) { return m_buffer.GetFieldIndex(field) >= 0; };
    // All bars of a column are scaled by the longest one.
    if (isShown(FieldChangeBar) && m_buffer.TrackField79(key))
        m_grids.RepaintColumns(FieldChangeBar);
    if (isShown(FieldVolumeRatio) && m_buffer.TrackField160(key))
        m_grids.RepaintColumns(FieldVolumeRatio);
}

// ---- Cues and candles

void CQuoteLiveRows::UpdateCues(int row, bool isTrade)
{
    auto* entry = m_rows.GetSymbolRow(row);
    auto* key = entry ? m_feed.GetRowKey(entry->listIndex) : nullptr;
    auto* settings = key ? m_pane.GetQuoteModeData() : nullptr;
    if (!settings)
        return;
    // The trade cue needs a trade and its own setting; the quote cue needs only its setting.
    // Either repaints only if setting it reports a change.
    auto listIndex = entry->listIndex;
    if (settings->GetBkCue() && isTrade
        && m_cues[TradeCue].SetByPrice(listIndex, key->GetField(FieldPrice), key->GetField(FieldOpen), GetCueTime()))
        m_grids.RepaintFields(row, LabelFields);
    if (settings->GetSignalCue() && m_cues[QuoteCue].Set(listIndex, ColorChangedBack, GetCueTime()))
        m_grids.RepaintFields(row, PriceFields);
}

void CQuoteLiveRows::ExpireCues(Cue cue)
{
    // The two arrays differ in length, so a span gives them a common type.
    auto fields = cue == TradeCue ? std::span<const int>(LabelFields) : PriceFields;
    for (auto listIndex : m_cues[cue].Expire(GetCueTime()))
        m_grids.RepaintFields(m_grids.FindScreenRow(listIndex), fields);
}

int CQuoteLiveRows::GetCueColorId(int listIndex, int field) const
{
    if (field == FieldName)
        return m_cues[TradeCue].GetColorId(listIndex);
    return field == FieldPrice ? m_cues[QuoteCue].GetColorId(listIndex) : IQuoteGridPane::NoCue;
}

// Stores the new candle as it compares, so a second call with the same prices returns false. With
// 100, 105, 99, 104 stored, a trade at 106 that is also the new high gives 100, 106, 99, 106 and
// true.
bool CQuoteLiveRows::HasKBarChanged(int listIndex, CStockKey& key)
{
    QuoteKBar bar { key.GetField(FieldOpen), key.GetField(FieldHigh), key.GetField(FieldLow),
        key.GetField(FieldPrice) };
    auto [known, isNew] = m_kBars.try_emplace(listIndex, bar);
    // A candle just inserted equals `bar`, so only `isNew` reports it.
    return std::exchange(known->second, bar) != bar || isNew;
}

std::optional<QuoteKBar> CQuoteLiveRows::GetKBar(int listIndex) const
{
    auto found = m_kBars.find(listIndex);
    return found == m_kBars.end() ? std::nullopt : std::optional(found->second);
}
