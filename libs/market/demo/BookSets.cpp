/*
 * Fills a reading's records with the order book and block trade sets of one symbol at the
 * reading's time. The book sets start from ReadDepth, and the others from the day's trades.
 * Details that the world doesn't hold, such as brokers, order sizes and block trades, are drawn
 * from World::Seed with the symbol and place as input, so sets that use the same seed agree with
 * each other. Most functions reset the records and write a full picture; ReadSingleOrders instead
 * continues from the records' cursor.
 */
#include "libs/market/demo/SetReading.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

namespace market {
namespace {

// The values of each Append must follow the field order of the layout given to Reset or Prepare.
const SetLayout PriceListLayout { FieldTime, FieldPrice, FieldLastVolume, FieldOrderSide };
const SetLayout MakersLayout { FieldTime, FieldMaker, FieldMakerVolume, FieldOddLotLastVolume, FieldPrice,
    FieldOrderSide };
const SetLayout FlatLayout { FieldTime, FieldPrice };
const SetLayout SingleOrderLayout { FieldTime, FieldPrice, FieldLastVolume, FieldPosition };
const SetLayout BlockTradeLayout { FieldTime, FieldPrice, FieldBid, FieldAsk, FieldLastVolume, FieldVolume, FieldSide,
    FieldBank, FieldId };
const SetLayout BlockOrderLayout { FieldTime, FieldTotalBidVolume, FieldTotalBidOrders, FieldTotalAskVolume,
    FieldTotalAskOrders };
const SetLayout CombinationLayout { FieldTime, FieldId, FieldCombination, FieldPrice, FieldBid, FieldAsk,
    FieldLastVolume, FieldSide, FieldOrderSide, FieldBestBidVolume, FieldBestAskVolume, FieldMark };

}

// Lists ten levels a side in ascending price: bids from the worst to the best, then asks from the
// best up. Levels that hold market orders instead of a real price are left out.
void ReadPriceList(Reading& r)
{
    r.records.Reset(PriceListLayout, r.symbol.number, r.day.day);
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis, 10);
    int32_t time = ClockOf(r.millis);
    for (int i = 9; i >= 0; --i)
        if (depth.bid[i] != NoValue && depth.bid[i] != MarketPrice)
            r.records.Append({ time, depth.bid[i], depth.bidVolume[i], '0' });
    for (int i = 0; i < 10; ++i)
        if (depth.ask[i] != NoValue && depth.ask[i] != -MarketPrice)
            r.records.Append({ time, depth.ask[i], depth.askVolume[i], '1' });
}

// Writes one record for each number, all with the same time. Readers can tell the numbers apart by
// their position alone, so the order in which callers build the list is the format.
static void ReadFlat(Reading& r, const std::vector<int32_t>& values)
{
    r.records.Reset(FlatLayout, r.symbol.number, r.day.day);
    for (int32_t value : values)
        r.records.Append({ ClockOf(r.millis), value });
}

static int BrokerAt(const World& world, SymbolNo symbol, int32_t price, int place)
{
    return 1 + Below(world.Seed(450, symbol, price, place), 9998);
}

// Queue layout: (price, volume, brokers) of each level, then all broker numbers, then the order counts.
static void ReadBrokerQueue(Reading& r)
{
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis);
    // The first two numbers count the bid and ask levels that follow.
    std::vector<int32_t> values(2), brokers, orders;
    for (bool isBid : { true, false }) {
        auto& prices = isBid ? depth.bid : depth.ask;
        auto& volumes = isBid ? depth.bidVolume : depth.askVolume;
        for (int i = 0; i < 5; ++i) {
            if (prices[i] == NoValue) {
                // An empty level still gets an order count of 0, so there are ten counts at the
                // end even though the level has no entry at the front.
                orders.push_back(0);
                continue;
            }
            // ReadBrokerLevels draws with the same seed and inputs; change both together, or the
            // two sets will show different brokers for one level. The best level may have more
            // brokers than the others.
            int count = 1 + Below(r.world.Seed(451, r.symbol.number, prices[i], volumes[i]), i ? 5 : 12);
            ++values[isBid ? 0 : 1];
            values.insert(values.end(), { prices[i], volumes[i], count });
            for (int j = 0; j < count; ++j)
                brokers.push_back(BrokerAt(r.world, r.symbol.number, prices[i], j));
            // Gives each broker at least two orders: 2 brokers and a volume of 300 make 4 + 300 %
            // 7 = 10.
            orders.push_back(count * 2 + volumes[i] % 7);
        }
    }
    values.insert(values.end(), brokers.begin(), brokers.end());
    values.insert(values.end(), orders.begin(), orders.end());
    ReadFlat(r, values);
}

