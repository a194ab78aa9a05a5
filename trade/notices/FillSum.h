#pragma once

#include "libs/orders/Order.h"

// Two reports of fills, of one and the same order.
bool IsFillOfSameOrder(const COrder& one, const COrder& other);

// Makes the later report tell both. True: they had different prices, and it tells the average.
bool AddFill(COrder& later, const COrder& earlier);
