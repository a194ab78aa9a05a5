#include "platform/qt/keyboard.h"

#include "platform/backend/inputtime.h"
#include "platform/base/constants.h"
#include "platform/qt/activation.h"
#include "platform/qt/composition.h"
#include "platform/qt/eventpump.h"
#include "platform/qt/keys.h"
#include "platform/qt/windowbody.h"

namespace {

// With Ctrl a key types a control character or nothing. Delete comes with the one of Ctrl+Backspace here.
CString GetTypedText(const QKeyEvent& event, int virtualKey)
{
    bool isCommand = (event.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) == Qt::ControlModifier;
    bool typesNothing = virtualKey == VK_DELETE || (isCommand && event.text() > QString(" "));
    return typesNothing ? CString() : FromQt(event.text());
}

}

bool Keyboard::TakeKey(WindowBody& body, QKeyEvent& event)
{
    auto isDown = event.type() == QEvent::KeyPress;
    auto virtualKey = ToVirtualKey(event);
    // A held key comes as pairs of a release and a press of one moment. Qt sees that only if both have arrived by then.
    std::pair moment(virtualKey, event.timestamp());
    bool isRepeat = event.isAutoRepeat() || (isDown && event.timestamp() && moment == m_lastRelease);
    if (!isDown)
        m_lastRelease = moment;
    if (isDown)
        m_down.insert(virtualKey);
    else if (!event.isAutoRepeat())
        m_down.erase(virtualKey);
    event.accept();
    if (!body.takesInput || (!isDown && event.isAutoRepeat()))
        return true;
    GetEventPump().NoteEvent();
    GetActivation().Report(); // the user may have come here with the same events
    if (isDown)
        ReleaseLostModifiers(body, event, virtualKey);
    auto scanCode = static_cast<int>(event.nativeScanCode());
    NoteInputTime(event.timestamp());
    DisplayEvents::Key(body.handle, isDown, virtualKey, scanCode > 8 ? scanCode - 8 : scanCode, isRepeat,
        GetTypedText(event, virtualKey));
    return true;
}

// Another program had the keys when these were released, as after Alt+F4 or Alt+Tab. They count as held until now.
void Keyboard::ReleaseLostModifiers(WindowBody& body, const QKeyEvent& event, int virtualKey)
{
    constexpr std::pair<int, Qt::KeyboardModifier> Modifiers[]
        = { { VK_MENU, Qt::AltModifier }, { VK_CONTROL, Qt::ControlModifier }, { VK_SHIFT, Qt::ShiftModifier } };
    for (auto [modifier, flag] : Modifiers) {
        if (modifier != virtualKey && !(event.modifiers() & flag) && m_down.erase(modifier))
            DisplayEvents::Key(body.handle, false, modifier, 0, true, {});
    }
}

bool Keyboard::TakeReturnedKey(QObject& target, QEvent& event)
{
    if ((event.type() != QEvent::KeyPress && event.type() != QEvent::KeyRelease) || event.spontaneous()
        || !target.isWidgetType())
        return false;
    auto& key = static_cast<QKeyEvent&>(event);
    auto* window = static_cast<QWidget&>(target).window()->windowHandle();
    // Unlike the keys that we send there it has a scan code.
    auto* body = window && key.nativeScanCode() != 0 ? FindWindowBody(*window) : nullptr;
    return body && TakeKey(*body, key);
}

bool Keyboard::IsDown(int virtualKey) const
{
    auto modifiers = QGuiApplication::queryKeyboardModifiers();
    auto buttons = QGuiApplication::mouseButtons();
    switch (virtualKey) {
    case VK_LBUTTON:
        return buttons & Qt::LeftButton;
    case VK_RBUTTON:
        return buttons & Qt::RightButton;
    case VK_MBUTTON:
        return buttons & Qt::MiddleButton;
    case VK_SHIFT:
        return modifiers & Qt::ShiftModifier;
    case VK_CONTROL:
        return modifiers & Qt::ControlModifier;
    case VK_MENU:
        return modifiers & Qt::AltModifier;
    }
    return m_down.contains(virtualKey);
}

void Keyboard::SetFocus(HWND window)
{
    auto* body = FindWindowBody(window);
    auto* field = body ? body->focusTarget.data() : nullptr;
    QWidget* target = field ? field : body ? body->widget : nullptr;
    auto* old = QApplication::focusWidget();
    auto& relay = GetCompositionRelay();
    if (relay.HandOverTo(field))
        return;
    // The text must be whole before anybody hears that the focus went.
    if (old && (target != old || relay.IsRelaying()))
        relay.Commit();
    relay.End();
    if (target && target == QApplication::focusWidget())
        return;
    if (target)
        target->setFocus(Qt::OtherFocusReason);
    else if (old)
        old->clearFocus();
}
