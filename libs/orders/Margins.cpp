/*
 * Works out the money an order ties up from its contracts, price and quantity. GetDeposit supplies
 * the deposit of a contract, from a static table or else by a request to the broker, and
 * GetPremium turns points into money by the factor of the option chain. The exported functions
 * choose between the two, add them or take the larger. Failures aren't reported: without a
 * service, a contract, a chain or an answer the part concerned counts as 0.
 */
#include "libs/orders/Margins.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradingHours.h"
#include "platform/text/number.h"
#include "platform/xml/dom.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int MarginPage = 41; // of the broker's plug-in
constexpr int AnswerSeconds = 5;

struct DepositTable {
    std::pair<int, int> taken { -1, 0 }; // in which login, on which trading date: they change with both
    std::map<CString, double> deposits;
};

std::optional<double> AskForDeposit(ITSObject& service, const CString& code)
{
    auto* account = DealMgr()->GetDefaultAccount(GX_DEAL_FUTURES);
    CComPtr<ITSParam> parameters;
    CComPtr<ITSRequest> request;
    GxPCreateTSParam(&parameters);
    parameters->values = { code };
    // The order of these tests matters: the account is dereferenced and the request used only in
    // the last one, when both are known to be there.
    if (!account || !GxPRequest_Command(&service, &request, oryx::Market::Futures, MarginPage, parameters)
        || request->SetAccountInfo(*account) < 0)
        return {};
    auto result = DealMgr()->HandleRequest(request, AnswerSeconds);
    if (!result || result->GetResultCode() != GXP_OK)
        return {};
    XmlDocument document;
    document.LoadText(result->GetXML());
    auto rows = document.SelectNodes("/Result/Data/Records/Record"); // some brokers answer with the whole table
    // A lone row is taken whatever its F0 says; among several, only one whose F0 is the code asked
    // for. Without rows or a match there is no deposit.
    auto row
        = std::ranges::find_if(rows, [&](auto& each) { return rows.size() == 1 || each.GetAttribute("F0") == code; });
    return row == rows.end() ? std::nullopt : ReadNumber(row->GetAttribute("F2"));
}

double GetDeposit(const CString& symbol)
{
    static DepositTable table;
    auto service = DealMgr()->GetTSObject();
    auto contract = FindSymbol(CDealMgr::GetTfxNID(symbol));
    if (!service || !contract)
        return 0;
    // Must come before the lookup: another login or trading date replaces the stamp and empties
    // the map in one go.
    if (std::pair now(service->GetLoginSerial(), GetTradingDate(GXP_DATE_FUTOPT)); table.taken != now)
        table = { now, {} };
    CString code = contract->tradeId.empty() ? CodeOf(contract->id) : CString(contract->tradeId);
    if (auto known = table.deposits.find(code); known != table.deposits.end())
        return known->second;
    auto deposit = AskForDeposit(*service, code);
    // Only an answer is kept, even one of 0. After a failure the next call asks again, and may
    // wait again.
    if (deposit)
        table.deposits[code] = *deposit;
    return deposit.value_or(0);
}

CStrikeMonth* FindChain(const CString& symbol)
{
    return CStockMgr2::arrOption.GetStrikeMonth(symbol);
}

double GetPremium(const CString& symbol, double price, double quantity)
{
    auto* chain = FindChain(symbol);
    // A spread's price may be below 0, hence the absolute value: -12 points at a factor of 50 for
    // 2 contracts make 1200.
    return chain ? std::abs(price) * chain->chainFactor * quantity : 0;
}

// What a sale can lose beyond the purchase that covers it until its end, in points; 0 and less: nothing.
std::optional<double> GetUncoveredDistance(const CString& bought, const CString& sold)
{
    auto* chain = FindChain(bought);
    auto* purchase = chain ? chain->Find(bought) : nullptr;
    auto* sale = chain ? chain->Find(sold) : nullptr;
    // Legs that end together still cover each other; a purchase that ends first doesn't.
    if (!purchase || !sale || purchase->isCall != sale->isCall || purchase->expiry < sale->expiry)
        return {};
    // A call sold at 18000 and one bought at 18200 leave 200 points to lose; bought at 17900 it is
    // -100. For puts the sign turns: sold at 18000 and bought at 17800, -200 becomes 200.
    return (purchase->GetStrike() - sale->GetStrike()) * (sale->isCall ? 1 : -1);
}

}

double CalcGuaranteeMoneyFutures(const CString& symbol, double quantity)
{
    return GetDeposit(symbol) * quantity;
}

double CalcGuaranteeMoneyFuturesM(const CString& leg1, const CString& leg2, double quantity)
{
    return std::max(GetDeposit(leg1), GetDeposit(leg2)) * quantity;
}

double CalcGuaranteeMoneyOption(const OptionLeg& leg, GX_OFFSET offset, double price, double quantity)
{
    if (leg.side == GX_BS_BUY)
        return GetPremium(leg.symbol, price, quantity);
    return leg.side == GX_BS_SELL && offset != GX_OFFSET_CLOSE ? GetDeposit(leg.symbol) * quantity : 0;
}

double CalcGuaranteeMoneyOptionM(const OptionLeg& first, const OptionLeg& second, double price, double quantity)
{
    auto premium = GetPremium(first.symbol, price, quantity);
    if (first.side == GX_BS_BUY && second.side == GX_BS_BUY)
        return premium;
    auto deposit = std::max(GetDeposit(first.symbol), GetDeposit(second.symbol)) * quantity;
    if (first.side == GX_BS_SELL && second.side == GX_BS_SELL)
        return deposit + premium;
    auto [bought, sold] = first.side == GX_BS_BUY ? std::tie(first, second) : std::tie(second, first);
    auto distance = GetUncoveredDistance(bought.symbol, sold.symbol);
    if (!distance)
        return deposit;
    return *distance > 0 ? GetPremium(first.symbol, *distance, quantity) : premium;
}
