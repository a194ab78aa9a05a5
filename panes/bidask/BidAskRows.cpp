/*
 * Reads the day's records of one or more data sets, adds them up by index and thins them out to
 * the chosen frequency. Load brings the sets up to date and starts afresh, while Update goes on
 * from the last record read and starts over only if the sets have changed or the records have
 * become fewer. INT_MIN stands for a missing figure throughout and is kept out of the arithmetic.
 */
#include "panes/bidask/BidAskRows.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"

using namespace market;

namespace {

constexpr int SetOfCategory[CBidAskModeData::CategoryCount] = { SetStockOrders, SetCallWarrantOrders,
    SetPutWarrantOrders, SetFundOrders, SetInnovationOrders, SetInnovationOrders };

struct TotalField {
    BidAskValues BidAskRow::* values;
    BidAskSide side;
    int field;
    int atLimits; // that part of it; 0: all prices alike
};
constexpr TotalField TotalFields[] = {
    { &BidAskRow::lots, Bids, FieldTotalBidVolume, FieldLimitBidVolume },
    { &BidAskRow::lots, Offers, FieldTotalAskVolume, FieldLimitAskVolume },
    { &BidAskRow::lots, Trades, FieldTradedLots, 0 },
    { &BidAskRow::orders, Bids, FieldTotalBidOrders, FieldLimitBidOrders },
    { &BidAskRow::orders, Offers, FieldTotalAskOrders, FieldLimitAskOrders },
    { &BidAskRow::orders, Trades, FieldTradeCount, 0 },
};

int CountRecords(CStockKey& key, const std::vector<int>& sets)
{
    int count = INT_MAX;
    // Only records that all sets have can be added up: with 40 and 38 it is 38. No sets at all
    // give 0 instead of INT_MAX.
    for (int set : sets)
        count = std::min(count, key.GetTickCurrentIndex(set));
    return sets.empty() ? 0 : std::max(count, 0);
}

int ReadTotal(CStockKey& key, int set, int index, const TotalField& total, bool withLimits)
{
    int value = key.GetTickField(set, index, total.field);
    int atLimits = withLimits || total.atLimits == 0 ? INT_MIN : key.GetTickField(set, index, total.atLimits);
    // Of 1000 lots with 200 at the limits, 800 remain. If either figure is missing, the total is
    // returned as it was read.
    return value == INT_MIN || atLimits == INT_MIN ? value : value - atLimits;
}

// A category without that figure adds nothing to the others.
int AddValues(int sum, int value)
{
    return sum == INT_MIN ? value : value == INT_MIN ? sum : sum + value;
}

BidAskRow ReadRow(CStockKey& key, const std::vector<int>& sets, int index, bool withLimits)
{
    // The time comes from the first set, and the others are read at the same index. There must be
    // at least one set, which holds because CountRecords gives 0 without any.
    BidAskRow row { .time = key.GetTickField(sets.front(), index, FieldTime) };
    for (auto& total : TotalFields) {
        int sum = INT_MIN;
        for (int set : sets)
            sum = AddValues(sum, ReadTotal(key, set, index, total, withLimits));
        (row.*total.values)[total.side] = sum;
    }
    return row;
}

// A row that stands between two steps gives way to the next one.
bool IsOnStep(int time, int frequency)
{
    // 32460 is on a step of one minute but not of five, as it leaves 60 when divided by 300.
    return time % (frequency == EveryFiveMinutes ? 300 : 60) == 0;
}

}

double BidAskRow::GetAverage(int side) const
{
    return lots[side] == INT_MIN || orders[side] <= 0 ? 0 : lots[side] * 1.0 / orders[side];
}

BidAskRow BidAskRow::operator-(const BidAskRow& before) const
{
    auto row = *this;
    for (auto values : { &BidAskRow::lots, &BidAskRow::orders }) {
        for (int side = Bids; side < SideCount; ++side) {
            int earlier = (before.*values)[side];
            auto& value = (row.*values)[side];
            // Subtracts only if both figures are known; otherwise the later one stays unchanged.
            // The time also remains that of the later row.
            value -= value == INT_MIN || earlier == INT_MIN ? 0 : earlier;
        }
    }
    return row;
}

BidAskRow GetShownRow(std::span<const BidAskRow> rows, int index, bool byPeriod)
{
    auto& row = rows[index];
    return byPeriod && index > 0 ? row - rows[index - 1] : row;
}

void BidAskRows::Clear()
{
    m_rows.clear();
    m_sets.clear();
    m_recordCount = 0;
}

std::vector<int> BidAskRows::ChooseSets(CStockKey& key, const CBidAskModeData& settings) const
{
    // The choice can change during the day, once the first set has records; Update then notices
    // the different set and reads everything again.
    if (settings.IsWholeMarket())
        return { key.GetTickCurrentIndex(SetMarketOrders) > 0 ? SetMarketOrders : SetOrderStatistics };
    std::vector<int> sets;
    for (int category = 0; category < CBidAskModeData::CategoryCount; ++category) {
        // The last two categories share a set, which would be counted twice if both were chosen.
        if (settings.HasCategory(category) && !std::ranges::count(sets, SetOfCategory[category]))
            sets.push_back(SetOfCategory[category]);
    }
    return sets;
}

void BidAskRows::Load(CStockKey* key, const CBidAskModeData& settings)
{
    Clear();
    if (!key)
        return;
    // These two come first because ChooseSets looks at the index of the market set to decide.
    key->UpdateTick(SetMarketOrders);
    key->UpdateTick(SetOrderStatistics);
    for (int set : ChooseSets(*key, settings))
        key->UpdateTick(set);
    Update(*key, settings);
}

// The last record is read again, since it may still change.
bool BidAskRows::Update(CStockKey& key, const CBidAskModeData& settings)
{
    auto sets = ChooseSets(key, settings);
    int count = CountRecords(key, sets);
    if (sets != m_sets || count < m_recordCount) {
        Clear();
        m_sets = sets;
    }
    // Taken after a possible Clear, so rows that were read again from the start count as a change.
    auto newest = m_rows.empty() ? BidAskRow() : m_rows.back();
    auto rowCount = m_rows.size();
    // After 10 records, a count of 12 reads the indexes 9, 10 and 11.
    for (int index = std::max(m_recordCount - 1, 0); index < count; ++index) {
        if (auto row = ReadRow(key, sets, index, settings.UpDownLimit != 0); row.time > 0)
            Add(row, settings.Freq);
    }
    m_recordCount = count;
    return m_rows.size() != rowCount || (!m_rows.empty() && m_rows.back() != newest);
}

void BidAskRows::Add(const BidAskRow& row, int frequency)
{
    int last = m_rows.empty() ? 0 : m_rows.back().time;
    bool isBetweenSteps = frequency != EveryRecord && last > 0 && !IsOnStep(last, frequency);
    // By the minute, a row at 32430 is replaced by one at 32460; that one is on a step and stays,
    // so 32465 is appended and later gives way in turn. The time must be above 0, since an empty
    // list counts as a last time of 0.
    if (last == row.time || (last < row.time && isBetweenSteps))
        m_rows.back() = row;
    else
        m_rows.push_back(row);
}

CString FormatBidAskNumber(double value, int decimals)
{
    CString text = FormatText("%.*f", decimals, value);
    // A small negative value such as -0.001 is formatted as "-0.00"; text made of these characters
    // alone loses its minus sign and becomes "0.00".
    bool isZero = text.SpanIncluding("-0.").GetLength() == text.GetLength();
    return isZero ? text.Mid(text.Find('-') + 1) : text;
}
