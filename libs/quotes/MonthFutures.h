#pragma once

#include "platform/text/string.h"

// The contract of that month (202501) of the same product: FITX*1.TF gives FITX01.TF. Empty once it has ended.
CString GetFuturesOfMonth(const CString& futures, int month);
