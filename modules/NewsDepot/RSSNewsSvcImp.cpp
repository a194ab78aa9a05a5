/*
 * Joins the two caches, the fetching and the clients' receivers into the one service of the
 * process. Client calls check the symbol or provider, answer from the caches and leave to m_fetch
 * what has to come from the server. Its threads report back through the CallBack methods, which
 * all pass through Tell, where m_receiversLock is held during the calls. The end goes in a fixed
 * order: receivers, threads, then the files.
 */
#include "modules/NewsDepot/RSSNewsSvcImp.h"

#include "platform/file/path.h"

#include <algorithm>

namespace {

constexpr int DefaultDays = 30;

std::unique_ptr<CRSSNewsSvcImp> s_service;

// Beside the configuration folder.
CString CacheFolder(const CString& configFolder)
{
    // "C:\App\Config\User" gives "C:\App\SvrData\CacheRSSNews\". A path without "\Config" gets the
    // folders added at its end.
    auto config = configFolder.Find("\\Config");
    return (config < 0 ? configFolder : configFolder.Left(config)) + "\\SvrData\\CacheRSSNews\\";
}

// Receivers get the symbol with '*' where the caches have '_': "AB_C" becomes "AB*C". The
// parameter is a copy, so the caller's symbol keeps its form.
CString ForClients(CString symbol)
{
    symbol.Replace('_', '*');
    return symbol;
}

}

// ---- The one service ------------------------------------------------------------------------------------------------

IWVRSSNewsSvc* RwGetWVRSSNewsSvc(const CString& type, const CString& language, const CString& configFolder)
{
    // The type counts at the first call alone.
    if (!s_service)
        s_service = std::make_unique<CRSSNewsSvcImp>(type, language, configFolder);
    else
        s_service->Reconfigure(language, configFolder);
    // The object stays owned here; the pointer is good until RwReleaseWVRSSNewsSvc, whoever calls
    // that.
    return s_service.get();
}

void RwReleaseWVRSSNewsSvc(IWVRSSNewsSvc** service)
{
    // Ends the one service whatever the argument points to; the argument is just set to null and
    // must not be null itself.
    s_service = nullptr;
    *service = nullptr;
    NewsLog()(LogInformation).Write("RSSNews Exit");
}

void RwRSSNewsSvcSetServerTime(int date, int time)
{
    if (s_service)
        s_service->SetServerTime(date, time);
}

void RwRSSNewsSvc_UpdateProviderCache()
{
    if (s_service)
        s_service->UpdateProviderCache();
}

void RwRSSNewsSvc_UpdateSymbolCache(const CString& symbol)
{
    if (s_service)
        s_service->UpdateSymbolCache(symbol);
}

// ---- Life -----------------------------------------------------------------------------------------------------------

CRSSNewsSvcImp::CRSSNewsSvcImp(const CString& type, const CString& language, const CString& configFolder)
{
    NewsLog().storage(GetProgramFolder() + "\\Log", "NewsDepot", "RSSNews", FALSE);
    m_fetch.SetType(type);
    m_fetch.SetLanguage(language);
    auto folder = CacheFolder(configFolder);
    CreateFolder(folder);
    // The list's type is spelled out because pointers to two different classes don't yield a
    // common one by themselves.
    for (CNewsCache* cache : std::initializer_list<CNewsCache*> { &m_categories, &m_symbols }) {
        // The folder has to be known before the info file is read from it.
        cache->SetFolder(folder);
        cache->LoadInfoFile();
    }
    NewsLog()(LogInformation).Write("RSSNews Init");
}

CRSSNewsSvcImp::~CRSSNewsSvcImp()
{
    {
        // Waits for a Tell that is under way. After the list is cleared, threads that still run
        // find nobody to call.
        std::lock_guard guard(m_receiversLock);
        m_receivers.clear();
    }
    // The threads must have ended before the caches are saved, or what they store last would be
    // missing from the files.
    m_fetch.End();
    m_categories.SaveInfoFile();
    m_symbols.SaveInfoFile();
}

