/*
 * Folds the trades or bars of a stock key into slots ordered by position, and searches such slots
 * for extremes, ranges, minutes and averages. DaySeries reads on from where it stopped and keeps
 * one step of undo, so that a last record that changes later can be taken back and read anew.
 * TradeSeries wraps a DaySeries and hands a long first pass to a worker thread, which reads a copy
 * of the key. Its Update must be called again after the ready callback to take over the result.
 */
#include "ui/intraday/DaySeries.h"

#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradeVolume.h"
#include "libs/quotes/WorkerSymbols.h"
#include "platform/sys/monitor.h"
#include "util/ProgramLog.h"

#include <algorithm>
#include <atomic>

using namespace market;

namespace {

constexpr int SeriesMinute = 60;
constexpr UINT ExcludedMarkId = 39146;

std::optional<PriceRange> FindRange(DaySlots slots, int DaySlot::* high, int DaySlot::* low)
{
    std::optional<PriceRange> range;
    for (auto& slot : slots) {
        if (!slot.HasPrice())
            continue;
        if (!range)
            range = PriceRange { slot.*high, slot.*low };
        range->Include(PriceRange { slot.*high, slot.*low });
    }
    return range;
}

}

const DaySlot* FindSlot(DaySlots slots, int position)
{
    auto found = std::ranges::lower_bound(slots, position, {}, &DaySlot::position);
    return found != slots.end() && found->position == position ? &*found : nullptr;
}

int GetMinutePosition(const TimeAxis& axis, int time)
{
    // A minute is named by its end: an offset of 125 seconds gives (2 + 1) * 60 = 180, and so does
    // 120.
    return (axis.OffsetOf(time) / SeriesMinute + 1) * SeriesMinute;
}

const DaySlot* FindMinuteOfTrade(DaySlots slots, const TimeAxis& axis, int time)
{
    int position = GetMinutePosition(axis, time);
    auto* slot = FindSlot(slots, position);
    return slot ? slot : FindSlot(slots, position - SeriesMinute); // the closing trade belongs to the minute before it
}

DayExtremes FindExtremes(DaySlots slots)
{
    DayExtremes found;
    for (auto& slot : slots) {
        // The comparisons settle ties: of equal highs or lows the first slot is kept, but of equal
        // volumes the last, by >=.
        if (slot.HasPrice() && (!found.highest || slot.high > found.highest->high))
            found.highest = &slot;
        if (slot.HasPrice() && (!found.lowest || slot.low < found.lowest->low))
            found.lowest = &slot;
        if (slot.volume > 0 && (!found.largest || slot.volume >= found.largest->volume))
            found.largest = &slot;
    }
    return found;
}

std::optional<PriceRange> FindPriceRange(DaySlots slots)
{
    return FindRange(slots, &DaySlot::high, &DaySlot::low);
}

std::optional<PriceRange> FindCloseRange(DaySlots slots)
{
    return FindRange(slots, &DaySlot::close, &DaySlot::close);
}

std::optional<int> MarkedTrades::Update(CStockKey& key)
{
    std::optional<int> earliest;
    // m_read survives between calls, so a call sees the added records alone. The result is the
    // lowest trade index newly marked, or none if the marks bring nothing new.
    for (int count = key.GetTickCurrentIndex(SetSpecialTrades); m_read < count; ++m_read) {
        CString mark;
        key.GetTickFieldString(SetSpecialTrades, m_read, FieldMark, mark);
        int trade = key.GetTickField(SetSpecialTrades, m_read, FieldPosition);
        if (trade >= 0 && mark == GetString(ExcludedMarkId) && m_trades.insert(trade).second)
            earliest = std::min(trade, earliest.value_or(trade));
    }
    return earliest;
}

SeriesSource SeriesSource::OfBars(const CStockAttr& symbol, int set)
{
    return { .set = set, .takesAnyValue = symbol.HasPrice(0) };
}

SeriesSource SeriesSource::OfTrades(const CStockAttr& symbol, int slotSeconds, int set)
{
    return { set, FieldPrice, FieldLastVolume, slotSeconds, symbol.HasPrice(0) };
}

// ---- DaySeries ----------------------------------------------------------------------------------------------------

DaySeries::DaySeries(const SeriesSource& source, const TimeAxis& axis)
    : m_source(source)
    , m_axis(axis)
{
}

