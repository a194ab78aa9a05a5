#pragma once

#include "libs/orders/Order.h"
#include "libs/tradegrid/ActionCells.h"

// What can be done with an order of a report.

CActionArgs GetOrderButtons(const COrder& order); // each in its place; disabled where the order doesn't allow it

// Asks for the new quantity or price where the action needs one, and hands the orders to the order gate, which gives
// them their outcome. False: nothing was handed over. Messages run meanwhile. `opensReport` is as with
// CDealMgr::SendOrder.
bool RunOrderAction(RowAction action, std::vector<COrder>& orders, CWnd& owner, int& opensReport);

void ShowOrderDetail(COrder order, CWnd& owner);
void ShowOrderError(COrder order, CWnd& owner);
CString FormatBrokerError(const CString& code, const CString& message);
