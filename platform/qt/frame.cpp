#include "platform/qt/frame.h"

#include "platform/qt/application.h"
#include "platform/qt/atom.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QThread>
#include <QWindow>

namespace {

// Asks the window manager; it answers by a property of the window, which need not be on the screen yet.
QMargins AskMargins(QWidget& widget)
{
    auto id = widget.winId();
    auto* connection = FindXConnection();
    if (!connection)
        return widget.windowHandle()->frameMargins(); // which no manager has to tell
    auto window = static_cast<xcb_window_t>(id);
    auto extents = FindAtom(connection, "_NET_FRAME_EXTENTS");
    xcb_client_message_event_t request {};
    request.response_type = XCB_CLIENT_MESSAGE;
    request.format = 32;
    request.window = window;
    request.type = FindAtom(connection, "_NET_REQUEST_FRAME_EXTENTS");
    xcb_send_event(connection, 0, GetRootWindow(connection),
        XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
        reinterpret_cast<const char*>(&request));
    xcb_flush(connection);

    QElapsedTimer waited;
    waited.start();
    while (waited.elapsed() < 150) {
        auto sides = ReadNumbers(connection, window, extents); // left, right, top, bottom
        if (sides.size() >= 4)
            return QMargins(sides[0], sides[2], sides[1], sides[3]) / widget.devicePixelRatio();
        QThread::msleep(2);
    }
    return {};
}

QMargins FindMarginsOnScreen()
{
    for (auto* window : QGuiApplication::topLevelWindows()) {
        if (window->isVisible() && !window->frameMargins().isNull())
            return window->frameMargins();
    }
    return {};
}

}

QMargins ExpectFrameMargins(QWidget& widget)
{
    static const auto answer = AskMargins(widget);
    return answer.isNull() ? FindMarginsOnScreen() : answer; // a busy manager doesn't answer in time
}
