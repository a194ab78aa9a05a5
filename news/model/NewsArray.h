#pragma once

#include "news/model/NewsCriteria.h"

class CNewsCage;
class CRSSNewsCage;
class CStockNewsArray;

// The headlines that a window shows, newest first: those of the quote service until it is given the news manager's.
class CNewsArray {
public:
    static constexpr int NoLimit = -1;

    struct Row {
        NewsItem item;
        bool isShaded = true;
    };

    explicit CNewsArray(CNewsCage* cage)
        : m_cage(cage)
    {
    }

    // `isMixed`: beside those of the quote service.
    void SetRSSCage(std::shared_ptr<CRSSNewsCage> cage, bool isMixed = false);

    // Null criteria: everything.
    void Query(const CNewsCriteria* criteria, int maximum = NoLimit);
    // One that has just come from the quote service. False: it isn't for this list, or in it.
    bool InsertNews(const NewsKey& key, const CNewsCriteria* criteria, int maximum = NoLimit);
    void AddStockNews(const CStockNewsArray& news); // those that aren't here yet
    // Asks the services to send the news of these providers again, without any those of all. The list is empty then.
    void RequestUpdate(const std::vector<CString>& providers);
    void Clear() { m_rows.clear(); }

    int GetCount() const { return static_cast<int>(m_rows.size()); }
    const CNewsItem* GetItem(int index) const; // null outside the list
    bool IsShaded(int index) const;
    int FindItem(const RwNewsHeadline& headline) const; // also under a corrected title; -1: none
    // Its text as the feed gives it, mostly HTML. Empty: there is none, or it has to come first (RWS_NewsDetail).
    CString GetContent(int index) const;

private:
    CNewsCage* m_cage;
    std::shared_ptr<CRSSNewsCage> m_rssCage;
    bool m_isMixed = false;
    std::vector<Row> m_rows;
};

std::unique_ptr<CNewsArray> GetNewsArray(); // a new one, of the hub's cage; null without that
