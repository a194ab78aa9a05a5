/*
 * Searches symbols by text, in the background through all of them and directly among the user's
 * recent ones. A CSymbolSearchTask is set up by a window, copied into the thread pool by Queue,
 * and its Run posts a CSearchResultParam back to that window. The result carries the text of the
 * request, so that the receiver can tell a late answer from a current one. The free functions
 * below match, filter and sort ids for both kinds of search.
 */
#include "ui/SymbolSearch.h"

#include "libs/market/Fields.h"
#include "libs/quotes/DataService.h"
#include "libs/symbols/SymbolSearch.h"
#include "libs/symbols/SymbolTable.h"
#include "libs/text/Search.h"
#include "services/StockMgr.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/ThreadPool.h"

namespace {

// The message carries the result as a bare LPARAM; only the cast back to its type lets delete
// destroy the strings in it.
void DeleteResult(LPARAM result)
{
    delete reinterpret_cast<CSearchResultParam*>(result);
}

std::vector<CString> SortByCode(const std::vector<CString>& symbols)
{
    CStringArray ids, sorted;
    for (auto& symbol : symbols)
        ids.Add(symbol);
    SortSymbolIDs(ids, sorted);
    return { sorted.begin(), sorted.end() };
}

}

bool IsExchangeAllowed(const CString& exchange, const CString& allowed)
{
    // Commas around both sides make whole names match: in ",TW,HK," the exchange "hk" is found as
    // ",HK,", but "H" is not. A symbol without an exchange passes any filter.
    return exchange.IsEmpty() || allowed.IsEmpty()
        || ("," + allowed + ",").MakeUpper().Find("," + CString(exchange).MakeUpper() + ",") >= 0;
}

CSymbolSearchTask::CSymbolSearchTask(HWND target, const CString& text, std::size_t limit)
    : m_target(target)
    , m_text(text)
    , m_limit(limit)
{
}

bool CSymbolSearchTask::Queue() const
{
    auto* pool = Services().GetThreadPool();
    return pool && pool->AddTask([task = *this] { task.Run(); });
}

void CSymbolSearchTask::Run() const
{
    auto* result = new CSearchResultParam { m_text, Find() };
    PostMessageOwned(m_target, WM_SYMBOLSEARCH_RESULT, 0, reinterpret_cast<LPARAM>(result), DeleteResult);
}

std::vector<CString> CSymbolSearchTask::Find() const
{
    constexpr int AnyExchange = -1;
    // The filter only turns down a text that names a forbidden exchange itself. The ids found are
    // not filtered here, so the receiver has to check them.
    if (m_text.IsEmpty() || !IsExchangeAllowed(CSymbolTableMgr::GetSymbolAndExchID(m_text).second, m_filter))
        return {};
    auto& feed = DataService::Get().Market();
    auto symbols = feed.Symbols();
    std::vector<market::SymbolNo> found;
    // The text isn't empty here, so its first character may be read. The limit counts for this
    // search; the dot search below gives one symbol at most.
    if (m_text[0] != '.')
        found = FindSymbols(
            feed, m_text, m_exchanges.empty() ? CSymbolTableMgr().GetSearchOrder() : m_exchanges, m_limit);
    else if (auto number = symbols->FindTradeId(AnyExchange, m_text.Mid(1)); number != market::NoSymbol)
        found = { number };
    std::vector<CString> ids;
    for (auto number : found)
        ids.emplace_back(symbols->At(number).id);
    return ids;
}

CString GetSymbolDisplayName(const CString& symbol)
{
    CString name;
    if (auto* hub = GetSymbolHub())
        hub->LookUpSymbolGetString(market::FieldName, symbol, name);
    return name;
}

bool MatchesSymbol(const CString& symbol, const CString& text)
{
    auto [code, exchange] = CSymbolTableMgr::GetSymbolAndExchID(text);
    auto [ownCode, ownExchange] = CSymbolTableMgr::GetSymbolAndExchID(symbol);
    // Both sides lose the dot: "2330.TW" is looked for as "2330TW" in code, exchange and name
    // joined together.
    return Finds(code + exchange, ownCode + ownExchange + GetSymbolDisplayName(symbol));
}

BOOL SortSymbolIDs(const CStringArray& ids, CStringArray& sorted)
{
    std::vector<std::pair<CString, CString>> byCode;
    for (auto& id : ids)
        byCode.emplace_back(CSymbolTableMgr::GetSymbolAndExchID(id).first, id);
    // Codes are compared as text, so "10" comes before "9". Equal codes of different exchanges
    // keep the order they came in.
    std::ranges::stable_sort(byCode, [](auto& a, auto& b) { return a.first.CompareNoCase(b.first) < 0; });
    for (auto& [code, id] : byCode)
        sorted.Add(id);
    return !ids.IsEmpty();
}

std::vector<CString> FindRecentSymbols(const CString& text, const CString& allowedExchanges)
{
    std::vector<CString> symbols;
    auto* manager = Services().GetRecentSymbolMgr();
    auto* recent = manager ? manager->GetList() : nullptr;
    // Without a manager or a list the loop doesn't start, and the result is empty.
    for (int i = 0; recent && i < recent->GetCount(); ++i) {
        auto& symbol = recent->GetAt(i);
        auto exchange = CSymbolTableMgr::GetSymbolAndExchID(symbol).second;
        if (!symbol.IsEmpty() && IsExchangeAllowed(exchange, allowedExchanges)
            && (text.IsEmpty() || MatchesSymbol(symbol, text)))
            symbols.push_back(symbol);
    }
    return SortByCode(symbols);
}
