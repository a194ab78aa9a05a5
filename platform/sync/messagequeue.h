#pragma once

#include "platform/sync/queue.h"

#include <array>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

// How queue.cpp does it: the handles of all windows and the queue of each thread.

class MessageQueue;

extern QueueClient theClient;

// A place for one window after the other, looked up without a lock.
struct HandleEntry {
    std::atomic<std::uintptr_t> number = 0; // of the last window here; each has a number that never returns
    std::atomic<void*> object = nullptr; // with the lowest bit set: a RemoteWindow
    std::atomic<MessageQueue*> queue = nullptr;
    std::uint64_t paintMark = 0; // of the pending paint, 0: none; owner's thread only
    HandleEntry* nextFree = nullptr;
};

inline constexpr std::size_t PageSize = 4096;
inline constexpr std::size_t PageCount = 256;

struct HandleTable {
    std::array<std::atomic<HandleEntry*>, PageCount> pages {};
    std::mutex mutex; // guards these two
    std::size_t used = 0x100; // small numbers have meanings of their own: none, top, bottom
    HandleEntry* free = nullptr;
};
extern HandleTable theHandles;

// Null when the place belongs to another window by now.
inline HandleEntry* FindEntry(HWND window)
{
    auto number = reinterpret_cast<std::uintptr_t>(window);
    auto place = number % (PageSize * PageCount);
    auto* page = theHandles.pages[place / PageSize].load(std::memory_order_acquire);
    return number && page && page[place % PageSize].number == number ? page + place % PageSize : nullptr;
}

struct HandleOwner {
    void* object = nullptr;
    MessageQueue* queue = nullptr;
};

inline HandleOwner FindOwner(HWND window)
{
    auto* entry = FindEntry(window);
    HandleOwner owner = entry ? HandleOwner { entry->object, entry->queue } : HandleOwner {};
    return FindEntry(window) ? owner : HandleOwner {}; // another thread may have taken the place meanwhile
}

inline bool IsRemote(void* object)
{
    return reinterpret_cast<std::uintptr_t>(object) & 1;
}

inline RemoteWindow* RemoteOf(void* object)
{
    return IsRemote(object) ? reinterpret_cast<RemoteWindow*>(reinterpret_cast<std::uintptr_t>(object) - 1) : nullptr;
}

HWND AddHandle(void* object, MessageQueue* queue);
void FreeHandle(HandleEntry& entry);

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
    std::int64_t m_nextDue = std::numeric_limits<std::int64_t>::max();
    UINT_PTR m_lastThreadTimer = 0;

    std::int64_t m_pumpedAt = 0;
    std::int64_t m_nextShow = std::numeric_limits<std::int64_t>::max();
    std::int64_t m_paintsWaitSince = 0;
    std::int64_t m_inputTurnEnd = 0; // input goes before posted messages until then
    std::int64_t m_roundServedAt = 0;
    bool m_isRound = false; // paints and timers that waited at its start go first
    std::uint64_t m_roundNewestPaint = 0;
    std::int64_t m_roundStart = 0;
};

// Of the calling thread; null until it needs one.
[[gnu::tls_model("initial-exec")]] extern constinit thread_local MessageQueue* theQueue;
MessageQueue& ThisQueue();
MessageQueue* FindQueue(DWORD threadId);
void Drop(const PostedMessage& posted); // frees its payload
