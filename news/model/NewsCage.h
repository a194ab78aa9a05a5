#pragma once

#include "news/model/NewsItem.h"
#include "services/ServiceHost.h"

class CqoNewsProviderInfo;

// The news of the quote service: its providers and categories, and the headlines of all days that it offers. The hub
// has the one cage, and tells it what changes before it tells the windows.
class CNewsCage : public INewsCage {
public:
    CNewsCage();
    ~CNewsCage() override;

    int OnNotify(const DataNotify& notify) override;
    void LoadCategories() override;
    void ReloadProviders() override;
    void ClearHeadlines() override { m_store.clear(); }
    void RemoveProviderHeadlines(const char* provider) override;
    int FillCriteria(CNewsCriteria* criteria) override;
    std::string GetDetail(const RwNewsHeadline& headline) override;

    const HeadlineStore& GetHeadlines() const { return m_store; }
    NewsItem FindHeadline(const NewsKey& key) const; // null: none

protected:
    HeadlineStore m_store;

private:
    CqoNewsProviderInfo* FindProvider(const char* code) const;

    std::vector<std::unique_ptr<CqoNewsProviderInfo>> m_providers;
    std::vector<RwNewsCategory> m_categories;
};
