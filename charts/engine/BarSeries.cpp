/*
 * Turns a symbol's records into sorted, repaired bars for a chart and keeps them current. Load
 * chooses the data frequency and gets the first page, LoadOlder puts earlier pages in front, and
 * Update fetches again from the newest record to replace the running bar and append what follows.
 * Both continue from the raw records m_oldest and m_newest, as a bar no longer holds all that
 * Fetch needs. Lookups use binary search and so depend on the order of the bars. Restoration
 * factors are worked out when first asked for and dropped when older bars come in.
 */
#include "charts/engine/BarSeries.h"

#include "charts/engine/Periods.h"
#include "libs/market/Calendar.h"
#include "libs/market/DataSets.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"
#include "pages/settings/ModeData.h"
#include "util/Services.h"
#include "util/SysParam.h"

#include <algorithm>

namespace {

constexpr int AllBars = 1 << 20;
constexpr int SmallestPage = 800;
// Subtracting this turns an adjusted frequency into its plain one, which works only while both
// groups are numbered in the same order.
constexpr int RestoredOffset = FreqAdjustedDay - FreqDay;

bool IsCharted(const CStockKey& key)
{
    return key.GetSymbolType() != market::TypeFutures || key.GetSubType() != market::SubTypeSpread;
}

void AppendRepaired(std::span<const QOHistData> records, std::vector<TABar>& bars)
{
    for (auto& record : records) {
        // The close before comes from the vector itself, so records appended to existing bars
        // continue from the last of them.
        if (auto bar = RepairBar(record, bars.empty() ? 0 : bars.back().close))
            bars.push_back(*bar);
    }
}

}

int GetChartFreq(CStockKey* key, int wanted)
{
    if (!key)
        return wanted;
    // Symbols without adjusted data fall back to the plain day, week or month.
    if (CFrequencyUtility::IsAdjustDWM(wanted) && !key->IsAdjustDataAvailable())
        return wanted - RestoredOffset;
    // Ticks of Hong Kong stocks need the real-time right; without it the chart shows days.
    bool lacksTicks = CFrequencyUtility::IsTick(wanted) && key->GetExchID() == market::ExchangeHongKong
        && key->GetSymbolType() == market::TypeGeneralStock && !CDirectoryExchAuthUtil::IsRT(market::ExchangeHongKong);
    return lacksTicks ? FreqDay : wanted;
}

int GetChartFreq(CStockKey* key, const CModeData* settings)
{
    return settings ? GetChartFreq(key, settings->GetFreqType()) : FreqDay;
}

int GetDataFreq(CStockKey* key, int frequency)
{
    // The position in this list is added to the first code, so its order matters: FreqWeek stands
    // at 1 and becomes 28.
    constexpr int OfExchange[] = { FreqDay, FreqWeek, FreqMonth, FreqQuarter, FreqHalfYear, FreqYear };
    constexpr int FirstOfExchange = 27;
    auto* parameters = Services().GetSysParam();
    auto* found = std::ranges::find(OfExchange, frequency);
    if (!key || !parameters || !parameters->ShowTSEKData || key->GetSymbolType() != market::TypeStock
        || found == std::end(OfExchange))
        return frequency;
    return FirstOfExchange + static_cast<int>(found - OfExchange);
}

bool IsEndOfDayOnly(CStockKey* key)
{
    return key && CExchAuthUtil::IsEOD(key->GetExchID(), key->GetField(market::FieldEntitlement));
}

int UpdateTickOrMinute(CStockKey* key, int frequency)
{
    return key ? key->UpdateTick(CFrequencyUtility::IsMin(frequency) ? market::SetChartMinutes : market::SetTrades) : 0;
}

std::optional<TABar> RepairBar(const QOHistData& record, int lastClose)
{
    // Stands in for missing prices: the close before, or at the very start the larger of the
    // record's own close and open.
    int known = lastClose > 0 ? lastClose : std::max(record.Close, record.Open);
    // Without a date or any usable price there is no bar, so the close of each bar made here is
    // above 0.
    if (record.Date <= 0 || known <= 0)
        return {};
    TABar bar { record.AltDate > 0 ? record.AltDate : record.Date, record.Time };
    bar.open = record.Open > 0 ? record.Open : known;
    bar.close = record.Close > 0 ? record.Close : known;
    // High and low are stretched to enclose open and close: open 100, close 105 and no high or low
    // give 105 and 100.
    bar.high = std::max({ record.High, bar.open, bar.close });
    bar.low = std::min({ record.Low > 0 ? record.Low : bar.open, bar.open, bar.close });
    bar.volume = record.Volume > 0 ? record.Volume : 0;
    return bar;
}

