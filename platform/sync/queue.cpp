#include "platform/sync/queue.h"

#include "platform/base/assert.h"
#include "platform/base/clock.h"
#include "platform/base/constants.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <limits>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include <sys/syscall.h>
#include <unistd.h>

namespace {

// How long a stream of posted messages may keep input, and everything may keep paints and timers, waiting.
constexpr std::int64_t InputPatience = 10'000;
constexpr std::int64_t RoundPatience = 33'000;
// Native events are taken in at least this often under load.
constexpr std::int64_t PumpInterval = 4'000;
constexpr std::int64_t Never = std::numeric_limits<std::int64_t>::max();

class MessageQueue;

QueueClient theClient;

// ---- Handles: numbers that never return, looked up without a lock -----------------------------------------------

struct HandleEntry {
    std::atomic<void*> object = nullptr; // with the lowest bit set: a RemoteWindow
    std::atomic<MessageQueue*> queue = nullptr;
    std::uint64_t paintMark = 0; // of the pending paint, 0: none; owner's thread only
};

constexpr std::size_t PageSize = 4096;
constexpr std::size_t PageCount = 16384;

struct HandleTable {
    std::array<std::atomic<HandleEntry*>, PageCount> pages {};
    std::mutex mutex;
    std::uint32_t used = 0xFF; // small numbers have meanings of their own: none, top, bottom
};

HandleTable theHandles;

HWND HandleOf(std::uint32_t number) { return reinterpret_cast<HWND>(static_cast<std::uintptr_t>(number)); }

HandleEntry* FindEntry(HWND window)
{
    auto number = reinterpret_cast<std::uintptr_t>(window);
    if (number - 1 >= PageSize * PageCount - 1)
        return nullptr;
    auto* page = theHandles.pages[number / PageSize].load(std::memory_order_acquire);
    return page ? page + number % PageSize : nullptr;
}

bool IsRemote(void* object) { return reinterpret_cast<std::uintptr_t>(object) & 1; }

RemoteWindow* RemoteOf(HWND window)
{
    auto* entry = FindEntry(window);
    auto object = reinterpret_cast<std::uintptr_t>(entry ? entry->object.load() : nullptr);
    return object & 1 ? reinterpret_cast<RemoteWindow*>(object - 1) : nullptr;
}

HWND AddHandle(void* object, MessageQueue* queue)
{
    std::lock_guard lock(theHandles.mutex);
    auto number = ++theHandles.used;
    ASSERT(number < PageSize * PageCount);
    auto& page = theHandles.pages[number / PageSize];
    if (!page)
        page = new HandleEntry[PageSize];
    auto& entry = page.load()[number % PageSize];
    entry.queue = queue;
    entry.object = object;
    return HandleOf(number);
}

// ---- One thread's queue -----------------------------------------------------------------------------------------

struct PostedMessage {
    MSG message;
    PayloadDeleter deleter = nullptr;
};

struct SentMessage {
    HWND window;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    MessageQueue* sender; // null: nobody waits, the receiver deletes this
    LRESULT result = 0;
    bool isDone = false; // guarded by the sender's mutex
};

struct InputMessage {
    MSG message;
    bool isAddressed = false;
};

struct Timer {
    HWND window;
    UINT_PTR id;
    std::int64_t period;
    std::int64_t due;
    void (*callback)(HWND, UINT, UINT_PTR, DWORD);
};

struct PaintMark {
    HWND window;
    std::uint64_t mark;
};

struct Filter {
    HWND window = nullptr;
    UINT first = 0;
    UINT last = 0;

    bool IsOpen() const { return !window && !first && !last; }
    bool Wants(UINT message) const { return (!first && !last) || (message >= first && message <= last); }
    bool Wants(const MSG& m) const { return (!window || m.hwnd == window) && Wants(m.message); }
};

// Queues are never freed, only given to a new thread: whoever still holds a pointer reaches a closed or a foreign queue
// and finds there that the window is dead.
class MessageQueue {
public:
    void Open(DWORD threadId);
    void Close();

    bool Post(HWND window, const PostedMessage& posted);
    bool Send(SentMessage& sent);
    LRESULT WaitFor(SentMessage& sent);
    void ServeSent();

    bool Take(MSG& message, const Filter& filter, bool remove);
    bool TakeOrPump(MSG& message, const Filter& filter, bool remove);
    void Sleep(int timeoutMs, bool endsWithMessages);
    bool HasWaiting();
    void Wake();

