#pragma once

#include "platform/text/string.h"

// From now on a crash of any thread appends a report with registers and call stack to "<prefix><yyyymmdd>.rpt" in that
// folder, logs the stack in its "unhanded_exception_logs", and leaves the memory map in
// "<prefix><yyyymmdd-hhmmss>.dmp". The process then ends as it would have. Nothing holds what was in memory, where a
// password may lie; the system writes no dump either. With `showsMessage` it first starts the program anew with
// CrashMessageOption and the text to show.
void InstallCrashReporter(const CString& folder, const CString& prefix, bool showsMessage = false);
constexpr std::string_view CrashMessageOption = "--crash-message";
