#pragma once

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>

template <class Reply> using XcbReply = std::unique_ptr<Reply, decltype(&std::free)>;

// What Qt speaks to the X server through; null on other platforms.
xcb_connection_t* FindXConnection();
xcb_atom_t FindAtom(xcb_connection_t* connection, const char* name);
