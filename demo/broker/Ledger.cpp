/*
 * Plays the part of a broker and its exchanges: it checks orders, matches them against the prices
 * of the day and books what is filled into holdings and cash. Place takes an order through Check
 * and reserves what it needs. Live moves the clock, and each Step updates the states of the open
 * orders and has MatchAll fill them by way of FillOrder and ApplyLeg. The orders of the day live
 * in `m_entries`, to which `m_byId`, `m_byNumber` and `m_open` point until StartDay rebuilds them.
 * A change to what remains of an order has to be followed by UpdateReserve.
 */
#include "demo/broker/Ledger.h"

#include "demo/broker/Text.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace broker {

namespace {

// An order stays this long in State::Taken before it can be matched, and Live moves by the same
// step while it has such work.
constexpr int TakenMs = 200;
constexpr int ResetHour = 2;
constexpr int FirstOddMatch = 91000;
constexpr int FuturesClose = 1345, LastStockAuction = 1430, FirstHongKongOrder = 900; // hhmm
constexpr int ClosingAuction = 10; // of Hong Kong, in minutes

const Decimal OptionTax(0.001);
const Decimal DayTradeTax(0.0015); // at most, of what is bought and sold with cash on one day
const Decimal ForeignFee(0.005);

constexpr auto SellFirst = "16"; // and buy back on the same day

// The order type counts before the M of the side: "MS" with type "0" sells short and "MB" with "0"
// buys on margin, but "MS" with "5" sells from a margin stake.
StakeKind KindOf(const Order& order)
{
    if (order.market != Market::Stocks)
        return StakeKind::Position;
    if (order.orderType == SellFirst)
        return StakeKind::SoldFirst;
    if (order.orderType == "6" || order.orderType == "2" || order.orderType == "4")
        return StakeKind::Short;
    if (order.orderType == "5" || order.orderType == "1" || order.orderType == "3" || order.side[0] == 'M')
        return order.side == "MS" && order.orderType == "0" ? StakeKind::Short : StakeKind::Margin;
    return StakeKind::Cash;
}

bool IsOddLot(const Order& order)
{
    return order.market == Market::Stocks && (order.tradeType == "1" || order.tradeType == "3");
}

bool IsAtClosingPrice(const Order& order)
{
    return order.market == Market::Stocks && order.tradeType == "2";
}

bool IsBoardLot(const Instrument& instrument, const std::string& tradeType)
{
    return instrument.market == Market::Stocks && !instrument.isEmerging && tradeType == "0";
}

// Odd lots and orders at the closing price.
bool IsAfterClose(const Order& order)
{
    return order.market == Market::Stocks && (order.tradeType == "1" || order.tradeType == "2");
}

// What an order names instead of a price is that of its day.
void TakeDaysPrice(Order& order, const Quote& quote)
{
    if (order.market != Market::Stocks)
        return;
    // Other price types keep the price that came with the order. Check calls this, and Step does
    // so again when a waiting order is taken, because the limits may have changed by then.
    if (order.priceType == "1")
        order.price = quote.upperLimit;
    else if (order.priceType == "2")
        order.price = quote.lowerLimit;
    else if (order.priceType == "3")
        order.price = quote.reference;
}

// They are held before the first session and after the last one.
bool HasHongKongAuctions(const Instrument& instrument)
{
    return instrument.market == Market::HongKong && instrument.id.ends_with(".HK");
}

Time EndOf(const Instrument& contract)
{
    return Time::FromText(contract.lastDate + (contract.market == Market::HongKong ? " 160000" : " 133000"));
}

bool HasEnded(const Instrument& instrument, Time time)
{
    return !instrument.lastDate.empty() && time >= EndOf(instrument);
}

bool IsMarketPrice(const Order& order)
{
    return order.priceType == "4" || order.priceType == "24";
}

// Of what it is paid in for one unit of what it is traded in.
Decimal PayRateOf(const Order& order)
{
    // An order in HKD that is paid in TWD gives 4.02 / 1, so 100 HKD cost 402 TWD. Paid in its own
    // currency it gives 1.
    return RateOf(order.currency) / RateOf(order.payCurrency);
}

// It lives on over the days until it is filled or cancelled.
bool IsLongValid(const Order& order)
{
    return order.market == Market::HongKong && order.priceType == "5";
}

Decimal RoundToCents(Decimal amount)
{
    return (amount * 100).RoundedDown() / 100;
}

// The bank counts from then on what is due on that day.
Time StartOfDay(const std::string& date)
{
    return Time::FromText(date) + ResetHour * 3600000;
}

// With its share of the costs in whole units of money, abroad in cents: the last part takes the rest.
Lot TakeFrom(Lot& lot, Decimal quantity, Market market)
{
    auto* round = market == Market::HongKong ? RoundToCents : [](Decimal amount) { return amount.RoundedDown(); };
    Lot part = lot;
    part.quantity = quantity;
    // Three units with a fee of 100, taken one by one, carry 33, 33 and 34. A part as large as the
    // lot keeps all the costs and leaves a quantity of zero.
    if (quantity < lot.quantity) {
        part.fee = round(lot.fee * quantity / lot.quantity);
        part.tax = round(lot.tax * quantity / lot.quantity);
    }
    lot.quantity -= part.quantity;
    lot.fee -= part.fee;
    lot.tax -= part.tax;
    return part;
}

Decimal FeeOf(const Instrument& instrument, Decimal quantity, Decimal amount)
{
    if (instrument.market == Market::Futures)
        return quantity * Decimal(instrument.isOption ? 25 : 50);
    if (instrument.market == Market::HongKong)
        return ForeignFeeOf(amount);
    return StockFeeOf(amount);
}

// Futures and options are taxed on both sides, stocks when they are sold. A future at 20,000 with
// a multiplier of 200 is worth 4,000,000 and pays 80.
Decimal TaxOf(const Instrument& instrument, bool isBuy, Decimal amount, Decimal dayTraded = {})
{
    if (instrument.market == Market::Futures) {
        Decimal value = amount * instrument.multiplier;
        return (instrument.isOption ? value * OptionTax : value / Decimal(50000)).RoundedDown();
    }
    if (instrument.market == Market::HongKong || isBuy)
        return {};
    return StockTaxOf(instrument, amount, dayTraded);
}

}

// 0.1425 %, rounded down, but at least 20: an amount of 100,000 pays 142, one of 10,000 pays 20
// instead of 14.
Decimal StockFeeOf(Decimal amount)
{
    return std::max((amount * Decimal(1425) / Decimal(1000000)).RoundedDown(), Decimal(20));
}

Decimal ForeignFeeOf(Decimal amount)
{
    return std::max(RoundToCents(amount * ForeignFee), Decimal(3));
}

// Takes the full tax and gives back what day trades save. With a rate of 0.003, 100,000 sold and
// 40,000 of it day-traded, that is 300 - 60 = 240. A rate below 0.0015 saves nothing and isn't
// raised either.
Decimal StockTaxOf(const Instrument& instrument, Decimal amount, Decimal dayTraded)
{
    Decimal saved = std::max(Decimal(), instrument.taxRate - DayTradeTax);
    return (amount * instrument.taxRate - dayTraded * saved).RoundedDown();
}

// A sold option also owes what it is worth.
Decimal DepositOf(const Instrument& contract, bool isShort, Decimal quantity, Decimal price)
{
    // Futures bind the margin on both sides; a bought option binds nothing, as it is paid in full.
    // A sold one with a margin of 20,000, at a price of 50 and a multiplier of 50, binds 22,500.
    if (!contract.isOption)
        return contract.margin * quantity;
    return isShort ? (contract.margin + price * contract.multiplier) * quantity : Decimal();
}

bool IsOnCredit(StakeKind kind)
{
    return kind == StakeKind::Margin || kind == StakeKind::Short;
}

bool IsBuy(const std::string& side)
{
    return side.ends_with('B');
}

std::string SettlementDate(const std::string& tradeDate)
{
    return NextTradeDate(tradeDate, SettlementDays);
}

Decimal RateOf(const std::string& currency)
{
    return currency == "HKD" ? Decimal(4.02)
        : currency == "USD"  ? Decimal(31.4)
        : currency == "CNY"  ? Decimal(4.4)
                             : Decimal(1);
}

