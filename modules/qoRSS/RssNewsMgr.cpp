/*
 * Stands between the news service and the windows that show its news. Windows book a symbol, or
 * the empty symbol for the news of all chosen providers, and are told of changes through their
 * observer. Headline changes are gathered in m_changes and passed on by the notifier's timer,
 * while news texts and finished headline lists go out at once. Bookings, tasks, changes and the
 * choice of providers are shared between threads under m_lock, which is released before a window
 * or the service is called about them. Init connects all this and Finit takes it down, but
 * bookings outlast both.
 */
#include "modules/qoRSS/RssNewsMgr.h"

#include "libs/program/Common.h"
#include "modules/NewsDepot/Records.h"
#include "modules/qoRSS/RSSNewsDataMgr.h"
#include "modules/qoRSS/RSSNewsSettingDlg.h"
#include "platform/res/module.h"

#include <algorithm>

extern "C" const ResourceTable* qoRSSResources();

namespace {

constexpr std::chrono::milliseconds NotifyPeriod { 500 }; // windows hear of a change within a second

}

CRssNewsMgr::~CRssNewsMgr()
{
    Finit();
}

// ---- Life -----------------------------------------------------------------------------------------------------------

bool CRssNewsMgr::Init(const NewsLogin& login)
{
    // Finit leaves m_bookings and m_providers alone, so windows stay booked over a new login and
    // the former choice can still be read below.
    Finit();
    auto oldProviders = GetProviderIDs();
    auto* service = RwGetWVRSSNewsSvc(login.applicationId, login.language, login.programFolder + "\\Config");
    m_service = service;
    {
        std::lock_guard guard(m_lock);
        m_categories = GetCategories();
    }
    // Has to come before AddEvent and Start, because the service's reports are checked against
    // m_providers.
    LoadSelection(login);
    m_notifier = std::make_unique<NewsWorker>(NotifyPeriod, [this] { TellChanges(); });
    service->AddEvent(this);
    service->SetConnectInfo(login.server, login.user, login.cookie);
    bool isStarted = service->Start();
    // A first login has no former choice and clears nothing. If the choice differs from the one
    // before, the windows still show news of the old providers and must drop them.
    bool isOthersChoice = !oldProviders.IsEmpty() && GetProviderIDs() != oldProviders;
    // The loop runs over a copy, as both Tell and Request may remove an observer from m_bookings.
    for (auto& booking : GetBookings()) {
        if (isOthersChoice)
            Tell(booking.observer, [](auto& window) { window.OnNewsClear({}); });
        Request(booking);
    }
    return isStarted;
}

void CRssNewsMgr::LoadSelection(const NewsLogin& login)
{
    // The store is for the windows' thread alone; m_providers is the copy that other threads read
    // under the lock.
    auto& store = CRSSNewsDataMgr::Instance();
    store.SetAuthorizedExch(login.isAuthorized);
    store.SetRSSNewsSels({});
    bool hasDefaultChoice = false;
    if (login.isAuthorized) {
        store.InitFolderPath(login.userFolder + "\\Data");
        // Remembered in m_hasDefaultChoice, because the categories may not have arrived yet.
        // OnCategoryChange then works out the default anew.
        hasDefaultChoice = !store.Load();
        if (hasDefaultChoice)
            store.SetRSSNewsSels(DefaultSelection(GetCategories()));
    }
    std::lock_guard guard(m_lock);
    m_hasDefaultChoice = hasDefaultChoice;
    m_providers = JoinIds(store.GetRSSNewsSels());
}

void CRssNewsMgr::Finit()
{
    auto* service = m_service.load();
    if (!service)
        return;
    // Their threads ask the service until they have ended.
    service->RemoveEvent(this);
    // m_lock must not be held here: TellChanges takes it on the worker's thread, and ending the
    // worker may have to wait for that.
    m_notifier = nullptr;
    // Cleared before the release, so that calls from now on find no service.
    m_service = nullptr;
    RwReleaseWVRSSNewsSvc(&service);
    std::lock_guard guard(m_lock);
    m_categories.clear();
    m_tasks.clear();
    m_changes.clear();
    m_refreshing.clear();
}

