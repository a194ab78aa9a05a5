#pragma once

#include "libs/broker/GxObj.h"

// What a window that shows one account has to do about a trade notice.
enum class NoticeWork { None = 0, Refresh = 1, UpdateOrders = 2, UpdateOrder = 3 };

// Without a notice everything may have changed.
NoticeWork MatchAccountKey(const GXP_NOTIFY* notice, const CString& tsid, const CString& account, int accountKind);

// Whether what is held of the symbol may have changed by a fill: not every notice names its orders.
bool MayChangeHolding(const GXP_NOTIFY& notice, const CString& symbol);

// The trade service that has the account, above all the active one; empty: none has it.
CString FindServiceOf(const CString& account, int accountKind);
