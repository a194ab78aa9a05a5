/*
 * Turns the records of a data set into the values that an intraday indicator draws, by position on
 * the time axis. Calculate picks the source key and feeds new records through ReadRecord, which
 * reads the plain fields, lets ReadOwnValues handle the indicators with rules of their own and
 * derives the third value from the first two where the indicator asks for it. Store then files the
 * item in m_items, which FindItemOfTrade searches. A missing value is NoNumber, and the
 * subtractions and quotients pass it on instead of counting it as zero.
 */
#include "panes/tick/chart/IndValue.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "ui/intraday/TickList.h"

#include <algorithm>
#include <cmath>

using namespace market;

namespace {

constexpr int ValueMinute = 60;

double Subtract(double one, double other)
{
    return one == ::NoNumber || other == ::NoNumber ? ::NoNumber : one - other;
}

double Derive(const IntradayIndicator& indicator, double first, double second)
{
    using enum IntradayIndicator::Needs;
    bool lacksFirst = first <= 0 && (indicator.needs == NeedsFirst || indicator.needs == NeedsBoth);
    bool lacksSecond = second <= 0 && (indicator.needs == NeedsSecond || indicator.needs == NeedsBoth);
    if (first == ::NoNumber || second == ::NoNumber || lacksFirst || lacksSecond)
        return ::NoNumber;
    if (indicator.step == IntradayIndicator::Difference)
        return first - second;
    // A share takes the sum as the whole, other steps the second value: 30 and 10 give 75 as a
    // share, else 300. A whole of zero or less gives no number, which also avoids a division by
    // zero.
    double whole = indicator.step == IntradayIndicator::Share ? first + second : second;
    return whole > 0 ? first / whole * 100 : ::NoNumber;
}

// What has the index for the key's day: the symbol that is attached to it, else the key itself.
CStockKey* FindVixKey(CStockKey& key)
{
    key.UpdateOtherQuote();
    auto* source = key.next ? key.next.get() : &key;
    return source->UpdateTick(SetVolatilityIndex) > 0
            && source->GetField(FieldTradingDay) == key.GetField(FieldTradingDay)
        ? source
        : nullptr;
}

}

void ExtendSessionsForVix(CStockKey& key, TimeAxis& axis)
{
    if (auto* source = FindVixKey(key)) {
        TickList records(*source, axis, SetVolatilityIndex);
        int first = records.GetTime(0), last = records.GetTime(records.GetTickCount() - 1);
        if (IsValidTimeSeconds(first) && IsValidTimeSeconds(last))
            axis.Cover(first, last);
    }
}

// Items are a minute wide, except on a tick axis, where lines get one per second and bars keep the
// minute.
CIndValue::CIndValue(const IntradayIndicator& indicator, CStockKey& key, const TimeAxis& axis, bool isTickAxisMode)
    : m_indicator(indicator)
    , m_key(key)
    , m_type(key.GetSymbolType())
    , m_source(indicator.GetSource(m_type))
    , m_axis(axis)
    , m_itemSeconds(isTickAxisMode && indicator.lineStyle != IntradayIndicator::Bars ? 1 : ValueMinute)
{
    for (int set : indicator.GetDataSets(m_type))
        key.AddTickID(set);
}

std::size_t CIndValue::GetFirstDrawnValue() const
{
    return GetLineStyle() == IntradayIndicator::TwoLines || GetLineStyle() == IntradayIndicator::ThreeLines ? 0 : 2;
}

bool CIndValue::IsFedBy(const char* otherSymbol) const
{
    bool isFedByAttached = m_indicator.id == IndicatorVix || m_indicator.id == IndicatorIntrinsicValue;
    return isFedByAttached && m_key.next && m_key.next->IsMyID(otherSymbol);
}

bool CIndValue::IsWithheld() const
{
    return m_indicator.lineStyle == IntradayIndicator::Bars
        && CExchAuthUtil::IsTWClose(m_key.GetExchID(), m_key.GetField(FieldEntitlement))
        && CExchAuthUtil::IsInTradingTime(m_key.GetField(FieldState));
}