Decimal Event::QuantityIn(const Order& order) const
{
    // 3 reduces the quantity, 6 changes the price, 4 cancels and 5 fills. The others, such as 1
    // for taken, 9 for waiting and 11 for refused, speak of the order as a whole.
    switch (action) {
    case 3:
    case 6:
        return open;
    case 4:
        return cancelled;
    case 5:
        return filled;
    default:
        return order.original;
    }
}

Decimal Stake::Cost() const
{
    Decimal cost;
    for (auto& lot : lots)
        cost += lot.price * lot.quantity;
    return cost;
}

Decimal Stake::Paid() const
{
    Decimal paid;
    for (auto& lot : lots)
        paid += lot.Costs();
    return paid;
}

Decimal Account::Cash(const std::string& currency) const
{
    auto found = cash.find(currency);
    return found == cash.end() ? Decimal() : found->second;
}

Decimal Account::Reserved(const std::string& currency) const
{
    auto found = reserved.find(currency);
    return found == reserved.end() ? Decimal() : found->second;
}

// Makes an empty stake where there is none. Each stake has its own allocation, so a reference
// stays valid when the list grows; ApplyLeg relies on that, as it holds one stake while it asks
// for another.
Stake& Account::StakeOf(const Instrument& instrument, StakeKind kind)
{
    for (auto& stake : stakes)
        if (stake->instrument.code == instrument.code && stake->kind == kind)
            return *stake;
    stakes.push_back(std::make_unique<Stake>());
    stakes.back()->instrument = instrument;
    stakes.back()->kind = kind;
    stakes.back()->isShort = kind == StakeKind::Short;
    return *stakes.back();
}

const Stake* Account::FindStake(const std::string& code, StakeKind kind) const
{
    for (auto& stake : stakes)
        if (stake->instrument.code == code && stake->kind == kind)
            return stake.get();
    return nullptr;
}

Ledger::Ledger(const Setup& setup, std::shared_ptr<PriceSource> prices, std::uint64_t seed, Time start)
    : m_prices(std::move(prices))
{
    for (auto& user : setup.users) {
        for (auto& accountSetup : user.accounts) {
            auto account = std::make_unique<Account>();
            account->setup = accountSetup;
            account->user = user.id;
            account->cash = accountSetup.cash;
            m_accounts.push_back(std::move(account));
        }
    }
    Jump(start);
    MakeHistory(seed);
}

// The next 02:00 strictly after the given time: 01:59 gives that of the same day, 02:00 that of
// the next. If 02:00 gave itself, Live would start the same day again and again without moving on.
Time Ledger::NextReset(Time after) const
{
    Time reset = after.Midnight() + ResetHour * 3600000;
    return reset <= after ? reset + DayMs : reset;
}

void Ledger::Jump(Time time)
{
    m_now = time;
    m_nextReset = NextReset(time);
    // Before 02:00 the old day still counts: 01:30 on a Saturday becomes 23:30 on Friday, while
    // 03:00 stays on Saturday and leads to the next trade date.
    Time day = time + (-ResetHour * 3600000);
    std::string date = day.IsTradingDay() ? day.DateText() : NextTradeDate(day.DateText());
    if (date != m_tradeDate) {
        // StartDay compares with the old date, so `m_tradeDate` changes after it. At the first
        // call there is no day to end.
        if (!m_tradeDate.empty())
            StartDay(date);
        m_tradeDate = date;
    }
}

Account* Ledger::FindAccount(const std::string& id)
{
    for (auto& account : m_accounts)
        if (account->Id() == id)
            return account.get();
    return nullptr;
}

// That time of the trade date has come, be it that midnight has passed since.
bool Ledger::IsAfter(int hhmm) const
{
    // The leading 1 keeps the zeros: 900 becomes 1090000, and without its first digit "090000".
    return m_now >= Time::FromText(m_tradeDate + " " + std::to_string(1000000 + hhmm * 100).substr(1));
}

// From 15:00 on, futures trade for the next trade date. After midnight that still holds, since
// IsAfter measures from `m_tradeDate`.
std::string Ledger::TradeDateOf(Market market) const
{
    return market == Market::Futures && IsAfter(1500) ? NextTradeDate(m_tradeDate) : m_tradeDate;
}

// The first minute of the hours is included, the last one isn't. Orders after the close have
// windows of their own: type "1" from 13:40 and type "2" from 14:00, both until 14:30.
bool Ledger::IsOpen(const Instrument& instrument, const std::string& tradeType, Time time) const
{
    if (HasEnded(instrument, time))
        return false;
    int minute = time.TimeOfDay() / 100;
    bool isStock = instrument.market == Market::Stocks;
    if (isStock && (tradeType == "1" || tradeType == "2"))
        return time.IsTradingDay() && minute >= (tradeType == "1" ? 1340 : 1400) && minute < LastStockAuction;
    for (auto [from, to] : instrument.hours) {
        if (from < to && minute >= from && minute < to)
            return time.IsTradingDay();
        // Hours such as 1500 to 500 run past midnight. The evening belongs to its own day and the
        // early morning to the day before, so 03:00 on a Saturday is open if Friday was a trading
        // day.
        if (from > to && minute >= from)
            return time.IsTradingDay();
        if (from > to && minute < to)
            return (time + -DayMs).IsTradingDay();
    }
    return false;
}

// An exchange collects orders for its auctions: for board lots before it opens, in Hong Kong after the close, too.
bool Ledger::TakesOrders(const Instrument& instrument, const std::string& tradeType, Time time) const
{
    int minute = time.TimeOfDay() / 100, opening = instrument.hours.front().first;
    // Where neither case applies, `first` equals the opening and `last` the close, so both windows
    // for collecting are empty. The instrument must have at least one range of hours.
    int first = HasHongKongAuctions(instrument) ? FirstHongKongOrder
        : IsBoardLot(instrument, tradeType)     ? FirstBoardLotOrder
                                                : opening;
    int close = instrument.hours.back().second, last = HasHongKongAuctions(instrument) ? close + ClosingAuction : close;
    bool isCollecting
        = time.IsTradingDay() && ((minute >= first && minute < opening) || (minute >= close && minute < last));
    return isCollecting || IsOpen(instrument, tradeType, time) || IsCloseDelayed(instrument, tradeType, time);
}

// Board lots are collected until the closing match, which may be put off.
bool Ledger::IsCloseDelayed(const Instrument& instrument, const std::string& tradeType, Time time) const
{
    constexpr int Longest = 5; // minutes
    int minutesSince = time.TimeOfDay() / 100 - instrument.hours.back().second;
    return IsBoardLot(instrument, tradeType) && minutesSince >= 0 && minutesSince < Longest
        && m_prices->At(instrument, time).isCollecting;
}

bool Ledger::IsDoneForToday(const Entry& entry) const
{
    auto& instrument = entry.instrument;
    // In this market the day counts as done once the last session has begun, though orders may
    // still be taken. So Place looks at it for the trade date just when it couldn't take the
    // order.
    if (instrument.market == Market::HongKong)
        return std::ranges::all_of(instrument.hours, [this](auto& hours) { return IsAfter(hours.first); });
    if (instrument.market == Market::Futures)
        return IsAfter(FuturesClose);
    return IsAfter(IsAfterClose(entry.order) ? LastStockAuction : instrument.hours.back().second);
}

bool Ledger::HasNewYorkClosed(const Entry& entry) const
{
    return entry.order.currency == "USD" && entry.order.state != State::PreOrder && !IsLongValid(entry.order)
        && !IsOpen(entry.instrument, entry.order.tradeType, m_now);
}

// What the day didn't fill ends with it. An auction after the close ends its orders itself.
bool Ledger::HasDayEnded(const Entry& entry) const
{
    const Order& order = entry.order;
    auto [from, to] = entry.instrument.hours.back();
    bool isOvernight = order.market == Market::Futures ? order.session == "1" : from > to;
    // Left alone are orders for a later session, orders that can still meet the closing price, and
    // overnight ones, which Step ends by their session or by HasNewYorkClosed.
    if (order.state == State::PreOrder || order.tradeDate > m_tradeDate || isOvernight || IsForClosing(entry)
        || IsLongValid(order))
        return false;
    if (order.market == Market::Futures)
        return IsAfter(FuturesClose);
    return IsAfter(IsAfterClose(order)              ? LastStockAuction
            : HasHongKongAuctions(entry.instrument) ? to + ClosingAuction
                                                    : to);
}

