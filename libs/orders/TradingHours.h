#pragma once

#include "libs/orders/Order.h"

#include <span>

int DateTypeOf(GX_DEAL market); // of ITSObject::GetTDate
// Whether the market takes the order at this moment. If not, it waits for the next opening as a reservation.
bool IsMarketOpen(const COrder& order);
// The session after the close, while that one takes orders in place of the day's.
GX_TT GetOpenSession(GX_TT ofDay);

// Sessions are HHMMhhmm; one that begins at midnight belongs to the evening before. Those of the day are held on the
// trading date (yyyymmdd), 0: unknown.
bool IsWithin(std::span<const int> sessions, CTime now, int tradingDate);
