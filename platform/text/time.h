#pragma once

#include "platform/text/string.h"

#include <compare>
#include <ctime>

// Calendar times. "Now" comes from the one clock in base/clock.h; local time is that of the system's zone.

using time_type = std::int64_t; // seconds since 1970

struct SYSTEMTIME {
    WORD wYear = 0;
    WORD wMonth = 0;
    WORD wDayOfWeek = 0; // 0 = Sunday
    WORD wDay = 0;
    WORD wHour = 0;
    WORD wMinute = 0;
    WORD wSecond = 0;
    WORD wMilliseconds = 0;
};

void GetLocalTime(SYSTEMTIME* time);
// Fixes the zone of local times ("Asia/Taipei") for the whole process; before the first thread starts.
void SetTimeZone(const char* name);

// Milliseconds that wrap after 49 days: only differences mean something, as DWORD.
DWORD GetTickCount();

class CTimeSpan {
public:
    constexpr CTimeSpan(time_type seconds = 0)
        : m_seconds(seconds)
    {
    }
    constexpr CTimeSpan(LONG days, int hours, int minutes, int seconds)
        : m_seconds(((days * time_type(24) + hours) * 60 + minutes) * 60 + seconds)
    {
    }

    constexpr LONGLONG GetDays() const { return m_seconds / 86400; }
    constexpr LONGLONG GetTotalHours() const { return m_seconds / 3600; }
    constexpr int GetHours() const { return static_cast<int>(m_seconds / 3600 % 24); }
    constexpr int GetMinutes() const { return static_cast<int>(m_seconds / 60 % 60); }
    constexpr LONGLONG GetTotalSeconds() const { return m_seconds; }
    constexpr int GetSeconds() const { return static_cast<int>(m_seconds % 60); }
    CString Format(std::string_view format) const; // %D days, %H %M %S with two digits

    constexpr CTimeSpan operator+(CTimeSpan other) const { return m_seconds + other.m_seconds; }
    constexpr CTimeSpan operator-(CTimeSpan other) const { return m_seconds - other.m_seconds; }
    constexpr auto operator<=>(const CTimeSpan&) const = default;

private:
    time_type m_seconds;
};

class CTime {
public:
    constexpr CTime(time_type secondsSince1970 = 0)
        : m_time(secondsSince1970)
    {
    }
    // Local; fields beyond their range carry over.
    CTime(int year, int month, int day, int hour, int minute, int second, int isDaylightSaving = -1);
    explicit CTime(const SYSTEMTIME& local, int isDaylightSaving = -1);
    static CTime GetCurrentTime();

    constexpr time_type GetTime() const { return m_time; }
    std::tm* GetLocalTm(std::tm* fields) const;
    BOOL GetAsSystemTime(SYSTEMTIME& local) const;
    int GetYear() const { return Fields().tm_year + 1900; }
    int GetMonth() const { return Fields().tm_mon + 1; }
    int GetDay() const { return Fields().tm_mday; }
    int GetHour() const { return Fields().tm_hour; }
    int GetMinute() const { return Fields().tm_min; }
    int GetSecond() const { return Fields().tm_sec; }
    int GetDayOfWeek() const { return Fields().tm_wday + 1; } // 1 = Sunday
    CString Format(const char* format) const; // as strftime, in local time

    constexpr CTime operator+(CTimeSpan span) const { return m_time + span.GetTotalSeconds(); }
    constexpr CTime operator-(CTimeSpan span) const { return m_time - span.GetTotalSeconds(); }
    constexpr CTimeSpan operator-(CTime other) const { return m_time - other.m_time; }
    CTime& operator+=(CTimeSpan span) { return *this = *this + span; }
    CTime& operator-=(CTimeSpan span) { return *this = *this - span; }
    constexpr auto operator<=>(const CTime&) const = default;

private:
    std::tm Fields() const;

    time_type m_time;
};

// Days since 30 December 1899 with the time of day as fraction, and whether that means anything. Comparisons with a
// time that isn't valid are false.
class COleDateTime {
public:
    enum DateTimeStatus { valid, invalid, null };

    COleDateTime() = default;
    explicit COleDateTime(double days);
    explicit COleDateTime(CTime time);
    explicit COleDateTime(const SYSTEMTIME& time);
    COleDateTime(int year, int month, int day, int hour, int minute, int second)
    {
        SetDateTime(year, month, day, hour, minute, second);
    }
    static COleDateTime GetCurrentTime();

    DateTimeStatus GetStatus() const { return m_status; }
    void SetStatus(DateTimeStatus status) { m_status = status; }
    DateTimeStatus SetDateTime(int year, int month, int day, int hour, int minute, int second);
    DateTimeStatus SetDate(int year, int month, int day) { return SetDateTime(year, month, day, 0, 0, 0); }
    DateTimeStatus SetTime(int hour, int minute, int second) { return SetDateTime(1899, 12, 30, hour, minute, second); }

    // -1 for a time that isn't valid.
    int GetYear() const
    {
        return Field([](auto& t) { return t.tm_year + 1900; });
    }
    int GetMonth() const
    {
        return Field([](auto& t) { return t.tm_mon + 1; });
    }
    int GetDay() const
    {
        return Field([](auto& t) { return t.tm_mday; });
    }
    int GetHour() const
    {
        return Field([](auto& t) { return t.tm_hour; });
    }
    int GetMinute() const
    {
        return Field([](auto& t) { return t.tm_min; });
    }
    int GetSecond() const
    {
        return Field([](auto& t) { return t.tm_sec; });
    }
    int GetDayOfWeek() const
    {
        return Field([](auto& t) { return t.tm_wday + 1; });
    }
    BOOL GetAsSystemTime(SYSTEMTIME& time) const;
    // "Invalid DateTime" for an invalid time, empty for null.
    CString Format(const char* format = "%Y/%m/%d %H:%M:%S") const;

    double m_dt = 0;

    friend bool operator==(const COleDateTime& a, const COleDateTime& b) { return (a <=> b) == 0; }
    friend std::partial_ordering operator<=>(const COleDateTime& a, const COleDateTime& b);

private:
    bool GetFields(std::tm& fields) const;
    template <class Get> int Field(Get get) const
    {
        std::tm fields {};
        return GetFields(fields) ? get(fields) : -1;
    }

    DateTimeStatus m_status = valid;
};