// Asks the service itself, not m_categories, and takes no lock, which lets Init call it while
// holding m_lock.
std::vector<CNewsCategoryInfo> CRssNewsMgr::GetCategories() const
{
    std::vector<CNewsCategoryInfo> categories;
    auto* service = m_service.load();
    for (int i = 0, count = service ? service->GetCategoryCount() : 0; i < count; ++i)
        categories.push_back(service->GetCategory(i));
    return categories;
}

bool CRssNewsMgr::SetServerTime(int date, int time)
{
    if (!m_service)
        return false;
    RwRSSNewsSvcSetServerTime(date, time);
    return true;
}

// ---- Who is told ----------------------------------------------------------------------------------------------------

// Whoever fails is told nothing more.
template <class Call> void CRssNewsMgr::Tell(const NewsObserver& observer, Call call)
{
    // Callers must not hold m_lock: RemoveNotify takes it, and a window may call back into this
    // class.
    try {
        call(*observer);
    } catch (const std::exception& error) {
        NewsLog()(LogError).Write("qoRSSMgr: %s", error.what());
        RemoveNotify(observer);
    }
}

template <class Call> void CRssNewsMgr::Tell(const std::vector<NewsObserver>& observers, Call call)
{
    for (auto& observer : observers)
        Tell(observer, call);
}

std::vector<CRssNewsMgr::Booking> CRssNewsMgr::GetBookings() const
{
    std::lock_guard guard(m_lock);
    return m_bookings;
}

std::vector<NewsObserver> CRssNewsMgr::ObserversOf(const CString& symbol) const
{
    std::vector<NewsObserver> observers;
    for (auto& booking : GetBookings()) {
        // Case doesn't count, so news for "abc" reaches a booking of "ABC". An empty symbol finds
        // the windows that show all chosen providers.
        if (booking.symbol.CompareNoCase(symbol) == 0)
            observers.push_back(booking.observer);
    }
    return observers;
}

// False for a null observer, for a pair already booked and for a symbol the service refuses.
// Without a service the booking is just kept, and Init asks for its news later.
bool CRssNewsMgr::AddNotify(const NewsObserver& observer, const CString& symbol)
{
    if (!observer)
        return false;
    {
        std::lock_guard guard(m_lock);
        if (std::ranges::any_of(
                m_bookings, [&](auto& booking) { return booking.observer == observer && booking.symbol == symbol; }))
            return false;
        // Booked before the request, so that changes reported in the meantime find the window.
        m_bookings.push_back({ observer, symbol });
    }
    return !m_service || Request({ observer, symbol });
}

// Needs a running service.
bool CRssNewsMgr::Request(const Booking& booking)
{
    auto* service = m_service.load();
    auto providers = GetProviderIDs();
    if (booking.symbol.IsEmpty())
        service->RequestProvider(providers);
    else if (!service->RefSymbol(booking.symbol, providers)) {
        // Ends all bookings of this observer, not just the one for the refused symbol.
        RemoveNotify(booking.observer);
        return false;
    }
    TellStored(booking);
    return true;
}

void CRssNewsMgr::TellStored(const Booking& booking)
{
    if (booking.symbol.IsEmpty())
        return StartTotal(booking.observer);
    // Date 0 stands for all days rather than a single one.
    Tell(booking.observer, [&](auto& window) { window.OnSymbolNewsChange(GetProviderIDs(), booking.symbol, 0); });
}

void CRssNewsMgr::RemoveNotify(const NewsObserver& observer)
{
    std::vector<CString> symbols;
    std::vector<int> tasks;
    CString providers;
    {
        std::lock_guard guard(m_lock);
        providers = m_providers;
        // The conditions also collect what they erase, so that the service can be called after the
        // lock is released.
        std::erase_if(m_bookings,
            [&](auto& booking) { return booking.observer == observer && (symbols.push_back(booking.symbol), true); });
        // Symbols still booked by others stay with the service. If X has A and B and Y has B,
        // removing X gives up only A.
        std::erase_if(symbols,
            [&](auto& symbol) { return std::ranges::find(m_bookings, symbol, &Booking::symbol) != m_bookings.end(); });
        std::erase_if(m_tasks,
            [&](auto& task) { return task.second.observer == observer && (tasks.push_back(task.first), true); });
    }
    auto* service = m_service.load();
    if (!service)
        return;
    for (auto task : tasks)
        service->GetTotalHeadLine_cancel(task);
    for (auto& symbol : symbols) {
        if (symbol.IsEmpty())
            service->ResetProviders(providers);
        else
            service->RefSymbolEx(symbol, providers);
    }
}

