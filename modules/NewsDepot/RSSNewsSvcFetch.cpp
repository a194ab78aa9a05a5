/*
 * Downloads the pages of the news server, puts their contents into the two caches and reports what
 * has changed. The work runs on readers, threads with a session of their own: a timer for the
 * regular rounds, a pool of two for what clients ask, and one for the server's clock. A round goes
 * from categories to providers to symbols, and the caches say what has expired or changed. Start
 * fills the pool; before it and after End, requests are refused. m_categoryLock and m_symbolLock
 * keep two readers from refreshing the same lists side by side.
 */
#include "modules/NewsDepot/RSSNewsSvcFetch.h"

#include "libs/text/StrUtil.h"
#include "libs/web/WebRequest.h"

#include <algorithm>

namespace {

constexpr int PageMs = 60'000;
// 8 MiB, or 8,388,608 bytes.
constexpr std::int64_t MaximumPage = 8 << 20;
constexpr std::size_t BatchSize = 10; // providers in one request
// Used both for the list of a symbol's days and for its headlines when more than one day has
// changed.
constexpr int SymbolDays = 30;
constexpr std::chrono::seconds MissingTime { 5 }; // until who opens the news has its text fetched again

// Stops at the first batch whose work returns false and passes that on. An empty list calls
// nothing and counts as success.
template <class Work> bool ForBatches(const std::vector<CString>& ids, Work work)
{
    for (std::size_t first = 0; first < ids.size(); first += BatchSize) {
        auto begin = ids.begin() + first;
        // The smaller of the two keeps the last batch inside the list: 23 ids give batches of 10,
        // 10 and 3.
        if (!work(std::vector(begin, begin + std::min(BatchSize, ids.size() - first))))
            return false;
    }
    return true;
}

CString Encode(const CString& text)
{
    return CUrlEncoder::Encode(text);
}

// "2330.TW": "TW/2330"
CString SymbolPath(const CString& symbol)
{
    // Without a dot the second part stays empty: "ABC" gives "ABC/".
    auto dot = symbol.Find('.');
    return dot < 0 ? Encode(symbol) + "/" : Encode(symbol.Mid(dot + 1)) + "/" + Encode(symbol.Left(dot));
}

}

// The tick keeps a pointer to this Reader, so a Reader must stay where it was made; that is why
// they are held by unique_ptr. The session is declared before the worker and so outlives it.
CRSSNewsSvcFetch::Reader::Reader(std::chrono::milliseconds period, std::function<void(HttpSession&)> tick)
    : worker(period, tick ? NewsWorker::Task([this, tick] { tick(session); }) : NewsWorker::Task())
{
}

void CRSSNewsSvcFetch::SetServer(const CString& server, const CString& cookie)
{
    // Both change under one lock, so that GetUrl can't send the cookie of one server to another.
    std::lock_guard guard(m_settingsLock);
    m_server = server;
    m_cookie = cookie;
}

void CRSSNewsSvcFetch::SetType(const CString& type)
{
    std::lock_guard guard(m_settingsLock);
    m_type = type;
}

void CRSSNewsSvcFetch::SetLanguage(const CString& language)
{
    std::lock_guard guard(m_settingsLock);
    m_language = language;
}

void CRSSNewsSvcFetch::Start(std::chrono::milliseconds period)
{
    std::lock_guard guard(m_readersLock);
    // Fills just the empty places. After Stop the pool is still there, and a new Start makes no
    // more than the timer.
    for (auto& reader : m_pool) {
        if (!reader)
            reader = std::make_unique<Reader>();
    }
    if (m_timer)
        return;
    m_timer = std::make_unique<Reader>(period, [this](HttpSession& session) { Refresh(session); });
    // Runs on the timer's own worker, as the rounds do, so that its session isn't shared with
    // another reader.
    m_timer->worker.Add([this, &session = m_timer->session] { RefreshCategories(session); });
}

