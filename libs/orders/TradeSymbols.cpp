/*
 * Translates between symbol types, deal kinds, account kinds and the pages of an order bar, and
 * finds the symbol that a typed or broker's code means. The page functions read one table,
 * TradeBars. The lookups take the symbol table from the quote feed and end in Share, so a found
 * symbol keeps its table alive. FindBrokerSymbol and EntryCodeOf both build on FindTradedSymbol,
 * whose order of attempts decides what a bare code stands for.
 */
#include "libs/orders/TradeSymbols.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockSource.h"
#include "libs/symbols/SymbolSearch.h"

#include <span>

using enum market::SymbolType;

namespace {

struct Bar {
    GX_DEAL market;
    GX_TT tradeType;
    DWORD support;
};
// Indexed by TradeBarType, so the rows must keep the order of that enum. GX_DEAL_STOCK stands in
// two rows, and a search by market finds the board lot row first.
constexpr Bar TradeBars[BarTypeCount] = {
    { GX_DEAL_STOCK, GX_TT_BOARD, GX_SUPPORT_STOCK },
    { GX_DEAL_FUTURES, GX_TT_FUTURES, GX_SUPPORT_FUTURES },
    { GX_DEAL_FUTURES2, GX_TT_FUTURES2, GX_SUPPORT_FUTURES },
    { GX_DEAL_OPTION, GX_TT_OPTION, GX_SUPPORT_OPTION },
    { GX_DEAL_OPTION2, GX_TT_OPTION2, GX_SUPPORT_OPTION2 },
    { GX_DEAL_EMERGING, GX_TT_EMERGING, GX_SUPPORT_EMERGING },
    { GX_DEAL_OVERSEAS, GX_TT_OVERSEASREPORT, GX_SUPPORT_OVERSEAS },
    { GX_DEAL_STOCK, GX_TT_INTRADAYODD, GX_SUPPORT_ODD },
};

Bar BarOf(int type)
{
    return type >= 0 && type < BarTypeCount ? TradeBars[type] : Bar { GX_DEAL_NONE, GX_TT_NONE, 0 };
}

// The suffixes of a market's symbols, in the order in which a bare code is tried.
std::span<const char* const> SuffixesOf(GX_DEAL market)
{
    // The arrays are static because the returned span only points at them.
    static constexpr const char* stocks[] = { "TW", "TE" };
    static constexpr const char* emerging[] = { "TE", "TW" };
    static constexpr const char* contracts[] = { "TF" };
    static constexpr const char* overseas[] = { "HK", "US", "SH", "SZ" };
    if (market == GX_DEAL_OVERSEAS)
        return overseas;
    if (AccountKindOf(market) == GX_ACCOUNT_FUTOPT)
        return contracts;
    return market == GX_DEAL_EMERGING ? emerging : stocks;
}

std::shared_ptr<const market::Symbol> Share(
    const std::shared_ptr<const market::SymbolTable>& table, market::SymbolNo number)
{
    if (number == market::NoSymbol)
        return nullptr;
    // Points at the symbol but shares ownership of the table, so the symbol stays valid after the
    // feed moves on to another table.
    return { table, &table->At(number) };
}

}

GX_DEAL TradeTypeToKind(int symbolType, int subType)
{
    switch (symbolType) {
    case TypeStock:
        return GX_DEAL_STOCK;
    case TypeFutures:
        // Only the sub-type tells a spread from a single contract.
        return subType == market::SubTypeSpread ? GX_DEAL_FUTURES2 : GX_DEAL_FUTURES;
    case TypeOption:
        return GX_DEAL_OPTION;
    case TypeEmergingStock:
        return GX_DEAL_EMERGING;
    case TypeGeneralStock:
        return GX_DEAL_OVERSEAS;
    default:
        return GX_DEAL_NONE;
    }
}

GX_TT SymbolTypeToTradeType(int symbolType, int subType)
{
    auto bar = std::ranges::find(TradeBars, TradeTypeToKind(symbolType, subType), &Bar::market);
    // GX_DEAL_NONE has no row, so an unknown symbol type ends as GX_TT_NONE.
    return bar == std::end(TradeBars) ? GX_TT_NONE : bar->tradeType;
}

