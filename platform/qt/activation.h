#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QWindow>

// Which top-level window is active, and whether any is, as the program is told.
class Activation {
public:
    Activation();

    // The program activates this one.
    void Activate(QWindow* window);
    void OnEnabled(); // a window takes keys again
    // The window manager said something that Report has yet to judge.
    bool IsDue() const { return m_isDue; }
    void Report();

private:
    bool IsOld(const QWindow* window) const;
    bool ReturnFromUnasked(const QWindow* window);
    bool StandsForDialog(const QWindow* window) const;
    void Ask();
    void AskAgain();
    void ReportApplication(bool isActive);

    QPointer<QWindow> m_active; // as the program believes
    QPointer<QWindow> m_expected;
    QElapsedTimer m_sinceExpected;
    bool m_isMet = false; // the expected window has had the keyboard since
    bool m_isAskedAgain = false;
    bool m_isDue = false;
    bool m_isApplicationActive = false;
};

Activation& GetActivation();
