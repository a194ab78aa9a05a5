/*
 * Turns recorded strategies into ones with live legs, counts their gain, judges it against the
 * user's alert points and compares their contracts with the account's. Contracts that are still
 * listed are priced from quotes, and others from the last price and point value stored in the
 * record. NoteLastPrices has to store these while a contract is still listed, because they can't
 * be looked up afterwards.
 */
#include "trade/strategy/TrackedStrategy.h"

#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/quotes/StockKey.h"
#include "trade/strategy/StrategyLegs.h"

#include <algorithm>
#include <limits>

namespace {

constexpr UINT NoAlertText = 45192, ProfitText = 45193, LossText = 45194;
constexpr double NearShare = 0.8; // of an alert's point

COrder MakeUnit(const CStrategyUnit& unit)
{
    COrder order;
    COrderUtil::SetSymbol(order, unit.ProdID);
    order.SetSide(unit.IsSold() ? GX_BS_SELL : GX_BS_BUY);
    order.SetQty(std::abs(unit.Vol));
    order.price = unit.Price;
    return order;
}

// Knowing the ID isn't enough: HasNamePassedOn also gets the unit's last day, so that a different
// contract under the same ID isn't taken for this one.
bool IsListed(const CStrategyUnit& unit)
{
    return FindDealedProd(unit.ProdID) && !HasNamePassedOn(unit.ProdID, unit.LastDay);
}

// True once the market is closed on the contract's last trading day; earlier on that day it still
// counts as running.
bool HasEnded(CStockKey& quote)
{
    return quote.GetField(market::FieldState) == market::StateClosed
        && quote.GetTradingDate() == quote.GetField(market::FieldLastTradingDate);
}

// What has ended counts at its settlement price, and all else at its price of now.
double GetPriceToCount(const HeldQuote& quote)
{
    auto* key = quote.Get();
    // Without a live price, even a contract that has ended falls back to the price of now.
    auto settled = key && HasEnded(*key) ? quote.GetLivePrice() : std::nullopt;
    return settled ? *settled : CStockMgr2::GetPriceNow(key);
}

// Besides returning the gain, it leaves the price in the leg's RTPrice, from which the rows show
// it.
double ReadPrice(COrder& leg)
{
    leg.RTPrice = GetPriceToCount(HeldQuote(leg.symbol));
    return CountGain(leg.IsSell() ? -leg.GetQty() : leg.GetQty(), leg.price, leg.RTPrice, GetPointValue(leg.symbol));
}

}

int GetPointValue(const CString& contract)
{
    // Options are searched first, then futures; a contract found in neither gives 0, which
    // CountGain takes as unknown.
    auto* chain = CStockMgr2::arrOption.GetStrikeMonth(contract);
    if (!chain)
        chain = CStockMgr2::arrFutures.GetStrikeMonth(contract);
    return chain ? chain->chainFactor : 0;
}

// Bought 2 at 100, now 110, with 50 a point: (110 - 100) * 2 * 50 = 1000. With -2 contracts the
// same move gives -1000. No contracts give 0 even if the price is unknown, so that an empty unit
// doesn't spoil a sum.
double CountGain(double contracts, double cost, double price, int pointValue)
{
    if (contracts == 0)
        return 0;
    bool isKnown = price > 0 && pointValue > 0;
    return isKnown ? (price - cost) * contracts * pointValue : std::numeric_limits<double>::quiet_NaN();
}

std::optional<TrackedStrategy> MakeTrackedStrategy(const CStrategyRecord& record)
{
    // The gain recorded so far is the start of pastGain; units that are no longer listed add to it
    // below. One of them without a known last price makes the whole sum not a number.
    TrackedStrategy strategy { COrderUtil::ConvertTime(record.CreateDate), record.Profit, record.Loss, record.Gained };
    for (auto& unit : record.Units) {
        if (unit.Closes)
            continue;
        if (IsListed(unit))
            strategy.legs.push_back(MakeUnit(unit));
        else
            strategy.pastGain += CountGain(unit.Vol, unit.Price, unit.LastPrice, unit.PointValue);
    }
    // This must stand before the uses of front(), which needs at least one leg.
    if (strategy.legs.empty())
        return {};
    strategy.legs.front().account = record.Account;
    strategy.legs.front().tag = record.Key;
    ReadPrices(strategy);
    return strategy;
}

