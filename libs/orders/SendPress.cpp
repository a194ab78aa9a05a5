/*
 * Recognises a repeated press from two steady times, when the last orders left and when their
 * first answer came.
 */
#include "libs/orders/SendPress.h"

#include "platform/base/clock.h"
#include "platform/win/hand.h"

#include <algorithm>
#include <limits>

namespace {

// Halved, so that sums with a time have room; `min` replaces it with the first answer.
constexpr auto Never = std::numeric_limits<std::int64_t>::max() / 2;

std::int64_t theLeaving = 0, theAnswer = 0;

}

void SendPress::NoteLeft()
{
    theLeaving = GetSteadyTime();
    theAnswer = Never;
}

void SendPress::NoteAnswered()
{
    theAnswer = std::min(theAnswer, GetSteadyTime());
}

void SendPress::NoteStored()
{
    theLeaving = theAnswer = GetSteadyTime();
}

bool SendPress::IsSecond()
{
    return HasOnlyRepeatedSince(theLeaving) && IsTooRecent(theAnswer, RepeatDelay);
}
