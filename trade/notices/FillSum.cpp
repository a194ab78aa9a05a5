#include "trade/notices/FillSum.h"

#include "libs/orders/OrderUtil.h"

#include <cmath>
#include <tuple>

namespace {

// Of a sum exactly, though its price is rounded.
double GetAmount(const COrder& fill)
{
    return fill.amount != 0 ? fill.amount : fill.price * fill.filledQty;
}

// The numbers of orders begin anew with it; an evening belongs to the next one.
CString TradingDayOf(const COrder& fill)
{
    return (fill.orderTime + CTimeSpan(0, 9, 0, 0)).Format("%Y%m%d");
}

}

bool IsFillOfSameOrder(const COrder& one, const COrder& other)
{
    auto keys = [](const COrder& fill) {
        return std::tie(fill.TSID, fill.account, fill.market, fill.symbol, fill.leg2.symbol, fill.side, fill.orderNo,
            fill.referenceCode);
    };
    bool hasNumber = !one.orderNo.IsEmpty() || !one.referenceCode.IsEmpty();
    return one.m_dwOFT & other.m_dwOFT & OFT_FILL && hasNumber && keys(one) == keys(other)
        && TradingDayOf(one) == TradingDayOf(other);
}

bool AddFill(COrder& later, const COrder& earlier)
{
    if (later.market == GX_DEAL_OVERSEAS) // whose reports tell the whole order
        return false;
    later.amount = GetAmount(later) + GetAmount(earlier);
    later.filledQty = COrderUtil::Double2Long(double(later.filledQty) + earlier.filledQty);
    if (later.price == earlier.price || later.filledQty <= 0)
        return false;
    constexpr int UsualDecimals = 2;
    auto unit = std::pow(10, later.priceDecimals < 0 ? UsualDecimals : later.priceDecimals);
    later.price = std::round(later.amount / later.filledQty * unit) / unit;
    return true;
}
