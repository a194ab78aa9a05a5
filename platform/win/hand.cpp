/*
 * Judges whether something happened too shortly before a press for the user to have reacted to it,
 * counting from when the input was made.
 */
#include "platform/win/hand.h"

#include "platform/base/clock.h"

#include <algorithm>
#include <deque>

namespace {

constexpr std::int64_t ClockGrain = 10'000; // by which the display's clock may lag behind ours
constexpr std::size_t LooksKept = 1000;

thread_local std::int64_t theInputDelay = 0;
thread_local std::deque<std::int64_t> theLooks;

}

bool IsTooRecent(std::int64_t time, std::int64_t delay)
{
    auto handTime = GetSteadyTime() - theInputDelay;
    auto wasSeen = [=](auto look) { return time <= look && look <= handTime + ClockGrain; };
    // After 500 ms, with input 200 ms late, 300 is less than 400: too recent, unless a look lies
    // between.
    return handTime < time + delay && std::ranges::none_of(theLooks, wasSeen);
}

void NoteInputDelay(std::int64_t delay)
{
    theInputDelay = delay;
}

void NoteLook()
{
    theInputDelay = 0;
    theLooks.push_back(GetSteadyTime());
    if (theLooks.size() > LooksKept)
        theLooks.pop_front();
}
