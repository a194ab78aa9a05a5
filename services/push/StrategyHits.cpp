/*
 * Reads the market's strategy messages up to now through ReadPushMsg and keeps the hits whose
 * symbol RwGetSymbolInfo finds.
 */
#include "services/push/StrategyHits.h"

#include "libs/quotes/DataService.h"
#include "libs/quotes/RwProxy.h"
#include "services/push/PushMsgData.h"

std::vector<AlertHit> ReadTodaysStrategyHits()
{
    std::vector<AlertHit> hits;
    auto& market = DataService::Get().Market();
    for (auto& text : market.StrategyHits(market.Now())) {
        auto message = ReadPushMsg(CString(text));
        auto* strategy = std::get_if<StrategyStoreData>(&message);
        RwSymbolInfo known {};
        // Messages of a type other than 1 have no hit.
        if (strategy && strategy->hit && RwGetSymbolInfo(strategy->hit->symbol, &known))
            hits.push_back(strategy->hit);
    }
    return hits;
}
