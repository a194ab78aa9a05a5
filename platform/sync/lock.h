#pragma once

#include "platform/base/types.h"

#include <condition_variable>
#include <mutex>

constexpr DWORD INFINITE = 0xFFFFFFFF;

// What CSingleLock can hold.
class CSyncObject {
public:
    CSyncObject() = default;
    CSyncObject(const CSyncObject&) = delete;
    CSyncObject& operator=(const CSyncObject&) = delete;
    virtual ~CSyncObject() = default;

    // FALSE: not within the time.
    virtual BOOL Lock(DWORD timeoutMs = INFINITE) = 0;
    virtual BOOL Unlock() = 0;
};

// A lock that its own thread may take again.
class CCriticalSection : public CSyncObject {
public:
    BOOL Lock(DWORD timeoutMs = INFINITE) override;
    BOOL Unlock() override;
    BOOL TryLock() { return m_mutex.try_lock(); }

private:
    std::recursive_timed_mutex m_mutex;
};

// Holds an object for a scope, or for less.
class CSingleLock {
public:
    explicit CSingleLock(CSyncObject* object, BOOL takeNow = FALSE)
        : m_object(object)
    {
        if (takeNow)
            Lock();
    }
    CSingleLock(const CSingleLock&) = delete;
    CSingleLock& operator=(const CSingleLock&) = delete;
    ~CSingleLock() { Unlock(); }

    BOOL Lock(DWORD timeoutMs = INFINITE) { return m_isLocked = m_object->Lock(timeoutMs); }
    BOOL Unlock() { return m_isLocked && m_object->Unlock() && (m_isLocked = FALSE, TRUE); }
    BOOL IsLocked() const { return m_isLocked; }

private:
    CSyncObject* m_object;
    BOOL m_isLocked = FALSE;
};

// Many readers or one writer. A waiting writer goes before readers that come later. A shared hold never becomes an
// exclusive one; the writer may take shared holds and give them back. Unlock() ends an exclusive hold.
class CReadWriteLock : public CCriticalSection {
public:
    void LockShared();
    void UnlockShared();
    void LockExclusive();

private:
    std::mutex m_readersLock;
    std::condition_variable m_readersLeft;
    int m_readers = 0;
};

class CReadWriteLockGuard {
public:
    CReadWriteLockGuard(CReadWriteLock* lock, BOOL isShared)
        : m_lock(lock)
        , m_isShared(isShared)
    {
        if (m_isShared)
            m_lock->LockShared();
        else
            m_lock->LockExclusive();
    }
    CReadWriteLockGuard(const CReadWriteLockGuard&) = delete;
    CReadWriteLockGuard& operator=(const CReadWriteLockGuard&) = delete;
    ~CReadWriteLockGuard()
    {
        if (m_isShared)
            m_lock->UnlockShared();
        else
            m_lock->Unlock();
    }

private:
    CReadWriteLock* m_lock;
    BOOL m_isShared;
};
