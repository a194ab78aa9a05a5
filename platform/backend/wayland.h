#pragma once

#include <cstdlib>

// The desktop shows our windows through a server of its own. It keeps them in sight on every change of the monitors and
// puts them back, and tells us no key while another program has the keyboard.
inline bool IsWaylandDesktop()
{
    auto* name = std::getenv("WAYLAND_DISPLAY");
    return name && *name;
}
