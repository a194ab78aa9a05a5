#pragma once

#include "platform/text/string.h"

#include <cstdint>

bool IsIntraday(int frequency); // ticks and minutes

// Dates (yyyymmdd) that belong to one bar of that frequency share a number, and later periods have larger ones. Weeks
// run from Sunday to Saturday; within a day it is the day that counts.
int GetPeriodOf(int frequency, int date);
// The same with the time (hhmmss), where the frequency has one: it orders bars.
std::int64_t GetBarKey(int frequency, int date, int time);

// As exact as the frequency is: "2024/03/08 09:05", "2024/03/08", "2024/03", "2024".
CString FormatBarDate(int frequency, int date, int time);