int CIndValue::CountRecords(CStockKey& source) const
{
    // The intrinsic value begins with that of the previous close.
    if (m_indicator.id == IndicatorIntrinsicValue)
        return 1 + source.GetInnerValueCurrentIndex();
    return std::max(0, source.GetTickCurrentIndex(m_source.set));
}

std::optional<int> CIndValue::Calculate()
{
    std::optional<int> changed;
    auto* source = IsWithheld() ? nullptr : m_indicator.id == IndicatorVix ? FindVixKey(m_key) : &m_key;
    int count = source ? CountRecords(*source) : 0;
    // Fewer records than before, or none while withheld, make the old items void, and the change
    // counts from position 0.
    if (count < m_processedCount) {
        m_items.clear();
        m_processedCount = 0;
        changed = 0;
    }
    // The last record may still have been growing when it was read, so it is read again: with 10
    // processed and 12 present the loop takes 9, 10 and 11.
    for (int index = std::max(0, m_processedCount - 1); index < count; ++index) {
        if (auto item = ReadRecord(*source, index); item && Store(*item))
            changed = std::min(item->position, changed.value_or(INT_MAX));
    }
    m_processedCount = count;
    return changed;
}

int CIndValue::GetPosition(int time) const
{
    return m_axis.OffsetOf(time) / m_itemSeconds * m_itemSeconds;
}

double CIndValue::ReadField(CStockKey& source, int index, int field) const
{
    double value = source.GetTickField(m_source.set, index, field);
    if (m_source.set != SetMarketOrders || m_type != TypeMarketIndex)
        return value;
    for (int warrants : { SetCallWarrantOrders, SetPutWarrantOrders })
        value = Subtract(value, source.GetTickField(warrants, index, field));
    return value;
}

std::optional<IndValueItem> CIndValue::ReadRecord(CStockKey& source, int index) const
{
    IndValueItem item { 0, source.GetTickField(m_source.set, index, FieldTime) };
    // With a count the value becomes an average: 6000 over 20 with a divisor of 1 gives 300. A
    // count of zero gives 0, not a missing value; without a count field the divisor alone applies.
    for (std::size_t i = 0; i < item.Value.size(); ++i) {
        double value = m_source.fields[i] != 0 ? ReadField(source, index, m_source.fields[i]) : ::NoNumber;
        double count = m_source.counts[i] != 0 ? ReadField(source, index, m_source.counts[i]) : 1;
        if (value != ::NoNumber && count != ::NoNumber)
            item.Value[i] = count > 0 ? value / count / m_source.divisor : 0;
    }
    // Has to run before Derive, which works on the first two values that some cases set here.
    ReadOwnValues(source, index, item);
    if (m_indicator.step != IntradayIndicator::AsRead)
        item.Value[2] = Derive(m_indicator, item.Value[0], item.Value[1]);
    if (!IsValidTimeSeconds(item.Time) || item.Value == IndValueItem().Value)
        return {};
    item.position = GetPosition(item.Time);
    item.Time = std::max(1, item.Time / m_itemSeconds * m_itemSeconds);
    return item;
}

