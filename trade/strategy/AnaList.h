#pragma once

#include "libs/orders/OptionCalcEng.h"
#include "libs/orders/Order.h"

enum CurveValue : int { CurveProfit, CurveDelta, CurveGamma, CurveTheta, CurveVega, CurveRho, CurveValueCount };

constexpr UINT GreeksText = 37362; // the heading of all but the profit

// What the ticked legs of a strategy page are worth over the prices of the index: a curve of each leg, and that of the
// whole behind them.
class CAnaList {
public:
    static constexpr auto UnderlyingId = "TXO00.TF";

    struct Leg {
        COrder order;
        COLORREF color;
    };

    // True: other contracts, sides or numbers than before, and the holding time begins anew.
    bool SetLegs(const std::vector<COrder>& orders);
    const std::vector<Leg>& GetLegs() const { return m_legs; }
    // With the prices of this moment, and held no longer than the legs live by now. What can't be worked out leaves no
    // curves.
    void Calculate(double rangeCount);

    int GetMinDaysLeft() const; // of the leg that ends first; 0 without legs
    int GetHoldingDays() const { return m_holdingDays; }
    void SetHoldingDays(int days) { m_holdingDays = days; }

    const OptionCalcEng::Result& GetResult() const { return m_result; }
    int GetPointCount() const;
    double GetValue(int curve, CurveValue kind, int point) const;
    double GetRange(int curve, CurveValue kind) const; // its largest value, without the sign
    int GetPrice(int point) const { return m_result.lowestPrice + point; }
    int GetWhole() const { return static_cast<int>(m_legs.size()); } // its curve
    int GetPointNow() const; // nearest to the price of the index
    // Long deltas to short ones, in money; 0: one of the two is missing.
    double GetDeltaRatio() const;

private:
    std::vector<Leg> m_legs;
    std::vector<OptionCalcEng::Item> m_items;
    int m_holdingDays = 0;
    double m_indexPrice = 0;
    OptionCalcEng::Result m_result;
};

// The one that the fewest curves have had so far.
COLORREF PickCurveColor();
constexpr COLORREF WholeCurveColor = RGB(255, 0, 0);

// As the strategy pages show figures: without what only the arithmetic has added.
inline double ToDisplayPrecision(double value)
{
    return static_cast<float>(value);
}