// What is reserved at night is for the next day, and between the day and the night for the night.
std::string Ledger::SessionOf(const Entry& entry) const
{
    constexpr int Evening = 1500, Morning = 500;
    int minute = m_now.TimeOfDay() / 100;
    // At 14:00 the question is whether the contract trades at 15:00: if so, the order is for the
    // night ("1"), else for the day ("0"). At 04:00 the current time answers it.
    bool isBetween = minute >= FuturesClose && minute < Evening;
    Time trading = isBetween ? m_now.Midnight() + Evening / 100 * 3600000 : m_now;
    bool isNight = minute >= FuturesClose || minute < Morning;
    return isNight && IsOpen(entry.instrument, entry.order.tradeType, trading) ? "1" : "0";
}

// Day and night contracts share one stake under the day's code, so that one can close what the
// other opened. An instrument without a counterpart stands for itself.
Instrument Ledger::HeldAs(const Instrument& instrument)
{
    return m_prices->Find(instrument.market, instrument.daySession).value_or(instrument);
}

Quote Ledger::QuoteOf(const Instrument& instrument)
{
    Quote quote = m_prices->At(instrument, m_now);
    auto fixed = m_fixedQuotes.find(instrument.code);
    if (fixed == m_fixedQuotes.end())
        return quote;
    // A new tick every second lets Match try the open orders again though the price stands still.
    quote.tick = fixed->second.tick + m_now.Ms() / 1000;
    quote.bid = quote.ask = quote.last = fixed->second.last;
    quote.bidSize = quote.askSize = fixed->second.bidSize;
    // The fixed price replaces an auction price just where the market has one already, so the
    // auctions keep their time.
    for (auto* price : { &quote.opening, &quote.closing })
        *price = *price > 0 ? quote.last : Decimal();
    return quote;
}

Decimal Ledger::WorthOf(const Instrument& held)
{
    auto night = IsOpen(held, "", m_now) ? std::nullopt : m_prices->Find(held.market, held.nightSession);
    return QuoteOf(night.value_or(held)).last;
}

void Ledger::SetPrice(const std::string& code, Decimal price, Decimal size)
{
    std::string known = code;
    for (Market market : { Market::Stocks, Market::Futures, Market::HongKong })
        if (auto instrument = m_prices->Find(market, code))
            known = instrument->code;
    // Stored under the instrument's own code, which QuoteOf looks up, or as given when no market
    // knows it. The counter raises the tick, so that a second price within the same second is
    // noticed, too.
    m_fixedQuotes[known] = { .tick = ++m_fixedTicks, .last = price, .bidSize = size };
}

const Order* Ledger::OrderOf(const Fill& fill) const
{
    if (auto found = m_byId.find(fill.orderId); found != m_byId.end())
        return &found->second->order;
    auto old
        = std::find_if(m_oldOrders.begin(), m_oldOrders.end(), [&](auto& order) { return order.id == fill.orderId; });
    return old == m_oldOrders.end() ? nullptr : &*old;
}

// Orders

std::string Ledger::NextOrderNumber()
{
    char text[8];
    // 0 gives a0001, 9998 gives a9999 and 9999 gives b0001. After 259,974 numbers, at z9999, it
    // begins again.
    std::snprintf(text, sizeof text, "%c%04d", 'a' + m_lastNumber / 9999 % 26, m_lastNumber % 9999 + 1);
    ++m_lastNumber;
    return text;
}

// Adds the time and the quantities to the event, so the order must have been changed before. It
// also sets `updated`, by which IsForClosing tells whether an order came before the auction.
void Ledger::Record(Entry& entry, int action, Event event)
{
    event.action = action;
    event.time = m_now;
    event.current = entry.order.current;
    event.open = entry.order.Remaining();
    entry.order.updated = m_now;
    entry.order.events.push_back(event);
    if (onEvent)
        onEvent(entry.order, event);
}

void Ledger::Refuse(Entry& entry, const Refusal& refusal, const Event& event)
{
    entry.order.state = State::RefusedByBroker;
    entry.order.code = refusal.code;
    entry.order.codeText = refusal.text;
    // With nothing left in `current`, the next UpdateReserve frees what was reserved. Place
    // refuses before it reserves anything; Step has to make that call.
    entry.order.current = 0;
    Record(entry, 11, event);
}

Order& Ledger::Place(Order order)
{
    // Pointers to the entry go into both maps and into `m_open`; appending to a deque leaves them
    // valid.
    Entry& entry = m_entries.emplace_back();
    char id[32];
    std::snprintf(id, sizeof id, "%s%08lld", m_tradeDate.c_str(), (long long)++m_lastId);
    order.id = id;
    order.created = order.updated = m_now;
    order.tradeDate = TradeDateOf(order.market);
    order.current = order.original;
    entry.order = std::move(order);
    m_byId[entry.order.id] = &entry;

    Event event { .price = entry.order.price, .source = entry.order.source, .clientId = entry.order.clientId };
    Account* account = FindAccount(entry.order.account);
    Refusal refusal = account ? Check(entry, *account) : Refusal { "E101", "帳號不存在" };
    if (refusal) {
        Refuse(entry, refusal, event);
        return entry.order;
    }
    entry.order.number = NextOrderNumber();
    m_byNumber[entry.order.account + " " + entry.order.number] = &entry;
    m_open.push_back(&entry);
    UpdateReserve(entry);
    bool isTaken = TakesOrders(entry.instrument, entry.order.tradeType, m_now);
    // Between two sessions an order waits for the next one without an opening auction, unlike one
    // from before the first session.
    bool isAtNoon = entry.instrument.market == Market::HongKong && !IsDoneForToday(entry)
        && IsAfter(entry.instrument.hours.front().first);
    entry.isForOpening = !isAtNoon && !IsOpen(entry.instrument, entry.order.tradeType, m_now);
    // An order that can't be taken now waits. If its day is over, it moves to the next trade date;
    // if the day is yet to begin, it keeps the date.
    entry.order.state = isTaken ? State::Taken : State::PreOrder;
    if (isTaken)
        entry.order.confirmed = m_now;
    else if (IsDoneForToday(entry))
        entry.order.tradeDate = NextTradeDate(m_tradeDate);
    Record(entry, isTaken ? 1 : 9, event);
    return entry.order;
}

Ledger::Entry* Ledger::FindById(const std::string& id)
{
    auto found = m_byId.find(id);
    return found == m_byId.end() ? nullptr : found->second;
}

// An id counts before a number and must belong to the account. When it doesn't fit, the number
// isn't tried instead.
Ledger::Entry* Ledger::Find(const std::string& account, const std::string& id, const std::string& number)
{
    if (!id.empty()) {
        Entry* entry = FindById(id);
        return entry && entry->order.account == account ? entry : nullptr;
    }
    auto found = m_byNumber.find(account + " " + number);
    return found == m_byNumber.end() ? nullptr : found->second;
}

// Stands for the price of a market order when money is reserved: the upper limit, or without one a
// tenth above the higher of ask and reference. An ask of 50 and a reference of 48 give 55.
Decimal Ledger::MarketablePrice(const Entry& entry)
{
    Quote quote = QuoteOf(entry.instrument);
    return quote.upperLimit > 0 ? quote.upperLimit : std::max(quote.ask, quote.reference) * Decimal(1.1);
}

