/*
 * Keeps an index of news providers, grouped by category or by symbol, in memory and in an XML
 * file, while headlines and texts go to a DBCache of their own for each provider. InsertDates
 * takes a list of days and marks those to fetch, GetChangedDays hands them out and clears the
 * marks, and InsertHeadlines and InsertContent store what was fetched. Methods look things up
 * under m_lock, release it, and only then use a DBCache; its result goes through Check, which
 * locks again to empty the entry of a lost file. Saving merges in what other programs wrote to the
 * XML file.
 */
#include "modules/NewsDepot/NewsCache.h"

#include "platform/base/clock.h"
#include "platform/file/file.h"
#include "platform/xml/dom.h"

#include <algorithm>
#include <map>
#include <numeric>

namespace {

constexpr const char* ChangedMark = "Changed"; // of a day whose headlines are still to be fetched

std::vector<int> DatesOf(const NewsDays& days)
{
    std::vector<int> dates;
    for (auto& day : days)
        dates.push_back(day.date);
    return dates;
}

}

// The pointer leads into the vector, so it holds only under m_lock and until categories are added
// or removed. Null if there is none.
CNewsCategory* CNewsCache::FindCategory(const CString& name)
{
    auto category = std::ranges::find(m_info.categories, name, &CNewsCategory::name);
    return category == m_info.categories.end() ? nullptr : &*category;
}

// The caller holds m_lock for as long as it uses the pointer. With an empty symbol the first
// category that has the provider wins, so the marks, days and counts of a provider listed in
// several categories gather in that one entry.
CNewsProvider* CNewsCache::Find(const CString& symbol, const CString& provider)
{
    for (auto& category : m_info.categories) {
        if (!symbol.IsEmpty() && category.name != symbol)
            continue;
        if (auto* found = category.Find(provider))
            return found;
    }
    return nullptr;
}

CString CNewsCache::GetFolder()
{
    std::lock_guard guard(m_lock);
    return m_folder;
}

// Must be called without m_lock: GetFolder takes it, and a std::mutex can't be locked twice by one
// thread. Without a symbol the base name is folder + provider; symbol "ABC" and provider "P" give
// "ABC\ABCP" below the folder. The symbol's folder is created even when the caller only wants to
// read.
DBCache CNewsCache::Open(const CString& symbol, const CString& provider)
{
    auto folder = GetFolder();
    if (symbol.IsEmpty())
        return DBCache(folder + provider);
    folder += symbol;
    CreateFolder(folder);
    return DBCache(folder + "\\" + symbol + provider);
}

// A lost file is filled again from the server.
bool CNewsCache::Check(StoreResult result, const CString& symbol, const CString& provider)
{
    if (result != StoreResult::Lost)
        return result == StoreResult::Done;
    std::lock_guard guard(m_lock);
    if (auto* found = Find(symbol, provider)) {
        // With no days left, the next InsertDates can't find its first day here, so it takes the
        // whole list and marks every day to be fetched. A result of Failed changes nothing in the
        // index.
        found->days.clear();
        found->expire = {};
    }
    return false;
}

std::vector<CString> CNewsCache::GetExpiredProviders(const CString& symbol)
{
    std::lock_guard guard(m_lock);
    std::vector<CString> ids;
    for (auto& category : m_info.categories) {
        if (!symbol.IsEmpty() && category.name != symbol)
            continue;
        for (auto& provider : category.providers) {
            // A provider may be in several categories, but is listed once.
            if (provider.IsDue() && std::ranges::find(ids, provider.id) == ids.end())
                ids.push_back(provider.id);
        }
    }
    return ids;
}

void CNewsCache::ClearRequestMark(const CString& symbol, const CString& provider)
{
    std::lock_guard guard(m_lock);
    if (auto* found = Find(symbol, provider))
        found->isRequested = false;
}

void CNewsCache::Update(const CString& symbol)
{
    std::lock_guard guard(m_lock);
    for (auto& category : m_info.categories) {
        for (auto& provider : category.providers) {
            // Entries nobody requested keep their stamp and days. With all days marked, the next
            // InsertDates replaces the whole list instead of only adjusting its first day.
            if (!provider.isRequested || (!symbol.IsEmpty() && category.name != symbol))
                continue;
            provider.expire = {};
            for (auto& day : provider.days)
                day.isChanged = true;
        }
    }
}

