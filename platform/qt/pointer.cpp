/*
 * Turns Qt's mouse, wheel and leave events into DisplayEvents::Mouse calls with Windows button
 * codes and screen positions, and Windows cursor numbers into Qt's cursors. An event that gets
 * reported is first noted at the event pump; a window body that takes no input has its events
 * swallowed. The cursor outlives the window it was set for: SetCursor stores it, and Enter puts it
 * on the window the mouse comes to.
 */
#include "platform/qt/pointer.h"

#include "platform/backend/inputtime.h"
#include "platform/base/constants.h"
#include "platform/qt/activation.h"
#include "platform/qt/eventpump.h"
#include "platform/qt/windowbody.h"

#include <private/qevent_p.h>

namespace {

Qt::CursorShape ToShape(int systemCursor)
{
    switch (systemCursor) {
    case IDC_IBEAM:
        return Qt::IBeamCursor;
    case IDC_WAIT:
        return Qt::WaitCursor;
    case IDC_CROSS:
        return Qt::CrossCursor;
    case IDC_UPARROW:
        return Qt::UpArrowCursor;
    case IDC_SIZENWSE:
        return Qt::SizeFDiagCursor;
    case IDC_SIZENESW:
        return Qt::SizeBDiagCursor;
    case IDC_SIZEWE:
        return Qt::SizeHorCursor;
    case IDC_SIZENS:
        return Qt::SizeVerCursor;
    case IDC_SIZEALL:
        return Qt::SizeAllCursor;
    case IDC_NO:
        return Qt::ForbiddenCursor;
    case IDC_HAND:
        return Qt::PointingHandCursor;
    case IDC_APPSTARTING:
        return Qt::BusyCursor;
    }
    // Numbers without a case of their own end up as the arrow.
    return Qt::ArrowCursor;
}

int ToButton(Qt::MouseButton button)
{
    switch (button) {
    case Qt::LeftButton:
        return VK_LBUTTON;
    case Qt::RightButton:
        return VK_RBUTTON;
    case Qt::MiddleButton:
        return VK_MBUTTON;
    default:
        return 0;
    }
}

}

const QPointingDevice& GetRelayPointer()
{
    // Static because events keep a pointer to their device, which therefore has to outlive them.
    static const QPointingDevice device("relay", 0, QInputDevice::DeviceType::Mouse,
        QPointingDevice::PointerType::Generic, QInputDevice::Capability::Position, 1, 3);
    return device;
}

bool Pointer::TakeMouse(WindowBody& body, QMouseEvent& event)
{
    auto isPress = event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    if (isPress) {
        // Taken before the activation hears of the press, so it tells whether the window had the
        // focus when the press came.
        body.hadKeysSincePress = QGuiApplication::focusWindow() == body.widget->windowHandle();
        GetActivation().OnPressed(body);
    }
    // Accepted even where nothing is reported below, so that Qt doesn't offer the event to a
    // parent widget.
    event.accept();
    // Qt announces a double click twice.
    if (!body.takesInput
        || (event.type() == QEvent::MouseButtonPress && QMutableSinglePointEvent::from(event).isDoubleClick()))
        return true;
    // Whatever is not a move, press or release counts as a double click, so callers may pass only
    // these four types.
    auto kind = event.type() == QEvent::MouseMove    ? DisplayEvents::MouseKind::Move
        : event.type() == QEvent::MouseButtonPress   ? DisplayEvents::MouseKind::Press
        : event.type() == QEvent::MouseButtonRelease ? DisplayEvents::MouseKind::Release
                                                     : DisplayEvents::MouseKind::DoubleClick;
    auto button = ToButton(event.button());
    // A move has no button of its own, so 0 is right for it; for the others it means a button that
    // ToButton doesn't know.
    if (kind != DisplayEvents::MouseKind::Move && button == 0)
        return true;
    GetEventPump().NoteEvent();
    bool isAwakening = isPress && GetActivation().TakeAwakening(event.timestamp());
    NoteInputTime(event.timestamp());
    DisplayEvents::Mouse(body.handle, kind, button, 0, FromQt(event.globalPosition().toPoint()), isAwakening);
    return true;
}

bool Pointer::TakeWheel(WindowBody& body, QWheelEvent& event)
{
    event.accept();
    if (!body.takesInput)
        return true;
    GetEventPump().NoteEvent();
    auto screen = FromQt(event.globalPosition().toPoint());
    if (auto delta = event.angleDelta().y())
        DisplayEvents::Mouse(body.handle, DisplayEvents::MouseKind::Wheel, 0, delta, screen);
    // Qt counts sideways turns to the left as positive, Windows those to the right: 120 is
    // reported as -120.
    if (auto delta = event.angleDelta().x())
        DisplayEvents::Mouse(body.handle, DisplayEvents::MouseKind::HorizontalWheel, 0, -delta, screen);
    return true;
}

void Pointer::Enter(QWindow* window)
{
    m_window = window;
    window->setCursor(m_cursor);
}

void Pointer::Leave(WindowBody& body)
{
    if (!body.takesInput)
        return;
    GetEventPump().NoteEvent();
    // A leave event carries no position, so the cursor is asked for it.
    DisplayEvents::Mouse(body.handle, DisplayEvents::MouseKind::Leave, 0, 0, FromQt(QCursor::pos()));
}

void Pointer::SetCursor(const Surface* image, CPoint hotSpot, int systemCursor)
{
    if (image) {
        // The copy gives the cursor pixels of its own, independent of the surface after this call.
        auto pixmap = QPixmap::fromImage(ViewSurface(*image).copy());
        m_cursor = QCursor(pixmap, hotSpot.x, hotSpot.y);
    } else if (systemCursor == 0)
        m_cursor = QCursor(Qt::BlankCursor);
    else {
        auto shape = ToShape(systemCursor);
        // Both are compared, since the window may show another cursor than the stored one. A
        // picture's shape is Qt::BitmapCursor, which ToShape never returns, so a picture is always
        // replaced.
        if (m_window && m_cursor.shape() == shape && m_window->cursor().shape() == shape)
            return;
        m_cursor = QCursor(shape);
    }
    if (m_window)
        m_window->setCursor(m_cursor);
}
