/*
 * Remembers for each login, place and window the bar type last shown, kept as decimal text and
 * read back as a number.
 */
#include "libs/orders/forms/LastPages.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeSymbols.h"

namespace {

constexpr auto LastPage = "last page", StockPage = "last page for stocks";

}

void LastPages::Keep(int barType, bool isChosen) const
{
    auto& places = DealMgr()->GetLogins(tsid).GetPlaces();
    auto page = FormatText("%d", barType);
    places.Set(place.name, LastPage + window, page, isChosen ? place.GetLife() : PlaceMemory::ThisRun);
    // A stock page goes under a second key too, which a later page of another market leaves as it
    // is.
    if (DealKindOfBar(barType) == GX_DEAL_STOCK)
        places.Set(place.name, StockPage + window, page, PlaceMemory::EveryRun);
}

std::optional<int> LastPages::Find() const
{
    auto page = Get(LastPage);
    return page.IsEmpty() ? std::nullopt : std::optional(atoi(page));
}

int LastPages::FindForStocks() const
{
    // Any text that does not read as BarOddLot leads to BarStock.
    return atoi(Get(StockPage)) == BarOddLot ? BarOddLot : BarStock;
}

CString LastPages::Get(const char* which) const
{
    return DealMgr()->GetLogins(tsid).GetPlaces().Get(place.name, which + window);
}
