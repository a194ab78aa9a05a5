#pragma once

#include "charts/engine/Plot.h"
#include "charts/indicators/IndexArgument.h"

struct PriceBucket {
    double low = 0;
    double high = 0;
    double volume = 0; // of the bars that closed from `low` to below `high`; the highest bucket includes its top
    bool operator==(const PriceBucket&) const = default;
};

// From the lowest; none when all prices are the same.
std::vector<PriceBucket> CalcVolumeProfile(std::span<const TABar> bars, int bucketCount);

// Of the bars in view. The parameters: the number of buckets, and what their texts say (1 volume, 2 share, 3 both).
void DrawVolumeProfile(const Plot& plot, std::span<const TABar> bars, const IndicatorParams& params);