void CIndValue::ReadOwnValues(CStockKey& source, int index, IndValueItem& item) const
{
    auto& values = item.Value;
    switch (m_indicator.id) {
    case IndicatorBidEagerness:
    case IndicatorAskEagerness: {
        int orders = m_indicator.id == IndicatorBidEagerness ? FieldTotalBidVolume : FieldTotalAskVolume;
        if (m_type == TypeMarketIndex) {
            values[1] = Subtract(source.GetTickField(SetOrderStatistics, index, orders),
                source.GetTickField(SetOrderStatistics, index, FieldTradedLots));
        }
        break;
    }
    case IndicatorMoneyFlow:
        values[1] = source.GetFundFlowTickField(index);
        break;
    case IndicatorBasis:
    case IndicatorSpread:
        values[2] = values[2] == 0 ? ::NoNumber : values[2]; // the spot hasn't opened
        break;
    case IndicatorIntrinsicValue:
        // Record 0 is the previous close, placed at the opening, so record 1 is entry 0 of the
        // key's own list.
        item.Time = index == 0 ? m_axis.GetOpeningTime() : source.GetInnerValueTickField(index - 1, FieldTime);
        values[2]
            = index == 0 ? source.GetInnerValueByPreClose() : source.GetInnerValueTickField(index - 1, FieldPrice);
        break;
    case IndicatorVix:
        values[2] = values[2] == ::NoNumber ? ::NoNumber : values[2] / std::pow(10.0, source.GetDecimalPt());
        break;
    case IndicatorBidsLessTrades:
    case IndicatorAsksLessTrades:
    case IndicatorOrdersLessTrades: {
        // The traded volume is taken from the bar with exactly the record's time. If there is
        // none, the subtraction turns all values into NoNumber rather than use a bar of another
        // time.
        TickList minutes(source, m_axis, SetChartMinutes);
        int minute = minutes.CountUpTo(item.Time) - 1;
        double traded
            = minutes.GetTime(minute) == item.Time ? minutes.GetTickField(minute, FieldBarTotalVolume) : ::NoNumber;
        for (auto& value : values)
            value = Subtract(value, traded);
        break;
    }
    case IndicatorLargePower:
    case IndicatorRetailPower:
    case IndicatorLargeMinutePower:
    case IndicatorRetailMinutePower:
        ReadPower(index, item);
        break;
    default:
        break;
    }
}

// Sold, bought and their balance, of the day or of the record's minute.
void CIndValue::ReadPower(int index, IndValueItem& item) const
{
    bool isLarge = m_indicator.id == IndicatorLargePower || m_indicator.id == IndicatorLargeMinutePower;
    // Relies on the minute variants having the higher ids. They walk back to the last record of an
    // earlier minute, and the growth since then is the minute's own: a total of 500 after 320
    // gives 180. The day variants stay at -1, which stands for no earlier record.
    int before = m_indicator.id >= IndicatorLargeMinutePower ? index - 1 : -1;
    while (before >= 0 && GetPosition(m_key.GetTickField(m_source.set, before, FieldTime)) == GetPosition(item.Time))
        --before;
    auto growth = [&](int field) {
        auto total = [&](int record) { return std::max(0, m_key.GetTickField(m_source.set, record, field)); };
        return static_cast<double>(total(index) - total(before));
    };
    item.Value[0] = isLarge ? growth(FieldLargeSold) + growth(FieldSecondLargeSold)
                            : growth(FieldRetailSold) + growth(FieldSecondRetailSold);
    item.Value[1] = isLarge ? growth(FieldLargeBought) + growth(FieldSecondLargeBought)
                            : growth(FieldRetailBought) + growth(FieldSecondRetailBought);
    item.Value[2] = item.Value[1] - item.Value[0];
}

bool CIndValue::Store(const IndValueItem& item)
{
    // Later records of the same position replace the item, so the list stays sorted and free of
    // duplicates. An equal item returns false, which keeps Calculate from reporting a change.
    auto place = std::ranges::lower_bound(m_items, item.position, {}, &IndValueItem::position);
    if (place != m_items.end() && place->position == item.position)
        return std::exchange(*place, item) != item;
    m_items.insert(place, item);
    return true;
}

const IndValueItem* CIndValue::FindItemOfTrade(int time) const
{
    // Records of these sets carry the end of their minute, so the trade's position comes from
    // GetMinutePosition instead of rounding down.
    bool isStampedAtEnd
        = m_source.set == SetRunningTotals || m_source.set == SetChartMinutes || m_source.set == SetMinutes;
    int position = isStampedAtEnd ? GetMinutePosition(m_axis, time) : GetPosition(time);
    // Takes the last item at or before the position: with items at 0, 60 and 180, position 120
    // finds the one at 60. Before the first item there is none.
    auto after = std::ranges::upper_bound(m_items, position, {}, &IndValueItem::position);
    return after == m_items.begin() ? nullptr : &after[-1];
}
