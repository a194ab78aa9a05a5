/*
 * Groups the futures or the options of the symbol table into chains, one for each target id, and
 * answers lookups in them. Fill drops the old chains, puts each suitable symbol into its chain,
 * opening one where there is none, and sorts at the end. The lookups return pointers into the
 * chains, or null, and rely on that order where they take the nearest month or the range of
 * strikes.
 */
#include "libs/orders/FutOptChains.h"

#include "libs/market/Exchanges.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/ExtAttr.h"
#include "libs/quotes/StockSource.h"
#include "platform/res/texts.h"

#include <cmath>

namespace {

constexpr int OptionAttribute = 3;
constexpr DialogText SpotMark { 61679, "現貨" }; // behind the name of a spot symbol

CSymbolInfoFutOpt ContractOf(const market::Symbol& symbol)
{
    CSymbolInfoFutOpt contract { .symbol = symbol.id, .name = symbol.name, .kind = symbol.type };
    // Drops the day: 20260121 gives 202601.
    contract.month1 = symbol.expiry / 100;
    contract.expiry = symbol.expiry;
    if (contract.kind == CSymbolInfoFutOpt::Futures)
        return contract;
    contract.isCall = symbol.right == 'C';
    // The table has the strike as a whole number with its decimals apart: 18050 with 2 decimals is
    // 180.5. It is kept as text, which GetStrike reads back, so a strike to look up has to equal
    // that number exactly.
    contract.strike = COrderUtil::FormatPrice(symbol.strike / std::pow(10, symbol.decimals));
    // The feed isn't tested here, since Fill has returned already if there is none.
    contract.series = ParseOptionSeries(stock_source::GetFeed()->ExtendedAttribute(symbol.number, OptionAttribute));
    return contract;
}

// Short-dated options have product codes of their own, but the spot symbol of their product.
CString TargetOf(const market::Symbol& symbol)
{
    // This is the key by which Fill finds a chain. Weekly and monthly options with one spot symbol
    // thus meet in one chain, while futures of product FITX go to "FITX00.TF".
    return symbol.type == CSymbolInfoFutOpt::Option ? symbol.spotId : symbol.product + "00.TF";
}

// Describes a chain by the first of its symbols that Fill meets; those that follow add their
// contract and change nothing here.
CStrikeMonth ChainOf(const market::Symbol& symbol)
{
    CStrikeMonth chain { .product = symbol.product, .underlying = symbol.spotId, .targetId = TargetOf(symbol) };
    chain.chainFactor = static_cast<int>(symbol.ratio);
    if (symbol.type == CSymbolInfoFutOpt::Futures) {
        auto name = symbol.name; // with the month, and behind it the mark of an all-day contract
        auto month = FormatText("%02d", symbol.expiry / 100 % 100);
        // Searched from the end, because digits of the product's own name may look like the month.
        // What stands behind the month stays, so the all-day mark is kept in the chain's name.
        auto at = name.rfind(month);
        chain.name = at == name.npos ? name : name.erase(at, month.size());
    } else if (auto spot = FindSymbol(symbol.spotId)) {
        // The spot symbol gives the product and name shared by the chain, as the option's own
        // product code may be that of a short-dated one. If it isn't found, the option's product
        // stays and the name is empty.
        chain.product = spot->product;
        chain.name = spot->name;
        chain.name.Replace(CString(SpotMark), "");
        if (!spot->spotId.empty())
            chain.underlying = spot->spotId;
    }
    return chain;
}

void Add(CStrikeMonth& chain, const CSymbolInfoFutOpt& contract)
{
    if (contract.kind == CSymbolInfoFutOpt::Futures)
        return chain.futures.push_back(contract);
    // Month and series together tell the lists apart: 202601 and 202601 "W2" are two. A new list
    // gets its contract at once, so none is ever left empty by this.
    auto* month = chain.GetStrikeListOnMonth(contract.month1, contract.series);
    if (!month)
        month = &chain.months.emplace_back(COptSymbolList { contract.month1, contract.series, contract.expiry });
    month->contracts.push_back(contract);
}

void Sort(CStrikeMonth& chain)
{
    std::ranges::sort(chain.futures, {}, &CSymbolInfoFutOpt::expiry);
    // By the last day, not by month1, which is the same for the weekly and monthly options of a
    // month.
    std::ranges::sort(chain.months, {}, &COptSymbolList::expiry);
    // False sorts before true, so !isCall puts the call ahead of the put at the same strike.
    for (auto& month : chain.months)
        std::ranges::sort(month.contracts, {}, [](auto& one) { return std::pair(one.GetStrike(), !one.isCall); });
}

template <class Range, class Test> auto* FindIf(Range& range, Test test)
{
    auto found = std::ranges::find_if(range, test);
    return found == range.end() ? nullptr : &*found;
}

}

