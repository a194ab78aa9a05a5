#pragma once

#include "platform/text/time.h"

#include <vector>

enum CommLogKind : DWORD { QuoteLog = 0, ReportLog = 1 };

// Something that happened to a connection.
struct CommLogItem {
    DWORD kind = QuoteLog;
    COleDateTime time; // local
    CString text;
};

// Each kind has a file for each day; these take today's.
std::vector<CommLogItem> ReadCommLog(CommLogKind kind);
void AppendCommLog(CommLogItem item);
