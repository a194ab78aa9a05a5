/*
 * Holds the basics the news modules share: the server's clock, expiry stamps, lookups in provider
 * lists and the checks on names. The clock is kept as one offset for the whole process, and every
 * ExpireStamp::Now subtracts it from local time, so expiry follows the server even where the local
 * clock is wrong.
 */
#include "modules/NewsDepot/Records.h"

#include "platform/text/time.h"

#include <algorithm>
#include <atomic>
#include <cctype>

namespace {

// Atomic, because it is read and set without a lock.
std::atomic<time_type> s_clockOffset = 0; // seconds that the local clock is ahead

constexpr std::size_t ProviderLength = sizeof(NewsHeadline::ProviderID) - 1;

}

CQOLog& NewsLog()
{
    static CQOLog log;
    return log;
}

void SetServerClock(int date, int time)
{
    // The digits are taken apart: 20260105 gives 2026, 1 and 5, and 93000 gives 9, 30 and 0.
    CTime server(date / 10000, date / 100 % 100, date % 100, time / 10000, time / 100 % 100, time % 100);
    s_clockOffset = CTime::GetCurrentTime().GetTime() - server.GetTime();
}

void ResetServerClock()
{
    s_clockOffset = 0;
}

ExpireStamp ExpireStamp::Now()
{
    auto now = CTime::GetCurrentTime() - CTimeSpan(s_clockOffset.load());
    std::tm t {};
    now.GetLocalTm(&t);
    return { (t.tm_year + 1900) * 10000 + (t.tm_mon + 1) * 100 + t.tm_mday,
        t.tm_hour * 10000 + t.tm_min * 100 + t.tm_sec };
}

ExpireStamp ExpireStamp::FromText(const CString& text)
{
    auto hyphen = text.Find('-');
    // Without a hyphen the date is 0, so an empty or odd text counts as expired long ago.
    return { hyphen < 0 ? 0 : std::atoi(text.Left(hyphen)), std::atoi(text.Mid(hyphen + 1)) };
}

ExpireStamp ExpireStamp::DaysBefore(int days) const
{
    // Counted from noon, so that an hour gained or lost by summer time can't shift the day:
    // 20260105 less 30 days is 20251206.
    auto day = CTime(date / 10000, date / 100 % 100, date % 100, 12, 0, 0) - CTimeSpan(days, 0, 0, 0);
    return { std::atoi(day.Format("%Y%m%d")), time };
}

bool CNewsProvider::IsDue() const
{
    // Days left over from an interrupted run make a provider due even before it expires.
    return isRequested && (expire.IsExpired() || std::ranges::any_of(days, &CNewsList::isChanged));
}

CNewsList* CNewsProvider::FindDay(int date)
{
    // The pointer leads into the vector and is void once days are added or removed.
    auto day = std::ranges::find(days, date, &CNewsList::date);
    return day == days.end() ? nullptr : &*day;
}

CNewsProvider* CNewsCategory::Find(const CString& id)
{
    auto provider = std::ranges::find(providers, id, &CNewsProvider::id);
    return provider == providers.end() ? nullptr : &*provider;
}

void SetRelated(NewsHeadline& headline, const CString& symbols)
{
    // 1899 / 19 gives 99 symbols at most.
    constexpr std::size_t Most = (RelatedBytes - 1) / RelatedWidth;
    for (auto& symbol : SplitIds(symbols)) {
        if (symbol.Std().size() <= RelatedWidth && headline.RelatedList.size() < Most)
            headline.RelatedList.push_back(symbol.Std());
    }
}

bool IsPlainProvider(const CString& id)
{
    // Unsigned, since isalnum is undefined for negative characters.
    auto isPlain
        = [](unsigned char character) { return std::isalnum(character) || character == '_' || character == '-'; };
    return !id.IsEmpty() && id.Std().size() <= ProviderLength && std::ranges::all_of(id.Std(), isPlain);
}

bool ValidateSymbol(CString& symbol)
{
    // "." and ".." would lead to the folder itself or its parent. A refused symbol stays
    // unchanged.
    if (symbol.IsEmpty() || symbol == "." || symbol == ".." || symbol.FindOneOf("\\/:?\"<>|") >= 0) {
        NewsLog()(LogInformation).Write("Invalid Input Sid");
        return false;
    }
    symbol.Replace('*', '_');
    return true;
}

std::vector<CString> SplitIds(const CString& list)
{
    std::vector<CString> ids;
    for (int start = 0; start >= 0;) {
        if (auto id = list.Tokenize(",", start); !id.IsEmpty())
            ids.push_back(id);
    }
    return ids;
}

CString JoinIds(const std::vector<CString>& ids)
{
    CString list;
    for (auto& id : ids)
        list += (list.IsEmpty() ? "" : ",") + id;
    return list;
}
