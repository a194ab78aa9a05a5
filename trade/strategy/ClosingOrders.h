#pragma once

#include "libs/orders/Order.h"

#include <optional>
#include <vector>

// What an order can close is what the account holds, whatever strategies have it: the broker refuses the rest.

// The positions of the account, one for each contract and side; none when the broker doesn't tell.
std::optional<std::vector<COrder>> AskForHeld(const AccInfo& account, CWnd& window);
int TakeHeld(std::vector<COrder>& held, const COrder& closing); // what is there for it, which others then can't close
