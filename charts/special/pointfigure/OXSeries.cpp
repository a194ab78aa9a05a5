/*
 * Turns a symbol's bars into point-and-figure columns. Load derives the box size from the settings
 * and an earlier day's close, then feeds the bars to the builder, which extends one column until
 * prices come back by the reversal. Older bars change where the first column starts, so they cause
 * a full rebuild, while Update takes back the last bar and adds the changed bars. Prices and box
 * size share one scale of four decimals, so the steps of Load must keep their order.
 */
#include "charts/special/pointfigure/OXSeries.h"

#include "charts/engine/Periods.h"
#include "libs/market/Fields.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr int OwnDecimals = 4;

// The close of the newest whole day: a box that moved with every trade would change all columns.
int GetReferencePrice(CStockKey& key)
{
    auto records = key.GetNewHistData(FreqDay, -1, 0, 2, 0, true, true);
    for (auto& record : std::views::reverse(records)) {
        if (record.Date < key.GetTradingDate() && record.Close > 0)
            return record.Close;
    }
    // With no usable close the reference field serves; a negative one counts as 0, which
    // ComputeBoxSize turns into a box of 1 when the box is a share of the price.
    return std::max(key.GetField(market::FieldReference), 0);
}

}

// Surplus decimals are cut off, not rounded: 123456 with 5 decimals gives 12345, while 1234 with 2
// gives 123400. Widening comes before the multiplication, which could outgrow an int.
BoxPrice NormalizePrice(int price, int decimals)
{
    BoxPrice normal = price;
    for (; decimals > OwnDecimals; --decimals)
        normal /= 10;
    for (; decimals < OwnDecimals; ++decimals)
        normal *= 10;
    return normal;
}

BoxPrice ComputeBoxSize(const COXSeries::Parameters& parameters, BoxPrice reference)
{
    constexpr double Largest = 1e15;
    double value = parameters[COXSeries::BoxValue];
    if (parameters[COXSeries::BoxMode] == COXSeries::BoxOfPrice)
        value = value * static_cast<double>(reference) / 10000;
    // A value of 50 on a reference of 1000000 gives 50 * 1000000 / 10000 = 5000. The lower bound
    // of 1 also keeps FindBox from dividing by zero when the setting is 0 or negative.
    return static_cast<BoxPrice>(std::clamp(value, 1.0, Largest));
}

// ---- Columns ------------------------------------------------------------------------------------------------------

void OXBuilder::Add(const TABar& source)
{
    // A bar changes the last column or appends one, so the state, the count and a copy of the last
    // column are enough for Undo.
    m_stateBefore = m_state;
    m_countBefore = m_columns.size();
    m_columnBefore = m_columns.empty() ? std::nullopt : std::optional(m_columns.back());

    auto normal = [this](int price) { return NormalizePrice(price, m_rule.decimals); };
    Bar bar { source, normal(source.high), normal(source.low), normal(source.close), 0, 0 };
    bar.FloorBox = FindBox(bar.high);
    // Rounds the low up to the grid: with boxes of 5, a low of 101 gives 105 and a low of 100
    // stays 100.
    bar.CeilBox = FindBox(bar.low + m_rule.BoxSize - 1);
    if (m_columns.empty())
        return StartFirstColumn(bar);

    auto& column = m_columns.back();
    bool isRising = column.isRising;
    // Going on is tested first, so a bar that reaches the column's end again and also falls back
    // far enough does not turn. With boxes of 1, a reversal of 3 and a top of 110, a low of 108 is
    // 2 boxes back and changes no box; 107 turns.
    bool goesOn = isRising ? bar.FloorBox >= column.Top : bar.CeilBox <= column.Bottom;
    BoxPrice wayBack = isRising ? column.Top - bar.CeilBox : bar.FloorBox - column.Bottom;
    if (!goesOn && wayBack / m_rule.BoxSize >= m_rule.Reversal)
        return Turn(bar);
    if (goesOn)
        (isRising ? column.Top : column.Bottom) = isRising ? bar.FloorBox : bar.CeilBox;
    column.Close = isRising ? bar.high : bar.low;
    column.High = std::max(column.High, bar.high);
    column.Low = std::min(column.Low, bar.low);
    m_state.MaxBox = std::max(m_state.MaxBox, column.Top);
    m_state.MinBox = std::min(m_state.MinBox, column.Bottom);
}

void OXBuilder::Undo()
{
    m_state = m_stateBefore;
    // Cuts off a column that the bar appended; the copy then restores the one it may have
    // extended.
    m_columns.resize(m_countBefore);
    if (m_columnBefore)
        m_columns.back() = *m_columnBefore;
}

void OXBuilder::StartFirstColumn(const Bar& bar)
{
    auto& state = m_state;
    if (!state.hasBars) {
        state = { true, bar.source.date, bar.source.time, 0, bar.high, bar.low, bar.high, bar.low, bar.CeilBox,
            bar.FloorBox, bar.CeilBox };
    }
    state.HighRun = std::max(state.HighRun, bar.high);
    state.LowRun = std::min(state.LowRun, bar.low);
    OXColumn first { .Date = state.Date, .Time = state.Time, .High = state.HighRun, .Low = state.LowRun };
    if (!(m_rule.isOfTicks ? StartFromTicks(bar, first) : StartFromBars(bar, first)))
        return;
    state.MinBox = first.Bottom;
    state.MaxBox = first.Top;
    m_columns.push_back(first);
}

