/*
 * Passes each line to one process-wide sink, held in an atomic so it can be swapped while other
 * threads log.
 */
#include "platform/base/log.h"

#include <atomic>
#include <cstdio>

static void PrintLine(std::string_view line)
{
    // A string_view need not end in a zero, so its length is passed along.
    std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
}

static std::atomic<LogSink> theSink = PrintLine;

void LogProblem(std::string_view line)
{
    theSink.load()(line);
}

void SetLogSink(LogSink sink)
{
    theSink = sink ? sink : PrintLine;
}
