/*
 * Answers a broker's requests about money: settlements, bank balances, credit, gains, statements,
 * public offers, futures equity and withdrawals. Each handler takes a PageRequest, gathers figures
 * from request.Books() for the accounts asked about, and writes them to an XmlWriter, mostly as
 * Row elements within Data and sometimes as an HTML page built by HtmlPage. PageTable ties the
 * page names to the handlers and to the number of accounts they work on, and MoneyPages hands that
 * table to the rest of the program. Subscriptions and withdrawals are kept in request.core, so a
 * later request sees what an earlier one stored there. Refused requests leave by throwing
 * PageError.
 */
#include "demo/broker/Pages.h"

#include <algorithm>

namespace broker {

namespace {

// Calls each(account, stake, last price) for the stock holdings of the requested accounts. Stakes
// with a quantity of zero are passed over, which the callers rely on when they divide a cost by
// the quantity.
template <class Each> void ForEachStock(PageRequest& request, Each each)
{
    for (Account* account : request.accounts)
        for (auto& stake : account->stakes)
            if (stake->instrument.market == Market::Stocks && stake->quantity > 0)
                each(*account, *stake, request.Books().QuoteOf(stake->instrument).last);
}

// The kind is tested before isShort, so the flag matters only for a stake that is neither Margin
// nor Short: such a stake gives "16" when short and "0" otherwise. A Short stake gives "6"
// whatever the flag says.
std::string KindNumber(StakeKind kind, bool isShort)
{
    return kind == StakeKind::Margin ? "5" : kind == StakeKind::Short ? "6" : isShort ? "16" : "0";
}

// Securities

void WriteEachSettlement(PageRequest& request, XmlWriter& xml)
{
    // One row for each fill, without any summing; QuerySettlements uses this for its detailed
    // form.
    for (auto& fill : FillsOf(request, Market::Stocks)) {
        auto& [trade, order] = fill;
        // Quantities are in units of the order, so they are multiplied out to shares before
        // pricing: 2 units of 1000 at a price of 50 are 2000 shares and an amount of 100,000.
        Decimal shares = trade->quantity * order->unit;
        Decimal amount = trade->price * shares;
        bool isBuy = IsBuy(order->side);
        xml.Element("Row",
            { { "TDate", trade->tradeDate }, { "PayDate", SettlementDate(trade->tradeDate) },
                { "StockID", order->symbol }, { "StockName", NameOf(request, Market::Stocks, order->symbol) },
                { "OT", order->orderType }, { "TT", order->tradeType }, { "OrderNo", order->number }, { "Qty", shares },
                { "Price", trade->price }, { "Fee", trade->fee }, { "BuyAMT", isBuy ? amount : Decimal() },
                { "SellAMT", isBuy ? Decimal() : amount }, { "Tax", trade->tax }, { "Interest", 0 },
                { "DBGuarantee", 0 }, { "CRDBAmount", 0 }, { "DBFee", 0 }, { "DayTradeAmount", 0 },
                { "Net", fill.fill->money }, { "BS", order->side } });
    }
}

// With a first parameter of "1" the answer lists single fills. Otherwise it holds sums by trade
// date, from today back over SettlementDays earlier trading days, with ordinary and emerging
// stocks in separate rows.
void QuerySettlements(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    if (request.P(0) == "1") {
        WriteEachSettlement(request, xml);
        xml.Close();
        return;
    }
    struct Sum {
        Decimal bought, buyFee, sold, sellFee, tax, paid, received, net, gain;
    };
    std::string today = request.Books().TradeDate();
    // The bound is inclusive: if SettlementDays were 2, the ages 0, 1 and 2 would give three
    // dates. Age 0 takes today's date as it is, without going through NextTradeDate.
    for (int age = 0; age <= SettlementDays; ++age) {
        std::string date = age ? NextTradeDate(today, -age) : today;
        for (bool isEmerging : { false, true }) {
            // Declared inside the inner loop so that the totals start afresh for each row.
            Sum sum;
            // Today's fills and those of earlier days come from different functions. The list is
            // this function's own copy, so the next step can drop the fills of the other board
            // from it; the second pass fetches them again.
            auto fills = age ? OldFillsOf(request, Market::Stocks, date, date) : FillsOf(request, Market::Stocks);
            std::erase_if(fills, [&](auto& fill) { return (fill.order->tradeType == "5") != isEmerging; });
            for (auto& fill : fills) {
                Decimal amount = fill.fill->price * fill.fill->quantity * fill.order->unit;
                // Money is signed, negative when it leaves the account. It is negated for
                // purchases so that the paid total comes out positive: a purchase with money of
                // -50,071 adds 50,071 to paid and -50,071 to net.
                bool isBuy = IsBuy(fill.order->side);
                (isBuy ? sum.bought : sum.sold) += amount;
                (isBuy ? sum.buyFee : sum.sellFee) += fill.fill->fee;
                (isBuy ? sum.paid : sum.received) += isBuy ? -fill.fill->money : fill.fill->money;
                sum.tax += fill.fill->tax;
                sum.net += fill.fill->money;
            }
            // Only the emerging row may be left out. The ordinary one is written even with nothing
            // in it, so each date has at least one row.
            if (isEmerging && fills.empty())
                continue;
            // Positions closed on this date add their gain and their payout. The payout goes into
            // sold, received and net alike, which keeps net equal to received minus paid; adding
            // it to only one of them would make the columns of the row disagree.
            for (auto& closing : request.Books().Closings()) {
                if (!IsAsked(request, closing.account) || closing.instrument.market != Market::Stocks
                    || closing.instrument.isEmerging != isEmerging || closing.closed.tradeDate != date)
                    continue;
                sum.gain += closing.gain;
                for (auto* total : { &sum.sold, &sum.received, &sum.net })
                    *total += closing.Payout();
            }
            std::string payDate = SettlementDate(date);
            xml.Element("Row",
                { { "Type", isEmerging ? 2 : 1 }, { "TDate", date }, { "PayDate", payDate }, { "TakeDate", payDate },
                    { "Net", sum.net }, { "T", age }, { "BAcc", sum.bought }, { "BFee", sum.buyFee },
                    { "BNet", sum.paid }, { "SAcc", sum.sold }, { "SFee", sum.sellFee }, { "STax", sum.tax },
                    { "SNet", sum.received }, { "Gains", sum.gain } });
        }
    }
    xml.Close();
}

// Unlike QuerySettlements, which adds up fills, this adds up the cash moves themselves. A date
// without any still gets its row, with a net of zero.
void QueryPayments(PageRequest& request, XmlWriter& xml)
{
    std::string today = request.Books().TradeDate();
    xml.Open("Data");
    for (int age = 0; age <= SettlementDays; ++age) {
        std::string date = age ? NextTradeDate(today, -age) : today, payDate = SettlementDate(date);
        Decimal net;
        // A move counts only if it belongs to this trade date and also falls on its settlement
        // date. A move booked for the same trade date but falling on another day is therefore left
        // out.
        for (auto& move : request.Books().CashMoves())
            if (IsAsked(request, move.account) && move.tradeDate == date && move.time.DateText() == payDate)
                net += move.amount;
        xml.Element("Row", { { "TDate", date }, { "PayDate", payDate }, { "NetPay", net } });
    }
    xml.Close();
}

// Shows the moves of each account in order of time with a running balance, and ends with a row for
// the balance as it stands now.
void QueryBankBalance(PageRequest& request, XmlWriter& xml)
{
    Ledger& books = request.Books();
    xml.Open("Data");
    for (Account* account : request.accounts) {
        std::vector<CashMove> moves;
        for (auto& move : books.CashMoves()) {
            // Moves dated later than now have not reached the bank yet. Counting them would make
            // the opening balance worked out below wrong.
            if (move.account != account->Id() || move.currency != "TWD" || move.time > books.Now())
                continue;
            // A merged row keeps the note and the trade date of the first move found with that
            // time; only the amount grows.
            auto settled = std::ranges::find(moves, move.time, &CashMove::time); // the trades of a day in one sum
            if (settled == moves.end())
                moves.push_back(move);
            else
                settled->amount += move.amount;
        }
        std::ranges::stable_sort(moves, {}, &CashMove::time);
        // The opening balance is found backwards, by taking the listed moves off the present
        // balance. With 1,000 now and moves of +300 and -100 it is 800, and the rows then show
        // 1,100 and 1,000. This holds only while the list has the same moves that BankBalance
        // counts.
        Decimal balance = books.BankBalance(*account, "TWD");
        for (auto& move : moves)
            balance -= move.amount;
        // The closing row has no amount, so it repeats the final balance. It is added after the
        // sort and after the subtraction, and so stays last.
        moves.push_back({ .time = books.Now(), .tradeDate = books.TradeDate(), .note = "餘額" });
        // The running balance is advanced inside the row itself, by the += in Amount, so a move
        // must be written exactly once and in this order. Withdraw and Deposit split the signed
        // amount, and at least one of them is zero.
        for (auto& move : moves)
            xml.Element("Row",
                { { "AID", account->Id() }, { "TDate", move.tradeDate },
                    { "Withdraw", std::max(-move.amount, Decimal()) }, { "Deposit", std::max(move.amount, Decimal()) },
                    { "Note", move.note }, { "Amount", balance += move.amount }, { "Remark", Demo("虛構帳戶") },
                    { "CreateTime", move.time }, { "BankAccount", account->Id() } });
    }
    xml.Close();
}

// The limit applies to margin loans and to short sales separately; using up one leaves the other
// untouched.
constexpr int CreditLine = 10'000'000;

// The money lent for purchases, or the value of the shares lent for sales.
Decimal LoanOf(const Stake& stake)
{
    // On margin the buyer pays MarginShare of the cost and borrows the rest: with a share of 0.4,
    // a cost of 100,000 means a loan of 60,000. For a short stake the whole cost counts, and other
    // kinds borrow nothing.
    return stake.kind == StakeKind::Margin ? stake.Cost() * (Decimal(1) - MarginShare)
        : stake.kind == StakeKind::Short   ? stake.Cost()
                                           : Decimal();
}

// Adds up the loans of one kind, for QueryCredit to take off the credit line. An account without
// such stakes has used zero.
Decimal UsedCredit(const Account& account, StakeKind kind)
{
    Decimal used;
    for (auto& stake : account.stakes)
        if (stake->kind == kind)
            used += LoanOf(*stake);
    return used;
}

// What is left is the line less the loans still open, and is not cut off at zero. Loans of 600,000
// on margin leave 9,400,000 of that line.
void QueryCredit(PageRequest& request, XmlWriter& xml)
{
    const Account& account = request.Single();
    xml.Open("Data");
    xml.Element("Row",
        { { "Info0", CreditLine }, { "Info1", Decimal(CreditLine) - UsedCredit(account, StakeKind::Margin) },
            { "Info2", CreditLine }, { "Info3", Decimal(CreditLine) - UsedCredit(account, StakeKind::Short) },
            { "Info4", request.Books().TradeDate() } });
    xml.Close();
}

// Goes down to the lots, so a stake built up in three purchases gives three rows, each with its
// own price, fee and settlement date. The current price is the same for all lots of a stake.
void QueryLoans(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    ForEachStock(request, [&](const Account&, const Stake& stake, Decimal price) {
        for (auto& lot : stake.lots)
            xml.Element("Row",
                { { "Type", KindNumber(stake.kind, stake.isShort) }, { "TDate", lot.tradeDate },
                    { "StockID", stake.instrument.code }, { "StockName", stake.instrument.name },
                    { "Price", lot.price }, { "Qty", lot.quantity }, { "UnQty", lot.quantity }, { "Rent", 0 },
                    { "UnRent", 0 }, { "fee1", lot.fee }, { "fee2", 0 }, { "unfee1", 0 }, { "unfee2", 0 },
                    { "Retio", 0 }, { "refPrice", price }, { "ExpectTax", 0 }, { "FuturePoint", "" },
                    { "OrderNo", lot.orderNumber }, { "SeqNo", lot.fillId },
                    { "PayDate", SettlementDate(lot.tradeDate) }, { "ExpireDate", "" }, { "MargincallDate", "" },
                    { "MaturityDate", "" }, { "DifferAmt", (price - lot.price) * lot.quantity }, { "ExpectInt", 0 },
                    { "MarginInt", 0 }, { "AssureInt", 0 }, { "DepositValue", 0 } });
    });
    xml.Close();
}

// What secures the loans of an account, in percent of what it owes.
struct Maintenance {
    // Both sums grow with Add, so one object can stand for a single stake or a whole account.
    // Ratio divides by owed and needs at least one stake added first.
    Decimal secured, owed;
    Decimal Ratio() const { return secured * 100 / owed; }

