/*
 * Gives each thread its messages one at a time: those posted or sent by others, and its own input,
 * paints and timers. Other threads leave messages in m_incoming and m_sent under m_mutex; Take
 * first answers the sent ones, then moves the posted ones to m_posted, which only the owner uses
 * and so needs no lock. A thread gets its queue at its first ThisQueue(), and when it ends the
 * queue is closed and kept for a later thread. Window handles live in one table for all threads.
 */
#include "platform/sync/messagequeue.h"

#include "platform/base/assert.h"
#include "platform/base/clock.h"
#include "platform/base/constants.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <utility>

constinit QueueClient theClient;
constinit HandleTable theHandles;
constinit thread_local MessageQueue* theQueue = nullptr;

namespace {

// How long a stream of posted messages may keep input, and everything may keep paints and timers, waiting.
constexpr std::int64_t InputPatience = 10'000;
constexpr std::int64_t RoundPatience = 33'000;
// Native events are taken in at least this often under load.
constexpr std::int64_t PumpInterval = 4'000;
// Times are in microseconds, as AddTimer multiplies milliseconds by 1000. As a due time, Never
// lies after any `now`, so no timer or round starts.
constexpr std::int64_t Never = std::numeric_limits<std::int64_t>::max();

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

// Its destructor runs at the end of a thread that called ThisQueue, and gives the queue back.
struct QueueOwner {
    MessageQueue* queue = nullptr;
    ~QueueOwner();
};

thread_local QueueOwner theOwner;

}

// A fresh place uses its index as its number; a reused one keeps the number that FreeHandle has
// raised. Place 256 first gives handle 256, and after one FreeHandle 256 + 4096 * 256 = 1048832,
// which modulo the table size leads to place 256 again.
HWND AddHandle(void* object, MessageQueue* queue)
{
    std::lock_guard lock(theHandles.mutex);
    auto* entry = theHandles.free;
    if (entry)
        theHandles.free = entry->nextFree;
    else {
        auto place = theHandles.used++;
        ASSERT(place < PageSize * PageCount);
        auto& page = theHandles.pages[place / PageSize];
        if (!page)
            page = new HandleEntry[PageSize];
        entry = page + place % PageSize;
        entry->number = place;
    }
    entry->queue = queue;
    entry->object = object;
    return reinterpret_cast<HWND>(entry->number.load());
}

void FreeHandle(HandleEntry& entry)
{
    entry.object = nullptr;
    entry.paintMark = 0;
    std::lock_guard lock(theHandles.mutex);
    // From here on FindEntry rejects the old handle, since the number no longer matches. The
    // remainder, and so the place, stays the same.
    entry.number += PageSize * PageCount;
    entry.nextFree = std::exchange(theHandles.free, &entry);
}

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

// The order matters: first FindQueue must stop finding the queue, then Close empties it, and only
// then may another thread take it from `unused`. Close runs without the registry lock because it
// calls deleters and wakes senders.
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
    // Handles die before the lists are emptied. Post and Send test the window under m_mutex, so
    // whoever gets that lock after the swap below is refused and leaves nothing behind for these
    // windows.
    for (auto& page : theHandles.pages) {
        for (std::size_t place = 0; page && place < PageSize; ++place) {
            if (auto& entry = page[place]; entry.object && entry.queue == this)
                FreeHandle(entry);
        }
    }
    // Moved out under the lock but finished after it: Complete takes the mutex of another queue,
    // and deleters are foreign code.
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
        // Stays set until the next Sleep ends, so a Wake that comes before the thread sleeps is
        // not lost.
        m_isWoken = true;
        if (!m_isSleeping)
            return;
        // The copy keeps the host alive while wake() runs without the lock.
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
        // Earlier posts from other threads keep their place before this one.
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
    // Called after the lock is released, since Wake takes the same mutex. A thread that is not
    // asleep needs no call: Sleep looks at m_incoming under the lock before it waits.
    if (isSleeping)
        Wake();
    return true;
}