void ReadPrices(TrackedStrategy& strategy)
{
    // Starting again from pastGain keeps repeated calls from adding the same gain twice.
    strategy.lastGain = strategy.pastGain;
    for (auto& leg : strategy.legs)
        strategy.lastGain += ReadPrice(leg);
}

void NoteLastPrices(CStrategyMgr& history)
{
    for (int index = 0; index < history.GetCount(); ++index) {
        for (auto& unit : history.GetStrategy(index)->Units) {
            HeldQuote quote(unit.ProdID);
            auto* key = quote.Get();
            if (!key || !IsListed(unit))
                continue;
            unit.PointValue = GetPointValue(unit.ProdID);
            // 0 stands for "not known yet", so a contract that still runs keeps no price that
            // could be mistaken for its last one.
            unit.LastPrice = HasEnded(*key) ? GetPriceToCount(quote) : 0;
        }
    }
}

bool HaveAllLegsEnded(const CStrategyRecord& record)
{
    // Before both lists are loaded, contracts would look unlisted and strategies would seem to
    // have ended. The check for empty units is needed because none_of is true for an empty range.
    return CStockMgr2::arrOption.GetSize() > 0 && CStockMgr2::arrFutures.GetSize() > 0 && !record.Units.empty()
        && std::ranges::none_of(record.Units, IsListed);
}

bool IsOfThisLogin(const CStrategyRecord& record)
{
    return DealMgr()->IsConnected()
        && (record.Account.IsEmpty() || DealMgr()->GetLogins().FindAccount(record.Account, GX_DEAL_FUTURES));
}

// Both points are positive amounts, and 0 means unset. With a profit point of 1000 the near color
// starts at 800 and the strong one at 1000; with a loss point of 500 they start at -400 and -500.
// A profit that isn't a number fails each comparison and so gives no alert, unless neither point
// is set, which has its own text.
ProfitAlert JudgeProfit(double profit, double profitPoint, double lossPoint)
{
    constexpr COLORREF TakeProfit = RGB(255, 0, 0), NearProfit = RGB(254, 194, 194);
    constexpr COLORREF EndLoss = RGB(0, 128, 0), NearLoss = RGB(187, 255, 187);
    if (profitPoint == 0 && lossPoint == 0)
        return { GetString(NoAlertText) };
    if (profitPoint != 0 && profit >= NearShare * profitPoint) {
        bool isReached = profit >= profitPoint;
        return { FormatText(GetString(ProfitText), profitPoint), isReached ? TakeProfit : NearProfit, isReached };
    }
    if (lossPoint != 0 && profit <= -NearShare * lossPoint) {
        bool isReached = profit <= -lossPoint;
        return { FormatText(GetString(LossText), lossPoint), isReached ? EndLoss : NearLoss, isReached };
    }
    return {};
}

std::vector<TrackedPosition> ComparePositions(
    const std::vector<COrder>& held, const CString& account, CStrategyMgr& history)
{
    std::vector<TrackedPosition> positions;
    // Finds the entry for the same side and holding or adds one. The reference is good just until
    // the next entry is added, so callers use it at once.
    auto entryFor = [&](const COrder& order) -> TrackedPosition& {
        auto found = std::ranges::find_if(positions, [&](auto& one) {
            return one.order.IsSell() == order.IsSell() && IsSameHolding(one.order.symbol, order.symbol);
        });
        if (found != positions.end())
            return *found;
        auto& added = positions.emplace_back(TrackedPosition { order });
        COrderUtil::SetSymbol(added.order, GetHeldId(order.symbol)); // as the broker names it
        return added;
    };
    for (auto& order : held)
        entryFor(order).held += static_cast<int>(order.GetQty());
    for (int index = 0; index < history.GetCount(); ++index) {
        auto& record = *history.GetStrategy(index);
        // A strategy recorded without an account counts for whichever account is compared.
        if (!record.Account.IsEmpty() && record.Account != account)
            continue;
        for (auto& unit : record.Units) {
            if (unit.Vol != 0 && IsListed(unit))
                entryFor(MakeUnit(unit)).tracked += std::abs(unit.Vol);
        }
    }
    return positions;
}
