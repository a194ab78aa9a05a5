#pragma once

#include "libs/market/Feed.h"

#include <cstddef>

namespace market {

constexpr size_t MaxPayload = 1024;

// The fields that the values of a kind-5 payload stand for, by position.
constexpr int TickValueFields[] = { FieldPrice, FieldLastVolume, FieldVolume, FieldTime };

// Writes the record of rwtypes.h that windows get with a notice and returns its size; 0 for notices that no window
// gets. The buffer holds MaxPayload bytes and starts at an 8-byte boundary.
size_t WritePayload(const Feed&, const Notice&, void* buffer);

}