// Days are expected newest first. There are three outcomes: an empty list only renews the expiry;
// a known first day only has its count compared; otherwise the whole list is replaced and all its
// days are marked.
bool CNewsCache::InsertDates(
    const CString& expires, const CString& symbol, const CString& provider, const NewsDays& days, int& droppedDate)
{
    droppedDate = 0;
    std::vector<int> gone;
    {
        std::lock_guard guard(m_lock);
        auto* found = Find(symbol, provider);
        if (!found)
            return false;
        found->expire = ExpireStamp::FromText(expires);
        if (days.empty())
            return true;
        // What is fetched again as a whole takes the whole list.
        bool isAllChanged = std::ranges::all_of(found->days, &CNewsList::isChanged);
        // The first day is already known, so no new day has begun and the others stay as they are.
        // If 12 headlines were known and 15 are reported, the day is marked and its count becomes
        // 15; if 12 are reported again, it isn't. The |= keeps a mark that was still waiting.
        if (auto* first = found->FindDay(days.front().date); first && !isAllChanged) {
            first->isChanged |= first->count != days.front().count;
            first->count = days.front().count;
            return true;
        }
        auto old = std::exchange(found->days, days);
        for (auto& day : found->days)
            day.isChanged = true;
        // Days that are no longer listed are collected under the lock, but dropped from the
        // DBCache only after the block has released it, since Open and Check lock by themselves.
        for (auto date : DatesOf(old)) {
            if (!found->FindDay(date))
                gone.push_back(date);
        }
        if (!old.empty() && old.back().date != days.back().date)
            droppedDate = old.back().date;
    }
    if (!gone.empty())
        Check(Open(symbol, provider).DropDays(provider, gone), symbol, provider);
    return true;
}

NewsDays CNewsCache::GetChangedDays(const CString& symbol, const CString& provider)
{
    std::lock_guard guard(m_lock);
    NewsDays changed;
    auto* found = Find(symbol, provider);
    // An unknown provider makes the loop run over the still empty result, so nothing is handed
    // out.
    for (auto& day : found ? found->days : changed) {
        // The mark is cleared on handing out, not on success. If the headlines of a day can't be
        // fetched, SetChanged has to put the mark back, or the day isn't handed out again until
        // something else marks it.
        if (std::exchange(day.isChanged, false))
            changed.push_back(day);
    }
    return changed;
}

void CNewsCache::SetChanged(const CString& symbol, const CString& provider, int date)
{
    std::lock_guard guard(m_lock);
    auto* found = Find(symbol, provider);
    if (auto* day = found ? found->FindDay(date) : nullptr)
        day->isChanged = true;
}

bool CNewsCache::InsertHeadlines(const CString& symbol, const CString& provider, const NewsHeadlines& headlines)
{
    std::map<int, NewsHeadlines> days;
    // ReplaceDay replaces a day as a whole, so the headlines are first grouped by date; those of
    // one day must all come in the same call, or the later call would remove the earlier ones.
    for (auto& headline : headlines)
        days[std::atoi(headline->Date)].push_back(headline);
    {
        std::lock_guard guard(m_lock);
        m_isChanged = true;
        // From here on IsContentOld is true for the texts of these days, as they may have changed
        // along with the headlines.
        for (auto& day : days)
            m_newTexts.erase({ symbol, provider, day.first });
    }
    auto store = Open(symbol, provider);
    // Stops at the first day that can't be stored; later days are then not written. No headlines
    // at all count as success.
    return std::ranges::all_of(
        days, [&](auto& day) { return Check(store.ReplaceDay(provider, day.first, day.second), symbol, provider); });
}

bool CNewsCache::InsertContent(
    const CString& symbol, const CString& provider, int date, int number, const CString& text)
{
    {
        std::lock_guard guard(m_lock);
        m_newTexts[{ symbol, provider, date }].insert(number);
    }
    return Check(Open(symbol, provider).InsertContent(provider, date, number, text), symbol, provider);
}

