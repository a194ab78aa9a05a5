#pragma once

#include "platform/afx.h"

class CNewsItem;

// The menu of a stock that stands in a news, at the mouse. The window may be gone afterwards.
void ShowStockMenu(const CWnd* window, const CString& symbol);

// The user has chosen the news: menus of the main frame around the window open the first stock that it names, which is
// the answer; empty: there is none.
CString ChooseStockOf(const CNewsItem& news, const CWnd* window);
