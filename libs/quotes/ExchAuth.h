#pragma once

#include "platform/base/types.h"

#include <map>
#include <string_view>
#include <utility>

// What the user may see of an exchange's entitlement class (FieldEntitlement). Cells ask at every repaint, so the table
// is replaced as a whole after a login and never changed.
struct ExchAuth {
    enum Kind { RealTime, Delayed, EndOfDay, AfterClose } kind = RealTime;
    int delayMinutes = 0;
};

struct ExchAuthTable {
    std::map<std::pair<int, int>, ExchAuth> classes; // by exchange and class; class -1 stands for all others
    std::map<int, bool> realTime; // by exchange
    ExchAuth others; // of what isn't listed; before a login nothing is

    // The right as the login gives it: empty for the end of the day, "1" for real time, "D20" for a delay of 20
    // minutes, "C" for after the close. Classes that differ follow behind commas: "D20,2:1".
    void Add(int exchange, std::string_view rights);
    void SetOthers(std::string_view right);
};
void SetExchAuthTable(ExchAuthTable table);

class CExchAuthUtil {
public:
    static bool IsEOD(int exchange, int auth);
    static std::pair<bool, int> IsDelay(int exchange, int auth); // with the minutes
    static bool IsTWClose(int exchange, int auth);
    // A trading day is in progress in that state (FieldState or FieldOddLotState).
    static bool IsInTradingTime(int state);
};

class CDirectoryExchAuthUtil {
public:
    static bool IsRT(int exchange);
};