std::optional<int> DaySeries::Update(CStockKey& key, const MarkedTrades* marked, const std::stop_token& stop)
{
    std::optional<int> changed;
    auto note = [&](int position) { changed = std::min(position, changed.value_or(position)); };
    auto read = [&](int index) { return marked && marked->Contains(index) ? std::nullopt : ReadRecord(key, index); };

    int count = std::max(0, key.GetTickCurrentIndex(m_source.set));
    // Fewer records than were already read can't be a continuation, so the series starts from
    // nothing and reports a change from position 0.
    if (count < m_read) {
        *this = DaySeries(m_source, m_axis);
        note(0);
    }
    // The last record may change after it was read, or be marked as excluded meanwhile, so it is
    // read again and compared. Only this one can be taken back, as m_undo holds a single step.
    if (m_read > 0 && read(m_read - 1) != m_lastRecord) {
        if (m_lastRecord)
            note(m_lastRecord->position);
        TakeBackLastRecord();
    }
    for (; m_read < count && !stop.stop_requested(); ++m_read) {
        m_lastRecord = read(m_read);
        if (!m_lastRecord)
            continue;
        Fold(*m_lastRecord);
        note(m_lastRecord->position);
    }
    return changed;
}

std::optional<DaySlot> DaySeries::ReadRecord(CStockKey& key, int index) const
{
    auto field = [&](int id) { return key.GetTickField(m_source.set, index, id); };
    auto isValue = [&](int value) { return m_source.takesAnyValue ? value != INT_MIN : value > 0; };
    auto fieldOr = [&](int id, int otherwise) { return isValue(field(id)) ? field(id) : otherwise; };

    int time = field(FieldTime);
    if (!IsValidTimeSeconds(time))
        return {};
    int price = m_source.takesOutside || m_axis.Contains(time) ? field(m_source.field) : INT_MIN;
    // Integer division rounds down to the start of the slot: with slots of 5 seconds, an offset of
    // 63 gives 60.
    int position = m_axis.OffsetOf(time) / m_source.slotSeconds * m_source.slotSeconds;
    auto record = DaySlot::OfPrice(position, time, isValue(price) ? price : INT_MIN);
    if (record.HasPrice() && m_source.field == FieldBarClose) {
        record.open = fieldOr(FieldBarOpen, price);
        // A missing high or low is taken from open and close. An open of 52 and a close of 50 give
        // 52 and 50.
        record.high = fieldOr(FieldBarHigh, std::max(record.open, price));
        record.low = fieldOr(FieldBarLow, std::min(record.open, price));
    }
    if (m_source.volumeField != 0) {
        int bar = m_source.volumeField == FieldLastVolume ? INT_MIN : field(m_source.volumeField);
        int side = field(FieldSide);
        record.volume = std::max(0, bar == INT_MIN ? GetTradeLots(key, m_source.set, index) : bar);
        record.inner = side == SideInner ? record.volume : 0;
        record.outer = side == SideOuter ? record.volume : 0;
    }
    record.first = index;
    record.end = index + 1;
    return record.HasPrice() || record.volume > 0 ? std::optional(record) : std::nullopt;
}

void DaySeries::Fold(const DaySlot& record)
{
    // A position up to that of the last slot is looked up, be it one more record for that slot or
    // a late one for an older. A newer position is appended. Both ways keep the order that the
    // binary searches need.
    bool isLate = !m_slots.empty() && record.position <= m_slots.back().position;
    auto slot = isLate ? std::ranges::lower_bound(m_slots, record.position, {}, &DaySlot::position) : m_slots.end();
    if (slot == m_slots.end() || slot->position != record.position) {
        // Without `before`, the undo means that the slot was new and has to be erased. With it,
        // the old content is put back.
        m_undo = { record.position };
        m_slots.insert(slot, record);
        return;
    }
    m_undo = { record.position, *slot };
    if (record.HasPrice()) {
        slot->open = slot->HasPrice() ? slot->open : record.open;
        slot->high = std::max(slot->high, record.high);
        slot->low = slot->HasPrice() ? std::min(slot->low, record.low) : record.low;
        slot->close = record.close;
    }
    slot->volume = m_source.keepsLargestVolume ? std::max(slot->volume, record.volume) : slot->volume + record.volume;
    slot->inner += record.inner;
    slot->outer += record.outer;
    slot->end = record.end;
}

void DaySeries::TakeBackLastRecord()
{
    --m_read;
    if (!m_lastRecord)
        return;
    auto slot = std::ranges::lower_bound(m_slots, m_undo.position, {}, &DaySlot::position);
    if (m_undo.before)
        *slot = *m_undo.before;
    else
        m_slots.erase(slot);
}

// ---- TradeSeries --------------------------------------------------------------------------------------------------