// Besides checking, it fills in the entry and the order: instruments, codes, unit, currency,
// session, price and, through CheckMeans, the reserve. Later steps need earlier ones; SessionOf,
// for one, reads the instrument from the entry.
Refusal Ledger::Check(Entry& entry, Account& account)
{
    Order& order = entry.order;
    if (m_isHalted)
        return { "E110", "市場暫停交易，請稍後再委託" };
    if (account.setup.market != order.market)
        return { "E102", "帳號不能交易此市場" };
    auto instrument = m_prices->Find(order.market, order.symbol);
    auto instrument2 = order.symbol2.empty() ? instrument : m_prices->Find(order.market, order.symbol2);
    if (!instrument || !instrument2)
        return { "E103", "查無此商品 " + (instrument ? order.symbol2 : order.symbol) };
    entry.instrument = *instrument;
    entry.instrument2 = *instrument2;
    order.symbol = instrument->code;
    if (!order.symbol2.empty())
        order.symbol2 = instrument2->code;
    if (HasEnded(*instrument, m_now) || HasEnded(*instrument2, m_now))
        return { "E109", "契約已到期，無法委託" };
    if (order.side.empty() || !(IsBuy(order.side) || order.side.ends_with('S')))
        return { "E104", "買賣別錯誤" };

    if (!order.symbol2.empty() && instrument->isOption && instrument2->isOption && order.condition == 'R')
        return { "E111", "選擇權複式委託僅接受 IOC 或 FOK" };

    // Types "0" and "2" count in lots, so with a lot of 1,000 an order for 3 moves 3,000 shares.
    bool isInLots = order.market == Market::Stocks && (order.tradeType == "0" || order.tradeType == "2");
    order.unit = isInLots ? instrument->lot : Decimal(1);
    order.currency = instrument->currency;
    if (order.payCurrency.empty())
        order.payCurrency = order.currency;
    if (order.market == Market::Futures)
        order.session = SessionOf(entry);
    Quote quote = QuoteOf(*instrument);
    // The amount becomes a quantity: 1,000 at a price of 50 are 20. Fractions pass the check below
    // in Market::HongKong and are refused elsewhere.
    if (order.isByAmount)
        order.original = order.current = order.original / (IsMarketPrice(order) ? quote.last : order.price);
    Decimal largest = order.market == Market::Futures ? 100 : isInLots ? 499 : IsOddLot(order) ? 999 : 10'000'000;
    if (order.original <= 0 || order.original > largest
        || (order.market != Market::HongKong && !order.original.IsWhole()))
        return { "E105", "委託數量錯誤" };

    if (quote.isHalted)
        return { "E110", order.symbol + " 暫停交易" };
    TakeDaysPrice(order, quote);
    if (IsAtClosingPrice(order))
        order.price = quote.last;
    auto refusal = CheckPrice(entry, quote);
    return refusal ? refusal : CheckMeans(entry, account);
}

// The limits of the next day aren't known yet.
bool Ledger::IsBeyondLimits(const Entry& entry, Decimal price, const Quote& quote) const
{
    // Both parts are needed: after 13:45 futures are done for the day, yet those that trade in the
    // evening are held to the limits of their quote. An upper limit of 0 means that there is none.
    bool isForNextDay = IsDoneForToday(entry) && !TakesOrders(entry.instrument, entry.order.tradeType, m_now);
    return !isForNextDay && quote.upperLimit > 0 && (price > quote.upperLimit || price < quote.lowerLimit);
}

Refusal Ledger::CheckPrice(const Entry& entry, const Quote& quote)
{
    const Order& order = entry.order;
    if (IsMarketPrice(order) || !order.symbol2.empty())
        return {};
    if (order.price <= 0 && !entry.instrument.canBeNegative)
        return { "E106", "委託價格錯誤" };
    if (!m_prices->IsOnLadder(entry.instrument, order.price))
        return { "E107", "委託價格不符合升降單位" };
    if (IsBeyondLimits(entry, order.price, quote))
        return { "E108", "委託價格超出漲跌停範圍" };
    return {};
}

// Closing orders need enough of the stake, opening ones enough money. What one unit needs goes
// into `reserveEach`, in the currency of payment, and UpdateReserve turns it into an amount for
// the whole order.
Refusal Ledger::CheckMeans(Entry& entry, Account& account)
{
    Order& order = entry.order;
    bool isBuy = IsBuy(order.side);
    StakeKind kind = KindOf(order);
    Decimal price = IsMarketPrice(order) ? MarketablePrice(entry) : order.price;
    const Stake* stake = account.FindStake(HeldAs(entry.instrument).code, kind);
    Decimal held = stake ? stake->quantity : Decimal();
    // What other open orders are going to take counts as gone: with 5 held and 3 in open sales,
    // another sale can take 2.
    Decimal given = stake
        ? (isBuy ? stake->whole.buying + stake->odd.buying : stake->whole.selling + stake->odd.selling)
        : Decimal();
    Decimal wanted = order.original * order.unit;

    if (order.market == Market::Futures) {
        if (auto farLeg = m_prices->Find(Market::Futures, entry.instrument.farLeg)) { // a spread is held as its legs
            stake = account.FindStake(farLeg->code, kind);
            held = stake ? stake->quantity : Decimal();
        }
        // An order closes just when the stake covers all of it. With 2 left to close, an order for
        // 3 needs margin for all 3, or is refused if its offset is "1".
        bool closes = stake && stake->isShort == isBuy && held - given >= wanted;
        if (order.offset == "1" && !closes)
            return { "E120", "可平倉口數不足" };
        if (closes)
            return {};
        Decimal legs = order.symbol2.empty() ? 1 : 2;
        entry.reserveEach = entry.instrument.isOption && isBuy ? price * entry.instrument.multiplier + 30
                                                               : entry.instrument.margin * legs + 50;
    } else if (isBuy && kind == StakeKind::Short) {
        return held - given >= wanted ? Refusal() : Refusal { "E121", "融券餘額不足" };
    } else if (isBuy) {
        Decimal share = kind == StakeKind::Margin ? MarginShare : Decimal(1);
        // Paid with cash, at a price of 100 and a lot of 1,000, that is 100,150 for each lot.
        entry.reserveEach = price * order.unit * (share + Decimal(0.0015));
    } else if (order.orderType == SellFirst) { // and bought back with cash
        return account.setup.maySellFirst ? Refusal() : Refusal { "E124", "此帳號未開通先賣後買" };
    } else if (kind == StakeKind::Short) {
        entry.reserveEach = price * order.unit * ShortDeposit;
    } else if (held - given < wanted) {
        return { "E122", "庫存股數不足" };
    }
    entry.reserveEach = entry.reserveEach * PayRateOf(order);
    if (FreeCash(account, order.payCurrency) < entry.reserveEach * order.original)
        return { "E123", "可用餘額不足" };
    return {};
}

// Books the difference to what the entry reserved last, so a second call changes nothing. When one
// of three units at 100 is filled, `money` becomes 200 and the account's reserve falls by 100.
void Ledger::UpdateReserve(Entry& entry)
{
    Order& order = entry.order;
    Account& account = *FindAccount(order.account);
    Decimal money = entry.reserveEach * order.Remaining();
    account.reserved[order.payCurrency] += money - entry.reserved;
    entry.reserved = money;

    Stake& stake = account.StakeOf(HeldAs(entry.instrument), KindOf(order));
    Stake::Flow& flow = IsOddLot(order) ? stake.odd : stake.whole;
    Decimal pending = order.Remaining() * order.unit;
    (IsBuy(order.side) ? flow.buying : flow.selling) += pending - entry.pending;
    entry.pending = pending;
}

Refusal Ledger::Cancel(Entry& entry, const Order& request)
{
    Event event { .source = request.source, .clientId = request.clientId };
    if (!entry.order.IsOpen()) {
        Record(entry, 41, event);
        return { "E130", "委託已成交或已取消，無法刪單" };
    }
    // Read before `current` shrinks to what is filled. Of 5 with 2 filled, 3 are cancelled, and
    // the order ends as State::PartlyCancelled with a quantity of 2.
    event.cancelled = entry.order.Remaining();
    entry.order.current = entry.order.filled;
    entry.order.state = entry.order.filled > 0 ? State::PartlyCancelled : State::Cancelled;
    UpdateReserve(entry);
    Record(entry, 4, event);
    return {};
}

