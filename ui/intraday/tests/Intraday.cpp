/*
 * Tests the axes, scales, tick searches and slot series of the intraday chart. The plain tests
 * compare with fixed numbers; most of those on the Intraday fixture read a market that Advance
 * moves on by hand. Several of them check a result against a simpler way to the same answer: a
 * walk through the ticks, a series made at once, or a sum over trades.
 */
#include "services/tests/World.h"

#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "ui/intraday/ChartAreas.h"
#include "ui/intraday/TickList.h"
#include "ui/intraday/VolumeScale.h"

#include <future>

using enum market::DataSet;
using enum market::Field;

namespace {

constexpr int At(int hours, int minutes = 0)
{
    return hours * 3600 + minutes * 60;
}

const TimeAxis Taiwan({ { At(9), At(13, 30) } }, 7);
const TimeAxis HongKong({ { At(9, 30), At(12) }, { At(13), At(16) } }, 10);
// Given in clock times, in the order of a day that opens at 15:00. The constructor turns them into
// 15:00 to 29:00 and 32:45 to 37:45.
const TimeAxis AllDay({ { At(15), At(24) }, { 0, At(5) }, { At(8, 45), At(13, 45) } }, 7);

CString Join(const std::vector<TimeAxis::Label>& labels)
{
    CString text;
    for (auto& label : labels)
        text += label.text + " ";
    return text.Trim();
}

// The demonstration market at ten in the morning.
class Intraday : public testing::Test {
protected:
    Intraday() { EXPECT_TRUE(world.Start()); }

    // Loads the quote and three tick sets, so that a test can read them at once. The fixture owns
    // the key through a pointer, and the reference stays valid when keys grows.
    CStockKey& Key(const char* id)
    {
        auto& key = *keys.emplace_back(std::make_unique<CStockKey>());
        EXPECT_TRUE(key.Setup(id)) << id;
        key.UpdateQuote();
        for (int set : { SetTrades, SetMinutes, SetSpecialTrades })
            key.UpdateTick(set);
        return key;
    }
    // Moves the market on and then drains the notifications until none is left, ignoring their
    // content. A test calls Update afterwards to take in the new data.
    void Advance(int seconds)
    {
        TestMarket().Advance(seconds * 1000LL);
        alignas(8) char payload[RwMaxPayload];
        for (int kind = 0; RwGetNotify(&kind, payload, sizeof payload) > 0;) { }
    }

    // Declared before keys and so destroyed after them: the keys go while the world still exists.
    World world;
    std::vector<std::unique_ptr<CStockKey>> keys;
};

}

TEST(TimeAxis, PutsEveryTimeOfTheDayInItsPlace)
{
    // Offsets are seconds from the opening with the breaks left out. In AllDay 09:00 is 33:00
    // unwrapped: 14 hours of the first session and 15 minutes of the second. 14:50 lies past
    // 14:26, the middle of the pause, so it belongs to the next day and falls on its opening.
    struct {
        const TimeAxis& axis;
        int time, offset;
    } cases[] = {
        { Taiwan, At(8, 59), 0 },
        { Taiwan, At(13, 36), At(4, 36) },
        { Taiwan, At(14, 30), At(4, 37) },
        { HongKong, At(12, 5), At(2, 30) }, // the first session has no tail
        { HongKong, At(13, 1), At(2, 31) },
        { HongKong, At(16, 30), At(5, 40) },
        { AllDay, At(14, 50), 0 },
        { AllDay, At(2), At(11) },
        { AllDay, At(6), At(14) },
        { AllDay, At(9), At(14, 15) },
        { AllDay, At(14), At(19, 7) },
    };
    for (auto& c : cases)
        EXPECT_EQ(c.axis.OffsetOf(c.time), c.offset) << c.time;
    EXPECT_EQ(AllDay.TimeToX({ 10, 0, 100010, 1 }, At(14)), 100009); // beyond 32 bits on the way
    EXPECT_EQ(TimeAxis().TimeToX({ 10, 0, 50, 1 }, At(9)), 10);
}

TEST(TimeAxis, LabelsHoursBreaksAndTheClose)
{
    EXPECT_EQ(Join(Taiwan.GetSessionLabels()), "9 10 11 12 13 13:30");
    EXPECT_EQ(Join(HongKong.GetSessionLabels()), "9:30 10 11 12/13 14 15 16");
    EXPECT_EQ(Join(AllDay.GetSessionLabels()), "15 16 17 18 19 20 21 22 23 24 1 2 3 4 5/8:45 9 10 11 12 13 13:45");
    EXPECT_EQ(Join(HongKong.GetHourLabels()), "10:00 11:00 12:00 13:00 14:00 15:00 16:00");
}

