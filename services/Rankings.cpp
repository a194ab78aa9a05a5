#include "services/Rankings.h"

#include "libs/quotes/DataNotify.h"
#include "services/StockList.h"

bool HasNewMembers(CStockList& list, const DataNotify& notify)
{
    CStockTable noSymbols; // that one of them is traded changes no list
    return (notify.AsSunrise() || notify.AsTickListChange()) && list.FilterNotify(notify, nullptr, &noSymbols);
}
