#include "news/bars/MarqNewsBuffer.h"
#include "news/model/NewsArray.h"
#include "news/pane/tests/NewsWorld.h"
#include "platform/testing/clock.h"
#include "platform/text/mbcs.h"

namespace {

class NumberedNews : public CNewsCage {
public:
    void Add(int number)
    {
        RwNewsHeadline headline {};
        CopyFixed(headline.Date, "20260105");
        CopyFixed(headline.Time, "090000");
        CopyFixed(headline.Headline, FormatText("%d", number));
        headline.Seqno = static_cast<std::int16_t>(number);
        StoreHeadline(m_store, CNewsItem(headline));
    }
};

CString Take(CMarqNewsBuffer& buffer, int count)
{
    CString titles;
    for (int i = 0; i < count; ++i) {
        auto next = buffer.TakeNext();
        titles += (next ? next->GetTitle() : CString("-")) + " ";
    }
    return titles.TrimRight();
}

}

TEST(NewsTicker, ShowsWhatIsNewBeforeItRepeats)
{
    NumberedNews cage;
    CNewsArray news(&cage);
    CMarqNewsBuffer buffer;
    buffer.Update(&news);
    buffer.Update(nullptr);
    EXPECT_EQ(Take(buffer, 1), "-");
    for (int number = 1; number <= 15; ++number)
        cage.Add(number);
    news.Query(nullptr);
    buffer.Update(&news);
    EXPECT_EQ(Take(buffer, 3), "15 14 13");
    cage.Add(16);
    news.Query(nullptr);
    buffer.Update(&news);
    buffer.Update(&news);
    EXPECT_EQ(Take(buffer, 3), "16 12 11");
    EXPECT_EQ(Take(buffer, 16), "10 9 8 7 6 16 15 14 13 12 11 10 9 8 7 16");
    buffer.Clear();
    EXPECT_EQ(Take(buffer, 1), "-");
}

TEST(NewsTicker, RunsTheNewsOfItsPane)
{
    NewsWorld world;
    auto& pane = world.Open({ { "Type", "3" }, { "Speed", "1" } });
    auto* ticker = pane.GetDlgItem(9082);
    ASSERT_TRUE(ticker && ticker->IsWindowVisible());
    ASSERT_GT(pane.GetNews()->GetCount(), 0);
    auto newest = pane.GetNews()->GetItem(0)->GetTitle();
    EXPECT_TRUE(world.app.PumpUntil([&] { return ShowsText(*ticker, newest); }));
}