    void DropMessagesOf(HWND window);
    void SetPaintPending(HWND window, HandleEntry& entry, bool pending);
    UINT_PTR AddTimer(HWND window, UINT_PTR id, UINT milliseconds, void (*callback)(HWND, UINT, UINT_PTR, DWORD));
    bool RemoveTimer(HWND window, UINT_PTR id);
    bool HasTimer(HWND window, UINT_PTR id) const;

    void AddInput(const MSG& message);
    void AddInputFirst(const MSG& message) { m_input.push_front({ message, true }); }

    DWORD m_threadId = 0;
    std::shared_ptr<const QueueHost> m_host;
    std::optional<int> m_quitCode;

private:
    void TakeIncoming();
    void Pump(std::int64_t now);
    bool TakePosted(MSG& message, const Filter& filter, bool remove);
    bool TakeInput(MSG& message, const Filter& filter, bool remove);
    bool TakePaint(MSG& message, const Filter& filter, bool remove, std::uint64_t newest);
    bool TakeTimer(MSG& message, const Filter& filter, bool remove, std::int64_t now);
    bool TakeInTurn(MSG& message, bool remove, std::int64_t now);
    void FindNextDue();
    void Complete(SentMessage& sent, LRESULT result);
    int LimitToNextEvent(int timeoutMs, std::int64_t now) const;

    std::mutex m_mutex; // guards these four
    std::vector<PostedMessage> m_incoming;
    std::deque<SentMessage*> m_sent;
    bool m_isSleeping = false;
    bool m_isWoken = false;
    std::condition_variable m_wakeUp;
    std::atomic<bool> m_hasIncoming = false;

    // The owner's thread only.
    std::deque<PostedMessage> m_posted;
    std::deque<InputMessage> m_input;
    std::int64_t m_inputWaitsSince = 0;
    std::deque<PaintMark> m_paints;
    std::uint64_t m_lastPaintMark = 0;
    std::vector<Timer> m_timers;
    std::int64_t m_nextDue = Never;
    UINT_PTR m_lastThreadTimer = 0;

