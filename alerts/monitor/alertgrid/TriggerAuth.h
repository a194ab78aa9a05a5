#pragma once

#include "platform/text/string.h"

#include <vector>

// Where alerts come from, and which of these sources the user has. The settings of a monitor store their numbers.
class CWVTriggerAuth {
public:
    enum Kind : int { StrategyCentre = 0, OwnAlerts = 1, KindCount };

    static CString GetKindName(int kind); // as a hit names its source; empty for an unknown kind
    static bool IsAllowed(int kind);
    static std::vector<int> GetAllowedKinds();
};
