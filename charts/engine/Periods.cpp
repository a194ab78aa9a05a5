/*
 * Maps dates to period numbers and bar keys that compare as plain integers, and writes dates as
 * text. GetBarKey puts the time behind the number from GetPeriodOf.
 */
#include "charts/engine/Periods.h"

#include "libs/quotes/Frequency.h"

#include <chrono>

bool IsIntraday(int frequency)
{
    return CFrequencyUtility::IsTick(frequency) || CFrequencyUtility::IsMin(frequency);
}

int GetPeriodOf(int frequency, int date)
{
    int year = date / 10000, month = date / 100 % 100;
    if (CFrequencyUtility::IsWAdjustW(frequency)) {
        // 1970-01-01 was a Thursday, so adding 4 makes the quotient change on Sundays. The 10000
        // weeks keep the sum positive for earlier dates, where division would round towards zero.
        // 2024/03/08 is day 19790 and gives 12827; Sunday 2024/03/10 gives 12828.
        constexpr int DaysFromASunday = 4 + 7 * 10000; // to 1970-01-01
        std::chrono::sys_days day = std::chrono::year(year) / month / (date % 100);
        return static_cast<int>(day.time_since_epoch().count() + DaysFromASunday) / 7;
    }
    if (CFrequencyUtility::IsMAdjustM(frequency))
        return year * 12 + month - 1;
    if (frequency == FreqQuarter)
        return year * 4 + (month - 1) / 3;
    if (frequency == FreqHalfYear)
        return year * 2 + (month - 1) / 6;
    return frequency == FreqYear ? year : date;
}

std::int64_t GetBarKey(int frequency, int date, int time)
{
    // Six digits hold any hhmmss, and the product needs 64 bits: 20240308 at 090500 becomes
    // 20240308090500.
    return std::int64_t { GetPeriodOf(frequency, date) } * 1000000 + (IsIntraday(frequency) ? time : 0);
}

CString FormatBarDate(int frequency, int date, int time)
{
    CString text = FormatText("%04d", date / 10000);
    if (frequency == FreqYear)
        return text;
    text.AppendFormat("/%02d", date / 100 % 100);
    if (CFrequencyUtility::IsMAdjustM(frequency) || CFrequencyUtility::IsQHY(frequency))
        return text;
    text.AppendFormat("/%02d", date % 100);
    if (IsIntraday(frequency))
        text.AppendFormat(" %02d:%02d", time / 10000, time / 100 % 100);
    if (CFrequencyUtility::IsTick(frequency))
        text.AppendFormat(":%02d", time % 100);
    return text;
}
