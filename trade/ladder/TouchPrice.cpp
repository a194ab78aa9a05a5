#include "trade/ladder/TouchPrice.h"

#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeFormatUtil.h"

#include <cmath>

namespace {

constexpr double SamePrice = 1e-7;
constexpr UINT RisesToText = 64171, FallsToText = 64172, BothWaysText = 64183;

}

ITradeTask::Direction FindDirection(bool isBuy, double touchPrice, double lastPrice)
{
    if (std::abs(touchPrice - lastPrice) < SamePrice)
        return isBuy ? ITradeTask::UpToPrice : ITradeTask::DownToPrice;
    return touchPrice > lastPrice ? ITradeTask::UpToPrice : ITradeTask::DownToPrice;
}

bool IsTouched(double touchPrice, ITradeTask::Direction direction, double tradePrice)
{
    return direction == ITradeTask::UpToPrice ? tradePrice > touchPrice - SamePrice
                                              : tradePrice < touchPrice + SamePrice;
}

CString FormatDirections(int directions)
{
    return GetString(directions == ITradeTask::UpToPrice ? RisesToText
            : directions == ITradeTask::DownToPrice      ? FallsToText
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
