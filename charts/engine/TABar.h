#pragma once

// "No value" of an indicator's line.
constexpr double TANoValue = -2147483648.0;

// Prices are integers of the symbol's decimals. A loaded bar is always whole.
struct TABar {
    int date = 0; // yyyymmdd; of a week or longer its last trading day
    int time = 0; // hhmmss at the bar's end; 0 for a day or longer
    int open = 0;
    int high = 0;
    int low = 0;
    int close = 0;
    double volume = 0; // in the chart's volume unit
    bool operator==(const TABar&) const = default;
};
