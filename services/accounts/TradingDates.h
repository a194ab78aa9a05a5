#pragma once

#include "libs/broker/GxProxy2.h"

// `now` is the broker's time, in seconds since 1970.

// The announced next date once its moment has passed, else the current one; 0 when the record holds no proper dates.
int GetDateInForce(const GXP_TDATE& dates, std::int64_t now);
// Seconds until that moment, at most an hour. When it has passed or is unknown, up to a minute by chance, so that not
// all terminals ask at once.
int GetSecondsUntilDateCheck(const GXP_TDATE& dates, std::int64_t now);
