/*
 * Offers the market feed's headlines as a news source of the broker. Lists are built anew for one
 * provider and day, and an item carries provider, date and number, from which its text is fetched
 * later.
 */
#include "demo/broker/FeedPrices.h"

#include <algorithm>
#include <cstdio>

namespace broker {

namespace {

class FeedNews : public NewsSource {
public:
    explicit FeedNews(std::shared_ptr<const market::Feed> feed)
        : m_feed(std::move(feed))
    {
    }

    std::vector<NewsProvider> Providers() override
    {
        std::vector<NewsProvider> providers;
        for (auto& provider : m_feed->NewsProviders())
            providers.push_back({ "模擬新聞", provider.code, provider.name });
        return providers;
    }

    std::vector<NewsItem> Items(const std::string& provider, const std::string& date, Time now) override
    {
        std::vector<NewsItem> items;
        for (auto& headline : m_feed->Headlines(provider, Time::FromText(date).Date(), 1, MostHeadlines, now.Ms())) {
            char time[16];
            // Padded to six digits, so that 93005 becomes "093005".
            std::snprintf(time, sizeof time, "%06d", headline.time);
            items.push_back({ provider, date, time, headline.sequence, headline.title, headline.related });
        }
        // Highest number first; items with equal numbers stay in the feed's order.
        std::stable_sort(items.begin(), items.end(), [](auto& a, auto& b) { return a.number > b.number; });
        return items;
    }

    std::string Text(const NewsItem& item) override
    {
        // Needs the date as Items put it into the item, since the number alone doesn't identify a
        // headline here.
        return m_feed->NewsText(item.provider, Time::FromText(item.date).Date(), item.number);
    }

private:
    static constexpr int MostHeadlines = 65535;
    std::shared_ptr<const market::Feed> m_feed;
};

}

std::shared_ptr<NewsSource> MakeFeedNews(std::shared_ptr<const market::Feed> feed)
{
    return std::make_shared<FeedNews>(std::move(feed));
}

}
