#pragma once

#include "platform/text/string.h"

class CStockKey;

// The tool tips of a quote grid; empty for none.

CString GetHeaderTip(int field, const CString& title, int sortMark);
CString GetBadgeTip(CStockKey& key);
