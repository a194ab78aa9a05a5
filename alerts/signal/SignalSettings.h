#pragma once

#include "libs/symbols/ListID.h"
#include "services/signal/SignalConditions.h"

#include <array>

// Which signals a signal pane shows: the part of its settings that its data manager works with. The names are those of
// the stored attributes.
struct SignalSettings {
    enum Category { ShanghaiA, ShanghaiB, ShenzhenA, ShenzhenB, HongKong, Taiwan, CategoryCount };
    struct Limit {
        int isOn = 0;
        int lowest = 0;
        bool operator==(const Limit&) const = default;
    };

    std::vector<CString> AlertID; // in the order of the tabs
    SignalConditions Condition; // each with the place of its alert in AlertID

    int FilterByExch = 0;
    std::vector<int> ExchID;
    int TSE = 1, OTC = 1;
    int HKSTOCK = 0, HKFUTOPT = 0;
    int SHSHANGHAI = 0, SHSHENZHEN = 0;

    int SymbolList = 0; // only stocks of that list
    CListID WatchListID;

    std::array<Limit, CategoryCount> price; // in hundredths
    std::array<Limit, CategoryCount> averageVolume; // of five days

    bool operator==(const SignalSettings&) const = default;
};
