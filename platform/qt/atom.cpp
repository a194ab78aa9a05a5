/*
 * Finds atoms and reads properties on the X server over Qt's own connection. FindAtom and
 * ReadNumbers send a request and block until its reply comes, and a failed one gives no atom or an
 * empty list. Callers get the connection first and must do without the rest where it is null.
 */
#include "platform/qt/atom.h"

#include "platform/qt/application.h"

#include <cstring>

xcb_connection_t* FindXConnection()
{
    auto* native = qApp->nativeInterface<QNativeInterface::QX11Application>();
    return native && QGuiApplication::platformName() == "xcb" ? native->connection() : nullptr;
}

xcb_atom_t FindAtom(xcb_connection_t* connection, const char* name)
{
    auto cookie = xcb_intern_atom(connection, 0, static_cast<uint16_t>(std::strlen(name)), name);
    XcbReply<xcb_intern_atom_reply_t> reply(xcb_intern_atom_reply(connection, cookie, nullptr), &std::free);
    return reply ? reply->atom : static_cast<xcb_atom_t>(XCB_ATOM_NONE);
}

std::vector<int> ReadNumbers(xcb_connection_t* connection, xcb_window_t window, xcb_atom_t property, xcb_atom_t type)
{
    // Counted in units of four bytes, so numbers after the 256th are left out.
    constexpr std::uint32_t Longest = 256;
    auto cookie = xcb_get_property(connection, 0, window, property, type, 0, Longest);
    XcbReply<xcb_get_property_reply_t> reply(xcb_get_property_reply(connection, cookie, nullptr), &std::free);
    // A missing property has format 0, and items of 8 or 16 bits can't be read as these numbers.
    if (!reply || reply->format != 32)
        return {};
    auto* numbers = static_cast<const std::uint32_t*>(xcb_get_property_value(reply.get()));
    return { numbers, numbers + reply->value_len };
}

xcb_window_t GetRootWindow(xcb_connection_t* connection)
{
    return xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
}