struct TradeSeries::Job {
    WorkerSymbols symbols;
    std::unique_ptr<CStockKey> data; // frozen
    MarkedTrades marked;
    std::optional<DaySeries> series; // none after a failure
    int count = 0;
    std::atomic<bool> isDone = false;
    std::jthread worker; // last, so that it has ended before the others go
};

TradeSeries::TradeSeries(const SeriesSource& source, const TimeAxis& axis, std::function<void()> onReady)
    : m_series(source, axis)
    , m_onReady(std::move(onReady))
{
}

TradeSeries::~TradeSeries() = default;

int TradeSeries::GetReadCount() const
{
    return m_job ? m_job->count : m_series.GetReadCount();
}

std::optional<int> TradeSeries::Update(CStockKey& key, const MarkedTrades& marked)
{
    if (!m_job) {
        int count = key.GetTickCurrentIndex(m_series.GetSource().set);
        // Only a first pass over more than LongDay records goes to the worker. If no thread can be
        // started, the records are read here at once.
        bool isLongPass = m_series.GetReadCount() == 0 && count > LongDay;
        return isLongPass && StartCalcJob(key, marked) ? std::nullopt : m_series.Update(key, &marked);
    }
    if (!m_job->isDone)
        return {};
    if (m_job->series)
        m_series = std::move(*m_job->series);
    m_job.reset();
    // Reads what arrived since the copy was taken. If the worker ran out of memory, m_series is
    // still unread and gets the whole day here.
    m_series.Update(key, &marked);
    return 0;
}

bool TradeSeries::StartCalcJob(CStockKey& key, const MarkedTrades& marked)
{
    auto job = std::make_unique<Job>();
    job->data = key.fnDupCopy();
    job->marked = marked;
    job->series = m_series;
    job->count = key.GetTickCurrentIndex(m_series.GetSource().set);
    // The lambda refers to the Job itself, not to the pointer, so the reference stays valid when
    // `job` moves into m_job below.
    auto work = [&job = *job, onReady = m_onReady](std::stop_token stop) {
        job.symbols.UseHere();
        try {
            job.series->Update(*job.data, &job.marked, stop);
        } catch (const std::bad_alloc&) {
            job.series.reset();
        }
        // Set before the callback, so that an Update it brings about finds the result ready. The
        // callback runs on the worker thread, and is left out once a stop was requested, as when
        // the Job is destroyed.
        job.isDone = true;
        if (!stop.stop_requested())
            onReady();
    };
    try {
        job->worker = std::jthread(work);
    } catch (const std::system_error& error) {
        WriteProgramLog(LogInformation, "TickChart gets no worker thread: %s", error.what());
        return false;
    }
    m_job = std::move(job);
    return true;
}

int ChooseSlotSeconds(int axisLength, int screenWidth)
{
    // The most seconds a pixel may stand for, and the slot length then used. An axis of 16200
    // seconds on 1920 pixels gives 8 and so slots of 5 seconds; on 1000 pixels it gives 16 and so
    // 15. Above 30, slots last a minute.
    constexpr std::pair<int, int> SlotsUpTo[] = { { 8, 5 }, { 13, 10 }, { 18, 15 }, { 27, 20 }, { 30, 30 } };
    for (auto [secondsPerPixel, slotSeconds] : SlotsUpTo) {
        if (axisLength / std::max(1, screenWidth) <= secondsPerPixel)
            return slotSeconds;
    }
    return SeriesMinute;
}

int GetWidestScreen()
{
    constexpr int UsualWidth = 1920;
    int widest = 0;
    auto* monitors = Services().GetMonitor();
    for (int i = 0; monitors && i < monitors->GetCount(); ++i)
        widest = std::max(widest, monitors->GetAt(i).bounds.Width());
    return widest > 0 ? widest : UsualWidth;
}

std::vector<DaySlot> CalcAveragePrices(DaySlots slots)
{
    std::vector<DaySlot> averages;
    averages.reserve(slots.size());
    double value = 0, volume = 0;
    for (auto& slot : slots) {
        if (!slot.HasPrice())
            continue;
        // A running average of the closes, weighted by volume. 2 lots at 100 and 1 at 103 give 303
        // / 3 = 101; fractions are cut off. Before the first volume there is no average to add.
        value += static_cast<double>(slot.volume) * slot.close;
        volume += static_cast<double>(slot.volume);
        if (volume > 0)
            averages.push_back(DaySlot::OfPrice(slot.position, slot.time, static_cast<int>(value / volume)));
    }
    return averages;
}
