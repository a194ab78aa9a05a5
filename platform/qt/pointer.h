#pragma once

#include "platform/backend/display.h"
#include "platform/qt/application.h"

#include <QCursor>
#include <QMouseEvent>
#include <QPointer>
#include <QPointingDevice>
#include <QWheelEvent>
#include <QWindow>

class WindowBody;

// Where our own events come from: Qt finds the second click of the mouse by the last event of its device.
const QPointingDevice& GetRelayPointer();

// The mouse: presses, drags and the wheel, and how its cursor looks over our windows.
class Pointer {
public:
    // False: the event is left to Qt.
    bool TakeMouse(WindowBody& body, QMouseEvent& event);
    bool TakeWheel(WindowBody& body, QWheelEvent& event);
    void Enter(QWindow* window);
    void Leave(WindowBody& body);

    // A picture, else IDC_*; neither: it disappears.
    void SetCursor(const Surface* image, CPoint hotSpot, int systemCursor);

private:
    QCursor m_cursor;
    QPointer<QWindow> m_window; // that it is over
};
