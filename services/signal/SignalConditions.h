#pragma once

#include "services/signal/SignalItem.h"
#include "util/FieldParamRecord.h"

// Alerts whose threshold the user sets: the service sends every large trade, and the program keeps those above it.
using SignalConditions = std::vector<CFieldParamRecord>;

bool IsThresholdAlert(const CString& alertId);

// Makes the threshold alerts among `alertIds` those of the enabled conditions, and tells these their positions.
void NormalizeAlertIDs(SignalConditions& conditions, std::vector<CString>& alertIds);

// True for an alert without a threshold. Without a condition of its market and kind any volume passes.
bool PassesThreshold(const SignalConditions& conditions, const CSignalItem& item);

// Replaces %1, %2 ... of a threshold alert's text by the numbers of its condition.
void SubstituteParams(const SignalConditions& conditions, const CString& alertId, CString& text);

// By the suffix: 1 ".TW", 7 ".HK", 8 ".SH", 9 ".SZ", else 0.
int GetAlertMarket(const CString& alertId);
CString GetAlertMarketName(int market); // empty for others
CString GetAlertName(const CString& alertId); // as the service names it; empty: unknown
int GetAlertColor(const CString& alertId); // a number of the color set, by the alert's direction
// What the user sees of that market may be late, and so are its signals.
struct SignalClock {
    std::uint32_t date = 0;
    int seconds = 0; // since midnight
};
SignalClock GetSignalClock(const CString& alertId);
// "name(market)", with the numbers of its condition.
CString GetAlertTitle(const SignalConditions& conditions, const CString& alertId, const CString& alertName);
