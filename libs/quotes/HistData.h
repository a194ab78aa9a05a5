#pragma once

#include <cstdint>

// Bars and series records as readers get them. Bars are keyed by date, time and stamp.

struct QOHistData {
    int32_t Date = 0;
    int32_t AltDate = 0; // last trading date of the period, 0 = Date
    int32_t Time = 0; // hhmmss
    double Volume = 0; // in units of GetDBLotSize shares
    int32_t Stamp = 0;
    int32_t Close = 0;
    int32_t Open = 0;
    int32_t High = 0;
    int32_t Low = 0;
};

struct QOMinTick {
    int32_t Stamp = 0;
    int32_t Time = 0; // seconds of the day
    int32_t Open = 0;
    int32_t High = 0;
    int32_t Low = 0;
    int32_t Close = 0;
    int32_t Volume = 0; // trading units
};

template <int Count> struct TADataOf {
    int32_t Date = 0;
    int32_t Time = 0; // hhmmss, as that of its bar
    double Values[Count] = {};
};
using TAData_1 = TADataOf<1>;
using TAData_2 = TADataOf<2>;
using TAData_3 = TADataOf<3>;
using TAData_4 = TADataOf<4>;
using TAData = TAData_4;
