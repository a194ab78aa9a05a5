/*
 * Builds local times, time spans and OLE dates on the calendar functions of the C library. The
 * present comes from GetWallTime and GetSteadyTime in microseconds, so whoever holds that clock
 * holds the time here too. CTime counts seconds since 1970 and passes through the local zone in
 * both directions. COleDateTime counts days and keeps calendar fields without a zone, plus a
 * status that GetFields and the comparison check first. The two meet in SYSTEMTIME, and
 * FormatFields writes the text of both.
 */
#include "platform/text/time.h"

#include "platform/base/clock.h"

#include <cmath>
#include <cstdlib>

namespace {

constexpr time_type Microseconds = 1'000'000;
constexpr time_type SecondsOfDay = 86400;
constexpr time_type DaysTo1970 = 25569; // from 30 December 1899
constexpr int FirstYear = 100;
constexpr int LastYear = 9999;

// std::tm counts years from 1900 and months from 0, so February 2024 arrives as 124 and 1. The
// weekday stands before the day of the month in SYSTEMTIME, and the order of the values must
// follow that.
SYSTEMTIME ToSystemTime(const std::tm& fields, int milliseconds = 0)
{
    auto word = [](int value) { return static_cast<WORD>(value); };
    return { word(fields.tm_year + 1900), word(fields.tm_mon + 1), word(fields.tm_wday), word(fields.tm_mday),
        word(fields.tm_hour), word(fields.tm_min), word(fields.tm_sec), word(milliseconds) };
}

std::tm ToFields(int year, int month, int day, int hour, int minute, int second)
{
    std::tm fields {};
    fields.tm_year = year - 1900;
    fields.tm_mon = month - 1;
    fields.tm_mday = day;
    fields.tm_hour = hour;
    fields.tm_min = minute;
    fields.tm_sec = second;
    return fields;
}

CString FormatFields(const char* format, const std::tm& fields)
{
    // A null or empty format gives an empty text.
    if (!format || !*format)
        return {};
    std::string text(64, '\0');
    for (;;) {
        // The blank tells an empty result from a buffer that is too small.
        auto length = std::strftime(text.data(), text.size(), (std::string(format) + " ").c_str(), &fields);
        // The length includes the added blank, which is cut off again here.
        if (length > 0)
            return std::string_view(text).substr(0, length - 1);
        text.resize(text.size() * 2);
    }
}

}

void GetLocalTime(SYSTEMTIME* time)
{
    // Read once, so that seconds and milliseconds belong to the same moment.
    auto now = GetWallTime();
    std::tm fields {};
    *time = ToSystemTime(*CTime(now / Microseconds).GetLocalTm(&fields), static_cast<int>(now % Microseconds / 1000));
}

void SetTimeZone(const char* name)
{
    // Holds for the whole process. tzset makes the C library take up the new zone, as localtime_r
    // need not look at TZ again by itself.
    setenv("TZ", name, 1);
    tzset();
}

DWORD GetTickCount()
{
    // Milliseconds wrap around in 32 bits after about 49.7 days; unsigned differences such as now
    // - then stay right across one wrap.
    return static_cast<DWORD>(GetSteadyTime() / 1000);
}

// ---- CTimeSpan, CTime ---------------------------------------------------------------------------------------------

CString CTimeSpan::Format(std::string_view format) const
{
    std::string text;
    for (std::size_t at = 0; at < format.size(); ++at) {
        // Moves on to the letter behind a percent sign. An unknown letter is written without the
        // sign, so "%%" gives "%"; a lone "%" at the end stays.
        auto letter = format[at] == '%' && at + 1 < format.size() ? format[++at] : '\0';
        switch (letter) {
        case 'D':
            text += FormatText("%d", GetDays());
            break;
        case 'H':
            // Hours, minutes and seconds are written without a sign; only %D can show a minus.
            text += FormatText("%02d", std::abs(GetHours()));
            break;
        case 'M':
            text += FormatText("%02d", std::abs(GetMinutes()));
            break;
        case 'S':
            text += FormatText("%02d", std::abs(GetSeconds()));
            break;
        default:
            text += format[at];
        }
    }
    return text;
}

CTime::CTime(int year, int month, int day, int hour, int minute, int second, int isDaylightSaving)
{
    auto fields = ToFields(year, month, day, hour, minute, second);
    fields.tm_isdst = isDaylightSaving;
    // mktime takes the fields as local time and carries over what is out of range: 31 April
    // becomes 1 May. A time it can't express gives -1.
    m_time = std::mktime(&fields);
}

CTime::CTime(const SYSTEMTIME& t, int isDaylightSaving)
    : CTime(t.wYear, t.wMonth, t.wDay, t.wHour, t.wMinute, t.wSecond, isDaylightSaving)
{
}

CTime CTime::GetCurrentTime()
{
    // The division drops the part below a second.
    return GetWallTime() / Microseconds;
}

