#include "app/SystemRefresh.h"

#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "services/LoginSetting.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"

namespace {

constexpr UINT NothingDoneText = 37130;
constexpr int ExchangeBits = 0xFFFF;
constexpr int Settings = RefreshNewsCategories | RefreshExchanges | RefreshConfiguration;
constexpr const char* FirstGroupKinds = "5,10";

bool RefreshSymbolsOf(int exchange, bool isWhole)
{
    CUIntArray wanted, done;
    wanted.Add(static_cast<UINT>(exchange));
    RwRefreshSymbol(wanted, done, isWhole, isWhole);
    return !done.IsEmpty() && done[0] == wanted[0];
}

bool RefreshOne(int item)
{
    if (item & RefreshSymbols)
        return RefreshSymbolsOf(item & ExchangeBits, false);
    int done = 0;
    if (item == RefreshClassification)
        RwRefreshGroup(item, &done, FALSE, "");
    else
        RwRefreshSetting(item, &done, FALSE);
    return done == item;
}

}

CString GetRefreshItemName(int item)
{
    constexpr std::pair<int, UINT> Names[] = {
        { RefreshNewsCategories, 37127 },
        { RefreshExchanges, 37098 },
        { RefreshConfiguration, 37128 },
        { RefreshClassification, 37124 },
    };
    for (auto [known, name] : Names) {
        if (item == known)
            return GetString(name);
    }
    auto exchanges = RwGetExch();
    auto exchange = std::ranges::find(exchanges, item & ExchangeBits, &RwExch::id);
    return exchange != exchanges.end() ? CString(exchange->name) : CString(FormatText("%d", item & ExchangeBits));
}

CRefreshJob::CRefreshJob()
    : m_server(GetMgrRw()->GetDbServer())
    , m_key(GetLoginSetting()->RwKey())
{
}

bool CRefreshJob::Run()
{
    RwRefreshBegin(m_server, m_key, "");
    bool isWhole = RunSteps();
    RwRefreshEnd();
    return isWhole;
}

void CRefreshJob::Abort()
{
    RwRefreshAbort();
}

bool CSysUpdateRefresher::RunSteps()
{
    for (int step : { RefreshExchanges, RefreshConfiguration, RefreshNewsCategories })
        Report(step);
    int done = 0;
    RwRefreshSetting(Settings, &done, TRUE);
    for (auto& exchange : RwGetExch()) {
        if (IsAborted())
            return false;
        Report(RefreshSymbols | exchange.id);
        RefreshSymbolsOf(exchange.id, true);
    }
    if (IsAborted())
        return false;
    Report(RefreshClassification);
    RwRefreshGroup(RefreshClassification, &done, TRUE, FirstGroupKinds);
    return true;
}

CChosenRefresher::CChosenRefresher(std::vector<int> items)
    : m_items(std::move(items))
{
}

bool CChosenRefresher::RunSteps()
{
    for (int item : m_items) {
        if (!IsAborted() && RefreshOne(item))
            m_done.push_back(item);
    }
    return m_done == m_items;
}

CString CChosenRefresher::BuildResultText() const
{
    CString text;
    for (int item : m_done)
        text += GetRefreshItemName(item) + "\r\n";
    return text.IsEmpty() ? GetString(NothingDoneText) : text;
}
