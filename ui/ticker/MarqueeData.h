#pragma once

#include <array>
#include <optional>

// The speed of a ticker.
class CMarqueeData {
public:
    enum Level { Fast = 0, Medium = 3, Slow = 6 };

    int GetSpeed() const { return m_level; }
    // The old level; -1 for one that doesn't exist, which changes nothing.
    int SetSpeed(int level)
    {
        if (level < 0 || level >= std::ssize(StepPixels))
            return -1;
        return std::exchange(m_level, level);
    }
    int GetStepPixels() const { return StepPixels[m_level]; }

    // The panes store 1 (fast), 2 (medium) or 3 (slow).
    static std::optional<int> LevelOfStored(int speed)
    {
        constexpr int Levels[] = { Fast, Medium, Slow };
        return speed >= 1 && speed <= 3 ? std::optional(Levels[speed - 1]) : std::nullopt;
    }

private:
    static constexpr std::array StepPixels { 4, 1, 1, 2, 1, 1, 1 };

    int m_level = Medium;
};
