#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace broker {

constexpr std::int64_t DayMs = 86400000;

// A moment of the market's own calendar and clock, without time zones.
class Time {
public:
    constexpr Time() = default;
    static constexpr Time FromMs(std::int64_t ms)
    {
        Time time;
        time.m_ms = ms;
        return time;
    }
    static Time FromText(std::string_view text); // "yyyymmdd hhmmss" or "yyyymmdd"
    static Time LocalNow();

    constexpr std::int64_t Ms() const { return m_ms; }
    constexpr bool IsSet() const { return m_ms != 0; }
    int Date() const; // 20260105
    int TimeOfDay() const; // 91500
    int SecondOfDay() const { return int(m_ms / 1000 % 86400); }
    bool IsTradingDay() const;
    Time Midnight() const { return FromMs(m_ms - m_ms % DayMs); }
    std::string DateText() const; // "20260105"
    std::string ClockText() const; // "091500"
    std::string ClockTextMs() const; // "091500000"
    std::string Text() const { return DateText() + " " + ClockText(); }
    std::string TextMs() const { return DateText() + " " + ClockTextMs(); }
    char* WriteMs(char* place) const; // TextMs; answers its end

    constexpr auto operator<=>(const Time&) const = default;
    constexpr Time operator+(std::int64_t ms) const { return FromMs(m_ms + ms); }
    constexpr std::int64_t operator-(Time other) const { return m_ms - other.m_ms; }

private:
    std::int64_t m_ms = 0;
};

// The trading day `days` after (or, negative, before) the date.
std::string NextTradeDate(std::string_view date, int days = 1);

}
