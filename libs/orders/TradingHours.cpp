/*
 * Decides from the broker's clock and trading dates whether a market takes an order now, and
 * whether the day or the life of what it names is over. IsMarketOpen goes two ways: securities are
 * judged by the hours of their kind of order, everything else by the sessions of its symbol
 * through IsWithin. HasDayBegun and HasDayEnded compare such sessions with a given date, for
 * reference prices and ended contracts. Nothing is remembered between calls: service, symbol and
 * quote are looked up each time.
 */
#include "libs/orders/TradingHours.h"

#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"

namespace {

// A start from 1500 on makes an evening session. No session can run across midnight, since its end
// must be the greater number: a night takes two, 15002400 and 500 (0000 to 0500).
constexpr int FirstEvening = 1500;

struct DayAndMinute {
    int day; // yyyymmdd
    int minute; // hhmm
};

DayAndMinute ReadClock(CTime now)
{
    // tm counts years from 1900 and months from 0: 5 March 2024 at 09:05 gives ((124 + 1900) * 100
    // + 2 + 1) * 100 + 5 = 20240305 and 905.
    std::tm clock {};
    now.GetLocalTm(&clock);
    return { ((clock.tm_year + 1900) * 100 + clock.tm_mon + 1) * 100 + clock.tm_mday,
        clock.tm_hour * 100 + clock.tm_min };
}

bool IsOfDay(int session)
{
    return session / 10000 > 0 && session / 10000 < FirstEvening;
}

// Securities have hours for each kind of order, which the broker names. Until he has, the usual ones count.
std::optional<int> FindStockSession(const GXP_TDATE& dates, GX_TT tradeType)
{
    static const std::map<GX_TT, std::pair<int, int>> Usual
        = { { GX_TT_BOARD, { 830, 1330 } }, { GX_TT_INTRADAYODD, { 900, 1330 } }, { GX_TT_ODD, { 1340, 1430 } },
              { GX_TT_FIXED, { 1400, 1430 } }, { GX_TT_EMERGING, { 900, 1500 } } };
    // The fallback is by kind: if the broker named hours for board lots alone, the others still
    // get the usual ones. A kind in neither table has no hours.
    auto& known = dates.hours.contains(tradeType) ? dates.hours : Usual;
    auto hours = known.find(tradeType);
    return hours == known.end() ? std::nullopt : std::optional(hours->second.first * 10000 + hours->second.second);
}

bool IsStockSessionOpen(ITSObject& service, GX_TT tradeType)
{
    auto dates = service.GetTDate(GXP_DATE_STOCK).value_or(GXP_TDATE());
    auto session = FindStockSession(dates, tradeType);
    // A kind without hours counts as open. While the date is still 0, IsWithin goes by weekdays.
    return !session || IsWithin(std::array { *session }, CTime(service.GetServerTime()), dates.date);
}

// The exchange puts off the closing match of some stocks, and takes their board lots until then.
bool IsCloseDelayed(ITSObject& service, const COrder& order)
{
    PooledKey pooled(order.tradeType == GX_TT_BOARD && AreQuotesLive() ? order.symbol : CString());
    auto* key = pooled.Get();
    // The state counts only from a quote that isn't delayed and is of the current stock date; one
    // left from an earlier day would keep the market open.
    return key && key->GetField(market::FieldState) == market::StateCloseDelayed
        && !CExchAuthUtil::IsDelay(key->GetExchID(), key->GetField(market::FieldEntitlement)).first
        && key->GetTradingDate() == service.GetTDate(GXP_DATE_STOCK).value_or(GXP_TDATE()).date;
}

// From when on (hhmm) its day takes no such order any more.
int GetLastMinute(ITSObject& service, const COrder& order, const market::Symbol& symbol)
{
    // The largest packed session is the one that starts last, and its lower half is its end:
    // 9301200 and 13001600 give 1600. No clock reaches the 2400 below, so without hours only the
    // next date ends it.
    if (AccountKindOf(order.market) != GX_ACCOUNT_STOCK)
        return std::ranges::max(WithAuctions(symbol)) % 10000;
    auto dates = service.GetTDate(GXP_DATE_STOCK).value_or(GXP_TDATE());
    return FindStockSession(dates, order.tradeType).value_or(2400) % 10000;
}

// Without a line the quote may be that of an earlier day, or of the contract before it. The list of symbols tells what
// the order would name.
int GetLastDate(const market::Symbol& symbol, CStockKey* key)
{
    return !AreQuotesLive() ? symbol.expiry : key ? key->GetField(market::FieldLastTradingDate) : 0;
}

// A contract. Some end earlier than their sessions, as only the quote tells. But an exchange may also call itself
// closed before the day, and without the right to see today's the quote is still that of an earlier one.
bool HasClosedForever(const CString& id, CStockKey* key, CTime now)
{
    auto symbol = FindSymbol(id);
    int lastDate = symbol ? GetLastDate(*symbol, key) : 0;
    if (lastDate <= 0)
        return false;
    // With live quotes a last date above 0 was read from the key, so the key isn't null here.
    bool isClosed = AreQuotesLive() && key->GetField(market::FieldState) == market::StateClosed
        && key->GetTradingDate() == lastDate;
    // With 8451345 on the last day, a closed state at 13:30 ends the contract though 1330 < 1345.
    // At 08:00 it doesn't, because the day hasn't begun.
    return HasDayEnded(symbol->sessions, now, lastDate) || (isClosed && HasDayBegun(symbol->sessions, now, lastDate));
}

bool IsContractOpen(ITSObject& service, const COrder& order, CTime time)
{
    auto symbol = FindSymbol(COrderUtil::GetQuoteSymbol(order));
    auto dates = service.GetTDate(DateTypeOf(order.market)).value_or(GXP_TDATE());
    int lastDate = AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT ? dates.lastDate : 0; // New York has its own rests
    return !symbol || IsWithin(WithAuctions(*symbol), time, dates.date, lastDate);
}

}

