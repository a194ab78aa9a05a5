#pragma once

#include "libs/orders/forms/FormControls.h"
#include "libs/orders/Order.h"
#include "trade/views/multi/MultiOrderPage.h"

// What the cells of a row make of its order.

// For a cell with a list; what can't be changed has fewer than two.
std::vector<FormChoice> GetChoices(const COrder& order, OrderField field, const MultiOrderPage& page);
int GetChoice(const COrder& order, OrderField field, const MultiOrderPage& page);
// Also of a tick. Whatever no longer goes with it changes too.
void Choose(COrder& order, OrderField field, int value, const MultiOrderPage& page);

bool HasPrice(const COrder& order); // one that the user may enter
std::vector<GX_PT> GetPriceTypes(const COrder& order); // beside a limit
void EnterUnits(COrder& order, double units);
void FitUnits(COrder& order, const COrder& last); // to its contract, which may be of another size than the last one
// What takes any price: its own type, or where there is none the day's limit.
void SetToMarket(COrder& order);

bool MaySellFirst(const COrder& order); // this sale, by this account
double GetLastPrice(const COrder& order, CStockKey* key, CStockKey* secondKey, CString& text);

// Why an order can't be sent. The code is for the log.
struct OrderObstacle {
    const char* code;
    CString text;
    bool isInRow = true; // else nothing that the user entered
};
std::optional<OrderObstacle> FindObstacle(COrder order);

void TellWrongMarket(CWnd& owner, const CString& symbol);

// Lets the user choose another contract, or two. What that makes of the row, as it is by then; empty: nothing.
std::function<void(COrder&)> ChooseProduct(CWnd& owner, const COrder& order);