std::tm* CTime::GetLocalTm(std::tm* fields) const
{
    // localtime_r wants the address of a std::time_t, hence the copy. It fills the caller's fields
    // and so shares no buffer between threads.
    std::time_t time = m_time;
    return localtime_r(&time, fields);
}

BOOL CTime::GetAsSystemTime(SYSTEMTIME& local) const
{
    // CTime knows whole seconds only, so the milliseconds are 0.
    local = ToSystemTime(Fields());
    return TRUE;
}

std::tm CTime::Fields() const
{
    std::tm fields {};
    GetLocalTm(&fields);
    return fields;
}

CString CTime::Format(const char* format) const
{
    return FormatFields(format, Fields());
}

// ---- COleDateTime -------------------------------------------------------------------------------------------------

COleDateTime::COleDateTime(double days)
    : m_dt(days)
{
    // NaN, infinities and huge counts are marked invalid, which keeps GetFields from casting a
    // number that has no integer counterpart.
    if (!std::isfinite(days) || std::fabs(days) > 4e6)
        m_status = invalid;
}

COleDateTime::COleDateTime(CTime time)
{
    SYSTEMTIME local;
    // Goes through the local fields, so the date shows the local clock and no longer knows its
    // zone.
    time.GetAsSystemTime(local);
    *this = COleDateTime(local);
}

COleDateTime::COleDateTime(const SYSTEMTIME& t)
    : COleDateTime(t.wYear, t.wMonth, t.wDay, t.wHour, t.wMinute, t.wSecond)
{
}

COleDateTime COleDateTime::GetCurrentTime()
{
    return COleDateTime(CTime::GetCurrentTime());
}

COleDateTime::DateTimeStatus COleDateTime::SetDateTime(int year, int month, int day, int hour, int minute, int second)
{
    auto fields = ToFields(year, month, day, hour, minute, second);
    // Works without a zone, so no hour is skipped or doubled by daylight saving. It also writes
    // the carried fields back: 29 February 2023 turns into 1 March, which the comparison below
    // notices.
    time_type time = timegm(&fields);
    // What the calendar had to carry over was no date.
    bool isDate = fields.tm_year == year - 1900 && fields.tm_mon == month - 1 && fields.tm_mday == day
        && fields.tm_hour == hour && fields.tm_min == minute && fields.tm_sec == second;
    if (!isDate || year < FirstYear || year > LastYear) {
        m_dt = 0;
        return m_status = invalid;
    }
    time += DaysTo1970 * SecondsOfDay;
    // Rounds down also before the first day, where plain division would round towards zero. Six
    // o'clock on 29 December 1899 is -64800 seconds: (-64800 - 86399) / 86400 gives day -1, and
    // the remaining 21600 seconds are the fraction 0.25.
    auto days = time >= 0 ? time / SecondsOfDay : (time - SecondsOfDay + 1) / SecondsOfDay;
    auto fraction = static_cast<double>(time - days * SecondsOfDay) / SecondsOfDay;
    // The fraction counts away from zero: -1.25 is six o'clock on the day before the first.
    m_dt = static_cast<double>(days) + (days < 0 ? -fraction : fraction);
    return m_status = valid;
}

bool COleDateTime::GetFields(std::tm& fields) const
{
    if (m_status != valid)
        return false;
    auto days = std::trunc(m_dt);
    // The fraction is seldom exact in binary; cutting instead of rounding could lose a second. For
    // 45351.75 it gives 64800, or 18:00. Should it round up to 86400, the sum below carries into
    // the next day.
    auto seconds = std::llround(std::fabs(m_dt - days) * SecondsOfDay);
    std::time_t time = (static_cast<time_type>(days) - DaysTo1970) * SecondsOfDay + seconds;
    return gmtime_r(&time, &fields) != nullptr;
}

BOOL COleDateTime::GetAsSystemTime(SYSTEMTIME& time) const
{
    std::tm fields {};
    // On failure the caller's structure stays untouched.
    if (!GetFields(fields))
        return FALSE;
    time = ToSystemTime(fields);
    return TRUE;
}

CString COleDateTime::Format(const char* format) const
{
    std::tm fields {};
    if (GetFields(fields))
        return FormatFields(format, fields);
    // An unset date reads as empty, an invalid one says so.
    return m_status == null ? "" : "Invalid DateTime";
}

std::partial_ordering operator<=>(const COleDateTime& a, const COleDateTime& b)
{
    // Unordered makes <, >, <= and >= all false, so dates without a value must be sorted out
    // before sorting.
    if (a.m_status != COleDateTime::valid || b.m_status != COleDateTime::valid)
        return std::partial_ordering::unordered;
    // Before the first day the fraction counts the other way round.
    auto line = [](double days) { return days < 0 ? 2 * std::trunc(days) - days : days; };
    // Mirrors the fraction of negative days: -1.25 becomes -0.75 and -1.75 becomes -0.25, which
    // puts the later hour behind the earlier.
    return line(a.m_dt) <=> line(b.m_dt);
}
