#pragma once

#include "platform/qt/application.h"

#include <QAbstractEventDispatcher>
#include <QTimer>

#include <atomic>
#include <functional>
#include <mutex>
#include <vector>

// Takes Qt's events in while the program runs its own queue, and sleeps when neither has anything.
class EventPump {
public:
    EventPump();

    void TakeEvents();
    void Wait(int timeoutMs); // -1: until an event or Wake
    // Any thread: ends Wait, or the next one when none runs.
    void Wake();
    // Something was queued from inside the wait: it must end.
    void NoteEvent();
    // Any thread: carries the call out before the next events.
    void CallLater(std::function<void()> action);
    // No loop of Qt runs, and no handler of it that told the program something.
    bool IsAtRest() const;

private:
    void ServeFromQtLoop();

    QAbstractEventDispatcher* m_dispatcher = EnsureApplication().eventDispatcher();
    std::atomic<bool> m_isWoken = false;
    bool m_isWaiting = false;
    int m_depth = 0;
    QTimer m_wakeTimer;
    QTimer m_loopTimer;
    std::mutex m_callsMutex;
    std::vector<std::function<void()>> m_calls;
};

EventPump& GetEventPump();