TEST(TimeAxis, TakesInTheHoursOfAnotherSymbol)
{
    auto day = Taiwan, night = AllDay;
    day.Merge(AllDay);
    night.Merge(Taiwan);
    // Equality covers sessions and tail. Whichever axis takes in the other, the hours of Taiwan
    // move to 33:00 and later and vanish inside the last session of AllDay.
    EXPECT_EQ(day, AllDay);
    EXPECT_EQ(night, AllDay);
    day = Taiwan;
    day.Merge(HongKong);
    // The session of Taiwan fills the break from 12:00 to 13:00, and the tail stays that of the
    // axis merged into.
    EXPECT_EQ(day, TimeAxis({ { At(9), At(16) } }, 7));
}

TEST(TickAxis, ScrollsOrPages)
{
    TickAxis axis;
    // The axis stands still up to 99 ticks. The hundredth reaches the right edge, and a page of 79
    // makes 21 the first.
    for (int count = 1; count < 100; ++count)
        axis.PageToNewest(count, 101);
    EXPECT_EQ(axis.first, 0);
    axis.PageToNewest(100, 101);
    EXPECT_EQ(axis.first, 21);

    axis = { 0, 4 };
    // 50 slots of 4 pixels fit, so the first is 950 and the newest lies at 1 + 49 * 4 = 197. Its
    // neighbour lies at 193, which makes 195 the middle.
    axis.KeepNewestAtRight(1000, 203);
    EXPECT_EQ(axis.SlotToX({ 0, 0, 203, 1 }, 999), 197);
    EXPECT_EQ(axis.XToSlot({ 0, 0, 203, 1 }, 195), 999); // halfway goes to the later
}

TEST(VolumeScale, LabelsRoundVolumes)
{
    using Grid = std::vector<double>;
    CRect area(0, 0, 10, 120);
    EXPECT_EQ(CalcVolumeStep(4000), 1500);
    EXPECT_EQ(CalcVolumeStep(0), 2);
    EXPECT_EQ(VolumeScale(area, 1000, 14, {}).CalcGrid(), (Grid { 0, 500, 1000 }));
    EXPECT_EQ(VolumeScale(area, 7, 14, { true }).CalcGrid(), (Grid { 0, 10 }));
    EXPECT_EQ(VolumeScale(area, 700, 14, { true }).CalcGrid(), (Grid { 1, 10, 100, 1000 }));
    EXPECT_EQ(VolumeScale(area, 700, 14, { false, true }).CalcGrid(), (Grid { 0, 700 }));
    EXPECT_EQ(VolumeScale(area, 0, 14, {}).VolumeToY(5), 119);
    VolumeScale logarithmic(area, 700, 14, { true });
    // Rows are whole numbers, so the way back is approximate: 100 falls on row 40, which reads as
    // about 98.
    EXPECT_NEAR(logarithmic.YToVolume(logarithmic.VolumeToY(100)), 100, 6);
}

TEST(ChartAreas, SharesTheHeight)
{
    ChartAreas::Request request { { 0, 0, 400, 128 }, { 30, 10 }, 10, 0, VolumeLayout::Apart, false, 60 };
    auto areas = ChartAreas::Calc(request);
    // The 100 rows from 9 to 109 split into 67 and 33, and with an indicator into 56, 22 and 22.
    EXPECT_EQ(areas.price, CRect(74, 9, 396, 76));
    EXPECT_EQ(areas.volume, CRect(74, 76, 396, 109));
    request.hasIndicator = true;
    areas = ChartAreas::Calc(request);
    EXPECT_EQ(areas.volume, CRect(74, 65, 396, 87));
    EXPECT_EQ(areas.indicator, CRect(74, 87, 396, 109));
    request.bounds.right = 90;
    EXPECT_TRUE(ChartAreas::Calc(request).chart.IsRectEmpty());
}

TEST(PriceScale, LeavesAnOptionRoomToFall)
{
    // Prices below the base of 100 get the lowest 100 rows, one row each; the 10000 above it share
    // 500 rows, at 20 a row. So row 250 reads as 100 + 250 * 20 = 5100.
    PriceScale scale({ 0, 0, 10, 601 }, { 10100, 0 }, 100, { 0, true });
    EXPECT_EQ(scale.PriceToY(100), 500);
    EXPECT_EQ(scale.PriceToY(50), 550);
    EXPECT_EQ(scale.PriceToY(99999), 0);
    EXPECT_EQ(scale.YToPrice(250), 5100);
    EXPECT_EQ(PriceScale({ 0, 7, 10, 50 }, { 5, 5 }, 5, {}).PriceToY(9), 7);
}

