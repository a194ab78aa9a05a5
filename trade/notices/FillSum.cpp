#include "trade/notices/FillSum.h"

#include "libs/orders/OrderUtil.h"

#include <cmath>
#include <tuple>

bool IsFillOfSameOrder(const COrder& one, const COrder& other)
{
    auto keys = [](const COrder& fill) {
        return std::tie(fill.TSID, fill.account, fill.market, fill.symbol, fill.legSymbol, fill.side, fill.orderNo,
            fill.referenceCode);
    };
    bool hasNumber = !one.orderNo.IsEmpty() || !one.referenceCode.IsEmpty();
    return one.m_dwOFT & other.m_dwOFT & OFT_FILL && hasNumber && keys(one) == keys(other);
}

bool AddFill(COrder& later, const COrder& earlier)
{
    if (later.market == GX_DEAL_OVERSEAS) // whose reports tell the whole order
        return false;
    int sum = COrderUtil::Double2Long(double(later.filledQty) + earlier.filledQty);
    bool isAverage = later.price != earlier.price && sum > 0;
    if (isAverage) {
        constexpr int UsualDecimals = 2;
        auto unit = std::pow(10, later.priceDecimals < 0 ? UsualDecimals : later.priceDecimals);
        later.price
            = std::round((later.price * later.filledQty + earlier.price * earlier.filledQty) / sum * unit) / unit;
    }
    later.filledQty = sum;
    return isAverage;
}