int DateTypeOf(GX_DEAL market)
{
    return DateTypeOfAccount(AccountKindOf(market));
}

int GetTradingDate(int dateType, const char* tsid)
{
    auto service = DealMgr()->GetTSObject(tsid);
    return service ? service->GetTDate(dateType).value_or(GXP_TDATE()).date : 0;
}

bool AreDatesKnown(const char* tsid)
{
    return std::ranges::any_of(std::array { GXP_DATE_STOCK, GXP_DATE_FUTOPT, GXP_DATE_OVERSEAS },
        [=](int type) { return GetTradingDate(type, tsid) > 0; });
}

bool HasDatePassed(int date, int dateType, const char* tsid)
{
    auto service = DealMgr()->GetTSObject(tsid);
    return service && service->GetTDate(dateType).value_or(GXP_TDATE()).HasPassed(date);
}

bool HasDayPassed(const COrder& order)
{
    return order.tradeDate.GetTime()
        && HasDatePassed(atoi(order.tradeDate.Format("%Y%m%d")), DateTypeOf(order.market), order.TSID);
}

std::array<int32_t, 4> WithAuctions(const market::Symbol& symbol)
{
    constexpr int Before = 30, After = 10; // minutes
    auto sessions = symbol.sessions;
    auto last = std::ranges::find(sessions, 0) - sessions.begin() - 1;
    if (symbol.exchange != market::ExchangeHongKong || symbol.type != market::TypeGeneralStock || last < 0)
        return sessions;
    int opening = sessions[0] / 10000;
    int first = opening / 100 * 60 + opening % 100 - Before;
    // Minutes are needed because hhmm can't be subtracted: 930 is 570 minutes, less 30 is 540, or
    // 900. Adding (900 - 930) * 10000 turns 9301200 into 9001200. The end below is raised without
    // a carry, so it must lie before minute 50: 1600 gives 1610.
    sessions[0] += (first / 60 * 100 + first % 60 - opening) * 10000;
    sessions[last] += After;
    return sessions;
}

bool IsWithin(std::span<const int> sessions, CTime now, int tradingDate, int lastDate)
{
    auto [today, minute] = ReadClock(now);
    auto isHeld = [&](int from) {
        // Once the trading date is known, a day session is held on no other day, so a holiday in
        // the week stays closed.
        if (from > 0 && from < FirstEvening && tradingDate)
            return today == tradingDate;
        // Saturday at 02:00 still belongs to Friday's evening. A day session gets here only
        // without a trading date and is judged by its own weekday.
        int evening = market::DateOfDays(market::DaysSince1970(today) - (from == 0));
        return tradingDate && lastDate ? evening == tradingDate || evening == lastDate
                                       : market::WeekDay(evening) % 6 != 0;
    };
    return std::ranges::any_of(sessions, [&](int session) {
        int from = session / 10000, until = session % 10000;
        // The start is inside, the end isn't. An empty slot runs from 0 to 0 and never matches.
        return minute >= from && minute < until && isHeld(from);
    });
}

bool HasDayBegun(std::span<const int> sessions, CTime now, int date)
{
    auto [today, minute] = ReadClock(now);
    auto hasBegun = [&](int session) { return IsOfDay(session) && minute >= session / 10000; };
    return today > date || (today == date && std::ranges::any_of(sessions, hasBegun));
}

bool HasDayEnded(std::span<const int> sessions, CTime now, int date)
{
    auto [today, minute] = ReadClock(now);
    auto isAhead = [&](int session) { return IsOfDay(session) && minute < session % 10000; };
    // Between 9301200 and 13001600 the day isn't over, as 1600 is still ahead. HasDayBegun is
    // needed for symbols with evening sessions only: they have nothing ahead and would count as
    // ended on the date itself, or even before it.
    return HasDayBegun(sessions, now, date) && (today > date || std::ranges::none_of(sessions, isAhead));
}

