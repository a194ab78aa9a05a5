/*
 * Merges the headlines of the quote service's cage and of the news manager into one list of rows,
 * newest first. Query builds the rows anew; InsertNews and AddStockNews put single ones in their
 * place, which works only while the rows keep the NewsPlace order. The rows share their items with
 * the stores, so a row stays readable after a store has dropped or replaced the headline.
 */
#include "news/model/NewsArray.h"

#include "libs/quotes/RwProxy.h"
#include "news/model/NewsCage.h"
#include "news/model/NewsContent.h"
#include "news/model/RSSNewsCage.h"
#include "news/model/StockNewsArray.h"
#include "platform/text/mbcs.h"
#include "services/StockMgr.h"

void CNewsArray::SetRSSCage(std::shared_ptr<CRSSNewsCage> cage, bool isMixed)
{
    m_rssCage = std::move(cage);
    m_isMixed = isMixed;
}

void CNewsArray::Query(const CNewsCriteria* criteria, int maximum)
{
    // Stands in for the service's store. Both choices below are const objects of one type, so the
    // store is referred to and not copied.
    static const HeadlineStore None;
    auto& ofService = m_cage && (m_isMixed || !m_rssCage) ? m_cage->GetHeadlines() : None;
    // Const like the other store, so that both begin() calls give the same iterator type; the
    // single auto below and the ++ on the chosen one in the loop need that.
    const auto ofManager = m_rssCage ? m_rssCage->CopyHeadlines() : HeadlineStore();
    auto service = ofService.begin(), manager = ofManager.begin();
    m_rows.clear();
    // The limit counts accepted rows, not headlines looked at, so strict criteria may walk both
    // stores to the end.
    while ((service != ofService.end() || manager != ofManager.end()) && (maximum == NoLimit || GetCount() < maximum)) {
        bool isManagers = manager != ofManager.end() && (service == ofService.end() || manager->first < service->first);
        // Of one that both have, the quote service's is shown.
        if (!isManagers && manager != ofManager.end() && !(service->first < manager->first))
            ++manager;
        auto& item = (isManagers ? manager : service)++->second;
        // Beside those of the quote service, the manager's are for the window's symbol already.
        bool isAccepted = !criteria
            || (m_isMixed && item->isFromManager ? criteria->IsInDateRange(*item) : criteria->Accepts(*item));
        if (isAccepted)
            m_rows.push_back({ item, m_rows.empty() ? item->isShaded : !m_rows.back().isShaded });
    }
}

bool CNewsArray::InsertNews(const NewsKey& key, const CNewsCriteria* criteria, int maximum)
{
    // Only the service's store is searched, so it must hold the headline before this is called.
    auto item = m_cage && (m_isMixed || !m_rssCage) ? m_cage->FindHeadline(key) : nullptr;
    if (!item || (criteria && !criteria->Accepts(*item)))
        return false;
    NewsPlace place(*item);
    // The first row that doesn't come before the new one. If it has the same place, the headline
    // is here already.
    auto next = std::ranges::find_if(m_rows, [&](auto& row) { return !(NewsPlace(*row.item) < place); });
    if (next != m_rows.end() && !(place < NewsPlace(*next->item)))
        return false;
    // The opposite of the row that is pushed down, so the older rows keep their shades when news
    // arrives at the top.
    bool isShaded = m_rows.empty() ? item->isShaded : !(next == m_rows.end() ? m_rows.back() : *next).isShaded;
    m_rows.insert(next, { item, isShaded });
    if (maximum != NoLimit && GetCount() > maximum)
        m_rows.resize(static_cast<std::size_t>(maximum));
    return true;
}

void CNewsArray::AddStockNews(const CStockNewsArray& news)
{
    auto isBefore = [](const Row& left, const Row& right) { return NewsPlace(*left.item) < NewsPlace(*right.item); };
    for (int i = 0; i < news.GetCount(); ++i) {
        auto& record = news.GetItem(i)->record;
        RwNewsHeadline headline {};
        CopyFixed(headline.ProviderID, record.provider);
        CopyFixed(headline.Date, record.date);
        CopyFixed(headline.Time, record.time);
        CopyFixed(headline.Headline, record.title);
        headline.Seqno = record.seq;
        CNewsItem item(headline, news.GetItem(i)->isGeneral);
        // Set by hand, as this headline has no related list from which the constructor could take
        // them.
        item.symbols = { record.symbol };
        Row row { std::make_shared<const CNewsItem>(std::move(item)) };
        auto place = std::ranges::lower_bound(m_rows, row, isBefore);
        if (place == m_rows.end() || isBefore(row, *place))
            m_rows.insert(place, std::move(row));
    }
    // Rows may have gone in anywhere, so those below the first are shaded anew.
    for (int i = 1; i < GetCount(); ++i)
        m_rows[i].isShaded = !IsShaded(i - 1);
}

void CNewsArray::RequestUpdate(const std::vector<CString>& providers)
{
    for (auto& provider : providers)
        RwUpdateNews(provider);
    if (providers.empty() && (m_isMixed || !m_rssCage))
        RwUpdateNews("");
    if (m_rssCage)
        m_rssCage->RequestRefresh();
    Clear();
}

const CNewsItem* CNewsArray::GetItem(int index) const
{
    return index >= 0 && index < GetCount() ? m_rows[index].item.get() : nullptr;
}

bool CNewsArray::IsShaded(int index) const
{
    return GetItem(index) && m_rows[index].isShaded;
}

int CNewsArray::FindItem(const RwNewsHeadline& headline) const
{
    NewsKey key { .seq = headline.Seqno };
    CopyFixed(key.code, headline.ProviderID);
    CopyFixed(key.date, headline.Date);
    auto found = std::ranges::find_if(m_rows, [&](auto& row) { return row.item->Matches(key); });
    return found == m_rows.end() ? -1 : static_cast<int>(found - m_rows.begin());
}

CString CNewsArray::GetContent(int index) const
{
    return GetItem(index) ? GetNewsContent(*GetItem(index)).text : CString();
}

std::unique_ptr<CNewsArray> GetNewsArray()
{
    // The hub hands out its cage by the interface; a hub without one gives null here too.
    auto* cage = GetSymbolHub() ? dynamic_cast<CNewsCage*>(GetSymbolHub()->GetNewsCage()) : nullptr;
    return cage ? std::make_unique<CNewsArray>(cage) : nullptr;
}