void CRSSNewsSvcImp::Reconfigure(const CString& language, const CString& configFolder)
{
    // Counts from the next page on; nothing is fetched again because of it here.
    m_fetch.SetLanguage(language);
    auto folder = CacheFolder(configFolder);
    CreateFolder(folder);
    m_categories.SetFolder(folder);
    m_symbols.SetFolder(folder);
}

void CRSSNewsSvcImp::SetServerTime(int date, int time)
{
    // Only both at -1 ask the server; any other pair is taken as it is.
    if (date != -1 || time != -1)
        return SetServerClock(date, time);
    // Until the answer comes, and also if it fails, the clock stays in this state.
    ResetServerClock();
    m_fetch.QueryServerTime(SetServerClock);
}

void CRSSNewsSvcImp::SetConnectInfo(const CString& server, const CString&, const CString& cookie)
{
    // Must come before the clock is asked, since GetUrl sends nothing without a server. The user's
    // name isn't used.
    m_fetch.SetServer(server, cookie);
    SetServerTime(-1, -1);
}

bool CRSSNewsSvcImp::Start()
{
    m_fetch.Start(m_period);
    return true;
}

// ---- Receivers ------------------------------------------------------------------------------------------------------

void CRSSNewsSvcImp::AddEvent(IWVRSSNewsSvcEvent* receiver)
{
    std::lock_guard guard(m_receiversLock);
    // Added twice, a receiver is still told once.
    if (std::ranges::find(m_receivers, receiver) == m_receivers.end())
        m_receivers.push_back(receiver);
}

void CRSSNewsSvcImp::RemoveEvent(IWVRSSNewsSvcEvent* receiver)
{
    // Tell holds this lock while it calls, so a removal from another thread returns only after the
    // running call has ended.
    std::lock_guard guard(m_receiversLock);
    std::erase(m_receivers, receiver);
}

void CRSSNewsSvcImp::Tell(const CString& line, const std::function<void(IWVRSSNewsSvcEvent&)>& call)
{
    std::lock_guard guard(m_receiversLock);
    // Goes over a copy, so that a change of m_receivers during a call doesn't upset the loop. The
    // check below skips a receiver that was removed meanwhile, whose pointer may no longer be
    // valid.
    for (auto* receiver : std::vector(m_receivers)) {
        if (std::ranges::find(m_receivers, receiver) == m_receivers.end())
            continue;
        NewsLog()(LogInformation).Write(line);
        try {
            call(*receiver);
        } catch (const std::exception&) {
            // The one that threw is dropped, and the rest are still told.
            std::erase(m_receivers, receiver);
        }
    }
}

void CRSSNewsSvcImp::CallBackInfoDatas()
{
    Tell("[CallBack InfoDatas]", [](auto& receiver) { receiver.OnCategoryChange(); });
}

void CRSSNewsSvcImp::CallBackNews(const CString& symbol, const CString& provider, int date)
{
    // Tell makes its calls before it returns, so the references captured here stay valid.
    if (symbol.IsEmpty())
        return Tell(FormatText("[CallBack ProviderNews]: PID=%s, Date=%d", provider, date),
            [&](auto& receiver) { receiver.OnProviderHeadLineChange_Date(provider, date); });
    auto name = ForClients(symbol);
    Tell(FormatText("[CallBack SymbolNews]: PID=%s, SID=%s, Date=%d", provider, name, date),
        [&](auto& receiver) { receiver.OnSymbolNewsHeadLineChange_Date(provider, name, date); });
}

void CRSSNewsSvcImp::CallBackContent(const CString& symbol, const CString& provider, int date, int number)
{
    if (symbol.IsEmpty())
        return Tell(FormatText("[CallBack ProviderContent]: PID=%s, Date=%d, Seqno=%d", provider, date, number),
            [&](auto& receiver) { receiver.OnNewsContentChange(provider, date, number); });
    auto name = ForClients(symbol);
    Tell(FormatText("[CallBack SymbolContent]: PID=%s, SID=%s, Date=%d, Seqno=%d", provider, name, date, number),
        [&](auto& receiver) { receiver.OnSymbolNewsContentChange(provider, name, date, number); });
}

