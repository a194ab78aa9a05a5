#include "demo/testing/TestMarket.h"
#include "libs/quotes/StockKey.h"
#include "platform/res/module.h"
#include "util/ColorSet.h"
#include "util/NumberTexts.h"

#include <benchmark/benchmark.h>

namespace {

void LoadResources()
{
    static auto* library = [] {
        auto* loaded = LoadLibrary("qoVersion");
        AfxSetResourceHandle(loaded);
        return loaded;
    }();
    benchmark::DoNotOptimize(library);
}

void OpenResourceLibrary(benchmark::State& state)
{
    for (auto _ : state) {
        auto* library = LoadLibrary("qoVersion");
        benchmark::DoNotOptimize(GetModuleResources(library));
        FreeLibrary(library);
    }
}
BENCHMARK(OpenResourceLibrary)->Unit(benchmark::kMicrosecond);

void StringById(benchmark::State& state)
{
    LoadResources();
    CString text;
    for (auto _ : state)
        benchmark::DoNotOptimize(text.LoadString(37048));
}
BENCHMARK(StringById);

void ColorById(benchmark::State& state)
{
    LoadResources();
    CColorSet set;
    set.ApplyStyle(0);
    int id = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(set.GetColor(id = (id + 1) & 511));
}
BENCHMARK(ColorById);

void PriceText(benchmark::State& state)
{
    HoldTestMarket();
    DataService::Get().Market();
    CStockAttr stock("2330.TW");
    CString text;
    int price = 58000;
    for (auto _ : state) {
        price = price == 59900 ? 58000 : price + 100;
        benchmark::DoNotOptimize(stock.GetPriceString(price, text));
    }
}
BENCHMARK(PriceText);

void VolumeText(benchmark::State& state)
{
    CString text;
    double volume = 1;
    for (auto _ : state)
        benchmark::DoNotOptimize(FormatVolumeTextEx("", 1, 0, text, volume += 7, 52, 0, 1));
}
BENCHMARK(VolumeText);

}
