/*
 * Keeps the latest alert message of each symbol and tells the pane when messages come or expire.
 * Signals from the service and the pane's expiry ticks become tasks on m_queue, which change the
 * messages under m_lock and notify the pane once the lock is released. The pane then fetches texts
 * and expired symbols under the same lock. Subscriptions follow the settings and whether the pane
 * is active; ending one also clears the messages.
 */
#include "panes/quote/QuotePaneSignalDataMgr.h"

#include "libs/quotes/RwProxy.h"

namespace {

// A message arrives somewhere between two ticks, so its first tick may come at once. With a tick
// every 15 seconds it is gone after 45 to 60 seconds.
constexpr int ExpiryTicks = 4; // after three to four of them
constexpr int LongestAgeSeconds = 60;

// They come by the thousand and say nothing of a single stock.
bool IsIgnoredAlert(const CString& alertId)
{
    // The bounds compare as text, which works because the numbers have equal width. The ending is
    // tested too, since "AL000150.US" also lies between them.
    return alertId >= "AL000146.TW" && alertId <= "AL000152.TW" && alertId.Right(3) == ".TW";
}

auto& Adapter()
{
    return CSignalCallBackDataAdapter::GetInstance();
}

}

void CQuotePaneSignalUIEventAdapter::OnSignalNotify(const char* change)
{
    RwAddMsgDataNotify(QuoteSignalData, change);
}

void CQuotePaneSignalUIEventAdapter::OnReload()
{
    ::PostMessage(m_pane, SignalResetMessage, 0, 0);
}

// ---- The pane's calls -------------------------------------------------------------------------------------------

void CQuotePaneSignalDataMgr::SetSignalUI(std::shared_ptr<IQuotePaneSignalUI> pane)
{
    {
        std::lock_guard lock(m_lock);
        // The pane is in place before the listener is added, so the first callback can already
        // reach it.
        m_pane = std::move(pane);
    }
    Adapter().AddListener(this);
}

void CQuotePaneSignalDataMgr::SetModeData(const Settings& settings)
{
    if (settings == m_settings)
        return;
    // This works from m_subscribedIds, not from the settings, and so withdraws exactly what was
    // asked for. Changed settings thus also drop the messages held so far.
    Unsubscribe();
    {
        std::lock_guard lock(m_lock);
        m_settings = settings;
    }
    Subscribe();
}

void CQuotePaneSignalDataMgr::Activate(bool isOn)
{
    // Calls that repeat the present state do nothing, so subscriptions don't pile up.
    if (std::exchange(m_isActive, isOn) != isOn)
        isOn ? Subscribe() : Unsubscribe();
}

void CQuotePaneSignalDataMgr::Subscribe()
{
    if (!m_isActive || !m_settings.isOn)
        return;
    m_subscribedIds = m_settings.alertIds;
    std::erase_if(m_subscribedIds, IsIgnoredAlert);
    // The colors must be stored before the adapter subscribes, because ProcessSignals drops alerts
    // that have none. They are looked up outside the lock to keep it short.
    std::map<CString, int> colorIds;
    for (auto& id : m_subscribedIds)
        colorIds.emplace(id, GetAlertColor(id));
    {
        std::lock_guard lock(m_lock);
        m_colorIds = std::move(colorIds);
    }
    Adapter().Subscribe(m_subscribedIds);
}

void CQuotePaneSignalDataMgr::Unsubscribe()
{
    // Signals still waiting in the queue find no colors after this and are dropped.
    Adapter().Unsubscribe(std::exchange(m_subscribedIds, {}));
    std::lock_guard lock(m_lock);
    m_colorIds.clear();
    m_messages.clear();
    m_expiredSymbols.clear();
}

void CQuotePaneSignalDataMgr::Reload()
{
    m_queue.Clear();
    Push([] { Adapter().Resubscribe(); });
}

void CQuotePaneSignalDataMgr::OnExpiryTick()
{
    Push([this] { ExpireMessages(); });
}

void CQuotePaneSignalDataMgr::Shutdown()
{
    // The listener goes first, so that callbacks stop adding tasks before the queue is stopped.
    // The destructor calls this again, so each step must bear a second run.
    Adapter().RemoveListener(this);
    Unsubscribe();
    m_queue.Stop(true);
    std::lock_guard lock(m_lock);
    m_pane.reset();
}

