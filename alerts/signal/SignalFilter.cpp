/*
 * Decides whether a signal reaches a pane under its settings. PassesFilter joins its tests with
 * &&, so the first that fails ends the work: threshold, watch list, exchange, then the lowest
 * price and average volume. The last two look the stock up in the symbol table, and without that
 * table nothing passes. No state is kept between calls.
 */
#include "alerts/signal/SignalFilter.h"

#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/symbols/SymbolTable.h"
#include "services/StockMgr.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

using enum market::ExchangeId;

namespace {

constexpr int AverageVolumeAttribute = 178;

struct Listing {
    int exchange = 0;
    CString board; // empty where an exchange has none
};

std::optional<Listing> FindListing(const CSymbolTableMgr& symbols, const CString& symbol)
{
    Listing listing;
    if (!symbols.LookUpSymbolGetInt(market::FieldExchange, symbol, listing.exchange))
        return {};
    symbols.LookUpSymbolGetString(market::FieldBoard, symbol, listing.board);
    return listing;
}

// A stock without a known exchange fails. Taiwan is settled by the board alone; the others must
// also have a sub type, though only Hong Kong looks at its value.
bool PassesExchange(const SignalSettings& settings, const CSymbolTableMgr& symbols, const CString& symbol)
{
    auto listing = FindListing(symbols, symbol);
    if (!listing || std::ranges::find(settings.ExchID, listing->exchange) == settings.ExchID.end())
        return false;
    if (listing->exchange == ExchangeTaiwan)
        return (settings.TSE && listing->board == "T") || (settings.OTC && listing->board == "O");
    long subType = 0;
    if (!symbols.LookUpSymbolGetValue(market::FieldSubType, symbol, "", subType))
        return false;
    switch (listing->exchange) {
    case ExchangeHongKong:
        return (settings.HKSTOCK && subType == market::SubTypeHongKongShare)
            || (settings.HKFUTOPT && subType == market::SubTypeHongKongWarrant);
    case ExchangeShanghai:
        return settings.SHSHANGHAI;
    case ExchangeShenzhen:
        return settings.SHSHENZHEN;
    default:
        return false;
    }
}

std::optional<SignalSettings::Category> FindCategory(const CSymbolTableMgr& symbols, const CSignalItem& item)
{
    if (item.market == ExchangeTaiwan)
        return SignalSettings::Taiwan;
    if (item.market == ExchangeHongKong)
        return SignalSettings::HongKong;
    auto listing = item.market == ExchangeShanghai ? FindListing(symbols, item.symbol) : std::nullopt;
    if (!listing)
        return {};
    auto isA = listing->board.CompareNoCase("A") == 0, isB = listing->board.CompareNoCase("B") == 0;
    if (listing->exchange == ExchangeShanghai && (isA || isB))
        return isA ? SignalSettings::ShanghaiA : SignalSettings::ShanghaiB;
    if (listing->exchange == ExchangeShenzhen && (isA || isB))
        return isA ? SignalSettings::ShenzhenA : SignalSettings::ShenzhenB;
    return {};
}

bool PassesLimits(const SignalSettings& settings, const CSymbolTableMgr& symbols, const CSignalItem& item)
{
    auto category = FindCategory(symbols, item);
    // Without a category there is no limit to apply, so the signal passes, for example a Shanghai
    // stock on a board other than A or B.
    if (!category)
        return true;
    constexpr double HundredthsOfPrice = 100;
    int decimals = 2;
    symbols.LookUpSymbolGetInt(market::FieldTableDecimals, item.symbol, decimals);
    auto& price = settings.price[*category];
    // The price has `decimals` implied places and the limit two, so each side is multiplied by the
    // other's scale. With 3 decimals and a limit of 1050 (10.50), 10499 gives 1049900 < 1050000
    // and fails; 10500 passes.
    if (price.isOn && item.price * HundredthsOfPrice < price.lowest * std::pow(10.0, decimals))
        return false;
    auto& volume = settings.averageVolume[*category];
    if (!volume.isOn)
        return true;
    CString average;
    symbols.LookUpSymbolGetExAttr(AverageVolumeAttribute, item.symbol, average);
    auto number = std::atoi(average);
    // atoi gives 0 for text that is no number, so a stock of unknown average fails once the limit
    // is on, even with a lowest of 0.
    return number > 0 && number >= volume.lowest;
}

}

bool PassesFilter(const SignalSettings& settings, const std::set<CString>* watchedSymbols, const CSignalItem& item)
{
    auto* symbols = GetSymbolHub() ? GetSymbolHub()->GetSymbolTableMgr() : nullptr;
    if (!symbols)
        return false;
    // MakeUpper changes the string itself, hence the copy.
    auto symbol = item.symbol;
    return PassesThreshold(settings.Condition, item)
        && (!watchedSymbols || watchedSymbols->contains(symbol.MakeUpper()))
        && (!settings.FilterByExch || PassesExchange(settings, *symbols, item.symbol))
        && PassesLimits(settings, *symbols, item);
}
