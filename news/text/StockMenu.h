#pragma once

#include "platform/afx.h"

// The menu of a stock that stands in a news, at the mouse. The window may be gone afterwards.
void ShowStockMenu(const CWnd* window, const CString& symbol);
