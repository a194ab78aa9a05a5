#include "platform/qt/frame.h"

#include "platform/qt/application.h"
#include "platform/qt/atom.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QThread>
#include <QWindow>

#include <optional>

namespace {

std::optional<QMargins> ReadExtents(xcb_connection_t* connection, xcb_window_t window, xcb_atom_t extents)
{
    auto cookie = xcb_get_property(connection, 0, window, extents, XCB_ATOM_CARDINAL, 0, 4);
    XcbReply<xcb_get_property_reply_t> reply(xcb_get_property_reply(connection, cookie, nullptr), &std::free);
    if (!reply || reply->format != 32 || xcb_get_property_value_length(reply.get()) < 16)
        return {};
    auto* sides = static_cast<const uint32_t*>(xcb_get_property_value(reply.get())); // left, right, top, bottom
    return QMargins(
        static_cast<int>(sides[0]), static_cast<int>(sides[2]), static_cast<int>(sides[1]), static_cast<int>(sides[3]));
}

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
    auto root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    xcb_send_event(connection, 0, root, XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
        reinterpret_cast<const char*>(&request));
    xcb_flush(connection);

    QElapsedTimer waited;
    waited.start();
    while (waited.elapsed() < 150) {
        if (auto margins = ReadExtents(connection, window, extents))
            return *margins / widget.devicePixelRatio();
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