// The queue keeps only a pointer, so `sent` must live until Complete has run. On false it was not
// queued and still belongs to the caller.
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
            // `sent.sender` must be this queue, because Complete writes the result under the
            // sender's mutex.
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
            // Taken off the list before the call, and called without the lock: the handler may
            // send messages or serve this queue itself, and must not meet the same one again.
            m_sent.pop_front();
        }
        auto* object = GetHandleObject(sent->window);
        // The window may have died since Send accepted the message; the sender then gets 0.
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
    // Sent messages are left for ServeSent, so the flag must stay up while there are some.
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
        // Before addressing only the message number is tested; the window counts once addressInput
        // has run.
        if (!filter.Wants(m_input[i].message.message)) {
            ++i;
            continue;
        }
        // Taken out while it is addressed: that may run handlers, and they may run a loop.
        auto input = m_input[i];
        m_input.erase(m_input.begin() + i);
        // Input that addressInput refuses is dropped. The next one has moved to index i, so i
        // stays.
        if (!input.isAddressed && theClient.addressInput && !theClient.addressInput(input.message))
            continue;
        input.isAddressed = true;
        bool isWanted = filter.Wants(input.message);
        if (!isWanted || !remove)
            m_input.insert(m_input.begin() + std::min(i, m_input.size()), input);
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