CString COptSymbolList::GetTitle() const
{
    return FormatText("%d%s", month1, series);
}

CSymbolInfoFutOpt* COptSymbolList::GetOptSymbolInfo(double strike, BOOL isCall)
{
    return FindIf(contracts, [&](auto& one) { return one.isCall == bool(isCall) && one.GetStrike() == strike; });
}

COptSymbolList* CStrikeMonth::GetStrikeListOnMonth(int month1, const CString& series)
{
    return FindIf(months, [&](auto& month) { return month.month1 == month1 && month.series == series; });
}

COptSymbolList* CStrikeMonth::GetNearestStrikeList(double price)
{
    // Takes the first and last contract for the lowest and highest strike, which holds once Fill
    // has sorted. With strikes of 17000 to 19000 in the nearest month and 15000 to 21000 in the
    // next, a price of 20000 gives the next, and 25000 falls back to the nearest. Null without
    // months.
    auto* around = FindIf(months, [&](auto& month) {
        return month.contracts.front().GetStrike() <= price && price <= month.contracts.back().GetStrike();
    });
    return around || months.empty() ? around : &months.front();
}

CSymbolInfoFutOpt* CStrikeMonth::GetOptSymbolInfo(double strike, int month1, const CString& series, BOOL isCall)
{
    auto* month = GetStrikeListOnMonth(month1, series);
    return month ? month->GetOptSymbolInfo(strike, isCall) : nullptr;
}

CSymbolInfoFutOpt* CStrikeMonth::Find(const CString& symbol)
{
    auto isIt = [&](auto& contract) { return contract.symbol == symbol; };
    for (auto& month : months) {
        if (auto* contract = FindIf(month.contracts, isIt))
            return contract;
    }
    return FindIf(futures, isIt);
}

void CFutOptSymbolArray::Fill(int kind)
{
    Clean();
    auto* feed = stock_source::GetFeed();
    if (!feed)
        return;
    auto table = feed->Symbols();
    for (auto number : table->OfExchange(market::ExchangeTaiwanFutures)) {
        auto& symbol = table->At(number);
        if (symbol.type != kind || symbol.tradeId.empty() || !symbol.readId.empty())
            continue;
        auto* chain = LookupFromTargetID(TargetOf(symbol));
        Add(chain ? *chain : m_chains.emplace_back(ChainOf(symbol)), ContractOf(symbol));
    }
    // Only now, since Add appends in the order of the table. Sorting moves contracts and months,
    // so pointers to them are of use only after this.
    std::ranges::for_each(m_chains, Sort);
}

CStrikeMonth* CFutOptSymbolArray::LookupFromTargetID(const CString& targetId)
{
    return FindIf(m_chains, [&](auto& chain) { return chain.targetId == targetId; });
}

CStrikeMonth* CFutOptSymbolArray::GetStrikeMonth(const CString& symbol)
{
    return FindIf(m_chains, [&](auto& chain) { return chain.Find(symbol) != nullptr; });
}

CSymbolInfoFutOpt* CFutOptSymbolArray::GetFutOptSymbolInfo(const CString& symbol)
{
    auto* chain = GetStrikeMonth(symbol);
    return chain ? chain->Find(symbol) : nullptr;
}
