#include "ui/SymbolSearch.h"

#include "libs/login/QOSProxy.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/quotes/RwProxy.h"
#include "libs/symbols/SymbolSearch.h"
#include "libs/symbols/SymbolTable.h"
#include "services/StockMgr.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/TextLists.h"
#include "util/ThreadPool.h"

namespace {

void DeleteResult(LPARAM result)
{
    delete reinterpret_cast<CSearchResultParam*>(result);
}

void RunTask(int, void* context)
{
    std::unique_ptr<CSymbolSearchTask>(static_cast<CSymbolSearchTask*>(context))->Run();
}

void Append(std::vector<CString>& symbols, RwSymbolInfo* found, int count)
{
    std::unique_ptr<RwSymbolInfo[]> owner(found);
    for (int i = 0; i < count; ++i)
        symbols.emplace_back(found[i].id);
}

std::vector<CString> SortByCode(const std::vector<CString>& symbols)
{
    CStringArray ids, sorted;
    for (auto& symbol : symbols)
        ids.Add(symbol);
    SortSymbolIDs(ids, sorted);
    return { sorted.begin(), sorted.end() };
}

std::vector<CString> FindByExchangeCode(const CString& code)
{
    constexpr int AnyExchange = -1;
    std::vector<CString> symbols;
    RwSymbolInfo* found = nullptr;
    int count = 0;
    if (!code.IsEmpty() && RwEX2WVID2(AnyExchange, code, &found, &count))
        Append(symbols, found, count);
    return symbols;
}

}

bool IsExchangeAllowed(const CString& exchange, const CString& allowed)
{
    return exchange.IsEmpty() || allowed.IsEmpty()
        || ("," + allowed + ",").MakeUpper().Find("," + CString(exchange).MakeUpper() + ",") >= 0;
}

CSymbolSearchTask::CSymbolSearchTask(HWND target, const CString& text, int limit)
    : m_target(target)
    , m_text(text)
    , m_limit(limit)
{
}

bool CSymbolSearchTask::Queue() const
{
    auto* pool = Services().GetThreadPool();
    auto copy = std::make_unique<CSymbolSearchTask>(*this);
    Task task { 0, RunTask, copy.get() };
    if (!pool || !pool->AddTask(&task))
        return false;
    copy.release();
    return true;
}

void CSymbolSearchTask::Run() const
{
    auto* result = new CSearchResultParam { m_text, Find() };
    PostMessageOwned(m_target, WM_SYMBOLSEARCH_RESULT, 0, reinterpret_cast<LPARAM>(result), DeleteResult);
}

std::vector<CString> CSymbolSearchTask::Find() const
{
    if (m_text.Left(1) == ".")
        return SortByCode(FindByExchangeCode(m_text.Mid(1)));
    auto [code, exchange] = CSymbolTableMgr::GetSymbolAndExchID(m_text);
    std::vector<CString> symbols;
    if (code.IsEmpty() || !IsExchangeAllowed(exchange, m_filter))
        return symbols;
    RwSymbolInfo* found = nullptr;
    int count = 0;
    if (!exchange.IsEmpty() && RwGetSymbolInfos(code + "." + exchange, &found, &count))
        Append(symbols, found, count);
    if (!symbols.empty())
        return symbols;
    // Codes that only contain the text may fill the answer before its own exchange has its turn.
    symbols = FindWholeCode(code);
    auto others = FindInExchanges(code);
    for (auto& other : m_exchanges.empty() ? SortByCode(others) : others) {
        if (std::ranges::find(symbols, other) == symbols.end())
            symbols.push_back(other);
    }
    return symbols;
}

std::vector<CString> CSymbolSearchTask::FindWholeCode(const CString& code) const
{
    CSymbolTableMgr table;
    std::vector<CString> symbols;
    for (int exchange : m_exchanges) {
        RwSymbolInfo found {};
        auto whole = exchange == market::ExchangeHongKong ? FillHongKongCode(code) : code;
        if (RwGetSymbolInfo(whole + "." + table.FindExchID(exchange), &found))
            symbols.emplace_back(found.id);
    }
    return symbols;
}

std::vector<CString> CSymbolSearchTask::FindInExchanges(const CString& code) const
{
    std::vector<CString> symbols;
    auto findIn = [&](const std::string& exchange) {
        RwSymbolInfo* found = nullptr;
        int count = 0, rest = m_limit - static_cast<int>(symbols.size());
        if (rest > 0 && RwFindSymbol2(code, exchange.c_str(), &found, &count, nullptr, rest))
            Append(symbols, found, count);
    };
    if (m_exchanges.empty())
        findIn({});
    for (int exchange : m_exchanges)
        findIn(std::to_string(exchange));
    return symbols;
}

CString GetSymbolDisplayName(const CString& symbol)
{
    CString name;
    if (auto* hub = GetStockMgr())
        hub->LookUpSymbolGetString(market::FieldName, symbol, name);
    return name;
}

bool MatchesSymbol(const CString& symbol, const CString& text)
{
    auto [code, exchange] = CSymbolTableMgr::GetSymbolAndExchID(text);
    auto key = (code + exchange).MakeUpper();
    auto [ownCode, ownExchange] = CSymbolTableMgr::GetSymbolAndExchID(symbol);
    return (ownCode + ownExchange + GetSymbolDisplayName(symbol)).MakeUpper().Find(key) >= 0;
}

BOOL SortSymbolIDs(const CStringArray& ids, CStringArray& sorted)
{
    std::vector<std::pair<CString, CString>> byCode;
    for (auto& id : ids)
        byCode.emplace_back(CSymbolTableMgr::GetSymbolAndExchID(id).first, id);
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
    for (int i = 0; recent && i < recent->GetCount(); ++i) {
        auto& symbol = recent->GetAt(i);
        auto exchange = CSymbolTableMgr::GetSymbolAndExchID(symbol).second;
        if (!symbol.IsEmpty() && IsExchangeAllowed(exchange, allowedExchanges)
            && (text.IsEmpty() || MatchesSymbol(symbol, text)))
            symbols.push_back(symbol);
    }
    return SortByCode(symbols);
}