void CRssNewsMgr::UIRefresh(const NewsObserver& observer)
{
    auto bookings = GetBookings();
    // Takes the observer's first booking if it has several.
    auto booking = std::ranges::find(bookings, observer, &Booking::observer);
    if (!m_service || booking == bookings.end())
        return;
    bool isAsked = false;
    {
        std::lock_guard guard(m_lock);
        // insert fails while an earlier refresh of the symbol is still open, so a second press
        // doesn't ask the service again. AddChange closes the refresh.
        isAsked = !m_refreshing.insert(booking->symbol).second;
    }
    if (!isAsked && booking->symbol.IsEmpty())
        RwRSSNewsSvc_UpdateProviderCache();
    else if (!isAsked)
        RwRSSNewsSvc_UpdateSymbolCache(booking->symbol);
    // What is stored is shown right away; fresh news follows as changes.
    TellStored(*booking);
}

void CRssNewsMgr::AddChange(const Change& change)
{
    std::lock_guard guard(m_lock);
    // A set, so the same provider, symbol and date reported ten times within a period makes one
    // notice.
    m_changes.insert(change);
    m_refreshing.erase(change.symbol);
}

void CRssNewsMgr::TellChanges()
{
    std::set<Change> changes;
    {
        std::lock_guard guard(m_lock);
        // Takes the whole batch under a short lock; changes that arrive during the telling wait
        // for the next round.
        changes.swap(m_changes);
    }
    for (auto& [provider, symbol, date] : changes) {
        if (symbol.IsEmpty())
            Tell(ObserversOf({}), [&](auto& window) { window.OnProviderNewsChange(provider, date); });
        else
            Tell(ObserversOf(symbol), [&](auto& window) { window.OnSymbolNewsChange(provider, symbol, date); });
    }
}

// ---- All headlines for a window -------------------------------------------------------------------------------------

void CRssNewsMgr::StartTotal(const NewsObserver& observer)
{
    // With no providers chosen there is no task, and the window isn't told anything.
    auto providers = SplitIds(GetProviderIDs());
    if (providers.empty())
        return;
    int id = 0;
    {
        std::lock_guard guard(m_lock);
        id = ++m_lastTask;
        // Entered before the first request goes out, as an answer that finds no task is dropped.
        m_tasks[id] = { observer, { providers.begin(), providers.end() }, {} };
    }
    // The set matches pending: ids P, Q, P make two requests and two awaited answers.
    for (auto& provider : std::set(providers.begin(), providers.end()))
        m_service.load()->GetTotalHeadLine_async(provider, id);
}

void CRssNewsMgr::OnGetTotalHeadLineReq(const CString& provider, int request)
{
    auto* service = m_service.load();
    NewsHeadlines headlines;
    if (service)
        service->GetTotalHeadLine(provider, headlines); // one that fails has none
    Task task;
    {
        std::lock_guard guard(m_lock);
        auto found = m_tasks.find(request);
        // Cancelled tasks are no longer found, and a provider that answers twice is erased only
        // once, so neither adds headlines.
        if (found == m_tasks.end() || !found->second.pending.erase(provider))
            return;
        std::ranges::move(headlines, std::back_inserter(found->second.headlines));
        // With P and Q pending, P's answer leaves Q and returns; Q's answer empties the set and
        // sends the headlines of both. A provider that failed counts as answered too, or the
        // window would wait forever.
        if (!found->second.pending.empty())
            return;
        // Moved out so that the window is told without the lock.
        task = std::move(found->second);
        m_tasks.erase(found);
    }
    Tell(task.observer, [&](auto& window) { window.OnTotalHeadline(task.headlines); });
}

// ---- What the service tells -----------------------------------------------------------------------------------------

