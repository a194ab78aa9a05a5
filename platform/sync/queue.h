#pragma once

#include "platform/base/rect.h"

#include <cstdint>
#include <functional>

// Message queues and window handles as every thread may use them; no window class is needed here.

struct MSG {
    HWND hwnd = nullptr;
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    DWORD time = 0;
    POINT pt; // of the pointer, on the screen
    char32_t typed = 0; // what the key of a WM_KEYDOWN types, for TranslateMessage
};

using PayloadDeleter = void (*)(LPARAM payload);

// Any thread. False when the window is dead or its thread's queue is gone.
BOOL PostMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
// The payload is the receiver's once delivered; the deleter frees it when the window dies before.
BOOL PostMessageOwned(HWND window, UINT message, WPARAM wParam, LPARAM payload, PayloadDeleter deleter);
// A nested call on the window's own thread; from another thread it waits until that one serves it.
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
BOOL SendNotifyMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
BOOL PostThreadMessage(DWORD threadId, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
void PostQuitMessage(int exitCode);
BOOL IsWindow(HWND window);
DWORD GetCurrentThreadId();
DWORD GetWindowThreadId(HWND window);

constexpr UINT PM_NOREMOVE = 0;
constexpr UINT PM_REMOVE = 1;

// False for WM_QUIT. A null window takes the messages of all windows of this thread and its thread messages.
BOOL GetMessage(MSG* message, HWND window = nullptr, UINT first = 0, UINT last = 0);
BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove);
// Makes WM_CHAR from the key event behind a WM_KEYDOWN.
BOOL TranslateMessage(const MSG* message);
LRESULT DispatchMessage(const MSG* message);
// True when something waits for this thread.
bool HasWaitingMessages();

// Sleeps until something waits for this thread, WakeThread or the time-out (-1: none). For waits that keep the user
// interface running.
void WaitForMessages(int timeoutMs);
void WakeThread(DWORD threadId);
// For blocking waits that dispatch nothing: sleeps until WakeThread or the time-out, while finished surfaces go on
// being shown. False at once on a thread that has no display; the caller then waits as it likes.
bool WaitWithDisplay(int timeoutMs);

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, void (*callback)(HWND, UINT, UINT_PTR, DWORD) = nullptr);
BOOL KillTimer(HWND window, UINT_PTR id);

// ---- For the layer itself: how win/ and qt/ plug in -------------------------------------------------------------

// What win/ does for the queues.
struct QueueClient {
    // Calls a window's procedure, on its own thread.
    LRESULT (*call)(void* object, HWND window, UINT message, WPARAM wParam, LPARAM lParam) = nullptr;
    // Finds the window for an input that QueueInput took, when its turn comes; false: nobody gets it.
    bool (*addressInput)(MSG& message) = nullptr;
    // Passes what was painted on to the display. Microseconds until it wants to be called again, -1: nothing waits.
    std::int64_t (*showPainted)(std::int64_t now) = nullptr;
};
void SetQueueClient(const QueueClient& client);

// A new handle that belongs to the calling thread. The object stays retrievable until ReleaseHandle.
HWND AllocateHandle(void* object);
// Null for a dead window.
void* GetHandleObject(HWND window);
// Drops the window's waiting messages, timers and paint; frees owned payloads. The handle is dead from here on.
void ReleaseHandle(HWND window);

// What other threads sent meanwhile, for waits that must not dispatch anything else.
void ServeSentMessages();

// A window of another process. Its handle belongs to no thread, and GetHandleObject knows nothing of it.
class RemoteWindow {
public:
    virtual ~RemoteWindow() = default;
    virtual bool Post(UINT message, WPARAM wParam, LPARAM lParam) = 0;
    virtual LRESULT Send(UINT message, WPARAM wParam, LPARAM lParam) = 0;
};
HWND AllocateRemoteHandle(RemoteWindow* window); // which must never be deleted
void ReleaseRemoteHandle(HWND window);

// Input that the display took in; served after sent and posted messages. Addressed when it is served, because the
// messages before it may move the focus or the capture.
void QueueInput(const MSG& message);
// The same for a message whose window is known already; comes before all other input.
void QueueInputFirst(const MSG& message);
// One pending paint per window; the queue makes WM_PAINT when nothing else waits.
void SetPaintPending(HWND window, bool pending);

// What the UI thread's queue needs of the display; given by it on that thread.
struct QueueHost {
    // Takes native events in (they call DisplayEvents) and shows finished surfaces. Returns at once.
    std::function<void()> pump;
    // Sleeps until a native event, wake() or the time-out in milliseconds (-1: none).
    std::function<void(int timeoutMs)> wait;
    // Any thread: ends wait(), or the next one when none runs.
    std::function<void()> wake;
};
void SetQueueHost(QueueHost host);
