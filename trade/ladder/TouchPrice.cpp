/*
 * Settles from the market's price which way an order waits, tests trades against that direction,
 * and words both for the user.
 */
#include "trade/ladder/TouchPrice.h"

#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeFormatUtil.h"

#include <cmath>

namespace {

constexpr double SamePrice = 1e-7;
constexpr UINT RisesToText = 64171, FallsToText = 64172, BothWaysText = 64183, RisesText = 64190, FallsText = 64191;

}

// With the market at 966, 970 waits for a rise and 960 for a fall, whether it buys or sells; the
// side decides only at 966 itself.
ITradeTask::Direction FindDirection(bool isBuy, double touchPrice, double lastPrice)
{
    if (std::abs(touchPrice - lastPrice) < SamePrice)
        return isBuy ? ITradeTask::UpToPrice : ITradeTask::DownToPrice;
    return touchPrice > lastPrice ? ITradeTask::UpToPrice : ITradeTask::DownToPrice;
}

// The touch price itself counts: waiting for a fall to 960, a trade at 960 or 959 touches and one
// at 961 doesn't.
bool IsTouched(double touchPrice, ITradeTask::Direction direction, double tradePrice)
{
    return direction == ITradeTask::UpToPrice ? tradePrice > touchPrice - SamePrice
                                              : tradePrice < touchPrice + SamePrice;
}

// Whatever isn't exactly one direction gets the text for both, which has no brief form.
CString FormatDirections(int directions, bool isBrief)
{
    return GetString(directions == ITradeTask::UpToPrice ? (isBrief ? RisesText : RisesToText)
            : directions == ITradeTask::DownToPrice      ? (isBrief ? FallsText : FallsToText)
                                                         : BothWaysText);
}

CString FormatTouch(double touchPrice, ITradeTask::Direction direction)
{
    return FormatDirections(direction) + " " + COrderUtil::FormatPrice(touchPrice);
}

CString DescribeTask(const CTaskRecord& task)
{
    return CTradeFormatUtil::FormatOrder(task.order) + "  " + FormatTouch(task.touchPrice, task.direction);
}
