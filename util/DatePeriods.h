#pragma once

#include "platform/text/string.h"

#include <optional>

// Calendar dates as users read and enter them. They are numbers: yyyymmdd.

std::optional<int> MakeDate(int year, int month, int day); // none for a day that doesn't exist
CString FormatDate(int date); // "2024/03/08"
int GetLocalToday();

// What a user has typed: year, month and day between strokes.
struct DateEntry {
    bool isReadable = false;
    std::optional<int> date; // from 1970 on
};
DateEntry ParseDateEntry(CString text);

// The standard periods of menus and lists, counted from 1: one, two, three, six months, since New Year, one to five
// years.
constexpr int StandardPeriodCount = 10;
// A day that the first month lacks becomes its last one. None for no such period or date.
std::optional<int> GetPeriodStart(int period, int end);
