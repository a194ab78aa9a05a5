#pragma once

#include "libs/addons/MITHost.h"
#include "libs/orders/DealMgr.h"
#include "trade/ladder/SideFigures.h"

enum class TouchAnswer { Dropped, Waits, SendNow };

// Judges an order that shall wait for a price, and asks the user. When the market has come there before he answers, he
// is asked whether it goes at once.
TouchAnswer ConfirmTouch(COrder& order, double touchPrice, ITradeTask::Direction direction,
    OrderConfirmation confirmation, CWnd& owner, const CString& warning = {});

// Why the broker would refuse it if it left now: for more than is held and not in his open orders already. Else empty.
CString DescribeRefusal(const COrder& order, const StockBalances& held, const std::vector<COrder>& sent);
CString DescribeRefusal(const COrder& order, const PositionSum& held, const std::vector<COrder>& sent);
// That it may open a position, where the user may not expect it; else empty. The others are sent, or wait too: all of
// them may be filled.
CString DescribeTooMany(const COrder& order, const PositionSum& held, const std::vector<COrder>& others);

// Names orders that wait on where no window shows them, and takes them back if the user says so. False: their window
// stays as it is.
bool MayHide(const std::vector<CTaskRecord>& waiting, IMITHost& host, CWnd& owner);