    std::int64_t m_pumpedAt = 0;
    std::int64_t m_nextShow = Never;
    std::int64_t m_paintsWaitSince = 0;
    std::int64_t m_inputTurnEnd = 0; // input goes before posted messages until then
    std::int64_t m_roundServedAt = 0;
    bool m_isRound = false; // paints and timers that waited at its start go first
    std::uint64_t m_roundNewestPaint = 0;
    std::int64_t m_roundStart = 0;
};

struct QueueRegistry {
    std::mutex mutex;
    std::map<DWORD, MessageQueue*> byThread;
    std::vector<MessageQueue*> unused;
};

QueueRegistry& TheQueues()
{
    static auto* queues = new QueueRegistry; // outlives every thread
    return *queues;
}

struct QueueOwner {
    MessageQueue* queue = nullptr;
    ~QueueOwner();
};

thread_local QueueOwner theOwner;
[[gnu::tls_model("initial-exec")]] thread_local MessageQueue* theQueue = nullptr;

MessageQueue& ThisQueue()
{
    if (theQueue)
        return *theQueue;
    auto& queues = TheQueues();
    std::lock_guard lock(queues.mutex);
    if (queues.unused.empty())
        theQueue = new MessageQueue;
    else {
        theQueue = queues.unused.back();
        queues.unused.pop_back();
    }
    theOwner.queue = theQueue;
    theQueue->Open(GetCurrentThreadId());
    queues.byThread[theQueue->m_threadId] = theQueue;
    return *theQueue;
}

QueueOwner::~QueueOwner()
{
    if (!queue)
        return;
    auto& queues = TheQueues();
    {
        std::lock_guard lock(queues.mutex);
        queues.byThread.erase(queue->m_threadId);
    }
    queue->Close();
    theQueue = nullptr;
    std::lock_guard lock(queues.mutex);
    queues.unused.push_back(queue);
}

void Drop(const PostedMessage& posted)
{
    if (posted.deleter)
        posted.deleter(posted.message.lParam);
}

void MessageQueue::Open(DWORD threadId)
{
    m_threadId = threadId;
    m_pumpedAt = m_roundServedAt = GetSteadyTime();
}

// The thread ends: its windows are dead, senders get their answer.
void MessageQueue::Close()
{
    std::uint32_t used;
    {
        std::lock_guard lock(theHandles.mutex);
        used = theHandles.used;
    }
    for (std::uint32_t number = 0x100; number <= used; ++number) {
        auto* entry = FindEntry(HandleOf(number));
        if (entry && entry->queue.load() == this)
            entry->object = nullptr;
    }
    std::vector<PostedMessage> dropped;
    std::deque<SentMessage*> unanswered;
    {
        std::lock_guard lock(m_mutex);
        dropped.swap(m_incoming);
        unanswered.swap(m_sent);
        m_hasIncoming = false;
        m_isWoken = false;
    }
    dropped.insert(dropped.end(), m_posted.begin(), m_posted.end());
    m_posted.clear();
    m_input.clear();
    m_paints.clear();
    m_timers.clear();
    m_nextDue = Never;
    m_quitCode.reset();
    m_host.reset();
    for (auto* sent : unanswered)
        Complete(*sent, 0);
    for (auto& posted : dropped)
        Drop(posted);
}

void MessageQueue::Wake()
{
    std::shared_ptr<const QueueHost> host;
    {
        std::lock_guard lock(m_mutex);
        m_isWoken = true;
        if (!m_isSleeping)
            return;
        host = m_host;
    }
    if (host)
        host->wake();
    else
        m_wakeUp.notify_all();
}

// `window` null: a message to the thread itself.
bool MessageQueue::Post(HWND window, const PostedMessage& posted)
{
    if (this == theQueue) {
        TakeIncoming();
        m_posted.push_back(posted);
        return true;
    }
    bool isSleeping;
    {
        std::lock_guard lock(m_mutex);
        // Seen under the lock, since the window may have died meanwhile.
        if (window && !IsWindow(window))
            return false;
        m_incoming.push_back(posted);
        m_hasIncoming = true;
        isSleeping = m_isSleeping;
    }
    if (isSleeping)
        Wake();
    return true;
}

bool MessageQueue::Send(SentMessage& sent)
{
    {
        std::lock_guard lock(m_mutex);
        if (!IsWindow(sent.window))
            return false;
        m_sent.push_back(&sent);
        m_hasIncoming = true;
    }
    Wake();
    return true;
}

// Serves what others send to this thread meanwhile; two threads may send to each other.
LRESULT MessageQueue::WaitFor(SentMessage& sent)
{
    for (;;) {
        ServeSent();
        {
            std::lock_guard lock(m_mutex);
            if (sent.isDone)
                return sent.result;
        }
        Sleep(-1, false);
    }
}

void MessageQueue::Complete(SentMessage& sent, LRESULT result)
{
    auto* sender = sent.sender;
    if (!sender) {
        delete &sent;
        return;
    }
    {
        std::lock_guard lock(sender->m_mutex);
        sent.result = result;
        sent.isDone = true;
    }
    sender->Wake(); // `sent` is gone by now
}

void MessageQueue::ServeSent()
{
    while (m_hasIncoming.load(std::memory_order_acquire)) {
        SentMessage* sent;
        {
            std::lock_guard lock(m_mutex);
            if (m_sent.empty())
                return;
            sent = m_sent.front();
            m_sent.pop_front();
        }
        auto* object = GetHandleObject(sent->window);
        Complete(*sent, object ? theClient.call(object, sent->window, sent->message, sent->wParam, sent->lParam) : 0);
    }
}

void MessageQueue::TakeIncoming()
{
    if (!m_hasIncoming.load(std::memory_order_acquire))
        return;
    std::lock_guard lock(m_mutex);
    m_posted.insert(m_posted.end(), m_incoming.begin(), m_incoming.end());
    m_incoming.clear();
    m_hasIncoming = !m_sent.empty();
}

bool MessageQueue::TakePosted(MSG& message, const Filter& filter, bool remove)
{
    if (m_posted.empty())
        return false;
    auto found = m_posted.begin();
    if (!filter.IsOpen())
        found = std::find_if(found, m_posted.end(), [&](auto& posted) { return filter.Wants(posted.message); });
    if (found == m_posted.end())
        return false;
    message = found->message;
    if (remove)
        m_posted.erase(found);
    return true;
}

bool MessageQueue::TakeInput(MSG& message, const Filter& filter, bool remove)
{
    for (std::size_t i = 0; i < m_input.size();) {
        if (!filter.Wants(m_input[i].message.message)) {
            ++i;
            continue;
        }
        // Taken out while it is addressed: that may run handlers, and they may run a loop.
        auto input = m_input[i];
        m_input.erase(m_input.begin() + static_cast<std::ptrdiff_t>(i));
        if (!input.isAddressed && theClient.addressInput && !theClient.addressInput(input.message))
            continue;
        input.isAddressed = true;
        bool isWanted = filter.Wants(input.message);
        if (!isWanted || !remove)
            m_input.insert(m_input.begin() + static_cast<std::ptrdiff_t>(std::min(i, m_input.size())), input);
        if (isWanted) {
            message = input.message;
            return true;
        }
        ++i;
    }
    return false;
}

void MessageQueue::AddInput(const MSG& message)
{
    if (m_input.empty())
        m_inputWaitsSince = GetSteadyTime();
    else {
        // Of moves in a row only the last place counts.
        auto& last = m_input.back();
        if (message.message == WM_MOUSEMOVE && !last.isAddressed && last.message.message == WM_MOUSEMOVE
            && last.message.hwnd == message.hwnd && last.message.wParam == message.wParam) {
            last.message = message;
            return;
        }
    }
    m_input.push_back({ message });
}

bool MessageQueue::TakePaint(MSG& message, const Filter& filter, bool remove, std::uint64_t newest)
{
    if (m_paints.empty() || !filter.Wants(WM_PAINT))
        return false;
    for (std::size_t i = 0; i < m_paints.size();) {
        auto paint = m_paints[i];
        if (paint.mark > newest)
            return false;
        auto* entry = FindEntry(paint.window);
        bool isStale = entry->paintMark != paint.mark;
        bool isWanted = !filter.window || filter.window == paint.window;
        if (isStale || (isWanted && remove))
            m_paints.erase(m_paints.begin() + static_cast<std::ptrdiff_t>(i));
        else
            ++i;
        if (isStale || !isWanted)
            continue;
        if (remove)
            entry->paintMark = 0;
        message = { paint.window, WM_PAINT };
        return true;
    }
    return false;
}

bool MessageQueue::TakeTimer(MSG& message, const Filter& filter, bool remove, std::int64_t now)
{
    if (now < m_nextDue || !filter.Wants(WM_TIMER))
        return false;
    Timer* next = nullptr;
    for (auto& timer : m_timers) {
        if (timer.due <= now && (!filter.window || filter.window == timer.window) && (!next || timer.due < next->due))
            next = &timer;
    }
    if (!next)
        return false;
    message = { next->window, WM_TIMER, next->id, reinterpret_cast<LPARAM>(next->callback) };
    if (remove) {
        // Ticks that were missed are not made up for.
        next->due = std::max(next->due + next->period, now + 1);
        FindNextDue();
    }
    return true;
}

void MessageQueue::FindNextDue()
{
    m_nextDue = Never;
    for (auto& timer : m_timers)
        m_nextDue = std::min(m_nextDue, timer.due);
}

// The order of service: posted, input, paints, timers; whoever waited too long goes first.
bool MessageQueue::TakeInTurn(MSG& message, bool remove, std::int64_t now)
{
    constexpr Filter all;
    constexpr auto anyPaint = std::numeric_limits<std::uint64_t>::max();

    auto waitingSince = std::max(m_roundServedAt, m_paints.empty() ? m_nextDue : std::min(m_nextDue, m_paintsWaitSince));
    if (!m_isRound && now - RoundPatience >= waitingSince) {
        m_isRound = true;
        m_roundNewestPaint = m_lastPaintMark;
        m_roundStart = now;
    }
    if (m_isRound) {
        if (TakePaint(message, all, remove, m_roundNewestPaint) || TakeTimer(message, all, remove, m_roundStart))
            return true;
        m_isRound = false;
        m_roundServedAt = now;
    }

    if (m_input.empty())
        m_inputTurnEnd = 0;
    else {
        if (!m_inputTurnEnd && now - m_inputWaitsSince >= InputPatience)
            m_inputTurnEnd = now + InputPatience;
        if (m_inputTurnEnd && now >= m_inputTurnEnd) {
            m_inputTurnEnd = 0;
            m_inputWaitsSince = now;
        }
        if (m_inputTurnEnd && TakeInput(message, all, remove))
            return true;
    }

    if (TakePosted(message, all, remove) || TakeInput(message, all, remove))
        return true;
    if (m_quitCode) {
        message = { nullptr, WM_QUIT, static_cast<WPARAM>(*m_quitCode) };
        if (remove)
            m_quitCode.reset();
        return true;
    }
    return TakePaint(message, all, remove, anyPaint) || TakeTimer(message, all, remove, now);
}

bool MessageQueue::Take(MSG& message, const Filter& filter, bool remove)
{
    ServeSent();
    TakeIncoming();
    auto now = GetSteadyTime();
    if (now - m_pumpedAt >= PumpInterval)
        Pump(now);
    if (filter.IsOpen())
        return TakeInTurn(message, remove, now);
    return TakePosted(message, filter, remove) || TakeInput(message, filter, remove)
        || TakePaint(message, filter, remove, std::numeric_limits<std::uint64_t>::max())
        || TakeTimer(message, filter, remove, now);
}

bool MessageQueue::TakeOrPump(MSG& message, const Filter& filter, bool remove)
{
    if (Take(message, filter, remove))
        return true;
    if (!m_host && !theClient.showPainted)
        return false;
    Pump(GetSteadyTime());
    return Take(message, filter, remove);
}

void MessageQueue::Pump(std::int64_t now)
{
    m_pumpedAt = now;
    if (theClient.showPainted) {
        auto delay = theClient.showPainted(now);
        m_nextShow = delay < 0 ? Never : now + delay;
    }
    if (m_host)
        m_host->pump();
}

int MessageQueue::LimitToNextEvent(int timeoutMs, std::int64_t now) const
{
    auto next = std::min(m_nextDue, m_nextShow);
    if (next == Never)
        return timeoutMs;
    auto wait = static_cast<int>(std::clamp<std::int64_t>((next - now + 999) / 1000, 0, 1'000'000));
    return timeoutMs < 0 ? wait : std::min(wait, timeoutMs);
}

// With `endsWithMessages` a posted message and a due timer end it, else only a sent one and Wake.
void MessageQueue::Sleep(int timeoutMs, bool endsWithMessages)
{
    if (m_host && !endsWithMessages)
        Pump(GetSteadyTime());
    auto now = GetSteadyTime();
    if (endsWithMessages)
        timeoutMs = LimitToNextEvent(timeoutMs, now);
    else if (m_nextShow != Never)
        timeoutMs = timeoutMs < 0 ? 16 : std::min(timeoutMs, 16);

    std::unique_lock lock(m_mutex);
    auto isOver = [&] { return m_isWoken || !m_sent.empty() || (endsWithMessages && !m_incoming.empty()); };
    if (!isOver()) {
        m_isSleeping = true;
        if (m_host) {
            lock.unlock();
            m_host->wait(timeoutMs);
            lock.lock();
        } else if (timeoutMs < 0)
            m_wakeUp.wait(lock, isOver);
        else
            m_wakeUp.wait_for(lock, std::chrono::milliseconds(timeoutMs), isOver);
        m_isSleeping = false;
    }
    m_isWoken = false;
}

bool MessageQueue::HasWaiting()
{
    TakeIncoming();
    return m_hasIncoming || !m_posted.empty() || !m_input.empty() || m_quitCode || !m_paints.empty() || GetSteadyTime() >= m_nextDue;
}

void MessageQueue::DropMessagesOf(HWND window)
{
    TakeIncoming();
    std::vector<PostedMessage> dropped;
    auto isDead = [&](const PostedMessage& posted) {
        if (posted.message.hwnd != window)
            return false;
        if (posted.deleter)
            dropped.push_back(posted);
        return true;
    };
    std::erase_if(m_posted, isDead);
    std::erase_if(m_input, [&](auto& input) { return input.isAddressed && input.message.hwnd == window; });
    if (std::erase_if(m_timers, [&](auto& timer) { return timer.window == window; }))
        FindNextDue();
    for (auto& posted : dropped)
        Drop(posted);
}

void MessageQueue::SetPaintPending(HWND window, HandleEntry& entry, bool pending)
{
    if (pending == (entry.paintMark != 0))
        return;
    entry.paintMark = pending ? ++m_lastPaintMark : 0;
    if (!pending)
        return;
    if (m_paints.empty())
        m_paintsWaitSince = GetSteadyTime();
    m_paints.push_back({ window, entry.paintMark });
}

UINT_PTR MessageQueue::AddTimer(HWND window, UINT_PTR id, UINT milliseconds, void (*callback)(HWND, UINT, UINT_PTR, DWORD))
{
    if (!window && !HasTimer(nullptr, id))
        id = ++m_lastThreadTimer;
    std::erase_if(m_timers, [&](auto& timer) { return timer.window == window && timer.id == id; });
    auto period = std::max<std::int64_t>(milliseconds, 1) * 1000;
    m_timers.push_back({ window, id, period, GetSteadyTime() + period, callback });
    FindNextDue();
    return id;
}

bool MessageQueue::RemoveTimer(HWND window, UINT_PTR id)
{
    if (!std::erase_if(m_timers, [&](auto& timer) { return timer.window == window && timer.id == id; }))
        return false;
    FindNextDue();
    return true;
}

bool MessageQueue::HasTimer(HWND window, UINT_PTR id) const
{
    return std::any_of(m_timers.begin(), m_timers.end(), [&](auto& timer) { return timer.window == window && timer.id == id; });
}

MessageQueue* FindQueue(DWORD threadId)
{
    auto& queues = TheQueues();
    std::lock_guard lock(queues.mutex);
    auto found = queues.byThread.find(threadId);
    return found == queues.byThread.end() ? nullptr : found->second;
}

DWORD TickOf(std::int64_t time) { return static_cast<DWORD>(time / 1000); }

}

