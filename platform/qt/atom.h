#pragma once

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>
#include <vector>

template <class Reply> using XcbReply = std::unique_ptr<Reply, decltype(&std::free)>;

// What Qt speaks to the X server through; null on other platforms.
xcb_connection_t* FindXConnection();
xcb_atom_t FindAtom(xcb_connection_t* connection, const char* name);
// A property with a list of numbers; empty when the window has none.
std::vector<int> ReadNumbers(
    xcb_connection_t* connection, xcb_window_t window, xcb_atom_t property, xcb_atom_t type = XCB_ATOM_CARDINAL);
xcb_window_t GetRootWindow(xcb_connection_t* connection);
