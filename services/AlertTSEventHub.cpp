/*
 * Hands each alert trade from the quote proxy to all registered listeners. The first listener to
 * come registers one callback with the proxy, and the last to go removes it. The callback captures
 * nothing and finds the hub through GetAlertTSEventHub.
 */
#include "services/AlertTSEventHub.h"

#include "libs/quotes/RwProxy.h"

CAlertTSEventHub& GetAlertTSEventHub()
{
    static CAlertTSEventHub hub;
    return hub;
}

bool CAlertTSEventHub::AddListener(ITSCallBackListener* listener)
{
    if (!listener)
        return false;
    std::unique_lock lock(m_lock);
    bool isFirst = m_listeners.empty();
    m_listeners.insert(listener);
    // Unlocked before the proxy is called: if that waited for a Fire in progress, the two would
    // block each other.
    lock.unlock();
    if (isFirst)
        RwAddAlertTSEvent([](const RwTradeTS* trade) { GetAlertTSEventHub().Fire(trade); });
    return true;
}

void CAlertTSEventHub::RemoveListener(ITSCallBackListener* listener)
{
    std::unique_lock lock(m_lock);
    bool wasLast = m_listeners.erase(listener) && m_listeners.empty();
    lock.unlock();
    if (wasLast)
        RwRemoveAlertTSEvent();
}

// The lock is held so that a listener can't end while it is called.
void CAlertTSEventHub::Fire(const RwTradeTS* trade)
{
    if (!trade)
        return;
    std::lock_guard lock(m_lock);
    for (auto* listener : m_listeners)
        listener->OnTSEvent(*trade);
}