GX_ACCOUNT AccountKindOf(GX_DEAL market)
{
    switch (market) {
    case GX_DEAL_STOCK:
    case GX_DEAL_EMERGING:
        return GX_ACCOUNT_STOCK;
    case GX_DEAL_FUTURES:
    case GX_DEAL_FUTURES2:
    case GX_DEAL_OPTION:
    case GX_DEAL_OPTION2:
        return GX_ACCOUNT_FUTOPT;
    case GX_DEAL_OVERSEAS:
        return GX_ACCOUNT_OVERSEAS;
    default:
        return GX_ACCOUNT_NONE;
    }
}

GX_DEAL DealKindOfBar(int barType)
{
    return BarOf(barType).market;
}

GX_TT TradeTypeOfBar(int barType)
{
    return BarOf(barType).tradeType;
}

DWORD SupportBitOfBar(int barType)
{
    return BarOf(barType).support;
}

std::shared_ptr<const market::Symbol> FindSymbol(const CString& id)
{
    auto* feed = stock_source::GetFeed();
    if (!feed || id.IsEmpty())
        return nullptr;
    auto table = feed->Symbols();
    return Share(table, table->Find(id));
}

std::shared_ptr<const market::Symbol> FindTradedSymbol(const CString& code, GX_DEAL market)
{
    auto* feed = stock_source::GetFeed();
    if (!feed || code.IsEmpty())
        return nullptr;
    auto table = feed->Symbols();
    // A full id, suffix included, is settled here, before the market's suffixes play a part.
    if (auto symbol = Share(table, table->Find(code)))
        return symbol;
    // For "2330" in the stock market the trade ids on TW and TE are tried first, then the ids
    // "2330.TW" and "2330.TE".
    for (bool isTraded : { true, false }) { // before an index that has the same number elsewhere
        for (auto* suffix : SuffixesOf(market)) {
            auto& exchanges = feed->Exchanges();
            auto exchange = std::ranges::find(exchanges, suffix, &market::Exchange::code);
            // An exchange that the feed doesn't carry is passed over and the next suffix gets its
            // turn.
            if (exchange == exchanges.end())
                continue;
            auto bare = ToCodeOf(suffix, code);
            auto number = isTraded ? table->FindTradeId(exchange->id, bare) : table->Find(bare + "." + suffix);
            if (auto symbol = Share(table, number))
                return symbol;
        }
    }
    return nullptr;
}

std::shared_ptr<const market::Symbol> FindBrokerSymbol(const CString& code, const CString& exchange, GX_DEAL market)
{
    // An exchange that isn't among the market's suffixes is ignored and the code is looked up
    // bare. Overseas, "5" with "HK" becomes "5.HK".
    bool isKnown = !code.IsEmpty() && std::ranges::count(SuffixesOf(market), exchange.Std()) > 0;
    return FindTradedSymbol(isKnown ? code + "." + exchange : code, market);
}

CString EntryCodeOf(const CString& id, GX_DEAL market)
{
    auto code = CodeOf(id);
    auto found = FindTradedSymbol(code, market);
    // The short code is kept only if it leads back to the same id. If X.HK and X.US both trade as
    // X overseas, X.HK shortens to X, while X.US stays whole because HK is tried first.
    return found && id.CompareNoCase(found->id.c_str()) == 0 ? code : id;
}

GX_DEAL DealKindOf(const market::Symbol& symbol)
{
    auto market = TradeTypeToKind(symbol.type, symbol.subType);
    // A spread may lack a trade id of its own; other kinds without one count as not traded.
    if (market == GX_DEAL_NONE || (symbol.tradeId.empty() && market != GX_DEAL_FUTURES2))
        return GX_DEAL_NONE;
    // Without a dot, rfind gives npos and adding 1 wraps to 0, so the whole id is compared with
    // the suffixes.
    auto suffix = std::string_view(symbol.id).substr(symbol.id.rfind('.') + 1);
    return std::ranges::count(SuffixesOf(market), suffix) ? market : GX_DEAL_NONE;
}

CString CodeOf(const CString& id)
{
    // Cuts at the last dot, so "BRK.B.US" gives "BRK.B".
    auto dot = id.ReverseFind('.');
    return dot < 0 ? id : id.Left(dot);
}
