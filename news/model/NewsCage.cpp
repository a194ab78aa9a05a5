/*
 * Keeps the quote service's headlines in one store and follows what the service tells. For each
 * provider a CqoNewsProviderInfo stays registered, holds a handle for each day and loads headlines
 * into the cage's store. OnNotify tries the smallest update first, the headlines named or one day;
 * where that fails it reads the provider anew, and an unknown provider makes it reload the list of
 * providers. A headline's text is fetched through the handle of its day.
 */
#include "news/model/NewsCage.h"

#include "libs/quotes/RwProxy.h"
#include "news/model/NewsCriteria.h"
#include "services/LoginItems.h"
#include "services/QocMgr.h"

#include <cstring>

namespace {

bool IsSameProvider(const RwNewsProvider& left, const RwNewsProvider& right)
{
    return CString(left.code) == right.code && CString(left.name) == right.name;
}

}

// One provider's days, registered with the quote service while this lives.
class CqoNewsProviderInfo {
public:
    CqoNewsProviderInfo(const RwNewsProvider& record, HeadlineStore& store)
        : record(record)
        , m_store(store)
    {
        RwAddNews(record.code);
    }
    // The day handles have to go before the provider is removed from the service; as members they
    // would outlast this body.
    ~CqoNewsProviderInfo()
    {
        RemoveProviderHeadlines(m_store, record.code);
        m_days.clear();
        RwRemoveNews(record.code);
    }

    void Setup();
    // A day has begun, in place of the one that stood there. False: it can't be so.
    bool UpdateDay(const char* date);
    bool LoadHeadlines(const char* date, int first, int count); // false: the day isn't known
    void* FindSymbol(const char* date) const;

    const RwNewsProvider record;

private:
    struct Day {
        RwNewsDate date;
        RwHandle symbol;
    };

    Day* FindDay(const char* date);
    void Load(Day& day, int first, int count);

    HeadlineStore& m_store;
    std::vector<Day> m_days;
};

void CqoNewsProviderInfo::Setup()
{
    m_days.clear();
    RemoveProviderHeadlines(m_store, record.code);
    // m_days keeps the order of this answer, on which UpdateDay relies.
    for (auto& date : RwGetNewsSymbolInfos(record.code)) {
        auto& day = m_days.emplace_back(Day { date, RwGetNewsSymbol(date.code, date.date) });
        Load(day, 1, date.count);
    }
}

// The date is the one that m_days still has, not the new one. Its index is looked up in a fresh
// answer: if the third of three days is named, dates[2] must now bear another date. With a
// different number of days the index would prove nothing, so the caller has to run Setup then.
bool CqoNewsProviderInfo::UpdateDay(const char* date)
{
    auto* day = FindDay(date);
    auto dates = RwGetNewsSymbolInfos(record.code);
    if (!day || dates.size() != m_days.size())
        return false;
    auto& now = dates[day - m_days.data()];
    if (std::strcmp(now.date, day->date.date) == 0)
        return false;
    *day = { now, RwGetNewsSymbol(now.code, now.date) };
    Load(*day, 1, now.count);
    return true;
}

bool CqoNewsProviderInfo::LoadHeadlines(const char* date, int first, int count)
{
    auto* day = FindDay(date);
    if (day)
        Load(*day, first, count);
    return day;
}

void CqoNewsProviderInfo::Load(Day& day, int first, int count)
{
    constexpr int MostHeadlines = 32767; // the numbers have 16 bits
    if (!day.symbol || count <= 0 || count > MostHeadlines)
        return;
    for (auto& headline : RwGetNewsHeadline(day.symbol.get(), first, count, GetApplicationId())) {
        CNewsItem item(std::move(headline));
        item.flag = day.date.flag;
        // A time of 0 means that the date or time couldn't be parsed; such a headline has no
        // proper place in the order.
        if (item.time && item.record.Headline[0])
            StoreHeadline(m_store, std::move(item));
    }
    // The count never shrinks here: with 7 known, first 8 and count 3 give max(7, 10) = 10. The
    // cap comes before the cast, so the sum can't overflow 16 bits.
    day.date.count
        = static_cast<std::int16_t>(std::max<int>(day.date.count, std::min(first + count - 1, MostHeadlines)));
}

CqoNewsProviderInfo::Day* CqoNewsProviderInfo::FindDay(const char* date)
{
    auto found = std::ranges::find_if(m_days, [&](auto& day) { return std::strcmp(day.date.date, date) == 0; });
    return found == m_days.end() ? nullptr : &*found;
}

void* CqoNewsProviderInfo::FindSymbol(const char* date) const
{
    auto* day = const_cast<CqoNewsProviderInfo*>(this)->FindDay(date);
    return day ? day->symbol.get() : nullptr;
}

// ---- What the quote service tells ---------------------------------------------------------------------------------