void ReadMakers(Reading& r)
{
    if (r.symbol.exchange == ExchangeHongKong)
        return ReadBrokerQueue(r);
    r.records.Reset(MakersLayout, r.symbol.number, r.day.day);
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis, 10);
    constexpr const char* makers[]
        = { "6010", "6160", "7000", "8440", "9200", "9600", "5850", "7790", "8880", "5380", "9100", "8150" };
    // One stock is so much in demand that a side fills the page.
    int each = r.symbol.number % 50 == 7 ? 3 : 1;
    for (bool isBid : { true, false })
        for (int i = 0; i < 10; ++i) {
            int32_t price = isBid ? depth.bid[i] : depth.ask[i],
                    volume = isBid ? depth.bidVolume[i] : depth.askVolume[i];
            for (int j = 0; price != NoValue && j < each; ++j) {
                uint64_t hash = r.world.Seed(440, r.symbol.number, price, j);
                // Bonds get one of eight numbers from 700 to 721, in steps of 3; other symbols get
                // a maker from the table.
                std::string maker = r.symbol.type == TypeBond ? std::to_string(700 + hash % 8 * 3) : makers[hash % 12];
                // Further makers at a price show a half and a third of its volume, but at least 1.
                r.records.Append({ ClockOf(r.millis), Records::TextNumber(maker), std::max(1, volume / (j + 1)),
                    Below(hash, 10) * 100, price, isBid ? '0' : '1' });
            }
        }
}

// Lays out the same brokers as ReadBrokerQueue in another order: a 0, the number of bid and of ask
// levels, the best prices, volume and order count of each level, the broker counts, then the
// broker numbers.
void ReadBrokerLevels(Reading& r)
{
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis);
    std::vector<int32_t> values { 0, 0, 0 }, counts, brokers;
    // A side without a best price adds nothing here; its level count of 0 tells the reader which
    // one is absent.
    for (int32_t best : { depth.bid[0], depth.ask[0] })
        if (best != NoValue)
            values.push_back(best);
    for (bool isBid : { true, false }) {
        auto& prices = isBid ? depth.bid : depth.ask;
        auto& volumes = isBid ? depth.bidVolume : depth.askVolume;
        for (int i = 0; i < 5 && prices[i] != NoValue; ++i) {
            int count = 1 + Below(r.world.Seed(451, r.symbol.number, prices[i], volumes[i]), i ? 5 : 12);
            ++values[isBid ? 1 : 2];
            values.insert(values.end(), { volumes[i], count * 2 + volumes[i] % 7 });
            counts.push_back(count);
            for (int j = 0; j < count; ++j)
                brokers.push_back(BrokerAt(r.world, r.symbol.number, prices[i], j));
        }
    }
    values.insert(values.end(), counts.begin(), counts.end());
    values.insert(values.end(), brokers.begin(), brokers.end());
    ReadFlat(r, values);
}

// The price, the orders that waited there, those in front first, and the commands that make them the present ones.
void ReadOrderQueue(Reading& r)
{
    auto depth = ReadDepth(r.world, r.day, r.Trades(), r.millis);
    int32_t price = r.set == SetBidQueue ? depth.bid[0] : depth.ask[0],
            left = r.set == SetBidQueue ? depth.bidVolume[0] : depth.askVolume[0];
    // An empty side is sent as price 0 with 0 orders, and without commands.
    if (price == NoValue)
        return ReadFlat(r, { 0, 0 });
    std::vector<int32_t> orders;
    for (int i = 0; left > 0 && i < 50; ++i) {
        // Each order takes 1 plus up to 40% of what is left: with 100 left and a draw of 0.5 it is
        // 21, leaving 79. The 50th takes the whole rest, so the sizes add up to the level's
        // volume.
        int32_t size = i == 49
            ? left
            : std::min(left, 1 + int32_t(left * 0.4 * Unit(r.world.Seed(460, r.symbol.number, price, i))));
        orders.push_back(size);
        left -= size;
    }
    auto count = int32_t(orders.size());
    enum { Add = 1, Change = 3, Remove = 4, Count = 5 };
    // The present queue is complete at this point. One change is now undone in it and sent as a
    // command, so that a reader who applies the command arrives at the present queue again. The
    // trade count is part of the seed, so the change varies as trades come in.
    uint64_t hash = r.world.Seed(462, r.symbol.number, r.set, r.Trades());
    std::vector<int32_t> commands;
    if (count > 1 && hash % 4 == 0) {
        // The last order counts as new: it leaves the list and comes back through the command.
        commands = { Add, 1, orders.back() };
        orders.pop_back();
    } else if (hash % 4 == 1) {
        // The command carries the present size of the front order, while the list shows it 1 to 9
        // larger.
        commands = { Change, 1, 0, orders[0] };
        orders[0] += 1 + Below(Mix(hash), 9);
    } else if (count < 50 && hash % 4 == 2) {
        // Bit 2 is independent of the two bits that chose this branch, so both kinds of removal
        // occur.
        int place = hash & 4 ? 0 : Below(Mix(hash), count); // traded, or taken back
        commands = { Remove, 1, place };
        orders.insert(orders.begin() + place, 1 + Below(hash, 30));
    }
    std::vector<int32_t> values { price, int32_t(orders.size()) };
    values.insert(values.end(), orders.begin(), orders.end());
    values.insert(values.end(), commands.begin(), commands.end());
    // Closes with the number of orders that must be present after the commands.
    values.insert(values.end(), { Count, count });
    ReadFlat(r, values);
}

