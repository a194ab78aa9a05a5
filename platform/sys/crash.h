#pragma once

#include "platform/text/string.h"

// From now on a crash of any thread appends a report with registers and call stack to "<prefix><yyyymmdd>.rpt" in that
// folder. The process then ends as it would have, with the system's own dump.
void InstallCrashReporter(const CString& folder, const CString& prefix);
