/*
 * Turns the feed's news into fixed-width records for the callers. News is read through untyped
 * handles of two kinds: one for a provider's day, which asks the feed anew on each read, and one
 * for a symbol, which keeps the headlines it was created with. Each handle carries its own release
 * function, and a handle must go only to the functions of its kind, because they cast it without a
 * check.
 */
#include "libs/quotes/RwFeed.h"
#include "libs/quotes/RwProxy.h"
#include "platform/text/mbcs.h"

#include <algorithm>

using namespace rw;

namespace {

// Holds just the key of a day; RwGetNewsHeadline and RwGetNewsDetail look up the content with it.
struct NewsDay {
    std::string provider;
    int date;
};

// A snapshot: later headlines appear only in a new handle.
struct StockNews {
    std::vector<market::Headline> headlines;
};

}

std::vector<RwNewsProvider> RwGetNewsProviderInfos()
{
    std::vector<RwNewsProvider> records;
    for (auto& provider : Feed().NewsProviders()) {
        auto& record = records.emplace_back();
        CopyFixed(record.code, provider.code);
        CopyFixed(record.name, provider.name);
    }
    return records;
}

std::vector<RwNewsCategory> RwGetNewsCategoryInfos()
{
    std::vector<RwNewsCategory> records;
    for (auto& category : Feed().NewsCategories()) {
        auto& record = records.emplace_back();
        CopyFixed(record.parent, category.parent);
        CopyFixed(record.code, category.code);
        CopyFixed(record.name, category.name);
    }
    return records;
}

int RwAddNews(const char*)
{
    return 1;
}
int RwRemoveNews(const char*)
{
    return 1;
}

std::vector<RwNewsDate> RwGetNewsSymbolInfos(const char* provider)
{
    std::vector<RwNewsDate> records;
    for (auto& date : Feed().NewsDates(provider ? provider : "", Feed().Now())) {
        auto& record = records.emplace_back();
        record = {};
        CopyFixed(record.code, provider);
        // Padding keeps the width fixed. It matters most for times, where 93005 becomes "093005".
        CopyFixed(record.date, FormatText("%08d", date.date));
        record.count = static_cast<std::int16_t>(date.count);
    }
    return records;
}

// Without a provider or a date the handle is null, which the reading functions answer with an
// empty result.
RwHandle RwGetNewsSymbol(const char* provider, const char* date)
{
    return { provider && date ? new NewsDay { provider, std::atoi(date) } : nullptr, RwReleaseNewsSymbol };
}

void RwReleaseNewsSymbol(void* news)
{
    delete static_cast<NewsDay*>(news);
}

std::vector<RwNewsHeadline> RwGetNewsHeadline(void* news, int first, int count, const char*)
{
    std::vector<RwNewsHeadline> records;
    if (!news || count <= 0)
        return records;
    auto* day = static_cast<NewsDay*>(news);
    for (auto& headline : Feed().Headlines(day->provider, day->date, first, count, Feed().Now())) {
        auto& record = records.emplace_back();
        CopyFixed(record.ProviderID, headline.provider);
        CopyFixed(record.Date, FormatText("%08d", headline.date));
        CopyFixed(record.Time, FormatText("%06d", headline.time));
        CopyFixed(record.Headline, headline.title);
        record.Seqno = static_cast<std::int16_t>(headline.sequence);
        record.RelatedList = std::move(headline.related);
    }
    return records;
}

std::string RwGetNewsDetail(void* news, int sequence, const char*)
{
    auto* day = static_cast<NewsDay*>(news);
    return day ? Feed().NewsText(day->provider, day->date, sequence) : std::string();
}

// A null or empty provider stands for all of them. An unknown code posts nothing, yet the call
// returns 1.
int RwUpdateNews(const char* provider)
{
    for (auto& known : Feed().NewsProviders()) {
        if (!provider || !*provider || known.code == provider)
            DataService::Get().Queue().Post(
                { .kind = market::NoticeNewsProviders, .moment = Feed().Now(), .text = known.code });
    }
    return 1;
}

RwHandle RwGetStockNewsSymbol(const char* id, int lastDate, int days)
{
    auto number = Feed().Symbols()->Find(id ? id : "");
    // An unknown symbol gives a null handle; a known one without headlines gives a valid handle
    // with an empty list.
    auto* news = number == market::NoSymbol
        ? nullptr
        : new StockNews { Feed().SymbolHeadlines(number, lastDate, days, Feed().Now()) };
    return { news, RwReleaseStockNewsSymbol };
}

std::vector<RwStockNews> RwGetStockNewsHeadline(void* news, const char*)
{
    std::vector<RwStockNews> records;
    if (!news)
        return records;
    for (auto& headline : static_cast<StockNews*>(news)->headlines) {
        auto& record = records.emplace_back();
        record = {};
        // Headlines may have no related symbol; the field then keeps the zeros set above.
        if (!headline.related.empty())
            CopyFixed(record.symbol, headline.related.front());
        CopyFixed(record.provider, headline.provider);
        CopyFixed(record.date, FormatText("%08d", headline.date));
        CopyFixed(record.time, FormatText("%06d", headline.time));
        record.seq = static_cast<std::int16_t>(headline.sequence);
        CopyFixed(record.title, headline.title);
    }
    return records;
}

// The handle isn't used: the text is found by provider, date and sequence, so it can still be read
// after the headlines are cleared. A null date counts as 0.
std::string RwGetStockNewsDetail(void*, const char* provider, const char* date, int sequence, const char*)
{
    return Feed().NewsText(provider ? provider : "", std::atoi(date ? date : ""), sequence);
}

// Empties the list but keeps the handle, which must still be released.
void RwClearStockNewsHeadline(void* news)
{
    if (news)
        static_cast<StockNews*>(news)->headlines.clear();
}

void RwReleaseStockNewsSymbol(void* news)
{
    delete static_cast<StockNews*>(news);
}