// `quantity` is the new total, with the filled part in it. Of 10 with 4 filled, 7 leaves 3 open, 4
// cancels the rest, and 3 is refused, as is anything from 10 up.
Refusal Ledger::ChangeQuantity(Entry& entry, Decimal quantity, const Order& request)
{
    Event event { .source = request.source, .clientId = request.clientId };
    Order& order = entry.order;
    if (!order.IsOpen() || quantity >= order.current || quantity < order.filled || quantity < 0
        || (order.unit > 1 && !quantity.IsWhole())) {
        Record(entry, 31, event);
        return { "E131", order.IsOpen() ? "改量須小於目前委託量且不得低於成交量" : "委託已成交或已取消，無法改量" };
    }
    if (quantity == order.filled)
        return Cancel(entry, request);
    event.cancelled = order.current - quantity;
    order.current = quantity;
    UpdateReserve(entry);
    Record(entry, 3, event);
    return {};
}

void Ledger::UndoReduction(Entry& entry, Decimal quantity, const Order& request)
{
    entry.order.current = quantity;
    UpdateReserve(entry);
    Record(entry, 31, { .source = request.source, .clientId = request.clientId });
}

// All checks come first: a refused change leaves the price and the reserve as they are and is
// recorded as 61.
Refusal Ledger::ChangePrice(Entry& entry, Decimal price, const Order& request)
{
    Order& order = entry.order;
    Event event { .priceBefore = order.price, .price = price, .source = request.source, .clientId = request.clientId };
    auto refuse = [&](const char* text) {
        Record(entry, 61, event);
        return Refusal { "E132", text };
    };
    if (!order.IsOpen())
        return refuse("委託已成交或已取消，無法改價");
    Quote quote = QuoteOf(entry.instrument);
    bool isMarket = request.priceType == "4" || request.priceType == "24";
    if (!isMarket && order.symbol2.empty()
        && (!m_prices->IsOnLadder(entry.instrument, price) || (price <= 0 && !entry.instrument.canBeNegative)
            || IsBeyondLimits(entry, price, quote)))
        return refuse("委託價格錯誤");
    if (entry.reserveEach > 0 && order.market != Market::Futures && order.price > 0) {
        // The reserve follows the price: from 100 to 110, the 100,150 for a lot become 110,165,
        // and the free cash must cover the 10,015 more for each lot still open. A market price
        // keeps the old reserve.
        Decimal each = entry.reserveEach * price / order.price;
        if (!isMarket
            && FreeCash(*FindAccount(order.account), order.payCurrency)
                < (each - entry.reserveEach) * order.Remaining())
            return refuse("可用餘額不足");
        entry.reserveEach = isMarket ? entry.reserveEach : each;
    }
    order.price = price;
    if (!request.priceType.empty())
        order.priceType = request.priceType;
    order.condition = request.condition;
    // Lets Match try the order again within the same tick, now at its new price.
    entry.tried = -1;
    UpdateReserve(entry);
    Record(entry, 6, event);
    return {};
}

// Time

void Ledger::Live(Time until)
{
    while (m_now < until) {
        bool hasWork = std::any_of(m_open.begin(), m_open.end(), [this](auto* entry) {
            return entry->order.state != State::PreOrder
                && (!IsLongValid(entry->order) || TakesOrders(entry->instrument, entry->order.tradeType, m_now));
        });
        // Steps of 200 ms are needed while an order can be matched. If all of them wait, the next
        // full minute will do, 15 seconds on from 10:00:45. Without open orders the clock goes
        // straight to the next reset or to `until`.
        std::int64_t step = hasWork ? TakenMs : m_open.empty() ? DayMs : 60000 - m_now.Ms() % 60000;
        Time next = std::min({ m_now + step, until, m_nextReset });
        m_now = next;
        if (m_now >= m_nextReset) {
            std::string date = m_now.IsTradingDay() ? m_now.DateText() : NextTradeDate(m_now.DateText());
            StartDay(date);
            m_tradeDate = date;
            m_nextReset = NextReset(m_now);
        }
        Step();
    }
}

// What is still held of a contract that has ended is paid out, and so is a warrant at its last price.
void Ledger::SettleContracts()
{
    for (auto& account : m_accounts) {
        for (auto& stake : account->stakes) {
            auto& contract = stake->instrument;
            if (stake->quantity == 0 || !HasEnded(contract, m_now))
                continue;
            // A made-up order closes the stake from the other side, without fee or tax. It shows
            // in the closings and the cash moves, not among orders or fills. The quantity is 0
            // afterwards, so the next Step passes the stake by.
            Entry entry;
            entry.order.market = contract.market;
            entry.order.account = account->Id();
            entry.order.tradeDate = contract.lastDate;
            entry.order.currency = entry.order.payCurrency = contract.currency;
            Fill fill { .time = EndOf(contract), .quantity = stake->quantity };
            Quote quote = m_prices->At(contract, EndOf(contract));
            ApplyLeg(entry, { contract, stake->isShort, quote.settlement.value_or(quote.last) }, fill);
        }
    }
}

// Pays out ended contracts before it looks at an order. Then the states move on, orders are
// matched, and at last the finished ones leave `m_open`, which mustn't shrink while the loop walks
// through it.
void Ledger::Step()
{
    SettleContracts();
    for (Entry* entry : m_open) {
        Order& order = entry->order;
        bool isOpen = IsOpen(entry->instrument, order.tradeType, m_now);
        if (entry->isForOpening && isOpen && !entry->opened)
            entry->opened = m_now;
        if (IsLongValid(order) && order.state != State::PreOrder && !isOpen)
            order.tradeDate = TradeDateOf(order.market); // that of its next session
        // An order meant for a later trade date keeps waiting, even if the exchange takes orders
        // now.
        if (order.state == State::PreOrder && TakesOrders(entry->instrument, order.tradeType, m_now)
            && order.tradeDate <= TradeDateOf(order.market)) {
            TakeDaysPrice(order, QuoteOf(entry->instrument)); // the limits are new ones
            if (auto refusal = CheckPrice(*entry, QuoteOf(entry->instrument))) {
                Refuse(*entry, refusal, { .price = order.price, .source = order.source, .clientId = order.clientId });
                UpdateReserve(*entry);
                continue;
            }
            order.state = State::Taken;
            order.confirmed = m_now;
            if (order.market == Market::Futures)
                order.session = SessionOf(*entry);
            if (IsAtClosingPrice(order))
                order.price = QuoteOf(entry->instrument).last;
            Record(*entry, 1);
        }
        if (order.state == State::Taken && m_now - order.confirmed >= TakenMs)
            order.state = State::Working;
        // A night order ends once the current time no longer belongs to a night session. That is
        // found here, as HasDayEnded leaves such orders out.
        bool hasNightEnded = order.session == "1" && SessionOf(*entry) != "1";
        if ((hasNightEnded || HasNewYorkClosed(*entry) || HasDayEnded(*entry)) && order.IsOpen())
            Cancel(*entry, order);
    }
    MatchAll();
    std::erase_if(m_open, [](auto* entry) { return !entry->order.IsOpen(); });
}

// At the closing price meet orders that were still open at the close, and an hour later what came after it.
bool Ledger::IsForClosing(const Entry& entry) const
{
    constexpr int Close = 133000, AfterClose = 143000, Lasting = 500;
    const Order& order = entry.order;
    bool isHongKong = HasHongKongAuctions(entry.instrument);
    int auction = isHongKong  ? (entry.instrument.hours.back().second + ClosingAuction) * 100
        : IsAfterClose(order) ? AfterClose
                              : Close;
    int time = m_now.TimeOfDay();
    bool hasAuction = isHongKong || (order.market == Market::Stocks && !entry.instrument.isEmerging);
    return hasAuction && time >= auction && time < auction + Lasting
        && (order.updated.TimeOfDay() < auction || IsCloseDelayed(entry.instrument, order.tradeType, order.updated));
}

