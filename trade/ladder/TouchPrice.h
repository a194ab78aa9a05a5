#pragma once

#include "libs/addons/MITHost.h"

// Which way an order waits that is placed while the market trades at `lastPrice`. At the price itself a sale waits for
// a fall and a buy for a rise.
ITradeTask::Direction FindDirection(bool isBuy, double touchPrice, double lastPrice);
bool IsTouched(double touchPrice, ITradeTask::Direction direction, double tradePrice);

CString FormatDirections(int directions, bool isBrief = false); // bits of them: "漲至", "跌至", or both; "漲", "跌"
CString FormatTouch(double touchPrice, ITradeTask::Direction direction); // "跌至 960"
CString DescribeTask(const CTaskRecord& task); // its order and what it waits for, in one line