    // A margin stake is secured by the shares and owes the loan; a short one is secured by its
    // proceeds plus the deposit and owes the shares at today's price. With a MarginShare of 0.4, a
    // margin cost of 100,000 now worth 120,000 gives 120,000 / 60,000, or 200 percent. With a
    // ShortDeposit of 0.9, a short cost of 100,000 now worth 95,000 gives 190,000 / 95,000, also
    // 200. A rising price thus helps the first and hurts the second.
    void Add(const Stake& stake, Decimal price)
    {
        bool isMargin = stake.kind == StakeKind::Margin;
        Decimal value = price * stake.quantity;
        secured += isMargin ? value : stake.Cost() * (Decimal(1) + ShortDeposit);
        owed += isMargin ? LoanOf(stake) : value;
    }
};

void QueryCreditPositions(PageRequest& request, XmlWriter& xml)
{
    std::map<std::string, Maintenance> totals;
    // A first pass over the stakes is needed because each row shows the ratio of its whole
    // account, which is known only after the last stake has been added.
    ForEachStock(request, [&](const Account& account, const Stake& stake, Decimal price) {
        if (IsOnCredit(stake.kind))
            totals[account.Id()].Add(stake, price);
    });
    xml.Open("Data");
    // This pass uses the same filters as the first, so an account that gets here already has its
    // entry in totals. If the filters differed, the lookup could create an empty entry and Ratio
    // would divide by zero.
    ForEachStock(request, [&](const Account& account, const Stake& stake, Decimal price) {
        if (!IsOnCredit(stake.kind))
            return;
        bool isMargin = stake.kind == StakeKind::Margin;
        // Loan and guarantee exclude each other: a margin stake has only the first, a short one
        // only the second, and the other is written as zero.
        Decimal loan = isMargin ? LoanOf(stake) : Decimal();
        Decimal guarantee = isMargin ? Decimal() : stake.Cost() * ShortDeposit;
        // Holds this stake alone, for Ratio; TotalRatio comes from the sums of the account.
        Maintenance own;
        own.Add(stake, price);
        xml.Element("Row",
            { { "TDate", stake.lots.front().tradeDate }, { "AID", account.Id() },
                { "Type", KindNumber(stake.kind, stake.isShort) }, { "StockID", stake.instrument.code },
                { "StockName", stake.instrument.name }, { "MatchQty", stake.quantity },
                { "Price", stake.Cost() / stake.quantity }, { "Ratio", own.Ratio() },
                { "TotalRatio", totals[account.Id()].Ratio() }, { "CRAmount", loan },
                { "DBAmount", isMargin ? Decimal() : stake.Cost() }, { "DBGuarantee", guarantee },
                { "Qty", stake.quantity }, { "CRQty", isMargin ? stake.quantity : Decimal() },
                { "DBQty", isMargin ? Decimal() : stake.quantity } });
    });
    xml.Close();
}

void QueryQuotas(PageRequest& request, XmlWriter& xml)
{
    std::string date = request.Books().TradeDate();
    xml.Open("Data");
    for (auto& instrument : request.Books().Prices().List(Market::Stocks)) {
        // Emerging stocks are never listed. An empty first parameter asks for all the others, and
        // a code for that one only. The quotas and percentages in the row are the same fixed
        // figures for each stock.
        if (instrument.isEmerging || (!request.P(0).empty() && request.P(0) != instrument.code))
            continue;
        xml.Element("Row",
            { { "StockID", instrument.code }, { "StockName", instrument.name }, { "Qty1", 2000 }, { "Qcurrent1", 2000 },
                { "Marge1", 40 }, { "Qty2", 500 }, { "Qcurrent2", 500 }, { "Marge2", 90 },
                { "lastDate", NextTradeDate(date, -1) }, { "TDate", date }, { "Stop1", "N" }, { "Stop2", "N" },
                { "DateTrade", "Y" }, { "Date1", "" }, { "Date2", "" }, { "Reason", "" } });
    }
    xml.Close();
}

// One row for each closed stock position, chosen by the date on which it was closed; the date of
// opening plays no part.
void QueryGains(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    for (auto& closing : request.Books().Closings()) {
        if (!IsAsked(request, closing.account) || closing.instrument.market != Market::Stocks
            || !IsBetween(closing.closed.tradeDate, request.P(0), request.P(1)))
            continue;
        // A short position is opened by the sale and closed by the purchase, so the two lots swap
        // places. After this the costs can be worked out in one way for both directions.
        const Lot& bought = closing.wasShort ? closing.closed : closing.opened;
        const Lot& sold = closing.wasShort ? closing.opened : closing.closed;
        // Fees raise the cost of the purchase, while fees and tax lower the proceeds. Buying 1000
        // at 50 with a fee of 71 gives a Bcost of 50,071; selling them at 55 with a fee of 78 and
        // a tax of 165 gives an Scost of 54,757. The gain is taken from the closing as recorded,
        // and BS is the side of the trade that closed it.
        xml.Element("Row",
            { { "TDate", closing.closed.tradeDate }, { "AID", closing.account }, { "StockID", closing.instrument.code },
                { "StockName", closing.instrument.name }, { "OrderNo", closing.closed.orderNumber }, { "TT", "0" },
                { "OT", KindNumber(closing.kind, closing.wasShort) }, { "Qty", closing.closed.quantity },
                { "Price", closing.closed.price }, { "Fee", bought.fee + sold.fee }, { "Tax", bought.tax + sold.tax },
                { "Bcost", bought.price * bought.quantity + bought.fee },
                { "Scost", sold.price * sold.quantity - sold.fee - sold.tax }, { "Benefit", closing.gain },
                { "Custname", request.Books().FindAccount(closing.account)->setup.name },
                { "BS", closing.wasShort ? "B" : "S" } });
    }
    xml.Close();
}

// Values each open stock position as if it were closed now at the last price, with the fee and tax
// that this would cost.
void QueryOpenGains(PageRequest& request, XmlWriter& xml)
{
    // Read once, so all rows carry the same time of change.
    Time now = request.Books().Now();
    xml.Open("Data");
    ForEachStock(request, [&](const Account& account, const Stake& stake, Decimal price) {
        Decimal value = price * stake.quantity;
        Decimal fee = StockFeeOf(value);
        Decimal tax = stake.isShort ? Decimal() : StockTaxOf(stake.instrument, value); // a short one has paid it
        Decimal cost = stake.Cost();
        // Shares already tied up in orders that would close the position: purchases for a short
        // one, sales otherwise, in whole lots and odd lots together. WQty is what remains, so 3000
        // held with 1000 on sale shows 2000.
        Decimal closing
            = stake.isShort ? stake.whole.buying + stake.odd.buying : stake.whole.selling + stake.odd.selling;
        // A short position gains when the value falls below the cost, a long one when it rises
        // above. What was paid at the opening comes off in both cases. A long cost of 50,000 with
        // 71 paid, now worth 55,000 with a fee of 78 and a tax of 165, gains 4,686.
        Decimal gain = (stake.isShort ? cost - value - fee : value - cost - fee - tax) - stake.Paid();
        xml.Element("Row",
            { { "TDate", stake.lots.front().tradeDate }, { "StockID", stake.instrument.code },
                { "StockName", stake.instrument.name },
                { "TT", TradedNow(request, stake.instrument).isEmerging ? "5" : "0" },
                { "OT", KindNumber(stake.kind, stake.isShort) }, { "InfoQty", stake.previous },
                { "Qty", stake.quantity }, { "WQty", stake.quantity - closing }, { "avgCost", cost / stake.quantity },
                { "Benefit", gain }, { "CustName", account.setup.name }, { "MachAcc", value }, { "Fee", fee },
                { "Tax", tax }, { "SCost", value - fee - tax }, { "Bcost", stake.isShort ? cost : cost + stake.Paid() },
                { "Amt", value }, { "Price", price }, { "BS", stake.isShort ? "S" : "B" },
                { "ModifyTime", now.ClockText() }, { "ModifyDate", now.DateText() }, { "ModifyTime2", "" },
                { "ModifyCost", "" }, { "Cramt", stake.kind == StakeKind::Margin ? LoanOf(stake) : Decimal() },
                { "Crrate", 0 }, { "Dnamt", stake.isShort ? cost : Decimal() },
                { "Gtamt", stake.isShort ? cost * ShortDeposit : Decimal() }, { "Dnint", 0 }, { "Gtint", 0 },
                { "Mrate", 0 }, { "CmioAmt", 0 },
                { "CRSelfAmt", stake.kind == StakeKind::Margin ? cost * MarginShare : Decimal() } });
    });
    xml.Close();
}

// Shared by QueryStatement and QueryTodayStatement, which differ only in the fills they pass. The
// order of the fills matters, because TotalNet runs on from row to row.
void WriteStatement(PageRequest& request, const std::vector<FillOfOrder>& fills, XmlWriter& xml)
{
    Decimal total;
    xml.Open("Data");
    for (auto& fill : fills) {
        auto& [trade, order] = fill;
        Decimal shares = trade->quantity * order->unit;
        Decimal net = fill.fill->money;
        // Added before the row is built, so that TotalNet includes the row's own amount: nets of
        // -50,071 and 54,757 show totals of -50,071 and 4,686.
        total += net;
        Attributes row = { { "TDate", trade->tradeDate }, { "TTime", trade->time.ClockText() }, { "Action", 5 },
            { "StockID", order->symbol }, { "StockName", NameOf(request, Market::Stocks, order->symbol) },
            { "TT", order->tradeType }, { "OT", order->orderType }, { "BS", order->side }, { "Qty", shares },
            { "Price", trade->price }, { "Net", net }, { "F1", trade->price * shares }, { "F2", trade->fee },
            { "F3", trade->tax } };
        // These columns are always zero here. They are appended between the two lists so that F1
        // to F16 stand together in the row.
        for (const char* name : { "F4", "F5", "F6", "F7", "F8", "F9", "F10", "F11", "F12", "F13", "F14", "F15", "F16" })
            row.push_back({ name, 0 });
        std::string payDate = SettlementDate(trade->tradeDate);
        // The signed net is split into two amounts that are never negative: -50,071 gives an InAmt
        // of 0 and an OutAmt of 50,071.
        Append(row,
            { { "ChargeNo", trade->id }, { "PayDate", payDate }, { "PayDate2", payDate }, { "TakeDate", payDate },
                { "CID", order->clientId }, { "SID", "" }, { "EraseDate", "" }, { "EraseSeqNo", "" },
                { "OrgTDate", "" }, { "DayTradeGain", 0 }, { "DateTradeNet", 0 }, { "InAmt", std::max(net, Decimal()) },
                { "OutAmt", std::max(-net, Decimal()) }, { "Source", order->source }, { "Cost", trade->price * shares },
                { "Benefit", 0 }, { "OrderNo", order->number }, { "TotalNet", total } });
        xml.Element("Row", row);
    }
    xml.Close();
}

void QueryStatement(PageRequest& request, XmlWriter& xml)
{
    WriteStatement(request, FillsBetween(request, Market::Stocks), xml);
}
void QueryTodayStatement(PageRequest& request, XmlWriter& xml)
{
    WriteStatement(request, FillsOf(request, Market::Stocks), xml);
}

// Sends the rows of the request back as they came, the first four values of each under their
// names; nothing is kept. The page is marked Batch in PageTable because it works on request.rows.
void StoreContacts(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    for (auto& row : request.rows)
        xml.Element("Row",
            { { "BID", PageRequest::ValueAt(row, 0) }, { "AID", PageRequest::ValueAt(row, 1) },
                { "Phone", PageRequest::ValueAt(row, 2) }, { "Email", PageRequest::ValueAt(row, 3) } });
    xml.Close();
}

// Changes nothing and answers with an empty error code and message, whatever was sent.
void SetAverage(PageRequest&, XmlWriter& xml)
{
    xml.Open("Data");
    xml.Element("Row", { { "ErrCode", "" }, { "ErrMsg", "" } });
    xml.Close();
}

// Public offers. Each begins every day, and keeps its dates for whoever has subscribed, until lots are drawn.

struct Offer {
    // The code identifies the offer: it is what requests send in their first parameter and what
    // becomes part of the key in request.core.subscriptions.
    const char* code;
    const char* name;
    int price;
    int shares;
};

constexpr Offer Offers[] = { { "6901", "示範申購甲", 45, 1000 }, { "6902", "示範申購乙", 120, 1000 } };

// With no holidays, a subscription made on Monday can be cancelled through Tuesday, shows its
// result on Thursday and is over on Friday, when the offer can be taken again.
constexpr int LastDay = 1, LotsDay = 3; // trading days after the first

// The day on which the account subscribed; empty once that is over.
std::string SubscribedOn(PageRequest& request, const std::string& code)
{
    // The key is the account, a space and the code. Subscribe and Unsubscribe build the same key,
    // so a change to its form has to be made in all three.
    auto& days = request.core.subscriptions;
    auto day = days.find(request.Single().Id() + " " + code);
    // The search result is tested first, since an absent entry has no date to read. An entry past
    // its time is not erased but treated as absent, and a new subscription overwrites it. Dates
    // are compared as text here and in the other functions.
    bool isOver = day == days.end() || NextTradeDate(day->second, LotsDay) < request.Books().TradeDate();
    return isOver ? "" : day->second;
}

// Expects the day from SubscribedOn, so an absent or expired subscription arrives as an empty text
// and gives false. The last day itself still counts.
bool CanUnsubscribe(PageRequest& request, const std::string& day)
{
    return !day.empty() && request.Books().TradeDate() <= NextTradeDate(day, LastDay);
}

void ListOffers(PageRequest& request, XmlWriter& xml)
{
    std::string today = request.Books().TradeDate();
    xml.Open("Data");
    for (auto& offer : Offers) {
        // The dates of an offer start from the day of subscription if there is one, and otherwise
        // from today, so an offer not yet taken moves on with each trading day.
        auto day = SubscribedOn(request, offer.code), date = day.empty() ? today : day;
        bool isTaken = !day.empty();
        // An offer not taken is open. One that is taken stays accepted until the day of the lots,
        // and on that day it always shows as not drawn.
        auto status = !isTaken ? "可申購" : NextTradeDate(day, LotsDay) == today ? "未中籤" : "已申購";
        Attributes row = { { "StockID", offer.code }, { "StockName", offer.name }, { "StockType", "初上市" },
            { "TDate", date }, { "OID", isTaken ? offer.code : "" }, { "Status", status },
            { "Msg", Demo(isTaken ? status : "") }, { "Memo", Demo("虛構標的") }, { "CanOrder", !isTaken },
            { "CanCancel", CanUnsubscribe(request, day) }, { "Price", offer.price }, { "Price2", offer.price + 20 },
            { "Qty1", offer.shares }, { "Qty2", 1500 }, { "Qty3", 0 }, { "Broker", "示範證券" }, { "CancelQty", 0 } };
        const char* names[] = { "Date1", "Date2", "Date3", "Date4", "Date5", "Date6", "Date7" };
        // Date1 is the starting day itself and Date2 to Date7 are the next six trading days.
        for (int i = 0; i < 7; ++i)
            row.push_back({ names[i], i ? NextTradeDate(date, i) : date });
        xml.Element("Row", row);
    }
    xml.Close();
}

// Pages of text

class HtmlPage {
public:
    // Starts a page with an open table. Rows are added with Add, and Write supplies the closing
    // tags, so m_text is not complete HTML before that. The title goes in as markup, without the
    // escaping that rows get; the handlers here pass fixed texts.
    explicit HtmlPage(const std::string& title)
        : m_text("<html><head><meta charset=\"big5\"><title>" + title
              + "</title><style>:root{color-scheme:light dark}body{font-family:sans-serif}"
                "table{border-collapse:collapse}td,th{border:1px solid #8888;padding:4px 10px;text-align:right}"
                "th{text-align:left}p.demo{opacity:.7}</style></head><body><h2>"
              + title + "</h2><p class=\"demo\">" + Demo("以下均為虛構資料") + "</p><table>")
    {
    }
    // The type of the argument decides the look: a Value is shown just as its text, while the
    // Decimal overloads put commas between the thousands. An account number must therefore be
    // passed as text.
    void Add(const std::string& name, const Value& value) { AddRow(name, { std::string(value.Text()) }); }
    void Add(const std::string& name, Decimal amount) { AddRow(name, { Group(amount) }); }
    void Add(const std::string& name, const std::string& currency, Decimal amount)
    {
        AddRow(name, { currency, Group(amount) });
    }
    // The end of the page goes onto a copy, which leaves the object unchanged.
    void Write(XmlWriter& xml) const { xml.AddData(m_text + "</table></body></html>"); }

private:
    static std::string Group(Decimal amount)
    {
        constexpr int Digits = 3;
        auto text = amount.ToText();
        // Here first is 1 when there is a minus sign and 0 otherwise, and place starts at the
        // decimal point, or at the end of a whole number.
        int first = text.starts_with('-'), place = int(std::min(text.find('.'), text.size()));
        // Works from right to left, so an inserted comma never shifts the positions still to come.
        // In "-1234567.5" place goes from 8 to 5 and 2, giving "-1,234,567.5". In "-123" it goes
        // from 4 to 1, which is not beyond the sign, so no comma follows the minus.
        while ((place -= Digits) > first)
            text.insert(std::size_t(place), ",");
        return text;
    }
    void AddRow(const std::string& name, std::initializer_list<std::string> cells)
    {
        // Name and cells are escaped here, so callers pass plain text. A single cell spans two
        // columns to line up with the rows that have a currency and an amount.
        m_text += "<tr><th>" + XmlEscape(name) + "</th>";
        for (auto& cell : cells)
            m_text += (cells.size() == 1 ? "<td colspan=\"2\">" : "<td>") + XmlEscape(cell) + "</td>";
        m_text += "</tr>";
    }

