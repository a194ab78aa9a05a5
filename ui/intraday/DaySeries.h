#pragma once

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "ui/intraday/PriceScale.h"
#include "ui/intraday/TimeAxis.h"

#include <algorithm>
#include <functional>
#include <set>
#include <span>
#include <thread>

// What a chart shows at one place of its horizontal axis.
struct DaySlot {
    int position = 0; // the offset on a TimeAxis, or the tick of a TickAxis
    int time = 0; // of its first record
    int open = INT_MIN;
    int high = INT_MIN;
    int low = INT_MIN;
    int close = INT_MIN;
    std::int64_t volume = 0;
    std::int64_t inner = 0; // the part traded at the bid
    std::int64_t outer = 0;
    int first = 0; // its records
    int end = 0;
    bool operator==(const DaySlot&) const = default;

    static DaySlot OfPrice(int position, int time, int price) { return { position, time, price, price, price, price }; }
    bool HasPrice() const { return close != INT_MIN; }
};

using DaySlots = std::span<const DaySlot>; // by ascending position

const DaySlot* FindSlot(DaySlots slots, int position);
// The service stamps a minute with its end: these give the minute that a trade belongs to.
int GetMinutePosition(const TimeAxis& axis, int time);
const DaySlot* FindMinuteOfTrade(DaySlots slots, const TimeAxis& axis, int time);

// For what is made anew rather than kept up: the first position at which the new items differ, if any.
template <class Item> std::optional<int> ReplaceItems(std::vector<Item>& items, std::vector<Item> fresh)
{
    auto [old, now] = std::ranges::mismatch(items, fresh);
    int position = std::min(old == items.end() ? INT_MAX : old->position, now == fresh.end() ? INT_MAX : now->position);
    items = std::move(fresh);
    return position == INT_MAX ? std::nullopt : std::optional(position);
}

// Null where no slot has a price, or a volume.
struct DayExtremes {
    const DaySlot* highest = nullptr;
    const DaySlot* lowest = nullptr;
    const DaySlot* largest = nullptr; // the last of equals
};
DayExtremes FindExtremes(DaySlots slots);
std::optional<PriceRange> FindPriceRange(DaySlots slots);
std::optional<PriceRange> FindCloseRange(DaySlots slots);

// The trades of a day that charts leave out.
class MarkedTrades {
public:
    // Takes the new records of market::SetSpecialTrades. The earliest trade that they mark, if any.
    std::optional<int> Update(CStockKey& key);
    bool Contains(int trade) const { return m_trades.contains(trade); }

private:
    std::set<int> m_trades;
    int m_read = 0;
};

struct SeriesSource {
    int set = market::SetMinutes;
    int field = market::FieldBarClose; // with this one, the records' open, high and low count too
    int volumeField = market::FieldBarVolume; // 0: none
    int slotSeconds = 60;
    bool takesAnyValue = false; // zero and negative ones, as of spreads and differences
    bool takesOutside = false; // prices at times between and beside the sessions; volumes always count
    bool keepsLargestVolume = false; // of a slot's records, not their sum
    bool operator==(const SeriesSource&) const = default;

    static SeriesSource OfBars(const CStockAttr& symbol, int set = market::SetMinutes);
    static SeriesSource OfTrades(const CStockAttr& symbol, int slotSeconds, int set = market::SetTrades);
    static SeriesSource OfValues(int set, int field) { return { set, field, 0, 60, true }; }
};

// A data set gathered into slots of equal length. It reads each record once, except the last, which may be a running
// minute; after a correction of earlier records, begin with a new one.
class DaySeries {
public:
    DaySeries(const SeriesSource& source, const TimeAxis& axis);

    // The position of the first slot that has changed, if any.
    std::optional<int> Update(CStockKey& key, const MarkedTrades* marked = nullptr, const std::stop_token& stop = {});

    DaySlots GetSlots() const { return m_slots; }
    const SeriesSource& GetSource() const { return m_source; }
    int GetReadCount() const { return m_read; }

private:
    struct Undo {
        int position = 0;
        std::optional<DaySlot> before;
    };

    std::optional<DaySlot> ReadRecord(CStockKey& key, int index) const;
    void Fold(const DaySlot& record);
    void TakeBackLastRecord();

    SeriesSource m_source;
    TimeAxis m_axis;
    std::vector<DaySlot> m_slots;
    int m_read = 0;
    std::optional<DaySlot> m_lastRecord;
    Undo m_undo;
};

// A series of trades, whose first pass over a long day runs on a worker.
class TradeSeries {
public:
    static constexpr int LongDay = 3000; // trades

    // `onReady` is called on the worker's thread; the next Update then takes the result.
    TradeSeries(const SeriesSource& source, const TimeAxis& axis, std::function<void()> onReady);
    ~TradeSeries(); // stops the worker, and waits for it

    std::optional<int> Update(CStockKey& key, const MarkedTrades& marked);
    bool IsLoading() const { return m_job != nullptr; }
    DaySlots GetSlots() const { return m_series.GetSlots(); } // none while loading
    int GetReadCount() const;

private:
    struct Job;

    bool StartCalcJob(CStockKey& key, const MarkedTrades& marked);

    DaySeries m_series;
    std::function<void()> m_onReady;
    std::unique_ptr<Job> m_job;
};

// The slot length that gives the widest screen about one slot a pixel: 5 to 30 seconds, or 60 for a day too long for
// it.
int ChooseSlotSeconds(int axisLength, int screenWidth);
int GetWidestScreen();

// The day's average price at each slot; `slots` has the volumes.
std::vector<DaySlot> CalcAveragePrices(DaySlots slots);
