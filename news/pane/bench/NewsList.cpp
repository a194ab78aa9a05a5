/*
 * Times how long a news pane takes to scroll down one line and paint it, with a cage that holds
 * 10,000 headlines.
 */
#include "news/pane/tests/NewsWorld.h"

#include "platform/text/mbcs.h"

#include <benchmark/benchmark.h>

namespace {

class FullCage : public CNewsCage {
public:
    FullCage()
    {
        for (int number = 0; number < 10'000; ++number) {
            RwNewsHeadline headline {};
            CopyFixed(headline.ProviderID, "BENCH");
            CopyFixed(headline.Date, "20260105");
            // Each number gives a time of its own: 9999 becomes 02:46:39, written 024639.
            CopyFixed(headline.Time, FormatText("%02d%02d%02d", number / 3600, number / 60 % 60, number % 60));
            CopyFixed(headline.Headline, FormatText("早盤焦點：電子權值股表現活絡，市場觀望午後籌碼變化 (%d)", number));
            headline.Seqno = static_cast<std::int16_t>(number);
            StoreHeadline(m_store, CNewsItem(headline));
        }
    }
};

// One line down a list of 10,000 headlines, painted.
void NewsListScroll(benchmark::State& state)
{
    NewsWorld world([] { return std::unique_ptr<INewsCage>(std::make_unique<FullCage>()); });
    RecordDrawnTexts(false);
    world.frame.MoveWindow(CRect(0, 0, 1920, 1080));
    auto& pane = world.Open();
    if (!pane.GetNews() || pane.GetNews()->GetCount() < 10'000)
        return state.SkipWithError("headlines are missing");
    auto& titles = *pane.GetParts().GetTitles();
    for (auto _ : state) {
        // Sent and then updated, so that both the scrolling and the painting fall within the
        // measured step.
        titles.SendMessage(WM_VSCROLL, SB_LINEDOWN);
        titles.GetGrid().UpdateWindow();
    }
}
// 5000 lines down end well before the last of the 10,000, so each step really scrolls.
BENCHMARK(NewsListScroll)->Iterations(5000)->Unit(benchmark::kMicrosecond);

}