    std::string m_text;
};

// Both checks come before the entry is written, so a refused request leaves the subscriptions as
// they were.
void Subscribe(PageRequest& request, XmlWriter& xml)
{
    auto offer
        = std::find_if(std::begin(Offers), std::end(Offers), [&](auto& known) { return request.P(0) == known.code; });
    if (offer == std::end(Offers))
        throw PageError { "E103", "查無此申購標的" };
    if (!SubscribedOn(request, offer->code).empty())
        throw PageError { "E060", "已申購過此標的" };
    // Assignment through the key either adds an entry or replaces one that is over. The date
    // stored here is the start for the cancelling limit and the day of the lots.
    request.core.subscriptions[request.Single().Id() + " " + offer->code] = request.Books().TradeDate();
    HtmlPage page("申購委託");
    page.Add("標的", std::string(offer->code) + " " + offer->name);
    page.Add("結果", "申購委託已受理");
    page.Write(xml);
}

void Unsubscribe(PageRequest& request, XmlWriter& xml)
{
    // The code needs no check against Offers: an unknown one has no subscription, so its day is
    // empty and it is refused in the same way as a late request.
    if (!CanUnsubscribe(request, SubscribedOn(request, request.P(0))))
        throw PageError { "E061", "查無此申購委託，或已過截止日" };
    // With the entry gone, SubscribedOn finds nothing and the offer can be taken again at once.
    request.core.subscriptions.erase(request.Single().Id() + " " + request.P(0));
    HtmlPage page("取消申購");
    page.Add("標的", request.P(0));
    page.Add("結果", "申購委託已取消");
    page.Write(xml);
}

void ShowAccount(PageRequest& request, XmlWriter& xml)
{
    HtmlPage page("帳戶資料");
    for (Account* account : request.accounts) {
        page.Add("帳號", account->Id());
        page.Add("姓名", account->setup.name);
        // An account shows two rows for each currency it holds, the balance at the bank and the
        // part of its cash that is free.
        for (auto& [currency, cash] : account->cash) {
            page.Add("餘額 " + currency, request.Books().BankBalance(*account, currency));
            page.Add("可用餘額 " + currency, request.Books().FreeCash(*account, currency));
        }
    }
    page.Write(xml);
}

void QueryQuota(PageRequest& request, XmlWriter& xml)
{
    const Account& account = request.Single();
    // The part in use is not stored but derived: cash of 1,000,000 with 700,000 free means 300,000
    // used. Used and Left therefore always add up to Limit.
    Decimal left = request.Books().FreeCash(account, "TWD"), used = account.Cash("TWD") - left;
    xml.Open("Data",
        { { "Limit", account.Cash("TWD") }, { "Used", used }, { "Left", left },
            { "TDate", request.Books().TradeDate() } });
    xml.Element(
        "Row", { { "AID", account.Id() }, { "Limit", account.Cash("TWD") }, { "Used", used }, { "Left", left } });
    xml.Close();
}

void QueryWarnings(PageRequest&, XmlWriter& xml)
{
    // An empty Data element stands for an empty list. PageTable uses this handler for three pages.
    xml.Element("Data");
}

// Futures

void ShowEquity(PageRequest& request, XmlWriter& xml)
{
    HtmlPage page("期貨權益數");
    for (Account* account : request.accounts) {
        // Futures have a trade date of their own, asked for by market, so the stock date used
        // elsewhere must not be put in its place.
        Equity equity = request.Books().EquityOf(*account, request.Books().TradeDateOf(Market::Futures));
        page.Add("帳號", account->Id());
        page.Add("帳戶餘額", "TWD", equity.cash);
        page.Add("未平倉損益", "TWD", equity.gain);
        page.Add("權益數", "TWD", equity.Total());
        page.Add("原始保證金", "TWD", equity.margin);
        page.Add("委託保證金", "TWD", equity.reserved);
        page.Add("可動用保證金", "TWD", equity.Free());
        page.Add("選擇權市值", "TWD", equity.premium);
    }
    page.Write(xml);
}

void ShowFuturesStatement(PageRequest& request, XmlWriter& xml)
{
    HtmlPage page("期貨對帳單");
    // Date, symbol, side and quantity together form the label of the row, and the price is its
    // value.
    for (auto& [trade, order] : FillsBetween(request, Market::Futures))
        page.Add(
            trade->tradeDate + " " + order->symbol + (IsBuy(order->side) ? " 買 " : " 賣 ") + trade->quantity.ToText(),
            trade->price);
    page.Write(xml);
}

// Writes the equity of one account on one futures trade date. It calls Single, so the pages that
// lead here are entered as OneAccount in PageTable.
void WriteEquity(PageRequest& request, const std::string& date, XmlWriter& xml)
{
    const Account& account = request.Single();
    Equity equity = request.Books().EquityOf(account, date);
    Decimal deposited, withdrawn;
    // Moves are split by their sign, and withdrawn keeps its minus: +500 and -200 give an F7 of
    // 500 and an F8 of -200.
    for (auto& move : request.Books().CashMoves())
        if (move.account == account.Id() && move.tradeDate == date)
            (move.amount > 0 ? deposited : withdrawn) += move.amount;
    xml.Element("Row",
        { { "Date", date }, { "TDate", date }, { "AID", account.Id() }, { "Currency", "TWD" },
            { "Amount", equity.Total() }, { "F1", equity.cash }, { "F2", equity.gain }, { "F3", equity.Total() },
            { "F4", equity.margin }, { "F5", equity.Free() }, { "F6", equity.premium }, { "F7", deposited },
            { "F8", withdrawn }, { "F9", equity.reserved }, { "F10", 0 }, { "F11", 0 } });
}

// Of each trade date since the account's first trade, the last one first.
void QueryEquity(PageRequest& request, XmlWriter& xml)
{
    // The range begins at the earliest trade date among the cash moves of the account. Without any
    // moves it consists of the current date alone.
    std::string date = request.Books().TradeDateOf(Market::Futures), first = date;
    for (auto& move : request.Books().CashMoves())
        if (IsAsked(request, move.account))
            first = std::min(first, move.tradeDate);
    xml.Open("Data");
    // Steps back by trading days, so days without trading get no row. The two parameters filter
    // the dates within the loop and do not shorten it.
    for (; date >= first; date = NextTradeDate(date, -1))
        if (IsBetween(date, request.P(0), request.P(1)))
            WriteEquity(request, date, xml);
    xml.Close();
}

void QueryMarginCalls(PageRequest& request, XmlWriter& xml)
{
    std::string today = request.Books().TradeDateOf(Market::Futures);
    Equity equity = request.Books().EquityOf(request.Single(), today);
    xml.Open("Data");
    // A row appears only when the equity is strictly below the margin: 90,000 against 100,000
    // gives one, exactly 100,000 gives none. An empty Data thus means that there is no call.
    if (equity.Total() < equity.margin)
        WriteEquity(request, today, xml);
    xml.Close();
}

void QueryMargins(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    // An empty first parameter lists all futures. The margin to be kept is 77 percent of the
    // deposit, so 100,000 gives 77,000.
    for (auto& instrument : request.Books().Prices().List(Market::Futures))
        if (request.P(0).empty() || request.P(0) == instrument.code)
            xml.Element("Row",
                { { "CommID", instrument.code }, { "CommName", instrument.name }, { "Deposit", instrument.margin },
                    { "KeepDeposit", instrument.margin * Decimal(0.77) } });
    xml.Close();
}

void QueryFuturesStatement(PageRequest& request, XmlWriter& xml)
{
    std::string text;
    xml.Open("Data");
    // Rows and plain text are built in the same pass, so both hold the same fills in the same
    // order. F7 is the cost as a negative amount: a fee of 50 and a tax of 20 give -70.
    for (auto& [trade, order] : FillsBetween(request, Market::Futures)) {
        xml.Element("Row",
            { { "TDate", trade->tradeDate }, { "F1", order->symbol }, { "F2", trade->quantity }, { "F3", order->side },
                { "F4", trade->price }, { "F5", trade->fee }, { "F6", trade->tax },
                { "F7", -(trade->fee + trade->tax) }, { "F8", "" }, { "Currency", order->currency },
                { "BillPrice", trade->price }, { "OrderNo", order->number } });
        text += trade->tradeDate + " " + order->symbol + " " + order->side + " " + trade->quantity.ToText() + " @ "
            + trade->price.ToText() + "\n";
    }
    xml.Close();
    // The text follows the closed Data element, as a second form of the statement beside the rows.
    xml.AddData(Demo("期貨對帳單") + "\n" + text);
}

void QueryDeposits(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    Account& account = request.Single();
    // The broker's number is the first four characters of the account's id. Cash is the only
    // deposit listed, with a RefPrice of 1, so its market value equals its amount.
    xml.Element("Row",
        { { "ClearDate", request.Books().TradeDate() }, { "BrokerID", account.Id().substr(0, 4) }, { "IB", "" },
            { "ForeignNo", "" }, { "ForeignAgent", "" }, { "StockID", "TWD" }, { "StockName", "現金" },
            { "DepositAMT1", account.Cash("TWD") }, { "DepositAMT2", request.Books().FreeCash(account, "TWD") },
            { "MarketValue", account.Cash("TWD") }, { "RefPrice", 1 } });
    xml.Close();
}

// Withdrawals: p0 currency, p1 amount, p2 bank, p3 bank account; cancelled by their id.

void QueryBankAccounts(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    // One row for each currency of an account. The bank account is made up of the id and the
    // currency, and Amount is what could be withdrawn now.
    for (Account* account : request.accounts)
        for (auto& [currency, cash] : account->cash)
            xml.Element("Row",
                { { "BankNo", "900" }, { "BankAccount", account->Id() + "-" + currency }, { "Currency", currency },
                    { "BankName", "模擬交割銀行" }, { "AID", account->Id() },
                    { "Amount", request.Books().Withdrawable(*account, currency) } });
    xml.Close();
}

// Checks the amount, takes the money and only then records the withdrawal. The result refers to
// the entry inside request.core.withdrawals, so it should be used before that list changes.
Withdrawal& Withdraw(PageRequest& request)
{
    Account& account = request.Single();
    bool isNumber = false;
    Decimal amount = Decimal::Parse(request.P(1), &isNumber);
    // An empty currency means TWD.
    std::string currency = request.P(0).empty() ? "TWD" : request.P(0);
    // Text that is not a number, zero and negative amounts are refused alike. A negative amount
    // would otherwise turn into a deposit once its sign is changed below.
    if (!isNumber || amount <= 0)
        throw PageError { "E062", "出金金額錯誤" };
    // The amount is negated because the money leaves the account. A refusal ends the request
    // before a record exists, so the list holds no withdrawal that was never booked.
    if (Refusal refusal = request.Books().MoveCash(account, currency, -amount, "出金"))
        throw PageError { refusal.code, refusal.text };
    return request.core.withdrawals.emplace_back(Withdrawal { request.core.NewId("W"), account.Id(),
        request.Books().TradeDate(), request.Books().Now(), currency, amount, request.P(2), request.P(3) });
}

Withdrawal& CancelWithdrawal(PageRequest& request)
{
    Account& account = request.Single();
    for (auto& withdrawal : request.core.withdrawals) {
        // Both the id and the account must match. The id of another account's withdrawal therefore
        // ends in the same "not found" error as an unknown one.
        if (withdrawal.id != request.P(0) || withdrawal.account != account.Id())
            continue;
        // Cancelling works once, and only on the trade date of the request.
        if (withdrawal.isCancelled || withdrawal.tradeDate != request.Books().TradeDate())
            throw PageError { "E063", "此筆出金已無法取消" };
        // The entry stays in the list with this mark, so it can still be shown, and a second
        // attempt stops at the check above instead of returning the money twice.
        withdrawal.isCancelled = true;
        request.Books().MoveCash(account, withdrawal.currency, withdrawal.amount, "取消出金");
        return withdrawal;
    }
    throw PageError { "E064", "查無此出金申請" };
}

// The common answer to applying and cancelling, which gives the id that a later cancellation has
// to send.
void WriteWithdrawal(const Withdrawal& withdrawal, XmlWriter& xml)
{
    xml.Open("Data");
    xml.Element("Row",
        { { "Code", "" }, { "Msg", Demo("申請已受理") }, { "OID", withdrawal.id }, { "Amount", withdrawal.amount } });
    xml.Close();
}

void ApplyWithdrawal(PageRequest& request, XmlWriter& xml)
{
    // The withdrawal is made before anything is written, so a PageError leaves no half-finished
    // Data element behind. EndWithdrawal relies on the same order.
    WriteWithdrawal(Withdraw(request), xml);
}
void EndWithdrawal(PageRequest& request, XmlWriter& xml)
{
    WriteWithdrawal(CancelWithdrawal(request), xml);
}

// Serves two pages: with isToday set it lists the withdrawals of the current trade date, without
// it all the others. No withdrawal appears in both.
void WriteWithdrawals(PageRequest& request, bool isToday, XmlWriter& xml)
{
    std::string today = request.Books().TradeDate();
    xml.Open("Data");
    for (auto& withdrawal : request.core.withdrawals) {
        // The date range from the parameters applies to today's list as well.
        if (!IsAsked(request, withdrawal.account) || (withdrawal.tradeDate == today) != isToday
            || !IsBetween(withdrawal.tradeDate, request.P(0), request.P(1)))
            continue;
        // The status is worked out at the time of asking: a withdrawal not cancelled counts as
        // accepted on its own trade date and as paid out afterwards.
        std::string status = withdrawal.isCancelled ? "已取消" : isToday ? "已受理" : "已出金";
        // Mirrors the conditions in CancelWithdrawal; if one changes, the other must follow, or
        // the row would offer a cancellation that is refused.
        bool canCancel = isToday && !withdrawal.isCancelled;
        xml.Element("Row",
            { { "AID", withdrawal.account }, { "TDate", withdrawal.tradeDate }, { "OID", withdrawal.id },
                { "FuncID", "W" }, { "WD", "W" }, { "Amount", withdrawal.amount }, { "Currency", withdrawal.currency },
                { "BankNo", withdrawal.bank }, { "BankAccount", withdrawal.bankAccount },
                { "BankName", "模擬交割銀行" }, { "Status", status }, { "Type", "0" },
                { "TTime", withdrawal.time.ClockText() }, { "CID", "" }, { "Source", "5" }, { "Action", canCancel },
                { "Code", "" }, { "CodeMsg", Demo(status) }, { "CreateTime", withdrawal.time },
                { "CanModify", canCancel }, { "State", withdrawal.isCancelled ? 4 : 1 },
                { "ConfirmDate", withdrawal.tradeDate }, { "ConfirmTime", withdrawal.time.ClockText() },
                { "WebID", "" }, { "ApplyDate", withdrawal.tradeDate } });
    }
    xml.Close();
}

void QueryWithdrawals(PageRequest& request, XmlWriter& xml)
{
    WriteWithdrawals(request, true, xml);
}
void QueryOldWithdrawals(PageRequest& request, XmlWriter& xml)
{
    WriteWithdrawals(request, false, xml);
}

// "ePositionlist" and "ePositionList" differ only in one capital letter and lead to different
// handlers, so names must be compared with regard to case. Handlers that call request.Single() are
// entered as OneAccount or Signed, and those under ManyAccounts go through request.accounts or
// IsAsked; a new entry should keep to this. Several names may share a handler.
constexpr Page PageTable[] = {
    { "eTransMoney", ManyAccounts, QuerySettlements },
    { "eBankBalance", ManyAccounts, QueryBankBalance },
    { "ePayMoney", ManyAccounts, QueryPayments },
    { "eCredit", OneAccount, QueryCredit },
    { "ePositionlist", ManyAccounts, QueryLoans },
    { "ePositionList", ManyAccounts, QueryCreditPositions },
    { "eRtQuota", ManyAccounts, QueryQuotas },
    { "eGains", ManyAccounts, QueryGains },
    { "eGainlist", ManyAccounts, QueryGains },
    { "eUnGains", ManyAccounts, QueryOpenGains },
    { "eTrans", ManyAccounts, QueryStatement },
    { "eRtTrans", ManyAccounts, QueryTodayStatement },
    { "eContactPersonal", ManyAccounts | Batch, StoreContacts },
    { "eIavg", ManyAccounts, SetAverage },
    { "eQueryUnderwriting", OneAccount, ListOffers },
    { "eListUnderwriting", OneAccount, ListOffers },
    { "eOrderUnderwriting", Signed, Subscribe },
    { "eCancelUnderwriting", Signed, Unsubscribe },
    { "eAccountStatusHtm", ManyAccounts, ShowAccount },
    { "eQueryAccountHtm", ManyAccounts, ShowAccount },
    { "eQuota", OneAccount, QueryQuota },
    { "eCaveator", ManyAccounts, QueryWarnings },
    { "eCaveatorGroup", ManyAccounts, QueryWarnings },
    { "efEquity", ManyAccounts, ShowEquity },
    { "efmergeTrans", ManyAccounts, ShowFuturesStatement },
    { "efHisEquity", OneAccount, QueryEquity },
    { "efMarginpress", OneAccount, QueryMarginCalls },
    { "efQueryMargin", ManyAccounts, QueryMargins },
    { "efTrans", ManyAccounts, QueryFuturesStatement },
    { "efDeposit", OneAccount, QueryDeposits },
    { "efCoverCall", ManyAccounts, QueryWarnings },
    { "efPayBankAccount", ManyAccounts, QueryBankAccounts },
    { "efWithdrawBankAccount", ManyAccounts, QueryBankAccounts },
    { "efWithdrawAmount", ManyAccounts, QueryBankAccounts },
    { "efWithdrawApply", Signed, ApplyWithdrawal },
    { "efWithdrawCancel", Signed, EndWithdrawal },
    { "efQueryWithdraw", ManyAccounts, QueryWithdrawals },
    { "efQueryHisWithdraw", ManyAccounts, QueryOldWithdrawals },
    { "eHKWithdraw", OneAccount, ApplyWithdrawal },
    { "eHKWithdrawCancel", OneAccount, EndWithdrawal },
    { "eHKQueryWithdraw", ManyAccounts, QueryWithdrawals },
    { "eHKQueryHisWithdraw", ManyAccounts, QueryOldWithdrawals },
};

}

// The one function here that is visible from outside. The span points into a constant table that
// lasts as long as the program, so it can be kept without copying.
std::span<const Page> MoneyPages()
{
    return PageTable;
}

}