// Prefers the bar with the same key, else the nearest one less than a bar's length away, else
// null. The others must be sorted by key.
const TABar* FindBarBeside(const TABar& bar, std::span<const TABar> others, int frequency)
{
    constexpr int Hour = 60, Day = 24 * Hour;
    auto keyOf = [frequency](const TABar& other) { return GetBarKey(frequency, other.date, other.time); };
    auto later = std::ranges::lower_bound(others, keyOf(bar), {}, keyOf);
    if (later != others.end() && keyOf(*later) == keyOf(bar))
        return &*later;
    auto minuteOf = [](const TABar& other) {
        // Counting days as well lets the distance reach across midnight.
        return market::DaysSince1970(other.date) * Day + other.time / 10000 * Hour + other.time / 100 % 100;
    };
    const TABar* nearest = nullptr;
    // For 5-minute bars, one at 9:07 is beside 9:05, but one at 9:10 is not.
    int distance = CFrequencyUtility::GetMinutes(frequency); // from there on they don't overlap
    // Only the neighbours on both sides of the insertion point can be nearest. If both are equally
    // far, the earlier one wins; an empty list gives null.
    for (auto other = later == others.begin() ? later : std::prev(later); other != others.end() && other <= later;
        ++other) {
        if (int away = std::abs(minuteOf(*other) - minuteOf(bar)); away < distance) {
            nearest = &*other;
            distance = away;
        }
    }
    return nearest;
}

std::vector<double> FindRestorations(CStockKey& key, int frequency, std::span<const TABar> bars)
{
    std::vector<double> restorations(bars.size(), 1);
    if (!CFrequencyUtility::IsAdjustDWM(frequency))
        return restorations;
    std::vector<TABar> plain;
    // The same periods without adjustment, repaired in the same way, so that the closes can be
    // compared.
    AppendRepaired(key.GetNewKData(frequency - RestoredOffset, -1, 0, AllBars, 0, true, true), plain);
    auto periodOf = [frequency](const TABar& bar) { return GetPeriodOf(frequency, bar.date); };
    // The newest bar is never restored, and its close still changes.
    for (size_t row = 0, other = 0; row + 1 < bars.size(); ++row) {
        // Both lists ascend, so one pass is enough. Periods are compared, not dates, as the two
        // bars of a week or month need not bear the same date.
        while (other < plain.size() && periodOf(plain[other]) < periodOf(bars[row]))
            ++other;
        // An adjusted close of 90 against a plain one of 100 gives 0.9. Rows without a counterpart
        // keep 1.
        if (other < plain.size() && periodOf(plain[other]) == periodOf(bars[row]))
            restorations[row] = 1.0 * bars[row].close / plain[other].close;
    }
    return restorations;
}

bool BarSeries::Load(CStockKey& key, int frequency, int leastCount)
{
    Clear();
    // Only the pointer is kept, so the key must live until Clear or the next Load.
    m_key = &key;
    m_frequency = frequency;
    m_dataFrequency = GetDataFreq(&key, frequency);
    key.UpdateQuote();
    if (IsIntraday(frequency))
        UpdateTickOrMinute(&key, frequency);
    bool isReadInLots = key.GetExchID() == market::ExchangeTaiwan || key.GetExchID() == market::ExchangeEmerging;
    m_volumeUnit = isReadInLots ? 1 : key.GetDBLotSize(m_dataFrequency);
    LoadOlder(leastCount);
    return !m_bars.empty();
}

void BarSeries::Clear()
{
    m_key = nullptr;
    m_bars.clear();
    m_restorations.clear();
    m_hasOlder = false;
}

// Backward without the record itself, forward with it.
std::vector<QOHistData> BarSeries::Fetch(const QOHistData* from, int count, bool isBackward) const
{
    if (!m_key || !IsCharted(*m_key))
        return {};
    if (!from)
        return m_key->GetNewKData(m_dataFrequency, -1, 0, count, 0, true, true);
    return m_key->GetNewKData(m_dataFrequency, from->Date, from->Time, count, from->Stamp, isBackward, !isBackward);
}

bool BarSeries::CanReachBackTo(int date) const
{
    constexpr int MostBars = 50'000;
    // The date of the oldest bar itself still counts as reachable, since a page may begin in the
    // middle of a day.
    return m_hasOlder && !m_bars.empty() && GetCount() < MostBars && m_bars.front().date >= date;
}

int BarSeries::LoadOlder(int leastCount)
{
    if (!m_bars.empty() && !m_hasOlder)
        return 0;
    // Intraday pages are at least as large as what is loaded, so going far back takes few
    // requests: 800, 800, 1600, 3200. Other frequencies are asked for at once.
    int count
        = IsIntraday(m_frequency) ? std::min(std::max({ leastCount, GetCount(), SmallestPage }), AllBars) : AllBars;
    auto records = Fetch(m_bars.empty() ? nullptr : &m_oldest, count, true);
    // A full page suggests that there is more. If it happened to be the last, the next call gets
    // nothing and clears the flag.
    m_hasOlder = std::ssize(records) == count;
    if (records.empty())
        return 0;
    m_oldest = records.front();
    // Later pages only reach further back, so the newest record is set by the first one.
    if (m_bars.empty())
        m_newest = records.back();
    std::vector<TABar> older;
    older.reserve(records.size() + m_bars.size());
    AppendRepaired(records, older);
    int added = static_cast<int>(older.size());
    older.insert(older.end(), m_bars.begin(), m_bars.end());
    m_bars = std::move(older);
    // The factors are stored by row, and all rows have moved.
    m_restorations.clear();
    return added;
}

