#pragma once

#include <cstddef>
#include <functional>

// Calls `run` with 0 to count - 1, on several threads at the same time, this one among them. Comes back when all are
// done, and passes the first exception on. The threads stay: for work of milliseconds, new ones cost too much.
void RunParallel(std::size_t count, const std::function<void(std::size_t index)>& run);
