/*
 * Measures the time from a symbol's notification to its updated table row. Up to 2000 stocks of
 * the demonstration market fill the buffer; each iteration then takes notifications until one
 * concerns a symbol, and updates the row that its payload names.
 */
#include "demo/testing/TestMarket.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKeyPool.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/quote/QuoteSortState.h"

#include <benchmark/benchmark.h>

// From a symbol's notification to the updated row of the usual fourteen columns, reading the quote included.
static void QuoteRowTick(benchmark::State& state)
{
    HoldTestMarket({ .time = 100000 });
    RwInitData("");
    {
        auto& demo = TestMarket();
        CStockkeyPoolMgr pool;
        std::vector<CString> ids;
        std::unordered_map<CString, int> rows;
        CUIntArray rowKeys;
        for (auto& symbol : demo.TheWorld().universe.symbols) {
            // The count is tested before the key is added, so the pool gets no keys beyond the
            // 2000 rows.
            if (symbol.type != market::TypeStock || ids.size() == 2000 || !pool.AddPoolStockKey(symbol.id.c_str()))
                continue;
            rows[symbol.id] = rowKeys.Add(static_cast<UINT>(ids.size()));
            ids.push_back(symbol.id);
        }
        constexpr int fields[] = { 1, 2, 49, 50, 48, 78, 79, 51, 52, 7, 8, 9, 6, 47 };
        CQuoteDataBuf buffer;
        buffer.SetSymbols(&pool, ids, fields, std::size(fields), rowKeys);
        CQuoteSortState texts;
        alignas(8) char payload[RwMaxPayload];
        for (auto _ : state) {
            // Notifications of other kinds are taken and passed over, within the measured time.
            for (int kind = 0; kind != RWS_SymbolTick && kind != market::NoticeSymbol;) {
                if (RwGetNotify(&kind, payload, sizeof payload) > 0)
                    continue;
                // With none waiting, the market moves on by a second, off the clock.
                state.PauseTiming();
                demo.Advance(1000);
                state.ResumeTiming();
            }
            buffer.UpdateRowForTick(
                pool.GetPoolStockKey(payload), nullptr, nullptr, rows[payload], &texts, true, false);
        }
    }
    // The inner block has ended by now, so the pool and the buffer are gone before the data they
    // read.
    RwFiniData();
}
BENCHMARK(QuoteRowTick)->Iterations(500'000)->Unit(benchmark::kMicrosecond);