bool CNewsCache::IsContentOld(const CString& symbol, const CString& provider, int date, int number)
{
    std::lock_guard guard(m_lock);
    auto texts = m_newTexts.find({ symbol, provider, date });
    return texts == m_newTexts.end() || !texts->second.contains(number);
}

int CNewsCache::GetHeadLineCount(const CString& provider, int date)
{
    std::lock_guard guard(m_lock);
    auto* found = Find({}, provider);
    if (!found)
        return 0;
    // Adds up the counts in the index without reading a DBCache. Days with 3, 5 and 2 headlines
    // give 10 for date 0; a date that isn't listed gives 0.
    return std::accumulate(found->days.begin(), found->days.end(), 0,
        [&](int sum, const CNewsList& day) { return date <= 0 || day.date == date ? sum + day.count : sum; });
}

bool CNewsCache::Select(const CString& symbol, const CString& provider, const std::vector<int>& dates,
    const HeadlineFilter& filter, NewsHeadlines& headlines)
{
    return Check(Open(symbol, provider).SelectHeadlines(provider, dates, filter, headlines), symbol, provider);
}

bool CNewsCache::GetHeadLines(
    const CString& symbol, const CString& provider, int date, const HeadlineFilter& filter, NewsHeadlines& headlines)
{
    std::vector<int> dates { date };
    {
        std::lock_guard guard(m_lock);
        auto* found = Find(symbol, provider);
        if (!found)
            return false;
        // A single date is passed on without a look at the index; a day that isn't stored simply
        // yields no headlines.
        if (date <= 0)
            dates = DatesOf(found->days);
    }
    return Select(symbol, provider, dates, filter, headlines);
}

bool CNewsCache::GetHeadLine_Dates(
    const CString& symbol, const CString& provider, int lastDate, int dayCount, NewsHeadlines& headlines)
{
    std::vector<int> dates;
    {
        std::lock_guard guard(m_lock);
        auto* found = Find(symbol, provider);
        if (!found)
            return false;
        // Relies on the list being newest first, as it takes the first matches. With days 5, 4 and
        // 3, a lastDate of 4 and a dayCount of 1 select day 4. A dayCount of 0 or less selects
        // none.
        for (auto& day : found->days) {
            if (day.date <= lastDate && std::ssize(dates) < dayCount)
                dates.push_back(day.date);
        }
    }
    return Select(symbol, provider, dates, {}, headlines);
}

bool CNewsCache::GetNewsContent(const CString& symbol, const CString& provider, int date, int number, CString& text)
{
    {
        std::lock_guard guard(m_lock);
        // Returns before Open, which would create a folder for a symbol that isn't known.
        if (!Find(symbol, provider))
            return false;
    }
    bool isMissing = false;
    return Check(Open(symbol, provider).SelectContent(provider, date, number, text, isMissing), symbol, provider)
        && !isMissing;
}

// ---- The index file -----------------------------------------------------------------------------------------------

std::optional<CNewsCache::Info> CNewsCache::ReadInfoFile(const CString& path) const
{
    if (!PathFileExists(path))
        return {};
    XmlDocument document;
    if (!document.LoadFile(path) || document.GetRoot().GetName() != "Result") {
        PutFileAside(path, document.GetError());
        return {};
    }
    Info info { ExpireStamp::FromText(document.GetRoot().GetAttribute("Expire")), {} };
    for (auto& element : document.GetRoot().GetChildren(m_format.element)) {
        auto name = element.GetAttribute(m_format.name);
        if (m_format.forgets && !ValidateSymbol(name)) // it names a folder, which is deleted one day
            continue;
        auto& category = info.categories.emplace_back(name);
        for (auto& item : element.GetChildren("Provider")) {
            CNewsProvider provider { item.GetAttribute("ID"), item.GetAttribute("Name"),
                ExpireStamp::FromText(item.GetAttribute("Expire")) };
            // The ID becomes part of a file name, so only plain ones are accepted. Of providers or
            // days that occur twice, the first counts.
            if (!IsPlainProvider(provider.id) || category.Find(provider.id))
                continue;
            for (auto& day : item.GetChildren("Day")) {
                if (auto date = day.GetAttributeInt("Date"); !provider.FindDay(date))
                    provider.days.push_back(
                        { date, day.GetAttributeInt("Count"), day.GetAttributeInt(ChangedMark) != 0 });
            }
            category.providers.push_back(std::move(provider));
        }
    }
    return info;
}

