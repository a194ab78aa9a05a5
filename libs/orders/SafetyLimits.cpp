/*
 * Tests an order against the user's own limits and reports the first one it breaks, or lists
 * warnings that bar nothing. The facts come first: OrderFacts::FromQuote takes prices from the
 * quote, StockStanding::Ask gets the standing of stocks from the broker, and NeedsStanding tells
 * whether an order calls for it. CheckSafetyLimits then goes from quantity and kind to price, and
 * FindWarnings reads the standing. A missing price or standing that an active limit needs counts
 * as a refusal, not as a pass. SplitQuantity and GetMostUnits deal with orders that leave in
 * pieces.
 */
#include "libs/orders/SafetyLimits.h"

#include "libs/broker/gxlists.h"
#include "libs/files/XmlDoc.h"
#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradingHours.h"
#include "libs/symbols/SymbolTable.h"
#include "platform/base/clock.h"
#include "platform/text/number.h"

namespace text = trade_text;
using Safe = CTradeSafeSetting;
using text::Text;

namespace {

// StockMaxAmount counts in these: 50 stands for 500,000, and an order of exactly that passes.
constexpr double AmountUnit = 10'000;
constexpr double Slack = 1e-6; // of sums with decimal prices

bool IsStock(const COrder& order)
{
    return AccountKindOf(order.market) == GX_ACCOUNT_STOCK;
}

bool IsAtMarket(const COrder& order)
{
    return order.priceType == GX_PT_MARKET || order.priceType == GX_PT_RANGEMARKET;
}

bool IsOnMargin(const COrder& order)
{
    return order.orderType == GX_OT_MARGIN || order.orderType == GX_OT_AGENTMARGIN
        || order.orderType == GX_OT_OWNMARGIN;
}

bool Bars(const Safe& limits, int flag, int kind)
{
    // A kind is barred only if both its group in StockFlags and its own bit in StockOptionFlags
    // are set; the bit alone does nothing.
    return (limits.StockFlags & flag) && (limits.StockOptionFlags & kind);
}

Verdict CheckPriceKind(const COrder& order, const OrderFacts& facts, const Safe& limits)
{
    auto isAt = [&](GX_PT type, std::optional<double> limit) {
        // A typed price equal to the limit counts like the price type itself. An absent limit
        // equals no price, so it bars nothing here.
        return order.priceType == type || (order.HasLimitPrice() && limit == order.price);
    };
    // A stock may have no limits, but without its quote nobody knows.
    if ((limits.StockFlags & Safe::BarPriceKinds) && order.HasLimitPrice() && !facts.reference)
        return Text(text::SafeUnknown);
    if (Bars(limits, Safe::BarPriceKinds, Safe::KindLimitUp) && isAt(GX_PT_LIMITUP, facts.upperLimit))
        return Text(text::SafeKind, Text(text::LimitUp));
    if (Bars(limits, Safe::BarPriceKinds, Safe::KindLimitDown) && isAt(GX_PT_LIMITDOWN, facts.lowerLimit))
        return Text(text::SafeKind, Text(text::LimitDown));
    if ((limits.StockFlags & Safe::BarStockMarket) && IsAtMarket(order))
        return Text(text::SafeKind, Text(text::Market));
    return Verdict::Valid();
}

Verdict CheckBand(const COrder& order, const OrderFacts& facts, const Safe& limits)
{
    if (!(limits.StockFlags & (order.IsBuy() ? Safe::LimitBuyPrice : Safe::LimitSellPrice)))
        return Verdict::Valid();
    if (!facts.price || !facts.reference)
        return Text(text::SafeUnknown);
    // Signed, so that only the unfavourable direction counts: against a reference of 100, buying
    // at 103 and selling at 97 are both 3 percent off, while a cheap purchase or a dear sale
    // passes.
    auto risePercent = (*facts.price / *facts.reference - 1) * 100;
    if (order.IsBuy() && risePercent > limits.BuyPriceLimitPct + Slack)
        return Text(text::SafeBuyBand, limits.BuyPriceLimitPct);
    if (!order.IsBuy() && -risePercent > limits.SellPriceLimitPct + Slack)
        return Text(text::SafeSellBand, limits.SellPriceLimitPct);
    return Verdict::Valid();
}

Verdict CheckAmount(const COrder& order, const OrderFacts& facts, const Safe& limits)
{
    if (!(limits.StockFlags & Safe::LimitAmount))
        return Verdict::Valid();
    if (!facts.price)
        return Text(text::SafeUnknown);
    // A sale at any price brings about the reference price, not the lowest.
    auto price = IsAtMarket(order) ? std::max(*facts.price, facts.reference.value_or(0)) : *facts.price;
    if (price * order.GetQty() > limits.StockMaxAmount * AmountUnit + Slack)
        return Text(text::SafeAmount, limits.StockMaxAmount);
    return Verdict::Valid();
}

Verdict CheckStock(const COrder& order, const OrderFacts& facts, const Safe& limits)
{
    // The lot is that of the board even for other trade types, so an odd-lot order is measured by
    // its shares against whole lots.
    auto lot = COrderUtil::GetVolUnit(order.market, GX_TT_BOARD, order.symbol);
    if ((limits.StockFlags & Safe::LimitLots) && order.GetQty() > static_cast<double>(limits.StockMaxLots) * lot)
        return Text(text::SafeLots, limits.StockMaxLots);
    if ((Bars(limits, Safe::BarCreditKinds, Safe::KindMargin) && IsOnMargin(order))
        || (Bars(limits, Safe::BarCreditKinds, Safe::KindShort) && IsShortSale(order)))
        return Text(text::SafeKind, order.FormatOTString());
    // A stock keeps its code when it goes to another board.
    auto codeOf = [](auto& symbol) { return CSymbolTableMgr::GetSymbolAndExchID(symbol).first; };
    auto isIt = [&](auto& symbol) { return codeOf(symbol) == codeOf(order.symbol); };
    if ((limits.StockFlags & Safe::UseNoTradeList) && std::ranges::any_of(limits.GetArNoProd(), isIt))
        return Text(text::SafeNoTrade);
    // An empty list bars every stock while this flag is set, as none_of is true of nothing.
    if ((limits.StockFlags & Safe::UseOnlyTradeList) && std::ranges::none_of(limits.GetArUseProd(), isIt))
        return Text(text::SafeOnlyTrade);
    // What follows needs the broker's answer, so the checks that do without it come first.
    if (order.market != GX_DEAL_STOCK || !(limits.StockFlags & Safe::BarDayTradeKinds))
        return Verdict::Valid();
    if (!facts.standing)
        return Text(text::SafeUnknown);
    // A day trade on credit takes both a margin purchase and a short sale, so one stop is enough
    // to rule it out.
    if ((limits.StockOptionFlags & Safe::KindNoCreditDayTrade)
        && (facts.standing->isMarginStopped || facts.standing->isShortStopped))
        return Text(text::SafeNoCreditDayTrade);
    if ((limits.StockOptionFlags & Safe::KindNoCashDayTrade) && !facts.standing->mayDayTrade)
        return Text(text::SafeNoCashDayTrade);
    return Verdict::Valid();
}

// 0: it leaves as one.
int GetPieceUnits(const COrder& order, const CTradePriceSetting& setting)
{
    // Odd lots and whole units have separate settings. A piece is no larger than one order may be.
    int units = order.GetVolUnitType() ? (setting.GetSplitOdd() ? setting.GetSplitOddVol() : 0)
                                       : (setting.GetSplit() ? setting.GetSplitVol() : 0);
    // "All or nothing" would not hold for the whole.
    bool isWhole = order.market == GX_DEAL_OVERSEAS || order.timeInForce == GX_COND_FOK;
    return isWhole ? 0 : std::min(units, order.GetMaxVol());
}

}

