/*
 * Turns moments into calendar dates, clock digits and text, and back. A Time counts milliseconds
 * from 1970 on the local wall clock, so plain division by days and seconds gives date and time of
 * day without any zone. Trading days come from the market calendar, which takes dates as numbers
 * such as 20260105.
 */
#include "demo/broker/Time.h"

#include "libs/market/Calendar.h"

#include <chrono>
#include <ctime>
#include <utility>

namespace broker {

using namespace std::chrono;

namespace {

year_month_day DateOf(std::int64_t ms)
{
    return sys_days(days(ms / DayMs));
}

// Fills from the right, padding with zeros and dropping digits beyond `count`; answers the place
// behind the last digit.
char* WriteDigits(char* place, std::int64_t number, std::size_t count)
{
    for (std::size_t i = count; i > 0; number /= 10)
        place[--i] = char('0' + number % 10);
    return place + count;
}

std::string Digits(std::int64_t number, std::size_t count)
{
    std::string digits(count, '0');
    WriteDigits(digits.data(), number, count);
    return digits;
}

// Yields 0 when the text is too short for the field, which is how a bare date gets midnight.
int Number(std::string_view text, std::size_t from, std::size_t length)
{
    int value = 0;
    for (char c : text.size() >= from + length ? text.substr(from, length) : std::string_view())
        value = c >= '0' && c <= '9' ? value * 10 + (c - '0') : value;
    return value;
}

}

Time Time::FromText(std::string_view text)
{
    year_month_day date { year(Number(text, 0, 4)), month(unsigned(Number(text, 4, 2))),
        day(unsigned(Number(text, 6, 2))) };
    // An impossible date, as from an empty text, gives the unset Time.
    if (!date.ok())
        return {};
    // "091500" becomes 9 * 3600 + 15 * 60 = 33300 seconds.
    std::int64_t seconds = Number(text, 9, 2) * 3600 + Number(text, 11, 2) * 60 + Number(text, 13, 2);
    return FromMs(sys_days(date).time_since_epoch().count() * DayMs + seconds * 1000);
}

Time Time::LocalNow()
{
    auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    std::time_t seconds = now / 1000;
    std::tm local {};
    localtime_r(&seconds, &local);
    // Adding the zone's offset turns the UTC count into wall-clock time.
    return FromMs(now + local.tm_gmtoff * 1000);
}

int Time::Date() const
{
    auto date = DateOf(m_ms);
    return int(date.year()) * 10000 + int(unsigned(date.month())) * 100 + int(unsigned(date.day()));
}

int Time::TimeOfDay() const
{
    int second = SecondOfDay();
    // 33300 seconds give 9 * 10000 + 15 * 100 + 0 = 91500.
    return second / 3600 * 10000 + second / 60 % 60 * 100 + second % 60;
}

bool Time::IsTradingDay() const
{
    return market::IsTradingDay(Date());
}

std::string Time::DateText() const
{
    return std::to_string(Date());
}

std::string Time::ClockText() const
{
    return Digits(TimeOfDay(), 6);
}

std::string Time::ClockTextMs() const
{
    return Digits(TimeOfDay() * std::int64_t(1000) + m_ms % 1000, 9);
}

char* Time::WriteMs(char* place) const
{
    // The times of a list are mostly of one day.
    thread_local std::int64_t lastDay = -1;
    thread_local std::string date;
    // The date text is rebuilt only when the day changes; being per thread, it needs no lock. With
    // a four-digit year, `place` needs room for 18 characters.
    if (auto day = m_ms / DayMs; std::exchange(lastDay, day) != day)
        date = DateText() + " ";
    place += date.copy(place, date.size());
    return WriteDigits(place, TimeOfDay() * std::int64_t(1000) + m_ms % 1000, 9);
}

std::string NextTradeDate(std::string_view date, int count)
{
    int day = Time::FromText(date).Date();
    // From a rest day, a count of -1 is cancelled by this 1, so the calendar's number for that day
    // is used as it stands.
    bool isBeforeRest = count < 0 && !market::IsTradingDay(day);
    return std::to_string(market::TradingDate(market::TradingDayNumber(day) + isBeforeRest + count));
}

}
