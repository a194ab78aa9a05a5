#pragma once

#include "platform/base/clock.h"
#include "platform/win/hand.h"

#include <algorithm>
#include <deque>
#include <ranges>
#include <utility>

// What the screen shows and changes by itself. A press means what was seen there.
template <class Value> class SeenValue {
public:
    void Show(Value value)
    {
        if (value == m_shown.back().value)
            return;
        auto now = GetSteadyTime();
        m_shown.push_back({ now, std::move(value) });
        while (m_shown[1].since < now - Memory)
            m_shown.pop_front();
    }
    // In a window that came into view at that time: what stood there before counts no more.
    void Show(Value value, std::int64_t cameAt)
    {
        Show(std::move(value));
        if (std::exchange(m_cameAt, cameAt) != cameAt)
            Settle();
    }
    void Forget() { m_shown.assign(1, {}); } // nobody has seen what comes next
    void Settle() // the user has changed it himself
    {
        m_shown.erase(m_shown.begin(), m_shown.end() - 1);
        m_shown.front().since = 0;
    }

    const Value& GetLast() const { return m_shown.back().value; }
    const Value& GetSeen() const
    {
        auto wasSeen = [](auto& shown) { return !IsTooRecent(shown.since); };
        auto seen = std::ranges::find_if(m_shown | std::views::reverse, wasSeen);
        return seen == m_shown.rend() ? m_shown.front().value : seen->value;
    }

private:
    struct Shown {
        std::int64_t since = 0;
        Value value {};
    };
    static constexpr std::int64_t Memory = 6'000'000; // microseconds; input may be late by five seconds

    std::deque<Shown> m_shown = std::deque<Shown>(1);
    std::int64_t m_cameAt = 0;
};
