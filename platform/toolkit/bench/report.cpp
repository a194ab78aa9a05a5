/*
 * Times how the report grid scrolls, takes new virtual content and sorts. Each benchmark builds
 * its window before the timed loop; the scrolling and repopulating loops end in UpdateWindow so
 * that painting is part of the time, the sorting one in Populate. In virtual mode a single
 * OrderRecord makes up the text of whichever row is asked for, while sorting works on real
 * records.
 */
#include "platform/toolkit/report/ReportControl.h"

#include <benchmark/benchmark.h>

// The order list of a busy day: scrolling, jumping about, painting anew, sorting.

namespace {

constexpr int Columns = 12;

class OrderRecord : public CXTPReportRecord {
public:
    OrderRecord()
    {
        for (int i = 0; i < Columns; ++i)
            AddItem(new CXTPReportRecordItemText);
    }
    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override
    {
        CXTPReportRecord::GetItemMetrics(args, metrics);
        int row = args->row->GetIndex();
        // Row and column alone decide the look, so runs paint alike: row 1000, column 3 gives
        // "23.21" in green.
        metrics->text = FormatText("%d.%02d", row % 977, args->column->GetItemIndex() * 7 % 100);
        metrics->foreground = row % 2 ? RGB(208, 32, 32) : RGB(0, 128, 60);
    }
};

struct Grid {
    explicit Grid(int rows)
    {
        host.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1000, 720), nullptr, 0);
        grid.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 1000, 720), &host, 1);
        for (int i = 0; i < Columns; ++i)
            grid.AddColumn(new CXTPReportColumn(i, CString(FormatText("欄位%d", i)), 80));
        // Zero rows keep the grid out of virtual mode, ready for added records.
        if (rows)
            grid.SetVirtualMode(new OrderRecord, rows);
        grid.UpdateWindow();
    }
    CWnd host;
    CXTPReportControl grid;
};

void ScrollStep(benchmark::State& state)
{
    Grid window(static_cast<int>(state.range(0)));
    int last = static_cast<int>(state.range(0)) - 60, top = 0, step = 1;
    for (auto _ : state) {
        // Moves one row at a time and turns at both ends: with 100 rows last is 40, so top climbs
        // to 40, returns to 0 and climbs again.
        top += step;
        if (top >= last || top <= 0)
            step = -step;
        window.grid.SetTopRow(top);
        window.grid.UpdateWindow();
    }
}
BENCHMARK(ScrollStep)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);

void ScrollPage(benchmark::State& state)
{
    Grid window(static_cast<int>(state.range(0)));
    int top = 0;
    for (auto _ : state) {
        // 7919 and 99,950 share no factor, so every top row comes up before one repeats. The row
        // count must exceed 50 to keep the modulus positive.
        top = (top + 7919) % static_cast<int>(state.range(0) - 50);
        window.grid.SetTopRow(top);
        window.grid.UpdateWindow();
    }
}
BENCHMARK(ScrollPage)->Arg(100'000)->Unit(benchmark::kMicrosecond);

// A new answer of the service, five times a second.
void Repopulate(benchmark::State& state)
{
    Grid window(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        window.grid.SetVirtualMode(new OrderRecord, static_cast<int>(state.range(0)));
        window.grid.UpdateWindow();
    }
}
BENCHMARK(Repopulate)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);

void SortRecords(benchmark::State& state)
{
    Grid window(0);
    std::uint32_t seed = 1;
    for (int i = 0; i < state.range(0); ++i) {
        auto* record = window.grid.AddRecord(new CXTPReportRecord);
        // The fixed seed and unsigned wrap-around repeat the same data in each run, beginning with
        // 3967065 and 商品247941.
        seed = seed * 1664525 + 1013904223;
        record->AddItem(new CXTPReportRecordItemNumber(seed >> 8));
        record->AddItem(new CXTPReportRecordItemText(CString(FormatText("商品%u", seed >> 12))));
    }
    auto* columns = window.grid.GetColumns();
    bool isAscending = false;
    for (auto _ : state) {
        // Flipping the direction keeps a pass from finding the records already in its order.
        columns->SetSortColumn(columns->GetAt(static_cast<int>(state.range(1))), isAscending = !isAscending);
        window.grid.Populate();
    }
}
BENCHMARK(SortRecords)->Args({ 100'000, 0 })->Args({ 100'000, 1 })->Unit(benchmark::kMillisecond);

}
