#pragma once

#include "platform/text/string.h"

#include <array>

// Indicators that code names; the others go by their number. Pages store these numbers.
enum IndicatorId {
    IndicatorComparedSymbol = 37,
    IndicatorDistribution = 48,
    FirstOscillator = 1001,
    IndicatorRSI = FirstOscillator,
    IndicatorKD = 1002,
    IndicatorFastKD = 1003,
    IndicatorMACD = 1004,
    IndicatorCCI = 1016,
    IndicatorKDJ = 1030,
    LastOscillator = 1033, // a new one moves it
    IndicatorVolume = 2001,
    IndicatorFirstMA = 3001, // + line, up to 7
    IndicatorAlligator = 3009,
    IndicatorMAChannel = 3010,
    IndicatorBBands = 3011,
    IndicatorSAR = 3012,
    IndicatorCDP = 3013,
    IndicatorIKH = 3014,
    IndicatorVolumeProfile = 3015,
    IndicatorZigZag = 3016,
    IndicatorControlCost = 3017,
};

constexpr int MovingAverageCount = 8;
enum MovingAverageKind { AverageSimple, AverageExponential, AverageWeighted };
enum PriceBasis { BasisClose, BasisHigh, BasisLow, BasisTypical, BasisWeighted, BasisAverage, BasisVolume = 7 };

using IndicatorParams = std::array<int, 4>;

// What an indicator is made from.
struct CTAIndexArgument {
    int id = 0;
    int symbolType = 0;
    CString param; // a compared symbol, or the code of an item
    IndicatorParams params {};
    std::array<int, 4> showLines {};
    bool operator==(const CTAIndexArgument&) const = default;
};
