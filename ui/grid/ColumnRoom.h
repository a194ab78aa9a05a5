#pragma once

#include <span>
#include <vector>

// Shares the room among the columns, each at least as wide as it needs. Where they don't fit, they are given up in that
// order: their width is 0.
std::vector<int> ShareColumnRoom(std::vector<int> needs, std::span<const int> givenUp, int room);
