#pragma once

#include <cstdint>

// Microseconds since the user's last key.
std::int64_t GetTypingRest();