std::optional<StockStanding> StockStanding::Read(const CString& infoXml)
{
    XmlDocument document;
    document.LoadText(infoXml);
    auto row = document.SelectNode("/Info/Data/Row");
    if (!row)
        return {};
    auto number = [&](const char* name) {
        // A field that holds no number counts as 0, so it looks like a used-up quota, not an
        // unknown one.
        return COrderUtil::Double2Long(ReadNumber(CXmlUtil::GetValue(row, name)).value_or(0));
    };
    auto isSet = [&](const char* name) { return CXmlUtil::GetValue(row, name) == "Y"; };
    bool hasNoCredit = isSet("Credit");
    // The values go in by position, so their order here must stay that of the fields. The Credit
    // mark sets both stops at once, whatever Stop1 and Stop2 say.
    return StockStanding { number("Qty1"), number("Qty2"), number("Marge1"), number("Marge2"),
        hasNoCredit || isSet("Stop1"), hasNoCredit || isSet("Stop2"), isSet("MarkShortSell"), isSet("DayTrade"),
        isSet("Disposal"), isSet("SingleLimit"), isSet("MultiLimit") };
}

CComPtr<ITSRequest> StockStanding::MakeRequest(ITSObject& service, const CString& symbol)
{
    CComPtr<ITSRequest> request;
    GxPRequest_Quota(&service, &request, CodeOf(symbol));
    return request;
}

