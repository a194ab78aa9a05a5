#pragma once

#include "libs/orders/Order.h"

// What the other side asks or bids now, when the order's limit doesn't reach it; empty when it would be filled, when it
// has no limit, while nothing is traded, and where the user sees no price of now.
CString DescribeMissedMarket(const COrder& order);
// For the confirmation of an order whose price was entered on another trading day.
CString DescribeOldPrice(const COrder& order);
// For the confirmation of a strategy: some of its legs aren't filled now, while others are. It reads the same whichever
// they are.
CString DescribeMissedLegs(const std::vector<COrder>& orders);
// The same where the user sees no price of now that could tell; empty when none can be left alone.
CString DescribeUnseenLegs(const std::vector<COrder>& orders);
// The same where they wait for an opening, whose prices nobody knows yet; empty when none can be left alone.
CString DescribeWaitingLegs(const std::vector<COrder>& orders);
// For that of an order which waits here for a trade: how late the user gets to see one. Empty: at once.
CString DescribeLateTouch(const COrder& order);
