/*
 * Feeds made-up input into Qt as if the display had sent it: mouse, keys, activation, bounds, dots
 * per inch and the text of an input method. Calls that name a top-level window look up its body
 * and do nothing while that has no QWindow. Mouse and key events share one clock, the held buttons
 * and the held modifiers, so a press without its release colours what follows. Compositions and
 * returned keys go straight to the focus object instead.
 */
#include "platform/backend/inject.h"

#include "platform/base/clock.h"
#include "platform/base/constants.h"
#include "platform/qt/activation.h"
#include "platform/qt/keys.h"
#include "platform/qt/leavingqt.h"
#include "platform/qt/windowbody.h"

#include <private/qhighdpiscaling_p.h>
#include <QInputMethodEvent>
#include <qpa/qplatformwindow.h>
#include <qpa/qwindowsysteminterface.h>
#include <QPointer>
#include <QWindow>

namespace {

// Far from each other, so that two clicks are never taken for a double one by chance, and from the program's own time,
// by which an event may seem to be late.
ulong theTime = static_cast<ulong>(GetSteadyTime() / 1000) + 0x80000000;
Qt::MouseButtons theButtons;
Qt::KeyboardModifiers theModifiers;

Qt::MouseButton ToQtButton(int button)
{
    return button == VK_RBUTTON ? Qt::RightButton : button == VK_MBUTTON ? Qt::MiddleButton : Qt::LeftButton;
}

Qt::KeyboardModifier ToModifier(int virtualKey)
{
    switch (virtualKey) {
    case VK_SHIFT:
        return Qt::ShiftModifier;
    case VK_CONTROL:
        return Qt::ControlModifier;
    case VK_MENU:
        return Qt::AltModifier;
    }
    return Qt::NoModifier;
}

// A window that was activated a moment ago is not the focus window yet, and one that has closed since may still be. The
// key would be lost.
void SettleFocusWindow()
{
    // Activations may still be queued; focusWindow() is up to date only after they have been
    // handled.
    QWindowSystemInterface::flushWindowSystemEvents();
    if (auto* window = QGuiApplication::focusWindow(); window && window->isVisible())
        return;
    GetActivation().Report(); // it asks for the right one
    QWindowSystemInterface::flushWindowSystemEvents();
}

}

void InjectMouse(HWND topLevel, DisplayEvents::MouseKind kind, int button, int wheelDelta, CPoint screen)
{
    using Kind = DisplayEvents::MouseKind;
    auto* body = FindWindowBody(topLevel);
    auto* window = body ? body->widget->windowHandle() : nullptr;
    if (!window)
        return;
    // Events of the platform come in device pixels.
    QPointF logical(screen.x, screen.y);
    // With a factor of 2 on a screen at 0, 0, the point 100, 50 goes out as 200, 100. In a window
    // at 30, 10 it is 70, 40, which goes out as 140, 80.
    auto global = QHighDpi::toNativePixels(logical, window);
    auto local = QHighDpi::toNativeLocalPosition(logical - QPointF(window->position()), window);
    if (kind == Kind::Leave)
        return QWindowSystemInterface::handleLeaveEvent(window);
    if (kind == Kind::Wheel || kind == Kind::HorizontalWheel) {
        // Qt counts a turn to the left as positive, so a horizontal 120 goes out as -120.
        QPoint delta = kind == Kind::Wheel ? QPoint(0, wheelDelta) : QPoint(-wheelDelta, 0);
        QWindowSystemInterface::handleWheelEvent(window, ++theTime, local, global, {}, delta, theModifiers);
        return;
    }
    if (kind == Kind::Move) {
        QWindowSystemInterface::handleMouseEvent(
            window, ++theTime, local, global, theButtons, Qt::NoButton, QEvent::MouseMove, theModifiers);
        return;
    }
    auto qtButton = ToQtButton(button);
    // Ten seconds part a press from whatever came before, so it stays a single click. The other
    // kinds follow after 20 ms: a second press then comes 40 ms after the first, and Qt makes a
    // double click of it.
    theTime += kind == Kind::Press ? 10000 : 20;
    theButtons.setFlag(qtButton, kind != Kind::Release);
    QWindowSystemInterface::handleMouseEvent(window, theTime, local, global, theButtons, qtButton,
        kind == Kind::Release ? QEvent::MouseButtonRelease : QEvent::MouseButtonPress, theModifiers);
}