// ---- Handles ----------------------------------------------------------------------------------------------------

HWND AllocateHandle(void* object)
{
    return AddHandle(object, &ThisQueue());
}

HWND AllocateRemoteHandle(RemoteWindow* window)
{
    return AddHandle(reinterpret_cast<void*>(reinterpret_cast<std::uintptr_t>(window) + 1), nullptr);
}

void ReleaseRemoteHandle(HWND window)
{
    if (RemoteOf(window))
        FindEntry(window)->object = nullptr;
}

void* GetHandleObject(HWND window)
{
    auto* entry = FindEntry(window);
    auto* object = entry ? entry->object.load(std::memory_order_acquire) : nullptr;
    return IsRemote(object) ? nullptr : object;
}

void ReleaseHandle(HWND window)
{
    auto* entry = FindEntry(window);
    ASSERT(entry && entry->queue == theQueue);
    entry->object = nullptr;
    entry->paintMark = 0;
    theQueue->DropMessagesOf(window);
}

BOOL IsWindow(HWND window)
{
    auto* entry = FindEntry(window);
    return entry && entry->object.load(std::memory_order_acquire) != nullptr;
}

DWORD GetCurrentThreadId()
{
    [[gnu::tls_model("initial-exec")]] thread_local const auto id = static_cast<DWORD>(syscall(SYS_gettid));
    return id;
}