void Ledger::MatchAll()
{
    // One book for each symbol or pair, and in stocks for each trade type, so that odd lots and
    // board lots are matched apart.
    std::map<std::string, std::vector<Entry*>> books;
    for (Entry* entry : m_open)
        if (entry->order.state >= State::Working
            && (IsOpen(entry->instrument, entry->order.tradeType, m_now) || IsForClosing(*entry)))
            books[entry->order.symbol + " " + entry->order.symbol2
                + (entry->order.market == Market::Stocks ? " " + entry->order.tradeType : "")]
                .push_back(entry);
    for (auto& [name, entries] : books) {
        Quote quote = QuoteOf(entries[0]->instrument);
        Quote quote2 = entries[0]->order.symbol2.empty() ? Quote() : QuoteOf(entries[0]->instrument2);
        if (quote.isHalted || quote2.isHalted)
            continue;
        const Order& order = entries[0]->order;
        bool isOddByDay = IsOddLot(order) && !IsAfterClose(order);
        bool isCollecting = IsAfterClose(order) ? !IsForClosing(*entries[0]) : quote.isCollecting;
        if (isCollecting || (isOddByDay && m_now.TimeOfDay() < FirstOddMatch))
            continue;
        if ((!isOddByDay || IsForClosing(*entries[0])) && order.symbol2.empty())
            MatchInAuction(entries, quote);
        if (entries.empty())
            continue;
        // With the minute as its tick, Match tries an odd-lot order once a minute.
        if (isOddByDay)
            quote.tick = m_now.Ms() / 60000;
        Match(entries, quote, quote2);
    }
}

// All that the price of an auction allows is filled, at that price. What is left trades on, or ends with the day.
void Ledger::MatchInAuction(std::vector<Entry*>& entries, const Quote& quote)
{
    constexpr std::int64_t LongestOpening = 3000;
    std::erase_if(entries, [&](Entry* entry) {
        Order& order = entry->order;
        bool isForClosing = IsForClosing(*entry);
        if (!isForClosing && !entry->isForOpening)
            return false;
        Decimal price = isForClosing ? quote.closing : quote.opening;
        // Without an auction price, orders for the close are held back, and so are those for the
        // opening during the first three seconds. After that they go on to Match.
        if (price == 0)
            return isForClosing || m_now - *entry->opened < LongestOpening;
        entry->isForOpening = false;
        // At a closing price of 50 a buyer at 51 pays 50, while an order at 49 is cancelled unless
        // it lives on over the days.
        bool isFair = IsMarketPrice(order) || (IsBuy(order.side) ? order.price >= price : order.price <= price);
        if (isFair)
            FillOrder(*entry, order.Remaining(), price, {});
        else if (isForClosing && !IsLongValid(order))
            Cancel(*entry, order);
        return isForClosing || isFair;
    });
}

void Ledger::Match(std::vector<Entry*>& entries, const Quote& quote, const Quote& quote2)
{
    std::int64_t tick = quote.tick + quote2.tick;
    // Market orders come first, then the best prices: buyers at 51 and 50 sort as -51 and -50.
    // Equal ones keep the sequence in which they came.
    std::stable_sort(entries.begin(), entries.end(), [](auto* a, auto* b) {
        if (IsMarketPrice(a->order) != IsMarketPrice(b->order))
            return IsMarketPrice(a->order);
        Decimal priceA = IsBuy(a->order.side) ? -a->order.price : a->order.price;
        Decimal priceB = IsBuy(b->order.side) ? -b->order.price : b->order.price;
        return priceA < priceB;
    });
    bool isOdd = IsOddLot(entries[0]->order);
    // What the quote offers to buyers and to sellers. The orders of the book share it: what one
    // takes is missing for the next.
    Decimal shown[2] = { quote.askSize, quote.bidSize };
    for (Entry* entry : entries) {
        Order& order = entry->order;
        // One try for each tick, or the same size would be dealt again at every step of the clock.
        if (entry->tried == tick)
            continue;
        entry->tried = tick;
        bool isBuy = IsBuy(order.side);
        bool hasTwoLegs = !order.symbol2.empty();
        bool isBuy2 = order.side2.empty() ? !isBuy : IsBuy(order.side2);
        Decimal price = isBuy ? quote.ask : quote.bid;
        Decimal price2 = !hasTwoLegs ? Decimal() : isBuy2 ? quote2.ask : quote2.bid;
        // Legs on the same side add up, opposite ones are set off: buying at 120 and selling at 80
        // costs 40, so a buyer's limit of 40 or more is fair.
        Decimal total = isBuy == isBuy2 ? price + price2 : price - price2;
        if (!hasTwoLegs)
            total = price;
        bool isFair = IsMarketPrice(order) || (isBuy ? order.price >= total : order.price <= total);
        // A price of 0 means that nobody is there, except for a first leg whose price may be
        // negative.
        bool hasCounterpart = (price != 0 || entry->instrument.canBeNegative) && (!hasTwoLegs || price2 != 0);

        Decimal& size = shown[isBuy ? 0 : 1];
        Decimal rest = order.Remaining();
        Decimal available
            = isOdd || order.market == Market::HongKong || entry->instrument.isEmerging ? rest : std::min(rest, size);
        // Fills larger orders in parts: if the size allows it, 5 are filled as 2, 1, 1 and 1 on
        // successive ticks.
        if (order.condition == 'R' && !isOdd && order.market != Market::HongKong)
            available = std::min(available, std::max(Decimal(1), (rest / 2).RoundedDown()));
        if (order.condition == 'F' && available < rest)
            available = 0;
        if (isFair && hasCounterpart && available > 0) {
            size -= isOdd ? Decimal() : available;
            FillOrder(*entry, available, price, price2);
        }
        // Other conditions than 'R' get one try. What is left then is cancelled, even if nothing
        // was filled.
        if (order.condition != 'R' && order.IsOpen())
            Cancel(*entry, order);
    }
}

void Ledger::FillOrder(Entry& entry, Decimal quantity, Decimal price, Decimal price2)
{
    Order& order = entry.order;
    Account& account = *FindAccount(order.account);
    char id[32];
    std::snprintf(id, sizeof id, "%s%010lld", m_tradeDate.c_str(), (long long)++m_lastFill);
    Fill fill { .id = id,
        .orderId = order.id,
        .account = order.account,
        .tradeDate = order.tradeDate,
        .time = m_now,
        .quantity = quantity,
        .price = price,
        .price2 = price2 };
    // Worked out before the sale is added to `sold` below, or it would count against itself.
    Decimal shares = quantity * order.unit, dayTraded = DayTradedOf(entry, shares);

    order.filled += quantity;
    order.filledAmount += price * quantity;
    order.state = order.filled == order.current ? State::Filled : State::PartlyFilled;
    UpdateReserve(entry);
    Stake& stake = account.StakeOf(HeldAs(entry.instrument), KindOf(order));
    Stake::Flow& flow = IsOddLot(order) ? stake.odd : stake.whole;
    (IsBuy(order.side) ? flow.bought : flow.sold) += shares;

    auto legs = LegsOf(entry, price, price2);
    entry.dayTraded += price * dayTraded;
    for (std::size_t i = 0; i < legs.size(); ++i) {
        Leg& leg = legs[i];
        // Fee and tax are those of the whole order, however many parts fill it.
        auto& charged = entry.charged[i];
        // Take two parts of 5,000 each in stocks. The first pays the minimum of 20; for 10,000 in
        // all the fee is still 20, so the second pays nothing.
        charged.amount += leg.price * shares;
        fill.legPrices[i] = leg.price;
        leg.fee = FeeOf(leg.instrument, order.filled * order.unit, charged.amount) - charged.fee;
        leg.tax = TaxOf(leg.instrument, leg.isBuy, charged.amount, entry.dayTraded) - charged.tax;
        leg.dayTraded = dayTraded;
        charged.fee += leg.fee;
        charged.tax += leg.tax;
        fill.fee += leg.fee;
        fill.tax += leg.tax;
        fill.money += ApplyLeg(entry, leg, fill);
    }
    m_fills.push_back(fill);
    Record(entry, 5,
        { .price = price, .price2 = price2, .fillId = fill.id, .filled = quantity, .fee = fill.fee, .tax = fill.tax });
}