TEST_F(Intraday, EachSymbolAndScaleHasItsRange)
{
    using enum ChartFamily;
    // The first basis brings a range of its own and the second has none, so the same symbol and
    // mode give 11000 to 9000 for one and a range close around the data for the other.
    DayBasis stock { 10000, PriceRange { 11000, 9000 } }, free { 10000 }, index { 1700000 };
    struct {
        const char* symbol;
        DayBasis basis;
        int mode;
        ChartFamily family;
        PriceRange data, range;
    } cases[] = {
        { "2330.TW", stock, ScaleOfSymbol, Main, { 10100, 9900 }, { 11000, 9000 } },
        { "2330.TW", stock, ScaleOfPercent, Main, { 10900, 9900 }, { 10500, 9500 } },
        { "2330.TW", stock, ScaleOfData, Main, { 10000, 10000 }, { 10100, 9900 } },
        { "2330.TW", stock, ScaleOfData, Main, { 11000, 10000 }, { 11000, 9950 } },
        { "2330.TW", stock, ScaleOfEqualHalves, Benchmark, { 10100, 10000 }, { 10300, 9750 } },
        { "2330.TW", free, ScaleOfSymbol, Main, { 10100, 10000 }, { 10150, 9950 } },
        { "2330.TW", free, ScaleOfSymbol, Module, { 10100, 10000 }, { 10300, 9750 } },
        { "TSE.TW", index, ScaleOfSymbol, Main, { 1722100, 1700000 }, { 1743000, 1657000 } },
        { "FITX*1.TF", index, ScaleOfSymbol, Main, { 1702000, 1700000 }, { 1710600, 1691500 } },
        { "FITX*1.TF", index, ScaleOfSymbol, Benchmark, { 1702000, 1700000 }, { 1717100, 1683000 } },
        { "2330.TW", stock, 99, Main, { 10100, 9900 }, { 11000, 9000 } }, // damaged settings
    };
    for (auto& c : cases) {
        CStockAttr symbol(c.symbol);
        auto range = CalcPriceRange(symbol, c.basis, ChooseRangeRule(symbol, c.basis, c.mode, c.family), 5, c.data);
        EXPECT_EQ(std::pair(range.high, range.low), std::pair(c.range.high, c.range.low)) << &c - cases;
    }
}

TEST_F(Intraday, PriceLabelsLieOnTicksAndKeepApart)
{
    CStockAttr stock("2330.TW");
    PriceRange range { 11000, 9000 };
    for (int height : { 20, 60, 200, 2000 }) {
        PriceScale scale({ 0, 0, 10, height }, range, 10000, {});
        auto grid = CalcPriceGrid(stock, scale, range, 14, ChartFamily::Main);
        // The base price comes first in the grid, so this check has to run before the sort.
        ASSERT_EQ(grid.front(), 10000);
        EXPECT_LE(grid.size(), 9u);
        // The top of the range has exactly one label, except at a height of 20, where it has none.
        EXPECT_EQ(std::ranges::count(grid, range.high), height > 20);
        std::ranges::sort(grid);
        for (std::size_t i = 1; i < grid.size(); ++i) {
            EXPECT_EQ(stock.CheckUpperPrice(grid[i]), grid[i]);
            EXPECT_GT(scale.PriceToY(grid[i - 1]) - scale.PriceToY(grid[i]), 15);
        }
    }
}

TEST_F(Intraday, SeriesKeptUpEqualThoseMadeAtOnce)
{
    auto& key = Key("2330.TW");
    for (auto source : { SeriesSource::OfBars(key), SeriesSource::OfTrades(key, 5) }) {
        DaySeries running(source, Taiwan);
        // Advance comes after Update, so the loop ends with data not yet read. The next Update
        // takes it in, and the one after that finds nothing new and returns false.
        for (int step = 0; step < 30; ++step, Advance(7))
            running.Update(key);
        running.Update(key);
        EXPECT_FALSE(running.Update(key));
        DaySeries whole(source, Taiwan);
        whole.Update(key);
        EXPECT_TRUE(std::ranges::equal(running.GetSlots(), whole.GetSlots()));
        EXPECT_EQ(FindPriceRange(whole.GetSlots()), (PriceRange { key.GetField(FieldHigh), key.GetField(FieldLow) }));
    }
}