DWORD GetWindowThreadId(HWND window)
{
    return GetHandleObject(window) ? FindEntry(window)->queue.load()->m_threadId : 0;
}

// ---- Posting and sending ----------------------------------------------------------------------------------------

BOOL PostMessageOwned(HWND window, UINT message, WPARAM wParam, LPARAM payload, PayloadDeleter deleter)
{
    PostedMessage posted { { window, message, wParam, payload, TickOf(GetSteadyTime()) }, deleter };
    if (GetHandleObject(window) && FindEntry(window)->queue.load()->Post(window, posted))
        return TRUE;
    if (auto* remote = deleter ? nullptr : RemoteOf(window))
        return remote->Post(message, wParam, payload);
    Drop(posted);
    return FALSE;
}

BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    return PostMessageOwned(window, message, wParam, lParam, nullptr);
}

BOOL PostThreadMessage(DWORD threadId, UINT message, WPARAM wParam, LPARAM lParam)
{
    auto* queue = FindQueue(threadId);
    return queue && queue->Post(nullptr, { { nullptr, message, wParam, lParam, TickOf(GetSteadyTime()) } });
}

LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    auto* entry = FindEntry(window);
    auto* object = entry ? entry->object.load(std::memory_order_acquire) : nullptr;
    auto* queue = object ? entry->queue.load(std::memory_order_relaxed) : nullptr;
    if (!queue)
        return IsRemote(object) ? RemoteOf(window)->Send(message, wParam, lParam) : 0;
    if (queue == theQueue)
        return theClient.call(object, window, message, wParam, lParam);
    SentMessage sent { window, message, wParam, lParam, &ThisQueue() };
    return queue->Send(sent) ? ThisQueue().WaitFor(sent) : 0;
}

