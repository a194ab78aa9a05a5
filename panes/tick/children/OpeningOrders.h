#pragma once

#include "panes/tick/children/SidesPoint.h"

#include <span>

class CTAStockKey;

// The volumes of buying and selling orders at the opening of each of the last hundred days, and of today.
class OpeningOrders {
public:
    void Load(CTAStockKey& key, bool excludesWarrants);
    bool UpdateToday(CTAStockKey& key, bool excludesWarrants); // whether it has changed anything

    std::span<const SidesPoint> GetPoints() const { return m_points; }

private:
    std::vector<SidesPoint> m_points; // the oldest first
};

// What the two areas span for those days: the orders from the smallest up, the differences as far both ways.
struct OpeningExtent {
    static OpeningExtent Of(std::span<const SidesPoint> days);
    bool operator==(const OpeningExtent&) const = default;

    double low = 0;
    double high = 0;
    double difference = 0;
};
double RoundUpOpening(double value); // to the next multiple of its power of ten

// As many lines as fit, in a number that divides a scale evenly.
int CountOrderLines(int height, int row, double span);
int CountDifferenceLines(int height, int row, double span); // odd: one is zero
