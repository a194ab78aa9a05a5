#pragma once

#include "platform/text/time.h"

class CWnd;

// Lets the user pick a day in a month calendar; the time of day stays. FALSE when cancelled.
BOOL qoSelectDate(SYSTEMTIME& date, CWnd* parent = nullptr);