CNewsCage::CNewsCage() = default;
// Defined here, where CqoNewsProviderInfo is complete, as the unique_ptrs need. The providers are
// destroyed before m_store, which is declared ahead of them, and so can still remove their
// headlines from it.
CNewsCage::~CNewsCage() = default;

// False: the provider has to be read anew.
static bool Update(CqoNewsProviderInfo& provider, int kind, const NewsKey& key)
{
    // A single tick names one headline by its number; a list names the first one and how many to
    // read from there.
    if (kind == RWS_NewsTick || kind == RWS_NewsTickList)
        return provider.LoadHeadlines(key.date, key.seq, kind == RWS_NewsTick ? 1 : key.count);
    return kind == RWS_NewsSunrise && provider.UpdateDay(key.date);
}

int CNewsCage::OnNotify(const DataNotify& notify)
{
    auto kind = notify.GetKind();
    if (kind == RWS_DirectoryChange)
        return ReloadProviders(), 1;
    if (kind == RWS_NewsCategoryChange)
        return LoadCategories(), 1;
    auto* key = notify.AsNews();
    // A text that has come changes nothing in the store but gives 1; other notices without a news
    // key give 0.
    if (!key || kind == RWS_NewsDetail)
        return kind == RWS_NewsDetail;
    auto* provider = FindProvider(key->code);
    if (!provider)
        ReloadProviders();
    else if (!Update(*provider, kind, *key))
        provider->Setup();
    return 1;
}

void CNewsCage::ReloadProviders()
{
    auto records = RwGetNewsProviderInfos();
    if (records.empty())
        return;
    // Those that are gone remove their headlines before a new one of the same code loads its own.
    std::vector<std::unique_ptr<CqoNewsProviderInfo>> providers(records.size());
    for (std::size_t i = 0; i < records.size(); ++i) {
        // Those taken over keep their days and headlines. They leave a null behind, which the next
        // search has to skip.
        auto same = std::ranges::find_if(
            m_providers, [&](auto& provider) { return provider && IsSameProvider(provider->record, records[i]); });
        if (same != m_providers.end())
            providers[i] = std::move(*same);
    }
    m_providers.clear();
    for (std::size_t i = 0; i < records.size(); ++i) {
        if (providers[i])
            continue;
        providers[i] = std::make_unique<CqoNewsProviderInfo>(records[i], m_store);
        providers[i]->Setup();
    }
    m_providers = std::move(providers);
}

void CNewsCage::LoadCategories()
{
    m_categories = RwGetNewsCategoryInfos();
}

// The provider and its days stay registered, so later ticks still load into the store.
void CNewsCage::RemoveProviderHeadlines(const char* provider)
{
    ::RemoveProviderHeadlines(m_store, provider);
}

// ---- What windows ask ---------------------------------------------------------------------------------------------

CqoNewsProviderInfo* CNewsCage::FindProvider(const char* code) const
{
    auto found = std::ranges::find_if(
        m_providers, [&](auto& provider) { return std::strcmp(provider->record.code, code) == 0; });
    return found == m_providers.end() ? nullptr : found->get();
}

// The key is matched by provider, date and number, while the store is ordered by time first, so
// its entries are searched one by one.
NewsItem CNewsCage::FindHeadline(const NewsKey& key) const
{
    // The newest come first, and it is one of them that is asked for.
    auto found = std::ranges::find_if(m_store, [&](auto& entry) { return entry.second->Matches(key); });
    return found == m_store.end() ? nullptr : found->second;
}

// Resets the filters and earlier selections too, so it has to come before the window sets its own.
int CNewsCage::FillCriteria(CNewsCriteria* criteria)
{
    if (!criteria)
        return 0;
    *criteria = {};
    for (auto& category : m_categories)
        criteria->categories.push_back({ category });
    auto entitlements = GetEntitlements(EntitlementKind::News);
    auto isEntitled = [&](const CqoNewsProviderInfo& provider) {
        return std::ranges::any_of(entitlements, [&](auto& entitlement) {
            return entitlement.on && CString(entitlement.id).CompareNoCase(provider.record.code) == 0;
        });
    };
    // A service that knows none of them names no rights.
    bool showsAll = std::ranges::none_of(m_providers, [&](auto& provider) { return isEntitled(*provider); });
    // With providers A and B and a right to B alone, only B is offered; with a right to C alone,
    // both are.
    for (auto& provider : m_providers) {
        if (showsAll || isEntitled(*provider))
            criteria->providers.push_back({ provider->record });
    }
    return 1;
}

std::string CNewsCage::GetDetail(const RwNewsHeadline& headline)
{
    auto* provider = FindProvider(headline.ProviderID);
    auto* symbol = provider ? provider->FindSymbol(headline.Date) : nullptr;
    return symbol ? RwGetNewsDetail(symbol, headline.Seqno, GetApplicationId()) : std::string();
}
