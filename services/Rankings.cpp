#include "services/Rankings.h"

#include "libs/quotes/DataNotify.h"
#include "services/StockList.h"

bool HasNewMembers(CStockList& list, const DataNotify& notify)
{
    if (!notify.AsSunrise() && !notify.AsTickListChange())
        return false;
    CStockTable noSymbols; // that one of them is traded changes no list
    return list.FilterNotify(notify, nullptr, &noSymbols);
}
