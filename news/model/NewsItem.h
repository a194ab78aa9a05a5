#pragma once

#include "libs/market/rwtypes.h"
#include "platform/afx.h"

#include <map>

// Seconds since 1970 of a local "yyyymmdd" and "hhmmss"; without a time midnight, 0 for what is no date.
long long ParseNewsTime(const CString& date, const CString& time);

// One headline, of the quote service or the news manager. It never changes: a corrected one replaces it.
class CNewsItem {
public:
    explicit CNewsItem(RwNewsHeadline headline, bool isFromManager = false);

    CString GetTitle() const { return CString(record.Headline).Trim(); }
    bool Matches(const NewsKey& key) const;

    RwNewsHeadline record; // without its list
    long long time = 0;
    std::vector<CString> symbols; // that it is about
    std::vector<CString> categories;
    int flag = 0; // of its provider's day
    bool isFromManager = false;
    bool isShaded = true; // rows alternate, and keep their shade when others come above them
};
using NewsItem = std::shared_ptr<const CNewsItem>;

// Whether they say the same: a corrected headline doesn't.
bool IsSameNews(const RwNewsHeadline& left, const RwNewsHeadline& right);

// The newest first; of one moment the greater provider, then the greater number.
struct NewsPlace {
    explicit NewsPlace(const CNewsItem& item);
    bool operator<(const NewsPlace& other) const;

    long long time;
    CString provider;
    int number;
};
using HeadlineStore = std::map<NewsPlace, NewsItem>;

// True: it was not there, or had another title. One that was there keeps its shade.
bool StoreHeadline(HeadlineStore& store, CNewsItem item);
void RemoveProviderHeadlines(HeadlineStore& store, const CString& provider);