void CRssNewsMgr::OnCategoryChange()
{
    auto* service = m_service.load();
    if (!service)
        return;
    auto categories = GetCategories();
    bool isFirst = false;
    {
        std::lock_guard guard(m_lock);
        // Before the first categories the default choice was empty and StartTotal did nothing, so
        // the full lists are started now. Later changes don't repeat them.
        isFirst = m_categories.empty();
        m_categories = categories;
        // A choice the user made is left as it is.
        if (m_hasDefaultChoice)
            m_providers = JoinIds(DefaultSelection(categories));
    }
    // Providers that were unknown until now are asked for again.
    auto providers = GetProviderIDs();
    for (auto& booking : GetBookings()) {
        if (!booking.symbol.IsEmpty())
            service->RefSymbol(booking.symbol, providers);
        else if (isFirst)
            StartTotal(booking.observer);
        Tell(booking.observer, [](auto& window) { window.OnCategoryUpdate(); });
    }
    // Once for all windows with the empty symbol, and only if one is left after the telling.
    if (!ObserversOf({}).empty())
        service->RequestProvider(providers);
}

void CRssNewsMgr::OnProviderHeadLineChange_Date(const CString& provider, int date)
{
    auto* service = m_service.load();
    NewsHeadlines headlines;
    if (!service || !IsInProviderIDs(provider) || !service->GetHeadLine_Date(provider, date, headlines))
        return;
    // The notice with date 0 makes windows take all days afresh, as a notice for the day alone has
    // no headlines to show. It doesn't wait for the timer.
    if (headlines.empty()) // the day is gone
        Tell(ObserversOf({}), [&](auto& window) { window.OnProviderNewsChange(provider, 0); });
    AddChange({ provider, {}, date });
}

void CRssNewsMgr::OnSymbolNewsHeadLineChange_Date(const CString& provider, const CString& symbol, int date)
{
    auto* service = m_service.load();
    // Without a window for the symbol, nothing is fetched or queued.
    auto observers = ObserversOf(symbol);
    NewsHeadlines headlines;
    if (!service || observers.empty() || !service->GetSymbolNewsHeadLine_Date(provider, symbol, date, headlines))
        return;
    if (headlines.empty())
        Tell(observers, [&](auto& window) { window.OnSymbolNewsChange(provider, symbol, 0); });
    AddChange({ provider, symbol, date });
}

void CRssNewsMgr::OnNewsContentChange(const CString& provider, int date, int number)
{
    auto* service = m_service.load();
    CString text;
    if (service && IsInProviderIDs(provider)
        && service->GetNewsContent(provider, date, number, text) != NewsText::Requested)
        Tell(ObserversOf({}), [&](auto& window) { window.OnProviderContentReady(provider, date, number, text); });
}

void CRssNewsMgr::OnSymbolNewsContentChange(const CString& provider, const CString& symbol, int date, int number)
{
    auto* service = m_service.load();
    auto observers = ObserversOf(symbol);
    CString text;
    if (service && !observers.empty()
        && service->GetSymbolNewsContent(provider, symbol, date, number, text) != NewsText::Requested)
        Tell(observers, [&](auto& window) { window.OnSymbolContentReady(provider, symbol, date, number, text); });
}

// ---- The user's choice ----------------------------------------------------------------------------------------------

CString CRssNewsMgr::GetProviderIDs() const
{
    std::lock_guard guard(m_lock);
    return m_providers;
}

bool CRssNewsMgr::IsInProviderIDs(const CString& providers) const
{
    // All ids must be chosen: with P and Q chosen, "P" passes but P together with R doesn't. An
    // empty list passes.
    auto chosen = SplitIds(GetProviderIDs());
    return std::ranges::all_of(
        SplitIds(providers), [&](auto& id) { return std::ranges::find(chosen, id) != chosen.end(); });
}

bool CRssNewsMgr::FindSettingXML() const
{
    return CRSSNewsDataMgr::Instance().FindSettingXML();
}

