/*
 * Measures how long the store takes to read one day of 1000 headlines. The day is built and
 * written once, outside the timed loop, and then read again in each pass.
 */
#include "modules/NewsDepot/DBCache.h"
#include "platform/file/path.h"
#include "platform/text/mbcs.h"

#include <benchmark/benchmark.h>

namespace {

void ReadThousandHeadlines(benchmark::State& state)
{
    constexpr int Date = 20260105;
    auto folder = GetTempFolder() + "\\NewsDepot_bench";
    CreateFolder(folder);
    DBCache cache(folder + "\\DMFLSH");
    NewsHeadlines headlines;
    for (int i = 0; i < 1000; ++i) {
        auto& headline = *headlines.emplace_back(std::make_shared<NewsHeadline>());
        CopyFixed(headline.ProviderID, "DMFLSH");
        CopyFixed(headline.Date, "20260105");
        // The seconds repeat after 60, so 16 or 17 headlines share each time, from 090000 to
        // 090059; only the sequence number tells them apart.
        CopyFixed(headline.Time, FormatText("%06d", 90000 + i % 60));
        CopyFixed(headline.Headline, FormatText("晶圓代工第 %d 則新聞：外資連續買超，股價創下新高", i));
        headline.Seqno = static_cast<std::int16_t>(i);
        SetRelated(headline, "2330.TW,2317.TW");
    }
    cache.ReplaceDay("DMFLSH", Date, headlines);
    const int dates[] = { Date };
    for (auto _ : state) {
        // A new list for each pass keeps the count comparable.
        NewsHeadlines read;
        cache.SelectHeadlines("DMFLSH", dates, {}, read);
        if (read.size() != headlines.size())
            state.SkipWithError("headlines are missing");
    }
    DeleteFolder(folder);
}
BENCHMARK(ReadThousandHeadlines)->Unit(benchmark::kMillisecond);

}
