#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QWindow>

// Which top-level window is active, as the program is told.
class Activation {
public:
    Activation();

    // The program activates this one.
    void Expect(QWindow* window);
    // The window manager said something that Report has yet to judge.
    bool IsDue() const { return m_isDue; }
    void Report();

private:
    QPointer<QWindow> m_active; // as last reported
    QPointer<QWindow> m_expected;
    QElapsedTimer m_sinceExpected;
    bool m_isDue = false;
};

Activation& GetActivation();
