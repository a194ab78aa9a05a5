#pragma once

#include "demo/broker/Books.h"
#include "demo/broker/PriceSource.h"
#include "demo/broker/Setup.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>

namespace broker {

struct Refusal {
    std::string code; // empty: none
    std::string text;
    explicit operator bool() const { return !code.empty(); }
};

// What was bought (or sold short) at one time and is still held.
struct Lot {
    std::string tradeDate;
    Time time;
    std::string orderNumber;
    std::string orderId;
    std::string fillId;
    std::string source;
    std::string clientId;
    Decimal quantity;
    Decimal price;
    Decimal fee;
    Decimal tax;

    Decimal Costs() const { return fee + tax; }
};

enum class StakeKind { Cash, SoldFirst, Margin, Short, Position };

// Everything an account holds of one instrument in one way.
struct Stake {
    // Today's orders and fills. Securities count whole lots and odd shares apart.
    struct Flow {
        Decimal buying, selling, bought, sold;
    };
    Instrument instrument;
    StakeKind kind = StakeKind::Cash;
    bool isShort = false;
    std::deque<Lot> lots;
    Decimal quantity; // shares or contracts
    Decimal previous; // at the start of the day; short contracts negative
    Flow whole;
    Flow odd;

    Decimal Signed() const { return isShort ? -quantity : quantity; }
    Decimal Cost() const; // sum of price times quantity
    Decimal Paid() const; // fees and taxes so far
};

// A part of a holding or position that was given up again.
struct Closing {
    std::string account;
    Instrument instrument;
    StakeKind kind = StakeKind::Cash;
    bool wasShort = false;
    Lot opened; // the part of it
    Lot closed;
    Decimal gain; // after fees and taxes

    // Of a warrant that ended with its owner, which nobody sold.
    Decimal Payout() const { return closed.orderNumber.empty() ? closed.price * closed.quantity : Decimal(); }
};

struct CashMove {
    std::string account;
    Time time; // from which the bank counts it
    std::string tradeDate;
    std::string currency;
    Decimal amount;
    std::string note;
};

struct Account {
    AccountSetup setup;
    std::string user;
    std::map<std::string, Decimal> cash;
    std::map<std::string, Decimal> reserved; // for open orders
    std::vector<std::unique_ptr<Stake>> stakes;

    const std::string& Id() const { return setup.id; }
    Decimal Cash(const std::string& currency) const; // after all trades, settled or not
    Decimal Reserved(const std::string& currency) const;
    Stake& StakeOf(const Instrument& instrument, StakeKind kind);
    const Stake* FindStake(const std::string& code, StakeKind kind) const;
};

// Of a futures account.
struct Equity {
    Decimal cash, gain, margin, reserved, premium;
    Decimal Total() const { return cash + gain; }
    Decimal Free() const { return Total() - margin - reserved; }
};

constexpr int FirstBoardLotOrder = 830; // hhmm

// The broker's books: accounts, orders, fills. Prices and clock come from outside; nothing here locks.
class Ledger {
public:
    // An order with what the matching needs to know.
    struct Entry {
        Order order;
        Instrument instrument;
        Instrument instrument2; // of the second leg
        std::int64_t tried = -1; // tick of the last try
        Decimal reserveEach; // money that one more unit ties up
        Decimal reserved;
        struct {
            Decimal amount, fee, tax;
        } charged[2]; // so far, on each leg
        Decimal dayTraded; // money of what it sold and the account had bought on the same day
        Decimal pending; // counted in the holding's flow
        bool isForOpening = false; // came before the market opened
        std::optional<Time> opened; // since then
    };

    Ledger(const Setup& setup, std::shared_ptr<PriceSource> prices, std::uint64_t seed, Time start);

    Time Now() const { return m_now; }
    void Jump(Time time); // without living through the time between
    void Live(Time until); // openings, fills, resets in their order

    Account* FindAccount(const std::string& id);
    const std::vector<std::unique_ptr<Account>>& Accounts() const { return m_accounts; }

    // Always makes an order; a refused one has its state, code and text.
    Order& Place(Order order);
    Entry* Find(const std::string& account, const std::string& id, const std::string& number);
    Entry* FindById(const std::string& id);
    Refusal Cancel(Entry& entry, const Order& request);
    Refusal ChangeQuantity(Entry& entry, Decimal quantity, const Order& request);
    void UndoReduction(Entry& entry, Decimal quantity, const Order& request);
    Refusal ChangePrice(Entry& entry, Decimal price, const Order& request);
    void FillOrder(Entry& entry, Decimal quantity, Decimal price, Decimal price2);

