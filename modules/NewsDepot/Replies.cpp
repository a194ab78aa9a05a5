/*
 * Turns the XML pages of the news server into categories, lists of days, headlines, article texts
 * and the server's time. Each parser loads the page through LoadReply, which insists on the root
 * element, selects its nodes and reads their attributes within fixed limits. A page without the
 * expected nodes gives null or false, so callers can keep what they have, while a single bad item
 * is left out and the rest is used.
 */
#include "modules/NewsDepot/Replies.h"

#include "platform/text/mbcs.h"
#include "platform/xml/dom.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace {

constexpr int MaximumHeadline = 120; // in Big5
constexpr int MaximumDays = 400;
constexpr int FirstDate = 1990'01'01;
constexpr int LastDate = 2999'12'31;
constexpr int LastTime = 23'59'59;

// Null for anything but a number within the limits.
std::optional<int> ReadNumber(const CString& text, int first, int last)
{
    int number = 0;
    auto* end = text.GetString() + text.GetLength();
    // from_chars takes neither leading blanks nor a plus sign, and reports overflow. Together with
    // the check of the end, "12a" and an empty text give null, while "000901" gives 901.
    auto result = std::from_chars(text.GetString(), end, number);
    if (result.ec != std::errc() || result.ptr != end || number < first || number > last)
        return {};
    return number;
}

std::optional<int> ReadDate(const XmlNode& node)
{
    return ReadNumber(node.GetAttribute("Date"), FirstDate, LastDate);
}

// Null without the root element.
XmlNode LoadReply(XmlDocument& document, std::string_view page)
{
    // The caller owns the document, because it goes on to select nodes from it after this check.
    if (!document.LoadBytes(page))
        return {};
    auto root = document.GetRoot();
    return root.GetName() == "Result" ? root : XmlNode();
}

NewsDays ReadDays(const XmlNode& data)
{
    NewsDays days;
    for (auto& item : data.GetChildren("Item")) {
        auto date = ReadDate(item);
        auto count = ReadNumber(item.GetAttribute("Count"), 0, std::numeric_limits<int>::max());
        // The first entry of a date wins, and whatever comes after 400 days is ignored. The order
        // of the page is kept, which FindLatestDate relies on.
        if (date && count && std::ranges::find(days, *date, &CNewsList::date) == days.end()
            && std::ssize(days) < MaximumDays)
            days.push_back({ *date, *count });
    }
    return days;
}

std::optional<DaysReply> ParseDates(std::string_view page, const char* path)
{
    XmlDocument document;
    auto root = LoadReply(document, page);
    auto lists = root ? document.SelectNodes(path) : std::vector<XmlNode>();
    // No list at all means a wrong reply. A list without items is a valid one and gives its
    // provider an empty entry.
    if (lists.empty())
        return {};
    DaysReply reply { root.GetAttribute("Expires"), {} };
    for (auto& data : lists)
        reply.days[data.GetAttribute("Provider")] = ReadDays(data);
    return reply;
}

// One for each of the item's texts.
void ReadHeadlines(const XmlNode& item, const CString& provider, const CString& related, NewsHeadlines& headlines)
{
    auto date = ReadDate(item);
    auto time = ReadNumber(item.GetAttribute("Time"), 0, LastTime);
    // The upper limit is 32767, since Seqno has 16 bits and a larger number would change its value
    // in the cast below.
    auto number = ReadNumber(item.GetAttribute("SeqNo"), 0, std::numeric_limits<std::int16_t>::max());
    // One bad field drops the item with all its texts.
    if (!date || !time || !number || !IsPlainProvider(provider))
        return;
    for (auto& element : item.GetChildren("Headline")) {
        auto text = element.GetText();
        auto headline = std::make_shared<NewsHeadline>();
        CopyFixed(headline->ProviderID, provider);
        CopyFixed(headline->Date, FormatText("%08d", *date));
        // Padded to the fixed width: 901 becomes "000901".
        CopyFixed(headline->Time, FormatText("%06d", *time));
        headline->Seqno = static_cast<std::int16_t>(*number);
        SetRelated(*headline, related);
        // A text that is too long is logged and shortened, not refused.
        if (MbLen(text) > MaximumHeadline)
            NewsLog()(LogInformation)
                .Write("[ParseXMLError] HeadlineOverLength %s, %s, %s, %d", headline->ProviderID, headline->Date,
                    headline->Time, *number);
        CopyFixed(headline->Headline, MbLeft(text, MaximumHeadline));
        headlines.push_back(std::move(headline));
    }
}

}

