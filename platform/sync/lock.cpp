/*
 * A writer keeps the inherited mutex for its whole hold, while a reader passes through it only to
 * be counted in m_readers.
 */
#include "platform/sync/lock.h"

#include <chrono>

BOOL CCriticalSection::Lock(DWORD timeoutMs)
{
    if (timeoutMs != INFINITE)
        return m_mutex.try_lock_for(std::chrono::milliseconds(timeoutMs));
    m_mutex.lock();
    return TRUE;
}

BOOL CCriticalSection::Unlock()
{
    m_mutex.unlock();
    return TRUE;
}

void CReadWriteLock::LockShared()
{
    CSingleLock entry(this, TRUE);
    std::lock_guard lock(m_readersLock);
    ++m_readers;
}

void CReadWriteLock::UnlockShared()
{
    std::lock_guard lock(m_readersLock);
    if (--m_readers == 0)
        m_readersLeft.notify_one();
}

void CReadWriteLock::LockExclusive()
{
    Lock();
    // The mutex stays held during the wait, so new readers stop in LockShared.
    std::unique_lock lock(m_readersLock);
    m_readersLeft.wait(lock, [this] { return m_readers <= 0; });
}
