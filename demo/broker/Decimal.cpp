/*
 * Converts between text and ten-thousandths held in an integer, and multiplies and divides such
 * numbers. Digits beyond the fourth decimal are cut towards zero, except when a double comes in,
 * which is rounded to the nearest.
 */
#include "demo/broker/Decimal.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace broker {

Decimal::Decimal(double value)
    : m_raw(std::llround(value * Scale))
{
}

Decimal Decimal::Parse(std::string_view text, bool* isValid)
{
    if (isValid)
        *isValid = false;
    bool isNegative = text.starts_with('-');
    if (isNegative)
        text.remove_prefix(1);
    std::int64_t raw = 0;
    int digits = 0;
    int decimals = -1;
    for (char c : text) {
        if (c == '.' && decimals < 0) {
            decimals = 0;
            continue;
        }
        // Digits past the fourth decimal are dropped below, but still count towards the 17, which
        // keep `raw` far from overflowing.
        if (c < '0' || c > '9' || ++digits > 17)
            return {};
        if (decimals < 0 || decimals < 4)
            raw = raw * 10 + (c - '0');
        if (decimals >= 0)
            ++decimals;
    }
    if (!digits)
        return {};
    // Fills up to four decimals: "12.5" arrives as 125 with one decimal and leaves as 125000. The
    // check comes before the multiplication, as a signed overflow would be undefined.
    for (int i = std::max(decimals, 0); i < 4; ++i) {
        if (raw > 900'000'000'000'000'000 / 10)
            return {};
        raw *= 10;
    }
    if (isValid)
        *isValid = true;
    return FromRaw(isNegative ? -raw : raw);
}

std::string Decimal::ToText() const
{
    char text[LongestText];
    return { text, Write(text) };
}

char* Decimal::Write(char* place) const
{
    // Negated as unsigned, since the smallest 64-bit number has no positive counterpart.
    auto magnitude = m_raw < 0 ? -std::uint64_t(m_raw) : std::uint64_t(m_raw);
    if (m_raw < 0)
        *place++ = '-';
    place = std::to_chars(place, place + LongestText - 1, magnitude / Scale).ptr;
    auto fraction = magnitude % Scale;
    if (!fraction)
        return place;
    *place++ = '.';
    // Stops when nothing is left, so 585.5 gets no trailing zeros, while 0.05 still gets its
    // leading one.
    for (std::uint64_t unit = Scale / 10; fraction; fraction %= unit, unit /= 10)
        *place++ = char('0' + fraction / unit);
    return place;
}

Decimal Decimal::operator*(Decimal other) const
{
    std::int64_t product = 0;
    if (!__builtin_mul_overflow(m_raw, other.m_raw, &product)) // much faster than the division of 128 bits
        return FromRaw(product / Scale);
    return FromRaw(std::int64_t(__int128(m_raw) * other.m_raw / Scale));
}

Decimal Decimal::operator/(Decimal other) const
{
    // Scaled up before dividing, in 128 bits: 1 / 3 is 100000000 / 30000, raw 3333.
    return other.m_raw ? FromRaw(std::int64_t(__int128(m_raw) * Scale / other.m_raw)) : Decimal();
}

}