// A thread may be asking for something while it is ended, so that no lock is held then.
void CRSSNewsSvcFetch::Replace(std::unique_ptr<Reader>& reader, std::unique_ptr<Reader> next)
{
    {
        std::lock_guard guard(m_readersLock);
        // The old reader is now in next, and the lock is held for no more than this exchange.
        std::swap(reader, next);
    }
    // Destroys the old reader, which cancels the page it waits for. A null next, as Stop and End
    // pass it, leaves the place empty.
    next = nullptr;
}

void CRSSNewsSvcFetch::Stop()
{
    Replace(m_timer, nullptr);
}

void CRSSNewsSvcFetch::End()
{
    // The order matters: Queue looks at m_pool[0] alone to see whether there is a pool, so that
    // one has to go before m_pool[1].
    std::array readers { &m_timer, &m_clock, &m_pool[0], &m_pool[1] };
    {
        std::lock_guard guard(m_readersLock);
        // All sessions are cancelled before the first thread is waited for, so that the waits
        // don't add up.
        for (auto* reader : readers) {
            if (*reader)
                (*reader)->session.Cancel();
        }
    }
    for (auto* reader : readers)
        Replace(*reader, nullptr);
}

void CRSSNewsSvcFetch::QueryServerTime(std::function<void(int, int)> answer)
{
    // A reader of its own, so that the clock can be asked before Start has filled the pool. A new
    // question replaces the reader of the last one and cancels its page. The answer is called on
    // the reader's thread, and not at all when the page fails or can't be parsed.
    auto reader = std::make_unique<Reader>();
    reader->worker.Add([this, answer, &session = reader->session] {
        auto page = GetUrl(session, "gettime.rwxml");
        int date = 0, time = 0;
        if (page && ParseServerTime(*page, date, time))
            answer(date, time);
    });
    Replace(m_clock, std::move(reader));
}

// ---- What clients ask for -------------------------------------------------------------------------------------------

bool CRSSNewsSvcFetch::Queue(std::function<void(HttpSession&)> task)
{
    std::lock_guard guard(m_readersLock);
    if (!m_pool[0])
        return false;
    // The reader with the least load gets the task; when both are equal, the first. The lock stays
    // until the task is added, so that Replace can't take the reader away in between.
    auto& reader = **std::ranges::min_element(m_pool, {}, [](auto& reader) { return reader->worker.GetLoad(); });
    reader.worker.Add([task = std::move(task), &session = reader.session] { task(session); });
    return true;
}

// Marked at once: who takes his request back while it waits in a queue has nothing fetched.
bool CRSSNewsSvcFetch::RequestProviders(const CString& providers)
{
    for (auto& id : SplitIds(providers))
        m_categories.SetRequestMark(id);
    // The task carries no ids: RefreshProviders asks the cache when its turn comes. The marks stay
    // even if the queue refuses.
    return Queue([this](HttpSession& session) { RefreshProviders(session); });
}

bool CRSSNewsSvcFetch::UpdateProviders()
{
    return Queue([this](HttpSession& session) {
        // Must come before the refresh in the same task, since RefreshProviders takes its list
        // from the cache.
        m_categories.Update();
        RefreshProviders(session);
    });
}

bool CRSSNewsSvcFetch::RequestSymbol(const CString& symbol, const CString& providers)
{
    for (auto& id : SplitIds(providers))
        m_symbols.AddSymbolProvider(symbol, id);
    // Goes through all symbols of the cache, not just this one.
    return Queue([this](HttpSession& session) { RefreshSymbols(session); });
}

bool CRSSNewsSvcFetch::UpdateSymbol(const CString& symbol)
{
    return Queue([this, symbol](HttpSession& session) {
        m_symbols.Update(symbol);
        RefreshSymbols(session);
    });
}

