#pragma once

#include "demo/broker/Books.h"

#include <memory>
#include <optional>

namespace broker {

struct Instrument {
    Market market = Market::Stocks;
    std::string code; // as clients send it, without the market's suffix
    std::string id; // with it, "2330.TW"
    std::string name;
    std::string currency = "TWD";
    Decimal lot = 1000; // shares in a board lot
    Decimal multiplier = 1; // money per point of a contract
    Decimal margin; // deposit for one contract
    Decimal taxRate = Decimal(0.003); // of a sale of securities
    bool isEmerging = false;
    bool isOption = false;
    bool canBeNegative = false; // spreads
    std::string daySession; // of a contract that trades at night, too: the one as which it is held
    std::string nightSession; // of that one: the contract that trades at night
    std::string lastDate; // of a contract or warrant: it ends at 13:30 then, in Hong Kong at 16:00
    std::string nearLeg; // of a spread: bought, it sells this one
    std::string farLeg; // and buys this one
    std::vector<std::pair<int, int>> hours = { { 900, 1330 } }; // hhmm; 1500 to 500 ends the next morning
};

struct Quote {
    std::int64_t tick = 0; // changes whenever somebody traded or the book moved
    Decimal bid;
    Decimal ask;
    Decimal last;
    Decimal low; // of the day
    Decimal bidSize; // in lots or contracts
    Decimal askSize;
    Decimal reference;
    Decimal upperLimit; // 0: none
    Decimal lowerLimit;
    Decimal opening; // what the auctions of the day matched at, 0 before they did
    Decimal closing;
    std::optional<Decimal> settlement; // of a contract, once its day has closed
    bool isCollecting = false; // orders wait for an auction
    bool isHalted = false;
};

// Where the broker takes its prices from. Called under the broker's lock, from any thread.
class PriceSource {
public:
    virtual ~PriceSource() = default;
    virtual std::optional<Instrument> Find(Market market, const std::string& code) = 0;
    virtual Quote At(const Instrument& instrument, Time time) = 0;
    virtual bool IsOnLadder(const Instrument& instrument, Decimal price) = 0;
    virtual const std::vector<Instrument>& List(Market market) = 0;
    virtual std::optional<Time> Clock() { return {}; } // of a market that has its own
};

// Two dozen made-up instruments whose prices are a function of seed, code and second.
std::shared_ptr<PriceSource> MakeWalkingPrices(std::uint64_t seed);

}
