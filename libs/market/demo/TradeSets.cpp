/*
 * Turns a trading day into the rows of the trade, minute, trial and odd lot sets. A reader
 * prepares its layout, here or through ReadMinutes, and appends values in the order of that
 * layout's fields. Where one row stands for one trade or trial, the number of rows already held is
 * the index of the next one, so reading goes on where it stopped. Special trades and running
 * totals go by the records' cursor instead, and ReadTrades uses the cursor as a flag.
 */
#include "libs/market/demo/SetReading.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

namespace market {
namespace {

// ReadTrades appends the same fourteen values whichever of the three trade layouts is chosen. Each
// shorter layout must therefore stay the exact beginning of the longer ones, and a new field has
// to go to the end.
const SetLayout TradeLayout { FieldTime, FieldPrice, FieldBid, FieldAsk, FieldLastVolume, FieldVolume, FieldSide,
    FieldChange, FieldChangeRatio, FieldBank, FieldMark };
const SetLayout FullTradeLayout { FieldTime, FieldPrice, FieldBid, FieldAsk, FieldLastVolume, FieldVolume, FieldSide,
    FieldChange, FieldChangeRatio, FieldBank, FieldMark, FieldTradeNumber };
const SetLayout EmergingTradeLayout { FieldTime, FieldPrice, FieldBid, FieldAsk, FieldLastVolume, FieldVolume,
    FieldSide, FieldChange, FieldChangeRatio, FieldBank, FieldMark, FieldTradeNumber, FieldOddLotLastVolume,
    FieldVolumeShares };
const SetLayout MinuteLayout { FieldTime, FieldBarOpen, FieldBarHigh, FieldBarLow, FieldBarClose, FieldBarVolume,
    FieldBarTotalVolume };
const SetLayout RunningLayout { FieldTime, FieldInnerVolume, FieldOuterVolume, FieldInnerTrades, FieldOuterTrades,
    FieldUpVolume, FieldDownVolume, FieldTotalBidVolume, FieldTotalAskVolume, FieldAverage, FieldFilledBidOrders,
    FieldFilledAskOrders, FieldMinuteBasis, FieldLargeBought, FieldLargeSold, FieldSecondLargeBought,
    FieldSecondLargeSold, FieldRetailBought, FieldRetailSold, FieldSecondRetailBought, FieldSecondRetailSold,
    FieldBorrowableVolume };
// This has to remain the beginning of the emerging layout below, since ReadPriceVolumes appends
// four values for both.
const SetLayout TradePriceVolumeLayout { FieldTime, FieldPrice, FieldLastVolume };
const SetLayout EmergingPriceVolumeLayout { FieldTime, FieldPrice, FieldLastVolume, FieldOddLotLastVolume };
const SetLayout SpecialLayout { FieldTime, FieldPrice, FieldLastVolume, FieldMark, FieldPosition };
const SetLayout TrialLayout { FieldTime, FieldPrice, FieldBid, FieldAsk, FieldLastVolume, FieldVolume };
const SetLayout OddTrialLayout { FieldTime, FieldPrice, FieldBid, FieldAsk, FieldLastVolume, FieldVolume, FieldSide,
    FieldBasis, FieldChange, FieldOddLotChange };
const SetLayout OddTradeLayout { FieldTime, FieldPrice, FieldBid, FieldAsk, FieldLastVolume, FieldVolume, FieldSide,
    FieldBasis, FieldChange, FieldChangeRatio, FieldOddLotFlags, FieldOddLotChange, FieldOddLotChangeRatio };
const SetLayout OddBarLayout { FieldTime, FieldBarOpen, FieldBarHigh, FieldBarLow, FieldBarClose, FieldBarVolume,
    FieldBarTotalVolume };
const SetLayout OddDifferenceLayout { FieldTime, FieldBasis };

constexpr int OddSpecialBit = 1 << 6;

// Hong Kong reports what is traded outside its order book in shares.
int32_t ReportedVolumeOf(const Reading& r, int trade)
{
    // The comparison leaves out unmarked trades, '*' and the 'A' of an auction, but takes in 'P',
    // 'D' and 'M'. Such a trade of 3 lots with 500 shares a lot is reported as 1500.
    bool isInShares = r.symbol.exchange == ExchangeHongKong && r.symbol.subType == SubTypeHongKongShare
        && r.day.trades[trade].mark >= 'B';
    return r.day.VolumeOf(trade) * (isInShares ? std::max(1, int(r.symbol.unitShares)) : 1);
}

// A running total after count trades, zero for other types. Callers subtract two neighbouring
// totals to get the part of a single trade.
int32_t OddSharesAfter(const Reading& r, int count)
{
    return r.symbol.type == TypeEmergingStock ? OddSharesOf(r.world, r.day, count) : 0;
}

}

void ReadTrades(Reading& r)
{
    auto& layout = r.symbol.type == TypeEmergingStock ? EmergingTradeLayout
        : r.set == SetFullTrades                      ? FullTradeLayout
                                                      : TradeLayout;
    r.Prepare(layout);
    bool isCurrency = r.symbol.type == TypeCurrency,
         hasQuote
        = r.symbol.type != TypeMarketIndex && r.symbol.type != TypeSectorIndex && r.symbol.type != TypeGeneralIndex;
    int reference = r.day.bar.reference;
    // The exchange takes back the size of one trade, see ScriptSymbols::Corrected.
    bool isCorrected = r.symbol.id == ScriptSymbols::Corrected && r.day.day == r.world.firstDay
        && r.millis >= SecondsOfClock(1015) * 1000;
    // The cursor's low bit tells whether the rows held were written with the correction. The first
    // read after it takes effect finds the bit clear and starts again from row 0, because the
    // tenth trade may already stand there without its '*'. Later reads find the bit set and only
    // append.
    if (isCorrected && !(r.records.cursor & 1))
        r.records.Reset(layout, r.symbol.number, r.day.day);
    for (int i = r.records.Size(), end = r.Trades(); i < end; ++i) {
        auto& trade = r.day.trades[i];
        int32_t bid = NoValue, ask = NoValue;
        // The side tells which quote was hit. A '2' trade took the ask, so the bid lies one step
        // below its price; any other trade is put on the bid, with the ask one step above. At the
        // upper limit no ask is left, and at the lower limit no bid.
        if (hasQuote && !isCurrency) {
            bid = trade.side == '2' ? NextDown(r.Ladder(), trade.price) : trade.price;
            ask = trade.side == '2' ? trade.price : NextUp(r.Ladder(), trade.price);
            if (r.day.upLimit && trade.price >= r.day.upLimit)
                bid = trade.price, ask = NoValue;
            if (r.day.downLimit && trade.price <= r.day.downLimit)
                ask = trade.price, bid = NoValue;
        }
        if (isCurrency)
            ask = NextUp(r.Ladder(), trade.price);
        // The bank is read at the trade's own time and not at the reading time, so a row comes out
        // the same however late it is read.
        int32_t bank = isCurrency
            ? Records::TextNumber(ReadQuoteText(r.world, r.symbol.number, r.day.midnight + trade.millis, 99))
            : NoValue;
        int32_t shares = OddSharesAfter(r, i + 1);
        // 'A' is how TradingDay marks its auction trades; the rows leave it out.
        char mark = isCorrected && i == 9 ? '*' : trade.mark == 'A' ? char(0) : trade.mark;
        r.records.Append({ ClockOf(trade.millis), trade.price, isCurrency ? trade.price : bid, ask,
            ReportedVolumeOf(r, i), trade.total, trade.side ? trade.side : NoValue, trade.price - reference,
            RatioOf(trade.price - reference, reference), bank, MarkText(mark), i + 1, shares - OddSharesAfter(r, i),
            shares });
    }
    r.records.cursor = isCorrected;
}

void ReadPriceVolumes(Reading& r)
{
    r.Prepare(r.symbol.type == TypeEmergingStock ? EmergingPriceVolumeLayout : TradePriceVolumeLayout);
    for (int i = r.records.Size(), end = r.Trades(); i < end; ++i)
        r.records.Append({ ClockOf(r.day.trades[i].millis), r.day.trades[i].price, r.day.VolumeOf(i),
            OddSharesAfter(r, i + 1) - OddSharesAfter(r, i) });
}

// Fewer rows than trades are written, so the row count can't tell where to go on. The cursor
// counts the trades looked at, with or without a mark, and has to be moved to the end each time or
// the same trades would be appended again.
void ReadSpecialTrades(Reading& r)
{
    r.Prepare(SpecialLayout);
    int end = r.Trades();
    for (int i = int(r.records.cursor); i < end; ++i)
        if (auto& trade = r.day.trades[i]; trade.mark && trade.mark != 'A')
            r.records.Append({ ClockOf(trade.millis), trade.price, ReportedVolumeOf(r, i), MarkText(trade.mark), i });
    r.records.cursor = end;
}

void ReadMinuteBars(Reading& r)
{
    // The callback gets the trades from first up to but not including end, and needs at least one,
    // since it reads both first and end - 1.
    ReadMinutes(r, MinuteLayout, [&](int32_t time, int first, int end) {
        auto& trades = r.day.trades;
        // The leading indicator of an index counts small issues as much as large ones, and so runs beside it.
        double lead = r.set != SetLeadingIndex
            ? 1
            : 1 + 0.0025 * SlowNoise(r.world.Seed(411, r.symbol.number, r.day.day), time / 60 + 8, 25);
        // All four prices of a bar go through the same factor, which keeps the low at or below the
        // open and close, and the high at or above them.
        auto priceAt = [&](int i) { return int32_t(trades[i].price * lead); };
        int32_t high = priceAt(first), low = high;
        for (int i = first; i < end; ++i) {
            high = std::max(high, priceAt(i));
            low = std::min(low, priceAt(i));
        }
        // TotalOf counts trades, so the difference is what was traded within the minute: with
        // running totals 10, 25, 40 and trades 1 to 2, it is 40 - 10 = 30.
        r.records.Append({ time, priceAt(first), high, low, priceAt(end - 1), r.day.TotalOf(end) - r.day.TotalOf(first),
            trades[end - 1].total });
    });
}

void ReadRunningTotals(Reading& r)
{
    std::shared_ptr<const TradingDay> spot;
    if (r.symbol.type == TypeFutures && r.symbol.subType != 1)
        spot = r.world.TradingOn(r.world.InstrumentAt(r.symbol.number).underlying, r.day.day);
    auto breadth = r.IsTaiwanIndex() ? r.world.BreadthOn(r.day.day) : nullptr;
    // The seed leaves out the day, so a symbol keeps its share of large orders from day to day.
    double large = 0.3 + 0.3 * Unit(r.world.Seed(400, r.symbol.number));
    r.Prepare(RunningLayout);
    // Starts with the sums of the trades counted by the cursor. The callback adds each minute's
    // trades to the same object, so minutes have to come in order and without gaps.
    Totals totals = r.day.TotalsAt(int(r.records.cursor));
    ReadMinutes(r, RunningLayout, [&](int32_t time, int first, int end) {
        for (int i = first; i < end; ++i)
            totals.Add(r.day.trades[i], r.day.VolumeOf(i));
        int32_t basis = NoValue, volume = r.day.TotalOf(end);
        if (spot && !spot->trades.empty()) {
            int count = spot->CountAt(r.day.trades[end - 1].millis);
            // Underlying minus contract: 18000 against 18010 gives -10. Before the underlying's
            // first trade of the day its reference price stands in.
            basis = (count ? spot->trades[count - 1].price : spot->bar.reference) - r.day.trades[end - 1].price;
        }
        int32_t inner = totals.inner, outer = totals.outer, up = totals.up, down = totals.down;
        int32_t bids = int32_t(volume * 1.9), asks = int32_t(volume * 2.1), filledBids = totals.outerCount,
                filledAsks = totals.innerCount;
        // A Taiwan index takes these sums from the market's breadth at the time of its last value,
        // as its own trades are only values of the index. The shares computed below then rest on
        // the replaced inner and outer, while average and trade counts still come from totals.
        if (breadth) {
            auto value = [&](Count count) {
                return int32_t(breadth->Index(r.symbol, count, Breadth::BinAt(r.day.trades[end - 1].millis)));
            };
            inner = value(Count::InnerValue), outer = value(Count::OuterValue);
            up = value(Count::UpValue), down = value(Count::DownValue);
            bids = value(Count::BidVolume), asks = value(Count::AskVolume);
            filledBids = value(Count::FilledBids), filledAsks = value(Count::FilledAsks);
        }
        // Half the volume is added to round to the nearest: 1005 over 10 gives 1010 / 10 = 101.
        // Without volume the last price is used, which also avoids dividing by zero.
        int32_t average = volume ? int32_t((totals.value + volume / 2) / volume) : r.day.trades[end - 1].price;
        // A share of yesterday's volume may be sold short, and some of the day's sales use it up.
        int32_t borrowable = r.symbol.type == TypeStock || r.symbol.type == TypeEmergingStock
            ? std::max(0, int32_t(r.day.previousVolume * 0.3 - inner * 0.12))
            : NoValue;
        // With large at 0.5, an outer volume of 1000 gives 500 large and 300 retail, and 350 and
        // 200 for the second pair.
        auto part = [&](int32_t all, double share) { return int32_t(all * share); };
        r.records.Append({ time, inner, outer, totals.innerCount, totals.outerCount, up, down, bids, asks, average,
            filledBids, filledAsks, basis, part(outer, large), part(inner, large), part(outer, large * 0.7),
            part(inner, large * 0.7), part(outer, 0.8 - large), part(inner, 0.8 - large),
            part(outer, 0.5 - large * 0.6), part(inner, 0.5 - large * 0.6), borrowable });
    });
}

void ReadTrials(Reading& r)
{
    int minutesBefore = r.set == SetPreMarketMatches ? 15 : 30; // contracts begin later
    r.Prepare(TrialLayout);
    // The opening volume is taken from trades[0] below, so a day without trades has no trial rows.
    if (r.day.trades.empty())
        return;
    int32_t open = r.day.hours.OpenMillis(), from = open - minutesBefore * 60000;
    for (int i = r.records.Size(); from + i * 5000 < open && from + i * 5000 <= r.millis; ++i) {
        // Rises from 0 towards 1 over the steps of five seconds, 360 of them in 30 minutes. The
        // price moves from the reference to the open while its noise fades: halfway from 100 to
        // 104 it lies around 102, with half the noise. The index is part of the seed, so a row
        // doesn't depend on when it is read.
        double part = double(i) / (minutesBefore * 12);
        int32_t reference = r.day.bar.reference,
                price = SnapNear(r.Ladder(),
                    reference + (r.day.bar.open - reference) * part
                        + (1 - part) * 0.004 * reference * Normal(r.world.Seed(300, r.symbol.number, r.day.day, i)));
        if (r.day.upLimit)
            price = std::clamp(price, r.day.downLimit, r.day.upLimit);
        int32_t volume = std::max(1, int32_t(r.day.trades[0].total * part));
        r.records.Append({ ClockOf(from + i * 5000), price, price, NextUp(r.Ladder(), price), volume, volume });
    }
}

void ReadOddTrials(Reading& r)
{
    r.Prepare(OddTrialLayout);
    for (int i = r.records.Size(), end = r.day.OddTrialsAt(r.millis); i < end; ++i) {
        auto trial = r.day.OddTrial(i);
        int boardLots = r.day.CountAt(trial.millis), change = trial.price - r.day.bar.reference;
        // The basis is the last board lot price minus the trial price, and 0 until a board lot has
        // traded.
        r.records.Append({ ClockOf(trial.millis), trial.price, trial.price, NextUp(r.Ladder(), trial.price),
            trial.total, trial.total, trial.side, boardLots ? r.day.trades[boardLots - 1].price - trial.price : 0,
            change, change });
    }
}

void ReadOddLots(Reading& r)
{
    auto& odd = r.day.OddTrades();
    r.Prepare(r.set == SetOddLotTrades ? OddTradeLayout : r.set == SetOddLotBars ? OddBarLayout : OddDifferenceLayout);
    // Counts the odd lot trades up to and including the reading time; the binary search relies on
    // their order by time.
    int end = int(std::ranges::upper_bound(odd, r.millis, {}, &Trade::millis) - odd.begin()),
        reference = r.day.bar.reference;
    for (int i = r.records.Size(); i < end; ++i) {
        auto& trade = odd[i];
        int32_t volume = trade.total - (i ? odd[i - 1].total : 0), time = ClockOf(trade.millis);
        int boardLots = r.day.CountAt(trade.millis);
        int32_t difference = boardLots ? r.day.trades[boardLots - 1].price - trade.price : 0;
        int32_t change = trade.price - reference, ratio = RatioOf(change, reference);
        // The three sets share one pass over the odd lot trades. As a bar, a trade stands alone,
        // with one price for open, high, low and close.
        if (r.set == SetOddLotDifferences)
            r.records.Append({ time, difference });
        else if (r.set == SetOddLotBars)
            r.records.Append({ time, trade.price, trade.price, trade.price, trade.price, volume, trade.total });
        else
            r.records.Append({ time, trade.price, NextDown(r.Ladder(), trade.price), NextUp(r.Ladder(), trade.price),
                volume, trade.total, trade.side, difference, change, ratio, trade.mark ? OddSpecialBit : 0, change,
                ratio });
    }
}

}
