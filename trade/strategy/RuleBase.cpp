/*
 * Gives the strategy rules their view of the market: which option months a contract choice means,
 * what the reference price is, and how long a contract still runs. GetMonthLists is the centre,
 * since the strike at the money and the remaining days both start from the list it picks. Missing
 * data comes back as false, NoPrice or INT_MIN, which callers have to test before they calculate.
 * The free functions at the end step along strikes and pick a futures contract.
 */
#include "trade/strategy/RuleBase.h"

#include "libs/market/Calendar.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "util/Values.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CRuleBase, CCmdTarget)

namespace {

// "No value" as the quotes have it, too.
double ReadPrice(CStockKey& key, int field)
{
    CString text;
    int value = key.GetFieldString(field, text);
    return IsValidFieldValue(value, key.GetSymbolType(), key.GetSubType()) ? CStockMgr2::Str2Dbl(text) : NoPrice;
}

// Of bid and ask. At a price limit one side is gone; an index has neither.
double GetMiddlePrice(CStockKey& key)
{
    double bid = ReadPrice(key, market::FieldBid), ask = ReadPrice(key, market::FieldAsk);
    if (bid == NoPrice && ask == NoPrice)
        return ReadPrice(key, market::FieldPrice);
    // A lone ask counts when it stands at the lower limit, where the buyers are gone; the limit
    // itself is then the price. Anywhere else a missing side gives no price.
    if (bid == NoPrice)
        return ask == ReadPrice(key, market::FieldDownLimit) ? ask : NoPrice;
    if (ask == NoPrice)
        return bid == ReadPrice(key, market::FieldUpLimit) ? bid : NoPrice;
    return (bid + ask) / 2;
}

bool IsUsable(const COptSymbolList* list)
{
    return list && !list->contracts.empty();
}

}

void CRuleBase::SetSymbols(const CString& optionTarget, const CString& nearFutures, const CString& farFutures)
{
    m_optionTarget = PooledKey(optionTarget);
    m_nearFutures = PooledKey(nearFutures);
    m_farFutures = PooledKey(farFutures);
}

BOOL CRuleBase::RefreshQuotes()
{
    // Stops at the first symbol without a key; those before it have been updated by then.
    for (auto* symbol : { &m_optionTarget, &m_nearFutures, &m_farFutures }) {
        auto* key = symbol->Get();
        if (!key)
            return FALSE;
        key->UpdateQuote();
    }
    return TRUE;
}

CStockKey* CRuleBase::GetReferenceKey(int contract) const
{
    switch (contract) {
    case NearMonth:
    case ShortDated:
        return m_optionTarget.Get();
    case FarMonth:
        return m_farFutures.Get();
    default:
        return nullptr;
    }
}

CStrikeMonth* CRuleBase::GetOptionChain() const
{
    return CStockMgr2::arrOption.LookupFromTargetID(m_optionTarget.GetSymbol());
}

bool CRuleBase::GetMonthLists(int contract, COptSymbolList** first, COptSymbolList** second) const
{
    auto* chain = GetOptionChain();
    if (!chain || contract < NearMonth || contract > ShortDated)
        return false;
    std::vector<COptSymbolList*> months, weeks;
    for (auto& list : chain->months)
        (list.series.IsEmpty() ? months : weeks).push_back(&list);
    auto at = [](auto& lists, std::size_t index) { return index < lists.size() ? lists[index] : nullptr; };
    // The bool serves as an index: the far month takes monthly lists 1 and 2, the near month 0 and
    // 1.
    auto *nearest = at(months, contract == FarMonth), *next = at(months, contract == FarMonth ? 2 : 1);
    if (contract == ShortDated) {
        // Alone it is the one that was listed last. Before a monthly series it has to end first.
        next = at(months, 0);
        // With weeklies that end on the 5th and the 26th and a monthly on the 19th, a pair takes
        // the 5th, while a call without `second` takes the 26th.
        if (second && next)
            std::erase_if(weeks, [&](auto* list) { return list->expiry >= next->expiry; });
        nearest = weeks.empty() ? nullptr : weeks.back();
    }
    // The out parameters are written after both checks, so a failed call leaves them as they were.
    if (!IsUsable(nearest) || (second && !IsUsable(next)))
        return false;
    *first = nearest;
    if (second)
        *second = next;
    return true;
}

double CRuleBase::GetAtmStrike(int contract) const
{
    auto* key = GetReferenceKey(contract);
    double price = key ? GetMiddlePrice(*key) : NoPrice;
    COptSymbolList* list = nullptr;
    if (price == NoPrice || !GetMonthLists(contract, &list))
        return NoPrice;
    auto distance = [=](auto& one) { return std::abs(one.GetStrike() - price); };
    // GetMonthLists has made sure that the list isn't empty. Of two strikes equally near, the one
    // listed first wins.
    return std::ranges::min_element(list->contracts, {}, distance)->GetStrike();
}

double CRuleBase::GetLastPrice() const
{
    auto* key = m_optionTarget.Get();
    return key ? ReadPrice(*key, market::FieldPrice) : NoPrice;
}

int CRuleBase::GetRemainingDays(int contract) const
{
    COptSymbolList* list = nullptr;
    int today = static_cast<int>(RwGetServerDate());
    if (today <= 0 || !GetMonthLists(contract, &list))
        return INT_MIN;
    // Dates are yyyymmdd, so they become day numbers first: from 20240131 to 20240201 is 1 day,
    // not 70. The day of expiry itself gives 0, which is valid.
    int days = market::DaysSince1970(list->expiry) - market::DaysSince1970(today);
    return days < 0 ? INT_MIN : days;
}

ExpiryBand CRuleBase::GetExpiryBand(int contract) const
{
    int days = GetRemainingDays(contract);
    if (days == INT_MIN)
        return UnknownBand;
    // 13 days and more are long, 8 to 12 middle, 0 to 7 short. INT_MIN has to be sorted out
    // before, or it would count as short.
    return days > 12 ? LongBand : days < 8 ? ShortBand : MiddleBand;
}

int CRuleBase::GetVolatilitySuggestion()
{
    auto* rows = CStockKey::GetInfoArray(market::InfoVolatilityOutlook);
    auto* row = rows && !rows->IsEmpty() ? rows->GetAt(0) : nullptr;
    // The third column holds the answer, so a shorter row counts as unknown.
    if (!row || row->GetSize() <= 2)
        return 2;
    return atoi(row->GetAt(2)) != 0;
}

double StepStrike(double strike, int steps)
{
    for (int i = std::abs(steps); i > 0; --i) {
        // The step is chosen anew from the strike reached: two steps up from 9,900 lead to 10,000
        // and then to 10,200.
        double step = strike < 3000 ? 50 : strike < 10000 ? 100 : 200;
        strike += steps > 0 ? step : -step;
    }
    return strike;
}

int FindFuturesIndex(int contract, const std::vector<CSymbolInfoFutOpt>& contracts)
{
    int passed = 0;
    for (int i = 0; i < std::ssize(contracts); ++i) {
        // `passed` counts just the contracts of the wanted kind, as the left side is tested first.
        // For a weekly followed by two monthlies, the short-dated choice gives 0, the near month 1
        // and the far month 2.
        if (contracts[i].series.IsEmpty() == (contract != ShortDated) && passed++ == (contract == FarMonth))
            return i;
    }
    // Also the result for an empty vector, so callers check for that before they use it as an
    // index.
    return 0;
}
