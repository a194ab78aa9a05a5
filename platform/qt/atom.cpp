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
