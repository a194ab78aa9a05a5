/*
 * Turns the simulated trading day of a symbol into the fields of a quote at one moment. ReadQuote
 * clears the quote, finds the trading day, counts the trades made by then and passes them through
 * one filling function after another, chosen by the kind of symbol. These functions share the
 * quote as working state: trading state, price, volume and trial price are set early and read back
 * later, so the order of the calls matters. Order books are not stored but built around the last
 * price by ReadDepth. Random details are drawn from seeds such as symbol, day and price, so that
 * reading the same moment again gives the same quote.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/Lists.h"
#include "libs/market/demo/SubIndustries.h"
#include "libs/market/demo/World.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Random.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <cmath>

namespace market {
namespace {

// Serves for times of day and for lengths of time alike: At(930) is half past nine, At(15) a
// quarter of an hour.
constexpr int32_t At(int hhmm)
{
    return SecondsOfClock(hhmm) * 1000;
}

bool IsStock(const Symbol& symbol)
{
    return symbol.type == TypeStock;
}
bool IsBreadthIndex(const Symbol& symbol)
{
    return symbol.exchange == ExchangeTaiwan && (symbol.type == TypeMarketIndex || symbol.type == TypeSectorIndex);
}

// Seconds since midnight, also for the negative times of an evening session. 15:00 on the evening
// before is -32,400,000 ms, thus -32,400 s, and adding 86,400 gives 54,000, which is 15:00 again.
int32_t WallClockOf(int32_t millis)
{
    return ((millis / 1000) % 86400 + 86400) % 86400;
}

// A ratio in hundredths of a percent: a change of 250 on a reference of 10,000 gives 250, meaning
// 2.50%. Dividing by the absolute value keeps the sign of the change when the reference is
// negative, and a reference of 0 gives NoValue.
int32_t HundredthsOf(int64_t part, int64_t whole)
{
    return whole ? int32_t(std::llround(part * 10000. / std::abs(whole))) : NoValue; // spreads may stand below 0
}

// The calendar date on which a time of this trading day falls. Times from midnight on keep the
// trading date itself.
int32_t DateBeside(int day, int32_t millis)
{
    // Rounds down, where a plain division would round towards 0: -1 ms belongs to the day before,
    // and so does exactly -24 hours, while one millisecond earlier is two days before.
    return DateOfDays(DaysSince1970(TradingDate(day))
        + (millis < 0 ? (millis - int32_t(market::Day) + 1) / int32_t(market::Day) : 0));
}

bool IsHomeContract(const Symbol& symbol)
{
    return symbol.exchange == ExchangeTaiwanFutures && IsTypeAmong(symbol.type, TypeFutures, TypeOption);
}

// How long orders are collected before the opening; contracts begin later.
int32_t OpeningAuctionOf(const Symbol& symbol)
{
    return IsHomeContract(symbol) ? At(15) : At(30);
}

// Trading state by the time of day and the script; see the symbols of the script.
int StateOf(const World& world, const Symbol& symbol, const TradingDay& trading, int32_t millis)
{
    // The script runs on the first day of the world alone; on other days its symbols behave like
    // the rest. The tests go from special to general and the first that fits wins. Ranges include
    // their start and exclude their end, so that one state follows another without overlap.
    bool isScripted = trading.day == world.firstDay;
    int32_t open = trading.hours.OpenMillis(), close = trading.hours.CloseMillis();
    if (isScripted && symbol.id == ScriptSymbols::Suspended && millis >= At(1000) && millis < At(1030))
        return StateSuspended;
    if (isScripted && symbol.id == ScriptSymbols::OpenDelayed && millis >= open && millis < At(902))
        return StateOpenDelayed;
    // Has to come before the last line, which would call the symbol closed from the closing time
    // on.
    if (isScripted && symbol.id == ScriptSymbols::CloseDelayed && millis >= close && millis < At(1332))
        return StateCloseDelayed;
    if ((IsStock(symbol) || IsHomeContract(symbol)) && millis >= open - OpeningAuctionOf(symbol) && millis < open)
        return StateOpeningTrial;
    // The last five minutes before the close: with a close at 13:30, from 13:25 on.
    if (IsStock(symbol) && millis >= close - At(5) && millis < close)
        return StateClosingTrial;
    if (symbol.exchange == ExchangeHongKong && symbol.type == TypeGeneralStock) {
        if (isScripted && symbol.id == ScriptSymbols::CoolingOff && millis >= At(1050) && millis < At(1055))
            return StateCoolingOff;
        if (millis >= open - At(30) && millis < open)
            return StateOpeningAuction;
        // Unlike the closing trial above, this auction lies after the close, so it too must be
        // tested before StateClosed.
        if (millis >= close && millis < close + At(10))
            return StateClosingAuction;
    }
    return millis >= close ? StateClosed : StateTrading;
}

// Takes the full ten levels but adds up the near ones; levels below 0 count as nothing.
int32_t VolumeOf(const std::array<int32_t, 10>& levels) // of the first five
{
    int32_t sum = 0;
    for (int i = 0; i < DepthLevels; ++i)
        sum += std::max(0, levels[i]);
    return sum;
}

// Relies on the five fields of a group having consecutive numbers. The best bid and ask are copies
// of the first level, so a market order that stands there shows up in them, too.
void FillDepth(const Depth& depth, Quote& quote)
{
    for (int i = 0; i < 5; ++i) {
        quote.Set(FieldBidPrices + i, depth.bid[i]);
        quote.Set(FieldBidVolumes + i, depth.bidVolume[i]);
        quote.Set(FieldAskPrices + i, depth.ask[i]);
        quote.Set(FieldAskVolumes + i, depth.askVolume[i]);
    }
    quote.Set(FieldBid, depth.bid[0]);
    quote.Set(FieldAsk, depth.ask[0]);
    quote.Set(FieldBestBidVolume, depth.bidVolume[0]);
    quote.Set(FieldBestAskVolume, depth.askVolume[0]);
    quote.Set(FieldBidVolumeSum, VolumeOf(depth.bidVolume));
    quote.Set(FieldAskVolumeSum, VolumeOf(depth.askVolume));
}

// Near the share that the industry has had over the last weeks, as a fraction.
double UsualShare(const World& world, const Symbol& symbol, double marketVolume)
{
    // The factor lies between 0.85 and 1.15 and depends on the symbol's number alone, so the usual
    // share stays the same from day to day. The market volume must not be 0.
    double part = world.InstrumentAt(symbol.number).volume / marketVolume;
    return part * (0.85 + 0.3 * Unit(Hash(symbol.number, 177)));
}

// Counts come from the breadth of the whole day, read at the bin that the time falls into. An
// index with a sector gets its share of the board's turnover; one without a sector stands for the
// whole board and gets the turnover split by class of issue instead.
void FillBreadth(const World& world, const Symbol& symbol, int day, int32_t millis, Quote& quote)
{
    auto breadth = world.BreadthOn(day);
    int bin = Breadth::BinAt(millis);
    FillCounts([&](Count count) { return breadth->Index(symbol, count, bin); }, quote);
    if (symbol.sector) {
        double market = double(breadth->Market(symbol.board, Count::Value, bin));
        // In percent: a turnover of 30 in a market of 1200 gives 2.5. While nothing has been
        // traded, the field stays unset.
        if (market > 0)
            quote.SetNumber<FieldTurnoverShare>(breadth->Index(symbol, Count::Value, bin) * 100 / market);
        // The usual volume is compared with that of the index of the symbol's own board.
        auto index = symbol.board == 'O' ? world.universe.counterIndex : world.universe.marketIndex;
        quote.SetNumber<FieldAverageTurnoverShare>(UsualShare(world, symbol, world.InstrumentAt(index).volume));
        return;
    }
    constexpr std::pair<int, IssueClass> parts[] = { { FieldFundValue, IssueClass::Funds },
        { FieldStockValue, IssueClass::Stocks }, { FieldCallWarrantValue, IssueClass::CallWarrants },
        { FieldPutWarrantValue, IssueClass::PutWarrants }, { FieldInnovationValue, IssueClass::Innovation } };
    for (auto [field, issueClass] : parts)
        quote.Set(field, int32_t(breadth->At(Breadth::GroupOf(symbol.board, issueClass), Count::Value, bin)));
}

// Reads the volume that FillTrades has put into the quote, so it must run after it. Without a
// trade there is no volume and the current share is left out, while the average share is set
// regardless.
void FillSubIndustryShare(const World& world, const Symbol& symbol, int day, int32_t millis, Quote& quote)
{
    auto all = double(world.BreadthOn(day)->Market(symbol.board, Count::Value, Breadth::BinAt(millis)));
    if (all > 0 && quote.Get(FieldVolume) != NoValue)
        quote.SetNumber<FieldTurnoverShare>(quote.Get(FieldVolume) * 100. / all);
    quote.SetNumber<FieldAverageTurnoverShare>(
        UsualShare(world, symbol, world.InstrumentAt(world.universe.marketIndex).volume));
}

// The industries of a foreign market, which stand together, share its turnover.
void FillForeignShare(const World& world, const Symbol& symbol, int day, int32_t millis, Quote& quote)
{
    // Siblings have the same type and exchange. The search relies on their standing next to each
    // other in the universe: a stranger in between would cut the group short and make the shares
    // too large.
    auto isSibling = [&](SymbolNo number) {
        auto& other = world.SymbolAt(number);
        return other.type == symbol.type && other.exchange == symbol.exchange;
    };
    // Goes back to the first sibling, then forward through the group, adding up the running total
    // of each one's last trade by this time. Siblings without a trading day or without a trade yet
    // add 0.
    SymbolNo first = symbol.number;
    while (first > 0 && isSibling(first - 1))
        --first;
    double all = 0;
    for (auto i = first; i < SymbolNo(world.universe.symbols.size()) && isSibling(i); ++i) {
        auto trading = world.TradingOn(i, day);
        int count = trading ? trading->CountAt(millis) : 0;
        all += count ? trading->trades[count - 1].total : 0;
    }
    if (all > 0 && quote.Get(FieldVolume) != NoValue)
        quote.SetNumber<FieldTurnoverShare>(quote.Get(FieldVolume) * 100. / all);
    quote.SetNumber<FieldAverageTurnoverShare>(UsualShare(world, symbol, ForeignIndexVolume));
}

// Shows a trial match that moves from the last known price to the price at which the auction will
// really end. The outcome is already known from the day's trades; the noise that hides it fades as
// the auction goes on. A day without trades has no trial.
void FillTrial(const World& world, const TradingDay& trading, int32_t millis, Quote& quote)
{
    // Any time before the opening belongs to the opening trial, any later one to the closing
    // trial. The callers make sure by the trading state that an auction is under way.
    bool isOpening = millis < trading.hours.OpenMillis();
    int32_t length = isOpening ? OpeningAuctionOf(world.SymbolAt(trading.symbol)) : At(5);
    int32_t from = (isOpening ? trading.hours.OpenMillis() : trading.hours.CloseMillis()) - length;
    if (trading.trades.empty())
        return;
    // Trials come every five seconds. With an auction of 30 minutes, 15 minutes and 3 seconds
    // after its start is step 180, and part is 180 * 5000 / 1,800,000 = 0.5.
    int step = (millis - from) / 5000;
    double part = std::clamp((step * 5000.) / length, 0., 1.);
    // At the opening the path starts from the reference, at the close from the last trade so far.
    // The lower bound of 0 keeps the index valid when no trade has been made yet.
    int32_t last = isOpening ? trading.bar.reference : trading.trades[std::max(0, trading.CountAt(millis) - 1)].price;
    int32_t goal = isOpening ? trading.bar.open : trading.bar.close;
    auto& ladder = world.prices.LadderOf(trading.symbol);
    // The step is part of the seed, so the price holds still within its five seconds. Half way
    // through, with a last price of 10,000, the noise is scaled by 0.5 * 0.004 * 10,000 = 20
    // units.
    double noise = (1 - part) * 0.004 * last * Normal(world.Seed(300, trading.symbol, trading.day, step));
    // The noise may lead off the ladder or past a limit, so the price is put on a valid step first
    // and then held between the limits. An upper limit of 0 means that there are none.
    int32_t price = SnapNear(ladder, last + (goal - last) * part + noise);
    if (trading.upLimit)
        price = std::clamp(price, trading.downLimit, trading.upLimit);
    auto& end = isOpening ? trading.trades.front() : trading.trades.back();
    // The volume of the match to come: the total after the first trade, or the size of the last
    // one. The trial shows the part of it that has gathered so far, but at least 1.
    int32_t all = isOpening ? end.total : trading.VolumeOf(int(trading.trades.size()) - 1);
    // The time of the step, not of the reading, so it changes together with the price.
    quote.Set(FieldTrialTime, WallClockOf(from + step * 5000));
    quote.Set(FieldTrialPrice, price);
    quote.Set(FieldTrialLastVolume, std::max(1, int32_t(all * part)));
    quote.Set(FieldTrialVolume, quote.Get(FieldTrialLastVolume));
    quote.Set(FieldTrialSide, price >= last ? SideOuter : SideInner);
    quote.Set(FieldTrialChange, price - trading.bar.reference);
    quote.Set(FieldTrialChangeRatio, HundredthsOf(price - trading.bar.reference, trading.bar.reference));
}

// Odd lots have their own trades and trials but borrow the prices of their book from the ordinary
// one. They begin to trade later than the ordinary lots, which is why trials may still be shown
// after the opening.
void FillOddLots(const World& world, const Symbol& symbol, const TradingDay& trading, int32_t millis, Quote& quote)
{
    auto& odd = trading.OddTrades();
    // Counts the odd trades up to and including this time; they have to be sorted by time.
    int count = int(std::ranges::upper_bound(odd, millis, {}, &Trade::millis) - odd.begin());
    quote.Set(FieldOddLotDeferral, DeferralNone);
    // Starts as the state of the ordinary lots, which FillDay has set, and is replaced below while
    // odd trials go on.
    quote.Set(FieldOddLotState, quote.Get(FieldState));
    quote.Set(FieldOddLotReference, trading.bar.reference);
    quote.Set(FieldOddLotUpLimit, trading.upLimit);
    quote.Set(FieldOddLotDownLimit, trading.downLimit);
    if (millis >= trading.hours.OpenMillis()) {
        auto depth = ReadDepth(world, trading, trading.CountAt(millis), millis);
        int32_t sums[2] = {};
        for (int i = 0; i < 5; ++i) {
            // The size in shares is drawn from the ordinary volume of the level, so it changes
            // when that volume does. The bound grows with it: for 10 lots, the draw is below 999 +
            // 30 = 1029. An empty level stays empty.
            auto shares = [&](int32_t volume, int side) {
                return volume == NoValue ? NoValue
                                         : 1 + Below(world.Seed(310, symbol.number, volume, side), 999 + volume * 3);
            };
            int32_t bid = shares(depth.bidVolume[i], 0), ask = shares(depth.askVolume[i], 1);
            quote.Set(FieldOddLotBidPrices + i, depth.bid[i]);
            quote.Set(FieldOddLotBidVolumes + i, bid);
            quote.Set(FieldOddLotAskPrices + i, depth.ask[i]);
            quote.Set(FieldOddLotAskVolumes + i, ask);
            sums[0] += std::max(0, bid);
            sums[1] += std::max(0, ask);
        }
        quote.Set(FieldOddLotBid, depth.bid[0]);
        quote.Set(FieldOddLotAsk, depth.ask[0]);
        quote.Set(FieldOddLotBidVolumeSum, sums[0]);
        quote.Set(FieldOddLotAskVolumeSum, sums[1]);
    }
    // Trials end a fixed time after the opening of the ordinary lots. Before the first trial the
    // count is 0, and there is none to show.
    if (int trials = trading.OddTrialsAt(millis); trials && millis < trading.hours.OpenMillis() + OddOpeningMillis) {
        auto trial = trading.OddTrial(trials - 1);
        quote.Set(FieldOddLotState, StateOpeningTrial);
        quote.Set(FieldOddLotTrialTime, WallClockOf(trial.millis));
        quote.Set(FieldOddLotTrialPrice, trial.price);
        quote.Set(FieldOddLotTrialVolume, trial.total);
        quote.Set(FieldOddLotTrialSide, trial.side);
    }
    if (!count)
        return;
    auto totals = trading.OddTotalsAt(count);
    auto& last = odd[count - 1];
    quote.Set(FieldOddLotPrice, last.price);
    // Trades carry running totals, so the size of one is the difference from the one before; the
    // first is its own total.
    quote.Set(FieldOddLotLastVolume, last.total - (count > 1 ? odd[count - 2].total : 0));
    quote.Set(FieldOddLotHigh, totals.high);
    quote.Set(FieldOddLotLow, totals.low);
    quote.Set(FieldOddLotInnerVolume, totals.inner);
    quote.Set(FieldOddLotOuterVolume, totals.outer);
    quote.Set(FieldOddLotValue, int32_t(totals.value / 100));
    quote.Set(FieldOddLotVolume, last.total);
    // Compares with the ordinary price, which FillTrades must have set before.
    quote.Set(FieldOddLotDifference, quote.Get(FieldPrice) - last.price);
    quote.Set(FieldOddLotTime, WallClockOf(last.millis));
    quote.Set(FieldOddLotChange, last.price - trading.bar.reference);
    quote.Set(FieldOddLotChangeRatio, HundredthsOf(last.price - trading.bar.reference, trading.bar.reference));
    quote.Set(FieldOddLotSide, last.side);
    quote.Set(FieldOddLotPreviousPrice, count > 1 ? odd[count - 2].price : NoValue);
}

// An emerging stock shows each level as whole lots and a rest of shares. It also has running odd
// shares beside the volume in lots.
void FillEmerging(const World& world, const TradingDay& trading, int count, const Depth& depth, Quote& quote)
{
    for (int i = 0; i < 5; ++i) {
        quote.Set(FieldEmergingBidPrices + i, depth.bid[i]);
        quote.Set(FieldEmergingBidLots + i, depth.bidVolume[i]);
        quote.Set(FieldEmergingAskPrices + i, depth.ask[i]);
        quote.Set(FieldEmergingAskLots + i, depth.askVolume[i]);
        // The rest is a number of hundreds below 1000. Both sides are seeded with the bid of the
        // level, so they keep their rests until that bid moves.
        auto rest = [&](int side) { return Below(world.Seed(320, trading.symbol, depth.bid[i], side), 10) * 100; };
        quote.Set(FieldEmergingBidShares + i, depth.bid[i] == NoValue ? NoValue : rest(0));
        quote.Set(FieldEmergingAskShares + i, depth.ask[i] == NoValue ? NoValue : rest(1));
    }
    // The fields without an offset are those of the first level, filled by the loop above.
    quote.Set(FieldBestBidShares, quote.Get(FieldEmergingBidShares));
    quote.Set(FieldBestAskShares, quote.Get(FieldEmergingAskShares));
    if (count) {
        int32_t shares = OddSharesOf(world, trading, count);
        // The running count after this trade less that before it, which is 0 for the first trade.
        quote.Set(FieldOddLotLastVolume, shares - OddSharesOf(world, trading, count - 1));
        quote.Set(FieldVolumeShares, shares);
    }
    // The count at the close of the day before, the same figure that OddSharesOf reached with that
    // day's last trade.
    quote.Set(FieldPreviousVolumeShares, OddSharesAtClose(world, trading.symbol, trading.day - 1));
    quote.Set(FieldEmergingUnit, 1000);
}

// Of the option's strike.
void FillPutCallRatios(const World& world, const Symbol& symbol, int day, int32_t millis, Quote& quote)
{
    // Works for the call and the put alike, as both lead to the same pair. Without a put there is
    // no ratio.
    auto [call, put] = world.CallAndPutOf(symbol);
    if (put == NoSymbol)
        return;
    auto volume = [&](SymbolNo number) {
        auto trading = world.TradingOn(number, day);
        int count = trading ? trading->CountAt(millis) : 0;
        return count ? trading->trades[count - 1].total : 0;
    };
    // While the call has no volume the ratio is left unset, which avoids a division by 0.
    if (double calls = volume(call))
        quote.SetNumber<FieldPutCallVolume>(volume(put) / calls);
    // Uses the figures of the day before. OpenInterestOf adds 1 to its result, which keeps the
    // divisor above 0.
    quote.SetNumber<FieldPutCallOpenInterest>(
        double(OpenInterestOf(world, put, day - 1)) / OpenInterestOf(world, call, day - 1));
}

// Blocks are offered a step away from the book, and change by the minute.
void FillBlockBook(const World& world, const TradingDay& trading, int32_t millis, Quote& quote)
{
    // Drops the seconds, so that the blocks hold still for a minute while the ordinary book moves.
    int32_t minute = millis - millis % 60000;
    // Asks for one level more than it shows, because the best one is skipped: block level 0 is
    // book level 1.
    auto depth = ReadDepth(world, trading, trading.CountAt(minute), minute, DepthLevels + 1);
    auto fill = [&](int priceField, int volumeField, int32_t price) {
        quote.Set(priceField, price);
        // Sizes are multiples of 50 from 200 up, seeded by price, so a block keeps its size for as
        // long as its price is offered on that side.
        quote.Set(
            volumeField, price == NoValue ? NoValue : 200 + 50 * Below(world.Seed(334, trading.symbol, price), 12));
    };
    for (int i = 0; i < DepthLevels; ++i) {
        fill(FieldBlockBidPrices + i, FieldBlockBidVolumes + i, depth.bid[i + 1]);
        fill(FieldBlockAskPrices + i, FieldBlockAskVolumes + i, depth.ask[i + 1]);
    }
}

// Open interest grows towards expiry and is spread over the day only in the evening.
void FillContract(const World& world, const Symbol& symbol, const TradingDay& trading, const Depth& depth, Quote& quote)
{
    // Today's open interest is not out yet, so the quote has that of the day before and its change
    // from the day before that.
    auto interest = [&](int day) { return OpenInterestOf(world, symbol.number, day); };
    quote.Set(FieldOpenInterest, interest(trading.day - 1));
    quote.Set(FieldOpenInterestChange, interest(trading.day - 1) - interest(trading.day - 2));
    // That of the day before, until the session has ended.
    int32_t settlement = trading.bar.reference;
    // Reads the state that FillDay has set. At the close the settlement switches from the
    // reference to the price of this day.
    if (quote.Get(FieldState) == StateClosed)
        settlement = world.prices.SettlementOn(symbol.number, trading.day);
    quote.Set(FieldSettlement, settlement);
    // Before the first trade both fields are unset; they count as 0 here, so that the sums below
    // start from their small constants.
    int32_t volume = std::max(0, quote.Get(FieldVolume)), trades = std::max(0, quote.Get(FieldTradeCount));
    // Says which side is keener on this day. The two factors add up to 4.1, so what one side gains
    // the other loses: a draw of 0.5 gives bids 2.1 times the volume and asks 2.0 times.
    double eager = 1.6 + Unit(world.Seed(331, symbol.number, trading.day));
    quote.Set(FieldTotalBidVolume, int32_t(volume * eager) + 40);
    // The constants added to the order counts also keep the averages below from dividing by 0.
    quote.Set(FieldTotalBidOrders, int32_t(trades * 1.9) + 12);
    quote.Set(FieldTotalAskVolume, int32_t(volume * (4.1 - eager)) + 44);
    quote.Set(FieldTotalAskOrders, int32_t(trades * 2.0) + 13);
    quote.Set(FieldBidAskDifference, quote.Get(FieldTotalBidVolume) - quote.Get(FieldTotalAskVolume));
    // Average sizes are in hundredths: 2540 lots in 1000 orders give 254, or 2.54 lots. The
    // product is taken in 64 bits because volume * 100 may exceed 32 bits.
    quote.Set(
        FieldAverageBidSize, int32_t(int64_t(quote.Get(FieldTotalBidVolume)) * 100 / quote.Get(FieldTotalBidOrders)));
    quote.Set(
        FieldAverageAskSize, int32_t(int64_t(quote.Get(FieldTotalAskVolume)) * 100 / quote.Get(FieldTotalAskOrders)));
    quote.Set(FieldAverageTradeSize, trades ? int32_t(int64_t(volume) * 100 / trades) : NoValue);
    quote.Set(FieldFilledBidOrders, int32_t(trades * 0.93));
    quote.Set(FieldFilledAskOrders, int32_t(trades * 0.95));
    quote.Set(FieldFilledOrderDifference, quote.Get(FieldFilledBidOrders) - quote.Get(FieldFilledAskOrders));
    // Derived prices lie one step outside the best bid and ask, so both sides of the book must be
    // there.
    if (depth.bid[0] != NoValue && depth.ask[0] != NoValue && symbol.type == TypeFutures && symbol.subType == 0) {
        auto& ladder = world.prices.LadderOf(symbol.number);
        quote.Set(FieldDerivedBid, StepBy(ladder, depth.bid[0], -1));
        quote.Set(FieldDerivedBidVolume, 1 + Below(world.Seed(332, depth.bid[0]), 9));
        quote.Set(FieldDerivedAsk, StepBy(ladder, depth.ask[0], 1));
        quote.Set(FieldDerivedAskVolume, 1 + Below(world.Seed(333, depth.ask[0]), 9));
    }
    if (symbol.type == TypeFutures && symbol.subType != 1 && quote.Get(FieldPrice) != NoValue) {
        auto spot = world.InstrumentAt(symbol.number).underlying;
        if (auto spotTrading = world.TradingOn(spot, trading.day); spotTrading && !spotTrading->trades.empty()) {
            // Takes the spot price at the moment of the quote, which ReadQuote must have stored,
            // or its reference while it has not traded yet.
            int count = spotTrading->CountAt(MillisOn(trading.day, quote.moment));
            int32_t price = count ? spotTrading->trades[count - 1].price : spotTrading->bar.reference;
            // Basis and spread are the same distance with opposite signs, in points: spot
            // 2,000,000 and future 2,001,500 give a basis of -15 and a spread of 15.
            quote.SetNumber<FieldBasis>((price - quote.Get(FieldPrice)) / 100.);
            quote.SetNumber<FieldSpread>((quote.Get(FieldPrice) - price) / 100.);
        }
    }
}

// Makes up company figures that agree with each other. Earnings are drawn once for a symbol,
// without the day, so the price-earnings ratio and the market value move with the price alone.
void FillFigures(const World& world, const Symbol& symbol, const TradingDay& trading, Quote& quote)
{
    const double scale = std::pow(10, symbol.decimals);
    // Falls back to the reference while there is no price above 0.
    double price = (std::max(quote.Get(FieldPrice), 0) ? quote.Get(FieldPrice) : trading.bar.reference) / scale;
    // Earnings are 2% to 9% of the base price, so at that price the ratio lies between about 11
    // and 50.
    double earnings
        = world.InstrumentAt(symbol.number).basePrice / scale * (0.02 + 0.07 * Unit(world.Seed(340, symbol.number)));
    quote.SetNumber<FieldEarningsPerShare>(earnings);
    quote.SetNumber<FieldMarketValue>(price * SharesOf(world, symbol.number));
    quote.SetNumber<FieldPriceEarnings>(price / earnings);
    quote.SetNumber<FieldBorrowableVolume>(1000. * Below(world.Seed(343, symbol.number, trading.day), 900));
}

}

// The product of two draws favours small companies: values run from 0.8 to 25.8, but the mean is
// only about 7. It depends on the company alone and not on the day.
double SharesOf(const World& world, SymbolNo company)
{
    return 0.8 + 25 * Unit(world.Seed(341, company)) * Unit(world.Seed(342, company));
}

// Spreads the odd shares of the day evenly over its trades, in whole hundreds. With 500 shares and
// 10 trades, 3 trades give 5 * 3 / 10 = 1 step, or 100 shares, and the tenth reaches 500. With a
// count of 0 it returns before dividing, as the day may have no trades.
int32_t OddSharesOf(const World& world, const TradingDay& trading, int count)
{
    constexpr int Step = 100;
    int64_t steps = OddSharesAtClose(world, trading.symbol, trading.day) / Step;
    return count ? int32_t(steps * count / std::ssize(trading.trades)) * Step : 0;
}

// A multiple of 100, at least 100. It is found from symbol and day alone, so the count of an
// earlier day needs no trades of that day.
int32_t OddSharesAtClose(const World& world, SymbolNo number, int day)
{
    return (1 + Below(world.Seed(323, number, day), 9)) * 100;
}

// Positions gather as the month comes near, and lie more widely about the money than what is traded.
int32_t OpenInterestOf(const World& world, SymbolNo number, int day)
{
    constexpr int LastMonth = 20, Week = 5; // in trading days
    constexpr double DaysToFade = 9;
    auto& instrument = world.InstrumentAt(number);
    // A slow wave around 0.6 of the usual volume. The seed comes from the source symbol of the
    // day, so contracts with the same source share the wave.
    double part = 0.6 + 0.25 * SlowNoise(world.Seed(330, world.prices.SourceOn(number, day)), day, 8);
    // Up to 20 trading days before expiry nothing is taken away; beyond that the positions thin
    // out: 29 days leave exp(-1), about 37%, and 38 days about 14%. A symbol without an end has 0
    // days and keeps the full part.
    part *= Exp(-std::max(0, world.prices.DaysToExpiry(number, day) - LastMonth) / DaysToFade);
    if (instrument.model == Model::Option) {
        // The spot is looked up once for five days, for day 103 that of day 100, so positions do
        // not jump between strikes with each move of the market.
        double spot = world.prices.ReferenceOn(instrument.underlying, day - day % Week);
        // Measured in twice the reach of the option: a strike that far from the spot keeps
        // exp(-0.5), about 61%.
        double distance = (world.SymbolAt(number).strike - spot) / (2 * instrument.reach);
        part *= Exp(-distance * distance / 2);
    }
    // The 1 added keeps the result above 0 for callers that divide by it.
    return int32_t(instrument.volume * part) + 1;
}

// Writes the breadth fields from a source of counts that the caller supplies, so it need not know
// where they come from. It sets total orders, trade count and the bid-ask difference as well, and
// replaces what was in those fields.
void FillCounts(const std::function<int64_t(Count)>& at, Quote& quote)
{
    // Turnover may exceed 32 bits; it is capped at 2,000,000,000 instead of wrapping around.
    auto value = [&](Count count) { return int32_t(std::min<int64_t>(at(count), 2'000'000'000)); };
    quote.Set(FieldInnerIssues, value(Count::AtBid));
    quote.Set(FieldOuterIssues, value(Count::AtAsk));
    // Issues at their limit are counted apart by the source but belong to the risers, too: 30 up
    // and 2 at the limit make 32. The same holds for the fallers and for the values below.
    quote.Set(FieldUpIssues, value(Count::Up) + value(Count::LimitUp));
    quote.Set(FieldDownIssues, value(Count::Down) + value(Count::LimitDown));
    quote.Set(FieldUnchangedIssues, value(Count::Unchanged));
    quote.Set(FieldUpLimitIssues, value(Count::LimitUp));
    quote.Set(FieldDownLimitIssues, value(Count::LimitDown));
    quote.Set(FieldUpVolume, value(Count::UpValue) + value(Count::LimitUpValue));
    quote.Set(FieldDownVolume, value(Count::DownValue) + value(Count::LimitDownValue));
    quote.Set(FieldUpLimitVolume, value(Count::LimitUpValue));
    quote.Set(FieldDownLimitVolume, value(Count::LimitDownValue));
    quote.Set(FieldUnchangedVolume, value(Count::UnchangedValue));
    quote.Set(FieldInnerVolume, value(Count::InnerValue));
    quote.Set(FieldOuterVolume, value(Count::OuterValue));
    int32_t bids = value(Count::BidVolume), bidOrders = value(Count::BidOrders), asks = value(Count::AskVolume),
            askOrders = value(Count::AskOrders);
    int32_t lots = value(Count::Lots), trades = value(Count::Trades);
    quote.Set(FieldTotalBidVolume, bids);
    quote.Set(FieldTotalBidOrders, bidOrders);
    quote.Set(FieldTotalAskVolume, asks);
    quote.Set(FieldTotalAskOrders, askOrders);
    quote.Set(FieldTradedLots, lots);
    quote.Set(FieldTradeCount, trades);
    quote.Set(FieldBidAskDifference, bids - asks);
    // In hundredths, and NoValue when there is nothing to divide by.
    auto average = [](int64_t volume, int count) { return count ? int32_t(volume * 100 / count) : NoValue; };
    quote.Set(FieldAverageBidSize, average(bids, bidOrders));
    quote.Set(FieldAverageAskSize, average(asks, askOrders));
    quote.Set(FieldAverageTradeSize, average(lots, trades));
    quote.Set(FieldFilledBidOrders, value(Count::FilledBids));
    quote.Set(FieldFilledAskOrders, value(Count::FilledAsks));
    quote.Set(FieldFilledOrderDifference, quote.Get(FieldFilledBidOrders) - quote.Get(FieldFilledAskOrders));
    quote.Set(FieldLimitBidVolume, value(Count::LimitBidVolume));
    quote.Set(FieldLimitBidOrders, value(Count::LimitBidOrders));
    quote.Set(FieldLimitAskVolume, value(Count::LimitAskVolume));
    quote.Set(FieldLimitAskOrders, value(Count::LimitAskOrders));
    // Not counted but estimated from the risers and fallers: 240 risers give 10 new highs.
    quote.Set(FieldNewHighIssues, quote.Get(FieldUpIssues) / 24);
    quote.Set(FieldNewLowIssues, quote.Get(FieldDownIssues) / 31);
}

// Readers tell an empty level by NoValue, so the levels are marked before a part of them is
// filled.
static Depth MakeEmptyDepth()
{
    Depth depth;
    for (auto side : { &depth.bid, &depth.ask, &depth.bidVolume, &depth.askVolume })
        side->fill(NoValue);
    return depth;
}

// After a match at that price, at the ask or at the bid.
static Depth MakeDepthAround(
    const World& world, const TradingDay& trading, int32_t last, bool isOuter, int32_t millis, int levels)
{
    // Builds the book outwards from the two prices next to the last match. There is room for ten
    // levels on a side, which bounds the argument. Levels that are not reached stay NoValue.
    auto depth = MakeEmptyDepth();
    auto& ladder = world.prices.LadderOf(trading.symbol);
    auto& symbol = world.SymbolAt(trading.symbol);
    // A match at the ask leaves the ask at that price and the bid one step below; one at the bid
    // does the reverse. With a step of 5, a match at 10,000 at the ask gives 9,995 to 10,000.
    int32_t bid = isOuter ? NextDown(ladder, last) : last, ask = isOuter ? last : NextUp(ladder, last);
    // At the upper limit there are buyers only, at the lower one sellers only. The side that is
    // missing stays empty.
    if (trading.upLimit && last >= trading.upLimit) {
        bid = last;
        ask = NoValue;
    } else if (trading.upLimit && last <= trading.downLimit) {
        bid = NoValue;
        ask = last;
    }
    // A typical level holds 1/160 of the usual volume of a day, but at least 2.
    double usual = std::max(2., trading.usualVolume / 160.);
    auto volumeAt = [&](int32_t price, int level) {
        // Seeded by price and not by place in the book, so a level keeps its character when others
        // come and go in front of it.
        uint64_t hash = world.Seed(350, trading.symbol, trading.day, price);
        // A level lives on while the price rests; its size drifts.
        double drift = Unit(Hash(hash, (millis / 5000 + int(hash & 7)) / 4));
        // The best level is thinner than those behind it: with a usual size of 10 and both draws
        // at 0.5, it has 7 and the next one 12. The drift changes every 20 seconds, shifted by the
        // hash so that the levels do not change together.
        double size = usual * (0.25 + 1.5 * Unit(hash)) * (0.8 + 0.4 * drift) * (level ? 1.25 : 0.7);
        // A best price at the limit gathers a long queue, 24 times its size: the 7 above become
        // 168.
        bool isLimit = price == trading.upLimit || price == trading.downLimit;
        return std::max(1, int32_t(size * (isLimit && !level ? 24 : 1)));
    };
    bool isScripted = trading.day == world.firstDay && symbol.id == ScriptSymbols::MarketOrder;
    // These double as the index of the first ordinary level: while the market order takes place 0,
    // the ordinary prices start at place 1.
    int firstBid = isScripted && millis >= At(930) && millis < At(935),
        firstAsk = isScripted && millis >= At(935) && millis < At(940);
    if (firstBid || firstAsk) {
        (firstBid ? depth.bid : depth.ask)[0] = firstBid ? MarketPrice : -MarketPrice;
        (firstBid ? depth.bidVolume : depth.askVolume)[0] = 35;
    }
    // An empty side is skipped. The walk ends at the lower limit and, unless the ladder allows
    // negative prices, before 0.
    for (int i = firstBid; i < levels && bid != NoValue; ++i) {
        if (!ladder.allowsNegative && (bid <= 0 || (trading.downLimit && bid < trading.downLimit)))
            break;
        depth.bid[i] = bid;
        depth.bidVolume[i] = volumeAt(bid, i);
        bid = NextDown(ladder, bid);
    }
    for (int i = firstAsk; i < levels && ask != NoValue; ++i) {
        if (trading.upLimit && ask > trading.upLimit)
            break;
        depth.ask[i] = ask;
        depth.askVolume[i] = volumeAt(ask, i);
        ask = NextUp(ladder, ask);
    }
    return depth;
}

// Adds up price times volume over five levels. A market order has no price to multiply with, so it
// is left out of the value, though its volume still counts. The sums are kept in 64 bits and
// divided by 1000 for the field.
void FillDepthValues(const Depth& depth, Quote& quote)
{
    int64_t bid = 0, ask = 0;
    for (int i = 0; i < 5; ++i) {
        bid += depth.bid[i] != NoValue && depth.bid[i] != MarketPrice ? int64_t(depth.bid[i]) * depth.bidVolume[i] : 0;
        ask += depth.ask[i] != NoValue && depth.ask[i] != -MarketPrice ? int64_t(depth.ask[i]) * depth.askVolume[i] : 0;
    }
    quote.Set(FieldDepthBidVolume, VolumeOf(depth.bidVolume));
    quote.Set(FieldDepthBidValue, int32_t(bid / 1000));
    quote.Set(FieldDepthAskVolume, VolumeOf(depth.askVolume));
    quote.Set(FieldDepthAskValue, int32_t(ask / 1000));
}

// The count must be that of the trades up to this time, since the last of them decides price and
// side. Before the opening and on a day without trades the book is empty; after the opening but
// before a first trade it stands around the reference.
Depth ReadDepth(const World& world, const TradingDay& trading, int count, int32_t millis, int levels)
{
    if (trading.trades.empty() || millis < trading.hours.OpenMillis())
        return MakeEmptyDepth();
    int32_t last = count ? trading.trades[count - 1].price : trading.bar.reference;
    bool isOuter = count && trading.trades[count - 1].side == SideOuter;
    // Nobody would be told of what moved after the close.
    return MakeDepthAround(world, trading, last, isOuter, std::min(millis, trading.hours.CloseMillis()), levels);
}

namespace {

// What is true all day long, with and without trades.
void FillDay(const World& world, const Symbol& symbol, const TradingDay& trading, int32_t millis, Quote& quote)
{
    bool isScripted = trading.day == world.firstDay;
    // Comes first among the trading fields because the odd lots, the trials and the settlement
    // read the state back.
    quote.Set(FieldState, StateOf(world, symbol, trading, millis));
    quote.Set(FieldReference, trading.bar.reference);
    quote.Set(FieldPreviousVolume, trading.previousVolume);
    quote.Set(FieldAverageDailyVolume, int32_t(trading.usualVolume));
    quote.SetNumber<FieldSpotVolatility>(world.prices.VolatilityOf(symbol.number, trading.day));
    // The script defers matching for two minutes, from 11:00 up to 11:02, for one falling and one
    // rising symbol.
    bool isDeferred = isScripted && millis >= At(1100) && millis < At(1102);
    bool isFalling = symbol.id == ScriptSymbols::DeferredFalling, isRising = symbol.id == ScriptSymbols::DeferredRising;
    quote.Set(FieldDeferral,
        isDeferred && isFalling      ? DeferralFalling
            : isDeferred && isRising ? DeferralRising
                                     : DeferralNone);
    // An upper limit of 0 means a symbol without limits; its limit fields stay unset.
    if (!trading.upLimit)
        return;
    int32_t up = trading.upLimit;
    // The exchange corrects one limit price in the morning.
    if (symbol.id == ScriptSymbols::LimitChanged && isScripted && millis < At(1020))
        up = NextDown(world.prices.LadderOf(symbol.number), up);
    quote.Set(FieldUpLimit, up);
    quote.Set(FieldDownLimit, trading.downLimit);
    // Needs the date of the quote, which ReadQuote sets before this call.
    quote.Set(FieldTableLimitDate, quote.date);
    quote.Set(FieldTableUpLimit, up);
    quote.Set(FieldTableDownLimit, trading.downLimit);
}

void FillTrades(const Symbol& symbol, const TradingDay& trading, int32_t millis, int count, Quote& quote)
{
    // Without a trade the fields stay unset, and the functions that follow test for NoValue.
    if (!count)
        return;
    auto totals = trading.TotalsAt(count);
    auto& last = trading.trades[count - 1];
    int32_t reference = trading.bar.reference, sided = totals.inner + totals.outer;
    quote.Set(FieldOpen, trading.trades[0].price);
    quote.Set(FieldHigh, totals.high);
    quote.Set(FieldLow, totals.low);
    // A trade right at midnight is given as second 1, so the time of a trade is never 0.
    quote.Set(FieldTime, std::max(1, WallClockOf(last.millis)));
    quote.Set(FieldPrice, last.price);
    quote.Set(FieldLastVolume, trading.VolumeOf(count - 1));
    quote.Set(FieldVolume, last.total);
    if (last.side)
        quote.Set(FieldSide, last.side);
    quote.Set(FieldInnerVolume, totals.inner);
    quote.Set(FieldOuterVolume, totals.outer);
    quote.Set(FieldInnerTrades, totals.innerCount);
    quote.Set(FieldOuterTrades, totals.outerCount);
    // Rounded to the nearest price: a value of 30,050 over 3 lots gives 30,051 / 3 = 10,017. An
    // index may have no volume; its average is then the last price.
    quote.Set(FieldAverage, last.total ? int32_t((totals.value + last.total / 2) / last.total) : last.price);
    quote.Set(FieldChange, last.price - reference);
    quote.Set(FieldChangeRatio, HundredthsOf(last.price - reference, reference));
    quote.Set(FieldChangeBar, quote.Get(FieldChangeRatio));
    // The share of the inner volume in thousandths of a percent: 1 of 4 gives 25,000. Without
    // volume on either side it is -1.
    quote.Set(FieldInnerOuterRatio, sided ? int32_t(totals.inner * 100000LL / sided) : -1);
    // Up to four earlier prices, the newest first. With 3 trades it sets two, from trades 1 and 0,
    // and stops before the index falls below 0.
    for (int i = 0; i < 4 && count > i + 1; ++i)
        quote.Set(FieldPreviousPrice + i, trading.trades[count - 2 - i].price);
    quote.Set(FieldTradeCount, count);
    // At least one minute counts as passed, so the division below does not use the share at minute
    // 0.
    int passed = std::max(1, trading.hours.MinuteAt(millis));
    // Projects the volume of the whole day: 500 lots at a time when a quarter is usually done give
    // 2000. The cap keeps early, wild estimates within 32 bits.
    quote.Set(FieldEstimatedVolume, int32_t(std::min(2e9, last.total / double(trading.usualShares[passed]))));
    quote.SetNumber<FieldAmplitude>(reference ? (totals.high - totals.low) * 100. / std::abs(reference) : NoNumber);
    // Turns price units times volume into money. Two lots at 10,050 with two decimals and 1000
    // shares a lot are 20,100 / 100 * 1000 = 201,000. Contracts take their multiplier in place of
    // the shares, and the absolute value is there for spreads with negative prices.
    double unit = symbol.decimals == 4 ? 10000 : symbol.decimals == 3 ? 1000 : 100;
    bool hasMultiplier = symbol.type != TypeStock && symbol.type != TypeGeneralStock && symbol.ratio > 0;
    double size = hasMultiplier ? symbol.ratio : std::max(1, symbol.unitShares);
    quote.SetNumber<FieldValue>(std::abs(double(totals.value)) / unit * size);
}

void FillBook(
    const World& world, const Symbol& symbol, const TradingDay& trading, int32_t millis, int count, Quote& quote)
{
    // Reads ten levels: the first five fill the ordinary fields, the rest the far ones at the end.
    // What follows depends on the type, and the early returns make it one path for a symbol.
    auto depth = ReadDepth(world, trading, count, millis, 10);
    FillDepth(depth, quote);
    FillDepthValues(depth, quote);
    // For contracts, FillContract later replaces this difference with that of the total orders.
    if (depth.bid[0] != NoValue || depth.ask[0] != NoValue)
        quote.Set(FieldBidAskDifference, quote.Get(FieldBidVolumeSum) - quote.Get(FieldAskVolumeSum));
    if (symbol.type == TypeOption)
        FillPutCallRatios(world, symbol, trading.day, millis, quote);
    if (IsHomeContract(symbol))
        FillBlockBook(world, trading, millis, quote);
    if (symbol.type == TypeEmergingStock)
        return FillEmerging(world, trading, count, depth, quote);
    if (symbol.type == TypeFutures || symbol.type == TypeOption || symbol.type == TypeForeignIndexFutures
        || symbol.type == TypeGeneralFutures)
        return FillContract(world, symbol, trading, depth, quote);
    if (symbol.type != TypeGeneralStock || symbol.exchange == ExchangeUnitedStates)
        return;
    for (int i = 0; i < DepthLevels; ++i) {
        quote.Set(FieldFarBidPrices + i, depth.bid[DepthLevels + i]);
        quote.Set(FieldFarBidVolumes + i, depth.bidVolume[DepthLevels + i]);
        quote.Set(FieldFarAskPrices + i, depth.ask[DepthLevels + i]);
        quote.Set(FieldFarAskVolumes + i, depth.askVolume[DepthLevels + i]);
    }
    // The middle one of the first five levels stands for the average price of the book.
    quote.Set(FieldBookAverageBid, depth.bid[2]);
    quote.Set(FieldBookAverageAsk, depth.ask[2]);
    quote.Set(FieldBookBidVolume, quote.Get(FieldBidVolumeSum) * 6);
    quote.Set(FieldBookAskVolume, quote.Get(FieldAskVolumeSum) * 6);
}

// Before the opening: orders wait already, but none can be traded against.
void FillWaitingOrders(const World& world, const TradingDay& trading, int32_t millis, Quote& quote)
{
    // Needs the trial price, so FillTrial must run before. In a closing trial the opening is past,
    // and the real book stays as it is.
    int32_t trial = quote.Get(FieldTrialPrice);
    if (trial == NoValue || millis >= trading.hours.OpenMillis())
        return;
    FillDepth(MakeDepthAround(world, trading, trial, false, millis, DepthLevels), quote);
    // FillDepth has just set both, so they have to be cleared after it.
    quote.Set(FieldBid, NoValue);
    quote.Set(FieldAsk, NoValue);
}

// A contract has no other fields for its trial than those of its trades.
void FillContractTrial(const World& world, const TradingDay& trading, int32_t millis, Quote& quote)
{
    // The order matters: the waiting orders are built around the trial price, which the loop below
    // then moves away and clears.
    FillTrial(world, trading, millis, quote);
    FillWaitingOrders(world, trading, millis, quote);
    constexpr std::pair<int, int> Places[] = { { FieldTrialTime, FieldTime }, { FieldTrialPrice, FieldPrice },
        { FieldTrialLastVolume, FieldLastVolume }, { FieldTrialVolume, FieldVolume }, { FieldTrialSide, FieldSide },
        { FieldTrialChange, FieldChange }, { FieldTrialChangeRatio, FieldChangeRatio } };
    for (auto [trial, place] : Places) {
        quote.Set(place, quote.Get(trial));
        quote.Set(trial, NoValue);
    }
    // Puts back the best prices that FillWaitingOrders has cleared; for contracts they are shown
    // during the trial.
    quote.Set(FieldBid, quote.Get(FieldBidPrices));
    quote.Set(FieldAsk, quote.Get(FieldAskPrices));
}

void FillTaiwanStock(const World& world, const Symbol& symbol, const TradingDay& trading, int32_t millis, Quote& quote)
{
    if (int state = quote.Get(FieldState); state == StateOpeningTrial || state == StateClosingTrial)
        FillTrial(world, trading, millis, quote);
    // Safe to call in any state, as it returns unless there is a trial price before the opening.
    FillWaitingOrders(world, trading, millis, quote);
    // This sub type is described by its issued lots and the share of them outstanding, below 85
    // percent and leaning low; others get the figures of a company.
    if (symbol.subType == 2) {
        quote.SetNumber<FieldOutstandingShare>(
            85 * Unit(world.Seed(344, symbol.number)) * Unit(world.Seed(345, symbol.number)));
        quote.SetNumber<FieldIssuedVolume>(1000. * (3 + Below(world.Seed(346, symbol.number), 18))); // lots issued
    } else {
        FillFigures(world, symbol, trading, quote);
    }
    if (symbol.oddSessions[0])
        FillOddLots(world, symbol, trading, millis, quote);
    if (millis >= At(1430))
        quote.Set(FieldAfterHoursVolume, trading.bar.volume / 900);
}

// Of the market index against its near contract.
void FillIndexSpread(const World& world, int day, int32_t millis, Quote& quote)
{
    // The spread is contract less index, in points, and needs a trade of both on this day.
    auto contract = world.universe.Find("FITX*1.TF");
    auto trading = contract == NoSymbol ? nullptr : world.TradingOn(contract, day);
    if (int count = trading ? trading->CountAt(millis) : 0; count > 0 && quote.Get(FieldPrice) != NoValue)
        quote.SetNumber<FieldSpread>((trading->trades[count - 1].price - quote.Get(FieldPrice)) / 100.);
}

bool IsIndexLike(const Symbol& symbol)
{
    // Types found here take the index path in ReadQuote, without an order book; a type that is
    // missing would be given one.
    constexpr int types[] = { 2, 3, 4, 7, 10, 11, 14, 15, 19, 24, 26 };
    return std::ranges::find(types, symbol.type) != std::end(types);
}

}

void ReadQuote(const World& world, SymbolNo number, Moment moment, Quote& quote)
{
    // Fields that no step sets must read as NoValue, so the quote is emptied before it is used
    // again. The moment is stored at once because FillContract reads it back.
    quote.Clear();
    quote.moment = moment;
    auto& symbol = world.SymbolAt(number);
    // The day depends on the symbol, since an evening session belongs to a later trading date.
    int day = world.DayAt(number, moment);
    quote.Set(FieldVolumeUnit, symbol.unitShares);
    quote.Set(FieldTradingUnit, symbol.unitShares);
    quote.Set(FieldSymbolType, symbol.type);
    quote.Set(FieldSubType, symbol.subType);
    quote.Set(FieldExchange, symbol.exchange);
    quote.Set(FieldEntitlement, symbol.authority);
    quote.Set(FieldStrike, symbol.strike ? symbol.strike : NoValue);
    quote.Set(FieldLastTradingDate, symbol.expiry ? world.prices.ExpiryOn(number, day) : NoValue);
    // The dates are set here as well because the return below may end the work before the general
    // assignment.
    if (symbol.type == TypeRanking) {
        quote.date = quote.endDate = TradingDate(day);
        quote.Set(FieldTime, RankingTimeAt(MillisOn(day, moment)));
    }
    if (world.InstrumentAt(number).model == Model::None)
        return;
    quote.date = quote.endDate = TradingDate(day);
    // Noon in Taiwan is 04:00 UTC, which puts the time well inside the right date.
    quote.Set(FieldTradingDay, int32_t(DaysSince1970(quote.date) * 86400LL + 4 * 3600)); // noon in Taiwan
    if (symbol.type == TypeFutures || symbol.type == TypeOption)
        quote.Set(FieldBlockDate, quote.Get(FieldTradingDay));
    auto trading = world.TradingOn(number, day);
    if (!trading)
        return;
    int32_t millis = MillisOn(day, moment);
    // The steps below share this one count, so price, totals and book describe the same trade.
    int count = trading->CountAt(millis);
    FillDay(world, symbol, *trading, millis, quote);
    FillTrades(symbol, *trading, millis, count, quote);
    if (IsIndexLike(symbol)) {
        // Only home indexes count it in the unit of their volumes.
        double unit = symbol.type == TypeGeneralIndex ? 10000 : 1;
        // The volume of an index is already turnover, so it replaces the product of price and
        // volume from FillTrades.
        quote.SetNumber<FieldValue>(count ? quote.Get(FieldVolume) * unit : NoNumber);
        // Must stay before the breadth is filled, as FillCounts sets the number of real trades in
        // the same field.
        quote.Set(FieldTradeCount, NoValue);
        if (number == world.universe.marketIndex)
            FillIndexSpread(world, day, millis, quote);
        if (IsBreadthIndex(symbol))
            FillBreadth(world, symbol, day, millis, quote);
        else if (IsTypeAmong(symbol.type, TypeSubIndustryIndex, TypeEmergingIndex)
            || (symbol.type == TypeGeneralIndex && symbol.subType == 1))
            FillGuessedBreadth(symbol, *trading, millis, quote);
        if (symbol.type == TypeSubIndustryIndex)
            IsSubIndustry(symbol) ? FillSubIndustryShare(world, symbol, day, millis, quote)
                                  : FillForeignShare(world, symbol, day, millis, quote);
    } else if (symbol.type == TypeCurrency) {
        // A currency has no book: its last price is the bid, and the ask lies one step above it.
        quote.Set(FieldBid, quote.Get(FieldPrice));
        if (count)
            quote.Set(FieldAsk, NextUp(world.prices.LadderOf(number), quote.Get(FieldPrice)));
    } else {
        // The book comes first; the steps for stocks and for contract trials below then replace
        // some of its fields.
        FillBook(world, symbol, *trading, millis, count, quote);
        if (IsStock(symbol))
            FillTaiwanStock(world, symbol, *trading, millis, quote);
        else if (symbol.exchange == ExchangeHongKong && symbol.type == TypeGeneralStock && symbol.subType == 2)
            FillFigures(world, symbol, *trading, quote);
        else if (IsHomeContract(symbol) && quote.Get(FieldState) == StateOpeningTrial)
            FillContractTrial(world, *trading, millis, quote);
    }
}

// The text fields of a quote, found one at a time and without a quote to read from. An empty text
// means that there is nothing to show.
std::string ReadQuoteText(const World& world, SymbolNo number, Moment moment, int field)
{
    auto& symbol = world.SymbolAt(number);
    int day = world.DayAt(number, moment);
    auto trading = world.TradingOn(number, day);
    // Answered before the trading day is tested, since the currency is known without it.
    if (field == FieldCurrency)
        return symbol.currency.data();
    if (!trading)
        return {};
    int32_t millis = MillisOn(day, moment);
    int count = trading->CountAt(millis);
    switch (field) {
    case FieldNetValuePerShare:
    case FieldDividend:
    case FieldDividendDate:
    case FieldDividendText: {
        if (symbol.type != TypeGeneralStock && symbol.type != TypeStock)
            return {};
        // Net value and dividend of a share, the dividend's date and description.
        uint64_t seed = world.Seed(361, number);
        int32_t base = world.InstrumentAt(number).basePrice;
        if (field == FieldNetValuePerShare)
            return PriceText(symbol, int32_t(base * (0.4 + 0.8 * Unit(seed))));
        // Mix makes a second draw from the same seed, so the dividend, 1% to 4% of the base price,
        // does not follow the net value.
        if (field == FieldDividend)
            return PriceText(symbol, int32_t(base * (0.01 + 0.03 * Unit(Mix(seed)))));
        // Up to 39 trading days after the middle of June of the year before: for a day in 2026 the
        // count starts at 20250615.
        int date = TradingDate(TradingDayNumber((TradingDate(day) / 10000 - 1) * 10000 + 615) + Below(seed, 40));
        return field == FieldDividendDate ? std::to_string(date) : "末期股息";
    }
    case FieldBank:
    case FieldSecondBank: {
        constexpr const char* banks[] = { "元灣", "兆岳", "臺匯", "星禾", "渣華", "匯盛" };
        // The number of trades is in the seed, so the bank is drawn anew with each trade; the
        // field in it gives the two places separate draws.
        return symbol.type == TypeCurrency && count ? banks[Below(world.Seed(360, number, count, field), 6)] : "";
    }
    case FieldFirstSessionDate:
    case FieldPastMidnightDate: {
        // Both fields stay empty unless the first session opens on an earlier date than the
        // trading date. Then one gives the date of that evening, the other the trading date, to
        // which the hours after midnight belong.
        int date = DateBeside(day, trading->hours.OpenMillis());
        return date == TradingDate(day) ? "" : std::to_string(field == FieldFirstSessionDate ? date : TradingDate(day));
    }
    case FieldTrend:
    case FieldSecondTrend: {
        std::string ways;
        // One letter for each of the last twelve changes at most, the oldest first. With 20 trades
        // it compares trades 8 to 19 with those before them; a single trade gives no letter.
        for (int i = std::max(1, count - 12); i < count; ++i) {
            int change = trading->trades[i].price - trading->trades[i - 1].price;
            ways += change > 0 ? 'U' : change < 0 ? 'D' : 'E';
        }
        return ways;
    }
    default:
        return {};
    }
}

}
