#pragma once

#include "libs/market/Types.h"
#include "libs/orders/Order.h"

#include <optional>

// The prices that an order may have: its ladder of ticks within the day's limits. For spin buttons and pickers.
class PriceSteps {
public:
    // Without a key there are no limits.
    PriceSteps(const COrder& order, CStockKey* key);
    // The upper or lower limit of its day. That of the next day is reckoned from the close, as exchanges do it on all
    // days but those of dividends.
    static std::optional<double> GetDayLimit(const COrder& order, CStockKey* key, int field);

    double Step(double price, int ticks) const; // stops at the limits
    bool IsOnTick(double price) const;
    std::vector<double> Around(double price, int eachSide) const; // descending
    CString Format(double price) const; // with the decimals of its tick
    std::optional<double> GetUpperLimit() const { return m_upper; }
    std::optional<double> GetLowerLimit() const { return m_lower; }

private:
    int ToUnits(double price) const;

    market::SpreadRule m_rule;
    double m_scale = 100;
    std::optional<double> m_upper, m_lower;
};

// The sum of two prices may lie between the ticks. The next one at which the order can still be filled.
double RoundToFill(const COrder& order, double price);

// Quantities in shown units. A step is one of them; of an overseas stock its board lot.
int GetQuantityStep(const COrder& order);
int GetTradedUnit(const COrder& order); // what is left of a lot abroad can be sold, never bought
bool IsInWholeUnits(const COrder& order, double quantity);
bool TakesFractions(const COrder& order); // to be entered: they are sold, and bought by amount alone
double StepQuantity(const COrder& order, double units, int steps);
std::vector<int> QuantityChoices(const COrder& order); // for a picker