BOOL SendNotifyMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (!IsWindow(window))
        return FALSE;
    auto* queue = FindEntry(window)->queue.load();
    if (!queue)
        return PostMessage(window, message, wParam, lParam);
    if (queue == theQueue) {
        SendMessage(window, message, wParam, lParam);
        return TRUE;
    }
    auto sent = std::make_unique<SentMessage>(SentMessage { window, message, wParam, lParam, nullptr });
    if (!queue->Send(*sent))
        return FALSE;
    static_cast<void>(sent.release());
    return TRUE;
}

void PostQuitMessage(int exitCode)
{
    ThisQueue().m_quitCode = exitCode;
}

// ---- The loop ---------------------------------------------------------------------------------------------------

BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last)
{
    auto& queue = ThisQueue();
    while (!queue.TakeOrPump(*message, { window, first, last }, true))
        queue.Sleep(-1, true);
    return message->message != WM_QUIT;
}

BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove)
{
    return ThisQueue().TakeOrPump(*message, { window, first, last }, remove & PM_REMOVE);
}

BOOL TranslateMessage(const MSG* message)
{
    bool isSystemKey = message->message == WM_SYSKEYDOWN;
    if ((message->message != WM_KEYDOWN && !isSystemKey) || !message->typed)
        return FALSE;
    MSG character = *message;
    character.message = isSystemKey ? WM_SYSCHAR : WM_CHAR;
    character.wParam = message->typed;
    character.typed = 0;
    QueueInputFirst(character);
    return TRUE;
}

