/*
 * Times the demo market at several depths, from building a whole world and delivering live notices
 * down to reading one field. The benchmarks that only read share one market, built on first use
 * and kept, while those that measure building, delivery or memory make their own. Setup stands
 * before the timed loop or under a paused clock, so that only the work in question counts. The
 * order of registration at the end matters, because the memory measurement needs a fresh process.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/DemoMarket.h"
#include "libs/market/SymbolTypes.h"

#include <benchmark/benchmark.h>

#include <cstdio>
#include <unistd.h>

using namespace market;

namespace {

// The date keeps its default. Copies of these options change only the activity, so the moments
// made by At() fit their markets too.
constexpr MarketOptions Options { .time = 85000 };

DemoMarket& Shared()
{
    // Built by the first caller, so its cost falls into that benchmark's setup as long as Shared()
    // is first called before the loop.
    static DemoMarket market(Options);
    return market;
}

// Takes clock digits, not minutes: from At(900) to At(1000) is one hour.
Moment At(int hhmm)
{
    return MidnightOf(Options.date) + SecondsOfClock(hhmm) * Second;
}

double ResidentMegabytes()
{
    // The second number in statm is the count of resident pages. If the file can't be read the
    // result is 0.
    long pages = 0, resident = 0;
    if (auto* file = std::fopen("/proc/self/statm", "r")) {
        if (std::fscanf(file, "%ld %ld", &pages, &resident) != 2)
            resident = 0;
        std::fclose(file);
    }
    // These are decimal megabytes: 25,000 pages of 4,096 bytes give 102.4.
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

// Makes the trades of 2,000 symbols and hands them to one reader, an hour of the morning in one go.
void DeliverTicks(benchmark::State& state)
{
    int64_t notices = 0, sum = 0;
    for (auto _ : state) {
        // Each iteration needs a new market, since the last one has already been advanced to the
        // end of the hour; building it is not timed.
        state.PauseTiming();
        MarketOptions options = Options;
        options.activity = 20;
        DemoMarket market(options);
        NoticeQueue queue;
        market.Attach(queue);
        state.ResumeTiming();
        int count = 0;
        for (auto symbol : market.Symbols()->OfExchange(1))
            if (market.Symbols()->At(symbol).type == TypeStock && count++ < 2000)
                market.Subscribe(queue, symbol);
        // Twenty steps a second make 72,000 steps for the hour. The queue is emptied after each
        // one, so notices don't pile up until the end.
        for (Moment now = At(900); now < At(1000); now += Second / 20) {
            market.AdvanceTo(now);
            for (Notice notice; queue.Take(notice); ++notices)
                sum += notice.kind == NoticeTick ? notice.price : 0;
        }
    }
    benchmark::DoNotOptimize(sum);
    // Counts notices of every kind over all iterations, though only ticks add to the sum.
    state.SetItemsProcessed(notices);
}

void BuildWorld(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(World(Options));
}

// All stocks lead up from the day on which their prices are known.
void ReadWholeMarketAYearOn(benchmark::State& state)
{
    for (auto _ : state) {
        // A new world each time keeps an earlier iteration's results from being reused, so the
        // time includes building it.
        World world({ .date = 20261228 });
        benchmark::DoNotOptimize(world.BreadthOn(world.firstDay));
    }
}

void TenYearsOfDayBars(benchmark::State& state)
{
    auto& world = Shared().TheWorld();
    Prices prices(1, world.universe, world.firstDay);
    // This first call is made outside the loop, so whatever it has to set up is not timed.
    prices.HistoryBefore(world.universe.Find("TSE13.TW"), world.firstDay);
    std::vector<SymbolNo> stocks;
    for (auto& symbol : world.universe.symbols)
        if (symbol.type == TypeStock && world.InstrumentAt(symbol.number).listedDays == 2500)
            stocks.push_back(symbol.number);
    size_t next = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(prices.HistoryBefore(stocks[next++ % stocks.size()], world.firstDay));
}

void ReadField(benchmark::State& state)
{
    Quote quote;
    Shared().Read(Shared().Symbols()->Find("2330.TW"), At(1100), quote);
    int field = FieldPrice;
    for (auto _ : state) {
        // Makes the compiler treat the field number as unknown, so it can't work out Get() for a
        // constant ahead of time.
        benchmark::DoNotOptimize(field);
        benchmark::DoNotOptimize(quote.Get(field));
    }
}

void ReadRecordField(benchmark::State& state)
{
    Records records;
    Shared().Read(Shared().Symbols()->Find("2330.TW"), 1, At(1100), records);
    int index = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(records.Get(index, FieldPrice));
        // Steps through the records in order and starts again at 0 after the last.
        index = index + 1 < records.Size() ? index + 1 : 0;
    }
}

void ReadSnapshot(benchmark::State& state)
{
    Quote quote;
    auto symbol = Shared().Symbols()->Find("2330.TW");
    for (auto _ : state)
        benchmark::DoNotOptimize(Shared().Read(symbol, At(1100), quote));
}

void SeekToAFilledChart(benchmark::State& state)
{
    auto& market = Shared();
    int symbol = 500;
    for (auto _ : state) {
        Records minutes, trades;
        // Moves to another symbol each time, within 50 to 1549: 501 gives 551, and 1500 gives 50.
        // The next read takes the same symbol, as only this line counts up.
        market.Read(++symbol % 1500 + 50, 50, At(1217), minutes);
        market.Read(symbol % 1500 + 50, 1, At(1217), trades);
        benchmark::DoNotOptimize(minutes.Size());
    }
}

// All trades of one stock when there are 300,000 of them.
void ReadHeavyStock(benchmark::State& state)
{
    MarketOptions options = Options;
    options.activity = 80;
    World world(options);
    auto symbol = world.universe.Find("2317.TW");
    // Asks for the day's trading once before the clock starts; the loop then reads from the same
    // world.
    world.TradingOn(symbol, world.firstDay);
    int size = 0;
    for (auto _ : state) {
        Records trades;
        ReadSet(world, symbol, 1, At(1330), trades);
        size = trades.Size();
    }
    state.counters["trades"] = size;
}

// One snapshot of every symbol of the market, kept.
void HoldWholeUniverse(benchmark::State& state)
{
    for (auto _ : state) {
        // Taken before the market exists, so the difference covers the market as well as the
        // quotes.
        double before = ResidentMegabytes();
        DemoMarket market(Options);
        std::vector<Quote> quotes(size_t(market.Symbols()->Size()));
        for (SymbolNo symbol = 0; symbol < market.Symbols()->Size(); ++symbol)
            market.Read(symbol, At(1200), quotes[symbol]);
        // Market and quotes must both still be alive here, or their memory could already have been
        // given back.
        state.counters["MB"] = ResidentMegabytes() - before;
        state.counters["symbols"] = double(quotes.size());
    }
}

}

// Runs first and only once: memory freed by an earlier benchmark could be used again and hide part
// of the growth.
BENCHMARK(HoldWholeUniverse)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(DeliverTicks)->Unit(benchmark::kMillisecond)->Iterations(2);
BENCHMARK(ReadWholeMarketAYearOn)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildWorld)->Unit(benchmark::kMillisecond);
BENCHMARK(TenYearsOfDayBars)->Unit(benchmark::kMicrosecond);
BENCHMARK(ReadField);
BENCHMARK(ReadRecordField);
BENCHMARK(ReadSnapshot);
BENCHMARK(SeekToAFilledChart)->Unit(benchmark::kMicrosecond);
BENCHMARK(ReadHeavyStock)->Unit(benchmark::kMillisecond);