bool OXBuilder::StartFromTicks(const Bar& bar, OXColumn& first)
{
    // PrevBox stays that of the first tick. With boxes of 5, ticks of 100, 99 and 95 round up to
    // 100, 100 and 95, so the third starts a falling column from 100 to 95.
    if (bar.CeilBox == m_state.PrevBox)
        return false;
    first.isRising = bar.CeilBox > m_state.PrevBox;
    first.Bottom = first.isRising ? m_state.PrevBox : bar.CeilBox;
    first.Top = first.isRising ? bar.FloorBox : m_state.PrevBox;
    first.Open = m_state.FirstHigh;
    first.Close = bar.close;
    return true;
}

bool OXBuilder::StartFromBars(const Bar& bar, OXColumn& first)
{
    auto& state = m_state;
    state.MaxBox = std::max(state.MaxBox, bar.FloorBox);
    state.MinBox = std::min(state.MinBox, bar.CeilBox);
    if ((state.MaxBox - state.MinBox) / m_rule.BoxSize < m_rule.Reversal)
        return false;
    // The range alone gives no direction, so the close decides: between 100 and 104, a close of
    // 102 or more rises.
    first.isRising = bar.close >= (state.MaxBox + state.MinBox) / 2;
    first.Bottom = state.MinBox;
    first.Top = state.MaxBox;
    first.Open = first.isRising ? state.FirstHigh : state.FirstLow;
    first.Close = first.isRising ? state.HighRun : state.LowRun;
    return true;
}

// One box beside the end of the column before.
void OXBuilder::Turn(const Bar& bar)
{
    auto& before = m_columns.back();
    m_state.DateSeq = bar.source.date == m_state.Date ? m_state.DateSeq + 1 : 0;
    m_state.Date = bar.source.date;
    OXColumn next { .isRising = !before.isRising,
        .Date = bar.source.date,
        .Time = bar.source.time,
        .Seq = m_state.DateSeq,
        .High = bar.high,
        .Low = bar.low };
    // The new column starts one box inside the old one: after a rise to 110 with boxes of 1, a low
    // of 107 gives a column from 109 down to 107. The reference to the old column must not be used
    // after push_back, which may move the columns.
    next.Bottom = next.isRising ? before.Bottom + m_rule.BoxSize : bar.CeilBox;
    next.Top = next.isRising ? bar.FloorBox : before.Top - m_rule.BoxSize;
    next.Open = next.Close = next.isRising ? bar.high : bar.low;
    m_state.MaxBox = std::max(m_state.MaxBox, next.Top);
    m_state.MinBox = std::min(m_state.MinBox, next.Bottom);
    m_columns.push_back(next);
}

// ---- The series ---------------------------------------------------------------------------------------------------

bool COXSeries::Load(CStockKey& key, int frequency, const Parameters& parameters, int leastColumns)
{
    Clear();
    BoxPrice reference = NormalizePrice(GetReferencePrice(key), key.GetDecimalPt());
    m_builder = OXBuilder({ ComputeBoxSize(parameters, reference), std::max(parameters[Reversal], 1),
        key.GetDecimalPt(), CFrequencyUtility::IsTick(frequency) });
    if (!m_bars.Load(key, frequency, leastColumns))
        return false;
    Rebuild();
    LoadOlder(leastColumns);
    return true;
}

void COXSeries::Clear()
{
    m_bars.Clear();
    // The rule survives, so the box size can still be read after clearing.
    m_builder = OXBuilder(m_builder.GetRule());
}

void COXSeries::Rebuild()
{
    m_builder = OXBuilder(m_builder.GetRule());
    for (auto& bar : m_bars.GetBars())
        m_builder.Add(bar);
}

int COXSeries::LoadOlder(int leastColumns)
{
    int count = GetCount();
    // Ends when a request brings no bars, even if older ones are still reported.
    while (GetCount() < leastColumns && m_bars.HasOlder() && m_bars.LoadOlder(0) > 0)
        Rebuild();
    return GetCount() - count;
}

COXSeries::Change COXSeries::Update()
{
    auto change = m_bars.Update();
    if (!change)
        return Change::None;
    if (change->isWithdrawn)
        return Change::Withdrawn;
    // Undo reaches back a single bar, so this relies on firstChanged being the index of the last
    // bar added before. After a withdrawal the columns stay as they were until the caller loads
    // anew.
    if (!m_builder.IsEmpty())
        m_builder.Undo();
    for (auto& bar : m_bars.GetBars().subspan(static_cast<size_t>(change->firstChanged)))
        m_builder.Add(bar);
    return Change::Newest;
}

std::optional<int> COXSeries::Find(int date, int sequence) const
{
    // The date of a running week changes from day to day.
    auto place = [this](const OXColumn& column) {
        return std::pair(GetPeriodOf(m_bars.GetFrequency(), column.Date), column.Seq);
    };
    std::pair wanted(GetPeriodOf(m_bars.GetFrequency(), date), sequence);
    // The binary search needs the columns ordered by period and sequence. It yields the first
    // place not below the wanted one, hence the check for equality.
    auto found = std::ranges::lower_bound(GetColumns(), wanted, {}, place);
    if (found == GetColumns().end() || place(*found) != wanted)
        return {};
    return static_cast<int>(found - GetColumns().begin());
}