NewsText CRSSNewsSvcFetch::RequestContent(const CString& symbol, const CString& provider, int date, int number)
{
    {
        std::lock_guard guard(m_missingLock);
        // Old entries go first, so that whatever is found below still counts. A text that failed
        // at 10:00:00 is answered from here until 10:00:05 and then fetched again.
        std::erase_if(m_missing, [](auto& text) { return text.isKnownUntil < std::chrono::steady_clock::now(); });
        auto known = std::ranges::find_if(m_missing, [&](auto& text) {
            return text.symbol == symbol && text.provider == provider && text.date == date && text.number == number;
        });
        if (known != m_missing.end())
            return known->reason;
    }
    // Symbol and provider are captured as copies, since the caller's strings may be gone when the
    // task runs.
    return Queue([=, this](HttpSession& session) { FetchContent(session, symbol, provider, date, number); })
        ? NewsText::Requested
        : NewsText::Failed;
}

void CRSSNewsSvcFetch::FetchContent(
    HttpSession& session, const CString& symbol, const CString& provider, int date, int number)
{
    // The day appears twice, in the path and as "a"; "b" is the headline's number.
    auto page = GetUrl(session,
        FormatText("49/RSS/NEWS/%d/GetRSSNewsDetail.rwxml?PID=%s&a=%d&b=%d", date, Encode(provider), date, number));
    auto text = page ? ParseContent(*page) : std::nullopt;
    auto& cache = symbol.IsEmpty() ? static_cast<CNewsCache&>(m_categories) : m_symbols;
    CString known;
    // Read before the insert below, which would leave nothing to compare with.
    bool isKnown = cache.GetNewsContent(symbol, provider, date, number, known);
    if (text && !text->IsEmpty()) {
        // A text equal to the stored one causes no event, for GetContent has already handed that
        // one out.
        if (cache.InsertContent(symbol, provider, date, number, *text) && !(isKnown && known == *text))
            m_events.CallBackContent(symbol, provider, date, number);
        return;
    }
    // A failed or empty reply leaves the stored text as it is, and nobody is told.
    if (isKnown)
        return;
    {
        // Noted before the event goes out: the receiver asks again from within it, and without
        // this entry would start another fetch, and so on without end. The lock is released first,
        // because RequestContent takes it on the same thread.
        std::lock_guard guard(m_missingLock);
        // A page that was read but holds no text becomes Found, a page that is missing or can't be
        // parsed becomes Failed.
        m_missing.push_back({ symbol, provider, date, number, text ? NewsText::Found : NewsText::Failed,
            std::chrono::steady_clock::now() + MissingTime });
    }
    m_events.CallBackContent(symbol, provider, date, number);
}

// ---- Pages ----------------------------------------------------------------------------------------------------------

std::optional<std::string> CRSSNewsSvcFetch::GetUrl(HttpSession& session, const CString& path)
{
    HttpRequest request;
    {
        // Held while the request is put together, not while it is sent, so that a change of
        // settings needn't wait for a slow page.
        std::lock_guard guard(m_settingsLock);
        if (m_server.IsEmpty())
            return {};
        request.address = GetSiteAddress(m_server) + "/rws/" + path;
        // Added only where the path already has a query, as the parameters start with "&".
        // "gettime.rwxml" goes without them.
        if (path.Find('?') >= 0)
            request.address += "&type=" + Encode(m_type) + "&lang=" + Encode(m_language);
        request.headers.emplace_back("RW-COOKIE", m_cookie);
    }
    request.connectTimeoutMs = request.receiveTimeoutMs = request.totalTimeoutMs = PageMs;
    request.maximumBytes = MaximumPage;
    auto reply = session.Send(request);
    if (!reply) {
        NewsLog()(LogInformation)
            .Write("[RSS GetUrl]: %s, Failed! ErrorCode=%d, ErrorMsg=%s ", request.address,
                reply.error ? reply.error : reply.status, reply.errorText);
        return {};
    }
    NewsLog()(LogInformation).Write("[RSS GetURL]: %s", request.address);
    return std::move(reply.body);
}

// ---- Rounds ---------------------------------------------------------------------------------------------------------

