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
    POINT pt;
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

// A number in 0xC000..0xFFFF, the same for a text in every process.
UINT RegisterWindowMessage(const char* text);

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

// ---- For the layer itself: how win/ and qt/ plug in -------------------------------------------------------------

// Calls a window's procedure; given once by win/dispatch. Runs on the window's thread.
using WindowProcedure = LRESULT (*)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
void SetWindowProcedure(WindowProcedure procedure);

// A new handle that belongs to the calling thread. The object stays retrievable until ReleaseHandle.
HWND AllocateHandle(void* object);
void* GetHandleObject(HWND window);
// Drops the window's waiting messages, timers and paint; frees owned payloads. The handle is dead from here on.
void ReleaseHandle(HWND window);

// Input that the display took in; served after sent and posted messages. `order` keeps event and message together.
void QueueInput(const MSG& message);
// One pending paint per window; the queue makes WM_PAINT when nothing else waits.
void SetPaintPending(HWND window, bool pending);

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, void (*callback)(HWND, UINT, UINT_PTR, DWORD) = nullptr);
BOOL KillTimer(HWND window, UINT_PTR id);

// What the UI thread's queue needs of the display while it waits; set by backend/display.
struct QueueHost {
    // Takes native events in (they call QueueInput) and shows finished surfaces. Returns at once.
    std::function<void()> pump;
    // Sleeps until a native event, wake() or the time-out in milliseconds (-1: none).
    std::function<void(int timeoutMs)> wait;
    // Any thread: ends wait().
    std::function<void()> wake;
    // Runs when the queue is empty, before sleeping; true when there may be more idle work.
    std::function<bool(int count)> idle;
};
void SetQueueHost(QueueHost host);
