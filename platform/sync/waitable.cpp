/*
 * Lets threads wait for events and mutexes through numbered handles. One table with one lock
 * guards the handles, the list of waiting threads and the state of the objects, so testing an
 * object and taking it is a single step. A wait enters itself in the list, tries its objects and
 * sleeps until WakeWaiters marks it, then tries again. A change to an object is made under LockAll
 * and followed by WakeWaiters if it may let somebody through. Named mutexes go their own way
 * through NamedMutex.
 */
#include "platform/sync/waitable.h"

#include "platform/sync/namedmutex.h"
#include "platform/sync/queue.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <unordered_map>
#include <vector>

namespace {

using Clock = std::chrono::steady_clock;

// One wait, on the stack of the waiting thread. It shares ownership of its objects, so closing a
// handle during the wait does not pull them away.
struct Waiter {
    std::vector<std::shared_ptr<Waitable>> objects;
    DWORD threadId = GetCurrentThreadId();
    bool isServing = false; // sleeps in its message queue
    // Guarded by the table's lock; tells a real wake-up from a spurious one.
    bool isWoken = false;
    std::condition_variable wake;
};

struct WaitTable {
    std::mutex lock;
    std::vector<Waiter*> waiters;
    std::unordered_map<std::uintptr_t, std::shared_ptr<Waitable>> objects;
    std::uintptr_t lastHandle = 0;
};

WaitTable& Table()
{
    // Never destroyed: threads may end after the program's last line.
    static auto* table = new WaitTable;
    return *table;
}

std::uintptr_t NumberOf(HANDLE handle)
{
    return reinterpret_cast<std::uintptr_t>(handle);
}

// Call with the table's lock held. An empty result means that nothing was taken.
std::optional<DWORD> TakeReady(const Waiter& waiter, bool all)
{
    auto isReady = [&](auto& object) { return object->IsReady(waiter.threadId); };
    auto& objects = waiter.objects;
    if (!all) {
        auto found = std::find_if(objects.begin(), objects.end(), isReady);
        if (found == objects.end())
            return {};
        // The lowest index wins, and the result carries both facts: an abandoned mutex at index 2
        // gives WAIT_ABANDONED_0 + 2.
        return (*found)->Take(waiter.threadId) + static_cast<DWORD>(found - objects.begin());
    }
    // All are tested before the first is taken, so a wait for all never keeps a part of them.
    if (!std::all_of(objects.begin(), objects.end(), isReady))
        return {};
    DWORD result = WAIT_OBJECT_0;
    for (auto& object : objects)
        result = std::max(result, object->Take(waiter.threadId));
    return result;
}

// Rounded up, so that a wait never ends early; -1 without end.
int MillisecondsUntil(const std::optional<Clock::time_point>& deadline)
{
    if (!deadline)
        return -1;
    auto left = std::chrono::ceil<std::chrono::milliseconds>(*deadline - Clock::now()).count();
    // 0.2 ms left gives 1, and a deadline gone by gives 0, which the waiting loop reads as
    // expired. The upper limit keeps the value in an int; a longer wait goes round the loop again.
    return static_cast<int>(std::clamp<long long>(left, 0, 1'000'000'000));
}

class EventObject : public Waitable {
public:
    EventObject(bool manualReset, bool isSet)
        : m_manualReset(manualReset)
        , m_isSet(isSet)
    {
    }

    bool IsReady(DWORD) const override { return m_isSet; }
    DWORD Take(DWORD) override
    {
        // An automatic event is used up by the one wait that takes it; a manual one stays set for
        // the others. The lock is already held here, unlike in Set.
        m_isSet = m_manualReset;
        return WAIT_OBJECT_0;
    }
    void Set(bool on)
    {
        auto lock = LockAll();
        m_isSet = on;
        if (on)
            WakeWaiters();
    }

private:
    bool m_manualReset;
    bool m_isSet;
};

// Mutexes that a thread holds, so that its end gives them back.
thread_local struct HeldMutexes {
    // Weak, so that a mutex can go away while it is still held.
    std::vector<std::weak_ptr<class MutexObject>> held;
    ~HeldMutexes();
} theHeldMutexes;

// A thread may take it repeatedly and must release it as often. m_owner means something only while
// m_depth is above 0, since Release leaves the old value.
class MutexObject : public Waitable, public std::enable_shared_from_this<MutexObject> {
public:
    bool IsReady(DWORD threadId) const override { return m_depth == 0 || m_owner == threadId; }
    DWORD Take(DWORD threadId) override
    {
        m_owner = threadId;
        // Take runs on the waiting thread itself, so this is the new owner's list. Only the first
        // level enters the mutex.
        if (m_depth++ == 0)
            theHeldMutexes.held.push_back(weak_from_this());
        // Only the first owner after an abandonment hears of it.
        return std::exchange(m_isAbandoned, false) ? WAIT_ABANDONED_0 : WAIT_OBJECT_0;
    }
    bool Release()
    {
        auto lock = LockAll();
        if (m_depth == 0 || m_owner != GetCurrentThreadId())
            return false;
        if (--m_depth == 0) {
            std::erase_if(theHeldMutexes.held, [this](auto& held) { return held.lock().get() == this; });
            WakeWaiters();
        }
        return true;
    }
    void Abandon()
    {
        auto lock = LockAll();
        // Drops all levels at once, as the thread that could release them is ending.
        m_depth = 0;
        m_isAbandoned = true;
        WakeWaiters();
    }

private:
    DWORD m_owner = 0;
    int m_depth = 0;
    bool m_isAbandoned = false;
};

HeldMutexes::~HeldMutexes()
{
    for (auto& held : held) {
        if (auto mutex = held.lock())
            mutex->Abandon();
    }
}

}

// ---- Waiting ------------------------------------------------------------------------------------------------------

std::unique_lock<std::mutex> Waitable::LockAll()
{
    // The mutex is not recursive: whoever holds this must not call FindWaitable or register or
    // close a handle.
    return std::unique_lock(Table().lock);
}

// Call with the lock of LockAll held. Every wait that includes this object is woken, even if only
// one can have it; the others find it taken and sleep again.
void Waitable::WakeWaiters()
{
    for (auto* waiter : Table().waiters) {
        auto isWanted = [this](auto& object) { return object.get() == this; };
        if (std::none_of(waiter->objects.begin(), waiter->objects.end(), isWanted))
            continue;
        waiter->isWoken = true;
        // A serving thread sleeps in its message queue, where the condition variable would not
        // reach it.
        if (waiter->isServing)
            WakeThread(waiter->threadId);
        else
            waiter->wake.notify_one();
    }
}

DWORD WaitWhileServing(std::span<const HANDLE> handles, BOOL all, DWORD timeoutMs, WaitService serve)
{
    Waiter waiter;
    for (auto handle : handles) {
        // FindWaitable takes the table's lock itself, so this comes before the lock below. One
        // unknown handle fails the whole wait.
        waiter.objects.push_back(FindWaitable(handle));
        if (!waiter.objects.back())
            return WAIT_FAILED;
    }

    auto deadline
        = timeoutMs == INFINITE ? std::nullopt : std::optional(Clock::now() + std::chrono::milliseconds(timeoutMs));
    auto& table = Table();
    std::unique_lock lock(table.lock);
    waiter.isServing = serve != nullptr;
    table.waiters.push_back(&waiter);
    std::optional<DWORD> result;
    // Tries before looking at the time: a time-out of 0 still gets one attempt, and an object that
    // became ready just at the deadline is still taken.
    while (!(result = TakeReady(waiter, all)) && MillisecondsUntil(deadline) != 0) {
        waiter.isWoken = false;
        if (serve) {
            // Serving may run code that sets events or waits itself, which needs the table's lock.
            lock.unlock();
            bool goesOn = serve(MillisecondsUntil(deadline));
            lock.lock();
            if (!goesOn) {
                result = WAIT_FAILED;
                break;
            }
        } else if (deadline)
            waiter.wake.wait_until(lock, *deadline, [&] { return waiter.isWoken; });
        else
            waiter.wake.wait(lock, [&] { return waiter.isWoken; });
    }
    // The list points to this stack frame, so the entry must go before the return.
    std::erase(table.waiters, &waiter);
    return result.value_or(WAIT_TIMEOUT);
}

DWORD WaitForMultipleObjects(std::span<const HANDLE> handles, BOOL all, DWORD timeoutMs)
{
    // A first try without sleeping, so that the display is troubled only when there is really
    // something to wait for.
    auto result = WaitWhileServing(handles, all, 0, nullptr);
    if (result != WAIT_TIMEOUT || timeoutMs == 0)
        return result;
    // The call with 0 finds out whether this thread has a display; without one, the wait sleeps on
    // its condition variable.
    return WaitWhileServing(handles, all, timeoutMs, WaitWithDisplay(0) ? WaitWithDisplay : nullptr);
}

DWORD WaitForSingleObject(HANDLE object, DWORD timeoutMs)
{
    return WaitForMultipleObjects(std::span(&object, 1), FALSE, timeoutMs);
}

// ---- Handles ------------------------------------------------------------------------------------------------------

HANDLE RegisterWaitable(std::shared_ptr<Waitable> object)
{
    auto& table = Table();
    std::lock_guard lock(table.lock);
    // Counts up from 1, so null is never a valid handle and the number of a closed one does not
    // come back.
    table.objects.emplace(++table.lastHandle, std::move(object));
    return reinterpret_cast<HANDLE>(table.lastHandle);
}

std::shared_ptr<Waitable> FindWaitable(HANDLE object)
{
    auto& table = Table();
    std::lock_guard lock(table.lock);
    auto found = table.objects.find(NumberOf(object));
    return found == table.objects.end() ? nullptr : found->second;
}

HANDLE DuplicateHandle(HANDLE object)
{
    auto found = FindWaitable(object);
    return found ? RegisterWaitable(std::move(found)) : nullptr;
}

BOOL CloseHandle(HANDLE object)
{
    // Declared before the lock guard and therefore destroyed after it; the order of these lines
    // matters.
    std::shared_ptr<Waitable> last; // ends outside the lock
    auto& table = Table();
    std::lock_guard lock(table.lock);
    auto found = table.objects.find(NumberOf(object));
    if (found == table.objects.end())
        return FALSE;
    last = std::move(found->second);
    table.objects.erase(found);
    return TRUE;
}

// ---- Events, semaphores, mutexes ----------------------------------------------------------------------------------

static BOOL ChangeEvent(HANDLE handle, bool on)
{
    auto event = FindWaitable<EventObject>(handle);
    if (event)
        event->Set(on);
    return event != nullptr;
}

HANDLE CreateEvent(BOOL manualReset, BOOL initiallySet)
{
    return RegisterWaitable(std::make_shared<EventObject>(manualReset, initiallySet));
}

BOOL SetEvent(HANDLE event)
{
    return ChangeEvent(event, true);
}

BOOL ResetEvent(HANDLE event)
{
    return ChangeEvent(event, false);
}

BOOL CWaitObject::Lock(DWORD timeoutMs)
{
    auto result = WaitForSingleObject(m_hObject, timeoutMs);
    // An abandoned mutex is owned by the caller all the same, so it counts as success.
    return result == WAIT_OBJECT_0 || result == WAIT_ABANDONED_0;
}

CMutex::CMutex(BOOL initiallyOwned, const char* name)
    : CWaitObject(name ? nullptr : RegisterWaitable(std::make_shared<MutexObject>()))
{
    if (name)
        m_named = std::make_unique<NamedMutex>(name);
    // A name that somebody else holds is not waited for here.
    if (initiallyOwned)
        Lock(m_named ? 0 : INFINITE);
}

// Defined here, where NamedMutex is complete, as the unique_ptr needs for deleting it.
CMutex::~CMutex() = default;

bool CMutex::AlreadyExisted() const
{
    return m_named && m_named->AlreadyExisted();
}

BOOL CMutex::Lock(DWORD timeoutMs)
{
    return m_named ? m_named->Lock(timeoutMs) : CWaitObject::Lock(timeoutMs);
}

BOOL CMutex::Unlock()
{
    if (m_named)
        return m_named->Unlock();
    // Release refuses a thread that is not the owner, and so gives FALSE.
    auto mutex = FindWaitable<MutexObject>(m_hObject);
    return mutex && mutex->Release();
}
