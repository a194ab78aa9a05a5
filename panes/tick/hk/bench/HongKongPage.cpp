#include "panes/tick/hk/HKModuleViewWnd.h"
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
    void TakeNextTick()
    {
        for (int before = GetTicks(); GetTicks() == before; app.Pump())
            Market().Advance(market::DemoMarket::StepMillis);
    }

private:
    CHKModuleViewWnd* m_view = new CHKModuleViewWnd;
};

}

// From one trade to the next, with all that the market tells in between, to the painted page.
static void TickArrivesOnHongKongPage(benchmark::State& state)
{
    Desk desk;
    for (auto _ : state)
        desk.TakeNextTick();
}
BENCHMARK(TickArrivesOnHongKongPage)->Iterations(100)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