void CRSSNewsSvcFetch::Refresh(HttpSession& session)
{
    // Each stage runs only if the one before reached the server. When it is down, the round ends
    // at the first failed page instead of waiting for the timeout of every other.
    if (RefreshCategories(session) && RefreshProviders(session))
        RefreshSymbols(session);
}

bool CRSSNewsSvcFetch::RefreshCategories(HttpSession& session)
{
    // RefreshProviders takes the same lock, so the categories aren't replaced while a pool reader
    // works through the providers.
    std::lock_guard guard(m_categoryLock);
    if (!m_categories.IsExpired())
        return true;
    CString language;
    {
        // Copied in a block of its own, because GetUrl takes m_settingsLock again.
        std::lock_guard settings(m_settingsLock);
        language = m_language;
    }
    auto page = GetUrl(session, "14/" + Encode(language) + "/getextradata.rwxml?a=1");
    auto reply = page ? ParseGroups(*page) : std::nullopt;
    if (!reply)
        return false;
    // Stored before the event, so that a receiver who asks at once gets the new list.
    m_categories.SetCategories(*reply);
    m_categories.SaveInfoFile();
    m_events.CallBackInfoDatas();
    return true;
}

void CRSSNewsSvcFetch::InsertDates(const DaysReply& reply, const CString& symbol, const CString& provider)
{
    auto& cache = symbol.IsEmpty() ? static_cast<CNewsCache&>(m_categories) : m_symbols;
    auto days = reply.days.find(provider);
    // Stays 0 unless the cache drops a day; then receivers are told to read that day again. A
    // provider that the reply doesn't name is left alone.
    int droppedDate = 0;
    if (days == reply.days.end() || !cache.InsertDates(reply.expires, symbol, provider, days->second, droppedDate))
        return;
    NewsLog()(LogDebug).Write("[Next Expire]: %s SID=%s, PID=%s", reply.expires, symbol, provider);
    if (droppedDate)
        m_events.CallBackNews(symbol, provider, droppedDate);
}

bool CRSSNewsSvcFetch::RefreshProviders(HttpSession& session)
{
    std::lock_guard guard(m_categoryLock);
    // Asked for under the lock: a reader that had to wait for another one's round sees what that
    // one left over.
    return ForBatches(m_categories.GetExpiredProviders(), [&](const std::vector<CString>& batch) {
        auto page = GetUrl(session, "49/PID/GetRSSNewsList.rwxml?pid=" + JoinIds(batch));
        if (!page)
            return false;
        // A page that can't be parsed skips this batch, while a missing page ends the whole
        // refresh.
        if (auto reply = ParseProviderDates(*page)) {
            for (auto& provider : batch) {
                // The dates go in first, since they decide which days FetchChangedDays finds.
                InsertDates(*reply, {}, provider);
                FetchChangedDays(session, provider);
            }
        }
        return true;
    });
}

void CRSSNewsSvcFetch::FetchChangedDays(HttpSession& session, const CString& provider)
{
    bool hasNews = false;
    for (auto& day : m_categories.GetChangedDays({}, provider)) {
        auto page = GetUrl(
            session, FormatText("49/PID/%d/GetRSSNewsHeadline.rwxml?pid=%s&a=%d&b=1", day.date, provider, day.date));
        auto headlines = page ? ParseProviderHeadlines(*page, provider, day.date) : std::nullopt;
        // Three ends: stored headlines are told; a missing page or a failed insert marks the day
        // again; a page that came but can't be parsed isn't marked again.
        if (headlines && m_categories.InsertHeadlines({}, provider, *headlines)) {
            hasNews = true;
            m_events.CallBackNews({}, provider, day.date);
        } else if (!page || headlines)
            m_categories.SetChanged({}, provider, day.date); // the next round tries again
    }
    if (hasNews)
        m_categories.SaveInfoFile();
}

