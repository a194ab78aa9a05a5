/*
 * Tests how the news model reads times and how it orders, limits, mixes and filters headlines.
 * OpenCage is filled by hand, CRSSNewsCage is driven by calling its notice methods directly, and
 * the last test runs against the quote service of a World. Lists are often compared as one string,
 * which checks content, order and count together.
 */
#include "libs/market/Calendar.h"
#include "news/model/NewsArray.h"
#include "news/model/NewsCage.h"
#include "news/model/RSSNewsCage.h"
#include "news/model/StockNewsArray.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"
#include "services/tests/World.h"

namespace {

// A cage of given headlines, without a quote service.
class OpenCage : public CNewsCage {
public:
    // All are of one day, so time, provider and number decide the order. The title is made of the
    // last two: "A" and 5 give "A-5".
    void Add(const char* provider, const char* time, int number, std::vector<std::string> related = {})
    {
        RwNewsHeadline headline {};
        CopyFixed(headline.ProviderID, provider);
        CopyFixed(headline.Date, "20260105");
        CopyFixed(headline.Time, time);
        CopyFixed(headline.Headline, FormatText("%s-%d", provider, number));
        headline.Seqno = static_cast<std::int16_t>(number);
        headline.RelatedList = std::move(related);
        StoreHeadline(m_store, CNewsItem(std::move(headline)));
    }
};

CString Titles(const CNewsArray& news)
{
    CString titles;
    for (int i = 0; i < news.GetCount(); ++i)
        titles += (i ? " " : "") + news.GetItem(i)->GetTitle();
    return titles;
}

// Merge returns at once when there is no manager, so the tests of CRSSNewsCage need a host that
// makes one.
struct Host : RecordingHost, IRssHost {
    std::shared_ptr<CRssNewsMgr> CreateRssNewsMgr() override { return std::make_shared<CRssNewsMgr>(); }
    void ConnectNews(bool) override { }
};

}

TEST(NewsModel, ReadsTimes)
{
    // February 2024 has 29 days, so the 30th runs over to March 1. A time of four digits counts as
    // none and gives midnight, while hour 24, month 13 or a date of seven digits makes the whole
    // result 0.
    struct {
        const char *date, *time;
        long long expected;
    } cases[] = {
        { "20240315", "093000", CTime(2024, 3, 15, 9, 30, 0).GetTime() },
        { "20240230", "120000", CTime(2024, 3, 1, 12, 0, 0).GetTime() },
        { "20240315", "9300", CTime(2024, 3, 15, 0, 0, 0).GetTime() },
        { "2024031", "093000", 0 },
        { "20240315", "240000", 0 },
        { "20241315", "093000", 0 },
        { "abcdefgh", "093000", 0 },
    };
    for (auto& c : cases)
        EXPECT_EQ(ParseNewsTime(c.date, c.time), c.expected) << c.date << " " << c.time;
}

TEST(NewsModel, ListsTheNewestFirstAndTakesNewOnesIn)
{
    OpenCage cage;
    cage.Add("A", "090000", 1);
    cage.Add("A", "100000", 5);
    cage.Add("A", "100000", 7);
    cage.Add("B", "100000", 2);
    CNewsArray news(&cage);
    news.Query(nullptr);
    // Three are of 10:00:00: B comes before A as the greater provider, then 7 before 5 as the
    // greater number.
    EXPECT_EQ(Titles(news), "B-2 A-7 A-5 A-1");
    for (int i = 1; i < news.GetCount(); ++i)
        EXPECT_NE(news.IsShaded(i), news.IsShaded(i - 1)) << i;
    // The limit keeps the newest and cuts the older ones off.
    news.Query(nullptr, 2);
    EXPECT_EQ(Titles(news), "B-2 A-7");

    // The list doesn't see this until InsertNews looks the key up in the cage. With the limit 2,
    // A-8 comes in on top and A-7 falls out at the end.
    cage.Add("A", "110000", 8);
    NewsKey key { "A", "20260105", 8, 0 };
    EXPECT_TRUE(news.InsertNews(key, nullptr, 2));
    EXPECT_EQ(Titles(news), "A-8 B-2");
    EXPECT_FALSE(news.InsertNews(key, nullptr, 2)) << "it is there already";
    // No headline 9 was ever added to the cage, so there is nothing to insert.
    key.seq = 9;
    EXPECT_FALSE(news.InsertNews(key, nullptr)) << "the service has none";
}

