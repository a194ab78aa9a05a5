#pragma once

#include "panes/bar/LightCatalog.h"

#include <array>
#include <cstdint>
#include <functional>

// The records of one data set, as a light reads them; index 0 is the oldest.
struct LightRecords {
    int count = 0;
    std::function<int(int index, int field)> get; // INT_MIN: no value

    int Count(int index, int field) const { return std::max(get(index, field), 0); }
};

// One view of a light: left and right, or the issues at the lower limit, down, unchanged, up and at the upper limit.
using LightParts = std::array<std::int64_t, 5>;

struct LightValues {
    LightParts main {}; // now, or of the whole day
    LightParts other {}; // a quarter of an hour ago, or since then
    int time = 0; // of the newest record; 0 without any
};

LightValues ReadLightValues(const LightKind& kind, const LightRecords& records);

// In hundredths of a percent. Those of two parts add up to 10000; of five parts the second and the fourth contain the
// limits beside them, and so do the middle three.
std::array<int, 5> CalcLightShares(const LightParts& parts, bool hasFiveParts);
