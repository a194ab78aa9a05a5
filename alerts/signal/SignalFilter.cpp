#include "alerts/signal/SignalFilter.h"

#include "libs/market/Fields.h"
#include "libs/symbols/SymbolTable.h"
#include "services/StockMgr.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int Taiwan = 1, HongKong = 7, Shanghai = 8, Shenzhen = 9;

constexpr int AverageVolumeAttribute = 178;

struct Listing {
    int exchange = 0;
    CString board;
};

std::optional<Listing> FindListing(const CSymbolTableMgr& symbols, const CString& symbol)
{
    Listing listing;
    if (!symbols.LookUpSymbolGetInt(market::FieldExchange, symbol, listing.exchange)
        || !symbols.LookUpSymbolGetString(market::FieldBoard, symbol, listing.board))
        return {};
    return listing;
}

bool PassesExchange(const SignalSettings& settings, const CSymbolTableMgr& symbols, const CString& symbol)
{
    constexpr int HongKongStock = 2, HongKongFuture = 204;
    auto listing = FindListing(symbols, symbol);
    if (!listing || std::ranges::find(settings.ExchID, listing->exchange) == settings.ExchID.end())
        return false;
    if (listing->exchange == Taiwan)
        return (settings.TSE && listing->board == "T") || (settings.OTC && listing->board == "O");
    long subType = 0;
    if (!symbols.LookUpSymbolGetValue(market::FieldSubType, symbol, "", subType))
        return false;
    switch (listing->exchange) {
    case HongKong:
        return (settings.HKSTOCK && subType == HongKongStock) || (settings.HKFUTOPT && subType == HongKongFuture);
    case Shanghai:
        return settings.SHSHANGHAI;
    case Shenzhen:
        return settings.SHSHENZHEN;
    default:
        return false;
    }
}

std::optional<SignalSettings::Category> FindCategory(const CSymbolTableMgr& symbols, const CSignalItem& item)
{
    if (item.market == Taiwan)
        return SignalSettings::Taiwan;
    if (item.market == HongKong)
        return SignalSettings::HongKong;
    auto listing = item.market == Shanghai ? FindListing(symbols, item.symbol) : std::nullopt;
    if (!listing)
        return {};
    auto isA = listing->board.CompareNoCase("A") == 0, isB = listing->board.CompareNoCase("B") == 0;
    if (listing->exchange == Shanghai && (isA || isB))
        return isA ? SignalSettings::ShanghaiA : SignalSettings::ShanghaiB;
    if (listing->exchange == Shenzhen && (isA || isB))
        return isA ? SignalSettings::ShenzhenA : SignalSettings::ShenzhenB;
    return {};
}

bool PassesLimits(const SignalSettings& settings, const CSymbolTableMgr& symbols, const CSignalItem& item)
{
    // Prices abroad have a decimal more than the limits.
    constexpr int ForeignScale = 10;
    auto category = FindCategory(symbols, item);
    if (!category)
        return true;
    auto& price = settings.price[*category];
    if (price.isOn && item.price < price.lowest * (item.market == Taiwan ? 1LL : ForeignScale))
        return false;
    auto& volume = settings.averageVolume[*category];
    if (!volume.isOn)
        return true;
    CString average;
    symbols.LookUpSymbolGetExAttr(AverageVolumeAttribute, item.symbol, average);
    auto number = std::atoi(average);
    return number > 0 && number >= volume.lowest;
}

}

bool PassesFilter(const SignalSettings& settings, const std::set<CString>* watchedSymbols, const CSignalItem& item)
{
    auto* symbols = GetStockMgr() ? GetStockMgr()->GetSymbolTableMgr() : nullptr;
    if (!symbols)
        return false;
    auto symbol = item.symbol;
    return PassesThreshold(settings.Condition, item)
        && (!watchedSymbols || watchedSymbols->contains(symbol.MakeUpper()))
        && (!settings.FilterByExch || PassesExchange(settings, *symbols, item.symbol))
        && PassesLimits(settings, *symbols, item);
}