TEST_F(Intraday, EveryTradeFindsItsMinute)
{
    // Some trades of Hong Kong are reported in shares.
    for (auto [id, axis] : { std::pair("2317.TW", &Taiwan), { "0700.HK", &HongKong } }) {
        auto& key = Key(id);
        DaySeries minutes(SeriesSource::OfBars(key), *axis);
        minutes.Update(key);
        TickList ticks(key, *axis);
        std::map<const DaySlot*, std::int64_t> volumes;
        for (int tick = 0; tick < ticks.GetTickCount(); ++tick)
            volumes[FindMinuteOfTrade(minutes.GetSlots(), *axis, ticks.GetTime(tick))] += ticks.GetVolume(tick);
        // The sizes agree when each minute has taken a trade. The map is keyed by the address of a
        // slot, so minutes must not be updated while it is in use.
        ASSERT_EQ(volumes.size(), minutes.GetSlots().size());
        for (auto [minute, volume] : volumes)
            EXPECT_EQ(minute->volume, volume) << id << " " << minute->time;
    }
}

TEST_F(Intraday, SearchesAgreeWithAWalkThroughTheNight)
{
    auto& key = Key("FITXN*1.TF");
    TickList ticks(key, AllDay);
    CRect area(0, 0, 300, 1);
    int count = ticks.GetTickCount();
    for (int tick = 0; tick < count; tick += count / 20) {
        int last = tick, x = AllDay.TimeToX(area, ticks.GetTime(tick));
        // Of trades at the same time, and then of those in the same pixel column, the searches
        // have to return the last. The second walk can go on from the first, since equal times
        // share a column.
        while (last + 1 < count && ticks.GetTime(last + 1) == ticks.GetTime(tick))
            ++last;
        EXPECT_EQ(ticks.FindLastAtOrBefore(ticks.GetTime(tick)), last);
        while (last + 1 < count && AllDay.TimeToX(area, ticks.GetTime(last + 1)) == x)
            ++last;
        EXPECT_EQ(ticks.FindNearestToX(area, x), last);
    }
    EXPECT_EQ(ticks.FindNearestToX(area, -5), 0);
    EXPECT_EQ(ticks.FindNearestToX(area, 999), count - 1);
}

TEST_F(Intraday, ALongDayIsGatheredByAWorkerWithoutMarkedTrades)
{
    auto& key = Key("FITXN*1.TF");
    ASSERT_GT(key.GetTickCurrentIndex(SetTrades), TradeSeries::LongDay);
    MarkedTrades marked;
    marked.Update(key);
    auto source = SeriesSource::OfTrades(key, 30);
    std::promise<void> ready;
    // A promise takes its value once, and a second callback would throw. The wait below ends when
    // the callback has come, and the Update after it finds the gathered slots.
    TradeSeries series(source, AllDay, [&] { ready.set_value(); });
    EXPECT_FALSE(series.Update(key, marked));
    Advance(60); // these come on top of what the worker has
    ready.get_future().wait();
    EXPECT_EQ(series.Update(key, marked), 0);
    DaySeries direct(source, AllDay);
    direct.Update(key, &marked);
    EXPECT_TRUE(std::ranges::equal(series.GetSlots(), direct.GetSlots()));
    TradeSeries(source, AllDay, [] { }).Update(key, marked); // ended in the middle of its work

    for (auto* id : { "2330.TW", "2317.TW", "0700.HK", "2609.TW" }) {
        auto& stock = Key(id);
        // The first of these symbols with marked trades serves for the check, and the test ends
        // there; if none has any, it fails.
        if (!(marked = {}).Update(stock))
            continue;
        DaySeries seconds(SeriesSource::OfTrades(stock, 5), Taiwan);
        seconds.Update(stock, &marked);
        std::int64_t volume = 0;
        for (auto& slot : seconds.GetSlots())
            volume += slot.volume;
        // Takes the volume of the unmarked trades off the sum of the slots, so that 0 means the
        // slots add up to exactly these.
        for (int tick = 0; tick < stock.GetTickCurrentIndex(SetTrades); ++tick)
            volume -= marked.Contains(tick) ? 0 : stock.GetTickField(SetTrades, tick, FieldLastVolume);
        EXPECT_EQ(volume, 0) << id;
        return;
    }
    ADD_FAILURE() << "no marked trade";
}

TEST(DaySeries, HasAboutASlotForEachPixel)
{
    // 8 seconds to a pixel still get slots of 5 and 9 get 10; in the same way 27 and 28 part slots
    // of 20 from those of 30.
    for (auto [perPixel, seconds] : { std::pair { 8, 5 }, { 9, 10 }, { 27, 20 }, { 28, 30 }, { 31, 60 } })
        EXPECT_EQ(ChooseSlotSeconds(perPixel * 1920, 1920), seconds);
}
