/*
 * Turns one side of the broker queue into lines, with a step between neighboring prices, and tells
 * how many lines a list needs in columns.
 */
#include "panes/tick/hk/children/HKBrokerRows.h"

#include <algorithm>

std::vector<HKBrokerRow> ListBrokers(const CTickHKBrokerData& queue, BookSide side)
{
    std::vector<HKBrokerRow> rows;
    for (int step = 0; auto& entry : queue.GetEntries(side)) {
        if (step > 0) {
            CString text = (side == BidSide ? "-" : "+") + std::to_string(step) + "s";
            rows.push_back({ text, text, true });
        }
        ++step;
        for (int broker : entry.brokers)
            rows.push_back({ FormatBrokerNumber(broker), GetBrokerName(broker) });
        if (entry.brokers.empty())
            rows.emplace_back();
    }
    return rows;
}

int CountGridLines(int count, int rows, int columns)
{
    int page = rows * columns;
    // With 10 rows and 4 columns, 45 entries fill one page of 40 and leave 5, which makes 10 + 5 =
    // 15 lines.
    return page > 0 ? count / page * rows + std::min(count % page, rows) : 0;
}
