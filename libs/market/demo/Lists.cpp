/*
 * Picks symbols out of the world's universe and turns them into lists of ids, and formats prices
 * as text. The searches by turnover and by market value share FindFirst, which filters, sorts by a
 * weight and cuts the list. Constituents chooses the filter that fits an index and passes it on to
 * them. Nothing is stored here, so each call goes through the universe again.
 */
#include "libs/market/demo/Lists.h"
#include "libs/market/demo/SubIndustries.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Random.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <cstdio>

namespace market {

// The comma depends on whether any text is there yet, so empty texts at the front leave no trace,
// while one in the middle gives "a,,b".
std::string Join(const std::vector<std::string>& texts)
{
    std::string joined;
    for (auto& text : texts)
        joined += (joined.empty() ? "" : ",") + text;
    return joined;
}

std::string Decimal(double value, int digits)
{
    char text[40];
    std::snprintf(text, sizeof text, "%.*f", digits, value);
    return text;
}

// The stored price is a whole number of the smallest decimal: with two decimals, 12345 becomes
// "123.45".
std::string PriceText(const Symbol& symbol, int32_t price)
{
    double scale = 1;
    for (int i = 0; i < symbol.decimals; ++i)
        scale *= 10;
    return Decimal(price / scale, symbol.decimals);
}

// Leaves out three symbols of ScriptSymbols whatever the test says. The sort is stable, so equal
// weights keep the order of the universe.
static std::vector<std::string> FindFirst(const World& world, const std::function<bool(const Symbol&)>& test,
    size_t limit, const std::function<double(SymbolNo)>& weigh)
{
    std::vector<SymbolNo> found;
    for (auto& symbol : world.universe.symbols)
        if (test(symbol) && symbol.id != ScriptSymbols::ListedLate && symbol.id != ScriptSymbols::EmergingBefore
            && symbol.id != ScriptSymbols::Delisted)
            found.push_back(symbol.number);
    std::ranges::stable_sort(found, std::greater {}, weigh);
    // Taking the smaller size keeps resize from adding zeros, which would turn into ids of symbol
    // number 0.
    found.resize(std::min(found.size(), limit));
    std::vector<std::string> ids;
    for (auto number : found)
        ids.push_back(world.SymbolAt(number).id);
    return ids;
}

std::vector<std::string> FindSymbols(const World& world, const std::function<bool(const Symbol&)>& test, size_t limit)
{
    return FindFirst(world, test, limit,
        [&](SymbolNo n) { return double(world.InstrumentAt(n).volume) * world.InstrumentAt(n).basePrice; });
}

std::vector<std::string> FindLargestCompanies(const World& world)
{
    // Weighs by the reference price on the world's first day, so the fifty stay the same as the
    // days pass.
    return FindFirst(world, IsCompany, 50,
        [&](SymbolNo n) { return world.prices.ReferenceOn(n, world.firstDay) * SharesOf(world, n); });
}

// The indexes of a foreign market's industries stand together. Its companies are dealt out among them.
static bool IsInForeignIndustry(const World& world, const Symbol& company, const Symbol& index)
{
    auto isSibling = [&](SymbolNo number) {
        return number >= 0 && number < std::ssize(world.universe.symbols)
            && world.SymbolAt(number).type == TypeSubIndustryIndex && world.SymbolAt(number).exchange == index.exchange;
    };
    // Widens from the index to both ends of the unbroken run of sibling numbers. In a run from 40
    // to 43, index 42 gets the companies whose hash leaves 2 when divided by 4, so each company
    // belongs to exactly one index of the run.
    SymbolNo first = index.number, last = index.number;
    while (isSibling(first - 1))
        --first;
    while (isSibling(last + 1))
        ++last;
    return int(Hash(company.number, 38) % uint64_t(last - first + 1)) == index.number - first;
}

// The order of the tests matters: sub-industries are settled before the exchange is looked at. All
// lists but the one of TW50.TW stop at 200 ids.
std::vector<std::string> Constituents(const World& world, const Symbol& index)
{
    if (index.id == "TW50.TW")
        return FindLargestCompanies(world);
    return FindSymbols(
        world,
        [&](const Symbol& symbol) {
            if (index.exchange == ExchangeEmerging)
                return symbol.type == TypeEmergingStock;
            if (IsSubIndustry(index))
                return IsCompany(symbol) && IsInSubIndustry(symbol, index);
            if (index.exchange != ExchangeTaiwan)
                return symbol.type == TypeGeneralStock && symbol.exchange == index.exchange
                    && (index.type != TypeSubIndustryIndex || IsInForeignIndustry(world, symbol, index));
            bool isPart = !index.sector || symbol.sector == index.sector
                || (index.sector == ElectronicsIndex && Industries()[symbol.sector].isElectronic);
            return IsCompany(symbol) && symbol.board == index.board && isPart;
        },
        200);
}

std::string IndexOf(const World& world, const Symbol& symbol)
{
    if (symbol.exchange == ExchangeTaiwan)
        return symbol.board == 'O' ? "OTC.TW" : "TSE.TW";
    switch (symbol.exchange) {
    case ExchangeEmerging:
        return "FqEI.TE";
    case ExchangeTaiwanFutures:
        return symbol.spotId.empty() ? "TSE.TW" : symbol.spotId;
    case ExchangeHongKong:
        return "HSI.HK";
    case ExchangeShanghai:
        return "000001.SH";
    case ExchangeShenzhen:
        return "399001.SZ";
    case ExchangeUnitedStates:
        return "SPX.US";
    default:
        return "TWD.FX";
    }
}

std::vector<std::string> RelatedFutures(const World& world, const Symbol& symbol)
{
    std::vector<std::string> ids;
    // Options and these spot types stand for their underlying, so its futures are found from them
    // as well.
    auto spot = symbol.type == TypeOptionSpot || symbol.type == TypeFuturesSpot || symbol.type == TypeOptionSeries
        ? world.InstrumentAt(symbol.number).underlying
        : symbol.number;
    for (auto& other : world.universe.symbols)
        if (other.type == TypeFutures && other.subType != 1 && world.InstrumentAt(other.number).underlying == spot
            && !other.readId.empty() && other.sessions[1] == 0)
            ids.push_back(other.id);
    return ids;
}

}
