/*
 * Computes the cells of the computed columns one row at a time and keeps them by row and column.
 * Update stores what differs and can mark it with an end time, and EndMarks takes away the marks
 * whose time has come.
 */
#include "panes/option/OptionComputedColumns.h"

#include "panes/option/OptionFeed.h"
#include "platform/text/time.h"

namespace {

constexpr int MarkSeconds = 1;

}

std::vector<int> COptionComputedColumns::Update(
    int row, const OptionPage& page, const std::vector<int>& columns, const COptionFeed& feed, bool marksChanges)
{
    std::vector<int> marked;
    auto &call = *page.calls[row], &put = *page.puts[row];
    auto futures = feed.GetFuturesPrices(call);
    for (auto column : columns) {
        if (!IsComputedColumn(column))
            continue;
        std::optional<double> value;
        // Nobody can trade at the prices of a trial.
        if (!feed.IsOnTrial(call) && !feed.IsOnTrial(put))
            value = ComputeColumn(column, feed.GetPrices(call), feed.GetPrices(put), std::atof(call.strike), futures);
        auto [known, isNew] = m_values.try_emplace({ row, column });
        // A new cell passes even when its value is empty, so the first Update of a cell counts as
        // a change.
        if (!isNew && known->second.value == value)
            continue;
        known->second.value = value;
        if (!marksChanges)
            continue;
        known->second.isChanged = true;
        // A further change moves the end: one at second 100 ends at 101, another at 101 makes that
        // 102.
        m_markEnds[known->first] = CTime::GetCurrentTime().GetTime() + MarkSeconds;
        marked.push_back(column);
    }
    return marked;
}

std::optional<IOptionPane::ComputedValue> COptionComputedColumns::Get(int row, int column) const
{
    auto found = m_values.find({ row, column });
    return found == m_values.end() ? std::nullopt : std::optional(found->second);
}

std::vector<COptionComputedColumns::Cell> COptionComputedColumns::EndMarks(std::int64_t until)
{
    std::vector<Cell> ended;
    std::erase_if(m_markEnds, [&](auto& mark) {
        if (mark.second > until)
            return false;
        // Clear empties m_values but not m_markEnds, so the value may be gone while its mark still
        // runs out.
        if (auto found = m_values.find(mark.first); found != m_values.end())
            found->second.isChanged = false;
        ended.push_back(mark.first);
        return true;
    });
    return ended;
}
