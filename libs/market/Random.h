#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

// Random numbers and functions that give the same bits on every machine: a number is a hash of what it stands for, so
// any one can be made without those before it.
namespace market {

constexpr uint64_t Mix(uint64_t value)
{
    value = (value ^ (value >> 30)) * 0xbf58476d1ce4e5b9;
    value = (value ^ (value >> 27)) * 0x94d049bb133111eb;
    return value ^ (value >> 31);
}

template <typename... Rest> constexpr uint64_t Hash(uint64_t first, Rest... rest)
{
    uint64_t hash = Mix(first + 0x9e3779b97f4a7c15);
    ((hash = Mix(hash + uint64_t(rest) * 0x9e3779b97f4a7c15 + 0x632be59bd9b4e019)), ...);
    return hash;
}

constexpr double Unit(uint64_t hash)
{
    return double(hash >> 11) * 0x1p-53;
} // 0 to below 1

constexpr int Below(uint64_t hash, int limit)
{
    return int((hash >> 32) * uint64_t(limit) >> 32);
}

// Mean 0, variance 1, no value beyond 3.5: the sum of four even numbers.
constexpr double Normal(uint64_t hash)
{
    auto sum
        = int32_t(hash & 0xffff) + int32_t(hash >> 16 & 0xffff) + int32_t(hash >> 32 & 0xffff) + int32_t(hash >> 48);
    return (sum - 131070) * (1.7320508075688772 / 65536);
}

// Smooth noise over a line: mean 0, about -1.7 to 1.7, one new value a period.
inline double SlowNoise(uint64_t seed, int position, int period)
{
    int cell = position >= 0 ? position / period : -((period - 1 - position) / period);
    double part = double(position - cell * period) / period;
    double blend = part * part * (3 - 2 * part);
    double from = Unit(Hash(seed, cell)), to = Unit(Hash(seed, cell + 1));
    return (from + (to - from) * blend - 0.5) * 3.4641016151377544;
}

// The library's own may differ in the last bit from machine to machine.
inline double Exp(double value)
{
    if (value < -700)
        return 0;
    if (value > 700)
        value = 700;
    double whole = std::floor(value * 1.4426950408889634 + 0.5);
    double x = value - whole * 0.6931471805599453;
    double sum = 1
        + x
            * (1
                + x
                    * (1. / 2
                        + x
                            * (1. / 6
                                + x * (1. / 24 + x * (1. / 120 + x * (1. / 720 + x * (1. / 5040 + x / 40320)))))));
    return sum * std::bit_cast<double>(uint64_t(int64_t(whole) + 1023) << 52);
}

inline double Log(double value)
{
    if (!(value > 0))
        return -700;
    int exponent;
    double part = std::frexp(value, &exponent);
    if (part < 0.7071067811865476) {
        part *= 2;
        --exponent;
    }
    double x = (part - 1) / (part + 1), square = x * x;
    double sum = 1
        + square
            * (1. / 3
                + square
                    * (1. / 5
                        + square
                            * (1. / 7 + square * (1. / 9 + square * (1. / 11 + square * (1. / 13 + square / 15))))));
    return 2 * x * sum + exponent * 0.6931471805599453;
}

}