// The service makes the running bar as it made the others, so nothing is merged here and no volume counts twice.
std::optional<BarSeries::Change> BarSeries::Update()
{
    if (m_bars.empty()) {
        // A series that was empty at first gets its first bars here.
        int added = LoadOlder(0);
        return added > 0 ? std::optional(Change { 0, added }) : std::nullopt;
    }
    auto records = Fetch(&m_newest, AllBars, false);
    auto keyOf = [](const QOHistData& record) { return std::tuple(record.Date, record.Time, record.Stamp); };
    // The request includes the newest known record, so the answer must begin with it. If it
    // doesn't, the bars are left as they are and the caller is told.
    if (records.empty() || keyOf(records.front()) != keyOf(m_newest))
        return Change { .isWithdrawn = true };
    int count = GetCount();
    auto last = m_bars.back();
    // The running bar is built anew from its record. With 100 bars and three records, 99 remain,
    // 102 result, and the change is { 99, 2 }: the first changed row and the number added.
    m_bars.pop_back();
    AppendRepaired(records, m_bars);
    if (GetCount() < count) // its record has lost all prices
        m_bars.push_back(last);
    m_newest = records.back();
    if (GetCount() == count && m_bars.back() == last)
        return {};
    return Change { count - 1, GetCount() - count };
}

int BarSeries::GetReference(int bar) const
{
    // Today's daily bar is measured against the reference price of the quote, if there is one;
    // other bars against the close before, and the first bar gets 0.
    bool isOfToday
        = m_frequency == FreqDay && bar + 1 == GetCount() && m_key && m_bars[bar].date == m_key->GetTradingDate();
    if (int reference = isOfToday ? m_key->GetField(market::FieldReference) : 0; reference > 0)
        return reference;
    return bar > 0 ? m_bars[bar - 1].close : 0;
}

std::optional<int> BarSeries::Find(int date, int time) const
{
    auto keyOf = [this](const TABar& bar) { return GetBarKey(m_frequency, bar.date, bar.time); };
    auto key = GetBarKey(m_frequency, date, time);
    auto found = std::ranges::lower_bound(m_bars, key, {}, keyOf);
    // Only an exact key counts; lower_bound alone would also return the next later bar.
    if (date <= 0 || found == m_bars.end() || keyOf(*found) != key)
        return {};
    return static_cast<int>(found - m_bars.begin());
}

std::optional<double> BarSeries::GetRestoration(int date) const
{
    auto bar = CFrequencyUtility::IsAdjustDWM(m_frequency) ? Find(date, 0) : std::nullopt;
    if (!bar)
        return {};
    // A bar was found, so Load has set m_key. The result is kept for later calls.
    if (m_restorations.empty())
        m_restorations = FindRestorations(*m_key, m_frequency, m_bars);
    // Bars that Update appended after the factors were worked out have none yet and count as 1.
    return *bar < std::ssize(m_restorations) ? m_restorations[*bar] : 1;
}

// Every day is taken to have the bars of one of the loaded days.
std::optional<int> BarSeries::PlaceOlder(int date, int time) const
{
    // Dates from the oldest bar on are refused, as Find can look for those.
    if (m_bars.empty() || date <= 0 || !IsIntraday(m_frequency)
        || GetBarKey(m_frequency, date, time) >= GetBarKey(m_frequency, m_bars.front().date, m_bars.front().time))
        return {};
    auto& oldest = m_bars.front();
    // A day from the middle serves as the pattern, since the first and last loaded days may be
    // incomplete.
    auto day = std::ranges::equal_range(m_bars, m_bars[m_bars.size() / 2].date, {}, &TABar::date);
    auto placeInDay = [&](int at) { return std::ranges::lower_bound(day, at, {}, &TABar::time) - day.begin(); };
    // With 270 bars a day, the oldest bar at place 100 and the wanted one at place 40 a trading
    // day earlier, the result is 40 - 100 - 270 = -330. It is at most -1, as the wanted bar lies
    // before row 0.
    auto days = market::TradingDayNumber(oldest.date) - market::TradingDayNumber(date);
    return static_cast<int>(
        std::min(placeInDay(time) - placeInDay(oldest.time) - days * std::ssize(day), std::ptrdiff_t { -1 }));
}
