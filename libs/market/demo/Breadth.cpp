/*
 * Counts, for each group of issues and each time bin of a day, how many issues stand up, down or
 * at a limit, and how much was traded and ordered. The constructor takes each stock's trading day
 * through Add, which notes only changes in the bin where they occur, and then sums the bins into
 * running figures. At, Market and Index read those sums, so they hold only once the constructor is
 * done. An issue may be in two groups, its class and its sector; Market adds up classes alone and
 * so counts it once.
 */
#include "libs/market/demo/Breadth.h"

#include "libs/market/Random.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>

namespace market {
namespace {

constexpr int OpenMillis = 9 * 3600 * 1000;

struct Standing {
    Count issues, value;
};

// Puts an issue into exactly one standing, so one at its upper limit is not counted among the
// risen too. An upLimit of 0 means the day has no limits.
Standing StandingOf(const TradingDay& day, int price)
{
    if (day.upLimit && price >= day.upLimit)
        return { Count::LimitUp, Count::LimitUpValue };
    if (day.upLimit && price <= day.downLimit)
        return { Count::LimitDown, Count::LimitDownValue };
    if (price > day.bar.reference)
        return { Count::Up, Count::UpValue };
    if (price < day.bar.reference)
        return { Count::Down, Count::DownValue };
    return { Count::Unchanged, Count::UnchangedValue };
}

}

// The subtype decides first; sector 30 matters only for what is neither warrant nor fund, and only
// on board 'T'.
IssueClass ClassOf(const Symbol& symbol)
{
    if (symbol.subType == 2)
        return symbol.right == 'P' || symbol.right == 'B' ? IssueClass::PutWarrants : IssueClass::CallWarrants;
    if (symbol.subType == 1 || symbol.subType == 3)
        return IssueClass::Funds;
    return symbol.sector == 30 && symbol.board == 'T' ? IssueClass::Innovation : IssueClass::Stocks;
}

// Gives the money traded up to each bin, for a single issue. It rounds times and amounts as
// Breadth::Add does, so the figures can be set against those of a group.
std::vector<int64_t> MoneyByBin(const TradingDay& day)
{
    std::vector<int64_t> money(Breadth::Bins);
    int64_t sum = 0;
    int bin = 0;
    for (size_t i = 0; i < day.trades.size(); ++i) {
        // Rounds up to the next bin edge: a trade exactly at the open belongs to bin 0, one a
        // millisecond later to bin 1. Bin k thus holds what happened up to its edge and nothing
        // later.
        int next = std::min(Breadth::BinAt(day.trades[i].millis + Breadth::BinSeconds * 1000 - 1), Breadth::Bins - 1);
        for (; bin < next; ++bin)
            money[size_t(bin)] = sum / 1000;
        sum += int64_t(day.trades[i].price) * day.VolumeOf(int(i));
    }
    // Bins after the last trade repeat the final sum.
    for (; bin < Breadth::Bins; ++bin)
        money[size_t(bin)] = sum / 1000;
    return money;
}

// Gives -1 before 9:00, which At answers with 0, and the last bin for times past the end.
int Breadth::BinAt(int32_t millis)
{
    return millis < OpenMillis ? -1 : std::min(Bins - 1, (millis - OpenMillis) / (BinSeconds * 1000));
}

Breadth::Breadth(const Universe& universe, const DaySource& days)
    : m_rows(size_t(GroupCount) * Bins)
{
    for (auto& symbol : universe.symbols) {
        if (symbol.type != TypeStock)
            continue;
        days(symbol.number, [&](const TradingDay& day) {
            if (day.trades.empty())
                return;
            Add(GroupOf(symbol.board, ClassOf(symbol)), day);
            // Warrants and funds stay out of the sector groups.
            if (symbol.sector && symbol.subType == 0)
                Add(GroupOf(symbol.board, symbol.sector), day);
        });
    }
    // Changes become running figures.
    for (int group = 0; group < GroupCount; ++group)
        for (int bin = 1; bin < Bins; ++bin)
            for (size_t i = 0; i < size_t(Count::Size); ++i)
                m_rows[size_t(group) * Bins + bin][i] += m_rows[size_t(group) * Bins + bin - 1][i];
}

// Notes every change at the bin in which it happens.
void Breadth::Add(int group, const TradingDay& day)
{
    auto* rows = &m_rows[size_t(group) * Bins];
    // Orders come in larger than they trade.
    double eager = 1.5 + Unit(Hash(day.symbol, day.day, 1)), wary = 1.5 + Unit(Hash(day.symbol, day.day, 2));
    constexpr double MostTilt = 0.4;
    std::array<double, size_t(Count::Size)> ordered {};
    int64_t value = 0, inner = 0, outer = 0, stood = 0;
    int lots = 0, trades = 0;
    bool hasTraded = false;
    Standing standing {};
    char side = 0;
    // Each round takes all trades of one bin together; the last of them decides the standing and
    // side of the issue.
    for (size_t i = 0; i < day.trades.size();) {
        int bin = std::min(BinAt(day.trades[i].millis + BinSeconds * 1000 - 1), Bins - 1);
        auto& row = rows[bin];
        auto change = [&](Count count, int64_t by) { row[size_t(count)] += int32_t(by); };
        int64_t newValue = value, newInner = inner, newOuter = outer;
        int newTrades = trades;
        const Trade* last = nullptr;
        for (; i < day.trades.size() && std::min(BinAt(day.trades[i].millis + BinSeconds * 1000 - 1), Bins - 1) == bin;
            ++i) {
            last = &day.trades[i];
            int64_t money
                = int64_t(last->price) * day.VolumeOf(int(i)); // price in cents, lots of 1000: units of 10 dollars
            newValue += money;
            newInner += last->side == '1' ? money : 0;
            newOuter += last->side == '2' ? money : 0;
            ++newTrades;
        }
        auto next = StandingOf(day, last->price);
        // Takes the issue out of its old standing with the money it brought there. An issue that
        // rose with 5000 and is now unchanged with 5400 gives Up -1 and -5000, Unchanged +1 and
        // +5400.
        if (hasTraded) {
            change(standing.issues, -1);
            change(standing.value, -stood);
        }
        stood = newValue / 1000;
        change(next.issues, 1);
        change(next.value, stood);
        standing = next;
        // A trade without a side leaves the issue where it was.
        if (last->side && last->side != side) {
            if (side)
                change(side == '1' ? Count::AtBid : Count::AtAsk, -1);
            change(last->side == '1' ? Count::AtBid : Count::AtAsk, 1);
            side = last->side;
        }
        // Subtracts rounded totals instead of rounding the difference, so the bins add up to the
        // rounded total: from 1500 to 2400 this notes 2 - 1 = 1, where 900 / 1000 would lose it.
        change(Count::Value, newValue / 1000 - value / 1000);
        change(Count::InnerValue, newInner / 1000 - inner / 1000);
        change(Count::OuterValue, newOuter / 1000 - outer / 1000);
        change(Count::Lots, last->total - lots);
        change(Count::Trades, newTrades - trades);
        // Buyers order more while the price is lifted, sellers while it is hit.
        double tilt = newValue > value ? MostTilt * (newOuter - outer - newInner + inner) / (newValue - value) : 0;
        double bids = eager * (1 + tilt), asks = wary * (1 - tilt);
        // Fractions are carried on, so that nothing is lost in the many small steps.
        auto grow = [&](Count count, int by, double factor) {
            auto& sum = ordered[size_t(count)];
            auto before = int64_t(sum);
            sum += by * factor;
            change(count, int64_t(sum) - before);
        };
        int newLots = last->total - lots, added = newTrades - trades;
        grow(Count::BidVolume, newLots, bids);
        grow(Count::AskVolume, newLots, asks);
        grow(Count::BidOrders, added, bids * 1.3);
        grow(Count::AskOrders, added, asks * 1.3);
        grow(Count::FilledBids, added, 0.92);
        grow(Count::FilledAsks, added, 0.95);
        grow(Count::LimitBidVolume, newLots, bids * 0.031);
        grow(Count::LimitAskVolume, newLots, asks * 0.027);
        grow(Count::LimitBidOrders, added, bids * 0.016);
        grow(Count::LimitAskOrders, added, asks * 0.014);
        value = newValue;
        inner = newInner;
        outer = newOuter;
        lots = last->total;
        trades = newTrades;
        hasTraded = true;
    }
}

int64_t Breadth::At(int group, Count count, int bin) const
{
    return bin < 0 ? 0 : m_rows[size_t(group) * Bins + std::min(bin, Bins - 1)][size_t(count)];
}

int64_t Breadth::Market(char board, Count count, int bin, bool hasWarrants) const
{
    int64_t sum = 0;
    for (int i = 0; i < int(IssueClass::Size); ++i)
        if (hasWarrants || (i != int(IssueClass::CallWarrants) && i != int(IssueClass::PutWarrants)))
            sum += At(GroupOf(board, IssueClass(i)), count, bin);
    return sum;
}

// Without a sector this is the whole market. Electronics has no group of its own and is summed
// from its industries, starting at 1 because 0 means no sector. For sectors hasWarrants has no
// effect, as their groups hold no warrants.
int64_t Breadth::Index(const Symbol& symbol, Count count, int bin, bool hasWarrants) const
{
    if (!symbol.sector)
        return Market(symbol.board, count, bin, hasWarrants);
    if (symbol.sector != ElectronicsIndex)
        return At(GroupOf(symbol.board, symbol.sector), count, bin);
    int64_t sum = 0;
    for (int i = 1; i < std::ssize(Industries()); ++i)
        if (Industries()[i].isElectronic)
            sum += At(GroupOf(symbol.board, i), count, bin);
    return sum;
}

}
