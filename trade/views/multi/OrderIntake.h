#pragma once

#include "trade/views/multi/MultiOrderPage.h"
#include "trade/views/ViewTrade.h"

// Which orders come onto a page, and as what.

// Those that were handed over; the user hears of what can't come. False: none does.
bool AdmitOrders(CViewTrade& view, const MultiOrderPage& page, std::vector<COrder>& orders);
// Those of a file, which may come from another login: its accounts are found by what they are called.
void KeepOrdersOfPage(const MultiOrderPage& page, std::vector<COrder>& orders);
// Explains what selling first is for. True: the user wants it.
bool AskToSellFirst(CWnd& owner);
