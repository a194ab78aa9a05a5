#pragma once

#include "platform/text/time.h"

class CTimeUtil {
public:
    // The same day that many months back; the last day of the month when it does not exist.
    static void CalcMonthAgo(int months, SYSTEMTIME& time);
};