// Replaces the whole index, request marks included, so it belongs before SetRequestMark and
// AddSymbolProvider. Without a usable file the index stays as it is.
void CNewsCache::LoadInfoFile()
{
    auto info = ReadInfoFile(GetFolder() + m_format.file);
    std::lock_guard guard(m_lock);
    if (info)
        m_info = std::move(*info);
}

// Another program may have newer days of what this one doesn't keep fresh.
void CNewsCache::TakeOver(const Info& others)
{
    for (auto& category : others.categories) {
        auto* own = FindCategory(category.name);
        if (!own && m_format.keepsOthers)
            m_info.categories.push_back(category);
        for (auto& provider : category.providers) {
            // Searched anew for each provider, because the push_back below may move the entries. A
            // requested provider is never overwritten, as this program keeps it fresh itself; any
            // other is replaced as a whole, days included, if the file has the later stamp.
            auto* known = own ? own->Find(provider.id) : nullptr;
            if (known && !known->isRequested && known->expire < provider.expire)
                *known = provider;
            else if (own && !known && m_format.keepsOthers)
                own->providers.push_back(provider);
        }
    }
}

// Entries that were last fetched more than a week ago, and aren't kept fresh.
std::vector<CString> CNewsCache::TakeForgotten()
{
    constexpr int KeptDays = 7;
    auto oldest = ExpireStamp::Now().DaysBefore(KeptDays);
    // Age is counted from the expiry stamp: a symbol whose providers all expired 8 days ago goes,
    // but one provider that is requested or expired 6 days ago keeps it. A symbol without
    // providers goes too.
    auto isForgotten = [&](const CNewsCategory& category) {
        return std::ranges::all_of(
            category.providers, [&](auto& provider) { return !provider.isRequested && provider.expire < oldest; });
    };
    std::vector<CString> names;
    for (auto& category : m_info.categories) {
        if (m_format.forgets && isForgotten(category))
            names.push_back(category.name);
    }
    std::erase_if(m_info.categories, [&](auto& category) { return std::ranges::count(names, category.name) > 0; });
    return names;
}

void CNewsCache::SaveInfoFileInTurn()
{
    constexpr std::int64_t PauseUs = 180'000'000;
    {
        std::lock_guard guard(m_lock);
        // 180 seconds must have passed since the last save; a m_savedAt of 0 means there was none,
        // so the first change is saved at once. Only InsertHeadlines sets m_isChanged, so other
        // changes wait for it or for a direct SaveInfoFile.
        if (!m_isChanged || (m_savedAt && GetSteadyTime() - m_savedAt < PauseUs))
            return;
    }
    SaveInfoFile();
}

void CNewsCache::SaveInfoFile()
{
    auto path = GetFolder() + m_format.file;
    // Held from reading to writing. Otherwise another program could save in between, and its
    // entries would be overwritten without having been merged.
    FileLock fileLock(path);
    auto others = ReadInfoFile(path);
    std::vector<CString> forgotten;
    XmlDocument document;
    auto root = document.CreateRoot("Result");
    {
        std::lock_guard guard(m_lock);
        if (others)
            TakeOver(*others);
        // Comes after TakeOver, so that a symbol another program has fetched lately gets its newer
        // stamp first and isn't dropped.
        forgotten = TakeForgotten();
        // Reset while the lock is still held: a change that arrives during the writing below sets
        // it again and is saved next time.
        m_isChanged = false;
        m_savedAt = GetSteadyTime();
        root.SetAttribute("Expire", m_info.expire.ToText());
        for (auto& category : m_info.categories) {
            auto element = root.AddChild(m_format.element);
            element.SetAttribute(m_format.name, category.name);
            for (auto& provider : category.providers) {
                auto item = element.AddChild("Provider");
                item.SetAttribute("ID", provider.id);
                item.SetAttribute("Name", provider.name);
                item.SetAttribute("Expire", provider.expire.ToText());
                for (auto& day : provider.days) {
                    auto entry = item.AddChild("Day");
                    entry.SetAttribute("Date", day.date);
                    entry.SetAttribute("Count", day.count);
                    // Saved so that a day still waiting for its headlines is fetched after a
                    // restart.
                    if (day.isChanged)
                        entry.SetAttribute(ChangedMark, 1);
                }
            }
        }
    }
    // On failure the folders are kept, since the index on disk still lists their symbols.
    if (!document.SaveFile(path, "big5", true))
        return NewsLog()(LogError).Write("RwRSSNews: can't write %s", path);
    for (auto& name : forgotten)
        DeleteFolder(GetFolder() + name);
}