bool IsMarketOpen(const COrder& order)
{
    auto service = DealMgr()->GetTSObject(order.TSID);
    if (!service)
        return true;
    if (AccountKindOf(order.market) == GX_ACCOUNT_STOCK)
        return IsStockSessionOpen(*service, order.tradeType) || IsCloseDelayed(*service, order);
    return IsContractOpen(*service, order, CTime(service->GetServerTime()));
}

bool OpensBefore(const COrder& contract, const COrder& other)
{
    constexpr int Step = 15 * 60, Day = 24 * 60 * 60;
    auto service = DealMgr()->GetTSObject(other.TSID);
    // Looks a day ahead in steps of a quarter of an hour. The other is asked first, so two that
    // open within the same step give false.
    for (int ahead = 0; service && ahead < Day; ahead += Step) {
        CTime time(service->GetServerTime() + ahead);
        if (IsContractOpen(*service, other, time))
            return false;
        if (IsContractOpen(*service, contract, time))
            return true;
    }
    return false;
}

int GetNextOpening(const COrder& contract)
{
    constexpr int Midnight = 2400;
    auto service = DealMgr()->GetTSObject(contract.TSID);
    auto symbol = FindSymbol(contract.symbol);
    int next = Midnight, now = service ? ReadClock(CTime(service->GetServerTime())).minute : 0;
    for (int session : symbol ? symbol->sessions : std::array<int32_t, 4>()) {
        if (session / 10000 > now)
            next = std::min(next, session / 10000);
    }
    // If no start is later today, 2400 becomes 0, midnight. With 8451345 and 15002400 the answer
    // is 1500 at 14:00 and 0 at 16:00.
    return next % Midnight;
}

bool IsForNextDay(const COrder& order, CStockKey* key)
{
    auto service = DealMgr()->GetTSObject(order.TSID);
    auto symbol = FindSymbol(COrderUtil::GetQuoteSymbol(order));
    int date = key ? key->GetTradingDate() : 0;
    if (!service || !symbol || date <= 0)
        return false;
    if (IsMarketOpen(order)) // who may see only past days has no quote of today
        return order.market != GX_DEAL_OVERSEAS && HasDatePassed(date, DateTypeOf(order.market), order.TSID);
    auto sessions = symbol->sessions;
    if (AccountKindOf(order.market) == GX_ACCOUNT_STOCK) { // some sessions are still ahead after the close
        auto dates = service->GetTDate(GXP_DATE_STOCK).value_or(GXP_TDATE());
        // The order's own session decides. With the usual hours a GX_TT_FIXED order at 13:45 is
        // still for today, as 14001430 lies ahead, though board lots are over.
        sessions = { FindStockSession(dates, order.tradeType).value_or(sessions[0]) };
    }
    return HasDayEnded(sessions, CTime(service->GetServerTime()), date);
}

std::optional<double> GetReferencePrice(const COrder& order, CStockKey* key)
{
    auto close = IsForNextDay(order, key) ? COrderUtil::GetFieldPrice(key, market::FieldPrice) : std::nullopt;
    return close ? close : COrderUtil::GetFieldPrice(key, market::FieldReference);
}

bool HasContractEnded(const COrder& order, CStockKey* key)
{
    if (order.HasNamePassedOn())
        return true;
    auto service = DealMgr()->GetTSObject(order.TSID);
    if (!service)
        return false;
    CTime now(service->GetServerTime());
    if (AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT) {
        PooledKey second(order.market == GX_DEAL_OPTION2 ? order.leg2.symbol : CString());
        return HasClosedForever(COrderUtil::GetQuoteSymbol(order), key, now)
            || HasClosedForever(order.leg2.symbol, second.Get(), now);
    }
    auto symbol = FindSymbol(order.symbol);
    int lastDate = symbol ? GetLastDate(*symbol, key) : 0;
    if (lastDate <= 0)
        return false;
    auto [today, minute] = ReadClock(now); // a warrant
    return today > lastDate || (today == lastDate && minute >= GetLastMinute(*service, order, *symbol));
}

GX_TT GetOpenSession(GX_TT session)
{
    auto service = DealMgr()->GetTSObject();
    auto ofDay = GetDaySession(session);
    auto late = ofDay == GX_TT_BOARD ? GX_TT_FIXED : ofDay == GX_TT_INTRADAYODD ? GX_TT_ODD : ofDay;
    // Both conditions are needed: with the usual hours board lots are over at 13:45, but
    // GX_TT_FIXED starts at 14:00, so until then the answer stays GX_TT_BOARD.
    return service && !IsStockSessionOpen(*service, ofDay) && IsStockSessionOpen(*service, late) ? late : ofDay;
}

GX_TT GetDaySession(GX_TT session)
{
    return session == GX_TT_FIXED ? GX_TT_BOARD : session == GX_TT_ODD ? GX_TT_INTRADAYODD : session;
}
