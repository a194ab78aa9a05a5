#pragma once

#include "libs/orders/forms/QotViewInterface.h"

// All modal; the orders stay the caller's.

void qoTradeViewOpenErrMsg(const COrder* order, CWnd* parent);
// What has happened to the order, event by event.
void qoTradeViewOpenDetail(const char* tsid, const COrder* order, CWnd* parent);
// What the broker allows on credit for the order's stock; without one the user looks one up.
void qoTradeViewQuotaDetail(CWnd* owner, const COrder* order, CTradeServiceInterface* services);
