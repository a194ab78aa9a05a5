/*
 * Times three ways to the painted grid: a fill at the broker, the query of a long order report,
 * and one changed record fed straight into the report. The desk is set up before each loop and so
 * stays out of the timing, as does the fresh order that FillToScreen places in every round.
 * UpdateWindow paints at once instead of leaving it to a later message, which puts the painting
 * inside the measured time.
 */
#include "libs/orders/TradeSymbols.h"
#include "trade/reports/tests/ReportDesk.h"

#include <benchmark/benchmark.h>

// Through the plug-in and HTTP, up to the painted grid. The processor time is that of the thread of the windows; the
// real time holds the broker's work too.

namespace {

void SendMany(ReportDesk& desk, int count)
{
    // Sends whole batches, so 250 would become 300; OpenOrderReport therefore waits for at least
    // the count.
    constexpr int Batch = 100;
    auto order = ReportDesk::Resting("2888.TW", 2, GX_BS_BUY, GX_TT_INTRADAYODD);
    // A hidden pane has nothing to paint while the orders come in.
    desk.pane.ShowWindow(SW_HIDE);
    for (int sent = 0; sent < count; sent += Batch)
        desk.Send(std::vector(Batch, order));
    desk.pane.ShowWindow(SW_SHOW);
    desk.Settle();
}

// From the fill at the broker.
void FillToScreen(benchmark::State& state)
{
    ReportDesk desk;
    RecordDrawnTexts(false);
    for (auto _ : state) {
        state.PauseTiming();
        // The price of the last round goes first, so that the new order can rest until SetPrice
        // names its own price.
        desk.trading.broker.ClearPrices();
        auto order = desk.Place(ReportDesk::Resting("2888.TW"));
        desk.Settle();
        // Counted before the fill, since the wait below needs a new row among the fills as well as
        // the filled quantity of the order.
        int fills = desk.fills.GetReport().GetRowCount();
        desk.trading.broker.SetPrice("2888", broker::Decimal(order.price));
        state.ResumeTiming();
        desk.trading.broker.Advance(1000);
        desk.Await([&] { return desk.Shown(order).filledQty > 0 && desk.fills.GetReport().GetRowCount() > fills; });
        desk.pane.UpdateWindow();
        desk.orders.UpdateWindow();
        desk.fills.UpdateWindow();
    }
}
BENCHMARK(FillToScreen)->Iterations(30)->Unit(benchmark::kMillisecond);

void OpenOrderReport(benchmark::State& state)
{
    ReportDesk desk;
    RecordDrawnTexts(false);
    SendMany(desk, static_cast<int>(state.range(0)));
    for (auto _ : state) {
        desk.orders.ShowAccount(desk.pane.GetSelectedAccount());
        desk.Await([&] { return desk.orders.GetReport().GetRowCount() >= state.range(0); });
        desk.orders.UpdateWindow();
    }
}
BENCHMARK(OpenOrderReport)->Name("OrderReport")->Arg(10000)->Iterations(5)->Unit(benchmark::kMillisecond);

// From the changed record to its painted row.
void OrderReportOneChanged(benchmark::State& state)
{
    ReportDesk desk;
    RecordDrawnTexts(false);
    SendMany(desk, static_cast<int>(state.range(0)));
    // GetReport gives a const report, but the record is fed in here directly, without the broker.
    auto& report = const_cast<OrderReport&>(desk.orders.GetReport());
    auto shown = report.GetRowOrder(3);
    GXP_ORDER_RECORD record;
    record.oid = shown.OID;
    record.symbol = CodeOf(shown.symbol);
    record.created
        = { atoi(shown.orderTime.Format("%Y%m%d")), atoi(shown.orderTime.Format("%H%M%S")), shown.orderTimeMs };
    for (auto _ : state) {
        // Alternates between 10 and 11, so that no round repeats the price of the one before.
        record.price = record.price == 10 ? 11 : 10;
        desk.orders.Change([&] { report.Take({ record }, false); });
        desk.orders.UpdateWindow();
    }
    // Had the order left row 3, the rounds might have painted nothing of it, and the times would
    // mean little.
    if (report.FindRow(shown.OID) != 3)
        state.SkipWithError("the order is out of sight");
}
BENCHMARK(OrderReportOneChanged)->Arg(10000)->Iterations(200)->Unit(benchmark::kMillisecond);

}
