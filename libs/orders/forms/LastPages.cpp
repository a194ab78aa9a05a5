#include "libs/orders/forms/LastPages.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/Order.h"
#include "libs/orders/TradeSymbols.h"

namespace {

constexpr auto LastPage = "last page", StockPage = "last page for stocks", InShares = " in shares";

}

void LastPages::Keep(int barType, const COrder& order, bool isChosen) const
{
    auto page = FormatText("%d", barType);
    Set(LastPage, page, isChosen ? place.life : PlaceMemory::ThisRun);
    if (order.market == GX_DEAL_STOCK)
        Set(StockPage, order.IsOddLot() ? page + InShares : page, PlaceMemory::EveryRun);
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

bool LastPages::CountsShares() const
{
    return Get(StockPage).Find(InShares) >= 0;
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
