#pragma once

#include "libs/orders/Order.h"

#include <optional>
#include <tuple>
#include <vector>

// Orders that end tracked strategies. The broker holds one position of a contract, whatever strategies have it, and
// refuses to close what he doesn't hold. `prepared` are the orders of the page, of which he may have got some.

using ClosingKey = std::tuple<CString, CString, bool>; // of orders that close the same contracts of a strategy
ClosingKey GetClosingKey(const COrder& order);

// What the strategy that the order ends holds for it, less what others may close already.
int CountLeft(const COrder& closing, const std::vector<COrder>& prepared);

// The positions of the account, one for each contract and side; none when the broker doesn't tell.
std::optional<std::vector<COrder>> AskForHeld(const AccInfo& account, CWnd& window);
int TakeHeld(std::vector<COrder>& held, const COrder& closing); // what is there for it, which others then can't close
