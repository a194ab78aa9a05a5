#include "libs/market/Calendar.h"

#include <algorithm>

namespace market {
namespace {

constexpr int FirstYear = 2008;
constexpr int LastYear = 2045;

// First day of the lunar year, from FirstYear on; the markets rest for a week around it.
constexpr int LunarNewYear[] = { 207, 126, 214, 203, 123, 210, 131, 219, 208, 128, 216, 205, 125, 212, 201, 122, 210,
    129, 217, 206, 126, 213, 203, 123, 211, 131, 219, 208, 128, 215, 204, 124, 212, 201, 122, 210, 130, 217 };
static_assert(std::size(LunarNewYear) == LastYear - FirstYear + 1);

constexpr int FixedHolidays[] = { 101, 228, 404, 405, 501, 1010 };

struct Calendar {
    int32_t firstDay = DaysSince1970(FirstYear * 10000 + 101);
    std::vector<int32_t> numbers; // by day: number of the last trading day up to it
    std::vector<int32_t> dates;

    Calendar()
    {
        for (int32_t day = firstDay; DateOfDays(day) / 10000 <= LastYear; ++day) {
            int date = DateOfDays(day), year = date / 10000, monthDay = date % 10000;
            int afterNewYear = day - DaysSince1970(year * 10000 + LunarNewYear[year - FirstYear]);
            bool isHoliday = std::ranges::find(FixedHolidays, monthDay) != std::end(FixedHolidays)
                || (afterNewYear >= -2 && afterNewYear <= 4);
            if (!isHoliday && WeekDay(date) % 6)
                dates.push_back(date);
            numbers.push_back(std::max(0, int32_t(dates.size()) - 1));
        }
    }
};

const Calendar& TheCalendar()
{
    static const auto* calendar = new Calendar; // a market's clock may still run at exit
    return *calendar;
}

}

int32_t DaysSince1970(int date)
{
    int year = date / 10000, month = date / 100 % 100, day = date % 100;
    year -= month <= 2;
    int era = year / 400, yearOfEra = year - era * 400;
    int dayOfYear = (153 * (month + (month > 2 ? -3 : 9)) + 2) / 5 + day - 1;
    return era * 146097 + yearOfEra * 365 + yearOfEra / 4 - yearOfEra / 100 + dayOfYear - 719468;
}

int32_t DateOfDays(int32_t days)
{
    days += 719468;
    int era = days / 146097, dayOfEra = days - era * 146097;
    int yearOfEra = (dayOfEra - dayOfEra / 1460 + dayOfEra / 36524 - dayOfEra / 146096) / 365;
    int dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    int monthIndex = (5 * dayOfYear + 2) / 153;
    int month = monthIndex + (monthIndex < 10 ? 3 : -9);
    return (yearOfEra + era * 400 + (month <= 2)) * 10000 + month * 100 + dayOfYear - (153 * monthIndex + 2) / 5 + 1;
}

int WeekDay(int date)
{
    return (DaysSince1970(date) + 4) % 7;
}

int TradingDayNumber(int date)
{
    auto& calendar = TheCalendar();
    auto day = std::clamp(DaysSince1970(date) - calendar.firstDay, 0, int32_t(calendar.numbers.size()) - 1);
    return calendar.numbers[day];
}

int TradingDate(int number)
{
    auto& dates = TheCalendar().dates;
    return dates[std::clamp(number, 0, int(dates.size()) - 1)];
}

bool IsTradingDay(int date)
{
    return TradingDate(TradingDayNumber(date)) == date;
}

bool IsSummerTimeInNewYork(int date)
{
    auto sunday = [year = date / 10000 * 10000](int monthDay) { // the first one from then on
        int first = year + monthDay;
        return first + (7 - WeekDay(first)) % 7;
    };
    return date >= sunday(308) && date < sunday(1101);
}

int SettlementDate(int year, int month)
{
    int first = year * 10000 + month * 100 + 1;
    int date = first + (3 - WeekDay(first) + 7) % 7 + 14;
    return IsTradingDay(date) ? date : TradingDate(TradingDayNumber(date) + 1);
}

}
