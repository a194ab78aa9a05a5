/*
 * Ties the alerts whose threshold the user sets to the user's conditions, and tells the market,
 * name, color, title and clock of an alert. One constant table pairs market and kind with an alert
 * ID: NormalizeAlertIDs reads it from the condition to the ID, FindThresholdAlert from the ID
 * back. The filter for trades and the shown text both find their condition through FindCondition,
 * so the numbers a user reads are those that were compared.
 */
#include "services/signal/SignalConditions.h"

#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/quotes/DataService.h"
#include "libs/quotes/RwProxy.h"
#include "util/ColorSet.h"

#include <algorithm>
#include <memory>

using enum market::ExchangeId;

namespace {

// Matched against the `kind` of the condition records, so the numbers must stay those that the
// records hold.
enum Kind { Volume = 0, ShareOfLastDay = 1 };

struct ThresholdAlert {
    int market, kind;
    const char* id;
};
// Both searches take the first match, so a pair of market and kind, like an ID, belongs here once.
// A new market also needs its place in the loop of NormalizeAlertIDs.
constexpr ThresholdAlert ThresholdAlerts[] = {
    { ExchangeTaiwan, Volume, "AL000134.TW" },
    { ExchangeTaiwan, ShareOfLastDay, "AL000135.TW" },
    { ExchangeHongKong, Volume, "AL000057.HK" },
    { ExchangeHongKong, ShareOfLastDay, "AL000058.HK" },
    { ExchangeShanghai, Volume, "AL000064.SH" },
    { ExchangeShanghai, ShareOfLastDay, "AL000065.SH" },
};

const ThresholdAlert* FindThresholdAlert(const CString& id)
{
    auto* found = std::ranges::find_if(ThresholdAlerts, [&](auto& alert) { return id == alert.id; });
    return found == std::end(ThresholdAlerts) ? nullptr : found;
}

// Skips conditions without numbers, so a caller may read params[0] of the result. The pointer
// leads into `conditions` and ends with the next change of that vector.
const CFieldParamRecord* FindCondition(const SignalConditions& conditions, const ThresholdAlert& alert)
{
    auto found = std::ranges::find_if(conditions, [&](auto& condition) {
        return condition.enabled && condition.market == alert.market && condition.kind == alert.kind
            && !condition.params.empty();
    });
    return found == conditions.end() ? nullptr : &*found;
}

}

bool IsThresholdAlert(const CString& alertId)
{
    return FindThresholdAlert(alertId) != nullptr;
}

void NormalizeAlertIDs(SignalConditions& conditions, std::vector<CString>& alertIds)
{
    // IDs of an earlier call go first, else calling again would list them twice.
    std::erase_if(alertIds, IsThresholdAlert);
    for (auto market : { ExchangeTaiwan, ExchangeHongKong, ExchangeShanghai }) {
        for (auto& condition : conditions) {
            if (condition.market != market || !condition.enabled)
                continue;
            auto* alert = std::ranges::find_if(
                ThresholdAlerts, [&](auto& alert) { return alert.market == market && alert.kind == condition.kind; });
            auto isKnown = alert != std::end(ThresholdAlerts);
            // Read before the push, the size is the position the ID is about to get: after two
            // other IDs the first condition gets 2, the next 3.
            condition.alertIndex = isKnown ? static_cast<int>(alertIds.size()) : -1;
            if (isKnown)
                alertIds.push_back(alert->id);
        }
    }
}

bool PassesThreshold(const SignalConditions& conditions, const CSignalItem& item)
{
    constexpr double HundredPercent = 100;
    constexpr int TenThousandShares = 10'000; // the unit in Hong Kong
    auto* alert = FindThresholdAlert(item.alertId);
    if (!alert)
        return true;
    auto* condition = FindCondition(conditions, *alert);
    double threshold = condition ? condition->params[0] : 0;
    // With 5 percent and 20,000 of the day before, 1,000 does not pass and 1,001 does.
    if (alert->kind == ShareOfLastDay)
        return item.volume > item.lastVolume * threshold / HundredPercent;
    // A Hong Kong threshold of 3 asks for more than 30,000.
    return item.volume > threshold * (alert->market == ExchangeHongKong ? TenThousandShares : 1);
}

void SubstituteParams(const SignalConditions& conditions, const CString& alertId, CString& text)
{
    auto* alert = FindThresholdAlert(alertId);
    auto* condition = alert ? FindCondition(conditions, *alert) : nullptr;
    // Counts down, because %1 is also the beginning of %10: replaced first, it would leave a stray
    // 0 behind its number. Without a condition the text stays as it is.
    for (std::size_t i = condition ? condition->params.size() : 0; i > 0; --i) {
        CString placeholder, number;
        placeholder.Format("%%%d", static_cast<int>(i));
        number.Format("%d", condition->params[i - 1]);
        text.Replace(placeholder, number);
    }
}

int GetAlertMarket(const CString& alertId)
{
    auto suffix = alertId.Right(3);
    return suffix == ".TW" ? ExchangeTaiwan
        : suffix == ".HK"  ? ExchangeHongKong
        : suffix == ".SH"  ? ExchangeShanghai
        : suffix == ".SZ"  ? ExchangeShenzhen
                           : 0;
}

CString GetAlertMarketName(int market)
{
    constexpr UINT TaiwanText = 47337, HongKongText = 47338, ChinaText = 47339;
    CString name;
    if (auto text = market == ExchangeTaiwan                           ? TaiwanText
            : market == ExchangeHongKong                               ? HongKongText
            : market == ExchangeShanghai || market == ExchangeShenzhen ? ChinaText
                                                                       : 0)
        name.LoadString(text);
    return name;
}

CString GetAlertName(const CString& alertId)
{
    RwSymbolInfo alert {};
    return RwGetSymbolInfo(alertId, &alert) ? alert.name : "";
}

int GetAlertColor(const CString& alertId)
{
    constexpr int Up = 0, Down = 1;
    auto records = RwGetBaseAttrs(alertId);
    auto direction = records.empty() ? -1 : records[0].dir;
    return direction == Up ? ColorUp : direction == Down ? ColorDown : ColorValue;
}

CString GetAlertTitle(const SignalConditions& conditions, const CString& alertId, const CString& alertName)
{
    auto title = alertName;
    SubstituteParams(conditions, alertId, title);
    auto market = GetAlertMarketName(GetAlertMarket(alertId));
    return market.IsEmpty() ? title : title + "(" + market + ")";
}

SignalClock GetSignalClock(const CString& alertId)
{
    auto& market = DataService::Get().Market();
    auto alert = market.Symbols()->Find(alertId.GetString());
    if (alert == market::NoSymbol)
        return {};
    // Read once, so that date and seconds belong to the same moment even around midnight.
    auto now = market.NowOf(alert);
    return { static_cast<std::uint32_t>(market.TradingDate(alert, now)), market::SecondsOf(now) };
}