bool CRSSNewsSvcFetch::RefreshSymbols(HttpSession& session)
{
    for (auto& symbol : m_symbols.GetSymbols()) {
        // Taken for one symbol at a time, so that a pool reader can get in between two symbols of
        // a long round.
        std::lock_guard guard(m_symbolLock);
        if (!ForBatches(m_symbols.GetExpiredProviders(symbol),
                [&](const std::vector<CString>& batch) { return RefreshSymbol(session, symbol, batch); }))
            return false;
    }
    m_symbols.SaveInfoFileInTurn();
    return true;
}

// The server tells the newest day of all news first, then the symbol's days before it.
bool CRSSNewsSvcFetch::RefreshSymbol(HttpSession& session, const CString& symbol, const std::vector<CString>& providers)
{
    auto ids = JoinIds(providers);
    auto page = GetUrl(session, "49/PID/GetRSSNewsList.rwxml?pid=" + ids);
    if (!page)
        return false;
    if (auto newest = ParseProviderDates(*page)) {
        // With 20240315 as the newest day this asks for a=20240315 and b=30.
        page = GetUrl(session,
            FormatText("49/%s/GetRSSSymbolNewsList.rwxml?sid=%s&pid=%s&a=%08d&b=%d", SymbolPath(symbol), Encode(symbol),
                ids, FindLatestDate(*newest), SymbolDays));
        if (!page)
            return false;
        // Done for all providers asked, because InsertDates passes over those missing from the
        // reply. It waits for the second page, so that a failure before it leaves the expiry as it
        // was.
        if (!newest->expires.IsEmpty()) {
            for (auto& provider : providers)
                m_symbols.SetProviderExpire(newest->expires, symbol, provider);
        }
        if (auto reply = ParseSymbolProviderDates(*page)) {
            for (auto& provider : providers)
                InsertDates(*reply, symbol, provider);
        }
    }
    // Runs even when a list couldn't be parsed, for days marked in earlier rounds may still be
    // open.
    FetchSymbolHeadlines(session, symbol, providers);
    return true;
}

void CRSSNewsSvcFetch::FetchSymbolHeadlines(
    HttpSession& session, const CString& symbol, const std::vector<CString>& providers)
{
    std::vector<std::pair<CString, int>> changed;
    for (auto& provider : providers) {
        for (auto& day : m_symbols.GetChangedDays(symbol, provider))
            changed.emplace_back(provider, day.date);
    }
    // Also needed by minmax below, which must not get an empty range.
    if (changed.empty())
        return;
    // One request covers all changed days. If all are 20240315 it asks for 1 day; with 20240310
    // among them, for 30 days up to 20240315.
    auto [first, latest] = std::ranges::minmax(changed, {}, &std::pair<CString, int>::second);
    auto page = GetUrl(session,
        FormatText("49/%s/GetRSSSymbolNews.rwxml?sid=%s&pid=%s&ST=1&a=%d&b=%d", SymbolPath(symbol), Encode(symbol),
            JoinIds(providers), latest.second, first.second == latest.second ? 1 : SymbolDays));
    auto fetchAgain = [&](const std::vector<CString>& ids) { // in the next round
        for (auto& [provider, date] : changed) {
            if (std::ranges::find(ids, provider) != ids.end())
                m_symbols.SetChanged(symbol, provider, date);
        }
    };
    if (!page)
        return fetchAgain(providers);
    auto reply = ParseSymbolHeadlines(*page, symbol);
    if (!reply)
        return;
    for (auto& [provider, headlines] : *reply) {
        // Providers that weren't asked for are ignored. A failed insert marks the changed days of
        // that provider alone.
        if (std::ranges::find(providers, provider) != providers.end()
            && !m_symbols.InsertHeadlines(symbol, provider, headlines))
            fetchAgain({ provider });
    }
    // Told after all inserts, so that a receiver finds the whole reply in the cache.
    for (auto& [provider, date] : changed)
        m_events.CallBackNews(symbol, provider, date);
}
