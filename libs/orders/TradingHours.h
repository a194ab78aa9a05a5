#pragma once

#include "libs/market/Types.h"
#include "libs/orders/Order.h"

#include <array>
#include <optional>
#include <span>

int DateTypeOf(GX_DEAL market); // of ITSObject::GetTDate
int GetTradingDate(int dateType, const char* tsid = nullptr); // yyyymmdd, as the broker tells; 0: unknown
bool AreDatesKnown(const char* tsid = nullptr); // any of them
bool HasDatePassed(int date, int dateType, const char* tsid = nullptr); // whether the broker has begun a later one
bool HasDayPassed(const COrder& order);
// Whether the market takes the order at this moment. If not, it waits for the next opening as a reservation.
bool IsMarketOpen(const COrder& order);
bool OpensBefore(const COrder& contract, const COrder& other); // or is open while the other isn't
int GetNextOpening(const COrder& contract); // hhmm
// Whether its day comes after that of the quote, with another reference price and other limits.
bool IsForNextDay(const COrder& order, CStockKey* key);
std::optional<double> GetReferencePrice(const COrder& order, CStockKey* key); // on its day
// Whether it is a contract or a warrant whose last day is over: no reservation waits for it either.
bool HasContractEnded(const COrder& order, CStockKey* key);
// Of the day's session and the one after the close: the latter only while it takes orders in place of the former.
GX_TT GetOpenSession(GX_TT session);
GX_TT GetDaySession(GX_TT session); // the former
// The symbol's sessions with the auctions of Hong Kong around them, which take orders, too.
std::array<int32_t, 4> WithAuctions(const market::Symbol& symbol);

// Sessions are HHMMhhmm; one that begins at midnight belongs to the evening before. Those of the day are held on the
// trading date (yyyymmdd), 0: unknown. Evenings are held on that or the `lastDate` before it, 0: on all weekdays.
bool IsWithin(std::span<const int> sessions, CTime now, int tradingDate, int lastDate = 0);
// Whether the sessions of that day have begun, whatever was held in the evening before.
bool HasDayBegun(std::span<const int> sessions, CTime now, int date);
bool HasDayEnded(std::span<const int> sessions, CTime now, int date);