void CRssNewsMgr::RefreshProviderIDs(const CString& providers)
{
    auto* service = m_service.load();
    if (!service)
        return;
    CString old;
    {
        std::lock_guard guard(m_lock);
        // Swapped before the old providers are given up, so late reports about them already fail
        // IsInProviderIDs. From here on OnCategoryChange no longer puts the default in place of
        // this choice.
        old = std::exchange(m_providers, providers);
        m_hasDefaultChoice = false;
    }
    // The service has to be given the old ids here, since m_providers already holds the new ones.
    service->ResetProviders(old);
    auto bookings = GetBookings();
    for (auto& booking : bookings) {
        if (!booking.symbol.IsEmpty())
            service->RefSymbolEx(booking.symbol, old);
        Tell(booking.observer, [](auto& window) { window.OnNewsClear({}); });
    }
    // An empty choice ends with cleared windows and no requests.
    if (providers.IsEmpty())
        return;
    if (!ObserversOf({}).empty())
        service->RequestProvider(providers);
    for (auto& booking : bookings) {
        if (booking.symbol.IsEmpty()) {
            Tell(booking.observer, [&](auto& window) { window.OnProviderNewsChange(providers, 0); });
            continue;
        }
        service->RefSymbol(booking.symbol, providers);
        Tell(booking.observer, [&](auto& window) { window.OnSymbolNewsChange(providers, booking.symbol, 0); });
    }
}

// Doesn't apply the choice, which is the work of RefreshProviderIDs. Without OK, providers stays
// untouched.
bool CRssNewsMgr::ShowRSSNewsSettingDlg(CWnd* parent, const CString& userFolder, CString& providers)
{
    if (!m_service)
        return false;
    AFX_MANAGE_STATE(qoRSSResources());
    auto& store = CRSSNewsDataMgr::Instance();
    store.InitFolderPath(userFolder + "\\Data");
    // Rereads the file so that the dialog starts from what is stored. The result may be ignored,
    // as the dialog turns to DefaultSelection when there is no file.
    store.Load();
    CRSSNewsSettingDlg dialog(GetCategories(), parent);
    if (qoDoModal(&dialog) != IDOK)
        return false;
    providers = JoinIds(store.GetRSSNewsSels());
    return true;
}

// ---- Questions ------------------------------------------------------------------------------------------------------

CString CRssNewsMgr::GetNewsProviderName(const CString& provider) const
{
    std::lock_guard guard(m_lock);
    for (auto& category : m_categories) {
        // Looks for the provider's id but gives the name of the category that lists it, the first
        // if there are several.
        if (std::ranges::any_of(
                category.providers, [&](auto& listed) { return listed.first.CompareNoCase(provider) == 0; }))
            return category.name;
    }
    return {};
}

bool CRssNewsMgr::PullProviderNewsHeadline_Date(const CString& providers, int date, NewsHeadlines& headlines)
{
    headlines.clear();
    auto* service = m_service.load();
    bool isComplete = service;
    for (auto& provider : service ? SplitIds(providers) : std::vector<CString>())
        isComplete &= date > 0 ? service->GetHeadLine_Date(provider, date, headlines)
                               : service->GetTotalHeadLine(provider, headlines);
    return isComplete;
}

bool CRssNewsMgr::PullSymbolNewsHeadline_Date(
    const CString& providers, const CString& symbol, int date, NewsHeadlines& headlines)
{
    headlines.clear();
    auto* service = m_service.load();
    bool isComplete = service;
    // An empty list of providers means the user's choice, and negative dates count as 0.
    for (auto& provider :
        service ? SplitIds(providers.IsEmpty() ? GetProviderIDs() : providers) : std::vector<CString>())
        isComplete &= service->GetSymbolNewsHeadLine_Date(provider, symbol, std::max(date, 0), headlines);
    return isComplete;
}

NewsText CRssNewsMgr::GetNewsContent(const CString& provider, int date, int number, CString& text)
{
    // A provider outside the choice fails at once, without asking the service. After Requested,
    // the text reaches the windows through OnNewsContentChange.
    auto* service = m_service.load();
    return service && IsInProviderIDs(provider) ? service->GetNewsContent(provider, date, number, text)
                                                : NewsText::Failed;
}

NewsText CRssNewsMgr::GetSymbolNewsContent(
    const CString& provider, const CString& symbol, int date, int number, CString& text)
{
    auto* service = m_service.load();
    return service && IsInProviderIDs(provider) ? service->GetSymbolNewsContent(provider, symbol, date, number, text)
                                                : NewsText::Failed;
}
