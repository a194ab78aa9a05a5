#pragma once

#include "demo/broker/Decimal.h"
#include "demo/broker/Time.h"

#include <cstdint>
#include <string>
#include <vector>

namespace broker {

enum class Market { Stocks, Futures, HongKong };

enum class State {
    PreOrder = 0, // waits for the opening
    Taken = 10,
    Working = 30,
    PartlyFilled = 40,
    PartlyCancelled = 45, // partly filled, the rest cancelled
    Filled = 50,
    Cancelled = 60,
    RefusedByBroker = 91,
    RefusedByExchange = 92,
};

struct Order;

// One thing that happened to an order.
struct Event {
    int action = 0; // 1 new, 3 quantity changed, 4 cancelled, 5 filled, 6 price changed, 9 pre-order; times ten plus
                    // one: refused
    Time time;
    Decimal cancelled;
    Decimal current;
    Decimal open; // what it left to fill
    Decimal priceBefore;
    Decimal price;
    Decimal price2; // of the second leg
    std::string fillId; // of action 5, as are the next three
    Decimal filled; // in units of the order
    Decimal fee;
    Decimal tax;
    std::string source;
    std::string clientId;

    Decimal QuantityIn(const Order& order) const; // what it is about, in the units of its order
};

struct Fill {
    std::string id; // never repeats
    std::string orderId;
    std::string account;
    std::string tradeDate;
    Time time;
    Decimal quantity; // in units of the order
    Decimal price; // of a calendar spread what is between its legs
    Decimal price2; // of the second contract of a pair
    Decimal legPrices[2]; // of each contract that it moved
    Decimal fee;
    Decimal tax;
    Decimal money; // what it moved on the account
};

struct Order {
    Market market = Market::Stocks;
    std::string id; // unique for ever
    std::string number; // a letter and four digits, unique per day and branch; empty when refused
    std::string account;
    std::string tradeDate;
    std::string tradeType; // securities and Hong Kong: trade type; futures: product type
    std::string orderType; // cash 0, margin 5, short 6 ...
    std::string symbol;
    std::string side; // B, S, MB, MS, OB, OS
    std::string symbol2;
    std::string side2;
    std::string offset;
    std::string priceType; // 0 limit, 4 market ...
    Decimal price;
    char condition = 'R'; // R, I, F
    std::string session = "0";
    std::string currency;
    std::string payCurrency; // empty: the same
    bool isByAmount = false; // it came with an amount of money as its quantity

    // In lots for the board-lot and fixed-price sessions, in contracts, else in shares.
    Decimal original;
    Decimal current; // still in force, fills included
    Decimal filled;
    Decimal unit = 1; // shares in one of them
    Decimal filledAmount; // sum of price times quantity, for the average price

    State state = State::Taken;
    std::string code; // "" or why it was refused
    std::string codeText;
    std::string clientId;
    std::string source;
    std::string payType;
    std::string promoter;
    Time created;
    Time updated;
    Time confirmed;
    std::vector<Event> events;

    // How many order requests arrived with the same account, stamp and parameters. 2 or more: somebody sent again.
    int arrivals = 1;

    bool IsOpen() const { return state < State::PartlyCancelled; }
    bool IsRefused() const { return state >= State::RefusedByBroker; }
    Decimal Remaining() const { return IsOpen() ? current - filled : Decimal(); }
    Decimal AveragePrice() const { return filledAmount / filled; }
};

// One request that reached the broker, whatever became of it.
struct Arrival {
    std::string page; // lower case, without ".aspx"
    std::string account;
    std::string stamp;
    std::vector<std::string> parameters;
    std::vector<std::string> fields; // names of what it sent besides, without passwords and signatures
    std::vector<std::string> orderIds; // orders that it made
    std::string result; // "ok", the code of the error reply, or the fault that spoiled the answer
};

}
