/*
 * Keeps a number as a 64-bit count of ten-thousandths, so that sums and comparisons are plain
 * integer operations without the drift of binary fractions. Whole numbers and doubles convert
 * implicitly and can stand beside a Decimal in expressions. Results have to fit into 64 bits,
 * which leaves room for about 922 trillion.
 */
#pragma once

#include <compare>
#include <cstdint>
#include <ostream>
#include <string>
#include <string_view>

namespace broker {

// A price, a quantity or an amount of money: exact to four decimals.
class Decimal {
public:
    static constexpr std::int64_t Scale = 10000;

    constexpr Decimal() = default;
    constexpr Decimal(int whole)
        : m_raw(whole * Scale)
    {
    }
    // Takes whole units, not raw ones: 585 becomes raw 5850000. A value that is already scaled has
    // to go through FromRaw.
    constexpr Decimal(std::int64_t whole)
        : m_raw(whole * Scale)
    {
    }
    Decimal(double value);
    static constexpr Decimal FromRaw(std::int64_t raw)
    {
        Decimal result;
        result.m_raw = raw;
        return result;
    }
    // Reads "-12.5"; anything else, an empty text included, gives `isValid` false and 0.
    static Decimal Parse(std::string_view text, bool* isValid = nullptr);

    constexpr std::int64_t Raw() const { return m_raw; }
    constexpr std::int64_t Whole() const { return m_raw / Scale; } // towards zero
    constexpr bool IsWhole() const { return m_raw % Scale == 0; }
    constexpr double ToDouble() const { return double(m_raw) / Scale; }
    // Cuts towards zero, so -12.9 becomes -12, not -13.
    Decimal RoundedDown() const { return Decimal(Whole()); }
    std::string ToText() const; // "585", "585.5"
    static constexpr std::size_t LongestText = 24;
    // Needs room for LongestText characters and writes no terminating zero.
    char* Write(char* place) const; // the same; answers its end

    constexpr auto operator<=>(const Decimal&) const = default;
    constexpr Decimal operator-() const { return FromRaw(-m_raw); }
    constexpr Decimal operator+(Decimal other) const { return FromRaw(m_raw + other.m_raw); }
    constexpr Decimal operator-(Decimal other) const { return FromRaw(m_raw - other.m_raw); }
    Decimal operator*(Decimal other) const;
    Decimal operator/(Decimal other) const; // 0 when `other` is 0
    Decimal& operator+=(Decimal other) { return *this = *this + other; }
    Decimal& operator-=(Decimal other) { return *this = *this - other; }

private:
    std::int64_t m_raw = 0;
};

inline std::ostream& operator<<(std::ostream& out, Decimal value)
{
    return out << value.ToText();
}

}
