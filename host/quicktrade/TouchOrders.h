#pragma once

#include "libs/addons/MITHost.h"
#include "libs/orders/DealMgr.h"
#include "trade/ladder/SideFigures.h"

#include <set>

enum class TouchAnswer { Dropped, Waits, SendNow };

// Judges an order that shall wait for a price, and asks the user. When the market has come there before he answers, he
// is asked whether it goes at once.
TouchAnswer ConfirmTouch(COrder& order, double touchPrice, ITradeTask::Direction direction,
    OrderConfirmation confirmation, CWnd& owner, const CString& warning = {});

// Why the broker would refuse it if it left now, after those others: for more than is held and not in them already.
// Else empty.
CString DescribeRefusal(const COrder& order, const StockBalances& held, const std::vector<COrder>& others);
CString DescribeRefusal(const COrder& order, const PositionSum& held, const std::vector<COrder>& others);
// That it would open a position now, although it once had one to close, which is noted; else empty.
CString DescribeLeftover(const CTaskRecord& task, const PositionSum& held, std::set<CString>& closing);
// That it may open a position, where the user may not expect it; else empty. The others are sent, or wait too: all of
// them may be filled.
CString DescribeTooMany(const COrder& order, const PositionSum& held, const std::vector<COrder>& others);

// Names orders that wait on where no window shows them, and takes them back if the user says so. False: their window
// stays as it is.
bool MayHide(const std::vector<CTaskRecord>& waiting, IMITHost& host, CWnd& owner);
