/*
 * Times a chart from one input to its finished paint, without figures and with two hundred of
 * them. A Desk is built outside the timed loop, so neither loading the chart nor adding the
 * figures counts. Inside the loop the messages are pumped or the window is updated before the pass
 * ends, which puts the painting into the measured time.
 */
#include "charts/tools/tests/ToolWorld.h"
#include "charts/tools/ToolRecords.h"

#include <benchmark/benchmark.h>

// The real pane at 1600 x 900 with its three sub charts and 250 one-minute bars in view, from the event to the painted
// pixels. The argument is the number of figures, of all kinds in turn.
namespace {

struct Desk : ToolWorld {
    explicit Desk(benchmark::State& state)
    {
        RecordDrawnTexts(false);
        frame.MoveWindow(0, 0, 1600, 900);
        ShowChart("2330.TW", FreqMin1, "StatusIdx='2'");
        // Counts stored figures and not attempts, since a number without a kind adds nothing.
        for (int next = 0; std::ssize(Figures()) < state.range(0); ++next) {
            if (auto* kind = FigureKind::Find(next % ToolPeriodBrokers))
                AddFigure(*kind, next);
        }
        app.Pump();
    }
    void AddFigure(const FigureKind& kind, int seed)
    {
        // Keeps all three points inside the area: across reaches at most 68 + 12 and down 68 + 25
        // hundredths. Seed 3 starts at 26 and 43.
        int across = 5 + seed * 7 % 70, down = 10 + seed * 11 % 59;
        auto point = [&](int x, int y) { return ToToolPoint(*ChartWnd().PixelToLogic(0, At(across + x, down + y))); };
        CommitRecord(ChartWnd(),
            { .Type = kind.type,
                .Key = ChartWnd().GetToolKey(0),
                .Frequency = FreqMin1,
                .AllAreas = kind.Has(FigureKind::OnAllAreas),
                .Points = { point(0, 0), point(12, 15), point(0, 25) },
                .Text = "突破頸線" });
    }
};

void CrossHairMove(benchmark::State& state)
{
    Desk desk(state);
    desk.Take(ToolInspector);
    auto& chart = desk.ChartWnd();
    desk.user.Press(chart, desk.At(10, 10));
    for (int step = 0; auto _ : state) {
        auto point = desk.At(10 + step % 80, 10 + step % 70);
        ++step;
        chart.SendMessage(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(point.x, point.y));
        desk.app.Pump();
    }
}
BENCHMARK(CrossHairMove)->Arg(0)->Arg(200)->Unit(benchmark::kMillisecond);

void KChartPanWithFigures(benchmark::State& state)
{
    Desk desk(state);
    // The sign changes with each pass, so the view swings about one place instead of running to
    // the end of the data.
    for (int step = -7; auto _ : state) {
        desk.ChartWnd().ScrollBars(step);
        step = -step;
        desk.ChartWnd().UpdateWindow();
    }
}
BENCHMARK(KChartPanWithFigures)->Arg(0)->Arg(200)->Unit(benchmark::kMillisecond);

}
