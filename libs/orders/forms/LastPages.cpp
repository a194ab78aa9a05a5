#include "libs/orders/forms/LastPages.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeSymbols.h"

namespace {

constexpr auto LastPage = "last page", StockPage = "last page for stocks";

}

void LastPages::Keep(int barType, bool isChosen) const
{
    auto page = FormatText("%d", barType);
    Set(LastPage, page, isChosen ? place.life : PlaceMemory::ThisRun);
    if (DealKindOfBar(barType) == GX_DEAL_STOCK)
        Set(StockPage, page, PlaceMemory::EveryRun);
}

std::optional<int> LastPages::Find() const
{
    auto page = Get(LastPage);
    return page.IsEmpty() ? std::nullopt : std::optional(atoi(page));
}

int LastPages::FindForStocks() const
{
    return atoi(Get(StockPage)) == BarOddLot ? BarOddLot : BarStock;
}

CString LastPages::Get(const char* which) const
{
    auto* service = DealMgr()->GetTradeService(tsid);
    return service ? service->GetPlaces().Get(place.name, which + window) : CString();
}

void LastPages::Set(const char* which, const CString& page, PlaceMemory::Life life) const
{
    if (auto* service = DealMgr()->GetTradeService(tsid))
        service->GetPlaces().Set(place.name, which + window, page, life);
}
