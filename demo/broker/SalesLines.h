#pragma once

#include "demo/broker/Books.h"

namespace broker {

// What a salesperson reads of a customer's order: a line of fixed columns. Empty for refusals, overseas and emerging
// stocks, which have none.
std::string SalesLine(const Order& order, const Event& event);

// The seven digits by which he knows the account.
std::string SalesAccount(const std::string& accountId);

}
