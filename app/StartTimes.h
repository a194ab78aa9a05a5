#pragma once

#include "platform/text/string.h"

// How long the steps of start and end take, counted from the command itself. Printed when --times was given.
void BeginTimes();
void MarkTime(const char* step);
// Once, in order: "  12.3 ms  resources".
void PrintTimes(const char* title);
