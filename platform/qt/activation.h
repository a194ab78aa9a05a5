#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QWindow>

#include <utility>

class WindowBody;

// Which top-level window is active, and whether any is, as the program is told.
class Activation {
public:
    Activation();

    // The program activates this one.
    void Activate(QWindow* window);
    void OnEnabled(); // a window takes keys again
    void OnClosed() { m_sinceClosed.start(); } // a window that could have them
    void OnReframed(QWindow* window); // some window managers take the keyboard from it then
    void OnPressed(WindowBody& body);
    // The window manager took the keyboard for itself, as it does for Alt+Tab: the next window is the user's choice.
    void OnGrabbed()
    {
        m_isByUser = m_isMet;
        m_sinceUngrabbed.invalidate();
    }
    void OnUngrabbed() { m_sinceUngrabbed.start(); }
    // The program activates it for a click, but the user has gone on since.
    void Pass(QWindow* window)
    {
        m_active = window;
        m_isDue = true;
    }
    // The window manager said something that Report has yet to judge.
    bool IsDue() const { return m_isDue; }
    void Report();
    // Of a press: whether the keyboard came to its window with it, though that was reported before. Only the first
    // press after the report can be that one, however long both have waited.
    bool TakeAwakening(quint64 time)
    {
        auto focusTime = std::exchange(m_focusTime, 0);
        return focusTime && static_cast<qint32>(static_cast<quint32>(time) - focusTime) < 0;
    }

private:
    bool IsOld(const QWindow* window) const;
    bool MayBeByClick() const;
    bool IsUnasked(const QWindow* window) const;
    bool StandsForDialog(const QWindow* window) const;
    void Ask();
    void AskAgain();
    void ReportApplication(bool isActive);

    QPointer<QWindow> m_active; // as the program believes
    QPointer<QWindow> m_expected;
    QElapsedTimer m_sinceExpected;
    QElapsedTimer m_sinceClosed;
    QElapsedTimer m_sinceChange; // of the window with the keyboard
    QElapsedTimer m_sinceUngrabbed; // by the window manager
    quint32 m_focusTime = 0; // of the display, in milliseconds that begin anew after 49 days
    bool m_isMet = false; // the expected window has had the keyboard since
    bool m_isByUser = false; // the next change of the window with the keyboard
    bool m_isAskedAgain = false;
    bool m_isDue = false;
    bool m_isApplicationActive = false;
};

Activation& GetActivation();
