/*
 * Splits a log line into time, source, level and content, and decides whether it passes the
 * viewer's filter.
 */
#include "app/frame/diagnosis/LogLine.h"

#include "libs/program/QOLog.h"

#include <cstdio>

LogLine LogLine::Read(std::string_view text, const LogLine& before)
{
    CString line(text);
    char time[16], source[32];
    int mask = 0, end = 0;
    // Neither %n nor the skipped number counts towards the 3, so an end of 0 shows that the number
    // was missing. The widths 15 and 31 leave room for the terminating zero.
    if (std::sscanf(line, "%*d-%*d-%*d %15s [%d] %31s %*u%n", time, &mask, source, &end) != 3 || end == 0) {
        bool continues = text.starts_with(' ') || text.starts_with('\t');
        return continues ? LogLine { before.source, before.time, before.level, line.Trim() }
                         : LogLine { .content = line.Trim() };
    }
    auto level = mask <= LogError ? Error : mask <= LogWarning ? Warning : mask < LogDebug ? Information : Debug;
    return { source, time, level, line.Mid(end).Trim() };
}

bool LogLine::Passes(const CString& wantedSource, int mostDetailed) const
{
    // Unknown is -1 and so passes whatever level is chosen.
    return !content.IsEmpty() && level <= mostDetailed
        && (wantedSource.IsEmpty() || source.CompareNoCase(wantedSource) == 0);
}
