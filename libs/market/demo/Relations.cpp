/*
 * Works out what is shown beside a symbol: its extra attributes and the symbols related to it.
 * Relations are first gathered as ids and then looked up, so that an id the universe doesn't know
 * drops out. The benchmarks are one kind of these relations, with the market index standing in
 * when nothing is found.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/Lists.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>

namespace market {

std::vector<std::pair<int, std::string>> ReadAttributes(const World& world, SymbolNo number)
{
    auto& symbol = world.SymbolAt(number);
    std::vector<std::pair<int, std::string>> attributes;
    if (auto found = world.universe.extended.find(number); found != world.universe.extended.end())
        attributes = found->second;
    auto add = [&](int kind, const std::string& value) { attributes.emplace_back(kind, "V1=\"" + value + "\""); };
    if (IsCompany(symbol)) {
        std::string indexes = IndexOf(world, symbol);
        // Adding 100 and dropping the first digit pads the sector to two digits: 3 becomes 103,
        // then 03, and gives TSE03.TW. That holds up to 99; sector 0 means none.
        if (symbol.sector)
            indexes += ",TSE" + std::to_string(100 + symbol.sector).substr(1) + ".TW";
        if (symbol.sector && Industries()[symbol.sector].isElectronic)
            indexes += ",TSE23.TW";
        add(12, indexes);
    }
    if (symbol.exchange == ExchangeTaiwanFutures
        && (symbol.type == TypeFutures || symbol.type == TypeOption)) // its trial matching
        add(23, symbol.sessions[0] == 8451345 ? "08300845" : "14451500");
    if (symbol.type == TypeCurrency || symbol.type == TypeEmergingStock) // nobody trades at a bid or an ask here
        add(7, "1");
    if (world.InstrumentAt(number).volume > 0) { // in the units of the signals' limits
        int unit = symbol.exchange == ExchangeHongKong ? symbol.unitShares : 1;
        // The volume is cut to a whole number before it is multiplied, in 64 bits: 1234.7 with a
        // unit of 100 gives 123400.
        add(178, std::to_string(int64_t(world.prices.UsualVolumeOn(number, world.firstDay)) * unit));
    }
    if (symbol.type > 0 && symbol.type < TypeAlertKey)
        attributes.emplace_back(201,
            "Type=\"1\" V1=\"1\" V2=\"" + std::to_string(FixedPageTemplate) + "\" V3=\"40\" V4=\""
                + std::to_string(FixedPageFields) + "\"");
    // Stable, so that attributes from the universe stay ahead of the ones added here when both
    // have the same kind.
    std::ranges::stable_sort(attributes, {}, &std::pair<int, std::string>::first);
    return attributes;
}

std::vector<Relation> ReadRelations(const World& world, SymbolNo number, int kind)
{
    constexpr size_t MostContracts = 1000; // two weeks and four months, with the strikes of earlier days
    auto& symbol = world.SymbolAt(number);
    std::vector<std::string> ids;
    switch (kind) {
    case 3:
        // An option is replaced by its spot before the lookup; a spot or a series is passed as it
        // is.
        if (symbol.type == TypeOptionSpot || symbol.type == TypeOptionSeries || symbol.type == TypeOption)
            ids = RelatedFutures(
                world, symbol.type == TypeOption ? world.SymbolAt(world.universe.Find(symbol.spotId)) : symbol);
        break;
    case 4:
        if (symbol.type == TypeOptionSeries || symbol.type == TypeOptionSpot)
            ids = FindSymbols(
                world,
                [&](auto& s) {
                    return s.type == TypeOption
                        && (symbol.type == TypeOptionSeries ? s.product == symbol.product && s.expiry == symbol.expiry
                                                            : s.spotId == symbol.id);
                },
                MostContracts);
        break;
    case 5: // whose news is about it
        ids = { symbol.id };
        if (!symbol.spotId.empty())
            ids.push_back(symbol.spotId);
        break;
    case 6:
        ids = symbol.exchange == ExchangeHongKong ? std::vector<std::string> { "HSI.HK", "HSCEI.HK", "HSTECH.HK" }
            : symbol.exchange == ExchangeShanghai || symbol.exchange == ExchangeShenzhen
            ? std::vector<std::string> { "000001.SH", "399001.SZ", "399106.SZ" }
            : symbol.exchange == ExchangeUnitedStates
            ? std::vector<std::string> { "DJX.US", "NQX.US", "SPX.US" }
            : std::vector<std::string> { "TSE.TW", "OTC.TW", "FITX*1.TF", "TSE23.TW", "TSE28.TW" };
        break;
    case 7:
        if (!symbol.spotId.empty())
            ids.push_back(symbol.spotId);
        // Leaves out the symbol itself and the spot just added, so that neither is listed as its
        // own index or twice.
        if (auto index = IndexOf(world, symbol); index != symbol.id && index != symbol.spotId)
            ids.push_back(index);
        if (symbol.sector && symbol.type == TypeStock)
            ids.push_back("TSE" + std::to_string(100 + symbol.sector).substr(1) + ".TW");
        break;
    }
    std::vector<Relation> relations;
    // The mark goes to the first id that is found, not the first in the list: if the spot is
    // unknown, the index after it gets the mark. A kind without a case leaves the ids empty and
    // gives no relations.
    for (auto& id : ids)
        if (auto found = world.universe.Find(id); found != NoSymbol)
            relations.push_back({ found, relations.empty() });
    return relations;
}

std::vector<Relation> ReadBenchmarks(const World& world, SymbolNo number)
{
    auto relations = ReadRelations(world, number, 7);
    // The result is never empty. The market index is marked as a first relation would be, except
    // for a currency.
    if (relations.empty())
        relations.push_back({ world.universe.marketIndex, world.SymbolAt(number).type != TypeCurrency });
    return relations;
}

}
