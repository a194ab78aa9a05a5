/*
 * Gathers the volume a symbol has traded at each price and merges it into a limited number of rows
 * for display. Today's trades collect in m_today and the stored data in m_history, and MergeRows
 * builds m_shown from copies of them, so a later zoom can bring back detail that an earlier merge
 * hid. Load comes first for a symbol, because it sets the trade index back to zero; TakeNewTrades
 * then continues from the last record read.
 */
#include "panes/tick/tables/PriceVolumes.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradeVolume.h"
#include "panes/tick/tables/TradeRows.h"

#include <cmath>

using namespace market;

namespace {

// The limit doubles with the level: 10, 20, 40, 80, 160 and 320 rows for levels 1 to 6. Automatic
// zoom uses the 320 of the last level.
int GetRowLimit(int zoom)
{
    constexpr int Fewest = 10;
    return Fewest << ((zoom == PriceVolumes::AutomaticZoom ? PriceVolumes::MostRows : zoom) - 1);
}

// Finds the lowest level whose limit holds the rows: 45 rows exceed 40 but fit into 80, which
// gives level 4.
int GetAutoZoomLevel(int rows)
{
    int zoom = PriceVolumes::FewestRows;
    while (zoom < PriceVolumes::MostRows && GetRowLimit(zoom) < rows)
        ++zoom;
    return zoom;
}

}

double GetTradeVolume(CStockKey& key, int set, int index)
{
    return key.GetSymbolType() == TypeEmergingStock ? GetRecordVolume(key, { set, index }, FieldLastVolume)
                                                    : GetTradeLots(key, set, index);
}

int ParsePrice(const CStockKey& key, const char* text)
{
    // Rounding comes before the cast, which would cut a product just short of 1234 down to 1233. A
    // price beyond the int range becomes 0.
    double price = std::round(std::atof(text) * std::pow(10, std::max(key.GetDecimalPt(), 0)));
    return std::abs(price) < INT_MAX ? static_cast<int>(price) : 0;
}

void PriceVolumes::Load(CStockKey& key, int period, int zoom)
{
    *this = PriceVolumes(m_isByPrice);
    m_period = period;
    m_zoom = std::clamp<int>(zoom, AutomaticZoom, MostRows);
    AddNewTrades(key);
    TakeHistory(key);
}

bool PriceVolumes::TakeNewTrades(CStockKey& key)
{
    // New trades still go into m_today when the history covers today, but the shown rows don't
    // change then.
    if (!AddNewTrades(key) || m_hasHistoryOfToday)
        return false;
    MergeRows();
    return true;
}

void PriceVolumes::TakeHistory(CStockKey& key)
{
    m_history.fnRemoveAll();
    m_hasHistoryOfToday = false;
    if (m_period == TenDays)
        ReadHistory(key);
    MergeRows();
}

bool PriceVolumes::AddNewTrades(CStockKey& key)
{
    bool hasAdded = false;
    for (int end = key.GetTickCurrentIndex(SetPriceVolumes); m_nextTrade < end; ++m_nextTrade) {
        if (int price = key.GetTickField(SetPriceVolumes, m_nextTrade, FieldPrice); key.HasPrice(price))
            hasAdded |= m_today.fnReplaceTick(price, GetTradeVolume(key, SetPriceVolumes, m_nextTrade)) != 0;
    }
    return hasAdded;
}

void PriceVolumes::ReadHistory(CStockKey& key)
{
    key.UpdateDBData(ItemPriceVolumes);
    key.UpdateDBData(ItemDatedPriceVolumes);
    int today = key.GetTradingDate(), date = key.GetDBDataDate(ItemDatedPriceVolumes);
    if (today <= 0 || date <= 0)
        return;
    m_hasHistoryOfToday = date == today;
    // The dated item is used when it is of today; MergeRows then leaves out m_today, or today's
    // volume would count twice.
    int item = m_hasHistoryOfToday ? ItemDatedPriceVolumes : ItemPriceVolumes;
    int unit = std::max(key.GetField(FieldVolumeUnit), 1);
    for (int index = 0, count = key.GetDBItemCount(item); index < count; ++index) {
        auto* texts = key.GetDBItemStringArrayAt(item, index);
        if (!texts || texts->GetSize() < 2)
            continue;
        // With fewer than four texts, the first one serves as all three prices.
        auto priceAt = [&](int place) { return ParsePrice(key, texts->GetAt(texts->GetSize() >= 4 ? place : 0)); };
        m_history.fnAddRangeVerT({ priceAt(0), priceAt(2), priceAt(3), std::atof(texts->GetAt(1)) / unit, 0, 0 });
    }
}

void PriceVolumes::MergeRows()
{
    m_shown = m_history;
    if (!m_hasHistoryOfToday)
        m_shown.fnAppendArray(m_today);
    m_shown.fnShrink(GetRowLimit(m_zoom));
    if (!m_isByPrice)
        m_shown.fnSortByVolumeEx();
}

bool PriceVolumes::ChangeZoom(ZoomStep step)
{
    int before = m_zoom, rows = GetCount();
    int level = m_zoom == AutomaticZoom ? GetAutoZoomLevel(rows) : m_zoom;
    int wanted = std::clamp<int>(level + (step == ZoomStep::More ? 1 : -1), FewestRows, MostRows);
    if (step == ZoomStep::Automatic ? m_zoom == AutomaticZoom : wanted == level)
        return false;
    m_zoom = step == ZoomStep::Automatic ? AutomaticZoom : wanted;
    MergeRows();
    // An equal row count is taken as the same rows, so the former level is restored and the rows
    // are built again for it.
    if (GetCount() == rows) {
        m_zoom = before;
        MergeRows();
    }
    return true;
}

const CSession& PriceVolumes::At(int position) const
{
    // By price, positions count from the end of m_shown: with 5 rows, position 0 is index 4.
    return *m_shown.fnGetSession(m_isByPrice ? GetCount() - 1 - position : position, m_isByPrice);
}

int PriceVolumes::FindPosition(int price) const
{
    for (int position = 0; position < GetCount(); ++position) {
        if (At(position).low <= price && price <= At(position).high)
            return position;
    }
    return -1;
}
