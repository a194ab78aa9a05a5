/*
 * Reads Hong Kong order requests and writes XML for orders, fills, holdings, bank balances,
 * settlements, rates and realised gains. The Pages table ties each page name to its flags and a
 * handler. Order pages go through shared templates that take ReadOrder, ReadNew or ReadChange for
 * the input and WriteAnswer for the reply. Query pages fetch from the ledger behind
 * request.Books() and print rows. The bank balance takes several calls, which share a job kept in
 * request.core.balanceJobs under a cookie.
 */
#include "demo/broker/Pages.h"

#include "demo/broker/Cipher.h"

#include <algorithm>
#include <ranges>

namespace broker {

namespace {

// Takes what follows the last dot of the id, so an id ending in ".HK" gives "HK". An id without a
// dot comes back whole, because npos + 1 wraps to 0.
std::string Kind(const Instrument& instrument)
{
    return instrument.id.substr(instrument.id.rfind('.') + 1);
}

// Writes the reply for one order. The place decides how a refusal travels: a single answer turns
// it into a PageError and writes no row, while a batch answer keeps its row and carries the code
// and text in it, so the other rows of the batch can still be answered.
void WriteAnswer(PageRequest&, const Order& order, RowPlace place, const Refusal& refusal, XmlWriter& xml)
{
    if (refusal && place == RowPlace::Answer)
        throw PageError { refusal.code, refusal.text };
    // ODID joins the order id with the number of events so far, so it changes with each new event:
    // order 12 with three events gives "12-3". Mode is 0 in a batch answer and 1 elsewhere.
    Attributes row = { { "TDate", order.tradeDate }, { "OID", order.id },
        { "ODID", order.id + "-" + std::to_string(order.events.size()) }, { "OrderNo", order.number },
        { "Type", order.state == State::PreOrder ? 1 : 0 }, { "Mode", place == RowPlace::BatchAnswer ? 0 : 1 },
        { "CID", order.clientId }, { "StockID", order.symbol }, { "BS", order.side } };
    // These two attributes are added for accepted orders as well, so each batch row has the same
    // shape.
    if (place == RowPlace::BatchAnswer)
        Append(row, { { "ErrCode", refusal.code }, { "ErrMsg", Demo(refusal.text) } });
    xml.Element("Row", row);
}

// Builds an order from positional values. Index n means p[first + n], so the same code serves rows
// with and without a leading account: a batch row is read with first = 1, and at(2), the symbol,
// then comes from p[3]. Position 0 is not read. Market, account and source come from here and not
// from the values.
Order ReadOrder(const Account& account, const std::vector<std::string>& p, std::size_t first)
{
    auto at = [&](std::size_t index) { return PageRequest::ValueAt(p, first + index); };
    Order order;
    order.market = Market::HongKong;
    order.account = account.Id();
    order.tradeType = at(1);
    order.symbol = at(2);
    order.side = at(3);
    order.orderType = at(4);
    order.original = Decimal::Parse(at(5));
    // An empty price type becomes "0", so later code does not meet an empty one from this reader.
    order.priceType = at(6).empty() ? "0" : at(6);
    order.price = Decimal::Parse(at(7));
    order.currency = at(8);
    // Only "1" selects payment in TWD; other values leave the field empty. QueryTransactions
    // compares with "TWD" to decide which net column it fills.
    order.payCurrency = at(9) == "1" ? "TWD" : "";
    order.isByAmount = at(10) == "1";
    order.clientId = at(11);
    order.condition = ConditionLetter(at(12));
    order.source = "5";
    return order;
}

// Picks the values of a change or cancellation by position, counted from first as in ReadOrder.
// Positions 1 to 3 and 6 are not read. The initialisers follow the member order of OrderChange,
// which C++ demands, hence index 9 before index 8.
OrderChange ReadChange(const std::vector<std::string>& p, std::size_t first)
{
    auto at = [&](std::size_t index) { return PageRequest::ValueAt(p, first + index); };
    return { .code = at(0),
        .id = at(4),
        .number = at(5),
        .quantity = Decimal::Parse(at(7)),
        .price = Decimal::Parse(at(9)),
        .priceType = at(8) };
}

// Adapter for batch rows: row[0] holds the account, so the order's values start at 1.
Order ReadNew(const Account& account, const std::vector<std::string>& row)
{
    return ReadOrder(account, row, 1);
}

// Writes one row per order, for today's orders and old ones alike. Qcurrent and Qnext both show
// the current quantity, and CanCancel and CanModify both follow IsOpen().
void WriteOrders(PageRequest& request, const std::vector<const Order*>& orders, XmlWriter& xml)
{
    xml.Open("Data");
    for (auto* order : orders) {
        // The instrument may be unknown, for example for an old order. The row is still written
        // then, with the symbol as its name and an empty kind.
        auto instrument = request.Books().Prices().Find(Market::HongKong, order->symbol);
        xml.Element("Row",
            { { "TDate", order->tradeDate }, { "TT", order->tradeType }, { "StockID", order->symbol },
                { "StockName", instrument ? instrument->name : order->symbol }, { "OT", order->orderType },
                { "PriceType", order->priceType }, { "Price", order->price }, { "Qoriginal", order->original },
                { "OrderNo", order->number }, { "StateMsg", StateText(*order) }, { "OID", order->id },
                { "Source", order->source }, { "Session", order->session }, { "CodeMsg", Demo(order->codeText) },
                { "Code", order->code }, { "Currency", order->currency }, { "AvgPrice", order->AveragePrice() },
                { "AID", order->account }, { "StopPrice", "" }, { "Fee", "" }, { "Qcurrent", order->current },
                { "CID", order->clientId }, { "kind", instrument ? Kind(*instrument) : "" }, { "BS", order->side },
                { "IsPreOrder", order->state == State::PreOrder }, { "Qmatched", order->filled },
                { "Qnext", order->current }, { "CanCancel", order->IsOpen() }, { "CanModify", order->IsOpen() },
                { "CreateTime", order->created }, { "State", int(order->state) } });
    }
    xml.Close();
}

// Each entry pairs a fill with its order. Price, quantity, fee, account and match time come from
// the fill, the rest mostly from the order, so an order filled in three parts gives three rows
// with the same OID and different OMIDs.
void WriteFills(PageRequest& request, const std::vector<FillOfOrder>& fills, XmlWriter& xml)
{
    xml.Open("Data");
    for (auto [fill, order] : fills) {
        auto instrument = request.Books().Prices().Find(Market::HongKong, order->symbol);
        xml.Element("Row",
            { { "TDate", fill->tradeDate }, { "TT", order->tradeType }, { "StockID", order->symbol },
                { "OT", order->orderType }, { "Price", fill->price }, { "Qmatched", fill->quantity },
                { "OrderNo", order->number }, { "CID", order->clientId }, { "Fee", fill->fee }, { "OID", order->id },
                { "Session", order->session }, { "Currency", order->currency }, { "Source", order->source },
                { "PriceType", order->priceType }, { "OMID", fill->id }, { "UBID", "" }, { "AID", fill->account },
                { "kind", instrument ? Kind(*instrument) : "" }, { "BS", order->side },
                { "MatchTime", fill->time.ClockText() }, { "UpdateTime", fill->time },
                { "CreateTime", order->created } });
    }
    xml.Close();
}

void QueryOrders(PageRequest& request, XmlWriter& xml)
{
    WriteOrders(request, OrdersOf(request, Market::HongKong), xml);
}
void QueryFills(PageRequest& request, XmlWriter& xml)
{
    WriteFills(request, FillsOf(request, Market::HongKong), xml);
}

// P(1) and P(2) are passed on to pick the old orders; the rows have the same form as those of
// QueryOrders.
void QueryOldOrders(PageRequest& request, XmlWriter& xml)
{
    WriteOrders(request, OldOrdersOf(request, Market::HongKong, request.P(1), request.P(2)), xml);
}

void QueryOldFills(PageRequest& request, XmlWriter& xml)
{
    WriteFills(request, OldFillsOf(request, Market::HongKong, request.P(1), request.P(2)), xml);
}

// Calls each with account, stake and last price for every Hong Kong stake of the requested
// accounts. Stakes of other markets in the same account are passed over. QueryHoldings and
// QueryLots share it, so a change to the filter affects both.
template <class Each> void ForEachHolding(PageRequest& request, Each each)
{
    for (Account* account : request.accounts)
        for (auto& stake : account->stakes)
            if (stake->instrument.market == Market::HongKong)
                each(*account, *stake, request.Books().QuoteOf(stake->instrument).last);
}

void QueryHoldings(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    ForEachHolding(request, [&](Account&, const Stake& stake, Decimal price) {
        // Cost here includes what was paid in fees, while AvgPrice below uses stake.Cost() alone.
        Decimal value = price * stake.quantity, cost = stake.Cost() + stake.Paid();
        // A value of zero, as when there is no price yet, gives a gain of zero instead of a loss
        // of the whole cost. Otherwise the estimated selling fee is taken off too: 100 shares at
        // 10 with a cost of 900 and a fee of 5 give 1000 - 5 - 900 = 95, and a PointRate of 95 *
        // 100 / 900, about 10.56.
        Decimal gain = value > 0 ? value - ForeignFeeOf(value) - cost : Decimal();
        // QtyInfo2 and QtyInfo3 add open orders to what was filled, while QtyInfo4 and QtyInfo5
        // show the filled part alone. QtyReal takes open sell orders off the holding: 1000 held
        // with 300 on sale leaves 700.
        xml.Element("Row",
            { { "TT", Kind(stake.instrument) }, { "StockID", stake.instrument.code },
                { "StockName", stake.instrument.name }, { "QtyInfo1", stake.previous },
                { "QtyInfo2", stake.whole.buying + stake.whole.bought },
                { "QtyInfo3", stake.whole.selling + stake.whole.sold }, { "QtyInfo4", stake.whole.bought },
                { "QtyInfo5", stake.whole.sold }, { "Currency", stake.instrument.currency }, { "StopQty", 0 },
                { "QtyNow", stake.quantity }, { "QtyReal", stake.quantity - stake.whole.selling }, { "QtyCost", cost },
                { "AvgPrice", stake.Cost() / stake.quantity }, { "Gain", gain }, { "PointRate", gain * 100 / cost },
                { "TWDCost", cost * RateOf(stake.instrument.currency) }, { "kind", Kind(stake.instrument) } });
    });
    xml.Close();
}

void QueryLots(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    ForEachHolding(request, [&](Account&, const Stake& stake, Decimal) {
        for (auto& lot : stake.lots) {
            // The fee raises what the lot cost: 100 shares at 10 with a fee of 5 give a MatchAmt
            // of 1000 and a Net of 1005.
            Decimal net = lot.price * lot.quantity + lot.fee;
            xml.Element("Row",
                { { "TT", Kind(stake.instrument) }, { "StockID", stake.instrument.code },
                    { "StockName", stake.instrument.name }, { "TDate", lot.tradeDate }, { "OrderNo", lot.orderNumber },
                    { "MatchQty", lot.quantity }, { "MatchAmt", lot.price * lot.quantity }, { "Net", net },
                    { "OffSetQty", 0 }, { "OffSetNet", 0 }, { "Qty", lot.quantity },
                    { "Currency", stake.instrument.currency }, { "kind", Kind(stake.instrument) }, { "BS", "B" } });
        }
    });
    xml.Close();
}

// Bank balance: the first page starts a job and gives its cookie, the second brings the rows to who holds the cookie.

void StartBalance(PageRequest& request, XmlWriter& xml)
{
    Ledger& books = request.Books();
    if (request.form.Has("u9")) { // the full form asks for the list at once
        xml.Open("Data");
        for (Account* account : request.accounts)
            for (auto& [currency, cash] : account->cash)
                xml.Element("Row",
                    { { "Currency", currency }, { "CurrencyRate", RateOf(currency) }, { "BankNo", "900" },
                        { "BranchNo", "0001" }, { "BankAcc", account->Id() + "-" + currency },
                        { "BuyingPower", books.FreeCash(*account, currency) },
                        { "TotalAmt", books.BankBalance(*account, currency) },
                        { "Balance", books.BankBalance(*account, currency) }, { "OnAmt", 0 },
                        { "BuyAmt", account->Reserved(currency) }, { "SellAmt", 0 },
                        { "WithdrawAmt", books.Withdrawable(*account, currency) }, { "PayCurrency", "TWD" },
                        { "kind", "HK" } });
        xml.Close();
        return;
    }
    // The short form names a single account in u0. It must exist, belong to Hong Kong, and its
    // user must have an entry in core.sessions. The null test comes first, so the later parts of
    // the condition can use the account.
    Account* account = books.FindAccount(request.form.Get("u0"));
    bool isLoggedIn = account && account->setup.market == Market::HongKong
        && std::any_of(request.core.sessions.begin(), request.core.sessions.end(),
            [&](auto& entry) { return entry.second.user == account->user; });
    if (!isLoggedIn)
        throw PageError { "E012", "帳號未登入" };
    std::string cookie = RandomText(24);
    // The job remembers the account and the client's address, which ContinueBalance compares with
    // that of the caller. The 2 is the number of follow-up calls until the rows come: the first
    // one gets the cookie again, the second one gets the balances.
    request.core.balanceJobs[cookie] = { account->Id(), request.clientAddress, 2 };
    xml.Open("Data");
    xml.Element("Row", { { "Cookie", cookie } });
    xml.Close();
}

// Answers a follow-up call for a job that StartBalance made. An unknown cookie, a finished job and
// a call from another address all get the same error.
void ContinueBalance(PageRequest& request, XmlWriter& xml)
{
    auto job = request.core.balanceJobs.find(request.P(1));
    if (job == request.core.balanceJobs.end() || job->second.address != request.clientAddress)
        throw PageError { "E050", "查詢已失效，請重新查詢" };
    // The job holds the id of an account that StartBalance had found. This dereference relies on
    // the ledger still having it.
    Account& account = *request.Books().FindAccount(job->second.account);
    xml.Open("Data");
    // Counts down before testing: 2 becomes 1 and the client is told to ask again, 1 becomes 0 and
    // the code goes on to the rows. The Data element is already open, so this early return has to
    // close it.
    if (--job->second.rounds > 0) {
        xml.Element("Row", { { "Cookie", job->first } });
        xml.Close();
        return;
    }
    Time now = request.Books().Now();
    for (auto& [currency, cash] : account.cash) {
        Attributes row = { { "AID", account.Id() }, { "Currency", currency },
            { "Balance", request.Books().BankBalance(account, currency) },
            { "BuyingPower", request.Books().FreeCash(account, currency) }, { "TDate", request.Books().TradeDate() },
            { "Type", "0" }, { "Market", "HK" }, { "BankAccount", account.Id() + "-" + currency }, { "T-2", 0 },
            { "T-1", 0 }, { "Amount2", 0 }, { "Amount3", 0 }, { "ConfirmDate", now.DateText() },
            { "ConfirmTime", now.ClockText() } };
        // Adds T1 to T10 to every currency row with the value 0, after the named columns.
        for (const char* name : { "T1", "T2", "T3", "T4", "T5", "T6", "T7", "T8", "T9", "T10" })
            row.push_back({ name, 0 });
        xml.Element("Row", row);
    }
    xml.Close();
    xml.Open("Account");
    xml.Element("Row",
        { { "BrokerBankID", "900" }, { "BrokerBankName", "模擬交割銀行" }, { "BrokerBankAcc", "9000000000001" },
            { "InvestBankID", "900" }, { "InvestBankName", "模擬交割銀行" }, { "InvestBankAcc", account.Id() },
            { "BankUrl", "" } });
    xml.Close();
    // The job ends with its rows, so using the cookie again gives E050. The erase comes last
    // because it invalidates the iterator.
    request.core.balanceJobs.erase(job);
}

void QueryBanks(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    for (Account* account : request.accounts)
        xml.Element("Row",
            { { "BrokerBankID", "900" }, { "BrokerBankName", "模擬交割銀行" }, { "BrokerBankAcc", "9000000000001" },
                { "InvestBankID", "900" }, { "InvestBankName", "模擬交割銀行" }, { "InvestBankAcc", account->Id() } });
    xml.Close();
}

// Statements

void QueryTransactions(PageRequest& request, XmlWriter& xml)
{
    auto fills = FillsBetween(request, Market::HongKong);
    xml.Open("Data");
    // Walks the fills from the last to the first, so the order of the rows is the reverse of what
    // FillsBetween returns.
    for (auto [fill, order] : fills | std::views::reverse) {
        auto instrument = request.Books().Prices().Find(Market::HongKong, order->symbol);
        // Name and kind are read from the instrument without a fallback below, so a fill whose
        // instrument is unknown is left out. WriteFills keeps such a fill.
        if (!instrument)
            continue;
        Decimal amount = fill->price * fill->quantity;
        // Signed from the client's side: the fee adds to what a buyer pays and lowers what a
        // seller gets. An amount of 1000 with a fee of 5 gives -1005 for a buy and 995 for a sell.
        Decimal net = IsBuy(order->side) ? -(amount + fill->fee) : amount - fill->fee;
        bool isPaidInTwd = order->payCurrency == "TWD";
        Decimal rate = RateOf(order->currency);
        // Net and TWDNet exclude each other: an order paid in TWD fills TWDNet with the fill's own
        // money, others fill Net in the order's currency. The net_amt_base columns are written in
        // both cases.
        xml.Element("Row",
            { { "AID", fill->account }, { "UBID", "" }, { "ExchangeID", Kind(*instrument) },
                { "ExchID", Kind(*instrument) }, { "TDate", fill->tradeDate },
                { "AccDate", SettlementDate(fill->tradeDate) }, { "TDate2", SettlementDate(fill->tradeDate) },
                { "StockID", order->symbol }, { "StockName", instrument->name }, { "ComID", order->symbol },
                { "ComName", instrument->name }, { "Qty", fill->quantity }, { "Amount", amount },
                { "Price", fill->price }, { "Currency", order->currency }, { "Fee", fill->fee }, { "Fee1", fill->fee },
                { "Fee2", 0 }, { "OtherFee", 0 }, { "Net", isPaidInTwd ? "" : net.ToText() },
                { "TWDNet", isPaidInTwd ? fill->money.ToText() : "" }, { "net_amt_base", net * rate },
                { "net_amt_base2", net }, { "Rate", rate }, { "Source", order->source }, { "TT", order->tradeType },
                { "OrderNo", order->number }, { "kind", Kind(*instrument) }, { "BS", order->side },
                { "TradeType", order->side }, { "ProdType", "FS" }, { "Type", "FS" } });
    }
    xml.Close();
}

// What is due on each settlement day.
void QuerySettlements(PageRequest& request, XmlWriter& xml)
{
    // Keyed by trade date and currency, so the rows come out sorted by date and then currency. A
    // new key starts from a default Decimal.
    std::map<std::pair<std::string, std::string>, Decimal> sums;
    // Moves whose time has come are left out, so only pending money is summed. A buy of -1005 and
    // a sale of 995 with the same trade date and currency give one row of -10.
    for (auto& move : request.Books().CashMoves())
        if (IsAsked(request, move.account) && move.time > request.Books().Now())
            sums[{ move.tradeDate, move.currency }] += move.amount;
    xml.Open("Data");
    // The key holds the trade date, from which SettlementDate works out the day shown in AccDate.
    for (auto& [key, net] : sums)
        xml.Element("Row",
            { { "TT", "0" }, { "ExchID", "HK" }, { "TDate", key.first }, { "AccDate", SettlementDate(key.first) },
                { "Amount", net }, { "Currency", key.second }, { "TWDNet", net * RateOf(key.second) }, { "Net", net },
                { "NetPay", net }, { "rate", RateOf(key.second) } });
    xml.Close();
}

void QueryRates(PageRequest& request, XmlWriter& xml)
{
    Time now = request.Books().Now();
    xml.Open("Data");
    // Buying and selling rates lie 0.02 on either side of RateOf: a rate of 4.00 gives 3.98 and
    // 4.02.
    for (const char* currency : { "HKD", "USD" })
        xml.Element("Row",
            { { "MTDate", now.DateText() }, { "BankNo", "900" }, { "Currency", currency }, { "MTime", now.ClockText() },
                { "BankBuyRate", RateOf(currency) - Decimal(0.02) },
                { "BankSellRate", RateOf(currency) + Decimal(0.02) } });
    xml.Close();
}

// Lists closed positions whose closing trade date passes IsBetween for P(0) and P(1). The opening
// date plays no part in the choice.
void QueryIncome(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    for (auto& closing : request.Books().Closings()) {
        if (!IsAsked(request, closing.account) || closing.instrument.market != Market::HongKong
            || !IsBetween(closing.closed.tradeDate, request.P(0), request.P(1)))
            continue;
        // The opening fee counts as cost, and InNet takes the closing fee off the proceeds. Bought
        // at 10 and sold at 12, 100 shares with a fee of 5 each way cost 1005 and bring 1195. The
        // gain itself is taken from the closing and not worked out again here.
        Decimal cost = closing.opened.price * closing.opened.quantity + closing.opened.fee;
        xml.Element("Row",
            { { "TT", Kind(closing.instrument) }, { "StockID", closing.instrument.code },
                { "StockName", closing.instrument.name }, { "Market", Kind(closing.instrument) },
                { "ExchID", Kind(closing.instrument) }, { "TDate", closing.closed.tradeDate }, { "Type", "1" },
                { "TradeCurrency", closing.instrument.currency }, { "PayCurrency", closing.instrument.currency },
                { "Cost", cost }, { "InNet", closing.closed.price * closing.closed.quantity - closing.closed.fee },
                { "SellQty", closing.closed.quantity }, { "SellPrice", closing.closed.price }, { "PayNet", cost },
                { "Gains", closing.gain }, { "Rate", closing.gain * 100 / cost },
                { "kind", Kind(closing.instrument) } });
    }
    xml.Close();
}

// Some names share a handler, so changing QueryTransactions or QuerySettlements changes two pages
// at once. ContinueBalance can be Anonymous because it finds its account through the job and uses
// neither session nor request.accounts. Batch cancellations are read by ReadStockCancel, not by
// the ReadChange above.
constexpr Page Pages[] = {
    { "eHKOrder", Signed | OrderPage, AnswerNewOrder<ReadOrder, WriteAnswer, 8> },
    { "eHKModifyOrder", Signed | OrderPage, AnswerChange<ReadChange, WriteAnswer, 7> },
    { "eHKCancelPreDelete", Signed | OrderPage, AnswerChange<ReadChange, WriteAnswer, 7> },
    { "eHKMultiOrder", ManyAccounts | Batch | Signed | OrderPage, AnswerNewOrders<ReadNew, WriteAnswer> },
    { "eHKMultiCancelOrder", ManyAccounts | Batch | Signed | OrderPage, AnswerCancels<ReadStockCancel, WriteAnswer> },
    { "eHKQueryAll", ManyAccounts, QueryOrders },
    { "eHKQueryHisOrder", ManyAccounts, QueryOldOrders },
    { "eHKMatch", ManyAccounts, QueryFills },
    { "eHKHisMatch", ManyAccounts, QueryOldFills },
    { "eHKRtPosition", ManyAccounts, QueryHoldings },
    { "eHKPositionDetail", ManyAccounts, QueryLots },
    { "eHKBankBalance", ShortForm | ManyAccounts, StartBalance },
    { "eHKBankBalance2", Anonymous, ContinueBalance },
    { "eHKBankID", ManyAccounts, QueryBanks },
    { "eHKTrans", ManyAccounts, QueryTransactions },
    { "eHKTrans2", ManyAccounts, QueryTransactions },
    { "eHKTransMoney", ManyAccounts, QuerySettlements },
    { "eHKPayMoney", ManyAccounts, QuerySettlements },
    { "eHKCurrencyRate", ManyAccounts, QueryRates },
    { "eHKOverSeasIncome", ManyAccounts, QueryIncome },
};

}

// Lets the mixed batch pages handle Hong Kong rows with the readers and writer from here. The
// lambda skips the account in row[0], just as ReadNew does.
const MarketRows HongKongRows
    = { ReadNew, [](const std::vector<std::string>& row) { return ReadChange(row, 1); }, WriteAnswer };

// The span points into a static array, so it stays valid for the whole run.
std::span<const Page> HongKongPages()
{
    return Pages;
}

}
