#pragma once

#include "libs/GxProxy2/tsobj.h"

namespace oryx {

CString JoinTexts(const TSTexts& texts, char separator);

// Order of two (date, time) pairs: -1, 0 or 1.
int CompareIntPair(int date1, int time1, int date2, int time2);
int CompareIntDoublePair(int date1, double time1, int date2, double time2);

}
