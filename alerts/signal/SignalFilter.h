#pragma once

#include "alerts/signal/SignalSettings.h"

#include <set>

// Do the settings let it through? Without `watchedSymbols`, whose ids are in upper case, any stock passes.
bool PassesFilter(const SignalSettings& settings, const std::set<CString>* watchedSymbols, const CSignalItem& item);
