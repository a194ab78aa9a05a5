#pragma once

#include "platform/base/clock.h"
#include "platform/win/hand.h"

#include <utility>

// Of the button that begins a login, and gives it up while it runs: the second of two presses that mean one does
// neither.
class LoginPress {
public:
    bool IsSecond()
    {
        auto last = std::exchange(m_lastAt, GetSteadyTime());
        return HasOnlyRepeatedSince(last) && IsTooRecent(last, RepeatDelay);
    }

private:
    std::int64_t m_lastAt = 0;
};
