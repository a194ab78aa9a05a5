/*
 * Collects traded volume by price. The rows stay sorted by price with one row for each price,
 * which lets RowAt find or insert by binary search. A second array holds row indexes by falling
 * volume; it is made on request by fnSortByVolumeEx and dropped whenever rows are inserted, merged
 * or removed.
 */
#include "libs/quotes/PriceVolume.h"

#include <algorithm>
#include <numeric>

void CSessionArray::fnRemoveAll()
{
    m_sessions.clear();
    m_byVolume.clear();
}

const CSession* CSessionArray::fnGetSession(int index, bool byPrice) const
{
    if (index < 0 || index >= fnGetSize())
        return nullptr;
    // Without a volume order that matches the rows in number, the index counts by price even when
    // volume order was asked for.
    auto isSorted = m_byVolume.size() == m_sessions.size();
    auto place = byPrice || !isSorted ? index : m_byVolume[index];
    return &m_sessions[place];
}

// The reference holds only until the next insertion, which may move the rows.
CSession& CSessionArray::RowAt(std::int32_t price)
{
    auto row = std::ranges::lower_bound(m_sessions, price, {}, &CSession::price);
    if (row == m_sessions.end() || row->price != price) {
        row = m_sessions.insert(row, CSession { price, price, price, 0, 0, 0 });
        // The insertion shifts the rows behind it, so the stored indexes would point to wrong
        // ones.
        m_byVolume.clear();
    }
    return *row;
}

// Adds to the volume of the row rather than replacing it. Returns 1 when the tick was taken and 0
// when it had no volume; zero and negative prices are accepted.
int CSessionArray::fnReplaceTick(std::int32_t price, double volume)
{
    if (volume <= 0)
        return 0;
    RowAt(price).volume += volume;
    return 1;
}

int CSessionArray::fnReplaceTickVerT(std::int32_t price, double volume)
{
    return price > 0 ? fnReplaceTick(price, volume) : 0;
}

int CSessionArray::fnAddRangeVerT(const CSession& session)
{
    if (session.price <= 0 || session.volume <= 0)
        return 0;
    auto& row = RowAt(session.price);
    row.volume += session.volume;
    row.high = std::max(row.high, session.high);
    row.low = std::min(row.low, session.low);
    return 1;
}

void CSessionArray::fnAppendArray(const CSessionArray& other)
{
    // Inserting rows while walking the same array would break the loop. Appended to itself, the
    // array doubles its volumes.
    auto added = other.m_sessions; // it may be this array
    for (auto& session : added) {
        auto& row = RowAt(session.price);
        row.volume += session.volume;
        row.high = std::max(row.high, session.high);
        row.low = std::min(row.low, session.low);
    }
}

// Merges rows into at most count bands of equal price width. Bands without a row are left out, so
// fewer may remain.
void CSessionArray::fnShrink(int count)
{
    if (count <= 0 || fnGetSize() <= count)
        return;
    auto first = m_sessions.front().price;
    // In 64 bits, as the difference of two prices and its product with count may exceed an int.
    auto range = static_cast<std::int64_t>(m_sessions.back().price) - first + 1;
    std::vector<CSession> bands;
    auto lastBand = std::int64_t { -1 };
    auto largest = 0.0;
    for (auto& session : m_sessions) {
        // Prices 100 to 109 in 2 bands have a range of 10: 104 gives 4 * 2 / 10 = 0 and 105 gives
        // 1. The last price always stays below count.
        auto band = (static_cast<std::int64_t>(session.price) - first) * count / range;
        if (band != lastBand) {
            bands.push_back(session);
            lastBand = band;
            largest = session.volume;
            continue;
        }
        auto& merged = bands.back();
        merged.volume += session.volume;
        merged.high = std::max(merged.high, session.high);
        merged.low = std::min(merged.low, session.low);
        // A band takes the price of its largest single row, not of its sum; at equal volumes the
        // lower price stays.
        if (session.volume > largest) {
            largest = session.volume;
            merged.price = session.price;
        }
    }
    m_sessions = std::move(bands);
    m_byVolume.clear();
}

// Sorts indexes, so the rows keep their price order; equal volumes stay in order of price. Call it
// again after volumes were added.
void CSessionArray::fnSortByVolumeEx()
{
    m_byVolume.resize(m_sessions.size());
    std::iota(m_byVolume.begin(), m_byVolume.end(), 0);
    std::ranges::stable_sort(m_byVolume, std::greater {}, [this](int index) { return m_sessions[index].volume; });
}

double CSessionArray::fnGetMaxVolume() const
{
    auto largest = std::ranges::max_element(m_sessions, {}, &CSession::volume);
    // An empty array has no largest row and gives 0.
    return largest == m_sessions.end() ? 0 : largest->volume;
}
