/*
 * Reads one data set of a stock key as a list of ticks and searches it by time or by pixel. Single
 * ticks come straight from the key, with INT_MIN standing for a missing price. Both searches rest
 * on one bisection, CountWhile, which relies on times that ascend once the axis has unwrapped them
 * past midnight. ReadSlots and SampleAt turn ticks into chart slots.
 */
#include "ui/intraday/TickList.h"

#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradeVolume.h"
#include "services/StockMgr.h"
#include "ui/intraday/DayPlot.h"

int TickList::GetTickCount() const
{
    return std::max(0, m_key.GetTickCurrentIndex(m_set));
}

int TickList::GetTickField(int tick, int field) const
{
    return m_key.GetTickField(m_set, tick, field);
}

CString TickList::GetTickFieldText(int tick, int field, int mode) const
{
    CString text;
    m_key.GetTickFieldString(m_set, tick, field, text, mode);
    return text;
}

int TickList::GetPrice(int tick) const
{
    int price = GetTickField(tick, market::FieldPrice);
    return m_key.HasPrice(price) ? price : INT_MIN;
}

int TickList::GetVolume(int tick) const
{
    return GetTradeLots(m_key, m_set, tick);
}

CString TickList::DescribeTrade(int tick) const
{
    constexpr UINT TradeText = 43756;
    auto quote = [&](int field) { return FormatPriceText(m_key, m_key.GetField(field)); };
    auto volume = [&](int field, int value) { return FormatChartVolume(m_key, value, field); };
    CString name, text;
    m_key.GetName(name);
    text.Format(TradeText, name, FormatClock(GetTime(tick)), FormatPriceText(m_key, GetPrice(tick)),
        AreTradesWithheld(m_key) ? CString("--") : volume(market::FieldLastVolume, GetVolume(tick)),
        quote(market::FieldOpen), quote(market::FieldHigh), quote(market::FieldLow), quote(market::FieldReference),
        volume(market::FieldVolume, GetTickField(tick, market::FieldVolume)));
    return text;
}

int TickList::CountWhile(const std::function<bool(int)>& isBefore) const
{
    // Ticks below low satisfy the condition, those from high on do not. The probe steps back from
    // a tick without a time to the nearest timed one; if there is none down to low, the stretch
    // counts as satisfied, like what lies before it. Setting high to timed, not middle, leaves
    // untimed ticks behind a failing one on its side.
    int low = 0;
    for (int high = GetTickCount(); low < high;) {
        int middle = low + (high - low) / 2, timed = middle;
        while (timed >= low && !IsValidTimeSeconds(GetTime(timed)))
            --timed;
        if (timed < low || isBefore(GetTime(timed)))
            low = middle + 1;
        else
            high = timed;
    }
    return low;
}

int TickList::CountUpTo(int time) const
{
    // Both sides are unwrapped, so that on a night axis 02:00 compares as 26:00 and comes after
    // 23:00.
    return CountWhile([&, last = m_axis.Unwrap(time)](int each) { return m_axis.Unwrap(each) <= last; });
}

std::optional<int> TickList::FindLastAtOrBefore(int time) const
{
    int tick = CountUpTo(time) - 1;
    while (tick >= 0 && GetPrice(tick) == INT_MIN)
        --tick;
    return tick >= 0 ? std::optional(tick) : std::nullopt;
}

std::optional<int> TickList::FindNearestToX(const CRect& area, int x) const
{
    int count = GetTickCount();
    if (count == 0)
        return {};
    auto xOf = [&](int tick) { return m_axis.TimeToX(area, GetTime(tick)); };
    int next = CountWhile([&](int time) { return m_axis.TimeToX(area, time) <= x; });
    // Here x lies left of the first tick, or on or past the last, so there is no pair to compare.
    if (next == 0 || next == count)
        return std::max(0, next - 1);
    // With ticks at 10 and 14, x = 12 is 2 away from both, and the strict comparison picks the
    // later.
    return x - xOf(next - 1) < xOf(next) - x ? next - 1 : next;
}

std::vector<DaySlot> TickList::ReadSlots(int first, const MarkedTrades* marked) const
{
    std::vector<DaySlot> slots;
    for (int tick = first, count = GetTickCount(); tick < count; ++tick) {
        if (marked && marked->Contains(tick))
            continue;
        auto& slot = slots.emplace_back(DaySlot::OfPrice(tick, GetTime(tick), GetPrice(tick)));
        slot.volume = std::max(0, GetVolume(tick));
        slot.first = tick;
        slot.end = tick + 1;
    }
    return slots;
}

std::vector<DaySlot> TickList::SampleAt(DaySlots slots) const
{
    std::vector<DaySlot> samples;
    for (auto& slot : slots) {
        // Slots that share a time reuse the last sample and save a search. A slot without a valid
        // time, or before the first price, yields no sample.
        if (!samples.empty() && samples.back().time == slot.time)
            samples.push_back(DaySlot::OfPrice(slot.position, slot.time, samples.back().close));
        else if (auto tick = IsValidTimeSeconds(slot.time) ? FindLastAtOrBefore(slot.time) : std::nullopt)
            samples.push_back(DaySlot::OfPrice(slot.position, slot.time, GetPrice(*tick)));
    }
    return samples;
}

std::unique_ptr<CStockKey> OpenStockKey(const CString& symbol)
{
    auto key = GetSymbolHub() ? GetSymbolHub()->CreateStockKey(symbol, 1) : nullptr;
    if (key)
        key->UpdateQuote();
    return key;
}

bool AreTradesWithheld(const CStockAttr& symbol)
{
    return symbol.GetSymbolType() == market::TypeGeneralStock && symbol.GetExchID() == market::ExchangeHongKong
        && !CDirectoryExchAuthUtil::IsRT(market::ExchangeHongKong);
}