// A spread listed as one instrument is booked as its two legs: the near one at its last price, the
// far one at that plus the price dealt. Buying at 3 with the near leg at 100 sells the near leg
// and buys the far one at 103.
std::vector<Ledger::Leg> Ledger::LegsOf(const Entry& entry, Decimal price, Decimal price2)
{
    const Order& order = entry.order;
    bool isBuy = IsBuy(order.side);
    auto nearLeg = m_prices->Find(Market::Futures, entry.instrument.nearLeg);
    auto farLeg = m_prices->Find(Market::Futures, entry.instrument.farLeg);
    if (nearLeg && farLeg) {
        Decimal nearPrice = QuoteOf(*nearLeg).last;
        return { { *nearLeg, !isBuy, nearPrice }, { *farLeg, isBuy, nearPrice + price } };
    }
    std::vector<Leg> legs { { entry.instrument, isBuy, price } };
    if (!order.symbol2.empty())
        legs.push_back({ entry.instrument2, order.side2.empty() ? !isBuy : IsBuy(order.side2), price2 });
    return legs;
}

// Of a sale with cash: what was sold first, or bought earlier on the day and not sold since. Odd lots don't count.
Decimal Ledger::DayTradedOf(const Entry& entry, Decimal shares)
{
    const Order& order = entry.order;
    if (order.market != Market::Stocks || IsBuy(order.side) || IsOddLot(order) || entry.instrument.isEmerging)
        return {};
    if (order.orderType == SellFirst)
        return shares;
    const Account& account = *FindAccount(order.account);
    const Stake* held = account.FindStake(entry.instrument.code, StakeKind::Cash);
    const Stake* soldFirst = account.FindStake(entry.instrument.code, StakeKind::SoldFirst);
    if (KindOf(order) != StakeKind::Cash || !held)
        return {};
    // With 3,000 bought and 1,000 sold today, 2,000 of a sale of 5,000 are day-traded. What was
    // sold first is taken off, as the day's purchases bought it back. Sales of older holdings can
    // make this negative, hence the clamp.
    Decimal left = held->whole.bought - held->whole.sold - (soldFirst ? soldFirst->whole.sold : Decimal());
    return std::clamp(left, Decimal(), shares);
}

// Moves holdings and money for one leg of a fill: what it closes first, then what it opens.
Decimal Ledger::ApplyLeg(const Entry& entry, const Leg& leg, const Fill& fill)
{
    const Order& order = entry.order;
    auto& [instrument, isBuy, price, fee, tax, dayTraded] = leg;
    Account& account = *FindAccount(order.account);
    Stake& stake = account.StakeOf(HeldAs(instrument), KindOf(order));
    Decimal quantity = fill.quantity * order.unit;
    Decimal value = price * quantity * instrument.multiplier;
    Decimal money = -fee - tax;
    // Options and stocks for cash move their whole value. Futures and holdings on credit move just
    // the difference and, on credit, the own share or the deposit.
    bool paysFully = instrument.isOption || (instrument.market != Market::Futures && !IsOnCredit(stake.kind));
    if (paysFully)
        money += isBuy ? -value : value;

    Lot lot { order.tradeDate, fill.time, order.number, order.id, fill.id, order.source, order.clientId, quantity,
        price, fee, tax };
    // So many shares still have to be paired with lots of the same day.
    Decimal bought = dayTraded;
    auto isForDayTrades = [&](const Lot& opening) { // a whole lot of the day
        const Entry* opened = FindById(opening.orderId);
        return opening.tradeDate == order.tradeDate && opened && !IsOddLot(opened->order);
    };
    // Day trades take those, the last one first. All else goes by age and leaves them for last.
    auto findOpening = [&](std::deque<Lot>& lots) -> Lot& {
        if (bought > 0) {
            auto last = std::find_if(lots.rbegin(), lots.rend(), isForDayTrades);
            return last == lots.rend() ? lots.front() : *last;
        }
        auto first = std::ranges::find_if_not(lots, isForDayTrades);
        return first == lots.end() ? lots.front() : *first;
    };
    auto close = [&](Stake& held) {
        while (lot.quantity > 0 && held.quantity > 0 && held.isShort == isBuy) {
            Lot& opening = findOpening(held.lots);
            // A round stays within one opening lot. A sale of 3,000 with 1,000 day-traded first
            // takes 1,000 from the last lot of the day and then 2,000 by age, if those lots are
            // large enough.
            Decimal part = std::min({ lot.quantity, opening.quantity, bought > 0 ? bought : lot.quantity });
            bought -= std::min(bought, part);
            // TakeFrom shrinks both lots here, so the closing carries its share of the costs of
            // both sides.
            Closing closing { order.account, instrument, held.kind, held.isShort,
                TakeFrom(opening, part, instrument.market), TakeFrom(lot, part, instrument.market), {} };
            const Lot& opened = closing.opened;
            Decimal difference
                = (held.isShort ? opened.price - price : price - opened.price) * part * instrument.multiplier;
            closing.gain = difference - opened.Costs() - closing.closed.Costs();
            // Shares sold short at 100 and bought back at 90 return 10 each and the deposit on
            // 100. On margin the difference comes back with the own share of the opening price.
            if (!paysFully) {
                money += difference;
                if (held.kind == StakeKind::Margin)
                    money += opened.price * part * MarginShare;
                if (held.kind == StakeKind::Short)
                    money += opened.price * part * ShortDeposit;
            }
            m_closings.push_back(closing);
            held.quantity -= part;
            // Comes last in the round, as `opening` refers into this list.
            std::erase_if(held.lots, [](auto& each) { return each.quantity == 0; });
        }
    };
    // A purchase for cash first buys back what was sold first; just the rest enters the cash
    // stake.
    if (stake.kind == StakeKind::Cash && isBuy && !IsOddLot(order))
        close(account.StakeOf(instrument, StakeKind::SoldFirst));
    close(stake);
    if (lot.quantity > 0) {
        // By now the stake is empty or on the same side, so setting the direction turns no holding
        // around.
        stake.isShort = !isBuy;
        stake.lots.push_back(lot);
        stake.quantity += lot.quantity;
        if (stake.kind == StakeKind::Margin)
            money -= price * lot.quantity * MarginShare;
        if (stake.kind == StakeKind::Short)
            money -= price * lot.quantity * ShortDeposit;
    }
    money = money * PayRateOf(order);
    money = order.payCurrency == "TWD" ? money.RoundedDown() : RoundToCents(money);
    account.cash[order.payCurrency] += money;
    // The cash changes at once, but the move carries the time of settlement, and BankBalance
    // leaves it out until then. Futures settle immediately.
    Time settled = order.market == Market::Futures ? m_now : StartOfDay(SettlementDate(order.tradeDate));
    m_cashMoves.push_back({ order.account, settled, order.tradeDate, order.payCurrency, money,
        "交割款（" + order.tradeDate.substr(4, 2) + "/" + order.tradeDate.substr(6) + " 成交）" });
    return money;
}

Refusal Ledger::MoveCash(Account& account, const std::string& currency, Decimal amount, const std::string& note)
{
    if (amount < 0 && Withdrawable(account, currency) + amount < 0)
        return { "E123", "可用餘額不足" };
    account.cash[currency] += amount;
    m_cashMoves.push_back({ account.Id(), m_now, m_tradeDate, currency, amount, note });
    return {};
}

Decimal Ledger::FreeCash(const Account& account, const std::string& currency)
{
    if (account.setup.market == Market::Futures && currency == "TWD")
        return EquityOf(account, TradeDateOf(Market::Futures)).Free();
    return account.Cash(currency) - account.Reserved(currency);
}

// Takes back the moves that are still to come: with 100,000 in cash, of which 30,000 are from an
// unsettled sale, the bank holds 70,000. After an unsettled purchase it holds more than the cash.
Decimal Ledger::BankBalance(const Account& account, const std::string& currency) const
{
    Decimal balance = account.Cash(currency);
    for (auto& move : m_cashMoves)
        if (move.account == account.Id() && move.currency == currency && move.time > m_now)
            balance -= move.amount;
    return balance;
}

// The smaller of both counts for stocks: money from an unsettled sale can be traded with but not
// taken out, and money for an unsettled purchase is still in the bank but already spent.
Decimal Ledger::Withdrawable(const Account& account, const std::string& currency)
{
    Decimal free = FreeCash(account, currency);
    return account.setup.market == Market::Futures ? free : std::min(free, BankBalance(account, currency));
}

