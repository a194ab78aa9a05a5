/*
 * Answers clients' questions about headlines and articles from two caches, one for categories and
 * one for symbols, and passes wishes for fresh data to the fetcher that fills them. Most headline
 * queries end in Select or SelectSymbol with a date and a range on one column, where an empty
 * symbol means a provider's own news. The fetcher reports through the private CallBack methods,
 * and the registered receivers learn from their events that asking again is worthwhile. Connection
 * and receivers are set up before Start in the tests.
 */
#pragma once

#include "modules/NewsDepot/RSSNewsSvcFetch.h"

// The service. Symbols have "_" for "*" in the caches and on the way to the server, never towards clients.
class CRSSNewsSvcImp final : public IWVRSSNewsSvc, private INewsFetchEvents {
public:
    CRSSNewsSvcImp(const CString& type, const CString& language, const CString& configFolder);
    ~CRSSNewsSvcImp();
    void Reconfigure(const CString& language, const CString& configFolder);
    void SetServerTime(int date, int time);
    // A plain write without a lock, so it has to happen while no other thread can read the period.
    void SetRefreshPeriod(std::chrono::milliseconds period) { m_period = period; } // before Start
    void UpdateProviderCache() { m_fetch.UpdateProviders(); }
    void UpdateSymbolCache(const CString& symbol);

    // The list keeps bare pointers and owns nothing, so a receiver must outlive the service or be
    // removed first.
    void AddEvent(IWVRSSNewsSvcEvent* receiver) override;
    void RemoveEvent(IWVRSSNewsSvcEvent* receiver) override;
    void SetConnectInfo(const CString& server, const CString& user, const CString& cookie) override;
    bool Start() override;
    void Stop() override { m_fetch.Stop(); }
    int GetCategoryCount() override { return m_categories.GetCategoryCount(); }
    CNewsCategoryInfo GetCategory(int index) override { return m_categories.GetCategory(index); }

    void RequestProvider(const CString& providers) override { m_fetch.RequestProviders(providers); }
    void ResetProviders(const CString& providers) override;
    // Date 0 stands for all days together, here and in Select.
    int GetProviderTotal(const CString& provider) override { return m_categories.GetHeadLineCount(provider, 0); }
    int GetProviderCount(const CString& provider, int date) override
    {
        return m_categories.GetHeadLineCount(provider, date);
    }
    bool GetTotalHeadLine(const CString& provider, NewsHeadlines& headlines) override
    {
        return Select({}, provider, 0, {}, headlines);
    }
    // The number comes back in OnGetTotalHeadLineReq, so a client can tell its requests apart and
    // cancel one by the same number.
    void GetTotalHeadLine_async(const CString& provider, int request) override;
    void GetTotalHeadLine_cancel(int request) override;
    bool GetHeadLine_Date(const CString& provider, int date, NewsHeadlines& headlines) override
    {
        return Select({}, provider, date, {}, headlines);
    }
    // A range with equal ends: time 93000 takes only the headlines of 09:30:00 on that day.
    bool GetHeadLine_DateTime(const CString& provider, int date, int time, NewsHeadlines& headlines) override
    {
        return Select({}, provider, date, { "Time", time, time }, headlines);
    }
    bool GetHeadLine_DateSeq(const CString& provider, int date, int number, NewsHeadlines& headlines) override
    {
        return Select({}, provider, date, { "Seqno", number, number }, headlines);
    }
    // Requested means that OnNewsContentChange follows, also when the fetch fails; asking again
    // then gives Found or Failed.
    NewsText GetNewsContent(const CString& provider, int date, int number, CString& text) override
    {
        return GetContent({}, provider, date, number, text);
    }

    // False for a symbol that can't name a folder, such as ".." or "C:".
    bool RefSymbol(const CString& symbol, const CString& providers) override;
    // Takes back what RefSymbol asked for; a fetch that still waits in the queue is then not made.
    bool RefSymbolEx(const CString& symbol, const CString& providers) override;
    bool GetSymbolNewsTotalHeadLine(const CString& provider, const CString& symbol, NewsHeadlines& headlines) override
    {
        return SelectSymbol(symbol, provider, 0, {}, headlines);
    }
    bool GetSymbolNewsHeadLine_Date(
        const CString& provider, const CString& symbol, int date, NewsHeadlines& headlines) override
    {
        return SelectSymbol(symbol, provider, date, {}, headlines);
    }
    // Date 0 with 0 days gives the same headlines as GetSymbolNewsTotalHeadLine.
    bool GetSymbolNewsHeadLine_Dates(
        const CString& provider, const CString& symbol, int date, int days, NewsHeadlines& headlines) override;
    bool GetSymbolNewsHeadLine_DateTime(
        const CString& provider, const CString& symbol, int date, int time, NewsHeadlines& headlines) override
    {
        return SelectSymbol(symbol, provider, date, { "Time", time, time }, headlines);
    }
    bool GetSymbolNewsHeadLine_DateSeq(
        const CString& provider, const CString& symbol, int date, int number, NewsHeadlines& headlines) override
    {
        return SelectSymbol(symbol, provider, date, { "Seqno", number, number }, headlines);
    }
    // Both ends belong to the range, so equal ones pick a single moment.
    bool GetSymbolNewsHeadLine_DateSETime(const CString& provider, const CString& symbol, int date, int first, int last,
        NewsHeadlines& headlines) override
    {
        return SelectSymbol(symbol, provider, date, { "Time", first, last }, headlines);
    }
    bool GetSymbolNewsHeadLine_DateSESeq(const CString& provider, const CString& symbol, int date, int first, int last,
        NewsHeadlines& headlines) override
    {
        return SelectSymbol(symbol, provider, date, { "Seqno", first, last }, headlines);
    }
    NewsText GetSymbolNewsContent(
        const CString& provider, const CString& symbol, int date, int number, CString& text) override;

private:
    void CallBackInfoDatas() override;
    void CallBackNews(const CString& symbol, const CString& provider, int date) override;
    void CallBackContent(const CString& symbol, const CString& provider, int date, int number) override;
    void Tell(const CString& line, const std::function<void(IWVRSSNewsSvcEvent&)>& call);

    bool Select(const CString& symbol, const CString& provider, int date, const HeadlineFilter& filter,
        NewsHeadlines& headlines);
    // The symbol comes by value, so it can be rewritten for the caches without touching the
    // client's own.
    bool SelectSymbol(
        CString symbol, const CString& provider, int date, const HeadlineFilter& filter, NewsHeadlines& headlines);
    NewsText GetContent(const CString& symbol, const CString& provider, int date, int number, CString& text);

    // Recursive, so that a thread that already holds it can lock it again without blocking itself.
    std::recursive_mutex m_receiversLock;
    std::vector<IWVRSSNewsSvcEvent*> m_receivers;
    std::chrono::milliseconds m_period { 60'000 };
    CCategoryNewsDBCache m_categories;
    CSymbolNewsDBCache m_symbols;
    // Has to stand after both caches: they must exist when it is handed them, and it must be gone
    // before they are destroyed.
    CRSSNewsSvcFetch m_fetch { m_categories, m_symbols, *this };
    // Declared last and so destroyed first: its thread is joined while the members above still
    // exist.
    NewsWorker m_requests;
};