// ---- Categories and symbols -----------------------------------------------------------------------------------------

bool CCategoryNewsDBCache::IsExpired()
{
    std::lock_guard guard(m_lock);
    return m_info.expire.IsExpired();
}

// The new list is built aside, because `old` and `known` point into the current one until it is
// replaced at the end. A provider with the same ID and name in the same category keeps its days,
// expiry and request mark; a renamed one starts anew.
void CCategoryNewsDBCache::SetCategories(const CategoryReply& reply)
{
    std::lock_guard guard(m_lock);
    std::vector<CNewsCategory> categories;
    for (auto& listed : reply.categories) {
        auto& category = categories.emplace_back(listed.name);
        auto* old = FindCategory(listed.name);
        for (auto& [id, name] : listed.providers) {
            if (category.Find(id))
                continue;
            auto* known = old ? old->Find(id) : nullptr;
            category.providers.push_back(known && known->name == name ? *known : CNewsProvider { id, name });
        }
    }
    m_info = { ExpireStamp::FromText(reply.expires), std::move(categories) };
}

int CCategoryNewsDBCache::GetCategoryCount()
{
    std::lock_guard guard(m_lock);
    return static_cast<int>(m_info.categories.size());
}

CNewsCategoryInfo CCategoryNewsDBCache::GetCategory(int index)
{
    std::lock_guard guard(m_lock);
    // The list may have shrunk since the caller asked for the count, so an index out of range
    // gives an empty result.
    if (index < 0 || index >= std::ssize(m_info.categories))
        return {};
    auto& category = m_info.categories[index];
    CNewsCategoryInfo info { category.name, {} };
    for (auto& provider : category.providers)
        info.providers.emplace_back(provider.id, provider.name);
    return info;
}

void CCategoryNewsDBCache::SetRequestMark(const CString& provider)
{
    std::lock_guard guard(m_lock);
    if (auto* found = Find({}, provider))
        found->isRequested = true;
}

void CSymbolNewsDBCache::AddSymbolProvider(const CString& symbol, const CString& provider)
{
    if (!IsPlainProvider(provider))
        return;
    std::lock_guard guard(m_lock);
    if (!FindCategory(symbol))
        m_info.categories.push_back({ symbol, {} });
    // Looked up again, since adding an entry may have moved the others. Calling this repeatedly
    // for the same pair adds nothing and only sets the mark.
    auto* category = FindCategory(symbol);
    if (!category->Find(provider))
        category->providers.push_back({ provider, {} });
    category->Find(provider)->isRequested = true;
}

// Changes only the time to ask again; days and their marks stay, unlike with InsertDates, which
// may replace them.
void CSymbolNewsDBCache::SetProviderExpire(const CString& expires, const CString& symbol, const CString& provider)
{
    std::lock_guard guard(m_lock);
    if (auto* found = Find(symbol, provider))
        found->expire = ExpireStamp::FromText(expires);
}

std::vector<CString> CSymbolNewsDBCache::GetSymbols()
{
    std::lock_guard guard(m_lock);
    std::vector<CString> symbols;
    for (auto& category : m_info.categories)
        symbols.push_back(category.name);
    return symbols;
}