// For the current trade date it takes holdings, prices and cash as they are. For an earlier one it
// goes back: to lots opened by then, to closings made later, and to the cash without later moves.
Equity Ledger::EquityOf(const Account& account, const std::string& date)
{
    bool hasEnded = date < TradeDateOf(Market::Futures);
    Equity equity { .cash = account.Cash("TWD"), .reserved = hasEnded ? Decimal() : account.Reserved("TWD") };
    auto count = [&](const Instrument& contract, bool isShort, Decimal quantity, Decimal cost) {
        Decimal price = hasEnded ? m_prices->At(contract, Time::FromText(date + " 134500")).last : WorthOf(contract);
        Decimal value = price * quantity * contract.multiplier;
        // An option counts with its whole value, as its premium went through the cash; a future
        // counts with its gain. 2 bought at 100 and now at 103, with a multiplier of 50, give 300.
        // For short holdings the sign turns.
        Decimal difference = contract.isOption ? value : value - cost * contract.multiplier;
        (contract.isOption ? equity.premium : equity.gain) += isShort ? -difference : difference;
        equity.margin += DepositOf(contract, isShort, quantity, price);
    };
    for (auto& stake : account.stakes) {
        if (!hasEnded)
            count(stake->instrument, stake->isShort, stake->quantity, stake->Cost());
        else
            for (auto& lot : stake->lots)
                if (lot.tradeDate <= date)
                    count(stake->instrument, stake->isShort, lot.quantity, lot.price * lot.quantity);
    }
    if (!hasEnded)
        return equity;
    // What was opened by that date and closed after it was still held then, though it is no longer
    // among the lots.
    for (auto& [owner, contract, kind, wasShort, opened, closed, gain] : m_closings)
        if (owner == account.Id() && opened.tradeDate <= date && closed.tradeDate > date)
            count(contract, wasShort, opened.quantity, opened.price * opened.quantity);
    for (auto& move : m_cashMoves)
        if (move.account == account.Id() && move.currency == "TWD" && move.tradeDate > date)
            equity.cash -= move.amount;
    return equity;
}

// What is done goes to the history, today's figures become yesterday's.
// What was traded in the night before belongs to the day, and New York's night goes on.
void Ledger::StartDay(const std::string& date)
{
    // Entries that go on are copied into a new deque, so no pointer to an old entry may outlive
    // this call; the maps and `m_open` are built anew below.
    std::deque<Entry> waiting;
    for (Entry& entry : m_entries) {
        bool staysOpen = entry.order.IsOpen()
            && (entry.order.state == State::PreOrder || entry.instrument.currency == "USD" || IsLongValid(entry.order));
        if (staysOpen)
            entry.instrument
                = m_prices->Find(entry.instrument.market, entry.instrument.code).value_or(entry.instrument);
        // Futures dealt in the night already carry the new date and stay. Orders in USD are
        // compared with the date that ends, since their session still runs at 02:00.
        if (staysOpen || entry.order.tradeDate >= (entry.instrument.currency == "USD" ? m_tradeDate : date)) {
            waiting.push_back(entry);
            continue;
        }
        if (entry.order.IsOpen()) {
            entry.order.current = entry.order.filled;
            entry.order.state = entry.order.filled > 0 ? State::PartlyCancelled : State::Cancelled;
            UpdateReserve(entry);
        }
        m_oldOrders.push_back(entry.order);
    }
    m_entries = std::move(waiting);
    m_byId.clear();
    m_byNumber.clear();
    m_open.clear();
    for (Entry& entry : m_entries) {
        m_byId[entry.order.id] = &entry;
        m_byNumber[entry.order.account + " " + entry.order.number] = &entry;
        if (entry.order.IsOpen())
            m_open.push_back(&entry);
    }
    // Needs the new `m_byId`: fills whose orders have left go to the front, in their old sequence,
    // and from there to the history.
    auto kept = std::ranges::stable_partition(m_fills, [&](auto& fill) { return !m_byId.contains(fill.orderId); });
    m_oldFills.insert(m_oldFills.end(), m_fills.begin(), kept.begin());
    m_fills.erase(m_fills.begin(), kept.begin());
    for (auto& account : m_accounts) {
        // A stake with pending orders stays though it holds nothing, because its flows still count
        // them.
        std::erase_if(account->stakes, [](auto& stake) {
            return stake->quantity == 0
                && stake->whole.buying + stake->whole.selling + stake->odd.buying + stake->odd.selling == 0;
        });
        for (auto& stake : account->stakes) {
            stake->previous = stake->Signed();
            // `buying` and `selling` keep their values, as they belong to orders that go on.
            stake->whole.bought = stake->whole.sold = stake->odd.bought = stake->odd.sold = 0;
        }
    }
}

// Every holding of the set-up was bought some weeks ago, so that statements have something to tell.
void Ledger::MakeHistory(std::uint64_t seed)
{
    Time start = m_now;
    int age = 0;
    for (auto& account : m_accounts) {
        for (auto& given : account->setup.stakes) {
            std::optional<Instrument> instrument;
            for (auto& listed : m_prices->List(account->setup.market))
                if (!instrument && MatchesPattern(given.code, listed.code))
                    instrument = listed;
            if (!instrument || given.quantity == 0)
                continue;
            bool isBuy = given.quantity > 0;
            Decimal shares = isBuy ? given.quantity : -given.quantity;
            Decimal reference = m_prices->At(*instrument, start).reference;
            // With a reference of 100, prices from 80 to 125 are kept and others become 100.
            bool isFarOff = given.price > reference * Decimal(1.25) || given.price < reference * Decimal(0.8);
            Decimal price = reference > 0 && isFarOff ? reference : given.price; // the set-up knows no market
            // Between 3 and 22 trade dates back, and the same for the same seed: a seed of 5 gives
            // 8 for the first holding and 15 for the second.
            Time day = Time::FromText(NextTradeDate(m_tradeDate, -(3 + int((seed + age++ * 7) % 20))));
            // The first holding is dealt at 10:01:37, and each one after it 97 seconds further
            // into its day.
            m_now = day + (10 * 3600 + age * 97) * 1000;
            if (!IsOpen(*instrument, "", m_now))
                m_now = m_now + 13 * 3600000; // New York

            Entry entry;
            Order& order = entry.order;
            entry.instrument = *instrument;
            order.market = account->setup.market;
            order.account = account->Id();
            order.symbol = instrument->code;
            order.side = isBuy ? "B" : "S";
            order.orderType = given.orderType;
            order.tradeType = order.market == Market::Stocks ? "3" : instrument->isOption ? "1" : "0";
            order.priceType = "0";
            order.offset = order.market == Market::Futures ? "0" : "";
            order.price = price;
            order.original = order.current = order.filled = shares;
            order.filledAmount = price * shares;
            order.currency = order.payCurrency = instrument->currency;
            order.source = "5";
            order.number = NextOrderNumber();
            order.id = day.DateText() + std::to_string(10000000 + ++m_lastId);
            order.tradeDate = day.DateText();
            order.created = order.updated = order.confirmed = m_now;
            order.state = State::Filled;

            Fill fill { .id = day.DateText() + std::to_string(1000000000 + ++m_lastFill),
                .orderId = order.id,
                .account = order.account,
                .tradeDate = order.tradeDate,
                .time = m_now,
                .quantity = shares,
                .price = price };
            Leg leg { *instrument, isBuy, price, FeeOf(*instrument, shares, price * shares),
                TaxOf(*instrument, isBuy, price * shares) };
            fill.fee = leg.fee;
            fill.tax = leg.tax;
            order.events = { { .action = 1, .time = m_now, .current = shares, .price = price },
                { .action = 5,
                    .time = m_now,
                    .current = shares,
                    .price = price,
                    .fillId = fill.id,
                    .filled = shares,
                    .fee = fill.fee,
                    .tax = fill.tax } };
            auto cash = account->cash;
            fill.money = ApplyLeg(entry, leg, fill);
            account->cash = cash; // the set-up's balances are those of today
            m_oldOrders.push_back(order);
            m_oldFills.push_back(fill);
        }
        for (auto& stake : account->stakes)
            stake->previous = stake->Signed();
    }
    // The clock returns to the start, and the orders of today are numbered from a0001 again.
    m_now = start;
    m_lastNumber = 0;
}

}
