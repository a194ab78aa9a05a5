#include "panes/tick/tests/TickWorld.h"
#include "panes/tick/TickPaneWnd.h"

#include <benchmark/benchmark.h>

// The delivered layout, with chart, quote panel and trade list, on a future whose day has more than 100,000 trades.
namespace {

constexpr const char* Future = "FITX*1.TF";

class Desk : public TickWorld {
public:
    explicit Desk(int ticks)
    {
        RecordDrawnTexts(false);
        frame.MoveWindow(CRect(0, 0, 1920, 1080));
        auto symbol = Market().Symbols()->Find(Future);
        Market().SetLeastTrades(symbol, 110'000);
        m_day = Market().TheWorld().TradingOn(symbol, Market().TheWorld().firstDay);
        Market().TheWorld().BreadthOn(Market().TheWorld().firstDay); // as a running market does at its start
        Seek(80000);
        Market().AdvanceTo(GetMomentOf(ticks));
        app.Pump();
    }

    bool Open(int child = ChildTrades) // beside chart and quote panel
    {
        auto settings = FormatText("Init='1' SymbolID='%s' ShowTitle='1' ShowGroupInfo='1' LockSymbol='0' Layout='4' "
                                   "Subchart='%d' ShowTab='1' Chart='1' YScale='1' Percent='5' YScaleL='0' YScaleU='0' "
                                   "YLabel='1' LineColor='1' "
                                   "ShowBenchmark='1' ShowMaxMinPrice='1' Volume='2' VolumeScale='1' Ind='0'",
            Future, child);
        return Show({ { { Tab(ModeTick, settings) } } }) && GetTicks() > 0;
    }
    int GetTicks() { return Pane<CTickPaneWnd>()->GetStockKey()->GetTickCurrentIndex(market::SetTrades); }
    void TakeNextTick()
    {
        Market().AdvanceTo(GetMomentOf(GetTicks()) + market::DemoMarket::StepMillis);
        app.Pump();
    }

private:
    market::Moment GetMomentOf(int tick) const { return m_day->midnight + m_day->trades[tick].millis; }

    std::shared_ptr<const market::TradingDay> m_day;
};

// From the page's file to the last painted child, for the first time. The market has made its trades already.
void TickPageOpen(benchmark::State& state)
{
    Desk desk(100'000);
    for (auto _ : state) {
        if (!desk.Open())
            state.SkipWithError("the page did not open");
    }
    state.counters["ticks"] = desk.GetTicks();
}
BENCHMARK(TickPageOpen)->Iterations(1)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

// From the market's step to the painted page.
void TickArrives(benchmark::State& state)
{
    Desk desk(static_cast<int>(state.range(0)));
    if (!desk.Open(static_cast<int>(state.range(1))))
        return state.SkipWithError("the page did not open");
    for (auto _ : state)
        desk.TakeNextTick();
}
BENCHMARK(TickArrives)
    ->ArgsProduct({ { 1000, 100'000 }, { ChildTrades, ChildKChart, ChildBuySellPower, ChildPreMarket } })
    ->Iterations(500)
    ->Unit(benchmark::kMillisecond);

}
