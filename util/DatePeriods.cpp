/*
 * Converts dates between yyyymmdd numbers, text and calendar values, and finds the day on which a
 * standard period starts.
 */
#include "util/DatePeriods.h"

#include "platform/text/time.h"

#include <chrono>

using namespace std::chrono;

namespace {

constexpr int SinceNewYear = 5;
// Indexed by period. Entry 0 is no period, and entry 5 isn't read, since GetPeriodStart deals with
// New Year first.
constexpr int MonthsOfPeriod[StandardPeriodCount + 1] = { 0, 1, 2, 3, 6, 0, 12, 24, 36, 48, 60 };

// Splits 20240308 into 2024, 3 and 8 without checking them, so callers have to ask ok().
year_month_day ToCalendar(int date)
{
    return year(date / 10000) / (date / 100 % 100) / (date % 100);
}

int ToNumber(year_month_day date)
{
    return int(date.year()) * 10000 + static_cast<int>(unsigned(date.month()) * 100 + unsigned(date.day()));
}

}

std::optional<int> MakeDate(int year, int month, int day)
{
    auto date = std::chrono::year(year) / month / day;
    return date.ok() ? std::optional(ToNumber(date)) : std::nullopt;
}

CString FormatDate(int date)
{
    return FormatText("%04d/%02d/%02d", date / 10000, date / 100 % 100, date % 100);
}

DateEntry ParseDateEntry(CString text)
{
    constexpr int FirstYear = 1970, LastYear = 3000, Shortest = 8, Longest = 10;
    text.Remove(' ');
    text.Remove('@');
    int first = text.Find('/'), last = text.ReverseFind('/');
    // With no stroke both positions are -1, with one they are the same; "2024/3/8" just reaches
    // the shortest length.
    if (first == last || text.GetLength() < Shortest || text.GetLength() > Longest)
        return {};
    int year = std::atoi(text);
    if (year < FirstYear || year > LastYear)
        return { true };
    // std::atoi stops at the stroke, so "3/8" after the first one gives month 3.
    return { true, MakeDate(year, std::atoi(text.Mid(first + 1)), std::atoi(text.Mid(last + 1))) };
}

int GetLocalToday()
{
    auto now = CTime::GetCurrentTime();
    return now.GetYear() * 10000 + now.GetMonth() * 100 + now.GetDay();
}

std::optional<int> GetPeriodStart(int period, int end)
{
    auto last = ToCalendar(end);
    if (period < 1 || period > StandardPeriodCount || !last.ok())
        return {};
    if (period == SinceNewYear)
        return ToNumber(last.year() / 1 / 1);
    auto first = last - months(MonthsOfPeriod[period]);
    // Going back by months keeps the day: 20240331 less one month is February 31, which becomes
    // 20240229.
    return ToNumber(first.ok() ? first : year_month_day(first.year() / first.month() / std::chrono::last));
}
