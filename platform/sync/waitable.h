#pragma once

#include "platform/sync/lock.h"

#include <initializer_list>
#include <memory>
#include <span>

// Everything a thread can wait for: events, mutexes, semaphores, threads, processes. A handle is a number that never
// returns during a run, so that a closed one is harmless.
using HANDLE = struct WaitHandle*;

constexpr DWORD WAIT_OBJECT_0 = 0; // plus the position among several
constexpr DWORD WAIT_ABANDONED_0 = 0x80; // the same for a mutex whose owner ended without giving it back
constexpr DWORD WAIT_TIMEOUT = 258;
constexpr DWORD WAIT_FAILED = 0xFFFFFFFF; // a closed handle

// On a thread that shows windows nothing is dispatched meanwhile, but finished pictures go on being shown.
DWORD WaitForSingleObject(HANDLE object, DWORD timeoutMs);
// For one of them, the first in order, or for all at once.
DWORD WaitForMultipleObjects(std::span<const HANDLE> objects, BOOL all, DWORD timeoutMs);
inline DWORD WaitForMultipleObjects(DWORD count, const HANDLE* objects, BOOL all, DWORD timeoutMs)
{
    return WaitForMultipleObjects(std::span(objects, count), all, timeoutMs);
}

HANDLE CreateEvent(BOOL manualReset, BOOL initiallySet);
BOOL SetEvent(HANDLE event);
BOOL ResetEvent(HANDLE event);
// A second handle of the same object, for whoever outlives the first one's owner.
HANDLE DuplicateHandle(HANDLE object);
BOOL CloseHandle(HANDLE object);

class CWaitObject : public CSyncObject {
public:
    ~CWaitObject() override { CloseHandle(m_hObject); }

    operator HANDLE() const { return m_hObject; }
    BOOL Lock(DWORD timeoutMs = INFINITE) override;

    HANDLE m_hObject = nullptr;

protected:
    explicit CWaitObject(HANDLE object)
        : m_hObject(object)
    {
    }
};

class CEvent : public CWaitObject {
public:
    explicit CEvent(BOOL initiallySet = FALSE, BOOL manualReset = FALSE)
        : CWaitObject(CreateEvent(manualReset, initiallySet))
    {
    }
    BOOL SetEvent() { return ::SetEvent(m_hObject); }
    BOOL ResetEvent() { return ::ResetEvent(m_hObject); }
    BOOL Unlock() override { return TRUE; }
};

// With a name it is shared by all processes of this user; it then has no handle and is taken with Lock alone.
class CMutex : public CWaitObject {
public:
    explicit CMutex(BOOL initiallyOwned = FALSE, const char* name = nullptr);
    ~CMutex() override;
    // Somebody, here or in another process, held the name before.
    bool AlreadyExisted() const;
    BOOL Lock(DWORD timeoutMs = INFINITE) override;
    BOOL Unlock() override;

private:
    std::unique_ptr<class NamedMutex> m_named;
};

// ---- For new kinds of waitable objects ----------------------------------------------------------------------------

class Waitable {
public:
    virtual ~Waitable() = default;

    // Both run under the one lock that all waitable objects share.
    virtual bool IsReady(DWORD threadId) const = 0;
    virtual DWORD Take(DWORD threadId) { return WAIT_OBJECT_0; }

protected:
    static std::unique_lock<std::mutex> LockAll();
    // After a change under LockAll.
    void WakeWaiters();
};

// Sleeps for at most so long (-1: no limit) or until WakeThread, and serves something meanwhile. False ends the wait.
using WaitService = bool (*)(int timeoutMs);
DWORD WaitWhileServing(std::span<const HANDLE> objects, BOOL all, DWORD timeoutMs, WaitService serve);

HANDLE RegisterWaitable(std::shared_ptr<Waitable> object);
std::shared_ptr<Waitable> FindWaitable(HANDLE object);
template <class Type> std::shared_ptr<Type> FindWaitable(HANDLE object)
{
    return std::dynamic_pointer_cast<Type>(FindWaitable(object));
}
