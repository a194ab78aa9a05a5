/*
 * Sorts events before Qt handles them. Input method events for the focus object are checked by the
 * composition relay, events of objects that are not windows are tried as returned keys, and those
 * of a window with a body go to the pointer, the keyboard or the body. True ends the event here;
 * false lets Qt carry on with it.
 */
#include "platform/qt/inputfilter.h"

#include "platform/qt/composition.h"
#include "platform/qt/eventpump.h"
#include "platform/qt/windowbody.h"

bool InputFilter::eventFilter(QObject* target, QEvent* event)
{
    if (event->type() == QEvent::InputMethod && target == QGuiApplication::focusObject())
        return GetCompositionRelay().IsRepeated(*static_cast<QInputMethodEvent*>(event));
    if (!target->isWindowType())
        return keyboard.TakeReturnedKey(*target, *event);
    auto* body = FindWindowBody(*target);
    if (!body)
        return false;

    switch (event->type()) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
        return pointer.TakeMouse(*body, *static_cast<QMouseEvent*>(event));
    case QEvent::Wheel:
        return pointer.TakeWheel(*body, *static_cast<QWheelEvent*>(event));
    case QEvent::Enter:
        pointer.Enter(static_cast<QWindow*>(target));
        return true;
    case QEvent::Leave:
        pointer.Leave(*body);
        return true;
    case QEvent::ShortcutOverride:
        // Accepted, the key is not tried as a shortcut of Qt and comes again as a plain KeyPress.
        event->accept();
        return true;
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
        return keyboard.TakeKey(*body, *static_cast<QKeyEvent*>(event));
    case QEvent::Close:
        // Ignored, the event leaves the window open; the program is only told of the request.
        event->ignore();
        GetEventPump().NoteEvent();
        DisplayEvents::CloseRequested(body->handle);
        return true;
    case QEvent::Move:
    case QEvent::Resize:
        body->OnPlaced();
        return false;
    case QEvent::WindowStateChange:
        body->OnStateChanged(static_cast<QWindow*>(target)->windowStates());
        return false;
    case QEvent::ContextMenu:
    case QEvent::ToolTip:
        return true;
    default:
        return false;
    }
}
