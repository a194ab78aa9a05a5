/*
 * Times the refresh and repaint of a ladder while a simulated market runs, with the wait for the
 * next change kept out of the timing.
 */
#include "trade/ladder/tests/QuickTradeDesk.h"

#include <benchmark/benchmark.h>

namespace {

// From a changed book to the painted ladder, with orders of the user and touch-price tasks in it.
void LadderFrame(benchmark::State& state)
{
    QuickTradeDesk desk(QuickTradeDesk::Future, { 700, 900 });
    RecordDrawnTexts(false);
    desk.settings.isMitOn = 1;
    desk.Apply();
    double price = desk.PriceNow();
    std::vector<COrder> orders;
    for (int i = 1; i <= 10; ++i) {
        auto order = TestDealing::MakeOrder(desk.symbol, i % 2 ? GX_BS_BUY : GX_BS_SELL);
        // Odd ones buy 1 to 9 below the price, even ones sell 2 to 10 above it.
        order.price = price + (i % 2 ? -i : i);
        order.result.Accept();
        orders.push_back(order);
        desk.AddMITOrder(order.side, price + 20 + i, price);
    }
    desk.ladder.UpdateWorkingOrders(orders);
    desk.app.Pump();
    auto book = LadderBook::Read(desk.Key());
    for (auto _ : state) {
        state.PauseTiming();
        auto old = book;
        // Time passes until a volume differs, as a refresh of the same book would have little to
        // paint.
        while (book.bidVolumes == old.bidVolumes && book.askVolumes == old.askVolumes) {
            desk.Advance(100);
            book = LadderBook::Read(desk.Key());
        }
        state.ResumeTiming();
        desk.ladder.RefreshLadder();
        // Paints at once; a WM_PAINT left in the queue would fall outside the measured part.
        desk.Grid().UpdateWindow();
    }
}
BENCHMARK(LadderFrame)->Iterations(2000)->Unit(benchmark::kMillisecond);

}
