/*
 * Turns the quotes of the moment into input for the option calculator: one function describes a
 * contract as a leg, the other the market of its underlying. MakeOutlook also changes the
 * calculator's interest, which outlasts the call.
 */
#include "trade/strategy/CalcInput.h"

#include "libs/quotes/StockKey.h"

using namespace OptionCalcEng;

Item MakeCalcItem(const CSymbolInfoFutOpt& contract, bool isBuy, double price, int volume)
{
    bool isOption = contract.kind == CSymbolInfoFutOpt::Option;
    auto* chain = (isOption ? CStockMgr2::arrOption : CStockMgr2::arrFutures).GetStrikeMonth(contract.symbol);
    // A future gets strike 0 and no dividend points; a contract without a chain counts with factor
    // 1.
    return { .kind = isOption ? OptionItem : FuturesItem,
        .isBuy = isBuy,
        .price = price,
        .volume = volume,
        .isCall = isOption && contract.isCall,
        .strike = isOption ? static_cast<int>(contract.GetStrike()) : 0,
        .daysLeft = CStockMgr2::RemainDay(PooledKey(contract.symbol).Get()),
        .chainFactor = chain ? chain->chainFactor : 1,
        .dividendPoints = isOption ? CStockMgr2::GetOptionDPS("TXO", contract.month1, contract.series) : 0 };
}

std::optional<Outlook> MakeOutlook(const CString& target, double rangeCount, int holdingDays)
{
    PooledKey pooled(target);
    auto* key = pooled.Get();
    double price = key ? CStockMgr2::GetPriceNow(key) : 0;
    // Leaves before the interest is set, so a failed call changes nothing in the calculator.
    if (price <= 0)
        return {};
    CString text;
    double volatility = key->GetDoubleFieldString(market::FieldSpotVolatility, text);
    COptionCalcEng::Set_RisklessR(CStockMgr2::GetRisklessRData());
    // The field is in percent: 18 becomes 0.18, a negative one 0.
    return Outlook { .price = price,
        .volatility = volatility,
        .pricedVolatility = std::max(key->GetField(market::FieldSpotVolatilityPercent), 0) / 100.,
        .rangeCount = rangeCount,
        .holdingDays = holdingDays };
}
