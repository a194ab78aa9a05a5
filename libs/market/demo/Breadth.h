#pragma once

#include "libs/market/demo/Trading.h"

#include <functional>

namespace market {

// What a market knows of its issues as a whole, counted every five seconds.
enum class Count : uint8_t {
    AtBid,
    AtAsk, // issues last traded there
    InnerValue,
    OuterValue, // money in units of 10,000
    Up,
    Down,
    Unchanged,
    LimitUp,
    LimitDown, // issues
    UpValue,
    DownValue,
    LimitUpValue,
    LimitDownValue,
    UnchangedValue,
    Value,
    Lots,
    Trades,
    BidVolume,
    BidOrders,
    AskVolume,
    AskOrders,
    FilledBids,
    FilledAsks,
    LimitBidVolume,
    LimitBidOrders,
    LimitAskVolume,
    LimitAskOrders, // orders at the limit prices
    Size
};

enum class IssueClass : uint8_t { Stocks, Funds, CallWarrants, PutWarrants, Innovation, Size };

// The breadth of one trading day over all Taiwan stocks.
class Breadth {
public:
    static constexpr int BinSeconds = 5;
    static constexpr int Bins = 270 * 60 / BinSeconds + 1; // 9:00 to 13:30

    using DaySource = std::function<void(SymbolNo, const std::function<void(const TradingDay&)>&)>;
    Breadth(const Universe&, const DaySource&);

    enum Group : int {
        Listed = 0,
        Counter = int(IssueClass::Size),
        Sectors = 2 * int(IssueClass::Size),
        CounterSectors = Sectors + 33,
        GroupCount = CounterSectors + 33
    };

    // Groups of one market and class, or of one industry of a market.
    static int GroupOf(char board, IssueClass issueClass)
    {
        return (board == 'O' ? Counter : Listed) + int(issueClass);
    }
    static int GroupOf(char board, int sector) { return (board == 'O' ? CounterSectors : Sectors) + sector; }

    int64_t At(int group, Count count, int bin) const;
    int64_t Market(char board, Count count, int bin, bool hasWarrants = true) const; // all classes together
    // Of the index symbol itself: a market or an industry.
    int64_t Index(const Symbol&, Count count, int bin, bool hasWarrants = true) const;
    static int BinAt(int32_t millis); // the last one complete then, -1 before the open

private:
    void Add(int group, const TradingDay&);

    using Row = std::array<int32_t, size_t(Count::Size)>;
    std::vector<Row> m_rows; // group * Bins + bin
};

IssueClass ClassOf(const Symbol&);
// What a symbol has traded by the end of each bin, in units of 10,000.
std::vector<int64_t> MoneyByBin(const TradingDay&);

}