TEST(NewsModel, AHeadlineStaysOutOfTheNextStocksNews)
{
    World world;
    Host host;
    world.owner->SetHost(&host);
    auto cage = std::make_shared<CRSSNewsCage>(nullptr);
    NewsHeadlines ofAll { std::make_shared<RwNewsHeadline>() };
    cage->Subscribe("2330.TW");
    // Comes with an empty symbol, which is not "2330.TW", so Merge drops it.
    cage->OnTotalHeadline(ofAll); // was asked for before, and comes on another thread
    EXPECT_TRUE(cage->CopyHeadlines().empty());
    // Without an argument the subscription is an empty symbol, which is still a subscription; the
    // same headline now fits.
    cage->Subscribe();
    cage->OnTotalHeadline(ofAll);
    EXPECT_EQ(cage->CopyHeadlines().size(), 1U);
    // Now there is no subscription at all, which differs from one with an empty symbol: the
    // headline is dropped again.
    cage->Unsubscribe();
    cage->OnTotalHeadline(ofAll);
    EXPECT_TRUE(cage->CopyHeadlines().empty());
    // host is declared after world and so destroyed before it; world must not be left pointing to
    // it.
    world.owner->SetHost(&world.host);
}

TEST(NewsModel, MixesTheNewsOfServiceAndManagerUpToTheLimit)
{
    World world;
    Host host;
    world.owner->SetHost(&host);
    OpenCage cage;
    cage.Add("A", "090000", 1);
    cage.Add("A", "100000", 5);
    cage.Add("B", "100000", 2);
    auto ofManager = std::make_shared<CRSSNewsCage>(nullptr);
    ofManager->Subscribe();
    NewsHeadlines headlines;
    // A-5 is also in the other cage, at the same time; the other three are the manager's alone.
    for (auto [provider, time, number] :
        { std::tuple("C", "080000", 1), { "A", "100000", 5 }, { "A", "100000", 3 }, { "C", "110000", 9 } }) {
        auto& headline = *headlines.emplace_back(std::make_shared<RwNewsHeadline>());
        CopyFixed(headline.ProviderID, provider);
        CopyFixed(headline.Date, "20260105");
        CopyFixed(headline.Time, time);
        headline.Seqno = static_cast<std::int16_t>(number);
    }
    ofManager->OnTotalHeadline(headlines);

    CNewsArray news(&cage);
    auto query = [&](int maximum) {
        news.Query(nullptr, maximum);
        std::string rows;
        for (int i = 0; i < news.GetCount(); ++i) {
            auto& item = *news.GetItem(i);
            rows += FormatText("%s%d%s ", item.record.ProviderID, item.record.Seqno, item.isFromManager ? "m" : "");
        }
        return rows;
    };
    // With true the manager's headlines are mixed with those of the service. A5 shows up once and
    // without the "m": the service's own one wins.
    news.SetRSSCage(ofManager, true);
    EXPECT_EQ(query(CNewsArray::NoLimit), "C9m B2 A5 A3m A1 C1m ");
    // The limit counts the mixed list, not each source for itself.
    EXPECT_EQ(query(4), "C9m B2 A5 A3m ");
    // Without the flag only the manager's are listed: B2 is gone, and A5 is now the manager's.
    news.SetRSSCage(ofManager);
    EXPECT_EQ(query(3), "C9m A5m A3m ");
    ofManager->Unsubscribe();
    world.owner->SetHost(&world.host);
}