std::optional<CategoryReply> ParseGroups(std::string_view page)
{
    XmlDocument document;
    auto root = LoadReply(document, page);
    auto groups = root ? document.SelectNodes("Result/Data/Group") : std::vector<XmlNode>();
    if (groups.empty())
        return {};
    CategoryReply reply { root.GetAttribute("Expires"), {} };
    for (auto& group : groups) {
        auto name = group.GetAttribute("V1");
        // Groups with the same name are merged into one category, which keeps the place of the
        // first.
        auto category = std::ranges::find(reply.categories, name, &CNewsCategoryInfo::name);
        // insert may move the elements, so the iterator it returns replaces the old one.
        if (category == reply.categories.end())
            category = reply.categories.insert(category, { name, {} });
        for (auto& item : group.GetChildren("Item")) {
            // A provider whose name can't serve as a file name is skipped; its category stays,
            // even if empty.
            if (IsPlainProvider(item.GetAttribute("V1")))
                category->providers.emplace_back(item.GetAttribute("V1"), item.GetAttribute("V2"));
        }
    }
    return reply;
}

std::optional<DaysReply> ParseProviderDates(std::string_view page)
{
    return ParseDates(page, "Result/Data");
}
std::optional<DaysReply> ParseSymbolProviderDates(std::string_view page)
{
    return ParseDates(page, "Result/Symbol/Data");
}

int FindLatestDate(const DaysReply& reply)
{
    int latest = 0;
    for (auto& [provider, days] : reply.days)
        latest = std::max(latest, days.empty() ? 0 : days.front().date);
    return latest;
}

std::optional<NewsHeadlines> ParseProviderHeadlines(std::string_view page, const CString& provider, int date)
{
    XmlDocument document;
    if (!LoadReply(document, page))
        return {};
    NewsHeadlines headlines;
    for (auto& item : document.SelectNodes("Result/Data/News")) {
        // An item without a valid date reads as null, which equals no date, so it is skipped like
        // those of other days.
        if (ReadDate(item) == date)
            ReadHeadlines(item, provider, item.GetAttribute("Related"), headlines);
    }
    // A page with nothing for this day counts as no reply, so it can't pass for a day without
    // headlines.
    return headlines.empty() ? std::nullopt : std::optional(std::move(headlines));
}

std::optional<std::map<CString, NewsHeadlines>> ParseSymbolHeadlines(std::string_view page, const CString& symbol)
{
    XmlDocument document;
    auto items = LoadReply(document, page) ? document.SelectNodes("Result/Data/News") : std::vector<XmlNode>();
    if (items.empty())
        return {};
    std::map<CString, NewsHeadlines> headlines;
    for (auto& item : items) {
        // The related list holds just the symbol that was asked for. A provider gets its entry
        // here even if its items turn out unusable, so a list in the map can be empty.
        if (auto provider = item.GetAttribute("Provider"); IsPlainProvider(provider))
            ReadHeadlines(item, provider, symbol, headlines[provider]);
    }
    return headlines;
}

std::optional<CString> ParseContent(std::string_view page)
{
    XmlDocument document;
    auto items = LoadReply(document, page) ? document.SelectNodes("Result/News") : std::vector<XmlNode>();
    if (items.empty())
        return {};
    CString text;
    for (auto& item : items) {
        for (auto& detail : item.GetChildren("Detail"))
            text = detail.GetText();
    }
    return text;
}

bool ParseServerTime(std::string_view page, int& date, int& time)
{
    constexpr int Length = 15; // "20260105 093000"
    XmlDocument document;
    auto text = LoadReply(document, page) ? document.SelectNode("/Result/Time").GetText() : CString();
    // Characters 0 to 7 are the date and those from 9 on the time. The outputs are written only
    // after all checks have passed.
    auto day = ReadNumber(text.Left(8), FirstDate, LastDate);
    auto clock = ReadNumber(text.Mid(9), 0, LastTime);
    if (text.GetLength() != Length || !day || !clock)
        return false;
    date = *day;
    time = *clock;
    return true;
}
