#pragma once

#include "libs/broker/GxObj.h"

#include <optional>

class COrder;

// What a window that shows one account has to do about a trade notice.
enum class NoticeWork { None = 0, Refresh = 1, UpdateOrders = 2, UpdateOrder = 3 };

// Without a notice everything may have changed.
NoticeWork MatchAccountKey(const GXP_NOTIFY* notice, const CString& tsid, const CString& account, int accountKind);

// What a list of positions tells of the symbol, bought less sold; of a stock what was traded today counts.
int CountHeld(const std::vector<COrder>& positions, const CString& symbol);
// By how much that changes with the fills of the notice. None: it doesn't tell them all.
std::optional<int> CountFilled(const GXP_NOTIFY& notice, const CString& symbol);

// The trade service that has the account, above all the active one; empty: none has it.
CString FindServiceOf(const CString& account, int accountKind);
