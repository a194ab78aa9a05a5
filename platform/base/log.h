#pragma once

#include <string_view>

// One clear line about something that was put right but should be known: a damaged file put aside, a thread given up.
void LogProblem(std::string_view line);

// Where such lines go; the error output until somebody takes them.
using LogSink = void (*)(std::string_view line);
void SetLogSink(LogSink sink);
