/*
 * Turns a raw headline into an item with a parsed time, symbols and categories, and orders such
 * items for the store. NewsPlace is the key there: newest first, then by provider and number. A
 * headline that comes again with the same place therefore replaces the old item instead of
 * standing beside it.
 */
#include "news/model/NewsItem.h"

#include "platform/text/time.h"

#include <cstring>
#include <tuple>

long long ParseNewsTime(const CString& date, const CString& time)
{
    constexpr int DateLength = 8, TimeLength = 6, FirstYear = 1900;
    if (date.GetLength() != DateLength)
        return 0;
    // A time that isn't six characters long counts as midnight. Date 20240315 splits into 2024, 3
    // and 15; time 093005 becomes 93005 and splits into 9, 30 and 5.
    int day = std::atoi(date), second = time.GetLength() == TimeLength ? std::atoi(time) : 0;
    int year = day / 10000, month = day / 100 % 100;
    day %= 100;
    if (year < FirstYear || month < 1 || month > 12 || day < 1 || day > 31 || second < 0 || second / 10000 > 23
        || second / 100 % 100 > 59 || second % 100 > 59)
        return 0;
    return CTime(year, month, day, second / 10000, second / 100 % 100, second % 100).GetTime();
}

CNewsItem::CNewsItem(RwNewsHeadline headline, bool isFromManager)
    : record(std::move(headline))
    , time(ParseNewsTime(record.Date, record.Time))
    , isFromManager(isFromManager)
{
    for (auto& related : std::exchange(record.RelatedList, {})) {
        auto code = CString(related).Trim();
        // A code with a dot is taken for a symbol, one without for a category.
        auto& codes = code.Find('.') >= 0 ? symbols : categories;
        if (!code.IsEmpty() && std::ranges::find(codes, code) == codes.end())
            codes.push_back(code);
    }
}

bool CNewsItem::Matches(const NewsKey& key) const
{
    return record.Seqno == key.seq && CString(record.ProviderID) == key.code && CString(record.Date) == key.date;
}

bool IsSameNews(const RwNewsHeadline& left, const RwNewsHeadline& right)
{
    auto identify = [](auto& headline) {
        return std::tuple<std::string_view, std::string_view, std::string_view, std::string_view>(
            headline.ProviderID, headline.Date, headline.Time, headline.Headline);
    };
    return identify(left) == identify(right);
}

NewsPlace::NewsPlace(const CNewsItem& item)
    : time(item.time)
    , provider(item.record.ProviderID)
    , number(item.record.Seqno)
{
}

bool NewsPlace::operator<(const NewsPlace& other) const
{
    // Turned round to >, so that a later time comes first; at the same time and provider, number
    // 12 comes before 11.
    return std::tie(time, provider, number) > std::tie(other.time, other.provider, other.number);
}

bool StoreHeadline(HeadlineStore& store, CNewsItem item)
{
    NewsPlace place(item);
    auto found = store.find(place);
    bool isKnown = found != store.end();
    // A replaced headline keeps its shade; a new one gets the opposite of the last entry's, which
    // is the oldest.
    if (isKnown)
        item.isShaded = found->second->isShaded;
    else if (!store.empty())
        item.isShaded = !store.rbegin()->second->isShaded;
    // Has to be compared before the old item is replaced and the new one moved away.
    bool saysSame = isKnown && IsSameNews(found->second->record, item.record);
    store.insert_or_assign(place, std::make_shared<const CNewsItem>(std::move(item)));
    return !saysSame;
}

void RemoveProviderHeadlines(HeadlineStore& store, const CString& provider)
{
    std::erase_if(store, [&](auto& entry) { return entry.first.provider == provider; });
}
