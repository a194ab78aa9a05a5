#pragma once

#include "libs/addons/MITHost.h"
#include "libs/orders/DealMgr.h"

enum class TouchAnswer { Dropped, Waits, SendNow };

// Judges an order that shall wait for a price, and asks the user. When the market has come there before he answers, he
// is asked whether it goes at once.
TouchAnswer ConfirmTouch(
    COrder& order, double touchPrice, ITradeTask::Direction direction, OrderConfirmation confirmation, CWnd& owner);

// Names orders that wait on where no window shows them, and takes them back if the user says so. False: their window
// stays as it is.
bool MayHide(const std::vector<CTaskRecord>& waiting, IMITHost& host, CWnd& owner);
