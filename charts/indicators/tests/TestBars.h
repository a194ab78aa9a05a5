#pragma once

#include "charts/indicators/SubBase.h"

// The same bars every time. Months have 28 days, and the 29th bar is the first of 2024.
inline std::vector<TABar> MakeTestBars(int count)
{
    std::uint32_t seed = 12345;
    auto below = [&](int limit) { return static_cast<int>((seed = seed * 1103515245u + 12345u) >> 16) % limit; };
    std::vector<TABar> bars;
    for (int index = 0, close = 10000; index < count; ++index) {
        int month = 11 + index / 28;
        TABar bar { (2023 + month / 12) * 10000 + (month % 12 + 1) * 100 + index % 28 + 1 };
        bar.open = std::max(close, 1000) + (below(5) - 2) * 25;
        bar.close = close = bar.open + (below(13) - 6) * 50;
        bar.high = std::max(bar.open, close) + below(4) * 25;
        bar.low = std::min(bar.open, close) - below(4) * 25;
        bar.volume = 100 + below(900);
        bars.push_back(bar);
    }
    return bars;
}

// With the built-in parameters and all lines on.
inline CTAIndexArgument MakeDefaultArgument(const IndicatorSpec& spec)
{
    return { .id = spec.id, .params = spec.GetDefaults(), .showLines = { 1, 1, 1, 1 } };
}