void CRSSNewsSvcImp::GetTotalHeadLine_async(const CString& provider, int request)
{
    // Captured by value, as the task runs later on another thread. The request's number goes along
    // as the key by which GetTotalHeadLine_cancel removes it. All receivers are told and know
    // their own by the number.
    m_requests.Add(
        [=, this] {
            Tell(FormatText("[CallBack ProviderReady]: PID=%s CID=%d", provider, request),
                [&](auto& receiver) { receiver.OnGetTotalHeadLineReq(provider, request); });
        },
        request);
}

void CRSSNewsSvcImp::GetTotalHeadLine_cancel(int request)
{
    if (auto count = m_requests.Remove(request))
        NewsLog()(LogInformation).Write("[Remove Req]: CID=%d Count=%d", request, count);
}

// ---- Providers and symbols ------------------------------------------------------------------------------------------

void CRSSNewsSvcImp::ResetProviders(const CString& providers)
{
    for (auto& id : SplitIds(providers))
        m_categories.ClearRequestMark({}, id);
}

bool CRSSNewsSvcImp::RefSymbol(const CString& symbol, const CString& providers)
{
    // A copy, because ValidateSymbol may change what it is given; the checked form is what goes
    // on. False also means that the fetching hasn't started.
    auto name = symbol;
    return ValidateSymbol(name) && m_fetch.RequestSymbol(name, providers);
}

bool CRSSNewsSvcImp::RefSymbolEx(const CString& symbol, const CString& providers)
{
    auto name = symbol;
    if (!ValidateSymbol(name))
        return false;
    for (auto& id : SplitIds(providers))
        m_symbols.ClearRequestMark(name, id);
    return true;
}

void CRSSNewsSvcImp::UpdateSymbolCache(const CString& symbol)
{
    auto name = symbol;
    if (ValidateSymbol(name))
        m_fetch.UpdateSymbol(name);
}

bool CRSSNewsSvcImp::Select(
    const CString& symbol, const CString& provider, int date, const HeadlineFilter& filter, NewsHeadlines& headlines)
{
    // The cast gives both branches the common base type. An empty symbol selects the news of
    // providers.
    auto& cache = symbol.IsEmpty() ? static_cast<CNewsCache&>(m_categories) : m_symbols;
    // A provider that isn't plain is refused before the cache is asked, and the list stays as it
    // was.
    return IsPlainProvider(provider) && cache.GetHeadLines(symbol, provider, date, filter, headlines);
}

bool CRSSNewsSvcImp::SelectSymbol(
    CString symbol, const CString& provider, int date, const HeadlineFilter& filter, NewsHeadlines& headlines)
{
    return ValidateSymbol(symbol) && Select(symbol, provider, date, filter, headlines);
}

bool CRSSNewsSvcImp::GetSymbolNewsHeadLine_Dates(
    const CString& provider, const CString& symbol, int date, int days, NewsHeadlines& headlines)
{
    auto name = symbol;
    // Date and days are filled in separately: 0 and 7 mean the 7 days up to today, 20240315 and 0
    // the 30 days up to that date.
    return ValidateSymbol(name)
        && m_symbols.GetHeadLine_Dates(
            name, provider, date ? date : ExpireStamp::Now().date, days ? days : DefaultDays, headlines);
}

NewsText CRSSNewsSvcImp::GetContent(const CString& symbol, const CString& provider, int date, int number, CString& text)
{
    if (!IsPlainProvider(provider))
        return NewsText::Failed;
    auto& cache = symbol.IsEmpty() ? static_cast<CNewsCache&>(m_categories) : m_symbols;
    bool isFound = cache.GetNewsContent(symbol, provider, date, number, text);
    // A stored text that isn't old needs no request.
    if (isFound && !cache.IsContentOld(symbol, provider, date, number))
        return NewsText::Found;
    // An old text is handed out at once while a new one is fetched; an event follows if that
    // differs. Without a stored text the caller gets the answer itself: Requested, or how the last
    // try ended.
    auto answer = m_fetch.RequestContent(symbol, provider, date, number);
    return isFound ? NewsText::Found : answer;
}

NewsText CRSSNewsSvcImp::GetSymbolNewsContent(
    const CString& provider, const CString& symbol, int date, int number, CString& text)
{
    auto name = symbol;
    return ValidateSymbol(name) ? GetContent(name, provider, date, number, text) : NewsText::Failed;
}
