#pragma once

#include <cstdint>

// The hand comes later than the eye: a press or key means what the user saw a moment before.

constexpr std::int64_t HandDelay = 400'000; // microseconds
constexpr std::int64_t RepeatDelay = 500'000; // whoever presses again within it means no second order

// Whether what happened at that steady time is too recent for whoever presses now to act on it.
bool IsTooRecent(std::int64_t time, std::int64_t delay = HandDelay);

// The input in hand is late by so much: the program was busy when it was made.
void NoteInputDelay(std::int64_t delay);

// All that has happened until now has been seen. For tests, which look faster than a user.
void NoteLook();
