/*
 * Takes messages from the queue and leads each through the same stations: the filter, the watcher,
 * PreTranslateMessage, then translation and dispatch. The filter and any PreTranslateMessage can
 * end the way early, while the watcher only looks on. The message being served is remembered per
 * thread, so that IsLedByUser can tell whether the running code was started by the user's input.
 */
#include "platform/win/loop.h"

#include "platform/win/hand.h"
#include "platform/win/record.h"
#include "platform/win/thread.h"

CWnd* AfxGetMainWnd()
{
    auto* thread = AfxGetThread();
    return thread ? thread->GetMainWnd() : nullptr;
}

bool PreTranslate(MSG& message)
{
    auto window = message.hwnd;
    bool hasAskedMain = false;
    auto* main = AfxGetMainWnd();
    while (auto* record = FindRecord(window)) {
        // Fetched beforehand, because the handler may destroy the window and its record.
        auto next = record->parent ? record->parent->handle : nullptr;
        hasAskedMain |= record->object == main;
        if (record->object && record->object->PreTranslateMessage(&message))
            return true;
        window = next;
    }
    // It was looked up before the handlers ran.
    main = AfxGetMainWnd();
    // The main window is asked here only if it wasn't met among the parents, so it doesn't see a
    // message twice.
    return !hasAskedMain && main && main->m_hWnd && main->PreTranslateMessage(&message);
}

namespace {

thread_local bool (*theFilter)(MSG& message) = nullptr;
thread_local void (*theWatcher)(const MSG& message) = nullptr;
thread_local UINT theServed = WM_NULL; // by the innermost loop

// Loops nest: while a dialog opened by WM_COMMAND serves a timer, IsLedByUser is false, and it is
// true again once that message is done.
class ServedScope {
public:
    explicit ServedScope(UINT message)
        : m_outer(std::exchange(theServed, message))
    {
    }
    ~ServedScope() { theServed = m_outer; }

private:
    UINT m_outer;
};

}

void SetMessageFilter(bool (*filter)(MSG& message))
{
    theFilter = filter;
}

void SetMessageWatcher(void (*watcher)(const MSG& message))
{
    theWatcher = watcher;
}

bool HasMessageFilter()
{
    return theFilter;
}

void WakeMessageFilter()
{
    // An empty message is enough to bring a waiting loop round to asking the filter again.
    if (theFilter)
        PostThreadMessage(GetCurrentThreadId(), WM_NULL);
}

bool IsLedByUser()
{
    auto isWithin = [](UINT first, UINT last) { return first <= theServed && theServed <= last; };
    return theServed == WM_COMMAND || isWithin(WM_KEYFIRST, WM_KEYLAST) || isWithin(WM_MOUSEFIRST, WM_MOUSELAST)
        || isWithin(WM_NCMOUSEMOVE, WM_NCRBUTTONUP);
}

void ServeMessage(MSG& message)
{
    ServedScope served(message.message);
    if (theFilter && theFilter(message))
        return;
    if (theWatcher)
        theWatcher(message);
    auto* thread = AfxGetThread();
    if (thread ? thread->PreTranslateMessage(&message) : PreTranslate(message))
        return;
    TranslateMessage(&message);
    DispatchMessage(&message);
}

bool PumpMessage()
{
    MSG message;
    if (!GetMessage(&message)) {
        PostQuitMessage(static_cast<int>(message.wParam));
        return false;
    }
    ServeMessage(message);
    return true;
}

void PumpWaitingMessages()
{
    MSG message;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam));
            return;
        }
        ServeMessage(message);
    }
}
