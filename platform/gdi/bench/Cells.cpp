#include "platform/gdi/context.h"
#include "platform/gdi/guards.h"

#include <benchmark/benchmark.h>

// One changed cell of a quote table: its background and its text.

namespace {

class Table {
public:
    explicit Table(const char* face, int scale)
        : m_surface(1000, 800, scale)
        , m_font(face, -13)
    {
        dc.Attach(CreateDeviceContext({ .surface = &m_surface, .clip = { { 0, 0, 1000, 800 } } }));
        dc.SelectObject(&m_font);
        dc.SetBkMode(TRANSPARENT);
        dc.SetTextColor(RGB(255, 80, 80));
    }

    void DrawCell(int index, const CString& text, UINT format)
    {
        CRect cell(CPoint(index % 10 * 80, index / 10 % 40 * 18), CSize(76, 18));
        dc.FillSolidRect(&cell, RGB(0, 0, 0));
        dc.DrawText(text, &cell, format | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    }

    CDC dc;

private:
    Surface m_surface;
    CFont m_font;
};

void NumberCell(benchmark::State& state)
{
    Table table("Arial", static_cast<int>(state.range(0)));
    const CString texts[] = { "1085.00", "23.45", "105.5", "17,302" };
    int index = 0;
    for (auto _ : state) {
        table.DrawCell(index, texts[index % 4], DT_RIGHT);
        ++index;
    }
}
BENCHMARK(NumberCell)->Arg(1)->Arg(2);

void ChineseNameCell(benchmark::State& state)
{
    Table table("新細明體", static_cast<int>(state.range(0)));
    const CString texts[] = { "台甲電", "代工", "甲級金控", "乙級電信" };
    int index = 0;
    for (auto _ : state) {
        table.DrawCell(index, texts[index % 4], DT_LEFT | DT_END_ELLIPSIS);
        ++index;
    }
}
BENCHMARK(ChineseNameCell)->Arg(1)->Arg(2);

void ChartLine(benchmark::State& state)
{
    Table table("Arial", 1);
    std::vector<POINT> line;
    for (int x = 0; x < 1000; ++x)
        line.push_back({ x, 400 + (x * 37 % 100) });
    for (auto _ : state)
        table.dc.Polyline(line.data(), 1000);
}
BENCHMARK(ChartLine);

}