void InjectBounds(HWND topLevel, const CRect& bounds)
{
    auto* body = FindWindowBody(topLevel);
    if (auto* window = body ? body->widget->windowHandle() : nullptr)
        window->setGeometry(bounds.left, bounds.top, bounds.Width(), bounds.Height());
}

// The qualified call skips the override of the platform plugin: the base class merely notes the
// rectangle, and nothing is asked of the display. The window must already have its platform
// window.
void InjectRefusedBounds(HWND topLevel, const CRect& bounds)
{
    auto* body = FindWindowBody(topLevel);
    if (auto* window = body ? body->widget->windowHandle() : nullptr)
        window->handle()->QPlatformWindow::setGeometry(ToQt(bounds));
}

void InjectActivation(HWND topLevel)
{
    auto* body = FindWindowBody(topLevel);
    if (auto* window = body ? body->widget->windowHandle() : nullptr)
        window->requestActivate();
}

void InjectKey(bool isDown, int virtualKey, const CString& text)
{
    if (isDown)
        SettleFocusWindow();
    auto* window = QGuiApplication::focusWindow();
    auto key = ToQtKey(virtualKey);
    auto isKeypad = virtualKey >= VK_NUMPAD0 && virtualKey <= VK_DIVIDE;
    // Taken before the key changes the held modifiers: Shift down, A, Shift up carry none, Shift
    // and Shift.
    auto modifiers = theModifiers | (isKeypad ? Qt::KeypadModifier : Qt::NoModifier);
    theModifiers.setFlag(ToModifier(virtualKey), isDown && ToModifier(virtualKey) != Qt::NoModifier);
    QWindowSystemInterface::handleKeyEvent(
        window, ++theTime, isDown ? QEvent::KeyPress : QEvent::KeyRelease, key, modifiers, ToQt(text));
}

void InjectDotsPerInch(double dots)
{
    for (auto* screen : QGuiApplication::screens())
        QWindowSystemInterface::handleScreenLogicalDotsPerInchChange(screen, dots, dots);
}

// While the action runs, BuryWidget queues widgets instead of deleting them; they go at the next
// DeleteBuriedWidgets.
void RunInsideQt(const std::function<void()>& action)
{
    LeavingQt leaving;
    action();
}

void InjectComposition(const CString& preedit, const CString& committed)
{
    static QPointer<QObject> composing;
    static QString begun;
    auto send = [](const QString& text) {
        QInputMethodEvent event(begun, {});
        event.setCommitString(text);
        QCoreApplication::sendEvent(composing, &event);
    };
    // Some commit what was begun only when the focus has gone.
    [[maybe_unused]] static auto connection = QObject::connect(qGuiApp, &QGuiApplication::focusObjectChanged, [send] {
        // begun is emptied first because send reads it: the text arrives as committed, with no
        // preedit left beside it.
        if (auto text = std::exchange(begun, {}); composing && !text.isEmpty())
            send(text);
    });
    QInputMethodQueryEvent query(Qt::ImEnabled);
    composing = QGuiApplication::focusObject();
    if (!composing || !QCoreApplication::sendEvent(composing, &query) || !query.value(Qt::ImEnabled).toBool())
        return;
    begun = ToQt(preedit);
    send(ToQt(committed));
}

void InjectReturnedKey(int virtualKey, const CString& text)
{
    // A scan code other than 0 is what Keyboard::TakeReturnedKey looks for. 23 lies in none of the
    // Rows of ToVirtualKey, which then goes by the key alone.
    constexpr quint32 AnyScanCode = 23;
    auto* target = QGuiApplication::focusObject();
    for (auto type : { QEvent::KeyPress, QEvent::KeyRelease }) {
        QKeyEvent event(type, ToQtKey(virtualKey), Qt::NoModifier, AnyScanCode, 0, 0, ToQt(text));
        if (target)
            QCoreApplication::sendEvent(target, &event);
    }
}
