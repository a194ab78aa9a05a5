#include "ui/SymbolSearch.h"

#include "libs/QOSProxy/QOSProxy.h"
#include "libs/RwProxy/RwProxy.h"
#include "libs/qoSymbol/SymbolTable.h"
#include "services/StockMgr.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/TextLists.h"
#include "util/ThreadPool.h"

namespace {

constexpr int NameField = 2;

struct Job {
    HWND window;
    SymbolSearchRequest request;
};

void DeleteResult(LPARAM result) { delete reinterpret_cast<CSearchResultParam*>(result); }

void RunJob(int, void* context)
{
    std::unique_ptr<Job> job(static_cast<Job*>(context));
    auto* result = new CSearchResultParam { job->request.text, FindSymbols(job->request) };
    if (!PostMessageOwned(job->window, WM_SYMBOLSEARCH_RESULT, 0, reinterpret_cast<LPARAM>(result), DeleteResult))
        delete result;
}

void Append(std::vector<CString>& symbols, RwSymbolInfo* found, int count)
{
    std::unique_ptr<RwSymbolInfo[]> owner(found);
    for (int i = 0; i < count; ++i)
        symbols.emplace_back(found[i].id);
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
    return exchange.IsEmpty() || allowed.IsEmpty() || ("," + allowed + ",").MakeUpper().Find("," + CString(exchange).MakeUpper() + ",") >= 0;
}

std::vector<CString> FindSymbols(const SymbolSearchRequest& request)
{
    if (request.text.Left(1) == ".")
        return FindByExchangeCode(request.text.Mid(1));
    auto [code, exchange] = CSymbolTableMgr::GetSymbolAndExchID(request.text);
    std::vector<CString> symbols;
    if (code.IsEmpty() || !IsExchangeAllowed(exchange, request.allowedExchanges))
        return symbols;
    RwSymbolInfo* found = nullptr;
    int count = 0;
    if (!exchange.IsEmpty() && RwGetSymbolInfos(request.text, &found, &count))
        Append(symbols, found, count);
    if (!symbols.empty())
        return symbols;
    auto exchanges = request.exchanges;
    if (exchanges.empty())
        exchanges.push_back(0);
    for (int id : exchanges) {
        int rest = request.limit - static_cast<int>(symbols.size());
        if (rest <= 0)
            break;
        found = nullptr;
        count = 0;
        auto suffix = id ? FormatText("%d", id) : std::string();
        if (RwFindSymbol2(code, suffix.c_str(), &found, &count, 0, nullptr, rest))
            Append(symbols, found, count);
    }
    return symbols;
}

bool StartSymbolSearch(HWND window, SymbolSearchRequest request)
{
    auto* pool = Services().GetThreadPool();
    auto job = std::make_unique<Job>(window, std::move(request));
    Task task { 0, RunJob, job.get() };
    if (!pool || !pool->AddTask(&task))
        return false;
    job.release();
    return true;
}

CString GetSymbolDisplayName(const CString& symbol)
{
    CString name;
    if (auto* hub = GetStockMgr())
        hub->LookUpSymbolGetString(NameField, symbol, name);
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
    CStringArray symbols, sorted;
    auto* manager = Services().GetRecentSymbolMgr();
    auto* recent = manager ? manager->GetList() : nullptr;
    for (int i = 0; recent && i < recent->GetCount(); ++i) {
        auto& symbol = recent->GetAt(i);
        auto exchange = CSymbolTableMgr::GetSymbolAndExchID(symbol).second;
        if (!symbol.IsEmpty() && IsExchangeAllowed(exchange, allowedExchanges) && (text.IsEmpty() || MatchesSymbol(symbol, text)))
            symbols.Add(symbol);
    }
    SortSymbolIDs(symbols, sorted);
    return { sorted.begin(), sorted.end() };
}