TEST(NewsModel, FiltersBySourceCategoryStockAndDate)
{
    OpenCage cage;
    cage.Add("A", "090000", 1, { "2330.TW", "STOCK" });
    cage.Add("B", "090100", 2, { "MARKET" });
    cage.Add("B", "090200", 3);
    // Each case changes fresh criteria that know the sources A and B and the categories STOCK and
    // MARKET. A stock filter without stocks lets nothing through, whereas a date range without its
    // end doesn't filter: the headlines are of January 5, yet they pass a first date of January 6.
    struct {
        const char* name;
        void (*choose)(CNewsCriteria& criteria);
        const char* expected;
    } cases[] = {
        { "nothing chosen", [](auto&) {}, "B-3 B-2 A-1" },
        { "source", [](auto& c) { c.FilterProvider = c.SelectProviders({ "A" }); }, "A-1" },
        { "category", [](auto& c) { c.FilterCat = true, c.SelectCategories({ "MARKET" }); }, "B-2" },
        { "stock", [](auto& c) { c.FilterSymbol = true, c.symbols = { "2330.TW" }; }, "A-1" },
        { "no stocks", [](auto& c) { c.FilterSymbol = true; }, "" },
        { "later date", [](auto& c) { c.FilterDate = true, c.firstDate = "20260106", c.lastDate = "20260107"; }, "" },
        { "open date", [](auto& c) { c.FilterDate = true, c.firstDate = "20260106"; }, "B-3 B-2 A-1" },
    };
    for (auto& c : cases) {
        CNewsCriteria criteria;
        criteria.providers = { { { "A", "one" } }, { { "B", "two" } } };
        criteria.categories = { { { "", "STOCK", "" } }, { { "", "MARKET", "" } } };
        c.choose(criteria);
        CNewsArray news(&cage);
        news.Query(&criteria);
        EXPECT_EQ(Titles(news), c.expected) << c.name;
    }
}

TEST(NewsModel, FollowsTheQuoteService)
{
    // Set before the World is made, and taken back at the end so that later tests don't inherit
    // it.
    makeNewsCage = []() -> std::unique_ptr<INewsCage> { return std::make_unique<CNewsCage>(); };
    World world;
    ASSERT_TRUE(world.Start());
    world.hub->ReloadNewsProviders();
    auto news = GetNewsArray();
    news->Query(nullptr);
    // An assertion that ends the test, because the lines below read item 0 without a check for
    // null.
    ASSERT_GT(news->GetCount(), 10);
    EXPECT_FALSE(news->GetContent(0).IsEmpty());

    // Sent again, a headline stays one; a provider that is dropped takes its own along.
    NewsKey key {};
    // The newest headline serves as the key for all three notices: sent again, provider dropped,
    // provider back.
    CopyFixed(key.code, news->GetItem(0)->record.ProviderID);
    CopyFixed(key.date, news->GetItem(0)->record.Date);
    key.seq = news->GetItem(0)->record.Seqno;
    EXPECT_TRUE(world.hub->GetNewsCage()->OnNotify({ RWS_NewsTick, &key }));
    int count = news->GetCount();
    news->Query(nullptr);
    EXPECT_EQ(news->GetCount(), count);
    world.hub->RemoveProviderNews(key.code);
    news->Query(nullptr);
    EXPECT_LT(news->GetCount(), count);
    // The provider's headlines are fetched again, so the count is back at what it was.
    EXPECT_TRUE(world.hub->GetNewsCage()->OnNotify({ RWS_NewsProviderChange, &key }));
    news->Query(nullptr);
    EXPECT_EQ(news->GetCount(), count);

    // A day that nobody has told of comes whole with a headline of it.
    auto& market = TestMarket();
    market.NextDay();
    // Two hours into the next day, so that it has some news.
    market.Advance(2 * 60 * market::Minute);
    CopyFixed(key.date, FormatText("%d", market::DateOf(market.Now())));
    key.seq = 3;
    EXPECT_TRUE(world.hub->GetNewsCage()->OnNotify({ RWS_NewsTick, &key }));
    news->Query(nullptr);
    EXPECT_STREQ(news->GetItem(0)->record.Date, key.date);
    // One notice brought at least four more headlines: the whole day was loaded, not just number
    // 3.
    EXPECT_GT(news->GetCount(), count + 3);
    makeNewsCage = nullptr;
}
