/*
 * Measures how long quote grids take to repaint after scattered cell changes and after a full
 * invalidation. WatchPage sets up the world, the frame and the panes, and its ShowFrame pumps the
 * messages and advances the test clock by one frame. Both benchmarks mark something as changed and
 * then call ShowFrame; the changes go straight into the panes' buffers, without a quote behind
 * them.
 */
#include "libs/market/SymbolTypes.h"
#include "panes/quote/tests/GridPane.h"
#include "platform/gdi/recorder.h"
#include "platform/testing/clock.h"
#include "services/tests/World.h"
#include "ui/grid/tests/GridFrame.h"

#include <benchmark/benchmark.h>
#include <random>

// Four watch lists of 50 rows side by side. One iteration is one frame: from the cells' invalidation through their
// painting to the pixels that the display is given. Read the processor time.

namespace {

constexpr int Lists = 4, Rows = 50, ListWidth = 640, ChangesOfAFrame = 400;

struct Column {
    int index;
    int field;
};
// Each index is the field's place, from 0, in the field list given to the panes below, so both
// must change together. The first two pairs serve the tick of two cells, the last five that of
// five.
constexpr Column Ticking[] = { { 2, 49 }, { 3, 50 }, { 4, 48 }, { 5, 78 }, { 6, 79 }, { 7, 51 }, { 8, 52 } };

class WatchPage {
public:
    WatchPage()
    {
        m_world.Start();
        RecordDrawnTexts(false);
        auto next = TestMarket().TheWorld().universe.symbols.begin();
        // The iterator runs on from list to list, so no symbol appears twice. The universe must
        // hold at least 200 stocks, as its end is not tested.
        for (int list = 0; list < Lists; ++list) {
            CString symbols;
            for (int count = 0; count < Rows; ++next) {
                if (next->type == market::TypeStock)
                    symbols.AppendFormat(count++ > 0 ? ",%s" : "%s", next->id);
            }
            auto& pane = *panes.emplace_back(
                new GridPane(m_frame, {}, symbols, "1,2,49,50,48,78,79,51,52", { 96, 84, 64, 64, 76, 70, 62, 54, 70 }));
            pane.grid.MoveWindow(list * ListWidth, 0, ListWidth, pane.grid.GetRowsHeight(Rows));
        }
        m_frame.MoveWindow(0, 0, Lists * ListWidth, panes[0]->grid.GetRowsHeight(Rows));
        // Gets the first paintings done before anything is timed.
        for (int i = 0; i < 3; ++i)
            ShowFrame();
    }
    // The panes are declared first and would otherwise outlive the frame and the world they use.
    ~WatchPage() { panes.clear(); }

    void ShowFrame()
    {
        constexpr int FrameMs = 17;
        m_world.app.Pump();
        m_clock.Advance(m_world.app, FrameMs);
    }

    std::vector<std::unique_ptr<GridPane>> panes;

private:
    World m_world;
    TestClock m_clock;
    GridFrame m_frame { { 100, 100 } };
};

void ChangeCell(GridPane& pane, int row, Column column, int digit)
{
    auto& item = *pane.buffer.FindCell(row, column.field);
    // Only the last character changes, so the text keeps its length; it must not be empty.
    item.text.SetAt(item.text.GetLength() - 1, static_cast<char>('0' + digit));
    item.changed = item.highlight = 1;
    pane.grid.RepaintCell(row, column.index);
}

// The argument: how many neighbouring cells a tick changes. A trade changes five, a new bid and ask two.
void WatchListFrame(benchmark::State& state)
{
    WatchPage page;
    auto cellsOfATick = static_cast<std::size_t>(state.range(0));
    auto changed = cellsOfATick == 2 ? std::span(Ticking).first(2) : std::span(Ticking).last(cellsOfATick);
    std::vector<int> rows(Lists * Rows);
    std::iota(rows.begin(), rows.end(), 0);
    // The default seed repeats the same sequence in every run, which keeps runs comparable.
    std::minstd_rand random;
    for (auto _ : state) {
        std::ranges::shuffle(rows, random);
        // Five cells a tick make 80 rows, two make all 200. Row 137 is row 37 of the third list.
        for (auto row : std::span(rows).first(ChangesOfAFrame / cellsOfATick)) {
            for (auto column : changed)
                ChangeCell(*page.panes[row / Rows], row % Rows, column, static_cast<int>(random() % 10));
        }
        page.ShowFrame();
    }
}
BENCHMARK(WatchListFrame)->Arg(5)->Arg(2)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

// After scrolling or sorting.
void WatchListFullPaint(benchmark::State& state)
{
    WatchPage page;
    for (auto _ : state) {
        page.panes[0]->grid.Invalidate();
        page.ShowFrame();
    }
}
BENCHMARK(WatchListFullPaint)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

}