bool CQuotePaneSignalDataMgr::GetSignalTextAndKind(const CString& symbol, CString& text, int& colorId) const
{
    std::lock_guard lock(m_lock);
    auto found = m_messages.find(symbol);
    if (found == m_messages.end())
        return false;
    text = found->second.text;
    colorId = found->second.colorId;
    return true;
}

bool CQuotePaneSignalDataMgr::HasSignal(const CString& symbol) const
{
    std::lock_guard lock(m_lock);
    return m_messages.contains(symbol);
}

std::set<CString> CQuotePaneSignalDataMgr::TakeExpiredSymbols()
{
    std::lock_guard lock(m_lock);
    // Taking the set empties it, so an expiry is handed out once.
    return std::exchange(m_expiredSymbols, {});
}

// ---- Other threads ----------------------------------------------------------------------------------------------

void CQuotePaneSignalDataMgr::OnSignalCallBack(const CString&, const SignalItems& items)
{
    // The task holds its own copy of the items, as it runs after this call may have returned.
    Push([this, items] { ProcessSignals(items); });
}

void CQuotePaneSignalDataMgr::OnResubscribe()
{
    std::unique_lock lock(m_lock);
    if (!m_settings.isOn)
        return;
    m_messages.clear();
    auto pane = m_pane;
    lock.unlock();
    if (pane)
        pane->OnReload();
}

void CQuotePaneSignalDataMgr::Push(CTaskQueue::Task task)
{
    m_queue.Push(std::move(task));
    m_queue.Start();
}

void CQuotePaneSignalDataMgr::Notify(const char* change) const
{
    // The copied pointer keeps the pane's adapter alive during the call, even if Shutdown resets
    // m_pane meanwhile. The lock is released first, so the call can't block on it. OnResubscribe
    // does the same.
    std::unique_lock lock(m_lock);
    auto pane = m_pane;
    lock.unlock();
    if (pane)
        pane->OnSignalNotify(change);
}

void CQuotePaneSignalDataMgr::ProcessSignals(const SignalItems& items)
{
    // The first alert's clock serves for the whole batch, so items must not be empty.
    auto now = GetSignalClock(items.front()->alertId);
    auto hasNew = false;
    {
        std::lock_guard lock(m_lock);
        for (auto& item : items) {
            // Skipped are alerts not subscribed, those of another trade date, those below the
            // threshold and old ones: at second 36060 a signal from 36000 is dropped, one from
            // 36001 is kept.
            auto colorId = m_colorIds.find(item->alertId);
            if (colorId == m_colorIds.end() || item->tradeDate != now.date
                || now.seconds - item->time >= LongestAgeSeconds || !PassesThreshold(m_settings.conditions, *item))
                continue;
            // A symbol without a message gets a blank one with date and time 0, which the signal
            // then replaces. An older signal never replaces a newer one; at equal times the later
            // arrival wins.
            auto& message = m_messages[item->symbol];
            if (std::pair(item->tradeDate, item->time) < std::pair(message.tradeDate, message.time))
                continue;
            message = { item->time, item->tradeDate,
                item->timeText + " " + GetAlertTitle(m_settings.conditions, item->alertId, item->alertName),
                colorId->second, ExpiryTicks };
            hasNew = true;
        }
    }
    // A notification that the pane has yet to answer serves for these too.
    if (hasNew && !m_hasNewSignals.exchange(true))
        Notify(SignalsCame);
}

void CQuotePaneSignalDataMgr::ExpireMessages()
{
    auto hasExpired = false;
    {
        std::lock_guard lock(m_lock);
        for (auto message = m_messages.begin(); message != m_messages.end();) {
            if (--message->second.ticksLeft > 0) {
                ++message;
                continue;
            }
            // The symbol is noted before the erase, which destroys the key it is read from.
            m_expiredSymbols.insert(message->first);
            message = m_messages.erase(message);
            hasExpired = true;
        }
    }
    if (hasExpired)
        Notify(SignalsExpired);
}
