/*
 * Tells which symbols stand for the same held contract, and which quote and price a holding counts
 * at. Day, all-day and continuous names are brought down to one id for comparing, and the way
 * back, from a day contract to its all-day twin, serves ordering and quoting at night. HeldQuote
 * watches both quotes and chooses between them anew at each call, so a choice shouldn't be kept
 * for later.
 */
#include "libs/orders/HeldContract.h"

#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"

CString GetHeldId(const CString& symbol)
{
    CString day;
    bool isAllDay = CDealMgr::IsAllDayTradeSymbol(market::ExchangeTaiwanFutures, symbol, day);
    return isAllDay ? day : CDealMgr::GetTfxNID(symbol);
}

bool IsSameHolding(const CString& one, const CString& other)
{
    // An empty name matches nothing, not even another empty one, so an order without a second leg
    // can't match by it.
    return !one.IsEmpty() && (one == other || GetHeldId(one).CompareNoCase(GetHeldId(other)) == 0);
}

bool ChangesHolding(const COrder& order, const CString& symbol)
{
    return IsSameHolding(order.symbol, symbol) || IsSameHolding(order.leg2.symbol, symbol);
}

int GetLastDay(const CString& contract)
{
    auto symbol = FindSymbol(contract);
    return symbol && symbol->readId.empty() ? symbol->expiry : 0;
}

bool HasNamePassedOn(const CString& contract, int lastDay)
{
    constexpr int Year = 12, LongestDelay = 1; // of a last day, which may be postponed
    auto symbol = FindSymbol(contract);
    auto monthOf = [](int date) { return date / 10000 * 12 + date / 100 % 100; };
    bool isWarrant = symbol && CWarrantCalcEngine::IsWarrantSymbol(symbol->type, symbol->subType);
    // Counted in whole months: from 20250115 to 20260121 is 12, so a future's name has passed on.
    // A warrant moved from 20260130 to 20260202 is 1 later and still the same one. A contract
    // without a last day comes out far below zero, thus as not passed on.
    int later = monthOf(GetLastDay(contract)) - monthOf(lastDay);
    return lastDay > 0 && (isWarrant ? later > LongestDelay : later >= Year);
}

CString FindAllDayTwin(const CString& symbol)
{
    auto contract = FindSymbol(CDealMgr::GetTfxNID(symbol));
    CString day;
    return contract && CDealMgr::IsAllDayTradeSymbol(contract->exchange, contract->twinId, day) ? contract->twinId : "";
}

COrder GetTradedNow(const COrder& holding)
{
    // An order with two legs stays as it is, since only the first leg's symbol would be exchanged
    // here.
    auto symbol = holding.HasTwoLegs() ? nullptr : FindSymbol(FindAllDayTwin(holding.symbol));
    if (!symbol)
        return holding;
    auto allDay = holding;
    allDay.symbol = symbol->id;
    allDay.symbolName = symbol->name;
    return OpensBefore(allDay, holding) ? allDay : holding;
}

HeldQuote::HeldQuote(const CString& symbol)
    : m_own(symbol)
    , m_allDay(FindAllDayTwin(symbol))
{
    if (auto known = FindSymbol(symbol))
        m_pointValue = known->ratio;
}

// A night belongs to the next trading date, until whose opening the day's session has no price.
CStockKey* HeldQuote::Get() const
{
    auto *own = m_own.Get(), *allDay = m_allDay.Get();
    if (!own || !COrderUtil::GetTradedPrice(allDay))
        return own;
    // With the all-day quote at 20260106 and the day's at 20260105, the night counts. Once both
    // have 20260106, the day's quote takes over as soon as it has a price.
    bool isNewer = allDay->GetField(market::FieldTradingDay) > own->GetField(market::FieldTradingDay);
    return isNewer || !COrderUtil::GetTradedPrice(own) ? allDay : own;
}

std::optional<double> HeldQuote::GetLivePrice() const
{
    auto* quote = Get();
    if (!quote)
        return {};
    auto last = COrderUtil::GetTradedPrice(quote);
    auto settled = COrderUtil::GetFieldPrice(quote, market::FieldSettlement);
    bool isClosed = quote->GetField(market::FieldState) == market::StateClosed;
    // With a last price of 18000 and a settlement of 18010, the result is 18000 while trading and
    // 18010 once closed. Without a last price the settlement serves even before the close; a
    // settlement of 0 counts as none.
    return settled && *settled != 0 && (isClosed || !last) ? settled : last;
}

bool HeldQuote::IsChangedBy(const DataNotify& notice) const
{
    auto *own = m_own.Get(), *allDay = m_allDay.Get();
    // Either quote can change which one Get chooses, so a notice for the one not in use matters
    // too.
    return (own && own->IsNotifyForMe(notice)) || (allDay && allDay->IsNotifyForMe(notice));
}

CString FindAgeMark(std::span<const HeldQuote> quotes)
{
    for (auto& quote : quotes) {
        auto* key = quote.Get();
        if (CString mark = key ? GetPriceAgeMark(*key) : ""; !mark.IsEmpty())
            return mark;
    }
    return {};
}
