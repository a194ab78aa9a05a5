#pragma once

#include "modules/NewsDepot/Records.h"

#include <map>
#include <optional>

// What the pages of the news server say. Null: not the reply that was asked for. Fields that don't fit their places are
// left out.

struct CategoryReply {
    CString expires;
    std::vector<CNewsCategoryInfo> categories;
};
std::optional<CategoryReply> ParseGroups(std::string_view page);

struct DaysReply {
    CString expires;
    std::map<CString, NewsDays> days; // by provider
};
std::optional<DaysReply> ParseProviderDates(std::string_view page);
std::optional<DaysReply> ParseSymbolProviderDates(std::string_view page);
// Of the newest day of all providers; 0 when they have none.
int FindLatestDate(const DaysReply& reply);

// Those of that day.
std::optional<NewsHeadlines> ParseProviderHeadlines(std::string_view page, const CString& provider, int date);
std::optional<std::map<CString, NewsHeadlines>> ParseSymbolHeadlines(std::string_view page, const CString& symbol);
std::optional<CString> ParseContent(std::string_view page);
// False: no time in it.
bool ParseServerTime(std::string_view page, int& date, int& time);