    std::deque<Entry>& Entries() { return m_entries; } // today's
    const std::vector<Order>& OldOrders() const { return m_oldOrders; }
    const std::vector<Fill>& Fills() const { return m_fills; } // today's
    const std::vector<Fill>& OldFills() const { return m_oldFills; }
    const std::vector<Closing>& Closings() const { return m_closings; }
    const std::vector<CashMove>& CashMoves() const { return m_cashMoves; }
    const Order* OrderOf(const Fill& fill) const;
    Refusal MoveCash(Account& account, const std::string& currency, Decimal amount, const std::string& note);
    Decimal FreeCash(const Account& account, const std::string& currency); // for orders
    Decimal BankBalance(const Account& account, const std::string& currency) const;
    Decimal Withdrawable(const Account& account, const std::string& currency);
    // At the end of that trade date, or now when it hasn't ended.
    Equity EquityOf(const Account& account, const std::string& date);

    std::string TradeDate() const { return m_tradeDate; }
    std::string TradeDateOf(Market market) const; // evening sessions belong to the next day
    bool IsOpen(const Instrument& instrument, const std::string& tradeType, Time time) const;
    bool TakesOrders(const Instrument& instrument, const std::string& tradeType, Time time) const;
    PriceSource& Prices() { return *m_prices; }
    Quote QuoteOf(const Instrument& instrument);
    Decimal WorthOf(const Instrument& held); // the price at which it counts now
    void SetPrice(const std::string& code, Decimal price, Decimal size); // both sides of the book
    void ClearPrices() { m_fixedQuotes.clear(); }
    void SetHalted(bool isHalted) { m_isHalted = isHalted; }

    std::function<void(const Order&, const Event&)> onEvent;

private:
    bool IsAfter(int hhmm) const;
    bool IsCloseDelayed(const Instrument& instrument, const std::string& tradeType, Time time) const;
    bool IsDoneForToday(const Entry& entry) const; // what is reserved now waits for another day
    bool HasDayEnded(const Entry& entry) const; // for an order of the day
    bool HasNewYorkClosed(const Entry& entry) const; // for an order of the night
    Instrument HeldAs(const Instrument& instrument);
    std::string SessionOf(const Entry& entry) const;
    Refusal Check(Entry& entry, Account& account);
    bool IsBeyondLimits(const Entry& entry, Decimal price, const Quote& quote) const;
    Refusal CheckPrice(const Entry& entry, const Quote& quote);
    Refusal CheckMeans(Entry& entry, Account& account);
    void Refuse(Entry& entry, const Refusal& refusal, const Event& event);
    Decimal MarketablePrice(const Entry& entry);
    void Record(Entry& entry, int action, Event event = {});
    void UpdateReserve(Entry& entry);
    void SettleContracts();
    void Step();
    void Open(Entry& entry);
    bool IsForClosing(const Entry& entry) const;
    void MatchAll();
    void MatchInAuction(std::vector<Entry*>& entries, const Quote& quote);
    void Match(std::vector<Entry*>& entries, const Quote& quote, const Quote& quote2);
    // One instrument of a fill.
    struct Leg {
        Instrument instrument;
        bool isBuy;
        Decimal price;
        Decimal fee, tax;
        Decimal dayTraded; // shares that were bought on the same day
    };
    std::vector<Leg> LegsOf(const Entry& entry, Decimal price, Decimal price2);
    Decimal DayTradedOf(const Entry& entry, Decimal shares);
    Decimal ApplyLeg(const Entry& entry, const Leg& leg, const Fill& fill); // answers the money that it moved
    void Finish(Entry& entry, State state);
    void StartDay(const std::string& date);
    void MakeHistory(std::uint64_t seed);
    std::string NextOrderNumber();
    Time NextReset(Time after) const;

    std::shared_ptr<PriceSource> m_prices;
    std::vector<std::unique_ptr<Account>> m_accounts;
    std::deque<Entry> m_entries;
    std::unordered_map<std::string, Entry*> m_byId;
    std::unordered_map<std::string, Entry*> m_byNumber;
    std::vector<Entry*> m_open;
    std::vector<Order> m_oldOrders;
    std::vector<Fill> m_fills;
    std::vector<Fill> m_oldFills;
    std::vector<Closing> m_closings;
    std::vector<CashMove> m_cashMoves;
    std::map<std::string, Quote> m_fixedQuotes;
    std::string m_tradeDate;
    Time m_now;
    Time m_nextReset;
    std::int64_t m_fixedTicks = 0;
    int m_lastNumber = 0;
    std::int64_t m_lastId = 0;
    std::int64_t m_lastFill = 0;
    bool m_isHalted = false;
};

bool IsBuy(const std::string& side);
constexpr int SettlementDays = 2; // of securities
std::string SettlementDate(const std::string& tradeDate);
Decimal RateOf(const std::string& currency); // New Taiwan dollars for one unit
// A purchase or sale of securities.
Decimal StockFeeOf(Decimal amount);
Decimal ForeignFeeOf(Decimal amount);
Decimal StockTaxOf(const Instrument& instrument, Decimal amount, Decimal dayTraded = {}); // a part of the amount
// What secures a position of contracts at that price.
Decimal DepositOf(const Instrument& contract, bool isShort, Decimal quantity, Decimal price);
bool IsOnCredit(StakeKind kind);

inline const Decimal MarginShare(0.4); // own money in a purchase on credit
inline const Decimal ShortDeposit(0.9);

}
