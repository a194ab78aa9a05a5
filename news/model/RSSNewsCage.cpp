/*
 * Keeps the headlines that the news manager has for one subscription and tells the owning window
 * of changes by posted messages. Notices of changed news pull the headlines from the manager and
 * pass through Merge, which drops what was withdrawn, stores the rest and posts only if something
 * differs. Notices of texts post heap-allocated keys that the window hands to AnnounceNewsText.
 * The lock covers subscription and store, and is released before the manager is called or a
 * message is posted.
 */
#include "news/model/RSSNewsCage.h"

#include "libs/program/Script.h"
#include "platform/text/mbcs.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "util/Services.h"

#include <set>

constexpr UINT TitleFormat = 64857;
constexpr int LongestTitle = 240; // bytes

CRssNewsMgr* GetRssNewsMgr()
{
    auto* services = Services().GetQocMgr();
    return services ? services->GetRssNewsMgr() : nullptr;
}

void AnnounceNewsText(WPARAM symbolKey, LPARAM key)
{
    // Takes back what PostText released. Both keys are deleted on return, also when there is no
    // hub, so a receiver must copy what it wants to keep.
    std::unique_ptr<StockNewsKey> ofSymbol(reinterpret_cast<StockNewsKey*>(symbolKey));
    std::unique_ptr<NewsKey> ofNews(reinterpret_cast<NewsKey*>(key));
    auto* hub = GetSymbolHub();
    if (hub && ofNews)
        hub->SendNotifyWndMsg(WM_RW_NOTIFY, RWS_NewsDetail, key);
    if (hub && ofSymbol)
        hub->SendNotifyWndMsg(WM_RW_NOTIFY, RWS_SymbolNewsDetail, static_cast<LPARAM>(symbolKey));
}

void CRSSNewsCage::Subscribe(const CString& symbol)
{
    Unsubscribe();
    {
        // Set before AddNotify: Merge discards whatever doesn't fit the subscription, so headlines
        // that come during that call would be lost.
        std::lock_guard guard(m_lock);
        m_subscribed = symbol;
    }
    if (auto* news = GetRssNewsMgr())
        news->AddNotify(shared_from_this(), symbol);
}

void CRSSNewsCage::Unsubscribe()
{
    // The cage must be owned by a shared_ptr, or shared_from_this throws. A notice still under way
    // after this finds no subscription, and Merge ignores it.
    if (auto* news = GetRssNewsMgr())
        news->RemoveNotify(shared_from_this());
    std::lock_guard guard(m_lock);
    m_subscribed.reset();
    m_store.clear();
}

void CRSSNewsCage::RequestRefresh()
{
    {
        // The subscription stays, so the headlines sent again are accepted.
        std::lock_guard guard(m_lock);
        m_store.clear();
    }
    if (auto* news = GetRssNewsMgr())
        news->UIRefresh(shared_from_this());
}

HeadlineStore CRSSNewsCage::CopyHeadlines() const
{
    std::lock_guard guard(m_lock);
    return m_store;
}

// ---- What the manager tells, on its threads -------------------------------------------------------------------------

void CRSSNewsCage::Merge(const CString& symbol, const NewsHeadlines& headlines, const CString& providers, int date)
{
    auto* news = GetRssNewsMgr();
    if (!news)
        return;
    // Built before the lock is taken, so that readers don't wait for provider names and titles.
    std::vector<CNewsItem> items;
    for (auto& headline : headlines) {
        auto& item = items.emplace_back(*headline, true);
        item.flag = 1;
        auto title
            = FormatText(GetString(TitleFormat), news->GetNewsProviderName(headline->ProviderID), headline->Headline);
        CopyFixed(item.record.Headline, MbLeft(InUsersScript(title), LongestTitle));
    }
    // A place is time, provider and number. A headline that comes back with another time has a new
    // place, so its old entry can count as withdrawn.
    std::set<NewsPlace> places(items.begin(), items.end());
    auto isWithdrawn = [&](auto& entry) {
        // The commas on both sides make whole names match: ",A," is not in ",AB,C,". Without
        // providers the text is ",,", which holds no named provider, so nothing goes.
        return ("," + providers + ",").Find("," + entry.first.provider + ",") >= 0
            && (date <= 0 || std::atoi(entry.second->record.Date) == date) && !places.contains(entry.first);
    };
    bool hasChanged = false;
    {
        std::lock_guard guard(m_lock);
        // OnTotalHeadline and provider news come with an empty symbol, so they fit only a
        // subscription without one.
        if (!m_subscribed || m_subscribed->CompareNoCase(symbol) != 0) // the window has gone on meanwhile
            return;
        hasChanged = std::erase_if(m_store, isWithdrawn) > 0;
        // |= evaluates its right side each time; with a short-circuiting || the headlines after
        // the first change would not be stored.
        for (auto& item : items)
            hasChanged |= StoreHeadline(m_store, std::move(item));
    }
    if (hasChanged)
        PostMessage(m_owner, WM_NEWS_HEADLINES, 0, 0);
}

void CRSSNewsCage::OnProviderNewsChange(const CString& providers, int date)
{
    NewsHeadlines headlines;
    auto* news = GetRssNewsMgr();
    // After a failed pull no providers are passed on: what did arrive is merged, but a headline
    // missing from it is not taken for withdrawn.
    bool isComplete = news && news->PullProviderNewsHeadline_Date(providers, date, headlines);
    Merge({}, headlines, isComplete ? providers : CString(), date);
}

void CRSSNewsCage::OnSymbolNewsChange(const CString& providers, const CString& symbol, int date)
{
    NewsHeadlines headlines;
    auto* news = GetRssNewsMgr();
    bool isComplete = news && news->PullSymbolNewsHeadline_Date(providers, symbol, date, headlines);
    Merge(symbol, headlines, isComplete ? providers : CString(), date);
}

void CRSSNewsCage::PostText(std::unique_ptr<StockNewsKey> symbolKey, const CString& provider, int date, int number)
{
    auto key = std::make_unique<NewsKey>();
    CopyFixed(key->code, provider);
    // Eight digits, as in the records: 20260105 becomes "20260105".
    CopyFixed(key->date, FormatText("%08d", date));
    key->seq = number;
    // The window owns the keys only once the message is posted. If posting fails, the unique_ptrs
    // still delete them.
    if (PostMessage(
            m_owner, WM_NEWS_TEXT, reinterpret_cast<WPARAM>(symbolKey.get()), reinterpret_cast<LPARAM>(key.get()))) {
        symbolKey.release();
        key.release();
    }
}

void CRSSNewsCage::OnProviderContentReady(const CString& provider, int date, int number, const CString&)
{
    PostText(nullptr, provider, date, number);
}

void CRSSNewsCage::OnSymbolContentReady(
    const CString& provider, const CString& symbol, int date, int number, const CString&)
{
    // This key goes along with the NewsKey that PostText makes, so windows hear of the text both
    // by symbol and by provider.
    auto key = std::make_unique<StockNewsKey>();
    CopyFixed(key->symbol, symbol);
    CopyFixed(key->date, FormatText("%08d", date));
    key->seq = number;
    PostText(std::move(key), provider, date, number);
}

void CRSSNewsCage::OnNewsClear(const CString& provider)
{
    {
        // An empty provider means all of them. The window is told even if nothing was removed.
        std::lock_guard guard(m_lock);
        if (provider.IsEmpty())
            m_store.clear();
        else
            RemoveProviderHeadlines(m_store, provider);
    }
    PostMessage(m_owner, WM_NEWS_HEADLINES, 0, 0);
}
