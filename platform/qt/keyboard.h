#pragma once

#include "platform/qt/application.h"

#include <QKeyEvent>

#include <set>
#include <utility>

class WindowBody;

// The keys that are held, and the window that gets them.
class Keyboard {
public:
    // False: the event is left to Qt.
    bool TakeKey(WindowBody& body, QKeyEvent& event);
    // An input method sends a key that it has no use for, such as Tab, straight to the focused widget.
    bool TakeReturnedKey(QObject& target, QEvent& event);

    bool IsDown(int virtualKey) const; // also VK_LBUTTON, VK_RBUTTON and VK_MBUTTON
    void ForgetHeldKeys() { m_down.clear(); }
    // Ends a running composition first.
    void SetFocus(HWND window);

private:
    void ReleaseLostModifiers(WindowBody& body, const QKeyEvent& event, int virtualKey);

    std::set<int> m_down;
    std::pair<int, quint64> m_lastRelease; // of a key, and the display's time
};
