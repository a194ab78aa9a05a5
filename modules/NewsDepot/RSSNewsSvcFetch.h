#pragma once

#include "modules/NewsDepot/NewsCache.h"
#include "modules/NewsDepot/Worker.h"
#include "platform/net/http.h"

#include <array>

// Whom the fetch task tells what it has stored.
class INewsFetchEvents {
public:
    virtual void CallBackInfoDatas() = 0;
    virtual void CallBackNews(const CString& symbol, const CString& provider, int date) = 0;
    virtual void CallBackContent(const CString& symbol, const CString& provider, int date, int number) = 0;

protected:
    ~INewsFetchEvents() = default;
};

// Reads the pages of the news server: lists and headlines when they have expired, looked at once a minute, and what
// clients ask for at once. An empty symbol means the news of a provider.
class CRSSNewsSvcFetch {
public:
    CRSSNewsSvcFetch(CCategoryNewsDBCache& categories, CSymbolNewsDBCache& symbols, INewsFetchEvents& events)
        : m_categories(categories)
        , m_symbols(symbols)
        , m_events(events)
    {
    }
    ~CRSSNewsSvcFetch() { End(); }

    void SetServer(const CString& server, const CString& cookie);
    void SetType(const CString& type);
    void SetLanguage(const CString& language);
    void Start(std::chrono::milliseconds period);
    void Stop(); // ends the refreshing; clients are still served
    void End(); // the caches know what is left to fetch
    void QueryServerTime(std::function<void(int date, int time)> answer);

    // False: not started yet.
    bool RequestProviders(const CString& providers);
    bool UpdateProviders();
    bool RequestSymbol(const CString& symbol, const CString& providers);
    bool UpdateSymbol(const CString& symbol);
    // When the last try was just now, its end: Found means that the server has no text.
    NewsText RequestContent(const CString& symbol, const CString& provider, int date, int number);

private:
    // A thread with its connection. Its end cancels the page that it waits for.
    struct Reader {
        explicit Reader(std::chrono::milliseconds period = {}, std::function<void(HttpSession&)> tick = {});
        ~Reader() { session.Cancel(); }

        HttpSession session;
        NewsWorker worker;
    };

    struct MissingText {
        CString symbol, provider;
        int date, number;
        NewsText reason;
        std::chrono::steady_clock::time_point isKnownUntil;
    };

    void Replace(std::unique_ptr<Reader>& reader, std::unique_ptr<Reader> next);
    bool Queue(std::function<void(HttpSession&)> task);
    std::optional<std::string> GetUrl(HttpSession& session, const CString& path);
    void Refresh(HttpSession& session);
    bool RefreshCategories(HttpSession& session);
    bool RefreshProviders(HttpSession& session);
    bool RefreshSymbols(HttpSession& session);
    bool RefreshSymbol(HttpSession& session, const CString& symbol, const std::vector<CString>& providers);
    void FetchChangedDays(HttpSession& session, const CString& provider);
    void FetchSymbolHeadlines(HttpSession& session, const CString& symbol, const std::vector<CString>& providers);
    void FetchContent(HttpSession& session, const CString& symbol, const CString& provider, int date, int number);
    void InsertDates(const DaysReply& reply, const CString& symbol, const CString& provider);

    CCategoryNewsDBCache& m_categories;
    CSymbolNewsDBCache& m_symbols;
    INewsFetchEvents& m_events;

    std::mutex m_settingsLock; // guards these
    CString m_server;
    CString m_cookie;
    CString m_type;
    CString m_language;

    std::mutex m_missingLock;
    std::vector<MissingText> m_missing;

    std::mutex m_categoryLock; // held for a whole round
    std::mutex m_symbolLock;
    std::mutex m_readersLock;
    std::unique_ptr<Reader> m_timer;
    std::unique_ptr<Reader> m_clock;
    std::array<std::unique_ptr<Reader>, 2> m_pool;
};
