#pragma once

#include "platform/text/string.h"

#include <vector>

// A built-in signal: a single trade in that market above the thresholds.
struct AlertCondition {
    enum Market { Taiwan = 1, HongKong = 7, Shanghai = 8 };

    int market = 0;
    int variant = 0;
    int isEnabled = 0;
    std::vector<int> parameters;
    int position = -1; // of its signal id among the checked ones

    bool operator==(const AlertCondition&) const = default;
};
using AlertConditions = std::vector<AlertCondition>;

// "market,variant,enabled,parameter...;..."; a condition without parameters is left out. False: no text.
bool FormatAlertConditions(const AlertConditions& conditions, CString& text);
// Appends; false for an empty text.
bool ParseAlertConditions(const CString& text, AlertConditions& conditions);
// Makes the built-in ids among `checkedIds` those of the enabled conditions, and tells these their positions.
void RebuildCheckedAlertIDs(AlertConditions& conditions, std::vector<CString>& checkedIds);
