#pragma once

#include "libs/orders/Order.h"

#include <tuple>
#include <vector>

// Orders that end tracked strategies. The broker holds one position of a contract, whatever strategies have it, and
// refuses to close what he doesn't hold. `prepared` are the orders of the page, of which he may have got some.

using ClosingKey = std::tuple<CString, CString, bool>; // of orders that close the same contracts of a strategy
ClosingKey GetClosingKey(const COrder& order);

// What the strategy that the order ends holds for it, less what others may close already.
int CountLeft(const COrder& closing, const std::vector<COrder>& prepared);

// Also where the broker has set the contract off against a strategy that stays, all legs shall go. What is more than a
// strategy has left stays a closing order, which opens nothing.
void LeaveOffsetToBroker(std::vector<COrder>& orders, const std::vector<COrder>& prepared);
