/*
 * Moves the date in a SYSTEMTIME back by calendar months and leaves the time of day alone.
 */
#include "libs/text/TimeUtil.h"

#include <algorithm>
#include <chrono>

void CTimeUtil::CalcMonthAgo(int months, SYSTEMTIME& time)
{
    using namespace std::chrono;
    auto target = year(time.wYear) / month(time.wMonth) - std::chrono::months(months);
    auto lastDay = static_cast<unsigned>((target / last).day());
    time.wYear = static_cast<WORD>(static_cast<int>(target.year()));
    time.wMonth = static_cast<WORD>(static_cast<unsigned>(target.month()));
    time.wDay = static_cast<WORD>(std::min<unsigned>(time.wDay, lastDay));
    // Worked out last, since it needs the final day; both sides count from Sunday as 0.
    time.wDayOfWeek = static_cast<WORD>(weekday(sys_days(target / day(time.wDay))).c_encoding());
}