LRESULT DispatchMessage(const MSG* message)
{
    if (message->message == WM_TIMER && message->lParam) {
        // The callback of a timer that was killed meanwhile may be gone.
        if (!ThisQueue().HasTimer(message->hwnd, message->wParam))
            return 0;
        auto callback = reinterpret_cast<void (*)(HWND, UINT, UINT_PTR, DWORD)>(message->lParam);
        callback(message->hwnd, WM_TIMER, message->wParam, TickOf(GetSteadyTime()));
        return 0;
    }
    return SendMessage(message->hwnd, message->message, message->wParam, message->lParam);
}

bool HasWaitingMessages()
{
    return ThisQueue().HasWaiting();
}

void WaitForMessages(int timeoutMs)
{
    auto& queue = ThisQueue();
    if (!queue.HasWaiting())
        queue.Sleep(timeoutMs, true);
}

void ServeSentMessages()
{
    ThisQueue().ServeSent();
}

void WakeThread(DWORD threadId)
{
    if (auto* queue = FindQueue(threadId))
        queue->Wake();
}

bool WaitWithDisplay(int timeoutMs)
{
    if (!theQueue || !theQueue->m_host)
        return false;
    theQueue->Sleep(timeoutMs, false);
    return true;
}

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, void (*callback)(HWND, UINT, UINT_PTR, DWORD))
{
    ASSERT(!window || !IsWindow(window) || GetWindowThreadId(window) == GetCurrentThreadId());
    if (window && !IsWindow(window))
        return 0;
    return ThisQueue().AddTimer(window, id, milliseconds, callback);
}

BOOL KillTimer(HWND window, UINT_PTR id)
{
    return ThisQueue().RemoveTimer(window, id);
}

UINT RegisterWindowMessage(const char* text)
{
    std::uint32_t hash = 2166136261u;
    for (auto* next = text; *next; ++next)
        hash = (hash ^ static_cast<std::uint8_t>(*next)) * 16777619u;
    auto number = 0xC000 + (hash ^ (hash >> 16)) % 0x4000;

    static std::mutex mutex;
    static std::map<UINT, std::string> texts;
    std::lock_guard lock(mutex);
    auto& known = texts.emplace(number, text).first->second;
    if (known != text) {
        std::fprintf(stderr, "The messages \"%s\" and \"%s\" have the same number; rename one.\n", known.c_str(), text);
        std::abort();
    }
    return number;
}

// ---- Plugging in ------------------------------------------------------------------------------------------------

void SetQueueClient(const QueueClient& client)
{
    theClient = client;
}

void SetQueueHost(QueueHost host)
{
    ThisQueue().m_host = host.pump ? std::make_shared<const QueueHost>(std::move(host)) : nullptr;
}

void QueueInput(const MSG& message)
{
    ThisQueue().AddInput(message);
}

void QueueInputFirst(const MSG& message)
{
    ThisQueue().AddInputFirst(message);
}

void SetPaintPending(HWND window, bool pending)
{
    if (auto* entry = FindEntry(window))
        ThisQueue().SetPaintPending(window, *entry, pending);
}
