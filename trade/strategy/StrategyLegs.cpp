/*
 * Turns contracts, strategy packs and open positions into leg orders, and finds neighbouring
 * strikes. FindDealedProd decides what may be a leg; MakeLeg builds on it, and the functions for
 * held contracts, packs and positions build on MakeLeg. The contracts come from the shared option
 * and futures lists, and the pointers returned here lead into those lists.
 */
#include "trade/strategy/StrategyLegs.h"

#include "libs/broker/GxProxy2.h"
#include "libs/orders/forms/ViewBase.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "trade/strategy/StrategyMgr.h"
#include "trade/views/TradeHost.h"

#include <algorithm>

// A symbol found among the options is settled there: with another underlying the answer is null,
// and the futures aren't searched.
const CSymbolInfoFutOpt* FindDealedProd(const CString& symbol)
{
    constexpr auto IndexOptions = "TXO00.TF";
    constexpr std::string_view futures[] = { "FITX", "FIMTX", "FITXN", "FIMTXN" };
    if (auto* chain = CStockMgr2::arrOption.GetStrikeMonth(symbol))
        return chain->targetId == IndexOptions ? chain->Find(symbol) : nullptr;
    auto* chain = CStockMgr2::arrFutures.GetStrikeMonth(symbol);
    // Product names are compared whole, so FITX doesn't cover FITXN and both have to be listed.
    return chain && std::ranges::count(futures, std::string_view(chain->product)) ? chain->Find(symbol) : nullptr;
}

double GetPriceToOrder(const COrder& leg)
{
    return COrderUtil::GetFitPrice(PooledKey(leg.symbol).Get(), leg.side, leg.tradeType);
}

std::optional<COrder> MakeLeg(const CString& symbol, GX_BS side, int volume, const CString& strategyTag)
{
    constexpr int MostContracts = 1000;
    COrder order;
    if (!FindDealedProd(symbol) || !COrderUtil::SetSymbol(order, symbol))
        return {};
    order.state |= ORDER_STRATEGYLEG;
    order.side = side;
    order.timeInForce = GX_COND_IOC;
    // Needs symbol, side and trade type to be in place. The price may be 0, and the leg is made
    // all the same.
    order.price = order.RTPrice = GetPriceToOrder(order);
    // A volume of 0 becomes 1, and 5000 becomes 1000.
    order.SetQty(std::clamp(volume, 1, MostContracts));
    // Without a tag from the caller the leg becomes a strategy of its own.
    order.tag = strategyTag.IsEmpty() ? NewStrategyKey() : strategyTag;
    return order;
}

std::optional<COrder> MakeHeldLeg(const CString& symbol, GX_BS side, int volume, const CString& strategyTag)
{
    COrder held;
    COrderUtil::SetSymbol(held, symbol);
    // The held symbol is first changed to the contract traded now, so the leg may have another
    // symbol than the one passed in.
    auto leg = MakeLeg(GetTradedNow(held).symbol, side, volume, strategyTag);
    if (leg) // in the morning the day's contract still shows the prices of the day before
        leg->price = leg->RTPrice = COrderUtil::GetFitPrice(HeldQuote(leg->symbol).Get(), side, leg->tradeType);
    return leg;
}

std::vector<COrder> MakeLegs(const CStrategyPackVector& packs)
{
    std::vector<COrder> orders;
    for (auto& pack : packs) {
        auto tag = NewStrategyKey();
        // Legs are gathered aside first. If one of two can't be made, the sizes differ (1 against
        // 2) and nothing of that pack is added.
        std::vector<COrder> legs;
        for (auto& leg : pack.legs) {
            if (auto order = MakeLeg(leg.contract.symbol, leg.side, 1, tag))
                legs.push_back(*order);
        }
        if (legs.size() == pack.legs.size())
            orders.insert(orders.end(), legs.begin(), legs.end());
    }
    return orders;
}

std::vector<COrder> MakeLegs(const std::deque<GXP_TFX_QUERYOI_REC>& positions)
{
    std::vector<COrder> legs;
    auto add = [&](const CString& symbol, GX_BS side, double volume, const CString& tag) {
        // Holdings of the same contract and side merge: 3 and then 2 make one leg of 5, with the
        // tag of the first. Opposite sides stay apart.
        auto isIt = [&](auto& leg) { return IsSameHolding(leg.symbol, symbol) && leg.side == side; };
        auto known = std::ranges::find_if(legs, isIt);
        // A new leg is made with a volume of 1 and given its real one afterwards, because MakeLeg
        // would raise 0 to 1 and cut anything above 1000.
        if (known != legs.end())
            known->SetQty(known->GetQty() + volume);
        else if (auto leg = MakeHeldLeg(symbol, side, 1, tag); leg && volume > 0) // what is closed may still be listed
            legs.emplace_back(*leg).SetQty(volume), legs.back().state |= ORDER_HELD;
    };
    for (auto& record : positions) {
        COrder position;
        if (!position.ImportFutOptQueryOIData(record))
            continue;
        // Both legs of a two-leg position get this tag and the full quantity of the position.
        auto tag = NewStrategyKey();
        add(position.symbol, position.HasTwoLegs() ? position.leg1Side : position.side, position.GetQty(), tag);
        if (position.HasTwoLegs())
            add(position.leg2.symbol, position.leg2.side, position.GetQty(), tag);
    }
    return legs;
}

const CSymbolInfoFutOpt* FindStrike(const CString& option, int steps)
{
    auto* chain = CStockMgr2::arrOption.GetStrikeMonth(option);
    auto* contract = chain ? chain->Find(option) : nullptr;
    auto* month = contract ? chain->GetStrikeListOnMonth(contract->month1, contract->series) : nullptr;
    if (!month)
        return nullptr;
    // Calls and puts share the month's list, so the right is filtered first; otherwise a step
    // could land on the other right.
    std::vector<const CSymbolInfoFutOpt*> strikes;
    for (auto& one : month->contracts) {
        if (one.isCall == contract->isCall)
            strikes.push_back(&one);
    }
    // From index 1, two steps down give -1, which is outside the list and yields null.
    auto at = std::ranges::find(strikes, option, &CSymbolInfoFutOpt::symbol) - strikes.begin() + steps;
    return at >= 0 && at < std::ssize(strikes) ? strikes[at] : nullptr;
}

bool HandToOrderPage(CViewBase& page, std::vector<COrder> legs)
{
    auto* host = page.GetQotViewFace();
    COrderArray list;
    // Both legs and list live until the call returns, so the receiver has to take what it needs
    // during the call.
    ListOrders(legs, list);
    return host && !legs.empty() && host->ShowOrderBucketPage(LocationOrder, reinterpret_cast<LPARAM>(&list));
}
