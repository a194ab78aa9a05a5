/*
 * Answers lookups in a trade service's configuration and copies what it finds, such as names,
 * flags and decimals, into an order. The lookups in its lists share one linear search, which gives
 * null for no match, and each caller picks its own fallback, often the bare code.
 * GetActReportConfig keeps one object per service id under a lock, and FillForeignMarket goes
 * through it to fill an overseas order from the active service.
 */
#include "libs/orders/ActReportConfig.h"

#include "libs/broker/GxProxy2.h"
#include "libs/orders/DealMgr.h"

#include <mutex>

namespace {

constexpr int ContractDecimals = 4;

// The pointer leads into the vector itself, so it holds only while that vector stays unchanged. Of
// several records with the same value the first one wins.
template <class Record, class Value, class Member>
const Record* Find(const std::vector<Record>& records, const Value& value, Member member)
{
    auto found = std::ranges::find_if(records, [&](auto& record) { return record.*member == value; });
    return found == records.end() ? nullptr : &*found;
}

// None for a symbol without suffix.
std::optional<CString> MarketCodeOf(const COrder& order)
{
    // The last dot counts: "A.B.US" gives "US". A symbol that ends in a dot gives an empty code,
    // which is still a value and not none.
    auto dot = order.symbol.ReverseFind('.');
    if (dot < 0)
        return {};
    // A market code the order already has wins over the suffix. The suffix only decides whether
    // there is a code at all: without a dot even a set marketCode is ignored.
    return order.marketCode.IsEmpty() ? order.symbol.Mid(dot + 1) : order.marketCode;
}

}

int IActReportConfig::GetViewSettingValue(int id, int kind) const
{
    auto* view = m_config->FindViewSetting(id);
    if (!view)
        return -1;
    return kind == ViewKind ? view->kind : kind == ViewMonths ? view->months : kind == ViewHeight ? view->height : -1;
}

CString IActReportConfig::GetViewSettingText(int id, int kind) const
{
    auto* view = m_config->FindViewSetting(id);
    // An unknown kind must stop here, or it would come out below as the text "-1".
    if (!view || kind < ViewKind || kind > ViewParam)
        return {};
    if (kind == ViewText || kind == ViewParam)
        return kind == ViewText ? view->text : view->param;
    return FormatText("%d", GetViewSettingValue(id, kind));
}

BOOL IActReportConfig::GetExtraConfigValue(int action, CString& value) const
{
    // The action is the index, so these names must keep the order of the Action enum.
    constexpr const char* names[]
        = { "LoginDB", "LoginConfirm", "TradeBar", "QueryOrder", "MatchOrder", "Logout", "WVUSDownload" };
    auto found = m_config->texts.find(action >= 0 && action < std::ssize(names) ? names[action] : "");
    if (found == m_config->texts.end())
        return FALSE;
    // Reached only for a text that exists; on FALSE the caller's value stays as it was.
    value = found->second;
    return TRUE;
}

int IActReportConfig::GetPwdSetting(int& shortest, int& longest) const
{
    shortest = m_config->minPasswordLength;
    longest = m_config->maxPasswordLength;
    return 1;
}

int IActReportConfig::GetActReportInfoShow(int code) const
{
    auto* kind = Find(m_config->reportKinds, code, &GXP_REPORTKIND::code);
    // A code that the configuration doesn't list counts as shown.
    return !kind || kind->isShown;
}

BOOL IActReportConfig::ApplyActReportInfo(COrder* order) const
{
    // Without any report kinds the order stays untouched. With a list that lacks its code the
    // fields are overwritten all the same: code 7 gets the name "07", no flags and an empty
    // template, and the result is FALSE.
    if (!order || m_config->reportKinds.empty())
        return FALSE;
    auto* kind = Find(m_config->reportKinds, order->reportCode, &GXP_REPORTKIND::code);
    order->m_dwOFT = kind ? kind->flags : 0;
    order->reportName = kind ? kind->name : CString(FormatText("%02d", order->reportCode));
    order->actionTemplate = kind ? kind->actionTemplate : CString();
    return kind != nullptr;
}

bool IActReportConfig::FillMarketInfo(COrder* order, bool setsTradeType) const
{
    auto code = MarketCodeOf(*order);
    // A symbol with a suffix is matched by market code, one without by the order's kind of deal.
    auto* market = code ? Find(m_config->markets, *code, &GXP_MARKET::code)
                        : Find(m_config->markets, order->market, &GXP_MARKET::deal);
    if (!market) {
        // An unknown market shows its code, or keeps the text it had when there is no code. The -1
        // leaves a mark that the price decimals are unknown, while qtyDecimals isn't touched.
        order->marketText = code.value_or(order->marketText);
        order->priceDecimals = -1;
        return false;
    }
    order->marketText = market->name;
    order->priceDecimals = market->priceDecimals;
    order->qtyDecimals = market->qtyDecimals;
    // Without a suffix the name and the decimals are all that is filled in; market code, currency
    // and trade type stay as they are.
    if (!code)
        return true;
    // For futures and options the fixed four decimals replace what was just taken from the market.
    if (market->deal == GX_DEAL_FUTURES || market->deal == GX_DEAL_OPTION)
        order->priceDecimals = ContractDecimals;
    order->marketCode = *code;
    // A currency that the order brought along is kept.
    if (order->currencyCode.IsEmpty())
        order->currencyCode = market->currency;
    if (setsTradeType)
        order->tradeType = market->tradeType;
    return true;
}

bool IActReportConfig::FillExchangeName(COrder* order) const
{
    auto code = MarketCodeOf(*order);
    if (!code)
        return false;
    auto* exchange = Find(m_config->exchanges, *code, &GXP_NAMEDCODE::code);
    // An unlisted exchange still gets its code as text, though the result is false.
    order->marketText = exchange ? exchange->name : *code;
    return exchange != nullptr;
}

bool IActReportConfig::FillCurrencyName(COrder* order) const
{
    if (order)
        order->currency = GetCurrencyName(order->currencyCode);
    return order != nullptr;
}

CString IActReportConfig::GetCurrencyName(const CString& code) const
{
    auto* currency = Find(m_config->currencies, code, &GXP_NAMEDCODE::code);
    return currency ? currency->name : code;
}

bool IActReportConfig::LookupSource(const CString& key, CString& text) const
{
    auto* source = Find(m_config->sources, key, &GXP_NAMEDCODE::code);
    // The text is written only on a match, so a caller can preset a fallback.
    if (source)
        text = source->name;
    return source != nullptr;
}

CActReportConfig* GetActReportConfig(const char* tsid)
{
    static std::mutex lock;
    // Callers keep pointers to these values. A map doesn't move its elements when others are
    // added, and none is erased here.
    static std::map<CString, CActReportConfig> configs;
    if (!tsid || !*tsid)
        return nullptr;
    // Held over both the search and the insertion, so that two threads can't each create an entry
    // for the same id.
    std::lock_guard guard(lock);
    if (auto found = configs.find(tsid); found != configs.end())
        return &found->second;
    CComPtr<ITSObject> service;
    // A failure isn't stored, so a later call with the same id tries again.
    if (!GxPGetTSObject(tsid, &service))
        return nullptr;
    return &configs.emplace(tsid, service->GetConfig()).first->second;
}

void FillForeignMarket(COrder& order)
{
    // The config is null while there is no active service; the order then stays as it is.
    if (auto* config = GetActReportConfig(DealMgr()->GetActServiceTSID()); config && order.market == GX_DEAL_OVERSEAS)
        config->FillMarketInfo(&order, true);
}
