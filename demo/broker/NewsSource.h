#pragma once

#include "demo/broker/PriceSource.h"

#include <memory>
#include <string>
#include <vector>

namespace broker {

constexpr int KeptDays = 30; // of news

struct NewsProvider {
    std::string category;
    std::string id; // at most six characters
    std::string name;
};

struct NewsItem {
    std::string provider;
    std::string date;
    std::string time; // hhmmss
    int number = 0; // unique per provider and day
    std::string headline;
    std::vector<std::string> symbols; // "2330.TW"
};

// Where the news server takes its headlines from.
class NewsSource {
public:
    virtual ~NewsSource() = default;
    virtual std::vector<NewsProvider> Providers() = 0; // those of one category together
    virtual std::vector<NewsItem> Items(const std::string& provider, const std::string& date, Time now)
        = 0; // newest first
    virtual std::string Text(const NewsItem& item) = 0;
};

// Thirty days of made-up headlines about the listed instruments, and a new one every minute from `start` on.
std::shared_ptr<NewsSource> MakeMadeUpNews(std::uint64_t seed, std::shared_ptr<PriceSource> prices, Time start);

}
