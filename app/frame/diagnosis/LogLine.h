#pragma once

#include "platform/text/string.h"

// A line of the program's log.
struct LogLine {
    enum Level { Unknown = -1, Error, Warning, Information, Debug };

    // A line that continues a record has the source, time and level of the one before.
    static LogLine Read(std::string_view text, const LogLine& before);
    bool Passes(const CString& wantedSource, int mostDetailed) const;

    CString source;
    CString time;
    Level level = Unknown;
    CString content;
};