// m_paints is only a list of hints; the mark in the window's entry decides. If a paint with mark 5
// was cancelled and asked for again as 6, the hint 5 is stale and is thrown out, even when
// `remove` is false, and 6 is served.
bool MessageQueue::TakePaint(MSG& message, const Filter& filter, bool remove, std::uint64_t newest)
{
    if (m_paints.empty() || !filter.Wants(WM_PAINT))
        return false;
    for (std::size_t i = 0; i < m_paints.size();) {
        auto paint = m_paints[i];
        // Marks only grow and are added at the end, so all later ones are newer too.
        if (paint.mark > newest)
            return false;
        auto* entry = FindEntry(paint.window);
        bool isStale = !entry || entry->paintMark != paint.mark;
        bool isWanted = !filter.window || filter.window == paint.window;
        if (isStale || (isWanted && remove))
            m_paints.erase(m_paints.begin() + i);
        else
            ++i;
        if (isStale || !isWanted)
            continue;
        // Lets the next SetPaintPending queue the window again.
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

    // Counts from the oldest waiting paint or timer, but not from before the last round ended.
    // With that end at 100,000, paints waiting since 90,000 and a timer due at 120,000 this gives
    // 100,000, so a round may start at 133,000.
    auto waitingSince
        = std::max(m_roundServedAt, m_paints.empty() ? m_nextDue : std::min(m_nextDue, m_paintsWaitSince));
    if (!m_isRound && now - RoundPatience >= waitingSince) {
        m_isRound = true;
        // Fixes what belongs to the round. Paints and ticks that arise while it runs have to wait,
        // or a window that keeps repainting would never let it end.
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
        // Input waiting since 0 gets its turn from 10,000 to 20,000. Then the wait counts from
        // 20,000, so posted messages go first again until 30,000.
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
    // Quitting waits until posted messages and input are used up, but goes before paints and
    // timers.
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
    // A filtered take keeps the fixed order, without turns for input or rounds.
    return TakePosted(message, filter, remove) || TakeInput(message, filter, remove)
        || TakePaint(message, filter, remove, std::numeric_limits<std::uint64_t>::max())
        || TakeTimer(message, filter, remove, now);
}

bool MessageQueue::TakeOrPump(MSG& message, const Filter& filter, bool remove)
{
    if (Take(message, filter, remove))
        return true;
    // Without either of these Pump would bring nothing new, so a second look is spared.
    if (!m_host && !theClient.showPainted)
        return false;
    Pump(GetSteadyTime());
    return Take(message, filter, remove);
}

void MessageQueue::Pump(std::int64_t now)
{
    // Set before the calls below, so that a Take from within them does not pump again at once.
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
    // Rounds up, or the thread would wake just before the event: 1,500 microseconds become 2 ms.
    // An event already due gives 0.
    auto wait = static_cast<int>(std::clamp<std::int64_t>((next - now + 999) / 1000, 0, 1'000'000));
    return timeoutMs < 0 ? wait : std::min(wait, timeoutMs);
}

// With `endsWithMessages` a posted message and a due timer end it, else only a sent one and Wake.
void MessageQueue::Sleep(int timeoutMs, bool endsWithMessages)
{
    // While waiting for an answer the thread does not come through Take, so native events are
    // taken in here.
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
        // Set under the same lock as the test above: a message is either seen by that test, or its
        // sender sees this flag and wakes the thread.
        m_isSleeping = true;
        if (m_host) {
            // Wake and Post need the mutex meanwhile. A wake() may come before wait() has begun
            // and must end it all the same.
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
    return m_hasIncoming || !m_posted.empty() || !m_input.empty() || m_quitCode || !m_paints.empty()
        || GetSteadyTime() >= m_nextDue;
}

void MessageQueue::DropMessagesOf(HWND window)
{
    // Messages for the window may still be in m_incoming; they have to go as well.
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
    // Input not yet addressed stays, since its window is not settled.
    std::erase_if(m_input, [&](auto& input) { return input.isAddressed && input.message.hwnd == window; });
    if (std::erase_if(m_timers, [&](auto& timer) { return timer.window == window; }))
        FindNextDue();
    // Deleters run last, when the lists are in order again.
    for (auto& posted : dropped)
        Drop(posted);
}

void MessageQueue::SetPaintPending(HWND window, HandleEntry& entry, bool pending)
{
    // A window has at most one live mark. Cancelling only clears it in the entry; TakePaint throws
    // out the hint left in m_paints.
    if (pending == (entry.paintMark != 0))
        return;
    entry.paintMark = pending ? ++m_lastPaintMark : 0;
    if (!pending)
        return;
    if (m_paints.empty())
        m_paintsWaitSince = GetSteadyTime();
    m_paints.push_back({ window, entry.paintMark });
}

UINT_PTR MessageQueue::AddTimer(
    HWND window, UINT_PTR id, UINT milliseconds, void (*callback)(HWND, UINT, UINT_PTR, DWORD))
{
    // A timer without a window gets a new id, unless the given id names one that exists; that one
    // is replaced.
    if (!window && !HasTimer(nullptr, id))
        id = ++m_lastThreadTimer;
    std::erase_if(m_timers, [&](auto& timer) { return timer.window == window && timer.id == id; });
    // Zero milliseconds count as one, so the period is at least 1,000.
    auto period = std::max<std::int64_t>(milliseconds, 1) * 1000;
    m_timers.push_back({ window, id, period, GetSteadyTime() + period, callback });
    FindNextDue();
    return id;
}

bool MessageQueue::RemoveTimer(HWND window, UINT_PTR id)
{
    // Ticks are made only when they are taken, so no tick of the timer stays queued.
    if (!std::erase_if(m_timers, [&](auto& timer) { return timer.window == window && timer.id == id; }))
        return false;
    FindNextDue();
    return true;
}

bool MessageQueue::HasTimer(HWND window, UINT_PTR id) const
{
    return std::any_of(
        m_timers.begin(), m_timers.end(), [&](auto& timer) { return timer.window == window && timer.id == id; });
}

// Null also for a thread that has not needed a queue yet. The thread may end right after the
// search, but the pointer stays valid.
MessageQueue* FindQueue(DWORD threadId)
{
    auto& queues = TheQueues();
    std::lock_guard lock(queues.mutex);
    auto found = queues.byThread.find(threadId);
    return found == queues.byThread.end() ? nullptr : found->second;
}