std::map<CString, StockStanding> StockStanding::Ask(ITSObject& service, const std::vector<COrder>& orders, int seconds)
{
    std::map<CString, CComPtr<ITSRequest>> requests;
    for (auto& order : orders) {
        auto account = service.FindAccount(order.account, GX_ACCOUNT_STOCK);
        // Orders of the same symbol share one request. The entry stays null if the request could
        // not be made or sent, and the second loop passes over it.
        auto [place, isNew] = requests.try_emplace(order.symbol);
        if (!isNew || !account)
            continue;
        auto request = MakeRequest(service, order.symbol);
        if (request && request->SetAccountInfo(*account) >= 0 && request->Call() >= 0)
            place->second = request;
    }
    std::map<CString, StockStanding> standings;
    // The requests are on their way by now, so they share one deadline and the total wait is about
    // that of the slowest answer, not the sum.
    auto end = GetSteadyTime() + seconds * 1'000'000LL;
    for (auto& [symbol, request] : requests) {
        // Rounded up to whole seconds: 200,000 microseconds left give 1, and a deadline that has
        // passed gives 0.
        auto secondsLeft = static_cast<int>(std::max<std::int64_t>(0, (end - GetSteadyTime() + 999'999) / 1'000'000));
        CComPtr<ITSResult> result;
        if (request && !request->Wait(secondsLeft))
            request->Cancel();
        if (!request || !request->GetResult(&result))
            continue;
        if (auto standing = Read(result->GetInfoXML()))
            standings.emplace(symbol, *standing);
    }
    return standings;
}

OrderFacts OrderFacts::FromQuote(const COrder& order)
{
    PooledKey key(order.symbol);
    OrderFacts facts { .price = COrderUtil::GetTypePrice(order, key.Get()),
        .reference = GetReferencePrice(order, key.Get()),
        .upperLimit = PriceSteps::GetDayLimit(order, key.Get(), market::FieldUpLimit),
        .lowerLimit = PriceSteps::GetDayLimit(order, key.Get(), market::FieldDownLimit) };
    // A market order has no price of its own, so the worst that the day allows stands in: the
    // highest for a buy, the lowest for a sale. CheckBand and CheckAmount rely on it.
    if (IsAtMarket(order))
        facts.price = order.IsBuy() ? facts.upperLimit : facts.lowerLimit;
    return facts;
}

bool IsShortSale(const COrder& order)
{
    return order.orderType == GX_OT_SHORT || order.orderType == GX_OT_AGENTSHORT || order.orderType == GX_OT_OWNSHORT;
}

bool NeedsStanding(const COrder& order, const Safe& limits)
{
    // Must cover the conditions under which CheckStock and FindWarnings read the standing;
    // otherwise they would meet an empty one and answer that it is unknown.
    return order.market == GX_DEAL_STOCK && (limits.StockWarnFlags || (limits.StockFlags & Safe::BarDayTradeKinds));
}

Verdict CheckPriceLimits(const COrder& order, const OrderFacts& facts, const Safe& limits)
{
    if (AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT && (limits.FutOptFlags & Safe::BarFutOptMarket)
        && IsAtMarket(order))
        return Text(text::SafeKind, Text(text::Market));
    if (!IsStock(order))
        return Verdict::Valid();
    // None of these reads the standing, so prices can be checked before the broker has answered.
    for (auto check : { CheckPriceKind, CheckBand, CheckAmount }) {
        if (auto verdict = check(order, facts, limits); !verdict.IsValid())
            return verdict;
    }
    return Verdict::Valid();
}

Verdict CheckSafetyLimits(const COrder& order, const OrderFacts& facts, const Safe& limits)
{
    if (AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT && (limits.FutOptFlags & Safe::LimitContracts)
        && order.GetQty() > limits.FutOptMaxLots)
        return Text(text::SafeContracts, limits.FutOptMaxLots);
    auto verdict = IsStock(order) ? CheckStock(order, facts, limits) : Verdict::Valid();
    return verdict.IsValid() ? CheckPriceLimits(order, facts, limits) : verdict;
}

std::vector<CString> FindWarnings(const COrder& order, const OrderFacts& facts, const Safe& limits)
{
    if (order.market != GX_DEAL_STOCK || !limits.StockWarnFlags)
        return {};
    if (!facts.standing)
        return { Text(text::WarnNotChecked) };
    auto& stock = *facts.standing;
    bool buysOnMargin = order.IsBuy() && IsOnMargin(order), sellsShort = order.IsSell() && IsShortSale(order);
    std::vector<CString> warnings;
    auto warn = [&](int flag, bool applies, const CString& sentence) {
        if ((limits.StockWarnFlags & flag) && applies)
            warnings.push_back(sentence);
    };
    warn(Safe::WarnMarginStopped, buysOnMargin && stock.isMarginStopped, Text(text::WarnMarginStopped));
    warn(Safe::WarnShortStopped, sellsShort && stock.isShortStopped, Text(text::WarnShortStopped));
    // The threshold itself warns: with 10 lots set, a quota of 10 does and one of 11 does not.
    warn(Safe::WarnMarginQuota, buysOnMargin && stock.marginQuota <= limits.MarginQuotaLots,
        Text(text::WarnMarginQuota, stock.marginQuota));
    warn(Safe::WarnShortQuota, sellsShort && stock.shortQuota <= limits.ShortQuotaLots,
        Text(text::WarnShortQuota, stock.shortQuota));
    warn(Safe::WarnDisposition, stock.isDisposition, Text(text::WarnDisposition));
    warn(Safe::WarnSingleRestricted, stock.isSingleRestricted, Text(text::WarnSingle));
    warn(Safe::WarnMultipleRestricted, stock.isMultipleRestricted, Text(text::WarnMultiple));
    warn(Safe::WarnNoShortBelowClose, sellsShort && !stock.mayShortBelowClose, Text(text::WarnNoShortBelow));
    return warnings;
}

std::vector<double> SplitQuantity(const COrder& order, const CTradePriceSetting& setting)
{
    double piece = static_cast<double>(GetPieceUnits(order, setting)) * order.GetVolUnit();
    if (piece <= 0)
        return { order.GetQty() };
    std::vector<double> pieces;
    // 1,200,000 in pieces of 500,000 gives 500,000, 500,000 and 200,000. The loop ends after
    // MostPieces + 1 pieces, so a list longer than MostPieces tells that the order does not fit,
    // and its sum may then fall short.
    for (double rest = order.GetQty(); rest > 0 && std::ssize(pieces) <= MostPieces; rest -= piece)
        pieces.push_back(std::min(rest, piece));
    return pieces;
}

int GetMostUnits(const COrder& order, const CTradePriceSetting& setting)
{
    // Without splitting the second term is 0 and the limit of a single order holds.
    return std::max(order.GetMaxVol(), MostPieces * GetPieceUnits(order, setting));
}
