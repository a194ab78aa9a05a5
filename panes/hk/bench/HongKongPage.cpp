#include "panes/hk/HKModuleViewWnd.h"
#include "panes/tick/tests/TickWorld.h"

#include <benchmark/benchmark.h>

namespace {

// The whole page on a large screen, beside nothing else.
class Desk : public TickWorld {
public:
    Desk()
    {
        RecordDrawnTexts(false);
        Seek(105000);
        frame.MoveWindow(CRect(0, 0, 1920, 1080));
        m_view->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1920, 1080), &frame, 1);
        m_view->SetHostSymbol("0700.HK");
        m_view->OnInitialView();
        app.Pump();
    }

    int GetTicks() { return m_view->GetPageWnd().GetStockKey()->GetTickCurrentIndex(market::SetTrades); }
    void TakeStep()
    {
        Market().Advance(market::DemoMarket::StepMillis);
        app.Pump();
    }

private:
    CHKModuleViewWnd* m_view = new CHKModuleViewWnd;
};

}

// From the market's step to the painted page; not every step has a trade.
static void TickArrivesOnHongKongPage(benchmark::State& state)
{
    Desk desk;
    int before = desk.GetTicks();
    for (auto _ : state)
        desk.TakeStep();
    state.counters["ticks"] = desk.GetTicks() - before;
}
BENCHMARK(TickArrivesOnHongKongPage)->Iterations(2000)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime();
