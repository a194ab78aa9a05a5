/*
 * Makes up news that is computed, not stored: the seed, provider, date and item number feed a
 * hash, and the hash picks the instruments and the event. Asking twice for the same day therefore
 * gives the same headlines, as long as the price source lists the same instruments. Items decides
 * which numbers and times exist by now, and Make turns each of them into an item.
 */
#include "demo/broker/NewsSource.h"

#include <algorithm>
#include <cstdio>

namespace broker {

namespace {

// The position in this table decides in which minutes a provider gets its live news. Providers of
// one category have to stay next to each other.
const NewsProvider MadeUpProviders[]
    = { { "模擬即時新聞", "DMFLSH", "示範快訊" }, { "模擬即時新聞", "DMMKT", "示範盤勢" },
          { "模擬公司新聞", "DMCORP", "示範企業" }, { "模擬公司新聞", "DMREV", "示範營收" },
          { "模擬國際新聞", "DMINT", "示範國際" }, { "模擬國際新聞", "DMFX", "示範匯市" } };

constexpr const char* Events[]
    = { "公布月營收，較去年同期成長", "董事會通過股利分派案", "盤中量能放大，股價走高", "盤中賣壓出籠，股價回檔",
          "召開法人說明會，維持全年展望", "取得新訂單，下半年出貨增溫", "擴充產能，資本支出上修", "外資連三日買超" };

constexpr const char* LongTail = "；分析師指出，受惠於市場需求回溫與庫存去化告一段落，相關供應鏈營運可望逐季走高，惟仍"
                                 "須留意匯率波動與國際情勢變化帶來的影響";

std::uint64_t Hash(std::uint64_t seed, const std::string& text, std::uint64_t number)
{
    // Unsigned arithmetic wraps on overflow, so equal input gives equal output. The shifts further
    // down bring high bits into the low ones, on which the callers' % depends.
    std::uint64_t value = seed * 0x9e3779b97f4a7c15 + number;
    for (unsigned char c : text)
        value = (value ^ c) * 0x100000001b3;
    value ^= value >> 29;
    value *= 0xbf58476d1ce4e5b9;
    return value ^ value >> 32;
}

std::string ClockText(int second)
{
    char text[16];
    std::snprintf(text, sizeof text, "%02d%02d%02d", second / 3600, second / 60 % 60, second % 60);
    return text;
}

class MadeUpNews : public NewsSource {
public:
    MadeUpNews(std::uint64_t seed, std::shared_ptr<PriceSource> prices, Time start)
        : m_seed(seed)
        , m_prices(std::move(prices))
        , m_start(start)
    {
    }

    std::vector<NewsProvider> Providers() override
    {
        return { std::begin(MadeUpProviders), std::end(MadeUpProviders) };
    }

    std::vector<NewsItem> Items(const std::string& provider, const std::string& date, Time now) override
    {
        std::vector<NewsItem> items;
        auto known = std::find_if(
            std::begin(MadeUpProviders), std::end(MadeUpProviders), [&](auto& entry) { return entry.id == provider; });
        Time day = Time::FromText(date);
        if (known == std::end(MadeUpProviders) || !day.IsSet() || day > now || now - day > (KeptDays + 1) * DayMs)
            return items;
        // Number 0 is kept for the count, which lies between 5 and 20; the items start at 1.
        int count = 5 + int(Hash(m_seed, provider + date, 0) % 16);
        for (int i = 1; i <= count; ++i) {
            // Spreads them evenly between 07:00 and 19:00: 5 items are 7200 seconds apart, from
            // 09:00 to 17:00.
            int second = 7 * 3600 + i * (12 * 3600 / (count + 1));
            if (day + std::int64_t(second) * 1000 <= now)
                items.push_back(Make(provider, date, second, i));
        }
        int turn = int(known - MadeUpProviders);
        // One item a minute goes round the providers. With a start at 09:00:30 the first comes at
        // 09:01, which is minute 541, and 541 % 6 = 1 gives it to the second provider. Numbers
        // from 1000 on can't meet those above, which end at 20.
        for (int minute = 0; minute < 1440; ++minute) {
            Time time = day + std::int64_t(minute) * 60000;
            if (time > m_start && time <= now && minute % int(std::size(MadeUpProviders)) == turn)
                items.push_back(Make(provider, date, minute * 60, 1000 + minute));
        }
        std::stable_sort(items.begin(), items.end(), [](auto& a, auto& b) { return a.time > b.time; });
        return items;
    }

    std::string Text(const NewsItem& item) override { return item.headline; }

private:
    NewsItem Make(const std::string& provider, const std::string& date, int second, int number)
    {
        std::uint64_t random = Hash(m_seed, provider + date, std::uint64_t(number));
        auto& instruments
            = m_prices->List(provider == "DMINT" || provider == "DMFX" ? Market::HongKong : Market::Stocks);
        NewsItem item { .provider = provider, .date = date, .time = ClockText(second), .number = number };
        // Without instruments the item keeps an empty headline and no symbols.
        if (instruments.empty())
            return item;
        auto& first = instruments[random % instruments.size()];
        auto& other = instruments[random / 7 % instruments.size()];
        item.symbols = { first.id };
        item.headline = "【模擬】" + first.name + Events[random / 64 % std::size(Events)];
        if (random % 5 == 0 && other.code != first.code) {
            item.symbols.push_back(other.id);
            item.headline += "，" + other.name + "同步受惠";
        }
        if (number == 3) // longer than a list can show
            item.headline += LongTail;
        return item;
    }

    std::uint64_t m_seed;
    std::shared_ptr<PriceSource> m_prices;
    Time m_start;
};

}

std::shared_ptr<NewsSource> MakeMadeUpNews(std::uint64_t seed, std::shared_ptr<PriceSource> prices, Time start)
{
    return std::make_shared<MadeUpNews>(seed, std::move(prices), start);
}

}
