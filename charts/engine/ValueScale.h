#pragma once

#include "platform/text/string.h"

#include <algorithm>
#include <cmath>
#include <limits>

struct ValueRange {
    double min = std::numeric_limits<double>::max();
    double max = std::numeric_limits<double>::lowest();

    bool IsEmpty() const { return max < min; }
    void Include(double value) { min = std::min(min, value), max = std::max(max, value); }
    void Include(const ValueRange& other) { min = std::min(min, other.min), max = std::max(max, other.max); }
    bool operator==(const ValueRange&) const = default;
};

// Values to pixel rows and back: the range's maximum lies on row `top`, its minimum on row `bottom`. A logarithmic
// scale needs a range above 0, and is linear otherwise. An empty or flat range puts everything in the middle.
class ValueScale {
public:
    ValueScale() = default;
    ValueScale(ValueRange range, int top, int bottom, bool isLogarithmic = false);

    // Lines lead through places far outside: those are cut only where sums and differences would pass an int.
    int ToY(double value) const
    {
        constexpr double Limit = 1 << 24;
        return static_cast<int>(std::floor(std::clamp(m_origin + (m_high - Map(value)) * m_factor, -Limit, Limit)));
    }
    double ToValue(int y) const;

    const ValueRange& GetRange() const { return m_range; }
    int GetTop() const { return m_top; }
    int GetBottom() const { return m_bottom; }
    bool IsLogarithmic() const { return m_isLogarithmic; }
    bool operator==(const ValueScale&) const = default;

private:
    double Map(double value) const { return m_isLogarithmic ? std::log(std::max(value, 1e-12)) : value; }

    ValueRange m_range;
    int m_top = 0;
    int m_bottom = 0;
    bool m_isLogarithmic = false;
    double m_origin = 0;
    double m_high = 0;
    double m_factor = 0;
};

struct ScaleLabel {
    CString text;
    int y = 0;
    bool operator==(const ScaleLabel&) const = default;
};
