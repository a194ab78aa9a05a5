#pragma once

#include "panes/tick/children/SidesPoint.h"
#include "ui/intraday/TimeAxis.h"

#include <span>

// The day's buying and selling as running totals, a point for each minute. It reads each record once; after a
// correction of earlier ones, begin with a new one.
class BuySellSeries {
public:
    // The sets to subscribe, for a market index with or without its warrants; none: the symbol has no such data.
    static std::vector<int> ChooseSets(int symbolType, bool excludesWarrants);

    BuySellSeries() = default;
    BuySellSeries(std::vector<int> sets, const TimeAxis& axis);

    std::optional<int> Update(CStockKey& key); // the first point that has changed, if any

    std::span<const SidesPoint> GetPoints() const { return m_points; }
    double GetLargestValue() const;
    double GetLargestDifference() const; // in either direction

private:
    void TakeTrade(CStockKey& key, int record);
    void TakeOrders(CStockKey& key, int record);

    std::vector<int> m_sets; // the first one's records, less those of the others
    TimeAxis m_axis;
    int m_read = 0;
    SidesPoint m_total;
    std::vector<SidesPoint> m_points;
};

// The top of a scale from zero whose five parts are round numbers.
double CalcBuySellTop(double largest);
