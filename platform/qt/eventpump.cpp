/*
 * Runs Qt's event dispatcher from the program's own message loop. TakeEvents carries out the calls
 * left by CallLater and then handles what Qt has ready; Wait sleeps in the dispatcher until an
 * event, its timer or Wake ends it. While Qt runs a loop of its own, a timer serves the program's
 * messages from inside. Other threads may call Wake and CallLater, hence the atomic flag and the
 * lock.
 */
#include "platform/qt/eventpump.h"

#include "platform/base/constants.h"
#include "platform/qt/composition.h"
#include "platform/qt/leavingqt.h"
#include "platform/sync/queue.h"

#include <QElapsedTimer>
#include <QThread>

EventPump& GetEventPump()
{
    static auto* pump = new EventPump; // windows of static objects may outlive main
    return *pump;
}

EventPump::EventPump()
{
    m_wakeTimer.setSingleShot(true);
    m_wakeTimer.setTimerType(Qt::PreciseTimer);

    // A file dialog or a drag of Qt's own keeps our queue waiting; it is served from there now and then.
    QObject::connect(&m_loopTimer, &QTimer::timeout, [this] { ServeFromQtLoop(); });
    QObject::connect(m_dispatcher, &QAbstractEventDispatcher::aboutToBlock, [this] {
        // The pump's processEvents adds no loop level, so a level above 0 is a loop of Qt's own.
        auto isQtLoop = QThread::currentThread()->loopLevel() > 0;
        if (isQtLoop != m_loopTimer.isActive())
            isQtLoop ? m_loopTimer.start(10) : m_loopTimer.stop();
    });
}

void EventPump::ServeFromQtLoop()
{
    LeavingQt leaving;
    QElapsedTimer served;
    served.start();
    MSG message;
    // The time is checked between messages, so a slow one can exceed the 5 ms.
    while (served.elapsed() < 5 && PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        if (message.message == WM_QUIT) {
            // Put back for the program's own loop, which has to see it; returning at once keeps
            // this loop from taking it again.
            PostQuitMessage(static_cast<int>(message.wParam));
            return;
        }
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
}

void EventPump::TakeEvents()
{
    std::vector<std::function<void()>> calls;
    {
        std::lock_guard lock(m_callsMutex);
        // Swapped out so that the calls run without the lock: one that uses CallLater would
        // deadlock otherwise, and its action waits for the next TakeEvents.
        calls.swap(m_calls);
    }
    for (auto& call : calls)
        call();

    GetCompositionRelay().UpdateInputMethod();
    ++m_depth;
    m_dispatcher->processEvents(QEventLoop::AllEvents);
    --m_depth;
}

void EventPump::Wait(int timeoutMs)
{
    // A Wake that came before the wait is used up here, and the wait is skipped.
    if (m_isWoken.exchange(false) || timeoutMs == 0)
        return;
    if (timeoutMs > 0)
        m_wakeTimer.start(timeoutMs);
    GetCompositionRelay().UpdateInputMethod();
    m_isWaiting = true;
    m_dispatcher->processEvents(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents);
    m_isWaiting = false;
    m_wakeTimer.stop();
    m_isWoken = false;
}

void EventPump::Wake()
{
    // Set before the dispatcher is woken, so that a Wait just about to start finds it.
    m_isWoken = true;
    m_dispatcher->wakeUp();
}

void EventPump::NoteEvent()
{
    if (m_isWaiting)
        m_dispatcher->wakeUp();
}

void EventPump::CallLater(std::function<void()> action)
{
    {
        std::lock_guard lock(m_callsMutex);
        m_calls.push_back(std::move(action));
    }
    Wake();
}

bool EventPump::IsAtRest() const
{
    return m_depth == 0 && !LeavingQt::IsInside();
}