void ReadSingleOrders(Reading& r)
{
    r.Prepare(SingleOrderLayout);
    int end = r.Trades();
    // Handles just the trades since the last reading; the cursor set at the end keeps them from
    // being added twice.
    for (int i = int(r.records.cursor); i < end; ++i) {
        auto& trade = r.day.trades[i];
        // Makes one to three orders for a trade, ending with the one at the trade's own price.
        for (int order = Below(r.world.Seed(461, r.symbol.number, i), 3); order >= 0; --order) {
            double share = Unit(r.world.Seed(463, r.symbol.number, i, order));
            r.records.Append({ ClockOf(trade.millis), StepBy(r.Ladder(), trade.price, order),
                1 + int32_t(r.day.VolumeOf(i) * share), r.records.Size() });
        }
    }
    r.records.cursor = end;
}

// One leg buys the symbol; the other sells its neighbour in the table, where that is a contract of the same kind.
static void AppendCombination(Reading& r, int number, int32_t millis, int32_t price, int32_t volume, uint64_t hash)
{
    auto& all = r.world.universe.symbols;
    // The last symbol in the table has no successor and is paired with itself.
    auto& neighbour = all[std::min<size_t>(r.symbol.number + 1, all.size() - 1)];
    bool isAlike = neighbour.type == r.symbol.type && neighbour.subType == r.symbol.subType
        && neighbour.spotId == r.symbol.spotId;
    for (bool isBuy : { true, false }) {
        auto& leg = isBuy || !isAlike ? r.symbol : neighbour;
        // The two halves add up to the volume even when it is odd: 7 gives 3 and 4.
        r.records.Append({ ClockOf(millis), Records::TextNumber(leg.id), number, price, price,
            NextUp(r.Ladder(), price), volume, isBuy ? '2' : '1', isBuy ? '0' : '1', volume / 2, volume - volume / 2,
            hash % 3 ? NoValue : Records::TextNumber("M") });
        // Moves the price for the second leg, so the legs differ.
        price = StepBy(r.Ladder(), price, 1 + Below(hash, 12));
    }
}

void ReadBlocks(Reading& r)
{
    auto& layout = r.set == SetBlockOrders ? BlockOrderLayout
        : r.set == SetBlockTrades          ? BlockTradeLayout
                                           : CombinationLayout;
    r.records.Reset(layout, r.symbol.number, r.day.day);
    int32_t total = 0, open = r.day.hours.OpenMillis();
    for (int i = 0; i < 8 && !r.day.trades.empty(); ++i) {
        // Halving the set number gives sets 2k and 2k + 1 the same draws, so they tell of the same
        // blocks.
        uint64_t hash = r.world.Seed(470, r.symbol.number, r.day.day, r.set / 2, i);
        // Spreads eight blocks over the session, each up to 40 seconds late: with 270 minutes they
        // come about 30, 60 and so on up to 240 minutes after the open. Times ascend, so the first
        // one still ahead ends the loop.
        int32_t millis = open + (i + 1) * r.day.hours.minutes / 9 * 60000 + int32_t(hash % 40000);
        if (millis > r.millis)
            break;
        // A block before the day's first trade takes that trade's price.
        int count = std::max(1, r.day.CountAt(millis));
        int32_t price = StepBy(r.Ladder(), r.day.trades[count - 1].price, Below(hash, 3) - 1),
                volume = 200 + Below(Mix(hash), 900);
        total += volume;
        char side = hash & 1 ? '1' : '2';
        if (r.set == SetBlockTrades)
            r.records.Append({ ClockOf(millis), price, NextDown(r.Ladder(), price), NextUp(r.Ladder(), price), volume,
                total, side, Records::TextNumber("鉅額"), Records::TextNumber(r.symbol.id) });
        else if (r.set == SetBlockOrders)
            r.records.Append({ ClockOf(millis), total * 3 / 2, (i + 1) * 2, total * 4 / 3, (i + 1) * 2 - 1 });
        else {
            if (r.set == SetBlockOrderList) // each product's present quote takes the place of the last
                r.records.Reset(layout, r.symbol.number, r.day.day);
            AppendCombination(r, i + 1, millis, price, volume, hash);
        }
    }
}

}
