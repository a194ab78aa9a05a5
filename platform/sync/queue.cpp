/*
 * Lets threads exchange messages through window handles, each of which leads to an object and to
 * the queue of the thread that owns it. Posting looks up the owner and leaves the message in its
 * queue; sending calls the window directly on its own thread, or hands the message over and waits
 * for the answer. The loop functions, timers, input and paint work on the calling thread's queue
 * instead. Windows of other processes have an object but no queue, so the functions here treat
 * them apart from dead ones.
 */
#include "platform/sync/queue.h"

#include "platform/base/assert.h"
#include "platform/base/clock.h"
#include "platform/base/constants.h"
#include "platform/sync/messagequeue.h"

#include <sys/syscall.h>
#include <unistd.h>

namespace {

// From microseconds to whole milliseconds, rounded down: 10'999 gives 10. The cast to DWORD drops
// the high bits, so ticks may wrap.
DWORD TickOf(std::int64_t time)
{
    return static_cast<DWORD>(time / 1000);
}

}

// ---- Handles ----------------------------------------------------------------------------------------------------

HWND AllocateHandle(void* object)
{
    return AddHandle(object, &ThisQueue());
}

// The object has virtual functions and so an even address; adding 1 makes it odd, which marks the
// entry as remote without a field of its own. The null queue keeps such a window out of the local
// paths.
HWND AllocateRemoteHandle(RemoteWindow* window)
{
    return AddHandle(reinterpret_cast<void*>(reinterpret_cast<std::uintptr_t>(window) + 1), nullptr);
}

void ReleaseRemoteHandle(HWND window)
{
    if (IsRemote(FindOwner(window).object))
        FreeHandle(*FindEntry(window));
}

void* GetHandleObject(HWND window)
{
    auto* object = FindOwner(window).object;
    return IsRemote(object) ? nullptr : object;
}

void ReleaseHandle(HWND window)
{
    auto* entry = FindEntry(window);
    ASSERT(entry && entry->queue == theQueue);
    // The handle dies before its messages are dropped. The other way round, another thread could
    // still find the owner between the two steps and post.
    FreeHandle(*entry);
    theQueue->DropMessagesOf(window);
}

// True for a remote window as well, although GetHandleObject gives null for it.
BOOL IsWindow(HWND window)
{
    return FindOwner(window).object != nullptr;
}

DWORD GetCurrentThreadId()
{
    // The system call is made once per thread; the TLS model makes later reads a plain access at a
    // fixed offset.
    [[gnu::tls_model("initial-exec")]] thread_local const auto id = static_cast<DWORD>(syscall(SYS_gettid));
    return id;
}

DWORD GetWindowThreadId(HWND window)
{
    auto* queue = FindOwner(window).queue;
    return queue ? queue->m_threadId : 0;
}

// ---- Posting and sending ----------------------------------------------------------------------------------------

BOOL PostMessageOwned(HWND window, UINT message, WPARAM wParam, LPARAM payload, PayloadDeleter deleter)
{
    PostedMessage posted { { window, message, wParam, payload, TickOf(GetSteadyTime()) }, deleter };
    auto owner = FindOwner(window);
    if (owner.queue && owner.queue->Post(window, posted))
        return TRUE;
    // A payload with a deleter is memory of this process, so it is never passed to a remote
    // window: such a post ends in Drop and FALSE. The caller must not free the payload in either
    // case.
    if (auto* remote = deleter ? nullptr : RemoteOf(owner.object))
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
    auto [object, queue] = FindOwner(window);
    if (auto* remote = RemoteOf(object))
        return remote->Send(message, wParam, lParam);
    // Checked before the comparison below, since theQueue may be null too and would then equal the
    // missing queue.
    if (!queue)
        return 0;
    if (queue == theQueue)
        return theClient.call(object, window, message, wParam, lParam);
    // Lives on this stack, which is possible because WaitFor stays here until the outcome is
    // known. Messages sent to this thread meanwhile are served there; otherwise two threads
    // sending to each other would both hang.
    SentMessage sent { window, message, wParam, lParam, &ThisQueue() };
    return queue->Send(sent) ? ThisQueue().WaitFor(sent) : 0;
}

BOOL SendNotifyMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    auto* queue = FindOwner(window).queue;
    // A remote window or a dead one: PostMessage tells them apart.
    if (!queue)
        return PostMessage(window, message, wParam, lParam);
    if (queue == theQueue) {
        SendMessage(window, message, wParam, lParam);
        return TRUE;
    }
    // Nobody waits for the answer, so the message needs a life of its own and names no sender.
    // Once Send has accepted it, it belongs to the receiving queue; until then the unique_ptr
    // frees it.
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
    // A wake-up does not promise a message that fits the filter, hence the loop.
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
    // The character keeps the window of its key, so it can go in front of all other input: it
    // arrives before the next key even when that one is already queued.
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
    // Sleeping first could sit out the whole time-out with a message already there.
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
    // Asks theQueue, which may be null, so that a thread without a queue simply gets false.
    if (!theQueue || !theQueue->m_host)
        return false;
    theQueue->Sleep(timeoutMs, false);
    return true;
}

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, void (*callback)(HWND, UINT, UINT_PTR, DWORD))
{
    // The timer goes into the calling thread's queue, so a live window must belong to this thread.
    // A null window is allowed; a dead one gets 0.
    ASSERT(!window || !IsWindow(window) || GetWindowThreadId(window) == GetCurrentThreadId());
    if (window && !IsWindow(window))
        return 0;
    return ThisQueue().AddTimer(window, id, milliseconds, callback);
}

BOOL KillTimer(HWND window, UINT_PTR id)
{
    return ThisQueue().RemoveTimer(window, id);
}

// ---- Plugging in ------------------------------------------------------------------------------------------------

void SetQueueClient(const QueueClient& client)
{
    theClient = client;
}

void SetQueueHost(QueueHost host)
{
    // A host without a pump takes the display away again, and WaitWithDisplay then answers false.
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
    // A dead window is passed over.
    if (auto* entry = FindEntry(window))
        ThisQueue().SetPaintPending(window, *entry, pending);
}
